// Frames of folding tables, deckchairs and airers, whose bars turn about their pins.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "tests/sketch/plan_profile.h"

namespace {

// Frames are drawn, partly fixed and given driven sizes, then one size is changed and the outcome
// is compared with plain geometry. A size is first driven as drawn and only then changed, so the
// frame moves from one valid position to another. What is fixed decides what can be checked: where
// the frame could still turn as a whole, the checks use lengths within it, elsewhere places or
// directions.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// Its legs cross without a joint, so the outline has no inside that could turn out.
TEST(FoldingFrames, ATrestleWithCrossedLegsOpensAndFolds) {
  // A leg spans 400 across and 300 up, so it is 500 long.
  constexpr double Base = 400, Height = 300;
  enum { Floor, Leg, Top, OtherLeg };
  // The floor becomes 160, 360 or 480 wide, or the top 120, 270 or 360 high. All stay below the
  // 500 of a leg, beyond which the legs could not reach.
  for (const double share : {0.4, 0.9, 1.2}) {
    SCOPED_TRACE(share);
    const auto make = [] { return Profile({{0, 0}, {Base, 0}, {0, Height}, {Base, Height}}); };
    const auto expectLegs = [](const Profile& trestle) {
      for (const int leg : {Leg, OtherLeg}) EXPECT_NEAR(trestle.GetSpan(trestle.edges[leg]).Norm(), 500, Near);
    };
    const Profile wider = make(), higher = make();
    // Without std::cref the braced list would hold copies of both profiles.
    for (const Profile& trestle : {std::cref(wider), std::cref(higher)}) {
      trestle.Fix(trestle.corners[0]);
      for (const int leg : {Leg, OtherLeg}) trestle.Drive(CstLength, trestle.edges[leg]);
    }
    // The amount is the difference from the drawn size: -240 for a share of 0.4, which leaves 160.
    wider.Type(wider.Drive(CstLength, wider.edges[Floor]), (share - 1) * Base);
    expectLegs(wider);
    higher.Type(higher.Drive(CstDistance, higher.edges[Floor], higher.edges[Top]), (share - 1) * Height);
    expectLegs(higher);
  }
}

// Of all their lines only that along the wall is upright, and at 45 degrees all bars are square to each other.
TEST(FoldingFrames, LazyTongsOpenAlongTheirWall) {
  constexpr double Half = 100;  // of a bar, from its pin in the middle
  // Counts in half bars: getPin(50, 2, 0) is one bay along the lower row, at x = 200 * cos(50°),
  // about 128.6.
  const auto getPin = [](double degrees, int along, int upwards) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPoint2D(Half * along * std::cos(radians), Half * upwards * std::sin(radians));
  };
  for (const int bays : {1, 2, 3, 5}) {
    const PlanScene plan;
    std::vector<Element> lower, upper;
    for (int i = 0; i <= bays; ++i) {
      lower.push_back(plan.Point(getPin(50, 2 * i, 0)));
      upper.push_back(plan.Point(getPin(50, 2 * i, 2)));
    }
    plan.Fix(lower[0]);
    const Element wall = plan.Join(lower[0], upper[0]);
    for (int i = 0; i < bays; ++i) {
      const Element middle = plan.Point(getPin(50, 2 * i + 1, 1));
      // A bar is drawn as two halves of 100 that meet at the middle pin. No size here keeps the
      // halves in line, so the places expected below test that too.
      for (const Element& end : {lower[i], upper[i], lower[i + 1], upper[i + 1]})
        plan.Drive(CstLength, plan.Join(end, middle));
    }
    const QORICst_var height = plan.Drive(CstLength, wall);
    // The same plan goes through all the angles, so each starts from the position the last one
    // left.
    for (const double degrees : {45, 40, 60, 20, 75}) {
      SCOPED_TRACE(testing::Message() << bays << " bays at " << degrees << " degrees");
      height->SetValue(getPin(degrees, 0, 2).y);
      // A bay hangs on the pins of the one before, so a slip in an early bay carries on to these
      // last two.
      EXPECT_NEAR(plan.At(lower[bays]).DistanceTo(getPin(degrees, 2 * bays, 0)), 0, 1e-6);
      EXPECT_NEAR(plan.At(upper[bays]).DistanceTo(getPin(degrees, 2 * bays, 2)), 0, 1e-6);
    }
  }
}

