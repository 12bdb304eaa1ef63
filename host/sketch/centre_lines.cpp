// What a drawn centre line halves, like a shaft, grows on both sides of it.
#include <algorithm>
#include <cmath>

#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

constexpr double Exact = 1e-7;  // mm

double GetAside(const QORMathPoint2D& place, const QORMathLine2D& axis) {
  return Cross(axis.GetDirection(), place - axis.GetOrigin());
}

// Of the outlines that the distance leads between. Empty: it doesn't begin and end in corners.
std::vector<int> ListCorners(const QORPlan& plan, const Value& distance) {
  std::vector<int> corners;
  for (const int element : distance.curves)
    for (const int joined : plan.points[plan.curves[element].points[0]].curves)
      if (plan.curves[joined].IsEdge())
        for (const int edge : plan.ListOutline(joined))
          for (const int end : plan.curves[edge].GetEnds())
            if (std::ranges::count(corners, end) == 0) corners.push_back(end);
  const auto isCorner = [&](int element) { return std::ranges::count(corners, plan.curves[element].points[0]) > 0; };
  return std::ranges::all_of(distance.curves, isCorner) ? corners : std::vector<int>();
}

// By a distance that would take something along on one side alone.
bool IsTied(const QORPlan& plan, int element, const std::vector<int>& corners, const QORMathLine2D& axis) {
  const auto isAlone = [&](int curve) {
    const int point = plan.curves[curve].points[0];
    const auto isAlike = [&](int other) { return plan.AreAlike(point, other, axis); };
    return std::ranges::count(corners, point) == 0 &&
           std::ranges::none_of(std::views::iota(0, static_cast<int>(plan.points.size())), isAlike);
  };
  return plan.HasValue(element, [&](const Value& value) {
    return value.kind == Value::Distance && std::ranges::any_of(value.curves, isAlone);
  });
}

// Whether most of what the corners reach lies beside the line, and the line goes on beyond it, unlike a shelf.
bool RunsAlong(const QORPlan& plan, const QORMathPoint2D& start, const QORMathPoint2D& end,
               const std::vector<int>& corners) {
  const QORMathLine2D line(start, end);
  const double length = start.DistanceTo(end);
  double low = HUGE_VAL, high = -HUGE_VAL;
  for (const int corner : corners) {
    const double along = line.Project(plan.GetDrawn(corner));
    low = std::min(low, along);
    high = std::max(high, along);
  }
  return (low > Exact || high < length - Exact) && 2 * (std::min(high, length) - std::max(low, 0.0)) > high - low;
}

}  // namespace

bool QORPlan::AreAlike(int point, int other, const QORMathLine2D& axis) const {
  const QORMathPoint2D place = GetDrawn(point), otherPlace = GetDrawn(other);
  return std::abs((otherPlace - place) * axis.GetDirection()) < Exact &&
         std::abs(GetAside(place, axis) + GetAside(otherPlace, axis)) < Exact;
}

std::optional<QORMathLine2D> QORPlan::FindAxis(const Value& distance) const {
  if (distance.kind != Value::Distance) return {};
  const std::vector<int> corners = ListCorners(*this, distance);
  for (const auto& [start, end] : lines) {
    const QORMathLine2D axis(start, end);
    const auto getAside = [&](int point) { return GetAside(GetDrawn(point), axis); };
    const auto isOnIt = [&](int point) { return std::abs(getAside(point)) < Exact; };
    const auto isTied = [&](int element) {
      return !isOnIt(curves[element].points[0]) && IsTied(*this, element, corners, axis);
    };
    const int first = curves[distance.curves[0]].points[0], second = curves[distance.curves[1]].points[0];
    const bool isHalf = isOnIt(first) || isOnIt(second), isWhole = std::abs(getAside(first) + getAside(second)) < Exact;
    if (std::abs(axis.GetDirection() * distance.way) > Exact || !(isHalf || isWhole)) continue;
    std::vector<int> beside = corners;
    std::erase_if(beside, isOnIt);
    const auto isAlike = [&](int corner) {
      return std::ranges::any_of(beside, [&](int other) { return AreAlike(corner, other, axis); });
    };
    if (!beside.empty() && 2 * std::ranges::count_if(beside, isAlike) >= std::ssize(beside) &&
        RunsAlong(*this, start, end, beside) && std::ranges::none_of(distance.curves, isTied))
      return axis;
  }
  return {};
}

// What lies on the line stays there.
void QORWishes::KeepAboutAxes() {
  const int count = static_cast<int>(plan_.points.size());
  for (const Value& value : plan_.GetTyped()) {
    if (!value.axis) continue;
    std::vector<Wish> wishes;
    for (int i = 0; i < count; ++i)
      for (int k = i; k < count; ++k)
        if (plan_.AreAlike(i, k, *value.axis)) {
          const Sum both = {{{~i, 1}, {~k, 1}}};
          wishes.push_back({both, value.way, GetSum(both).GetValue() * value.way});
        }
    if (KeepAll(wishes, Free)) aboutAxes_.push_back(&value);
  }
}

// Where both sides of a shaft move, those of its other steps rest: from its end faces on.
void QORWishes::RestEnds() {
  for (const Value* value : aboutAxes_)
    for (const Curve& edge : plan_.curves) {
      if (!edge.IsEdge()) continue;
      const auto [start, end] = edge.GetEnds();
      if (!plan_.AreAlike(start, end, *value->axis)) continue;
      for (const int point : {start, end}) KeepPlace(point, value->way, dear_);
    }
}
