// The legacy elements that annotations ask for: what they say, in which font, and where.
#include <gtest/gtest.h>

#include "host/legacy/text.h"
#include "interfaces/annotation.h"
#include "interfaces/legacy.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/LegacySelection.h"
#include "tests/scene.h"

namespace {

constexpr int SymbolFont = 9;
const std::string Diameter = {UnicarToSymbol(0x2300)};

class LegacyFactory : public testing::Test {
 protected:
  // The scene is a member, so it exists before this body runs. GetYqContainer fills whatever
  // interface the receiving variable asks for, here the factory, and gtest makes a new fixture,
  // and so a new scene, for each test.
  LegacyFactory() {
    const auto out = factory.ReceiveAny();
    QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(out.iid, out.object);
  }
  // What is in the list of the annotation's texts, all in the same style.
  QORISpecAttribute_var Pieces(std::initializer_list<const char16_t*> texts) const {
    const QORISpecObject_var feature = scene.Add("DrwSimpleText");
    const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
    style->SetFontName("Qor Sans Bold");
    style->SetCharParameters(5, 4, 0, 0, 0);
    // The pieces get no style here, so their font and size hang on this one. The roughness test
    // takes it away again and then gets no element.
    QORIDrwAnnotationComponent_var(feature)->SetGlobalTextStyle(style);
    const QORISpecAttribute_var pieces = feature->GetAttribute("SubtextList");
    for (const char16_t* text : texts) {
      const QORIDrwSubText_var piece = QORTextFactory::CreateSubText(scene.GetContainer());
      piece->SetText(text);
      // Pieces are added at the end, so the order of the texts is the order of the list; positions
      // count from 1.
      pieces->SetSpecObject(piece);
    }
    return pieces;
  }
  // The segments as "line:font:bytes".
  static std::vector<std::string> Show(QORIYqText* answer) {
    // Takes over the pointer that the factory returned. A test that wants to look at the element
    // itself has to do so first and call Show last.
    const QORIYqText_var held = QORIYqText_var::Adopt(answer);
    std::vector<std::string> shown;
    // No element shows as no segments, so a comparison with expected ones fails instead of
    // crashing.
    if (!held) return shown;
    for (const LegacySegment& segment : GetTrivexEntity(held)->AsText()->Segments())
      shown.push_back(std::to_string(segment.line) + ":" + std::to_string(segment.font) + ":" + segment.bytes);
    return shown;
  }
  using Segments = std::vector<std::string>;

