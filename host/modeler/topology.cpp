/*
 * Numbers the vertices, edges and faces of a kernel shape and makes the objects that stand for
 * them. Make fills the maps, whose positions from 1 are the indices that the other methods take.
 * Curves and surfaces are gathered for the whole shape at the first request, because edges or
 * faces on the same one can share an object whose limits cover them all. Surfaces are compared
 * with the site of the shape undone and are moved back to it when their object is made. New cells,
 * curves and surfaces go through Settle, which also marks them if the topology was removed before.
 */
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <cmath>

#include "host/math/ranges.h"
#include "host/modeler/shape.h"
#include "host/modeler/site.h"

namespace kernel {

// ------------------------------------------------------------------------------------------------------------ Topology

// Those that a view shows come before the seams of round faces.
static void ListEdges(const TopoDS_Shape& shape, TopTools_IndexedMapOfShape& edges) {
  std::vector<TopoDS_Shape> seams;
  for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next())
    for (TopExp_Explorer each(faces.Current(), TopAbs_EDGE); each.More(); each.Next()) {
      const TopoDS_Edge edge = TopoDS::Edge(each.Current());
      // A degenerated edge of a face has no length and gets no index, so GetIndex answers 0 for
      // it.
      if (BRep_Tool::Degenerated(edge)) continue;
      if (BRep_Tool::IsClosed(edge, TopoDS::Face(faces.Current())))
        seams.push_back(edge);
      else
        edges.Add(edge);
    }
  // The map ignores a shape that it already has, so a seam, met twice in its face, gets one index.
  for (const TopoDS_Shape& seam : seams) edges.Add(seam);
  for (TopExp_Explorer loose(shape, TopAbs_EDGE, TopAbs_FACE); loose.More(); loose.Next()) edges.Add(loose.Current());
}

std::shared_ptr<Topology> Topology::Make(const TopoDS_Shape& shape, std::vector<FaceMark> marks,
                                         const QORModelerLife::Home& home) {
  const auto topology = std::make_shared<Topology>();
  topology->shape = shape;
  topology->home = home;
  TopExp::MapShapes(shape, TopAbs_VERTEX, topology->cells[0]);
  TopExp::MapShapes(shape, TopAbs_FACE, topology->cells[2]);
  ListEdges(shape, topology->cells[1]);
  // Comes after the maps are filled, since their counts give the number of slots; these start out
  // null.
  for (int dimension = 0; dimension < 3; ++dimension) topology->made[dimension].resize(topology->GetCount(dimension));
  topology->marks = std::move(marks);
  return topology;
}

template <class Object>
QORVar<Object> Topology::Settle(Object* made) {
  const QORVar<Object> object = QORModelerLife::Settle(home, made);
  // A cell can outlive its removed body and still be asked for its curve or surface. What is made
  // then has to be marked as well, as Remove has already passed.
  if (removed_) QORModelerLife::MarkRemoved(*object);
  return object;
}

QORCell_var Topology::GetCell(int dimension, int index) {
  // A bare pointer: the cell holds the topology by a shared pointer, and a counted one back would
  // keep both alive for good.
  QORCell*& cell = made[dimension][index - 1];
  if (cell) return cell;
  const auto self = shared_from_this();
  const QORCell_var object = Settle<QORCell>(dimension == 0   ? static_cast<QORCell*>(new QORVertex(self, 0, index))
                                             : dimension == 1 ? static_cast<QORCell*>(new QOREdge(self, 1, index))
                                                              : new QORFace(self, 2, index));
  cell = object;
  // The body keeps the cell alive. Without a body, as in NewCell, this method leaves that to the
  // handle it returns.
  if (body) body->cells_.push_back(object);
  return object;
}

// Finds a cell whichever way it is oriented, but its location has to match. The answer is 0 for a
// null shape, another type or a cell of another shape.
int Topology::GetIndex(const TopoDS_Shape& cell) const {
  const TopAbs_ShapeEnum type = cell.IsNull() ? TopAbs_SHAPE : cell.ShapeType();
  return type == TopAbs_FACE     ? cells[2].FindIndex(cell)
         : type == TopAbs_EDGE   ? cells[1].FindIndex(cell)
         : type == TopAbs_VERTEX ? cells[0].FindIndex(cell)
                                 : 0;
}

