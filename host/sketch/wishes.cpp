#include "host/sketch/wishes.h"

#include <algorithm>
#include <cmath>

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

// A line that begins on another one and ends freely, like those between parking bays. The leg of a trestle gets as long
// as the rail on it needs.
bool StandsOnLine(const QORPlan& plan, int line) {
  const Curve& curve = plan.curves[line];
  const auto isFoot = [&plan](int end) { return plan.IsOnCurve(end) && plan.CountEdges(end) == 1; };
  const auto isFree = [&plan](int end) { return plan.IsFreeEnd(end); };
  return curve.kind == Curve::Line && curve.element && std::ranges::any_of(curve.points, isFoot) &&
         std::ranges::any_of(curve.points, isFree) && !std::ranges::count(plan.curves, line, &Curve::carrier);
}

}  // namespace

bool QORTask::MayTurn(const QORPlan& plan, const QOROutline& outline, int line) const {
  const auto isFixed = [&](int other) { return !plan.curves[other].element; };
  const auto hasAngle = [&](int side, const auto& turnsFrom) {
    return plan.HasValue(
        side, [&](const Value& value) { return value.IsTyped(Value::Angle) && turnsFrom(value.GetOther(side)); });
  };
  const auto turnsAlone = [&](int face) {
    return IsLoose(face) ||
           hasAngle(face, [&](int other) { return firmness[other] >= firmness[face] || isFixed(other); });
  };
  const auto turnsAll = [&](int side) {
    return (hasAngle(side, isFixed) && outline.IsOfPlank(side)) ||
           hasAngle(side, [&](int other) { return outline.ArePinned(side, other); });
  };
  return std::ranges::any_of(outline.ListFaces(line), turnsAlone) ||
         std::ranges::any_of(outline.GetPiece(line), turnsAll);
}

QORWishes::QORWishes(const QORPlan& plan, const QOROutline& outline, const QORTask& task, QORLinearPass& pass,
                     double motion)
    : plan_(plan),
      outline_(outline),
      task_(task),
      pass_(pass),
      hasOnlyRadii_(std::ranges::all_of(plan.GetTyped(), &Value::IsRadius)),
      isFirm_(plan.IsAnyTyped(Value::Radius)),
      motion_(motion),
      dear_{Free.leastSlope, isFirm_ ? HUGE_VAL : task.patience * motion} {}

// Those that others move anyway come last.
std::vector<const Value*> QORWishes::ListTyped() const {
  std::vector<const Value*> typed;
  for (const Value& value : plan_.GetTyped()) typed.push_back(&value);
  std::ranges::stable_partition(typed, [this](const Value* value) { return !IsMovedByOther(*value); });
  return typed;
}

void QORWishes::Grant() {
  const bool doesAnyStay = task_.staying != QORTask::Nobody;
  KeepForms();
  KeepNeighbours(doesAnyStay);
  firmCount_ = GetCount();
  if (!doesAnyStay) return;
  KeepRibs();
  KeepRungs();
  KeepThoseWhoStay();
  firmCount_ = GetCount();
  RestBentCurves();
  Spread();
  KeepRest();
  if (isFirm_) firmCount_ = GetCount();
}

void QORWishes::KeepForms() {
  const auto hasAxis = [](const Value& value) { return !value.axes.empty(); };
  if (plan_.IsAnyTyped(Value::Angle) && std::ranges::any_of(plan_.GetTyped(), hasAxis)) {
    KeepSquare();
    KeepAboutAxes();  // before half of a part could turn as a whole
  }
  TurnOutlines();
  KeepPolygons();
  KeepDiamonds();
  KeepHingeSigns();
  KeepSquare();
  KeepArches(true);
  KeepHalfArches();
  KeepSizes();
  KeepChords();
  KeepScallops();
  KeepVaults();
  KeepArches(false);
  KeepSpared();
}

void QORWishes::KeepNeighbours(bool doesAnyStay) {
  KeepStanding();
  if (doesAnyStay) KeepWays();
  KeepCoves();
  if (doesAnyStay) KeepBesideChamfers();
  KeepRibsBelowWalls();
  if (doesAnyStay) KeepRims();
  if (outline_.HasTypedSocket()) KeepRows();  // the edges that it leans on
  KeepWalls();
  KeepRails();
  KeepRows();
}

