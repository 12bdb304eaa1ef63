// Fits of dimensions, and the limits that they stand for.
#include <cmath>
#include <optional>
#include <string>

#include "host/drawing/toolboxes.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

std::string GetFit(const QORIDrwDimToleranceAlphaNum_var& tolerance) {
  // Returns a copy of its own, since the string that the characters come from is gone at the end
  // of the statement.
  return tolerance->GetFirstAlphaTol().ConvertToChar();
}

// Whether the standard wants each fit turned into its limits. Where these are shown beside the fit or in its place,
// they always are.
bool TurnsFits(const QORIDrwDimDimension_var& dimension) {
  const QORIDftStandard_var standard = QORTextBasicServices::GetStandard(dimension);
  int turnsFits = 0;
  // Without a standard the answer stays false.
  if (standard) standard->GetIntegerValue("Dimension.DIMTolMultiAuto", 1, &turnsFits);
  return turnsFits;
}

// In millimetres.
struct Limits {
  double upper = 0, lower = 0;
  bool operator==(const Limits& other) const {
    // Limits that went through storage or a conversion may differ in the last digits. An exact
    // comparison would then take a table's limits for typed ones.
    constexpr double same = 1e-9;
    return std::abs(upper - other.upper) < same && std::abs(lower - other.lower) < same;
  }
};
// Both values at zero are the sign that a tolerance has no limits yet. FindsLimits fills only such
// a pair.
constexpr Limits NoLimits;

Limits GetLimits(const QORIDrwDimTolerance_var& tolerance) {
  return {tolerance->GetUpperValue(), tolerance->GetLowerValue()};
}
void SetLimits(const QORIDrwDimTolerance_var& tolerance, const Limits& limits) {
  tolerance->SetUpperValue(limits.upper);
  tolerance->SetLowerValue(limits.lower);
}

// None: the table doesn't have them for this size, or it is an angle.
std::optional<Limits> FindLimits(const QORIDrwDimDimension_var& dimension, const QORIDrwDimTolerance_var& tolerance) {
  if (IsLengthOrAngleDim(dimension) == DimOfAngle) return std::nullopt;
  const QORUnicodeString name = QORAnnViewContAccessTool::GetDrwStandardName(dimension);
  // The pointer leads into name, which therefore has to outlive the call below. A name of more
  // than four characters is passed as blanks.
  const char* const standardName = name.GetLength() <= 4 ? name.ConvertToChar() : "   ";
  Limits limits;
  // The table is asked for the shown size, so a change of kind, symmetry or value can change the
  // limits that a fit stands for. The dimension must have a value, as GetShownValue doesn't test
  // it.
  const HRESULT found = QORDrwToleranceServices::ConvertTolerance(GetShownValue(dimension), GetFit(tolerance).c_str(),
                                                                  standardName, limits.upper, limits.lower);
  return SUCCEEDED(found) ? std::optional(limits) : std::nullopt;
}

// Shown, or replaced by its limits.
bool HasFit(const DimToleranceLayout& layout) {
  return layout.replacesFit || layout.kind == DimFit || layout.kind == DimLimitsAndFit;
}

// Whether any of its tolerances names a fit. Few do, and to look at each of them takes much longer.
bool NamesFit(const QORIDrwDimValue_var& value) {
  const QORIEarlySpec_var early = QORGetEarlySpec(value);
  const auto namesFit = [&](const char* facet) {
    return !DimSlots(early, facet).Get(DimToleranceBlock.FirstAlphaTol).IsNull();
  };
  return namesFit("DimTolMain") || namesFit("DimTolDual");
}

// Null: it has none.
QORIDrwDimTolerance_var GetTolerance(const QORIDrwDimValueComponent_var& component) {
  const QORIDrwDimTolerance_var tolerance = component ? component->GetTolerance() : QORIDrwDimTolerance_var();
  // A tolerance that can't name a fit also gives null, so callers may read its fit without another
  // test.
  return QORIDrwDimToleranceAlphaNum_var(tolerance) ? tolerance : QORIDrwDimTolerance_var();
}

// Limits that somebody typed stay.
void DropLimitsOfFit(const QORIDrwDimDimension_var& dimension, const QORIDrwDimTolerance_var& tolerance) {
  if (QORDrwDimServices::HasLimitsOfFit(dimension, tolerance)) SetLimits(tolerance, NoLimits);
}

// Gives a fit the limits that it stands for, where it has none. False: no table has them.
bool FindsLimits(const QORIDrwDimDimension_var& dimension, const QORIDrwDimTolerance_var& tolerance) {
  const std::optional<Limits> limits = FindLimits(dimension, tolerance);
  if (limits && GetLimits(tolerance) == NoLimits) SetLimits(tolerance, *limits);
  // Also true for a name that CheckAlphaTolerance rejects. False is left for a fit that passes the
  // check but has no limits here, and that is what UpdateMultiTol records.
  return limits || FAILED(QORDrwToleranceServices::CheckAlphaTolerance(GetFit(tolerance).c_str()));
}

}  // namespace

