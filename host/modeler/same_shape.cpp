#include "host/modeler/same_shape.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib_Tool.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <IntTools_Context.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>

#include "host/modeler/shape.h"

namespace kernel {

namespace {

// Cells of one dimension, by their indices, of which some belong together.
class Groups {
 public:
  explicit Groups(int count) : leaders_(count + 1) { std::iota(leaders_.begin(), leaders_.end(), 0); }

  int Find(int cell) const {
    while (leaders_[cell] != cell) cell = leaders_[cell];
    return cell;
  }
  void Join(int a, int b) {
    const auto [first, second] = std::minmax({Find(a), Find(b)});
    leaders_[second] = first;
  }

 private:
  std::vector<int> leaders_;  // the first cell of each group leads to itself
};

}  // namespace

// Where the faces, edges and corners of a part are. The kernel cuts them where it began a round surface, and in the
// mirrored part it began that elsewhere: so neighbours on one surface are one face here, and nothing lies between them.
class Spots {
 public:
  struct Spot : Extent {  // of a face: that of its edges
    int dimension;
    std::vector<int> pieces;
    std::set<int> faces;  // beside an edge, by their first pieces
    double near = 0;      // of another one at the same place: the kernel is less exact where surfaces graze
  };

  explicit Spots(Topology& topology);
  void Measure(Topology& topology);  // where they are, which nothing tells before

  bool AreAlike(const Spot& a, const Spot& b) const {
    return a.dimension == b.dimension && std::abs(a.size - b.size) < std::max(a.near, b.near);
  }
  // What is like the other one, and has its centre there.
  std::vector<const Spot*> Find(const Spot& other, const QORMathPoint& centre) const {
    std::vector<const Spot*> found;
    const auto getX = [](const Spot& spot) { return spot.centre.x; };
    const double farthest = std::max(farthest_, other.near);
    for (auto at = std::ranges::lower_bound(all, centre.x - farthest, {}, getX);
         at != all.end() && at->centre.x <= centre.x + farthest; ++at)
      if (at->centre.DistanceTo(centre) < std::max(at->near, other.near) && AreAlike(*at, other)) found.push_back(&*at);
    return found;
  }
  // Null: it only lies between pieces.
  const Spot* FindOf(int dimension, int cell) const {
    const auto found = places_[dimension].find(cell);
    return found == places_[dimension].end() ? nullptr : &all[found->second];
  }

  std::vector<Spot> all;        // by their x
  std::array<int, 3> counts{};  // by dimension
  double reach = 0, near = 0;   // of two places that are one
  QORSpread spread;

 private:
  void Add(int dimension, int cell, int first, const std::set<int>& faces = {});
  QORSpread FindSpread() const;

