// Dimensions that hang on the ends of what a section cuts. Each face shows as several lines there, which the modeler
// finds anew whenever the part changes.
#include <cmath>
#include <functional>

#include "host/drawing/heirs.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/runtime/system.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

constexpr double radius = 3;

// A bore runs through the plate from front to back, half way up. The section cuts along it.
class BoredPlate : public PartDimension {
 protected:
  BoredPlate() {
    view = sheet.Show(plate.GetRoot(), Sheet::Side());
    Sheet::Cut(view, {-5, -50, 65, -50});
  }
  // Unlike the calls of Create in the other tests, this one lets the caller choose the measuring
  // mode, so that a pick on an end of a line can be measured along one direction of the view
  // alone.
  QORIDrwDimDimension_var Measure(const Pick& first, const Pick& second, QORDrwDimMeasuringMode mode) const {
    // The list of selections takes plain pointers, so the selections themselves are owned here and
    // have to live until the factory has returned.
    std::vector<std::unique_ptr<QORAnn3D2DSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const Pick& pick : {first, second}) {
      owner.push_back(std::make_unique<QORAnn3D2DSelection>(view, FindItem(pick.point), nullptr, &pick.point, pick.info,
                                                            QORAnnConfiguration::AnnGvqConfig));
      QORAnn2DType type;
      EXPECT_EQ(owner.back()->Compute2DType(type), S_OK);
      selections.Append(owner.back().get());
    }
    const double place[] = {50, -20};
    // The measuring mode is cast to the representation mode, so that the dimension is drawn in the
    // direction in which it measures. This relies on both enumerations having the same numbers for
    // X and Y.
    return QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, selections, place, mode,
                                                     static_cast<QORDrwDimRepresentationMode>(mode), nullptr,
                                                     QORDrwDimFactory::Associative, 0, false);
  }

  // Member initialisers run before the body of the constructor, so the bore is already in the
  // plate when the view is shown and cut there.
  const QORISpecObject_var bore = QORPartBuilder::AddHole(plate.tool, {50, 0, 5}, {0, 1, 0}, 2 * radius, 60);
};

}  // namespace

TEST_F(BoredPlate, HasItsDimensionsOnTheSameEndsWhereverTheBoreIsCut) {
  // The section is 60 wide and 10 high, and the bore leaves walls at heights 2 and 8. Picks at 1.8
  // and 8.2 lie on the end faces just beside the bore, and so nearest to the ends that it makes
  // there. Picks at 58 and 2 along the walls likewise choose the end that is nearer.
  const Pick floor{{30, 0}}, top{{30, 10}}, front{{0, 1}}, back{{60, 1}};
  using Expected = std::function<double(double)>;  // of what the cut leaves of the radius
  // The expected value is a function, since the heights depend on how far from its axis the bore
  // is cut, while the lengths along it stay 60.
  const struct {
    const char* what;
    Expected expected;
    QORIDrwDimDimension_var dimension;
  } cases[] = {
      {"up to the bore in front", [](double reach) { return 5 - reach; }, Measure(floor, {{0, 1.8}}, DrwDimYMeasure)},
      {"up to the bore behind", [](double reach) { return 5 - reach; }, Measure(floor, {{60, 1.8}}, DrwDimYMeasure)},
      {"down to the bore in front", [](double reach) { return 5 - reach; }, Measure(top, {{0, 8.2}}, DrwDimYMeasure)},
      {"down to the bore behind", [](double reach) { return 5 - reach; }, Measure(top, {{60, 8.2}}, DrwDimYMeasure)},
      {"up to the lower wall", [](double reach) { return 5 - reach; }, Measure(floor, {{30, 2}}, DrwDimYMeasure)},
      {"up to the upper wall", [](double reach) { return 5 + reach; }, Measure(floor, {{30, 8}}, DrwDimYMeasure)},
      {"to the far end of the lower wall", [](double) { return 60.0; }, Measure(front, {{58, 2}}, DrwDimXMeasure)},
      {"to the far end of the upper wall", [](double) { return 60.0; }, Measure(front, {{58, 8}}, DrwDimXMeasure)},
      {"back to the near end of the lower wall", [](double) { return 60.0; }, Measure(back, {{2, 2}}, DrwDimXMeasure)}};
  // The values 1 and -1 cut the bore equally deep on opposite sides of its axis. The last 0 goes
  // back to where the dimensions were made.
  for (const double aside : {0, 1, -1, 2, 0}) {
    // The bore moves and the cut stays. With 1 aside, half the chord is the root of 9 - 1, about
    // 2.828, so the lower wall stands at 2.172 and the upper one at 7.828.
    QORFields(bore).SetReals("Origin", {50 + aside, 0, 5});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [what, expected, dimension] : cases) {
      SCOPED_TRACE(testing::Message() << what << ", cut " << aside << " beside its axis");
      ASSERT_TRUE(dimension);
      EXPECT_FALSE(IsMarked(dimension));
      EXPECT_NEAR(dimension->GetValue()->GetValue(), expected(std::sqrt(radius * radius - aside * aside)), 1e-6);
    }
  }
}

