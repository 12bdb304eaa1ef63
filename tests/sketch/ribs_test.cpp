// Lines that others meet on their way: vaults seen from below, braces, ramps with a railing.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numeric>
#include <utility>
#include <vector>

#include "tests/sketch/plan_profile.h"

namespace {

// Draws trusses, roofs, railings, shutters and the like, whose lines meet or touch others on their
// way, gives one size a new value and compares the joints with places worked out in the test.
// Points are drawn first, then the lines that share them; sizes driven beforehand count as given
// and limit what may move. The structs below extend PlanScene with drawings that several checks
// share, and Frame adds bars whose ends are marks on other lines. Where values are typed one after
// the other, the expected places carry the earlier ones along.
TEST(Ribs, LeaveTheOtherSizeOfTheirBayAndMeetInItsMiddle) {
  // Four corners in a ring and a fifth point in their middle that is joined to each of them, so
  // that the ribs are half diagonals. The bay is turned about the origin as it is drawn, and
  // Measure compares distances, which no turning changes.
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
  // At 4000 the bay is a square and its ribs stand square to each other. That must not keep them
  // from turning when one side gets longer.
  for (const double width : {5000, 4000})
    for (const double radians : {0.0, 0.3}) {
      SCOPED_TRACE(testing::Message() << width << " at " << radians);
      const Bay bay(width, 4000, radians);
      bay.Drive(CstDistance, bay.points[0], bay.points[1])->SetValue(width + 250);
      EXPECT_NEAR(bay.Measure(3, 2), width + 250, Near);
      EXPECT_NEAR(bay.Measure(1, 2), 4000, Near);
      // Equal distances to all four corners put the boss in the middle. For a width of 5000 each
      // rib has to measure hypot(5250, 4000) / 2, about 3300.
      for (int i = 0; i < 4; ++i) EXPECT_NEAR(bay.Measure(i, 4), std::hypot(width + 250, 4000) / 2, Near);
    }
}

// The inner ones of a truss tube stand on its box without being joined to it, and all hang on its cage.
TEST(Ribs, StayOnTheBoxThatTheyTouchWhenTheirOtherEndsMove) {
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const PlanScene plan;
    // The last place, (0, 300), lies halfway along the top of the box, between joints 2 and 3,
    // without being an end of that line. Two braces run from there to the cage.
    std::vector<QORMathPoint2D> places = {{-200, 0},   {200, 0},    {200, 300},   {-200, 300}, {-180, 1100},
                                          {180, 1100}, {180, 1220}, {-180, 1220}, {0, 300}};
    const auto lay = [&](std::size_t i) { return places[i].Rotated({}, degrees * QORDegreeToRadian); };
    std::vector<PlanScene::Element> joints;
    for (std::size_t i = 0; i < places.size(); ++i) joints.push_back(plan.Point(lay(i)));
    const auto join = [&](int from, int to) { return plan.Join(joints[from], joints[to]); };
    for (const auto& [from, to] : {std::pair(0, 1), {1, 2}, {3, 0}, {6, 7}, {7, 4}, {3, 4}, {2, 5}, {8, 4}, {8, 5}})
      join(from, to);
    const PlanScene::Element box = join(2, 3), cage = join(4, 5);
    plan.Drive(CstLength, join(5, 6));
    // The cage lies 1100 - 300 = 800 above the box, so 880 lifts joints 4 to 7 by 80. Joint 8 must
    // stay on the box, though both its braces hang on what moves.
    plan.Drive(CstDistance, box, cage)->SetValue(880);
    // Changed only now that the joints are drawn: lay reads places by reference, so from here on
    // it gives the expected positions.
    for (const int i : {4, 5, 6, 7}) places[i].y += 80;
    for (std::size_t i = 0; i < places.size(); ++i) EXPECT_LT(plan.At(joints[i]).DistanceTo(lay(i)), 1e-6) << i;
  }
}

// It is joined to the sill, and touches the head. Whichever was picked last moves.
TEST(Ribs, GoAlongWithTheHeadOfAFrameThatTheyTouch) {
  for (const bool isHeadFirst : {false, true}) {
    SCOPED_TRACE(isHeadFirst);
    const PlanScene plan;
    std::vector<PlanScene::Element> joints;
    for (const auto& [x, y] : {std::pair(0, 0), {50, 0}, {100, 0}, {100, 80}, {0, 80}, {50, 80}})
      joints.push_back(plan.Point({1. * x, 1. * y}));
    for (const auto& [from, to] : {std::pair(1, 2), {2, 3}, {4, 0}, {1, 5}}) plan.Join(joints[from], joints[to]);
    const PlanScene::Element lines[] = {plan.Join(joints[0], joints[1]), plan.Join(joints[3], joints[4])};
    // The flag serves as an index: false picks the sill and then the head, true the other way
    // round. From 80 to 90, either the head rises to 90 or the sill sinks to -10. Point 5, which
    // only touches the head, has to go with it.
    plan.Drive(CstDistance, lines[isHeadFirst], lines[!isHeadFirst])->SetValue(90);
    for (const int i : {0, 1, 2}) EXPECT_NEAR(plan.At(joints[i]).y, isHeadFirst ? -10 : 0, 1e-6) << i;
    for (const int i : {3, 4, 5}) EXPECT_NEAR(plan.At(joints[i]).y, isHeadFirst ? 80 : 90, 1e-6) << i;
  }
}

// Its braces rise at 45°, and so they are square to each other like the walls of a house. They turn all the same.
TEST(Ribs, OfATrussTurnWhereABayGetsLonger) {
  const PlanScene plan;
  std::vector<PlanScene::Element> joints;
  // Joints 0 to 4 are the lower line, and 5 to 7 the upper one above 1 to 3.
  for (const double x : {0, 30, 60, 90, 120}) joints.push_back(plan.Point({x, 0}));
  for (const double x : {30, 60, 90}) joints.push_back(plan.Point({x, 30}));
  const auto join = [&](int from, int to) { return plan.Join(joints[from], joints[to]); };
  for (const auto& [from, to] :
       {std::pair(0, 1), {2, 3}, {3, 4}, {5, 6}, {6, 7}, {0, 5}, {7, 4}, {1, 5}, {3, 7}, {5, 2}, {7, 2}})
    join(from, to);
  const PlanScene::Element bay = join(1, 2), post = join(2, 6);
  plan.Drive(CstLength, post);
  plan.Drive(CstLength, bay)->SetValue(33);
  // The bay from joint 1 to 2 grows from 30 to 33, and what lies to its right moves over by 3. The
  // brace from 5 to 2 now spans 33 by 30 and turns, while the one from 7 to 2 moves as a whole and
  // keeps its 45 degrees.
  const QORMathPoint2D expected[] = {{0, 0}, {30, 0}, {63, 0}, {93, 0}, {123, 0}, {30, 30}, {63, 30}, {93, 30}};
  for (std::size_t i = 0; i < joints.size(); ++i)
    EXPECT_LT(PlanScene::At(joints[i]).DistanceTo(expected[i]), 1e-6) << i;
}

// Its posts stand where they did when it gets lower. Only the last brace has a given slope, so that bay gets shorter.
TEST(Ribs, OfALowerTrussTurnBetweenItsPosts) {
  const PlanScene plan;
  constexpr int Bays = 4;
  std::vector<PlanScene::Element> feet, heads, posts;
  PlanScene::Element bay, brace;
  for (int i = 0; i <= Bays; ++i) {
    feet.push_back(plan.Point({300.0 * i, 0}));
    heads.push_back(plan.Point({300.0 * i, 400}));
    posts.push_back(plan.Join(feet[i], heads[i]));
    if (i == 0) continue;
    bay = plan.Join(feet[i - 1], feet[i]);
    plan.Join(heads[i - 1], heads[i]);
    brace = plan.Join(feet[i - 1], heads[i]);
  }
  // After the loop, bay and brace hold the last ones drawn, so the given angle belongs to the last
  // bay alone.
  plan.Drive(CstAngle, bay, brace);
  plan.Drive(CstLength, posts[2])->SetValue(320);
  // The last brace rises 400 over 300. At a height of 320 the same slope needs 320 * 300 / 400 =
  // 240, which puts the last post at 900 + 240 = 1140. The others stay at multiples of 300.
  for (int i = 0; i <= Bays; ++i)
    EXPECT_LT(PlanScene::At(heads[i]).DistanceTo({i < Bays ? 300.0 * i : 1140.0, 320}), 1e-6) << i;
}

