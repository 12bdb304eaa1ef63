/*
 * Turns a length or an angle into text. A writer copies a display's settings once, then Write
 * converts the value to the display's unit, rounds it to a whole count of the finest step, and
 * only then splits that count into parts, from the largest down. Rounding first lets a carry reach
 * the larger parts. TakeWhole cuts off each part, and WholeNumber, Fraction and Decimals spell
 * what it yields. Tells answers beforehand, with the same unit conversion, whether a step is fine
 * enough for a value.
 */
#include "host/legacy/numbers.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string_view>

#include "host/legacy/record_text.h"
#include "host/math/math2d.h"
#include "host/math/units.h"

namespace {

constexpr double negligible = 1e-7;  // of a part: what computing leaves of nothing
constexpr double typed = 1e-10;      // what it leaves of a number that somebody has typed
constexpr double finest = 1e-6;      // precision
constexpr int written = 2;           // of the flags for zeros and the like

// Sizes and factors divide the value. Standards write 1/3600 and 1/60 with six digits: 0.000277778.
double Size(double size) {
  // Zero counts as no division. 1 / 0.000277778 is 3599.997, which rounds to 3600 and fits within
  // 1e-5, so exactly 1/3600 is used. 25.4 rounds to a count of 0, misses the limit and stays as it
  // is.
  if (size == 0) return 1.0;
  const double count = std::round(1 / size);
  return std::abs(count * size - 1) < 1e-5 ? 1 / count : size;
}

constexpr std::string_view separators = "/:()\",<>X*.;+[]-_ ";  // by their codes, from 1

// Null: type and unit don't go together.
const QORUnitOfValues* FindUnit(int type, int unit) {
  enum { Length = 1, Angle };
  return QORFindUnitOfValues([=](const QORUnitOfValues& each) {
    return each.counted == unit && type == (each.quantity == QORUnitOfValues::Length ? Length : Angle);
  });
}

}  // namespace

// Code 11 gives ".", code 0 or 19 an empty text.
QORUnicodeString GetLegacySeparator(int code) {
  return code >= 1 && code <= static_cast<int>(separators.size()) ? std::string(1, separators[code - 1]) : "";
}

int FindLegacySeparator(std::string_view separator) {
  const std::size_t place = separator.size() == 1 ? separators.find(separator) : separators.npos;
  return place == separators.npos ? -1 : static_cast<int>(place) + 1;
}

int GetUsualLegacyDisplay(QORUnitOfValues::Quantity quantity) {
  const auto find = [](QORUnitOfValues::Quantity quantity) {
    int position = 0;
    LegacyStandard().FindDescription(LegacyNumericalDisplays, QORGetUsualUnit(quantity).standardFormat, position);
    return position;
  };
  // Looked up once, in the defaults of that moment, and kept for the rest of the run: the displays
  // have to be handed over before the first call. A display that isn't found gives 0.
  static const int ofLength = find(QORUnitOfValues::Length), ofAngle = find(QORUnitOfValues::Angle);
  return quantity == QORUnitOfValues::Length ? ofLength : ofAngle;
}

LegacyNumberWriter::LegacyNumberWriter(const LegacyNumericalDisplay& display, LegacyRounding rounding)
    : partCount_(std::clamp(display.NDFactCount, 1, maxPartCount)),
      type_(display.NDType),
      unit_(display.NDUnit),
      globalFactor_(Size(display.NDGlobFact)),
      writesUpperZeros_(display.NDNulFac[0] == written),
      writesZeroLastPart_(display.NDNulFac[1] == written),
      alwaysHasDecimals_(display.NDNulOther == written),
      keepsFinalZeros_(display.NDFinZer == written),
      groupsThousands_(display.NDExise == written),
      decimalSeparator_(GetLegacySeparator(display.NDSepNum)),
      thousandsSeparator_(GetLegacySeparator(display.NDSep1000)),
      rounding_(rounding) {
  for (int i = 0; i < maxPartCount; ++i)
    parts_[i] = {Size(display.NDFact[i]), GetLegacyText(display.NDSepar[i], display.wholeSeparators[i])};
  if (GetLegacyText(display.Name, display.wholeName) == "NUM.ADMS") parts_[2].separator = u'\u00B0';
}

bool LegacyNumberWriter::KnowsUnit() const { return FindUnit(type_, unit_); }

double LegacyNumberWriter::GetUnitFactor() const {
  const QORUnitOfValues* const unit = FindUnit(type_, unit_);
  if (!unit) return 1;
  // Write multiplies by this. Lengths go from millimetres to metres first, because the sizes of
  // length units are in metres; angles are divided by the size of their unit directly.
  return (unit->quantity == QORUnitOfValues::Length ? 1 / MillimetresInMetre : 1) / unit->size;
}

