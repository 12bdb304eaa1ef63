// What other applications change of a dimension shows at once, is taken back by undo, and stays after loading.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_model/scene.h"

namespace {

// Runs edits on dimensions and compares text descriptions of the model from before and after them.
// Four tests hand a list of edits to Check, which runs each one as a step, undoes it, does it
// again and updates, and at the end closes and loads the document. The others compare
// descriptions, points or results themselves, where edits must be refused, must restore an earlier
// look, or must be undone together. Describe is the measure throughout Check, so a change that it
// doesn't tell of counts as invisible.
class DimensionEditsTest : public testing::Test {
 protected:
  struct Edit {
    const char* what;
    std::function<HRESULT()> run;
    // False is a demand too: the description must then stay exactly the same, as for a setting
    // that matters only to later edits.
    bool isVisible = true;
  };
  // The edits follow each other.
  void Check(const Dimension& dimension, const std::vector<Edit>& edits) const {
    const auto update = [](const Dimension& each) {
      // Marks the feature as out of date, so that the update that follows has a reason to work on
      // it.
      each.feature->SetUpToDate(0);
      each.feature->Update(nullptr);
    };
    for (const Edit& edit : edits) {
      SCOPED_TRACE(edit.what);
      const std::string before = Describe(dimension.model);
      {
        // The inner block ends the step before the result is described and Undo is called.
        const Step step;
        EXPECT_EQ(edit.run(), S_OK);
      }
      const std::string after = Describe(dimension.model);
      EXPECT_EQ(after != before, edit.isVisible);
      QORUndoManager::Undo();
      EXPECT_EQ(Describe(dimension.model), before) << "undone";
      // Leaves the edit in force, since the next one in the list starts from it.
      QORUndoManager::Redo();
      EXPECT_EQ(Describe(dimension.model), after) << "done again";
      update(dimension);
      EXPECT_EQ(Describe(dimension.model), after) << "updated";
      EXPECT_FALSE(dimension.IsMarked());
    }
    // Has to be taken before the document is closed, as the loaded dimension is compared with it.
    const std::string last = Describe(dimension.model);
    QORDocument* const document = QORILinkableObject_var(scene.GetContainer())->GetDocument();
    document->Close();
    document->Load();
    QORListValQORBaseUnknown_var found;
    scene.GetContainer()->ListMembers("QORIDrwDimDimension", found);
    // The dimension is looked up anew after loading, by its interface and not by its identity. A
    // test that calls Check may therefore have only one dimension in its scene.
    ASSERT_EQ(found.Size(), 1);
    // One object stands for all three handles of a Dimension.
    const Dimension loaded{found[1], found[1], found[1]};
    EXPECT_EQ(Describe(loaded.model), last) << "loaded";
    update(loaded);
    EXPECT_EQ(Describe(loaded.model), last) << "loaded and updated";
  }
  const DimensionScene scene;
};

TEST_F(DimensionEditsTest, OfAForeshortenedRadius) {
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({50, 50}, 100)}, {110, 110});
  const QORISpecObject_var axis = scene.Line({50, -200}, {50, 200});
  const QORIAnnDimensionLineForeshortenedEditor_var editor = radius.feature;
  Check(radius, {{"foreshortened", [&] { return editor->SetForeshorten(1); }},
                 {"value elsewhere", [&] { return editor->SetValueLocationMode(1); }},
                 {"other segments", [&] { return editor->SetSegmentOrientationMode(1); }},
                 {"angle", [&] { return editor->SetForeShortenAngle(35); }},
                 {"ratio", [&] { return editor->SetForeShortenSymbolRatio(0.3); }},
                 {"keeps its begin point", [&] { return editor->SetMoveBehavior(2); }, false},
                 {"begin point",
                  [&] {
                    // This point is 1 beside the axis at x = 50, so tying it to the axis in the
                    // next edit can be seen. Taking it off again must leave it where it is.
                    return editor->SetBeginingPointReferencePosition({51, 80});
                  }},
                 {"on an axis", [&] { return editor->SetBeginingPointReference(axis); }},
                 {"off the axis", [&] { return editor->Isolate(); }, false},
                 {"whole again", [&] { return editor->SetForeshorten(0); }}});
}

