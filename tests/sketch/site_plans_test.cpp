// Plots, houses, roads and tracks: far from the origin, askew, and with curves that go over into each other.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "tests/sketch/plan_scene.h"

namespace {

// Lengths here are in millimetres, so this is far below anything a drawing shows. It suits scenes
// near the origin only: at coordinates about 9e7, neighbouring doubles are already about 1.5e-8
// apart and errors add up, which is why tests that go there compare with 1e-4.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// The plot of 60 by 40 m lies on a slant, and its kerb has round corners.
TEST(SitePlan, AKerbGetsAnyRadiusFarFromTheOrigin) {
  constexpr double Width = 60000, Depth = 40000, Drawn = 3000;
  for (const double far : {0.0, 9e7}) {
    const PlanScene plan;
    const QORMathPoint2D corner(far, -far);
    // Takes a place in the plot's own frame to the sheet: it is shifted to the corner, then turned
    // about it by 0.3 radians. What is expected can thus be written in plain plot coordinates for
    // both values of far.
    const auto at = [&](double x, double y) { return (corner + QORMathVector2D(x, y)).Rotated(corner, 0.3); };
    const double right = Width - Drawn, top = Depth - Drawn;
    const QORMathPoint2D centres[] = {at(right, Drawn), at(right, top), at(Drawn, top), at(Drawn, Drawn)};
    // Anticlockwise from the lower side on, two ends to each straight: straight i runs from
    // ends[2i] to ends[2i+1], and arc i from there to ends[2i+2]. The order has to match that of
    // the centres.
    const Element ends[] = {plan.Point(at(Drawn, 0)),   plan.Point(at(right, 0)),     plan.Point(at(Width, Drawn)),
                            plan.Point(at(Width, top)), plan.Point(at(right, Depth)), plan.Point(at(Drawn, Depth)),
                            plan.Point(at(0, top)),     plan.Point(at(0, Drawn))};
    Element arcs[4];
    for (int i = 0; i < 4; ++i) {
      plan.Join(ends[2 * i], ends[2 * i + 1]);
      // The modulo closes the outline: for i = 3, the arc runs from ends[7] back to ends[0].
      arcs[i] = plan.Arc(ends[2 * i + 1], ends[(2 * i + 2) % 8], centres[i]);
    }
    const QORICst_var radius = plan.Drive(CstRadius, arcs[0]);
    // One dimension takes all three values in turn, so each solve starts from the result of the
    // one before: 3000 becomes 2500, then 3400, then 5200. Errors that a solve leaves behind would
    // show in the next one.
    for (const double typed : {2500, 3400, 5200}) {
      SCOPED_TRACE(testing::Message() << typed << " at " << far);
      radius->SetValue(typed);
      EXPECT_EQ(PlanScene::Get(radius), typed);
      constexpr double Visible = 1e-4;
      // The place of an arc is its centre. With 2500 typed, it has to be at (57500, 2500) in the
      // plot and the ends at (57500, 0) and (60000, 2500). So the straight sides must stay on
      // their lines while the arc moves along them.
      EXPECT_LT(PlanScene::At(arcs[0]).DistanceTo(at(Width - typed, typed)), Visible);
      EXPECT_LT(PlanScene::At(ends[1]).DistanceTo(at(Width - typed, 0)), Visible);
      EXPECT_LT(PlanScene::At(ends[2]).DistanceTo(at(Width, typed)), Visible);
    }
  }
}

// Bays of 5 m on a kerb, with all their widths given, and maybe a line along their ends. There may be others behind the
// kerb, whose lines go on straight or as in a mirror.
struct ParkingBays : PlanScene {
  // The length of a line along its own slant, whereas the width of a bay is measured square to the
  // lines. Only the widths get dimensions, so nothing but the solver's own care keeps this length.
  static constexpr double Long = 5000;
  static constexpr int Count = 6;
  enum Behind { Nothing, Straight, Mirrored };

  // The member is set before the body runs, which matters since GetSpan() reads the member and not
  // the parameter.
  ParkingBays(double width, double degrees, bool isClosed, Behind behind) : behind(behind) {
    // Six bays need seven lines, hence the loop up to and including Count. Pieces of the kerb and
    // widths exist from the second line on, so kerb[i - 1] and widths[i - 1] lie between the lines
    // i - 1 and i.
    for (int i = 0; i <= Count; ++i) {
      const QORMathPoint2D start = GetStart(i, width, degrees);
      starts.push_back(Point(start));
      if (i > 0) kerb.push_back(Join(starts[i - 1], starts[i]));
      for (const int row : {0, 1}) {
        // The vectors of the second row stay empty then, and Expect() takes that as the sign that
        // there is no such row.
        if (row == 1 && behind == Nothing) continue;
        ends[row].push_back(Point(start + GetSpan(row, degrees)));
        // Both rows start from the same point on the kerb, so the lines behind it hang on those
        // before it.
        lines[row].push_back(Join(starts[i], ends[row][i]));
        if (i > 0 && isClosed) Join(ends[row][i - 1], ends[row][i]);
      }
      // Only the first row is dimensioned. The lines behind the kerb have to follow without any
      // size of their own.
      if (i > 0) widths.push_back(Drive(CstDistance, lines[0][i - 1], lines[0][i]));
    }
  }
  static QORMathPoint2D GetStart(int i, double width, double degrees) {
    return {i * width / std::sin(degrees * QORDegreeToRadian), 0};
  }
  QORMathVector2D GetSpan(int row, double degrees) const {
    const QORMathVector2D span = Towards(degrees * QORDegreeToRadian);
    if (row == 0) return Long * span;
    // Straight goes on in the same line beyond the kerb, so both parts of the span change their
    // sign. In a mirror only the part square to the kerb does.
    return Long * (behind == Straight ? -span : QORMathVector2D(span.x, -span.y));
  }
  // Compares places and not merely sizes: the first line has to begin at the origin still, and the
  // kerb has to stay on the x axis. A result that is right but shifted or turned as a whole fails.
  void Expect(double width, double degrees) const {
    for (int i = 0; i <= Count; ++i) {
      const QORMathPoint2D start = GetStart(i, width, degrees);
      EXPECT_NEAR(At(starts[i]).DistanceTo(start), 0, Near) << i;
      for (const int row : {0, 1}) {
        if (ends[row].empty()) continue;
        EXPECT_NEAR(At(ends[row][i]).DistanceTo(start + GetSpan(row, degrees)), 0, Near) << i << " in row " << row;
      }
    }
  }

