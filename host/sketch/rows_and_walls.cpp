// Edges of an outline that lie in one line, and those with a thin wall between them.
#include <algorithm>
#include <cmath>

#include "host/sketch/outline.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

// Of several tracks or other open lines side by side, each one keeps its distance from the next, and not from those
// beyond.
template <class Pair, class IsBetween>
void KeepNext(const QOROutline& outline, std::vector<Pair>& pairs, const IsBetween& isBetween) {
  const std::vector<Pair> all = pairs;
  std::erase_if(pairs, [&](const Pair& pair) {
    return outline.IsOpen(pair.first) && std::ranges::any_of(all, [&](const Pair& other) {
             return (other.first == pair.first && isBetween(other.second, pair)) ||
                    (other.second == pair.first && isBetween(other.first, pair));
           });
  });
}

}  // namespace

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
    const bool isSlanting = !IsAxis(ways_[row[0]]) && !IsLevelOrUpright(row[0]);
    const std::vector<int> points = isSlanting ? ListAlong(row) : std::vector<int>();
    if (points.size() != row.size() + 1) {
      rows_.push_back(std::move(row));
      continue;
    }
    // The braces of a scaffold end in each corner of its bays.
    for (std::size_t start = 0, end = 1; end < points.size(); ++end) {
      if (end + 1 < points.size() && FindPartedSide(row[0], points[end]) < 0) continue;
      if (end > start + 1) ribs_.emplace_back(&points[start], &points[end] + 1);
      start = end;
    }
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

std::vector<int> QOROutline::ListAroundCorners(int face) const {
  std::vector<int> around = ListBeside(face);
  std::erase_if(around, [&](int line) { return !AreSquare(face, line); });
  return around;
}

// Like those of a tube: they may be as thick as they like, and only the wall gets longer.
std::vector<std::array<int, 2>> QOROutline::ListFlanges(int face, int other) const {
  const auto getLength = [this](int line) { return plan_.SpanOf(plan_.curves[line]).Norm(); };
  const double length = std::min(getLength(face), getLength(other));
  const auto isAtWall = [&](int line) {  // itself, or at the foot of the flange on its other side
    return line == face || line == other || std::ranges::any_of(ListAroundCorners(line), [&](int inside) {
             const std::vector<int> next = ListAroundCorners(inside);
             return std::ranges::count(next, face) + std::ranges::count(next, other) > 0;
           });
  };
  const auto goesOn = [&](int outside, int tip) {  // like the top of a table beyond one of its legs
    return std::ranges::none_of(ListAroundCorners(outside), [&](int end) { return end != tip && isAtWall(end); });
  };
  std::vector<std::array<int, 2>> flanges;
  for (const int web : {face, other})
    for (const int inside : ListAroundCorners(web))
      for (const int tip : ListAroundCorners(inside))
        for (const int outside : ListAroundCorners(tip))
          if (outside != inside && Slender * GetThickness(outside, inside) < length && !goesOn(outside, tip))
            flanges.push_back({inside, outside});
  return flanges;
}

void QOROutline::FindWalls() {
  FindRebates();
  for (const int line : lines_)
    for (const int end : {0, 1}) sharpEnds_[line][end] = GetCornerOfWall(plan_.curves[line].points[end]);
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) facesOf_.push_back({i});
  for (std::size_t i = 0; i < lines_.size(); ++i)
    for (std::size_t k = i + 1; k < lines_.size(); ++k)
      if (IsWall(lines_[i], lines_[k], Long)) AddWall(lines_[i], lines_[k]);
  AddWallsAtBends();
  AddSockets();
  AddWallsAroundCorners();
  ForgetFartherTracks();
  const auto isOfWall = [this](int line) { return ListFaces(line).size() > 1; };
  std::erase_if(chamfers_, [&](const Chamfer& front) { return isOfWall(front.line) && IsFront(front, isOfWall); });
}

