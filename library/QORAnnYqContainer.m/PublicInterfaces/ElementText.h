#pragma once

#include <algorithm>
#include <string_view>

// The part of a UTF-8 text that a record of the legacy standard, or one segment of a legacy text, has room for: without
// half a character at its end.
inline std::string_view GetElementText(std::string_view bytes, std::size_t maxBytes = 132) {
  std::size_t end = std::min(bytes.size(), maxBytes);
  while (end > 0 && end < bytes.size() && (bytes[end] & 0xC0) == 0x80) --end;
  return bytes.substr(0, end);
}
