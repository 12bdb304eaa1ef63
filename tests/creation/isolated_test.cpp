// Dimensions of a part that have let go of it.
#include "host/drawing/commands.h"
#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/features/copy_paste.h"
#include "host/features/feature.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

TEST_F(PartDimension, KeepsItsLookWhenItIsIsolated) {
  // The plate is 100 wide, with a hole of 12 around (25, 30). Measured are the distance of 25 from
  // the left edge to that hole, the right angle at the lower right corner, the diameter and the
  // lower edge.
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
  } cases[] = {{"distance", DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -20}},
               {"angle", DrwDimAngle, {{{50, 0}}, {{100, 20}}}, {90, 10}},
               {"diameter", DrwDimDiameter, {{{31, 30}}}, {35, 50}},
               {"length", DrwDimLength, {{{50, 0}}}, {50, -20}}};
  // What can be seen of a dimension, copied out to be compared after later changes. The ends are
  // written through a pointer to x, which needs y to lie right behind it.
  struct Seen {
    explicit Seen(const QORIDrwDimDimension_var& dimension) : value(dimension->GetValue()->GetValue()) {
      dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    }
    double value;
    QORMathPoint2D start, end;
  };
  std::vector<QORIDrwDimDimension_var> made;
  std::vector<Seen> before;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.kind, each.picks, each.place));
    ASSERT_TRUE(made.back());
    // Taken before the dimension is isolated, so the comparison at the end also covers what that
    // step itself does to it.
    before.emplace_back(made.back());
    EXPECT_EQ(QORIIsolate_var(made.back())->Isolate(0), S_OK);
  }
  // If they still followed the part, the distance would become 30, the diameter 16 and the length
  // 90. The right edge leans from (90, 0) to (95, 60), so the angle would change as well.
  Plate::MoveHole(plate.left, 30, 35);
  Plate::SetDiameter(plate.left, 16);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 95, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    QORISpecObject_var(made[i])->Update(nullptr);
    const Seen after(made[i]);
    EXPECT_NEAR(after.value, before[i].value, 1e-6);
    EXPECT_LT(after.start.DistanceTo(before[i].start), 1e-6);
    EXPECT_LT(after.end.DistanceTo(before[i].end), 1e-6);
  }
}

// It stays as it is on paper, also where the part is seen another way.
struct IsolatedDimension : PartDimension {
  // Draws four dimensions and isolates them, so that each test starts with some that have already
  // let go of the part. The checks use EXPECT alone, as the ASSERT macros return a value and
  // cannot stand in a constructor.
  IsolatedDimension() {
    // The upper right corner is cut off from (100, 50) to (90, 60). That gives an edge of 10 *
    // sqrt(2) = 14.14, at 135 degrees to the upper one.
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60});
    Plate::MoveHole(plate.right, 70, 40);
    QORUpdateContainer(sheet.GetContainer());

    const QORIDrwDimDimension_var along =
        Create(DrwDimDistance, {{{31, 30}, AnnPickAxis}, {{80, 40}, AnnPickAxis}}, {50, 80});
    const double xAxis[] = {1, 0};
    // The holes lie at (25, 30) and (70, 40), so the direct distance would be 46.1. Along x it is
    // 45, and the text tells whether the direction was kept.
    QORIDrwDimDimensionMdl_var(along)->SetModesAndRecompute(DrwDimXMeasure, DrwDimXRep, xAxis);
    made = {{"angle", "135°", Create(DrwDimAngle, {{{3, 60}}, {{95, 55}}}, {88, 50})},
            {"distance along x", "45", along},
            {"distance", "25", Create(DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -20})},
            {"length", "14.14", Create(DrwDimLength, {{{95, 55}}}, {105, 65})}};
    QORUpdateContainer(sheet.GetContainer());
    for (const Isolated& each : made) {
      EXPECT_EQ(QORIIsolate_var(each.dimension)->Isolate(0), S_OK);
      EXPECT_EQ(ReadTexts(each.dimension), each.shown);
    }
  }
  // The middle of the dimension line. It is the same whichever end comes first, so ends that are
  // swapped do not count as a move.
  static QORMathPoint2D GetPlace(const QORIDrwDimDimension_var& dimension) {
    const auto [start, end] = GetLineEnds(dimension);
    return start + (end - start) / 2;
  }

  struct Isolated {
    const char *what, *shown;
    QORIDrwDimDimension_var dimension;
  };
  std::vector<Isolated> made;
  // A plane has an origin and the directions that show to the right and up. The point (31, 30)
  // shows at (-31, 30) from behind, and at (30, -31) when turned.
  const std::pair<const char*, QORMathPlane> ways[3] = {{"from behind", {{}, {-1, 0, 0}, {0, 1, 0}}},
                                                        {"turned by 90 degrees", {{}, {0, 1, 0}, {-1, 0, 0}}},
                                                        {"as before", Sheet::Top()}};
};

