/*
 * Implements the value of a dimension on top of stored slots and of the annotation it belongs to.
 * Position and angle are passed on to that annotation, while offsets, display flags and replaced
 * texts are slots of the value itself. The number lies in the slots of the dimension line, and
 * SetValue changes it inside ChangeShownValue. The dual value is a pair of extra facets that start
 * as a copy of the main look and tolerance.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimValueEarlyExt.h"

#include "host/math/finite.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

QOR_TIE(QORDrwDimValueEarlyExt, QORIDrwDimValue, QORIDrwDimFakeComponent)

namespace {

QORIDrwAnnotation_var GetAnnotationOf(QORBaseUnknown* part) { return GetDimensionOf(part); }

// Copies the parameters that the source has. One that is unset there is skipped, so the target
// does not get an explicit value for it.
template <class... Parameter>
void Copy(const DimSlots& from, const DimSlots& to, const Parameter&... parameters) {
  const auto copy = [&](const auto& parameter) {
    if (from.Has(parameter)) to.Set(parameter, from.Get(parameter));
  };
  (copy(parameters), ...);
}

}  // namespace

// ---- Where it stands

void QORDrwDimValueEarlyExt::GetPosition(double position[2]) {
  const QORIDrwAnnotation_var annotation = GetAnnotationOf(this);
  if (annotation && position) annotation->GetPosition(position[0], position[1]);
}
void QORDrwDimValueEarlyExt::SetPosition(const double* position) {
  const QORIDrwAnnotation_var annotation = GetAnnotationOf(this);
  if (annotation && position) annotation->SetPosition(position[0], position[1]);
}

double QORDrwDimValueEarlyExt::GetAngle() {
  const QORIDrwAnnotation_var annotation = GetAnnotationOf(this);
  return annotation ? annotation->GetOrientation() : 0.0;
}
void QORDrwDimValueEarlyExt::SetAngle(double degrees) {
  if (const QORIDrwAnnotation_var annotation = GetAnnotationOf(this)) annotation->SetOrientation(degrees);
}

HRESULT QORDrwDimValueEarlyExt::CheckOffsetYAllowed() {
  double distance = 0;
  // The vertical offset is free only if the standard parameter can be read and is exactly 0; a
  // failed read locks it as well.
  return ReadStandardParameter(this, "SPLCLB", distance) && distance == 0 ? S_OK : E_FAIL;
}
int QORDrwDimValueEarlyExt::GetOffset(double& dx, double& dy) {
  const bool isFree = CheckOffsetYAllowed() == S_OK;
  dx = Slots().Get(DimValueInstanceBlock.DecValX);
  // A locked offset reads as 0 though the slot may hold another number: stored 2 and 5 are given
  // as 2 and 0, with S_FALSE.
  dy = isFree ? Slots().Get(DimValueInstanceBlock.DecValY) : 0;
  return isFree ? S_OK : S_FALSE;
}
int QORDrwDimValueEarlyExt::SetOffset(double dx, double dy) {
  if (!AreFinite(dx, dy)) return E_INVALIDARG;
  Slots().Set(DimValueInstanceBlock.DecValX, dx);
  // When the offset is locked dy is dropped, the stored one stays, and the result is still S_OK.
  if (CheckOffsetYAllowed() == S_OK) Slots().Set(DimValueInstanceBlock.DecValY, dy);
  return S_OK;
}

// ---- What it says

double QORDrwDimValueEarlyExt::GetValue() {
  const DimSlots lines = GetLineSlots(this);
  double value = 0;
  // Without line slots the answer is 0. A number found at the old place is copied to the line on
  // this first read, so a getter may write to the model.
  if (!lines || lines.Read(DimMathBlock.DecimalValue, value)) return value;
  // Older dimensions had it here.
  if (Slots().Read(DimValueInstanceBlock.free, value)) lines.Set(DimMathBlock.DecimalValue, value);
  return value;
}

void QORDrwDimValueEarlyExt::SetValue(double value) {
  if (!AreFinite(value)) return;
  const DimSlots lines = GetLineSlots(this);
  if (AnnMissing(lines)) return;
  double present = 0;
  // Compared exactly, so that setting the same number again does not start a change of the shown
  // value.
  if (lines.Read(DimMathBlock.DecimalValue, present) && present == value) return;
  ChangeShownValue(GetDimensionOf(this), [&] { lines.Set(DimMathBlock.DecimalValue, value); });
}

HRESULT QORDrwDimValueEarlyExt::GetStringValue(QORUnicodeString& value) {
  const QORIDrwDimDimensionMdl_var model = GetDimensionOf(this);
  return model && SUCCEEDED(model->GetStringValue(value)) && !value.IsNull() ? S_OK : E_FAIL;
}

QORIDrwDimValueComponent_var QORDrwDimValueEarlyExt::GetMainValueComponent() {
  return QORDrwDimValueSubset::Make(GetImpl(), DimMainValue);
}
QORIDrwDimValueComponent_var QORDrwDimValueEarlyExt::GetDualValueComponent() {
  // The facet tells whether there is a dual value; its display flag may be off all the same.
  if (!Slots().HasFacet("DimValCompDual")) return nullptr;
  return QORDrwDimValueSubset::Make(GetImpl(), DimDualValue);
}

void QORDrwDimValueEarlyExt::SetDualValueDisplay(int display) {
  Slots().Set(DimValueStyleBlock.DualValueDisplay, static_cast<unsigned char>(display));
  // Switching the display off leaves the facet in place, so the dual settings are there again when
  // it is switched on.
  if (display) CreateDualValueComponent(nullptr);
}

void QORDrwDimValueEarlyExt::CreateDualValueComponent(QORIDrwDimValueComponent_var) {
  const DimSlots main = Slots(), dual(GetImpl(), "DimValCompDual"), dualTolerance(GetImpl(), "DimTolDual");
  // A second call must not copy again, as that would overwrite what was set on the dual value
  // since.
  if (main.HasFacet("DimValCompDual")) return;
  // Declared before the copy that writes into it; the same holds for the tolerance facet below.
  main.DeclareFacet("DimValCompDual");
  const auto& look = DimValueComponentBlock;  // all but the texts
  Copy(main, dual, look.TextColor, look.Angle, look.Spacing, look.Ratio, look.Size, look.Precision, look.PoliceName,
       look.Type, look.Unit, look.NumDescrFmt, DimValueFormat.name, look.DisplayFact);
  main.DeclareFacet("DimTolDual");
  const auto& tolerance = DimToleranceBlock;
  Copy(main, dualTolerance, tolerance.DisplayMode, tolerance.UpperValue, tolerance.LowerValue, tolerance.SecondAlphaTol,
       tolerance.FirstAlphaTol, tolerance.NoDescr, DimToleranceFormat.name, tolerance.ConvertMode,
       tolerance.ToleranceType);
}

void QORDrwDimValueEarlyExt::SetFakeMode(unsigned char mode) {
  // Both replaced texts are removed before the mode changes, so no text of the former mode remains
  // under the new one. If a removal fails, the mode is left as it was.
  for (const DimText* text : {&DimValueInstanceBlock.FakeMainValue, &DimValueInstanceBlock.FakeDualValue})
    if (Slots().Has(*text) && AnnFails(SUCCEEDED(Slots().Unset(*text)))) return;
  Slots().Set(DimValueInstanceBlock.FakeMode, mode);
}
