#include "host/part/paired_sides.h"

#include <algorithm>
#include <cmath>

#include "host/modeler/cell_name.h"

namespace part {

namespace {

constexpr double impossible = 1e9, lost = 0.65, interrupted = lost / 2, turned = 0.25, atEnd = 0.5, resized = 0.8,
                 kept = 0.5, elsewhere = 0.45;

bool IsInterruption(const Sides& sides, int start, int count) {
  return start >= 0 && (IsInterrupted(sides, start - 1, count) || IsInterrupted(sides, start, count));
}

}  // namespace

PairedSides::PairedSides(const Sides& own, const Sides& other, std::optional<Growth> growth)
    : own_(own), other_(other), growth_(growth) {
  for (const Side& side : own_)
    for (std::vector<double>& costs = compared_.emplace_back(); const Side& there : other_)
      costs.push_back(Compare(side, there));
  FavourUnchangedEnds();
  before_ = Sum(false);
  after_ = Sum(true);
  inOrder_ = SumInOrder();
}

double PairedSides::GetCost() const { return std::min(before_.back().back(), inOrder_); }

bool PairedSides::MayBecome(int side, int other) const { return compared_[side][other] < impossible; }

void PairedSides::ListSides(int side, double most, std::set<int>& sides) const {
  if (GetCostWithout(side) < most) sides.insert(QORFaceName::Twin::nowhere);
  for (int j = 0; j < CountOther(); ++j)
    if (GetCostWith(side, j) < most || (j == side && inOrder_ < most)) sides.insert(j);
}

// Sizes that are the same tell most. When the whole part has grown, chamfers and grooves often keep theirs.
double PairedSides::CompareSizes(double own, double other, double Growth::*way) const {
  const bool isKept = std::abs(own - other) < near;
  if (!growth_ && isKept) return 0;
  if (own < near || other < near) return 1;
  const double growth = std::log(other / own);
  return growth_ ? std::min(isKept ? kept : resized, 1.5 * std::abs(growth - *growth_.*way))
                 : resized + 0.2 * std::abs(growth);
}

double PairedSides::Compare(const Side& own, const Side& other) const {
  if (own.IsBent() != other.IsBent() || !own.MayBecome(other) || own.IsOnAxis() != other.IsOnAxis()) return impossible;
  const bool isAsLong = std::abs(own.GetLength() - other.GetLength()) < near;
  if (!isAsLong && !own.place.MayBecome(other.place)) return impossible;
  if (own.IsOnAxis()) return 0;
  const bool isFlat = own.out == 0 && other.out == 0, looksSo = own.along == other.along && own.bulge == other.bulge;
  const double radius = CompareSizes(own.GetRadius(), other.GetRadius(), &Growth::radius),
               length = CompareSizes(own.GetLength(), other.GetLength(), isFlat ? &Growth::radius : &Growth::length);
  // What lies between steps goes by these: a flat shoulder more than a slope. Its place tells which of several grooves
  // it belongs to.
  const double ofBoth = isFlat ? 0.2 : 0.4;
  const bool isStep = own.IsCylinder() || other.IsCylinder() || own.IsBent();
  return (isStep ? radius + 0.8 * length : ofBoth * (radius + length)) + (looksSo ? 0 : turned) +
         (own.IsEnd() == other.IsEnd() ? 0 : atEnd) + (!isFlat || growth_ || own.HasStayed(other) ? 0 : elsewhere);
}

// A side that stands where it stood is itself, also when it has come to be the end of the part, or isn't any more: no
// other one takes its place. Within the part, one of a row may stand where another one did.
void PairedSides::FavourUnchangedEnds() {
  std::vector<bool> own(own_.size()), other(other_.size());
  const auto isUnchanged = [this](int i, int j) {
    return own_[i].IsEnd() != other_[j].IsEnd() && own_[i].IsUnchanged(other_[j]);
  };
  for (int i = 0; i < CountOwn(); ++i)
    for (int j = 0; j < CountOther(); ++j)
      if (isUnchanged(i, j)) own[i] = other[j] = true;
  for (int i = 0; i < CountOwn(); ++i)
    for (int j = 0; j < CountOther(); ++j)
      if (isUnchanged(i, j))
        compared_[i][j] = 0;
      else if (own[i] || other[j])
        compared_[i][j] += elsewhere;
}

// Before any side is compared: next sizes are less common, and leave no size as it was.
double PairedSides::GetStart() const { return growth_ ? 1.7 + 0.16 * std::min(CountOwn(), CountOther()) : 0; }

// Of the first ones of both, by how many these are; or of the last ones.
PairedSides::Costs PairedSides::Sum(bool isFromEnd) const {
  const auto isInterruption = [&](const Sides& sides, int count, int interruption) {
    return IsInterruption(sides, isFromEnd ? static_cast<int>(sides.size()) - count : count - interruption,
                          interruption);
  };
  Costs costs(own_.size() + 1, std::vector<double>(other_.size() + 1, impossible));
  costs[0][0] = isFromEnd ? 0 : GetStart();
  for (int i = 0; i <= CountOwn(); ++i)
    for (int j = 0; j <= CountOther(); ++j) {
      double& least = costs[i][j];
      if (i > 0) least = std::min(least, costs[i - 1][j] + lost);
      if (j > 0) least = std::min(least, costs[i][j - 1] + lost);
      if (i > 0 && j > 0)
        least = std::min(least, costs[i - 1][j - 1] + (isFromEnd ? compared_[CountOwn() - i][CountOther() - j]
                                                                 : compared_[i - 1][j - 1]));
      for (const int count : interruptions) {
        if (isInterruption(own_, i, count)) least = std::min(least, costs[i - count][j] + count * interrupted);
        if (isInterruption(other_, j, count)) least = std::min(least, costs[i][j - count] + count * interrupted);
      }
    }
  return costs;
}

// Who changes sizes seldom adds as many sides as he leaves out.
double PairedSides::SumInOrder() const {
  if (CountOwn() != CountOther()) return impossible;
  double cost = GetStart() - 1;
  for (int i = 0; i < CountOwn(); ++i) cost += own_[i].HasTurnedRound(other_[i]) ? turned : compared_[i][i];
  return cost;
}

double PairedSides::GetCostWith(int side, int other) const {
  return before_[side][other] + compared_[side][other] + GetAfter(side + 1, other + 1);
}

// A piece that goes with the groove beside it is one with the other piece then.
double PairedSides::GetCostWithout(int side) const {
  double least = impossible;
  for (int j = 0; j <= CountOther(); ++j) {
    least = std::min(least, before_[side][j] + lost + GetAfter(side + 1, j));
    for (const int count : interruptions)
      for (int start = std::max(0, side - count + 1); start <= side; ++start)
        if ((IsInterrupted(own_, start, count) && start != side) ||
            (IsInterrupted(own_, start - 1, count) && start + count - 1 != side))
          least = std::min(least, before_[start][j] + count * interrupted + GetAfter(start + count, j));
  }
  return least;
}

double PairedSides::FindGrowthOf(double (Side::*getSize)() const) const {
  std::vector<double> all;
  for (int i = 0; i < CountOwn(); ++i)
    for (int j = 0; j < CountOther(); ++j) {
      const double own = (own_[i].*getSize)(), other = (other_[j].*getSize)();
      if (own_[i].out != 0 && own > near && other > near && GetCostWith(i, j) < before_.back().back() + near)
        all.push_back(std::log(other / own));
    }
  if (all.empty()) return 0;
  const auto middle = all.begin() + std::ssize(all) / 2;
  std::ranges::nth_element(all, middle);
  return *middle;
}

}  // namespace part
