// What a workshop reads on a sheet: values with their lines and arrows, datum letters, roughness symbols.
#include <functional>

#include "host/drawing/annotation_parts.h"
#include "host/features/document.h"
#include "host/features/undo.h"
#include "host/legacy/text_drawing.h"
#include "host/math/units.h"
#include "host/standard/fonts.h"
#include "interfaces/dimension_line.h"
#include "interfaces/public.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

double DistanceToBox(const QORMathPoint2D& point, const LegacyDimensionLayout& layout) {
  const auto [left, right] = std::minmax(layout.box[0].x, layout.box[2].x);
  const auto [low, high] = std::minmax(layout.box[0].y, layout.box[2].y);
  return point.DistanceTo({std::clamp(point.x, left, right), std::clamp(point.y, low, high)});
}

// Values stand upright in a gap of their line.
class AmericanSheet : public testing::Test {
 protected:
  AmericanSheet() {
    const std::string file = ConvertStandard("ParentStandard,ANSI\n");
    const QORIContainer_var drawing = scene.GetContainer();
    EXPECT_EQ(QORImportStandard(drawing, file, "Workshop", "ANSI", 1), S_OK);
    std::filesystem::remove_all(std::filesystem::path(file).parent_path());
  }
  QORIDrwDimDimension_var Measure(QORDrwDimType kind, const QORISpecObject_var& element, const QORMathPoint2D& pick,
                                  const QORMathPoint2D& place) const {
    QORDimensionDefinition definition(kind);
    definition.SetDimElement(0, element, pick, AnnPickElement);
    definition.SetLocationPoint(place);
    QORIDrwDimDimension_var dimension;
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&definition, dimension.Receive()), S_OK);
    return dimension;
  }
  Scene scene;
};

TEST_F(AmericanSheet, TheLineOfADiameterReachesItsWords) {
  const QORISpecObject_var hole = scene.Circle({0, 0}, 6);
  for (const double degrees : {35, 65, 90, 145, 215, 300}) {
    const QORMathPoint2D place = QORMathPoint2D(30, 0).Rotated({}, degrees * QORDegreeToRadian);
    const QORIDrwDimDimension_var diameter = Measure(DrwDimDiameter, hole, {6, 0}, place);
    diameter->GetValue()->GetMainValueComponent()->GetText()->SetTexts("4x ", " THRU ALL", "", "");
    QORUpdateContainer(scene.GetContainer());
    const LegacyDimensionLayout& layout = GetLayout(diameter);
    double gap = HUGE_VAL;
    for (const LegacyDimensionItem& piece : layout.line)
      gap = std::min({gap, DistanceToBox(piece.p1, layout), DistanceToBox(piece.p2, layout)});
    EXPECT_LT(gap, layout.texts.front().height) << "at " << degrees << " degrees";
  }
}

// The value was put somewhere on the straight line, and the second part starts from the end of that.
TEST_F(AmericanSheet, AValueStandsOnTheSecondPartThatItsLineGets) {
  const QORISpecObject_var hole = scene.Circle({0, 0}, 8);
  for (const QORDrwDimType kind : {DrwDimDiameter, DrwDimRadius})
    for (const bool isPutBack : {false, true})
      for (const double degrees : {30, 150, 210, 330}) {
        const QORMathPoint2D place = QORMathPoint2D(40, 0).Rotated({}, degrees * QORDegreeToRadian);
        const QORIDrwDimDimension_var dimension = Measure(kind, hole, {8, 0}, place);
        dimension->GetDimensionLine()->SetRepresentation(DimLineTwoParts);
        if (isPutBack) dimension->RefreshYqPositioning();
        QORUpdateContainer(scene.GetContainer());
        const LegacyDimensionLayout& layout = GetLayout(dimension);
        const auto part = std::ranges::find(layout.line, LegacyDimensionItem::SecondPart, &LegacyDimensionItem::type);
        ASSERT_NE(part, layout.line.end());
        EXPECT_LT(std::min(DistanceToBox(part->p1, layout), DistanceToBox(part->p2, layout)), 1)
            << "kind " << kind << " at " << degrees << " degrees";
      }
}

