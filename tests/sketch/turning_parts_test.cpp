// Cranks, levers, legs, lids and walls that a value turns: as they are, about their hinge.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "tests/sketch/plan_profile.h"
#include "tests/sketch/typed_plan.h"

namespace {

// Parametric sketches of hinged parts are drawn here, given driving dimensions, and retyped to new
// values, and the resulting geometry is then checked against positions or shapes calculated apart
// from the plan. A test draws its elements first, fixes some of them if any, adds dimensions with
// Drive, and then changes one of these with Type. Values typed in a loop act on the same plan, so
// each starts from the result of the one before, and the order of the lists matters. Join links
// points that are already drawn, so that joined lines share them, while Line takes bare
// coordinates. The tolerance below serves most comparisons, and some allow 1e-6 instead.
constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// The pivots are about 100.5 apart, so the shortest and the longest link add up to 25 + 100.5 =
// 125.5, less than 90 + 70 = 160. The crank can therefore make a full turn, and the pin stays
// between 75.5 and 125.5 from the other pivot, where a knee can be found for any angle.
TEST(TurningParts, ACrankLeadsItsRockerAllTheWayRound) {
  const Plan plan;
  constexpr double Crank = 25, Coupler = 90, Rocker = 70;
  const QORMathPoint2D pivot(0, 0), otherPivot(100, 10);
  const auto getPin = [](double degrees) { return QORMathPoint2D(Crank, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const Element start = plan.Point(pivot), end = plan.Point(otherPivot), pin = plan.Point(getPin(40)),
                knee = plan.Point(Meet(getPin(40), Coupler, otherPivot, Rocker)), ground = plan.Line(pivot, {50, 0}),
                crank = plan.Join(start, pin), coupler = plan.Join(pin, knee), rocker = plan.Join(end, knee);
  // A plate on the coupler, without sizes of its own.
  const Element corner = plan.Point(plan.At(knee) + QORMathVector2D(0, 30));
  plan.Join(pin, corner);
  plan.Join(knee, corner);
  // Taken before a value is typed, because no dimension holds the plate: this length is the only
  // record of its drawn form.
  const double reach = plan.At(corner).DistanceTo(plan.At(pin));
  for (const Element& fixed : {start, end, ground}) plan.Fix(fixed);
  for (const Element& bar : {crank, coupler, rocker}) plan.Drive(CstLength, bar);
  const QORICst_var angle = plan.Drive(CstAngle, ground, crank);
  // Values beyond 180, such as 200 and 350, must put the pin in exactly those directions, so the
  // sector is set before the first of them is typed.
  QORIDimCst_var(angle)->SetAngleSector(DrwDimSector0);
  // The list takes large steps, passes zero both ways (350 to 10, 0 to 300) and stops at 0 itself,
  // where the crank lies along the ground line and its side can't be told from the drawing.
  for (const double degrees : {90, 200, 350, 10, 170, 0, 300, 45}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    EXPECT_NEAR(plan.At(pin).DistanceTo(getPin(degrees)), 0, Near);
    // Two circles about the pin and the other pivot can cross twice. Comparing the place of the
    // knee, not just its distances, also catches a linkage that has folded over to the other
    // crossing.
    EXPECT_NEAR(plan.At(knee).DistanceTo(Meet(getPin(degrees), Coupler, otherPivot, Rocker)), 0, Near);
    EXPECT_NEAR(plan.At(corner).DistanceTo(plan.At(pin)), reach, Near);
  }
}

// Nobody has dimensioned the plate, which slants as its coupler does.
TEST(TurningParts, ACouplerCarriesItsPlateAsItIs) {
  const Plan plan;
  // The crank is 28.3 long, the coupler 89.4, the rocker 60 and the ground 100. As 28.3 + 100 is
  // less than 89.4 + 60, none of the typed angles is out of reach.
  const Element pivots[] = {plan.Point({0, 0}), plan.Point({100, 0})}, pin = plan.Point({20, 20}),
                knee = plan.Point({100, 60}), ground = plan.Join(pivots[0], pivots[1]),
                crank = plan.Join(pivots[0], pin);
  for (const Element& bar : {crank, plan.Join(pin, knee), plan.Join(knee, pivots[1])}) plan.Drive(CstLength, bar);
  // The offset is in proportion to the coupler and square to it, so the plate is 0.4 * 89.4, about
  // 35.8, deep.
  const QORMathVector2D aside = 0.4 * Turned(plan.At(knee) - plan.At(pin));
  // The outline begins at the pin and ends at the knee, the very elements that the coupler joins.
  // The coupler is its fourth side, so only three more lines are drawn.
  const Element corners[] = {pin, plan.Point(plan.At(pin) + aside), plan.Point(plan.At(knee) + aside), knee};
  for (const int i : {0, 1, 2}) plan.Join(corners[i], corners[i + 1]);
  for (const Element& pivot : pivots) plan.Fix(pivot);
  const QORICst_var angle = plan.Drive(CstAngle, ground, crank);
  for (const double degrees : {70, 110, 60}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    // Worked out again from where the pin and the knee are now, so the check is about the plate
    // relative to its coupler, wherever that has gone.
    const QORMathVector2D expected = 0.4 * Turned(plan.At(knee) - plan.At(pin));
    EXPECT_LT((plan.At(corners[1]) - plan.At(pin) - expected).Norm(), Near);
    EXPECT_LT((plan.At(corners[2]) - plan.At(knee) - expected).Norm(), Near);
  }
}

// By the angle of one of their sides, or of their centre line. Nobody has given their length, and where a value makes a
// slot level it is a slot still.
TEST(TurningParts, SlotsAndLeversTurnAsTheyAre) {
  constexpr double Small = 5, Length = 50;
  // Equal radii make a slot with parallel sides, and a hub of 9 against 5 makes a tapering lever.
  for (const double hub : {Small, 9.0})
    for (const bool isByCentreLine : {false, true}) {
      const Plan plan;
      const QORMathVector2D along(0.8, 0.6), left(-0.6, 0.8);
      const QORMathPoint2D centre(10, 20), far = centre + Length * along;
      // Sine and cosine of the angle by which a side departs from the centre line. For a hub of 9
      // the sine is (9 - 5) / 50 = 0.08, which is about 4.6 degrees. For a slot it is 0 and the
      // cosine 1.
      const double sine = (hub - Small) / Length, cosine = std::sqrt(1 - sine * sine);
      // Directions from either centre to where the sides touch its circle. Both circles use the
      // same direction, which makes the side square to both radii and so tangent at both ends:
      // Length * sine equals hub - Small.
      const QORMathVector2D below = sine * along - cosine * left, above = sine * along + cosine * left;
      const Element corners[] = {plan.Point(centre + hub * below), plan.Point(far + Small * below),
                                 plan.Point(far + Small * above), plan.Point(centre + hub * above)},
                    ends[] = {plan.Point(centre), plan.Point(far)}, edge = plan.Line({0, -50}, {100, -50}),
                    side = plan.Join(corners[0], corners[1]), narrow = plan.Arc(corners[1], corners[2], ends[1]),
                    wide = plan.Arc(corners[3], corners[0], ends[0]);
      plan.Join(corners[2], corners[3]);
      plan.Fix(edge);
      // The centre line is drawn only in the variant that measures it. In the other one the
      // outline alone has to show that the part turns as a whole.
      const QORICst_var angle = plan.Drive(CstAngle, edge, isByCentreLine ? plan.Join(ends[0], ends[1]) : side),
                        radius = plan.Drive(CstRadius, wide);
      for (const double degrees : {60.0, 120.0, 45.0, 0.0}) {
        SCOPED_TRACE(testing::Message() << hub << ", " << isByCentreLine << ", " << degrees);
        EXPECT_TRUE(plan.Type(angle, degrees));
        EXPECT_NEAR(plan.At(wide).DistanceTo(centre), 0, Near);
        // On a lever, the same typed angle gives another direction of the centre line depending on
        // which line is measured. The distance between the centres holds for both, so that is
        // checked instead of a place.
        EXPECT_NEAR(plan.At(narrow).DistanceTo(centre), Length, Near);
        // Parameter 2 of an arc is compared with its radius. No dimension drives the narrow end,
        // so only the way the part is turned keeps it at 5.
        EXPECT_NEAR(plan.Read(narrow, 2), Small, Near);
      }
      // The last angle was 0, so the part is level or nearly so when its radius changes.
      EXPECT_TRUE(plan.Type(radius, hub + 1));
      // A slot keeps both ends equal, so 5 becoming 6 at the hub makes the other end 6 as well. On
      // a lever the hub goes from 9 to 10 and the small end stays at 5.
      EXPECT_NEAR(plan.Read(narrow, 2), hub == Small ? Small + 1 : Small, Near);
    }
}

// Whichever end is drawn first or has a hole, and whichever line is picked first. What hangs on its tip goes along.
TEST(TurningParts, ALinkTurnsAboutTheEndWhereItMeetsTheOtherLine) {
  constexpr double Length = 45;
  const auto getTip = [](double degrees) { return QORMathPoint2D(Length, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const QORMathVector2D coupler(60, 20);
  // Six independent choices, one for each bit, give 2^6 = 64 variants. Variant 37, for example, is
  // 100101 in binary: the link is reversed, there is a coupler, and the tip has a hole.
  for (int variant = 0; variant < 64; ++variant) {
    const auto has = [variant](int bit) { return (variant >> bit & 1) != 0; };
    const bool isReversed = has(0), isPickedFirst = has(1), hasCoupler = has(2);
    SCOPED_TRACE(testing::Message() << "variant " << variant);
    const Plan plan;
    // The edge starts at the place of the pivot but is drawn from coordinates, not joined to the
    // point. The end is drawn in all variants, although only some of them join it to the tip.
    const Element pivot = plan.Point({0, 0}), tip = plan.Point(getTip(60)), end = plan.Point(getTip(60) + coupler),
                  edge = plan.Line({0, 0}, {100, 0}), link = isReversed ? plan.Join(tip, pivot) : plan.Join(pivot, tip);
    if (hasCoupler) plan.Join(tip, end);
    if (has(3)) plan.Fix(pivot);
    if (has(4)) plan.Hole(pivot, 5);
    if (has(5)) plan.Hole(tip, 5);
    const QORICst_var angle = isPickedFirst ? plan.Drive(CstAngle, link, edge) : plan.Drive(CstAngle, edge, link);
    for (const double degrees : {70.0, 90.0, 150.0, 20.0, 60.0}) {
      // A reversed link runs from the tip to the pivot, so its direction is the opposite one and
      // the dimension reads the supplement: to bring the tip to 70 degrees, 110 is typed.
      ASSERT_TRUE(plan.Type(angle, isReversed ? 180 - degrees : degrees)) << degrees;
      EXPECT_NEAR(plan.At(pivot).DistanceTo({0, 0}), 0, Near);
      EXPECT_NEAR(plan.At(tip).DistanceTo(getTip(degrees)), 0, Near);
      // The coupler is shifted along with the tip and not turned, so its end keeps the same offset
      // of (60, 20). Without a coupler the end stays where it was drawn, beside the tip at 60
      // degrees.
      EXPECT_NEAR(plan.At(end).DistanceTo(getTip(hasCoupler ? degrees : 60) + coupler), 0, Near);
    }
  }
}

// On a focus scale or a dial they are joined to nothing: only the ring on which they stand tells its centre, or the
// line that they are measured from. What is measured from the first one goes along.
TEST(TurningParts, MarksTurnAboutTheCentreOfTheirScale) {
  constexpr double ring = 34, next = 14;
  const QORMathPoint2D centre(120, 80);
  const auto at = [&](double degrees, double radius) {
    return (centre + QORMathVector2D(radius, 0)).Rotated(centre, degrees * QORDegreeToRadian);
  };
  // The radii are signed and lie on the 90 degree direction. The centre line from 50 to -50 passes
  // through the centre to the opposite side, the mark runs inwards from 38 to 34, and the hand
  // starts at the centre itself.
  const struct {
    const char* from;
    double start, end;
  } indexes[] = {{"a mark", 38, ring}, {"a hand", 0, 20}, {"a centre line", 50, -50}};
  for (const auto& [from, start, end] : indexes)
    for (const double otherEnd : {30, 38})
      for (const bool isPickedFirst : {false, true}) {
        SCOPED_TRACE(testing::Message() << from << ", up to " << otherEnd << (isPickedFirst ? ", picked first" : ""));
        const Plan plan;
        // Starts on the ring, and runs inwards up to 30 or outwards up to 38. In both cases the
        // line points at the centre without reaching it.
        const auto draw = [&](double degrees) { return plan.Line(at(degrees, ring), at(degrees, otherEnd)); };
        // The marks stand at 101 and 115 degrees, which is 11 and 25 from the reference line. The
        // last typed value of 11 brings them back to where they were drawn.
        const Element index = plan.Line(at(90, start), at(90, end)), marks[] = {draw(101), draw(101 + next)};
        plan.Fix(index);
        const QORICst_var angle =
            isPickedFirst ? plan.Drive(CstAngle, marks[0], index) : plan.Drive(CstAngle, index, marks[0]);
        // This dimension isn't typed into. It holds the 14 degrees between the marks, and so takes
        // the second one along.
        plan.Drive(CstAngle, marks[0], marks[1]);
        // Lines that run opposite ways read as the supplement, 169 instead of 11. This is read
        // once, before anything is typed, since later on a mark at 110 degrees would exceed 90 as
        // well and be mistaken for a reversed one.
        const bool countsFromOpposite = plan.Get(angle) > 90;
        for (const double degrees : {13, 47, 110, 90, 11}) {
          ASSERT_TRUE(plan.Type(angle, countsFromOpposite ? 180 - degrees : degrees)) << degrees;
          for (const int i : {0, 1}) {
            // The second mark must follow at its own angle. For a typed 13 the marks belong at 103
            // and 117 degrees.
            const double now = 90 + degrees + i * next;
            EXPECT_NEAR(plan.At(marks[i]).DistanceTo(at(now, ring)), 0, Near) << degrees;
            EXPECT_NEAR((plan.At(marks[i]) + plan.GetSpan(marks[i])).DistanceTo(at(now, otherEnd)), 0, Near) << degrees;
          }
        }
      }
}

// Its floor leads to the axle, where nothing is drawn, and the front is joined to it. The next bucket is measured from
// this one.
TEST(TurningParts, ABucketTurnsAboutTheAxleOfItsWheel) {
  constexpr double pitch = 30;
  const QORMathPoint2D axle(500, 300);
  const auto at = [&](double degrees, double radius) {
    return (axle + QORMathVector2D(radius, 0)).Rotated(axle, degrees * QORDegreeToRadian);
  };
  const auto getPlaces = [&](double degrees) {
    // The floor lies on a ray from the axle, between radii 2000 and 2200, so its extension runs
    // through the axle. The front corner is 12 degrees further on at radius 2400 and shows whether
    // the bucket turned as a whole.
    return std::array{at(degrees, 2000), at(degrees, 2200), at(degrees + 12, 2400)};
  };
  const Plan plan;
  std::vector<Element> corners, floors;
  // The buckets stand at 5, 35 and 65 degrees. Bucket i owns the corners from 3 * i on, in the
  // order of getPlaces, and the checks below rely on that.
  for (int i = 0; i < 3; ++i) {
    for (const QORMathPoint2D& place : getPlaces(5 + i * pitch)) corners.push_back(plan.Point(place));
    floors.push_back(plan.Join(corners[3 * i], corners[3 * i + 1]));
    plan.Join(corners[3 * i + 1], corners[3 * i + 2]);
  }
  const QORICst_var angle = plan.Drive(CstAngle, floors[0], floors[1]);
  plan.Drive(CstAngle, floors[1], floors[2]);
  for (const double typed : {28, 33}) {
    ASSERT_TRUE(plan.Type(angle, typed));
    for (int i = 0; i < 3; ++i) {
      // The first bucket rests and the later ones share the same change, as their own pitch stays
      // 30. Typing 28 puts the floors at 5, 33 and 63 degrees.
      const std::array<QORMathPoint2D, 3> places = getPlaces(5 + (i > 0 ? typed + (i - 1) * pitch : 0));
      for (int k = 0; k < 3; ++k)
        EXPECT_NEAR(plan.At(corners[3 * i + k]).DistanceTo(places[k]), 0, Near) << typed << ", " << i << ", " << k;
    }
  }
}

// Those of a trestle are as long as each other, and joined to nothing: only their upper ends show where the hinge is.
TEST(TurningParts, ALegTurnsAboutItsUpperEnd) {
  const Plan plan;
  // The lines of the two legs, extended, cross at (0, 72) and not at the hinge. A turn about that
  // crossing would carry the upper end away from (30, 0).
  const QORMathPoint2D hinge(30, 0);
  const Element left = plan.Line({-30, 0}, {-130, -240}), right = plan.Line(hinge, {130, -240});
  plan.Fix(left);
  const QORICst_var angle = plan.Drive(CstAngle, left, right);
  for (const double degrees : {60, 30, 90}) {
    ASSERT_TRUE(plan.Type(angle, degrees));
    EXPECT_NEAR(plan.At(right).DistanceTo(hinge), 0, Near);
    // The leg spans 100 across and 240 down, which makes 260. No dimension holds that length, so
    // it has to survive the turn by itself.
    EXPECT_NEAR(plan.GetSpan(right).Norm(), 260, Near);
  }
}

// At 0 and 180 degrees the link lies along the line of the edge, and the geometry no longer tells
// on which side it was drawn. Going back to the first value must still bring it to that side, so
// both sides are tried.
TEST(TurningParts, AnAngleComesBackFromZeroOnItsSide) {
  for (const int side : {1, -1}) {
    const Plan plan;
    const QORMathPoint2D tip(30, 40 * side);
    const Element edge = plan.Line({0, 0}, {100, 0}), link = plan.Line({0, 0}, tip);
    const QORICst_var angle = plan.Drive(CstAngle, edge, link);
    // The value is read from the plan, about 53.1 degrees for a tip at (30, 40) or its mirror
    // image, so that retyping it asks for exactly the drawn position.
    const double drawn = plan.Get(angle);
    for (const double straight : {0.0, 180.0}) {
      ASSERT_TRUE(plan.Type(angle, straight));
      ASSERT_TRUE(plan.Type(angle, drawn));
      // Parameters 2 and 3 of the link are compared with the coordinates of its tip, whose sign in
      // y gives the side away.
      EXPECT_NEAR(plan.Read(link, 2), tip.x, Near);
      EXPECT_NEAR(plan.Read(link, 3), tip.y, Near);
    }
  }
}

// They touch rings about it. The first one rests, whatever is fixed.
TEST(TurningParts, ALineTurnsAboutTheHoleThatItIsMeasuredFrom) {
  // Gives a point on a line that passes the origin at a distance of 10. Turning it by any angle
  // keeps that distance, as the dimensions from the hole require.
  const auto at = [](double degrees, double along) {
    return QORMathPoint2D(along, 10).Rotated({}, degrees * QORDegreeToRadian);
  };
  for (const bool isFixed : {false, true}) {
    const Plan plan;
    const Element hole = plan.Circle({0, 0}, 5), first = plan.Line(at(20, 50), at(20, 80)),
                  second = plan.Line(at(100, 50), at(100, 80));
    if (isFixed) plan.Fix(hole);
    plan.Drive(CstDistance, hole, first);
    plan.Drive(CstDistance, hole, second);
    const QORICst_var angle = plan.Drive(CstAngle, first, second);
    for (const double degrees : {100.0, 30.0, 160.0, 80.0}) {
      SCOPED_TRACE(testing::Message() << isFixed << ", " << degrees);
      ASSERT_TRUE(plan.Type(angle, degrees));
      EXPECT_NEAR(plan.At(hole).DistanceTo({0, 0}), 0, Near);
      EXPECT_NEAR(plan.At(first).DistanceTo(at(20, 50)), 0, Near);
      // The whole change falls to the second line: 100 typed puts it at 120 degrees, while the
      // first stays at 20. The last value, 80, is the drawn one.
      EXPECT_NEAR(plan.At(second).DistanceTo(at(20 + degrees, 50)), 0, Near);
    }
  }
}

// By a new angle to another edge. The old one gives the old outline.
TEST(TurningParts, AnEdgeTurnsThereAndBack) {
  const std::vector<QORMathPoint2D> plate = {{0, 0}, {100, 0}, {100, 70}, {0, 70}},
                                    slanting = {{0, 0}, {100, 0}, {80, 60}, {0, 60}},
                                    chamfered = {{0, 0}, {100, 0}, {100, 60}, {90, 70}, {0, 70}};
  constexpr int None = -1;
  const struct {
    // Refers to one of the outlines above and doesn't copy it, so these must outlive the rows.
    const std::vector<QORMathPoint2D>& corners;
    double radians;  // by which it is turned as a whole
    // The first two are indexes of edges, where edge i runs from corner i to the next and the last
    // one closes the outline. The third is the index of a corner, or None if nothing is fixed.
    int first, second, fixedCorner;
  } rows[] = {{plate, 0, 2, 1, 1},       {plate, 0, 3, 2, 2},          {slanting, 0, 1, 2, 1},
              {slanting, 0, 3, 0, None}, {chamfered, 0.3, 0, 1, None}, {chamfered, 0, 4, 3, None}};
  for (const auto& [corners, radians, first, second, fixedCorner] : rows)
    for (const double more : {-8, 5, 14}) {
      SCOPED_TRACE(testing::Message() << corners.size() << " corners, edge " << second << ", by " << more);
      const Plan plan;
      std::vector<Element> points, edges;
      for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner.Rotated({}, radians)));
      for (std::size_t i = 0; i < points.size(); ++i)
        edges.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
      if (fixedCorner != None) plan.Fix(points[fixedCorner]);
      const QORICst_var angle = plan.Drive(CstAngle, edges[first], edges[second]);
      // What a dimension reads depends on the directions of its two edges, so the starting value
      // is taken from the plan and the change is added to that.
      const double drawn = plan.Get(angle);
      ASSERT_TRUE(plan.Type(angle, drawn + more));
      // Only the way back is compared with corners. The outline in between merely has to be
      // accepted, as more than one form may fit the changed angle.
      ASSERT_TRUE(plan.Type(angle, drawn));
      for (std::size_t i = 0; i < points.size(); ++i)
        EXPECT_NEAR(plan.At(points[i]).DistanceTo(corners[i].Rotated({}, radians)), 0, Near) << i;
    }
}

// Whichever of them was picked first, and whether or not they share the corner where they are hinged. A window in the
// upper one goes along.
TEST(TurningParts, TheBoardsOfABellowsOpenAsTheyAre) {
  constexpr double Length = 300, Thick = 20;
  const std::vector<QORMathPoint2D> board = {{0, 0}, {Length, 0}, {Length, -Thick}, {0, -Thick}},
                                    lid = {{0, 0}, {Length, 0}, {Length, Thick / 2}, {280, Thick}, {0, Thick}},
                                    window = {{40, 5}, {80, 5}, {80, 12}, {40, 12}};
  for (const double lean : {0.0, 25.0})
    for (const int variant : {0, 1, 2, 3}) {
      // Variants 1 and 3 pick the upper board first, and 2 and 3 share the hinge corner. In 0 and
      // 1 the two corners merely lie at the same place.
      const bool isPickedFirst = variant % 2 == 1, isHinged = variant > 1;
      const Plan plan;
      std::vector<Element> points;
      const auto draw = [&](const std::vector<QORMathPoint2D>& corners, double degrees) {
        const std::size_t first = points.size();
        for (const QORMathPoint2D& corner : corners) {
          // Only an outline drawn after the first one can take over the hinge, which is why the
          // lower board has to be drawn first with the origin as its first corner. The window has
          // no corner there.
          const bool isHinge = isHinged && first > 0 && corner == QORMathPoint2D();
          // The shared point is entered a second time at the place of the lid's own corner. Thus
          // the list keeps one entry per corner, and the counter in the check below stays in step.
          points.push_back(isHinge ? points[0] : plan.Point(corner.Rotated({}, (lean + degrees) * QORDegreeToRadian)));
        }
        std::vector<Element> edges;
        for (std::size_t i = first; i < points.size(); ++i)
          edges.push_back(plan.Join(points[i], points[i + 1 < points.size() ? i + 1 : first]));
        return edges;
      };
      const std::vector<Element> lower = draw(board, 0), upper = draw(lid, 10), opening = draw(window, 10);
      plan.Fix(lower[0]);
      // This and the next dimension tie the window to the lid at 5 above its lower edge and 40
      // from the end at the hinge. They say where it is relative to the lid, and not how it should
      // turn.
      plan.Drive(CstDistance, upper[0], opening[0]);
      plan.Drive(CstDistance, upper[4], opening[3]);
      const QORICst_var angle =
          isPickedFirst ? plan.Drive(CstAngle, upper[0], lower[0]) : plan.Drive(CstAngle, lower[0], upper[0]);
      for (const double degrees : {25.0, 3.0, 60.0, 10.0}) {
        SCOPED_TRACE(testing::Message() << lean << ", variant " << variant << ", " << degrees);
        ASSERT_TRUE(plan.Type(angle, degrees));
        // Counts on through all three outlines, which have to be listed in the order in which they
        // were drawn.
        std::size_t i = 0;
        for (const auto& [corners, turned] : {std::pair(board, 0.0), {lid, degrees}, {window, degrees}})
          for (const QORMathPoint2D& corner : corners)
            EXPECT_NEAR(plan.At(points[i++]).DistanceTo(corner.Rotated({}, (lean + turned) * QORDegreeToRadian)), 0,
                        Near);
      }
    }
}

// A rod hangs on its corner, down to a slide.
TEST(TurningParts, AKeyTurnsOnItsBoreAsItIs) {
  constexpr double Rod = 60, Wall = 180;
  const Plan plan;
  const std::vector<QORMathPoint2D> corners = {{-50, -6}, {170, -6}, {170, 6}, {-50, 6}};
  // The slide is on the wall, one rod length below the tip. With the tip at (170, -6) the offset
  // across is 10, so it is sqrt(3600 - 100) = 59.2 lower. The square root needs a tip within 60 of
  // the wall, which holds for all angles used here.
  const auto getSlide = [&](const QORMathPoint2D& tip) {
    return QORMathPoint2D(Wall, tip.y - std::sqrt(Rod * Rod - (Wall - tip.x) * (Wall - tip.x)));
  };
  const auto turn = [](const QORMathPoint2D& corner, double degrees) {
    return corner.Rotated({}, degrees * QORDegreeToRadian);
  };
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(turn(corner, 8)));
  for (std::size_t i = 0; i < points.size(); ++i)
    edges.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
  const Element pivot = plan.Point({0, 0}), bore = plan.Hole(pivot, 3),
                slide = plan.Point(getSlide(plan.At(points[1]))), level = plan.Line({-100, -100}, {300, -100}),
                wall = plan.Line({Wall, -200}, {Wall, 200});
  for (const Element& fixed : {pivot, level, wall}) plan.Fix(fixed);
  plan.Drive(CstLength, plan.Join(points[1], slide));
  // The slide is drawn on the wall, so this distance is zero and keeps it there while the rod
  // moves it up or down.
  plan.Drive(CstDistance, wall, slide);
  // With the next one this places the key about its bore, 6 from the centre to the lower side and
  // 50 to the short end. Both distances remain true while the key turns about that centre.
  plan.Drive(CstDistance, edges[0], bore);
  plan.Drive(CstDistance, edges[3], bore);
  const QORICst_var angle = plan.Drive(CstAngle, level, edges[0]);
  for (const double degrees : {3.0, 14.0, 8.0}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    for (std::size_t i = 0; i < points.size(); ++i)
      EXPECT_NEAR(plan.At(points[i]).DistanceTo(turn(corners[i], degrees)), 0, Near) << i;
    EXPECT_NEAR(plan.At(slide).DistanceTo(getSlide(turn(corners[1], degrees))), 0, Near);
  }
}

// What only shares a corner with a closed outline may still belong to it.
TEST(TurningParts, RaftersStayStraightOverTheirWalls) {
  const Plan plan;
  // The eaves lie beyond the tops of the walls on the lines of the rafters: from the left wall the
  // ridge is at (45, 70) and the eaves at (-9, -14), which is -0.2 times as much. No dimension
  // says that the two pieces are in line.
  const Element foot = plan.Point({0, 0}), otherFoot = plan.Point({90, 0}), left = plan.Point({0, 60}),
                right = plan.Point({90, 60}), ridge = plan.Point({45, 130}), eaves = plan.Point({-9, 46}),
                otherEaves = plan.Point({99, 46});
  plan.Join(foot, otherFoot);
  plan.Join(otherFoot, right);
  // Only the beam between the tops of the walls is held, so the ridge is free to take the new
  // length.
  plan.Fix(plan.Join(right, left));
  plan.Join(left, foot);
  plan.Join(right, ridge);
  plan.Join(ridge, left);
  plan.Join(left, eaves);
  plan.Join(right, otherEaves);
  const QORICst_var length = plan.Drive(CstDistance, left, ridge);
  for (const double typed : {88.0, 80.0, 100.0}) {
    ASSERT_TRUE(plan.Type(length, typed));
    // The cross product vanishes while the ridge, the top of the wall and the eaves are in line:
    // as drawn, 45 * -14 - 70 * -9 = 0. This leaves open how far the eaves reach.
    for (const auto& [wall, end] : {std::pair(left, eaves), {right, otherEaves}})
      EXPECT_NEAR(Cross(plan.At(ridge) - plan.At(wall), plan.At(end) - plan.At(wall)), 0, Near) << typed;
  }
}

// Two rectangles share the corner with index 1 and nothing is fixed. Edge 3 is the left side of
// the upper one, shortened from 37 to 32.
TEST(TurningParts, AnotherLengthLeavesTheNextPanelAsItIs) {
  const Plan plan;
  const std::vector<QORMathPoint2D> places = {{0, 0}, {22, 0}, {22, 37}, {0, 37}, {22, -53}, {70, -53}, {70, 0}};
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(place));
  for (const auto& [start, end] :
       std::vector<std::pair<int, int>>{{0, 1}, {1, 2}, {2, 3}, {3, 0}, {1, 4}, {4, 5}, {5, 6}, {6, 1}})
    edges.push_back(plan.Join(points[start], points[end]));
  ASSERT_TRUE(plan.Type(plan.Drive(CstLength, edges[3]), 32));
  // Corners 2 and 3 are left out, as the upper end of the first panel is what has to give way. The
  // shared corner and the rest of the second panel must not move.
  for (const int i : {0, 1, 4, 5, 6}) EXPECT_NEAR(plan.At(points[i]).DistanceTo(places[i]), 0, Near) << i;
}

// The handle and the brace meet at a corner of the gate, so a new angle between them could turn
// either one. Nothing is fixed, and the gate has to stay because the brace is tied into its
// outline while the handle hangs on one corner.
TEST(TurningParts, AHandleTurnsAndNotTheGate) {
  const Plan plan;
  const auto lean = [](const QORMathPoint2D& place) { return place.Rotated({}, 17 * QORDegreeToRadian); };
  const std::vector<QORMathPoint2D> corners = {lean({0, 0}), lean({167, 0}), lean({167, 96}), lean({0, 96})};
  std::vector<Element> points;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
  std::vector<Element> edges;
  for (std::size_t i = 0; i < points.size(); ++i)
    edges.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
  const Element brace = plan.Join(points[0], points[2]), handle = plan.Join(points[2], plan.Point(lean({197, 101})));
  plan.Drive(CstLength, edges[3]);
  plan.Drive(CstAngle, edges[0], brace);
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, handle, brace), 33));
  for (std::size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(plan.At(points[i]).DistanceTo(corners[i]), 0, Near) << i;
}

