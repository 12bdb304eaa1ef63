// From the settings of a dimension to what stands on paper.
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <set>
#include <sstream>

#include "host/drawing/view.h"
#include "host/legacy/dimension_layout.h"
#include "host/standard/fonts.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "tests/dimension_model/scene.h"

namespace {

// Makes dimensions in a drawing, changes their settings through their interfaces and checks the
// layout that is drawn from them: texts, lines, symbols, frames and fonts. The fixture measures
// some geometry, and Finish gives the new dimension the settings of its kind and builds it for the
// first time. Tests mostly change settings after that and call Build again before they look at the
// layout. Texts joins the pieces of a layout with blanks, in the order in which they are kept
// there, so expected strings depend on that order too.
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
  // The settings must be there before the first Build, which draws from them. The copy that is
  // returned stands for the same dimension as the one passed in, so callers can go on with either.
  static Dimension Finish(const Dimension& made, QORDrwDimType type) {
    QORDrwDimBridgeXqYq::InitAtCreation(made.dimension, type, QORDrwDimBridgeXqYq::NewDimension);
    made.model->Build(DrwOriginProperty);
    return made;
  }
  // A new one for each test, but shared by all dimensions within a test. What a test does to the
  // view holds for those it makes later.
  const DimensionScene scene;
};

using Value = const QORIDrwDimValue_var&;
const QORIDrwDimText_var GetText(Value value) { return value->GetMainValueComponent()->GetText(); }
// The second value is the first one converted: 100 / 25.4 = 3.937, which is shown as 3.94.
void ShowInchesToo(Value value) {
  value->SetDualValueDisplay(1);
  value->GetDualValueComponent()->GetFormat(1)->SetFormatName("NUM.DINC");
}

TEST_F(DimensionBridgeTest, SaysWhatTheDimensionSays) {
  const struct {
    const char* texts;
    // A plain function pointer, so the lambdas below cannot capture anything and get all they need
    // as arguments.
    void (*change)(const Dimension& dimension, Value value);
  } rows[] = {
      {"100", [](const Dimension&, Value) {}},
      {"about 100 typ.", [](const Dimension&, Value value) { GetText(value)->SetTexts("about", "typ.", "", ""); }},
      {"\u2300 100", [](const Dimension&, Value value) { GetText(value)->SetPSText("<DIAMETER>", 1); }},
      {"100 thick", [](const Dimension&, Value value) { GetText(value)->SetPSText("thick", 2); }},
      {"100 -0.1 +0.2", [](const Dimension& d, Value) { d.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0); }},
      {"99.9 100.2",
       [](const Dimension& d, Value value) {
         // The upper deviation comes first here, but the lower one is written first. With this
         // kind of tolerance the limits replace the value: 100 - 0.1 and 100 + 0.2.
         d.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
         value->GetMainValueComponent()->GetTolerance()->SetToleranceName("TOL_RES2");
       }},
      {"100 H7", [](const Dimension& d, Value) { d.dimension->SetAlphanumericTolerance("H7", "", 3, 3); }},
      {"100 3.94", [](const Dimension&, Value value) { ShowInchesToo(value); }},
      {"3 15/16",
       [](const Dimension&, Value value) {
         // 100 / 25.4 = 3.937 inches, and 0.937 * 16 = 14.99, so the nearest sixteenth gives 3
         // 15/16.
         constexpr int fractional = 2;
         const QORIDrwDimFormat_var format = value->GetMainValueComponent()->GetFormat(1);
         format->SetFormatName("NUM.DINC");
         format->SetFormatType(fractional);
         format->SetFormatPrecision(16);
       }},
      {"123456.78",
       [](const Dimension& d, Value) {
         const QORIAnnDimensionValueEditor_var editor = d.dimension;
         editor->SetFakeMode(DimFakeNumber);
         editor->SetFakeMainNumValue(123456.78);
       }},
      {"100 3.94",  // until a number is entered
       [](const Dimension& d, Value value) {
         ShowInchesToo(value);
         QORIAnnDimensionValueEditor_var(d.dimension)->SetFakeMode(DimFakeNumber);
       }},
      {"50.805 2",
       [](const Dimension& d, Value value) {
         ShowInchesToo(value);
         const QORIAnnDimensionValueEditor_var editor = d.dimension;
         editor->SetFakeMode(DimFakeNumber);
         editor->SetFakeMainNumValue(50.805);
         editor->SetFakeDualNumValue(2);
       }},
      {"19.9 20.2",
       [](const Dimension& d, Value value) {
         // The limits are reckoned from the number entered, not from the length measured: 20 - 0.1
         // and 20 + 0.2.
         const QORIAnnDimensionValueEditor_var editor = d.dimension;
         editor->SetFakeMode(DimFakeNumber);
         editor->SetFakeMainNumValue(20);
         d.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
         value->GetMainValueComponent()->GetTolerance()->SetToleranceName("TOL_RES2");
       }},
      {"as cast from the mould",
       [](const Dimension& d, Value) {
         const QORIAnnDimensionValueEditor_var editor = d.dimension;
         editor->SetFakeMode(DimFakeText);
         editor->SetFakeMainValue("as cast from the mould");
       }},
      {"M8", [](const Dimension& d, Value) { d.model->SetStringValue("M8"); }},
      {"100", [](const Dimension&, Value) {}},  // nothing of the others is left
  };
  for (const auto& row : rows) {
    // Each row starts from a new dimension, so a row shows its own change only. The last one would
    // reveal settings that outlive their dimension.
    const Dimension dimension = MakeLength();
    row.change(dimension, dimension.dimension->GetValue());
    dimension.model->Build(DrwOriginProperty);
    EXPECT_EQ(Texts(dimension), row.texts);
  }
}

