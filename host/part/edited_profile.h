// Profiles that are edited in place: each side keeps the number that it has in the names of faces.
#pragma once

#include "host/features/feature.h"
#include "host/modeler/cell_name.h"
#include "host/part/redrawing.h"

namespace part {

// What the names of its faces tell of a profile: its length, then the numbers of its sides and of the end after them
// where these don't count up from 1. The next version of the profile will go by this one. The length is negative where
// the faces of a pad are named as if it had been drawn from its other end.
std::vector<double> KeepSideNumbers(const QORFeature& feature, Edit& edit);
// The same once they are kept.
std::vector<double> GetSideNumbers(const QORFeature& feature);
// From the order of the sides in both features to their numbers.
void NumberSides(const QORFeature& feature, const QORFeature& counterpart, QORFaceName::Twin& twin);
// Where a groove is gone, the side that it had parted has the number of one piece. By each number that there was, the
// one that its side has now. None: they are all as they were.
std::vector<int> FollowJoinedSides(const QORFeature& feature);

}  // namespace part

// Of the profile of a feature, in the order of its sides. None: it has no profile.
std::vector<int> QORListSideNumbers(const QORBaseUnknown* feature);
