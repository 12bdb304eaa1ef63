#include "host/sketch/drawn_lines.h"

#include "host/drawing/axis_lines.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/sketch/constraint.h"

using Curve = QORPlan::Curve;

namespace {

constexpr double Exact = 1e-5;  // mm

}  // namespace

bool QORDrawnLine::RunsPast(const QORMathPoint2D& place) const {
  const double along = axis.Project(place);
  return along > -Exact && along < length + Exact;
}

bool QORIsJoined(const QORFeature& line) {
  const auto isEndOfEdge = [](const QORFeature::Pointer& pointer) {
    return *pointer.key->name == "StartPoint" || *pointer.key->name == "EndPoint";
  };
  const auto isJoinedIn = [&](const char* end) {
    const QORBaseUnknown_var point = QORFields(&line).GetObject(end);
    return point && std::ranges::count_if(QORFeature::Pointing(point), isEndOfEdge) > 1;
  };
  return isJoinedIn("StartPoint") || isJoinedIn("EndPoint");
}

std::vector<QORDrawnLine> QORListLines(const QORPlan& plan) {
  const QORIView_var view = QORConstraintRecord(plan.values.front().constraint).GetView();
  if (!view) return {};
  QORMathBox2D near;
  for (int i = 0; i < static_cast<int>(plan.points.size()); ++i) near.AddInside(plan.GetDrawn(i));
  near.Inflate(1);
  std::vector<QORDrawnLine> lines;
  for (const QORBaseUnknown_var& holder : {QORBaseUnknown_var(view), QORBaseUnknown_var(view->GetAnnotationHolder())})
    for (const auto& [drawn, start, end] : QORListPairs(plan, holder, near)) {
      const double length = start.DistanceTo(end);
      if (length < QORGetDefaultTolerance().length) continue;
      const bool isAxis = !drawn->IsAKindOf("2DLine");
      if (!isAxis || QORIsAxisOrCentreLine(drawn))
        lines.push_back({{start, end}, length, isAxis, plan.FindCurve(drawn), drawn});
    }
  return lines;
}

std::vector<QORDrawnPair> QORListPairs(const QORPlan& plan, const QORBaseUnknown_var& holder, const QORMathBox2D& box) {
  const QORFeatureAttribute* const children = QORFields(holder).Record().Find("_FtrList");
  if (!children) return {};
  const QORAttributeKey& dataKey = *QORAttributeKey::Find("Data");
  constexpr std::size_t lineSize = 4, circleSize = 5;
  std::vector<QORDrawnPair> pairs;
  for (const QORFeatureValue& child : children->values) {  // thousands: what they are is asked last
    QORFeature* const drawn = child.GetFeature();
    const QORFeatureAttribute* const data = drawn ? drawn->Find(dataKey) : nullptr;
    if (!data || (data->values.size() != lineSize && data->values.size() != circleSize)) continue;
    const auto at = [&](int i) {
      return plan.FromSheet({data->values[i].GetNumber(), data->values[i + 1].GetNumber()});
    };
    const QORMathPoint2D first = at(0), second = data->values.size() == lineSize ? at(2) : first;
    if (box.IsCrossing(first, second)) pairs.push_back({drawn, first, second});
  }
  return pairs;
}

std::vector<int> QORMarkCorners(const QORPlan& plan, int first, std::vector<bool>& isCorner) {
  std::vector<int> corners;
  const auto addBeside = [&](int corner) {
    for (const int joined : plan.points[corner].curves) {
      const Curve& curve = plan.curves[joined];
      if (!curve.IsEdge() && !curve.IsSpline()) continue;
      for (const int end : curve.GetEnds())
        if (!isCorner[end]) {
          isCorner[end] = true;
          corners.push_back(end);
        }
    }
  };
  addBeside(first);
  for (std::size_t i = 0; i < corners.size(); ++i) addBeside(corners[i]);
  return corners;
}

double QORGetAside(const QORMathPoint2D& place, const QORMathLine2D& axis) {
  return Cross(axis.GetDirection(), place - axis.GetOrigin());
}

bool QORAreOpposite(const QORMathPoint2D& place, const QORMathPoint2D& other, const QORMathLine2D& axis) {
  return std::abs(QORGetAside(place, axis) + QORGetAside(other, axis)) < Exact;
}

bool QORAreAlike(const QORMathPoint2D& place, const QORMathPoint2D& other, const QORMathLine2D& axis) {
  return std::abs((other - place) * axis.GetDirection()) < Exact && QORAreOpposite(place, other, axis);
}

bool QORPlan::AreAlike(int point, int other, const QORMathLine2D& axis) const {
  return QORAreAlike(GetDrawn(point), GetDrawn(other), axis);
}

bool QORIsAcross(const QORPlan::Value& value, const QORMathLine2D& axis) {
  return value.kind == QORPlan::Value::Distance && std::abs(axis.GetDirection() * value.way) < Exact;
}

QORPartAtLine::QORPartAtLine(const QORPlan& plan, const std::vector<int>& corners, const QORDrawnLine& line)
    : plan_(plan), corners_(corners), line_(line), axis_(line.axis) {
  for (const int corner : corners) {
    if (IsOnIt(corner)) continue;
    Reach(plan.GetDrawn(corner));
    for (const int curve : plan.points[corner].curves)
      if (plan.curves[curve].IsArc()) Reach(plan.GetMiddle(plan.curves[curve]));
  }
  isTriangle_ = std::abs(end_ - start_) < Exact;
  if (isTriangle_)
    for (const int corner : corners) Reach(plan.GetDrawn(corner));
}

void QORPartAtLine::Reach(const QORMathPoint2D& place) {
  const double along = axis_.Project(place);
  start_ = std::min(start_, along);
  end_ = std::max(end_, along);
}

bool QORPartAtLine::IsOnIt(int point) const { return std::abs(GetAside(point)) < Exact; }

bool QORPartAtLine::IsInTheMiddle() const {
  const auto [lowest, highest] = GetOutermost();
  return AreOpposite(lowest, highest) &&
         2 * std::ranges::count_if(corners_, [this](int corner) { return !IsAlike(corner, corners_); }) <=
             std::ranges::count_if(corners_, [this](int corner) { return !IsOnIt(corner); });
}
