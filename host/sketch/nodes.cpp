// What has a place of its own and can rest or move, and what rides on it.
#include <algorithm>
#include <cmath>
#include <functional>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// Without a corner the points join the node that the point already has, so round ends about one
// centre share one. A corner gets a new node each time. A point that has a node keeps it, so the
// order of calls counts: a second corner about the same centre holds only its touching ends, and
// nodeOf_ of the centre still leads to the first.
void QOROutline::AddNode(int point, int corner, const std::vector<int>& points) {
  int node = corner < 0 ? nodeOf_[point] : -1;  // both sides of a bent strap have a corner about one centre
  if (node < 0) {
    node = static_cast<int>(nodes_.size());
    nodes_.push_back({point, corner});
  }
  for (const int each : points) {
    if (nodeOf_[each] >= 0) continue;
    nodeOf_[each] = node;
    nodes_[node].points.push_back(each);
  }
}

// Arcs come first and take their centre and the ends at which they have a partner; what is left
// over gets single nodes in the last loop. The centre and the joined ends of a bowed edge stay
// without one (-1), unless another arc has taken them or an arch stands on them.
void QOROutline::AddNodes() {
  std::vector<bool> hasNone(plan_.points.size());
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc() || IsBowed(i)) continue;
    std::vector<int> points = {arc.points[0]};
    if (partners_[i].start >= 0) points.push_back(arc.points[1]);
    if (partners_[i].end >= 0) points.push_back(arc.points[2]);
    AddNode(arc.points[0], IsCorner(i) ? i : -1, points);
  }
  for (std::size_t i = 0; i < plan_.curves.size(); ++i) {
    if (roles_[i] != Bow) continue;
    const std::vector<int>& points = plan_.curves[i].points;
    hasNone[points[0]] = true;
    if (partners_[i].start >= 0) hasNone[points[1]] = true;
    if (partners_[i].end >= 0) hasNone[points[2]] = true;
  }
  // An arch stands on corners, also where it touches its sides.
  for (const Arch& arch : arches_) hasNone[arch.points.front()] = hasNone[arch.points.back()] = false;
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i)
    if (nodeOf_[i] < 0 && !hasNone[i]) AddNode(i, -1, {i});
}

// A rounded corner lies where its sides would meet, not at the centre of its arc, so a change of
// the radius alone leaves it in place.
QORNumbers QOROutline::GetPlace(const Node& node) const {
  if (node.corner < 0) return plan_.At(node.point);
  return GetMeeting(partners_[node.corner].start, partners_[node.corner].end);
}

// Goes along the first line by a ratio of cross products. From (0, 0) with span (10, 0), to a line
// from (4, -3) with span (0, 5), it is 20 / 50 = 0.4, which gives (4, 0). The meeting may lie
// beyond the ends of both. Parallel lines would divide by 0, so the caller has to rule them out.
QORNumbers QOROutline::GetMeeting(int line, int other) const {
  const Curve &first = plan_.curves[line], &second = plan_.curves[other];
  const QORNumbers span = plan_.GetSpan(first), across = plan_.GetSpan(second);
  const QORNumber along = Cross(plan_.Between(first.points[0], second.points[0]), across) / Cross(span, across);
  return plan_.At(first.points[0]) + along * span;
}

// An edge that stops at x = 95 before a fillet of 5 in a right angle thus reaches to 100. The
// first fillet or chamfer found at the point decides. Parallel sides never meet, so at a round end
// between them the point counts as drawn.
QORNumbers QOROutline::GetSharpCorner(int point) const {
  for (const int curve : plan_.points[point].curves) {
    const auto& [start, end] = partners_[curve];
    if (IsLine(start) && IsLine(end) && !plan_.AreParallel(start, end)) return GetMeeting(start, end);
    const auto chamfer = std::ranges::find(chamfers_, curve, &Chamfer::line);
    if (chamfer != chamfers_.end()) return GetMeeting(chamfer->sides[0], chamfer->sides[1]);
  }
  return plan_.At(point);
}

