#include "library/LightConnector.m/LocalInterfaces/QORDbiASyncUpdateListener.h"

#include "host/features/link_services.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

// Its document is open, but the content of its container isn't there yet.
bool IsNotLoadedYet(const QORILinkableObject_var& object) {
  const QORIContainer_var container = object ? object->GetContainer("QORIContainer") : nullptr;
  const QORILoadMode_var mode = container ? object->GetDocument() : nullptr;
  return mode && mode->IsInLoadMode(container->GetImpl()->IsA());
}

}  // namespace

bool IsLegacyModelLink(const QORISpecAttrAccess_var& connector, const QORISpecAttrKey_var& key) {
  if (AnnMissing(connector) || AnnMissing(key)) return false;
  _SEQUENCE_octet name;
  if (QORDfsTessalToolbox::ExtractSequenceOnExtLink(name, connector, key, 0) != S_OK) return false;
  const QORUnicodeString type = GetDocTypeFromName_B(name);
  return type == "model" || type == "JOVNmodel";
}

// -------------------------------------------------------------------------------------------------------------- Target

// A cell is watched through the tool that it belongs to: whatever changes its body changes the tool.
QORBaseUnknown_var QORDbiASyncUpdateListener::FindTarget() {
  if (link_ == DfCntrToPrd) return connector_->GetProduct();
  if (link_ == DfCntrToFeat) {
    QORISpecObject_var result;
    connector_->GetPointedSpecFeat(result);
    return result;
  }
  QORILinkableObject_var reference;
  connector_->GetReferenceObject(reference);
  const QORIBRepAccess_var access = reference;
  if (!access || IsNotLoadedYet(reference)) return access || QORISpecObject_var(reference) ? reference : nullptr;
  return connector_->GetActiveToolFromSpec(access->GetFeature());
}

bool QORDbiASyncUpdateListener::IsTargetUnloaded() {
  const QORISpecAttrAccess_var access = connector_->GetAccess();
  const QORISpecAttrKey_var key = access->GetAttrKey(link_);
  _SEQUENCE_octet name;
  if (!key || QORDfsTessalToolbox::ExtractSequenceOnExtLink(name, access, key, 0) != S_OK) return false;
  QORUnicodeString objectName;
  QORDocument* document = nullptr;
  int state = 0;
  return SUCCEEDED(QORGetInfoOnLink(name, objectName, document, state, nullptr)) && !document;
}

HRESULT QORDbiASyncUpdateListener::Activate() {
  if (!connector_) return E_UNEXPECTED;
  if (!connector_->IsValued(link_.ConvertToChar())) {
    Forget();
    return S_OK;
  }
  if (const QORBaseUnknown_var target = FindTarget()) {
    if (!(target == target_)) Follow(target);
    return S_OK;
  }
  if (!IsTargetUnloaded()) return E_FAIL;
  Forget();
  const QORBaseUnknown_var session = QORSession::GetSession();
  documentCookie_ = AddCallback(this, session, QORIDocLifeEvents_var(session)->GetLoadContainerEvent(),
                                &QORDbiASyncUpdateListener::OnLoadContainerNotification);
  return S_OK;
}

void QORDbiASyncUpdateListener::Follow(const QORBaseUnknown_var& target) {
  Forget();
  target_ = target;
  if (!QORISpecObject_var(target)) {
    loading_ = QORILinkableObject_var(target)->GetDocument();
    if (loading_) loading_->AddListener(this);
    return;
  }
  inputs_.push_back(target);
  // A product is moved with those that it belongs to.
  if (const QORIProduct_var product = target)
    for (QORIProduct_var father = product->GetFather(); father; father = father->GetFather()) inputs_.push_back(father);
  for (const QORBaseUnknown_var& input : inputs_) QORSpecAddINExternal(connector_, input);
}

void QORDbiASyncUpdateListener::Forget() {
  for (const QORBaseUnknown_var& input : inputs_) QORSpecRemoveINExternal(connector_, input);
  inputs_.clear();
  if (loading_) loading_->RemoveListener(this);
  loading_ = nullptr;
  if (documentCookie_) RemoveCallback(this, QORSession::GetSession(), documentCookie_);
  documentCookie_ = 0;
  target_ = nullptr;
}

void QORDbiASyncUpdateListener::Detach() {
  if (!connector_) return;
  Forget();
  connector_ = nullptr;
}

// --------------------------------------------------------------------------------------------------------- Time stamps

int QORDbiASyncUpdateListener::GetTargetStamp() {
  int stamp = 0;
  if (const QORIProduct_var product = target_)
    connector_->GetProdTS(product, &stamp);
  else if (const QORISpecObject_var feature = target_)
    stamp = feature->GetUpdateStamp();
  return stamp;
}

bool QORDbiASyncUpdateListener::IsUpToDate() {
  if (!connector_ || !connector_->IsValued(link_.ConvertToChar())) return true;
  if (!target_ || target_->IsNull()) return IsTargetUnloaded();
  const QORISpecObject_var feature = target_;
  if (!feature) return IsNotLoadedYet(target_);
  // One that was edited and not updated since still has its old stamp.
  if (!QORIProduct_var(target_) && !feature->IsUpToDate(nullptr)) return false;
  const QORISpecAttrKey_var key = connector_->GetKey(timeStamp_);
  return key && connector_->GetAccess()->GetInt(key) == GetTargetStamp();
}

void QORDbiASyncUpdateListener::SetTimeStamp() {
  constexpr unsigned char create = 1;
  if (!connector_ || !QORISpecObject_var(target_)) return;
  if (const QORISpecAttrKey_var key = connector_->GetKey(timeStamp_, create))
    connector_->GetAccess()->SetInt(key, GetTargetStamp());
}

// ------------------------------------------------------------------------------------------------------- Notifications

void QORDbiASyncUpdateListener::OutdateIfChanged() {
  if (!connector_->IsUpToDate(nullptr)) connector_->Outdate();
}

void QORDbiASyncUpdateListener::LinkChanged() {
  if (!connector_) return;
  Forget();
  connector_->Outdate();
  Activate();
}

void QORDbiASyncUpdateListener::OnLoadContainerNotification(const char*, void*, QORNotification*, void*, int) {
  if (!connector_ || IsTargetUnloaded()) return;  // it was another document
  Activate();
  OutdateIfChanged();
}

HRESULT QORDbiASyncUpdateListener::ContainerLoaded(QORDocument*, QORIContainer* container) {
  const QORILinkableObject_var target = target_;
  if (!connector_ || !container || !target || !(target->GetContainer("QORIContainer") == container)) return S_OK;
  Activate();
  OutdateIfChanged();
  return S_OK;
}