// A mast, a scaffold or a gate gets wider, and its braces turn in their bays, also where these are square. All levels
// stay, and all posts stay upright.
TEST(Ribs, OfALatticeTurnWithTheirBays) {
  enum Bracing { Zigzag, Crossed, Joined };  // or crossed with a joint
  // With hasRungs a floor is drawn at each level, without it just the lowest and the highest. With
  // isBayTyped the first bay is measured, otherwise the distance between the outermost posts.
  const struct {
    const char* name;
    int columns, storeys;
    Bracing bracing;
    bool hasRungs, isBayTyped;
  } rows[] = {
      {"mast", 1, 5, Zigzag, true, false},
      {"mast without rungs", 1, 4, Zigzag, false, false},
      {"mast with crosses", 1, 3, Crossed, true, false},
      {"mast with crosses alone", 1, 3, Joined, false, false},
      {"gates above each other", 1, 2, Joined, true, false},
      {"scaffold", 3, 2, Zigzag, true, true},
      {"scaffold with crosses", 4, 2, Joined, true, false},
  };
  for (const auto& [name, columns, storeys, bracing, hasRungs, isBayTyped] : rows)
    for (const double width : {100, 120}) {
      SCOPED_TRACE(testing::Message() << name << ", " << width);
      const double height = 120;
      const PlanScene plan;
      std::vector<std::vector<PlanScene::Element>> joints(columns + 1);
      std::vector<PlanScene::Element> posts, floors;
      for (int i = 0; i <= columns; ++i)
        for (int k = 0; k <= storeys; ++k) joints[i].push_back(plan.Point({i * width, k * height}));
      for (int k = 0; k <= storeys; k += hasRungs ? 1 : storeys)
        for (int i = 0; i < columns; ++i) floors.push_back(plan.Join(joints[i][k], joints[i + 1][k]));
      // The pieces go in column by column. So posts[storeys] is the lowest piece of the second
      // column, and the last entry is the top piece of the last one.
      for (int i = 0; i <= columns; ++i)
        for (int k = 0; k < storeys; ++k) posts.push_back(plan.Join(joints[i][k], joints[i][k + 1]));
      for (int i = 0; i < columns; ++i)
        for (int k = 0; k < storeys; ++k) {
          const PlanScene::Element corners[] = {joints[i][k], joints[i + 1][k + 1], joints[i + 1][k], joints[i][k + 1]};
          if (bracing == Joined) {
            const PlanScene::Element middle = plan.Point({(i + 0.5) * width, (k + 0.5) * height});
            for (const PlanScene::Element& corner : corners) plan.Join(middle, corner);
            continue;
          }
          // In a zigzag the brace rises to the right where bay and storey add up to an even number
          // and falls where the sum is odd, so neighbours alternate. Crossed draws both, without a
          // joint where they meet.
          if (bracing == Crossed || (i + k) % 2 == 0) plan.Join(corners[0], corners[1]);
          if (bracing == Crossed || (i + k) % 2 == 1) plan.Join(corners[2], corners[3]);
        }
      plan.Drive(CstDistance, floors.front(), floors.back());
      const QORICst_var typed = plan.Drive(CstDistance, posts.front(), isBayTyped ? posts[storeys] : posts.back());
      typed->SetValue(PlanScene::Get(typed) + 12);
      // Whether one bay or the full width is typed, the frame has to get 12 wider in total. Which
      // bays take it where the full width is typed is left open; the loop below asks just for
      // level joints and upright posts.
      const double added = PlanScene::At(joints[columns][0]).x - PlanScene::At(joints[0][0]).x - columns * width;
      EXPECT_NEAR(added, 12, 1e-6);
      for (const auto& post : joints)
        for (int k = 0; k <= storeys; ++k) {
          EXPECT_NEAR(PlanScene::At(post[k]).y, k * height, 1e-6);
          EXPECT_NEAR(PlanScene::At(post[k]).x, PlanScene::At(post[0]).x, 1e-6);
        }
    }
}

// One storey of a mast gets higher: its crossed braces turn and stay straight, and the others go along as they are.
TEST(Ribs, OfAMastTurnWhereAStoreyGetsHigher) {
  constexpr int Storeys = 4;
  constexpr double Width = 120, Added = 12;
  // With 120 the storeys are as high as the mast is wide, so their braces cross at right angles;
  // with 130 they don't.
  for (const double height : {120, 130})
    for (const bool hasRungs : {false, true})
      for (const int typed : {1, 2}) {
        SCOPED_TRACE(testing::Message() << height << (hasRungs ? ", with rungs, " : ", ") << typed);
        const PlanScene plan;
        std::vector<PlanScene::Element> joints[2], middles, storeys;
        for (int k = 0; k <= Storeys; ++k) {
          for (const int side : {0, 1}) joints[side].push_back(plan.Point({side * Width, k * height}));
          // Without rungs k % Storeys still lets the lowest and the highest level through, so the
          // mast is closed at both ends.
          if (hasRungs || k % Storeys == 0) plan.Join(joints[0][k], joints[1][k]);
          if (k == 0) continue;
          storeys.push_back(plan.Join(joints[0][k - 1], joints[0][k]));
          plan.Join(joints[1][k - 1], joints[1][k]);
          middles.push_back(plan.Point({Width / 2, (k - 0.5) * height}));
          for (const int side : {0, 1})
            for (const int level : {k - 1, k}) plan.Join(joints[side][level], middles.back());
        }
        plan.Drive(CstLength, storeys[typed])->SetValue(height + Added);
        for (int k = 0; k <= Storeys; ++k) {
          // storeys[typed] reaches from level typed to the one above, so just the levels beyond it
          // rise. With typed 1 and a height of 120, level 1 stays at 120 and level 2 goes from 240
          // to 252.
          const double level = k * height + (k > typed ? Added : 0);
          for (const int side : {0, 1})
            EXPECT_LT(PlanScene::At(joints[side][k]).DistanceTo({side * Width, level}), 1e-6) << k;
          if (k == 0) continue;
          const double below = PlanScene::At(joints[0][k - 1]).y;
          // The joint of a cross has to lie halfway between its levels, or its braces would be
          // bent there. In the storey from 120 to 252 that is 186.
          EXPECT_LT(PlanScene::At(middles[k - 1]).DistanceTo({Width / 2, (below + level) / 2}), 1e-6) << k;
        }
      }
}

// The ridge rises by another length of a brace, or of half its tie where half a rafter is given. The eaves stay level.
TEST(Ribs, OfARoofTrussRaiseItsRidge) {
  constexpr std::array<int, 2> Tie = {0, 3}, Rafter = {0, 4}, Brace = {3, 4};
  // A brace is as long as half a rafter while it meets the rafter in its middle. So 125 makes a
  // rafter of 250, and over half a tie of 200 the ridge lies at 150. In the second row the drawn
  // slope of 100 over 200 stays, and 220 gives 110.
  const struct {
    std::array<int, 2> given, typed;
    double length, ridge;
  } rows[] = {{Tie, Brace, 125, 150}, {Rafter, Tie, 220, 110}};
  for (const auto& [given, typed, length, ridge] : rows) {
    SCOPED_TRACE(length);
    const PlanScene plan;
    std::vector<PlanScene::Element> joints;
    for (const QORMathPoint2D& place : {QORMathPoint2D(-200, 0), {200, 0}, {0, 100}, {0, 0}, {-100, 50}, {100, 50}})
      joints.push_back(plan.Point(place));
    const std::array<int, 2> bars[] = {Tie, {3, 1}, Rafter, {4, 2}, {2, 5}, {5, 1}, {3, 2}, Brace, {3, 5}};
    std::vector<PlanScene::Element> lines;
    for (const auto& [from, to] : bars) lines.push_back(plan.Join(joints[from], joints[to]));
    // The lines stand in the order of bars, so the position of a bar is the index of its line. The
    // ends have to be given in the same order as in bars: a pair that isn't found would give an
    // index past the end.
    const auto drive = [&](const std::array<int, 2>& bar) {
      return plan.Drive(CstLength, lines[std::ranges::find(bars, bar) - bars]);
    };
    drive(given);
    drive(typed)->SetValue(length);
    for (const int eaves : {0, 1, 3}) EXPECT_NEAR(PlanScene::At(joints[eaves]).y, 0, 1e-6) << eaves;
    EXPECT_NEAR(PlanScene::At(joints[2]).y, ridge, 1e-6);
  }
}

// Its bars are square to each other, and yet what is level between them is no diagonal: the top of a truss without
// posts, a collar where two braces stand on it, or a line from eaves to eaves.
TEST(Ribs, OfATrussLeaveItsLevelBarsLevel) {
  // In the first two rows the braces rise at 45 degrees. In the last one the short ends are square
  // to the rafters: (-100, -125) against (1000, -800) gives 100000 - 100000 = 0. The pair in level
  // names two joints that must stay at one height.
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> joints;
    std::vector<std::array<int, 2>> bars;  // the first one gets longer
    std::array<int, 2> level;
  } rows[] = {
      {"top",
       {{0, 0}, {600, 0}, {1200, 0}, {300, 300}, {900, 300}},
       {{0, 1}, {1, 2}, {3, 4}, {0, 3}, {3, 1}, {1, 4}, {4, 2}},
       {3, 4}},
      {"collar",
       {{0, 0}, {1000, 0}, {2000, 0}, {500, 500}, {1500, 500}, {1000, 1000}},
       {{0, 1}, {1, 2}, {0, 3}, {3, 5}, {5, 4}, {4, 2}, {3, 1}, {1, 4}, {3, 4}},
       {3, 4}},
      {"eaves",
       {{0, 0}, {1000, 800}, {2000, 0}, {1900, -125}, {1000, 595}, {100, -125}},
       {{0, 2}, {0, 1}, {1, 2}, {2, 3}, {3, 4}, {4, 5}, {5, 0}},
       {0, 2}},
  };
  for (const auto& [name, places, bars, level] : rows) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    std::vector<PlanScene::Element> joints, lines;
    for (const QORMathPoint2D& place : places) joints.push_back(plan.Point(place));
    for (const auto& [from, to] : bars) lines.push_back(plan.Join(joints[from], joints[to]));
    const QORICst_var length = plan.Drive(CstLength, lines[0]);
    const double typed = PlanScene::Get(length) + 6;
    length->SetValue(typed);
    // The new length has to be reached as well; a bar that stays level because nothing changed
    // wouldn't do.
    EXPECT_NEAR(PlanScene::GetSpan(lines[0]).Norm(), typed, 1e-6);
    EXPECT_NEAR(PlanScene::At(joints[level[0]]).y, PlanScene::At(joints[level[1]]).y, 1e-6);
  }
}

// A bay of its sloping top gets longer. That gets less steep between its ends, and the foot stays on the supports.
TEST(Ribs, LeaveTheFootOfABracedTrussLevel) {
  for (const int bay : {0, 1, 2}) {
    SCOPED_TRACE(bay);
    const PlanScene plan;
    std::vector<PlanScene::Element> feet, heads, top;
    for (int i = 0; i < 4; ++i) {
      feet.push_back(plan.Point({1000.0 * i, 0}));
      heads.push_back(plan.Point({1000.0 * i, 500 + 200.0 * i}));
      plan.Join(feet[i], heads[i]);
      if (i == 0) continue;
      plan.Join(feet[i - 1], feet[i]);
      plan.Join(feet[i - 1], heads[i]);
      top.push_back(plan.Join(heads[i - 1], heads[i]));
    }
    // Each piece of the top is drawn hypot(1000, 200), about 1020 long. The first and the last
    // head keep their heights of 500 and 1100, so the same rise of 600 has to spread over a longer
    // run.
    plan.Drive(CstLength, top[bay])->SetValue(1224);
    for (const PlanScene::Element& foot : feet) EXPECT_NEAR(PlanScene::At(foot).y, 0, 1e-6);
    EXPECT_NEAR(PlanScene::At(heads.front()).y, 500, 1e-6);
    EXPECT_NEAR(PlanScene::At(heads.back()).y, 1100, 1e-6);
  }
}

