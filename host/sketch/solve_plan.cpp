// Gives values that hang together in a loop, by one system of equations: the values themselves, what joins the curves,
// and the directions that lines keep. From where the elements are the wanted values are approached in steps, so that
// everything stays on its side.
#include <algorithm>
#include <cmath>
#include <functional>

#include "host/modeler/equations.h"
#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

constexpr double Near = 1e-9;  // mm
constexpr double Exact = 1e-11;
const QORTolerance& Tolerance = QORGetDefaultTolerance();

using Outcome = QOROutcome;
using Directions = QORKeptDirections;

class System {
 public:
  // The points that may move; radii move with them.
  System(QORPlan& plan, const std::vector<int>& changed, const std::vector<bool>& mayMove, Directions directions)
      : plan_(plan), changed_(changed), columns_(plan.points.size(), -1), radii_(plan.curves.size(), -1) {
    for (std::size_t i = 0; i < plan.points.size(); ++i)
      if (mayMove[i]) {
        columns_[i] = static_cast<int>(unknowns_.size());
        unknowns_.push_back(&plan.points[i].to.x);
        unknowns_.push_back(&plan.points[i].to.y);
      }
    for (std::size_t i = 0; i < plan.curves.size(); ++i) AddCurve(static_cast<int>(i), directions);
    for (std::size_t i = 0; i < plan.values.size(); ++i) AddValue(static_cast<int>(i), directions);
  }

  Outcome Solve() {
    // How far the changed values are from their places at the start: they give way step by step.
    for (Equation& equation : equations_) equation.lag = equation.isChanged ? equation.getMiss() : 0;
    double done = 0, step = 1;
    constexpr double SmallestStep = 1.0 / 512;
    for (bool isFirst = true; done < 1; isFirst = false) {
      const std::vector<double> before = GetUnknowns();
      const double next = std::min(1.0, done + step);
      NoteSpans();
      const Outcome outcome = Approach(1 - next, isFirst);
      if (outcome == Outcome::Solved && StaysOnItsSide()) {
        done = next;
        step *= 2;
        continue;
      }
      SetUnknowns(before);
      if (outcome == Outcome::Held) return outcome;
      step = (next - done) / 4;
      if (step < SmallestStep) return Outcome::OutOfReach;
    }
    return Outcome::Solved;
  }

 private:
  struct Equation {
    std::vector<int> columns;
    std::function<double()> getMiss;  // about a millimetre for each millimetre of motion
    bool isChanged;
    double lag = 0;
  };

  // ---- The equations

  void Add(const std::vector<int>& curves, std::function<double()> getMiss, bool isChanged = false) {
    std::vector<int> columns;
    for (const int curve : curves) {
      for (const int point : plan_.curves[curve].points)
        if (columns_[point] >= 0) columns.insert(columns.end(), {columns_[point], columns_[point] + 1});
      if (radii_[curve] >= 0) columns.push_back(radii_[curve]);
    }
    std::ranges::sort(columns);
    columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
    if (!columns.empty() || isChanged) equations_.push_back({std::move(columns), std::move(getMiss), isChanged});
  }
  void AddBoth(const std::vector<int>& curves, const std::function<QORMathVector2D()>& getMiss,
               bool isChanged = false) {
    Add(
        curves, [getMiss] { return getMiss().x; }, isChanged);
    Add(
        curves, [getMiss] { return getMiss().y; }, isChanged);
  }

  bool IsTouched(const Curve& curve) const {
    return std::ranges::any_of(curve.points, [this](int point) { return columns_[point] >= 0; });
  }