// What a whole line had, a leader or a second part, is there again when it is whole.
TEST_F(DimensionEditsTest, ForeshortenALineThatHadALeader) {
  for (const int representation : {DimLineTwoParts, DimLineLeaderOnePart, DimLineLeaderTwoParts}) {
    const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({50, 50}, 100)}, {110, 110});
    const QORIAnnDimensionLineForeshortenedEditor_var editor = radius.feature;
    editor->SetForeshorten(1);
    // Recorded while the line is still plain. Whatever representation the whole line gets
    // afterwards, foreshortening it again must give this same picture.
    const std::string foreshortened = Describe(radius.model);
    editor->SetForeshorten(0);
    radius.GetLine()->SetRepresentation(representation);
    radius.feature->SetUpToDate(0);
    radius.feature->Update(nullptr);
    // Recorded after a forced update, so that it holds the line as drawn with the new
    // representation.
    const std::string whole = Describe(radius.model);
    editor->SetForeshorten(1);
    EXPECT_EQ(Describe(radius.model), foreshortened) << representation;
    radius.dimension->PositionFromPoint({110, 112}, DimMovesValue, DimSectorKept);
    EXPECT_EQ(Describe(radius.model), foreshortened) << "its value would cover the jog";
    radius.dimension->PositionFromPoint({120, 100}, DimMovesLineAndValue, DimSectorFromPoint);
    // Moves the line back to the place it was made at; otherwise the whole line could not match
    // its earlier description.
    radius.dimension->PositionFromPoint({110, 110}, DimMovesLineAndValue, DimSectorFromPoint);
    editor->SetForeshorten(0);
    EXPECT_EQ(Describe(radius.model), whole) << representation;
  }
}

// It is drawn from side to side, so its line can be cut off and may have a leader.
TEST_F(DimensionEditsTest, ThatMakeADiameterOfAForeshortenedRadius) {
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({50, 50}, 100)}, {110, 110});
  const double cut[] = {50, 50};
  ASSERT_EQ(QORIAnnDimensionLineForeshortenedEditor_var(radius.feature)->SetForeshorten(1), S_OK);
  // The edit is the argument, so it has run by the time the body updates the feature. Its own
  // result is passed on, and Check sees the picture after the update.
  const auto updated = [&](HRESULT result) {
    radius.feature->SetUpToDate(0);
    radius.feature->Update(nullptr);
    return result;
  };
  Check(radius, {{"diameter", [&] { return radius.model->SwapRadiusDiameter(); }},
                 {"cut off", [&] { return updated(radius.dimension->SetClipping(cut, 2)); }},
                 {"whole again", [&] { return updated(radius.dimension->RemoveClipping()); }},
                 {"with a leader", [&] {
                    // The result of this call isn't looked at; whether it worked shows in the
                    // description, which has to change.
                    radius.GetLine()->SetRepresentation(DimLineLeaderOnePart);
                    return updated(S_OK);
                  }}});
}

// Whatever else has happened to the dimension before.
TEST_F(DimensionEditsTest, PutsTheBeginPointWhereItWasWanted) {
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({50, 50}, 100)}, {110, 110});
  const QORIAnnDimensionLineForeshortenedEditor_var editor = radius.feature;
  editor->SetForeshorten(1);
  editor->SetMoveBehavior(2);
  // The points are set one after another on the same dimension, so each one starts from where the
  // last left it and not from a new radius.
  for (const QORMathPoint2D& wanted : {QORMathPoint2D(50, 80), {40, 70}, {30, 60}}) {
    EXPECT_EQ(editor->SetBeginingPointReferencePosition(wanted), S_OK);
    QORUpdateContainer(scene.GetContainer());
    QORMathPoint2D drawn;
    // Read back after the update, so this is the point in use and not merely the one asked for.
    EXPECT_EQ(editor->GetCenterPoint(drawn), S_OK);
    EXPECT_LT(drawn.DistanceTo(wanted), 1e-6) << "it begins at " << drawn.x << ", " << drawn.y;
  }
}

// A size that an application has got wrong: 0 / 0, or 1 / 0.
TEST_F(DimensionEditsTest, OfWhatIsNoNumberAreRefused) {
  // The line is 40 across and 30 up, so its length is 50, the value that must still be there at
  // the end.
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {40, 30})}, {20, 40});
  const QORIDrwTextProperties_var text = length.feature;
  const std::string before = Describe(length.model);
  for (const double bad : {std::nan(""), HUGE_VAL}) {
    const double direction[] = {bad, 1};
    // The calls run in this order while the array is filled, and all of them before the first
    // result is checked.
    const std::pair<const char*, HRESULT> results[] = {
        {"angle", length.model->SetModesAndOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, nullptr, bad)},
        {"direction", length.model->SetModesAndRecompute(DrwDimDirectionMeasure, DrwDimDirectionRep, direction)},
        {"angle of the line", length.GetLine()->SetLineModeAndOrientation(DrwDimDirectionRep, nullptr, bad)},
        {"place", length.dimension->PositionFromPoint({0, bad}, DimMovesLineAndValue, DimSectorFromPoint)},
        {"size", text->SetFontSize(bad)},
        {"ratio", text->SetFontRatio(bad)},
        {"spacing", text->SetCharacterSpacing(bad)}};
    for (const auto& [what, result] : results) EXPECT_EQ(result, E_INVALIDARG) << what << " " << bad;
    // No result is checked here, so a refusal can be told only from the unchanged description
    // below.
    length.dimension->SetOverrunFromPoint({bad, bad});
    length.feature->SetUpToDate(0);
    length.feature->Update(nullptr);
    EXPECT_EQ(Describe(length.model), before) << bad;
    EXPECT_EQ(length.GetValue(), 50);
  }
}

