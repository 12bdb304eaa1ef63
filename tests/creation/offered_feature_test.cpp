// What a part measures on its holes and fillets, as a view shows it, and the threads that are drawn around them.
#include "host/drawing/constraints.h"
#include "host/drawing/thread.h"
#include "host/features/copy_paste.h"
#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

// Shows the round wall of a feature in a view, in three steps: find the wall in the current body,
// let the part measure it with a radius constraint, and have the analyser turn that into a
// dimension. Tests then change the feature and look at the dimension again.
class OfferedFeature : public PartDimension {
 protected:
  // The round face that the feature has made.
  QORFace_var FindWall(const QORISpecObject_var& feature) const {
    // The body is asked for at each call, so the wall fits the present state of the part. A
    // feature with several round faces gives the first in the list, and one without any gives
    // null.
    const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
    for (const QORFace_var face : faces)
      if (!QORPlane_var(face->GetSurface()) && GetAccess(face)->GetFeature() == feature) return face;
    return nullptr;
  }
  QORIBRepAccess_var GetAccess(const QORFace_var& face) const { return QORBRepDecodeCellInBody(face, plate.GetBody()); }

  // The feature measures its wall, and the view takes that over. Null: it isn't offered.
  QORIDrwDimDimension_var Show(const QORISpecObject_var& feature) { return Show(feature, view); }
  QORIDrwDimDimension_var Show(const QORISpecObject_var& feature, const QORIView_var& in) {
    // A radius is asked for in every case. Whether the drawing shows a diameter or a radius is
    // decided later, from the wall.
    measured = QORPartBuilder::AddConstraint(feature, CstRadius, GetAccess(FindWall(feature)));
    EXPECT_EQ(measured->Update(nullptr), 0);
    QORDftAnalyserForDim analyser(in, CstRadius, sheet.GetContainer(), plate.GetRoot(), feature, nullptr, nullptr,
                                  nullptr, nullptr);
    // The result code isn't looked at: if nothing is made, the pointer stays null and so does the
    // returned handle. Otherwise Adopt takes over the reference that the call handed out.
    QORIDrwDimDimension* made = nullptr;
    analyser.CreateDimension(1, made);
    return QORIDrwDimDimension_var::Adopt(made);
  }
  // The constraint of the latest Show; the next call replaces it.
  QORISpecObject_var measured;
};

TEST_F(OfferedFeature, HasADiameter) {
  const QORIDrwDimDimension_var hole = Show(plate.left);
  ASSERT_TRUE(hole);
  // The constraint is a radius, but the wall goes all the way round, so the drawing gives 12 with
  // the diameter sign and not 6.
  EXPECT_EQ(hole->GetDimensionType(), DrwDimDiameter);
  EXPECT_NEAR(hole->GetValue()->GetValue(), 12, 1e-6);
  EXPECT_EQ(ReadTexts(hole), "\u230012");
}

// A plain hole would be tapped, with the size that it had once.
TEST_F(OfferedFeature, SaysWhatItsThreadIsCalledAsLongAsThereIsOne) {
  const QORFields hole(plate.left);
  const QORIDrwDimDimension_var dimension = Show(plate.left);
  ASSERT_TRUE(dimension);
  // Fetched before the hole is changed, since it serves as the object behind ThreadParameter in
  // both rounds.
  const QORBaseUnknown_var wall = QORIDimCst_var(measured)->GetMeasuredObject();
  // The thread can go in two ways: only its key is unset, or the key and the parameter together.
  // Either must be enough to lose the name.
  for (const auto& gone : {std::vector<const char*>{"ThreadKey"}, {"ThreadKey", "ThreadParameter"}}) {
    SCOPED_TRACE(gone.back());
    // The round before has unset the attributes and left the hole at 14, so each round first sets
    // up the thread and the 12 again.
    hole.SetText("ThreadKey", "M12");
    hole.SetObject("ThreadParameter", wall);
    Plate::SetDiameter(plate.left, 12);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_EQ(ReadTexts(dimension), "M12");
    for (const char* attribute : gone) plate.left->GetAttribute(attribute)->Unset();
    // The size changes along with the loss of the thread, so the text must show the new 14 and not
    // the 12 from before.
    Plate::SetDiameter(plate.left, 14);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_EQ(ReadTexts(dimension), "\u230014");
  }
}

