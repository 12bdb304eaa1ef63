// What a drawn centre line halves, like a shaft, grows on both sides of it, and keeps its shoulders square to it.
#include <algorithm>
#include <cmath>
#include <numeric>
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

// The first line in the view that is wanted, tied to the plan or not. There are thousands of other things: what they
// are is asked last.
template <typename IsWanted>
bool FindLine(const QORIView_var& view, const IsWanted& isWanted) {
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
        return QORMathPoint2D(QORValueAs<double>(&data->values[i]), QORValueAs<double>(&data->values[i + 1]));
      };
      if (isWanted(at(0), at(2), drawn) && (drawn->IsAKindOf("2DLine") || QORIsAxisOrCentreLine(drawn))) return true;
    }
  }
  return false;
}

// A drawn line across or along a distance, which may be the centre line of what that is the width or a length of.
class Candidate {
 public:
  Candidate(const QORPlan& plan, const Value& distance, const std::vector<int>& corners, const QORMathPoint2D& start,
            const QORMathPoint2D& end)
      : plan_(plan), distance_(distance), corners_(corners), axis_(start, end), length_(start.DistanceTo(end)) {}
  const QORMathLine2D& GetAxis() const { return axis_; }

  bool IsOfWidth(const QORIView_var& view) const {
    const int first = GetPoint(distance_.curves[0]), second = GetPoint(distance_.curves[1]);
    return std::abs(axis_.GetDirection() * distance_.way) < Exact &&
           (IsOnIt(first) || IsOnIt(second) || AreOpposite(first, second)) && IsInTheMiddle() &&
           std::ranges::all_of(distance_.curves,
                               [this](int element) { return HasLike(element) && !IsTied(element); }) &&
           RunsAlong() && GoesOnBeyond(view);
  }

  // That leads to one half of a shoulder. The other one is in the same outline, unless the line is an axis, as of a
  // bush in section: beside any other one may be two rows of rooms.
  bool IsOfLength(const QORIView_var& view, const QORFeature* drawn) const {
    return std::abs(Cross(axis_.GetDirection(), distance_.way)) < Exact && RunsAlong() &&
           (LeadsToShoulder(corners_) || (QORIsAxisOrCentreLine(drawn) && LeadsToShoulder(ListAllPoints()))) &&
           GoesOnBeyond(view);
  }

 private:
  int GetPoint(int element) const { return plan_.curves[element].points[0]; }
  double GetAside(int point) const { return ::GetAside(plan_.GetDrawn(point), axis_); }
  bool IsOnIt(int point) const { return std::abs(GetAside(point)) < Exact; }
  bool AreOpposite(int point, int other) const { return std::abs(GetAside(point) + GetAside(other)) < Exact; }
  bool IsAlike(int point, const std::vector<int>& among) const {
    return std::ranges::any_of(among, [&](int other) { return plan_.AreAlike(point, other, axis_); });
  }
  bool HasLike(int element) const {
    return std::ranges::any_of(plan_.curves[element].points, [this](int end) { return IsAlike(end, corners_); });
  }
  std::vector<int> ListAllPoints() const {
    std::vector<int> all(plan_.points.size());
    std::iota(all.begin(), all.end(), 0);
    return all;
  }
  bool LeadsToShoulder(const std::vector<int>& among) const {
    return std::ranges::any_of(distance_.curves, [&](int element) {
      const Curve& edge = plan_.curves[element];
      return edge.kind == Curve::Line && !plan_.AreAlike(edge.points[0], edge.points[1], axis_) &&
             std::ranges::all_of(edge.points, [&](int end) { return IsAlike(end, among); });
    });
  }

  // The corners reach as far on both its sides, and at least half of them lie alike.
  bool IsInTheMiddle() const {
    std::vector<int> beside = corners_;
    std::erase_if(beside, [this](int corner) { return IsOnIt(corner); });
    if (beside.empty()) return false;
    const auto [lowest, highest] = std::ranges::minmax(beside, {}, [this](int corner) { return GetAside(corner); });
    return AreOpposite(lowest, highest) &&
           2 * std::ranges::count_if(beside, [&](int corner) { return IsAlike(corner, beside); }) >= std::ssize(beside);
  }

