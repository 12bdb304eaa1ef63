// Gives values that hang together in a loop, by one system of equations: the values themselves, what joins the curves,
// and the directions that lines keep. From where the elements are the wanted values are approached in steps, so that
// everything stays on its side.
#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <queue>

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
  // The points that may move, the nearest to the changed elements first. Radii move with them.
  System(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& moving, Directions directions)
      : plan_(plan),
        changed_(changed),
        moving_(moving),
        columns_(plan.points.size(), -1),
        radii_(plan.curves.size(), -1) {
    for (const int point : moving) {
      columns_[point] = static_cast<int>(unknowns_.size());
      unknowns_.push_back(&plan.points[point].to.x);
      unknowns_.push_back(&plan.points[point].to.y);
    }
    for (std::size_t i = 0; i < plan.curves.size(); ++i) AddCurve(static_cast<int>(i), directions);
    for (std::size_t i = 0; i < plan.values.size(); ++i) AddValue(static_cast<int>(i), directions);
    Block all;
    for (std::size_t i = 0; i < equations_.size(); ++i) all.equations.push_back(static_cast<int>(i));
    for (std::size_t i = 0; i < unknowns_.size(); ++i) all.columns.push_back(static_cast<int>(i));
    blocks_.push_back(std::move(all));
  }

  // Whether nothing that may move has an influence on the changed values, or others stand against each motion.
  bool IsHeld() {
    const std::vector<double> before = GetUnknowns();
    const std::vector<double> misses = GetMisses(blocks_.front(), 0);
    const double worst = GetWorst(misses), left = Step(blocks_.front(), misses);
    SetUnknowns(before);
    constexpr double Part = 1e-3;
    return !(left <= Part * worst);
  }

  // Sets aside one point after the other that can follow the rest, because no more than two equations tie it. What
  // remains is solved as one, then they are attached again. False: too much remains.
  bool Divide(std::size_t most) {
    const int pointCount = static_cast<int>(moving_.size());
    std::vector<std::vector<int>> tying(pointCount);
    std::vector<int> openCounts(pointCount);
    std::vector<bool> isDone(equations_.size()), isAside(pointCount);
    const auto forEachPoint = [&](int equation, const auto& visit) {
      const std::vector<int>& columns = equations_[equation].columns;
      for (std::size_t i = 0; i < columns.size(); ++i)
        if (columns[i] < 2 * pointCount && columns[i] % 2 == 0) visit(columns[i] / 2);
    };
    for (int i = 0; i < static_cast<int>(equations_.size()); ++i) {
      const bool hasRadius = !equations_[i].columns.empty() && equations_[i].columns.back() >= 2 * pointCount;
      forEachPoint(i, [&](int point) {
        tying[point].push_back(i);
        openCounts[point] += hasRadius ? 3 : 1;
      });
    }
    std::priority_queue<int> ready;  // the farthest first
    constexpr int Freedom = 2;
    for (int i = 0; i < pointCount; ++i)
      if (openCounts[i] <= Freedom) ready.push(i);
    std::vector<Block> aside;
    while (!ready.empty()) {
      const int point = ready.top();
      ready.pop();
      if (isAside[point]) continue;
      isAside[point] = true;
      Block block{{}, {2 * point, 2 * point + 1}};
      for (const int equation : tying[point]) {
        if (isDone[equation]) continue;
        isDone[equation] = true;
        block.equations.push_back(equation);
        forEachPoint(equation, [&](int other) {
          if (--openCounts[other] <= Freedom && !isAside[other]) ready.push(other);
        });
      }
      if (!block.equations.empty()) aside.push_back(std::move(block));
    }
    Block core;
    for (std::size_t i = 0; i < equations_.size(); ++i)
      if (!isDone[i]) core.equations.push_back(static_cast<int>(i));
    for (int i = 0; i < static_cast<int>(unknowns_.size()); ++i)
      if (i >= 2 * pointCount || !isAside[i / 2]) core.columns.push_back(i);
    if (core.equations.size() > most) return false;
    blocks_.clear();
    if (!core.equations.empty()) blocks_.push_back(std::move(core));
    blocks_.insert(blocks_.end(), std::make_move_iterator(aside.rbegin()), std::make_move_iterator(aside.rend()));
    return true;
  }

  bool Solve() {
    // How far the changed values are from their places at the start: they give way step by step.
    for (Equation& equation : equations_) equation.lag = equation.isChanged ? equation.getMiss() : 0;
    constexpr double SmallestStep = 1.0 / 512;
    double done = 0, step = 1;
    while (done < 1) {
      const std::vector<double> before = GetUnknowns();
      const double next = std::min(1.0, done + step);
      NoteSpans();
      if (Approach(1 - next, before) && StaysOnItsSide()) {
        done = next;
        step *= 2;
        continue;
      }
      SetUnknowns(before);
      step = (next - done) / 4;
      if (step < SmallestStep) return false;
    }
    return true;
  }

 private:
  struct Equation {
    std::vector<int> columns;
    std::function<double()> getMiss;  // about a millimetre for each millimetre of motion
    bool isChanged;
    double lag = 0;
  };
  struct Block {  // that is solved by itself, when those before it are
    std::vector<int> equations, columns;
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
    if (std::ranges::any_of(line.values, [this](int value) { return IsChanged(value) && Turns(plan_.values[value]); }))
      return false;
    return directions == Directions::All || (directions <= Directions::Level && plan_.IsLevelOrUpright(line));
  }
  bool IsChanged(int value) const { return std::ranges::find(changed_, value) != changed_.end(); }
  bool Turns(const Value& value) const {
    return value.kind == Value::Angle ||
           (plan_.IsBetweenLines(value) &&
            !plan_.SpanOf(plan_.curves[value.curves[0]]).IsParallel(plan_.SpanOf(plan_.curves[value.curves[1]])));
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
    const bool isChanged = IsChanged(index);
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
      if (isChanged && directions != Directions::Level && directions != Directions::None)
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

  // The values that change keep the given part of their lag.
  bool Approach(double lagging, const std::vector<double>& before) {
    return std::ranges::all_of(blocks_, [&](const Block& block) {
      if (blocks_.size() > 1) Carry(block, before);
      return Approach(block, lagging);
    });
  }

  // A point that was set aside goes along with those that it is attached to, before it finds its exact place.
  void Carry(const Block& block, const std::vector<double>& before) {
    if (block.columns.size() != 2) return;
    std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>> others;  // where they were, and are
    for (const int equation : block.equations)
      for (const int column : equations_[equation].columns)
        if (column % 2 == 0 && column != block.columns[0] && others.size() < 2)
          others.emplace_back(QORMathPoint2D(&before[column]),
                              QORMathPoint2D(*unknowns_[column], *unknowns_[column + 1]));
    if (others.empty()) return;
    const auto& [from, to] = others.front();
    const auto& [otherFrom, otherTo] = others.back();
    const QORMathPoint2D carried =
        QORMoveBoth(from, otherFrom, to, otherTo) * QORMathPoint2D(&before[block.columns[0]]);
    *unknowns_[block.columns[0]] = carried.x;
    *unknowns_[block.columns[1]] = carried.y;
  }

  // Each step is the shortest that the equations allow.
  bool Approach(const Block& block, double lagging) {
    constexpr int Steps = 12;
    double before = 0;
    for (int i = 0; i < Steps; ++i) {
      const std::vector<double> misses = GetMisses(block, lagging);
      const double worst = GetWorst(misses);
      if (worst < Exact || (i > 0 && worst < Near && worst >= before / 2)) return true;
      if (!std::isfinite(worst) || (i > 2 && worst > before)) return false;
      before = worst;
      Step(block, misses);
    }
    return false;
  }

  std::vector<double> GetMisses(const Block& block, double lagging) const {
    std::vector<double> misses;
    for (const int i : block.equations) misses.push_back(equations_[i].getMiss() - lagging * equations_[i].lag);
    return misses;
  }
  static double GetWorst(const std::vector<double>& misses) {
    double worst = 0;
    for (const double miss : misses) worst = std::isfinite(miss) ? std::max(worst, std::abs(miss)) : HUGE_VAL;
    return worst;
  }

  // Answers what the linear equations leave of the misses.
  double Step(const Block& block, const std::vector<double>& misses) {
    struct Slope {
      std::size_t row;
      double value;
    };
    std::vector<std::vector<Slope>> slopes(block.columns.size());
    for (std::size_t row = 0; row < block.equations.size(); ++row) {
      const Equation& equation = equations_[block.equations[row]];
      for (const int column : equation.columns) {
        const auto place = std::ranges::lower_bound(block.columns, column);
        if (place == block.columns.end() || *place != column) continue;
        constexpr double Small = 1e-3;
        double& unknown = *unknowns_[column];
        const double present = unknown;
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
    if (!QORSolveLinear(matrix, multipliers)) return HUGE_VAL;
    for (std::size_t i = 0; i < slopes.size(); ++i)
      for (const Slope& slope : slopes[i]) *unknowns_[block.columns[i]] -= slope.value * multipliers[slope.row];
    return Give * GetWorst(multipliers);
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
  const std::vector<int>& moving_;
  std::vector<int> columns_, radii_;  // of the x of each point, and of each circle; negative: it stays
  std::vector<double*> unknowns_;
  std::vector<Equation> equations_;
  std::vector<Block> blocks_;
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

// What is joined to moved points alone, and tied to nothing that stays, goes along with them as it is.
class Followers {
 public:
  Followers(QORPlan& plan, const std::vector<int>& heldCurves) : plan_(plan), isKnown_(plan.points.size()) {
    std::vector<int> staying;
    for (std::size_t i = 0; i < plan.points.size(); ++i)
      if (plan.points[i].isFixed) staying.push_back(static_cast<int>(i));
    for (const int curve : heldCurves)
      staying.insert(staying.end(), plan.curves[curve].points.begin(), plan.curves[curve].points.end());
    Gather(staying);
  }
  void Move() {
    for (std::size_t i = 0; i < plan_.points.size(); ++i) {
      if (isKnown_[i] || IsMoved(static_cast<int>(i))) continue;
      std::vector<int> piece = {static_cast<int>(i)};
      const std::vector<int> joints = Gather(piece);
      if (!joints.empty()) MoveAlong(piece, joints);
    }
  }

 private:
  // Adds all that hangs together with the points. Answers the moved points that it is joined to.
  std::vector<int> Gather(std::vector<int>& points) {
    std::vector<int> joints;
    for (const int point : points) isKnown_[point] = true;
    const auto add = [&](int curve, bool isJoined) {
      for (const int point : plan_.curves[curve].points) {
        if (IsMoved(point)) {
          if (isJoined && std::ranges::find(joints, point) == joints.end()) joints.push_back(point);
        } else if (!isKnown_[point]) {
          isKnown_[point] = true;
          points.push_back(point);
        }
      }
    };
    for (std::size_t i = 0; i < points.size(); ++i)
      for (const int curve : plan_.points[points[i]].curves) {
        add(curve, true);
        for (const int value : plan_.curves[curve].values)
          for (const int tied : plan_.values[value].curves)
            if (tied >= 0) add(tied, false);
      }
    return joints;
  }

  void MoveAlong(const std::vector<int>& piece, const std::vector<int>& joints) {
    const QORPlan::Point &first = plan_.points[joints.front()], &last = plan_.points[joints.back()];
    const double turn = (last.from - first.from).GetAngleTo(last.to - first.to);
    const QORMathTransformation2D motion =
        QORMathTransformation2D({}, first.to - first.from) * QORMathTransformation2D::Rotation(first.from, turn);
    const auto holds = [&] {
      return std::ranges::all_of(piece, [&](int point) {
        return std::ranges::all_of(plan_.points[point].curves, [&](int curve) {
          return std::ranges::all_of(plan_.curves[curve].values,
                                     [&](int value) { return plan_.Holds(plan_.values[value]); });
        });
      });
    };
    for (const int point : piece) plan_.points[point].to = motion * plan_.points[point].from;
    if (holds()) return;
    for (const int point : piece) plan_.points[point].to = plan_.points[point].from;
  }

  bool IsMoved(int point) const { return plan_.points[point].to.DistanceTo(plan_.points[point].from) > Near; }

  QORPlan& plan_;
  std::vector<bool> isKnown_;
};

// What has not moved keeps its coordinates to the last bit.
void Settle(QORPlan& plan) {
  constexpr double Noise = 1e-10;
  for (QORPlan::Point& point : plan.points)
    for (double QORMathPoint2D::*coordinate : {&QORMathPoint2D::x, &QORMathPoint2D::y})
      if (std::abs(point.to.*coordinate - point.from.*coordinate) < Noise)
        point.to.*coordinate = point.from.*coordinate;
}

}  // namespace

QOROutcome QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& heldCurves,
                        Directions directions) {
  std::vector<int> points = ListByNearness(plan, changed);
  std::erase_if(points, [&](int point) {
    return std::ranges::any_of(heldCurves, [&](int curve) {
      return std::ranges::find(plan.curves[curve].points, point) != plan.curves[curve].points.end();
    });
  });
  constexpr std::size_t Most = 40;  // a system of that size takes about a millisecond
  const std::vector<int> all = points;
  if (points.size() > Most) points.resize(Most);
  QORPlan found = plan;
  if (!System(found, changed, points, directions).IsHeld()) {
    const auto solve = [&](const std::vector<int>& moving) {
      QORPlan other = plan;
      if (!System(other, changed, moving, directions).Solve()) return false;
      found = std::move(other);
      return true;
    };
    // The fewest that have to move: some that are near, without those that can stay.
    std::vector<int> moving;
    do {
      const std::size_t count = std::min(points.size(), 2 * moving.size() + 2);
      moving.assign(points.begin(), points.begin() + count);
      if (!solve(moving)) continue;
      for (std::size_t i = moving.size(); i-- > 0;) {
        std::vector<int> fewer = moving;
        fewer.erase(fewer.begin() + i);
        if (solve(fewer)) moving = std::move(fewer);
      }
      Followers(found, heldCurves).Move();
      Settle(found);
      plan = std::move(found);
      return Outcome::Solved;
    } while (moving.size() < points.size());
    if (all.size() <= Most) return Outcome::OutOfReach;
  }
  if (all.size() <= Most || directions != Directions::None) return Outcome::Held;
  found = plan;
  System system(found, changed, all, directions);
  if (!system.Divide(4 * Most)) return Outcome::Held;
  if (!system.Solve()) return Outcome::OutOfReach;
  Settle(found);
  plan = std::move(found);
  return Outcome::Solved;
}
