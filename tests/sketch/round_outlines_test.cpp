// Outlines of arcs: flanges, levers, the segments of rings, covers and cams.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "host/runtime/system.h"
#include "tests/sketch/typed_plan.h"

namespace {

// Draws rounded outlines on a Plan, turns one of their sizes into a driving constraint, types new
// values, and compares where the points end up with places worked out by plain trigonometry. Each
// case of a test starts from a Plan of its own, but within a case the typed values follow one
// another, so a value starts from what the last one left. The lambdas that give expected places
// mostly read local variables by reference, so these have to be updated before the comparison.
// Near is the tolerance of the comparisons, in drawing units or, for places, as a distance.
constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// A flat on the rim of a flange, whichever of the two is picked first.
TEST(RoundOutlines, AFlatOnARimEndsWhereTheRimDoes) {
  for (const bool isFlatFirst : {false, true}) {
    const Plan plan;
    double radius = 100, depth = 90;
    // Half the length of the flat, by Pythagoras: for radius 100 and depth 90 it is the root of
    // 1900, about 43.59. It reads both variables anew at each call, so the checks below follow
    // whatever has been accepted so far.
    const auto getHalf = [&] { return std::sqrt(radius * radius - depth * depth); };
    const Element centre = plan.Point({0, 0}), axis = plan.Line({0, 0}, {150, 0}),
                  start = plan.Point({-getHalf(), -90}), end = plan.Point({getHalf(), -90}),
                  flat = plan.Join(start, end), rim = plan.Arc(end, start, {0, 0});
    // The rim was drawn about bare coordinates. Setting its Center to the point, which is fixed
    // next, means that a new radius can't be met by moving the centre.
    QORFields(rim).SetObject("Center", centre);
    for (const Element& fixed : {centre, axis}) plan.Fix(fixed);
    const QORICst_var size = plan.Drive(CstRadius, rim), distance = isFlatFirst ? plan.Drive(CstDistance, flat, axis)
                                                                                : plan.Drive(CstDistance, axis, flat);
    // Each row refers to the variable it changes, so accepted values pile up from row to row.
    // Depth 150 is refused because the radius is 144 by then, and radius 90 because the depth is
    // 98.6. Radius 100 after that is accepted, since it is still larger than 98.6. Reordering the
    // rows changes which of them are possible.
    const struct {
      double& value;
      double typed;
    } rows[] = {{depth, 95},  {radius, 144}, {depth, 20},   {depth, 150}, {depth, 98.6},
                {radius, 90}, {radius, 0},   {radius, 100}, {depth, 90},  {radius, 45.9}};
    for (const auto& [value, typed] : rows) {
      SCOPED_TRACE(testing::Message() << (&value == &radius ? "radius " : "depth ") << value << " becomes " << typed);
      const double before = value, drawn = plan.Read(rim, 2);
      value = typed;
      // The flat has to cut the circle in two separate points. A radius equal to the depth would
      // only touch it, so that counts as impossible too.
      const bool isPossible = radius > depth;
      EXPECT_EQ(plan.Type(&value == &radius ? size : distance, typed), isPossible);
      // A refused value is taken back here, so that getHalf and the next row go on from the last
      // accepted state.
      if (!isPossible) value = before;
      // Compared exactly, not within Near: a typed radius has to arrive unrounded, and a change of
      // the depth or a refusal mustn't disturb the radius at all.
      EXPECT_EQ(plan.Read(rim, 2), isPossible && &value == &radius ? typed : drawn) << "to the last bit";
      EXPECT_NEAR(plan.At(start).DistanceTo({-getHalf(), -depth}), 0, Near);
      EXPECT_NEAR(plan.At(end).DistanceTo({getHalf(), -depth}), 0, Near);
    }
  }
}

// Equal radii make a slot of it, whose ends would grow together had it been drawn so.
TEST(RoundOutlines, ALeverIsALeverStillAfterEqualRadii) {
  constexpr double Small = 12, Length = 80;
  for (const bool isDrawnAsSlot : {false, true}) {
    const Plan plan;
    // Where the straight side touches a circle at x, for a hub of the given radius and a narrow
    // end of radius Small. The side leans by the difference of the radii over their distance: for
    // hub 30 the sine is 18 / 80 = 0.225, so the lower touch point of the hub is at (6.75,
    // -29.23). With hub 6 the sine is negative, and the points shift the other way.
    const auto getTouch = [](double x, double radius, double hub, int side) {
      const double sine = (hub - Small) / Length;
      return QORMathPoint2D(x + radius * sine, side * radius * std::sqrt(1 - sine * sine));
    };
    const double drawn = isDrawnAsSlot ? Small : 30;
    const Element hub = plan.Point({0, 0}), tip = plan.Point({Length, 0}),
                  start = plan.Point(getTouch(0, drawn, drawn, -1)),
                  end = plan.Point(getTouch(Length, Small, drawn, -1)),
                  otherEnd = plan.Point(getTouch(Length, Small, drawn, 1)),
                  otherStart = plan.Point(getTouch(0, drawn, drawn, 1)), narrow = plan.Arc(end, otherEnd, tip),
                  wide = plan.Arc(otherStart, start, hub);
    plan.Join(start, end);
    plan.Join(otherEnd, otherStart);
    const QORICst_var radius = plan.Drive(CstRadius, wide);
    // Passing through 12 makes both radii equal for a moment, also in the lever that was drawn
    // with 30. The 25 after it shows whether the narrow end still keeps its 12. Typing 12 first in
    // the drawn slot changes nothing.
    for (const double typed : {Small, 25.0, 6.0, Small, 30.0}) {
      SCOPED_TRACE(typed);
      ASSERT_TRUE(plan.Type(radius, typed));
      EXPECT_NEAR(plan.Read(narrow, 2), isDrawnAsSlot ? typed : Small, Near);
      EXPECT_NEAR(plan.At(tip).DistanceTo({Length, 0}), 0, Near);
      // getTouch takes the narrow end to have radius Small, which no longer holds once the ends of
      // a slot have grown together.
      if (isDrawnAsSlot) continue;
      EXPECT_NEAR(plan.At(end).DistanceTo(getTouch(Length, Small, typed, -1)), 0, Near);
    }
    // Both variants have come to radius 30 by now, so 28 is a real change for each of them.
    plan.Fix(start);  // the middle has to move
    EXPECT_TRUE(plan.Type(radius, 28)) << isDrawnAsSlot;
  }
}

// Of a gland, a rocker or a spider nobody has given where the arms end.
TEST(RoundOutlines, ArmsStayOnTheirHubWhenOneOfThemGetsAnotherRadius) {
  constexpr double Hub = 30, Tip = 12, Length = 60;
  for (const std::vector<double>& arms : {std::vector<double>{0, 180}, {20, 200}, {10, 170}, {90, 210, 330}})
    for (const bool isHubFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << arms.size() << " arms from " << arms[0] << ", " << isHubFirst);
      const Plan plan;
      const Element middle = plan.Point({0, 0});
      struct Arm {
        // The last member, the arc round the tip, stays empty until the arms are joined up below.
        // The points have to exist for all the arms first, because an arc of the hub runs from one
        // arm to the next.
        Element tip, right, rightEnd, leftEnd, left, end = {};
      };
      std::vector<Arm> made;
      for (const double degrees : arms) {
        // Places on an arm that points along the x axis, turned about the origin to the direction
        // of the arm. The sine is 18 / 60 = 0.3, so the sides touch the hub at x = 9. A radius of
        // 0 gives the centre of the tip itself.
        const auto getPlace = [degrees](double x, double radius, int side) {
          constexpr double Sine = (Hub - Tip) / Length;
          return QORMathPoint2D(x + radius * Sine, side * radius * std::sqrt(1 - Sine * Sine))
              .Rotated({}, degrees * QORDegreeToRadian);
        };
        made.push_back({plan.Point(getPlace(Length, 0, 0)), plan.Point(getPlace(0, Hub, -1)),
                        plan.Point(getPlace(Length, Tip, -1)), plan.Point(getPlace(Length, Tip, 1)),
                        plan.Point(getPlace(0, Hub, 1))});
      }
      Element hub;
      // Each arc leads from the left side of one arm to the right side of the next, and the
      // remainder closes the round from the last arm to the first. Only the last arc is kept in
      // hub, and its radius is the one that gets typed.
      const auto drawHub = [&] {
        for (std::size_t i = 0; i < made.size(); ++i)
          hub = plan.Arc(made[i].left, made[(i + 1) % made.size()].right, middle);
      };
      if (isHubFirst) drawHub();
      for (Arm& arm : made) {
        plan.Join(arm.right, arm.rightEnd);
        arm.end = plan.Arc(arm.rightEnd, arm.leftEnd, arm.tip);
        plan.Join(arm.leftEnd, arm.left);
        plan.Hole(arm.tip, 5);
      }
      if (!isHubFirst) drawHub();
      // Has to come after the loop that fills in the arcs of the tips, whichever way round the hub
      // was drawn.
      const QORICst_var hubRadius = plan.Drive(CstRadius, hub), tipRadius = plan.Drive(CstRadius, made[0].end);
      // Only the first tip gets another radius, so the others have to keep Tip throughout. The
      // places of the tips are worked out from the angles alone, as neither radius may shift them.
      const auto expect = [&](double wantedHub, double wantedTip) {
        EXPECT_NEAR(plan.At(middle).DistanceTo({0, 0}), 0, Near);
        EXPECT_NEAR(plan.Read(hub, 2), wantedHub, Near);
        for (std::size_t i = 0; i < made.size(); ++i) {
          const QORMathPoint2D place = QORMathPoint2D(Length, 0).Rotated({}, arms[i] * QORDegreeToRadian);
          EXPECT_NEAR(plan.At(made[i].tip).DistanceTo(place), 0, Near) << i;
          EXPECT_NEAR(plan.Read(made[i].end, 2), i == 0 ? wantedTip : Tip, Near) << i;
        }
      };
      ASSERT_TRUE(plan.Type(hubRadius, 32));
      expect(32, Tip);
      ASSERT_TRUE(plan.Type(tipRadius, 13));
      expect(32, 13);
      // Going back below the drawn 30 checks that the hub can shrink as well, and that the 13
      // typed for the first tip survives it.
      ASSERT_TRUE(plan.Type(hubRadius, 28));
      expect(28, 13);
    }
}

