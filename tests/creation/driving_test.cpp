// Dimensions that drive the lines they measure.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/creation/drawn_scene.h"
#include "tests/creation/part_scene.h"
#include "tests/sketch/plan_scene.h"

namespace {

// Typing a value moves what is drawn, and never what is fixed.
TEST_F(DimensionCreation, DrivesItsElements) {
  // The first three pairs or singles serve one case each, and the bar the last. The lines of the
  // distance lie 40 apart, and the slanting line starts 45 degrees above the level one.
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({200, 0}, {250, 50}), level = scene.Line({200, 0}, {260, 0}),
                           circle = scene.Circle({0, 200}, 10), bar = scene.Line({0, 300}, {50, 300});
  // One line of each pair is fixed, so a typed value can only be met by moving the other one.
  for (const QORISpecObject_var& fixed : {lower, level}) QORSketchServices::SetFixed(fixed, 1);
  // The parameter doesn't always store what the dimension shows. An angle typed as a third of pi
  // in radians is stored as 60 degrees, and a diameter of 32 as the radius 16, while lengths are
  // the same in both.
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    double value, stored;
  } cases[] = {{"distance", DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10}, 55, 55},
               {"angle", DrwDimAngle, {{level, {250, 0}}, {slanting, {230, 30}}}, {260, 20}, QORPI / 3, 60},
               {"diameter", DrwDimDiameter, {{circle, {10, 200}}}, {20, 220}, 32, 16},
               {"length", DrwDimLength, {{bar, {20, 300}}}, {20, 320}, 70, 70}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension dimension = Create(each.kind, each.picks, &each.place.x);
    ASSERT_TRUE(dimension.feature);
    const double before = dimension.GetValue();
    // Counted before the mode is switched, to be compared once the dimension measures again:
    // driving must leave no extra feature behind.
    const int features = CountFeatures();
    ASSERT_TRUE(QORAnnDrivingDimServices::CanDrive(dimension.dimension));
    const QORICst_var constraint = dimension.feature;
    constraint->SetMode(QORCstVal_Mode_Constrained);
    EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Constrained);
    // Switching to the constrained mode takes over the value that was measured, so an update must
    // change nothing until another value is set.
    dimension.feature->Update(nullptr);
    EXPECT_NEAR(dimension.GetValue(), before, 1e-9) << "nothing moves yet";

    QORAnnDrivingDimServices::SetDrivingValue(dimension.dimension, each.value);
    dimension.feature->Update(nullptr);
    EXPECT_NEAR(dimension.GetValue(), each.value, 1e-9);
    EXPECT_NEAR(QORIParmAsStored_var(constraint->GetParameter())->GetStoredValue(), each.stored, 1e-9);
    EXPECT_FALSE(dimension.IsMarked());
    // While the dimension drives, the selector offers the very parameter of the constraint. Once
    // it measures, the selector offers none, and that is how a user is kept from editing the
    // value.
    const QORIParmSelector_var selector = dimension.feature;
    EXPECT_EQ(selector->GetParameter(), constraint->GetParameter());

    constraint->SetMode(QORCstVal_Mode_Measured);
    EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Measured);
    EXPECT_FALSE(selector->GetParameter()) << "what is measured can't be changed";
    EXPECT_EQ(CountFeatures(), features);
    // Back in measuring mode the typed value is still found, because the elements themselves were
    // moved and not just the number shown.
    dimension.feature->Update(nullptr);
    EXPECT_NEAR(dimension.GetValue(), each.value, 1e-9);
  }
  // The array holds start x, start y, end x and end y, so index 1 is the height where a line
  // starts. The fixed lower line is compared exactly with 0, and the upper one has gone from 40 to
  // the typed 55.
  double ends[4];
  IDMCurve2D_var(lower)->GetEndPoints(ends, ends + 2);
  EXPECT_EQ(ends[1], 0);
  IDMCurve2D_var(upper)->GetEndPoints(ends, ends + 2);
  EXPECT_NEAR(ends[1], 55, 1e-9);
}

// Values on both sides of 180 degrees and 180 itself are typed in turn, for a line above and one
// below the level line, and with either line picked first. A constraint that only knew angles up
// to 180 would show 160 for 200 and fail here.
TEST_F(DimensionCreation, DrivesAnAngleAllTheWayRound) {
  // Gives the point at a distance of 50 from the origin in the given direction, so both lines
  // start in the origin and are equally long.
  const auto at = [](double degrees) { return QORMathPoint2D(50, 0).Rotated({}, degrees * QORDegreeToRadian); };
  for (const double slope : {30, -30})
    for (const bool isSwapped : {false, true}) {
      SCOPED_TRACE(testing::Message() << slope << " degrees" << (isSwapped ? ", second line first" : ""));
      const QORISpecObject_var level = scene.Line({0, 0}, {50, 0});
      QORSketchServices::SetFixed(level, 1);
      std::vector<Pick> picks{{level, {50, 0}}, {scene.Line({0, 0}, at(slope)), at(slope)}};
      if (isSwapped) std::swap(picks[0], picks[1]);
      // The place lies on the bisector, at 15 degrees for a slope of 30, which chooses the sector
      // between the two lines and not one of the others around their crossing.
      const QORMathPoint2D place = at(slope / 2);
      const Dimension angle = Create(DrwDimAngle, picks, &place.x);
      QORICst_var(angle.feature)->SetMode(QORCstVal_Mode_Constrained);
      // The order matters as each value starts from the position that the last one left: 60 to 350
      // is a long jump, and 180, where the lines point in opposite directions, is reached once
      // from above and once from below.
      for (const double degrees : {200, 180, 60, 350, 90, 180, 300}) {
        QORAnnDrivingDimServices::SetDrivingValue(angle.dimension, degrees * QORDegreeToRadian);
        angle.feature->Update(nullptr);
        EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, degrees, 1e-6);
      }
    }
}

// A survey counts from far away, where the angle of a dimension is a little off that of its lines.
TEST_F(DimensionCreation, DrivesAnAngleOfLinesThatCannotMove) {
  // The scene is tried at the origin and with its corner at 35 million by 52.5 million, where
  // doubles leave far fewer digits for the directions of lines about 24 thousand long.
  for (const double far : {0.0, 35e6})
    for (const double degrees : {49.5, 130.5}) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees at " << far);
      const QORMathPoint2D corner(far, 1.5 * far);
      const auto at = [&](double angle) {
        return (corner + QORMathVector2D(24123, 0)).Rotated(corner, angle * QORDegreeToRadian);
      };
      // The first line runs away from the corner and the second one towards it. At 49.5 degrees
      // the second therefore points at 233.2 and not at 53.2 degrees, and the angle must still
      // come out as that of the sector.
      const QORISpecObject_var side = scene.Line(corner, at(3.7)), other = scene.Line(at(3.7 + degrees), corner);
      QORSketchServices::SetFixed(side, 1);
      // The second line is held by its two end points instead of as a whole. They have to be added
      // first, since the loop below fixes those elements.
      ASSERT_EQ(QORSketchServices::AddPoints(other), S_OK);
      for (const QORBaseUnknown_var& end :
           {QORI2DCurve_var(other)->GetStartElement(), QORI2DCurve_var(other)->GetEndElement()})
        QORSketchServices::SetFixed(end, 1);
      // Three tenths of the way along the bisector puts the place well inside the measured sector.
      const QORMathPoint2D place = corner + 0.3 * (at(3.7 + degrees / 2) - corner);
      const Dimension angle = Create(DrwDimAngle, {{side, at(3.7)}, {other, at(3.7 + degrees)}}, &place.x);
      ASSERT_TRUE(angle.feature);
      const QORICst_var constraint = angle.feature;
      // Nothing can give way here, yet the constrained mode is accepted, since the constraint asks
      // for the angle that the lines already have. Any difference between the two would show as a
      // moved value or a mark.
      constraint->SetMode(QORCstVal_Mode_Constrained);
      EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Constrained);
      EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, degrees, 1e-6);
      angle.feature->Update(nullptr);
      EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, degrees, 1e-6);
      EXPECT_FALSE(angle.IsMarked());
    }
}

