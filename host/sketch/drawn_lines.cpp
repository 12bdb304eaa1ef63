/*
 * Answers geometric questions about a plan and a line in it: which drawn lines lie near, which
 * corners hang together, and what is mirrored at the line, lies on it or runs along or across it.
 * Most tests split a place into how far along the line it is and how far aside, with a sign for
 * the side, and compare these for the places as drawn. Outlines are gathered by QORMarkCorners,
 * which walks from corner to corner, and the tests on whole parts build on it.
 */
#include "host/sketch/drawn_lines.h"

#include "host/drawing/axis_lines.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/sketch/constraint.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

// The same number also bounds products of directions, and a turn in radians in QORIsRimAbout.
constexpr double Exact = 1e-5;  // mm

// Like the length of a rib whose tip hangs free. A rafter is none: it lies on a wall.
bool IsOfFreeEnd(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  const auto isFree = [&](int element) { return plan.CountEdges(plan.curves[element].points[0]) == 1; };
  return plan.IsBetweenPoints(value) && !QORIsAlong(value, axis) && std::ranges::any_of(value.curves, isFree);
}

}  // namespace

bool QORDrawnLine::RunsPast(const QORMathPoint2D& place) const {
  // Only the way along the line counts, however far aside the place is. Both ends belong to it,
  // with the tolerance.
  const double along = axis.Project(place);
  return along > -Exact && along < length + Exact;
}

bool QORIsJoined(const QORFeature& line) {
  const auto isEndOfEdge = [](const QORFeature::Pointer& pointer) {
    return *pointer.key->name == "StartPoint" || *pointer.key->name == "EndPoint";
  };
  const auto isJoinedIn = [&](const char* end) {
    const QORBaseUnknown_var point = QORFields(&line).GetObject(end);
    // The line's own pointer is one of those counted, so it takes a second to make a joint.
    // Pointers under other names, such as those of constraints, do not count.
    return point && std::ranges::count_if(QORFeature::Pointing(point), isEndOfEdge) > 1;
  };
  return isJoinedIn("StartPoint") || isJoinedIn("EndPoint");
}

std::vector<QORDrawnLine> QORListLines(const QORPlan& plan) {
  // The plan must have at least one value, as the view is found through its constraint.
  const QORIView_var view = QORConstraintRecord(plan.values.front().constraint).GetView();
  if (!view) return {};
  QORMathBox2D near;
  for (int i = 0; i < static_cast<int>(plan.points.size()); ++i) near.AddInside(plan.GetDrawn(i));
  // A part that is flat in one direction would have a box without width. The margin also takes in
  // lines that stop just short of the part.
  near.Inflate(1);
  std::vector<QORDrawnLine> lines;
  for (const QORBaseUnknown_var& holder : {QORBaseUnknown_var(view), QORBaseUnknown_var(view->GetAnnotationHolder())})
    for (const auto& [drawn, start, end] : QORListPairs(plan, holder, near)) {
      const double length = start.DistanceTo(end);
      // This drops circles as well, since QORListPairs gives them the same place for start and
      // end.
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
  // Looked up once for all children, so that finding the data of each does not need its name
  // again.
  const QORAttributeKey& dataKey = *QORAttributeKey::Find("Data");
  constexpr std::size_t lineSize = 4, circleSize = 5;
  std::vector<QORDrawnPair> pairs;
  for (const QORFeatureValue& child : children->values) {  // thousands: what they are is asked last
    QORFeature* const drawn = child.GetFeature();
    const QORFeatureAttribute* const data = drawn ? drawn->Find(dataKey) : nullptr;
    // The number of values alone decides here, so something else with four or five of them passes
    // too, and the caller has to ask what it is.
    if (!data || (data->values.size() != lineSize && data->values.size() != circleSize)) continue;
    const auto at = [&](int i) {
      return plan.FromSheet({data->values[i].GetNumber(), data->values[i + 1].GetNumber()});
    };
    // Four numbers are two ends. Of five only the first two are used, so a circle counts as near
    // when its centre lies in the box, whatever its radius.
    const QORMathPoint2D first = at(0), second = data->values.size() == lineSize ? at(2) : first;
    if (box.IsCrossing(first, second)) pairs.push_back({drawn, first, second});
  }
  return pairs;
}

// The list has the corners that were newly marked, so calls that share the marks add up and do not
// report a corner twice. The first corner is in it only if it is an end of an edge or spline: a
// lone point gives an empty list, and the centre of an arc gives the corners of the outline but
// not itself.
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
  // The list grows while it is walked, which is why it goes by index: an iterator would not
  // survive the growth.
  for (std::size_t i = 0; i < corners.size(); ++i) addBeside(corners[i]);
  return corners;
}