// The number is entered in degrees, although angles are measured in radians elsewhere. The mode
// alone changes nothing, so 90 stays until 30 is entered. There is no Build here: the text has to
// follow the editor by itself.
TEST_F(DimensionBridgeTest, ShowsAFalseAngleInDegrees) {
  const Dimension angle = Finish(
      scene.Measure(DrwDimAngle, CstAngle, {scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, {0, 50})}, {40, 40}),
      DrwDimAngle);
  const QORIAnnDimensionValueEditor_var editor = angle.dimension;
  editor->SetFakeMode(DimFakeNumber);
  EXPECT_EQ(Texts(angle), "90\u00B0");
  EXPECT_EQ(editor->SetFakeMainNumValue(30), S_OK);
  EXPECT_EQ(Texts(angle), "30\u00B0");
}

// The texts within a horizontal range, whose base line lies between two heights.
std::string TextsIn(const LegacyDimensionLayout& layout, double left, double right, double bottom, double top) {
  // Lets a text count that starts or ends right at a limit, in spite of rounding. The heights are
  // compared without it, so a base line on a limit is outside.
  constexpr double tolerance = 1e-6;
  std::string texts;
  for (const LegacyTextPiece& piece : layout.texts)
    if (piece.start.x > left - tolerance && piece.start.x + piece.width < right + tolerance && piece.start.y > bottom &&
        piece.start.y < top)
      texts += (texts.empty() ? "" : " ") + std::string(piece.text.ConvertToChar());
  return texts;
}

