#include "host/part/uneven_row.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>
#include <utility>

#include "host/part/laid_outlines.h"
#include "host/part/row.h"

namespace part {

namespace {

using Row = std::vector<double>;

// The middles of those that stand one behind the other along the axis: of the longest row. Their ends move when they
// become wider.
Row ListRow(const Corners& corners, const std::vector<PlaceInRow>& places, Axis axis) {
  QORMathPoint unit;
  unit.*axis = 1;
  std::vector<std::size_t> along;
  for (std::size_t i = 0; i < places.size(); ++i)
    if (places[i].IsInRow() && GetWay(corners, i * pointsOfSide).IsParallel(unit - QORMathPoint())) along.push_back(i);
  // Most others are elsewhere, as the flanks of a comb, and there may be thousands.
  const auto areLevel = [&](std::size_t i, std::size_t j) {
    QORMathPoint start = corners[i * pointsOfSide];
    start.*axis = corners[j * pointsOfSide].*axis;
    return (corners[j * pointsOfSide] - start).SquareNorm() < std::pow(QORGetDefaultTolerance().length, 2);
  };
  Row longest;
  while (!along.empty()) {
    Row row;
    std::erase_if(along, [&, first = along[0]](std::size_t i) {
      if (!areLevel(first, i) || !IsOnLine(corners, first, i)) return false;
      row.push_back((corners[i * pointsOfSide].*axis + corners[(i + 1) * pointsOfSide % corners.size()].*axis) / 2);
      return true;
    });
    if (row.size() > longest.size()) longest = std::move(row);
  }
  std::ranges::sort(longest);
  return longest;
}

// Along an axis, with both ends of its outline.
struct RowAlong {
  Row row;
  double first, last;
};

std::array<RowAlong, axes.size()> ListRows(const Corners& corners) {
  const std::vector<PlaceInRow> places = FindPlacesInRows(corners);
  std::array<RowAlong, axes.size()> rows;
  std::ranges::transform(axes, rows.begin(), [&](Axis axis) {
    const auto [first, last] = std::ranges::minmax(corners, {}, axis);
    return RowAlong{ListRow(corners, places, axis), first.*axis, last.*axis};
  });
  return rows;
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

// None: it has no uneven row, or that doesn't tell.
std::optional<Scaling> FindScaling(const RowAlong& own, const RowAlong& there) {
  Row row = own.row, other = there.row;
  if (!IsUneven(row) || !IsUneven(other)) return {};
  if (const auto exact = FindExactScaling(row, other, {{{own.first, there.first}, {own.last, there.last}}}))
    return exact;
  if (row.size() == other.size()) return {};
  const auto [missedFromStart, fromStart] = ScaleFrom(own.first, there.first, row, other);
  std::ranges::reverse(row);
  std::ranges::reverse(other);
  const auto [missedFromEnd, fromEnd] = ScaleFrom(own.last, there.last, row, other);
  constexpr double much = 4;
  if (much * missedFromStart < missedFromEnd) return fromStart;
  if (much * missedFromEnd < missedFromStart) return fromEnd;
  return {};
}

// Along any axis.
bool HaveRows(const Corners& corners, const Corners& others, const auto& test) {
  const auto rows = ListRows(corners), there = ListRows(others);
  return std::ranges::any_of(std::views::iota(std::size_t(0), axes.size()),
                             [&](std::size_t i) { return test(rows[i], there[i]); });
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

std::array<std::optional<Scaling>, axes.size()> FindScalingsOfRows(const Corners& corners, const Corners& others) {
  std::array<std::optional<Scaling>, axes.size()> scalings;
  std::ranges::transform(ListRows(corners), ListRows(others), scalings.begin(), FindScaling);
  return scalings;
}

bool HasRowInPlace(const Corners& corners, const Corners& others) {
  const auto isInPlace = [](const RowAlong& own, const RowAlong& there) {
    return IsUneven(own.row) && 2 * CountLasting(own.row, there.row) > std::min(own.row.size(), there.row.size());
  };
  return HaveRows(corners, others, isInPlace);
}

bool HasShiftedRow(const Corners& corners, const Corners& others) {
  const auto followsAfter = [](const Row& row, const Row& other) {  // without its first one
    return std::equal(row.begin() + 1, row.end(), other.begin(), other.end() - 1, AreSame);
  };
  const auto isShifted = [&](const RowAlong& own, const RowAlong& there) {
    if (own.row.size() != there.row.size() || (!IsUneven(own.row) && !IsUneven(there.row))) return false;
    const Row row = Lay(own.row, FindScaling(own, there).value_or(Scaling{0, 0, 1}));
    return followsAfter(row, there.row) || followsAfter(there.row, row);
  };
  return HaveRows(corners, others, isShifted);
}

}  // namespace part
