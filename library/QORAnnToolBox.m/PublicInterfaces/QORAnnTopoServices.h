// Services for several pieces of geometry at once.
#pragma once

#include "host/modeler/geometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeoObject.h"

class QORAnn2DGeometry;
class QORAnnAssociativity;
class QORAnnCircle;
class QORAnnEllipse;
class QORAnnLine;
class QORAnnParent;
class QORAnnPoint2D;
using QORListPtrQORAnnParent = QORList<QORAnnParent*>;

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

  // Which of the parents, from 1, the view shows nearest to the geometry or point. Once one lies along the line that is
  // given, of those after it only others along it count. 0: none shows anything.
  static int FindNearestElement(const QORListPtrQORAnnParent& parents, const QORAnn2DGeometry& geometry);
  static void FindNearestElement(const QORListPtrQORAnnParent& parents, const QORAnnPoint2D& point, int& index);
  // The same, before version 62140 by the distance of the middles.
  static int FindNearestByReferencePoint(const QORListPtrQORAnnParent& parents, const QORAnn2DGeometry& geometry);
  // Which of the parents, all pieces of one face, a record means. The index is -1 when it can't be told: the first
  // parent is no face, or a section cuts the second one.
  static HRESULT FindNearestAnnotable(const QORListPtrQORAnnParent& parents, const QORAnnAssociativity& record,
                                      int& index);
};