  const Behind behind;
  std::vector<Element> starts, ends[2], lines[2], kerb;
  std::vector<QORICst_var> widths;
};

// At 45 degrees, the end of one line is level with the start of the next but one, as bays are twice as long as wide.
TEST(SitePlan, ParkingBaysStayOnTheirKerbAndKeepTheirLength) {
  for (const double degrees : {90, 60, 45})
    for (const bool isClosed : {false, true})
      for (const auto behind : {ParkingBays::Nothing, ParkingBays::Straight, ParkingBays::Mirrored}) {
        // At 90 degrees the span has no part along the kerb, so the mirrored row would be the same
        // as the straight one. Mirrored rows are also drawn only without a line along their ends.
        if (behind == ParkingBays::Mirrored && (degrees == 90 || isClosed)) continue;
        SCOPED_TRACE(testing::Message() << degrees << (isClosed ? " degrees, closed, " : " degrees, open, ") << behind);
        for (const double drawn : {2500, 5000}) {
          const ParkingBays wider(drawn, degrees, isClosed, behind);
          // The widths are typed one after the other, so the bays are uneven until the last one is
          // set, and only the end result is compared. Each step has to leave the sizes typed
          // before it intact.
          for (const QORICst_var& width : wider.widths) width->SetValue(drawn + 100);
          wider.Expect(drawn + 100, degrees);
        }
        if (behind == ParkingBays::Mirrored) continue;
        for (const double typed : {90, 75, 60, 45}) {
          if (typed == degrees) continue;
          SCOPED_TRACE(typed);
          const ParkingBays turned(2500, degrees, isClosed, behind);
          // A single angle is typed, at the first line. The others have to follow because their
          // distances need parallel lines. From 90 to 60 degrees, the starts must spread from 2500
          // to about 2886.75 along the kerb, as the widths stay at 2500.
          turned.Drive(CstAngle, turned.kerb[0], turned.lines[0][0])->SetValue(typed);
          turned.Expect(2500, typed);
        }
      }
}

// Both rows are measured from the walls beside them, and so all of them turn together, but for the kerbs.
TEST(SitePlan, ParkingBaysOnBothSidesOfAnAisleKeepTheirLengthAndTheirKerbs) {
  // Six starts in each row, of which the first and the last belong to the walls. The lines of the
  // bays stand on the four between them, so that each row has five distances.
  constexpr int last = 5;
  constexpr double width = 2500, depth = 16000, length = 5000;
  for (const double typed : {75, 60, 45}) {
    SCOPED_TRACE(typed);
    const PlanScene plan;
    std::vector<PlanScene::Element> kerbs[2], bays, starts[2];
    for (const int row : {0, 1})
      for (int i = 0; i <= last; ++i) {
        starts[row].push_back(plan.Point({i * width, row * depth}));
        if (i > 0) kerbs[row].push_back(plan.Join(starts[row][i - 1], starts[row][i]));
      }
    // The walls join the outermost starts of both rows. They are lines like those of the bays,
    // free to turn, and tie the two rows to each other.
    const PlanScene::Element walls[] = {plan.Join(starts[0][0], starts[1][0]),
                                        plan.Join(starts[0][last], starts[1][last])};
    for (const int row : {0, 1}) {
      // The distances form a chain from the first wall over each bay to the second wall. Both
      // chains hang on the same two walls, and that is how the angle typed in one row gets to the
      // other.
      PlanScene::Element before = walls[0];
      for (int i = 1; i < last; ++i) {
        // Both rows point into the aisle, the lower one upwards and the upper one downwards: 16000
        // less twice 5000 leaves 6000 between their ends.
        bays.push_back(plan.Join(starts[row][i], plan.Point({i * width, row == 0 ? length : depth - length})));
        plan.Drive(CstDistance, before, bays.back());
        before = bays.back();
      }
      plan.Drive(CstDistance, before, walls[1]);
    }
    // Holds the kerbs 16000 apart. The walls get longer when they slant, so their length couldn't
    // do it.
    plan.Drive(CstDistance, kerbs[0][1], kerbs[1][1]);
    plan.Drive(CstAngle, kerbs[0][1], bays[0])->SetValue(typed);
    for (const PlanScene::Element& bay : bays) {
      const QORMathVector2D span = PlanScene::GetSpan(bay);
      EXPECT_NEAR(span.Norm(), length, Near);
      // The upper row points down, so the sign is dropped. At 60 degrees, a line of 5000 reaches
      // about 4330.13 from its kerb.
      EXPECT_NEAR(std::abs(span.y), length * std::sin(typed * QORDegreeToRadian), Near);
    }
    // Only the height is compared, since the starts have to slide along their kerbs when the lines
    // slant.
    for (const int row : {0, 1})
      for (const PlanScene::Element& start : starts[row]) EXPECT_NEAR(PlanScene::At(start).y, row * depth, Near);
  }
}

// Its corners are round about those of a climbing frame, which may have slanting sides, or about the legs of a swing.
TEST(SitePlan, ASafetyZoneGrowsAboutWhatItSurrounds) {
  constexpr double Drawn = 1500;
  const std::vector<QORMathPoint2D> frames[] = {{{0, 0}, {2200, 0}, {2200, 1000}, {0, 1000}},
                                                {{0, 0}, {2000, 0}, {1600, 1200}, {300, 1200}}};
  for (const std::vector<QORMathPoint2D>& frame : frames)
    for (const bool isRadius : {false, true})
      for (const char* const kind : {"free", "fixed", "open"})
        for (const double typed : {1200, 1800}) {
          SCOPED_TRACE(testing::Message()
                       << typed << ", " << frame[1].x << ", " << kind << (isRadius ? ", radius" : ", distance"));
          // The kind is a plain C string. Comparing it with a std::string compares the letters,
          // where two pointers would compare addresses.
          const bool isFixed = kind == std::string("fixed"), isOpen = kind == std::string("open");
          const std::size_t count = frame.size();
          // The unit vector that points out of the frame, square to a side. The corners run
          // anticlockwise, so the left of a side is inside and the sign is turned: side 0 runs
          // along (1, 0) and gets (0, -1). The index may be beyond the last side, as both corners
          // are taken modulo the count.
          const auto getOut = [&](std::size_t side) {
            return -1 * Turned(Unit(frame[(side + 1) % count] - frame[side % count]));
          };
          const PlanScene plan;
          std::vector<Element> corners, sides, ends, arcs, edges;
          for (const QORMathPoint2D& corner : frame) corners.push_back(plan.Point(corner));
          for (std::size_t i = 0; i < count; ++i) {
            // Open leaves out the side from the last corner back to the first. The zone is still
            // drawn all round, so its last edge has no side of the frame beside it.
            if (!isOpen || i + 1 < count) sides.push_back(plan.Join(corners[i], corners[(i + 1) % count]));
            // Two ends for each corner: first the one beside the side that arrives, then the one
            // beside the side that leaves. Adding count before taking 1 keeps the unsigned index
            // from wrapping at corner 0, where the side before is the last one.
            for (const std::size_t side : {i + count - 1, i})
              ends.push_back(plan.Point(frame[i] + Drawn * getOut(side)));
          }
          for (std::size_t i = 0; i < count; ++i) {
            // The centre is the corner of the frame itself and not a copy of its place, which ties
            // the zone to the frame. Arc i bends about corner i, and edge i then runs beside side
            // i to the next arc.
            arcs.push_back(plan.Arc(ends[2 * i], ends[2 * i + 1], corners[i]));
            edges.push_back(plan.Join(ends[2 * i + 1], ends[(2 * i + 2) % ends.size()]));
          }
          if (isFixed) std::ranges::for_each(corners, PlanScene::Fix);
          // Either way one size drives the whole zone, and no other dimension says that the
          // remaining arcs and edges should follow.
          const QORICst_var size =
              isRadius ? plan.Drive(CstRadius, arcs[0]) : plan.Drive(CstDistance, sides[0], edges[0]);
          size->SetValue(typed);
          EXPECT_EQ(PlanScene::Get(size), typed);
          for (std::size_t i = 0; i < count; ++i) {
            // The frame has to stay put in all three kinds, also where nothing fixes it: it is the
            // zone that moves.
            EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(frame[i]), Near) << i;
            // Each end lies straight out from its corner. With 1800 typed, the one beside side 0
            // goes from (0, -1500) to (0, -1800).
            EXPECT_LT(PlanScene::At(ends[2 * i + 1]).DistanceTo(frame[i] + typed * getOut(i)), Near) << i;
          }
        }
}

// It begins on the arcs of the zone around the tower, whose ends slide.
TEST(SitePlan, TheZoneOfASlideGetsWiderBesideItsTower) {
  constexpr double Radius = 1500, Low = -750, High = 1750, End = 6500;
  const QORMathPoint2D frame[] = {{0, 0}, {2200, 0}, {2200, 1000}, {0, 1000}};
  // The place on the right of the zone's round corners at a given height: below zero on the arc
  // about (2200, 0), otherwise on the one about (2200, 1000). At -750 and at 1750 it is 750 above
  // or below the centre, so x is 2200 + 1299.04 for both.
  const auto onArc = [&](double y) {
    const QORMathPoint2D& corner = frame[y < 0 ? 1 : 2];
    return QORMathPoint2D(corner.x + std::sqrt(Radius * Radius - (y - corner.y) * (y - corner.y)), y);
  };
  for (const double typed : {2100, 2900}) {
    SCOPED_TRACE(typed);
    const PlanScene plan;
    std::vector<Element> corners;
    for (const QORMathPoint2D& corner : frame) corners.push_back(plan.Point(corner));
    for (const std::size_t i : {0, 1, 2, 3}) plan.Join(corners[i], corners[(i + 1) % 4]);
    // The outline of the zone from its lower left end to its upper left one. It is open on the
    // left, and the slide sits between ends[2] and ends[5], which are the ends of the two arcs.
    const Element ends[] = {plan.Point({0, -Radius}),
                            plan.Point({2200, -Radius}),
                            plan.Point(onArc(Low)),
                            plan.Point({End, Low}),
                            plan.Point({End, High}),
                            plan.Point(onArc(High)),
                            plan.Point({2200, 1000 + Radius}),
                            plan.Point({0, 1000 + Radius})};
    plan.Join(ends[0], ends[1]);
    plan.Arc(ends[1], ends[2], corners[1]);
    const Element first = plan.Join(ends[2], ends[3]);
    plan.Join(ends[3], ends[4]);
    const Element second = plan.Join(ends[4], ends[5]);
    plan.Arc(ends[5], ends[6], corners[2]);
    plan.Join(ends[6], ends[7]);
    // Drawn 2500 apart, so that 2100 makes the slide's zone narrower and 2900 makes it wider.
    plan.Drive(CstDistance, first, second)->SetValue(typed);
    for (const std::size_t i : {0, 1, 2, 3}) EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(frame[i]), Near) << i;
    // The lower edge stays at -750, and the upper one goes along its arc. With 2100 typed, it gets
    // to a height of 1350, where x is about 3658.6. The arc thus gets longer or shorter, but keeps
    // its radius and centre.
    EXPECT_LT(PlanScene::At(ends[5]).DistanceTo(onArc(Low + typed)), Near);
    // The other end of that arc, where it meets the straight edge above the tower, mustn't slide
    // along.
    EXPECT_LT(PlanScene::At(ends[6]).DistanceTo({2200, 1000 + Radius}), Near);
  }
}