// Its arms meet in a sharp corner inside, and nobody has given where their holes are.
TEST(RoundOutlines, ABellCrankKeepsItsHolesWhenItGetsOtherRadii) {
  constexpr double Hub = 22, Eye = 12, Length = 80, Sine = (Hub - Eye) / Length;
  const double cosine = std::sqrt(1 - Sine * Sine);
  for (const double half : {45.0, 60.0}) {
    SCOPED_TRACE(half);
    const Plan plan;
    // Of the arm on that side of the level line through the hub. Its outer edge is on the same side.
    const auto getPlace = [&](int side, double x, double radius, int edge) {
      // An edge of 1 gives the outer side of the arm and -1 the inner one. Multiplying by side
      // mirrors the lower arm, so one formula serves both. With radius 0 and edge 0 it is the
      // centre of an eye.
      return QORMathPoint2D(x + radius * Sine, side * edge * radius * cosine)
          .Rotated({}, side * half * QORDegreeToRadian);
    };
    // The sharp corner below is where the inner sides of both arms cross the level line. Such a
    // side lies Hub away from the origin, and dividing by the level part of its normal gives the
    // crossing: for half = 45 that is 22 / 0.79, about 27.85.
    const double radians = half * QORDegreeToRadian;
    const QORMathPoint2D places[] = {{0, 0}, getPlace(-1, Length, 0, 0), getPlace(1, Length, 0, 0)};
    const Element hub = plan.Point(places[0]), lower = plan.Point(places[1]), upper = plan.Point(places[2]),
                  inside = plan.Point({Hub / (Sine * std::cos(radians) + cosine * std::sin(radians)), 0}),
                  corners[] = {plan.Point(getPlace(-1, Length, Eye, -1)), plan.Point(getPlace(-1, Length, Eye, 1)),
                               plan.Point(getPlace(-1, 0, Hub, 1)),       plan.Point(getPlace(1, 0, Hub, 1)),
                               plan.Point(getPlace(1, Length, Eye, 1)),   plan.Point(getPlace(1, Length, Eye, -1))};
    // The outline runs from the sharp corner along the lower arm, round the back of the hub and
    // along the upper arm to the same corner again. No arc rounds it there, so the two inner sides
    // share that one point.
    plan.Join(inside, corners[0]);
    const Element lowerEye = plan.Arc(corners[1], corners[0], lower), back = plan.Arc(corners[3], corners[2], hub);
    plan.Join(corners[1], corners[2]);
    plan.Join(corners[3], corners[4]);
    const Element upperEye = plan.Arc(corners[5], corners[4], upper);
    plan.Join(corners[5], inside);
    const Element holes[] = {plan.Hole(hub, 10), plan.Hole(lower, 6), plan.Hole(upper, 5)};
    // Each size stays driven once it is typed, so the later arcs have to find room beside the
    // earlier radii. All three holes are checked after every step, not only the one in the arc
    // that changed.
    for (const auto& [arc, typed] : {std::pair(upperEye, 12.4), {back, 23.0}, {lowerEye, 11.0}}) {
      ASSERT_TRUE(plan.Type(plan.Drive(CstRadius, arc), typed));
      for (int i = 0; i < 3; ++i) EXPECT_NEAR(plan.At(holes[i]).DistanceTo(places[i]), 0, Near) << i << ", " << typed;
    }
    // The radius that was typed first still has to hold after the other two.
    EXPECT_NEAR(plan.Read(upperEye, 2), 12.4, Near);
  }
}