TEST_F(PartDimension, ReachBeyondTheEndsOfAProfileHoweverThatIsDrawn) {
  // The profile covers only 10 to 90 of the plate and steps by 6 at 50, yet the dimension has to
  // reach from 0 to 100.
  const double left[] = {10, 30, 50, 30}, right[] = {50, 36, 90, 36};
  for (const bool isFromRight : {false, true}) {
    SCOPED_TRACE(isFromRight);
    view = sheet.Show(plate.GetRoot(), Sheet::Front());
    const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
    // In the second round both the order of the lines and the direction of each are reversed, so
    // the same profile is drawn from 90 back to 10. A pointer to a line plus 2 is its second end
    // point.
    for (const double* line : {isFromRight ? right : left, isFromRight ? left : right})
      profile->CreateLine(isFromRight ? line + 2 : line, isFromRight ? line : line + 2);
    EXPECT_EQ(Sheet::Update(view), 0);
    Expect(Create(DrwDimDistance, {{{0, 5}}, {{100, 5}}}, {50, 30}), 100);
  }
}

// Between the holes the section leaves three lands of the upper face. One more hole comes into each of them, which
// leaves their ends where they are.
TEST_F(PartDimension, KnowsItsPieceOfACutFaceWhenThereAreMore) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const QORIDrwDimDimension_var lands[] = {Create(DrwDimLength, {{{10, 10}}}, {10, 20}),
                                           Create(DrwDimLength, {{{45, 10}}}, {40, 20}),
                                           Create(DrwDimLength, {{{90, 10}}}, {90, 20})};
  // Along this cut the left hole takes 19 to 31 and the right one 60 to 80, which leaves 0 to 19,
  // 31 to 60 and 80 to 100.
  const double whole[] = {19, 29, 20};
  const QORISpecObject_var hole = plate.AddHole(10, 30, 4);
  // At each of these places the additional hole lies inside one land and makes two lines of it.
  // The length must still run between the outer ends, so the values do not change. The last move
  // returns to the first land after the hole has been in the others.
  for (const double x : {10, 45, 90, 10}) {
    Plate::MoveHole(hole, x, 30);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (int i = 0; i < 3; ++i) {
      SCOPED_TRACE(testing::Message() << "land " << i << ", hole at " << x);
      ASSERT_TRUE(lands[i]);
      EXPECT_NEAR(lands[i]->GetValue()->GetValue(), whole[i], 1e-6);
    }
  }
  QORDeleteFeature(hole);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(lands[i]->GetValue()->GetValue(), whole[i], 1e-6);
}

// Two drawings cut the same face of the plate, each between its holes at another place.
TEST_F(PartDimension, IsThatOfItsOwnCutWhateverHappensToThePart) {
  const Sheet other;
  // The place y is what expect computes with, and the line is what the drawing is cut along.
  // Whoever changes one has to change the other with it, which is what lay is for.
  struct Section {
    const Sheet& sheet;
    double y;
    QORISpecObject_var line = NULL_var;
    QORIDrwDimDimension_var land = NULL_var;
  } sections[] = {{sheet, 30}, {other, 33}};
  const auto lay = [](const Section& section, double y) {
    const double ends[] = {-5, y, 105, y};
    QORSketchServices::SetLine(section.line, ends, ends + 2);
  };
  for (Section& each : sections) {
    view = each.sheet.Show(plate.GetRoot(), Sheet::Front());
    const double ends[] = {-5, each.y, 105, each.y};
    each.line = Sheet::Cut(view, ends);
    each.land = Create(DrwDimLength, {{{45, 10}}}, {40, 20});
    ASSERT_TRUE(each.land);
  }
  // The lambda below reads this by reference. It has to follow the diameter of the left hole by
  // hand, also after undo and redo.
  double leftRadius = 6;
  const auto expect = [&](const char* when) {
    SCOPED_TRACE(when);
    for (const Section& each : sections) {
      QORUpdateContainer(each.sheet.GetContainer());
      // This is half the chord that a cut makes in a hole whose centre is at 30, and the centres
      // are 45 apart. At 30 the land is 45 - 6 - 10 = 29, at 33 it is 45 - 5.196 - 9.539, about
      // 30.265. The two drawings thus expect different values, and a mix-up between them would
      // show.
      const auto reach = [&](double holeRadius) {
        return std::sqrt(holeRadius * holeRadius - std::pow(each.y - 30, 2));
      };
      EXPECT_NEAR(each.land->GetValue()->GetValue(), 45 - reach(leftRadius) - reach(10), 1e-6) << "cut at " << each.y;
    }
  };
  expect("at first");
  // The updates that expect runs for the larger hole fall between Begin and Commit as well, and so
  // belong to the step that is undone.
  QORUndoManager::Begin();
  Plate::SetDiameter(plate.left, 2 * (leftRadius = 8));
  expect("with a larger hole");
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  leftRadius = 6;
  expect("after undo");
  plate.document->Close();
  plate.document->Load();
  expect("when the part was loaded again");
  // Only the places are exchanged, while each section keeps its line and its land. After lay, the
  // first drawing expects what the second one had before, and the other way round.
  std::swap(sections[0].y, sections[1].y);
  for (const Section& each : sections) lay(each, each.y);
  expect("cut where the other one was");
  // Redo brings back the diameter of 16, but the lines stay where they were laid last, so the
  // values come from the exchanged places with a radius of 8.
  QORUndoManager::Redo();
  leftRadius = 8;
  expect("after redo");
}