// A beam on a bracket: the brace below it gets longer at both ends.
TEST(Ribs, OfABracketKeepTheirSlope) {
  const PlanScene plan;
  const PlanScene::Element foot = plan.Point({0, 0}), lower = plan.Point({0, 600}), corner = plan.Point({0, 900}),
                           upper = plan.Point({300, 900}), tip = plan.Point({700, 900});
  for (const auto& [start, end] : {std::pair(foot, lower), {lower, corner}, {corner, upper}, {upper, tip}})
    plan.Join(start, end);
  // The brace spans 300 by 300 below the corner at (0, 900). To reach hypot(320, 320) at the same
  // 45 degrees, its lower end goes down by 20 and its upper end out by 20. The tip of the beam
  // stays at 700, so the piece before it gets shorter.
  plan.Drive(CstLength, plan.Join(lower, upper))->SetValue(std::hypot(320, 320));
  for (const auto& [point, place] : {std::pair(lower, QORMathPoint2D(0, 580)), {upper, {320, 900}}, {tip, {700, 900}}})
    EXPECT_LT(PlanScene::At(point).DistanceTo(place), 1e-6);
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
  // The left joint goes from 300 to 400 and takes the free end along, from 0 to 100, so that the
  // overhang keeps its 300. The piece up to the fixed joint shrinks from 3400 to 3300.
  plan.Drive(CstDistance, wall, leftJoint)->SetValue(400);
  for (const auto& [point, x] : {std::pair(left, 100), {leftJoint, 400}, {rightJoint, 3700}, {right, 4000}})
    EXPECT_LT(PlanScene::At(point).DistanceTo(QORMathPoint2D(x, -1000)), 1e-6) << x;
}

// Both rafters go on beyond their walls. Longer eaves leave the ridge and the other eaves where they are.
TEST(Ribs, LeaveTheRoofAloneWhoseEavesGetAnotherLength) {
  // Points 5 and 6 are the tips of the eaves. Each lies 800 out and 600 down from its wall, on the
  // line of its rafter, which rises 3000 over 4000.
  const QORMathPoint2D corners[] = {{0, 0},    {8000, 0},    {8000, 5000}, {4000, 8000},
                                    {0, 5000}, {-800, 4400}, {8800, 4400}};
  for (const double radians : {0.0, 0.3})
    for (const bool isFixed : {false, true}) {
      SCOPED_TRACE(testing::Message() << radians << (isFixed ? ", with a fixed floor" : ""));
      const PlanScene plan;
      std::vector<PlanScene::Element> points;
      for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner.Rotated({}, radians)));
      const PlanScene::Element floor = plan.Join(points[0], points[1]);
      for (const auto& [start, end] : {std::pair(1, 2), {2, 3}, {3, 4}, {4, 0}, {4, 5}})
        plan.Join(points[start], points[end]);
      if (isFixed) PlanScene::Fix(floor);
      plan.Drive(CstLength, plan.Join(points[2], points[6]))->SetValue(500);
      for (int i = 0; i < 7; ++i) {
        // The right eaves are drawn hypot(800, 600) = 1000 long. Half of that ends 400 out and 300
        // down from (8000, 5000), at (8400, 4700); the other six points stay.
        const QORMathPoint2D expected = i < 6 ? corners[i] : QORMathPoint2D(8400, 4700);
        EXPECT_LT(PlanScene::At(points[i]).DistanceTo(expected.Rotated({}, radians)), 1e-6) << i;
      }
    }
}

// Drawn from the tip of the eaves on. Only one foot of the house is fixed.
TEST(Ribs, OfARoofStayStraightWhenTheirEavesGetAnotherLength) {
  // The eaves, 500 long, lie in one line with the rafter from (0, 0) to (1500, 2000). At 400 their
  // tip comes in to 0.8 of its place, which is (-240, -320), and the joint with the rafter must
  // not move.
  const QORMathPoint2D corners[] = {{-300, -400}, {0, 0}, {1500, 2000}, {3000, 0}, {0, -2500}, {3000, -2500}};
  const PlanScene plan;
  std::vector<PlanScene::Element> points;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
  const PlanScene::Element eaves = plan.Join(points[0], points[1]);
  for (const auto& [start, end] : {std::pair(1, 2), {2, 3}, {4, 1}, {5, 3}, {1, 3}})
    plan.Join(points[start], points[end]);
  // The foot of the left wall. Nothing else is held, so the house could turn or shift with the
  // eaves if these didn't give way by themselves.
  PlanScene::Fix(points[4]);
  plan.Drive(CstLength, eaves)->SetValue(400);
  for (int i = 0; i < 6; ++i) {
    const QORMathPoint2D expected = i > 0 ? corners[i] : QORMathPoint2D(-240, -320);
    EXPECT_LT(PlanScene::At(points[i]).DistanceTo(expected), 1e-6) << i;
  }
}

// Of a symmetrical house, whose rafters are equally long but for rounding.
TEST(Ribs, LeaveBothWallsAloneWhenOneRafterGetsAnotherPitch) {
  // Each turn rounds the lengths of the two rafters in another way, so that now one and now the
  // other may come out a trifle longer. The result must not depend on that.
  for (int turn = 0; turn < 12; ++turn) {
    const double radians = 0.5 * turn;
    const QORMathPoint2D corners[] = {{0, 0}, {253, 0}, {253, 173}, {126.5, 292}, {0, 173}};
    const PlanScene plan;
    std::vector<PlanScene::Element> points, edges;
    for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner.Rotated({}, radians)));
    for (int i = 0; i < 5; ++i) edges.push_back(plan.Join(points[i], points[(i + 1) % 5]));
    const QORICst_var pitch = plan.Drive(CstAngle, edges[1], edges[2]);
    pitch->SetValue(57);
    EXPECT_NEAR(PlanScene::Get(pitch), 57, 1e-6);
    // The ridge, point 3, is left out, because it has to move for the new pitch.
    for (const int i : {0, 1, 2, 4})
      EXPECT_LT(PlanScene::At(points[i]).DistanceTo(corners[i].Rotated({}, radians)), 1e-6) << turn << ", " << i;
  }
}

// At 45 degrees they meet squarely, but only by chance. Beside a centre line both turn, unless the other one has a
// pitch of its own.
TEST(Ribs, OfARoofWithACollarStayStraightWhenItGetsAnotherPitch) {
  constexpr double half = 4000, collar = 1800, more = 2;
  // The second pitch shows that the collar joints stay straight without the chance right angle,
  // too.
  for (const double drawn : {45, 50})
    for (const bool hasAxis : {false, true})
      for (const bool isOtherGiven : {false, true}) {
        SCOPED_TRACE(testing::Message() << drawn << " degrees, axis " << hasAxis << ", other given " << isOtherGiven);
        const auto getSlope = [](double degrees) { return std::tan(degrees * QORDegreeToRadian); };
        const double joint = (half - collar) * getSlope(drawn);
        const PlanScene plan;
        const PlanScene::Element left = plan.Point({-half, 0}), right = plan.Point({half, 0}),
                                 ridge = plan.Point({0, half * getSlope(drawn)}),
                                 ends[] = {plan.Point({-collar, joint}), plan.Point({collar, joint})};
        const PlanScene::Element tie = plan.Join(left, right), rafter = plan.Join(left, ends[0]),
                                 other = plan.Join(ends[1], right);
        for (const PlanScene::Element& end : ends) plan.Join(end, ridge);
        plan.Join(ends[0], ends[1]);
        if (hasAxis) plan.CentreLine({0, -500}, {0, 6000});
        if (isOtherGiven) plan.Drive(CstAngle, tie, other);
        plan.Drive(CstAngle, tie, rafter)->SetValue(drawn + more);
        // The ridge lies where the two slopes meet: fromLeft * slope = (2 * half - fromLeft) *
        // otherSlope. With 47 degrees on the left and 45 on the right that is 8000 / 2.0724, about
        // 3860 from the left eaves and 140 left of the middle. Equal slopes give 4000, the middle
        // itself.
        const double slope = getSlope(drawn + more), otherSlope = hasAxis && !isOtherGiven ? slope : getSlope(drawn),
                     fromLeft = 2 * half * otherSlope / (slope + otherSlope);
        EXPECT_LT(PlanScene::At(left).DistanceTo({-half, 0}), 1e-6);
        EXPECT_LT(PlanScene::At(right).DistanceTo({half, 0}), 1e-6);
        EXPECT_LT(PlanScene::At(ridge).DistanceTo({fromLeft - half, fromLeft * slope}), 1e-6);
        const QORMathPoint2D first = PlanScene::At(ends[0]), second = PlanScene::At(ends[1]);
        // The joints of the collar need only lie on their rafters. How far up they end is left
        // open.
        EXPECT_NEAR(first.y, (half + first.x) * slope, 1e-6);
        EXPECT_NEAR(second.y, (half - second.x) * otherSlope, 1e-6);
      }
}

// The glazing under a roof, between its first post and its last one.
struct Gable : PlanScene {
  Gable(const std::vector<QORMathPoint2D>& heads, double radians, bool hasSill = true) {
    for (const QORMathPoint2D& head : heads) {
      feet.push_back(Point(QORMathPoint2D(head.x, 0).Rotated({}, radians)));
      tops.push_back(Point(head.Rotated({}, radians)));
      posts.push_back(Join(feet.back(), tops.back()));
      // The first post has no neighbour; from the second one on, end()[-2] is the one before.
      if (posts.size() == 1) continue;
      if (hasSill) Join(feet.end()[-2], feet.back());
      Join(tops.end()[-2], tops.back());
    }
  }
  QORICst_var Measure(int post) const { return Drive(CstDistance, posts[0], posts[post]); }

  std::vector<Element> feet, tops, posts;
};

