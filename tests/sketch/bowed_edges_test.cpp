// Outlines with edges that aren't straight. A size changes what it would change beside a straight edge.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "tests/sketch/plan_scene.h"

namespace {

// Allowed error of places and sizes, far below the smallest change that the tests type in.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// Its sides run together towards the back.
struct Seat : PlanScene {
  enum Front { Straight, Round, Free };
  // Belongs to the centre (250, 600) of the round front: its distance from the corner (0, 0) is
  // the root of 250² + 600², which is 650. Whoever changes one has to change the other.
  static constexpr double Radius = 650;

  explicit Seat(Front shape)
      : front(shape == Straight ? Join(corners[0], corners[1])
              : shape == Round  ? Arc(corners[0], corners[1], QORMathPoint2D(250, 600))
                                : Spline(corners[0], {250, -50}, corners[1])) {
    Join(corners[1], corners[2]);
    Join(corners[3], corners[0]);
  }
  // The places are in the order of corners: front left, front right, back right, back left.
  void ExpectCorners(const QORMathPoint2D (&places)[4]) const {
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(At(corners[i]).DistanceTo(places[i]), 0, Near) << "corner " << i;
  }

  // Has to stay before back and front. Members are initialised in the order of their declaration,
  // and both edges are drawn between these points.
  const Element corners[4] = {Point({0, 0}), Point({500, 0}), Point({450, 480}), Point({50, 480})};
  const Element back = Join(corners[2], corners[3]), front;
};

TEST(BowedEdges, LeaveTheirOutlineLevel) {
  for (const Seat::Front shape : {Seat::Straight, Seat::Round, Seat::Free}) {
    SCOPED_TRACE(shape);
    const Seat seat(shape);
    seat.Drive(CstDistance, seat.corners[0], seat.corners[1])->SetValue(520);
    // The right side moves by 20 as a whole: its front corner goes from 500 to 520 and its back
    // corner from 450 to 470, so it keeps its slant. The shape of the front makes no difference.
    seat.ExpectCorners({{0, 0}, {520, 0}, {470, 480}, {50, 480}});
    seat.Drive(CstDistance, seat.back, seat.corners[0])->SetValue(500);
    // The depth grows from 480 to 500. The back is named first and stays, and the front goes to
    // -20 with both of its ends, so it is still level.
    seat.ExpectCorners({{0, -20}, {520, -20}, {470, 480}, {50, 480}});
  }
}

TEST(BowedEdges, KeepTheirCornersWithAnotherRadius) {
  // The radius must act in the same way whether or not the width and the depth are given too.
  for (const bool hasSizes : {false, true}) {
    SCOPED_TRACE(hasSizes);
    const Seat seat(Seat::Round);
    if (hasSizes) {
      seat.Drive(CstDistance, seat.corners[0], seat.corners[1]);
      seat.Drive(CstDistance, seat.back, seat.corners[0]);
    }
    const QORICst_var radius = seat.Drive(CstRadius, seat.front);
    // One larger and one smaller radius, then the first one again, which has to bring back the
    // first outline.
    for (const double typed : {700.0, 400.0, Seat::Radius}) {
      radius->SetValue(typed);
      EXPECT_NEAR(seat.Get(radius), typed, Near);
      seat.ExpectCorners({{0, 0}, {500, 0}, {450, 480}, {50, 480}});
      // With fixed corners only the centre can move, along the line x = 250. A radius of 700 puts
      // it at about 653.8, 400 at about 312.2, and 650 back at 600.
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
  // The centre is equally far from both ends: 430² + 140² and 370² + 260² are both 204500.
  plan.Arc(right, upperRight, QORMathPoint2D(70, 140));
  plan.Join(upperLeft, left);
  plan.Drive(CstLength, lower)->SetValue(460);
  EXPECT_NEAR(plan.At(left).DistanceTo({0, 0}), 0, Near);
  // The lower edge loses 40 at its right end, and the upper end of the arc goes along by the same
  // 40, from 440 to 400. The left side doesn't move.
  EXPECT_NEAR(plan.At(upperRight).DistanceTo({400, 400}), 0, Near);
  EXPECT_NEAR(plan.At(upperLeft).DistanceTo({60, 400}), 0, Near);
  plan.Drive(CstDistance, lower, upper)->SetValue(440);
  // Both sides lean inwards by 60 over a height of 400. Another 40 of height therefore takes 6
  // from each end: 400 becomes 394, and 60 becomes 66.
  EXPECT_NEAR(plan.At(upperRight).DistanceTo({394, 440}), 0, Near);
  EXPECT_NEAR(plan.At(upperLeft).DistanceTo({66, 440}), 0, Near);
}

// However flat they are: the centre of a leech that turns a little swings by metres.
TEST(BowedEdges, LeaveTheOtherCornersOfASail) {
  const QORMathPoint2D places[] = {{0, 0}, {3500, 200}, {150, 9800}};
  for (const double roundness : {0.05, 0.01, 0.0005})  // how far an edge bulges, for its length
    for (const int typed : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << "edge " << typed << ", " << roundness);
      const PlanScene plan;
      Element corners[3];
      std::ranges::transform(places, corners, [&](const QORMathPoint2D& place) { return plan.Point(place); });
      for (const int i : {0, 1, 2}) {
        const QORMathVector2D chord = places[(i + 1) % 3] - places[i];
        // As a multiple of the chord. With a bulge s and a chord of 1 the radius is 1/(8s) + s/2,
        // and the centre lies s less behind the chord: 1/(8s) - s/2. For 0.05 that is 2.475
        // chords, for 0.0005 about 250, which is why a small turn of the edge moves the centre so
        // far.
        const double depth = 0.125 / roundness - 0.5 * roundness;  // of the centre behind the chord
        plan.Arc(corners[i], corners[(i + 1) % 3], places[i] + 0.5 * chord + depth * Turned(chord));
      }
      // The size runs from the corner typed to the next one, counted round the triangle, so 2 is
      // followed by 0.
      const int moved = (typed + 1) % 3;
      const QORMathVector2D edge = places[moved] - places[typed];
      plan.Drive(CstDistance, corners[typed], corners[moved])->SetValue(1.05 * edge.Norm());
      for (const int i : {0, 1, 2})
        EXPECT_NEAR(plan.At(corners[i]).DistanceTo(i == moved ? places[typed] + 1.05 * edge : places[i]), 0, Near)
            << "corner " << i;
    }
}

// A roof over a terrace, whose walls are out of square. The wall turns, and the eaves opposite stay.
TEST(BowedEdges, StayWhenTheEdgeOppositeTurns) {
  const PlanScene plan;
  const Element left = plan.Point({0, 0}), right = plan.Point({4000, 15}), front = plan.Point({3990, 3000}),
                last = plan.Point({10, 2980});
  const Element wall = plan.Join(left, right), side = plan.Join(right, front);
  plan.Join(last, left);
  // (2000, 2990) is the middle between the ends of the arc, and (20, -3980) is at right angles to
  // the line through them, so any multiple of it leads to a point equally far from both.
  plan.Arc(front, last, QORMathPoint2D(2000, 2990) + 8 * QORMathVector2D(20, -3980));  // as far from both
  const QORICst_var angle = plan.Drive(CstAngle, side, wall);
  // Read from the drawing instead of written down, because the walls are out of square and the
  // angle is no round number.
  const double typed = PlanScene::Get(angle) + 5;
  angle->SetValue(typed);
  EXPECT_NEAR(PlanScene::Get(angle), typed, 1e-6);
  // These two are the ends of the arc. The new angle has to come from the other end of the side.
  EXPECT_LT(PlanScene::At(front).DistanceTo(QORMathPoint2D(3990, 3000)), 1e-6);
  EXPECT_LT(PlanScene::At(last).DistanceTo(QORMathPoint2D(10, 2980)), 1e-6);
}

// The arm of a chair: its top bends down into the upright front.
TEST(BowedEdges, KeepTheCornerOppositeTheEdgeThatTheyTouch) {
  constexpr double length = 600, height = 700, radius = 400, bend = 200;  // the top ends above its centre
  // Height of the centre of the arc, 700 - √(400² - 200²), about 353.6. The arc meets the front at
  // this same height, so its radius there is level and the front touches it without a bend.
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
  // The centre has to stay 420 beside the front, at x = 180, which is 220 from the upper corner at
  // x = 400. Its height becomes 700 - √(420² - 220²), about 342.2, and the point of contact slides
  // down to it from 353.6.
  EXPECT_NEAR(plan.At(touch).DistanceTo({length, height - std::sqrt(420 * 420 - 220 * 220)}), 0, Near);
}

TEST(BowedEdges, LieInTheMiddleBetweenRoundCorners) {
  constexpr double width = 500, radius = 745, leftCorner = 40, bow = 700;  // up to the centre of the front
  for (const double rightCorner : {leftCorner, 15.0}) {
    SCOPED_TRACE(rightCorner);
    // Height of the centre of a round corner that touches its side and, from within, the front.
    // The two centres are radius - corner apart, and width / 2 - corner of this is sideways. For a
    // corner of 40 and a width of 500 that gives 700 - √(705² - 210²), about 27.0; for 15 it is
    // about 8.9.
    const auto getFoot = [](double corner, double width) {
      return bow - std::sqrt(std::pow(radius - corner, 2) - std::pow(width / 2 - corner, 2));
    };
    const double leftHeight = getFoot(leftCorner, width), rightHeight = getFoot(rightCorner, width);
    const QORMathPoint2D centre(width / 2, bow), leftCentre(leftCorner, leftHeight),
        rightCentre(width - rightCorner, rightHeight);
    const PlanScene plan;
    const Element leftFoot = plan.Point({0, leftHeight}),
                  leftTouch = plan.Point(centre + radius * Unit(leftCentre - centre)),
                  rightTouch = plan.Point(centre + radius * Unit(rightCentre - centre)),
                  rightFoot = plan.Point({width, rightHeight}), rightEnd = plan.Point({width, 480}),
                  leftEnd = plan.Point({0, 480}), left = plan.Join(leftEnd, leftFoot),
                  right = plan.Join(rightFoot, rightEnd);
    plan.Arc(leftFoot, leftTouch, leftCentre);
    const Element front = plan.Arc(leftTouch, rightTouch, centre);
    plan.Arc(rightTouch, rightFoot, rightCentre);
    plan.Join(rightEnd, leftEnd);
    const QORICst_var distance = plan.Drive(CstDistance, left, right);
    constexpr double wider = width + 20;
    distance->SetValue(wider);
    // The left side stays at 0 and the right one goes to 520, so the centre of the front has to go
    // to 260, whichever corners lie between.
    EXPECT_NEAR(plan.At(front).x, wider / 2, Near);
    // Compares how much higher one foot is than the other, not the heights themselves. The left
    // foot is expected at its old height only where the corners are equal.
    EXPECT_NEAR(plan.At(rightFoot).y - plan.At(leftFoot).y, getFoot(rightCorner, wider) - getFoot(leftCorner, wider),
                Near);
    if (rightCorner == leftCorner) {
      EXPECT_NEAR(plan.At(leftFoot).DistanceTo({0, leftHeight}), 0, Near);
    }
    // The way back has to end at the first outline, so no step may leave a small shift behind.
    distance->SetValue(width);
    EXPECT_NEAR(plan.At(front).DistanceTo(centre), 0, Near);
    EXPECT_NEAR(plan.At(leftFoot).DistanceTo({0, leftHeight}), 0, Near);
    EXPECT_NEAR(plan.At(rightFoot).DistanceTo({width, rightHeight}), 0, Near);
  }
}

// The front of a seat, whose ends were level as long as its corners were equal.
TEST(BowedEdges, StayWhenOneOfTheirRoundCornersGetsAnotherRadius) {
  constexpr double width = 500, radius = 745, corner = 40, wider = 50;
  const QORMathPoint2D centre(width / 2, 700);
  // The same relation as in the test above, here for a fixed width: a corner of 40 has its centre
  // at about 27.0 and one of 50 at about 34.4.
  const auto getFoot = [&](double round) {
    return centre.y - std::sqrt(std::pow(radius - round, 2) - std::pow(width / 2 - round, 2));
  };
  const QORMathPoint2D leftCentre(corner, getFoot(corner)), rightCentre(width - corner, getFoot(corner)),
      touch = centre + radius * Unit(rightCentre - centre);
  const PlanScene plan;
  const Element leftFoot = plan.Point({0, leftCentre.y}),
                leftTouch = plan.Point(centre + radius * Unit(leftCentre - centre)), rightTouch = plan.Point(touch),
                rightFoot = plan.Point({width, rightCentre.y}), rightEnd = plan.Point({width, 480}),
                leftEnd = plan.Point({0, 480});
  plan.Join(leftEnd, leftFoot);
  const QORICst_var typed = plan.Drive(CstRadius, plan.Arc(leftFoot, leftTouch, leftCentre));
  const Element front = plan.Arc(leftTouch, rightTouch, centre);
  plan.Arc(rightTouch, rightFoot, rightCentre);
  plan.Join(rightFoot, rightEnd);
  plan.Join(rightEnd, leftEnd);
  typed->SetValue(wider);
  // Only the left foot goes up, by about 7.4. The front keeps its centre and its right end, so its
  // ends are no longer level.
  EXPECT_NEAR(plan.At(leftFoot).DistanceTo({0, getFoot(wider)}), 0, Near);
  EXPECT_NEAR(plan.At(front).DistanceTo(centre), 0, Near);
  EXPECT_NEAR(plan.At(rightTouch).DistanceTo(touch), 0, Near);
  EXPECT_NEAR(plan.At(rightFoot).DistanceTo({width, rightCentre.y}), 0, Near);
}

// The front of a seat whose sides run together towards the back, with a small and a large corner.
TEST(BowedEdges, LieInTheMiddleBetweenSlantingSides) {
  constexpr double radius = 745, reach = 250, lean = 0.1, corners[] = {40, 15};
  const QORMathPoint2D middle(0, 700);
  const PlanScene plan;
  Element feet[2], touches[2], ends[2];
  QORMathPoint2D centres[2];
  // Places are built along the axes of each side: out is at right angles to it and along runs down
  // it towards the front. The two are swung by lean, with opposite signs left and right, and that
  // makes the sides run together towards the back.
  for (const int i : {0, 1}) {
    const double side = i == 0 ? -1 : 1, across = reach - corners[i],
                 down = std::sqrt(std::pow(radius - corners[i], 2) - across * across);
    const QORMathVector2D out(side * std::cos(lean), std::sin(lean)), along(side * std::sin(lean), -std::cos(lean));
    // across and down are the legs of a triangle whose long side is radius - corner, so the corner
    // touches the front from within. Adding the corner's radius along out gives reach, the same as
    // for the end, so foot and end lie on one line along the side.
    centres[i] = middle + across * out + down * along;
    feet[i] = plan.Point(centres[i] + corners[i] * out);
    touches[i] = plan.Point(middle + radius * Unit(centres[i] - middle));
    ends[i] = plan.Point(middle + reach * out + 200 * along);
    plan.Join(feet[i], ends[i]);
  }
  plan.Arc(feet[0], touches[0], centres[0]);
  const Element front = plan.Arc(touches[0], touches[1], middle);
  plan.Arc(touches[1], feet[1], centres[1]);
  const QORMathPoint2D left = plan.At(feet[0]), right = plan.At(feet[1]);
  const QORICst_var length = plan.Drive(CstLength, plan.Join(ends[0], ends[1]));
  const double before = plan.Get(length);
  length->SetValue(before + 20);
  // The sides slant, so the middle is taken between the new ends of the back edge instead of from
  // a fixed number.
  EXPECT_NEAR(plan.At(front).x, (plan.At(ends[0]).x + plan.At(ends[1]).x) / 2, Near);
  length->SetValue(before);
  EXPECT_NEAR(plan.At(feet[0]).DistanceTo(left), 0, Near);
  EXPECT_NEAR(plan.At(feet[1]).DistanceTo(right), 0, Near);
}

// It has no other edge that would tell how it lies.
TEST(BowedEdges, LeaveALensInItsLine) {
  for (const bool isFree : {false, true})
    for (const double degrees : {0.0, 35.0}) {
      SCOPED_TRACE(degrees);
      const PlanScene plan;
      // Turns the whole lens about its left end at the origin. At 35 degrees a solution that
      // merely keeps edges level or upright would fail.
      const auto at = [&](double x, double y) { return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian); };
      const Element left = plan.Point(at(0, 0)), right = plan.Point(at(200, 0));
      plan.Arc(left, right, at(100, 150));
      // Both branches join the same two points, so what is expected below is the same for a second
      // arc and for a free curve.
      isFree ? plan.Spline(right, at(100, 30), left) : plan.Arc(right, left, at(100, -200));
      plan.Drive(CstDistance, left, right)->SetValue(240);
      EXPECT_NEAR(plan.At(left).DistanceTo(at(0, 0)), 0, Near);
      // The length goes from 200 to 240 along the old line. The left end stays, and so does the
      // direction.
      EXPECT_NEAR(plan.At(right).DistanceTo(at(240, 0)), 0, Near);
    }
}

// With another width, its height, and a width that its old arch wouldn't span.
TEST(BowedEdges, StayOnTheirDoor) {
  const PlanScene plan;
  const Element lowerLeft = plan.Point({0, 0}), lowerRight = plan.Point({800, 0}), right = plan.Point({800, 2000}),
                left = plan.Point({0, 2000}), leftSide = plan.Join(left, lowerLeft),
                rightSide = plan.Join(lowerRight, right), arch = plan.Arc(right, left, QORMathPoint2D(400, 1900));
  plan.Join(lowerLeft, lowerRight);
  const QORICst_var width = plan.Drive(CstDistance, leftSide, rightSide), height = plan.Drive(CstLength, rightSide);
  height->SetValue(2100);
  EXPECT_NEAR(plan.At(lowerLeft).DistanceTo({0, 0}), 0, Near);
  // The height was typed for the right side, but the left one has to grow with it, or the arch
  // would stand askew.
  EXPECT_NEAR(plan.At(left).DistanceTo({0, 2100}), 0, Near);
  // The arch is drawn with a radius of √(400² + 100²), about 412, and spans 825 at the most. For
  // 1000 it needs another radius, which is possible since none has been given.
  width->SetValue(1000);
  EXPECT_NEAR(plan.Get(width), 1000, Near);
  EXPECT_NEAR(plan.At(lowerLeft).DistanceTo({0, 0}), 0, Near);
  EXPECT_NEAR(plan.At(left).DistanceTo({0, 2100}), 0, Near);
  EXPECT_NEAR(plan.At(right).DistanceTo({1000, 2100}), 0, Near);
  EXPECT_NEAR(plan.At(arch).x, 500, Near);
}

// The frame of a gate and its opening, drawn about one centre. The frame stays symmetrical, whichever size is typed,
// and the opening where it can.
TEST(BowedEdges, StayLevelOnAFrameAboutOneCentre) {
  const PlanScene plan;
  // These variables are a second model of the gate, from which the expected places are worked out.
  // They must match what is drawn, so the points themselves come from the same functions.
  double width = 1000, height = 1300, outer = 700, inner = 660, hinge = 40, lock = 40, rail = 40;
  // The centre lies on the middle of the frame, as far below its upper corners as the outer radius
  // requires: at first 1300 - √(700² - 500²), about 810.
  const auto getCentre = [&] {
    return QORMathPoint2D(width / 2, height - std::sqrt(outer * outer - width * width / 4));
  };
  const auto getTop = [&](double x, double radius) {  // of the arc there
    const QORMathPoint2D centre = getCentre();
    return QORMathPoint2D(x, centre.y + std::sqrt(radius * radius - (x - centre.x) * (x - centre.x)));
  };
  // Places 0 to 3 belong to the frame and 4 to 7 to the opening, both from the lower left and
  // counter-clockwise. The loops below rely on this order.
  const auto getCorners = [&]() -> std::vector<QORMathPoint2D> {
    return {{0, 0},        {width, 0},           getTop(width, outer),        getTop(0, outer),
            {hinge, rail}, {width - lock, rail}, getTop(width - lock, inner), getTop(hinge, inner)};
  };
  std::vector<Element> corners, sills, rights, lefts, tops;
  for (const QORMathPoint2D& corner : getCorners()) corners.push_back(plan.Point(corner));
  const Element centre = plan.Point(getCentre());
  for (const int i : {0, 4}) {
    sills.push_back(plan.Join(corners[i], corners[i + 1]));
    rights.push_back(plan.Join(corners[i + 1], corners[i + 2]));
    lefts.push_back(plan.Join(corners[i + 3], corners[i]));
    tops.push_back(plan.Arc(corners[i + 2], corners[i + 3], centre));
  }
  PlanScene::Fix(corners[0]);
  // value is a reference to one of the variables above, so a size typed into the drawing can be
  // entered into the model as well.
  const struct {
    const char* name;
    QORICst_var constraint;
    double& value;
    double typed;
  } sizes[] = {{"lower rail", plan.Drive(CstDistance, sills[0], sills[1]), rail, 50},
               {"hinge stile", plan.Drive(CstDistance, lefts[0], lefts[1]), hinge, 60},
               {"lock stile", plan.Drive(CstDistance, rights[0], rights[1]), lock, 35},
               {"width", plan.Drive(CstDistance, lefts[0], rights[0]), width, 1120},
               {"height", plan.Drive(CstLength, lefts[0]), height, 1450},
               {"outer radius", plan.Drive(CstRadius, tops[0]), outer, 830},
               {"inner radius", plan.Drive(CstRadius, tops[1]), inner, 780}};
  for (const auto& [name, constraint, value, typed] : sizes) {
    SCOPED_TRACE(name);
    // Sets the model and the drawing in one step. The sizes add up from turn to turn: when the
    // height is typed, the width is already 1120.
    constraint->SetValue(value = typed);
    const std::vector<QORMathPoint2D> expected = getCorners();
    for (std::size_t i = 0; i < corners.size(); ++i)
      EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(expected[i]), Near) << "corner " << i;
    EXPECT_LT(PlanScene::At(centre).DistanceTo(getCentre()), Near);
  }
}

