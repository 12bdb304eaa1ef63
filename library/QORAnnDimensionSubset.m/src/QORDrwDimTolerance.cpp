/*
 * Answers and changes the tolerance of a value, which is stored in slots but shown as a
 * description of the drawing's standard says. DimToleranceLayout brings the two together: it looks
 * for the description that the slots point to, falls back on a usual one, and derives the kind
 * from it. The getters for name, type and display mode build such a layout on each call, so they
 * follow a change of the slots or of the standard. Setters that touch the fit hand their writes to
 * ChangeFit, while the others write their slot directly.
 */
#include "host/features/spec_object.h"
#include "host/legacy/model.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

namespace {

QORIAnnotationStandard_var GetStandard(const QORDrwDimValueSubset& subset) {
  const QORISpecObject_var value = subset.GetFeature(nullptr);
  return QORTextBasicServices::GetYqStandardOf(value->GetFeatContainer());
}

}  // namespace

// The tolerance of one value.
class QORDrwDimTolerance
    : public QORImplements<QORIDrwDimTolerance, QORIDrwDimToleranceNum, QORIDrwDimToleranceAlphaNum> {
  QOR_CLASS(QORDrwDimTolerance, QORBaseUnknown, QORCodeExtension, "QORDrwDimValueSubset")

 public:
  int GetToleranceName(QORUnicodeString& name) override;
  // This is the derived kind, which can differ from what SetToleranceType has stored: a
  // description found in the standard takes precedence over the slot.
  int GetToleranceType() override { return DimToleranceLayout(this).kind; }
  int GetDisplayMode() override;
  double GetUpperValue() override { return Slots().Get(DimToleranceBlock.UpperValue); }
  double GetLowerValue() override { return Slots().Get(DimToleranceBlock.LowerValue); }
  QORIDrwDimFormat_var GetToleranceFormat() override { return nullptr; }
  void SetToleranceName(QORUnicodeString name) override;
  void SetToleranceType(int type) override {
    ChangeFit(QORDrwDimServices::FitIsShown,
              [&] { Slots().Set(DimToleranceBlock.ToleranceType, static_cast<unsigned char>(type)); });
  }
  void SetUpperValue(double value) override { SetLimit(DimToleranceBlock.UpperValue, value); }
  void SetLowerValue(double value) override { SetLimit(DimToleranceBlock.LowerValue, value); }
  void SetDisplayMode(int mode) override { Slots().Set(DimToleranceBlock.DisplayMode, mode); }

  QORUnicodeString GetFirstAlphaTol() override { return Slots().Get(DimToleranceBlock.FirstAlphaTol); }
  QORUnicodeString GetSecondAlphaTol() override { return Slots().Get(DimToleranceBlock.SecondAlphaTol); }
  int GetConvertMode() override { return Slots().Get(DimToleranceBlock.ConvertMode); }
  void SetFirstAlphaTol(QORUnicodeString text) override;
  // Goes past ChangeFit, but isn't without effect on the layout: whether this text is null decides
  // between the default layouts of a fit.
  void SetSecondAlphaTol(QORUnicodeString text) override { Slots().Set(DimToleranceBlock.SecondAlphaTol, text); }
  void SetConvertMode(int mode) override {
    Slots().Set(DimToleranceBlock.ConvertMode, static_cast<unsigned char>(mode));
  }

 private:
  const QORDrwDimValueSubset& Subset() const { return *QORExtensionOf<QORDrwDimValueSubset>(GetImpl()); }
  DimSlots Slots() const { return Subset().GetTolerance(); }
  QORIAnnotationStandard_var GetStandard() const { return ::GetStandard(Subset()); }
  void SetLimit(const DimReal& limit, double value) const;
  // The callers' lambdas capture locals by reference, so the change has to run before this returns
  // and must not be kept.
  void ChangeFit(QORDrwDimServices::FitChange kind, const std::function<void()>& change) {
    QORDrwDimServices::ChangeFit(Subset().GetDimension(), this, kind, change);
  }
};
QOR_TIE(QORDrwDimTolerance, QORIDrwDimTolerance, QORIDrwDimToleranceNum, QORIDrwDimToleranceAlphaNum)

namespace {

constexpr char Tolerances[] = "TOLERANCE";

}  // namespace

int QORDrwDimTolerance::GetToleranceName(QORUnicodeString& name) {
  const int position = DimToleranceLayout(this).position;
  // Position 0 means that no description applies; name is then left untouched.
  return position ? GetStandard()->GetDescriptionName(Tolerances, position, &name) : 0;
}

int QORDrwDimTolerance::GetDisplayMode() {
  const LegacyTolerance* description = DimToleranceLayout(this).description;
  if (!description) return Slots().Get(DimToleranceBlock.DisplayMode);
  const int layout = description->TolType;
  // With a description, its layout decides and the stored mode is ignored: 3, 4 and 6 give 1,
  // others 0. So a fit of layout 5 answers 0, and one of layout 6 answers 1.
  return layout == 3 || layout == 4 || layout == 6;
}

