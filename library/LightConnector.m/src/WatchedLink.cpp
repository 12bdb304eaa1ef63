/*
 * Watches the object behind one link of a connector and tells whether it has changed since its
 * time stamp was noted. Activate finds the target and hands it to Follow, which ties a feature to
 * the connector as an external input. While the target's document is closed or its container isn't
 * loaded, a listener waits instead and leads back to Activate through DocumentLoaded. Forget
 * undoes either state. SetTimeStamp stores the target's stamp in the connector, and IsUpToDate
 * compares it with the current one.
 */
#include "library/LightConnector.m/LocalInterfaces/WatchedLink.h"

#include <string_view>
#include <utility>

#include "host/features/events.h"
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
  QORIDocId_var document;
  if (QORSpecLinkServices::IsLinkExternal(connector, key, 0) != 0 ||
      FAILED(QORSpecLinkServices::GetPointedDocId(connector, key, document)))
    return false;
  QORUnicodeString type;
  document->GetType(type);
  return type.View() == u"model" || type.View() == u"JOVNmodel";
}

// ------------------------------------------------------------------------------------------------------------- Waiting

// Hears when the document of a target is loaded, or the content of the one that is open.
class QORDbiASyncUpdateListener : public QORLoadModeListenerAdapter {
  QOR_CLASS(QORDbiASyncUpdateListener, QORLoadModeListenerAdapter, QORImplementation)
 public:
  // For a target whose document isn't open: there is no document to listen to yet, so the session
  // is asked to tell of loaded containers.
  explicit QORDbiASyncUpdateListener(WatchedLink& link) : link_(&link) {
    const QORBaseUnknown_var session = QORSession::GetSession();
    cookie_ = AddCallback(this, session, QORIDocLifeEvents_var(session)->GetLoadContainerEvent(),
                          &QORDbiASyncUpdateListener::OnLoadContainerNotification);
  }
  QORDbiASyncUpdateListener(WatchedLink& link, QORDocument* document) : link_(&link), document_(document) {
    document->AddListener(this);
  }
  // The link is cleared first, so that a notification that still arrives does nothing. Of
  // document_ and cookie_ at most one is set, depending on the constructor.
  void Detach() {  // hears no more
    link_ = nullptr;
    if (document_) document_->RemoveListener(this);
    if (cookie_) RemoveCallback(this, QORSession::GetSession(), cookie_);
  }

  HRESULT ContainerLoaded(QORDocument*, QORIContainer* container) override {
    const QORILinkableObject_var target = link_ ? link_->target_ : nullptr;
    // DocumentLoaded may make the link drop this listener, so no member is used after it.
    if (container && target && target->GetContainer("QORIContainer") == container) link_->DocumentLoaded();
    return S_OK;
  }

 private:
  void OnLoadContainerNotification(const char*, void*, QORNotification*, void*, int) {
    if (link_ && !link_->IsTargetUnloaded()) link_->DocumentLoaded();  // else it was another document
  }

  WatchedLink* link_;
  QORDocument* document_ = nullptr;
  int cookie_ = 0;
};

// -------------------------------------------------------------------------------------------------------------- Target

WatchedLink::WatchedLink(QORDrwConnectorFeat& connector, const char* link, const char* timeStamp)
    : connector_(connector), link_(link), key_(connector.GetKey(link)), timeStamp_(timeStamp) {}

// A cell is watched through the tool that it belongs to: whatever changes its body changes the tool.
QORBaseUnknown_var WatchedLink::FindTarget() {
  if (link_ == std::string_view(DfCntrToPrd)) return connector_.GetProduct();
  if (link_ == std::string_view(DfCntrToFeat)) {
    QORISpecObject_var result;
    connector_.GetPointedSpecFeat(result);
    return result;
  }
  QORILinkableObject_var reference;
  connector_.GetReferenceObject(reference);
  const QORIBRepAccess_var access = reference;
  // A cell whose container isn't loaded is returned as it is, since its tool can't be looked up
  // yet. Follow then waits for its document.
  if (!access || IsNotLoadedYet(reference)) return access || QORISpecObject_var(reference) ? reference : nullptr;
  if (const QORISpecObject_var tool = QORDrwCtorModelToolbox::GetCtorTool(connector_.GetAccess())) return tool;
  return connector_.GetActiveToolFromSpec(access->GetFeature());
}

