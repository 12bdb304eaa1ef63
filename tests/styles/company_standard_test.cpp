// What a company sets in its drafting standard stands on the sheet.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/legacy/text_drawing.h"
#include "interfaces/annotation.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"
#include "tests/standard_scene.h"
#include "tests/styles/formats.h"

namespace {

class CompanyStandardTest : public DimensionCreation {
 protected:
  Dimension MeasureBar() const {
    return scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {25, 0})}, {10, 20});
  }
  std::string ShowTolerance(const char* format, const char* numbers = "NUM.DIMM") const {
    const Dimension bar = MeasureBar();
    bar.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
    const QORIDrwDimValueComponent_var value = bar.dimension->GetValue()->GetMainValueComponent();
    value->GetFormat(1)->SetFormatName(numbers);
    value->GetTolerance()->SetToleranceName(format);
    bar.model->Build(DrwOriginProperty);
    return ReadTexts(bar.model);
  }
};

TEST_F(CompanyStandardTest, ArrowsOfDimensionsOpenAsWideAsItWants) {
  ASSERT_EQ(ImportStandard(scene,
                           "ParentStandard,ISO\nSYMBArrowAngle,60\nSYMBClosedArrowAngle,45\n"
                           "SYMBFilledArrowAngle,20\n"),
            S_OK);
  const Dimension bar = MeasureBar();
  enum Arrow { Simple = 1, Closed, Filled };
  for (const auto& [arrow, degrees] : {std::pair{Simple, 60}, {Closed, 45}, {Filled, 20}}) {
    bar.GetLine()->SetSymbols(arrow, arrow);
    bar.model->Build(DrwOriginProperty);
    const std::vector<LegacySymbol>& drawn = GetLayout(bar.model).symbols;
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_DOUBLE_EQ(drawn[0].degrees, degrees) << "arrow " << arrow;
  }
}

// The first dimension asks for the standard that the drawing descends from.
TEST_F(CompanyStandardTest, KeepsItsSettingsUnderAnotherParentThanItsFileNames) {
  for (const char* parent : {"ISO", "JIS", "ANSI", "ASME"}) {
    SCOPED_TRACE(parent);
    ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\nSYMBFilledArrowAngle,20\n", 0, parent), S_OK);
    const QORMathPoint2D place(10, 20);
    const Dimension bar = Create(DrwDimLength, {{scene.Line({0, 0}, {25, 0}), {10, 0}}}, &place.x);
    ASSERT_TRUE(bar.dimension);
    constexpr int filled = 3;
    bar.GetLine()->SetSymbols(filled, filled);
    bar.model->Build(DrwOriginProperty);
    const std::vector<LegacySymbol>& drawn = GetLayout(bar.model).symbols;
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_DOUBLE_EQ(drawn[0].degrees, 20);
  }
}

TEST_F(CompanyStandardTest, ArrowsOfLeadersAreAsLongAsThoseOfDimensions) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\nSYMBFilledArrowSide,8\n"), S_OK);
  QORUnicodeString number = "12";
  const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(scene.view).CreateBalloon(0, 0, 40, 40, number);
  QORIDrwEltWithLeader_var(balloon)->GetLeader(1)->SetSymbol(SymFilledArrow);
  QORILinkableObject_var element;
  QORDrwAnnComponentServices::GetYqObject(balloon, element);
  ASSERT_TRUE(element);
  const LegacyTextDrawing drawn = GetTrivexEntity(element)->AsText()->Draw();
  ASSERT_EQ(drawn.symbols.size(), 1u);
  EXPECT_DOUBLE_EQ(drawn.symbols[0].size, 8);
}

// Their style shows minutes and seconds.
TEST_F(CompanyStandardTest, AnglesEndWithTheirSeconds) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\n"), S_OK);
  for (const auto& [seconds, shown] : {std::pair(45 * 3600, "45°0\""),
                                       {45 * 3600 + 1800, "45°30'0\""},
                                       {45 * 3600 + 30, "45°0'30\""},
                                       {1800, "0°30'0\""}}) {
    const double radians = seconds / 3600.0 * QORDegreeToRadian;
    const QORMathPoint2D end(100 * std::cos(radians), 100 * std::sin(radians));
    const QORMathPoint2D place(80 * std::cos(radians / 2), 80 * std::sin(radians / 2));
    const Dimension angle =
        Create(DrwDimAngle, {{scene.Line({0, 0}, {100, 0}), {50, 0}}, {scene.Line({0, 0}, end), end}}, &place.x);
    EXPECT_EQ(ReadTexts(angle.model), shown);
  }
}

