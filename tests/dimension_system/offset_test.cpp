// A system that is dragged as a whole, or by its first line.
#include <cmath>

#include "host/drawing/commands.h"
#include "host/features/document.h"
#include "tests/dimension_system/scene.h"

namespace {

// Checks that a dimension system keeps its layout while it is moved, both as a whole and through
// its first member. The first fixture calls the system's own offset method and reads line heights
// or arc radii back. The second runs the same tests for three kinds of system and moves them by
// dragging a member, by the drawing's move command, or by transforming the measured lines. Most
// tests follow one path: measure posts, join the dimensions in a system, move something, update,
// and compare where the lines stand. Updates matter to the checks, because a move that the next
// layout takes back has failed.
class OffsetSystem : public DimensionSystemScene {
 protected:
  static HRESULT Offset(const QORIDrwDimSystem_var& system, double distance) {
    return QORIDrwDimSystemMdl_var(system)->OffsetSystem({0, distance}, DimMovesLine, DimSectorKept, nullptr);
  }
  Dimension MeasureAngle(const QORISpecObject_var& first, const QORISpecObject_var& second, double radius) const {
    // The place lies about 6 degrees above the x axis, and so inside both angles measured here,
    // which open from that axis to 45 and to about 72 degrees. Its distance from the vertex is
    // slightly more than the radius passed in, about 30.15 for 30, so callers read the radius back
    // instead of assuming it.
    return scene.Measure(DrwDimAngle, CstAngle, {first, second}, {radius, radius / 10});
  }
  static double GetRadius(const Dimension& angle) {
    QORMathPoint2D start, end, centre;
    // Each pointer to an x stands for a whole point, so the call relies on y following x in
    // memory.
    angle.GetLine()->GetDimLinePoints(&start.x, &end.x, &centre.x);
    return start.DistanceTo(centre);
  }
};

TEST_F(OffsetSystem, KeepsItsOrder) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension lower = Measure(first, second, 25), upper = Measure(first, third, 40);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {lower, upper});
  // The distances add up, as the system isn't put back between cases: 25 + 5 = 30, then 30 - 3 =
  // 27, then 27 again. The upper line is 8 above the lower one each time, although it was first
  // placed at 40.
  const struct { double distance, lower, upper; } cases[] = {{5, 30, 38}, {-3, 27, 35}, {0, 27, 35}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.distance);
    EXPECT_EQ(Offset(system, each.distance), S_OK);
    EXPECT_NEAR(GetHeight(lower), each.lower, 1e-6);
    EXPECT_NEAR(GetHeight(upper), each.upper, 1e-6);
    // An update right after the offset must find nothing to correct. If the offset left the upper
    // line anywhere but one step above the lower, it would jump here.
    EXPECT_EQ(system->Update(3), S_OK);
    EXPECT_NEAR(GetHeight(upper), each.upper, 1e-6) << "it stands right";
  }
}

// The posts stand between y = 0 and y = 10; the lowest line comes to lie as far below as it went beyond them.
TEST_F(OffsetSystem, TurnsOverBelowWhatItMeasures) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension left = Measure(first, second, 25), right = Measure(second, third, 25);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {left, right});
  // The lines start at 25, so the plain sum would be -25. The test asks only that the left line
  // ends up below the posts, and that the right one is still level with it, as a chain has a
  // single line.
  EXPECT_EQ(Offset(system, -50), S_OK);
  EXPECT_LT(GetHeight(left), 0);
  EXPECT_NEAR(GetHeight(right), GetHeight(left), 1e-6);
}