  std::unordered_map<int, std::size_t> places_[3];  // among all, by dimension and cell
  double farthest_ = 0;                             // that any place is near
};

void Spots::Add(int dimension, int cell, int first, const std::set<int>& faces) {
  if (cell == first) {
    ++counts[dimension];
    all.push_back({{}, dimension, {}, faces});
  }
  const std::size_t place = cell == first ? all.size() - 1 : places_[dimension].at(first);
  places_[dimension][cell] = place;
  all[place].pieces.push_back(cell);
}

Spots::Spots(Topology& topology) {
  const int corners = topology.GetCount(0), edges = topology.GetCount(1), faces = topology.GetCount(2);
  std::vector<Handle(Geom_Surface)> surfaces(1);
  for (int i = 1; i <= faces; ++i)
    surfaces.push_back(Unbounded(BRep_Tool::Surface(TopoDS::Face(topology.cells[2](i)))));
  Groups wholeFaces(faces), wholeEdges(edges);
  for (int i = 1; i <= edges; ++i) {
    const TopTools_ListOfShape& sides = topology.GetFaces(topology.cells[1](i));
    if (sides.Extent() != 2) continue;
    const int a = topology.GetIndex(sides.First()), b = topology.GetIndex(sides.Last());
    QORMathTransformation2D map;
    if (IsSame(surfaces[a], surfaces[b], map)) wholeFaces.Join(a, b);
  }
  const auto listFaces = [&](int dimension, int cell) {
    std::set<int> found;
    for (const TopoDS_Shape& face : topology.GetFaces(topology.cells[dimension](cell)))
      found.insert(wholeFaces.Find(topology.GetIndex(face)));
    return found;
  };
  std::vector<std::set<int>> facesOf(1), endingAt(corners + 1);
  for (int i = 1; i <= edges; ++i) {
    facesOf.push_back(listFaces(1, i));
    if (facesOf[i].size() < 2) continue;
    for (TopoDS_Iterator ends(topology.cells[1](i)); ends.More(); ends.Next())
      endingAt[topology.GetIndex(ends.Value())].insert(i);
  }
  for (int i = 1; i <= corners; ++i) {
    const std::size_t around = listFaces(0, i).size();
    if (around == 2 && endingAt[i].size() == 2) wholeEdges.Join(*endingAt[i].begin(), *endingAt[i].rbegin());
    if (around > 2) Add(0, i, i);
  }
  for (int i = 1; i <= edges; ++i)
    if (facesOf[i].size() > 1) Add(1, i, wholeEdges.Find(i), facesOf[i]);
  for (int i = 1; i <= faces; ++i) Add(2, i, wholeFaces.Find(i));
}

void Spots::Measure(Topology& topology) {
  if (near > 0) return;
  for (Spot& spot : all) {
    if (spot.dimension < 2)
      for (const int piece : spot.pieces) spot.Add(Extent(topology.cells[spot.dimension](piece)));
    for (const int face : spot.faces) all[places_[2].at(face)].Add(spot);
  }
  for (Spot& spot : all)
    if (spot.dimension == 2 && spot.size == 0)  // a ball or ring
      for (const int piece : spot.pieces) spot.Add(Extent(topology.cells[2](piece)));
  std::ranges::sort(all, {}, [](const Spot& spot) { return spot.centre.x; });
  for (std::size_t i = 0; i < all.size(); ++i) {
    for (const int piece : all[i].pieces) places_[all[i].dimension][piece] = i;
    reach = std::max(reach, all[i].centre.DistanceTo(all[0].centre));
  }
  constexpr double accuracy = 1e-6, coarsest = 1e-4;
  near = std::clamp(accuracy * reach, 10 * kernelConfusion, coarsest);
  for (Spot& spot : all) {
    spot.near = near;
    for (const int piece : spot.pieces)
      spot.near = std::max(spot.near, BRep_Tool::MaxTolerance(topology.cells[spot.dimension](piece), TopAbs_VERTEX));
    farthest_ = std::max(farthest_, spot.near);
  }
  spread = FindSpread();
}

// The larger ones count for more: else two holes of different sizes could change places.
QORSpread Spots::FindSpread() const {
  Extent whole;
  for (const Spot& spot : all) whole.Add(spot);
  QORMathVector columns[3];
  for (const Spot& spot : all) {
    const QORMathVector away = spot.centre - whole.centre, share = spot.size / whole.size * away;
    columns[0] += away.x * share;
    columns[1] += away.y * share;
    columns[2] += away.z * share;
  }
  return {{columns[0], columns[1], columns[2]}, whole.centre};
}

Spots& Topology::GetSpots() {
  if (!spots_) spots_ = std::make_shared<Spots>(*this);
  return *spots_;
}

namespace {

using Spot = Spots::Spot;

// Whether the motion brings the face to the other one, whose edges it has. Other surfaces may end there, too.
bool AreOneFace(Topology& own, const Spot& spot, Topology& other, const Spot& there,
                const QORMathTransformation& motion) {
  const TopoDS_Face face = TopoDS::Face(own.cells[2](spot.pieces[0]));
  const Handle(Geom_Surface) surface = Unbounded(BRep_Tool::Surface(face)),
                             next = Unbounded(BRep_Tool::Surface(TopoDS::Face(other.cells[2](there.pieces[0]))));
  if (surface->DynamicType() != next->DynamicType()) return false;
  const double near = own.GetSpots().near;
  double uLow, uHigh, vLow, vHigh;
  BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
  for (const double s : {0.0, 0.4, 0.8})
    for (const double t : {0.0, 0.5, 1.0}) {
      const gp_Pnt at = surface->Value(std::lerp(uLow, uHigh, s), std::lerp(vLow, vHigh, t));
      double u, v;
      if (!GeomLib_Tool::Parameters(next, Pnt(motion * Point(at)), near, u, v)) return false;
    }
  const bool isEndless = surface->IsKind(STANDARD_TYPE(Geom_Plane)) ||
                         surface->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)) ||
                         surface->IsKind(STANDARD_TYPE(Geom_ConicalSurface));
  if (isEndless) return true;
  // The same edges bound two faces of a ball: that within them, and the rest.
  const Handle(IntTools_Context) context = new IntTools_Context;
  gp_Pnt inside;
  gp_Pnt2d place;
  if (BOPTools_AlgoTools3D::PointInFace(face, inside, place, context)) return false;
  return std::ranges::any_of(there.pieces, [&](int piece) {
    return context->IsValidPointForFace(Pnt(motion * Point(inside)), TopoDS::Face(other.cells[2](piece)), near);
  });
}

