// Cables, pipes and whatever else branches: straight lines with others that hang on them.
#include <gtest/gtest.h>

#include <cmath>

#include "tests/sketch/plan_scene.h"

namespace {

// Serves for distances in the plan and for angles in degrees alike.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// Turns a point on the x axis about the origin, then takes the origin away to get a vector: 0
// degrees and 130 give (130, 0).
QORMathVector2D Along(double degrees, double length) {
  return QORMathPoint2D(length, 0).Rotated({}, degrees * QORDegreeToRadian) - QORMathPoint2D();
}

// A trunk in three pieces, and a branch at its first fork.
struct Cable : PlanScene {
  // Members are initialized in the order of their declaration, so forks must stay declared before
  // tip, which is placed from forks[1].
  Cable(double degrees, double length) : tip(Point(forks[1] + Along(degrees, length))) {
    for (const QORMathPoint2D& fork : forks) points.push_back(Point(fork));
    for (int i : {0, 1, 2}) trunk.push_back(Join(points[i], points[i + 1]));
    branch = Join(points[1], tip);
  }
  // All of them begin at the tip of the branch.
  void AddTwigs(const std::vector<QORMathVector2D>& ways) {
    // An index means the same twig in twigs, ends and twigLines. The ends are placed from where
    // the tip is now, so add twigs before a dimension moves it.
    for (const QORMathVector2D& way : ways) {
      twigs.push_back(way);
      ends.push_back(Point(At(tip) + way));
      twigLines.push_back(Join(tip, ends.back()));
    }
  }
  // The trunk must be where it was drawn and the tip where the arguments put it. Twigs are
  // measured from the present tip, so they may be carried along but neither turned nor stretched.
  void Expect(double degrees, double length) const {
    for (std::size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(At(points[i]).DistanceTo(forks[i]), 0, Near) << i;
    EXPECT_NEAR(At(tip).DistanceTo(forks[1] + Along(degrees, length)), 0, Near);
    for (std::size_t i = 0; i < ends.size(); ++i) EXPECT_NEAR(At(ends[i]).DistanceTo(At(tip) + twigs[i]), 0, Near) << i;
  }

  const std::vector<QORMathPoint2D> forks = {{0, 0}, {300, 0}, {700, 0}, {1000, 0}};
  std::vector<Element> points, trunk, ends, twigLines;
  // The ways that Expect wants from the tip to each end. A test that turns a twig must replace its
  // entry first.
  std::vector<QORMathVector2D> twigs;
  Element tip, branch;
};

}  // namespace

// With the trunk and an upright twig it looks like a chamfer.
TEST(Branches, TakeTheirTwigsAlongWhenTheyGetLonger) {
  Cable cable(60, 200);
  cable.AddTwigs({Along(90, 130), Along(30, 110)});
  // The tip goes from x = 400 to 420, as half of the length counts at 60 degrees.
  cable.Drive(CstLength, cable.branch)->SetValue(240);
  cable.Expect(60, 240);
}

TEST(Branches, KeepTheirLengthAtAnotherAngle) {
  const struct {
    const char* end;
    std::vector<QORMathVector2D> twigs;
  } cases[] = {
      {"bare", {}}, {"with a plug", {Along(150, 18), Along(-30, 18)}}, {"forked", {Along(90, 130), Along(0, 110)}}};
  for (const auto& [end, twigs] : cases)
    for (const bool isPickedFirst : {false, true})
      for (const bool isCrossed : {false, true})
        for (const double degrees : {60, 90}) {
          SCOPED_TRACE(testing::Message() << end << " at " << degrees << (isPickedFirst ? ", picked first" : "")
                                          << (isCrossed ? ", with another one opposite" : ""));
          Cable cable(degrees, 200);
          cable.AddTwigs(twigs);
          // At 90 degrees this one continues the branch in a straight line beyond the fork.
          if (isCrossed) cable.Join(cable.points[1], cable.Point(cable.forks[1] + Along(-90, 150)));
          // trunk[1] leaves the fork at 0 degrees, so the angle between the two equals the
          // direction of the branch, and 60 becomes 50.
          const QORICst_var angle = isPickedFirst ? cable.Drive(CstAngle, cable.branch, cable.trunk[1])
                                                  : cable.Drive(CstAngle, cable.trunk[1], cable.branch);
          angle->SetValue(degrees - 10);
          cable.Expect(degrees - 10, 200);
        }
}

TEST(Branches, StayWhenOneOfTheirTwigsTurns) {
  const std::vector<QORMathVector2D> twigs = {Along(0, 130), Along(75, 110)};
  for (const bool isPickedFirst : {false, true})
    for (const int turned : {0, 1}) {
      SCOPED_TRACE(testing::Message() << "twig " << turned << (isPickedFirst ? ", picked first" : ""));
      Cable cable(30, 200);
      cable.AddTwigs(twigs);
      // Refers into the vector, so no twigs may be added while it is in use.
      const Element& twig = cable.twigLines[turned];
      const QORICst_var angle =
          isPickedFirst ? cable.Drive(CstAngle, twig, cable.branch) : cable.Drive(CstAngle, cable.branch, twig);
      // Starts from the measured angle, so the test need not know which of the angles between the
      // lines is meant.
      const double wanted = PlanScene::Get(angle) + 10;
      angle->SetValue(wanted);
      EXPECT_NEAR(PlanScene::Get(angle), wanted, Near);
      const QORMathVector2D way = cable.At(cable.ends[turned]) - cable.At(cable.tip);
      // Either sense of turning will do, hence the absolute value.
      EXPECT_NEAR(std::abs(way.GetAngleTo(twigs[turned])) * QORRadianToDegree, 10, Near);
      // Takes the direction from the result but the length from the drawing, so Expect still
      // notices a twig that got longer or shorter.
      cable.twigs[turned] = Unit(way) * twigs[turned].Norm();
      cable.Expect(30, 200);
    }
}

// The last piece of a cable, which happens to be level or upright.
TEST(Branches, TurnAtTheEndOfACableAndLeaveTheWayThere) {
  for (const bool isPickedFirst : {false, true})
    for (const double degrees : {-90, 0}) {
      SCOPED_TRACE(testing::Message() << "end at " << degrees << (isPickedFirst ? ", picked first" : ""));
      constexpr double length = 80;
      const std::vector<QORMathPoint2D> way = {{0, 0}, {300, 60}, {400, -100}};
      const PlanScene plan;
      std::vector<Element> points, pieces;
      for (const QORMathPoint2D& place : way) points.push_back(plan.Point(place));
      // This fourth point is not in way, so the last loop checks just the three that must stay.
      points.push_back(plan.Point(way.back() + Along(degrees, length)));
      for (std::size_t i = 1; i < points.size(); ++i) pieces.push_back(plan.Join(points[i - 1], points[i]));
      const QORICst_var angle =
          isPickedFirst ? plan.Drive(CstAngle, pieces[2], pieces[1]) : plan.Drive(CstAngle, pieces[1], pieces[2]);
      const double wanted = PlanScene::Get(angle) - 15;
      angle->SetValue(wanted);
      EXPECT_NEAR(PlanScene::Get(angle), wanted, Near);
      // The piece may turn about way[2] but must keep its length.
      EXPECT_NEAR(PlanScene::At(points[3]).DistanceTo(way[2]), length, Near);
      for (std::size_t i = 0; i < way.size(); ++i)
        EXPECT_NEAR(PlanScene::At(points[i]).DistanceTo(way[i]), 0, Near) << i;
    }
}

// Each arm goes on beyond the hub, and is as long as any other: no rounding may decide which one turns.
TEST(Branches, OfAWheelTurnWhenTheyArePickedLast) {
  constexpr double radius = 300;
  // With even counts, each arm has another one opposite, in line with it.
  for (const int count : {4, 6, 8, 12})
    for (const double start : {5, 20}) {
      SCOPED_TRACE(testing::Message() << count << " arms from " << start);
      const PlanScene plan;
      const Element hub = plan.Point({0, 0});
      std::vector<Element> rim, arms;
      for (int i = 0; i < count; ++i) {
        rim.push_back(plan.Point(QORMathPoint2D() + Along(start + 360.0 * i / count, radius)));
        arms.push_back(plan.Join(hub, rim.back()));
      }
      const QORMathPoint2D first = plan.At(rim[0]);
      // With 8 arms from 5 degrees, 45 becomes 43: arms[1] goes from 50 to 48 degrees, while
      // arms[0] stays at 5.
      plan.Drive(CstAngle, arms[0], arms[1])->SetValue(360.0 / count - 2);
      EXPECT_NEAR(plan.At(rim[0]).DistanceTo(first), 0, Near);
      EXPECT_NEAR(plan.At(rim[1]).DistanceTo(QORMathPoint2D() + Along(start + 360.0 / count - 2, radius)), 0, Near);
    }
}
