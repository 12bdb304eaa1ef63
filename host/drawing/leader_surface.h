// What a leader keeps of an element that it was cut off from, or that is gone.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/base.h"
#include "interfaces/types.h"

// The line that it stands on, so that its triangle stays flat there: the direction in the view. (0, 0): it stood on
// none.
QORMathVector2D QORGetSurface(const QORBaseUnknown* leader);
void QORSetSurface(const QORBaseUnknown* leader, const QORMathVector2D& along);

// What tied a leader that still ends where an element was that is deleted. Null: it was led elsewhere since, or has
// lost none.
QORIDrwAssociativePosition_var QORFindLostEnd(const QORIDrwLeader_var& leader);
