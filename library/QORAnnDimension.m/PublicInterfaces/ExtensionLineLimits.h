// Lets the extension lines of a new dimension start at other curves than the measured elements.
#pragma once

#include <vector>

#include "host/modeler/geometry.h"

class QORAnnDescription;

// The curves on which each of the two lines may start, in the plane of the view. Each line starts at the one that it
// meets nearest to the dimension line: where a curve ends on it, touches it or runs along it. Lines on arcs (radii,
// diameters, fillets) start on curves that follow the same arc. What meets nothing stays as it was.
//
// A dimension with one extension line has the second one, and takes its curves from the first list.
void RelimitExtensionLines(QORAnnDescription& description, const std::vector<QORPCurve_var> (&limits)[2]);