void QORWishes::KeepThoseWhoStay() {
  RestOpposite();
  for (const Value* value : ListTyped()) {
    KeepStaying(*value);
    KeepMeasuredRows(*value);
  }
  for (const auto& slopes : slopesBetween_) KeepAll(slopes, dear_);
  KeepRebates();
  RestAboutAxes();
  if (task_.keepsSlopes) KeepSlopes();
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
  if (wish.like >= 0) return plan_.Get(wish.radius) + wish.share * plan_.Get(wish.like) - wish.drawn;
  if (wish.radius >= 0) return plan_.Get(wish.radius) - wish.drawn;
  const QORNumbers sum = GetSum(wish.sum);
  if (wish.line >= 0) {
    const QORNumbers span = plan_.GetSpan(plan_.curves[wish.line]);
    return Cross(span, sum) / Norm(span) - wish.drawn;
  }
  return (wish.way.SquareNorm() == 0 ? Norm(sum) : sum * wish.way) - wish.drawn;
}

int QORWishes::GetCorner(int point) const {
  const int node = outline_.GetNodeOf(point);
  return outline_.IsRound(node) ? node : ~point;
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

bool QORWishes::KeepAll(std::span<const Wish> wishes, Limits limits) {
  std::vector<QORNumber> misses;
  for (const Wish& wish : wishes) misses.push_back(GetMiss(wish));
  std::vector<QORLinearPass::Result> results(misses.size());
  if (!pass_.Take(misses, limits, results.data())) return false;
  for (std::size_t i = 0; i < wishes.size(); ++i)
    if (results[i] == QORLinearPass::Taken) granted_.push_back(wishes[i]);
  return true;
}

bool QORWishes::KeepAll(std::span<const Sum> sums, Limits limits) {
  std::vector<Wish> wishes;
  for (const Sum& sum : sums) {
    const QORMathVector2D drawn = GetSum(sum).GetValue();
    wishes.insert(wishes.end(), {{sum, {1, 0}, drawn.x}, {sum, {0, 1}, drawn.y}});
  }
  return KeepAll(wishes, limits);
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

QORWishes::Wish QORWishes::Stay(const Sum& sum, const QORMathVector2D& way) const {
  return {sum, way, GetSum(sum).GetValue() * way};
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

void QORWishes::KeepLength(int edge, Limits limits) {
  const auto [start, end] = plan_.curves[edge].GetEnds();
  KeepLength(~start, ~end, limits);
}

// ------------------------------------------------------------------------------------------- What is never given up

// Sizes that nobody typed: of lines that are joined to nothing, or stand on one, of circles, and of what rides on a
// bar.
void QORWishes::KeepSizes() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if ((plan_.IsAlone(plan_.curves[i]) || StandsOnLine(plan_, i)) && !IsTypedAcross(plan_.curves[i]) &&
        !outline_.IsRung(i))
      KeepLength(i, Free);
  KeepSwung();
  KeepCircles();
  KeepRings();
  if (task_.staying != QORTask::Nobody) KeepCentred();
  if (!plan_.IsAnyTyped(Value::Angle)) KeepAboutAxes();  // behind the right angles of what lies askew
  // Before the bends, which would stay as thick as they are.
  widened_ = WidenPipes();
  KeepBends();
  KeepHalves();
  KeepAlikeBends();
  // Of arcs about one centre, a new distance changes those in the face where it ends.
  for (const Value& value : plan_.GetTyped())
    if (value.kind == Value::Distance) {
      const Curve& first = plan_.curves[value.curves[GetStaying(value)]];
      for (const int point : first.points)
        for (const int curve : plan_.points[point].curves)
          for (const int edge : plan_.ListOutline(curve, QORPlan::Smooth)) KeepRadius(edge);
    }
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) KeepRadius(i);
  for (const auto& [node, start, end] : outline_.GetRiders()) {
    const QORMathVector2D bar = GetSum(Between(start, end)).GetValue(),
                          offset = GetSum(Between(start, node)).GetValue();
    const double along = offset * bar / bar.SquareNorm(), left = Cross(bar, offset) / bar.SquareNorm();
    KeepBoth({{{node, 1}, {end, -along, -left}, {start, along - 1, left}}}, Free);
  }
}

// By another angle, neither a branch nor a wall that ends squarely gets another length, whatever hangs on its end: a
// cable has its plug there. But a wall goes by the length that its other side was given. Nor do the lines between
// parking bays get another one. The slope of a bank keeps its height.
void QORWishes::KeepSwung() {
  for (const Value& value : plan_.GetTyped()) {
    if (value.kind != Value::Angle) continue;
    const auto& [first, second] = value.curves;
    for (const int line : plan_.ListBays(value, GetStaying(value))) {
      for (const int next : plan_.ListNext(line))
        for (const int end : plan_.curves[next].points) KeepAcross(line, Between(~plan_.curves[line].points[0], ~end));
      KeepLength(line, Free);
    }
    const int staying = GetStaying(value), slope = value.curves[1 - staying];
    if (plan_.IsBank(slope) && !outline_.HasLength(slope, false)) {
      const auto [foot, top] = plan_.curves[slope].GetEnds();
      Keep(Stay(Between(~foot, ~top), Turned(outline_.GetWay(value.curves[staying]))), Free);
    }
    for (const auto& [line, other] : {std::pair(first, second), std::pair(second, first)})
      if (plan_.BranchesOff(line, other) ||
          (outline_.IsOfWall(line, 1) && !outline_.IsWallEnd(other, line) && !IsOppositeMeasured(line)))
        KeepLength(line, Free);
  }
}

// Whether another face of its wall has a length, and so leads this one. It may be given beyond a centre line.
bool QORWishes::IsOppositeMeasured(int face) const {
  const auto isLike = [this](int line, int other) {
    return line == other || std::ranges::any_of(aboutAxes_, [&](const auto& about) {
             return plan_.AreCurvesAlike(line, other, about.second);
           });
  };
  const auto hasLength = [&](int line) {
    return std::ranges::any_of(outline_.GetLines(),
                               [&](int other) { return outline_.HasLength(other, false) && isLike(line, other); });
  };
  return !hasLength(face) && std::ranges::any_of(outline_.ListFaces(face), hasLength);
}

// Also where one curve of a track goes over into the next.
void QORWishes::KeepSlopes() {
  for (const int line : outline_.GetLines()) KeepWay(line, dear_);
  for (const auto& [arc, other, joint] : outline_.GetTangents())
    if (outline_.IsOpen(arc)) KeepWay(~plan_.curves[arc].points[0], ~joint, dear_);
}

// From end to end, be it only how wide or high the line is.
bool QORWishes::IsTypedAcross(const Curve& line) const {
  const auto isItsEnd = [&](int curve) {
    const Curve& place = plan_.curves[curve];
    return place.kind == Curve::Place && std::ranges::find(line.points, place.points[0]) != line.points.end();
  };
  return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
    return value.kind == Value::Distance && std::ranges::all_of(value.curves, isItsEnd);
  });
}