// Its sides are only measured from each other, or its floor is: with one of them alone the key would sit beside the
// axis.
TEST(RoundOutlines, AKeywayAndFlatsStayInTheMiddleOfTheirCircle) {
  constexpr double Radius = 20, Floor = 23.3;
  enum Shape { Keyway, KeywayByFloor, Flats };
  // The shares of the rim where it is drawn in pieces, or another flat parts it.
  const std::vector<double> joints[] = {{}, {0.5}, {0.4, 0.6}};
  for (const std::vector<double>& shares : joints)
    for (const double degrees : {0.0, 30.0})
      for (const Shape shape : {Keyway, KeywayByFloor, Flats}) {
        SCOPED_TRACE(testing::Message() << degrees << ", shape " << shape << ", joints " << shares.size());
        const Plan plan;
        // The corners for a given width. The near ones lie on the rim: width 12 gives the root of
        // 400 - 36, about 19.08. The far ones lie on the floor of the keyway, outside the circle
        // at 23.3, or for flats on the opposite side of the rim.
        const auto getCorner = [&](int side, double width, bool isFar) {
          const double rim = std::sqrt(Radius * Radius - width * width / 4);
          return QORMathPoint2D(side * width / 2, !isFar           ? rim
                                                  : shape == Flats ? -rim
                                                                   : Floor)
              .Rotated({}, degrees * QORDegreeToRadian);
        };
        // The flats are 32 apart in a circle of diameter 40, which leaves room to go to 34 and
        // still cut the rim.
        const double drawn = shape == Flats ? 32 : 12;
        const Element centre = plan.Point({0, 0}), right = plan.Point(getCorner(1, drawn, false)),
                      left = plan.Point(getCorner(-1, drawn, false)), farRight = plan.Point(getCorner(1, drawn, true)),
                      farLeft = plan.Point(getCorner(-1, drawn, true)), first = plan.Join(left, farLeft),
                      second = plan.Join(farRight, right);
        // Draws the rim from start to end as one arc, as two that meet halfway, or as two with a
        // chord between them, depending on the shares. The points between are found by turning the
        // start by a share of the whole angle.
        const auto drawRim = [&](const Element& start, const Element& end) {
          const QORMathPoint2D middle;
          const double turn = (plan.At(start) - middle).GetOrientedAngleTo(plan.At(end) - middle);
          std::vector<Element> parting;
          for (const double share : shares) parting.push_back(plan.Point(plan.At(start).Rotated({}, share * turn)));
          plan.Arc(start, parting.empty() ? end : parting.front(), centre);
          // With a single share the front and the back are the same point, and there is nothing to
          // join.
          if (parting.size() > 1) plan.Join(parting.front(), parting.back());
          if (!parting.empty()) plan.Arc(parting.back(), end, centre);
        };
        // The keyway has one stretch of rim, the long way round from its left side to its right.
        // Flats have two, so the right side comes first here and the far stretch is drawn
        // separately.
        drawRim(shape == Flats ? right : left, shape == Flats ? left : right);
        if (shape == Flats) drawRim(farLeft, farRight);
        // Flats have no floor, so the element stays empty. It is only used to drive the length for
        // KeywayByFloor.
        const Element end = shape == Flats ? Element() : plan.Join(farLeft, farRight);
        const QORICst_var width =
            shape == KeywayByFloor ? plan.Drive(CstLength, end) : plan.Drive(CstDistance, first, second);
        // Nothing is fixed, so the centre staying at the origin and both sides moving by the same
        // amount are results to check. For a keyway, width 14 puts the near corners at x = 7 and
        // -7, while the floor stays at 23.3.
        for (const double typed : {drawn + 2, drawn - 2}) {
          ASSERT_TRUE(plan.Type(width, typed));
          EXPECT_NEAR(plan.At(centre).DistanceTo({0, 0}), 0, Near);
          EXPECT_NEAR(plan.At(left).DistanceTo(getCorner(-1, typed, false)), 0, Near);
          EXPECT_NEAR(plan.At(right).DistanceTo(getCorner(1, typed, false)), 0, Near);
          EXPECT_NEAR(plan.At(farLeft).DistanceTo(getCorner(-1, typed, true)), 0, Near);
          EXPECT_NEAR(plan.At(farRight).DistanceTo(getCorner(1, typed, true)), 0, Near);
        }
      }
}

