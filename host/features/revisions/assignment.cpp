#include "host/features/revisions/assignment.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace revisions {

static constexpr std::size_t none = std::numeric_limits<std::size_t>::max();

Assignment::Assignment(Prices prices, double gap)
    : prices_(std::move(prices)),
      gap_(gap),
      rows_(prices_.size()),
      columns_(prices_[0].size()),
      size_(rows_ + columns_),
      choice_{std::vector(size_, none), std::vector(size_, none), std::vector<double>(size_),
              std::vector<double>(size_)} {
  for (std::size_t row = 0; row < size_; ++row) Place(row, choice_, none);
}

std::optional<std::size_t> Assignment::Find(std::size_t row) const {
  const std::size_t column = choice_.columns[row];
  return column < columns_ ? std::optional(column) : std::nullopt;
}

double Assignment::GetPrice() const {
  double sum = 0;
  for (std::size_t row = 0; row < size_; ++row) sum += GetPrice(row, choice_.columns[row]);
  return sum;
}

double Assignment::GetPriceWithout(std::size_t row, std::optional<std::size_t> column) const {
  if (Find(row) != column) return GetPrice();
  Choice other = choice_;
  const std::size_t taken = std::exchange(other.columns[row], none);
  other.rows[taken] = none;
  Place(row, other, taken);
  return GetPrice() + other.rowPrices[row] + other.columnPrices[taken] - GetPrice(row, taken);
}

// Behind the columns there is a gap for each row, and behind the rows one for each column.
double Assignment::GetPrice(std::size_t row, std::size_t column) const {
  if (row < rows_ && column < columns_) return prices_[row][column];
  if (row >= rows_ && column >= columns_) return 0;
  return row + columns_ == column || row == column + rows_ ? gap_ : never;
}

// The cheapest way to a free column: each that is taken on it sends its row on to the next one.
void Assignment::Place(std::size_t row, Choice& choice, std::size_t forbidden) const {
  std::vector<double> ways(size_, std::numeric_limits<double>::max());
  std::vector<std::size_t> from(size_, none);
  std::vector<bool> isReached(size_);
  double way = 0;
  std::size_t last = none;
  for (std::size_t at = row; at != none; at = choice.rows[last]) {
    std::size_t next = none;
    for (std::size_t column = 0; column < size_; ++column) {
      if (isReached[column]) continue;
      const double price = at == row && column == forbidden ? never : GetPrice(at, column),
                   there = way + price - choice.rowPrices[at] - choice.columnPrices[column];
      if (there < ways[column]) {
        ways[column] = there;
        from[column] = at;
      }
      // Of several that are as near, a free one ends the search.
      if (next == none || ways[column] < ways[next] || (ways[column] == ways[next] && choice.rows[column] == none))
        next = column;
    }
    last = next;
    way = ways[last];
    isReached[last] = true;
  }
  for (std::size_t column = 0; column < size_; ++column) {
    if (!isReached[column] || column == last) continue;
    choice.rowPrices[choice.rows[column]] += way - ways[column];
    choice.columnPrices[column] -= way - ways[column];
  }
  choice.rowPrices[row] += way;
  for (std::size_t column = last; column != none;) {
    const std::size_t taker = from[column];
    choice.rows[column] = taker;
    column = std::exchange(choice.columns[taker], column);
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
    double least = GetPriceOfGap(row);
    std::optional<std::size_t>& found = columns_.emplace_back();
    for (std::size_t column = 0; column < prices_[row].size(); ++column)
      if (const double price = GetPriceWith(row, column); price < least) {
        least = price;
        found = column;
      }
  }
}

double Alignment::GetPriceWithout(std::size_t row, std::optional<std::size_t> column) const {
  double least = column ? GetPriceOfGap(row) : std::numeric_limits<double>::max();
  for (std::size_t other = 0; other < prices_[row].size(); ++other)
    if (other != column) least = std::min(least, GetPriceWith(row, other));
  return least;
}

double Alignment::GetPriceWith(std::size_t row, std::size_t column) const {
  return before_[row][column] + prices_[row][column] + behind_[row + 1][column + 1];
}

double Alignment::GetPriceOfGap(std::size_t row) const {
  double least = std::numeric_limits<double>::max();
  for (std::size_t column = 0; column <= prices_[row].size(); ++column)
    least = std::min(least, before_[row][column] + gap_ + behind_[row + 1][column]);
  return least;
}

}  // namespace revisions