bool QORWishes::MayBend(int curve) const {
  return (task_.bendsArches && outline_.IsArch(curve)) || outline_.MayBend(curve, task_.bending);
}

void QORWishes::KeepRadius(int curve) {
  if (MayBend(curve)) return;
  if (const int radius = plan_.curves[curve].radius; radius >= 0 && !outline_.IsBesideTypedEnd(curve))
    Keep({{}, {}, plan_.unknowns[radius].now, radius}, Free);
}

// A pipe stays as thick as it is when its rows get farther apart, and its rows stay where they are when it gets
// thicker. A strap or track is as thick in its other bends too, unless nothing but a new centre leaves them room.
void QORWishes::KeepBends() {
  for (const double share : {-1, 1})  // of several tracks, all their distances come first
    for (const auto& [first, second, legs] : outline_.GetBends()) {
      const Curve &one = plan_.curves[first], &other = plan_.curves[second];
      const bool isHalfTurn = std::abs(plan_.GetTurn(one) - QORPI) < Exact;
      if (!isHalfTurn && (share > 0 || task_.staying == QORTask::Nobody)) continue;
      KeepBoth(Between(~one.points[0], ~other.points[0]), Free);
      Wish wish = {{}, {}, 0, one.radius, other.radius, -1, share};
      wish.drawn = GetMiss(wish).GetValue();
      Keep(wish, Free);
    }
}

