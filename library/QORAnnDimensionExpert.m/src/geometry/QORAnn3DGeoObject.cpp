/*
 * Supplies the fallback answers for geometry in space, and two helpers that project points into a
 * view and test them against a plane. GetGeometryList wraps CreateGeometry, which makes the actual
 * geometry, and turns modeler errors into a result code.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeoObject.h"

#include <algorithm>

#include "host/modeler/geometry.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

HRESULT QORAnn3DGeoObject::GetLength(double& length) const {
  // S_FALSE still passes SUCCEEDED, but tells this 0 from a measured length.
  length = 0;
  return S_FALSE;
}

HRESULT QORAnn3DGeoObject::InnerRelimitation(const QORMathPoint&, const QORMathPoint&, int) { return E_FAIL; }
HRESULT QORAnn3DGeoObject::GetSupportPlane(QORMathPlane&) const { return E_FAIL; }

HRESULT QORAnn3DGeoObject::GetGeometryList(QORListValQORBaseUnknown_var& list, const QORGeoFactory_var& factory) const {
  // The list must come in empty, since callers take the new geometry from its first place.
  if (AnnFails(list.Size() == 0) || AnnMissing(factory)) return E_UNEXPECTED;
  QORGeometry_var geometry;
  try {
    const HRESULT result = CreateGeometry(factory, geometry);
    if (FAILED(result)) return result;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    return E_FAIL;
  }
  if (!geometry) return E_FAIL;
  list.Append(geometry);
  return S_OK;
}

QORMathPoint2D QORAnn3DGeoObject::ToView(const QORMathPoint& point, const QORMathPlane& view) {
  QORMathPoint2D seen;
  view.Project(point, seen.x, seen.y);
  return seen;
}

// An empty list of points counts as included.
bool QORAnn3DGeoObject::AreIncluded(std::initializer_list<QORMathPoint> points, const QORMathPlane& plane) {
  return std::all_of(points.begin(), points.end(), [&plane](const QORMathPoint& point) {
    return Distance(point, plane) < GetAnnTolerance(AnnLength);
  });
}
