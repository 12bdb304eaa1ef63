// The sides of what was turned about an axis, in two revisions of a part. One may have drawn the profile from another
// corner on, or the other way round, so that the numbers of its sides have moved.
#pragma once

#include "host/features/feature.h"
#include "host/math/math3d.h"
#include "host/modeler/cell_name.h"

namespace part {

// What the other feature is to this one, in a part that was turned so: which of its sides look the same way from the
// axis. No sides: they have the same numbers, or nothing tells.
QORFaceName::Twin MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn);

// The same for two versions of a profile that is edited in place.
QORFaceName::Twin PairTurned(const std::vector<double>& profile, const std::vector<double>& other);

}  // namespace part
