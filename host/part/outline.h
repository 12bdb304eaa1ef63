// Outlines of features that were drawn anew in the next revision of their part.
#pragma once

#include <vector>

#include "host/features/feature.h"

namespace part {

// Which side of the outline there is which one of the other feature, its counterpart in another part: it may have been
// begun at another corner, or drawn the other way round, and have other sizes. Sides count from 1. None: they have the
// same numbers, as in a part that was moved or mirrored as a whole.
std::vector<int> MatchSides(const QORFeature& feature, const QORFeature& counterpart);

}  // namespace part
