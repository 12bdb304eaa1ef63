// Gives values: by a shift where a piece of the plan is free to go along, else by equations.
#include <algorithm>
#include <cmath>
#include <utility>

#include "host/sketch/plan_solver.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// What has not moved keeps its coordinates and its radius to the last bit, and a typed radius is what was typed.
void Settle(QORPlan& plan) {
  const auto settle = [](double& now, double before) {
    constexpr double Noise = 1e-9;
    if (std::abs(now - before) < Noise) now = before;
  };
  for (const Value& value : plan.values)
    if (value.kind == Value::Radius) settle(plan.unknowns[plan.curves[value.curves[0]].radius].now, value.wanted);
  for (QORPlan::Unknown& unknown : plan.unknowns) settle(unknown.now, unknown.before);
}

// Lines that a value has made level or parallel may turn away again: nobody has drawn them so.
void NoteAligned(QORPlan& plan, const QOROutline& outline) {
  for (const int line : outline.GetLines()) {
    const QORMathVector2D& way = outline.GetWay(line);
    Curve& curve = plan.curves[line];
    if (way.x != 0 && way.y != 0 && curve.alignment == Curve::AsDrawn && plan.IsLevelOrUpright(curve))
      curve.alignment = Curve::MadeLevel;
  }
  for (const auto& [first, second, wereParallel] : outline.GetSides())
    if (!wereParallel && plan.AreParallel(first, second))
      plan.curves[first].alignment = plan.curves[second].alignment = Curve::MadeParallel;
}

// The points that go along with the second element of a typed distance, over everything but that. Empty: some can't
// move, or the first element is among them.
std::vector<int> FindPiece(const QORPlan& plan, int typed, const QORMathVector2D& way) {
  const auto& [held, moved] = plan.values[typed].curves;
  const auto isCrossing = [&](int index) {  // so that it allows the motion
    const Value& value = plan.values[index];
    const auto gap = value.kind == Value::Distance && !plan.IsBetweenPoints(value) ? plan.FindGap(value) : std::nullopt;
    return gap && std::abs(gap->way * way) < QORGetDefaultTolerance().angular;
  };
  std::vector<bool> isReached(plan.points.size());
  std::vector<int> piece;
  const auto add = [&](int curve) {
    for (const int point : plan.curves[curve].points)
      if (!isReached[point]) {
        isReached[point] = true;
        piece.push_back(point);
      }
  };
  add(moved);
  for (std::size_t i = 0; i < piece.size(); ++i) {
    if (plan.IsFixed(piece[i])) return {};
    for (const int curve : plan.points[piece[i]].curves) {
      if (curve == held) return {};
      add(curve);
      for (const int value : plan.curves[curve].values) {
        const auto& [first, second] = plan.values[value].curves;
        const int other = first == curve ? second : first;
        if (value != typed && other >= 0 && !isReached[plan.curves[other].points.front()] && !isCrossing(value))
          add(other);
      }
    }
  }
  return piece;
}

// A piece that hangs on the typed distance alone goes along as it is: the equations would say the same.
bool Shift(QORPlan& plan, int typed) {
  const Value& value = plan.values[typed];
  if (value.kind != Value::Distance) return false;
  const Curve &first = plan.curves[value.curves[0]], &second = plan.curves[value.curves[1]];
  if (plan.IsBetweenLines(value) && !plan.SpanOf(first).IsParallel(plan.SpanOf(second))) return false;
  const auto gap = plan.FindGap(value);
  if (!gap) return false;
  constexpr double Near = 1e-9;  // mm
  const QORMathVector2D way = plan.IsBetweenPoints(value) && gap->length < Near ? value.way : gap->way;
  const std::vector<int> piece = FindPiece(plan, typed, way);
  if (piece.empty()) return false;
  for (const int point : piece) {
    const int x = plan.points[point].x;
    plan.unknowns[x].now += (value.wanted - gap->length) * way.x;
    plan.unknowns[x + 1].now += (value.wanted - gap->length) * way.y;
  }
  return true;
}

