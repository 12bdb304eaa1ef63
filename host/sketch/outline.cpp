#include "host/sketch/outline.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

QOROutline::QOROutline(const QORPlan& plan, double leastSlenderness)
    : plan_(plan),
      leastSlenderness_(leastSlenderness),
      partners_(plan.curves.size()),
      roles_(plan.curves.size(), End),
      ways_(plan.curves.size()),
      isByChance_(plan.curves.size()),
      isOfZone_(plan.curves.size()),
      rebatesOf_(plan.curves.size()),
      beyondOpening_(plan.points.size(), -1),
      pieceOf_(plan.curves.size()),
      nodeOf_(plan.points.size(), -1) {
  FindTangents();
  FindWays();
  FindSpokes();
  FindCoves();
  FindVaults();
  FindWholeTurns();
  FindArches();
  FindChamfers();
  FindPolygons();
  FindDiamonds();
  FindHingeSigns();
  FindZones();
  for (int i = 0; i < static_cast<int>(plan.curves.size()); ++i) {
    if (!plan.curves[i].IsArc()) continue;
    roles_[i] = FindRole(i);
    const int other = FindLeverEnd(i);
    if (other >= 0 && other < i && roles_[i] == End && roles_[other] == End)
      levers_.push_back({other, i, {partners_[i].start, partners_[i].end}});
  }
  FindEqualCorners();
  FindAxes();
  FindAxesAtPoints();
  FindChance();
  FindRows();
  FindBends();
  FindWalls();
  FindOpenings();
  FindPieces();
  AddNodes();
  AddRiders();
}

void QOROutline::FindTangents() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc()) continue;
    for (const int end : {arc.points[1], arc.points[2]})
      for (const int other : plan_.points[end].curves) {
        if (!plan_.AreTangent(i, other, end)) continue;
        (end == arc.points[1] ? partners_[i].start : partners_[i].end) = other;
        if (plan_.curves[other].kind == Curve::Line || other > i) tangents_.push_back({i, other, end});
      }
    const auto& [first, second] = partners_[i];
    if (first >= 0 && second >= 0 && plan_.curves[first].kind == Curve::Line &&
        plan_.curves[second].kind == Curve::Line)
      sides_.push_back({first, second, plan_.AreParallel(first, second)});
  }
}

// The longest line of each direction gives it.
void QOROutline::FindWays() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (plan_.curves[i].kind == Curve::Line) lines_.push_back(i);
  std::ranges::stable_sort(lines_, std::greater(), [this](int line) {  // of equal ones the first
    return std::round(plan_.SpanOf(plan_.curves[line]).Norm() / Near);
  });
  // By their angles within a quarter turn. The axes come first.
  std::map<double, QORMathDirection2D> known = {{0, {1, 0}}, {QORPIBY2, {1, 0}}};
  for (const int line : lines_) {
    const QORMathDirection2D drawn = plan_.SpanOf(plan_.curves[line]);
    const double angle = std::fmod(std::atan2(drawn.y, drawn.x) + QOR2PI, QORPIBY2);
    auto same = known.lower_bound(angle - Same);
    if (same == known.end() || same->first > angle + Same) same = known.emplace(angle, drawn).first;
    const QORMathVector2D &way = same->second, left = Turned(way);
    const double along = drawn * way, across = drawn * left;
    ways_[line] = std::abs(along) > std::abs(across) ? std::copysign(1, along) * way : std::copysign(1, across) * left;
  }
}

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
    const int touching = (partners_[i].start >= 0) + (partners_[i].end >= 0);
    if (!cove.feet.empty() && cove.feet.size() + touching == 2) coves_.push_back(std::move(cove));
  }
}

void QOROutline::FindSpokes() {
  const auto findArc = [this](int line, int end) {  // beyond a round corner
    for (const int curve : plan_.points[end].curves) {
      if (!plan_.curves[curve].IsArc()) continue;
      const auto& [first, second] = partners_[curve];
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
    const auto getRadius = [this](int arc) { return plan_.unknowns[plan_.curves[arc].radius].now; };
    if (std::abs(Cross(ways_[line], centre - plan_.GetPlace(ends[0]))) < Near)
      spokes_.push_back({line, {first, second}});
    else if (std::abs(getRadius(first) - getRadius(second)) > Near)  // else it is a flat of a circle
      gapSides_.push_back({line, {first, second}});
  }
}

bool QOROutline::TurnsPastCentre(int gapSide) const {
  return std::ranges::any_of(gapSides_, [&](const Spoke& side) {
    return plan_.HasTyped(side.line, Value::Angle) && plan_.AreInLine(side.line, gapSide);
  });
}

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
      ways[k] = std::copysign(1, offset) * across;
      distances[k] = std::abs(offset);
    }
    if (distances[0] > Near && std::abs(distances[0] - distances[1]) < Near) vaults_.push_back({i, sides, ways});
  }
}