// Of a lean-to roof, and of one with a ridge, whose height is left open.
TEST(Ribs, StayStraightOnPostsThatKeepTheirPlaces) {
  constexpr double low = 2100, high = 3000;
  for (const double radians : {0.0, 0.3})
    for (const bool hasRidge : {false, true})
      for (const double width : {2900, 3300, 3600}) {
        SCOPED_TRACE(testing::Message() << width << " at " << radians << (hasRidge ? ", with a ridge" : ""));
        // Gives the heads for a last post at the given x. Without a ridge they rise evenly up to
        // it; with one they rise to 3000 at x = 1000 and fall to 2100 at the end. Without a ridge
        // x never exceeds last, so the division by last - ridge = 0 isn't reached.
        const auto getHeads = [hasRidge](double last) {
          const double ridge = hasRidge ? 1000 : last;
          std::vector<QORMathPoint2D> heads;
          for (const double x : {0.0, 1000.0, 2200.0, last})
            heads.emplace_back(x, low + (high - low) * (x > ridge ? (last - x) / (last - ridge) : x / ridge));
          return heads;
        };
        const Gable gable(getHeads(3000), radians);
        for (const int post : {1, 2}) gable.Measure(post);
        for (const int post : {0, 3}) gable.Drive(CstLength, gable.posts[post]);
        // Posts 1 and 2 have given places, so they can follow the roof in height alone. Without a
        // ridge, a last post at 3600 brings the one at 2200 from 2760 down to 2100 + 900 * 2200 /
        // 3600 = 2650.
        gable.Measure(3)->SetValue(width);
        const std::vector<QORMathPoint2D> heads = getHeads(width);
        for (std::size_t i = 0; i < heads.size(); ++i)
          EXPECT_LT(PlanScene::At(gable.tops[i]).DistanceTo(heads[i].Rotated({}, radians)), 1e-6) << "post " << i;
      }
}

// The ridge stands on a post, and nothing joins the feet. Both rafters get another pitch.
TEST(Ribs, LeaveTheEavesAsHighAsTheyAreWhenTheRidgeMoves) {
  constexpr double low = 1900, high = 3200, width = 4800;
  // The ridge is the fourth post, and its x has to stay between 1600 and 3200 to keep the posts in
  // order. Both eaves lie at 1900 whatever the ridge does.
  const auto getHeads = [](double ridge) {
    std::vector<QORMathPoint2D> heads;
    for (const double x : {0.0, 800.0, 1600.0, ridge, 3200.0, 4000.0, width})
      heads.emplace_back(x, low + (high - low) * (x > ridge ? (width - x) / (width - ridge) : x / ridge));
    return heads;
  };
  for (const double radians : {0.0, 0.3})
    for (const double ridge : {2100, 2750}) {
      SCOPED_TRACE(testing::Message() << ridge << " at " << radians);
      const Gable gable(getHeads(2400), radians, false);
      gable.Drive(CstLength, gable.posts[0]);
      for (const int post : {1, 2, 4, 5, 6}) gable.Measure(post);
      // With the ridge at 2750 instead of 2400, the post at 1600 gets lower, from about 2767 to
      // 1900 + 1300 * 1600 / 2750, about 2656. Those beyond the ridge get higher.
      gable.Measure(3)->SetValue(ridge);
      const std::vector<QORMathPoint2D> heads = getHeads(ridge);
      for (std::size_t i = 0; i < heads.size(); ++i)
        EXPECT_LT(PlanScene::At(gable.tops[i]).DistanceTo(heads[i].Rotated({}, radians)), 1e-6) << "post " << i;
    }
}

// Nothing else is measured, not even the ridge. Either the posts are picked, or their feet.
TEST(Ribs, StayUnderAPostThatMoves) {
  for (const double radians : {0.0, 0.3})
    for (const auto picked : {&Gable::posts, &Gable::feet})
      for (const double x : {2500, 3300}) {
        std::vector<QORMathPoint2D> heads = {{0, 2000}, {1000, 2500}, {2000, 3000}, {3000, 2500}, {4000, 2000}};
        const Gable gable(heads, radians);
        gable.Drive(CstDistance, (gable.*picked)[0], (gable.*picked)[3])->SetValue(x);
        // The right slope falls 1000 over 2000, and the post has to end on it wherever it goes: at
        // 2500 it is 2750 high, at 3300 it is 2350. The roof itself keeps its shape.
        heads[3] = {x, 2000 + (4000 - x) / 2};
        for (std::size_t i = 0; i < heads.size(); ++i)
          EXPECT_LT(PlanScene::At(gable.tops[i]).DistanceTo(heads[i].Rotated({}, radians)), 1e-6) << x << ", " << i;
      }
}

// It leads from the ground up to a deck, with a handrail on equal posts.
TEST(Ribs, LeaveTheOtherPostsOnARampAsFarApart) {
  // Posts 0 to 4 stand on the ramp, the last of them at its upper end, and post 5 stands on the
  // deck.
  constexpr int last = 4, onDeck = last + 1;  // post
  constexpr double height = 360, railing = 1200, Near = 1e-6;
  for (const double radians : {0.0, 0.3}) {
    const PlanScene plan;
    const auto turn = [radians](double x, double y) { return QORMathPoint2D(x, y).Rotated({}, radians); };
    std::vector<double> bays(onDeck, 1500);
    // The ramp is as long as its first four bays together, and min keeps the deck level beyond
    // them. With bay 1 at 1600 the ramp is 6100 long, so post 2 at x = 3100 stands at 360 * 3100 /
    // 6100, about 183.
    const auto getPlace = [&](int post) {
      const double x = std::accumulate(bays.begin(), bays.begin() + post, 0.0),
                   length = std::accumulate(bays.begin(), bays.begin() + last, 0.0);
      return QORMathPoint2D(x, height * std::min(x / length, 1.0));
    };
    std::vector<PlanScene::Element> feet, posts;
    // The ground leads up to the first post from the left. The head is still null there, so the
    // handrail begins at that post.
    PlanScene::Element foot = plan.Point(turn(-3000, 0)), head;
    for (int post = 0; post <= onDeck; ++post) {
      const auto [x, y] = getPlace(post);
      const PlanScene::Element nextFoot = plan.Point(turn(x, y)), nextHead = plan.Point(turn(x, y + railing));
      plan.Join(foot, nextFoot);
      if (head) plan.Join(head, nextHead);
      posts.push_back(plan.Join(nextFoot, nextHead));
      feet.push_back(foot = nextFoot);
      head = nextHead;
    }
    // The sizes stay on the plan, so each round starts with the earlier bays given. Bay 4 lies on
    // the deck and must leave the slope of the ramp as it is.
    for (const auto& [bay, width] : {std::pair(1, 1600), {0, 1350}, {3, 1700}, {4, 1400}, {2, 1450}}) {
      SCOPED_TRACE(testing::Message() << "bay " << bay << ", turned by " << radians);
      plan.Drive(CstDistance, posts[bay], posts[bay + 1])->SetValue(width);
      bays[bay] = width;
      for (int post = 0; post <= onDeck; ++post) {
        const auto [x, y] = getPlace(post);
        EXPECT_LT(PlanScene::At(feet[post]).DistanceTo(turn(x, y)), Near) << "post " << post;
      }
    }
  }
}

// Two rails on upright posts, in a view that may be turned.
struct StairRailing : PlanScene {
  static constexpr double Slope = 35 * QORDegreeToRadian, Height = 800, Pitch = 1000;
  const double turn;
  std::vector<Element> ends[2], rails[2], posts;
  StairRailing(int bays, double radians) : turn(radians) {
    for (int post = 0; post <= bays; ++post) {
      for (const int rail : {0, 1}) {
        ends[rail].push_back(Point(GetDrawn(rail, post).Rotated({}, turn)));
        if (post > 0) rails[rail].push_back(Join(ends[rail][post - 1], ends[rail][post]));
      }
      posts.push_back(Join(ends[0][post], ends[1][post]));
    }
  }
  // The places before turning: a post is 1000 farther along and about 700 higher than the one
  // before.
  static QORMathPoint2D GetDrawn(int rail, int post) {
    return {Pitch * post, Pitch * post * std::tan(Slope) + rail * Height};
  }
  // Turns the place back, so that the tests can work in the upright view whatever the angle.
  QORMathPoint2D At(int rail, int post) const { return PlanScene::At(ends[rail][post]).Rotated({}, -turn); }
};

// The same with a length along one of them. Where the whole run is given, another bay makes room.
TEST(Ribs, KeepTheSlopesOfAStairRailingWhoseBayGetsALongerRail) {
  // A piece of rail is drawn 1000 / cos(35 degrees), about 1221 long. At 1300 and the same slope
  // its bay spans about 1065. Where the run is given, another bay has to give up these 65.
  constexpr double length = 1300, Near = 1e-6;
  const struct {
    int bays;
    double turn;
    bool isRunGiven;
  } railings[] = {{3, 0, false}, {3, 0, true}, {6, 0, false}, {6, 0, true}, {4, 0.5, false}};
  for (const auto& [bays, turn, isRunGiven] : railings)
    for (const int typedRail : {0, 1})
      for (int typedBay = 0; typedBay < bays; ++typedBay) {
        SCOPED_TRACE(testing::Message() << "rail " << typedRail << ", bay " << typedBay << " of " << bays
                                        << (isRunGiven ? ", run given" : "") << ", turned by " << turn);
        const StairRailing plan(bays, turn);
        if (isRunGiven) plan.Drive(CstDistance, plan.posts.front(), plan.posts.back());
        plan.Drive(CstLength, plan.rails[typedRail][typedBay])->SetValue(length);
        int changed = 0;
        for (int bay = 0; bay < bays; ++bay) {
          const QORMathVector2D lower = plan.At(0, bay + 1) - plan.At(0, bay),
                                upper = plan.At(1, bay + 1) - plan.At(1, bay);
          EXPECT_NEAR(std::atan2(lower.y, lower.x), plan.Slope, 1e-9) << bay;
          // Both rails have to take the same step in each bay. Together with the check of the
          // first post below, this keeps the posts upright and 800 high.
          EXPECT_LT((upper - lower).Norm(), Near) << bay;
          if (bay == typedBay)
            EXPECT_NEAR(lower.Norm(), length, Near);
          else if (std::abs(lower.x - plan.Pitch) > Near)
            ++changed;
        }
        // Counts the bays beside the typed one whose width has changed. One bay must take the
        // difference whole, instead of several sharing it.
        EXPECT_EQ(changed, isRunGiven ? 1 : 0);
        EXPECT_LT((plan.At(1, 0) - plan.At(0, 0) - QORMathVector2D(0, plan.Height)).Norm(), Near);
      }
}

