// Geometry in space. Lengths in millimetres, angles in radians. A zero vector never gives an error or NaN: it stays
// zero when normalised, and becomes (1, 0, 0) as a direction.
#pragma once

#include <array>
#include <vector>

#include "host/math/math2d.h"

struct QORMathVector {
  double x = 0, y = 0, z = 0;

  constexpr QORMathVector() = default;
  constexpr QORMathVector(double x, double y, double z) : x(x), y(y), z(z) {}
  explicit constexpr QORMathVector(const double* coordinates)
      : x(coordinates[0]), y(coordinates[1]), z(coordinates[2]) {}

  constexpr double GetX() const { return x; }
  constexpr double GetY() const { return y; }
  void SetCoord(double newX, double newY, double newZ) { x = newX, y = newY, z = newZ; }
  void GetCoord(double* coordinates) const { coordinates[0] = x, coordinates[1] = y, coordinates[2] = z; }
  friend constexpr bool operator==(const QORMathVector&, const QORMathVector&) = default;

  double Norm() const;
  constexpr double SquareNorm() const { return x * x + y * y + z * z; }
  void Normalize();

  double GetAngleTo(const QORMathVector& other) const;  // in [0, π]; 0 when one vector is zero
  // In [0, 2π), counter-clockwise for an eye at the tip of the axis.
  double GetAngleTo(const QORMathVector& other, const QORMathVector& axis) const;
  int IsParallel(const QORMathVector& other) const;  // in either sense, within the angular tolerance
  int IsOrthogonal(const QORMathVector& other) const;

