// Annotations that are tied to the lines of a part.
#include "interfaces/annotation.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "host/drawing/annotation_parts.h"
#include "host/features/undo.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/views/plate.h"

// A note 2 mm to the right of the rim of a hole that has its centre at (25, 30).
class NoteOnAHole : public testing::Test {
 protected:
  NoteOnAHole() {
    QORListValQORIDrawItem_var rims;
    Sheet::HlrOf(top)->GetItemsOfElement(plate.left, rims);
    const QORISpecObject_var feature = QORFeatureCatalog::Create("DrwSimpleText", sheet.GetContainer());
    top->AddElement(feature);
    note = feature;
    // The left hole has diameter 12, so its rim reaches x = 25 + 6 = 31, and 33 leaves the gap of
    // 2 that the tests below expect to be kept.
    note->InitPosition(33, 30, 0);
    EXPECT_EQ(note->SetAssociativePosition(rims[1], 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    Sheet::Update(top);
  }
  // Updates the view first, outside of any transaction in the calls below, so a test needs no
  // update of its own between an edit and the check.
  void ExpectAt(QORMathPoint2D expected) const {
    Sheet::Update(top);
    QORMathPoint2D position;
    note->GetPosition(position.x, position.y);
    EXPECT_LT(position.DistanceTo(expected), 1e-6);
  }

  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORIDrwAnnotation_var note;
};

TEST_F(NoteOnAHole, FollowsIt) {
  ExpectAt({33, 30});
  Plate::SetDiameter(plate.left, 16);
  ExpectAt({35, 30});
  // The centre goes to (30, 35) and the radius is 8 by now, so the note belongs at x = 30 + 8 + 2
  // = 40.
  Plate::MoveHole(plate.left, 30, 35);
  ExpectAt({40, 35});
  // With the part closed, the update must leave the note at its last place.
  plate.document->Close();
  ExpectAt({40, 35});
}

TEST_F(NoteOnAHole, FindsItAgainAfterUndo) {
  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  QORUndoManager::Commit();
  ExpectAt({33, 30});  // after an update that no transaction records
  QORBaseUnknown* element = nullptr;
  QORAssProjectingMode mode;
  note->GetAssociativePosition(element, mode);
  EXPECT_FALSE(element) << "there is nothing to follow";

  QORUndoManager::Undo();
  // A note that had lost its hole would stand at (33, 30) as well, so a new diameter shows whether
  // the tie works again: 25 + 8 + 2 = 35.
  Plate::SetDiameter(plate.left, 16);
  ExpectAt({35, 30});
}

TEST_F(NoteOnAHole, GoesBackWithItWhenItsViewHasGotTheScaleThatItHad) {
  QORUnicodeString number = "1";
  QORDrwBalloonFactory(top).CreateBalloon(70, 40, 80, 80, number);
  QORUndoManager::Begin();
  Plate::MoveHole(plate.left, 30, 35);
  QORUndoManager::Commit();
  ExpectAt({38, 35});
  QORUndoManager::Begin();
  EXPECT_EQ(QORIDftViewMakeUp_var(top)->SetScale(1), S_OK);
  QORUndoManager::Commit();
  // Two transactions were committed, but a single undo must take back the move of the hole, so
  // setting the same scale again may not count as a step. If the undo stopped at the scale, the
  // note would still be at x = 30 + 6 + 2 = 38.
  QORUndoManager::Undo();
  ExpectAt({33, 30});
}

// Between the holes a section leaves three lands of the upper face, and a balloon points at each.
struct Balloons : testing::Test {
  // The cut runs through the centres of both holes, which span 19 to 31 and 60 to 80. That leaves
  // lands from 0 to 19, 31 to 60 and 80 to 100, with one of the places in each. Cut also updates
  // the view, which has to happen before AddBalloon searches its items.
  Balloons() {
    Sheet::Cut(view, {-5, 30, 105, 30});
    for (const double x : places) AddBalloon(x);
  }
  void AddBalloon(double x) {
    QORUnicodeString number = "1";
    const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(x, 10, x, 30, number);
    leaders.push_back(balloon->GetLeader(1));
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORPCurve_var line = item->GetGeometry();
      if (!line) continue;
      const QORMathPoint2D start = line->EvalUV(line->GetLimits().GetLow()),
                           end = line->EvalUV(line->GetLimits().GetHigh());
      // The upper face is seen at height 10, the thickness of the plate. The product is negative
      // just when x lies strictly between the ends, whichever way the line runs: for x = 45, the
      // land from 31 to 60 gives -14 * 15 = -210.
      if (start.y == 10 && end.y == 10 && (start.x - x) * (end.x - x) < 0) leaders.back()->SetPointedElement(item);
    }
  }
  // By where they start and end, for each balloon.
  void ExpectOnLands(const char* when, const std::vector<std::pair<double, double>>& lands) const {
    SCOPED_TRACE(when);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // Needs an entry in lands for each leader, in the order of the calls of AddBalloon. Equal
    // bounds such as {45, 45} pin the tip to one place, while a wider range lets it slide along
    // its land.
    for (std::size_t i = 0; i < leaders.size(); ++i) {
      const QORMathPoint2D tip = leaders[i]->GetPoint(1);
      EXPECT_NEAR(tip.y, 10, 1e-6);
      EXPECT_GE(tip.x, lands[i].first - 1e-6);
      EXPECT_LE(tip.x, lands[i].second + 1e-6);
    }
  }

  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const std::vector<double> places = {3, 45, 95};
  std::vector<QORIDrwLeader_var> leaders;
};

TEST_F(Balloons, StayOnTheLineThatTheirLandsGrowTogetherTo) {
  const auto expectTied = [this](const char* when, double height) {
    SCOPED_TRACE(when);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const QORIDrwLeader_var& leader : leaders) {
      EXPECT_EQ(leader->GetLeaderState(), 0);
      EXPECT_NEAR(leader->GetPoint(1).y, height, 1e-6);
    }
  };
  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  // The lands from 0 to 19 and from 31 to 60 are one line from 0 to 60 now. The update runs before
  // the commit, so it belongs to the transaction.
  expectTied("without the left hole", 10);
  QORUndoManager::Commit();
  ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  expectTied("undone", 10);
  for (std::size_t i = 0; i < leaders.size(); ++i) EXPECT_NEAR(leaders[i]->GetPoint(1).x, places[i], 1e-6);
  ASSERT_EQ(QORUndoManager::Redo(), S_OK);
  expectTied("redone", 10);
  // The holes start at z = 10 and go down, so at thickness 15 the upper line runs unbroken from 0
  // to 100, and at 10 the right hole parts it again.
  for (const double thickness : {15, 10}) {  // which covers the right hole, too
    QORFields(plate.pad).SetReals("Size", {thickness});
    expectTied("in another thickness", thickness);
  }
}

