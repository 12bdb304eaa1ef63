// What a plan measures on its planned places.
#include "host/sketch/plan.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Exact = 1e-7;  // mm or radians
// Shorter than this, a distance has no way of its own that a miss could go by.
constexpr double Near = 1e-9;   // mm

}  // namespace

// Empty for angles and radii, so that Accept can ask it last and leave a value alone that has no
// gap.
std::optional<QORGap> QORPlan::FindGap(const Value& value) const {
  if (value.kind != Value::Distance) return std::nullopt;
  const Curve &first = curves[value.curves[0]], &second = curves[value.curves[1]];
  // A line gives the direction for the gap. Of two lines it is the first, and between two points
  // there is none, so only the value's own direction is left to go by.
  const Curve* line = first.kind == Curve::Line ? &first : second.kind == Curve::Line ? &second : nullptr;
  const QORMathDirection2D direction = line ? SpanOf(*line) : QORMathVector2D();
  return QORFindGap(PlaceOf(first), PlaceOf(second), line ? &direction : nullptr, value.direction);
}

// It goes by the first point of what is measured, so another curve that begins in the centre of a
// circle counts as well. Where an edge ends in that centre, the point is a corner and no hole.
bool QORPlan::IsHole(int measured) const {
  const int centre = curves[measured].points[0];
  const auto isRound = [this](int curve) { return curves[curve].kind == Curve::Circle; };
  return !IsEndOfEdge(centre) && std::ranges::any_of(points[centre].curves, isRound);
}

bool QORPlan::IsBetweenHoles(const Value& value) const {
  return value.kind == Value::Distance && std::ranges::all_of(value.curves, [this](int i) { return IsHole(i); });
}

// The cross product is how far the centres lie off the direction, so the sign of the direction
// doesn't matter, and centres in the same place count as in a row.
bool QORPlan::IsAlongRow(const Value& value) const {
  if (!value.direction || !IsBetweenHoles(value)) return false;
  const QORMathVector2D between = PlaceOf(curves[value.curves[1]]) - PlaceOf(curves[value.curves[0]]);
  return std::abs(Cross(*value.direction, between)) < Exact;
}

// Each miss is a function that is zero where the value is kept, and it is worked out anew at each
// call. It holds references to the value and its curves, so both have to stay where they are in
// memory as long as the misses are used.
std::vector<QORPlan::Miss> QORPlan::ListMisses(const Value& value) const {
  const Curve& first = curves[value.curves[0]];
  if (value.kind == Value::Radius) return {[this, &value, &first] { return Get(first.radius) - value.wanted; }};
  const Curve& second = curves[value.curves[1]];
  const auto getBetween = [this, &first, &second] { return Between(first.points[0], second.points[0]); };
  if (value.kind == Value::Angle)
    // By a length that stays, or a shorter line would do as well.
    return {[this, &value, &first, &second, length = SpanOf(second).Norm()] {
      const QORNumber angle = GetAngle(GetSpan(first), GetSpan(second));
      // The difference is brought to within half a turn, so that the shorter way round is taken:
      // 0.1 against a wanted 6.2 gives about 0.18 and not -6.1. Times the length, it is a miss in
      // millimetres like the others.
      return angle.With(length * std::remainder(angle.GetValue() - value.wanted, QOR2PI), length);
    }};
  if (first.kind != Curve::Line && second.kind != Curve::Line) {
    // With a direction, only the part along it counts, and it has a sign: points that have changed
    // sides miss by more than their distance shows.
    if (value.direction) return {[&value, getBetween] { return getBetween() * *value.direction - value.wanted; }};
    // To coincide takes two conditions, one for each coordinate. A length alone would have no
    // slope to follow at zero.
    if (value.wanted < Near) return {[getBetween] { return getBetween().x; }, [getBetween] { return getBetween().y; }};
    return {[&value, getBetween] {
      const QORNumbers between = getBetween();
      // Points in the same place have no direction between them. There the way kept in the value
      // says where they are to part, as the norm has no derivative.
      return (between.GetValue().Norm() > Near ? Norm(between) : between * value.way) - value.wanted;
    }};
  }
  const Curve& line = first.kind == Curve::Line ? first : second;
  std::vector<Miss> misses = {[this, &value, &line, getBetween] {
    const QORNumbers span = GetSpan(line);
    // Twice the area over the base gives the distance from the line, with a sign for its side. For
    // a span of (10, 0) and (3, 4) between them it is 40 / 10 = 4. Along a direction of (0.6, 0.8)
    // it is 40 / 8 = 5, the longer way on the slant.
    return Cross(span, getBetween()) / (value.direction ? Cross(span, *value.direction) : Norm(span)) - value.wanted;
  }};
  // Two lines have to be parallel too, or their distance would hold at one point only. This is how
  // far the end of the second strays: 50 mm at 0.01 radians miss by about 0.5 mm.
  if (first.kind == second.kind)
    misses.push_back([this, &first, &second] { return Cross(GetSpan(first), GetSpan(second)) / Norm(GetSpan(first)); });
  return misses;
}

