#include "host/part/uneven_row.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/part/row.h"

namespace part {

namespace {

using Row = std::vector<double>;

// The middles of those that stand in a row along the axis. Their ends move when they become wider.
Row ListRow(const Corners& corners, Axis axis) {
  const std::vector<PlaceInRow> places = FindPlacesInRows(corners);
  QORMathPoint unit;
  unit.*axis = 1;
  Row row;
  for (std::size_t i = 0; i < places.size(); ++i) {
    const QORMathPoint &from = corners[i * pointsOfSide], &to = corners[(i + 1) * pointsOfSide % corners.size()];
    if (places[i].IsInRow() && (to - from).IsParallel(unit - QORMathPoint()))
      row.push_back((from.*axis + to.*axis) / 2);
  }
  std::ranges::sort(row);
  return row;
}

bool AreSame(double place, double other) { return std::abs(place - other) < QORGetDefaultTolerance().length; }

bool IsUneven(const Row& row) {
  for (std::size_t i = 2; i < row.size(); ++i)
    if (!AreSame(row[i] - row[i - 1], row[i - 1] - row[i - 2])) return true;
  return false;
}

std::size_t CountLasting(const Row& row, const Row& other) {
  return std::ranges::count_if(
      row, [&](double place) { return std::ranges::any_of(other, [&](double each) { return AreSame(place, each); }); });
}
std::size_t CountInOrder(const Row& row, const Row& other) {
  std::size_t count = 0;
  for (std::size_t i = 0; i < std::min(row.size(), other.size()); ++i) count += AreSame(row[i], other[i]);
  return count;
}

// As if the row had been continued at its other end, and how far from that its places are at most.
std::pair<double, Scaling> ScaleFrom(double end, double endThere, const Row& row, const Row& other) {
  const std::size_t count = std::min(row.size(), other.size());
  const double factor = (other[count - 1] - endThere) / (row[count - 1] - end);
  double missed = 0;
  for (std::size_t i = 0; i < count; ++i)
    missed = std::max(missed, std::abs(other[i] - endThere - factor * (row[i] - end)));
  return {missed, {end, endThere, factor}};
}

}  // namespace

std::optional<Scaling> FindScalingOfRow(const Corners& corners, const Corners& others, Axis axis) {
  Row row = ListRow(corners, axis), other = ListRow(others, axis);
  if (!IsUneven(row) || !IsUneven(other)) return {};
  if (2 * CountLasting(row, other) > std::min(row.size(), other.size())) return Scaling{0, 0, 1};
  if (row.size() == other.size()) return {};
  const auto [first, last] = std::ranges::minmax(corners, {}, axis);
  const auto [firstThere, lastThere] = std::ranges::minmax(others, {}, axis);
  const auto [missedFromStart, fromStart] = ScaleFrom(first.*axis, firstThere.*axis, row, other);
  std::ranges::reverse(row);
  std::ranges::reverse(other);
  const auto [missedFromEnd, fromEnd] = ScaleFrom(last.*axis, lastThere.*axis, row, other);
  constexpr double much = 4;
  if (much * missedFromStart < missedFromEnd) return fromStart;
  if (much * missedFromEnd < missedFromStart) return fromEnd;
  return {};
}

bool HasShiftedRow(const Corners& corners, const Corners& others) {
  return std::ranges::any_of(std::vector{&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z}, [&](Axis axis) {
    const Row row = ListRow(corners, axis), other = ListRow(others, axis);
    const std::size_t lasting = CountLasting(row, other);
    return IsUneven(row) && 2 * lasting > row.size() && 2 * CountInOrder(row, other) < lasting;
  });
}

}  // namespace part