TEST_F(OffsetSystem, KeepsAnglesOffTheirVertex) {
  // All three lines start at the origin, which is the vertex of both angles, so a radius is a
  // distance from there.
  const QORISpecObject_var level = scene.Line({0, 0}, {100, 0}), slanting = scene.Line({0, 0}, {50, 50}),
                           steep = scene.Line({0, 0}, {20, 60});
  const Dimension inner = MeasureAngle(level, slanting, 30), outer = MeasureAngle(level, steep, 60);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {inner, outer});
  const double start = GetRadius(inner), step = GetRadius(outer) - start;
  // The arcs were placed at about 30 and 60, but joining the system has already drawn the outer
  // one in to a single step of 8.
  EXPECT_NEAR(step, 8, 1e-6);
  EXPECT_EQ(Offset(system, 5), S_OK);
  EXPECT_NEAR(GetRadius(inner), start + 5, 1e-6);
  EXPECT_NEAR(GetRadius(outer), start + 13, 1e-6);
  // The inner arc now stands at start + 5, so this distance would shrink it to a radius of exactly
  // zero. It has to stop short of the vertex, with the outer arc still 8 further out.
  EXPECT_EQ(Offset(system, -start - 5), S_OK);
  EXPECT_GT(GetRadius(inner), 0.01);
  EXPECT_NEAR(GetRadius(outer), GetRadius(inner) + 8, 1e-6);
}

TEST_F(OffsetSystem, NeedsANumber) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension lower = Measure(first, second, 25), upper = Measure(first, third, 40);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {lower, upper});
  const QORIDrwDimLineUp_var layout = system;
  const double height = GetHeight(lower), none = std::nan("");
  // Only y is not a number, so checking x alone would let this point through.
  const QORMathPoint2D nowhere(0, none);
  EXPECT_EQ(Offset(system, none), E_INVALIDARG);
  EXPECT_EQ(layout->LineUp(&nowhere), E_INVALIDARG);
  EXPECT_EQ(layout->SetOffset(none), E_INVALIDARG);
  EXPECT_EQ(layout->SetValueAlignmentData(SystAlignCenter, none), E_INVALIDARG);
  // Had one of the refused calls stored its value, this update would work it into the layout, and
  // the heights below would no longer compare equal.
  EXPECT_EQ(system->Update(3), S_OK);
  // Compared exactly, since a refused call may not move the line even by a rounding error.
  EXPECT_EQ(GetHeight(lower), height);
  EXPECT_NEAR(GetHeight(upper), height + 8, 1e-6);
}

TEST_F(OffsetSystem, NeedsAMember) {
  const QORIDrwDimSystemMdl_var empty = scene.Add("DrwDimSystem");
  // The mode is refused before the lack of members is noticed. With a valid mode, as in the next
  // call, the same empty system answers E_FAIL.
  EXPECT_EQ(empty->OffsetSystem({0, 5}, DimMovesValue, DimSectorKept, nullptr), E_INVALIDARG);
  EXPECT_EQ(empty->OffsetSystem({0, 5}, DimMovesLine, DimSectorKept, nullptr), E_FAIL);
}

class DraggedSystem : public DimensionSystemScene, public testing::WithParamInterface<QORDrwDimSystemType> {
 protected:
  // Expects the first line at the given height. Stacked lines follow in steps of 8, so 20 means 20
  // and 28, while chained and cumulated ones share one height.
  void ExpectAt(double height, const char* when) const {
    const double apart = GetParam() == DimSystemStacked ? 8 : 0;
    for (std::size_t i = 0; i < members.size(); ++i)
      EXPECT_NEAR(GetHeight(members[i]), height + apart * static_cast<double>(i), 1e-6) << when << ", line " << i;
  }

  // The order of these fields matters, as they are initialised from top to bottom: the members
  // measure the posts, and the system is made from the members.
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  // A chain measures 20 and then 30, from post to post. The other kinds measure 20 and 50, both
  // from the first post. The second line is placed at 25, which fits none of the kinds, so the
  // system has to line it up.
  const std::vector<Dimension> members = {Measure(first, second, 20),
                                          Measure(GetParam() == DimSystemChained ? second : first, third, 25)};
  const QORIDrwDimSystem_var system = MakeSystem(GetParam(), members);
};

