// Radii and diameters of drawn circles, arcs and curves.
#include "tests/experts/scene.h"

namespace {

using RoundTest = ExpertTest;

// Checks where the lines of radius and diameter dimensions run, and which elements they refuse.
// Each test picks drawn elements, has them measured by the fixture for a given place, and compares
// the value and the end points; the dimensions seen from the side are also rebuilt from their
// records. A refused combination shows as a result that is not done.
TEST_F(RoundTest, RunsTowardsThePlaceOrAlongTheAxisThatIsAsked) {
  const std::vector<Pick> circle{{scene.Circle({10, 20}, 5), {10, 25}}};
  // The place (13, 24) lies on the circle, at (3, 4) from its centre, so the free radius ends
  // there and the diameter starts opposite, at (7, 16). The direction (-2, 0) gives just an axis:
  // the radius still ends on the side of the place, at (15, 20).
  const struct {
    QORDrwDimType type;
    Measuring how;
    QORMathPoint2D start, end;
  } cases[] = {
      {DrwDimRadius, {}, {10, 20}, {13, 24}},
      {DrwDimRadius, {DrwDimYMeasure}, {10, 20}, {10, 25}},
      {DrwDimRadius, {DrwDimDirectionMeasure, {-2, 0}}, {10, 20}, {15, 20}},
      {DrwDimDiameter, {}, {7, 16}, {13, 24}},
      {DrwDimDiameter, {DrwDimXMeasure}, {5, 20}, {15, 20}},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(&expected - cases);
    Computed round = Measure(expected.type, circle, {13, 24}, expected.how);
    EXPECT_EQ(round.Value(), expected.type == DrwDimRadius ? 5 : 10);
    ExpectPoint(round.description.Pt1LDC(), expected.start);
    ExpectPoint(round.description.Pt2LDC(), expected.end);
    ExpectPoint(round.description.Pt2LRC(), {10, 20});
    EXPECT_EQ(round.description.extLine2, LegacyHidden);
  }
}

TEST_F(RoundTest, StaysNearTheArc) {
  const std::vector<Pick> quarter{{Arc({0, 0}, 10, 0, QORPIBY2), {10, 0}}};
  // The place is 50 away in the direction (0.6, 0.8), which meets the arc of radius 10 at (6, 8).
  Computed radius = Measure(DrwDimRadius, quarter, {30, 40});
  ExpectPoint(radius.description.Pt2LDC(), {6, 8});
  EXPECT_EQ(radius.description.extLine2, LegacyHidden);
  radius = Measure(DrwDimRadius, quarter, {-30, -40});  // over there is nothing
  ExpectPoint(radius.description.Pt2LDC(), {6, 8});
  // Just below the start of the arc, so the extension line begins at that end, (10, 0).
  radius = Measure(DrwDimRadius, quarter, {40, -3});  // an extension line leads there
  EXPECT_EQ(radius.description.extLine2, LegacyShown);
  ExpectPoint(radius.description.Pt2LDR(), {10, 0});

  Computed diameter = Measure(DrwDimDiameter, quarter, {30, 40});
  EXPECT_EQ(diameter.Value(), 20);
  // The first end lies opposite the arc, where nothing is drawn, and needs an extension line; the
  // second lies on it.
  EXPECT_EQ(diameter.description.extLine1, LegacyShown);
  EXPECT_EQ(diameter.description.extLine2, LegacyHidden);
}

TEST_F(RoundTest, FitsACircleToWhatBends) {
  const double centre[] = {0, 0}, axis[] = {20, 0};
  const QORISpecObject_var ellipse = QORI2DWFFactory_var(scene.view)->CreateEllipse(centre, axis, 0.5);
  Computed radius = Measure(DrwDimRadius, {{ellipse, {20, 0}}}, {40, 0});
  // With a = 20 and the ratio 0.5, b is 10 and the radius 100 / 20 = 5. The centre is therefore at
  // 20 - 5 = 15.
  EXPECT_NEAR(radius.Value(), 5, 1e-6);  // b² / a
  ExpectPoint(radius.description.Pt1LDC(), {15, 0}, 1e-6);
  EXPECT_FALSE(Measure(DrwDimDiameter, {{ellipse, {20, 0}}}, {40, 0}).isDone);
  const Pick line{scene.Line({0, 0}, {9, 0}), {9, 0}};
  EXPECT_FALSE(Measure(DrwDimRadius, {line}, {40, 0}).isDone);
  EXPECT_FALSE(Measure(DrwDimRadius, {{scene.Circle({0, 0}, 5), {5, 0}}, line}, {40, 0}).isDone);
}

TEST_F(RoundTest, IsMeasuredFromTheSide) {
  const Pick lower{scene.Line({0, 0}, {100, 0}), {90, 0}}, upper{scene.Line({0, 30}, {100, 30}), {90, 30}},
      edge{scene.Line({0, 0}, {0, 30}), {0, 29}}, circle{scene.Circle({10, 20}, 5), {14, 23}};
  // The place gives x = 120 for the dimension line. Half dimensions begin in the middle, at 15 of
  // 30. The circle reaches from 20 - 5 = 15 to 20 + 5 = 25, which are the ends of its tangent
  // diameter.
  const struct {
    QORDrwDimType type;
    std::vector<Pick> picks;
    Measuring how;
    double value;
    QORMathPoint2D start, end;
  } cases[] = {
      {DrwDimDiameterCylinder, {lower, upper}, {}, 30, {120, 0}, {120, 30}},
      {DrwDimRadiusCylinder, {lower, upper}, {}, 15, {120, 15}, {120, 30}},
      {DrwDimDiameterEdge, {edge}, {}, 30, {120, 30}, {120, 0}},
      {DrwDimRadiusEdge, {edge}, {}, 15, {120, 15}, {120, 30}},
      {DrwDimDiameterEdge, {edge}, {.isHalf = true}, 15, {120, 15}, {120, 30}},
      {DrwDimDiameterTangent, {circle}, {DrwDimYMeasure}, 10, {120, 25}, {120, 15}},
      {DrwDimRadiusTangent, {circle}, {DrwDimYMeasure}, 5, {120, 20}, {120, 25}},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(&expected - cases);
    Computed round = Measure(expected.type, expected.picks, {120, 8}, expected.how);
    EXPECT_NEAR(round.Value(), expected.value, 1e-9);
    ExpectPoint(round.description.Pt1LDC(), expected.start);
    ExpectPoint(round.description.Pt2LDC(), expected.end);
    Computed again = Update(round, expected.picks, expected.how);
    ExpectSame(again, round);
  }
  // These lines are perpendicular and so are no two sides of a cylinder.
  EXPECT_FALSE(Measure(DrwDimDiameterCylinder, {lower, edge}, {120, 8}).isDone);
  // A radius is already half of the edge and cannot be halved again.
  EXPECT_FALSE(Measure(DrwDimRadiusEdge, {edge}, {120, 8}, {.isHalf = true}).isDone);
  EXPECT_FALSE(Measure(DrwDimDiameterTangent, {lower}, {120, 8}).isDone);
}

}  // namespace