// Its lid is held at the tip, so that the hinge and the lower board make room.
TEST(TurningParts, BothBoardsKeepTheirFormsWhereTheHingeMoves) {
  const auto lean = [](const QORMathPoint2D& place) { return place.Rotated({}, 29 * QORDegreeToRadian); };
  const std::vector<QORMathPoint2D> places = {{0, 0},         {82, 0},         {82, -25},    {0, -25},
                                              lean({190, 0}), lean({190, 20}), lean({0, 20})};
  const Plan plan;
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(place));
  // Both outlines start at point 0, their hinge. Edges 0 to 3 belong to the lower board and 4 to 7
  // to the lid, so the angle below is between the upper side of the lid (6) and the end of the
  // lower board at the hinge (3).
  for (const auto& ring : {std::vector{0, 1, 2, 3}, {0, 4, 5, 6}})
    for (std::size_t i = 0; i < ring.size(); ++i)
      edges.push_back(plan.Join(points[ring[i]], points[ring[(i + 1) % ring.size()]]));
  plan.Fix(points[5]);
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, edges[6], edges[3]), 95));
  // The hinge may move, so places can't be compared. Distances between all corners of a board,
  // diagonals included, show that it kept its form wherever it went.
  for (const auto& ring : {std::vector{0, 1, 2, 3}, {0, 4, 5, 6}})
    for (const int i : ring)
      for (const int k : ring)
        EXPECT_NEAR(plan.At(points[i]).DistanceTo(plan.At(points[k])), places[i].DistanceTo(places[k]), Near) << i << k;
}