// A distance is compared by its gap, as Accept takes it, and not by the signed misses. Thus a
// value that has just been accepted holds, except between lines that aren't parallel.
bool QORPlan::Holds(const Value& value) const {
  if (value.kind == Value::Distance) {
    const auto gap = FindGap(value);
    return gap && std::abs(gap->length - value.wanted) < Exact &&
           (!IsBetweenLines(value) || AreParallel(value.curves[0], value.curves[1]));
  }
  return std::ranges::all_of(ListMisses(value),
                             [](const Miss& getMiss) { return std::abs(getMiss().GetValue()) < Exact; });
}

// The reverse of solving: the value takes what the plan measures now. Where no gap is found, the
// wanted length stays as it was.
void QORPlan::Accept(Value& value) const {
  const Curve& first = curves[value.curves[0]];
  if (value.kind == Value::Radius)
    value.wanted = unknowns[first.radius].now;
  else if (value.kind == Value::Angle)
    value.wanted = SpanOf(first).GetAngleTo(SpanOf(curves[value.curves[1]]));
  else if (const auto gap = FindGap(value))
    value.wanted = gap->length;
}

double QORPlan::GetTurn(const Curve& arc) const {
  const QORMathPoint2D centre = PlaceOf(arc);
  return (GetPlace(arc.points[1]) - centre).GetOrientedAngleTo(GetPlace(arc.points[2]) - centre);
}

// The start of the arc is turned about its centre by half of what the arc spans, so it lies on the
// arc and not on its chord.
QORMathPoint2D QORPlan::GetMiddle(const Curve& arc) const {
  return GetPlace(arc.points[1]).Rotated(PlaceOf(arc), GetTurn(arc) / 2);
}

// Turns the axes of the plan, not the drawing: the base line comes to lie along x from the origin,
// and OnSheet leads back. One line that is level or upright already is enough to leave all as it
// is.
void QORPlan::LayStraight() {
  const auto isLine = [](const Curve& curve) { return curve.kind == Curve::Line; };
  auto lines = curves | std::views::filter(isLine);
  if (lines.empty() || std::ranges::any_of(lines, [this](const Curve& line) { return IsLevelOrUpright(line); })) return;
  const auto getTurn = [this](const Curve& line) {  // from an axis of the sheet
    const QORMathVector2D span = SpanOf(line);
    // Directions are counted in steps of the angular tolerance, modulo a right angle, so all four
    // sides of a rectangle count together: -30 degrees becomes 330 and then 60, as does the side
    // at 60 degrees.
    return std::lround(std::fmod(std::atan2(span.y, span.x) + QOR2PI, QORPIBY2) / QORGetDefaultTolerance().angular);
  };
  std::unordered_map<long, int> counts;
  for (const Curve& line : lines) ++counts[getTurn(line)];
  // The direction that most lines share wins, and among those the longest line. Lengths are
  // rounded, so that equal ones don't differ by noise and the first of them is taken.
  const Curve& base = *std::ranges::max_element(lines, {}, [&](const Curve& line) {
    return std::pair(counts[getTurn(line)], std::round(SpanOf(line).Norm() / Exact));
  });
  // Copied before the loop below, which moves the points of the base line too. The origin and the
  // axis have to be set before it for the same reason, and because InPlan needs the axis.
  const QORMathPoint2D start = PlaceOf(base);
  origin = OnSheet(start);
  xAxis = SpanOf(base);
  constexpr double PerMillimetre = 1e10;  // what was turned on the sheet comes back to what was drawn
  const auto round = [](double coordinate) { return std::round(coordinate * PerMillimetre) / PerMillimetre; };
  for (const Point& point : points) {
    // The unknown for y comes right after that for x.
    Unknown &x = unknowns[point.x], &y = unknowns[point.x + 1];
    const QORMathVector2D place = InPlan(QORMathPoint2D(x.now, y.now) - start);
    // Both are set alike, so that the change of axes doesn't pass for a movement of the points.
    x.before = x.now = round(place.x);
    y.before = y.now = round(place.y);
  }
  // What the values hold as directions has to turn with the points, or a distance along the
  // sheet's x would be measured along the base line.
  for (Value& value : values) {
    value.way = InPlan(value.way);
    if (value.direction) value.direction = InPlan(*value.direction);
  }
}

