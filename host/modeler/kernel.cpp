/*
 * Carries geometry between the modeler's own types and Open CASCADE, and wraps what the kernel
 * returns in the matching QOR class. Curves and surfaces lose their trimming first, so an object
 * pairs the basis geometry with limits kept beside it. NewSurface also turns some surfaces of
 * revolution into tori before it picks a class. Call and ThrowGeometry serve Run and Guard in the
 * header: two counters shared by the whole process decide when a call is made to fail, and kernel
 * failures become QORErrorGeometry.
 */
#include "host/modeler/kernel.h"

#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomLib.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <cmath>

#include "host/runtime/error.h"

namespace kernel {

const Handle(Geom_Curve) & Curve::GetSpace() const {
  // Converted on first demand and then kept, so copies that share this data convert once. Only a
  // 2D curve made without its space curve gets here with a null one, and it needs its support.
  if (space_.IsNull()) space_ = GeomLib::To3d(Ax3(support->GetPlane()).Ax2(), flat);
  return space_;
}

double Curve::GetPeriod() const {
  // Asks the 2D curve where there is one, which spares the conversion to space.
  if (!flat.IsNull()) return flat->IsPeriodic() ? flat->Period() : 0;
  return space_->IsPeriodic() ? space_->Period() : 0;
}

// --------------------------------------------------------------------------------------------------------- Conversions

gp_Ax3 Ax3(const QORMathPlane& plane) {
  QORMathDirection u, v;
  plane.GetDirections(u, v);
  // The second direction is not passed on: gp_Ax3 derives it from normal and u, right-handed.
  return {Pnt(plane.GetOrigin()), Dir(plane.GetNormal()), Dir(u)};
}

gp_Ax3 Ax3(const QORMathAxis& axis) {
  const QORMathDirection u = axis.GetFirstDirection(), v = axis.GetSecondDirection(), w = axis.GetThirdDirection();
  gp_Ax3 axes(Pnt(axis.GetOrigin()), Dir(w), Dir(u));
  // The constructor yields right-handed axes only. With u = (1,0,0), v = (0,1,0), w = (0,0,-1) the
  // product is -1 and Y came out as (0,-1,0); reversing it gives v back.
  if (Cross(u, v) * w < 0) axes.YReverse();
  return axes;
}

QORMathAxis Axis(const gp_Ax3& axes) {
  return {Point(axes.Location()), Direction(axes.XDirection()), Direction(axes.YDirection()),
          Direction(axes.Direction())};
}

gp_Trsf Trsf(const QORMathTransformation& t) {
  double ratio = 1;
  // gp_Trsf has one scale factor for all directions, so an uneven scaling has to be refused before
  // the values are set.
  if (!t.IsSimilitude(ratio))
    QORError::Throw(new QORErrorGeometry("The transformation distorts the geometry"), __FILE__, __LINE__);
  double c[12];
  t.GetCoef(c);
  gp_Trsf result;
  // GetCoef delivers columns, the translation last in c[9] to c[11]; SetValues wants rows, hence
  // the steps of three.
  result.SetValues(c[0], c[3], c[6], c[9], c[1], c[4], c[7], c[10], c[2], c[5], c[8], c[11]);
  return result;
}

// -------------------------------------------------------------------------------------------------------------- Making

double EndAtReach(double coordinate) {
  // The sign survives: an end at -2e100 becomes -2e8, while 5 stays 5.
  return Precision::IsInfinite(coordinate) ? std::copysign(kernelReach, coordinate) : coordinate;
}

// The basis curve has the same parameters, so limits taken on the trimmed one still fit.
Handle(Geom_Curve) Untrimmed(Handle(Geom_Curve) curve) {
  while (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve)) curve = trimmed->BasisCurve();
  return curve;
}

QORCurve* NewCurve(const Handle(Geom_Curve) & trimmed, const QORCrvLimits& limits) {
  const Handle(Geom_Curve) curve = Untrimmed(trimmed);
  const auto data = std::make_shared<const Curve>(curve);
  if (curve->IsKind(STANDARD_TYPE(Geom_Line))) return new QORLine(data, limits);
  if (curve->IsKind(STANDARD_TYPE(Geom_Circle))) return new QORCircle(data, limits);
  if (curve->IsKind(STANDARD_TYPE(Geom_Ellipse))) return new QOREllipse(data, limits);
  return new QORCurve(data, limits);
}

QORPCurve* NewPCurve(Handle(Geom2d_Curve) curve, const QORPlane_var& support, const QORCrvLimits& limits,
                     const Handle(Geom_Curve) & space) {
  while (const auto trimmed = Handle(Geom2d_TrimmedCurve)::DownCast(curve)) curve = trimmed->BasisCurve();
  // Space may be null here; GetSpace then makes the curve from the 2D one and its support.
  const auto data = std::make_shared<const Curve>(curve, support, space);
  if (curve->IsKind(STANDARD_TYPE(Geom2d_Line))) return new QORPLine(data, limits);
  if (curve->IsKind(STANDARD_TYPE(Geom2d_Circle))) return new QORPCircle(data, limits);
  if (curve->IsKind(STANDARD_TYPE(Geom2d_Ellipse))) return new QORPEllipse(data, limits);
  return new QORPCurve(data, limits);
}

