// Lets a dimension drive what it measured, or measure what it drove.
#pragma once

#include "host/drawing/constraints.h"
#include "interfaces/dimension.h"

// Another constraint on the same elements takes the place of the present one. Nothing changes when there can be none.
void SwitchDimensionMode(const QORIDrwDimDimension_var& dimension, const QORICst_var& constraint,
                         const QORUnicodeString& mode);
