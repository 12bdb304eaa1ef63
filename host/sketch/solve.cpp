#include "host/sketch/solve.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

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
    return SolveAll();
  }
  const std::vector<int>& GetChanged() const { return changed_; }
  int GetAgainst() const { return against_; }

 private:
  static constexpr QORKeptDirections Directions[] = {QORKeptDirections::All, QORKeptDirections::LevelAndTyped,
                                                     QORKeptDirections::Level, QORKeptDirections::None};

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
    if (plan_.values[value].kind == Value::Radius) return SolveAll();
    const QORPlanned second = QORShiftPlan(plan_, value, 1, against_);
    if (second == QORPlanned::Done) return true;
    if (second == QORPlanned::Impossible) return false;
    const int* curves = plan_.values[value].curves;
    for (const QORKeptDirections directions : Directions) {
      if (second == QORPlanned::Uncertain) {
        const QOROutcome outcome = QORSolvePlan(plan_, changed_, curves[0], directions);
        if (outcome == QOROutcome::Solved) return true;
        if (outcome == QOROutcome::OutOfReach) continue;
      }
      const QORPlanned first = QORShiftPlan(plan_, value, 0, against_);
      if (first == QORPlanned::Done) return true;
      if (first != QORPlanned::Uncertain) return false;
      for (const int held : {curves[1], -1}) {
        const QOROutcome outcome = QORSolvePlan(plan_, changed_, held, directions);
        if (outcome == QOROutcome::Solved) return true;
        if (outcome == QOROutcome::OutOfReach) break;
      }
    }
    return false;
  }

  bool SolveAll() {
    return std::ranges::any_of(Directions, [this](QORKeptDirections directions) {
      return QORSolvePlan(plan_, changed_, -1, directions) == QOROutcome::Solved;
    });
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
  int against_ = -1;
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

std::string Describe(const QORFeature* constraint) { return constraint->GetName().ConvertToChar(); }

}  // namespace

HRESULT QORDriveConstraint(const QORBaseUnknown_var& constraint, std::optional<double> value) {
  const QORConstraintRecord record(constraint);
  if (!value && record.Holds()) {
    if (const auto side = QORFindSide(record.GetGeometry())) record.KeepSide(*side);
    return S_OK;
  }
  QORPlan plan = QORReadPlan(constraint, value);
  Solver solver(plan);
  if (!plan.isDrivable || !solver.Run()) {
    const int against = solver.GetAgainst();
    QORSysLogError((Describe(&record.Fields().Record()) + " can't have its value" +
                    (against < 0 ? "" : ": " + Describe(plan.values[against].constraint) + " stands against it"))
                       .c_str());
    return S_FALSE;
  }
  if (value && FAILED(record.SetValues({*value}))) return S_FALSE;
  for (const int changed : solver.GetChanged()) KeepSide(plan, plan.values[changed]);
  QORWritePlan(plan);
  return S_OK;
}

HRESULT QORDriveConstraints(const QORBaseUnknown_var& sketch) {
  HRESULT result = S_OK;
  for (const QORBaseUnknown_var& child : QORFields(sketch).GetObjects("_FtrList")) {
    if (!QORICst_var(child)) continue;
    const QORConstraintRecord record(child);
    if (record.IsDriving() && record.IsComplete() && QORDriveConstraint(child) != S_OK) result = S_FALSE;
  }
  return result;
}
