/*
 * Brings sketch constraints to their values by way of a plan, which is read, solved and checked
 * before anything of it is written back. A single constraint takes a given value or the one it has
 * stored; for a whole sketch the marked ones are driven in turn. If a value can't be had, the
 * cause is found from the plan as the attempt left it and logged, and S_FALSE is returned. Plans
 * also serve, without being solved, to find elements that aren't joined to a fixed point.
 */
#include "host/sketch/solve.h"

#include <algorithm>
#include <cmath>

#include "host/runtime/system.h"
#include "host/sketch/constraint.h"
#include "host/sketch/outline.h"
#include "interfaces/dimension.h"

namespace {

using Value = QORPlan::Value;

// Elements that come to touch, or to be parallel, still know where they belong.
void KeepSide(const QORPlan& plan, const Value& value) {
  if (value.kind == Value::Radius) return;
  const QORConstraintRecord record(value.constraint);
  record.KeepSeenPlace();
  if (value.kind == Value::Angle) {
    if (const auto side = QORFindSide(record.GetGeometry())) record.KeepSide(*side);
  } else if (!plan.IsBetweenPoints(value)) {
    // The sign bit also tells -0.0 from 0, so a distance that shrinks to nothing can still keep
    // its negative side.
    record.KeepSide(std::signbit(value.wanted) ? QORPI : 0);
  } else if (value.wanted < QORGetDefaultTolerance().length) {
    // Points that coincide no longer show a direction, so its angle is kept: (0, 1) gives half of
    // pi.
    const QORMathVector2D way = plan.OnSheet(value.way);
    record.KeepSide(std::atan2(way.y, way.x));
  }
}

// By the dimension that shows it, and its value.
std::string Describe(const QORFeature* constraint) {
  const QORConstraintRecord record(constraint);
  const std::vector<QORFeature*> dimensions = record.ListDimensions();
  // The last dimension lends its name, or else the constraint its own. A first value of 25 adds "
  // (25)".
  const QORFeature* const shown = dimensions.empty() ? constraint : dimensions.back();
  const std::vector<double> values = record.GetValues();
  return std::string(shown->GetName().ConvertToChar()) + (values.empty() ? "" : QORNumText(" (%g)", values.front()));
}

std::string DescribeCause(const QORPlan& plan, int against, const QORConstraintRecord& record,
                          std::optional<double> given) {
  if (!plan.isDrivable) {
    const double wanted = given.value_or(record.GetValues().front());
    if (wanted < 0) return ": it is negative";
    // A distance or an angle of zero can make sense, but a size of zero can't.
    const bool isSize = record.GetKind() != CstDistance && record.GetKind() != CstAngle;
    return isSize && wanted < QORGetDefaultTolerance().length ? ": nothing would be left of its element"
                                                              : ": such elements never have it";
  }
  if (against >= 0) return ": " + Describe(plan.values[against].constraint) + " stands against it";
  // No value stood against it, so the elements of the first value are either all held, or the
  // outline is in the way.
  const Value& value = plan.values.front();
  const QOROutline outline(plan);
  // A round end grows about a fixed centre, which a corner can't, and a line turns about a fixed end.
  const auto isHeld = [&](int index) {
    // A negative index stands for no curve and mustn't keep the other one from deciding.
    if (index < 0) return true;
    const QORPlan::Curve& curve = plan.curves[index];
    const auto isFixed = [&plan](int point) { return plan.IsFixed(point); };
    // One free end is enough for a line to turn, whereas one fixed point is enough to stop a
    // shift.
    if (value.kind == Value::Angle) return std::ranges::all_of(curve.points, isFixed);
    if (value.kind == Value::Distance) return std::ranges::any_of(curve.points, isFixed);
    return outline.IsBesideFixed(index) || plan.unknowns[curve.radius].isFixed ||
           std::any_of(curve.points.begin() + 1, curve.points.end(), isFixed);
  };
  return std::ranges::all_of(value.curves, isHeld) ? ": its elements are fixed" : ": the outline has no room for it";
}

// Whether dimensions find an angle between the lines as they are planned. Side by side these have none. On one straight
// they point away from each other, unless they start in one point.
bool HaveAngle(const QORPlan& plan, const std::vector<int>& first, const std::vector<int>& second, double degrees) {
  const double tolerance = QORGetDefaultTolerance().length;
  const auto getLine = [&](const std::vector<int>& ends) {
    const QORMathPoint2D start = plan.GetPlace(ends[0]);
    return QORMathLine2D(start, QORMathDirection2D(plan.GetPlace(ends[1]) - start));
  };
  // The direction has length one, so this tests two points one unit apart.
  const auto isOn = [&](const QORMathLine2D& line, const QORMathLine2D& other) {
    return line.DistanceTo(other.GetOrigin()) < tolerance && line.DistanceTo(other.EvalPoint(1)) < tolerance;
  };
  const QORMathLine2D one = getLine(first), other = getLine(second);
  // Off a common straight, only parallel lines lack an angle.
  if (!isOn(one, other) || !isOn(other, one)) return !one.GetDirection().IsParallel(other.GetDirection());
  const auto isTouching = [&](int end) {
    return std::ranges::any_of(first,
                               [&](int of) { return plan.GetPlace(end).DistanceTo(plan.GetPlace(of)) < tolerance; });
  };
  // At 180 degrees the cosine is -1 and the angle is there. At 0, lines from 0 to 5 and from 8 to
  // 12 on one straight have none, but from 0 to 5 and from 0 to 12 they do, as they share an end.
  return std::cos(degrees * QORDegreeToRadian) < 0 || std::ranges::any_of(second, isTouching);
}

// Why the dimensions of an angle couldn't show it any more. Empty: they can.
std::string FindAngleLost(const QORPlan& plan, const QORConstraintRecord& record, std::optional<double> given) {
  const std::vector<QORFeature*> dimensions = record.ListDimensions();
  // The lines are taken from the first value, so it has to be the one of this constraint.
  const bool isPlanned = !plan.values.empty() && plan.values.front().constraint == &record.Fields().Record();
  if (record.GetKind() != CstAngle || dimensions.empty() || !isPlanned) return "";
  const double degrees = given ? *given : record.GetValues().front();
  const auto isHalf = [](const QORIDrwDimDimension_var& dimension) { return dimension->GetSymmetryMode() == 1; };
  // Such a dimension takes the value as half of the angle: 200 would make 400 degrees.
  if (degrees > 180 && std::ranges::any_of(dimensions, isHalf)) return ": the whole angle would exceed a full turn";
  const auto& [first, second] = plan.values.front().curves;
  const bool isThere = HaveAngle(plan, plan.curves[first].points, plan.curves[second].points, degrees);
  return isThere ? "" : ": no angle would be left between its lines";
}

// What holds needn't move.
HRESULT Keep(const QORConstraintRecord& record, std::optional<double> value) {
  // Side and place are read from the geometry as it is, which is right because nothing moves here.
  if (const auto side = QORFindSide(record.GetGeometry())) record.KeepSide(*side);
  record.KeepSeenPlace();
  return value && FAILED(record.SetValues({*value})) ? S_FALSE : S_OK;
}

}  // namespace