// Who would rather stay decides which solution is found. A makeshift one counts where there is no better one.
bool TryAll(QORPlan& plan, const QOROutline& outline, QORTask task, bool isRadius, int& against) {
  const std::vector<QORPlan::Unknown> before = plan.unknowns;
  std::vector<QORPlan::Unknown> makeshift, turned;
  const QORTask::Staying first = task.staying, second = first == QORTask::First ? QORTask::Second : QORTask::First;
  const auto hasShoulders = [&] {
    for (std::size_t i = 0; i < plan.values.size(); ++i)
      if (task.isTyped[i] && !outline.ListMeasuredRows(plan.values[i], first).empty()) return true;
    return false;
  };
  int usedUpFirst = -1;
  while (true) {
    QORPlanSolver solver(plan, outline, task);
    const QORPlanSolver::Outcome outcome = solver.Solve();
    if (outcome == QORPlanSolver::Solved) {
      if (!solver.HasTurned() || (turned.empty() && task.staying != first)) return true;
      if (turned.empty()) turned = plan.unknowns;
    }
    if (!turned.empty()) {
      // Maybe nothing turns when the corners of a notch slide along its shoulders, or when the other one stays.
      task.keepsSlopes = task.staying == first && !task.keepsSlopes && hasShoulders();
      if (task.staying != first) {
        plan.unknowns = turned;
        return true;
      }
      if (!task.keepsSlopes) task.staying = second;
      plan.unknowns = before;
      continue;
    }
    if (outcome != QORPlanSolver::Makeshift && against < 0) against = solver.FindAgainst();
    if (outcome == QORPlanSolver::Makeshift && makeshift.empty()) makeshift = plan.unknowns;
    const int usedUp = solver.FindUsedUp();
    const bool bends = !isRadius && !task.bendsArches && solver.HasWholeArch();
    plan.unknowns = before;
    if (bends) {
      task.bendsArches = true;
      continue;
    }
    if (outcome == QORPlanSolver::Impossible) break;
    // What would vanish keeps its size in the next try. Where nothing helps, all move.
    const auto spare = [&task](int curve) {
      constexpr std::size_t Most = 4;
      if (curve < 0 || task.spared.size() == Most || std::ranges::find(task.spared, curve) != task.spared.end())
        return false;
      task.spared.push_back(curve);
      return true;
    };
    if (task.staying == QORTask::Nobody) {
      if (!spare(usedUp)) break;
    } else if (isRadius) {
      if (!solver.MovesOthers()) break;  // nobody makes room for a corner, unless the values beside it ask for some
      task.staying = QORTask::Nobody;
    } else if (task.staying == first) {
      usedUpFirst = usedUp;
      task.staying = second;
    } else if (spare(usedUpFirst)) {
      task.staying = first;
    } else {
      task.spared.clear();
      task.staying = QORTask::Nobody;
    }
  }
  if (!makeshift.empty()) plan.unknowns = makeshift;
  return !makeshift.empty();
}

// The open values needn't hold yet.
bool Give(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& open, int& against) {
  if (changed.size() == 1 && Shift(plan, changed.front())) return true;
  QORTask task;
  task.isTyped.resize(plan.values.size());
  task.isOpen.resize(plan.values.size());
  for (const Curve& curve : plan.curves) task.isBar.push_back(curve.alignment != Curve::AsDrawn);
  for (const int value : changed) task.isTyped[value] = true;
  for (const int value : open) task.isOpen[value] = true;
  const QOROutline outline(plan, task.isTyped);
  against = -1;
  // The plate would have to grow for a corner.
  if (std::ranges::all_of(changed, [&](int i) { return plan.values[i].kind == Value::Radius; }) &&
      std::ranges::any_of(changed, [&](int i) { return outline.IsBesideFixed(plan.values[i].curves[0]); }))
    return false;
  const bool isRadius = std::ranges::any_of(changed, [&](int i) { return plan.values[i].kind == Value::Radius; });
  // Nothing that merely stands beside a corner or an end makes room for it.
  if (isRadius) task.patience = HUGE_VAL;
  // The floor of a notch moves, and not the plate about it.
  if (changed.size() == 1 && std::ranges::any_of(outline.ListMeasuredRows(plan.values[changed.front()], 1),
                                                 [](const QOROutline::MeasuredRow& row) {
                                                   return row.opposite == QOROutline::MeasuredRow::Inside;
                                                 }))
    task.staying = QORTask::Second;
  // Of two lines that get another angle, the one that slants turns, also where the outline isn't drawn level.
  if (const Value& value = plan.values[changed.front()]; changed.size() == 1 && value.kind == Value::Angle) {
    const auto isSquare = [&](int line) { return !task.isBar[line] && outline.IsAxis(outline.GetWay(line)); };
    if (!isSquare(value.curves[0]) && isSquare(value.curves[1])) task.staying = QORTask::Second;
  }
  const auto solve = [&] { return TryAll(plan, outline, task, isRadius, against); };
  if (!solve()) {
    if (std::ranges::none_of(outline.GetLines(), [&](int line) { return outline.HasSize(line); })) return false;
    const std::vector<bool> isAligned = task.isBar;
    task.isBar.assign(plan.curves.size(), true);
    const std::vector<bool> isBar = QORPlanSolver(plan, outline, task).FindBars();
    for (std::size_t i = 0; i < isBar.size(); ++i) task.isBar[i] = isAligned[i] || isBar[i];
    for (const int value : changed)
      if (plan.values[value].kind == Value::Angle)
        for (const int line : plan.values[value].curves) task.isBar[line] = true;
    if (task.isBar == isAligned || !solve()) return false;
  }
  NoteAligned(plan, outline);
  Settle(plan);
  return true;
}

}  // namespace

bool QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, int& against) {
  const std::vector<QORPlan::Unknown> before = plan.unknowns;
  if (Give(plan, changed, {}, against)) return true;
  // Each by itself may be nearer than all at once.
  if (changed.size() == 1) return false;
  for (auto next = changed.begin(); next != changed.end(); ++next)
    if (!Give(plan, {*next}, {next + 1, changed.end()}, against)) {
      plan.unknowns = before;
      return false;
    }
  return true;
}
