// How a dimension keeps its place while what it measures turns, or its view does: on its side of the elements, at the
// same ends and outlines of them, and in the same sector.
#pragma once

#include <functional>
#include <optional>

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionParts.h"

void StorePosition(const DimensionParts& parts, const QORMathPoint2D& position);  // where the next build starts from
bool IsPlacedByElement(int positioningMode);

// ---- As the elements turn

// The distance of the line from its elements counts upwards, whichever way they run. As they turn past the vertical, it
// has to count the other way for the line to stay on their side.
bool HasChangedSides(const StoredPoints& old, QORAnnDescription& description);

// Whether a line that has turned past the vertical is read from its other end now. From there count the place of the
// value, and the left and right of a circle.
bool IsReadFromOtherEnd(QORMathVector2D before, QORMathVector2D now);
void MirrorOffset(const DimensionParts& parts);  // of the value

// Left is right when the part has turned and the dimension is read from its other end since. What was only moved past
// the other element, like an eccentric bore, is measured on the same side as before.
bool HasExchangedSides(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description);
void StoreOrder(const DimensionParts& parts, QORAnnDescription& description);  // of the elements, for that question
// Where a dimension ends on its elements has a left and a right.
void ExchangeSides(const QORICst_var& constraint, int QORAnnAssociativity::*member, int left, int right);

// ---- As what it measures grows, shrinks or breaks up

// The place of a line counts from the end of the edge, or piece of a cut face, that it measures. But a line outside of
// all that the view shows keeps its distance from that. None: the line is right, or something else has moved it since.
// Systems place their lines themselves.
std::optional<QORMathPoint2D> FindPlaceOutside(const DimensionParts& parts, const StoredPoints& old,
                                               QORAnnDescription& description);
void StorePlaceOutside(const DimensionParts& parts, QORAnnDescription& description);  // for that question

// ---- As the view turns

// The plane of the view when the dimension was computed last. None: it wasn't stored.
std::optional<QORMathPlane> ReadPlane(const QORIProperty_var& properties);
void StorePlane(const DimensionParts& parts, const QORMathPlane& plane);
bool IsSamePlane(const QORMathPlane& first, const QORMathPlane& second);  // with the same axes

// What is kept in the axes of the view goes along when these are laid anew in the same plane, or look at it from
// behind: the line stays on its side of the part.
void FollowView(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now, StoredPoints& old,
                QORMathPoint2D& position, Positioning& wanted);

// ---- Angles (KeptAngle.cpp). Compute fills the description for another sector; false: it can't.

using ComputeSector = std::function<bool(int sector)>;

// What is cut, or seen edge-on, may run the other way in a view that was turned: then another sector is the same angle.
void KeepAngle(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description,
               const ComputeSector& compute);
// A line of a part may run the other way once the part has changed, as a step that led inwards and leads outwards now.
// Then another sector has the same arms.
void KeepArms(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description,
              const ComputeSector& compute);

// Lines that turn past the parallel meet on their other side from then on. The angle between them is then the one of
// the opposite arms, in the other order. What drives the lines counts on, all the way round.
std::optional<int> FindSectorPastParallel(const DimensionParts& parts, const StoredPoints& old,
                                          QORAnnDescription& description);

// Beside which end of the lines the arc stands. None: something else has moved it since.
QORAnnArcPlace ReadArcPlace(const DimensionParts& parts, double radius);
void StoreArcPlace(const DimensionParts& parts, const QORAnnArcPlace& place, double radius);
