#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"

#include <memory>

#include "host/features/fields.h"
#include "host/modeler/geometry.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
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

// Where it was measured, and whether what is drawn there was its own mirror image.
struct KeptPlaceOnBend {
  static std::optional<KeptPlaceOnBend> Read(const DimensionParts& parts) {
    const std::vector<double> numbers = ReadNumbers(parts.properties, BendPlaceProperty);
    if (numbers.size() != 2) return {};
    return KeptPlaceOnBend{numbers[0], numbers[1] != 0};
  }
  void Store(const DimensionParts& parts) const {
    WriteNumbers(parts.properties, BendPlaceProperty, {share, static_cast<double>(isImage)});
  }
  bool operator==(const KeptPlaceOnBend&) const = default;

  double share;
  bool isImage;
};

bool IsMirrorImage(const DimensionParts& parts) {
  const MeasuredElement bend(parts, 1);
  return QORFields(bend.element).GetInt("IsMirrored");
}

// Of a place on it: out from its centre there, and along it that way.
QORMath2x2Matrix FindAxesOnBend(const QORMathDirection2D& out, const QORMathVector2D& way, bool isMirrored = false) {
  return {out, (Turned(out) * way < 0) != isMirrored ? -Turned(out) : Turned(out)};
}

}  // namespace

void CarryAlongBend(const DimensionParts& parts, const QORAnn2DGeometry& bend, LastDrawing& last) {
  const std::optional<KeptPlaceOnBend> kept = KeptPlaceOnBend::Read(parts);
  if (!kept) return;
  const Extent extent(bend);
  const bool isMirrored = kept->isImage != IsMirrorImage(parts);
  // In the mirror image of its part it may start where it ended.
  const FacesBeside beside(parts, 1);
  const MeasuredLine wayBefore = ReadLine(parts, OutlineProperty), wayNow = FindWayAlong(beside, bend);
  const QORMathVector taken = beside.CarryLine(wayBefore, wayNow);
  // So does a drawn ellipse: it always runs counter-clockwise.
  const bool runsBack = taken * wayNow.along < 0 || (isMirrored && bend.GetGeometryType() == d2Ellipse);
  const double share = runsBack ? 1 - kept->share : kept->share;
  QORMathPoint2D now;
  if (FAILED(bend.GetPointAtAnnParam(extent.start + share * extent.length, now))) return;
  const std::unique_ptr<QORAnnCircle2D> circle(bend.GetLocalCircle(now));
  if (!circle) return;
  const QORMathPoint2D &centre = last.points.points[0], &drawn = last.points.points[1];
  QORMathPoint2D before = drawn;
  QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(parts.GetView(), drawn, before);
  const QORMath2x2Matrix axesBefore = FindAxesOnBend(drawn - centre, Show(wayBefore.along, beside.view)),
                         axes =
                             FindAxesOnBend(now - circle->GetCenter().AsPoint(), Show(taken, beside.view), isMirrored);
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
  const KeptPlaceOnBend now{FindShare(bend, measured), IsMirrorImage(parts)};
  if (now != KeptPlaceOnBend::Read(parts)) now.Store(parts);
}
