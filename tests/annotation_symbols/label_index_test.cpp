// Labels of datum letters, reference numbers and the like.
#include <gtest/gtest.h>

#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLabelIndexToolbox.h"

namespace {

using Toolbox = QORAnnLabelIndexToolbox;
// A type for which no label can be made; it must be answered with an empty text, not with letters
// or digits.
constexpr auto UnknownType = static_cast<QORReferenceType>(3);

TEST(LabelIndex, MakesALabelForEachIndex) {
  const struct {
    // Letters are repeated, not counted up: 27 is AA and 52 is ZZ, then 53 starts again with AAA.
    // Indexes below 1 count as 1.
    int index;
    QORReferenceType type;
    const char* label;
  } cases[] = {{1, RefCapitals, "A"},    {26, RefCapitals, "Z"}, {27, RefCapitals, "AA"},   {52, RefCapitals, "ZZ"},
               {53, RefCapitals, "AAA"}, {-5, RefCapitals, "A"}, {3, RefSmallLetters, "c"}, {12, RefNumbers, "12"},
               {0, RefNumbers, "1"},     {1, UnknownType, ""}};
  for (const auto& [index, type, label] : cases) EXPECT_EQ(Toolbox::IndexToLabel(index, type), label) << index;
}

TEST(LabelIndex, ReadsLabelsAndCountsOthersAsTheFirst) {
  const struct {
    const char16_t* label;
    QORReferenceType type;
    // Blanks around a label, its case and full-width letters do not matter, but AB is invalid
    // because its letters differ. An invalid label still gives index 1, as A and a blank label do,
    // so IsValidLabel is needed to tell them apart.
    bool isValid;
    int index;
  } cases[] = {
      {u" C ", RefCapitals, true, 3},    {u"aa", RefCapitals, true, 27}, {u"aA", RefSmallLetters, true, 27},
      {u"\uFF22", RefCapitals, true, 2}, {u"AB", RefCapitals, false, 1}, {u"1", RefCapitals, false, 1},
      {u"  ", RefCapitals, true, 1},     {u"12", RefNumbers, true, 12},  {u"0", RefNumbers, false, 1},
      {u"-4", RefNumbers, false, 1},     {u"abc", RefNumbers, false, 1}, {u"99999999999", RefNumbers, false, 1},
      {u" ", UnknownType, true, 1},      {u"A", UnknownType, false, 1}};
  for (const auto& [label, type, isValid, index] : cases) {
    const QORUnicodeString text = label;
    EXPECT_EQ(Toolbox::IsValidLabel(text, type), isValid) << text.ConvertToChar();
    EXPECT_EQ(Toolbox::LabelToIndex(text, type), index) << text.ConvertToChar();
  }
}

}  // namespace
