// What a distance to one of several edges in one line is the distance of, and where the outline is filled.
#include <algorithm>
#include <cmath>
#include <ranges>
#include <tuple>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// The line itself, or those that run across from a point or from its round corner.
std::vector<int> QOROutline::ListEdges(const Curve& measured, const QORMathVector2D& across) const {
  if (measured.kind == Curve::Line) return {static_cast<int>(&measured - plan_.curves.data())};
  std::vector<int> edges;
  if (const int node = nodeOf_[measured.points[0]]; node >= 0)
    for (const int point : nodes_[node].points)
      for (const int line : plan_.points[point].curves)
        if (plan_.curves[line].kind == Curve::Line && std::abs(ways_[line] * across) < Same) edges.push_back(line);
  return edges;
}

// Whether the outline leads from one to all others without going beyond them, or behind the origin.
bool QOROutline::AreJoinedWithin(const std::vector<int>& row, const QORMathPoint2D& origin,
                                 const QORMathVector2D& across) const {
  const double level = (plan_.PlaceOf(plan_.curves[row[0]]) - origin) * across;
  const auto isWithin = [&](int point) {
    const double height = std::copysign(1, level) * ((plan_.GetPlace(point) - origin) * across);
    return height > -Near && height < std::abs(level) + Near;
  };
  std::vector<int> reached = {row[0]};
  std::vector<bool> isReached(plan_.curves.size());
  isReached[row[0]] = true;
  for (std::size_t i = 0; i < reached.size(); ++i)
    for (const int end : plan_.curves[reached[i]].GetEnds())
      for (const int other : plan_.points[end].curves) {
        const Curve& next = plan_.curves[other];
        if (isReached[other] || !next.IsEdge() || !std::ranges::all_of(next.GetEnds(), isWithin)) continue;
        isReached[other] = true;
        reached.push_back(other);
      }
  return std::ranges::all_of(row, [&](int line) { return isReached[line]; });
}

// The outline without the lines that divide what is inside, as mitres do: once round it, always on the outside.
std::vector<int> QOROutline::ListBoundary(int edge) const {
  const std::vector<int> outline = plan_.ListOutline(edge);
  int first = plan_.curves[edge].GetEnds()[0];
  for (const int curve : outline)
    for (const int end : plan_.curves[curve].GetEnds())
      if (plan_.GetPlace(end).x < plan_.GetPlace(first).x) first = end;
  std::vector<int> boundary;
  QORMathVector2D back(-1, 0);
  for (int point = first;;) {
    int next = -1, far = -1;
    double least = HUGE_VAL;
    for (const int curve : plan_.points[point].curves) {
      if (!plan_.curves[curve].IsEdge() || (!boundary.empty() && curve == boundary.back())) continue;
      const int other = plan_.curves[curve].GetOtherEnd(point);
      const double angle = back.GetOrientedAngleTo(plan_.GetPlace(other) - plan_.GetPlace(point));
      if (angle < least) std::tie(next, far, least) = std::tuple(curve, other, angle);
    }
    if (point == first && !boundary.empty() && next == boundary.front()) return boundary;
    // It is open, or crosses itself. What joins two closed ones is passed on both sides.
    if (next < 0 || boundary.size() == 2 * outline.size()) return outline;
    boundary.push_back(next);
    back = plan_.GetPlace(point) - plan_.GetPlace(far);
    point = far;
  }
}

// Whether the outline goes round what lies beside the middle of the edge, on that side. Its arcs count as their chords,
// and one that is open goes round all.
bool QOROutline::IsFilledBeside(int edge, const QORMathVector2D& way) const {
  constexpr double step = 1e-3;  // mm
  const QORMathPoint2D place = plan_.PlaceOf(plan_.curves[edge]) + 0.5 * plan_.SpanOf(plan_.curves[edge]) + step * way;
  const std::vector<int> boundary = ListBoundary(edge);
  const auto isOpen = [this](int curve) {
    return !std::ranges::all_of(plan_.curves[curve].GetEnds(), [&](int end) {
      return std::ranges::any_of(plan_.points[end].curves,
                                 [&](int other) { return other != curve && plan_.curves[other].IsEdge(); });
    });
  };
  return std::ranges::any_of(boundary, isOpen) || plan_.IsInside(place, boundary);
}

// Whether nothing stands between the edges, as seen along them from where the outline is empty.
bool QOROutline::AreInSight(const std::vector<int>& row, const QORMathVector2D& across) const {
  constexpr double step = 1e-3;  // mm
  const QORMathVector2D way = IsFilledBeside(row[0], across) ? -across : across;
  if (IsFilledBeside(row[0], way)) return false;  // it is open
  const QORMathPoint2D origin = plan_.PlaceOf(plan_.curves[row[0]]) + step * way;
  const auto getAlong = [&](const QORMathPoint2D& place) { return (place - origin) * Turned(way); };
  double low = HUGE_VAL, high = -HUGE_VAL;
  for (const int edge : row)
    for (const int end : plan_.curves[edge].GetEnds()) {
      low = std::min(low, getAlong(plan_.GetPlace(end)));
      high = std::max(high, getAlong(plan_.GetPlace(end)));
    }
  return std::ranges::none_of(plan_.ListOutline(row[0]), [&](int curve) {
    const auto [first, last] = plan_.curves[curve].GetEnds();
    const QORMathPoint2D start = plan_.GetPlace(first), end = plan_.GetPlace(last);
    const double from = (start - origin) * way, to = (end - origin) * way;
    if ((from > 0) == (to > 0)) return false;
    const double along = getAlong(start + from / (from - to) * (end - start));
    return low + step < along && along < high - step;
  });
}

