/*
 * Finds the cheapest pairing of rows with columns, where whatever stays alone costs a gap, and
 * tells whether ruling out one choice would raise the total to a given price. Assignment lets
 * pairs cross: it places row after row by a shortest path search that may push earlier rows to
 * other columns, and the prices it keeps for rows and columns carry over to the next search.
 * Alignment keeps the order of both sides and joins two tables of sums, from the front and from
 * the back, at the row in question. Both need at least one row.
 */
#include "host/features/revisions/assignment.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

namespace revisions {

static constexpr std::size_t none = std::numeric_limits<std::size_t>::max();

Assignment::Assignment(Prices prices, double gap)
    : prices_(std::move(prices)),
      gap_(gap),
      rows_(prices_.size()),
      columns_(prices_[0].size()),
      size_(rows_ + columns_),
      taken_(size_, none),
      takers_(size_, none),
      rowPrices_(size_),
      columnPrices_(size_) {
  // The rows behind the real ones are placed too, so that a column left over pays its gap.
  for (std::size_t row = 0; row < size_; ++row) Place(row);
}

std::optional<std::size_t> Assignment::Find(std::size_t row) const {
  const std::size_t column = taken_[row];
  return column < columns_ ? std::optional(column) : std::nullopt;
}

double Assignment::GetPrice() const {
  double sum = 0;
  for (std::size_t row = 0; row < size_; ++row) sum += GetPrice(row, taken_[row]);
  return sum;
}

bool Assignment::CostsWithout(std::size_t row, std::optional<std::size_t> column, double price) const {
  const double more = price - GetPrice();
  // A row that doesn't have that column obeys already, at no extra cost. Otherwise, with a total
  // of 3 and a price of 5, the detour has to add 2 or more.
  return (Find(row) == column ? FindWay(row, more).length : 0) >= more;
}

// Behind the columns there is a gap for each row, and behind the rows one for each column.
double Assignment::GetPrice(std::size_t row, std::size_t column) const {
  if (row < rows_ && column < columns_) return prices_[row][column];
  if (row >= rows_ && column >= columns_) return 0;
  // With 2 rows and 3 columns, row 1 has its gap at column 4, and column 2 has its own at row 4.
  return row + columns_ == column || row == column + rows_ ? gap_ : never;
}

// Each column that is taken on the way sends its row on to the next one.
Assignment::Way Assignment::FindWay(std::size_t row, double enough) const {
  std::vector<double> lengths(size_, std::numeric_limits<double>::max());
  std::vector<std::size_t> left(size_);  // that aren't reached yet
  std::iota(left.begin(), left.end(), 0);
  Way way{std::vector<std::size_t>(size_, none)};
  for (std::size_t at = row; way.length < enough;) {
    std::size_t next = none;
    for (const std::size_t column : left) {
      // A row that has its column already must find another. Less the prices of both, a pair in
      // use costs 0, so the length is what the total grows by.
      const double price = at == row && column == taken_[row] ? never : GetPrice(at, column),
                   length = way.length + price - rowPrices_[at] - columnPrices_[column];
      if (length < lengths[column]) {
        lengths[column] = length;
        way.from[column] = at;
      }
      // Of several that are as near, a free one ends the search.
      if (next == none || lengths[column] < lengths[next] ||
          (lengths[column] == lengths[next] && takers_[column] == none))
        next = column;
    }
    way.length = lengths[next];
    way.end = next;
    if (takers_[next] == none || takers_[next] == row) break;
    way.passed.emplace_back(next, lengths[next]);
    // Erasing keeps the rest sorted, which the binary search relies on.
    left.erase(std::ranges::lower_bound(left, next));
    at = takers_[next];
  }
  return way;
}

void Assignment::Place(std::size_t row) {
  const Way way = FindWay(row, std::numeric_limits<double>::max());
  // This needs the former takers, so it comes before the pairs change. For prices {1, 2} and {1,
  // 5} with a gap of 10, row 1 reaches column 0 at 1 and column 1, through row 0, at 2. So row 0
  // rises from 1 to 2 and column 0 falls to -1.
  for (const auto& [column, length] : way.passed) {
    rowPrices_[takers_[column]] += way.length - length;
    columnPrices_[column] -= way.length - length;
  }
  rowPrices_[row] += way.length;
  // Goes back from the free column, handing each row's former one to the row before it, until the
  // new row, which had none.
  for (std::size_t column = way.end; column != none;) {
    const std::size_t taker = way.from[column];
    takers_[column] = taker;
    column = std::exchange(taken_[taker], column);
  }
}

// What the first rows and columns cost together, up to each of them.
static Prices AddUp(const Prices& prices, double gap) {
  Prices sums(prices.size() + 1, std::vector<double>(prices[0].size() + 1));
  for (std::size_t row = 0; row < sums.size(); ++row)
    for (std::size_t column = 0; column < sums[row].size(); ++column)
      sums[row][column] = row == 0 || column == 0 ? static_cast<double>(row + column) * gap
                                                  : std::min({sums[row - 1][column] + gap, sums[row][column - 1] + gap,
                                                              sums[row - 1][column - 1] + prices[row - 1][column - 1]});
  return sums;
}

static Prices TurnRound(Prices prices) {
  std::ranges::reverse(prices);
  for (std::vector<double>& row : prices) std::ranges::reverse(row);
  return prices;
}

Alignment::Alignment(Prices prices, double gap)
    : prices_(std::move(prices)),
      gap_(gap),
      before_(AddUp(prices_, gap)),
      behind_(TurnRound(AddUp(TurnRound(prices_), gap))) {
  for (std::size_t row = 0; row < prices_.size(); ++row) {
    // The gap wins a tie, and then the first column.
    double least = GetPriceOfGap(row);
    std::optional<std::size_t>& found = columns_.emplace_back();
    for (std::size_t column = 0; column < prices_[row].size(); ++column)
      if (const double price = GetPriceWith(row, column); price < least) {
        least = price;
        found = column;
      }
  }
}

bool Alignment::CostsWithout(std::size_t row, std::optional<std::size_t> column, double price) const {
  // Without a column the gap itself is ruled out, so only real columns are compared.
  if (column && GetPriceOfGap(row) < price) return false;
  for (std::size_t other = 0; other < prices_[row].size(); ++other)
    if (other != column && GetPriceWith(row, other) < price) return false;
  return true;
}

double Alignment::GetPriceWith(std::size_t row, std::size_t column) const {
  return before_[row][column] + prices_[row][column] + behind_[row + 1][column + 1];
}

double Alignment::GetPriceOfGap(std::size_t row) const {
  double least = std::numeric_limits<double>::max();
  // The gap may lie before any column or behind the last, hence one step more than there are
  // columns.
  for (std::size_t column = 0; column <= prices_[row].size(); ++column)
    least = std::min(least, before_[row][column] + gap_ + behind_[row + 1][column]);
  return least;
}

}  // namespace revisions
