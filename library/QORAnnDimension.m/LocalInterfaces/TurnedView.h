// How a dimension goes along when its view turns, or a component does: its line stays on its side of the part, and it
// starts at the same corners.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

// What is kept in the axes of the view goes along when these are laid anew in the same plane, or look at it from
// behind: the line stays on its side of the part. Whoever is dragging the line says himself where it shall be.
enum class LineMoves { WithPart, ByHand };
void CarryDrawing(const DimensionParts& parts, const SeenPlanes& then, const SeenPlanes& seen, LineMoves moves,
                  LastDrawing& last);
// Only that: a line on the outline of a round face stays on the same one when the view looks from behind. The outline
// of a component that turns about its axis looks as before, and an angle to it stays the same.
void CarryOutlines(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now);
// The ends belong to two components, and each has moved by itself, or the view leans. Only the feet go along,
// where the distance starts on its elements: it stays at the same corner, or end of an arc.
void CarryEnds(const DimensionParts& parts, const SeenPlanes& before, const SeenPlanes& now, LastDrawing& last);