  Scene scene;
  QORIAnnotationFactory_var factory;
};

TEST_F(LegacyFactory, WritesEachPieceOnALineAndSymbolsInTheirFont) {
  QORIYqText* const answer = factory->CreateYqText(10, 20, 0.5, 3, Pieces({u"AB\u2300C", u"MMM", u"\u2300"}), 9, 0);
  ASSERT_TRUE(answer);
  LegacyText* text = GetTrivexEntity(answer)->AsText();
  double x, y, angle;
  text->Position(x, y, angle);
  EXPECT_EQ(std::vector({x, y, angle}), std::vector({10.0, 20.0, 0.5}));
  EXPECT_EQ(text->Segments()[0].height, 5);
  EXPECT_EQ(text->Segments()[0].pitch, 7);
  EXPECT_EQ(Show(answer), (Segments{"1:8:AB", "1:9:" + Diameter, "1:8:C", "2:8:MMM", "3:9:" + Diameter}));
}

TEST_F(LegacyFactory, KeepsAllCharactersOfATextInTheSymbolFont) {
  const QORISpecAttribute_var pieces = Pieces({u"ABC"});
  QORIDrwSubText_var(pieces->GetSpecObject(1))->GetTextStyle()->SetFontName("SSS4.font");
  EXPECT_EQ(Show(factory->CreateYqText(0, 0, 0, 1, pieces, 9, 0)), Segments{"1:9:ABC"});
}

TEST_F(LegacyFactory, GoesOnWithLongTextsAndFillsEmptyTexts) {
  // The first segment ends after the 131 plain letters, and the accented one, which takes two
  // bytes in UTF-8, moves whole to a second segment of the same line.
  QORUnicodeString empty, longText = std::string(131, 'x') + "\u00e9y";
  EXPECT_EQ(Show(factory->CreateYqBalloon(0, 0, 0, empty)), Segments{"1:1: "});
  EXPECT_EQ(empty, " ");
  EXPECT_EQ(Show(factory->CreateYqDatumFeature(0, 0, 0, longText)),
            (Segments{"1:1:" + std::string(131, 'x'), "1:1:\u00e9y"}));
  const QORISpecAttribute_var many = Pieces({u"1"});
  // One piece exists already, so counting from 2 gives 300. The added ones have no text set, yet
  // each of them yields a segment.
  for (int i = 2; i <= 300; ++i) many->SetSpecObject(QORTextFactory::CreateSubText(scene.GetContainer()));
  EXPECT_EQ(Show(factory->CreateYqText(0, 0, 0, 300, many, 9, 0)).size(), 300u);
  EXPECT_FALSE(factory->CreateYqText(0, 0, 0, 0, Pieces({}), 9, 0));
  EXPECT_FALSE(factory->CreateYqText(0, 0, 0, 0, nullptr, 9, 0));
}

TEST_F(LegacyFactory, PutsADiameterSignInFrontOfTheSizeOfADatumTarget) {
  // With a size the sign becomes a first segment in the symbol font. With the flag off, or with
  // nothing to put it in front of, the size stands alone, an empty one as a space.
  for (const auto& [upper, withDiameter, first] :
       {std::tuple("8", 1, std::string("1:9:") + Diameter), {"8", 0, "1:1:8"}, {"", 1, "1:1: "}}) {
    // Made anew for each case, since the factory can change a text that it is given, as the
    // balloon test shows for an empty one.
    QORUnicodeString size = upper, datum = "A1";
    const Segments segments = Show(factory->CreateYqDatumTarget(0, 0, 0, withDiameter, size, datum));
    ASSERT_GE(segments.size(), 2u);
    EXPECT_EQ(segments.front(), first);
    EXPECT_EQ(segments.back(), "2:1:A1");
  }
}

TEST_F(LegacyFactory, LaysOutTextsInAGridWithNumbersInItsSecondColumn) {
  const auto show = [&](int rows, std::initializer_list<const char16_t*> texts) {
    return Show(factory->CreateYqTextGrid(rows, 0, 0, 0, 0, Pieces(texts), 0));
  };
  // Five texts on 2 rows make two columns, and the one left over goes on a line of its own. A text
  // in the second column that is no number becomes 0.
  EXPECT_EQ(show(2, {u"a", u"12.5", u"b", u"none", u"c"}), (Segments{"1:8:a", "1:8:12.5", "2:8:b", "2:8:0", "3:8:c"}));
  // Seven texts on 2 rows make three columns, 7 / 2 = 3, and the one beyond the six places is
  // dropped.
  EXPECT_EQ(show(2, {u"a", u"1", u"b", u"c", u"2", u"d", u"beyond"}),
            (Segments{"1:8:a", "1:8:1", "1:8:b", "2:8:c", "2:8:2", "2:8:d"}));
  EXPECT_EQ(show(3, {u"a", u"1", u"b", u"2", u"c", u"3", u"d"}).back(), "4:8:d");
}

TEST_F(LegacyFactory, StandsTheTextsOfARoughnessSymbolAroundIt) {
  const QORISpecAttribute_var pieces = Pieces({u"a", u"b", u"c", u"d", u"e", u"f"});
  const QORIYqText_var answer = QORIYqText_var::Adopt(factory->CreateYqRoughness(0, 0, 0, 1, 0, 8, pieces, 0));
  ASSERT_TRUE(answer);
  const LegacyText* symbol = GetTrivexEntity(answer)->AsText();
  EXPECT_EQ(symbol->Kind(), LegacyText::TextWithLeader);
  EXPECT_EQ(symbol->Variant(), 17);
  std::string words;
  for (const LegacySegment& segment : symbol->Segments()) words += segment.bytes;
  // A space comes first, d stands before c, and between them is a t that none of the pieces holds:
  // the segment at index 4.
  EXPECT_EQ(words, " abdtcef");
  EXPECT_EQ(symbol->Segments()[4].font, SymbolFont) << "the sign for a perpendicular lay";
  EXPECT_NEAR(symbol->Segments()[1].offset.y, 15, 1e-9);

  QORIDrwAnnotationComponent_var(pieces->GetOwner())->SetGlobalTextStyle(nullptr);
  EXPECT_FALSE(factory->CreateYqRoughness(0, 0, 0, 1, 0, 8, pieces, 0));
}

TEST_F(LegacyFactory, WorksUnderTheStandardOfTheDrawingForAToleranceFrame) {
  QORIAnnotationStandard_var legacy = factory;
  QORIDftStandard_var standard;
  ASSERT_EQ(QORIDftElementWithStandard_var(scene.view)->GetStandard(standard.Receive()), S_OK);
  // Two names in turn, so that one which happened to be set already can't pass the test alone. The
  // name is read after a tolerance frame has been created under it.
  for (const char16_t* name : {u"JIS", u"ISO"}) {
    standard->SetStandardName(name);
    QORTextFactory::CreateGDT(scene.GetContainer());
    EXPECT_EQ(legacy->GetStandardName(), name);
  }
}

TEST_F(LegacyFactory, SplitsTextsAtSymbolsAndLettersThatCanBeSome) {
  int count, lengths[256], kinds[256];
  const auto split = [&](const QORUnicodeString& text) {
    factory->SplitTextAtSymbols(text, &count, lengths, kinds);
    std::string shown;
    for (int i = 0; i < count; ++i) shown += std::to_string(lengths[i]) + (kinds[i] ? "s" : "t");
    return shown;
  };
  EXPECT_EQ(split(""), "");
  EXPECT_EQ(split(u"ab\u2300"), "2t1s");
  EXPECT_EQ(split(u"\u2300ab"), "1s2t");
  EXPECT_EQ(split("MMM"), "1s1s1s");
  // 300 letters would make 300 parts; the split stops at 256, the size of the arrays that it
  // writes to.
  split(std::string(300, 'M'));
  EXPECT_EQ(count, 256);
}

TEST(LegacySelectionCode, NamesTheKindOfElement) {
  constexpr int Flagged = 1;
  // A part that the kind has lengthens the code, as 4 with 1 gives 41; an unknown part, part 0 or
  // the flag leaves the bare kind.
  EXPECT_EQ(DecodeAnndSelection(LegacySelection(2, 3, 0)), 202);
  EXPECT_EQ(DecodeAnndSelection(LegacySelection(4, 1, 0)), 41);
  EXPECT_EQ(DecodeAnndSelection(LegacySelection(3, 3, 0)), 3) << "a part that this kind hasn't";
  EXPECT_EQ(DecodeAnndSelection(LegacySelection(5, 0, 0)), 5);
  EXPECT_EQ(DecodeAnndSelection(LegacySelection(2, 3, Flagged)), 2);
}

}  // namespace
