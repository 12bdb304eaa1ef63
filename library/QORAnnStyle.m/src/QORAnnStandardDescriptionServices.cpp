/*
 * Finds the factor by which tolerance limits are displayed, which differs from 1 only for limits
 * on a decimal dimension with a factor of 1 and a blank separator.
 */
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStandardDescriptionServices.h"

#include <cmath>
#include <string_view>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"

HRESULT QORAnnStandardDescriptionServices::RetrieveToleranceDisplayFactor(QORDrwNumDispDescr& display,
                                                                          QORDrwTolerDescr& tolerance, double& factor) {
  enum : int { LimitsBelowEachOther = 1, LimitsInOneLine = 2, Decimal = 1 };
  constexpr std::string_view NoSeparator = "        ";
  // Set first, so that the caller holds a neutral factor with S_FALSE and with errors too.
  factor = 1.0;
  int number;
  if (AnnFails(tolerance.TolType.AsInteger(number))) return E_UNEXPECTED;
  // S_FALSE says that no factor of its own applies; E_UNEXPECTED is kept for values that can't be
  // read.
  if (number != LimitsBelowEachOther && number != LimitsInOneLine) return S_FALSE;
  if (AnnFails(display.NDType.AsInteger(number))) return E_UNEXPECTED;
  if (number != Decimal) return S_FALSE;
  if (AnnFails(display.NDFact.AsInteger(number))) return E_UNEXPECTED;
  if (number != 1) return S_FALSE;
  char separator[9];
  if (AnnFails(display.NDSepar_1.AsCharX8(separator))) return E_UNEXPECTED;
  if (separator != NoSeparator) return S_FALSE;
  double shown;
  if (AnnFails(tolerance.TolDispFact.AsDouble(shown))) return E_UNEXPECTED;
  // A difference up to a millionth counts as none: 1.0000005 gives S_FALSE, 25.4 is handed out.
  if (std::abs(shown - 1.0) <= 1e-6) return S_FALSE;
  factor = shown;
  return S_OK;
}