// A radius that is given for one bend of a pipe counts for all that have the same one.
void QORWishes::KeepAlikeBends() {
  std::vector<int> given;
  for (const Value& value : plan_.values)
    if (value.IsRadius() && value.state == Value::Kept) given.push_back(value.curves[0]);
  for (const QOROutline::Bend& bend : outline_.GetBends())
    for (const int arc : {bend.first, bend.second})
      if (std::ranges::any_of(given, [&](int other) {
            return plan_.curves[other].ring == plan_.curves[arc].ring &&
                   std::abs(plan_.GetDrawnRadius(other) - plan_.GetDrawnRadius(arc)) < Exact;
          }))
        KeepRadius(arc);
}

bool QORWishes::IsHalf(int curve) const {
  return plan_.curves[curve].IsArc() && std::abs(plan_.GetTurn(plan_.curves[curve]) - QORPI) < Exact;
}

bool QORWishes::IsTypedHalf(int curve) const {
  const auto touches = [curve](const QOROutline::Tangent& each) { return each.arc == curve || each.other == curve; };
  return plan_.HasTyped(curve, Value::Radius) && IsHalf(curve) && std::ranges::none_of(outline_.GetTangents(), touches);
}

// It stays one, like the end of a handle that gets wider towards it.
void QORWishes::KeepHalves() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (!IsTypedHalf(i)) continue;
    const std::vector<int>& points = plan_.curves[i].points;
    KeepWay(~points[1], ~points[2], Free);
    KeepBoth({{{~points[0], -2}, {~points[1], 1}, {~points[2], 1}}}, Free);
  }
}

// Their joints rest where they can, then the sharpest keep their radii: a flat one changes that by metres and looks the
// same.
void QORWishes::RestBentCurves() {
  if (task_.bending == QORBending::Nothing) return;
  const auto getRadius = [this](int arc) { return plan_.GetRadius(arc); };
  std::vector<int> arcs;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (MayBend(i)) arcs.push_back(i);
  std::ranges::stable_sort(arcs, {}, getRadius);
  const Limits near = {Free.leastSlope, task_.patience * motion_};
  for (const int arc : arcs)
    for (const int end : plan_.curves[arc].GetEnds()) KeepNear(At(~end), near);
  for (const int arc : arcs) Keep({{}, {}, getRadius(arc), plan_.curves[arc].radius}, near);
}

// They get as long as the edges at their ends leave room for, and these don't turn for that.
void QORWishes::KeepRungs() {
  for (const auto& [line, sides] : outline_.GetRungs())
    for (const int k : {0, 1})
      for (const int side : sides[k]) KeepWay(side, dear_);
  for (const auto& [line, sides] : outline_.GetRungs())
    for (const int k : {0, 1})
      for (const int side : sides[k])
        KeepAcross(side, Between(~plan_.curves[side].points[0], ~plan_.curves[line].points[k]));
}

// Their tops stay level: they rather get another radius. Only where none fits the heights on both sides, they tilt. So
// they do where the line below them gets another angle: else the sill would lean for that.
void QORWishes::KeepHalfArches() {
  if (task_.tiltsHalfArches) return;
  for (const auto& [arc, feet] : outline_.GetHalfArches())
    if (!plan_.HasTyped(feet[0], Value::Angle))
      KeepAcross(feet[0], Between(~plan_.curves[feet[0]].points[0], ~plan_.curves[arc].points[0]));
}

