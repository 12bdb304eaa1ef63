// What an arc is: the corner of two lines, a round end that has a place of its own, or an edge that is bowed.
#include <algorithm>
#include <cmath>
#include <functional>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// Of all pieces of a circle together, between which bars or joints end on it.
void QOROutline::FindWholeTurns() {
  wholeTurns_.assign(plan_.curves.size(), 0);
  std::vector<bool> isKnown(plan_.curves.size());
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (isKnown[i] || !plan_.curves[i].IsArc()) continue;
    isKnown[i] = true;
    std::vector<int> pieces = {i};
    double turn = 0;
    for (std::size_t k = 0; k < pieces.size(); ++k) {
      const Curve& piece = plan_.curves[pieces[k]];
      turn += plan_.GetTurn(piece);
      for (const int end : piece.GetEnds())
        for (const int next : plan_.points[end].curves) {
          if (isKnown[next] || !plan_.AreOfOneCircle(i, next)) continue;
          isKnown[next] = true;
          pieces.push_back(next);
        }
    }
    for (const int piece : pieces) wholeTurns_[piece] = turn;
  }
}

// The corner of two such sides that run together by little, like those of a handle, would lie far away.
bool QOROutline::IsBetweenLikes(int arc) const {
  const auto& [first, second] = partners_[arc];
  return IsLine(first) && IsLine(second) && std::abs(plan_.GetLength(first) - plan_.GetLength(second)) < Near;
}

QOROutline::Role QOROutline::FindRole(int arc) const {
  const auto& [first, second] = partners_[arc];
  constexpr double Tapering = QORPI / 18;
  if (wholeTurns_[arc] > QORPI - (IsBetweenLikes(arc) ? Tapering : Same) || HasPlace(arc)) return End;
  const auto isHalf = [arc](const Arch& arch) {
    return arch.arcs.size() == 2 && std::ranges::count(arch.arcs, arc) > 0;
  };
  if (std::ranges::any_of(arches_, isHalf)) return Bow;
  if (first < 0 || second < 0) return IsBetweenCorners(arc) ? Bow : End;
  if (!IsLine(first) || !IsLine(second)) return Bow;
  return FindLeverEnd(arc) >= 0 ? End : Corner;
}

// It is no notch in an edge, but may stand on a single one, like a fanlight on its sill. One that touches the line
// beside it goes along with that as it is, but a new radius leaves its corner.
bool QOROutline::IsBetweenCorners(int arc) const {
  const Curve& curve = plan_.curves[arc];
  const QORMathVector2D chord = plan_.GetPlace(curve.points[2]) - plan_.GetPlace(curve.points[1]);
  const auto findBeside = [&](int end) {
    for (const int other : plan_.points[end].curves)
      if (other != arc && plan_.curves[other].points.size() > 1 && plan_.curves[other].kind != Curve::Mark)
        return other;
    return -1;
  };
  const int first = findBeside(curve.points[1]), second = findBeside(curve.points[2]);
  const auto isInLine = [&](int side) { return IsLine(side) && plan_.SpanOf(plan_.curves[side]).IsParallel(chord); };
  // A flat one, or one that touches another arc, only rests about its centre where another side gets a new radius.
  constexpr double Flat = QORPI / 6;
  const auto isSide = [this](const Value& value) {
    return value.IsRadius() && plan_.curves[value.curves[0]].IsArc() &&
           plan_.GetTurn(plan_.curves[value.curves[0]]) < QORPI - Flat;
  };
  const auto& [before, behind] = partners_[arc];
  const bool touches = std::ranges::any_of(plan_.GetTyped(), isSide)
                           ? before >= 0 || behind >= 0
                           : (IsLine(before) || IsLine(behind)) && plan_.GetTurn(curve) > Flat;
  const bool isNotch = first != second && isInLine(first) && isInLine(second);
  return first >= 0 && second >= 0 && !isNotch && !plan_.IsFixed(curve.points[0]) &&
         (!touches || plan_.HasTyped(arc, Value::Radius));
}

bool QOROutline::MayBend(int curve, QORBending allowed) const {
  const auto isPartner = [&](int other) {
    return other >= 0 && (allowed == QORBending::Ends || plan_.curves[other].IsArc());
  };
  return allowed != QORBending::Nothing && plan_.curves[curve].IsArc() &&
         (!IsCorner(curve) || HasLength(curve, true)) &&
         (isPartner(partners_[curve].start) || isPartner(partners_[curve].end));
}

bool QOROutline::IsTop(int curve) const {
  return plan_.curves[curve].IsArc() && partners_[curve].start < 0 && partners_[curve].end < 0;
}

