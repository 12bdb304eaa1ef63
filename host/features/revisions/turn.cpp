#include "host/features/revisions/turn.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>

namespace revisions {

namespace {

using Spot = QORFeatureLook::Spot;

constexpr double near = 1e-4;  // what differs by less is one

// Which axis of the first part has become which, and whether it runs the other way there.
struct Turn {
  // The spot of the second part, as the first one would have it.
  Spot Return(const Spot& there) const {
    Spot spot = there;
    for (int i : {0, 1, 2}) spot[i] = signs[i] * there[axes[i]];
    return spot;
  }
  QORMath3x3Matrix GetMatrix() const {
    std::array<std::array<double, 3>, 3> columns{};
    for (int i : {0, 1, 2}) columns[i][axes[i]] = signs[i];
    return {QORMathVector(columns[0].data()), QORMathVector(columns[1].data()), QORMathVector(columns[2].data())};
  }

  std::array<int, 3> axes = {0, 1, 2}, signs = {1, 1, 1};
};

// Mirrors come before what turns a part: its left hand is the more common one.
std::vector<Turn> ListTurns() {
  std::vector<Turn> turns;
  Turn turn;
  do
    for (const std::array<int, 3>& signs :
         {std::array{1, 1, 1}, {-1, 1, 1}, {1, -1, 1}, {1, 1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, -1, -1}, {-1, -1, -1}})
      turns.push_back({turn.axes, signs});
  while (std::ranges::next_permutation(turn.axes).found);
  return turns;
}

// Along an axis, as far as the part reaches.
struct Range {
  void Add(double place) {
    low = std::min(low, place);
    high = std::max(high, place);
  }
  // In the next size of a part each place keeps its distance from one of the ends, or from the middle.
  double Miss(double place, const Range& other, double there) const {
    const double fromLow = (place - low) - (there - other.low), fromHigh = (high - place) - (other.high - there);
    return std::min({std::abs(fromLow), std::abs(fromHigh), std::abs(fromLow - fromHigh) / 2});
  }

  double low = std::numeric_limits<double>::max(), high = std::numeric_limits<double>::lowest();
};

// Between two places: as seen from the ends of their parts, and as both were drawn.
struct Distance {
  auto operator<=>(const Distance&) const = default;
  Distance& operator+=(const Distance& other) {
    fromEnds += other.fromEnds;
    asDrawn += other.asDrawn;
    return *this;
  }

  double fromEnds = 0, asDrawn = 0;
};

struct Feature {
  const Member* member;
  std::vector<Spot> spots;
};

// All that shows where it is.
struct Part {
  explicit Part(const std::vector<Member>& members) {
    for (const Member& each : members)
      if (each.look && !each.look->spots.empty()) features.push_back({&each, each.look->spots});
    FindReach();
  }
  Part Return(const Turn& turn) const {
    Part part = *this;
    for (Feature& each : part.features)
      for (Spot& spot : each.spots) spot = turn.Return(spot);
    part.FindReach();
    return part;
  }
  void FindReach() {
    reach = {};
    for (const Feature& each : features)
      for (const Spot& spot : each.spots)
        for (int i : {0, 1, 2}) reach[i].Add(spot[i]);
  }
  Distance Miss(const Spot& spot, const Part& other, const Spot& there) const {
    const double wider = std::abs(spot[3] - there[3]);
    Distance sum{wider, wider};
    for (int i : {0, 1, 2}) sum += {reach[i].Miss(spot[i], other.reach[i], there[i]), std::abs(spot[i] - there[i])};
    return sum;
  }

  std::vector<Feature> features;
  std::array<Range, 3> reach;
};

bool AreOfOneKind(const Member& one, const Member& other) {
  return one.feature->GetMetaObject() == other.feature->GetMetaObject() && one.look->sort == other.look->sort &&
         (one.name.empty() || other.name.empty() || one.name == other.name);
}

// How far each spot of the feature is from the nearest one that the other part has of its kind.
Distance MissFeature(const Part& part, const Feature& feature, const Part& other) {
  Distance sum;
  for (const Spot& spot : feature.spots) {
    std::optional<Distance> least;
    for (const Feature& there : other.features)
      if (AreOfOneKind(*feature.member, *there.member))
        for (const Spot& each : there.spots) {
          const Distance missed = part.Miss(spot, other, each);
          if (!least) least = missed;
          least = {std::min(least->fromEnds, missed.fromEnds), std::min(least->asDrawn, missed.asDrawn)};
        }
    sum += least.value_or(Distance());
  }
  const double count = static_cast<double>(feature.spots.size());
  return {sum.fromEnds / count, sum.asDrawn / count};
}

// Of many features, some tell enough.
std::size_t GetStep(const Part& part) {
  constexpr std::size_t enough = 24;
  return part.features.size() / enough + 1;
}

Distance MissPart(const Part& part, const Part& other) {
  const std::size_t step = GetStep(part);
  Distance sum;
  for (std::size_t i = 0; i < part.features.size(); i += step) sum += MissFeature(part, part.features[i], other);
  return {near * std::round(sum.fromEnds / near), near * std::round(sum.asDrawn / near)};
}

// How far each spot of the feature is from the one that has its number there. None: nothing has it.
std::optional<Distance> MissByNumbers(const Part& part, const Feature& feature, const Part& other) {
  const auto there = std::ranges::find_if(other.features, [&](const Feature& each) {
    return each.member->GetNumber() == feature.member->GetNumber() && AreOfOneKind(*feature.member, *each.member) &&
           each.spots.size() == feature.spots.size();
  });
  if (there == other.features.end()) return {};
  Distance sum;
  for (std::size_t i = 0; i < feature.spots.size(); ++i) sum += part.Miss(feature.spots[i], other, there->spots[i]);
  return sum;
}

// Whether more features tell that the part lies so than that it lies as it did: by the places that they have, and by
// their numbers and those of their sides. One alone may just have moved to the other side.
bool IsTurned(const Part& part, const Part& other, const Part& turned) {
  int votes = 0;
  const auto vote = [&](double missed, double missedTurned) {
    constexpr int clearly = 4;
    if (clearly * missedTurned < missed - near) ++votes;
    if (clearly * missed < missedTurned - near) --votes;
  };
  for (std::size_t i = 0; i < part.features.size(); i += GetStep(part)) {
    const Feature& each = part.features[i];
    vote(MissFeature(part, each, other).fromEnds, MissFeature(part, each, turned).fromEnds);
    if (const std::optional<Distance> missed = MissByNumbers(part, each, other)) {
      const Distance missedTurned = *MissByNumbers(part, each, turned);
      vote(missed->fromEnds, missedTurned.fromEnds);
      vote(missed->asDrawn, missedTurned.asDrawn);
    }
  }
  return votes > 1;
}

}  // namespace

QORMath3x3Matrix FindTurn(const std::vector<Member>& first, const std::vector<Member>& second) {
  const Part part(first), other(second);
  // What only one of them has tells nothing.
  const auto miss = [&](const Part& turned) { return std::min(MissPart(part, turned), MissPart(turned, part)); };
  Distance least = miss(other);
  if (least == Distance()) return {};
  Turn best;
  for (const Turn& turn : ListTurns())
    if (const Distance missed = miss(other.Return(turn)); missed < least) {
      best = turn;
      least = missed;
    }
  return IsTurned(part, other, other.Return(best)) ? best.GetMatrix() : QORMath3x3Matrix();
}

}  // namespace revisions
