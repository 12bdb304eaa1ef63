// What a drawn centre line halves, like a shaft, grows alike on both sides of it, and keeps its shoulders square to it.
//
//   1. Each drawn line is a Candidate for the part that is measured. QORFindAxes notes for each typed value the lines
//      that have both to be true: the part lies about the line, and the value changes both sides of it alike.
//   2. While the value is given, both sides stay alike (KeepAboutAxes). Of all else as much rests as can: RestAboutAxes
//      says what, and RestSmall what comes last.
//
// What a boss or a hole does with a line of its own stands in own_centre_lines.cpp.
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <ranges>
#include <set>

#include "host/sketch/constraint.h"
#include "host/sketch/drawn_lines.h"
#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

constexpr double Exact = 1e-5;  // mm

// Like the length of a rib whose tip hangs free. A rafter is none: it lies on a wall.
bool IsOfFreeEnd(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  const auto isFree = [&](int element) { return plan.CountEdges(plan.curves[element].points[0]) == 1; };
  return plan.IsBetweenPoints(value) && std::abs(Cross(axis.GetDirection(), value.way)) > Exact &&
         std::ranges::any_of(value.curves, isFree);
}

bool IsOnLine(const QORPlan& plan, int point, const QORMathLine2D& axis) {
  return std::abs(QORGetAside(plan.GetDrawn(point), axis)) < Exact;
}

// Whether it leads to a tip on the line, like the length of a rafter, or its angle, also where that has a joint.
bool LeadsToTip(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  const auto isOnLine = [&](int end) { return IsOnLine(plan, end, axis); };
  const auto endsOnIt = [&](int element) { return std::ranges::any_of(plan.curves[element].points, isOnLine); };
  if (value.kind == Value::Angle)
    return std::ranges::any_of(value.curves, [&](int slope) {
      const QORMathDirection2D way = plan.SpanOf(plan.curves[slope]);
      const bool isSlanting = std::abs((way * axis.GetDirection()) * Cross(way, axis.GetDirection())) > Exact;
      return isSlanting && (endsOnIt(slope) || std::ranges::any_of(plan.ListInLine(slope), endsOnIt));
    });
  return plan.IsBetweenPoints(value) && !QORIsAcross(value, axis) && !IsOfFreeEnd(plan, value, axis) &&
         endsOnIt(value.curves[0]) != endsOnIt(value.curves[1]);
}

// Between two slopes that are each other's likes, as at a ridge.
bool IsAngleOfTip(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  return value.kind == Value::Angle && std::ranges::all_of(plan.curves[value.curves[0]].points, [&](int end) {
           return std::ranges::any_of(plan.curves[value.curves[1]].points,
                                      [&](int other) { return plan.AreAlike(end, other, axis); });
         });
}

// On the way of a rib, where something else is joined to that.
bool IsOnRib(const QOROutline& outline, int point) {
  return std::ranges::any_of(outline.GetRibs(), [point](const std::vector<int>& rib) {
    return std::ranges::count(rib, point) > 0 && point != rib.front() && point != rib.back();
  });
}

// Whether the first end of a slope should move that leads to a tip on the line: the tip rises, whichever way the slope
// was drawn, unless its height is given. Then the foot moves.
bool MovesAtStart(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  if (value.kind == Value::Angle || !LeadsToTip(plan, value, axis)) return false;
  const int first = plan.curves[value.curves[0]].points[0], second = plan.curves[value.curves[1]].points[0];
  const bool isTipFirst = IsOnLine(plan, first, axis);
  const auto isHeight = [&](const Value& other) {
    return other.kind == Value::Distance && std::abs(Cross(axis.GetDirection(), other.way)) < Exact;
  };
  const auto [tip, foot] = isTipFirst ? std::pair(first, second) : std::pair(second, first);
  if (plan.CountEdges(foot) > 2) return false;  // a joint of a truss
  const bool isHeightGiven =
      std::ranges::any_of(plan.points[tip].curves, [&](int joined) { return plan.HasValue(joined, isHeight); });
  return isTipFirst != isHeightGiven;
}

// Of a bore or shaft with a keyway, about a point of the line.
bool IsRim(const QORPlan& plan, const Curve& arc, const QORMathLine2D& axis) {
  return arc.IsArc() && plan.GetTurn(arc) > QORPI + Exact &&
         std::abs(QORGetAside(plan.GetDrawn(arc.points[0]), axis)) < Exact;
}

// Square to the line, from one side to the other.
bool IsFace(const QORPlan& plan, const Curve& edge, const QORMathLine2D& axis) {
  return edge.kind == Curve::Line && plan.AreAlike(edge.points[0], edge.points[1], axis);
}

// The edge on the other side that runs past the corner, as a pipe does where a branch leads off. Negative: there is
// none.
int FindOpposite(const QORPlan& plan, int corner, const QORMathLine2D& axis) {
  if (IsOnLine(plan, corner, axis)) return -1;
  const QORMathPoint2D place = plan.GetDrawn(corner);
  const auto runsPast = [&](const Curve& edge) {
    if (edge.kind != Curve::Line) return false;
    const QORMathPoint2D start = plan.GetDrawn(edge.points[0]), end = plan.GetDrawn(edge.points[1]);
    return QORAreOpposite(place, start, axis) && QORAreOpposite(place, end, axis) &&
           ((start - place) * axis.GetDirection()) * ((end - place) * axis.GetDirection()) < -Exact;
  };
  const auto found = std::ranges::find_if(plan.curves, runsPast);
  return found == plan.curves.end() ? -1 : static_cast<int>(found - plan.curves.begin());
}

// How far the outline that begins there reaches along the line.
std::pair<double, double> GetReach(const QORPlan& plan, int point, const QORMathLine2D& axis) {
  std::vector<bool> isOwn(plan.points.size());
  std::pair<double, double> reach(HUGE_VAL, -HUGE_VAL);
  for (const int corner : QORMarkCorners(plan, point, isOwn)) {
    const double along = axis.Project(plan.GetDrawn(corner));
    reach = {std::min(reach.first, along), std::max(reach.second, along)};
  }
  return reach;
}

