// Holds back what an object hears, for as long as this lives: its own changes are no news to it.
#pragma once

#include "interfaces/annotation.h"

class SuspendedSubscription {
 public:
  explicit SuspendedSubscription(const QORBaseUnknown_var& object) : subscriber_(object) {
    if (subscriber_ && !subscriber_->IsConnected()) subscriber_ = nullptr;
    if (subscriber_) subscriber_->RemoveConnection();
  }
  SuspendedSubscription(const SuspendedSubscription&) = delete;
  ~SuspendedSubscription() {
    if (subscriber_) subscriber_->DoConnection();
  }

 private:
  QORIDrwSubscriber_var subscriber_;
};
