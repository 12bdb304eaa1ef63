// The geometry of constraints, on plain shapes: what they measure, and how an element has to move to give them another
// value.
#pragma once

#include <optional>
#include <vector>

#include "host/drawing/enums.h"
#include "host/sketch/shape.h"

// How the value of an angle is read from the angle A between the directions of two lines, never above 180 degrees.
enum QORCstSector : int {
  CstSectorNone = -1,  // as the first
  CstSector1 = 1,      // A
  CstSector2,          // 180 + A
  CstSector3,          // 180 - A
  CstSector4           // 360 - A
};

struct QORCstGeometry {
  int kind = CstDistance;  // QORCstKind
  QORSeenShape elements[3];
  std::optional<QORMathDirection2D> direction;  // distances and lengths are measured along it
  int sector = CstSectorNone;
  // QORDrwDimAngleSector: an angle between lines that a dimension shows runs counter-clockwise from arm to arm, up to
  // the full circle. Without it, the sector counts.
  int arms = DrwDimNoSector;
};

// Millimetres and degrees. One value; of a chamfer three: its length along the reference edge, its angle to that edge,
// and its length along the other one. Nothing when such elements can't be measured in that way: a distance needs lines
// that are parallel.
std::vector<double> QORMeasure(const QORCstGeometry& constraint);

// Dimensions name an angle by its arms (QORDrwDimAngleSector), constraints by its value. Which names mean the same
// angle depends on the side on which the second line lies. Between anything but lines there is none.
int QORToDimensionSector(const QORCstGeometry& constraint);
int QORToCstSector(const QORCstGeometry& constraint, int dimensionSector);
// The value that the same lines have in another sector.
double QORReadInSector(double degrees, int fromSector, int toSector);

// The motions of its element 0 or 1 that give the constraint the value, the best first; each keeps the shape of the
// element, but may change its size. Lines become parallel where a distance between them is wanted. Empty: there is
// none.
std::vector<QORMathTransformation2D> QORSolve(const QORCstGeometry& constraint, int moved, double value);

// Turns, scales and shifts so that two points come to their new places. Two equal points can only be shifted.
QORMathTransformation2D QORMoveBoth(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                    const QORMathPoint2D& newFirst, const QORMathPoint2D& newSecond);
