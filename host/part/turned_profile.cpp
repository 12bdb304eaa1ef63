#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "host/features/fields.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/part/drawn_pad.h"
#include "host/part/tool.h"

namespace {

constexpr std::size_t pointsOfSide = 3;  // as ListCorners tells them
constexpr double near = 1e-6;

int GetSign(double number) { return std::abs(number) < near ? 0 : number < 0 ? -1 : 1; }

// As it is seen from the axis. Which way it looks: away from the axis or towards it, and to which of its ends.
struct Side {
  bool IsOnAxis() const { return start.x < near && end.x < near; }
  bool IsBent() const { return bulge != 0; }
  bool IsCylinder() const { return !IsBent() && along == 0; }
  double GetLength() const { return start.DistanceTo(end); }
  double GetRadius() const { return (start.x + end.x) / 2; }
  QORMathVector2D GetWay() const { return Unit(end - start); }
  // In another size. A roof gets steeper or flatter, and a flat face may be bent the other way.
  bool MayBecome(const Side& other) const { return out == other.out || (slope == other.slope && along == other.along); }

  int number;  // among the sides of the profile, from 0
  QORMathPoint2D start, end;
  int bulge = 0, out = 0, along = 0;
  int slope = 0;       // as out, which is 0 where it is nearly flat
  bool isEnd = false;  // of the whole part
};
using Sides = std::vector<Side>;

// Whatever plane about the axis they were drawn in, from whichever corner and which way round: from the axis on, or
// else from one end, and then outwards there. The hand is -1 for those of a part that lies the other way along its
// axis.
Sides ReadSides(const std::vector<double>& profile, int hand) {
  const std::vector<QORMathPoint> corners = part::ListCorners(profile, {});
  if (corners.size() <= pointsOfSide) return {};
  double radii = 0;
  for (const QORMathPoint& corner : corners) radii += corner.x;
  const auto get = [&](std::size_t i) {
    const QORMathPoint& corner = corners[i % corners.size()];
    return QORMathPoint2D(radii < 0 ? -corner.x : corner.x, hand * corner.y);
  };
  double area = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) area += Cross(get(i) - get(0), get(i + 1) - get(0));
  constexpr double nearlyFlat = 0.3;  // as the faces of a lens, which may be bent the other way
  Sides sides;
  for (std::size_t i = 0; i < corners.size(); i += pointsOfSide) {
    Side side{static_cast<int>(i / pointsOfSide), get(i), get(i + pointsOfSide)};
    if (area < 0) std::swap(side.start, side.end);
    const QORMathVector2D way = side.end - side.start;
    side.bulge = GetSign(Cross(get(i + 1) - side.start, way));
    side.slope = GetSign(way.y);
    side.out = std::abs(way.y) < nearlyFlat * std::abs(way.x) ? 0 : side.slope;
    side.along = -GetSign(way.x);
    sides.push_back(side);
  }
  if (area < 0) std::ranges::reverse(sides);
  const auto getPlace = [](const Side& side) { return side.start.y + side.end.y; };
  const auto [low, high] = std::ranges::minmax(sides, {}, getPlace);
  for (Side& side : sides) side.isEnd = getPlace(side) < getPlace(low) + near || getPlace(side) > getPlace(high) - near;
  const auto getStart = [&](const Side& side) { return std::pair(!side.IsOnAxis(), getPlace(side)); };
  std::ranges::rotate(sides, std::ranges::min_element(sides, {}, getStart));
  return sides;
}

// Side by side, whatever sizes they have.
bool LookAlike(const Sides& own, const Sides& other) {
  return std::ranges::equal(own, other, [](const Side& a, const Side& b) {
    return a.out == b.out && a.along == b.along && a.bulge == b.bulge;
  });
}

constexpr int interruption = 4;  // the sides of a groove, and one piece of the step that it parts

// Whether a groove, or a collar, parts a step there, a cone or a flat face.
bool IsInterrupted(const Sides& sides, int i) {
  if (i < 0 || i + interruption >= static_cast<int>(sides.size())) return false;
  const Side &piece = sides[i], &other = sides[i + interruption];
  return !piece.IsBent() && !other.IsBent() && piece.GetWay() * other.GetWay() > 1 - near &&
         std::abs(Cross(piece.GetWay(), other.start - piece.start)) < near;
}
bool IsInterruption(const Sides& sides, int start) {
  return start >= 0 && (IsInterrupted(sides, start - 1) || IsInterrupted(sides, start));
}

