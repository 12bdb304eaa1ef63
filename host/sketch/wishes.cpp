#include "host/sketch/wishes.h"

#include <algorithm>
#include <cmath>

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

constexpr double Near = 1e-9, Exact = 1e-7;  // mm
constexpr QORLinearPass::Limits Free = {1e-5};

bool IsTyped(const QORPlan& plan, const QORTask& task, bool isRadius) {
  for (std::size_t i = 0; i < plan.values.size(); ++i)
    if (task.isTyped[i] && isRadius == (plan.values[i].kind == Value::Radius)) return true;
  return false;
}

}  // namespace

QORWishes::QORWishes(const QORPlan& plan, const QOROutline& outline, const QORTask& task, QORLinearPass& pass,
                     double motion)
    : plan_(plan),
      outline_(outline),
      task_(task),
      pass_(pass),
      hasOnlyRadii_(!IsTyped(plan, task, false)),
      isFirm_(IsTyped(plan, task, true)),
      dear_{Free.leastSlope, task.patience * motion} {}

// The order tells what is more important.
void QORWishes::Grant() {
  KeepSquare(Standing);
  KeepSizes();
  KeepChords();
  KeepScallops();
  KeepVaults();
  if (task_.staying == QORTask::Nobody) KeepSquare(All);
  KeepSpared();
  if (task_.staying == QORTask::Nobody) {
    firmCount_ = GetCount();
    return;
  }
  KeepWays();
  KeepSquare(All);
  KeepBesideChamfers();
  KeepRows();
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    if (task_.isTyped[i]) {
      KeepFirst(plan_.values[i]);
      KeepInLine(plan_.values[i]);
    }
  if (task_.keepsSlopes)
    for (const int line : outline_.GetLines()) KeepWay(line, Free);
  firmCount_ = GetCount();
  Spread();
  KeepRest();
  if (isFirm_) firmCount_ = GetCount();
}

// ---------------------------------------------------------------------------------------------------- A single wish

QORNumbers QORWishes::GetSum(const Sum& sum) const {
  QORNumbers total;
  for (const auto& [place, along, left] : sum) {
    if (along == 0 && left == 0) continue;
    const QORNumbers at = GetPlace(place);
    total = total +
            QORNumbers(QORNumber::Combine(along * at.x.GetValue() - left * at.y.GetValue(), at.x, along, at.y, -left),
                       QORNumber::Combine(left * at.x.GetValue() + along * at.y.GetValue(), at.x, left, at.y, along));
  }
  return total;
}

QORNumber QORWishes::GetMiss(const Wish& wish) const {
  if (wish.like >= 0) return plan_.Get(wish.radius) - plan_.Get(wish.like);
  if (wish.radius >= 0) return plan_.Get(wish.radius) - wish.drawn;
  const QORNumbers sum = GetSum(wish.sum);
  return (wish.way.SquareNorm() == 0 ? Norm(sum) : sum * wish.way) - wish.drawn;
}

bool QORWishes::IsPointDecided(int point) {
  const int x = plan_.points[point].x;
  return plan_.IsFixed(point) || (pass_.IsDecided(x) && pass_.IsDecided(x + 1));
}

bool QORWishes::Keep(Wish wish, Limits limits) {
  const QORLinearPass::Result result = pass_.Take(GetMiss(wish), limits);
  if (result == QORLinearPass::Taken) granted_.push_back(wish);
  return result != QORLinearPass::Refused;
}

bool QORWishes::KeepBoth(const Sum& sum, Limits limits) {
  const QORNumbers now = GetSum(sum);
  const QORMathVector2D drawn = now.GetValue();
  const QORNumber misses[] = {now.x - drawn.x, now.y - drawn.y};
  QORLinearPass::Result results[2];
  if (!pass_.Take(misses, limits, results)) return false;
  if (results[0] == QORLinearPass::Taken) granted_.push_back({sum, {1, 0}, drawn.x});
  if (results[1] == QORLinearPass::Taken) granted_.push_back({sum, {0, 1}, drawn.y});
  return true;
}