TEST_P(DraggedSystem, StaysInLineWithItsFirstMember) {
  QORUpdateContainer(scene.GetContainer());
  ExpectAt(20, "before");
  const QORIDrwDimDimension_var& grabbed = members[0].dimension;
  {
    // The block bounds the step, so that the single undo below takes back the whole drag with all
    // its positions.
    const Step drag;
    grabbed->BeginMove();
    // Each position is absolute and replaces the one before, from 21 up to 32. If the system added
    // up the way from the start each time, it would end far above 32.
    for (int i = 1; i <= 12; ++i) grabbed->PositionFromPoint({10, 20.0 + i}, DimMovesLine, DimSectorKept);
    grabbed->EndMove();
  }
  ExpectAt(32, "dragged");
  // The update must accept the new height and not pull the row back to 20.
  QORUpdateContainer(scene.GetContainer());
  ExpectAt(32, "updated");
  QORUndoManager::Undo();
  ExpectAt(20, "undone");
}

// Where the lines stood before can't be told from their distances then.
TEST_P(DraggedSystem, IsMovedByWholeStepsAfterUndo) {
  QORUpdateContainer(scene.GetContainer());
  QORIDrwDimLineUp_var(system)->Reset();  // as undo does
  members[0].dimension->BeginMove();
  // From 20 to 36 is 16, two whole steps of 8, and it is made in one jump rather than in small
  // moves.
  members[0].dimension->PositionFromPoint({10, 36}, DimMovesLine, DimSectorKept);
  members[0].dimension->EndMove();
  ExpectAt(36, "dragged");
}

TEST_P(DraggedSystem, MovesAsAWholeWithoutWhatItMeasures) {
  QORUpdateContainer(scene.GetContainer());
  // 12 and 4 are no multiples of the step of 8, so a system that snapped to whole steps would miss
  // 32 and 24. The last way goes down, to 16.
  for (const double way : {12.0, 4.0, -4.0}) {
    SCOPED_TRACE(way);
    {
      const Step drag;
      EXPECT_EQ(QORDrawingCommands::Move({system}, QORMathTransformation2D({}, {0, way})), S_OK);
      // Updating inside the step makes its changes part of what is undone, so each way starts from
      // 20 again.
      QORUpdateContainer(scene.GetContainer());
    }
    ExpectAt(20 + way, "dragged");
    QORUndoManager::Undo();
    ExpectAt(20, "undone");
  }
}

// Whoever turns a plan changes its lines, and then moves what stands on them, if at all: the dimensions have followed
// by then.
TEST_P(DraggedSystem, KeepsItsPlaceInAPlanThatIsTurnedOrMirrored) {
  // The second list names the members in reverse, with their system between them. The result may
  // not depend on that order, and no member may be moved twice, once for itself and once with its
  // system: a shift by (13, 7) must not become (26, 14).
  const QORListValQORBaseUnknown_var each = {members[0].feature, members[1].feature},
                                     all = {members[1].feature, system, members[0].feature};
  const std::pair<const char*, QORListValQORBaseUnknown_var> selections[] = {
      {"the system", {system}}, {"its members", each}, {"the system and its members", all}, {"only its lines", {}}};
  // A shift, a half turn, a turn by 2 radians, and two mirrorings with a shift: the first flips y,
  // the second swaps x and y.
  const QORMathTransformation2D motions[] = {{{}, {13, 7}},
                                             QORMathTransformation2D::Rotation({10, 5}, QORPI),
                                             QORMathTransformation2D::Rotation({10, 5}, 2),
                                             {{{1, 0}, {0, -1}}, {3, 4}},
                                             {{{0, 1}, {1, 0}}, {3, 4}}};
  for (const auto& [what, selection] : selections)
    for (const QORMathTransformation2D& motion : motions) {
      SCOPED_TRACE(testing::Message() << what << ", motion " << &motion - motions);
      // Taken before anything moves: where each end has to be if the line follows the motion
      // exactly.
      std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>> wanted;
      for (const Dimension& member : members) {
        const auto [start, end] = member.GetEnds();
        wanted.emplace_back(motion * start, motion * end);
      }
      {
        const Step step;
        for (const Post& post : {first, second, third}) QORSketchServices::Transform(post.line, motion);
        EXPECT_EQ(QORDrawingCommands::Move(selection, motion), S_OK);
        QORUpdateContainer(scene.GetContainer());
      }
      for (std::size_t i = 0; i < members.size(); ++i) {
        const auto [start, end] = members[i].GetEnds();
        // A dimension may swap its ends when its plan is turned. The half turn takes (0, 20) to
        // (20, -10) and (20, 20) to (0, -10), and a line that still runs from left to right then
        // starts where the old end went. The nearer wanted point decides which pairing is checked.
        const bool isTurned = start.DistanceTo(wanted[i].first) > start.DistanceTo(wanted[i].second);
        EXPECT_LT(start.DistanceTo(isTurned ? wanted[i].second : wanted[i].first), 1e-6) << "line " << i;
        EXPECT_LT(end.DistanceTo(isTurned ? wanted[i].first : wanted[i].second), 1e-6) << "line " << i;
      }
      // Without this the motions would pile up, and the next one would start from a plan already
      // turned.
      QORUndoManager::Undo();
    }
}