TEST_F(DimensionEditsTest, OfAFalseValue) {
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance,
                                           {scene.Line({0, 0}, {100, 0}), scene.Line({0, 40}, {80, 40})}, {120, 10});
  const QORIAnnDimensionValueEditor_var editor = distance.feature;
  // The order matters. Choosing a number shows nothing new until the number is given, but choosing
  // a text is seen at once, because 1234.5678 is then still on display and has to go. The last
  // edit brings back the measured value.
  Check(distance, {{"a number, not yet told", [&] { return editor->SetFakeMode(DimFakeNumber); }, false},
                   {"the number", [&] { return editor->SetFakeMainNumValue(1234.5678); }},
                   {"a text, not yet told", [&] { return editor->SetFakeMode(DimFakeText); }},
                   {"the text", [&] { return editor->SetFakeMainValue("see table"); }},
                   {"true", [&] { return editor->SetFakeMode(DimNotFake); }}});
}

TEST_F(DimensionEditsTest, OfAChamfer) {
  const QORIDrwDimDimension_var made = scene.MakeChamfer();
  ASSERT_TRUE(made);
  const QORIDftDimChamfer_var editor = made;
  // The edit runs first, as the argument, and the update follows within the same step, so one Undo
  // must take back both. If the update fails, E_FAIL hides the result of the edit and Check
  // reports it.
  const auto show = [&](HRESULT result) {  // these changes show at the next update
    return QORUpdateContainer(scene.GetContainer()) == S_OK ? result : E_FAIL;
  };
  // Each edit is expected to be visible, so none may choose what is already in force when its turn
  // comes.
  Check({made, made, made}, {{"length", [&] { return show(editor->SetChamferValFormat(ChfLength)); }},
                             {"angle and length", [&] { return show(editor->SetChamferValFormat(ChfAngleLength)); }},
                             {"both lengths", [&] { return show(editor->SetChamferValFormat(ChfLengthLength)); }},
                             {"by lengths", [&] { return show(editor->SetChamferRepType(ChfRepByLengths)); }},
                             {"one leader", [&] { return show(editor->SetChamferRepType(ChfRepTwo)); }}});
}

// Who checks a drawing reads and refreshes what a step has changed before the drawing is updated.
TEST_F(DimensionEditsTest, AreUndoneAsAWholeWhoeverLooksAtThemBefore) {
  const QORIDrwDimDimension_var chamfer = scene.MakeChamfer();
  const QORISpecObject_var edge = scene.Line({0, 0}, {40, 0});
  QORUnicodeString words = "Deburr";
  const QORIDrwSimpleText_var note =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(20, 3, JustifyLeft, 3.5, 1, &words, nullptr);
  note->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint);
  // Brings chamfer and note up to date before they are described, so that the later differences
  // come from the step alone.
  ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
  const auto describe = [&] {
    QORMathPoint2D place;
    note->GetPosition(place.x, place.y);
    return Describe(chamfer) + " note " + std::to_string(place.x) + " " + std::to_string(place.y);
  };
  const std::string before = describe();

  using Look = std::function<void(const QORBaseUnknown_var&)>;
  // Each look takes the handle type it works with, and the handle passed in is converted on the
  // call. Reading must fail with E_FAIL, as this chamfer was given no false value.
  const std::pair<const char*, Look> looks[] = {
      {"read",
       [&](const QORBaseUnknown_var&) {
         QORUnicodeString text;
         EXPECT_EQ(QORIAnnDimensionValueEditor_var(chamfer)->GetFakeMainValue(text), E_FAIL);
       }},
      {"refreshed", [](const QORIDrwTextProperties_var& each) { each->Refresh(QORDrwRefreshContext(1)); }},
      {"built", [](const QORIDrwAnnotationComponent_var& each) { each->Build(); }}};
  for (const auto& [what, look] : looks) {
    {
      // Only the two edits belong to the step: the chamfer's look, and the edge the note is
      // attached to, which goes from height 0 up to 10 and 15. The looks and the update come after
      // it has ended.
      const Step step;
      QORIDftDimChamfer_var(chamfer)->SetChamferRepType(ChfRepOne);
      const double start[] = {0, 10}, end[] = {40, 15};
      QORSketchServices::SetLine(edge, start, end);
    }
    look(chamfer);
    look(note);
    EXPECT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    // Makes sure that there is something to undo; without it the last check could pass on a step
    // that did nothing.
    EXPECT_NE(describe(), before) << what;
    QORUndoManager::Undo();
    // A single Undo has to be enough for chamfer and note, so neither the look nor the update may
    // leave a change behind. The next look relies on this too, as it starts from the same state.
    EXPECT_EQ(describe(), before) << what;
  }
}

}  // namespace