// The smaller coordinate over the length is the sine of the angle to the nearest axis: (100,
// 0.001) is within 0.0001 radians. It is judged on the sheet, whatever axes the plan has got. A
// span without length is neither level nor upright.
bool QORPlan::IsLevelOrUpright(const QORMathVector2D& span, double radians) const {
  const QORMathVector2D there = OnSheet(span);
  return std::min(std::abs(there.x), std::abs(there.y)) < radians * span.Norm();
}

bool QORPlan::IsOnCurve(int point) const {
  return std::ranges::any_of(points[point].curves, [&](int index) {
    return curves[index].kind == Curve::Mark && curves[index].points[0] == point;
  });
}

// Just one curve with more than one point may meet there. A whole circle has only its centre, so
// one that is drawn about the end leaves it free, while an arc about it doesn't.
bool QORPlan::IsFreeEnd(int point) const {
  const auto isJoined = [this](int index) {
    return curves[index].kind != Curve::Mark && curves[index].points.size() > 1;
  };
  return !IsOnCurve(point) && std::ranges::count_if(points[point].curves, isJoined) == 1;
}

// An arc is listed at its centre as well as at its ends, and is counted there too. IsEndOfEdge
// tells the two apart.
std::ptrdiff_t QORPlan::CountEdges(int point) const {
  return std::ranges::count_if(points[point].curves, [this](int curve) { return curves[curve].IsEdge(); });
}

bool QORPlan::IsEndOfEdge(int point) const {
  return std::ranges::any_of(points[point].curves, [&](int curve) {
    return curves[curve].IsEdge() && std::ranges::count(curves[curve].GetEnds(), point) > 0;
  });
}

// The line needs an element of its own, and nothing may be joined to either end or bound to it by
// a mark.
bool QORPlan::IsAlone(const Curve& line) const {
  return line.kind == Curve::Line && line.element &&
         std::ranges::all_of(line.points, [this](int end) { return IsFreeEnd(end); });
}

// A line that is joined to others is a mark only if the whole outline it belongs to comes to lie
// on the other's when it is turned about the centre.
bool QORPlan::IsMark(int line, int other, const QORMathPoint2D& centre) const {
  if (IsAlone(curves[line])) return true;
  const auto getInnerEnd = [&](int mark) {  // from the centre
    const std::vector<int>& ends = curves[mark].points;
    const QORMathVector2D start = GetDrawn(ends[0]) - centre, end = GetDrawn(ends[1]) - centre;
    // The nearer ends are compared, since the two lines may be drawn in opposite directions, one
    // outwards and one inwards. The angle between their spans would then be half a turn off.
    return start.Norm() < end.Norm() ? start : end;
  };
  const double turn = getInnerEnd(line).GetAngleTo(getInnerEnd(other));
  const std::vector<bool> isOwn = MarkOutline(line), isOther = MarkOutline(other);
  const auto all = std::views::iota(0, static_cast<int>(points.size()));
  const auto hasCopy = [&](int point) {
    const QORMathPoint2D there = GetDrawn(point).Rotated(centre, turn);
    return std::ranges::any_of(all, [&](int copy) {
      return isOther[copy] && there.DistanceTo(GetDrawn(copy)) < QORGetDefaultTolerance().length;
    });
  };
  // Equal counts come first, as the copies are sought from one side only: a larger outline could
  // hold a copy of each point and still differ. An outline that both lines share fails, since it
  // can't turn against itself, and so does one with a fixed point.
  return std::ranges::count(isOwn, true) == std::ranges::count(isOther, true) &&
         std::ranges::all_of(
             all, [&](int point) { return !isOwn[point] || (!isOther[point] && !IsFixed(point) && hasCopy(point)); });
}