// Scissors open without bending: no edge of a blade is square to another, and the rivet lies in both. They do so too
// where their edges were drawn level and upright, and while nothing is measured from the rivet.
TEST(TurningParts, ABladeTurnsAboutTheRivetThatPinsItToTheOther) {
  const QORMathPoint2D drawn[] = {{-15, -4}, {90, -4}, {0, 9}, {-80, 0}, {-80, -14}};
  const struct {
    double lean, start;
    bool isRivetMeasured;
  } rows[] = {{0, 30, true}, {15, 30, true}, {0, 90, true}, {0, 30, false}, {15, 30, false}, {0, 90, false}};
  for (const auto& [lean, start, isRivetMeasured] : rows) {
    const Plan plan;
    const auto getPlace = [&](int blade, int corner, double open) {
      const auto& [x, y] = drawn[corner];
      // The second blade is the mirror image of the first and turns backwards from the common
      // lean. Their lower edges then differ by exactly the opening angle: with a lean of 15 and 45
      // open, the blades are at 15 and -30 degrees.
      const double degrees = blade == 0 ? lean : lean - open;
      return QORMathPoint2D(x, blade == 0 ? y : -y).Rotated({}, degrees * QORDegreeToRadian);
    };
    const Element rivet = plan.Point({0, 0});
    plan.Hole(rivet, 3);
    std::vector<Element> corners[2], edges;
    for (const int blade : {0, 1}) {
      std::vector<Element>& own = corners[blade];
      for (int i = 0; i < 5; ++i) own.push_back(plan.Point(getPlace(blade, i, start)));
      // The first edge is kept apart because the dimensions refer to it. The loop below draws the
      // other four and closes the outline.
      edges.push_back(plan.Join(own[0], own[1]));
      for (int i = 1; i < 5; ++i) plan.Join(own[i], own[(i + 1) % 5]);
      // The edge passes the rivet at a distance of 4 on both blades. In the rows without this
      // dimension, only the place of the rivet inside both outlines links it to them.
      if (isRivetMeasured) plan.Drive(CstDistance, edges[blade], rivet);
    }
    const QORICst_var angle = plan.Drive(CstAngle, edges[0], edges[1]);
    for (const double open : {45.0, 20.0, 60.0, 30.0}) {
      SCOPED_TRACE(testing::Message() << open << " for " << start << " degrees, the first blade at " << lean
                                      << (isRivetMeasured ? ", measured" : ""));
      ASSERT_TRUE(plan.Type(angle, open));
      // No element is fixed, yet the first blade must rest at its lean and the second take the
      // whole change.
      for (const int blade : {0, 1})
        for (int i = 0; i < 5; ++i)
          EXPECT_LT(plan.At(corners[blade][i]).DistanceTo(getPlace(blade, i, open)), 1e-6) << blade << i;
    }
  }
}

