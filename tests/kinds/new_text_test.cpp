// New texts: where they come from, what they take over from a default instance, and what is left of those that fail.
#include <limits>

#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"

namespace {

// Makes texts, balloons, tolerances, datum symbols, coordinate dimensions and leaders through
// their factories and checks what then stands in the drawing. Write makes one plain text and gives
// null when that is refused, so it serves for both outcomes. Tests that look for leftovers count
// the features before and after, with everything made in between refused, removed or undone.
// Defaults sit in a catalog outside the scene, so DefaultInstance registers one and withdraws it
// when its scope ends.
class NewTextTest : public KindsTest {
 protected:
  static QORIDrwSimpleText_var Write(QORBaseUnknown* context) {
    QORUnicodeString text = "Drill";
    return QORDrwSimpleTextFactory(context).CreateFeatText(10, 20, JustifyCenter, 7, 1, &text, nullptr);
  }
  QORBaseUnknown* view = scene.view;
};

TEST_F(NewTextTest, HaveLayersThatStay) {
  QORLayer::SetCurrentLayer(5);
  const QORLayer* fifth = QORLayer::GetCurrentLayer();
  QORLayer::SetCurrentLayer(6);
  EXPECT_EQ(QORLayer::GetCurrentLayer()->GetNumber(), 6);
  QORLayer::SetCurrentLayer(5);
  // Compares pointers, not numbers: a layer must stay the same object after another one was
  // current.
  EXPECT_EQ(QORLayer::GetCurrentLayer(), fifth);
}

TEST_F(NewTextTest, AreWhatWasAskedFor) {
  QORLayer::SetCurrentLayer(17);
  QORUnicodeString lines[] = {"Drill", "", "and ream"};
  const QORISpecObject_var feature =
      QORDrwSimpleTextFactory(view).CreateFeatText(10, 20, JustifyRight, 7, 3, lines, nullptr);
  const QORIDrwSimpleText_var text = feature;
  ASSERT_TRUE(text);
  // Pieces of text count from 1. The empty second line must keep its place, or "and ream" would
  // move up.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(text->GetSubText(i + 1)->GetText(0), lines[i]);
  EXPECT_FALSE(text->GetSubText(4));
  EXPECT_EQ(text->GetJustification(), JustifyRight);
  QORMathPoint2D place;
  text->GetPosition(place.x, place.y);
  EXPECT_EQ(place, QORMathPoint2D(10, 20));

  using Characters = std::tuple<double, double, int, double, double>;
  // The names are bound to the parts of the tuple by reference, so the call fills it directly and
  // two styles can be compared with one ==.
  const auto getCharacters = [](const QORIDrwTextStyle_var& style) {
    Characters all;
    auto& [height, width, ratioMode, slant, spacing] = all;
    style->GetCharParameters(height, width, ratioMode, slant, spacing);
    return all;
  };
  // A bare text style gives the standard's values. The text made with height 0 must match it
  // fully, so 0 means that no height was asked for.
  Characters expected = getCharacters(QORTextFactory::CreateTextStyle(scene.GetContainer()));
  const QORIDrwSimpleText_var withoutHeight =
      QORDrwSimpleTextFactory(view).CreateFeatText(10, 20, JustifyRight, 0, 3, lines, nullptr);
  EXPECT_EQ(getCharacters(withoutHeight->GetGlobalTextStyle()), expected);
  // The height comes first in the tuple; the other four values must still be the standard's.
  std::get<0>(expected) = 7;
  EXPECT_EQ(getCharacters(text->GetGlobalTextStyle()), expected) << "only the height was given";

  QORVisPropertiesValues look;
  int layer = 0;
  // The text must have taken the layer that was current when it was made, without being told.
  QORIVisProperties_var(feature)->GetPropertiesAtt(look, VisLayer, VisGeomWhole);
  look.GetLayer(layer);
  EXPECT_EQ(layer, 17);
}

// While it lives, new annotations of that type are copied from this one.
class DefaultInstance {
 public:
  explicit DefaultInstance(const QORISpecObject_var& instance, const char* name = "")
      : type_(instance->GetType()), name_(name) {
    QORFeatureCatalog::SetDefault(type_, name_, instance);
  }
  // Sets the default to none and doesn't bring back an earlier one, so two of these for the same
  // type and name must not overlap.
  ~DefaultInstance() { QORFeatureCatalog::SetDefault(type_, name_, nullptr); }

