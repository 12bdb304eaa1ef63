// Questions of the geometry analysis that everything around dimensions asks.
#pragma once

#include "host/runtime/base.h"

class QORMathTransformation;

class QORAnnServices {
 public:
  static HRESULT IsTransfoIdentity(const QORMathTransformation* transformation);  // S_OK = it is, within the tolerance
};