bool QOROutline::IsArch(int curve) const {
  const auto& [first, second] = partners_[curve];
  const auto isOverWall = [this](int side) {
    return side >= 0 && plan_.curves[side].IsArc() && (IsLine(partners_[side].start) || IsLine(partners_[side].end));
  };
  const bool isCrown = isOverWall(first) && isOverWall(second);
  return plan_.curves[curve].IsArc() && (isCrown || IsTop(curve)) && !HasPlace(curve) &&
         plan_.GetTurn(plan_.curves[curve]) < QORPI - Same;
}

// The end of an arm, or the head of a lug, whose sides may turn: nothing is parallel or square to them. It goes farther
// round its hole than the corner of a plate would.
bool QOROutline::IsEye(int arc) const {
  if (arc < 0) return false;
  const auto mayTurn = [this](int side) {
    return IsLine(side) && !plan_.IsLevelOrUpright(plan_.curves[side]) &&
           std::ranges::count_if(lines_, [&](int line) { return AreAlike(ways_[line], ways_[side]); }) == 1;
  };
  const bool isHead = mayTurn(partners_[arc].start) && mayTurn(partners_[arc].end);
  return plan_.GetTurn(plan_.curves[arc]) > (isHead ? QORPI / 2 + OutOfSquare : QORPI - QORPI / 6) &&
         std::ranges::any_of(plan_.points[plan_.curves[arc].points[0]].curves,
                             [this](int other) { return plan_.curves[other].IsWholeCircle(); });
}

// Whether something else says where its centre is. A hole in a round corner goes along when that gets another radius,
// but those in the eyes of a lug or bell crank and in its hub stay. The tops of a frame and of its opening, one behind
// the other, only share it; the panes of a round window don't. Nor do both sides of a bent track have one that stays
// when either gets another radius, unless that of the other is given: the straights beside them do.
bool QOROutline::HasPlace(int arc) const {
  const auto leadsToArc = [arc](const Spoke& spoke) { return std::ranges::count(spoke.arcs, arc) > 0; };
  const auto turnsAboutCentre = [&](const Spoke& side) { return leadsToArc(side) && TurnsPastCentre(side.line); };
  if (std::ranges::any_of(spokes_, leadsToArc) || std::ranges::any_of(gapSides_, turnsAboutCentre) || isOfZone_[arc])
    return true;
  const auto& [first, second] = partners_[arc];
  const bool isBetweenLines = IsLine(first) && IsLine(second);
  const auto leadsToEye = [&](int side) { return IsEye(FindBeyond(arc, side)); };
  const bool keepsHole =
      !plan_.HasTyped(arc, Value::Radius) || IsEye(arc) || (isBetweenLines && leadsToEye(first) && leadsToEye(second));
  const auto isMeasured = [this](int curve) { return plan_.HasValue(curve, std::not_fn(&Value::IsRadius)); };
  const auto isBehind = [&](int curve) {
    const Curve& own = plan_.curves[arc];
    return std::abs(plan_.SpanOf(own).GetAngleTo(plan_.SpanOf(plan_.curves[curve]))) < plan_.GetTurn(own) / 2;
  };
  const auto isHeld = [this](int curve) {
    return plan_.HasValue(curve, [](const Value& value) { return value.IsRadius() && value.state == Value::Kept; });
  };
  const auto isOtherSide = [&](int curve) {
    const Curve &own = plan_.curves[arc], &other = plan_.curves[curve];
    const bool isBend = isBetweenLines && IsLine(partners_[curve].start) && IsLine(partners_[curve].end),
               isTyped = plan_.HasTyped(arc, Value::Radius) || plan_.HasTyped(curve, Value::Radius);
    return isBend && isTyped && !isHeld(arc) && !isHeld(curve) &&
           std::abs(plan_.GetTurn(own) - plan_.GetTurn(other)) < Same &&
           std::abs(plan_.SpanOf(own).GetAngleTo(plan_.SpanOf(other))) < Same;
  };
  return std::ranges::any_of(plan_.points[plan_.curves[arc].points[0]].curves, [&](int curve) {
    if (isMeasured(curve)) return true;
    const Curve& other = plan_.curves[curve];
    if (other.kind == Curve::Line) return !isBetweenLines;
    if (IsTop(arc) && IsTop(curve) && isBehind(curve)) return false;
    if (isOtherSide(curve)) return false;
    return curve != arc && other.kind == Curve::Circle && (other.IsArc() || !isBetweenLines || keepsHole);
  });
}

