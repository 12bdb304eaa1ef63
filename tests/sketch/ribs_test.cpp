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

// The front bar of an awning goes on beyond both its joints. It needn't turn when one of these moves.
TEST(Ribs, AreNoLevelBars) {
  const PlanScene plan;
  const PlanScene::Element wall = plan.Line({0, 0}, {0, 200}), left = plan.Point({0, -1000}),
                           leftJoint = plan.Point({300, -1000}), rightJoint = plan.Point({3700, -1000}),
                           right = plan.Point({4000, -1000});
  for (const auto& [start, end] : {std::pair(left, leftJoint), {leftJoint, rightJoint}, {rightJoint, right}})
    plan.Join(start, end);
  for (const PlanScene::Element& fixed : {wall, rightJoint}) PlanScene::Fix(fixed);
  plan.Drive(CstDistance, wall, leftJoint)->SetValue(400);
  for (const auto& [point, x] : {std::pair(left, 100), {leftJoint, 400}, {rightJoint, 3700}, {right, 4000}})
    EXPECT_LT(PlanScene::At(point).DistanceTo(QORMathPoint2D(x, -1000)), 1e-6) << x;
}

}  // namespace
