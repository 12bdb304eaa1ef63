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

// The attribute "Data" of the element after the motion; the same when it stays.
std::vector<double> GetNewData(const QORPlan& plan, const Curve& curve, std::vector<double> data) {
  const auto point = [&](std::size_t i) -> const QORPlan::Point& { return plan.points[curve.points[i]]; };
  const auto put = [&](std::size_t i) {
    if (point(i).IsMoved()) point(i).to.GetCoord(&data[2 * i]);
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
      data[2] = curve.newRadius;
      for (const std::size_t i : {1, 2}) {
        const bool isArc = curve.points.size() == 3;
        const QORMathVector2D before = isArc ? point(i).from - point(0).from : QORMathVector2D();
        const QORMathVector2D after = isArc ? point(i).to - point(0).to : QORMathVector2D();
        const double turn = isArc ? before.GetAngleTo(after) : curve.turned;
        constexpr double Exact = 1e-14;  // radians
        if (std::abs(turn) > Exact) data[2 + i] += turn;
      }
      break;
    case Curve::Form: {
      const bool hasSpan = curve.points.size() == 2;
      if (!point(0).IsMoved() && (!hasSpan || !point(1).IsMoved()) && curve.turned == 0) break;
      const QORMathTransformation2D turn = QORMathTransformation2D::Rotation(point(0).from, hasSpan ? 0 : curve.turned);
      const QORPlan::Point &start = point(0), &end = point(hasSpan ? 1 : 0);
      return QORTransformElementData(*curve.element, std::move(data),
                                     QORMoveBoth(start.from, end.from, start.to, end.to) * turn);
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
