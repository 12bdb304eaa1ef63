// Balloons, coordinates, datum symbols, tolerance frames and roughness symbols: what their elements say.
#include <cmath>

#include "host/drawing/commands.h"
#include "host/drawing/view.h"
#include "host/features/undo.h"
#include "host/knowledge/instance.h"
#include "host/knowledge/parameter.h"
#include "host/legacy/text_drawing.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "tests/kinds/annotation.h"

namespace {

// Checks how balloons, datum symbols, roughness symbols and tolerance frames turn their settings
// into legacy elements. A test makes a feature in the scene, changes it through one of its
// interfaces, calls Build and reads the element back with Show, GetPlace or GetElement. Build
// carries changed texts and symbols over, while moving and sliding reach the element without it.
// Some tests also turn the view or transform the line a feature follows, then build again to see
// what it keeps. Tolerance frames have their own fixture, as their content is rows of boxes.
const std::string Diameter = {UnicarToSymbol(0x2300)};

TEST_F(KindsTest, AreDrawnInTheirShapeAtTheirPlace) {
  const struct {
    const char* type;
    std::initializer_list<const char*> texts;
    int kind;
    const char* shown;
  } kinds[] = {{"DrwBalloon", {"12", "more"}, LegacyText::Balloon, "12"},
               {"DrwDatumFeature", {"A"}, LegacyText::DatumFeature, "A"},
               {"DrwDatumTarget", {"10", "A1"}, LegacyText::DatumTarget, "10|A1"},
               {"DrwRough", {"1.6", "", "", "", "", ""}, LegacyText::Text, "1.6"}};
  for (const auto& [type, texts, kind, shown] : kinds) {
    SCOPED_TRACE(type);
    const int before = CountElements();
    const QORISpecObject_var feature = Make(type, texts);
    const QORIDrwSimpleText_var text = feature;
    text->SetAnchor(1, 1);
    // A frame and a further sub-text are both turned away: the frame reads back empty, and there
    // is still nothing at the position after the last text.
    text->SetGlobalFrame(QORTextFactory::CreateFrame(scene.GetContainer()));
    EXPECT_FALSE(text->GetGlobalFrame()) << "its frame is that of the kind";
    text->AddSubText(0, 0, QORTextFactory::CreateSubText(scene.GetContainer()));
    EXPECT_FALSE(text->GetSubText(static_cast<int>(texts.size()) + 1));

    ASSERT_EQ(feature->Build(), 0);
    EXPECT_EQ(GetElement(feature)->Kind(), kind);
    EXPECT_EQ(GetElement(feature)->ParameterValue("SPTACT  "), 5);
    EXPECT_EQ(GetElement(feature)->Segments()[0].height, 5);
    EXPECT_EQ(Show(feature), shown);
    EXPECT_EQ(GetPlace(feature), std::vector({10.0, 20.0, 90.0}));
    text->Move(1, 1);
    text->Rotate(10);
    // (10, 20) and 90 degrees, shifted by (1, 1) and turned by 10, give 11, 21 and 100 with no
    // Build in between.
    EXPECT_EQ(GetPlace(feature), std::vector({11.0, 21.0, 100.0}));
    // Elements of the kinds tried before remain, so the count is relative; moving and turning
    // reuse the one element.
    EXPECT_EQ(CountElements(), before + 1);
  }
}

TEST_F(KindsTest, ALeaderWithoutASymbolOfItsOwnShowsThatOfTheKind) {
  enum { Arrow = 1, FilledArrow = 3, FilledCircle = 7, Triangle = 10 };
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  QORIDftStandard_var standard;
  // This balloon is made only to get hold of the standard; the name is then set both there and in
  // the legacy container.
  ASSERT_EQ(QORIDftElementWithStandard_var(Make("DrwBalloon", {}))->GetStandard(standard.Receive()), S_OK);
  standard->SetStandardName(u"ISO");
  QORIAnnotationStandard_var(GetLegacyContainer())->SetStandardName("ISO");
  const struct {
    const char* type;
    std::initializer_list<const char*> texts;
    // Symbols expected while the leader points at nothing and once it is tied to the line; only
    // the coordinate dimension changes, from filled circle to arrow.
    int free, tied;
  } kinds[] = {{"DrwBalloon", {"12"}, Arrow, Arrow},
               {"DrwDatumFeature", {"A"}, Triangle, Triangle},
               {"DrwDatumTarget", {"10", "A1"}, Arrow, Arrow},
               {"DrwCoordDimension", {"", ""}, FilledCircle, Arrow}};
  for (const auto& kind : kinds) {
    SCOPED_TRACE(kind.type);
    const QORISpecObject_var feature = Make(kind.type, kind.texts);
    const QORIDrwLeader_var leader = AddLeader(feature, 5, 0);
    const auto getSymbol = [&] {
      EXPECT_EQ(feature->Build(), 0);
      return GetElement(feature)->Leaders().at(0).symbol;
    };
    EXPECT_EQ(getSymbol(), kind.free);
    ASSERT_EQ(leader->SetPointedElement(line), S_OK);
    EXPECT_EQ(getSymbol(), kind.tied);
    // The leader is still tied, and none of these kinds shows a filled arrow by itself, so 3 can
    // only come from the leader.
    leader->SetSymbol(SymFilledArrow);
    EXPECT_EQ(getSymbol(), FilledArrow);
  }
}

TEST_F(KindsTest, SlidesWhileItsLeaderHoldsOn) {
  for (const char* type : {"DrwSimpleText", "DrwBalloon", "DrwDatumFeature", "DrwDatumTarget", "DrwGDT"}) {
    SCOPED_TRACE(type);
    const bool isFrame = type == std::string("DrwGDT");
    const QORISpecObject_var feature = isFrame ? Make(type, {}) : Make(type, {"A", "1"});
    if (isFrame) QORIDrwGDT_var(feature)->SetToleranceType(1, 1);
    const QORIDrwLeader_var leader = AddLeader(feature, 60, 70);
    feature->Build();
    EXPECT_EQ(QORIDftElementWithLeader_var(feature)->SlideAlongLeader(5, 4), S_OK);
    // The feature moves from (10, 20) to (15, 24) and keeps its angle, while its leader still
    // points at (60, 70).
    EXPECT_EQ(GetPlace(feature), std::vector({15.0, 24.0, 90.0}));
    EXPECT_EQ(leader->GetPoint(1), QORMathPoint2D(60, 70));
  }
}

TEST_F(KindsTest, ADamagedOneCostsOnlyItself) {
  // These are made without any texts. They must neither stop the update of the container nor leave
  // an element, so the sound balloon is the only one counted.
  for (const char* type : {"DrwBalloon", "DrwRough", "DrwDatumFeature"}) Make(type, {});
  const QORISpecObject_var sound = Make("DrwBalloon", {"7"});
  QORUpdateContainer(scene.GetContainer());
  EXPECT_EQ(Show(sound), "7");
  EXPECT_EQ(CountElements(), 1);
}

TEST_F(KindsTest, ABalloonShowsThePartNumberWhileItsViewIsUpdated) {
  const QORISpecObject_var feature = Make("DrwBalloon", {"1"});
  const QORIDrwBalloon_var balloon = feature;
  const QORIDftBalloon_var shown = feature;
  QORINzkParm_var number;
  EXPECT_EQ(balloon->GetPartNumber(number.Receive()), E_FAIL);
  // A null number is accepted and remembered: reading it then succeeds with an empty handle, where
  // a balloon never given one fails.
  EXPECT_EQ(balloon->SetPartNumber(nullptr), S_OK);
  EXPECT_EQ(balloon->GetPartNumber(number.Receive()), S_OK);
  EXPECT_FALSE(number);

  const QORINzkParm_var parameter = QORINzkParmFactory_var(scene.GetContainer())->CreateString("Number", "42");
  ASSERT_EQ(shown->SetPartNumber(parameter), S_OK);
  feature->Build();
  EXPECT_EQ(Show(feature), "42");
  // With the view's update flag at 0 the new value 43 is not taken over, but a text set by hand
  // still gets through.
  QORSpecObjServices::SetUpdFlg(scene.view, 0);
  parameter->Valuate("43");
  feature->Build();
  EXPECT_EQ(Show(feature), "42");
  EXPECT_EQ(shown->SetBalloonText(u"9"), S_OK);
  feature->Build();
  EXPECT_EQ(Show(feature), "9");
}

// A handle may outlive its parameter: the balloon would say its last text for good.
TEST_F(KindsTest, ABalloonKeepsItsNumberWhenItIsGivenOneThatIsGone) {
  const QORISpecObject_var feature = Make("DrwBalloon", {"1"});
  const QORIDftBalloon_var balloon = feature;
  const QORINzkParm_var number = QORINzkParmFactory_var(scene.GetContainer())->CreateString("Number", "42");
  ASSERT_EQ(balloon->SetPartNumber(number), S_OK);
  for (const bool isClosed : {false, true}) {
    SCOPED_TRACE(isClosed ? "closed" : "deleted");
    // A drawing of its own for each round, so that closing its document leaves the balloon's
    // drawing alone.
    const Scene other;
    const QORINzkParm_var gone = QORINzkParmFactory_var(other.GetContainer())->CreateString("Number", "7");
    if (isClosed)
      QORILinkableObject_var(other.drawing)->GetDocument()->Close();
    else
      QORDeleteFeature(gone);
    EXPECT_EQ(balloon->SetPartNumber(gone), E_INVALIDARG);
    QORINzkParm_var shown;
    EXPECT_EQ(balloon->GetPartNumber(shown.Receive()), S_OK);
    EXPECT_EQ(shown, number);
  }
}

TEST_F(KindsTest, ADatumTargetHasTwoTextsAndADiameter) {
  const QORISpecObject_var feature = Make("DrwDatumTarget", {"10", "A1"});
  const QORIDftDatumTarget_var target = feature;
  EXPECT_EQ(target->SetDiameterSymbol(1), S_OK);
  EXPECT_EQ(target->SetSecondText(u"B2"), S_OK);
  feature->Build();
  EXPECT_EQ(Show(feature), Diameter + "10|B2");

  const QORIInstanceAttributes_var rules = feature;
  const auto read = [&](const char* name) { return QORIValue_var::Adopt(rules->GetValue(name)); };
  EXPECT_EQ(read("TargetSize")->AsReal(), 10);
  EXPECT_EQ(read("TargetRefName")->AsString(), "B2");
  // The size is the first text read as a number: "10" gives 10, and a word gives no value at all
  // instead of 0.
  target->SetFirstText(u"large");
  EXPECT_FALSE(read("TargetSize"));

  // Sub-texts count from 1, so this takes away the second text; setting it then fails instead of
  // creating it anew.
  QORIDrwSimpleText_var(feature)->RemoveSubText(2, 0);
  EXPECT_EQ(target->SetSecondText(u"C3"), E_UNEXPECTED);
}

TEST_F(KindsTest, ADatumLabelHasOneLine) {
  const QORIDftDatumFeature_var datum = Make("DrwDatumFeature", {"A"});
  EXPECT_EQ(datum->SetLabel(u"B\nC"), E_FAIL);
  EXPECT_EQ(datum->SetLabel(u"B"), S_OK);
  char16_t* label = nullptr;
  EXPECT_EQ(datum->GetLabel(&label), S_OK);
  EXPECT_EQ(QORUnicodeString(label), "B");
  delete[] label;
}

TEST_F(KindsTest, ARoughnessSymbolStandsOnItsLineOrBelowIt) {
  const QORISpecObject_var feature = Make("DrwRough", {"1.6", "", "", "", "", ""});
  const QORIDrwRough_var rough = feature;
  rough->SetRoughType(3);
  rough->SetRoughContactArea(5);
  rough->SetRoughMode(2);
  EXPECT_EQ(rough->GetRoughContactArea(), 1);
  // Drawn from the origin down to the left, the line runs at 225 degrees; the symbol still stands
  // at 45 until it is inverted.
  const QORISpecObject_var surface = scene.Line({0, 0}, {-10, -10});
  ASSERT_EQ(rough->SetAssociativeOrientation(surface, AssNearestPoint), S_OK);
  feature->Build();
  EXPECT_EQ(GetElement(feature)->Roughness(), 3);
  EXPECT_EQ(Show(feature), "1.6M");
  EXPECT_NEAR(GetPlace(feature)[2], 45, 1e-9);
  EXPECT_EQ(rough->InvertRough(), S_OK);
  feature->Build();
  EXPECT_NEAR(GetPlace(feature)[2], 225, 1e-9);
}

TEST_F(KindsTest, ARoughnessSymbolStaysOnItsSideOfASurfaceThatTurns) {
  const QORMathPoint2D start(0, 0), end(20, 5);
  for (const bool isInverted : {false, true}) {
    const QORISpecObject_var feature = Make("DrwRough", {"1.6", "", "", "", "", ""});
    const QORIDrwRough_var rough = feature;
    const QORISpecObject_var surface = scene.Line(start, end);
    ASSERT_EQ(rough->SetAssociativeOrientation(surface, AssNearestPoint), S_OK);
    if (isInverted) rough->InvertRough();
    const double surfaceAngle = std::atan2(5, 20) * QORRadianToDegree;
    for (int i = 0; i <= 36; ++i) {
      feature->Build();
      // Wraps the difference into -180 to 180, so full turns drop out; an inverted symbol may come
      // out at either end, hence the absolute value below. The line has been turned by 10 * i at
      // this point, because each round ends with the next turn.
      const double toSurface = std::remainder(GetPlace(feature)[2] - surfaceAngle - 10 * i, 360);
      EXPECT_NEAR(std::abs(toSurface), isInverted ? 180 : 0, 1e-6) << "turned by " << 10 * i;
      QORSketchServices::Transform(surface, QORMathTransformation2D::Rotation(start, 10 * QORDegreeToRadian));
    }
  }
}

// Also with the sides of a board that is drawn for the right hand, and mirrored for the left one.
TEST_F(KindsTest, StayOnTheirSideOfALineThatIsMirrored) {
  const QORMathPoint2D start(0, 0), end(100, 0), foot(30, 0);
  // Takes the centre of the text box back through the mirrorings so far. As the line started on y
  // = 0, the y that results is the centre's signed height above it, and a change of sign would
  // mean a change of side.
  const auto getHeight = [](const QORISpecObject_var& feature, const QORMathTransformation2D& t) {
    QORMathPoint2D corners[4];
    QORIDrwAnnotationComponent_var(feature)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    return (t.Inverse() * (corners[0] + (corners[3] - corners[0]) / 2)).y;
  };
  // The first sends x to 240 - x, the second y to -50 - y, and the third mirrors about a slope:
  // (30, 12) becomes (210, 12) and then (210, -62).
  const QORMathTransformation2D upright({{-1, 0}, {0, 1}}, {240, 0}), level({{1, 0}, {0, -1}}, {0, -50}),
      slanting({{0.6, 0.8}, {0.8, -0.6}}, {10, 20});
  const struct {
    const char* what;
    const char* type;
    double height;
    QORAssProjectingMode mode;
  } cases[] = {{"text above", "DrwSimpleText", 12, AssNearestPoint},
               {"text below", "DrwSimpleText", -12, AssNearestPoint},
               {"text that keeps its offsets", "DrwSimpleText", 12, AssLocalOffsets},
               {"roughness", "DrwRough", 0, AssNearestPoint}};
  for (const bool isMovedToo : {false, true})
    for (const auto& [what, type, height, mode] : cases) {
      SCOPED_TRACE(testing::Message() << what << (isMovedToo ? ", mirrored with its line" : ""));
      const QORISpecObject_var line = scene.Line(start, end), feature = Make(type, {"1.6", "", "", "", "", ""});
      const QORIDrwAnnotation_var note = feature;
      note->InitPosition(foot.x, foot.y + height, 0);
      ASSERT_EQ(note->SetAssociativePosition(line, 0, 1, AssDefaultBehavior, mode), S_OK);
      ASSERT_EQ(note->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
      feature->Build();
      const double before = getHeight(feature, {});
      QORMathTransformation2D done;
      for (const QORMathTransformation2D& mirror : {upright, level, slanting, upright}) {
        QORSketchServices::Transform(line, mirror);
        // Whether the note is moved with its line or left for Build to bring after it, the outcome
        // must be the same; it must not be mirrored twice.
        if (isMovedToo) QORDrawingCommands::Move({feature}, mirror);
        feature->Build();
        done = mirror * done;
        EXPECT_NEAR(getHeight(feature, done), before, 1e-6);
        const std::vector<double> place = GetPlace(feature);
        EXPECT_LT(QORMathPoint2D(place[0], place[1]).DistanceTo(done * (foot + QORMathVector2D(0, height))), 1e-6);
      }
    }
}

// Upside down, 1.6 would read 9.1.
TEST_F(KindsTest, ARoughnessSymbolCanBeReadOnWhicheverSideItStands) {
  const QORISpecObject_var feature = Make("DrwRough", {"1.6", "turned", "", "2", "", ""});
  const QORIDrwRough_var rough = feature;
  const QORIDftViewMakeUp_var place = scene.view;
  std::vector<QORMathPoint2D> upright;  // the middle of each text, seen from the sign
  for (const double ofView : {0.0, 90.0, 180.0, 270.0})
    for (const double ofSymbol : {0.0, 45.0, 90.0, 180.0, 270.0}) {
      SCOPED_TRACE(testing::Message() << ofSymbol << " degrees in a view at " << ofView);
      place->SetAngle(ofView * QORDegreeToRadian);
      rough->InitPosition(10, 20, ofSymbol);
      feature->Build();
      // Set before Draw, since a text that reads well in one view stands on its head in another.
      LegacyDisplay::Current() = {1, ofView * QORDegreeToRadian};
      std::vector<QORMathPoint2D> middles;
      for (const LegacyTextPiece& text : GetElement(feature)->Draw().texts) {
        const QORMathVector2D up(-text.direction.y, text.direction.x);
        EXPECT_TRUE(IsReadable(QORMath2x2Matrix::Rotation(ofView * QORDegreeToRadian) * text.direction));
        // A text turned by 180 degrees starts at its opposite corner, but its middle stays where
        // it was, so middles can be compared.
        const QORMathPoint2D middle = text.start + text.width / 2 * text.direction + text.height / 2 * up;
        // Undoes the symbol's own turn about (10, 20), which makes the first round, with both
        // angles 0, the measure for the others.
        middles.push_back(middle.Rotated({10, 20}, -ofSymbol * QORDegreeToRadian));
      }
      if (upright.empty()) upright = middles;
      ASSERT_EQ(middles.size(), 3u);
      for (std::size_t i = 0; i < middles.size(); ++i) EXPECT_LT(middles[i].DistanceTo(upright[i]), 1e-9);
    }
  LegacyDisplay::Current() = {};
}

TEST_F(KindsTest, KeepTheirAngleOnTheSheetWhenTheViewIsTurned) {
  const struct {
    QORISpecObject_var feature;
    bool turnsWithView;
  } cases[] = {{Make("DrwSimpleText", {"Deburr"}), false},
               {Make("DrwSimpleText", {"Deburr"}), true},
               {Make("DrwBalloon", {"1"}), false},
               {Make("DrwRough", {"1.6", "", "", "", "", ""}), true}};
  // A simple text keeps its angle on the sheet unless it is told otherwise, as here; the roughness
  // symbol turns with the view unasked.
  QORIDrwAnnotationComponent_var(cases[1].feature)->SetOrientationReference(1);
  QORIDftViewMakeUp_var(scene.view)->SetAngle(QORPI);
  for (const auto& each : cases) {
    each.feature->Build();
    // Angles are in the view: -90 in a view turned by 180 is 90 on the sheet, as before, while an
    // unchanged 90 has turned with the view.
    EXPECT_NEAR(GetPlace(each.feature)[2], each.turnsWithView ? 90 : -90, 1e-9) << &each - cases;
  }
}

// ---- Tolerance frames

class ToleranceFrameTest : public KindsTest {
 protected:
  // Each box as "row:content:first/second:text".
  std::vector<std::string> ShowBoxes() const {
    // The kind stands between the content and the pair: 1:2:2:2/30:0.1 is row 1, content 2, kind
    // 2, first 2, second 30 and text 0.1.
    std::vector<std::string> shown;
    for (const LegacyBox& box : GetElement(feature)->Boxes())
      shown.push_back(std::to_string(box.row) + ":" + std::to_string(box.content) + ":" + std::to_string(box.kind) +
                      ":" + std::to_string(box.first) + "/" + std::to_string(box.second) + ":" + box.text.bytes);
    return shown;
  }
  QORISpecObject_var feature = [this] {
    const QORISpecObject_var made = scene.Add("DrwGDT");
    QORIDrwAnnotationComponent_var(made)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
    return made;
  }();
  QORIDrwGDT_var frame = feature;
};

TEST_F(ToleranceFrameTest, KeepsItsRows) {
  // Neither call creates a row, so this tolerance and this datum are lost.
  frame->SetTolerance(1, 0, "0.1", 0);
  frame->AddDatumReference(1, "A", 0);
  EXPECT_EQ(frame->GetNbRow(), 0) << "rows begin with their characteristic";
  // Asking for row 7 of an empty frame leaves no gap: after both calls there is one row, with
  // characteristic 4.
  frame->SetToleranceType(7, 5);
  frame->SetToleranceType(1, 4);
  EXPECT_EQ(frame->GetNbRow(), 1);
  EXPECT_EQ(frame->GetToleranceType(1), 4);
  frame->AddDatumReference(1, "A", 0);
  frame->AddDatumReference(1, "B", 2);
  frame->SetDatumReference(1, 2, "C", 3);
  // The references close up: A and C become C alone, now first and still with modifier 3.
  frame->RemoveDatumReference(1, 1);
  EXPECT_EQ(frame->GetNbDatumReference(1), 1);
  QORUnicodeString datum;
  int modifier;
  frame->GetDatumReference(1, 1, datum, modifier);
  EXPECT_EQ(datum, "C");
  EXPECT_EQ(modifier, 3);
  // Past the last reference the output is cleared, not left at C.
  frame->GetDatumReference(1, 2, datum, modifier);
  EXPECT_TRUE(datum.IsNull());
}

TEST_F(ToleranceFrameTest, DrawsABoxForEachPart) {
  EXPECT_EQ(feature->Build(), 0);
  EXPECT_FALSE(GetElement(feature)) << "it says nothing yet";
  frame->SetToleranceType(1, 9);
  frame->SetTolerance(1, 1, "0.1", 1);
  frame->AddDatumReference(1, "A", 0);
  frame->AddDatumReference(1, "B", 2);
  // Row 2 gets the characteristic 0 and has no box for it; its one box holds the tolerance.
  frame->SetToleranceType(2, 0);
  frame->SetTolerance(2, 0, "0.05", 0);
  ASSERT_EQ(feature->Build(), 0);
  EXPECT_EQ(ShowBoxes(), (std::vector<std::string>{"1:1:1:1/11:", "1:2:2:2/30:0.1", "1:3:1:1/0:A", "1:3:1:2/31:B",
                                                   "2:2:0:0/0:0.05"}));
  EXPECT_EQ(GetElement(feature)->ParameterValue("SPTACT  "), 1);
  frame->Move(3, 4);
  EXPECT_EQ(GetPlace(feature), std::vector({3.0, 4.0, 0.0}));
  // Building again updates the element in place, and removing the feature takes it away too.
  feature->Build();
  EXPECT_EQ(CountElements(), 1);
  LifeCycleObject_var(feature)->remove(0);
  EXPECT_EQ(CountElements(), 0);
}

}  // namespace