// The line about a basket, on a court that gets another width: the basket stays before the wall, and both ends of the
// arc lie as far from it. How far the basket is from the sides isn't given.
TEST(SitePlan, ALineAboutABasketStaysStraightBeforeTheWall) {
  constexpr double Length = 14000, Width = 15000, Aside = 900, Radius = 6750, Before = 1575;
  // How far from the wall the arc meets the side lines. Each line is width / 2 - 900 from the
  // middle: 6600 as drawn, which gives 1575 + 1415.1. For 14000 it is 6100 and gives about
  // 4465.07. The root needs a width of at most 15300, and the widest one typed is 15200.
  const auto getReach = [](double width) {
    return Before + std::sqrt(Radius * Radius - (width / 2 - Aside) * (width / 2 - Aside));
  };
  for (const bool hasDistance : {false, true})  // of the basket from the wall
    for (const double typed : {14000, 14700, 15200}) {
      SCOPED_TRACE(testing::Message() << typed << ", " << hasDistance);
      const PlanScene plan;
      const Element corners[] = {plan.Point({0, 0}), plan.Point({Length, 0}), plan.Point({Length, Width}),
                                 plan.Point({0, Width})};
      // The feet part the wall in three, so that the side lines hang on points of it.
      const Element feet[] = {plan.Point({0, Aside}), plan.Point({0, Width - Aside})};
      const Element ends[] = {plan.Point({getReach(Width), Aside}), plan.Point({getReach(Width), Width - Aside})};
      const Element basket = plan.Point({Before, Width / 2});
      const Element lower = plan.Join(corners[0], corners[1]), upper = plan.Join(corners[2], corners[3]);
      plan.Join(corners[1], corners[2]);
      plan.Join(corners[0], feet[0]);
      const Element wall = plan.Join(feet[0], feet[1]);
      plan.Join(feet[1], corners[3]);
      const Element sides[] = {plan.Join(feet[0], ends[0]), plan.Join(feet[1], ends[1])};
      // The arc has the point of the basket as its centre, and the hole is drawn about the same
      // point. What moves the one moves all three.
      const Element arc = plan.Arc(ends[0], ends[1], basket);
      plan.Hole(basket, 225);
      plan.Drive(CstRadius, arc);
      plan.Drive(CstDistance, lower, sides[0]);
      plan.Drive(CstDistance, upper, sides[1]);
      if (hasDistance) plan.Drive(CstDistance, wall, basket);
      plan.Drive(CstDistance, lower, upper)->SetValue(typed);
      // The lower side stays where it is, so the middle is at half the typed width: for 14000 the
      // basket belongs at (1575, 7000), whether or not its distance from the wall is given.
      EXPECT_LT(PlanScene::At(basket).DistanceTo({Before, typed / 2}), Near);
      EXPECT_LT(PlanScene::At(ends[0]).DistanceTo({getReach(typed), Aside}), Near);
      EXPECT_LT(PlanScene::At(ends[1]).DistanceTo({getReach(typed), typed - Aside}), Near);
    }
}

// The arc before a penalty area begins and ends on its line, and has its centre in a spot of its own.
TEST(SitePlan, AnArcBeforeAPenaltyAreaStaysAboutItsSpot) {
  constexpr double Side = 34000, Deep = 16500, Half = 20160, GoalDeep = 5500, GoalHalf = 9160, Spot = 11000,
                   Radius = 9150, Flag = 1000;
  // Half the chord that the front line cuts from the circle about the spot. As drawn, the front is
  // 5500 beyond the spot, which gives about 7312.49. At 15000 it is about 8229.37 and at 18000
  // about 5892.58, so the ends have to slide along the front.
  const auto getHalf = [](double deep) { return std::sqrt(Radius * Radius - (deep - Spot) * (deep - Spot)); };
  for (const double typed : {15000, 18000}) {
    SCOPED_TRACE(typed);
    const PlanScene plan;
    // Draws a chain of lines through the points and returns them in that order: line k runs from
    // points[k] to points[k + 1]. The callers below pick their line by that index.
    const auto join = [&plan](const std::vector<Element>& points) {
      std::vector<Element> lines;
      for (std::size_t i = 1; i < points.size(); ++i) lines.push_back(plan.Join(points[i - 1], points[i]));
      return lines;
    };
    const Element corner = plan.Point({0, -Side}), spot = plan.Point({Spot, 0});
    const Element flag[] = {plan.Point({Flag, -Side}), plan.Point({0, Flag - Side})};
    const Element feet[] = {plan.Point({0, -Half}), plan.Point({0, -GoalHalf}), plan.Point({0, GoalHalf}),
                            plan.Point({0, Half})};
    const Element ends[] = {plan.Point({Deep, -getHalf(Deep)}), plan.Point({Deep, getHalf(Deep)})};
    // The goal line is in pieces, parted by the feet of both areas. The one picked here runs from
    // the corner arc to the first foot.
    const Element goal = join({flag[1], feet[0], feet[1], feet[2], feet[3]})[0];
    join({corner, flag[0]});
    // The ends of the arc are points of the front line and part it in three. The piece picked is
    // the one from the corner of the area to the first end of the arc.
    const Element front =
        join({feet[0], plan.Point({Deep, -Half}), ends[0], ends[1], plan.Point({Deep, Half}), feet[3]})[1];
    join({feet[1], plan.Point({GoalDeep, -GoalHalf}), plan.Point({GoalDeep, GoalHalf}), feet[2]});
    plan.Arc(ends[0], ends[1], spot);
    plan.Hole(spot, 110);
    plan.Arc(flag[0], flag[1], corner);
    // Keeps the spot 11000 from the goal line. Without this size, it would be open whether the
    // spot goes along with the front.
    plan.Drive(CstDistance, goal, spot);
    plan.Drive(CstDistance, goal, front)->SetValue(typed);
    // Found from a foot that was drawn at -Half, so the result may have slid along the goal line
    // as a whole. The places below are still compared in level coordinates, which shows when
    // something turns.
    const QORMathPoint2D middle = PlanScene::At(feet[0]) + QORMathVector2D(0, Half);  // of the goal line
    EXPECT_LT(PlanScene::At(spot).DistanceTo(middle + QORMathVector2D(Spot, 0)), Near);
    EXPECT_LT(PlanScene::At(ends[0]).DistanceTo(middle + QORMathVector2D(typed, -getHalf(typed))), Near);
    EXPECT_LT(PlanScene::At(ends[1]).DistanceTo(middle + QORMathVector2D(typed, getHalf(typed))), Near);
  }
}

// Both edges of a line on the floor of a hall get another radius, so that it is as broad as before: that of a goal
// area, which is round about both posts and may be measured from the goal, and the one about a basket, which has
// corners.
TEST(SitePlan, ABroadLineStaysAsBroadWithAnotherRadius) {
  constexpr double Wall = 9000, Broad = 50, Post = 1500, Aside = 6600, Before = 1575;
  enum Kind { Basket, Goal, GoalFromWall };
  for (const Kind kind : {Basket, Goal, GoalFromWall})
    for (const double typed : {kind == Basket ? 6700 : 5500, 7240}) {
      SCOPED_TRACE(testing::Message() << kind << ", " << typed);
      const PlanScene plan;
      std::vector<Element> feet[2], arcs, fronts;  // on both sides of the middle; the outer edge comes first
      for (const double inwards : {0.0, Broad}) {
        const double radius = (kind == Basket ? 6750 : 6000) - inwards, aside = Aside - inwards;
        // For the basket, reach is where the arc meets the side lines: 1575 + 1415.1 for the outer
        // edge. For the goal, the front is one radius from the wall and as long as the posts are
        // apart, and the feet are a radius beyond the posts: 1500 + 6000 = 7500.
        const double reach = kind == Basket ? Before + std::sqrt(radius * radius - aside * aside) : radius,
                     end = kind == Basket ? aside : Post, foot = kind == Basket ? aside : Post + radius;
        const Element ends[] = {plan.Point({reach, -end}), plan.Point({reach, end})};
        for (const int side : {0, 1}) feet[side].push_back(plan.Point({0, side ? foot : -foot}));
        if (kind == Basket) {
          // The centre is given as a place, not as an element, so the two edges share no point for
          // their centres. That they stay about one centre has to come from the solver, and the
          // last check below looks for it.
          arcs.push_back(plan.Arc(ends[0], ends[1], QORMathPoint2D(Before, 0)));
          for (const int side : {0, 1}) plan.Join(feet[side].back(), ends[side]);
        } else {
          // A goal area has two arcs, one about each post, with a straight front between them.
          // Only the first goes into arcs, so arcs[0] is the outer edge and arcs[1] the inner one
          // for each kind.
          arcs.push_back(plan.Arc(feet[0].back(), ends[0], QORMathPoint2D(0, -Post)));
          plan.Arc(ends[1], feet[1].back(), QORMathPoint2D(0, Post));
          fronts.push_back(plan.Join(ends[0], ends[1]));
        }
      }
      // The wall is drawn in five pieces from end to end: to the outer foot, across the breadth of
      // the line, between the inner feet, and the same again on the other side. The feet of both
      // edges are thus joined by the wall.
      const Element wall = plan.Join(plan.Point({0, -Wall}), feet[0][0]);
      for (const int side : {0, 1}) plan.Join(feet[side][0], feet[side][1]);
      plan.Join(feet[0][1], feet[1][1]);
      plan.Join(feet[1][0], plan.Point({0, Wall}));
      (kind == GoalFromWall ? plan.Drive(CstDistance, wall, fronts[0]) : plan.Drive(CstRadius, arcs[0]))
          ->SetValue(typed);
      EXPECT_NEAR(PlanScene::Read(arcs[0], 2), typed, Near);
      // With 7240 typed for the outer edge, the inner one has to get 7190, though no size says so.
      EXPECT_NEAR(PlanScene::Read(arcs[1], 2), typed - Broad, Near);
      EXPECT_LT(PlanScene::At(arcs[1]).DistanceTo(PlanScene::At(arcs[0])), Near);
    }
}