void QOROutline::AddWall(int first, int second) {
  if (std::ranges::count(ListFaces(first), second) > 0) return;
  const Wall& wall = walls_.emplace_back(first, second, ListWallEnds(first, second), ListRebates(first, second));
  std::vector<int> lines = wall.ends;
  lines.insert(lines.end(), {first, second});
  for (const int line : lines) facesOf_[line].insert(facesOf_[line].end(), {first, second});
}

void QOROutline::AddWallsAtBends() {
  for (const Bend& bend : bends_)
    for (const auto& [first, second] : bend.legs)
      if ((IsOpen(bend.first) && IsOpen(bend.second)) || IsWall(first, second, AnyLength)) AddWall(first, second);
}

void QOROutline::AddSockets() {
  for (const int side : lines_) {
    const bool mayTurn = plan_.HasTyped(side, Value::Angle) || plan_.curves[side].alignment == Curve::MadeLevel;
    if (const auto other = mayTurn ? FindOtherSideOfSocket(side) : std::nullopt) AddWall(side, *other);
  }
}

// There a wall may go on in a short piece, as up to a door, and so may that around the next corner.
void QOROutline::AddWallsAroundCorners() {
  const auto addPiece = [this](int first, int second) {
    if (IsWall(first, second, AnyLength)) AddWall(first, second);
  };
  const bool keepsFlanges = !plan_.IsAnyTyped(Value::Angle);  // else one side of them turns
  for (std::size_t i = 0; i < walls_.size(); ++i) {
    const int face = walls_[i].first, other = walls_[i].second;
    for (const int first : ListAroundCorners(face))
      for (const int second : ListAroundCorners(other))
        if (std::abs(GetThickness(first, second) - GetThickness(face, other)) < Near)
          for (const int piece : plan_.ListFace(first))  // as between the teeth of a comb
            for (const int opposite : plan_.ListFace(second)) addPiece(piece, opposite);
    if (keepsFlanges)
      for (const auto& [inside, outside] : ListFlanges(face, other)) addPiece(inside, outside);
  }
}

void QOROutline::ForgetFartherTracks() {
  KeepNext(*this, bends_, [this](int arc, const Bend& bend) {
    const double radius = plan_.GetDrawnRadius(arc);
    return (radius - plan_.GetDrawnRadius(bend.first)) * (radius - plan_.GetDrawnRadius(bend.second)) < 0;
  });
  KeepNext(*this, walls_, [this](int line, const Wall& wall) {
    const double before = GetThickness(wall.first, line), behind = GetThickness(line, wall.second);
    return std::min(before, behind) > Near && std::abs(before + behind - GetThickness(wall.first, wall.second)) < Near;
  });
}

// Also beyond a round corner.
std::vector<int> QOROutline::ListBeside(int line) const {
  std::vector<int> beside;
  for (const int end : plan_.curves[line].points)
    for (const int next : plan_.points[end].curves)
      for (const int other : {next, partners_[next].start, partners_[next].end})
        if (other != line && IsLine(other)) beside.push_back(other);
  return beside;
}

// Both sides end squarely, and lean on edges in one line, or did before a value has made them square to that.
std::optional<int> QOROutline::FindOtherSideOfSocket(int side) const {
  const auto isFoot = [this](int line, int edge) {
    return plan_.curves[line].alignment == Curve::MadeLevel || !AreAlike(ways_[edge], ways_[line]);
  };
  const std::vector<int> beside = ListBeside(side);
  const auto standsInLine = [&](int other) {
    return std::ranges::any_of(ListBeside(other), [&](int foot) {
      return isFoot(other, foot) && std::ranges::any_of(beside, [&](int edge) {
               return edge != foot && isFoot(side, edge) && plan_.AreInLine(edge, foot);
             });
    });
  };
  for (const int end : beside)
    if (AreSquare(side, end))
      for (const int other : ListBeside(end))
        if (other != side && AreSquare(end, other) && standsInLine(other)) return other;
  return {};
}