void QORWishes::KeepNear(const Sum& sum, Limits limits) {
  if (KeepBoth(sum, limits)) return;
  const QORNumbers now = GetSum(sum);
  const QORMathVector2D drawn = now.GetValue(), way = pass_.GetFreeWay(now.x - drawn.x, now.y - drawn.y);
  if (way.SquareNorm() > 0) Keep({sum, way, drawn * way}, limits);
}

bool QORWishes::KeepWay(int line, Limits limits) {
  const std::vector<int>& ends = plan_.curves[line].points;
  return Keep({Between(~ends[0], ~ends[1]), Turned(outline_.GetWay(line))}, limits);
}

void QORWishes::KeepPlace(int line, Limits limits) {
  KeepPlace(plan_.curves[line].points[0], Turned(outline_.GetWay(line)), limits);
}

void QORWishes::KeepPlace(int point, const QORMathVector2D& way, Limits limits) {
  const QORMathPoint2D place = plan_.GetPlace(point);
  Keep({At(~point), way, QORMathVector2D(place.x, place.y) * way}, limits);
}

bool QORWishes::KeepWay(int from, int to, Limits limits) {
  const QORMathVector2D span = GetSum(Between(from, to)).GetValue();
  if (span.Norm() < Near) return false;
  return Keep({Between(from, to), Turned(Unit(span))}, limits);
}

void QORWishes::KeepLength(int from, int to, Limits limits) {
  const double length = GetSum(Between(from, to)).GetValue().Norm();
  if (length > Near) Keep({Between(from, to), {}, length}, limits);
}

// ------------------------------------------------------------------------------------------- What is never given up

// Sizes that nobody typed: of lines that are joined to nothing, of circles, and of what rides on a bar.
void QORWishes::KeepSizes() {
  for (const Curve& curve : plan_.curves)
    if (plan_.IsAlone(curve) && !IsTypedAcross(curve)) KeepLength(~curve.points[0], ~curve.points[1], Free);
  KeepCircles();
  // Between arcs about one centre a new distance changes the radius where it ends.
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    if (const Value& value = plan_.values[i]; task_.isTyped[i] && value.kind == Value::Distance) {
      const Curve& first = plan_.curves[value.curves[task_.staying == QORTask::Second]];
      for (const int point : first.points)
        for (const int curve : plan_.points[point].curves) KeepRadius(curve);
    }
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) KeepRadius(i);
  for (const auto& [node, start, end] : outline_.GetRiders()) {
    const QORMathVector2D bar = GetSum(Between(start, end)).GetValue(),
                          offset = GetSum(Between(start, node)).GetValue();
    const double along = offset * bar / bar.SquareNorm(), left = Cross(bar, offset) / bar.SquareNorm();
    KeepBoth({{{node, 1}, {end, -along, -left}, {start, along - 1, left}}}, Free);
  }
}

// From end to end, be it only how wide or high the line is.
bool QORWishes::IsTypedAcross(const Curve& line) const {
  const auto isItsEnd = [&](int curve) {
    const Curve& place = plan_.curves[curve];
    return place.kind == Curve::Place && std::ranges::find(line.points, place.points[0]) != line.points.end();
  };
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    if (const Value& value = plan_.values[i];
        task_.isTyped[i] && value.kind == Value::Distance && std::ranges::all_of(value.curves, isItsEnd))
      return true;
  return false;
}

// A circle that flats or notches interrupt stays one: its arcs have one radius, unless each is given its own.
void QORWishes::KeepCircles() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc()) continue;
    const auto isOfItsCircle = [&](int other) {
      const Curve& curve = plan_.curves[other];
      return other > i && curve.IsArc() && curve.points[0] == arc.points[0] &&
             std::abs(plan_.unknowns[curve.radius].before - plan_.unknowns[arc.radius].before) < Exact;
    };
    const std::vector<int>& around = plan_.points[arc.points[0]].curves;
    if (std::ranges::none_of(around, isOfItsCircle)) continue;
    const std::vector<int> outline = plan_.ListOutline(i);
    const auto next = std::ranges::find_if(outline, isOfItsCircle);
    if (next != outline.end()) Keep({{}, {}, 0, plan_.curves[*next].radius, arc.radius}, Free);
  }
}

