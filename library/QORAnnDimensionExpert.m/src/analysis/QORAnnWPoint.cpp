/*
 * Turns a vertex or a bare point into the point geometry that a dimension attaches to, and fails
 * when the element is neither or has no point.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWPoint.h"

#include "host/modeler/topology.h"

HRESULT QORAnnWPoint::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity&) {
  if (!annotable_) return E_FAIL;
  QORBaseUnknown_var element;
  annotable_->GetGeometry(element);
  const QORVertex_var vertex = element;
  const QORPoint_var point = vertex ? vertex->GetPoint() : QORPoint_var(element);
  if (!point) return E_FAIL;
  geometry = QORAnnPoint(point->GetPoint(), GetWireConfiguration());
  MeasurePick(geometry);
  return S_OK;
}
