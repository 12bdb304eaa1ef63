/*
 * Implements the vector, line, plane, matrix and transformation operations that are too long for
 * inline code. Most of them rest on the dot and cross products, and on directions having length 1,
 * so that a dot product with a direction is directly a length along it. Parallel and square tests
 * share one angular tolerance and scale it by the lengths of the vectors. Degenerate input mostly
 * gives a return value of 0 with the outputs untouched, while equal line points and singular
 * matrices throw.
 */
#include "host/math/math3d.h"

#include <algorithm>
#include <cmath>

#include "host/runtime/error.h"

namespace {

// The caller passes its own line number, so the error points at the failed check and not at this
// helper.
[[noreturn]] void Refuse(const char* reason, int line) {
  QORError::Throw(new QORErrorGeometry(reason), __FILE__, line);
}

double AngularTolerance() { return QORGetDefaultTolerance().angular; }

// Any direction square to the given one.
QORMathDirection SquareTo(const QORMathDirection& direction) {
  // The axis crossed with must not be nearly parallel to the direction. With |x| below 0.9 the
  // product with X is longer than 0.43; otherwise |y| is below 0.44 and Y serves.
  const QORMathVector away = std::abs(direction.x) < 0.9 ? QORMathVector(1, 0, 0) : QORMathVector(0, 1, 0);
  return Cross(direction, away);
}

// The part of a vector that is square to a direction.
QORMathVector Rejected(const QORMathVector& vector, const QORMathDirection& direction) {
  return vector - (vector * direction) * direction;
}

QORMath3x3Matrix Columns(const QORMathAxis& axis) {
  return {axis.GetFirstDirection(), axis.GetSecondDirection(), axis.GetThirdDirection()};
}

}  // namespace

double QORMathVector::Norm() const { return std::hypot(x, y, z); }

void QORMathVector::Normalize() {
  const double norm = Norm();
  if (norm > 0) *this = *this / norm;
}

double QORMathVector::GetAngleTo(const QORMathVector& other) const {
  // Both arguments carry the same factor, the product of the lengths, so nothing needs
  // normalising. With a zero vector the second could be -0, for which atan2 would give π instead
  // of 0.
  return std::atan2(Cross(*this, other).Norm(), *this * other + 0.0);  // without the sign of a negative zero
}

double QORMathVector::GetAngleTo(const QORMathVector& other, const QORMathVector& axis) const {
  const double angle = GetAngleTo(other);
  if (Cross(*this, other) * axis >= 0) return angle;
  // The turn goes the other way round the axis: from X to -Y about Z the plain angle is π/2 and
  // the result 3π/2. A tiny angle can round to a full turn, which becomes 0 to keep 2π out of the
  // range.
  return QOR2PI - angle < QOR2PI ? QOR2PI - angle : 0;
}

int QORMathVector::IsParallel(const QORMathVector& other) const {
  // The cross product's length is the sine times both lengths. A zero vector therefore counts as
  // parallel to everything, and by the test below as orthogonal too.
  return Cross(*this, other).Norm() <= AngularTolerance() * Norm() * other.Norm();
}

int QORMathVector::IsOrthogonal(const QORMathVector& other) const {
  return std::abs(*this * other) <= AngularTolerance() * Norm() * other.Norm();
}

double QORMathPoint::DistanceTo(const QORMathPoint& other) const { return (other - *this).Norm(); }
double QORMathPoint::SquareDistanceTo(const QORMathPoint& other) const { return (other - *this).SquareNorm(); }

QORMathDirection::QORMathDirection(const QORMathVector& vector) : QORMathVector(vector) {
  if (SquareNorm() == 1) return;
  Normalize();
  // Tested after normalising, because a very short vector can have a squared length that
  // underflows to 0 and still have a usable direction.
  if (SquareNorm() == 0) SetCoord(1, 0, 0);
}

QORMathLine::QORMathLine(const QORMathPoint& first, const QORMathPoint& second) : QORMathLine(first, second - first) {
  if (length_ == 0) Refuse("a line needs two different points", __LINE__);
}

