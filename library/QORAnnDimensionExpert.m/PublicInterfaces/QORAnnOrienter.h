// Tells how a view looks at an element of a part. That decides what can be dimensioned there: a cylinder is a circle
// from above and two lines from the side.
#pragma once

#include "host/math/math3d.h"
#include "host/runtime/object.h"
#include "host/standard/enums.h"

class QORAnnWire;

class QORAnnOrienter {
 public:
  virtual ~QORAnnOrienter() = default;

  // Of a round face: how its axis lies. Of a planar one: vwAxisInPlane shows its true shape, vwAlongAxis its edge. A
  // sphere looks the same from everywhere: vwAlongAxis.
  virtual QORAnnViewing GetOrientation() const = 0;

  // For a face or surface, and a view plane in its coordinates. New, the caller deletes it; null for a free-form one.
  static QORAnnOrienter* Create(const QORBaseUnknown_var& element, const QORMathPlane& plane);
  // Asks the analyzer, which the orienter doesn't own. New, the caller deletes it.
  static QORAnnOrienter* Create(QORAnnWire* wire);

  // Between an axis and the normal of a view plane.
  static QORAnnViewing GetOrientation(const QORMathDirection& axis, const QORMathDirection& normal);
};
