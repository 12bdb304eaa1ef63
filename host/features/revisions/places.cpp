#include <algorithm>
#include <array>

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

void PairInProportion(Families& families) {
  const Member &body = families.first[0], &bodyThere = families.second[0];
  const std::size_t count = families.first.size();
  if (!families.HaveBodies() || IsRound(body) || families.second.size() != count) return;
  const QORMath3x3Matrix back = FindAxes(families.first, families.second, families.turn).Inverse(),
                         backThere = back * families.turn.Inverse();
  const auto find = [](const Member& member, const QORMath3x3Matrix& turn) {
    Box box;
    if (member.look) box.Add(member.look->spots, turn);
    return box;
  };
  const Box whole = find(body, back), wholeThere = find(bodyThere, backThere);
  std::array<double, 3> growth;  // along each axis; the thickness may have stayed
  for (const int i : {0, 1, 2}) growth[i] = wholeThere[i].GetLength() / whole[i].GetLength();
  std::ranges::sort(growth);
  if (IsSame(growth[1], 1) || (!IsSame(growth[1], growth[0]) && !IsSame(growth[1], growth[2]))) return;
  const Couples pairs = families.FindPairs([&](const Member& one, const Member& there) {
    const Box own = find(one, back), other = find(there, backThere);
    return std::ranges::all_of(std::array{0, 1, 2}, [&](int i) {
      const auto keepsShare = [&](double place, double placeThere) {
        return whole[i].MissShare(place - whole[i].low, wholeThere[i], placeThere - wholeThere[i].low) < near;
      };
      return keepsShare(own[i].low, other[i].low) && keepsShare(own[i].high, other[i].high);
    });
  });
  if (pairs.size() == count)
    for (const Couple& each : pairs) Join(each);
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
