// Dimensions of what was moved without them.
#pragma once

#include "interfaces/dimension.h"

// Elements are moved one by one, and the dimension has followed each. When all of them turn out to have made the same
// motion since its last update, it makes that too, from where it stood then: so it stays on its side of them. A system
// goes as a whole, when all that it measures does, and takes along members that have lost what they measured. What has
// only grown or shrunk leaves lines as far away on paper as they were. To be called before an update.
void FollowTogether(const QORIDrwDimDimension_var& dimension);
