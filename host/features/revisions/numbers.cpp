#include <algorithm>
#include <limits>

#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// All are there, and none as it was: they were made alike, with other measures. Of one or two, that may be chance.
bool IsAnotherSize(const Families& families) {
  constexpr std::size_t few = 2;
  const auto isResized = [](const Member& each) {
    if (!each.twin || !each.look || each.IsComponent()) return false;
    const bool isAsItWas = StandAtOnePlace(each, *each.twin) && AreOfOneSize(each, *each.twin);
    return each.GetNumber() == each.twin->GetNumber() && !isAsItWas;
  };
  return families.first.size() > few && families.first.size() == families.second.size() &&
         std::ranges::all_of(families.first, isResized);
}

// Where there are more or fewer of those that may be taken for the two, the others may have moved up to fill the place.
// Not so where it is known what was deleted since the first feature was made, nor by those that come after a later one
// that is known.
bool HaveOthersStayed(const Families& families, const Couple& pair, const Likeness& areAlike) {
  if (!areAlike(*pair.first, *pair.second)) return false;
  int last = std::numeric_limits<int>::max(), lastThere = last;
  for (const Member& each : families.first)
    if (each.twin && each.GetNumber() > pair.first->GetNumber()) {
      last = each.GetNumber();
      lastThere = each.twin->GetNumber();
    }
  const auto listNumbers = [&](const std::vector<Member>& members, int end) {
    std::vector<int> numbers;
    for (const Member& each : members)
      if (!each.twin && each.GetNumber() < end && MayBeOne(each, *pair.first) && areAlike(each, *pair.first))
        numbers.push_back(each.GetNumber());
    std::ranges::sort(numbers);
    return numbers;
  };
  const std::vector<int> one = listNumbers(families.first, last), other = listNumbers(families.second, lastThere);
  const auto hasDeletedOthers = [&](const std::vector<Member>& members, const std::vector<int>& own,
                                    const std::vector<int>& all) {
    return std::ranges::includes(all, own) && std::ranges::all_of(all, [&](int number) {
             return std::ranges::binary_search(own, number) || HasLost(members, number, *pair.first);
           });
  };
  return hasDeletedOthers(families.first, one, other) || hasDeletedOthers(families.second, other, one);
}

// What was made before the two has kept its number, too: nothing else was made there since, nor left out.
bool HaveOthersKeptNumbers(const Families& families, const Couple& pair) {
  return std::ranges::none_of(families.first, [&](const Member& each) {
    if (each.GetNumber() >= pair.first->GetNumber()) return false;
    if (each.twin) return each.twin->GetNumber() != each.GetNumber();
    const auto there = std::ranges::find(families.second, each.GetNumber(), &Member::GetNumber);
    return there != families.second.end() && !AreOfOneType(each, *there);
  });
}

// Also where there are more or fewer of them, as in a size with one hole more, its place may tell the same as its
// number: it stands there as in the next size of the part, and no other one that is left does nearly so.
bool HasPlaceInNextSize(const Families& families, const Couple& pair) {
  if (!families.HaveBodies() || IsRound(families.first[0]) || families.IsTurned()) return false;
  if (!HaveMiddles(*pair.first, *pair.second) || !HaveOthersKeptNumbers(families, pair)) return false;
  Box body, bodyThere;
  body.Add(families.first[0].look->spots);
  bodyThere.Add(families.second[0].look->spots);
  const auto miss = [&](const Member& one, const Member& there) {
    double missed = 0;
    for (std::size_t i = 0; i < one.look->middle.size(); ++i)
      missed += body[i].Miss(one.look->middle[i], bodyThere[i], there.look->middle[i]);
    return missed;
  };
  constexpr double rounded = 1;  // the places in a range of sizes are rounded to whole millimetres
  const double nearly = 3 * miss(*pair.first, *pair.second) + rounded;
  const auto mayBeOne = [&](const Member& one, const Member& there) {
    return !one.twin && !there.twin && MayBeOne(one, there) && (!HaveMiddles(one, there) || miss(one, there) < nearly);
  };
  return std::ranges::count_if(families.first, [&](const Member& one) { return mayBeOne(one, *pair.second); }) == 1 &&
         std::ranges::count_if(families.second, [&](const Member& there) { return mayBeOne(*pair.first, there); }) == 1;
}

// Of one type: what has become of the order of its holes says nothing about the other features of a part, nor that of
// its beams about the posts of a rack.
void PairTypeByNumber(Families& families, Couples pairs) {
  if (std::ranges::any_of(pairs, [&](const Couple& pair) { return families.HasPassedAny(pair, pairs); })) return;
  std::erase_if(pairs, [&](const Couple& pair) {
    return !HaveOthersStayed(families, pair, AreOfOneSize) && !HaveOthersStayed(families, pair, MayBeOne) &&
           !HasPlaceInNextSize(families, pair);
  });
  families.JoinMoved(pairs);
}

}  // namespace

void PairByNumber(Families& families) {
  Couples left = families.FindPairs([](const Member& a, const Member& b) { return a.GetNumber() == b.GetNumber(); });
  while (!left.empty()) {
    const auto [one, other] = *left.begin();
    const auto isOfItsType = [&](const Couple& pair) {
      if (one->IsComponent()) return ShowOnePart(*pair.first, *one) || ShowOnePart(*pair.second, *other);
      return AreOfOneType(*pair.first, *one);
    };
    PairTypeByNumber(families, TakeOut(left, isOfItsType));
  }
  if (IsAnotherSize(families))
    for (Member& each : families.first) each.isLikely = false;
}

}  // namespace revisions
