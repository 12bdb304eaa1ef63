/*
 * Offers the outlines of a face of revolution to dimensions: its axis, its left and right sides,
 * and its circles. The constructor does the measuring. It places the axis and profile, cuts the
 * profile to the face, and fills circles_ with one set of circles for a view along the axis and
 * another for a view from the side. line_, the stretch of axis beside the face, also marks
 * success: ListShapes, PickShape and GetShape give nothing without it. PickShape turns a pick into
 * a contour and a circle number, and GetShape turns these back into geometry.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRevol.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/generated.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/BoxCorners.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);

}  // namespace

QORAnnWRevol::QORAnnWRevol(const QORMathPlane& plane, const QORAnnAnnotable* annotable)
    : QORAnnWRound(plane, annotable) {
  if (!annotable_) return;
  try {
    QORBaseUnknown_var element;
    annotable_->GetGeometry(element);
    const QORRevolutionSurface_var surface =
        QORAnnSurfEval(element, QORAnnSurfEval::AsStored, GetWireConfiguration()).AsRevolution();
    if (AnnMissing(surface)) return;
    // SetAxis has to come first, because it fills place_, which moves the profile here and the
    // surface points in MeasureAxis.
    SetAxis(surface->GetAxis());
    profile_ = QORGeoTemporary::Create(surface->GetProfile(), place_);
    MeasureAxis(surface);
    if (!line_) return;
    const QORAnnViewing viewing = GetOrientation();
    if (viewing == vwAlongAxis) FindCircles();
    if (viewing == vwAxisInPlane) FindCrests();
  } catch (const QORError::ThrowSmartPtr&) {
    // A throw may leave circles_ partly filled. Dropping line_ keeps them from being used.
    line_.reset();
  }
}

// Also cuts the profile back to the face.
void QORAnnWRevol::MeasureAxis(const QORRevolutionSurface_var& surface) {
  const QORFace_var face = annotable_->GetCanonicalGeometry(-1, 0);
  if (!face || !profile_) return;
  const QORSurLimits limits = face->GetLimits();
  // The surface may reach farther than this face of it.
  if (!limits.IsEmpty()) {
    // The second surface parameter runs along the profile, so its bounds serve the profile as
    // well. The first is the angle of turn, which MeasureTurn reads.
    profile_->SetLimits({limits.GetLow().GetV(), limits.GetHigh().GetV()});
    MeasureTurn(surface, limits);
  }
  std::vector<QORMathPoint> reach;
  if (GetWireConfiguration().IsEffective(SinceWholeAxes)) {
    // A profile that starts and ends at height 0 but rises to 5 in between has no length by its
    // end points, while the corners of the box take in the rise.
    const auto corners = GetCorners(face->GetBox());
    reach.assign(corners.begin(), corners.end());
  } else {
    reach = {surface->EvalPoint(limits.GetLow()), surface->EvalPoint(limits.GetHigh())};
  }
  const QORMathLine axis(axis_.GetOrigin(), axis_.GetThirdDirection());
  std::vector<double> along;
  for (const QORMathPoint& point : reach) along.push_back((place_ * point - axis.GetOrigin()) * axis.GetDirection());
  const auto [low, high] = std::minmax_element(along.begin(), along.end());
  // A face with no extent along the axis leaves line_ unset and so offers no shapes.
  if (*high - *low >= lengthTolerance)
    line_ = QORAnnLine(axis.EvalPoint(*low), axis.EvalPoint(*high), GetWireConfiguration());
}

void QORAnnWRevol::MeasureTurn(const QORRevolutionSurface_var& surface, const QORSurLimits& limits) {
  // The middle of the profile is used because either end may lie on the axis, where there is no
  // outward way to measure.
  const double start = limits.GetLow().GetU(), middle = (limits.GetLow().GetV() + limits.GetHigh().GetV()) / 2;
  turn_ = limits.GetHigh().GetU() - start;
  const QORMathLine axis(axis_.GetOrigin(), axis_.GetThirdDirection());
  const auto getWay = [&](double u) {
    const QORMathPoint point = place_ * surface->EvalPoint({u, middle});
    return point - axis.Project(point);
  };
  start_ = getWay(start);
  // A quarter of the turn shows the sense of rotation without reaching the opposite side. For a
  // full turn it is 90 degrees, whereas half of it would point straight back and leave nothing
  // once the part along start_ is taken off.
  const QORMathVector onward = getWay(start + turn_ / 4);
  onward_ = onward - (onward * start_) * start_;
}

QORAnnCircle QORAnnWRevol::GetCircle(const CirclePoint& at) const {
  // A full turn has no start or end of its own, so it gets a plain circle. A partial face gets an
  // arc that begins at start_ and covers turn_ towards onward_.
  if (turn_ > QOR2PI - GetAnnTolerance(AnnAngular)) return GetCircleAbout(at.centre, at.radius);
  return {at.centre, at.radius * start_, start_, onward_, turn_, GetWireConfiguration()};
}

void QORAnnWRevol::FindCircles() {
  const QORMathLine axis(axis_.GetOrigin(), axis_.GetThirdDirection());
  const auto append = [&](int number, const QORCrvParam& param) {
    const QORMathPoint point = profile_->EvalPoint(param);
    const double radius = axis.DistanceTo(point);
    // A circle that shrinks to a point on the axis, as at the tip of a cone, is dropped.
    if (radius > lengthTolerance) circles_.push_back({number, axis.Project(point), radius});
  };
  // The order matters: PickCircle prefers the first of coinciding circles, so an end rim that is
  // also the widest circle is recorded as the rim.
  append(ProfileStart, profile_->GetLimits().GetLow());
  append(ProfileEnd, profile_->GetLimits().GetHigh());
  const QORAnnTemporaryContainer own;
  QORCrvParam onAxis, onProfile;
  double distance;
  const QORCurve_var line = own->CreateLine(axis.GetOrigin(), axis.GetDirection());
  if (QORCreateDistanceMin(line, profile_, distance, onAxis, onProfile)) append(Narrowest, onProfile);
  if (CreateDeviationLnCrv(axis, profile_, onProfile)) append(Widest, onProfile);
  int number = FirstBulge;
  // The number advances even when append drops the circle, so later bulges keep theirs. Extract
  // stores these numbers in the record, and GetShape looks them up again.
  for (const QORCrvParam& turn : QORListTurnsFromLine(axis, profile_)) append(number++, turn);
}

void QORAnnWRevol::FindCrests() {
  const QORMathLine axis(axis_.GetOrigin(), axis_.GetThirdDirection());
  const std::vector<QORCrvParam> turns = QORListTurnsAlong(axis.GetDirection(), profile_);
  // The first and last turns are skipped, so four turns give FirstCrest and FirstCrest + 1. Adding
  // to i instead of subtracting from the unsigned size keeps an empty list from wrapping around.
  for (std::size_t i = 1; i + 1 < turns.size(); ++i) {
    const QORMathPoint crest = profile_->EvalPoint(turns[i]), centre = axis.Project(crest);
    const double radius = centre.DistanceTo(crest);
    const int number = FirstCrest + static_cast<int>(i) - 1;
    if (radius > lengthTolerance) circles_.push_back({number, centre, radius});
  }
}

QORAnn2DGeometry QORAnnWRevol::GetDrawn() const {
  const auto* selection = GetSelection();
  QORIDrawItem_var item;
  if (!selection || FAILED(selection->GetDrawItem(item))) return {};
  return {item, GetWireConfiguration()};
}

std::vector<QORAnnWRound::Shape> QORAnnWRevol::ListShapes(QORAnnViewing viewing) const {
  if (!line_ || viewing == vwOblique) return {};
  const bool isFromEnd = viewing == vwAlongAxis;
  std::vector<Shape> shapes = isFromEnd ? std::vector<Shape>() : ListSides();
  // From the end the circles are the only shapes. From the side circles_ holds the crests, which
  // follow the sides as edges.
  for (const CirclePoint& circle : circles_) shapes.push_back({isFromEnd ? ctUndefined : ctEdge, circle.number});
  return shapes;
}

HRESULT QORAnnWRevol::PickCircle(const QORMathPoint2D& pick, Shape& shape) const {
  const QORAnn2DGeometry shown = GetDrawn();
  const auto* drawn = shown.Get<QORAnnCircle2D>();
  // A drawn item that is not a circle cannot mean one. With nothing drawn, the distance of the
  // pick from the axis takes the place of the radius.
  if (shown.GetObject() && !drawn) return E_FAIL;
  const double distance = drawn ? drawn->GetRadius() : GetDistanceFromAxis(pick);
  const auto isNearer = [&](const CirclePoint& a, const CirclePoint& b) {
    return std::abs(distance - a.radius) < std::abs(distance - b.radius) - lengthTolerance;
  };
  // Circles that coincide count as the first of them.
  const auto nearest = std::min_element(circles_.begin(), circles_.end(), isNearer);
  if (distance <= lengthTolerance || nearest == circles_.end()) return E_FAIL;
  // With circles of radius 10 and 15, a drawn circle of 12 fails, while a bare pick at distance 12
  // takes the 10.
  if (drawn && std::abs(distance - nearest->radius) > lengthTolerance) return E_FAIL;  // it is another face's
  shape = {ctUndefined, nearest->number};
  return S_OK;
}

// The pick is on a line, and the sides are curves.
HRESULT QORAnnWRevol::PickCrest(const QORMathPoint2D& pick, Shape& shape) const {
  const QORMathPoint there = plane_.EvalPoint(pick.x, pick.y);
  for (const CirclePoint& crest : circles_) {
    // Seen from the side a crest is a line across the axis, so only the position along the axis is
    // compared.
    if (std::abs((there - crest.centre) * axis_.GetThirdDirection()) > lengthTolerance) continue;
    shape = {ctEdge, crest.number};
    return S_OK;
  }
  return E_FAIL;  // it is another face's
}

HRESULT QORAnnWRevol::PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const {
  if (!line_ || viewing == vwOblique) return E_FAIL;
  if (viewing == vwAlongAxis) return PickCircle(pick, shape);
  if (!IsAxisPicked() && GetDrawn().GetGeometryType() == d2Line) return PickCrest(pick, shape);
  QORMathPoint2D centre;
  plane_.Project(axis_.GetOrigin(), centre.x, centre.y);
  // Both points are taken on the view plane, so the depth of the axis does not count. The result
  // is a signed length, positive on the left.
  const double toLeft =
      (plane_.EvalPoint(pick.x, pick.y) - plane_.EvalPoint(centre.x, centre.y)) * GetWayToLeft(plane_);
  if (IsAxisPicked() || std::abs(toLeft) < lengthTolerance)
    shape = {ctAxis};
  else
    shape = {toLeft > 0 ? ctLeft : ctRight};
  return S_OK;
}

HRESULT QORAnnWRevol::GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const {
  if (!line_) return E_FAIL;
  const QORAnnViewing viewing = GetOrientation();
  // Numbers from FirstCrest on mean a circle in any view, lower ones only from the end. circles_
  // was filled for one viewing, so a number stored under another may be missing, and the call then
  // fails.
  if (shape.contour != ctAxis && (viewing == vwAlongAxis || shape.circle >= FirstCrest)) {
    const auto found = std::ranges::find(circles_, shape.circle, &CirclePoint::number);
    if (found == circles_.end()) return E_FAIL;
    QORAnnCircle circle = GetCircle(*found);
    CutToOutline(circle);  // or it runs on the face without being an outline
    geometry = circle;
    return S_OK;
  }
  // Away from the end view, a shape without a contour falls back to the axis. Even an oblique view
  // can have the axis, whereas the sides need it to lie in the view plane.
  if (shape.contour == ctAxis || shape.contour == ctUndefined) {
    geometry = *line_;
    return S_OK;
  }
  if (viewing != vwAxisInPlane) return E_FAIL;
  // A dimension that hung on the section of a torus finds the same side here.
  if (shape.contour == ctLeft || (shape.contour == ctEdge && shape.circle == QORAnnWTorus::LeftSection))
    return GetEdge(ctLeft, geometry);
  if (shape.contour == ctRight || (shape.contour == ctEdge && shape.circle == QORAnnWTorus::RightSection))
    return GetEdge(ctRight, geometry);
  return E_FAIL;
}

QORMathVector QORAnnWRevol::GetWayToProfile() const {
  const QORMathLine axis = line_->AsLine();
  const QORCrvLimits limits = profile_->GetLimits();
  const auto getWay = [&](const QORCrvParam& param) {
    const QORMathPoint point = profile_->EvalPoint(param);
    return point - axis.Project(point);
  };
  const QORMathVector atStart = getWay(limits.GetLow());
  if (!GetWireConfiguration().IsEffective(SinceProfileSides)) return atStart;
  // A profile that begins on the axis gives a zero vector at its start, from which no angle can be
  // taken. The first of start, end and middle that lies off the axis is used instead, so a half
  // circle from pole to pole is decided by its middle.
  for (const QORCrvParam& param : {limits.GetLow(), limits.GetHigh(), 0.5 * (limits.GetLow() + limits.GetHigh())})
    if (const QORMathVector way = getWay(param); way.Norm() >= lengthTolerance) return way;
  return atStart;
}

HRESULT QORAnnWRevol::GetEdge(QORAnnContour side, QORAnn3DGeometry& edge) const {
  if (!profile_) return E_FAIL;
  const QORMathLine axis = line_->AsLine();
  const QORMathVector toLeft = GetWayToLeft(plane_);
  // Turning the profile about the axis until it points left gives the left side, and half a turn
  // more gives the right. If the profile stands 90 degrees short of left, the left side takes 90
  // degrees and the right 270.
  const double radians = GetWayToProfile().GetAngleTo(toLeft, axis.GetDirection()) + (side == ctRight ? QORPI : 0);
  const QORCurve_var turned = QORGeoTemporary::Create(profile_, QORMathTransformation::Rotation(axis, radians));
  // Unlike a circle in GetShape, a side of which the outline shows nothing is a failure.
  if (!turned || !CutToOutline(turned, plane_)) return E_FAIL;
  edge = QORAnnCurve(turned, GetWireConfiguration());
  return edge.GetObject() ? S_OK : E_FAIL;
}