// American standards draw one above them. Others leave it to styles and users, who can take it away again.
TEST_F(CompanyStandardTest, LengthsOfArcsHaveTheSignThatTheyWereGiven) {
  const double centre[] = {0, 0};
  const QORISpecObject_var element = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 20, 0.5, 2.5);
  const QORMathPoint2D top(0, 20), place(0, 35);
  Dimension arc;
  for (const auto& [parent, isDrawnAbove] : {std::pair("ISO", false), {"ANSI", true}, {"JIS", false}, {"ASME", true}}) {
    SCOPED_TRACE(parent);
    ASSERT_EQ(ImportStandard(scene, (std::string("ParentStandard,") + parent + "\n").c_str()), S_OK);
    if (!arc.dimension) arc = Create(DrwDimLengthCircular, {{element, top}}, &place.x);
    ASSERT_TRUE(arc.dimension);
    EXPECT_EQ(ReadTexts(arc.model), "40");
    EXPECT_EQ(!GetLayout(arc.model).rules.empty(), isDrawnAbove);
    for (const auto& [sign, shown] : {std::pair("<LINEPROFILE>", "⌒40"), {"", "40"}}) {
      arc.dimension->GetValue()->GetMainValueComponent()->GetText()->SetPSTexts(sign, "");
      arc.model->Build(DrwOriginProperty);
      EXPECT_EQ(ReadTexts(arc.model), shown);
    }
  }
}

// Every converted standard has this format. Its limits stand in one row.
TEST_F(CompanyStandardTest, LimitsInARowAreShownAsLimits) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\n"), S_OK);
  const std::string shown = ShowTolerance("TOL_RES1");
  EXPECT_NE(shown.find("24.9"), std::string::npos) << shown;
  EXPECT_NE(shown.find("25.2"), std::string::npos) << shown;
}

// Without its tolerance, the bar would be made to the general ones.
TEST_F(CompanyStandardTest, CombinedTolerancesMayHaveANameOfTheCompany) {
  constexpr int combined = 8;
  const std::string tolerance =
      DescribeTolerance("OURCOMB", combined, "TolSymbolH,1\nTolPtOnValue,9\nTolAnchorPt,3\nTolScale,1\n");
  ASSERT_EQ(ImportStandard(scene, ("ParentStandard,ISO\n" + tolerance).c_str()), S_OK);
  EXPECT_EQ(ShowTolerance("OURCOMB"), ShowTolerance("ISOCOMB"));
}

// Also where every standard has one of that name: from its beginning, or since a later version.
TEST_F(CompanyStandardTest, NumbersAndTolerancesAreWrittenAsItDescribesThem) {
  constexpr int deviations = 2, limits = 4;
  std::string keywords = "ParentStandard,ISO\n";
  for (const char* name : {"NUM.DIMM", "mm"})
    keywords += DescribeNumbers(name, Millimetres, "NDFinZer,NO\nNDSepNum,6\n");
  for (const auto& [name, layout] : {std::pair("TOL_0.7", limits), {"TOL_RES1", deviations}})
    keywords += DescribeTolerance(name, layout, "TolSymbolH,1\nTolScale,1\n");
  ASSERT_EQ(ImportStandard(scene, keywords.c_str()), S_OK);
  for (const char* numbers : {"NUM.DIMM", "mm"}) {
    SCOPED_TRACE(numbers);
    EXPECT_EQ(ShowTolerance("TOL_1.0", numbers), "25-0,1+0,2");
    EXPECT_EQ(ShowTolerance("TOL_0.7", numbers), "24,925,2");
    EXPECT_EQ(ShowTolerance("TOL_RES1", numbers), "25-0,1+0,2");
  }
}

}  // namespace