// One with a radius of 700 goes over into one of 420, between two straight tracks.
TEST(SitePlan, ACurveOfATrackTakesAnotherRadiusBesideTheNextCurve) {
  constexpr double Flat = 700, Sharp = 420, Meeting = 0.3, End = 1;  // radians from the first track on
  // The place on a left-hand curve where the track heads by turn radians. At 0 that is straight
  // below the centre, so the first curve starts at the origin and leads along the x axis.
  const auto onCurve = [](const QORMathPoint2D& centre, double radius, double turn) {
    return centre + radius * QORMathVector2D(std::sin(turn), -std::cos(turn));
  };
  // Two curves go over into each other without a kink when their centres and the joint lie on one
  // line. So the sharp centre is put on the radius to the meeting, 700 - 420 = 280 from the flat
  // centre.
  const QORMathPoint2D flatCentre(0, Flat), meeting = onCurve(flatCentre, Flat, Meeting),
                                            sharpCentre = onCurve(flatCentre, Flat - Sharp, Meeting),
                                            end = onCurve(sharpCentre, Sharp, End);
  for (const double turn : {0.0, 0.3})
    for (const bool hasLength : {false, true})
      for (const double typed : {380, 440, 600}) {
        SCOPED_TRACE(testing::Message() << typed << " at " << turn << (hasLength ? ", a length is given" : ""));
        const PlanScene plan;
        const auto add = [&](const QORMathPoint2D& place) { return plan.Point(place.Rotated({}, turn)); };
        const Element joints[] = {add({-200, 0}), add({0, 0}), add(meeting), add(end), add(end + 200 * Towards(End))};
        plan.Join(joints[0], joints[1]);
        const Element flat = plan.Arc(joints[1], joints[2], flatCentre.Rotated({}, turn)),
                      sharp = plan.Arc(joints[2], joints[3], sharpCentre.Rotated({}, turn)),
                      last = plan.Join(joints[3], joints[4]);
        // Stays null where no length is given, and the last check asks for that.
        const QORICst_var radius = plan.Drive(CstRadius, sharp),
                          length = hasLength ? plan.Drive(CstLength, last) : QORICst_var();
        radius->SetValue(typed);
        EXPECT_EQ(PlanScene::Get(radius), typed);
        QORMathPoint2D at[5];
        for (const int i : {0, 1, 2, 3, 4}) at[i] = PlanScene::At(joints[i]);
        const QORMathPoint2D centres[] = {PlanScene::At(flat), PlanScene::At(sharp)};
        EXPECT_NEAR(at[3].DistanceTo(centres[1]), typed, Near);
        // The first straight has to stay square to the radius at its joint, so the flat curve
        // still begins without a kink. No radius is expected of that curve, as it may have to
        // change.
        EXPECT_NEAR(Unit(at[1] - at[0]) * (at[1] - centres[0]), 0, Near);
        // Zero only while the meeting and both centres are on one line, which is the rule by which
        // the curves were drawn.
        EXPECT_NEAR(Cross(Unit(at[2] - centres[0]), at[2] - centres[1]), 0, Near);
        EXPECT_NEAR(Unit(at[4] - at[3]) * (at[3] - centres[1]), 0, Near);
        EXPECT_NEAR(QORMathVector2D(1, 0).GetOrientedAngleTo(at[4] - at[3]), End + turn, 1e-6) << "the straight turns";
        if (length) {
          EXPECT_NEAR(at[4].DistanceTo(at[3]), 200, Near);
        }
      }
}

// Its kerbs are bent about one centre, and the length of one leg is given.
TEST(SitePlan, ABentPathGetsWiderOnBothLegsAndStaysLevel) {
  constexpr double Drawn = 2000, Radius = 5000, Leg = 10000;
  struct Path : PlanScene {
    // Each leg from its end to the bend: the inner kerb, then the outer one. The first leg is level.
    Element centre = Point({Leg, Drawn + Radius}),
            ends[2][2][2] = {{{Point({0, Drawn}), Point({Leg, Drawn})}, {Point({0, 0}), Point({Leg, 0})}},
                             {{Point({Leg + Radius, 2 * Leg}), Point({Leg + Radius, Drawn + Radius})},
                              {Point({Leg + Radius + Drawn, 2 * Leg}), Point({Leg + Radius + Drawn, Drawn + Radius})}}},
            kerbs[2][2], arcs[2];
    Path() {
      // Both arcs take the same centre: 5000 to the inner kerb and 7000 to the outer one. They
      // share the points of the bend with the kerbs.
      for (const int side : {0, 1}) {
        for (const int leg : {0, 1}) kerbs[leg][side] = Join(ends[leg][side][0], ends[leg][side][1]);
        arcs[side] = Arc(ends[0][side][1], ends[1][side][1], centre);
      }
      // A line across each open end, so that the two kerbs of a leg are joined there too.
      for (const int leg : {0, 1}) Join(ends[leg][0][0], ends[leg][1][0]);
    }
    // Measured from point to point at the open end. It is the true width only as long as that end
    // is square to the kerbs, so a slanting end would show here as well.
    double GetWidth(int leg) const { return At(ends[leg][0][0]).DistanceTo(At(ends[leg][1][0])); }
  };
  for (const int leg : {0, 1})
    for (const double typed : {1700.0, 2400.0}) {
      SCOPED_TRACE(testing::Message() << "leg " << leg << " gets " << typed);
      const Path path;
      const QORICst_var width = path.Drive(CstDistance, path.kerbs[leg][0], path.kerbs[leg][1]);
      // The outer kerb of the leg whose width isn't typed. Its length has to last although the
      // bend beside it moves.
      const QORICst_var length = path.Drive(CstLength, path.kerbs[1 - leg][1]);
      const double before = PlanScene::Get(length);
      width->SetValue(typed);
      EXPECT_NEAR(path.GetWidth(0), typed, Near);
      // The width is typed on one leg alone, and both have to get it, as a common centre is what
      // bends the two kerbs.
      EXPECT_NEAR(path.GetWidth(1), typed, Near);
      EXPECT_NEAR(PlanScene::At(path.ends[1 - leg][1][0]).DistanceTo(PlanScene::At(path.ends[1 - leg][1][1])), before,
                  Near);
      for (const int side : {0, 1})
        for (const int of : {0, 1}) {
          const QORMathVector2D kerb = PlanScene::At(path.ends[of][side][1]) - PlanScene::At(path.ends[of][side][0]);
          EXPECT_NEAR(of == 0 ? kerb.y : kerb.x, 0, Near) << "kerb " << side << " of leg " << of;
        }
    }
}

// Each piece of its kerb goes over into those of two paths, which lead on beyond the sheet.
TEST(SitePlan, ARoundPlaceStaysOneWhenItGetsAnotherRadius) {
  constexpr double Radius = 3000, Half = 750, End = 8000;
  for (const int paths : {2, 3, 4})
    for (const double typed : {2600.0, 3500.0}) {
      SCOPED_TRACE(testing::Message() << paths << " paths, radius " << typed);
      const PlanScene plan;
      const Element centre = plan.Point({0, 0});
      // A place as seen from a path, along its axis and to its left, turned to where the path
      // lies. Path number paths gets a full turn and is path 0 again, so the loop below may ask
      // for i + 1 without a wrap.
      const auto at = [paths](int path, double along, double aside) {
        return QORMathPoint2D(along, aside).Rotated({}, 2 * QORPI * path / paths);
      };
      std::vector<Element> kerbs, pieces;
      for (int i = 0; i < paths; ++i) {
        // A kerb is 750 from the axis of its path and meets the circle of 3000 at about 2904.74
        // along it.
        const double mouth = std::sqrt(Radius * Radius - Half * Half);
        // A piece of the round kerb runs anticlockwise from the left kerb of one path to the right
        // kerb of the next. All pieces share one centre but are separate arcs, and only the first
        // gets a radius.
        const Element start = plan.Point(at(i, mouth, Half)), end = plan.Point(at(i + 1, mouth, -Half));
        kerbs.push_back(plan.Join(start, plan.Point(at(i, End, Half))));
        kerbs.push_back(plan.Join(end, plan.Point(at(i + 1, End, -Half))));
        pieces.push_back(plan.Arc(start, end, centre));
      }
      plan.Drive(CstRadius, pieces[0])->SetValue(typed);
      EXPECT_NEAR(plan.At(centre).DistanceTo({}), 0, Near);
      for (const Element& piece : pieces) EXPECT_NEAR(plan.Read(piece, 2), typed, Near);
      for (const Element& kerb : kerbs) {
        const QORMathVector2D way = Unit(plan.GetSpan(kerb));
        // The cross product with a unit vector is the distance of the kerb's line from the origin.
        // It has to stay 750, or the mouths would have taken the path's width along.
        EXPECT_NEAR(std::abs(Cross(way, plan.At(kerb) - QORMathPoint2D())), Half, Near) << "a path got another width";
        EXPECT_NEAR(plan.At(kerb).DistanceTo({}), typed, Near);
      }
    }
}

