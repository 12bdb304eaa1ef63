#include <algorithm>
#include <array>
#include <limits>
#include <set>

#include "host/features/revisions/groups.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

Range GetReachAlong(const QORMathDirection& along, const Member& body) {
  const std::optional<QORMathLine> axis = FindAxis(body);
  const bool runsAlong = axis && axis->GetDirection().IsParallel(along);
  Range reach;
  for (const QORFeatureLook::Spot& spot : body.look->spots)
    for (const double side : {-spot[3], spot[3]})
      reach.Add(QORMathVector(spot.data()) * along + (runsAlong ? 0 : side));
  return reach;
}

// Whether the body goes on beyond their former and present places by more than that way.
bool HasRoomBeside(const Families& families, const Couples& moved, const QORMathVector& way) {
  const QORMathDirection along = way;
  const Range whole = GetReachAlong(along, families.first[0]);
  Range taken;
  for (const auto& [one, there] : moved) {
    taken.Add(QORMathVector(one->look->middle.data()) * along);
    taken.Add((QORMathVector(there->look->middle.data()) - families.shift) * along);
  }
  return std::max(taken.low - whole.low, whole.high - taken.high) > way.Norm();
}

// In the other revision, since it was begun: so others may as well have stayed.
bool WasAnyDeleted(const Families& families, const Members& equal, const Members& others) {
  const auto wasDeletedIn = [](const std::vector<Member>& members) {
    return [&members](const Member* each) { return HasLost(members, each->GetNumber(), *each); };
  };
  return std::ranges::any_of(equal, wasDeletedIn(families.second)) ||
         std::ranges::any_of(others, wasDeletedIn(families.first));
}

// Where all are still there. They have other numbers where something else was made before them, or not any more.
Couples FindInOrder(const Families& families, const Members& equal, const Members& others) {
  const bool haveNumbers = std::ranges::equal(equal, others, {}, &Member::GetNumber, &Member::GetNumber);
  Couples pairs;
  if (haveNumbers || (equal.size() == others.size() && !WasAnyDeleted(families, equal, others)))
    for (std::size_t i = 0; i < equal.size(); ++i) pairs.emplace(equal[i], others[i]);
  return pairs;
}

// In whatever order they were made, if all have gone as far as an end of their part, or its middle.
Couples FindGoneWithPart(const Families& families, const Members& equal, const Members& others) {
  const std::vector<std::size_t> places = MatchMovedTogether(equal, others);
  if (places.empty() || !HasPartGone(families, GetWay(*equal[0], *others[places[0]]) - families.shift)) return {};
  if (WasAnyDeleted(families, equal, others)) return {};
  Couples pairs;
  for (std::size_t i = 0; i < equal.size(); ++i) pairs.emplace(equal[i], others[places[i]]);
  return pairs;
}

// As far from their former or present places as they are apart.
bool IsAnyBeside(const Members& staying, const Couples& moved) {
  double pitch = std::numeric_limits<double>::max();
  for (const auto& [one, there] : moved)
    for (const auto& [other, itsPlace] : moved)
      if (one != other) pitch = std::min(pitch, GetDistance(*one, *other));
  return std::ranges::any_of(staying, [&](const Member* each) {
    const auto isPitchFrom = [&](const Member* other) { return IsSame(GetDistance(*each, *other), pitch); };
    return std::ranges::any_of(moved,
                               [&](const Couple& pair) { return isPitchFrom(pair.first) || isPitchFrom(pair.second); });
  });
}

