// Texts. Wide text is UTF-16; 8-bit text that comes in is read as UTF-8 where it is valid UTF-8, else as Windows-1252,
// and goes out as UTF-8. Numbers in texts never follow the process locale: a point is written, a point or a comma is
// read.
#pragma once

#include <cstring>
#include <string>
#include <string_view>

class QORUnicodeString {
 public:
  QORUnicodeString() = default;
  QORUnicodeString(const char* text);  // null is the empty text
  QORUnicodeString(const std::string& text);
  QORUnicodeString(const char16_t* text);
  QORUnicodeString(const char16_t* text, int count);
  QORUnicodeString(char16_t character);
  QORUnicodeString(const QORUnicodeString& other) : units_(other.units_) {}
  QORUnicodeString(QORUnicodeString&&) = default;
  QORUnicodeString& operator=(const QORUnicodeString& other) {
    units_ = other.units_;
    return *this;
  }
  QORUnicodeString& operator=(QORUnicodeString&&) = default;

  int GetLength() const { return static_cast<int>(units_.size()); }  // in UTF-16 units
  int IsNull() const { return units_.empty(); }                      // 1 = empty
  char16_t operator[](int i) const;                                  // from 0; 0 outside
  std::u16string_view View() const { return units_; }

  friend bool operator==(const QORUnicodeString& a, const QORUnicodeString& b) {  // by bytes, which is faster
    return a.units_.size() == b.units_.size() &&
           !std::memcmp(a.units_.data(), b.units_.data(), a.units_.size() * sizeof(char16_t));
  }
  friend bool operator<(const QORUnicodeString& a, const QORUnicodeString& b) { return a.units_ < b.units_; }
  QORUnicodeString& operator+=(const QORUnicodeString& other);
  friend QORUnicodeString operator+(QORUnicodeString a, const QORUnicodeString& b) { return a += b; }
  void Append(const QORUnicodeString& other) { *this += other; }

  int Compare(const QORUnicodeString& other) const;  // 2 equal, 1 equal but for case, 0 different
  // Position of the part, or -1. Forward from `from`; backward the last one that ends at or before the end less `from`.
  int SearchSubString(const QORUnicodeString& part, int from = 0, int backward = 0) const;
  // A length of -1 reaches to the end. Clipped to what is there, never fails.
  QORUnicodeString GetSubString(int start, int length = -1) const;
  void Insert(int position, const QORUnicodeString& text);  // positions outside are moved to the nearest end
  int ReplaceSubString(const QORUnicodeString& old, const QORUnicodeString& by);  // the first one: 0; none found: 1
  void Strip();                                                                   // blanks at both ends
  void PadRight(int length);                                                      // with blanks; longer texts stay

  // The format holds one conversion that fits the value; a format of any other form gives the empty text.
  static QORUnicodeString FromNum(double value, const char* format = "%g");
  static QORUnicodeString FromNum(int value, const char* format = "%d");
  // Numbers read, 0 or 1. Blanks in front and text behind are allowed; a number out of range is none.
  int ConvertToNum(double& value) const;
  int ConvertToNum(int& value) const;

  const char* ConvertToChar() const;    // UTF-8, valid until the text changes
  std::string ToLatin1() const;         // Windows-1252, one byte a character, "?" for what it lacks
  char16_t* ConvertToWideChar() const;  // new[] of the length + 1, released by the caller

  // Writes UTF-8 into the buffer, of which *length bytes may be used, and sets *length to the bytes that the whole text
  // takes. 0 when all was written; 1 when it was cut at a character boundary, or with a null buffer.
  int ConvertToUTF8(char* buffer, int* length) const;
  void BuildFromUTF8(const char* bytes, int count);  // a character cut at the end is dropped

 private:
  std::u16string units_;
  mutable std::string utf8_;  // copies make their own when they are asked
};

template <>
struct std::hash<QORUnicodeString> {
  std::size_t operator()(const QORUnicodeString& text) const noexcept {
    return std::hash<std::u16string_view>()(text.View());
  }
};

using QORString = std::string;  // the "plain string"

// printf for one number, always with a decimal point. The format holds exactly one floating-point conversion.
QORString QORNumText(const char* format, double value);

// Walks over the parts of a text between separator characters; several separators in a row count as one.
class QORToken {
 public:
  explicit QORToken(const QORUnicodeString& text) : text_(text) {}
  QORUnicodeString GetNextToken(const char* separators);  // empty at the end

 private:
  QORUnicodeString text_;
  int position_ = 0;
};

// Splits at the last "/" or "\"; the directory comes without it and is empty when the path has none.
void QORSplitPath(const QORUnicodeString& path, QORUnicodeString& directory, QORUnicodeString& file);
constexpr const char* QORPathSeparator = "/";