// Each change of the shown value should run inside this, so that limits taken from a fit follow
// the size. Without a value the change just runs.
void ChangeShownValue(const QORIDrwDimDimension_var& dimension, const std::function<void()>& change) {
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  if (!value) return change();
  const bool namesFit = NamesFit(value);
  if (namesFit) {
    // This must come before the change, while the table still gives the limits of the old size.
    // Say they are 0.021 and 0, and would be 0.025 and 0 for the new size: compared afterwards,
    // 0.021 would look typed and stay.
    DropLimitsOfFit(dimension, GetTolerance(value->GetMainValueComponent()));
    DropLimitsOfFit(dimension, GetTolerance(value->GetDualValueComponent()));
  }
  change();
  // Fills in limits for the new size where they are wanted, which works because the old ones are
  // now zero.
  if (namesFit) QORDrwDimServices::UpdateMultiTol(dimension, false);
  PublishShownValue(dimension);
}

bool QORDrwDimServices::HasLimitsOfFit(const QORIDrwDimDimension_var& dimension,
                                       const QORIDrwDimTolerance_var& tolerance) {
  // An empty optional never equals a pair of limits, so an angle or a size that the table doesn't
  // have gives false.
  return tolerance && HasFit(DimToleranceLayout(tolerance)) && FindLimits(dimension, tolerance) == GetLimits(tolerance);
}

void QORDrwDimServices::ChangeFit(const QORIDrwDimDimension_var& dimension, const QORIDrwDimTolerance_var& tolerance,
                                  FitChange kind, const std::function<void()>& change) {
  if (!dimension || !dimension->GetValue() || !QORIDrwDimToleranceAlphaNum_var(tolerance)) return change();
  const DimToleranceLayout former(tolerance);
  // Taken before the change, because afterwards the former fit can no longer be looked up.
  const bool hadItsLimits = FindLimits(dimension, tolerance) == GetLimits(tolerance);
  change();
  const DimToleranceLayout layout(tolerance);
  const bool isTyped = kind == FitIsTyped, isNew = HasFit(layout) && (isTyped || !HasFit(former));
  // Limits of the former fit go as soon as a new fit arrives. Others go only if the table has the
  // new fit and it was typed or the standard turns fits. So 0.1 and -0.1 stay when a fit is chosen
  // otherwise under a standard that leaves fits alone.
  if (isNew && (hadItsLimits || ((isTyped || TurnsFits(dimension)) && FindLimits(dimension, tolerance))))
    SetLimits(tolerance, NoLimits);
  // On a switch to limits alone, the fit's name still supplies them, but only if both are zero.
  if (former.kind != DimLimits && layout.kind == DimLimits) FindsLimits(dimension, tolerance);
  UpdateMultiTol(dimension, false);
}

// Records which fits couldn't be turned into limits: 2 for the main value, 1 for the dual one, 3
// for both. If no tolerance names a fit the status is 0 at once. Otherwise it is written only if
// the standard, the caller or a layout asks for it, so an unasked call leaves the former status.
HRESULT QORDrwDimServices::UpdateMultiTol(const QORIDrwDimDimension_var& dimension, unsigned char reset) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (!model) return E_FAIL;
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (value && !NamesFit(value)) {
    model->SetMultiTolStatus(0);
    return S_OK;
  }
  const bool turnsFits = value && TurnsFits(dimension);
  bool isAsked = turnsFits || reset;
  int kept = 0;
  constexpr int dualKept = 1, mainKept = 2;
  const auto turn = [&](const QORIDrwDimTolerance_var& tolerance, int keptAsFit) {
    if (!tolerance) return;
    const DimToleranceLayout layout(tolerance);
    if (layout.replacesFit) FindsLimits(dimension, tolerance);
    if (layout.wantedKind != DimLimitsAndFit && !(layout.wantedKind == DimFit && turnsFits)) return;
    isAsked = true;
    // Typed limits are respected only where the standard doesn't turn fits. FindsLimits both tests
    // and writes, so the order of this condition keeps it away from them.
    const bool hasTypedLimits = !turnsFits && !(GetLimits(tolerance) == NoLimits);
    if (!hasTypedLimits && !FindsLimits(dimension, tolerance)) kept |= keptAsFit;
  };
  if (value) {
    turn(GetTolerance(value->GetMainValueComponent()), mainKept);
    turn(GetTolerance(value->GetDualValueComponent()), dualKept);
  }
  if (isAsked) model->SetMultiTolStatus(kept);
  return S_OK;
}
