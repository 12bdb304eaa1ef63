// The common base of the wrappers of 3D geometry, in coordinates of the model (millimetres).
#pragma once

#include <initializer_list>

#include "host/math/math3d.h"
#include "host/runtime/list.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeoObject.h"

class QORAnn2DGeoObject;
class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
class QORGeometry;
using QORGeometry_var = QORVar<QORGeometry>;

class QORAnn3DGeoObject : public QORAnnGeoObject {
  QOR_PLAIN_CLASS(QORAnn3DGeoObject, QORAnnGeoObject)
 public:
  using QORAnnGeoObject::QORAnnGeoObject;

  virtual unsigned char IsIncluded(const QORMathPlane& plane) const = 0;  // it lies in the plane

  // The element as a view on that plane shows it, in the plane's coordinates. New, the caller deletes it; untouched
  // when the answer is an error.
  virtual HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const = 0;

  // With inside, a closed curve answers two distinct points right beside its joint.
  virtual QORMathPoint GetStartPoint(unsigned char inside = 0) const = 0;
  virtual QORMathPoint GetEndPoint(unsigned char inside = 0) const = 0;
  virtual HRESULT GetLength(double& length) const;  // 0 and S_FALSE unless the kind has one

  // Cuts the element back to what lies between two of its points. Of a complete circle or ellipse mode 1 keeps the
  // shorter side, any other what runs from the first to the second. An error leaves the element as it was.
  virtual HRESULT InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode);

  // Appends the element as geometry of the modeler, made in the factory. The list must be empty.
  HRESULT GetGeometryList(QORListValQORBaseUnknown_var& list, const QORGeoFactory_var& factory) const;

  virtual HRESULT GetSupportPlane(QORMathPlane& plane) const;  // E_FAIL unless the kind lies in a single one

 protected:
  virtual HRESULT CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const = 0;

  static QORMathPoint2D ToView(const QORMathPoint& point, const QORMathPlane& view);
  static bool AreIncluded(std::initializer_list<QORMathPoint> points, const QORMathPlane& plane);
};
using QORListPtrQORAnn3DGeoObject = QORList<QORAnn3DGeoObject*>;