TEST_F(Balloons, StayOnTheirLineHoweverShortItBecomes) {
  ExpectOnLands("at first", {{3, 3}, {45, 45}, {95, 95}});
  // It spans 88 to 92 and splits the right land. The balloon from 95 may end on either piece,
  // hence the range from 80 to 100.
  const QORISpecObject_var hole = plate.AddHole(90, 30, 4);
  ExpectOnLands("a hole in the right land", {{3, 3}, {45, 45}, {80, 100}});
  Plate::MoveHole(hole, 10, 30);
  ExpectOnLands("a hole in the left land", {{0, 19}, {45, 45}, {80, 100}});
  // Without the hole the tips must return to 3 and 95, so the places where they were put have to
  // outlast the detours.
  QORDeleteFeature(hole);
  ExpectOnLands("no further hole", {{3, 3}, {45, 45}, {95, 95}});
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 85, 0, 1, 85, 60, 1, 0, 60});
  ExpectOnLands("a shorter plate", {{3, 3}, {45, 45}, {80, 85}});
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60});
  ExpectOnLands("as it was", {{3, 3}, {45, 45}, {95, 95}});
}

// Beside the holes, which move along with an end of the plate: another land reaches now where each of them was.
TEST_F(Balloons, StayOnTheirLandWhenThePlateGetsLonger) {
  for (const double x : {34, 84}) AddBalloon(x);
  const auto change = [this](double start, double end, double left, double right) {
    QORFields(plate.pad).SetReals("Profile", {start, 0, 1, end, 0, 1, end, 60, 1, start, 60});
    Plate::MoveHole(plate.left, left, 30);
    Plate::MoveHole(plate.right, right, 30);
  };
  // The right hole spans 95 to 115 now, so the middle land reaches over 84, where the last balloon
  // pointed. That balloon must go along to the land from 115 to 130. The lands are listed in the
  // order of the leaders: 3, 45, 95, 34, 84.
  change(0, 130, 25, 105);
  ExpectOnLands("to the right", {{0, 19}, {31, 95}, {115, 130}, {31, 95}, {115, 130}});
  change(0, 100, 25, 70);
  ExpectOnLands("as it was", {{0, 19}, {31, 60}, {80, 100}, {31, 60}, {80, 100}});
  // The mirrored case: the left hole spans -41 to -29, and the middle land now covers 3, where the
  // first balloon pointed.
  change(-60, 100, -35, 70);
  ExpectOnLands("to the left", {{-60, -41}, {-29, 60}, {80, 100}, {-29, 60}, {80, 100}});
}