 private:
  QORUnicodeString type_, name_;
};

TEST_F(NewTextTest, CopyADefaultInstanceButNotWhatItSaysOrPointsAt) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  QORUnicodeString lines[] = {"Old", "words"}, text = "New";
  const QORISpecObject_var note = QORDrwSimpleTextFactory(view).CreateFeatText(1, 2, JustifyLeft, 5, 2, lines, nullptr);
  const QORISpecObject_var balloon = QORDrwBalloonFactory(view).CreateBalloon(1, 2, 3, 4, lines[0]);
  const QORISpecObject_var tolerance = QORDrwGDTFactory(view).CreateGDT(1, 2);
  QORIDrwGDT_var(tolerance)->SetToleranceType(1, 5);
  QORIDrwGDT_var(tolerance)->AddDatumReference(1, "A", 0);
  // Gives each model a leader with its own symbol and links to a line, so each thing that must not
  // be copied is there to be noticed.
  for (const QORISpecObject_var& each : {note, balloon, tolerance}) {
    AddLeader(each, 5, 5);
    QORIDrwEltWithLeader_var(each)->GetLeader(1)->SetSymbol(SymFilledCircle);
    const QORIDrwAnnotation_var tied = each;
    ASSERT_EQ(tied->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
    ASSERT_EQ(tied->SetAssociativePosition(line, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    each->Build();
  }
  // The elements are constructed in place. A temporary copy would withdraw the default again in
  // its destructor.
  const DefaultInstance defaults[] = {DefaultInstance(note), DefaultInstance(balloon), DefaultInstance(tolerance)};
  // Counted with the models in place, so only what the new ones bring along can make a difference.
  const int before = CountFeatures();

  // The second text has no lines and a null pointer, which is allowed as the count is 0; it must
  // come out empty and not with the model's words.
  const QORISpecObject_var made[] = {
      QORDrwSimpleTextFactory(view).CreateFeatText(30, 40, JustifyLeft, 5, 1, &text, nullptr),
      QORDrwSimpleTextFactory(view).CreateFeatText(30, 40, JustifyLeft, 5, 0, nullptr, nullptr),
      QORDrwBalloonFactory(view).CreateBalloon(1, 2, 30, 40, text), QORDrwGDTFactory(view).CreateGDT(1, 2)};
  const char* shown[] = {"New", "", "New", ""};
  for (int i = 0; i < 4; ++i) {
    SCOPED_TRACE(i);
    made[i]->Build();
    EXPECT_EQ(Show(made[i]), shown[i]);
    // Neither link may be inherited, or the new one would jump to the model's line when built.
    EXPECT_FALSE(made[i]->GetAttribute("AssocPos")->IsValued());
    EXPECT_FALSE(made[i]->GetAttribute("AssocOri")->IsValued());
  }
  EXPECT_EQ(QORIDrwEltWithLeader_var(made[0])->GetNbLeader(), 0);
  // A balloon comes with a leader of its own. Exactly one means that the model's leaders weren't
  // added to it.
  ASSERT_EQ(QORIDrwEltWithLeader_var(made[2])->GetNbLeader(), 1);
  EXPECT_EQ(QORIDrwEltWithLeader_var(made[2])->GetLeader(1)->GetSymbol(), SymFilledCircle) << "as its model has it";
  EXPECT_EQ(QORIDrwGDT_var(made[3])->GetNbDatumReference(1), 0);
  // Clearing the words in the copy must not reach back into the model.
  EXPECT_EQ(Show(note), "Old|words");
  for (const QORISpecObject_var& each : made) LifeCycleObject_var(each)->remove(0);
  EXPECT_EQ(CountFeatures(), before) << "nothing is left that belongs to nobody";
}

TEST_F(NewTextTest, ShowCoordinatesOnceWhereTheyAreCopied) {
  const QORISpecObject_var line = scene.Line({10, 0}, {40, 5});
  const auto measure = [&] {
    double pick[] = {30, 4}, place[] = {50, 50};
    QORIDrwCoordDimension_var made;
    QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, line, place, made, 0);
    return QORISpecObject_var(made);
  };
  const DefaultInstance model(measure());
  const int before = CountFeatures();
  const QORISpecObject_var copy = measure();
  // If the model's lines were kept beside the new ones, each coordinate would appear twice.
  EXPECT_EQ(Show(copy), "X = 40mm|Y = 5mm");
  LifeCycleObject_var(copy)->remove(0);
  EXPECT_EQ(CountFeatures(), before);
}

TEST_F(NewTextTest, AreNotMadeWhereThereIsNoPlace) {
  // Comparisons with a NaN are false, so a plain range test can let it through. It is put into a
  // different argument from call to call.
  constexpr double nowhere = std::numeric_limits<double>::quiet_NaN();
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const int before = CountFeatures();
  QORUnicodeString text = "A";
  // Only the first of the six texts is filled; the others are empty strings.
  const QORUnicodeString roughness[6] = {"3.2"};
  EXPECT_FALSE(QORDrwSimpleTextFactory(view).CreateFeatText(1, nowhere, JustifyLeft, 5, 1, &text, nullptr));
  EXPECT_FALSE(QORDrwBalloonFactory(view).CreateBalloon(nowhere, 0, 1, 2, text));
  EXPECT_FALSE(QORDrwDatumFeatureFactory(view).CreateDatumFeature(0, 0, nowhere, 2, text));
  EXPECT_FALSE(QORDrwDatumTargetFactory(view).CreateDatumTarget(0, nowhere, 1, 2, text, text, 0));
  EXPECT_FALSE(QORDrwGDTFactory(view).CreateGDT(nowhere, 0));
  EXPECT_FALSE(QORDrwRoughnessFactory(view).CreateDrwRoughness(nowhere, 0, roughness));
  double pick[] = {0, 0}, place[] = {nowhere, 5};
  QORIDrwCoordDimension_var coordinates;
  EXPECT_TRUE(FAILED(QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, line, place, coordinates, 0)));
  EXPECT_EQ(CountFeatures(), before);
}

TEST_F(NewTextTest, MakePartsAnewWhateverDefaultsThereAre) {
  const QORIContainer_var drawing = scene.GetContainer();
  const QORISpecObject_var tolerance = Make("DrwGDT", {});
  QORIDrwGDT_var(tolerance)->SetToleranceType(1, 5);
  const QORIDrwSubText_var piece = QORTextFactory::CreateSubText(drawing);
  // A fresh piece has a scoring of 0, so a 2 further down would give away a copy of this default.
  piece->SetScoring(2);
  const DefaultInstance defaults[] = {DefaultInstance(tolerance), DefaultInstance(piece)};
  EXPECT_EQ(QORTextFactory::CreateGDT(drawing)->GetNbRow(), 0);
  EXPECT_EQ(QORTextFactory::CreateSubText(drawing)->GetScoring(), 0);

  // Only datum symbols are copied, into the drawing that is to have them.
  const QORISpecObject_var target = Make("DrwDatumTarget", {"10", "A1"});
  AddLeader(target, 5, 5);
  target->Build();
  // Registered under a name this time, unlike the defaults above.
  const DefaultInstance model(target, "DrwDatumTarget");
  const Scene other;
  const QORIDrwDatumTarget_var copy = QORTextFactory::CreateDatumTarget(other.GetContainer());
  const QORISpecObject_var feature = copy;
  EXPECT_TRUE(feature->GetFeatContainer() == other.GetContainer());
  // Joined, so that one comparison shows both halves of the symbol to be empty.
  EXPECT_EQ(copy->GetFirstText() + copy->GetSecondText(), "");
  EXPECT_EQ(QORIDrwEltWithLeader_var(copy)->GetNbLeader(), 0);
  EXPECT_FALSE(GetElement(feature)) << "the other one is drawn by it";
}

TEST_F(NewTextTest, LeadLeadersThroughTheirPoints) {
  QORMathPoint2D end(1, 2), bend(5, 6);
  QORListPtrQORMathPoint2D points;
  // The cast gives the three entries one type, without which the list in braces couldn't be
  // deduced.
  for (QORMathPoint2D* point : {&end, static_cast<QORMathPoint2D*>(nullptr), &bend}) points.Append(point);
  const QORIContainer_var drawing = scene.GetContainer();
  const auto getVersion = [](const QORISpecObject_var& leader) {
    // Takes the top eight bits of the attribute and drops the lower 24: a value of 20 << 24 plus
    // any small number gives 20.
    return leader->GetAttribute("LeadAngletype")->GetInt() >> 24;
  };
  // Two factories with their arguments in different order have to make the same leader, so both go
  // through the same checks.
  for (const QORIDrwLeader_var& leader : {QORAnnLeaderFactory::CreateLeader(drawing, 5, points, SymFilledArrow),
                                          QORTextFactory::CreateLeader(5, points, SymFilledArrow, drawing)}) {
    ASSERT_EQ(leader->GetNbPoint(), 3) << "a missing point keeps its place";
    EXPECT_EQ(leader->GetPoint(1), end);
    EXPECT_EQ(leader->GetPoint(3), bend);
    int anchor = 0, second = 0;
    leader->GetAnchor(anchor, second);
    EXPECT_EQ(anchor, 5);
    EXPECT_EQ(leader->GetSymbol(), SymFilledArrow);
    EXPECT_EQ(getVersion(leader), 20);
  }
  const QORIAnn3DLeader_var inSpace = QORAnnLeaderFactory::Create3DLeader(drawing, 3, 1, 2, 3, SymFilledArrow);
  EXPECT_EQ(inSpace->GetPoint(1), QORMathPoint(1, 2, 3));
  EXPECT_EQ(getVersion(inSpace), 20);
}

TEST_F(NewTextTest, LeaveNothingOfWhatFailsOrIsUndone) {
  // The handle outlives the view, which gives the factory something that isn't null but can't be
  // drawn on either.
  const QORIView_var deleted = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Deleted view");
  LifeCycleObject_var(deleted)->remove(0);
  LifeCycleObject_var(Write(view))->remove(0);  // the drawing's standard is there from now on
  const int before = CountFeatures();
  EXPECT_FALSE(Write(nullptr));
  EXPECT_FALSE(Write(deleted));
  // Three lines are announced but none given. Unlike a null with a count of 0, this must be
  // refused.
  EXPECT_FALSE(QORDrwSimpleTextFactory(view).CreateFeatText(1, 2, JustifyLeft, 5, 3, nullptr, nullptr));
  EXPECT_FALSE(QORDrwRoughnessFactory(view).CreateDrwRoughness(1, 2, nullptr));
  EXPECT_FALSE(QORDrwRoughnessFactory(view).CreateDrwRoughness(1, 2, 3.5, nullptr, 2, 1, 1));
  QORDocument* document = QORILinkableObject_var(scene.drawing)->GetDocument();
  document->Close();
  EXPECT_FALSE(Write(view));
  // Loaded again before counting, so that the count covers the same drawing as the one at the
  // start.
  document->Load();
  EXPECT_EQ(CountFeatures(), before);

  QORUndoManager::Begin();
  const QORISpecObject_var text = Write(view);
  // Built within the transaction, so that Undo has a drawn element to take back as well as a
  // feature.
  text->Build();
  QORUndoManager::Commit();
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_EQ(CountFeatures(), before);
  EXPECT_EQ(CountElements(), 0);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  // The handle from before the undo must reach the restored text.
  EXPECT_EQ(Show(text), "Drill");
  EXPECT_TRUE(QORIDrwSubscriber_var(text)->IsConnected()) << "to its activity";
}

}  // namespace
