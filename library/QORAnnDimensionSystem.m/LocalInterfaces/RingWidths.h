// Distances between concentric circles can be drawn anywhere around the centre.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Whether the member is drawn from curve to curve, wherever it is dragged: its line can't leave them.
bool StandsOnCurves(const QORIDrwDimDimension_var& member);
// The others come to the side of the first member, and into its direction. Members of other types stay.
void TurnWithFirst(const SystemMembers& members);
