// Edges of an outline that lie in one line, and those with a thin wall between them.
#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

void QOROutline::FindRows() {
  std::vector<int> outlines(plan_.curves.size(), -1);  // each by its longest line
  std::vector<bool> isKnown(plan_.curves.size());
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    if (outlines[lines_[i]] < 0)
      for (const int curve : plan_.ListOutline(lines_[i])) outlines[curve] = lines_[i];
    if (isKnown[lines_[i]]) continue;
    std::vector<int> row = {lines_[i]};
    for (std::size_t k = i + 1; k < lines_.size(); ++k)
      if (outlines[lines_[k]] == outlines[row[0]] && plan_.AreInLine(row[0], lines_[k])) {
        isKnown[lines_[k]] = true;
        row.push_back(lines_[k]);
      }
    if (row.size() < 2) continue;
    const bool isSlanting = !IsAxis(ways_[row[0]]) && !plan_.IsLevelOrUpright(plan_.curves[row[0]]);
    std::vector<int> points = isSlanting ? ListAlong(row) : std::vector<int>();
    const bool isRib = points.size() == row.size() + 1;
    (isRib ? ribs_ : rows_).push_back(std::move(isRib ? points : row));
  }
}

std::vector<int> QOROutline::ListAlong(const std::vector<int>& row) const {
  std::vector<int> points;
  for (const int line : row)
    for (const int end : plan_.curves[line].points)
      if (std::ranges::find(points, end) == points.end()) points.push_back(end);
  std::ranges::sort(points, {}, [&](int point) {
    return (plan_.GetPlace(point) - plan_.PlaceOf(plan_.curves[row[0]])) * ways_[row[0]];
  });
  return points;
}

// Much longer than thick, and no thicker than the edges beside it are long, unlike the plate below a shallow groove.
void QOROutline::FindWalls() {
  constexpr double Slender = 4;
  const auto getMost = [this](int line) {
    double most = HUGE_VAL;
    for (const int end : plan_.curves[line].points)
      for (const int other : plan_.points[end].curves)
        if (AreSquare(line, other)) most = std::min(most, plan_.SpanOf(plan_.curves[other]).Norm() + Near);
    return most;
  };
  const auto areParallel = [this](int line, int other) { return std::abs(Cross(ways_[line], ways_[other])) < Same; };
  // A wall is as long as if its corners weren't round.
  const auto getCorner = [this](int point) {
    for (const int curve : plan_.points[point].curves)
      if (const auto& [start, end] = partners_[curve]; IsLine(start) && IsLine(end) && !plan_.AreParallel(start, end))
        return QORMathPoint2D() + GetMeeting(start, end).GetValue();
    return plan_.GetPlace(point);
  };
  std::vector<std::array<QORMathPoint2D, 2>> corners(plan_.curves.size());
  for (const int line : lines_)
    corners[line] = {getCorner(plan_.curves[line].points[0]), getCorner(plan_.curves[line].points[1])};
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const QORMathPoint2D& origin = corners[lines_[i]][0];
    const QORMathVector2D &way = ways_[lines_[i]], left = Turned(way);
    const double most = getMost(lines_[i]);
    for (std::size_t k = i + 1; k < lines_.size(); ++k) {
      if (!areParallel(lines_[i], lines_[k])) continue;
      const QORMathVector2D start = corners[lines_[k]][0] - origin, end = corners[lines_[k]][1] - origin;
      const double thickness = std::abs(start * left);
      const double low = std::max(0.0, std::min(start * way, end * way)),
                   high = std::min((corners[lines_[i]][1] - origin) * way, std::max(start * way, end * way)),
                   length = high - low;
      if (thickness < Near || length < Slender * thickness || thickness > std::min(most, getMost(lines_[k]))) continue;
      const std::vector<int> outline = plan_.ListOutline(lines_[i]);
      const auto isSide = [&](int curve) {
        return IsLine(curve) && std::ranges::find(chamfers_, curve, &Chamfer::line) == chamfers_.end();
      };
      const auto isBetween = [&](int curve) {  // like the next rows of a pipe that runs to and fro
        if (!IsLine(curve) || !areParallel(lines_[i], curve)) return false;
        const QORMathVector2D from = corners[curve][0] - origin, to = corners[curve][1] - origin;
        const double depth = from * left / (start * left);
        return depth > Same && depth < 1 - Same && std::max(from * way, to * way) > low + Near &&
               std::min(from * way, to * way) < high - Near;
      };
      if (std::ranges::none_of(outline, isBetween) &&
          std::ranges::count_if(outline, isSide) > 4 &&  // else it is a mere bar
          std::ranges::find(outline, lines_[k]) != outline.end() &&
          IsFilledBeside(lines_[k], std::copysign(1, -(start * left)) * left))
        walls_.push_back({lines_[i], lines_[k], ListWallEnds(lines_[i], lines_[k])});
    }
  }
}