// True only if the link leads to an external object and no open document is found for it. If the
// link's name or its information can't be had, the answer is false, and Activate fails instead of
// waiting.
bool WatchedLink::IsTargetUnloaded() {
  _SEQUENCE_octet name;
  if (QORDfsTessalToolbox::ExtractSequenceOnExtLink(name, connector_.GetAccess(), key_, 0) != S_OK) return false;
  QORUnicodeString objectName;
  QORDocument* document = nullptr;
  int state = 0;
  return SUCCEEDED(QORGetInfoOnLink(name, objectName, document, state, nullptr)) && !document;
}

// Can be called repeatedly: a target that is already followed keeps its ties. A link without a
// value is no error and just ends the watching. On E_FAIL the former state remains.
HRESULT WatchedLink::Activate() {
  if (!connector_.IsValued(link_)) {
    Forget();
    return S_OK;
  }
  if (const QORBaseUnknown_var target = FindTarget()) {
    if (!(target == target_)) Follow(target);
    return S_OK;
  }
  if (!IsTargetUnloaded()) return E_FAIL;
  Forget();
  awaiting_ = QORVar<QORDbiASyncUpdateListener>::Adopt(new QORDbiASyncUpdateListener(*this));
  return S_OK;
}

void WatchedLink::Follow(const QORBaseUnknown_var& target) {
  Forget();
  target_ = target;
  if (!QORISpecObject_var(target)) {
    QORDocument* const document = QORILinkableObject_var(target)->GetDocument();
    if (document) awaiting_ = QORVar<QORDbiASyncUpdateListener>::Adopt(new QORDbiASyncUpdateListener(*this, document));
    return;
  }
  QORSpecAddINExternal(&connector_, target);
  // A product is moved with those that it belongs to.
  if (const QORIProduct_var product = target)
    for (QORIProduct_var father = product->GetFather(); father; father = father->GetFather()) {
      // For a part in a subassembly of a main assembly, both assemblies are added. They are kept
      // in a list so that Forget can remove the same ones, even if the product has moved since.
      fathers_.push_back(father);
      QORSpecAddINExternal(&connector_, father);
    }
}

// With a listener, the target was never tied to the connector, so there is only the listener to
// end. The fathers are taken out of the member before their ties are removed.
void WatchedLink::Forget() {
  if (awaiting_)
    std::exchange(awaiting_, nullptr)->Detach();
  else if (target_)
    QORSpecRemoveINExternal(&connector_, target_);
  target_ = nullptr;
  for (const QORBaseUnknown_var& father : std::exchange(fathers_, {})) QORSpecRemoveINExternal(&connector_, father);
}

// --------------------------------------------------------------------------------------------------------- Time stamps

int WatchedLink::GetTargetStamp() {
  int stamp = 0;
  if (const QORIProduct_var product = target_)
    connector_.GetProdTS(product, &stamp);
  else if (const QORISpecObject_var feature = target_)
    stamp = feature->GetUpdateStamp();
  return stamp;
}

// With a stored stamp of 12 and a target that now has 13, the answer is false. A target that isn't
// loaded can't be compared and counts as up to date, as does a link without a value.
bool WatchedLink::IsUpToDate() {
  if (!connector_.IsValued(link_)) return true;
  if (!target_ || target_->IsNull()) return IsTargetUnloaded();
  const QORISpecObject_var feature = target_;
  if (!feature) return IsNotLoadedYet(target_);
  // One that was edited and not updated since still has its old stamp.
  if (!QORIProduct_var(target_) && !feature->IsUpToDate(nullptr)) return false;
  const QORISpecAttrKey_var key = connector_.GetKey(timeStamp_);
  return key && connector_.GetAccess()->GetInt(key) == GetTargetStamp();
}

void WatchedLink::SetTimeStamp() {
  // Without a loaded feature there is no stamp to read, so the stored one is kept.
  if (!QORISpecObject_var(target_)) return;
  const QORDrwConnectorFeat::Noting noting(connector_);
  const int stamp = GetTargetStamp();
  const QORISpecAttrAccess_var access = connector_.GetAccess();
  if (const QORISpecAttrKey_var key = ConnectorAttribute::Add(access, timeStamp_, stamp)) access->SetInt(key, stamp);
}

// ------------------------------------------------------------------------------------------------------------- Changes

void WatchedLink::LinkChanged() {
  // Forgetting first clears the target, so Activate ties it anew even if the link still leads to
  // the same object.
  Forget();
  connector_.Outdate();
  Activate();
}

void WatchedLink::DocumentLoaded() {
  // Taken before Activate, as the member can't be relied on afterwards.
  QORDrwConnectorFeat& connector = connector_;
  Activate();
  if (!connector.IsUpToDate(nullptr)) connector.Outdate();  // may have ended this one
}