  std::pair<double, double> FindReach() const {  // of the corners, along the line
    const auto getAlong = [this](int corner) { return axis_.Project(plan_.GetDrawn(corner)); };
    const auto [start, end] = std::ranges::minmax(corners_ | std::views::transform(getAlong));
    return {start, end};
  }
  // Most of what the corners reach lies beside it.
  bool RunsAlong() const {
    const auto [start, end] = FindReach();
    return 2 * (std::min(end, length_) - std::max(start, 0.0)) > end - start;
  }
  // Unlike a shelf. Once the part has outgrown both its ends, they lie free.
  bool GoesOnBeyond(const QORIView_var& view) const {
    const auto [start, end] = FindReach();
    return start > Exact || end < length_ - Exact || (EndsFreely(0, view) && EndsFreely(length_, view));
  }
  // At no other line.
  bool EndsFreely(double place, const QORIView_var& view) const {
    const QORMathPoint2D there = axis_.GetOrigin() + place * axis_.GetDirection() + *plan_.origin;
    return !FindLine(view, [&](const QORMathPoint2D& start, const QORMathPoint2D& end, const QORFeature*) {
      if (start.DistanceTo(end) < Exact) return false;
      const QORMathLine2D line(start, end);
      const double along = line.Project(there);
      return !line.GetDirection().IsParallel(axis_.GetDirection()) && line.DistanceTo(there) < Exact &&
             along > -Exact && along < start.DistanceTo(end) + Exact;
    });
  }

  // By a distance that would take something along on one side alone, like a hole, or make another step narrower when
  // this one gets wider.
  bool IsTied(int element) const {
    const int own = GetPoint(element);
    const auto isAgainst = [&](int curve) {
      const int point = GetPoint(curve);
      return std::ranges::count(corners_, point) == 0 ||
             (GetAside(own) * GetAside(point) < 0 && !AreOpposite(own, point) && IsAlike(point, corners_));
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
};

}  // namespace

bool QORPlan::AreAlike(int point, int other, const QORMathLine2D& axis) const {
  const QORMathPoint2D place = GetDrawn(point), otherPlace = GetDrawn(other);
  return std::abs((otherPlace - place) * axis.GetDirection()) < Exact &&
         std::abs(GetAside(place, axis) + GetAside(otherPlace, axis)) < Exact;
}

std::optional<QORMathLine2D> QORPlan::FindAxis(const Value& distance) const {
  const std::vector<int> corners = distance.kind == Value::Distance ? ListCorners(*this, distance) : std::vector<int>();
  const QORIView_var view = QORConstraintRecord(distance.constraint).GetView();
  if (corners.empty() || !view) return {};
  std::optional<QORMathLine2D> axis;
  const auto isAxis = [&](const QORMathPoint2D& start, const QORMathPoint2D& end, const QORFeature* drawn) {
    if (start.DistanceTo(end) < QORGetDefaultTolerance().length) return false;
    const Candidate line(*this, distance, corners, start - *origin, end - *origin);
    axis = line.GetAxis();
    return line.IsOfWidth(view) || line.IsOfLength(view, drawn);
  };
  return FindLine(view, isAxis) ? axis : std::nullopt;
}

// What lies on the line stays there, and what lies alike on both sides of it stays level.
void QORWishes::KeepAboutAxes() {
  const int count = static_cast<int>(plan_.points.size());
  for (const Value& value : plan_.GetTyped()) {
    if (!value.axis) continue;
    const bool isWidth = std::abs(value.axis->GetDirection() * value.way) < Exact;
    std::vector<Wish> wishes;
    for (int i = 0; i < count; ++i)
      for (int k = i; k < count; ++k)
        if (plan_.AreAlike(i, k, *value.axis)) {
          const Sum both = {{{~i, 1}, {~k, isWidth ? 1.0 : -1.0}}};
          wishes.push_back({both, value.way, GetSum(both).GetValue() * value.way});
        }
    if (!isWidth)
      for (const Wish& level : wishes) Keep(level, Free);
    else if (KeepAll(wishes, Free))
      aboutAxes_.push_back(&value);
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
