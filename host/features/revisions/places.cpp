#include <algorithm>

#include "host/features/revisions/rules.h"

namespace revisions {

bool HavePlaces(const Families& families) {
  const Member &one = families.first[0], &other = families.second[0];
  const auto hasItsPlace = [](const Member& each, const std::vector<Member>& others) {
    return std::ranges::any_of(others, [&](const Member& there) {
      const bool mayBeOne = each.twin ? each.twin == &there : MayBeOne(each, there);
      return mayBeOne &&
             (StandAtOnePlace(each, there) || HaveMuchInCommon(each, there) || IsExchangedThere(each, there));
    });
  };
  return hasItsPlace(one, families.second) || hasItsPlace(other, families.first) || IsRedrawn(one, other);
}

void PairByPlace(Families& families, const Aside& aside) {
  const auto pair = [&](const Likeness& areAlike, bool areLikely = false) {
    for (const Couple& each : families.FindPairs(areAlike, aside)) Join(each, areLikely && each.first->IsComponent());
  };
  pair(StandAtOnePlace);
  pair(HaveMuchInCommon, true);  // components may be new ones that show the same part
  // What is as large as it was, but above or below, is rather the next one, as on a stair with narrower treads.
  pair([&](const Member& a, const Member& b) {
    return IsResizedInLine(a, b) && (!AreOfOneSize(a, b) || families.IsThere(a, b));
  });
}

}  // namespace revisions