std::optional<QORMathPoint2D> QORPlan::FindCentreOfMarks(const Value& value) const {
  const QORTolerance& tolerance = QORGetDefaultTolerance();
  // Once they are in line, nothing would tell the centre any more.
  if (value.kind != Value::Angle || std::abs(std::sin(value.wanted)) < tolerance.angular) return {};
  const auto getLine = [&](int i) {
    const std::vector<int>& ends = curves[value.curves[i]].points;
    // The whole span is the direction, so that 0 and 1 along the line are its ends. The tests
    // below count in lengths of the line.
    return QORMathLine2D(GetDrawn(ends[0]), GetDrawn(ends[1]) - GetDrawn(ends[0]));
  };
  const QORMathLine2D lines[] = {getLine(0), getLine(1)};
  double along[2];
  // Parallel lines have no single crossing, and so no centre.
  if (lines[0].Intersect(lines[1], along[0], along[1]) != 1) return {};
  const QORMathPoint2D centre = lines[0].EvalPoint(along[0]);
  const auto getRadius = [&](int line, double end) { return centre.DistanceTo(lines[line].EvalPoint(end)); };
  const auto areAlike = [&](double first, double second) { return std::abs(first - second) < tolerance.length; };
  for (const int i : {0, 1}) {
    // The gap from the centre to the nearer end has to exceed the line's own length. One that
    // reaches from 30 to 40 mm has the centre at -3, so 3 > 1. A leg that begins in the centre has
    // it at 0, and a line across it at a half: neither passes.
    const bool isShort = std::max(-along[i], along[i] - 1) > 1;  // for how far it is away, unlike a leg
    if (!isShort || !IsMark(value.curves[i], value.curves[1 - i], centre)) continue;
    const double start = getRadius(1 - i, 0), end = getRadius(1 - i, 1);
    if (areAlike(start, end)) return centre;  // the other line runs across it
    // Else the other line has to begin or end in the centre, or as far from it as one of the ends
    // of this mark.
    for (const double radius : {0.0, getRadius(i, 0), getRadius(i, 1)})
      if (areAlike(start, radius) || areAlike(end, radius)) return centre;
  }
  return {};
}

namespace {

struct Step {  // of a search from point to point
  int point;
  std::size_t edge;  // that leads there, among those since the last ring
  std::size_t next = 0;
};

}  // namespace

// Edges belong to one ring as far as two ways lead from each to the other. A search along them finds the points that
// all ways go through.
void QORPlan::FindRings() {
  constexpr int unknown = -1;
  std::vector<int> order(points.size(), unknown), first(points.size());  // of the points that a way leads back to
  std::vector<bool> isKnown(curves.size());
  std::vector<int> edges;
  int count = 0;
  // The order in which points are reached. A point starts out leading back no further than to
  // itself.
  const auto reach = [&](int point) { order[point] = first[point] = count++; };
  for (int start = 0; start < static_cast<int>(points.size()); ++start) {
    if (order[start] != unknown) continue;
    reach(start);
    // The way is a stack of its own in place of recursion, so a chain of thousands of edges needs
    // no deep calls. Each step remembers which curve comes next when the search returns to it.
    for (std::vector<Step> way = {{start, 0}}; !way.empty();) {
      const int point = way.back().point;
      if (way.back().next < points[point].curves.size()) {
        const int edge = points[point].curves[way.back().next++];
        const bool endsHere = curves[edge].IsEdge() && std::ranges::count(curves[edge].GetEnds(), point) > 0;
        // Edges are marked, not points, so that two arcs between the same two points still make a
        // ring of two, while no edge leads straight back.
        if (isKnown[edge] || !endsHere) continue;  // it may be the centre
        isKnown[edge] = true;
        edges.push_back(edge);
        const int end = curves[edge].GetOtherEnd(point);
        if (order[end] == unknown) {
          reach(end);
          way.push_back({end, edges.size() - 1});
        }
        // For a point that was just reached this changes nothing, as its order is higher. It
        // matters for an edge that closes a way to an earlier point.
        first[point] = std::min(first[point], order[end]);
        continue;
      }
      const auto begin = edges.begin() + static_cast<std::ptrdiff_t>(way.back().edge);
      way.pop_back();
      if (way.empty()) break;
      const int before = way.back().point;
      first[before] = std::min(first[before], first[point]);
      // A way leads from here past the point before, so these edges are part of something larger
      // and stay until that is complete.
      if (first[point] < order[before]) continue;
      // Take a triangle ABC with a tail CD. D leads back only to itself, so CD stands alone and is
      // dropped. C and B lead back to A, and on return to A the three edges left make the ring.
      if (edges.end() - begin > 1)
        for (const int edge : rings.emplace_back(begin, edges.end()))
          curves[edge].ring = static_cast<int>(rings.size()) - 1;
      // Also where it was a single edge, or that would end up in the ring that closes next.
      edges.erase(begin, edges.end());
    }
  }
}

