/*
 * Turns a plan whose points may move into a list of functions that measure misses, and shifts
 * those points and the radii of arcs until the misses vanish. The constructor writes the equations
 * as one block; Divide can split off points that follow the rest, and IsHeld tries a single step
 * to see whether the misses can be lessened at all. Solve brings the changed values to their goal
 * in portions, solves each portion block by block through Step, and takes it back when something
 * turned too far. Trial places are written straight into the plan through unknowns_, so they are
 * saved first and put back.
 */
#include "host/sketch/plan_equations.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <queue>

#include "host/modeler/equations.h"

namespace {

// Below Exact a block counts as solved. Near is also accepted once steps no longer help, and is
// the length under which two points have no direction between them.
constexpr double Near = 1e-9, Exact = 1e-11;  // mm

// One miss that isn't finite makes the answer infinite, and it stays so whatever follows, because
// the maximum with HUGE_VAL is HUGE_VAL.
double GetWorst(const std::vector<double>& misses) {
  double worst = 0;
  for (const double miss : misses) worst = std::isfinite(miss) ? std::max(worst, std::abs(miss)) : HUGE_VAL;
  return worst;
}

}  // namespace

// The equations capture this object and references into the plan, and unknowns_ points there too.
// So the object must not be copied or moved, and the plan's lists must not grow while it is in
// use. The list of changed values is kept by reference as well.
QORPlanEquations::QORPlanEquations(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& moving,
                                   const std::vector<bool>& rides, QORKeptDirections directions)
    : plan_(plan),
      changed_(changed),
      pointCount_(static_cast<int>(moving.size())),
      columns_(plan.points.size(), -1),
      radii_(plan.curves.size(), -1) {
  // Points get their columns before any radius, x at an even one and y right after it: the second
  // moving point has 2 and 3. Divide and Carry rely on this, and on radii starting at 2 *
  // pointCount_.
  for (const int point : moving) {
    columns_[point] = static_cast<int>(unknowns_.size());
    unknowns_.push_back(&plan.points[point].to.x);
    unknowns_.push_back(&plan.points[point].to.y);
  }
  for (std::size_t i = 0; i < plan.curves.size(); ++i)
    if (std::ranges::none_of(plan.curves[i].points, [&rides](int point) { return rides[point]; }))
      AddCurve(static_cast<int>(i), directions);
  // This follows the curves because AddValue asks radii_ which radii are unknowns. The index noted
  // on the new equations lets Step name the value that resists.
  for (int i = 0; i < static_cast<int>(plan.values.size()); ++i) {
    const std::size_t first = equations_.size();
    AddValue(i, directions);
    for (std::size_t k = first; k < equations_.size(); ++k) equations_[k].value = i;
  }
  Block all;
  for (std::size_t i = 0; i < equations_.size(); ++i) all.equations.push_back(static_cast<int>(i));
  for (std::size_t i = 0; i < unknowns_.size(); ++i) all.columns.push_back(static_cast<int>(i));
  blocks_.push_back(std::move(all));
}

// ---------------------------------------------------------------------------------------------------- The equations

void QORPlanEquations::Add(const std::vector<int>& curves, Part part, Miss getMiss) {
  std::vector<int> columns;
  for (const int curve : curves) {
    for (const int point : plan_.curves[curve].points)
      if (columns_[point] >= 0) columns.insert(columns.end(), {columns_[point], columns_[point] + 1});
    if (radii_[curve] >= 0) columns.push_back(radii_[curve]);
  }
  // Divide recognizes a radius by the last column alone, so they have to be sorted. A repeated
  // column would enter its slope twice in Step.
  std::ranges::sort(columns);
  columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
  // No step can improve an equation without unknowns, so it is dropped. A changed value is kept
  // even then, so that its miss still counts and shows that it can't be met.
  if (!columns.empty() || part == Changed) equations_.push_back({std::move(columns), std::move(getMiss), part});
}
void QORPlanEquations::AddBoth(const std::vector<int>& curves, Part part,
                               const std::function<QORMathVector2D()>& getMiss) {
  Add(curves, part, [getMiss] { return getMiss().x; });
  Add(curves, part, [getMiss] { return getMiss().y; });
}

