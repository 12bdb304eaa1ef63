/*
 * Gives a drawing element its place in space and holds a copy of it as a curve or point. Questions
 * go to the held object or, where the modeler is needed, to geometry built for the purpose in a
 * temporary container. Such geometry is used only while its container lives.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

QORAnn3DGeometry::QORAnn3DGeometry(const QORBaseUnknown_var& element, const QORAnnConfiguration& configuration) {
  const QORIDrwEltInView_var inView = element;
  const QORI2DEquivalentGeometry_var source = element;
  // Whatever isn't an element in a view with geometry to build leaves the object empty.
  if (!inView || !source) return;
  // Only the drawing's own factory gives the element its place in space.
  const QORISpecObject_var view = inView->GetParentView();
  const QORIDrwAccessContainer_var container = view ? view->GetFeatContainer() : QORIContainer_var();
  if (AnnMissing(container)) return;
  const QORGeoFactory_var factory = container->GetGeoFactory();
  if (AnnMissing(factory)) return;

  QORGeometry_var geometry;
  unsigned char isNew = 0;
  if (FAILED(source->BuildGeometry(factory, geometry, isNew))) return;
  if (const QORCurve_var curve = geometry) {
    const QORAnnCurve held(curve, configuration);
    // The local object ends with this block, so SetObject has to keep a copy and not the address.
    SetObject(&held);
  } else if (const QORPoint_var point = geometry) {
    const QORAnnPoint held(point->GetPoint(), configuration);
    SetObject(&held);
  }
  // Geometry that was there before belongs to the drawing and must stay. Only what BuildGeometry
  // made for this call is removed, and only after it has been copied above.
  if (!isNew) return;
  // The support has to be fetched while the flat curve still exists, hence before the curve itself
  // is deleted.
  if (const QORPCurve_var flat = geometry) QORAnnPXMServices::DeleteTheGeometry(flat->GetSupport());
  QORAnnPXMServices::DeleteTheGeometry(geometry);
}

// The circle itself, also when it is the flat one of a drawing element.
static QORCircle_var GetCircleInSpace(const QORCurve_var& curve, const QORGeoFactory_var& factory) {
  const QORPCircle_var flat = curve;
  if (!flat) return curve;
  QORMathPlane plane = flat->GetSupport()->GetPlane();
  const QORMathPoint2D centre = flat->GetCenter();
  // The new circle is centred on the origin of its plane, so the origin moves to the old centre
  // first.
  plane.SetOrigin(plane.EvalPoint(centre.x, centre.y));
  return factory->CreateCircle(flat->GetRadius(), plane, flat->GetStartAngle(), flat->GetEndAngle());
}

// Only a general curve with approximate set is approximated; otherwise a copy is given if a circle
// is held. The approximated circle is made with new and belongs to the caller, and null means that
// no circle was found.
QORAnnCircle* QORAnn3DGeometry::AsCircle(unsigned char approximate) const {
  if (GetGeometryType() != d3Curve || !approximate) return CopyAs<QORAnnCircle>(d3Circle);
  const QORAnnTemporaryContainer own;
  const QORCurve_var curve = GetGeometry(own);
  QORCurve_var found;
  if (!curve || FAILED(QORAnnCurvesServices::GetApproximateGeometry(curve, found))) return nullptr;
  const QORCircle_var circle = GetCircleInSpace(found, own);
  if (!circle) return nullptr;
  QORAnnConfiguration configuration;
  GetObject()->GetAnnConfig(configuration);
  return new QORAnnCircle(circle, configuration);
}

QORGeometry_var QORAnn3DGeometry::GetGeometry(const QORGeoFactory_var& factory) const {
  if (!GetObject()) return nullptr;
  QORListValQORBaseUnknown_var list;
  // These lists count from 1, so this is the first entry.
  if (SUCCEEDED(GetObject()->GetGeometryList(list, factory))) return list[1];
  AnnReport("method QORAnn3DGeometry::GetGeometry() fails");
  return nullptr;
}

HRESULT QORAnn3DGeometry::GetLength(double& length) const {
  return GetObject() ? GetObject()->GetLength(length) : E_FAIL;
}

unsigned char QORAnn3DGeometry::IsIncluded(const QORMathPlane& plane) const {
  return GetObject() && GetObject()->IsIncluded(plane);
}

HRESULT QORAnn3DGeometry::ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeometry& projection) const {
  if (!GetObject()) return E_FAIL;
  QORAnn2DGeoObject* projected = nullptr;
  const HRESULT result = GetObject()->ProjectOnPlane(plane, projected);
  // Takes over the projected object, so that it is freed on each way out, even if the result is a
  // failure. Set2DGeoObject must copy it, as it ends with this method.
  const std::unique_ptr<QORAnn2DGeoObject> owner(projected);
  if (projected) projection.Set2DGeoObject(projected);
  return result;
}

HRESULT QORAnn3DGeometry::DistanceWithPoint(const QORMathPoint& point, double& distance, int* nearerEnd) const {
  distance = -1;
  if (AnnMissing(GetObject())) return E_UNEXPECTED;
  // A point has no curve to project onto, so it is answered here, and nearerEnd stays untouched.
  if (GetGeometryType() == d3Point) {
    distance = GetObject()->GetStartPoint().DistanceTo(point);
    return S_OK;
  }
  const QORAnnTemporaryContainer own;
  const QORCurve_var curve = GetGeometry(own);
  QORCrvParam place;
  if (AnnFails(QORAnnCurvesServices::SimpleProjectionCurve3D(curve, point, nullptr, place, distance)))
    return E_UNEXPECTED;
  const QORCrvLimits limits = curve->GetLimits();
  // Compares parameters, not lengths: 1 is the low end, 2 the high one. With limits 0 and 10, a
  // place at 7 gives 2, as 3 < 7; the exact middle gives 1.
  if (nearerEnd) *nearerEnd = limits.GetHigh() - place < place - limits.GetLow() ? 2 : 1;
  return S_OK;
}