// On paper. Halfway, one post is ten times as high as the other, and higher than the lines.
TEST_P(DraggedSystem, KeepsItsDistanceFromAPlanThatIsScaled) {
  const auto getDistance = [](const Dimension& member) {
    // The distance from the start of the dimension line to the foot of its extension line, which
    // is the gap that has to survive the scaling.
    QORMathPoint2D foot, other, centre;
    member.dimension->GetExtensionLine()->GetExtLinePoints(&foot.x, &other.x, &centre.x);
    return member.GetEnds().first.DistanceTo(foot);
  };
  const double before[] = {getDistance(members[0]), getDistance(members[1])};
  // The second motion builds on the first, as nothing is undone between them. It scales by 0.1
  // with a quarter turn, so the plan ends at its first size, turned by 90 degrees.
  for (const QORMathTransformation2D& motion :
       {QORMathTransformation2D({{10, 0}, {0, 10}}, {}), QORMathTransformation2D({{0, 0.1}, {-0.1, 0}}, {})}) {
    for (const Post& post : {first, second, third}) QORSketchServices::Transform(post.line, motion);
    QORUpdateContainer(scene.GetContainer());
    for (const int i : {0, 1}) EXPECT_NEAR(getDistance(members[i]), before[i], 1e-6) << "line " << i;
  }
}

// The first member has lost a post, and still leads the others.
TEST_P(DraggedSystem, TakesALostMemberAlongInADrawingThatWasLoaded) {
  // The first post of the second member. The post deleted next belongs to the first member alone:
  // the outer one in a chain, otherwise the second, which the other member doesn't use. So the
  // second member keeps both of its posts.
  const Post& left = GetParam() == DimSystemChained ? second : first;
  QORDeleteFeature(GetParam() == DimSystemChained ? first.line : second.line);
  QORUpdateContainer(scene.GetContainer());
  QORDocument* const drawing = QORILinkableObject_var(scene.drawing)->GetDocument();
  // Closing and loading leaves the system only what the document holds, so it can't lean on places
  // remembered from before.
  drawing->Close();
  drawing->Load();
  for (const QORListValQORBaseUnknown_var& selection : {QORListValQORBaseUnknown_var{system}, {}})
    for (const QORMathTransformation2D& motion :
         {QORMathTransformation2D::Rotation({10, 5}, 0.5), QORMathTransformation2D({}, {900, 400}),
          QORMathTransformation2D({{1, 0}, {0, -1}}, {3, 4})}) {
      SCOPED_TRACE(selection.Size() ? "with the system" : "only the lines");
      // Worked out afresh in each round, because the motions aren't undone and each starts where
      // the last one ended.
      std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>> wanted;
      for (const Dimension& member : members) {
        const auto [start, end] = member.GetEnds();
        wanted.emplace_back(motion * start, motion * end);
      }
      for (const Post& post : {left, third}) QORSketchServices::Transform(post.line, motion);
      EXPECT_EQ(QORDrawingCommands::Move(selection, motion), S_OK);
      QORUpdateContainer(scene.GetContainer());
      EXPECT_FALSE(members[1].IsMarked());
      for (int i : {0, 1}) {
        const auto [start, end] = members[i].GetEnds();
        // The ends may not be swapped here, not even by the mirroring: start has to meet start.
        EXPECT_LT(start.DistanceTo(wanted[i].first), 1e-6) << "line " << i;
        EXPECT_LT(end.DistanceTo(wanted[i].second), 1e-6) << "line " << i;
      }
    }
}

