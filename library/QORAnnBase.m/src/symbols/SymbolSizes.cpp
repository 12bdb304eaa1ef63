#include "library/QORAnnBase.m/LocalInterfaces/SymbolSizes.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

namespace {

constexpr SymbolSizes Symbols[] = {
    {SymNone, "None"},
    {SymCross, "Cross", CentredSymbol, "DressUp.Symbols.Cross.Length", nullptr, "Dimension.SYMBCrossSide"},
    {SymPlus, "Plus", CentredSymbol, "DressUp.Symbols.Plus.Length", nullptr, "Dimension.SYMBPlusHeight"},
    {SymSlash, "Slash"},
    {SymSimpleArrow, "SimpleArrow", ArrowSymbol, "DressUp.Symbols.SimpleArrow.Length",
     "DressUp.Symbols.SimpleArrow.Angle", "Dimension.SYMBArrowSide", "Dimension.SYMBArrowAngle"},
    {SymSymmetricArrow, "SymetricArrow", ArrowSymbol, "DressUp.Symbols.SymetricArrow.Length",
     "DressUp.Symbols.SymetricArrow.Angle", "Dimension.SYMBSymetricArrowSide", "Dimension.SYMBSymetricArrowAngle"},
    {SymClosedArrow, "ClosedArrow", ArrowSymbol, "DressUp.Symbols.ClosedArrow.Length",
     "DressUp.Symbols.ClosedArrow.Angle", "Dimension.SYMBClosedArrowSide", "Dimension.SYMBClosedArrowAngle"},
    {SymFilledArrow, "FilledArrow", ArrowSymbol, "DressUp.Symbols.FilledArrow.Length",
     "DressUp.Symbols.FilledArrow.Angle", "Dimension.SYMBFilledArrowSide", "Dimension.SYMBFilledArrowAngle"},
    {SymSymmetricCircle, "SymetricCircle", CentredSymbol, "DressUp.Symbols.SymetricCircle.Diameter", nullptr,
     "Dimension.SYMBSymetricCircleDiameter"},
    {SymCircle, "Circle", CentredSymbol, "DressUp.Symbols.Circle.Diameter", nullptr, "Dimension.SYMBCircleDiameter"},
    {SymFilledCircle, "FilledCircle", CentredSymbol, "DressUp.Symbols.FilledCircle.Diameter", nullptr,
     "Dimension.SYMBFilledCircleDiameter"},
    {SymCrossCircle, "CrossCircle", CentredSymbol, "DressUp.Symbols.CrossCircle.Diameter", nullptr,
     "Dimension.SYMBCrossCircleDiameter"},
    {SymWhiteSquare, "WhiteFilledSquare", CentredSymbol, "DressUp.Symbols.WhiteFilledSquare.Length"},
    {SymBlackSquare, "BlackFilledSquare", CentredSymbol, "DressUp.Symbols.BlackFilledSquare.Length"},
    {SymTriangle, "Triangle", TriangleSymbol, "DressUp.Symbols.Triangle.Length", nullptr, "Dimension.SYMBTriangleSide"},
    {SymFilledTriangle, "FilledTriangle", TriangleSymbol, "DressUp.Symbols.FilledTriangle.Length", nullptr,
     "Dimension.SYMBFilledTriangleSide"},
    {SymDoubleArrow, "DoubleArrow", CentredSymbol, "DressUp.Symbols.DoubleArrow.Length",
     "DressUp.Symbols.DoubleArrow.Angle", "Dimension.SYMBArrowSide", "Dimension.SYMBArrowAngle", 180},
    {SymWave, "WaveArrow", CentredSymbol, "DressUp.Symbols.WaveArrow.Diameter"},
    {SymDoubleFilledArrow, "DoubleFilledArrow", CentredSymbol, "DressUp.Symbols.DoubleFilledArrow.Length",
     "DressUp.Symbols.DoubleFilledArrow.Angle", "Dimension.SYMBFilledArrowSide", "Dimension.SYMBFilledArrowAngle", 180},
};

// False and an unchanged value when the standard lacks the parameter.
bool Read(const QORIDftStandard_var& standard, const char* parameter, float& value) {
  double read = 0.0;
  if (!parameter || FAILED(standard->GetDoubleValue(parameter, 1, &read))) return false;
  value = static_cast<float>(read);
  return true;
}

}  // namespace

const SymbolSizes* FindSymbolSizes(int symbol) {
  const auto* found = std::ranges::find(Symbols, symbol, &SymbolSizes::symbol);
  return found == std::end(Symbols) ? nullptr : found;
}

HRESULT QORTextBasicServices::GetEnumFromSymbolType(const int& symbol, QORUnicodeString& name) {
  const SymbolSizes* found = FindSymbolSizes(symbol);
  name = found ? found->name : "Automatic";
  return S_OK;
}

HRESULT QORTextBasicServices::GetSymbolTypeFromStandard(const QORUnicodeString& name, int& symbol) {
  const auto* found = std::ranges::find_if(Symbols, [&name](const SymbolSizes& row) { return name == row.name; });
  symbol = found == std::end(Symbols) ? SymAutomatic : found->symbol;
  return S_OK;
}

void QORTextBasicServices::GetSymbolStandard(QORISpecObject_var element, int symbol, float& length, float& degrees,
                                             char isDressUp, int mode) {
  constexpr float DefaultLength = 2.0, DefaultAngle = 15.0;
  length = DefaultLength;
  degrees = DefaultAngle;
  if (AnnMissing(QORIDftElementWithStandard_var(element))) return;
  const QORIDftStandard_var standard = GetStandard(element);
  const SymbolSizes* sizes = FindSymbolSizes(symbol);
  if (!standard || !sizes) return;

  if (isDressUp || standard->GetVersion() >= sizes->sinceVersion) {
    float wholeAngle = 0;
    if (Read(standard, isDressUp ? sizes->dressUpAngle : sizes->angle, wholeAngle)) degrees = wholeAngle / 2;
    Read(standard, isDressUp ? sizes->dressUpLength : sizes->length, length);
  }
  if (isDressUp && mode <= 1 && sizes->shape != CentredSymbol) {
    const double halfAngle = sizes->shape == TriangleSymbol ? 30 : degrees;  // all sides of a triangle are equal
    length *= std::cos(halfAngle * QORDegreeToRadian);
  }
  if (length <= GetDrwTolerance(DrwLength)) length = DefaultLength;
  if (degrees <= GetDrwTolerance(DrwAngular)) degrees = DefaultAngle;
}
