// Dimensions that are made, or become others: the lines and the sign that go with their type.
#include "host/drawing/constraints.h"
#include "host/features/feature_types.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionEarlies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/LocalInterfaces/StoredPoints.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

namespace {

template <class Parameter, class Value>
struct Default {
  // A reference, no copy: the parameter blocks must live as long as these tables.
  const Parameter& parameter;
  Value value;
};
// The tables are split by value type, so that each value reaches Set with the type of its
// parameter. DimLineType here and ExtensionLineType among the bytes are only starting values:
// AdjustDimType sets both by the dimension's type.
const Default<DimInteger, int> integers[] = {
    {DimensionLineBlock.OverrunSide, 2},     {DimensionLineBlock.PositioningDomain, DimPosDomain1},
    {DimensionLineBlock.PositioningMode, 1}, {DimensionLineBlock.Color, 0},
    {DimensionLineBlock.SymbColor2, 0},      {DimensionLineBlock.Symbol2, 1},
    {DimensionLineBlock.SymbColor1, 0},      {DimensionLineBlock.Symbol1, 1},
    {DimensionLineBlock.DimLineType, 1},     {ExtensionLineBlock.free2, 1},
    {ExtensionLineBlock.free1, 1},           {ExtensionLineBlock.Color, 0},
};
const Default<DimReal, double> reals[] = {
    {DimensionLineBlock.OverrunLength, 15},  {DimensionLineBlock.PositioningShift, 5},
    {DimensionLineBlock.Angle, 45},          {DimensionLineBlock.Thickness, 0},
    {DimensionLineBlock.SymbThick2, 0},      {DimensionLineBlock.SymbThick1, 0},
    {ExtensionLineBlock.ExtensionSlant, 0},  {ExtensionLineBlock.Gap, 2},
    {ExtensionLineBlock.OverRun, 2},         {ExtensionLineBlock.Thickness, 0},
    {ExtensionLineBlock.LeftExtLineGap, 2},  {ExtensionLineBlock.RightExtLineGap, 2},
    {ExtensionLineBlock.LeftExtLineORun, 2}, {ExtensionLineBlock.RightExtLineORun, 2},
    {DimMathBlock.DecimalValue, 0},          {DimMathBlock.DimLinePtCY, 0},
    {DimMathBlock.DimLinePtCX, 0},           {DimMathBlock.DimLinePt2Y, 0},
    {DimMathBlock.DimLinePt2X, 0},           {DimMathBlock.DimLinePt1Y, 0},
    {DimMathBlock.DimLinePt1X, 0},           {DimMathBlock.ExtLinePtCY, 0},
    {DimMathBlock.ExtLinePtCX, 0},           {DimMathBlock.ExtLinePt2Y, 0},
    {DimMathBlock.ExtLinePt2X, 0},           {DimMathBlock.ExtLinePt1Y, 0},
    {DimMathBlock.ExtLinePt1X, 0},
};
const Default<DimByte, unsigned char> bytes[] = {
    {DimensionLineBlock.IsForshorten, 0},    {DimensionLineBlock.SymbolMode, 0},
    {DimensionLineBlock.Reference, 2},       {DimensionLineBlock.Orientation, 0},
    {DimensionLineBlock.Representation, 0},  {DimensionLineBlock.TillCenterMode, 0},
    {ExtensionLineBlock.HaveFunnel, 0},      {ExtensionLineBlock.ExtensionLineType, 0},
    {ExtensionLineBlock.LeftExtLineHide, 1}, {ExtensionLineBlock.RightExtLineHide, 1},
    {DimMathBlock.RightExtLineVisu, 1},      {DimMathBlock.LeftExtLineVisu, 1},
};

// After the first failure the remaining defaults are skipped, and that first error is returned.
// The leader parameters aren't in the tables: CreateDimLinesEarly adds them from the standard.
HRESULT WriteLines(const QORIEarlySpec_var& early) {
  const DimSlots slots(early);
  HRESULT result = S_OK;
  const auto write = [&](const auto& defaults) {
    for (const auto& each : defaults)
      if (SUCCEEDED(result)) result = slots.Set(each.parameter, each.value);
  };
  write(integers);
  write(reals);
  write(bytes);
  return result;
}

// The early object of a new dimension's lines. The standard says how leaders start. Null: the drawing has none.
QORIEarlySpec_var CreateDimLinesEarly(const QORIContainer_var& container) {
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(container);
  if (AnnMissing(standard)) return nullptr;
  // Made on the first call and deliberately kept for good: as it is a reference to an object that
  // isn't deleted, no destructor runs at the end of the program.
  static auto& pattern = *new DimEarlyPattern("QORDrwDimLinesEarly", WriteLines);
  const QORIEarlySpec_var early = pattern.Copy(container);
  if (!early) return nullptr;
  const DimSlots slots(early);

  int symbolMode = 0;
  double degrees = 0, length = 0;
  standard->GetStandardParameter(GetYqStdParam("SCHOE2"), &symbolMode, nullptr, 0);
  standard->GetStandardParameter(GetYqStdParam("SVALO3"), &degrees, nullptr, 0);
  standard->GetStandardParameter(GetYqStdParam("SLPPLD"), &length, nullptr, 0);
  // The results of the three queries aren't looked at; these ranges decide what is written. A mode
  // of 0 and an angle of 0 or 359 are written, an angle of 360 or a length of 0 is not, and such a
  // slot stays as it was copied.
  if (symbolMode >= 0) slots.Set(DimensionLineBlock.LeaderSymbolMode, symbolMode);
  if (degrees > -360 && degrees < 360) slots.Set(DimensionLineBlock.LeaderAngle, degrees);
  if (length > 0) slots.Set(DimensionLineBlock.LeaderLength, length);
  return early;
}

// Only what is a sign itself, or nothing, gives way to the new one.
void SetSign(const QORIDrwDimDimension_var& dimension, const QORUnicodeString& sign) {
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (!value) return;
  // Main and dual value are treated alike, and either may be missing or have no text.
  for (const QORIDrwDimValueComponent_var& component :
       {value->GetMainValueComponent(), value->GetDualValueComponent()}) {
    const QORIDrwDimText_var text = component ? component->GetText() : QORIDrwDimText_var();
    if (!text) continue;
    QORUnicodeString prefix, suffix;
    text->GetPSTexts(prefix, suffix);
    // A prefix of "R" can become "<DIAMETER>", while one like "2x R" isn't a bare sign and stays.
    // The suffix is written back as it was read.
    if (prefix == "" || prefix == "R" || prefix == "CR" || prefix == "<DIAMETER>") text->SetPSTexts(sign, suffix);
  }
}

// Tells whether the value covers half of the full extent, as a radius does, or half a symmetric
// length. It reads the dimension's current type, so the answer can change once the type is
// written.
bool RunsFromAxis(const QORIDrwDimDimension_var& dimension) {
  return IsOfRadiusFamily(dimension->GetDimensionType()) || dimension->GetSymmetryMode();
}

}  // namespace