HRESULT QORDriveConstraint(const QORBaseUnknown_var& constraint, std::optional<double> value) {
  const QORConstraintRecord record(constraint);
  record.SetMirroredLine(0);
  // A value that holds already is only stored, without reading a plan.
  if (record.Holds(value)) return Keep(record, value);
  QORPlan plan = QORReadPlan(constraint, value);
  std::vector<int> changed;  // what doesn't hold yet gets its value
  for (std::size_t i = 0; i < plan.values.size(); ++i)
    if (!plan.Holds(plan.values[i])) changed.push_back(static_cast<int>(i));
  if (plan.isDrivable && changed.empty()) return Keep(record, value);  // no motion would bring it nearer
  int against = -1;
  std::string cause;
  const auto followsItself = [&plan](int value) {
    return QORConstraintRecord(plan.values[value].constraint).FollowsItself();
  };
  // This is asked before solving, since moving the elements would also move the value they should
  // reach.
  if (std::ranges::any_of(changed, followsItself))
    cause = ": what its formula reads would move with it";
  else if (!plan.isDrivable || !QORSolvePlan(plan, changed, against))
    cause = DescribeCause(plan, against, record, value);
  else
    cause = FindAngleLost(plan, record, value);
  // Up to here only the plan has changed, so leaving now keeps the value and the geometry.
  if (!cause.empty()) {
    const std::string wanted = value ? QORNumText("the value %g", *value) : "its value";
    QORSysLogError((Describe(&record.Fields().Record()) + " can't have " + wanted + cause).c_str());
    return S_FALSE;
  }
  // The value is stored before the geometry is written, so a refusal leaves the elements where
  // they are.
  if (value && FAILED(record.SetValues({*value}))) return S_FALSE;
  // Sides have to be kept before the plan is written, as some are read from the geometry still in
  // place.
  for (const int each : changed) KeepSide(plan, plan.values[each]);
  QORWritePlan(plan);
  QORMoveLooseLines(plan);
  return S_OK;
}