QORCell_var Topology::FindCell(const TopoDS_Shape& cell) {
  const int index = GetIndex(cell);
  if (!index) return nullptr;
  return GetCell(cell.ShapeType() == TopAbs_FACE ? 2 : cell.ShapeType() == TopAbs_EDGE ? 1 : 0, index);
}

const TopTools_ListOfShape& Topology::GetFaces(const TopoDS_Shape& cell) {
  // Returned by reference for a cell that isn't in the shape, so it has to outlast the call.
  static const TopTools_ListOfShape none;
  const bool isEdge = cell.ShapeType() == TopAbs_EDGE;
  auto& faces = facesOf_[isEdge];
  if (faces.IsEmpty())
    TopExp::MapShapesAndUniqueAncestors(shape, isEdge ? TopAbs_EDGE : TopAbs_VERTEX, TopAbs_FACE, faces);
  const int index = faces.FindIndex(cell);
  return index ? faces(index) : none;
}

const TopTools_ListOfShape& Topology::GetEdges(const TopoDS_Shape& vertex) {
  // The map takes its edges straight from the shape, so a list can hold degenerated ones, which
  // have no index here. The vertex has to belong to the shape: the lookup throws otherwise.
  if (edgesOf_.IsEmpty()) TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_VERTEX, TopAbs_EDGE, edgesOf_);
  return edgesOf_.FindFromKey(vertex);
}

void Topology::Remove() {
  // Set first, so that Settle marks whatever is made from now on; the loops below reach what
  // exists already.
  removed_ = true;
  for (const auto& ofDimension : made)
    for (QORCell* cell : ofDimension)
      if (cell) QORModelerLife::MarkRemoved(*cell);
  for (const EdgeCurve& each : edgeCurves_)
    if (each.object) QORModelerLife::MarkRemoved(*each.object);
  for (const FaceSurface& each : faceSurfaces_)
    if (each.object) QORModelerLife::MarkRemoved(*each.object);
}

// ------------------------------------------------------------------------------------------------- Curves and surfaces

void MoveInto(double& low, double& high, double start, double period) {
  if (period <= 0) return;
  // Shifts by whole periods until low is the first place at or after start. With start 0 and
  // period 6, the range 13 to 15 becomes 1 to 3, and -1 to 1 becomes 5 to 7. The 1e-9 keeps a low
  // that rounding put just below start from jumping a whole period.
  const double shift = std::ceil((start - 1e-9 - low) / period) * period;
  low += shift;
  high += shift;
}

QORCurve_var Topology::GetCurve(int edge) {
  return Guard("GetCurve", [&]() -> QORCurve_var {
    if (edgeCurves_.empty())
      for (int i = 1; i <= GetCount(1); ++i) {
        EdgeCurve each;
        // Asking for the location separately leaves the curve untransformed, so edges split from
        // one curve give the same pointer, by which edgesOn_ finds them.
        each.curve = BRep_Tool::Curve(TopoDS::Edge(cells[1](i)), each.location, each.low, each.high);
        edgesOn_.emplace(each.curve.get(), i - 1);
        edgeCurves_.push_back(each);
      }
    EdgeCurve& wanted = edgeCurves_[edge - 1];
    // An edge without a curve in space gets null.
    if (wanted.object || wanted.curve.IsNull()) return wanted.object;

    std::vector<EdgeCurve*> sharing;
    std::vector<std::pair<double, double>> ranges;
    const auto [first, end] = edgesOn_.equal_range(wanted.curve.get());
    for (auto next = first; next != end; ++next) {
      EdgeCurve& each = edgeCurves_[next->second];
      // The same curve at another location is another curve in space.
      if (!(each.location == wanted.location)) continue;
      sharing.push_back(&each);
      ranges.emplace_back(each.low, each.high);
    }
    Handle(Geom_Curve) curve = wanted.curve;
    if (!wanted.location.IsIdentity())
      curve = Handle(Geom_Curve)::DownCast(curve->Transformed(wanted.location.Transformation()));
    const auto [low, high] = UniteRanges(ranges, curve->IsPeriodic() ? curve->Period() : 0);
    const QORCurve_var object = Settle(NewCurve(curve, {low, high}));
    // Each of these edges gets the object now, so that asking for any of them later gives the same
    // one.
    for (EdgeCurve* each : sharing) each->object = object;
    return object;
  });
}

const Bnd_Box& Topology::GetRoughBox(int edge) {
  if (edgeBoxes_.empty()) {
    edgeBoxes_.resize(GetCount(1));
    // Measured on the geometry: the last argument turns off the use of a triangulation.
    for (int i = 1; i <= GetCount(1); ++i) BRepBndLib::Add(cells[1](i), edgeBoxes_[i - 1], false);
  }
  return edgeBoxes_[edge - 1];
}

