// Services for several pieces of geometry at once.
#pragma once

#include "host/modeler/geometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeoObject.h"

class QORAnnCircle;
class QORAnnEllipse;
class QORAnnLine;

class QORAnnTopoServices {
 public:
  // The one line, arc or elliptic arc that the pieces make together, in whatever order they come. They must be of one
  // kind, lie on the same line, circle or ellipse, arcs in the same sense, and leave no gap. New, the caller deletes
  // it; null when they make none.
  static QORAnn3DGeoObject* MergeGeoObjects(const QORListPtrQORAnn3DGeoObject& pieces,
                                            const QORAnnConfiguration& configuration);
  static QORAnnLine* MergeLines(const QORListPtrQORAnn3DGeoObject& pieces);
  static QORAnnCircle* MergeCircles(const QORListPtrQORAnn3DGeoObject& pieces);
  static QORAnnEllipse* MergeEllipses(const QORListPtrQORAnn3DGeoObject& pieces,
                                      const QORAnnConfiguration& configuration);

  // A moved copy that lives as long as its handle.
  static HRESULT GetTransformedGeometry(const QORGeometry_var& geometry, const QORMathTransformation& transformation,
                                        QORGeometry_var& result);
};
