/*
 * Moves the two points of a dimension line in place: turned about the centre, shifted radially by
 * the outward share of a motion, or slid square to the line that joins them.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimLineMover.h"

#include "host/drawing/records.h"

void QORDrwDimLineMover::Rotate(double degrees) {
  first_ = first_.Rotated(centre_, degrees * QORDegreeToRadian);
  second_ = second_.Rotated(centre_, degrees * QORDegreeToRadian);
}

void QORDrwDimLineMover::MoveCircular(const QORMathVector2D& motion) {
  // The middle vector vanishes when the centre lies halfway between both points. No outward
  // direction exists then, so nothing moves.
  const QORMathVector2D toFirst = first_ - centre_, toSecond = second_ - centre_, toMiddle = (toFirst + toSecond) / 2;
  const double shortest = GetDrwTolerance(DrwNumeric);
  for (const QORMathVector2D& way : {toFirst, toSecond, toMiddle})
    if (way.Norm() <= shortest) return;
  const double outwards = QORMathDirection2D(toMiddle) * motion;
  first_ += outwards * QORMathDirection2D(toFirst);
  second_ += outwards * QORMathDirection2D(toSecond);
}

void QORDrwDimLineMover::MoveLinear(const QORMathVector2D& motion) {
  const QORMathVector2D line = second_ - first_;
  if (line.Norm() <= GetDrwTolerance(DrwLength)) return;
  const QORMathDirection2D normal = Turned(line);
  const QORMathVector2D across = (normal * motion) * normal;
  first_ += across;
  second_ += across;
}