// How both profiles may have become one another, their sides in their order: the fewer and the smaller its changes are,
// the less a way costs.
class Pairing {
 public:
  // How many times longer and wider the whole part has become, as logarithms.
  struct Growth {
    double length, radius;
  };
  // What costs less than that more than the best way may as well be what was done.
  static constexpr double clearly = 0.4;

  // Without a growth, only some sizes have changed.
  Pairing(const Sides& own, const Sides& other, std::optional<Growth> growth = {})
      : own_(own), other_(other), growth_(growth) {
    for (const Side& side : own_)
      for (std::vector<double>& costs = compared_.emplace_back(); const Side& there : other_)
        costs.push_back(Compare(side, there));
    before_ = Sum(false);
    after_ = Sum(true);
    inOrder_ = SumInOrder();
  }

  double GetCost() const { return std::min(before_.back().back(), inOrder_); }
  // That of most of the sides that have stayed.
  Growth FindGrowth() const { return {FindGrowthOf(&Side::GetLength), FindGrowthOf(&Side::GetRadius)}; }

  bool MayBecome(int side, int other) const { return compared_[side][other] < impossible; }
  // Adds what an own side has become by each way that costs less; nowhere where it is gone.
  void ListSides(int side, double most, std::set<int>& sides) const {
    if (GetCostWithout(side) < most) sides.insert(QORFaceName::Twin::nowhere);
    for (int j = 0; j < CountOther(); ++j)
      if (GetCostWith(side, j) < most || (j == side && inOrder_ < most)) sides.insert(j);
  }

 private:
  using Costs = std::vector<std::vector<double>>;
  static constexpr double impossible = 1e9, lost = 0.65, interrupted = 1.3, turned = 0.25, atEnd = 0.5, resized = 0.8;

  int CountOwn() const { return static_cast<int>(own_.size()); }
  int CountOther() const { return static_cast<int>(other_.size()); }
  double GetAfter(int i, int j) const { return after_[CountOwn() - i][CountOther() - j]; }

  // Sizes that are the same tell most, unless the whole part has grown.
  double CompareSizes(double own, double other, double Growth::*way) const {
    if (!growth_ && std::abs(own - other) < near) return 0;
    if (own < near || other < near) return 1;
    const double growth = std::log(other / own);
    return growth_ ? std::min(resized, 1.5 * std::abs(growth - *growth_.*way)) : resized + 0.2 * std::abs(growth);
  }
  double Compare(const Side& own, const Side& other) const {
    if (own.IsBent() != other.IsBent() || !own.MayBecome(other) || own.IsOnAxis() != other.IsOnAxis())
      return impossible;
    if (own.IsOnAxis()) return 0;
    const bool isFlat = own.out == 0 && other.out == 0, looksSo = own.along == other.along && own.bulge == other.bulge;
    const double radius = CompareSizes(own.GetRadius(), other.GetRadius(), &Growth::radius),
                 length = CompareSizes(own.GetLength(), other.GetLength(), isFlat ? &Growth::radius : &Growth::length);
    // What lies between steps goes by these: a flat shoulder more than a slope.
    const double ofBoth = isFlat ? 0.2 : 0.4;
    return (own.IsCylinder() || own.IsBent() ? radius + 0.8 * length : ofBoth * (radius + length)) +
           (looksSo ? 0 : turned) + (own.isEnd == other.isEnd ? 0 : atEnd);
  }

