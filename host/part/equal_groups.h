// Rows of equal groups of sides in an outline, as notches, fins, frets, sheds or grooves: which one is which in the
// next version of it. The rows of both are found by their sides, which come again with each group; only the lands
// between two groups may have any length. Where all beside the rows is alike, the places of the groups tell the rest,
// as MatchRows has it. Other outlines are compared side by side, as LaidOutlines does. For the sources of this folder
// alone.
#pragma once

#include <optional>
#include <vector>

#include "host/part/drawn_pad.h"

namespace part {

// What each side has become, or that it is nowhere. None: more than the groups has changed, or each group is still the
// one of its number.
std::optional<std::vector<int>> PairGroups(const Corners& own, const Corners& other);

}  // namespace part