void QORWishes::KeepRadius(int curve) {
  if (task_.bendsArches && outline_.IsArch(curve)) return;
  if (const int radius = plan_.curves[curve].radius; radius >= 0 && !outline_.IsBesideTypedEnd(curve))
    Keep({{}, {}, plan_.unknowns[radius].now, radius}, Free);
}

void QORWishes::KeepSpared() {
  for (const int curve : task_.spared) {
    const std::vector<int>& points = plan_.curves[curve].points;
    KeepLength(~points[points.size() - 2], ~points.back(), Free);
    if (task_.staying != QORTask::Nobody && plan_.curves[curve].kind == Curve::Line) KeepPlace(curve, Free);
  }
}

void QORWishes::KeepWays() {
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    if (task_.isTyped[i] && plan_.values[i].kind == Value::Angle) KeepWay(plan_.values[i].curves[task_.staying], Free);
  // Both ends of a lever stay on their centre line, and its sides turn, unless something else says how they lie.
  for (const auto& [first, second, sides] : outline_.GetLevers())
    if (std::ranges::none_of(sides, [this](int side) { return HasWay(side); }))
      KeepWay(~plan_.curves[first].points[0], ~plan_.curves[second].points[0], Free);
}

// By an angle, or by all that has to hold.
bool QORWishes::HasWay(int line) {
  const Curve& curve = plan_.curves[line];
  if (curve.kind != Curve::Line) return false;
  return pass_.IsDecided(Cross(outline_.GetWay(line), plan_.GetSpan(curve))) ||
         std::ranges::any_of(curve.values, [this](int value) { return plan_.values[value].kind == Value::Angle; });
}

// Beside a level line, for one.
bool QORWishes::HasToTurn(int line) {
  const QORNumber turn = Cross(outline_.GetWay(line), plan_.GetSpan(plan_.curves[line]));
  return pass_.IsDecided(turn) && std::abs(pass_.GetRest(turn)) > Exact;
}

// Across itself.
bool QORWishes::HasToMove(int line) {
  const QORNumber place = plan_.At(plan_.curves[line].points[0]) * Turned(outline_.GetWay(line)),
                  step = place - place.GetValue();
  return pass_.IsDecided(step) && std::abs(pass_.GetRest(step)) > Exact;
}

void QORWishes::KeepFirst(const Value& value) {
  int index = value.curves[value.kind == Value::Radius ? 0 : task_.staying];
  if (value.kind == Value::Angle && HasToTurn(index)) index = value.curves[1 - task_.staying];
  const Curve& first = plan_.curves[index];
  const std::vector<int> ends(first.points.begin(), first.points.begin() + (first.kind == Curve::Line ? 2 : 1));
  const bool isEdge = value.kind != Value::Radius && first.kind == Curve::Line &&
                      std::ranges::none_of(ends, [this](int end) { return outline_.IsOutside(end); });
  if (isEdge) {
    KeepWay(index, Free);  // what else is typed may still move its ends along it
    KeepPlace(index, Free);
  }
  if (value.kind != Value::Distance || !isEdge)
    for (const int end : ends) {
      const int node = outline_.GetNodeOf(
          value.kind == Value::Angle && isEdge ? FindPivotOf(value.curves[value.curves[0] == index], end) : end);
      if (node < 0) continue;
      const bool isLength = plan_.IsBetweenPoints(value);
      const Sum place = At(isLength && outline_.IsRound(node) ? ~end : node);  // a length begins beside a corner
      // Where a slanting edge leads it away, the other end stays instead.
      if (isLength && !KeepBoth(place, Free))
        KeepBoth(At(~plan_.curves[value.curves[1 - task_.staying]].points[0]), Free);
      KeepNear(place, Free);
    }
  if (value.kind == Value::Radius) return;
  for (const int i : {1, 0}) KeepPivot(value, plan_.curves[value.curves[i]], plan_.curves[value.curves[1 - i]]);
}

