// Copies of a part of a sketch: what happens to the one changes nothing in the other.
#include <gtest/gtest.h>

#include "host/features/copy_paste.h"
#include "host/runtime/system.h"
#include "tests/sketch/plan_scene.h"

namespace {

// Draws parts of a sketch, copies them within their drawing or into a second one, then edits the
// copies and measures where copies and originals lie. The tests send objects through Copy, which
// fills the clipboard and at once pastes from it, and read the ends of curves through GetEnd.
// Results are looked up by place: item n of the pasted list stands for item n of the copied one,
// counted from 1. What is pasted stays in its view, so the passes of a loop add to the same two
// drawings.
class SketchCopies : public testing::Test {
 protected:
  // A fatal ASSERT can't stand in a function that returns a value, so a failed copy is reported
  // and the paste still runs. Check the size of the result before using an index.
  static QORListValQORBaseUnknown_var Copy(const QORListValQORBaseUnknown_var& objects, const QORIView_var& target) {
    EXPECT_EQ(QORClipboard::Copy(objects), S_OK);
    return QORClipboard::Paste(target);
  }
  // GetEndPoints writes two doubles from each address, so x and y of a point must lie next to each
  // other. i is 0 for the start and 1 for the end.
  static QORMathPoint2D GetEnd(const QORBaseUnknown_var& curve, int i) {
    QORMathPoint2D ends[2];
    IDMCurve2D_var(curve)->GetEndPoints(&ends[0].x, &ends[1].x);
    return ends[i];
  }

