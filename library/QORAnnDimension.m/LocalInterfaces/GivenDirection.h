// Along which a distance is measured, whatever its elements tell: an axis of the view, or a direction that was given.
// It turns with the part.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

struct GivenDirection {
  int lineMode = DrwDimDirectionRep;  // or one of the axes
  QORMathVector2D vector;
};

// How it lies in the part, from the moment when it is chosen.
void StoreDirection(const DimensionParts& parts, const SeenPlanes& now);
// As the view or a component has turned since then. None: as it is stored.
std::optional<GivenDirection> FollowDirection(const DimensionParts& parts, const SeenPlanes& then,
                                              const SeenPlanes& seen);
void TurnLine(const DimensionParts& parts, const GivenDirection& direction);  // as that has turned it