void QORPlanEquations::AddCurve(int index, QORKeptDirections directions) {
  Curve& curve = plan_.curves[index];
  const bool isArc = curve.kind == Curve::Circle && curve.points.size() == 3;
  if (isArc)
    for (const int end : {curve.points[1], curve.points[2]})
      for (const int other : plan_.points[end].curves)
        if ((IsTouched(curve) || IsTouched(plan_.curves[other])) && plan_.AreTangent(index, other, end))
          AddTangent(index, other, end);
  if (!IsTouched(curve)) return;
  // The direction is the one at construction, held by value. The miss is how far the end has
  // drifted sideways: a line of 1000 mm that turns by 0.001 radians misses by about 1 mm.
  if (curve.kind == Curve::Line && Keeps(curve, directions))
    Add({index}, Kept, [this, &curve, direction = QORMathDirection2D(plan_.SpanOf(curve))] {
      return Cross(direction, plan_.SpanOf(curve));
    });
  if (curve.kind == Curve::Mark) AddMark(index);
  if (!isArc) return;
  // The radius becomes an unknown only after the tangents were added. Their misses don't read it,
  // and if they listed its column Divide could no longer set their points aside.
  radii_[index] = static_cast<int>(unknowns_.size());
  unknowns_.push_back(&curve.newRadius);
  for (const int end : {curve.points[1], curve.points[2]})
    Add({index}, Kept, [this, &curve, end] { return GetSpan(curve.points[0], end).Norm() - curve.newRadius; });
}

void QORPlanEquations::AddTangent(int arc, int other, int end) {
  const Curve &one = plan_.curves[arc], &two = plan_.curves[other];
  if (two.kind == Curve::Circle && other < arc) return;  // has it already
  // The radius at the joint has to be square to a line, or in line with the radius of the other
  // arc. Only the other direction is scaled to unit length, so the miss remains a length.
  Add({arc, other}, Kept, [this, &one, &two, end] {
    const QORMathVector2D across = GetSpan(one.points[0], end);
    return two.kind == Curve::Line ? across * QORMathDirection2D(plan_.SpanOf(two))
                                   : Cross(across, QORMathDirection2D(GetSpan(two.points[0], end)));
  });
}

void QORPlanEquations::AddMark(int index) {
  const Curve &mark = plan_.curves[index], &carrier = plan_.curves[mark.carrier];
  const QORMathVector2D offset = plan_.PlaceOf(mark) - plan_.PlaceOf(carrier);
  if (carrier.kind == Curve::Circle) {
    // The offset as a multiple of the radius: with radius 10 and offset (6, 8) it is (0.6, 0.8),
    // so at radius 20 the mark belongs at (12, 16) from the centre.
    const QORMathVector2D way = offset / carrier.newRadius;
    AddBoth({index, mark.carrier}, Kept, [this, &mark, &carrier, way] {
      return plan_.PlaceOf(mark) - plan_.PlaceOf(carrier) - carrier.newRadius * way;
    });
    return;
  }
  // By how much the span of the curve is turned and scaled to lead to the mark.
  const bool hasSpan = carrier.points.size() == 2 && plan_.SpanOf(carrier).SquareNorm() > 0;
  // Without a usable span a fixed one stands in, which never turns or grows, so the mark simply
  // keeps its offset.
  const QORMathVector2D span = hasSpan ? plan_.SpanOf(carrier) : QORMathVector2D(1, 0);
  // For span (4, 0) and offset (1, 2) these are 0.25 and 0.5. When the span becomes (0, 8), the
  // mark belongs at 0.25 * (0, 8) + 0.5 * (-8, 0) = (-4, 2).
  const double along = offset * span / span.SquareNorm(), across = Cross(span, offset) / span.SquareNorm();
  AddBoth({index}, Kept, [this, &mark, &carrier, hasSpan, along, across] {
    const QORMathVector2D now = hasSpan ? plan_.SpanOf(carrier) : QORMathVector2D(1, 0);
    return plan_.PlaceOf(mark) - plan_.PlaceOf(carrier) - along * now - across * QORMathVector2D(-now.y, now.x);
  });
}