HRESULT QORDriveConstraints(const QORBaseUnknown_var& sketch) {
  // Only those that were changed, or whose elements were, may not hold.
  std::vector<QORVar<QORFeature>> changed;
  // The marked constraints are gathered before the first one is driven, so the choice rests on the
  // marks as they were at the start.
  if (const QORFeatureAttribute* children = QORFields(sketch).Record().Find("_FtrList"))
    for (const QORFeatureValue& value : children->values) {
      QORFeature* child = value.GetFeature();
      if (child && !child->IsNull() && child->GetUpdateState().IsMarked() && QORConstraintRecord(child).FindElements())
        changed.emplace_back(child);
    }
  HRESULT result = S_OK;
  for (const QORVar<QORFeature>& each : changed) {
    const QORConstraintRecord record(each);
    // Constraints that don't drive or aren't complete are passed over; they keep their mark and
    // don't spoil the result.
    if (!record.IsDriving() || !record.IsComplete()) continue;
    // One that fails keeps its mark too, and the others still get their turn.
    if (QORDriveConstraint(each) == S_OK)
      each->GetUpdateState().BuiltElsewhere();
    else
      result = S_FALSE;
  }
  return result;
}

std::vector<QORBaseUnknown_var> QORListHeldByPart(const QORBaseUnknown_var& sketch) {
  std::vector<QORBaseUnknown_var> held;
  const auto isKnown = [&held](const QORBaseUnknown_var& element) {
    return std::ranges::find(held, element) != held.end();
  };
  for (const QORBaseUnknown_var& child : QORFields(sketch).GetObjects("_FtrList")) {
    const QORConstraintRecord record(child);
    // An element already listed came with its whole plan, so another constraint on it is skipped
    // without reading one.
    if (!QORI2DHybConstraint_var(child) || !record.IsDriving() || !record.IsComplete() ||
        std::ranges::any_of(record.GetElements(), isKnown))
      continue;
    const QORPlan plan = QORReadPlan(child, {});
    const auto isJoinedToFixed = [&plan](const QORPlan::Curve& curve) {
      return curve.element && std::ranges::any_of(curve.points, [&plan](int point) { return plan.IsFixed(point); });
    };
    // One joint to a fixed point rules out the whole plan, not just the curve that has it.
    if (std::ranges::any_of(plan.curves, isJoinedToFixed)) continue;
    // Curves without an element have nothing to list, and isKnown keeps an element from being
    // listed twice.
    for (const QORPlan::Curve& curve : plan.curves)
      if (curve.element && !isKnown(curve.element)) held.emplace_back(curve.element);
  }
  return held;
}
