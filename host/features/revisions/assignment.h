// Who belongs to whom, as all prices together tell. For the sources of this folder alone.
#pragma once

#include <optional>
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
  // What all costs if that row must not have that column, or must have any: as little as can be, too.
  double GetPriceWithout(std::size_t row, std::optional<std::size_t> column) const;

 private:
  struct Choice {
    std::vector<std::size_t> columns, rows;       // of each row, and of each column
    std::vector<double> rowPrices, columnPrices;  // what they are worth: no pair costs less than both
  };
  double GetPrice(std::size_t row, std::size_t column) const;
  void Place(std::size_t row, Choice& choice, std::size_t forbidden) const;

  const Prices prices_;
  const double gap_;
  const std::size_t rows_, columns_, size_;
  Choice choice_;
};

// The same where the columns have to follow each other as their rows do.
class Alignment {
 public:
  Alignment(Prices prices, double gap);
  double GetPrice() const { return before_.back().back(); }
  std::optional<std::size_t> Find(std::size_t row) const { return columns_[row]; }
  double GetPriceWithout(std::size_t row, std::optional<std::size_t> column) const;

 private:
  double GetPriceWith(std::size_t row, std::size_t column) const;
  double GetPriceOfGap(std::size_t row) const;

  const Prices prices_;
  const double gap_;
  const Prices before_, behind_;                     // what all costs before each row and column, and from there on
  std::vector<std::optional<std::size_t>> columns_;  // of each row
};

}  // namespace revisions
