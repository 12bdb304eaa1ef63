#include <algorithm>
#include <map>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

bool HasMoved(const Member& member) {
  return !member.twin && !member.IsComponent() && member.look && !member.look->middle.empty();
}

Members ListMoved(std::vector<Member>& members, const auto& isWanted) {
  Members moved;
  for (Member& each : members)
    if (HasMoved(each) && isWanted(each)) moved.push_back(&each);
  return moved;
}

// How many of the others stand before and behind each of them, along each axis.
using Arrangement = std::map<std::vector<int>, Members>;
Arrangement Arrange(const Members& members, const Member* leftOut) {
  Arrangement arrangement;
  for (Member* const member : members) {
    if (member == leftOut) continue;
    const std::vector<double>& place = member->look->middle;
    std::vector<int> ranks(2 * place.size());
    for (const Member* const other : members) {
      if (other == leftOut) continue;
      const std::vector<double>& there = other->look->middle;
      for (std::size_t i = 0; i < place.size(); ++i)
        if (!IsSame(there[i], place[i])) ++ranks[2 * i + (there[i] < place[i] ? 0 : 1)];
    }
    arrangement[ranks].push_back(member);
  }
  return arrangement;
}

// Those that alone stand so. None: the arrangements differ.
std::optional<Couples> Match(const Arrangement& first, const Arrangement& second) {
  Couples pairs;
  if (first.size() != second.size()) return {};
  for (const auto& [ranks, members] : first) {
    const auto others = second.find(ranks);
    if (others == second.end() || others->second.size() != members.size()) return {};
    if (members.size() > 1) continue;
    if (!MayBeOne(*members[0], *others->second[0])) return {};
    pairs.emplace(members[0], others->second[0]);
  }
  return pairs;
}

// One of them may be missing in the other revision. Where it may be any of several, those count that are the same
// whichever it is.
Couples FindArrangedAlike(const Members& own, const Members& others) {
  constexpr std::size_t many = 50;
  const std::size_t fewer = std::min(own.size(), others.size()), more = std::max(own.size(), others.size());
  if (more > fewer + 1 || (more > fewer && more > many)) return {};
  const Members nobody = {nullptr}, &leftOut = own.size() > others.size() ? own : nobody,
                &leftOutThere = own.size() < others.size() ? others : nobody;
  std::optional<Couples> found;
  for (const Member* const missing : leftOut)
    for (const Member* const missingThere : leftOutThere) {
      std::optional<Couples> pairs = Match(Arrange(own, missing), Arrange(others, missingThere));
      if (!pairs) continue;
      if (found) std::erase_if(*pairs, [&](const Couple& pair) { return !found->contains(pair); });
      found = std::move(pairs);
    }
  return found.value_or(Couples());
}

// Whether they go the other way along one of the axes, each as the one that was made in its turn there.
bool AreMirrored(const Members& own, const Members& others) {
  const auto mayBeOne = [](const Member* each, const Member* other) { return MayBeOne(*each, *other); };
  if (!std::ranges::equal(own, others, mayBeOne)) return false;
  const auto getWay = [](const Members& members, std::size_t i, std::size_t axis) {
    const double way = members[i]->look->middle[axis] - members[i - 1]->look->middle[axis];
    return IsSame(way, 0) ? 0 : way < 0 ? -1 : 1;
  };
  bool isMirrored = false;
  for (std::size_t axis = 0; axis < own[0]->look->middle.size(); ++axis) {
    bool isSame = true, isOther = true;
    for (std::size_t i = 1; i < own.size(); ++i) {
      isSame &= getWay(own, i, axis) == getWay(others, i, axis);
      isOther &= getWay(own, i, axis) == -getWay(others, i, axis);
    }
    if (!isSame && !isOther) return false;
    isMirrored |= !isSame;
  }
  return isMirrored;
}