// They share their centre, but none lies behind another one.
TEST(BowedEdges, OfTheOtherPanesStayInARoundWindow) {
  constexpr double radius = 500, half = 20;
  const PlanScene plan;
  const Element centre = plan.Point({0, 0});
  // Where the straight sides, 20 beside the axes, meet the circle: √(500² - 20²), about 499.6.
  const double reach = std::sqrt(radius * radius - half * half);
  std::vector<QORMathPoint2D> drawn;
  std::vector<Element> corners, starts, ends;  // of each pane counter-clockwise, and its straight sides
  for (const QORMathVector2D& way : {QORMathVector2D(1, 0), {0, 1}, {-1, 0}, {0, -1}}) {
    const QORMathVector2D across(-way.y, way.x);
    // The inner corner, the end of the side along way, and the end of the side along across. The
    // arc runs from the second to the third.
    for (const auto& [along, aside] : {std::pair(half, half), {reach, half}, {half, reach}}) {
      drawn.push_back(QORMathPoint2D() + along * way + aside * across);
      corners.push_back(plan.Point(drawn.back()));
    }
    // Points into the vector, which may move its contents when it grows, so it is good only until
    // the next push_back.
    const Element* const pane = &corners[corners.size() - 3];
    starts.push_back(plan.Join(pane[0], pane[1]));
    ends.push_back(plan.Join(pane[2], pane[0]));
    plan.Drive(CstRadius, plan.Arc(pane[1], pane[2], centre));
  }
  // The upper edge of the gap between the first and the last pane is at 20 and the lower one at
  // -20. Typing 60 instead of 40 must send the second of them to -40 and leave the first.
  plan.Drive(CstDistance, starts[0], ends[3])->SetValue(60);
  EXPECT_LT(PlanScene::At(centre).DistanceTo({}), Near);
  // The first nine corners are those of the three panes that have to stay; the last pane has the
  // other three.
  for (std::size_t i = 0; i < 9; ++i) EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(drawn[i]), Near) << i;
  EXPECT_NEAR(PlanScene::At(ends[3]).y, -40, Near);
}

