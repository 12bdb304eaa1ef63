// What is alike in an outline, or lies alike, stays so where the values allow it.
#include <algorithm>
#include <cmath>
#include <functional>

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
  if (!hasTurned) return;
  // The others that have no line to turn keep their forms too, also where they have to make room.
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

void QORWishes::KeepInLine(int edge, int other, Limits limits) {
  if (plan_.AreInLine(edge, other)) KeepWay(~plan_.curves[edge].points[0], ~plan_.curves[other].points[0], limits);
}

std::vector<QOROutline::MeasuredRow> QORWishes::ListTypedRows() const {
  std::vector<QOROutline::MeasuredRow> rows;
  for (const Value& value : plan_.GetTyped())
    for (const int side : {0, 1})
      for (QOROutline::MeasuredRow& row : outline_.ListMeasuredRows(value, side)) rows.push_back(std::move(row));
  return rows;
}

// Both of a basin whose floor gets deeper rest together: else its base would take the far one along.
void QORWishes::KeepRims() {
  for (const Value& value : plan_.GetTyped())
    for (const QOROutline::MeasuredRow& row : outline_.ListMeasuredRows(value, GetStaying(value)))
      if (row.opposite == QOROutline::MeasuredRow::Inside && row.others.size() == 1 && !outline_.IsOfWall(row.line))
        KeepInLine(row.line, row.others[0], dear_);  // unless its wall would get another thickness
}

// Edges in one line stay so, as on both sides of a notch.
void QORWishes::KeepRows() {
  std::vector<bool> isMeasured(plan_.curves.size());
  for (const QOROutline::MeasuredRow& row : ListTypedRows()) isMeasured[row.line] = true;
  for (const std::vector<int>& row : outline_.GetRows()) {
    if (std::ranges::any_of(row, [&](int line) { return isMeasured[line]; })) continue;
    for (const int line : row) KeepInLine(row.front(), line);
  }
}

// Whether it is the length of a piece of that rib.
bool QORWishes::IsPiece(const Value& value, const std::vector<int>& rib) const {
  return plan_.IsBetweenPoints(value) && std::ranges::all_of(value.curves, [&](int end) {
           return std::ranges::count(rib, plan_.curves[end].points[0]) > 0;
         });
}

// A rib stays straight when it has to turn, and others meet it in the same part of its length, unless they are held
// elsewhere, like posts that are each measured from the first one.
void QORWishes::KeepRibs() {
  // The one that a length is typed on tells the others how far the posts get apart.
  std::vector<std::vector<int>> ribs = outline_.GetRibs();
  std::ranges::stable_partition(ribs, [this](const std::vector<int>& rib) {
    return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) { return IsPiece(value, rib); });
  });
  std::vector<std::vector<int>> bearing;  // ribs on such posts
  for (const std::vector<int>& points : ribs) {
    if (KeepPieces(points) || KeepUnderPost(points)) continue;
    const int start = points.front(), end = points.back();
    const QORMathVector2D span = plan_.GetPlace(end) - plan_.GetPlace(start);
    bool isShared = true;
    for (const int point : points) {
      const double along = (plan_.GetPlace(point) - plan_.GetPlace(start)) * span / span.SquareNorm();
      isShared &= KeepBoth({{{~point, 1}, {~end, -along}, {~start, along - 1}}}, Free);
    }
    if (isShared) continue;
    KeepStraight(points);
    bearing.push_back(points);
  }
  const auto way = FindWay();
  if (!way) return;
  for (const std::vector<int>& points : bearing)  // under a single slope, a wall gets as high as that makes it
    if (IsRidge(points.front(), *way) || IsRidge(points.back(), *way))
      for (const int end : {points.front(), points.back()}) KeepPlace(end, Turned(*way), dear_);
}

// Whether two lines meet there that lie neither along that way nor across it.
bool QORWishes::IsRidge(int point, const QORMathVector2D& way) const {
  const auto isSlanting = [&](int line) {
    const double along = outline_.GetWay(line) * way, across = Cross(outline_.GetWay(line), way);
    return plan_.curves[line].kind == Curve::Line && std::abs(along) > Exact && std::abs(across) > Exact;
  };
  return std::ranges::count_if(plan_.points[point].curves, isSlanting) > 1;
}

