// All members of a system are measured along the first one. Between concentric circles, they also stand on its side of
// the centre.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Measures those anew that don't: the first one may have been dragged around its centre, or be another one.
void FollowFirstMember(const SystemMembers& members);
// Such as one that has joined, or has left and goes by its own direction again.
void MeasureAnew(const QORIDrwDimDimension_var& dimension);
// After the first member has left: the next one leads the others.
void LeadAnew(const QORIDrwDimSystem_var& system);
// Whether the member is drawn from curve to curve, wherever it is dragged: its line can't leave them.
bool StandsOnCurves(const QORIDrwDimDimension_var& member);
