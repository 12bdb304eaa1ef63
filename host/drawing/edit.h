// Elements of a sketch as those see them who move them. For the sources of the host alone.
#pragma once

#include <vector>

#include "host/features/feature.h"
#include "host/math/math2d.h"

// The attribute "Data" of an element after a motion.
std::vector<double> QORTransformElementData(const QORBaseUnknown& element, std::vector<double> data,
                                            const QORMathTransformation2D& t);

// Takes along what is tied to a place on a circle or an arc that turns: the place is kept as an angle from the right of
// the view.
void QORTurnTies(const QORBaseUnknown_var& curve, double radians);

// An element of a sketch that is no axis.
bool QORIsDrawnElement(const QORBaseUnknown_var& element);
bool QORIsFreeElement(const QORBaseUnknown_var& element);  // and not fixed