bool QOROutline::HasTypedSocket() const {
  return std::ranges::any_of(plan_.GetTyped(), [this](const Value& value) {
    return value.kind == Value::Angle &&
           std::ranges::any_of(value.curves, [this](int side) { return FindOtherSideOfSocket(side).has_value(); });
  });
}

// A wall is as long as if its corners weren't round.
QORMathPoint2D QOROutline::GetCornerOfWall(int point) const {
  for (const int curve : plan_.points[point].curves)
    if (const auto& [start, end] = partners_[curve]; IsLine(start) && IsLine(end) && !plan_.AreParallel(start, end))
      return QORMathPoint2D() + GetMeeting(start, end).GetValue();
  return plan_.GetPlace(point);
}

// The flanges of rolled beams and rails get thinner from the web to their end, unless their own slope is typed.
bool QOROutline::IsTapered(int face, int inside) const {
  constexpr double Steepest = 0.15;
  const auto isSquare = [&](int end) {  // there, or beyond a round corner
    return std::ranges::any_of(plan_.points[end].curves, [&](int curve) {
      const auto& [start, last] = partners_[curve];
      return AreSquare(face, curve) || AreSquare(face, start == inside ? last : start);
    });
  };
  return std::abs(Cross(ways_[face], ways_[inside])) < Steepest && !plan_.HasTyped(inside, Value::Angle) &&
         std::ranges::all_of(plan_.curves[inside].points, isSquare);
}

double QOROutline::GetThickness(int face, int other) const {
  return std::abs(Cross(ways_[face], plan_.PlaceOf(plan_.curves[other]) - plan_.PlaceOf(plan_.curves[face])));
}

// How long a flange is, by its face and one wing: both count, as in a lead came with its heart between them.
// 0: there is no other wing.
double QOROutline::GetFlange(int face, int wing) const {
  const QORMathVector2D aside = plan_.PlaceOf(plan_.curves[wing]) - plan_.PlaceOf(plan_.curves[face]),
                        out = std::copysign(1, Cross(ways_[face], aside)) * Turned(ways_[face]);
  const auto leadFrom = [this](int line, int end) {
    return plan_.GetPlace(plan_.curves[line].GetOtherEnd(end)) - plan_.GetPlace(end);
  };
  // The web leads away from the face, and to the wing of another flange. A tooth or a rib ends there.
  const auto isAtWeb = [&](int side, int end) {
    return std::ranges::any_of(plan_.points[end].curves, [&](int web) {
      if (!IsLine(web) || leadFrom(web, end) * out < Near) return false;
      const int far = plan_.curves[web].GetOtherEnd(end);
      return std::ranges::any_of(plan_.points[far].curves, [&](int next) {
        return next != web && IsLine(next) && leadFrom(next, far) * leadFrom(side, end) > Near;
      });
    });
  };
  if (std::ranges::none_of(plan_.curves[wing].points, [&](int end) { return isAtWeb(wing, end); })) return 0;
  const auto hasWing = [wing](const std::vector<int>& row) { return std::ranges::count(row, wing) > 0; };
  const auto row = std::ranges::find_if(rows_, hasWing);
  if (row == rows_.end()) return 0;
  for (const int other : *row) {
    const QORMathVector2D way = plan_.PlaceOf(plan_.curves[other]) - plan_.PlaceOf(plan_.curves[wing]);
    const int start = plan_.curves[wing].points[plan_.SpanOf(plan_.curves[wing]) * way > 0],
              end = plan_.curves[other].points[plan_.SpanOf(plan_.curves[other]) * way < 0];
    if (other != wing && start != end && isAtWeb(wing, start) && isAtWeb(other, end))
      return plan_.GetLength(wing) + plan_.GetLength(other);
  }
  return 0;
}

