/*
 * Copies dimension properties from one object to another: each getter of the source is paired with
 * the setter of the same name on the own object, so a property that can't be copied doesn't hold
 * up the next. The buffers are shared by the pairs, so each read must come right before its write.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwExtIDimensionProperties.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

HRESULT QORDrwExtIDimensionProperties::SetValue(const QORIDrwDimensionProperties_var& source) {
  if (!source) return E_INVALIDARG;
  const QORIDrwDimensionProperties_var own = GetImpl();
  if (AnnMissing(own)) return E_UNEXPECTED;

  HRESULT result = S_OK;
  // Only E_FAIL from a read counts as a failure; other codes that are neither S_OK nor
  // S_NOTAPPLIED skip the write and leave the result alone.
  const auto copy = [&](HRESULT read, auto write) {
    const bool isRead = read == S_OK || read == S_NOTAPPLIED;
    if (read == E_FAIL || (isRead && FAILED(write()))) result = E_FAIL;
  };
  QORDrwDimLineRep line = DimLineRegular;
  double reals[4] = {};
  QORUnicodeString texts[4];
  copy(source->GetDimensionLineRepresentation(line), [&] { return own->SetDimensionLineRepresentation(line); });
  copy(source->GetToleranceValue(texts[0], texts[1], texts[2], texts[3]),
       [&] { return own->SetToleranceValue(texts[0], texts[1], texts[2], texts[3]); });
  copy(source->GetToleranceValue(reals[0], reals[1], reals[2], reals[3]),
       [&] { return own->SetToleranceValue(reals[0], reals[1], reals[2], reals[3]); });
  copy(source->GetToleranceFormat(texts[0], texts[1]), [&] { return own->SetToleranceFormat(texts[0], texts[1]); });
  copy(source->GetNumericalDisplayFormat(texts[0], texts[1]),
       [&] { return own->SetNumericalDisplayFormat(texts[0], texts[1]); });
  copy(source->GetPrecision(reals[0], reals[1]), [&] { return own->SetPrecision(reals[0], reals[1]); });
  return result;
}