// Its kerbs are open at both ends, and bent about common centres: first to the left, then to the right, with or without
// a straight between.
struct Road : PlanScene {
  static constexpr double Width = 6500, Lengths[] = {80000, 50000, 30000}, Radii[] = {60000, 100000},
                          Turns[] = {40, -25};
  // The first index is the leg or the bend, the second one the side. Without a middle straight,
  // kerbs[1] stays null, and callers have to ask before they use it.
  Element kerbs[3][2], arcs[2][2];  // the right one, then the left one
  Road(double degrees, bool hasMiddle) {
    QORMathPoint2D axis(3.5e7, 5.8e7);
    Element centre, bends[2];  // where each kerb begins to bend
    for (const int leg : {0, 1, 2}) {
      const QORMathVector2D along = QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(1, 0);
      // Without the middle, the second leg has no length: each side then has a single point there,
      // in which the first arc ends and the second one begins. That makes the S.
      const bool isStraight = leg != 1 || hasMiddle;
      const QORMathPoint2D end = isStraight ? axis + Lengths[leg] * along : axis;
      for (const int side : {0, 1}) {
        const QORMathVector2D aside = (side - 0.5) * Width * Turned(along);
        const Element first = Point(axis + aside), last = isStraight ? Point(end + aside) : first;
        if (isStraight) kerbs[leg][side] = Join(first, last);
        // Arcs run anticlockwise, so a bend to the right takes its two points in the opposite
        // order.
        if (leg > 0)
          arcs[leg - 1][side] = Turns[leg - 1] > 0 ? Arc(bends[side], first, centre) : Arc(first, bends[side], centre);
        bends[side] = last;
      }
      // Nothing bends behind the last leg, and Radii and Turns have only two entries.
      if (leg == 2) break;
      // The radii hold for the axis of the road. A bend to the left has its centre on the left, so
      // its right kerb gets 60000 + 3250 = 63250 and its left one 56750.
      const QORMathPoint2D middle = end + std::copysign(Radii[leg], Turns[leg]) * Turned(along);
      centre = Point(middle);
      axis = end.Rotated(middle, Turns[leg] * QORDegreeToRadian);
      // The parameter serves as the heading of the current leg from here on: starting from 0, the
      // legs head by 0, 40 and 15 degrees.
      degrees += Turns[leg];
    }
  }
  QORMathLine2D GetLine(int leg, int side) const {
    const Element& kerb = kerbs[leg][side];
    return {At(kerb), QORMathDirection2D(GetSpan(kerb))};
  }
};

// Types one size of a road and then looks at all its legs: both kerbs have to be parallel and the
// right distance apart. Headings, the start and the lines of the outer legs are compared only
// where the typed size should leave them alone.
TEST(SitePlan, ARoadStaysOneStripInItsBends) {
  const struct {
    const char* what;
    // For a radius or an angle this is the number of the bend, for the other kinds that of the
    // leg. The last column is the width that all legs should have afterwards.
    int kind, leg;
    double typed, width;
  } cases[] = {{"first width", CstDistance, 0, 7500, 7500},        {"last width", CstDistance, 2, 5800, 5800},
               {"length", CstLength, 1, 57000, Road::Width},       {"first length", CstLength, 0, 92000, Road::Width},
               {"last length", CstLength, 2, 40000, Road::Width},  {"radius", CstRadius, 0, 50000, Road::Width},
               {"next radius", CstRadius, 1, 115000, Road::Width}, {"angle", CstAngle, 0, 46, Road::Width},
               {"next angle", CstAngle, 1, 20, Road::Width}};
  for (const auto& [degrees, hasMiddle] : {std::pair(0.0, true), std::pair(20.0, true), std::pair(20.0, false)})
    for (const auto& [what, kind, leg, typed, width] : cases) {
      // There is no kerb on leg 1 in the S, and an angle needs one beside it. The second radius is
      // left out along with them.
      if (!hasMiddle && (leg == 1 || kind == CstAngle)) continue;
      SCOPED_TRACE(testing::Message() << what << " at " << degrees << " degrees" << (hasMiddle ? "" : ", one S"));
      const Road road(degrees, hasMiddle);
      // The size is on the right kerb or its arc. The first radius is therefore drawn as 63250 and
      // typed as 50000, and not counted from the 60000 of the axis.
      const Element& first = kind == CstRadius ? road.arcs[leg][0] : road.kerbs[leg][0];
      const Element second = kind == CstDistance ? road.kerbs[leg][1]
                             : kind == CstAngle  ? road.kerbs[leg + 1][0]
                                                 : Element();
      const QORICst_var value = road.Drive(kind, first, second);
      // Has to be read before the value is typed: these are the lines on which the first and the
      // last leg must still lie after a change of radius.
      const QORMathLine2D before[] = {road.GetLine(0, 0), road.GetLine(2, 0)};
      value->SetValue(typed);
      constexpr double Visible = 1e-4;
      EXPECT_NEAR(PlanScene::Get(value), typed, Visible);
      double way = degrees;
      // The heading goes on before a null leg is skipped. Otherwise the last leg of the S would be
      // compared with 20 + 40 degrees instead of 20 + 40 - 25.
      for (const int each : {0, 1, 2}) {
        const double drawn = way;
        if (each < 2) way += Road::Turns[each];
        if (!road.kerbs[each][0]) continue;
        const QORMathLine2D right = road.GetLine(each, 0), left = road.GetLine(each, 1);
        EXPECT_NEAR(Cross(right.GetDirection(), left.GetDirection()), 0, 1e-8) << "leg " << each;
        EXPECT_NEAR(right.DistanceTo(left.GetOrigin()), width, Visible) << "leg " << each;
        if (kind != CstAngle) {
          EXPECT_NEAR(QORMathVector2D(1, 0).AngleTo(right.GetDirection()), drawn, 1e-6) << "leg " << each;
        }
        // Both kerbs of the first leg began side by side. The way between their starts has no part
        // along the road as long as neither has become longer than the other at its open end.
        if (kind != CstAngle && each == 0 && hasMiddle) {
          EXPECT_NEAR((left.GetOrigin() - right.GetOrigin()) * right.GetDirection(), 0, Visible) << "one begins later";
        }
        // With another radius, the bend slides along the straights beside it. The outer legs may
        // get longer or shorter, but have to stay on their old lines. Dividing by 2 takes leg 0 to
        // entry 0 and leg 2 to entry 1.
        if (kind == CstRadius && hasMiddle && each != 1) {
          EXPECT_NEAR(before[each / 2].DistanceTo(right.GetOrigin()), 0, Visible) << "leg " << each;
        }
      }
    }
}

// Where its outer kerb begins to bend is fixed.
TEST(SitePlan, ARoadTurnsNowhereBesideAFixedPoint) {
  const Road road(0, true);
  // This point belongs both to the left kerb and to the arc that follows it. The radius typed is
  // that of the right kerb, drawn as 63250, so the fixed point and the change are on different
  // sides of the road.
  road.Fix(QORFields(road.kerbs[0][1]).GetObject("EndPoint"));
  const QORICst_var radius = road.Drive(CstRadius, road.arcs[0][0]);
  radius->SetValue(75000);
  EXPECT_EQ(PlanScene::Get(radius), 75000);
  double way = 0;
  for (const int leg : {0, 1, 2}) {
    for (const int side : {0, 1})
      EXPECT_NEAR(QORMathVector2D(1, 0).AngleTo(road.GetLine(leg, side).GetDirection()), way, 1e-6) << leg << side;
    if (leg < 2) way += Road::Turns[leg];
  }
}

// Both of its kerbs are beside another one, and yet its first leg turns, on which nothing hangs.
TEST(SitePlan, TheEndOfARoadTurnsBeforeAllBehindItsBend) {
  for (const int first : {0, 1}) {
    const Road road(0, true);
    const QORMathPoint2D last = PlanScene::At(road.kerbs[2][0]);
    // The first index is the leg, so these are the right kerbs before and behind the first bend,
    // picked in either order. Adding 5 to the value that is read works for both, whatever angle
    // the order gives.
    const QORICst_var angle = road.Drive(CstAngle, road.kerbs[first][0], road.kerbs[1 - first][0]);
    angle->SetValue(PlanScene::Get(angle) + 5);
    EXPECT_NEAR(PlanScene::At(road.kerbs[2][0]).DistanceTo(last), 0, 1e-4) << first;
  }
}

// Four kerbs of a road that bends to the right and then to the left.
struct Kerbs : PlanScene {
  // All four share both centres. About the first, which bends to the right, their radii are 60,
  // 68, 76 and 84. The next is on the other side, so there they are 140, 132, 124 and 116.
  Kerbs() {
    const QORMathVector2D leg = 70 * Towards(-0.8);
    const Element centre = Point({100, -60}), next = Point(QORMathPoint2D(100, 140).Rotated(At(centre), -0.8) + leg);
    for (int i = 0; i < 4; ++i) {
      // The first bend turns clockwise by 0.8 radians, so its arc is drawn from its end back to
      // its beginning. The second turns the other way by 0.5 and leaves the road heading by -0.3.
      const Element bend = Point({100, 8.0 * i}), end = Point(At(bend).Rotated(At(centre), -0.8)),
                    nextBend = Point(At(end) + leg), nextEnd = Point(At(nextBend).Rotated(At(next), 0.5));
      straights.push_back(Join(Point({0, 8.0 * i}), bend));
      Arc(end, bend, centre);
      behind.push_back(Join(end, nextBend));
      Arc(nextBend, nextEnd, next);
      Join(nextEnd, Point(At(nextEnd) + 50 * Towards(-0.3)));
    }
  }
  std::vector<Element> straights, behind;
};

