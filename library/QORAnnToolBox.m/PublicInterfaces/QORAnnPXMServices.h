// Short ways through the geometric modeler. What an operation needs for itself is gone when it returns: the only
// objects that stay are those it hands out, in the container named with it.
#pragma once

#include "host/modeler/factory.h"

// A container for the geometry that one operation needs. It closes with everything in it when the operation ends.
class QORAnnTemporaryContainer {
 public:
  QORAnnTemporaryContainer() : factory_(QORCreatePXMContainer(0.001)) {}
  QORAnnTemporaryContainer(const QORAnnTemporaryContainer&) = delete;
  QORAnnTemporaryContainer& operator=(const QORAnnTemporaryContainer&) = delete;
  ~QORAnnTemporaryContainer() { QORClosePXMContainer(factory_); }

  operator const QORGeoFactory_var&() const { return factory_; }
  const QORGeoFactory_var& operator->() const { return factory_; }

 private:
  const QORGeoFactory_var factory_;
};

class QORAnnPXMServices {
 public:
  // A copy in the container. Null when there is none to be had.
  static QORGeometry_var CloneGeometry(const QORBaseUnknown_var& object, const QORGeoFactory_var& factory);

  // Takes new geometry out of its container: the answer is the same, and lives as long as its handle. Null gives null.
  static QORGeometry_var TakeOut(const QORGeometry_var& made);
  // Takes the object out of its container, if it still is in one. Null is allowed; always S_OK.
  static HRESULT DeleteTheGeometry(const QORPXMObject_var& object);

  // Where the unbounded line through both points meets a face's surface or an edge's curve, nearest to p1. Untouched
  // when they do not meet.
  static void GetNearestIntersectionPoint(const QORBaseUnknown_var& faceOrEdge, const QORMathPoint& p1,
                                          const QORMathPoint& p2, QORMathPoint& nearest);

  // The silhouette of the faces as the view plane sees it, in the container of the first one. S_OK and null: they have
  // none.
  static HRESULT ComputeReflectLines(const QORListValQORBaseUnknown_var& faces, const QORMathPlane& viewPlane,
                                     QORBody_var& lines);

  static HRESULT CreateBodyFromCell(const QORGeoFactory_var& factory, const QORCell_var& cell, QORBody_var& body);
  static HRESULT CreateSkinBody(const QORGeoFactory_var& factory, const QORMathPlane& plane,
                                QORBody_var& body);  // the whole plane as one face

  static HRESULT IntersectSurfaceWithCell(const QORCell_var& cell, const QORMathPlane& plane,
                                          unsigned char& intersects);

  // S_OK: the point falls on one of the faces, along the direction in either sense or, without one, at right angles.
  // S_FALSE: it does not.
  static HRESULT ProjectPointOnFaces(const QORMathPoint& point, const QORListValQORBaseUnknown_var& faces,
                                     const QORMathDirection* direction);
};