// A groove across the whole plate splits the upper face, so that its lands lie on two faces.
TEST_F(PartDimension, KnowsItsPieceOfACutFaceThatWasSplit) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{10, 10}}}, {10, 20}),
                                middle = Create(DrwDimLength, {{{45, 10}}}, {40, 20}),
                                right = Create(DrwDimLength, {{{90, 10}}}, {90, 20});
  ASSERT_TRUE(left && middle && right);
  const auto expect = [](const QORIDrwDimDimension_var& land, double length) {
    EXPECT_NEAR(land->GetValue()->GetValue(), length, 1e-6);
    EXPECT_FALSE(IsMarked(land));
  };
  // This small triangle only gives the groove an outline to begin with: the loop replaces it
  // before the next update. The plane at height 8 makes the groove take the upper 2 of the plate's
  // 10.
  const QORISpecObject_var groove =
      QORPartBuilder::AddPad(plate.tool, {{0, 0, 8}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 1, 0, 1, 1, 1}, 10, 1);
  // The middle land runs from 31 to 60. The first groove lies within it and leaves both ends, the
  // second takes it away altogether, the third leaves 40 to 60, and the last leaves 31 to 50.
  for (const auto& [from, to] : {std::pair(40.0, 51.0), {25.0, 65.0}, {25.0, 40.0}, {50.0, 65.0}}) {
    SCOPED_TRACE(testing::Message() << "groove from " << from << " to " << to);
    QORFields(groove).SetReals("Profile", {from, -5, 1, to, -5, 1, to, 65, 1, from, 65});
    // Only the groove from 25 to 65 is 40 wide. The update reports failure then, because a
    // dimension has lost what it hangs on, and the next row shows that the dimension recovers.
    const bool isMiddleThere = to - from < 40;
    ASSERT_EQ(SUCCEEDED(QORUpdateContainer(sheet.GetContainer())), isMiddleThere);
    // The grooves stay between 25 and 65, so they reach neither the end of the left land at 19 nor
    // the start of the right one at 80.
    expect(left, 19);
    expect(right, 20);
    if (from == 40) expect(middle, 29);  // both of its ends are there
    if (to == 40) expect(middle, 20);
    if (from == 50) expect(middle, 19);
  }
  QORDeleteFeature(groove);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  expect(middle, 29);
}

// A bore parts the fillet of a shaft, once to the left of the axis, where the view draws it from behind, and once to
// the right. The piece above ends at the bore, and nowhere else when that is gone.
TEST_F(PartDimension, HangsOnTheEndOfAPieceOfAFilletAsLongAsThatIsThere) {
  // The fillet is an arc of radius 2 about (7, 22), from (7, 20) to (5, 22). Its middle point lies
  // at 45 degrees, the root of 2 away from the centre in both directions.
  const double middle = std::sqrt(2);
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddShaft(tool, Sheet::Front(),
                           {0, 0, 1, 10, 0, 1, 10, 20, 1, 7, 20, 2, 7 - middle, 22 - middle, 5, 22, 1, 5, 40, 1, 0, 40},
                           QOR2PI);
  const QORISpecObject_var bore = QORPartBuilder::AddHole(tool, {}, {0, 1, 0}, 1, 40);
  // The result of the update is not checked here, since some of the moves are meant to leave the
  // dimension without its end.
  const auto moveBore = [&](double x) {
    QORFields(bore).SetReals("Origin", {x, -20, 20.9});
    QORUpdateContainer(sheet.GetContainer());
  };
  moveBore(0);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const double ends[] = {-50, 0, 50, 0};
  Sheet::Cut(view, ends);
  for (const int side : {-1, 1}) {
    SCOPED_TRACE(side);
    moveBore(side * 5.2);
    // The pick lies on the fillet 0.2 radians below its upper end, at about (5.04, 21.60). The
    // bore cuts the fillet at about 0.31 radians, so the pick is on the upper piece and nearer to
    // the end that the bore makes.
    const QORMathPoint2D pick(side * (7 - 2 * std::cos(0.2)), 22 - 2 * std::sin(0.2));
    const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{0, 0}}, {pick}}, pick);
    ASSERT_TRUE(distance);
    const double end = distance->GetValue()->GetValue();
    // The bore of radius 0.5 about (5.2, 20.9) meets the fillet at about (5.096, 21.389). The
    // distance is measured up from the bottom line, so it is the height of that point.
    EXPECT_NEAR(end, 21.389, 1e-3);
    // At 0 the bore runs through the middle of the shaft and leaves the fillet whole. The
    // dimension is marked then and keeps its last value, instead of going over to another end of
    // the fillet.
    for (const double place : {0.0, 5.2, 0.0}) {
      moveBore(side * place);
      EXPECT_EQ(IsMarked(distance), place == 0);
      EXPECT_NEAR(distance->GetValue()->GetValue(), end, 1e-6);
    }
  }
}

// A pocket parts the bore. Where that starts in the midst of the plate, its rear piece ends at another face than
// before, but lies on the same line.
TEST_F(PartDimension, StaysAtTheWallOfAPartedBoreThatStartsWithinThePlate) {
  constexpr double axis = 45, radius = 3, below = 0.8;
  QORPartBuilder::AddHole(plate.tool, {axis, 60, 5}, {0, -1, 0}, 2 * radius, 300);
  // The pocket takes 30 to 40 out of the bore, so each wall shows as a front piece up to 30 and a
  // rear piece from 40 on. The picks at 20 and 50 hit one of each.
  AddBox({40, 30}, {50, 40}, -1, 20, 1);
  // The cut passes 0.8 beside the axis, so the walls stand half a chord from it: the root of 9 -
  // 0.64 is about 2.891, which puts them at 42.109 and 47.891.
  const double profile[] = {-5, -5 - below, 105, -5 - below}, half = std::sqrt(radius * radius - below * below);
  Sheet::Cut(view, profile);
  std::vector<std::pair<QORIDrwDimDimension_var, double>> all;
  for (const double wall : {axis - half, axis + half})
    for (const double along : {20, 50}) {
      all.emplace_back(Create(DrwDimDistance, {{{0, 50}}, {{wall, along}}}, {20, -20}), wall);
      all.emplace_back(Create(DrwDimAngle, {{{55, 0}}, {{wall, along}}}, {20, 20}), QORPIBY2);
    }
  // With a depth of 70 the bore, which starts at 60, no longer reaches the rear side of the plate.
  // The rear pieces then end inside it, but distances from the left side and right angles to the
  // front stay the same.
  for (const double depth : {60, 70, 60}) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, depth, 1, 0, depth});
    for (const auto& [dimension, value] : all) Expect(dimension, value);
  }
}

