// Plane geometry. Lengths in millimetres, angles in radians, rotations counter-clockwise. A zero vector never gives an
// error or NaN: it stays zero when normalised, and becomes (1, 0) as a direction.
#pragma once

#include <array>

constexpr double QORPI = 3.14159265358979323846;
constexpr double QOR2PI = 2 * QORPI;
constexpr double QORPIBY2 = QORPI / 2;
constexpr double QORRadianToDegree = 180 / QORPI;
constexpr double QORDegreeToRadian = QORPI / 180;
constexpr double QOREpsilon = 1e-12;

struct QORTolerance {
  double angular = 1e-6;    // radians
  double parallel = 5e-13;  // for 1 - cos of an angle: half the square of the angular one
  double length = 1e-3;     // millimetres
  double intersection = 1e-9;
};
const QORTolerance& QORGetDefaultTolerance();

struct QORMathVector2D {
  double x = 0, y = 0;

  constexpr QORMathVector2D() = default;
  constexpr QORMathVector2D(double x, double y) : x(x), y(y) {}
  explicit constexpr QORMathVector2D(const double* coordinates) : x(coordinates[0]), y(coordinates[1]) {}

  constexpr double GetX() const { return x; }
  constexpr double GetY() const { return y; }
  void SetCoord(double newX, double newY) { x = newX, y = newY; }
  void GetCoord(double* coordinates) const { coordinates[0] = x, coordinates[1] = y; }
  friend constexpr bool operator==(const QORMathVector2D&, const QORMathVector2D&) = default;

  double Norm() const;
  constexpr double SquareNorm() const { return x * x + y * y; }
  void Normalize();

  double GetAngleTo(const QORMathVector2D& other) const;          // radians in (-π, π]; 0 when one vector is zero
  double AngleTo(const QORMathVector2D& other) const;             // the same in DEGREES
  double GetOrientedAngleTo(const QORMathVector2D& other) const;  // radians in [0, 2π)
  int IsParallel(const QORMathVector2D& other) const;             // in either sense, within the angular tolerance
  int IsOrthogonal(const QORMathVector2D& other) const;

  constexpr QORMathVector2D operator-() const { return {-x, -y}; }
  QORMathVector2D& operator+=(const QORMathVector2D& v) { return *this = *this + v; }
  QORMathVector2D& operator-=(const QORMathVector2D& v) { return *this = *this - v; }
  QORMathVector2D& operator*=(double factor) { return *this = *this * factor; }
  friend constexpr QORMathVector2D operator+(const QORMathVector2D& a, const QORMathVector2D& b) {
    return {a.x + b.x, a.y + b.y};
  }
  friend constexpr QORMathVector2D operator-(const QORMathVector2D& a, const QORMathVector2D& b) {
    return {a.x - b.x, a.y - b.y};
  }
  friend constexpr QORMathVector2D operator*(const QORMathVector2D& v, double factor) {
    return {v.x * factor, v.y * factor};
  }
  friend constexpr QORMathVector2D operator*(double factor, const QORMathVector2D& v) { return v * factor; }
  friend constexpr QORMathVector2D operator/(const QORMathVector2D& v, double divisor) {
    return {v.x / divisor, v.y / divisor};
  }
  friend constexpr double operator*(const QORMathVector2D& a, const QORMathVector2D& b) {
    return a.x * b.x + a.y * b.y;
  }
};
// In its direction, of length 1; a zero vector stays zero.
inline QORMathVector2D Unit(QORMathVector2D vector) {
  vector.Normalize();
  return vector;
}
// Whether a text along it is read from below or from the right.
bool IsReadable(const QORMathVector2D& direction);
constexpr QORMathVector2D Turned(const QORMathVector2D& v) { return {-v.y, v.x}; }  // a quarter, counter-clockwise
constexpr double Cross(const QORMathVector2D& a, const QORMathVector2D& b) { return a.x * b.y - a.y * b.x; }

struct QORMathPoint2D {
  double x = 0, y = 0;

