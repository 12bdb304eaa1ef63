#pragma once

#include <algorithm>
#include <string_view>

#include "host/runtime/text.h"

// The text as legacy elements and their standard store it: UTF-8 of limited length, without half a character at the
// end. Valid until the text changes.
inline std::string_view GetElementText(const QORUnicodeString& text, std::size_t maxBytes = 132) {
  const std::string_view bytes = text.ConvertToChar();
  std::size_t end = std::min(bytes.size(), maxBytes);
  while (end > 0 && end < bytes.size() && (bytes[end] & 0xC0) == 0x80) --end;
  return bytes.substr(0, end);
}