// Each arc between its flats has been drawn about a centre of its own.
TEST(RoundOutlines, AShaftStaysRoundWhenOneOfItsFlatsGetsAnotherLength) {
  for (const double typed : {80.0, 88.0}) {
    SCOPED_TRACE(typed);
    const Plan plan;
    // The corners lie on a circle of radius 70, since 56 and 42 make the root of 4900. Both flats
    // are 84 long, so the typed 80 and 88 shorten one of them and lengthen it.
    const Element lowerLeft = plan.Point({-56, -42}), lowerRight = plan.Point({56, -42}),
                  upperRight = plan.Point({56, 42}), upperLeft = plan.Point({-56, 42});
    const Element lower = plan.Arc(lowerLeft, lowerRight, QORMathPoint2D()),
                  upper = plan.Arc(upperRight, upperLeft, QORMathPoint2D());
    plan.Join(upperLeft, lowerLeft);
    EXPECT_TRUE(plan.Type(plan.Drive(CstLength, plan.Join(lowerRight, upperRight)), typed));
    // The arcs share no centre point, so only this comparison shows that they still belong to one
    // circle. Which radius that circle has is left open.
    EXPECT_NEAR(plan.At(lower).DistanceTo(plan.At(upper)), 0, Near);
    EXPECT_NEAR(plan.Read(lower, 2), plan.Read(upper, 2), Near);
  }
}

