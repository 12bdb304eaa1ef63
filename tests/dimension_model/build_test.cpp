// From a measured constraint to the lines on paper.
#include <gtest/gtest.h>

#include <cmath>

#include "host/legacy/dimension_layout.h"
#include "tests/dimension_model/scene.h"

namespace {

// Measures lines and circles and checks the value, the end points and the number of pieces that
// the dimension is drawn with. The tests then disturb a finished dimension: they build it again,
// move, turn or remove what it measures, or change the direction it measures in. Where nothing can
// be measured any more, they expect a mark on the dimension and the last value still shown, or a
// constraint that stops driving. The scene is the only shared state, and each test gets a fresh
// one.
class DimensionBuildTest : public testing::Test {
 protected:
  const DimensionScene scene;
};

void ExpectPoint(const QORMathPoint2D& actual, const QORMathPoint2D& expected) {
  EXPECT_LT(actual.DistanceTo(expected), 1e-6) << actual.x << ", " << actual.y;
}

TEST_F(DimensionBuildTest, DrawsWhatIsMeasured) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50}), circle = scene.Circle({0, 0}, 10);
  struct Case {
    const char* what;
    QORDrwDimType type;
    int constraint;
    std::vector<QORISpecObject_var> elements;
    QORMathPoint2D place;
    double value;
    int pieces;
  };
  // The lines at heights 0 and 40 are 40 apart, and the slanting line through 50, 50 rises at 45
  // degrees, which is QORPI / 4. Radius and diameter share the constraint CstRadius; only the type
  // makes 20 out of the circle's radius of 10.
  for (const Case& c : {Case{"distance", DrwDimDistance, CstDistance, {lower, upper}, {120, 10}, 40, 3},
                        Case{"length", DrwDimLength, CstLength, {lower}, {50, -20}, 100, 3},
                        Case{"angle", DrwDimAngle, CstAngle, {lower, slanting}, {60, 20}, QORPI / 4, 2},
                        Case{"radius", DrwDimRadius, CstRadius, {circle}, {20, 20}, 10, 2},
                        Case{"diameter", DrwDimDiameter, CstRadius, {circle}, {20, 20}, 20, 1}}) {
    SCOPED_TRACE(c.what);
    const Dimension dimension = scene.Measure(c.type, c.constraint, c.elements, c.place);
    EXPECT_FALSE(dimension.IsMarked());
    EXPECT_NEAR(dimension.GetValue(), c.value, 1e-9);
    EXPECT_EQ(dimension.CountPieces(), c.pieces);
  }
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10});
  // The place 120, 10 decides only the x of the ends here; their heights come from the lines, 0
  // and 40.
  ExpectPoint(distance.GetEnds().first, {120, 0});
  ExpectPoint(distance.GetEnds().second, {120, 40});
}

TEST_F(DimensionBuildTest, StaysWhereItIsWhenItIsBuiltAgain) {
  const Dimension dimension = scene.Measure(DrwDimDistance, CstDistance,
                                            {scene.Line({0, 0}, {100, 0}), scene.Line({0, 40}, {80, 40})}, {120, 10});
  // One dimension goes through all the origins in turn, so a small shift in one build would carry
  // over into the next.
  for (const QORDrwDimBuildOrigin origin :
       {DrwOriginUpdate, DrwOriginOwnGeometry, DrwOriginPaste, DrwOriginBuild, DrwOriginProperty}) {
    EXPECT_EQ(dimension.model->Build(origin), 0) << origin;
    ExpectPoint(dimension.GetEnds().first, {120, 0});
    ExpectPoint(dimension.GetEnds().second, {120, 40});
    EXPECT_EQ(dimension.GetValue(), 40) << origin;
    EXPECT_EQ(dimension.CountPieces(), 3) << origin;
  }
}

void MoveLine(const QORISpecObject_var& line, double dy) {
  QORSketchServices::Transform(line, QORMathTransformation2D({}, {0, dy}));
}

TEST_F(DimensionBuildTest, FollowsItsElementsAtOnce) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10});
  // No update is asked for: 40 + 15 = 55 must be there as soon as the line has moved.
  MoveLine(upper, 15);
  EXPECT_EQ(distance.GetValue(), 55);
  ExpectPoint(distance.GetEnds().second, {120, 55});

  LifeCycleObject_var(upper)->remove(0);
  EXPECT_TRUE(distance.IsMarked());
  EXPECT_EQ(distance.GetValue(), 55) << "it shows what it measured last";
  // An update can't bring the removed line back, so the mark has to survive it.
  distance.feature->Update(nullptr);
  EXPECT_TRUE(distance.IsMarked());
}

