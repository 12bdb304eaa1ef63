// How an outline lies: along which ways its sides run, and which lines are level or square only by chance.
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <ranges>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// The longest line of each direction gives it.
void QOROutline::FindWays() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (plan_.curves[i].kind == Curve::Line) lines_.push_back(i);
  std::ranges::stable_sort(lines_, std::greater(), [this](int line) {  // of equal ones the first
    return std::round(plan_.GetLength(line) / Near);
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
  // Both sides of a point about its centre line turn together, when one gets another angle.
  const auto areOfPoint = [this](int line, int other) {
    return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
      const auto isOnWay = [&](int typed) { return AreAlike(ways_[typed], ways_[line]); };
      return value.kind == Value::Angle && std::ranges::any_of(value.curves, isOnWay) &&
             std::ranges::any_of(value.axes,
                                 [&](const QORMathLine2D& axis) { return plan_.AreCurvesAlike(line, other, axis); });
    });
  };
  const auto areSides = [&](int line, int other, int corner) {
    if (!AreSquare(line, other) || hangsOn(line, other) || MeetsChord(line, corner)) return false;
    const bool areDiagonals = IsDiagonal(line, corner) && IsDiagonal(other, corner),
               areSlopes = std::ranges::count(squareRidges_, corner, &SquareRidge::point) > 0;
    return !areDiagonals && !areSlopes && !areOfPoint(line, other) && !isOfDiamond(corner) &&
           !(IsPinnedBar(line) && IsPinnedBar(other));
  };
  for (const int line : lines_)
    for (const int end : plan_.curves[line].points)
      for (const int other : plan_.points[end].curves)
        if (areSides(line, other, end)) add(line);
  for (const auto& [first, second, areParallel] : sides_)
    if (areParallel || (std::abs(ways_[first] * ways_[second]) < Same && !areOfPoint(first, second))) add(first);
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