// A line that only leads to the centre of a plate's round corner, as from hole to hole, is no outline that a zone
// surrounds. A zone that has a width of its own keeps that, and what is in it makes room.
void QOROutline::FindZones() {
  std::vector<bool> isKnown(plan_.curves.size());
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    if (!plan_.curves[i].IsArc() || isKnown[i]) continue;
    const std::vector<int> outline = plan_.ListOutline(i);
    std::vector<int> arcs, sides;
    for (const int edge : outline) {
      if (!plan_.curves[edge].IsArc()) continue;
      isKnown[edge] = true;
      arcs.push_back(edge);
      for (const int side : {partners_[edge].start, partners_[edge].end})
        if (IsLine(side)) sides.push_back(side);
    }
    const auto isSide = [&sides](int line) { return std::ranges::count(sides, line) > 0; };
    const auto isWidth = [&](const Value& value) {
      return value.kind == Value::Distance && std::ranges::all_of(value.curves, isSide);
    };
    const auto isAboutCorner = [&](int arc) {
      return std::ranges::any_of(plan_.points[plan_.curves[arc].points[0]].curves, [&](int line) {
        const auto runsAlong = [&](int side) { return plan_.AreParallel(line, side); };
        return IsLine(line) && std::ranges::count(outline, line) == 0 && std::ranges::any_of(sides, runsAlong);
      });
    };
    const bool hasWidth = std::ranges::any_of(sides, [&](int side) { return plan_.HasValue(side, isWidth); });
    if (hasWidth || !std::ranges::all_of(arcs, isAboutCorner)) continue;
    for (const int arc : arcs) isOfZone_[arc] = true;
  }
}

// Lines that lead to the centres say by themselves which corners of a plate change together. A bend of a strip, whose
// both arcs share their centre, is no corner: one of them changes when the strip gets thicker.
bool QOROutline::IsCornerOfPlate(int arc) const {
  const auto& [first, second] = partners_[arc];
  if (!IsLine(first) || !IsLine(second) || plan_.GetTurn(plan_.curves[arc]) >= QORPI - Same) return false;
  const auto isOther = [&](int curve) { return curve != arc && plan_.curves[curve].IsEdge(); };
  const bool isCentreShared = std::ranges::any_of(plan_.points[plan_.curves[arc].points[0]].curves, isOther);
  return !isCentreShared && !IsEye(arc) && FindLeverEnd(arc) < 0;
}

void QOROutline::FindEqualCorners() {
  const auto isCorner = [this](int arc) { return roles_[arc] == End && (isOfZone_[arc] || IsCornerOfPlate(arc)); };
  for (const int line : lines_) {
    std::vector<int> corners;
    for (const int end : plan_.curves[line].points)
      for (const int arc : plan_.points[end].curves)
        if (partners_[arc].Has(line) && isCorner(arc)) corners.push_back(arc);
    if (corners.size() != 2 || std::abs(plan_.GetRadius(corners[0]) - plan_.GetRadius(corners[1])) > Near) continue;
    const auto isSide = [&](int side) {
      return std::ranges::any_of(corners, [&](int arc) { return partners_[arc].Has(side); });
    };
    const auto isOfSize = [&](const Value& value) {
      return plan_.IsBetweenPoints(value) ||
             (value.kind == Value::Distance && std::ranges::all_of(value.curves, isSide));
    };
    const bool areKept = !isOfZone_[corners[0]] && std::ranges::any_of(plan_.GetTyped(), isOfSize);
    equalCorners_.push_back({corners[0], corners[1], areKept});
  }
}

// The arc at the other end of a curve beside it; negative: none.
int QOROutline::FindBeyond(int arc, int side) const {
  for (const int end : plan_.curves[side].points)
    for (const int other : plan_.points[end].curves)
      if (other != arc && partners_[other].Has(side)) return other;
  return -1;
}

// The other arc that both curves beside it lead to, or one of those about one centre that other arms part; negative:
// none. The centre line of a bent slot is bent.
int QOROutline::FindLeverEnd(int arc) const {
  const auto& [first, second] = partners_[arc];
  if (first < 0 || second < 0) return -1;
  if (plan_.PlaceOf(plan_.curves[first]).DistanceTo(plan_.PlaceOf(plan_.curves[second])) < Near) return -1;
  const int far = FindBeyond(arc, first), otherFar = FindBeyond(arc, second);
  if (far < 0 || otherFar < 0) return -1;
  return plan_.curves[far].points[0] == plan_.curves[otherFar].points[0] ? far : -1;
}
