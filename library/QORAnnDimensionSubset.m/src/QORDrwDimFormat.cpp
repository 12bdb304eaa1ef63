/*
 * Answers and stores how a value is written: its unit, precision, type, number of shown parts and
 * the description of the legacy standard it follows. The base class does the reading and writing,
 * while a derived class tells it through GetFields which parameters are meant and through GetSlots
 * where they are kept. A main or dual value without a description falls back on the one that suits
 * its unit, in GetFormatName as well as in DimNumberLayout; the second value of a chamfer has no
 * such fallback for its name.
 */
#include "host/features/spec_object.h"
#include "host/legacy/model.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionSubset.m/LocalInterfaces/StoredDimFormats.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

// That of the main or the dual value. Without a description of its own it follows the one that suits its unit.
class QORDrwDimFormat : public QORDrwStoredDimFormat {
  QOR_CLASS(QORDrwDimFormat, QORIDrwDimFormat, QORInterfaceExtension, "QORDrwDimValueSubset")

 public:
  HRESULT GetFormatName(QORUnicodeString& name) override;
  HRESULT GetFormatUnit(int& unit) override;

 private:
  const Fields& GetFields() override;
  DimSlots GetSlots() override { return QORExtensionOf<QORDrwDimValueSubset>(this)->GetComponent(); }
  QORISpecObject_var DoGetFeature() override { return QORExtensionOf<QORDrwDimValueSubset>(this)->GetFeature(nullptr); }
};
QOR_BOA(QORDrwDimFormat, QORIDrwDimFormat)
QOR_TIE(QORDrwDimSecondaryValueSubset, QORIDrwDimFormat)

// ---- Descriptions

const DimListedDescription DimValueFormat{
    // The place and the name of a description lie in the same group, so one set of slots serves
    // both.
    LegacyNumericalDisplays, DimValueComponentBlock.NumDescrFmt, {DimValueComponentBlock.group, "NumDescrName", 10}},
    DimSecondMainFormat{
        LegacyNumericalDisplays, DimChamfValueBlock.MainNumDescrFmt, {DimChamfValueBlock.group, "MainNumDescrName", 1}},
    DimSecondDualFormat{
        LegacyNumericalDisplays, DimChamfValueBlock.DualNumDescrFmt, {DimChamfValueBlock.group, "DualNumDescrName", 2}},
    DimToleranceFormat{LegacyTolerances, DimToleranceBlock.NoDescr, {DimToleranceBlock.group, "DescrName", 3}};

// Tolerance and value have one facet for the main and one for the dual value. The two formats of a
// chamfer's second value share a facet and differ by their fields.
const std::array<DimValueDescription, 6> DimValueDescriptions = {{{"DimTolMain", DimToleranceFormat, false},
                                                                  {"DimTolDual", DimToleranceFormat, true},
                                                                  {"DimValCompMain", DimValueFormat, false},
                                                                  {"DimValCompDual", DimValueFormat, true},
                                                                  {nullptr, DimSecondMainFormat, false},
                                                                  {nullptr, DimSecondDualFormat, true}}};

// Stores the place as a byte where it fits: 255 is kept as a place, while 256 is kept as the name
// of that description with the place 0.
HRESULT DimListedDescription::SetPosition(const DimSlots& slots, const LegacyStandard& standard, int position) const {
  constexpr int lastPlace = 255;
  if (position > lastPlace) return SetName(slots, standard.DescriptionName(kind, position));
  // A name left behind would be looked up again as soon as the place is 0.
  if (slots.Has(name)) slots.Unset(name);
  return slots.Set(place, static_cast<unsigned char>(position));
}

// The name is written first, so if that fails the former place remains. Afterwards the place must
// be 0, because FindPosition prefers any other place to the name.
HRESULT DimListedDescription::SetName(const DimSlots& slots, const QORUnicodeString& text) const {
  const HRESULT result = slots.Set(name, text);
  return FAILED(result) ? result : slots.Set(place, 0);
}

// Both have to go, since IsNamed is satisfied by either.
void DimListedDescription::Unset(const DimSlots& slots) const {
  slots.Unset(place);
  slots.Unset(name);
}

const LegacyStandard* GetLegacyStandard(const QORIAnnotationStandard_var& standard) {
  TrivexEntity* const container = GetTrivexEntity(standard);
  return container ? container->AsContainer()->Standard() : nullptr;
}

// ---- Formats

namespace {
constexpr char Displays[] = "NUMERICAL_DISPLAY";
}

// Copies a stored parameter into the type the caller asks for, such as a byte into an int. With
// empty slots the value is left untouched.
template <int code, class Value>
HRESULT QORDrwStoredDimFormat::Read(const DimParameter<code>& field, Value& value) {
  const DimSlots slots = GetSlots();
  if (AnnMissing(slots)) return E_UNEXPECTED;
  value = slots.Get(field);
  return S_OK;
}

HRESULT QORDrwStoredDimFormat::GetFormatName(QORUnicodeString& name) {
  const DimSlots slots = GetSlots();
  QORIAnnotationStandard_var standard;
  if (AnnMissing(slots) || FAILED(GetAnnotationStandard(standard))) return E_UNEXPECTED;
  const int position = GetFields().description.FindPosition(slots, *GetLegacyStandard(standard));
  // S_FALSE separates a value that follows no description from a failure; QORDrwDimFormat relies
  // on it to start its fallback.
  if (!position) return S_FALSE;
  standard->GetDescriptionName(Displays, position, &name);
  return S_OK;
}
HRESULT QORDrwStoredDimFormat::GetFormatUnit(int& unit) { return Read(GetFields().unit, unit); }
HRESULT QORDrwStoredDimFormat::GetFormatPrecision(double& precision) { return Read(GetFields().precision, precision); }
HRESULT QORDrwStoredDimFormat::GetFormatType(int& type) { return Read(GetFields().type, type); }

