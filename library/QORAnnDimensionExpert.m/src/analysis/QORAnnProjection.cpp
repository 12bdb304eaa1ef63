/*
 * Measures the outline that an element casts on the plane, by handing the edges of its projected
 * body to the base class as cells.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnProjection.h"

#include <algorithm>

#include "host/modeler/topology.h"

HRESULT QORAnnProjection::MakeCells(const QORCell_var&, QORListValQORBaseUnknown_var& cells) {
  QORBody_var silhouette;
  const HRESULT result = annotable_->GetProjection(silhouette, &plane_);
  if (FAILED(result)) return result;
  constexpr int edges = 1;
  if (silhouette) silhouette->ListCells(edges, cells);
  edgeCount_ = cells.Size();
  return result;
}

HRESULT QORAnnProjection::ListGeometry(QORAnnListing& listing) {
  const HRESULT result = QORAnnWDerived::ListGeometry(listing);
  if (FAILED(result)) return result;
  // Raises the rank to at least 1: 0 becomes 1, 3 stays. Success must mean that there is an entry.
  double& rank = listing.entries.front().record.Parameter;
  rank = std::max(rank, 1.0);
  return result;
}