// They turn by the same angle as before, and a sector stays about its corner. A new radius leaves the lines on which
// they end, the longest first: like the face of a moulding.
void QORWishes::KeepCoves() {
  for (const auto& [arc, feet] : outline_.GetCoves()) {
    const int centre = plan_.curves[arc].points[0];
    for (const int line : feet)
      for (const int corner : plan_.curves[line].points)
        if (plan_.GetPlace(corner).DistanceTo(plan_.GetPlace(centre)) < Exact)
          KeepBoth(Between(~centre, ~corner), Free);
    std::vector<Wish> ways;
    for (const int end : plan_.curves[arc].GetEnds()) {
      const Sum across = Between(~centre, ~end);
      ways.push_back({across, Turned(Unit(GetSum(across).GetValue()))});
    }
    KeepAll(ways, Free);
  }
  if (!hasOnlyRadii_) return;
  for (const int line : outline_.GetLines())
    if (std::ranges::any_of(outline_.GetCoves(),
                            [line](const auto& cove) { return std::ranges::count(cove.feet, line); }))
      KeepPlace(line, Free);
}

// What an angle ties to the line on which it stands stays there, also when that moves.
void QORWishes::KeepStanding() {
  for (const Value& value : plan_.values) {
    if (value.kind != Value::Angle || value.state != Value::Kept) continue;
    for (const int side : {0, 1}) {
      const int ground = value.curves[side];
      for (const int end : plan_.curves[value.curves[1 - side]].points)
        if (plan_.StandsOn(end, ground)) KeepAcross(ground, Between(~plan_.curves[ground].points[0], ~end));
    }
  }
}

// A line goes along as it is, and the one beside it turns; only a chamfer may turn itself.
void QORWishes::KeepSpared() {
  for (const int curve : task_.spared) {
    KeepLength(curve, Free);
    if (task_.staying == QORTask::Nobody || plan_.curves[curve].kind != Curve::Line) continue;
    const auto isMoved = [&](const Value& value) {
      return value.kind == Value::Distance && value.curves[1 - GetStaying(value)] == curve;
    };
    if (std::ranges::none_of(plan_.GetTyped(), isMoved)) KeepPlace(curve, Free);
    if (!outline_.IsChamfer(curve)) KeepWay(curve, Free);
  }
}

void QORWishes::KeepWays() {
  for (const Value& value : plan_.GetTyped())
    if (value.kind == Value::Angle) KeepWay(value.curves[GetStaying(value)], Free);
  // Both ends of a lever stay on their centre line, and its sides turn, unless something else says how they lie.
  for (const auto& [first, second, sides] : outline_.GetLevers())
    if (std::ranges::none_of(sides, [this](int side) { return HasWay(side); }))
      KeepWay(~plan_.curves[first].points[0], ~plan_.curves[second].points[0], Free);
}

QORNumber QORWishes::GetTurn(int line) const { return Cross(outline_.GetWay(line), plan_.GetSpan(plan_.curves[line])); }

bool QORWishes::HasWay(int curve) { return plan_.curves[curve].kind == Curve::Line && pass_.IsDecided(GetTurn(curve)); }

// Beside a level line, for one.
bool QORWishes::HasToTurn(int line) { return HasWay(line) && std::abs(pass_.GetRest(GetTurn(line))) > Exact; }

int QORWishes::GetStaying(const Value& value) const {
  return task_.staying == QORTask::Other ? 1 - value.staying : value.staying;
}

// The points that go along with a curve when it moves that way, as far as distances keep them together.
std::vector<bool> QORWishes::MarkTied(int curve, const QORMathVector2D& way) const {
  const auto isAcross = [&way](const QORMathVector2D& other) { return std::abs(other * way) < Near; };
  std::vector<bool> isTied(plan_.points.size());
  std::vector<int> tied;
  const auto add = [&](int index) {
    const Curve& added = plan_.curves[index];
    for (const int point : std::span(added.points).first(added.kind == Curve::Line ? 2 : 1))
      if (!isTied[point]) {
        isTied[point] = true;
        tied.push_back(point);
      }
  };
  add(curve);
  for (std::size_t i = 0; i < tied.size(); ++i)
    for (const int index : plan_.points[tied[i]].curves) {
      const Curve& other = plan_.curves[index];
      if (other.kind == Curve::Line ? !isAcross(outline_.GetWay(index)) : other.points[0] != tied[i]) continue;
      add(index);
      for (const int size : other.values) {
        const Value& distance = plan_.values[size];
        if (distance.state == Value::Kept && distance.kind == Value::Distance && !isAcross(distance.way))
          for (const int end : distance.curves) add(end);
      }
    }
  return isTied;
}

