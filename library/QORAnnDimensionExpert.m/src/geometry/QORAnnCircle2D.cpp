/*
 * Describes a circular arc in a view by its centre, the vector to its start, its radius and a
 * counter-clockwise sweep, and finds the places where dimensions attach to it. A pick becomes an
 * anchor and a record of the side, end or centre that was meant; a later call with that record
 * finds the place again, or the nearer end when the arc no longer reaches it. The positioning
 * methods turn a place along the dimension line into a value and a domain, and back. A full sweep
 * counts as closed, and a closed circle offers its centre and sides but no ends.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"

#include <cmath>
#include <utility>

#include "host/drawing/elements_2d.h"
#include "host/modeler/factory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);
constexpr double besideJoint = 10 * GetAnnTolerance(AnnNumeric);

QORMathVector2D AtAngle(double radius, double radians) {
  return {radius * std::cos(radians), radius * std::sin(radians)};
}

// Square to the measuring direction, towards +x, or +y when it is vertical.
QORMathDirection2D GetNormal(const double* direction) {
  const QORMathDirection2D normal = Turned(QORMathVector2D(direction));
  // The change of sign makes left and right depend on the line of measurement only, not on which
  // way direction points: (-0.6, 0.8) becomes (0.6, -0.8), and (0, -1) becomes (0, 1).
  return (std::abs(normal.x) < tolerance ? normal.y : normal.x) < 0 ? QORMathDirection2D(-normal) : normal;
}

bool NamesCentre(const QORAnnAssociativity& record) { return record.Side == siCenter || record.CurvePoint == apCenter; }

bool IsDistance(QORDrwDimType type) { return type == DrwDimDistance || type == DrwDimDistanceOffset; }

}  // namespace

QORAnnCircle2D::QORAnnCircle2D(const QORAnnPoint2D& centre, const QORMathVector2D& startVector, double radians,
                               const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration),
      centre_(centre.AsPoint()),
      startVector_(startVector),
      radius_(startVector.Norm()),
      angle_(radians) {
  QORAnnMathServices::FormatAngle(angle_);
}

QORAnnCircle2D::QORAnnCircle2D(const QORMathCircleArc2D& arc, const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration) {
  SetArc(arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(), arc.GetEndAngle());
}

QORAnnCircle2D::QORAnnCircle2D(const QORPCircle_var& circle, const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration) {
  QORAnnCircle2D::InitData(circle);
}

QORAnnCircle2D::QORAnnCircle2D(const IDMCircle2D_var& element, const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration) {
  double centre[2], radius, ends[2];
  if (!element || FAILED(element->GetCircleData(centre, &radius))) return;
  SetArc(QORMathPoint2D(centre), radius, 0, QOR2PI);

  if (const QORI2DCurve_var curve = element) {
    const QORI2DCircle_var arc = element;
    if (!curve->IsClosed() && arc) SetArc(centre_, radius, arc->GetStartAngle(), arc->GetEndAngle());
  } else if (const IDMCurve2D_var other = element; other && SUCCEEDED(other->GetParamExtents(ends, ends + 1))) {
    double params[] = {ends[0], (ends[0] + ends[1]) / 2, ends[1]}, points[6];
    if (FAILED(other->GetPointAtParam(3, params, points))) return;
    QORMathVector2D start = QORMathPoint2D(points) - centre_, end = QORMathPoint2D(points + 4) - centre_;
    // The middle tells the sense of the element. With a start at 90 degrees, a middle at 45 and an
    // end at 0, the counter-clockwise angles are 315 to the middle and 270 to the end, so the ends
    // change places and the sweep is 90.
    const QORMathVector2D middle = QORMathPoint2D(points + 2) - centre_;
    if ((end - start).Norm() < tolerance) {
      // The ends coincide: the full turn set above stays, and only the start moves.
      startVector_ = start;
    } else {
      // It may be so short that its points seem to lie in one line.
      if (start.GetOrientedAngleTo(middle) > start.GetOrientedAngleTo(end)) std::swap(start, end);
      // The end passed on is the start plus the sweep, not its own angle, so it can't fall below
      // the start: from 270 to 90 degrees gives 270 and 450.
      const double from = QORMathVector2D(1, 0).GetOrientedAngleTo(start);
      SetArc(centre_, radius, from, from + start.GetOrientedAngleTo(end));
    }
  }
}

// Sets the four fields together, so that startVector_ has the length radius_. The angles count
// from the x axis, and only their difference is kept as the sweep.
void QORAnnCircle2D::SetArc(const QORMathPoint2D& centre, double radius, double start, double end) {
  centre_ = centre;
  radius_ = radius;
  startVector_ = AtAngle(radius, start);
  angle_ = end - start;
  QORAnnMathServices::FormatAngle(angle_);
}

HRESULT QORAnnCircle2D::InitData(const QORPCurve_var& curve) {
  const QORPCircle_var circle = curve;
  if (!circle) return E_FAIL;
  SetArc(circle->GetCenter(), circle->GetRadius(), circle->GetStartAngle(), circle->GetEndAngle());
  return S_OK;
}

QORPCurve_var QORAnnCircle2D::CreatePCurve() const {
  if (!_GeoFactory) return nullptr;
  const double start = QORMathVector2D(1, 0).GetAngleTo(startVector_);
  return _GeoFactory->CreatePCircle(radius_, centre_, start, start + angle_);
}

// ------------------------------------------------------------------------------------------------------------- Shape

QORMathPoint2D QORAnnCircle2D::End() const { return Start().Rotated(centre_, angle_); }

// Whether the ray from the centre to the point crosses the arc, or only touches an end of it: a rounded corner reaches
// just as far as its circle.
bool QORAnnCircle2D::IsWithinArc(const QORMathPoint2D& point) const {
  constexpr double near = GetAnnTolerance(AnnAngular);
  const double angle = startVector_.GetOrientedAngleTo(point - centre_);
  // Both ends get an angular tolerance. A ray just before the start measures nearly a full turn,
  // not a small negative angle, hence the second test.
  return angle <= angle_ + near || angle >= QOR2PI - near;
}

// Start and end alone would fit two arcs; the point at half the sweep settles which one.
QORMathCircleArc2D QORAnnCircle2D::AsCircle() const { return {Start(), Start().Rotated(centre_, angle_ / 2), End()}; }

// The start lies between 0 and a full turn, while the end may pass it: a half circle from 270
// degrees gives 270 and 450. A closed circle reports 0 and QOR2PI wherever its start vector
// points.
unsigned char QORAnnCircle2D::GetAngles(double& start, double& end) const {
  const bool isClosed = IsClosed();
  start = isClosed ? 0 : QORMathVector2D(1, 0).GetOrientedAngleTo(startVector_);
  end = start + (isClosed ? QOR2PI : angle_);
  return isClosed;
}

QORAnnPoint2D QORAnnCircle2D::GetCenter() const { return {centre_, Configuration()}; }

unsigned char QORAnnCircle2D::IsIncluded(const QORMathPoint2D& point, unsigned char checkArc) const {
  if (std::abs(point.DistanceTo(centre_) - radius_) > tolerance) return 0;
  if (!checkArc) return 1;
  // The arc lies to the right of its chord.
  const double side = Cross(point - Start(), End() - Start());
  // The cross product is twice the area of a triangle, so its limit is a squared length. On a
  // radius of 10 from 0 to 90 degrees, the point at 45 gives about 41 and the one at 225 about
  // -241.
  return side > -tolerance * tolerance;
}

int QORAnnCircle2D::SideSign(const QORMathPoint2D& point, const QORMathVector&) const {
  return point.DistanceTo(centre_) - radius_ <= tolerance ? 1 : -1;
}

HRESULT QORAnnCircle2D::GetLength(double& length) const {
  length = angle_ * radius_;
  return S_OK;
}

unsigned char QORAnnCircle2D::IsClosed() const { return std::abs(angle_ - QOR2PI) < GetAnnTolerance(AnnAngular); }

QORAnnPoint2D QORAnnCircle2D::GetStartPoint(unsigned char inside) const {
  const bool isMoved = inside && IsClosed();
  return {Start() + (isMoved ? besideJoint : 0) * QORMathDirection2D(Turned(startVector_)), Configuration()};
}

QORAnnPoint2D QORAnnCircle2D::GetEndPoint(unsigned char inside) const {
  const bool isMoved = inside && IsClosed();
  return {End() - (isMoved ? besideJoint : 0) * QORMathDirection2D(Turned(startVector_)), Configuration()};
}

HRESULT QORAnnCircle2D::GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const {
  atStart = QORMathDirection2D(startVector_);
  atEnd = QORMath2x2Matrix::Rotation(angle_) * atStart;
  return S_OK;
}

HRESULT QORAnnCircle2D::GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                                           QORMathPoint2D& second) const {
  first = centre_ - radius_ * direction;
  second = centre_ + radius_ * direction;
  if (!IsClosed()) {
    std::vector<QORMathPoint2D> points = {Start(), End()};
    // An end of the diameter counts only if the arc reaches it. On a quarter arc from 0 to 90
    // degrees with radius 10 about the origin, measured along x, the pair is (0, 10) and (10, 0),
    // an extent of 10 instead of 20.
    for (const QORMathPoint2D& each : {first, second})
      if (IsIncluded(each, 1)) points.push_back(each);
    GetFarthestPair(points, direction, first, second);
    if ((second - first) * direction < 0) std::swap(first, second);
  }
  if (IsBeyond(centre_, first, direction)) std::swap(first, second);
  return S_OK;
}

// The circle itself fits everywhere: who asks takes it for another curve.
QORAnnCircle2D* QORAnnCircle2D::GetLocalCircle(const QORMathPoint2D& at) const {
  return QORAnn2DGeoObject::GetLocalCircle(at);
}

// ------------------------------------------------------------------------------------------------------- Anchor points

HRESULT QORAnnCircle2D::GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                       QORAnnAssociativity& record) const {
  if (type == DrwDimLengthCircular || type == DrwDimDistanceMin) return S_OK;
  if (!direction || !anchor) return E_FAIL;
  // This type writes two points, so anchor needs room for four numbers; the tangent types below
  // need the same.
  if (type == DrwDimLength) return GetAnchorPoint(type, record, direction, anchor);

  const QORMathDirection2D normal = GetNormal(direction);
  const QORMathPoint2D left = centre_ - radius_ * normal, right = centre_ + radius_ * normal;
  const QORMathPoint2D near = pick ? QORMathPoint2D(pick) : centre_;
  if (type == DrwDimRadiusTangent || type == DrwDimDiameterTangent) {
    const int unlessPicked = type == DrwDimRadiusTangent ? siRight : siLeft;
    record.Side = !pick ? unlessPicked : IsNearer(near, right, left) ? siRight : siLeft;
    return GetAnchorPoint(type, record, direction, anchor);
  }

  if (near.DistanceTo(centre_) < tolerance) {
    record.CurvePoint = apCenter;
    Write(anchor, centre_);
    return S_OK;
  }
  record.Side = IsNearer(near, right, left) ? siRight : siLeft;
  record.CurvePoint = apUndefined;
  QORMathPoint2D place = record.Side == siRight ? right : left;
  const bool isAtStart = near.DistanceTo(Start()) < tolerance, isAtEnd = near.DistanceTo(End()) < tolerance;
  // An open arc may not reach the side point. A pick on an end, or a side point off the arc, is
  // recorded as the end nearer to the pick, with Side undefined, which is the pair of values the
  // other overload reads.
  if (!IsClosed() && (isAtStart || isAtEnd || !IsWithinArc(place))) {
    const bool isEnd = IsNearer(near, End(), Start());
    record.Side = siUndefined;
    record.CurvePoint = isEnd ? apExtremity2 : apExtremity1;
    place = isEnd ? End() : Start();
  }
  Write(anchor, place);
  return S_OK;
}

// Finds the anchor again from a record alone. It may change the record, so the caller has to keep
// what comes back.
HRESULT QORAnnCircle2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                       double* anchor) const {
  if (type == DrwDimLengthCircular || type == DrwDimDistanceMin) return S_OK;
  if (!direction || !anchor) return E_FAIL;
  if (type == DrwDimLength) {
    QORMathPoint2D first, second;
    const HRESULT result = GetTheTwoExtremums(Turned(QORMathVector2D(direction)), first, second);
    Write(anchor, first, second);
    return result;
  }

  const QORMathDirection2D normal = GetNormal(direction);
  const bool isRight = record.Side == siRight;
  const QORMathPoint2D place = centre_ + (isRight ? radius_ : -radius_) * normal;
  if (type == DrwDimRadiusTangent) {
    Write(anchor, centre_, place);
  } else if (type == DrwDimDiameterTangent) {
    Write(anchor, place, centre_ - (place - centre_));
  } else if (record.Side == siCenter) {
    Write(anchor, centre_);
  } else if (record.Side == siUndefined) {
    // A closed circle has no ends, so an undefined side means its centre. On an open arc anything
    // but apCenter and apExtremity2 means the start.
    const bool isCentre = IsClosed() || record.CurvePoint == apCenter;
    Write(anchor, isCentre ? centre_ : record.CurvePoint == apExtremity2 ? End() : Start());
  } else if (isRight || record.Side == siLeft) {
    Write(anchor, place);
    // Rewrites the record to the nearer end and overwrites the anchor. From then on the branch
    // above applies, and the anchor stays on that end even if the arc grows again.
    if (!IsClosed() && !IsWithinArc(place)) {  // the arc has become shorter
      const bool isEnd = IsNearer(place, End(), Start());
      record.Side = siUndefined;
      record.CurvePoint = isEnd ? apExtremity2 : apExtremity1;
      Write(anchor, isEnd ? End() : Start());
    }
  }
  return S_OK;
}

HRESULT QORAnnCircle2D::GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                             QORAnnAssociativity*& records) const {
  HandOut({}, count, points, records);
  if (type == DrwDimLengthCurvilinear || type == DrwDimLengthCircular || type == DrwDimDistanceMin) return S_OK;
  if (!direction) return E_FAIL;

  const QORMathDirection2D normal = GetNormal(direction);
  const AnchorPoint left(centre_ - radius_ * normal, apUndefined, siLeft),
      right(centre_ + radius_ * normal, apUndefined, siRight), centre(centre_, apCenter);
  std::vector<AnchorPoint> places;
  switch (type) {
    case DrwDimDistanceOffset:
    case DrwDimLength:
    case DrwDimRadius:
    case DrwDimDiameter:
    case DrwDimDiameterTangent:
    case DrwDimFillet:
      return S_OK;
    case DrwDimRadiusTangent:
      places = {left, right};
      break;
    default:
      if (IsClosed()) {
        places = {left, centre, right};
        break;
      }
      places = {{Start(), apExtremity1}, centre, {End(), apExtremity2}};
      // Side points that fall on an end are left out, since the ends are listed already. A half
      // circle from 0 to 180 degrees measured along x adds its top and gives four places; measured
      // along y it keeps three.
      for (const AnchorPoint& each : {left, right})
        if (IsWithinArc(each.point) && each.point.DistanceTo(Start()) > tolerance &&
            each.point.DistanceTo(End()) > tolerance)
          places.push_back(each);
  }
  HandOut(places, count, points, records);
  return S_OK;
}

// QORAnnCircle::ProjectEdgeOn relies on the order: the ends of an open arc first, then the left
// and the right point as far as they belong to it. The caller owns the array, two numbers for each
// point.
HRESULT QORAnnCircle2D::GetListOfAnchorPoint(const double* direction, int& count, double*& points) const {
  count = 0;
  points = nullptr;
  if (AnnMissing(direction)) return E_UNEXPECTED;
  const QORMathVector2D along(direction);
  // A direction square to the plane of a 3D circle ends up here, with an empty result.
  if (std::abs(along.x) < tolerance && std::abs(along.y) < tolerance) return E_FAIL;

  const QORMathVector2D toRight = radius_ * QORMathDirection2D(Turned(along));
  std::vector<QORMathPoint2D> places;
  if (!IsClosed()) places = {Start(), End()};
  for (const bool isLeft : {true, false}) {
    const QORMathVector2D toPlace = isLeft ? -toRight : toRight;
    constexpr double margin = GetAnnTolerance(AnnAngular);
    // Older arcs lose the left point to rounding where they start, or offer it twice.
    const double lowest = isLeft && !Configuration().IsEffective(SinceLeftPoints) ? -1e-18 : -margin;
    // The start is in the list already; with SinceSingleStarts a side point that falls on it isn't
    // added again.
    const bool isStart =
        Configuration().IsEffective(SinceSingleStarts) && (toPlace - startVector_).Norm() < GetAnnTolerance(AnnNumeric);
    // Negative angles are brought round to count from the start: minus a quarter turn becomes
    // three quarters and needs a sweep that long. Values within the limit below 0 stay, since they
    // mean the start itself.
    double radians = startVector_.GetAngleTo(toPlace);
    if (radians < lowest) radians += QOR2PI;
    if (IsClosed() || (radians <= angle_ + margin && !isStart)) places.push_back(centre_ + toPlace);
  }
  count = static_cast<int>(places.size());
  points = new double[2 * places.size()];
  for (int i = 0; i < count; ++i) Write(points + 2 * i, places[i]);
  return S_OK;
}

HRESULT QORAnnCircle2D::GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const {
  // The centre is the answer unless the record names an end of an open arc.
  point = centre_;
  if (IsClosed() || record.Side == siCenter) return S_OK;
  if (record.CurvePoint == apExtremity1) point = Start();
  if (record.CurvePoint == apExtremity2) point = End();
  return S_OK;
}

HRESULT QORAnnCircle2D::GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const {
  const QORMathPoint2D start = Start(), end = End();
  const bool isStart = near.DistanceTo(start) < tolerance, isEnd = near.DistanceTo(end) < tolerance;
  point = IsClosed() ? centre_ : isStart ? start : isEnd ? end : centre_;
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------- Positioning

HRESULT QORAnnCircle2D::GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                                    QORDimPositioningDomain domain, QORAnnAssociativity& record, double* place) const {
  if (!point || !vector || !place) return E_INVALIDARG;
  const QORMathPoint2D origin(point);
  const QORMathDirection2D along = QORMathVector2D(vector);
  const bool isPlain = !IsClosed() || (IsDistance(type) && NamesCentre(record));
  // The counterpart of GetPositioningData: a value that was split at a closed circle is joined
  // with its domain again. If that fails, place is still set, to point itself, and E_FAIL is
  // returned.
  const std::optional<double> distance = isPlain ? value : JoinValue(radius_, value, domain);
  Write(place, origin + distance.value_or(0) * along);
  return distance ? S_OK : E_FAIL;
}

HRESULT QORAnnCircle2D::GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                                           QORAnnAssociativity& record, double& value,
                                           QORDimPositioningDomain& domain) const {
  if (!point || !direction || type == DrwDimRadius || type == DrwDimDiameter || type == DrwDimFillet)
    return E_INVALIDARG;
  const bool isStart = IsDistance(type) && record.CurvePoint == apExtremity1;
  const bool isEnd = IsDistance(type) && record.CurvePoint == apExtremity2;
  const QORMathPoint2D anchor = isStart ? Start() : isEnd ? End() : centre_;
  // The offset along direction, which is a length only if direction is a unit vector: (3, 4) from
  // the anchor along (1, 0) gives 3.
  value = (QORMathPoint2D(point) - anchor) * QORMathVector2D(direction);
  domain = DimPosDomain1;
  // Open arcs and distances from the centre keep the plain value, because GetRefPoint uses it
  // there without looking at the domain.
  if (IsClosed() && !isStart && !isEnd && !(IsDistance(type) && NamesCentre(record)))
    SplitValue(radius_, value, value, domain);
  return S_OK;
}

double QORAnnCircle2D::DistanceWithPoint(const QORMathPoint2D& point) const {
  QORMathPoint2D nearest;
  double distance = 0;
  // From the centre there is no direction to project along, and the curve is equally far
  // everywhere.
  if (point.DistanceTo(centre_) < tolerance) return radius_;
  ProjectPoint(point, nullptr, nearest, distance, nullptr, nullptr);
  return distance;
}

HRESULT QORAnnCircle2D::ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction,
                                     QORMathPoint2D& projected, double& distance, QORMathVector2D* firstDerivative,
                                     QORMathVector2D* secondDerivative) const {
  if (radius_ <= tolerance) {
    projected = centre_;
    distance = point.DistanceTo(centre_);
    if (firstDerivative) *firstDerivative = {};
    if (secondDerivative) *secondDerivative = {};
    return S_OK;
  }
  if (direction) {
    return QORAnnCurve2D::ProjectPoint(point, direction, projected, distance, firstDerivative, secondDerivative);
  }
  // Goes from the centre towards the point: with the centre at the origin and radius 5, (10, 0)
  // gives (5, 0). The point must not be the centre; DistanceWithPoint answers that case itself.
  projected = centre_ - radius_ * QORMathDirection2D(centre_ - point);
  const bool isOnArc = IsClosed() || IsIncluded(projected, 1);
  // Off the arc the nearer end is the answer, and S_FALSE says so while it still counts as
  // success.
  if (!isOnArc) projected = GetNearer(point, Start(), End());
  distance = projected.DistanceTo(point);
  if (firstDerivative) *firstDerivative = -Turned(projected - centre_);
  return isOnArc ? S_OK : S_FALSE;
}