double QORGetAside(const QORMathPoint2D& place, const QORMathLine2D& axis) {
  // Positive to the left of the axis: for one along x through the origin, (5, 3) gives 3 and (5,
  // -3) gives -3.
  return Cross(axis.GetDirection(), place - axis.GetOrigin());
}

bool QORAreOpposite(const QORMathPoint2D& place, const QORMathPoint2D& other, const QORMathLine2D& axis) {
  // Equal distances on different sides cancel out. Two places on the axis are opposite as well,
  // and how far along they lie is not asked.
  return std::abs(QORGetAside(place, axis) + QORGetAside(other, axis)) < Exact;
}

bool QORAreAlike(const QORMathPoint2D& place, const QORMathPoint2D& other, const QORMathLine2D& axis) {
  // The mirror image: (5, 3) and (5, -3) are alike about the x axis, (5, 3) and (8, -3) are only
  // opposite.
  return std::abs((other - place) * axis.GetDirection()) < Exact && QORAreOpposite(place, other, axis);
}

bool QORPlan::AreAlike(int point, int other, const QORMathLine2D& axis) const {
  return QORAreAlike(GetDrawn(point), GetDrawn(other), axis);
}

bool QORPlan::AreCurvesAlike(int curve, int other, const QORMathLine2D& axis) const {
  // Asked one way only: the other curve may have further points without a counterpart, and the
  // kinds are not compared.
  return std::ranges::all_of(curves[curve].points, [&](int point) {
    return std::ranges::any_of(curves[other].points, [&](int like) { return AreAlike(point, like, axis); });
  });
}

bool QORIsAcross(const Value& value, const QORMathLine2D& axis) {
  // A slanting distance is neither across nor along, and neither is a value of another kind.
  return value.kind == Value::Distance && std::abs(axis.GetDirection() * value.way) < Exact;
}

bool QORIsAlong(const Value& value, const QORMathLine2D& axis) {
  return value.kind == Value::Distance && std::abs(Cross(axis.GetDirection(), value.way)) < Exact;
}

bool QORIsCentreOfEdge(const QORPlan& plan, int point) {
  return std::ranges::any_of(plan.points[point].curves, [&](int curve) {
    return plan.curves[curve].IsArc() && plan.curves[curve].points[0] == point;
  });
}

std::vector<int> QORListMeasuredCorners(const QORPlan& plan, const Value& value, bool isAcross) {
  if (isAcross && plan.IsBetweenHoles(value)) {
    // Ordered by index, like the corners that are gathered below.
    const auto [first, second] =
        std::minmax(plan.curves[value.curves[0]].points[0], plan.curves[value.curves[1]].points[0]);
    return {first, second};
  }
  std::vector<bool> isCorner(plan.points.size());
  for (const int element : value.ListCurves()) {
    const std::vector<int>& points = plan.curves[element].points;
    // The first point of an arc is its centre, from which a radius would not be seen to belong to
    // the outline as a corner.
    const int point = value.IsRadius() ? points.back() : points[0];  // an end of the arc, not its centre
    QORMarkCorners(plan, point, isCorner);
    // One element off every outline empties the whole answer. The centre of an arc is let through
    // unless the value runs across, since its arc has led to the outline.
    if (!isCorner[point] && (isAcross || !QORIsCentreOfEdge(plan, point))) return {};
  }
  std::vector<int> corners;
  for (int i = 0; i < static_cast<int>(isCorner.size()); ++i)
    if (isCorner[i]) corners.push_back(i);
  return corners;
}

std::pair<double, double> QORGetReachAlong(const QORPlan& plan, int point, const QORMathLine2D& axis) {
  std::vector<bool> isOwn(plan.points.size());
  // If there are no corners this comes back as it is, with the first greater than the second.
  std::pair<double, double> reach(HUGE_VAL, -HUGE_VAL);
  for (const int corner : QORMarkCorners(plan, point, isOwn)) {
    const double along = axis.Project(plan.GetDrawn(corner));
    reach = {std::min(reach.first, along), std::max(reach.second, along)};
  }
  return reach;
}

bool QORIsOnLine(const QORPlan& plan, int point, const QORMathLine2D& axis) {
  return std::abs(QORGetAside(plan.GetDrawn(point), axis)) < Exact;
}

bool QORIsFaceAcross(const QORPlan& plan, const Curve& edge, const QORMathLine2D& axis) {
  return edge.kind == Curve::Line && plan.AreAlike(edge.points[0], edge.points[1], axis);
}

