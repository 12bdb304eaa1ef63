/*
 * Works out once, while it is constructed, what the curves of a plan are to each other, and then
 * answers which lengths the plan's values give. The constructor runs its finders in a fixed order
 * over shared tables, so a step that reads a table must stay below the one that fills it. The
 * questions about size build on each other: HasSize asks HasLength, which asks HasDistance about
 * both ends.
 */
#include "host/sketch/outline.h"

#include <algorithm>

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

QOROutline::QOROutline(const QORPlan& plan, double leastSlenderness)
    : plan_(plan),
      leastSlenderness_(leastSlenderness),
      partners_(plan.curves.size()),
      roles_(plan.curves.size(), End),
      ways_(plan.curves.size()),
      isByChance_(plan.curves.size()),
      isOfZone_(plan.curves.size()),
      isRung_(plan.curves.size()),
      sharpEnds_(plan.curves.size()),
      rebatesOf_(plan.curves.size()),
      beyondOpening_(plan.points.size(), -1),
      pieceOf_(plan.curves.size()),
      nodeOf_(plan.points.size(), -1) {
  FindTangents();
  FindWays();
  FindSpokes();
  FindCoves();
  FindRungs();
  FindVaults();
  FindWholeTurns();
  FindArches();
  FindChamfers();
  FindPolygons();
  FindDiamonds();
  FindHingeSigns();
  FindZones();
  for (int i = 0; i < static_cast<int>(plan.curves.size()); ++i) {
    if (!plan.curves[i].IsArc()) continue;
    roles_[i] = FindRole(i);
    const int other = FindLeverEnd(i);
    // Taken at the later arc of a pair, when both roles are found: with arcs 3 and 7, 3 skips 7,
    // whose role is still the initial End, and 7 may add {3, 7}.
    if (other >= 0 && other < i && roles_[i] == End && roles_[other] == End)
      levers_.push_back({other, i, {partners_[i].start, partners_[i].end}});
  }
  FindEqualCorners();
  FindAxes();
  FindAxesAtPoints();
  FindChance();
  FindRows();
  FindBends();
  FindWalls();
  FindOpenings();
  FindPieces();
  AddNodes();
  AddRiders();
}

bool QOROutline::HasLength(int edge, bool isTyped) const {
  const auto [start, end] = plan_.curves[edge].GetEnds();
  return HasDistance(start, end, isTyped);
}

// Goes from the point over its curves to their values, and looks for one that also names the other
// point.
bool QOROutline::HasDistance(int point, int other, bool isTyped) const {
  return std::ranges::any_of(plan_.points[point].curves, [&](int curve) {
    return std::ranges::any_of(plan_.curves[curve].values, [&](int index) {
      const Value& value = plan_.values[index];
      return value.IsTyped() == isTyped && plan_.IsBetweenPoints(value) &&
             std::ranges::any_of(value.curves, [&](int end) { return plan_.curves[end].points[0] == other; });
    });
  });
}

bool QOROutline::HasSize(int line) const {
  const auto hasRadius = [this](int curve) { return plan_.HasValue(curve, Value::Radius); };
  // Both are asked because each call matches typed or untyped values, not both.
  return HasLength(line, false) || HasLength(line, true) ||
         std::ranges::all_of(plan_.curves[line].points, [&](int end) {
           // The ends may qualify differently: one fixed, the other on a curve with a radius.
           return plan_.IsFixed(end) || std::ranges::any_of(plan_.points[end].curves, hasRadius);
         });
}
