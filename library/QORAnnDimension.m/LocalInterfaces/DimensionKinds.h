// Families of dimension types (QORDrwDimType) that are computed and drawn alike.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"  // IsCurvedLength

// Measured and drawn on the circle itself: their extension lines are arcs about its centre.
constexpr bool IsOnCircle(int type) { return type == DrwDimRadius || type == DrwDimDiameter || type == DrwDimFillet; }
