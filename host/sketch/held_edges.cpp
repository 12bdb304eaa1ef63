// Which end of an edge stays when it gets another length.
#include <algorithm>
#include <cmath>
#include <compare>

#include "host/sketch/constraint.h"
#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

constexpr double Exact = 1e-7;  // radians

// The centre of one. It is measured from its plate, even where it was picked first.
bool IsOfHole(const QORPlan& plan, int point) {
  return std::ranges::any_of(plan.points[point].curves, [&](int curve) { return plan.curves[curve].IsWholeCircle(); });
}

// Whether a motion lifts the point from what an angle ties it to.
bool IsLifted(const QORPlan& plan, int point, const QORMathVector2D& way) {
  return std::ranges::any_of(plan.points[point].curves, [&](int curve) {
    return plan.HasValue(curve, [&](const Value& value) {
      if (value.kind != Value::Angle) return false;
      const int ground = value.GetOther(curve);
      return plan.StandsOn(point, ground) && !plan.SpanOf(plan.curves[ground]).IsParallel(way);
    });
  });
}

// What would go along with an end of an edge that moves in its line.
class Dragged {
 public:
  Dragged(const QORPlan& plan, int end, int edge, int length)
      : plan_(plan),
        edge_(edge),
        length_(length),
        farEnd_(plan.curves[edge].GetOtherEnd(end)),
        way_(plan.SpanOf(plan.curves[edge])),
        isOwn_(plan.MarkOutline(edge)),
        isMoved_(plan.points.size()),
        isKnown_(plan.curves.size()) {
    isMoved_[farEnd_] = true;  // it stays
    isKnown_[edge] = true;
    Add(end);
    for (std::size_t i = 0; i < moved_.size(); ++i) {
      if (origins == 0) ++wayToOrigin;
      if (IsLifted(plan, moved_[i], way_)) ++origins;
      for (const int curve : plan.points[moved_[i]].curves)
        if (!isKnown_[curve]) TakeAlong(curve);
    }
  }

  int origins = 0;       // that its outline is measured from, like the wall behind a row of cabinets, or stands on
  int others = 0;        // that are measured from its outline
  int wayToOrigin = 0;   // how many points lead to the first one
  int sizes = 0;         // that take more of its own outline along
  bool isWhole = false;  // even the other end: a plate whose width is given would move

 private:
  void Add(int point) {
    if (point == farEnd_) isWhole = true;
    if (!isMoved_[point]) moved_.push_back(point);
    isMoved_[point] = true;
  }
  void AddAll(const std::vector<int>& points) {
    for (const int point : points) Add(point);
  }
  void TakeAlong(int curve) {
    isKnown_[curve] = true;
    const Curve& it = plan_.curves[curve];
    const bool isStretched = it.kind == Curve::Line && plan_.AreParallel(curve, edge_);
    if (it.kind != Curve::Mark && !isStretched) AddAll(it.points);
    for (const int index : it.values) {
      const Value& value = plan_.values[index];
      const auto gap = index != length_ ? plan_.FindGap(value) : std::nullopt;
      if (gap && std::abs(gap->way * way_) >= Exact) Count(value, curve);
    }
  }
  void Count(const Value& value, int curve) {
    const std::vector<int>& points = plan_.curves[value.GetOther(curve)].points;
    if (isOwn_[points.front()]) {
      const std::size_t before = moved_.size();
      AddAll(points);
      if (moved_.size() > before) ++sizes;
    } else if (value.curves[0] == curve) {
      ++others;
    } else if (!IsOfHole(plan_, points.front())) {
      ++origins;
    }
  }

  const QORPlan& plan_;
  const int edge_, length_, farEnd_;
  const QORMathDirection2D way_;
  const std::vector<bool> isOwn_;  // of the points
  std::vector<bool> isMoved_, isKnown_;
  std::vector<int> moved_;
};

// How much of its own outline holds the end of an edge: edges in one line with the next one, and a round head that it
// leads to.
int CountHolding(const QORPlan& plan, int end, int edge) {
  int count = 0;
  std::vector<int> points = {end};
  for (const int curve : plan.points[end].curves) {
    const Curve& arc = plan.curves[curve];
    if (!arc.IsArc() || arc.points[0] == end) continue;
    const bool isRound = plan.AreTangent(curve, edge, end);
    if (isRound) points = {arc.points[1], arc.points[2]};  // the next edge may begin beyond a round corner
    const int far = arc.points[arc.points[1] == end ? 2 : 1];
    const bool leadsOn = std::ranges::any_of(plan.points[far].curves, [&](int other) {
      return plan.curves[other].IsArc() && plan.AreTangent(curve, other, far);
    });
    // Behind a notch the edge goes on.
    const bool isNotch = plan.SpanOf(plan.curves[edge]).IsParallel(plan.GetPlace(far) - plan.GetPlace(end));
    const bool isHead = !isNotch && plan.GetTurn(arc) > QORPI - Exact;
    if (isHead || (leadsOn && isRound)) ++count;
  }
  for (const int point : points)
    for (const int next : plan.points[point].curves)
      if (plan.curves[next].kind == Curve::Line && !plan.AreParallel(next, edge))
        count += static_cast<int>(plan.ListInLine(next).size());
  return count;
}

// As on the other side of a notch, but not beside a divider.
bool GoesOnBehind(const QORPlan& plan, int end, int edge) {
  const QORMathPoint2D place = plan.GetPlace(end);
  const QORMathVector2D way = place - plan.GetPlace(plan.curves[edge].GetOtherEnd(end));
  const std::vector<int> others = plan.ListInLine(edge);
  const auto isJoined = [&](int other) { return std::ranges::count(plan.curves[other].points, end) > 0; };
  return std::ranges::none_of(others, isJoined) &&
         std::ranges::any_of(others, [&](int other) { return (plan.PlaceOf(plan.curves[other]) - place) * way > 0; });
}

