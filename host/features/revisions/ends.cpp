#include <algorithm>
#include <numeric>

#include "host/features/revisions/rules.h"
#include "host/math/math3d.h"

namespace revisions {

namespace {

// Of its outline where that was begun, and at the other end. A round one has its centre alone. None: it has no place.
std::vector<QORMathPoint> ListCorners(const QORFeatureLook& look) {
  constexpr std::size_t across = 3, along = 6, end = 9;
  if (look.place.size() < end || look.middle.size() != 3) return {};
  const QORMathVector first(&look.place[across]), second(&look.place[along]);
  std::vector<QORMathVector> corners;
  for (std::size_t i = 0; i + 1 < look.outline.size(); i += 2)
    corners.push_back(look.outline[i] * first + look.outline[i + 1] * second);
  if (corners.empty()) corners.emplace_back();
  const QORMathVector sum = std::accumulate(corners.begin(), corners.end(), QORMathVector());
  const QORMathPoint origin = QORMathPoint(&look.middle[0]) - 1.0 / static_cast<double>(corners.size()) * sum;
  std::vector<QORMathPoint> points;
  for (const QORMathVector& corner : corners)
    for (const double height : {0.0, look.depth}) points.push_back(origin + corner + height * Cross(first, second));
  return points;
}

// How far both ends of the body have moved along each axis.
std::vector<std::pair<double, double>> FindWays(const Member& body, const Member& other) {
  std::vector<std::pair<double, double>> ways;
  if (body.IsComponent() || !body.look || !other.look) return ways;
  const std::vector<QORMathPoint> corners = ListCorners(*body.look), others = ListCorners(*other.look);
  if (corners.empty() || others.empty()) return ways;
  for (const auto axis : {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z}) {
    const auto [low, high] = std::ranges::minmax(corners, {}, axis);
    const auto [lowThere, highThere] = std::ranges::minmax(others, {}, axis);
    ways.emplace_back(lowThere.*axis - low.*axis, highThere.*axis - high.*axis);
  }
  return ways;
}

}  // namespace

void PairAtEnds(Families& families, const Aside& aside) {
  const std::vector<std::pair<double, double>> ways = FindWays(families.first[0], families.second[0]);
  if (ways.empty()) return;
  const auto isAtItsEnd = [&](const Member& one, const Member& other) {
    if (!AreAsWide(one, other) || one.look->middle.size() != ways.size()) return false;
    for (std::size_t i = 0; i < ways.size(); ++i) {
      const double way = other.look->middle[i] - one.look->middle[i];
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
    return std::ranges::count_if(families.first, isEqual) != moved ||
           std::ranges::count_if(families.second, isEqual) != moved;
  };
  Couples pairs = found;
  std::erase_if(pairs, isChance);
  families.JoinMoved(pairs);
}

}  // namespace revisions
