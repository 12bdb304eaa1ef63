/*
 * Reads and changes how a dimension shows its number. The format is stored as a name, which leads
 * to a description in the annotation standard, and as unit, precision, type and display factor.
 * Name and unit must agree, so changing either one can change the other. Setters check their input
 * before they store it through the DoSet methods. Without a description, as on the clipboard, the
 * display unit can't be worked out.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimFormatAdapter.h"

#include <algorithm>
#include <cmath>

#include "host/features/copy_paste.h"
#include "host/features/spec_object.h"
#include "host/math/finite.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

namespace {

// UnknownUnit is the answer when nothing fits. The other two codes are handled by FindUnit itself,
// without a search of the table.
constexpr int UnknownUnit = 255, DegreesAndMinutes = 101, DegreesInOnePart = 102;

int KindOf(int unit) {  // as descriptions know it (NDUnit); 0: there is no such unit
  const QORUnitOfValues* const found = QORDrwDimFormatAdapter::FindUnit(unit);
  return found ? found->counted : 0;
}

int FirstUnitOf(int kind) {
  const auto* unit = QORFindUnitOfValues([kind](const QORUnitOfValues& each) { return each.counted == kind; });
  return unit ? unit->format : UnknownUnit;
}

// The unit of a format that had another one before and now follows a description of that kind.
int AdjustedUnit(int unit, int kind, int partCount) {
  // Comes before the other rules: degrees in one part give 102, whatever the unit was.
  if (kind == QORUnitOfValues::Degrees && partCount == 1) return DegreesInOnePart;
  const bool isUnknownLength =
      !KindOf(unit) && (kind == QORUnitOfValues::Millimetres || kind == QORUnitOfValues::Inches);
  // A unit that already fits is kept, and so is one the table doesn't know if the description is
  // for lengths. Otherwise the first unit of the new kind is taken, or the old one if that kind
  // has none.
  if (KindOf(unit) == kind || isUnknownLength) return unit;
  const int first = FirstUnitOf(kind);
  return first == UnknownUnit ? unit : first;
}

QORUnicodeString WithoutPadding(QORUnicodeString name) {
  name.Strip();
  return name;
}

// What a getter gives, whatever it answers.
template <class Value>
Value Plain(QORIDrwDimFormat* format, HRESULT (QORIDrwDimFormat::*getter)(Value&)) {
  // Set beforehand, so that a getter that fails without writing gives 0.
  Value value = 0;
  (format->*getter)(value);
  return value;
}

}  // namespace

HRESULT QORDrwDimFormatAdapter::GetFormatDisplayUnit(int& unit) {
  unit = UnknownUnit;
  const auto description = DoGetDescription();
  if (!description) return E_FAIL;
  int shown = 0, type = 0;
  double precision = 0;
  if (AnnFails(SUCCEEDED(GetFormatDisplayFactor(shown)) && SUCCEEDED(GetFormatType(type)) &&
               SUCCEEDED(GetFormatPrecision(precision))))
    return E_UNEXPECTED;

  const int partCount = description->NDFact.GetInteger();
  const double factors[] = {description->NDFact_1.GetDouble(), description->NDFact_2.GetDouble(),
                            description->NDFact_3.GetDouble()};
  // With one part the first factor counts, otherwise that of the part shown, held between 1 and 3.
  // With a global factor of 1, two parts, part 2 shown and a second factor of 60, the product is
  // 60.
  const double factor = description->NDGlobFact.GetDouble() * factors[partCount == 1 ? 0 : std::clamp(shown, 1, 3) - 1];
  switch (description->NDUnit.GetInteger()) {
    case QORUnitOfValues::Millimetres:
      // The comparisons are exact: 10 gives unit 3, while 9.99 gives UnknownUnit.
      unit = factor == 1 ? 0 : factor == 10 ? 3 : factor == 1000 ? 2 : factor == 1e6 ? 4 : UnknownUnit;
      break;
    case QORUnitOfValues::Inches:
      // For type 1 the factor alone decides. Otherwise the factor must be 1 and the precision
      // decides: 64 gives unit 6, 16 gives 7 and all else 1.
      if (type == 1)
        unit = factor == 12 ? 5 : factor == 1 ? 1 : UnknownUnit;
      else
        unit = factor != 1 ? UnknownUnit : precision == 64 ? 6 : precision == 16 ? 7 : 1;
      break;
    case QORUnitOfValues::Radians:
      unit = 11;
      break;
    case QORUnitOfValues::Degrees: {
      // Counts the shown part from the end. Of three parts, showing 3 gives 1 and unit 10, showing
      // 2 gives 2 and unit 101, and showing 1 gives 3 and unit 102.
      const int smallest = partCount - shown + 1;
      unit = smallest == 1 ? 10 : smallest == 2 ? DegreesAndMinutes : smallest == 3 ? DegreesInOnePart : UnknownUnit;
      break;
    }
    case QORUnitOfValues::Grads:
      unit = 12;
      break;
  }
  // A kind that has no case above leaves UnknownUnit, also with S_OK.
  return S_OK;
}

HRESULT QORDrwDimFormatAdapter::GetAvailableFormatDisplayFactor(int& count) {
  const auto description = DoGetDescription();
  if (!description) return E_FAIL;
  count = description->NDFact.GetInteger();
  return S_OK;
}

HRESULT QORDrwDimFormatAdapter::SetFormatName(const QORUnicodeString& name) { return SetFormatName(name, true); }

HRESULT QORDrwDimFormatAdapter::SetFormatName(const QORUnicodeString& name, bool adjustUnit) {
  QORUnicodeString present;
  GetFormatName(present);
  // Names that differ only in padding count as the same. Nothing is stored then, and the display
  // factor keeps its value.
  if (WithoutPadding(present) == WithoutPadding(name)) return S_OK;
  const auto description = DoGetDescriptionFromName(name);
  if (!description) return E_INVALIDARG;
  // The display factor goes back to 1 because the new description may have fewer parts: 3 would be
  // out of range for a format with two.
  if (AnnFails(SUCCEEDED(DoSetName(name))) || AnnFails(SUCCEEDED(DoSetDisplayFactor(1)))) return E_UNEXPECTED;

  int unit = 0;
  // If the unit can't be read, the new name stands and the call still succeeds.
  if (!adjustUnit || GetFormatUnit(unit) != S_OK) return S_OK;
  const int adjusted = AdjustedUnit(unit, description->NDUnit.GetInteger(), description->NDFact.GetInteger());
  return adjusted == unit || !AnnFails(SUCCEEDED(DoSetUnit(adjusted))) ? S_OK : E_UNEXPECTED;
}

HRESULT QORDrwDimFormatAdapter::SetFormatUnit(int unit) {
  int present = 0;
  if (AnnFails(SUCCEEDED(GetFormatUnit(present)))) return E_UNEXPECTED;
  if (present == unit) return S_OK;
  const QORUnicodeString name = GetDescrNameFromUnit(unit);
  // Checked before the unit is stored, so that a unit without a description in the standard
  // changes nothing.
  if (!DoGetDescriptionFromName(name)) return E_INVALIDARG;
  if (AnnFails(SUCCEEDED(DoSetUnit(unit)))) return E_UNEXPECTED;
  // The unit is not adjusted this time; otherwise the one just stored could be replaced.
  return SetFormatName(name, false);
}

HRESULT QORDrwDimFormatAdapter::SetFormatPrecision(double precision) {
  if (!AreFinite(precision)) return E_INVALIDARG;
  constexpr double Millionth = 1e-6;
  // Rounds to whole millionths: a count of 2.5 becomes 2, and 2.6 becomes 3.
  const double count = precision * 1e6, whole = std::ceil(count - 0.5);  // a half goes down
  // A value that is whole already is passed on as it came, so the division can't alter its last
  // digits. Zero and negative values become one millionth.
  return DoSetPrecision(std::max(Millionth, count == whole ? precision : whole / 1e6));
}

HRESULT QORDrwDimFormatAdapter::SetFormatType(int type) {
  return type == 1 || type == 2 ? DoSetType(type) : E_INVALIDARG;
}

HRESULT QORDrwDimFormatAdapter::SetFormatDisplayFactor(int factor) {
  int available = 0;
  if (FAILED(GetAvailableFormatDisplayFactor(available))) return E_FAIL;
  // The parts of the present description set the limit: with two parts, 3 is refused.
  return factor >= 1 && factor <= available ? DoSetDisplayFactor(factor) : E_INVALIDARG;
}

int QORDrwDimFormatAdapter::GetUnit() { return Plain(this, &QORIDrwDimFormat::GetFormatUnit); }
int QORDrwDimFormatAdapter::GetDisplayUnit() { return Plain(this, &QORIDrwDimFormat::GetFormatDisplayUnit); }
double QORDrwDimFormatAdapter::GetPrecision() { return Plain(this, &QORIDrwDimFormat::GetFormatPrecision); }
int QORDrwDimFormatAdapter::GetType() { return Plain(this, &QORIDrwDimFormat::GetFormatType); }
int QORDrwDimFormatAdapter::GetDisplayFactor() { return Plain(this, &QORIDrwDimFormat::GetFormatDisplayFactor); }

std::unique_ptr<QORDrwNumDispDescr> QORDrwDimFormatAdapter::DoGetDescriptionFromName(const QORUnicodeString& name) {
  QORIAnnotationStandard_var standard;
  if (name.IsNull() || FAILED(GetAnnotationStandard(standard))) return nullptr;
  return QORDrwNumDispDescr::Find(standard, name);
}

std::unique_ptr<QORDrwNumDispDescr> QORDrwDimFormatAdapter::DoGetDescription() {
  QORUnicodeString name;
  // Only S_OK counts, so another success code from GetFormatName also gives no description.
  return GetFormatName(name) == S_OK ? DoGetDescriptionFromName(name) : nullptr;
}

QORISpecObject_var QORDrwDimFormatAdapter::DoGetFeature() { return GetImpl(); }

HRESULT QORDrwDimFormatAdapter::GetAnnotationStandard(QORIAnnotationStandard_var& standard) {
  const QORISpecObject_var feature = DoGetFeature();
  if (AnnMissing(feature)) return E_UNEXPECTED;
  const QORIContainer_var container = feature->GetFeatContainer();
  // Copies on the clipboard are expected to have no standard, so this fails without a report.
  if (QORSpecIsClipSource(container) || QORSpecIsLightClipSource(container)) return E_FAIL;
  standard = QORTextBasicServices::GetYqStandardOf(container);
  return standard ? S_OK : E_UNEXPECTED;
}

const QORUnitOfValues* QORDrwDimFormatAdapter::FindUnit(int code) {
  if (code == DegreesAndMinutes || code == DegreesInOnePart) return &QORGetUsualUnit(QORUnitOfValues::Angle);
  // Negative codes are turned away before the search.
  return code < 0 ? nullptr : QORFindUnitOfValues([code](const QORUnitOfValues& each) { return each.format == code; });
}

const char* QORDrwDimFormatAdapter::GetDescrNameFromUnit(int unit) {
  if (const QORUnitOfValues* found = FindUnit(unit)) return found->standardFormat;
  // An unknown unit is reported, and the caller still gets a text instead of a null pointer.
  AnnReport("Unexpected unit");
  return "";
}

int QORDrwDimFormatAdapter::GetUnitFromDescr(const QORDrwNumDispDescr& description) {
  // Several units can share a kind, so this gives the first of them, or 255 if there is none.
  return FirstUnitOf(description.NDUnit.GetInteger());
}
