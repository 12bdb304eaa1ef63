#pragma once

#include "host/math/math2d.h"
#include "interfaces/dimension.h"

// In which the other members of a system follow its first one: along the line of that. While this has no length, since
// what it measures lies level, square to that. Zero: these are only points.
QORMathVector2D GetLineDirection(const QORIDrwDimDimension_var& dimension);