// About a pivot that nobody has fixed. Its ends keep their places, and its sides get other radii.
TEST(RoundOutlines, ABentSlotGrowsAboutTheMiddleOfItsWay) {
  const Plan plan;
  const auto getPlace = [](double radius, double degrees) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  double half = 4;
  // The middle of the way has radius 50, and the sides are drawn 4 inside and outside it, at 46
  // and 54. The ends are half circles about first and second.
  const Element pivot = plan.Point({0, 0}), first = plan.Point(getPlace(50, 20)), second = plan.Point(getPlace(50, 80)),
                corners[] = {plan.Point(getPlace(46, 20)), plan.Point(getPlace(54, 20)), plan.Point(getPlace(54, 80)),
                             plan.Point(getPlace(46, 80))},
                inner = plan.Arc(corners[0], corners[3], pivot), outer = plan.Arc(corners[1], corners[2], pivot),
                end = plan.Arc(corners[0], corners[1], first), otherEnd = plan.Arc(corners[2], corners[3], second);
  const QORICst_var radius = plan.Drive(CstRadius, end);
  // Only the radius of one end is driven, and the other three arcs have to follow. For 12 the
  // sides get radii 38 and 62, and the far end gets 12.
  for (const double typed : {5.0, 1.5, 12.0}) {
    SCOPED_TRACE(typed);
    half = typed;
    ASSERT_TRUE(plan.Type(radius, typed));
    EXPECT_NEAR(plan.At(pivot).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(plan.At(first).DistanceTo(getPlace(50, 20)), 0, Near);
    EXPECT_NEAR(plan.At(second).DistanceTo(getPlace(50, 80)), 0, Near);
    EXPECT_NEAR(plan.Read(inner, 2), 50 - half, Near);
    EXPECT_NEAR(plan.Read(outer, 2), 50 + half, Near);
    EXPECT_NEAR(plan.Read(otherEnd, 2), half, Near);
  }
}

// Measured from a line elsewhere, the one end of a ring's segment leaves the other one where it is.
TEST(RoundOutlines, AnEndOfARingSegmentTurnsAboutItsCentre) {
  const Plan plan;
  const QORMathPoint2D centre(0, 0);
  const auto getPlace = [](double radius, double degrees) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  // Both ends point at the origin, from radius 50 to radius 80. The arcs are drawn about bare
  // coordinates, so no shared point tells that they belong together.
  const Element inner[] = {plan.Point(getPlace(50, 20)), plan.Point(getPlace(50, 60))},
                outer[] = {plan.Point(getPlace(80, 20)), plan.Point(getPlace(80, 60))};
  plan.Arc(inner[0], inner[1], centre);
  plan.Arc(outer[0], outer[1], centre);
  const Element side = plan.Join(inner[0], outer[0]);
  plan.Join(inner[1], outer[1]);
  const QORICst_var angle = plan.Drive(CstAngle, plan.Line(centre, {100, -20}), side);
  // The new angle is relative to the measured one, so the test needn't know its value. Eight
  // degrees more take the end from 20 to 28 degrees, away from the line it is measured from.
  EXPECT_TRUE(plan.Type(angle, plan.Get(angle) + 8));
  EXPECT_NEAR(plan.At(inner[0]).DistanceTo(getPlace(50, 28)), 0, Near);
  EXPECT_NEAR(plan.At(inner[1]).DistanceTo(getPlace(50, 60)), 0, Near);
}

// Between its ends lie two arcs about one centre, whether or not they share a point there. Its corners may be round.
TEST(RoundOutlines, TheEndsOfARingSegmentLeadToItsCentre) {
  for (const bool isShared : {false, true})
    for (const double corner : {0, 4}) {
      SCOPED_TRACE(testing::Message() << (isShared ? "shared, " : "apart, ") << corner);
      const Plan plan;
      const QORMathPoint2D centre(0, 0);
      double inner = 40, outer = 60, degrees = 60;
      constexpr double First = 20;
      // The end of a straight side. With round corners it is where the corner touches the side:
      // the middle of the outer corner lies at 60 - 4 = 56 and 4 off the side, so the end is at
      // the root of 56 * 56 - 16, about 55.86. Without them it is simply the radius.
      const auto getEnd = [&](bool isOuter, bool isSecond) {
        const double middle = isOuter ? outer - corner : inner + corner;  // of the round corner
        const double angle = First + (isSecond ? degrees : 0);
        return QORMathPoint2D(std::sqrt(middle * middle - corner * corner), 0).Rotated({}, angle * QORDegreeToRadian);
      };
      const Element hub = plan.Point(centre);
      Element ends[2][2], rims[2][2];
      for (const bool isOuter : {false, true})
        for (const bool isSecond : {false, true}) {
          const QORMathPoint2D end = getEnd(isOuter, isSecond);
          // A sharp corner is one point that serves both the side and the arc. A round one gets a
          // separate point for the arc further down.
          const Element point = ends[isOuter][isSecond] = rims[isOuter][isSecond] = plan.Point(end);
          if (corner == 0) continue;
          // Points from the side into the segment, so its sign differs between the two sides.
          const QORMathVector2D across = (isSecond ? -1 : 1) * Turned(Unit(end - centre));
          const QORMathPoint2D middle = end + corner * across;
          // Two circles touch on the line through their centres, so the corner meets the arc in
          // the direction of its own middle.
          const Element rim = rims[isOuter][isSecond] =
              plan.Point(centre + (isOuter ? outer : inner) * Unit(middle - centre));
          // Going round the segment counterclockwise, two of the corners are entered from an arc
          // and two from a side. Swapping the points would draw the rest of the circle instead.
          const bool startsAtRim = isOuter == isSecond;
          plan.Arc(startsAtRim ? rim : point, startsAtRim ? point : rim, middle);
        }
      Element arcs[2], sides[2];
      for (const bool isOuter : {false, true})
        arcs[isOuter] = isShared ? plan.Arc(rims[isOuter][0], rims[isOuter][1], hub)
                                 : plan.Arc(rims[isOuter][0], rims[isOuter][1], centre);
      for (const bool isSecond : {false, true}) sides[isSecond] = plan.Join(ends[0][isSecond], ends[1][isSecond]);
      // Stores the new value before comparing, because getEnd reads it through the variable that
      // was passed in. The first side has to stay at 20 degrees whatever is typed.
      const auto type = [&](const QORICst_var& size, double& value, double typed) {
        SCOPED_TRACE(testing::Message() << value << " becomes " << typed);
        value = typed;
        EXPECT_TRUE(plan.Type(size, typed));
        for (const bool isOuter : {false, true})
          for (const bool isSecond : {false, true})
            EXPECT_NEAR(plan.At(ends[isOuter][isSecond]).DistanceTo(getEnd(isOuter, isSecond)), 0, Near);
      };
      const QORICst_var angle = plan.Drive(CstAngle, sides[0], sides[1]);
      for (const double typed : {50, 80, 120}) type(angle, degrees, typed);
      // Only with sharp corners is the side as long as the difference of the radii. With round
      // ones it is shorter, about 12.04 instead of 20.
      if (corner == 0) {
        double width = outer - inner;
        const QORICst_var length = plan.Drive(CstLength, sides[0]);
        for (const double typed : {35, 20}) {
          // The width is only there for the trace, and getEnd doesn't read it. The outer radius is
          // what it needs, 40 + 35 = 75 at first and 60 after the second value.
          outer = inner + typed;
          type(length, width, typed);
        }
        // The radii below change one at a time, and a length still driven at 20 would contradict
        // an outer radius of 75 with an inner one of 40.
        length->SetMode(QORCstVal_Mode_Measured);
      }
      const QORICst_var radii[] = {plan.Drive(CstRadius, arcs[0]), plan.Drive(CstRadius, arcs[1])};
      type(radii[1], outer, 75);
      type(radii[0], inner, 25);
      EXPECT_FALSE(plan.Type(radii[0], 80)) << "the segment would lie inside out";
    }
}

// Between aisles that are as wide everywhere, so that its sides pass by the centre of its rows.
TEST(RoundOutlines, ACurvedBlockOfSeatsTurnsOneSideAboutItsCentre) {
  constexpr double HalfAisle = 600;
  const QORMathPoint2D centre(0, 0);
  for (const std::vector<double>& radii : {std::vector<double>{12000, 18000}, {12000, 12900, 13800}})
    for (const bool isShared : {false, true})
      for (const double first : {70, 20}) {  // at first its rows lie level, or askew
        SCOPED_TRACE(testing::Message() << radii.size() << (isShared ? " shared, " : " apart, ") << first);
        const Plan plan;
        double degrees = 40;
        // The sides run parallel to a ray from the centre, 600 beside it, so the rows are cut at
        // the root of radius squared less 600 squared: about 11985 for 12000. The angle between
        // the two sides is still exactly degrees.
        const auto getEnd = [&](double radius, bool isSecond) {
          const double along = std::sqrt(radius * radius - HalfAisle * HalfAisle);
          return QORMathPoint2D(along, isSecond ? -HalfAisle : HalfAisle)
              .Rotated({}, (first + (isSecond ? degrees : 0)) * QORDegreeToRadian);
        };
        const Element hub = plan.Point(centre);
        std::vector<std::array<Element, 2>> ends, sides;
        for (const double radius : radii) {
          const Element start = plan.Point(getEnd(radius, false)), end = plan.Point(getEnd(radius, true));
          isShared ? plan.Arc(start, end, hub) : plan.Arc(start, end, centre);
          // Sides lead from one row to the next, so the first row adds none. With three rows each
          // side is made of two lines in a row.
          if (!ends.empty()) sides.push_back({plan.Join(ends.back()[0], start), plan.Join(ends.back()[1], end)});
          ends.push_back({start, end});
        }
        // Only the innermost pair of sides is driven. With three rows the outer pair has to turn
        // along with it, or the points of the last row would be off.
        const QORICst_var angle = plan.Drive(CstAngle, sides[0][0], sides[0][1]);
        for (const double typed : {45, 30, 75, 40}) {
          SCOPED_TRACE(typed);
          degrees = typed;
          EXPECT_TRUE(plan.Type(angle, typed));
          for (std::size_t i = 0; i < radii.size(); ++i)
            for (const bool isSecond : {false, true})
              EXPECT_NEAR(plan.At(ends[i][isSecond]).DistanceTo(getEnd(radii[i], isSecond)), 0, Near);
        }
      }
}

// Nobody has given its outer radius.
TEST(RoundOutlines, TheGapOfAClipStaysWhereItIs) {
  for (const bool isShared : {false, true})
    for (const double askew : {0, 35}) {
      SCOPED_TRACE(testing::Message() << (isShared ? "shared, " : "apart, ") << askew);
      const Plan plan;
      constexpr double HalfGap = 3;
      double radius = 16, width = 4;  // at its ends
      // The ends are cut straight across a gap of 6. The inner ones lie at the root of 256 - 9,
      // about 15.72 below the centre, and the outer ones a width further along the same line. So
      // the outer radius is about 19.94, not 20.
      const auto getEnd = [&](bool isOuter, bool isSecond) {
        const double below = std::sqrt(radius * radius - HalfGap * HalfGap) + (isOuter ? width : 0);
        return QORMathPoint2D(isSecond ? -HalfGap : HalfGap, -below).Rotated({}, askew * QORDegreeToRadian);
      };
      const Element hub = plan.Point({0, 0});
      Element ends[2][2], arcs[2];
      for (const bool isOuter : {false, true}) {
        for (const bool isSecond : {false, true}) ends[isOuter][isSecond] = plan.Point(getEnd(isOuter, isSecond));
        const auto& [first, second] = ends[isOuter];
        arcs[isOuter] = isShared ? plan.Arc(first, second, hub) : plan.Arc(first, second, plan.At(hub));
      }
      const Element side = plan.Join(ends[0][0], ends[1][0]);
      plan.Join(ends[0][1], ends[1][1]);
      const QORICst_var size = plan.Drive(CstRadius, arcs[0]), length = plan.Drive(CstLength, side);
      const auto type = [&](const QORICst_var& typed, double& value, double wanted) {
        SCOPED_TRACE(testing::Message() << value << " becomes " << wanted);
        value = wanted;
        EXPECT_TRUE(plan.Type(typed, wanted));
        // Nothing is fixed, and arcs drawn apart aren't tied to the hub point. The clip may
        // therefore shift as a whole, and the places are compared less that shift. Its gap and its
        // direction still have to stay the same.
        const QORMathVector2D moved = plan.At(arcs[0]) - plan.At(hub);
        EXPECT_NEAR(plan.At(arcs[1]).DistanceTo(plan.At(arcs[0])), 0, Near);
        for (const bool isOuter : {false, true})
          for (const bool isSecond : {false, true})
            EXPECT_NEAR(plan.At(ends[isOuter][isSecond]).DistanceTo(getEnd(isOuter, isSecond) + moved), 0, Near);
      };
      for (const double typed : {15, 19, 12}) type(size, radius, typed);
      for (const double typed : {3, 6}) type(length, width, typed);
    }
}

// A half circle, and more or less than that, between two edges in one line.
TEST(RoundOutlines, ARoundNotchGoesAlongWithItsEdge) {
  constexpr double Radius = 10;
  for (const double above : {0, 3, -3}) {
    SCOPED_TRACE(above);
    const Plan plan;
    QORMathPoint2D centre(50, 60 + above);
    double height = 60;
    // Where the circle crosses the edge: with the centre 3 above or below it, half the opening is
    // the root of 91, about 9.54. Using Radius here also checks that the notch keeps its size,
    // though nothing drives that.
    const auto getEnd = [&](int side) {
      return QORMathPoint2D(centre.x + side * std::sqrt(Radius * Radius - std::pow(centre.y - height, 2)), height);
    };
    const Element corners[] = {plan.Point({0, 60}), plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 60})},
                  left = plan.Point(getEnd(-1)), right = plan.Point(getEnd(1)), notch = plan.Arc(left, right, centre),
                  edge = plan.Join(right, corners[3]), lower = plan.Join(corners[1], corners[2]),
                  side = plan.Join(corners[0], corners[1]);
    plan.Join(left, corners[0]);
    plan.Join(corners[2], corners[3]);
    const auto type = [&](const QORICst_var& size, double typed) {
      SCOPED_TRACE(typed);
      EXPECT_TRUE(plan.Type(size, typed));
      EXPECT_NEAR(plan.At(notch).DistanceTo(centre), 0, Near);
      EXPECT_NEAR(plan.At(left).DistanceTo(getEnd(-1)), 0, Near);
      EXPECT_NEAR(plan.At(right).DistanceTo(getEnd(1)), 0, Near);
      EXPECT_NEAR(plan.At(corners[0]).DistanceTo({0, height}), 0, Near);
      EXPECT_NEAR(plan.At(corners[3]).DistanceTo({100, height}), 0, Near);
    };
    const QORICst_var upwards = plan.Drive(CstDistance, lower, edge), across = plan.Drive(CstDistance, side, notch);
    // The expected centre and height are set before each call, because the lambda compares with
    // them. Raising the edge by 10 has to take the notch along by the same 10.
    centre.y = 70 + above;
    height = 70;
    type(upwards, 70);
    centre.x = 35;
    type(across, 35);
    // A distance has no sign, so the centre has to stay on the side of the edge where it was. From
    // exactly on the edge, it is expected to go upwards.
    centre.y = 70 + (above < 0 ? -5 : 5);
    type(plan.Drive(CstDistance, edge, notch), 5);
  }
}

