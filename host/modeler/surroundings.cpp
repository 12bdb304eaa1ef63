/*
 * Describes a cell by the names of the faces at it and next to it, and finds cells again from such
 * names. Both ways read one table of which cells touch, made by NeighbourhoodOf at the first
 * question and kept in the topology. The table needs a mark for each face, so Of and Find give
 * empty results when there are no marks. Cells count from 1 and marks from 0, hence the "face -
 * 1". Where names alone fit several cells, the signs from DirectedEdge and GetSenseAt may tell
 * them apart.
 */
#include "host/modeler/surroundings.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <set>
#include <unordered_map>

#include "host/modeler/shape.h"

using Names = QORCellSurroundings::Names;

// Which cells of a body meet, by their indices; made once for each body.
struct kernel::Neighbourhood {
  explicit Neighbourhood(Topology& topology);

  // A face with several names is listed under each of them.
  std::unordered_map<std::string, std::vector<int>> facesByName;
  std::vector<std::set<int>> facesOf[2];  // by dimension of the cell and its index
  std::vector<std::set<int>> cellsOf[2];  // the vertices and the edges of a face
  std::vector<std::set<int>> edgesOfVertex;
  // Filled together with facesOf[1], so each face listed there for an edge has an entry here.
  std::vector<std::map<int, bool>> sidesOf;  // the faces of an edge, and whether it runs backwards there
};

namespace {

using kernel::Guard;
using kernel::Neighbourhood;
using kernel::Topology;

Neighbourhood& NeighbourhoodOf(Topology& topology) {
  if (!topology.neighbourhood) topology.neighbourhood = std::make_shared<Neighbourhood>(topology);
  return *topology.neighbourhood;
}

bool HaveCommon(const Names& a, const Names& b) {
  return std::find_first_of(a.begin(), a.end(), b.begin(), b.end()) != a.end();
}

// The faces by name, or in the order of the names that they answer to.
std::vector<int> Arrange(const Topology& topology, const std::set<int>& faces, const std::vector<Names>& order) {
  const auto namesOf = [&](int face) -> const Names& { return topology.marks[face - 1].labels; };
  // A face that answers to none of the names gets the end and is sorted last; ties stay in the
  // order of their indices. With the order {B}, {A}, face 1 named A and face 2 named B come out as
  // 2, 1.
  const auto placeOf = [&](int face) {
    return std::find_if(order.begin(), order.end(),
                        [&](const Names& names) { return HaveCommon(names, namesOf(face)); });
  };
  std::vector<int> arranged(faces.begin(), faces.end());
  std::stable_sort(arranged.begin(), arranged.end(),
                   [&](int a, int b) { return order.empty() ? namesOf(a) < namesOf(b) : placeOf(a) < placeOf(b); });
  return arranged;
}

// An edge with a direction: the first of its faces lies on its left.
class DirectedEdge {
 public:
  DirectedEdge(Topology& topology, int index, const std::vector<Names>& order = {})
      : topology_(topology),
        edge_(TopoDS::Edge(topology.cells[1](index))),
        faces_(Arrange(topology, NeighbourhoodOf(topology).facesOf[1][index], order)) {
    // A loose edge has no face to lie on its left and keeps its forward direction.
    if (!faces_.empty()) isReversed_ = NeighbourhoodOf(topology).sidesOf[index].at(faces_[0]);
  }

  const std::vector<int>& GetFaces() const { return faces_; }
  int GetStart() const { return GetVertex(isReversed_); }
  int GetEnd() const { return GetVertex(!isReversed_); }

  std::string GetSense() const {
    std::string sense;
    for (const int face : faces_) sense += GetSenseOn(TopoDS::Face(topology_.cells[2](face)));
    // Signs that tell nothing at all become an empty string, so ".." and no sense are the same to
    // whoever compares them.
    return sense.find_first_not_of('.') == std::string::npos ? "" : sense;
  }

 private:
  int GetVertex(bool last) const {
    const TopoDS_Edge forward = TopoDS::Edge(edge_.Oriented(TopAbs_FORWARD));
    // An end without a vertex gives index 0, and the faces listed for that index are an empty set.
    return topology_.GetIndex(last ? TopExp::LastVertex(forward) : TopExp::FirstVertex(forward));
  }

  bool IsOnPlane() const {
    return std::any_of(faces_.begin(), faces_.end(), [this](int face) {
      return BRepAdaptor_Surface(TopoDS::Face(topology_.cells[2](face)), withBounds).GetType() == GeomAbs_Plane;
    });
  }