// A bore in a pocket lies in the outline of the plate, too, and yet it pins neither to the other.
TEST(TurningParts, APocketAboutABoreGetsASlantingSideAndStays) {
  const QORMathPoint2D places[] = {{0, 0}, {100, 0}, {100, 60}, {0, 60}, {20, 15}, {70, 15}, {70, 45}, {20, 45}};
  const Plan plan;
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(place));
  // Edges 0 to 3 are the plate and 4 to 7 the pocket, each closed within its own four corners.
  for (const int first : {0, 4})
    for (int i = 0; i < 4; ++i) edges.push_back(plan.Join(points[first + i], points[first + (i + 1) % 4]));
  const Element bore = plan.Point({45, 30});
  plan.Hole(bore, 5);
  plan.Drive(CstDistance, edges[4], bore);
  // The angle is from the lower side of the plate to the left side of the pocket, drawn square and
  // now 82. That side alone should slant, instead of the pocket turning about its bore.
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, edges[0], edges[7]), 82));
  // Corners 6 and 7 are not compared: with corner 4 in place, the side from 7 to 4 can only slant
  // if 7 moves.
  for (int i = 0; i < 6; ++i) EXPECT_LT(plan.At(points[i]).DistanceTo(places[i]), Near) << i;
}

// The small one beside its stay can't turn as it is: it is measured from the far edge of the sign.
TEST(TurningParts, ASignStaysAsItIsWhenAnEdgeOfTheNextOneTurns) {
  const std::vector<QORMathPoint2D> places = {{0, 0},     {197, 0},   {197, 63},  {0, 63},
                                              {197, -63}, {197, -31}, {227, -31}, {227, 0}};
  const Plan plan;
  const auto lean = [](const QORMathPoint2D& place) { return place.Rotated({}, 45 * QORDegreeToRadian); };
  std::vector<Element> points;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(lean(place)));
  const auto join = [&](int start, int end) { return plan.Join(points[start], points[end]); };
  join(0, 1);
  join(1, 2);
  join(2, 3);
  const Element edge = join(3, 0), stay = join(1, 4);
  join(1, 5);
  join(5, 6);
  const Element farEdge = join(6, 7), top = join(7, 1);
  plan.Fix(points[0]);
  // Spans both signs, 197 + 30 = 227. Turning the small sign as a whole would tilt its far edge
  // against the edge from which this is measured.
  plan.Drive(CstDistance, farEdge, edge);
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, stay, top), 72));
  // Only corner 7 may move. If it slides along the far edge, 30 * tan(18 degrees), about 9.7, is
  // enough to bring the upper side from 90 to 72 degrees against the stay.
  for (const int i : {0, 1, 2, 3, 4, 5, 6}) EXPECT_NEAR(plan.At(points[i]).DistanceTo(lean(places[i])), 0, Near) << i;
}

