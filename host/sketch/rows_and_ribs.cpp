// What lies in one line or beside it stays so where the values allow it: rows, ribs, walls and rails.
#include <algorithm>
#include <cmath>

#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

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

bool QORWishes::IsSlanting(const QORMathVector2D& span, const QORMathVector2D& way) {
  return std::abs(span * way) > Exact && std::abs(Cross(span, way)) > Exact;
}

bool QORWishes::IsRidge(int point, const QORMathVector2D& way) const {
  const auto isSlope = [&](int line) {
    return plan_.curves[line].kind == Curve::Line && IsSlanting(outline_.GetWay(line), way);
  };
  return std::ranges::count_if(plan_.points[point].curves, isSlope) > 1;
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
  const auto isOfPipe = [&](int face, int other) {
    return std::ranges::any_of(widened_, [&](const std::array<int, 2>& piece) {
      return piece == std::array{face, other} || piece == std::array{other, face};
    });
  };
  const auto way = FindWay();
  for (const QOROutline::Wall& wall : outline_.GetWalls()) {
    const auto& [first, second, ends, rebates] = wall;
    if (!getThicker(first, second) && !getThicker(second, first) && !isOfPipe(first, second)) KeepWall(wall, way);
  }
}

// They get their new width in all their pieces, as do bent sheets. Answers these. None turns for that.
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
  for (const auto& [face, other] : all)
    if (!outline_.IsOpen(face)) KeepWay(face, Free);
  return all;
}

// As thick as it is, and its ends square, also when it leans. A flat ramp turns like one that is drawn as a line,
// instead of getting far longer, and so do both rafters of a frame, but not the wings of an angle, which end freely.
// What lies between others, like the sloping floor of a basin, turns before the rims of that leave their line.
void QORWishes::KeepWall(const QOROutline::Wall& wall, const std::optional<QORMathVector2D>& way) {
  const std::vector<int>& corners = plan_.curves[wall.first].points;
  const int start = GetCorner(plan_.curves[wall.second].points[0]);
  const Sum face = Between(~corners[0], ~corners[1]),
            opposite = Between(start, GetCorner(plan_.curves[wall.second].points[1]));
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
    if (ends.size() != 2 || !plan_.AreParallel(sides[0], sides[1]) ||
        plan_.GetLength(sides[0]) < plan_.GetLength(ends[0]))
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