int QOROutline::FindBeside(int line, int end) const {
  const bool isBranch = plan_.curves[line].ring < 0;
  int beside = -1;
  for (const int joined : plan_.points[end].curves) {
    const auto& [before, behind] = partners_[joined];  // of a round corner
    const int other = before == line ? behind : behind == line ? before : joined;
    if (other == line || !IsLine(other)) continue;
    if (beside >= 0 && (isBranch || !plan_.AreParallel(beside, other))) return -1;  // no corner
    beside = other;
  }
  return beside;
}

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
    const bool isSlanting =
                   std::min(std::abs(ways_[line] * ways_[first]), std::abs(ways_[line] * ways_[second])) > OutOfSquare,
               isTriangle = findFarEnd(first, ends[0]) == findFarEnd(second, ends[1]);
    if (isSlanting && !isTriangle && std::abs(ways_[first] * ways_[second]) <= outOfSquare)
      chamfers_.push_back({line, {first, second}});
  }
  std::erase_if(chamfers_, [&, all = chamfers_](const Chamfer& front) {
    const auto isOther = [&](int line) { return std::ranges::count(all, line, &Chamfer::line) == 0; };
    if (std::ranges::any_of(plan_.ListInLine(front.line), isOther)) return true;  // a land between two ribs
    // With another angle, only the corner of a bay moves, unless its front has a length, as that of a dovetail has.
    const bool hasLength = HasLength(front.line, true) || HasLength(front.line, false);
    const auto leadsToWall = [&](int side) { return hasLength && LeadsToWallAlong(front.line, side); };
    const auto isCutOff = [&](int side) {
      return std::ranges::count(all, side, &Chamfer::line) > 0 || leadsToWall(side);
    };
    return std::ranges::all_of(front.sides, leadsToWall) || IsFront(front, isCutOff);
  });
}

// As a bay steps out of a wall that lies like its front, and a groove goes into one that lies like its floor.
bool QOROutline::LeadsToWallAlong(int front, int side) const {
  const std::vector<int>& ends = plan_.curves[side].points;
  const bool startsAtFront = std::ranges::count(plan_.curves[front].points, ends[0]) > 0;
  const int wall = FindBeside(side, ends[startsAtFront]);
  return wall >= 0 && std::abs(Cross(ways_[wall], ways_[front])) < OutOfSquare;
}

bool QOROutline::IsChamfer(int line) const { return std::ranges::count(chamfers_, line, &Chamfer::line) > 0; }

bool QOROutline::IsFront(const Chamfer& chamfer, const std::function<bool(int)>& isCutOff) const {
  const auto getLength = [this](int line) { return plan_.SpanOf(plan_.curves[line]).Norm(); };
  return std::ranges::any_of(chamfer.sides, isCutOff) &&
         std::ranges::all_of(chamfer.sides, [&](int side) { return getLength(side) < getLength(chamfer.line) - Near; });
}

// Lines, or arcs that are as round as each other and no pieces of one circle.
bool QOROutline::AreAlikeSides(int first, int other) const {
  const Curve &arc = plan_.curves[first], &next = plan_.curves[other];
  if (!arc.IsArc() || !next.IsArc()) return IsLine(first) && IsLine(other);
  return std::abs(plan_.unknowns[arc.radius].before - plan_.unknowns[next.radius].before) < Near &&
         plan_.PlaceOf(arc).DistanceTo(plan_.PlaceOf(next)) > Near;
}

// From corner to corner, as other lines may meet there too, like the seams of a round tent.
std::optional<QOROutline::Polygon> QOROutline::FindPolygon(int first, int next) const {
  const auto [start, second] = plan_.curves[first].GetEnds();
  QORMathVector2D side = plan_.SpanOf(plan_.curves[first]);
  const QORMathVector2D beyond = plan_.GetPlace(plan_.curves[next].GetOtherEnd(second)) - plan_.GetPlace(second);
  const double angle = std::atan2(Cross(side, beyond), side * beyond);
  const int count = std::abs(angle) < Same ? 0 : static_cast<int>(std::lround(QOR2PI / std::abs(angle)));
  const int fewest = IsLine(first) ? 5 : 2;
  if (count < fewest) return {};
  const double exact = std::copysign(QOR2PI / count, angle);
  Polygon polygon = {{start}, {first}, {std::cos(exact), std::sin(exact)}};
  auto& [corners, sides, turn] = polygon;
  while (static_cast<int>(sides.size()) < count) {
    const int corner = plan_.curves[sides.back()].GetOtherEnd(corners.back());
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
  if (plan_.curves[sides.back()].GetOtherEnd(corners.back()) != start) return {};
  return polygon;
}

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
  std::ranges::stable_sort(polygons_, {}, [this](const Polygon& polygon) {
    return plan_.SpanOf(plan_.curves[polygon.sides[0]]).SquareNorm();
  });
}

void QOROutline::FindDiamonds() {
  const auto isGiven = [this](int corner, int other) {
    return HasDistance(corner, other, false) || HasDistance(corner, other, true);
  };
  for (const std::vector<int>& ring : plan_.rings) {
    if (ring.size() != 4 || !std::ranges::all_of(ring, [this](int edge) { return IsLine(edge); })) continue;
    const Curve &side = plan_.curves[ring[0]], &opposite = plan_.curves[ring[2]];
    const auto [first, second] = side.GetEnds();
    auto [last, third] = opposite.GetEnds();
    if (plan_.SpanOf(side) * plan_.SpanOf(opposite) < 0) std::swap(last, third);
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
        if (toCorner.Norm() > Near && (toCorner + toOther).Norm() < Near &&
            std::ranges::count(listNext(corner), other) > 0)
          hingeSigns_.push_back({tip, {corner, other}});
      }
  }
}

