#include "host/part/matched_rows.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <limits>
#include <tuple>

#include "host/math/math2d.h"
#include "host/part/row.h"

namespace part {

namespace {

using Places = std::vector<double>;
using Members = std::vector<int>;

constexpr std::int64_t byChance =
    3;  // of those that a way lays over others: an end and the middle one always are there

bool AreSame(double place, double other) { return std::abs(place - other) < QORGetDefaultTolerance().length; }

// Any may be left out.
bool IsEven(const Places& row) {
  double step = std::numeric_limits<double>::max();
  for (std::size_t i = 1; i < row.size(); ++i) step = std::min(step, row[i] - row[i - 1]);
  return std::ranges::all_of(row, [&](double place) { return AreSteps(place - row[0], step); });
}

// Whether the distances get larger, or smaller, to the same end. Else the part lies the other way round.
bool GrowAlike(const Places& row, const Places& other) {
  const auto getGrowth = [](const Places& places) {
    const std::size_t last = places.size() - 1;
    return last < 2 ? 0 : places[last] - places[last - 1] - (places[1] - places[0]);
  };
  return getGrowth(row) * getGrowth(other) > -QORGetDefaultTolerance().length;
}

// The one row laid over the other, and who stands where then: exactly, or so that it still covers half of its place.
struct Fit {
  Scaling scaling;
  Members members;
  std::int64_t count;  // of the exact ones
  bool keepsEnds;
};

bool IsBetter(const Fit& fit, const Fit& other) {
  const auto rate = [](const Fit& each) {
    return std::tuple(each.count, each.keepsEnds, AreSame(each.scaling.factor, 1));
  };
  return rate(fit) > rate(other);
}

// Two rows by the same part of their members, from 0 for their starts to 1 for their ends: they may have become wider,
// and then only their middles are where they were, or one of their ends.
class RowPair {
 public:
  RowPair(const RowPlaces& row, const RowPlaces& other, double part)
      : row_(row), other_(other), part_(part), own_(ListPlaces(row)), there_(ListPlaces(other)) {}

  Fit Lay(const Scaling& scaling) const {
    Fit fit{scaling, Members(own_.size(), gone), 0, KeepsEnds(scaling)};
    for (std::size_t i = 0; i < own_.size(); ++i) {
      const double place = scaling.Scale(own_[i]), halfOfIt = (row_.ends[i] - row_.starts[i]) / 2,
                   reach = std::max(halfOfIt, QORGetDefaultTolerance().length);
      const auto there = FindNearest(place);
      if (std::abs(*there - place) >= reach) continue;
      fit.members[i] = static_cast<int>(there - there_.begin());
      fit.count += AreSame(place, *there);
    }
    return fit;
  }
  bool AreMost(const Fit& fit) const { return 2 * fit.count > CountFewer(); }
  bool IsEven() const { return part::IsEven(own_) && part::IsEven(there_); }

  // As the notches of a balance, which are counted from the pivot in the middle of its beam.
  bool IsOnOneArm() const {
    const double middle = (row_.low + row_.high) / 2, first = own_.front() - middle, last = own_.back() - middle;
    return AreSame(middle, (other_.low + other_.high) / 2) && own_.size() > 1 && first * last > 0 &&
           AreSteps(first, own_[1] - own_[0]);
  }

  // Those that lay most members over others.
  std::vector<Fit> ListFits() const {
    std::vector<Fit> fits;
    if (CountFewer() < byChance) return fits;
    for (const Scaling& scaling : ListScalings())
      if (Fit fit = Lay(scaling); fit.count == CountFewer() || (fit.count > byChance && AreMost(fit)))
        fits.push_back(std::move(fit));
    return fits;
  }

 private:
  Places ListPlaces(const RowPlaces& row) const {
    Places places;
    for (std::size_t i = 0; i < row.starts.size(); ++i)
      places.push_back(row.starts[i] + part_ * (row.ends[i] - row.starts[i]));
    return places;
  }
  Places::const_iterator FindNearest(double place) const {
    const auto next = std::ranges::lower_bound(there_, place);
    const bool isLast = next == there_.end(), isFirst = next == there_.begin();
    return !isFirst && (isLast || place - next[-1] < *next - place) ? next - 1 : next;
  }
  std::int64_t CountFewer() const { return std::min(std::ssize(own_), std::ssize(there_)); }

  // An end of the part lies over that of the other one, or both are as far from the row as they were.
  bool KeepsEnds(const Scaling& scaling) const {
    return AreSame(scaling.Scale(row_.low), other_.low) || AreSame(scaling.Scale(row_.high), other_.high) ||
           (IsLowAsFar(scaling) && IsHighAsFar(scaling));
  }
  // From the first member that either row has.
  bool IsLowAsFar(const Scaling& scaling) const {
    const double own = std::min(own_.front(), scaling.Unscale(there_.front())),
                 there = std::min(there_.front(), scaling.Scale(own_.front()));
    return AreSame(own - (own_.front() - row_.starts.front()) - row_.low,
                   there - (there_.front() - other_.starts.front()) - other_.low);
  }
  bool IsHighAsFar(const Scaling& scaling) const {
    const double own = std::max(own_.back(), scaling.Unscale(there_.back())),
                 there = std::max(there_.back(), scaling.Scale(own_.back()));
    return AreSame(own + (row_.ends.back() - own_.back()) - row_.high,
                   there + (other_.ends.back() - there_.back()) - other_.high);
  }