// Also where a road has a line in its middle, whichever of them gets longer.
TEST(SitePlan, KerbsAboutOneCentreBeginTogether) {
  for (int typed = 0; typed < 4; ++typed) {
    const Kerbs road;
    // The straights are drawn 100 long. Typing 112 on one alone moves the start of its bend, and
    // since the others bend about the same centre, they have to get 112 too.
    road.Drive(CstLength, road.straights[typed])->SetValue(112);
    for (const Element& straight : road.straights)
      EXPECT_NEAR(PlanScene::GetSpan(straight).Norm(), 112, 1e-6) << "typed on " << typed;
  }
}

// An angle is typed at the first bend of one kerb. The straights before the bend have to turn
// together and stay parallel, while the road behind it stays where it was.
TEST(SitePlan, KerbsAboutOneCentreTurnTogether) {
  for (int typed = 0; typed < 4; ++typed) {
    const Kerbs road;
    const QORICst_var angle = road.Drive(CstAngle, road.straights[typed], road.behind[typed]);
    // Read before the angle changes. It is the point where the first bend ends on the lowest kerb.
    const QORMathPoint2D end = PlanScene::At(road.behind[0]);
    angle->SetValue(PlanScene::Get(angle) + 5);
    EXPECT_NEAR(PlanScene::At(road.behind[0]).DistanceTo(end), 0, 1e-6) << "typed on " << typed;
    for (const Element& line : road.straights)
      EXPECT_NEAR(Cross(PlanScene::GetSpan(road.straights[0]), PlanScene::GetSpan(line)), 0, 1e-6)
          << "typed on " << typed;
  }
}

// They are bent about one centre, by a quarter or half a turn, and two of them get farther apart.
TEST(SitePlan, TracksAboutOneCentreStayAsFarFromAllOthers) {
  constexpr int Count = 4;
  constexpr double Apart = 60, Typed = 66, Sharpest = 360, Leg = 500;
  for (const double turn : {QORPI / 2, QORPI})
    for (int first = 0; first < Count; ++first)
      for (const int second : {first - 1, first + 1}) {
        if (second < 0 || second == Count) continue;
        SCOPED_TRACE(testing::Message() << "from " << first << " to " << second << ", bent by " << turn);
        const PlanScene plan;
        const QORMathVector2D behind = Towards(turn);
        const Element centre = plan.Point({Leg, 0});
        Element legs[Count][2];
        for (int i = 0; i < Count; ++i) {
          const double radius = Sharpest + i * Apart;
          // The end of the curve is where a track with the new heading touches the circle: to the
          // right of that heading, seen from the centre. Radii run from 360 to 540 in steps of 60.
          const QORMathPoint2D end = PlanScene::At(centre) - radius * Turned(behind);
          const Element joints[] = {plan.Point({0, -radius}), plan.Point({Leg, -radius}), plan.Point(end),
                                    plan.Point(end + Leg * behind)};
          legs[i][0] = plan.Join(joints[0], joints[1]);
          plan.Arc(joints[1], joints[2], centre);
          legs[i][1] = plan.Join(joints[2], joints[3]);
        }
        plan.Drive(CstDistance, legs[first][0], legs[second][0])->SetValue(Typed);
        for (int i = 1; i < Count; ++i)
          for (const int leg : {0, 1}) {
            const QORMathVector2D way = PlanScene::At(legs[i][leg]) - PlanScene::At(legs[i - 1][leg]);
            // The distance between neighbours, square to the track. With 1 and 2 typed, only the
            // gap before track 2 becomes 66. Track 3 has to move along to stay 60 from it, and all
            // that holds for the second leg too, where nothing was typed.
            EXPECT_NEAR(std::abs(Cross(Unit(PlanScene::GetSpan(legs[i][leg])), way)),
                        i == std::max(first, second) ? Typed : Apart, Near)
                << "leg " << leg << " of " << i;
          }
      }
}

// A ladder leads off from the start of its main track, and all others from the ladder.
TEST(SitePlan, TracksOfAYardStayParallelAndAsFarFromAllOthers) {
  constexpr int Count = 5;
  constexpr double Apart = 55, Typed = 60, Slope = 0.2, TypedSlope = 0.17;
  for (const double turn : {0.0, 0.4})
    for (const int hand : {1, -1})
      for (int typed = 0; typed < Count; ++typed) {
        SCOPED_TRACE(testing::Message() << (typed ? "distance " : "angle ") << typed << " at " << turn << ", hand "
                                        << hand);
        const PlanScene plan;
        const QORMathVector2D way = Towards(turn), across = hand * Turned(way);
        Element forks[Count], tracks[Count];
        for (int i = 0; i < Count; ++i) {
          // Each fork is 55 across and 55 / tan(0.2), about 271.3, along from the one before, so
          // the ladder has a slope of just 0.2 radians. The hand puts it on the left or on the
          // right of the main track.
          forks[i] = plan.Point(QORMathPoint2D() + i * Apart * (across + way / std::tan(Slope)));
          tracks[i] = plan.Join(forks[i], plan.Point(PlanScene::At(forks[i]) + (1500 - 200 * i) * way));
        }
        std::vector<Element> ladder;
        // The ladder is drawn in pieces from fork to fork. Nothing but the drawing says that they
        // lie in one line, so each piece is compared below.
        for (int i = 1; i < Count; ++i) ladder.push_back(plan.Join(forks[i - 1], forks[i]));
        const QORICst_var size = typed ? plan.Drive(CstDistance, tracks[typed - 1], tracks[typed])
                                       : plan.Drive(CstAngle, tracks[0], ladder[0]);
        // Angles are typed in degrees: 0.17 radians are about 9.74.
        size->SetValue(typed ? Typed : TypedSlope * QORRadianToDegree);
        for (const Element& piece : ladder)
          EXPECT_NEAR(std::abs(Cross(way, Unit(PlanScene::GetSpan(piece)))), std::sin(typed ? Slope : TypedSlope),
                      Near);
        for (int i = 0; i < Count; ++i) {
          EXPECT_NEAR(Cross(way, Unit(PlanScene::GetSpan(tracks[i]))), 0, Near) << "track " << i;
          if (i > 0) {
            // Only the typed gap becomes 60, the others stay 55. When the angle was typed, typed
            // is 0, which no track reached here has, so all gaps have to be 55.
            EXPECT_NEAR((PlanScene::At(forks[i]) - PlanScene::At(forks[i - 1])) * across, i == typed ? Typed : Apart,
                        Near)
                << "track " << i;
          }
        }
      }
}

// They are all as long, and two of them get another angle. Where all angles are given, those behind turn along.
TEST(SitePlan, TracksOfATurntableKeepTheirLengthsAndOtherAngles) {
  constexpr int Count = 6;
  constexpr double Length = 415, Drawn = 15, Typed = 12;
  for (const bool areGiven : {false, true})
    for (int typed = 1; typed < Count; ++typed) {
      SCOPED_TRACE(testing::Message() << "track " << typed << (areGiven ? ", all angles are given" : ""));
      const PlanScene plan;
      const Element middle = plan.Point({0, 0});
      const auto at = [](double degrees) { return QORMathPoint2D(Length, 0).Rotated({}, degrees * QORDegreeToRadian); };
      Element tracks[Count];
      for (int i = 0; i < Count; ++i) tracks[i] = plan.Join(middle, plan.Point(at(i * Drawn)));
      QORICst_var angle;
      // The angle is filled when i gets to typed, which is between 1 and 5, so it is set before it
      // is used. The other angles get a dimension only where all are given.
      for (int i = 1; i < Count; ++i)
        if (areGiven || i == typed) {
          const QORICst_var each = plan.Drive(CstAngle, tracks[i - 1], tracks[i]);
          if (i == typed) angle = each;
        }
      angle->SetValue(Typed);
      for (int i = 0; i < Count; ++i) {
        // With track 3 typed to 12 degrees, it goes from 45 to 42. If all angles are given, track
        // 4 has to keep its 15 from it and goes to 57. If not, it stays at 60.
        const bool hasTurned = areGiven ? i >= typed : i == typed;
        // Only the span is compared, as if each track began at the origin. It holds both the
        // length of 415 and the direction.
        const QORMathPoint2D end = QORMathPoint2D() + PlanScene::GetSpan(tracks[i]);
        EXPECT_LT(end.DistanceTo(at(i * Drawn - (hasTurned ? Drawn - Typed : 0))), Near) << i;
      }
    }
}

