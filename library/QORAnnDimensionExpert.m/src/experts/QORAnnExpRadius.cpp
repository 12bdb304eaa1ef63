/*
 * Lays radius and diameter dimensions on what the view shows, by filling description_ with the
 * ends of the dimension line and the feet of its extension lines. A radius accepts a circle or arc
 * directly, and for an ellipse or free curve uses the local circle at the placed or picked point;
 * a diameter needs a circle. Both refuse the rim of a bore seen aslant, and hide extension lines
 * where the dimension line already ends on the curve.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpRadius.h"

#include <algorithm>

#include "host/modeler/topology.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"

namespace {

constexpr unsigned char onTheArc = 1;

// Towards where the dimension was placed or the circle picked; else to the left.
QORMathDirection2D GetWayOut(const QORMathPoint2D& centre, const QORAnnPlacing& placing,
                             const QORAnnMeasured& element) {
  const std::optional<QORMathPoint2D>& aim = placing.point ? placing.point : element.pick;
  return aim ? QORMathDirection2D(*aim - centre) : QORMathDirection2D(-1, 0);
}

// Then a curve bends in another way everywhere, and never in its own.
bool IsSeenAslant(const QORAnnMeasured& element) {
  const auto ellipse = element.geometry3D.Get<QORAnnEllipse>();
  const auto shown = element.geometry.Get<QORAnnEllipse2D>();
  // The caller has ruled out a circle in the view by now, so a circle in space must be tilted.
  if (!ellipse || !shown) return element.geometry3D.GetGeometryType() == d3Circle;
  double major = 0, minor = 0;
  ellipse->GetMajorRadius(&major);
  ellipse->GetMinorRadius(&minor);
  // Sorting makes the order in which the shown ellipse gives its radii irrelevant. One of 10 by 6
  // that shows as 10 by 3 is aslant by its minor radius. The braces matter: they make minmax
  // return values, where two plain arguments would give references that may dangle.
  const auto [shownMinor, shownMajor] = std::minmax({shown->GetMajorRadius(), shown->GetMinorRadius()});
  const double tolerance = GetAnnTolerance(AnnLength);
  return std::abs(major - shownMajor) > tolerance || std::abs(minor - shownMinor) > tolerance;
}

// Where a bore ends in another round face, its rim is round only along its axis. From aslant it bends like that of no
// bore, and a short piece of it even passes for a circle.
bool IsRimSeenAslant(const QORAnnMeasured& element, const QORMathPlane& view) {
  if (element.geometry3D.GetGeometryType() != d3Curve) return false;
  QORBaseUnknown_var cell;
  element.annotable->GetGeometry(cell);
  const QOREdge_var edge = cell;
  if (!edge) return false;
  QORListValQORBaseUnknown_var faces;
  edge->ListBoundedCells(nullptr, faces);
  const QORMathDirection sight = element.annotable->IntoElement(view).GetNormal();
  bool isRim = false;
  for (const QORFace_var face : faces) {
    const QORCylinder_var cylinder = face->GetSurface();
    if (!cylinder) continue;
    // One bore seen along its axis is enough to accept the rim, whatever the other faces are.
    // Without a cylinder beside it the edge is no rim, and the answer is no as well.
    if (cylinder->GetAxis().GetThirdDirection().IsParallel(sight)) return false;
    isRim = true;
  }
  return isRim;
}

constexpr const char* rimSeenAslant = "a rim has the radius of its bore only along the axis of that";

}  // namespace

HRESULT QORAnnExpRadius::DispatchDimCase() {
  if (count_ != 1) return E_FAIL;
  const QORAnnMeasured& element = elements_[0];
  if (IsRimSeenAslant(element, plane_)) return Refuse(rimSeenAslant);
  const QORAnn2DType type = element.geometry.GetGeometryType();
  if (const QORAnnCircle2D* const circle = element.GetCircle()) {
    LayOnCircle(*circle);
    return S_OK;
  }
  if (description_.GetMode() != DrwDimFillet && IsSeenAslant(element))  // a fillet knows its radius
    return Refuse("its curve is seen aslant, and has another radius than that: measure it in true size");
  // The radius of such a curve changes from place to place, so a point is required: an ellipse
  // with half axes 10 and 5 bends with 2.5 at the end of the long one and with 20 at the end of
  // the short one.
  const std::optional<QORMathPoint2D>& at = placing_.point ? placing_.point : element.pick;
  if ((type != d2Ellipse && type != d2Curve) || !at) return E_FAIL;
  if (GetPrescribedDirection()) return Refuse("only a circle has it along every direction");
  const std::unique_ptr<QORAnnCircle2D> circle(element.geometry.GetLocalCircle(*at));
  // No local circle, or one whose radius comes within a length tolerance of the infinite value,
  // counts as straight.
  if (!circle || circle->GetRadius() > GetAnnTolerance(AnnInfinity) - GetAnnTolerance(AnnLength))
    return Refuse("the curve is straight there");
  description_.Pt1LRC() = description_.Pt2LRC() = description_.Pt1LDC() = circle->GetCenter().AsPoint();
  description_.Pt2LDC() = description_.Pt2LDR() = circle->GetStartPoint().AsPoint();
  description_.extLine1 = description_.extLine2 = LegacyHidden;
  return S_OK;
}

void QORAnnExpRadius::LayOnCircle(const QORAnnCircle2D& circle) {
  const QORMathPoint2D centre = circle.GetCenter().AsPoint();
  const QORMathDirection2D way = GetWayOut(centre, placing_, elements_[0]);
  // A prescribed direction gives just the slope of the line, and the side still comes from the way
  // out. With radius 5, direction (1, 0) and a way of (-1, 0), reach is first (5, 0) and then
  // turned to (-5, 0).
  QORMathVector2D reach = circle.GetRadius() * GetPrescribedDirection().value_or(way);
  if (reach * way < 0) reach = -reach;

  QORMathPoint2D tip = centre + reach, foot = tip;
  if (!circle.IsClosed()) {
    // Beside the arc the line goes to the side of the centre from which an extension line is shorter. The ends of half
    // a circle are as far from both, but only one side is drawn.
    const QORMathPoint2D start = circle.GetStartPoint().AsPoint(), end = circle.GetEndPoint().AsPoint();
    const auto getGap = [&](const QORMathPoint2D& point) {
      return std::min(point.DistanceTo(start), point.DistanceTo(end));
    };
    const QORMathPoint2D opposite = centre - reach;
    // A positive gain means that the opposite tip lies nearer to an end of the arc. For the half
    // circle from (5, 0) over (0, 5) to (-5, 0), a tip at (0, -5) and its opposite are both 7.07
    // from the ends; the gain is 0, and the tip moves to (0, 5) because that is on the arc.
    const double gained = getGap(tip) - getGap(opposite), tolerance = GetAnnTolerance(AnnLength);
    if (!circle.IsIncluded(tip, onTheArc) &&
        (gained > tolerance || (gained >= -tolerance && circle.IsIncluded(opposite, onTheArc))))
      tip = opposite;
    // The foot is an end of the arc even when the tip lies on it, which does not show because the
    // extension lines are hidden then.
    foot = GetNearer(tip, end, start);
  }
  description_.Pt1LRC() = description_.Pt2LRC() = description_.Pt1LDC() = centre;
  description_.Pt2LDC() = tip;
  description_.Pt2LDR() = foot;
  if (circle.IsClosed() || circle.IsIncluded(tip, onTheArc))
    description_.extLine1 = description_.extLine2 = LegacyHidden;
}

HRESULT QORAnnExpDiameter::DispatchDimCase() {
  const auto circle = elements_[0].GetCircle();
  if (count_ != 1 || !circle) return E_FAIL;
  if (IsRimSeenAslant(elements_[0], plane_)) return Refuse(rimSeenAslant);
  const QORMathPoint2D centre = circle->GetCenter().AsPoint();
  // The sign of the direction needs no correction here, since the line runs both ways from the
  // centre. It just settles which end comes first.
  const QORMathVector2D reach =
      circle->GetRadius() * GetPrescribedDirection().value_or(GetWayOut(centre, placing_, elements_[0]));
  const QORMathPoint2D first = centre - reach, second = centre + reach;
  description_.Pt1LRC() = description_.Pt2LRC() = centre;
  description_.Pt1LDC() = description_.Pt1LDR() = first;
  description_.Pt2LDC() = description_.Pt2LDR() = second;
  if (!circle->IsClosed()) {
    const QORMathPoint2D start = circle->GetStartPoint().AsPoint(), end = circle->GetEndPoint().AsPoint();
    // The second foot is whatever end the first one leaves, so they never share one. On the arc
    // from (5, 0) to (0, 5), a first point at (-5, 0) takes (0, 5), and the second at (5, 0) takes
    // (5, 0).
    const bool isStart = GetNearer(first, start, end) == start;
    description_.Pt1LDR() = isStart ? start : end;
    description_.Pt2LDR() = isStart ? end : start;
  }
  if (circle->IsIncluded(first, onTheArc)) description_.extLine1 = LegacyHidden;
  if (circle->IsIncluded(second, onTheArc)) description_.extLine2 = LegacyHidden;
  return S_OK;
}
