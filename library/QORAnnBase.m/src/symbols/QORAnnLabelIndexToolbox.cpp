/*
 * Converts between indices that start at 1 and labels made of a number or of one repeated letter.
 * After Z comes AA, then BB, so the length counts the passes through the alphabet.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLabelIndexToolbox.h"

#include <algorithm>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

constexpr int AlphabetSize = 26;

bool IsLetterType(QORReferenceType type) { return type == RefCapitals || type == RefSmallLetters; }

}  // namespace

int QORAnnLabelIndexToolbox::GetAlphabetIndex(char16_t character) {
  // ASCII and full-width letters of either case all map to 0 to 25.
  for (const char16_t first : {u'A', u'a', u'\uFF21', u'\uFF41'})
    if (character >= first && character < first + AlphabetSize) return character - first;
  return -1;
}

QORUnicodeString QORAnnLabelIndexToolbox::IndexToLabel(int index, QORReferenceType type) {
  index = std::max(index, 1);
  if (type == RefNumbers) return QORUnicodeString::FromNum(index);
  if (!IsLetterType(type)) {
    AnnReport("unknown enum");
    return "";
  }
  const char first = type == RefCapitals ? 'A' : 'a';
  // Index 28 gives 27 / 26 + 1 = 2 letters at offset 27 % 26 = 1, which is "BB".
  return std::string((index - 1) / AlphabetSize + 1, static_cast<char>(first + (index - 1) % AlphabetSize));
}

unsigned char QORAnnLabelIndexToolbox::IsValidLabel(QORUnicodeString label, QORReferenceType type) {
  label.Strip();
  if (label.IsNull()) return 1;
  if (type == RefNumbers) {
    int number = 0;
    return label.ConvertToNum(number) && number > 0;
  }
  if (!IsLetterType(type)) {
    AnnReport("unknown enum");
    return 0;
  }
  const int letter = GetAlphabetIndex(label[0]);
  // Positions are compared, not characters, so "aA" passes for both letter types.
  const auto isSameLetter = [letter](char16_t c) { return GetAlphabetIndex(c) == letter; };
  return letter >= 0 && std::all_of(label.View().begin(), label.View().end(), isSameLetter);
}

int QORAnnLabelIndexToolbox::LabelToIndex(QORUnicodeString label, QORReferenceType type) {
  label.Strip();
  if (label.IsNull() || !IsValidLabel(label, type)) return 1;
  if (type == RefNumbers) {
    int number = 1;
    label.ConvertToNum(number);
    return number;
  }
  // The inverse of IndexToLabel: "BB" gives 1 * 26 + 1 + 1 = 28.
  return (label.GetLength() - 1) * AlphabetSize + GetAlphabetIndex(label[0]) + 1;
}