  char GetSenseOn(const TopoDS_Face& face) const {
    const BRepAdaptor_Surface surface(face, withBounds);
    const bool isLine = BRepAdaptor_Curve(edge_).GetType() == GeomAbs_Line;
    const bool isRound = surface.GetType() == GeomAbs_Cylinder || surface.GetType() == GeomAbs_Cone ||
                         surface.GetType() == GeomAbs_Sphere;
    // A plane meets another one in one line, and a round surface in one curve unless that is a line.
    if (surface.GetType() == GeomAbs_Plane || faces_.size() != 2 || (isRound && !isLine && IsOnPlane())) return '.';
    double low, high;
    const Handle(Geom2d_Curve) onFace = BRep_Tool::CurveOnSurface(edge_, face, low, high);
    if (onFace.IsNull()) return '.';
    const gp_Vec2d way(onFace->Value(low), onFace->Value(high));
    // A line on a round surface runs along its axis, which is v; other curves are measured by how
    // far they go around, which is u.
    const double length = isLine ? way.Y() : way.X();
    constexpr double clear = 0.1;  // millimetres along the surface, or radians around it
    if (std::abs(length) < clear) return '.';
    // The curve on the face follows the forward edge, so a reversed edge flips the sign. A full
    // rim with u from 6.28 to 0 has length -6.28: '-' when the edge runs forward, '+' when it is
    // reversed.
    return (length < 0) == isReversed_ ? '+' : '-';
  }

  // The kernel would look for the bounds of the face in all of its edges.
  static constexpr bool withBounds = false;

  Topology& topology_;
  TopoDS_Edge edge_;
  std::vector<int> faces_;
  bool isReversed_ = false;
};

// Whether each face answers to one of the names that stand for it, whichever order they come in.
bool Fits(const Topology& topology, const std::set<int>& faces, const std::vector<Names>& names) {
  // Each name group has to be used up by a face of its own, so two groups {A}, {A} need two faces
  // named A.
  if (faces.size() != names.size()) return false;
  const std::vector<int> order(faces.begin(), faces.end());
  std::vector<bool> taken(names.size());
  const std::function<bool(std::size_t)> place = [&](std::size_t next) {
    if (next == order.size()) return true;
    const Names& own = topology.marks[order[next] - 1].labels;
    for (std::size_t i = 0; i < names.size(); ++i) {
      if (taken[i] || !HaveCommon(own, names[i])) continue;
      taken[i] = true;
      if (place(next + 1)) return true;
      // A choice that leaves a later face without a group is taken back. With faces {A, B} and {A}
      // and groups {A}, {B}, the first face takes {A}, the second finds nothing, and the first
      // moves on to {B}.
      taken[i] = false;
    }
    return false;
  };
  return place(0);
}

// Whether the edge between these two faces starts ('+') or ends at the vertex; '.' when it does both or neither.
char GetSenseAt(Topology& topology, int vertex, const std::vector<Names>& faces) {
  int starts = 0, ends = 0;
  for (const int each : NeighbourhoodOf(topology).edgesOfVertex[vertex]) {
    if (!Fits(topology, NeighbourhoodOf(topology).facesOf[1][each], faces)) continue;
    // The order of the pair sets the direction: its first face lies on the left, so the pair has
    // to come in the same order whenever signs are compared.
    const DirectedEdge edge(topology, each, faces);
    starts += edge.GetStart() == vertex;
    ends += edge.GetEnd() == vertex;
  }
  // A closed edge starts and ends at its one vertex, which makes 1 and 1, and so '.'.
  return starts == ends ? '.' : starts ? '+' : '-';
}

}  // namespace

kernel::Neighbourhood::Neighbourhood(Topology& topology) {
  const int faceCount = topology.GetCount(2);
  // One slot more than there are cells, because indices start at 1.
  edgesOfVertex.resize(topology.GetCount(0) + 1);
  sidesOf.resize(topology.GetCount(1) + 1);
  for (const int dimension : {0, 1}) {
    facesOf[dimension].resize(topology.GetCount(dimension) + 1);
    cellsOf[dimension].resize(faceCount + 1);
  }
  for (int face = 1; face <= faceCount; ++face) {
    for (const std::string& name : topology.marks[face - 1].labels) facesByName[name].push_back(face);
    // Degenerated edges, such as the pole of a sphere, have no index and are passed over. A seam
    // is met twice in its face; emplace keeps the side that came first.
    for (const int dimension : {0, 1})
      for (TopExp_Explorer cells(topology.cells[2](face), dimension ? TopAbs_EDGE : TopAbs_VERTEX); cells.More();
           cells.Next())
        if (const int cell = topology.GetIndex(cells.Current())) {
          facesOf[dimension][cell].insert(face);
          cellsOf[dimension][face].insert(cell);
          if (dimension == 1) sidesOf[cell].emplace(face, cells.Current().Orientation() == TopAbs_REVERSED);
        }
  }
  // Goes over the edges themselves instead of those of faces, so that loose ones are counted as
  // well.
  for (int edge = 1; edge <= topology.GetCount(1); ++edge)
    for (TopExp_Explorer ends(topology.cells[1](edge), TopAbs_VERTEX); ends.More(); ends.Next())
      edgesOfVertex[topology.GetIndex(ends.Current())].insert(edge);
}

