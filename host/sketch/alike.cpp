// What is alike in an outline, or lies alike, stays so where the values allow it.
#include <algorithm>
#include <cmath>
#include <ranges>
#include <set>

#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// A cabinet turns with its wall as it is, and the lid of a bellows by a new angle to its lower board. Where only some
// edges of an outline have to turn, like those of a worktop in a corner, each of the others keeps its angle to one that
// values hold: to the nearest one that it was parallel or square to.
void QORWishes::TurnOutlines() {
  // One of two blades stays.
  for (const Value& value : plan_.GetTyped())
    if (value.kind == Value::Angle && task_.staying != QORTask::Nobody &&
        outline_.ArePinned(value.curves[0], value.curves[1]))
      KeepWay(value.curves[GetStaying(value)], Free);
  bool hasTurned = false;
  std::vector<bool> isKnown(plan_.curves.size());
  for (const int turning : outline_.GetLines()) {
    std::vector<int> lines = outline_.GetPiece(turning);
    if (lines.empty() || isKnown[turning] || !HasToTurn(turning)) continue;
    for (const int line : lines) isKnown[line] = true;
    std::erase_if(lines, [this](int curve) { return plan_.curves[curve].kind != Curve::Line; });
    std::vector<bool> isHeld(plan_.curves.size());
    for (const int line : lines) isHeld[line] = HasWay(line);
    const bool turnsAll = std::ranges::none_of(lines, [&](int line) { return isHeld[line] && !HasToTurn(line); });
    if (!turnsAll && !aboutAxes_.empty()) continue;  // a cone for its like beyond the centre line
    for (const int line : lines) {
      if (isHeld[line]) continue;
      std::vector<int> held = plan_.ListOutline(line);  // the nearest first
      std::erase_if(held, [&](int curve) { return !isHeld[curve]; });
      const auto alike = std::ranges::find_if(
          held, [&](int other) { return QOROutline::AreAlike(outline_.GetWay(line), outline_.GetWay(other)); });
      KeepAngle(alike == held.end() ? held.front() : *alike, line);
    }
    if (!turnsAll) continue;
    hasTurned = true;
    for (const int line : lines) KeepLength(line, Free);
  }
  if (hasTurned) KeepUnturned(isKnown);
}

// The other outlines, which have no line to turn, keep their forms too, also where they have to make room.
void QORWishes::KeepUnturned(const std::vector<bool>& isKnown) {
  for (const std::vector<int>& ring : plan_.rings) {
    if (std::ranges::any_of(ring, [this](int line) { return HasToTurn(line); })) continue;
    for (const int line : ring) {
      if (isKnown[line] || plan_.curves[line].kind != Curve::Line) continue;
      KeepWay(line, Free);
      KeepLength(line, Free);
    }
  }
}

void QORWishes::KeepAngle(int line, int other) {
  const QORMathVector2D &way = outline_.GetWay(line), &otherWay = outline_.GetWay(other);
  const double along = way * otherWay, left = Cross(otherWay, way);
  const std::vector<int>& ends = plan_.curves[other].points;
  KeepAcross(line, {{{~ends[0], -along, -left}, {~ends[1], along, left}}});
}

// An edge that ends this one squarely and has to turn, as all others do that are joined to it. -1: there is none.
int QORWishes::FindTurnedBeside(int line) {
  int turned = -1;
  for (const int end : plan_.curves[line].points)
    for (const int other : plan_.points[end].curves) {
      if (other == line || !plan_.curves[other].IsEdge()) continue;
      const bool isSquare =
          plan_.curves[other].kind == Curve::Line && std::abs(outline_.GetWay(line) * outline_.GetWay(other)) < Exact;
      if (!isSquare || !HasToTurn(other)) return -1;
      turned = other;
    }
  return turned;
}