QORPlane* NewPlane(const QORMathPlane& plane) {
  const Handle(Geom_Surface) surface = new Geom_Plane(Ax3(plane));
  return new QORPlane(std::make_shared<const Surface>(Surface{surface}),
                      {{-kernelReach, -kernelReach}, {kernelReach, kernelReach}});
}

Handle(Geom_Surface) Unbounded(Handle(Geom_Surface) surface) {
  while (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface))
    surface = trimmed->BasisSurface();
  return surface;
}

namespace {

// Where the circle of an arc reaches over the axis that it turns about, the kernel has no torus, but a slim bead is the
// same thing as a stout one. The parameters stay as they are, so that there is none with its centre beyond the axis.
Handle(Geom_Surface) RecogniseTorus(const Handle(Geom_Surface) & surface) {
  const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface);
  const auto circle = turned.IsNull() ? nullptr : Handle(Geom_Circle)::DownCast(Untrimmed(turned->BasisCurve()));
  if (circle.IsNull()) return surface;
  const gp_Ax1 axis = turned->Axis();
  const gp_Ax2 section = circle->Position();
  const gp_Vec toCentre(axis.Location(), section.Location()), along(axis.Direction());
  // What is left of the way to the centre once its part along the axis is gone. For the z axis
  // through the origin and a centre at (3,0,5) it is (3,0,0), so the major radius is 3.
  const gp_Vec out = toCentre - along * toCentre.Dot(along);
  constexpr double same = 1e-9;
  // The length is tested first because gp_Dir throws on a zero vector. The circle must start on
  // the side away from the axis, where a torus has v = 0.
  const bool startsOutside =
      out.Magnitude() > Precision::Confusion() && section.XDirection().IsEqual(gp_Dir(out), same);
  if (!startsOutside || !section.YDirection().IsParallel(axis.Direction(), same)) return surface;
  // The torus sits at the foot of the centre on the axis, (0,0,5) in the example. Taking the
  // circle's Y as main direction keeps v running the same way.
  gp_Ax3 axes(section.Location().Translated(-out), section.YDirection(), section.XDirection());
  // With the main direction against the axis, u would turn backwards; reversing Y restores its
  // sense.
  if (section.YDirection().Dot(axis.Direction()) < 0) axes.YReverse();
  return new Geom_ToroidalSurface(axes, out.Magnitude(), circle->Radius());
}

}  // namespace

QORSurface* NewSurface(const Handle(Geom_Surface) & bounded, const QORSurLimits& limits, bool isFillet) {
  // Has to precede the class tests, or such a torus would end as a QORRevolutionSurface.
  const Handle(Geom_Surface) surface = RecogniseTorus(Unbounded(bounded));
  const auto data = std::make_shared<const Surface>(Surface{surface, isFillet});
  // Comes before the tests of shape, so a fillet that is a cylinder or torus still becomes a
  // QORFilletSurface.
  if (isFillet) return new QORFilletSurface(data, limits);
  if (surface->IsKind(STANDARD_TYPE(Geom_Plane))) return new QORPlane(data, limits);
  if (surface->IsKind(STANDARD_TYPE(Geom_CylindricalSurface))) return new QORCylinder(data, limits);
  if (surface->IsKind(STANDARD_TYPE(Geom_ConicalSurface))) return new QORCone(data, limits);
  if (surface->IsKind(STANDARD_TYPE(Geom_SphericalSurface))) return new QORSphere(data, limits);
  if (surface->IsKind(STANDARD_TYPE(Geom_ToroidalSurface))) return new QORTorus(data, limits);
  if (surface->IsKind(STANDARD_TYPE(Geom_SurfaceOfRevolution))) return new QORRevolutionSurface(data, limits);
  return new QORSurface(data, limits);
}

namespace {
int callsUntilFailure = 0;  // of the probe; 0 = none is to fail
int callDepth = 0;
}  // namespace

Call::Call(const char* name) {
  // Nested calls leave the count alone. After FailAfter(3) two outermost calls pass, the third
  // throws, and later ones pass again. The throw comes before the depth is raised, as no
  // destructor runs for a constructor that threw.
  if (callDepth == 0 && callsUntilFailure > 0 && --callsUntilFailure == 0)
    QORError::Throw(new QORErrorGeometry((std::string(name) + " was made to fail").c_str()), __FILE__, __LINE__);
  ++callDepth;
}
// Also runs when the work throws, so the depth returns to 0 for the next outermost call.
Call::~Call() { --callDepth; }

void ThrowGeometry(const char* name, const Standard_Failure& failure) {
  // May be null, which a std::string must not be given.
  const char* reason = failure.GetMessageString();
  QORError::Throw(
      new QORErrorGeometry(
          (std::string(name) + ": " + failure.DynamicType()->Name() + " " + (reason ? reason : "")).c_str()),
      __FILE__, __LINE__);
}

}  // namespace kernel

// Replaces whatever count was still running; 0 switches the failure off.
void QORModelerProbe::FailAfter(int calls) { kernel::callsUntilFailure = calls; }