void QORPlanEquations::AddValue(int index, QORKeptDirections directions) {
  const Value& value = plan_.values[index];
  const Part part = IsChanged(index) ? Changed : Kept;
  const Curve& first = plan_.curves[value.curves[0]];
  const auto getMiss = [this, &value] { return plan_.GetMiss(value); };
  if (value.kind == Value::Radius) {
    if (part == Changed || radii_[value.curves[0]] >= 0) Add({value.curves[0]}, part, getMiss);
    return;
  }
  const Curve& second = plan_.curves[value.curves[1]];
  if (part == Kept && !IsTouched(first) && !IsTouched(second)) return;
  const std::vector<int> both(value.curves, value.curves + 2);
  if (value.kind == Value::Angle) {
    // The length of the second line turns the miss of an angle into one of length, comparable with
    // the other equations.
    Add(both, part, [this, &second, getMiss] { return getMiss() * plan_.SpanOf(second).Norm(); });
  } else if (plan_.IsBetweenPoints(value)) {
    AddDistanceOfPoints(value, part, directions);
  } else {
    // A distance between lines needs them parallel, which is an equation of its own. For a changed
    // value it has a lag too, so lines that start askew are turned gradually.
    if (plan_.IsBetweenLines(value))
      Add(both, part,
          [this, &first, &second] { return Cross(QORMathDirection2D(plan_.SpanOf(first)), plan_.SpanOf(second)); });
    Add(both, part, getMiss);
  }
}

void QORPlanEquations::AddDistanceOfPoints(const Value& value, Part part, QORKeptDirections directions) {
  const std::vector<int> both(value.curves, value.curves + 2);
  const auto getBetween = [this, start = plan_.curves[both[0]].points[0], end = plan_.curves[both[1]].points[0]] {
    return GetSpan(start, end);
  };
  // A length has no slope where it is zero, so points that are to coincide are asked for x and y
  // separately.
  if (value.wanted < Near) {
    AddBoth(both, part, getBetween);
    return;
  }
  // Points that coincide now have no direction of their own, so the one stored with the value
  // decides which way they part.
  const QORMathDirection2D way = getBetween().Norm() > Near ? getBetween() : QORMathVector2D(value.way);
  // As a kept equation it has no lag: the points must stay on their present direction through all
  // portions of the way.
  if (part == Changed && directions.isTyped) Add(both, Kept, [getBetween, way] { return Cross(way, getBetween()); });
  Add(both, part, [getBetween, way, &value] {
    const double distance = getBetween().Norm();
    // Close to zero the signed reach along the chosen direction replaces the length, so that Step
    // still finds a slope to follow.
    return (distance > Near ? distance : getBetween() * way) - value.wanted;
  });
}

// Not those that have to turn for a changed value.
bool QORPlanEquations::Keeps(const Curve& line, QORKeptDirections directions) const {
  // A changed distance turns its lines only if they aren't parallel yet, since AddValue then asks
  // them to become so.
  const auto turnsLine = [this](int index) {
    const Value& value = plan_.values[index];
    return IsChanged(index) &&
           (value.kind == Value::Angle ||
            (plan_.IsBetweenLines(value) &&
             !plan_.SpanOf(plan_.curves[value.curves[0]]).IsParallel(plan_.SpanOf(plan_.curves[value.curves[1]]))));
  };
  if (std::ranges::any_of(line.values, turnsLine)) return false;
  return directions.lines == QORKeptDirections::All ||
         (directions.lines == QORKeptDirections::Level && plan_.IsLevelOrUpright(line));
}

bool QORPlanEquations::IsChanged(int value) const { return std::ranges::find(changed_, value) != changed_.end(); }
bool QORPlanEquations::IsTouched(const Curve& curve) const {
  return std::ranges::any_of(curve.points, [this](int point) { return columns_[point] >= 0; });
}

