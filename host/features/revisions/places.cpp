#include <algorithm>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// Of several at one place, as a hole and its wider start, one may have got the size that another one had. So their
// sizes tell them apart only where all of them are the same.
void PairBySize(Families& families, Likeness areAtOnePlace, Likeness areOfOneSize, const Aside& aside) {
  Couples equal = families.FindPairs(
      [&](const Member& a, const Member& b) { return areAtOnePlace(a, b) && areOfOneSize(a, b); }, aside);
  Aside settled;
  for (const auto& [one, other] : equal) settled.insert({one, other});
  const auto areAllEqual = [&](const Member& at, const std::vector<Member>& members) {
    return std::ranges::all_of(members, [&](const Member& each) {
      return each.twin || !MayBeOne(at, each) || !areAtOnePlace(at, each) || settled.contains(&each);
    });
  };
  std::erase_if(equal, [&](const Couple& pair) {
    return !areAllEqual(*pair.first, families.first) || !areAllEqual(*pair.first, families.second);
  });
  for (const Couple& pair : equal) Join(pair);
}

}  // namespace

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
  PairBySize(families, AreInLine, AreAsWide, aside);
  PairAtEnds(families, aside);
  pair(StandAtOnePlace);
  PairBySize(families, StandAtOnePlace, AreOfOneSize, aside);
  pair(IsNextVersionThere);
  pairLikely(HaveMuchInCommon);
  pair(IsResizedInLine);
  // All others are added to what comes first, so nothing else takes its place when it is drawn anew.
  Member &one = families.first[0], &other = families.second[0];
  if (!one.twin && !other.twin && MayBeOne(one, other) && IsRedrawn(one, other)) Join({&one, &other});
  pairLikely(IsExchangedThere);
}

}  // namespace revisions