// Where each bay is given, nothing but one end of that piece can make room.
TEST(Ribs, LeaveAllPostsButOneWhereTheirDistancesAreGiven) {
  constexpr int bays = 4;
  for (const int typedRail : {0, 1})
    for (int typedBay = 0; typedBay < bays; ++typedBay) {
      SCOPED_TRACE(testing::Message() << "rail " << typedRail << ", bay " << typedBay);
      const StairRailing plan(bays, 0);
      // With each bay held at 1000, a rail of 1300 can't keep its slope: it has to rise sqrt(1300
      // * 1300 - 1000 * 1000), about 831 instead of 700, and so one post gets another length.
      for (int bay = 0; bay < bays; ++bay) plan.Drive(CstDistance, plan.posts[bay], plan.posts[bay + 1]);
      const QORICst_var length = plan.Drive(CstLength, plan.rails[typedRail][typedBay]);
      length->SetValue(1300);
      EXPECT_NEAR(plan.Get(length), 1300, 1e-6);
      int changed = 0;
      for (int post = 0; post <= bays; ++post) {
        // The comparison counts as 1 or 0, so changed ends up as the number of posts that are no
        // longer 800 high.
        changed += std::abs(plan.At(0, post).DistanceTo(plan.At(1, post)) - plan.Height) > 1e-6;
        if (post == 0) continue;
        // The rail that wasn't typed has to stay straight over its full length, also at the post
        // that changes.
        const QORMathVector2D other = plan.At(1 - typedRail, post) - plan.At(1 - typedRail, post - 1);
        EXPECT_NEAR(std::atan2(other.y, other.x), plan.Slope, 1e-9) << post;
      }
      EXPECT_EQ(changed, 1);
    }
}

// Like the sign on a window that opens about one side. The side that stays is picked first.
TEST(Ribs, MeetAPostAsHighAsBeforeWhenItStandsFartherAway) {
  // The right side is drawn in two pieces that meet at (900, 650), where the lines from both
  // corners of the left side end.
  const QORMathPoint2D corners[] = {{0, 0}, {900, 0}, {900, 650}, {900, 1300}, {0, 1300}};
  for (const double radians : {0.0, 0.3})
    for (const double width : {600, 1100})
      for (const auto& [first, second] : {std::pair(4, 1), {1, 4}}) {
        SCOPED_TRACE(testing::Message() << width << " from " << first << ", turned by " << radians);
        const PlanScene plan;
        std::vector<PlanScene::Element> points, edges;
        for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner.Rotated({}, radians)));
        for (int i = 0; i < 5; ++i) edges.push_back(plan.Join(points[i], points[(i + 1) % 5]));
        for (const int hinge : {0, 4}) plan.Join(points[hinge], points[2]);
        plan.Drive(CstDistance, edges[first], edges[second])->SetValue(width);
        // If the left side is picked last it is the one that moves: for a width of 1100 it goes to
        // 900 - 1100 = -200 and the right side stays at 900. Otherwise the left side stays at 0.
        // The heights don't change either way, so the meeting point remains at 650.
        const double left = second == 4 ? 900 - width : 0;
        for (int i = 0; i < 5; ++i) {
          const QORMathPoint2D expected(left + (corners[i].x > 0 ? width : 0), corners[i].y);
          EXPECT_LT(PlanScene::At(points[i]).DistanceTo(expected.Rotated({}, radians)), 1e-6) << i;
        }
      }
}

// A ground line and a ledger run past all of them, or none is drawn.
TEST(Ribs, LeaveThePostsOfABracedScaffoldOnTheGround) {
  constexpr int last = 3;
  constexpr double height = 2000, Near = 1e-6;
  const struct {
    const char* what;
    double radians;
    bool hasLedger, isBetweenFeet;
  } rows[] = {{"posts alone", 0, false, false},
              {"measured between their feet", 0, false, true},
              {"with a ledger", 0, true, false},
              {"askew", 0.3, false, false},
              {"askew with a ledger, between feet", 0.3, true, true}};
  for (const auto& [what, radians, hasLedger, isBetweenFeet] : rows) {
    const PlanScene plan;
    std::vector<double> bays(last, 2570);
    const auto getPlace = [&, turn = radians](int post, double y) {
      return QORMathPoint2D(std::accumulate(bays.begin(), bays.begin() + post, 0.0), y).Rotated({}, turn);
    };
    std::vector<PlanScene::Element> feet, heads, posts;
    for (int post = 0; post <= last; ++post) {
      feet.push_back(plan.Point(getPlace(post, 0)));
      heads.push_back(plan.Point(getPlace(post, height)));
      posts.push_back(plan.Join(feet[post], heads[post]));
      // The first bay gets a single brace; from the second one on, another one crosses it.
      if (post > 0) plan.Join(feet[post - 1], heads[post]);
      if (post > 1) plan.Join(heads[post - 1], feet[post]);
    }
    if (hasLedger)
      for (const auto& ends : {feet, heads}) plan.Join(ends[0], ends[last]);
    PlanScene::Fix(feet[0]);
    const auto& measured = isBetweenFeet ? feet : posts;
    std::vector<QORICst_var> widths;
    for (int bay = 0; bay < last; ++bay) widths.push_back(plan.Drive(CstDistance, measured[bay], measured[bay + 1]));
    // Each width finds the scaffold as the earlier ones left it. Bay 0 comes twice, from 2570 to
    // 3070 and at last to 1090, while bays keeps count of what is expected.
    for (const auto& [bay, width] : {std::pair(0, 3070), {2, 2070}, {1, 1570}, {0, 1090}}) {
      SCOPED_TRACE(testing::Message() << what << ", bay " << bay << " of " << width);
      widths[bay]->SetValue(width);
      bays[bay] = width;
      for (int post = 0; post <= last; ++post) {
        EXPECT_LT(PlanScene::At(feet[post]).DistanceTo(getPlace(post, 0)), Near) << "foot " << post;
        EXPECT_LT(PlanScene::At(heads[post]).DistanceTo(getPlace(post, height)), Near) << "head " << post;
      }
    }
  }
}

// To keep the pitch of its rafter, the wall that moves would have to be 1250 lower.
TEST(Ribs, LeaveTheWallsOfAWiderHouseAsHigh) {
  // The right wall moves out by 2000 and the ridge stays at (4000, 5500). So the right rafter gets
  // flatter, from 2500 over 4000 to 2500 over 6000, and the left one stays as it is.
  const QORMathPoint2D drawn[] = {{0, 0}, {8000, 0}, {8000, 3000}, {4000, 5500}, {0, 3000}},
                       wider[] = {{0, 0}, {10000, 0}, {10000, 3000}, {4000, 5500}, {0, 3000}};
  for (const bool isBetweenWalls : {false, true}) {
    const PlanScene plan;
    std::vector<PlanScene::Element> corners, edges;
    for (const QORMathPoint2D& corner : drawn) corners.push_back(plan.Point(corner));
    for (int i = 0; i < 5; ++i) edges.push_back(plan.Join(corners[i], corners[(i + 1) % 5]));
    const QORICst_var width =
        isBetweenWalls ? plan.Drive(CstDistance, edges[4], edges[1]) : plan.Drive(CstDistance, corners[0], corners[1]);
    width->SetValue(10000);
    for (int i = 0; i < 5; ++i) EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(wider[i]), 1e-6) << i;
  }
}

// So are their inner faces, in an outline of their own or in the same one.
TEST(Ribs, LeaveTheWallsOfAHouseInSectionAsHighOnBothFaces) {
  constexpr double Wider = 1200;
  // The inner faces of outside and inside lie 300 from the outer ones. In frame both faces belong
  // to one outline, with walls that are 200 thick.
  const std::vector<QORMathPoint2D> outside = {{0, 0}, {8000, 0}, {8000, 3000}, {4000, 6000}, {0, 3000}},
                                    inside = {{300, 200}, {7700, 200}, {7700, 2850}, {4000, 5625}, {300, 2850}},
                                    frame = {{0, 0},    {200, 0},  {200, 1800},  {2000, 2400}, {3800, 1800},
                                             {3800, 0}, {4000, 0}, {4000, 2000}, {2000, 2660}, {0, 2000}};
  const auto draw = [](const PlanScene& plan, const std::vector<QORMathPoint2D>& places) {
    std::vector<PlanScene::Element> corners, edges;
    for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
    for (std::size_t i = 0; i < corners.size(); ++i)
      edges.push_back(plan.Join(corners[i], corners[(i + 1) % corners.size()]));
    return std::pair(corners, edges);
  };
  // What lies to the right of the ridge moves by 1200, and the rest stays. The comparison is
  // strict, so the ridge itself counts as staying.
  const auto expect = [](const std::vector<PlanScene::Element>& corners, const std::vector<QORMathPoint2D>& places,
                         double ridge) {
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const double x = places[i].x + (places[i].x > ridge ? Wider : 0);
      EXPECT_LT(PlanScene::At(corners[i]).DistanceTo({x, places[i].y}), 1e-6) << i;
    }
  };
  const PlanScene house, hall;
  const auto [outerCorners, outer] = draw(house, outside);
  const auto [innerCorners, inner] = draw(house, inside);
  // These two distances hold the inner walls 300 from the outer ones, so the inner outline has to
  // follow when the house gets wider.
  house.Drive(CstDistance, outer[4], inner[4]);
  house.Drive(CstDistance, inner[1], outer[1]);
  house.Drive(CstDistance, outer[4], outer[1])->SetValue(8000 + Wider);
  expect(outerCorners, outside, 4000);
  expect(innerCorners, inside, 4000);

  const auto [corners, edges] = draw(hall, frame);
  // No thickness is given here. The inner face of the right wall, at 3800, must still go along
  // with the outer one at 4000, so that the wall keeps its 200.
  hall.Drive(CstDistance, edges[9], edges[6])->SetValue(4000 + Wider);
  expect(corners, frame, 2000);
}

