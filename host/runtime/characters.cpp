#include "host/runtime/characters.h"

#include <algorithm>

namespace {

struct Range {
  char32_t first, last;
};

constexpr Range Accents[] = {
    {0x300, 0x36F},   {0x483, 0x489},      // on Latin, Greek and Cyrillic letters
    {0x591, 0x5BD},   {0x610, 0x61A},      // vowels on Hebrew and Arabic ones
    {0x64B, 0x65F},   {0x670, 0x670},      //
    {0x1AB0, 0x1AFF}, {0x1DC0, 0x1DFF},    //
    {0x200B, 0x200F}, {0x202A, 0x202E},    // joiners, and directions of writing
    {0x2060, 0x2064}, {0x20D0, 0x20F0},    //
    {0x302A, 0x302D}, {0x3099, 0x309A},    // on Japanese ones
    {0xFE00, 0xFE0F}, {0xFE20, 0xFE2F},    // variants
    {0xFEFF, 0xFEFF}, {0xE0100, 0xE01EF},  //
};

constexpr Range Squares[] = {
    {0x1100, 0x115F}, {0x2E80, 0x303E},   {0x3041, 0xA4CF},   {0xAC00, 0xD7A3},
    {0xF900, 0xFAFF}, {0xFE30, 0xFE4F},   {0xFF01, 0xFF60},    // also Latin ones of this width
    {0xFFE0, 0xFFE6}, {0x1F300, 0x1FAFF}, {0x20000, 0x3FFFD},  // pictures, and rare ones
};

template <std::size_t count>
bool IsIn(const Range (&ranges)[count], char32_t character) {
  return std::ranges::any_of(
      ranges, [character](const Range& range) { return character >= range.first && character <= range.last; });
}

}  // namespace

char32_t QORReadCharacter(std::u16string_view units, std::size_t& place) {
  const char32_t unit = units[place++];
  if (unit < 0xD800 || unit >= 0xE000) return unit;
  if (unit >= 0xDC00 || place == units.size() || units[place] < 0xDC00 || units[place] >= 0xE000) return 0xFFFD;
  return 0x10000 + ((unit - 0xD800) << 10) + (units[place++] - 0xDC00);
}

bool QORIsAccent(char32_t character) { return character >= Accents[0].first && IsIn(Accents, character); }
bool QORIsSquare(char32_t character) { return character >= Squares[0].first && IsIn(Squares, character); }