// From a side of one part to the same side of its like beyond the line, as the pitch of two latches. From the bore to
// the outside of a tube in section is none.
bool IsPitchOfLikes(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  if (value.kind != Value::Distance || !QORIsAcross(value, axis)) return false;
  const std::vector<int>&side = plan.curves[value.curves[0]].points, &other = plan.curves[value.curves[1]].points;
  const int first = side[0], second = other[0];
  if (QORAreOpposite(plan.GetDrawn(first), plan.GetDrawn(second), axis)) return false;
  const auto isBeside = [&](int corner) {
    return std::ranges::any_of(other, [&](int like) {
      return std::abs((plan.GetDrawn(like) - plan.GetDrawn(corner)) * axis.GetDirection()) < Exact;
    });
  };
  if (!std::ranges::all_of(side, isBeside)) return false;
  std::vector<bool> isOfSecond(plan.points.size());
  const std::vector<int> corners = QORMarkCorners(plan, second, isOfSecond);
  return !isOfSecond[first] &&
         std::ranges::any_of(corners, [&](int corner) { return plan.AreAlike(first, corner, axis); });
}

bool IsCentreOfEdge(const QORPlan& plan, int point) {
  return std::ranges::any_of(plan.points[point].curves, [&](int curve) {
    return plan.curves[curve].IsArc() && plan.curves[curve].points[0] == point;
  });
}

// Of the outlines that are measured, or the centres of two holes across the line. Along it, those of round ends stand
// for their outline. Empty: the value doesn't begin and end there.
std::vector<int> ListCorners(const QORPlan& plan, const Value& value, bool isAcross) {
  if (isAcross && plan.IsBetweenHoles(value)) {
    const auto [first, second] =
        std::minmax(plan.curves[value.curves[0]].points[0], plan.curves[value.curves[1]].points[0]);
    return {first, second};
  }
  std::vector<bool> isCorner(plan.points.size());
  for (const int element : value.ListCurves()) {
    const std::vector<int>& points = plan.curves[element].points;
    const int point = value.IsRadius() ? points.back() : points[0];  // an end of the arc, not its centre
    QORMarkCorners(plan, point, isCorner);
    if (!isCorner[point] && (isAcross || !IsCentreOfEdge(plan, point))) return {};
  }
  std::vector<int> corners;
  for (int i = 0; i < static_cast<int>(isCorner.size()); ++i)
    if (isCorner[i]) corners.push_back(i);
  return corners;
}

// With those of its other half, where that is an outline of its own: both are one tube, cut along its axis. At least
// half of the corners have their likes there, also where a door parts it.
std::vector<int> AddOtherHalf(const QORPlan& plan, const std::vector<int>& corners,
                              const std::vector<QORDrawnLine>& lines) {
  struct Other {
    int point;
    double along;  // the line
  };
  std::vector<Other> others;
  for (int i = 0; i < static_cast<int>(plan.points.size()); ++i)
    if (plan.CountEdges(i) > 0 && !std::ranges::binary_search(corners, i)) others.push_back({i, 0});
  if (others.empty()) return corners;
  for (const QORDrawnLine& line : lines) {
    if (!line.isAxis) continue;
    const auto getAlong = [&](int point) { return line.axis.Project(plan.GetDrawn(point)); };
    for (Other& other : others) other.along = getAlong(other.point);
    std::ranges::sort(others, {}, &Other::along);
    std::vector<bool> isCorner(plan.points.size());
    int count = 0;
    for (const int corner : corners) {
      const double along = getAlong(corner);
      const auto near = std::ranges::subrange(std::ranges::lower_bound(others, along - Exact, {}, &Other::along),
                                              std::ranges::upper_bound(others, along + Exact, {}, &Other::along));
      const auto like =
          std::ranges::find_if(near, [&](const Other& other) { return plan.AreAlike(corner, other.point, line.axis); });
      if (like == near.end()) continue;
      ++count;
      QORMarkCorners(plan, like->point, isCorner);
    }
    if (2 * count < std::ssize(corners)) continue;
    for (const int corner : corners) isCorner[corner] = true;
    std::vector<int> both;
    for (int i = 0; i < static_cast<int>(isCorner.size()); ++i)
      if (isCorner[i]) both.push_back(i);
    return both;
  }
  return corners;
}

// A drawn line, which may be the centre line of the part that has these corners.
class Candidate : public QORPartAtLine {
 public:
  Candidate(const QORPlan& plan, const std::vector<int>& corners, const std::vector<QORDrawnLine>& lines,
            const QORDrawnLine& line)
      : QORPartAtLine(plan, corners, line), lines_(lines) {}
  const QORMathLine2D& GetAxis() const { return axis_; }

  // The line itself, or one of two elements of an outline, like the lower edge of half a spindle. A hole may leave it.
  std::optional<int> FindOnLine(const Value& value) const {
    const bool isFree = line_.curve < 0 || plan_.IsAlone(plan_.curves[line_.curve]);
    if (!QORIsAcross(value, axis_) || !isFree || !GoesOnAtBothEnds() || !RunsAlong()) return std::nullopt;
    const auto& [first, second] = value.curves;
    const bool areOfOne = AreOfOneOutline(GetPoint(first), GetPoint(second));
    const auto isOnLine = [&](int element) {
      return element == line_.curve || (areOfOne && std::ranges::all_of(plan_.curves[element].points,
                                                                        [this](int point) { return IsOnIt(point); }));
    };
    return isOnLine(first) == isOnLine(second) ? std::nullopt : std::optional<int>(isOnLine(second));
  }
  bool IsAxisOf(const Value& value) const {
    if (plan_.IsBetweenHoles(value) && QORIsAcross(value, axis_)) return line_.isAxis && IsOfPitch(value);
    return ((RunsAlong() && IsMeant(value)) || IsOfLug(value)) && (line_.isAxis || GoesOnBeyond());
  }

 private:
  // Most of what the corners reach lies beside it. Else it is no axis of the whole part.
  bool RunsAlong() const { return 2 * GetLengthBeside() > end_ - start_ + Exact; }

