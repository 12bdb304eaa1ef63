// Angles between drawn lines.
#include <cmath>

#include "tests/experts/scene.h"

namespace {

using AngleTest = ExpertTest;
// Checks the value, sector and drawn points of an angle dimension between two picked lines. A test
// draws lines in the scene, hands the picks and a place for the dimension to Measure, and reads
// the computed result; some results go through Update as well and must come back unchanged. Angles
// are computed in radians, so expected degrees are multiplied by this factor.
constexpr double degree = QORDegreeToRadian;

// The lines cross at the origin, and the picked halves decide the angle, counted counterclockwise
// from the first to the second. Picks at 0 and 225 degrees give 225, and picks at 180 and 45
// degrees give 225 as well.
TEST_F(AngleTest, MeasuresTheAngleThatIsPicked) {
  const QORISpecObject_var flat = scene.Line({-50, 0}, {50, 0}), steep = scene.Line({-30, -30}, {30, 30});
  const struct {
    QORMathPoint2D onFlat, onSteep;
    double degrees;
    QORDrwDimAngleSector sector;
  } cases[] = {
      {{40, 0}, {20, 20}, 45, DrwDimSector0},
      {{-40, 0}, {-20, -20}, 45, DrwDimSector2},
      {{40, 0}, {-20, -20}, 225, DrwDimSector5},
      {{-40, 0}, {20, 20}, 225, DrwDimSector7},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.sector);
    const std::vector<Pick> picks{{flat, expected.onFlat}, {steep, expected.onSteep}};
    Computed angle = Measure(DrwDimAngle, picks, {0, 25});
    EXPECT_NEAR(angle.Value(), expected.degrees * degree, 1e-9);
    EXPECT_EQ(angle.sector, expected.sector);
    // The place (0, 25) is 25 away from the crossing, and the dimension line keeps that radius in
    // every sector.
    EXPECT_NEAR(angle.description.Pt1LDC().DistanceTo({0, 0}), 25, 1e-9);
    Computed again = Update(angle, picks, {.origin = DrwOriginUpdate});
    ExpectSame(again, angle);
  }
}

// A pick on the corner itself does not tell which half is meant, so the side has to come from
// where the line extends. The direction in which a line was drawn must not matter.
TEST_F(AngleTest, LiesBetweenLinesThatArePickedAtTheirCorner) {
  for (const bool endsThere : {false, true}) {
    const QORISpecObject_var flat = endsThere ? scene.Line({50, 0}, {0, 0}) : scene.Line({0, 0}, {50, 0}),
                             steep = scene.Line({30, 30}, {0, 0});
    for (const QORMathPoint2D onFlat : {QORMathPoint2D(0, 0), QORMathPoint2D(40, 0)}) {
      const std::vector<Pick> picks{{flat, onFlat}, {steep, {0, 0}}};
      Computed angle = Measure(DrwDimAngle, picks, {0, 25});
      EXPECT_NEAR(angle.Value(), 45 * degree, 1e-9);
      Computed again = Update(angle, picks, {.origin = DrwOriginUpdate});
      ExpectSame(again, angle);
    }
  }
}

TEST_F(AngleTest, MeasuresTheSectorThatIsAsked) {
  const std::vector<Pick> picks{{scene.Line({0, 0}, {50, 0}), {40, 0}}, {scene.Line({0, 0}, {30, 30}), {20, 20}}};
  // By sector number. Sectors 4 to 7 are what is left of the full turn after sectors 0 to 3: 360 -
  // 45 = 315 and 360 - 135 = 225.
  constexpr double expected[] = {45, 135, 45, 135, 315, 225, 315, 225};
  for (int sector = 0; sector < 8; ++sector) {
    SCOPED_TRACE(sector);
    const Computed angle = Measure(DrwDimAngle, picks, {0, 25}, {.sector = static_cast<QORDrwDimAngleSector>(sector)});
    EXPECT_NEAR(angle.Value(), expected[sector] * degree, 1e-9);
    EXPECT_EQ(angle.sector, sector);
  }
}

TEST_F(AngleTest, ExtendsLinesThatEndBeforeTheArc) {
  const std::vector<Pick> picks{{scene.Line({10, 0}, {50, 0}), {40, 0}}, {scene.Line({0, 10}, {0, 20}), {0, 20}}};
  Computed angle = Measure(DrwDimAngle, picks, {0, 30});
  // The arc has radius 30. The first line covers 10 to 50 and meets it; the second ends at 20, so
  // an extension line starts there.
  EXPECT_EQ(angle.description.extLine1, LegacyHidden);
  EXPECT_EQ(angle.description.extLine2, LegacyShown);
  ExpectPoint(angle.description.Pt2LDR(), {0, 20});
}

TEST_F(AngleTest, MovesAwayFromItsVertex) {
  for (const double degrees : {60, 180}) {
    const QORMathPoint2D end = QORMathPoint2D(50, 0).Rotated({}, degrees * degree);
    // The place is the vertex itself, which would give an arc of radius 0. At 180 degrees the
    // second line ends at (-50, 0), straight opposite the first.
    Computed angle = Measure(DrwDimAngle, {{scene.Line({0, 0}, {50, 0}), {25, 0}}, {scene.Line({0, 0}, end), end}}, {});
    EXPECT_TRUE(angle.isDone);
    EXPECT_GT(angle.description.Pt1LDC().DistanceTo({0, 0}), 1);
  }
}

TEST_F(AngleTest, KnowsLinesOnOneStraightFromParallelOnes) {
  const QORISpecObject_var left = scene.Line({0, 0}, {10, 0}), right = scene.Line({20, 0}, {40, 0});
  Computed angle = Measure(DrwDimAngle, {{left, {5, 0}}, {right, {30, 0}}}, {15, 8});
  EXPECT_NEAR(angle.Value(), QORPI, 1e-9);
  // 15 is the middle of the gap from 10 to 20 and also the point straight below the place.
  ExpectPoint(angle.description.PtLDCC(), {15, 0});
  for (const auto sector : {DrwDimSector0, DrwDimSector5})
    EXPECT_NEAR(Measure(DrwDimAngle, {{left, {}}, {right, {}}}, {15, 8}, {.sector = sector}).Value(), QORPI, 1e-9);

  EXPECT_FALSE(Measure(DrwDimAngle, {{left, {5, 0}}, {scene.Line({0, 9}, {10, 9}), {5, 9}}}, {15, 8}).isDone);
  EXPECT_FALSE(Measure(DrwDimAngle, {{left, {5, 0}}, {scene.Circle({0, 0}, 9), {9, 0}}}, {15, 8}).isDone);
  EXPECT_FALSE(Measure(DrwDimAngle, {{left, {5, 0}}}, {15, 8}).isDone);
}

}  // namespace