// About what an edge turns that is joined to this end of the other one. Its far end rests where a fold leads to it: in
// a corner of what is square, which would have to move. So does one that is measured across and upwards, as that of a
// prism: whatever it is measured from would have to go along.
int QORWishes::FindPivotOf(int turning, int end) const {
  const auto countSquare = [this](int point) {
    return std::ranges::count_if(plan_.points[point].curves, [this](int i) {
      return plan_.curves[i].kind == Curve::Line && !task_.isBar[i] && outline_.IsAxis(outline_.GetWay(i));
    });
  };
  const std::vector<int>& ends = plan_.curves[turning].points;
  if (std::ranges::find(ends, end) == ends.end()) return end;
  const int far = ends[ends[0] == end];
  const auto isMeasured = [this](int point) {
    std::size_t count = 0;
    for (const int i : plan_.points[point].curves)
      if (plan_.curves[i].kind == Curve::Place) count += plan_.curves[i].values.size();
    return count > 1;
  };
  const bool isFold = countSquare(end) == 1 && countSquare(far) > 1;
  return isFold || (isMeasured(far) && !isMeasured(end)) ? far : end;
}

// Edges in one line rest together, and move together when the distance leads to all of them. That comes first: some of
// what rests may be measured from them.
void QORWishes::KeepInLine(const Value& value) {
  std::vector<QOROutline::Row> moving, resting;
  for (const int side : {0, 1})
    for (QOROutline::Row& row : outline_.ListRows(value, side))
      (HasToMove(row.line) ? moving : resting).push_back(std::move(row));
  std::erase_if(moving, [](const QOROutline::Row& row) { return row.opposite == QOROutline::Row::Part; });
  for (const auto* rows : {&moving, &resting})
    for (const auto& [line, others, opposite] : *rows)
      for (const int other : others) KeepWay(~plan_.curves[line].points[0], ~plan_.curves[other].points[0], Free);
}

// Where it meets the other one: 0 at its start, 1 at its end.
double QORWishes::FindPivot(const Curve& moved, const Curve& other) const {
  const QORMathLine2D line(plan_.PlaceOf(moved), plan_.SpanOf(moved));
  double along = 0, unused = 0;
  const bool doMeet = line.Intersect({plan_.PlaceOf(other), plan_.SpanOf(other)}, along, unused) == 1;
  return doMeet ? std::clamp(along, 0.0, 1.0) : 0;
}

// A line that is joined to nothing turns about what it is measured from, else about the point where it meets the other
// one, or about its middle, and a spoke about its hub. Slots and levers keep their length when they turn with one of
// their sides or their centre line.
void QORWishes::KeepPivot(const Value& value, const Curve& moved, const Curve& other) {
  for (const auto& [line, arcs] : outline_.GetSpokes())
    if (value.kind == Value::Angle && &plan_.curves[line] == &moved)
      KeepNear(At(~plan_.curves[arcs[0]].points[0]), Free);
  if (!plan_.IsAlone(moved)) {
    if (value.kind == Value::Angle &&
        std::ranges::all_of(moved.points, [this](int end) { return outline_.IsOfRoundEnd(end); }))
      KeepLength(outline_.GetNodeOf(moved.points[0]), outline_.GetNodeOf(moved.points[1]), Free);
    return;
  }
  if (value.kind == Value::Angle)
    for (const int size : moved.values)
      for (const int held : plan_.values[size].curves)
        if (const int point = plan_.curves[held].points[0]; plan_.curves[held].kind != Curve::Line) {
          KeepNear(At(~point), Free);
          KeepLength(~point, ~moved.points[0], Free);
        }
  const double along = value.kind == Value::Angle ? FindPivot(moved, other) : 0.5;
  KeepNear({{{~moved.points[0], 1 - along}, {~moved.points[1], along}}}, Free);
}