void QORWishes::KeepStraight(const std::vector<int>& rib) {
  const auto isPart = [&](int point) { return std::ranges::count(rib, point) > 0; };
  const int first = *std::ranges::find_if(plan_.points[rib.front()].curves, [&](int curve) {
    return plan_.curves[curve].kind == Curve::Line && std::ranges::all_of(plan_.curves[curve].points, isPart);
  });
  for (const int point : rib) KeepAcross(first, Between(~rib.front(), ~point));
}

// The points, and those that stand on them or below them across the typed motion, like the foot and the head of a post.
std::vector<int> QORWishes::ListOnPosts(std::vector<int> points, const QORMathVector2D& way) const {
  for (std::size_t i = 0; i < points.size(); ++i)
    for (const int line : plan_.points[points[i]].curves) {
      if (plan_.curves[line].kind != Curve::Line || std::abs(outline_.GetWay(line) * way) > Exact) continue;
      for (const int point : plan_.curves[line].points)
        if (std::ranges::count(points, point) == 0) points.push_back(point);
    }
  return points;
}

// Along which a typed value parts what stands on a rib. Of a length along a slanting rail that is the way across the
// posts at both its ends, as on the next rail. But the chord of a mast leads on squarely, whatever braces meet it.
QORMathVector2D QORWishes::FindPartingWay(const Value& value, const QORMathVector2D& way) const {
  if (!plan_.IsBetweenPoints(value)) return way;
  const auto count = [&](int end, const QORMathVector2D& along) {
    return std::ranges::count_if(plan_.points[plan_.curves[end].points[0]].curves, [&](int line) {
      return plan_.curves[line].kind == Curve::Line && outline_.GetWay(line).IsParallel(along);
    });
  };
  const auto goesOn = [&](int end) { return count(end, way) > 1; };
  const auto leadsOn = [&](int end) { return goesOn(end) || count(end, Turned(way)) > 0; };
  if (outline_.IsAxis(way) && std::ranges::any_of(value.curves, goesOn) && std::ranges::all_of(value.curves, leadsOn))
    return way;
  const auto isPost = [&](int curve) {
    return plan_.curves[curve].kind == Curve::Line && !plan_.SpanOf(plan_.curves[curve]).IsParallel(way);
  };
  const auto& [first, second] = value.curves;
  for (const int post : plan_.points[plan_.curves[first].points[0]].curves)
    for (const int next : plan_.points[plan_.curves[second].points[0]].curves)
      if (isPost(post) && isPost(next) && plan_.AreParallel(post, next)) return Turned(outline_.GetWay(post));
  return way;
}

// In their places across the typed motion, like the heights of a ramp. False: one of them isn't held.
bool QORWishes::KeepEnds(const std::vector<int>& rib, const QORMathVector2D& way) {
  const auto leadsOn = [&](int line) {
    return plan_.curves[line].kind == Curve::Line && std::abs(Cross(outline_.GetWay(line), way)) < Exact;
  };
  for (const int end : {rib.front(), rib.back()})
    if (std::ranges::none_of(ListOnPosts({end}, way), [&](int point) {
          return plan_.IsFixed(point) || std::ranges::any_of(plan_.points[point].curves, leadsOn);
        }))
      return false;
  for (const int point : ListOnPosts({rib.front(), rib.back()}, way)) KeepPlace(point, Turned(way), dear_);
  return true;
}

// A post on its way that gets another distance from something else slides along it. The ends stay, unless they are
// measured from that post. False: there is none.
bool QORWishes::KeepUnderPost(const std::vector<int>& rib) {
  const auto isInside = [&](int point) {
    return point != rib.front() && point != rib.back() && std::ranges::count(rib, point) > 0;
  };
  for (const Value& value : plan_.GetTyped()) {
    const auto gap = plan_.FindGap(value);
    if (!gap) continue;
    for (const int index : value.curves) {
      const Curve& element = plan_.curves[index];
      std::vector<int> met = ListOnPosts(element.points, gap->way);
      if (element.kind == Curve::Place) met.erase(met.begin());  // what lies on the rib itself is no post
      if (std::ranges::none_of(met, isInside)) continue;
      KeepStraight(rib);
      const std::vector<bool> isTied = MarkTied(index, gap->way);
      for (const int end : {rib.front(), rib.back()})
        if (!isTied[end]) KeepBoth(At(~end), dear_);
      return true;
    }
  }
  return false;
}