// Whether the edge is the side of a flap that hangs there on a crease in one line with others, as those of a carton do.
bool HoldsFlap(const QORPlan& plan, int end, int edge) {
  const auto isCorner = [&plan](int point) {  // of two edges, with nothing inside that ends there
    return plan.CountEdges(point) == 2;
  };
  const int far = plan.curves[edge].GetOtherEnd(end);
  const bool isFree = std::ranges::all_of(plan.points[far].curves, [&](int next) {
    return next == edge || !plan.curves[next].IsEdge() || std::ranges::all_of(plan.curves[next].GetEnds(), isCorner);
  });
  return isFree && CountHolding(plan, end, edge) > 0;
}

// Whether it is the corner of a triangle where the edge has its angle to a level or upright one, like the foot of a
// stand.
bool IsFoot(const QORPlan& plan, int end, int edge) {
  const int ring = plan.curves[edge].ring;
  return ring >= 0 && plan.rings[ring].size() == 3 && plan.HasValue(edge, [&](const Value& value) {
    if (value.kind != Value::Angle) return false;
    const QORPlan::Curve& base = plan.curves[value.GetOther(edge)];
    return plan.IsLevelOrUpright(base) && std::ranges::find(base.points, end) != base.points.end();
  });
}

// Whether a slanting edge begins there, like a chamfer or a roof, which can turn.
bool IsBesideSlope(const QORPlan& plan, int end, int edge) {
  const QORMathVector2D way = plan.SpanOf(plan.curves[edge]);
  return std::ranges::any_of(plan.points[end].curves, [&](int next) {
    const Curve& line = plan.curves[next];
    return line.kind == Curve::Line && !plan.AreParallel(next, edge) && !plan.SpanOf(line).IsParallel(Turned(way));
  });
}

// Whether the outline comes back beside the edge behind this end, as around the tip of an arm. A step leads on, like
// the shoulder of a shaft or the ground of a tower.
bool TurnsBack(const QORPlan& plan, int end, int edge) {
  constexpr int mostAround = 4;  // the face at the tip, both its corners, and the edge that comes back
  const QORMathVector2D out = plan.GetPlace(end) - plan.GetPlace(plan.curves[edge].GetOtherEnd(end));
  int corner = end, last = edge;
  for (int i = 0; i < mostAround; ++i) {
    const std::vector<int>& joined = plan.points[corner].curves;
    const auto next =
        std::ranges::find_if(joined, [&](int curve) { return curve != last && plan.curves[curve].IsEdge(); });
    if (next == joined.end()) return false;
    last = *next;
    const int far = plan.curves[last].GetOtherEnd(corner);
    const QORMathVector2D span = plan.GetPlace(far) - plan.GetPlace(corner);
    if (span.IsParallel(out)) return span * out < 0;
    corner = far;
  }
  return false;
}

// Why an end of an edge would rather stay than the other one. The first reason that they don't share decides.
struct Hold {
  int origins;         // else what its outline is measured from would move, or that would leave its ground
  int others;          // else what is measured from its outline would move
  int neighbours;      // else edges in one line with the next one would part, or a round head would move
  bool isEndOfRow;     // no edge goes on in its line, which would have to go along: the floor of a notch moves instead
  bool isWholeBehind;  // else a plate whose width is given would move, and no slope can turn instead
  int nearness;        // to the first origin
  bool isFoot;         // of a stand
  bool hasFlap;        // which would get another depth
  int sizes;           // of an arm: else more of them would take the outline along, and not only its tip would move

  auto operator<=>(const Hold&) const = default;
};
Hold GetHold(const QORPlan& plan, int end, int edge, int length) {
  const Dragged dragged(plan, end, edge, length);
  const bool isArm =
      std::ranges::all_of(plan.curves[edge].points, [&](int each) { return TurnsBack(plan, each, edge); });
  return {.origins = dragged.origins,
          .others = dragged.others,
          .neighbours = CountHolding(plan, end, edge),
          .isEndOfRow = !GoesOnBehind(plan, end, edge),
          .isWholeBehind = dragged.isWhole && !IsBesideSlope(plan, end, edge),
          .nearness = dragged.origins > 0 ? -dragged.wayToOrigin : 0,
          .isFoot = IsFoot(plan, end, edge),
          .hasFlap = HoldsFlap(plan, end, edge),
          .sizes = isArm ? dragged.sizes : 0};
}

}  // namespace

void QORHoldEdge(QORPlan& plan, int changed) {
  Value& length = plan.values[changed];
  if (QORConstraintRecord(length.constraint).GetKind() != CstLength || !plan.IsBetweenPoints(length)) return;
  const int start = plan.curves[length.curves[0]].points[0], end = plan.curves[length.curves[1]].points[0];
  const std::vector<int>& curves = plan.points[start].curves;
  const auto edge = std::ranges::find_if(curves, [&](int curve) {
    const std::vector<int>& points = plan.curves[curve].points;
    return plan.curves[curve].kind == Curve::Line && std::ranges::find(points, end) != points.end();
  });
  if (edge == curves.end()) return;
  if (GetHold(plan, end, *edge, changed) <= GetHold(plan, start, *edge, changed)) return;
  std::swap(length.curves[0], length.curves[1]);
  length.way = -length.way;
}