  const PlanScene plan;
  const Scene other;
};

// A line runs into an arc, and drives where that begins.
TEST_F(SketchCopies, OfAnOutlineAreJoinedAsThatIs) {
  const QORISpecObject_var start = plan.Point({0, 0}), joint = plan.Point({40, 0}), end = plan.Point({60, 20}),
                           line = plan.Join(start, joint), arc = plan.Arc(joint, end, QORMathPoint2D(40, 20));
  const QORICst_var length = plan.Drive(CstDistance, start, joint);
  for (const QORIView_var& target : {plan.view, other.view}) {
    const QORListValQORBaseUnknown_var pasted = Copy({line, arc, length}, target);
    ASSERT_EQ(pasted.Size(), 3);
    // The joint was not among the copied objects and is not among the three results, yet it has to
    // come along: line and arc share one new point, a child of the target view.
    const QORBaseUnknown_var copied = QORI2DCurve_var(pasted[1])->GetEndElement();
    EXPECT_EQ(copied, QORI2DCurve_var(pasted[2])->GetStartElement());
    EXPECT_EQ(QORISpecObject_var(copied)->GetFather(), QORISpecObject_var(target));
    QORICst_var(pasted[3])->SetValue(50);
    EXPECT_LT(GetEnd(pasted[1], 1).DistanceTo({50, 0}), 1e-6);
    EXPECT_LT(GetEnd(pasted[2], 0).DistanceTo({50, 0}), 1e-6);
    QORSketchServices::Transform(pasted[1], QORMathTransformation2D({}, {5, 100}));
    EXPECT_EQ(PlanScene::At(joint), QORMathPoint2D(40, 0)) << "the original";
  }
}

TEST_F(SketchCopies, OfAConstraintMoveNothingThatStayedBehind) {
  const QORISpecObject_var first = plan.Line({0, 0}, {0, 50}), second = plan.Line({40, 0}, {40, 50});
  const QORICst_var width = plan.Drive(CstDistance, first, second);
  const QORListValQORBaseUnknown_var here = Copy({first, width}, plan.view);
  ASSERT_EQ(here.Size(), 2);
  // The second line stayed behind. A pasted width that still drove could pull on that original, so
  // it has to be one that measures.
  EXPECT_EQ(QORICst_var(here[2])->GetMode(), QORCstVal_Mode_Measured);
  // Without this, lines logged by earlier steps would count towards the single one expected from
  // the next paste.
  QORLog::Clear();
  EXPECT_EQ(Copy({first, width}, other.view).Size(), 1) << "it would lead from one drawing to another";
  EXPECT_EQ(QORLog::Lines("shown").size(), 1u);
  // An update gives a constraint that still pulls the chance to do so before the ends are read.
  for (const Scene* scene : {&other, static_cast<const Scene*>(&plan)}) QORUpdateContainer(scene->GetContainer());
  EXPECT_EQ(GetEnd(first, 0), QORMathPoint2D(0, 0));
  EXPECT_EQ(GetEnd(second, 0), QORMathPoint2D(40, 0));
}

TEST_F(SketchCopies, OfAConstraintHoldAPointThatCameWithoutItsLine) {
  const QORMathPoint2D place(40, 20);
  const QORISpecObject_var wall = plan.Line({0, 0}, {0, 50}), line = plan.Line({40, 0}, {40, 50}),
                           point = plan.Mark(line, place);
  const QORICst_var gap = plan.Drive(CstDistance, wall, point);
  for (const QORIView_var& target : {plan.view, other.view})
    for (const bool isFirst : {true, false}) {
      QORListValQORBaseUnknown_var objects{wall, point};
      // At 1 the gap stands before wall and point, at 3 behind them. So the pasted point is item 3
      // or item 2.
      objects.InsertAt(isFirst ? 1 : 3, gap);
      const QORListValQORBaseUnknown_var pasted = Copy(objects, target);
      ASSERT_EQ(pasted.Size(), 3);
      QORICst_var(pasted[isFirst ? 1 : 3])->SetValue(55);
      QORMathPoint2D found;
      IDMPoint2D_var(pasted[isFirst ? 3 : 2])->GetPointData(&found.x);
      EXPECT_LT(found.DistanceTo({55, 20}), 1e-6);
      EXPECT_EQ(GetEnd(line, 0), QORMathPoint2D(40, 0)) << "the original";
    }
}

TEST_F(SketchCopies, OfAPointOnALineGoAlongOnlyWithThat) {
  const QORMathPoint2D place(40, 20);
  const QORISpecObject_var line = plan.Line({40, 0}, {40, 50}), point = plan.Mark(line, place);
  // Here the point stands before the line it lies on, so the copy has to find a line that comes
  // later in the list.
  const QORListValQORBaseUnknown_var alone = Copy({point}, other.view), together = Copy({point, line}, other.view);
  ASSERT_TRUE(alone.Size() == 1 && together.Size() == 2);
  const auto expect = [&](const char* when) {
    for (const auto& [copy, wanted] : {std::pair(alone[1], place), {together[1], QORMathPoint2D(45, 20)}}) {
      QORMathPoint2D found;
      EXPECT_EQ(IDMPoint2D_var(copy)->GetPointData(&found.x), S_OK) << when;
      EXPECT_LT(found.DistanceTo(wanted), 1e-6) << when << " it is at " << found.x << ", " << found.y;
    }
  };
  const QORMathTransformation2D aside({}, {5, 0});
  QORSketchServices::Transform(line, aside);
  QORSketchServices::Transform(together[2], aside);
  expect("when both lines have moved,");
  QORILinkableObject_var(plan.drawing)->GetDocument()->Close();
  expect("when the other drawing is closed,");
}

// The corners of a plate and the centre of its hole may stand before the lines or behind them. Then it gets wider.
TEST_F(SketchCopies, MoveOnceWithTheirPointsInAnyOrder) {
  // The second motion mirrors: x becomes 1000 - x, so (60, 40) goes to (940, 40).
  const QORMathTransformation2D motions[] = {{{}, {1000, 300}}, {QORMath2x2Matrix({-1, 0}, {0, 1}), {1000, 0}}};
  for (const auto& motion : motions)
    for (const bool arePointsFirst : {true, false}) {
      SCOPED_TRACE(arePointsFirst ? "points first" : "lines first");
      const PlanScene::Element corners[] = {plan.Point({0, 0}), plan.Point({60, 0}), plan.Point({60, 40}),
                                            plan.Point({0, 40})};
      const PlanScene::Element centre = plan.Point({20, 20});
      QORListValQORBaseUnknown_var edges, points{corners[0], corners[1], corners[2], corners[3], centre};
      for (int i = 0; i < 4; ++i) edges.Append(plan.Join(corners[i], corners[(i + 1) % 4]));
      edges.Append(plan.Hole(centre, 5));
      QORListValQORBaseUnknown_var all = arePointsFirst ? points : edges;
      all.Append(arePointsFirst ? edges : points);
      const QORListValQORBaseUnknown_var pasted = Copy(all, plan.view);
      ASSERT_EQ(pasted.Size(), all.Size());
      // A corner is moved by itself and belongs to two edges that are moved as well. If each of
      // them took it along, a shift by 1000 would add up to 3000.
      for (const QORBaseUnknown_var& each : pasted) EXPECT_TRUE(SUCCEEDED(QORSketchServices::Transform(each, motion)));
      // There are five points and five edges, the hole being the fifth, so the group that comes
      // second begins at 6.
      const int firstPoint = arePointsFirst ? 1 : 6, firstEdge = arePointsFirst ? 6 : 1;
      for (int i = 0; i < points.Size(); ++i)
        EXPECT_LT(PlanScene::At(pasted[firstPoint + i]).DistanceTo(motion * PlanScene::At(points[i + 1])), 1e-6) << i;

      // Edge 3 is the left side and edge 1 the right one, 60 apart. At 80 the left side keeps its
      // place; in the mirrored copy the corner (80, 0) is then expected at (920, 0).
      const QORICst_var width = plan.Drive(CstDistance, pasted[firstEdge + 3], pasted[firstEdge + 1]);
      width->SetValue(80);
      const QORMathPoint2D places[] = {{0, 0}, {80, 0}, {80, 40}, {0, 40}};
      for (int i = 0; i < 4; ++i)
        EXPECT_LT(GetEnd(pasted[firstEdge + i], 0).DistanceTo(motion * places[i]), 1e-6) << "with 80 for 60, " << i;
    }
}

}  // namespace
