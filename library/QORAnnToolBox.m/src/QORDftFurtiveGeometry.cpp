/*
 * Keeps lines and circles as plain numbers and answers a curve's questions about them: points,
 * parameters, lengths, tangents, curvature. A line is two points with a parameter from 0 to 1; a
 * circle is a centre, a radius and two angles, with radians as its parameter. Both are tied to
 * IDMCurve2D, so a caller can put its questions without knowing which of the two it holds. Queries
 * for several points read and fill the caller's arrays, with two doubles to a point.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

QORMathVector2D AtAngle(double radians) { return {std::cos(radians), std::sin(radians)}; }

// Pairs of coordinates are optional outputs of many operations.
void Write(const QORMathVector2D& value, double* pairs, unsigned i) {
  // The pair for index i starts at 2 * i, so an array for n vectors needs room for 2 * n doubles.
  if (pairs) value.GetCoord(pairs + 2 * i);
}

// How far a length leads along something of that length; nowhere where there is none.
double Fraction(double length, double whole) { return whole == 0 ? 0 : length / whole; }

}  // namespace

// ---- What lines and circles have in common

HRESULT QORDftFurtiveGeometry::GetGraphProp(unsigned& first, unsigned& second) const {
  first = first_;
  second = second_;
  return S_OK;
}

HRESULT QORDftFurtiveGeometry::SetGraphProp(unsigned first, unsigned second) {
  // Both numbers are tested before either is stored, so a refused call leaves the old pair in
  // place.
  if (AnnFails(first >= 1 && first <= 63 && second >= 1 && second <= 55)) return E_UNEXPECTED;
  first_ = first;
  second_ = second;
  return S_OK;
}

HRESULT QORDftFurtiveGeometry::GetName(char16_t** name) const {
  // Without a name the output is set to null and the call fails, so a caller can tell a missing
  // name from a given one.
  if (AnnMissing(name)) return E_UNEXPECTED;
  *name = name_ ? name_->ConvertToWideChar() : nullptr;
  return name_ ? S_OK : E_FAIL;
}

HRESULT QORDftFurtiveGeometry::SetName(const char16_t* name) {
  // Null doesn't clear the name; the old one stays.
  if (!name) return E_FAIL;
  name_ = name;
  return S_OK;
}

// ---- Lines

QORDftFurtiveLine::QORDftFurtiveLine(const QORMathPoint2D& start, const QORMathPoint2D& end, QORBaseUnknown* delegate)
    : start_(start), end_(end), delegate_(delegate) {
  // The delegate is also kept as a member because the destructor has to undo this tie with the
  // same object.
  QORDelegation::SetDelegate(this, delegate);
}

QORDftFurtiveLine::~QORDftFurtiveLine() { QORDelegation::RemoveDelegate(this, delegate_); }

QORMathVector2D QORDftFurtiveLine::Direction() const {
  QORMathVector2D direction = end_ - start_;
  direction.Normalize();
  return direction;
}

HRESULT QORDftFurtiveLine::GetLinePoints(double* start, double* end) const {
  if (!start || !end) return E_INVALIDARG;
  start_.GetCoord(start);
  end_.GetCoord(end);
  return S_OK;
}

HRESULT QORDftFurtiveLine::SetLinePoints(const QORMathPoint2D& start, const QORMathPoint2D& end) {
  start_ = start;
  end_ = end;
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetLineData(double* origin, double* unitDirection) {
  if (!origin || !unitDirection) return E_FAIL;
  start_.GetCoord(origin);
  Direction().GetCoord(unitDirection);
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetCurveType(GUID* type) {
  if (!type) return E_INVALIDARG;
  *type = IID_IDMLine2D;
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetRangeBox(double* first, double* second) { return GetEndPoints(first, second); }

HRESULT QORDftFurtiveLine::GetEndPoints(double* start, double* end) {
  // Whatever GetLinePoints reports as a failure becomes E_FAIL here.
  return GetLinePoints(start, end) == S_OK ? S_OK : E_FAIL;
}

HRESULT QORDftFurtiveLine::GetParamExtents(double* start, double* end) {
  if (!start || !end) return E_INVALIDARG;
  *start = 0;
  *end = 1;
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetParamAtPoint(unsigned count, double* points, double*, double* distances, double* params,
                                           unsigned* status) {
  if (!points || !params) return E_INVALIDARG;
  if (start_.DistanceTo(end_) <= GetDrwTolerance(DrwLength)) return S_OK;
  const QORMathLine2D line(start_, end_ - start_);
  for (unsigned i = 0; i < count; ++i) {
    const QORMathPoint2D point(points + 2 * i);
    params[i] = line.Project(point);
    if (distances) distances[i] = line.DistanceTo(point);
    if (status) status[i] = 0;
  }
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetPointAtParam(unsigned count, double* params, double* points) {
  if (!params || !points) return E_INVALIDARG;
  if (start_.DistanceTo(end_) <= GetDrwTolerance(DrwLength)) return S_OK;
  // Parameters aren't limited to the segment: on a line from (0, 0) to (8, 0), 0.25 gives (2, 0)
  // and 1.5 gives (12, 0).
  for (unsigned i = 0; i < count; ++i) (start_ + params[i] * (end_ - start_)).GetCoord(points + 2 * i);
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetTangent(unsigned count, double*, double* tangents) {
  if (!tangents) return E_INVALIDARG;
  // The tangent is the same everywhere on a line, so the parameters aren't looked at.
  for (unsigned i = 0; i < count; ++i) Write(Direction(), tangents, i);
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetCurvature(unsigned count, double*, double* normals, double* curvatures) {
  const QORMathVector2D direction = Direction();
  // Normals and curvatures can be asked for separately; an output that is null is skipped.
  for (unsigned i = 0; i < count; ++i) {
    Write(Turned(direction), normals, i);
    if (curvatures) curvatures[i] = 0;
  }
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetDerivatives(unsigned count, double*, double* first, double* second, double* third) {
  // The direction doesn't change along a line, so the second and third derivatives are zero
  // vectors. Each of the three outputs may be null.
  for (unsigned i = 0; i < count; ++i) {
    Write(Direction(), first, i);
    Write({}, second, i);
    Write({}, third, i);
  }
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetParamAtLength(double from, double length, double* param) {
  if (!param) return E_INVALIDARG;
  *param = std::clamp(std::clamp(from, 0.0, 1.0) + Fraction(length, start_.DistanceTo(end_)), 0.0, 1.0);
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetLengthAtParam(double t1, double t2, double* length) {
  if (!length) return E_INVALIDARG;
  *length = start_.DistanceTo(end_) * (std::clamp(t2, 0.0, 1.0) - std::clamp(t1, 0.0, 1.0));
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetContinuity(unsigned* continuity) {
  if (!continuity) return E_INVALIDARG;
  *continuity = 2;
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetParamAnomaly(double* values, unsigned char* found) {
  if (!values || !found) return E_INVALIDARG;
  values[0] = values[1] = 0;
  *found = 0;
  return S_OK;
}

HRESULT QORDftFurtiveLine::GetGeometryForm(unsigned* form) {
  if (!form) return E_INVALIDARG;
  *form = 1;
  return S_OK;
}
QOR_TIE(QORDftFurtiveLine, IDMCurve2D, IDMLine2D)

// ---- Circles

QORMathPoint2D QORDftFurtiveCircle::At(double radians) const { return centre_ + radius_ * AtAngle(radians); }

// Holds an angle within the arc. The ends are shifted just as in GetParamExtents, and the two have
// to agree: an arc from -0.1 to 0.2 counts as about 6.18 to 6.48, so 7 becomes 6.48.
double QORDftFurtiveCircle::Clamp(double radians) const {
  const double turn = startAngle_ < 0 ? QOR2PI : 0;
  return std::min(std::max(startAngle_ + turn, radians), endAngle_ + turn);
}

HRESULT QORDftFurtiveCircle::GetCirclePoints(double* centre, double& radius, double& startAngle,
                                             double& endAngle) const {
  if (!centre) return E_INVALIDARG;
  centre_.GetCoord(centre);
  radius = radius_;
  startAngle = startAngle_;
  endAngle = endAngle_;
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetCircleData(double* centre, double* radius) {
  if (!centre || !radius) return E_FAIL;
  centre_.GetCoord(centre);
  *radius = radius_;
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetCurveType(GUID* type) {
  if (!type) return E_FAIL;
  *type = IID_IDMCircle2D;
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetRangeBox(double* low, double* high) {
  double start, end;
  if (!low || !high || FAILED(GetParamExtents(&start, &end))) return E_FAIL;
  // The box begins with both ends of the arc, and the shift by a turn makes no difference to these
  // points.
  QORMathBox2D box(At(startAngle_), At(endAngle_));
  // The arc reaches further than its ends wherever it passes a quarter of the circle. An arc that starts in the last
  // quarter can pass all four again in the next turn.
  constexpr QORMathVector2D quarters[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  // An arc from 0.5 to 2 passes only the quarter at 1.57, so the top is added. An arc from 6 to 8
  // passes 6.28 and 7.85, the fourth and fifth quarters, which adds the rightmost point and the
  // top. The start is compared with the fourth quarter at most, as it lies within the first turn.
  for (int quarter = 1; quarter <= 7; ++quarter)
    if (start < std::min(quarter, 4) * QORPIBY2 && end > quarter * QORPIBY2)
      box.AddInside(centre_ + radius_ * quarters[quarter % 4]);
  box.GetLow().GetCoord(low);
  box.GetHigh().GetCoord(high);
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetEndPoints(double* start, double* end) {
  if (!start || !end) return E_FAIL;
  At(startAngle_).GetCoord(start);
  At(endAngle_).GetCoord(end);
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetParamExtents(double* start, double* end) {
  if (!start || !end) return E_FAIL;
  const double turn = startAngle_ < 0 ? QOR2PI : 0;
  *start = startAngle_ + turn;
  *end = endAngle_ + turn;
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetParamAtPoint(unsigned count, double* points, double*, double* distances, double* params,
                                             unsigned* status) {
  if (!points || !params) return E_FAIL;
  for (unsigned i = 0; i < count; ++i) {
    const QORMathPoint2D point(points + 2 * i);
    // The parameter is the direction seen from the centre, and the distance is taken to the full
    // circle, even where the arc doesn't reach.
    params[i] = QORMathVector2D(1, 0).GetOrientedAngleTo(point - centre_);
    if (distances) distances[i] = point.DistanceTo(At(params[i]));
    if (status) status[i] = 0;
  }
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetPointAtParam(unsigned count, double* params, double* points) {
  if (!params || !points) return E_FAIL;
  for (unsigned i = 0; i < count; ++i) At(params[i]).GetCoord(points + 2 * i);
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetTangent(unsigned count, double* params, double* tangents) {
  if (!params || !tangents) return E_FAIL;
  // This is the direction of growing angles, of length 1 whatever the radius is.
  for (unsigned i = 0; i < count; ++i) Write({-std::sin(params[i]), std::cos(params[i])}, tangents, i);
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetCurvature(unsigned count, double* params, double* normals, double* curvatures) {
  if (!params || !curvatures || radius_ == 0) return E_FAIL;
  for (unsigned i = 0; i < count; ++i) {
    // The sign of the radius turns the normal, so it leads from the centre to the point in either
    // case: with a radius of -2 the point at angle 0 lies left of the centre, and the normal is
    // (-1, 0). The curvature keeps the sign, and a radius of 0 was refused because of the
    // division.
    Write(AtAngle(params[i]) * std::copysign(1.0, radius_), normals, i);
    curvatures[i] = 1 / radius_;
  }
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetDerivatives(unsigned count, double* params, double* first, double* second,
                                            double* third) {
  if (AnnMissing(params)) return E_UNEXPECTED;
  const double square = radius_ * radius_;
  for (unsigned i = 0; i < count; ++i) {
    const QORMathVector2D at = radius_ * AtAngle(params[i]);
    // The derivatives are those of y over x and not over the angle, with y = s on the upper half
    // and y = -s on the lower. For a radius of 5 at (3, 4), s is 4 and the slope -0.75, which is
    // written as the direction (0.8, -0.6).
    const double x = at.x, s = std::sqrt(square - x * x), half = at.y >= 0 ? 1 : -1;
    const auto write = [i, half](double* pairs, double derivative) {
      QORMathVector2D direction(1, -half * derivative);
      direction.Normalize();
      Write(direction, pairs, i);
    };
    write(first, x / s);
    write(second, x * x / (s * s * s) + 1 / s);
    write(third, 3 * (x * x * x / ((square - x * x) * s * s * s) + x / (s * s * s)));
  }
  return S_OK;
}

// A length divided by the radius is an angle: with a radius of 10, a length of 5 leads 0.5 radians
// on, but not beyond the end of the arc. With a radius of 0 the parameter doesn't move.
HRESULT QORDftFurtiveCircle::GetParamAtLength(double from, double length, double* param) {
  if (!param) return E_FAIL;
  *param = Clamp(Clamp(from) + Fraction(length, radius_));
  return S_OK;
}

// Both angles are held within the arc first, so only the part that exists is measured; the result
// is negative if t2 lies before t1.
HRESULT QORDftFurtiveCircle::GetLengthAtParam(double t1, double t2, double* length) {
  if (!length) return E_FAIL;
  *length = (Clamp(t2) - Clamp(t1)) * radius_;
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetContinuity(unsigned*) { return E_NOTIMPL; }

HRESULT QORDftFurtiveCircle::GetParamAnomaly(double* values, unsigned char* found) {
  if (!values || !found) return E_FAIL;
  values[0] = QOR2PI;
  values[1] = 0;
  *found = 0;
  return S_OK;
}

HRESULT QORDftFurtiveCircle::GetGeometryForm(unsigned*) { return E_NOTIMPL; }
QOR_TIE(QORDftFurtiveCircle, IDMCurve2D, IDMCircle2D)