// By its angle, or as a room is measured: from the end of one wall to that of the other. The cabinet stays as it is,
// and the worktop in the corner is cut squarely at both ends.
TEST(TurningParts, AKitchenTurnsWithItsWall) {
  constexpr double WallLength = 3000, Gap = 10, Depth = 600, TopLengths[] = {2500, 1800};
  // From the corner, in the axes of the wall that turns.
  const auto at = [](double degrees, double along, double across) {
    // At 90 degrees the turning wall runs straight up, so the distance along it is y and the
    // distance from it is x. Any other angle turns the point by its difference from 90.
    return QORMathPoint2D(across, along).Rotated({}, (degrees - 90) * QORDegreeToRadian);
  };
  const auto getCabinet = [&](double degrees) {
    return std::vector{at(degrees, 700, Gap), at(degrees, 700, 570), at(degrees, 1150, 570), at(degrees, 1150, Gap)};
  };
  const auto getWorktop = [&](double degrees) {
    const auto meet = [&](double gap) {  // both edges that are this far from their walls
      const double radians = degrees * QORDegreeToRadian;
      // The first wall makes y equal to the gap. The distance from the other one is x * sin - y *
      // cos, which gives this x. At 90 degrees it is the gap itself, and at 88 degrees a gap of
      // 610 gives about 631.7.
      return QORMathPoint2D(gap * (1 + std::cos(radians)) / std::sin(radians), gap);
    };
    return std::vector{
        meet(Gap),         QORMathPoint2D(TopLengths[0], Gap),      QORMathPoint2D(TopLengths[0], Gap + Depth),
        meet(Gap + Depth), at(degrees, TopLengths[1], Gap + Depth), at(degrees, TopLengths[1], Gap)};
  };
  // The second drawing starts out of square, so the result must not depend on walls that were
  // level and upright at first.
  for (const double drawn : {90.0, 91.5})
    for (const bool isDiagonal : {false, true}) {
      const Plan plan;
      const Element corner = plan.Point({0, 0}), end = plan.Point({WallLength, 0}),
                    otherEnd = plan.Point(at(drawn, WallLength, 0)), wall = plan.Join(corner, end),
                    turning = plan.Join(corner, otherEnd);
      plan.Fix(wall);
      std::vector<Element> points, edges;
      // The cabinet takes points and edges 0 to 3 and the worktop those from 4 on. The expected
      // places below are put together in the same order.
      for (const auto& outline : {getCabinet(drawn), getWorktop(drawn)}) {
        const std::size_t first = points.size();
        for (const QORMathPoint2D& place : outline) points.push_back(plan.Point(place));
        for (std::size_t i = first; i < points.size(); ++i)
          edges.push_back(plan.Join(points[i], points[i + 1 < points.size() ? i + 1 : first]));
      }
      plan.Drive(CstDistance, turning, edges[3]);
      plan.Drive(CstDistance, corner, edges[0]);
      // Points into the vector, which must not grow from here on. From here, 0 and 5 are the backs
      // of the worktop, 1 and 4 its ends, and 2 and 3 its fronts.
      const Element* const top = &edges[4];
      plan.Drive(CstDistance, wall, top[0]);
      plan.Drive(CstDistance, top[0], top[2]);
      plan.Drive(CstDistance, corner, top[1]);
      plan.Drive(CstDistance, turning, top[5]);
      plan.Drive(CstDistance, top[5], top[3]);
      plan.Drive(CstDistance, corner, top[4]);
      // Needed for the diagonal above all: with both walls held at 3000, the distance between
      // their ends settles the angle.
      plan.Drive(CstLength, turning);
      const QORICst_var size =
          isDiagonal ? plan.Drive(CstDistance, end, otherEnd) : plan.Drive(CstAngle, wall, turning);
      for (const double degrees : {89.0, 93.5, 90.0, 88.0}) {
        SCOPED_TRACE(testing::Message() << drawn << (isDiagonal ? ", by its diagonal, " : ", ") << degrees);
        // The ends of two equal walls are a chord apart, 2 * 3000 * sin(angle / 2). For 90 degrees
        // that is about 4242.6.
        ASSERT_TRUE(plan.Type(size, isDiagonal ? 2 * WallLength * std::sin(degrees / 2 * QORDegreeToRadian) : degrees));
        std::vector<QORMathPoint2D> places = getCabinet(degrees);
        for (const QORMathPoint2D& place : getWorktop(degrees)) places.push_back(place);
        for (std::size_t i = 0; i < places.size(); ++i)
          EXPECT_NEAR(plan.At(points[i]).DistanceTo(places[i]), 0, 1e-6) << i;
      }
    }
}