// Counts the edges that a ray to the right crosses: an odd number means inside. The order of the
// edges doesn't matter. An arc counts as its chord, so the place between chord and arc isn't told
// correctly from its surroundings by the arc itself.
bool QORPlan::IsInside(const QORMathPoint2D& place, const std::vector<int>& ring) const {
  const auto isRightOf = [&](int curve) {  // on its level
    const auto [first, last] = curves[curve].GetEnds();
    const QORMathVector2D start = GetPlace(first) - place, end = GetPlace(last) - place;
    // Zero counts as below, so a ray through a corner meets one of two edges that go on upwards,
    // not both. The quotient is where the edge crosses the level: from (2, -1) to (4, 3) it is 10
    // / 4 = 2.5. It never divides by zero, as the heights differ.
    return (start.y > 0) != (end.y > 0) && Cross(start, end) / (end.y - start.y) > 0;
  };
  return std::ranges::count_if(ring, isRightOf) % 2 == 1;
}

std::vector<int> QORPlan::ListOutline(int curve, Extent extent) const {
  std::vector<int> outline = {curve};
  if (!curves[curve].IsEdge()) return outline;
  std::vector<bool> isKnown(curves.size());
  isKnown[curve] = true;
  // The list grows while it is walked, hence the index: an iterator would not survive the
  // additions. The given curve stays first.
  for (std::size_t i = 0; i < outline.size(); ++i)
    for (const int end : curves[outline[i]].GetEnds())
      for (const int other : points[end].curves) {
        if (isKnown[other] || !curves[other].IsEdge()) continue;
        if (extent == Smooth && !AreTangent(outline[i], other, end)) continue;
        isKnown[other] = true;
        outline.push_back(other);
      }
  return outline;
}

// Along the longest way between their ends: that of a short edge alone says little far away.
bool QORPlan::AreInLine(int line, int other) const {
  const QORMathPoint2D place = PlaceOf(curves[line]);
  const QORMathVector2D ways[] = {SpanOf(curves[line]), GetPlace(curves[other].points[0]) - place,
                                  GetPlace(curves[other].points[1]) - place};
  // A direction off by 1e-9 on an edge of 1 mm is off by 1e-6 at 1000 mm, ten times what is
  // allowed. Along the longest of the three ways such an error shrinks instead of growing.
  const QORMathDirection2D way = *std::ranges::max_element(ways, {}, &QORMathVector2D::SquareNorm);
  return std::ranges::all_of(ways, [&](const QORMathVector2D& each) { return std::abs(Cross(way, each)) <= Exact; });
}

// Compares what was drawn, so the answer doesn't change as the plan moves the arcs.
bool QORPlan::AreOfOneCircle(int arc, int other) const {
  const Curve &first = curves[arc], &second = curves[other];
  return first.IsArc() && second.IsArc() && GetDrawn(first.points[0]).DistanceTo(GetDrawn(second.points[0])) < Exact &&
         std::abs(GetDrawnRadius(arc) - GetDrawnRadius(other)) < Exact;
}

bool QORPlan::BranchesOff(int branch, int line) const {
  if (curves[branch].ring >= 0 || curves[line].ring >= 0 || IsBank(branch) || IsBank(line)) return false;
  // How long the straight way is that it is a piece of. 0: that ends at the fork.
  const auto getWay = [this](int edge, int fork) {
    std::vector<int> way = points[fork].curves;
    std::erase_if(way, [&](int other) { return curves[other].kind != Curve::Line || !AreInLine(edge, other); });
    double length = 0;
    for (const int piece : way) length += SpanOf(curves[piece]).Norm();
    // A post of 40 and 60 mm that goes through the fork counts as 100 mm, while a line that ends
    // there counts as 0, however long it is.
    return way.size() > 1 ? std::round(length / Exact) : 0;  // of equal ones neither is longer by rounding
  };
  const auto markTurning = [this](int edge, int fork) {  // the points that would turn with it about the fork
    std::vector<bool> isTurning(points.size());
    // The fork is marked but not put on the list, so the search doesn't pass through it to the
    // other side.
    isTurning[fork] = true;
    std::vector<int> turning;
    const auto add = [&](int point) {
      if (!isTurning[point]) turning.push_back(point);
      isTurning[point] = true;
    };
    std::ranges::for_each(curves[edge].points, add);
    for (std::size_t i = 0; i < turning.size(); ++i)
      for (const int joined : points[turning[i]].curves) std::ranges::for_each(curves[joined].points, add);
    return isTurning;
  };
  return std::ranges::any_of(curves[branch].points, [&](int fork) {
    const std::vector<bool> ofBranch = markTurning(branch, fork), ofLine = markTurning(line, fork);
    // The same points turn with both if they are also joined elsewhere than at the fork. Then
    // neither can turn without the other.
    if (ofBranch == ofLine) return false;
    // The longer straight way stays, and at equal length the one with more points hanging on it.
    // If all is equal, each branches off the other.
    return std::pair(getWay(line, fork), std::ranges::count(ofLine, true)) >=
           std::pair(getWay(branch, fork), std::ranges::count(ofBranch, true));
  });
}

