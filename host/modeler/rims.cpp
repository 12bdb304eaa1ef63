/*
 * Swaps the spline edges between round faces for splines that carry the cylinders beside them, so
 * that a view along an axis can show a true arc. FindRims does this in place, and has to run
 * first: the later functions know a rim by dynamic_cast alone and return nothing for a plain
 * spline. The cylinders are kept in the coordinates of their curve and follow it through Transform
 * and Copy.
 */
#include "host/modeler/rims.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <algorithm>
#include <cmath>
#include <map>

namespace kernel {

static TColStd_Array1OfReal GetWeights(const Geom_BSplineCurve& spline) {
  // Poles count from 1 in the kernel. A spline without weights fills this with ones, so both kinds
  // go through one constructor.
  TColStd_Array1OfReal weights(1, spline.NbPoles());
  spline.Weights(weights);
  return weights;
}

RimSpline::RimSpline(const Geom_BSplineCurve& spline, std::vector<gp_Cylinder> cylinders)
    : Geom_BSplineCurve(spline.Poles(), GetWeights(spline), spline.Knots(), spline.Multiplicities(), spline.Degree(),
                        spline.IsPeriodic()),
      cylinders_(std::move(cylinders)) {}

void RimSpline::Transform(const gp_Trsf& motion) {
  Geom_BSplineCurve::Transform(motion);
  for (gp_Cylinder& cylinder : cylinders_) cylinder.Transform(motion);
}

// The inherited copy would be a plain spline, which no dynamic_cast here would find again.
Handle(Geom_Geometry) RimSpline::Copy() const { return new RimSpline(*this, cylinders_); }

// Of a round face that ends in another one. None: the edge is no rim.
static std::vector<gp_Cylinder> GetCylinders(const TopTools_ListOfShape& faces) {
  std::vector<gp_Cylinder> cylinders;
  for (const TopoDS_Shape& face : faces) {
    const Handle(Geom_Surface) surface = Unbounded(BRep_Tool::Surface(TopoDS::Face(face)));
    // One flat side rules out the whole edge, while a ball or cone merely adds no cylinder.
    if (surface->IsKind(STANDARD_TYPE(Geom_Plane))) return {};
    if (const auto round = Handle(Geom_CylindricalSurface)::DownCast(surface)) cylinders.push_back(round->Cylinder());
  }
  return cylinders;
}

void FindRims(const TopoDS_Shape& shape) {
  TopTools_IndexedDataMapOfShapeListOfShape facesOf;
  TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, facesOf);
  std::map<const Geom_Curve*, Handle(Geom_Curve)> known;  // pieces of an edge share their curve
  for (int i = 1; i <= facesOf.Extent(); ++i) {
    const TopoDS_Edge edge = TopoDS::Edge(facesOf.FindKey(i));
    TopLoc_Location place;
    double low, high;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, place, low, high);
    // An edge without a curve, such as the tip of a cone, stays null through the cast and is
    // skipped.
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve.IsNull() ? curve : Untrimmed(curve));
    if (spline.IsNull() || dynamic_cast<const RimSpline*>(spline.get())) continue;
    std::vector<gp_Cylinder> cylinders = GetCylinders(facesOf(i));
    if (cylinders.empty()) continue;
    // The surfaces come placed in the shape, but the curve is stored before its placement, so the
    // cylinders go back by that.
    for (gp_Cylinder& cylinder : cylinders) cylinder.Transform(place.Transformation().Inverted());
    Handle(Geom_Curve)& rim = known[spline.get()];
    if (rim.IsNull()) rim = new RimSpline(*spline, std::move(cylinders));
    BRep_Builder().UpdateEdge(edge, rim, place, BRep_Tool::Tolerance(edge));
    // Each piece keeps its own range on the shared rim; true leaves the ranges of its curves on
    // the faces alone.
    BRep_Builder().Range(edge, low, high, true);
  }
}

static bool IsSame(const gp_Cylinder& first, const gp_Cylinder& second) {
  constexpr double parallel = 1e-9;
  return std::abs(first.Radius() - second.Radius()) < kernelConfusion &&
         first.Axis().IsCoaxial(second.Axis(), parallel, kernelConfusion);
}

std::vector<gp_Cylinder> GetSharedCylinders(const std::vector<Piece>& pieces) {
  std::vector<gp_Cylinder> shared;
  for (const Piece& piece : pieces) {
    const auto* rim = dynamic_cast<const RimSpline*>(piece.curve.get());
    if (!rim) return {};
    // The first piece gives the candidates and each piece strikes out those it lacks. A rim with
    // an empty list leaves none.
    if (&piece == &pieces.front()) shared = rim->GetCylinders();
    std::erase_if(shared, [&](const gp_Cylinder& cylinder) {
      return std::ranges::none_of(rim->GetCylinders(), [&](const auto& other) { return IsSame(cylinder, other); });
    });
  }
  return shared;
}

FlatStretch ShowArc(const Geom_Curve& curve, const FlatStretch& seen, const gp_Ax3& plane) {
  const auto* rim = dynamic_cast<const RimSpline*>(&curve);
  if (!rim) return {};
  constexpr double parallel = 1e-9;
  std::vector<gp_Pnt> points;
  for (const double place : Sample(*seen.curve, seen.low, seen.high)) {
    const gp_Pnt2d point = seen.curve->Value(place);
    points.push_back(
        plane.Location().Translated(point.X() * gp_Vec(plane.XDirection()) + point.Y() * gp_Vec(plane.YDirection())));
  }
  for (const gp_Cylinder& cylinder : rim->GetCylinders()) {
    if (!cylinder.Axis().Direction().IsParallel(plane.Direction(), parallel)) continue;
    const gp_Vec above(plane.Location(), cylinder.Location());
    // Slides the cylinder's location along the normal into the plane: with the plane at z = 0 and
    // a location of (5, 0, 8), the centre is (5, 0, 0).
    const gp_Pnt centre = cylinder.Location().Translated(-above.Dot(plane.Direction()) * gp_Vec(plane.Direction()));
    // The points may run round the axis either way, so both normals are tried.
    for (const gp_Dir& normal : {plane.Direction(), plane.Direction().Reversed()})
      if (const Stretch arc = FindArc(points, centre, normal, cylinder.Radius(), QORGetDefaultTolerance().length);
          !arc.curve.IsNull())
        return ProjectOnPlane(arc, plane);
  }
  return {};
}

Handle(Geom_Curve) ShowRim(const Geom_Curve& curve, const FlatStretch& seen, const gp_Ax3& plane) {
  if (!dynamic_cast<const RimSpline*>(&curve)) return {};
  const auto spline = Handle(Geom_BSplineCurve)::DownCast(GeomLib::To3d(plane.Ax2(), seen.curve));
  // Without cylinders, ShowArc finds no arc on it. Null also where the seen curve is no spline.
  return spline.IsNull() ? nullptr : new RimSpline(*spline, {});
}

}  // namespace kernel