// Two rails with bars between them. Nothing holds their ends, so that they needn't turn for a bar that moves aside.
TEST(Ribs, KeepTheSlopesOfAStairRailing) {
  constexpr int last = 5;
  constexpr double low = 100, high = 950, Near = 1e-6;
  for (const bool areBothGiven : {false, true}) {
    const PlanScene plan;
    double slopes[] = {32, 32};
    std::vector<double> gaps(last, 120);
    // The expected end of a bar: its x adds up the gaps before it, and its height follows from the
    // slope of the rail. It reads gaps and slopes by reference and so gives the state after the
    // latest change.
    const auto getPlace = [&](int bar, int rail) {
      const double x = std::accumulate(gaps.begin(), gaps.begin() + bar, 0.0);
      return QORMathPoint2D(x, (rail == 0 ? low : high) + x * std::tan(slopes[rail] * QORDegreeToRadian));
    };
    const PlanScene::Element ground = plan.Line({-200, 0}, {2000, 0});
    PlanScene::Fix(ground);
    std::vector<PlanScene::Element> ends[2], rails[2], bars;
    for (int bar = 0; bar <= last; ++bar) {
      for (const int rail : {0, 1}) {
        ends[rail].push_back(plan.Point(getPlace(bar, rail)));
        if (bar > 0) rails[rail].push_back(plan.Join(ends[rail][bar - 1], ends[rail][bar]));
      }
      bars.push_back(plan.Join(ends[0][bar], ends[1][bar]));
    }
    PlanScene::Fix(bars[0]);
    const QORICst_var slope = plan.Drive(CstAngle, ground, rails[1][0]);
    // Without this the lower rail has no given slope and must keep its 32 degrees all the same.
    if (areBothGiven) plan.Drive(CstAngle, ground, rails[0][0]);
    const auto expect = [&](const char* when) {
      for (int bar = 0; bar <= last; ++bar)
        for (const int rail : {0, 1})
          EXPECT_LT(PlanScene::At(ends[rail][bar]).DistanceTo(getPlace(bar, rail)), Near)
              << when << ": rail " << rail << ", bar " << bar << (areBothGiven ? ", both slopes given" : "");
    };
    const auto type = [&](int gap, double width) {
      plan.Drive(CstDistance, bars[gap], bars[gap + 1])->SetValue(width);
      gaps[gap] = width;
      expect("another gap");
    };
    type(last - 1, 140);
    type(0, 90);
    // The assignment sets the expected slope and the typed one at once. The upper rail turns about
    // the fixed first bar while the lower one stays, so the bars get longer: the one at x = 90
    // goes from 850 to about 864.
    slope->SetValue(slopes[1] = 38);
    expect("another slope");
    // Once more with rails that are no longer parallel, where a bar that moves aside has to change
    // its length.
    type(2, 110);
  }
}

// They are as long as before, so that both have to slide along it. The first one can't stay and push the other aside.
TEST(Ribs, StayOverTheirFootWhereTheirBeamGetsHigher) {
  const PlanScene plan;
  const PlanScene::Element left = plan.Point({-2000, 0}), right = plan.Point({2000, 0}),
                           leftEnd = plan.Point({-2000, 2000}), rightEnd = plan.Point({2000, 2000}),
                           foot = plan.Point({0, 800}), joints[] = {plan.Point({-900, 2000}), plan.Point({900, 2000})},
                           ground = plan.Join(left, right), beam = plan.Join(joints[0], joints[1]);
  for (const auto& [from, to] :
       {std::pair(left, leftEnd), {leftEnd, joints[0]}, {joints[1], rightEnd}, {rightEnd, right}})
    plan.Join(from, to);
  // Both braces are given at hypot(900, 1200) = 1500.
  for (const PlanScene::Element& joint : joints) plan.Drive(CstLength, plan.Join(foot, joint));
  plan.Drive(CstDistance, ground, foot);
  plan.Drive(CstDistance, ground, beam)->SetValue(2100);
  // The beam now lies 2100 - 800 = 1300 above the foot. A brace of 1500 then reaches sqrt(560000),
  // about 748 to its side instead of 900, so each joint slides inward by about 152.
  const double reach = std::sqrt(1500 * 1500 - 1300 * 1300);
  EXPECT_LT(PlanScene::At(foot).DistanceTo({0, 800}), 1e-6);
  EXPECT_LT(PlanScene::At(joints[0]).DistanceTo({-reach, 2100}), 1e-6);
  EXPECT_LT(PlanScene::At(joints[1]).DistanceTo({reach, 2100}), 1e-6);
}

// The leech of a sail, with battens square to it, which end inside.
TEST(Ribs, StayStraightWhereBattensHangOnThem) {
  constexpr double width = 3000, height = 8000, batten = 700;
  for (const bool isFoot : {true, false}) {
    const PlanScene plan;
    const QORMathPoint2D corners[] = {{width, 0}, {0, height}};
    const QORMathVector2D leech = corners[1] - corners[0];
    const PlanScene::Element tack = plan.Point({0, 0}), clew = plan.Point(corners[0]), head = plan.Point(corners[1]);
    std::vector<PlanScene::Element> joints = {clew};
    // Each joint divides the leech, which is thus drawn in four pieces, and carries a batten of
    // 700 whose other end is free.
    for (const double along : {0.2, 0.5, 0.7}) {
      joints.push_back(plan.Point(corners[0] + along * leech));
      plan.Join(joints.back(), plan.Point(plan.At(joints.back()) + batten * Unit(Turned(leech))));
    }
    // Added last, because the loop below joins the points in the order of the list, from the clew
    // up to the head.
    joints.push_back(head);
    for (std::size_t i = 0; i + 1 < joints.size(); ++i) plan.Join(joints[i], joints[i + 1]);
    const QORICst_var foot = plan.Drive(CstLength, plan.Join(tack, clew)),
                      luff = plan.Drive(CstLength, plan.Join(tack, head));
    const QORICst_var& typed = isFoot ? foot : luff;
    typed->SetValue(PlanScene::Get(typed) + 60);
    const QORMathVector2D way = plan.At(head) - plan.At(clew);
    // Foot and luff stay square to each other. With the foot at 3060 the leech goes from about
    // 8544 to hypot(3060, 8000), about 8565.
    EXPECT_NEAR(way.Norm(), isFoot ? std::hypot(width + 60, height) : std::hypot(width, height + 60), 1e-6);
    for (const PlanScene::Element& joint : joints)
      EXPECT_NEAR(Cross(Unit(way), plan.At(joint) - plan.At(clew)), 0, 1e-6) << (isFoot ? "foot" : "luff");
  }
}

// Its pocket is a rectangle whose outer end is a piece of the leech.
TEST(Ribs, StayStraightWhereAPocketStandsOnThem) {
  for (const double typed : {3060.0, 3300.0, 2800.0}) {
    const PlanScene plan;
    const QORMathPoint2D clew(3000, 0), head(0, 8000);
    // Points from the leech into the sail and is square to it, so that the pocket is a rectangle
    // 900 deep and 80 high.
    const QORMathVector2D along = Unit(head - clew), depth = 900 * Turned(along);
    const QORMathPoint2D low = clew + 1800 * along, high = low + 80 * along;
    std::vector<PlanScene::Element> points;
    for (const QORMathPoint2D& place : {QORMathPoint2D(0, 0), clew, low, high, head, low + depth, high + depth})
      points.push_back(plan.Point(place));
    const auto join = [&](int from, int to) { return plan.Join(points[from], points[to]); };
    // The first three pairs are the pieces of the leech, the others the remaining sides of the
    // pocket. Points 2 and 3 belong to both, so a pocket that turned by itself would bend the
    // leech.
    for (const auto& [from, to] : {std::pair(1, 2), {2, 3}, {3, 4}, {2, 5}, {5, 6}, {6, 3}}) join(from, to);
    const QORICst_var foot = plan.Drive(CstLength, join(0, 1)), luff = plan.Drive(CstLength, join(4, 0));
    foot->SetValue(typed);
    EXPECT_NEAR(PlanScene::Get(foot), typed, 1e-6);
    const QORMathVector2D leech = plan.At(points[4]) - plan.At(points[1]);
    EXPECT_NEAR(leech.Norm(), std::hypot(typed, 8000), 1e-6);
    for (const int i : {2, 3})
      EXPECT_NEAR(Cross(Unit(leech), plan.At(points[i]) - plan.At(points[1])), 0, 1e-6) << typed;
    // The tolerance is far wider than elsewhere: the outer end of the pocket has to keep about its
    // 80, not exactly.
    EXPECT_NEAR(plan.At(points[2]).DistanceTo(plan.At(points[3])), 80, 0.1);
  }
}

// Its bars may end at points that keep their places on lines.
struct Frame : PlanScene {
  // Draws the bar between the two places and then ties its ends to the given elements, which may
  // be marks on lines. It hides the Join of PlanScene with two arguments, so calls to that one
  // have to name PlanScene.
  Element Join(const Element& start, const QORMathPoint2D& from, const Element& end, const QORMathPoint2D& to) const {
    const Element bar = Line(from, to);
    QORFields(bar).SetObject("StartPoint", start);
    QORFields(bar).SetObject("EndPoint", end);
    return bar;
  }
  static void Expect(const Element& bar, const QORMathPoint2D& start, const QORMathPoint2D& end) {
    EXPECT_NEAR(At(bar).DistanceTo(start), 0, 1e-6);
    EXPECT_NEAR((At(bar) + GetSpan(bar)).DistanceTo(end), 0, 1e-6);
  }
};

