#pragma once

#include "host/runtime/base.h"

class QORDrwNumDispDescr;
class QORDrwTolerDescr;

class QORAnnStandardDescriptionServices {
 public:
  // How much larger limits of deviation are shown than they are. S_FALSE, and 1, when they are shown as they are.
  static HRESULT RetrieveToleranceDisplayFactor(QORDrwNumDispDescr& display, QORDrwTolerDescr& tolerance,
                                                double& factor);
};