// A line between two parallel ones, like the slanting piece where a path shifts aside. Each end
// has to lead on to exactly one edge, and that has to be straight.
bool QORPlan::IsBank(int line) const {
  if (curves[line].ring >= 0) return false;
  const auto findNext = [&](int end) {  // negative: the way ends or parts there
    std::vector<int> joined = points[end].curves;
    std::erase_if(joined, [&](int other) { return other == line || !curves[other].IsEdge(); });
    return joined.size() == 1 && curves[joined[0]].kind == Curve::Line ? joined[0] : -1;
  };
  const auto [start, end] = curves[line].GetEnds();
  const int before = findNext(start), behind = findNext(end);
  return before >= 0 && behind >= 0 && AreParallel(before, behind);
}

// Those in line needn't touch: the two parts of an edge on both sides of a notch are found through
// the outline. The line itself is left out.
std::vector<int> QORPlan::ListInLine(int line) const {
  std::vector<int> outline = ListOutline(line);
  std::erase_if(outline, [&](int other) {
    return other == line || curves[other].kind != Curve::Line || !AreInLine(line, other);
  });
  return outline;
}

std::vector<int> QORPlan::ListFace(int line) const {
  std::vector<int> face = ListInLine(line);
  // The line itself comes last, and IsStoodOn counts on that.
  face.push_back(line);
  return face;
}

// Unlike ListInLine, only what meets the line at one of its own points.
std::vector<int> QORPlan::ListNext(int line) const {
  std::vector<int> next;
  for (const int end : curves[line].points)
    std::ranges::copy_if(points[end].curves, std::back_inserter(next), [&](int other) {
      return other != line && curves[other].kind == Curve::Line && AreInLine(line, other);
    });
  return next;
}

// Starts from the line whose angle to the ground is given and goes from bay to bay by the
// distances between them. Empty unless they make a row on the ground.
std::vector<int> QORPlan::ListBays(const Value& angle, int ground) const {
  const std::vector<int> pieces = ListFace(angle.curves[ground]);
  const auto isOnGround = [&](int end) {
    return std::ranges::any_of(pieces, [&](int piece) { return IsDrawnOn(end, piece); });
  };
  const auto beginsThere = [&](int line) { return std::ranges::any_of(curves[line].points, isOnGround); };
  const auto endsFreely = [this](int line) {  // like those of the row beyond the aisle
    return std::ranges::any_of(curves[line].points, [this](int end) { return IsFreeEnd(end); });
  };
  const auto goesOnBeside = [&](int line) {  // the ground, unlike the base of a channel beside its legs
    return std::ranges::any_of(curves[line].points, [&](int end) {
      const auto endsThere = [&](int piece) { return std::ranges::count(curves[piece].points, end) > 0; };
      const auto count = std::ranges::count_if(pieces, endsThere);
      // More than one piece of the ground ends there, or none does and the point lies amid one. At
      // the corner of a channel just one ends, so the base doesn't go on.
      return count > 1 || (count == 0 && isOnGround(end));
    });
  };
  std::vector<int> bays = {angle.curves[1 - ground]};
  for (std::size_t i = 0; i < bays.size(); ++i)
    for (const int index : curves[bays[i]].values) {
      const Value& width = values[index];
      if (width.kind != Value::Distance || !IsBetweenLines(width)) continue;
      const int next = width.GetOther(bays[i]);
      if (std::ranges::count(bays, next) == 0 && (beginsThere(next) || endsFreely(next))) bays.push_back(next);
    }
  constexpr int Fewest = 3;
  // Only lines that begin on the ground count towards the row, not those reached through a free
  // end.
  if (std::ranges::count_if(bays, beginsThere) < Fewest || std::ranges::none_of(bays, goesOnBeside)) return {};
  // Pieces that carry a bay on in line are added after the count, or they would be taken for bays.
  // What is added is followed too.
  for (std::size_t i = 0; i < bays.size(); ++i)
    for (const int next : ListNext(bays[i]))
      if (std::ranges::count(bays, next) == 0) bays.push_back(next);
  return bays;
}