// The next update finds everything in its place.
TEST_F(DimensionCreation, KeepsDrivenElementsTogetherWhenOneIsMoved) {
  // Neither line is fixed, so what is expected below depends on which of them was moved.
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {100, 40});
  const QORMathPoint2D place(120, 10);
  const Dimension dimension = Create(DrwDimDistance, {{lower, {50, 0}}, {upper, {50, 40}}}, &place.x);
  QORICst_var(dimension.feature)->SetMode(QORCstVal_Mode_Constrained);
  const auto heightOf = [](const QORISpecObject_var& line) {
    double ends[4];
    IDMCurve2D_var(line)->GetEndPoints(ends, ends + 2);
    return ends[1];
  };
  // A shift by 15 along y, used for each of the moves below.
  const QORMathTransformation2D up({}, {0, 15});
  const auto expect = [&](const char* when, double low) {
    SCOPED_TRACE(when);
    EXPECT_NEAR(dimension.GetValue(), 40, 1e-9);
    EXPECT_NEAR(heightOf(lower), low, 1e-9);
    EXPECT_NEAR(heightOf(upper), low + 40, 1e-9);
  };
  // The check is made twice because a move has to be answered at once. If only the update put the
  // lines right, the first check would fail.
  const auto expectBeforeAndAfterUpdate = [&](double low) {
    expect("at once", low);
    dimension.feature->Update(nullptr);
    expect("after an update", low);
  };
  // Moving the upper line alone to 55 is undone by the distance: it goes back to 40 above the
  // lower one, which stays at 0.
  QORSketchServices::Transform(upper, up);
  expectBeforeAndAfterUpdate(0);
  // Moving the lower line takes the upper one along, to 15 and 55.
  QORSketchServices::Transform(lower, up);
  expectBeforeAndAfterUpdate(15);
  const QORISketchEditor_var sketch = scene.view;
  // Both moves are made within one evaluation and solved together. Each line goes up by 15 just
  // once, to 30 and 70. If the upper one also followed the lower, it would end at 85.
  sketch->BeginEvaluate();
  for (const QORISpecObject_var& line : {lower, upper}) QORSketchServices::Transform(line, up);
  sketch->Evaluate();
  sketch->EndEvaluate();
  expectBeforeAndAfterUpdate(30);
}

// Its constraint is made anew then.
TEST_F(DimensionCreation, StaysDrivenByAParameterWhenItsLineOrItsElementsChange) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {100, 40}),
                           other = scene.Line({0, 90}, {100, 90});
  QORSketchServices::SetFixed(lower, 1);
  const QORMathPoint2D place(120, 10);
  const Dimension dimension = Create(DrwDimDistance, {{lower, {50, 0}}, {upper, {50, 40}}}, &place.x);
  QORICst_var(dimension.feature)->SetMode(QORCstVal_Mode_Constrained);
  const QORINzkParmFactory_var factory = scene.GetContainer();
  // Parameters hold metres, while the drawing and the dimension count in millimetres: 0.04 is the
  // distance of 40 that is already there. The driven parameter can be fetched only after the
  // switch to the constrained mode, as the selector gives none while measuring.
  const QORINzkParm_var width = factory->CreateLength("Width", 0.04), read = factory->CreateLength("Read", 0),
                        driven = QORIParmSelector_var(dimension.feature)->GetParameter();
  // The two formulas form a chain from the width through the dimension to the reading parameter.
  // In each one a1 stands for its single input, so all three ought to have the same value.
  ASSERT_TRUE(factory->CreateFormula("Drives", driven, {width}, "a1"));
  ASSERT_TRUE(factory->CreateFormula("Reads", read, {driven}, "a1"));
  // Changes just the start of the chain and updates the whole container, then looks at the
  // dimension in the middle and the parameter at the end. Either formula losing its hold on the
  // driven parameter would show here.
  const auto type = [&](double millimetres) {
    width->Valuate(millimetres / 1000);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(dimension.GetValue(), millimetres, 1e-9);
    EXPECT_NEAR(read->GetValue()->AsReal() * 1000, millimetres, 1e-9);
    EXPECT_FALSE(dimension.IsMarked());
  };
  type(50);
  // Measuring along y gives the same distance, as both lines are level, but it is another
  // measurement. The formulas were made before and are not made again, so they must still reach
  // the parameter afterwards.
  dimension.model->SetModesAndRecompute(DrwDimYMeasure, DrwDimYRep, nullptr);
  type(60);
  // The other line lies 90 above the lower one, so the next value, 70, is reached only if the
  // formula now drives this line.
  EXPECT_EQ(dimension.model->Reroot({}, {lower, other}, nullptr), S_OK);
  type(70);
}

// The parameter that the formula reads must carry the value whether it is an input, as when
// driving, or a result, as when measuring. The test goes from one to the other and then to another
// line without making the formula anew.
TEST_F(DimensionCreation, IsReadByItsFormulasWhetherItDrivesOrMeasures) {
  const QORISpecObject_var wall = scene.Line({0, 0}, {0, 50}), front = scene.Line({600, 0}, {600, 50}),
                           other = scene.Line({700, 0}, {700, 50});
  QORSketchServices::SetFixed(wall, 1);
  const QORMathPoint2D place(300, 80);
  const Dimension depth = Create(DrwDimDistance, {{wall, {0, 25}}, {front, {600, 25}}}, &place.x);
  const QORINzkParmFactory_var factory = scene.GetContainer();
  const QORINzkParm_var worktop = factory->CreateLength("Worktop", 0);
  // The dimension still measures here, when the selector would give no parameter, so the formula
  // takes it from the constraint of the dimension.
  ASSERT_TRUE(factory->CreateFormula("Follows", worktop, {depth.dimension->GetDimCst()->GetParameter()}, "a1"));
  const auto expect = [&](double millimetres) {
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(depth.GetValue(), millimetres, 1e-9);
    EXPECT_NEAR(worktop->GetValue()->AsReal() * 1000, millimetres, 1e-9);
  };
  QORICst_var(depth.feature)->SetMode(QORCstVal_Mode_Constrained);
  QORAnnDrivingDimServices::SetDrivingValue(depth.dimension, 560);
  expect(560);
  QORICst_var(depth.feature)->SetMode(QORCstVal_Mode_Measured);
  // Now that it measures, the front can be redrawn freely at 620. In the constrained mode the
  // value 560 would have pulled it back.
  const double start[] = {620, 0}, end[] = {620, 50};
  QORSketchServices::SetLine(front, start, end);
  expect(620);
  // The other line is 100 farther away than the front was at first, so 700 can only be read from
  // the new element.
  EXPECT_EQ(depth.model->Reroot({}, {wall, other}, nullptr), S_OK);
  expect(700);
}