// Like the rail of a gate, whose ends keep their places on both posts. Nothing but those says how long it is.
TEST(Ribs, ThatEndOnOtherLinesReachThemWhereverTheyMove) {
  struct Gate : Frame {
    // Both posts lean inward by lean over their height of 2000. The rail is drawn at half that
    // height, where they have come in by lean / 2, so its ends start on the posts.
    explicit Gate(double lean) {
      const QORMathPoint2D corners[] = {{0, 0}, {4000, 0}, {4000 - lean, 2000}, {lean, 2000}};
      for (const QORMathPoint2D& corner : corners) points.push_back(Point(corner));
      for (int i = 0; i < 4; ++i) edges.push_back(PlanScene::Join(points[i], points[(i + 1) % 4]));
      const QORMathPoint2D start(lean / 2, 1000), end(4000 - lean / 2, 1000);
      rail = Join(Mark(edges[3], start), start, Mark(edges[1], end), end);
    }

    std::vector<Element> points, edges;
    Element rail;
  };
  const Gate wider(0), leaning(200), balanced(200);
  wider.Drive(CstDistance, wider.edges[3], wider.edges[1])->SetValue(4300);
  Frame::Expect(wider.rail, {0, 1000}, {4300, 1000});

  // The left post runs down to the origin, so 100 degrees between it and the lower edge mean that
  // it rises at 80. At a height of 1000 it has then come in by 1000 / tan(80 degrees), about 176.
  const double reach = 1000 / std::tan(80 * QORDegreeToRadian);
  leaning.Drive(CstAngle, leaning.edges[0], leaning.edges[3])->SetValue(100);
  Frame::Expect(leaning.rail, {reach, 1000}, {3900, 1000});

  // With a centre line the right post has to mirror the left one, so the right end of the rail
  // comes in by the same 176 instead of staying at 3900.
  balanced.CentreLine({2000, -500}, {2000, 9000});
  balanced.Drive(CstAngle, balanced.edges[0], balanced.edges[3])->SetValue(100);
  Frame::Expect(balanced.rail, {reach, 1000}, {4000 - reach, 1000});
}

// A shutter whose right side leans. Its louvres are joined to nothing.
struct Shutter : Frame {
  enum { Sill, Right, Top, Left };
  static constexpr double Width = 450, Height = 900, Stile = 60, Rail = 100, Pitch = 45;

  // The louvres lie at 145, 190 and 235. The first is measured from the lower edge of the opening
  // and each other one from the louvre before it; their ends just touch the opening.
  explicit Shutter(double leaning) : lean(leaning) {
    for (int i = 1; i < 4; ++i) {
      const double height = Rail + i * Pitch;
      louvres.push_back(Line({Stile, height}, {GetRight(height) - Stile, height}));
      Drive(CstDistance, i == 1 ? opening.edges[Sill] : louvres[i - 2], louvres.back());
    }
    for (const int side : {Right, Sill}) Drive(CstDistance, leaf.edges[side], opening.edges[side]);
  }
  // The right side comes in evenly on its way up: with a lean of 40 it lies at 450 - 40 * 450 /
  // 900 = 430 at half the height.
  double GetRight(double height) const { return Width - lean * height / Height; }
  void ExpectLouvres(const QORMathVector2D& start, const QORMathVector2D& end) const {  // to have moved so
    for (int i = 1; i < 4; ++i) {
      const double height = Rail + i * Pitch;
      Expect(louvres[i - 1], QORMathPoint2D(Stile, height) + start,
             QORMathPoint2D(GetRight(height) - Stile, height) + end);
    }
  }

  // Has to stay above leaf and opening: members are initialized in the order of their declaration,
  // and the corners of both call GetRight, which reads lean.
  const double lean;
  const Profile leaf{{{0, 0}, {Width, 0}, {GetRight(Height), Height}, {0, Height}}, *this},
      opening{{{Stile, Rail},
               {GetRight(Rail) - Stile, Rail},
               {GetRight(Height - Rail) - Stile, Height - Rail},
               {Stile, Height - Rail}},
              *this};
  std::vector<Element> louvres;
};

// They left one of the stiles when that moved.
TEST(Ribs, ThatOnlyTouchOtherLinesReachThemWhereverTheyMove) {
  constexpr double More = 30;
  for (const double lean : {0, 40}) {
    SCOPED_TRACE(lean);
    const Shutter wider(lean), withWiderStile(lean), higher(lean);
    // The references keep the scenes from being copied, and the comparison of addresses below
    // depends on that.
    for (const Shutter& shutter : {std::cref(wider), std::cref(withWiderStile)}) {
      const QORICst_var width = shutter.Drive(CstLength, shutter.leaf.edges[Shutter::Sill]),
                        stile = shutter.Drive(CstDistance, shutter.leaf.edges[Shutter::Left],
                                              shutter.opening.edges[Shutter::Left]);
      const QORICst_var& typed = &shutter == &wider ? width : stile;
      typed->SetValue(Shutter::Get(typed) + More);
    }
    // A wider leaf takes its right stile along, so the louvres get 30 longer on the right. A wider
    // left stile comes in by 30, so they begin 30 later and end where they did.
    wider.ExpectLouvres({}, {More, 0});
    withWiderStile.ExpectLouvres({More, 0}, {});

    higher.Drive(CstLength, higher.opening.edges[Shutter::Sill]);
    higher.Drive(CstDistance, higher.leaf.edges[Shutter::Top], higher.opening.edges[Shutter::Top]);
    higher.Drive(CstLength, higher.leaf.edges[Shutter::Left])->SetValue(Shutter::Height + More);
    for (const Profile& outline : {std::cref(higher.leaf), std::cref(higher.opening)}) {
      // Span across over span up gives the lean whichever way the edge is drawn. The sides must
      // keep it while the leaf gets 30 higher.
      const QORMathVector2D side = outline.GetSpan(outline.edges[Shutter::Right]);
      EXPECT_NEAR(side.x / side.y, -lean / Shutter::Height, 1e-9);
    }
  }
}

// A length of its own leads only the louvre itself.
TEST(Ribs, ThatOnlyTouchOtherLinesLeaveThemWhenTheyGetLonger) {
  const Shutter shutter(0);
  const QORICst_var length = shutter.Drive(CstLength, shutter.louvres[0]);
  // The louvre is drawn 330 long, just as wide as the opening. At 360 it can't end on both sides
  // any more, and the outlines must not move to make it fit.
  length->SetValue(Shutter::Get(length) + 30);
  for (const Profile& outline : {std::cref(shutter.leaf), std::cref(shutter.opening)})
    outline.ExpectCorners(outline.drawn);
}

// Two stiles that nothing but the rungs lies between: each stays when the other one gets thicker or leans.
TEST(Ribs, ThatOnlyTouchOtherLinesLeaveTheFarOneWhereItIs) {
  enum { Foot, Right, Top, Left };
  for (const double lean : {0, 20})
    for (const bool isLeaning : {false, true}) {
      SCOPED_TRACE(testing::Message() << "by " << lean << (isLeaning ? ", another angle" : ", thicker"));
      const Frame ladder;
      const Profile stile({{0, 0}, {10, 0}, {10 + lean, 200}, {lean, 200}}, ladder),
          other({{80, 0}, {90, 0}, {90 - lean, 200}, {80 - lean, 200}}, ladder);
      std::vector<Frame::Element> rungs;
      for (const double height : {40, 80}) {
        // How far a leaning stile has come in at this height. With a lean of 20 the rung at 40
        // runs from 14 to 76.
        const double inset = lean * height / 200;
        rungs.push_back(ladder.Line({10 + inset, height}, {80 - inset, height}));
        // The height of each rung is given from the feet of both stiles.
        for (const Profile& side : {std::cref(stile), std::cref(other)})
          ladder.Drive(CstDistance, side.edges[Foot], rungs.back());
      }
      const QORICst_var size = isLeaning ? ladder.Drive(CstAngle, other.edges[Top], other.edges[Left])
                                         : ladder.Drive(CstLength, other.edges[Top]);
      const double typed = Frame::Get(size) + 2;
      size->SetValue(typed);
      EXPECT_NEAR(Frame::Get(size), typed, 1e-6);
      stile.ExpectCorners(stile.drawn);
      const QORMathVector2D way = Unit(Frame::GetSpan(other.edges[Left]));
      // The far end of a rung, its start plus its span, has to lie on the line of the other stile,
      // wherever that is now.
      for (const Frame::Element& rung : rungs)
        EXPECT_NEAR(Cross(way, Frame::At(rung) + Frame::GetSpan(rung) - Frame::At(other.edges[Left])), 0, 1e-6);
    }
}

// In the gable of a house, from slope to slope and from eaves to eaves.
TEST(Ribs, ThatOnlyTouchSlopesReachThemWhereverTheyMove) {
  enum { Sill, Right, RightSlope, LeftSlope, Left };
  for (const bool hasLine : {false, true})
    for (const auto& [kind, first, second, more] : {std::tuple(CstLength, Sill, Sill, 8),
                                                    {CstAngle, RightSlope, LeftSlope, 6},
                                                    {CstAngle, Right, RightSlope, 4}}) {
      SCOPED_TRACE(testing::Message() << "edge " << first << " and " << second << (hasLine ? ", with a line" : ""));
      const Frame scene;
      const Profile gable({{0, 0}, {100, 0}, {100, 60}, {50, 110}, {0, 60}}, scene);
      if (hasLine) scene.CentreLine({50, -10}, {50, 130});
      const Frame::Element beams[] = {scene.Line({0, 60}, {100, 60}), scene.Line({25, 85}, {75, 85})};
      for (const Frame::Element& beam : beams) scene.Drive(CstDistance, gable.edges[Sill], beam);
      // A length needs no second edge, so an empty element goes in its place. Type of a Profile
      // adds the amount to the present size instead of setting it.
      gable.Type(scene.Drive(kind, gable.edges[first], kind == CstAngle ? gable.edges[second] : Frame::Element()),
                 more);
      // An end counts as reached if it lies on the line of an edge and between its ends, where
      // along runs from 0 to 1. The end (25, 85) lies at 0.5 of the left slope. Any edge will do,
      // so a beam at the eaves may end on the wall or on the slope.
      const auto isOnEdge = [&](const QORMathPoint2D& end) {
        return std::ranges::any_of(gable.edges, [&](const Frame::Element& edge) {
          const QORMathVector2D span = Frame::GetSpan(edge), place = end - Frame::At(edge);
          const double along = place * span / span.SquareNorm();
          return std::abs(Cross(Unit(span), place)) < 1e-5 && along > -1e-6 && along < 1 + 1e-6;
        });
      };
      for (const Frame::Element& beam : beams) {
        EXPECT_TRUE(isOnEdge(Frame::At(beam)));
        EXPECT_TRUE(isOnEdge(Frame::At(beam) + Frame::GetSpan(beam)));
      }
    }
}