void QOROutline::FindAxes() {
  FindSquareRidges();
  const auto add = [this](int line) {
    if (!IsAxis(ways_[line])) axes_.push_back(ways_[line]);
  };
  // What hangs on an outline, like a batten on the leech of a sail, doesn't tell how that lies.
  const auto hangsOn = [this](int line, int other) {
    return (plan_.curves[line].ring < 0) != (plan_.curves[other].ring < 0);
  };
  const auto isOfDiamond = [this](int corner) {
    return std::ranges::any_of(diamonds_, [&](const auto& each) { return std::ranges::count(each, corner) > 0; });
  };
  const auto areSides = [&](int line, int other, int corner) {
    if (!AreSquare(line, other) || hangsOn(line, other) || MeetsChord(line, corner)) return false;
    const bool areDiagonals = IsDiagonal(line, corner) && IsDiagonal(other, corner),
               areSlopes = std::ranges::count(squareRidges_, corner, &SquareRidge::point) > 0;
    return !areDiagonals && !areSlopes && !isOfDiamond(corner) && !(IsPinnedBar(line) && IsPinnedBar(other));
  };
  for (const int line : lines_)
    for (const int end : plan_.curves[line].points)
      for (const int other : plan_.points[end].curves)
        if (areSides(line, other, end)) add(line);
  for (const auto& [first, second, areParallel] : sides_)
    if (areParallel || std::abs(ways_[first] * ways_[second]) < Same) add(first);
  if (axes_.size() > 1) ForgetAxesOfPockets();
  if (axes_.empty()) FindBase();
}

// Where some edges meet squarely in their corners, a rectangle that only stands on a slanting way, like a pocket on the
// leech of a sail, doesn't tell how the outline lies.
void QOROutline::ForgetAxesOfPockets() {
  const auto isTypedAlong = [this](const QORMathVector2D& axis) {  // like the width of the pocket itself
    return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
      return value.kind == Value::Distance && AreAlike(value.way, axis);
    });
  };
  std::vector<QORMathVector2D> others = axes_;
  std::erase_if(others, [&](const QORMathVector2D& axis) {
    if (isTypedAlong(axis)) return false;
    const int longest = *std::ranges::find_if(lines_, [&](int line) { return AreAlike(ways_[line], axis); });
    return std::ranges::none_of(plan_.curves[longest].points, [&](int end) { return EndsSquarely(longest, end); });
  });
  if (!others.empty()) axes_ = others;
}

int QOROutline::FindEndOfWay(int line, int end) const {
  const QORMathVector2D way = plan_.GetPlace(end) - plan_.GetPlace(plan_.curves[line].GetOtherEnd(end));
  for (;;) {
    // A line that is drawn twice, or in pieces besides, would lead back.
    const auto goesOn = [&](int other) {
      return IsLine(other) && plan_.AreInLine(line, other) &&
             way * (plan_.GetPlace(plan_.curves[other].GetOtherEnd(end)) - plan_.GetPlace(end)) > 0;
    };
    const std::vector<int>& joined = plan_.points[end].curves;
    const auto next = std::ranges::find_if(joined, goesOn);
    if (next == joined.end()) return end;
    line = *next;
    end = plan_.curves[line].GetOtherEnd(end);
  }
}

bool QOROutline::EndsSquarely(int line, int end) const {
  return std::ranges::any_of(plan_.points[FindEndOfWay(line, end)].curves,
                             [&](int other) { return AreSquare(line, other); });
}

// By more than how long its edges are. From one tip of a chevron to the other, that says nothing when it gets wider.
bool QOROutline::IsMeasured(int corner) const {
  const auto isBeside = [&](int element) {
    return plan_.curves[element].kind == Curve::Place &&
           std::ranges::any_of(plan_.points[corner].curves, [&](int edge) {
             return IsLine(edge) && plan_.curves[edge].GetOtherEnd(corner) == plan_.curves[element].points[0];
           });
  };
  const auto isRidge = [this](int element) {
    return plan_.curves[element].kind == Curve::Place &&
           std::ranges::count(squareRidges_, plan_.curves[element].points[0], &SquareRidge::point) > 0;
  };
  const auto isTypedAcross = [this](const Value& value) {
    return std::ranges::any_of(plan_.GetTyped(), [&](const Value& typed) {
      return typed.kind == Value::Distance && std::abs(typed.way * value.way) < Same;
    });
  };
  return std::ranges::any_of(plan_.points[corner].curves, [&](int place) {
    return plan_.curves[place].kind == Curve::Place && plan_.HasValue(place, [&](const Value& value) {
      return value.kind == Value::Distance && std::ranges::none_of(value.curves, isBeside) &&
             !(std::ranges::all_of(value.curves, isRidge) && isTypedAcross(value));
    });
  });
}