  constexpr QORMathVector operator-() const { return {-x, -y, -z}; }
  QORMathVector& operator+=(const QORMathVector& v) { return *this = *this + v; }
  QORMathVector& operator-=(const QORMathVector& v) { return *this = *this - v; }
  QORMathVector& operator*=(double factor) { return *this = *this * factor; }
  friend constexpr QORMathVector operator+(const QORMathVector& a, const QORMathVector& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
  }
  friend constexpr QORMathVector operator-(const QORMathVector& a, const QORMathVector& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
  }
  friend constexpr QORMathVector operator*(const QORMathVector& v, double f) { return {v.x * f, v.y * f, v.z * f}; }
  friend constexpr QORMathVector operator*(double f, const QORMathVector& v) { return v * f; }
  friend constexpr QORMathVector operator/(const QORMathVector& v, double d) { return {v.x / d, v.y / d, v.z / d}; }
  friend constexpr double operator*(const QORMathVector& a, const QORMathVector& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
  }
};
constexpr QORMathVector Cross(const QORMathVector& a, const QORMathVector& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

struct QORMathPoint {
  double x = 0, y = 0, z = 0;

  constexpr QORMathPoint() = default;
  constexpr QORMathPoint(double x, double y, double z) : x(x), y(y), z(z) {}
  explicit constexpr QORMathPoint(const double* coordinates)
      : x(coordinates[0]), y(coordinates[1]), z(coordinates[2]) {}

  constexpr double GetX() const { return x; }
  constexpr double GetY() const { return y; }
  void SetCoord(double newX, double newY, double newZ) { x = newX, y = newY, z = newZ; }
  void GetCoord(double* coordinates) const { coordinates[0] = x, coordinates[1] = y, coordinates[2] = z; }
  friend constexpr bool operator==(const QORMathPoint&, const QORMathPoint&) = default;

  double DistanceTo(const QORMathPoint& other) const;
  double SquareDistanceTo(const QORMathPoint& other) const;

  friend constexpr QORMathVector operator-(const QORMathPoint& a, const QORMathPoint& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
  }
  friend constexpr QORMathPoint operator+(const QORMathPoint& p, const QORMathVector& v) {
    return {p.x + v.x, p.y + v.y, p.z + v.z};
  }
  friend constexpr QORMathPoint operator-(const QORMathPoint& p, const QORMathVector& v) { return p + -v; }
  QORMathPoint& operator+=(const QORMathVector& v) { return *this = *this + v; }
  QORMathPoint& operator-=(const QORMathVector& v) { return *this = *this - v; }
};

// A vector of length 1. One whose squared length is exactly 1 already keeps its coordinates.
class QORMathDirection : public QORMathVector {
 public:
  constexpr QORMathDirection() : QORMathVector(1, 0, 0) {}
  QORMathDirection(double x, double y, double z) : QORMathDirection(QORMathVector(x, y, z)) {}
  QORMathDirection(const QORMathVector& vector);
};

// What the canonical form of a curve may be: tell the kinds apart by dynamic_cast.
class QORMathCurve {
 public:
  virtual ~QORMathCurve() = default;
};

// An unbounded line that remembers the length of the vector or segment it was made from.
class QORMathLine : public QORMathCurve {
 public:
  QORMathLine(const QORMathPoint& origin, const QORMathVector& vector)
      : origin_(origin), direction_(vector), length_(vector.Norm()) {}
  QORMathLine(const QORMathPoint& first, const QORMathPoint& second);  // equal points throw QORErrorGeometry

  QORMathPoint GetOrigin() const { return origin_; }
  QORMathDirection GetDirection() const { return direction_; }
  double GetLength() const { return length_; }
  QORMathPoint Project(const QORMathPoint& point) const;
  QORMathPoint EvalPoint(double t) const { return origin_ + t * direction_; }
  // The parameter of the point's foot: 1 when it lies between low and high, the tolerance included; else 0 and t is
  // untouched.
  int GetParam(const QORMathPoint& point, double tolerance, double low, double high, double& t) const;
  double DistanceTo(const QORMathPoint& point) const;
  double DistanceTo(const QORMathLine& other) const;
  // 1 when the nearest points are closer than the tolerance and both parameters lie within ±reach.
  int Intersect(const QORMathLine& other, double reach, double tolerance, double& t, double& tOther) const;

 private:
  QORMathPoint origin_;
  QORMathDirection direction_;
  double length_;
};

class QORMathCircle : public QORMathCurve {
 public:
  QORMathCircle(const QORMathPoint& center, double radius, const QORMathDirection& u, const QORMathDirection& v)
      : center_(center), radius_(radius), u_(u), v_(v) {}
  QORMathPoint GetCenter() const { return center_; }
  double GetRadius() const { return radius_; }
  void GetDirections(QORMathDirection& u, QORMathDirection& v) const { u = u_, v = v_; }

 private:
  QORMathPoint center_;
  double radius_;
  QORMathDirection u_, v_;
};

// A plane with an origin and two axes at right angles; by default the XY plane.
class QORMathPlane {
 public:
  QORMathPlane() : v_(0, 1, 0) {}
  // The first axis keeps its direction, the second is made square in the same plane. Parallel ones: any square second
  // axis.
  QORMathPlane(const QORMathPoint& origin, const QORMathVector& u, const QORMathVector& v);

  QORMathPoint GetOrigin() const { return origin_; }
  void GetDirections(QORMathDirection& u, QORMathDirection& v) const { u = u_, v = v_; }
  QORMathDirection GetNormal() const { return Cross(u_, v_); }
  void SetOrigin(const QORMathPoint& origin) { origin_ = origin; }
  int SetDirections(const QORMathVector& u, const QORMathVector& v);  // parallel: 0, and nothing changes

  void Project(const QORMathPoint& point, double& u, double& v) const;
  QORMathPoint Project(const QORMathPoint& point) const;
  QORMathPoint EvalPoint(double u, double v) const { return origin_ + u * u_ + v * v_; }
  // 1 and the parameters in the plane and on the line; parallel: 0, and the outputs are untouched.
  int Intersect(const QORMathLine& line, double& u, double& v, double& w, double tolerance) const;
  int Intersect(const QORMathPlane& other, QORMathLine& line) const;  // 1 = a line
  friend bool operator==(const QORMathPlane&, const QORMathPlane&) = default;

  // The origin and both directions in one row, as planes are stored.
  using Coordinates = std::array<double, 9>;
  explicit QORMathPlane(const Coordinates& c)
      : QORMathPlane({c[0], c[1], c[2]}, {c[3], c[4], c[5]}, {c[6], c[7], c[8]}) {}
  Coordinates GetCoordinates() const { return {origin_.x, origin_.y, origin_.z, u_.x, u_.y, u_.z, v_.x, v_.y, v_.z}; }

 private:
  QORMathPoint origin_;
  QORMathDirection u_, v_;
};
void Projection(const QORMathPoint& point, const QORMathPlane& plane, double& u, double& v);
// The same vector in the axes of another plane: shorter where that one is inclined, and nothing across it.
QORMathVector2D CarryVector(const QORMathVector2D& vector, const QORMathPlane& from, const QORMathPlane& to);
double Distance(const QORMathPoint& point, const QORMathPlane& plane);  // never negative

// An origin with three directions; by default the canonical axes.
class QORMathAxis {
 public:
  QORMathAxis() : second_(0, 1, 0), third_(0, 0, 1) {}
  QORMathAxis(const QORMathPoint& origin, const QORMathDirection& first, const QORMathDirection& second,
              const QORMathDirection& third)
      : origin_(origin), first_(first), second_(second), third_(third) {}
  QORMathPoint GetOrigin() const { return origin_; }
  void SetOrigin(const QORMathPoint& origin) { origin_ = origin; }
  QORMathDirection GetFirstDirection() const { return first_; }
  QORMathDirection GetSecondDirection() const { return second_; }
  QORMathDirection GetThirdDirection() const { return third_; }

 private:
  QORMathPoint origin_;
  QORMathDirection first_, second_, third_;
};
inline const QORMathAxis QORMathOIJK;

class QORMath3x3Matrix {
 public:
  constexpr QORMath3x3Matrix() : first_(1, 0, 0), second_(0, 1, 0), third_(0, 0, 1) {}
  constexpr QORMath3x3Matrix(const QORMathVector& firstColumn, const QORMathVector& secondColumn,
                             const QORMathVector& thirdColumn)
      : first_(firstColumn), second_(secondColumn), third_(thirdColumn) {}

  double GetTrace() const { return first_.x + second_.y + third_.z; }
  double GetDeterminant() const { return first_ * Cross(second_, third_); }
  QORMathVector GetColumn(int i) const { return i == 0 ? first_ : i == 1 ? second_ : third_; }  // from 0
  QORMath3x3Matrix Inverse() const;  // singular: throws QORErrorGeometry
  int IsIdentity() const;
  friend constexpr QORMathVector operator*(const QORMath3x3Matrix& m, const QORMathVector& v) {
    return m.first_ * v.x + m.second_ * v.y + m.third_ * v.z;
  }
  friend QORMath3x3Matrix operator*(const QORMath3x3Matrix& a, const QORMath3x3Matrix& b) {
    return {a * b.first_, a * b.second_, a * b.third_};
  }

 private:
  QORMathVector first_, second_, third_;
};

// Matrix, then translation; the identity by default. (A * B) * p applies B first.
class QORMathTransformation {
 public:
  QORMathTransformation() = default;
  QORMathTransformation(const QORMath3x3Matrix& matrix, const QORMathVector& translation)
      : matrix_(matrix), translation_(translation) {}
  QORMathTransformation(const QORMathAxis& from, const QORMathAxis& to);  // carries the one onto the other
  static QORMathTransformation Rotation(const QORMathLine& axis, double radians);
  void SetFromOIJKToAxis(const QORMathAxis& to) { *this = QORMathTransformation(QORMathOIJK, to); }

  QORMath3x3Matrix GetMatrix() const { return matrix_; }
  QORMathVector GetVector() const { return translation_; }
  QORMathTransformation Inverse() const;
  void GetCoef(double coefficients[12]) const;  // three columns, then the translation

  int IsIdentity() const;
  int IsIsometry() const;                 // mirrors are isometries
  int IsSimilitude(double& ratio) const;  // an isometry times a factor
  int IsScaling(double& ratio) const;     // a factor alone

  friend QORMathPoint operator*(const QORMathTransformation& t, const QORMathPoint& p) {
    return QORMathPoint() + (t.matrix_ * QORMathVector(p.x, p.y, p.z) + t.translation_);
  }
  friend QORMathVector operator*(const QORMathTransformation& t, const QORMathVector& v) { return t.matrix_ * v; }
  friend QORMathPlane operator*(const QORMathTransformation& t, const QORMathPlane& plane);
  friend QORMathTransformation operator*(const QORMathTransformation& a, const QORMathTransformation& b) {
    return {a.matrix_ * b.matrix_, a.matrix_ * b.translation_ + a.translation_};
  }

 private:
  QORMath3x3Matrix matrix_;
  QORMathVector translation_;
};

class QORMathSetOfPoints {
 public:
  explicit QORMathSetOfPoints(int count) : points_(count) {}
  void SetPoint(int i, const QORMathPoint& point) { points_.at(i) = point; }  // from 0
  // The smallest space that holds all points within the length tolerance: a point, line, plane or all of space
  // (dimension 0 to 3), with unit vectors at right angles for its dimensions.
  void GetAffineSpace(QORMathPoint& origin, QORMathVector& v1, QORMathVector& v2, QORMathVector& v3,
                      int& dimension) const;

 private:
  std::vector<QORMathPoint> points_;
};

class QORMathBox {
 public:
  QORMathBox() = default;
  QORMathBox(const QORMathPoint& corner, const QORMathPoint& opposite);
  QORMathPoint GetLowLimit() const { return low_; }
  QORMathPoint GetHigh() const { return high_; }

 private:
  QORMathPoint low_, high_;
};
