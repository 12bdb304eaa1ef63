// Fits of dimensions, and the limits that they stand for.
#include <cmath>
#include <string>

#include "host/drawing/toolboxes.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// In four characters, as the tables of fits have it. Longer ones are none.
std::string GetFit(const QORIDrwDimToleranceAlphaNum_var& tolerance) {
  constexpr std::size_t length = 4;
  std::string fit = tolerance->GetFirstAlphaTol().ConvertToChar();
  if (fit.size() <= length) fit.resize(length, ' ');
  return fit;
}

bool TurnsFits(const QORIDrwDimDimension_var& dimension) {
  const QORIDftStandard_var standard = QORTextBasicServices::GetStandard(dimension);
  int turnsFits = 0;
  if (standard) standard->GetIntegerValue("Dimension.DIMTolMultiAuto", 1, &turnsFits);
  return turnsFits;
}

HRESULT FindLimits(const QORIDrwDimDimension_var& dimension, const std::string& fit, double& upper, double& lower) {
  const QORUnicodeString name = QORAnnViewContAccessTool::GetDrwStandardName(dimension);
  const char* const standardName = name.GetLength() <= 4 ? name.ConvertToChar() : "   ";
  return QORDrwToleranceServices::ConvertTolerance(GetShownValue(dimension), fit.c_str(), standardName, upper, lower);
}

enum class Fit { None, Turned, Kept };
Fit TurnFit(const QORIDrwDimDimension_var& dimension, const QORIDrwDimValueComponent_var& component, bool hasChanged) {
  const QORIDrwDimTolerance_var tolerance = component ? component->GetTolerance() : QORIDrwDimTolerance_var();
  const QORIDrwDimToleranceAlphaNum_var texts = tolerance;
  constexpr int fitOnly = 2, fitAndLimits = 4;
  const int type = tolerance ? tolerance->GetToleranceType() : 0;
  if (!texts || (type != fitOnly && type != fitAndLimits)) return Fit::None;
  const std::string fit = GetFit(texts);
  double upper = 0, lower = 0;
  const bool isTurned = SUCCEEDED(FindLimits(dimension, fit, upper, lower));
  if (!isTurned && FAILED(QORDrwToleranceServices::CheckAlphaTolerance(fit.c_str()))) return Fit::None;
  // Without limits of its own, a fit mustn't keep those of the fit or size before.
  if (isTurned || hasChanged) {
    tolerance->SetUpperValue(upper);
    tolerance->SetLowerValue(lower);
  }
  return isTurned ? Fit::Turned : Fit::Kept;
}

}  // namespace

unsigned char QORDrwDimServices::HasLimitsOfItsFit(const QORIDrwDimDimension_var& dimension,
                                                   const QORIDrwDimTolerance_var& tolerance) {
  const QORIDrwDimToleranceAlphaNum_var texts = tolerance;
  double upper = 0, lower = 0;
  if (!dimension || !dimension->GetValue() || !texts || !TurnsFits(dimension) ||
      FAILED(FindLimits(dimension, GetFit(texts), upper, lower)))
    return 0;
  constexpr double same = 1e-9;
  return std::abs(tolerance->GetUpperValue() - upper) < same && std::abs(tolerance->GetLowerValue() - lower) < same;
}

HRESULT QORDrwDimServices::UpdateMultiTol(const QORIDrwDimDimension_var& dimension, unsigned char reset) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (!model) return E_FAIL;
  if (!TurnsFits(dimension)) {
    if (reset) model->SetMultiTolStatus(0);
    return S_OK;
  }
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (AnnMissing(value)) return E_UNEXPECTED;
  constexpr int dualKept = 1, mainKept = 2;
  int kept = 0;
  const bool hasChanged = !reset;  // else the state is only read anew, as after loading
  if (TurnFit(dimension, value->GetMainValueComponent(), hasChanged) == Fit::Kept) kept |= mainKept;
  if (TurnFit(dimension, value->GetDualValueComponent(), hasChanged) == Fit::Kept) kept |= dualKept;
  model->SetMultiTolStatus(kept);
  return S_OK;
}
