// What a generated view shows of a connector.
#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/modeler/geometry.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/LocalInterfaces/MatchingItems.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

using Items = QORListValQORIDrawItem_var;

// The items of a section that cut with the given element; among them rather those with the flag, if one is given.
void KeepOfSection(Items& items, const QORISpecObject_var& section, int mode, int flag) {
  // Two lists are gathered in one pass, so that the flag can be dropped as a condition when no
  // item carries it.
  Items cut, withFlag;
  for (const QORIDrawItem_var& item : items) {
    QORISpecObject_var element;
    int ofElement = 0;
    // An item whose generating element cannot be read counts as made by null, and so matches only
    // if the section is null too.
    if (FAILED(item->GetGeneratingElement(element, ofElement))) element = nullptr;
    if (!(element == section)) continue;
    cut.Append(item);
    if (ofElement == flag) withFlag.Append(item);
  }
  // When nothing was cut, CntrItemsElseUncut leaves the list as it came. Without that bit the list
  // ends up empty.
  if (!cut.Size() && mode & CntrItemsElseUncut) return;
  items = mode & CntrItemsWithSectionFlag && withFlag.Size() ? withFlag : cut;
}

// Tries the sources in a fixed order: cells, then the connector itself, then the whole product.
// The last two are asked only while the list is still empty, and the filters follow once a source
// has answered.
HRESULT FindItemsIn(const QORIHlrView_var& shown, const QORIDrwConnector_var& connector, QORDrwConnectorFeat& feature,
                    int mode, Items& items) {
  QORISpecObject_var section;
  int sectionFlag = 0;
  QORCntrUtilities::GetSectionData(connector, section, sectionFlag);
  // The section data only tell that there is a section. Items are compared with the cutting line,
  // so that takes its place.
  if (section) section = feature.GetCuttingLine();
  const QORListValQORBaseUnknown_var cells = section ? feature.GetLocatedCells() : feature.GetTopologyResult();
  const QORIProduct_var product = feature.GetProduct();
  if (mode & CntrItemsOfCells)
    for (const QORBaseUnknown_var& cell : cells) shown->GetItemsOfCell(cell, product, items);
  if (mode & CntrItemsOfConnector && !items.Size()) shown->GetItemsOfElement(connector, items);
  if (mode & CntrItemsOfProduct && !items.Size()) {
    // The list comes as a pointer that is owned here, so it is copied and then freed.
    const std::unique_ptr<Items> ofProduct(shown->GetItemsOfProduct(product));
    items = *ofProduct;
  }
  if (mode & CntrItemsNotSmooth) {
    Items visible;
    for (const QORIDrawItem_var& item : items)
      if (item->GetShowMode() != 's') visible.Append(item);
    items = visible;
  }
  if (!items.Size()) return E_FAIL;
  // Matching goes by the reference or by the cell. A face is passed on only when there is exactly
  // one cell; these lists count from 1.
  HRESULT result = S_OK;
  if (mode & CntrItemsMatching)
    result = feature.Has(CntrReducedOnReference)
                 ? ReduceItemsOnReference(connector, items)
                 : RefineItemsOnCell(connector, items, cells.Size() == 1 ? QORFace_var(cells[1]) : nullptr);
  // Runs last and may empty the list while the result stays S_OK, so a caller has to look at the
  // size as well.
  if (mode & CntrItemsOfSection) KeepOfSection(items, section, mode, sectionFlag);
  return result;
}

