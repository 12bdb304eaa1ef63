// Ranges of parameters on curves and surfaces, closed ones too.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

// The smallest range that covers all of them, of which there must be one. Around a closed curve, whose turn is greater
// than 0, each may be moved by whole turns: what is left out is the widest gap between them, and the answer begins in
// the first turn from 0 on. A range alone stays where it is.
inline std::pair<double, double> UniteRanges(std::vector<std::pair<double, double>> ranges, double turn) {
  if (ranges.size() == 1) return ranges[0];
  constexpr double near = 1e-9;
  if (turn > 0)
    for (auto& [low, high] : ranges) {
      const double moved = std::floor((low + near) / turn) * turn;
      low -= moved;
      high -= moved;
    }
  std::ranges::sort(ranges);
  const double first = ranges[0].first;
  double last = ranges[0].second;
  for (const auto& [low, high] : ranges) last = std::max(last, high);
  if (turn <= 0) return {first, last};

  std::pair united(first, std::min(last, first + turn));
  // The one that ends last may reach over the start, and cover what lies there.
  double widestGap = std::max(first + turn - last, 0.), reach = last - turn;
  for (const auto& [low, high] : ranges) {
    if (low - reach > widestGap + near) {
      widestGap = low - reach;
      united = {low, reach + turn};
    }
    reach = std::max(reach, high);
  }
  return united;
}

// A piece of a curve, and the names of what it starts and ends at.
template <class Name>
struct NamedRange {
  double low, high;
  Name start, end;
};

// From the start to the end, over everything that parts the curve between them: the shortest such range. None: one of
// them is gone, or never had a name.
template <class Name>
std::optional<std::pair<double, double>> FindRangeFrom(const std::vector<NamedRange<Name>>& pieces, const Name& start,
                                                       const Name& end, double turn) {
  constexpr double near = 1e-9;
  std::optional<std::pair<double, double>> best;
  for (const NamedRange<Name>& first : pieces)
    for (const NamedRange<Name>& last : pieces) {
      if (first.start != start || last.end != end || start == Name() || end == Name()) continue;
      double high = last.high;
      if (turn > 0) high += std::ceil((first.low + near - high) / turn) * turn;
      if (high > first.low && (!best || high - first.low < best->second - best->first)) best = {first.low, high};
    }
  return best;
}

// The same where the curve may run the other way than before.
template <class Name>
std::optional<std::pair<double, double>> FindRangeBetween(const std::vector<NamedRange<Name>>& pieces,
                                                          const Name& start, const Name& end, double turn) {
  const auto there = FindRangeFrom(pieces, start, end, turn), back = FindRangeFrom(pieces, end, start, turn);
  if (!there || !back) return there ? there : back;
  return back->second - back->first < there->second - there->first ? back : there;
}
