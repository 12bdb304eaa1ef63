// How two profiles that were turned about an axis may have become one another, their sides in their order: the fewer
// and the smaller the changes are, the less a way costs. For the sources of this folder alone.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "host/part/turned_sides.h"

namespace part {

class PairedSides {
 public:
  // How many times longer and wider the whole part has become, as logarithms.
  struct Growth {
    double length, radius;
  };
  // What costs less than that more than the best way may as well be what was done.
  static constexpr double clearly = 0.4;

  // Both have to outlive it. Without a growth, only some sizes have changed.
  PairedSides(const Sides& own, const Sides& other, std::optional<Growth> growth = {});

  double GetCost() const;
  // That of most of the sides that have stayed.
  Growth FindGrowth() const { return {FindGrowthOf(&Side::GetLength), FindGrowthOf(&Side::GetRadius)}; }

  bool MayBecome(int side, int other) const;
  // Adds what an own side has become by each way that costs less; nowhere where it is gone.
  void ListSides(int side, double most, std::set<int>& sides) const;

 private:
  using Costs = std::vector<std::vector<double>>;

  int CountOwn() const { return static_cast<int>(own_.size()); }
  int CountOther() const { return static_cast<int>(other_.size()); }
  double CompareSizes(double own, double other, double Growth::*way) const;
  double Compare(const Side& own, const Side& other) const;
  void FavourUnchangedEnds();
  double GetStart() const;
  Costs Sum(bool isFromEnd) const;
  double SumInOrder() const;
  double GetAfter(int i, int j) const { return after_[CountOwn() - i][CountOther() - j]; }
  double GetCostWith(int side, int other) const;
  double GetCostWithout(int side) const;
  double FindGrowthOf(double (Side::*getSize)() const) const;

  const Sides &own_, &other_;
  std::optional<Growth> growth_;
  Costs compared_, before_, after_;
  double inOrder_;  // where no side is gone, and none is new
};

}  // namespace part
