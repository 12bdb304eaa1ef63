// Pipes, sheets and tracks that are bent, or welded from straight pieces: as thick behind the bend as before it.
#include <algorithm>
#include <cmath>
#include <utility>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// By its own value, or because a line that it touches moves, other than towards the one beside it.
bool QOROutline::GetsOtherRadius(int arc, int beside) const {
  const auto moves = [&](int side) {
    return IsLine(side) && plan_.HasValue(side, [&](const Value& value) {
      return value.IsTyped(Value::Distance) && !partners_[beside].Has(value.GetOther(side));
    });
  };
  return plan_.HasTyped(arc, Value::Radius) || moves(partners_[arc].start) || moves(partners_[arc].end);
}

// Arcs about one centre, of which one gets another radius, and that go over into lines as far from each other, also at
// corners. One end may lie at a wall.
bool QOROutline::AreEdgesOfBroadLine(int arc, int other) const {
  const Curve &first = plan_.curves[arc], &second = plan_.curves[other];
  const double width = std::abs(plan_.GetDrawnRadius(arc) - plan_.GetDrawnRadius(other));
  if (width < Near || (!GetsOtherRadius(arc, other) && !GetsOtherRadius(other, arc))) return false;
  int lineCount = 0;
  for (const int end : {1, 2}) {
    const QORMathPoint2D place = plan_.GetPlace(first.points[end]);
    const QORMathVector2D across = plan_.GetPlace(second.points[end]) - place;
    const auto goesOn = [&](int line) {
      return IsLine(line) && std::abs(std::abs(Cross(ways_[line], across)) - width) < Near &&
             std::ranges::any_of(plan_.points[second.points[end]].curves, [&](int beside) {
               return beside != line && IsLine(beside) && ways_[beside].IsParallel(ways_[line]);
             });
    };
    if (std::ranges::any_of(plan_.points[first.points[end]].curves, goesOn))
      ++lineCount;
    else if (std::abs(across.Norm() - width) > Near)
      return false;
  }
  return lineCount > 0;
}

// Both go over into lines, from places side by side. A kerb may begin or end with its curve.
bool QOROutline::AreOfPipe(int arc, int other) const {
  const auto isBend = [this](int curve) {
    const auto& [start, end] = partners_[curve];
    return IsOpen(curve) ? start >= 0 || end >= 0 : IsLine(start) && IsLine(end);
  };
  const Curve &first = plan_.curves[arc], &second = plan_.curves[other];
  const QORMathPoint2D centre = plan_.PlaceOf(first);
  const auto areBeside = [&](int end) {
    const QORMathVector2D arm = plan_.GetPlace(first.points[end]) - centre;
    const double share = plan_.GetDrawnRadius(other) / plan_.GetDrawnRadius(arc);
    return plan_.GetPlace(second.points[end]).DistanceTo(centre + share * arm) < Near;
  };
  return isBend(arc) && isBend(other) && areBeside(1) && areBeside(2);
}

// By half a turn no pipe can be bent about less than its own thickness: that is a slot in a round end, which gets wider
// by itself. Nothing joins the kerbs of a road but the centre that they share, and one bend may follow the other. The
// line about a goal is as broad as before when it gets another radius.
void QOROutline::AddBend(int arc, int other) {
  const Curve &first = plan_.curves[arc], &second = plan_.curves[other];
  const auto [inside, outside] = std::minmax({plan_.GetDrawnRadius(arc), plan_.GetDrawnRadius(other)});
  const bool isSlot = std::abs(plan_.GetTurn(first) - QORPI) < Same && outside - inside > 2 * inside + Near;
  const bool areOfPipe = AreOfPipe(arc, other);
  if (isSlot || (!areOfPipe && !AreEdgesOfBroadLine(arc, other))) return;
  const bool areOfRoad = (IsOpen(arc) || IsOpen(other)) && first.points[0] == second.points[0];
  if (!areOfRoad && std::ranges::count(plan_.ListOutline(arc), other) == 0) return;  // asked last, as in a gear
  Bend bend = {arc, other, {}};
  const Partners &beside = partners_[arc], &others = partners_[other];
  for (const std::array leg : {std::array{beside.start, others.start}, std::array{beside.end, others.end}})
    if (areOfPipe && IsLine(leg[0]) && IsLine(leg[1])) bend.legs.push_back(leg);
  bends_.push_back(std::move(bend));
}

