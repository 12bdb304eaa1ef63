// What a drawn centre line halves, like a shaft, grows alike on both sides of it, and keeps its shoulders square to it.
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

// Like a diameter.
bool IsAcross(const Value& value, const QORMathLine2D& axis) {
  return value.kind == Value::Distance && std::abs(axis.GetDirection() * value.way) < Exact;
}

// Of the outlines that are measured. Empty: the value doesn't begin and end in corners.
std::vector<int> ListCorners(const QORPlan& plan, const Value& value) {
  std::vector<int> corners;
  for (const int element : value.curves)
    for (const int joined : plan.points[plan.curves[element].points[0]].curves)
      if (plan.curves[joined].IsEdge())
        for (const int edge : plan.ListOutline(joined))
          for (const int end : plan.curves[edge].GetEnds())
            if (std::ranges::count(corners, end) == 0) corners.push_back(end);
  const auto isCorner = [&](int element) { return std::ranges::count(corners, plan.curves[element].points[0]) > 0; };
  return std::ranges::all_of(value.curves, isCorner) ? corners : std::vector<int>();
}

// The first line in the view that is wanted, tied to the plan or not.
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
      if ((drawn->IsAKindOf("2DLine") || QORIsAxisOrCentreLine(drawn)) && isWanted(at(0), at(2), drawn)) return true;
    }
  }
  return false;
}

// A drawn line, which may be the centre line of what is measured.
class Candidate {
 public:
  Candidate(const QORPlan& plan, const Value& value, const std::vector<int>& corners, const QORIView_var& view,
            const QORFeature* drawn, const QORMathPoint2D& start, const QORMathPoint2D& end)
      : plan_(plan),
        value_(value),
        corners_(corners),
        view_(view),
        drawn_(drawn),
        axis_(start, end),
        length_(start.DistanceTo(end)) {}
  const QORMathLine2D& GetAxis() const { return axis_; }

  bool IsAxis() const {
    return (value_.kind == Value::Angle ? IsOfAngle() : IsOfWidth() || IsOfLength()) &&
           (QORIsAxisOrCentreLine(drawn_) || GoesOnBeyond());
  }

 private:
  bool IsOfWidth() const {
    const int first = GetPoint(value_.curves[0]), second = GetPoint(value_.curves[1]);
    return IsAcross(value_, axis_) && (IsOnIt(first) || IsOnIt(second) || AreOpposite(first, second)) && RunsAlong() &&
           IsInTheMiddle() && !IsRail() && std::ranges::all_of(value_.curves, [this](int element) {
             return HasLike(element) && !IsTied(element) && !StandsOnLine(element);
           });
  }
  // That leads to what has its like on the other side, or is one half of that, like a shoulder: in the same outline,
  // unless the line is an axis, as of a bush in section. Beside any other one may be two rows of rooms.
  bool IsOfLength() const {
    const auto all = std::views::iota(0, static_cast<int>(plan_.points.size()));
    return std::abs(Cross(axis_.GetDirection(), value_.way)) < Exact && RunsAlong() &&
           (LeadsToLikes(corners_) || (QORIsAxisOrCentreLine(drawn_) && LeadsToLikes(all)));
  }
  // Between two lines that are each other's like.
  bool IsOfAngle() const {
    const auto& [first, second] = value_.curves;
    return std::ranges::all_of(plan_.curves[first].points,
                               [&](int end) { return IsAlike(end, plan_.curves[second].points); }) &&
           RunsAlong();
  }

  int GetPoint(int element) const { return plan_.curves[element].points[0]; }
  double GetAside(int point) const { return ::GetAside(plan_.GetDrawn(point), axis_); }
  bool IsOnIt(int point) const { return std::abs(GetAside(point)) < Exact; }
  bool AreOpposite(int point, int other) const { return std::abs(GetAside(point) + GetAside(other)) < Exact; }
  bool IsAlike(int point, const auto& among) const {
    return std::ranges::any_of(among, [&](int other) { return plan_.AreAlike(point, other, axis_); });
  }
  bool HasLike(int element) const {
    return std::ranges::any_of(plan_.curves[element].points, [this](int end) { return IsAlike(end, corners_); });
  }
  bool LeadsToLikes(const auto& among) const {
    return std::ranges::any_of(value_.curves, [&](int element) {
      const std::vector<int>& ends = plan_.curves[element].points;
      return std::ranges::all_of(ends, [&](int end) { return IsAlike(end, among); }) &&
             !std::ranges::all_of(ends, [this](int end) { return IsOnIt(end); });
    });
  }

