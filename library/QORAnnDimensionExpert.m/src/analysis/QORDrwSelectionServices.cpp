/*
 * Turns one picked drawing item into selections of the part cells behind it. ComputeSelections
 * collects faces, edges or a vertex from the item, and SelectCell builds a selection for each cell
 * that the part knows. The item, placement, cutting profile and unfolding are then added to all of
 * them, so every selection carries the same drawing context.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORDrwSelectionServices.h"

#include "host/drawing/generated.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"

namespace {

using Selections = std::vector<std::unique_ptr<QORAnnSelection>>;

// Null: the part doesn't know the cell.
std::unique_ptr<QORAnnSelection> SelectCell(const QORAnnSelection& picked, const QORIView_var& view,
                                            const QORCell_var& cell, const QORBody_var& body, QORAnnPieces pieces) {
  // For a single piece the list holds just this cell, at index 1, and the part isn't asked.
  QORListValQORBaseUnknown_var cells{cell};
  int index = 1;
  if (pieces != AnnOnePiece) {
    QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, body);
    // Where a seam meets an edge, that goes on.
    if (access && pieces == AnnShownPiece) access->GetSupporting(MfSelectingFeatureSupport, "", access);
    cells = access ? access->ListCells() : QORListValQORBaseUnknown_var();
    index = cells.Locate(cell);
    // An empty list ends here as well, so a cell that can't be decoded gives null.
    if (index == 0) return nullptr;
    // The picked piece stands first, and remembers where it belongs.
    cells.RemovePosition(index);
    // From A, B, C with C picked, the list becomes C, A, B while index stays 3, its place in the
    // original order.
    cells.InsertAt(1, cell);
  }
  QORMathPoint2D point;
  picked.GetSelectionPoint(&point);
  return std::make_unique<QORAnnSelection>(view, cells, index, &point, AnnPickElement, picked.GetAnnConfig());
}

}  // namespace

Selections QORDrwSelectionServices::ComputeSelections(const QORAnnSelection& picked, QORAnnPieces pieces) {
  Selections selections;
  QORIDrawItem_var item;
  picked.GetDrawItem(item);
  const QORIView_var view = QORViewOf(item);
  if (AnnMissing(view)) return selections;
  QORISpecObject_var profile;
  // A profile can be found without a generating element. Then it isn't a cut, and the profile is
  // set as a false cutting profile below.
  const bool isCut = QORAnnDrawItemToolbox::GetGeneratingElement(item, profile) != 0 && profile;

  const QORBody_var body = item->GetBody();
  QORListPtrQORFace faces;
  item->GetFaces(faces);
  // The list of edges belongs to this method and may be null, which is checked before use.
  const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
  std::vector<QORCell_var> cells;
  for (QORFace* face : faces) cells.emplace_back(face);
  // A section shows faces, not their edges; and pieces of one face have no edge between them.
  const bool isEdge = faces.Size() == 0 ||
                      (!isCut && (faces.Size() == 1 || !QORAnnDrawItemToolbox::AreOneFace(faces[1], faces[2], body)));
  if (edges && isEdge)
    for (QOREdge* edge : *edges) cells.emplace_back(edge);
  // The vertex counts only when the item yielded neither faces nor edges.
  if (cells.empty() && item->GetVertex()) cells.emplace_back(item->GetVertex());

  for (const QORCell_var& cell : cells) try {
      if (auto selection = SelectCell(picked, view, cell, body, pieces)) selections.push_back(std::move(selection));
    } catch (const QORError::ThrowSmartPtr&) {
      // The other cells can still be selected.
    }

  QORMathTransformation place, unfolding;
  const bool isPlaced = SUCCEEDED(picked.GetAssemblyTransfo(place)),
             isUnfolded = profile && SUCCEEDED(picked.GetAlignedTransfo(unfolding));
  for (const auto& selection : selections) {
    selection->SetDrawItem(item);
    if (isPlaced) selection->SetAssemblyTransfo(place);
    if (profile && isCut) selection->SetCuttingProfile(profile);
    if (profile && !isCut) selection->SetFalseCuttingProfile(profile);
    if (isUnfolded) selection->SetAlignedTransfo(unfolding);
  }
  return selections;
}

// Positions start at 1, and a cell missing from the list gives index 0 with S_OK, so callers must
// check for that too. On E_FAIL the index isn't written.
HRESULT QORDrwSelectionServices::ComputeCellIndex(const QORCell_var& cell, const QORBody_var& body, int& index) {
  const QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, body);
  if (!access) return E_FAIL;
  index = access->ListCells().Locate(cell);
  return S_OK;
}
