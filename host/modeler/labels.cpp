// Names of cells that last.
//
// A cell is labelled after its faces. Several cells may share a label: pieces of a split face, curves in which the same
// two surfaces meet. A key tells them apart: "7x11.2|9.1@<@1:9.3,#1/2". A cell gets it when it comes into being, or
// when it is split, and keeps it through all later joins and cuts. It consists of steps, one for each time that there
// was something to tell apart, and these of what told it:
//
//   @<        how an edge runs, or the edges at a corner (senses.cpp)
//   1:9.3     the face 9.3 lies one step away, as it does from none of the others
//   #1/2      nothing but its place: it is the first of two, for whoever turns with the youngest pad there
//
// The first step of what may have namesakes tells how it runs, even while there are none: so it is never taken for one
// that comes later. The others are written where they are needed, older faces before younger ones.
#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <map>
#include <math.hxx>
#include <math_Vector.hxx>
#include <set>

#include "host/modeler/cell_name.h"
#include "host/modeler/shape.h"

namespace kernel {

namespace {

using Strings = std::vector<std::string>;

constexpr char placeMark = '#';
constexpr int farthestStep = 3;

bool Contains(const Strings& names, const std::string& name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

// Whether each face answers to another one of the names.
bool Match(const std::vector<const Strings*>& faces, Strings names) {
  if (faces.size() != names.size()) return false;
  if (names.empty()) return true;
  const std::vector<const Strings*> others(faces.begin() + 1, faces.end());
  for (std::size_t i = 0; i < names.size(); ++i) {
    if (!Contains(*faces[0], names[i])) continue;
    Strings left = names;
    left.erase(left.begin() + static_cast<std::ptrdiff_t>(i));
    if (Match(others, left)) return true;
  }
  return false;
}

}  // namespace

// The kernel takes so few places of an edge that its length and centre depend on where its curve begins.
static Extent Measure(const TopoDS_Edge& edge) {
  constexpr int order = 8, least = 16;  // places in each stretch, and stretches of a circle
  static const auto [places, weights] = [] {
    std::pair rule{math_Vector(1, order), math_Vector(1, order)};
    math::GaussPoints(order, rule.first);
    math::GaussWeights(order, rule.second);
    return rule;
  }();
  const BRepAdaptor_Curve curve(edge);
  TColStd_Array1OfReal ends(1, curve.NbIntervals(GeomAbs_CN) + 1);
  curve.Intervals(ends, GeomAbs_CN);
  const int parts = curve.GetType() == GeomAbs_Line ? 1 : 1 + least / (ends.Length() - 1);
  QORMathVector moment;
  Extent extent;
  for (int i = 1; i < ends.Length(); ++i)
    for (int part = 0; part < parts; ++part) {
      const double half = (ends(i + 1) - ends(i)) / (2 * parts), middle = ends(i) + (2 * part + 1) * half;
      for (int place = 1; place <= order; ++place) {
        gp_Pnt at;
        gp_Vec along;
        curve.D1(middle + half * places(place), at, along);
        const double length = half * weights(place) * along.Magnitude();
        moment += length * (Point(at) - QORMathPoint());
        extent.size += length;
      }
    }
  if (extent.size > 0) extent.centre = QORMathPoint() + moment / extent.size;
  return extent;
}

Extent::Extent(const TopoDS_Shape& cell) {
  if (cell.ShapeType() == TopAbs_VERTEX) {
    centre = Point(BRep_Tool::Pnt(TopoDS::Vertex(cell)));
  } else if (cell.ShapeType() == TopAbs_FACE) {
    GProp_GProps mass;
    BRepGProp::SurfaceProperties(cell, mass);
    centre = Point(mass.CentreOfMass());
    size = mass.Mass();
  } else {
    for (TopExp_Explorer edges(cell, TopAbs_EDGE); edges.More(); edges.Next())
      Add(Measure(TopoDS::Edge(edges.Current())));
  }
}

void Extent::Add(const Extent& other) {
  const double share = size + other.size > 0 ? other.size / (size + other.size) : 1;
  centre += share * (other.centre - centre);
  size += other.size;
}

// Where a cell is, for the order of those that nothing else tells apart.
struct Topology::Place {
  Place(const TopoDS_Shape& cell, const QORMathVector& mark) {
    const Extent extent(cell);
    along = mark * (extent.centre - QORMathPoint());
    size = extent.size;
  }
  bool IsBefore(const Place& other) const {
    if (std::abs(along - other.along) > QORGetDefaultTolerance().length) return along < other.along;
    return size < other.size;  // around one centre
  }