// The point of an unbounded surface that it can be known by, whatever its parameters: the nearest to the origin of a
// plane or an axis, or the centre. Made one number; null for surfaces that are only the same as themselves.
static std::pair<const Geom_Surface*, double> PlaceOf(const Handle(Geom_Surface) & surface) {
  const auto elementary = Handle(Geom_ElementarySurface)::DownCast(surface);
  // A free-form surface is known by its own pointer; elementary ones have null there and are told
  // apart by the number.
  if (elementary.IsNull()) return {surface.get(), 0};
  const gp_Ax3& axes = elementary->Position();
  gp_XYZ place = axes.Location().XYZ();
  const gp_XYZ axis = axes.Direction().XYZ();
  // Neither a shifted location nor a flipped axis changes the result. A plane through (5, 7, 3)
  // facing z gives (0, 0, 3), a cylinder along z at that point (5, 7, 0).
  if (surface->IsKind(STANDARD_TYPE(Geom_Plane)))
    place = axis * place.Dot(axis);
  else if (surface->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)) ||
           surface->IsKind(STANDARD_TYPE(Geom_ConicalSurface)))
    place -= axis * place.Dot(axis);
  // The unequal weights keep places such as (5, 7, 0) and (7, 5, 0) apart: 7.17 and 8.55.
  // Different places may still give one number, so it only picks candidates for IsSame.
  return {nullptr, place.Dot({1, 0.31, 0.093})};
}

std::vector<Topology::FaceSurface>& Topology::GetFaceSurfaces() {
  const TopLoc_Location toOrigin = GetSite(shape).Inverted();
  // Goes on after the surfaces that are there, so later calls add nothing and references into the
  // list stay valid.
  for (int i = static_cast<int>(faceSurfaces_.size()) + 1; i <= GetCount(2); ++i) {
    FaceSurface each;
    const TopoDS_Face face = TopoDS::Face(cells[2](i).Moved(toOrigin));
    each.surface = Unbounded(BRep_Tool::Surface(face, each.location));
    if (!each.location.IsIdentity())
      each.surface = Handle(Geom_Surface)::DownCast(each.surface->Transformed(each.location.Transformation()));
    double uLow, uHigh, vLow, vHigh;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    each.limits = {{EndAtReach(uLow), EndAtReach(vLow)}, {EndAtReach(uHigh), EndAtReach(vHigh)}};
    each.place = PlaceOf(each.surface);
    facesByPlace_.emplace(each.place, i);
    faceSurfaces_.push_back(each);
  }
  return faceSurfaces_;
}

// Fills the list first, so that the entry exists. GetSurface then answers this object for this
// face; others on the same surface keep theirs.
void Topology::SetSurface(int face, const QORSurface_var& whole) { GetFaceSurfaces()[face - 1].object = whole; }

static Handle(Geom_Surface) MoveTo(const TopLoc_Location& site, const Handle(Geom_Surface) & surface) {
  return site.IsIdentity() ? surface : Handle(Geom_Surface)::DownCast(surface->Transformed(site.Transformation()));
}

QORSurface_var Topology::GetSurface(int face) {
  return Guard("GetSurface", [&]() -> QORSurface_var {
    FaceSurface& wanted = GetFaceSurfaces()[face - 1];
    if (wanted.object) return wanted.object;

    // A shape made without marks has no fillets.
    const auto isFilletFace = [&](int i) { return !marks.empty() && marks[i - 1].isFillet; };
    const bool isFillet = isFilletFace(face);
    std::vector<FaceSurface*> sharing;
    std::vector<std::pair<double, double>> uRanges, vRanges;
    constexpr double near = 1e-3;  // planes that differ in their angle by the kernel's tolerance, far out
    const auto [kind, place] = wanted.place;
    // Looks among surfaces of the same kind within 1e-3 of the number: for 7.17, from 7.169 to
    // 7.171.
    const auto end = facesByPlace_.upper_bound({kind, place + near});
    for (auto next = facesByPlace_.lower_bound({kind, place - near}); next != end; ++next) {
      FaceSurface& each = faceSurfaces_[next->second - 1];
      QORMathTransformation2D map;
      if (!IsSame(wanted.surface, each.surface, map)) continue;
      // Faces on an equal surface widen the limits below even if they don't share the object. For
      // that they need the very same kernel surface and the same fillet mark.
      if (each.surface == wanted.surface && isFilletFace(next->second) == isFillet) sharing.push_back(&each);
      QORSurLimits box = each.limits;
      // Brings the limits into the parameters of the wanted surface, as equal surfaces may start
      // or run differently.
      box.Transform(map);
      uRanges.emplace_back(box.low.u, box.high.u);
      vRanges.emplace_back(box.low.v, box.high.v);
    }
    const Handle(Geom_Surface)& surface = wanted.surface;
    const auto [uLow, uHigh] = UniteRanges(uRanges, surface->IsUPeriodic() ? surface->UPeriod() : 0);
    const auto [vLow, vHigh] = UniteRanges(vRanges, surface->IsVPeriodic() ? surface->VPeriod() : 0);
    const QORSurface_var object =
        Settle(NewSurface(MoveTo(GetSite(shape), surface), {{uLow, vLow}, {uHigh, vHigh}}, isFillet));
    for (FaceSurface* each : sharing) each->object = object;
    return object;
  });
}