// Meanwhile it measures what others do with its lines, whatever the formula says.
TEST_F(DimensionCreation, IsDrivenByItsFormulaAgainOnceItMeasuredForAWhile) {
  const QORISpecObject_var wall = scene.Line({0, 0}, {0, 50}), front = scene.Line({600, 0}, {600, 50});
  QORSketchServices::SetFixed(wall, 1);
  const QORMathPoint2D place(300, 80);
  const Dimension depth = Create(DrwDimDistance, {{wall, {0, 25}}, {front, {600, 25}}}, &place.x);
  const QORICst_var mode = depth.feature;
  const QORINzkParmFactory_var factory = scene.GetContainer();
  const QORINzkParm_var width = factory->CreateLength("Width", 0.6);
  // The switch comes before the formula, which needs the parameter of a driving dimension as its
  // output.
  mode->SetMode(QORCstVal_Mode_Constrained);
  const QORINzkRelation_var formula =
      factory->CreateFormula("Drives", QORIParmSelector_var(depth.feature)->GetParameter(), {width}, "a1");
  ASSERT_TRUE(formula);
  const auto expect = [&](const char* when, double millimetres) {
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(depth.GetValue(), millimetres, 1e-9) << when;
  };
  const auto switchTo = [&](const QORUnicodeString& wanted) {
    // Each switch is a step of its own for undo, so that Undo and Redo below take back and repeat
    // just that change of mode.
    QORUndoManager::Begin();
    mode->SetMode(wanted);
    QORUndoManager::Commit();
  };
  QORDocument* const document = QORILinkableObject_var(depth.feature)->GetDocument();
  // Another scene exists from the closing of the document until it has been loaded again. The
  // handles taken earlier, such as the width and the formula, go on being used after the loading.
  const auto closeAndLoad = [&] {
    document->Close();
    const Scene other;
    document->Load();
  };

  switchTo(QORCstVal_Mode_Measured);
  const double start[] = {620, 0}, end[] = {620, 50};
  QORSketchServices::SetLine(front, start, end);
  // The width asks for 500 while the front was redrawn at 620. The dimension must show 620, and
  // the formula has no output as long as this lasts.
  width->Valuate(0.5);
  expect("measuring", 620);
  EXPECT_FALSE(formula->GetOutput());
  closeAndLoad();
  // The formula was not touched, and the document was even closed and loaded in between. Switching
  // back must connect its output again and apply the 0.5 that was set in the meantime, which gives
  // 500.
  switchTo(QORCstVal_Mode_Constrained);
  expect("driving again", 500);
  EXPECT_TRUE(formula->GetOutput());
  // Undoing the switch also brings the front back to 620, and the new width of 0.55 must have no
  // effect. After Redo the formula has its output again, and 0.56 moves the front to 560.
  QORUndoManager::Undo();
  width->Valuate(0.55);
  expect("measuring after undo", 620);
  QORUndoManager::Redo();
  width->Valuate(0.56);
  expect("driving after redo", 560);
  closeAndLoad();
  width->Valuate(0.57);
  expect("driving after loading", 570);
}

// One follows a parameter of its drawing, and the other one follows that. What is copied alone goes on following what
// it followed; another drawing has a parameter of the same name.
TEST_F(DimensionCreation, IsCopiedWithItsFormula) {
  const QORINzkParmFactory_var factory = scene.GetContainer();
  const QORINzkParm_var width = factory->CreateLength("Width", 0.6);
  // Draws a wall and a front 600 apart, with a dimension driven by the input through a formula. It
  // returns the three in a fixed order: wall, front, dimension.
  const auto drive = [&](double height, const QORINzkParm_var& input) {
    const QORISpecObject_var wall = scene.Line({0, height}, {0, height + 50}),
                             front = scene.Line({600, height}, {600, height + 50});
    QORSketchServices::SetFixed(wall, 1);
    const QORMathPoint2D place(300, height + 80);
    const Dimension made = Create(DrwDimDistance, {{wall, {0, height}}, {front, {600, height}}}, &place.x);
    QORICst_var(made.feature)->SetMode(QORCstVal_Mode_Constrained);
    EXPECT_TRUE(factory->CreateFormula("F", QORIParmSelector_var(made.feature)->GetParameter(), {input}, "a1"));
    return QORListValQORBaseUnknown_var{wall, front, made.feature};
  };
  // These lists count from 1, so the third entry of the plan is its dimension. The elevation takes
  // the parameter of that dimension as its input, which makes the chain width, plan, elevation.
  const QORListValQORBaseUnknown_var plan = drive(0, width),
                                     elevation = drive(200, QORIParmSelector_var(plan[3])->GetParameter());
  const Scene other;
  const QORINzkParm_var otherWidth = QORINzkParmFactory_var(other.GetContainer())->CreateLength("Width", 0.4);
  const QORISheet_var sheet = scene.view->GetSheet();
  // The numbers are the dimensions found after pasting. The drawing has two of its own: copying
  // the elevation adds one, and copying the view or the sheet adds both. The other drawing had
  // none and gets two. The input is the parameter that the copies have to follow in their new
  // place.
  const struct {
    const char* what;
    QORListValQORBaseUnknown_var copied;
    QORBaseUnknown_var target;
    QORINzkParm_var input;
    int dimensions;
  } cases[] = {{"lines", elevation, scene.view, width, 3},
               {"view", {scene.view}, sheet, width, 4},
               {"sheet", {sheet}, scene.GetContainer(), width, 4},
               {"view of another drawing", {scene.view}, other.view->GetSheet(), otherWidth, 2}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const QORISpecObject_var target = each.target;
    // A view and a sheet know the container they are in. The last target within the drawing is the
    // container itself, which is no such object, so it is used directly.
    const QORIContainer_var container = target ? target->GetFeatContainer() : QORIContainer_var(each.target);
    const auto expect = [&](int dimensions, double millimetres) {
      QORUpdateContainer(container);
      QORListValQORBaseUnknown_var shown;
      container->ListMembers("QORIDrwDimDimension", shown);
      EXPECT_EQ(shown.Size(), dimensions);
      // Originals and copies all depend on the same width in the end, so a single value is right
      // for each dimension in the container.
      for (const QORIDrwDimDimension_var dimension : shown)
        EXPECT_NEAR(dimension->GetValue()->GetValue(), millimetres, 1e-9);
    };
    // The input is changed between copying and pasting. A copy that merely brought its old value
    // along, instead of its formula, would show 600 and not 650.
    ASSERT_EQ(QORClipboard::Copy(each.copied), S_OK);
    each.input->Valuate(0.65);
    QORUndoManager::Begin();
    QORClipboard::Paste(each.target);
    QORUndoManager::Commit();
    expect(each.dimensions, 650);
    // The document closed here is the one that was pasted into, so the copied formulas must also
    // survive being saved and loaded before the input goes to 0.7.
    QORDocument* const document = QORILinkableObject_var(each.input)->GetDocument();
    document->Close();
    document->Load();
    each.input->Valuate(0.7);
    expect(each.dimensions, 700);
    // Undoing the paste leaves the drawing with its two original dimensions and the other one with
    // none. The width goes back to 0.6 so that the next case starts from the same state.
    QORUndoManager::Undo();
    each.input->Valuate(0.6);
    expect(container == scene.GetContainer() ? 2 : 0, 600);
  }
}

