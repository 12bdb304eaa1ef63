/*
 * Makes connectors that point at cells or features of a part, at elements of a drawing or at a
 * curve kept as plain numbers, and duplicates existing ones. The creating methods first test their
 * input, then let NewConnector instantiate the feature, store the target, enter it into a view and
 * finally call Take. Until Take is called the feature belongs to NewConnector, whose destructor
 * deletes it, so an early return leaves no half-made connector behind. Duplicating goes its own
 * way, as the copy comes from the original feature.
 */
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/events.h"
#include "host/features/feature_types.h"
#include "host/features/path_object.h"
#include "host/part/part.h"
#include "host/part/tech_results.h"
#include "interfaces/annotation.h"
#include "library/LightConnector.m/LocalInterfaces/CntrFactDocCheck.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/CntrFactTopoSpecXq.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

// -------------------------------------------------------------------------------------------------------------- Making

namespace {

// A new connector, deleted at the end unless it is taken.
class NewConnector {
 public:
  // In the drawing that the object belongs to, or in the part whose 3D annotations it holds.
  explicit NewConnector(QORBaseUnknown* inDrawing) {
    QOROsmSUHandler startup(DfDrwConnector, "", "DraftCatalog.feat");
    QORIContainer_var container = QORAnnViewContAccessTool::GetDrwCont(inDrawing);
    // Without a drawing container the given object itself has to serve as the container.
    if (!container) container = inDrawing;
    // If the instantiation fails, the connector pointer stays null and the object tests as false.
    if (!AnnFails(SUCCEEDED(startup.Instanciate(feature_, container, ""))))
      connector_ = QORDrwConnectorFeat::Of(feature_);
  }
  // A copy would delete the same feature a second time.
  NewConnector(const NewConnector&) = delete;
  ~NewConnector() {
    // After Take the feature is null and nothing is deleted.
    if (feature_) QORDeleteFeature(feature_);
  }

  // This can be false even though a feature was made, namely if it has no connector extension. The
  // destructor then still removes the feature.
  explicit operator bool() const { return connector_; }
  QORDrwConnectorFeat* operator->() const { return connector_; }
  QORISpecAttrAccess_var GetAccess() const { return feature_; }

  void PutInto(const QORIView_var& view) {
    const QORISpecObject_var owner = view;
    // Without a view the connector gets no view attribute at all, so code that sets a view later
    // has to add the attribute first, as DuplicateDrwConnector does.
    if (!owner) return;
    const QORISpecAttribute_var link = feature_->AddAttribute(DfCntrView, tk_specobject, sp_NEUTRAL);
    link->SetSpecObject(owner);
    // Connector and view are tied in both directions: the attribute points at the view and
    // receives its events, and the view lists the connector among its features.
    QORISpecEvents_var(link)->LinkEvents(owner);
    if (const QORISpecAttribute_var members = owner->GetAttribute("_FtrList")) members->SetSpecObject(feature_);
  }
  void SetProduct(const QORISpecObject_var& product) {
    const QORISpecAttrKey_var key = connector_->GetKey(DfCntrToPrd);
    // A null product leaves the attribute without a value. Readers can then tell a connector that
    // never had a product from one whose product is lost.
    if (key && product) GetAccess()->SetSpecObject(key, product);
  }
  void Apply(const QORCntrCreation& creation) {
    QORCntrUtilities::SetSectionData(feature_, creation.sectionData, creation.sectionFlag);
    if (creation.associativity) connector_->WriteAssociativity(*creation.associativity);
    if (creation.tool) GetAccess()->SetSpecObject(ConnectorAttribute::Add(GetAccess(), DfCntrTool), creation.tool);
    // Restoring is on as long as its bit is absent, so only switching it off has to be stored.
    if (!creation.autoRestore) connector_->SetAutoRestoreIntegrityMode(false);
    if (creation.manufInProcess) connector_->SetSOResolManufMode(CntrManufInProcess);
  }

  // It is complete, and hears of changes from now on.
  QORISpecObject_var Take() {
    const QORIDrwSubscriber_var subscriber = feature_;
    // The connection is made once the target, view and options are stored, so that the connector
    // isn't notified while it is still being filled.
    if (!AnnMissing(subscriber)) subscriber->DoConnection();
    connector_ = nullptr;
    // Exchanging the feature for null hands it over and keeps the destructor from deleting it. The
    // object can't be used for anything else afterwards.
    return std::exchange(feature_, nullptr);
  }

