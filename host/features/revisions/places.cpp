#include <algorithm>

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
