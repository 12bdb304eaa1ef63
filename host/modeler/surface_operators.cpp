/*
 * Compares surfaces, recognises simple ones in general ones, and crosses them with lines. All
 * three rest on FindParameters, which gives the parameters of a point on the five simple kinds and
 * refuses the rest. IsSame uses it to read off how the parameters of two surfaces relate, the
 * conversion to find limits on the recognised surface, and Intersect to detect a line that lies in
 * the surface.
 */
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GeomAPI_IntCS.hxx>
#include <GeomConvert.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <ShapeCustom_Surface.hxx>
#include <TopoDS.hxx>
#include <cmath>

#include "host/modeler/operators.h"
#include "host/modeler/shape.h"

using kernel::Point;
using kernel::Run;

namespace {

// The parameters of the point's foot on a plane, cylinder, cone, sphere or torus; false for any other surface.
bool FindParameters(const Handle(Geom_Surface) & on, const gp_Pnt& point, double& u, double& v) {
  // On false, u and v are left as they were, so the result must be looked at before they are used.
  // Some callers want only this answer, to learn whether a surface is of a simple kind.
  if (const auto plane = Handle(Geom_Plane)::DownCast(on))
    ElSLib::Parameters(plane->Pln(), point, u, v);
  else if (const auto cylinder = Handle(Geom_CylindricalSurface)::DownCast(on))
    ElSLib::Parameters(cylinder->Cylinder(), point, u, v);
  else if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(on))
    ElSLib::Parameters(cone->Cone(), point, u, v);
  else if (const auto sphere = Handle(Geom_SphericalSurface)::DownCast(on))
    ElSLib::Parameters(sphere->Sphere(), point, u, v);
  else if (const auto torus = Handle(Geom_ToroidalSurface)::DownCast(on))
    ElSLib::Parameters(torus->Torus(), point, u, v);
  else
    return false;
  return true;
}

}  // namespace

// Reads the map off three neighbouring places, then proves it at others.
bool kernel::IsSame(const Handle(Geom_Surface) & first, const Handle(Geom_Surface) & second,
                    QORMathTransformation2D& map) {
  if (first == second) {
    map = QORMathTransformation2D();
    return true;
  }
  // Only surfaces of one kernel type are compared, so a flat spline never equals a plane.
  if (first->DynamicType() != second->DynamicType()) return false;
  constexpr double step = 0.25, tolerance = 1e-6;
  // Where a place of the second surface lies in the parameters of the first. On a periodic surface
  // the result may jump by a period, so it is brought within half a period of near. With near at
  // 0.1 and 6.2 found, the difference of 6.1 becomes -0.18 and the result -0.08. The step must
  // stay below half a period for this.
  const auto image = [&](double u, double v, const QORMathPoint2D* near) {
    QORMathPoint2D at;
    FindParameters(first, second->Value(u, v), at.x, at.y);
    if (near && first->IsUPeriodic()) at.x = near->x + std::remainder(at.x - near->x, first->UPeriod());
    if (near && first->IsVPeriodic()) at.y = near->y + std::remainder(at.y - near->y, first->VPeriod());
    return at;
  };
  double u, v;
  // Any point would do, as this only asks for the kind of surface; u and v are not used further.
  if (!FindParameters(first, second->Value(0, 0), u, v)) return false;
  // Factors within 1e-9 of a whole number become that number, so that a 1 or a 0 does not carry
  // rounding errors that grow with the distance. The origin keeps its value.
  const auto clean = [](double x) { return std::abs(x - std::round(x)) < 1e-9 ? std::round(x) : x; };
  const QORMathPoint2D origin = image(0, 0, nullptr);
  const QORMathVector2D alongU = image(step, 0, &origin) - origin, alongV = image(0, step, &origin) - origin;
  const QORMathVector2D columnU(clean(alongU.x / step), clean(alongU.y / step));
  const QORMathVector2D columnV(clean(alongV.x / step), clean(alongV.y / step));
  map = {{columnU, columnV}, {origin.x, origin.y}};
  // Three places always yield some map, even between different surfaces, so these decide.
  // Cylinders about one axis with radii 5 and 6 fail at once, being 1 apart. Spheres that coincide
  // but have tilted poles fail too, as no linear map joins their parameters. The map has been
  // overwritten by then, so it means nothing on false.
  for (const auto& [s, t] : {std::pair(0.0, 0.0), {1.0, 0.5}, {2.0, -1.0}, {4.0, 1.5}, {5.5, 0.1}}) {
    const QORMathPoint2D there = map * QORMathPoint2D(s, t);
    if (first->Value(there.x, there.y).Distance(second->Value(s, t)) > tolerance) return false;
  }
  return true;
}

