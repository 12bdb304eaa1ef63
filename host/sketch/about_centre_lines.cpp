// What a drawn centre line halves, like a shaft, grows alike on both sides of it, and keeps its shoulders square to it.
//
// While a value is given that speaks of both sides (QORFindAxes), they stay alike (KeepAboutAxes). Of all else as much
// rests as can: RestAboutAxes says what, and RestSmall what comes last.
#include <algorithm>
#include <cmath>
#include <set>

#include "host/sketch/drawn_lines.h"
#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

constexpr double Exact = 1e-5;  // mm

// Between two slopes that are each other's likes, as at a ridge.
bool IsAngleOfTip(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  return value.kind == Value::Angle && plan.AreCurvesAlike(value.curves[0], value.curves[1], axis);
}

// On the way of a rib, where something else is joined to that.
bool IsOnRib(const QOROutline& outline, int point) {
  return std::ranges::any_of(outline.GetRibs(), [point](const std::vector<int>& rib) {
    return std::ranges::count(rib, point) > 0 && point != rib.front() && point != rib.back();
  });
}

// The corners of the part that the value belongs to.
std::vector<int> ListPart(const QORPlan& plan, const Value& value, const QORMathLine2D& axis) {
  return QORListMeasuredCorners(plan, value, QORIsAcross(value, axis));
}

}  // namespace

QORWishes::Symmetry QORWishes::ListSymmetry(const QORMathLine2D& axis) const {
  const QORMathVector2D along = axis.GetDirection(), across = Turned(along);
  const int count = static_cast<int>(plan_.points.size());
  std::vector<Wish> level, balanced;
  const auto balance = [&](int point, int other) { balanced.push_back(Stay({{{~point, 1}, {~other, 1}}}, across)); };
  // The centre of one half of a pointed arch may lie at the other foot, without being tied to it.
  const auto isCorner = [this](int point) { return plan_.IsEndOfEdge(point); };
  for (int i = 0; i < count; ++i) {
    if (isCorner(i))
      if (const int edge = QORFindEdgeOpposite(plan_, i, axis); edge >= 0) balance(i, plan_.curves[edge].points[0]);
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
      const bool isOfSlope = !QORIsAcross(value, axis) && !QORIsAlong(value, axis) && !value.IsRadius() &&
                             !IsAngleOfTip(plan_, value, axis),
                 leadsToTip = isOfSlope && QORLeadsToTip(plan_, value, axis);
      std::vector<Wish> decisive = QORIsAcross(value, axis) ? balanced : level;
      if (isOfSlope && !leadsToTip) decisive.insert(decisive.end(), balanced.begin(), balanced.end());
      if (QORIsPitchOfLikes(plan_, value, axis)) KeepWidths(value, axis);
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
  const auto goesAlong = [&](int curve) {  // also a chamfer or an arc beside it
    return turns(curve) || ((outline_.IsChamfer(curve) || plan_.curves[curve].IsArc()) &&
                            std::ranges::any_of(plan_.curves[curve].points, [&](int end) {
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
    if (QORIsFaceAcross(plan_, line, axis))
      for (const int end : line.points) KeepPlace(end, axis.GetDirection(), Free);
}

// Those of the part. Last come those where a cone with a given angle meets the step that changes: it may end elsewhere
// on that, unless a length leads there.
std::vector<int> QORWishes::ListCornersToRest(const Value& value, const QORMathLine2D& axis) const {
  const std::vector<int> part = ListPart(plan_, value, axis);
  const auto hasOnEitherSide = [&](int corner, const auto& isIt) {
    return std::ranges::any_of(part, [&](int other) {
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
  const auto maySlide = [&](int corner) {
    return std::ranges::any_of(plan_.points[corner].curves, isOfValue) && hasOnEitherSide(corner, hasAngle) &&
           !hasOnEitherSide(corner, isMeasuredAlong);
  };
  std::vector<int> corners = part;
  std::ranges::stable_partition(corners, std::not_fn(maySlide));
  return corners;
}

// A new diameter changes its own step, and takes along what is small and sits on that. All else of the part stays where
// it is, also behind a cone, which gets another slope. So it is with the radius of a round end, like that of a handle.
// So do the grounds of others about the line, like the lining of a drift. A new length leaves all diameters.
void QORWishes::RestBesideSteps(const Value& value, const QORMathLine2D& axis) {
  const QORMathVector2D along = axis.GetDirection();
  const bool isThickness = plan_.IsBetweenLines(value) && !QORIsAlong(value, axis);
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
  const std::vector<int> part = ListPart(plan_, value, axis);
  for (const Curve& arc : plan_.curves)  // while the flanks of its keyway get longer or shorter
    if (QORIsRimAbout(plan_, arc, axis) && std::ranges::binary_search(part, arc.points[1])) rest(~arc.points[0]);
  const std::set<int> small = FindSmall(axis);
  for (const int corner : ListCornersToRest(value, axis))
    if (const int node = outline_.GetNodeOf(corner); node >= 0 && !small.contains(node)) rest(node, !isOfStep(corner));
  for (const Curve& line : plan_.curves)
    if (QORIsFaceAcross(plan_, line, axis) && !std::ranges::binary_search(part, line.points[0]))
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
    const std::vector<int> corners = ListPart(plan_, *value, axis);
    if (isAcross) {
      RestEnds(*value, axis, dear_);
      for (const int line : outline_.GetLines())  // a chamfer gets larger before it gets steeper, and a mitre longer
        if ((outline_.IsChamfer(line) || outline_.IsSeam(line)) &&
            std::ranges::binary_search(corners, plan_.curves[line].points[0]))
          KeepWay(line, dear_);
      for (const int corner : corners) KeepCorner(corner, axis.GetDirection(), dear_);
    }
    for (const int corner : corners) KeepCorner(corner, Turned(axis.GetDirection()), dear_);
    if (!isAcross) RestEnds(*value, axis, dear_);
  }
}

// The end faces of a shaft stay, also beside a notch that gets wider. What is only measured from it, like the next
// plank in a log, goes along as it is.
void QORWishes::RestEnds(const Value& value, const QORMathLine2D& axis, Limits limits) {
  const std::vector<int> part = ListPart(plan_, value, axis);
  const auto getAlong = [&](int edge) { return axis.Project(plan_.GetDrawn(plan_.curves[edge].GetEnds().front())); };
  const auto getReach = [&](int face) { return QORGetReachAlong(plan_, plan_.curves[face].points[0], axis); };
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
      return QORIsFaceAcross(plan_, plan_.curves[other], axis) &&
             std::abs(getAlong(other) - getAlong(face)) + Exact < thin;
    });
  };
  const auto isOfPart = [&](const Curve& face) { return std::ranges::binary_search(part, face.points[0]); };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (QORIsFaceAcross(plan_, plan_.curves[i], axis) && isOfPart(plan_.curves[i]) && isAtEnd(i) && !goesAlong(i))
      for (const int end : plan_.curves[i].points) KeepPlace(end, axis.GetDirection(), limits);
}
