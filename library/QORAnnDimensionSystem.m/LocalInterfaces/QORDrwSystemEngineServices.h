// How the layouts of all kinds move a value.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

struct QORDrwSystemEngineServices {
  // Puts the value's reference point there.
  static HRESULT PlaceValue(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target);
  // Puts the middle of the value's box there, as far as the dimension line leaves it free. A value that stands level
  // with it stays where it is.
  static HRESULT MoveValueTo(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target);
  // Both lists by rising keys; members with the same key keep their order.
  static void SortByKeys(SystemMembers& members, std::vector<double>& keys);
};
