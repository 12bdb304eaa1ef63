// What a connector hears of. One with a technological link follows the elements of that link; any other one watches
// what its links lead to (WatchedLink).
#pragma once

#include <vector>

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
  std::vector<QORBaseUnknown_var> elements_;  // of the technological link
};
