// The texts of a coordinate dimension: "X = 12.500mm".
#pragma once

#include "host/knowledge/parameter.h"

// The value of a length parameter as the display settings for numbers say; "" when it has no unit.
QORUnicodeString FormatParameterValue(const QORINzkParm_var& parameter, int decimals, bool withUnit);

// Rounded half away from zero to 0 to 9 decimals. Very small and very large numbers get an exponent. Without trailing
// zeros only a whole number loses its decimals.
QORUnicodeString FormatReal(double value, int decimals, bool withTrailingZeros);
