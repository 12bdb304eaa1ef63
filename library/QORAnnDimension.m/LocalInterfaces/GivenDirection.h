// Along which a distance is measured, whatever its elements tell: an axis of the view, or a direction that was given.
// It turns with the part, unless it ran askew in that.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

struct GivenDirection {
  int lineMode = DrwDimDirectionRep;  // or one of the axes
  QORMathVector2D vector;
};

std::optional<GivenDirection> ReadDirection(const DimensionParts& parts);  // none: the elements tell

// How it lies in the part, from the moment when it is chosen.
void StoreDirection(const DimensionParts& parts, const StoredPoints& drawn, const SeenPlanes& now);
// As the view or a component has turned since then. None: as it is stored.
std::optional<GivenDirection> FollowDirection(const DimensionParts& parts, const SeenPlanes& then,
                                              const SeenPlanes& seen);
// Whether it ran askew in its component when it was chosen, which turns without it: then another length of that shows.
bool IsLeftToView(const DimensionParts& parts);
void TurnLine(const DimensionParts& parts, const GivenDirection& direction);  // as that has turned it
// A direction in the axes that its view had when the dimension was computed last, as it lies in this plane of a view.
// Where what it measures is drawn, and no part, it stays.
QORMathVector2D CarryWithPart(const QORIDrwDimDimension_var& dimension, const QORMathVector2D& direction,
                              const QORMathPlane& now);

// Whether it is measured from a line that lies at right angles to this direction, of length 1.
bool LeadsSquarelyToEdge(const DimensionParts& parts, const QORMathVector2D& along);

// Whether the first one of a row ran as its elements lay, and has lost them: it can't tell how the row runs by now.
bool HasLostRow(const QORIDrwDimDimension_var& first);
// How the line of another member runs then: as it did, turned with its ends. None: these have turned apart from each
// other or are seen from elsewhere, or the line had no length.
std::optional<QORMathVector2D> FollowRow(const QORIDrwDimDimension_var& member);
