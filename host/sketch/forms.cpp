// What curves are to those that they touch: spokes, coves, vaults, chamfers and regular outlines.
#include <algorithm>
#include <cmath>
#include <functional>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// Notes for each arc which curve it runs into smoothly at its start and at its end. The searches
// for coves, spokes, vaults and chamfers read these partners to see past round corners, so they
// need this to have run before.
void QOROutline::FindTangents() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc()) continue;
    for (const int end : {arc.points[1], arc.points[2]})
      for (const int other : plan_.points[end].curves) {
        if (!plan_.AreTangent(i, other, end)) continue;
        (end == arc.points[1] ? partners_[i].start : partners_[i].end) = other;
        // Two arcs that touch would be met from both. Arc 3 enters its contact with arc 7, and arc
        // 7 leaves it out, as 3 isn't greater than 7. A line is met from the arc alone, so it is
        // entered whatever its number.
        if (plan_.curves[other].kind == Curve::Line || other > i) tangents_.push_back({i, other, end});
      }
    const auto& [first, second] = partners_[i];
    if (first >= 0 && second >= 0 && plan_.curves[first].kind == Curve::Line &&
        plan_.curves[second].kind == Curve::Line)
      sides_.push_back({first, second, plan_.AreParallel(first, second)});
  }
}

// A foot is a line that runs along the radius at an end of the arc, so that the arc leaves it
// squarely.
void QOROutline::FindCoves() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc()) continue;
    // A round notch needn't stay half a circle when it gets deeper.
    const double most = plan_.HasTyped(i, QORPlan::Value::Distance) ? QORPI - Same : QORPI + Same;
    if (plan_.GetTurn(arc) > most) continue;
    Cove cove = {i, {}};
    for (const int end : arc.GetEnds())
      for (const int line : plan_.points[end].curves)
        if (IsLine(line) && (plan_.GetPlace(end) - plan_.PlaceOf(arc)).IsParallel(GetWay(line)))
          cove.feet.push_back(line);
    const std::size_t touching = (partners_[i].start >= 0) + (partners_[i].end >= 0);
    // One foot and no smooth contact make half an arch. A cove needs two in all, at least one of
    // them a foot: two feet, or one foot and one smooth contact.
    if (cove.feet.size() == 1 && touching == 0) halfArches_.push_back(cove);
    if (!cove.feet.empty() && cove.feet.size() + touching == 2) coves_.push_back(std::move(cove));
  }
}

void QOROutline::FindRungs() {
  rungs_ = plan_.ListRungs();
  // Rungs that have a length of their own are dropped before the marks are set, so that isRung_
  // agrees with the list.
  std::erase_if(rungs_, [this](const auto& rung) { return HasLength(rung.line, true) || HasLength(rung.line, false); });
  for (const QORPlan::Rung& rung : rungs_) isRung_[rung.line] = true;
}

void QOROutline::FindSpokes() {
  const auto findArc = [this](int line, int end) {  // beyond a round corner
    for (const int curve : plan_.points[end].curves) {
      if (!plan_.curves[curve].IsArc()) continue;
      const auto& [first, second] = partners_[curve];
      // If the line is one partner of this arc, the arc is a round corner, and the other partner
      // is what the line leads to. Otherwise the line meets the arc itself.
      const int arc = first == line ? second : second == line ? first : curve;
      if (arc >= 0 && plan_.curves[arc].IsArc()) return arc;
    }
    return -1;
  };
  for (const int line : lines_) {
    const std::vector<int>& ends = plan_.curves[line].points;
    const int first = findArc(line, ends[0]), second = findArc(line, ends[1]);
    if (first < 0 || second < 0 || first == second) continue;
    const QORMathPoint2D centre = plan_.PlaceOf(plan_.curves[first]);
    if (plan_.PlaceOf(plan_.curves[second]).DistanceTo(centre) > Near) continue;
    // Both arcs share a centre here. The cross product vanishes when the line points at that
    // centre, which makes it a spoke; a line that passes it by can only be the side of a gap.
    if (std::abs(Cross(ways_[line], centre - plan_.GetPlace(ends[0]))) < Near)
      spokes_.push_back({line, {first, second}});
    else if (std::abs(plan_.GetRadius(first) - plan_.GetRadius(second)) > Near)  // else it is a flat of a circle
      gapSides_.push_back({line, {first, second}});
  }
}

// An angle typed for any gap side in line with this one counts for it too.
bool QOROutline::TurnsPastCentre(int gapSide) const {
  return std::ranges::any_of(gapSides_, [&](const Spoke& side) {
    return plan_.HasTyped(side.line, Value::Angle) && plan_.AreInLine(side.line, gapSide);
  });
}

