// Which end of an edge stays when it gets another length.
#include <algorithm>

#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

constexpr double Exact = 1e-7;  // radians

// How much holds the end of an edge: what is measured from there, edges in one line with the next one, and a round
// head that it leads to.
int CountHolding(const QORPlan& plan, int end, int edge) {
  int count = 0;
  std::vector<int> points = {end};
  for (const int curve : plan.points[end].curves) {
    const Curve& arc = plan.curves[curve];
    if (!arc.IsArc() || arc.points[0] == end) continue;
    const bool isRound = plan.AreTangent(curve, edge, end);
    if (isRound) points = {arc.points[1], arc.points[2]};  // the next edge may begin beyond a round corner
    const int far = arc.points[arc.points[1] == end ? 2 : 1];
    const bool leadsOn = std::ranges::any_of(plan.points[far].curves, [&](int other) {
      return plan.curves[other].IsArc() && plan.AreTangent(curve, other, far);
    });
    // Behind a notch the edge goes on.
    const bool isNotch = plan.SpanOf(plan.curves[edge]).IsParallel(plan.GetPlace(far) - plan.GetPlace(end));
    const bool isHead = !isNotch && plan.GetTurn(arc) > QORPI - Exact;
    if (isHead || (leadsOn && isRound)) ++count;
  }
  for (const int point : points)
    for (const int next : plan.points[point].curves) {
      if (plan.curves[next].kind != Curve::Line) continue;
      count += static_cast<int>(std::ranges::count_if(plan.curves[next].values, [&](int value) {
        return plan.values[value].kind == Value::Distance && plan.values[value].curves[0] == next;
      }));
      if (!plan.AreParallel(next, edge)) count += static_cast<int>(plan.ListInLine(next).size());
    }
  return count;
}

// As on the other side of a notch.
bool GoesOnBehind(const QORPlan& plan, int end, int edge) {
  const std::vector<int>& ends = plan.curves[edge].points;
  const QORMathPoint2D place = plan.GetPlace(end);
  const QORMathVector2D way = place - plan.GetPlace(ends[ends[0] == end]);
  return std::ranges::any_of(plan.ListInLine(edge),
                             [&](int other) { return (plan.PlaceOf(plan.curves[other]) - place) * way > 0; });
}

}  // namespace

void QORHoldEdge(QORPlan& plan) {
  Value& length = plan.values.front();
  if (!plan.IsBetweenPoints(length)) return;
  const int start = plan.curves[length.curves[0]].points[0], end = plan.curves[length.curves[1]].points[0];
  const std::vector<int>& curves = plan.points[start].curves;
  const auto edge = std::ranges::find_if(curves, [&](int curve) {
    const std::vector<int>& points = plan.curves[curve].points;
    return plan.curves[curve].kind == Curve::Line && std::ranges::find(points, end) != points.end();
  });
  if (edge == curves.end()) return;
  const auto getHold = [&](int point) {
    return std::pair(CountHolding(plan, point, *edge), !GoesOnBehind(plan, point, *edge));
  };
  if (getHold(end) <= getHold(start)) return;
  std::swap(length.curves[0], length.curves[1]);
  length.way = -length.way;
}