 private:
  QORISpecObject_var feature_;
  QORDrwConnectorFeat* connector_ = nullptr;
};

// How the items of its view are found; older connectors lack these bits.
constexpr int NewWays = CntrCellFromLink | CntrMatchesAssociativity | CntrReducedOnReference;

// What the connector points at, and the product that shows it.
void SetTarget(NewConnector& connector, const QORILinkableObject_var& target, const QORISpecObject_var& product,
               const QORUnicodeString& name = "") {
  const QORISpecAttrAccess_var access = connector.GetAccess();
  // A technological result without a name is linked through DfCntrToFeat and everything else
  // through DfCntrToGeom. A given name sends even such a result the second way, where the name is
  // stored beside the link.
  if (QORITerTechResBase_var(target) && name.IsNull()) {
    access->SetLinkable(connector->GetKey(DfCntrToFeat), target);
    connector->SetBits(NewWays | CntrOnTechResult);
    // This has to follow the two calls above, as it reads the link and the bits to store the name
    // and kind of the result. With these the result can be found again when the link no longer
    // leads to it.
    connector->UpdateTRNameIfSo();
  } else {
    access->SetLinkable(connector->GetKey(DfCntrToGeom), target);
    // The extra bit marks that a name is stored. GetNamingStability refuses to give out a name
    // without such a bit.
    connector->SetBits(name.IsNull() ? NewWays : NewWays | CntrOnTmpGeomOnFeat);
    if (!name.IsNull()) access->SetString(connector->GetKey(DfCntrFeatName), name);
  }
  connector.SetProduct(product);
}

}  // namespace

// --------------------------------------------------------------------------------------------------------- On the part

namespace {

// Turns a cell of a body into the link that the connector stores, or null if the cell can't be
// designated. It creates no feature, so callers run it first and can simply give up.
QORILinkableObject_var Designate(const QORISpecObject_var& product, const QORCell_var& cell, const QORBody_var& body,
                                 const QORIView_var& view, const QORCntrCreation& creation, bool isOfManufacturing) {
  QORILinkableObject_var link;
  if (FAILED(QORCntrTopoUtilities::GetBRepAccess(product, cell, body, link, nullptr, isOfManufacturing || !product)))
    return nullptr;
  QORIBRepAccess_var access = link;
  // A given line of sight replaces the access found above, while the check that the cell can be
  // designated at all still applies.
  if (creation.sight) access = QORBRepDecodeCellAlong(*creation.sight, cell, body);
  // The cell is a piece if fewer cells were meant than the access covers: with a count of 1 and
  // three listed cells, 1 < 3 holds. It is also one if the access ends at another feature. A count
  // of 0 means that nothing was said about it, and then the cell is never a piece.
  const bool isPiece =
      creation.cellCount && (creation.cellCount < access->ListCells().Size() || access->EndsAtOtherFeature());
  return CntrFactTopoSpecXq::ChooseLink(access, view, creation.tool, !isOfManufacturing && !isPiece);
}

}  // namespace

QORIConnector_var QORDrwConnectorFactory::CreateDrwConnector(const QORIContainer_var& container,
                                                             const QORISpecObject_var& product, const QORCell_var& cell,
                                                             const QORBody_var& body, const QORIView_var& view,
                                                             const QORCntrCreation& creation) {
  // A null product is put to the test here too, whereas the overload without a view lets it pass.
  if (!cell || FAILED(QORCntrUtilities::IsAcceptableForPrdLink(product, 1)) ||
      !CntrFactDocCheck{product, container, view, cell, nullptr}.IsTargetAcceptable())
    return nullptr;
  const bool isOfManufacturing = creation.manufExtract || QORCntrTopoUtilities::IsViewExtractedByManuf(view);
  const QORILinkableObject_var link = Designate(product, cell, body, view, creation, isOfManufacturing);
  if (!link) return nullptr;
  NewConnector connector(container);
  if (!connector) return nullptr;
  SetTarget(connector, link, product);
  connector.PutInto(view);
  connector.Apply(creation);
  // SetSOResolManufMode adds its bit to those present, so a mode already set by Apply is kept.
  if (isOfManufacturing) connector->SetSOResolManufMode(CntrManufExtract);
  return connector.Take();
}