  constexpr QORMathPoint2D() = default;
  constexpr QORMathPoint2D(double x, double y) : x(x), y(y) {}
  explicit constexpr QORMathPoint2D(const double* coordinates) : x(coordinates[0]), y(coordinates[1]) {}

  constexpr double GetX() const { return x; }
  constexpr double GetY() const { return y; }
  void SetCoord(double newX, double newY) { x = newX, y = newY; }
  void GetCoord(double* coordinates) const { coordinates[0] = x, coordinates[1] = y; }
  friend constexpr bool operator==(const QORMathPoint2D&, const QORMathPoint2D&) = default;

  double DistanceTo(const QORMathPoint2D& other) const;
  double SquareDistanceTo(const QORMathPoint2D& other) const;
  QORMathPoint2D Rotated(const QORMathPoint2D& centre, double radians) const;

  friend constexpr QORMathVector2D operator-(const QORMathPoint2D& a, const QORMathPoint2D& b) {
    return {a.x - b.x, a.y - b.y};
  }
  friend constexpr QORMathPoint2D operator+(const QORMathPoint2D& p, const QORMathVector2D& v) {
    return {p.x + v.x, p.y + v.y};
  }
  friend constexpr QORMathPoint2D operator-(const QORMathPoint2D& p, const QORMathVector2D& v) {
    return {p.x - v.x, p.y - v.y};
  }
  QORMathPoint2D& operator+=(const QORMathVector2D& v) { return *this = *this + v; }
  QORMathPoint2D& operator-=(const QORMathVector2D& v) { return *this = *this - v; }
};

// A vector of length 1. One whose squared length is exactly 1 already keeps its coordinates.
class QORMathDirection2D : public QORMathVector2D {
 public:
  constexpr QORMathDirection2D() : QORMathVector2D(1, 0) {}
  QORMathDirection2D(double x, double y) : QORMathDirection2D(QORMathVector2D(x, y)) {}
  QORMathDirection2D(const QORMathVector2D& vector);
};

// An unbounded line; by default the x axis. A zero direction is allowed: the line then acts as its origin.
class QORMathLine2D {
 public:
  QORMathLine2D() : direction_(1, 0) {}
  QORMathLine2D(const QORMathPoint2D& origin, const QORMathVector2D& direction)
      : origin_(origin), direction_(direction) {}
  QORMathLine2D(const QORMathPoint2D& first,
                const QORMathPoint2D& second);  // unit direction; equal points throw QORErrorGeometry

  QORMathPoint2D GetOrigin() const { return origin_; }
  QORMathVector2D GetDirection() const { return direction_; }  // as given
  double Project(const QORMathPoint2D& point) const;           // parameter of the foot, in units of the direction
  QORMathPoint2D EvalPoint(double t) const { return origin_ + t * direction_; }
  double DistanceTo(const QORMathPoint2D& point) const;
  // 0 parallel, 1 one point, 2 the same line; the parameters are written for 1 only.
  int Intersect(const QORMathLine2D& other, double& t, double& tOther) const;

 private:
  QORMathPoint2D origin_;
  QORMathVector2D direction_;
};
double Distance(const QORMathPoint2D& point, const QORMathLine2D& line);

// An arc through three points, always counter-clockwise: a mirrored arc has its ends exchanged.
class QORMathCircleArc2D {
 public:
  // Equal ends (within the length tolerance) make a full circle with the middle point opposite. Points in one line
  // throw QORErrorGeometry.
  QORMathCircleArc2D(const QORMathPoint2D& a, const QORMathPoint2D& middle, const QORMathPoint2D& b);

  QORMathPoint2D GetCenter() const { return center_; }
  double GetRadius() const { return radius_; }
  double GetStartAngle() const { return start_; }  // in [0, 2π)
  double GetEndAngle() const { return end_; }      // in (start, start + 2π]

 private:
  QORMathPoint2D center_;
  double radius_, start_, end_;
};