// Its constraint would hold another distance than the one that it shows.
TEST_F(DimensionCreation, DrivesOnlyWhatItCan) {
  const QORISpecObject_var inner = scene.Circle({0, 0}, 10), outer = scene.Circle({0, 0}, 25),
                           other = scene.Circle({100, 0}, 10), line = scene.Line({-50, 60}, {50, 60}),
                           parallel = scene.Line({-50, 80}, {50, 80});
  const QORMathPoint2D place(60, 40);
  // Each of these can be measured but not driven, so creating the dimension has to succeed while
  // the request to drive is turned down.
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
  } cases[] = {{"gap between rings", DrwDimDistanceOffset, {{inner, {10, 0}}, {outer, {25, 0}}}},
               {"gap between lines", DrwDimDistanceOffset, {{line, {0, 60}}, {parallel, {0, 80}}}},
               {"least distance", DrwDimDistanceMin, {{inner, {10, 0}}, {other, {90, 0}}}},
               {"sides of circles", DrwDimDistance, {{inner, {10, 0}}, {other, {90, 0}}}},
               {"length of an arc", DrwDimLengthCircular, {{inner, {10, 0}}}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension dimension = Create(each.kind, each.picks, &place.x);
    ASSERT_TRUE(dimension.feature);
    const double value = dimension.GetValue();
    EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(dimension.dimension));
    const QORICst_var constraint = dimension.feature;
    // The refusal shows in the mode, which stays the measured one, and not in a result of the
    // call. Callers therefore have to read the mode back. The value is compared exactly, since
    // nothing may move at all.
    constraint->SetMode(QORCstVal_Mode_Constrained);
    EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Measured);
    dimension.feature->Update(nullptr);
    EXPECT_EQ(dimension.GetValue(), value);
  }
}

// Constraints join circles by their centres.
TEST_F(DimensionCreation, DrivesCirclesByTheirCentresOnly) {
  const QORISpecObject_var small = scene.Circle({0, 0}, 10), large = scene.Circle({100, 0}, 20);
  const QORMathPoint2D place(50, 50);
  // The picks decide what is measured between the same circles. On the rims it is the gap from 10
  // to 80, which is 70, and at the centres it is 100.
  const Dimension sides = Create(DrwDimDistance, {{small, {10, 0}}, {large, {80, 0}}}, &place.x);
  EXPECT_NEAR(sides.GetValue(), 70, 1e-9);
  EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(sides.dimension));
  const Dimension centres = Create(DrwDimDistance, {{small, {0, 0}}, {large, {100, 0}}}, &place.x);
  EXPECT_NEAR(centres.GetValue(), 100, 1e-9);
  ASSERT_TRUE(QORAnnDrivingDimServices::CanDrive(centres.dimension));
  QORICst_var(centres.feature)->SetMode(QORCstVal_Mode_Constrained);
  // With the centres 120 apart, the gap between the sides is 120 less the radii 10 and 20, so 90.
  // The first dimension doesn't drive, but it has to follow, which is why both are updated.
  QORAnnDrivingDimServices::SetDrivingValue(centres.dimension, 120);
  for (const Dimension& each : {sides, centres}) each.feature->Update(nullptr);
  EXPECT_NEAR(centres.GetValue(), 120, 1e-9);
  EXPECT_NEAR(sides.GetValue(), 90, 1e-9);

  // The width of a circle along x equals its diameter of 20, but unlike a diameter it can't drive.
  const Dimension width = Create(DrwDimLength, {{small, {10, 0}}}, &place.x, DrwDimXMeasure);
  EXPECT_NEAR(width.GetValue(), 20, 1e-9);
  EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(width.dimension));
}

// Whether or not there is a point that other lines could share.
TEST_F(DimensionCreation, DrivesTheEndThatItMeasures) {
  for (const bool hasPoints : {false, true})
    for (const double picked : {0, 50}) {
      // Neither line is fixed, but it is the upright one, picked second, that must give way while
      // the level line stays at 60.
      const QORISpecObject_var level = scene.Line({10, 60}, {80, 60}), upright = scene.Line({100, 0}, {100, 50});
      if (hasPoints) QORSketchServices::AddPoints(upright);
      const double place[] = {120, 45};
      const Dimension gap = Create(DrwDimDistance, {{level, {30, 60}}, {upright, {100, picked}}}, place);
      QORICst_var(gap.feature)->SetMode(QORCstVal_Mode_Constrained);
      QORAnnDrivingDimServices::SetDrivingValue(gap.dimension, 25);
      QORMathPoint2D ends[2];
      IDMCurve2D_var(upright)->GetEndPoints(&ends[0].x, &ends[1].x);
      // The picked end lies 25 below the level line, at 35. Index 0 is the lower end, picked at 0,
      // and index 1 the upper one, picked at 50. The line keeps its length of 50, so it runs from
      // 35 to 85 or from -15 to 35.
      EXPECT_NEAR(ends[picked > 0].y, 35, 1e-6);
      EXPECT_NEAR(ends[1].y - ends[0].y, 50, 1e-6);
    }
}

// A ramp gets longer, and leads as high up as before.
TEST_F(DimensionCreation, DrivesHowWideOrHighALineIs) {
  const struct {
    QORDrwDimMeasuringMode measuring;
    double typed;
    QORMathPoint2D end;
  } cases[] = {{DrwDimXMeasure, 120, {120, 15}}, {DrwDimXMeasure, 50, {50, 15}}, {DrwDimYMeasure, 30, {100, 30}}};
  // The start stays in the origin and only the measured coordinate of the end changes. For a width
  // of 120 the end goes from (100, 15) to (120, 15), whereas stretching the ramp along its slope
  // would take it to (120, 18).
  for (const auto& [measuring, typed, end] : cases) {
    const QORISpecObject_var ramp = scene.Line({0, 0}, {100, 15});
    const double place[] = {50, -20};
    const Dimension size = Create(DrwDimLength, {{ramp, {50, 7.5}}}, place, measuring);
    QORICst_var(size.feature)->SetMode(QORCstVal_Mode_Constrained);
    QORAnnDrivingDimServices::SetDrivingValue(size.dimension, typed);
    QORMathPoint2D ends[2];
    IDMCurve2D_var(ramp)->GetEndPoints(&ends[0].x, &ends[1].x);
    EXPECT_NEAR(ends[0].DistanceTo({0, 0}), 0, 1e-6) << typed;
    EXPECT_NEAR(ends[1].DistanceTo(end), 0, 1e-6) << typed;
  }
}

