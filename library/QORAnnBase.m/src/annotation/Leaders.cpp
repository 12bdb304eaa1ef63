/*
 * Looks up what an annotation or leader is tied to, and lists the leaders that hang from an
 * element together with the element that holds them.
 */
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"

#include <set>

#include "host/drawing/annotation_parts.h"

AnnotationTies::AnnotationTies(const QORBaseUnknown_var& owner) {
  if (const QORIDrwLeader_var leader = owner) {
    position = leader->GetAssociativePosition();
    orientation = leader->GetAssociativeOrientation();
  } else if (const QORIDrwAnnotation_var annotation = owner) {
    annotation->GetAssociativePosition(position);
    annotation->GetAssociativeOrientation(orientation);
  }
}

bool IsAttached(const QORIDrwLeader_var& leader) {
  constexpr int linked = 0;
  return leader && leader->GetLeaderState() == linked;
}

namespace {

// Goes depth first, so a leader comes before the leaders it holds itself. The set is keyed by
// implementation pointer, which makes two interfaces of one object count as one and ends the
// recursion on a cycle. A null leader is still listed with its holder, so callers have to test for
// it.
void AddLeadersOf(const QORIDrwEltWithLeader_var& element, std::set<QORBaseUnknown*>& visited,
                  std::vector<HeldLeader>& leaders) {
  if (!element || !visited.insert(element->GetImpl()).second) return;
  for (int i = 1, count = element->GetNbLeader(); i <= count; ++i) {
    const QORIDrwLeader_var leader = element->GetLeader(i);
    if (leader && visited.contains(leader->GetImpl())) continue;
    leaders.push_back({leader, element});
    AddLeadersOf(leader, visited, leaders);
  }
}

}  // namespace

std::vector<HeldLeader> ListLeaders(const QORIDrwEltWithLeader_var& element) {
  std::set<QORBaseUnknown*> visited;
  std::vector<HeldLeader> leaders;
  AddLeadersOf(element, visited, leaders);
  return leaders;
}
