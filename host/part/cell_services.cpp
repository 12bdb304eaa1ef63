// What others ask about cells and accesses.
#include <algorithm>

#include "host/modeler/places.h"
#include "host/part/brep_access.h"
#include "host/part/tool.h"

HRESULT QORMfViewDefs::GetViewName(int kind, QORUnicodeString& name) {
  constexpr int unfolded = 2;
  name = kind == unfolded ? MfUnfoldedView : MfDefault3DView;
  return S_OK;
}

// A tool that is handed in wins. The feature is asked for its own only when there is none, and the
// name between them has no influence.
QORISpecObject_var QORMfSymbolicLinkServices::GetFinalScopeAccess(const QORISpecObject_var& feature,
                                                                  const QORUnicodeString&,
                                                                  const QORBaseUnknown_var& tool) {
  if (tool) return tool;
  return part::ToolOf(feature);
}

namespace {

// Kinds of cells that a lost one may be replaced by: the same geometry of the same dimension.
constexpr const char* kinds[] = {"QORPoint",    "QORLine", "QORCircle", "QOREllipse", "QORPlane",
                                 "QORCylinder", "QORCone", "QORSphere", "QORTorus"};

// An exact class gives its place in the table, counted from 1: a line gives 2, a torus 9. A class
// derived from one of these doesn't count as it. Anything else gives minus its dimension, such as
// -1 for a free curve. These codes are handed out and compared again later, so the order of the
// table matters.
int KindOf(const QORCell_var& cell) {
  const QORGeometry_var geometry = cell->GetGeometry();
  for (int i = 0; i < static_cast<int>(std::size(kinds)); ++i)
    if (geometry && geometry->IsAKindOf(kinds[i]) && std::string_view(geometry->IsA()) == kinds[i]) return i + 1;
  return -cell->GetDimension();  // any other curve or surface
}

}  // namespace

HRESULT QORGeomRerouteServices::GetPointAndDirectionFromCell(const QORCell_var& cell, QORMathPoint& point,
                                                             QORMathDirection& direction, int& code) {
  QORCellPlace place;
  // The results are written only once a place is found.
  if (!cell || !QORCellPlace::Find(cell, place)) return E_FAIL;
  point = place.point;
  direction = place.direction;
  code = KindOf(cell);
  return S_OK;
}

HRESULT QORGeomRerouteServices::GetCellAndDistanceOnBodyByMapping(const QORGeoFactory_var&, const QORBody_var& body,
                                                                  const int filter[4], double tolerance, int code,
                                                                  const QORMathPoint& point,
                                                                  const QORMathDirection& direction, QORCell_var& cell,
                                                                  double& distance) {
  if (!body || !filter) return E_INVALIDARG;
  const bool sameKind = filter[0], sameDirection = filter[2];
  constexpr double same = 1e-9;
  QORCell_var nearest;
  bool isOnly = true;
  double least = tolerance;
  for (int dimension = 0; dimension <= 2; ++dimension) {
    QORListValQORBaseUnknown_var cells;
    body->ListCells(dimension, cells);
    for (const QORCell_var candidate : cells) {
      if (sameKind && KindOf(candidate) != code) continue;
      const double there = QORCellPlace::GetDistance(point, candidate);
      // The limit starts at the tolerance and shrinks with each nearer cell, so a candidate must
      // be as near as the best so far, give or take 1e-9.
      if (there > least + same) continue;
      QORCellPlace place;
      const bool isNear = QORCellPlace::FindNear(point, candidate, place);
      if (sameDirection && (!isNear || !place.direction.IsParallel(direction))) continue;
      // Two cells at 0.2 are a tie: the second isn't nearer by more than 1e-9 and clears the flag.
      // A later one at 0.1 sets it again. A tie that remains makes the search fail.
      isOnly = !nearest || there < least - same;
      nearest = candidate;
      least = std::min(least, there);
    }
  }
  if (!nearest || !isOnly) return E_FAIL;
  cell = nearest;
  distance = least;
  return S_OK;
}

// Takes an access or the cell itself. Any other geometry gives 0, and so does none.
int QORFGetType(const QORBaseUnknown_var& element) {
  constexpr int sphere = 32, cone = 34;
  const QORIBRepAccess_var access = element;
  const QORCell_var cell = access ? access->GetCell() : QORCell_var(element);
  const QORGeometry_var geometry = cell ? cell->GetGeometry() : nullptr;
  return QORSphere_var(geometry) ? sphere : QORCone_var(geometry) ? cone : 0;
}