// ----------------------------------------------------------------------------------------------- What is solved apart

bool QORPlanEquations::Divide(std::size_t most) {
  // For each point, the equations that contain it and how many of them are still open.
  std::vector<std::vector<int>> tying(pointCount_);
  std::vector<int> openCounts(pointCount_);
  std::vector<bool> isDone(equations_.size()), isAside(pointCount_);
  const auto forEachPoint = [&](int equation, const auto& visit) {
    const std::vector<int>& columns = equations_[equation].columns;
    for (std::size_t i = 0; i < columns.size(); ++i)
      if (columns[i] < 2 * pointCount_ && columns[i] % 2 == 0) visit(columns[i] / 2);
  };
  for (int i = 0; i < static_cast<int>(equations_.size()); ++i) {
    const bool hasRadius = !equations_[i].columns.empty() && equations_[i].columns.back() >= 2 * pointCount_;
    forEachPoint(i, [&](int point) {
      tying[point].push_back(i);
      // Three is more than Freedom, so no point of an equation with a radius can be set aside and
      // the equation stays in the core. The countdown below therefore only meets equations that
      // were counted once.
      openCounts[point] += hasRadius ? 3 : 1;
    });
  }
  std::priority_queue<int> ready;  // the farthest first
  constexpr int Freedom = 2;
  for (int i = 0; i < pointCount_; ++i)
    if (openCounts[i] <= Freedom) ready.push(i);
  std::vector<Block> aside;
  while (!ready.empty()) {
    const int point = ready.top();
    ready.pop();
    // A point is pushed again whenever its count falls while it waits, so it may come up more than
    // once.
    if (isAside[point]) continue;
    isAside[point] = true;
    Block block{{}, {2 * point, 2 * point + 1}};
    // The point takes all its open equations along. That loosens its neighbours, which may become
    // ready in turn: a chain comes off link by link from its free end.
    for (const int equation : tying[point]) {
      if (isDone[equation]) continue;
      isDone[equation] = true;
      block.equations.push_back(equation);
      forEachPoint(equation, [&](int other) {
        if (--openCounts[other] <= Freedom && !isAside[other]) ready.push(other);
      });
    }
    // A point that no open equation ties needs no block and stays where it is.
    if (!block.equations.empty()) aside.push_back(std::move(block));
  }
  Block core;
  for (std::size_t i = 0; i < equations_.size(); ++i)
    if (!isDone[i]) core.equations.push_back(static_cast<int>(i));
  for (int i = 0; i < static_cast<int>(unknowns_.size()); ++i)
    if (i >= 2 * pointCount_ || !isAside[i / 2]) core.columns.push_back(i);
  // Nothing has been replaced yet, so after a refusal the single block of all equations still
  // stands.
  if (core.equations.size() > most) return false;
  blocks_.clear();
  if (!core.equations.empty()) blocks_.push_back(std::move(core));
  // The first one set aside may depend on those that followed, so it is solved last: if point 7
  // went before point 5, the order is core, 5, 7.
  blocks_.insert(blocks_.end(), std::make_move_iterator(aside.rbegin()), std::make_move_iterator(aside.rend()));
  return true;
}

// ------------------------------------------------------------------------------------------------ The way to the
// solution

bool QORPlanEquations::IsHeld() {
  const std::vector<double> before = GetUnknowns();
  const std::vector<double> misses = GetMisses(blocks_.front(), 0);
  // Step answers what remains of the misses. A miss of 5 mm without any slope leaves all 5 mm and
  // is held; with a slope of 1 only about 5e-9 mm remain.
  const double worst = GetWorst(misses), left = Step(blocks_.front(), misses);
  SetUnknowns(before);
  constexpr double Part = 1e-3;
  // Written as a negation so that a result that isn't a number counts as held.
  return !(left <= Part * worst);
}