// Its arch and that of its lining have one centre. Nobody has given how high its walls are, or how thick its floor.
struct Drift : PlanScene {
  static constexpr double Half = 2500, Wall = 2000, Radius = 3000, Thickness = 300, Floor = 400;
  struct Outline {
    std::vector<Element> corners;
    Element left, right;
  };
  Outline Draw(double half, double floor, double radius) const {
    // Height at which the arch starts from the walls. It follows from the centre, so the lining,
    // with 3300 over a half width of 2800, starts at about 2088 and the inside at 2000.
    const double spring = At(centre).y + std::sqrt(radius * radius - half * half);
    const std::vector<Element> corners = {Point({-half, floor}), Point({half, floor}), Point({half, spring}),
                                          Point({-half, spring})};
    Join(corners[0], corners[1]);
    Arc(corners[2], corners[3], centre);
    return {corners, Join(corners[3], corners[0]), Join(corners[1], corners[2])};
  }
  // Looks at the two lower corners only; a test that cares about the arch checks its ends itself.
  static void Expect(const Outline& outline, double half, double floor) {
    EXPECT_LT(At(outline.corners[0]).DistanceTo({-half, floor}), Near);
    EXPECT_LT(At(outline.corners[1]).DistanceTo({half, floor}), Near);
  }

