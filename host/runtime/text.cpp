#include "host/runtime/text.h"

#include <locale.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <vector>

#include "host/runtime/characters.h"

namespace {

// Characters of Windows-1252 from 0x80 to 0x9F; the five bytes without a character keep their number.
constexpr char16_t Windows1252[32] = {0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                      0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8D,   0x017D, 0x8F,
                                      0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                      0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178};

char16_t FromWindows1252(unsigned char byte) { return byte >= 0x80 && byte < 0xA0 ? Windows1252[byte - 0x80] : byte; }

void AppendCodePoint(std::u16string& out, char32_t point) {
  if (point < 0x10000) {
    out += static_cast<char16_t>(point);
  } else {
    out += static_cast<char16_t>(0xD800 + ((point - 0x10000) >> 10));
    out += static_cast<char16_t>(0xDC00 + ((point - 0x10000) & 0x3FF));
  }
}

enum class Decoded { Good, CutAtEnd, Bad };

// Appends the characters of the longest valid beginning and tells why it stopped.
Decoded DecodeUTF8(std::string_view bytes, std::u16string& out) {
  constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  for (std::size_t i = 0; i < bytes.size();) {
    const auto lead = static_cast<unsigned char>(bytes[i]);
    const int more = lead < 0x80 ? 0 : lead >> 5 == 6 ? 1 : lead >> 4 == 14 ? 2 : lead >> 3 == 30 ? 3 : -1;
    if (more < 0) return Decoded::Bad;
    char32_t point = more == 0 ? lead : lead & (0x3F >> more);
    for (int k = 1; k <= more; ++k) {
      if (i + k >= bytes.size()) return Decoded::CutAtEnd;
      const auto next = static_cast<unsigned char>(bytes[i + k]);
      if (next >> 6 != 2) return Decoded::Bad;
      point = point << 6 | (next & 0x3F);
    }
    if (point < smallest[more] || point > 0x10FFFF || (point >= 0xD800 && point < 0xE000)) return Decoded::Bad;
    AppendCodePoint(out, point);
    i += more + 1;
  }
  return Decoded::Good;
}

// As nearly all names are: each character is one byte in UTF-8.
template <class Units>
bool IsPlain(const Units& text) {
  int bits = 0;  // of all units, which takes less time than to stop at the first one that isn't
  for (const auto unit : text) bits |= unit;
  return !(bits & ~0x7F);
}

std::u16string Decode(std::string_view bytes) {
  if (IsPlain(bytes)) return {bytes.begin(), bytes.end()};
  std::u16string units;
  units.reserve(bytes.size());
  if (DecodeUTF8(bytes, units) == Decoded::Good) return units;
  units.clear();
  for (const char c : bytes) units += FromWindows1252(static_cast<unsigned char>(c));
  return units;
}

int EncodeUTF8(char32_t point, char bytes[4]) {
  if (point < 0x80) {
    bytes[0] = static_cast<char>(point);
    return 1;
  }
  const int count = point < 0x800 ? 2 : point < 0x10000 ? 3 : 4;
  for (int k = count - 1; k > 0; --k, point >>= 6) bytes[k] = static_cast<char>(0x80 | (point & 0x3F));
  bytes[0] = static_cast<char>((0xF00 >> count) | point);
  return count;
}

// Lower case for Latin, Greek and Cyrillic letters, without the process locale.
char16_t ToLower(char16_t c) {
  if ((c >= 'A' && c <= 'Z') || (c >= 0xC0 && c <= 0xDE && c != 0xD7)) return c + 32;
  if ((c >= 0x391 && c <= 0x3A9 && c != 0x3A2) || (c >= 0x410 && c <= 0x42F)) return c + 32;
  if (c >= 0x400 && c <= 0x40F) return c + 80;
  if (c >= 0x100 && c <= 0x137 && c != 0x130) return c | 1;
  return c;
}

// True for "text %.3f text": one conversion whose letter is among the given ones, with plain flags, width and
// precision.
bool HoldsOneConversion(const char* format, const char* letters) {
  int conversions = 0;
  for (; *format; ++format) {
    if (*format != '%') continue;
    if (*++format == '%') continue;
    format += std::strspn(format, "-+ #0123456789.");
    if (!*format || !std::strchr(letters, *format)) return false;
    ++conversions;
  }
  return conversions == 1;
}

class PlainNumbers {  // the "C" locale for this thread, while the object lives
 public:
  PlainNumbers() : former_(uselocale(Plain())) {}
  ~PlainNumbers() { uselocale(former_); }
  PlainNumbers(const PlainNumbers&) = delete;
  PlainNumbers& operator=(const PlainNumbers&) = delete;

