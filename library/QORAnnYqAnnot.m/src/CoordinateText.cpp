/*
 * Writes a length parameter as text: the value is converted to the display unit, rounded, printed
 * with or without an exponent, and given the symbol of the unit if wanted. The limits for
 * exponents and the wish for trailing zeros come from the number display settings.
 */
#include "library/QORAnnYqAnnot.m/LocalInterfaces/CoordinateText.h"

#include <algorithm>
#include <cmath>

namespace {

// Only the fraction is scaled, and the digit after the last kept one decides. For 1.2345 and 3
// decimals, kept is 0.234 and next is just under 5, which the tolerance takes as 5.
double Round(double value, int decimals) {
  const double power = std::pow(10.0, decimals);
  const double whole = std::trunc(value);
  const double kept = std::trunc(power * (value - whole)) / power;
  const double next = std::abs(value - whole - kept) * 10 * power;  // the first digit that is cut off
  // 1.2345 is a little less than that, and becomes 1.235 all the same.
  const bool isHalf = next >= 5.0 || QORNzkValueServices::RelativeCompare(next, 5.0, 1e-8);
  return whole + kept + (isHalf ? std::copysign(1 / power, value) : 0.0);
}

}  // namespace

QORUnicodeString FormatReal(double value, int decimals, bool withTrailingZeros) {
  constexpr int mostDecimals = 9;
  decimals = std::clamp(decimals, 0, mostDecimals);
  if (decimals == 0) return QORNumText("%g", Round(value, 0) + 0.0).c_str();  // the sum is never -0

  const double size = std::abs(value), smallest = std::pow(10.0, -decimals);
  // With 2 decimals, 0.004 and -0.004 are both printed as 0.00, without a sign or an exponent.
  const bool isNothing = size < smallest && !QORNzkValueServices::RelativeCompare(size, smallest, 1e-8);
  const bool withExponent = !isNothing && (size >= std::pow(10.0, QORNzkNumbersDisplay::GetHighExposantProperty()) ||
                                           size < std::pow(10.0, -QORNzkNumbersDisplay::GetLowExposantProperty()));
  const std::string format = "%." + std::to_string(decimals) + (withExponent ? "e" : "f");
  std::string text(QORNumText(format.c_str(), isNothing ? 0.0 : withExponent ? value : Round(value, decimals)));
  if (withTrailingZeros) return text.c_str();

  // Zeros are looked for before the exponent only: "1.000e+07" becomes "1e+07" and "12.000"
  // becomes "12", but "12.500" stays.
  const std::size_t exponent = std::min(text.find('e'), text.size());
  const std::size_t lastDigit = text.find_last_not_of('0', exponent - 1);
  if (text[lastDigit] == '.') text.erase(lastDigit, exponent - lastDigit);
  return text.c_str();
}

QORUnicodeString FormatParameterValue(const QORINzkParm_var& parameter, int decimals, bool withUnit) {
  const QORIValue_var value = parameter->GetValue();
  const QORINzkMagnitude_var magnitude = parameter->GetType();
  const QORINzkUnit_var unit = magnitude ? magnitude->GetDisplayUnit() : QORINzkUnit_var();
  if (!value || !unit) return "";
  const QORUnicodeString number =
      FormatReal(unit->FromValue(value->AsReal()), decimals, QORNzkNumbersDisplay::GetShowTrailingZerosProperty());
  return withUnit ? number + unit->GetSymbol() : number;
}
