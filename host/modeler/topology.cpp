#include "host/modeler/topology.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepBndLib.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>

#include "host/modeler/shape.h"

namespace kernel {

// ------------------------------------------------------------------------------------------------------------ Topology

std::shared_ptr<Topology> Topology::Make(const TopoDS_Shape& shape, std::vector<FaceMark> marks,
                                         const QORModelerLife::Home& home) {
  const auto topology = std::make_shared<Topology>();
  topology->shape = shape;
  topology->home = home;
  TopExp::MapShapes(shape, TopAbs_VERTEX, topology->cells[0]);
  for (TopExp_Explorer edges(shape, TopAbs_EDGE); edges.More(); edges.Next())
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edges.Current()))) topology->cells[1].Add(edges.Current());
  TopExp::MapShapes(shape, TopAbs_FACE, topology->cells[2]);
  for (int dimension = 0; dimension < 3; ++dimension) topology->made[dimension].resize(topology->GetCount(dimension));
  topology->marks = std::move(marks);
  return topology;
}

template <class Object>
QORVar<Object> Topology::Settle(Object* made) {
  const QORVar<Object> object = QORModelerLife::Settle(home, made);
  if (removed_) QORModelerLife::MarkRemoved(*object);
  return object;
}

QORCell_var Topology::GetCell(int dimension, int index) {
  QORCell*& cell = made[dimension][index - 1];
  if (cell) return cell;
  const auto self = shared_from_this();
  const QORCell_var object = Settle<QORCell>(dimension == 0   ? static_cast<QORCell*>(new QORVertex(self, 0, index))
                                             : dimension == 1 ? static_cast<QORCell*>(new QOREdge(self, 1, index))
                                                              : new QORFace(self, 2, index));
  cell = object;
  if (body) body->cells_.push_back(object);
  return object;
}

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
  static const TopTools_ListOfShape none;
  const bool isEdge = cell.ShapeType() == TopAbs_EDGE;
  auto& faces = facesOf_[isEdge];
  if (faces.IsEmpty())
    TopExp::MapShapesAndUniqueAncestors(shape, isEdge ? TopAbs_EDGE : TopAbs_VERTEX, TopAbs_FACE, faces);
  const int index = faces.FindIndex(cell);
  return index ? faces(index) : none;
}

