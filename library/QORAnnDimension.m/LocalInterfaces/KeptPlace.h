// How the line of a dimension keeps its place: on its side of the elements as they turn, outside of the part as they
// move with that (PlaceOutside.h), and where it was on the part when the view turns in its plane, or looks from behind
// (MovedSince.h). When the view leans, it keeps its distance from its elements.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"

void StorePosition(const DimensionParts& parts, const QORMathPoint2D& position);  // where the next build starts from
bool IsPlacedByElement(int positioningMode);

// The dimension as it was drawn last. Nothing of it is stored until the next one is computed.
struct LastDrawing {
  LastDrawing(const DimensionParts& parts, const QORMathPoint2D& position)
      : points(parts.GetPoints()), position(position) {
    positioning.mode = parts.line->GetPositioning(positioning.shift, positioning.domain);
    if (parts.type == DrwDimAngle) parts.dimension->GetAngleSector(sector);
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

// Whether that distance counts to the right of the direction.
bool CountsDownwards(const QORMathVector2D& along, const QORAnnConfiguration& configuration);

// Whether a line is read from its start to its end by now, or no longer so. From where it is read count the place of
// the value, and the left and right of a circle.
bool IsReadOtherWay(QORMathVector2D before, QORMathVector2D now);
// Seen in the direction that the line is read in: of a round size that has turned past upright, or across its circle,
// the one on the side of its place. So it is for a chamfer, whose value stands where the corner was, and in a row,
// where each value stands on the piece of its line that the others leave free.
bool HasArrowElsewhere(const DimensionParts& parts, const QORMathVector2D& before, const QORMathVector2D& now);
void MirrorOffset(const DimensionParts& parts);  // of the value
// Along an arc that has another radius now, for the value to stay at its angle.
void ScaleOffset(const DimensionParts& parts, double factor);

// The places where its lines are cut off or interrupted, which belong to what it measures.
void TransformCuts(const QORIDrwDimDimension_var& dimension, const QORMathTransformation2D& transformation);

// ---- As what it measures grows, shrinks or breaks up

// Beside which end of the lines the arc of an angle stands. None: something else has moved it since.
QORAnnArcPlace ReadArcPlace(const DimensionParts& parts, double radius);
void StoreArcPlace(const DimensionParts& parts, const QORAnnArcPlace& place, double radius);

// A value beside what it measures stays as far from it on paper, where that also grows with the scale of its view. One
// that stands on the line within keeps its share of that.
void KeepValueBesideLine(const DimensionParts& parts, double lineLength);
