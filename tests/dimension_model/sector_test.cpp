// Which of the angles between two lines a dimension shows: its constraint has the same one, whoever drives.
#include <gtest/gtest.h>

#include "host/knowledge/parameter.h"
#include "tests/dimension_model/arms.h"
#include "tests/dimension_model/scene.h"

namespace {

// Angles count counter-clockwise from the x axis: At(90) is (0, 100).
QORMathPoint2D At(double degrees, double radius = 100) {
  return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
}

// The dimension gives its value in radians and the parameter of its constraint stores degrees, so
// only the first one is converted. Both have to agree with the expected angle.
void ExpectAngle(const Dimension& angle, double degrees) {
  const QORICst_var constraint = angle.dimension->GetDimCst();
  EXPECT_FALSE(angle.IsMarked());
  EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, degrees, 1e-6);
  EXPECT_NEAR(QORIParmAsStored_var(constraint->GetParameter())->GetStoredValue(), degrees, 1e-6);
}

TEST(AngleSectorTest, TheConstraintMeasuresWhatTheDimensionShows) {
  // Both signs of an angle are tried, since the second line may lie on either side of the first
  // one, and one acute and one obtuse angle of each.
  for (const double degrees : {30.0, -30.0, 120.0, -120.0})
    for (int sector = DrwDimSector0; sector <= DrwDimSector7; ++sector) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees, sector " << sector);
      const DimensionScene scene;
      const QORISpecObject_var first = scene.Line({0, 0}, {100, 0}), second = scene.Line({0, 0}, At(degrees));
      const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {first, second}, At(degrees / 2));
      // The table is indexed by the sector constants, so its rows must stand in their order.
      const Arms& arms = armsOfSectors[sector];
      EXPECT_EQ(angle.model->SetAngleSector(sector), S_OK);
      angle.feature->Update(nullptr);
      ExpectAngle(angle, arms.GetAngle(0, degrees));

      // The second line passes the first one.
      QORSketchServices::Transform(second, QORMathTransformation2D::Rotation({0, 0}, -2 * degrees * QORDegreeToRadian));
      angle.feature->Update(nullptr);
      // Turned by -2 * degrees, a line that stood at 30 stands at -30. The same arms are expected,
      // with the second line at its new direction.
      ExpectAngle(angle, arms.GetAngle(0, -degrees));

      // The feature is asked for the constraint interface itself, so the mode is switched on the
      // dimension and not on what GetDimCst returns.
      const QORICst_var own = angle.feature;
      // Driving comes first, so that the way back to measured starts from a constraint that drove.
      // Neither switch may change the angle.
      for (const QORUnicodeString& mode : {QORCstVal_Mode_Constrained, QORCstVal_Mode_Measured}) {
        own->SetMode(mode);
        angle.feature->Update(nullptr);
        ExpectAngle(angle, arms.GetAngle(0, -degrees));
      }
    }
}

// Such as marks around a centre, where no line tells that the sector was changed and not the lines.
TEST(AngleSectorTest, ShowsAnyAngleOfLinesThatEndBeforeTheyMeet) {
  for (const double degrees : {30.0, -30.0, 120.0}) {
    const DimensionScene scene;
    const Dimension angle =
        scene.Measure(DrwDimAngle, CstAngle, {scene.Line({20, 0}, {100, 0}), scene.Line(At(degrees, 20), At(degrees))},
                      At(degrees / 2));
    // Every ordered pair of sectors is tried, also a sector followed by itself. One scene serves
    // all pairs, so setting "from" first gives each change a known start, whatever the pair before
    // has left.
    for (int from = DrwDimSector0; from <= DrwDimSector7; ++from)
      for (int to = DrwDimSector0; to <= DrwDimSector7; ++to)
        for (const int sector : {from, to}) {
          SCOPED_TRACE(testing::Message() << degrees << " degrees, sector " << from << " to " << to);
          angle.model->SetAngleSector(sector);
          angle.feature->Update(nullptr);
          ExpectAngle(angle, armsOfSectors[sector].GetAngle(0, degrees));
        }
  }
}

