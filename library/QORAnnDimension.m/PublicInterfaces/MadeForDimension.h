// What dimensions make for themselves: connectors, and points that hold the end of a drawn curve (MeasuredPoint.h). It
// goes with its dimension, and nothing else ever does. A point that somebody has drawn on a line is of the same class,
// so whoever makes one marks it. A connector that is handed over to a dimension belongs to it from then on.
#pragma once

#include "host/features/spec_object.h"

void MarkAsMadeForDimension(const QORISpecObject_var& point);
bool IsMadeForDimension(const QORBaseUnknown_var& element);
// Deletes it, unless somebody else has made it or holds on to it.
void DeleteMadeForDimension(const QORBaseUnknown_var& element);
