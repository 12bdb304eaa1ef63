// Arches that come to a point, as over church windows.
#include <algorithm>
#include <ranges>

#include "host/sketch/outline.h"

namespace {

using Curve = QORPlan::Curve;

// Follows arcs from one foot to the other.
class WayAlongArch {
 public:
  WayAlongArch(const QORPlan& plan, int arc, int foot) : arcs{arc}, points{foot}, plan_(plan) {}

  // False: they branch or end on the way, or come to no point.
  bool ReachOtherFoot() {
    for (bool isPointed = false;;) {
      const int arc = arcs.back();
      const int joint = plan_.curves[arc].GetOtherEnd(points.back());
      points.push_back(joint);
      if (IsFoot(joint)) return isPointed;
      const std::vector<int> edges = ListEdges(joint);
      if (edges.size() != 2) return false;
      const int next = edges[edges[0] == arc];
      const QORMathVector2D before = GetWayOut(arc, joint), behind = GetWayOut(next, joint);
      isPointed = isPointed || !before.IsParallel(behind) || before * behind > 0;
      arcs.push_back(next);
    }
  }
  bool IsFoot(int end) const {
    return std::ranges::any_of(ListEdges(end), [this](int edge) { return plan_.curves[edge].kind == Curve::Line; });
  }

  std::vector<int> arcs, points;

 private:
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
    const double radius = plan_.unknowns[plan_.curves[arc].radius].before;
    return std::abs(plan_.unknowns[plan_.curves[other].radius].before - radius) < Same;
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (!plan_.curves[i].IsArc()) continue;
    for (const int foot : plan_.curves[i].GetEnds()) {
      WayAlongArch way(plan_, i, foot);
      if (!way.IsFoot(foot) || !way.ReachOtherFoot() || foot >= way.points.back()) continue;
      const std::size_t half = way.arcs.size() / 2;
      const int middle = way.arcs.size() % 2 == 0 ? way.points[half] : plan_.curves[way.arcs[half]].points[0];
      const bool areAlike = std::ranges::equal(way.arcs, way.arcs | std::views::reverse, haveOneRadius);
      arches_.push_back({std::move(way.arcs), std::move(way.points), middle, areAlike});
    }
  }
}