// Where others have kept their numbers, one that was deleted isn't the new one that stands in its turn.
void LeaveReplaced(const Families& families, Couples& pairs) {
  const auto hasNumber = [](const std::vector<Member>& members, int number) {
    return std::ranges::find(members, number, &Member::GetNumber) != members.end();
  };
  const auto kept = std::ranges::count_if(
      pairs, [](const Couple& pair) { return pair.first->GetNumber() == pair.second->GetNumber(); });
  if (2 * kept >= std::ssize(pairs))
    std::erase_if(pairs, [&](const Couple& pair) {
      return !hasNumber(families.second, pair.first->GetNumber()) &&
             !hasNumber(families.first, pair.second->GetNumber());
    });
}

// Such as the only hole across a part: no other one can have moved to its place.
bool IsAloneInItsWay(const Member& each, const std::vector<Member>& members) {
  return std::ranges::none_of(members,
                              [&](const Member& other) { return &other != &each && AreDrawnOneWay(each, other); });
}

}  // namespace

Aside FindChances(Families& families) {
  std::vector<Member>&first = families.first, &second = families.second;
  if (first[0].IsComponent() || AreAsWide(first[0], second[0])) return {};
  std::set<const Member*> stayed;
  Aside numbered, renumbered;  // that have their number there, or their size with another number
  Couples doubtful;
  for (std::size_t i = 1; i < first.size(); ++i)
    for (std::size_t j = 1; j < second.size(); ++j) {
      Member &one = first[i], &other = second[j];
      const bool isFree = !one.twin && !other.twin && MayBeOne(one, other);
      if (one.twin != &other && !(isFree && (AreInLine(one, other) || IsResizedInLine(one, other)))) continue;
      stayed.insert(&one);
      if (one.twin) continue;
      if (one.GetNumber() == other.GetNumber()) {
        numbered.insert({&one, &other});
        continue;
      }
      if (IsAloneInItsWay(one, first) && IsAloneInItsWay(other, second)) continue;
      doubtful.emplace(&one, &other);
      if (AreAsWide(one, other)) renumbered.insert({&one, &other});
    }
  // Where most have stayed, one that has its size there, too, shows that their numbers have changed.
  const bool haveMostStayed = 2 * stayed.size() >= std::min(first.size(), second.size()) - 1;
  if (haveMostStayed && !renumbered.empty()) return {};
  // Several may stand in line, such as a flange on its neck.
  const auto isKnown = [&](const Member* each) { return numbered.contains(each) && !renumbered.contains(each); };
  std::erase_if(doubtful, [&](const Couple& pair) { return isKnown(pair.first) || isKnown(pair.second); });
  if (doubtful.empty()) return {};
  const auto isOther = [&](const Member& each) { return &each != &first[0] && &each != &second[0]; };
  const Couples arranged = FindArrangedAlike(ListMoved(first, isOther), ListMoved(second, isOther));
  Aside chances;
  for (const Couple& pair : doubtful)
    if (!arranged.contains(pair)) chances.insert({pair.first, pair.second});
  return chances;
}

Aside PairByArrangement(Families& families) {
  Aside mirrored;
  if (AreAsWide(families.first[0], families.second[0])) return mirrored;
  for (const Likeness& areOfOneKind :
       {Likeness([](const Member&, const Member&) { return true; }), Likeness(MayBeOne)}) {
    Aside seen;
    for (const Member& each : families.first) {
      if (!HasMoved(each) || seen.contains(&each)) continue;
      const auto isOfItsKind = [&](const Member& other) { return areOfOneKind(each, other); };
      const Members own = ListMoved(families.first, isOfItsKind), others = ListMoved(families.second, isOfItsKind);
      seen.insert(own.begin(), own.end());
      const auto stayed = std::ranges::count_if(families.first, [&](const Member& other) {
        return other.twin && isOfItsKind(other) && HasPlaceOf(other, *other.twin);
      });
      constexpr std::size_t few = 2;
      const std::size_t moved = std::min(own.size(), others.size());
      if (moved < few || stayed >= static_cast<std::ptrdiff_t>(moved)) continue;
      Couples pairs = FindArrangedAlike(own, others);
      LeaveReplaced(families, pairs);
      if (!pairs.empty() && AreMirrored(own, others)) {
        mirrored.insert(own.begin(), own.end());
        mirrored.insert(others.begin(), others.end());
      } else if (moved > few) {  // two may stand so by chance
        families.JoinMoved(pairs);
      }
    }
  }
  return mirrored;
}

}  // namespace revisions