  double along;
  double size;
};

// The faces around a cell, step by step.
class Topology::Surroundings {
 public:
  Surroundings(Topology& topology, int dimension, int index)
      : topology_(topology), cell_(topology.cells[dimension](index)) {
    if (dimension == 1)
      for (const int piece : topology.GetPieces(index)) pieces_.push_back(topology.cells[1](piece));
    if (dimension == 2)
      seen_.insert(index);
    else
      AddFacesAt(cell_);
    own_ = seen_;
  }

  // The faces that lie up to that many steps away, by their age.
  const std::set<int>& Reach(int steps) {
    for (; steps_ < steps; ++steps_) Grow();
    return ages_;
  }

  bool Touches(int steps, const std::string& name) {
    Reach(steps);
    return std::any_of(seen_.begin(), seen_.end(), [&](int face) {
      return !own_.contains(face) && Contains(topology_.marks[face - 1].labels, name);
    });
  }

 private:
  void Grow() {
    // From an edge or a vertex the first step leads to the ends of its edges.
    const bool isFirst = steps_ == 0;
    if (isFirst && cell_.ShapeType() == TopAbs_EDGE) {
      for (const TopoDS_Shape& piece : pieces_) AddFacesAlong(piece, TopAbs_VERTEX);
    } else if (isFirst && cell_.ShapeType() == TopAbs_VERTEX) {
      for (const TopoDS_Shape& edge : topology_.GetEdges(cell_)) AddFacesAlong(edge, TopAbs_VERTEX);
    } else {
      for (const int face : std::set<int>(seen_)) AddFacesAlong(topology_.cells[2](face), TopAbs_EDGE);
    }
    for (const int face : seen_)
      if (!own_.contains(face) && !topology_.marks[face - 1].labels.empty())
        ages_.insert(topology_.marks[face - 1].age);
  }

  void AddFacesAlong(const TopoDS_Shape& shape, TopAbs_ShapeEnum type) {
    for (TopExp_Explorer parts(shape, type); parts.More(); parts.Next()) AddFacesAt(parts.Current());
  }
  void AddFacesAt(const TopoDS_Shape& edgeOrVertex) {
    for (const TopoDS_Shape& face : topology_.GetFaces(edgeOrVertex)) seen_.insert(topology_.cells[2].FindIndex(face));
  }

