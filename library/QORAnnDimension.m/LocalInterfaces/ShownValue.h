// The number that a dimension shows on the sheet, and who reads it: notes, rules and formulas by its parameter, limits
// of fits by the size.
#pragma once

#include <functional>

#include "interfaces/dimension.h"

// In millimetres or radians: half of a symmetric dimension tells the size of both sides, while its value is the length
// of its line.
double GetShownValue(const QORIDrwDimDimension_var& dimension);
// Whatever changes that number does it in here: limits that come from a fit become those of the new size, and the
// dimension's parameter follows. Limits that somebody types beside it don't change it.
void ChangeShownValue(const QORIDrwDimDimension_var& dimension, const std::function<void()>& change);
// Gives it to that parameter.
void PublishShownValue(const QORIDrwDimDimension_var& dimension);
// Something stands beside the dimension, or reads its parameter.
bool IsFollowed(const QORIDrwDimDimension_var& dimension);
// They are shown in the colour of the dimension while that is marked.
void TellTextsThatQuote(const QORIDrwDimDimension_var& dimension);
