// Arches that come to a point, as over church windows.
#include <algorithm>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;

void QOROutline::FindArches() {
  const auto findNext = [this](int edge, int end) {  // negative: nothing, or several edges
    int next = -1;
    for (const int other : plan_.points[end].curves) {
      if (other == edge || !plan_.curves[other].IsEdge()) continue;
      if (std::ranges::count(plan_.curves[other].GetEnds(), end) == 0) continue;  // its centre
      if (next >= 0) return -1;
      next = other;
    }
    return next;
  };
  const auto getWayOut = [this](int arc, int end) {
    const QORMathVector2D across = plan_.GetPlace(end) - plan_.PlaceOf(plan_.curves[arc]);
    return plan_.curves[arc].points[1] == end ? -Turned(across) : Turned(across);
  };
  for (const int side : lines_)
    for (const int foot : plan_.curves[side].points) {
      Arch arch = {{foot}};
      std::vector<int> arcs;
      bool isPointed = false;
      int next = findNext(side, foot);
      while (next >= 0 && plan_.curves[next].IsArc()) {
        const int joint = arch.points.back();
        if (!arcs.empty()) {
          const QORMathVector2D before = getWayOut(arcs.back(), joint), behind = getWayOut(next, joint);
          isPointed = isPointed || !before.IsParallel(behind) || before * behind > 0;
        }
        const auto [start, end] = plan_.curves[next].GetEnds();
        arcs.push_back(next);
        arch.points.push_back(start == joint ? end : start);
        next = findNext(next, arch.points.back());
      }
      if (next < 0 || !isPointed || foot > arch.points.back()) continue;
      const std::size_t half = arcs.size() / 2;
      if (std::ranges::none_of(arcs, [this](int arc) { return HasTypedRadius(arc); }))
        arch.middle = arcs.size() % 2 == 0 ? arch.points[half] : plan_.curves[arcs[half]].points[0];
      arches_.push_back(std::move(arch));
    }
}