bool QOROutline::IsBesideFixed(int arc) const {
  return IsCorner(arc) &&
         std::ranges::any_of(plan_.curves[arc].points, [this](int point) { return plan_.IsFixed(point); });
}

// The partner needs a typed radius and has to lie between two curves with the same first point, as
// the inner and outer arcs of a bent strap share their centre.
bool QOROutline::IsBesideTypedEnd(int arc) const {
  const auto isTypedEnd = [this](int end) {
    if (end < 0 || !plan_.HasTyped(end, Value::Radius)) return false;
    const auto& [first, second] = partners_[end];
    return first >= 0 && second >= 0 && plan_.curves[first].points[0] == plan_.curves[second].points[0];
  };
  return isTypedEnd(partners_[arc].start) || isTypedEnd(partners_[arc].end);
}

// Besides the two curves of the tangent, an element counts whose first point is the tangent's end.
bool QOROutline::IsOfTrack(const Value& size) const {
  const auto isOfOne = [&](const Tangent& tangent) {
    return IsOpen(tangent.arc) && std::ranges::any_of(size.curves, [&](int element) {
             return element == tangent.arc || element == tangent.other ||
                    (element >= 0 && plan_.curves[element].points[0] == tangent.end);
           });
  };
  return (size.IsRadius() || plan_.IsBetweenPoints(size)) && std::ranges::any_of(tangents_, isOfOne);
}

bool QOROutline::IsOfRoundEnd(int point) const {
  const int node = nodeOf_[point];
  return node >= 0 && nodes_[node].corner < 0 && nodes_[node].points.size() > 1;
}

bool QOROutline::IsOutside(int point) const { return IsOfRoundEnd(point) && nodes_[nodeOf_[point]].point != point; }

// Walks from the node's points along curves, openings and untyped distances until it meets other
// nodes. Points without a node are passed through: they are added to the list while the loop runs,
// hence the index. The first link found to a node stays, even if a straight one follows.
std::vector<QOROutline::Neighbour> QOROutline::ListNeighbours(int node) const {
  std::vector<Neighbour> neighbours;
  std::vector<int> points = nodes_[node].points;
  const auto add = [&](int from, int point, Curve::Kind kind) {
    const int other = nodeOf_[point];
    if (other == node) return;
    if (other < 0) {
      if (std::ranges::find(points, point) == points.end()) points.push_back(point);  // leads on
      return;
    }
    // The last two are nodes, or points stored as their complement: point 7 becomes -8, and ~
    // gives 7 back.
    Neighbour link{other, kind == Curve::Line || kind == Curve::Place, node, other};
    // The line itself tells the way, also behind a fillet.
    if (kind == Curve::Line && (nodeOf_[from] < 0 || IsOutside(from) || IsOutside(point)))
      link = {other, true, ~from, ~point};
    if (std::ranges::count(neighbours, other, &Neighbour::node) == 0) neighbours.push_back(link);
  };
  for (std::size_t i = 0; i < points.size(); ++i) {
    const int from = points[i];
    if (beyondOpening_[from] >= 0) add(from, beyondOpening_[from], Curve::Place);
    for (const int index : plan_.points[from].curves) {
      const Curve& curve = plan_.curves[index];
      if (IsRung(index)) continue;  // it gets another length before it takes one side along with the other
      // The two ends of such an arc are linked through its centre, not directly with each other.
      const bool isEnd = curve.IsArc() && roles_[index] == End;
      // From corner to corner a bowed edge tells the way as a line does.
      const Curve::Kind kind = roles_[index] == Bow && nodeOf_[from] >= 0 ? Curve::Line : curve.kind;
      if (curve.kind != Curve::Mark)
        for (const int point : curve.points)
          if (!isEnd || from == curve.points[0] || point == curve.points[0]) add(from, point, kind);
      for (const int value : curve.values)
        if (!plan_.values[value].IsTyped() && plan_.IsBetweenPoints(plan_.values[value]))
          for (const int other : plan_.values[value].curves) add(from, plan_.curves[other].points[0], Curve::Place);
    }
  }
  return neighbours;
}

// ------------------------------------------------------------------------------------------------------- The riders