// A step takes lands away, so that one line is left of each face, or of the whole section.
TEST_F(PartDimension, IsLostWithItsPieceOfACutFace) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const std::pair<QORIDrwDimDimension_var, double> lands[] = {{Create(DrwDimLength, {{{10, 10}}}, {10, 20}), 19},
                                                              {Create(DrwDimLength, {{{45, 10}}}, {40, 20}), 29},
                                                              {Create(DrwDimLength, {{{90, 10}}}, {90, 20}), 20}};
  // The lands are 0 to 19, 31 to 60 and 80 to 100. Each step begins or ends just at the edge of a
  // hole, or beyond the plate, so a land is taken away as a whole or not touched at all.
  const struct {
    double from, to;
    bool areThere[3];
  } steps[] = {{19, 80, {true, false, true}}, {19, 105, {true, false, false}}, {-5, 80, {false, false, true}}};
  for (const auto& [from, to, areThere] : steps) {
    const QORISpecObject_var step = AddBox({from, -5}, {to, 65}, 6, 20, 1);
    QORUpdateContainer(sheet.GetContainer());
    for (int i = 0; i < 3; ++i) {
      SCOPED_TRACE(testing::Message() << "land " << i << ", step from " << from << " to " << to);
      const auto& [land, length] = lands[i];
      ASSERT_TRUE(land);
      // A land that is gone still has its last length as its value. Only the mark tells that it is
      // lost.
      EXPECT_NEAR(land->GetValue()->GetValue(), length, 1e-6);
      EXPECT_EQ(IsMarked(land), !areThere[i]);
    }
    QORDeleteFeature(step);
    for (const auto& [land, length] : lands) Expect(land, length);
  }
}

// The cut runs beside the holes first, and the upper face is one line there.
TEST_F(PartDimension, IsAsLongAsTheWholeCutLineWhenTheCutComesToPassThroughHoles) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The holes reach up to 36 and 40 across the plate, so a cut at 55 passes beside both, and one
  // at 30 goes through their centres.
  const double beside[] = {-5, 55, 105, 55}, through[] = {-5, 30, 105, 30};
  const QORISpecObject_var cut = Sheet::Cut(view, beside);
  std::vector<QORIDrwDimDimension_var> lengths;
  // The three picks hit the same line, but at places that later belong to three different lands.
  // None of the dimensions may shrink to the land under its pick.
  for (const double pick : {10, 45, 90}) lengths.push_back(Create(DrwDimLength, {{{pick, 10}}}, {pick, 20}));
  const auto expect = [&](const char* when) {
    SCOPED_TRACE(when);
    for (const QORIDrwDimDimension_var& length : lengths) Expect(length, 100);
  };
  QORSketchServices::SetLine(cut, through, through + 2);
  expect("through both holes");
  // Along the cut at 30 this groove lies within the right hole, which spans 60 to 80, so the lands
  // stay as they are. But it divides the upper face, and the outer ends then lie on two faces.
  // Beside the holes it leaves a gap from 62 to 68 in the line.
  AddBox({62, -5}, {68, 65}, 8, 20, 1);
  expect("and a groove");
  QORSketchServices::SetLine(cut, beside, beside + 2);
  expect("beside the holes again");
}

// The section shows how thick the floor of a channel is at its end, and as soon as that is turned its sides in place of
// the floor.
TEST_F(PartDimension, IsLostWhenNothingOfItsCutLineIsLeft) {
  // The outline is that of a channel 60 wide and 30 high, with a floor of 5 and sides of 7 and 8.
  QORFields(plate.pad).SetReals("Profile",
                                {0, 0, 1, 60, 0, 1, 60, 30, 1, 52, 30, 1, 52, 5, 1, 7, 5, 1, 7, 30, 1, 0, 30});
  QORFields(plate.pad).SetReal("Size", 40);
  const auto turn = [&](const QORMathPlane& plane) { Lay(plate.pad, plane); };
  // Both planes have their normal along x, so the channel runs the same way in either. Upright,
  // its width goes along y and its height along z. Lying, its width goes along z and its height
  // along negative y.
  const QORMathPlane upright({0, 0, 0}, {0, 1, 0}, {0, 0, 1}), lying({0, 0, 0}, {0, 0, 1}, {0, -1, 0});
  turn(upright);
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) QORDeleteFeature(hole);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORISpecObject_var cut = Sheet::Cut(view, {-5, 20, 105, 20});
  const QORIDrwDimDimension_var thickness = Create(DrwDimLength, {{{0, 2}}}, {-10, 2});
  Expect(thickness, 5);
  // In the lying channel, y = -20 is a height of 20, well above the floor of 5. The cut therefore
  // meets the two sides, whose end lines are 7 and 8 long, and nothing of the floor.
  const double across[] = {-5, -20, 105, -20};
  QORSketchServices::SetLine(cut, across, across + 2);
  turn(lying);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(thickness)) << thickness->GetValue()->GetValue();
}