TEST_F(DimensionBridgeTest, FramesAndUnderlinesWhatItIsToldTo) {
  // The enumerators are the numbers that the settings take, in this order. Within this test they
  // hide the function Texts and the alias Value from above.
  enum Part { Value, Tolerance, Texts };
  enum Values { Main, Dual, Separately, Together };
  enum Scored { None, OnlyValue, All };
  const Dimension dimension = MakeLength();
  const QORIDrwDimValue_var value = dimension.dimension->GetValue();
  value->SetDualValueDisplay(1);
  value->GetDualValueComponent()->GetFormat(1)->SetFormatName("NUM.DINC");
  value->GetMainValueComponent()->GetText()->SetTexts("about", "", "", "");
  // Equal deviations are drawn as one, with a plus-minus sign. In inches 0.5 becomes 0.0197, which
  // is shown as .02.
  dimension.dimension->SetNumericalTolerance(0.5, -0.5, 0, 0);
  const QORIDrwDimDressUp_var look = value->GetMainValueComponent()->GetDressUp();

  constexpr int rectangle = 5;
  // A part includes those before it: the tolerance is framed with its value, and the texts with
  // both. A frame around both values together takes in everything, even if only the value is asked
  // for.
  const struct {
    Part part;
    Values values;
    std::vector<std::string> framed;
  } frames[] = {{Value, Main, {"100"}},
                {Tolerance, Main, {"100 \u00B10.5"}},
                {Texts, Main, {"about 100 \u00B10.5"}},
                {Value, Dual, {"3.94"}},
                {Value, Separately, {"100", "3.94"}},
                {Value, Together, {"about 100 \u00B10.5 3.94 \u00B1.02"}}};
  for (const auto& row : frames) {
    look->GetFrame()->SetFrameDescription1(rectangle);
    look->GetFrame()->SetFrameDescription2(row.part);
    look->GetFrame()->SetFrameDescription3(row.values);
    dimension.model->Build(DrwOriginProperty);
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    std::vector<std::string> framed;
    // Every four rules are one frame, so the starts of the first and the third are opposite
    // corners. Two separate frames give eight rules and two entries.
    for (std::size_t i = 0; i + 3 < layout.rules.size(); i += 4) {  // from the lower left corner, counter-clockwise
      const QORMathPoint2D &low = layout.rules[i].start, &high = layout.rules[i + 2].start;
      framed.push_back(TextsIn(layout, low.x, high.x, low.y, high.y));
    }
    EXPECT_EQ(framed, row.framed) << row.part << row.values;
  }

  // The sides of a frame are rules as well and would be taken for underlines below.
  look->GetFrame()->SetFrameDescription1(0);
  const struct {
    Scored main, dual;
    std::vector<std::string> scored;
  } scores[] = {{None, None, {}}, {OnlyValue, None, {"100"}}, {All, OnlyValue, {"about 100 \u00B10.5", "3.94"}}};
  for (const auto& row : scores) {
    // All three are set in each row, since the rows share one dimension and would otherwise
    // inherit from the row before.
    look->SetScoringDescription1(1);
    look->SetScoringDescription2(row.main);
    look->SetScoringDescription3(row.dual);
    dimension.model->Build(DrwOriginProperty);
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    std::vector<std::string> scored;
    // An underline runs below its texts from the first to the last. Only base lines less than 3.5
    // above it count, which leaves out texts that stand higher.
    for (const LegacyRule& line : layout.rules)
      scored.push_back(TextsIn(layout, line.start.x, line.end.x, line.start.y, line.start.y + 3.5));
    EXPECT_EQ(scored, row.scored) << row.main << row.dual;
  }
}

// Tells the styles apart by the number of their rules, and where the shape demands it by the
// proportions of the box. The scored circle has the 48 rules of the circle and one more.
TEST_F(DimensionBridgeTest, DrawsTheFrameOfItsStyle) {
  const struct {
    const char* what;
    int code;
    std::size_t lineCount;  // straight ones; round frames are drawn in many short ones
    double widthToHeight;   // 0: as the text has it
  } rows[] = {{"square", 4, 4, 1}, {"rectangle", 5, 4, 0}, {"diamond", 3, 4, 0},        {"triangle", 8, 3, 0},
              {"flag", 7, 5, 0},   {"circle", 1, 48, 1},   {"scored circle", 2, 49, 1}, {"oblong", 6, 98, 0}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.what);
    const Dimension dimension = MakeLength();
    dimension.dimension->GetValue()->GetMainValueComponent()->GetDressUp()->GetFrame()->SetFrameDescription1(row.code);
    dimension.model->Build(DrwOriginProperty);
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    EXPECT_EQ(layout.rules.size(), row.lineCount);
    // Corner 3 is the lower left one and corner 1 the upper right one, so both differences are
    // positive.
    const QORMathVector2D size = layout.box[1] - layout.box[3];
    if (row.widthToHeight > 0) {
      EXPECT_NEAR(size.x / size.y, row.widthToHeight, 1e-9);
    }
    // The box has to contain the frame and not just the text, at least from left to right.
    for (const LegacyRule& rule : layout.rules)
      EXPECT_TRUE(rule.start.x > layout.box[3].x - 1e-6 && rule.start.x < layout.box[1].x + 1e-6);
  }
}