TEST_F(IsolatedDimension, StaysWhenItsViewIsTurned) {
  std::vector<QORMathPoint2D> places;
  for (const Isolated& each : made) places.push_back(GetPlace(each.dimension));
  // The planes are set one after the other on the same view, so each step starts from the one
  // before. The places were taken ahead of the first turn.
  for (const auto& [way, plane] : ways) {
    view->GetGenerationData()->SetPlane(plane);
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < made.size(); ++i) {
      SCOPED_TRACE(testing::Message() << made[i].what << ", seen " << way);
      EXPECT_EQ(ReadTexts(made[i].dimension), made[i].shown);
      EXPECT_LT(GetPlace(made[i].dimension).DistanceTo(places[i]), 1e-6);
    }
  }
}

TEST_F(IsolatedDimension, SaysTheSameInACopy) {
  for (const auto& [way, plane] : ways) {
    // The copies go into a new view of the same part. The originals stay in theirs, ready to be
    // copied again for the next plane.
    const QORIView_var target = sheet.Show(plate.GetRoot(), plane);
    for (const Isolated& each : made) {
      SCOPED_TRACE(testing::Message() << each.what << ", copied to where it is seen " << way);
      ASSERT_EQ(QORClipboard::Copy({each.dimension}), S_OK);
      int copies = 0;
      for (const QORIDrwDimDimension_var copy : QORClipboard::Paste(target)) {
        // Empty entries are passed over. The count below is needed because a paste that gives
        // nothing would otherwise go unnoticed, with no text to compare.
        if (!copy) continue;
        ++copies;
        EXPECT_EQ(ReadTexts(copy), each.shown);
      }
      EXPECT_EQ(copies, 1);
    }
  }
}

// From then on it is computed from lines of its own, which run another way than the edges.
TEST_F(PartDimension, ShowsTheSameAngleOnceItIsIsolated) {
  const Pick lower{{50, 0}}, right{{100, 20}};
  // The edges meet at (100, 0). Seen from there, the places lie up to the left, up to the right
  // and down to the left, each in another one of the four angles. All of these are 90 degrees, so
  // it takes the ends of the line to tell them apart.
  for (const QORMathPoint2D& place : {QORMathPoint2D(-20, 50), {130, 130}, {-30, -90}})
    for (const bool isLowerFirst : {true, false}) {
      SCOPED_TRACE(testing::Message() << "at " << place.x << ' ' << place.y << ", " << isLowerFirst);
      const QORIDrwDimDimension_var angle =
          Create(DrwDimAngle, isLowerFirst ? std::vector{lower, right} : std::vector{right, lower}, place);
      ASSERT_TRUE(angle);
      const double value = angle->GetValue()->GetValue();
      QORMathPoint2D line[2], newLine[2];
      angle->GetDimensionLine()->GetDimLinePoints(&line[0].x, &line[1].x, nullptr);
      EXPECT_EQ(QORIIsolate_var(angle)->Isolate(0), S_OK);
      // Marked as out of date so that the update has something to compute and does not just leave
      // the old result.
      QORISpecObject_var(angle)->SetUpToDate(0);
      QORISpecObject_var(angle)->Update(nullptr);
      EXPECT_EQ(QORIDrwDimDimensionMdl_var(angle)->GetCreationType(), Furtive2DGeomWeak) << "it has lost its lines";
      EXPECT_NEAR(angle->GetValue()->GetValue(), value, 1e-6);
      angle->GetDimensionLine()->GetDimLinePoints(&newLine[0].x, &newLine[1].x, nullptr);
      for (const int i : {0, 1}) EXPECT_LT(newLine[i].DistanceTo(line[i]), 1e-6);
    }
}

TEST_F(PartDimension, FollowsThePartAfterItsLocalCopyWasIsolated) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  const QORISpecObject_var copy = QORDrawingCommands::MakeLocal(width, view, {});
  ASSERT_TRUE(copy);
  // Only the copy is isolated: the original has to follow the plate from 100 to 90, while the copy
  // stays at 100.
  EXPECT_EQ(QORIIsolate_var(copy)->Isolate(0), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(width->GetValue()->GetValue(), 90, 1e-6);
  EXPECT_NEAR(QORIDrwDimDimension_var(copy)->GetValue()->GetValue(), 100, 1e-6);
}