QORSurLimits Topology::GetFaceLimits(int face) {
  // Has to come first: it fills faceSurfaces_, which is read directly below.
  const QORSurface_var object = GetSurface(face);
  const QORSurLimits whole = object->GetLimits();
  const FaceSurface& each = faceSurfaces_[face - 1];
  QORSurLimits box = each.limits;
  // The face's own box may lie a period away from the limits of the object. If these start at u =
  // 1, a box from 0 to 0.5 on a cylinder becomes 6.28 to 6.78.
  MoveInto(box.low.u, box.high.u, whole.low.u, each.surface->IsUPeriodic() ? each.surface->UPeriod() : 0);
  MoveInto(box.low.v, box.high.v, whole.low.v, each.surface->IsVPeriodic() ? each.surface->VPeriod() : 0);
  return box;
}

gp_Vec GetNormal(const TopoDS_Face& face, double u, double v) {
  constexpr bool isBounded = false;
  gp_Pnt point;
  gp_Vec alongU, alongV;
  BRepAdaptor_Surface(face, isBounded).D1(u, v, point, alongU, alongV);
  // Not of unit length, and zero where the surface degenerates, as at the pole of a sphere.
  const gp_Vec normal = alongU.Crossed(alongV);
  return face.Orientation() == TopAbs_REVERSED ? -normal : normal;
}

// -------------------------------------------------------------------------------------------------------------- Shapes

TopoDS_Shape ShapeOf(const QORCell& cell) { return cell.GetTopology()->cells[cell.GetDimension()](cell.GetIndex()); }

TopoDS_Shape ShapeOf(const QORBody& body) {
  std::vector<TopoDS_Shape> parts;
  if (body.GetTopology()) parts.push_back(body.GetTopology()->shape);
  for (const QORCell_var& cell : body.GetAddedCells()) parts.push_back(ShapeOf(*cell));
  if (parts.empty()) return {};
  // A single part is returned as it is and keeps its type, instead of being wrapped in a compound.
  return parts.size() == 1 ? parts[0] : Together(parts);
}

TopoDS_Shape Together(const std::vector<TopoDS_Shape>& shapes) {
  TopoDS_Compound all;
  BRep_Builder builder;
  builder.MakeCompound(all);
  for (const TopoDS_Shape& shape : shapes) builder.Add(all, shape);
  return all;
}

QORBody_var NewBody(const QORGeoFactory_var& target, const TopoDS_Shape& shape, std::vector<FaceMark> marks) {
  if (shape.IsNull()) return nullptr;
  return NewBody(target, Topology::Make(shape, std::move(marks), QORModelerLife::GetHome(target)));
}

QORBody_var NewBody(const QORGeoFactory_var& target, const std::shared_ptr<Topology>& topology) {
  // An empty compound isn't null but has no cells, and makes no body either.
  if (topology->GetCount(0) + topology->GetCount(1) + topology->GetCount(2) == 0) return nullptr;
  return QORModelerLife::Keep(target, new QORBody(topology));
}

QORCell_var NewCell(const QORGeoFactory_var& target, const TopoDS_Shape& shape) {
  // The cell holds the new topology, which would otherwise end with this line. A shape that is no
  // face, edge or vertex gives null.
  return Topology::Make(shape, {}, QORModelerLife::GetHome(target))->FindCell(shape);
}

}  // namespace kernel