TEST_F(DimensionBridgeTest, LeavesTheCentreFreeWhereItsStyleSaysSo) {
  const struct {
    int mode;
    // For a radius of 10 the arrow and its tail reach from 10 to 10 - 2 - 2 = 6. In the other mode
    // the line goes on to the centre, at 0.
    double nearest;  // to the centre: an arrow of 2 has a tail as long as itself
  } rows[] = {{1, 0}, {2, 6}};
  for (const auto& row : rows) {
    const Dimension radius = MakeOfCircle(DrwDimRadius);
    radius.GetLine()->SetTillCenterMode(row.mode);
    radius.model->Build(DrwOriginProperty);
    // Larger than any distance here, so a layout without a line fails instead of passing as 0.
    double nearest = 1e9;
    for (const LegacyDimensionItem& piece : ElementOf(radius).Layout().line)
      nearest = std::min({nearest, piece.p1.DistanceTo({}), piece.p2.DistanceTo({})});
    EXPECT_NEAR(nearest, row.nearest, 1e-9);
  }
}

// Nothing is set here after Finish, so the signs before and after the numbers come from the kind
// alone. The circle has a radius of 10, hence 20 for its diameter.
TEST_F(DimensionBridgeTest, StartsAsItsKindIsDrawn) {
  EXPECT_EQ(Texts(MakeOfCircle(DrwDimRadius)), "R 10");
  EXPECT_EQ(Texts(MakeOfCircle(DrwDimDiameter)), "\u2300 20");
  const Dimension angle = Finish(
      scene.Measure(DrwDimAngle, CstAngle, {scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, {0, 50})}, {40, 40}),
      DrwDimAngle);
  EXPECT_EQ(Texts(angle), "90\u00B0");
}

// The measured line is upright, so along it means (0, 1). An angle of 60 from the view gives (0.5,
// 0.87). From the line it is 90 + 60 = 150 degrees, or (-0.87, 0.5), which is the listed direction
// seen from its other end.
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
    // In degrees. It is set in every row but matters only for AtAngle; the other rows show that it
    // is ignored there.
    line->SetAngle(60);
    upright.model->Build(DrwOriginProperty);
    const auto& pieces = ElementOf(upright).Layout().line;
    const auto part = std::ranges::find(pieces, LegacyDimensionItem::SecondPart, &LegacyDimensionItem::type);
    ASSERT_NE(part, pieces.end());
    // The product of two unit vectors is 1 or -1 if they are parallel. Which end of the part comes
    // first does not matter.
    EXPECT_NEAR(std::abs(QORMathDirection2D(part->p2 - part->p1) * row.direction), 1, 1e-9)
        << row.reference << row.orientation;
  }
}

// A rest of it behind the value would look like a minus sign.
TEST_F(DimensionBridgeTest, EndsTheSecondPartWhereTheValueInItEnds) {
  const Dimension dimension = MakeLength();
  dimension.GetLine()->SetRepresentation(DimLineTwoParts);
  dimension.model->Build(DrwOriginProperty);
  const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
  const auto part = std::ranges::find(layout.line, LegacyDimensionItem::SecondPart, &LegacyDimensionItem::type);
  ASSERT_NE(part, layout.line.end());
  // The part ends halfway up the right side of the value's box, and starts well before the middle
  // of the left side.
  EXPECT_LT(part->p2.DistanceTo(layout.box[1] + (layout.box[2] - layout.box[1]) / 2), 1e-9);
  EXPECT_GT(part->p1.DistanceTo(layout.box[0] + (layout.box[3] - layout.box[0]) / 2), 1) << "it leads to the value";
}