  // Has to stay before the outlines, because Draw reads its place. For the inside it lies 2000 -
  // √(3000² - 2500²), about 342, above the floor.
  const Element centre = Point({0, Wall - std::sqrt(Radius* Radius - Half * Half)});
  const Outline inside = Draw(Half, 0, Radius), lining = Draw(Half + Thickness, -Floor, Radius + Thickness);
};

TEST(BowedEdges, SpanADriftThatGetsWiderAboutItsCentreLine) {
  const Drift drift;
  // The centre line. It belongs to no outline, yet it makes the drift widen to both sides: 400
  // more gives 200 to each wall, from 2500 to 2700.
  drift.Line({0, -700}, {0, 4000});
  drift.Drive(CstDistance, drift.inside.left, drift.inside.right)->SetValue(5400);
  Drift::Expect(drift.inside, 2700, 0);
  EXPECT_NEAR(Drift::At(drift.inside.corners[2]).y, Drift::Wall, Near);
  // The lining has its own walls and stays, so the wall between the two gets thinner.
  Drift::Expect(drift.lining, Drift::Half + Drift::Thickness, -Drift::Floor);
}

TEST(BowedEdges, LeaveTheFloorOfADriftAsThickWhenItsWallsGetThicker) {
  const Drift drift;
  drift.Drive(CstDistance, drift.inside.right, drift.lining.right)->SetValue(350);
  Drift::Expect(drift.inside, Drift::Half, 0);
  // The thickness was typed on the right, and the left wall has to follow: both go to 2850. The
  // floor stays 400 thick although no size says so.
  Drift::Expect(drift.lining, Drift::Half + 350, -Drift::Floor);
}

