// Texts on the sheet: what their element says, where it stands, and that there is one of it.
#include "interfaces/text.h"

#include <limits>

#include "host/features/undo.h"
#include "host/legacy/text_drawing.h"
#include "interfaces/public.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/kinds/annotation.h"
#include "tests/views/plate.h"

namespace {

// Follows a simple text from its words to the element on the sheet: most tests change the feature,
// call Build and read the result through GetElement, Show or GetPlace. The two members are handles
// to one annotation, so what is written through text shows in feature; feature must stay declared
// first, because text is initialised from it. Words, frames and styles reach the element with a
// Build, whereas moves and turns are expected to reach it at once.
class TextTest : public KindsTest {
 protected:
  QORISpecObject_var feature = Make("DrwSimpleText", {"Drill", "and ream"});
  QORIDrwSimpleText_var text = feature;
};

TEST_F(TextTest, IsDrawnAsItSays) {
  text->SetAnchor(2, 0);
  text->SetAnchor(3, -1);
  text->SetJustification(2);
  text->SetGlobalTextScoring(1);
  EXPECT_EQ(feature->Build(), 0);
  EXPECT_EQ(Show(feature), "Drill|and ream");
  // The place is x, y and angle; these are the values with which the fixture's text starts.
  EXPECT_EQ(GetPlace(feature), std::vector({10.0, 20.0, 90.0}));
  const LegacyText* element = GetElement(feature);
  EXPECT_EQ(element->Kind(), LegacyText::Text);
  // The parameter names are padded with blanks to eight characters, and the blanks belong to the
  // key.
  for (const auto& [parameter, value] :
       {std::pair("SPTACT  ", 9), {"SJUSTE  ", 2}, {"USCWHO  ", 2}, {"UNBWHO  ", 1}, {"UVISUA  ", 1}})
    EXPECT_EQ(element->ParameterValue(parameter), value) << parameter;

  AddLeader(feature, 0, 0);
  feature->Build();
  // The leader changes the kind of the element. The count of 1 below shows that the new element
  // replaces the plain one and does not join it.
  EXPECT_EQ(GetElement(feature)->Kind(), LegacyText::TextWithLeader);
  EXPECT_EQ(GetElement(feature)->Leaders().size(), 1u);
  EXPECT_EQ(CountElements(), 1);
}

TEST_F(TextTest, StandsInItsFrame) {
  const QORIDrwAnnFrame_var frame = QORTextFactory::CreateFrame(scene.GetContainer());
  text->SetGlobalFrame(frame);
  // Each row gives the frame type and the two parameters expected after a Build. FrameNone brings
  // UNBWHO down from 2 to 1 but leaves UNMENC2 at the 10 of the oblong frame, so the second value
  // alone does not tell whether there is a frame.
  for (const auto& [type, hasFrame, drawn] :
       {std::tuple(FrameOblong, 2, 10), {FrameNone, 1, 10}, {FrameDiamond, 2, 5}, {FrameLeftFlag, 2, 5}}) {
    frame->SetFrameType(type);
    feature->Build();
    EXPECT_EQ(GetElement(feature)->ParameterValue("UNBWHO  "), hasFrame) << type;
    EXPECT_EQ(GetElement(feature)->ParameterValue("UNMENC2 "), drawn) << type;
  }
}

TEST_F(TextTest, ChangesItsPieces) {
  const QORIDrwSubText_var piece = QORTextFactory::CreateSubText(scene.GetContainer());
  piece->SetText("twice");
  text->SetSubText(3, 0, piece);
  text->RemoveSubText(0, 0);
  text->SetSubText(2, 0, piece);
  EXPECT_FALSE(text->GetSubText(0));
  EXPECT_FALSE(text->GetSubText(3));
  feature->Build();
  EXPECT_EQ(Show(feature), "Drill|twice");
  text->RemoveSubText(2, 7);
  text->RemoveSubText(1, 7);
  feature->Build();
  EXPECT_EQ(Show(feature), "Drill|twice") << "without text it keeps its last element";
  // The text has lost both its lines by now and must still answer with a spacing other than 0.
  EXPECT_NE(text->GetLineSpacing(), 0);
}

TEST_F(TextTest, MovesAndTurnsWithItsElement) {
  feature->Build();
  const LegacyText* element = GetElement(feature);
  text->Move(5, -5);
  // No Build comes between the move and this check: 10 + 5 and 20 - 5 give 15 and 15, and the
  // angle stays.
  EXPECT_EQ(GetPlace(feature), std::vector({15.0, 15.0, 90.0}));
  EXPECT_EQ(GetElement(feature), element) << "a move makes no new one";
  text->Rotate(-90);
  // The turn is added to the angle, 90 - 90 = 0, and leaves the position alone.
  EXPECT_EQ(GetPlace(feature), std::vector({15.0, 15.0, 0.0}));
  EXPECT_EQ(CountElements(), 1);
}

// A headline is larger than the lines below it, also on a panel of twice the size. Two lines may share their
// characters.
TEST_F(TextTest, KeepsTheProportionsOfItsLinesWhenItIsScaled) {
  AddPiece(feature, "by hand");
  const QORIDrwTextStyle_var large = QORTextFactory::CreateTextStyle(scene.GetContainer());
  large->SetCharParameters(8, 4, 0, 0, 0);
  for (const int line : {1, 3}) text->GetSubText(line)->SetTextStyle(large);
  const auto getHeights = [this] {
    feature->Build();
    std::vector<double> heights;
    for (const LegacySegment& segment : GetElement(feature)->Segments()) heights.push_back(segment.height);
    return heights;
  };
  ASSERT_EQ(getHeights(), (std::vector<double>{8, 5, 8}));
  QORIMove2D_var(feature)->Move(QORMathTransformation2D({{2, 0}, {0, 2}}, {}));
  EXPECT_EQ(getHeights(), (std::vector<double>{16, 10, 16}));
}

TEST_F(TextTest, StaysWhereItIsWhenItIsSentNowhere) {
  feature->Build();
  constexpr double nowhere = std::numeric_limits<double>::quiet_NaN(), tooFar = std::numeric_limits<double>::infinity();
  const QORIDftBalloon_var balloon = Make("DrwBalloon", {"1"});
  // Arithmetic never leads back from NaN, and no finite move brings a text back from infinity, so
  // one such number let in would lose the place for good.
  for (const double bad : {nowhere, tooFar}) {
    text->SetPosition(bad, 1);
    text->Move(0, bad);
    text->Rotate(bad);
    text->InitPosition(1, 1, bad);
    QORIMove2D_var(feature)->Move(QORMathTransformation2D({}, {bad, 0}));
    // A matrix of zeros is finite, but it would shrink the text to a point and cannot be inverted.
    QORIMove2D_var(feature)->Move(QORMathTransformation2D({{0, 0}, {0, 0}}, {}));
    EXPECT_EQ(feature->Build(), 0);
    // The answers of the moves are not looked at, so the unchanged place is what shows that they
    // had no effect.
    EXPECT_EQ(GetPlace(feature), std::vector({10.0, 20.0, 90.0}));
    EXPECT_EQ(QORIDrwTextProperties_var(feature)->SetFontSize(bad), E_INVALIDARG);

    // One finite coordinate does not save the pair.
    const double place[] = {1, bad};
    EXPECT_EQ(balloon->SetPosition(place, DftNoAssociativity), E_INVALIDARG);
    EXPECT_EQ(balloon->Move(place, DftNoAssociativity), E_INVALIDARG);
    EXPECT_EQ(balloon->SetOrientation(bad), E_INVALIDARG);
    EXPECT_EQ(balloon->Rotate(bad), E_INVALIDARG);
  }
}

TEST_F(TextTest, FollowsALineInOneBuild) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 10});
  ASSERT_EQ(text->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
  feature->Build();
  // The line rises by 10 over 10, which is 45 degrees. A single Build must bring that angle to the
  // element.
  EXPECT_NEAR(GetPlace(feature)[2], 45, 1e-9);
}

