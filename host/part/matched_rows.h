// Which one is which in rows whose members are all alike, as notches, fins, frets or grooves: told by where they stand.
// For the sources of this folder alone.
#pragma once

#include <optional>
#include <vector>

namespace part {

// Along the row: where its members start and end, in their order, and both ends of the part.
struct RowPlaces {
  std::vector<double> starts, ends;
  double low, high;
};

// A place that two rows have in common, and how many times as far from it everything is in the other one.
struct Scaling {
  double Scale(double each) const { return placeThere + factor * (each - place); }
  double Unscale(double each) const { return place + (each - placeThere) / factor; }

  double place = 0, placeThere = 0, factor = 1;
};

// The one that lays most members exactly where others start: none at all, if it does, or one that keeps an end of the
// part or of the row. None: most are elsewhere.
std::optional<Scaling> FindScaling(const RowPlaces& row, const RowPlaces& other);

constexpr int gone = -1;
// Which member of the other row each one has become: the one that stands where it stood, once the rows are laid over
// each other. Where that can be done from either end, as with equal distances, the first one is still the first, and
// the last one the last; those between are counted from the first one. The one before the last is gone: its distance to
// the last one would be another one. Of two alone, the second one is the last one, too: it is gone where more have
// come, unless it still stands there.
std::vector<int> MatchRows(const RowPlaces& row, const RowPlaces& other);

}  // namespace part
