#include "host/features/revisions/turn.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>

#include "host/features/revisions/families.h"
#include "host/features/revisions/range.h"

namespace revisions {

namespace {

using Spot = QORFeatureLook::Spot;

// Which axis of the first part has become which, and whether it runs the other way there.
struct Turn {
  // The spot of the second part, as the first one would have it.
  Spot Return(const Spot& there) const {
    Spot spot = there;
    for (int i : {0, 1, 2}) spot[i] = signs[i] * there[axes[i]];
    return spot;
  }
  bool KeepsAxes() const { return axes == Turn().axes; }
  bool IsLeftHand() const { return KeepsAxes() && signs[0] * signs[1] * signs[2] < 0; }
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
    for (int i : {0, 1, 2}) part.isTurned[i] = turn.axes[i] != i || turn.signs[i] < 0;
    for (Feature& each : part.features)
      for (Spot& spot : each.spots) spot = turn.Return(spot);
    part.FindReach();
    return part;
  }
  void FindReach() {
    reach = {};
    for (const Feature& each : features) reach.Add(each.spots);
  }
  int CountSameLengths(const Part& other) const {
    int count = 0;
    for (int i : {0, 1, 2}) count += std::abs(reach[i].GetLength() - other.reach[i].GetLength()) < near;
    return count;
  }
  Distance Miss(const Spot& spot, const Part& other, const Spot& there) const {
    const double wider = std::abs(spot[3] - there[3]);
    Distance sum{wider, wider};
    for (int i : {0, 1, 2}) {
      const double asDrawn = std::abs(spot[i] - there[i]), fromEnds = reach[i].Miss(spot[i], other.reach[i], there[i]);
      // One feature that reaches farther out moves an end, and nothing else, of a part that lies as it did.
      sum += {isTurned[i] || other.isTurned[i] ? fromEnds : std::min(fromEnds, asDrawn), asDrawn};
    }
    return sum;
  }

  std::vector<Feature> features;
  Box reach;
  std::array<bool, 3> isTurned = {};  // along its axes
};

bool AreOfOneKind(const Member& one, const Member& other) {
  return AreOfOneType(one, other) && (one.name.empty() || other.name.empty() || one.name == other.name);
}

constexpr double unlimited = std::numeric_limits<double>::max();

// Of many features, or spots of an outline, some tell enough.
std::size_t GetStep(const auto& many) {
  constexpr std::size_t enough = 24;
  return many.size() / enough + 1;
}

// From the spots of the feature to their counterparts, in the mean. It stops once that is more than the limit.
template <class Find>
Distance GetMean(const Feature& feature, const Find& find, double limit = unlimited) {
  Distance sum;
  const std::size_t size = feature.spots.size(), step = GetStep(feature.spots);
  const double count = static_cast<double>((size - 1) / step + 1);
  for (std::size_t i = 0; i < size && sum.fromEnds / count < limit; i += step) sum += find(i);
  return {sum.fromEnds / count, sum.asDrawn / count};
}

// How far its spots are from the nearest ones that the other part has of its kind.
Distance MissFeature(const Part& part, const Feature& feature, const Part& other, double limit = unlimited,
                     bool (*areAlike)(const Member&, const Member&) = AreOfOneKind) {
  std::vector<const Spot*> spots;
  for (const Feature& there : other.features)
    if (areAlike(*feature.member, *there.member))
      for (const Spot& spot : there.spots) spots.push_back(&spot);
  if (spots.empty()) return {};
  const auto findNearest = [&](std::size_t i) {
    Distance least = part.Miss(feature.spots[i], other, *spots[0]);
    for (const Spot* const spot : spots) {
      const Distance missed = part.Miss(feature.spots[i], other, *spot);
      least = {std::min(least.fromEnds, missed.fromEnds), std::min(least.asDrawn, missed.asDrawn)};
    }
    return least;
  };
  return GetMean(feature, findNearest, limit);
}

// How far its spots are from those that have their numbers there. None: nothing has them.
std::optional<Distance> MissByNumbers(const Part& part, const Feature& feature, const Part& other) {
  const auto there = std::ranges::find_if(other.features, [&](const Feature& each) {
    return each.member->GetNumber() == feature.member->GetNumber() && AreOfOneKind(*feature.member, *each.member) &&
           each.spots.size() == feature.spots.size();
  });
  if (there == other.features.end()) return {};
  return GetMean(feature, [&](std::size_t i) { return part.Miss(feature.spots[i], other, there->spots[i]); });
}

// Of all features. It stops once that is more than the limit.
Distance MissPart(const Part& part, const Part& other, double limit = unlimited) {
  Distance sum;
  for (std::size_t i = 0; i < part.features.size() && sum.fromEnds < limit + near; i += GetStep(part.features))
    sum += MissFeature(part, part.features[i], other, limit + near - sum.fromEnds);
  return {near * std::round(sum.fromEnds / near), near * std::round(sum.asDrawn / near)};
}

double MissTwin(const Part& part, const Feature& feature, const Part& other) {
  constexpr auto areTwins = [](const Member& one, const Member& there) { return one.twin == &there; };
  return MissFeature(part, feature, other, unlimited, areTwins).fromEnds;
}

// How far a feature has gone that is as large as it was, as a slot is in the next size of its plate: all of it goes
// with its middle.
double MissWhole(const Part& part, const Feature& feature, const Part& other, Feature there) {
  Box own, others;
  own.Add(feature.spots);
  others.Add(there.spots);
  Spot middle, middleThere;
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (std::abs(own[i].GetLength() - others[i].GetLength()) > near) return unlimited;
    middle[i] = own[i].GetMiddle();
    middleThere[i] = others[i].GetMiddle();
  }
  for (Spot& spot : there.spots)
    for (std::size_t i = 0; i < spot.size(); ++i) spot[i] += middle[i] - middleThere[i];
  Part alone({});
  alone.features.push_back(std::move(there));
  alone.FindReach();
  return part.Miss(middle, other, middleThere).fromEnds + MissFeature(part, feature, alone).asDrawn;
}

