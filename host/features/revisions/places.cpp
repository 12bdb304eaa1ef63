#include <algorithm>
#include <array>
#include <iterator>

#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

bool HavePlaces(const Families& families) {
  const Member &body = families.first[0], &bodyThere = families.second[0];
  const auto isThere = [&](const Member& one, const Member& there) {
    const bool mayBeOne = one.twin ? one.twin == &there : MayBeOne(one, there);
    return mayBeOne && (families.HasStayed(one, there) || HaveMuchInCommon(one, there) || IsExchangedThere(one, there));
  };
  return std::ranges::any_of(families.second, [&](const Member& there) { return isThere(body, there); }) ||
         std::ranges::any_of(families.first, [&](const Member& one) { return isThere(one, bodyThere); }) ||
         IsRedrawn(body, bodyThere);
}

// Each feature and the one that has the same share of the other part, all corners of it, if that lies so. Empty: not
// all have kept theirs, or the part hasn't grown alike in two directions. Its thickness may have stayed.
static Couples FindInProportion(Families& families, const QORMath3x3Matrix& turn) {
  const QORMath3x3Matrix back = FindAxes(families.first, families.second, turn).Inverse(),
                         backThere = back * turn.Inverse();
  Box whole, wholeThere;
  whole.Add(families.first[0].look->spots, back);
  wholeThere.Add(families.second[0].look->spots, backThere);
  std::array<double, 3> growth;
  for (const int i : {0, 1, 2}) growth[i] = wholeThere[i].GetLength() / whole[i].GetLength();
  std::ranges::sort(growth);
  if (IsSame(growth[1], 1) || (!IsSame(growth[1], growth[0]) && !IsSame(growth[1], growth[2]))) return {};
  const auto keepsShare = [&](const QORFeatureLook::Spot& spot, const QORFeatureLook::Spot& there) {
    const QORFeatureLook::Spot own = TurnSpot(spot, back), other = TurnSpot(there, backThere);
    return std::ranges::all_of(std::array{0, 1, 2}, [&](int i) {
      return whole[i].MissShare(own[i] - whole[i].low, wholeThere[i], other[i] - wholeThere[i].low) < near;
    });
  };
  const auto isThere = [&](const Member& one, const Member& there) {
    return one.look && there.look && one.look->spots.size() == there.look->spots.size() &&
           std::ranges::all_of(one.look->spots, [&](const QORFeatureLook::Spot& spot) {
             return std::ranges::any_of(there.look->spots, [&](const auto& other) { return keepsShare(spot, other); });
           });
  };
  for (const Member& each : families.first)  // the first one that isn't there saves comparing all others
    if (std::ranges::none_of(families.second, [&](const Member& there) { return isThere(each, there); })) return {};
  const Couples pairs = families.FindPairs(isThere);
  return pairs.size() == families.first.size() ? pairs : Couples();
}

bool PairInProportion(Families& families) {
  if (!families.HaveBodies() || IsRound(families.first[0]) || families.first.size() != families.second.size())
    return false;
  const QORMath3x3Matrix found = families.turn, axes = FindAxes(families.first, families.second, found);
  for (const double x : {1, -1})
    for (const double y : {1, -1})
      for (const double z : {1, -1}) {
        const QORMath3x3Matrix turn = found * TurnAlong(axes, QORMath3x3Matrix({x, 0, 0}, {0, y, 0}, {0, 0, z}));
        const Couples pairs = FindInProportion(families, turn);
        if (pairs.empty()) continue;
        families.turn = turn;
        for (const Couple& each : pairs) Join(each);
        return true;
      }
  return false;
}

// Several of them, such as the cuts of a key that has got one more: their middles have moved along one axis, if at all.
// Equal ones between them would rather tell of another pitch.
static bool HaveGrownAcrossTheirRow(const Couples& pairs) {
  constexpr std::size_t few = 2;
  constexpr auto isAsItWas = [](const Couple& each) { return AreOfOneSize(*each.first, *each.second); };
  const auto haveGrownAlong = [&](const QORMathVector& axis) {
    return std::ranges::all_of(pairs, [&](const Couple& each) {
      return !each.first->look->outline.empty() && Cross(GetWay(*each.first, *each.second), axis).Norm() < near;
    });
  };
  return pairs.size() > few && !std::ranges::all_of(pairs, isAsItWas) &&
         (haveGrownAlong({1, 0, 0}) || haveGrownAlong({0, 1, 0}) || haveGrownAlong({0, 0, 1}));
}

void PairInTheirPlaces(Families& families) {
  Couples found =
      families.FindPairs([](const Member& a, const Member& b) { return !a.IsComponent() && HasPlaceOf(a, b); });
  while (!found.empty()) {
    const Member& first = *found.begin()->first;
    const auto isOfItsType = [&](const Couple& pair) { return AreOfOneType(*pair.first, first); };
    const auto isLeft = [&](const Member& each) { return !each.twin && AreOfOneType(each, first); };
    Couples pairs;
    std::ranges::copy_if(found, std::inserter(pairs, pairs.end()), isOfItsType);
    std::erase_if(found, isOfItsType);
    const auto [fewer, more] =
        std::minmax({std::ranges::count_if(families.first, isLeft), std::ranges::count_if(families.second, isLeft)});
    if (std::ssize(pairs) == more || (std::ssize(pairs) == fewer && HaveGrownAcrossTheirRow(pairs)))
      for (const Couple& each : pairs) Join(each);
  }
}

void PairByPlace(Families& families, const Aside& aside) {
  const auto pair = [&](const Likeness& areAlike, bool areLikely = false) {
    for (const Couple& each : families.FindPairs(areAlike, aside)) Join(each, areLikely && each.first->IsComponent());
  };
  pair([&](const Member& a, const Member& b) { return families.HasStayed(a, b); });
  if (families.IsShifted()) return;
  pair(HaveMuchInCommon, true);  // components may be new ones that show the same part
  // Several that were drawn in the axes of their assembly all have the same place.
  const auto isAlone = [](const Member& each, const std::vector<Member>& members) {
    return std::ranges::count_if(members, [&](const Member& other) { return IsExchangedThere(each, other); }) == 1;
  };
  pair(
      [&](const Member& a, const Member& b) {
        return IsExchangedThere(a, b) && isAlone(a, families.first) && isAlone(b, families.second);
      },
      true);
  // What is as large as it was, but above or below, is rather the next one, as on a stair with narrower treads.
  pair([&](const Member& a, const Member& b) {
    return IsResizedInLine(a, b) && (!AreOfOneSize(a, b) || families.IsThere(a, b));
  });
}

}  // namespace revisions
