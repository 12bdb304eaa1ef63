// Which drawn lines are the centre line of a part that is measured, like a shaft.
//
// Each drawn line is a Candidate for the part. QORFindAxes notes for each typed value the lines that have both to be
// true: the part lies about the line, and the value changes both sides of it alike. What the value then does to the
// part stands in about_centre_lines.cpp, and what a boss or a hole does with a line of its own in own_centre_lines.cpp.
#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <ranges>
#include <set>

#include "host/sketch/constraint.h"
#include "host/sketch/drawn_lines.h"
#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

constexpr double Exact = 1e-5;  // mm

// Whether the first end of a slope should move that leads to a tip on the line: the tip rises, whichever way the slope
// was drawn, unless its height is given. Then the foot moves.
bool MovesAtStart(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  if (value.kind == Value::Angle || !QORLeadsToTip(plan, value, axis)) return false;
  const int first = plan.curves[value.curves[0]].points[0], second = plan.curves[value.curves[1]].points[0];
  const bool isTipFirst = QORIsOnLine(plan, first, axis);
  const auto isHeight = [&](const Value& other) { return QORIsAlong(other, axis); };
  const auto [tip, foot] = isTipFirst ? std::pair(first, second) : std::pair(second, first);
  if (plan.CountEdges(foot) > 2) return false;  // a joint of a truss
  const bool isHeightGiven =
      std::ranges::any_of(plan.points[tip].curves, [&](int joined) { return plan.HasValue(joined, isHeight); });
  return isTipFirst != isHeightGiven;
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
    std::vector<int> both = corners;
    std::vector<bool> isOfOther(plan.points.size());
    int count = 0;
    for (const int corner : corners) {
      const double along = getAlong(corner);
      const auto near = std::ranges::subrange(std::ranges::lower_bound(others, along - Exact, {}, &Other::along),
                                              std::ranges::upper_bound(others, along + Exact, {}, &Other::along));
      const auto like =
          std::ranges::find_if(near, [&](const Other& other) { return plan.AreAlike(corner, other.point, line.axis); });
      if (like == near.end()) continue;
      ++count;
      const std::vector<int> half = QORMarkCorners(plan, like->point, isOfOther);
      both.insert(both.end(), half.begin(), half.end());
    }
    if (2 * count < std::ssize(corners)) continue;
    std::ranges::sort(both);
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
    // Along it, that leads to what has its like on the other side, or is one half of that, like a shoulder.
    if (QORIsAlong(value, axis_)) return LeadsToLikes(value, ListLikes()) || IsBetweenEnds(value);
    const auto isTied = [&](int element) { return IsTied(value, element); };
    return IsOfWidth(value) || (IsFromLine(value) && (IsDiameterOfHalf(value) || IsOfKeyway() ||
                                                      (EndsAboutIt() && std::ranges::none_of(value.curves, isTied))));
  }
  // From or to the centre of a round end on the line.
  bool IsBetweenEnds(const Value& length) const {
    return IsInTheMiddle() && std::ranges::any_of(length.curves, [this](int element) {
             return IsOnIt(GetPoint(element)) && QORIsCentreOfEdge(plan_, GetPoint(element));
           });
  }
  // A long part with a face from one side to the other, whatever stands out of it elsewhere, like the branch of a tee.
  bool EndsAboutIt() const {
    const auto [lowest, highest] = GetOutermost();
    return GoesOnAtBothEnds() && end_ - start_ > GetAside(highest) - GetAside(lowest) + Exact &&
           std::ranges::any_of(plan_.curves, [this](const Curve& edge) {
             return QORIsFaceAcross(plan_, edge, axis_) && std::ranges::binary_search(corners_, edge.points[0]);
           });
  }
  bool IsFromLine(const Value& value) const { return std::ranges::count(value.curves, line_.curve) == 1; }
  // Its bore or shaft has its centre on the line.
  bool IsOfKeyway() const {
    const auto isRim = [this](const Curve& arc) {
      return QORIsRimAbout(plan_, arc, axis_) && std::ranges::binary_search(corners_, arc.points[1]);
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
             (IsAlike(corner, corners_) || QORFindEdgeOpposite(plan_, corner, axis_) >= 0);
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
             std::abs(other.way * value.way) > Exact && std::ranges::any_of(other.curves, isAgainst) &&
             !(&other == &value && line_.isAxis && QORIsPitchOfLikes(plan_, value, axis_));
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
    const auto [start, end] = QORGetReachAlong(plan_, point, axis_);
    const auto [otherStart, otherEnd] = QORGetReachAlong(plan_, other, axis_);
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
  bool AreBetweenLikes(const Value& distance, const Value& other) const {
    return std::ranges::all_of(distance.curves, [&](int element) {
      return std::ranges::any_of(other.curves, [&](int like) { return plan_.AreCurvesAlike(element, like, axis_); });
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

// The middle of an arc that touches the curves on both sides, and goes farther round than the crown of a tunnel, or
// about its hole than the corner of a plate, like the head of a lug.
std::optional<QORMathLine2D> FindMiddleOfRoundEnd(const QORPlan& plan, int curve) {
  const Curve& arc = plan.curves[curve];
  if (!arc.IsArc()) return {};
  const bool hasHole = std::ranges::any_of(plan.points[arc.points[0]].curves,
                                           [&](int other) { return plan.curves[other].IsWholeCircle(); });
  const double leastTurn = hasHole ? QORPI / 2 + QOROutline::OutOfSquare : QORPI - QORPI / 6;
  if (plan.GetTurn(arc) < leastTurn) return {};
  const bool touchesBoth = std::ranges::all_of(arc.GetEnds(), [&](int end) {
    return std::ranges::any_of(plan.points[end].curves, [&](int other) { return plan.AreTangent(curve, other, end); });
  });
  if (!touchesBoth) return {};
  return QORMathLine2D(plan.GetDrawn(arc.points[0]),
                       Unit(Turned(plan.GetDrawn(arc.points[2]) - plan.GetDrawn(arc.points[1]))));
}

// Between two slopes that meet, like the point of a picket or the ridge of a gable. It is one if all lies alike there.
std::optional<QORMathLine2D> FindMiddleOfTip(const QORPlan& plan, int tip) {
  std::vector<QORMathVector2D> slopes;
  for (const int edge : plan.points[tip].curves)
    if (const Curve& curve = plan.curves[edge]; curve.IsEdge()) {
      if (curve.IsArc()) return {};
      slopes.push_back(plan.GetDrawn(curve.GetOtherEnd(tip)) - plan.GetDrawn(tip));
    }
  if (slopes.size() != 2) return {};
  const QORMathVector2D down = slopes[0] + slopes[1];
  return down.Norm() < Exact ? std::nullopt : std::optional(QORMathLine2D(plan.GetDrawn(tip), Unit(down)));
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

// There a side goes over into a round end: it gets longer at its other end alone.
bool IsEndOfArc(const QORPlan& plan, int point) {
  return std::ranges::any_of(plan.points[point].curves, [&](int curve) {
    return plan.curves[curve].IsArc() && plan.curves[curve].points[0] != point;
  });
}

// Whether all these corners have their likes, and no other value leads to one side alone.
bool IsMiddle(const QORPlan& plan, const Value& value, const std::vector<int>& corners, const QORMathLine2D& axis) {
  const auto hasLike = [&](int corner) {
    return std::ranges::any_of(corners, [&](int other) { return plan.AreAlike(corner, other, axis); });
  };
  const auto isAside = [&](const Value& other) {
    return &other != &value && other.kind == Value::Distance && !QORIsAlong(other, axis) &&
           !plan.AreCurvesAlike(other.curves[0], other.curves[1], axis);
  };
  return std::ranges::all_of(corners, hasLike) && std::ranges::none_of(plan.values, isAside);
}

// Of all that lies alike below a tip, for its height.
std::optional<QORMathLine2D> FindMiddleBelowTip(const QORPlan& plan, const Value& value) {
  if (value.kind != Value::Distance) return {};
  const std::vector<int> corners = QORListMeasuredCorners(plan, value, true);
  for (const int tip : corners) {
    const auto axis = FindMiddleOfTip(plan, tip);
    if (!axis || !QORIsAlong(value, *axis)) continue;
    const auto isBelow = [&](int corner) { return corner == tip || axis->Project(plan.GetDrawn(corner)) > Exact; };
    if (std::ranges::all_of(corners, isBelow) && IsMiddle(plan, value, corners, *axis)) return axis;
  }
  return {};
}

// Where no line is drawn, a round end tells the middle of what is alike on both its sides, like a bottle: for a width
// between two joints or sides, for a length from its centre or elsewhere, like the thickness of a foot, and for its own
// radius. So does a width between smooth sides.
std::optional<QORMathLine2D> FindMiddle(const QORPlan& plan, const Value& value) {
  if (value.kind == Value::Angle) return {};
  const auto getPoint = [&](int side) { return plan.curves[value.ListCurves()[side]].points[0]; };
  const auto isCentre = [&](int side) { return QORIsCentreOfEdge(plan, getPoint(side)); };
  const bool isLength = !value.IsRadius() && (isCentre(0) || isCentre(1)),
             isBetweenJoints = !isLength && plan.IsBetweenPoints(value),
             isWidth = isBetweenJoints || (!isLength && plan.IsBetweenLines(value));
  if (!value.IsRadius() && !isLength && !isWidth) return FindMiddleBelowTip(plan, value);
  const std::vector<int> corners = QORListMeasuredCorners(plan, value, !isLength);
  if (isBetweenJoints && IsOfSmoothSide(plan, getPoint(0)) && IsOfSmoothSide(plan, getPoint(1))) {
    const QORMathPoint2D from = plan.GetDrawn(getPoint(0));
    const QORMathVector2D across = plan.GetDrawn(getPoint(1)) - from;
    const QORMathLine2D axis(from + 0.5 * across, Unit(Turned(across)));
    return IsMiddle(plan, value, corners, axis) ? std::optional(axis) : std::nullopt;
  }
  const auto isHeld = [&](const QORMathLine2D& axis) {  // at one side: the middle moves
    return std::ranges::any_of(
        corners, [&](int corner) { return plan.IsFixed(corner) && !plan.AreAlike(corner, corner, axis); });
  };
  const auto isOfValue = [&](int arc, const QORMathLine2D& axis) {
    if (value.IsRadius()) return arc == value.curves[0] && !isHeld(axis);
    if (isWidth && plan.AreCurvesAlike(value.curves[0], value.curves[1], axis)) return true;
    return QORIsAlong(value, axis) && (isLength || (!IsEndOfArc(plan, getPoint(0)) && !IsEndOfArc(plan, getPoint(1))));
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
    const auto [part, isNew] = parts.try_emplace(QORListMeasuredCorners(plan, value, isAcross));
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
