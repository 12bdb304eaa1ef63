/*
 * Gives a dimension the early objects that hold its settings, filled with the same defaults each
 * time. Two patterns, one for the dimension and one for its value, are filled by the writers here
 * and then copied for each dimension; the kind is applied to the copies afterwards. On top of
 * that, finished results are kept by kind and surroundings, so that a later dimension of the same
 * sort takes a copy and skips these steps. Patterns and kept results are shared by all calls and
 * live as long as the program.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionDress.h"

#include <algorithm>
#include <string>
#include <vector>

#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionEarlies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

// Main, dual and chamfer values start from the same precision and type.
constexpr double TextHeight = 3.5, CharacterSpacing = 0.2, Precision = 0.01;
constexpr int Decimal = 1;

// Writes until the first failure.
class EarlyWriter {
 public:
  // Holds a reference, so the slots must outlive the writer.
  explicit EarlyWriter(const DimSlots& slots) : slots_(slots) {}
  template <int code>
  EarlyWriter& Set(const DimParameter<code>& parameter, const typename DimSlotType<code>::Value& value, int k = 0) {
    // After a failure the remaining calls in a chain do nothing and the first error code is kept,
    // so one look at the result at the end is enough.
    if (SUCCEEDED(result_)) result_ = slots_.Set(parameter, value, k);
    return *this;
  }
  HRESULT Result() const { return result_; }

 private:
  const DimSlots& slots_;
  HRESULT result_ = S_OK;
};

// Fills the pattern, where no kind is known yet. What depends on the kind is left to
// DressDimension, which works on the copy.
HRESULT WriteDimensionEarly(const QORIEarlySpec_var& early) {
  const DimSlots slots(early);
  const auto& style = DimensionStyleBlock;
  return EarlyWriter(slots)
      .Set(style.RepMode, DrwDimNoRep)
      .Set(style.ChamferValFormat, ChfLengthLength)
      .Set(style.ChamferRepType, ChfRepTwo)
      .Set(style.ValueSide, DimValueInside)
      .Set(style.SymmetryMode, 0)
      .Set(style.ViewMode, 0)
      .Set(style.AutoMode, DimPlacedAutomatically)
      .Set(style.Version, QORDrwAnnComponentServices::GetCurrentAnnVersion())
      .Set(style.DimensionNullFlag, 0)
      .Result();
}

// The main and the dual value each have a facet for themselves and one for their tolerance.
HRESULT SetComponent(const QORIEarlySpec_var& early, const char* valueFacet, const char* toleranceFacet) {
  // Both facets belong to the same early object and are declared before anything is written into
  // them.
  const DimSlots value(early, valueFacet), tolerance(early, toleranceFacet);
  value.DeclareFacet(valueFacet);
  tolerance.DeclareFacet(toleranceFacet);
  const auto& component = DimValueComponentBlock;
  EarlyWriter values(value);
  values.Set(component.TextColor, 0)
      .Set(component.Angle, 0.0)
      .Set(component.Spacing, CharacterSpacing)
      .Set(component.Ratio, 1.0)
      .Set(component.Size, TextHeight)
      .Set(component.Precision, Precision)
      .Set(component.PoliceName, "SSS1.font")
      .Set(component.Type, Decimal)
      .Set(component.Unit, 0)
      .Set(component.NumDescrFmt, 0)
      .Set(component.DisplayFact, 1);
  // The texts are an array of slots, and each gets its own empty entry.
  for (int k = 0; k < component.Texts.count; ++k) values.Set(component.Texts, "", k);
  // The tolerance is left unwritten if the value has failed.
  if (FAILED(values.Result())) return values.Result();
  const auto& limits = DimToleranceBlock;
  return EarlyWriter(tolerance)
      .Set(limits.DisplayMode, 0)
      .Set(limits.UpperValue, 0.0)
      .Set(limits.LowerValue, 0.0)
      .Set(limits.SecondAlphaTol, "")
      .Set(limits.FirstAlphaTol, "")
      .Set(limits.NoDescr, 0)
      .Set(limits.ConvertMode, 0)
      .Set(limits.ToleranceType, 0)
      .Result();
}

// Slots of the value itself come first, then the components. An error at any step ends the work
// and is returned.
HRESULT WriteValueEarly(const QORIEarlySpec_var& early) {
  const DimSlots slots(early);
  const auto& value = DimValueInstanceBlock;
  const auto& style = DimValueStyleBlock;
  constexpr int AlongDimensionLine = 2, Unscored = 2;
  EarlyWriter writer(slots);
  writer.Set(value.DecValY, 0.0)
      .Set(value.DecValX, 0.0)
      .Set(value.FakeDualValue, "*Fake*")
      .Set(value.FakeMainValue, "*Fake*")
      .Set(value.FakeMode, 0)
      .Set(value.HaveDimDualValue, 0)
      .Set(value.HaveDimMainValue, 1)
      .Set(style.Version, 1)
      .Set(style.Angle, 0.0)
      .Set(style.DualValueDisplay, 0)
      .Set(style.Reference, AlongDimensionLine)
      .Set(style.Orientation, 0);
  for (int k = 0; k < style.FrameDescription.count; ++k) writer.Set(style.FrameDescription, 0, k);
  // The second entry gets 2 and the others 0.
  for (int k = 0; k < style.ScoringDescription.count; ++k)
    writer.Set(style.ScoringDescription, k == 1 ? Unscored : 0, k);
  if (FAILED(writer.Result())) return writer.Result();
  const HRESULT ofMain = SetComponent(early, "DimValCompMain", "DimTolMain");
  // The dual component is filled as well, although the dual value starts switched off, so its
  // slots hold defaults whenever it is switched on.
  return FAILED(ofMain) ? ofMain : SetComponent(early, "DimValCompDual", "DimTolDual");
}

// Belongs to chamfers alone and is therefore no part of the value pattern: its facet is declared
// on the copy.
HRESULT SetChamferFormat(const QORIEarlySpec_var& early) {
  const DimSlots slots(early);
  const auto& chamfer = DimChamfValueBlock;
  slots.DeclareFacet(chamfer.group.facet);
  return EarlyWriter(slots)
      .Set(chamfer.DualNumDescrFmt, 0)
      .Set(chamfer.MainNumDescrFmt, 0)
      .Set(chamfer.DualPrecision, Precision)
      .Set(chamfer.DualType, Decimal)
      .Set(chamfer.DualUnit, 0)
      .Set(chamfer.MainPrecision, Precision)
      .Set(chamfer.MainType, Decimal)
      .Set(chamfer.MainUnit, 0)
      .Result();
}

}  // namespace

// Can be called again: a dimension that already has its early object is left as it is and reported
// as S_OK, whatever the kind asked for. Without a container there is nowhere to copy the patterns
// to.
HRESULT DressDimension(const QORISpecObject_var& dimension, QORDrwDimType kind) {
  const QORIContainer_var container = dimension ? dimension->GetFeatContainer() : QORIContainer_var();
  const QORISpecAttrAccess_var attributes = dimension;
  if (!container || !attributes) return E_FAIL;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly();
  if (attributes->IsValued(key)) return S_OK;

  // The patterns are made at the first call and deliberately not destroyed, so no destructor runs
  // on them when the program ends.
  static auto& dimensionPattern = *new DimEarlyPattern("QORDrwDimensionEarly", WriteDimensionEarly);
  static auto& valuePattern = *new DimEarlyPattern("QORDrwDimValueEarly", WriteValueEarly);
  const QORIEarlySpec_var early = dimensionPattern.Copy(container);
  if (!early) return E_FAIL;
  attributes->SetSpecObject(key, early);
  QORIEarlySpec_var lines;
  const HRESULT typed = QORDrwDimServices::AdjustDimType(dimension, kind, lines);  // reads the object set above
  const DimSlots slots(early);
  // A failed adjustment does not stop here. The value is still attached, and the failure is
  // returned at the end.
  slots.Set(DimensionInstanceBlock.DimensionLines, lines);
  const QORIEarlySpec_var value = valuePattern.Copy(container);
  if (!value) return E_FAIL;
  slots.Set(DimensionInstanceBlock.DimensionValue, value);
  // For kinds other than chamfers, the result of the adjustment is passed on unchanged.
  // DressAtOnce relies on that to tell S_OK from other success codes.
  return kind == DrwDimChamfer && SUCCEEDED(typed) ? SetChamferFormat(value) : typed;
}

// The first one is dressed step by step, and its early objects are kept as they are then. The others get copies.
HRESULT DressAtOnce(const QORISpecObject_var& dimension, QORDrwDimType kind) {
  // Kind and surroundings are the key. The orientation is kept beside the early object because it
  // is set on the dimension through its annotation.
  struct Start {
    QORDrwDimType kind;
    std::string surroundings;
    QORISpecObject_var early;
    double degrees;
  };
  static auto& starts = *new std::vector<Start>;
  const QORISpecAttrAccess_var attributes = dimension;
  const QORIDrwAnnotation_var annotation = dimension;
  if (AnnMissing(attributes) || AnnMissing(annotation)) return E_FAIL;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly();
  // Has to be found before the dimension is dressed, as it decides whether that is needed. Empty
  // surroundings are not stored below, so they match nothing and lead to the full way each time.
  const std::string surroundings = QORDrwDimBridgeXqYq::FindSurroundings(dimension, kind);
  const auto known = std::ranges::find_if(
      starts, [&](const Start& each) { return each.kind == kind && each.surroundings == surroundings; });
  if (known != starts.end()) {
    // The copy goes into the container of the new dimension and brings along what the adjustment
    // of the type and the first settings had made of the original.
    const QORISpecObject_var early =
        known->early->InstanciateForCopy(known->early->GetName(), dimension->GetFeatContainer(), nullptr);
    if (AnnMissing(early)) return E_FAIL;
    if (annotation->GetOrientation() != known->degrees) annotation->SetOrientation(known->degrees);
    return attributes->SetSpecObject(key, early);
  }

  const HRESULT result = DressDimension(dimension, kind);
  if (FAILED(result)) return result;
  QORDrwDimBridgeXqYq::InitAtCreation(dimension, kind, QORDrwDimBridgeXqYq::NewDimension);
  const QORISpecObject_var early = attributes->GetSpecObject(key);
  // Taken after the first settings, so that copies include them, and put into the container of the
  // patterns, apart from the dimension, whose later changes then don't reach it.
  const QORISpecObject_var kept = early->InstanciateForCopy(early->GetName(), GetPatternContainer(), nullptr);
  constexpr std::size_t enough = 64;  // of what somebody changes again and again
  // The list is emptied as a whole and not entry by entry: with 64 kept, the next new combination
  // leaves just itself.
  if (starts.size() == enough) starts.clear();
  // A success code other than S_OK is returned to the caller, but its result is not kept for
  // others.
  if (result == S_OK && !surroundings.empty() && kept)
    starts.push_back({kind, surroundings, kept, annotation->GetOrientation()});
  return result;
}