  // Before any side is compared: next sizes are less common, and leave no size as it was.
  double GetStart() const { return growth_ ? 1.7 + 0.16 * std::min(CountOwn(), CountOther()) : 0; }
  // Of the first ones of both, by how many these are; or of the last ones.
  Costs Sum(bool isFromEnd) const {
    const auto isInterruption = [&](const Sides& sides, int count) {
      return IsInterruption(sides, isFromEnd ? static_cast<int>(sides.size()) - count : count - interruption);
    };
    Costs costs(own_.size() + 1, std::vector<double>(other_.size() + 1, impossible));
    costs[0][0] = isFromEnd ? 0 : GetStart();
    for (int i = 0; i <= CountOwn(); ++i)
      for (int j = 0; j <= CountOther(); ++j) {
        double& least = costs[i][j];
        if (i > 0) least = std::min(least, costs[i - 1][j] + lost);
        if (j > 0) least = std::min(least, costs[i][j - 1] + lost);
        if (i > 0 && j > 0)
          least = std::min(least, costs[i - 1][j - 1] + (isFromEnd ? compared_[CountOwn() - i][CountOther() - j]
                                                                   : compared_[i - 1][j - 1]));
        if (isInterruption(own_, i)) least = std::min(least, costs[i - interruption][j] + interrupted);
        if (isInterruption(other_, j)) least = std::min(least, costs[i][j - interruption] + interrupted);
      }
    return costs;
  }
  // Who changes sizes seldom adds as many sides as he leaves out.
  double SumInOrder() const {
    if (CountOwn() != CountOther()) return impossible;
    double cost = GetStart() - 1;
    for (int i = 0; i < CountOwn(); ++i) cost += compared_[i][i];
    return cost;
  }

  double GetCostWith(int side, int other) const {
    return before_[side][other] + compared_[side][other] + GetAfter(side + 1, other + 1);
  }
  // A piece that goes with the groove beside it is one with the other piece then.
  double GetCostWithout(int side) const {
    double least = impossible;
    for (int j = 0; j <= CountOther(); ++j) {
      least = std::min(least, before_[side][j] + lost + GetAfter(side + 1, j));
      for (int start = std::max(0, side - interruption + 1); start <= side; ++start)
        if ((IsInterrupted(own_, start) && start != side) ||
            (IsInterrupted(own_, start - 1) && start + interruption - 1 != side))
          least = std::min(least, before_[start][j] + interrupted + GetAfter(start + interruption, j));
    }
    return least;
  }
  double FindGrowthOf(double (Side::*getSize)() const) const {
    std::vector<double> all;
    for (int i = 0; i < CountOwn(); ++i)
      for (int j = 0; j < CountOther(); ++j) {
        const double own = (own_[i].*getSize)(), other = (other_[j].*getSize)();
        if (own_[i].out != 0 && own > near && other > near && GetCostWith(i, j) < before_.back().back() + near)
          all.push_back(std::log(other / own));
      }
    if (all.empty()) return 0;
    const auto middle = all.begin() + std::ssize(all) / 2;
    std::ranges::nth_element(all, middle);
    return *middle;
  }

  const Sides &own_, &other_;
  std::optional<Growth> growth_;
  Costs compared_, before_, after_;
  double inOrder_;  // where no side is gone, and none is new
};

// As far as their ends and their widest sides tell it.
Pairing::Growth GuessGrowth(const Sides& own, const Sides& other) {
  const auto getReach = [](const Sides& sides, auto getPlace) {
    const auto [low, high] = std::ranges::minmax(sides, {}, getPlace);
    return std::log(std::max(near, getPlace(high) - getPlace(low)));
  };
  const auto compare = [&](auto getPlace) { return getReach(other, getPlace) - getReach(own, getPlace); };
  return {compare([](const Side& side) { return side.start.y; }),
          compare([](const Side& side) { return side.start.x; })};
}

// Either some of its sizes have changed, or it is the next size of the whole part.
class Match {
 public:
  Match(const Sides& own, const Sides& other)
      : own_(own),
        other_(other),
        some_(own, other),
        whole_(own, other, Pairing(own, other, GuessGrowth(own, other)).FindGrowth()) {}

  double GetCost() const { return std::min(some_.GetCost(), whole_.GetCost()); }