void QORDrwDimTolerance::SetToleranceName(QORUnicodeString name) {
  const QORIAnnotationStandard_var standard = GetStandard();
  int position = 0;
  if (standard) standard->FindDescription(Tolerances, name, &position);
  // A name that the standard doesn't know changes nothing. A null name goes on with position 0,
  // which takes the tolerance away.
  if (!standard || (!position && !name.IsNull())) return;
  // Has to be read before the change, as SetPosition alters the slots that the type is derived
  // from.
  const bool hadFit = GetToleranceType() != DimLimits && !GetFirstAlphaTol().IsNull();
  ChangeFit(QORDrwDimServices::FitIsShown, [&] {
    DimToleranceFormat.SetPosition(Slots(), *GetLegacyStandard(standard), position);
    // Limits that take the place of a fit go on being its own.
    if (hadFit) Slots().Set(DimToleranceBlock.ToleranceType, DimFit);
    // Without a name, the type would go on showing limits.
    if (!position) Slots().Set(DimToleranceBlock.ToleranceType, DimNoTolerance);
  });
}

void QORDrwDimTolerance::SetLimit(const DimReal& limit, double value) const {
  Slots().Set(limit, value);
  // A fit that no table has limits for is shown with typed ones.
  constexpr int Unknown = -1;
  // Without a dimension there is no status to reset, and only the limit is stored.
  if (const QORIDrwDimDimensionMdl_var model = Subset().GetDimension()) model->SetMultiTolStatus(Unknown);
}

void QORDrwDimTolerance::SetFirstAlphaTol(QORUnicodeString text) {
  const DimSlots slots = Slots();
  const bool isWithoutLimits = GetUpperValue() == 0 && GetLowerValue() == 0;
  // Both conditions are taken before the text is written, since a first text can itself change the
  // derived kind. It asks for wantedKind because kind already says DimFit where a stored fit has
  // no limits yet.
  const bool wantsLimits = isWithoutLimits && DimToleranceLayout(this).wantedKind == DimLimits;
  ChangeFit(QORDrwDimServices::FitIsTyped, [&] {
    slots.Set(DimToleranceBlock.FirstAlphaTol, text);
    // The layout was chosen first, and nobody typed any: they are to be those of the fit.
    if (wantsLimits && !text.IsNull()) slots.Set(DimToleranceBlock.ToleranceType, DimFit);
  });
}

// ---- Layout

namespace {

// It isn't stored: it depends on texts that may still be on their way.
const char* GetDefaultLayout(const DimFacetSlots& slots) {
  // Consulted only when the slots lead to no position. A fit without a second text gets TOL_ALP1
  // whatever the mode; with one, mode 0 gives TOL_ALP3 and any other TOL_ALP2.
  const int mode = slots.Get(DimToleranceBlock.DisplayMode);
  switch (slots.Get(DimToleranceBlock.ToleranceType)) {
    case DimLimits:
      return mode == 1 ? "TOL_RES2" : "ANS_NUM2";
    case DimFit:
      if (slots.Get(DimToleranceBlock.SecondAlphaTol).IsNull()) return "TOL_ALP1";
      return mode == 0 ? "TOL_ALP3" : "TOL_ALP2";
    default:
      return nullptr;
  }
}

int GetKind(const LegacyTolerance& description) {
  const int layout = description.TolType;
  if (layout >= 1 && layout <= 4) return DimLimits;
  if (layout >= 5 && layout <= 7) return DimFit;
  // Layout 0 shows limits and fit together; numbers outside 0 to 7 count as no tolerance.
  return layout == 0 ? DimLimitsAndFit : DimNoTolerance;
}

}  // namespace

DimToleranceLayout::DimToleranceLayout(const DimFacetSlots& slots, const LegacyStandard* standard) {
  if (standard) {
    position = DimToleranceFormat.FindPosition(slots, *standard);
    // FindDescription overwrites position, so a default layout is reported like a chosen one. For
    // types without a default, position stays 0.
    if (const char* const usual = position ? nullptr : GetDefaultLayout(slots))
      standard->FindDescription(LegacyTolerances, usual, position);
    description = standard->Tolerance(position);
  }
  const int storedKind = slots.Get(DimToleranceBlock.ToleranceType);
  // Without a standard or a description, the stored type is all there is to go by.
  kind = wantedKind = description ? GetKind(*description) : storedKind;
  // What follows concerns a single case: the description shows limits, but the slot still says
  // fit.
  if (wantedKind != DimLimits || storedKind != DimFit) return;
  replacesFit = !slots.Get(DimToleranceBlock.FirstAlphaTol).IsNull();
  // No fit has a zone without width.
  const bool hasLimits = slots.Get(DimToleranceBlock.UpperValue) != 0 || slots.Get(DimToleranceBlock.LowerValue) != 0;
  // Say layout 2 is chosen for a stored fit "H7". With limits 0 and 0, wantedKind is DimLimits but
  // kind becomes DimFit; once the upper one is 0.02, kind stays DimLimits. replacesFit is true in
  // both cases.
  if (replacesFit && !hasLimits) kind = DimFit;
}

DimToleranceLayout::DimToleranceLayout(const QORIDrwDimTolerance_var& tolerance) {
  const auto* const subset = QORExtensionOf<QORDrwDimValueSubset>(tolerance);
  // An object that isn't such a subset leaves the layout with its initial members.
  if (!subset) return;
  *this = {DimFacetSlots(subset->GetTolerance(), DimToleranceBlock.NoDescr.facet),
           GetLegacyStandard(GetStandard(*subset))};
}
