#include "host/features/revisions/turn.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <string>

#include "host/features/revisions/changes.h"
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
  std::vector<Spot> spots = {};
};

// All that shows where it is.
struct Part {
  explicit Part(const std::vector<Member>& members, const QORMath3x3Matrix& axes = {},
                const QORMathVector& origin = {}) {
    const QORMath3x3Matrix back = axes.Inverse();
    for (const Member& each : members) {
      if (!each.look || each.look->spots.empty()) continue;
      std::vector<Spot>& spots = features.emplace_back(&each).spots;
      for (const Spot& spot : each.look->spots)
        spots.push_back(TurnSpot({spot[0] - origin.x, spot[1] - origin.y, spot[2] - origin.z, spot[3]}, back));
    }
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
    const double wider = 2 * std::abs(spot[3] - there[3]);  // in diameter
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

// To where the other one stands, which is as wide there.
bool IsTakenTo(const QORMathTransformation& motion, const Member& member, const Member& other) {
  const QORFeatureLook &look = *member.look, &there = *other.look;
  const auto isSpotThere = [&](const Spot& spot) {
    const QORMathPoint place = motion * QORMathPoint(spot.data());
    return std::ranges::any_of(there.spots, [&](const Spot& each) {
      return place.DistanceTo(QORMathPoint(each.data())) < near && std::abs(spot[3] - each[3]) < near;
    });
  };
  const auto isDirectionThere = [&](std::size_t i) {
    return (motion * QORMathVector(&look.place[i]) - QORMathVector(&there.place[i])).Norm() < near;
  };
  if (!std::ranges::equal(look.sizes, there.sizes, IsSame) || !std::ranges::all_of(look.spots, isSpotThere))
    return false;
  constexpr std::size_t origin = 3;
  const std::size_t end = look.hasSides ? std::min(look.place.size(), there.place.size()) : 0;
  for (std::size_t i = origin; i + origin <= end; i += origin)
    if (!isDirectionThere(i)) return false;
  return true;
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

// How far its spots are from the nearest ones that any of those has in the other part, if it is of its kind.
Distance MissFeature(const Part& part, const Feature& feature, const Part& other, std::span<const Feature> features,
                     double limit = unlimited) {
  std::vector<const Spot*> spots;
  for (const Feature& there : features)
    if (AreOfOneKind(*feature.member, *there.member))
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
Distance MissFeature(const Part& part, const Feature& feature, const Part& other, double limit = unlimited) {
  return MissFeature(part, feature, other, other.features, limit);
}

// Of all features. It stops once that is more than the limit.
Distance MissPart(const Part& part, const Part& other, double limit = unlimited) {
  Distance sum;
  for (std::size_t i = 0; i < part.features.size() && sum.fromEnds < limit + near; i += GetStep(part.features))
    sum += MissFeature(part, part.features[i], other, limit + near - sum.fromEnds);
  return {near * std::round(sum.fromEnds / near), near * std::round(sum.asDrawn / near)};
}

std::size_t CountAsked(const Part& part) { return (part.features.size() - 1) / GetStep(part.features) + 1; }

// Of those that are asked. Exactly, as seen from the ends of their parts.
std::size_t CountFeaturesThere(const Part& part, const Part& other) {
  std::size_t count = 0;
  for (std::size_t i = 0; i < part.features.size(); i += GetStep(part.features))
    count += MissFeature(part, part.features[i], other, near).fromEnds < near;
  return count;
}

// Whatever has become of its features, a part lies on its side only where its lengths say so. One of them doesn't
// alone: in a series, one is often as long as the next one is wide. But it does where most features are there only
// then. Nor do those of a square one, which are the same either way.
bool MayLieSo(const Part& part, const Part& other, const Part& turned, const Turn& turn) {
  const int more = part.CountSameLengths(turned) - part.CountSameLengths(other);
  if (turn.KeepsAxes() || more != 1) return more >= (turn.KeepsAxes() ? 0 : 2);
  return 2 * CountFeaturesThere(part, turned) > CountAsked(part) + 2 * CountFeaturesThere(part, other);
}

// Whether anything of its kind is there along the axes that run the other way, wherever along the others.
bool IsOnOtherSide(const Part& part, const Feature& feature, const Part& turned) {
  Box own;
  own.Add(feature.spots);
  return std::ranges::any_of(turned.features, [&](const Feature& there) {
    Box its;
    its.Add(there.spots);
    bool isThere = AreOfOneKind(*feature.member, *there.member);
    for (int i : {0, 1, 2})
      isThere &=
          !turned.isTurned[i] || part.reach[i].Miss(own[i].GetMiddle(), turned.reach[i], its[i].GetMiddle()) < near;
    return isThere;
  });
}

// One motion has taken each of them to where one of its type stands now, perhaps round the axis of what bears them.
bool HaveMovedTogether(const std::vector<const Member*>& members, const Part& part, const Part& other) {
  const auto takesAll = [&](const QORMathTransformation& motion) {
    return std::ranges::all_of(members, [&](const Member* each) {
      return std::ranges::any_of(other.features, [&](const Feature& there) {
        return AreOfOneType(*each, *there.member) && Takes(motion, *each, *there.member);
      });
    });
  };
  return std::ranges::any_of(other.features, [&](const Feature& place) {
    const std::optional<QORMathTransformation> round =
        FindMotionRound(*part.features[0].member, *other.features[0].member, *members[0], *place.member);
    return takesAll(FindMotion(*members[0], *place.member)) || (round && takesAll(*round));
  });
}

// Several components have moved together, such as the arms of a lamp round its column, while all others stand as they
// did, perhaps in their next version. What only one revision has doesn't count.
bool HasOnlyAGroupMoved(const Part& part, const Part& other) {
  std::vector<const Member*> moved;
  for (const Feature& each : part.features) {
    const auto isLike = [&](const auto& areAlike) {
      return std::ranges::any_of(other.features,
                                 [&](const Feature& there) { return areAlike(*each.member, *there.member); });
    };
    if (isLike(ShowOnePart) && !isLike(IsNextVersionThere)) moved.push_back(each.member);
  }
  return moved.size() > 1 && moved.size() < part.features.size() && HaveMovedTogether(moved, part, other);
}

// A single feature, or a row, has rather moved on the body that bears it than turned with that, unless it has gone
// exactly to the other side.
bool HasOnlyARowMoved(const Part& part, const Part& other, const Part& turned) {
  std::vector<const Member*> nearer;
  for (const Feature& each : part.features) {
    if (MissFeature(part, each, turned).fromEnds >= MissFeature(part, each, other).fromEnds - near) continue;
    if (IsOnOtherSide(part, each, turned)) return false;
    nearer.push_back(each.member);
  }
  return !nearer.empty() && nearer[0] != part.features[0].member && HaveMovedTogether(nearer, part, other);
}

}  // namespace

bool IsPartOf(std::span<const Member> members, std::span<const Member> others, const QORMathTransformation& motion) {
  const auto isThere = [&](const Member& member, const Member& other) {
    return other.look && AreOfOneKind(member, other) && IsTakenTo(motion, member, other);
  };
  const auto hasPlace = [](const Member& each) { return each.look && !each.look->spots.empty(); };
  return std::ranges::any_of(members, hasPlace) && std::ranges::all_of(members, [&](const Member& each) {
           return !hasPlace(each) ||
                  std::ranges::any_of(others, [&](const Member& other) { return isThere(each, other); });
         });
}

std::optional<Pose> FindPose(const std::vector<Member>& first, const std::vector<Member>& second, double limit) {
  // What only one of them has tells nothing, so that the one that has less is asked.
  if (second.size() < first.size()) {
    std::optional<Pose> pose = FindPose(second, first, limit);
    if (pose) pose->turn = pose->turn.Inverse();
    return pose;
  }
  const QORMath3x3Matrix axes = FindAxes(first, second);
  const Part part(first, axes), other(second, axes);
  Distance least{limit, 0};
  const auto miss = [&](const Part& turned) {
    return std::min(MissPart(part, turned, least.fromEnds), MissPart(turned, part, least.fromEnds));
  };
  const Distance missed = miss(other);
  least = std::min(least, missed);
  Part best = other;
  QORMath3x3Matrix matrix;
  for (const Turn& turn : missed == Distance() ? std::vector<Turn>() : ListTurns()) {
    const Part turned = other.Return(turn);
    const Distance missedTurned = miss(turned);
    if (missedTurned >= least || !MayLieSo(part, other, turned, turn)) continue;
    least = missedTurned;
    best = turned;
    matrix = turn.GetMatrix();
  }
  if (least.fromEnds >= limit) return {};
  if (!matrix.IsIdentity() && (HasOnlyAGroupMoved(part, other) || HasOnlyARowMoved(part, other, best))) {
    best = other;
    matrix = {};
  }
  const double all = std::max(MissPart(part, best), MissPart(best, part)).fromEnds;
  return all < limit ? std::optional(Pose{TurnAlong(axes, matrix), all}) : std::nullopt;
}

bool HaveNamesakesStayed(const std::vector<Member>& first, const std::vector<Member>& second,
                         const QORMath3x3Matrix& turn) {
  const QORMath3x3Matrix axes = FindAxes(first, second, turn);
  const Part part(first, axes), other(second, axes), turned(second, turn * axes);
  if (part.features.empty()) return false;
  const bool isNearlyAllThere = 4 * CountFeaturesThere(part, turned) > 3 * CountAsked(part);
  if (isNearlyAllThere) return false;
  int stayed = 0, gone = 0;
  for (const Feature& each : part.features) {
    const auto getNumber = [](const Feature& feature) { return feature.member->GetNumber(); };
    const auto namesake = std::ranges::find(other.features, getNumber(each), getNumber);
    if (namesake == other.features.end()) continue;
    const std::size_t place = namesake - other.features.begin();
    const auto miss = [&](const Part& there) {
      return MissFeature(part, each, there, std::span(&there.features[place], 1)).fromEnds;
    };
    const double asDrawn = miss(other), asTurned = miss(turned);
    stayed += asDrawn < asTurned - near;
    gone += asTurned < asDrawn - near;
  }
  constexpr int clearly = 4;
  return stayed > clearly * gone;
}

bool HasBodyTurned(const std::vector<Member>& first, const std::vector<Member>& second, const QORMath3x3Matrix& turn) {
  const QORMath3x3Matrix axes = FindAxes(first, second, turn);
  const Part part(first, axes);
  const auto isThere = [&part](const Part& there) {
    return !part.features.empty() && !there.features.empty() &&
           MissFeature(part, part.features[0], there, std::span(&there.features[0], 1)).fromEnds < near;
  };
  return !isThere(Part(second, axes)) && isThere(Part(second, turn * axes));
}

namespace {

// A letter for the way in which each side of a pad goes along the axes, as it was drawn.
std::string DescribeSides(const Member& body, const QORMath3x3Matrix& turn, bool isBackwards) {
  constexpr std::size_t ends = 2;  // of the pad: each corner is there at both
  std::vector<QORMathPoint> corners;
  for (std::size_t i = 0; i < body.look->spots.size(); i += ends) corners.emplace_back(body.look->spots[i].data());
  if (isBackwards) std::ranges::reverse(corners);
  std::string sides;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const QORMathVector way = turn * (corners[(i + 1) % corners.size()] - corners[i]);
    char letter = 'a';
    for (const double along : {way.x, way.y, way.z})
      letter = static_cast<char>(3 * (letter - 'a') + 'a' + (along > near) + 2 * (along < -near));
    sides += letter;
  }
  return sides;
}

bool RunAlike(const Member& body, const Member& bodyThere, const QORMath3x3Matrix& turn) {
  const std::string sides = DescribeSides(body, turn, false);
  return std::ranges::any_of(std::array{false, true}, [&](bool isBackwards) {
    const std::string there = DescribeSides(bodyThere, {}, isBackwards);
    return there.size() == sides.size() && (there + there).find(sides) != std::string::npos;
  });
}

}  // namespace

bool HasOutlineTurned(const Member& body, const Member& bodyThere, const QORMath3x3Matrix& turn) {
  if (!body.look || !bodyThere.look || body.look->outline.empty()) return false;
  return !RunAlike(body, bodyThere, {}) && RunAlike(body, bodyThere, turn);
}

std::partial_ordering CompareInPlace(const std::vector<Member>& first, const std::vector<Member>& second,
                                     const QORMathTransformation& motion, const QORMath3x3Matrix& turn) {
  const QORMath3x3Matrix axes = FindAxes(first, second, turn);
  const Part part(first, axes);
  if (part.features.empty()) return std::partial_ordering::unordered;
  const auto miss = [&part](const Part& other) { return std::min(MissPart(part, other), MissPart(other, part)); };
  return miss(Part(second, motion.GetMatrix() * axes, motion.GetVector())) <=> miss(Part(second, turn * axes));
}

namespace {

// Of features that are the same ones in both revisions, if the other part lies so.
struct Places {
  std::vector<double> prices;
  bool haveGoneWithEnds = true;  // of the part, all of them
};
Places FindPlaces(Families& families, const QORMath3x3Matrix& turn) {
  families.turn = turn;
  const Changes changes(families);
  Places places;
  for (std::size_t i = 0; i < families.first.size(); ++i) {
    places.prices.push_back(changes.GetPriceOfPlace(families.first[i], families.second[i]));
    places.haveGoneWithEnds &= changes.HasGoneWithEnds(families.first[i], families.second[i]);
  }
  return places;
}

// How much cheaper a turn makes it, by those that are clearly nearer then. What has gone one way alone doesn't count: a
// hole or a row of them has rather moved to the other side, and so have hinges and lock of a gate whose stiles stay.
double GetSaved(const Families& families, const std::vector<double>& asItLay, const std::vector<double>& turned) {
  std::vector<double> saved;
  for (std::size_t i = 0; i < turned.size(); ++i)
    saved.push_back(asItLay[i] / 2 - std::max(0.0, turned[i] - Changes::movedWithEnd));
  double all = 0, together = 0;
  for (std::size_t i = 0; i < saved.size(); ++i) {
    all += saved[i] * (saved[i] > 0 ? 1 : 2);
    const QORMathTransformation motion = FindMotion(families.first[i], families.second[i]);
    double withIt = 0;
    for (std::size_t j = 0; j < saved.size(); ++j)
      if (Takes(motion, families.first[j], families.second[j])) withIt += std::max(0.0, saved[j]);
    together = std::max(together, withIt);
  }
  return all - together;
}

}  // namespace

QORMath3x3Matrix FindTurnOfEdited(const std::vector<Member>& first, const std::vector<Member>& second) {
  if (first.empty()) return {};
  Families families;
  for (std::size_t i = 0; i < first.size(); i += GetStep(first)) {
    families.first.push_back(first[i]);
    families.second.push_back(second[i]);
  }
  const std::vector<double> asItLay = FindPlaces(families, {}).prices;
  const QORMath3x3Matrix axes = FindAxes(first, second);
  const Part part(first, axes), other(second, axes);
  double most = 0.1;  // less may be chance
  QORMath3x3Matrix matrix;
  for (const Turn& turn : std::ranges::max(asItLay) > 0 ? ListTurns() : std::vector<Turn>()) {
    if (!MayLieSo(part, other, other.Return(turn), turn)) continue;
    const QORMath3x3Matrix wanted = TurnAlong(axes, turn.GetMatrix());
    const auto [prices, haveGoneWithEnds] = FindPlaces(families, wanted);
    double saved = GetSaved(families, asItLay, prices);
    // The body tells it, too, if all that it bears has gone there: by its corners, or in another size by its outline.
    if (haveGoneWithEnds && (HasBodyTurned(first, second, wanted) || HasOutlineTurned(first[0], second[0], wanted)))
      saved += Changes::gone;
    if (saved <= most) continue;
    most = saved + near;
    matrix = wanted;
  }
  return matrix;
}

}  // namespace revisions