std::vector<int> QOROutline::ListWallEnds(int first, int second) const {
  std::vector<int> ends;
  for (const int start : plan_.curves[first].points)
    for (const int line : plan_.points[start].curves)
      for (const int end : plan_.curves[second].points)
        if (IsLine(line) && std::ranges::count(plan_.curves[line].points, end) &&
            std::abs(ways_[line] * ways_[first]) < Same)
          ends.push_back(line);
  return ends;
}

// No pipe can be bent about less than its own thickness: that is a slot in a round end, which gets wider by itself.
void QOROutline::FindBends() {
  std::vector<int> halfCircles;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (IsLine(partners_[i].start) && IsLine(partners_[i].end) &&
        std::abs(plan_.GetTurn(plan_.curves[i]) - QORPI) < Same)
      halfCircles.push_back(i);
  for (std::size_t i = 0; i < halfCircles.size(); ++i)
    for (std::size_t k = i + 1; k < halfCircles.size(); ++k) {
      const Curve &first = plan_.curves[halfCircles[i]], &second = plan_.curves[halfCircles[k]];
      if (plan_.PlaceOf(first).DistanceTo(plan_.PlaceOf(second)) > Near) continue;
      const double one = plan_.unknowns[first.radius].before, other = plan_.unknowns[second.radius].before;
      const std::vector<int> outline = plan_.ListOutline(halfCircles[i]);
      if (std::abs(one - other) < 2 * std::min(one, other) + Near &&
          std::ranges::find(outline, halfCircles[k]) != outline.end())
        bends_.push_back({halfCircles[i], halfCircles[k]});
    }
}

bool QOROutline::IsWallEnd(int line, int face) const {
  return std::ranges::any_of(walls_, [&](const Wall& wall) {
    return (wall.first == face || wall.second == face) && std::ranges::count(wall.ends, line);
  });
}

std::vector<int> QOROutline::ListFaces(int line) const {
  std::vector<int> faces = {line};
  for (const auto& [first, second, ends] : walls_)
    if (first == line || second == line || std::ranges::count(ends, line)) faces.insert(faces.end(), {first, second});
  return faces;
}

bool QOROutline::MayTurn(int line) const {
  const auto turnsInstead = [this](int other, int face) {
    return plan_.curves[other].element && IsAxis(ways_[face]) && !IsAxis(ways_[other]);
  };
  return std::ranges::any_of(ListFaces(line), [&](int face) {
    return plan_.HasValue(face, [&](const Value& value) {
      return value.IsTyped(Value::Angle) && !turnsInstead(value.curves[value.curves[0] == face], face);
    });
  });
}

// All that is joined, where no value speaks of it. Else each ring by itself, like the boards of a bellows, or a key
// that a rod hangs on.
void QOROutline::FindPieces() {
  const auto add = [this](const std::vector<int>& edges) {
    for (const int edge : edges) pieceOf_[edge] = static_cast<int>(pieces_.size());
    pieces_.push_back(edges);
  };
  std::vector<bool> isKnown(plan_.curves.size());
  for (const int line : lines_) {
    if (isKnown[line]) continue;
    const std::vector<int> outline = plan_.ListOutline(line);
    for (const int edge : outline) isKnown[edge] = true;
    if (IsFree(outline)) add(outline);
  }
  firstHinged_ = pieces_.size();
  for (const std::vector<int>& ring : plan_.rings)
    if (GetPiece(ring[0]).empty() && IsHinged(ring)) add(ring);
}

