/*
 * Finds the B-Rep cells (faces, edges, vertices) that a connector, a drawing element or a link
 * stands for, and goes the other way too, from a picked cell to an access that a connector can
 * link to. Questions about a connector go to the QORDrwConnectorFeat behind it. Other elements are
 * first resolved to accesses, which then list their cells. Converting between _var types asks the
 * object for that interface and gives null if it has none, so many of the tests here are really
 * type tests.
 */
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"

#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/link_services.h"
#include "host/part/part.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/CntrFactTopoSpecXq.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// ------------------------------------------------------------------------------------------------------ Of connectors

void QORCntrTopoUtilities::GetTopology(const QORISpecObject_var& connector, QORListValQORBaseUnknown_var& cells) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return;
  // An empty result leaves the caller's list as it was, so pass in an empty list if you need to
  // tell "nothing found" from old content.
  if (const QORListValQORBaseUnknown_var& found = feature->GetTopologyResult(); found.Size()) cells = found;
}

// Same contract as GetTopology, but with the located cells: the list is replaced only by one that
// has entries. The two element methods below rely on this by passing a fresh list and testing its
// size.
void QORCntrTopoUtilities::GetCellsFromConnector(const QORIConnector_var& connector,
                                                 QORListValQORBaseUnknown_var& cells) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return;
  if (const QORListValQORBaseUnknown_var& found = feature->GetLocatedCells(); found.Size()) cells = found;
}

bool QORCntrTopoUtilities::IsShownByOther(const QORIConnector_var& connector) {
  if (!connector) return false;
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature && feature->IsShownByOther();
}

bool QORCntrTopoUtilities::IsOnShownWall(const QORIConnector_var& connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature && feature->IsOnShownWall();
}

// The body comes from the connector's reference object, which is either an access that can name
// its body or something that is a body itself. The output is set only on S_OK.
HRESULT QORCntrTopoUtilities::GetBodyFromConnector(const QORIConnector_var& connector, QORBody_var& body) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  QORILinkableObject_var reference;
  feature->GetReferenceObject(reference);
  const QORIBRepAccess_var access = reference;
  const QORBody_var found = access ? access->GetBody() : QORBody_var(reference);
  if (!found) return E_FAIL;
  body = found;
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------- Of elements

namespace {

// The accesses that an element stands for, unless it is a connector.
QORListValQORBaseUnknown_var ListAccesses(const QORBaseUnknown_var& element, const QORBaseUnknown_var& context) {
  // The tests run from the most direct answer to the least: an access resolves itself, a B-Rep
  // feature lists its accesses, and sketch geometry needs the context to find what was extruded
  // from it.
  if (const QORIBRepAccess_var access = element) return access->Resolve();
  const QORISpecObject_var feature = element;
  if (const QORIMfBRep_var cells = element)
    return cells->ListAccesses(QORMfSymbolicLinkServices::GetFinalScopeAccess(feature));
  // Stays null unless the element is 2D wireframe geometry and the context can look up geometry.
  // The result is then an empty list.
  const QORIMfGeometryAccess_var extruded = QORI2DWFGeometry_var(element) ? context : nullptr;
  // Climbs to the nearest ancestor that is a mechanical tool, since the lookup below runs in that
  // tool's result. If there is none, the climb ends on null and the list is empty.
  QORISpecObject_var above = extruded && feature ? feature->GetFather() : nullptr;
  while (above && !QORIMechanicalTool_var(above)) above = above->GetFather();
  const QORIShapeFeatureBody_var tool = above;
  return tool ? extruded->ListAccesses(MfKeyExtrudedFrom, element, tool->GetResult()) : QORListValQORBaseUnknown_var();
}

}  // namespace

// Gives one inner list per access, in the order of the accesses. A connector gives one list at
// most, and the context matters only for sketch geometry.
void QORCntrTopoUtilities::GetCellsFromElem(const QORBaseUnknown_var& element, QORCntrCellLists& cells,
                                            const QORBaseUnknown_var& context) {
  cells.clear();
  if (!element) return;
  if (const QORIConnector_var connector = element) {
    if (QORListValQORBaseUnknown_var located; GetCellsFromConnector(connector, located), located.Size())
      cells.push_back(located);
    // A connector stops here even when it has no cells; it isn't tried as an ordinary element.
    return;
  }
  // A null access still gets an empty list, so that positions in the output match those of the
  // accesses. GetFacesFromElem skips such entries instead.
  for (const QORIBRepAccess_var access : ListAccesses(element, context))
    cells.push_back(access ? access->ListCells() : QORListValQORBaseUnknown_var());
}

// Separates the cells of each access into two groups, where faces[i] and others[i] belong to the
// same access. A connector located on faces is the exception: it fills one list in faces and none
// in others.
void QORCntrTopoUtilities::GetFacesFromElem(const QORBaseUnknown_var& element, QORCntrCellLists& faces,
                                            QORCntrCellLists& others, const QORBaseUnknown_var& context) {
  faces.clear();
  others.clear();
  if (!element) return;
  QORListValQORBaseUnknown_var accesses;
  if (const QORIConnector_var connector = element) {
    QORListValQORBaseUnknown_var cells;
    GetCellsFromConnector(connector, cells);
    // The first cell decides for the whole list: a vertex has no faces to offer.
    if (!cells.Size() || QORVertex_var(cells[1])) return;
    // Located faces are used as they are. For other cells, such as an edge, the faces have to come
    // from the connector's reference object, provided that it is an access.
    const QORIBRepAccess_var access = QORFace_var(cells[1]) ? nullptr : connector->GiveReferenceObject();
    if (!access) {
      if (QORFace_var(cells[1])) faces.push_back(cells);
      return;
    }
    accesses.Append(access);
  } else {
    accesses = ListAccesses(element, context);
  }
  for (const QORIBRepAccess_var access : accesses) {
    if (!access) continue;
    QORRawCollint counts;
    const QORListValQORBaseUnknown_var cells = access->ListSplitCells(counts);
    // With 6 cells and counts[1] = 3, cells 1 to 3 go to the first group and 4 to 6 to the second.
    // With fewer than two counts, half is 6 and the second group stays empty. The std::min bounds
    // keep both loops inside the list when it is shorter than twice the half.
    const int half = counts.Size() > 1 ? counts[1] : cells.Size();
    auto &first = faces.emplace_back(), &second = others.emplace_back();
    for (int i = 1; i <= std::min(half, cells.Size()); ++i) first.Append(cells[i]);
    for (int i = half + 1; i <= std::min(2 * half, cells.Size()); ++i) second.Append(cells[i]);
  }
}

