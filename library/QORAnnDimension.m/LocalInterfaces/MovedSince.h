// What has moved since a dimension was computed last, and how its drawing goes along.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

struct MovedSince {
  MovedSince() = default;  // nothing
  MovedSince(const DimensionParts& parts, QORDrwDimBuildOrigin origin);

  SeenPlanes now;
  std::optional<SeenPlanes> then;  // none: it wasn't stored
  bool hasMoved = false;
  bool hasTurned = false;     // the view has, or the one component with everything that is measured
  bool isFromBehind = false;  // the view looks from there now
};

// What is kept in the axes of the view goes along when these are laid anew in the same plane, or look at it from
// behind: the line stays on its side of the part, also where somebody has moved it since.
void CarryDrawing(const DimensionParts& parts, const MovedSince& since, LastDrawing& last);
