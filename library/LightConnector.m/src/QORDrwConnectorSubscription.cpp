/*
 * Connects a connector to whatever can make it stale, and disconnects it again. Without a techno
 * link the connector sets its own watches and is checked at once; with one, the linked element's
 * change and delete events are subscribed to. Each such event outdates the connector and is then
 * passed on as an event of the connector itself. isConnected_ keeps connecting and disconnecting
 * from running twice, and element_ remembers what has to be unsubscribed.
 */
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorSubscription.h"

#include <string_view>

#include "host/features/link_services.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"

namespace {

constexpr const char* ThisInterface = "QORIDrwSubscriber";

}  // namespace

HRESULT QORDrwConnectorSubscription::DoConnection() {
  if (isConnected_) return S_FALSE;
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  if (!connector) return E_UNEXPECTED;
  isConnected_ = true;
  if (!connector->HasTechnoLink()) {
    connector->InitCallBacks();
    // It was loaded again, or came back by an undo, and its part may have changed meanwhile.
    if (!connector->IsUpToDate(nullptr)) connector->OutdateCells();
    return S_OK;
  }
  QORISpecObject_var element;
  // Without an element there is nothing to subscribe to, yet the connection stands and
  // RemoveConnection still undoes it.
  if (FAILED(QORCntrUtilities::GetFeatFromTechnoCntr(GetImpl(), element))) return S_OK;
  element_ = element;
  QORSpecAddINExternal(connector, element_);  // undo changes it without an event
  for (const char* event :
       {QORAttrNotification::ClassName(), QORAttrValNotification::ClassName(), QORDeleteNotification::ClassName()})
    AddSubscription(element_, event, &QORDrwConnectorSubscription::OnEventCalled, ThisInterface, nullptr);
  return S_OK;
}

HRESULT QORDrwConnectorSubscription::RemoveConnection() {
  if (!isConnected_) return S_FALSE;
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  // The element is released even if the connector can no longer be reached; only the steps that
  // need the connector are left out.
  if (element_) {
    RemoveInterfaceSubscriptions(element_, ThisInterface);
    if (connector) QORSpecRemoveINExternal(connector, element_);
    element_ = nullptr;
  }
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
  // Outdated before the event goes out, so that whoever reacts to it finds the connector stale
  // already.
  connector->Outdate();
  if (isDeleted)
    events->Dispatch(QORDelete(GetImpl()));
  else
    events->Dispatch(QORModify(GetImpl(), 1));
}

QOR_TIE(QORDrwConnectorSubscription, QORIDrwSubscriber)