// Their arcs are drawn around the vertex wherever they are moved to.
TEST_P(DraggedSystem, TakesAnglesAlong) {
  const bool isChain = GetParam() == DimSystemChained;
  // The rays point to 0, about 37 and 90 degrees.
  const QORISpecObject_var rays[] = {scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, {80, 60}),
                                     scene.Line({0, 0}, {0, 100})};
  const auto measure = [&](int from, int to, const QORMathPoint2D& place) {
    const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {rays[from], rays[to]}, place);
    angle.model->SetAngleSector(DrwDimSector0);
    // Puts the line at its place once the sector is settled, and keeps that sector.
    angle.dimension->MoveDimensionLine(place, DimSectorKept);
    return angle;
  };
  const std::vector<Dimension> angles = {measure(0, 1, {110, 0}), measure(isChain ? 1 : 0, 2, {0, 110})};
  const QORIDrwDimSystem_var row = MakeSystem(GetParam(), angles);
  QORUpdateContainer(scene.GetContainer());
  const auto getRadius = [&](int i, const QORMathPoint2D& vertex) {
    return angles[i].GetEnds().first.DistanceTo(vertex);
  };
  // Read from the drawing, as it depends on the kind of system whether there is a step between the
  // arcs.
  const double apart = getRadius(1, {}) - getRadius(0, {});
  const auto expectAround = [&](const QORMathPoint2D& vertex, double radius) {
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(getRadius(0, vertex), radius, 1e-6);
    EXPECT_NEAR(getRadius(1, vertex), radius + apart, 1e-6);
  };
  // The first arc was placed at (110, 0), so a shift by 20 along x takes it to a radius of 110 +
  // 20 = 130. The vertex stays at the origin, as the rays haven't moved.
  QORDrawingCommands::Move({row}, QORMathTransformation2D({}, {20, 0}));
  expectAround({0, 0}, 130);

  const auto turn = QORMathTransformation2D::Rotation({10, 5}, QORPI);
  // Each phase is finished for both angles before the next begins, and BeforeMove runs while the
  // rays are still in their old place. The row itself isn't told of the move.
  for (const Dimension& angle : angles) QORIMove2D_var(angle.feature)->BeforeMove();
  for (const QORISpecObject_var& ray : rays) QORSketchServices::Transform(ray, turn);
  for (const Dimension& angle : angles) QORIMove2D_var(angle.feature)->Move(turn);
  for (const Dimension& angle : angles) QORIMove2D_var(angle.feature)->AfterMove();
  // The half turn about (10, 5) takes the vertex from (0, 0) to (20, 10) and leaves the radius as
  // it was.
  expectAround({20, 10}, 130);
}

INSTANTIATE_TEST_SUITE_P(Kinds, DraggedSystem, testing::Values(DimSystemChained, DimSystemStacked, DimSystemCumulated));

}  // namespace
