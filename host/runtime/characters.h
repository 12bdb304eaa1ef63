// The characters that a text consists of. UTF-16 keeps each in one or two units.
#pragma once

#include <cstddef>
#include <string_view>

// The one that begins at a place, which moves behind it. Half a surrogate pair reads as the replacement character.
char32_t QORReadCharacter(std::u16string_view units, std::size_t& place);

// Whether it stands on the letter before it, as an accent does that is a character of its own, or isn't seen at all.
bool QORIsAccent(char32_t character);
// Whether it fills a square, as Japanese, Chinese and Korean letters do.
bool QORIsSquare(char32_t character);
