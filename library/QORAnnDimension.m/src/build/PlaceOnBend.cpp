#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"

#include <memory>

#include "host/modeler/geometry.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// From its start to its end, in the parameters of the curve, which may grow with it.
struct Extent {
  explicit Extent(const QORAnn2DGeometry& curve) {
    QORPCurve_var shown;
    if (FAILED(curve.GetObject()->GetProjectedPCurve(shown))) return;
    start = shown->GetLimits().GetLow().value;
    length = shown->GetLimits().GetHigh().value - start;
  }
  double start = 0, length = 1;
};

// From its start to its end. Zero: it is closed.
MeasuredLine FindWayAlong(const FacesBeside& beside, const QORAnn2DGeometry& bend) {
  return beside.Remember(Lift(bend.GetEndPoint() - bend.GetStartPoint(), beside.view));
}

// Of a place on it: out from its centre there, and along it that way.
QORMath2x2Matrix FindAxesOnBend(const QORMathDirection2D& out, const QORMathVector2D& way) {
  return {out, Turned(out) * way < 0 ? -Turned(out) : Turned(out)};
}

}  // namespace

void CarryAlongBend(const DimensionParts& parts, const QORAnn2DGeometry& bend, LastDrawing& last) {
  double place = 0;
  QORMathPoint2D now;
  const Extent extent(bend);
  if (!ReadProperty(parts.properties, BendPlaceProperty, place)) return;
  // In the mirror image of its part it may start where it ended.
  const FacesBeside beside(parts, 1);
  const MeasuredLine wayBefore = ReadLine(parts, OutlineProperty), wayNow = FindWayAlong(beside, bend);
  const QORMathVector taken = beside.CarryLine(wayBefore, wayNow);
  if (taken * wayNow.along < 0) place = 1 - place;
  if (FAILED(bend.GetPointAtAnnParam(extent.start + place * extent.length, now))) return;
  const std::unique_ptr<QORAnnCircle2D> circle(bend.GetLocalCircle(now));
  if (!circle) return;
  const QORMathPoint2D &centre = last.points.points[0], &drawn = last.points.points[1];
  QORMathPoint2D before = drawn;
  QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(parts.GetView(), drawn, before);
  const QORMath2x2Matrix axesBefore = FindAxesOnBend(drawn - centre, Show(wayBefore.along, beside.view)),
                         axes = FindAxesOnBend(now - circle->GetCenter().AsPoint(), Show(taken, beside.view));
  last.position = now + axes * axesBefore.Inverse() * (last.position - before);
  StorePosition(parts, last.position);
}

double FindShare(const QORAnn2DGeometry& curve, const QORMathPoint2D& place) {
  const Extent extent(curve);
  double parameter = extent.start, distance = 0;
  curve.GetAnnParamAtPoint(place, parameter, distance);
  return (parameter - extent.start) / extent.length;
}

void StoreBendPlace(const DimensionParts& parts, const QORAnn2DGeometry& bend, const QORMathPoint2D& measured) {
  StoreLine(parts, OutlineProperty, FindWayAlong(FacesBeside(parts, 1), bend));
  const double place = FindShare(bend, measured);
  if (double before = 0; !ReadProperty(parts.properties, BendPlaceProperty, before) || place != before)
    WriteProperty(parts.properties, BendPlaceProperty, place);
}
