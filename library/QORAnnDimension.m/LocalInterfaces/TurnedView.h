// How the line of a dimension goes along when its view turns, or everything that it measures does: it stays on its side
// of the part.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

// What is kept in the axes of the view goes along when these are laid anew in the same plane, or look at it from
// behind: the line stays on its side of the part, also where somebody has moved it since.
void CarryDrawing(const DimensionParts& parts, const SeenPlanes& then, const SeenPlanes& seen, LastDrawing& last);