  QORFaceName::Twin GetTwin() const {
    std::vector<int> asNumbered(own_.size() + 2);
    std::iota(asNumbered.begin(), asNumbered.end(), 0);
    QORFaceName::Twin twin(0, std::vector<int>(own_.size() + 2, QORFaceName::Twin::nowhere));
    twin.faces.front() = 0;
    twin.faces.back() = static_cast<int>(other_.size()) + 1;
    const std::vector<std::set<int>> sides = FindSides();
    for (int i = 0; i < std::ssize(own_); ++i)
      for (const int side : sides[i]) {
        const int face = own_[i].number + 1, there = other_[side].number + 1;
        if (twin.faces[face] == QORFaceName::Twin::nowhere)
          twin.faces[face] = there;
        else
          twin.pieces.emplace_back(face, there);
      }
    if (twin.faces == asNumbered && twin.pieces.empty()) return {};
    return twin;
  }

 private:
  std::vector<std::set<int>> FindSides() const {
    std::vector<std::set<int>> sides;
    for (int i = 0; i < std::ssize(own_); ++i) sides.push_back(FindSidesOf(i));
    // What stands alone between two that are known is what stood there, however much it has changed.
    const std::vector<std::set<int>> known = sides;
    for (std::size_t i = 1; i + 1 < known.size(); ++i) {
      if (!known[i].empty() || known[i - 1].empty() || known[i + 1].empty()) continue;
      const int between = *known[i - 1].rbegin() + 1;
      if (*known[i + 1].begin() == between + 1 && some_.MayBecome(i, between)) sides[i] = {between};
    }
    return sides;
  }
  // What an own side has become: several where a groove has parted it. None: it is gone, or may be any of them.
  std::set<int> FindSidesOf(int side) const {
    std::set<int> sides;
    for (const Pairing* const pairing : {&some_, &whole_})
      pairing->ListSides(side, GetCost() + Pairing::clearly, sides);
    const auto areApart = [&](int a, int b) { return b != a + interruption || !IsInterrupted(other_, a); };
    if (sides.contains(QORFaceName::Twin::nowhere) || std::ranges::adjacent_find(sides, areApart) != sides.end())
      return {};
    return sides;
  }

  const Sides &own_, &other_;
  Pairing some_, whole_;
};

QORFaceName::Twin LoseAll(const Sides& own) {
  return {0, std::vector<int>(own.size() + 2, QORFaceName::Twin::nowhere)};
}

struct Found {
  QORFaceName::Twin twin;
  int hand;
};

enum class Drawn { InPlace, Anew };

// The hand tells how the other one lies along its axis, as far as its part does. It may have been turned over, though
// nothing else there was: where that takes clearly fewer changes. Who edits a profile in place seldom does so.
Found FindMatch(const std::vector<double>& profile, const std::vector<double>& other, int hand, Drawn drawn) {
  const Sides own = ReadSides(profile, 1), there = ReadSides(other, hand), turnedOver = ReadSides(other, -hand);
  if (own.empty() && there.empty()) return {{}, hand};  // rings
  if (own.empty() || there.empty()) return {LoseAll(own), hand};
  const Match staying(own, there), turning(own, turnedOver);
  const double fewer = staying.GetCost() - turning.GetCost();
  // Where both ends look alike, or the sides are drawn in their former order, other sizes are the more common change.
  const bool isSeldom = drawn == Drawn::InPlace || LookAlike(there, turnedOver) ||
                        std::ranges::equal(own, there, {}, &Side::number, &Side::number);
  if (fewer > (isSeldom ? 1 : Pairing::clearly)) return {turning.GetTwin(), -hand};
  const bool isUnclear = fewer > 0 && !isSeldom;
  return {isUnclear ? LoseAll(own) : staying.GetTwin(), hand};
}

}  // namespace

QORFaceName::Twin part::PairTurned(const std::vector<double>& profile, const std::vector<double>& other) {
  return FindMatch(profile, other, 1, Drawn::InPlace).twin;
}

QORFaceName::Twin part::MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn) {
  const auto getProfile = [](const QORFeature& each) { return QORFields(&each).GetReals("Profile"); };
  const auto getAxis = [](const QORFeature& each) {
    const std::vector<double> plane = QORFields(&each).GetReals("Plane");
    return plane.size() == 9 ? QORMathVector(&plane[6]) : QORMathVector();
  };
  auto [twin, hand] = FindMatch(getProfile(feature), getProfile(other),
                                turn * getAxis(feature) * getAxis(other) < 0 ? -1 : 1, Drawn::Anew);
  twin.axes[0][0] = twin.axes[2][2] = hand;
  return twin;
}
