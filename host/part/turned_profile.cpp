#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>
#include <vector>

#include "host/features/fields.h"
#include "host/part/paired_sides.h"

namespace part {

namespace {

// As far as their ends and their widest sides tell it.
PairedSides::Growth GuessGrowth(const Sides& own, const Sides& other) {
  const auto getReach = [](const Sides& sides, auto getPlace) {
    const auto [low, high] = std::ranges::minmax(sides, {}, getPlace);
    return std::log(std::max(near, getPlace(high) - getPlace(low)));
  };
  const auto compare = [&](auto getPlace) { return getReach(other, getPlace) - getReach(own, getPlace); };
  return {compare([](const Side& side) { return side.start.y; }),
          compare([](const Side& side) { return side.start.x; })};
}

// The next size of the whole part, as its reach tells it or as most of its sides do: many of them may be chamfers.
PairedSides PairWhole(const Sides& own, const Sides& other) {
  const PairedSides reaching(own, other, GuessGrowth(own, other)), most(own, other, reaching.FindGrowth());
  return std::ranges::min(most, reaching, {}, &PairedSides::GetCost);
}

// Either some of its sizes have changed, or it is the next size of the whole part.
class Match {
 public:
  Match(const Sides& own, const Sides& other)
      : own_(own), other_(other), some_(own, other), whole_(PairWhole(own, other)) {}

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
    for (const PairedSides* const way : {&some_, &whole_})
      way->ListSides(side, GetCost() + PairedSides::clearly, sides);
    const auto areApart = [&](int a, int b) { return b != a + interruption || !IsInterrupted(other_, a); };
    if (sides.contains(QORFaceName::Twin::nowhere) || std::ranges::adjacent_find(sides, areApart) != sides.end())
      return {};
    return sides;
  }

  const Sides &own_, &other_;
  PairedSides some_, whole_;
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
  if (fewer > (isSeldom ? 1 : PairedSides::clearly)) return {turning.GetTwin(), -hand};
  const bool isUnclear = fewer > 0 && !isSeldom;
  return {isUnclear ? LoseAll(own) : staying.GetTwin(), hand};
}

}  // namespace

QORFaceName::Twin PairTurned(const std::vector<double>& profile, const std::vector<double>& other) {
  return FindMatch(profile, other, 1, Drawn::InPlace).twin;
}

QORFaceName::Twin MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn) {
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

}  // namespace part