QORMathPoint QORMathLine::Project(const QORMathPoint& point) const { return EvalPoint((point - origin_) * direction_); }

int QORMathLine::GetParam(const QORMathPoint& point, double tolerance, double low, double high, double& t) const {
  const double foot = (point - origin_) * direction_;
  // The tolerance only widens the test; t is not clamped. With low 0 and tolerance 0.1, a foot at
  // -0.05 is accepted and returned as -0.05.
  if (foot < low - tolerance || foot > high + tolerance) return 0;
  t = foot;
  return 1;
}

double QORMathLine::DistanceTo(const QORMathPoint& point) const { return Cross(direction_, point - origin_).Norm(); }

double QORMathLine::DistanceTo(const QORMathLine& other) const {
  // The common perpendicular below does not exist for parallel lines, but there any point of the
  // other line is equally far away.
  if (direction_.IsParallel(other.direction_)) return DistanceTo(other.origin_);
  const QORMathDirection across = Cross(direction_, other.direction_);
  return std::abs((other.origin_ - origin_) * across);
}

int QORMathLine::Intersect(const QORMathLine& other, double reach, double tolerance, double& t, double& tOther) const {
  if (direction_.IsParallel(other.direction_)) return 0;
  const QORMathVector between = other.origin_ - origin_;
  const QORMathVector cross = Cross(direction_, other.direction_);
  // Parameters of the two mutually nearest points; the parallel test keeps the divisor from zero.
  // For the X axis and a line along Y from (3, -2, 0) they are 3 and 2, both meaning (3, 0, 0).
  const double nearest = Cross(between, other.direction_) * cross / cross.SquareNorm();
  const double nearestOther = Cross(between, direction_) * cross / cross.SquareNorm();
  if (std::abs(nearest) > reach || std::abs(nearestOther) > reach) return 0;
  if (EvalPoint(nearest).DistanceTo(other.EvalPoint(nearestOther)) >= tolerance) return 0;
  t = nearest;
  tOther = nearestOther;
  return 1;
}

QORMathPlane::QORMathPlane(const QORMathPoint& origin, const QORMathVector& u, const QORMathVector& v)
    : origin_(origin) {
  // On failure u still decides the first axis, and v is dropped. For u = (2, 0, 0) and v = (5, 0,
  // 0) the axes become X and Z.
  if (SetDirections(u, v)) return;
  u_ = u;
  v_ = SquareTo(u_);
}

int QORMathPlane::SetDirections(const QORMathVector& u, const QORMathVector& v) {
  // This must come before the assignments, so that a refused call leaves the plane as it was.
  if (u.IsParallel(v)) return 0;
  u_ = u;
  // Uses the normalised u_, since Rejected needs a length of 1. With u = (2, 0, 0), v = (1, 1, 0)
  // becomes (0, 1, 0).
  v_ = Rejected(v, u_);
  return 1;
}

void QORMathPlane::Project(const QORMathPoint& point, double& u, double& v) const {
  u = (point - origin_) * u_;
  v = (point - origin_) * v_;
}

QORMathPoint QORMathPlane::Project(const QORMathPoint& point) const {
  double u, v;
  Project(point, u, v);
  return EvalPoint(u, v);
}

int QORMathPlane::Intersect(const QORMathLine& line, double& u, double& v, double& w, double tolerance) const {
  const QORMathDirection normal = GetNormal();
  const double slope = line.GetDirection() * normal;
  // The slope is the sine of the angle between line and plane, so the tolerance acts here as an
  // angle and not as a length.
  if (std::abs(slope) < std::max(tolerance, QOREpsilon)) return 0;
  w = (origin_ - line.GetOrigin()) * normal / slope;
  Project(line.EvalPoint(w), u, v);
  return 1;
}