// One that gets a piece of another length, as between two posts on it or under the eaves, leaves the other pieces as
// they are, and the heights of its ends too, or else its slope, like the rails of a stair. Where the posts beside the
// piece are given, it gets steeper alone. False: there is none.
bool QORWishes::KeepPieces(const std::vector<int>& rib) {
  const auto find = [&](int curve, const QORMathVector2D& along) {  // where it meets the rib
    const std::vector<int> points = ListOnPosts(plan_.curves[curve].points, along);
    return std::ranges::find_if(rib, [&](int point) { return std::ranges::count(points, point) > 0; });
  };
  struct Piece {
    std::vector<int>::const_iterator from, to;
    QORMathVector2D way;  // along which it is typed
  };
  std::vector<Piece> typed;
  for (const Value& value : plan_.GetTyped()) {
    const auto gap = plan_.FindGap(value);
    if (!gap) continue;
    const QORMathVector2D way = FindPartingWay(value, gap->way);
    auto from = find(value.curves[0], way), to = find(value.curves[1], way);
    if (to < from) std::swap(from, to);
    if (from == to || to == rib.end() || (from == rib.begin() && to + 1 == rib.end())) continue;
    const bool isAcrossPosts = !way.IsParallel(gap->way);
    if (isAcrossPosts && IsPiece(value, rib) && pass_.IsDecided(GetSum(Between(~*from, ~*to)) * way)) return true;
    typed.push_back({from, to, way});
  }
  if (typed.empty()) return false;
  KeepStraight(rib);
  if (!KeepEnds(rib, typed.back().way)) KeepWay(~rib.front(), ~rib.back(), Free);
  for (const auto& [from, to, way] : typed)
    for (auto piece = rib.begin(); piece + 1 != rib.end(); ++piece) {
      const Sum between = Between(~piece[0], ~piece[1]);
      if (piece < from || piece >= to) Keep(Stay(between, way), Free);
    }
  return true;
}

// Those that a typed distance leads to rest together, and move together when it leads to all of them. That comes first:
// some of what rests may be measured from them. The other lip of a channel whose thickness is given too stays as it is.
void QORWishes::KeepMeasuredRows(const Value& value) {
  std::vector<QOROutline::MeasuredRow> moving, resting;
  for (const int side : {0, 1})
    for (QOROutline::MeasuredRow& row : outline_.ListMeasuredRows(value, side)) {
      const QORNumber place = plan_.At(plan_.curves[row.line].points[0]) * Turned(outline_.GetWay(row.line));
      (IsBound(place, Moving) ? moving : resting).push_back(std::move(row));
    }
  std::erase_if(moving,
                [](const QOROutline::MeasuredRow& row) { return row.opposite == QOROutline::MeasuredRow::Part; });
  // From where the row is measured, between lines or corners.
  const auto hasOwnValue = [this](const QOROutline::MeasuredRow& row, int other) {
    const QORMathVector2D& way = outline_.GetWay(other);
    const auto isLevel = [&](int curve, int origin) {
      return std::abs(Cross(way, plan_.PlaceOf(plan_.curves[curve]) - plan_.PlaceOf(plan_.curves[origin]))) < Exact;
    };
    const auto isOn = [&](int curve) {
      return curve == other || (plan_.curves[curve].kind == Curve::Place &&
                                std::ranges::count(plan_.curves[other].points, plan_.curves[curve].points[0]) > 0);
    };
    return std::ranges::any_of(plan_.values, [&](const Value& own) {
      const auto gap = own.state == Value::Kept ? plan_.FindGap(own) : std::nullopt;
      const auto& [first, second] = own.curves;
      return gap && std::abs(gap->way * way) < Exact &&
             ((isOn(first) && isLevel(second, row.from)) || (isOn(second) && isLevel(first, row.from)));
    });
  };
  for (QOROutline::MeasuredRow& row : moving)
    std::erase_if(row.others, [&](int other) { return hasOwnValue(row, other); });
  for (const auto* rows : {&moving, &resting})
    for (const QOROutline::MeasuredRow& row : *rows)
      for (const int other : row.others) KeepInLine(row.line, other);
}