// Like a side of a roof, or of the point of an arrow: at its foot it meets an edge that tells better how the outline
// lies. With another such slope it makes a right angle only by chance.
bool QOROutline::StandsOnWall(int slope, int ridge) const {
  const int foot = FindEndOfWay(slope, plan_.curves[slope].GetOtherEnd(ridge));
  const auto isWall = [&](int line) {
    return IsLine(line) && !AreAlike(ways_[line], ways_[slope]) &&
           (plan_.IsLevelOrUpright(plan_.curves[line]) || EndsSquarely(line, plan_.curves[line].GetOtherEnd(foot)));
  };
  return !EndsSquarely(slope, foot) && std::ranges::any_of(plan_.points[foot].curves, isWall);
}

// Only those that are measured, or get another pitch where something is joined to a slope on its way, like a collar.
// And others whose slopes run along with theirs, as on the inside of a roof.
void QOROutline::FindSquareRidges() {
  const auto isInPieces = [this](int slope) { return !plan_.ListNext(slope).empty(); };
  const auto getsPitch = [this](int slope) {
    return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
      return value.kind == Value::Angle &&
             std::ranges::any_of(value.curves, [&](int line) { return plan_.AreInLine(slope, line); });
    });
  };
  for (const int line : lines_)
    for (const int end : plan_.curves[line].points)
      for (const int other : plan_.points[end].curves)
        if (line < other && AreSquare(line, other) && StandsOnWall(line, end) && StandsOnWall(other, end))
          squareRidges_.push_back({{line, other}, end});
  std::vector<SquareRidge> measured = squareRidges_;
  std::erase_if(measured, [&](const SquareRidge& ridge) {
    return !IsMeasured(ridge.point) &&
           (std::ranges::none_of(ridge.slopes, isInPieces) || std::ranges::none_of(ridge.slopes, getsPitch));
  });
  std::erase_if(squareRidges_, [&](const SquareRidge& ridge) {
    return std::ranges::none_of(
        measured, [&](const SquareRidge& other) { return AreAlike(ways_[ridge.slopes[0]], ways_[other.slopes[0]]); });
  });
}

void QOROutline::FindAxesAtPoints() {
  std::vector<int> sides = lines_;
  std::erase_if(sides, [this](int line) { return !IsAxis(ways_[line]); });
  axisAt_.assign(plan_.points.size(), sides.empty() ? QORMathDirection2D() : ways_[sides.front()]);
  for (const int line : std::views::reverse(sides))  // the longest counts
    for (const int end : plan_.curves[line].points) axisAt_[end] = ways_[line];
}

bool QOROutline::AreSquare(int line, int other) const {
  return IsLine(line) && IsLine(other) && std::abs(ways_[line] * ways_[other]) < Same;
}

// Like the braces of a mast or truss, past which its chord goes on.
bool QOROutline::MeetsChord(int brace, int joint) const {
  return std::ranges::any_of(plan_.points[joint].curves, [&](int chord) {
    return IsLine(chord) && !AreAlike(ways_[chord], ways_[brace]) && FindEndOfWay(chord, joint) != joint;
  });
}

// Whether it leads from a corner or a chord on through the crossing. Diagonals are square to each other only in a
// square, which may get another size.
bool QOROutline::IsDiagonal(int line, int crossing) const {
  const auto leadsOn = [&](int other) { return other != line && IsLine(other) && plan_.AreParallel(line, other); };
  if (std::ranges::none_of(plan_.points[crossing].curves, leadsOn)) return false;
  const int far = plan_.curves[line].GetOtherEnd(crossing);
  return FindPartedSide(line, far) >= 0 || MeetsChord(line, far);
}

int QOROutline::FindPartedSide(int line, int end) const {
  const std::vector<int>& sides = plan_.points[end].curves;
  const auto getReach = [&](int side) {  // along the line, away from the corner
    const double reach = ways_[line] * ways_[side];
    return plan_.curves[side].points[0] == end ? reach : -reach;
  };
  const auto isParted = [&](int side) {
    if (!IsLine(side) || AreSquare(line, side) || plan_.AreParallel(line, side)) return false;
    return std::ranges::any_of(
        sides, [&](int other) { return AreSquare(side, other) && getReach(side) * getReach(other) > 0; });
  };
  const auto parted = std::ranges::find_if(sides, isParted);
  return parted == sides.end() ? -1 : *parted;
}

// Whether it is a bar of lazy tongs or the like: it has a length, and crosses another one in a joint. These are no
// sides of a plate, however they lie.
bool QOROutline::IsPinnedBar(int line) const {
  const auto isCrossing = [this](int end) {
    constexpr int fewest = 4;
    return std::ranges::count_if(plan_.points[end].curves, [this](int other) { return IsLine(other); }) >= fewest;
  };
  return HasLength(line, false) && std::ranges::any_of(plan_.curves[line].points, isCrossing);
}