// An arc that runs over a round corner into a straight side at both ends, with its centre midway
// between the two sides. A side with a typed angle rules it out.
void QOROutline::FindVaults() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const auto findSide = [&](int corner) {
      if (corner < 0 || !plan_.curves[corner].IsArc()) return -1;
      const int side = partners_[corner].start == i ? partners_[corner].end : partners_[corner].start;
      return IsLine(side) ? side : -1;
    };
    const std::array<int, 2> sides = {findSide(partners_[i].start), findSide(partners_[i].end)};
    if (std::ranges::any_of(sides, [this](int side) { return side < 0 || plan_.HasTyped(side, Value::Angle); }))
      continue;
    std::array<QORMathVector2D, 2> ways;
    double distances[2];
    for (const int k : {0, 1}) {
      const QORMathVector2D across = Turned(ways_[sides[k]]);
      const double offset = (plan_.PlaceOf(plan_.curves[sides[k]]) - plan_.PlaceOf(plan_.curves[i])) * across;
      // The sign turns the normal so that it points from the centre to the side. With the centre
      // at 0 and upright walls at -5 and 5, the ways point left and right and both distances are
      // 5. Walls at -5 and 6 make no vault.
      ways[k] = std::copysign(1, offset) * across;
      distances[k] = std::abs(offset);
    }
    // A side that runs through the centre has no direction away from it, so a distance of nearly
    // zero is refused.
    if (distances[0] > Near && std::abs(distances[0] - distances[1]) < Near) vaults_.push_back({i, sides, ways});
  }
}

// The line that adjoins at this end, also across a round corner; negative if there is none, or if
// it isn't clear which.
int QOROutline::FindBeside(int line, int end) const {
  const bool isBranch = plan_.curves[line].ring < 0;
  int beside = -1;
  for (const int joined : plan_.points[end].curves) {
    const auto& [before, behind] = partners_[joined];  // of a round corner
    const int other = before == line ? behind : behind == line ? before : joined;
    if (other == line || !IsLine(other)) continue;
    // For a line outside of any ring, a second neighbour is one too many. In a ring, more of them
    // may meet there if they are parallel, and the last one found is returned.
    if (beside >= 0 && (isBranch || !plan_.AreParallel(beside, other))) return -1;  // no corner
    beside = other;
  }
  return beside;
}

// A chamfer slants between two neighbours that are square to each other. Between a level and an
// upright edge, a line at 45 degrees has a product of about 0.71 with both, while theirs is 0.
// Candidates are gathered first and sorted out afterwards, since that needs the whole list.
void QOROutline::FindChamfers() {
  const auto areJoined = [this](int edge, int other) {
    const std::vector<int>& ends = plan_.curves[edge].points;
    return std::ranges::find_first_of(ends, plan_.curves[other].points) != ends.end();
  };
  for (const int line : lines_) {
    const std::vector<int>& ends = plan_.curves[line].points;
    const int first = FindBeside(line, ends[0]), second = FindBeside(line, ends[1]);
    if (first < 0 || second < 0) continue;
    const auto findFarEnd = [this](int side, int corner) {  // also beyond the joint of a rafter
      return FindEndOfWay(side, std::ranges::max(plan_.curves[side].points, {}, [&](int end) {
                            return plan_.GetPlace(end).DistanceTo(plan_.GetPlace(corner));
                          }));
    };
    // The walls of a measured room aren't quite square, but neither are its corners round.
    const double outOfSquare = areJoined(line, first) && areJoined(line, second) ? OutOfSquare : Same;
    // The slant is tested against both neighbours, so a line that is square to either one drops
    // out. If the far ends of the neighbours coincide, the three lines close a triangle, and the
    // line is its long side instead of a cut corner.
    const bool isSlanting =
                   std::min(std::abs(ways_[line] * ways_[first]), std::abs(ways_[line] * ways_[second])) > OutOfSquare,
               isTriangle = findFarEnd(first, ends[0]) == findFarEnd(second, ends[1]);
    if (isSlanting && !isTriangle && std::abs(ways_[first] * ways_[second]) <= outOfSquare)
      chamfers_.push_back({line, {first, second}});
  }
  // Works on a copy of the list, because erase_if shifts the elements of the original while the
  // tests still search it.
  std::erase_if(chamfers_, [&, all = chamfers_](const Chamfer& front) {
    const auto isOther = [&](int line) { return std::ranges::count(all, line, &Chamfer::line) == 0; };
    if (std::ranges::any_of(plan_.ListInLine(front.line), isOther)) return true;  // a land between two ribs
    // With another angle, only the corner of a bay moves, unless its front has a length, as that of a dovetail has.
    const bool hasLength = HasLength(front.line, true) || HasLength(front.line, false);
    const auto leadsToWall = [&](int side) { return hasLength && LeadsToWallAlong(front.line, side); };
    const auto isCutOff = [&](int side) {
      return std::ranges::count(all, side, &Chamfer::line) > 0 || leadsToWall(side);
    };
    // Dropped if both sides lead to walls along a front that has a length, or if one side is cut
    // off and both are shorter than the front.
    return std::ranges::all_of(front.sides, leadsToWall) || IsFront(front, isCutOff);
  });
}