  void AddCurve(int index, Directions directions) {
    Curve& curve = plan_.curves[index];
    if (!IsTouched(curve)) return;
    if (curve.kind == Curve::Line && Keeps(curve, directions)) KeepDirection(curve.points[0], curve.points[1], index);
    if (curve.kind == Curve::Mark) AddMark(index);
    if (curve.kind != Curve::Circle || curve.points.size() < 3) return;
    radii_[index] = static_cast<int>(unknowns_.size());
    unknowns_.push_back(&curve.newRadius);
    for (const int i : {1, 2}) {
      const int end = curve.points[i];
      Add({index},
          [this, &curve, end] { return (plan_.points[end].to - plan_.PlaceOf(curve)).Norm() - curve.newRadius; });
      for (const int other : plan_.points[end].curves)
        if (plan_.AreTangent(index, other, end)) AddTangent(index, other, end);
    }
  }
  bool Keeps(const Curve& line, Directions directions) const {
    return directions == Directions::All || (directions != Directions::None && plan_.IsLevelOrUpright(line));
  }
  void KeepDirection(int start, int end, int curve) {
    const QORMathDirection2D direction = plan_.points[end].to - plan_.points[start].to;
    Add({curve},
        [this, start, end, direction] { return Cross(direction, plan_.points[end].to - plan_.points[start].to); });
  }
  void AddTangent(int arc, int other, int end) {
    const Curve &one = plan_.curves[arc], &two = plan_.curves[other];
    if (two.kind == Curve::Circle && other < arc) return;  // has it already
    Add({arc, other}, [this, &one, &two, end] {
      const QORMathVector2D across = plan_.points[end].to - plan_.PlaceOf(one);
      return two.kind == Curve::Line ? across * QORMathDirection2D(plan_.SpanOf(two))
                                     : Cross(across, QORMathDirection2D(plan_.points[end].to - plan_.PlaceOf(two)));
    });
  }
  void AddMark(int index) {
    const Curve &mark = plan_.curves[index], &carrier = plan_.curves[mark.carrier];
    const QORMathVector2D offset = plan_.PlaceOf(mark) - plan_.PlaceOf(carrier);
    if (carrier.kind == Curve::Circle) {
      const QORMathVector2D way = offset / carrier.newRadius;
      AddBoth({index, mark.carrier}, [this, &mark, &carrier, way] {
        return plan_.PlaceOf(mark) - plan_.PlaceOf(carrier) - carrier.newRadius * way;
      });
      return;
    }
    // By how much the span of the curve is turned and scaled to lead to the mark.
    const bool hasSpan = carrier.points.size() == 2 && plan_.SpanOf(carrier).SquareNorm() > 0;
    const QORMathVector2D span = hasSpan ? plan_.SpanOf(carrier) : QORMathVector2D(1, 0);
    const double along = offset * span / span.SquareNorm(), across = Cross(span, offset) / span.SquareNorm();
    AddBoth({index}, [this, &mark, &carrier, hasSpan, along, across] {
      const QORMathVector2D now = hasSpan ? plan_.SpanOf(carrier) : QORMathVector2D(1, 0);
      return plan_.PlaceOf(mark) - plan_.PlaceOf(carrier) - along * now - across * QORMathVector2D(-now.y, now.x);
    });
  }

  void AddValue(int index, Directions directions) {
    const Value& value = plan_.values[index];
    const bool isChanged = std::ranges::find(changed_, index) != changed_.end();
    const Curve& first = plan_.curves[value.curves[0]];
    if (value.kind == Value::Radius) {
      if (radii_[value.curves[0]] >= 0)
        Add(
            {value.curves[0]}, [this, &value] { return plan_.GetMiss(value); }, isChanged);
      return;
    }
    const Curve& second = plan_.curves[value.curves[1]];
    if (!isChanged && !IsTouched(first) && !IsTouched(second)) return;
    const std::vector<int> both(value.curves, value.curves + 2);
    if (value.kind == Value::Angle) {
      Add(
          both, [this, &value, &second] { return plan_.GetMiss(value) * plan_.SpanOf(second).Norm(); }, isChanged);
      return;
    }
    if (plan_.IsBetweenPoints(value)) {
      const auto getBetween = [this, &first, &second] { return plan_.PlaceOf(second) - plan_.PlaceOf(first); };
      const QORMathDirection2D way = getBetween().Norm() > Near ? getBetween() : QORMathVector2D(value.way);
      if (value.wanted < Near) {
        AddBoth(both, getBetween, isChanged);
        return;
      }
      if (isChanged && directions <= Directions::LevelAndTyped)
        Add(both, [getBetween, way] { return Cross(way, getBetween()); });
      Add(
          both,
          [getBetween, way, &value] {
            const double distance = getBetween().Norm();
            return (distance > Near ? distance : getBetween() * way) - value.wanted;
          },
          isChanged);
      return;
    }
    if (plan_.IsBetweenLines(value))
      Add(
          both,
          [this, &first, &second] { return Cross(QORMathDirection2D(plan_.SpanOf(first)), plan_.SpanOf(second)); },
          isChanged);
    Add(
        both, [this, &value] { return plan_.GetMiss(value); }, isChanged);
  }

  // ---- The way to the solution

  // The values that change keep the given part of their lag. Each step is the shortest that the equations allow.
  Outcome Approach(double lagging, bool isFirst) {
    constexpr int Steps = 12;
    double before = 0;
    for (int i = 0; i < Steps; ++i) {
      std::vector<double> misses;
      double worst = 0;
      for (const Equation& equation : equations_) {
        misses.push_back(equation.getMiss() - lagging * equation.lag);
        if (!std::isfinite(misses.back())) return Outcome::OutOfReach;
        worst = std::max(worst, std::abs(misses.back()));
      }
      if (worst < Exact || (worst < Near && worst >= before / 2 && i > 0)) return Outcome::Solved;
      if (i > 2 && worst > before) return Outcome::OutOfReach;
      before = worst;
      const double left = Step(misses);
      if (isFirst && i == 0 && left > 1e-3 * worst) return Outcome::Held;
    }
    return Outcome::OutOfReach;
  }

