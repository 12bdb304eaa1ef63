// How far something reaches. For the sources of this folder alone.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "host/features/revisions.h"

namespace revisions {

constexpr double near = 1e-4;  // what differs by less is one

inline QORFeatureLook::Spot TurnSpot(const QORFeatureLook::Spot& spot, const QORMath3x3Matrix& turn) {
  const QORMathVector place = turn * QORMathVector(spot.data());
  return {place.x, place.y, place.z, spot[3]};
}

struct Range {  // along an axis
  void Add(double place) {
    low = std::min(low, place);
    high = std::max(high, place);
  }
  double GetLength() const { return high - low; }
  double GetMiddle() const { return (low + high) / 2; }
  // How far a length is from the one that has the same share of the other range.
  double MissShare(double length, const Range& other, double there) const {
    const double all = GetLength(), allThere = other.GetLength();
    if (std::min(all, allThere) < near) return std::numeric_limits<double>::max();
    return std::abs(length / all - there / allThere) * std::max(all, allThere);
  }
  // In the next size of a part each place keeps its distance from one of the ends, or from the middle, or its share of
  // the length.
  double Miss(double place, const Range& other, double there) const {
    const double fromLow = (place - low) - (there - other.low), fromHigh = (high - place) - (other.high - there);
    return std::min({std::abs(fromLow), std::abs(fromHigh), std::abs(fromLow - fromHigh) / 2,
                     MissShare(place - low, other, there - other.low)});
  }

  double low = std::numeric_limits<double>::max(), high = std::numeric_limits<double>::lowest();
};

// Along x, y and z, and how wide it is.
struct Box : std::array<Range, 4> {
  void Add(const QORFeatureLook::Spot& spot) {
    for (std::size_t i = 0; i < size(); ++i) (*this)[i].Add(spot[i]);
  }
  void Add(const std::vector<QORFeatureLook::Spot>& spots, const QORMath3x3Matrix& turn = {}) {
    for (const QORFeatureLook::Spot& spot : spots) Add(TurnSpot(spot, turn));
  }
  bool IsSame(const Box& other) const {
    return std::ranges::equal(*this, other, [](const Range& a, const Range& b) {
      return std::abs(a.low - b.low) < near && std::abs(a.high - b.high) < near;
    });
  }
};

}  // namespace revisions