// Straights and curves in turn. Each curve is made of pieces of one radius, which may share a drawn centre.
struct BentTrack : PlanScene {
  struct Curve {
    double radius, radians;  // of a piece, to the left
    int count;
  };
  // Draws from one end to the other and keeps the last point and the heading as it goes. There is
  // a straight before the first curve and one behind each, so there is one more straight than
  // curves.
  BentTrack(double start, const std::vector<Curve>& curves, bool hasCentres = false) {
    Element end = Point({});
    double way = start;
    // Starts at the current end on the current heading and moves the end on. It shares these
    // variables by reference, so it has to be called after a curve has updated both.
    const auto goStraight = [&] {
      constexpr double Length = 230;
      const Element next = Point(At(end) + Length * Towards(way));
      straights.push_back(Join(end, next));
      end = next;
    };
    goStraight();
    for (const auto& [radius, radians, count] : curves) {
      // The centre is square to the heading, on the left for a positive angle and on the right for
      // a negative one.
      const QORMathPoint2D centre =
          At(end) + std::copysign(radius, radians) * QORMathVector2D(-std::sin(way), std::cos(way));
      // Null without drawn centres. Each piece then gets its centre as a place, and nothing drawn
      // ties pieces of one curve to each other.
      const Element shared = hasCentres ? Point(centre) : Element();
      for (int i = 0; i < count; ++i) {
        const Element next = Point(At(end).Rotated(centre, radians));
        // An arc runs anticlockwise, so a piece that bends to the right begins at its far end.
        // Both names are references to end and next, so the arc has to be drawn before end moves
        // on.
        const Element &first = radians > 0 ? end : next, &last = radians > 0 ? next : end;
        pieces.push_back(shared ? Arc(first, last, shared) : Arc(first, last, centre));
        end = next;
        way += radians;
      }
      goStraight();
    }
    // Has to come last, when all straights and pieces exist. HasTurned() compares with this list
    // later.
    drawn_ = ListWays();
  }
  // Of all straights, and from the centres to both ends of all pieces.
  std::vector<QORMathVector2D> ListWays() const {
    std::vector<QORMathVector2D> ways;
    for (const Element& straight : straights) ways.push_back(Unit(GetSpan(straight)));
    for (const Element& piece : pieces)
      for (const char* end : {"StartPoint", "EndPoint"})
        ways.push_back(Unit(At(QORFields(piece).GetObject(end)) - At(piece)));
    return ways;
  }
  bool HasTurned() const {
    return !std::ranges::equal(drawn_, ListWays(), [](const auto& a, const auto& b) { return (a - b).Norm() < 1e-6; });
  }

  std::vector<Element> straights, pieces;

 private:
  std::vector<QORMathVector2D> drawn_;
};

// Types each length and each radius in turn, with each straight in turn holding a length of its
// own. The typed value has to be taken exactly, and no straight or curve may turn for it.
TEST(SitePlan, ATrackOfEqualPiecesKeepsAllAnglesWhateverElseIsTyped) {
  constexpr double Typed = 437.5;
  const std::vector<BentTrack::Curve> tracks[] = {
      {{360, 0.5, 3}}, {{360, 0.35, 3}}, {{360, 0.4, 1}, {515, 0.4, 1}}, {{360, 0.4, 2}, {515, -0.4, 1}}};
  for (const double start : {0.0, 0.4})
    for (const auto& curves : tracks)
      for (std::size_t held = 0; held <= curves.size(); ++held) {
        // Each case draws a new track, so that no result hangs on the one before. The elements are
        // a pointer to a member, which picks the straights or the pieces.
        const auto type = [&](int kind, auto elements, std::size_t index) {
          SCOPED_TRACE(testing::Message()
                       << (kind == CstRadius ? "radius " : "length ") << index << " of " << curves.size()
                       << " curves from " << start << ", straight " << held << " has a length");
          const BentTrack track(start, curves);
          // When the straight to be typed is the held one, its length mustn't get a second
          // dimension that would contradict the first.
          if (kind == CstRadius || held != index) track.Drive(CstLength, track.straights[held]);
          const QORICst_var size = track.Drive(kind, (track.*elements)[index]);
          size->SetValue(Typed);
          EXPECT_EQ(PlanScene::Get(size), Typed);
          EXPECT_FALSE(track.HasTurned());
        };
        for (std::size_t i = 0; i <= curves.size(); ++i) type(CstLength, &BentTrack::straights, i);
        for (std::size_t i = 0; i < BentTrack(start, curves).pieces.size(); ++i) type(CstRadius, &BentTrack::pieces, i);
      }
}

TEST(SitePlan, ACurveOfTwoPiecesAboutADrawnCentreTakesAnotherRadius) {
  // Piece 0 is the whole first curve of 515, so 1 and 2 are the two pieces of the curve of 360.
  // Either may be typed, and both bend about one drawn centre.
  for (const int typed : {1, 2}) {
    const BentTrack track(0, {{515, 0.42, 1}, {360, 0.42, 2}}, true);
    const QORICst_var radius = track.Drive(CstRadius, track.pieces[typed]);
    radius->SetValue(437.5);
    EXPECT_EQ(PlanScene::Get(radius), 437.5);
    EXPECT_FALSE(track.HasTurned());
  }
}

// A straight lies aslant, and goes over into a curve that ends there, or into a sharper one and another straight.
TEST(SitePlan, AStraightGetsLongerAndTurnsNothingBehindItsCurves) {
  constexpr double Before = 60000, Behind = 40000, Flat = 50000, Sharp = 25000, FlatEnd = 1, SharpEnd = 1.5;  // radians
  constexpr double Start = 0.2;
  // Places follow from the headings: a centre is one radius to the left of the track, and the
  // sharp centre lies on the line from the flat centre to the meeting. So no joint has a kink as
  // drawn.
  const QORMathPoint2D joint = QORMathPoint2D() + Before * Towards(Start),
                       centre = joint + Flat * Turned(Towards(Start)),
                       meeting = centre - Flat * Turned(Towards(FlatEnd)),
                       sharpCentre = meeting + Sharp * Turned(Towards(FlatEnd)),
                       end = sharpCentre - Sharp * Turned(Towards(SharpEnd));
  for (const bool goesOn : {false, true})
    for (const bool isLast : {false, true})
      for (const double typed : {35000, 70000}) {
        // Without the second curve there is no last straight to type on.
        if (isLast && !goesOn) continue;
        SCOPED_TRACE(testing::Message() << (isLast ? "last" : "first") << " of " << 1 + goesOn << " gets " << typed);
        const PlanScene plan;
        const Element points[] = {plan.Point({}), plan.Point(joint), plan.Point(meeting)};
        std::vector<Element> straights = {plan.Join(points[0], points[1])};
        plan.Arc(points[1], points[2], centre);
        if (goesOn) {
          const Element last = plan.Point(end);
          plan.Arc(points[2], last, sharpCentre);
          straights.push_back(plan.Join(last, plan.Point(end + Behind * Towards(SharpEnd))));
        }
        // False and true serve as the index 0 or 1 here. The untyped straight has to keep its
        // length as well, though nothing gives it.
        plan.Drive(CstLength, straights[isLast])->SetValue(typed);
        const double lengths[] = {isLast ? Before : typed, isLast ? typed : Behind}, ways[] = {Start, SharpEnd};
        for (std::size_t i = 0; i < straights.size(); ++i) {
          // Comparing whole spans catches a wrong length and a wrong heading at once, but lets the
          // track move as a whole.
          EXPECT_LT((PlanScene::GetSpan(straights[i]) - lengths[i] * Towards(ways[i])).Norm(), 1e-4)
              << "straight " << i;
        }
      }
}

// The inner corner of a worktop gets rounder, and so does the line that is drawn 20 mm behind its front. Where that
// line has a radius of its own, it stays as it is, and the front comes nearer.
TEST(SitePlan, ALineBehindARoundFrontFollowsItAndSlidesNowhere) {
  for (const bool isHeld : {false, true}) {
    SCOPED_TRACE(isHeld);
    const PlanScene plan;
    const Element corners[] = {plan.Point({1200, 0}), plan.Point({0, 0}), plan.Point({0, 1400})},
                  centre = plan.Point({650, 650});
    plan.Join(corners[0], corners[1]);
    plan.Join(corners[1], corners[2]);
    Element arcs[2], ends[2][2];
    // Number 0 is the front at 600 and number 1 the line behind it at 580. Both bend about (650,
    // 650), which makes their radii 50 and 70.
    for (const int i : {0, 1}) {
      const double front = 600 - 20 * i;
      const Element starts[] = {plan.Point({650, front}), plan.Point({front, 650})};
      ends[i][0] = plan.Point({1200, front});
      ends[i][1] = plan.Point({front, 1400});
      for (const int side : {0, 1}) plan.Join(starts[side], ends[i][side]);
      arcs[i] = plan.Arc(starts[1], starts[0], centre);
    }
    // Only the front is joined to the sides of the worktop. The line behind it hangs on nothing
    // but the common centre.
    for (const int side : {0, 1}) plan.Join(corners[2 * side], ends[0][side]);
    if (isHeld) plan.Drive(CstRadius, arcs[1]);
    plan.Drive(CstRadius, arcs[0])->SetValue(60);
    // If free, the front stays at 600, the centre goes to 660, and the line at 580 gets 660 - 580
    // = 80. If held at 70, the line keeps the centre at 650, so the front gets to 650 - 60 = 590
    // and is only 10 before it.
    const double front = isHeld ? 590 : 600, radius = isHeld ? 70 : 80;
    constexpr double Visible = 1e-4;
    EXPECT_NEAR(PlanScene::Read(arcs[1], 2), radius, Visible);
    EXPECT_LT(PlanScene::At(ends[0][0]).DistanceTo({1200, front}), Visible);
    EXPECT_LT(PlanScene::At(ends[0][1]).DistanceTo({front, 1400}), Visible);
    // The line behind stays at 580 in both cases, and its ends mustn't slide along the edges of
    // the worktop either.
    EXPECT_LT(PlanScene::At(ends[1][0]).DistanceTo({1200, 580}), Visible);
    EXPECT_LT(PlanScene::At(ends[1][1]).DistanceTo({580, 1400}), Visible);
  }
}

