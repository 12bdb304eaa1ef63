// The sides of what was turned about an axis, in two revisions of a part. One may have drawn the profile from another
// corner on, or the other way round, so that the numbers of its sides have moved.
#pragma once

#include <vector>

#include "host/features/feature.h"

namespace part {

// For each side of the feature, from 1 on, the number that it has in the other one: it looks the same way from the
// axis. None: its own, or nothing tells.
std::vector<int> MatchTurnedSides(const QORFeature& feature, const QORFeature& other);

}  // namespace part
