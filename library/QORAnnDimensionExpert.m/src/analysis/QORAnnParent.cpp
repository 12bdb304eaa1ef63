/*
 * Restores the geometry that a dimension was attached to, from the element and the record stored
 * with it. The constructors only gather the view, the elements and the record;
 * Compute2DDataFor3DParent then generates the wireframe and projects it into the view. Finished
 * results are shared through a cache and through a list of analysed records, so that the same
 * parent need not be generated twice.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

#include "host/drawing/generated.h"
#include "host/runtime/system.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"

QORAnnParent::QORAnnParent(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element,
                           const QORAnnAssociativity& record, const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(view, element, configuration) {
  associativity_ = record;
  TakeItem(element);
}

QORAnnParent::QORAnnParent(const QORBaseUnknown_var& view, const QORListValQORBaseUnknown_var& elements,
                           const QORAnnAssociativity& record, const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(view, elements, configuration) {
  associativity_ = record;
  // Lists count from 1. Only the constructors for a single element call TakeItem, so a drawing
  // item must not come in here as the first of a list.
  if (elements.Size()) AnnFails(!QORIDrawItem_var(elements[1]), "an item stands alone");
}

// For callers that have a plane of their own: the base gets no view, so the view is set by hand
// and the construction uses the given plane.
QORAnnParent::QORAnnParent(const QORMathPlane& plane, const QORBaseUnknown_var& element,
                           const QORAnnAssociativity& record, const QORBaseUnknown_var& view,
                           const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(configuration) {
  view_ = view;
  associativity_ = record;
  MainConstruction(plane, element);
  TakeItem(element);
}

QORAnnParent::QORAnnParent(const QORIDrwConnector_var& connector, const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(configuration) {
  if (AnnMissing(connector)) return;
  QORListValQORBaseUnknown_var cells;
  QORCntrTopoUtilities::GetTopology(connector, cells);
  TakeFrom(connector, cells);
}

// The cheapest source comes first: the cache, then the analysed records, then a new generation.
// S_OK comes back even when nothing could be generated; the wireframe is empty then.
HRESULT QORAnnParent::Compute2DDataFor3DParent() {
  if (type_ != Type3D) return S_OK;
  const bool isCached = !IsGone() && QORGetEnv("PERFO_GPN");
  if (isCached && SUCCEEDED(_AnnotableCache.FindParent(*this))) return S_OK;
  QORCntrReading::Analysed* const analysed = QORCntrReading::GetAnalysed();
  if (analysed && !IsGone())
    for (const auto& [record, found] : *analysed)
      if (TakeAnalysis(record, found)) return S_OK;
  // Copied before Generate3D gets the member, so that the list below is keyed by the record that
  // was asked for, whatever becomes of the member.
  const QORAnnAssociativity asked = associativity_;
  if (IsGone() || FAILED(QORAnnOperator3D2D(GetAnalysisPlane(), this).Generate3D(wireframe_, associativity_)))
    wireframe_ = QORAnn3DGeometry();
  if (SUCCEEDED(ProjectWireframe()) && isCached) _AnnotableCache.StoreParent(*this);
  // Appended only after the loop over the same list has ended, since growing it there could
  // invalidate the iterators.
  if (analysed) analysed->emplace_back(asked, *this);
  return S_OK;
}

HRESULT QORAnnParent::GetCellList(QORListValQORBaseUnknown_var& cells) const {
  cells = cells_;
  return S_OK;
}
HRESULT QORAnnParent::SetCellList(const QORListValQORBaseUnknown_var& cells) {
  cells_ = cells;
  return S_OK;
}

HRESULT QORAnnParent::GetSelectionPoint(QORMathPoint2D& point) const {
  if (!point_) return E_FAIL;
  point = *point_;
  return S_OK;
}
HRESULT QORAnnParent::SetSelectionPoint(const QORMathPoint2D& point) {
  point_ = point;
  return S_OK;
}

HRESULT QORAnnParent::IsSameParent(const QORAnnParent& other) const {
  // Two points must agree within the tolerance, and two absent points agree as well. A point on
  // one side only makes the parents differ.
  const bool isSamePoint = point_ && other.point_ ? point_->DistanceTo(*other.point_) <= GetAnnTolerance(AnnLength)
                                                  : !point_ && !other.point_;
  return isSamePoint ? IsSameAnnotable(other) : E_FAIL;
}