// The crown of a tunnel goes over into the arcs of its sides. With its radius it would span 8610.
TEST(BowedEdges, SpanATunnelThatGetsWider) {
  const PlanScene plan;
  constexpr double side = 3000, height = 2500, turn = 40 * QORDegreeToRadian;
  // The centres of the sides lie 1000 beside that of the crown, and the line between them rises by
  // 40 degrees, so they are 1000 / cos 40°, about 1305, apart. The crown thus has a radius of
  // about 4305. The point where it meets a side lies on that same line.
  const double reach = 1000 / std::cos(turn), ends[] = {1000 + side * std::cos(turn), height + side * std::sin(turn)};
  const Element lowerLeft = plan.Point({-4000, 0}), lowerRight = plan.Point({4000, 0}),
                right = plan.Point({4000, height}), left = plan.Point({-4000, height}),
                rightEnd = plan.Point({ends[0], ends[1]}), leftEnd = plan.Point({-ends[0], ends[1]}),
                floor = plan.Join(lowerLeft, lowerRight),
                rightSide = plan.Arc(right, rightEnd, QORMathPoint2D(1000, height)),
                crown = plan.Arc(rightEnd, leftEnd, QORMathPoint2D(0, height - reach * std::sin(turn))),
                leftSide = plan.Arc(leftEnd, left, QORMathPoint2D(-1000, height));
  plan.Join(lowerRight, right);
  plan.Join(left, lowerLeft);
  const QORICst_var width = plan.Drive(CstLength, floor);
  // Both widths are more than the first crown can span, so it has to get a larger radius each
  // time.
  for (const double wanted : {9000.0, 11000.0}) {
    width->SetValue(wanted);
    EXPECT_NEAR(plan.At(right).DistanceTo({wanted - 4000, height}), 0, Near);
    EXPECT_NEAR(plan.At(left).DistanceTo({-4000, height}), 0, Near);
    // The left wall stays at -4000, so the middle moves by half of what is added: for 9000 it is
    // at 500.
    EXPECT_NEAR(plan.At(crown).x, wanted / 2 - 4000, Near);
    for (const Element& each : {rightSide, leftSide}) {
      EXPECT_NEAR(QORI2DCircle_var(each)->GetRadius(), side, Near);
      // Two arcs go over into each other without a bend when their centres are as far apart as
      // their radii differ.
      EXPECT_NEAR(plan.At(each).DistanceTo(plan.At(crown)), QORI2DCircle_var(crown)->GetRadius() - side, Near);
    }
  }
  plan.Drive(CstRadius, crown);
  width->SetValue(14000);
  // The given radius can't grow any more, so the new width is refused and the last good one has to
  // remain.
  EXPECT_NEAR(plan.Get(width), 11000, Near) << "its radius is given";
}