  // ---- Whether the value changes both sides alike
  bool IsMeant(const Value& value) const {
    if (value.IsRadius()) return HasLike(value.curves[0]) && IsInTheMiddle();
    if (value.kind == Value::Angle) return IsOfAngle(value);
    const bool isAlong = std::abs(Cross(axis_.GetDirection(), value.way)) < Exact;
    // Along it, that leads to what has its like on the other side, or is one half of that, like a shoulder.
    if (isAlong) return LeadsToLikes(value, ListLikes()) || IsBetweenEnds(value);
    const auto isTied = [&](int element) { return IsTied(value, element); };
    return IsOfWidth(value) || (IsFromLine(value) && (IsDiameterOfHalf(value) || IsOfKeyway() ||
                                                      (EndsAboutIt() && std::ranges::none_of(value.curves, isTied))));
  }
  // From or to the centre of a round end on the line.
  bool IsBetweenEnds(const Value& length) const {
    return IsInTheMiddle() && std::ranges::any_of(length.curves, [this](int element) {
             return IsOnIt(GetPoint(element)) && IsCentreOfEdge(plan_, GetPoint(element));
           });
  }
  // A long part with a face from one side to the other, whatever stands out of it elsewhere, like the branch of a tee.
  bool EndsAboutIt() const {
    const auto [lowest, highest] = GetOutermost();
    return GoesOnAtBothEnds() && end_ - start_ > GetAside(highest) - GetAside(lowest) + Exact &&
           std::ranges::any_of(plan_.curves, [this](const Curve& edge) {
             return IsFace(plan_, edge, axis_) && std::ranges::binary_search(corners_, edge.points[0]);
           });
  }
  bool IsFromLine(const Value& value) const { return std::ranges::count(value.curves, line_.curve) == 1; }
  // Its bore or shaft has its centre on the line.
  bool IsOfKeyway() const {
    const auto isRim = [this](const Curve& arc) {
      return IsRim(plan_, arc, axis_) && std::ranges::binary_search(corners_, arc.points[1]);
    };
    return std::ranges::any_of(plan_.curves, isRim);
  }
  // Of a part that is drawn on one side of the line alone, like a hub in half section.
  bool IsDiameterOfHalf(const Value& value) const {
    const auto [lowest, highest] = GetOutermost();
    return QORConstraintRecord(value.constraint).IsFromAxis() && GetAside(lowest) * GetAside(highest) > -Exact;
  }
  // Or of a wall, also a slanting one.
  bool IsOfWidth(const Value& value) const {
    return IsInTheMiddle() && !IsRail() && !IsBesideOther(value) && !AreBothLegsGiven(value) &&
           !IsOtherWallGiven(value) && std::ranges::all_of(value.curves, [&](int element) {
             return HasLike(element) && !IsTied(value, element) && !StandsOnLine(element);
           });
  }
  // Anywhere on the part, like a boss or a groove: the line runs past it, all that is as near to that lies alike on
  // both sides, and neither side is measured from anything else.
  bool IsOfLug(const Value& value) const {
    if (!QORIsAcross(value, axis_)) return false;
    const int side = GetPoint(value.curves[0]), other = GetPoint(value.curves[1]);
    if (IsOnIt(side) || !AreOpposite(side, other) || !AreOfOneOutline(side, other)) return false;
    const auto isOfLug = [&](int point) { return std::abs(GetAside(point)) < std::abs(GetAside(side)) + Exact; };
    const auto liesAlike = [&](int corner) {
      return line_.RunsPast(plan_.GetDrawn(corner)) &&
             (IsAlike(corner, corners_) || FindOpposite(plan_, corner, axis_) >= 0);
    };
    const auto leadsAway = [&](const Value& distance) {
      return QORIsAcross(distance, axis_) &&
             !std::ranges::all_of(distance.curves, [&](int element) { return isOfLug(GetPoint(element)); });
    };
    const auto isMeasured = [&](int corner) {
      return std::ranges::any_of(plan_.points[corner].curves,
                                 [&](int joined) { return plan_.HasValue(joined, leadsAway); });
    };
    return !std::ranges::all_of(corners_, isOfLug) && !IsRail() && std::ranges::all_of(corners_, [&](int corner) {
      return !isOfLug(corner) || (liesAlike(corner) && !isMeasured(corner));
    });
  }
  // Of two holes that lie alike on both sides, and aren't measured from elsewhere.
  bool IsOfPitch(const Value& value) const {
    return QORIsAcross(value, axis_) && plan_.AreAlike(corners_[0], corners_[1], axis_) && !IsOnIt(corners_[0]) &&
           std::ranges::none_of(value.curves, [&](int hole) { return IsTied(value, hole); });
  }
  // Like a post on the ground, with a rail halfway up. What lies on both sides of a shaft is no ground.
  bool StandsOnLine(int element) const {
    const QORMathPoint2D place = plan_.GetDrawn(GetPoint(element)), foot = axis_.EvalPoint(axis_.Project(place));
    return IsOnLine(place, Along) != IsOnLine(foot + (foot - place), Along);
  }
  // By a distance that would take something along on one side alone, like a hole, or make another step narrower when
  // this one gets wider.
  bool IsTied(const Value& value, int element) const {
    const int own = GetPoint(element);
    const auto isAgainst = [&](int curve) {
      const int point = GetPoint(curve);
      return (std::ranges::count(corners_, point) == 0 && !EndTogether(own, point)) ||
             (GetAside(own) * GetAside(point) < -Exact && !AreOpposite(own, point) && IsAlike(point, corners_));
    };
    const auto leadsAgainst = [&](const Value& other) {
      return other.kind == Value::Distance && std::abs(Cross(axis_.GetDirection(), other.way)) > Exact &&
             std::ranges::any_of(other.curves, isAgainst) &&
             !(&other == &value && line_.isAxis && IsPitchOfLikes(plan_, value, axis_));
    };
    const auto isAgainstIt = [&](int joined) { return plan_.HasValue(joined, leadsAgainst); };
    return !IsOnIt(own) && std::ranges::any_of(plan_.points[own].curves, isAgainstIt) && !IsAllMeasuredAlike(value);
  }
  // A part or two holes, with all that hangs on them, like a plate and the distances from both its edges to the holes
  // beside them.
  bool IsAllMeasuredAlike(const Value& width) const {
    const auto hasLike = [this](const Value& distance) {
      return std::ranges::any_of(plan_.values, [&](const Value& other) {
        return other.kind == Value::Distance && AreBetweenLikes(distance, other);
      });
    };
    return (plan_.IsBetweenHoles(width) || AreOfOneOutline(GetPoint(width.curves[0]), GetPoint(width.curves[1]))) &&
           std::ranges::all_of(plan_.values, [&](const Value& other) {
             return other.kind != Value::Distance || std::abs(other.way * width.way) < Exact || hasLike(other);
           });
  }
  // Both legs of an easel have a length of their own.
  bool AreBothLegsGiven(const Value& value) const {
    const auto isOfLeg = [&](int element) {
      return std::ranges::any_of(value.curves,
                                 [&](int own) { return plan_.AreAlike(GetPoint(own), GetPoint(element), axis_); });
    };
    return isTriangle_ && std::ranges::any_of(plan_.values, [&](const Value& other) {
             return &other != &value && plan_.IsBetweenPoints(other) && !QORIsAcross(other, axis_) &&
                    std::ranges::all_of(other.curves, isOfLeg);
           });
  }
  // Nor does a chevron get thicker on both sides when each has a thickness of its own.
  bool IsOtherWallGiven(const Value& value) const {
    const auto isWall = [this](const Value& each) {
      return each.kind == Value::Distance && plan_.IsBetweenLines(each);
    };
    return isWall(value) && std::ranges::any_of(plan_.values, [&](const Value& other) {
             return &other != &value && isWall(other) && AreBetweenLikes(other, value);
           });
  }
  // Like a door beside the wall that it is measured from: it moves as it is.
  bool IsBesideOther(const Value& value) const {
    const int first = GetPoint(value.curves[0]), second = GetPoint(value.curves[1]);
    return GetAside(first) * GetAside(second) > Exact && !EndTogether(first, second) && !AreOfHollow(first, second);
  }
  // One outline is most of the other, like the chamber of a caisson or the core of a breakwater, and unlike a wide
  // gate.
  bool AreOfHollow(int point, int other) const {
    const auto getReachAside = [this](int start) {
      std::vector<bool> isOwn(plan_.points.size());
      double reach = 0;
      for (const int corner : QORMarkCorners(plan_, start, isOwn)) reach = std::max(reach, std::abs(GetAside(corner)));
      return reach;
    };
    const auto [least, most] = std::minmax({getReachAside(point), getReachAside(other)});
    return 3 * least > 2 * most;
  }
  // Their outlines, at both ends: it is one, or they are those of a tube and its bore.
  bool EndTogether(int point, int other) const {
    const auto [start, end] = GetReach(plan_, point, axis_);
    const auto [otherStart, otherEnd] = GetReach(plan_, other, axis_);
    return std::abs(start - otherStart) < Exact && std::abs(end - otherEnd) < Exact;
  }
  // Between lines that have their likes, such as both sides of a cone, or a seat and the cone beside it.
  bool IsOfAngle(const Value& value) const {
    return !IsSpokeBeside(value) && std::ranges::all_of(value.curves, [this, likes = ListLikes()](int line) {
      return std::ranges::all_of(plan_.curves[line].points, [&](int end) { return IsAlike(end, likes); });
    });
  }
  // It ends where they meet, like one of the tracks that lead off from a turntable.
  bool IsSpokeBeside(const Value& angle) const {
    return line_.curve >= 0 && std::ranges::any_of(plan_.curves[line_.curve].points, [&](int hub) {
             return std::ranges::all_of(
                 angle.curves, [&](int line) { return std::ranges::count(plan_.curves[line].points, hub) > 0; });
           });
  }
  // Where those may be: in the same outline, unless the line is an axis, as of a bush in section. Beside any other one
  // may be two rows of rooms.
  std::vector<int> ListLikes() const {
    if (!line_.isAxis) return corners_;
    std::vector<int> all(plan_.points.size());
    std::iota(all.begin(), all.end(), 0);
    return all;
  }

