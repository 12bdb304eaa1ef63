#include <vector>

#include "host/drawing/records.h"
#include "host/drawing/visualization.h"
#include "host/legacy/dimension.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"

namespace {

struct Member {
  QORBaseUnknown_var dimension;
  LegacyDimension* drawn;
  QORMathPoint2D ends[2];
};

std::vector<Member> ListDrawn(const QORIDrwDimSystem_var& system) {
  std::vector<Member> drawn;
  QORListValQORBaseUnknown_var members;
  system->GetDimensions(members);
  for (const QORBaseUnknown_var& member : members) {
    const DrawnDimension element(member);
    TrivexEntity* const entity = element ? GetTrivexEntity(element.operator->()) : nullptr;
    if (!entity || !entity->AsDimension()) continue;
    Member& added = drawn.emplace_back(member, entity->AsDimension());
    QORMathPoint2D centre;
    added.drawn->LineGeometry(added.ends[0], added.ends[1], centre);
  }
  return drawn;
}

bool IsMet(const std::vector<Member>& members, const Member& member, int end) {
  const double tolerance = GetDrwTolerance(DrwLength);
  for (const Member& other : members)
    for (const QORMathPoint2D& place : other.ends)
      if (&other != &member && place.DistanceTo(member.ends[end]) < tolerance) return true;
  return false;
}

}  // namespace

void ShowInnerSymbol(const QORIDrwDimSystem_var& system) {
  QORDrwDimSystemType type = DimSystemBasic;
  const QORIDrwChainedDimSystem_var chain = system;
  int symbol = 0;
  if (!chain || FAILED(system->GetSystemType(&type)) || type != DimSystemChained) return;
  chain->GetInnerSymbol(symbol);
  const std::vector<Member> members = ListDrawn(system);
  for (const Member& member : members) {
    bool isChanged = false;
    for (const int end : {0, 1})
      isChanged |= member.drawn->SetInnerSymbol(end + 1, symbol && IsMet(members, member, end) ? symbol : 0);
    if (isChanged) QORDfsVisuEventsToolbox::DispatchModify(member.dimension);
  }
}
