/*
 * Reduces a sphere to what a view shows of it, a full circle around its centre or the centre point
 * itself, with the constructor storing the placed axis and scaled radius that GetShape works from.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWSphere.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

QORAnnWSphere::QORAnnWSphere(const QORMathPlane& plane, const QORAnnAnnotable* annotable)
    : QORAnnWRound(plane, annotable) {
  if (!annotable_) return;
  const QORSphere_var sphere =
      QORAnnSurfEval(annotable_->GetCanonicalGeometry(-1, 0), QORAnnSurfEval::AsStored, GetWireConfiguration())
          .AsSphere();
  if (AnnMissing(sphere)) return;
  SetAxis(sphere->GetAxis());
  radius_ = sphere->GetRadius() * scale_;
}

HRESULT QORAnnWSphere::ListGeometry(QORAnnListing& listing) {
  listing = {};
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORAnnListing::Entry outline;
  const HRESULT result = GetShape({ctEdge}, outline.geometry);
  if (FAILED(result)) return result;
  outline.record.Contour = ctEdge;
  outline.record.SubElement = 0;
  // Must come before the listing is filled, since that copies pickDistance_.
  MeasurePick(outline.geometry);
  listing = {{outline}, 1, pickDistance_};
  return S_OK;
}

HRESULT QORAnnWSphere::PickShape(QORAnnViewing, const QORMathPoint2D&, Shape& shape) const {
  shape = {IsAxisPicked() ? ctAxis : ctEdge};
  return S_OK;
}

HRESULT QORAnnWSphere::GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const {
  // A radius of 0 means that there is no sphere to show.
  if (radius_ == 0) return E_FAIL;
  if (shape.contour == ctAxis || shape.contour == ctUndefined) {
    geometry = QORAnnPoint(axis_.GetOrigin(), GetWireConfiguration());
    return S_OK;
  }
  if (shape.contour != ctEdge) return E_FAIL;
  QORMathDirection u, v;
  plane_.GetDirections(u, v);
  // From any direction a sphere appears as a circle of its own radius, so the directions of the
  // plane suffice. The centre stays that of the sphere and isn't moved into the plane.
  geometry = QORAnnCircle(axis_.GetOrigin(), radius_ * u, u, v, QOR2PI, GetWireConfiguration());
  return S_OK;
}