TEST(BowedEdges, StayLevelWhenACornerBelowGetsAnotherRadius) {
  const PlanScene plan;
  const Element leftEnd = plan.Point({0, 16}), foot = plan.Point({16, 0}), right = plan.Point({300, 0}),
                upperRight = plan.Point({300, 200}), upperLeft = plan.Point({0, 200}),
                side = plan.Join(upperLeft, leftEnd), corner = plan.Arc(leftEnd, foot, QORMathPoint2D(16, 16));
  plan.Join(foot, right);
  plan.Join(right, upperRight);
  plan.Spline(upperRight, {150, 230}, upperLeft);
  plan.Drive(CstLength, side);
  // The side keeps its given length of 184. If the lower edge stays, the upper left corner is
  // pushed from 200 to 208, and the upper right one, which has no size of its own, must follow.
  plan.Drive(CstRadius, corner)->SetValue(24);
  EXPECT_NEAR(plan.At(upperLeft).y, plan.At(upperRight).y, Near);
}

TEST(BowedEdges, ShareTheNewLengthOfTheirBoard) {
  constexpr int count = 4;
  constexpr double pitch = 60, height = 150;
  const PlanScene plan;
  const Element left = plan.Point({0, 0}), right = plan.Point({count * pitch, 0}), lower = plan.Join(left, right);
  std::vector<Element> tops;
  for (int i = 0; i <= count; ++i) tops.push_back(plan.Point({i * pitch, height}));
  // Drawn from right to left, in the direction in which the outline runs along its top. The
  // centres lie 40 below the joints.
  for (int i = 0; i < count; ++i) plan.Arc(tops[i + 1], tops[i], QORMathPoint2D((i + 0.5) * pitch, height - 40));
  plan.Join(right, tops.back());
  plan.Join(tops.front(), left);
  const QORICst_var length = plan.Drive(CstLength, lower);
  // Wider, narrower and as drawn: the four arcs get 80, 50 and again 60 each. The joints between
  // them must be spread evenly, not just the last one moved.
  for (const double typed : {320.0, 200.0, count * pitch}) {
    length->SetValue(typed);
    for (int i = 0; i <= count; ++i)
      EXPECT_NEAR(plan.At(tops[i]).DistanceTo({i * typed / count, height}), 0, Near) << i << " of " << typed;
  }
}