int QORMathPlane::Intersect(const QORMathPlane& other, QORMathLine& line) const {
  const QORMathDirection normal = GetNormal();
  const QORMathDirection otherNormal = other.GetNormal();
  if (normal.IsParallel(otherNormal)) return 0;
  const QORMathDirection direction = Cross(normal, otherNormal);
  // From this plane's origin, in this plane and square to the common line, to the other plane.
  const QORMathVector across = Cross(direction, normal);
  // The divisor is nonzero because the normals are not parallel. From the XY plane to the plane x
  // = 3, across is X and the distance 3, so the line starts at (3, 0, 0).
  const double distance = (other.origin_ - origin_) * otherNormal / (across * otherNormal);
  line = QORMathLine(origin_ + distance * across, direction);
  return 1;
}

void Projection(const QORMathPoint& point, const QORMathPlane& plane, double& u, double& v) {
  plane.Project(point, u, v);
}

// Projects both ends of the vector and subtracts, which cancels the offset between the origins. If
// the second axes are 60° apart about a shared first axis, (0, 2) becomes (0, 1).
QORMathVector2D CarryVector(const QORMathVector2D& vector, const QORMathPlane& from, const QORMathPlane& to) {
  QORMathPoint2D start, end;
  to.Project(from.GetOrigin(), start.x, start.y);
  to.Project(from.EvalPoint(vector.x, vector.y), end.x, end.y);
  return end - start;
}

double Distance(const QORMathPoint& point, const QORMathPlane& plane) {
  return std::abs((point - plane.GetOrigin()) * plane.GetNormal());
}

QORMath3x3Matrix QORMath3x3Matrix::Inverse() const {
  const double determinant = GetDeterminant();
  // Only an exact zero is refused; a nearly singular matrix is inverted with very large entries.
  if (determinant == 0) Refuse("a transformation that flattens space has no inverse", __LINE__);
  const QORMathVector a = Cross(second_, third_) / determinant;  // the rows of the inverse
  const QORMathVector b = Cross(third_, first_) / determinant;
  const QORMathVector c = Cross(first_, second_) / determinant;
  // The constructor takes columns, so the three rows are transposed here.
  return {{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}};
}

// The inverse turns a vector into coordinates along the directions of from, and the other matrix
// rebuilds it along those of to. The directions need not be square to each other, but those of
// from must not lie in one plane, or Inverse throws.
QORMathTransformation::QORMathTransformation(const QORMathAxis& from, const QORMathAxis& to)
    : matrix_(Columns(to) * Columns(from).Inverse()) {
  // Chosen so that the origin of from lands exactly on that of to, after the matrix has moved it.
  translation_ = to.GetOrigin() - (QORMathPoint() + matrix_ * (from.GetOrigin() - QORMathPoint()));
}

QORMathTransformation QORMathTransformation::Rotation(const QORMathLine& axis, double radians) {
  const QORMathDirection k = axis.GetDirection();
  const double cosine = std::cos(radians);
  const double sine = std::sin(radians);
  // Rodrigues' formula, which needs k to have length 1. A quarter turn about Z carries X to Y.
  const auto turned = [&](const QORMathVector& v) {
    return v * cosine + Cross(k, v) * sine + k * (k * v * (1 - cosine));
  };
  const QORMath3x3Matrix rotation(turned({1, 0, 0}), turned({0, 1, 0}), turned({0, 0, 1}));
  const QORMathVector toAxis = axis.GetOrigin() - QORMathPoint();
  // This translation keeps the points of the axis where they are, although the matrix turns about
  // the world origin.
  return {rotation, toAxis - rotation * toAxis};
}

QORMathTransformation QORMathTransformation::Inverse() const {
  const QORMath3x3Matrix inverse = matrix_.Inverse();
  // Solving q = M * p + t for p gives the inverse matrix times q, minus the inverse matrix times
  // t.
  return {inverse, -(inverse * translation_)};
}

void QORMathTransformation::GetCoef(double coefficients[12]) const {
  for (int i = 0; i < 3; ++i) matrix_.GetColumn(i).GetCoord(coefficients + 3 * i);
  translation_.GetCoord(coefficients + 9);
}

