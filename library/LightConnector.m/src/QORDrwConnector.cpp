/*
 * Answers a connector's public interfaces by looking up the QORDrwConnectorFeat that sits on the
 * same object and asking it for what is stored. The main division is HasTechnoLink. With it, the
 * connector leads through the entries of "_LinkStack", which MakePath joins into a path object.
 * Without it, the connector leads to geometry that the feature finds. Objects handed out through
 * raw pointers carry a reference that the caller has to release.
 */
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnector.h"

#include "host/drawing/axis_lines.h"
#include "host/features/path_object.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

// ------------------------------------------------------------------------------------------------------- QORIConnector

QORMathTransformation* QORDrwConnector::GiveContext() {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  const auto place = feature ? feature->GetContext() : nullptr;
  // The feature's place is shared and constant, so the caller gets a copy of its own to delete.
  // Null means that no place is known.
  return place ? new QORMathTransformation(*place) : nullptr;
}

QORListValQORBaseUnknown_var QORDrwConnector::ListPointedElements(const char*, const QORMathTransformation*) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  if (!feature) return {};
  QORListValQORBaseUnknown_var elements = feature->GetLocatedGeometries();
  if (feature->HasTechnoLink()) {
    const QORISpecAttrAccess_var access = feature->GetAccess();
    const QORISpecAttrKey_var stack = feature->GetKey("_LinkStack");
    // Lists in attributes count from 1, so the size is also the index of the last entry: with
    // three entries this reads entry 3. The entries before it only lead there.
    const QORBaseUnknown_var last = access->GetSpecObject(stack, access->GetListSize(stack));
    if (const QORGeometry_var geometry =
            feature->MakeGeometry(QORAnn3DGeometry(last, QORAnnConfiguration::AnnGvqConfig)))
      elements.Append(geometry);
  } else if (!elements.Size()) {
    // Reached only without a link and without any geometry found. The numbers of a line or circle,
    // as the factory's curve overload stores them, then stand in.
    if (const auto kept = QORDrwCtorModelToolbox::GetFurtiveGeomAttribute(feature->GetAccess())) elements.Append(kept);
  }
  return elements;
}

QORILinkableObject_var QORDrwConnector::GiveReferenceObject() {
  QORILinkableObject_var object;
  // The result can be dropped, because the feature reports E_FAIL exactly when the object is null.
  // The reference added for the caller ends up in the handle.
  GetReferenceObject(object.Receive());
  return object;
}

// ---------------------------------------------------------------------------------------------------- QORIDrwConnector

HRESULT QORDrwConnector::GetPointedCell(QORCell** cell) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  if (!feature) return E_UNEXPECTED;
  const QORListValQORBaseUnknown_var& cells = feature->GetTopologyResult();
  // Only the first cell is handed out, at index 1. An empty result gives null and so E_FAIL.
  const QORCell_var first = cells.Size() ? cells[1] : nullptr;
  if (!first || !cell) return E_FAIL;
  // The handle gives up its own reference on return, so the caller needs a separate one. It is
  // added only after both checks, so that a failure leaves nothing to release.
  first->AddRef();
  *cell = first;
  return S_OK;
}

// The answer is the reverse of HasTechnoLink: 1 without a link stack, 0 with one.
HRESULT QORDrwConnector::HasNoLinkStack(int* answer) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  if (AnnMissing(answer) || !feature) return E_UNEXPECTED;
  *answer = !feature->HasTechnoLink();
  return S_OK;
}