// As a bay steps out of a wall that lies like its front, and a groove goes into one that lies like its floor.
bool QOROutline::LeadsToWallAlong(int front, int side) const {
  const std::vector<int>& ends = plan_.curves[side].points;
  const bool startsAtFront = std::ranges::count(plan_.curves[front].points, ends[0]) > 0;
  // The bool serves as index. If the side begins at the front, this is 1 and picks its far end;
  // otherwise 0 picks its beginning.
  const int wall = FindBeside(side, ends[startsAtFront]);
  return wall >= 0 && std::abs(Cross(ways_[wall], ways_[front])) < OutOfSquare;
}

bool QOROutline::IsChamfer(int line) const { return std::ranges::count(chamfers_, line, &Chamfer::line) > 0; }

// With a front of 100, sides of 30 and 40 pass, while one of 100 fails, as each has to be shorter
// by more than Near.
bool QOROutline::IsFront(const Chamfer& chamfer, const std::function<bool(int)>& isCutOff) const {
  return std::ranges::any_of(chamfer.sides, isCutOff) && std::ranges::all_of(chamfer.sides, [&](int side) {
           return plan_.GetLength(side) < plan_.GetLength(chamfer.line) - Near;
         });
}

// Lines, or arcs that are as round as each other and no pieces of one circle.
bool QOROutline::AreAlikeSides(int first, int other) const {
  // Two arcs are compared by their drawn radii. A shared centre with the same radius means pieces
  // of one circle, which make no corner between them.
  const Curve &arc = plan_.curves[first], &next = plan_.curves[other];
  if (!arc.IsArc() || !next.IsArc()) return IsLine(first) && IsLine(other);
  return std::abs(plan_.GetDrawnRadius(first) - plan_.GetDrawnRadius(other)) < Near &&
         plan_.PlaceOf(arc).DistanceTo(plan_.PlaceOf(next)) > Near;
}

// From corner to corner, as other lines may meet there too, like the seams of a round tent.
std::optional<QOROutline::Polygon> QOROutline::FindPolygon(int first, int next) const {
  const auto [start, second] = plan_.curves[first].GetEnds();
  QORMathVector2D side = plan_.SpanOf(plan_.curves[first]);
  const QORMathVector2D beyond = plan_.GetPlace(plan_.curves[next].GetOtherEnd(second)) - plan_.GetPlace(second);
  // The angle has a sign, so outlines that run either way round are followed alike.
  const double angle = std::atan2(Cross(side, beyond), side * beyond);
  // A turn of 60 degrees gives 6 sides. One of 50 gives 7.2, rounded to 7, and the walk below then
  // fails, as the next corner isn't where a turn of 360/7 degrees would put it. Sides that lead
  // straight on give 0 and are refused.
  const int count = std::abs(angle) < Same ? 0 : static_cast<int>(std::lround(QOR2PI / std::abs(angle)));
  // Three or four lines are no polygon here, whereas two arcs are enough.
  const int fewest = IsLine(first) ? 5 : 2;
  if (count < fewest) return {};
  const double exact = std::copysign(QOR2PI / count, angle);
  Polygon polygon = {{start}, {first}, {std::cos(exact), std::sin(exact)}};
  auto& [corners, sides, turn] = polygon;
  while (static_cast<int>(sides.size()) < count) {
    const int corner = plan_.curves[sides.back()].GetOtherEnd(corners.back());
    // Each chord is computed from the one before by the exact turn, not read from the drawing. The
    // edge must end where this chord ends, so small errors of the drawn sides don't add up.
    side = turn.x * side + turn.y * Turned(side);
    const auto leadsOn = [&](int edge) {
      return plan_.curves[edge].IsEdge() && AreAlikeSides(first, edge) &&
             plan_.GetPlace(plan_.curves[edge].GetOtherEnd(corner)).DistanceTo(plan_.GetPlace(corner) + side) < Near;
    };
    const auto found = std::ranges::find_if(plan_.points[corner].curves, leadsOn);
    if (found == plan_.points[corner].curves.end()) return {};
    corners.push_back(corner);
    sides.push_back(*found);
  }
  // The last side has to come back to the first corner, or the outline stays open.
  if (plan_.curves[sides.back()].GetOtherEnd(corners.back()) != start) return {};
  return polygon;
}