HRESULT QORDrwStoredDimFormat::GetFormatDisplayFactor(int& factor) {
  const DimSlots slots = GetSlots();
  if (AnnMissing(slots)) return E_UNEXPECTED;
  // A stored factor wins; only without one does the unit decide.
  if (slots.Read(GetFields().displayFactor, factor)) return S_OK;
  factor = DimNumberLayout::GetDisplayFactor(slots.Get(GetFields().unit));
  return S_OK;
}

int DimNumberLayout::GetDisplayFactor(int unit) {
  constexpr int Degrees = 10, DegreesAndMinutes = 101;
  // Unit 10 gives 3 parts, unit 101 gives 2, and any other unit gives 1.
  return unit == Degrees ? 3 : unit == DegreesAndMinutes ? 2 : 1;
}

DimNumberLayout::DimNumberLayout(const DimFacetSlots& slots, const LegacyStandard& standard) {
  const int unit = slots.Get(DimValueComponentBlock.Unit);
  if (!slots.Read(DimValueComponentBlock.DisplayFact, displayFactor)) displayFactor = GetDisplayFactor(unit);
  int found = DimValueFormat.FindPosition(slots, standard);
  const char* const ofUnit = QORDrwDimFormatAdapter::GetDescrNameFromUnit(unit);
  // The unit is tried only if the value's own description was not found. If that fails too,
  // position stays empty rather than 0, so callers have to test it.
  if (found || standard.FindDescription(LegacyNumericalDisplays, ofUnit, found)) position = found;
}

HRESULT QORDrwStoredDimFormat::DoSetName(const QORUnicodeString& name) {
  QORIAnnotationStandard_var standard;
  if (FAILED(GetAnnotationStandard(standard))) return E_UNEXPECTED;
  int position = 0;
  standard->FindDescription(Displays, name, &position);
  // Positions count from 1, so the initial 0 means that the standard does not know the name.
  // Nothing has been written by then.
  if (position < 1) return E_INVALIDARG;
  return GetFields().description.SetPosition(GetSlots(), *GetLegacyStandard(standard), position);
}
HRESULT QORDrwStoredDimFormat::DoSetDisplayFactor(const int& factor) {
  // The slot holds one byte, so the factor has to lie between 0 and 255. The same goes for the
  // unit and the type below.
  return GetSlots().Set(GetFields().displayFactor, static_cast<unsigned char>(factor));
}
HRESULT QORDrwStoredDimFormat::DoSetUnit(const int& unit) {
  return GetSlots().Set(GetFields().unit, static_cast<unsigned char>(unit));
}
HRESULT QORDrwStoredDimFormat::DoSetPrecision(const double& precision) {
  return GetSlots().Set(GetFields().precision, precision);
}
HRESULT QORDrwStoredDimFormat::DoSetType(const int& type) {
  return GetSlots().Set(GetFields().type, static_cast<unsigned char>(type));
}

const QORDrwStoredDimFormat::Fields& QORDrwDimFormat::GetFields() {
  const auto& block = DimValueComponentBlock;
  // Fields consists of references to the parameters, not copies. One static object therefore
  // serves all values, and GetSlots alone tells them apart.
  static const Fields fields = {block.Unit, block.Type, block.DisplayFact, block.Precision, DimValueFormat};
  return fields;
}

HRESULT QORDrwDimFormat::GetFormatName(QORUnicodeString& name) {
  const HRESULT stored = QORDrwStoredDimFormat::GetFormatName(name);
  // Success and real failures are passed on as they are; only a value without a usable description
  // goes on to the one for its unit.
  if (stored != S_FALSE) return stored;
  QORIAnnotationStandard_var standard;
  int position = 0;
  if (FAILED(GetAnnotationStandard(standard))) return E_UNEXPECTED;
  standard->FindDescription(Displays, GetDescrNameFromUnit(GetSlots().Get(GetFields().unit)), &position);
  // The standard has no description for this unit either, so there is no name to give.
  if (!position) return E_FAIL;
  standard->GetDescriptionName(Displays, position, &name);
  return S_OK;
}

HRESULT QORDrwDimFormat::GetFormatUnit(int& unit) {
  const HRESULT result = QORDrwStoredDimFormat::GetFormatUnit(unit);
  // Unit 0 counts as not chosen only while no description is named. With one named, the stored 0
  // is returned as it is.
  if (FAILED(result) || unit || GetFields().description.IsNamed(GetSlots())) return result;
  // Nothing was ever chosen: the standard decides.
  const auto description = DoGetDescription();
  if (!description) return E_FAIL;
  unit = GetUnitFromDescr(*description);
  return S_OK;
}

// Both values of the chamfer's second measure lie in one block, so the value type picks the set of
// fields here, not a facet.
const QORDrwStoredDimFormat::Fields& QORDrwDimSecondaryValueSubset::GetFields() {
  const auto& block = DimChamfValueBlock;
  static const Fields main = {block.MainUnit, block.MainType, block.MainNumDispFact, block.MainPrecision,
                              DimSecondMainFormat};
  static const Fields dual = {block.DualUnit, block.DualType, block.DualNumDispFact, block.DualPrecision,
                              DimSecondDualFormat};
  return _ValueType == DimMainValue ? main : dual;
}

DimSlots QORDrwDimSecondaryValueSubset::GetSlots() {
  // A feature that is null or lacks the chamfer facet yields empty slots, which the getters of the
  // base class answer with E_UNEXPECTED.
  return DimSlots(_BaseFeature && _BaseFeature->HasFacet(DimChamfValueBlock.group.facet) ? _BaseFeature : nullptr);
}
