// A dimension that measures the end of a drawn curve holds on to a point there. That is made for the dimension, and
// stays on the curve.
#pragma once

#include "host/drawing/elements_2d.h"

// The ratio is 0 at the start of the curve, and 1 at its end. Null: the curve has no such place.
QORISpecObject_var MakeMeasuredPoint(const QORBaseUnknown_var& curve, double ratio, const QORI2DWFFactory_var& factory);

// A line is measured at its end only where the measure runs along it; the axes of a view have no ends.
bool IsMeasuredAtEnd(const QORBaseUnknown_var& curve, const QORMathDirection2D& direction);