// The section steps in the midst of the plate, and then its first line comes to pass through a hole.
TEST_F(PartDimension, ReachesToTheStepOfItsSection) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The upper face shows as a line from 0 to the step at 50. Moved to 30, the first part is
  // interrupted by the left hole from 19 to 31, but its outer ends are still at 0 and 50.
  const double before[] = {-5, 55, 50, 55}, through[] = {-5, 30, 50, 30}, behind[] = {50, 50, 105, 50};
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  const QORISpecObject_var cut = profile->CreateLine(before, before + 2);
  profile->CreateLine(behind, behind + 2);
  Sheet::Update(view);
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{10, 10}}}, {10, 20});
  Expect(length, 50);
  QORSketchServices::SetLine(cut, through, through + 2);
  Expect(length, 50);
}

// A slot takes one wall of a hole away, or the hole comes to lie over a step of the section, which shows only the
// other.
TEST_F(PartDimension, NeverGoesOverToTheOppositeWall) {
  constexpr double holeRadius = 6, aside = 3, width = 100;
  // Three beside the centre, half the chord is about 5.196, so the walls are at 19.804 and 30.196,
  // and the distances from the right side are 80.196 and 69.804.
  const double reach = std::sqrt(holeRadius * holeRadius - aside * aside);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  const double before[] = {-5, 30, 15, 30}, behind[] = {15, 30 + aside, 105, 30 + aside};
  for (const double* line : {before, behind}) profile->CreateLine(line, line + 2);
  Sheet::Update(view);
  const QORIDrwDimDimension_var toLeft = Create(DrwDimDistance, {{{width, 5}}, {{25 - reach, 5}}}, {50, 20}),
                                toRight = Create(DrwDimDistance, {{{width, 5}}, {{25 + reach, 5}}}, {50, 30});
  ASSERT_TRUE(toLeft && toRight);
  // The lambda takes the centre of the left hole, from which both walls follow. The value of the
  // left distance is compared only while that wall is there, since the hole has moved in between
  // and the old value would not fit.
  const auto expect = [&](const char* when, double x, bool isLeftThere) {
    SCOPED_TRACE(when);
    EXPECT_EQ(SUCCEEDED(QORUpdateContainer(sheet.GetContainer())), isLeftThere);
    EXPECT_EQ(IsMarked(toLeft), !isLeftThere);
    if (isLeftThere) {
      EXPECT_NEAR(toLeft->GetValue()->GetValue(), width - x + reach, 1e-6);
    }
    EXPECT_FALSE(IsMarked(toRight));
    EXPECT_NEAR(toRight->GetValue()->GetValue(), width - x - reach, 1e-6);
  };
  expect("at first", 25, true);
  // Now the walls would be at 12.804 and 23.196. The left one falls before the step at 15, where
  // the section runs through the centre of the hole instead, so only the right one is still cut by
  // the same line.
  Plate::MoveHole(plate.left, 18, 30);
  expect("over the step", 18, false);
  Plate::MoveHole(plate.left, 28, 30);
  expect("behind the step", 28, true);
  // With the hole at 28 the left wall is at 22.804, inside the slot from 18 to 28, and the right
  // one at 33.196, outside of it.
  const QORISpecObject_var slot = QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                                         {18, 32, 1, 28, 32, 1, 28, 34, 1, 18, 34}, 15, 1);
  expect("with a slot", 28, false);
  QORDeleteFeature(slot);
  expect("without it", 28, true);
}

// The same for a bore whose wall is turned from a free curve.
TEST_F(PartDimension, NeverGoesOverToTheOppositeSideOfATurnedFace) {
  constexpr int line = 1, spline = 4, pointCount = 3;
  QORDeleteFeature(plate.left);
  // The outline is turned about its side at 0, which stands upright at (25, 30), and reaches from
  // -1 to 11, so the bore goes through the full thickness of 10.
  QORPartBuilder::AddShaft(plate.tool, {{25, 30, 0}, {1, 0, 0}, {0, 0, 1}},
                           {0, -1, line, 6, -1, spline, pointCount, 4, 5, 5, 8, 6, 11, line, 0, 11}, QOR2PI, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const QORIDrwDimDimension_var toLeft = Create(DrwDimDistance, {{{100, 5}}, {{21, 5}}}, {50, 20}),
                                toRight = Create(DrwDimDistance, {{{100, 5}}, {{29, 5}}}, {50, 30});
  ASSERT_TRUE(toLeft && toRight);
  const double left = toLeft->GetValue()->GetValue(), right = toRight->GetValue()->GetValue();
  // Both walls are equally far from the axis at 25, so the distances add up to twice 75, whatever
  // the radius is where they are measured. The next check makes sure that they belong to opposite
  // walls.
  EXPECT_NEAR(left + right, 150, 1e-6) << "as far on either side of the axis";
  EXPECT_GT(left, right + 6);
  const auto expect = [&](bool isLeftThere) {
    EXPECT_EQ(SUCCEEDED(QORUpdateContainer(sheet.GetContainer())), isLeftThere);
    EXPECT_EQ(IsMarked(toLeft), !isLeftThere);
    EXPECT_NEAR(toLeft->GetValue()->GetValue(), left, 1e-6);
    EXPECT_FALSE(IsMarked(toRight));
    EXPECT_NEAR(toRight->GetValue()->GetValue(), right, 1e-6);
  };
  // The slot covers 14 to 25 along the cut, which takes away the left side of the turned face up
  // to its axis and leaves the right side. The bore itself stays in place, so the lost dimension
  // can be compared with its old value too.
  const QORISpecObject_var slot = QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                                         {14, 28, 1, 25, 28, 1, 25, 32, 1, 14, 32}, 15, 1);
  expect(false);
  QORDeleteFeature(slot);
  expect(true);
}

