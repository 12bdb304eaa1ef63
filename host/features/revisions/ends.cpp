/*
 * Joins features that kept their distance from an end of the body when it changed its size. The
 * body comes first in both families, and the extremes of its spots tell how far each end has gone.
 * Pairs that fit this are joined only if all their equals fit too.
 */
#include <algorithm>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// How far both ends of the body have moved along each axis.
std::vector<std::pair<double, double>> FindWays(const Member& body, const Member& other) {
  std::vector<std::pair<double, double>> ways;
  if (!body.look || !other.look || body.look->spots.empty() || other.look->spots.empty()) return ways;
  for (const int axis : {0, 1, 2}) {
    const auto getPlace = [axis](const QORFeatureLook::Spot& spot) { return spot[axis]; };
    const auto [low, high] = std::ranges::minmax(body.look->spots, {}, getPlace);
    const auto [lowThere, highThere] = std::ranges::minmax(other.look->spots, {}, getPlace);
    ways.emplace_back(lowThere[axis] - low[axis], highThere[axis] - high[axis]);
  }
  return ways;
}

}  // namespace

void PairAtEnds(Families& families, const Aside& aside) {
  const std::vector<std::pair<double, double>> ways = FindWays(families.first[0], families.second[0]);
  if (ways.empty()) return;
  const auto isAtItsEnd = [&](const Member& one, const Member& other) {
    // Without this check of the size, an empty middle would be read below.
    if (!AreAsWide(one, other) || one.look->middle.size() != ways.size()) return false;
    for (std::size_t i = 0; i < ways.size(); ++i) {
      const double way = other.look->middle[i] - one.look->middle[i];
      // Each axis chooses for itself. If the body reached from 0 to 100 and now to 120, its ways
      // are 0 and 20: 90 may become 110, but not 100.
      if (!IsSame(way, 0) && !IsSame(way, ways[i].first) && !IsSame(way, ways[i].second)) return false;
    }
    return true;
  };
  const Couples found = families.FindPairs(isAtItsEnd, aside);
  // Where not all that are equal have moved so, those that have may do so by chance.
  const auto isChance = [&](const Couple& pair) {
    const auto isEqual = [&](const Member& each) {
      return !each.twin && MayBeOne(each, *pair.first) && AreAsWide(each, *pair.first);
    };
    const auto moved = std::ranges::count_if(found, [&](const Couple& each) { return isEqual(*each.first); });
    // With three equal ones left and two found, neither is joined.
    return std::ranges::count_if(families.first, isEqual) != moved ||
           std::ranges::count_if(families.second, isEqual) != moved;
  };
  // The counts need found whole while pairs shrinks.
  Couples pairs = found;
  std::erase_if(pairs, isChance);
  families.JoinMoved(pairs);
}

}  // namespace revisions