  // ---- What lies alike on both sides
  int GetPoint(int element) const { return plan_.curves[element].points[0]; }
  bool AreOfOneOutline(int point, int other) const {
    std::vector<bool> isOwn(plan_.points.size());
    QORMarkCorners(plan_, point, isOwn);
    return isOwn[other];
  }
  bool AreAlike(int element, int other) const {
    return std::ranges::all_of(plan_.curves[element].points,
                               [&](int end) { return IsAlike(end, plan_.curves[other].points); });
  }
  bool AreBetweenLikes(const Value& distance, const Value& other) const {
    return std::ranges::all_of(distance.curves, [&](int element) {
      return std::ranges::any_of(other.curves, [&](int like) { return AreAlike(element, like); });
    });
  }
  bool HasLike(int element) const {
    return std::ranges::any_of(plan_.curves[element].points, [this](int end) { return IsAlike(end, corners_); });
  }
  bool LeadsToLikes(const Value& value, const std::vector<int>& among) const {
    return std::ranges::any_of(value.curves, [&](int element) {
      if (plan_.IsAlone(plan_.curves[element])) return false;  // a line across this one
      const std::vector<int>& ends = plan_.curves[element].points;
      return std::ranges::all_of(ends, [&](int end) { return IsAlike(end, among); }) &&
             !std::ranges::all_of(ends, [this](int end) { return IsOnIt(end); }) && !HasNearerAxis(element);
    });
  }
  // Like each outlet of a row.
  bool HasNearerAxis(int element) const {
    const std::vector<int>& ends = plan_.curves[element].points;
    return std::ranges::any_of(lines_, [&](const QORDrawnLine& line) {
      const auto isNearer = [&](int end) {
        return std::abs(QORGetAside(plan_.GetDrawn(end), line.axis)) + Exact < std::abs(GetAside(end)) &&
               std::ranges::any_of(corners_, [&](int other) { return plan_.AreAlike(end, other, line.axis); });
      };
      return line.axis.GetDirection().IsParallel(axis_.GetDirection()) && std::ranges::all_of(ends, isNearer) &&
             !QORIsJoined(*line.element);
    });
  }