// In a part that was edited in place.
double MissEdited(const Part& part, const Feature& feature, const Part& other) {
  const double missed = MissTwin(part, feature, other);
  const auto twin = std::ranges::find(other.features, feature.member->twin, &Feature::member);
  if (missed < near || twin == other.features.end()) return missed;
  return std::min(missed, MissWhole(part, feature, other, *twin));
}

// What the features tell about whether a part lies as it did, or turned.
class Votes {
 public:
  Votes(const Part& part, const Part& other, const Part& turned) {
    for (std::size_t i = 0; i < part.features.size(); i += GetStep(part.features)) {
      const Feature& each = part.features[i];
      const double missed = MissFeature(part, each, other).fromEnds,
                   missedTurned = MissFeature(part, each, turned).fromEnds;
      AddPlace(missed, missedTurned);
      const std::optional<Distance> numbered = MissByNumbers(part, each, other);
      const Distance numberedTurned = numbered ? *MissByNumbers(part, each, turned) : Distance();
      const bool isThere = numbered && std::min(numbered->fromEnds, numberedTurned.fromEnds) <=
                                           2 * std::min(missed, missedTurned) + near;
      ++(isThere ? kept_ : left_);
      if (numbered && numbered->fromEnds <= 2 * missed + near) ++inOrder_;
      if (!numbered) continue;
      missed_ += missed;
      missedTurned_ += missedTurned;
      const int vote = Vote(numbered->fromEnds, numberedTurned.fromEnds);
      votesByNumbers_ += vote;
      votes_ += vote + Vote(numbered->asDrawn, numberedTurned.asDrawn);
    }
  }
  // One feature alone may just have moved to the other side. While they are in order, their numbers have to speak for a
  // turn, or not against one that leaves them in order. Where they were made in another order, numbers tell nothing,
  // but places do, also those that have changed with the size of the part.
  bool AreForTurned(bool isLeftHand) const {
    // A left hand may have been drawn anew from its own lower left corner, so that its numbers speak against a turn.
    // That counts less than what has kept its place only there.
    const bool mayBeDrawnAnew = missedTurned_ < near || votesByNumbers_ >= 0;
    if (isLeftHand && mayBeDrawnAnew && nearer_ > 1 && missed_ > clearly * clearly * missedTurned_) return true;
    const bool areInOrder = 4 * inOrder_ >= 3 * (kept_ + left_);
    if (areInOrder && votesByNumbers_ < (left_ > 0 ? 1 : 0)) return false;
    return kept_ >= left_ ? votes_ > 1 : nearer_ > 1 && gain_ > clearly * loss_;
  }