// A trapezoid lies along its parallel sides, and the profile of a sheet pile as most of its own do. Where there are as
// many in several directions, as in a hexagon, they tell nothing, nor do the bars of a frame. The pieces of a side are
// none.
void QOROutline::FindBase() {
  const auto areParallel = [this](int line, int other) { return std::abs(Cross(ways_[line], ways_[other])) < Same; };
  const auto hasOpposite = [&](int line) {
    for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
      if (i == line || !(IsLine(i) || IsBowed(i)) || (IsLine(i) && plan_.AreInLine(line, i))) continue;
      if (IsLine(i) ? areParallel(line, i) : ways_[line].IsParallel(plan_.SpanOf(plan_.curves[i]))) return true;
    }
    return false;
  };
  std::vector<std::pair<int, int>> directions;  // how many sides have each, and one of them
  for (const int line : lines_) {
    if (!hasOpposite(line)) continue;
    const auto found =
        std::ranges::find_if(directions, [&](const auto& each) { return areParallel(line, each.second); });
    if (found == directions.end())
      directions.emplace_back(1, line);
    else
      ++found->first;
  }
  if (directions.empty()) return;
  std::ranges::sort(directions, std::greater());
  const auto& [most, side] = directions[0];
  const auto isJoint = [this](int line) {
    return std::ranges::any_of(plan_.curves[line].points, [this](int end) { return plan_.CountEdges(end) != 2; });
  };
  if (directions.size() == 1 || (most > directions[1].first && std::ranges::none_of(lines_, isJoint)))
    axes_.push_back(ways_[side]);
}

bool QOROutline::AreAlike(const QORMathVector2D& way, const QORMathVector2D& other) {
  return std::min(std::abs(way * other), std::abs(Cross(way, other))) < Same;
}
bool QOROutline::IsAxis(const QORMathVector2D& way) const {
  return std::ranges::any_of(axes_, [&way](const QORMathVector2D& axis) { return AreAlike(way, axis); });
}

// Like the mitres of a frame and the diagonals of a tile. A collar between rafters doesn't: these go on beyond it. Nor
// does a line from eaves to eaves, whose sides don't lie alike, or the kerb between two rows of parking bays.
bool QOROutline::LeadFromCornerToCorner(const std::vector<int>& pieces) const {
  const std::vector<int> points = ListAlong(pieces);
  const int start = points.front(), end = points.back();
  const int first = FindPartedSide(pieces[0], start), last = FindPartedSide(pieces[0], end);
  if (first < 0 || last < 0 || !(AreSquare(first, last) || plan_.AreParallel(first, last))) return false;
  const auto isOnKerb = [&](int point) {  // others lead off like those at its ends
    const auto isPiece = [&](int line) { return std::ranges::count(pieces, line) > 0; };
    const auto leadsOff = [&](int line) { return IsLine(line) && AreAlike(ways_[line], ways_[first]); };
    const std::vector<int>& joined = plan_.points[point].curves;
    return std::ranges::count_if(joined, isPiece) > 1 && std::ranges::any_of(joined, leadsOff);
  };
  if (std::ranges::any_of(points, isOnKerb)) return false;
  const auto doesSideGoOn = [this](int corner) {
    std::vector<int> sides = plan_.points[corner].curves;
    std::erase_if(sides, [this](int side) { return !IsLine(side); });
    return std::ranges::any_of(sides, [&](int side) {
      return std::ranges::any_of(sides, [&](int other) { return side != other && plan_.AreParallel(side, other); });
    });
  };
  return !doesSideGoOn(start) && !doesSideGoOn(end);
}

// What parts the corners of a plate that stands on one of them. And the only edge that is level, where four or more
// others are parallel or square to each other: the foot of a rafter has been cut so.
void QOROutline::FindChance() {
  std::vector<bool> isKnown(plan_.curves.size());
  for (const int line : lines_) {
    if (isKnown[line] || !plan_.IsLevelOrUpright(plan_.curves[line]) || IsAxis(ways_[line])) continue;
    const std::vector<int> pieces = plan_.ListFace(line);
    const bool isByChance = LeadFromCornerToCorner(pieces);
    for (const int piece : pieces) {
      isKnown[piece] = true;
      isByChance_[piece] = isByChance;
    }
  }
  constexpr int sidesOfPlate = 4;
  isKnown.assign(plan_.curves.size(), false);
  for (const int line : lines_) {
    if (isKnown[line]) continue;
    std::vector<int> edges = plan_.ListOutline(line);
    for (const int edge : edges) isKnown[edge] = true;
    std::erase_if(edges, [this](int edge) { return !IsLine(edge) || IsPinnedBar(edge); });
    const auto isLevel = [this](int edge) { return plan_.IsLevelOrUpright(plan_.curves[edge]); };
    const auto isSideOfPlate = [&](int edge) {
      return std::ranges::count_if(edges, [&](int other) { return AreAlike(ways_[edge], ways_[other]); }) >=
             sidesOfPlate;
    };
    if (std::ranges::count_if(edges, isLevel) == 1 && std::ranges::any_of(edges, isSideOfPlate))
      isByChance_[*std::ranges::find_if(edges, isLevel)] = true;
  }
}

bool QOROutline::HasLength(int edge, bool isTyped) const {
  const auto [start, end] = plan_.curves[edge].GetEnds();
  return HasDistance(start, end, isTyped);
}

