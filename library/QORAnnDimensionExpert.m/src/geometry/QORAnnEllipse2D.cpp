/*
 * Works out an ellipse, or an arc of one, in the drawing plane: its nearest points, its reach, and
 * where dimensions hold on to it. Start and end are angles around the centre, counted from the
 * major axis, and GetParameter turns them into the parameters that Evaluate needs. ProjectPoint
 * calculates the foot itself and leaves projections along a direction, or onto a part the arc
 * lacks, to the base and its modeler curve. The configuration chooses between older and newer ways
 * for ends, distances and extremes. Anchors are the centre, the two sides and, on an arc, its
 * ends.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/drawing/elements_2d.h"
#include "host/modeler/factory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);
constexpr double angularTolerance = GetAnnTolerance(AnnAngular);
constexpr double numericTolerance = GetAnnTolerance(AnnNumeric);

double WithinOneTurn(double radians) {
  // fmod keeps the sign, so -90° stays -90° and needs the extra turn to become 270°.
  const double rest = std::fmod(radians, QOR2PI);
  return rest < 0 ? rest + QOR2PI : rest;
}

// The foot of a point of the first quadrant on an ellipse along the axes, as (cos t, sin t) of its parameter.
//
// The foot is (r² x / (q + r² - 1), y / q) in units of the radii, for r = major / minor and the one q that brings it
// onto the ellipse. Newton's method reaches that q from below without passing it, however flat the ellipse.
QORMathVector2D FindFoot(double major, double minor, double x, double y) {
  const double focal = major * major - minor * minor;
  if (y == 0) {  // from near the centre two feet are as near as each other
    // With radii 2 and 1, focal is 3. A point at x = 0.75 gives the cosine 0.5 and the foot (1,
    // 0.87), nearer than the end of the axis at (2, 0). From x = 1.5 on, that end is the nearest.
    // For a circle focal is 0, and the division is not reached.
    const double cosine = major * x < focal ? major * x / focal : 1;
    return {cosine, std::sqrt(1 - cosine * cosine)};
  }
  const double r2 = major / minor * (major / minor);
  const double u = r2 * x / major, v = y / minor;
  // At q = v the sine is 1, so excess is not negative and the search starts at or below the wanted
  // q. It climbs until rounding stops it, and a NaN ends it too. y is above 0 here, so q is as
  // well. With both radii 1 and the point (1.2, 1.6), q goes from 1.6 by way of 1.89 to 2, and the
  // foot is (0.6, 0.8).
  for (double q = v;;) {
    const double cosine = u / (q + (r2 - 1)), sine = v / q;
    const double excess = cosine * cosine + sine * sine - 1;
    const double next = q + excess / (2 * (cosine * cosine / (q + (r2 - 1)) + sine * sine / q));
    if (!(next > q)) return {cosine, sine};
    q = next;
  }
}

}  // namespace

// Puts the angles in order: 350° to 10° becomes 350° to 370°, and 0° to 0° becomes a whole turn. A
// negative start is then lifted by whole turns together with the end, so the sweep stays.
QORAnnEllipse2D::QORAnnEllipse2D(const QORAnnPoint2D& centre, double majorRadius, double minorRadius,
                                 const QORMathDirection2D& majorDirection, double start, double end,
                                 const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration),
      centre_(centre.AsPoint()),
      majorDirection_(majorDirection),
      majorRadius_(majorRadius),
      minorRadius_(minorRadius),
      startAngle_(start),
      endAngle_(end) {
  // One that ends where it starts is closed.
  if (startAngle_ >= endAngle_) endAngle_ += QOR2PI * (std::floor((startAngle_ - endAngle_) / QOR2PI) + 1);
  if (const double turns = std::ceil(-startAngle_ / QOR2PI); turns > 0) {
    startAngle_ += turns * QOR2PI;
    endAngle_ += turns * QOR2PI;
  }
  NoteEnds();
}

QORAnnEllipse2D::QORAnnEllipse2D(const QORPEllipse_var& ellipse, const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration) {
  // The modeler ellipse itself is not kept. Its numbers are, and GetPCurve builds a new one from
  // them when asked.
  QORAnnEllipse2D::InitData(ellipse);
}

QORAnnEllipse2D::QORAnnEllipse2D(const IDMEllipse2D_var& element, const QORAnnConfiguration& configuration)
    : QORAnnCurve2D(configuration) {
  if (AnnMissing(element)) return;
  QORAnnEllipse2D::InitData(TakeGeometryOf(element));
}

HRESULT QORAnnEllipse2D::InitData(const QORPCurve_var& curve) {
  const QORPEllipse_var ellipse = curve;
  if (!ellipse) return E_FAIL;
  centre_ = ellipse->GetCenter();
  majorRadius_ = ellipse->GetMajorRadius();
  minorRadius_ = ellipse->GetMinorRadius();
  majorDirection_ = QORMath2x2Matrix::Rotation(ellipse->GetAxisAngle()) * QORMathVector2D(1, 0);
  startAngle_ = 0;
  endAngle_ = QOR2PI;
  // The modeler's angles are parameters, so the ends are evaluated and then measured around the
  // centre. Ends closer together than the tolerance leave the complete ellipse that was set above.
  const QORMathPoint2D start = ellipse->EvalUV(ellipse->GetStartAngle()), end = ellipse->EvalUV(ellipse->GetEndAngle());
  if (start.DistanceTo(end) >= tolerance) {
    startAngle_ = majorDirection_.GetOrientedAngleTo(start - centre_);
    endAngle_ = majorDirection_.GetOrientedAngleTo(end - centre_);
    if (endAngle_ < startAngle_) endAngle_ += QOR2PI;
  }
  NoteEnds();
  return S_OK;
}

// The ends that the base measures with. Older ones leave them at the origin.
void QORAnnEllipse2D::NoteEnds() {
  if (!Configuration().IsEffective(SinceEllipseEnds)) return;
  start_ = GetPointAtAngle(startAngle_);
  end_ = GetPointAtAngle(endAngle_);
}

QORPCurve_var QORAnnEllipse2D::CreatePCurve() const {
  if (!_GeoFactory) return nullptr;
  const double start = WithinOneTurn(GetParameter(startAngle_)), end = WithinOneTurn(GetParameter(endAngle_));
  // From 315° to 405° with radii 2 and 1, the parameters are 296.6° and 63.4°, and their
  // difference of -233.1° becomes a sweep of 126.9°. A closed ellipse would come out with a sweep
  // of 0, so it is told apart first.
  const double sweep = IsClosed() ? QOR2PI : WithinOneTurn(end - start);
  const double axisAngle = std::atan2(majorDirection_.y, majorDirection_.x);
  return _GeoFactory->CreatePEllipse(majorRadius_, minorRadius_, centre_, axisAngle, start, start + sweep);
}

// ------------------------------------------------------------------------------------------------------------- Shape

QORMathPoint2D QORAnnEllipse2D::Evaluate(double parameter, QORMathVector2D* first, QORMathVector2D* second) const {
  const QORMathVector2D major = majorRadius_ * majorDirection_, minor = minorRadius_ * Turned(majorDirection_);
  const double cosine = std::cos(parameter), sine = std::sin(parameter);
  if (first) *first = cosine * minor - sine * major;
  if (second) *second = -(cosine * major + sine * minor);
  return centre_ + cosine * major + sine * minor;
}

double QORAnnEllipse2D::GetParameter(double radians) const {
  // With radii 2 and 1, 30° around the centre is the parameter 49.1°. atan2 drops whole turns and
  // answers within half a turn either way.
  return std::atan2(majorRadius_ * std::sin(radians), minorRadius_ * std::cos(radians));
}

double QORAnnEllipse2D::GetFootParameter(const QORMathPoint2D& point) const {
  const QORMathVector2D way = point - centre_;
  const bool isWide = majorRadius_ >= minorRadius_;
  // The centre has two nearest points. Older ellipses take more for the centre.
  const double fromCentre = Configuration().IsEffective(SinceCentreDistances) ? way.Norm() : way.SquareNorm();
  // The end of the shorter axis is nearest to the centre, and it also answers for an ellipse
  // without two positive radii, which FindFoot could not divide by.
  if (fromCentre < tolerance || !(std::min(majorRadius_, minorRadius_) > 0)) return isWide ? QORPIBY2 : 0;

  const double x = way * majorDirection_, y = way * Turned(majorDirection_);
  // FindFoot wants a point of the first quadrant and the longer radius first. Signs and axes are
  // folded here and put back below, so with radii 1 and 2 the coordinates trade places twice.
  QORMathVector2D foot = isWide ? FindFoot(majorRadius_, minorRadius_, std::abs(x), std::abs(y))
                                : FindFoot(minorRadius_, majorRadius_, std::abs(y), std::abs(x));
  if (!isWide) std::swap(foot.x, foot.y);
  // Rounding does not decide on which side of an axis the foot lies.
  if (x < -numericTolerance) foot.x = -foot.x;
  if (y < -numericTolerance) foot.y = -foot.y;
  return WithinOneTurn(std::atan2(foot.y, foot.x));
}

QORMathPoint2D QORAnnEllipse2D::GetPointAtAngle(double radians) const { return Evaluate(GetParameter(radians)); }
QORAnnPoint2D QORAnnEllipse2D::GetCenter() const { return {centre_, Configuration()}; }

unsigned char QORAnnEllipse2D::IsClosed() const { return endAngle_ - startAngle_ > QOR2PI - angularTolerance; }

unsigned char QORAnnEllipse2D::IsIncluded(double radians) const {
  // The tolerance is added before reducing to one turn, or an angle just short of the start would
  // seem almost a turn past it. On an arc from 350° to 370°, 5° lies 15° past the start and so
  // within the 20° of the arc.
  return IsClosed() ||
         WithinOneTurn(radians - startAngle_ + angularTolerance) <= endAngle_ - startAngle_ + 2 * angularTolerance;
}

unsigned char QORAnnEllipse2D::IsIncluded(QORMathPoint2D point) const {
  return IsIncluded(majorDirection_.GetAngleTo(Evaluate(GetFootParameter(point)) - centre_));
}

double QORAnnEllipse2D::DistanceWithPoint(QORMathPoint2D point) const {
  const double distance = QORAnnCurve2D::DistanceWithPoint(point);
  // A point this near counts as lying on the ellipse, unless it lies on an axis or the ellipse is a circle.
  const QORMathVector2D way = point - centre_;
  const bool isOnAxis =
      std::abs(way * majorDirection_) < tolerance || std::abs(Cross(way, majorDirection_)) < tolerance;
  const bool isCircle = std::abs(majorRadius_ - minorRadius_) < angularTolerance * majorRadius_;
  // The limit is set on the square, so it reaches as far as the square root of the tolerance.
  return distance * distance <= tolerance && !isOnAxis && !isCircle ? 0 : distance;
}

HRESULT QORAnnEllipse2D::ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction,
                                      QORMathPoint2D& projected, double& distance, QORMathVector2D* firstDerivative,
                                      QORMathVector2D* secondDerivative) const {
  const double foot = GetFootParameter(point);
  // An arc without the foot may come near again on its other side, which the modeler curve knows.
  if (direction || !IsIncluded(majorDirection_.GetAngleTo(Evaluate(foot) - centre_)))
    return QORAnnCurve2D::ProjectPoint(point, direction, projected, distance, firstDerivative, secondDerivative);
  projected = Evaluate(foot, firstDerivative, secondDerivative);
  distance = projected.DistanceTo(point);
  return S_OK;
}

QORAnnCircle2D* QORAnnEllipse2D::GetLocalCircle(const QORMathPoint2D& at) const {
  // The base caps the radius at AnnInfinity; here it is left as calculated.
  return MakeLocalCircle(at, std::numeric_limits<double>::infinity());
}

QORAnnPoint2D QORAnnEllipse2D::GetStartPoint(unsigned char inside) const {
  const QORMathPoint2D start = GetPointAtAngle(startAngle_);
  // The ends of a closed ellipse coincide. With inside, the start moves a little forward and the
  // end a little back, so that they differ.
  const double step = inside && IsClosed() ? 10 * numericTolerance : 0;
  return {start + step * QORMathDirection2D(Turned(start - centre_)), Configuration()};
}

QORAnnPoint2D QORAnnEllipse2D::GetEndPoint(unsigned char inside) const {
  const QORMathPoint2D end = GetPointAtAngle(endAngle_);
  const double step = inside && IsClosed() ? 10 * numericTolerance : 0;
  return {end - step * QORMathDirection2D(Turned(end - centre_)), Configuration()};
}

HRESULT QORAnnEllipse2D::GetTheTwoExtremums(QORMathDirection2D direction, QORMathPoint2D& first,
                                            QORMathPoint2D& second) const {
  if (Configuration().IsEffective(SinceEllipseExtremes)) {
    if (!GetPCurve()) return E_FAIL;
    return QORAnnCurve2D::GetTheTwoExtremums(direction, first, second);
  }
  // The two points where the ellipse runs square to the direction.
  const double along = majorRadius_ * (direction * majorDirection_),
               across = minorRadius_ * (direction * Turned(majorDirection_));
  // For radii 2 and 1, the major axis along x and the direction (1, 1), turn is 26.6° and first is
  // (1.79, 0.45), where the tangent runs along (-1, 1).
  const double turn = std::atan2(std::copysign(1, along) * across, std::abs(along));  // within a quarter
  first = Evaluate(turn);
  second = Evaluate(turn + QORPI);
  // This has to be settled on the complete ellipse, before an arc replaces first and second.
  const bool isTurned = IsBeyond(centre_, first, direction);
  if (!IsClosed()) {
    // An arc may lack one or both of these points, so its ends compete with them. sense keeps the
    // new pair in the order of the complete ellipse, which isTurned was decided on.
    const double sense = (second - first) * direction;
    std::vector<QORMathPoint2D> points = {GetStartPoint().AsPoint(), GetEndPoint().AsPoint()};
    for (const QORMathPoint2D& each : {first, second})
      if (IsIncluded(each)) points.push_back(each);
    GetFarthestPair(points, direction, first, second);
    if ((second - first) * direction * sense < 0) std::swap(first, second);
  }
  if (isTurned) std::swap(first, second);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------- Anchor points

HRESULT QORAnnEllipse2D::GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                        QORAnnAssociativity& record) const {
  if (type == DrwDimDistanceMin) return S_OK;
  if (!anchor) return E_FAIL;
  if (type == DrwDimLength) return GetAnchorPoint(type, record, direction, anchor);

  Write(anchor, centre_);
  record.CurvePoint = apCenter;
  // A pick at the centre means the centre. One farther off goes to a side or an arc end, as the
  // loop leaves the centre out.
  if (!pick || !direction || centre_.DistanceTo(QORMathPoint2D(pick)) < tolerance) return S_OK;
  double best = std::numeric_limits<double>::max();
  for (const AnchorPoint& each : GetAnchorPoints(type, direction)) {
    const double distance = each.point.DistanceTo(QORMathPoint2D(pick));
    if (each.record.CurvePoint == apCenter || !IsNearer(distance, best)) continue;
    best = distance;
    Write(anchor, each.point);
    record.Side = each.record.Side;
    record.CurvePoint = each.record.CurvePoint;
  }
  return S_OK;
}

HRESULT QORAnnEllipse2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                        double* anchor) const {
  if (type == DrwDimLengthCurvilinear || type == DrwDimDistanceMin) return S_OK;
  if (!direction || !anchor) return E_FAIL;
  QORMathPoint2D first, second;
  const HRESULT result = GetTheTwoExtremums(-Turned(QORMathVector2D(direction)), first, second);
  if (FAILED(result)) return result;
  if (type == DrwDimLength) {
    Write(anchor, first, second);
    return result;
  }

  const QORMathPoint2D start = GetStartPoint().AsPoint(), end = GetEndPoint().AsPoint();
  if (record.IsOnSide()) {
    const QORMathPoint2D place = record.Side == siLeft ? first : second;
    Write(anchor, place);
    // A side of an arc can fall on one of its ends. The record is then rewritten to name that end,
    // so the next lookup follows the end and no longer the side.
    const bool isStart = place.DistanceTo(start) < tolerance;
    if (!IsClosed() && (isStart || place.DistanceTo(end) < tolerance)) {
      Write(anchor, isStart ? start : end);
      record.Side = siUndefined;
      record.CurvePoint = isStart ? apExtremity1 : apExtremity2;
    }
  } else {
    const bool isCentre = record.Side == siCenter || IsClosed() || record.CurvePoint == apCenter;
    Write(anchor, isCentre ? centre_ : record.CurvePoint == apExtremity2 ? end : start);
  }
  return result;
}

std::vector<AnchorPoint> QORAnnEllipse2D::GetAnchorPoints(QORDrwDimType type, const double* direction) const {
  QORMathPoint2D first, second;
  // direction is read as soon as type is DrwDimDistance, so callers have to rule out null first.
  if (type != DrwDimDistance || FAILED(GetTheTwoExtremums(-Turned(QORMathVector2D(direction)), first, second)))
    return {};
  const AnchorPoint centre(centre_, apCenter), left(first, apUndefined, siLeft), right(second, apUndefined, siRight);
  if (IsClosed()) return {left, centre, right};
  const QORMathPoint2D start = GetStartPoint().AsPoint(), end = GetEndPoint().AsPoint();
  std::vector<AnchorPoint> places = {{start, apExtremity1}, centre, {end, apExtremity2}};
  // A side that falls on an end of the arc is left out, or the same place would be listed twice.
  for (const AnchorPoint& each : {left, right})
    if (each.point.DistanceTo(start) > tolerance && each.point.DistanceTo(end) > tolerance) places.push_back(each);
  return places;
}

HRESULT QORAnnEllipse2D::GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                              QORAnnAssociativity*& records) const {
  // Sets the outputs to an empty list ahead of the early returns.
  HandOut({}, count, points, records);
  if (type == DrwDimLengthCurvilinear || type == DrwDimDistanceMin) return S_OK;
  if (!direction) return E_FAIL;
  HandOut(GetAnchorPoints(type, direction), count, points, records);
  return count ? S_OK : E_FAIL;
}

HRESULT QORAnnEllipse2D::GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const {
  // A closed ellipse has no ends to offer, so whatever the record says, the centre is the answer.
  point = centre_;
  if (IsClosed()) return S_OK;
  if (record.CurvePoint == apExtremity1) point = GetStartPoint().AsPoint();
  if (record.CurvePoint == apExtremity2) point = GetEndPoint().AsPoint();
  return S_OK;
}

HRESULT QORAnnEllipse2D::GetCarPoint(const QORMathPoint2D&, QORMathPoint2D& point) const {
  point = centre_;
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------- Positioning

// How far the complete ellipse reaches from its centre along the direction.
double QORAnnEllipse2D::GetHalfWidth(const QORMathDirection2D& direction) const {
  // With radii 2 and 1 and a direction at 45° to the major axis, this is hypot(1.41, 0.71) = 1.58.
  // The sign of the cross product does not matter here.
  return std::hypot(majorRadius_ * (direction * majorDirection_), minorRadius_ * Cross(direction, majorDirection_));
}

HRESULT QORAnnEllipse2D::GetRefPoint(QORDrwDimType, const double* point, const double* vector, double value,
                                     QORDimPositioningDomain domain, QORAnnAssociativity&, double* place) const {
  if (!place || !vector || !point) return E_INVALIDARG;
  const QORMathPoint2D origin(point);
  const QORMathDirection2D along = QORMathVector2D(vector);
  const auto isAt = [&origin](const QORMathPoint2D& other) { return origin.DistanceTo(other) < tolerance; };
  // From the centre or an arc end, value is a plain distance. From elsewhere it counts together
  // with domain and the half width.
  if (isAt(centre_) || (!IsClosed() && (isAt(GetStartPoint().AsPoint()) || isAt(GetEndPoint().AsPoint())))) {
    Write(place, origin + value * along);
    return S_OK;
  }
  const std::optional<double> fromMiddle = JoinValue(GetHalfWidth(along), value, domain);
  if (!fromMiddle) return E_FAIL;
  // The place stays on the line through origin, at fromMiddle from the centre along the direction:
  // with the centre (0, 0), origin (3, 2), along (1, 0) and fromMiddle 4, it is (4, 2).
  Write(place, origin + ((centre_ - origin) * along + *fromMiddle) * along);
  return S_OK;
}

HRESULT QORAnnEllipse2D::GetPositioningData(QORDrwDimType, const double* point, const double* direction,
                                            QORAnnAssociativity& record, double& value,
                                            QORDimPositioningDomain& domain) const {
  if (!point || !direction) return E_INVALIDARG;
  const bool isStart = record.CurvePoint == apExtremity1, isEnd = record.CurvePoint == apExtremity2;
  const QORMathPoint2D anchor = isStart ? GetStartPoint().AsPoint() : isEnd ? GetEndPoint().AsPoint() : centre_;
  const QORMathVector2D along(direction);
  value = (QORMathPoint2D(point) - anchor) * along;
  domain = DimPosDomain1;
  // The counterpart of JoinValue in GetRefPoint: for a side, the distance from the centre is split
  // by the half width into a value and a domain. Measured from the centre or an arc end, it stays
  // as it is in DimPosDomain1.
  if (record.Side != siCenter && record.CurvePoint != apCenter && !isStart && !isEnd)
    SplitValue(GetHalfWidth(along), value, value, domain);
  return S_OK;
}