  // Each keeps an end of the part or of the row, and lays one in the middle over one of those about as far from there.
  std::vector<Scaling> ListScalings() const {
    std::vector<Scaling> all;
    const std::ptrdiff_t middle = std::ssize(own_) / 2, fromLast = middle + std::ssize(there_) - std::ssize(own_);
    for (const auto& [kept, there, about] : {std::tuple(row_.low, other_.low, middle),
                                             {own_.front(), there_.front(), middle},
                                             {row_.high, other_.high, fromLast},
                                             {own_.back(), there_.back(), fromLast}})
      for (const std::ptrdiff_t i : {about, about - 1, about + 1, about - 2, about + 2})
        if (i >= 0 && i < std::ssize(there_) && !AreSame(own_[middle], kept) && !AreSame(there_[i], there))
          all.push_back({kept, there, (there_[i] - there) / (own_[middle] - kept)});
    return all;
  }

  const RowPlaces &row_, &other_;
  const double part_;
  const Places own_, there_;
};

// Where a part has moved, or grown around its middle, each of an even row may stand where its neighbour did.
bool HaveEndsMovedAlike(const RowPlaces& row, const RowPlaces& other) {
  const double low = std::abs(other.low - row.low), high = std::abs(other.high - row.high);
  return AreSame(low, high) && !AreSame(low, 0);
}

// A part got longer or shorter at one end of its row: each may stand where its neighbour did, but none is new.
bool HaveGoneWithEnd(const RowPlaces& row, const RowPlaces& other) {
  const auto haveMoved = [&](double by) {
    return std::ranges::equal(row.starts, other.starts,
                              [by](double place, double there) { return AreSame(place + by, there); });
  };
  return haveMoved(other.low - row.low) || haveMoved(other.high - row.high);
}

Members CountFromFirst(std::size_t count, std::size_t countThere) {
  Members all(count, gone);
  for (std::size_t i = 0; i < std::min(count, countThere); ++i) all[i] = static_cast<int>(i);
  return all;
}

// Those that each fit tells alike.
Members KeepUndoubted(const std::vector<Fit>& fits) {
  Members members = fits[0].members;
  for (std::size_t i = 0; i < members.size(); ++i)
    if (std::ranges::any_of(fits, [&](const Fit& fit) { return fit.members[i] != members[i]; })) members[i] = gone;
  return members;
}

// Counted from the first one, as MatchRows tells it.
Members KeepBothEnds(Members members, std::size_t countThere) {
  const int last = static_cast<int>(members.size()) - 1, lastThere = static_cast<int>(countThere) - 1;
  for (int i = 1; i < last; ++i)
    if (std::min(last - i, lastThere - members[i]) < 2) members[i] = gone;
  if (last > 0) members[last] = lastThere;
  return members;
}

}  // namespace

std::optional<Scaling> FindScaling(const RowPlaces& row, const RowPlaces& other) {
  const RowPair pair(row, other, 0);
  if (pair.AreMost(pair.Lay({}))) return Scaling();
  const std::vector<Fit> fits = pair.ListFits();
  const auto best = std::ranges::min_element(fits, IsBetter);
  if (best == fits.end() || best->count <= byChance) return {};
  return best->scaling;
}

std::vector<int> MatchRows(const RowPlaces& row, const RowPlaces& other) {
  const std::size_t count = row.starts.size(), countThere = other.starts.size();
  const Members fromFirst = CountFromFirst(count, countThere);
  if (HaveGoneWithEnd(row, other)) return fromFirst;
  std::vector<Fit> fits;
  for (const double part : {0.0, 0.5, 1.0}) {
    const RowPair pair(row, other, part);
    Fit asItLies = pair.Lay({});
    if (pair.AreMost(asItLies) && (pair.IsOnOneArm() || !(pair.IsEven() && HaveEndsMovedAlike(row, other))))
      return asItLies.members;
    std::ranges::move(pair.ListFits(), std::back_inserter(fits));
  }
  const bool areTwo = count == 2, areTwoThere = countThere == 2;
  if (fits.empty() && (count == countThere || areTwoThere)) return fromFirst;
  if (areTwo) return {0, gone};
  if (fits.empty())
    return GrowAlike(row.starts, other.starts) ? KeepBothEnds(fromFirst, countThere) : Members(count, gone);
  std::erase_if(fits,
                [best = *std::ranges::min_element(fits, IsBetter)](const Fit& fit) { return IsBetter(best, fit); });
  if (!IsEven(row.starts) || !IsEven(other.starts)) return KeepUndoubted(fits);
  if (std::ranges::all_of(fits, [&](const Fit& fit) { return fit.members == fits[0].members; })) return fits[0].members;
  const auto first = std::ranges::find(fits, 0, [](const Fit& fit) { return fit.members[0]; });
  return KeepBothEnds(first == fits.end() ? fromFirst : first->members, countThere);
}

}  // namespace part
