// A wavy edge stays a wavy edge, however many waves it has.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

// Checks that a view shows a wavy side of a plate as one curve that can be measured, and does not
// take it for a circle. Each test computes the points of an outline, has Show build a part from
// them and put it into the view, and then dimensions what it finds at those points. The parameter
// is the number of waves, with pointsOfWave points for each.
class WavyEdge : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  // Shows a plate from above whose side runs through the points, after the first items.
  void Show(QORRawColldouble profile, const std::vector<QORMathPoint2D>& points) {
    constexpr int spline = 4;
    profile.Append(QORRawColldouble{spline, static_cast<double>(points.size())});
    for (const QORMathPoint2D& point : points) profile.Append(QORRawColldouble{point.x, point.y});
    QORDocument* const document = QORPartBuilder::CreatePart("Wavy");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), profile, 3);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  }
  static constexpr int pointsOfWave = 8;
};

}  // namespace

// 240 wide, with waves of 5 mm above a straight edge.
TEST_P(WavyEdge, IsAsLongAndAsHighAsItsWaves) {
  constexpr double width = 240, height = 5, bottom = -30;
  const int waves = GetParam(), count = waves * pointsOfWave;
  std::vector<QORMathPoint2D> points;
  // Goes from right to left: the spline continues from (width, 0), where the straight sides end,
  // and closes the outline at (0, 0). With 4 waves it starts at x = 240 * 31 / 32 = 232.5.
  for (int i = count; i-- > 0;) points.emplace_back(width * i / count, height * std::sin(QOR2PI * i / pointsOfWave));
  Show({0, 0, 1, 0, bottom, 1, width, bottom, 1, width, 0}, points);

  constexpr int steps = 100000;
  double length = 0;  // of a sine
  for (int i = 0; i < steps; ++i)
    length += std::hypot(width, height * QOR2PI * waves * std::cos(QOR2PI * waves * (i + 0.5) / steps)) / steps;
  // A quarter of a wave from the left is a point of the spline itself: with 4 waves x = 15, as for
  // i = 2 above.
  const QORMathPoint2D crest(width / waves / 4, height);
  const QORIDrawItem_var wave = FindItem(crest);
  ASSERT_TRUE(wave);
  const QORIDrwDimDimension_var along =
      CreateDimension(view, DrwDimLengthCurvilinear, {{wave, crest}}, {width / 2, 20});
  ASSERT_TRUE(along);
  EXPECT_NEAR(along->GetValue()->GetValue(), length, 0.01 * length);
  const QORIDrwDimDimension_var high = Create(DrwDimDistance, {{crest}, {{width / 2, bottom}}}, {300, 0});
  ASSERT_TRUE(high);
  EXPECT_NEAR(high->GetValue()->GetValue(), height - bottom, 0.01);
}

// A knob whose radius swings between 28 and 32.
TEST_P(WavyEdge, AroundAKnobIsNoCircle) {
  const int count = GetParam() * pointsOfWave;
  std::vector<QORMathPoint2D> points;
  for (int i = 0; i <= count; ++i) {
    // The remainder brings the last point back to the angle of the first, so that the outline
    // closes without a rounding error in the turn.
    const double radius = 30 + 2 * std::cos(QOR2PI * i / pointsOfWave), turn = QOR2PI * (i % count) / count;
    points.emplace_back(radius * std::cos(turn), radius * std::sin(turn));
  }
  Show({points[0].x, points[0].y}, {points.begin() + 1, points.end()});
  EXPECT_TRUE(FindItem(points[pointsOfWave / 2]));
  EXPECT_FALSE(CreateDimension(view, DrwDimDiameter, {{FindItem(points[0]), points[0]}}, {50, 50}));
}

INSTANTIATE_TEST_SUITE_P(Waves, WavyEdge, testing::Values(4, 12, 24, 48));