// Up to three places that tell how a body lies: all others are in line with fewer.
using Corners = std::vector<const Spot*>;

// Square directions along them: from the first one to the second, and towards the third.
QORMath3x3Matrix FindAxes(const std::array<QORMathPoint, 3>& corners) {
  const QORMathDirection first = corners[1] - corners[0], third = Cross(first, corners[2] - corners[0]);
  return {first, Cross(third, first), third};
}

class MotionSearch {
 public:
  MotionSearch(Topology& own, Topology& other, const QORFaceName::Numbers& numbers,
               const std::optional<QORMath3x3Matrix>& turn)
      : own_(own),
        other_(other),
        spots_(own.GetSpots()),
        others_(other.GetSpots()),
        numbers_(numbers),
        turnBack_(turn ? std::optional(turn->Inverse()) : std::nullopt) {}

  std::optional<QORMathTransformation> Run() {
    if (spots_.all.empty()) return {};
    Corners corners;
    while (corners.size() < 3) {
      const Spot* const next = FindRarest(corners);
      if (!next) break;
      corners.push_back(next);
    }
    Corners found;
    Try(corners, found);
    return best_;
  }

  bool Fits(const QORMathTransformation& motion) const {
    return std::ranges::all_of(spots_.all,
                               [&](const Spot& each) { return !others_.Find(each, motion * each.centre).empty(); }) &&
           BringsFacesTogether(motion);
  }

 private:
  // How far it is from the line or point of the others.
  double GetDistance(const Corners& corners, const Spot& spot) const {
    if (corners.empty()) return spots_.reach + 1;
    const QORMathPoint& first = corners[0]->centre;
    return corners.size() == 1 ? spot.centre.DistanceTo(first)
                               : QORMathLine(first, corners[1]->centre).DistanceTo(spot.centre);
  }
  // Few others may be taken for it. Null: all are in line.
  const Spot* FindRarest(const Corners& corners) const {
    constexpr double clearly = 0.05;  // of the whole body
    const Spot* rarest = nullptr;
    std::pair<long, double> bestRank;
    for (const Spot& each : spots_.all) {
      const double away = GetDistance(corners, each);
      if (away < 100 * spots_.near) continue;
      bool isClear = away > clearly * spots_.reach;
      long alike = 0;
      for (const Spot& other : others_.all) {
        if (!spots_.AreAlike(each, other)) continue;
        ++alike;
        isClear &= each.near <= spots_.near && other.near <= others_.near;
      }
      const std::pair<long, double> rank(isClear ? alike : alike + std::ssize(others_.all), -away);
      if (rarest && rank >= bestRank) continue;
      rarest = &each;
      bestRank = rank;
    }
    return rarest;
  }

  void Try(const Corners& corners, Corners& found) {
    const std::size_t next = found.size();
    if (next == corners.size()) return TryMotions(corners, found);
    for (const Spot& each : others_.all) {
      const auto isAsFar = [&](std::size_t i) {
        return std::abs(each.centre.DistanceTo(found[i]->centre) -
                        corners[next]->centre.DistanceTo(corners[i]->centre)) < 2 * spots_.near;
      };
      if (!spots_.AreAlike(*corners[next], each)) continue;
      if ((next > 0 && !isAsFar(0)) || (next > 1 && !isAsFar(1))) continue;
      found.push_back(&each);
      Try(corners, found);
      found.pop_back();
    }
  }