  Topology& topology_;
  const TopoDS_Shape cell_;
  std::vector<TopoDS_Shape> pieces_;  // of an edge
  std::set<int> own_, seen_, ages_;
  int steps_ = 0;
};

// -------------------------------------------------------------------------------------------------------------- Labels

namespace {

constexpr double near = 10 * kernelConfusion;

}  // namespace

Bnd_Box GetBoxAround(const TopoDS_Shape& cell) {
  Bnd_Box box;
  BRepBndLib::AddOptimal(cell, box, false, false);
  box.Enlarge(near);
  return box;
}

bool ReachesInto(const TopoDS_Shape& cell, const Bnd_Box& box, const FaceMark::Origin& origin,
                 const opencascade::handle<IntTools_Context>& context) {
  if (box.IsOut(origin.box)) return false;
  const TopoDS_Face& face = origin.face;
  const auto isIn = [&](const gp_Pnt& point, const TopoDS_Face& in) {
    return context->IsValidPointForFace(point, in, near);
  };
  if (cell.ShapeType() == TopAbs_VERTEX) return isIn(BRep_Tool::Pnt(TopoDS::Vertex(cell)), face);
  if (cell.ShapeType() == TopAbs_EDGE) {
    double common = 0;
    for (int axis = 1; axis <= 3; ++axis)
      common = std::max(common, std::min(box.CornerMax().Coord(axis), origin.box.CornerMax().Coord(axis)) -
                                    std::max(box.CornerMin().Coord(axis), origin.box.CornerMin().Coord(axis)));
    if (common < 10 * near) return false;  // they touch in a point
    const BRepAdaptor_Curve curve(TopoDS::Edge(cell));
    for (const double part : {0.5, 0.25, 0.75})
      if (isIn(curve.Value(curve.FirstParameter() + part * (curve.LastParameter() - curve.FirstParameter())), face))
        return true;
  } else {
    const TopoDS_Face own = TopoDS::Face(cell);
    for (const auto& [from, to] : {std::pair(own, face), std::pair(face, own)}) {
      gp_Pnt point;
      gp_Pnt2d inside;
      if (!BOPTools_AlgoTools3D::PointInFace(from, point, inside, context) && isIn(point, to)) return true;
    }
  }
  BRepAlgoAPI_Common common(cell, face);
  return !common.IsDone() || TopExp_Explorer(common.Shape(), cell.ShapeType()).More();
}

std::vector<const Strings*> Topology::GetNames(int dimension, int index) {
  if (dimension == 2) return {&marks[index - 1].labels};
  const TopoDS_Shape& cell = cells[dimension](index);
  std::vector<const Strings*> names;
  for (const TopoDS_Shape& face : GetFaces(cell)) names.push_back(&GetNamesAt(cell, cells[2].FindIndex(face)));
  return names;
}

// What was joined with a merged face elsewhere does not meet the others here.
const Strings& Topology::GetNamesAt(const TopoDS_Shape& cell, int face) {
  const FaceMark& mark = marks[face - 1];
  if (mark.origins.empty()) return mark.labels;
  const auto [known, isNew] = namesAt_.try_emplace({cell.TShape().get(), face});
  Strings& names = known->second;
  if (!isNew) return names;
  const Bnd_Box box = GetBoxAround(cell);
  if (!mergedFaces_) mergedFaces_ = new IntTools_Context;
  for (const FaceMark::Origin& origin : mark.origins)
    if (!Contains(names, origin.label) && ReachesInto(cell, box, origin, mergedFaces_)) names.push_back(origin.label);
  if (names.empty()) names = mark.labels;
  return names;
}

const std::string& Topology::GetLabel(int dimension, int index) {
  static const std::string none;
  if (marks.empty()) return none;
  Strings& labels = labels_[dimension];
  if (labels.empty())
    for (int i = 1; i <= GetCount(dimension); ++i) {
      Strings first;
      const auto names = GetNames(dimension, i);
      for (const Strings* ofFace : names)
        if (!ofFace->empty()) first.push_back(ofFace->front());
      labels.push_back(first.size() == names.size() ? QORCellName::Compose(dimension, first).GetLabel() : "");
    }
  return labels[index - 1];
}

std::vector<std::string> Topology::GetOtherLabels(int dimension, int index) {
  if (marks.empty()) return {};
  constexpr std::size_t most = 100;  // of faces that many were merged into, some will do
  std::vector<Strings> choices{{}};
  for (const Strings* ofFace : GetNames(dimension, index)) {
    std::vector<Strings> longer;
    for (const Strings& chosen : choices)
      for (const std::string& name : *ofFace)
        if (longer.size() < most) {
          longer.push_back(chosen);
          longer.back().push_back(name);
        }
    choices = std::move(longer);
  }
  Strings labels;
  for (const Strings& chosen : choices)
    if (const std::string label = QORCellName::Compose(dimension, chosen).GetLabel();
        label != GetLabel(dimension, index))
      labels.push_back(label);
  return labels;
}

std::string Topology::GetLabelAlong(int dimension, int index, const gp_Lin& sight) {
  const auto getDistance = [&sight](const FaceMark::Origin& origin) {
    const double middle = gp_Vec(sight.Location(), origin.box.CornerMin()) * gp_Vec(sight.Direction()),
                 reach = origin.box.CornerMin().Distance(origin.box.CornerMax()) + near;
    const BRepExtrema_DistShapeShape distance(BRepBuilderAPI_MakeEdge(sight, middle - reach, middle + reach).Edge(),
                                              origin.face);
    return distance.IsDone() ? distance.Value() : std::numeric_limits<double>::infinity();
  };
  const auto names = GetNames(dimension, index);
  Strings nearest;
  for (const Strings* ofFace : names) {
    if (ofFace->empty()) return GetLabel(dimension, index);
    nearest.push_back(ofFace->front());
    if (ofFace->size() < 2) continue;
    double least = std::numeric_limits<double>::infinity();
    for (const std::string& name : *ofFace)
      for (const FaceMark& mark : marks)
        for (const FaceMark::Origin& origin : mark.origins)
          if (const double distance = origin.label == name ? getDistance(origin) : least; distance < least - near) {
            least = distance;
            nearest.back() = name;
          }
  }
  return QORCellName::Compose(dimension, nearest).GetLabel();
}

// --------------------------------------------------------------------------------------------------------------- Seams

// Where the surface of a bore happens to start, its rim is cut. That is no corner of the part: only the two faces along
// the rim lie there.
void Topology::JoinAtSeams() {
  std::vector<std::set<int>> endingAt(GetCount(0) + 1);  // the edges between two faces, by their vertices
  for (int edge = 1; edge <= GetCount(1); ++edge)
    if (GetFaces(cells[1](edge)).Extent() == 2)
      for (TopoDS_Iterator vertices(cells[1](edge)); vertices.More(); vertices.Next())
        endingAt[cells[0].FindIndex(vertices.Value())].insert(edge);
  for (int vertex = 1; vertex <= GetCount(0); ++vertex) {
    std::set<int>& pieces = endingAt[vertex];
    if (pieces.size() != 2 || GetFaces(cells[0](vertex)).Extent() != 2) continue;
    for (const int piece : std::set<int>(pieces)) pieces.merge(GetPieces(piece));
    for (const int piece : pieces) piecesOf_[piece] = pieces;
  }
}

TopoDS_Shape Topology::GetWhole(int dimension, int index) const {
  std::vector<TopoDS_Shape> pieces;
  if (dimension == 1)
    for (const int piece : GetPieces(index)) pieces.push_back(cells[1](piece));
  return pieces.size() > 1 ? Together(pieces) : cells[dimension](index);
}

std::set<int> Topology::GetPieces(int edge) const {
  const auto joined = piecesOf_.find(edge);
  return joined == piecesOf_.end() ? std::set<int>{edge} : joined->second;
}

int Topology::GetFirstPiece(int dimension, int index) const {
  return dimension == 1 ? *GetPieces(index).begin() : index;
}

// ---------------------------------------------------------------------------------------------------------------- Keys

namespace {

// What two pieces that became one again have in common.
std::string GetCommonSteps(const std::string& key, const std::string& other) {
  std::string common;
  const Strings own = QORSplitName(key, QORCellName::keyMark), others = QORSplitName(other, QORCellName::keyMark);
  for (std::size_t i = 0; i < std::min(own.size(), others.size()) && own[i] == others[i]; ++i)
    common += QORCellName::keyMark + own[i];
  return common;
}

}  // namespace

void Topology::Inherit(int dimension, int index, const std::string& label, const CellKey& parent, bool isWhole) {
  keys_[dimension].resize(GetCount(dimension));
  CellKey& key = keys_[dimension][index - 1];
  if (key.parent.empty()) {
    key = {parent.text, label, isWhole};
  } else if (key.parent == label) {
    key.text = GetCommonSteps(key.text, parent.text);
  }
}

void Topology::InheritAll(Topology& from) {
  if (!marks.empty())
    for (int dimension = 0; dimension <= 2; ++dimension)
      for (int i = 1; i <= GetCount(dimension); ++i)
        Inherit(dimension, i, from.GetLabel(dimension, i), from.GetKey(dimension, i), true);
}

const CellKey& Topology::GetKey(int dimension, int index) {
  TellAllApart();
  return keys_[dimension][index - 1];
}

void Topology::TellAllApart() {
  if (areToldApart_) return;
  areToldApart_ = true;
  for (const int each : {0, 1, 2}) keys_[each].resize(GetCount(each));
  if (marks.empty()) return;
  JoinAtSeams();
  for (const int dimension : {2, 1, 0}) {
    for (int i = 1; i <= GetCount(dimension); ++i) BeginKey(dimension, i);
    // The first piece of an edge stands for all of them.
    std::vector<CellKey>& keys = keys_[dimension];
    if (dimension == 1)
      for (const auto& [piece, pieces] : piecesOf_) {
        CellKey& whole = keys[*pieces.begin() - 1];
        whole.text = GetCommonSteps(whole.text, keys[piece - 1].text);
        whole.isWhole = whole.isWhole && keys[piece - 1].isWhole;
      }
    for (const auto& [label, sharing] : cellsOf_[dimension]) {
      if (sharing.size() == 1) continue;
      std::map<std::string, std::vector<int>> byKey;
      for (const int i : sharing)
        if (GetFirstPiece(dimension, i) == i) byKey[keys[i - 1].text].push_back(i);
      for (const auto& [text, cells] : byKey)
        if (cells.size() > 1) TellApart(dimension, cells);
    }
    if (dimension == 1)
      for (const auto& [piece, pieces] : piecesOf_) keys[piece - 1] = keys[*pieces.begin() - 1];
  }
}

void Topology::BeginKey(int dimension, int index) {
  CellKey& key = keys_[dimension][index - 1];
  // An edge or vertex that lies between other faces now is a new one.
  if (!key.parent.empty() && !Match(GetNames(dimension, index), QORCellName(key.parent).GetFaces())) key = {};
  if (key.parent.empty() && (dimension != 1 || MayMeetAgain(index)))
    if (const std::string sense = GetSense(dimension, index); !sense.empty()) key.text = QORCellName::keyMark + sense;
  if (const std::string& label = GetLabel(dimension, index); !label.empty())
    cellsOf_[dimension][label].push_back(index);
}

// One of several cells that share a name, and what tells it from the others.
struct Topology::Namesake {
  int index;
  CellKey* key;
  Surroundings around;
  std::vector<Namesake*> rivals;  // from which nothing tells it yet
  Strings clues;
  std::string sense;
};

// The oldest faces so many steps away that some of the others don't have near. Younger ones may lie at another piece
// when the cut is made anew.
void Topology::FindClues(std::vector<Namesake>& all, int steps, bool oneStays) const {
  std::map<int, std::size_t> countOf;  // of those that have such a face near, by its age
  for (Namesake& each : all)
    if (!each.rivals.empty() || oneStays)
      for (const int age : each.around.Reach(steps)) ++countOf[age];
  std::erase_if(countOf, [&](const auto& each) { return each.second == all.size(); });
  for (Namesake& each : all)
    while (!each.rivals.empty()) {
      const auto isFar = [&](int age) {
        return [age, steps](Namesake* rival) { return !rival->around.Reach(steps).contains(age); };
      };
      const std::set<int>& near = each.around.Reach(steps);
      const auto oldest = std::ranges::find_if(
          near, [&](int age) { return countOf.contains(age) && std::ranges::any_of(each.rivals, isFar(age)); });
      if (oldest == near.end()) break;
      std::erase_if(each.rivals, isFar(*oldest));
      const auto face = std::ranges::find_if(
          marks, [&](const FaceMark& mark) { return mark.age == *oldest && !mark.labels.empty(); });
      each.clues.push_back(std::to_string(steps) + ':' + face->labels[0]);
    }
}

// As their pad sees them: what turns with it keeps its order.
std::map<int, Topology::Place> Topology::FindPlaces(int dimension, const std::vector<int>& sharing) {
  QORMathVector mark = FindMarkOfPad(dimension, sharing[0]).way;
  if (mark == QORMathVector()) mark = GetMarkOfPart();
  std::map<int, Place> places;
  for (const int index : sharing) places.emplace(index, Place(GetWhole(dimension, index), mark));
  return places;
}

void Topology::TellApart(int dimension, const std::vector<int>& sharing) {
  std::vector<Namesake> all;
  for (const int index : sharing)
    all.push_back({index, &keys_[dimension][index - 1], {*this, dimension, index}, {}, {}, {}});
  // One that was there before all others keeps its key.
  const auto wasThere = [](const Namesake& each) { return each.key->isWhole; };
  const bool oneStays = std::ranges::count_if(all, wasThere) == 1;
  for (Namesake& each : all)
    for (Namesake& other : all)
      if (&each != &other && !(oneStays && wasThere(each))) each.rivals.push_back(&other);
  for (int steps = 1; steps <= farthestStep; ++steps) FindClues(all, steps, oneStays);

  const auto isTold = [](const Namesake& each) { return each.rivals.empty(); };
  if (!std::ranges::all_of(all, isTold))
    for (Namesake& each : all) each.sense = GetSense(dimension, each.index);
  for (Namesake& each : all)
    if (std::erase_if(each.rivals, [&](const Namesake* rival) { return AreOpposed(each.sense, rival->sense); }))
      each.clues.push_back(each.sense);

  std::map<int, Place> places;
  const auto isBefore = [&](const Namesake* rival, const Namesake& each) {
    if (places.empty()) places = FindPlaces(dimension, sharing);
    return places.at(rival->index).IsBefore(places.at(each.index));
  };
  for (Namesake& each : all) {
    if (!each.rivals.empty()) {
      const auto before =
          std::ranges::count_if(each.rivals, [&](const Namesake* rival) { return isBefore(rival, each); });
      each.clues.push_back(placeMark + std::to_string(before + 1) + '/' + std::to_string(each.rivals.size() + 1));
    }
    for (std::size_t i = 0; i < each.clues.size(); ++i)
      each.key->text += (i ? ',' : QORCellName::keyMark) + each.clues[i];
  }
}

// -------------------------------------------------------------------------------------------------------------- Search

// Whether the cell shows now what the steps of a key say, from that one on.
bool Topology::Shows(int dimension, int index, const std::vector<std::string>& steps, std::size_t from) {
  Surroundings around(*this, dimension, index);
  for (std::size_t i = from; i < steps.size(); ++i)
    for (const std::string& clue : QORSplitName(steps[i], ',')) {
      if (clue[0] == placeMark) continue;  // among others, which ChooseByPlace has to see
      if (const std::size_t colon = clue.find(':'); colon == std::string::npos) {
        if (IsOpposed(dimension, index, clue)) return false;
      } else if (!around.Touches(std::clamp(std::atoi(clue.c_str()), 1, farthestStep), clue.substr(colon + 1))) {
        return false;
      }
    }
  return true;
}

// Of an arc that was cut, the largest piece goes on being it. Straight edges count from end to end.
void Topology::PutLargestArcFirst(int dimension, std::vector<int>& found) {
  if (dimension != 1 || found.size() < 2 || IsLine(found[0])) return;
  std::map<int, double> lengths;
  for (const int index : found) lengths[index] = Place(GetWhole(dimension, index), {}).size;
  const auto isShorter = [&](int a, int b) { return lengths[a] < lengths[b] - QORGetDefaultTolerance().length; };
  const auto largest = std::max_element(found.begin(), found.end(), isShorter);
  std::rotate(found.begin(), largest, largest + 1);
}

std::vector<int> Topology::Find(const std::string& designation, int& dimension) {
  if (marks.empty() || designation.empty()) return {};
  GetKey(2, 1);  // now all cells are told apart
  const QORCellName name(designation);
  dimension = name.GetDimension();
  std::vector<int> found = FindNamed(dimension, name.GetFaces());
  if (!name.GetKey().empty()) return ChooseByKey(dimension, name.GetKey(), found);
  PutLargestArcFirst(dimension, found);
  return found;
}

std::vector<int> Topology::FindNamed(int dimension, const std::vector<std::string>& names) {
  // A face that was merged into another one goes by the other's name now.
  if (ownNamesOf_.empty()) {
    const auto add = [this](const Strings& names) {
      for (const std::string& name : names) ownNamesOf_[name].insert(names[0]);
    };
    for (const FaceMark& mark : marks) add(mark.labels);
    for (const auto& [place, names] : namesAt_) add(names);
  }
  std::vector<Strings> choices{{}};
  for (const std::string& name : names) {
    std::vector<Strings> longer;
    for (const Strings& chosen : choices)
      for (const std::string& own : ownNamesOf_[name]) {
        longer.push_back(chosen);
        longer.back().push_back(own);
      }
    choices = std::move(longer);
  }
  std::vector<int> found;
  std::set<std::string> asked;
  for (const Strings& chosen : choices) {
    const std::string own = QORCellName::Compose(dimension, chosen).GetLabel();
    const auto there = cellsOf_[dimension].find(own);
    if (there == cellsOf_[dimension].end() || !asked.insert(own).second) continue;
    for (const int index : there->second)
      if (Match(GetNames(dimension, index), names)) found.push_back(index);
  }
  const auto order = [&](int index) { return std::pair<const std::string&, int>(GetKeyText(dimension, index), index); };
  std::ranges::sort(found, {}, order);
  return found;
}

// Of as many as there were when it was told from them by its place. Else it may be any of them.
std::vector<int> Topology::ChooseByPlace(int dimension, const std::string& step, std::vector<int> alike) {
  std::erase_if(alike, [&](int index) { return GetFirstPiece(dimension, index) != index; });
  const char* const place = step.c_str() + step.find(placeMark) + 1;
  const int rank = std::atoi(place), count = std::atoi(std::strchr(place, '/') + 1);
  if (static_cast<int>(alike.size()) != count) return {};
  const std::map<int, Place> places = FindPlaces(dimension, alike);
  std::erase_if(alike, [&](int index) {
    const auto isBefore = [&](const auto& other) { return other.second.IsBefore(places.at(index)); };
    return std::ranges::count_if(places, isBefore) != rank - 1;
  });
  return alike;
}

std::vector<int> Topology::ChooseByKey(int dimension, const std::string& key, std::vector<int> found) {
  const auto keyOf = [&](int index) -> const std::string& { return GetKeyText(dimension, index); };
  const Strings steps = QORSplitName(key, QORCellName::keyMark);
  std::vector<int> pieces;
  for (const int index : found)
    if (keyOf(index) == key || keyOf(index).starts_with(key + QORCellName::keyMark)) pieces.push_back(index);
  if (!pieces.empty()) {
    std::stable_partition(pieces.begin(), pieces.end(), [&](int index) {
      return keyOf(index) == key || Shows(dimension, index, steps, steps.size() - 1);
    });
    return pieces;
  }
  // There was less to tell apart when this body was made, or it was told apart by something else.
  const auto countCommonSteps = [&](int index) {
    const Strings own = QORSplitName(keyOf(index), QORCellName::keyMark);
    return std::mismatch(own.begin(), own.end(), steps.begin(), steps.end()).second - steps.begin();
  };
  std::erase_if(found, [&](int index) { return !Shows(dimension, index, steps, countCommonSteps(index)); });
  const auto isByPlace = [](const std::string& step) { return step.find(placeMark) != std::string::npos; };
  if (const auto byPlace = std::ranges::find_if(steps, isByPlace); byPlace != steps.end()) {
    const std::vector<int> alike = found;
    std::erase_if(found, [&](int index) { return countCommonSteps(index) <= byPlace - steps.begin(); });
    if (found.empty()) found = ChooseByPlace(dimension, *byPlace, alike);
  }
  const bool isOne = !found.empty() && std::all_of(found.begin(), found.end(), [&](int index) {
    return GetFirstPiece(dimension, index) == GetFirstPiece(dimension, found[0]);
  });
  return isOne ? found : std::vector<int>();
}

}  // namespace kernel
