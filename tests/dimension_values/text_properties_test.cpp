// The text properties of a dimension: those of its main value, written to both.
#include <gtest/gtest.h>

#include "host/standard/fonts.h"
#include "interfaces/text.h"
#include "tests/dimension_model/scene.h"

namespace {

// Checks the text properties interface of a dimension against the dress-up of its main and dual
// values. The fixture makes a distance dimension and takes that interface from it; the constructor
// body runs after these members are set, so it can switch on the dual value for every test.
// Setters are called through the interface, and getters, or the value components themselves, show
// what was kept.
struct DimensionTextTest : testing::Test {
  DimensionTextTest() { made.dimension->GetValue()->SetDualValueDisplay(1); }
  const DimensionScene scene;
  const Dimension made = scene.Make(DrwDimDistance);
  const QORIDrwTextProperties_var text = made.dimension;
};

TEST_F(DimensionTextTest, TellsThatTheValuesDiffer) {
  // Sizes 5 and 3.5 differ, so the getter answers the main one with S_DEFAULTED. After 7 has been
  // set for both, the same call answers S_OK.
  made.dimension->GetValue()->GetMainValueComponent()->GetDressUp()->SetSize(5);
  made.dimension->GetValue()->GetDualValueComponent()->GetDressUp()->SetSize(3.5);
  double size;
  EXPECT_EQ(text->GetFontSize(size), S_DEFAULTED);
  EXPECT_EQ(size, 5);
  EXPECT_EQ(text->SetFontSize(0.1), E_INVALIDARG);
  EXPECT_EQ(text->SetFontSize(7), S_OK);
  EXPECT_EQ(text->GetFontSize(size), S_OK);
  EXPECT_EQ(size, 7);

  double ratio, spacing;
  text->SetFontRatio(-1);
  text->SetCharacterSpacing(-2);
  text->GetFontRatio(ratio);
  text->GetCharacterSpacing(spacing);
  EXPECT_EQ(ratio, 1);
  EXPECT_EQ(spacing, 0.2);
}

TEST_F(DimensionTextTest, AFontBringsItsStyle) {
  unsigned char bold, italic;
  QORUnicodeString name;
  // The style is split off the name: "Qor Sans Bold" is kept as the family "Qor Sans" with bold
  // set to 1.
  EXPECT_EQ(text->SetFontName("Qor Sans Bold"), S_OK);
  EXPECT_EQ(text->GetFontName(name), S_OK);
  EXPECT_EQ(name, "Qor Sans");
  text->GetBold(bold);
  text->GetItalic(italic);
  EXPECT_EQ(bold, 1);
  EXPECT_EQ(italic, 0);
  text->SetBold(0);
  EXPECT_EQ(made.dimension->GetValue()->GetDualValueComponent()->GetDressUp()->GetFontName(), "Qor Sans");
}

TEST_F(DimensionTextTest, HasOneLineThroughItsCharacters) {
  unsigned char is;
  text->SetOverline(1);
  // Switching a line off must not touch the other one; only switching it on replaces the other.
  EXPECT_EQ(text->SetUnderline(0), S_OK);
  text->GetOverline(is);
  EXPECT_EQ(is, 1) << "the line under it was off already";
  text->SetUnderline(1);
  text->GetOverline(is);
  EXPECT_EQ(is, 0);
}

TEST_F(DimensionTextTest, TakesTheFramesThatDimensionsHave) {
  int count;
  QORDrwFrameType* types;
  EXPECT_EQ(text->GetSupportedFrameTypes(count, nullptr), E_INVALIDARG);
  // The list is filled in spite of S_NOTAPPLIED. The caller owns the array and has to free it with
  // delete[].
  ASSERT_EQ(text->GetSupportedFrameTypes(count, &types), S_NOTAPPLIED);
  for (int i = 0; i < count; ++i) {
    QORDrwFrameType type;
    EXPECT_EQ(text->SetFrameType(types[i]), S_OK);
    EXPECT_EQ(text->GetFrameType(type), S_OK);
    EXPECT_EQ(type, types[i]);
  }
  delete[] types;
  EXPECT_EQ(text->SetFrameType(FrameSquare), E_FAIL);
  QORUnicodeString name;
  EXPECT_EQ(text->SetFrameName("Variable_Oblong"), S_OK);
  EXPECT_EQ(text->GetFrameName(name), S_OK);
  EXPECT_EQ(name, "Variable_Oblong");
  EXPECT_EQ(text->SetFrameName("Variable_Square"), E_INVALIDARG);
}

TEST_F(DimensionTextTest, ShowsItsPrefixAsSymbol) {
  QORDrwSymbol symbol;
  QORUnicodeString tag;
  EXPECT_EQ(text->SetSymbol(DrwSymbolDiameter), S_OK);
  EXPECT_EQ(text->GetSymbol(tag), S_OK);
  EXPECT_EQ(tag, "<DIAMETER>");
  EXPECT_EQ(text->SetSymbol(static_cast<QORDrwSymbol>(40)), E_INVALIDARG);
  EXPECT_EQ(text->SetSymbol(QORUnicodeString("no such symbol")), E_FAIL);

  // A string in place of the number leaves no prefix to read as a symbol, so the output is set to
  // DrwNoSymbol. It is emptied again before the next symbol is set.
  made.model->SetStringValue("M8");
  EXPECT_EQ(text->GetSymbol(symbol), S_NOTAPPLIED);
  EXPECT_EQ(symbol, DrwNoSymbol);
  made.model->SetStringValue("");
  EXPECT_EQ(text->SetSymbol(QORUnicodeString("NoSymbol")), S_OK);
  EXPECT_EQ(text->GetSymbol(symbol), S_OK);
  EXPECT_EQ(symbol, DrwNoSymbol);
}

TEST_F(DimensionTextTest, KeepsItsSizeOnPaperWhereThatWasAsked) {
  QORDrwScaleMode mode;
  const QORISpecObject_var feature = made.dimension;
  text->SetScaleMode(ScaledWithView);
  // ScaledWithView isn't written down: the feature has no ScaleMode attribute after it.
  EXPECT_FALSE(feature->GetAttribute("ScaleMode"));
  text->SetScaleMode(NotScaled);
  text->GetScaleMode(mode);
  EXPECT_EQ(mode, NotScaled);
}

}  // namespace