// A wall that stands on a rib, like a pocket on the leech of a sail, turns with that.
void QORWishes::KeepRibsBelowWalls() {
  for (const std::vector<int>& rib : outline_.GetRibs()) {
    const auto isPiece = [&](int line) {
      return std::ranges::all_of(plan_.curves[line].points, [&](int end) { return std::ranges::count(rib, end) > 0; });
    };
    const auto standsOnRib = [&](const QOROutline::Wall& wall) { return std::ranges::any_of(wall.ends, isPiece); };
    if (std::ranges::any_of(outline_.GetWalls(), standsOnRib)) KeepStraight(rib);
  }
}

// Those of a profile, unless they get another thickness: both lips of a channel together, and both wings of a base.
void QORWishes::KeepWalls() {
  std::vector<bool> isBesideTyped(plan_.curves.size()), isMeasuredFrom(plan_.curves.size());
  for (const QOROutline::MeasuredRow& row : ListTypedRows()) {
    for (const int other : row.others) isBesideTyped[other] = true;
    isMeasuredFrom[row.from] = true;
    const Curve& from = plan_.curves[row.from];
    if (from.kind != Curve::Place) continue;
    // The length of an end counts from the corner of a face.
    for (const int face : plan_.points[from.points[0]].curves) isMeasuredFrom[face] = true;
  }
  const auto getThicker = [&](int face, int other) {
    return isBesideTyped[face] && (isBesideTyped[other] || isMeasuredFrom[other]);
  };
  const QOROutline::Faces pieces = WidenPipes();
  const auto isOfPipe = [&](int face, int other) {
    return std::ranges::any_of(pieces, [&](const std::array<int, 2>& piece) {
      return piece == std::array{face, other} || piece == std::array{other, face};
    });
  };
  const auto way = FindWay();
  for (const QOROutline::Wall& wall : outline_.GetWalls()) {
    const auto& [first, second, ends, rebates] = wall;
    if (!getThicker(first, second) && !getThicker(second, first) && !isOfPipe(first, second)) KeepWall(wall, way);
  }
}

// They get their new width in all their pieces, as do bent sheets. Answers these. Both faces stay parallel.
QOROutline::Faces QORWishes::WidenPipes() {
  QOROutline::Faces all;
  for (const Value& value : plan_.GetTyped())
    for (const auto& [face, other] : outline_.ListPieces(value)) {
      all.push_back({face, other});
      if (outline_.IsOpen(face)) continue;  // as the lines between parking bays
      const std::vector<int>&ends = plan_.curves[face].points, &opposite = plan_.curves[other].points;
      KeepAcross(face, Between(~opposite[0], ~opposite[1]));
      Wish thickness = {Between(~ends[0], ~opposite[0]), {}, 0, -1, -1, face};
      thickness.drawn = std::copysign(value.wanted, GetMiss(thickness).GetValue());
      Keep(thickness, Free);
    }
  return all;
}

// As thick as it is, and its ends square, also when it leans. A flat ramp turns like one that is drawn as a line,
// instead of getting far longer, and so do both rafters of a frame, but not the wings of an angle, which end freely.
// What lies between others, like the sloping floor of a basin, turns before the rims of that leave their line.
void QORWishes::KeepWall(const QOROutline::Wall& wall, const std::optional<QORMathVector2D>& way) {
  const auto getCorner = [this](int point) {  // also where it is round
    const int node = outline_.GetNodeOf(point);
    return outline_.IsRound(node) ? node : ~point;
  };
  const std::vector<int>& corners = plan_.curves[wall.first].points;
  const int start = getCorner(plan_.curves[wall.second].points[0]);
  const Sum face = Between(~corners[0], ~corners[1]),
            opposite = Between(start, getCorner(plan_.curves[wall.second].points[1]));
  const QORMathVector2D across = Turned(outline_.GetWay(wall.first));
  const std::array slopes = {Wish{face, across}, Stay(opposite, across)};
  const auto leadsToOpposite = [&](int line) {
    return std::ranges::any_of(plan_.curves[wall.second].points,
                               [&](int end) { return std::ranges::count(plan_.curves[line].points, end) > 0; });
  };
  const bool endsFreely = std::ranges::any_of(
      corners, [&](int end) { return std::ranges::any_of(plan_.points[end].curves, leadsToOpposite); });
  const bool isOfRoof = way && !endsFreely && std::ranges::any_of(corners, [&](int end) { return IsRidge(end, *way); });
  const auto isBetweenRims = [this, ring = plan_.curves[wall.first].ring, &across] {
    const auto isFlatter = [&](const std::vector<int>& row) {  // unlike the sides of the well in a wheel's rim
      const QORMathVector2D& rim = outline_.GetWay(row[0]);
      return plan_.curves[row[0]].ring == ring && std::abs(rim * across) < std::abs(Cross(rim, across));
    };
    return ring >= 0 && std::ranges::any_of(outline_.GetRows(), isFlatter);
  };
  const double farthest = (endsFreely ? 2 : 1) * dear_.longestStep;  // both faces slide along their lines
  if (!endsFreely && !isOfRoof && isBetweenRims())
    slopesBetween_.push_back(slopes);
  else if (!isOfRoof)
    KeepAll(slopes, {dear_.leastSlope, farthest});
  KeepAcross(wall.first, opposite);
  KeepAcross(wall.first, Between(~corners[0], start));
  for (const int line : wall.ends) {
    const std::vector<int>& points = plan_.curves[line].points;
    KeepAcross(wall.first, {{{~points[0], 0, -1}, {~points[1], 0, 1}}});
  }
}

