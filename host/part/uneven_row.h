// Rows whose distances differ, as those of the slots of a fretboard: these tell which one of them is which, when one
// more stands at an end, or one is gone. For the sources of this folder alone.
#pragma once

#include <array>
#include <optional>
#include <utility>
#include <vector>

#include "host/part/drawn_pad.h"

namespace part {

using Axis = double QORMathPoint::*;
constexpr std::array axes = {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z};

// Along an axis: a place that two outlines have in common, and how many times as far from it everything is in the other
// one.
struct Scaling {
  double Scale(double each) const { return placeThere + factor * (each - place); }

  double place, placeThere, factor;
};

// The one that lays most of a row exactly where others stand: none at all, or one that goes with an end of both
// outlines. One in the middle became one of those about there. None: most are elsewhere.
std::optional<Scaling> FindExactScaling(const std::vector<double>& row, const std::vector<double>& other,
                                        const std::array<std::pair<double, double>, 2>& ends);

// How an outline whose row has another number lies there, along each axis. None: it has no uneven row, or that doesn't
// tell.
std::array<std::optional<Scaling>, axes.size()> FindScalingsOfRows(const Corners& corners, const Corners& others);

// Whether most of an uneven row stand where those of the other one do.
bool HasRowInPlace(const Corners& corners, const Corners& others);

// Whether most of a row stand where their neighbours did: it has lost one at its one end, and got one at the other.
bool HasShiftedRow(const Corners& corners, const Corners& others);

}  // namespace part