void Topology::Remove() {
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

namespace {

using Range = std::pair<double, double>;

// The smallest range that covers all of them, of which each may be moved by whole periods; 0 = no period.
Range Unite(std::vector<Range> ranges, double period) {
  if (ranges.size() == 1) return ranges[0];
  if (period > 0)
    for (Range& range : ranges) {
      const double turns = std::floor((range.first + 1e-9) / period) * period;
      range = {range.first - turns, range.second - turns};
    }
  std::sort(ranges.begin(), ranges.end());
  Range united = ranges[0];
  for (const Range& range : ranges) united.second = std::max(united.second, range.second);
  if (period == 0) return united;

  // Around a closed surface the widest gap between two of them is what they leave free.
  double widestGap = united.first + period - united.second, reach = ranges[0].second;
  for (const Range& range : ranges) {
    if (range.first - reach > widestGap + 1e-9) {
      widestGap = range.first - reach;
      united = {range.first, reach + period};
    }
    reach = std::max(reach, range.second);
  }
  return {united.first, std::min(united.second, united.first + period)};
}

// Moves the range by whole periods, so that it starts within the other one.
void MoveInto(double& low, double& high, double start, double period) {
  if (period <= 0) return;
  const double shift = std::ceil((start - 1e-9 - low) / period) * period;
  low += shift;
  high += shift;
}

}  // namespace

QORCurve_var Topology::GetCurve(int edge) {
  return Guard("GetCurve", [&]() -> QORCurve_var {
    if (edgeCurves_.empty())
      for (int i = 1; i <= GetCount(1); ++i) {
        EdgeCurve each;
        each.curve = BRep_Tool::Curve(TopoDS::Edge(cells[1](i)), each.location, each.low, each.high);
        edgeCurves_.push_back(each);
      }
    EdgeCurve& wanted = edgeCurves_[edge - 1];
    if (wanted.object || wanted.curve.IsNull()) return wanted.object;

    std::vector<EdgeCurve*> sharing;
    std::vector<Range> ranges;
    for (EdgeCurve& each : edgeCurves_)
      if (each.curve == wanted.curve && each.location == wanted.location) {
        sharing.push_back(&each);
        ranges.emplace_back(each.low, each.high);
      }
    Handle(Geom_Curve) curve = wanted.curve;
    if (!wanted.location.IsIdentity())
      curve = Handle(Geom_Curve)::DownCast(curve->Transformed(wanted.location.Transformation()));
    const auto [low, high] = Unite(ranges, curve->IsPeriodic() ? curve->Period() : 0);
    const QORCurve_var object = Settle(NewCurve(curve, {low, high}));
    for (EdgeCurve* each : sharing) each->object = object;
    return object;
  });
}

QORSurface_var Topology::GetSurface(int face) {
  return Guard("GetSurface", [&]() -> QORSurface_var {
    if (faceSurfaces_.empty())
      for (int i = 1; i <= GetCount(2); ++i) {
        FaceSurface each;
        each.surface = BRep_Tool::Surface(TopoDS::Face(cells[2](i)), each.location);
        if (!each.location.IsIdentity())
          each.surface = Handle(Geom_Surface)::DownCast(each.surface->Transformed(each.location.Transformation()));
        double uLow, uHigh, vLow, vHigh;
        BRepTools::UVBounds(TopoDS::Face(cells[2](i)), uLow, uHigh, vLow, vHigh);
        const auto clip = [](double x) { return std::clamp(x, -kernelReach, kernelReach); };
        each.limits = {{clip(uLow), clip(vLow)}, {clip(uHigh), clip(vHigh)}};
        faceSurfaces_.push_back(each);
      }
    FaceSurface& wanted = faceSurfaces_[face - 1];
    if (wanted.object) return wanted.object;

    const bool isFillet = !marks.empty() && marks[face - 1].isFillet;
    std::vector<FaceSurface*> sharing;
    std::vector<Range> uRanges, vRanges;
    for (std::size_t i = 0; i < faceSurfaces_.size(); ++i) {
      FaceSurface& each = faceSurfaces_[i];
      QORMathTransformation2D map;
      if (!IsSame(wanted.surface, each.surface, map)) continue;
      if (each.surface == wanted.surface && (!marks.empty() && marks[i].isFillet) == isFillet) sharing.push_back(&each);
      QORSurLimits box = each.limits;
      box.Transform(map);
      uRanges.emplace_back(box.low.u, box.high.u);
      vRanges.emplace_back(box.low.v, box.high.v);
    }
    const Handle(Geom_Surface)& surface = wanted.surface;
    const auto [uLow, uHigh] = Unite(uRanges, surface->IsUPeriodic() ? surface->UPeriod() : 0);
    const auto [vLow, vHigh] = Unite(vRanges, surface->IsVPeriodic() ? surface->VPeriod() : 0);
    const QORSurface_var object = Settle(NewSurface(surface, {{uLow, vLow}, {uHigh, vHigh}}, isFillet));
    for (FaceSurface* each : sharing) each->object = object;
    return object;
  });
}

QORSurLimits Topology::GetFaceLimits(int face) {
  const QORSurface_var object = GetSurface(face);
  const QORSurLimits whole = object->GetLimits();
  const FaceSurface& each = faceSurfaces_[face - 1];
  QORSurLimits box = each.limits;
  MoveInto(box.low.u, box.high.u, whole.low.u, each.surface->IsUPeriodic() ? each.surface->UPeriod() : 0);
  MoveInto(box.low.v, box.high.v, whole.low.v, each.surface->IsVPeriodic() ? each.surface->VPeriod() : 0);
  return box;
}

// -------------------------------------------------------------------------------------------------------------- Labels

std::vector<std::vector<std::string>> Topology::GetNames(int dimension, int index) {
  if (marks.empty()) return {};
  if (dimension == 2) return {marks[index - 1].labels};
  std::vector<std::vector<std::string>> names;
  for (const TopoDS_Shape& face : GetFaces(cells[dimension](index)))
    names.push_back(marks[cells[2].FindIndex(face) - 1].labels);
  return names;
}

// An edge is named "a|b" after its two faces, or "a|" after its one; a vertex "a+b+c".
static std::string ComposeLabel(int dimension, std::vector<std::string> names) {
  if (names.empty()) return {};
  if (dimension == 2) return names[0];
  const char separator = dimension == 1 ? '|' : '+';
  std::sort(names.begin(), names.end());
  std::string label = names[0] + separator;
  for (std::size_t i = 1; i < names.size(); ++i) label += (i > 1 ? std::string(1, separator) : "") + names[i];
  return label;
}

std::string Topology::GetLabel(int dimension, int index) {
  std::vector<std::string> first;
  for (const auto& names : GetNames(dimension, index)) {
    if (names.empty()) return {};
    first.push_back(names[0]);
  }
  return ComposeLabel(dimension, first);
}

bool Topology::AnswersTo(int dimension, int index, const std::string& label) {
  std::vector<std::vector<std::string>> names = GetNames(dimension, index);
  for (auto& ofFace : names) {
    std::erase_if(ofFace, [&](const std::string& name) { return label.find(name) == std::string::npos; });
    if (ofFace.empty()) return false;
  }
  // Every choice of one name for each face.
  std::vector<std::size_t> choice(names.size());
  for (std::size_t place = 0; place < names.size();) {
    std::vector<std::string> chosen;
    for (std::size_t i = 0; i < names.size(); ++i) chosen.push_back(names[i][choice[i]]);
    if (ComposeLabel(dimension, chosen) == label) return true;
    for (place = 0; place < names.size() && ++choice[place] == names[place].size(); ++place) choice[place] = 0;
  }
  return false;
}

// -------------------------------------------------------------------------------------------------------------- Shapes

TopoDS_Shape ShapeOf(const QORCell& cell) { return cell.GetTopology()->cells[cell.GetDimension()](cell.GetIndex()); }

TopoDS_Shape ShapeOf(const QORBody& body) {
  std::vector<TopoDS_Shape> parts;
  if (body.GetTopology()) parts.push_back(body.GetTopology()->shape);
  for (const QORCell_var& cell : body.GetAddedCells()) parts.push_back(ShapeOf(*cell));
  if (parts.empty()) return {};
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
  const auto topology = Topology::Make(shape, std::move(marks), QORModelerLife::GetHome(target));
  if (topology->GetCount(0) + topology->GetCount(1) + topology->GetCount(2) == 0) return nullptr;
  return QORModelerLife::Keep(target, new QORBody(topology));
}

QORCell_var NewCell(const QORGeoFactory_var& target, const TopoDS_Shape& shape) {
  return Topology::Make(shape, {}, QORModelerLife::GetHome(target))->FindCell(shape);
}

std::vector<std::vector<Link>> ChainUp(const std::vector<std::pair<gp_Pnt, gp_Pnt>>& ends) {
  const int count = static_cast<int>(ends.size());
  std::vector<gp_Pnt> places;
  std::vector<std::vector<Link>> leaving;  // by place; reversed: the curve ends there
  std::vector<std::pair<int, int>> placesOf;
  const auto placeOf = [&](const gp_Pnt& point, const Link& link) {
    std::size_t place = 0;
    while (place < places.size() && places[place].Distance(point) > QORGetDefaultTolerance().length) ++place;
    if (place == places.size()) {
      places.push_back(point);
      leaving.emplace_back();
    }
    leaving[place].push_back(link);
    return static_cast<int>(place);
  };
  for (int i = 0; i < count; ++i) {
    const int start = placeOf(ends[i].first, {i, false});
    placesOf.emplace_back(start, placeOf(ends[i].second, {i, true}));
  }

  std::vector<std::vector<Link>> chains;
  std::vector<bool> used(count);
  const auto follow = [&](Link link) {
    std::vector<Link> chain;
    for (bool goesOn = true; goesOn;) {
      used[link.index] = true;
      chain.push_back(link);
      const int place = link.reversed ? placesOf[link.index].first : placesOf[link.index].second;
      goesOn = false;
      if (leaving[place].size() == 2)
        for (const Link& next : leaving[place])
          if (!used[next.index]) {
            link = next;
            goesOn = true;
            break;
          }
    }
    chains.push_back(chain);
  };
  for (int i = 0; i < count; ++i)  // from loose ends and branches first; what is left then are loops
    for (const bool reversed : {false, true}) {
      const int place = reversed ? placesOf[i].second : placesOf[i].first;
      if (!used[i] && leaving[place].size() != 2) follow({i, reversed});
    }
  for (int i = 0; i < count; ++i)
    if (!used[i]) follow({i, false});
  return chains;
}

std::vector<QORListValQORBaseUnknown_var> MakeWires(const QORListValQORBaseUnknown_var& edges) {
  std::vector<std::pair<gp_Pnt, gp_Pnt>> ends;
  for (const QOREdge_var edge : edges) {
    QORCrvParam start, end;
    edge->GetEnds(start, end);
    const QORCurve_var curve = edge->GetCurve();
    ends.emplace_back(Pnt(curve->EvalPoint(start)), Pnt(curve->EvalPoint(end)));
  }
  std::vector<QORListValQORBaseUnknown_var> wires;
  for (const auto& chain : ChainUp(ends)) {
    wires.emplace_back();
    for (const Link& link : chain) wires.back().Append(edges[link.index + 1]);
  }
  return wires;
}

}  // namespace kernel