// Of several distances in a row, like the gaps between drawers, only the first one has something that can stay: the
// others count from what that one moves.
bool QORWishes::IsMovedByOther(const Value& value) const {
  if (value.kind != Value::Distance) return false;
  const std::vector<bool> isTied = MarkTied(value.curves[GetStaying(value)], value.way);
  return std::ranges::any_of(plan_.GetTyped(), [&](const Value& other) {
    if (other.kind != Value::Distance || std::abs(other.way * value.way) < Near) return false;
    const int staying = GetStaying(other);
    const auto isIn = [&](int curve) { return isTied[plan_.curves[curve].points[0]]; };
    return isIn(other.curves[1 - staying]) && !isIn(other.curves[staying]);
  });
}

// What is measured from another outline, like the side of a gate from its wall. That would have to go along with it.
void QORWishes::KeepMeasured(int edge) {
  const std::vector<bool> isOwn = plan_.MarkOutline(edge);
  for (const Value& value : plan_.values) {
    if (value.state != Value::Kept || value.kind != Value::Distance) continue;
    const auto& [first, second] = value.curves;
    const int point = plan_.curves[second].points[0];
    if (!isOwn[point] || isOwn[plan_.curves[first].points[0]]) continue;
    if (const auto gap = plan_.FindGap(value)) KeepPlace(point, gap->way, Free);
  }
}

void QORWishes::KeepStaying(const Value& value) {
  if (value.kind == Value::Angle && std::ranges::all_of(value.curves, [this](int line) { return HasToTurn(line); }))
    return;
  const int staying = GetStaying(value);
  int index = value.curves[value.IsRadius() ? 0 : staying];
  if (value.kind == Value::Angle && HasToTurn(index)) index = value.curves[1 - staying];
  const Curve& first = plan_.curves[index];
  const std::vector<int> ends(first.points.begin(), first.points.begin() + (first.kind == Curve::Line ? 2 : 1));
  const bool isEdge = value.kind != Value::Radius && first.kind == Curve::Line &&
                      std::ranges::none_of(ends, [this](int end) { return outline_.IsOutside(end); });
  if (isEdge) {
    KeepWay(index, Free);  // what else is typed may still move its ends along it
    KeepPlace(index, Free);
  } else if (value.kind != Value::Angle && first.kind != Curve::Place && !outline_.IsCorner(index)) {
    KeepMeasured(index);  // else a round end grows about its centre
  }
  const int turning = value.GetOther(index);
  const bool mayFold = value.kind == Value::Angle && isEdge && !plan_.BranchesOff(turning, index);
  if (value.kind != Value::Distance || !isEdge)
    for (const int end : ends) {
      const int node = outline_.GetNodeOf(mayFold ? FindPivotOf(turning, end) : end);
      if (node < 0) continue;
      const bool isLength = plan_.IsBetweenPoints(value);
      const Sum place = At(isLength && outline_.IsRound(node) ? ~end : node);  // a length begins beside a corner
      // Where a slanting edge leads it away, the other end stays instead.
      if (isLength && !KeepBoth(place, Free)) KeepBoth(At(~plan_.curves[value.curves[1 - staying]].points[0]), Free);
      KeepNear(place, Free);
    }
  if (plan_.IsBetweenPoints(value)) KeepBesideEnd(value, first.points[0]);
  if (value.kind == Value::Radius) return;
  for (const int point : plan_.ListStanding(value, staying)) {
    KeepPlace(point, Turned(outline_.GetWay(index)), Free);  // it may slide along the line, but not off it
    KeepNear(At(~point), Free);
  }
  KeepTouching(value, value.curves[1 - staying], plan_.ListStanding(value, 1 - staying));
  for (const int i : {1, 0}) KeepPivot(value, plan_.curves[value.curves[i]], plan_.curves[value.curves[1 - i]]);
}