// Whether it stands on the head or is bored into it, and whether the head lies level or the stick stands upright.
TEST(TurningParts, TheSocketOfABroomLeansAsAWholeAndItsHeadStays) {
  constexpr double Length = 300, Height = 30, Width = 15;
  // A positive depth makes the socket stand out of the head, and a negative one sinks it in. With
  // the head turned by 30, the stick drawn at 60 degrees to it stands upright.
  const struct {
    double headTurnedBy, depth;
    std::vector<double> typed;
  } cases[] = {{0, 25, {70, 90, 45, 80, 60}}, {30, 25, {70, 45, 80, 60}}, {0, -20, {70, 45, 80, 60}}};
  for (const auto& [headTurnedBy, depth, typed] : cases) {
    const auto draw = [depth, turn = headTurnedBy * QORDegreeToRadian](double degrees, double start) {
      const QORMathVector2D along = Towards(degrees * QORDegreeToRadian), across(along.y, -along.x);
      // The stick is 15 wide measured square to its sides, so it takes up more of the slanting
      // cut: at 60 degrees the feet are 15 / sin(60) = 17.3 apart.
      const QORMathPoint2D foot(start, Height), otherFoot(start + Width / across.x, Height), end = foot + depth * along;
      std::vector<QORMathPoint2D> places{{0, 0}, {Length, 0}, {Length, Height}, otherFoot, end + Width * across,
                                         end,    foot,        {0, Height}};
      for (QORMathPoint2D& place : places) place = place.Rotated({}, turn);
      return places;
    };
    const Profile head(draw(60, 100));
    for (const int sized : {0, 4, 5, 7}) head.Drive(CstLength, head.edges[sized]);
    // The side has to run in the direction of the stick, or the dimension would read the
    // supplement. Edge 3 leads from foot to end, which is that direction in a standing socket. In
    // a bored one the end lies below the foot, and edge 5, from end to foot, runs that way.
    const QORICst_var angle = head.Drive(CstAngle, head.edges[0], head.edges[depth > 0 ? 3 : 5]),
                      start = head.Drive(CstLength, head.edges[6]);
    for (const double degrees : typed) {
      SCOPED_TRACE(testing::Message() << degrees << ", " << depth << " out of a head turned by " << headTurnedBy);
      ASSERT_TRUE(Plan::Type(angle, degrees));
      head.ExpectCorners(draw(degrees, 100));
      // Moving the foot to 95 and back shows that the leaning socket still shifts as a whole, and
      // restores the start of 100 for the next angle.
      for (const double place : {95, 100}) {
        ASSERT_TRUE(Plan::Type(start, place));
        head.ExpectCorners(draw(degrees, place));
      }
    }
  }
}

