/*
 * Converts dimension values between stored, MKS and shown units, sorts dimensions by the quantity
 * they measure, and fills dialog controls with units and values. The conversions go through MKS,
 * so a stored value reaches its shown unit in two calls, feature to MKS and then MKS to unit. The
 * tests on a dimension read its type, pass -1 for a null one, and mostly end in an overload or
 * helper that takes plain codes. Nothing is kept between calls.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"

#include <cmath>
#include <string>

#include "host/drawing/records.h"
#include "host/features/spec_object.h"
#include "host/knowledge/parameter.h"
#include "host/math/units.h"
#include "host/runtime/dialog.h"
#include "host/runtime/error.h"
#include "host/standard/enums.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

// ---- Units

namespace {

// Shown units in one of "MKS", by code; 0: there is no such unit.
double FactorOf(int unit) {
  // A unit's size is its length in MKS, so the factor is the inverse: a size of 0.0254 gives 1 /
  // 0.0254, about 39.37 units in one metre.
  const QORUnitOfValues* found =
      unit < 0 ? nullptr : QORFindUnitOfValues([unit](const auto& each) { return each.format == unit; });
  return found ? 1 / found->size : 0.0;
}
// Codes below DimUnitDegree are held in millimetres, the other known ones directly in MKS. An
// unknown code gives 0, which turns the result of each conversion below into 0 instead of an
// unscaled number.
double StoredInMKS(int unit) { return !FactorOf(unit) ? 0.0 : unit < DimUnitDegree ? MillimetresInMetre : 1.0; }
double Divide(double value, double factor) { return factor ? value / factor : 0.0; }

}  // namespace

// A stored 250 with a length code becomes 250 / 1000 = 0.25 metres, while a value with a code from
// DimUnitDegree on passes unchanged.
double ConvertFeatureToMKS(int unit, double value) { return Divide(value, StoredInMKS(unit)); }
double ConvertMKSToFeature(int unit, double value) { return value * StoredInMKS(unit); }
double ConvertMKSToUnit(int unit, double value) { return value * FactorOf(unit); }
double ConvertUnitToMKS(int unit, double value) { return Divide(value, FactorOf(unit)); }

// ---- Kinds of dimensions

bool HasOneSymbol(const QORIDrwDimDimension_var& dimension) {
  if (!dimension || dimension->GetDimensionType() != DrwDimDiameter) return false;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  constexpr int one = 1;
  int symbols = 0;
  return line && SUCCEEDED(line->GetDiameterOneSymbol(symbols)) && symbols == one;
}

bool IsChamferInOnePart(const QORIDrwDimDimension_var& dimension) {
  const QORIDftDimChamfer_var chamfer = dimension;
  int type = 0;
  return chamfer && dimension->GetDimensionType() == DrwDimChamfer && SUCCEEDED(chamfer->GetChamferRepType(&type)) &&
         type == ChfRepTwo;
}

// Works on plain codes, so a caller can ask about a combination before a dimension has it. The
// symbol flag counts for diameters alone and the representation for chamfers alone.
bool IsASingleSidedDim(int type, bool hasOneSymbol, int chamferRepresentation) {
  const bool isRadius = type >= DrwDimRadius && type <= DrwDimRadiusEdge;
  return isRadius || (type == DrwDimDiameter && hasOneSymbol) ||
         (type == DrwDimChamfer && chamferRepresentation == ChfRepTwo);
}
bool IsASingleSidedDim(const QORIDrwDimDimension_var& dimension) {
  const int type = dimension ? dimension->GetDimensionType() : -1;
  return IsASingleSidedDim(type, type == DrwDimDiameter && HasOneSymbol(dimension),
                           type == DrwDimChamfer && IsChamferInOnePart(dimension) ? ChfRepTwo : ChfRepOne);
}

bool IsMeasuredToOneSide(const QORIDrwDimDimension_var& dimension) {
  return dimension && (IsOfRadiusFamily(dimension->GetDimensionType()) || IsASingleSidedDim(dimension));
}

// The success of the call is itself the answer; no value is handed back.
bool IsCumulatedDim(const QORIDrwDimDimension_var& dimension) {
  const QORIDftDimCumulate_var cumulate = dimension;
  return cumulate && SUCCEEDED(cumulate->IsCumulate());
}

namespace {

int GetQuantity(int type) {
  if (type == DrwDimAngle || type == DrwDimAngleArc) return DimOfAngle;
  // Tested before the length ranges, so a type that lies in both counts as a radius.
  if (IsOnCircle(type)) return DimOfRadius;
  const bool isLength =
      (type >= DrwDimDistance && type <= DrwDimChamfer) || (type >= DrwDimLengthCircular && type <= DrwDimDistanceMin);
  return isLength ? DimOfLength : DimOfNothing;
}

}  // namespace

int IsLengthOrAngleOrRadiusDim(const QORIDrwDimDimension_var& dimension) {
  return GetQuantity(dimension ? dimension->GetDimensionType() : -1);
}

int IsLengthOrAngleDim(int type, int chamferFormat) {
  // The first of a chamfer's two values decides: ChfAngleLength is an angle, ChfLengthAngle a
  // length. A radius is folded into length further down.
  if (type == DrwDimChamfer) return chamferFormat == ChfAngleLength ? DimOfAngle : DimOfLength;
  const int quantity = GetQuantity(type);
  return quantity == DimOfRadius ? DimOfLength : quantity;
}
int IsLengthOrAngleDim(const QORIDrwDimDimension_var& dimension) {
  const int type = dimension ? dimension->GetDimensionType() : -1;
  const QORIDftDimChamfer_var chamfer = type == DrwDimChamfer ? dimension : QORIDrwDimDimension_var();
  int format = 0;
  // A chamfer whose format cannot be read measures nothing here; going on would pass the initial 0
  // as if it were a format.
  if (type == DrwDimChamfer && (!chamfer || FAILED(chamfer->GetChamferValFormat(&format)))) return DimOfNothing;
  return IsLengthOrAngleDim(type, format);
}

// ---- Controls

namespace {

void SetControlUnit(QORDlgControl* control, const QORINzkMagnitude_var& magnitude, QORUnitOfValues::Quantity quantity,
                    int precision) {
  if (!control) return;
  const QORISpecObject_var chosen = magnitude ? magnitude->GetDisplayUnit() : QORINzkUnit_var();
  const std::string name = chosen ? chosen->GetName().ConvertToChar() : "";
  // With a chosen unit both quantity and name must match; without one the first table entry of the
  // quantity is taken. If none matches, the control keeps its unit but still gets the precision.
  const QORUnitOfValues* unit = QORFindUnitOfValues(
      [&](const QORUnitOfValues& each) { return each.quantity == quantity && (!chosen || each.name == name); });
  if (unit) control->SetUnit(static_cast<QORDlgUnit>(unit->control));
  control->SetPrecision(precision, 1);
}

template <class Value, class Same>
int SelectOrInsert(QORDlgCombo& combo, const Value& value, Same isSame) {
  constexpr int style = 64, atEnd = -1;
  int place = atEnd;
  for (int line = 0; line < combo.GetLineCount(); ++line) {
    Value present{};
    combo.GetLine(line, present);
    if (isSame(present)) {
      combo.SetSelect(line, 0);
      return 0;
    }
    if (place == atEnd && value < present) place = line;
  }
  combo.SetLine(value, place, style);
  combo.SetSelect(value, 0);
  return 1;
}

}  // namespace

void SetControlUnitToNzkAngle(QORDlgControl* control, int precision) {
  SetControlUnit(control, QORParmDictionary::AngleType(), QORUnitOfValues::Angle, precision);
}
void SetControlUnitToNzkLength(QORDlgControl* control, int precision) {
  SetControlUnit(control, QORParmDictionary::LengthType(), QORUnitOfValues::Length, precision);
}

// Compared within the drawing tolerance, so a number that differs by rounding selects its line and
// adds no near duplicate.
int SetField(QORDlgCombo* combo, double value) {
  ANN_CHECK(combo);
  return SelectOrInsert(*combo, value,
                        [=](double present) { return std::abs(present - value) < GetDrwTolerance(DrwNumeric); });
}
int SetField(QORDlgCombo* combo, const QORUnicodeString& text) {
  ANN_CHECK(combo);
  if (text.IsNull()) return 0;
  return SelectOrInsert(*combo, text, [&](const QORUnicodeString& present) { return present == text; });
}