// Along an axis, an end of the line drives in its place.
TEST_F(DimensionCreation, DrivesAPointOntoALineAndBack) {
  const QORMathPoint2D point(20, 30);
  for (const QORDrwDimMeasuringMode measuring : {DrwDimXMeasure, DrwDimYMeasure, DrwDimProjectedMeasure})
    for (const bool isLineFirst : {true, false}) {
      SCOPED_TRACE(testing::Message() << measuring << (isLineFirst ? ", line first" : ""));
      // The line always runs across the direction of measuring: along x when y is measured, and
      // along y otherwise. The point at (20, 30) thus starts 30 or 20 away from it.
      const QORMathPoint2D end = measuring == DrwDimYMeasure ? QORMathPoint2D(50, 0) : QORMathPoint2D(0, 50);
      std::vector<Pick> picks = {{scene.Line({0, 0}, end), end},
                                 {QORI2DWFFactory_var(scene.view)->CreatePoint(&point.x), point}};
      if (!isLineFirst) std::swap(picks[0], picks[1]);
      const double place[] = {-20, -20};
      const Dimension distance = Create(DrwDimDistance, picks, place, measuring);
      ASSERT_TRUE(distance.feature);
      QORICst_var(distance.feature)->SetMode(QORCstVal_Mode_Constrained);
      // At 0 the point lies on the line and no longer shows on which side it was. The 15 after it
      // checks that the dimension can leave that position again, and the second 0 that it can
      // return.
      for (const double typed : {0.0, 15.0, 0.0}) {
        QORAnnDrivingDimServices::SetDrivingValue(distance.dimension, typed);
        QORUpdateContainer(scene.GetContainer());
        EXPECT_NEAR(distance.GetValue(), typed, 1e-6);
        EXPECT_FALSE(distance.IsMarked());
      }
    }
}

// With both lines fixed, the dimension can't drive and is left in its measuring mode. A value set
// in spite of that must be ignored: 40 remains, not 70.
TEST_F(DimensionCreation, DoesNotDriveWhatCannotMove) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  for (const QORISpecObject_var& fixed : {lower, upper}) QORSketchServices::SetFixed(fixed, 1);
  const QORMathPoint2D place(120, 10);
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  ASSERT_TRUE(distance.feature);
  EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(distance.dimension));
  QORAnnDrivingDimServices::SetDrivingValue(distance.dimension, 70);
  distance.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 40, 1e-9);
}

// It drives before and after, along its direction, and nothing moves before a value is typed.
TEST_F(DimensionCreation, DrivesItsOtherElementsAlike) {
  const auto point = [&](const QORMathPoint2D& at) {
    return QORISpecObject_var(QORI2DWFFactory_var(scene.view)->CreatePoint(&at.x));
  };
  const auto placeOf = [](const IDMPoint2D_var& element) {
    QORMathPoint2D place;
    element->GetPointData(&place.x);
    return place;
  };
  // Seen along x, the first point is 40 from the second and 60 from the third. The circles have
  // diameters of 20 and 60. The two lines are level and differ only in height.
  const QORISpecObject_var first = point({10, 10}), second = point({50, 40}), third = point({70, 90}),
                           lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 65}, {90, 65}),
                           small = scene.Circle({200, 0}, 10), large = scene.Circle({200, 100}, 30);
  const QORMathPoint2D place(20, 60), beside(240, 40);
  // Gives a dimension other elements to measure and returns the result of doing so, as one of the
  // calls below has to fail.
  const auto put = [](const Dimension& dimension, std::initializer_list<QORBaseUnknown_var> elements) {
    QORListValQORBaseUnknown_var list;
    for (const QORBaseUnknown_var& element : elements) list.Append(element);
    return dimension.model->Reroot({}, list, nullptr);
  };
  const Dimension width = Create(DrwDimDistance, {{first, {10, 10}}, {second, {50, 40}}}, &place.x, DrwDimXMeasure);
  const Dimension diameter = Create(DrwDimDiameter, {{small, {200, 10}}}, &beside.x);
  // Switching to driving, back and to driving again must keep the value each time, which leaves
  // both dimensions driving for what follows.
  for (const Dimension& each : {width, diameter})
    for (const QORUnicodeString& mode :
         {QORCstVal_Mode_Constrained, QORCstVal_Mode_Measured, QORCstVal_Mode_Constrained}) {
      const double value = each.GetValue();
      QORICst_var(each.feature)->SetMode(mode);
      EXPECT_NEAR(each.GetValue(), value, 1e-9);
    }
  EXPECT_LT(placeOf(second).DistanceTo({50, 40}), 1e-9);

  // The new elements keep their places, and the value adapts to them: it becomes 60 for both,
  // instead of the 40 and 20 held before pulling the elements in.
  EXPECT_EQ(put(width, {first, third}), S_OK);
  EXPECT_EQ(put(diameter, {large}), S_OK);
  EXPECT_NEAR(width.GetValue(), 60, 1e-9);
  EXPECT_NEAR(diameter.GetValue(), 60, 1e-9);
  // After the failed call the dimension still belongs to the first and third points, so its value
  // and the place of the third point must be as they were.
  EXPECT_EQ(put(width, {lower, upper}), E_FAIL) << "they have no distance along x";
  EXPECT_NEAR(width.GetValue(), 60, 1e-9);
  EXPECT_LT(placeOf(third).DistanceTo({70, 90}), 1e-9) << "a refusal moves nothing";

  // Both still drive after the change of elements. The first point is at x 10, so a width of 80
  // brings the third one to x 90, and its y of 90 stays because only x is measured.
  for (const Dimension& each : {width, diameter}) {
    EXPECT_EQ(QORICst_var(each.feature)->GetMode(), QORCstVal_Mode_Constrained);
    QORAnnDrivingDimServices::SetDrivingValue(each.dimension, 80);
    each.feature->Update(nullptr);
    EXPECT_NEAR(each.GetValue(), 80, 1e-9);
  }
  EXPECT_LT(placeOf(third).DistanceTo({90, 90}), 1e-9);
}