// Also in a plate that lies aslant, where nothing else holds its right angles.
TEST(RoundOutlines, ARoundNotchNeverBendsItsEdge) {
  // Half is the root of 36 - 16: half the opening of a circle of radius 6 whose centre lies 4
  // above the edge.
  constexpr double Radius = 6, Above = 4, Half = 4.47213595499958;
  for (const double degrees : {0, 20}) {
    SCOPED_TRACE(degrees);
    const Plan plan;
    const auto turn = [&](const QORMathPoint2D& place) { return place.Rotated({}, degrees * QORDegreeToRadian); };
    const QORMathPoint2D drawn[] = {{0, 0}, {100, 0}, {100, 60}, {50 + Half, 60}, {50 - Half, 60}, {0, 60}};
    std::vector<Element> corners, lines;
    for (const QORMathPoint2D& place : drawn) corners.push_back(plan.Point(turn(place)));
    // Number 3 is left out, since the arc of the notch lies there. So lines[2] is the right part
    // of the edge and lines[4] the left side of the plate.
    for (const int i : {0, 1, 2, 4, 5}) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 6]));
    const Element notch = plan.Arc(corners[4], corners[3], turn({50, 60 + Above}));
    const QORICst_var radius = plan.Drive(CstRadius, notch), height = plan.Drive(CstDistance, lines[0], notch),
                      place = plan.Drive(CstDistance, lines[4], notch);
    for (const int fixed : {0, 2}) plan.Fix(corners[fixed]);
    // Only the two ends of the notch may move, and evenly about x = 50. All the other corners have
    // to stay where they were drawn, turned with the plate.
    const auto expect = [&](double half) {
      for (int i = 0; i < 6; ++i) {
        const double side = i == 3 ? 1 : i == 4 ? -1 : 0;
        const QORMathPoint2D wanted(side == 0 ? drawn[i].x : 50 + side * half, drawn[i].y);
        EXPECT_NEAR(plan.At(corners[i]).DistanceTo(turn(wanted)), 0, Near) << i;
      }
    };
    EXPECT_FALSE(plan.Type(radius, 3)) << "it wouldn't reach the edge";
    // A refused value has to leave the whole plate as it was.
    expect(Half);
    EXPECT_TRUE(plan.Type(height, 62));
    // The centre is now 62 above the bottom, 2 above the edge, so half the opening has grown to
    // the root of 32, about 5.66.
    expect(std::sqrt(Radius * Radius - 4));
    // Holding this length at about 44.34 pins the right end of the notch near x = 55.66, so a
    // centre at x = 70 with radius 6 can't be reached.
    const QORICst_var edge = plan.Drive(CstLength, lines[2]);
    EXPECT_FALSE(plan.Type(place, 70)) << "it would cross the edge";
    expect(std::sqrt(Radius * Radius - 4));
  }
}

