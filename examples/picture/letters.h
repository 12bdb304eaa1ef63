// The letters of a text as a picture has them, each in its place.
#pragma once

#include <algorithm>
#include <cmath>
#include <span>
#include <string>
#include <string_view>

#include "host/runtime/characters.h"

// Which way a text goes on behind a character. Signs go where those around them go.
enum class Reading { Rightwards, Leftwards, Number, AsOthers };

inline Reading GetReading(char32_t character) {
  const auto isIn = [character](char32_t first, char32_t last) { return character >= first && character <= last; };
  if (isIn('0', '9') || isIn(0x660, 0x669) || isIn(0x6F0, 0x6F9) || character == '%') return Reading::Number;
  if (isIn(0x590, 0x8FF) || isIn(0xFB1D, 0xFDFF) || isIn(0xFE70, 0xFEFC)) return Reading::Leftwards;
  const bool isSign = character < 0xC0 || character == 0xD7 || character == 0xF7 || isIn(0x2000, 0x2BFF);
  return isIn('A', 'Z') || isIn('a', 'z') || !isSign ? Reading::Rightwards : Reading::AsOthers;
}

// Arabic letters look otherwise beside each other: who shows the picture joins them.
inline bool IsJoined(char32_t character) {
  constexpr char32_t firstArabic = 0x600, lastHebrewForm = 0xFB4F;
  const bool isHebrew = character < firstArabic || (character >= 0xFB1D && character <= lastHebrewForm);
  return GetReading(character) == Reading::Leftwards && !isHebrew;
}

// A character with its accents, or a word whose letters are joined, as the picture's font has it.
struct Letter {
  std::string characters;            // by their numbers
  double size = 1 / 0.73, down = 0;  // of the font, and from the base line, in heights of a capital
  Reading reading = Reading::AsOthers;
  bool isSpace = false;
  double middle = 0, width = 0;  // along the text
};

// The one that begins at a place, which moves behind it. XML can't say all that a text may hold.
inline Letter ReadLetter(std::u16string_view text, std::size_t& place) {
  Letter letter;
  bool isJoined = false;
  for (std::size_t start = place, next = place; next < text.size(); place = next) {
    const char32_t character = QORReadCharacter(text, next);
    if (place > start && !QORIsAccent(character) && !(isJoined && IsJoined(character))) break;
    if (place == start) {
      letter.reading = GetReading(character);
      letter.isSpace = character == U' ';
      isJoined = IsJoined(character);
    }
    if (QORIsSquare(character)) letter.size = 1, letter.down = -0.12;  // as high as its room, and in the middle of it
    const bool isInXml = character >= ' ' && character != 0xFFFE && character != 0xFFFF;
    letter.characters += "&#" + std::to_string(isInXml ? character : U' ') + ";";
  }
  return letter;
}

// The last one comes first, and brackets open to the other side.
inline void TurnRound(std::span<Letter> letters) {
  constexpr std::string_view brackets[] = {"&#40;", "&#41;", "&#60;", "&#62;", "&#91;", "&#93;", "&#123;", "&#125;"};
  double left = HUGE_VAL, right = -HUGE_VAL;
  for (const Letter& letter : letters) {
    left = std::min(left, letter.middle - letter.width / 2);
    right = std::max(right, letter.middle + letter.width / 2);
  }
  for (Letter& letter : letters) {
    letter.middle = left + right - letter.middle;
    const auto bracket = std::ranges::find(brackets, letter.characters);
    if (bracket != std::end(brackets)) letter.characters = brackets[(bracket - brackets) ^ 1];
  }
}

// Hebrew and Arabic words stand as they are read, and so does all of a text that begins with one. Among them, numbers
// and other words keep their direction.
inline void PutInOrder(std::span<Letter> letters) {
  const auto findEnd = [letters](std::size_t start, auto isBehind) {
    std::size_t end = start + 1;
    for (std::size_t i = end; i < letters.size() && !isBehind(letters[i]); ++i)
      if (letters[i].reading != Reading::AsOthers) end = i + 1;
    return end;
  };
  const auto isWord = [](Reading reading) { return reading == Reading::Leftwards || reading == Reading::Rightwards; };
  const auto first = std::ranges::find_if(letters, isWord, &Letter::reading);
  const bool isAllLeftwards = first != letters.end() && first->reading == Reading::Leftwards;
  const auto isOther = [](const Letter& letter) { return letter.reading == Reading::Rightwards; };
  for (std::size_t i = 0; i < letters.size();) {
    if (!isAllLeftwards && letters[i].reading != Reading::Leftwards) {
      ++i;
      continue;
    }
    const std::size_t end = isAllLeftwards ? letters.size() : findEnd(i, isOther);
    TurnRound(letters.subspan(i, end - i));
    while (i < end) {
      const Reading reading = letters[i].reading;
      std::size_t next = i + 1;
      if (reading == Reading::Rightwards || reading == Reading::Number) {
        next = std::min(end, findEnd(i, [reading](const Letter& letter) {
                          return letter.reading == Reading::Leftwards || (reading == Reading::Number && letter.isSpace);
                        }));
        TurnRound(letters.subspan(i, next - i));
      }
      i = next;
    }
  }
}