bool QOROutline::HasDistance(int point, int other, bool isTyped) const {
  return std::ranges::any_of(plan_.points[point].curves, [&](int curve) {
    return std::ranges::any_of(plan_.curves[curve].values, [&](int index) {
      const Value& value = plan_.values[index];
      return value.IsTyped() == isTyped && plan_.IsBetweenPoints(value) &&
             std::ranges::any_of(value.curves, [&](int end) { return plan_.curves[end].points[0] == other; });
    });
  });
}

bool QOROutline::HasSize(int line) const {
  const auto hasRadius = [this](int curve) { return plan_.HasValue(curve, Value::Radius); };
  return HasLength(line, false) || HasLength(line, true) ||
         std::ranges::all_of(plan_.curves[line].points, [&](int end) {
           return plan_.IsFixed(end) || std::ranges::any_of(plan_.points[end].curves, hasRadius);
         });
}

// ------------------------------------------------------------------------------------------------ Corners and ends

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
  return IsLine(first) && IsLine(second) &&
         std::abs(plan_.SpanOf(plan_.curves[first]).Norm() - plan_.SpanOf(plan_.curves[second]).Norm()) < Near;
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

bool QOROutline::MayBend(int curve, Place place) const {
  const auto isPartner = [&](int other) { return other >= 0 && (place == BesideAny || plan_.curves[other].IsArc()); };
  return plan_.curves[curve].IsArc() && (!IsCorner(curve) || HasLength(curve, true)) &&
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
         std::ranges::any_of(plan_.points[plan_.curves[arc].points[0]].curves, [this](int other) {
           return plan_.curves[other].kind == Curve::Circle && !plan_.curves[other].IsArc();
         });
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
  const auto getRadius = [this](int arc) { return plan_.unknowns[plan_.curves[arc].radius].now; };
  for (const int line : lines_) {
    std::vector<int> corners;
    for (const int end : plan_.curves[line].points)
      for (const int arc : plan_.points[end].curves)
        if (partners_[arc].Has(line) && isCorner(arc)) corners.push_back(arc);
    if (corners.size() != 2 || std::abs(getRadius(corners[0]) - getRadius(corners[1])) > Near) continue;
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

// ------------------------------------------------------------------------------------------------------- The nodes

void QOROutline::AddNode(int point, int corner, const std::vector<int>& points) {
  int node = corner < 0 ? nodeOf_[point] : -1;  // both sides of a bent strap have a corner about one centre
  if (node < 0) {
    node = static_cast<int>(nodes_.size());
    nodes_.push_back({point, corner});
  }
  for (const int each : points) {
    if (nodeOf_[each] >= 0) continue;
    nodeOf_[each] = node;
    nodes_[node].points.push_back(each);
  }
}

void QOROutline::AddNodes() {
  std::vector<bool> hasNone(plan_.points.size());
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc() || IsBowed(i)) continue;
    std::vector<int> points = {arc.points[0]};
    if (partners_[i].start >= 0) points.push_back(arc.points[1]);
    if (partners_[i].end >= 0) points.push_back(arc.points[2]);
    AddNode(arc.points[0], IsCorner(i) ? i : -1, points);
  }
  for (std::size_t i = 0; i < plan_.curves.size(); ++i) {
    if (roles_[i] != Bow) continue;
    const std::vector<int>& points = plan_.curves[i].points;
    hasNone[points[0]] = true;
    if (partners_[i].start >= 0) hasNone[points[1]] = true;
    if (partners_[i].end >= 0) hasNone[points[2]] = true;
  }
  // An arch stands on corners, also where it touches its sides.
  for (const Arch& arch : arches_) hasNone[arch.points.front()] = hasNone[arch.points.back()] = false;
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i)
    if (nodeOf_[i] < 0 && !hasNone[i]) AddNode(i, -1, {i});
}

QORNumbers QOROutline::GetPlace(const Node& node) const {
  if (node.corner < 0) return plan_.At(node.point);
  return GetMeeting(partners_[node.corner].start, partners_[node.corner].end);
}

QORNumbers QOROutline::GetMeeting(int line, int other) const {
  const Curve &first = plan_.curves[line], &second = plan_.curves[other];
  const QORNumbers span = plan_.GetSpan(first), across = plan_.GetSpan(second);
  const QORNumber along = Cross(plan_.Between(first.points[0], second.points[0]), across) / Cross(span, across);
  return plan_.At(first.points[0]) + along * span;
}

QORNumbers QOROutline::GetSharpCorner(int point) const {
  for (const int curve : plan_.points[point].curves) {
    const auto& [start, end] = partners_[curve];
    if (IsLine(start) && IsLine(end) && !plan_.AreParallel(start, end)) return GetMeeting(start, end);
    const auto chamfer = std::ranges::find(chamfers_, curve, &Chamfer::line);
    if (chamfer != chamfers_.end()) return GetMeeting(chamfer->sides[0], chamfer->sides[1]);
  }
  return plan_.At(point);
}

bool QOROutline::IsBesideFixed(int arc) const {
  return IsCorner(arc) &&
         std::ranges::any_of(plan_.curves[arc].points, [this](int point) { return plan_.IsFixed(point); });
}

