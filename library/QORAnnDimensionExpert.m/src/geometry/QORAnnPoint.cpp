/*
 * Expresses a 3D point in the coordinates of a plane, or creates it as a point in a modeler
 * factory. The projections share one conversion and differ in the form of their result.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint.h"

#include "host/modeler/factory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"

unsigned char QORAnnPoint::IsIncluded(const QORMathPlane& plane) const { return AreIncluded({point_}, plane); }

HRESULT QORAnnPoint::ProjectOnPlane(const QORMathPlane& plane, QORMathPoint2D& projection) const {
  projection = ToView(point_, plane);
  return S_OK;
}

HRESULT QORAnnPoint::ProjectOnPlane(const QORMathPlane& plane, QORAnnPoint2D& projection) const {
  projection = QORAnnPoint2D(ToView(point_, plane), Configuration());
  return S_OK;
}

// The result is allocated here and handed over to the caller; the pointer's former value is
// overwritten, not deleted.
HRESULT QORAnnPoint::ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const {
  projection = new QORAnnPoint2D(ToView(point_, plane), Configuration());
  return S_OK;
}

HRESULT QORAnnPoint::CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const {
  geometry = factory->CreatePoint(point_);
  return S_OK;
}