// All of them have gone the same way, and some stand where others of them stood. Not so where the part has no room for
// more, or equal ones beside them are as far from them as they are apart: then their row or grid only lacks another one
// now.
bool HaveMovedOn(const Families& families, const Couples& moved, const QORMathVector& way, const Members& others) {
  // In a thicker part, all of them may begin higher.
  const auto hasPlaceOfAnother = [&](const Couple& pair) {
    const double height = pair.first->look->height, heightThere = pair.second->look->height;
    return std::ranges::any_of(moved, [&](const Couple& other) {
      if (other == pair) return false;
      if (pair.first->IsComponent()) return HasPlaceOf(*other.first, *pair.second);
      // In the middle of a wider tube, all of them lie a little aside.
      if (2 * GetDistance(*other.first, *pair.second) < GetDistance(*other.first, *pair.first)) return true;
      if (families.IsShifted()) return families.HasStayed(*other.first, *pair.second);
      const double former = other.first->look->height;
      return AreInLine(*other.first, *pair.second) && (IsSame(former, height) || IsSame(former, heightThere));
    });
  };
  if (std::ranges::none_of(moved, hasPlaceOfAnother)) return false;
  const QORMathVector wayInPart = way - families.shift;
  if (families.HaveBodies() && !HasPartGone(families, wayInPart) && !HasRoomBeside(families, moved, wayInPart))
    return false;
  return !IsAnyBeside(others, moved);
}

// Equal features that have moved by as much as they are apart, like the holes of a bracket. Each group may have gone
// its own way, like the inserts of a snowboard for both bindings.
Couples FindMovedOn(const Families& families, const Couples& equal) {
  Couples moved;
  for (const Couple& pair : equal) {
    const auto& [one, there] = pair;
    if (one->twin || there->twin) return {};
    if (!families.IsThere(*one, *there)) moved.insert(pair);
  }
  for (Couples left = moved; !left.empty();) {
    const QORMathVector way = GetWay(*left.begin()->first, *left.begin()->second);
    const Couples group = TakeOut(left, [&](const Couple& pair) {
      return Takes({{}, way}, *pair.first, *pair.second);
    });
    Members others;
    for (const Couple& pair : equal)
      if (!group.contains(pair)) others.push_back(pair.first);
    if (!HaveMovedOn(families, group, way, others)) return {};
  }
  return moved;
}

// Whether another revision had one where any of them stands now, which the first revision lacks: that is rather back.
bool IsAnyBack(const Couples& moved, const Formers& listFormers) {
  if (moved.empty()) return false;
  std::set<const QORFeature*> same;  // as these, in any revision
  for (const auto& [one, there] : moved) {
    same.insert(there->feature);
    for (const Member& former : listFormers(*one->feature)) same.insert(former.feature);
  }
  const auto wasInAnyPlace = [&](const QORVar<QORFeature>& each) {
    const Member member(each);
    const auto stoodThere = [&](const Couple& pair) { return StandAtOnePlace(member, *pair.second); };
    return !same.contains(each) && std::ranges::any_of(moved, stoodThere);
  };
  return std::ranges::any_of(listFormers(*moved.begin()->first->feature->GetFather()), [&](const Member& father) {
    const QORDocument::Reading reading(*father.feature->GetContainer()->GetDocument());
    return std::ranges::any_of(father.feature->GetParts(), wasInAnyPlace);
  });
}

}  // namespace

bool HasPartGone(const Families& families, const QORMathVector& way) {
  if (!families.HaveBodies() || way.Norm() < near) return false;
  const QORMathDirection along = way;
  const Range whole = GetReachAlong(along, families.first[0]), there = GetReachAlong(along, families.second[0]);
  const double begun = families.shift * along, low = there.low - whole.low - begun,
               high = there.high - whole.high - begun;
  return std::ranges::any_of(std::array{low, high, (low + high) / 2},
                             [&](double each) { return std::abs(each - way.Norm()) < near; });
}

Couples ListMovedOn(const Families& families, Members own, Members others) {
  Couples movedOn;
  while (!own.empty()) {
    Member* const first = own[0];
    // But for their depth, which a thicker part changes, or the version of a component.
    const auto isEqual = [first](const Member* each) {
      const bool areAlike = AreAsWide(*first, *each) || ShowOnePart(*first, *each);
      return each == first || (AreDrawnOneWay(*first, *each) && areAlike);
    };
    const Members equal = TakeOut(own, isEqual), equalThere = TakeOut(others, isEqual);
    Couples moved = FindMovedOn(families, FindInOrder(families, equal, equalThere));
    if (moved.empty()) moved = FindMovedOn(families, FindGoneWithPart(families, equal, equalThere));
    movedOn.merge(moved);
  }
  return movedOn;
}

