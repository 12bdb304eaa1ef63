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
  const auto pair = [&](const Likeness& areAlike) {
    for (const Couple& each : families.FindPairs(areAlike, aside)) Join(each);
  };
  // Of components these may be new ones: they stand elsewhere, or show something else. Where a row has moved on
  // by one, its first one isn't the new one at its end.
  const auto pairLikely = [&](const Likeness& areAlike) {
    const Couples settled = families.ListTwins();
    const bool haveKeptNumbers = families.HaveKeptNumbers(families.first[0]);
    for (const Couple& each : families.FindPairs(areAlike, aside))
      if (!each.first->IsComponent())
        Join(each);
      else if ((haveKeptNumbers && each.first->GetNumber() == each.second->GetNumber()) ||
               !families.HasPassedAny(each, settled))
        Join(each, true);
  };
  pair(StandAtOnePlace);
  pairLikely(HaveMuchInCommon);
  // What is as large as it was, but above or below, is rather the next one, as on a stair with narrower treads.
  pair([&](const Member& a, const Member& b) {
    return IsResizedInLine(a, b) && (!AreOfOneSize(a, b) || families.IsThere(a, b));
  });
}

}  // namespace revisions