// The outline of a trench is measured again, with a point more or less beside the corner at (600, 50).
TEST(BalloonsOnATrench, StayOnTheirCornerWhenAPointIsPutInBesideIt) {
  using Outline = std::vector<double>;
  const Outline before = {0, 0, 1, 600, 50, 1, 700, 400, 1, 300, 520, 1, -60, 300};
  const struct {
    const char* what;
    Outline outline;
    QORMathPoint2D corner;
  } cases[] = {{"one after it", {0, 0, 1, 600, 50, 1, 690, 200, 1, 700, 400, 1, 300, 520, 1, -60, 300}, {600, 50}},
               {"one before it", {0, 0, 1, 300, -30, 1, 600, 50, 1, 700, 400, 1, 300, 520, 1, -60, 300}, {600, 50}},
               {"one after it, and all moved",
                {1, 2, 1, 603, 54, 1, 690, 200, 1, 702, 401, 1, 299, 522, 1, -61, 301},
                {603, 54}},
               {"one left out, and all moved", {1, 2, 1, 603, 54, 1, 299, 522, 1, -61, 301}, {603, 54}}};
  for (const auto& [what, outline, corner] : cases) {
    SCOPED_TRACE(what);
    QORDocument* const part = QORPartBuilder::CreatePart("Trench");
    QORRawColldouble profile;
    for (const double each : before) profile.Append(each);
    const QORISpecObject_var trench =
        QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), QORMathPlane(), profile, 100);
    const Sheet sheet;
    const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Top());
    std::vector<QORIDrwLeader_var> leaders;  // at the upright edge and at both of its ends
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      QORMathPoint2D place;
      const IDMPoint2D_var point = item;
      if (!point || FAILED(point->GetPointData(&place.x)) || place.DistanceTo({600, 50}) > 1e-6) continue;
      QORUnicodeString number = "1";
      const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(600, 50, 640, 20, number);
      leaders.push_back(balloon->GetLeader(1));
      leaders.back()->SetPointedElement(item);
    }
    // Without a leader the loop in expectAt would check nothing and pass.
    ASSERT_FALSE(leaders.empty());
    const auto expectAt = [&](const QORMathPoint2D& place) {
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (const QORIDrwLeader_var& leader : leaders) EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6);
    };
    expectAt({600, 50});
    QORUndoManager::Begin();
    QORFields(trench).SetReals("Profile", outline);
    expectAt(corner);
    QORUndoManager::Commit();
    QORUndoManager::Undo();
    expectAt({600, 50});
    QORUndoManager::Redo();
    expectAt(corner);
    Outline moved = outline;
    // The value of corner.x occurs once in each of these outlines, so the exact search finds that
    // corner: 603 becomes 610 and the other corners stay.
    const auto x = std::ranges::find(moved, corner.x);
    *x += 7;
    // Moving the corner after the redo shows whether the tie itself came back, and not just the
    // place.
    QORFields(trench).SetReals("Profile", moved);
    expectAt({corner.x + 7, corner.y});
  }
}