// A slot takes both outlines of the hole away, but not what the section cuts beside them.
TEST_F(PartDimension, NeverGoesOverToTheOppositeWallOfAHoleWithoutOutlines) {
  constexpr double holeRadius = 6, aside = 5, centre = 25, width = 100;
  const double reach = std::sqrt(holeRadius * holeRadius - aside * aside);
  // The outlines of the hole, as seen from the front, are its widest places at 19 and 31, both 30
  // deep in the plate. The slot takes away 28 to 32 there, while the cut runs at 35.
  AddBox({10, 28}, {40, 32}, -1, 20, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30 + aside, 105, 30 + aside});
  const double walls[] = {centre - reach, centre + reach};
  const QORIDrwDimDimension_var distances[] = {Create(DrwDimDistance, {{{width, 5}}, {{walls[0], 5}}}, {50, 20}),
                                               Create(DrwDimDistance, {{{width, 5}}, {{walls[1], 5}}}, {50, 30})};
  // The walls are at about 21.683 and 28.317. A slot of 3 to either side of one ends before it
  // gets to the other, so exactly one distance is lost in each round. The checks at the start of
  // the second round also show that the first distance has come back.
  for (const int gone : {0, 1}) {
    for (const int i : {0, 1}) Expect(distances[i], width - walls[i]);
    const QORISpecObject_var slot = AddBox({walls[gone] - 3, 33}, {walls[gone] + 3, 37}, -1, 20, 1);
    QORUpdateContainer(sheet.GetContainer());
    for (const int i : {0, 1}) {
      SCOPED_TRACE(testing::Message() << "wall " << i << " without wall " << gone);
      EXPECT_EQ(IsMarked(distances[i]), i == gone);
      EXPECT_NEAR(distances[i]->GetValue()->GetValue(), width - walls[i], 1e-6);
    }
    QORDeleteFeature(slot);
  }
}

// Moved across, the plate shows its upper face whole or in the lands that the holes leave. Lines beside the plate count
// from lands that are far away.
TEST_F(PartDimension, StaysOutsideOfASectionWhenItsComponentIsMoved) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document, QORMathTransformation());
  // The placement is set anew by each move, not added to the last one: after 30 comes -20, and the
  // lines are expected 20 to the left. A failed assertion leaves only this lambda, not the test.
  const auto move = [&](double along, double across) {
    QORProductBuilder::Move(component, {{}, {along, across, 0}});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  // With 0 the dimensions are made on a cut through both holes, where the three picks hit three
  // lands. With 25 the cut is 5 deep in the plate and meets no hole, so they hit one long line.
  for (const double across : {0, 25}) {
    move(0, across);
    view = sheet.Show(root, Sheet::Front());
    Sheet::Cut(view, {-50, 30, 250, 30});
    std::vector<std::pair<QORIDrwDimDimension_var, double>> heights;
    for (const double place : {-10, 110})
      for (const double land : {5, 45, 95})
        heights.emplace_back(Create(DrwDimDistance, {{{land, 0}}, {{land, 10}}}, {place, 5}), place);
    // The cut stays at 30, so a move across by y cuts the plate at 30 - y. With 9 that is 21,
    // which misses the left hole and still meets the right one. With 25 it meets neither.
    for (const auto& [x, y] : {std::pair(0, 5), {0, 9}, {0, 25}, {30, 2}, {-20, 25}, {0, 0}}) {
      move(x, y);
      for (const auto& [height, place] : heights) {
        SCOPED_TRACE(testing::Message() << "made at " << across << ", moved by " << x << ' ' << y << ", at " << place);
        ASSERT_TRUE(height);
        const auto [start, end] = GetLineEnds(height);
        // A line made at 110 stands at 140 after a move by 30. It keeps its distance from the
        // plate, even if the land that was picked has become longer, shorter or part of another
        // line.
        EXPECT_NEAR(start.x, place + x, 1e-4);
        EXPECT_NEAR(start.DistanceTo(end), 10, 1e-6);
      }
    }
  }
}

// So it is when the section is laid through another place of the plate, alone or along with its holes.
TEST_F(PartDimension, StaysOutsideOfASectionThatIsLaidElsewhere) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-50, 0, 150, 0});
  // The cut line lies at 0 in the view, so moving the plane of the view is what lays the section
  // through another depth of the plate.
  const auto layThrough = [&](double across) {
    view->GetGenerationData()->SetPlane({{0, across, 0}, {1, 0, 0}, {0, 0, 1}});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  layThrough(30);
  std::vector<std::pair<QORIDrwDimDimension_var, double>> heights;
  for (const double place : {-10, 110})
    for (const double land : {5, 45, 95})
      heights.emplace_back(Create(DrwDimDistance, {{{land, 0}}, {{land, 10}}}, {place, 5}), place);
  // First the cut moves alone and meets the holes at different widths, or not at all at 5. Then
  // the holes go with it, so it passes through their centres each time, and at 5 they break
  // through the front side of the plate.
  for (const bool isWithHoles : {false, true})
    for (const double across : {25, 5, 33, 28, 30}) {
      if (isWithHoles) {
        Plate::MoveHole(plate.left, 25, across);
        Plate::MoveHole(plate.right, 70, across);
      }
      layThrough(across);
      for (const auto& [height, place] : heights) {
        SCOPED_TRACE(testing::Message() << "cut at " << across << ", at " << place << ", " << isWithHoles);
        const auto [start, end] = GetLineEnds(height);
        EXPECT_NEAR(start.x, place, 1e-4);
        EXPECT_NEAR(start.DistanceTo(end), 10, 1e-6);
      }
    }
}