void PairMovedOn(Families& families, const Formers& listFormers) {
  constexpr auto isComponent = [](const Member& each) { return each.IsComponent(); };
  const Couples moved =
      ListMovedOn(families, ListLeft(families.first, isComponent), ListLeft(families.second, isComponent));
  if (!IsAnyBack(moved, listFormers)) families.JoinMoved(moved);
}

// Past equal ones that have stayed, to a place as far beyond one of them as it stood before one: a row that lacks its
// first one, and has got another at its far end.
static bool HasLeapt(const Families& families, const Member& one, const Member& there) {
  std::vector<double> before, beyond;
  for (const Member& each : families.first) {
    if (!each.twin || !MayBeEachOther(each, one) || !families.IsThere(each, *each.twin)) continue;
    const double from = GetDistance(one, each), to = GetDistance(each, there);
    if (!IsSame(from + to, GetDistance(one, there))) continue;
    before.push_back(from);
    beyond.push_back(to);
  }
  return std::ranges::any_of(
      before, [&](double from) { return std::ranges::any_of(beyond, [&](double to) { return IsSame(from, to); }); });
}

// Whom each of several equal ones has become, where all of them have gone the same way.
static Pairs FindMovedTogether(const Families& families) {
  const std::vector<Features> others = GroupEqual(ListLeft(families.second));
  Pairs pairs;
  for (const Features& group : GroupEqual(ListLeft(families.first)))
    for (const Features& other : others) {
      if (group[0]->IsComponent() || group.size() < 2 || !MayBeEachOther(*group[0], *other[0])) continue;
      const std::vector<std::size_t> places = MatchMovedTogether(group, other);
      if (!places.empty() && HasLeapt(families, *group[0], *other[places[0]])) continue;
      for (std::size_t i = 0; i < places.size(); ++i) pairs.emplace(group[i], other[places[i]]);
    }
  return pairs;
}

// What is left of the first ones and looks like no other one, but like just one there.
static Couples ListUnique(Families& families) {
  const auto isLeft = [](const Member& each) { return each.look && !each.look->middle.empty() && !each.IsComponent(); };
  const auto isAlone = [](const Member* one, const Members& members) {
    return std::ranges::count_if(members, [&](const Member* each) { return AreEqual(*one, *each); }) == 1;
  };
  const Members own = ListLeft(families.first, isLeft), others = ListLeft(families.second, isLeft);
  Couples unique;
  for (Member* const one : own) {
    const auto there = std::ranges::find_if(others, [&](const Member* each) { return AreEqual(*one, *each); });
    if (there != others.end() && isAlone(one, own) && isAlone(one, others)) unique.emplace(one, *there);
  }
  return unique;
}

void PairShapesMovedTogether(Families& families) {
  if (families.first.size() == families.second.size()) return;  // each may have got the size of the next one
  constexpr std::size_t few = 2;
  const auto isInPlace = [&](const Couple& pair) {
    return std::ranges::any_of(families.second, [&](const Member& each) {
      return AreOfOneType(*pair.first, each) && AreOnOneAxis(*pair.first, each);
    });
  };
  for (Couples left = ListUnique(families); !left.empty();) {
    const QORMathVector way = GetWay(*left.begin()->first, *left.begin()->second);
    const Couples group = TakeOut(left, [&](const Couple& pair) {
      return Takes({{}, way}, *pair.first, *pair.second);
    });
    if (group.size() >= few && std::ranges::none_of(group, isInPlace)) families.JoinMoved(group);
  }
}

void PairMovedTogether(Families& families) { JoinPairs(families, FindMovedTogether(families)); }

Aside FindMovedGroups(const Families& families) {
  Aside moved;
  for (const auto& [one, there] : FindMovedTogether(families))
    if (GetDistance(*one, *there) > near) moved.insert({one, there});
  return moved;
}

}  // namespace revisions
