// How drafting standards name the symbols at the ends of lines, and how large they have them.
#include <algorithm>
#include <cmath>
#include <string>

#include "host/drawing/records.h"
#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "host/standard/end_symbols.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

namespace {

// False and an unchanged value when the standard lacks the parameter.
bool Read(const QORIDftStandard_var& standard, const std::string& node, const char* parameter, float& value) {
  double read = 0.0;
  // A null parameter means that the symbol has no such size here; the caller's default then stays.
  if (!parameter || FAILED(standard->GetDoubleValue((node + parameter).c_str(), 1, &read))) return false;
  value = static_cast<float>(read);
  return true;
}

}  // namespace

HRESULT QORTextBasicServices::GetEnumFromSymbolType(const int& symbol, QORUnicodeString& name) {
  const EndSymbol* found = FindEndSymbol(symbol);
  // An unknown symbol is no error: it gets the name "Automatic" and S_OK, so the result doesn't
  // tell the two apart.
  name = found ? found->name : "Automatic";
  return S_OK;
}

HRESULT QORTextBasicServices::GetSymbolTypeFromStandard(const QORUnicodeString& name, int& symbol) {
  const auto* found = std::ranges::find_if(EndSymbols, [&name](const EndSymbol& row) { return name == row.name; });
  // The reverse of GetEnumFromSymbolType, with the same rule: a name that is not in the table
  // gives SymAutomatic.
  symbol = found == std::end(EndSymbols) ? SymAutomatic : found->type;
  return S_OK;
}

void QORTextBasicServices::GetSymbolStandard(QORISpecObject_var element, int symbol, float& length, float& degrees,
                                             char isDressUp, int mode) {
  constexpr float DefaultLength = 2.0, DefaultAngle = 15.0;
  // Set before any check, so that each early return leaves usable sizes.
  length = DefaultLength;
  degrees = DefaultAngle;
  if (AnnMissing(QORIDftElementWithStandard_var(element))) return;
  const QORIDftStandard_var standard = GetStandard(element);
  const EndSymbol* sizes = FindEndSymbol(symbol);
  if (!standard || !sizes) return;

  // A dimension symbol that is newer than the standard's version keeps the defaults; dress-up
  // symbols are read whatever the version.
  if (isDressUp || standard->GetVersion() >= sizes->sinceVersion) {
    const std::string node = isDressUp ? std::string("DressUp.Symbols.") + sizes->name + '.' : "Dimension.";
    const char* const ownAngle = sizes->hasAngle ? "Angle" : nullptr;
    float wholeAngle = 0;
    // The standard holds the whole opening angle, the caller gets half of it: 40 becomes 20.
    if (Read(standard, node, isDressUp ? ownAngle : sizes->lineAngle, wholeAngle)) degrees = wholeAngle / 2;
    Read(standard, node, isDressUp ? sizes->size : sizes->lineSize, length);
  }
  // Turns the length of a slanted side into the length along the axis. A triangle with sides of 2
  // gets 2 * cos(30°), about 1.73. A default length is shortened too.
  if (isDressUp && mode <= 1 && sizes->shape != CentredSymbol) {
    const double halfAngle = sizes->shape == TriangleSymbol ? 30 : degrees;  // all sides of a triangle are equal
    length *= std::cos(halfAngle * QORDegreeToRadian);
  }
  // Zero, negative and tiny values from the standard would make a symbol without extent, so the
  // defaults replace them.
  if (length <= GetDrwTolerance(DrwLength)) length = DefaultLength;
  if (degrees <= GetDrwTolerance(DrwAngular)) degrees = DefaultAngle;
}
