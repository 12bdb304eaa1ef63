#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <utility>

#include "host/features/revisions/assignment.h"
#include "host/features/revisions/changes.h"
#include "host/features/revisions/groups.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// Also those that are known: without them, the others would be no ring. Equal ones may be in several rings, each in a
// plane of its own, such as the bolts at both ends of a pipe, or the holes all around a strainer.
std::vector<Features> ListRings(const std::vector<Member>& members) {
  const std::optional<QORMathLine> axisOfPart = FindAxis(members[0]);
  const auto lieAcross = [](const std::optional<QORMathLine>& axis, const Member& one, const Member& other) {
    return axis && std::abs(GetWay(one, other) * axis->GetDirection()) < near;
  };
  const auto lieAcrossPart = [&](const Member& one, const Member& other) { return lieAcross(axisOfPart, one, other); };
  const auto lieAcrossTheirOwn = [&](const Member& one, const Member& other) {
    return lieAcross(FindAxis(one), one, other) && lieAcross(FindAxis(other), one, other);
  };
  std::vector<Features> rings;
  for (const Features& equal : GroupEqual(ListPlaced(members)))
    for (const std::vector<Features>& groups : {Group(equal, lieAcrossTheirOwn), Group(equal, lieAcrossPart)}) {
      const std::size_t count = rings.size();
      std::ranges::copy_if(groups, std::back_inserter(rings),
                           [&](const Features& each) { return IsRing(each, axisOfPart); });
      if (rings.size() > count) break;
    }
  return rings;
}

// Their order may be another one. Each ring goes with the one whose first member needs the smallest changes to be its
// own first member.
std::vector<std::pair<Features, Features>> FindSameRings(const Families& families) {
  const std::vector<Features> rings = ListRings(families.first), others = ListRings(families.second);
  std::vector<std::pair<Features, Features>> same;
  if (rings.empty() || rings.size() != others.size()) return same;
  const Changes changes(families);
  Prices prices;
  for (const Features& ring : rings) {
    std::vector<double>& row = prices.emplace_back();
    for (const Features& other : others) row.push_back(changes.GetPrice(*ring[0], *other[0]));
  }
  const Assignment assignment(prices, Changes::gone);
  for (std::size_t i = 0; i < rings.size(); ++i)
    if (const std::optional<std::size_t> there = assignment.Find(i)) same.emplace_back(rings[i], others[*there]);
  return same;
}

QORMathDirection GetArm(const Features& ring, std::size_t i) {
  QORMathVector sum;
  for (const Member* const each : ring) sum += QORMathVector(each->look->middle.data());
  return QORMathVector(ring[i]->look->middle.data()) - sum / static_cast<double>(ring.size());
}

// Where both rings begin. Whoever makes the next size may go the other way round, and end with what was the first one.
std::pair<std::size_t, std::size_t> FindBegins(const Features& ring, const Features& other) {
  std::pair<std::size_t, std::size_t> begins;
  const auto getNearness = [&](std::size_t i, std::size_t j) { return GetArm(ring, i) * GetArm(other, j); };
  for (const std::size_t i : {std::size_t{0}, ring.size() - 1})
    for (const std::size_t j : {std::size_t{0}, other.size() - 1})
      if (getNearness(i, j) > getNearness(begins.first, begins.second) + near) begins = {i, j};
  return begins;
}

// Where equal ones stand round a middle, however far from it.
struct Wheel {
  Features equal;
  QORMathPoint hub;
  std::vector<QORMathVector> spokes;  // to each, of length 1
};

bool IsSameWay(const QORMathVector& spoke, const QORMathVector& other) { return (spoke - other).Norm() < near; }

// Components that turn about their own origin have another point of them there.
std::vector<QORMathPoint> ListPoints(const Features& equal) {
  const bool areTurned =
      std::ranges::all_of(equal, [&](const Member* each) { return GetDistance(*equal[0], *each) < near; });
  std::vector<QORMathPoint> points;
  for (const Member* const each : equal) {
    const std::optional<QORMathTransformation> position = areTurned ? FindPosition(*each) : std::nullopt;
    points.push_back(position ? *position * QORMathPoint(1, 1, 1) : QORMathPoint(each->look->middle.data()));
  }
  return points;
}