// The bevel goes to the corner opposite to it.
TEST(BalloonsOnATrench, StayWhereTheirSideWasWhenAnotherOneComesElsewhere) {
  QORDocument* const part = QORPartBuilder::CreatePart("Trench");
  const QORISpecObject_var trench = QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), QORMathPlane(),
                                                           {0, 0, 1, 260, 0, 1, 300, 40, 1, 300, 200, 1, 0, 200}, 100);
  const Sheet sheet;
  const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Top());
  QORUnicodeString number = "1";
  const QORMathPoint2D onBevel(280, 20);
  const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(280, 20, 320, -30, number);
  const QORIDrwLeader_var leader = balloon->GetLeader(1);
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    QORMathPoint2D ends[2];
    const IDMCurve2D_var line = item;
    if (line && SUCCEEDED(line->GetEndPoints(&ends[0].x, &ends[1].x)) &&
        (ends[0] + (ends[1] - ends[0]) / 2).DistanceTo(onBevel) < 1e-6)
      leader->SetPointedElement(item);
  }
  // An untied tip could stay where it is for no other reason than that nothing moves it.
  ASSERT_EQ(leader->GetLeaderState(), 0);
  // The outline has five sides again, and its new bevel from (40, 200) to (0, 160) is as long as
  // the old one and parallel to it, with its middle at (20, 180). The leader must not jump there.
  QORFields(trench).SetReals("Profile", {0, 0, 1, 300, 0, 1, 300, 200, 1, 40, 200, 1, 0, 160});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_LT(leader->GetPoint(1).DistanceTo(onBevel), 1e-6) << leader->GetPoint(1).x << ", " << leader->GetPoint(1).y;
}

// A groove parts both outlines of a shaft at once.
TEST(NotesOnAShaft, StayOnTheirOutlineWhereAGrooveIsCut) {
  QORDocument* const part = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  // The first coordinate of a profile is the distance from the axis and the second runs along x,
  // so the shaft gets radius 20 and length 200.
  const QORMathPlane along({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
  QORPartBuilder::AddShaft(tool, along, {0, 0, 1, 20, 0, 1, 20, 200, 1, 0, 200}, QOR2PI);
  const Sheet sheet;
  const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Front());
  std::vector<std::pair<QORMathPoint2D, QORIDrwLeader_var>> leaders;
  for (const double side : {20, -20})
    for (const double x : {20, 100, 180}) {
      QORUnicodeString number = "1";
      const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(x, side, x, 2 * side, number);
      leaders.push_back({{x, side}, balloon->GetLeader(1)});
      for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
        const QORPCurve_var line = item->GetGeometry();
        // The outline is 200 long, so 100 is its middle from either end. All three balloons of a
        // side are tied to this same line.
        const QORMathPoint2D middle = line ? line->EvalUV(100) : QORMathPoint2D();
        if (middle.DistanceTo({100, side}) < 1e-6) leaders.back().second->SetPointedElement(item);
      }
    }
  for (const double x : {150, 50}) {
    // The groove reaches from radius 14 out past the surface at 20 and is 2 wide. The one at 150
    // leaves 0 to 150 and 152 to 200, and the one at 50 splits the first piece again, so in the
    // end the tips at 20, 100 and 180 stand on three different pieces.
    QORPartBuilder::AddShaft(tool, along, {14, x, 1, 30, x, 1, 30, x + 2, 1, 14, x + 2}, QOR2PI, 1);
    Sheet::Update(view);
    for (const auto& [place, leader] : leaders) EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6) << place.x;
  }
}
