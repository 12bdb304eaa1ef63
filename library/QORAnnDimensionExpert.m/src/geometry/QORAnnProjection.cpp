/*
 * Supplies the edges of the silhouette that the annotable projects onto the plane, as the cells of
 * a derived geometry, and remembers how many there are.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnProjection.h"

#include <algorithm>

#include "host/modeler/topology.h"

HRESULT QORAnnProjection::MakeCells(const QORCell_var&, QORListValQORBaseUnknown_var& cells) {
  QORBody_var silhouette;
  const HRESULT result = annotable_->GetProjection(silhouette, &plane_);
  if (FAILED(result)) return result;
  constexpr int edges = 1;
  // A successful projection may still give no body; then no cells are added here.
  if (silhouette) silhouette->ListCells(edges, cells);
  edgeCount_ = cells.Size();
  return result;
}

HRESULT QORAnnProjection::ListGeometry(int& count, QORAnn3DGeometry* geometries, QORAnnAssociativity* records,
                                       int& chosen, double& distance) {
  const HRESULT result = QORAnnWDerived::ListGeometry(count, geometries, records, chosen, distance);
  // The first record's Parameter is raised to at least 1: 0 becomes 1, while 3 stays.
  if (SUCCEEDED(result)) records[0].Parameter = std::max(records[0].Parameter, 1.0);
  return result;
}
