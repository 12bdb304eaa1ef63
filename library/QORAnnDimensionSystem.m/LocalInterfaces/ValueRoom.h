// The room that values need between the dimension lines of a staircase: no line runs through the value of the other
// one, and no value covers the other.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Where the value of a member stands, and how far it reaches from its line. One that isn't drawn, or that the user has
// put elsewhere, needs no room.
class ValueRoom {
 public:
  ValueRoom(const QORIDrwDimDimension_var& member, const QORMathVector2D& outwards);  // the way from line to line

  // How many steps, as a length, the next line has to stand behind this one. At present it stands there.
  double GetDistanceTo(const ValueRoom& next, double present, double step) const;

 private:
  std::vector<QORMathPoint2D> box_;
  QORMathVector2D away_;               // in which the value moves with its line
  double outwards_ = 0, inwards_ = 0;  // from the line
};
