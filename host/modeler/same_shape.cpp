#include "host/modeler/same_shape.h"

#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>

#include "host/modeler/shape.h"

namespace kernel {

// Where the cells of a body are. Seams and their ends don't count: the kernel has them wherever a round face was begun.
class Spots {
 public:
  struct Spot : Extent {
    int dimension, index;  // of an edge in pieces, the first one
  };

  explicit Spots(Topology& topology) {
    for (const int dimension : {0, 1, 2})
      for (int i = 1; i <= topology.GetCount(dimension); ++i)
        if (topology.GetFirstPiece(dimension, i) == i && IsOfPart(topology, dimension, i))
          all.push_back({Extent(topology.GetWhole(dimension, i)), dimension, i});
    std::ranges::sort(all, {}, [](const Spot& spot) { return spot.centre.x; });
    for (const Spot& spot : all) reach = std::max(reach, spot.centre.DistanceTo(all[0].centre));
    constexpr double accuracy = 1e-5, coarsest = 1e-3;
    near = std::clamp(accuracy * reach, 10 * kernelConfusion, coarsest);
  }

  bool AreAlike(const Extent& a, const Extent& b) const { return std::abs(a.size - b.size) < near * (1 + a.size); }
  // What is like the other one, and has its centre there.
  std::vector<const Spot*> Find(const Spot& other, const QORMathPoint& centre) const {
    std::vector<const Spot*> found;
    const auto getX = [](const Spot& spot) { return spot.centre.x; };
    for (auto at = std::ranges::lower_bound(all, centre.x - near, {}, getX);
         at != all.end() && at->centre.x <= centre.x + near; ++at)
      if (at->dimension == other.dimension && at->centre.DistanceTo(centre) < near && AreAlike(*at, other))
        found.push_back(&*at);
    return found;
  }

  std::vector<Spot> all;       // by their x
  double reach = 0, near = 0;  // of two places that are one

 private:
  static bool IsOfPart(Topology& topology, int dimension, int index) {
    const TopoDS_Shape& cell = topology.cells[dimension](index);
    const int faces = dimension == 2 ? 0 : topology.GetFaces(cell).Extent();
    return dimension == 2 || (dimension == 1 ? faces == 2 : faces > 2);
  }
};

const Spots& Topology::GetSpots() {
  GetKey(2, 1);  // now the pieces of edges are known
  if (!spots_) spots_ = std::make_shared<Spots>(*this);
  return *spots_;
}

namespace {

using Spot = Spots::Spot;

// Up to three places that tell how a body lies: all others are in line with fewer.
using Corners = std::vector<const Spot*>;

// Square directions along them: from the first one to the second, and towards the third.
QORMath3x3Matrix FindAxes(const std::array<QORMathPoint, 3>& corners) {
  const QORMathDirection first = corners[1] - corners[0], third = Cross(first, corners[2] - corners[0]);
  return {first, Cross(third, first), third};
}

class MotionSearch {
 public:
  MotionSearch(Topology& own, Topology& other, const QORFaceName::Numbers& numbers)
      : own_(own), other_(other), spots_(own.GetSpots()), others_(other.GetSpots()), numbers_(numbers) {}

  std::optional<QORMathTransformation> Run() {
    if (spots_.all.empty() || spots_.all.size() != others_.all.size()) return {};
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
      const bool isClear = away > clearly * spots_.reach;
      const auto alike = std::ranges::count_if(spots_.all, [&](const Spot& other) {
        return other.dimension == each.dimension && spots_.AreAlike(each, other);
      });
      const std::pair<long, double> rank(isClear ? alike : alike + static_cast<long>(spots_.all.size()), -away);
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
      if (each.dimension != corners[next]->dimension || !spots_.AreAlike(*corners[next], each)) continue;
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
    // Round about an axis, or about a point: it has any turn about that.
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
      const QORFaceName name = QORFaceName(own_.GetLabel(2, each.index)).Renumber(numbers_);
      bool isOfSameFeature = false, hasSameName = false;
      for (const Spot* face : there) {
        const QORFaceName other(other_.GetLabel(2, face->index));
        isOfSameFeature |= other.feature == name.feature;
        hasSameName |= other.Write() == name.Write();
      }
      rank.ofSameFeatures += isOfSameFeature;
      rank.named += hasSameName;
    }
    rank.isAtRest = motion.IsIdentity() != 0;
    if (best_ && rank <= bestRank_) return;
    best_ = motion;
    bestRank_ = rank;
  }

  // How many faces belong to the same feature, and keep their names. The sides of one feature have others where it was
  // only drawn from another corner: that turns no part.
  struct Rank {
    auto operator<=>(const Rank&) const = default;

    int ofSameFeatures = 0;
    bool isAtRest = false;
    int named = 0;
  };

  Topology &own_, &other_;
  const Spots &spots_, &others_;
  const QORFaceName::Numbers& numbers_;
  std::optional<QORMathTransformation> best_;
  Rank bestRank_;
};

}  // namespace

}  // namespace kernel

std::optional<QORMathTransformation> QORFindMotion(const QORBody_var& body, const QORBody_var& other,
                                                   const QORFaceName::Numbers& numbers) {
  return kernel::Guard("FindMotion", [&]() -> std::optional<QORMathTransformation> {
    const auto own = body ? body->GetTopology() : nullptr, there = other ? other->GetTopology() : nullptr;
    constexpr int faces = 2;
    if (!own || !there || own->GetCount(faces) != there->GetCount(faces)) return {};
    return kernel::MotionSearch(*own, *there, numbers).Run();
  });
}

QORCell_var QORFindAfterMotion(const QORCell_var& cell, const QORMathTransformation& motion, const QORBody_var& other) {
  return kernel::Guard("FindAfterMotion", [&]() -> QORCell_var {
    kernel::Topology &own = *cell->GetTopology(), &there = *other->GetTopology();
    const int dimension = cell->GetDimension(), first = own.GetFirstPiece(dimension, cell->GetIndex());
    const auto& spots = own.GetSpots().all;
    const auto spot = std::ranges::find_if(
        spots, [&](const auto& each) { return each.dimension == dimension && each.index == first; });
    if (spot == spots.end()) return nullptr;
    const auto found = there.GetSpots().Find(*spot, motion * spot->centre);
    if (found.size() != 1) return nullptr;
    const std::set<int> pieces = dimension == 1 ? there.GetPieces(found[0]->index) : std::set<int>();
    if (pieces.size() < 2) return there.GetCell(dimension, found[0]->index);
    // Two lines that end at the tip of a cone are one edge in pieces, but have names of their own.
    const QORMathPoint centre = motion * kernel::Extent(own.cells[1](cell->GetIndex())).centre;
    for (const int piece : pieces)
      if (kernel::Extent(there.cells[1](piece)).centre.DistanceTo(centre) < there.GetSpots().near)
        return there.GetCell(1, piece);
    return there.GetCell(dimension, found[0]->index);
  });
}
