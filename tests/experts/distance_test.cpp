// Distances between drawn elements, and lengths of them.
#include <cmath>

#include "tests/experts/scene.h"

namespace {

using DistanceTest = ExpertTest;

TEST_F(DistanceTest, MeasuresBetweenTwoParallelLines) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({20, 40}, {80, 40});
  Computed distance = Measure(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10});
  ASSERT_TRUE(distance.isDone);
  EXPECT_EQ(distance.Value(), 40);
  ExpectPoint(distance.description.Pt1LDC(), {120, 0});
  ExpectPoint(distance.description.Pt2LDC(), {120, 40});
  ExpectPoint(distance.description.Pt1LDR(), {100, 0});
  ExpectPoint(distance.description.Pt2LDR(), {80, 40});
  EXPECT_EQ(distance.description.extLine1, LegacyShown);

  // Laid across the lines it needs no extension lines.
  distance = Measure(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {50, 10});
  EXPECT_EQ(distance.description.extLine1, LegacyHidden);
  EXPECT_EQ(distance.description.extLine2, LegacyHidden);
}

}  // namespace
