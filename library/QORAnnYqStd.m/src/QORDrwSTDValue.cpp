/*
 * Keeps one value of a description under a fixed type and converts it from and to text. Setters
 * and getters that don't match the type have no effect, which lets Valuate() offer a text in all
 * forms and keep the one that fits. Texts are held twice: whole_ as read, and text_ cut, without
 * spaces and padded for the fixed fields of records.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwSTDValue.h"

#include <cmath>
#include <cstring>

#include "host/drawing/records.h"

namespace {

constexpr int LongestText = 32;

std::string Cleaned(const QORUnicodeString& text) {
  std::string cleaned = QORDrwSTDValue::ReadText(text).ToLatin1();
  // Spaces inside the text go as well: "1 / 8" becomes "1/8".
  std::erase(cleaned, ' ');
  return cleaned;
}

QORUnicodeString Start(const char* text) { return QORUnicodeString(text).GetSubString(0, LongestText); }

// The field needs length + 1 characters. With length 8, "ab" becomes "ab", six spaces and a
// closing zero; longer text is cut.
int CopyPadded(const char* text, char* field, std::size_t length) {
  if (!text) return 0;
  std::string padded(text, strnlen(text, length));
  padded.resize(length, ' ');
  std::strcpy(field, padded.c_str());
  return 1;
}

// 0 when there is no number at the start.
double NumberOf(const QORUnicodeString& text) {
  double number = 0.0;
  text.ConvertToNum(number);
  return number;
}

}  // namespace

int QORDrwSTDValue::AsString(QORUnicodeString& text) const {
  if (type_ != CharX8 && type_ != CharX16) return 0;
  text = text_;
  return 1;
}

int QORDrwSTDValue::Get(Type type, unsigned length, char* text) const {
  if (type_ != type || !isSet_ || !text) return 0;
  // A text longer than the field isn't cut but replaced by blanks: 20 characters asked for as 16
  // give 16 spaces, and still 1.
  return CopyPadded(text_.size() <= length ? text_.c_str() : "", text, length);
}

void QORDrwSTDValue::Set(Type type, double value) {
  if (type_ != type) return;
  number_ = value;
  isSet_ = true;
}

void QORDrwSTDValue::Set(Type type, unsigned length, const char* text) {
  if (type_ != type || !text) return;
  whole_ = ReadText(text);
  // The limit of 32 applies before markers are replaced, so "[DEGREE]" uses up 8 of it.
  text_ = Cleaned(Start(text));
  if (text_.size() < length) text_.resize(length, ' ');
  isSet_ = true;
}

void QORDrwSTDValue::Valuate(const char* text) {
  double real = 0.0;
  int integer = 0;
  if (ToReal(text, real)) SetDouble(real), SetFloat(static_cast<float>(real));
  if (ToInteger(text, integer)) SetInteger(integer);
  SetCharX8(text);
  SetCharX16(text);
}

int QORDrwSTDValue::ToCharX8(const char* text, char* field) { return CopyPadded(text, field, 8); }
int QORDrwSTDValue::ToCharX16(const char* text, char* field) { return CopyPadded(text, field, 16); }

int QORDrwSTDValue::ToInteger(const char* text, int& value) {
  if (!text) return 0;
  // "YES" is 2 and "NO" is 1. Other text is read as a number, and the result is 1 even when it
  // holds none.
  value = !std::strcmp(text, "YES") ? 2 : !std::strcmp(text, "NO") ? 1 : 0;
  if (!value) QORUnicodeString(text).ConvertToNum(value);
  return 1;
}

int QORDrwSTDValue::ToReal(const char* text, double& value) {
  if (!text) return 0;
  const std::string cleaned = Cleaned(Start(text));
  const std::size_t slash = cleaned.find('/');
  if (slash == std::string::npos) {
    value = NumberOf(text);
    return 1;
  }
  const double denominator = NumberOf(cleaned.substr(slash + 1));
  // "3/4" gives 0.75. A denominator of almost zero gives 1.0 instead of a division.
  value = std::abs(denominator) < GetDrwTolerance(DrwNumeric) ? 1.0 : NumberOf(cleaned.substr(0, slash)) / denominator;
  return 1;
}

void QORDrwSTDValue::CleanString(char* text) { std::strcpy(text, Cleaned(text).c_str()); }

QORUnicodeString QORDrwSTDValue::ReadText(const QORUnicodeString& text) {
  const int length = text.GetLength();
  // Two quotes alone are kept, as at least one character must stand between them. This comes
  // before the markers, so that the sign from "[SECOND]" isn't taken for a closing quote.
  const bool isQuoted = length >= 3 && text[0] == u'"' && text[length - 1] == u'"';
  QORUnicodeString read = isQuoted ? text.GetSubString(1, length - 2) : text;
  constexpr std::pair<const char*, char16_t> markers[] = {
      {"[DEGREE]", u'\u00B0'}, {"[MINUTE]", u'\''}, {"[SECOND]", u'"'}};
  for (const auto& [marker, sign] : markers) read.ReplaceSubString(marker, sign);
  read.Strip();
  return read;
}
