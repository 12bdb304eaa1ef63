// What the geometry of a part is, whatever the form that it is stored in.
#pragma once

#include "host/modeler/factory.h"

class QORAnnCanonicityTool {
 public:
  // The edge's own curve when it is a line or a conic. With mode 0 a free-form curve that runs along a line or a circle
  // gives that line or the whole circle, new in the factory. Else null.
  static QORGeometry_var GetCanonicCurveFromEdge(const QOREdge_var& edge, int mode, const QORGeoFactory_var& factory);
};
