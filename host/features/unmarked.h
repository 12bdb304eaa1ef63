// What an update has to ask although nobody marked it.
#pragma once

#include "host/runtime/object.h"

// Updates come to features that were marked, and to those that own or depend on such. A feature that may come to be out
// of date in another way answers this interface.
QOR_INTERFACE(QORIUnmarked)
class QORIUnmarked : public QORInterface<QORIUnmarked> {
 public:
  virtual bool IsAskedAtEachUpdate() = 0;
};
