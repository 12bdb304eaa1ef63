#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "host/modeler/geometry.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"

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

// Where it was measured, and how long the curve was. 0: nobody knows.
struct PlaceAlong {
  static std::optional<PlaceAlong> Read(const DimensionParts& parts) {
    const std::vector<double> numbers = ReadNumbers(parts.properties, BendPlaceProperty);
    if (numbers.size() == 2) return PlaceAlong{numbers[0], numbers[1]};
    double share = 0;  // older drawings kept nothing else
    return ReadProperty(parts.properties, BendPlaceProperty, share) ? std::optional(PlaceAlong{share, 0})
                                                                    : std::nullopt;
  }
  void Store(const DimensionParts& parts) const { WriteNumbers(parts.properties, BendPlaceProperty, {share, length}); }

  double share, length;
};

// One that has become larger or smaller has the same place as far along it, in proportion. Where it was trimmed, or
// goes on, that is as far from one of its ends as before: it lies nearest to where it was.
QORMathPoint2D FindPlaceNow(const QORAnn2DGeometry& bend, const PlaceAlong& before, double chordBefore,
                            const QORMathPoint2D& placeBefore) {
  const Extent extent(bend);
  const auto getPoint = [&](double way) {
    QORMathPoint2D point;
    bend.GetPointAtAnnParam(extent.start + std::clamp(way, 0.0, extent.length), point);
    return point;
  };
  const QORMathPoint2D inProportion = getPoint(before.share * extent.length);
  const double chord = bend.GetStartPoint().DistanceTo(bend.GetEndPoint());
  const bool isScaled = std::abs(chord * before.length - chordBefore * extent.length) <
                        GetDrwTolerance(DrwLength) * std::max(before.length, extent.length);
  if (isScaled || before.length == 0) return inProportion;
  return std::ranges::min({inProportion, getPoint(before.share * before.length),
                           getPoint(extent.length - (1 - before.share) * before.length)},
                          {}, [&](const QORMathPoint2D& each) { return each.DistanceTo(placeBefore); });
}

std::optional<QORMathPoint2D> FindCentre(const QORAnn2DGeometry& bend, const QORMathPoint2D& place) {
  const std::unique_ptr<QORAnnCircle2D> circle(bend.GetLocalCircle(place));
  return circle ? std::optional(circle->GetCenter().AsPoint()) : std::nullopt;
}

// Where the view shows the centre of what lies there on the curve in space: from aslant, that looks bent otherwise.
std::optional<QORMathPoint2D> FindTrueCentre(const QORAnn3DGeometry& bend, const QORMathPlane& view,
                                             const QORMathPoint2D& place) {
  QORMathPlane own;
  QORAnn2DGeometry flat;
  QORMathPoint2D there, shown;
  double distance = 0;
  const QORMathLine sight(view.EvalPoint(place.x, place.y), view.GetNormal());
  if (!bend.GetObject() || FAILED(bend.GetObject()->GetSupportPlane(own)) || FAILED(bend.ProjectOnPlane(own, flat)) ||
      !own.Intersect(sight, there.x, there.y, distance, QORGetDefaultTolerance().intersection))
    return {};
  const std::optional<QORMathPoint2D> centre = FindCentre(flat, there);
  if (!centre) return {};
  view.Project(own.EvalPoint(centre->x, centre->y), shown.x, shown.y);
  return shown;
}

}  // namespace

void CarryAlongBend(const DimensionParts& parts, const MeasuredBend& bend, LastDrawing& last) {
  std::optional<PlaceAlong> place = PlaceAlong::Read(parts);
  if (!place) return;
  // In the mirror image of its part it may start where it ended.
  const FacesBeside beside(parts, 1);
  const MeasuredLine wayBefore = ReadLine(parts, OutlineProperty), wayNow = FindWayAlong(beside, bend.shown);
  const QORMathVector taken = beside.CarryLine(wayBefore, wayNow);
  if (taken * wayNow.along < 0) place->share = 1 - place->share;
  const QORMathPoint2D &centre = last.points.points[0], &drawn = last.points.points[1];
  const QORMathPoint2D before = QORDrwBrokenViewServices::FindUnbroken(parts.dimension, drawn);
  const QORMathPoint2D now = FindPlaceNow(bend.shown, *place, Show(wayBefore.along, beside.view).Norm(), before);
  const std::optional<QORMathPoint2D> centreNow =
      parts.IsTrueSize() ? FindTrueCentre(bend.inSpace, beside.view, now) : FindCentre(bend.shown, now);
  if (!centreNow) return;
  const QORMath2x2Matrix axesBefore = FindAxesOnBend(drawn - centre, Show(wayBefore.along, beside.view)),
                         axes = FindAxesOnBend(now - *centreNow, Show(taken, beside.view));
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
  PlaceAlong{FindShare(bend, measured), Extent(bend).length}.Store(parts);
}