bool QOROutline::IsBesideTypedEnd(int arc) const {
  const auto isTypedEnd = [this](int end) {
    if (end < 0 || !plan_.HasTyped(end, Value::Radius)) return false;
    const auto& [first, second] = partners_[end];
    return first >= 0 && second >= 0 && plan_.curves[first].points[0] == plan_.curves[second].points[0];
  };
  return isTypedEnd(partners_[arc].start) || isTypedEnd(partners_[arc].end);
}

bool QOROutline::IsOfTrack(const Value& size) const {
  const auto isOfOne = [&](const Tangent& tangent) {
    return IsOpen(tangent.arc) && std::ranges::any_of(size.curves, [&](int element) {
             return element == tangent.arc || element == tangent.other ||
                    (element >= 0 && plan_.curves[element].points[0] == tangent.end);
           });
  };
  return (size.IsRadius() || plan_.IsBetweenPoints(size)) && std::ranges::any_of(tangents_, isOfOne);
}

bool QOROutline::IsOfRoundEnd(int point) const {
  const int node = nodeOf_[point];
  return node >= 0 && nodes_[node].corner < 0 && nodes_[node].points.size() > 1;
}

bool QOROutline::IsOutside(int point) const { return IsOfRoundEnd(point) && nodes_[nodeOf_[point]].point != point; }

std::vector<QOROutline::Neighbour> QOROutline::ListNeighbours(int node) const {
  std::vector<Neighbour> neighbours;
  std::vector<int> points = nodes_[node].points;
  const auto add = [&](int from, int point, Curve::Kind kind) {
    const int other = nodeOf_[point];
    if (other == node) return;
    if (other < 0) {
      if (std::ranges::find(points, point) == points.end()) points.push_back(point);  // leads on
      return;
    }
    Neighbour link{other, kind == Curve::Line || kind == Curve::Place, node, other};
    // The line itself tells the way, also behind a fillet.
    if (kind == Curve::Line && (nodeOf_[from] < 0 || IsOutside(from) || IsOutside(point)))
      link = {other, true, ~from, ~point};
    if (std::ranges::count(neighbours, other, &Neighbour::node) == 0) neighbours.push_back(link);
  };
  for (std::size_t i = 0; i < points.size(); ++i) {
    const int from = points[i];
    if (beyondOpening_[from] >= 0) add(from, beyondOpening_[from], Curve::Place);
    for (const int index : plan_.points[from].curves) {
      const Curve& curve = plan_.curves[index];
      const bool isEnd = curve.IsArc() && roles_[index] == End;
      // From corner to corner a bowed edge tells the way as a line does.
      const Curve::Kind kind = roles_[index] == Bow && nodeOf_[from] >= 0 ? Curve::Line : curve.kind;
      if (curve.kind != Curve::Mark)
        for (const int point : curve.points)
          if (!isEnd || from == curve.points[0] || point == curve.points[0]) add(from, point, kind);
      for (const int value : curve.values)
        if (!plan_.values[value].IsTyped() && plan_.IsBetweenPoints(plan_.values[value]))
          for (const int other : plan_.values[value].curves) add(from, plan_.curves[other].points[0], Curve::Place);
    }
  }
  return neighbours;
}

// ------------------------------------------------------------------------------------------------------- The riders

bool QOROutline::IsBare(int node) const {
  return std::ranges::all_of(nodes_[node].points, [this](int point) {
    return !plan_.IsFixed(point) && std::ranges::all_of(plan_.points[point].curves, [this](int curve) {
      return !plan_.HasValue(curve, std::not_fn(&Value::IsRadius));
    });
  });
}

// By a line whose length stays. A mere distance across an outline is no bar that could turn with what is drawn beside
// it. Nor is a line that touches a round end: with another radius it moves beside the centre, and doesn't turn.
bool QOROutline::AreTied(int first, int second) const {
  return std::ranges::any_of(lines_, [&](int line) {
    const std::vector<int>& ends = plan_.curves[line].points;
    if (IsOutside(ends[0]) || IsOutside(ends[1])) return false;
    const int start = nodeOf_[ends[0]], end = nodeOf_[ends[1]];
    return ((start == first && end == second) || (start == second && end == first)) && HasLength(line, false);
  });
}

// By anything but the distance between them.
bool QOROutline::IsHeldBeside(int node, int other) const {
  const auto isBetweenBoth = [&](const Value& value) {
    return plan_.IsBetweenPoints(value) && std::ranges::all_of(value.curves, [&](int curve) {
             const int end = nodeOf_[plan_.curves[curve].points[0]];
             return end == node || end == other;
           });
  };
  for (const int point : nodes_[node].points)
    for (const int curve : plan_.points[point].curves)
      for (const int value : plan_.curves[curve].values)
        if (plan_.values[value].kind != Value::Radius && !isBetweenBoth(plan_.values[value])) return true;
  return std::ranges::any_of(ListNeighbours(node), [&](const Neighbour& neighbour) {
    return neighbour.node != other && !IsBare(neighbour.node);
  });
}

