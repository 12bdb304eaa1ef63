// What the geometry of a part is, whatever the form that it is stored in.
#pragma once

#include "host/modeler/factory.h"
#include "host/standard/enums.h"

class QORAnn2DGeometry;
class QORIDrawItem;
using QORIDrawItem_var = QORVar<QORIDrawItem>;

class QORAnnCanonicityTool {
 public:
  // How the view of the item looks at the face, and what the face is. Both hold what the caller believes: S_OK when
  // that is so, S_FALSE when one was put right, E_FAIL when the face can't be analysed. With a flag other than 0 the
  // geometry is what the view shows of the face: new, the caller deletes it.
  static HRESULT CheckOrientation(QORFace* face, const QORIDrawItem_var& item, int compute2D, QORAnnViewing* viewing,
                                  QORAnnSurfType* surfaceType, QORAnn2DGeometry** geometry);

  // The edge's own curve when it is a line or a conic. With mode 0 a free-form curve that runs along a line or a circle
  // gives that line or the whole circle, new in the factory. Else null.
  static QORGeometry_var GetCanonicCurveFromEdge(const QOREdge_var& edge, int mode, const QORGeoFactory_var& factory);
};