// The dimension says that it is lost, and holds no line any more.
TEST_F(DimensionCreation, DrivesBesideADimensionThatHasLostItsLine) {
  const QORISpecObject_var left = scene.Line({0, 0}, {0, 40}), middle = scene.Line({50, 0}, {50, 40}),
                           right = scene.Line({90, 0}, {90, 40});
  const QORMathPoint2D low(20, -10), high(20, 60);
  // Both dimensions share the left line, so the constraint of the lost one could get in the way
  // when the other one is solved.
  const Dimension lost = Create(DrwDimDistance, {{left, {0, 10}}, {right, {90, 10}}}, &low.x),
                  other = Create(DrwDimDistance, {{left, {0, 20}}, {middle, {50, 20}}}, &high.x);
  for (const Dimension& each : {lost, other}) QORICst_var(each.feature)->SetMode(QORCstVal_Mode_Constrained);
  QORDeleteFeature(right);
  QORUpdateContainer(scene.GetContainer());
  ASSERT_TRUE(lost.IsMarked());
  // The remaining dimension has to drive as if it were alone, while the lost one stays marked
  // after the update.
  QORAnnDrivingDimServices::SetDrivingValue(other.dimension, 70);
  QORUpdateContainer(scene.GetContainer());
  EXPECT_NEAR(other.GetValue(), 70, 1e-9);
  EXPECT_TRUE(lost.IsMarked());
  // With its line deleted there is nothing left to move, so the lost dimension keeps the last
  // distance of 90 and doesn't take over the typed 100.
  QORAnnDrivingDimServices::SetDrivingValue(lost.dimension, 100);
  EXPECT_NEAR(lost.GetValue(), 90, 1e-9) << "nothing has the new value";
}

// An upright line is measured as a whole, and a slanting one at an end. Which it is may have changed since.
TEST_F(DimensionCreation, DrivesTheEndOfALineThatWasDraggedAslant) {
  // The line is created upright at x 84 and then redrawn from the foot to the top, which takes its
  // upper end 4 to the left. The dimension was made for the upright line and has to cope with the
  // slanting one.
  const double foot[] = {84, 0}, top[] = {80, 73}, place[] = {20, 90};
  // The other line is upright or leans by 20, and the pick lies near the lower or the upper end,
  // along x and as projected. This covers the ways in which the measured end can be chosen.
  for (const double lean : {0, 20})
    for (const double picked : {5, 70})
      for (const QORDrwDimMeasuringMode mode : {DrwDimXMeasure, DrwDimProjectedMeasure}) {
        const int features = CountFeatures();
        const QORISpecObject_var other = scene.Line({-40, 10}, {-40 + lean, 47}), line = scene.Line({84, 0}, {84, 73});
        const Dimension width = Create(DrwDimDistance, {{other, {-40, 10}}, {line, {84, picked}}}, place, mode);
        ASSERT_TRUE(width.feature);
        QORSketchServices::SetLine(line, foot, top);
        QORUpdateContainer(scene.GetContainer());
        // The value is read after the dragging and not given as a number, because it depends on
        // the end that is measured, for instance 124 at the foot and 120 at the top. Driving must
        // begin from just that value.
        const double shown = width.GetValue();
        const QORICst_var constraint = width.feature;
        constraint->SetMode(QORCstVal_Mode_Constrained);
        QORUpdateContainer(scene.GetContainer());
        EXPECT_NEAR(width.GetValue(), shown, 1e-9) << "nothing moves yet";
        QORAnnDrivingDimServices::SetDrivingValue(width.dimension, 110);
        QORUpdateContainer(scene.GetContainer());
        EXPECT_NEAR(width.GetValue(), 110, 1e-9);
        QORMathPoint2D ends[2];
        IDMCurve2D_var(line)->GetEndPoints(&ends[0].x, &ends[1].x);
        // The foot is still 4 to the right of the top, so the line was shifted as a whole. Turning
        // it or pulling at one end could also give 110, but would change this.
        EXPECT_NEAR(ends[0].x - ends[1].x, 4, 1e-9) << "it slants as before";
        constraint->SetMode(QORCstVal_Mode_Measured);
        EXPECT_NEAR(width.GetValue(), 110, 1e-9);
        // The dimension is deleted before the lines it measures. The count then equals the one
        // from the start of this round, which also leaves an empty place for the next.
        for (const QORISpecObject_var& each : {width.feature, line, other}) QORDftModelToolbox::DeleteSpec(each);
        EXPECT_EQ(CountFeatures(), features) << "what was made for the dimension goes with it";
      }
}

// Along an axis the end that is shown keeps the value, however its line is turned.
TEST_F(DimensionCreation, KeepsATypedWidthWhileItsLinesAreDraggedAslant) {
  const double place[] = {40, 110};
  // The first pair of lines is picked near opposite ends, and the second pair joins the centre of
  // a circle with a line. They start 300 and 80 apart along x, so 124 brings one pair closer and
  // takes the other farther apart.
  const Pick post{scene.Line({0, 0}, {0, 40}), {0, 5}}, wall{scene.Line({300, 0}, {300, 73}), {300, 70}},
      hole{scene.Circle({100, 20}, 6), {100, 20}}, other{scene.Line({180, 0}, {180, 73}), {180, 5}};
  for (const auto& [first, second] : {std::pair(post, wall), std::pair(hole, other)}) {
    const Dimension width = Create(DrwDimDistance, {first, second}, place, DrwDimXMeasure);
    QORICst_var(width.feature)->SetMode(QORCstVal_Mode_Constrained);
    QORAnnDrivingDimServices::SetDrivingValue(width.dimension, 124);
    // Each drag turns an element by 0.1 radians about the point where it was first picked. The
    // typed value may have taken the line away from there, so the turn can also shift it. Both
    // partners are dragged, and the second one twice, so that the slant adds up.
    for (const Pick& dragged : {second, first, second}) {
      QORSketchServices::Transform(dragged.element, QORMathTransformation2D::Rotation(dragged.point, 0.1));
      QORUpdateContainer(scene.GetContainer());
      EXPECT_NEAR(width.GetValue(), 124, 1e-9);
      EXPECT_FALSE(width.IsMarked());
    }
  }
}

// Here one side of each dimension is an edge of a part shown in a view, and only what is drawn
// beside it can move. Changing the part or the plane of the view must therefore take the drawn
// elements along.
class DrivenFromAPart : public PartDimension {
 protected:
  // Holds something drawn at its distance from an edge of the part.
  QORIDrwDimDimension_var Hold(const QORMathPoint2D& onEdge, const QORISpecObject_var& drawn,
                               const QORMathPoint2D& onDrawn, QORDrwDimMeasuringMode direction = DrwDimProjectedMeasure,
                               QORAnnInfo picked = AnnPickElement, bool isDrawnFirst = false) const {
    const QORIDrawItem_var edge = FindItem(onEdge);
    QORDimensionDefinition definition(DrwDimDistance);
    // The flag serves as the index of the element: false puts the edge at 0 and the drawn element
    // at 1, and true swaps them.
    definition.SetDimElement(isDrawnFirst, edge, onEdge, picked);
    definition.SetDimElement(!isDrawnFirst, drawn, onDrawn, picked);
    definition.SetDimLineOrientation(direction, DrwDimNoRep, nullptr, 0);
    QORIDrwDimDimension_var distance;
    EXPECT_EQ(QORDrwDimFactory(view).CreateDimension(&definition, distance.Receive()), S_OK);
    // The dimension drives from the start and holds the distance at which the element was drawn
    // until a value is set.
    QORICst_var(distance)->SetMode(QORCstVal_Mode_Constrained);
    return distance;
  }
};

