// Outlines that have lost some of their sides, or got new ones. For the sources of this folder alone.
#pragma once

#include "host/modeler/cell_name.h"
#include "host/part/drawn_pad.h"

namespace part {

// Which sides of the other one are still those of this, in a part that lies as it did, and what grooves have left of
// them: no more than the faces and the pieces. No faces: the numbers tell as much, or it is quite another outline.
QORFaceName::Twin PairSides(const DrawnPad& own, const DrawnPad& other);

// Whether another side lies on the straight line of the first one, and runs as that.
bool IsOnLine(const Corners& corners, std::size_t side, std::size_t other);

}  // namespace part
