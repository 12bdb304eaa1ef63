/*
 * Turns the value of an annotation into its text, by a description from the drawing's legacy
 * standard. getAnnNumericalDecription finds the description by name and builds an object from it,
 * which keeps the settings for all later texts. GetValueText converts the value to the
 * description's unit, rounds it once to whole steps of the precision, and splits the result into
 * up to three parts, such as degrees, minutes and seconds. WholeNumber and Decimals then write the
 * digits.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnNumericalDescription.h"

#include <algorithm>
#include <cmath>

#include "host/features/document.h"
#include "host/math/math2d.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

namespace {

constexpr int MaxPartCount = 3;
constexpr double Negligible = 1e-7;  // of a part: what computing leaves of nothing

// Sizes and factors divide the value. Standards write 1/3600 and 1/60 with six digits: 0.000277778.
double Size(const QORDrwSTDValue& value) {
  const double size = value.GetDouble();
  if (size == 0) return 1.0;
  // Restores the exact fraction: 1 / 0.000277778 rounds to 3600, and 3600 * 0.000277778 is
  // 1.0000008, near enough to 1 to give 1/3600. A size such as 25.4 rounds to 0, fails the test
  // and stays as it is.
  const double count = std::round(1 / size);
  return std::abs(count * size - 1) < 1e-5 ? 1 / count : size;
}

QORUnicodeString Separator(const QORDrwSTDValue& code) {
  constexpr std::string_view separators = "/:()\",<>X*.;+[]-_ ";
  // Codes count from 1, so 6 is the comma and 11 the point; 0 or a code above 18 gives no
  // separator.
  const int i = code.GetInteger() - 1;
  return i >= 0 && i < static_cast<int>(separators.size()) ? std::string(1, separators[i]) : "";
}

}  // namespace

class QORDrwAnnNumericalDescription : public QORImplements<QORIAnnNumericalDescription> {
  QOR_CLASS(QORDrwAnnNumericalDescription, QORIAnnNumericalDescription, QORImplementation)

 public:
  QORDrwAnnNumericalDescription(const QORDrwNumDispDescr& description, const QORAnnConfiguration& configuration);
  QORUnicodeString GetValueText(double value, double precision, int displayFactor) override;

 private:
  double InUnit(double value) const;
  QORUnicodeString WholeNumber(double number) const;
  QORUnicodeString Decimals(double fraction, double precision) const;

  // From the smallest: seconds, minutes, degrees.
  struct Part {
    double size;
    QORUnicodeString separator;  // behind it
  } parts_[MaxPartCount];
  int partCount_, type_, unit_;
  double globalFactor_;
  // Each is on when its field of the description holds 2.
  bool writesZeroUpperParts_, writesZeroLastPart_, alwaysHasDecimals_, keepsFinalZeros_, groupsThousands_;
  QORUnicodeString decimalSeparator_, thousandsSeparator_;
  bool roundsHalvesUp_;
};
QOR_BOA(QORDrwAnnNumericalDescription, QORIAnnNumericalDescription)

QORDrwAnnNumericalDescription::QORDrwAnnNumericalDescription(const QORDrwNumDispDescr& d,
                                                             const QORAnnConfiguration& configuration)
    : parts_{{Size(d.NDFact_1), ""}, {Size(d.NDFact_2), ""}, {Size(d.NDFact_3), ""}},
      partCount_(std::clamp(d.NDFact.GetInteger(), 1, MaxPartCount)),
      type_(d.NDType.GetInteger()),
      unit_(d.NDUnit.GetInteger()),
      globalFactor_(Size(d.NDGlobFact)),
      writesZeroUpperParts_(d.NDNulFac_1.GetInteger() == 2),
      writesZeroLastPart_(d.NDNulFac_2.GetInteger() == 2),
      alwaysHasDecimals_(d.NDNulOther.GetInteger() == 2),
      keepsFinalZeros_(d.NDFinZer.GetInteger() == 2),
      groupsThousands_(d.NDExise.GetInteger() == 2),
      decimalSeparator_(Separator(d.NDSepNum)),
      thousandsSeparator_(Separator(d.NDSep1000)),
      // Doubles hold 0.145 as a little less. Older annotations keep the texts that they had from that.
      roundsHalvesUp_(configuration.IsEffective(62140)) {
  const QORDrwSTDValue* const separators[] = {&d.NDSepar_1, &d.NDSepar_2, &d.NDSepar_3};
  for (int i = 0; i < MaxPartCount; ++i) {
    separators[i]->AsString(parts_[i].separator);
    parts_[i].separator.Strip();
  }
  QORUnicodeString name;
  d.NDName.AsString(name);
  name.Strip();
  if (name == "NUM.ADMS") parts_[2].separator = u'\u00B0';
}

double QORDrwAnnNumericalDescription::InUnit(double value) const {
  enum { Length = 1, Angle };
  static constexpr struct {
    int type, unit;
    double factor;
  } conversions[] = {{Length, 1, 1},
                     {Length, 2, 1 / 25.4},
                     {Angle, 3, 1},
                     {Angle, 4, QORRadianToDegree},
                     {Angle, 5, QORRadianToDegree / 0.9}};
  for (const auto& [type, unit, factor] : conversions)
    if (type == type_ && unit == unit_) return value * factor;
  AnnReport(type_ == Length || type_ == Angle ? "Format unit and type are incoherents." : "Unsupported format type");
  return value;
}

QORUnicodeString QORDrwAnnNumericalDescription::GetValueText(double value, double precision, int displayFactor) {
  // Keeps the index of the smallest part within parts_ and the step from being zero.
  if (AnnFails(displayFactor >= 1 && displayFactor <= partCount_ && precision >= 1e-6)) return "";
  const int smallest = partCount_ - displayFactor;
  const double step = precision * parts_[smallest].size;
  const double steps = InUnit(value / globalFactor_) / step;
  // Rounding comes before the split, so that 59.6 seconds at precision 1 become 60 steps, thus 1
  // minute and 0 seconds. Negligible lifts a count that computing left just under a half:
  // 14.4999999999 gives 15 with it and 14 without.
  const double wholeSteps = std::floor(std::abs(steps) + 0.5 + (roundsHalvesUp_ ? Negligible : 0));

  QORUnicodeString texts[MaxPartCount];
  double rest = wholeSteps * step;
  bool hasPart = false, hasZeroBetween = false;
  // With three parts, 12.5125 degrees at precision 1 are 45045 steps of a second: 12 degrees leave
  // 0.5125, 30 minutes leave 0.0125, and that is 45 seconds. Negligible keeps a quotient such as
  // 29.9999999999 from losing one.
  for (int i = partCount_ - 1; i >= smallest; --i) {
    const double count = std::floor(rest / parts_[i].size + Negligible);
    rest -= count * parts_[i].size;
    bool isWritten = count != 0;
    if (!isWritten && i != smallest) {
      isWritten = writesZeroUpperParts_;
      hasZeroBetween |= isWritten && hasPart;
    } else if (!isWritten) {
      // With no part before it and the flag off, 0.25 at precision 0.01 becomes .25, but a value
      // that rounds to zero still gets its 0 unless decimals are always written.
      isWritten = hasPart || writesZeroLastPart_ || precision >= 1 || (wholeSteps == 0 && !alwaysHasDecimals_);
      if (hasZeroBetween) texts[1] = "";
    }
    if (isWritten) texts[i] = WholeNumber(count) + (i != smallest ? parts_[i].separator : "");
    hasPart |= isWritten;
  }

  // No sign for what rounds to nothing: -0.004 at precision 0.01 gives 0 steps.
  QORUnicodeString text = steps < 0 && wholeSteps > 0 ? "-" : "";
  for (int i = partCount_ - 1; i >= smallest; --i) text += texts[i];
  const double fraction = rest / parts_[smallest].size;
  if (fraction > Negligible || alwaysHasDecimals_) text += Decimals(fraction, precision);
  return text + parts_[smallest].separator;
}

QORUnicodeString QORDrwAnnNumericalDescription::WholeNumber(double number) const {
  QORUnicodeString digits = QORNumText("%.0f", number);
  // From the right, so that the places still to come don't shift: 1234567 is cut at 4, then at 1.
  for (int place = digits.GetLength() - 3; groupsThousands_ && place > 0; place -= 3)
    digits.Insert(place, thousandsSeparator_);
  return digits;
}

// As many as the precision has, up to six.
QORUnicodeString QORDrwAnnNumericalDescription::Decimals(double fraction, double precision) const {
  // 0.01 prints as 0.0100000, and the last digit of 010000 that isn't 0 is the second, so count is
  // 2. For a whole precision nothing is found, npos turns into -1, and count is 0.
  const std::string pattern = QORNumText("%.7f", precision - std::floor(precision)).substr(2, 6);
  const int count = static_cast<int>(pattern.find_last_not_of('0')) + 1;
  // Without this cap 0.999 with two decimals would print as 1.00, and the carry would be lost with
  // the digit before the point.
  fraction = std::clamp(fraction, 0.0, 1 - std::pow(10, -count));
  std::string digits = QORNumText(("%." + std::to_string(count) + "f").c_str(), fraction).substr(1);
  if (!digits.empty()) digits.erase(0, 1);  // the point
  if (!keepsFinalZeros_) digits.erase(digits.find_last_not_of('0') + 1);
  return digits.empty() ? "" : decimalSeparator_ + digits;
}

HRESULT getAnnNumericalDecription(QORIContainer* container, const QORUnicodeString& name,
                                  const QORAnnConfiguration& configuration,
                                  QORIAnnNumericalDescription_var& description) {
  // Set to null first, so that a failure doesn't leave the caller an older description.
  description = nullptr;
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(container);
  if (!standard) return E_UNEXPECTED;
  const auto found = QORDrwNumDispDescr::Find(standard, name);
  if (!found) return E_FAIL;
  description = QORIAnnNumericalDescription_var::Adopt(new QORDrwAnnNumericalDescription(*found, configuration));
  return S_OK;
}
