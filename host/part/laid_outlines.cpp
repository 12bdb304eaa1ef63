#include "host/part/laid_outlines.h"

#include <algorithm>
#include <cmath>

#include "host/modeler/cell_name.h"
#include "host/part/matched_rows.h"

namespace part {

namespace {

using Axis = double QORMathPoint::*;

// All that runs across the axis at one place, as one way.
QORMathVector SumUpSides(const Corners& corners, Axis axis, double place) {
  const double near = QORGetDefaultTolerance().length;
  QORMathVector sum;
  for (std::size_t i = 0; i < corners.size(); ++i)
    if (std::abs(corners[i].*axis - place) < near && std::abs(corners[(i + 1) % corners.size()].*axis - place) < near)
      sum += GetWay(corners, i);
  return sum;
}

// Whether a good part of that is in the other outline, too.
bool IsKept(const Corners& corners, const Corners& others, Axis axis, double place) {
  constexpr double goodPart = 1.0 / 3;
  const QORMathVector side = SumUpSides(corners, axis, place);
  return SumUpSides(others, axis, place) * side > goodPart * (side * side);
}

// As it would be if it reached as far as the other one. What one of them has beyond a side of both doesn't count: a
// worktop that got a leg is an L, but its front is where it was.
Corners Stretch(Corners corners, const Corners& others) {
  for (const Axis axis : {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z}) {
    const auto findEnds = [&](double end, double endThere) {
      if (IsKept(corners, others, axis, end)) return std::pair(end, end);
      if (IsKept(others, corners, axis, endThere)) return std::pair(endThere, endThere);
      return std::pair(end, endThere);
    };
    const auto findScaling = [&] {
      const auto [first, last] = std::ranges::minmax(corners, {}, axis);
      const auto [firstThere, lastThere] = std::ranges::minmax(others, {}, axis);
      const auto [low, lowThere] = findEnds(first.*axis, firstThere.*axis);
      const auto [high, highThere] = findEnds(last.*axis, lastThere.*axis);
      const double length = high - low;
      return Scaling{low, lowThere, length > QORGetDefaultTolerance().length ? (highThere - lowThere) / length : 1};
    };
    const Scaling scaling = findScaling();
    for (QORMathPoint& each : corners) each.*axis = scaling.Scale(each.*axis);
  }
  return corners;
}

// Whether the side that starts there lies on the line where the other one did.
bool LieOnOneLine(const Corners& corners, std::size_t i, const Corners& others, std::size_t j) {
  const QORMathVector side = GetWay(corners, i);
  const double near = QORGetDefaultTolerance().length * side.Norm();
  return side.IsParallel(GetWay(others, j)) && Cross(side, others[j] - corners[i]).Norm() < near;
}

bool AreLike(const QORMathVector& one, const QORMathVector& other) {
  return (one - other).Norm() < QORGetDefaultTolerance().length;
}

}  // namespace

bool IsOnLine(const Corners& corners, std::size_t side, const Corners& others, std::size_t other) {
  const std::size_t start = side * pointsOfSide, first = other * pointsOfSide;
  for (std::size_t i = first; i < first + pointsOfSide; ++i)
    if (!RunAlike(GetWay(corners, start), GetWay(others, i)) || !LieOnOneLine(corners, start, others, i)) return false;
  return true;
}

LaidOutlines::Outline::Outline(Corners all) : corners(std::move(all)), places(FindPlacesInRows(corners)) {
  for (std::size_t i = 0; i < Count(); ++i)
    if (CountStepsBeside(i) == 1) places[i].step = 0;
}

bool LaidOutlines::Outline::IsFlank(std::size_t side) const {
  return GetTurn(corners, side * pointsOfSide) * GetTurn(corners, (side + 1) % Count() * pointsOfSide) < 0;
}

int LaidOutlines::Outline::CountStepsBeside(std::size_t side) const {
  if (!IsFlank(side)) return 0;
  const QORMathVector way = GetSide(side), next = GetBeside(side, 1), last = GetBeside(side, -1),
                      nextButOne = GetBeside(side, 2), lastButOne = GetBeside(side, -2);
  // A landing runs as the treads do, and is longer. A row of scallops or points has none.
  const bool isInFlight =
      (RunAlike(way, nextButOne) && RunAlike(way, lastButOne)) || (RunAlike(next, last) && !AreLike(next, last));
  return isInFlight ? AreLike(way, nextButOne) + AreLike(way, lastButOne) : 0;
}

QORMathVector LaidOutlines::Outline::GetLandingBeside(std::size_t side) const {
  const QORMathVector way = GetSide(side), next = GetBeside(side, 1), last = GetBeside(side, -1);
  for (const int by : {2, -2})
    if (const QORMathVector beside = GetBeside(side, by); RunAlike(way, beside) && !AreLike(way, beside)) return beside;
  return next.Norm() > last.Norm() ? next : last;
}

bool LaidOutlines::Outline::HasSide(const QORMathVector& way) const {
  for (std::size_t i = 0; i < Count(); ++i)
    if (AreLike(GetSide(i), way)) return true;
  return false;
}

LaidOutlines LaidOutlines::Lay(const Corners& corners, const Corners& others) {
  LaidOutlines asItLies(corners, others), stretched(corners, Stretch(others, corners));
  asItLies.hasSameRow_ = stretched.hasSameRow_ = asItLies.HaveSameRow();
  const bool isAsLarge = std::ranges::equal(
      asItLies.other_.corners, stretched.other_.corners,
      [](const QORMathPoint& a, const QORMathPoint& b) { return a.DistanceTo(b) < QORGetDefaultTolerance().length; });
  const auto compare = [&](Test isThere) { return asItLies.CountWhere(isThere) <=> stretched.CountWhere(isThere); };
  const auto isMoreInPlace = [&] {  // the ends of a side tell more than its line, but round corners have taken them
    const auto byEnds = compare(&LaidOutlines::IsLevel);
    return (byEnds != 0 ? byEnds : compare(&LaidOutlines::IsOnItsLine)) >= 0;
  };
  const bool isInPlace = isAsLarge || isMoreInPlace();
  asItLies.isRowInPlace_ = asItLies.hasSameRow_ && isInPlace;
  return isInPlace ? asItLies : stretched;
}

// The outline itself was moved, and all that stands in its rows with it. Or it got longer or shorter beside them, and
// only what lies beyond has moved: then the two sides that lead there have both become longer, or both shorter.
bool LaidOutlines::HasMovedWithRows() const {
  if (own_.Count() != other_.Count()) return false;
  std::vector<double> growths;
  for (std::size_t i = 0; i < own_.Count(); ++i) {
    if (AreLike(own_.GetSide(i), other_.GetSide(i))) continue;
    if (own_.places[i].step > 0) return false;
    growths.push_back(other_.GetSide(i).Norm() - own_.GetSide(i).Norm());
  }
  return growths.empty() || (growths.size() == 2 && growths[0] * growths[1] > 0);
}

bool LaidOutlines::HaveSameRow() const {
  if (HasMovedWithRows()) return false;
  for (std::size_t i = 0; i < own_.Count(); ++i)
    for (std::size_t j = 0; own_.places[i].step > 0 && j < other_.Count(); ++j) {
      const auto [less, more] = std::minmax(own_.places[i].step, other_.places[j].step);
      if (less > 0 && AreSteps(more, less) &&
          (own_.GetSide(i) - other_.GetSide(j)).Norm() < QORGetDefaultTolerance().length)
        return true;
    }
  return false;
}

std::size_t LaidOutlines::CountWhere(Test isThere) const {
  std::size_t count = 0;
  for (std::size_t i = 0; i < own_.Count(); ++i) {
    std::size_t there = 0;
    while (there < other_.Count() && !(this->*isThere)(i, there)) ++there;
    count += there < other_.Count();
  }
  return count;
}

// A flank belongs to the ground of its notch, and to the land beside that. But the landing goes where a flight ends,
// whichever step is the last one.
bool LaidOutlines::HoldsHereOrBeside(Test test, std::size_t side, std::size_t there) const {
  const std::size_t count = own_.Count(), countThere = other_.Count();
  const auto holdsBeside = [&](std::size_t i, std::size_t j) {
    return own_.CountStepsBeside(i) == own_.CountStepsBeside(side) && (this->*test)(i, j);
  };
  return (this->*test)(side, there) || holdsBeside((side + 1) % count, (there + 1) % countThere) ||
         holdsBeside((side + count - 1) % count, (there + countThere - 1) % countThere);
}

// Along its way, so that both have less than half of the shorter one in common.
bool LaidOutlines::HasMoved(std::size_t side, std::size_t there) const {
  if (!RunAlike(own_.GetSide(side), other_.GetSide(there))) return false;
  const QORMathDirection way = own_.GetSide(side);
  const double length = way * own_.GetSide(side), lengthThere = way * other_.GetSide(there),
               moved = way * (other_.From(there) - own_.From(side));
  return 2 * (std::min(length, moved + lengthThere) - std::max(0.0, moved)) < std::min(length, lengthThere);
}

bool LaidOutlines::HasMovedInRow(std::size_t side, std::size_t there) const {
  const auto [less, more] = std::minmax(own_.places[side].step, other_.places[there].step);
  const double step = less > 0 ? less : more;
  return step > 0 && AreSteps(more, step) && HasMoved(side, there) &&
         AreSteps(QORMathDirection(own_.GetSide(side)) * (other_.From(there) - own_.From(side)), step);
}

bool LaidOutlines::IsElsewhereInRow(std::size_t side, std::size_t there) const {
  return hasSameRow_ && HoldsHereOrBeside(&LaidOutlines::HasMovedInRow, side, there);
}

bool LaidOutlines::IsOnItsLine(std::size_t side, std::size_t there) const {
  return IsOnLine(own_.corners, side, other_.corners, there);
}

// It was shifted straight across, as the ground of a notch that became deeper: both ends are level with where they
// were.
bool LaidOutlines::IsLevel(std::size_t side, std::size_t there) const {
  const QORMathVector way = own_.GetSide(side);
  const double near = QORGetDefaultTolerance().length * way.Norm();
  return std::abs(way * (other_.From(there) - own_.From(side))) < near &&
         std::abs(way * (other_.To(there) - own_.To(side))) < near && RunAlike(way, other_.GetSide(there));
}

// From end to end. But the last step of a flight goes up with its landing, whichever one stands in its place now. That
// is known by its length: the front of a stand gets another one when rows are added before it, and they stay.
bool LaidOutlines::StandsAsBefore(std::size_t side, std::size_t there) const {
  const double near = QORGetDefaultTolerance().length;
  if (own_.From(side).DistanceTo(other_.From(there)) > near || own_.To(side).DistanceTo(other_.To(there)) > near)
    return false;
  const int steps = own_.CountStepsBeside(side), stepsThere = other_.CountStepsBeside(there);
  if (steps == 0 || stepsThere == 0 || steps == stepsThere) return true;
  return steps < stepsThere ? !other_.HasSide(own_.GetLandingBeside(side))
                            : !own_.HasSide(other_.GetLandingBeside(there));
}

bool LaidOutlines::MayBe(std::size_t side, std::size_t there) const {
  if (IsElsewhereInRow(side, there)) return false;
  if (StandsAsBefore(side, there)) return true;
  if (!isRowInPlace_ && !own_.places[side].MayBecome(other_.places[there])) return false;
  return !hasSameRow_ || own_.CountStepsBeside(side) == other_.CountStepsBeside(there);
}

// That it is where it was, on its line or level with that, tells more than that it is about as long, and near there:
// so others are by chance, as those of a groove.
double LaidOutlines::Rate(std::size_t side, std::size_t there) const {
  const std::size_t start = side * pointsOfSide, startThere = there * pointsOfSide;
  for (std::size_t i = 0; i < pointsOfSide; ++i)
    if (!RunAlike(GetWay(own_.corners, start + i), GetWay(other_.corners, startThere + i))) return 0;
  const double length = own_.GetSide(side).Norm(), lengthThere = other_.GetSide(there).Norm(),
               both = length + lengthThere,
               moved = own_.From(side).DistanceTo(other_.From(there)) + own_.To(side).DistanceTo(other_.To(there));
  if (both == 0 || !MayBe(side, there)) return 0;  // without length, it makes no face
  const bool isInPlace = (!hasSameRow_ || !HoldsHereOrBeside(&LaidOutlines::HasMoved, side, there)) &&
                         (LieOnOneLine(own_.corners, start, other_.corners, startThere) || IsLevel(side, there));
  return std::min(length, lengthThere) / std::max(length, lengthThere) + both / (both + moved) + inPlace * isInPlace;
}

std::vector<int> ListKept(const DrawnPad& own, const DrawnPad& other) {
  const LaidOutlines laid = LaidOutlines::Lay(own.corners, other.corners);
  std::vector<int> faces = other.faces;
  for (std::size_t i = 0; i + 2 < faces.size(); ++i)
    if (laid.IsElsewhereInRow(i, i)) faces[i + 1] = QORFaceName::Twin::nowhere;
  return faces;
}

}  // namespace part