TEST_F(AmericanSheet, NoArrowLiesUnderItsValue) {
  for (double length = 5; length < 40; ++length) {
    const QORISpecObject_var line = scene.Line({0, 0}, {length, 0});
    const QORIDrwDimDimension_var dimension = Measure(DrwDimLength, line, {1, 0}, {length / 2, 12});
    dimension->SetNumericalTolerance(0.1, -0.1, 0, 0);
    QORUpdateContainer(scene.GetContainer());
    const LegacyDimensionLayout& layout = GetLayout(dimension);
    ASSERT_EQ(layout.symbols.size(), 2u);
    for (const LegacySymbol& arrow : layout.symbols)
      EXPECT_GT(DistanceToBox(arrow.tip - arrow.size * arrow.direction, layout), 0) << "of " << length << " mm";
  }
}

// Where the whole part of a number ends.
double GetUnitsPlace(const LegacyTextPiece& number) {
  const QORUnicodeString whole = number.text.GetSubString(0, std::max(number.text.SearchSubString("."), 0));
  return number.start.x + QORMeasureText(number.font, whole, number.height, number.ratio, number.spacing);
}

// Digits that count the same stand above each other, whatever sign or number of digits comes before them.
TEST_F(AmericanSheet, BothNumbersOfAToleranceStandInLine) {
  enum { Deviations, Limits };
  const struct {
    double upper, lower;
    int mode;
    const char* texts;
  } rows[] = {{.03, -.06, Deviations, "9.999-.060+.030"},
              {.002, 0, Deviations, "9.999-.000+.002"},
              {0, -.002, Deviations, "9.999-.002+.000"},
              {.002, -.001, Limits, "9.99810.001"}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.texts);
    const double length = 9.999 * MillimetresInInch;
    const QORIDrwDimDimension_var dimension =
        Measure(DrwDimLength, scene.Line({0, 0}, {length, 0}), {1, 0}, {length / 2, 12});
    const QORIDrwDimFormat_var format = dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
    format->SetFormatName("NUM.DINC");
    format->SetFormatPrecision(.001);
    dimension->SetNumericalTolerance(row.upper * MillimetresInInch, row.lower * MillimetresInInch, row.mode, row.mode);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_EQ(ReadTexts(dimension), row.texts);
    const std::vector<LegacyTextPiece>& texts = GetLayout(dimension).texts;
    ASSERT_GE(texts.size(), 2u);
    EXPECT_NEAR(GetUnitsPlace(texts.back()), GetUnitsPlace(texts[texts.size() - 2]), 1e-6);
  }
}

TEST_F(AmericanSheet, ATolerancesConditionKeepsClearOfItsValue) {
  enum { Position = 10, Cylindrical = 1, MaximumMaterial = 1 };
  const QORIDrwGDT_var frame = QORDrwGDTFactory(scene.view).CreateGDT();
  frame->SetToleranceType(1, Position);
  frame->SetTolerance(1, Cylindrical, ".014", MaximumMaterial);
  QORUpdateContainer(scene.GetContainer());
  QORILinkableObject_var element;
  QORISpecObject_var(frame)->GetAttribute("JeleYqElt")->GetLinkable(0, element);
  const LegacyTextDrawing drawing = GetTrivexEntity(element)->AsText()->Draw();
  const auto value = std::ranges::find(drawing.texts, QORUnicodeString(".014"), &LegacyTextPiece::text);
  ASSERT_NE(value, drawing.texts.end());
  const std::vector<QORMathPoint2D>& circle = drawing.lines.back();
  const double left = std::ranges::min(circle, {}, &QORMathPoint2D::x).x;
  EXPECT_GT(left, value->start.x + value->width + 0.1 * value->height);
}

class SheetOfAPart : public PartDimension {};

// Which way the triangle of a datum points.
QORMathVector2D GetTriangle(const QORISpecObject_var& datum) {
  QORILinkableObject_var element;
  datum->GetAttribute("JeleYqElt")->GetLinkable(0, element);
  const std::vector<LegacySymbol> symbols = GetTrivexEntity(element)->AsText()->Draw().symbols;
  return symbols.size() == 1 ? symbols.front().direction : QORMathVector2D();
}

