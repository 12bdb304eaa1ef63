#include "host/part/uneven_row.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "host/part/laid_outlines.h"
#include "host/part/row.h"

namespace part {

namespace {

using Row = std::vector<double>;

constexpr std::array axes = {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z};

// The middles of those that stand one behind the other along the axis: of the longest row. Their ends move when they
// become wider.
Row ListRow(const Corners& corners, Axis axis) {
  const std::vector<PlaceInRow> places = FindPlacesInRows(corners);
  QORMathPoint unit;
  unit.*axis = 1;
  std::vector<std::size_t> along;
  for (std::size_t i = 0; i < places.size(); ++i)
    if (places[i].IsInRow() && GetWay(corners, i * pointsOfSide).IsParallel(unit - QORMathPoint())) along.push_back(i);
  Row longest;
  while (!along.empty()) {
    Row row;
    std::erase_if(along, [&, first = along[0]](std::size_t i) {
      if (!IsOnLine(corners, first, i)) return false;
      row.push_back((corners[i * pointsOfSide].*axis + corners[(i + 1) * pointsOfSide % corners.size()].*axis) / 2);
      return true;
    });
    if (row.size() > longest.size()) longest = std::move(row);
  }
  std::ranges::sort(longest);
  return longest;
}

bool AreSame(double place, double other) { return std::abs(place - other) < QORGetDefaultTolerance().length; }

bool IsUneven(const Row& row) {
  for (std::size_t i = 2; i < row.size(); ++i)
    if (!AreSame(row[i] - row[i - 1], row[i - 1] - row[i - 2])) return true;
  return false;
}

// Both are in their order, so that each asks few of the others.
std::size_t CountLasting(const Row& row, const Row& other) {
  return std::ranges::count_if(row, [&](double place) {
    const auto next = std::ranges::upper_bound(other, place - QORGetDefaultTolerance().length);
    return next != other.end() && AreSame(place, *next);
  });
}

Row Lay(Row row, const Scaling& scaling) {
  for (double& place : row) place = scaling.Scale(place);
  std::ranges::sort(row);
  return row;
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

std::optional<Scaling> FindExactScaling(const Row& row, const Row& other,
                                        const std::array<std::pair<double, double>, 2>& ends) {
  constexpr Scaling none{0, 0, 1};
  std::vector<Scaling> all = {none};
  const std::size_t middle = row.size() / 2;
  constexpr std::size_t few = 2;
  for (const auto& [end, endThere] : ends) {
    if (AreSame(row[middle], end)) continue;
    for (std::size_t i = middle - std::min(middle, few); i < std::min(other.size(), middle + few + 1); ++i)
      all.push_back({end, endThere, (other[i] - endThere) / (row[middle] - end)});
  }
  const auto count = [&](const Scaling& scaling) {
    const Row laid = Lay(row, scaling);
    return std::min(CountLasting(laid, other), CountLasting(other, laid));  // not all at one place
  };
  const auto areMost = [&](const Scaling& scaling) { return 2 * count(scaling) > std::min(row.size(), other.size()); };
  if (areMost(none)) return none;
  const Scaling best = std::ranges::max(all, {}, count);
  constexpr std::size_t byChance = 3;  // an end and the middle one always are there
  if (!areMost(best) || count(best) <= byChance) return {};
  return best;
}

std::optional<Scaling> FindScalingOfRow(const Corners& corners, const Corners& others, Axis axis) {
  Row row = ListRow(corners, axis), other = ListRow(others, axis);
  if (!IsUneven(row) || !IsUneven(other)) return {};
  const auto [first, last] = std::ranges::minmax(corners, {}, axis);
  const auto [firstThere, lastThere] = std::ranges::minmax(others, {}, axis);
  const std::array ends = {std::pair(first.*axis, firstThere.*axis), std::pair(last.*axis, lastThere.*axis)};
  if (const auto exact = FindExactScaling(row, other, ends)) return exact;
  if (row.size() == other.size()) return {};
  const auto [missedFromStart, fromStart] = ScaleFrom(ends[0].first, ends[0].second, row, other);
  std::ranges::reverse(row);
  std::ranges::reverse(other);
  const auto [missedFromEnd, fromEnd] = ScaleFrom(ends[1].first, ends[1].second, row, other);
  constexpr double much = 4;
  if (much * missedFromStart < missedFromEnd) return fromStart;
  if (much * missedFromEnd < missedFromStart) return fromEnd;
  return {};
}

bool HasRowInPlace(const Corners& corners, const Corners& others) {
  return std::ranges::any_of(axes, [&](Axis axis) {
    const Row row = ListRow(corners, axis), other = ListRow(others, axis);
    return IsUneven(row) && 2 * CountLasting(row, other) > std::min(row.size(), other.size());
  });
}

bool HasShiftedRow(const Corners& corners, const Corners& others) {
  const auto followsAfter = [](const Row& row, const Row& other) {  // without its first one
    return std::equal(row.begin() + 1, row.end(), other.begin(), other.end() - 1, AreSame);
  };
  return std::ranges::any_of(axes, [&](Axis axis) {
    const Scaling scaling = FindScalingOfRow(corners, others, axis).value_or(Scaling{0, 0, 1});
    const Row row = Lay(ListRow(corners, axis), scaling), other = ListRow(others, axis);
    return (IsUneven(row) || IsUneven(other)) && row.size() == other.size() &&
           (followsAfter(row, other) || followsAfter(other, row));
  });
}

}  // namespace part