// At one of its ends two other lines go straight through, so that it leans on them and isn't a
// part of their corner.
bool QORPlan::IsBrace(int line) const {
  return std::ranges::any_of(curves[line].points, [&](int end) {
    std::vector<int> others = points[end].curves;
    std::erase_if(others, [&](int other) { return other == line || curves[other].kind != Curve::Line; });
    return std::ranges::any_of(others, [&](int post) {
      return std::ranges::any_of(others, [&](int next) { return next != post && AreInLine(post, next); });
    });
  });
}

std::vector<bool> QORPlan::MarkOutline(int curve) const {
  std::vector<bool> isOwn(points.size());
  for (const int own : ListOutline(curve))
    for (const int point : curves[own].points) isOwn[point] = true;
  return isOwn;
}

std::vector<int> QORPlan::ListGround(const Value& distance, int side) const {
  const int line = distance.curves[side];
  return distance.kind == Value::Distance && curves[line].kind == Curve::Line ? ListFace(line) : std::vector<int>();
}

bool QORPlan::IsDrawnOn(int point, int line) const {
  const QORMathPoint2D start = GetDrawn(curves[line].points[0]);
  const QORMathVector2D span = GetDrawn(curves[line].points[1]) - start, place = GetDrawn(point) - start;
  const QORMathDirection2D way = span;
  const double along = place * way;
  // The ends count with a margin, so a point on the corner isn't lost by rounding. An endless line
  // takes any point along its way.
  const bool isWithin = along >= -Exact && along <= span.Norm() + Exact;
  return std::abs(Cross(way, place)) <= Exact && (isWithin || curves[line].isEndless);
}

// A point of the ground's own outline lies on it but doesn't stand on it.
bool QORPlan::StandsOn(int point, int ground) const {
  return !curves[ground].isEndless && IsDrawnOn(point, ground) && !MarkOutline(ground)[point];
}

std::vector<QORPlan::Rung> QORPlan::ListRungs() const {
  struct Side {
    int line;
    QORMathPoint2D low, high;  // of the room that it takes: that rules out most of thousands at once
  };
  std::vector<Side> sides;
  std::vector<int> loose;
  for (int i = 0; i < static_cast<int>(curves.size()); ++i) {
    if (curves[i].kind != Curve::Line) continue;
    if (IsAlone(curves[i])) {
      loose.push_back(i);
      continue;
    }
    const QORMathPoint2D a = GetDrawn(curves[i].points[0]), b = GetDrawn(curves[i].points[1]);
    const QORMathVector2D margin(Exact, Exact);
    // A level line takes no height at all, so without the margin an end that is off by rounding
    // would be ruled out before IsDrawnOn could accept it.
    sides.push_back({i, QORMathPoint2D(std::min(a.x, b.x), std::min(a.y, b.y)) - margin,
                     QORMathPoint2D(std::max(a.x, b.x), std::max(a.y, b.y)) + margin});
  }
  const auto listSides = [&](int line, int end) {
    const auto [x, y] = GetDrawn(end);
    std::vector<int> carrying;
    // The parallel ones are left out, so that a line lying along a side isn't taken to be carried
    // by it.
    for (const auto& [side, low, high] : sides)
      if (x >= low.x && x <= high.x && y >= low.y && y <= high.y && IsDrawnOn(end, side) && !AreParallel(line, side))
        carrying.push_back(side);
    return carrying;
  };
  std::vector<Rung> rungs;
  for (const int line : loose) {
    const std::vector<int>& ends = curves[line].points;
    Rung rung = {line, {listSides(line, ends[0]), listSides(line, ends[1])}};
    // Both ends need something to lie on. Lines that stand alone are no sides, so a rung can't be
    // carried by another.
    if (!rung.sides[0].empty() && !rung.sides[1].empty()) rungs.push_back(std::move(rung));
  }
  return rungs;
}