QORIConnector_var QORDrwConnectorFactory::CreateDrwConnector(const QORIContainer_var& container,
                                                             const QORISpecObject_var& product, const QORCell_var& cell,
                                                             const QORBody_var& body) {
  // A product is optional in this overload and is only tested if there is one.
  if (!cell || (product && FAILED(QORCntrUtilities::IsAcceptableForPrdLink(product, 1)))) return nullptr;
  const QORILinkableObject_var link = Designate(product, cell, body, nullptr, {}, false);
  if (!link) return nullptr;
  NewConnector connector(container);
  if (!connector) return nullptr;
  SetTarget(connector, link, product);
  return connector.Take();
}

HRESULT QORDrwConnectorFactory::CreateDrwConnector(const QORIContainer_var& container,
                                                   const QORISpecObject_var& product, const QORISpecObject_var& target,
                                                   const QORIView_var& view, QORIConnector_var& connector,
                                                   const QORCntrCreation& creation) {
  // The documents are compared only if a view is given. On failure the caller's connector isn't
  // touched.
  if (!target || !container || FAILED(QORCntrUtilities::IsAcceptableForPrdLink(product, 1)) ||
      (view && !CntrFactDocCheck{product, container, view, nullptr, target}.IsTargetAcceptable()))
    return E_FAIL;
  NewConnector made(container);
  if (!made) return E_FAIL;
  SetTarget(made, target, product);
  made.PutInto(view);
  made.Apply(creation);
  connector = made.Take();
  return S_OK;
}

