/*
 * Finds the reference plane for one or two elements in a view. Elements come either as cells with
 * an optional place or as drawing items, whose cells and assembly position ItemCells gathers
 * first. They are then read into reference elements, from which the functions of the reference
 * namespace derive the plane. Nothing is kept between calls.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeomServices.h"

#include "host/drawing/generated.h"
#include "host/modeler/operators.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/ReferencePlanes.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

using reference::Element;

namespace {

// The cells behind an item, and where their part stands.
struct ItemCells {
  // The item must not be null; both users test it before they get here.
  explicit ItemCells(const QORIDrawItem_var& item) {
    item->GetFaces(faces);
    if (const std::unique_ptr<QORListPtrQOREdge> listed{item->GetEdges()}) edges = *listed;
    vertex = item->GetVertex();
    QORAnnViewContAccessTool::GetASMTransfo(item, place);
    // Between two pieces of one face there is no edge that counts.
    if (faces.Size() > 1 && !QORAnnDrawItemToolbox::AreOneFace(faces[1], faces[2], item->GetBody()))
      QORMfTopoServices::GetCommonNeighbors(faces[1], faces[2], common);
  }

  // These lists count from 1, so faces[1] and faces[2] are the first two.
  QORListPtrQORFace faces;
  QORListPtrQOREdge edges;
  QORVertex_var vertex;
  QORListValQORBaseUnknown_var common;  // edges between the first two faces
  QORMathTransformation place;
};

HRESULT GetPlaneOfItem(const QORIDrawItem_var& item, const QORMathPlane& view, const QORAnnConfiguration& configuration,
                       QORMathPlane& plane) {
  if (!item) return E_FAIL;
  const ItemCells cells(item);
  const auto ofEdge = [&](const QORCell_var& edge) {
    return reference::GetPlaneOfEdge(reference::Read(edge, cells.place, configuration), view, plane);
  };
  // The size is tested first, because faces[1] doesn't exist in an empty list.
  const bool isSurface =
      cells.faces.Size() &&
      QORAnnSurfEval(cells.faces[1], QORAnnSurfEval::Recognised, configuration).GetSurfType() != stUndef;
  // A single conic edge fixes a plane by itself, so it is preferred to the face next to it.
  const bool isConic =
      cells.edges.Size() == 1 && reference::Read(cells.edges[1], cells.place, configuration).kind == reference::Conic;
  if (!isSurface || isConic) return cells.edges.Size() ? ofEdge(cells.edges[1]) : E_FAIL;
  // The edges between the two faces are tried in turn, and the first that yields a plane wins. The
  // face itself is used only when none does.
  for (const QORBaseUnknown_var& edge : cells.common)
    if (const HRESULT result = ofEdge(edge); SUCCEEDED(result)) return result;
  return reference::GetPlaneOfFace(cells.faces[1], cells.place, view, configuration, plane);
}

// Takes the most specific cell: the vertex, then an edge if it is the only one, then an edge
// between the first two faces, then the first face. An item with four edges and two faces that
// meet in one edge is read as that common edge.
Element ReadItem(const QORIDrawItem_var& item, const QORAnnConfiguration& configuration) {
  if (!item) return {};
  const ItemCells cells(item);
  QORCell_var cell = cells.vertex;
  if (!cell && cells.edges.Size() == 1) cell = cells.edges[1];
  if (!cell && cells.common.Size()) cell = cells.common[1];
  if (!cell && cells.faces.Size()) cell = cells.faces[1];
  return reference::Read(cell, cells.place, configuration);
}

// No place means that the element isn't moved.
QORMathTransformation ValueOf(const QORMathTransformation* place) { return place ? *place : QORMathTransformation(); }

}  // namespace

HRESULT QORAnnGeomServices::GetRefPlane(const QORMathPlane& viewPlane, QORBaseUnknown* first, QORBaseUnknown* second,
                                        const QORAnnConfiguration& configuration, QORMathPlane& plane) {
  if (AnnMissing(first) || AnnMissing(second)) return E_UNEXPECTED;
  const auto read = [&](QORBaseUnknown* element) {
    const Element cell = reference::Read(element, QORMathTransformation(), configuration);
    // The axis of a cone is treated as unreadable here, which sends both elements on to be read as
    // drawing items.
    return cell.kind == reference::ConeAxis ? Element() : cell;
  };
  const Element firstCell = read(first), secondCell = read(second);
  // Both must be readable as cells. If only one is, the pair is read again as items, so the two
  // ways are never mixed.
  if (firstCell.kind != reference::Nothing && secondCell.kind != reference::Nothing)
    return reference::GetPlane(firstCell, secondCell, viewPlane, plane);
  return reference::GetPlane(ReadItem(first, configuration), ReadItem(second, configuration), viewPlane, plane);
}

HRESULT QORAnnGeomServices::GetRefPlane(const QORMathPlane& viewPlane, QORBaseUnknown* first,
                                        const QORMathTransformation* firstPlace, QORBaseUnknown* second,
                                        const QORMathTransformation* secondPlace,
                                        const QORAnnConfiguration& configuration, QORMathPlane& plane) {
  // The second element may be null, and then the first alone decides; the first isn't checked
  // here.
  if (!second) return GetRefPlane(viewPlane, first, firstPlace, configuration, plane);
  return reference::GetPlane(reference::Read(first, ValueOf(firstPlace), configuration),
                             reference::Read(second, ValueOf(secondPlace), configuration), viewPlane, plane);
}

HRESULT QORAnnGeomServices::GetRefPlane(const QORMathPlane& viewPlane, QORBaseUnknown* element,
                                        const QORMathTransformation* place, const QORAnnConfiguration& configuration,
                                        QORMathPlane& plane) {
  const QORCell_var cell = element;
  // What is no cell is taken for a drawing item. The given place is then ignored, since an item
  // brings its own.
  if (!cell) return GetPlaneOfItem(element, viewPlane, configuration, plane);
  const QORMathTransformation where = ValueOf(place);
  // Only edges are told apart: any other cell goes to the function for faces.
  if (QOREdge_var(cell))
    return reference::GetPlaneOfEdge(reference::Read(cell, where, configuration), viewPlane, plane);
  return reference::GetPlaneOfFace(cell, where, viewPlane, configuration, plane);
}
