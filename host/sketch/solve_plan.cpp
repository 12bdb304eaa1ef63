// Gives values that hang together in a loop, by equations: chooses who may move, and takes along what rides on them.
#include <algorithm>
#include <cmath>

#include "host/sketch/plan_equations.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;
using Outcome = QOROutcome;
using System = QORPlanEquations;

constexpr double Near = 1e-9;  // mm

// Which points ride on others: no value speaks of them, and they are joined to one valued point alone, or to two whose
// distance is a value.
std::vector<bool> FindRiders(const QORPlan& plan) {
  const auto isBare = [&plan](int point) {
    return !plan.points[point].isFixed && std::ranges::all_of(plan.points[point].curves, [&plan](int curve) {
      return std::ranges::all_of(plan.curves[curve].values,
                                 [&plan](int value) { return plan.values[value].kind == Value::Radius; });
    });
  };
  const auto areTied = [&plan](int first, int second) {
    return std::ranges::any_of(plan.values, [&](const Value& value) {
      if (value.kind == Value::Radius || !plan.IsBetweenPoints(value)) return false;
      const int one = plan.curves[value.curves[0]].points[0], other = plan.curves[value.curves[1]].points[0];
      return (one == first && other == second) || (one == second && other == first);
    });
  };
  std::vector<bool> rides(plan.points.size()), isKnown(plan.points.size());
  for (int i = 0; i < static_cast<int>(plan.points.size()); ++i) {
    if (isKnown[i] || !isBare(i)) continue;
    std::vector<int> piece = {i}, joints;
    isKnown[i] = true;
    for (std::size_t k = 0; k < piece.size(); ++k)
      for (const int curve : plan.points[piece[k]].curves)
        for (const int point : plan.curves[curve].points) {
          if (!isBare(point)) {
            if (std::ranges::find(joints, point) == joints.end()) joints.push_back(point);
          } else if (!isKnown[point]) {
            isKnown[point] = true;
            piece.push_back(point);
          }
        }
    if (joints.size() == 1 || (joints.size() == 2 && areTied(joints[0], joints[1])))
      for (const int point : piece) rides[point] = true;
  }
  return rides;
}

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

// What has not moved keeps its coordinates and its radius to the last bit, and a typed radius is what was typed.
void Settle(QORPlan& plan) {
  const auto settle = [](double& now, double before) {
    constexpr double Noise = 1e-10;
    if (std::abs(now - before) < Noise) now = before;
  };
  for (QORPlan::Point& point : plan.points) {
    settle(point.to.x, point.from.x);
    settle(point.to.y, point.from.y);
  }
  for (const Value& value : plan.values)
    if (value.kind == Value::Radius) settle(plan.curves[value.curves[0]].newRadius, value.wanted);
  for (Curve& curve : plan.curves) settle(curve.newRadius, curve.radius);
}

}  // namespace

QOROutcome QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& heldCurves,
                        QORKeptDirections directions, int& against) {
  std::vector<int> points = ListByNearness(plan, changed);
  const std::vector<bool> rides = FindRiders(plan);
  std::erase_if(points, [&](int point) {
    return rides[point] || std::ranges::any_of(heldCurves, [&](int curve) {
             return std::ranges::find(plan.curves[curve].points, point) != plan.curves[curve].points.end();
           });
  });
  constexpr std::size_t Most = 40;  // a system of that size takes about a millisecond
  const std::vector<int> all = points;
  if (points.size() > Most) points.resize(Most);
  QORPlan found = plan;
  System whole(found, changed, points, rides, directions);
  if (whole.IsHeld()) {
    against = whole.GetAgainst();
  } else {
    const auto solve = [&](const std::vector<int>& moving) {
      QORPlan other = plan;
      System system(other, changed, moving, rides, directions);
      if (!system.Solve()) {
        against = system.GetAgainst();
        return false;
      }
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
  if (all.size() <= Most || directions.lines != QORKeptDirections::None || directions.isTyped) return Outcome::Held;
  found = plan;
  System system(found, changed, all, rides, directions);
  if (!system.Divide(4 * Most)) return Outcome::Held;
  if (!system.Solve()) return Outcome::OutOfReach;
  Followers(found, heldCurves).Move();
  Settle(found);
  plan = std::move(found);
  return Outcome::Solved;
}
