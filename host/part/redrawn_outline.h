// Outlines that have lost some of their sides, or got new ones. For the sources of this folder alone.
#pragma once

#include <optional>

#include "host/modeler/cell_name.h"
#include "host/part/drawn_pad.h"

namespace part {

// Which sides of the other one are still those of this, in a part that lies as it did, and what grooves have left of
// them: no more than the faces and the pieces. No faces: the numbers tell as much. None: it is quite another outline.
std::optional<QORFaceName::Twin> PairSides(const DrawnPad& own, const DrawnPad& other);

}  // namespace part
