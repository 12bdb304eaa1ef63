#include "host/math/math2d.h"

#include <algorithm>
#include <cmath>

#include "host/runtime/error.h"

namespace {

[[noreturn]] void Refuse(const char* reason, int line) {
  QORError::Throw(new QORErrorGeometry(reason), __FILE__, line);
}

double InFullTurn(double radians) {  // in [0, 2π)
  const double angle = std::fmod(radians, QOR2PI);
  if (angle >= 0) return angle;
  return angle + QOR2PI < QOR2PI ? angle + QOR2PI : 0;
}

// The sine of the angle between two vectors, 0 when one is zero.
double Sine(const QORMathVector2D& a, const QORMathVector2D& b) {
  const double norms = a.Norm() * b.Norm();
  return norms > 0 ? Cross(a, b) / norms : 0;
}

}  // namespace

const QORTolerance& QORGetDefaultTolerance() {
  static constexpr QORTolerance tolerance;
  return tolerance;
}

double QORMathVector2D::Norm() const { return std::hypot(x, y); }

void QORMathVector2D::Normalize() {
  const double norm = Norm();
  if (norm > 0) *this = *this / norm;
}

double QORMathVector2D::GetAngleTo(const QORMathVector2D& other) const {
  // Adding zero takes the sign off a negative zero, which would turn the angle of a zero vector into a half turn.
  const double angle = std::atan2(Cross(*this, other) + 0.0, *this * other + 0.0);
  return angle > -QORPI ? angle : QORPI;  // a tiny negative sine rounds to -π
}

double QORMathVector2D::AngleTo(const QORMathVector2D& other) const { return GetAngleTo(other) * QORRadianToDegree; }

double QORMathVector2D::GetOrientedAngleTo(const QORMathVector2D& other) const { return InFullTurn(GetAngleTo(other)); }

bool IsReadable(const QORMathVector2D& direction) {
  const double radians = QORMathVector2D(1, 0).GetOrientedAngleTo(direction),
               tolerance = QORGetDefaultTolerance().angular;
  return radians <= QORPIBY2 + tolerance || radians > 3 * QORPIBY2 + tolerance;
}

int QORMathVector2D::IsParallel(const QORMathVector2D& other) const {
  return std::abs(Sine(*this, other)) < QORGetDefaultTolerance().angular;
}

int QORMathVector2D::IsOrthogonal(const QORMathVector2D& other) const {
  return QORMathVector2D(-y, x).IsParallel(other);
}

double QORMathPoint2D::DistanceTo(const QORMathPoint2D& other) const { return (other - *this).Norm(); }
double QORMathPoint2D::SquareDistanceTo(const QORMathPoint2D& other) const { return (other - *this).SquareNorm(); }

QORMathPoint2D QORMathPoint2D::Rotated(const QORMathPoint2D& centre, double radians) const {
  return centre + QORMath2x2Matrix::Rotation(radians) * (*this - centre);
}

QORMathDirection2D::QORMathDirection2D(const QORMathVector2D& vector) : QORMathVector2D(vector) {
  if (SquareNorm() == 1) return;
  Normalize();
  if (SquareNorm() == 0) SetCoord(1, 0);
}

QORMathLine2D::QORMathLine2D(const QORMathPoint2D& first, const QORMathPoint2D& second)
    : origin_(first), direction_(second - first) {
  if (direction_.SquareNorm() == 0) Refuse("a line needs two different points", __LINE__);
  direction_.Normalize();
}

double QORMathLine2D::Project(const QORMathPoint2D& point) const {
  const double square = direction_.SquareNorm();
  return square > 0 ? (point - origin_) * direction_ / square : 0;
}

double QORMathLine2D::DistanceTo(const QORMathPoint2D& point) const {
  const double norm = direction_.Norm();
  return norm > 0 ? std::abs(Cross(direction_, point - origin_)) / norm : point.DistanceTo(origin_);
}

int QORMathLine2D::Intersect(const QORMathLine2D& other, double& t, double& tOther) const {
  if (direction_.IsParallel(other.direction_)) {
    const bool isPoint = direction_.SquareNorm() == 0;
    const double distance = isPoint ? other.DistanceTo(origin_) : DistanceTo(other.origin_);
    return distance < QORGetDefaultTolerance().length ? 2 : 0;
  }
  const double cross = Cross(direction_, other.direction_);
  const QORMathVector2D between = other.origin_ - origin_;
  t = Cross(between, other.direction_) / cross;
  tOther = Cross(between, direction_) / cross;
  return 1;
}

double Distance(const QORMathPoint2D& point, const QORMathLine2D& line) { return line.DistanceTo(point); }