QORUnicodeString LegacyNumberWriter::Write(double value, double precision, int displayFactor, LegacyRest rest) const {
  if (displayFactor < 1 || displayFactor > partCount_ || !(precision >= finest) || !std::isfinite(value)) return "";
  const bool isFraction = rest == LegacyRest::Fraction,
             needsDecimals = alwaysHasDecimals_ && rest == LegacyRest::Decimals,
             keepsZeros = keepsFinalZeros_ && rest == LegacyRest::Decimals;
  if (rest == LegacyRest::AsEntered) precision = finest;
  // A precision may come as a step or as a denominator: 0.0625 and 16 both give sixteenths here.
  const double denominator = std::round(std::min(precision < 1 ? 1 / precision : precision, 1e6));
  if (isFraction) precision = 1 / denominator;
  // Parts are stored from the smallest, so of three parts a factor of 1 writes only parts_[2], and
  // 3 goes down to parts_[0].
  const int finestPart = partCount_ - displayFactor;
  const double step = precision * parts_[finestPart].size;
  const double steps = value / globalFactor_ * GetUnitFactor() / step;
  // The whole value is rounded before it is split. 29.99997 degrees in steps of a second are about
  // 107999.9 steps, which become 108000 and so 30 degrees, not 29 degrees, 59 minutes and 60
  // seconds.
  const double wholeSteps =
      std::floor(std::abs(steps) + 0.5 + (rounding_ == LegacyRounding::HalvesUp ? negligible : 0));
  const QORUnicodeString decimalsOfNone = needsDecimals ? Decimals(0, precision, keepsZeros) : "";
  double left = wholeSteps * step;

  // The finest part ends the number, also when it is zero: 30°0". Then no zero stands before it, as in 30°0'5".
  QORUnicodeString text, zeroBetween;
  for (int i = partCount_ - 1; i > finestPart; --i) {
    const double count = TakeWhole(left, parts_[i], step);
    if (count == 0 && !writesUpperZeros_) continue;
    (count == 0 && !text.IsNull() ? zeroBetween : text) += WholeNumber(count) + parts_[i].separator;
  }
  const double count = TakeWhole(left, parts_[finestPart], step), fraction = left / parts_[finestPart].size;
  if (count != 0) text += zeroBetween;
  // Something has to be written for nothing: a plain 0, unless decimals such as ".00" already
  // stand for it.
  const bool isNothing = wholeSteps == 0 && decimalsOfNone.IsNull();
  const bool hasWhole = count != 0 || !text.IsNull() || writesZeroLastPart_ || precision >= 1 || isNothing;
  if (hasWhole) text += WholeNumber(count);
  if (isFraction && fraction > negligible)
    text += (hasWhole ? " " : "") + Fraction(fraction, denominator);
  else if (fraction > negligible || needsDecimals)
    text += Decimals(fraction, precision, keepsZeros);
  // The sign depends on the rounded count, so -0.001 in steps of 0.01 gives no minus before its
  // zero.
  return (steps < 0 && wholeSteps > 0 ? "-" : "") + text + parts_[finestPart].separator;
}

double LegacyNumberWriter::TakeWhole(double& amount, const Part& part, double step) {
  constexpr double computed = 1e-3;  // of a step: what computing takes from 360 degrees in millionths of a second
  // Computing can leave 30 as 29.9999999, which floor would turn into 29. The slack of a
  // thousandth of a step prevents that and is too small to lift an amount that is really one step
  // short. The rest may end a trace below zero, which the next part counts as 0.
  const double count = std::floor((amount + computed * std::min(step, part.size)) / part.size);
  amount -= count * part.size;
  return count;
}

double LegacyNumberWriter::GetAmount(double value, int displayFactor) const {
  const int smallest = std::clamp(partCount_ - displayFactor, 0, maxPartCount - 1);
  return std::abs(value) / globalFactor_ * GetUnitFactor() / parts_[smallest].size;
}

bool LegacyNumberWriter::Tells(double value, double step, int displayFactor, double allowed) const {
  const double amount = GetAmount(value, displayFactor);
  const auto getLoss = [&](double step) { return std::abs(std::round(amount / step) * step - amount); };
  // A number that fits steps of 1e-5 counts as typed and may lose almost nothing: 12.5 needs a
  // step such as 0.5 or 0.1. 1 mm is 0.03937... inches, which has no such end, so it may lose a
  // fiftieth, 0.00079; a step of 0.01 loses 0.00063 and is enough.
  const double least = getLoss(10 * finest) < typed ? negligible : amount / 50;
  return getLoss(step) <= (allowed == Whole ? least : GetAmount(allowed, displayFactor) - negligible);
}

QORUnicodeString LegacyNumberWriter::WholeNumber(double number) const {
  QORUnicodeString digits = QORNumText("%.0f", number);
  // Goes from the right, so that an inserted separator doesn't shift the places still to come:
  // 1234567 gets one at 4, then at 1.
  for (int place = digits.GetLength() - 3; groupsThousands_ && place > 0; place -= 3)
    digits.Insert(place, thousandsSeparator_);
  return digits;
}

QORUnicodeString LegacyNumberWriter::Fraction(double fraction, double denominator) {
  const auto parts = std::lround(denominator), count = std::lround(fraction * denominator);
  // 0.5 in sixteenths is 8 of 16 and is shortened by 8 to 1/2.
  const auto common = std::gcd(parts, count);
  return std::to_string(count / common) + "/" + std::to_string(parts / common);
}

// As many as the precision has, up to six.
QORUnicodeString LegacyNumberWriter::Decimals(double fraction, double precision, bool keepsFinalZeros) const {
  // The precision decides how many decimals there are: 0.25 gives the pattern 250000, whose last
  // digit other than zero is the second, so there are two. A precision of 1 finds no such digit
  // and gives none.
  const std::string pattern = QORNumText("%.7f", precision - std::floor(precision)).substr(2, 6);
  const int count = static_cast<int>(pattern.find_last_not_of('0')) + 1;
  // Without this limit 0.999 with two decimals would print as 1.00, and cutting off the digit
  // before the point would leave .00 instead of .99.
  fraction = std::clamp(fraction, 0.0, 1 - std::pow(10, -count));
  std::string digits = QORNumText(("%." + std::to_string(count) + "f").c_str(), fraction).substr(1);
  if (!digits.empty()) digits.erase(0, 1);  // the point
  // If only zeros were there, nothing is left, and then the separator is dropped too.
  if (!keepsFinalZeros) digits.erase(digits.find_last_not_of('0') + 1);
  return digits.empty() ? "" : decimalSeparator_ + digits;
}