bool QORIsRimAbout(const QORPlan& plan, const Curve& arc, const QORMathLine2D& axis) {
  // More than half a turn is needed, so a semicircle at the end of a slot is no rim.
  return arc.IsArc() && plan.GetTurn(arc) > QORPI + Exact && QORIsOnLine(plan, arc.points[0], axis);
}

int QORFindEdgeOpposite(const QORPlan& plan, int corner, const QORMathLine2D& axis) {
  // A corner on the axis is its own opposite, so no edge can be facing it.
  if (QORIsOnLine(plan, corner, axis)) return -1;
  const QORMathPoint2D place = plan.GetDrawn(corner);
  const auto runsPast = [&](const Curve& edge) {
    if (edge.kind != Curve::Line) return false;
    const QORMathPoint2D start = plan.GetDrawn(edge.points[0]), end = plan.GetDrawn(edge.points[1]);
    // The product is negative only if the ends lie on both sides of the corner. For a corner 10
    // along, an edge from 0 to 30 gives -10 * 20. One that starts at 10 gives 0 and is left out,
    // as its end is the mirrored corner.
    return QORAreOpposite(place, start, axis) && QORAreOpposite(place, end, axis) &&
           ((start - place) * axis.GetDirection()) * ((end - place) * axis.GetDirection()) < -Exact;
  };
  const auto found = std::ranges::find_if(plan.curves, runsPast);
  return found == plan.curves.end() ? -1 : static_cast<int>(found - plan.curves.begin());
}

bool QORIsPitchOfLikes(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  if (!QORIsAcross(value, axis)) return false;
  const std::vector<int>&side = plan.curves[value.curves[0]].points, &other = plan.curves[value.curves[1]].points;
  const int first = side[0], second = other[0];
  // Such a value is measured between mirrored places, so it is a width and no pitch.
  if (QORAreOpposite(plan.GetDrawn(first), plan.GetDrawn(second), axis)) return false;
  const auto isBeside = [&](int corner) {
    return std::ranges::any_of(other, [&](int like) {
      return std::abs((plan.GetDrawn(like) - plan.GetDrawn(corner)) * axis.GetDirection()) < Exact;
    });
  };
  if (!std::ranges::all_of(side, isBeside)) return false;
  std::vector<bool> isOfSecond(plan.points.size());
  const std::vector<int> corners = QORMarkCorners(plan, second, isOfSecond);
  // For two separate outlines from 6 to 10 and from -10 to -6 aside, a value from 10 to -6
  // measures 16, the same as between their middles. It is recognised by the second outline having
  // a corner at -10, the image of the first.
  return !isOfSecond[first] &&
         std::ranges::any_of(corners, [&](int corner) { return plan.AreAlike(first, corner, axis); });
}

bool QORLeadsToTip(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  const auto isOnLine = [&](int end) { return QORIsOnLine(plan, end, axis); };
  const auto endsOnIt = [&](int element) { return std::ranges::any_of(plan.curves[element].points, isOnLine); };
  if (value.kind == Value::Angle)
    return std::ranges::any_of(value.curves, [&](int slope) {
      const QORMathDirection2D way = plan.SpanOf(plan.curves[slope]);
      // Sine times cosine: 0.5 at 45 degrees, and 0 for a line along or square to the axis.
      const bool isSlanting = std::abs((way * axis.GetDirection()) * Cross(way, axis.GetDirection())) > Exact;
      return isSlanting && (endsOnIt(slope) || std::ranges::any_of(plan.ListInLine(slope), endsOnIt));
    });
  // Exactly one of the two elements may touch the line. With both or neither on it, the value does
  // not lead from the part to its tip.
  return plan.IsBetweenPoints(value) && !QORIsAcross(value, axis) && !IsOfFreeEnd(plan, value, axis) &&
         endsOnIt(value.curves[0]) != endsOnIt(value.curves[1]);
}

QORPartAtLine::QORPartAtLine(const QORPlan& plan, const std::vector<int>& corners, const QORDrawnLine& line)
    : plan_(plan), corners_(corners), line_(line), axis_(line.axis) {
  for (const int corner : corners) {
    // Corners on the line are left out at first, so that a tip does not lengthen the part. Middles
    // of arcs are added because an arc can bulge beyond its ends.
    if (IsOnIt(corner)) continue;
    Reach(plan.GetDrawn(corner));
    for (const int curve : plan.points[corner].curves)
      if (plan.curves[curve].IsArc()) Reach(plan.GetMiddle(plan.curves[curve]));
  }
  // All that is off the line lies at one place along it, as for (0, 5), (0, -5) and a tip at (20,
  // 0). Only then do the corners on the line count, and the reach becomes 0 to 20.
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