  // ---- Whether the line is one of the part
  // It goes far past the part, like that of a fence past a post, and not to a point of it, like the edge of a blade.
  bool IsRail() const {
    return !line_.isAxis && !EndsNearBy() && 2 * GetLengthBeside() + Exact < line_.length &&
           std::ranges::none_of(corners_, [this](int corner) { return IsTip(corner); });
  }
  // Where both sides meet.
  bool IsTip(int corner) const {
    return IsOnIt(corner) && std::ranges::none_of(plan_.points[corner].curves, [&](int curve) {
             return plan_.curves[curve].IsEdge() && IsOnIt(plan_.curves[curve].GetOtherEnd(corner));
           });
  }
  // About as far beyond it on both sides, and no farther than it reaches aside, as a washer does.
  bool EndsNearBy() const {
    const double aside = std::ranges::max(corners_ | std::views::transform([this](int i) { return GetAside(i); }));
    const auto [least, most] = std::minmax({start_, line_.length - end_});
    return most + Exact < std::min(aside, 3 * least);
  }
  bool GoesOnAtBothEnds() const { return start_ >= Exact && end_ <= line_.length - Exact; }
  // Unlike a shelf. Once the part has outgrown both its ends, they lie free.
  bool GoesOnBeyond() const {
    if (start_ > Exact || end_ < line_.length - Exact) return true;
    return !QORIsJoined(*line_.element) && EndsFreely(axis_.GetOrigin()) && EndsFreely(axis_.EvalPoint(line_.length));
  }
  // At no other line, and not in a joint of the outline, like a leg of a bent pipe.
  bool EndsFreely(const QORMathPoint2D& end) const {
    return !IsOnLine(end, Across) && std::ranges::none_of(corners_, [&](int corner) {
      return plan_.GetDrawn(corner).DistanceTo(end) < Exact && plan_.CountEdges(corner) > 1;
    });
  }
  enum Way { Along, Across };  // the axis: along it, the edges of the outlines themselves don't count
  bool IsOnLine(const QORMathPoint2D& place, Way way) const {
    return std::ranges::any_of(lines_, [&](const QORDrawnLine& line) {
      return line.axis.GetDirection().IsParallel(axis_.GetDirection()) == (way == Along) &&
             line.axis.DistanceTo(place) < Exact && line.RunsPast(place) &&
             (way == Across || line.curve < 0 || std::ranges::count(corners_, GetPoint(line.curve)) == 0);
    });
  }

  const std::vector<QORDrawnLine>& lines_;
};

void AddAxes(const QORPlan& plan, Value& value, bool isAcross, const std::vector<Candidate>& candidates) {
  for (const Candidate& candidate : candidates) {
    const QORMathLine2D& axis = candidate.GetAxis();
    const auto isParallel = [&](const QORMathLine2D& other) {
      return other.GetDirection().IsParallel(axis.GetDirection());
    };
    if (QORIsAcross(value, axis) != isAcross || std::ranges::any_of(value.axes, isParallel)) continue;
    if (!candidate.IsAxisOf(value)) continue;
    value.axes.push_back(axis);
    if (MovesAtStart(plan, value, axis)) {
      std::swap(value.curves[0], value.curves[1]);
      value.way = -value.way;
    }
    if (!value.IsRadius()) return;  // a rounded corner may have its like beside each line
  }
}

// The middle of an arc that touches the curves on both sides, and goes farther round than the crown of a tunnel.
std::optional<QORMathLine2D> FindMiddleOfRoundEnd(const QORPlan& plan, int curve) {
  constexpr double LeastTurn = QORPI - QORPI / 6;
  const Curve& arc = plan.curves[curve];
  if (!arc.IsArc() || plan.GetTurn(arc) < LeastTurn) return {};
  const bool touchesBoth = std::ranges::all_of(arc.GetEnds(), [&](int end) {
    return std::ranges::any_of(plan.points[end].curves, [&](int other) { return plan.AreTangent(curve, other, end); });
  });
  if (!touchesBoth) return {};
  return QORMathLine2D(plan.GetDrawn(arc.points[0]),
                       Unit(Turned(plan.GetDrawn(arc.points[2]) - plan.GetDrawn(arc.points[1]))));
}

// Like the joint of a vase, whose sides are arcs that go over into each other.
bool IsOfSmoothSide(const QORPlan& plan, int point) {
  const auto touchesArc = [&](int arc, int end) {
    return std::ranges::any_of(plan.points[end].curves, [&](int other) {
      return plan.curves[other].IsArc() && plan.AreTangent(arc, other, end);
    });
  };
  return std::ranges::any_of(plan.points[point].curves, [&](int arc) {
    return plan.curves[arc].IsArc() && plan.curves[arc].points[0] != point &&
           std::ranges::any_of(plan.curves[arc].GetEnds(), [&](int end) { return touchesArc(arc, end); });
  });
}

// Whether all these corners have their likes, and no other value leads to one side alone.
bool IsMiddle(const QORPlan& plan, const Value& value, const std::vector<int>& corners, const QORMathLine2D& axis) {
  const auto hasLike = [&](int corner) {
    return std::ranges::any_of(corners, [&](int other) { return plan.AreAlike(corner, other, axis); });
  };
  const auto isAside = [&](const Value& other) {
    return &other != &value && other.kind == Value::Distance &&
           std::abs(other.way * Turned(axis.GetDirection())) > Exact &&
           !plan.AreAlike(plan.curves[other.curves[0]].points[0], plan.curves[other.curves[1]].points[0], axis);
  };
  return std::ranges::all_of(corners, hasLike) && std::ranges::none_of(plan.values, isAside);
}