// The line at x 150 is 150 from the left corner of the plate and 50 from the right one, so the
// typed 124 moves it nearer in one round and away in the other. Turning it afterwards must not
// change the width at the picked end.
TEST_F(DrivenFromAPart, AWidthIsKeptWhileItsLineIsDraggedAslant) {
  for (const QORMathPoint2D corner : {QORMathPoint2D(0, 0), QORMathPoint2D(100, 60)}) {
    const QORMathPoint2D start(150, 5), end(150, 70);
    const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
    const QORIDrwDimDimension_var width = Hold(corner, line, end, DrwDimXMeasure);
    QORAnnDrivingDimServices::SetDrivingValue(width, 124);
    Expect(width, 124);
    QORSketchServices::Transform(line, QORMathTransformation2D::Rotation({150, 40}, 0.1));
    Expect(width, 124);
  }
}

// One that stands beside the plate goes up as it is.
TEST_F(DrivenFromAPart, AFrameGetsHigherOnTheEdgeThatItStandsOn) {
  PlanScene drawn;
  // The helper draws into the view that it is given, here the one that shows the part.
  drawn.view = view;
  // The frame at x 20 has its feet on the upper edge of the plate, and the one at 130 stands
  // beside the plate. The second number is the height expected of the feet.
  for (const auto& [x, feet] : {std::pair(20.0, 60.0), {130, 65}}) {
    const QORISpecObject_var corners[] = {drawn.Point({x, 60}), drawn.Point({x, 90}), drawn.Point({x + 15, 90}),
                                          drawn.Point({x + 15, 60})};
    const QORISpecObject_var rail = drawn.Join(corners[1], corners[2]);
    drawn.Join(corners[0], corners[1]);
    drawn.Join(corners[2], corners[3]);
    // Only the rail is measured, at 30 above the edge, and 35 lifts it from 90 to 95. On the edge
    // the feet stay at 60 and the posts grow to 35. Beside the plate the posts keep their 30, so
    // the feet go up to 65.
    const QORIDrwDimDimension_var height = Hold({50, 60}, rail, {x + 5, 90});
    QORAnnDrivingDimServices::SetDrivingValue(height, 35);
    Expect(height, 35);
    for (const auto& [corner, y] : {std::pair(0, feet), {1, 95.0}, {2, 95.0}, {3, feet}})
      EXPECT_NEAR(drawn.At(corners[corner]).y, y, 1e-6) << "at " << x << ", corner " << corner;
  }
}

// A point stands in for the centre of a hole, a line for a stop of the machine. The same plate is clamped otherwise
// next time, and its view is laid anew: turned, from behind, with its zero in another corner.
TEST_F(DrivenFromAPart, WhatIsDrawnStaysAtItsPlaceOfThePartInATurnedView) {
  // The places are given in space, and the view first shows them with the same x and y. The line
  // is drawn at -12, short of the stop at -15, and only the typed distance brings it there.
  const QORMathPoint centre(30, 20, 10), stop(-15, 5, 10);
  QORMathPoint2D at(centre.x, centre.y), start(-12, 5), end(-12, 50);
  const QORISpecObject_var point = QORI2DWFFactory_var(view)->CreatePoint(&at.x),
                           line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  const struct {
    QORMathPoint2D side;
    QORISpecObject_var element;
    QORMathPoint2D pick;
    // The point is held by 30 from the left edge and 20 from the lower one, where it already is.
    // The line moves from 12 to 15 away from the left edge.
    double value;
  } typed[] = {{{0, 40}, point, at, 30}, {{50, 0}, point, at, 20}, {{0, 40}, line, start, 15}};
  std::vector<QORIDrwDimDimension_var> distances;
  for (const auto& each : typed) {
    distances.push_back(Hold(each.side, each.element, each.pick));
    QORAnnDrivingDimServices::SetDrivingValue(distances.back(), each.value);
  }
  QORUnicodeString number = "1";
  const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(at.x, at.y, at.x + 10, at.y + 15, number);
  QORIDrwEltWithLeader_var(balloon)->GetLeader(1)->SetPointedElement(point);
  // Each plane is given by its origin and its two directions. With the first one, view x is y of
  // the part and view y is its negative x, so the centre (30, 20) appears at (20, -30). Others
  // mirror the plate or start in another corner, and the last is the default plane.
  const QORMathPlane planes[] = {{{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}},   {{0, 0, 0}, {-1, 0, 0}, {0, -1, 0}},
                                 {{0, 60, 0}, {1, 0, 0}, {0, -1, 0}},  {{100, 0, 0}, {-1, 0, 0}, {0, 1, 0}},
                                 {{100, 60, 0}, {1, 0, 0}, {0, 1, 0}}, {}};
  for (const QORMathPlane& plane : planes) {
    view->GetGenerationData()->SetPlane(plane);
    // The distances alone don't prove the place, as 30 from an edge fits on either side of it.
    // That's why the drawn point and line are also compared with their places in space, converted
    // through the current view.
    for (std::size_t i = 0; i < distances.size(); ++i) Expect(distances[i], typed[i].value);
    QORMathPoint2D drawn, wanted;
    const auto expect = [&](const QORMathPoint& place) {
      QORDrwCoordConverter(view).SpaceToView(place, wanted);
      EXPECT_LT(drawn.DistanceTo(wanted), 1e-6) << drawn.x << " " << drawn.y << " for " << wanted.x << " " << wanted.y;
    };
    IDMPoint2D_var(point)->GetPointData(&drawn.x);
    expect(centre);
    QORMathPoint2D text;
    // The text was placed 10 to the right and 15 above the point, about 18 away. The limit of 30
    // lets it be arranged anew in a turned view, but not left behind.
    QORIDrwAnnotation_var(balloon)->GetPosition(text.x, text.y);
    EXPECT_LT(text.DistanceTo(drawn), 30) << "its text goes along";
    QORI2DLine_var(line)->GetStartPoint(&drawn.x);
    expect(stop);
  }
}

