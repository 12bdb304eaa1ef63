/*
 * Supplies the fallback answers for plane geometry, which stand wherever a derived class gives
 * none of its own, and ties the life of the objects to one shared container. Both constructors
 * join that container and the destructor leaves it, while AtExit closes it.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeoObject.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"

// Being constinit, the container is ready before dynamic initialisation starts, so a static object
// elsewhere can join it at once.
constinit QORAnnSharedContainer QORAnn2DGeoObject::_GeoFactory(AtExit);

int QORAnn2DGeoObject::AtExit() {
  _GeoFactory.Close();
  return 0;
}

QORAnn2DGeoObject::QORAnn2DGeoObject(const QORAnnConfiguration& configuration) : QORAnnGeoObject(configuration) {
  _GeoFactory.Join();
}
// A copy joins for itself, because its destructor leaves like that of the object it came from.
QORAnn2DGeoObject::QORAnn2DGeoObject(const QORAnn2DGeoObject& other) : QORAnnGeoObject(other) { _GeoFactory.Join(); }
QORAnn2DGeoObject::~QORAnn2DGeoObject() { _GeoFactory.Leave(); }

HRESULT QORAnn2DGeoObject::GetLength(double& length) const {
  length = 0;
  return S_OK;
}

HRESULT QORAnn2DGeoObject::InnerRelimitation(const QORMathPoint2D&, const QORMathPoint2D&, int) { return E_FAIL; }
HRESULT QORAnn2DGeoObject::GetProjectedPCurve(QORPCurve_var&) const { return E_FAIL; }
HRESULT QORAnn2DGeoObject::ReverseDirection() { return E_NOTIMPL; }

// Compares nothing but the two ends, so an object that has shrunk to a point counts as closed too.
unsigned char QORAnn2DGeoObject::IsClosed() const {
  return GetStartPoint().DistanceTo(GetEndPoint()) < GetAnnTolerance(AnnLength);
}

unsigned char QORAnn2DGeoObject::IsOffsetable() const {
  AnnReport("unexpected call");
  return 0;
}
HRESULT QORAnn2DGeoObject::GetExtremitiesNormals(QORMathVector2D&, QORMathVector2D&) const {
  AnnReport("unexpected call");
  return E_FAIL;
}
HRESULT QORAnn2DGeoObject::GetTheTwoExtremums(const QORMathDirection2D&, QORMathPoint2D&, QORMathPoint2D&) const {
  AnnReport("unexpected call");
  return E_FAIL;
}
QORAnnCircle2D* QORAnn2DGeoObject::GetLocalCircle(const QORMathPoint2D&) const {
  AnnReport("unexpected call");
  return nullptr;
}