// Up to that face: it is what the bevel leaves of the end of a wall, as of a pipe that is to be welded.
bool QOROutline::EndsInBevel(int edge, int face) const {
  return std::ranges::any_of(plan_.curves[face].points, [&](int corner) {
    return std::ranges::any_of(plan_.points[corner].curves, [&](int bevel) {
      const std::vector<int>& ends = plan_.curves[bevel].points;
      return IsChamfer(bevel) && std::ranges::find_first_of(ends, plan_.curves[edge].points) != ends.end();
    });
  });
}

QOROutline::Gap QOROutline::GetGap(int line, int other) const {
  const QORMathPoint2D& origin = sharpEnds_[line][0];
  const QORMathVector2D &way = ways_[line], left = Turned(way);
  const QORMathVector2D start = sharpEnds_[other][0] - origin, end = sharpEnds_[other][1] - origin;
  const auto [low, high] = std::minmax({start * way, end * way});
  const double own = (sharpEnds_[line][1] - origin) * way;
  return {.depth = std::abs(start * left) < std::abs(end * left) ? start * left : end * left,
          .length = std::min(own, high) - std::max(0.0, low),
          .isBetweenEnds = low > Near && high < own - Near};
}

// Much longer than thick, and no thicker than the edges beside it are long, unlike the plate below a shallow groove.
// What leads into a bend or around a square corner may be short.
bool QOROutline::IsWall(int first, int second, WallLength wanted) const {
  const bool areParallel = std::abs(Cross(ways_[first], ways_[second])) < Same;
  if (!areParallel && !IsTapered(first, second)) return false;
  const Gap gap = GetGap(first, second);
  // Between two legs it is a floor with a fall, as in a tray, and where both its ends have a depth, these lead it.
  if (!areParallel && gap.isBetweenEnds && AreEndsMeasured(second, ways_[first])) return false;
  const double thickness = std::abs(gap.depth);
  if (thickness < Near || gap.length < (wanted == Long ? Stubby * thickness - Near : Near)) return false;
  if (IsThickerThanEdgeBeside(first, second, thickness)) return false;
  if (wanted == Long && !IsSlender(first, second, gap)) return false;

  const auto isSide = [this](int curve) { return IsLine(curve) && !IsChamfer(curve); };
  const std::vector<int> outline = plan_.ListOutline(first);
  const bool isMereBar = std::ranges::count_if(outline, isSide) <= 4;
  return !isMereBar && std::ranges::count(outline, second) &&
         IsFilledBeside(second, std::copysign(1, -gap.depth) * Turned(ways_[first]));
}

// Square to the way.
bool QOROutline::AreEndsMeasured(int line, const QORMathVector2D& way) const {
  const auto isAcross = [&](const Value& value) {
    return value.kind == Value::Distance && std::abs(value.way * way) < Near;
  };
  return std::ranges::all_of(plan_.curves[line].points, [&](int end) {
    return std::ranges::any_of(plan_.points[end].curves, [&](int place) {
      return plan_.curves[place].kind == Curve::Place && plan_.HasValue(place, isAcross);
    });
  });
}

// One that leads away squarely from a face. But the steps of a rebated end may be short.
bool QOROutline::IsThickerThanEdgeBeside(int first, int second, double thickness) const {
  const auto isStep = [&](int edge) {
    const std::vector<int> rebates = ListRebates(first, second);
    return std::ranges::any_of(plan_.curves[edge].points, [&](int end) {
      const std::vector<int>& joined = plan_.points[end].curves;
      return std::ranges::find_first_of(joined, rebates) != joined.end();
    });
  };
  const auto hasShort = [&](int face, int other) {
    return std::ranges::any_of(ListSquareBeside(face), [&](int edge) {
      return thickness > sharpEnds_[edge][0].DistanceTo(sharpEnds_[edge][1]) + Near && !isStep(edge) &&
             !(HasShortWalls() && EndsInBevel(edge, other));
    });
  };
  return hasShort(first, second) || hasShort(second, first);
}