QORMathCircleArc2D::QORMathCircleArc2D(const QORMathPoint2D& a, const QORMathPoint2D& middle, const QORMathPoint2D& b) {
  const double tolerance = QORGetDefaultTolerance().length;
  const QORMathVector2D toMiddle = middle - a;
  const QORMathVector2D toEnd = b - a;
  if (toEnd.Norm() < tolerance) {
    if (toMiddle.Norm() < tolerance) Refuse("an arc needs three different points", __LINE__);
    center_ = a + toMiddle / 2;
    radius_ = toMiddle.Norm() / 2;
    start_ = QORMathVector2D(1, 0).GetOrientedAngleTo(a - center_);
    end_ = start_ + QOR2PI;
    return;
  }
  const double cross = Cross(toMiddle, toEnd);
  if (toMiddle.IsParallel(toEnd) || toMiddle.Norm() < tolerance || middle.DistanceTo(b) < tolerance)
    Refuse("an arc needs three points that are not in one line", __LINE__);
  // The centre seen from a has equal distances to the two other points.
  const double m = toMiddle.SquareNorm() / 2;
  const double e = toEnd.SquareNorm() / 2;
  const QORMathVector2D toCenter(Cross({m, toMiddle.y}, {e, toEnd.y}) / cross,
                                 Cross({toMiddle.x, m}, {toEnd.x, e}) / cross);
  center_ = a + toCenter;
  radius_ = toCenter.Norm();
  const bool isCounterClockwise = cross > 0;
  const QORMathVector2D xAxis(1, 0);
  start_ = xAxis.GetOrientedAngleTo((isCounterClockwise ? a : b) - center_);
  end_ = xAxis.GetOrientedAngleTo((isCounterClockwise ? b : a) - center_);
  if (end_ <= start_) end_ += QOR2PI;
}

QORMathBox2D::QORMathBox2D(const QORMathPoint2D& corner, const QORMathPoint2D& opposite) {
  AddInside(corner);
  AddInside(opposite);
}

void QORMathBox2D::AddInside(const QORMathPoint2D& point) {
  if (isEmpty_) low_ = high_ = point;
  isEmpty_ = false;
  low_.SetCoord(std::min(low_.x, point.x), std::min(low_.y, point.y));
  high_.SetCoord(std::max(high_.x, point.x), std::max(high_.y, point.y));
}

void QORMathBox2D::AddInside(const QORMathBox2D& box) {
  if (box.isEmpty_) return;
  AddInside(box.low_);
  AddInside(box.high_);
}

void QORMathBox2D::Inflate(double margin) {
  if (isEmpty_) return;
  low_ -= {margin, margin};
  high_ += {margin, margin};
  if (low_.x > high_.x || low_.y > high_.y) *this = QORMathBox2D();
}

int QORMathBox2D::IsContaining(const QORMathPoint2D& point) const {
  return !isEmpty_ && point.x >= low_.x && point.x <= high_.x && point.y >= low_.y && point.y <= high_.y;
}

int QORMathBox2D::IsCrossing(const QORMathPoint2D& a, const QORMathPoint2D& b) const {
  if (isEmpty_) return 0;
  double from = 0, to = 1;  // the part of the segment that lies between both pairs of sides
  const auto cut = [&from, &to](double start, double step, double low, double high) {
    if (step == 0) return start >= low && start <= high;
    const double first = (low - start) / step;
    const double second = (high - start) / step;
    from = std::max(from, std::min(first, second));
    to = std::min(to, std::max(first, second));
    return from <= to;
  };
  return cut(a.x, b.x - a.x, low_.x, high_.x) && cut(a.y, b.y - a.y, low_.y, high_.y);
}

QORMath2x2Matrix QORMath2x2Matrix::Rotation(double radians) {
  const double sine = std::sin(radians);
  const double cosine = std::cos(radians);
  return {{cosine, sine}, {-sine, cosine}};
}

void QORMath2x2Matrix::GetCoef(double coefficients[4]) const {
  first_.GetCoord(coefficients);
  second_.GetCoord(coefficients + 2);
}

QORMath2x2Matrix QORMath2x2Matrix::Inverse() const {
  const double determinant = GetDeterminant();
  if (determinant == 0) Refuse("a transformation that flattens the plane has no inverse", __LINE__);
  return {QORMathVector2D(second_.y, -first_.y) / determinant, QORMathVector2D(-second_.x, first_.x) / determinant};
}

QORMathTransformation2D QORMathTransformation2D::Rotation(const QORMathPoint2D& centre, double radians) {
  const QORMath2x2Matrix rotation = QORMath2x2Matrix::Rotation(radians);
  const QORMathVector2D toCentre = centre - QORMathPoint2D();
  return {rotation, toCentre - rotation * toCentre};
}

QORMathTransformation2D QORMathTransformation2D::Inverse() const {
  const QORMath2x2Matrix inverse = matrix_.Inverse();
  return {inverse, -(inverse * translation_)};
}

void QORMathTransformation2D::GetCoef(double coefficients[6]) const {
  matrix_.GetCoef(coefficients);
  translation_.GetCoord(coefficients + 4);
}

void QOR3x3Matrix::Multiply(const QOR3x3Matrix& other) {
  const auto& a = coefficients;
  const auto& b = other.coefficients;
  coefficients = {a[0] * b[0] + a[2] * b[1], a[1] * b[0] + a[3] * b[1],        a[0] * b[2] + a[2] * b[3],
                  a[1] * b[2] + a[3] * b[3], a[0] * b[4] + a[2] * b[5] + a[4], a[1] * b[4] + a[3] * b[5] + a[5]};
}
