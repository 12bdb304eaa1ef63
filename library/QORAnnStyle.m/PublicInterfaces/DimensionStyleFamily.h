#pragma once

#include "interfaces/dimension.h"
#include "interfaces/standard.h"

// The family of the styles that fit the dimension, such as "RadiusDimension": one for all dimensions that measure the
// same. Standards that don't tell curvilinear lengths from others have them in the family of distances.
const char* GetDimensionStyleFamily(const QORIDrwDimDimension_var& dimension);

// How far that family has values off their lines, where the standard leaves that free.
HRESULT GetDefaultValueOffsetY(QORIDrwStandard& standard, const QORIDrwDimDimension_var& dimension, double& offset);