// Of an upright dimension, in a view that is turned by 30 degrees on its sheet.
TEST_F(DimensionBridgeTest, TurnsItsValue) {
  // Screen means the sheet, so 30 degrees are taken off: across is 90 - 30 = 60. Values also stay
  // readable on the sheet: across in the view would be 90, which is 120 on the sheet, so it is
  // turned round to -90. In the same way 90 + 20 = 110 from the line becomes -70.
  enum Reference { Screen = 0, View, Line };
  enum Orientation { Along = 0, Across, AtAngle };
  const struct {
    Reference reference;
    Orientation orientation;
    double degrees;  // in the view
  } rows[] = {{Screen, Along, -30}, {Screen, Across, 60}, {Screen, AtAngle, -10},
              {View, Along, 0},     {View, Across, -90},  {View, AtAngle, 20},
              {Line, Along, -90},   {Line, Across, 0},    {Line, AtAngle, -70}};
  QORIDftViewMakeUp_var(scene.view)->SetAngle(30 * QORDegreeToRadian);
  const Dimension upright =
      Finish(scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {0, 100})}, {-20, 50}), DrwDimLength);
  const QORIDrwDimValue_var value = upright.dimension->GetValue();
  for (const auto& row : rows) {
    value->SetValueReference(row.reference);
    value->SetValueOrientation(row.orientation);
    value->SetAngle(20);
    upright.model->Build(DrwOriginProperty);
    QORMathPoint2D q[4];
    QORIDrwAnnotationComponent_var(upright.feature)->GetTextBox(q[0], q[1], q[2], q[3]);
    // The first two corners follow the reading direction, so this also tells a value from the same
    // one upside down.
    const QORMathVector2D direction = q[1] - q[0];
    EXPECT_NEAR(std::atan2(direction.y, direction.x) * QORRadianToDegree, row.degrees, 1e-6)
        << row.reference << row.orientation;
  }
}

// The line is 20 above the points measured. The extension lines therefore run from 1 to 20 + 4 =
// 24 and from 3 to 20 + 5 = 25. The gap from 8 to 12 cuts the left one in two, which makes three
// pieces, the two left ones first.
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
  // Only the first end has a symbol, since code 0 draws none.
  ASSERT_EQ(layout.symbols.size(), 1u);
  EXPECT_EQ(layout.symbols[0].code, 2);
}

// Angles are passed in radians and written in degrees, and the format decides which of the two
// values is an angle. ChfLength leaves out the second value altogether.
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
  // The format of a chamfer is kept in a facet of its own, which has to exist before the format
  // can be set.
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
    // Takes the settings of the dimension into the description, so it comes after the format is
    // set and before the element is created from the description. The new element then replaces
    // that of the row before, and is brought up to date before its texts are read.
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
  constexpr int along = 0, dimensionLine = 2;  // but it runs along its extension line
  dimension.dimension->GetValue()->SetValueOrientation(along);
  dimension.dimension->GetValue()->SetValueReference(dimensionLine);
  // Asks for a second part on purpose. That there is none in the end shows that the facet declared
  // below outweighs this setting, just as it outweighs the direction of the value.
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
  // Unset takes a value away altogether, which is not the same as setting it to 0. Building must
  // then fall back on something usable, such as a height of 3.5 for the missing size.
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
  // This one was made without Finish, so nothing has been drawn yet whose fonts could be named.
  EXPECT_EQ(QORDrwFontBridgeXqYq::GetYqFontsFromDimension(scene.Make(DrwDimLength).feature, fonts), E_UNEXPECTED);

  const QORIDrwDimValue_var value = dimension.dimension->GetValue();
  value->SetDualValueDisplay(1);
  value->GetDualValueComponent()->GetDressUp()->SetFontName("Monos.pfb");
  dimension.model->Build(DrwOriginProperty);
  // The layout keeps fonts as indices into the font list, so the names have to be looked up there
  // for the comparison.
  std::set<int> drawn;
  for (const LegacyTextPiece& piece : ElementOf(dimension).Layout().texts) drawn.insert(piece.font);
  for (const char* font : {"Qor Sans", "Monos.pfb"})  // both values are bold, or none
    EXPECT_TRUE(drawn.contains(QORDrwFontList::sGetDrwFontList()->Index(font))) << font;
}