// Three of them tell the circle.
std::optional<Wheel> FindWheel(const Features& equal) {
  const std::vector<QORMathPoint> points = ListPoints(equal);
  const QORMathVector first = points[points.size() / 2] - points[0], last = points.back() - points[0],
                      normal = Cross(first, last);
  if (normal.Norm() < near) return {};
  const QORMathVector toHub = (first * first) * Cross(last, normal) + (last * last) * Cross(normal, first);
  Wheel wheel{equal, points[0] + 0.5 / (normal * normal) * toHub, {}};
  const double radius = wheel.hub.DistanceTo(points[0]);
  for (const QORMathPoint& point : points) {
    if (std::abs(wheel.hub.DistanceTo(point) - radius) > near) return {};
    wheel.spokes.push_back(1 / radius * (point - wheel.hub));
  }
  return wheel;
}
std::vector<Wheel> ListWheels(const std::vector<Member>& members) {
  std::vector<Wheel> wheels;
  for (const Features& equal : GroupEqual(ListPlaced(members)))
    if (const std::optional<Wheel> wheel = FindWheel(equal)) wheels.push_back(*wheel);
  return wheels;
}

// To the corners of a regular polygon, in any order: none is missing.
bool AreComplete(const std::vector<QORMathVector>& spokes) {
  const double side = 2 * std::sin(QORPI / static_cast<double>(spokes.size()));
  return std::ranges::all_of(spokes, [&](const QORMathVector& spoke) {
    const auto isNext = [&](const QORMathVector& other) { return std::abs((spoke - other).Norm() - side) < near; };
    return std::ranges::count_if(spokes, isNext) == 2;
  });
}

// Each of both lacks some that the other one has. Of three holes at the corners of a square, one has rather moved.
bool HaveGapsElsewhere(const Wheel& wheel, const Wheel& other) {
  const Member &one = *wheel.equal[0], &there = *other.equal[0];
  if (!ShowOnePart(one, there) && !MayBeEachOther(one, there)) return false;
  if (wheel.hub.DistanceTo(other.hub) > near) return false;
  std::vector<QORMathVector> all = wheel.spokes;
  std::ranges::copy_if(other.spokes, std::back_inserter(all), [&](const QORMathVector& each) {
    return std::ranges::none_of(wheel.spokes, [&](const QORMathVector& spoke) { return IsSameWay(spoke, each); });
  });
  const std::size_t stayed = wheel.spokes.size() + other.spokes.size() - all.size();
  constexpr std::size_t few = 2;
  return stayed > few && stayed < wheel.spokes.size() && stayed < other.spokes.size() && AreComplete(all);
}

}  // namespace

Aside PairRingsWithGaps(Families& families) {
  const std::vector<Wheel> wheels = ListWheels(families.first),
                           others = wheels.empty() ? std::vector<Wheel>() : ListWheels(families.second);
  Aside gone;
  for (const Wheel& wheel : wheels)
    for (const Wheel& other : others) {
      if (!HaveGapsElsewhere(wheel, other)) continue;
      Pairs pairs;
      for (std::size_t i = 0; i < wheel.spokes.size(); ++i)
        for (std::size_t j = 0; j < other.spokes.size(); ++j)
          if (IsSameWay(wheel.spokes[i], other.spokes[j])) pairs.emplace(wheel.equal[i], other.equal[j]);
      JoinPairs(families, pairs);
      std::ranges::copy_if(wheel.equal, std::inserter(gone, gone.end()),
                           [](const Member* each) { return !each->twin; });
    }
  return gone;
}

Aside PairRings(Families& families) {
  Aside aside;
  for (const auto& [ring, other] : FindSameRings(families)) {
    const std::size_t count = ring.size(), countThere = other.size();
    if (count == countThere) continue;
    const bool haveOpposite = count % 2 == 0 && countThere % 2 == 0;
    const auto [begin, beginThere] = FindBegins(ring, other);
    const Member *const opposite = ring[(begin + count / 2) % count],
                        *const oppositeThere = other[(beginThere + countThere / 2) % countThere];
    families.JoinMoved(families.FindPairs([&](const Member& one, const Member& there) {
      return (&one == ring[begin] && &there == other[beginThere]) ||
             (haveOpposite && &one == opposite && &there == oppositeThere);
    }));
    aside.insert(ring.begin(), ring.end());
    aside.insert(other.begin(), other.end());
  }
  return aside;
}

}  // namespace revisions