// An outline that lies askew turns no more than a level one. A wall turns as a whole, and so does a rail whose ends are
// cut squarely.
void QORWishes::KeepSquare() {
  for (const int line : outline_.GetLines()) {
    const bool mayTurn = task_.MayTurn(plan_, outline_, line) || outline_.IsRiding(plan_.curves[line]) ||
                         std::ranges::any_of(outline_.ListFaces(line), [this](int face) { return HasToTurn(face); });
    if (mayTurn || !outline_.IsAxis(outline_.GetWay(line))) continue;
    if (const int turned = FindTurnedBeside(line); turned >= 0)
      KeepAngle(turned, line);
    else
      KeepWay(line, Free);
  }
  // The sides of a track stay parallel, rather than the radii beside them: all of it gets as wide as one piece.
  for (const QOROutline::Bend& bend : outline_.GetBends())
    for (const auto& [line, other] : bend.legs) KeepAngle(line, other);
}

// The right angle of two slopes that only chance has made stays where nothing has to move for it but their ends, as in
// a groove that gets deeper.
void QORWishes::KeepSquareRidges() {
  const auto isTyped = [this](int place) { return plan_.HasTyped(place, Value::Distance); };
  for (const auto& [slopes, ridge] : outline_.GetSquareRidges()) {
    if (std::ranges::none_of(plan_.points[ridge].curves, isTyped)) continue;
    std::vector<Wish> wishes;
    std::set<int> moving;
    for (const int slope : slopes) {
      const std::vector<int>& ends = plan_.curves[slope].points;
      moving.insert(ends.begin(), ends.end());
      wishes.push_back({Between(~ends[0], ~ends[1]), Turned(outline_.GetWay(slope))});
    }
    for (const int edge : plan_.ListOutline(slopes[0]))
      for (const int point : plan_.curves[edge].points)
        if (!moving.contains(point)) wishes.insert(wishes.end(), {Stay(At(~point), {1, 0}), Stay(At(~point), {0, 1})});
    KeepAll(wishes, dear_);
  }
}

// A hexagon that gets another width across its flats stays regular. A new angle only turns it.
void QORWishes::KeepPolygons() {
  std::vector<const QOROutline::Polygon*> regular;
  for (const QOROutline::Polygon& polygon : outline_.GetPolygons()) {
    const auto& [corners, sides, turn] = polygon;
    std::vector<Sum> spans;  // each as the one before it, turned
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const int next = corners[(i + 1) % corners.size()], last = corners[(i + 2) % corners.size()];
      spans.push_back({{{~last, 1}, {~next, -1 - turn.x, -turn.y}, {~corners[i], turn.x, turn.y}}});
    }
    if (!KeepAll(spans, Free)) continue;
    if (plan_.curves[sides[0]].IsArc()) KeepFoils(polygon);
    regular.push_back(&polygon);
    KeepInMiddle(polygon);
  }
  for (const QOROutline::Polygon* polygon : regular) KeepSize(*polygon);
}

// Each lies to its corners as the one before it, and half circles stay that.
void QORWishes::KeepFoils(const QOROutline::Polygon& polygon) {
  const auto& [corners, sides, turn] = polygon;
  const auto getCentre = [&](std::size_t i) { return ~plan_.curves[sides[i]].points[0]; };
  if (IsHalf(sides[0])) KeepBoth({{{getCentre(0), -2}, {~corners[0], 1}, {~corners[1], 1}}}, Free);
  for (std::size_t i = 1; i < sides.size(); ++i) {
    const Sum apart = {{{getCentre(i), 1},
                        {~corners[i], -1},
                        {getCentre(i - 1), -turn.x, -turn.y},
                        {~corners[i - 1], turn.x, turn.y}}};
    if (GetSum(apart).GetValue().Norm() < Exact) KeepBoth(apart, Free);
  }
}

// Its diagonals go on halving each other squarely.
void QORWishes::KeepDiamonds() {
  for (const auto& [first, second, third, last] : outline_.GetDiamonds()) {
    KeepWay(~first, ~third, Free);
    KeepWay(~second, ~last, Free);
    KeepBoth({{{~first, 1}, {~second, -1}, {~third, 1}, {~last, -1}}}, Free);
  }
}

void QORWishes::KeepHingeSigns() {
  for (const auto& [tip, corners] : outline_.GetHingeSigns())
    KeepBoth({{{~tip, 2}, {~corners[0], -1}, {~corners[1], -1}}}, Free);
}

