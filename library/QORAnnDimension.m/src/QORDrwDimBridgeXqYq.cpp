/*
 * Reads a number from text, with a comma or a point as decimal sign.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"

#include <algorithm>

#include "host/drawing/records.h"
#include "host/runtime/text.h"

HRESULT QORDrwDimBridgeXqYq::GetDoubleFromText(const QORUnicodeString& text, double& value) {
  constexpr double Least = 1e-5, Most = 1e7, tolerance = GetDrwTolerance(3);
  value = 0.0;
  QORUnicodeString number = text;
  number.ReplaceSubString(",", ".");
  if (!number.ConvertToNum(value)) return E_INVALIDARG;
  // The negated form also refuses a NaN. A value just past a bound, within the tolerance, is set
  // to it.
  if (!(value > Least - tolerance && value < Most + tolerance)) return E_INVALIDARG;
  value = std::clamp(value, Least, Most);
  return S_OK;
}