// Lines that are square to each other keep their directions, and so do edges in one line, as on both sides of a notch:
// an outline that lies askew turns no more than a level one.
void QORWishes::KeepSquare(Lines lines) {
  const auto keep = [&](int line) {
    const bool mayTurn = outline_.HasTypedAngle(line) || outline_.IsRiding(plan_.curves[line]);
    if (!task_.isBar[line] && (lines == All || !mayTurn)) KeepWay(line, Free);
  };
  for (const int line : outline_.GetLines())
    if (outline_.IsAxis(outline_.GetWay(line))) keep(line);
  for (const std::vector<int>& row : outline_.GetRows()) std::ranges::for_each(row, keep);
}

// Edges in one line stay so, as on both sides of a notch. Those that a typed distance leads to have rules of their own.
void QORWishes::KeepRows() {
  std::vector<bool> isMeasured(plan_.curves.size());
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    for (const int side : {0, 1})
      if (task_.isTyped[i])
        for (const QOROutline::Row& row : outline_.ListRows(plan_.values[i], side)) isMeasured[row.line] = true;
  for (const std::vector<int>& row : outline_.GetRows()) {
    if (std::ranges::any_of(row, [&](int line) { return isMeasured[line]; })) continue;
    std::vector<int> heads;  // more than one where the row has to part
    for (const int line : row) {
      const auto isKept = [&](int head) {
        return plan_.AreInLine(head, line) &&
               KeepWay(~plan_.curves[head].points[0], ~plan_.curves[line].points[0], Free);
      };
      if (std::ranges::none_of(heads, isKept)) heads.push_back(line);
    }
  }
}

// Edges in one line stay so on both sides of a round notch. The ends of a bowed edge stay level, but the new radius of
// a corner changes only one of them.
void QORWishes::KeepChords() {
  const auto isBesideNewRadius = [this](int point) {
    return std::ranges::any_of(plan_.points[point].curves, [this](int curve) {
      return std::ranges::any_of(plan_.curves[curve].values, [this](int value) {
        return task_.isTyped[value] && plan_.values[value].kind == Value::Radius;
      });
    });
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (!plan_.curves[i].IsArc() && !outline_.IsBowed(i)) continue;
    const auto [start, end] = plan_.curves[i].GetEnds();
    const QORMathVector2D chord = plan_.GetPlace(end) - plan_.GetPlace(start);
    const auto isInLine = [&](int point) {
      return std::ranges::any_of(plan_.points[point].curves, [&](int curve) {
        return plan_.curves[curve].kind == Curve::Line && outline_.GetWay(curve).IsParallel(chord);
      });
    };
    const bool isLevelBow = outline_.IsBowed(i) && !isBesideNewRadius(start) && !isBesideNewRadius(end) &&
                            (QORPlan::IsLevelOrUpright(chord) || outline_.IsAxis(Unit(chord)));
    if (isLevelBow || (isInLine(start) && isInLine(end))) KeepWay(~start, ~end, Free);
  }
}

