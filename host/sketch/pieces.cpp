// What turns together, as a piece that keeps its form.
#include <algorithm>

#include "host/sketch/outline.h"

using Value = QORPlan::Value;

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
// something else. Where that is pinned to it, like the other blade of scissors, any edge is a side.
bool QOROutline::IsHinged(const std::vector<int>& ring) const {
  const auto turnsAll = [&](int edge, const Value& value) {
    const int other = value.GetOther(edge);
    return value.kind == Value::Angle && plan_.curves[other].ring != plan_.curves[edge].ring &&
           (IsAxis(ways_[edge]) || ArePinned(edge, other));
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

bool QOROutline::ArePinned(int edge, int other) const {
  const int ring = plan_.curves[edge].ring, otherRing = plan_.curves[other].ring;
  if (ring < 0 || otherRing < 0 || ring == otherRing) return false;
  const auto isIn = [this](const QORMathPoint2D& place, int each) { return plan_.IsInside(place, plan_.rings[each]); };
  const auto reachesBeyond = [&](int each, int another) {  // unlike a pocket in its plate
    return std::ranges::any_of(plan_.rings[each],
                               [&](int side) { return !isIn(plan_.PlaceOf(plan_.curves[side]), another); });
  };
  if (!reachesBeyond(ring, otherRing) || !reachesBeyond(otherRing, ring)) return false;
  return std::ranges::any_of(plan_.curves, [&](const QORPlan::Curve& hole) {
    const QORMathPoint2D centre = plan_.PlaceOf(hole);
    return hole.kind == QORPlan::Curve::Circle && !hole.IsArc() && isIn(centre, ring) && isIn(centre, otherRing);
  });
}

bool QOROutline::IsOfPlank(int side) const {
  const QORMathVector2D span = plan_.SpanOf(plan_.curves[side]);
  return std::ranges::all_of(GetPiece(side), [&](int edge) {
    return std::ranges::all_of(plan_.curves[edge].GetEnds(), [&](int end) {
      const double aside = Cross(ways_[side], plan_.GetPlace(end) - plan_.PlaceOf(plan_.curves[side]));
      return Slender * std::abs(aside) < span.Norm() &&
             std::ranges::none_of(lines_, [&](int ground) { return plan_.StandsOn(end, ground); });
    });
  });
}

bool QOROutline::HaveTurnedWhole() const {
  const auto getTurn = [this](int edge) {  // (1, 0): as drawn
    const auto [start, end] = plan_.curves[edge].GetEnds();
    const QORMathVector2D drawn = plan_.GetDrawn(end) - plan_.GetDrawn(start),
                          now = plan_.GetPlace(end) - plan_.GetPlace(start);
    return 1 / drawn.SquareNorm() * QORMathVector2D(drawn * now, Cross(drawn, now));
  };
  return std::ranges::all_of(plan_.rings, [&](const std::vector<int>& ring) {
    const QORMathVector2D turn = getTurn(ring[0]);
    return std::ranges::all_of(ring, [&](int edge) { return (getTurn(edge) - turn).Norm() < Near; });
  });
}

void QOROutline::ReleaseHinged() {
  for (std::size_t i = firstHinged_; i < pieces_.size(); ++i)
    for (const int edge : pieces_[i]) pieceOf_[edge] = 0;
  pieces_.resize(firstHinged_);
  riders_.resize(firstTurned_);
}