// Both its sides have a length, or its feet a place: it can't lean as it is, and gets another width or a slanting end.
TEST(TurningParts, TheHeadOfABroomStaysLevelWhateverItsSocketIsGiven) {
  constexpr double Height = 60;
  const struct {
    const char* name;
    double slope, length, width;
    std::vector<int> sized;
    double degrees;
  } cases[] = {{"a low socket between sized edges", 50, 11.7, 14.3, {2, 5, 6}, 120},
               {"a bore with two depths", -50, 26.3, 20.9, {0, 3, 5}, 55},
               {"a bore between sized edges", -70, 22.3, 40, {1, 2, 4, 5}, 60}};
  for (const auto& [name, slope, length, width, sized, degrees] : cases) {
    SCOPED_TRACE(name);
    // The sign keeps the x of this direction positive for a socket that rises as well as for a
    // bore that falls. The second foot therefore lies to the right of the first, and the corners
    // keep their order.
    const QORMathVector2D along = Towards(slope * QORDegreeToRadian), across = -std::copysign(1, slope) * Turned(along);
    const QORMathPoint2D foot(45, Height), end = foot + length * along, otherFoot(45 + width / across.x, Height);
    const Profile head({{0, 0}, {120, 0}, {120, Height}, otherFoot, end + width * across, end, foot, {0, Height}});
    for (const int edge : sized) head.Drive(CstLength, head.edges[edge]);
    ASSERT_TRUE(Plan::Type(head.Drive(CstAngle, head.edges[0], head.edges[3]), degrees));
    EXPECT_NEAR(head.At(head.corners[1]).y, head.At(head.corners[0]).y, 1e-6);
    // Corners 2, 3, 6 and 7 make up the broken upper side of the head. Only their common height is
    // checked, since the socket itself may take another width or end.
    for (const int corner : {2, 3, 6}) EXPECT_NEAR(head.At(head.corners[corner]).y, head.At(head.corners[7]).y, 1e-6);
  }
}

