// What a dimension shows: its number, what may stand in place of it, and where.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "host/drawing/drawing.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "interfaces/legacy.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/dimension_model/scene.h"
#include "tests/standard_scene.h"

namespace {

// Checks the number that a dimension shows, the values that may replace it and where the text
// stands. Tests make a dimension in the scene, either by its type alone or by measuring a line,
// and change it through its value, its components or an editor. Results are read from the same
// interfaces, from parameters or from the built model.
struct DimensionValueTest : testing::Test {
  Dimension Make(QORDrwDimType type = DrwDimDistance) const { return scene.Make(type); }
  const DimensionScene scene;
};

TEST_F(DimensionValueTest, TellsItsNumberToTheParameterOfItsKind) {
  using Keys = QORKeySetDraftCatalog;
  // A length is told to its parameter as a thousandth, 25 becoming 0.025, while an angle keeps its
  // 25. The parameter of the other kind has to stay at 0.
  const struct {
    QORDrwDimType type;
    double length, angle;
  } rows[] = {{DrwDimDistance, 0.025, 0}, {DrwDimAngle, 0, 25}, {DrwDimChamfer, 0.025, 0}};
  for (const auto& row : rows) {
    const Dimension made = Make(row.type);
    made.dimension->GetValue()->SetValue(25);
    EXPECT_EQ(made.dimension->GetValue()->GetValue(), 25);
    const QORINzkParm_var length = QORNzk_GetParm(made.dimension, Keys::GetKeyDrwDimensionValueAsLength(), 1);
    const QORINzkParm_var angle = QORNzk_GetParm(made.dimension, Keys::GetKeyDrwDimensionValueAsAngle(), 1);
    ASSERT_TRUE(length && angle);
    EXPECT_DOUBLE_EQ(length->GetValue()->AsReal(), row.length) << row.type;
    EXPECT_DOUBLE_EQ(angle->GetValue()->AsReal(), row.angle) << row.type;
  }
}

TEST_F(DimensionValueTest, FindsTheNumberOfAnOlderDimension) {
  const Dimension made = Make();
  // Without a number at the line, the value is read from the slot where older dimensions have it.
  // That first read moves 12.5 to the line, so the 99 written to the old slot afterwards is
  // ignored.
  DimSlots(made.GetLine()).Unset(DimMathBlock.DecimalValue);
  DimSlots(made.dimension->GetValue()).Set(DimValueInstanceBlock.free, 12.5);
  EXPECT_EQ(made.dimension->GetValue()->GetValue(), 12.5);
  DimSlots(made.dimension->GetValue()).Set(DimValueInstanceBlock.free, 99);
  EXPECT_EQ(made.dimension->GetValue()->GetValue(), 12.5) << "it moved to the lines";
}

TEST_F(DimensionValueTest, HasADistanceToItsLineWhereTheStandardLeavesThatFree) {
  const QORIDrwDimValue_var value = Make().dimension->GetValue();
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(scene.GetContainer());
  const auto expect = [&](double ofStandard, double expected) {
    standard->SetStandardParameter(GetYqStdParam("SPLCLB"), &ofStandard, 0);
    // Starts at -1, which no call here expects, so a distance that isn't written at all would be
    // noticed.
    double along = 0, across = -1;
    EXPECT_EQ(value->GetOffset(along, across), ofStandard == 0 ? S_OK : S_FALSE);
    EXPECT_EQ(across, expected) << "with " << ofStandard;
  };
  expect(0, 0);
  value->SetOffset(3, 7);
  expect(0, 7);
  expect(2, 0);
  // While the standard sets the distance, a new one isn't taken: once the standard leaves it free
  // again, the earlier 7 is back and not 4.
  value->SetOffset(3, 4);
  expect(2, 0);
  expect(0, 7);
}

TEST_F(DimensionValueTest, StandsAsFarFromItsLineAsTheStandardSaysForAll) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\nDIMTYPos,4\n"), S_OK);
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
  // The model is built anew, as its box would otherwise still have the old offset. Corners 0 and 2
  // lie opposite each other, so the smaller y is the lower edge of the text, measured from the
  // dimension line.
  const auto getGap = [&] {
    length.model->Build(DrwOriginProperty);
    QORMathPoint2D box[4];
    ElementOf(length).Box(box);
    return std::min(box[0].y, box[2].y) - length.GetEnds().first.y;
  };
  // The standard asks for 4, and neither shift across the line, 9 or -9, may change that.
  for (const auto& [along, across] : {std::pair(0, 0), {10, 0}, {10, 9}, {0, -9}}) {
    length.dimension->GetValue()->SetOffset(along, across);
    EXPECT_NEAR(getGap(), 4, 1e-6) << along << ' ' << across;
  }
}