// A line that moves takes along what only touches it: on the floor of a closed outline anything, like the core of a
// dam, else what is joined to it elsewhere, like the post of a frame.
void QORWishes::KeepTouching(const Value& distance, int moving, const std::vector<int>& touching) {
  if (touching.empty() || distance.kind != Value::Distance) return;
  const bool isFloor = plan_.curves[moving].ring >= 0;
  const std::vector<bool> isOwn = plan_.MarkOutline(moving);
  for (const int point : touching)
    if (isFloor || isOwn[point]) KeepAcross(moving, Between(~plan_.curves[moving].points[0], ~point));
}

// What is measured from the edge at the end that stays does so too, and so does a chamfer there: else all but its
// corner would move where the size of the plate is given.
void QORWishes::KeepBesideEnd(const Value& distance, int end) {
  const std::vector<int>& curves = plan_.points[end].curves;
  const auto edge = std::ranges::find(curves, Curve::Line, [this](int curve) { return plan_.curves[curve].kind; });
  if (edge != curves.end()) KeepMeasured(*edge);
  if (distance.axes.empty() && IsLength(distance))
    for (const int beside : curves)
      if (outline_.IsChamfer(beside))
        for (const int corner : plan_.curves[beside].points) KeepBoth(At(~corner), dear_);
  KeepStartOfTrack(end);
}

// Where a road begins, so do all its kerbs: each one brings the next.
void QORWishes::KeepStartOfTrack(int start) {
  std::vector<int> starts = {start};
  for (std::size_t i = 0; i < starts.size(); ++i)
    for (const QOROutline::Bend& bend : outline_.GetBends())
      for (const std::array<int, 2>& leg : bend.legs)
        for (const int side : {0, 1}) {
          if (std::ranges::count(plan_.curves[leg[side]].points, starts[i]) == 0) continue;
          for (const int end : plan_.curves[leg[1 - side]].points) {
            const QORMathVector2D between = plan_.GetPlace(end) - plan_.GetPlace(start);
            const bool isBeside = std::abs(between * outline_.GetWay(leg[side])) < QORGetDefaultTolerance().length;
            if (!isBeside || std::ranges::count(starts, end) > 0) continue;
            KeepNear(At(~end), Free);
            starts.push_back(end);
          }
        }
}

// About what an edge turns that is joined to this end of the other one. Its far end rests where a fold leads to it: in
// a corner of what is square, which would have to move. So does one that is measured across and upwards, as that of a
// prism: whatever it is measured from would have to go along. The flank of a dovetail, whose top has a length, slides
// along its shoulder. A post leans from the floor that it gets an angle to.
int QORWishes::FindPivotOf(int turning, int end) const {
  const auto countSquare = [this, turning](int point) {
    return std::ranges::count_if(plan_.points[point].curves, [this, turning](int i) {
      return i != turning && plan_.curves[i].kind == Curve::Line && !task_.IsLoose(i) &&
             outline_.IsAxis(outline_.GetWay(i));
    });
  };
  const std::vector<int>& ends = plan_.curves[turning].points;
  if (std::ranges::find(ends, end) == ends.end() || !task_.posts.empty()) return end;
  const int far = plan_.curves[turning].GetOtherEnd(end);
  const auto isMeasured = [this](int point) {
    std::size_t count = 0;
    for (const int i : plan_.points[point].curves)
      if (plan_.curves[i].kind == Curve::Place) count += plan_.curves[i].values.size();
    return count > 1;
  };
  const auto hasLength = [this, turning](int point) {
    return std::ranges::any_of(plan_.points[point].curves, [this, turning](int i) {
      return i != turning && plan_.curves[i].kind == Curve::Line && outline_.HasLength(i, false);
    });
  };
  const auto holdsFarEnd = [&](const auto& isHeld) { return isHeld(far) && !isHeld(end); };
  const bool isFold = countSquare(end) == 1 && countSquare(far) > 1;
  const bool isDovetail = holdsFarEnd(hasLength) && !plan_.IsBank(turning);
  return isFold || holdsFarEnd(isMeasured) || isDovetail ? far : end;
}

