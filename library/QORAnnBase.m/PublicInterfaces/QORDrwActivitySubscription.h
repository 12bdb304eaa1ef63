#pragma once

#include "host/features/events.h"
#include "interfaces/annotation.h"

// Watches what decides whether an annotation is shown: its activity and the position of its view. A change tells the
// model, which then redraws the annotation.
class QORDrwActivitySubscription : public QOREventSubscriber, public QORImplements<QORIDrwSubscriber> {
  QOR_CLASS(QORDrwActivitySubscription, QOREventSubscriber, QORDataExtension, "DrwAnnotationComponent")

 public:
  HRESULT DoConnection() override;
  HRESULT RemoveConnection() override;
  int IsConnected() override { return subscription_; }

  void OnEventCalled(const char* event, void* from, QORNotification* notification, void* data, int subscription);

 protected:
  virtual void OnActivityChanged();

 private:
  int subscription_ = 0;
  bool followsView_ = false;
  QORBaseUnknown_WR parameter_;
};