// One that goes on beyond a corner needn't be, nor a flange whose other wing makes it long enough.
bool QOROutline::IsSlender(int first, int second, const Gap& gap) const {
  const double least = leastSlenderness_ * std::abs(gap.depth) - Near;
  return gap.length >= least || GoesOnAsThick(first, second) || GetFlange(first, second) >= least ||
         GetFlange(second, first) >= least;
}

// A door keeps its width when its wall gets longer. But the lips of a channel keep their length: they are as long as
// each other, or shorter than the gap between them.
void QOROutline::FindOpenings() {
  struct End {
    const std::vector<int>& corners;
    QORMathVector2D out;
    double length;  // of the wall
  };
  std::vector<End> ends;
  for (const auto& [face, other, lines, rebates] : walls_) {
    if (lines.size() != 1) continue;
    const std::vector<int>& corners = plan_.curves[lines[0]].points;
    const QORMathVector2D span = plan_.SpanOf(plan_.curves[face]);
    const bool isAtStart = std::ranges::count(corners, plan_.curves[face].points[0]) > 0;
    ends.push_back({corners, (isAtStart ? -1 : 1) * Unit(span), span.Norm()});
  }
  for (const End& end : ends)
    for (const End& next : ends) {
      if (end.out * next.out > Same - 1 || std::abs(end.length - next.length) < Near) continue;
      for (const int from : end.corners)
        for (const int to : next.corners) {
          const QORMathVector2D way = plan_.GetPlace(to) - plan_.GetPlace(from);
          const double width = way * end.out;
          if (std::abs(Cross(way, end.out)) < Near && width > 0 && width < std::max(end.length, next.length))
            beyondOpening_[from] = to;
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

std::vector<int> QOROutline::ListSquareBeside(int line) const {
  std::vector<int> beside;
  for (const int end : plan_.curves[line].points)
    for (const int other : plan_.points[end].curves)
      if (AreSquare(line, other)) beside.push_back(other);
  return beside;
}

// Both steps of an end lead from the line between them to a face of the wall.
void QOROutline::FindRebates() {
  for (const int line : lines_) {
    const std::vector<int> steps = ListSquareBeside(line);
    for (const int step : steps)
      for (const int other : steps) {
        if (step == other) continue;
        for (const int first : ListSquareBeside(step))
          for (const int second : ListSquareBeside(other))
            if (first != line && second != line) rebatesOf_[first].push_back({second, line});
      }
  }
}

// What is longer is a wall by itself.
std::vector<int> QOROutline::ListRebates(int first, int second) const {
  const double thickness = GetThickness(first, second);
  const auto liesBetween = [&](int line) {
    return std::abs(GetThickness(first, line) + GetThickness(line, second) - thickness) < Near;
  };
  std::vector<int> rebates;
  for (const auto& [other, line] : rebatesOf_[first])
    if (other == second && plan_.GetLength(line) < Slender * thickness && liesBetween(line)) rebates.push_back(line);
  return rebates;
}

bool QOROutline::IsWallEnd(int line, int face) const {
  return std::ranges::any_of(walls_, [&](const Wall& wall) {
    return (wall.first == face || wall.second == face) && std::ranges::count(wall.ends, line);
  });
}

bool QOROutline::IsOfWall(int face, std::optional<std::size_t> endCount) const {
  return std::ranges::any_of(walls_, [&](const Wall& wall) {
    return (wall.first == face || wall.second == face) && wall.ends.size() == endCount.value_or(wall.ends.size());
  });
}

bool QOROutline::IsWing(int line, int face) const {
  // The landing of a stair lies like the next one, and stays so when the flight between them gets steeper. So do walls
  // that stand squarely, with a bevel between them.
  const bool isLikeAnother = !AreSquare(line, face) && std::ranges::any_of(walls_, [&](const Wall& wall) {
    return wall.first != line && wall.second != line && plan_.AreParallel(wall.first, line);
  });
  return IsOfWall(line, 1) && IsOfWall(face, 0) && !isLikeAnother && !IsChamfer(face);
}
