// Profiles that are edited in place: each side keeps the number that it has in the names of faces.
#pragma once

#include "host/features/feature.h"
#include "host/modeler/cell_name.h"
#include "host/part/tool.h"

namespace part {

// What the names of its faces tell of a profile: its length, then the numbers of its sides and of the end after them
// where these don't count up from 1. The next version of the profile will go by this one. The steps: by which the part
// was made last, and is made now.
std::vector<double> KeepSideNumbers(const QORFeature& feature, const std::vector<Step>& former,
                                    const std::vector<Step>& present);
// From the order of the sides in both features to their numbers.
void NumberSides(const QORFeature& feature, const QORFeature& counterpart, QORFaceName::Twin& twin);

}  // namespace part

// Of the profile of a feature, in the order of its sides. None: it has no profile.
std::vector<int> QORListSideNumbers(const QORBaseUnknown* feature);