 private:
  // 1: clearly for turned.
  static int Vote(double missed, double missedTurned) {
    return (clearly * missedTurned < missed - near) - (clearly * missed < missedTurned - near);
  }
  void AddPlace(double missed, double missedTurned) {
    votes_ += Vote(missed, missedTurned);
    if (missedTurned < missed - near) ++nearer_;
    (missedTurned < missed ? gain_ : loss_) += std::abs(missed - missedTurned);
  }

  static constexpr int clearly = 4;
  int votes_ = 0, votesByNumbers_ = 0, nearer_ = 0;
  int kept_ = 0, left_ = 0;  // the place that goes with their number
  int inOrder_ = 0;          // as the part lay, nothing is much nearer to them than what has their number
  double gain_ = 0, loss_ = 0;
  double missed_ = 0, missedTurned_ = 0;  // by what has its number there: the other part may lack the rest
};

// Whatever has become of its features, a part lies on its side only where its lengths say so. One of them doesn't: in a
// series, one is often as long as the next one is wide. Nor do those of a square one, which are the same either way.
bool MayLieSo(const Part& part, const Part& other, const Part& turned, const Turn& turn) {
  const int same = part.CountSameLengths(turned), sameAsItLay = part.CountSameLengths(other);
  return same >= sameAsItLay + (turn.KeepsAxes() ? 0 : 2);
}

}  // namespace

std::optional<Pose> FindPose(const std::vector<Member>& first, const std::vector<Member>& second, double limit) {
  // What only one of them has tells nothing, so that the one that has less is asked.
  if (second.size() < first.size()) {
    std::optional<Pose> pose = FindPose(second, first, limit);
    if (pose) pose->turn = pose->turn.Inverse();
    return pose;
  }
  const Part part(first), other(second);
  Distance least{limit, 0};
  const auto miss = [&](const Part& turned) {
    return std::min(MissPart(part, turned, least.fromEnds), MissPart(turned, part, least.fromEnds));
  };
  const Distance missed = miss(other);
  least = std::min(least, missed);
  Part best = other;
  QORMath3x3Matrix matrix;
  bool isLeftHand = false;
  for (const Turn& turn : missed == Distance() ? std::vector<Turn>() : ListTurns()) {
    const Part turned = other.Return(turn);
    if (!MayLieSo(part, other, turned, turn)) continue;
    const Distance missedTurned = miss(turned);
    if (missedTurned >= least) continue;
    least = missedTurned;
    best = turned;
    matrix = turn.GetMatrix();
    isLeftHand = turn.IsLeftHand();
  }
  if (least.fromEnds >= limit) return {};
  // A left hand may have been made in the same order as the right one, so that its sizes have to tell, too.
  if (!Votes(part, other, best).AreForTurned(isLeftHand)) {
    best = other;
    matrix = {};
  }
  const double all = std::max(MissPart(part, best), MissPart(best, part)).fromEnds;
  return all < limit ? std::optional(Pose{matrix, all}) : std::nullopt;
}

QORMath3x3Matrix FindTurnOfEdited(const std::vector<Member>& first, const std::vector<Member>& second) {
  const Part part(first), other(second);
  std::vector<double> asItLay;
  for (std::size_t i = 0; i < part.features.size(); i += GetStep(part.features))
    asItLay.push_back(MissEdited(part, part.features[i], other));
  // Clearly nearer, and not by one feature alone: that has rather moved to the other side. So have hinges and lock of a
  // gate whose stiles stay at theirs.
  double least = std::accumulate(asItLay.begin(), asItLay.end(), -near) / 2;
  constexpr int few = 2, clearly = 4;
  QORMath3x3Matrix matrix;
  for (const Turn& turn : least > 0 ? ListTurns() : std::vector<Turn>()) {
    const Part turned = other.Return(turn);
    if (!MayLieSo(part, other, turned, turn)) continue;
    double missed = 0;
    int nearer = 0, stayed = 0;
    for (std::size_t i = 0; i < asItLay.size(); ++i) {
      const double ofOne = MissEdited(part, part.features[i * GetStep(part.features)], turned);
      missed += ofOne;
      nearer += (ofOne < asItLay[i] - near) - (asItLay[i] < ofOne - near);
      stayed += clearly * asItLay[i] < ofOne - near;
    }
    if (missed >= least || nearer < few || stayed >= few) continue;
    least = missed - near;
    matrix = turn.GetMatrix();
  }
  return matrix;
}

}  // namespace revisions
