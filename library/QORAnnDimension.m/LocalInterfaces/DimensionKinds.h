// Families of dimension types (QORDrwDimType) that are computed and drawn alike.
#pragma once

#include "host/drawing/enums.h"

// Measured and drawn on the circle itself: their extension lines are arcs about its centre.
constexpr bool IsOnCircle(int type) { return type == DrwDimRadius || type == DrwDimDiameter || type == DrwDimFillet; }
// The length of a curve.
constexpr bool IsCurvedLength(int type) { return type == DrwDimLengthCurvilinear || type == DrwDimLengthCircular; }