// The end of a stroke is drawn beside the hole where it begins, which may pass it in the next size. Who drags it to the
// other side means that.
TEST_F(DrivenFromAPart, ACentreStaysOnItsSideOfAHoleThatPassesIt) {
  const QORMathPlane planes[] = {{}, {{100, 60, 0}, {-1, 0, 0}, {0, -1, 0}}, {{0, 60, 0}, {1, 0, 0}, {0, -1, 0}}, {}};
  for (const bool isPickedFirst : {false, true}) {
    // The second round starts with the hole at 25 again, where the first one left it elsewhere.
    // The update comes before the picks, which need the hole at its new place in the view.
    Plate::MoveHole(plate.left, 25, 30);
    QORUpdateContainer(sheet.GetContainer());
    const QORMathPoint2D centre(45, 30), rim(45, 33), atHole(25, 36);
    const QORISpecObject_var end = QORI2DWFFactory_var(view)->CreateCircle(&centre.x, 3);
    // Picking axes makes the stroke run from centre to centre, 20 from 25 to 45, although both
    // picks lie on the rims.
    const QORIDrwDimDimension_var stroke = Hold(atHole, end, rim, DrwDimProjectedMeasure, AnnPickAxis, isPickedFirst);
    const auto expect = [&](double x) {
      Expect(stroke, 20);
      QORMathPoint2D drawn, wanted;
      double radius = 0;
      IDMCircle2D_var(end)->GetCircleData(&drawn.x, &radius);
      QORDrwCoordConverter(view).SpaceToView(QORMathPoint(x, 30, 10), wanted);
      EXPECT_LT(drawn.DistanceTo(wanted), 1e-6) << drawn.x << " " << drawn.y;
    };
    // From 25 to 55 the hole passes the end at 45, which must then go to 75 and not to the nearer
    // 35. The later positions go back and forth, and the last one, 20, is followed by 55 in the
    // next plane, which passes the end again.
    for (const QORMathPlane& plane : planes)
      for (const double x : {55, 30, 50, 75, 20}) {
        SCOPED_TRACE(testing::Message() << x << (isPickedFirst ? ", picked first" : ""));
        view->GetGenerationData()->SetPlane(plane);
        Plate::MoveHole(plate.left, x, 30);
        expect(x + 20);
      }
    // The hole is at 20 and the end at 40 now. Dragging it by 35 to the left puts it at 5, on the
    // other side, so the distance of 20 is restored there, at 0.
    QORSketchServices::Transform(end, {QORMath2x2Matrix(), {-35, 0}});
    expect(0);
  }
}

// It stands above and beside the hole, and goes along as it is.
TEST_F(DrivenFromAPart, AFrameStaysAboveAHoleThatPassesBelowIt) {
  PlanScene drawn;
  drawn.view = view;
  for (const bool isPickedFirst : {false, true}) {
    Plate::MoveHole(plate.left, 25, 30);
    QORUpdateContainer(sheet.GetContainer());
    const QORISpecObject_var corners[] = {drawn.Point({40, 38}), drawn.Point({52, 38}), drawn.Point({52, 50})};
    // The two lines form an open corner, of which just the first point is tied to the hole. The
    // others have to follow through the lines.
    for (const int i : {0, 1}) drawn.Join(corners[i], corners[i + 1]);
    const QORIDrwDimDimension_var gap =
        Hold({25, 36}, corners[0], {40, 38}, DrwDimProjectedMeasure, AnnPickAxis, isPickedFirst);
    // The tied corner is 15 beside and 8 above the hole, which gives the distance of 17. The hole
    // moves by 25 and passes below that corner, so many places would satisfy 17. Expected is the
    // one where the whole frame has moved by the same 25.
    Plate::MoveHole(plate.left, 50, 30);
    Expect(gap, 17);
    const QORMathPoint2D wanted[] = {{65, 38}, {77, 38}, {77, 50}};
    for (const int i : {0, 1, 2})
      EXPECT_LT(drawn.At(corners[i]).DistanceTo(wanted[i]), 1e-6) << i << (isPickedFirst ? ", picked first" : "");
  }
}

// Two dimensions hold the same line at the left edge, one at each end. Moving the origin of the
// view to the far corner shifts the plate by (-100, -60), and the start goes from (-12, 5) to
// (-112, -55). If each dimension moved the line, it would go twice as far.
TEST_F(DrivenFromAPart, WhatSeveralValuesTieToThePartGoesAlongOnce) {
  const QORMathPoint2D start(-12, 5), end(-12, 50);
  const QORISpecObject_var stop = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  for (const QORMathPoint2D& pick : {start, end}) Hold({0, 40}, stop, pick, DrwDimXMeasure);
  view->GetGenerationData()->SetPlane({{100, 60, 0}, {1, 0, 0}, {0, 1, 0}});
  QORUpdateContainer(sheet.GetContainer());
  QORMathPoint2D now;
  QORI2DLine_var(stop)->GetStartPoint(&now.x);
  EXPECT_LT(now.DistanceTo({-112, -55}), 1e-6) << now.x << " " << now.y;
}

// Only its near side is measured from the part.
TEST_F(DrivenFromAPart, ANoteOnTheFarSideOfAFrameGoesAlongInATurnedView) {
  PlanScene drawn;
  drawn.view = view;
  const QORISpecObject_var corners[] = {drawn.Point({-10, 10}), drawn.Point({-40, 10}), drawn.Point({-40, 50})},
                           foot = drawn.Join(corners[0], corners[1]), far = drawn.Join(corners[1], corners[2]);
  // The dimension holds the foot of the frame, while the balloon points to the side that is joined
  // to the other end of it.
  const QORIDrwDimDimension_var height = Hold({50, 0}, foot, {-20, 10});
  QORUnicodeString number = "1";
  const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(-40, 30, -50, 45, number);
  QORIDrwEltWithLeader_var(balloon)->GetLeader(1)->SetPointedElement(far);
  // The view moves all of the plate by (-100, -60). The frame and the text of the balloon have to
  // make the same move, the text from (-50, 45) to (-150, -15), though no dimension holds either
  // the far side or the text.
  view->GetGenerationData()->SetPlane({{100, 60, 0}, {1, 0, 0}, {0, 1, 0}});
  Expect(height, 10);
  EXPECT_LT(drawn.At(corners[2]).DistanceTo({-140, -10}), 1e-6);
  QORMathPoint2D text;
  QORIDrwAnnotation_var(balloon)->GetPosition(text.x, text.y);
  EXPECT_LT(text.DistanceTo({-150, -15}), 1e-6) << text.x << " " << text.y;
}

// The near side has to follow the plate while the opposite side is fixed, so this frame can't be
// moved as a whole and has to change its width instead.
TEST_F(DrivenFromAPart, AFrameWithAFixedSideIsNotTornWhenTheViewGetsAnotherOrigin) {
  PlanScene drawn;
  drawn.view = view;
  const QORISpecObject_var corners[] = {drawn.Point({-40, 10}), drawn.Point({-10, 10}), drawn.Point({-10, 50}),
                                        drawn.Point({-40, 50})};
  const QORISpecObject_var foot = drawn.Join(corners[0], corners[1]), near = drawn.Join(corners[1], corners[2]);
  drawn.Join(corners[2], corners[3]);
  PlanScene::Fix(drawn.Join(corners[3], corners[0]));
  const QORIDrwDimDimension_var gap = Hold({0, 40}, near, {-10, 30});
  // With the origin at x 5, the left edge of the plate appears at -5, and the near side goes to
  // -15 to stay 10 away from it. The foot then reaches from -40 to -15 and is 25 long instead of
  // 30.
  view->GetGenerationData()->SetPlane({{5, 0, 0}, {1, 0, 0}, {0, 1, 0}});
  Expect(gap, 10);
  const double ends[] = {PlanScene::Read(foot, 0), PlanScene::Read(foot, 2)};
  EXPECT_NEAR(ends[0], -40, 1e-6) << "it stays joined to the fixed side";
  EXPECT_NEAR(ends[1], -15, 1e-6);
}

}  // namespace