// Turns an existing dimension into another type and, where it changes between half and full
// extent, rescales its stored points and its value to match. The old state must be read before the
// type is written, the new one after.
void ChangeDimensionType(const QORIDrwDimDimension_var& dimension, QORDrwDimType type) {
  const QORIDrwDimDimensionLineLinear_var linear = dimension->GetDimensionLine();
  const bool staysForeshortened = IsOnCircle(type) && IsOfRadiusFamily(type);
  // Only a type that is both on a circle and of the radius family keeps a foreshortened line. The
  // test comes before the new type is stored.
  if (!staysForeshortened && QORDrwForshortenServices::GetForshortenedDimLine(dimension)) linear->SetForshortened(0);
  const bool ranFromAxis = RunsFromAxis(dimension);
  // Half a diameter told both sides, its radius tells one.
  ChangeShownValue(dimension, [&] { GetDimensionSlots(dimension).Set(DimensionInstanceBlock.DimType, type); });
  const bool runsFromAxis = RunsFromAxis(dimension);
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  if (line && IsOnCircle(type)) line->SetPositioningMode(DimPosNone);  // it runs through its position again
  // Both types measure the same extent, so points and value still fit, as from one type of the
  // radius family to another.
  if (runsFromAxis == ranFromAxis) return;
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (AnnMissing(line) || AnnMissing(extension) || AnnMissing(value)) return;
  // The names below are references into this object, so changes to them reach the lines only
  // through PutInto.
  StoredPoints stored(line, extension);
  auto& [start, end, centre, from, to, otherCentre] = stored.points;
  const double factor = runsFromAxis ? 0.5 : 2.0;
  // The end stays and the start moves. From radius to diameter the factor is 2: a line from 0 to
  // 10 then starts at 10 + 2 * (0 - 10) = -10, and the value 10 becomes 20. The way back has 0.5
  // and gives 0 and 10 again.
  start = end + factor * (start - end);
  from = to + factor * (from - to);
  stored.PutInto(line, extension);
  value->SetValue(factor * value->GetValue());
}