// But the arches over two lights and their window, which come to a point, only happen to have centres in common.
void QOROutline::FindBends() {
  std::vector<bool> isPointed(plan_.curves.size());
  for (const Arch& arch : arches_)
    for (const int arc : arch.arcs) isPointed[arc] = isPointed[arc] || arch.isPointed;
  std::vector<int> arcs;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (plan_.curves[i].IsArc() && !isPointed[i]) arcs.push_back(i);
  for (std::size_t i = 0; i < arcs.size(); ++i)
    for (std::size_t k = i + 1; k < arcs.size(); ++k)
      if (plan_.PlaceOf(plan_.curves[arcs[i]]).DistanceTo(plan_.PlaceOf(plan_.curves[arcs[k]])) <= Near)
        AddBend(arcs[i], arcs[k]);
}

// Also beyond a bend.
std::vector<int> QOROutline::ListBeyond(int line, int end) const {
  std::vector<int> beyond;
  for (const int next : plan_.points[end].curves)
    for (const int other : {next, partners_[next].start, partners_[next].end})
      if (IsLine(other) && !AreAlike(ways_[line], ways_[other])) beyond.push_back(other);
  return beyond;
}

QOROutline::Faces QOROutline::ListNextPieces(int first, int second) const {
  const auto listEnds = [&](int line) {  // one after the other along the first one
    std::vector<int> ends = plan_.curves[line].points;
    if ((plan_.GetPlace(ends[1]) - plan_.GetPlace(ends[0])) * ways_[first] < 0) std::swap(ends[0], ends[1]);
    return ends;
  };
  const std::vector<int> ends = listEnds(first), others = listEnds(second);
  Faces next;
  for (const int side : {0, 1})
    for (const int line : ListBeyond(first, ends[side]))
      for (const int other : ListBeyond(second, others[side]))
        if (plan_.AreParallel(line, other) && std::abs(GetThickness(line, other) - GetThickness(first, second)) < Near)
          next.push_back({line, other});
  return next;
}

bool QOROutline::IsSeam(int line) const {
  return std::ranges::all_of(plan_.curves[line].points, [this](int end) {
    return std::ranges::count_if(plan_.points[end].curves, [this](int edge) { return IsLine(edge); }) > 2;
  });
}

// Like a leg of a bent path, and unlike an arm of a chevron, which has a slanting edge at its end. The pieces of a bent
// pipe have seams there, from where they go on.
bool QOROutline::GoesOnAsThick(int first, int second) const {
  for (const int end : plan_.curves[first].points)
    for (const int across : ListBeyond(first, end))
      for (const int other : plan_.curves[second].points)
        if (std::ranges::count(plan_.curves[across].points, other) > 0 && !IsSeam(across)) return false;
  return !ListNextPieces(first, second).empty();
}

// Also where the length of an end tells it.
std::optional<std::array<int, 2>> QOROutline::FindFaces(const Value& width) const {
  if (width.kind != Value::Distance) return {};
  const auto& [first, second] = width.curves;
  if (plan_.IsBetweenLines(width)) return std::array{first, second};
  if (!plan_.IsBetweenPoints(width)) return {};
  const auto isMeasured = [&](int end) {
    const std::vector<int>& corners = plan_.curves[end].points;
    return std::ranges::count(corners, plan_.curves[first].points[0]) > 0 &&
           std::ranges::count(corners, plan_.curves[second].points[0]) > 0;
  };
  for (const Wall& wall : walls_)
    if (std::ranges::any_of(wall.ends, isMeasured)) return std::array{wall.first, wall.second};
  return {};
}

// Also where a piece of it goes straight on before the bend.
std::optional<double> QOROutline::FindPipe(const Value& width) const {
  const auto faces = FindFaces(width);
  if (!faces) return {};
  const auto [first, second] = *faces;
  for (const int face : plan_.ListFace(first))
    for (const int other : plan_.ListFace(second))
      if (GoesOnAsThick(face, other)) return GetThickness(first, second);
  return {};
}

// Walls that stand squarely, or nearly so as in a mould, have a thickness of their own.
QOROutline::Faces QOROutline::ListPieces(const Value& width) const {
  constexpr double LeastSlope = 0.15;
  if (walls_.empty() || !FindPipe(width)) return {};
  Faces pieces = {*FindFaces(width)};
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const auto [first, second] = pieces[i];
    for (const std::array<int, 2>& next : ListNextPieces(first, second))
      if (std::abs(ways_[first] * ways_[next[0]]) > LeastSlope && std::ranges::count(pieces, next) == 0)
        pieces.push_back(next);
  }
  return pieces;
}