// ------------------------------------------------------------------------------------------------------------ Accesses

HRESULT QORCntrTopoUtilities::CreateBRepAccess(const QORCell_var& cell, const QORBody_var& body,
                                               const QORIView_var& view, unsigned char selecting,
                                               QORIBRepAccess_var& access) {
  if (AnnMissing(cell) || AnnMissing(body) || AnnMissing(view)) return E_UNEXPECTED;
  const QORIBRepAccess_var decoded = QORBRepDecodeCellInBody(cell, body);
  if (AnnMissing(decoded)) return E_UNEXPECTED;
  QORUnicodeString context;
  // IsUnFolded may have written a placeholder into the context before failing, so the default 3D
  // view has to replace it here.
  if (FAILED(QORCntrUtilities::IsUnFolded(view, context))) context = MfDefault3DView;
  const unsigned flags = (selecting ? MfSelectingFeatureSupport : MfDynamicFeatureSupport) | MfInSameToolFeatureSupport;
  // Finding no supporting access isn't an error: the access decoded from the cell serves instead,
  // and the method still succeeds.
  if (FAILED(decoded->GetSupporting(flags, context, access))) access = decoded;
  return S_OK;
}

// Unlike CreateBRepAccess, this gives the decoded access itself, without a search for a supporting
// one. The link is written only on success.
HRESULT QORCntrTopoUtilities::GetBRepAccess(const QORIProduct_var& product, const QORCell_var& cell,
                                            const QORBody_var& body, QORILinkableObject_var& link,
                                            const QORIView_var& view, unsigned char useBody) {
  if (!cell || !body) return E_FAIL;
  const QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, body);
  if (!access) return E_FAIL;
  // The document check is skipped if the caller asks for the body as it is, or if the view was
  // extracted from a manufacturing activity. Otherwise a missing product, or one without a
  // representation, is a failure.
  if (!useBody && !IsViewExtractedByManuf(view)) {
    // The cell has to be one of the part that the product stands for.
    const QORILinkableObject_var part = product ? product->GetRepresentation() : nullptr;
    const QORILinkableObject_var designated = access;
    if (!part || part->GetDocument() != designated->GetDocument()) return E_FAIL;
  }
  link = access;
  return S_OK;
}

// An access succeeds even if it lists no cells, whereas the other kinds of object fail when
// nothing is found. The list is emptied first, so no old cells survive a failure.
HRESULT QORCntrTopoUtilities::GetCellsFromBRepAccess(const QORILinkableObject_var& object,
                                                     QORListValQORBaseUnknown_var& cells, Wanted wanted) {
  cells.RemoveAll();
  if (const QORIBRepAccess_var access = object) {
    cells = access->ListCells();
    return S_OK;
  }
  // The only place where the wanted kind matters: an edge can't stand in for faces.
  if (QOREdge_var(object) && wanted == Faces) return E_FAIL;
  if (const QORIDrwPointedFeature_var feature = object) {
    QORListValQORBaseUnknown_var* found = nullptr;
    feature->GetCells(&found);
    // GetCells hands over a list that has to be deleted here. The pointer may still be null
    // afterwards, hence the test before the loop.
    const std::unique_ptr<QORListValQORBaseUnknown_var> owned(found);
    if (found)
      for (const QORBaseUnknown_var& cell : *found)
        if (QORCell_var(cell)) cells.Append(cell);
  } else if (QORGeometry_var(object)) {
    cells.Append(object);
  }
  return cells.Size() ? S_OK : E_FAIL;
}

unsigned char QORCntrTopoUtilities::IsViewExtractedByManuf(const QORIView_var& view) {
  const QORIDftGenRequest_var request = view ? view->GetGenerationData() : nullptr;
  // Elements count from 0 while i runs down from the count: with 3 elements, 2, 1 and 0 are asked
  // for. No view or no request gives a count of 0, and so the answer 0.
  for (int i = request ? request->GetCount() : 0; i > 0; --i)
    if (const QORBaseUnknown_var element = request->GetElement(i - 1))
      if (element->GetImpl()->IsAKindOf("PhysicalActivity")) return 1;
  return 0;
}

// The target is checked, then turned into an access for the connector's parent view, and only then
// is the link replaced. A failure in the first two steps leaves the old link in place.
HRESULT QORCntrTopoUtilities::RerouteTargetedGeomOnCntr(const QORIDrwConnector_var& connector,
                                                        const CntrFactTopoSpecXq& target) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature || AnnFails(SUCCEEDED(target.ChkData()))) return E_UNEXPECTED;
  QORIBRepAccess_var access;
  if (AnnFails(SUCCEEDED(target.ComputeLO(access, feature->GetParentView())))) return E_UNEXPECTED;
  return feature->SetNewBRepLink(access);
}