HRESULT QORDrwConnectorFactory::CreateCntrOnFeat4TmpGom(const QORIView_var& view, const QORISpecObject_var& product,
                                                        const QORIDrwTmpGeomOnFeat_var& target,
                                                        const QORUnicodeString& name, QORIConnector_var& connector,
                                                        const QORCntrCreation& creation) {
  constexpr const char* separator = ":";
  // GetNamingStability cuts a stored name at its last colon, so "Rib:2" would come back as "Rib".
  // Names with a colon are therefore refused before anything is made.
  if (AnnMissing(target) || name.SearchSubString(separator) >= 0) return E_UNEXPECTED;
  CntrFactDocCheck check{product, nullptr, view, nullptr, target, creation.autoRestore};
  if (!check.CheckCreationInputs()) return E_FAIL;
  // No container was passed in. The one used here is what the check holds once CheckCreationInputs
  // has succeeded, so the two can't change places.
  NewConnector made(check.container);
  if (!made) return E_FAIL;
  SetTarget(made, target, product, name);
  made->SetBits(CntrOneDocument);
  made.PutInto(view);
  made.Apply(creation);
  connector = made.Take();
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------ On the drawing

QORIConnector_var QORDrwConnectorFactory::CreateDrwConnector(const QORIContainer_var& container,
                                                             const QORIPathObject_var& path, const QORIView_var& view,
                                                             const QORISpecObject_var& product) {
  int count = 0;
  // A path that is empty or can't tell its length gives no connector.
  if (!path || FAILED(path->GetCount(&count)) || !count) return nullptr;
  NewConnector connector(container);
  if (!connector) return nullptr;
  const QORISpecAttrAccess_var access = connector.GetAccess();
  const QORISpecAttrKey_var stack = ConnectorAttribute::Add(access, "_LinkStack");
  QORISpecObject_var last;
  for (int i = 0; i < count; ++i) {
    QORBaseUnknown_var element, next;
    path->GetElement(i, element);
    last = element;
    // Only specification objects go into the stack, in the order of the path. For a path of an
    // unstored edge and a component, the stack holds the component alone, and the edge is kept by
    // name.
    if (last) {
      access->SetSpecObject(stack, last);
      continue;
    }
    // It is known by the name that the next one has for it.
    char16_t *protocol = nullptr, *name = nullptr;
    path->GetElement(i + 1, next);
    const QORITechnoLink_var link = next;
    // FindNamedElement does the reverse: it asks the first entry of the stack for the stored name
    // through the interface that the protocol selects.
    if (link && SUCCEEDED(link->GetProtocolAndName(element, &protocol, &name))) {
      if (protocol) access->SetString(ConnectorAttribute::Add(access, "_LinkProt"), protocol);
      if (name) access->SetString(ConnectorAttribute::Add(access, "_LinkName"), name);
    }
    // Both strings are handed over to this method. They start as null, so deleting them is also
    // right if the call failed or never took place.
    delete[] protocol;
    delete[] name;
  }
  // The given view is used only if the end of the path is a specification object. Otherwise the
  // view of that last element is tried, and if there is no such element the connector stays
  // without a view.
  const QORIDrwEltInView_var element = last;
  if (last && view)
    connector.PutInto(view);
  else if (element)
    connector.PutInto(element->GetParentView());
  const QORIProduct_var shown = product;
  connector.SetProduct(shown);
  // A product that was given but isn't a real product component doesn't count as shown and also
  // rules out the second case, so the bit stays off.
  if (shown || (!product && view && last)) connector->SetBits(CntrFromPath);
  return connector.Take();
}

QORIConnector_var QORDrwConnectorFactory::CreateDrwConnector(const QORISpecObject_var& element,
                                                             const QORIView_var& view,
                                                             const QORISpecObject_var& product) {
  if (!element || !view) return nullptr;
  NewConnector connector(view);
  if (!connector) return nullptr;
  // The element becomes the only entry of the stack, so it is both the first and the last one for
  // the methods that read it.
  connector.GetAccess()->SetSpecObject(ConnectorAttribute::Add(connector.GetAccess(), "_LinkStack"), element);
  connector.PutInto(view);
  connector->SetBits(CntrFromPath);
  // Anything that isn't a product component is ignored without failing.
  if (QORIProduct_var(product)) connector.SetProduct(product);
  return connector.Take();
}

HRESULT QORDrwConnectorFactory::CreateDrwConnector(const QORIContainer_var& container, QORIView* view,
                                                   IDMCurve2D* curve, IUnknown** connector) {
  const IDMLine2D_var line = curve;
  const IDMCircle2D_var circle = curve;
  if (!connector || (!line && !circle)) return E_FAIL;
  using Toolbox = QORDrwCtorModelToolbox;
  // A line fills four numbers, its start and end point: from (0, 0) to (10, 5) gives 0, 0, 10, 5.
  // A circle fills three, with its two angles in the last two places if they are kept.
  double numbers[5];
  if (FAILED(line ? curve->GetEndPoints(numbers, numbers + 2) : circle->GetCircleData(numbers, numbers + 2)))
    return E_FAIL;
  QORRawColldouble values = {numbers[0], numbers[1], numbers[2]};
  // The angles are appended when GetAngles answers zero. A circle is thus stored with five numbers
  // or with three, and the length of the list tells them apart.
  if (line)
    values.Append(numbers[3]);
  else if (!QORAnnCircle2D(circle, QORAnnConfiguration::AnnGvqConfig).GetAngles(numbers[3], numbers[4]))
    values.Append({numbers[3], numbers[4]});

  NewConnector made(container);
  if (!made ||
      FAILED(Toolbox::SetFurtiveGeomAttribute(made.GetAccess(), line ? Toolbox::Line : Toolbox::Circle, values)))
    return E_FAIL;
  // With both link attributes removed, no reference can be found through them, and
  // ListPointedElements can fall back on the stored curve.
  made->RemoveAttribute(DfCntrToGeom);
  made->RemoveAttribute(DfCntrToPrd);
  made.PutInto(view);
  const QORISpecObject_var feature = made.Take();
  // The local handle gives up its reference on return, so the caller gets one of its own.
  feature->AddRef();
  *connector = feature;
  return S_OK;
}

HRESULT QORDrwConnectorFactory::DuplicateDrwConnector(const QORIConnector_var& connector, QORISpecObject_var& copy,
                                                      const QORIView_var& view) {
  QORDrwConnectorFeat* feature = connector ? QORDrwConnectorFeat::Of(connector) : nullptr;
  if (!feature) return E_FAIL;
  // The copy goes into the given view or else into that of the original. If neither exists,
  // nothing is made.
  const QORISpecObject_var owner = view ? view : feature->GetParentView();
  const QORISpecObject_var made =
      owner ? feature->InstanciateForCopy("", nullptr, QORISpecObject::ClassName()) : nullptr;
  if (!made) return E_FAIL;
  ConnectorAttribute::Add(made, "CntrView");  // the original may belong to no view
  QORDrwCtorModelToolbox::SetCtorView(made, owner);
  if (const QORISpecAttribute_var members = owner->GetAttribute("_FtrList")) members->SetSpecObject(made);
  // As in NewConnector::Take, the connection comes after view and membership are set. The caller's
  // copy is assigned last and stays untouched on failure.
  if (const QORIDrwSubscriber_var subscriber = made) subscriber->DoConnection();
  copy = made;
  return S_OK;
}