// Bowed edges that are equal and follow each other in one line share the length that they get together.
void QORWishes::KeepScallops() {
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i) {
    std::vector<int> others;
    for (const int curve : plan_.points[i].curves)
      if (outline_.IsBowed(curve) && !outline_.HasLength(curve, true)) {
        const auto [start, end] = plan_.curves[curve].GetEnds();
        others.push_back(start == i ? end : start);
      }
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

// A chamfer is a corner too: a new length or angle leaves the edges beside it in their lines.
void QORWishes::KeepBesideChamfers() {
  for (const auto& [line, sides] : outline_.GetChamfers()) {
    if (!outline_.HasLength(line, true) && !outline_.HasTypedAngle(line)) continue;
    KeepWay(line, Free);
    for (const int side : sides) KeepPlace(side, Free);
  }
}

// ------------------------------------------------------------------------------------------- Who rests, and who moves

// Along which a single typed distance moves everything.
std::optional<QORMathVector2D> QORWishes::FindWay() const {
  std::optional<QORMathVector2D> way;
  for (std::size_t i = 0; i < plan_.values.size(); ++i) {
    if (!task_.isTyped[i]) continue;
    if (way || plan_.values[i].kind != Value::Distance) return std::nullopt;
    const auto gap = plan_.FindGap(plan_.values[i]);
    if (!gap) return std::nullopt;
    way = gap->way;
  }
  return way;
}

// From what can't move, rest spreads along curves and distances, up to what has to move. From there the motion spreads
// to all that rest hasn't reached.
void QORWishes::Spread() {
  way_ = FindWay();
  isReached_.assign(outline_.GetNodes().size(), false);
  stretched_.clear();
  KeepAcross();
  if (!hasOnlyRadii_) KeepSlanted();
  for (std::size_t next = 0; next < outline_.GetNodes().size();) {
    SpreadRest();
    if (std::ranges::find(isReached_, true) == isReached_.end()) {
      KeepFarthest();
      SpreadRest();
    }
    if (hasOnlyRadii_) RestAll();
    SpreadMotion();
    if (TurnFreeLines()) continue;
    while (next < outline_.GetNodes().size() && isReached_[next]) ++next;
    if (next == outline_.GetNodes().size()) break;
    KeepNear(At(static_cast<int>(next)), dear_);
    isReached_[next] = true;
  }
}

// What is measured from a line, or along a direction, doesn't move aside.
void QORWishes::KeepAcross() {
  for (std::size_t i = 0; i < plan_.values.size(); ++i) {
    const Value& value = plan_.values[i];
    if (!way_ || !task_.isTyped[i] || plan_.IsBetweenPoints(value)) continue;
    for (const int curve : value.curves)
      if (plan_.curves[curve].kind != Curve::Line) KeepPlace(plan_.curves[curve].points[0], Turned(*way_), dear_);
  }
}

// A line that nothing has reached turns like one that is joined to nothing, and takes along what hangs on it.
bool QORWishes::TurnFreeLines() {
  const int count = GetCount();
  for (std::size_t i = 0; i < plan_.values.size(); ++i) {
    const Value& value = plan_.values[i];
    if (!task_.isTyped[i] || value.kind != Value::Angle) continue;
    for (const int k : {1, 0}) {
      const Curve &line = plan_.curves[value.curves[k]], &other = plan_.curves[value.curves[1 - k]];
      const int start = outline_.GetNodeOf(line.points[0]), end = outline_.GetNodeOf(line.points[1]);
      if (start < 0 || end < 0 || isReached_[start] || isReached_[end]) continue;
      const double along = FindPivot(line, other);
      KeepLength(start, end, dear_);
      KeepNear({{{start, 1 - along}, {end, along}}}, dear_);
    }
  }
  return GetCount() > count;
}

// Edges that would have to turn, and arcs, hold a piece together. It goes along as it is, unless some of it rests.
void QORWishes::KeepSlanted() {
  std::vector<std::vector<int>> joined(outline_.GetNodes().size());
  const auto join = [&joined](int from, int to) {
    if (from < 0 || to < 0 || from == to) return;
    joined[from].push_back(to);
    joined[to].push_back(from);
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const bool isLine = plan_.curves[i].kind == Curve::Line;
    if (!isLine && !(plan_.curves[i].IsArc() && outline_.IsBowed(i))) continue;
    const auto [start, end] = plan_.curves[i].GetEnds();
    const QORMathDirection2D way =
        isLine ? outline_.GetWay(i) : QORMathDirection2D(plan_.GetPlace(end) - plan_.GetPlace(start));
    const bool isAlong = way_ && std::abs(Cross(*way_, way)) < Near,
               isStretched = isAlong || (outline_.IsAxis(way) && !(way_ && outline_.IsAxis(*way_)));
    if (!isStretched && !outline_.HasLength(i, true) && !outline_.HasTypedAngle(i))
      join(outline_.GetNodeOf(start), outline_.GetNodeOf(end));
  }
  // An edge that moves anyway parts what is on both sides of it, which an arc doesn't.
  std::vector<bool> isKnown(joined.size()), isMoved(joined.size());
  for (int i = 0; i < static_cast<int>(joined.size()); ++i)
    isMoved[i] = way_ && !joined[i].empty() && IsBound(i, Moving);
  for (const Curve& arc : plan_.curves) {
    if (!arc.IsArc()) continue;
    const int centre = outline_.GetNodeOf(arc.points[0]);
    for (const int end : {arc.points[1], arc.points[2]}) join(centre, outline_.GetNodeOf(end));
    if (centre >= 0 && !outline_.IsRound(centre)) isMoved[centre] = false;
  }
  for (int i = 0; i < static_cast<int>(joined.size()); ++i) {
    if (isKnown[i] || isMoved[i] || joined[i].empty()) continue;
    std::vector<std::pair<int, int>> piece = {{i, i}};  // each with the one that it was reached from
    isKnown[i] = true;
    for (std::size_t k = 0; k < piece.size(); ++k) {
      const int from = piece[k].first;
      if (isMoved[from]) continue;
      for (const int other : joined[from]) {
        if (isKnown[other]) continue;
        isKnown[other] = !isMoved[other];
        piece.push_back({other, from});
      }
    }
    if (std::ranges::any_of(piece, [this](const auto& each) { return Rests(each.first); })) continue;
    for (const auto& [node, from] : piece)
      if (node != from) KeepBoth(Between(from, node), dear_);
  }
}

bool QORWishes::IsBound(int place, Fate fate) {
  const bool moves = fate == Moving;
  const auto isDecided = [&](const QORNumber& coordinate) {
    const QORNumber step = coordinate - coordinate.GetValue();
    return pass_.IsDecided(step) && moves == (std::abs(pass_.GetRest(step)) > Exact);
  };
  const QORNumbers& at = GetPlace(place);
  if (way_) return isDecided(at * *way_);
  return moves ? isDecided(at.x) || isDecided(at.y) : isDecided(at.x) && isDecided(at.y);
}

// A round corner does too when only the end of an edge beside it can't move: the edge has no reason to turn about that.
bool QORWishes::Rests(int node) {
  return IsBound(node, Resting) ||
         std::ranges::any_of(outline_.GetNodes()[node].points, [this](int point) { return IsBound(~point, Resting); });
}

void QORWishes::AddBound(std::deque<int>& nodes, Fate fate) {
  for (int i = 0; i < static_cast<int>(outline_.GetNodes().size()); ++i) {
    if (isReached_[i]) continue;
    const bool isNext = fate == Moving ? IsBound(i, Moving) : Rests(i) && KeepBoth(At(i), dear_);
    if (!isNext) continue;
    isReached_[i] = true;
    nodes.push_back(i);
  }
}

// Something has to rest.
void QORWishes::KeepFarthest() {
  std::vector<int> nodes;  // from the typed elements on
  std::vector<bool> isKnown(isReached_.size());
  const auto add = [&](int node) {
    if (node < 0 || isKnown[node]) return;
    isKnown[node] = true;
    nodes.push_back(node);
  };
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    for (const int curve : plan_.values[i].curves)
      if (task_.isTyped[i] && curve >= 0)
        for (const int point : plan_.curves[curve].points) add(outline_.GetNodeOf(point));
  for (std::size_t i = 0; i < nodes.size(); ++i)
    for (const auto& neighbour : outline_.ListNeighbours(nodes[i])) add(neighbour.node);
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node)
    if (KeepBoth(At(*node), dear_)) return;
}

