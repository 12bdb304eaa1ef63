// Blocks that stand side by side share a wall. For the sources of this folder alone.
#pragma once

#include "host/part/designation.h"

namespace part {

// Where the lower block becomes the higher one, its wall is seen in place of the other's, which it covers. What lay at
// that lies at this one then. Empty: no face of the cell is covered so.
Cells FindAtCoveredFace(const QORFeature& tool, const QORCellName& cell, const QORBody_var& body);

}  // namespace part