// Where it meets the other one: 0 at its start, 1 at its end.
double QORWishes::FindPivot(const Curve& moved, const Curve& other) const {
  const QORMathLine2D line(plan_.PlaceOf(moved), plan_.SpanOf(moved));
  double along = 0, unused = 0;
  const bool doMeet = line.Intersect({plan_.PlaceOf(other), plan_.SpanOf(other)}, along, unused) == 1;
  return doMeet ? std::clamp(along, 0.0, 1.0) : 0;
}

// A line that is joined to nothing turns about what it is measured from, else about the point where it meets the other
// one, or about its middle, and a spoke about its hub.
void QORWishes::KeepPivot(const Value& value, const Curve& moved, const Curve& other) {
  for (const auto& [line, arcs] : outline_.GetSpokes())
    if (value.kind == Value::Angle && &plan_.curves[line] == &moved)
      KeepNear(At(~plan_.curves[arcs[0]].points[0]), Free);
  const bool isAlone = plan_.IsAlone(moved);
  if (isAlone && value.kind == Value::Angle)
    for (const int size : moved.values)
      for (const int held : plan_.values[size].curves)
        if (const int point = plan_.curves[held].points[0]; plan_.curves[held].kind != Curve::Line) {
          KeepNear(At(~point), Free);
          KeepLength(~point, ~moved.points[0], Free);
        }
  if (plan_.FindCentreOfMarks(value)) return KeepMarks();
  if (!isAlone) return;
  const double along = value.kind == Value::Angle ? FindPivot(moved, other) : 0.5;
  KeepNear({{{~moved.points[0], 1 - along}, {~moved.points[1], along}}}, Free);
}

// Those of a dial turn about its centre, and so do those that are measured from them.
void QORWishes::KeepMarks() {
  for (const Value& value : plan_.values)
    if (const auto centre = plan_.FindCentreOfMarks(value))
      for (const int line : value.curves) {
        const Curve& mark = plan_.curves[line];
        if (!plan_.IsMark(line, value.GetOther(line), *centre)) continue;
        const double along = QORMathLine2D(plan_.PlaceOf(mark), plan_.SpanOf(mark)).Project(*centre);
        KeepNear({{{~mark.points[0], 1 - along}, {~mark.points[1], along}}}, Free);
        for (const int edge : plan_.ListOutline(line)) {  // the whole bucket
          if (edge != line) KeepAngle(line, edge);
          KeepLength(edge, Free);
        }
      }
}

// A chamfer is a corner too: a new length or angle leaves the edges beside it in their lines, and their far ends.
void QORWishes::KeepBesideChamfers() {
  const auto crossesAxis = [this](int side) {
    const std::vector<int>& ends = plan_.curves[side].points;
    return std::ranges::any_of(aboutAxes_,
                               [&](const auto& about) { return plan_.AreAlike(ends[0], ends[1], about.second); });
  };
  for (auto [line, sides] : outline_.GetChamfers()) {
    if (!outline_.HasLength(line, true) && !plan_.HasTyped(line, Value::Angle)) continue;
    KeepWay(line, Free);
    // The far end of a shaft's end face belongs to the other chamfer, which changes too: what can stay comes first.
    if (crossesAxis(sides[0])) std::swap(sides[0], sides[1]);
    const auto isAtChamfer = [&, ends = plan_.curves[line].points](int end) {  // also where their corner is round
      return std::ranges::any_of(ends,
                                 [&](int corner) { return outline_.GetNodeOf(corner) == outline_.GetNodeOf(end); });
    };
    for (const int side : sides) {
      KeepWay(side, Free);
      for (const int end : plan_.curves[side].points) {
        if (isAtChamfer(end) || KeepBoth(At(GetCorner(end)), Free)) continue;
        // It may be the end of another chamfer beside a centre line, which gets the same angle.
        if (!aboutAxes_.empty() && plan_.HasTyped(line, Value::Angle)) KeepPlace(side, Free);
        KeepNear(At(GetCorner(end)), Free);
      }
    }
  }
}