QOROutline::Reach QOROutline::GetReach(const std::vector<int>& lines, const QORMathVector2D& along) const {
  Reach reach;
  for (const int line : lines) {
    if (plan_.curves[line].isEndless) return {-HUGE_VAL, HUGE_VAL};
    for (const int end : plan_.curves[line].points) {
      const double place = GetSharpCorner(end).GetValue() * along;
      reach = {std::min(reach.low, place), std::max(reach.high, place)};
    }
  }
  return reach;
}

QOROutline::FarSide QOROutline::FindFarSide(const Curve& from, const QORMathVector2D& across) const {
  const QORMathVector2D along = Turned(across);
  std::vector<int> edges = ListEdges(from, across);
  if (edges.empty()) {
    const double place = (plan_.PlaceOf(from) - QORMathPoint2D()) * along;
    return {{}, {place, place}, {place, place}};
  }
  Reach nearby = GetReach(edges, along);
  for (std::size_t i = 0, count = edges.size(); i < count; ++i)
    for (const int other : plan_.ListInLine(edges[i])) edges.push_back(other);
  std::vector<Reach> pieces;
  for (const int edge : edges) pieces.push_back(GetReach({edge}, along));
  std::ranges::sort(pieces, {}, &Reach::low);
  for (const Reach& piece : pieces)
    if (piece.low < nearby.high + Near) nearby.high = std::max(nearby.high, piece.high);
  for (const Reach& piece : std::views::reverse(pieces))
    if (piece.high > nearby.low - Near) nearby.low = std::min(nearby.low, piece.low);
  const Reach all = GetReach(edges, along);
  return {std::move(edges), nearby, all};
}

QOROutline::MeasuredRow::Opposite QOROutline::FindOpposite(const MeasuredRow& row, const FarSide& farSide,
                                                           const QORMathVector2D& across) const {
  const QORMathVector2D along = Turned(across);
  std::vector<int> edges = row.others;
  edges.push_back(row.line);
  const Reach reach = GetReach(edges, along);
  if (reach.low < farSide.all.low - Near && farSide.all.high + Near < reach.high) return MeasuredRow::Inside;
  // Ribs on a plate leave most of both its sides between them, and grooves in it only some.
  const double half = (std::max(reach.high, farSide.all.high) - std::min(reach.low, farSide.all.low)) / 2;
  const auto areMost = [&](const std::vector<int>& lines) {
    double length = 0;
    for (const int line : lines) length += GetReach({line}, along).GetLength();
    return length > half + Near;
  };
  const auto isBeside = [&](int edge) {
    const double middle = GetReach({edge}, along).GetMiddle();
    return farSide.nearby.low < middle && middle < farSide.nearby.high;
  };
  const Curve& from = plan_.curves[row.from];
  const QORMathPoint2D origin = plan_.PlaceOf(from);
  const bool isPlate = areMost(edges) && areMost(farSide.edges);
  if (isPlate || (std::ranges::all_of(edges, isBeside) && AreJoinedWithin(edges, origin, across))) {
    const double level = (plan_.PlaceOf(plan_.curves[row.line]) - origin) * across;
    // Another outline, like the other half of a field, has no notch there.
    const bool isOfOther = !plan_.MarkOutline(row.line)[from.points.front()];
    const bool hasNotch = !isOfOther && !IsFilledBeside(farSide.edges[0], std::copysign(1, level) * across);
    return hasNotch ? MeasuredRow::Inside : MeasuredRow::Whole;
  }
  return AreOfSheet(edges, farSide.edges) || AreInSight(edges, across) ? MeasuredRow::Whole : MeasuredRow::Part;
}

// The crests and troughs of a corrugated sheet or a row of sheet piles that is drawn as a single line, with nothing but
// slopes between them.
bool QOROutline::AreOfSheet(const std::vector<int>& crests, const std::vector<int>& troughs) const {
  return std::ranges::all_of(plan_.ListOutline(crests[0]), [&](int edge) {
    return std::ranges::count(crests, edge) > 0 || std::ranges::count(troughs, edge) > 0 ||
           (IsLine(edge) && !AreAlike(ways_[edge], ways_[crests[0]]));
  });
}

std::vector<QOROutline::MeasuredRow> QOROutline::ListMeasuredRows(const Value& distance, int side) const {
  const auto gap = plan_.FindGap(distance);
  if (!gap) return {};
  const int from = distance.curves[1 - side];
  const FarSide farSide = FindFarSide(plan_.curves[from], gap->way);
  std::vector<MeasuredRow> rows;
  for (const int line : ListEdges(plan_.curves[distance.curves[side]], gap->way)) {
    MeasuredRow row{line, from, plan_.ListInLine(line), MeasuredRow::Part};
    if (row.others.empty()) continue;
    row.opposite = FindOpposite(row, farSide, gap->way);
    rows.push_back(std::move(row));
  }
  return rows;
}