QORCellSurroundings QORCellSurroundings::Of(const QORCell_var& cell, const std::vector<Names>& order) {
  return Guard("GetSurroundings", [&]() -> QORCellSurroundings {
    Topology& topology = *cell->GetTopology();
    const int index = cell->GetIndex();
    if (topology.marks.empty()) return {};
    const Neighbourhood& near = NeighbourhoodOf(topology);
    const auto namesOf = [&](int face) -> const Names& { return topology.marks[face - 1].labels; };
    QORCellSurroundings found;
    // A set, so that a name found over several edges is listed once and the result is sorted.
    std::set<std::string> neighbours;
    if (cell->GetDimension() == 2) {
      found.faces = {namesOf(index)};
      // Faces that touch this one in a mere vertex are not neighbours; they have to share an edge.
      for (const int edge : near.cellsOf[1][index])
        for (const int face : near.facesOf[1][edge])
          if (face != index) neighbours.insert(namesOf(face).begin(), namesOf(face).end());
    } else if (cell->GetDimension() == 1) {
      const DirectedEdge edge(topology, index, order);
      for (const int face : edge.GetFaces()) found.faces.push_back(namesOf(face));
      found.sense = edge.GetSense();
      // A closed edge has one vertex for both ends, so the names there appear with '<' and again
      // with '>'.
      for (const auto& [sign, vertex] : {std::pair('<', edge.GetStart()), std::pair('>', edge.GetEnd())})
        for (const int face : near.facesOf[0][vertex])
          if (!near.facesOf[1][index].contains(face))
            for (const std::string& name : namesOf(face)) neighbours.insert(sign + name);
    } else {
      for (const int face : Arrange(topology, near.facesOf[0][index], order)) found.faces.push_back(namesOf(face));
      const std::vector<Names>& faces = found.faces;
      // One sign for each pair of faces: three faces give the pairs 0-1, 0-2 and 1-2, in that
      // order.
      for (std::size_t i = 0; i < faces.size(); ++i)
        for (std::size_t k = i + 1; k < faces.size(); ++k)
          found.sense += GetSenseAt(topology, index, {faces[i], faces[k]});
    }
    found.neighbours.assign(neighbours.begin(), neighbours.end());
    return found;
  });
}

std::vector<QORCell_var> QORCellSurroundings::Find(const QORBody_var& body, int dimension,
                                                   const std::vector<Names>& faces) {
  return Guard("FindCells", [&] {
    std::vector<QORCell_var> cells;
    const auto& topology = body->GetTopology();
    // A body made of domains alone has no topology. The check for empty names also ensures that
    // there is a smallest group below.
    if (!topology || topology->marks.empty() || faces.empty()) return cells;
    const Neighbourhood& near = NeighbourhoodOf(*topology);
    // A cell lies on one face of each group of names: the group with the fewest cells is searched.
    std::vector<std::vector<const std::set<int>*>> groups;
    std::set<int> own;
    for (const Names& names : faces) {
      groups.emplace_back();
      for (const std::string& name : names)
        if (const auto found = near.facesByName.find(name); found != near.facesByName.end())
          for (const int face : found->second) {
            own.insert(face);
            if (dimension < 2) groups.back().push_back(&near.cellsOf[dimension][face]);
          }
    }
    if (dimension < 2) {
      const auto countCells = [](const auto& group) {
        return std::accumulate(group.begin(), group.end(), std::size_t(0),
                               [](std::size_t sum, const std::set<int>* each) { return sum + each->size(); });
      };
      // A cell that fits has a face in each group, so any one group holds all candidates: with 4
      // edges in one and 40 in another, 4 are tested. A group that no face answers to counts 0 and
      // ends the search with nothing.
      const auto smallest = std::min_element(
          groups.begin(), groups.end(), [&](const auto& a, const auto& b) { return countCells(a) < countCells(b); });
      own.clear();
      for (const std::set<int>* each : *smallest) own.insert(each->begin(), each->end());
    }
    // Faces need no further test, as one name in common is enough. The set is sorted by index,
    // which gives the order of the body.
    for (const int cell : own)
      if (dimension == 2 || Fits(*topology, near.facesOf[dimension][cell], faces))
        cells.push_back(topology->GetCell(dimension, cell));
    return cells;
  });
}

bool QORCellSurroundings::AreOpposed(const std::string& sense, const std::string& other) {
  // Signs are compared as far as both strings go, so an empty sense is opposed to nothing. "+."
  // and "-+" are opposed at the first place, "+." and ".-" are not.
  for (std::size_t i = 0; i < std::min(sense.size(), other.size()); ++i)
    if (sense[i] != other[i] && sense[i] != '.' && other[i] != '.') return true;
  return false;
}