// A shelf between leaning sides.
TEST(Ribs, ThatOnlyTouchOtherLinesReachThemAtAnotherHeight) {
  const Frame scene;
  const Profile rack({{0, 0}, {100, 0}, {80, 120}, {20, 120}}, scene);
  const Frame::Element shelf = scene.Line({5, 30}, {95, 30});
  // From 30 to 60. Each side comes in by 20 over 120, so at 60 the shelf has to run from 10 to 90.
  rack.Type(scene.Drive(CstDistance, rack.edges[0], shelf), 30);
  Frame::Expect(shelf, {10, 60}, {90, 60});
}

// A shelf that is measured from the floor of its cabinet alone, when that gets farther from the next one.
TEST(Ribs, ThatOnlyTouchOtherLinesGoAlongWithBoth) {
  const Frame scene;
  const Profile cabinet({{0, 0}, {40, 0}, {40, 90}, {0, 90}}, scene),
      next({{60, 0}, {100, 0}, {100, 90}, {60, 90}}, scene);
  const Frame::Element shelf = scene.Line({60, 30}, {100, 30});
  scene.Drive(CstDistance, next.edges[0], shelf);
  // The gap grows from 20 to 25. The shelf has a given height but no given place across, and both
  // its ends have to move by 5 with the sides that they touch.
  next.Type(scene.Drive(CstDistance, cabinet.edges[1], next.edges[3]), 5);
  Frame::Expect(shelf, {65, 30}, {105, 30});
}

// Between the feet of two low posts, it lies in one line with them.
TEST(Ribs, ThatOnlyTouchCornersReachThemWhereverTheyMove) {
  const Frame plan;
  const Profile left({{0, 0}, {60, 0}, {60, 40}, {0, 40}}, plan),
      right({{300, 0}, {360, 0}, {360, 40}, {300, 40}}, plan);
  const Frame::Element sill = plan.Line({60, 0}, {300, 0});
  plan.Drive(CstDistance, left.edges[2], sill);
  // The posts stand 240 apart. At 270 the corner that the sill ends in goes from 300 to 330, and
  // the sill, which isn't joined to it, has to get longer.
  plan.Drive(CstDistance, left.edges[1], right.edges[3])->SetValue(270);
  Frame::Expect(sill, {60, 0}, {330, 0});
}

// Like those between slanting parking bays, which end freely.
TEST(Ribs, ThatBeginOnAnotherLineKeepTheirLength) {
  const Frame plan;
  const Frame::Element kerb = plan.Line({0, 0}, {15000, 0});
  const QORMathVector2D drawn(1500, 5000);
  std::vector<Frame::Element> lines;
  for (int i = 1; i < 6; ++i) {
    const QORMathPoint2D start(i * 2500, 0), end = start + drawn;
    // The start keeps its place on the kerb, and the end is a point that nothing else holds.
    lines.push_back(plan.Join(plan.Mark(kerb, start), start, plan.Point(end), end));
  }
  const QORICst_var width = plan.Drive(CstDistance, lines[0], lines[1]);
  // Square to the lines, 2500 along the kerb is 2500 * 5000 / hypot(1500, 5000), about 2395. Hence
  // the present value is read and not taken from the drawing.
  width->SetValue(Frame::Get(width) + 200);
  // The spans are compared as vectors, so neither length nor direction may change.
  for (const Frame::Element& line : lines) EXPECT_LT((Frame::GetSpan(line) - drawn).Norm(), 1e-6);
}

// The rail between them keeps its places on both, and moves down.
TEST(Ribs, OfATrestleGetAsLongAsTheirRailNeeds) {
  const Frame trestle;
  const Frame::Element board = trestle.Line({0, 700}, {1000, 700});
  const auto addLeg = [&](const QORMathPoint2D& top, const QORMathPoint2D& foot) {
    return trestle.Join(trestle.Mark(board, top), top, trestle.Point(foot), foot);
  };
  const Frame::Element left = addLeg({200, 700}, {50, 0}), right = addLeg({800, 700}, {950, 0});
  const QORMathPoint2D start(125, 350), end(875, 350);
  const Frame::Element rail = trestle.Join(trestle.Mark(left, start), start, trestle.Mark(right, end), end);
  // The marks stay halfway down the legs. To bring the rail from 350 to 385 below the board, a leg
  // has to reach 770 down instead of 700 and, at the same slope, 165 out instead of 150. So the
  // left foot goes to 200 - 165 = 35.
  trestle.Drive(CstDistance, board, rail)->SetValue(385);
  Frame::Expect(rail, {117.5, 315}, {882.5, 315});
  Frame::Expect(left, {200, 700}, {35, -70});
  Frame::Expect(right, {800, 700}, {965, -70});
}

// A timber frame or a cabinet: level floors end on both posts, each of which is drawn in pieces or as one line. The
// sill may jut out.
struct Storeys : Frame {
  static constexpr double Width = 4000;
  static constexpr double Levels[] = {0, 2400, 4900, 7500};

  Storeys(int count, bool isInPieces, bool jutsOut) {
    const auto at = [](int side, int level) { return QORMathPoint2D(side * Width, Levels[level]); };
    std::vector<Element> joints[2];
    for (const int side : {0, 1}) {
      const Element foot = Point(at(side, 0)), head = Point(at(side, count));
      // A post in one line has to exist before the loop below, which sets its marks on it.
      if (!isInPieces) posts[side].push_back(PlanScene::Join(foot, head));
      joints[side].push_back(foot);
      for (int level = 1; level < count; ++level)
        joints[side].push_back(isInPieces ? Point(at(side, level)) : Mark(posts[side][0], at(side, level)));
      joints[side].push_back(head);
      for (int level = 1; isInPieces && level <= count; ++level)
        posts[side].push_back(PlanScene::Join(joints[side][level - 1], joints[side][level]));
      // Another piece of 400 on either side, to -400 and to 4400.
      if (jutsOut) PlanScene::Join(foot, Point({side * Width + (side - 0.5) * 800, 0}));
    }
    for (int level = 0; level <= count; ++level)
      floors.push_back(Join(joints[0][level], at(0, level), joints[1][level], at(1, level)));
  }

  std::vector<Element> floors, posts[2];
};

TEST(Posts, LeanInOneLineAndLeaveTheirFloorsLevel) {
  enum Heights { None, Top, All, Lengths };
  // Runs the check for each mix of two or three storeys, posts in pieces or whole, four ways of
  // giving heights and both orders of picking.
  const auto forAll = [](const auto& check) {
    for (const int storeys : {2, 3})
      for (const bool isInPieces : {true, false})
        for (const Heights heights : {None, Top, All, Lengths})
          for (const bool isPostFirst : {false, true}) check(storeys, isInPieces, heights, isPostFirst);
  };
  for (const auto& [hasAxis, isOtherGiven, jutsOut] :
       {std::array{false, false, false}, {true, false, false}, {false, true, true}, {true, true, false}})
    forAll([&](int storeys, bool isInPieces, Heights heights, bool isPostFirst) {
      SCOPED_TRACE(testing::Message() << storeys << " storeys" << (isInPieces ? " in pieces" : "") << ", heights "
                                      << heights << (isPostFirst ? ", post first" : "") << (hasAxis ? ", axis" : "")
                                      << (isOtherGiven ? ", both posts given" : ""));
      const Storeys frame(storeys, isInPieces, jutsOut);
      // Unlike at the gate above, the right post is expected to stay upright at 4000, centre line
      // or not.
      if (hasAxis) frame.CentreLine({Storeys::Width / 2, -500}, {Storeys::Width / 2, 9000});
      for (int i = 1; i <= storeys; ++i)
        if (heights == All || (heights == Top && i == storeys))
          frame.Drive(CstDistance, frame.floors[i - 1], frame.floors[i]);
      if (heights == Lengths)
        for (const PlanScene::Element& piece : frame.posts[0]) frame.Drive(CstLength, piece);
      if (isOtherGiven) frame.Drive(CstAngle, frame.floors[0], frame.posts[1][0]);
      // The highest piece is measured while the sill lies at the bottom, so with posts in pieces
      // those below have to turn along with it.
      const PlanScene::Element &sill = frame.floors[0], &post = frame.posts[0].back();
      const QORICst_var angle = isPostFirst ? frame.Drive(CstAngle, post, sill) : frame.Drive(CstAngle, sill, post);
      // The angle goes on from one value to the next and ends upright, where the frame has to be
      // back in its drawn shape.
      for (const double typed : {88, 85, 90}) {
        SCOPED_TRACE(typed);
        angle->SetValue(typed);
        // A post that keeps its length takes the floors down.
        const double share = heights == Lengths ? std::sin(typed * QORDegreeToRadian) : 1;
        for (int i = 0; i <= storeys; ++i) {
          const double height = share * Storeys::Levels[i];
          frame.Expect(frame.floors[i], {height / std::tan(typed * QORDegreeToRadian), height},
                       {Storeys::Width, height});
        }
      }
    });
}

// A brace ends at the first floor, too.
TEST(Posts, LeanInOneLineBesideABrace) {
  const Frame frame;
  std::vector<Frame::Element> left, right, floors;
  for (const double height : {0, 2000, 4000}) {
    left.push_back(frame.Point({0, height}));
    right.push_back(frame.Point({3000, height}));
    floors.push_back(frame.PlanScene::Join(left.back(), right.back()));
  }
  frame.PlanScene::Join(left[0], left[1]);
  frame.PlanScene::Join(left[1], left[2]);
  // The lower piece of the right post. The one above isn't measured and has to follow it in one
  // line, though the brace holds on to the joint between them.
  const Frame::Element post = frame.PlanScene::Join(right[0], right[1]);
  frame.PlanScene::Join(right[1], right[2]);
  frame.PlanScene::Join(left[0], right[1]);
  frame.Drive(CstAngle, floors[0], post)->SetValue(85);
  const double lean = 2000 / std::tan(85 * QORDegreeToRadian);
  // The joints have to lie 0, 175 and 350 from their old line, which puts them in one slanting
  // line. Which way the post leans is left open.
  for (const int i : {0, 1, 2}) EXPECT_NEAR(std::abs(Frame::At(right[i]).x - 3000), i * lean, 1e-6) << i;
}

}  // namespace
