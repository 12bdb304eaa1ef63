// Which failures an update tells of.
#pragma once

#include "host/runtime/object.h"

// A feature that can't be built makes each update of its document fail, unless it answers this interface. It is tried
// again in any case.
QOR_INTERFACE(QORITelling)
class QORITelling : public QORInterface<QORITelling> {
 public:
  enum class Telling {
    Always,
    Once,  // what it lacks may be gone for good, and it does without: only the first update that finds it so says it
    Never  // those that need it say it
  };
  virtual Telling TellsFailure() = 0;
};

// Features that users know by what they say on the sheet, better than by their number.
QOR_INTERFACE(QORISaying)
class QORISaying : public QORInterface<QORISaying> {
 public:
  virtual QORUnicodeString GetShownText() = 0;  // as it was drawn last; empty when it wasn't
};