bool QORPlanEquations::Solve() {
  // How far the changed values are from their places at the start: they give way step by step.
  for (Equation& equation : equations_) equation.lag = equation.part == Changed ? equation.getMiss() : 0;
  constexpr double SmallestStep = 1.0 / 512;
  double done = 0, step = 1;
  while (done < 1) {
    const std::vector<double> before = GetUnknowns();
    const double next = std::min(1.0, done + step);
    NoteSpans();
    // On success the next portion doubles, on failure a quarter of the failed one is tried. From
    // the start that gives 1, 1/4, 1/16, 1/64 and 1/256; the next would be below SmallestStep, and
    // Solve gives up.
    if (Approach(1 - next, before) && StaysOnItsSide()) {
      done = next;
      step *= 2;
      continue;
    }
    SetUnknowns(before);
    step = (next - done) / 4;
    if (step < SmallestStep) {
      // Run for against_, with the full lag still to be covered. It also shifts the unknowns, so
      // after false the places in the plan are no solution.
      Step(blocks_.front(), GetMisses(blocks_.front(), 0));  // tells what is in the way
      return false;
    }
  }
  return true;
}

// The changed values keep the given part of their lag.
bool QORPlanEquations::Approach(double lagging, const std::vector<double>& before) {
  return std::ranges::all_of(blocks_, [&](const Block& block) {
    // Blocks are solved in order, so the neighbours of this point have already reached their
    // places for this portion.
    if (blocks_.size() > 1) Carry(block, before);
    return Approach(block, lagging);
  });
}

// A point that was set aside goes along with those that it is attached to, before it finds its exact place.
void QORPlanEquations::Carry(const Block& block, const std::vector<double>& before) {
  if (block.columns.size() != 2) return;
  std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>> others;  // where they were, and are
  // Two neighbours suffice to fix the motion. An even column is an x with its y behind it, as
  // equations of a point set aside contain no radius.
  for (const int equation : block.equations)
    for (const int column : equations_[equation].columns)
      if (column % 2 == 0 && column != block.columns[0] && others.size() < 2)
        others.emplace_back(QORMathPoint2D(&before[column]),
                            QORMathPoint2D(*unknowns_[column], *unknowns_[column + 1]));
  if (others.empty()) return;
  // With a single neighbour, front and back are the same pair.
  const auto& [from, to] = others.front();
  const auto& [otherFrom, otherTo] = others.back();
  const QORMathPoint2D carried = QORMoveBoth(from, otherFrom, to, otherTo) * QORMathPoint2D(&before[block.columns[0]]);
  *unknowns_[block.columns[0]] = carried.x;
  *unknowns_[block.columns[1]] = carried.y;
}

// Each step is the shortest that the equations allow.
bool QORPlanEquations::Approach(const Block& block, double lagging) {
  constexpr int Steps = 12;
  double before = 0;
  for (int i = 0; i < Steps; ++i) {
    const std::vector<double> misses = GetMisses(block, lagging);
    const double worst = GetWorst(misses);
    // The second condition accepts the limit of rounding: 4e-10 after 6e-10 is no longer halved,
    // so further steps would gain nothing.
    if (worst < Exact || (i > 0 && worst < Near && worst >= before / 2)) return true;
    // The first steps may make things worse before they get better; later a growing miss means
    // that it won't converge.
    if (!std::isfinite(worst) || (i > 2 && worst > before)) return false;
    before = worst;
    Step(block, misses);
  }
  return false;
}

std::vector<double> QORPlanEquations::GetMisses(const Block& block, double lagging) const {
  std::vector<double> misses;
  // A changed value with a lag of 8 mm is content with a miss of 2 mm when lagging is 0.25.
  for (const int i : block.equations) misses.push_back(equations_[i].getMiss() - lagging * equations_[i].lag);
  return misses;
}