// They go along with their end, once the edges in one line with that do.
void QORWishes::KeepRebates() {
  for (const QOROutline::Wall& wall : outline_.GetWalls())
    for (const int line : wall.rebates) KeepLength(line, Free);
}

// The rail of a stair is cut upright at both ends. By a new angle it gets another slope as a whole, stays as thick as
// it is, and reaches as far. The slanting ends of a level bar each have their own.
void QORWishes::KeepRails() {
  if (!plan_.IsAnyTyped(Value::Angle)) return;
  const auto isLine = [this](int edge) { return plan_.curves[edge].kind == Curve::Line; };
  const auto isSlanting = [this](int edge) { return !outline_.IsLevelOrUpright(edge); };
  for (const std::vector<int>& ring : plan_.rings) {
    if (ring.size() != 4 || !std::ranges::all_of(ring, isLine)) continue;
    std::vector<int> sides = ring;
    const auto ends = std::ranges::partition(sides, isSlanting);
    const auto getLength = [this](int edge) { return plan_.SpanOf(plan_.curves[edge]).Norm(); };
    if (ends.size() != 2 || !plan_.AreParallel(sides[0], sides[1]) || getLength(sides[0]) < getLength(ends[0]))
      continue;
    if (!HasToTurn(sides[0]) && !HasToTurn(sides[1])) continue;
    const std::vector<int>& opposite = plan_.curves[sides[1]].points;
    KeepAcross(sides[0], Between(~opposite[0], ~opposite[1]));
    for (const int end : ends) KeepPlace(end, Free);
  }
}

// Also when the line turns.
void QORWishes::KeepAcross(int line, const Sum& sum) {
  Wish wish = {sum, {}, 0, -1, -1, line};
  wish.drawn = GetMiss(wish).GetValue();
  Keep(wish, Free);
}

bool QORWishes::EndsOnLines(int curve, const QORMathVector2D& way) const {
  return std::ranges::all_of(plan_.curves[curve].GetEnds(), [&](int end) {
    return std::ranges::any_of(plan_.points[end].curves, [&](int other) {
      return plan_.curves[other].kind == Curve::Line && outline_.GetWay(other).IsParallel(way);
    });
  });
}

// Edges in one line stay so on both sides of a round notch. The ends of a bowed edge stay level, but the new radius of
// a corner changes only one of them. Where two have one centre, like the tops of a frame and of its opening, the longer
// one comes first.
void QORWishes::KeepChords() {
  const auto isBesideNewRadius = [this](int point) {
    return std::ranges::any_of(plan_.points[point].curves,
                               [this](int curve) { return plan_.HasTyped(curve, Value::Radius); });
  };
  std::vector<int> curves;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (plan_.curves[i].IsArc() || outline_.IsBowed(i)) curves.push_back(i);
  std::ranges::stable_sort(curves, std::greater(),
                           [&](int curve) { return plan_.SpanOf(plan_.curves[curve]).SquareNorm(); });
  for (const int i : curves) {
    const auto [start, end] = plan_.curves[i].GetEnds();
    const QORMathVector2D chord = plan_.SpanOf(plan_.curves[i]);
    const bool isLevelBow = outline_.IsBowed(i) && !isBesideNewRadius(start) && !isBesideNewRadius(end) &&
                            (plan_.IsLevelOrUpright(chord) || outline_.IsAxis(Unit(chord)));
    if (isLevelBow || EndsOnLines(i, chord)) KeepWay(~start, ~end, Free);
  }
}

