#include "host/sketch/solve.h"

#include <algorithm>
#include <cmath>

#include "host/runtime/system.h"
#include "host/sketch/constraint.h"
#include "host/sketch/plan.h"

namespace {

using Value = QORPlan::Value;

class Solver {
 public:
  explicit Solver(QORPlan& plan) : plan_(plan) {}

  // What doesn't hold yet gets its value.
  bool Run() {
    for (std::size_t i = 0; i < plan_.values.size(); ++i)
      if (!plan_.Holds(plan_.values[i])) changed_.push_back(static_cast<int>(i));
    if (changed_.size() == 1) return Give(changed_.front());
    const QORPlan before = plan_;
    if (std::ranges::all_of(changed_, [this](int value) { return Shift(value); })) return true;
    plan_ = before;
    return SolveTogether();
  }
  const std::vector<int>& GetChanged() const { return changed_; }
  int GetAgainst() const { return against_ >= 0 ? against_ : pulled_; }

 private:
  // Without equations: one element moves as it is.
  bool Shift(int value) {
    if (plan_.Holds(plan_.values[value]) || GiveRadius(value)) return true;
    if (plan_.values[value].kind == Value::Radius) return false;
    for (const int moved : {1, 0}) {
      const QORPlanned planned = QORShiftPlan(plan_, value, moved, against_);
      if (planned == QORPlanned::Done || planned == QORPlanned::Impossible) return planned == QORPlanned::Done;
    }
    return false;
  }

  bool Give(int value) {
    if (GiveRadius(value)) return true;
    if (plan_.values[value].kind == Value::Radius) return SolveTogether();
    const QORPlanned second = QORShiftPlan(plan_, value, 1, against_);
    if (second == QORPlanned::Done) return true;
    if (second == QORPlanned::Impossible) return false;
    // Held for certain: equations would find no other way.
    const bool mayFollow = second == QORPlanned::Uncertain;
    const QOROutcome outcome = mayFollow ? Solve(LevelKept, HoldWithReferences(0)) : QOROutcome::Held;
    if (outcome != QOROutcome::Held) return outcome == QOROutcome::Solved || SolveTogether();
    const QORPlanned first = QORShiftPlan(plan_, value, 0, against_);
    if (first == QORPlanned::Done) return true;
    return first != QORPlanned::Impossible && (mayFollow || first == QORPlanned::Uncertain) && SolveTogether();
  }

  // ---- By equations

  using Lines = QORKeptDirections::Lines;
  inline static const std::vector<Lines> LevelKept = {QORKeptDirections::All, QORKeptDirections::Level},
                                         LevelTurned = {QORKeptDirections::None};

  // Holds as much as can be held: what others are measured from, and one element of the first changed value.
  bool SolveTogether() {
    for (const std::vector<Lines>& lines : {LevelKept, LevelTurned})
      for (const std::vector<int>& held :
           {HoldWithReferences(0), HoldWithReferences(1), ListReferences(), Hold(0), Hold(1), std::vector<int>()}) {
        const QOROutcome outcome = Solve(lines, held);
        if (outcome == QOROutcome::Solved) return true;
        if (outcome == QOROutcome::OutOfReach) break;  // the others are not held, only too short
      }
    return false;
  }

  QOROutcome Solve(const std::vector<Lines>& kept, const std::vector<int>& held) {
    QOROutcome best = QOROutcome::Held;
    for (const Lines lines : kept) {
      if (lines == QORKeptDirections::Level && !HasSlantedLine()) continue;  // the same as before
      const QOROutcome outcome = Solve(lines, held);
      if (outcome == QOROutcome::Solved) return outcome;
      if (outcome == QOROutcome::OutOfReach) best = outcome;
    }
    return best;
  }

  // Points whose distance is typed keep their direction, unless fewer would have to move without it.
  QOROutcome Solve(Lines lines, const std::vector<int>& held) {
    if (!IsPointDistanceChanged()) return QORSolvePlan(plan_, changed_, held, {lines, false}, pulled_);
    QORPlan straight = plan_;
    const QOROutcome outcome = QORSolvePlan(straight, changed_, held, {lines, true}, pulled_);
    const bool isStraight = outcome == QOROutcome::Solved;
    QORPlan turned = plan_;
    const QOROutcome other = isStraight && CountMoved(straight) < 2
                                 ? QOROutcome::Held
                                 : QORSolvePlan(turned, changed_, held, {lines, false}, pulled_);
    const bool isTurned = other == QOROutcome::Solved;
    if (isStraight && (!isTurned || CountMoved(straight) <= CountMoved(turned)))
      plan_ = std::move(straight);
    else if (isTurned)
      plan_ = std::move(turned);
    else
      return outcome == QOROutcome::OutOfReach ? outcome : other;
    return QOROutcome::Solved;
  }
  static std::ptrdiff_t CountMoved(const QORPlan& plan) {
    return std::ranges::count_if(plan.points, &QORPlan::Point::IsMoved);
  }

  bool IsPointDistanceChanged() const {
    return std::ranges::any_of(changed_, [this](int value) { return plan_.IsBetweenPoints(plan_.values[value]); });
  }
  bool HasSlantedLine() const {
    return std::ranges::any_of(plan_.curves, [this](const QORPlan::Curve& curve) {
      return curve.kind == QORPlan::Curve::Line && curve.element && !plan_.IsLevelOrUpright(curve);
    });
  }

