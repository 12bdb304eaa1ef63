// Outlines with rows of equal groups of sides, as the fins of a heat sink, the sheds of an insulator, or the grooves of
// a screw whose pitch grows. For the sources of this folder alone.
#pragma once

#include <optional>
#include <vector>

#include "host/part/drawn_pad.h"

namespace part {

// The next size of a part may have more or fewer groups, and other sizes, too. Then each side has become the one that
// is told here, or is nowhere. A row that stands as it did keeps its groups, wherever it ends now. Otherwise the first
// group is still the first, the last one the last, and those between are counted from the first one; the one before the
// last is nowhere: its distance to the last one would be another one. None: more than that has changed, or less.
std::optional<std::vector<int>> PairGroups(const Corners& own, const Corners& other);

}  // namespace part