// Where no line is drawn, a round end tells the middle of what is alike on both its sides, like a bottle: for a width
// between two joints, for a length from its centre, and for its own radius. So does a width between smooth sides.
std::optional<QORMathLine2D> FindMiddle(const QORPlan& plan, const Value& value) {
  if (value.kind == Value::Angle) return {};
  const auto getPoint = [&](int side) { return plan.curves[value.ListCurves()[side]].points[0]; };
  const bool isLength = !value.IsRadius() && (IsCentreOfEdge(plan, getPoint(0)) || IsCentreOfEdge(plan, getPoint(1))),
             isWidth = !isLength && plan.IsBetweenPoints(value);
  if (!value.IsRadius() && !isLength && !isWidth) return {};
  const std::vector<int> corners = ListCorners(plan, value, !isLength);
  if (isWidth && IsOfSmoothSide(plan, getPoint(0)) && IsOfSmoothSide(plan, getPoint(1))) {
    const QORMathPoint2D from = plan.GetDrawn(getPoint(0));
    const QORMathVector2D across = plan.GetDrawn(getPoint(1)) - from;
    const QORMathLine2D axis(from + 0.5 * across, Unit(Turned(across)));
    return IsMiddle(plan, value, corners, axis) ? std::optional(axis) : std::nullopt;
  }
  const auto isOfValue = [&](int arc, const QORMathLine2D& axis) {
    if (value.IsRadius()) return arc == value.curves[0];
    return isWidth ? plan.AreAlike(getPoint(0), getPoint(1), axis)
                   : std::abs(Cross(axis.GetDirection(), value.way)) < Exact;
  };
  for (const int corner : corners)
    for (const int arc : plan.points[corner].curves)
      if (const auto axis = FindMiddleOfRoundEnd(plan, arc);
          axis && isOfValue(arc, *axis) && IsMiddle(plan, value, corners, *axis))
        return axis;
  return {};
}

}  // namespace

void QORFindAxes(QORPlan& plan, const std::vector<int>& changed) {
  std::optional<std::vector<QORDrawnLine>> lines;
  struct Part {
    std::vector<int> corners;
    std::vector<Candidate> candidates;
  };
  std::map<std::vector<int>, Part> parts;  // by the corners that are measured
  const auto listCandidates = [&](const Value& value, bool isAcross) -> const std::vector<Candidate>& {
    const auto [part, isNew] = parts.try_emplace(ListCorners(plan, value, isAcross));
    auto& [corners, candidates] = part->second;
    if (isNew && !part->first.empty()) {
      if (!lines) lines = QORListLines(plan);
      corners = AddOtherHalf(plan, part->first, *lines);
      for (const QORDrawnLine& line : *lines) candidates.emplace_back(plan, corners, *lines, line);
    }
    return candidates;
  };
  for (const int index : changed) {
    Value& value = plan.values[index];
    std::set<int> onLines;  // between two lines, the first element stays as anywhere else
    for (const Candidate& candidate : listCandidates(value, true))
      if (const std::optional<int> element = candidate.FindOnLine(value)) onLines.insert(*element);
    if (onLines.size() == 1) value.onLine = *onLines.begin();
    for (const bool isAcross : {true, false}) AddAxes(plan, value, isAcross, listCandidates(value, isAcross));
    if (value.axes.empty())
      if (const auto middle = FindMiddle(plan, value)) value.axes.push_back(*middle);
  }
}

QORWishes::Symmetry QORWishes::ListSymmetry(const QORMathLine2D& axis) const {
  const QORMathVector2D along = axis.GetDirection(), across = Turned(along);
  const int count = static_cast<int>(plan_.points.size());
  std::vector<Wish> level, balanced;
  const auto balance = [&](int point, int other) { balanced.push_back(Stay({{{~point, 1}, {~other, 1}}}, across)); };
  // The centre of one half of a pointed arch may lie at the other foot, without being tied to it.
  const auto isCorner = [this](int point) {
    return std::ranges::any_of(plan_.points[point].curves, [&](int curve) {
      return plan_.curves[curve].IsEdge() && std::ranges::count(plan_.curves[curve].GetEnds(), point) > 0;
    });
  };
  for (int i = 0; i < count; ++i) {
    if (isCorner(i))
      if (const int edge = FindOpposite(plan_, i, axis); edge >= 0) balance(i, plan_.curves[edge].points[0]);
    for (int k = i; k < count; ++k)
      if (plan_.AreAlike(i, k, axis) && isCorner(i) == isCorner(k)) {
        level.push_back({Between(~i, ~k), along});
        balance(i, k);
      }
  }
  for (const Value& width : plan_.values) {  // behind the pairs: it may lead from one step to another one
    if (!QORIsAcross(width, axis)) continue;
    const int first = plan_.curves[width.curves[0]].points[0], second = plan_.curves[width.curves[1]].points[0];
    if (QORAreOpposite(plan_.GetDrawn(first), plan_.GetDrawn(second), axis)) balance(first, second);
  }
  // The centres of bowed edges come last: they part where only one of these gets another radius.
  std::ranges::stable_partition(balanced,
                                [this](const Wish& wish) { return outline_.GetNodeOf(~wish.sum[0].place) >= 0; });
  return {level, balanced};
}

// What lies on the line stays there, and what lies alike on both sides of it goes on doing so.
void QORWishes::KeepAboutAxes() {
  for (const Value& value : plan_.GetTyped())
    for (const QORMathLine2D& axis : value.axes) {
      auto [level, balanced] = ListSymmetry(axis);
      const bool isAlong = value.kind == Value::Distance && std::abs(Cross(axis.GetDirection(), value.way)) < Exact,
                 isOfSlope =
                     !QORIsAcross(value, axis) && !isAlong && !value.IsRadius() && !IsAngleOfTip(plan_, value, axis),
                 leadsToTip = isOfSlope && LeadsToTip(plan_, value, axis);
      std::vector<Wish> decisive = QORIsAcross(value, axis) ? balanced : level;
      if (isOfSlope && !leadsToTip) decisive.insert(decisive.end(), balanced.begin(), balanced.end());
      if (IsPitchOfLikes(plan_, value, axis)) KeepWidths(value, axis);
      if (!KeepAll(decisive, Free)) {  // each side has sizes of its own
        if (isOfSlope) besideAxes_.emplace_back(&value, axis);
        continue;
      }
      // Where both rafters of a house have a length or a pitch, its eaves stay level, and the ridge leaves the line,
      // with all that is joined to them on their way. A place of the line itself or of a door is no reason.
      std::vector<bool> isOfPart(plan_.points.size());
      QORMarkCorners(plan_, plan_.curves[value.curves[0]].points[0], isOfPart);
      std::vector<Wish> ofPart = balanced;
      std::erase_if(ofPart, [&](const Wish& wish) { return !isOfPart[~wish.sum[0].place]; });
      if (leadsToTip && !KeepAll(ofPart, Free))
        std::erase_if(balanced, [&](const Wish& wish) {
          return wish.sum[0].place == wish.sum[1].place || IsOnRib(outline_, ~wish.sum[0].place);
        });
      for (const std::vector<Wish>& wishes : {level, balanced})
        for (const Wish& wish : wishes) Keep(wish, Free);
      aboutAxes_.emplace_back(&value, axis);
    }
}