// Answers what the linear equations leave of the misses.
double QORPlanEquations::Step(const Block& block, const std::vector<double>& misses) {
  struct Slope {
    std::size_t row;
    double value;
  };
  std::vector<std::vector<Slope>> slopes(block.columns.size());
  for (std::size_t row = 0; row < block.equations.size(); ++row) {
    const Equation& equation = equations_[block.equations[row]];
    for (const int column : equation.columns) {
      // Unknowns outside the block count as fixed. The search needs the columns of the block in
      // ascending order.
      const auto place = std::ranges::lower_bound(block.columns, column);
      if (place == block.columns.end() || *place != column) continue;
      constexpr double Small = 1e-3;
      double& unknown = *unknowns_[column];
      const double present = unknown;
      // The slope is measured by moving the unknown in the plan itself to both sides; the saved
      // number is put back exactly, so no rounding builds up.
      unknown = present + Small;
      const double above = equation.getMiss();
      unknown = present - Small;
      const double below = equation.getMiss();
      unknown = present;
      if (above != below) slopes[place - block.columns.begin()].push_back({row, (above - below) / (2 * Small)});
    }
  }
  // With multipliers; a little give lets equations repeat each other.
  constexpr double Give = 1e-9;
  const std::size_t count = misses.size();
  std::vector<double> matrix(count * count), multipliers = misses;
  for (std::size_t i = 0; i < count; ++i) matrix[i * count + i] = Give;
  for (const auto& column : slopes)
    for (const Slope& a : column)
      for (const Slope& b : column) matrix[a.row * count + b.row] += a.value * b.value;
  // The multipliers go in as the misses and come out as the solution. Without one, nothing is
  // moved.
  if (!QORSolveLinear(matrix, multipliers)) return HUGE_VAL;
  double hardest = 0;
  for (std::size_t i = 0; i < count; ++i) {
    const Equation& equation = equations_[block.equations[i]];
    // Only values that keep can be named as being in the way, neither joints of curves nor the
    // changed values themselves.
    if (equation.value < 0 || IsChanged(equation.value) || std::abs(multipliers[i]) <= hardest) continue;
    hardest = std::abs(multipliers[i]);
    against_ = equation.value;
  }
  // Each unknown moves by its slopes times the multipliers. Two equal equations with slope 1 and
  // miss 2 get multipliers of about 1 each, and together move it by 2, not 4.
  for (std::size_t i = 0; i < slopes.size(); ++i)
    for (const Slope& slope : slopes[i]) *unknowns_[block.columns[i]] -= slope.value * multipliers[slope.row];
  // Give times a multiplier is just the part of a miss that the linear equations leave open.
  return Give * GetWorst(multipliers);
}

// ---------------------------------------------------------------------------- Sides: between two steps nothing turns
// far

void QORPlanEquations::NoteSpans() {
  spans_.clear();
  const auto note = [this](int start, int end) {
    if (columns_[start] >= 0 || columns_[end] >= 0) spans_.push_back({start, end, GetSpan(start, end)});
  };
  for (const Curve& curve : plan_.curves)
    if (curve.kind != Curve::Mark)
      for (std::size_t i = 1; i < curve.points.size(); ++i) note(curve.points[0], curve.points[i]);
  // Points that are to coincide are left out, because their span has to shrink to nothing and
  // would fail the test of length.
  for (const Value& value : plan_.values)
    if (plan_.IsBetweenPoints(value) && value.wanted > Near)
      note(plan_.curves[value.curves[0]].points[0], plan_.curves[value.curves[1]].points[0]);
}

bool QORPlanEquations::StaysOnItsSide() const {
  constexpr double LeastCosine = 0.85;
  return std::ranges::all_of(spans_, [this](const Span& span) {
    const QORMathVector2D now = GetSpan(span.start, span.end);
    const double lengths = now.Norm() * span.before.Norm();
    // The cosine allows about 31 degrees in one portion. More is possible over several, since the
    // spans are noted anew before each. A span that had no length before has no side to keep.
    return span.before.Norm() < Near ||
           (now.Norm() > QORGetDefaultTolerance().length && now * span.before > LeastCosine * lengths);
  });
}

std::vector<double> QORPlanEquations::GetUnknowns() const {
  std::vector<double> values;
  for (const double* unknown : unknowns_) values.push_back(*unknown);
  return values;
}

void QORPlanEquations::SetUnknowns(const std::vector<double>& values) {
  for (std::size_t i = 0; i < values.size(); ++i) *unknowns_[i] = values[i];
}
