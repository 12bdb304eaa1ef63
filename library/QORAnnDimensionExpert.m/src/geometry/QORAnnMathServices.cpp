/*
 * Gives the geometry classes shared numeric helpers: angle and normal conventions, tolerant
 * comparisons, plane and curve access, and a solver for quartic equations. The functions keep no
 * state between calls. The solver is a chain: SolveQuarticScaled() picks the form of the equation,
 * SolveQuartic() takes a root from SolveCubic() and uses it to split the quartic into two calls of
 * SolveQuadratic().
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/modeler/geometry.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);
constexpr double numericTolerance = GetAnnTolerance(AnnNumeric);
constexpr double angularTolerance = GetAnnTolerance(AnnAngular);

// The real roots of x³ + p x² + q x + r = 0; only the single one when two meet.
int SolveCubic(double roots[3], double p, double q, double r) {
  const double Q = (p * p - 3 * q) / 9, R = (2 * p * p * p - 9 * p * q + 27 * r) / 54;
  // Three distinct real roots exist when Q³ exceeds R², which also makes Q positive for the square
  // roots below. For x³ - 7x + 6, Q is 7/3 and R is 3; 12.7 exceeds 9, and the turns give -3, 2
  // and 1.
  if (const double cube = Q * Q * Q; cube > R * R) {
    const double theta = std::acos(std::clamp(R / std::sqrt(cube), -1.0, 1.0));
    int count = 0;
    for (const double turn : {0.0, QOR2PI, -QOR2PI})
      roots[count++] = -2 * std::sqrt(Q) * std::cos((theta + turn) / 3) - p / 3;
    return count;
  }
  const double A = -std::copysign(std::cbrt(std::abs(R) + std::sqrt(R * R - Q * Q * Q)), R);
  // A is zero when Q and R both are; the triple root is then -p / 3, and Q / A would divide by
  // zero.
  roots[0] = A + (A == 0 ? 0 : Q / A) - p / 3;
  return 1;
}

// Both roots of x² + b x + c = 0, or none.
int SolveQuadratic(double roots[2], double b, double c) {
  const double discriminant = b * b - 4 * c;
  if (!(discriminant > 0)) return 0;
  // Giving the square root the sign of b adds two numbers of like sign, so no digits cancel; the
  // other root follows from the product c. For x² - 5x + 6 this gives 3, then 6 / 3 = 2.
  roots[0] = -(b + std::copysign(std::sqrt(discriminant), b)) / 2;
  roots[1] = std::abs(roots[0]) < numericTolerance ? 0 : c / roots[0];
  return 2;
}

}  // namespace

double QORAnnMathServices::AnnAngleRefLdr(const QORMathVector2D& first, const QORMathVector2D& second) {
  if (first.Norm() <= lengthTolerance || second.Norm() <= lengthTolerance) return 0;
  const double radians = Turned(first).GetOrientedAngleTo(second);
  // Angles strictly between 90 and 135 degrees get half a turn more: 100 becomes 280, while 140
  // stays.
  return radians > QORPIBY2 && radians < 1.5 * QORPIBY2 ? radians + QORPI : radians;
}

QORMathDirection2D QORAnnMathServices::AnnOrientNormal(const QORMathVector2D& normal,
                                                       const QORAnnConfiguration& configuration) {
  const QORMathDirection2D x(1, 0), y(0, 1);
  bool isAlongX, isAlongY;
  if (configuration.IsEffective(SinceParallelNormals)) {
    isAlongX = normal.IsParallel(x);
    isAlongY = normal.IsParallel(y);
  } else {
    // The second test keeps a zero vector out of the x case; it passes the y test instead and
    // comes back as y.
    isAlongX = std::abs(normal.y) < lengthTolerance && std::abs(normal.x) > std::abs(normal.y);
    isAlongY = std::abs(normal.x) < lengthTolerance;
  }
  if (isAlongX) return x;
  if (isAlongY) return y;
  return normal.y < 0 ? -normal : normal;
}

int QORAnnMathServices::AnnOrientVector(QORMathVector2D& vector) {
  if (IsReadable(vector)) return 0;
  vector = -vector;
  return 1;
}

void QORAnnMathServices::FormatAngle(double& radians) {
  // fmod keeps the sign, hence the turn added to negative angles. A result near zero becomes a
  // full turn: -90 degrees gives 270, and 0 gives 360.
  radians = std::fmod(radians, QOR2PI);
  if (radians < -angularTolerance) radians += QOR2PI;
  if (radians < angularTolerance) radians = QOR2PI;
}

int QORAnnMathServices::AreIdentical(const QORMathPlane& first, const QORMathPlane& second) {
  // Opposite normals pass too, so two planes facing opposite ways can be identical.
  return Cross(first.GetNormal(), second.GetNormal()).Norm() < lengthTolerance &&
         Distance(second.GetOrigin(), first) < lengthTolerance;
}

int QORAnnMathServices::AreIdentical(const QORMathPoint2D& first, const QORMathPoint2D& second) {
  return first.SquareDistanceTo(second) + numericTolerance < lengthTolerance * lengthTolerance;
}

int QORAnnMathServices::AreIdentical(const QORMathTransformation& first, const QORMathTransformation& second) {
  double a[12], b[12];
  first.GetCoef(a);
  second.GetCoef(b);
  return std::equal(a, a + 12, b, [](double x, double y) { return std::abs(x - y) <= lengthTolerance; });
}

QORMathVector2D QORAnnMathServices::GetWayToInfinity(const QORMathPoint2D& origin,
                                                     const QORMathDirection2D& direction) {
  // The factor 2 carries even a diagonal way past a per-coordinate infinity test: along (0.707,
  // 0.707) from (0,0), each coordinate is about 1.41 times the tolerance. Adding the origin's
  // distance makes up for an origin lying on the opposite side.
  return 2 * (GetAnnTolerance(AnnInfinity) + origin.DistanceTo({})) * direction;
}

void QORAnnMathServices::GetCurveExtremities(const QORPCurve_var& curve, QORMathPoint2D& start, QORMathPoint2D& end) {
  if (!curve) return;
  start = curve->EvalUV(curve->GetLimits().GetLow());
  end = curve->EvalUV(curve->GetLimits().GetHigh());
}

QORMathPlane QORAnnMathServices::GetViewPlane(QORBaseUnknown* view) {
  const QORIView_var asView = view;
  if (!asView) AnnReport("Unexpected error");
  return QORPlaneOfView(asView);
}

double QORAnnMathServices::GetScaleRatio(const QORMathTransformation& transformation) {
  double ratio;
  return transformation.IsScaling(ratio) || transformation.IsSimilitude(ratio) ? ratio : 0;
}

int QORAnnMathServices::IsReflection2D(const QORMathTransformation2D& transformation) {
  double coefficients[4];
  transformation.GetMatrix().GetCoef(coefficients);
  // Among matrices that preserve lengths, determinant -1 together with equal off-diagonal terms
  // marks a reflection; swapping x and y, with rows (0,1) and (1,0), is one.
  return std::abs(transformation.GetMatrix().GetDeterminant() + 1) < numericTolerance &&
         std::abs(coefficients[1] - coefficients[2]) < numericTolerance;
}

QORMathPoint QORAnnMathServices::TransformPoint(const QORMathPoint& point,
                                                const QORMathTransformation& transformation) {
  return transformation.IsIdentity() ? point : transformation * point;
}

// Splits the quartic into two quadratics, which a root of its resolvent cubic gives.
int QORAnnMathServices::SolveQuartic(double roots[4], double a, double b, double c, double d) {
  double resolvent[3];
  const int count = SolveCubic(resolvent, -b, a * c - 4 * d, 4 * b * d - a * a * d - c * c);
  for (int i = 0; i < count; ++i) {
    const double y = resolvent[i], e2 = y + a * a / 4 - b, f2 = y * y / 4 - d;
    // Slightly negative squares come from rounding and are clamped to 0 below; clearly negative
    // ones mean that this resolvent root gives no real split.
    if (!(e2 >= -numericTolerance && f2 >= -numericTolerance)) continue;
    // The smaller one comes from their product: its own square has lost its digits when it is near 0.
    const double product = (y * a / 2 - c) / 2;
    double e = std::sqrt(std::max(e2, 0.0)), f = std::copysign(std::sqrt(std::max(f2, 0.0)), product);
    if (e > std::abs(f))
      f = product / e;
    else if (f != 0)
      e = product / f;
    // The first usable resolvent root ends the search. For x⁴ - 5x² + 4 it is y = -5, with e = 0
    // and f = 1.5, so the quadratics are x² - 1 and x² - 4 and the roots -1, 1, -2 and 2.
    const int found = SolveQuadratic(roots, a / 2 + e, y / 2 + f);
    return found + SolveQuadratic(roots + found, a / 2 - e, y / 2 - f);
  }
  return 0;
}

int QORAnnMathServices::SolveQuarticScaled(double roots[4], double a, double b, double c, double d) {
  if (std::abs(d) <= 1) return SolveQuartic(roots, a, b, c, d);
  // The equation of the inverse roots has smaller coefficients.
  const int count = SolveQuartic(roots, c / d, b / d, a / d, 1 / d);
  // Turns the inverse roots back. x⁴ - 5x² + 4 was solved with the coefficients 0, -1.25, 0 and
  // 0.25, whose roots ±1 and ±0.5 become ±1 and ±2.
  for (int i = 0; i < count; ++i)
    if (std::abs(roots[i]) > numericTolerance) roots[i] = 1 / roots[i];
  return count;
}
