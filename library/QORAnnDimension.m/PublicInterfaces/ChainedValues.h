// Values of a chain of dimensions, which stand next to each other along one line.
#pragma once

#include "interfaces/dimension_system.h"

// Values that have no room beside each other would read as one number: they stand on both sides of the line, and
// further away from it, as many as it takes. Each stays at its own stretch, and a value that the user has moved across
// the line stays where it is. Systems of other types are left alone.
void KeepValuesApart(const QORIDrwDimSystem_var& system);
