// Keeps the legacy element that draws a dimension in step with the dimension.
#pragma once

#include "host/runtime/base.h"

class QORUnicodeString;

struct QORDrwDimBridgeXqYq {
  // With a decimal point or comma, from 1e-5 to 1e7. E_INVALIDARG: outside, or 0 for a text without number.
  static HRESULT GetDoubleFromText(const QORUnicodeString& text, double& value);
};