  // Answers what the linear equations leave of the misses.
  double Step(const std::vector<double>& misses) {
    const std::size_t count = equations_.size();
    struct Slope {
      std::size_t equation;
      double value;
    };
    std::vector<std::vector<Slope>> slopes(unknowns_.size());
    for (std::size_t i = 0; i < count; ++i)
      for (const int column : equations_[i].columns) {
        constexpr double Small = 1e-3;
        double& unknown = *unknowns_[column];
        const double present = unknown;
        unknown = present + Small;
        const double above = equations_[i].getMiss();
        unknown = present - Small;
        const double below = equations_[i].getMiss();
        unknown = present;
        if (above != below) slopes[column].push_back({i, (above - below) / (2 * Small)});
      }
    // With multipliers; a little give lets equations repeat each other.
    constexpr double Give = 1e-9;
    std::vector<double> matrix(count * count), multipliers = misses;
    for (std::size_t i = 0; i < count; ++i) matrix[i * count + i] = Give;
    for (const auto& column : slopes)
      for (const Slope& a : column)
        for (const Slope& b : column) matrix[a.equation * count + b.equation] += a.value * b.value;
    if (!QORSolveLinear(matrix, multipliers)) return std::numeric_limits<double>::infinity();
    for (std::size_t i = 0; i < slopes.size(); ++i)
      for (const Slope& slope : slopes[i]) *unknowns_[i] -= slope.value * multipliers[slope.equation];
    return Give * std::abs(*std::ranges::max_element(multipliers, {}, [](double m) { return std::abs(m); }));
  }

  // ---- Sides: between two steps nothing turns far

  void NoteSpans() {
    spans_.clear();
    const auto note = [this](int start, int end) {
      if (columns_[start] >= 0 || columns_[end] >= 0) spans_.push_back({start, end, GetSpan(start, end)});
    };
    for (const Curve& curve : plan_.curves)
      if (curve.kind != Curve::Mark)
        for (std::size_t i = 1; i < curve.points.size(); ++i) note(curve.points[0], curve.points[i]);
    for (const Value& value : plan_.values)
      if (plan_.IsBetweenPoints(value) && value.wanted > Near)
        note(plan_.curves[value.curves[0]].points[0], plan_.curves[value.curves[1]].points[0]);
  }
  bool StaysOnItsSide() const {
    constexpr double LeastCosine = 0.85;
    return std::ranges::all_of(spans_, [this](const Span& span) {
      const QORMathVector2D now = GetSpan(span.start, span.end);
      const double lengths = now.Norm() * span.before.Norm();
      return span.before.Norm() < Near || (now.Norm() > Tolerance.length && now * span.before > LeastCosine * lengths);
    });
  }
  QORMathVector2D GetSpan(int start, int end) const { return plan_.points[end].to - plan_.points[start].to; }

  std::vector<double> GetUnknowns() const {
    std::vector<double> values;
    for (const double* unknown : unknowns_) values.push_back(*unknown);
    return values;
  }
  void SetUnknowns(const std::vector<double>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) *unknowns_[i] = values[i];
  }

  QORPlan& plan_;
  const std::vector<int>& changed_;
  std::vector<int> columns_, radii_;  // of the x of each point, and of each circle; negative: it stays
  std::vector<double*> unknowns_;
  std::vector<Equation> equations_;
  struct Span {
    int start, end;
    QORMathVector2D before;
  };
  std::vector<Span> spans_;
};

// The points by how near they hang to the changed elements, the nearest first.
std::vector<int> ListByNearness(const QORPlan& plan, const std::vector<int>& changed) {
  std::vector<int> points;
  std::vector<bool> isKnown(plan.points.size());
  const auto add = [&](int curve) {
    for (const int point : plan.curves[curve].points)
      if (!isKnown[point] && !plan.points[point].isFixed) {
        isKnown[point] = true;
        points.push_back(point);
      }
  };
  for (const int i : {1, 0})
    for (const int value : changed)
      if (plan.values[value].curves[i] >= 0) add(plan.values[value].curves[i]);
  for (std::size_t i = 0; i < points.size(); ++i)
    for (const int curve : plan.points[points[i]].curves) {
      add(curve);
      for (const int value : plan.curves[curve].values)
        for (const int tied : plan.values[value].curves)
          if (tied >= 0) add(tied);
    }
  return points;
}

}  // namespace

QOROutcome QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, int held, QORKeptDirections directions) {
  std::vector<int> points = ListByNearness(plan, changed);
  if (held >= 0) {
    const std::vector<int>& staying = plan.curves[held].points;
    std::erase_if(points, [&](int point) { return std::ranges::find(staying, point) != staying.end(); });
  }
  constexpr std::size_t Most = 60;  // a system of that size takes some milliseconds
  if (points.size() > Most) points.resize(Most);
  const auto solve = [&](const std::vector<int>& moving, QORPlan& solved) {
    std::vector<bool> mayMove(plan.points.size());
    for (const int point : moving) mayMove[point] = true;
    return System(solved, changed, mayMove, directions).Solve();
  };
  QORPlan found = plan;
  if (const Outcome outcome = solve(points, found); outcome != Outcome::Solved) return outcome;
  // The fewest that have to move: the farthest are held first.
  for (std::size_t i = points.size(); i-- > 0;) {
    std::vector<int> fewer = points;
    fewer.erase(fewer.begin() + i);
    QORPlan other = plan;
    if (solve(fewer, other) != Outcome::Solved) continue;
    points = std::move(fewer);
    found = std::move(other);
  }
  for (QORPlan::Point& point : found.points)
    if (point.to.DistanceTo(point.from) < Near) point.to = point.from;
  plan = std::move(found);
  return Outcome::Solved;
}
