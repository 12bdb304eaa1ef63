// The geometry of constraints, on plain shapes: what they measure.
#pragma once

#include <optional>
#include <vector>

#include "host/drawing/seen_shape.h"
#include "host/standard/enums.h"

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

// How far the second end of a distance lies from the first one. The way is the direction that is asked for, else the
// left normal of the line that the distance is square to, else that from end to end. Against the way it is negative.
struct QORGap {
  QORMathDirection2D way;
  double length;
};
// Between points the line is null. Nothing: the direction runs along the line.
std::optional<QORGap> QORFindGap(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                 const QORMathDirection2D* line, const std::optional<QORMathDirection2D>& direction);

// On which side of its line, or along its direction, the second element of a distance lies: 0 for the way above, π
// against it. Of an angle, to which side the second line turns: 0 for the left. Nothing: the elements touch or are
// parallel, or points tell it by themselves.
std::optional<double> QORFindSide(const QORCstGeometry& constraint);

// The radians by which the second line has to turn for the angle to have the value, with the sector kept. The side
// tells where to when the lines are parallel. Nothing: no angle has that value.
std::optional<double> QORFindTurn(const QORCstGeometry& constraint, double degrees, double side = 0);
