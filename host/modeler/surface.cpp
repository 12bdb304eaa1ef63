/*
 * Computes with boxes of surface parameters, and answers questions about surfaces from the kernel
 * geometry behind them. A QORSurface shares constant kernel data and has limits of its own, which
 * bound the part in use. The getters of the plain kinds read the kernel surface through As, which
 * trusts the class to match the kernel type, while the radius of a fillet is found by trying one
 * type after another. Surfaces and curves derived from a surface are settled in the home of the
 * one they came from.
 */
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <algorithm>
#include <cmath>

#include "host/modeler/kernel.h"

using kernel::Point;

// The kernel surface of a class whose constructor made sure of its type.
template <class Type>
static const Type& As(const QORSurface& surface) {
  // Nothing is checked here, so a class made over a kernel surface of another type would read
  // wrong memory. The reference is good only while the kernel data lives.
  return static_cast<const Type&>(*surface.GetKernel()->surface);
}

// --------------------------------------------------------------------------------------------------------------- Boxes

int QORSurLimits::Contains(const QORSurLimits& other, double tolerance) const {
  // An empty box neither contains nor is contained. The tolerance widens this box on all sides:
  // with 0.1, the range 0 to 1 contains -0.05 to 1.05.
  return !empty && !other.empty && other.low.u >= low.u - tolerance && other.low.v >= low.v - tolerance &&
         other.high.u <= high.u + tolerance && other.high.v <= high.v + tolerance;
}

void QORSurLimits::SetToUnion(const QORSurLimits& other) {
  if (other.empty) return;
  // The corners of an empty box mean nothing and must not enter the minimum, so the other box is
  // taken whole.
  if (empty) {
    *this = other;
    return;
  }
  low = {std::min(low.u, other.low.u), std::min(low.v, other.low.v)};
  high = {std::max(high.u, other.high.u), std::max(high.v, other.high.v)};
}

void QORSurLimits::SetToIntersection(const QORSurLimits& other) {
  low = {std::max(low.u, other.low.u), std::max(low.v, other.low.v)};
  high = {std::min(high.u, other.high.u), std::min(high.v, other.high.v)};
  // Boxes that only touch still meet: 0 to 1 and 1 to 2 leave 1 to 1, which is not empty. For 0 to
  // 1 and 2 to 3, low becomes 2 and high 1, which marks the result as empty.
  empty = empty || other.empty || low.u > high.u || low.v > high.v;
}

void QORSurLimits::Transform(const QORMathTransformation2D& map) {
  if (empty) return;
  QORSurLimits box;
  // All four corners are mapped, since a turn or a mirror changes which of them are lowest and
  // highest. A quarter turn takes 0 to 2 by 0 to 1 into -1 to 0 by 0 to 2. After other turns the
  // box is larger than the image itself.
  for (const auto& [u, v] : {std::pair(low.u, low.v), {high.u, low.v}, {high.u, high.v}, {low.u, high.v}}) {
    const QORMathPoint2D corner = map * QORMathPoint2D(u, v);
    box.SetToUnion({{corner.x, corner.y}, {corner.x, corner.y}});
  }
  *this = box;
}

// ------------------------------------------------------------------------------------------------------------ Surfaces

QORSurface::QORSurface(std::shared_ptr<const kernel::Surface> data, const QORSurLimits& limits)
    : data_(std::move(data)), limits_(limits) {}

QORMathPoint QORSurface::EvalPoint(const QORSurParam& p) const { return Point(data_->surface->Value(p.u, p.v)); }

// For a fillet, a new surface over the same kernel geometry and limits; null for any other.
QORSurface_var QORSurface::GetReferenceSurface() const {
  if (!data_->isFillet) return nullptr;
  return QORModelerLife::Settle(QORModelerLife::GetHome(*this), kernel::NewSurface(data_->surface, limits_));
}

QORMathAxis QORElementarySurface::GetAxis() const { return kernel::Axis(As<Geom_ElementarySurface>(*this).Position()); }
QORMathPlane QORPlane::GetPlane() const { return kernel::Plane(As<Geom_ElementarySurface>(*this).Position()); }
double QORCylinder::GetRadius() const { return As<Geom_CylindricalSurface>(*this).Radius(); }
double QORCone::GetAngle() const { return As<Geom_ConicalSurface>(*this).SemiAngle(); }
// Here v runs along the ruling, so the radius changes with the sine of the half angle. Beyond the
// apex the sum turns negative, hence the absolute value: with 5 at v = 0 and 30 degrees, v = 4
// gives 7 and v = -12 gives 1.
double QORCone::GetRadius(double v) const {
  return std::abs(As<Geom_ConicalSurface>(*this).RefRadius() + v * std::sin(GetAngle()));
}
double QORSphere::GetRadius() const { return As<Geom_SphericalSurface>(*this).Radius(); }
double QORTorus::GetMajorRadius() const { return As<Geom_ToroidalSurface>(*this).MajorRadius(); }
double QORTorus::GetMinorRadius() const { return As<Geom_ToroidalSurface>(*this).MinorRadius(); }

QORMathAxis QORRevolutionSurface::GetAxis() const {
  const gp_Ax1 axis = As<Geom_SurfaceOfRevolution>(*this).Axis();
  return kernel::Axis(gp_Ax3(axis.Location(), axis.Direction()));
}
QORCurve_var QORRevolutionSurface::GetProfile() const {
  return QORModelerLife::Settle(QORModelerLife::GetHome(*this),
                                kernel::NewCurve(As<Geom_SurfaceOfRevolution>(*this).BasisCurve(), GetProfileLimits()));
}
// The v of a surface of revolution is the parameter of its profile, so the limits carry over
// unchanged.
QORCrvLimits QORRevolutionSurface::GetProfileLimits() const { return {GetLimits().low.v, GetLimits().high.v}; }

double QORFilletSurface::GetRadius() const {
  const Handle(Geom_Surface)& surface = GetKernel()->surface;
  if (const auto torus = Handle(Geom_ToroidalSurface)::DownCast(surface)) return torus->MinorRadius();
  if (const auto ball = Handle(Geom_SphericalSurface)::DownCast(surface)) return ball->Radius();
  if (const auto cylinder = Handle(Geom_CylindricalSurface)::DownCast(surface)) return cylinder->Radius();
  // An arc whose centre lies beyond the axis that it turns about gives no torus.
  const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface);
  // The arc may be wrapped in trimmed curves, which hide its type. The loop also ends on a null
  // profile, and the radius is then 0, as it is for a profile that is no circle.
  Handle(Geom_Curve) profile = turned.IsNull() ? nullptr : turned->BasisCurve();
  while (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(profile)) profile = trimmed->BasisCurve();
  const auto circle = Handle(Geom_Circle)::DownCast(profile);
  return circle.IsNull() ? 0 : circle->Radius();
}