using kernel::Guard;
using kernel::ShapeOf;
using kernel::Topology;

// --------------------------------------------------------------------------------------------------------------- Cells

QORCell::QORCell(std::shared_ptr<Topology> topology, int dimension, int index)
    : topology_(std::move(topology)), dimension_(dimension), index_(index) {}
QORCell::~QORCell() { topology_->made[dimension_][index_ - 1] = nullptr; }

QORGeometry_var QORCell::GetGeometry() {
  if (auto* face = dynamic_cast<QORFace*>(this)) return face->GetSurface();
  if (auto* edge = dynamic_cast<QOREdge*>(this)) return edge->GetCurve();
  return static_cast<QORVertex*>(this)->GetPoint();
}

std::string QORCell::GetLabel() const { return topology_->GetLabel(dimension_, index_); }

QORPoint_var QORVertex::GetPoint() {
  if (!point_) {
    const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(ShapeOf(*this)));
    point_ = QORModelerLife::Settle(GetTopology()->home, new QORPoint(kernel::Point(point)));
  }
  return point_;
}

QORCurve_var QOREdge::GetCurve() { return GetTopology()->GetCurve(GetIndex()); }

QORCurve_var QOREdge::GetTrimmedCurve() {
  const QORCurve_var curve = GetCurve();
  if (!curve) return nullptr;
  QORCrvParam start, end;
  GetEnds(start, end);
  return QORModelerLife::Settle(GetTopology()->home, kernel::NewCurve(curve->GetKernel()->GetSpace(), {start, end}));
}