// As a radius, the fit and the tolerance of the bore would allow twice as much.
TEST_F(OfferedFeature, KeepsTheDiameterOfABoreThatGetsAKeyway) {
  const QORIDrwDimDimension_var bore = Show(plate.right);
  ASSERT_TRUE(bore);
  bore->SetAlphanumericTolerance("H7", "", 0, 0);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_EQ(ReadTexts(bore), "\u230020H7");
  // The bore has its centre at (70, 30) and a radius of 10, so its rim ends at y = 40. The box is
  // 6 wide and reaches to 43, which cuts a piece out of the wall: it no longer goes all the way
  // round, yet has to count as a diameter.
  AddBox({67, 30}, {73, 43}, 0, 10, 1);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_EQ(ReadTexts(bore), "\u230020H7");
}

TEST_F(OfferedFeature, OffersTheRadiusOfItsFillet) {
  // How far the middle of the arc lies from the corner in x and in y: 8 * (1 - 0.7071) = 2.34.
  constexpr double radius = 8, cut = radius * (1 - M_SQRT1_2);
  // A 3 is followed by two points, the middle and the end of an arc. It runs from (100, 52) over
  // about (97.66, 57.66) to (92, 60), around (92, 52). This is the only round face of the pad, so
  // FindWall can't take another one.
  QORFields(plate.pad).SetReals(
      "Profile", {0, 0, 1, 100, 0, 1, 100, 60 - radius, 3, 100 - cut, 60 - cut, 100 - radius, 60, 1, 0, 60});
  const QORIDrwDimDimension_var fillet = Show(plate.pad);
  ASSERT_TRUE(fillet);
  EXPECT_EQ(ReadTexts(fillet), "R8");

  // Around an axis, the section shows it.
  constexpr double foot = 4 * (1 - M_SQRT1_2);
  // The outline is turned a full circle around the vertical axis at (50, 30). It starts 1 below
  // its origin at height 10. Its arc goes from (14, 0) to (10, 4) around (14, 4), which makes a
  // fillet of radius 4 at the foot of the boss.
  const QORISpecObject_var boss =
      QORPartBuilder::AddShaft(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 0, 1}},
                               {0, -1, 1, 14, -1, 1, 14, 0, 3, 10 + foot, foot, 10, 4, 1, 10, 12, 1, 0, 12}, 2 * QORPI);
  // From the front, because the curve of this fillet lies in planes through the axis and can't be
  // seen from the top.
  const QORIDrwDimDimension_var around = Show(boss, sheet.Show(plate.GetRoot(), Sheet::Front()));
  ASSERT_TRUE(around);
  EXPECT_EQ(ReadTexts(around), "R4");
}

TEST_F(OfferedFeature, OnlyMovesToAViewThatHasNotCutItOut) {
  const QORIDrwDimDimension_var hole = Show(plate.left);
  ASSERT_TRUE(hole);
  // The left hole reaches from x = 19 to 31. The break from 15 to 35 takes it out whole, while the
  // one from 60 to 80 leaves it alone. When the move is refused, the dimension stays in its old
  // view, so the second round can still move it.
  for (const auto& [from, to, isShown] : {std::tuple(15.0, 35.0, false), {60.0, 80.0, true}}) {
    const QORIView_var broken = sheet.Show(plate.GetRoot(), Sheet::Top());
    ASSERT_EQ(QORDrawingServices::AddBreak(broken, {from, 0}, {to, 0}, 0, 0), S_OK);
    Sheet::Update(broken);
    hole->MoveToView(broken);
    EXPECT_EQ(hole->GetView() == broken, isShown) << from;
  }
}