// Whether one of its lines ends in that joint, and another one leads straight on from there: a wall doesn't turn with a
// bar that hangs on it.
bool QOROutline::GoesOnBeyond(int node, int joint) const {
  for (const int end : nodes_[joint].points)
    for (const int line : plan_.points[end].curves)
      if (IsLine(line) && std::ranges::any_of(plan_.curves[line].points, [&](int at) { return nodeOf_[at] == node; }) &&
          std::ranges::any_of(plan_.points[end].curves, [&](int other) {
            return other != line && IsLine(other) && ways_[other].IsParallel(ways_[line]);
          }))
        return true;
  return false;
}

void QOROutline::AddRiders() {
  std::vector<bool> isKnown(nodes_.size());
  rides_.resize(nodes_.size());
  // Where both sides of a shaft move, nothing can go along with one of them.
  if (std::ranges::any_of(plan_.GetTyped(), [](const Value& value) { return !value.axes.empty(); })) return;
  for (int i = 0; i < static_cast<int>(nodes_.size()); ++i) {
    if (isKnown[i] || !IsBare(i)) continue;
    std::vector<int> piece = {i}, joints;
    bool isStiff = true;
    isKnown[i] = true;
    for (std::size_t k = 0; k < piece.size(); ++k)
      for (const Neighbour& neighbour : ListNeighbours(piece[k])) {
        const bool isBeyondBow = neighbour.from < 0 && nodeOf_[~neighbour.from] < 0;
        isStiff = isStiff && neighbour.isStraight && !isBeyondBow;
        if (!IsBare(neighbour.node)) {
          isStiff = isStiff && !GoesOnBeyond(piece[k], neighbour.node);
          if (std::ranges::find(joints, neighbour.node) == joints.end()) joints.push_back(neighbour.node);
        } else if (!isKnown[neighbour.node]) {
          isKnown[neighbour.node] = true;
          piece.push_back(neighbour.node);
        }
      }
    if (!isStiff || joints.size() != 2 || !AreTied(joints[0], joints[1])) continue;
    if (!IsHeldBeside(joints[0], joints[1]) && !IsHeldBeside(joints[1], joints[0])) continue;  // nothing turns the bar
    for (const int node : piece) {
      riders_.push_back({node, joints[0], joints[1]});
      rides_[node] = true;
    }
  }
  if (!plan_.IsAnyTyped(Value::Radius)) AddHolesOfLevers();
  firstTurned_ = riders_.size();
  AddHolesOfPieces();
}

// Those that lie there, unless a value is typed for them, or they share the centre of a round corner.
void QOROutline::AddHoles(int start, int end, const std::function<bool(const QORMathPoint2D&)>& isIn) {
  const auto isEdge = [this](int curve) { return plan_.curves[curve].IsEdge(); };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& hole = plan_.curves[i];
    if (hole.kind != Curve::Circle || plan_.HasTyped(i)) continue;
    const int centre = hole.points[0];
    if (nodeOf_[centre] >= 0 && std::ranges::none_of(plan_.points[centre].curves, isEdge) && isIn(plan_.PlaceOf(hole)))
      riders_.push_back({nodeOf_[centre], nodeOf_[start], nodeOf_[end]});
  }
}

// Between the ends of a lever that keeps its length.
void QOROutline::AddHolesOfLevers() {
  for (const Lever& lever : levers_) {
    const int start = plan_.curves[lever.first].points[0], end = plan_.curves[lever.second].points[0];
    if (!HasDistance(start, end, false)) continue;
    const QORMathPoint2D from = plan_.GetPlace(start);
    const QORMathVector2D span = plan_.GetPlace(end) - from;
    AddHoles(start, end, [&](const QORMathPoint2D& place) {
      const double along = (place - from) * span / span.SquareNorm();
      return along > Same && along < 1 - Same && std::abs(Cross(Unit(span), place - from)) < Near;
    });
  }
}

// In a piece that gets another angle.
void QOROutline::AddHolesOfPieces() {
  for (const std::vector<int>& piece : std::span(pieces_).subspan(firstHinged_)) {
    const auto side = std::ranges::find_if(piece, [this](int edge) { return plan_.HasTyped(edge, Value::Angle); });
    if (side == piece.end()) continue;
    const std::vector<int>& ends = plan_.curves[*side].points;
    AddHoles(ends[0], ends[1], [&](const QORMathPoint2D& place) { return plan_.IsInside(place, piece); });
  }
}

bool QOROutline::IsOfCrossedLever(int line) const {
  const auto lever =
      std::ranges::find_if(levers_, [line](const Lever& each) { return std::ranges::count(each.sides, line) > 0; });
  if (lever == levers_.end()) return false;
  const int start = nodeOf_[plan_.curves[lever->first].points[0]];
  return std::ranges::any_of(riders_, [&](const Rider& pin) {
    return pin.start == start && std::ranges::count(riders_, pin.node, &Rider::node) > 1;
  });
}

bool QOROutline::IsRiding(const Curve& curve) const {
  return std::ranges::any_of(curve.points, [this](int point) { return nodeOf_[point] >= 0 && rides_[nodeOf_[point]]; });
}
