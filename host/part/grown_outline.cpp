/*
 * Rates how well sides of two outlines match when one has grown or shrunk evenly around its
 * middle. Find accepts only a pair whose ends moved by equal and opposite amounts and where a
 * repeated side comes in another number. The other outline is then laid over this one twice, by
 * the starts and by the ends, and Rate draws on the better of both.
 */
#include "host/part/grown_outline.h"

#include <algorithm>
#include <cmath>

namespace part {

namespace {

// How far the start has moved, along each axis where the end has moved as far the other way.
QORMathVector FindMoveOfStart(const Corners& corners, const Corners& others) {
  // Ends at 0 and 100 that are now at -10 and 110 give -10. At 0 and 110 the sum is 10, so 0 is
  // returned. Neither outline may be empty, as minmax needs an element.
  const auto findMove = [&](double QORMathPoint::*axis) {
    const auto [first, last] = std::ranges::minmax(corners, {}, axis);
    const auto [firstThere, lastThere] = std::ranges::minmax(others, {}, axis);
    const double start = firstThere.*axis - first.*axis, end = lastThere.*axis - last.*axis;
    return std::abs(start + end) < QORGetDefaultTolerance().length ? start : 0;
  };
  return {findMove(&QORMathPoint::x), findMove(&QORMathPoint::y), findMove(&QORMathPoint::z)};
}

Corners Move(Corners corners, const QORMathVector& way) {
  for (QORMathPoint& corner : corners) corner += way;
  return corners;
}

std::vector<QORMathVector> ListSides(const Corners& corners) {
  std::vector<QORMathVector> sides;
  // Points within a side are skipped; the modulo closes the outline.
  for (std::size_t i = 0; i < corners.size(); i += pointsOfSide)
    sides.push_back(corners[(i + pointsOfSide) % corners.size()] - corners[i]);
  return sides;
}

bool HasRowOfOtherNumber(const Corners& corners, const Corners& others) {
  const std::vector<QORMathVector> sides = ListSides(corners), sidesThere = ListSides(others);
  return std::ranges::any_of(sides, [&](const QORMathVector& side) {
    const auto isAlike = [&](const QORMathVector& other) {
      return (other - side).Norm() < QORGetDefaultTolerance().length;
    };
    const auto [fewer, more] =
        std::minmax({std::ranges::count_if(sides, isAlike), std::ranges::count_if(sidesThere, isAlike)});
    // 4 against 6 is a changed row, 1 against 3 is none.
    return fewer > 1 && fewer != more;
  });
}

}  // namespace

std::optional<GrownOutline> GrownOutline::Find(const Corners& corners, const Corners& others) {
  const QORMathVector moved = FindMoveOfStart(corners, others);
  if (moved.Norm() < QORGetDefaultTolerance().length || !HasRowOfOtherNumber(corners, others)) return {};
  return GrownOutline(corners, others, moved);
}

// If the start moved by -10, shifting by 10 joins the starts, and by -10 the ends.
GrownOutline::GrownOutline(const Corners& corners, const Corners& others, const QORMathVector& moved)
    : atStart_(LaidOutlines::Lay(corners, Move(others, -moved))),
      atEnd_(LaidOutlines::Lay(corners, Move(others, moved))) {}

double GrownOutline::Rate(std::size_t side, std::size_t there) const {
  return atStart_.StaysBetweenEnds(side, there) ? std::max(atStart_.Rate(side, there), atEnd_.Rate(side, there)) : 0;
}

}  // namespace part
