// Tells the listeners of a dimension system what becomes of one of its members: dispatched like any modification,
// through the model events of the system.
#pragma once

#include "host/features/events.h"

class QOR_EXPORT QORModifySystemChild : public QORModify {
  QOR_CLASS(QORModifySystemChild, QORModify, QORImplementation)

 public:
  // Keeps a clone of what the member would tell itself, such as its QORDelete; null: nothing.
  QORModifySystemChild(QORBaseUnknown* system, QORModelNotification* ofMember)
      : QORModify(system, 1), ofMember_(Copy(ofMember)) {}
  QORModifySystemChild(const QORModifySystemChild& other)
      : QORBaseUnknown(other), QORModify(other), ofMember_(Copy(other.ofMember_)) {}

  QORModelNotification* GetImbeddedNotif() const { return ofMember_; }  // not counted, may be null
  QORModelNotification* Clone() override { return new QORModifySystemChild(*this); }

 private:
  static QORVar<QORModelNotification> Copy(QORModelNotification* notification) {
    return QORVar<QORModelNotification>::Adopt(notification ? notification->Clone() : nullptr);
  }

  QORVar<QORModelNotification> ofMember_;
};