void QOREdge::GetEnds(QORCrvParam& start, QORCrvParam& end) {
  BRep_Tool::Range(TopoDS::Edge(ShapeOf(*this)), start.value, end.value);
  const QORCurve_var curve = GetCurve();
  if (curve) kernel::MoveInto(start.value, end.value, curve->GetLimits().low.value, curve->GetKernel()->GetPeriod());
}

void QOREdge::GetVertices(QORVertex_var& start, QORVertex_var& end) {
  TopoDS_Vertex first, last;
  TopExp::Vertices(TopoDS::Edge(ShapeOf(*this).Oriented(TopAbs_FORWARD)), first, last);
  start = GetTopology()->FindCell(first);
  end = GetTopology()->FindCell(last);
}

void QOREdge::ListBoundedCells(const QORBody_var& body, QORListValQORBaseUnknown_var& cells) {
  const auto topology = body ? body->GetTopology() : GetTopology();
  if (!topology) return;
  for (const TopoDS_Shape& face : topology->GetFaces(ShapeOf(*this))) cells.Append(topology->FindCell(face));
}

int QOREdge::GetSmoothness() {
  return Guard("GetSmoothness", [&]() -> int {
    const TopoDS_Edge edge = TopoDS::Edge(ShapeOf(*this));
    const TopTools_ListOfShape& faces = GetTopology()->GetFaces(edge);
    if (faces.Extent() == 1) return BRep_Tool::IsClosed(edge, TopoDS::Face(faces.First())) ? 2 : 0;
    if (faces.Extent() != 2) return 0;
    gp_Vec normals[2];
    int i = 0;
    for (const TopoDS_Shape& shape : faces) {
      const TopoDS_Face face = TopoDS::Face(shape);
      double low, high;
      const Handle(Geom2d_Curve) onFace = BRep_Tool::CurveOnSurface(edge, face, low, high);
      if (onFace.IsNull()) return 0;
      const gp_Pnt2d middle = onFace->Value((low + high) / 2);
      gp_Pnt point;
      BRepGProp_Face(face).Normal(middle.X(), middle.Y(), point, normals[i++]);
    }
    constexpr double tangent = 1e-4;  // radians; faces of fillets meet within the kernel's tolerances
    return normals[0].Crossed(normals[1]).Magnitude() < tangent * normals[0].Magnitude() * normals[1].Magnitude() &&
           normals[0].Dot(normals[1]) > 0;
  });
}

