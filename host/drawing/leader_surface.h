// The line that a leader stands on, so that its triangle stays flat there: also once the leader was cut off from it, or
// the line is gone.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/base.h"

// Along that line, in the view. (0, 0): it stood on none.
QORMathVector2D QORGetSurface(const QORBaseUnknown* leader);
void QORSetSurface(const QORBaseUnknown* leader, const QORMathVector2D& along);