bool QOROutline::IsFree(const std::vector<int>& outline) const {
  const auto isTyped = [this](int curve) { return plan_.HasTyped(curve); };
  return std::ranges::none_of(outline, [&](int curve) {
    return std::ranges::any_of(plan_.curves[curve].points, [&](int point) {
      return plan_.IsFixed(point) || std::ranges::any_of(plan_.points[point].curves, isTyped);
    });
  });
}

// Nothing of it is typed, but for what turns all of it: the angle between one of its sides, not a slanting edge, and
// something else. A wall that goes on as another side of it doesn't: the arm and the cloth of an awning turn alone.
bool QOROutline::IsHinged(const std::vector<int>& ring) const {
  const auto isInside = [&](int curve) { return plan_.curves[curve].ring == plan_.curves[ring[0]].ring; };
  const auto turnsAll = [&](int edge, const Value& value) {
    const int other = value.curves[value.curves[0] == edge];
    if (value.kind != Value::Angle || isInside(other) || !IsAxis(ways_[edge])) return false;
    const auto goesOn = [&](int side) { return IsLine(side) && plan_.AreInLine(other, side); };
    return goesOn(edge) || std::ranges::none_of(ring, goesOn);
  };
  for (const int edge : ring) {
    if (plan_.HasValue(edge, [&](const Value& value) { return value.IsTyped() && !turnsAll(edge, value); }))
      return false;
    for (const int point : plan_.curves[edge].points) {
      if (std::ranges::any_of(plan_.points[point].curves,
                              [&](int curve) { return !plan_.curves[curve].IsEdge() && plan_.HasTyped(curve); }))
        return false;
    }
  }
  return true;
}

bool QOROutline::HaveTurnedWhole() const {
  const auto getTurn = [this](int edge) {  // (1, 0): as drawn
    const auto [start, end] = plan_.curves[edge].GetEnds();
    const QORMathVector2D drawn = plan_.GetDrawn(end) - plan_.GetDrawn(start),
                          now = plan_.GetPlace(end) - plan_.GetPlace(start);
    return 1 / drawn.SquareNorm() * QORMathVector2D(drawn * now, Cross(drawn, now));
  };
  const bool mayStretch =
      std::ranges::any_of(plan_.GetTyped(), [](const Value& value) { return value.kind != Value::Angle; });
  return std::ranges::all_of(plan_.rings, [&](const std::vector<int>& ring) {
    const QORMathVector2D turn = getTurn(ring[0]);
    return std::ranges::all_of(ring, [&](int edge) { return (getTurn(edge) - turn).Norm() < Near; }) ||
           (mayStretch && std::ranges::all_of(ring, [&](int edge) { return std::abs(getTurn(edge).y) < Near; }));
  });
}

