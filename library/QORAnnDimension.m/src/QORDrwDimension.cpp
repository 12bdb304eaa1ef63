/*
 * Writes tolerances to the main value of a dimension and, if asked, to its dual value, and tells
 * whether the dual one has limits. Both setters go through SetTolerance, which checks the modes,
 * creates the dual component, drops a description of another kind, sets type and display mode, and
 * then calls back to write limits or texts. The callback also gets the layout from before the
 * change, which the alphanumeric setter needs to decide whether the existing limits may stay.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimension.h"

#include "host/math/finite.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

namespace {

enum ToleranceType { Numbers = 1, Texts = 2, Combined = 4 };
enum ToleranceMode { First = 0, Second = 1, MainValueOnly = 3 };

bool IsAccepted(int mainMode, int dualMode) {
  // With a main mode of 3 the dual mode isn't looked at. Otherwise both must be 0 or 1, so (0, 1)
  // passes and (0, 3) is refused.
  if (mainMode == MainValueOnly) return true;
  return (mainMode == First || mainMode == Second) && (dualMode == First || dualMode == Second);
}

// A description made for the other kind would go on hiding what is set now.
void DropOtherDescription(const QORIDrwDimTolerance_var& tolerance, int type) {
  const int present = DimToleranceLayout(tolerance).wantedKind;
  // A combined description serves both kinds and stays. With 2 present and 1 being set, the format
  // is unset.
  if (present == type || present == Combined) return;
  if (const auto* subset = QORExtensionOf<QORDrwDimValueSubset>(tolerance))
    DimToleranceFormat.Unset(subset->GetTolerance());
}

// Limits that were typed for this fit stay where no table has others. Those of another fit, or of a tolerance without
// one, would be wrong beside it.
bool HasOwnLimits(const DimToleranceLayout& former, const QORUnicodeString& formerFit, const QORUnicodeString& fit) {
  if (formerFit == fit) return former.kind != DimLimits || former.replacesFit;
  return formerFit.IsNull() && former.kind == DimLimitsAndFit;
}

}  // namespace

template <class Write>
void QORDrwDimension::SetTolerance(int type, int mainMode, int dualMode, Write write) {
  if (!IsAccepted(mainMode, dualMode)) return;
  const QORIDrwDimValue_var value = GetValue();
  ANN_CHECK(value);
  QORIDrwDimValueComponent_var dual;
  // Without a dual mode the component stays null, and set passes over it.
  if (dualMode != MainValueOnly) {
    value->CreateDualValueComponent(nullptr);
    dual = value->GetDualValueComponent();
  }
  const auto set = [&](const QORIDrwDimValueComponent_var& component, int mode) {
    const QORIDrwDimTolerance_var tolerance = component ? component->GetTolerance() : QORIDrwDimTolerance_var();
    if (!tolerance) return;
    // Has to be read before the next lines change the kind and type that it describes.
    const DimToleranceLayout former(tolerance);
    DropOtherDescription(tolerance, type);
    tolerance->SetToleranceType(type);
    tolerance->SetDisplayMode(mode);
    write(tolerance, former);
  };
  set(value->GetMainValueComponent(), mainMode);
  set(dual, dualMode);
}

void QORDrwDimension::SetNumericalTolerance(double upper, double lower, int mainMode, int dualMode) {
  // One value that isn't finite cancels the whole call, and the former tolerance stays.
  if (!AreFinite(upper, lower)) return;
  SetTolerance(Numbers, mainMode, dualMode, [&](const QORIDrwDimTolerance_var& tolerance, const DimToleranceLayout&) {
    tolerance->SetLowerValue(lower);
    tolerance->SetUpperValue(upper);
  });
}

void QORDrwDimension::SetAlphanumericTolerance(QORUnicodeString first, QORUnicodeString second, int mainMode,
                                               int dualMode) {
  SetTolerance(Texts, mainMode, dualMode, [&](const QORIDrwDimTolerance_var& limits, const DimToleranceLayout& former) {
    const QORIDrwDimToleranceAlphaNum_var tolerance = limits;
    // The former fit is compared here, before SetFirstAlphaTol overwrites it. Going from one fit
    // to a different one resets both limits to 0.
    if (first.IsNull() || !HasOwnLimits(former, tolerance->GetFirstAlphaTol(), first)) {
      limits->SetLowerValue(0);
      limits->SetUpperValue(0);
    }
    tolerance->SetFirstAlphaTol(first);
    tolerance->SetSecondAlphaTol(second);
  });
}

void QORDrwDimension::UpdateValueComponents() {
  const QORIDrwDimValue_var value = GetValue();
  ANN_CHECK(value);
  for (const QORIDrwDimValueComponent_var& component : {value->GetMainValueComponent(), value->GetDualValueComponent()})
    if (component) component->Reserved8();
}

int QORDrwDimension::HasDualTolerance() {
  const QORIDrwDimValue_var value = GetValue();
  ANN_CHECK(value);
  // One limit is enough for a yes, but only if the dual component is there.
  const DimSlots dual(value, "DimTolDual");
  return dual.HasFacet("DimValCompDual") &&
         (dual.Has(DimToleranceBlock.LowerValue) || dual.Has(DimToleranceBlock.UpperValue));
}