// A slot into a bore ends just in the cut: the wall of the bore shows there once, and tells its axis.
TEST_F(PartDimension, IsMeasuredToTheAxisOfABoreWhereASlotEndsInTheCut) {
  constexpr double middle = 30;
  // The right hole has its centre at (70, 30) and its wall at 60 on the cut. The slot comes from
  // the front and stops exactly at that depth, between heights 3 and 7, so the picked point at
  // height 5 lies where the wall and the end of the slot meet.
  AddBox({55, -5}, {65, middle}, 3, 7, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, middle, 105, middle});
  const QORMathPoint2D side(0, 5), wall(60, 5);
  int lines = 0;
  // Looking for one item at the point could hide a second one that coincides with it. So each item
  // through the point gets its own dimension, and the count must then be one.
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    if (!drawn.GetObject() || drawn.GetObject()->DistanceWithPoint(wall) > 1e-6) continue;
    ++lines;
    // The pick asks for the axis, so the distance goes to 70, the centre of the bore, and not to
    // its wall at 60.
    Expect(CreateDimension(view, DrwDimDistance, {{FindItem(side), side}, {item, wall, AnnPickAxis}}, {30, -20}), 70);
  }
  EXPECT_EQ(lines, 1);
}

// Along the hole the cut shows the wall as a line. Across it shows a circle, whose width is no length of that line.
TEST_F(PartDimension, IsNoLengthOfAWallThatIsCutAcross) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document, QORMathTransformation());
  QORPartBuilder::AddHole(plate.tool, {50, 30, 10}, {0, 0, -1}, 8, 10);
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-50, 30, 250, 30});
  const QORIDrwDimDimension_var depth = Create(DrwDimLength, {{{54, 5}}}, {60, 5});
  ASSERT_TRUE(depth);
  const QORMathVector along(0, 0, 1), across(1, 0, 0);
  // The list goes back to no turn between two turns about the plate's x axis, so the dimension has
  // to recover before it is lost again. A turn of 10 degrees about that axis is enough to lose it,
  // since the hole then no longer runs along the cut.
  for (const auto& [axis, degrees] : {std::pair(along, 90), {across, 90}, {across, 0}, {across, 10}, {along, 10}}) {
    SCOPED_TRACE(testing::Message() << degrees << " degrees about " << (axis == along ? "its axis" : "the plate"));
    // This line goes through the centre of the hole and lies in the cut, so a turn about the axis
    // of the hole leaves the wall at 54 where it was.
    const QORMathLine middle({50, 30, 5}, axis);
    QORProductBuilder::Move(component, QORMathTransformation::Rotation(middle, degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
    const bool isCutAcross = axis == across && degrees > 0;
    EXPECT_EQ(IsMarked(depth), isCutAcross);
    EXPECT_NEAR(depth->GetValue()->GetValue(), 10, 1e-6);
  }
}

// The plate is cut only when the view is updated next.
TEST_F(PartDimension, SaysThatItsLineWasOutOfDate) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const double profile[] = {-5, 20, 105, 20};
  // The line is drawn into the profile without an update of the view, which therefore still shows
  // the uncut plate when the picks are made.
  QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(profile, profile + 2);
  const std::vector<Pick> picks{{{10, 0}}, {{10, 10}}};
  QORLog::Clear();
  EXPECT_FALSE(Create(DrwDimDistance, picks, {-20, 5}));
  EXPECT_EQ(QORLog::Lines("error"),
            std::vector<std::string>{"No distance can be made: the view was out of date, and no longer shows the line "
                                     "that was picked: pick again"});
  // The same picks work now, because the failed attempt has brought the view up to date: no update
  // is called in between.
  EXPECT_TRUE(Create(DrwDimDistance, picks, {-20, 5}));
}

namespace {

// A plate with two round corners. It lies to the right of the origin, or mirrored or turned over to the left of it.
struct RoundedPlate {
  // A radius of 0 means sharp corners. The length is positive for each way, and the way decides on
  // which side of the origin the plate lies.
  double radius, length;
  enum Way { AsDrawn, Mirrored, TurnedOver } way = AsDrawn;

  // The middle of a rounding lies 1 - the root of 0.5, about 0.293, of the radius in from both
  // sides of the corner. With a radius of 12 and a length of 100 that is (96.485, 3.515), which is
  // 12 away from the centre at (88, 12). Mirroring changes the sign of x alone, so heights take
  // the radius itself.
  QORRawColldouble GetProfile() const {
    const double hand = way == Mirrored ? -1 : 1, right = hand * length, r = hand * radius, share = 1 - std::sqrt(0.5);
    if (radius == 0) return {0, 0, 1, right, 0, 1, right, 60, 1, hand * 20, 60, 1, 0, 35};
    // clang-format off
    return {r, 0,
            1, right - r, 0,
            3, right - share * r, share * radius, right, radius,
            1, right, 60,
            1, hand * 20, 60,
            1, 0, 35,
            1, 0, radius,
            3, share * r, share * radius, r, 0};
    // clang-format on
  }
  QORDocument* Make() const {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    // Turning the x axis round while y stays also turns the normal, so a plate that is turned over
    // grows downwards. A mirrored one keeps the plane and has its outline reversed, so it still
    // grows upwards.
    const QORMathPlane plane({0, 0, 0}, {way == TurnedOver ? -1.0 : 1.0, 0, 0}, {0, 1, 0});
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), plane, GetProfile(), 5);
    return document;
  }
};