// An application may have given both the same connectors.
TEST_F(PartDimension, LeavesOthersTheirPartWhenItIsIsolated) {
  const QORIDrwDimDimension_var first = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  QORDimensionDefinition record(DrwDimDistance);
  int i = 0;
  // Hands over the connectors of the first dimension in their order, each under its number, so
  // that both dimensions hang on the same objects.
  for (const QORBaseUnknown_var& connector : QORICst_var(first->GetDimCst())->GetElementList())
    record.SetDimElement(i++, connector, {}, AnnPickElement);
  record.SetLocationPoint({50, -20});
  QORVar<QORIDrwDimDimension> second;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, second.Receive()), S_OK);
  // The shared connectors have to survive this unchanged, or else the second dimension could not
  // follow from 100 to 90.
  EXPECT_EQ(QORIIsolate_var(first)->Isolate(0), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(first->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_NEAR(second->GetValue()->GetValue(), 90, 1e-6);
}

TEST_F(PartDimension, MovesAsAWholeOnceItIsIsolated) {
  const QORIDrwDimDimension_var made[] = {Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}),
                                          Create(DrwDimLength, {{{50, 0}}}, {50, -20}),
                                          Create(DrwDimDiameter, {{{31, 30}}}, {35, 50})};
  // A shift by (30, 20), then a mirroring at the y axis. The second starts where the first has
  // led: a point at (0, -10) goes to (30, 10) and on to (-30, 10).
  const QORMathTransformation2D motions[] = {{{{1, 0}, {0, 1}}, {30, 20}}, {{{-1, 0}, {0, 1}}, {}}};
  for (const QORIDrwDimDimension_var& dimension : made) {
    SCOPED_TRACE(dimension->GetDimensionType());
    const double value = dimension->GetValue()->GetValue();
    QORMathPoint2D line[2], feet[2], newLine[2], newFeet[2];
    EXPECT_EQ(QORIIsolate_var(dimension)->Isolate(0), S_OK);
    for (const QORMathTransformation2D& motion : motions) {
      // Read again for each motion, as the one before has moved the lines.
      dimension->GetDimensionLine()->GetDimLinePoints(&line[0].x, &line[1].x, nullptr);
      dimension->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
      const QORIMove2D_var movable = dimension;
      movable->BeforeMove();
      movable->Move(motion);
      movable->AfterMove();
      dimension->GetDimensionLine()->GetDimLinePoints(&newLine[0].x, &newLine[1].x, nullptr);
      dimension->GetExtensionLine()->GetExtLinePoints(&newFeet[0].x, &newFeet[1].x, nullptr);
      for (const int i : {0, 1}) {
        EXPECT_LT(newLine[i].DistanceTo(motion * line[i]), 1e-6);
        EXPECT_LT(newFeet[i].DistanceTo(motion * feet[i]), 1e-6);
      }
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    }
  }
}

TEST_F(PartDimension, IsIsolatedWithItsSystem) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -20}),
                                offset = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -10});
  const QORISpecObject_var system = QORFeatureCatalog::Create("DrwDimSystem", sheet.GetContainer());
  ASSERT_EQ(view->AddElement(system), S_OK);
  QORIDrwDimSystemMdl_var(system)->SetSystemType(DimSystemStacked);
  ASSERT_EQ(QORDrawingCommands::Join(system, {width, offset}), S_OK);
  // Only the system is told to let go, and its dimensions have to do so with it. Otherwise they
  // would show 90 and 30 after the changes below.
  EXPECT_EQ(QORIIsolate_var(system)->Isolate(0), S_OK);

  Plate::MoveHole(plate.left, 30, 30);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_NEAR(offset->GetValue()->GetValue(), 25, 1e-6);
}

// It has let go of the line, also where that step was undone and done again. A chamfer then has no elements at all.
TEST_F(DimensionCreation, StaysTrueWithoutTheLineThatItWasIsolatedFrom) {
  QORListValQORBaseUnknown_var all;
  scene.GetContainer()->ListMembers("QORISpecObject", all);
  // Gives the first member of that type, or an empty handle if there is none, which the assertion
  // below catches.
  const auto findAxis = [&all](const char* type) {
    const auto found = std::ranges::find_if(all, [type](const auto& each) { return each->IsAKindOf(type) != 0; });
    return found == all.end() ? QORISpecObject_var() : QORISpecObject_var(*found);
  };
  const QORISpecObject_var upright = findAxis("2DAxis_VDirection"), level = findAxis("2DAxis_HDirection");
  ASSERT_TRUE(upright && level);
  const struct {
    const char* what;
    QORDrwDimType kind;
    QORMathPoint2D start, end;
    Pick axis;
  } cases[] = {{"distance", DrwDimDistance, {-100, 0}, {-100, 40}, {upright, {0, 20}}},
               {"chamfer", DrwDimChamfer, {-100, -60}, {-40, -20}, {level, {20, 0}}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const QORISpecObject_var line = scene.Line(each.start, each.end);
    const double place[] = {-50, -20};
    const Dimension made = Create(each.kind, {{line, each.start + 0.5 * (each.end - each.start)}, each.axis}, place);
    ASSERT_TRUE(made.dimension);
    const double value = made.dimension->GetValue()->GetValue();
    // Isolating is a step of its own, so that Undo and Redo take back and repeat just that. After
    // both, the dimension is isolated again.
    QORUndoManager::Begin();
    EXPECT_EQ(QORIIsolate_var(made.dimension)->Isolate(0), S_OK);
    QORUndoManager::Commit();
    for (const auto change : {&QORUndoManager::Undo, &QORUndoManager::Redo}) {
      change();
      QORUpdateContainer(scene.GetContainer());
    }
    QORDeleteFeature(line);
    // Asked before and after the update: neither the deletion nor the computation that follows may
    // mark the dimension as one that cannot be updated.
    EXPECT_FALSE(made.model->IsImpossibleUpdateColor(nullptr));
    QORUpdateContainer(scene.GetContainer());
    EXPECT_FALSE(made.model->IsImpossibleUpdateColor(nullptr));
    EXPECT_NEAR(made.dimension->GetValue()->GetValue(), value, 1e-9);
  }
}

}  // namespace
