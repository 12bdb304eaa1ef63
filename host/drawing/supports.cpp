// The supports of curves, read and compared.
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/modeler/geometry.h"

namespace {

// Directions without length are parallel to nothing.
bool IsParallel(const QORMathVector2D& a, const QORMathVector2D& b, double radians) {
  // The cross product is the sine of the angle times both lengths, so scaling the limit by them
  // spares normalizing. Opposite directions count as parallel: (2, 0) and (-3, 0) give 0 against a
  // positive limit.
  const double lengths = a.Norm() * b.Norm();
  return lengths > 0 && std::abs(Cross(a, b)) <= std::sin(radians) * lengths;
}

}  // namespace

// The outputs are written only on success.
HRESULT GetLineSupport(const QORPLine_var& line, QORMathPoint2D& origin, QORMathVector2D& unitDirection) {
  if (!line) return E_INVALIDARG;
  const QORCrvLimits limits = line->GetLimits();  // a line without length has some direction, but no one gave it
  if (limits.GetLow().GetParam() == limits.GetHigh().GetParam()) return E_FAIL;
  QORMathVector2D direction;
  const QORMathPoint2D start = line->EvalUV(limits.GetLow(), &direction);
  direction.Normalize();
  origin = start;
  unitDirection = direction;
  return S_OK;
}

HRESULT GetCircleSupport(const QORPCircle_var& circle, QORMathPoint2D& centre, double& radius) {
  if (!circle) return E_INVALIDARG;
  centre = circle->GetCenter();
  radius = circle->GetRadius();
  return S_OK;
}

HRESULT GetEllipseSupport(const QORPEllipse_var& ellipse, QORMathPoint2D& centre, QORMathVector2D& majorDirection,
                          double& major, double& minor) {
  if (!ellipse) return E_INVALIDARG;
  centre = ellipse->GetCenter();
  // The modeler tells an angle, the caller gets a unit vector: 0 becomes (1, 0).
  majorDirection = {std::cos(ellipse->GetAxisAngle()), std::sin(ellipse->GetAxisAngle())};
  major = ellipse->GetMajorRadius();
  minor = ellipse->GetMinorRadius();
  return S_OK;
}

int SameLineSupport(const QORMathPoint2D& p0, const QORMathVector2D& d0, const QORMathPoint2D& p1,
                    const QORMathVector2D& d1, double distance, double radians) {
  // The cross product divided by the length of d0 is the distance of p1 from the first line. With
  // d0 (2, 0) and p1 - p0 (5, 0.1) it is 0.2 / 2 = 0.1. A d0 without length would pass this half
  // of the test, but IsParallel has turned it away.
  return IsParallel(d0, d1, radians) && std::abs(Cross(d0, p1 - p0)) <= distance * d0.Norm();
}

int SameCircleSupport(const QORMathPoint2D& c0, double r0, const QORMathPoint2D& c1, double r1, double distance) {
  return c0.DistanceTo(c1) <= distance && std::abs(r0 - r1) <= distance;
}

int SameEllipseSupport(const QORMathPoint2D& c0, const QORMathVector2D& d0, double major0, double minor0,
                       const QORMathPoint2D& c1, const QORMathVector2D& d1, double major1, double minor1,
                       double distance, double radians) {
  // Looking at the first ellipse is enough, since both radii of the second must match it as well.
  const bool isRound = std::abs(major0 - minor0) <= distance;  // its axes may point anywhere
  return SameCircleSupport(c0, major0, c1, major1, distance) && std::abs(minor0 - minor1) <= distance &&
         (isRound || IsParallel(d0, d1, radians));
}