// Two outlines about the same wheels. The second one follows the gap between their lines, by its radii.
TEST(RoundOutlines, TheInnerOutlineOfACoverFollowsItsGap) {
  for (const bool hasRadius : {false, true}) {
    SCOPED_TRACE(hasRadius ? "an outer radius is typed" : "no radius is typed");
    const Plan plan;
    constexpr double Apart = 150, Sine = 25 / Apart;
    const Element driver = plan.Point({0, 0}), driven = plan.Point({Apart, 0});
    // The normals of the lower and the upper line, on which both lines touch the wheels. Their
    // lean comes from the difference of the radii, 25 over 150, and taking the same gap off both
    // radii doesn't change it. So the two outlines run parallel.
    const QORMathVector2D below(Sine, -std::sqrt(1 - Sine * Sine)), above(Sine, -below.y);
    Element lower[2], large[2], small[2];
    for (const int i : {0, 1}) {
      const double gap = 8 * i;
      const Element start = plan.Point(plan.At(driver) + (60 - gap) * below),
                    end = plan.Point(plan.At(driven) + (35 - gap) * below),
                    upperEnd = plan.Point(plan.At(driven) + (35 - gap) * above),
                    upperStart = plan.Point(plan.At(driver) + (60 - gap) * above);
      lower[i] = plan.Join(start, end);
      small[i] = plan.Arc(end, upperEnd, driven);
      plan.Join(upperEnd, upperStart);
      large[i] = plan.Arc(upperStart, start, driver);
    }
    // Only the larger outer arc is driven, at the radius it has. The same result is wanted with
    // and without it.
    if (hasRadius) plan.Drive(CstRadius, large[0]);
    ASSERT_TRUE(plan.Type(plan.Drive(CstDistance, lower[0], lower[1]), 12));
    // The outer outline keeps 60 and 35, and the inner one goes from 52 and 27 to 48 and 23.
    for (const int i : {0, 1}) {
      EXPECT_NEAR(plan.Read(large[i], 2), 60 - 12 * i, Near);
      EXPECT_NEAR(plan.Read(small[i], 2), 35 - 12 * i, Near);
    }
    EXPECT_NEAR(plan.At(driven).DistanceTo({Apart, 0}), 0, Near);
  }
}

// Two round ends between two flat arcs. Both bolts are measured from a bore that is fixed between them.
TEST(RoundOutlines, TheBoltsOfAGasketStayOnItsCentreLine) {
  constexpr double Side = 90, End = 14;
  const struct {
    double drawn, typed;
    bool isPossible;  // the bolts are at most 2 * (Side - End) apart
  } rows[] = {{50, 60, true}, {74, 60, true}, {50, 120, false}};
  for (const auto& [drawn, typed, isPossible] : rows) {
    SCOPED_TRACE(testing::Message() << drawn << " becomes " << typed);
    const Plan plan;
    // An end touches a side from within, so their centres are 90 - 14 = 76 apart. With the bolts
    // 50 from the bore, the centres of the sides lie about 57.24 above and below it.
    const double height = std::sqrt((Side - End) * (Side - End) - drawn * drawn);
    const Element bore = plan.Point({0, 0}), left = plan.Point({-drawn, 0}), right = plan.Point({drawn, 0}),
                  above = plan.Point({0, height}), below = plan.Point({0, -height});
    // The touch point lies on the line from the centre of the side through that of the end, 90
    // along it and so 14 beyond the bolt.
    const auto touch = [&](const Element& side, const Element& end) {
      return plan.Point(plan.At(side) + Side * Unit(plan.At(end) - plan.At(side)));
    };
    const Element corners[] = {touch(above, left), touch(above, right), touch(below, right), touch(below, left)},
                  centres[] = {above, right, below, left};
    // The flat arc at the bottom has its centre above, and the one at the top has it below. That
    // is why the centres are listed in this order.
    for (int i = 0; i < 4; ++i) plan.Arc(corners[i], corners[(i + 1) % 4], centres[i]);
    plan.Fix(bore);
    const QORICst_var distance = plan.Drive(CstDistance, bore, left);
    // Holds the right bolt at its drawn distance while the left one moves. For 120 the bolts would
    // be 170 apart, more than the 152 there is room for, and both have to stay.
    plan.Drive(CstDistance, bore, right);
    EXPECT_EQ(plan.Type(distance, typed), isPossible);
    EXPECT_NEAR(plan.At(left).DistanceTo({isPossible ? -typed : -drawn, 0}), 0, Near);
    EXPECT_NEAR(plan.At(right).DistanceTo({drawn, 0}), 0, Near);
  }
}