  void TryMotions(const Corners& corners, const Corners& found) {
    const QORMathPoint &from = corners[0]->centre, &to = found[0]->centre;
    const auto tryTurn = [&](const QORMath3x3Matrix& turn) {
      Try(QORMathTransformation(turn, (to - QORMathPoint()) - turn * (from - QORMathPoint())));
    };
    if (corners.size() == 3) {
      const QORMath3x3Matrix axes = FindAxes({from, corners[1]->centre, corners[2]->centre}),
                             there = FindAxes({to, found[1]->centre, found[2]->centre});
      for (const double hand : {1, -1})
        tryTurn(QORMath3x3Matrix(there.GetColumn(0), there.GetColumn(1), hand * there.GetColumn(2)) * axes.Inverse());
      return;
    }
    // Round about an axis, or about a point: it has any turn about that, such as the one that is told.
    if (turnBack_) tryTurn(turnBack_->Inverse());
    if (corners.size() == 1) return tryTurn({});
    tryTurn(MirrorOrTurn(corners[1]->centre - from, found[1]->centre - to));
  }
  // The mirror that exchanges the two directions, unless they are one.
  static QORMath3x3Matrix MirrorOrTurn(const QORMathVector& from, const QORMathVector& to) {
    const QORMathVector across = from - to;
    if (across.Norm() < 1e-3 * from.Norm()) return {};
    const QORMathDirection normal = across;
    const auto mirror = [&](const QORMathVector& v) { return v - 2 * (v * normal) * normal; };
    return {mirror({1, 0, 0}), mirror({0, 1, 0}), mirror({0, 0, 1})};
  }

  void Try(const QORMathTransformation& motion) {
    Rank rank;
    for (const Spot& each : spots_.all) {
      const std::vector<const Spot*> there = others_.Find(each, motion * each.centre);
      if (there.empty()) return;
      if (each.dimension < 2) continue;
      rank.inTheirPlanes += StaysInPlane(each, motion);
      const QORFaceName own(own_.GetLabel(2, each.pieces[0])), name = own.Renumber(numbers_);
      bool isOfSameFeature = false, hasSameName = false, hasSameNumber = false;
      for (const Spot* face : there) {
        const QORFaceName other(other_.GetLabel(2, face->pieces[0]));
        isOfSameFeature |= other.feature == name.feature;
        hasSameName |= other.Write() == name.Write();
        hasSameNumber |= other.Write() == own.Write();
      }
      rank.ofSameFeatures += isOfSameFeature;
      rank.named += hasSameName;
      rank.numbered += hasSameNumber;
    }
    rank.isTurnedSo = turnBack_ && (*turnBack_ * motion.GetMatrix()).IsIdentity();
    rank.isAtRest = motion.IsIdentity() != 0;
    rank.isOnlyShifted = rank.named == spots_.counts[2] && motion.GetMatrix().IsIdentity();
    if ((best_ && rank <= bestRank_) || !BringsFacesTogether(motion)) return;
    best_ = motion;
    bestRank_ = rank;
  }

  bool StaysInPlane(const Spot& face, const QORMathTransformation& motion) const {
    const Handle(Geom_Surface) surface = Unbounded(BRep_Tool::Surface(TopoDS::Face(own_.cells[2](face.pieces[0]))));
    const Handle(Geom_Plane) plane = Handle(Geom_Plane)::DownCast(surface);
    if (plane.IsNull()) return false;
    const gp_Dir& along = plane->Axis().Direction();
    const QORMathVector normal(along.X(), along.Y(), along.Z());
    return std::abs((motion * face.centre - face.centre) * normal) < spots_.near &&
           (motion * normal).IsParallel(normal);
  }

  bool BringsFacesTogether(const QORMathTransformation& motion) const {
    return std::ranges::all_of(spots_.all, [&](const Spot& face) {
      return face.dimension < 2 ||
             std::ranges::any_of(others_.Find(face, motion * face.centre),
                                 [&](const Spot* there) { return AreOneFace(own_, face, other_, *there, motion); });
    });
  }