bool QOROutline::IsBare(int node) const {
  // No point is fixed, and no curve that meets there has a value other than a radius.
  return std::ranges::all_of(nodes_[node].points, [this](int point) {
    return !plan_.IsFixed(point) && std::ranges::all_of(plan_.points[point].curves, [this](int curve) {
      return !plan_.HasValue(curve, std::not_fn(&Value::IsRadius));
    });
  });
}

// By a line whose length stays. A mere distance across an outline is no bar that could turn with what is drawn beside
// it. Nor is a line that touches a round end: with another radius it moves beside the centre, and doesn't turn.
bool QOROutline::AreTied(int first, int second) const {
  return std::ranges::any_of(lines_, [&](int line) {
    const std::vector<int>& ends = plan_.curves[line].points;
    if (IsOutside(ends[0]) || IsOutside(ends[1])) return false;
    const int start = nodeOf_[ends[0]], end = nodeOf_[ends[1]];
    return ((start == first && end == second) || (start == second && end == first)) && HasLength(line, false);
  });
}

// By anything but the distance between them.
bool QOROutline::IsHeldBeside(int node, int other) const {
  const auto isBetweenBoth = [&](const Value& value) {
    return plan_.IsBetweenPoints(value) && std::ranges::all_of(value.curves, [&](int curve) {
             const int end = nodeOf_[plan_.curves[curve].points[0]];
             return end == node || end == other;
           });
  };
  for (const int point : nodes_[node].points)
    for (const int curve : plan_.points[point].curves)
      for (const int value : plan_.curves[curve].values)
        if (plan_.values[value].kind != Value::Radius && !isBetweenBoth(plan_.values[value])) return true;
  return std::ranges::any_of(ListNeighbours(node), [&](const Neighbour& neighbour) {
    return neighbour.node != other && !IsBare(neighbour.node);
  });
}

// Whether one of its lines ends in that joint, and another one leads straight on from there: a wall doesn't turn with a
// bar that hangs on it.
bool QOROutline::GoesOnBeyond(int node, int joint) const {
  for (const int end : nodes_[joint].points)
    for (const int line : plan_.points[end].curves)
      if (IsLine(line) && std::ranges::any_of(plan_.curves[line].points, [&](int at) { return nodeOf_[at] == node; }) &&
          std::ranges::any_of(plan_.points[end].curves, [&](int other) {
            return other != line && IsLine(other) && ways_[other].IsParallel(ways_[line]);
          }))
        return true;
  return false;
}

// Gathers connected bare nodes into a piece, with the held nodes around it as joints. In a chain
// A-B-C-D with B and C bare, the start at B gives the piece {B, C} and the joints {A, D}. Both
// ride if all links are straight, a line of kept length joins A and D, and something else holds A
// or D.
void QOROutline::AddRiders() {
  std::vector<bool> isKnown(nodes_.size());
  rides_.resize(nodes_.size());
  // Where both sides of a shaft move, nothing can go along with one of them.
  if (std::ranges::any_of(plan_.GetTyped(), [](const Value& value) { return !value.axes.empty(); })) return;
  for (int i = 0; i < static_cast<int>(nodes_.size()); ++i) {
    if (isKnown[i] || !IsBare(i)) continue;
    std::vector<int> piece = {i}, joints;
    bool isStiff = true;
    isKnown[i] = true;
    // Goes on even when isStiff is false already, so that the whole piece becomes known and no
    // rest of it is tried by itself later.
    for (std::size_t k = 0; k < piece.size(); ++k)
      for (const Neighbour& neighbour : ListNeighbours(piece[k])) {
        // A negative from is a point. If that has no node, the line begins behind a bend, and the
        // way to it wasn't straight.
        const bool isBeyondBow = neighbour.from < 0 && nodeOf_[~neighbour.from] < 0;
        isStiff = isStiff && neighbour.isStraight && !isBeyondBow;
        if (!IsBare(neighbour.node)) {
          isStiff = isStiff && !GoesOnBeyond(piece[k], neighbour.node);
          if (std::ranges::find(joints, neighbour.node) == joints.end()) joints.push_back(neighbour.node);
        } else if (!isKnown[neighbour.node]) {
          isKnown[neighbour.node] = true;
          piece.push_back(neighbour.node);
        }
      }
    if (!isStiff || joints.size() != 2 || !AreTied(joints[0], joints[1])) continue;
    if (!IsHeldBeside(joints[0], joints[1]) && !IsHeldBeside(joints[1], joints[0])) continue;  // nothing turns the bar
    for (const int node : piece) {
      riders_.push_back({node, joints[0], joints[1]});
      rides_[node] = true;
    }
  }
  if (!plan_.IsAnyTyped(Value::Radius)) AddHolesOfLevers();
  // Parts the riders on bars that keep their length from those on pieces that get another angle,
  // so the latter have to be added last.
  firstTurned_ = riders_.size();
  AddHolesOfPieces();
}