int QORMath3x3Matrix::IsIdentity() const {
  double ratio;
  // ratio is set only when IsScaling succeeds, so the order of the two tests matters.
  return QORMathTransformation(*this, {}).IsScaling(ratio) && std::abs(ratio - 1) < QOREpsilon;
}

int QORMathTransformation::IsIdentity() const { return matrix_.IsIdentity() && translation_.Norm() < QOREpsilon; }

int QORMathTransformation::IsIsometry() const {
  double ratio;
  return IsSimilitude(ratio) && std::abs(ratio - 1) < AngularTolerance();
}

int QORMathTransformation::IsSimilitude(double& ratio) const {
  const QORMathVector a = matrix_.GetColumn(0), b = matrix_.GetColumn(1), c = matrix_.GetColumn(2);
  const double norm = a.Norm();
  const auto isAsLong = [norm](const QORMathVector& v) {
    return std::abs(v.Norm() - norm) <= AngularTolerance() * norm;
  };
  // Without the zero test a null matrix would pass all the others. The sign of the determinant is
  // not looked at, so mirrors pass, and neither is the translation.
  if (norm == 0 || !isAsLong(b) || !isAsLong(c) || !a.IsOrthogonal(b) || !b.IsOrthogonal(c) || !c.IsOrthogonal(a))
    return 0;
  ratio = norm;
  return 1;
}

int QORMathTransformation::IsScaling(double& ratio) const {
  // The factor keeps its sign: a point reflection gives -1 here, while IsSimilitude gives the
  // length 1.
  const double factor = matrix_.GetColumn(0).x;
  const QORMathVector axes[3] = {{factor, 0, 0}, {0, factor, 0}, {0, 0, factor}};
  for (int i = 0; i < 3; ++i)
    if ((matrix_.GetColumn(i) - axes[i]).Norm() > QOREpsilon * std::max(1.0, std::abs(factor))) return 0;
  if (factor == 0) return 0;
  ratio = factor;
  return 1;
}

QORMathPlane operator*(const QORMathTransformation& t, const QORMathPlane& plane) {
  QORMathDirection u, v;
  plane.GetDirections(u, v);
  // The plane constructor makes the carried axes square again, so under a shear only the first
  // keeps its carried direction.
  return {t * plane.GetOrigin(), t * QORMathVector(u), t * QORMathVector(v)};
}

void QORMathSetOfPoints::GetAffineSpace(QORMathPoint& origin, QORMathVector& v1, QORMathVector& v2, QORMathVector& v3,
                                        int& dimension) const {
  dimension = 0;
  if (points_.empty()) return;
  origin = points_.front();
  QORMathVector* const axes[3] = {&v1, &v2, &v3};
  while (dimension < 3) {
    // The point that lies farthest outside the space found so far gives the next direction.
    QORMathVector farthest;
    for (const QORMathPoint& point : points_) {
      QORMathVector outside = point - origin;
      // Takes away what the unit axes found so far already cover. For (0, 0, 0), (4, 0, 0) and (1,
      // 2, 0) the passes give X, then Y, then nothing, so the dimension is 2.
      for (int i = 0; i < dimension; ++i) outside -= (outside * *axes[i]) * *axes[i];
      if (outside.SquareNorm() > farthest.SquareNorm()) farthest = outside;
    }
    // Vectors beyond the dimension reached stay untouched.
    if (farthest.Norm() <= QORGetDefaultTolerance().length) return;
    farthest.Normalize();
    *axes[dimension++] = farthest;
  }
}

// Sorts each coordinate by itself, so any two opposite corners will do, in either order.
QORMathBox::QORMathBox(const QORMathPoint& corner, const QORMathPoint& opposite)
    : low_(std::min(corner.x, opposite.x), std::min(corner.y, opposite.y), std::min(corner.z, opposite.z)),
      high_(std::max(corner.x, opposite.x), std::max(corner.y, opposite.y), std::max(corner.z, opposite.z)) {}
