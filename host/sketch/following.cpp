// What follows a value: whatever is measured between the elements that it moves.
#include <algorithm>
#include <cmath>

#include "host/knowledge/formulas.h"
#include "host/sketch/constraint.h"
#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;

constexpr double Step = 1e-3, Least = 1e-6;  // mm or degrees: what the value is changed by, and what counts as a change

using Parameters = std::vector<QORVar<QORFeature>>;

// Those of the owner that count: the given ones, and others that formulas read.
void Add(const QORFeature& owner, const Parameters& given, Parameters& parameters) {
  for (const QORVar<QORFeature>& part : owner.GetParts())
    if (QORIsRead(*part) || std::ranges::find(given, part) != given.end()) parameters.push_back(part);
}

struct Measure {
  QORFeature* constraint;
  Parameters parameters;  // its own, and those of its dimensions
};

// Goes from the elements of the plan to the constraints that point at them. Driving ones are left
// out, as they set a value instead of following one. A constraint between two elements is met
// twice, hence the search among those listed; one without parameters that count is dropped.
std::vector<Measure> ListMeasures(const QORPlan& plan, const Parameters& given) {
  std::vector<Measure> measures;
  for (const auto& [element, curve] : plan.elements)
    for (const QORFeature::Pointer& pointer : QORFeature::Pointing(element)) {
      const QORConstraintRecord record(pointer.holder);
      if (!QORIMovingByValue_var(pointer.holder) || record.IsDriving() ||
          std::ranges::find(measures, pointer.holder, &Measure::constraint) != measures.end())
        continue;
      Measure measure{pointer.holder, {}};
      Add(*pointer.holder, given, measure.parameters);
      for (const QORFeature* dimension : record.ListDimensions()) Add(*dimension, given, measure.parameters);
      if (!measure.parameters.empty()) measures.push_back(std::move(measure));
    }
  return measures;
}

// Overwrites the shape with what the plan has now, turned into sheet coordinates. The radius has
// to come before the length, which needs it for an arc: radius 10 and a quarter turn give about
// 15.7.
void Move(const QORPlan& plan, const Curve& curve, QORSeenShape& shape) {
  shape.place = plan.OnSheet(plan.PlaceOf(curve));
  if (curve.kind == Curve::Line) shape.direction = plan.OnSheet(plan.SpanOf(curve));
  if (curve.kind == Curve::Circle) shape.radius = plan.unknowns[curve.radius].now;
  if (!curve.IsEdge()) return;
  const auto [start, end] = curve.GetEnds();
  shape.start = plan.OnSheet(plan.GetPlace(start));
  shape.end = plan.OnSheet(plan.GetPlace(end));
  shape.length = curve.IsArc() ? shape.radius * plan.GetTurn(curve) : shape.start.DistanceTo(shape.end);
}

// Measures the same geometry twice, the second time with the shapes that the plan knows put where
// it has them. Elements outside the plan keep their places, so a distance to one of them can
// change too.
bool IsChanged(const QORPlan& plan, const QORConstraintRecord& measure) {
  QORCstGeometry geometry = measure.GetGeometry();
  const std::vector<double> before = QORMeasure(geometry);
  const QORCstElements measured = measure.GetMeasured();
  for (int i = 0; i < 3; ++i)
    if (const int curve = plan.FindCurve(QORFeature::Of(measured.elements[i])); curve >= 0)
      Move(plan, plan.curves[curve], geometry.elements[i]);
  const std::vector<double> after = QORMeasure(geometry);
  return !std::ranges::equal(before, after, [](double a, double b) { return std::abs(a - b) < Least; });
}

}  // namespace

Parameters QORConstraintRecord::ListFollowing(const Parameters& parameters) const {
  Parameters following;
  for (const QORFeature* dimension : ListDimensions()) Add(*dimension, parameters, following);
  // Without a present value there is nothing to vary, and the result is just the parameters of its
  // own dimensions.
  const std::vector<double> present = IsDriving() && IsComplete() ? QORMeasure(GetGeometry()) : std::vector<double>();
  if (present.empty()) return following;
  // A trial on a plan that is read afresh for each step: 90 becomes 90.001 and, if that can't be
  // solved, 89.999. A value at its limit may still give way to one side. The first step that can
  // be solved decides.
  for (const double step : {Step, -Step}) {
    QORPlan plan = QORReadPlan(&fields_.Record(), present.front() + step);
    const std::vector<Measure> measures = ListMeasures(plan, parameters);
    // The other step would find no more to measure, so this ends the loop instead of trying it.
    if (measures.empty() || plan.values.empty()) break;
    // Others may wait for their own new values.
    for (std::size_t i = 1; i < plan.values.size(); ++i) plan.Accept(plan.values[i]);
    int against = -1;
    // Only the first value is to be reached, the one that was changed by the step.
    if (!QORSolvePlan(plan, {0}, against)) continue;
    for (const Measure& each : measures)
      if (IsChanged(plan, QORConstraintRecord(each.constraint)))
        following.insert(following.end(), each.parameters.begin(), each.parameters.end());
    break;
  }
  return following;
}
