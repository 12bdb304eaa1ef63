#pragma once

#include "host/math/math2d.h"
#include "interfaces/dimension.h"

// In which the other members of a system follow its first one: along the line of that. While this has no length, since
// what it measures lies level, square to that. Zero: these are only points.
QORMathVector2D GetLineDirection(const QORIDrwDimDimension_var& dimension);

// For one that has left its row, or leads it from now on: it is still measured as that ran. This direction turns with
// its elements, also where they belong to several components. The dimension has to be built again.
HRESULT MeasureAlongRow(const QORIDrwDimDimension_var& dimension, double degrees);
