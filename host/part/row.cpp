/*
 * Finds sides of an outline that repeat, and tells each one how many of its kind lie before and
 * after it and at what pitch. FindPlacesInRows goes through the sides in order, ListAlike gathers
 * what matches the first one that has no row yet, and FindStep measures the pitch from the gaps
 * between them.
 */
#include "host/part/row.h"

#include <algorithm>
#include <cmath>

namespace part {

namespace {

using Row = std::vector<std::size_t>;  // the corners where its sides start

Row ListAlike(const Corners& corners, std::size_t start) {
  const QORMathVector way = GetWay(corners, start), turn = GetTurn(corners, start);
  Row row;
  // The product of the turns is 0 where one of them is 0, so such a side goes with either turn.
  for (std::size_t i = start; i < corners.size(); i += pointsOfSide)
    if ((GetWay(corners, i) - way).Norm() < QORGetDefaultTolerance().length && GetTurn(corners, i) * turn >= 0)
      row.push_back(i);
  return row;
}

// 0: they have no room in each, or most stand elsewhere, as lands between fins that happen to be as long as their tips.
double FindStep(const Corners& corners, const Row& row) {
  const double near = QORGetDefaultTolerance().length;
  const QORMathDirection way = GetWay(corners, row[0]);
  std::vector<double> places, gaps;
  for (const std::size_t side : row) places.push_back(way * (corners[side] - corners[row[0]]));
  std::ranges::sort(places);
  // Sides at the same place along the way add no gap. Places 0, 10, 20 and 40 give the gaps 10, 10
  // and 20, so the step is 10 and all three gaps fit.
  for (std::size_t i = 1; i < places.size(); ++i)
    if (const double gap = places[i] - places[i - 1]; gap > near) gaps.push_back(gap);
  if (gaps.empty()) return 0;
  const double step = std::ranges::min(gaps),
               length = way * (corners[(row[0] + pointsOfSide) % corners.size()] - corners[row[0]]);
  const auto inSteps = std::ranges::count_if(gaps, [step](double gap) { return AreSteps(gap, step); });
  // A step shorter than the side itself would make neighbours overlap. Half of the gaps in whole
  // steps is enough.
  return step > length - near && 2 * inSteps >= std::ssize(gaps) ? step : 0;
}

}  // namespace

// The remainder is taken from the nearest multiple, so a length just below 30 fits a step of 10 as
// well as one just above.
bool AreSteps(double length, double step) {
  return std::abs(std::remainder(length, step)) < QORGetDefaultTolerance().length;
}

// The first coordinate beyond the tolerance decides, so opposite ways get opposite answers; a way
// of no length gives false.
bool IsForward(const QORMathVector& way) {
  const double near = QORGetDefaultTolerance().length;
  if (std::abs(way.x) > near) return way.x > 0;
  return std::abs(way.y) > near ? way.y > 0 : way.z > 0;
}

std::vector<PlaceInRow> FindPlacesInRows(const Corners& corners) {
  std::vector<PlaceInRow> places(corners.size() / pointsOfSide);
  for (std::size_t i = 0; i < places.size(); ++i) {
    // The counts below are added up, so a row that was filled from an earlier side must not be
    // gone through again.
    if (places[i].IsInRow()) continue;
    const Row row = ListAlike(corners, i * pointsOfSide);
    constexpr std::size_t few = 2;
    const double step = row.size() > few ? FindStep(corners, row) : 0;
    for (const std::size_t side : row) {
      PlaceInRow& place = places[side / pointsOfSide];
      place.step = step;
      for (const std::size_t other : row)
        if (other != side) ++(IsForward(corners[other] - corners[side]) ? place.after : place.before);
    }
  }
  return places;
}

}  // namespace part