 private:
  static locale_t Plain() {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return plain;
  }
  locale_t former_;
};

template <class Number>
std::string Print(const char* format, Number value) {
  const PlainNumbers plain;
  const int length = std::snprintf(nullptr, 0, format, value);
  std::string text(std::max(length, 0), '\0');
  std::snprintf(text.data(), text.size() + 1, format, value);
  return text;
}

// The beginning of the text as plain characters for from_chars: without blanks and "+", with a point for a comma.
std::string NumberCharacters(std::u16string_view units) {
  std::string characters;
  for (const char16_t c : units) {
    if (characters.empty() && (c == ' ' || c == '\t')) continue;
    if (c >= 0x80) break;
    characters += c == ',' ? '.' : static_cast<char>(c);
  }
  if (characters.starts_with('+')) characters.erase(0, 1);
  const std::size_t first = characters.find_first_not_of("-.");
  if (first == std::string::npos || first > 2 || characters[first] < '0' || characters[first] > '9') return {};
  return characters;
}

template <class Number>
int ReadNumber(std::u16string_view units, Number& value) {
  const std::string characters = NumberCharacters(units);
  Number read{};
  const auto [end, error] = std::from_chars(characters.data(), characters.data() + characters.size(), read);
  if (error != std::errc()) return 0;
  value = read;
  return 1;
}

}  // namespace

QORUnicodeString::QORUnicodeString(const char* text) : units_(text ? Decode(text) : std::u16string()) {}
QORUnicodeString::QORUnicodeString(const std::string& text) : units_(Decode(text)) {}
QORUnicodeString::QORUnicodeString(const char16_t* text) : units_(text ? text : u"") {}
QORUnicodeString::QORUnicodeString(const char16_t* text, int count)
    : units_(text ? text : u"", text ? std::max(count, 0) : 0) {}
QORUnicodeString::QORUnicodeString(char16_t character) : units_(1, character) {}

char16_t QORUnicodeString::operator[](int i) const { return i < 0 || i >= GetLength() ? u'\0' : units_[i]; }

QORUnicodeString& QORUnicodeString::operator+=(const QORUnicodeString& other) {
  units_ += other.units_;
  return *this;
}

int QORUnicodeString::Compare(const QORUnicodeString& other) const {
  if (units_ == other.units_) return 2;
  const auto sameLetter = [](char16_t a, char16_t b) { return ToLower(a) == ToLower(b); };
  return std::equal(units_.begin(), units_.end(), other.units_.begin(), other.units_.end(), sameLetter);
}

int QORUnicodeString::SearchSubString(const QORUnicodeString& part, int from, int backward) const {
  from = std::max(from, 0);
  std::size_t found = std::u16string::npos;
  if (!backward)
    found = units_.find(part.units_, from);
  else if (const int latest = GetLength() - from - part.GetLength(); latest >= 0)
    found = units_.rfind(part.units_, latest);
  return found == std::u16string::npos ? -1 : static_cast<int>(found);
}

QORUnicodeString QORUnicodeString::GetSubString(int start, int length) const {
  QORUnicodeString part;
  if (start < 0) {
    if (length >= 0) length = std::max(length + start, 0);
    start = 0;
  }
  if (start < GetLength()) part.units_ = units_.substr(start, length < 0 ? std::u16string::npos : length);
  return part;
}

void QORUnicodeString::Insert(int position, const QORUnicodeString& text) {
  units_.insert(std::clamp(position, 0, GetLength()), std::u16string(text.units_));
}

int QORUnicodeString::ReplaceSubString(const QORUnicodeString& old, const QORUnicodeString& by) {
  const std::size_t found = old.units_.empty() ? std::u16string::npos : units_.find(old.units_);
  if (found == std::u16string::npos) return 1;
  units_.replace(found, old.units_.size(), std::u16string(by.units_));
  return 0;
}

