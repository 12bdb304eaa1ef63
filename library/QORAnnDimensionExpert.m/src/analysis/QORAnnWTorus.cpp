/*
 * Represents a torus in a view by circles about its axis, the two circles of its section, and a
 * short axis line. The constructor reads the radii, limits and axis, and line_ doubles as the sign
 * that this succeeded: the methods that list, pick or return shapes check it first. PickShape
 * turns a pick into a contour and circle number, GetShape turns that back into geometry, and both
 * rely on GetCircle for the curves. For a section, GetCircle prefers the arc that FindShownSection
 * gets from the projected outline.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnProjection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);

// Turns from one direction towards another. For unit vectors at right angles, 0 gives the first
// and a quarter turn gives the second.
QORMathVector Turn(const QORMathVector& from, const QORMathVector& to, double radians) {
  return std::cos(radians) * from + std::sin(radians) * to;
}

}  // namespace

QORAnnWTorus::QORAnnWTorus(const QORMathPlane& plane, const QORAnnAnnotable* annotable)
    : QORAnnWRound(plane, annotable) {
  if (!annotable_) return;
  const QORTorus_var torus =
      QORAnnSurfEval(GetWholeSurface(), QORAnnSurfEval::AsStored, GetWireConfiguration()).AsTorus();
  if (AnnMissing(torus)) return;
  SetAxis(torus->GetAxis());
  minorRadius_ = torus->GetMinorRadius() * scale_;
  majorRadius_ = torus->GetMajorRadius() * scale_;
  limits_ = torus->GetLimits();
  const QORMathVector toTop = minorRadius_ * axis_.GetThirdDirection();
  // The axis reaches from the top of the tube to its bottom, so its length is twice the minor
  // radius.
  line_ = QORAnnLine(axis_.GetOrigin() + toTop, axis_.GetOrigin() - toTop, GetWireConfiguration());
}

// An oblique view offers nothing, and the sections exist only where the axis lies in the plane.
std::vector<QORAnnWRound::Shape> QORAnnWTorus::ListShapes(QORAnnViewing viewing) const {
  std::vector<Shape> shapes;
  if (!line_) return shapes;
  const auto append = [&](std::initializer_list<int> circles) {
    for (const int circle : circles) shapes.push_back({ctEdge, circle});
  };
  if (viewing == vwAlongAxis) append({Inner, Middle, Outer});
  if (viewing == vwAxisInPlane) {
    append({LeftSection, RightSection, Inner, Middle, Outer, Top, Bottom});
    shapes.push_back({ctAxis});
  }
  return shapes;
}

HRESULT QORAnnWTorus::PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const {
  int wanted = AnyShape;
  QORAnnInfo info = AnnPickElement;
  if (const auto* selection = GetSelection()) {
    selection->GetSecondInfo(wanted);
    selection->GetInfo(info);
  }
  if (!line_) return E_FAIL;

  if (viewing == vwAlongAxis || wanted == CircleAboutAxis) {
    shape.contour = ctEdge;  // right between two circles the record keeps the number that it has
    const double distance = GetDistanceFromAxis(pick);
    // With a major radius of 10 and a minor one of 3 the circles lie at 7, 10 and 13. A pick at 12
    // is 1 from the outer, 2 from the middle and 5 from the inner, so the outer is taken.
    const double outer = std::abs(distance - majorRadius_ - minorRadius_), middle = std::abs(distance - majorRadius_),
                 inner = std::abs(distance - GetInnerRadius());
    if (outer < std::min(middle, inner)) shape.circle = Outer;
    if (middle < std::min(outer, inner)) shape.circle = Middle;
    if (inner < std::min(outer, middle)) shape.circle = Inner;
    return S_OK;
  }
  // An oblique view gets this far only without a request for a circle about the axis, and has
  // nothing else to offer.
  if (viewing != vwAxisInPlane) return E_FAIL;

  const auto measure = [&](const QORAnn3DGeometry& geometry) {
    QORAnn2DGeometry shown;
    geometry.ProjectOnPlane(plane_, shown);
    return shown.GetObject() ? shown.GetObject()->DistanceWithPoint(pick) : GetAnnTolerance(AnnInfinity);
  };
  double nearest = GetAnnTolerance(AnnInfinity);
  shape = {};
  if (wanted == AxisOrEnd) {
    shape = {ctAxis};
    // Unless the axis was asked for by itself, nearest stays infinite, so an end right under the
    // pick can still replace the axis.
    if (info == AnnPickAxis) nearest = measure(*line_);  // it meets the ends in their middle
  }
  // Starting at Top leaves out the sections, which come before it in the numbering.
  for (int number = wanted == AxisOrEnd ? Top : LeftSection; number <= Bottom; ++number) {
    const std::optional<QORAnnCircle> circle = GetCircle(number);
    // A missing circle gets the distance to beat, and the comparison below then skips it.
    const double distance = circle ? measure(*circle) : nearest;
    // The ends are straight lines in the outline: they count only right under the pick.
    const bool isSection = number < Top;
    // A section needs only to be nearer than the best so far. An end must also lie within the
    // tolerance, and loses to anything already found within it.
    if (distance >= nearest || (!isSection && (distance > lengthTolerance || nearest < lengthTolerance))) continue;
    nearest = distance;
    shape = {ctEdge, number};
  }
  return shape.contour == ctUndefined ? E_FAIL : S_OK;
}

HRESULT QORAnnWTorus::GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const {
  if (!line_) return E_FAIL;
  if (shape.contour == ctAxis) {
    geometry = *line_;
    return S_OK;
  }
  const bool isSide = shape.contour == ctLeft || shape.contour == ctRight;
  if (shape.contour != ctEdge && !isSide) return E_FAIL;
  // Left and right are other names for the two sections; only ctEdge uses the circle number.
  const int number = !isSide ? shape.circle : shape.contour == ctLeft ? LeftSection : RightSection;
  const bool isSection = number == LeftSection || number == RightSection;
  if (isSection && GetOrientation() != vwAxisInPlane) return E_FAIL;  // the outline is another curve there
  std::optional<QORAnnCircle> circle = GetCircle(number);
  // The cut is tried for every circle, but only a section depends on its success. The order of the
  // two operands matters, as the reverse would skip the call for the others.
  if (!circle || (!CutToOutline(*circle) && isSection)) return E_FAIL;
  geometry = *circle;
  return S_OK;
}

double QORAnnWTorus::GetInnerRadius() const {
  const double radius = majorRadius_ - minorRadius_;
  // If the tube is thicker than the ring, the difference is negative: 3 - 5 gives -2.
  // Configurations from SincePositiveRadii on get 2 instead.
  return GetWireConfiguration().IsEffective(SincePositiveRadii) ? std::abs(radius) : radius;
}

std::optional<QORAnnCircle> QORAnnWTorus::GetCircle(int number) const {
  const QORAnnConfiguration& configuration = GetWireConfiguration();
  const QORMathPoint origin = axis_.GetOrigin();
  const QORMathDirection u = axis_.GetFirstDirection(), v = axis_.GetSecondDirection(), up = axis_.GetThirdDirection();
  if (number == LeftSection || number == RightSection) {
    const QORMathDirection out = (number == LeftSection ? 1 : -1) * GetWayToLeft(plane_);
    const double start = limits_.GetLow().GetV(), end = limits_.GetHigh().GetV();
    // V is measured from the outward direction towards the axis direction, so the low limit gives
    // the start of the arc and the difference of the limits its sweep.
    const QORAnnCircle section(origin + majorRadius_ * out, minorRadius_ * Turn(out, up, start), out, up, end - start,
                               configuration);
    const std::optional<QORAnnCircle> shown = FindShownSection(section);
    return shown ? shown : section;
  }
  // Heights and radii in the order of the circle numbers, beginning with Inner. The two empty
  // entries keep the places of the sections, which have already returned above.
  const struct {
    double height, radius;
  } circles[] = {{0, GetInnerRadius()},        {0, majorRadius_ + minorRadius_}, {0, majorRadius_}, {}, {},
                 {minorRadius_, majorRadius_}, {-minorRadius_, majorRadius_}};
  if (number < Inner || number > Bottom) return std::nullopt;
  const auto [height, radius] = circles[number - 1];
  const QORMathPoint centre = origin + height * up;
  const double start = limits_.GetLow().GetU(), end = limits_.GetHigh().GetU();
  const bool isWhole = end - start > QOR2PI - GetAnnTolerance(AnnAngular);
  if (GetOrientation() != vwAlongAxis && isWhole) return GetCircleAbout(centre, radius);
  // For major 3 and minor 5 the inner circle passes beyond the axis: its point at angle 0 lies at
  // -2, which is radius 2 at half a turn. Starting half a turn later keeps an arc on the correct
  // side.
  const bool isTurnedInside =
      number == Inner && minorRadius_ > majorRadius_ && configuration.IsEffective(SinceTurnedTori);
  return QORAnnCircle(centre, radius * Turn(u, v, start + (isTurnedInside ? QORPI : 0)), u, v, end - start,
                      configuration);
}

// The arc of the section that the outline of the face really shows.
std::optional<QORAnnCircle> QORAnnWTorus::FindShownSection(const QORAnnCircle& section) const {
  std::unique_ptr<QORAnnSelection> selection;
  if (const auto* picked = GetSelection()) {
    // The local selection owns the copy and must outlive the projection, which gets a bare pointer
    // to it.
    selection.reset(picked->Copy());
  } else if (const auto* parent = GetParent()) {
    if (!GetWireConfiguration().IsEffective(SinceShownSections)) return std::nullopt;
    const QORMathPoint start = section.GetStartPoint(), end = section.GetEndPoint();
    QORMathPlane view;
    QORMathPoint2D pick;
    parent->GetViewPlaneAfterTransfo(view);
    // Without a pick, the middle of the chord between the ends of the arc stands in for one.
    view.Project(start + (end - start) * 0.5, pick.x, pick.y);
    selection = std::make_unique<QORAnnSelection>(*parent, pick);
  } else {
    return std::nullopt;
  }
  QORAnnProjection projection(plane_, selection.get());
  QORAnn3DGeometry outline;
  QORAnnAssociativity record;
  constexpr int mostEdges = 2;
  if (FAILED(projection.Extract(outline, record)) || projection.GetEdgeCount() > mostEdges) return std::nullopt;
  const auto* circle = outline.Get<QORAnnCircle>();
  // The outline may yield a different circle near the pick. Only one with the centre of this
  // section is accepted; otherwise GetCircle keeps the computed arc.
  if (!circle || circle->GetCenter().DistanceTo(section.GetCenter()) > lengthTolerance) return std::nullopt;
  return *circle;
}
