#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"

#include <algorithm>

#include "host/drawing/generated.h"
#include "host/modeler/topology.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWEdge.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWPoint.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

std::unique_ptr<QORAnnWire> MakeWire(const QORCell_var& cell, const QORMathPlane& plane,
                                     const QORAnnAnnotable& annotable) {
  if (cell->GetDimension() == 0) return std::make_unique<QORAnnWPoint>(plane, &annotable);
  return std::make_unique<QORAnnWEdge>(plane, &annotable);
}

// A place on what was picked and on nothing else: where lines of a view meet, the pick itself lies on all of them.
QORAnnPoint2D GetClearPoint(const QORAnnSelection& selection) {
  QORIDrawItem_var item;
  const QORPCurve_var drawn = SUCCEEDED(selection.GetDrawItem(item)) ? item->GetGeometry() : QORGeometry_var();
  if (!drawn) return selection.GetPoint();
  const QORCrvLimits limits = drawn->GetLimits();
  QORMathPoint2D middle = drawn->EvalUV(0.5 * (limits.GetLow() + limits.GetHigh()));
  const QORIView_var view = selection.GetView();
  QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, middle, middle);
  return {middle, selection.GetAnnConfig()};
}

}  // namespace

HRESULT QORAnnWDerived::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var& cell) {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORBaseUnknown_var element;
  annotable_->GetGeometry(element);
  return ExtractFrom(element, geometry, record, cell);
}

HRESULT QORAnnWDerived::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  QORCell_var cell;
  return Extract(geometry, record, cell);
}

HRESULT QORAnnWDerived::ExtractFrom(const QORCell_var& element, QORAnn3DGeometry& geometry, QORAnnAssociativity& record,
                                    QORCell_var& cell) {
  geometry = QORAnn3DGeometry();
  cell = nullptr;
  if (!element) return E_FAIL;
  try {
    QORListValQORBaseUnknown_var cells;
    const HRESULT result = MakeCells(element, cells);
    if (FAILED(result)) return result;
    const int rank = ChooseRank(cells, record);
    if (rank == 0) return result;
    const QORCell_var chosen = cells[rank];
    const QORAnnAnnotable alone(annotable_->GetView(), chosen, GetWireConfiguration());
    QORAnnAssociativity ignored;
    MakeWire(chosen, plane_, alone)->Extract(geometry, ignored);
    cell = chosen;
    return result;
  } catch (const QORError::ThrowSmartPtr&) {
    geometry = QORAnn3DGeometry();
    return E_FAIL;
  }
}

template <class Kind>
void QORAnnWDerived::TakePlace(Kind& annotable) const {
  QORMathTransformation place;
  if (SUCCEEDED(annotable_->GetAssemblyTransfo(place))) annotable.SetAssemblyTransfo(place);
  if (SUCCEEDED(annotable_->GetAlignedTransfo(place))) annotable.SetAlignedTransfo(place);
}

// From 1. A dimension remembers its rank in the record; a new pick takes the nearest. 0: none.
int QORAnnWDerived::ChooseRank(const QORListValQORBaseUnknown_var& cells, QORAnnAssociativity& record) const {
  const int count = cells.Size();
  if (count < 2) return count;
  int rank = 0;
  if (dynamic_cast<const QORAnnParent*>(annotable_.get())) {
    QORAnnAssociativity stored;
    annotable_->GetAssociativity(stored);
    rank = static_cast<int>(std::clamp(stored.Parameter, 1.0, static_cast<double>(count)));
  } else if (const auto* selection = dynamic_cast<const QORAnnSelection*>(annotable_.get())) {
    std::vector<QORAnnParent> parents;
    for (const QORBaseUnknown_var& cell : cells) {
      parents.emplace_back(selection->GetView(), cell, QORAnnAssociativity(), GetWireConfiguration());
      TakePlace(parents.back());
    }
    QORListPtrQORAnnParent candidates;
    for (QORAnnParent& parent : parents) candidates.Append(&parent);
    QORAnnTopoServices::FindNearestElement(candidates, GetClearPoint(*selection), rank);
  } else {
    return 0;
  }
  record.Parameter = rank;
  return rank;
}

HRESULT QORAnnWDerived::ListGeometry(int& count, QORAnn3DGeometry* geometries, QORAnnAssociativity* records,
                                     int& chosen, double& distance) {
  count = chosen = 0;
  distance = 0;
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORAnn3DGeometry geometry;
  QORAnnAssociativity record;
  QORCell_var cell;
  Extract(geometry, record, cell);
  return cell ? ListCells({cell}, record.Parameter, count, geometries, records, chosen, distance) : E_FAIL;
}

HRESULT QORAnnWDerived::ListCells(const QORListValQORBaseUnknown_var& cells, double rank, int& count,
                                  QORAnn3DGeometry* geometries, QORAnnAssociativity* records, int& chosen,
                                  double& distance) const {
  const auto* selection = dynamic_cast<const QORAnnSelection*>(annotable_.get());
  if (!selection) return E_FAIL;
  const QORMathPoint2D pick = selection->GetPoint().AsPoint();
  constexpr int firstCell = 1;
  QORAnnSelection alone(selection->GetView(), cells, firstCell, &pick, AnnPickElement, GetWireConfiguration());
  TakePlace(alone);
  const HRESULT result = MakeWire(cells[1], plane_, alone)->ListGeometry(count, geometries, records, chosen, distance);
  if (FAILED(result)) return E_FAIL;
  records[0].Parameter = rank;
  return S_OK;
}

QORAnnViewing QORAnnWDerived::GetOrientation() const {
  QORAnnViewing viewing = vwUnset;
  if (annotable_) annotable_->GetOrientation(viewing);
  return viewing;
}

HRESULT QORAnnWDerived::GetType(QORAnnType& type, QORAnnSurfType& surfaceType) const {
  type = TypeUndef;
  surfaceType = stUndef;
  return S_FALSE;
}
