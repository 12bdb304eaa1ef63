// What a drawn centre line halves, like a shaft, grows on both sides of it.
#include <algorithm>
#include <cmath>
#include <ranges>

#include "host/drawing/axis_lines.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/sketch/constraint.h"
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

// A drawn line across a distance, which may be the centre line of what that is the width of.
class Candidate {
 public:
  Candidate(const QORPlan& plan, const Value& distance, const std::vector<int>& corners, const QORMathPoint2D& start,
            const QORMathPoint2D& end)
      : plan_(plan),
        distance_(distance),
        corners_(corners),
        axis_(start, end),
        length_(start.DistanceTo(end)),
        first_(GetPoint(distance.curves[0])),
        second_(GetPoint(distance.curves[1])) {}
  const QORMathLine2D& GetAxis() const { return axis_; }

  bool IsCentreLine() const {
    return (IsOnIt(first_) || IsOnIt(second_) || AreOpposite(first_, second_)) && IsInTheMiddle() &&
           std::ranges::all_of(distance_.curves, [this](int element) { return HasLike(element) && !IsTied(element); });
  }

 private:
  int GetPoint(int element) const { return plan_.curves[element].points[0]; }
  double GetAside(int point) const { return ::GetAside(plan_.GetDrawn(point), axis_); }
  bool IsOnIt(int point) const { return std::abs(GetAside(point)) < Exact; }
  bool AreOpposite(int point, int other) const { return std::abs(GetAside(point) + GetAside(other)) < Exact; }
  bool IsAlike(int point) const {
    return std::ranges::any_of(corners_, [&](int other) { return plan_.AreAlike(point, other, axis_); });
  }
  bool HasLike(int element) const {
    return std::ranges::any_of(plan_.curves[element].points, [this](int end) { return IsAlike(end); });
  }

  // The corners reach as far on both its sides, and at least half of them lie alike. Most of what they reach lies
  // beside the line, and that goes on beyond it, unlike a shelf.
  bool IsInTheMiddle() const {
    std::vector<int> beside = corners_;
    std::erase_if(beside, [this](int corner) { return IsOnIt(corner); });
    if (beside.empty()) return false;
    const auto getAlong = [this](int corner) { return axis_.Project(plan_.GetDrawn(corner)); };
    const auto [lowest, highest] = std::ranges::minmax(beside, {}, [this](int corner) { return GetAside(corner); });
    const auto [start, end] = std::ranges::minmax(beside | std::views::transform(getAlong));
    return AreOpposite(lowest, highest) &&
           2 * std::ranges::count_if(beside, [this](int corner) { return IsAlike(corner); }) >= std::ssize(beside) &&
           (start > Exact || end < length_ - Exact) &&
           2 * (std::min(end, length_) - std::max(start, 0.0)) > end - start;
  }

  // By a distance that would take something along on one side alone, like a hole, or make another step narrower when
  // this one gets wider.
  bool IsTied(int element) const {
    const int own = GetPoint(element);
    const auto isAgainst = [&](int curve) {
      const int point = GetPoint(curve);
      return std::ranges::count(corners_, point) == 0 ||
             (GetAside(own) * GetAside(point) < 0 && !AreOpposite(own, point) && IsAlike(point));
    };
    const auto leadsAgainst = [&](const Value& value) {
      return value.kind == Value::Distance && std::abs(value.way * distance_.way) > Exact &&
             std::ranges::any_of(value.curves, isAgainst);
    };
    return !IsOnIt(own) && std::ranges::any_of(plan_.points[own].curves,
                                               [&](int joined) { return plan_.HasValue(joined, leadsAgainst); });
  }

  const QORPlan& plan_;
  const Value& distance_;
  const std::vector<int>& corners_;
  const QORMathLine2D axis_;
  const double length_;
  const int first_, second_;
};

}  // namespace

bool QORPlan::AreAlike(int point, int other, const QORMathLine2D& axis) const {
  const QORMathPoint2D place = GetDrawn(point), otherPlace = GetDrawn(other);
  return std::abs((otherPlace - place) * axis.GetDirection()) < Exact &&
         std::abs(GetAside(place, axis) + GetAside(otherPlace, axis)) < Exact;
}

// There are thousands of other things in a view: what they are is asked last.
std::optional<QORMathLine2D> QORPlan::FindAxis(const Value& distance) const {
  const std::vector<int> corners = distance.kind == Value::Distance ? ListCorners(*this, distance) : std::vector<int>();
  const QORIView_var view = QORConstraintRecord(distance.constraint).GetView();
  if (corners.empty() || !view) return {};
  static const QORAttributeKey &childrenKey = *QORAttributeKey::Find("_FtrList"),
                               &dataKey = *QORAttributeKey::Find("Data");
  for (const QORBaseUnknown_var& holder : {QORBaseUnknown_var(view), QORBaseUnknown_var(view->GetAnnotationHolder())}) {
    const QORFeatureAttribute* const children = QORFields(holder).Record().Find(childrenKey);
    if (!children) continue;
    for (const QORFeatureValue& child : children->values) {
      const QORFeature* const drawn = child.GetFeature();
      const QORFeatureAttribute* const data = drawn ? drawn->Find(dataKey) : nullptr;
      if (!data || data->values.size() != 4) continue;
      const auto at = [&](int i) {
        return QORMathPoint2D(QORValueAs<double>(&data->values[i]), QORValueAs<double>(&data->values[i + 1])) - *origin;
      };
      const QORMathPoint2D start = at(0), end = at(2);
      if (std::abs((end - start) * distance.way) > Exact || start.DistanceTo(end) < QORGetDefaultTolerance().length)
        continue;
      const Candidate line(*this, distance, corners, start, end);
      if (line.IsCentreLine() && (drawn->IsAKindOf("2DLine") || QORIsAxisOrCentreLine(drawn))) return line.GetAxis();
    }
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
