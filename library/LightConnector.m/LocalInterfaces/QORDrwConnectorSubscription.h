// What a connector hears of. One with a technological link follows the element that this leads to, and not the views
// and sheets on the way, which change with everything in them; any other one watches what its links lead to
// (WatchedLink).
#pragma once

#include "host/features/events.h"
#include "interfaces/annotation.h"

class QORDrwConnectorSubscription : public QOREventSubscriber, public QORImplements<QORIDrwSubscriber> {
  QOR_CLASS(QORDrwConnectorSubscription, QOREventSubscriber, QORDataExtension, "DrwConnector")
 public:
  HRESULT DoConnection() override;
  HRESULT RemoveConnection() override;
  int IsConnected() override { return isConnected_; }
  void OnEventCalled(const char* event, void* publisher, QORNotification* notification, void* clientData,
                     int callbackId) override;

 private:
  bool isConnected_ = false;
  QORBaseUnknown_var element_;  // of the technological link
};
