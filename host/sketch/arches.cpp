// Arches that come to a point, as over church windows, and flat ones, where mullions part them.
#include <algorithm>
#include <cmath>
#include <ranges>

#include "host/sketch/outline.h"

namespace {

using Curve = QORPlan::Curve;

// Follows arcs from one foot to the other.
class WayAlongArch {
 public:
  WayAlongArch(const QORPlan& plan, int arc, int foot) : arcs{arc}, points{foot}, plan_(plan) {}

  // False: they branch, end on the way or go round in a circle.
  bool ReachOtherFoot() {
    for (;;) {
      const int arc = arcs.back();
      const int joint = plan_.curves[arc].GetOtherEnd(points.back());
      points.push_back(joint);
      if (IsFoot(arc, joint)) return true;
      const int next = FindNext(arc, joint);
      if (next < 0 || std::ranges::count(arcs, next) > 0) return false;
      isPointed = isPointed || !GoesOver(arc, next, joint);
      arcs.push_back(next);
    }
  }
  bool IsFoot(int arc, int end) const {
    return FindNext(arc, end) < 0 &&
           std::ranges::any_of(ListEdges(end), [this](int edge) { return plan_.curves[edge].kind == Curve::Line; });
  }

  std::vector<int> arcs, points;
  bool isPointed = false;

 private:
  // Negative: the arch ends there, or branches. It runs on past a bar or mullion that ends at it from below.
  int FindNext(int arc, int joint) const {
    std::vector<int> arcs, lines;
    for (const int edge : ListEdges(joint))
      if (edge != arc) (plan_.curves[edge].IsArc() ? arcs : lines).push_back(edge);
    const auto goesOver = std::ranges::find_if(arcs, [&](int next) { return GoesOver(arc, next, joint); });
    if (goesOver != arcs.end()) return *goesOver;
    // Over a light the mullion branches into arcs, which end on the great arch. Its foot there is the other one.
    if (arcs.size() == 2 && GoesOver(arcs[0], arcs[1], joint))
      std::erase_if(arcs, [&](int next) { return !EndsAtFoot(next, plan_.curves[next].GetOtherEnd(joint)); });
    const auto isBelow = [&](int line) { return IsBetween(line, arc, arcs[0], joint); };
    return arcs.size() == 1 && std::ranges::all_of(lines, isBelow) ? arcs[0] : -1;
  }
  bool EndsAtFoot(int arc, int end) const {  // there is nothing but lines
    const std::vector<int> edges = ListEdges(end);
    return edges.size() > 1 &&
           std::ranges::all_of(edges, [&](int edge) { return edge == arc || plan_.curves[edge].kind == Curve::Line; });
  }
  bool GoesOver(int arc, int next, int joint) const {
    const QORMathVector2D before = GetWayOut(arc, joint), behind = GetWayOut(next, joint);
    return before.IsParallel(behind) && before * behind < 0;
  }
  bool IsBetween(int line, int arc, int next, int joint) const {
    const QORMathVector2D first = GetWayOut(arc, joint), last = GetWayOut(next, joint),
                          way = plan_.GetPlace(joint) - plan_.GetPlace(plan_.curves[line].GetOtherEnd(joint));
    return Cross(first, way) * Cross(first, last) > 0 && Cross(way, last) * Cross(first, last) > 0;
  }
  std::vector<int> ListEdges(int end) const {
    std::vector<int> edges = plan_.points[end].curves;
    std::erase_if(edges, [&](int edge) {
      return !plan_.curves[edge].IsEdge() || std::ranges::count(plan_.curves[edge].GetEnds(), end) == 0;
    });
    return edges;
  }
  QORMathVector2D GetWayOut(int arc, int end) const {
    const QORMathVector2D across = plan_.GetPlace(end) - plan_.PlaceOf(plan_.curves[arc]);
    return plan_.curves[arc].points[1] == end ? -Turned(across) : Turned(across);
  }

  const QORPlan& plan_;
};

}  // namespace

void QOROutline::FindArches() {
  const auto haveOneRadius = [this](int arc, int other) {
    return std::abs(plan_.GetDrawnRadius(other) - plan_.GetDrawnRadius(arc)) < Same;
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (!plan_.curves[i].IsArc()) continue;
    for (const int foot : plan_.curves[i].GetEnds()) {
      WayAlongArch way(plan_, i, foot);
      const auto isKnown = [&way](const Arch& arch) {  // from its other foot
        return arch.arcs.front() == way.arcs.back() && arch.arcs.back() == way.arcs.front();
      };
      if (!way.IsFoot(i, foot) || !way.ReachOtherFoot() || std::ranges::any_of(arches_, isKnown)) continue;
      // A round head and a ring of stones grow about their centre, and a single arc has nothing that could part.
      const auto isOfCircle = [&](int arc) { return arc == i || plan_.AreOfOneCircle(arc, i); };
      const bool isFlat = way.arcs.size() > 1 && std::ranges::all_of(way.arcs, isOfCircle) &&
                          wholeTurns_[i] < QORPI - Same && !HasPlace(i);
      if (!way.isPointed && !isFlat) continue;
      const std::size_t half = way.arcs.size() / 2;
      const int middle = way.arcs.size() % 2 == 0 ? way.points[half] : plan_.curves[way.arcs[half]].points[0];
      const bool areAlike = std::ranges::equal(way.arcs, way.arcs | std::views::reverse, haveOneRadius);
      arches_.push_back({std::move(way.arcs), std::move(way.points), way.isPointed, middle, areAlike});
    }
  }
}
