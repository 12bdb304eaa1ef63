#include <algorithm>
#include <limits>
#include <map>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

bool IsMissing(const Member& copy) { return copy.look->place.empty(); }

using Copies = std::map<std::string, Member*>;  // by the places of their originals

// One that its assembly lacks now may come back, but no other one takes its place.
void PairCopy(Member& copy, const QORUnicodeString& home, const Copies& others) {
  QORDocument *const own = QORDocument::Find(copy.look->home), *const there = QORDocument::Find(home);
  const QORBaseUnknown_var original = own ? own->FindFeature(copy.look->original) : nullptr;
  const QORFeature* const feature = QORFeature::Of(original);
  if (copy.twin || !feature || !there) return;
  const QORFeature* const certain = QORRevisions::FindCounterpart(*feature, *there, true);
  const QORFeature* const counterpart = certain ? certain : QORRevisions::FindCounterpart(*feature, *there);
  const auto other =
      counterpart ? others.find(counterpart->GetContainer()->GetPlace(counterpart->GetNumber())) : others.end();
  if (other == others.end() || other->second->twin) return;
  if (!certain && (IsMissing(copy) || IsMissing(*other->second))) return;
  Join({&copy, other->second}, !certain);
}

// The components that are left, and what stands for each of them in other revisions.
using FormersOfMembers = std::map<const Member*, std::vector<Member>>;
FormersOfMembers ListLeft(const std::vector<Member>& members, const Formers& listFormers) {
  FormersOfMembers left;
  for (const Member& each : members)
    if (!each.twin && each.IsComponent()) left[&each] = listFormers(*each.feature);
  return left;
}

// In the revision that has fewer of them.
std::ptrdiff_t CountLeft(const Families& families) {
  const auto isLeft = [](const Member& each) { return !each.twin && each.IsComponent(); };
  return std::min(std::ranges::count_if(families.first, isLeft), std::ranges::count_if(families.second, isLeft));
}

// To the next one that shows the same part.
double GetRoom(const Member& member, const std::vector<Member>& members) {
  double room = std::numeric_limits<double>::max();
  for (const Member& each : members)
    if (&each != &member && ShowOnePart(each, member)) room = std::min(room, GetDistance(each, member));
  return room;
}

}  // namespace

bool AreCopies(const Families& families) {
  const auto isCopy = [](const Member& each) { return each.look && !each.look->original.empty(); };
  return std::ranges::all_of(families.first, isCopy) && std::ranges::all_of(families.second, isCopy);
}

void PairCopies(Families& families) {
  std::map<QORUnicodeString, Copies> others;  // by the documents of their originals
  for (Member& each : families.second) others[each.look->home][each.look->original] = &each;
  for (const bool isMissing : {false, true})
    for (Member& each : families.first)
      if (IsMissing(each) == isMissing)
        for (const auto& [home, copies] : others) PairCopy(each, home, copies);
}

void PairReturned(Families& families, const Formers& listFormers) {
  constexpr int few = 2;
  if (CountLeft(families) < few) return;
  const FormersOfMembers own = ListLeft(families.first, listFormers), others = ListLeft(families.second, listFormers);
  const Couples pairs = families.FindPairs([&](const Member& a, const Member& b) {
    return a.IsComponent() && b.IsComponent() &&
           (std::ranges::any_of(own.at(&a), [&](const Member& former) { return HasPlaceOf(former, b); }) ||
            std::ranges::any_of(others.at(&b), [&](const Member& former) { return HasPlaceOf(a, former); }));
  });
  if (pairs.size() == own.size() && pairs.size() == others.size())
    for (const Couple& pair : pairs) Join(pair, true);
}

void PairAlongAxes(Families& families) {
  for (const int axis : {0, 1, 2}) {
    const auto areInLine = [axis](const Member& a, const Member& b) { return AreInLineAlong(axis, a, b); };
    const Couples pairs = families.FindPairs(areInLine);
    if (pairs.size() > 1) families.JoinMoved(pairs);  // one alone may be new
  }
}

void PairNearby(Families& families) {
  if (families.IsTurned()) return;
  std::map<const Member*, double> rooms;
  for (const std::vector<Member>* const members : {&families.first, &families.second})
    for (const Member& each : *members)
      if (!each.twin && each.IsComponent()) rooms[&each] = GetRoom(each, *members);
  const Couples pairs = families.FindPairs([&](const Member& a, const Member& b) {
    return ShowOnePart(a, b) && AreDrawnOneWay(a, b) && 2 * GetDistance(a, b) < std::min(rooms[&a], rooms[&b]);
  });
  // In a row that has got another pitch, the next one is nearer from somewhere on, as if it had moved the other way.
  const auto haveMovedTogether = [&](const Couple& one, const Couple& other) {
    const QORMathVector difference = GetWay(*one.first, *one.second) - GetWay(*other.first, *other.second);
    return !ShowOnePart(*one.first, *other.first) ||
           2 * difference.Norm() < std::min(rooms[one.first], rooms[one.second]);
  };
  const auto hasMovedWithAll = [&](const Couple& pair) {
    return std::ranges::all_of(pairs, [&](const Couple& other) { return haveMovedTogether(pair, other); });
  };
  constexpr int few = 2;
  if (std::ssize(pairs) > few && std::ssize(pairs) == CountLeft(families) &&
      std::ranges::all_of(pairs, hasMovedWithAll))
    families.JoinMoved(pairs);
}

}  // namespace revisions