// The letter names the axis of the hole when it stands where the dimension line ends.
TEST_F(SheetOfAPart, ADatumLetterStandsOnTheLineOfADimension) {
  const QORIDrwDimDimension_var width = Create(DrwDimLength, {{{50, 0}}}, {50, -20});
  QORUnicodeString letter = "B";
  const QORIDrwEltWithLeader_var datum = QORDrwDatumFeatureFactory(view).CreateDatumFeature(100, -20, 120, -40, letter);
  const QORIDrwLeader_var leader = datum->GetLeader(1);
  QORIDrwAssociativePosition_var tip;
  const auto out = tip.ReceiveAny();
  ASSERT_EQ(QORIDrwAssociativityFactory_var(leader)->CreateAssociativePosition({100, -20}, width, 1, AssDefaultBehavior,
                                                                               AssOnDimension, out.iid, out.object),
            S_OK);
  const auto expectAt = [&](double x) {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(leader->GetPoint(1).DistanceTo({x, -20}), 1e-6) << leader->GetPoint(1).x << " for " << x;
  };
  expectAt(100);
  // Half of a bore is enough in a view that shows half of it.
  const double middle[] = {50, -20};
  constexpr std::pair<int, double> halves[] = {{1, 50}, {2, 100}};  // the left one, the right one
  for (const auto& [half, end] : halves) {
    ASSERT_EQ(width->SetClipping(middle, half), S_OK);
    expectAt(end);
    ASSERT_EQ(width->RemoveClipping(), S_OK);
    expectAt(100);
  }
}

TEST_F(SheetOfAPart, TheTriangleOfADatumStandsFlatOnItsSurface) {
  QORUnicodeString letter = "A";
  for (const double x : {20, 50, 75}) {
    const QORISpecObject_var datum = QORDrwDatumFeatureFactory(view).CreateDatumFeature(50, 0, x, -20, letter);
    const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(datum)->GetLeader(1);
    leader->SetSymbol(SymFilledTriangle);
    ASSERT_EQ(leader->SetPointedElement(FindItem({50, 0})), S_OK);
    Sheet::Update(view);
    EXPECT_NEAR(GetTriangle(datum).y, 1, 1e-9) << "below the lower edge, from " << x;
  }
}

// At its corner, the triangle would seem to belong to whatever lies beside the frame.
TEST(DatumOfATolerance, StandsBelowTheMiddleOfItsFrame) {
  const Scene scene;
  const QORIDrwGDT_var frame = QORDrwGDTFactory(scene.view).CreateGDT();
  enum { Position = 10, Cylindrical = 1 };
  frame->SetToleranceType(1, Position);
  frame->SetTolerance(1, Cylindrical, "0.1", 0);
  frame->SetPosition(40, 60);
  QORUpdateContainer(scene.GetContainer());
  QORUnicodeString letter = "B";
  const QORIDrwEltWithLeader_var datum =
      QORDrwDatumFeatureFactory(scene.view).CreateDatumFeature(50, 50, 50, 30, letter);
  ASSERT_EQ(datum->GetLeader(1)->SetPointedElement(frame), S_OK);
  const auto expectBelow = [&](const char* when) {
    QORUpdateContainer(scene.GetContainer());
    QORMathPoint2D left, right, unused;
    frame->GetTextBox(left, right, unused, unused);
    EXPECT_LT(datum->GetLeader(1)->GetPoint(1).DistanceTo(left + 0.5 * (right - left)), 1e-6) << when;
  };
  expectBelow("at first");
  frame->AddDatumReference(1, "A", 0);
  expectBelow("once the frame is longer");
  frame->SetPosition(35, 80);
  expectBelow("once it has moved");
  QORIDrwAnnotation_var(datum)->SetPosition(36, 65);
  expectBelow("near its corner, where the left side is nearer but can't be reached past the frame");
}

// An archived sheet looks as it did.
TEST(DatumWithoutItsLine, StandsAsItStoodOnThat) {
  const std::function<void(const QORISpecObject_var&, const QORISpecObject_var&)> losses[] = {
      [](const auto& datum, const auto&) { QORIAnnIsolate_var(datum)->Isolate(QORIAnnIsolate::DetachLinks); },
      [](const auto& datum, const auto&) { QORIIsolate_var(datum)->Isolate(0); },
      [](const auto&, const auto& line) { QORDeleteFeature(line); }};
  for (std::size_t i = 0; i < std::size(losses); ++i) {
    SCOPED_TRACE(i);
    const Scene scene, other;
    const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
    QORUnicodeString letter = "A";
    const QORISpecObject_var datum = QORDrwDatumFeatureFactory(scene.view).CreateDatumFeature(40, 0, 60, 30, letter);
    const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(datum)->GetLeader(1);
    leader->SetSymbol(SymFilledTriangle);
    ASSERT_EQ(leader->SetPointedElement(line), S_OK);
    QORUpdateContainer(scene.GetContainer());
    const auto expectDirection = [&](const QORISpecObject_var& annotation, double degrees) {
      annotation->Build();
      const QORMathVector2D expected = QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(0, -1);
      EXPECT_LT((GetTriangle(annotation) - expected).Norm(), 1e-9) << "at " << degrees << " degrees";
    };
    QORUndoManager::Begin();
    losses[i](datum, line);
    QORUndoManager::Commit();
    QORUpdateContainer(scene.GetContainer());
    expectDirection(datum, 0);

    QORUndoManager::Begin();
    QORIMove2D_var(datum)->Move({QORMath2x2Matrix::Rotation(30 * QORDegreeToRadian), {5, 0}});
    QORUndoManager::Commit();
    expectDirection(datum, 30);
    QORUndoManager::Undo();
    expectDirection(datum, 0);
    QORUndoManager::Redo();
    expectDirection(datum, 30);
    QORIDftAnnotation_var copy;
    ASSERT_EQ(QORIDftAnnotDuplicator_var(other.view)->DuplicateAnnotation(datum, copy.Receive(), nullptr), S_OK);
    expectDirection(copy, 30);
    QORIMove2D_var(copy)->Move({QORMath2x2Matrix({-1, 0}, {0, 1}), {}});
    expectDirection(copy, -30);

    QORDocument* const document = QORILinkableObject_var(scene.drawing)->GetDocument();
    document->Close();
    document->Load();
    expectDirection(datum, 30);
  }
}

