// How the line of a dimension keeps its place: on its side of the elements as they turn, outside of the part as they
// move with that (PlaceOutside.h), and where it was on the part when the view turns in its plane, or looks from behind.
// When the view leans, it keeps its distance from its elements.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

void StorePosition(const DimensionParts& parts, const QORMathPoint2D& position);  // where the next build starts from
bool IsPlacedByElement(int positioningMode);

// Along which a distance is measured, whatever its elements tell.
struct GivenDirection {
  int lineMode = DrwDimDirectionRep;  // or one of the axes
  QORMathVector2D vector;
};

// The dimension as it was drawn last. Nothing of it is stored until the next one is computed.
struct LastDrawing {
  LastDrawing(const DimensionParts& parts, const QORMathPoint2D& position) : points(parts), position(position) {
    positioning.mode = parts.line->GetPositioning(positioning.shift, positioning.domain);
  }

  StoredPoints points;
  QORMathPoint2D position;
  Positioning positioning;
  int sector = DrwDimNoSector;
  std::optional<GivenDirection> direction;  // none: as it is stored
  bool isReadFromOtherEnd = false;          // its value has to change sides
};

// ---- As the elements turn

// The distance of the line from its elements counts upwards, whichever way they run. As they turn past the vertical, it
// has to count the other way for the line to stay on their side. So it has where the part is mirrored or turned, and
// takes that side along.
bool HasChangedSides(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description);
void StoreUpwards(const DimensionParts& parts, QORAnnDescription& description);  // for that question

// Whether a line that has turned past the vertical is read from its other end now. From there count the place of the
// value, and the left and right of a circle.
bool IsReadFromOtherEnd(const QORMathVector2D& before, const QORMathVector2D& now);
// Seen in the direction that the line is read in: of a round size that has turned past upright, or across its circle,
// the one on the side of its place. So it is for a chamfer, whose value stands where the corner was, and in a row,
// where each value stands on the piece of its line that the others leave free.
bool HasArrowElsewhere(const DimensionParts& parts, const QORMathVector2D& before, const QORMathVector2D& now);
void MirrorOffset(const DimensionParts& parts);  // of the value
// Along an arc that has another radius now, for the value to stay at its angle.
void ScaleOffset(const DimensionParts& parts, double factor);

// ---- As what it measures grows, shrinks or breaks up (of lengths: PlaceOutside.h)

// Beside which end of the lines the arc of an angle stands. None: something else has moved it since.
QORAnnArcPlace ReadArcPlace(const DimensionParts& parts, double radius);
void StoreArcPlace(const DimensionParts& parts, const QORAnnArcPlace& place, double radius);

// A value beside its circle stays as far from it on paper, where that also grows with the scale of its view. One that
// stands on the line within keeps its share of that.
void KeepValueByCircle(const DimensionParts& parts, double lineLength);

// A bend has another radius at each place. As it moves, the dimension goes along with the place that it measures.
void CarryAlongBend(const DimensionParts& parts, const QORAnn2DGeometry& bend, LastDrawing& last);
// How much of a curve lies before a place on it, by its parameter.
double FindShare(const QORAnn2DGeometry& curve, const QORMathPoint2D& place);
void StoreBendPlace(const DimensionParts& parts, const QORAnn2DGeometry& bend, const QORMathPoint2D& measured);

// ---- As the view turns, or a component does

// What is kept in the axes of the view goes along when these are laid anew in the same plane, or look at it from
// behind: the line stays on its side of the part. Whoever is dragging the line says himself where it shall be.
enum class LineMoves { WithPart, ByHand };
void CarryDrawing(const DimensionParts& parts, const SeenPlanes& then, const SeenPlanes& seen, LineMoves moves,
                  LastDrawing& last);
// How the direction that it is measured along lies in the part, from the moment when it is chosen.
void StoreDirection(const DimensionParts& parts, const SeenPlanes& now);
void TurnLine(const DimensionParts& parts, const GivenDirection& direction);  // as the view has turned it
// Only that: a line on the outline of a round face stays on the same one when the view looks from behind. The outline
// of a component that turns about its axis looks as before, and an angle to it stays the same.
void CarryOutlines(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now);
// The ends belong to two components, and each has moved by itself, or the view leans. Only the feet go along,
// where the distance starts on its elements: it stays at the same corner, or end of an arc.
void CarryEnds(const DimensionParts& parts, const SeenPlanes& before, const SeenPlanes& now, LastDrawing& last);
