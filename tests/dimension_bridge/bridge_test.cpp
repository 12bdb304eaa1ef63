// From the settings of a dimension to what stands on paper.
#include <gtest/gtest.h>

#include <cmath>

#include "host/legacy/dimension_layout.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "tests/dimension_model/scene.h"

namespace {

const LegacyDimension& ElementOf(const Dimension& dimension) {
  QORIYqDimension_var element;
  EXPECT_EQ(dimension.model->GetLegacyDimension(element), S_OK);
  return *GetTrivexEntity(element)->AsDimension();
}
std::string Texts(const Dimension& dimension) {
  std::string texts;
  for (const LegacyTextPiece& piece : ElementOf(dimension).Layout().texts)
    texts += (texts.empty() ? "" : " ") + std::string(piece.text.ConvertToChar());
  return texts;
}

struct DimensionBridgeTest : testing::Test {
  // Of a line from (0, 0) to (100, 0), 20 above it.
  Dimension MakeLength() const {
    return Finish(scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20}), DrwDimLength);
  }
  Dimension MakeOfCircle(QORDrwDimType type) const {
    return Finish(scene.Measure(type, CstRadius, {scene.Circle({0, 0}, 10)}, {20, 20}), type);
  }
  static Dimension Finish(const Dimension& made, QORDrwDimType type) {
    QORDrwDimBridgeXqYq::InitAtCreation(made.dimension, type, QORDrwDimBridgeXqYq::NewDimension);
    made.model->Build(DrwOriginProperty);
    return made;
  }
  const DimensionScene scene;
};

using Value = const QORIDrwDimValue_var&;
const QORIDrwDimText_var GetText(Value value) { return value->GetMainValueComponent()->GetText(); }

TEST_F(DimensionBridgeTest, SaysWhatTheDimensionSays) {
  const struct {
    const char* texts;
    void (*change)(const Dimension& dimension, Value value);
  } rows[] = {
      {"100", [](const Dimension&, Value) {}},
      {"about 100 typ.", [](const Dimension&, Value value) { GetText(value)->SetTexts("about", "typ.", "", ""); }},
      {"\u2300 100", [](const Dimension&, Value value) { GetText(value)->SetPSText("<DIAMETER>", 1); }},
      {"100 thick", [](const Dimension&, Value value) { GetText(value)->SetPSText("thick", 2); }},
      {"100 -0.1 +0.2", [](const Dimension& d, Value) { d.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0); }},
      {"99.9 100.2",
       [](const Dimension& d, Value value) {
         d.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
         value->GetMainValueComponent()->GetTolerance()->SetToleranceName("TOL_RES2");
       }},
      {"100 H7", [](const Dimension& d, Value) { d.dimension->SetAlphanumericTolerance("H7", "", 3, 3); }},
      {"100 3.94",
       [](const Dimension&, Value value) {
         value->SetDualValueDisplay(1);
         value->GetDualValueComponent()->GetFormat(1)->SetFormatName("NUM.DINC");
       }},
      {"123456.78",
       [](const Dimension& d, Value) {
         const QORIAnnDimensionValueEditor_var editor = d.dimension;
         editor->SetFakeMode(1);
         editor->SetFakeMainNumValue(123456.78);
       }},
      {"as cast from the mould",
       [](const Dimension& d, Value) {
         const QORIAnnDimensionValueEditor_var editor = d.dimension;
         editor->SetFakeMode(2);
         editor->SetFakeMainValue("as cast from the mould");
       }},
      {"M8", [](const Dimension& d, Value) { d.model->SetStringValue("M8"); }},
      {"100", [](const Dimension&, Value) {}},  // nothing of the others is left
  };
  for (const auto& row : rows) {
    const Dimension dimension = MakeLength();
    row.change(dimension, dimension.dimension->GetValue());
    dimension.model->Build(DrwOriginProperty);
    EXPECT_EQ(Texts(dimension), row.texts);
  }
}