// Each side of the socket runs into the head through an arc, so no corner is shared where it would
// bend. The sides have to be recognised as one part across these arcs.
TEST(TurningParts, ASocketWithRoundRootsLeansAsAWhole) {
  constexpr double Root = 8, Width = 25, Top = 30;
  const Plan plan;
  const QORMathVector2D along = Towards(QORPI / 3), across(along.y, -along.x);
  const QORMathPoint2D left(100, Top), right(100 + Width / across.x, Top), end = left + 60 * along;
  // From the sharp corner to where an arc begins is the radius over the tangent of half the angle
  // there. On the right that angle is 60 degrees, giving 8 / tan(30) = 13.9, and on the left 120,
  // giving 8 * tan(30) = 4.6.
  const double leftRoot = Root * std::tan(QORPI / 6), rightRoot = Root / std::tan(QORPI / 6);
  std::vector<Element> corners, edges;
  for (const QORMathPoint2D& place : {QORMathPoint2D(0, Top),
                                      {0, 0},
                                      {300, 0},
                                      {300, Top},
                                      right + QORMathVector2D(rightRoot, 0),
                                      right + rightRoot * along,
                                      end + Width * across,
                                      end,
                                      left + leftRoot * along,
                                      left - QORMathVector2D(leftRoot, 0)})
    corners.push_back(plan.Point(place));
  // Indexes 4 and 8 are missing, as the arcs take the place of those sides. Among the edges,
  // number 4 is therefore the right side of the socket, from corner 5 to 6, and number 6 the left
  // one, from 7 to 8.
  for (const int i : {0, 1, 2, 3, 5, 6, 7, 9})
    edges.push_back(plan.Join(corners[i], corners[(i + 1) % corners.size()]));
  plan.Arc(corners[5], corners[4], right + QORMathVector2D(rightRoot, Root));
  plan.Arc(corners[9], corners[8], left + QORMathVector2D(-leftRoot, Root));
  const QORICst_var angle = plan.Drive(CstAngle, edges[1], edges[4]);
  for (const double degrees : {70, 50, 60}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    const QORMathVector2D wanted = Towards(degrees * QORDegreeToRadian);
    // With unit vectors the cross product is the sine of the deviation. It is zero for opposite
    // directions too, so it serves equally for the left side, which is drawn downwards.
    EXPECT_NEAR(Cross(Unit(plan.GetSpan(edges[4])), wanted), 0, Near);
    EXPECT_NEAR(Cross(Unit(plan.GetSpan(edges[6])), wanted), 0, Near);
    // The far end must still be square to the sides and 25 wide, so one corner is worked out from
    // the other. Where the socket stands on the head is left open.
    EXPECT_NEAR(plan.At(corners[6]).DistanceTo(plan.At(corners[7]) + Width * QORMathVector2D(wanted.y, -wanted.x)), 0,
                1e-6);
  }
}

// At 30 both posts are equally high and the roof becomes level. That must not be taken for a rule
// to keep: the next values, 40 and 20, have to move the right corner alone and leave the left one
// at 30.
TEST(TurningParts, ARoofThatAValueMadeLevelSlantsAgain) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 40}), plan.Point({0, 30})};
  Element sides[4];
  for (int i = 0; i < 4; ++i) sides[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
  const QORICst_var right = plan.Drive(CstLength, sides[1]);
  plan.Drive(CstLength, sides[3]);
  for (const double height : {30.0, 40.0, 20.0}) {
    EXPECT_TRUE(plan.Type(right, height));
    EXPECT_NEAR(plan.At(corners[2]).DistanceTo({100, height}), 0, Near);
    EXPECT_NEAR(plan.At(corners[3]).DistanceTo({0, 30}), 0, Near);
  }
}

}  // namespace