std::array<QORWishes::Share, 2> QORWishes::GetMiddle(const QOROutline::Polygon& polygon, double share) {
  const double left = polygon.corners.size() == 2 ? 0 : share * 0.5 * (1 + polygon.turn.x) / polygon.turn.y;
  return {{{~polygon.corners[0], 0.5 * share, -left}, {~polygon.corners[1], 0.5 * share, left}}};
}

// The point in which lines from its corners meet, or another polygon that they lead to, like the crown of a round tent.
void QORWishes::KeepInMiddle(const QOROutline::Polygon& polygon) {
  const std::array<Share, 2> middle = GetMiddle(polygon, 1);
  const auto keep = [&](const Share& other, const Share& another = {}) {
    const Sum apart = {{middle[0], middle[1], other, another}};
    if (GetSum(apart).GetValue().Norm() < Exact) KeepBoth(apart, Free);
  };
  for (const int line : plan_.points[polygon.corners[0]].curves)
    for (const int point : plan_.curves[line].points) {
      keep({~point, -1});
      for (const QOROutline::Polygon& other : outline_.GetPolygons()) {
        if (std::ranges::count(other.corners, point) == 0) continue;
        const auto [first, second] = GetMiddle(other, -1);
        keep(first, second);
      }
    }
}

// Like a round end it grows about its middle, unless a side of it is measured from something else.
void QORWishes::KeepSize(const QOROutline::Polygon& polygon) {
  const std::vector<int>& corners = polygon.corners;
  const auto isOfIt = [&](int curve) { return std::ranges::count(corners, plan_.curves[curve].points[0]) > 0; };
  const bool isTyped = std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
    return value.kind == Value::Distance && std::ranges::all_of(value.curves, isOfIt);
  });
  KeepWay(~corners[0], ~corners[1], Free);
  if (!isTyped && std::ranges::none_of(polygon.sides, [this](int side) { return IsTypedHalf(side); }))
    KeepLength(~corners[0], ~corners[1], Free);
  if (!isTyped || task_.staying == QORTask::Nobody) return;
  KeepMeasured(polygon.sides[0]);
  const auto [start, end] = GetMiddle(polygon, 1);
  KeepNear({{start, end}}, Free);
}

// A circle that joints, flats or notches interrupt stays one: its arcs have one centre and one radius, unless each is
// given its own. So does the kerb round a place where paths lead on: open outlines about one point. Closed ones, like
// slots that are curved about it, have each a radius.
void QORWishes::KeepCircles() {
  const int count = static_cast<int>(plan_.curves.size());
  for (int i = 0; i < count; ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc()) continue;
    const auto isOfItsCircle = [&](int other) { return other > i && plan_.AreOfOneCircle(i, other); };
    if (std::ranges::none_of(std::views::iota(i + 1, count), isOfItsCircle)) continue;
    const auto isOpen = [this](int curve) { return plan_.curves[curve].ring < 0; };
    std::vector<int> related = plan_.ListOutline(i);
    if (isOpen(i)) std::ranges::copy_if(plan_.points[arc.points[0]].curves, std::back_inserter(related), isOpen);
    const auto next = std::ranges::find_if(related, isOfItsCircle);
    if (next == related.end()) continue;
    Keep({{}, {}, 0, plan_.curves[*next].radius, arc.radius}, Free);
    KeepBoth(Between(~arc.points[0], ~plan_.curves[*next].points[0]), Free);
  }
  // Where one goes over into the next, each keeps its angle, like the pieces of a bent track. But what lies across the
  // circle stays as it is, like the boards of a disc or the grooves of a stave.
  for (const auto& [arc, other, joint] : outline_.GetTangents()) {
    const QORMathVector2D spoke = plan_.GetDrawn(joint) - plan_.GetDrawn(plan_.curves[arc].points[0]);
    const auto isChord = [&](int curve) {
      const Curve& line = plan_.curves[curve];
      return line.kind == Curve::Line && line.ring >= 0 && !outline_.GetWay(curve).IsParallel(spoke);
    };
    if (plan_.AreOfOneCircle(arc, other) && std::ranges::none_of(plan_.points[joint].curves, isChord))
      KeepWay(~plan_.curves[arc].points[0], ~joint, Free);
  }
}