void QORWishes::SpreadRest() {
  std::deque<int> resting;
  for (AddBound(resting, Resting); !resting.empty();) {
    const int node = resting.front();
    resting.pop_front();
    for (const QOROutline::Neighbour& link : outline_.ListNeighbours(node)) {
      if (isReached_[link.node]) continue;
      if (KeepBoth(At(link.node), dear_)) {
        isReached_[link.node] = true;
        resting.push_back(link.node);
      } else {
        stretched_.push_back(link);
      }
    }
    if (resting.empty()) AddBound(resting, Resting);
  }
}

// A new radius changes its corner and nothing else, also where what has to move lies between.
void QORWishes::RestAll() {
  constexpr double Visible = 0.01;  // mm
  for (int i = 0; i < static_cast<int>(outline_.GetNodes().size()); ++i) {
    if (isReached_[i]) continue;
    isReached_[i] = KeepBoth(At(i), dear_);
    const QORNumbers place = GetPlace(i);
    movesOthers_ =
        movesOthers_ || (!isReached_[i] && std::hypot(pass_.GetRest(place.x - place.x.GetValue()),
                                                      pass_.GetRest(place.y - place.y.GetValue())) > Visible);
  }
}

void QORWishes::SpreadMotion() {
  for (std::size_t i = 0; i < plan_.values.size(); ++i)
    if (const Value& value = plan_.values[i]; task_.isTyped[i] && plan_.IsBetweenPoints(value)) {
      const int from = outline_.GetNodeOf(plan_.curves[value.curves[0]].points[0]),
                to = outline_.GetNodeOf(plan_.curves[value.curves[1]].points[0]);
      if (from >= 0 && to >= 0) KeepWay(from, to, Free);
    }
  std::deque<int> moving;
  const auto stretch = [this](const QOROutline::Neighbour& link) {
    if (link.isStraight) KeepWay(link.from, link.to, dear_);
  };
  for (const QOROutline::Neighbour& link : stretched_) {
    stretch(link);
    if (isReached_[link.node]) continue;
    isReached_[link.node] = true;
    moving.push_back(link.node);
  }
  if (moving.empty()) AddBound(moving, Moving);
  while (!moving.empty()) {
    const int node = moving.front();
    moving.pop_front();
    for (const QOROutline::Neighbour& link : outline_.ListNeighbours(node)) {
      if (isReached_[link.node]) continue;
      if (!KeepBoth(Between(node, link.node), Free)) {
        stretch(link);
        stretched_.push_back(link);
      }
      isReached_[link.node] = true;
      moving.push_back(link.node);
    }
    if (moving.empty()) AddBound(moving, Moving);
  }
}

// Edges keep their directions, and their lines too where those are level or square, then their lengths; last all else
// stays as near as it can.
void QORWishes::KeepRest() {
  std::vector<int> open;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (const Curve& line = plan_.curves[i];
        line.kind == Curve::Line &&
        !std::ranges::all_of(line.points, [this](int end) { return IsPointDecided(end); })) {
      KeepWay(i, dear_);
      if (plan_.IsLevelOrUpright(line) || outline_.IsAxis(outline_.GetWay(i))) KeepPlace(i, dear_);
      open.push_back(i);
    }
  for (const QOROutline::Neighbour& link : stretched_)
    if (link.isStraight) KeepLength(link.from, link.to, dear_);
  for (const int line : open) KeepPlace(line, dear_);
  for (const bool isTyped : {false, true})
    for (const Curve& curve : plan_.curves)
      if (curve.kind == Curve::Circle &&
          isTyped == std::ranges::any_of(curve.values, [this](int value) { return task_.isTyped[value]; }))
        if (!IsPointDecided(curve.points[0])) KeepNear(At(~curve.points[0]), dear_);
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i)
    if (!IsPointDecided(i)) KeepNear(At(~i), dear_);
}