// Guards the search: no view gives E_UNEXPECTED, no generated result gives E_FAIL, and a connector
// on temporary geometry gives S_FALSE with no items.
HRESULT FindItems(const QORIDrwConnector_var& connector, QORDrwConnectorFeat& feature, int mode, Items& items) {
  const QORIView_var view = feature.GetParentView();
  if (AnnMissing(view)) return E_UNEXPECTED;
  const QORIDftGenData_var generation = view->GetGenerationData();
  const QORIDrwResult_var result = view;
  const QORIHlrView_var shown = generation && result ? result->GetHlrView() : nullptr;
  if (!shown) return E_FAIL;
  if (feature.IsOnTmpGeomOnFeat()) return S_FALSE;
  constexpr int approximate = 2;
  int generationMode = 0;
  if (FAILED(generation->GetGenerationMode(generationMode))) return E_FAIL;

  HRESULT found = E_FAIL;
  // A connector with a techno link is not searched for and keeps E_FAIL. If the search breaks off,
  // items gathered so far are thrown away rather than returned half done.
  if (!feature.HasTechnoLink() &&
      !QORTry("items of a connector", [&] { found = FindItemsIn(shown, connector, feature, mode, items); })) {
    items.RemoveAll();
    found = E_FAIL;
  }
  // An approximate view answers S_FALSE even when nothing was found. That passes SUCCEEDED, which
  // is one more reason to check the size.
  return generationMode == approximate ? S_FALSE : found;
}

}  // namespace

HRESULT QORCntrUtilities::GetGenItems(const QORIDrwConnector_var& connector, QORListValQORIDrawItem_var& items,
                                      int mode) {
  items.RemoveAll();
  // The mode must name at least one source, and the two bits that refine a section filter are
  // accepted only together with CntrItemsOfSection.
  const bool hasSource = mode & (CntrItemsOfCells | CntrItemsOfConnector | CntrItemsOfProduct);
  const bool needsSection = mode & (CntrItemsElseUncut | CntrItemsWithSectionFlag);
  if (AnnFails(hasSource && (!needsSection || mode & CntrItemsOfSection))) return E_UNEXPECTED;
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  // Answers are kept per exact mode: two modes that differ in one bit are searched for separately.
  // Without a store each call searches anew.
  if (const auto* answers = feature->GetAnswers())
    for (const auto& known : answers->items)
      if (known.mode == mode) {
        items = known.items;
        return known.result;
      }
  const HRESULT result = FindItems(connector, *feature, mode, items);
  // Failures are stored too, with their result, so a repeated question gets the same answer
  // without a search.
  if (auto* answers = feature->GetAnswers()) answers->items.push_back({mode, items, result});
  return result;
}

// Returns the curves the connector already knows. Otherwise it finds the items, stores them in the
// feature and asks it for the curves a second time.
HRESULT QORCntrUtilities::GetCurvesFromConnector(const QORIDrwConnector_var& connector, QORListPtrQORGeometry& curves) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  feature->GetLocatedCells();  // forgets the curves when the part has changed
  const HRESULT known = feature->GetListOfItems(curves);
  if (SUCCEEDED(known)) return known;
  Items items;
  const int mode = CntrItemsUsual | (feature->Has(CntrReducedOnReference) ? CntrItemsNotSmooth : 0);
  // If no items turn up, the caller gets the failure of the first attempt, not that of the search.
  if (FAILED(GetGenItems(connector, items, mode)) || !items.Size()) return known;
  feature->SetListOfItems(items);
  return feature->GetListOfItems(curves);
}

// Prefers the first generated item and falls back on the first element the connector points at.
// The output is set only on success.
HRESULT QORCntrUtilities::GetIDMxxx2DElt(const QORIDrwConnector_var& connector, QORBaseUnknown_var& element) {
  if (!connector) return E_FAIL;
  Items items;
  if (!HasTechnoLink(connector) && SUCCEEDED(GetGenItems(connector, items, CntrItemsUsual)) && items.Size()) {
    element = items[1];
    return S_OK;
  }
  // This list counts from 0, unlike the item list above, whose first entry is 1.
  QORVar<QORIUnknownList> elements;
  QORBaseUnknown_var first;
  if (FAILED(connector->GetPointedElementList(elements.Receive())) || !elements ||
      FAILED(elements->Item(0, IID_QORBaseUnknown, reinterpret_cast<void**>(first.Receive()))))
    return E_FAIL;
  // A pointed element is of use only if it is a 2D curve or point.
  if (!IDMCurve2D_var(first) && !IDMPoint2D_var(first)) return E_FAIL;
  element = first;
  return S_OK;
}
