// Arches that come to a point, as over church windows.
#include <algorithm>
#include <ranges>

#include "host/sketch/outline.h"

void QOROutline::FindArches() {
  const auto listEdges = [this](int end) {
    std::vector<int> edges = plan_.points[end].curves;
    std::erase_if(edges, [&](int edge) {
      return !plan_.curves[edge].IsEdge() || std::ranges::count(plan_.curves[edge].GetEnds(), end) == 0;
    });
    return edges;
  };
  const auto isOnLine = [&](int end) {
    return std::ranges::any_of(listEdges(end), [this](int edge) { return IsLine(edge); });
  };
  const auto getWayOut = [this](int arc, int end) {
    const QORMathVector2D across = plan_.GetPlace(end) - plan_.PlaceOf(plan_.curves[arc]);
    return plan_.curves[arc].points[1] == end ? -Turned(across) : Turned(across);
  };
  // From one foot to the other. False: the arcs branch or end on the way, or come to no point.
  const auto follow = [&](std::vector<int>& arcs, std::vector<int>& points) {
    for (bool isPointed = false;;) {
      const int arc = arcs.back();
      const auto [start, end] = plan_.curves[arc].GetEnds();
      const int joint = start == points.back() ? end : start;
      points.push_back(joint);
      if (isOnLine(joint)) return isPointed;
      const std::vector<int> edges = listEdges(joint);
      if (edges.size() != 2) return false;
      const int next = edges[edges[0] == arc];
      const QORMathVector2D before = getWayOut(arc, joint), behind = getWayOut(next, joint);
      isPointed = isPointed || !before.IsParallel(behind) || before * behind > 0;
      arcs.push_back(next);
    }
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (!plan_.curves[i].IsArc()) continue;
    for (const int foot : plan_.curves[i].GetEnds()) {
      std::vector<int> arcs = {i}, points = {foot};
      if (!isOnLine(foot) || !follow(arcs, points) || foot >= points.back()) continue;
      const std::size_t half = arcs.size() / 2;
      const int middle = arcs.size() % 2 == 0 ? points[half] : plan_.curves[arcs[half]].points[0];
      const bool areAlike = std::ranges::equal(arcs, arcs | std::views::reverse, [this](int arc, int other) {
        const double radius = plan_.unknowns[plan_.curves[arc].radius].before;
        return std::abs(plan_.unknowns[plan_.curves[other].radius].before - radius) < Same;
      });
      arches_.push_back({std::move(arcs), std::move(points), middle, areAlike});
    }
  }
}