// The casing of a pump or a turbine: its inlet gets longer, and the arcs stay.
TEST(BowedEdges, StayWhenTheInletOfTheirScrollGetsLonger) {
  const PlanScene plan;
  // Neighbouring arcs have their centres in line with the point they share, so they run on
  // smoothly, with radii of 500, 450 and 400.
  const QORMathPoint2D places[] = {{500, 0}, {0, 500}, {-450, 50}, {-50, -350}, {200, -350}, {200, -700}, {500, -700}};
  std::vector<Element> corners;
  for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
  plan.Arc(corners[0], corners[1], QORMathPoint2D(0, 0));
  plan.Arc(corners[1], corners[2], QORMathPoint2D(0, 50));
  plan.Arc(corners[2], corners[3], QORMathPoint2D(-50, 50));
  plan.Join(corners[3], corners[4]);
  plan.Join(corners[4], corners[5]);
  plan.Drive(CstLength, plan.Join(corners[5], corners[6]));
  const QORICst_var length = plan.Drive(CstLength, plan.Join(corners[0], corners[6]));
  for (const double typed : {800.0, 600.0}) {
    length->SetValue(typed);
    for (int i = 0; i < 7; ++i)
      EXPECT_NEAR(plan.At(corners[i]).DistanceTo({places[i].x, i < 5 ? places[i].y : -typed}), 0, Near)
          << "corner " << i << " of " << typed;
  }
}

// A fanlight on its sill, or the reinforcement along an edge of cloth.
TEST(BowedEdges, KeepTheOnlyEdgeBesideThemInPlace) {
  constexpr double width = 1000, radius = 1200;
  // Each radius starts from a fresh drawing at 1200, so growing and shrinking are tested
  // independently.
  for (const double typed : {1320.0, 1140.0}) {
    const PlanScene plan;
    const Element left = plan.Point({0, 0}), right = plan.Point({width, 0});
    plan.Join(left, right);
    const Element arc =
        plan.Arc(right, left, QORMathPoint2D(width / 2, -std::sqrt(radius * radius - width * width / 4)));
    plan.Drive(CstRadius, arc)->SetValue(typed);
    // The arc could also keep its centre and pull its ends along; they have to stay and the centre
    // has to move.
    EXPECT_NEAR(plan.At(left).DistanceTo({0, 0}), 0, Near) << typed;
    EXPECT_NEAR(plan.At(right).DistanceTo({width, 0}), 0, Near) << typed;
    EXPECT_NEAR(PlanScene::Read(arc, 2), typed, Near);
  }
}