// Between places before its first bend and behind the second one.
TEST(SitePlan, AWireGetsLongerBetweenItsBendsAndTurnsNowhere) {
  constexpr double Lengths[] = {75, 74, 51}, Radii[] = {22, 11};
  const PlanScene plan;
  std::vector<Element> points = {plan.Point({})};
  // These are unit vectors, so a length times a way has just that length. The wire bends first to
  // the right, then to the left.
  const QORMathVector2D ways[] = {{0.6, 0.8}, {0.96, -0.28}, {0.8, 0.6}};
  for (const int i : {0, 1, 2}) {
    points.push_back(plan.Point(PlanScene::At(points.back()) + Lengths[i] * ways[i]));
    plan.Join(points.end()[-2], points.back());
    if (i == 2) break;
    const bool isLeft = Cross(ways[i], ways[i + 1]) > 0;
    // The radius with a sign: positive puts the centre on the left. The same sign takes the way
    // back from the centre to the start of the next straight, so the wire touches both straights.
    const double side = isLeft ? Radii[i] : -Radii[i];
    const Element joint = points.back(), centre = plan.Point(PlanScene::At(joint) + side * Turned(ways[i]));
    points.push_back(plan.Point(PlanScene::At(centre) - side * Turned(ways[i + 1])));
    plan.Arc(isLeft ? joint : points.back(), isLeft ? points.back() : joint, centre);
  }
  // Points come in pairs, one pair to a straight, so these are the ends of the first and of the
  // second straight, about 95.7 apart as drawn. The first bend lies between them, so the middle
  // straight can't simply take the difference of 24.3.
  plan.Drive(CstDistance, points[3], points[1])->SetValue(120);
  for (const int i : {0, 1, 2}) {
    const QORMathVector2D span = PlanScene::At(points[2 * i + 1]) - PlanScene::At(points[2 * i]);
    EXPECT_NEAR(Cross(ways[i], span), 0, 1e-6) << "straight " << i;
  }
}

// Beside a boundary of its plot, below another one that runs aslant, in a street that bends. What is typed is given,
// and nothing else changes the house, wherever the plot lies.
TEST(SitePlan, AHouseSlidesAlongItsBoundaryAsItIs) {
  constexpr double Turns = 12;
  for (const double far : {0.0, 9e7})
    for (int turn = 0; turn < Turns; ++turn) {
      // The 0.3 keeps the plot off the axes: it is turned by 9, 39, 69 degrees and so on. No wall
      // is ever level or upright on the sheet, so its right angles can't come from that.
      const double radians = QOR2PI * (turn + 0.3) / Turns;
      SCOPED_TRACE(testing::Message() << "turned by " << radians << " at " << far);
      const PlanScene plan;
      const QORMathPoint2D origin(far, -far);
      const auto at = [&](double x, double y) { return (origin + QORMathVector2D(x, y)).Rotated(origin, radians); };
      const Element side = plan.Line(at(0, 0), at(0, 41615)), back = plan.Line(at(0, 41615), at(29400, 37300));
      for (const Element& boundary : {side, back}) PlanScene::Fix(boundary);
      constexpr double Bend = 150000;
      const Element middle = plan.Point(at(0, -Bend));
      std::vector<Element> stones;
      // Four points on the street's arc, whose centre is 150000 below the plot. The second one is
      // at 0 radians and so falls on the corner at (0, 0).
      for (const double along : {-0.2, 0.0, 0.17, 0.35})
        stones.push_back(plan.Point(at(Bend * std::sin(along), Bend * (std::cos(along) - 1))));
      for (const Element& stone : stones) PlanScene::Fix(stone);
      for (int i = 0; i < 3; ++i) plan.Arc(stones[i + 1], stones[i], middle);
      // The boundary now begins in that stone instead of a point of its own, so that it hangs
      // together with the street. The place is the same, so nothing moves.
      QORFields(side).SetObject("StartPoint", stones[1]);
      const QORMathPoint2D places[] = {at(3000, 6000),   at(15000, 6000),  at(15000, 13000),
                                       at(11000, 13000), at(11000, 20000), at(3000, 20000)};
      std::vector<Element> corners, walls;
      for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
      for (int i = 0; i < 6; ++i) walls.push_back(plan.Join(corners[i], corners[(i + 1) % 6]));
      // Typed sizes stay as dimensions, so each one has to agree with all typed before it, and has
      // to be taken to the last digit.
      const auto type = [](const QORICst_var& value, double typed) {
        value->SetValue(typed);
        EXPECT_EQ(PlanScene::Get(value), typed);
      };
      type(plan.Drive(CstDistance, side, walls[5]), 4000);
      type(plan.Drive(CstLength, walls[0]), 13000);
      type(plan.Drive(CstLength, walls[1]), 8000);
      const bool isCornerFirst = turn % 2 == 0;
      // The corner and the boundary are picked in either order by turns, as the order mustn't
      // matter. The boundary is fixed, so it is the house that has to slide.
      type(isCornerFirst ? plan.Drive(CstDistance, corners[4], back) : plan.Drive(CstDistance, back, corners[4]),
           18000);
      // The front goes from 12000 to 13000, so the step opposite takes the difference and gets
      // 5000 instead of 4000. The right wall goes from 7000 to 8000, and the inner one gives way
      // to 6000, as both make up the 14000 of the left wall.
      const double lengths[] = {13000, 8000, 5000, 6000, 8000, 14000};
      constexpr double Visible = 1e-4;
      for (int i = 0; i < 6; ++i)
        EXPECT_NEAR(PlanScene::At(corners[i]).DistanceTo(PlanScene::At(corners[(i + 1) % 6])), lengths[i], Visible);
    }
}

// The front is as wide as both walls behind it, one of which may begin at a slanting one or at an oriel. No wall leans
// over to give a width that contradicts the others.
TEST(SitePlan, AHouseThatLiesAskewKeepsItsRightAngles) {
  enum Corner { Square, Slanting, Round };
  for (const double radians : {0.0, 0.0454, 0.4727, 1.2})
    for (const Corner corner : {Square, Slanting, Round}) {
      SCOPED_TRACE(testing::Message() << "corner " << corner << ", turned by " << radians);
      const PlanScene plan;
      const auto point = [&](double x, double y) { return plan.Point(QORMathPoint2D(x, y).Rotated({0, 0}, radians)); };
      // For a square corner the left wall goes up to 14000. For the other two it ends 2000 below,
      // and a slanting wall or a quarter of a circle leads from there to the top.
      const Element start = point(0, 0), right = point(12000, 0), back = point(12000, 7000), inner = point(8000, 7000),
                    top = point(8000, 14000), last = point(0, corner == Square ? 14000 : 12000);
      const Element front = plan.Join(start, right), side = plan.Join(right, back), step = plan.Join(back, inner),
                    wall = plan.Join(inner, top), left = plan.Join(last, start);
      if (corner == Square) {
        plan.Join(top, last);
      } else {
        const Element before = point(2000, 14000);
        plan.Join(top, before);
        if (corner == Slanting)
          plan.Join(before, last);
        else
          plan.Arc(before, last, QORMathPoint2D(2000, 12000).Rotated({0, 0}, radians));
      }
      // What is expected may differ from what was typed, for a size that the others already
      // settle.
      const auto type = [](const QORICst_var& value, double typed, double expected) {
        value->SetValue(typed);
        EXPECT_NEAR(PlanScene::Get(value), expected, 1e-6) << "typed " << typed;
      };
      type(plan.Drive(CstLength, front), 13000, 13000);
      type(plan.Drive(CstDistance, left, wall), 8100, 8100);
      // The front of 13000 and the 8100 between the left and the inner wall leave 4900 for the
      // step. So the typed 3300 can't hold, and the size has to show 4900 rather than let a wall
      // lean.
      type(plan.Drive(CstLength, step), 3300, 4900);
      // A line holds its start in the first two numbers and its end in the next two.
      const auto getWay = [](const Element& line) {
        return Unit(QORMathVector2D(PlanScene::Read(line, 2) - PlanScene::Read(line, 0),
                                    PlanScene::Read(line, 3) - PlanScene::Read(line, 1)));
      };
      // Each upright wall is compared with both level ones. The product of unit vectors is the
      // cosine between them, so 1e-9 allows no lean that could hide a width which doesn't fit.
      for (const Element& across : {side, wall, left})
        for (const Element& along : {front, step}) EXPECT_NEAR(getWay(across) * getWay(along), 0, 1e-9);
    }
}

}  // namespace