QORSurface_var QORFace::GetSurface(int* orientation) {
  if (orientation)
    *orientation = ownSurface_ ? ownOrientation_ : ShapeOf(*this).Orientation() == TopAbs_REVERSED ? -1 : 1;
  return ownSurface_ ? ownSurface_ : GetTopology()->GetSurface(GetIndex());
}

void QORFace::SetSurface(const QORSurface_var& surface, int orientation) {
  ownSurface_ = surface;
  ownOrientation_ = orientation;
}

QORSurLimits QORFace::GetLimits() { return GetTopology()->GetFaceLimits(GetIndex()); }

QORMathBox QORFace::GetBox() {
  return Guard("GetBox", [&]() -> QORMathBox {
    Bnd_Box box;
    BRepBndLib::AddOptimal(ShapeOf(*this), box, false, false);
    if (box.IsVoid()) return {};
    box.SetGap(0);
    double c[6];
    box.Get(c[0], c[1], c[2], c[3], c[4], c[5]);
    for (double& each : c) each = std::clamp(each, -kernelReach, kernelReach);
    return {{c[0], c[1], c[2]}, {c[3], c[4], c[5]}};
  });
}

void QORFace::ListLoopEdges(int loop, QORListValQORBaseUnknown_var& edges) {
  Guard("ListLoopEdges", [&] {
    const TopoDS_Face face = TopoDS::Face(ShapeOf(*this));
    TopoDS_Wire wanted = BRepTools::OuterWire(face);
    int rank = 1;
    for (TopoDS_Iterator wires(face); wires.More() && rank < loop; wires.Next())
      if (wires.Value().ShapeType() == TopAbs_WIRE && !wires.Value().IsSame(BRepTools::OuterWire(face))) {
        wanted = TopoDS::Wire(wires.Value());
        ++rank;
      }
    if (wanted.IsNull() || rank != loop) return;
    QORListValQORBaseUnknown_var found;
    for (BRepTools_WireExplorer walk(wanted, face); walk.More(); walk.Next()) {
      const QORCell_var edge = GetTopology()->FindCell(walk.Current());
      if (edge) found.Append(edge);
    }
    found.RemoveDuplicates();  // a seam is passed twice
    edges.Append(found);
  });
}

// ------------------------------------------------------------------------------------------------------------- Domains

QORCell_var QORDomain::GetCell(int position) const {
  if (position < 1 || position > GetCellCount()) return nullptr;
  return cells_[position - 1].cell;
}

void QORDomain::AddCell(const QORCell_var& cell, int orientation) {
  if (cell) cells_.push_back({cell, orientation < 0 ? -1 : 1});
}

int QORDomain::GetOrientation(const QORCell_var& cell) const {
  for (const Member& member : cells_)
    if (member.cell == cell) return member.orientation;
  return 0;
}

