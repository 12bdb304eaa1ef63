// Lines that lead from corner to corner of a rectangle and meet on their way: vaults seen from below, braces.
#include <gtest/gtest.h>

#include <cmath>

#include "tests/sketch/plan_scene.h"

namespace {

TEST(Ribs, LeaveTheOtherSizeOfTheirBayAndMeetInItsMiddle) {
  struct Bay : PlanScene {
    Bay(double width, double depth, double radians) {
      const auto add = [&](double x, double y) {
        points.push_back(Point({x * std::cos(radians) - y * std::sin(radians),  //
                                x * std::sin(radians) + y * std::cos(radians)}));
      };
      add(0, 0), add(width, 0), add(width, depth), add(0, depth), add(width / 2, depth / 2);
      for (int i = 0; i < 4; ++i) {
        Join(points[i], points[(i + 1) % 4]);
        Join(points[i], points[4]);
      }
    }
    double Measure(int from, int to) const { return At(points[from]).DistanceTo(At(points[to])); }

    std::vector<Element> points;  // the corners and the boss
  };
  constexpr double Near = 1e-6;
  for (const double width : {5000, 4000})
    for (const double radians : {0.0, 0.3}) {
      SCOPED_TRACE(testing::Message() << width << " at " << radians);
      const Bay bay(width, 4000, radians);
      bay.Drive(CstDistance, bay.points[0], bay.points[1])->SetValue(width + 250);
      EXPECT_NEAR(bay.Measure(3, 2), width + 250, Near);
      EXPECT_NEAR(bay.Measure(1, 2), 4000, Near);
      for (int i = 0; i < 4; ++i) EXPECT_NEAR(bay.Measure(i, 4), std::hypot(width + 250, 4000) / 2, Near);
    }
}

}  // namespace