std::vector<int> QORPlan::ListStanding(const Value& distance, int side) const {
  const std::vector<int> ground = ListGround(distance, side);
  if (ground.empty()) return {};
  std::vector<bool> isEnd(points.size());
  for (const int line : ground)
    for (const int end : curves[line].points) isEnd[end] = true;
  // In the centre of a round corner there is nothing that could, but in that of a door's swing there is its hinge.
  const auto canStand = [this](int point) {
    const auto isEdge = [this](int curve) { return curves[curve].IsEdge(); };
    const auto endsThere = [&](int edge) { return std::ranges::count(curves[edge].GetEnds(), point) > 0; };
    auto edges = points[point].curves | std::views::filter(isEdge);
    return edges.empty() || std::ranges::any_of(edges, endsThere);
  };
  std::vector<int> standing;
  for (int point = 0; point < static_cast<int>(points.size()); ++point) {
    if (isEnd[point] || std::ranges::none_of(ground, [&](int line) { return IsDrawnOn(point, line); })) continue;
    // What is measured lies on the ground itself, so the points found so far are dropped too.
    if (point == curves[distance.curves[1 - side]].points[0]) return {};
    if (canStand(point)) standing.push_back(point);
  }
  return standing;
}

bool QORPlan::IsStoodOn(const Value& distance, int side) const {
  std::vector<int> standing = ListStanding(distance, side);
  if (standing.empty()) return false;
  const std::vector<int> ground = ListGround(distance, side);
  // What is joined to it elsewhere, like the sign on which side a door is hung, makes no ground of it.
  std::erase_if(standing, [isOwn = MarkOutline(ground.back())](int point) { return isOwn[point]; });
  const auto isAtAnEnd = [&](int point) {
    return std::ranges::any_of(ground, [&](int line) {
      return std::ranges::any_of(curves[line].points,
                                 [&](int end) { return GetDrawn(end).DistanceTo(GetDrawn(point)) < Exact; });
    });
  };
  // On a ring, a point on a corner touches the next side as much as this one, so it doesn't tell
  // what the ground is.
  if (curves[ground.back()].ring >= 0 && std::ranges::any_of(standing, isAtAnEnd)) return false;
  const auto isStanding = [&](int curve) {
    return std::ranges::any_of(curves[curve].points,
                               [&](int point) { return std::ranges::count(standing, point) > 0; });
  };
  // It isn't enough that something stands there: it has to be joined, through its outline, to the
  // point that the distance is measured to.
  return std::ranges::any_of(points[curves[distance.curves[1 - side]].points[0]].curves,
                             [&](int joined) { return std::ranges::any_of(ListOutline(joined), isStanding); });
}

bool QORPlan::AreTangent(int first, int second, int end) const {
  // What runs square to the curve at the end: the normal of a line, the radius of an arc. Nothing
  // for a whole circle or at the centre of an arc, so that those are never tangent.
  const auto across = [&](const Curve& curve) -> QORMathVector2D {
    if (curve.kind == Curve::Line) return Turned(SpanOf(curve));
    return curve.IsArc() && curve.points[0] != end ? GetPlace(end) - PlaceOf(curve) : QORMathVector2D();
  };
  const Curve &one = curves[first], &other = curves[second];
  // Two lines are never tangent here, even in line. Thus a smooth outline ends where one straight
  // piece meets another.
  if (first == second || (one.kind != Curve::Circle && other.kind != Curve::Circle)) return false;
  const QORMathVector2D a = across(one), b = across(other);
  return a.SquareNorm() > 0 && b.SquareNorm() > 0 && a.IsParallel(b);
}

QORMathTransformation2D QORMoveBoth(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                    const QORMathPoint2D& newFirst, const QORMathPoint2D& newSecond) {
  const QORMathVector2D from = second - first, to = newSecond - newFirst;
  // Two points in one place give no direction or scale, so all is only shifted.
  if (from.SquareNorm() == 0) return {{}, newFirst - first};
  // As complex numbers: to / from.
  const double cosine = (from * to) / from.SquareNorm(), sine = Cross(from, to) / from.SquareNorm();
  // Cosine and sine carry the scale as well. If (10, 0) becomes (0, 20), they are 0 and 2: a
  // quarter turn at double size.
  const QORMath2x2Matrix matrix({cosine, sine}, {-sine, cosine});
  // The shift makes up for where the matrix alone would take the first point, since it turns about
  // the origin.
  return {matrix, (newFirst - QORMathPoint2D()) - matrix * (first - QORMathPoint2D())};
}