// Of both parts that get another pitch: nothing else would tell that their far sides go along.
void QORWishes::KeepWidths(const Value& pitch, const QORMathLine2D& axis) {
  const QORMathVector2D across = Turned(axis.GetDirection());
  for (const int element : pitch.curves) {
    const int side = plan_.curves[element].points[0];
    std::vector<bool> isOfPart(plan_.points.size());
    for (const int corner : QORMarkCorners(plan_, side, isOfPart)) Keep(Stay(Between(~side, ~corner), across), Free);
  }
}

// Where only one side moves, what lies beyond the line.
void QORWishes::RestOpposite() {
  for (const auto& [value, axis] : besideAxes_) {
    double side = 0;
    for (const int element : value->ListCurves())
      for (const int end : plan_.curves[element].points) side += QORGetAside(plan_.GetDrawn(end), axis);
    for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i)
      if (side * QORGetAside(plan_.GetDrawn(i), axis) < -Exact) KeepBoth(At(~i), Free);
  }
}

// Of a part whose both sides move, all that the value doesn't speak of.
void QORWishes::RestAboutAxes() {
  for (const auto& [value, axis] : aboutAxes_) {
    if (value->kind == Value::Angle)
      RestBesideSlopes(*value, axis);
    else
      RestBesideSteps(*value, axis);
  }
}

// By another angle, the ends of a cone slide, rather than that the shaft gets longer.
void QORWishes::RestBesideSlopes(const Value& value, const QORMathLine2D& axis) {
  const auto turns = [this](int curve) {  // or what a mark lies on
    const int carrier = plan_.curves[curve].carrier;
    return HasToTurn(carrier < 0 ? curve : carrier);
  };
  const auto goesAlong = [&](int curve) {  // also a chamfer beside it
    return turns(curve) || (outline_.IsChamfer(curve) && std::ranges::any_of(plan_.curves[curve].points, [&](int end) {
                              return std::ranges::any_of(plan_.points[end].curves, turns);
                            }));
  };
  const auto rest = [&](const QORMathVector2D& way) {
    for (int point = 0; point < static_cast<int>(plan_.points.size()); ++point)
      if (std::ranges::none_of(plan_.points[point].curves, goesAlong)) KeepPlace(point, way, Free);
  };
  rest(Turned(axis.GetDirection()));
  RestEnds(value, axis, Free);
  rest(axis.GetDirection());
  for (const Curve& line : plan_.curves)  // and the ground of what lies in it
    if (IsFace(plan_, line, axis))
      for (const int end : line.points) KeepPlace(end, axis.GetDirection(), Free);
}

// The corners of the part that the value belongs to. Last come those where a cone with a given angle meets the step
// that changes: it may end elsewhere on that, unless a length leads there.
std::vector<int> QORWishes::ListCornersToRest(const Value& value, const QORMathLine2D& axis) const {
  std::vector<int> corners = ListCorners(plan_, value, QORIsAcross(value, axis));
  const auto hasOnEitherSide = [&](int corner, const auto& isIt) {
    return std::ranges::any_of(corners, [&](int other) {
      return (other == corner || plan_.AreAlike(corner, other, axis)) &&
             std::ranges::any_of(plan_.points[other].curves, isIt);
    });
  };
  const auto isOfValue = [&](int edge) { return std::ranges::count(value.ListCurves(), edge) > 0; };
  const auto hasAngle = [this](int edge) { return plan_.HasValue(edge, Value::Angle); };
  const auto isMeasuredAlong = [&](int place) {
    return plan_.curves[place].kind == Curve::Place && plan_.HasValue(place, [&](const Value& other) {
      return other.kind == Value::Distance && !QORIsAcross(other, axis);
    });
  };
  std::vector<int> sliding;
  for (const int corner : corners)
    if (std::ranges::any_of(plan_.points[corner].curves, isOfValue) && hasOnEitherSide(corner, hasAngle) &&
        !hasOnEitherSide(corner, isMeasuredAlong))
      sliding.push_back(corner);
  std::erase_if(corners, [&](int corner) { return std::ranges::count(sliding, corner) > 0; });
  corners.insert(corners.end(), sliding.begin(), sliding.end());
  return corners;
}

// A new diameter changes its own step, and takes along what is small and sits on that. All else of the part stays where
// it is, also behind a cone, which gets another slope. So it is with the radius of a round end, like that of a handle.
// So do the grounds of others about the line, like the lining of a drift. A new length leaves all diameters.
void QORWishes::RestBesideSteps(const Value& value, const QORMathLine2D& axis) {
  const QORMathVector2D along = axis.GetDirection();
  const bool isThickness = plan_.IsBetweenLines(value) && std::abs(Cross(along, value.way)) > Exact;
  const bool restsAlong = value.IsRadius() || QORIsAcross(value, axis) || isThickness;
  const auto isOfStep = [&](int corner) {
    return std::ranges::any_of(plan_.points[corner].curves, [&](int edge) {
      return plan_.curves[edge].kind == Curve::Line && outline_.GetWay(edge).IsParallel(along);
    });
  };
  // A cone that keeps its angle ends elsewhere rather than at another diameter. But a slope without a step beside it,
  // like that of a dam, keeps its foot on the ground.
  const auto rest = [&](int place, bool isAlongFirst = false) {
    const auto keep = [&](const QORMathVector2D& way) { Keep(Stay(At(place), way), dear_); };
    if (restsAlong && isAlongFirst) keep(along);
    keep(Turned(along));
    if (restsAlong) keep(along);
  };
  const std::vector<int> part = ListCorners(plan_, value, QORIsAcross(value, axis));
  for (const Curve& arc : plan_.curves)  // while the flanks of its keyway get longer or shorter
    if (IsRim(plan_, arc, axis) && std::ranges::binary_search(part, arc.points[1])) rest(~arc.points[0]);
  const std::set<int> small = FindSmall(axis);
  for (const int corner : ListCornersToRest(value, axis))
    if (const int node = outline_.GetNodeOf(corner); node >= 0 && !small.contains(node)) rest(node, !isOfStep(corner));
  for (const Curve& line : plan_.curves)
    if (IsFace(plan_, line, axis) && !std::ranges::binary_search(part, line.points[0]))
      for (const int end : line.points) rest(~end, !isOfStep(end));
}