// Without a link the list holds the pointed geometries one by one. With a link it holds a single
// entry, the path object made of the named element and the stack. On failure the output stays
// null, as it is filled only at the end.
HRESULT QORDrwConnector::GetPointedElementList(QORIUnknownList** elements) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  if (AnnMissing(elements) || !feature) return E_UNEXPECTED;
  *elements = nullptr;
  auto list = QORVar<QORIUnknownListImpl>::Adopt(new QORIUnknownListImpl);
  if (!feature->HasTechnoLink()) {
    int count = 0;
    // Positions in this list start at 0, unlike those in the stack.
    for (const QORBaseUnknown_var& element : ListPointedElements("QORGeometry", nullptr)) list->Add(count++, element);
  } else {
    // A path with a deleted element would lead somewhere else, so it is refused before anything is
    // read from the stack.
    if (feature->IsStackElmDeletedForTchnLk()) return E_FAIL;
    const QORISpecAttrAccess_var access = feature->GetAccess();
    const QORISpecAttrKey_var stack = feature->GetKey("_LinkStack");
    const QORISpecObject_var first = access->GetSpecObject(stack, 1);
    const QORIDrwEltInView_var element = first;
    if (!element) return E_FAIL;
    // What is drawn in a detail is seen through its instances: without one only axes can be pointed at.
    if (QORI2DDetail_var(element->GetParentView()) && access->GetListSize(stack) == 1 && !QORIDrwAxisLine_var(first) &&
        !QORIDrwCenterLine_var(first))
      return E_FAIL;
    QORIPathObject_var path;
    // The named element isn't in the stack, so it is looked up and put in front. If there is none,
    // the path consists of the stack alone.
    if (const HRESULT result = MakePath(FindNamedElement(), path.Receive()); FAILED(result)) return result;
    list->Add(0, path);
  }
  *elements = list;
  // The local handle releases its reference at the end of the method. This one keeps the list
  // alive for the caller.
  list->AddRef();
  return S_OK;
}

HRESULT QORDrwConnector::GetPathObject(QORIPathObject** path) {
  if (AnnMissing(path)) return E_UNEXPECTED;
  if (AnnFails(QORCntrUtilities::GetCntrType(this) == DrwCntrTypeTechnoLink,
               "QORDrwConnector::GetPathObject => Use this method only for connector on technolink"))
    return E_FAIL;
  // Unlike GetPointedElementList, this passes no named element, so the path begins with the first
  // entry of the stack.
  const HRESULT result = MakePath(nullptr, path);
  AnnFails(SUCCEEDED(result), "QORDrwConnector::GetPathObject => Problem during PathObject contruction");
  return result;
}

// The elements of the link, in their order. E_FAIL: one of them is gone.
HRESULT QORDrwConnector::MakePath(const QORBaseUnknown_var& firstElement, QORIPathObject** path) {
  // Callers have to make sure beforehand that this is a connector on a link, as neither the
  // feature nor the stack is tested here.
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  const QORISpecAttrAccess_var access = feature->GetAccess();
  const QORISpecAttrKey_var stack = feature->GetKey("_LinkStack");
  const auto elements = QORVar<QORIUnknownListImpl>::Adopt(new QORIUnknownListImpl);
  int count = 0;
  // The named element takes position 0 and moves the others back by one: with it and two stack
  // entries the path has positions 0, 1 and 2.
  if (firstElement) elements->Add(count++, firstElement);
  for (int i = 1; i <= access->GetListSize(stack); ++i) {
    const QORISpecObject_var element = access->GetSpecObject(stack, i);
    if (!element) return E_FAIL;
    elements->Add(count++, element);
  }
  // The first entry of the stack also supplies the factory for the path. If it offers none, no
  // path can be made.
  const QORIPathObjectFactory_var factory = access->GetSpecObject(stack, 1);
  return factory ? factory->CreatePath(elements, path) : E_FAIL;
}

// What the first element of the link knows under the stored name.
QORBaseUnknown_var QORDrwConnector::FindNamedElement() {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  const QORISpecAttrAccess_var access = feature->GetAccess();
  const auto read = [&](const char* attribute) {
    const QORISpecAttrKey_var key = feature->GetKey(attribute);
    // The factory adds these attributes only where a path needs them, so a missing one is an
    // ordinary case and reads as an unset string.
    return key ? access->GetString(key) : QORUnicodeString();
  };
  const QORUnicodeString name = read("_LinkName");
  if (name.IsNull()) return nullptr;
  std::string interfaceName = "QORITechnoLinkable";
  // The protocol selects the interface by its name: "default" leaves QORITechnoLinkable, while a
  // protocol "X" leads to QORITechnoLinkableX.
  if (const QORUnicodeString protocol = read("_LinkProt"); !(protocol == "default"))
    interfaceName += protocol.ConvertToChar();
  const QORISpecObject_var first = access->GetSpecObject(feature->GetKey("_LinkStack"), 1);
  const QORITechnoLinkable_var linkable = QORQueryByName(first, interfaceName.c_str());
  QORBaseUnknown_var found;
  if (linkable) {
    const auto out = found.ReceiveAny();
    // The call needs a terminated string, which a view doesn't promise. The temporary copy lives
    // until the call has returned.
    linkable->FindByName(std::u16string(name.View()).c_str(), out.iid, out.object);
  }
  return found;
}

