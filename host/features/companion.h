// What nobody selects, and is copied along with what it serves.
#pragma once

#include "host/features/spec_object.h"

QOR_INTERFACE(QORICompanion)
class QORICompanion : public QORInterface<QORICompanion> {
 public:
  virtual QORISpecObject_var GetServed() = 0;
  virtual bool Arrive() = 0;  // once that was pasted, too. False: it wasn't, and the companion is good for nothing
};