namespace {

// Those of a part about a line, by what they are to it.
class EdgesOfShaft {
 public:
  EdgesOfShaft(const QORPlan& plan, const QOROutline& outline, const QORMathLine2D& axis)
      : plan_(plan), outline_(outline), axis_(axis) {}

  bool IsShort(int edge) const {  // than the part is thick there
    const auto [start, end] = plan_.curves[edge].GetEnds();
    const QORMathPoint2D from = plan_.GetDrawn(start), to = plan_.GetDrawn(end);
    return std::abs((to - from) * axis_.GetDirection()) + Exact <
           2 * std::min(std::abs(QORGetAside(from, axis_)), std::abs(QORGetAside(to, axis_)));
  }
  bool IsFloorOfGroove(int land) const {
    const QORMathVector2D across = Turned(axis_.GetDirection());
    return std::ranges::any_of(std::array{across, -across}, [&](const QORMathVector2D& out) {
      return std::ranges::all_of(plan_.curves[land].points, [&](int end) { return LeadsOut(end, out); }) &&
             !outline_.IsFilledBeside(land, out);
    });
  }
  bool IsShoulderOrEnd(int face) const {
    const std::vector<int>& ends = plan_.curves[face].points;
    const QORMathVector2D span = plan_.GetDrawn(ends[1]) - plan_.GetDrawn(ends[0]);
    return !plan_.AreAlike(ends[0], ends[1], axis_) || (LeadsOut(ends[0], -span) && LeadsOut(ends[1], span));
  }

 private:
  bool LeadsOut(int corner, const QORMathVector2D& out) const {
    return std::ranges::any_of(plan_.points[corner].curves, [&](int edge) {
      return plan_.curves[edge].IsEdge() && IsShort(edge) &&
             std::ranges::any_of(plan_.curves[edge].GetEnds(),
                                 [&](int end) { return (plan_.GetDrawn(end) - plan_.GetDrawn(corner)) * out > Exact; });
    });
  }

  const QORPlan& plan_;
  const QOROutline& outline_;
  const QORMathLine2D& axis_;
};

}  // namespace

// The corners of chamfers, and of grooves with slanting flanks: short slopes that lead from a shoulder, a face at the
// end or the floor of a groove, and that floor. A longer one is a cone.
std::set<int> QORWishes::FindSmall(const QORMathLine2D& axis) const {
  const QORMathVector2D along = axis.GetDirection();
  const EdgesOfShaft edges(plan_, outline_, axis);
  std::set<int> small, besideSmall;
  std::vector<std::array<int, 2>> slopes;
  for (const int line : outline_.GetLines()) {
    const std::vector<int>& ends = plan_.curves[line].points;
    const std::array nodes = {outline_.GetNodeOf(ends[0]), outline_.GetNodeOf(ends[1])};
    if (outline_.GetWay(line).IsParallel(along)) {
      if (edges.IsFloorOfGroove(line)) small.insert(nodes.begin(), nodes.end());
    } else if (outline_.GetWay(line).IsParallel(Turned(along))) {
      if (edges.IsShoulderOrEnd(line)) besideSmall.insert(nodes.begin(), nodes.end());
    } else if (edges.IsShort(line)) {
      slopes.push_back(nodes);
    }
  }
  besideSmall.insert(small.begin(), small.end());
  for (const std::array<int, 2>& slope : slopes)
    if (std::ranges::any_of(slope, [&](int node) { return besideSmall.contains(node); }))
      small.insert(slope.begin(), slope.end());
  return small;
}

// So does what is small, where its step didn't take it along.
void QORWishes::RestSmall() {
  for (const auto& [value, axis] : aboutAxes_) {
    if (value->kind != Value::Distance) continue;
    const bool isAcross = QORIsAcross(*value, axis);
    const std::vector<int> corners = ListCorners(plan_, *value, isAcross);
    if (isAcross)
      for (const int corner : corners) KeepPlace(corner, axis.GetDirection(), dear_);
    for (const int corner : corners) KeepPlace(corner, Turned(axis.GetDirection()), dear_);
    RestEnds(*value, axis, dear_);
  }
}

// The end faces of a shaft stay, also beside a notch that gets wider. What is only measured from it, like the next
// plank in a log, goes along as it is.
void QORWishes::RestEnds(const Value& value, const QORMathLine2D& axis, Limits limits) {
  const std::vector<int> part = ListCorners(plan_, value, QORIsAcross(value, axis));
  const auto getAlong = [&](int edge) { return axis.Project(plan_.GetDrawn(plan_.curves[edge].GetEnds().front())); };
  const auto getReach = [&](int face) { return GetReach(plan_, plan_.curves[face].points[0], axis); };
  const auto isAtEnd = [&](int face) {  // unlike the bottom of a bore
    const auto [start, end] = getReach(face);
    return getAlong(face) < start + Exact || getAlong(face) > end - Exact;
  };
  // With its other end, like the head of a window with its sill. But a door ends where its wall does, and the far side
  // of a room lies at a wall too.
  const auto goesAlong = [&](int face) {
    const std::vector<bool> isOwn = plan_.MarkOutline(face);
    const auto [start, end] = getReach(face);
    const double thin = (end - start) / 4;
    const auto isOfOther = [&](int element) { return !isOwn[plan_.curves[element].points[0]]; };
    const auto& [first, second] = value.curves;
    if (value.kind != Value::Distance || isOfOther(first) == isOfOther(second)) return false;
    return std::ranges::none_of(plan_.ListOutline(isOfOther(first) ? first : second), [&](int other) {
      return IsFace(plan_, plan_.curves[other], axis) && std::abs(getAlong(other) - getAlong(face)) + Exact < thin;
    });
  };
  const auto isOfPart = [&](const Curve& face) { return std::ranges::binary_search(part, face.points[0]); };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (IsFace(plan_, plan_.curves[i], axis) && isOfPart(plan_.curves[i]) && isAtEnd(i) && !goesAlong(i))
      for (const int end : plan_.curves[i].points) KeepPlace(end, axis.GetDirection(), limits);
}
