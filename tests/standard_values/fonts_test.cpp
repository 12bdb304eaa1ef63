/*
 * Looks fonts up in one shared list and measures text with them. A name leads to an index, a type,
 * a style and a family, and the index is what QORMeasureText takes, followed by the text, its
 * height, the width ratio and the spacing. At height 1 a result is therefore the width in parts of
 * the height. The tests read the list through a const reference and don't change it, so they may
 * run in any order.
 */
#include "host/standard/fonts.h"

#include <gtest/gtest.h>

#include <utility>

namespace {

const QORDrwFontList& Fonts() { return *QORDrwFontList::sGetDrwFontList(); }

TEST(Fonts, AreFoundByFullAndShortName) {
  const struct {
    const char* name;
    int index, type, style;
    const char* family;
  } cases[] = {
      {"SSS1.font", 0, 0, 0, "SSS1"}, {"SSS1", 0, 0, 0, "SSS1"},         {"KWISO1.otf", 4, 1, 0, "KW ISO 1 (OpenType)"},
      {"Monos", 5, 2, 0, "Monos"},    {"Qor Sans", 6, 1, 0, "Qor Sans"}, {"Qor Sans Bold Italic", 9, 1, 3, "Qor Sans"},
      {"Unknown", -1, 0, 0, ""},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.name);
    EXPECT_EQ(expected.index, Fonts().Index(expected.name));
    EXPECT_EQ(expected.type, Fonts().Type(expected.name));
    EXPECT_EQ(expected.style, Fonts().Style(expected.name));
    EXPECT_TRUE(Fonts().ShortName(expected.name) == expected.family);
    QORUnicodeString name, family;
    int type;
    // Only a name that was found has an index to ask with. The name that comes back must lead to
    // the same index, so index 0 may return its full or its short name.
    if (expected.index >= 0) {
      EXPECT_EQ(S_OK, QORFont::sGetFontGeneralInformation(expected.index, name, type, family));
      EXPECT_EQ(expected.index, Fonts().Index(name));
    }
  }
}

TEST(Fonts, OfferTheStylesOfTheirFamily) {
  const struct {
    const char* family;
    int style;
    const char* name;
    int styleFound;
  } cases[] = {{"Qor Sans", 2, "Qor Sans Bold", 2}, {"SSS1", 3, "SSS1.font", 0}, {"Unknown", 1, "", 1}};
  for (const auto& expected : cases) {
    // The call gets the wanted style and overwrites it with the one found: SSS1 asked for 3
    // answers 0. An unknown family gives an empty name and leaves the 1 as it was.
    int style = expected.style;
    EXPECT_TRUE(Fonts().GetFontNameBI(expected.family, style) == expected.name) << expected.family;
    EXPECT_EQ(expected.styleFound, style) << expected.family;
  }
}

TEST(Fonts, MeasureTheSameTextTheSameEverywhere) {
  // Height 2: the characters times the ratio, and the spacing between them.
  EXPECT_DOUBLE_EQ(2 * (0.9 + 0.3 + 0.4 + 0.6 + 0.7), QORMeasureText(0, "M.t1A", 2.0, 1.0, 0.0));
  // The ratio narrows the letters but not the spacing: three letters of 0.6 * 0.5 make 0.9, two
  // gaps of 0.1 make 0.2, and height 2 turns 1.1 into 2.2.
  EXPECT_DOUBLE_EQ(2 * (0.6 * 0.5 * 3 + 0.1 * 2), QORMeasureText(5, "iMi", 2.0, 0.5, 0.1));
  // Two UTF-16 units form this one character, so no spacing is due. Counted as two, it would gain
  // a gap of 0.2 at least.
  EXPECT_DOUBLE_EQ(2 * 1, QORMeasureText(0, u"\U0001F600", 2.0, 1.0, 0.2));
  EXPECT_EQ(0.0, QORMeasureText(0, "", 2.0, 1.0, 0.2));
}

// In less room they would be printed on top of each other.
TEST(Fonts, GiveJapaneseLettersASquare) {
  for (const int font : {0, 1})  // also where all others are of one width
    for (const char16_t* letter : {u"面", u"取", u"り", u"カ", u"、", u"\U00020BB7"})
      EXPECT_EQ(QORMeasureText(font, letter, 1, 1, 0), 1) << QORUnicodeString(letter).ConvertToChar();
}

// "850℃" and "№5" are misread when the sign covers a figure.
TEST(Fonts, GiveWideLettersAndSignsMoreRoomThanFigures) {
  // The bound follows the figure's own width, so it holds if the font's figures are given another
  // width.
  const double figure = QORMeasureText(0, "8", 1, 1, 0);
  for (const char16_t* wide : {u"℃", u"№", u"½", u"‰", u"Ⅷ", u"—", u"Щ", u"①", u"→", u"▽"})
    EXPECT_GT(QORMeasureText(0, wide, 1, 1, 0), 1.4 * figure) << QORUnicodeString(wide).ConvertToChar();
}

// A square as high as the figures beside it, as in "48□20", is wider than these.
TEST(Fonts, GiveSquaresRoomForTheirSides) {
  for (const char16_t* square : {u"□", u"■", u"☐"})
    EXPECT_GT(QORMeasureText(0, square, 1, 1, 0), 1) << QORUnicodeString(square).ConvertToChar();
}

// An accent stands on its letter, whichever way the two are stored.
TEST(Fonts, GiveAccentsNoRoom) {
  // The spacing of 0.2 exposes an accent counted as a letter: the first parted word has five units
  // but needs two gaps, 0.4, where five letters would take 0.8.
  constexpr std::pair<const char16_t*, const char16_t*> words[] = {{u"e\u0301te\u0301", u"\u00E9t\u00E9"},
                                                                   {u"A\u030A", u"\u00C5"},
                                                                   {u"\u0418\u0306i\u0308", u"\u0419\u00EF"},
                                                                   {u"\u304B\u3099", u"\u304C"}};
  for (const auto& [parted, whole] : words)
    EXPECT_DOUBLE_EQ(QORMeasureText(0, parted, 1, 1, 0.2), QORMeasureText(0, whole, 1, 1, 0.2))
        << QORUnicodeString(whole).ConvertToChar();
}

TEST(Fonts, StandForLegacyLibraries) {
  QORUnicodeString font;
  // The library name is padded with blanks to eight characters, and the lookup has to ignore them.
  EXPECT_EQ(S_OK, QORFontFromLibraryName("DSFT    ", font));
  EXPECT_TRUE(font == "SSS4.font");
  // A failure leaves the caller's string alone, so the font of the previous call is still there.
  EXPECT_EQ(E_FAIL, QORFontFromLibraryName("", font));
  EXPECT_TRUE(font == "SSS4.font");
}

}  // namespace
