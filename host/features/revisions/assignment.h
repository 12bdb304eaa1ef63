// Who belongs to whom, as all prices together tell. For the sources of this folder alone.
#pragma once

#include <optional>
#include <utility>
#include <vector>

namespace revisions {

using Prices = std::vector<std::vector<double>>;  // of each column, by rows
constexpr double never = 1e6;

// Gives each row a column of its own, or none, so that it costs as little as can be. Whatever has none costs the price
// of a gap, rows and columns alike.
class Assignment {
 public:
  Assignment(Prices prices, double gap);
  double GetPrice() const;
  std::optional<std::size_t> Find(std::size_t row) const;
  // Whether all costs as much as that if the row must not have that column, or must have any.
  bool CostsWithout(std::size_t row, std::optional<std::size_t> column, double price) const;

 private:
  // The cheapest way from a row to another column that is free, or to the one that the row leaves.
  struct Way {
    std::vector<std::size_t> from;                         // the row before each column
    std::vector<std::pair<std::size_t, double>> passed{};  // columns that are taken, and how far it is to them
    std::size_t end = 0;
    double length = 0;  // what it costs
  };
  double GetPrice(std::size_t row, std::size_t column) const;
  Way FindWay(std::size_t row, double enough) const;  // longer ones don't matter
  void Place(std::size_t row);

  const Prices prices_;
  const double gap_;
  const std::size_t rows_, columns_, size_;
  std::vector<std::size_t> taken_, takers_;       // by each row, and of each column
  std::vector<double> rowPrices_, columnPrices_;  // what they are worth: no pair costs less than both
};

// The same where the columns have to follow each other as their rows do.
class Alignment {
 public:
  Alignment(Prices prices, double gap);
  double GetPrice() const { return before_.back().back(); }
  std::optional<std::size_t> Find(std::size_t row) const { return columns_[row]; }
  bool CostsWithout(std::size_t row, std::optional<std::size_t> column, double price) const;

 private:
  double GetPriceWith(std::size_t row, std::size_t column) const;
  double GetPriceOfGap(std::size_t row) const;

  const Prices prices_;
  const double gap_;
  const Prices before_, behind_;                     // what all costs before each row and column, and from there on
  std::vector<std::optional<std::size_t>> columns_;  // of each row
};

}  // namespace revisions