// Of flat steel, with round ends and a pin in each.
struct Bar {
  // pivot has to be declared before start, because members are initialised in this order and start
  // is drawn about pivot.
  Element pivot, start, end, side;
  Bar(const PlanScene& plan, const QORMathPoint2D& from, const QORMathPoint2D& to)
      : pivot(plan.Point(from)), start(plan.Hole(pivot, 4)), end(plan.Hole(plan.Point(to), 4)) {
    // The sides lie 12 to either side of the line between the pins, which makes the bar 24 wide.
    const QORMathVector2D aside = 12 * Turned(Unit(to - from));
    const Element corners[] = {plan.Point(from - aside), plan.Point(to - aside), plan.Point(to + aside),
                               plan.Point(from + aside)};
    side = plan.Join(corners[0], corners[1]);
    // The point at this end was made inside the call that drew the hole, so the arc gets it back
    // from there and shares it. At the other end pivot serves both.
    plan.Arc(corners[1], corners[2], QORFields(end).GetObject("Center"));
    plan.Join(corners[2], corners[3]);
    plan.Arc(corners[3], corners[0], pivot);
  }
};

// Ground and pivot are fixed, so 8 degrees more must carry the end and the middle pin along
// circles about the pivot: at a slope of 50 the end goes from 300 at 50 degrees to 300 at 58.
TEST(FoldingFrames, ABarTurnsWithThePinInItsMiddle) {
  // The pin is off the middle, 120 from one end and 180 from the other, so mixing up the ends
  // would show.
  constexpr double Length = 300, Pin = 120;
  for (const double slope : {0, 50, 90})
    for (const bool isChained : {false, true}) {
      SCOPED_TRACE(testing::Message() << slope << " degrees" << (isChained ? ", from pin to pin" : ""));
      const PlanScene plan;
      const auto at = [](double along, double degrees) {
        return QORMathPoint2D(along, 0).Rotated({}, degrees * QORDegreeToRadian);
      };
      // At -10 degrees it makes 10 degrees with a level bar, so the two are not parallel at any of
      // the slopes.
      const Element ground = plan.Line(at(200, -10), at(500, -10));
      const Bar bar(plan, at(0, slope), at(Length, slope));
      const Element pin = plan.Hole(plan.Point(at(Pin, slope)), 4);
      for (const Element& fixed : {ground, bar.pivot}) plan.Fix(fixed);
      plan.Drive(CstDistance, bar.start, pin);
      plan.Drive(CstDistance, isChained ? pin : bar.start, bar.end);
      const QORICst_var angle = plan.Drive(CstAngle, ground, bar.side);
      const double typed = plan.Get(angle) + 8;
      angle->SetValue(typed);
      EXPECT_NEAR(plan.Get(angle), typed, Near);
      EXPECT_NEAR(plan.At(bar.end).DistanceTo(at(Length, slope + 8)), 0, Near);
      EXPECT_NEAR(plan.At(pin).DistanceTo(at(Pin, slope + 8)), 0, Near);
    }
}

TEST(FoldingFrames, CrossedLegsStayOnTheirPin) {
  constexpr double Leg = 300;
  enum { ByAngle, ByFeet, ByTop };
  for (const double share : {0.5, 0.6})
    for (const int typed : {ByAngle, ByFeet, ByTop}) {
      SCOPED_TRACE(testing::Message() << "pin at " << share << ", typed value " << typed);
      const PlanScene plan;
      const QORMathVector2D half(Leg / 2 * 0.8, Leg / 2 * 0.6);  // of a leg
      const QORMathPoint2D pinned = QORMathPoint2D() + 2 * share * half;
      // Mirrors about the upright through the pin, which puts the pin at the same share of both
      // legs. At 0.6 the pin is at (144, 108), the second foot at (288, 0) and its top at (48,
      // 180).
      const auto mirrored = [&](const QORMathPoint2D& place) {
        return QORMathPoint2D(2 * pinned.x - place.x, place.y);
      };
      const QORMathPoint2D foot, top = foot + 2 * half;
      const Bar first(plan, foot, top), second(plan, mirrored(foot), mirrored(top));
      const Element pin = plan.Hole(plan.Point(pinned), 4);
      // Only one foot is fixed, so the frame may turn about it. The checks below hold in any
      // direction.
      plan.Fix(first.pivot);
      for (const Bar& leg : {first, second}) {
        plan.Drive(CstDistance, leg.start, leg.end);
        plan.Drive(CstDistance, leg.start, pin);
      }
      // For a share of 0.6 the feet are drawn 288 apart and the tops 192, so 9 more gives 297 or
      // 201.
      const QORICst_var size = typed == ByAngle  ? plan.Drive(CstAngle, first.side, second.side)
                               : typed == ByFeet ? plan.Drive(CstDistance, first.start, second.start)
                                                 : plan.Drive(CstDistance, first.end, second.end);
      const double value = plan.Get(size) + 9;
      size->SetValue(value);
      EXPECT_NEAR(plan.Get(size), value, Near);
      for (const Bar& leg : {first, second}) {
        const QORMathVector2D span = plan.At(leg.end) - plan.At(leg.start);
        EXPECT_NEAR(span.Norm(), Leg, Near);
        EXPECT_NEAR(plan.At(pin).DistanceTo(plan.At(leg.start) + share * span), 0, Near);
      }
    }
}

