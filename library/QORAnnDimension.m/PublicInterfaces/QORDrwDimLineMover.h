// Moves the ends of a dimension line, straight or on an arc, without turning its extension lines.
#pragma once

#include "host/math/math2d.h"

class QORDrwDimLineMover {
 public:
  QORDrwDimLineMover(const QORMathPoint2D& first, const QORMathPoint2D& second, const QORMathPoint2D& centre)
      : first_(first), second_(second), centre_(centre) {}

  QORMathPoint2D GetFirstPoint() const { return first_; }
  QORMathPoint2D GetSecondPoint() const { return second_; }

  void Rotate(double degrees);  // about the centre
  // Both ends along their own radius, by the share of the motion that leads away from the centre through the middle of
  // the arc. Nothing moves when that direction isn't defined: an end on the centre, or both opposite each other.
  void MoveCircular(const QORMathVector2D& motion);
  // Both ends by the share of the motion that leads across the line. A line without length stays.
  void MoveLinear(const QORMathVector2D& motion);

 private:
  QORMathPoint2D first_, second_, centre_;
};
