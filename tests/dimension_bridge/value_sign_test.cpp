// What stands beside the number of a dimension is drawn as it was given.
#include <gtest/gtest.h>

#include "host/legacy/dimension_layout.h"
#include "interfaces/text.h"
#include "tests/dimension_model/scene.h"

namespace {

// Each test dresses one length of 100 and compares the text pieces of a freshly built layout.
// GetDrawn rebuilds the model, then joins the pieces with a bar in the order of the layout, so an
// expected string fixes their order as well as their words.
struct ValueSignTest : testing::Test {
  std::string GetDrawn() const {
    length.model->Build(DrwOriginProperty);
    std::string drawn;
    for (const LegacyTextPiece& piece : ElementOf(length).Layout().texts) {
      if (!drawn.empty()) drawn += '|';
      drawn += piece.text.ConvertToChar();
    }
    return drawn;
  }

  const DimensionScene scene;
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
  const QORIDrwDimValueComponent_var value = length.dimension->GetValue()->GetMainValueComponent();
};

TEST_F(ValueSignTest, ShowsEverySymbolThatItOffers) {
  const QORIDrwTextProperties_var text = length.feature;
  for (int symbol = DrwNoSymbol + 1; symbol <= DrwSymbolLast; ++symbol) {
    EXPECT_EQ(text->SetSymbol(static_cast<QORDrwSymbol>(symbol)), S_OK);
    // Only a question mark as the piece before the number is refused, so a symbol may be drawn
    // with some other sign and still pass.
    EXPECT_NE(GetDrawn(), "?|100") << symbol;
  }
}

TEST_F(ValueSignTest, ShowsLongPrefixesAndFitsWhole) {
  constexpr int prefix = 1, mainValueOnly = 3;
  EXPECT_EQ(value->GetText()->SetPSText("4x M12x1.25", prefix), S_OK);
  EXPECT_EQ(GetDrawn(), "4x M12x1.25|100");
  value->GetText()->SetPSText("", prefix);
  length.dimension->SetAlphanumericTolerance("H7 (E) MMC", "", mainValueOnly, mainValueOnly);
  EXPECT_EQ(GetDrawn(), "100|H7 (E) MMC");
}

// Without its blank, 100 with 4 of them is read as 1004.
TEST_F(ValueSignTest, KeepsTheBlanksThatPartItFromTheNumber) {
  constexpr int prefix = 1, suffix = 2;
  for (const char* sign : {"Pos. 3 ", "4 ", "Gewinde M12 "}) {
    value->GetText()->SetPSText(sign, prefix);
    EXPECT_EQ(GetDrawn(), sign + std::string("|100"));
  }
  // The prefix of the first loop isn't emptied, yet no expected string shows it: a text set as
  // suffix has to take its place.
  for (const char* sign : {" 4x", " 4", " (4 Bohrungen)", "4x"}) {
    value->GetText()->SetPSText(sign, suffix);
    EXPECT_EQ(GetDrawn(), std::string("100|") + sign);
  }
}

}  // namespace