  std::vector<int> Hold(int element) const {
    const Value& value = plan_.values[changed_.front()];
    return value.kind == Value::Radius ? std::vector<int>() : std::vector{value.curves[element]};
  }
  std::vector<int> HoldWithReferences(int element) const {
    std::vector<int> held = ListReferences();
    for (const int curve : Hold(element)) held.push_back(curve);
    return held;
  }
  // What others are measured from, and itself from nothing.
  std::vector<int> ListReferences() const {
    std::vector<int> references;
    std::vector<bool> isMeasured(plan_.curves.size());
    for (const Value& value : plan_.values)
      if (value.curves[1] >= 0) isMeasured[value.curves[1]] = true;
    for (std::size_t i = 0; i < plan_.values.size(); ++i) {
      const Value& value = plan_.values[i];
      const bool isChanged = std::ranges::find(changed_, static_cast<int>(i)) != changed_.end();
      if (!isChanged && value.curves[1] >= 0 && !isMeasured[value.curves[0]]) references.push_back(value.curves[0]);
    }
    return references;
  }

  // A circle by itself grows about its centre.
  bool GiveRadius(int index) {
    const Value& value = plan_.values[index];
    if (value.kind != Value::Radius) return false;
    QORPlan::Curve& circle = plan_.curves[value.curves[0]];
    const QORMathPoint2D centre = plan_.PlaceOf(circle);
    for (std::size_t i = 1; i < circle.points.size(); ++i)
      if (const QORPlan::Point& end = plan_.points[circle.points[i]]; end.isFixed || end.curves.size() > 1)
        return false;
    const double factor = value.wanted / circle.newRadius;
    for (std::size_t i = 1; i < circle.points.size(); ++i) {
      QORMathPoint2D& end = plan_.points[circle.points[i]].to;
      end = centre + factor * (end - centre);
    }
    circle.newRadius = value.wanted;
    return true;
  }

  QORPlan& plan_;
  std::vector<int> changed_;
  int against_ = -1, pulled_ = -1;  // values in the way of a shift, and of the equations
};

// Elements that come to touch still know where they belong.
void KeepSide(const QORPlan& plan, const Value& value) {
  if (value.kind != Value::Distance) return;
  const QORConstraintRecord record(value.constraint);
  if (!plan.IsBetweenPoints(value))
    record.KeepSide(std::signbit(value.wanted) ? QORPI : 0);
  else if (value.wanted < QORGetDefaultTolerance().length)
    record.KeepSide(std::atan2(value.way.y, value.way.x));
}

// By the dimension that shows it, and its value.
std::string Describe(const QORFeature* constraint) {
  const QORFeature* shown = constraint;
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(constraint))
    if (const QORFeature* holder = pointer.holder->IsEarly() ? pointer.holder->GetFather() : pointer.holder;
        holder && holder->IsAKindOf("DrwDimension"))
      shown = holder;
  const std::vector<double> values = QORConstraintRecord(constraint).GetValues();
  return std::string(shown->GetName().ConvertToChar()) + (values.empty() ? "" : QORNumText(" (%g)", values.front()));
}

// Nothing where the value is none for such elements.
std::string DescribeCause(const QORPlan& plan, int against) {
  if (!plan.isDrivable) return "";
  if (against >= 0) return ": " + Describe(plan.values[against].constraint) + " stands against it";
  const auto isHeld = [&plan](int curve) {
    return curve < 0 || std::ranges::any_of(plan.curves[curve].points, [&](int p) { return plan.points[p].isFixed; });
  };
  return std::ranges::all_of(plan.values.front().curves, isHeld) ? ": its elements are fixed" : "";
}

}  // namespace

HRESULT QORDriveConstraint(const QORBaseUnknown_var& constraint, std::optional<double> value) {
  const QORConstraintRecord record(constraint);
  if (record.Holds(value)) {
    if (const auto side = QORFindSide(record.GetGeometry())) record.KeepSide(*side);
    return value && FAILED(record.SetValues({*value})) ? S_FALSE : S_OK;
  }
  QORPlan plan = QORReadPlan(constraint, value);
  Solver solver(plan);
  if (!plan.isDrivable || !solver.Run()) {
    const std::string wanted = value ? QORNumText("the value %g", *value) : "its value";
    QORSysLogError(
        (Describe(&record.Fields().Record()) + " can't have " + wanted + DescribeCause(plan, solver.GetAgainst()))
            .c_str());
    return S_FALSE;
  }
  if (value && FAILED(record.SetValues({*value}))) return S_FALSE;
  for (const int changed : solver.GetChanged()) KeepSide(plan, plan.values[changed]);
  QORWritePlan(plan);
  return S_OK;
}

HRESULT QORDriveConstraints(const QORBaseUnknown_var& sketch) {
  // Only those that were changed, or whose elements were, may not hold.
  std::vector<QORVar<QORFeature>> changed;
  if (const QORFeatureAttribute* children = QORFields(sketch).Record().Find("_FtrList"))
    for (const QORFeatureValue& value : children->values) {
      QORFeature* child = value.GetFeature();
      if (child && !child->IsNull() && child->GetUpdateState().IsMarked() && QORConstraintRecord(child).FindElements())
        changed.emplace_back(child);
    }
  HRESULT result = S_OK;
  for (const QORVar<QORFeature>& each : changed) {
    const QORConstraintRecord record(each);
    if (!record.IsDriving() || !record.IsComplete()) continue;
    if (QORDriveConstraint(each) == S_OK)
      each->GetUpdateState().BuiltElsewhere();
    else
      result = S_FALSE;
  }
  return result;
}