TEST_F(DimensionBridgeTest, StartsAsItsKindIsDrawn) {
  EXPECT_EQ(Texts(MakeOfCircle(DrwDimRadius)), "R 10");
  EXPECT_EQ(Texts(MakeOfCircle(DrwDimDiameter)), "\u2300 20");
  const Dimension angle = Finish(
      scene.Measure(DrwDimAngle, CstAngle, {scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, {0, 50})}, {40, 40}),
      DrwDimAngle);
  EXPECT_EQ(Texts(angle), "90\u00B0");
}

TEST_F(DimensionBridgeTest, TurnsTheSecondPartOfItsLine) {
  enum Reference { Screen = 0, View, Line };
  enum Orientation { Along = 0, Across, AtAngle };
  const struct {
    Reference reference;
    Orientation orientation;
    QORMathVector2D direction;
  } rows[] = {{Screen, Along, {1, 0}},
              {Screen, Across, {0, 1}},
              {View, Along, {1, 0}},
              {Line, Along, {0, 1}},
              {Line, Across, {1, 0}},
              {View, AtAngle, {0.5, std::sqrt(0.75)}},
              {Line, AtAngle, {std::sqrt(0.75), -0.5}}};
  for (const auto& row : rows) {
    const Dimension upright =
        Finish(scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {0, 100})}, {-20, 50}), DrwDimLength);
    const QORIDrwDimDimensionLine_var line = upright.GetLine();
    line->SetRepresentation(DimLineTwoParts);
    line->SetReference(row.reference);
    line->SetOrientation(row.orientation);
    line->SetAngle(60);
    upright.model->Build(DrwOriginProperty);
    const auto& pieces = ElementOf(upright).Layout().line;
    const auto part = std::ranges::find(pieces, LegacyDimensionItem::SecondPart, &LegacyDimensionItem::type);
    ASSERT_NE(part, pieces.end());
    EXPECT_NEAR(std::abs(QORMathDirection2D(part->p2 - part->p1) * row.direction), 1, 1e-9)
        << row.reference << row.orientation;
  }
}

TEST_F(DimensionBridgeTest, DrawsTheLinesThatTheDimensionHas) {
  const Dimension dimension = MakeLength();
  const QORIDrwDimExtensionLine_var extension = dimension.dimension->GetExtensionLine();
  extension->SetGaps(1, 3);
  extension->SetOverruns(4, 5);
  const double from[] = {0, 8}, to[] = {0, 12};
  extension->AddGap(from, to, 1);
  dimension.GetLine()->SetSymbols(2, 0);
  dimension.model->Build(DrwOriginProperty);
  const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
  ASSERT_EQ(layout.extensionLines.size(), 3u);
  EXPECT_NEAR(layout.extensionLines[0].p1.y, 1, 1e-9);
  EXPECT_NEAR(layout.extensionLines[0].p2.y, 8, 1e-9);
  EXPECT_NEAR(layout.extensionLines[1].p2.y, 24, 1e-9);
  EXPECT_NEAR(layout.extensionLines[2].p1.y, 3, 1e-9);
  EXPECT_NEAR(layout.extensionLines[2].p2.y, 25, 1e-9);
  ASSERT_EQ(layout.symbols.size(), 1u);
  EXPECT_EQ(layout.symbols[0].code, 2);
}