void QOROutline::ReleaseHinged() {
  for (std::size_t i = firstHinged_; i < pieces_.size(); ++i)
    for (const int edge : pieces_[i]) pieceOf_[edge] = 0;
  pieces_.resize(firstHinged_);
}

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
  const auto isEdge = [this](int curve) { return plan_.curves[curve].IsEdge(); };
  int first = plan_.curves[edge].GetEnds()[0];
  bool isDivided = false;
  for (const int curve : outline)
    for (const int end : plan_.curves[curve].GetEnds()) {
      if (plan_.GetPlace(end).x < plan_.GetPlace(first).x) first = end;
      isDivided = isDivided || std::ranges::count_if(plan_.points[end].curves, isEdge) > 2;
    }
  if (!isDivided) return outline;
  std::vector<int> boundary;
  QORMathVector2D back(-1, 0);
  for (int point = first;;) {
    int next = -1, far = -1;
    double least = HUGE_VAL;
    for (const int curve : plan_.points[point].curves) {
      if (!isEdge(curve) || (!boundary.empty() && curve == boundary.back())) continue;
      const std::array<int, 2> ends = plan_.curves[curve].GetEnds();
      const int other = ends[ends[0] == point];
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
  bool isInside = false;
  for (const int curve : ListBoundary(edge)) {
    const auto leadsOn = [&](int point) {
      return std::ranges::any_of(plan_.points[point].curves,
                                 [&](int other) { return other != curve && plan_.curves[other].IsEdge(); });
    };
    const std::array<int, 2> ends = plan_.curves[curve].GetEnds();
    if (!std::ranges::all_of(ends, leadsOn)) return true;
    const QORMathVector2D start = plan_.GetPlace(ends[0]) - place, end = plan_.GetPlace(ends[1]) - place;
    if ((start.y > 0) != (end.y > 0) && Cross(start, end) / (end.y - start.y) > 0) isInside = !isInside;
  }
  return isInside;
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

std::vector<QOROutline::MeasuredRow> QOROutline::ListMeasuredRows(const Value& distance, int side) const {
  const auto gap = distance.kind == Value::Distance ? plan_.FindGap(distance) : std::nullopt;
  if (!gap) return {};
  const Curve& from = plan_.curves[distance.curves[1 - side]];
  const QORMathPoint2D origin = plan_.PlaceOf(from);
  const auto getAlong = [&](int point) {
    return (GetSharpCorner(point).GetValue() - QORMathVector2D(origin.x, origin.y)) * Turned(gap->way);
  };
  const auto getReach = [&](const std::vector<int>& lines) {
    std::pair<double, double> reach(HUGE_VAL, -HUGE_VAL);
    for (const int line : lines)
      for (const int end : plan_.curves[line].points)
        reach = {std::min(reach.first, getAlong(end)), std::max(reach.second, getAlong(end))};
    return reach;
  };
  const auto getLength = [&](const std::vector<int>& lines) {
    return std::accumulate(lines.begin(), lines.end(), 0.0, [&](double sum, int line) {
      const auto [start, end] = getReach({line});
      return sum + end - start;
    });
  };
  std::vector<int> opposite = ListEdges(from, gap->way);
  const auto [low, high] = opposite.empty() ? std::pair(0.0, 0.0) : getReach(opposite);
  for (std::size_t i = 0, count = opposite.size(); i < count; ++i)
    for (const int other : plan_.ListInLine(opposite[i])) opposite.push_back(other);
  const auto [lowest, highest] = opposite.empty() ? std::pair(0.0, 0.0) : getReach(opposite);
  std::vector<MeasuredRow> rows;
  for (const int line : ListEdges(plan_.curves[distance.curves[side]], gap->way)) {
    MeasuredRow row{line, distance.curves[1 - side], plan_.ListInLine(line), MeasuredRow::Part};
    if (row.others.empty()) continue;
    std::vector<int> all = row.others;
    all.push_back(line);
    const auto [start, end] = getReach(all);
    const double level = (plan_.PlaceOf(plan_.curves[line]) - origin) * gap->way;
    const auto isOpposite = [&](int edge) {
      const auto [first, last] = getReach({edge});
      return low < (first + last) / 2 && (first + last) / 2 < high;
    };
    // Ribs on a plate leave most of both its sides between them, and grooves in it only some.
    const double half = (std::max(end, highest) - std::min(start, lowest)) / 2;
    const bool isPlate = getLength(all) > half && getLength(opposite) > half;
    if (start < lowest - Near && highest + Near < end)
      row.opposite = MeasuredRow::Inside;
    else if (isPlate || (std::ranges::all_of(all, isOpposite) && AreJoinedWithin(all, origin, gap->way)))
      // Another outline, like the other half of a field, has no notch there.
      row.opposite = !plan_.MarkOutline(line)[from.points.front()] ||
                             IsFilledBeside(opposite[0], std::copysign(1, level) * gap->way)
                         ? MeasuredRow::Whole
                         : MeasuredRow::Inside;
    else if (AreInSight(all, gap->way))
      row.opposite = MeasuredRow::Whole;
    rows.push_back(std::move(row));
  }
  return rows;
}
