// The drafting standard of a drawing.
#pragma once

#include "interfaces/standard.h"

// Answered by the containers of drawings.
QOR_INTERFACE(QORIDftStandardManager)
class QORIDftStandardManager : public QORInterface<QORIDftStandardManager> {
 public:
  // One reference. The standard is made at the first call, empty and named "ANSI".
  virtual HRESULT GetCurrentStandard(QORIDftStandard** standard) = 0;
};
