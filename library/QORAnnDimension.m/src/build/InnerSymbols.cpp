/*
 * Sets or clears the symbol shown where the lines of a chained system's dimensions meet.
 * ShowInnerSymbol gathers the members that have a drawing, indexes both ends of their lines by
 * place, and gives the chain's symbol to an end that another member touches and 0 to one that none
 * does. HideInnerSymbol clears both ends of a single dimension without asking its system. A
 * modification is dispatched just where SetInnerSymbol reports true.
 */
#include <cmath>
#include <map>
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
    LegacyDimension* const drawing = element.GetDrawing();
    if (!drawing) continue;
    Member& added = drawn.emplace_back(member, drawing);
    QORMathPoint2D centre;
    added.drawn->LineGeometry(added.ends[0], added.ends[1], centre);
  }
  return drawn;
}

// Finds who else ends where a member does.
class Joints {
 public:
  explicit Joints(const std::vector<Member>& members) {
    for (const Member& member : members)
      for (const QORMathPoint2D& place : member.ends) ends_[GetCell(place)].push_back({&member, place});
  }
  bool IsMet(const Member& member, int end) const {
    const QORMathPoint2D& place = member.ends[end];
    const auto [column, row] = GetCell(place);
    // Rounding may put two near places into adjoining cells: with cells one tolerance wide, 0.49
    // and 0.51 tolerances fall into cells 0 and 1. So the neighbours are searched too, and the
    // true distance decides. The member itself is skipped, or its own end would always be found.
    for (const long x : {column - 1, column, column + 1})
      for (const long y : {row - 1, row, row + 1})
        if (const auto near = ends_.find({x, y}); near != ends_.end())
          for (const auto& [other, otherPlace] : near->second)
            if (other != &member && otherPlace.DistanceTo(place) < tolerance) return true;
    return false;
  }

 private:
  static constexpr double tolerance = GetDrwTolerance(DrwLength);
  using Cell = std::pair<long, long>;
  static Cell GetCell(const QORMathPoint2D& place) {
    return {std::lround(place.x / tolerance), std::lround(place.y / tolerance)};
  }
  std::map<Cell, std::vector<std::pair<const Member*, QORMathPoint2D>>> ends_;
};

}  // namespace

void HideInnerSymbol(const QORIDrwDimDimension_var& formerMember) {
  const DrawnDimension element(formerMember);
  LegacyDimension* const drawing = element.GetDrawing();
  if (!drawing) return;
  for (const int end : {1, 2})
    if (drawing->SetInnerSymbol(end, 0)) QORDfsVisuEventsToolbox::DispatchModify(formerMember);
}

void ShowInnerSymbol(const QORIDrwDimSystem_var& system) {
  QORDrwDimSystemType type = DimSystemBasic;
  const QORIDrwChainedDimSystem_var chain = system;
  int symbol = 0;
  if (!chain || FAILED(system->GetSystemType(&type)) || type != DimSystemChained) return;
  chain->GetInnerSymbol(symbol);
  const std::vector<Member> members = ListDrawn(system);
  const std::vector<Member> none;
  // Without a symbol nothing is looked up, so the index stays empty, while the loop below still
  // clears the ends.
  const Joints joints(symbol ? members : none);  // which keeps their addresses
  for (const Member& member : members) {
    bool isChanged = false;
    // No short circuit here: the second end is set even if the first has changed already.
    for (const int end : {0, 1})
      isChanged |= member.drawn->SetInnerSymbol(end + 1, symbol && joints.IsMet(member, end) ? symbol : 0);
    if (isChanged) QORDfsVisuEventsToolbox::DispatchModify(member.dimension);
  }
}