  std::vector<int> ListBeside() const {  // unlike its own ends
    std::vector<int> beside = corners_;
    std::erase_if(beside, [this](int corner) { return IsOnIt(corner); });
    return beside;
  }
  // The corners reach as far on both its sides, and at least half of them lie alike.
  bool IsInTheMiddle() const {
    const std::vector<int> beside = ListBeside();
    if (beside.empty()) return false;
    const auto [lowest, highest] = std::ranges::minmax(beside, {}, [this](int corner) { return GetAside(corner); });
    return AreOpposite(lowest, highest) &&
           2 * std::ranges::count_if(beside, [&](int corner) { return IsAlike(corner, beside); }) >= std::ssize(beside);
  }

  std::pair<double, double> FindReach() const {  // of the corners, along the line
    const std::vector<int> beside = ListBeside();
    if (beside.empty()) return {};
    const auto getAlong = [this](int corner) { return axis_.Project(plan_.GetDrawn(corner)); };
    const auto [start, end] = std::ranges::minmax(beside | std::views::transform(getAlong));
    return {start, end};
  }
  double GetLengthBeside(double start, double end) const { return std::min(end, length_) - std::max(start, 0.0); }
  // Most of what the corners reach lies beside it.
  bool RunsAlong() const {
    const auto [start, end] = FindReach();
    return 2 * GetLengthBeside(start, end) > end - start;
  }
  // It goes far past the part, like that of a fence past a post.
  bool IsRail() const {
    const auto [start, end] = FindReach();
    return !QORIsAxisOrCentreLine(drawn_) && 2 * GetLengthBeside(start, end) < length_;
  }
  // Unlike a shelf. Once the part has outgrown both its ends, they lie free.
  bool GoesOnBeyond() const {
    const auto [start, end] = FindReach();
    return start > Exact || end < length_ - Exact ||
           (EndsFreely(axis_.GetOrigin()) && EndsFreely(axis_.EvalPoint(length_)));
  }
  // At no other line, and not in a joint of the outline, like a leg of a bent pipe.
  bool EndsFreely(const QORMathPoint2D& end) const {
    const auto isEdge = [this](int curve) { return plan_.curves[curve].IsEdge(); };
    return !IsOnLine(end, Across) && std::ranges::none_of(corners_, [&](int corner) {
      return plan_.GetDrawn(corner).DistanceTo(end) < Exact &&
             std::ranges::count_if(plan_.points[corner].curves, isEdge) > 1;
    });
  }
  // Like a post on the ground, with a rail halfway up. What lies on both sides of a shaft is no ground.
  bool StandsOnLine(int element) const {
    const QORMathPoint2D place = plan_.GetDrawn(GetPoint(element)), foot = axis_.EvalPoint(axis_.Project(place));
    return IsOnLine(place, Along) != IsOnLine(foot + (foot - place), Along);
  }
  enum Way { Along, Across };  // the axis: along it, the edges of the outlines themselves don't count
  bool IsOnLine(const QORMathPoint2D& place, Way way) const {
    const QORMathPoint2D there = place + *plan_.origin;
    return FindLine(view_, [&](const QORMathPoint2D& start, const QORMathPoint2D& end, const QORFeature* drawn) {
      if (start.DistanceTo(end) < Exact) return false;
      const QORMathLine2D line(start, end);
      const double along = line.Project(there);
      return line.GetDirection().IsParallel(axis_.GetDirection()) == (way == Along) && line.DistanceTo(there) < Exact &&
             along > -Exact && along < start.DistanceTo(end) + Exact && (way == Across || !IsOwn(drawn));
    });
  }
  bool IsOwn(const QORFeature* drawn) const {
    const auto known = plan_.elements.find(drawn);
    return known != plan_.elements.end() && known->second >= 0 &&
           std::ranges::count(corners_, GetPoint(known->second)) > 0;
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
      return value.kind == Value::Distance && std::abs(value.way * value_.way) > Exact &&
             std::ranges::any_of(value.curves, isAgainst);
    };
    return !IsOnIt(own) && std::ranges::any_of(plan_.points[own].curves,
                                               [&](int joined) { return plan_.HasValue(joined, leadsAgainst); });
  }

  const QORPlan& plan_;
  const Value& value_;
  const std::vector<int>& corners_;
  const QORIView_var& view_;
  const QORFeature* const drawn_;
  const QORMathLine2D axis_;
  const double length_;
};

}  // namespace

