// What is round looks the same however it turns about its own axis, and nothing moves on the sheet.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

// Turns along all that the dimension remembers of such a part, as if that had stayed since.
void TurnMemoryWithRoundParts(const DimensionParts& parts, const SeenPlanes& now);