TEST_F(DimensionBridgeTest, WritesEachValueOfAChamferInItsFormat) {
  const double quarterOfPi = QORPI / 4;
  const struct {
    QORDrwDimChfValFormat format;
    double values[2];
    const char* texts;
  } rows[] = {{ChfLength, {10, 5}, "10"},
              {ChfLengthLength, {10, 5}, "10 x 5"},
              {ChfLengthAngle, {10, quarterOfPi}, "10 x 45\u00B0"},
              {ChfAngleLength, {quarterOfPi, 10}, "45\u00B0 x 10"}};
  const Dimension chamfer = scene.Make(DrwDimChamfer);
  DimSlots(chamfer.dimension->GetValue()).DeclareFacet("DimValChfFmt");
  QORIAnnotationFactory_var factory;
  const auto out = factory.ReceiveAny();
  QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(out.iid, out.object);
  for (const auto& row : rows) {
    QORIDftDimChamfer_var(chamfer.dimension)->SetChamferValFormat(row.format);
    QORAnnDescription description(DrwDimChamfer, QORAnnConfiguration::AnnGvqConfig);
    description.SetChamferRepType(ChfRepByLengths);
    description.SetPoints({0, 20}, {10, 20}, {}, {0, 0}, {10, 5}, {}, {});
    double values[] = {row.values[0], row.values[1]};
    description.SetValue(values);
    QORDrwDimBridgeXqYq::InitYqCurrentState(chamfer.dimension, description);
    const auto element = QORIYqDimension_var::Adopt(factory->CreateYqDimension(description));
    QORDrwAnnComponentServices::SetYqObject(chamfer.dimension, element);
    QORDrwDimBridgeXqYq::ModifyYqObject(chamfer.dimension);
    EXPECT_EQ(Texts(chamfer), row.texts);
  }
}

TEST_F(DimensionBridgeTest, TurnsTheValueThatCountsFromAnOrigin) {
  const Dimension dimension = MakeLength();
  const DimSlots early(QORDrwDimServices::GetDimensionEarly(dimension.dimension));
  dimension.dimension->GetValue()->SetValueOrientation(1);
  dimension.dimension->GetValue()->SetValueReference(2);
  dimension.GetLine()->SetRepresentation(DimLineTwoParts);
  early.DeclareFacet("DimCumul");
  dimension.model->Build(DrwOriginProperty);
  const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
  EXPECT_NEAR(layout.texts[0].direction.y, 1, 1e-9);
  EXPECT_FALSE(layout.hasSecondPart);
}

TEST_F(DimensionBridgeTest, DrawsAllTheSameWhatLacksSomeSettings) {
  const Dimension dimension = MakeLength();
  const DimSlots line(dimension.GetLine()), value(dimension.dimension->GetValue());
  GetText(dimension.dimension->GetValue())->SetTexts("about", "", "", "");
  dimension.GetLine()->SetRepresentation(DimLineLeaderTwoParts);
  DimSlots(QORDrwDimServices::GetDimensionEarly(dimension.dimension)).Unset(DimensionStyleBlock.AutoMode);
  for (const DimReal* each : {&DimensionLineBlock.LeaderAngle, &DimensionLineBlock.LeaderLength}) line.Unset(*each);
  line.Unset(DimensionLineBlock.LeaderSymbolMode);
  value.Unset(DimValueComponentBlock.Size);
  value.Unset(DimValueComponentBlock.PoliceName);
  dimension.model->Build(DrwOriginProperty);
  EXPECT_EQ(Texts(dimension), "about 100");
  EXPECT_EQ(ElementOf(dimension).Layout().texts[0].height, 3.5);
  EXPECT_EQ(ElementOf(dimension).Layout().line.size(), 3u) << "the line, its leader and a part for the value";
}

TEST_F(DimensionBridgeTest, NamesTheFontsOfItsValues) {
  const Dimension dimension = MakeOfCircle(DrwDimRadius);
  dimension.dimension->GetValue()->GetMainValueComponent()->GetDressUp()->SetFontName("Qor Sans Bold");
  dimension.model->Build(DrwOriginProperty);
  QORListValQORUnicodeString fonts;
  EXPECT_EQ(QORDrwFontBridgeXqYq::GetXqFontsFromDimension(dimension.feature, fonts), S_OK);
  EXPECT_TRUE(fonts.Locate("Qor Sans Bold"));
  EXPECT_EQ(QORDrwFontBridgeXqYq::GetYqFontsFromDimension(dimension.feature, fonts), S_OK);
  EXPECT_TRUE(fonts.Locate("Qor Sans Bold"));
  EXPECT_EQ(QORDrwFontBridgeXqYq::GetYqFontsFromDimension(scene.Make(DrwDimLength).feature, fonts), E_UNEXPECTED);
}

}  // namespace