// Those that lie there, unless a value is typed for them, or they share the centre of a round corner.
void QOROutline::AddHoles(int start, int end, const std::function<bool(const QORMathPoint2D&)>& isIn) {
  const auto isEdge = [this](int curve) { return plan_.curves[curve].IsEdge(); };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& hole = plan_.curves[i];
    if (hole.kind != Curve::Circle || plan_.HasTyped(i)) continue;
    const int centre = hole.points[0];
    if (nodeOf_[centre] >= 0 && std::ranges::none_of(plan_.points[centre].curves, isEdge) && isIn(plan_.PlaceOf(hole)))
      riders_.push_back({nodeOf_[centre], nodeOf_[start], nodeOf_[end]});
  }
}

// Between the ends of a lever that keeps its length.
void QOROutline::AddHolesOfLevers() {
  // On a lever from (0, 0) to (100, 0), a hole at (30, 0) has along = 3000 / 10000 = 0.3 and
  // rides. At 0 or 1 it would sit on an end, which is no rider.
  for (const Lever& lever : levers_) {
    const int start = plan_.curves[lever.first].points[0], end = plan_.curves[lever.second].points[0];
    if (!HasDistance(start, end, false)) continue;
    const QORMathPoint2D from = plan_.GetPlace(start);
    const QORMathVector2D span = plan_.GetPlace(end) - from;
    AddHoles(start, end, [&](const QORMathPoint2D& place) {
      const double along = (place - from) * span / span.SquareNorm();
      return along > Same && along < 1 - Same && std::abs(Cross(Unit(span), place - from)) < Near;
    });
  }
}

// In a piece that gets another angle.
void QOROutline::AddHolesOfPieces() {
  // Pieces before firstHinged_ are passed over. The first edge with a typed angle stands for its
  // piece: the holes ride between the ends of that edge.
  for (const std::vector<int>& piece : std::span(pieces_).subspan(firstHinged_)) {
    const auto side = std::ranges::find_if(piece, [this](int edge) { return plan_.HasTyped(edge, Value::Angle); });
    if (side == piece.end()) continue;
    const std::vector<int>& ends = plan_.curves[*side].points;
    AddHoles(ends[0], ends[1], [&](const QORMathPoint2D& place) { return plan_.IsInside(place, piece); });
  }
}

// AddHoles adds a hole once for each lever it lies on, so a pin where two levers cross has two
// riders. Such a pin is looked for among the riders that start where this lever does.
bool QOROutline::IsOfCrossedLever(int line) const {
  const auto lever =
      std::ranges::find_if(levers_, [line](const Lever& each) { return std::ranges::count(each.sides, line) > 0; });
  if (lever == levers_.end()) return false;
  const int start = nodeOf_[plan_.curves[lever->first].points[0]];
  return std::ranges::any_of(riders_, [&](const Rider& pin) {
    return pin.start == start && std::ranges::count(riders_, pin.node, &Rider::node) > 1;
  });
}

// Holes don't count, as AddRiders marks only bare pieces in rides_. It has to run first, since it
// also gives rides_ its size.
bool QOROutline::IsRiding(const Curve& curve) const {
  return std::ranges::any_of(curve.points, [this](int point) { return nodeOf_[point] >= 0 && rides_[nodeOf_[point]]; });
}
