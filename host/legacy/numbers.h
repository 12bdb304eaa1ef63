// Writes numbers the way a numerical display says: digits, separators, and parts such as degrees, minutes and seconds.
#pragma once

#include <string_view>

#include "host/legacy/standard.h"
#include "host/math/units.h"
#include "host/runtime/text.h"

// Where a number lies half way between two steps: doubles hold 0.145 as a little less. Older annotations keep the texts
// that they had from that.
enum class LegacyRounding { HalvesUp, AsStored };

// What is left of the last part: 0.9375 or 15/16. What somebody has entered has the decimals that were entered.
enum class LegacyRest { Decimals, Fraction, AsEntered };

// What a code of the standard's descriptions stands for, such as "/" for 1; empty for none.
QORUnicodeString GetLegacySeparator(int code);
int FindLegacySeparator(std::string_view separator);  // its code, or -1

// Where every standard has the numerical display for the usual unit.
int GetUsualLegacyDisplay(QORUnitOfValues::Quantity quantity);

class LegacyNumberWriter {
 public:
  explicit LegacyNumberWriter(const LegacyNumericalDisplay& display,
                              LegacyRounding rounding = LegacyRounding::HalvesUp);

  // Lengths come in millimetres, angles in radians. The precision is a step of the last part that is written, or the
  // denominator of its fraction; the factor is the number of parts. Empty for a factor that the display doesn't have or
  // a precision below 1e-6.
  QORUnicodeString Write(double value, double precision, int displayFactor,
                         LegacyRest rest = LegacyRest::Decimals) const;
  // Whether steps of the smallest part tell the value, in the same unit. They may lose less of it than is allowed.
  // Told whole, one that has no end in the unit, as millimetres in inches, may still lose a fiftieth of itself.
  static constexpr double Whole = 0;
  bool Tells(double value, double step, int displayFactor, double allowed = Whole) const;
  // In millimetres or radians, what is written as this number.
  double FromUnit(double number) const { return number * globalFactor_ / GetUnitFactor(); }
  // Whether unit and kind of the display go together; if not, values are written as they are.
  bool KnowsUnit() const;

 private:
  static constexpr int maxPartCount = 3;
  // From the smallest: seconds, minutes, degrees.
  struct Part {
    double size;
    QORUnicodeString separator;  // behind it
  } parts_[maxPartCount];

  double GetUnitFactor() const;
  double GetAmount(double value, int displayFactor) const;  // in the smallest part that is written
  // How often the part is in an amount of whole steps; leaves the rest.
  static double TakeWhole(double& amount, const Part& part, double step);
  QORUnicodeString WholeNumber(double number) const;
  QORUnicodeString Decimals(double fraction, double precision, bool keepsFinalZeros) const;
  static QORUnicodeString Fraction(double fraction, double denominator);

  int partCount_, type_, unit_;
  double globalFactor_;
  bool writesUpperZeros_, writesZeroLastPart_, alwaysHasDecimals_, keepsFinalZeros_, groupsThousands_;
  QORUnicodeString decimalSeparator_, thousandsSeparator_;
  LegacyRounding rounding_;
};