TEST_F(TextTest, KeepsALeaderSquareOnItsLineInAMove) {
  const QORIDrwLeader_var leader = AddLeader(feature, 5, 0);
  // The leader goes from (5, 0) on the line to (5, 8), straight above it, so it already meets the
  // line at a right angle and the Build has nothing to correct.
  leader->AddPoint({5, 8});
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  ASSERT_EQ(leader->SetPointedElement(line), S_OK);
  const QORIDrwAssociativityFactory_var factory = leader;
  QORIDrwAssociativeOrientation_var end;
  const auto out = end.ReceiveAny();
  ASSERT_EQ(factory->CreateAssociativeOrientation({5, 0}, line, AssNearestPoint, out.iid, out.object), S_OK);
  feature->Build();
  EXPECT_LT(leader->GetPoint(2).DistanceTo({5, 8}), 1e-9);
  // Point 2 goes to (5, 9), still above the foot at (5, 0). When the text then moves by (1, 2),
  // the point must stay there: shifted along with the text it would come to (6, 11) and the leader
  // would lean.
  leader->ReplacePoint(2, {5, 9});
  text->Move(1, 2);
  EXPECT_LT(leader->GetPoint(2).DistanceTo({5, 9}), 1e-9);
  // The right angle is kept with the two points there are, without a third one as a corner.
  EXPECT_EQ(GetElement(feature)->Leaders()[0].points.size(), 2u);
}