// One flank is straight, the other one hollow. Only a line between the centres tells where the nose is.
TEST(RoundOutlines, ACamKeepsItsLift) {
  const Plan plan;
  constexpr double Base = 40, Nose = 12, Hollow = 90, Lift = 60, Sine = (Base - Nose) / Lift;
  // The hollow flank touches both circles from outside, so its centre is 40 + 90 from the pivot
  // and 12 + 90 from the tip. Meet finds where those two circles cross.
  const QORMathPoint2D pivot(0, 0), tip(Lift, 0), middle = Meet(pivot, Base + Hollow, tip, Nose + Hollow);
  const QORMathVector2D across(Sine, -std::sqrt(1 - Sine * Sine));
  const Element hub = plan.Point(pivot), nose = plan.Point(tip), start = plan.Point(pivot + Base * across),
                end = plan.Point(tip + Nose * across), upperEnd = plan.Point(tip + Nose * Unit(middle - tip)),
                upperStart = plan.Point(pivot + Base * Unit(middle - pivot)), hollow = plan.Point(middle);
  plan.Fix(hub);
  // Ties the centre of the nose to the hub. The nose itself isn't fixed, so its place is something
  // the test has to check.
  plan.Join(hub, nose);
  plan.Join(start, end);
  plan.Arc(upperStart, upperEnd, hollow);
  const QORICst_var radii[] = {plan.Drive(CstRadius, plan.Arc(upperStart, start, hub)),
                               plan.Drive(CstRadius, plan.Arc(end, upperEnd, nose))};
  double values[] = {Base, Nose};
  for (const auto& [which, typed] : std::vector<std::pair<int, double>>{{0, 38}, {1, 14}, {0, 45}, {1, 9}}) {
    SCOPED_TRACE(typed);
    ASSERT_TRUE(plan.Type(radii[which], typed));
    values[which] = typed;
    EXPECT_NEAR(plan.At(hub).DistanceTo(pivot), 0, Near);
    EXPECT_NEAR(plan.At(nose).DistanceTo(tip), 0, Near);
    // The centre of the flank has to move with each radius, while the flank keeps its own 90.
    // After 38 and 14 it lies 128 from the pivot and 104 from the tip.
    EXPECT_NEAR(plan.At(hollow).DistanceTo(Meet(pivot, values[0] + Hollow, tip, values[1] + Hollow)), 0, Near);
  }
  // Emptied first, so that the count below covers this one refusal. A base of 120 would swallow
  // the nose of radius 9 at a distance of 60, and no flank could touch both.
  QORLog::Clear();
  EXPECT_FALSE(plan.Type(radii[0], 120));
  ASSERT_EQ(QORLog::Lines("error").size(), 1u);
  EXPECT_NE(QORLog::Lines("error")[0].find("the outline has no room for it"), std::string::npos)
      << "only its centre is fixed";
}

// Of boards side by side, like the head of a barrel. Each has an arc of its own at both ends.
TEST(RoundOutlines, ADiscKeepsItsDiameterWhenOneOfItsBoardsGetsWider) {
  constexpr double Radius = 150;
  const Plan plan;
  const Element centre = plan.Point({0, 0});
  std::vector<Element> lower, upper, joints;
  for (const double x : {-75.0, 0.0, 75.0}) {
    const double y = std::sqrt(Radius * Radius - x * x);
    lower.push_back(plan.Point({x, -y}));
    upper.push_back(plan.Point({x, y}));
    joints.push_back(plan.Join(lower.back(), upper.back()));
    // The first joint has no neighbour yet. From the second one on, arcs at the bottom and the top
    // link it with the joint before.
    if (joints.size() == 1) continue;
    plan.Arc(lower.end()[-2], lower.back(), centre);
    plan.Arc(upper.back(), upper.end()[-2], centre);
  }
  // The outermost boards are closed by one arc each, to the right and to the left. All the arcs
  // share the same centre point.
  const Element rim = plan.Arc(lower.back(), upper.back(), centre);
  plan.Arc(upper.front(), lower.front(), centre);
  // The middle joint runs through the centre, so a distance of 80 takes the right one from x = 75
  // to x = 80. Its ends have to slide along the rim instead of making the disc larger.
  ASSERT_TRUE(plan.Type(plan.Drive(CstDistance, joints[1], joints[2]), 80));
  EXPECT_NEAR(plan.Read(rim, 2), Radius, Near);
  EXPECT_NEAR(plan.At(centre).DistanceTo({0, 0}), 0, Near);
  ASSERT_TRUE(plan.Type(plan.Drive(CstRadius, rim), 160));
  // The board keeps its 80 while the disc grows, so the lower end of the joint comes to about (80,
  // -138.56).
  EXPECT_NEAR(plan.At(joints[2]).DistanceTo({80, -std::sqrt(160 * 160 - 80 * 80)}), 0, Near);
}

}  // namespace
