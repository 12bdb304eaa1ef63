// Rows of sides that are all alike, as those of notches, stairs or grooves. For the sources of this folder alone.
#pragma once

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