void QORUnicodeString::Strip() {
  const std::size_t first = units_.find_first_not_of(u' ');
  if (first == std::u16string::npos)
    units_.clear();
  else
    units_ = units_.substr(first, units_.find_last_not_of(u' ') - first + 1);
}

void QORUnicodeString::PadRight(int length) {
  if (length > GetLength()) units_.resize(length, u' ');
}

QORUnicodeString QORUnicodeString::FromNum(double value, const char* format) { return QORNumText(format, value); }

QORUnicodeString QORUnicodeString::FromNum(int value, const char* format) {
  return HoldsOneConversion(format, "dixXuo") ? Print(format, value) : std::string();
}

int QORUnicodeString::ConvertToNum(double& value) const { return ReadNumber(units_, value); }
int QORUnicodeString::ConvertToNum(int& value) const { return ReadNumber(units_, value); }

const char* QORUnicodeString::ConvertToChar() const {
  if (IsPlain(units_)) {
    utf8_.assign(units_.begin(), units_.end());
    return utf8_.c_str();
  }
  utf8_.clear();
  char bytes[4];
  for (std::size_t i = 0; i < units_.size();) {
    const int count = EncodeUTF8(QORReadCharacter(units_, i), bytes);
    utf8_.append(bytes, count);
  }
  return utf8_.c_str();
}

std::string QORUnicodeString::ToLatin1() const {
  std::string bytes;
  for (std::size_t i = 0; i < units_.size();) {
    const char32_t point = QORReadCharacter(units_, i);
    if (point < 0x80 || (point >= 0xA0 && point < 0x100)) {
      bytes += static_cast<char>(point);
      continue;
    }
    const auto found = std::find(std::begin(Windows1252), std::end(Windows1252), point);
    bytes += found == std::end(Windows1252) ? '?' : static_cast<char>(0x80 + (found - std::begin(Windows1252)));
  }
  return bytes;
}

char16_t* QORUnicodeString::ConvertToWideChar() const {
  char16_t* copy = new char16_t[units_.size() + 1];
  std::copy_n(units_.c_str(), units_.size() + 1, copy);
  return copy;
}

int QORUnicodeString::ConvertToUTF8(char* buffer, int* length) const {
  const int room = buffer && length ? *length : 0;
  if (room >= GetLength() && room && IsPlain(units_)) {
    std::ranges::copy(units_, buffer);
    *length = GetLength();
    return 0;
  }
  int written = 0;
  int needed = 0;
  char bytes[4];
  for (std::size_t i = 0; i < units_.size();) {
    const int count = EncodeUTF8(QORReadCharacter(units_, i), bytes);
    if (written == needed && written + count <= room) {
      std::copy_n(bytes, count, buffer + written);
      written += count;
    }
    needed += count;
  }
  if (length) *length = needed;
  return written != needed || !buffer;
}

void QORUnicodeString::BuildFromUTF8(const char* bytes, int count) {
  const std::string_view text(bytes ? bytes : "", bytes ? std::max(count, 0) : 0);
  units_.clear();
  if (IsPlain(text))
    units_.assign(text.begin(), text.end());
  else if (DecodeUTF8(text, units_) == Decoded::Bad)
    units_ = Decode(text);
}

QORString QORNumText(const char* format, double value) {
  return HoldsOneConversion(format, "fFeEgG") ? Print(format, value) : std::string();
}

QORUnicodeString QORToken::GetNextToken(const char* separators) {
  const auto separates = [separators](char16_t c) { return c < 0x80 && c && std::strchr(separators, c); };
  while (position_ < text_.GetLength() && separates(text_[position_])) ++position_;
  const int start = position_;
  while (position_ < text_.GetLength() && !separates(text_[position_])) ++position_;
  return text_.GetSubString(start, position_ - start);
}

void QORSplitPath(const QORUnicodeString& path, QORUnicodeString& directory, QORUnicodeString& file) {
  const QORUnicodeString whole = path;
  const int cut = std::max(whole.SearchSubString("/", 0, 1), whole.SearchSubString("\\", 0, 1));
  directory = whole.GetSubString(0, std::max(cut, 0));
  file = whole.GetSubString(cut + 1);
}