// The thread is a feature of its own on the wall of the hole, or that of a pattern or a user feature.
TEST_F(OfferedFeature, HasItsThreadDrawnAroundItWhereverItMoves) {
  const QORISpecObject_var tapped =
      QORPartBuilder::AddThread(plate.tool, GetAccess(FindWall(plate.right)), {70, 30, 10}, {0, 0, -1}, 22, 7);
  // The key is put on the left hole alone. The pattern and the user feature below have that hole
  // as their member and no key of their own.
  QORFields(plate.left).SetText("ThreadKey", "M12");
  const QORISpecObject_var pattern = QORFields(plate.tool).Make("Features", "PrtPattern");
  QORFields(pattern).SetInt("Key", 200);
  QORFields(pattern).Append("Members", plate.left);
  const QORISpecObject_var repeated = plate.AddHole(50, 45, 12);
  const QORISpecObject_var group = QORFields(plate.tool).Make("Features", "PrtUserFeature");
  QORFields(group).SetInt("Key", 201);
  QORFields(group).Append("Members", plate.left);
  // Each case moves a different hole, so all of them still stand at their first place when their
  // turn comes.
  const struct {
    const char* what;
    QORISpecObject_var hole, thread;
    QORMathPoint2D before, after;
  } cases[] = {{"a thread of its own", plate.right, tapped, {70, 30}, {75, 40}},
               {"a pattern", repeated, pattern, {50, 45}, {45, 12}},
               {"a user feature", plate.left, group, {25, 30}, {20, 35}}};
  for (const auto& [what, hole, thread, before, after] : cases) {
    SCOPED_TRACE(what);
    // The thread here isn't the feature that made the wall, so the wall and its body are passed
    // along to tell which hole to follow.
    const QORIDrwThread_var drawn =
        QORDrawnThreads::Add(view, before, 6, 0, 1.5 * QORPI, thread, plate.GetRoot(), FindWall(hole), plate.GetBody());
    Plate::MoveHole(hole, after.x, after.y);
    Sheet::Update(view);
    // These points only give the arc something valid to start with. Its centre is the origin, far
    // from every expected place, so an arc that isn't filled in would fail the check.
    QORMathCircleArc2D arc({1, 0}, {0, 1}, {-1, 0});
    int option = 0;
    ASSERT_EQ(drawn->GetArc(arc, option), S_OK);
    EXPECT_NEAR(arc.GetCenter().DistanceTo(after), 0, 1e-6);
  }
}

TEST_F(OfferedFeature, HasItsThreadDrawnAroundItBehindABreakThatGetsWider) {
  QORFields(plate.right).SetText("ThreadKey", "M20");
  const QORIDrwThread_var drawn = QORDrawnThreads::Add(view, {70, 30}, 10, 0, 1.5 * QORPI, plate.right);
  const auto expectAt = [&](double x) {
    Sheet::Update(view);
    QORMathCircleArc2D arc({1, 0}, {0, 1}, {-1, 0});
    int option = 0;
    ASSERT_EQ(drawn->GetArc(arc, option), S_OK);
    EXPECT_NEAR(arc.GetCenter().DistanceTo({x, 30}), 0, 1e-6);
  };
  // What lies after the break is shifted by -7, and what lies before it stays. The hole at 70 is
  // therefore drawn at 70 - 7 = 63.
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {50, 0}, 0, -7), S_OK);
  expectAt(63);
  QORListValQORBaseUnknown_var breaks;
  view->GetGenerationData()->GetBreak()->ListBreaks({1, 0}, breaks);
  // The list counts from 1. With a shift of -4 the gap grows from 3 to 6, and the hole moves to 70
  // - 4 = 66.
  QORFields(breaks[1]).SetReal("After", -4);
  expectAt(66);
}

// They would say the numbers of a hole that is gone, and wouldn't be marked for it.
TEST_F(OfferedFeature, IsNotCopiedOnceItIsGone) {
  const QORIDrwDimDimension_var hole = Show(plate.left);
  ASSERT_TRUE(hole);
  QORFields(plate.left).SetText("ThreadKey", "M12");
  QORDimensionDefinition record(DrwDimDiameter);
  // The second dimension measures the drawn thread and not the hole, so it depends on the deleted
  // feature only through the drawing.
  const QORISpecObject_var drawn = QORDrawnThreads::Add(view, {25, 30}, 6, 0, 1.5 * QORPI, plate.left);
  record.SetDimElement(0, drawn, {}, AnnPickElement);
  record.SetLocationPoint({45, 30});
  QORIDrwDimDimension_var thread;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, thread.Receive()), S_OK);
  ASSERT_EQ(QORDeleteFeature(plate.left), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  for (const QORIDrwDimDimension_var& lost : {hole, thread}) {
    SCOPED_TRACE(lost == hole ? "hole" : "thread");
    ASSERT_TRUE(IsMarked(lost));
    // Copying succeeds even for a dimension that has lost its origin. That it is left out shows
    // only when pasting, which makes nothing.
    ASSERT_EQ(QORClipboard::Copy({lost}), S_OK);
    EXPECT_EQ(QORClipboard::Paste(view).Size(), 0);
  }
}

}  // namespace