void QORDrwConnector::SetStoredAssociativity(const QORAnnAssociativity& record) {
  if (QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this)) feature->WriteAssociativity(record);
}

HRESULT QORDrwConnector::GetStoredAssociativity(QORAnnAssociativity& record) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  // S_FALSE comes through when nothing is stored. SUCCEEDED accepts that too, so compare with S_OK
  // before relying on the record.
  return feature ? feature->ReadAssociativity(record) : E_UNEXPECTED;
}

HRESULT QORDrwConnector::GetContextName(QORUnicodeString& name) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  if (!feature) return E_UNEXPECTED;
  // This is what the caller finds in the name if there is neither a view nor the "Unfolded"
  // attribute.
  name = "context";
  if (const QORIView_var view = feature->GetParentView()) return QORCntrUtilities::IsUnFolded(view, name);
  constexpr int unfolded = 2;
  // Without a view the mere presence of the attribute decides, not its value. Failure here means
  // that the context isn't unfolded.
  return feature->GetAttribute("Unfolded") ? QORMfViewDefs::GetViewName(unfolded, name) : E_FAIL;
}

HRESULT QORDrwConnector::GetReferenceObject(QORILinkableObject** object) {
  if (AnnMissing(object)) return E_UNEXPECTED;
  *object = nullptr;
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  if (!feature) return E_UNEXPECTED;
  QORILinkableObject_var found;
  const HRESULT result = feature->GetReferenceObject(found);
  *object = found;
  if (found) found->AddRef();
  return result;
}

HRESULT QORDrwConnector::GetPointedSpecFeat(QORISpecObject_var& feature) {
  return QORCntrUtilities::GetPointedSpecFeat(this, feature);
}

bool QORDrwConnector::IsSOResolManufInProcessMode() {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(this);
  return feature && feature->IsSOResolManufInProcessMode();
}

// ------------------------------------------------------------------------------------------------- QORIMove, QORIBloc

QORListValQORBaseUnknown_var QORDrwConnector::GetMovable() {
  // What moves is the geometry object of the product, not the connector. Without a product the
  // list is empty.
  const QORIProduct_var product = QORCntrUtilities::GetProduct(this);
  const QORIMove_var movable = product ? product->GetGeometryObject() : nullptr;
  return movable ? QORListValQORBaseUnknown_var{movable} : QORListValQORBaseUnknown_var();
}

namespace {

// The view counts as the bloc, provided that it offers that interface. Otherwise the result is
// null.
QORIBloc_var BlocOfView(QORDrwConnector* connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature ? QORIBloc_var(feature->GetParentView()) : nullptr;
}

}  // namespace

void QORDrwConnector::AddConstraint(QORICst_var constraint) {
  // The constraint reaches the view only if the view already lists the connector as a member.
  if (const QORIBloc_var bloc = GetContainingBloc()) bloc->AddConstraint(constraint);
}

void QORDrwConnector::AddBloc(QORIBloc_var) {
  (new QORAnnError("Not yet implemented", "DraftingFeatureErrorCatalog"))->ThrowOrShow(__FILE__, __LINE__);
}

QORIBloc_var QORDrwConnector::GetContainingBloc() {
  const QORIBloc_var bloc = BlocOfView(this);
  // This only looks and leaves the view as it is, whereas ListContainingBlocs enters a missing
  // connector. Locate gives 0 for what isn't in the list.
  return bloc && bloc->ListMembers().Locate(this) ? bloc : nullptr;
}

QORListValQORBaseUnknown_var QORDrwConnector::ListContainingBlocs() {
  const QORIBloc_var bloc = BlocOfView(this);
  if (!bloc) return {};
  // Asking for the blocs makes the connector a member of its view. The test keeps a second call
  // from adding it again.
  if (!bloc->ListMembers().Locate(this)) bloc->AddBloc(this);
  return {bloc};
}

QOR_TIE(QORDrwConnector, QORIConnector, QORIDrwConnector, QORIMove, QORIBloc, QORIZphPDFExportData)