// Tries each edge as a first side, going on from its second end. Once it belongs to a polygon
// found earlier, it isn't tried again, so a hexagon isn't listed six times.
void QOROutline::FindPolygons() {
  const auto isKnown = [this](int side) {
    return std::ranges::any_of(polygons_,
                               [side](const Polygon& each) { return std::ranges::count(each.sides, side) > 0; });
  };
  for (int first = 0; first < static_cast<int>(plan_.curves.size()); ++first) {
    if (!plan_.curves[first].IsEdge()) continue;
    for (const int next : plan_.points[plan_.curves[first].GetEnds()[1]].curves) {
      if (next == first || !plan_.curves[next].IsEdge() || !AreAlikeSides(first, next) || isKnown(first)) continue;
      if (const auto polygon = FindPolygon(first, next)) polygons_.push_back(*polygon);
    }
  }
  // The smallest first, by the chord of the first side; equal ones stay in the order in which they
  // were found.
  std::ranges::stable_sort(polygons_, {}, [this](const Polygon& polygon) {
    return plan_.SpanOf(plan_.curves[polygon.sides[0]]).SquareNorm();
  });
}

// Four lines in a ring whose opposite sides are parallel and whose diagonals are square to each
// other.
void QOROutline::FindDiamonds() {
  const auto isGiven = [this](int corner, int other) {
    return HasDistance(corner, other, false) || HasDistance(corner, other, true);
  };
  for (const std::vector<int>& ring : plan_.rings) {
    if (ring.size() != 4 || !std::ranges::all_of(ring, [this](int edge) { return IsLine(edge); })) continue;
    const Curve &side = plan_.curves[ring[0]], &opposite = plan_.curves[ring[2]];
    const auto [first, second] = side.GetEnds();
    auto [last, third] = opposite.GetEnds();
    // Makes the opposite side run the same way as the first, so that first, second, third and last
    // go round the ring. For (5,0), (0,3), (-5,0), (0,-3) the spans are (-5,3) and (5,-3), their
    // product is -34, and the swap makes (-5,0) the third corner.
    if (plan_.SpanOf(side) * plan_.SpanOf(opposite) < 0) std::swap(last, third);
    // The two diagonals: in that example (-10,0) and (0,-6), which differ in length and lie level
    // and upright, so no distances need to be given.
    const QORMathVector2D width = plan_.GetPlace(third) - plan_.GetPlace(first),
                          height = plan_.GetPlace(last) - plan_.GetPlace(second);
    const bool areParallel = (plan_.SpanOf(side) - (plan_.GetPlace(third) - plan_.GetPlace(last))).Norm() < Near;
    // A square tile that lies askew looks so, too, and so does a bent linkage.
    const bool isQuarry = std::abs(width.Norm() - height.Norm()) > Near && plan_.IsLevelOrUpright(width);
    if (areParallel && std::abs(Unit(width) * Unit(height)) < Same &&
        (isQuarry || (isGiven(first, third) && isGiven(second, last))))
      diamonds_.push_back({first, second, third, last});
  }
}

// Looks for a tip with exactly two lines, from which two steps on either side lead to corners that
// a line joins, with the tip midway between them.
void QOROutline::FindHingeSigns() {
  const auto listNext = [this](int corner) {  // over one line
    std::vector<int> next;
    for (const int line : plan_.points[corner].curves)
      if (IsLine(line)) next.push_back(plan_.curves[line].GetOtherEnd(corner));
    return next;
  };
  for (int tip = 0; tip < static_cast<int>(plan_.points.size()); ++tip) {
    const std::vector<int> starts = listNext(tip);
    if (starts.size() != 2) continue;
    const std::vector<int> others = listNext(starts[1]);
    for (const int corner : listNext(starts[0]))
      for (const int other : others) {
        const QORMathVector2D toCorner = plan_.GetPlace(corner) - plan_.GetPlace(tip),
                              toOther = plan_.GetPlace(other) - plan_.GetPlace(tip);
        // One of the two steps may lead back to the tip itself. Its distance of zero would pass as
        // a middle, so it is shut out first. Corners at (-4,0) and (4,0) from the tip add up to
        // zero and pass.
        if (toCorner.Norm() > Near && (toCorner + toOther).Norm() < Near &&
            std::ranges::count(listNext(corner), other) > 0)
          hingeSigns_.push_back({tip, {corner, other}});
      }
  }
}