// Bowed edges that are equal and follow each other in one line share the length that they get together.
void QORWishes::KeepScallops() {
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i) {
    std::vector<int> others;
    for (const int curve : plan_.points[i].curves)
      if (outline_.IsBowed(curve) && !outline_.HasLength(curve, true))
        others.push_back(plan_.curves[curve].GetOtherEnd(i));
    if (others.size() != 2) continue;
    const Sum difference = {{{~others[0], 1}, {~others[1], 1}, {~i, -2}}};
    if (GetSum(difference).GetValue().Norm() < Exact) KeepBoth(difference, Free);
  }
}

// The middle of a bowed edge stays in the middle between its sides, also where its round corners aren't equal.
void QORWishes::KeepVaults() {
  const auto getAlong = [](int point, const QORMathVector2D& way) { return Share{~point, way.x, -way.y}; };
  for (const auto& [arc, sides, ways] : outline_.GetVaults())
    Keep({{getAlong(plan_.curves[arc].points[0], ways[1] - ways[0]),
           getAlong(plan_.curves[sides[0]].points[0], ways[0]), getAlong(plan_.curves[sides[1]].points[0], -ways[1])},
          {1, 0}},
         Free);
}

bool QORWishes::IsTypedAlong(const QORMathVector2D& span) const {
  return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
    if (value.kind != Value::Distance) return value.kind == Value::Angle;
    const auto gap = plan_.FindGap(value);
    return !gap || std::abs(gap->way * Unit(span)) > Exact;
  });
}

void QORWishes::KeepAsRound(const std::vector<int>& arcs) {
  for (const int arc : arcs) {
    const int radius = plan_.curves[arc].radius;
    const auto isAsRound = [&](int other) {
      return std::abs(plan_.unknowns[plan_.curves[other].radius].before - plan_.unknowns[radius].before) < Exact;
    };
    const int first = *std::ranges::find_if(arcs, isAsRound);
    if (first != arc) Keep({{}, {}, 0, plan_.curves[first].radius, radius}, Free);
  }
}

// Both feet of an arch stay level. If it is pointed, its top stays in the middle, and its halves alike.
void QORWishes::KeepArches(bool areAlike) {
  const auto forPairs = [](const std::vector<int>& row, const auto& keep) {
    for (auto first = row.begin(), last = row.end() - 1; first < last; ++first, --last) keep(*first, *last);
  };
  for (const QOROutline::Arch& arch : outline_.GetArches()) {
    const int start = arch.points.front(), end = arch.points.back();
    const QORMathVector2D span = plan_.GetPlace(end) - plan_.GetPlace(start);
    if (arch.areAlike != areAlike || (!plan_.IsLevelOrUpright(span) && !outline_.IsAxis(Unit(span)))) continue;
    KeepWay(~start, ~end, Free);
    if (!IsTypedAlong(span))
      for (const int foot : {start, end}) KeepPlace(foot, Unit(span), Free);
    if (std::ranges::any_of(arch.arcs, [this](int arc) { return plan_.HasTyped(arc, Value::Radius); }))
      for (const int foot : {start, end}) KeepBoth(At(~foot), Free);
    if (!arch.isPointed) continue;
    if (areAlike) KeepAsRound(arch.arcs);
    forPairs(arch.points, [&](int first, int last) {
      if (span.IsParallel(plan_.GetPlace(last) - plan_.GetPlace(first))) KeepWay(~first, ~last, Free);
    });
    forPairs(arch.points, [&](int first, int last) {
      const Sum aside = {{{~arch.middle, 2}, {~first, -1}, {~last, -1}}};
      if (std::abs(GetSum(aside).GetValue() * Unit(span)) < Exact) Keep({aside, Unit(span)}, Free);
    });
  }
}