bool QORPlan::AreAlike(int point, int other, const QORMathLine2D& axis) const {
  const QORMathPoint2D place = GetDrawn(point), otherPlace = GetDrawn(other);
  return std::abs((otherPlace - place) * axis.GetDirection()) < Exact &&
         std::abs(GetAside(place, axis) + GetAside(otherPlace, axis)) < Exact;
}

std::vector<QORMathLine2D> QORPlan::FindAxes(const Value& value) const {
  const std::vector<int> corners = value.kind == Value::Radius ? std::vector<int>() : ListCorners(*this, value);
  const QORIView_var view = QORConstraintRecord(value.constraint).GetView();
  if (corners.empty() || !view) return {};
  std::vector<QORMathLine2D> axes;
  const auto isLast = [&](const QORMathPoint2D& start, const QORMathPoint2D& end, const QORFeature* drawn) {
    if (start.DistanceTo(end) < QORGetDefaultTolerance().length) return false;
    const Candidate line(*this, value, corners, view, drawn, start - *origin, end - *origin);
    const bool isAcross = IsAcross(value, line.GetAxis());
    const auto isSuch = [&](const QORMathLine2D& axis) { return IsAcross(value, axis) == isAcross; };
    if (std::ranges::none_of(axes, isSuch) && line.IsAxis())
      axes.insert(isAcross ? axes.begin() : axes.end(), line.GetAxis());
    return axes.size() == 2;
  };
  FindLine(view, isLast);
  return axes;
}

// What lies on the line stays there, and what lies alike on both sides of it goes on doing so.
void QORWishes::KeepAboutAxes() {
  const int count = static_cast<int>(plan_.points.size());
  const auto keepAbout = [&](const Value& value, const QORMathLine2D& axis) {
    const QORMathVector2D along = axis.GetDirection(), across = Turned(along);
    std::vector<Wish> level, balanced;
    for (int i = 0; i < count; ++i)
      for (int k = i; k < count; ++k)
        if (plan_.AreAlike(i, k, axis)) {
          const Sum both = {{{~i, 1}, {~k, 1}}};
          level.push_back({Between(~i, ~k), along});
          balanced.push_back({both, across, GetSum(both).GetValue() * across});
        }
    if (!KeepAll(IsAcross(value, axis) ? balanced : level, Free)) return;  // each side has sizes of its own
    for (const std::vector<Wish>& wishes : {level, balanced})
      for (const Wish& wish : wishes) Keep(wish, Free);
    aboutAxes_.emplace_back(&value, axis);
  };
  for (const Value& value : plan_.GetTyped())
    for (const QORMathLine2D& axis : value.axes) keepAbout(value, axis);
}

// Where both sides of a shaft move, those of its other steps rest. So do its end faces where neither end of what is
// typed is one, as beside a notch that gets wider.
void QORWishes::RestSteps() {
  for (const auto& [value, axis] : aboutAxes_) {
    const QORMathVector2D along = axis.GetDirection(), across = Turned(along);
    for (int point = 0; point < static_cast<int>(plan_.points.size()); ++point) KeepPlace(point, across, dear_);
    const auto isFace = [&](int curve) {
      const Curve& edge = plan_.curves[curve];
      return edge.kind == Curve::Line && plan_.AreAlike(edge.points[0], edge.points[1], axis);
    };
    if (std::ranges::any_of(value->curves, isFace)) continue;
    const auto getAlong = [&](int edge) { return axis.Project(plan_.GetDrawn(plan_.curves[edge].GetEnds().front())); };
    const auto isAtEnd = [&](int face) {  // unlike the bottom of a bore
      const std::vector<int> outline = plan_.ListOutline(face);
      const auto [first, last] = std::ranges::minmax(outline, {}, getAlong);
      return getAlong(face) < getAlong(first) + Exact || getAlong(face) > getAlong(last) - Exact;
    };
    for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
      if (plan_.curves[i].IsEdge() && isFace(i) && isAtEnd(i))
        for (const int end : plan_.curves[i].points) KeepPlace(end, along, dear_);
  }
}
