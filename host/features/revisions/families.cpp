#include "host/features/revisions/families.h"

#include <cmath>
#include <map>

namespace revisions {

void Join(const Couple& pair, bool isLikely) {
  pair.first->twin = pair.second;
  pair.second->twin = pair.first;
  pair.first->isLikely = isLikely;
}

Couples Families::FindPairs(const Likeness& areAlike, const Aside& aside) {
  const auto isLeft = [&](const Member& each) { return !each.twin && !aside.contains(&each); };
  std::map<Member*, Members> found, claims;
  for (Member& each : first)
    for (Member& other : second)
      if (isLeft(each) && isLeft(other) && MayBeOne(each, other) && areAlike(each, other)) {
        found[&each].push_back(&other);
        claims[&other].push_back(&each);
      }
  Couples pairs;
  for (const auto& [each, others] : found)
    if (others.size() == 1 && claims[others[0]].size() == 1) pairs.emplace(each, others[0]);
  return pairs;
}

void Families::JoinMoved(const Couples& pairs) const {
  for (const Couple& pair : pairs) Join(pair, havePlaces || !AreOfOneSize(*pair.first, *pair.second));
}

bool Families::IsThere(const Member& one, const Member& other) const {
  if (HasPlaceOf(one, other)) return true;
  if (!one.look || !other.look || one.IsComponent() || !first[0].look || !second[0].look) return false;
  const double rise = std::abs(first[0].look->depth - second[0].look->depth);
  return IsSame(std::abs(one.look->height - other.look->height), rise) &&
         (AreInLine(one, other) || IsResizedInLine(one, other));
}

}  // namespace revisions