// As through holes in the centres of its corners. Two lines coincide at each end of the cut: that of the rounding, and
// that of the side.
class CutWhereRoundingBegins : public PartDimension {
 protected:
  // With a radius equal to this depth the section passes exactly through the points where the
  // roundings run into the straight sides.
  static constexpr double depth = 12;

  void Show(const QORIProduct_var& root) {
    view = sheet.Show(root, {{0, depth, 0}, {1, 0, 0}, {0, 0, 1}});
    Sheet::Cut(view, {-200, 0, 300, 0});
  }
  // One on each of both lines that coincide there.
  std::vector<QORIDrwLeader_var> WriteNotes(const QORMathPoint2D& tip) const {
    // The notes come in the order of the items in the view, which says nothing about which of the
    // lines each one hangs on.
    std::vector<QORIDrwLeader_var> notes;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (QORGetDistance(item, tip) < 1e-6) notes.push_back(WriteNote(view, tip, item));
    EXPECT_EQ(notes.size(), 2);
    return notes;
  }
};

TEST_F(CutWhereRoundingBegins, PlateKeepsItsLengthAndThickness) {
  Show(QORPartBuilder::GetRoot(RoundedPlate{depth, 100}.Make()));
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{0, 2}}}, {-10, 2}),
                                right = Create(DrwDimLength, {{{100, 2}}}, {110, 2}),
                                length = Create(DrwDimDistance, {{{0, 2}}, {{100, 2}}}, {50, -20});
  // With a radius of 9 or 4 the cut passes above the roundings, and one line is left at each end.
  // The last plate makes two of it again.
  for (const RoundedPlate& next : {RoundedPlate{9, 100}, {4, 130}, {depth, 100}}) {
    SCOPED_TRACE(next.radius);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId()), S_OK);
    Expect(left, 5);
    Expect(right, 5);
    Expect(length, next.length);
  }
}

TEST_F(CutWhereRoundingBegins, PlateKeepsItsNotes) {
  using enum RoundedPlate::Way;
  // The centre of that rounding is at (115, 15), and the cut at 12 passes 3 below it, which gives
  // about 129.697 instead of 130.
  const double inRounding = 130 - 15 + std::sqrt(15 * 15 - 3 * 3);  // where a radius of 15 is cut
  const struct {
    RoundedPlate next;
    QORMathPoint2D tip;
  } rows[] = {{{9, 130}, {130, 2}},
              {{15, 130}, {inRounding, 2}},
              {{0, 130}, {130, 2}},
              {{9, 130, Mirrored}, {-130, 2}},
              {{15, 130, Mirrored}, {-inRounding, 2}},
              {{9, 130, TurnedOver}, {-130, -2}},
              {{15, 130, TurnedOver}, {-inRounding, -2}}};
  // Each row starts with a new view of the first plate. One note hangs on the side and the other
  // on the rounding, yet both have to end at the same tip, as the next plate shows one line there.
  // Where it is turned over, the tip lies below 0.
  for (const auto& [next, tip] : rows) {
    SCOPED_TRACE(testing::Message() << "radius " << next.radius << ", way " << next.way);
    Show(QORPartBuilder::GetRoot(RoundedPlate{depth, 100}.Make()));
    const std::vector<QORIDrwLeader_var> notes = WriteNotes({100, 2});
    const auto expect = [&](const QORMathPoint2D& wanted) {
      QORUpdateContainer(sheet.GetContainer());
      for (const QORIDrwLeader_var& note : notes) EXPECT_LT(note->GetPoint(1).DistanceTo(wanted), 1e-6);
    };
    // The step holds just the change of the links. The updates follow in expect, after the change
    // as well as after undo and redo.
    QORUndoManager::Begin();
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId()), S_OK);
    QORUndoManager::Commit();
    expect(tip);
    QORUndoManager::Undo();
    expect({100, 2});
    QORUndoManager::Redo();
    expect(tip);
  }
}

// Two boxes touch there. One is pulled out of the section, and the other one moved on.
TEST_F(CutWhereRoundingBegins, NotesStayWithTheirComponent) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Pair"));
  const auto add = [&root](double x) {
    return QORProductBuilder::AddInstance(root, RoundedPlate{0, 100}.Make(), {{}, {x, 0, 0}});
  };
  // The left box ends at 100 where the right one begins, so the two lines that coincide in the cut
  // belong to different components.
  const QORIProduct_var left = add(0), right = add(100);
  Show(root);
  const std::vector<QORIDrwLeader_var> notes = WriteNotes({100, 2});
  // The left box now lies between -100 and -40 in depth, and the cut at 12 misses it. Its note
  // stays at 100, while that of the right box goes along to 130.
  QORProductBuilder::Move(left, {{}, {0, -100, 0}});
  QORProductBuilder::Move(right, {{}, {130, 0, 0}});
  QORUpdateContainer(sheet.GetContainer());
  const auto [least, most] = std::minmax(notes[0]->GetPoint(1).x, notes[1]->GetPoint(1).x);
  EXPECT_NEAR(least, 100, 1e-6);
  EXPECT_NEAR(most, 130, 1e-6);
}

}  // namespace