// Arcs about one centre with lines between them stay so: a ring is as thick on its other side. The gap of a clip stays
// where it is: with a new radius its sides would slide along the rim, to where they are as long as before. Only where
// one of them gets another length, the other one may have to.
void QORWishes::KeepRings() {
  for (const auto* lines : {&outline_.GetSpokes(), &outline_.GetGapSides()})
    for (const auto& [line, arcs] : *lines)
      KeepBoth(Between(~plan_.curves[arcs[0]].points[0], ~plan_.curves[arcs[1]].points[0]), Free);
  for (const auto& [line, arcs] : outline_.GetGapSides())
    if (hasOnlyRadii_ || outline_.HasLength(line, true) || outline_.TurnsPastCentre(line))
      KeepAcross(line, Between(~plan_.curves[arcs[0]].points[0], ~plan_.curves[line].points[0]));
}

// The lines between which a distance leads: its elements, or what stands squarely on an edge where that ends, like the
// walls of a groove on its floor. Negative: there is none.
std::array<int, 2> QORWishes::FindWallsOf(const Value& distance) const {
  const auto isAcross = [&](int curve) {
    return plan_.curves[curve].kind == Curve::Line && std::abs(outline_.GetWay(curve) * distance.way) < Near;
  };
  std::array<int, 2> walls = {-1, -1};
  for (const int i : {0, 1}) {
    const int element = distance.curves[i];
    const std::vector<int>& around = plan_.points[plan_.curves[element].points[0]].curves;
    const auto found = isAcross(element) ? std::ranges::find(around, element) : std::ranges::find_if(around, isAcross);
    if (found != around.end()) walls[i] = *found;
  }
  return walls;
}

// A keyway that gets another width stays in the middle of its bore, and so do the flats of a shaft about its axis,
// unless one of their sides is measured from something else.
void QORWishes::KeepCentred() {
  const auto isMeasured = [this](int line) {
    return plan_.HasValue(line, [](const Value& value) { return value.kind == Value::Distance && !value.IsTyped(); });
  };
  const auto listRims = [this](int line) {  // the arcs that end there
    std::vector<int> rims;
    for (const int end : plan_.curves[line].points)
      for (const int arc : plan_.points[end].curves)
        if (plan_.curves[arc].IsArc() && !outline_.IsBowed(arc) && !plan_.AreTangent(arc, line, end))
          rims.push_back(arc);
    return rims;
  };
  const auto getCentre = [this](int rim) { return plan_.GetDrawn(plan_.curves[rim].points[0]); };
  for (const Value& value : plan_.GetTyped()) {
    if (value.kind != Value::Distance) continue;
    const auto [first, second] = FindWallsOf(value);
    if (first < 0 || second < 0 || isMeasured(first) || isMeasured(second)) continue;
    if (!plan_.MarkOutline(first)[plan_.curves[second].points[0]]) continue;  // like two panes of a round window
    const std::vector<int> rims = listRims(first), others = listRims(second);
    const auto isAboutOther = [&](int rim) { return getCentre(rim).DistanceTo(getCentre(rims.front())) > Exact; };
    if (std::ranges::any_of(rims, isAboutOther)) continue;  // like the ends of a stave, whose sides are bowed in pieces
    for (const int rim : rims) {
      const auto isOfItsCircle = [&](int other) { return plan_.AreOfOneCircle(rim, other); };
      const int centre = plan_.curves[rim].points[0];
      const Sum aside = {{{~plan_.curves[first].points[0], 1}, {~plan_.curves[second].points[0], 1}, {~centre, -2}}};
      if (std::ranges::none_of(others, isOfItsCircle) || std::abs(GetSum(aside).GetValue() * value.way) > Exact)
        continue;
      KeepBoth(At(~centre), Free);
      Keep({aside, value.way}, Free);
    }
  }
}
