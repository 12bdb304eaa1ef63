#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorSubscription.h"

#include <string_view>

#include "host/features/link_services.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"

namespace {

constexpr const char* ThisInterface = "QORIDrwSubscriber";

}  // namespace

HRESULT QORDrwConnectorSubscription::DoConnection() {
  if (isConnected_) return S_FALSE;
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  if (!connector) return E_UNEXPECTED;
  isConnected_ = true;
  const QORISpecAttrAccess_var access = connector->GetAccess();
  if (!connector->IsValued("_LinkStack")) {
    connector->InitCallBacks();
    // It was loaded again, or came back by an undo, and its part may have changed meanwhile.
    if (!connector->IsUpToDate(nullptr)) connector->OutdateCells();
    return S_OK;
  }
  const QORISpecAttrKey_var stack = connector->GetKey("_LinkStack");
  for (int i = 1; i <= access->GetListSize(stack); ++i) {
    const QORBaseUnknown_var element = access->GetSpecObject(stack, i);
    if (!element) continue;
    elements_.push_back(element);
    QORSpecAddINExternal(connector, element);  // undo changes it without an event
    for (const char* event :
         {QORAttrNotification::ClassName(), QORAttrValNotification::ClassName(), QORDeleteNotification::ClassName()})
      AddSubscription(element, event, &QORDrwConnectorSubscription::OnEventCalled, ThisInterface, nullptr);
  }
  return S_OK;
}

HRESULT QORDrwConnectorSubscription::RemoveConnection() {
  if (!isConnected_) return S_FALSE;
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  for (const QORBaseUnknown_var& element : elements_) {
    RemoveInterfaceSubscriptions(element, ThisInterface);
    if (connector) QORSpecRemoveINExternal(connector, element);
  }
  elements_.clear();
  isConnected_ = false;
  if (!connector) return E_UNEXPECTED;
  connector->RemoveCallBacks();
  return S_OK;
}

void QORDrwConnectorSubscription::OnEventCalled(const char* event, void*, QORNotification*, void*, int) {
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  const QORIModelEvents_var events = GetImpl();
  if (!connector || !events) return;
  const bool isDeleted = std::string_view(event) == QORDeleteNotification::ClassName();
  if (isDeleted) connector->SetStackElmDeletedForTchnLk();
  connector->Outdate();
  if (isDeleted)
    events->Dispatch(QORDelete(GetImpl()));
  else
    events->Dispatch(QORModify(GetImpl(), 1));
}

QOR_TIE(QORDrwConnectorSubscription, QORIDrwSubscriber)