// Drawn as a rectangle, with its length and width, and its pins measured from each other. One that was upright or level
// became a wedge.
TEST(FoldingFrames, AWoodenLegTurnsAsItIs) {
  const std::vector<QORMathPoint2D> corners = {{0, 0}, {600, 0}, {600, 40}, {0, 40}},
                                    pins = {{50, 20}, {300, 20}, {550, 20}};
  for (const double slope : {0, 35, 90}) {
    SCOPED_TRACE(slope);
    // Takes the places by value, so corners and pins stay unturned for the comparison at the end.
    const auto getPlaces = [slope](std::vector<QORMathPoint2D> places) {
      for (QORMathPoint2D& place : places) place = place.Rotated({}, slope * QORDegreeToRadian);
      return places;
    };
    const Profile leg(getPlaces(corners));
    const Element ground = leg.Line({-300, -100}, {300, -120});
    leg.Fix(ground);
    for (const int given : {0, 1}) leg.Drive(CstLength, leg.edges[given]);
    std::vector<Element> points = leg.corners;
    // From this short edge the distances run 50, 250 and 250, each pin from the one before.
    Element last = leg.edges[3];  // what the next pin is measured from
    for (const QORMathPoint2D& pin : getPlaces(pins)) {
      points.push_back(leg.Hole(leg.Point(pin), 5));
      leg.Drive(CstDistance, last, points.back());
      last = points.back();
    }
    // Only the first pin gets a distance, 20, from the long edge; the others have to follow it.
    leg.Drive(CstDistance, leg.edges[0], points[corners.size()]);
    leg.Type(leg.Drive(CstAngle, ground, leg.edges[0]), 7);
    std::vector<QORMathPoint2D> drawn = corners;
    drawn.insert(drawn.end(), pins.begin(), pins.end());
    // The leg itself is not fixed, so all 21 distances between its 7 points are compared instead
    // of places. This needs drawn in the order of points: corners, then pins.
    for (std::size_t i = 0; i < drawn.size(); ++i)
      for (std::size_t k = 0; k < i; ++k)
        EXPECT_NEAR(leg.At(points[i]).DistanceTo(leg.At(points[k])), drawn[i].DistanceTo(drawn[k]), Near) << i << k;
  }
}

// As slender as a leg, but one of its faces gets a batter, also where the ground ends at the other one.
TEST(FoldingFrames, AWallOnTheGroundDoesNotLean) {
  for (const double end : {300, 0}) {
    SCOPED_TRACE(end);
    const Profile wall({{0, 0}, {40, 0}, {40, 300}, {0, 300}});
    const Element ground = wall.Line({-300, 0}, {end, 0});
    wall.Fix(ground);
    wall.Type(wall.Drive(CstAngle, ground, wall.edges[1]), 5);
    // Both feet stay on the ground and the face at x = 0 stays upright, so only the face at x = 40
    // takes up the 5 degrees.
    for (const int foot : {0, 1}) EXPECT_NEAR(wall.At(wall.corners[foot]).y, 0, Near);
    EXPECT_NEAR(wall.GetSpan(wall.edges[3]).x, 0, Near);
  }
}

}  // namespace