TEST_F(TextTest, HidesALeaderThatItsNewWordsCover) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  text->InitPosition(0, 0, 0);
  text->SetAnchor(0, 1);
  ASSERT_EQ(text->SetAssociativePosition(line, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  // The leader ends at (60, 0), in the direction in which the text runs from the origin. "Drill"
  // stops short of that point, and the longer words below reach over it.
  AddLeader(feature, 60, 0);
  const QORIDrwEltWithLeader_var leaders = feature;
  feature->Build();
  EXPECT_EQ(leaders->GetLeadersVisualization(), 1);
  EXPECT_EQ(GetElement(feature)->Draw().leaders.size(), 1u);
  text->GetSubText(1)->SetText("Drill through both plates");
  feature->Build();
  EXPECT_EQ(leaders->GetLeadersVisualization(), 0);
  EXPECT_EQ(GetElement(feature)->Draw().leaders.size(), 0u);

  // It stays hidden when the line is gone, also in a text that is drawn anew.
  QORDeleteFeature(line);
  QORUndoManager::Begin();
  text->GetSubText(1)->SetText("Drill both plates together");
  feature->Build();
  QORUndoManager::Commit();
  // Undo runs first and Redo second. Neither is followed by a Build, so the hidden state has to
  // come back with the step itself.
  for (const auto step : {QORUndoManager::Undo, QORUndoManager::Redo}) {
    ASSERT_EQ(step(), S_OK);
    EXPECT_EQ(leaders->GetLeadersVisualization(), 0);
  }
}

TEST_F(TextTest, LeavesNothingBehind) {
  // Gives the removal an element to take away, so that the count of 0 says something.
  feature->Build();
  LifeCycleObject_var(feature)->remove(0);
  EXPECT_EQ(CountElements(), 0);
}

// The signs at its end stand across the line.
TEST_F(TextTest, TellsItsElementOnWhichEdgeOfThePartALeaderStarts) {
  const Plate plate;
  const QORIView_var view = QORDrawingServices::NewGeneratedView(scene.sheet, ViewPrimary, plate.GetRoot(), {});
  const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
  // Accepts an edge only if both its vertices have x = 100 and z = 10, that is, one that runs
  // along y.
  const auto isRightSide = [](const QOREdge_var edge) {
    QORVertex_var ends[2];
    edge->GetVertices(ends[0], ends[1]);
    return std::ranges::all_of(ends, [](const QORVertex_var& end) {
      const QORMathPoint place = end->GetPoint()->GetPoint();
      return place.x == 100 && place.z == 10;
    });
  };
  const auto side = std::find_if(edges.begin(), edges.end(), isRightSide);
  ASSERT_TRUE(side != edges.end());
  // This local handle hides the member text of the fixture, so everything below concerns the new
  // annotation.
  const QORISpecObject_var text = Make("DrwSimpleText", {"Edge"});
  const QORIDrwLeader_var leader = AddLeader(text, 100, 25);
  ASSERT_EQ(leader->SetPointedElement(QORDrwConnectorFactory::CreateDrwConnector(
                scene.GetContainer(), plate.GetRoot(), QORCell_var(*side), plate.GetBody(), view, QORCntrCreation())),
            S_OK);
  ASSERT_EQ(text->Build(), 0);
  const std::vector<LegacyLeader>& leaders = GetElement(text)->Leaders();
  ASSERT_EQ(leaders.size(), 1u);
  EXPECT_EQ(leaders[0].p.x, 100);
  EXPECT_EQ(leaders[0].q.x, 100);
  // The ends p and q share x = 100 and differ only in y, so they span an upright edge 60 long. The
  // absolute value allows for either order of the ends.
  EXPECT_EQ(std::abs(leaders[0].p.y - leaders[0].q.y), 60);
}

}  // namespace