  // How many faces belong to the same feature, stay in their planes and keep their names. The sides of one feature have
  // others where it was only drawn from another corner: that turns no part, nor does it lay a left-hand cover on its
  // back. But where all have their names, the part stands elsewhere: a disc that moved by its own thickness isn't the
  // mirror image that has one of its faces in the same plane. Of the pockets of a cutter any may be taken for any other
  // one: then their numbers tell.
  struct Rank {
    auto operator<=>(const Rank&) const = default;

    bool isTurnedSo = false, isOnlyShifted = false;
    int ofSameFeatures = 0, inTheirPlanes = 0;
    bool isAtRest = false;
    int named = 0, numbered = 0;
  };

  Topology &own_, &other_;
  const Spots &spots_, &others_;
  const QORFaceName::Numbers& numbers_;
  const std::optional<QORMath3x3Matrix> turnBack_;
  std::optional<QORMathTransformation> best_;
  Rank bestRank_;
};

}  // namespace

}  // namespace kernel

std::optional<QORMathTransformation> QORFindMotion(const QORBody_var& body, const QORBody_var& other,
                                                   const QORFaceName::Numbers& numbers,
                                                   const std::optional<QORMath3x3Matrix>& turn) {
  return kernel::Guard("FindMotion", [&]() -> std::optional<QORMathTransformation> {
    const auto own = body ? body->GetTopology() : nullptr, there = other ? other->GetTopology() : nullptr;
    if (!own || !there || own->GetSpots().counts != there->GetSpots().counts) return {};
    for (const auto& each : {own, there}) each->GetSpots().Measure(*each);
    return kernel::MotionSearch(*own, *there, numbers, turn).Run();
  });
}

bool QORIsTakenTo(const QORBody_var& body, const QORMathTransformation& motion, const QORBody_var& other) {
  return kernel::Guard("IsTakenTo", [&] {
    kernel::Topology &own = *body->GetTopology(), &there = *other->GetTopology();
    if (own.GetSpots().counts != there.GetSpots().counts) return false;
    for (kernel::Topology* const each : {&own, &there}) each->GetSpots().Measure(*each);
    return kernel::MotionSearch(own, there, {}, {}).Fits(motion);
  });
}

QORCell_var QORFindAfterMotion(const QORCell_var& cell, const QORMathTransformation& motion, const QORBody_var& other) {
  return kernel::Guard("FindAfterMotion", [&]() -> QORCell_var {
    kernel::Topology &own = *cell->GetTopology(), &there = *other->GetTopology();
    const int dimension = cell->GetDimension();
    const auto* const spot = own.GetSpots().FindOf(dimension, cell->GetIndex());
    if (!spot) return nullptr;
    auto found = there.GetSpots().Find(*spot, motion * spot->centre);
    if (dimension == 2 && found.size() > 1)  // such as both faces of a cone
      std::erase_if(found, [&](const auto* face) { return !kernel::AreOneFace(own, *spot, there, *face, motion); });
    if (found.size() != 1) return nullptr;
    const std::vector<int>& pieces = found[0]->pieces;
    int nearest = pieces[0];
    if (pieces.size() > 1) {
      // Two lines that end at the tip of a cone are one edge in pieces, but have names of their own.
      const QORMathPoint centre = motion * kernel::Extent(own.cells[dimension](cell->GetIndex())).centre;
      double least = std::numeric_limits<double>::max();
      for (const int piece : pieces) {
        const double away = kernel::Extent(there.cells[dimension](piece)).centre.DistanceTo(centre);
        if (away > least - there.GetSpots().near) continue;
        least = away;
        nearest = piece;
      }
    }
    return there.GetCell(dimension, nearest);
  });
}

QORSpread QORSpread::Find(const QORBody_var& body) {
  return kernel::Guard("FindSpread", [&] {
    kernel::Topology& topology = *body->GetTopology();
    topology.GetSpots().Measure(topology);
    return topology.GetSpots().spread;
  });
}

bool QORSpread::IsLike(const QORSpread& other) const {
  constexpr double accuracy = 1e-6;
  const double area = reach.GetTrace();
  for (const int i : {0, 1, 2})
    if ((reach.GetColumn(i) - other.reach.GetColumn(i)).Norm() > accuracy * area) return false;
  return middle.DistanceTo(other.middle) <= accuracy * std::sqrt(area);
}