TEST_F(DimensionValueTest, ADualValueStartsWithTheLookOfTheMainOne) {
  const Dimension made = Make();
  EXPECT_FALSE(made.dimension->GetValue()->GetDualValueComponent());
  const QORIDrwDimValueComponent_var main = made.dimension->GetValue()->GetMainValueComponent();
  main->GetDressUp()->SetSize(5);
  main->GetText()->SetTexts("before", "", "", "");
  main->GetTolerance()->SetUpperValue(0.1);
  // Display 0 doesn't create a dual value; only the next call does, and it copies size and limits
  // but not the text before the number.
  made.dimension->GetValue()->SetDualValueDisplay(0);
  EXPECT_FALSE(made.dimension->GetValue()->GetDualValueComponent());
  made.dimension->GetValue()->SetDualValueDisplay(1);
  const QORIDrwDimValueComponent_var dual = made.dimension->GetValue()->GetDualValueComponent();
  ASSERT_TRUE(dual);
  EXPECT_EQ(dual->GetDressUp()->GetSize(), 5);
  EXPECT_EQ(dual->GetTolerance()->GetUpperValue(), 0.1);
  QORUnicodeString texts[4];
  dual->GetText()->GetTexts(texts[0], texts[1], texts[2], texts[3]);
  EXPECT_TRUE(texts[0].IsNull());

  main->GetDressUp()->SetSize(7);
  // Changing the display again doesn't copy again: the dual value keeps size 5 beside the 7 of the
  // main one. Bold is shared, so setting it on the dual value shows on the main one.
  made.dimension->GetValue()->SetDualValueDisplay(2);
  EXPECT_EQ(dual->GetDressUp()->GetSize(), 5) << "each value has its own from now on";
  dual->GetDressUp()->SetBold(1);
  EXPECT_EQ(main->GetDressUp()->GetBold(), 1) << "but this one is common";
}

TEST_F(DimensionValueTest, EditsAFalseValueOfTheRightKind) {
  const Dimension made = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
  const QORIAnnDimensionValueEditor_var editor = made.dimension;
  // The number tells whether the model was built again: a refused mode must leave it as it was, an
  // accepted one must change it.
  const auto getElement = [&] {  // each build makes a new one
    QORIYqDimension_var element;
    made.model->GetLegacyDimension(element);
    return element->GetElementNumber();
  };
  const int first = getElement();
  double number = 0;
  QORUnicodeString text;

  EXPECT_EQ(editor->SetFakeMode(3), E_INVALIDARG);
  EXPECT_EQ(getElement(), first);
  EXPECT_EQ(editor->SetFakeMode(DimFakeNumber), S_OK);
  EXPECT_NE(getElement(), first);
  EXPECT_EQ(editor->GetFakeMainNumValue(number), S_DEFAULTED);
  EXPECT_EQ(editor->SetFakeMainValue("wide"), E_FAIL);
  // The range goes from 1e-5 to 1e7 with both ends included. The first two lie just outside it,
  // and NaN has to be refused although it compares as neither too small nor too large.
  for (const double refused : {0.9e-5, 1.1e7, -3.0, std::nan("")})
    EXPECT_EQ(editor->SetFakeMainNumValue(refused), E_INVALIDARG) << refused;
  for (const double taken : {1e-5, 1234.567, 1e7}) {
    EXPECT_EQ(editor->SetFakeMainNumValue(taken), S_OK);
    EXPECT_EQ(editor->GetFakeMainNumValue(number), S_OK);
    EXPECT_EQ(number, taken);
  }
  // Writes the text past the editor, which would refuse it in this mode, so that only its reading
  // is tested.
  const auto read = [&](const char* typed) {
    made.dimension->GetValue()->GetFakeComponent()->SetFakeMainValue(typed);
    return editor->GetFakeMainNumValue(number);
  };
  for (const char* typed : {"12,5", " 12.5 mm", "1.25e+01"}) {
    EXPECT_EQ(read(typed), S_OK) << typed;
    EXPECT_EQ(number, 12.5) << typed;
  }
  // The number at the start counts, and a tolerance or chamfer angle after it is left out.
  for (const char* typed : {"25 H7", "25 ±0.1", "25 -0.1", "25x45°"}) {
    EXPECT_EQ(read(typed), S_OK) << typed;
    EXPECT_EQ(number, 25) << typed;
  }
  // These could be read in more than one way or as several numbers, so none is guessed. The blank
  // makes the difference between "25 -0.1", a size with a tolerance, and "10-12".
  for (const char* typed : {"1,234.5", "1.234,5", "1 234.5", "12 1/2", "10-12", "15°30'", "wide"})
    EXPECT_NE(read(typed), S_OK) << typed;

  EXPECT_EQ(editor->SetFakeMode(DimFakeText), S_OK);
  EXPECT_EQ(editor->GetFakeMainValue(text), S_OK);
  EXPECT_TRUE(text.IsNull()) << "the number went with its kind";
  EXPECT_EQ(editor->SetFakeDualValue("wide"), S_OK);
  EXPECT_EQ(editor->GetFakeDualValue(text), S_OK);
  EXPECT_EQ(text, "wide");
}

TEST_F(DimensionValueTest, HasEitherAPrefixOrASuffix) {
  const Dimension made = Make();
  const QORIDrwDimText_var text = made.dimension->GetValue()->GetMainValueComponent()->GetText();
  enum { Prefix = 1, Suffix = 2 };
  QORUnicodeString prefix, suffix;
  EXPECT_EQ(text->SetPSText("R", Prefix), S_OK);
  // An empty suffix doesn't push out the prefix; only one with text does.
  EXPECT_EQ(text->SetPSText("", Suffix), S_OK);
  EXPECT_EQ(text->GetPSText(prefix, Prefix), S_OK);
  EXPECT_EQ(prefix, "R");
  EXPECT_EQ(text->SetPSText("x", Suffix), S_OK);
  text->GetPSTexts(prefix, suffix);
  EXPECT_TRUE(prefix.IsNull());
  EXPECT_EQ(suffix, "x");

  text->SetPSText("R", Prefix);
  // With "M8" in place of the number there is nothing for a prefix to stand before: reading gives
  // an empty one and setting fails.
  made.model->SetStringValue("M8");
  EXPECT_EQ(text->GetPSText(prefix, Prefix), S_NOTAPPLIED);
  EXPECT_TRUE(prefix.IsNull());
  EXPECT_EQ(text->SetPSText("Q", Prefix), E_FAIL);
}

}  // namespace