// Square to the first line, to the same end of the second one, also where that has come to run along the distance.
TEST_F(DimensionBuildTest, MeasuresToALineHoweverItHasTurned) {
  // The start is 240 above the pivot, so turned by an angle it lies at height -200 + 240 *
  // cos(angle): 40 at 0 degrees, -200 at 90 and -440 at 180. From 45 degrees on it is below the
  // lower line, hence the absolute value in the check.
  const QORMathPoint2D pivot(0, -200), start(0, 40);
  for (const double degrees : {0, 45, 89, 90, 91, 180, 270}) {
    SCOPED_TRACE(degrees);
    // New lines for each angle, so that the turns don't add up.
    const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line(start, {80, 40});
    const Dimension distance = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10});
    const double radians = degrees * QORDegreeToRadian;
    QORSketchServices::Transform(upper, QORMathTransformation2D::Rotation(pivot, radians));
    EXPECT_FALSE(distance.IsMarked());
    EXPECT_NEAR(distance.GetValue(), std::abs(start.Rotated(pivot, radians).y), 1e-6);
  }
}

TEST_F(DimensionBuildTest, ShowsItsNewLookWhileItIsLost) {
  const QORISpecObject_var level = scene.Line({0, 0}, {50, 0}), slanting = scene.Line({0, 10}, {50, 40});
  const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {level, slanting}, {30, 15});
  // Ends each piece with a bar, so that the tolerance must come as a piece of its own after the
  // unchanged value.
  const auto listTexts = [&angle] {
    std::string texts;
    for (const LegacyTextPiece& piece : ElementOf(angle).Layout().texts)
      texts += std::string(piece.text.ConvertToChar()) + "|";
    return texts;
  };
  const std::string value = listTexts();
  // Both points are at height 10, which makes the slanting line parallel to the level one.
  const QORMathPoint2D start(0, 10), end(50, 10);
  QORSketchServices::SetLine(slanting, &start.x, &end.x);  // there is no angle any more
  QORUpdateContainer(scene.GetContainer());
  ASSERT_TRUE(angle.IsMarked());
  EXPECT_EQ(listTexts(), value);
  angle.dimension->SetAlphanumericTolerance("H7", "", 0, 0);
  QORUpdateContainer(scene.GetContainer());
  EXPECT_TRUE(angle.IsMarked());
  EXPECT_EQ(listTexts(), value + "H7|");
}

TEST_F(DimensionBuildTest, LeavesNothingBehind) {
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance,
                                           {scene.Line({0, 0}, {100, 0}), scene.Line({0, 40}, {80, 40})}, {120, 10});
  const auto countMembers = [&] {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  };
  // Taken once the dimension is drawn, so its own parts are included and only what the 200 builds
  // add would show.
  const int before = countMembers();
  for (int i = 0; i < 200; ++i) distance.model->Build(DrwOriginUpdate);
  EXPECT_EQ(countMembers(), before);
}

// Two upright lines have no distance upwards; the old value would push them apart.
TEST_F(DimensionBuildTest, StopsDrivingWhenItCanNotMeasureTheNewWay) {
  const QORISpecObject_var right = scene.Line({30, 0}, {30, 10});
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance, {scene.Line({0, 0}, {0, 10}), right}, {10, 30});
  const QORICst_var own = distance.feature;
  // It must be driving first, or the change to measured further down would prove nothing.
  own->SetMode(QORCstVal_Mode_Constrained);
  constexpr int Horizontal = 1, Vertical = 2;
  // Across, the lines are 30 apart, so this way can be measured and the constraint goes on
  // driving.
  distance.GetLine()->SetLineMode(Horizontal, nullptr);
  EXPECT_EQ(own->GetMode(), QORCstVal_Mode_Constrained);
  distance.GetLine()->SetLineMode(Vertical, nullptr);
  EXPECT_EQ(own->GetMode(), QORCstVal_Mode_Measured);
  QORMathPoint2D start, end;
  // The line itself is read, not the dimension: it must still start at 30, 0.
  IDMCurve2D_var(right)->GetEndPoints(&start.x, &end.x);
  ExpectPoint(start, {30, 0});
}

}  // namespace
