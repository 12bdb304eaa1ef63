// Writes a plan into the features of its sketch, all at one stroke.
#include <cmath>

#include "host/drawing/edit.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/sketch/constraint.h"
#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;

// About its centre. A full circle has no ends that could turn.
double GetTurnOfEnd(const QORPlan& plan, const Curve& curve, std::size_t i) {
  if (!curve.IsArc()) return 0;
  const double turn = (plan.GetDrawn(curve.points[i]) - plan.GetDrawn(curve.points[0]))
                          .GetAngleTo(plan.GetPlace(curve.points[i]) - plan.GetPlace(curve.points[0]));
  constexpr double Exact = 1e-14;  // radians
  return std::abs(turn) > Exact ? turn : 0;
}

// The attribute "Data" of the element after the motion; the same when it stays.
std::vector<double> GetNewData(const QORPlan& plan, const Curve& curve, std::vector<double> data) {
  const auto from = [&](std::size_t i) { return plan.OnSheet(plan.GetDrawn(curve.points[i])); };
  const auto to = [&](std::size_t i) { return plan.OnSheet(plan.GetPlace(curve.points[i])); };
  // Also an end that was left behind when another curve was moved away with the point that they share.
  const auto put = [&](std::size_t i) {
    const QORMathPoint2D before = from(i), now = to(i);
    const bool isLeftBehind = before.DistanceTo(QORMathPoint2D(&data[2 * i])) > QORGetDefaultTolerance().length;
    if (isLeftBehind || now.x != before.x) data[2 * i] = now.x;
    if (isLeftBehind || now.y != before.y) data[2 * i + 1] = now.y;
  };
  switch (curve.kind) {
    case Curve::Line:
      put(1);
      [[fallthrough]];
    case Curve::Place:
      put(0);
      break;
    case Curve::Circle:
      put(0);
      if (plan.unknowns[curve.radius].IsMoved()) data[2] = plan.unknowns[curve.radius].now;
      for (const std::size_t i : {1, 2}) data[2 + i] += GetTurnOfEnd(plan, curve, i);
      break;
    case Curve::Form: {
      const std::size_t last = curve.points.size() - 1;
      if (!plan.IsMoved(curve.points[0]) && !plan.IsMoved(curve.points[last])) break;
      return QORTransformElementData(*curve.element, std::move(data),
                                     QORMoveBoth(from(0), from(last), to(0), to(last)));
    }
    case Curve::Mark:
      break;
  }
  return data;
}

}  // namespace

void QORWritePlan(const QORPlan& plan) {
  std::vector<QORVar<QORFeature>> moved;
  for (const Curve& curve : plan.curves) {
    if (!curve.element) continue;
    const QORFields fields(curve.element);
    const std::vector<double> before = fields.GetReals("Data"), after = GetNewData(plan, curve, before);
    if (after == before) continue;
    fields.SetReals("Data", after);
    if (curve.IsArc() || curve.IsSpline()) QORFollowBend(curve.element, before);
    if (curve.alignment != fields.GetInt("AlignedByValue")) fields.SetInt("AlignedByValue", curve.alignment);
    moved.emplace_back(curve.element);
  }
  // They all stand in their places already: nobody needs to solve the sketch for any one of them.
  const QORISketchEditor_var sketch = moved.empty() ? QORISketch_var() : QORISketchElement_var(moved[0])->GetSketch();
  const bool isOurs = sketch && !sketch->IsEvaluating();
  if (isOurs) sketch->BeginEvaluate();
  for (const QORVar<QORFeature>& element : moved)
    if (!element->IsNull()) QORDfsVisuEventsToolbox::DispatchModify(element);
  if (isOurs) sketch->EndEvaluate();
}
