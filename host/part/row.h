// Rows of sides that are all alike, as those of notches, stairs or grooves. For the sources of this folder alone.
#pragma once

#include <algorithm>
#include <vector>

#include "host/part/drawn_pad.h"

namespace part {

struct PlaceInRow {
  // No more than two are no row.
  bool IsInRow() const { return before + after > 1; }
  // Whether it may have that place in a row of another number, at another pitch, where only its ends are known again:
  // it is still as many places from one of them.
  bool MayBecome(const PlaceInRow& other) const {
    return !IsInRow() || !other.IsInRow() || before == other.before || after == other.after;
  }

  // Whether it has that place in a row whose ends went with those of the part. With another number, the first one is
  // still the first, and the last one the last; those between are counted from the first one. The one before the last
  // is nowhere: its distance to the last one would be another one.
  bool StaysBetweenEnds(const PlaceInRow& other) const {
    const int count = before + after, countThere = other.before + other.after;
    if (count == countThere) return before == other.before;
    if (count == 0 || countThere == 0) return false;
    if (before == 0 || other.before == 0) return before == other.before;
    if (after == 0 || other.after == 0) return after == other.after && IsInRow() && other.IsInRow();
    return before == other.before && std::min(after, other.after) > 1;
  }

  int before = 0, after = 0;  // how many others
  double step = 0;            // between those that stand one behind the other; 0: none do, or they are no row
};

// Of each side of an outline.
std::vector<PlaceInRow> FindPlacesInRows(const Corners& corners);
// Those beside a notch that was left out are farther apart, by whole steps.
bool AreSteps(double length, double step);
// To where others come after, from whichever corner the outline was begun.
bool IsForward(const QORMathVector& way);

}  // namespace part