// A null lines argument means that the dimension is new: its lines are made here and handed back
// through the same argument. Otherwise the existing dimension is converted.
HRESULT QORDrwDimServices::AdjustDimType(const QORISpecObject_var& feature, QORDrwDimType type,
                                         QORIEarlySpec_var& lines) {
  const QORIDrwDimDimension_var dimension = feature;
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (AnnFails(type != DrwDimNoType)) return E_UNEXPECTED;
  // Comes before anything is written, so a type that can't be made leaves the dimension and its
  // lines as they were.
  if (!AnnDimKindHas(type, AnnKindCanBeMade)) return E_FAIL;
  const bool isNew = !lines;
  if (isNew) lines = CreateDimLinesEarly(feature->GetFeatContainer());
  if (AnnMissing(lines)) return E_UNEXPECTED;

  // A new dimension only gets its type stored: it has no former extent from which points or value
  // would have to be converted.
  if (isNew)
    GetDimensionSlots(dimension).Set(DimensionInstanceBlock.DimType, type);
  else
    ChangeDimensionType(dimension, type);
  const bool hasRoundLine = type == DrwDimAngle || type == DrwDimLengthCircular;
  constexpr int straight = 1, round = 3;
  const DimSlots slots(lines);
  slots.Set(DimensionLineBlock.DimLineType, hasRoundLine ? round : straight);
  slots.Set(ExtensionLineBlock.ExtensionLineType, IsOnCircle(type));
  // The sign is exchanged only when an existing dimension gets a straight line. A new one, an
  // angle or a circular length returns with its texts untouched.
  if (isNew || hasRoundLine) return S_OK;

  const bool isRadius = AnnDimKindHas(type, AnnKindHasRadiusSign);
  // The radius sign is asked for first. A type with neither sign passes an empty one, so that a
  // diameter turned into a distance loses its "<DIAMETER>".
  SetSign(dimension, isRadius ? "R" : AnnDimKindHas(type, AnnKindHasDiameterSign) ? "<DIAMETER>" : "");
  return S_OK;
}

HRESULT QORDrwDimServices::IsSwapRadDiamPossible(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(model)) return E_UNEXPECTED;
  const auto type = static_cast<QORDrwDimType>(dimension->GetDimensionType());
  // A fillet is left out although it may carry the radius sign; it then passes the next test only
  // if its type has the diameter sign.
  const bool isRadius = AnnDimKindHas(type, AnnKindHasRadiusSign) && type != DrwDimFillet;
  if (!isRadius && !AnnDimKindHas(type, AnnKindHasDiameterSign)) return E_FAIL;
  if (type == DrwDimRadius) {
    // What is no circle has radii, but no diameter.
    QORBaseUnknown_var element;
    const QORIDimCst_var constraint = dimension->GetDimCst();
    if (constraint) constraint->GetElements(nullptr, &element, nullptr, nullptr);
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    // Only a geometry that was found to be an ellipse or a general curve forbids the swap. Without
    // a constraint or an element, or if the geometry can't be read, the radius remains swappable.
    if (element && SUCCEEDED(Get2DElem(element, QORAnnConfiguration::AnnGvqConfig, flat, inSpace)) &&
        (flat.GetGeometryType() == d2Ellipse || flat.GetGeometryType() == d2Curve))
      return E_FAIL;
  }
  const int strength = model->GetCreationType();
  // The creation type matters for diameters alone: a radius that came this far can be swapped, a
  // diameter only if IsOffered says no.
  return isRadius || !IsOffered(strength) ? S_OK : E_FAIL;
}
