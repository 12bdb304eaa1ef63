// Outlines with edges that aren't straight. A size changes what it would change beside a straight edge.
#include <gtest/gtest.h>

#include <cmath>

#include "tests/sketch/plan_scene.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// Its sides run together towards the back.
struct Seat : PlanScene {
  enum Front { Straight, Round, Free };
  static constexpr double Radius = 650;

  explicit Seat(Front shape)
      : front(shape == Straight ? Join(corners[0], corners[1])
              : shape == Round  ? Arc(corners[0], corners[1], QORMathPoint2D(250, 600))
                                : Spline(corners[0], {250, -50}, corners[1])) {
    Join(corners[1], corners[2]);
    Join(corners[3], corners[0]);
  }
  void ExpectCorners(const QORMathPoint2D (&places)[4]) const {
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(At(corners[i]).DistanceTo(places[i]), 0, Near) << "corner " << i;
  }

  const Element corners[4] = {Point({0, 0}), Point({500, 0}), Point({450, 480}), Point({50, 480})};
  const Element back = Join(corners[2], corners[3]), front;
};

TEST(BowedEdges, LeaveTheirOutlineLevel) {
  for (const Seat::Front shape : {Seat::Straight, Seat::Round, Seat::Free}) {
    SCOPED_TRACE(shape);
    const Seat seat(shape);
    seat.Drive(CstDistance, seat.corners[0], seat.corners[1])->SetValue(520);
    seat.ExpectCorners({{0, 0}, {520, 0}, {470, 480}, {50, 480}});
    seat.Drive(CstDistance, seat.back, seat.corners[0])->SetValue(500);
    seat.ExpectCorners({{0, -20}, {520, -20}, {470, 480}, {50, 480}});
  }
}

TEST(BowedEdges, KeepTheirCornersWithAnotherRadius) {
  for (const bool hasSizes : {false, true}) {
    SCOPED_TRACE(hasSizes);
    const Seat seat(Seat::Round);
    if (hasSizes) {
      seat.Drive(CstDistance, seat.corners[0], seat.corners[1]);
      seat.Drive(CstDistance, seat.back, seat.corners[0]);
    }
    const QORICst_var radius = seat.Drive(CstRadius, seat.front);
    for (const double typed : {700.0, 400.0, Seat::Radius}) {
      radius->SetValue(typed);
      EXPECT_NEAR(seat.Get(radius), typed, Near);
      seat.ExpectCorners({{0, 0}, {500, 0}, {450, 480}, {50, 480}});
      EXPECT_NEAR(seat.At(seat.front).DistanceTo({250, std::sqrt(typed * typed - 250 * 250)}), 0, Near);
    }
  }
}

// Instead of turning.
TEST(BowedEdges, GoAlongWhereTheySlant) {
  const PlanScene plan;
  const Element left = plan.Point({0, 0}), right = plan.Point({500, 0}), upperRight = plan.Point({440, 400}),
                upperLeft = plan.Point({60, 400}), lower = plan.Join(left, right),
                upper = plan.Join(upperRight, upperLeft);
  plan.Arc(right, upperRight, QORMathPoint2D(70, 140));
  plan.Join(upperLeft, left);
  plan.Drive(CstLength, lower)->SetValue(460);
  EXPECT_NEAR(plan.At(left).DistanceTo({0, 0}), 0, Near);
  EXPECT_NEAR(plan.At(upperRight).DistanceTo({400, 400}), 0, Near);
  EXPECT_NEAR(plan.At(upperLeft).DistanceTo({60, 400}), 0, Near);
  plan.Drive(CstDistance, lower, upper)->SetValue(440);
  EXPECT_NEAR(plan.At(upperRight).DistanceTo({394, 440}), 0, Near);
  EXPECT_NEAR(plan.At(upperLeft).DistanceTo({66, 440}), 0, Near);
}

// The arm of a chair: its top bends down into the upright front.
TEST(BowedEdges, KeepTheCornerOppositeTheEdgeThatTheyTouch) {
  constexpr double length = 600, height = 700, radius = 400, bend = 200;  // the top ends above its centre
  const double foot = height - std::sqrt(radius * radius - bend * bend);
  const PlanScene plan;
  const Element lower = plan.Point({0, 0}), front = plan.Point({length, 0}), touch = plan.Point({length, foot}),
                corner = plan.Point({length - radius + bend, height}), upper = plan.Point({0, height});
  plan.Join(lower, front);
  plan.Join(front, touch);
  const Element arc = plan.Arc(touch, corner, QORMathPoint2D(length - radius, foot));
  plan.Join(corner, upper);
  plan.Join(upper, lower);
  plan.Drive(CstRadius, arc)->SetValue(420);
  for (const auto& [point, place] :
       {std::pair(lower, QORMathPoint2D(0, 0)), std::pair(front, QORMathPoint2D(length, 0)),
        std::pair(corner, QORMathPoint2D(length - radius + bend, height)), std::pair(upper, QORMathPoint2D(0, height))})
    EXPECT_NEAR(plan.At(point).DistanceTo(place), 0, Near);
  EXPECT_NEAR(plan.At(touch).DistanceTo({length, height - std::sqrt(420 * 420 - 220 * 220)}), 0, Near);
}

TEST(BowedEdges, LieLevelBetweenRoundCorners) {
  constexpr double width = 500, radius = 745, corner = 40, bow = 700;  // up to the centre of the front
  const double foot = bow - std::sqrt(std::pow(radius - corner, 2) - std::pow(width / 2 - corner, 2));
  const QORMathPoint2D centre(width / 2, bow), leftCentre(corner, foot), rightCentre(width - corner, foot);
  const PlanScene plan;
  const Element leftFoot = plan.Point({0, foot}), leftTouch = plan.Point(centre + radius * Unit(leftCentre - centre)),
                rightTouch = plan.Point(centre + radius * Unit(rightCentre - centre)),
                rightFoot = plan.Point({width, foot}), rightEnd = plan.Point({width, 480}),
                leftEnd = plan.Point({0, 480}), left = plan.Join(leftEnd, leftFoot),
                right = plan.Join(rightFoot, rightEnd);
  plan.Arc(leftFoot, leftTouch, leftCentre);
  plan.Arc(leftTouch, rightTouch, centre);
  plan.Arc(rightTouch, rightFoot, rightCentre);
  plan.Join(rightEnd, leftEnd);
  plan.Drive(CstDistance, left, right)->SetValue(width + 20);
  EXPECT_NEAR(plan.At(leftFoot).DistanceTo({0, foot}), 0, Near);
  EXPECT_NEAR(plan.At(rightFoot).DistanceTo({width + 20, foot}), 0, Near);
  EXPECT_NEAR(plan.At(leftTouch).y, plan.At(rightTouch).y, Near);
}

}  // namespace
