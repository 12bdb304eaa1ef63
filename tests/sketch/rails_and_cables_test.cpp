// Rails, cables and busbars that follow their walls, and their bends.
#include <gtest/gtest.h>

#include <cmath>
#include <utility>
#include <vector>

#include "tests/sketch/typed_plan.h"

namespace {

// Lengths are compared with this in millimetres, the angles of the bent rail in degrees.
constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// As measured on site. It was drawn square.
TEST(RailsAndCables, ARailFollowsTheCornerOfItsWalls) {
  // The angles lie on either side of the drawn 90 degrees, so the corner once opens and once
  // closes, with the first wall held and with nothing held.
  for (const bool isFixed : {false, true})
    for (const double typed : {88.4, 93.0}) {
      const Plan plan;
      // One call draws two legs that share their corner point, level from the left to (-gap, gap)
      // and then up. A gap of 0 gives the walls, 110 the rails inside their corner.
      const auto draw = [&](double gap) {
        const Element corner = plan.Point({-gap, gap});
        return std::pair(plan.Join(plan.Point({-3000, gap}), corner), plan.Join(corner, plan.Point({-gap, 3000})));
      };
      const auto walls = draw(0), rails = draw(110);
      if (isFixed) plan.Fix(walls.first);
      const QORICst_var gaps[] = {plan.Drive(CstDistance, walls.first, rails.first),
                                  plan.Drive(CstDistance, walls.second, rails.second)};
      // Only the walls get an angle. The rails have none of their own, so nothing but the two gaps
      // tells them to turn.
      const QORICst_var corner = plan.Drive(CstAngle, walls.first, walls.second);
      ASSERT_TRUE(plan.Type(corner, typed)) << typed;
      for (const QORICst_var& gap : gaps) {
        EXPECT_NEAR(plan.Get(gap), 110, Near);
        EXPECT_TRUE(QORIDimCst_var(gap)->IsTrue());
      }
    }
}

// It was drawn level. Its end would have to slide along the wall for 1800 mm.
TEST(RailsAndCables, ARailTurnsBesideAWallThatLeansByLittle) {
  constexpr double length = 3000;
  for (const bool isMeasuredFromRail : {false, true}) {
    SCOPED_TRACE(isMeasuredFromRail);
    const Plan plan;
    // The wall falls by 4.5 over 3000, which is 0.0015 for each millimetre. To bring its right gap
    // from 115.5 down to 112.8, a level rail would have to slide 2.7 / 0.0015 = 1800 mm, so a
    // slight turn is expected instead.
    const Element ends[] = {plan.Point({0, 0}), plan.Point({length, 0})},
                  corners[] = {plan.Point({0, 120}), plan.Point({length, 115.5})}, rail = plan.Join(ends[0], ends[1]),
                  wall = plan.Join(corners[0], corners[1]);
    for (const Element& fixed : {corners[0], corners[1], wall}) plan.Fix(fixed);
    QORICst_var gaps[2];
    for (int i : {0, 1})
      gaps[i] = isMeasuredFromRail ? plan.Drive(CstDistance, rail, corners[i]) : plan.Drive(CstDistance, wall, ends[i]);
    // Read rather than taken as 120: square to the leaning wall the gap is about 0.00013 less,
    // which is far more than Near.
    const double left = plan.Get(gaps[0]);
    ASSERT_TRUE(plan.Type(gaps[1], 112.8));
    EXPECT_NEAR(plan.Get(gaps[0]), left, Near);
    EXPECT_TRUE(QORIDimCst_var(gaps[0])->IsTrue());
    // The rail was given no length, yet turning must not stretch it.
    EXPECT_NEAR(plan.At(ends[0]).DistanceTo(plan.At(ends[1])), length, Near);
  }
}

// Drawn level and upright, with all its sizes: what lies behind a bend turns as a whole.
TEST(RailsAndCables, ARailIsBentByAnotherAngleAnywhere) {
  const QORMathPoint2D corners[] = {{0, 0}, {1000, 0}, {1000, 1500}, {1800, 1500}, {1800, 2800}};
  // The typed angle has no sign but GetAngleTo gives one, so a bend to the left counts 1 and one
  // to the right -1. With 104 typed at the middle bend, -104 is expected there and 90 at both
  // others.
  constexpr int Bends = 3, sides[Bends] = {1, -1, 1};
  for (int bend = 0; bend < Bends; ++bend)
    for (const double typed : {104, 80}) {
      SCOPED_TRACE(testing::Message() << "bend " << bend << " by " << typed);
      const Plan plan;
      std::vector<Element> points, legs;
      for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
      for (int i = 0; i <= Bends; ++i) legs.push_back(plan.Join(points[i], points[i + 1]));
      // Four lengths and three angles leave the rail free only to shift and turn as a whole, so
      // one new angle settles its shape.
      for (const Element& leg : legs) plan.Drive(CstLength, leg);
      std::vector<QORICst_var> angles;
      for (int i = 0; i < Bends; ++i) angles.push_back(plan.Drive(CstAngle, legs[i], legs[i + 1]));
      ASSERT_TRUE(plan.Type(angles[bend], typed));
      const auto getLeg = [&](int i) { return plan.At(points[i + 1]) - plan.At(points[i]); };
      for (int i = 0; i <= Bends; ++i) EXPECT_NEAR(getLeg(i).Norm(), corners[i].DistanceTo(corners[i + 1]), Near);
      for (int i = 0; i < Bends; ++i)
        EXPECT_NEAR(getLeg(i).GetAngleTo(getLeg(i + 1)) * QORRadianToDegree, sides[i] * (i == bend ? typed : 90), Near);
    }
}

// The straights have their lengths, and have to move for a wider bend. None is level.
TEST(RailsAndCables, ACableKeepsItsDirectionsWhenItsBendsGetAnotherRadius) {
  constexpr double lengths[] = {120, 90, 150}, turns[] = {65, 40};
  const Plan plan;
  QORMathPoint2D end(0, 0);
  QORMathVector2D way = Towards(0.3);
  Element point = plan.Point(end);
  std::vector<Element> straights;
  std::vector<QORMathVector2D> ways;
  std::vector<QORICst_var> radii;
  for (int i = 0; i < 3; ++i) {
    if (i > 0) {
      // The centre lies 20 to the left of the way. Turning both the end and the way about it makes
      // the arc touch the straights on both sides without a kink.
      const QORMathPoint2D centre = end + 20 * QORMathVector2D(-way.y, way.x);
      const QORMathTransformation2D turn = QORMathTransformation2D::Rotation(centre, turns[i - 1] * QORDegreeToRadian);
      end = turn * end;
      way = turn * way;
      const Element next = plan.Point(end);
      radii.push_back(plan.Drive(CstRadius, plan.Arc(point, next, centre)));
      point = next;
    }
    end = end + lengths[i] * way;
    const Element next = plan.Point(end);
    straights.push_back(plan.Join(point, next));
    ways.push_back(way);
    point = next;
  }
  for (const Element& straight : straights) plan.Drive(CstLength, straight);
  // The values build on each other in one plan, and each bend gets both a wider and a narrower
  // radius than the 20 it was drawn with.
  for (const auto& [bend, radius] : {std::pair(0, 32), {1, 11}, {0, 14}, {1, 45}}) {
    SCOPED_TRACE(testing::Message() << "bend " << bend << " with a radius of " << radius);
    ASSERT_TRUE(plan.Type(radii[bend], radius));
    for (int i = 0; i < 3; ++i) {
      // Compared with the way it was drawn, so a straight that is flipped round fails just as one
      // that leans.
      const QORMathVector2D span(plan.Read(straights[i], 2) - plan.Read(straights[i], 0),
                                 plan.Read(straights[i], 3) - plan.Read(straights[i], 1));
      EXPECT_NEAR(span.Norm(), lengths[i], Near);
      EXPECT_NEAR(ways[i].GetAngleTo(span) * QORRadianToDegree, 0, 1e-6) << "straight " << i;
    }
  }
}

// Copper that steps over another bar, seen from the side: both arcs of each bend share their centre.
TEST(RailsAndCables, ABusbarKeepsItsSlopeWhenABendGetsAnotherRadius) {
  constexpr double thickness = 10, radius = 15, lengths[] = {150, 60, 200}, slope = QORPI / 4, slopes[] = {0, slope, 0};
  for (const int bend : {0, 1})
    for (const double typed : {8, 25}) {
      SCOPED_TRACE(testing::Message() << "bend " << bend << " with a radius of " << typed);
      const Plan plan;
      // These are the open ends of the bar. Each straight and arc starts at one of them and moves
      // it on, so the calls below have to follow the outline.
      Element lower = plan.Point({0, 0}), upper = plan.Point({0, thickness});
      plan.Join(upper, lower);
      std::vector<Element> straights;
      std::vector<QORICst_var> radii;
      for (int i = 0; i < 3; ++i) {
        const QORMathVector2D way = Towards(slopes[i]), across = Turned(way);
        const auto lead = [&](Element& side) {
          const Element end = plan.Point(plan.At(side) + lengths[i] * way);
          straights.push_back(plan.Join(side, end));
          side = end;
        };
        // The length is given between the two calls, while straights.back() is still the lower
        // edge. Lower and upper edges alternate in the list, so half the index gives the piece and
        // an even index means a lower edge.
        lead(lower);
        plan.Drive(CstLength, straights.back());
        lead(upper);
        if (i == 2) break;
        const bool isUpwards = i == 0;
        // The centre lies beyond the inner edge: above the upper one where the bar starts to rise,
        // below the lower one where it levels out.
        const QORMathPoint2D centre = isUpwards ? plan.At(upper) + radius * across : plan.At(lower) - radius * across;
        const Element shared = plan.Point(centre);
        const auto turn = [&](Element& side) {
          const Element end =
              plan.Point(QORMathTransformation2D::Rotation(centre, isUpwards ? slope : -slope) * plan.At(side));
          // Arcs are drawn counter-clockwise, so the bend that turns down hands over its ends the
          // other way round.
          const Element arc = isUpwards ? plan.Arc(side, end, shared) : plan.Arc(end, side, shared);
          side = end;
          return arc;
        };
        // The outer arc, drawn with 25, gets no size. The radius that is typed belongs to the
        // inner one, drawn with 15.
        turn(isUpwards ? lower : upper);
        radii.push_back(plan.Drive(CstRadius, turn(isUpwards ? upper : lower)));
      }
      plan.Join(lower, upper);
      ASSERT_TRUE(plan.Type(radii[bend], typed));
      for (std::size_t i = 0; i < straights.size(); ++i) {
        const QORMathVector2D span = plan.GetSpan(straights[i]);
        EXPECT_NEAR(std::atan2(span.y, span.x), slopes[i / 2], 1e-9) << "straight " << i;
        if (i % 2 == 0) {
          EXPECT_NEAR(span.Norm(), lengths[i / 2], Near);
        }
      }
    }
}

// The branch took the point along in which both begin.
TEST(RailsAndCables, ACableTakesALengthAfterItsBranchWasMoved) {
  for (const QORMathVector2D& way : {QORMathVector2D(5, 0), QORMathVector2D(3, 4)}) {
    const Plan plan;
    const Element fork = plan.Point({0, 0}), plug = plan.Point({200, 0}), trunk = plan.Join(fork, plug),
                  branch = plan.Join(fork, plan.Point({-50, 60}));
    const QORICst_var length = plan.Drive(CstLength, trunk);
    QORSketchServices::Transform(branch, QORMathTransformation2D({}, way));
    EXPECT_TRUE(plan.Type(length, 240));
    EXPECT_TRUE(QORIDimCst_var(length)->IsTrue());
    // The line's own ends are compared with its points as well, since a trunk could get its length
    // and yet be torn off them.
    const QORMathPoint2D start = plan.At(trunk), end(plan.Read(trunk, 2), plan.Read(trunk, 3));
    EXPECT_NEAR(start.DistanceTo(end), 240, Near);
    EXPECT_NEAR(start.DistanceTo(plan.At(fork)), 0, Near);
    EXPECT_NEAR(end.DistanceTo(plan.At(plug)), 0, Near);
  }
}

}  // namespace