// A valance. Each scallop has its width, as a loft that fits it between posts gives it.
TEST(BowedEdges, StayInLineAndAsRoundAsEachOther) {
  constexpr double width = 400, radius = 260, height = 250;
  // The centres lie this far above the line of the cusps: √(260² - 200²), about 166.
  const double depth = std::sqrt(radius * radius - width * width / 4);
  for (const int count : {2, 3, 5})
    for (int typed = 0; typed < count; ++typed) {
      SCOPED_TRACE(testing::Message() << "number " << typed << " of " << count);
      const PlanScene plan;
      std::vector<Element> cusps = {plan.Point({0, 0})}, arcs;
      std::vector<QORICst_var> widths;
      for (int i = 0; i < count; ++i) {
        cusps.push_back(plan.Point({width * (i + 1), 0}));
        arcs.push_back(plan.Arc(cusps[i], cusps[i + 1], QORMathPoint2D(width * (i + 0.5), depth)));
        widths.push_back(plan.Drive(CstDistance, cusps[i], cusps[i + 1]));
      }
      const Element left = plan.Point({0, height}), right = plan.Point({width * count, height});
      plan.Join(cusps.back(), right);
      plan.Join(right, left);
      plan.Join(left, cusps.front());

      widths[typed]->SetValue(width + 8);
      // Cusps up to the left end of the typed scallop stay, and those behind it move by 8. With
      // number 0 that is all but the first, with the last number only the last.
      for (int i = 0; i <= count; ++i)
        EXPECT_NEAR(plan.At(cusps[i]).DistanceTo({width * i + (i > typed ? 8 : 0), 0}), 0, Near) << "cusp " << i;
      plan.Drive(CstRadius, arcs[typed])->SetValue(radius + 20);
      // The radius was given for one arc, but the others have to take it over, so all of them end
      // at 280.
      for (const Element& arc : arcs) EXPECT_NEAR(PlanScene::Read(arc, 2), radius + 20, Near);
    }
}

// A stave of a barrel, laid flat about its centre line. Each side is drawn in pieces: up to the middle, where its width
// is measured, and with the grooves of the heads also between those.
struct Stave : PlanScene {
  explicit Stave(bool hasGrooves) {
    Line({0, -30}, {0, 530});
    // Heights of the joints from one end to the other. There is an odd number of them in both
    // cases, so the middle one is at size / 2, on which Expect and the test rely.
    for (const double y : hasGrooves ? std::vector<double>{0, 34, 250, 466, 500} : std::vector<double>{0, 250, 500}) {
      const double x = GetHalfWidth(y - 250, 500, 54, 66);
      left.push_back(Point({-x, y}));
      right.push_back(Point({x, y}));
      across.push_back(Join(left.back(), right.back()));
      if (y == 0) continue;
      const double radius = GetRadius(500, 54, 66);
      // Both sides are drawn counter-clockwise, so the right one runs from the previous joint to
      // this one and the left one back. All pieces of a side have the same centre and radius.
      Arc(right.end()[-2], right.back(), QORMathPoint2D(33 - radius, 250));
      Arc(left.back(), left.end()[-2], QORMathPoint2D(radius - 33, 250));
    }
  }
  static double GetRadius(double length, double end, double middle) {
    // How far the side bulges over its length. Widths of 54 and 66 give 6, and with a length of
    // 500 a radius of (250² + 6²) / 12, about 5211.
    const double rise = (middle - end) / 2;
    return (length * length / 4 + rise * rise) / (2 * rise);
  }
  static double GetHalfWidth(double fromMiddle, double length, double end, double middle) {
    const double radius = GetRadius(length, end, middle);
    // Half the width in the middle, less what the arc has fallen there: 33 at the middle and 27 at
    // a distance of 250.
    return middle / 2 - radius + std::sqrt(radius * radius - fromMiddle * fromMiddle);
  }
  void Expect(double length, double end, double middle) const {
    // Heights are taken from the middle joint, so the stave may lie anywhere along its centre
    // line.
    const double level = At(left[left.size() / 2]).y;
    for (std::size_t i = 0; i < left.size(); ++i) {
      const double x = GetHalfWidth(At(left[i]).y - level, length, end, middle);
      EXPECT_NEAR(At(left[i]).x, -x, Near) << "joint " << i;
      EXPECT_NEAR(At(right[i]).x, x, Near) << "joint " << i;
    }
  }

  std::vector<Element> left, right, across;
};

TEST(BowedEdges, InPiecesStayAlikeOnBothSidesOfAStave) {
  for (const bool hasGrooves : {false, true}) {
    SCOPED_TRACE(hasGrooves ? "with grooves" : "without");
    const Stave stave(hasGrooves);
    const Element &low = stave.across.front(), &high = stave.across.back();
    const QORICst_var length = stave.Drive(CstDistance, low, high),
                      middle = stave.Drive(CstLength, stave.across[stave.across.size() / 2]);
    // With both end widths given, the new length has to be met by another radius: about 5636 for
    // 520. When the middle becomes 62, the bulge is 4 and the radius 8452.
    stave.Drive(CstLength, low);
    stave.Drive(CstLength, high);
    length->SetValue(520);
    stave.Expect(520, 54, 66);
    middle->SetValue(62);
    stave.Expect(520, 54, 62);
    // Without grooves there are just three lines across, and the fourth, used below, doesn't
    // exist.
    if (!hasGrooves) continue;
    const QORICst_var grooves[] = {stave.Drive(CstDistance, low, stave.across[1]),
                                   stave.Drive(CstDistance, high, stave.across[3])};
    for (const QORICst_var& groove : grooves) groove->SetValue(30);
    // The grooves slide along the sides, so their widths change but the curve on which their ends
    // lie does not.
    stave.Expect(520, 54, 62);
    EXPECT_NEAR(stave.At(low).y + 30, stave.At(stave.across[1]).y, Near);
    EXPECT_NEAR(stave.At(high).y - 30, stave.At(stave.across[3]).y, Near);
  }
}

}  // namespace