// What a part gains at its right end moves nothing that points at its left half.
TEST_F(SheetOfAPart, LeadersAboveAndBelowAPartStayAbreast) {
  QORUnicodeString number = "1";
  const QORIDrwEltWithLeader_var above = QORDrwBalloonFactory(view).CreateBalloon(30, 60, 30, 80, number),
                                 below = QORDrwBalloonFactory(view).CreateBalloon(30, 0, 30, -20, number);
  ASSERT_EQ(above->GetLeader(1)->SetPointedElement(FindItem({30, 60})), S_OK);
  ASSERT_EQ(below->GetLeader(1)->SetPointedElement(FindItem({30, 0})), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 130, 0, 1, 130, 60, 1, 0, 60});
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(below->GetLeader(1)->GetPoint(1).x, 30, 1e-6);
  EXPECT_NEAR(above->GetLeader(1)->GetPoint(1).x, 30, 1e-6);
}

// A hole that was deleted comes back, and with it all that pointed at it.
TEST_F(SheetOfAPart, SymbolsFindAHoleAgainThatCameBack) {
  QORUnicodeString text = "A";
  const QORIDrwEltWithLeader_var symbols[] = {QORDrwDatumFeatureFactory(view).CreateDatumFeature(31, 30, 50, 80, text),
                                              QORDrwBalloonFactory(view).CreateBalloon(25, 36, 10, 80, text),
                                              QORDrwGDTFactory(view).CreateGDT(25, 24)};
  for (const QORIDrwEltWithLeader_var& symbol : symbols)
    ASSERT_EQ(symbol->GetLeader(1)->SetPointedElement(FindItem({31, 30})), S_OK);
  const auto expectOnRim = [&](double x, double y) {
    for (const QORIDrwEltWithLeader_var& symbol : symbols)
      EXPECT_NEAR(symbol->GetLeader(1)->GetPoint(1).DistanceTo({x, y}), 6, 1e-6);
  };
  for (const bool isSeenWhileGone : {true, false}) {
    QORUndoManager::Begin();
    QORDeleteFeature(plate.left);
    QORUndoManager::Commit();
    if (isSeenWhileGone) QORUpdateContainer(sheet.GetContainer());
    expectOnRim(25, 30);
    QORUndoManager::Undo();
    QORUndoManager::Begin();
    Plate::MoveHole(plate.left, 20, 40);
    QORUndoManager::Commit();
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    expectOnRim(20, 40);
    QORUndoManager::Undo();
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    expectOnRim(25, 30);
  }
}

TEST(RoughnessSymbol, ShowsAPerpendicularLayByItsSign) {
  const Scene scene;
  const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
  enum { Machined = 2, OneSurface = 1, PerpendicularLay = 8 };
  const QORISpecObject_var symbol =
      QORDrwRoughnessFactory(scene.view).CreateDrwRoughness(0, 0, 3.5, texts, Machined, OneSurface, PerpendicularLay);
  QORILinkableObject_var element;
  symbol->GetAttribute("JeleYqElt")->GetLinkable(0, element);
  std::string drawn;
  for (const LegacyTextPiece& text : GetTrivexEntity(element)->AsText()->Draw().texts)
    drawn += text.text.ConvertToChar();
  EXPECT_EQ(drawn, "1.6\u22A5");
}

}  // namespace