// Whatever was drawn before it, a new dimension looks the same.
TEST_F(DimensionBridgeTest, ShowsNothingOfThoseDrawnBefore) {
  // Writes a layout as one string, so that two of them can be compared at once. Coordinates are
  // rounded to millionths, which hides the noise of calculation but no visible shift.
  const auto describe = [](const Dimension& dimension) {
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    std::ostringstream text;
    const auto point = [&](const QORMathPoint2D& p) {
      text << std::lround(p.x * 1e6) << ' ' << std::lround(p.y * 1e6) << ' ';
    };
    for (const auto* pieces : {&layout.line, &layout.extensionLines})
      for (const LegacyDimensionItem& piece : *pieces) text << piece.type << ' ', point(piece.p1), point(piece.p2);
    for (const LegacySymbol& symbol : layout.symbols)
      text << symbol.code << ' ' << symbol.size << ' ', point(symbol.tip);
    for (const LegacyTextPiece& piece : layout.texts)
      text << piece.text.ConvertToChar() << ' ' << piece.font << ' ' << piece.height << ' ', point(piece.start);
    for (const LegacyRule& rule : layout.rules) point(rule.start), point(rule.end);
    return text.str();
  };
  // Makes three new dimensions at each call. The order in which they are made is not fixed by the
  // language, but the order of their descriptions in the result is.
  const auto makeAll = [&] {
    return describe(MakeLength()) + describe(MakeOfCircle(DrwDimRadius)) + describe(MakeOfCircle(DrwDimDiameter));
  };
  // Taken before anything unusual is drawn, as the measure for all rounds.
  const std::string wanted = makeAll();

  // The seed is fixed, so a round that fails fails again when the same program is run once more.
  std::mt19937 random(112);
  // Gives 0 to count - 1, so pick(2) is a coin and pick(3) == 0 happens once in three times on
  // average.
  const auto pick = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
  for (int i = 0; i < 30; ++i) {
    const Dimension before = pick(2) ? MakeLength() : MakeOfCircle(pick(2) ? DrwDimRadius : DrwDimDiameter);
    const QORIDrwDimValue_var value = before.dimension->GetValue();
    const QORIDrwDimValueComponent_var main = value->GetMainValueComponent();
    const QORIDrwDimDimensionLine_var line = before.GetLine();
    const QORIDrwDimDressUp_var look = main->GetDressUp();
    value->SetDualValueDisplay(pick(4));
    value->SetValueOrientation(pick(3));
    value->SetValueReference(pick(3));
    value->SetAngle(30);
    line->SetRepresentation(pick(4));
    line->SetOrientation(pick(3));
    line->SetReference(pick(3));
    line->SetAngle(20);
    line->SetSymbols(pick(15), pick(15));
    line->SetSymbolMode(pick(5));
    line->SetTillCenterMode(pick(3));
    line->SetDiameterOneSymbol(1 + pick(2));
    line->SetLeaderLength(3 + pick(9));
    line->SetOverrun(pick(9), 1 + pick(2));
    look->SetScoringDescription1(pick(4));
    look->SetScoringDescription2(pick(3));
    look->SetFontName(pick(2) ? "Qor Sans Italic" : "Monos.pfb");
    look->SetSize(2 + pick(9));
    look->SetRatio(0.5 + pick(3));
    // Covers no frame, which is 0, and the eight styles from 1 to 8.
    look->GetFrame()->SetFrameDescription1(pick(9));
    look->GetFrame()->SetFrameDescription2(pick(3));
    look->GetFrame()->SetFrameDescription3(pick(4));
    main->GetText()->SetTexts(pick(2) ? "about" : "", pick(2) ? "typ." : "", pick(2) ? "above" : "",
                              pick(2) ? "below" : "");
    main->GetText()->SetPSText(pick(2) ? "M" : "<DIAMETER>", 1 + pick(2));
    main->GetFormat(1)->SetFormatName(pick(2) ? "NUM.DINC" : "NUM.DIMP");
    main->GetFormat(1)->SetFormatType(1 + pick(2));
    if (pick(2)) before.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
    if (pick(2)) before.dimension->SetAlphanumericTolerance("H7", "g6", 3, 3);
    if (pick(3) == 0) before.model->SetStringValue("M8");
    if (pick(4) == 0) DimSlots(QORDrwDimServices::GetDimensionEarly(before.dimension)).DeclareFacet("DimCumul");
    // A radius or diameter may have no linear extension lines. Then the variable is null and the
    // funnel is skipped.
    if (const QORIDrwDimExtensionLineLinear_var lines = before.dimension->GetExtensionLine())
      lines->SetHaveFunnel(pick(2));
    // Only building sends the mixed settings through the bridge. Whatever they leave behind there
    // would change one of the three plain dimensions that are made next.
    before.model->Build(DrwOriginProperty);
    ASSERT_EQ(makeAll(), wanted) << i;
  }
}

}  // namespace