// A rectangle along the axes; empty by default.
class QORMathBox2D {
 public:
  QORMathBox2D() = default;
  QORMathBox2D(const QORMathPoint2D& corner, const QORMathPoint2D& opposite);

  int IsEmpty() const { return isEmpty_; }
  void AddInside(const QORMathPoint2D& point);
  void AddInside(const QORMathBox2D& box);
  void Inflate(double margin);                          // a negative margin that eats the whole box leaves it empty
  int IsContaining(const QORMathPoint2D& point) const;  // the border belongs to the box
  int IsCrossing(const QORMathPoint2D& a, const QORMathPoint2D& b) const;  // the segment has a point in the box
  QORMathPoint2D GetLow() const { return low_; }
  QORMathPoint2D GetHigh() const { return high_; }

 private:
  QORMathPoint2D low_, high_;
  bool isEmpty_ = true;
};

class QORMath2x2Matrix {
 public:
  constexpr QORMath2x2Matrix() : first_(1, 0), second_(0, 1) {}
  constexpr QORMath2x2Matrix(const QORMathVector2D& firstColumn, const QORMathVector2D& secondColumn)
      : first_(firstColumn), second_(secondColumn) {}
  static QORMath2x2Matrix Rotation(double radians);

  double GetDeterminant() const { return Cross(first_, second_); }
  void GetCoef(double coefficients[4]) const;  // column by column
  friend QORMathVector2D operator*(const QORMath2x2Matrix& m, const QORMathVector2D& v) {
    return m.first_ * v.x + m.second_ * v.y;
  }
  friend QORMath2x2Matrix operator*(const QORMath2x2Matrix& a, const QORMath2x2Matrix& b) {
    return {a * b.first_, a * b.second_};
  }
  QORMath2x2Matrix Inverse() const;  // singular: throws QORErrorGeometry

 private:
  QORMathVector2D first_, second_;
};

// Matrix, then translation; the identity by default. (A * B) * p applies B first.
class QORMathTransformation2D {
 public:
  QORMathTransformation2D() = default;
  QORMathTransformation2D(const QORMath2x2Matrix& matrix, const QORMathVector2D& translation)
      : matrix_(matrix), translation_(translation) {}
  static QORMathTransformation2D Rotation(const QORMathPoint2D& centre, double radians);

  QORMath2x2Matrix GetMatrix() const { return matrix_; }
  QORMathVector2D GetVector() const { return translation_; }
  QORMathTransformation2D Inverse() const;
  void GetCoef(double coefficients[6]) const;  // images of the x axis and the y axis, then the translation

  friend QORMathPoint2D operator*(const QORMathTransformation2D& t, const QORMathPoint2D& p) {
    return QORMathPoint2D() + (t.matrix_ * QORMathVector2D(p.x, p.y) + t.translation_);
  }
  friend QORMathVector2D operator*(const QORMathTransformation2D& t, const QORMathVector2D& v) { return t.matrix_ * v; }
  friend QORMathTransformation2D operator*(const QORMathTransformation2D& a, const QORMathTransformation2D& b) {
    return {a.matrix_ * b.matrix_, a.matrix_ * b.translation_ + a.translation_};
  }

 private:
  QORMath2x2Matrix matrix_;
  QORMathVector2D translation_;
};

// For display only, in single precision.
struct QORMathPoint2Df {
  float x = 0, y = 0;
};
struct QORMathVector2Df {
  float x = 0, y = 0;
};
class QOR3x3Matrix {
 public:
  QOR3x3Matrix() : coefficients{1, 0, 0, 1, 0, 0} {}
  QOR3x3Matrix(const QORMathVector2Df& firstColumn, const QORMathVector2Df& secondColumn,
               const QORMathVector2Df& translation)
      : coefficients{firstColumn.x, firstColumn.y, secondColumn.x, secondColumn.y, translation.x, translation.y} {}
  void Multiply(const QOR3x3Matrix& other);  // this = this * other: other is applied first

  std::array<float, 6> coefficients;  // two columns, then the translation
};
