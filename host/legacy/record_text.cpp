/*
 * Squeezes a text into a fixed field without its blanks, then reads the field back and keeps the
 * whole text beside it if the two differ.
 */
#include "host/legacy/record_text.h"

#include <algorithm>
#include <cstring>

#include "host/legacy/parameters.h"

void SetLegacyText(const QORUnicodeString& text, std::span<char> field, QORString& whole) {
  std::string letters = text.ToLatin1();
  std::erase(letters, ' ');
  std::ranges::copy(LegacyName(letters.c_str(), static_cast<int>(field.size())), field.begin());
  // Has to be empty before the field is read back, or GetLegacyText would return the former text.
  whole.clear();
  // "A B" comes back as "AB", so it is kept whole.
  if (!(GetLegacyText(field, whole) == text)) whole = text.ConvertToChar();
}

QORUnicodeString GetLegacyText(std::span<const char> field, const QORString& whole) {
  if (!whole.empty()) return whole;
  QORUnicodeString text = std::string(field.data(), strnlen(field.data(), field.size()));
  text.Strip();
  return text;
}