int IsSameSurface(const QORSurface_var& first, const QORSurface_var& second, QORMathTransformation2D& map) {
  return Run("IsSameSurface", [&] {
    return first && second && kernel::IsSame(first->GetKernel()->surface, second->GetKernel()->surface, map);
  });
}

QORSurface_var QORCreateSurfaceToCanonic(const QORGeoFactory_var& target, const QORFace_var& face, double tolerance) {
  return Run("QORCreateSurfaceToCanonic", [&]() -> QORSurface_var {
    if (!QORModelerLife::IsOpen(target) || !face) return nullptr;
    const QORSurface_var from = face->GetSurface();
    Handle(Geom_Surface) surface = from->GetKernel()->surface;
    double u, v;
    // The origin serves only to ask for the kind. A surface that is already simple skips the
    // recognition and keeps its handle, which the comparison further down relies on.
    if (!FindParameters(surface, gp_Pnt(), u, v)) {
      const GeomLib_IsPlanarSurface planar(surface, tolerance);
      if (planar.IsPlanar()) {
        surface = new Geom_Plane(planar.Plan());
      } else {  // the kernel recognises splines alone, not extruded ones
        const auto [low, high, empty] = face->GetLimits();
        // A spline needs finite limits, and those of the face supply them, since the surface may
        // be endless.
        surface = GeomConvert::SurfaceToBSplineSurface(
            new Geom_RectangularTrimmedSurface(surface, low.u, high.u, low.v, high.v));
        surface = ShapeCustom_Surface(surface).ConvertToAnalytical(tolerance, false);
      }
      // No simple form lies within the tolerance.
      if (surface.IsNull()) return nullptr;
    }
    if (surface == from->GetKernel()->surface)
      return QORModelerLife::Keep(target, kernel::NewSurface(surface, face->GetLimits()));

    // The recognised surface has parameters of its own. Only closed ones are recognised, so it reaches all around.
    const QORSurLimits old = face->GetLimits();
    QORSurLimits limits;
    constexpr int steps = 16;
    // Both limits are included, which makes 17 by 17 places. The product with i is a double, so
    // the division loses nothing: from 0 to 8 the places are 0, 0.5, 1 and so on.
    for (int i = 0; i <= steps; ++i)
      for (int k = 0; k <= steps; ++k) {
        const double s = old.low.u + (old.high.u - old.low.u) * i / steps;
        const double t = old.low.v + (old.high.v - old.low.v) * k / steps;
        FindParameters(surface, from->GetKernel()->surface->Value(s, t), u, v);
        limits.SetToUnion({{u, v}, {u, v}});
      }
    // Beside the seam the parameters found jump between 0 and the period, so a box around them
    // would depend on where the samples fall. The full period replaces it.
    if (surface->IsUPeriodic()) limits.low.u = 0, limits.high.u = surface->UPeriod();
    if (surface->IsVPeriodic()) limits.low.v = 0, limits.high.v = surface->VPeriod();
    return QORModelerLife::Keep(target, kernel::NewSurface(surface, limits));
  });
}

QORIntersection kernel::Intersect(const QORSurface& surface, const QORMathLine& line) {
  QORIntersection result;
  const Handle(Geom_Surface)& on = surface.GetKernel()->surface;
  const Handle(Geom_Curve) with = new Geom_Line(Pnt(line.GetOrigin()), Dir(line.GetDirection()));

  // The kernel says nothing of a line that lies in the surface.
  const auto isOn = [&](double p) {
    // Surfaces that FindParameters refuses are never reported as containing the line and go on to
    // the general crossing.
    double u, v;
    const gp_Pnt point = with->Value(p);
    return FindParameters(on, point, u, v) && on->Value(u, v).Distance(point) < kernelConfusion;
  };
  // A line meets a plane, cylinder, cone or sphere in at most two places unless it lies in it, so
  // three places tell. The result then has one long segment and no points.
  if (isOn(0) && isOn(100) && isOn(-271)) {
    result.segments.emplace_back(Point(with->Value(-kernelReach)), Point(with->Value(kernelReach)));
    return result;
  }
  const GeomAPI_IntCS crossing(with, on);
  std::vector<double> places;
  // The kernel counts from 1. If the crossing failed, the loop does not run and the result stays
  // empty.
  for (int i = 1; crossing.IsDone() && i <= crossing.NbPoints(); ++i) {
    double u, v, p;
    crossing.Parameters(i, u, v, p);
    places.push_back(p);
  }
  // Sorting by the parameter on the line returns the points in the order in which its direction
  // meets them.
  std::sort(places.begin(), places.end());
  for (const double p : places) result.points.push_back(Point(with->Value(p)));
  return result;
}
