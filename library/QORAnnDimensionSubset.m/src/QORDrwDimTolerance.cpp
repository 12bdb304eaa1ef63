#include <memory>

#include "host/features/spec_object.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"

// The tolerance of one value. A description of the standard says how it is drawn and what kind it is; without one, the
// kind and the mode that were stored choose it.
class QORDrwDimTolerance
    : public QORImplements<QORIDrwDimTolerance, QORIDrwDimToleranceNum, QORIDrwDimToleranceAlphaNum> {
  QOR_CLASS(QORDrwDimTolerance, QORBaseUnknown, QORCodeExtension, "QORDrwDimValueSubset")

 public:
  int GetToleranceName(QORUnicodeString& name) override;
  int GetToleranceType() override;
  int GetDisplayMode() override;
  double GetUpperValue() override { return Slots().Get(DimToleranceBlock.UpperValue); }
  double GetLowerValue() override { return Slots().Get(DimToleranceBlock.LowerValue); }
  QORIDrwDimFormat_var GetToleranceFormat() override { return nullptr; }
  void SetToleranceName(QORUnicodeString name) override;
  void SetToleranceType(int type) override {
    Slots().Set(DimToleranceBlock.ToleranceType, static_cast<unsigned char>(type));
  }
  void SetUpperValue(double value) override { Slots().Set(DimToleranceBlock.UpperValue, value); }
  void SetLowerValue(double value) override { Slots().Set(DimToleranceBlock.LowerValue, value); }
  void SetDisplayMode(int mode) override { Slots().Set(DimToleranceBlock.DisplayMode, mode); }

  QORUnicodeString GetFirstAlphaTol() override { return Slots().Get(DimToleranceBlock.FirstAlphaTol); }
  QORUnicodeString GetSecondAlphaTol() override { return Slots().Get(DimToleranceBlock.SecondAlphaTol); }
  int GetConvertMode() override { return Slots().Get(DimToleranceBlock.ConvertMode); }
  void SetFirstAlphaTol(QORUnicodeString text) override { SetText(DimToleranceBlock.FirstAlphaTol, text); }
  void SetSecondAlphaTol(QORUnicodeString text) override { SetText(DimToleranceBlock.SecondAlphaTol, text); }
  void SetConvertMode(int mode) override {
    Slots().Set(DimToleranceBlock.ConvertMode, static_cast<unsigned char>(mode));
  }

 private:
  const QORDrwDimValueSubset& Subset() const { return *QORExtensionOf<QORDrwDimValueSubset>(GetImpl()); }
  DimSlots Slots() const { return Subset().GetTolerance(); }
  QORIAnnotationStandard_var GetStandard() const;
  const char* GetDefaultName();
  std::unique_ptr<QORDrwTolerDescr> GetDescription();  // null: it has none
  void SetText(const DimText& place, const QORUnicodeString& text);
  void UpdateLimits();
};
QOR_TIE(QORDrwDimTolerance, QORIDrwDimTolerance, QORIDrwDimToleranceNum, QORIDrwDimToleranceAlphaNum)

namespace {

constexpr char Tolerances[] = "TOLERANCE";
enum Type { None = 0, Numbers = 1, Texts = 2, Combined = 4 };

int FindPosition(const QORIAnnotationStandard_var& standard, const QORUnicodeString& name) {
  int position = 0;
  standard->FindDescription(Tolerances, name, &position);
  return position > 0 && position <= 255 ? position : 0;
}

}  // namespace

QORIAnnotationStandard_var QORDrwDimTolerance::GetStandard() const {
  const QORISpecObject_var value = Subset().GetFeature(nullptr);
  return QORTextBasicServices::GetYqStandardOf(value->GetFeatContainer());
}

const char* QORDrwDimTolerance::GetDefaultName() {
  const int mode = Slots().Get(DimToleranceBlock.DisplayMode);
  switch (Slots().Get(DimToleranceBlock.ToleranceType)) {
    case Numbers:
      return mode == 1 ? "TOL_RES2" : "ANS_NUM2";
    case Texts:
      if (GetSecondAlphaTol().IsNull()) return "TOL_ALP1";
      return mode == 0 ? "TOL_ALP3" : "TOL_ALP2";
    default:
      return nullptr;
  }
}

int QORDrwDimTolerance::GetToleranceName(QORUnicodeString& name) {
  const QORIAnnotationStandard_var standard = GetStandard();
  if (!standard) return 0;
  int position = Slots().Get(DimToleranceBlock.NoDescr);
  // The default is not stored: it depends on texts that may still be on their way.
  const char* defaultName = position ? nullptr : GetDefaultName();
  if (defaultName) position = FindPosition(standard, defaultName);
  return position ? standard->GetDescriptionName(Tolerances, position, &name) : 0;
}

std::unique_ptr<QORDrwTolerDescr> QORDrwDimTolerance::GetDescription() {
  QORUnicodeString name;
  if (!GetToleranceName(name)) return nullptr;
  QORDrwStdDescription* found = GetStandard()->GetDescriptionFromName(Tolerances, name);
  return std::unique_ptr<QORDrwTolerDescr>(static_cast<QORDrwTolerDescr*>(found));
}

int QORDrwDimTolerance::GetToleranceType() {
  const auto description = GetDescription();
  if (!description) return Slots().Get(DimToleranceBlock.ToleranceType);
  const int layout = description->TolType.GetInteger();
  if (layout >= 1 && layout <= 4) return Numbers;
  if (layout >= 5 && layout <= 7) return Texts;
  QORUnicodeString name;
  description->TolName.AsString(name);
  name.Strip();
  return layout == 0 && (name == "ISOCOMB" || name == "MTL_A1N2") ? Combined : None;
}

int QORDrwDimTolerance::GetDisplayMode() {
  const auto description = GetDescription();
  if (!description) return Slots().Get(DimToleranceBlock.DisplayMode);
  const int layout = description->TolType.GetInteger();
  return layout == 3 || layout == 4 || layout == 6;
}

void QORDrwDimTolerance::SetToleranceName(QORUnicodeString name) {
  const QORIAnnotationStandard_var standard = GetStandard();
  const int position = standard ? FindPosition(standard, name) : 0;
  if (!position && !name.IsNull()) return;
  Slots().Set(DimToleranceBlock.NoDescr, static_cast<unsigned char>(position));
  UpdateLimits();
}

void QORDrwDimTolerance::SetText(const DimText& place, const QORUnicodeString& text) {
  const DimSlots slots = Slots();
  if (text.IsNull() && slots.Get(place).IsNull()) return;  // there was no fit, and is none
  slots.Set(place, text);
  UpdateLimits();
}

void QORDrwDimTolerance::UpdateLimits() {
  if (const QORIDrwDimDimension_var dimension = Subset().GetDimension())
    QORDrwDimServices::UpdateMultiTol(dimension, false);
}