// Past each other, step by step and at once, and back.
TEST(AngleSectorTest, StaysBetweenMarksThatTurnAroundTheirCentre) {
  // The steps treat the moment of passing differently. From 10 degrees, steps of 4 go 6, 2, -2 and
  // never stop at 0, steps of 5 stop there exactly, and a step of 20 jumps to -10 at once.
  for (const double step : {4.0, 5.0, 20.0}) {
    const DimensionScene scene;
    const QORISpecObject_var mark = scene.Line(At(10, 20), At(10));
    const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {scene.Line({20, 0}, {100, 0}), mark}, At(5, 60));
    angle.model->SetAngleSector(DrwDimSector0);
    // First 20 degrees down to -10, then the same way back to 10. The mark keeps its place between
    // the two rounds.
    for (const double way : {-step, step})
      for (double turned = 0; turned < 20; turned += step) {
        QORSketchServices::Transform(mark, QORMathTransformation2D::Rotation({}, way * QORDegreeToRadian));
        angle.feature->Update(nullptr);
        double ends[4];
        IDMCurve2D_var(mark)->GetEndPoints(ends, ends + 2);
        // The mark lies on a ray from the origin, so its start alone tells the direction. It is
        // read from the line and not summed up from the steps.
        const double degrees = std::atan2(ends[1], ends[0]) / QORDegreeToRadian;
        SCOPED_TRACE(testing::Message() << "to " << degrees << " in steps of " << step);
        // The dimension shows no sign: with the mark at -6 degrees it has to show 6.
        EXPECT_NEAR(angle.GetValue(), std::abs(degrees) * QORDegreeToRadian, 1e-9);
        const auto [start, end] = angle.GetEnds();
        // The opposite angle behind the centre has the same value, so the value alone wouldn't
        // tell that the dimension has jumped there. The marks stay within 10 degrees of the
        // positive x axis, hence both ends must have a positive x.
        EXPECT_GT(std::min(start.x, end.x), 0) << "it stands where the marks are";
      }
  }
}

// One after the other, and far enough that the first one passes the second.
TEST(AngleSectorTest, StaysBetweenMarksThatAreTurnedTogether) {
  for (const double degrees : {8.0, 50.0, 85.0})
    for (int way = -170; way <= 170; way += 17) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees, turned by " << way);
      const DimensionScene scene;
      const QORISpecObject_var marks[] = {scene.Line({20, 0}, {100, 0}), scene.Line(At(degrees, 20), At(degrees))};
      const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {marks[0], marks[1]}, At(degrees / 2));
      angle.model->SetAngleSector(DrwDimSector0);
      angle.feature->Update(nullptr);
      constexpr double narrower = 5;
      // The first mark is turned by 5 degrees more than the second one, and the dimension is
      // updated after each turn. With 8 degrees between them and way = 17, the first one stands at
      // 22 while the second one is still at 8.
      for (const double turned : {way + narrower, 1.0 * way}) {
        // The comparison picks the mark: it is false, thus 0, in the first round with way + 5, and
        // true, thus 1, in the second.
        const QORISpecObject_var& mark = marks[turned == way];
        QORSketchServices::Transform(mark, QORMathTransformation2D::Rotation({}, turned * QORDegreeToRadian));
        angle.feature->Update(nullptr);
      }
      ExpectAngle(angle, degrees - narrower);
    }
}

// Wherever they meet while only the first one is turned.
TEST(AngleSectorTest, StaysBetweenLinesThatMakeAQuarterTurnTogether) {
  // Extended backwards, the second line meets the x axis at 300 - 40 / tan(degrees). Up to 18
  // degrees that lies on the first line, which ends at 180, and from 19 degrees on in the gap
  // between them.
  for (int degrees = 10; degrees < 45; ++degrees) {
    const DimensionScene scene;
    const QORMathPoint2D start(300, 40), end = start + (At(degrees) - QORMathPoint2D());
    const QORISpecObject_var before = scene.Line({0, 0}, {180, 0}), behind = scene.Line(start, end);
    const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {before, behind}, {240, 20});
    angle.model->SetAngleSector(DrwDimSector3);
    angle.feature->Update(nullptr);
    // In this sector the obtuse angle is shown: 170 for lines that differ by 10 degrees.
    ExpectAngle(angle, 180 - degrees);
    // The turns add up to 90, 180, 90, 180, 270 and 180 degrees, so each quarter is reached and
    // some are entered from both sides.
    for (const double way : {90, 90, -90, 90, 90, -90}) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees, turned by " << way);
      for (const QORISpecObject_var& line : {before, behind})
        QORSketchServices::Transform(line, QORMathTransformation2D::Rotation({200, -300}, way * QORDegreeToRadian));
      // Only after both lines have turned, so that the dimension is asked for the final state.
      angle.feature->Update(nullptr);
      ExpectAngle(angle, 180 - degrees);
    }
  }
}

TEST(AngleSectorTest, AnAngleWithoutSectorStaysAsItIsWhenItDrives) {
  const DimensionScene scene;
  const Dimension angle =
      scene.Measure(DrwDimAngle, CstAngle, {scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, At(30))}, At(15));
  // No sector has been set on it, so the constraint has to start driving with the angle that was
  // measured.
  QORICst_var(angle.feature)->SetMode(QORCstVal_Mode_Constrained);
  angle.feature->Update(nullptr);
  ExpectAngle(angle, 30);

  // On the other side of the vertex the same angle is shown, and the lines still have it.
  angle.dimension->MoveDimensionLine(At(195), DimSectorFromPoint);
  angle.feature->Update(nullptr);
  ExpectAngle(angle, 30);
  // A typed value is in degrees, unlike what GetValue of the dimension returns.
  QORICst_var(angle.feature)->SetValue(40);
  angle.feature->Update(nullptr);
  ExpectAngle(angle, 40);
}

}  // namespace