HRESULT QORDomain::SetNamingState(int state) {
  if (state < 0 || state > 2) return E_INVALIDARG;
  namingState_ = state;
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------------- Bodies

QORBody::QORBody(std::shared_ptr<Topology> topology) : topology_(std::move(topology)) { topology_->body = this; }

QORBody::~QORBody() {
  if (topology_) topology_->body = nullptr;
}

std::vector<QORCell_var> QORBody::GetAddedCells() const {
  std::vector<QORCell_var> cells;
  for (std::size_t i = ownDomains_; i < domains_.size(); ++i)
    for (int k = 1; k <= domains_[i]->GetCellCount(); ++k) cells.push_back(domains_[i]->GetCell(k));
  return cells;
}

void QORBody::ListCells(int dimension, QORListValQORBaseUnknown_var& cells) {
  if (dimension < 0 || dimension > 2) return;
  QORListValQORBaseUnknown_var found;
  if (topology_)
    for (int i = 1; i <= topology_->GetCount(dimension); ++i) found.Append(topology_->GetCell(dimension, i));
  constexpr TopAbs_ShapeEnum types[] = {TopAbs_VERTEX, TopAbs_EDGE, TopAbs_FACE};
  for (const QORCell_var& cell : GetAddedCells())  // these bring the cells that bound them
    for (TopExp_Explorer parts(ShapeOf(*cell), types[dimension]); parts.More(); parts.Next()) {
      const QORCell_var part = cell->GetTopology()->FindCell(parts.Current());
      if (part && !found.Locate(part)) found.Append(part);
    }
  cells.Append(found);
}

void QORBody::FindCells(const std::string& label, QORListValQORBaseUnknown_var& cells) {
  if (!topology_ || label.empty()) return;
  for (int dimension = 2; dimension >= 0; --dimension)
    for (int i = 1; i <= topology_->GetCount(dimension); ++i)
      if (topology_->AnswersTo(dimension, i, label)) cells.Append(topology_->GetCell(dimension, i));
}

void QORBody::MakeOwnDomains() {
  Guard("GetDomain", [&] {
    if (hasOwnDomains_ || !topology_) return;
    hasOwnDomains_ = true;
    std::vector<QORDomain_var> made;
    const auto add = [&](int dimension) {
      made.push_back(QORModelerLife::Settle(topology_->home, new QORDomain(dimension)));
      return made.back();
    };
    const auto addFaces = [&](int dimension, const TopoDS_Shape& shape) {
      const QORDomain_var domain = add(dimension);
      for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next())
        domain->AddCell(topology_->FindCell(faces.Current()),
                        faces.Current().Orientation() == TopAbs_REVERSED ? -1 : 1);
    };
    const TopoDS_Shape& shape = topology_->shape;
    for (TopExp_Explorer solids(shape, TopAbs_SOLID); solids.More(); solids.Next()) addFaces(3, solids.Current());

    std::vector<TopoDS_Shape> loose;
    for (TopExp_Explorer faces(shape, TopAbs_FACE, TopAbs_SOLID); faces.More(); faces.Next())
      loose.push_back(faces.Current());
    if (!loose.empty()) {
      TopTools_ListOfShape shells;
      BOPTools_AlgoTools::MakeConnexityBlocks(kernel::Together(loose), TopAbs_EDGE, TopAbs_FACE, shells);
      for (const TopoDS_Shape& shell : shells) addFaces(2, shell);
    }

    QORListValQORBaseUnknown_var edges;
    for (TopExp_Explorer each(shape, TopAbs_EDGE, TopAbs_FACE); each.More(); each.Next())
      edges.Append(topology_->FindCell(each.Current()));
    for (const QORListValQORBaseUnknown_var& wire : kernel::MakeWires(edges)) {
      const QORDomain_var domain = add(1);
      for (const QORCell_var edge : wire) domain->AddCell(edge);
    }
    for (TopExp_Explorer each(shape, TopAbs_VERTEX, TopAbs_EDGE); each.More(); each.Next())
      add(0)->AddCell(topology_->FindCell(each.Current()));

    ownDomains_ = made.size();
    domains_.insert(domains_.begin(), made.begin(), made.end());
  });
}

int QORBody::GetDomainCount() {
  MakeOwnDomains();
  return static_cast<int>(domains_.size());
}

QORDomain_var QORBody::GetDomain(int position) {
  if (position < 1 || position > GetDomainCount()) return nullptr;
  return domains_[position - 1];
}

QORDomain_var QORBody::CreateDomain(int dimension) {
  domains_.push_back(QORModelerLife::Settle(QORModelerLife::GetHome(*this), new QORDomain(dimension)));
  return domains_.back();
}

QORBaseUnknown_var QORBody::GetOwner() const { return owner_.Get(); }
void QORBody::SetOwner(QORBaseUnknown* tool) { owner_ = tool; }
