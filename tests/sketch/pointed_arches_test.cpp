// Church windows and their tracery, drawn as outlines.
#include <gtest/gtest.h>

#include <cmath>

#include "tests/sketch/plan_scene.h"

namespace {

// An absolute tolerance, on lengths of up to some thousands: a shape that is merely about right
// fails.
constexpr double Near = 1e-6;

// 800 wide, with sides of 2000. The centres of its arch lie that far inside from the opposite sides, and below its
// feet.
struct Window : PlanScene {
  Window(double inside, double below, double radians) : turn(radians) {
    for (const QORMathPoint2D& place : {QORMathPoint2D(0, 0), {800, 0}, {800, 2000}, {0, 2000}})
      corners.push_back(Point(Turn(place)));
    // The radius follows from a centre and the opposite foot, 800 - inside across and below
    // upwards; the top lies on that circle at x = 400. For 180 and 150 its square is 620² + 150² =
    // 406900, less 220² leaves 358500, so the top is at 1850 + 598.7 = 2448.7.
    const double top =
        2000 - below + std::sqrt((800 - inside) * (800 - inside) + below * below - (400 - inside) * (400 - inside));
    corners.push_back(Point(Turn({400, top})));
    sill = Join(corners[0], corners[1]);
    // The left side runs down and the right one up, so that the outline goes round
    // counter-clockwise together with the sill and both arcs. The left one is sides[0].
    for (const auto& [start, end] : {std::pair{3, 0}, {1, 2}}) sides.push_back(Join(corners[start], corners[end]));
    // The centres are passed as places, not as points of the plan, so nothing but the solving
    // keeps them where they belong.
    right = Arc(corners[2], corners[4], Turn({inside, 2000 - below}));
    left = Arc(corners[4], corners[3], Turn({800 - inside, 2000 - below}));
  }
  // About the origin, where the first corner lies: that one has the same place at any angle.
  QORMathPoint2D Turn(const QORMathPoint2D& place) const {
    return {place.x * std::cos(turn) - place.y * std::sin(turn), place.x * std::sin(turn) + place.y * std::cos(turn)};
  }
  double Measure(int from, int to) const { return At(corners[from]).DistanceTo(At(corners[to])); }
  // Compares lengths and no places, so it holds for a turned window and whichever side has moved.
  // The top has to be as far from one foot as from the other, and both halves need the same
  // radius, but its value is left to the caller.
  void ExpectArch(double width) const {
    EXPECT_NEAR(Measure(1, 2), 2000, Near);
    EXPECT_NEAR(Measure(3, 0), 2000, Near);
    EXPECT_NEAR(Measure(2, 3), width, Near);
    EXPECT_NEAR(Measure(2, 4), Measure(3, 4), Near);
    EXPECT_NEAR(Read(right, 2), Read(left, 2), Near);
  }

  const double turn;
  std::vector<Element> corners;  // of the sill, from the left; the feet of the arch, from the right; its top
  std::vector<Element> sides;
  Element sill, right, left;
};

TEST(PointedArches, StandLevelAndKeepTheirTopInTheMiddle) {
  // The radii are 800, 1000, 600 and about 638. In the first three the centres are level with the
  // feet, so the sides run smoothly into the arch; in the last one there is a bend at the feet.
  const struct { double inside, below; } shapes[] = {{0, 0}, {-200, 0}, {200, 0}, {180, 150}};
  for (const auto& [inside, below] : shapes)
    for (const double radians : {0.0, 0.3}) {
      SCOPED_TRACE(testing::Message() << inside << ", " << below << " at " << radians);
      const Window wider(inside, below, radians);
      wider.Drive(CstDistance, wider.corners[0], wider.corners[1])->SetValue(840);
      wider.ExpectArch(840);

      const Window rounder(inside, below, radians);
      const QORICst_var radius = rounder.Drive(CstRadius, rounder.right);
      // Relative to the drawn radius, which is another one for each shape: 800 becomes 830, and
      // 600 becomes 630. The width has no size here and must still stay at 800.
      radius->SetValue(rounder.Get(radius) + 30);
      rounder.ExpectArch(800);

      const Window higher(inside, below, radians);
      // This holds the right side at 2000, so the 30 that are added to the height have to come
      // from the arch. The left side has no size and must remain as long by itself.
      higher.Drive(CstDistance, higher.corners[1], higher.corners[2]);
      const QORICst_var height = higher.Drive(CstDistance, higher.sill, higher.corners[4]);
      height->SetValue(higher.Get(height) + 30);
      higher.ExpectArch(800);
      // On the same window, so the wider arch has to be found while the sizes of its height and of
      // its right side are still in force.
      higher.Drive(CstDistance, higher.sides[0], higher.sides[1])->SetValue(840);
      higher.ExpectArch(840);
      EXPECT_NEAR(higher.At(higher.corners[0]).DistanceTo({0, 0}), 0, Near);
    }
}

// Each half has its centre in the opposite foot, by chance.
TEST(PointedArches, KeepTheirRadiusAboutACentreLine) {
  for (const double radians : {0.0, QORPIBY2, 0.3}) {
    SCOPED_TRACE(radians);
    const Window window(0, 0, radians);
    // Lies on the axis of the window, through the top of the arch, and is turned along with it.
    window.CentreLine(window.Turn({400, -100}), window.Turn({400, 3000}));
    const QORICst_var width = window.Drive(CstDistance, window.sides[0], window.sides[1]);
    // One up and one down, the second starting from the result of the first.
    for (const double typed : {840, 780}) {
      width->SetValue(typed);
      window.ExpectArch(typed);
      // With the centres tied to the opposite feet, the radius would become 840 or 780 along with
      // the width. It has to stay at 800, so the centres leave the feet.
      EXPECT_NEAR(window.Read(window.right, 2), 800, Near);
    }
  }
}

// Below half its width it would be two half circles, with a cusp between them.
TEST(PointedArches, DoNotSinkBetweenTheirHalves) {
  const Window window(0, 0, 0);
  // The width and the right side get a size, which leaves the arch alone to take up a change of
  // the height.
  for (const int side : {0, 1}) window.Drive(CstDistance, window.corners[side], window.corners[side + 1]);
  const QORICst_var height = window.Drive(CstDistance, window.sill, window.corners[4]);
  // That is 390 above the feet, less than the 400 of half the width. The value is not taken: the
  // size still reads 2000 + 692.8, as drawn, and the arch is unchanged.
  height->SetValue(2390);
  EXPECT_NEAR(window.Get(height), 2000 + 800 * std::sqrt(0.75), Near);
  window.ExpectArch(800);
  // With 410 above the feet it is just high enough. If the centres are level with the feet, the
  // radius is (410² + 400²) / 800 = 410.1, a little more than half the width.
  height->SetValue(2410);
  EXPECT_NEAR(window.At(window.corners[4]).DistanceTo({400, 2410}), 0, Near);
}

// Its mullion stands between two arches below the great one.
TEST(PointedArches, StandLevelOverTwoLights) {
  const PlanScene scene;
  const auto add = [&scene](double x, double y) { return scene.Point({x, y}); };
  const PlanScene::Element sill[] = {add(0, 0), add(900, 0), add(1800, 0)},
                           feet[] = {add(0, 2200), add(900, 2200), add(1800, 2200)};
  for (int i = 0; i < 3; ++i) scene.Join(sill[i], feet[i]);
  for (int i = 0; i < 2; ++i) scene.Join(sill[i], sill[i + 1]);
  // The great arch first, then the two lights, which share its outer feet and meet in the middle
  // one. As the radius of each is its own width, the tops are 0.866 of that above the feet: 1558.8
  // and 779.4.
  for (const auto& [left, right] : {std::pair{0, 2}, {0, 1}, {1, 2}}) {
    const QORMathPoint2D start = scene.At(feet[left]), end = scene.At(feet[right]);
    const PlanScene::Element top = add((start.x + end.x) / 2, start.y + std::sqrt(0.75) * (end.x - start.x));
    scene.Arc(feet[right], top, start);
    scene.Arc(top, feet[left], end);
  }
  scene.Drive(CstDistance, sill[0], sill[2])->SetValue(1900);
  // The right foot alone moves. The mullion stays at 900 and not in the new middle, 950, and the
  // three feet keep their height.
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(scene.At(feet[i]).DistanceTo({i == 2 ? 1900.0 : 900.0 * i, 2200}), 0, Near);
}

// It ends at the springing, and both its arcs on the great arch.
TEST(PointedArches, KeepTheLightsAlikeBesideABranchingMullion) {
  constexpr double width = 800, side = 1200;
  for (const double radius : {700.0, 800.0, 900.0})
    for (const bool isWidth : {true, false}) {
      SCOPED_TRACE(testing::Message() << radius << (isWidth ? ", width" : ", radius"));
      const PlanScene window;
      const auto add = [&](double x) {
        // How far x is from the centre of its own half, measured across. For a radius of 800 and x
        // = 200 that is 600, so the point is sqrt(800² - 600²) = 529.2 above the springing; at
        // either side it is the radius itself, and the height is 0.
        const double far = radius - std::min(x, width - x);
        return window.Point({x, side + std::sqrt(radius * radius - far * far)});
      };
      const PlanScene::Element feet[] = {add(0), window.Point({width / 2, side}), add(width)}, top = add(width / 2),
                               tops[] = {add(width / 4), add(0.75 * width)};
      std::vector<PlanScene::Element> sides;
      for (const PlanScene::Element& foot : feet)
        sides.push_back(window.Join(window.Point({window.At(foot).x, 0}), foot));
      const QORMathPoint2D left(radius, side), right(width - radius, side);
      // Each half of the great arch consists of two arcs that meet where a light has its top. The
      // size goes on this one, and the other three have to follow.
      const PlanScene::Element great = window.Arc(feet[2], tops[1], right);
      window.Arc(tops[1], top, right);
      window.Arc(top, tops[0], left);
      window.Arc(tops[0], feet[0], left);
      // The branch is the left half of the great arch mirrored about x = width / 4. That is why
      // they meet exactly there, and why both have the same radius.
      window.Arc(feet[1], tops[0], QORMathPoint2D(width / 2 - radius, side));
      window.Arc(tops[1], feet[1], QORMathPoint2D(width / 2 + radius, side));
      if (isWidth)
        window.Drive(CstDistance, sides[0], sides[2])->SetValue(880);
      else
        window.Drive(CstRadius, great)->SetValue(radius + 50);
      // A new width spreads the feet to 0, 440 and 880 and the tops to 220 and 660; a new radius
      // leaves them at 0, 400, 800 and 200, 600. In both cases the feet stay at the springing.
      const double wanted = isWidth ? 880 : width;
      for (const int i : {0, 1, 2}) EXPECT_NEAR(window.At(feet[i]).DistanceTo({i * wanted / 2, side}), 0, Near) << i;
      for (const int i : {0, 1}) EXPECT_NEAR(window.At(tops[i]).x, (0.25 + 0.5 * i) * wanted, Near) << i;
    }
}

// The great arch and that of one light have centres in common, unlike the sides of anything bent.
TEST(PointedArches, LeaveTheirWindowWhenItsMullionGetsThicker) {
  const PlanScene scene;
  // Two lights of 400 with a mullion of 100 between them.
  const double joints[] = {0, 400, 500, 900};
  std::vector<PlanScene::Element> feet, sides;
  for (const double x : joints) {
    feet.push_back(scene.Point({x, 1200}));
    sides.push_back(scene.Join(scene.Point({x, 0}), feet.back()));
  }
  // The right half of the great arch and that of the left light are both struck from the left
  // foot, with radii of 900 and 400. They are concentric, but the space between them is no
  // thickness to be kept.
  for (const auto& [left, right] : {std::pair{0, 3}, {0, 1}, {2, 3}}) {
    const double width = joints[right] - joints[left];
    const PlanScene::Element top = scene.Point({joints[left] + width / 2, 1200 + std::sqrt(0.75) * width});
    scene.Arc(feet[right], top, scene.At(feet[left]));
    scene.Arc(top, feet[left], scene.At(feet[right]));
  }
  // The 20 more have to be found between the lights: the outer feet stay at 0 and 900.
  scene.Drive(CstDistance, sides[1], sides[2])->SetValue(120);
  for (const int i : {0, 3}) EXPECT_NEAR(scene.At(feet[i]).DistanceTo({joints[i], 1200}), 0, Near);
}

// A border inside a window, measured from foot to foot of both arches and at the sill. The one of a window with a level
// top is measured between its corners.
TEST(PointedArches, KeepTheirBorderOnBothSides) {
  constexpr double width = 800, height = 2000, border = 30;
  for (const bool isPointed : {true, false}) {
    SCOPED_TRACE(isPointed ? "pointed" : "level");
    const PlanScene scene;
    std::vector<PlanScene::Element> corners[2], sills;
    for (const double inside : {0.0, border}) {
      std::vector<PlanScene::Element>& own = corners[inside > 0];
      // The inner outline is 30 higher at the sill but springs at the same height as the outer
      // one.
      for (const QORMathPoint2D& place :
           {QORMathPoint2D(inside, inside), {width - inside, inside}, {width - inside, height}, {inside, height}})
        own.push_back(scene.Point(place));
      sills.push_back(scene.Join(own[0], own[1]));
      scene.Join(own[1], own[2]);
      scene.Join(own[3], own[0]);
      if (!isPointed) {
        scene.Join(own[2], own[3]);
        continue;
      }
      // Both arches have their centres in the outer feet, so the inner one has a radius of 770 to
      // the outer 800 and runs beside it at a distance of 30.
      const double radius = width - inside;
      const PlanScene::Element top = scene.Point({width / 2, height + std::sqrt(radius * radius - width * width / 4)});
      scene.Arc(own[2], top, QORMathPoint2D(0, height));
      scene.Arc(top, own[3], QORMathPoint2D(width, height));
    }
    // Of the upright lines, just the outer right one has a length. The outer left one and both
    // inner ones have to follow it.
    const QORICst_var side = scene.Drive(CstDistance, corners[0][1], corners[0][2]);
    scene.Drive(CstDistance, corners[0][0], corners[0][1]);
    scene.Drive(CstDistance, sills[0], sills[1]);
    const QORICst_var left = scene.Drive(CstDistance, corners[0][3], corners[1][3]);
    scene.Drive(CstDistance, corners[0][2], corners[1][2]);
    const auto expect = [&](double wantedHeight, double wantedLeft) {
      // Another left border moves the two inner corners on that side and nothing else, so the
      // right border still has to be 30.
      const QORMathPoint2D wanted[2][4] = {
          {{0, 0}, {width, 0}, {width, wantedHeight}, {0, wantedHeight}},
          {{wantedLeft, border}, {width - border, border}, {width - border, wantedHeight}, {wantedLeft, wantedHeight}}};
      for (const int i : {0, 1})
        for (int k = 0; k < 4; ++k) EXPECT_NEAR(scene.At(corners[i][k]).DistanceTo(wanted[i][k]), 0, Near);
    };
    for (const double typed : {2200.0, 1970.0}) {
      side->SetValue(typed);
      expect(typed, border);
    }
    // Comes after the loop, so the height expected next is the last one typed there, 1970.
    left->SetValue(40);
    expect(1970, 40);
  }
}

// Mullions end at its top, between its feet or both, and a saddle bar on the way parts each half in two.
TEST(PointedArches, KeepBothHalvesAlikeAboveTheirBars) {
  for (const bool hasMullion : {false, true})
    for (const bool hasSpringer : {false, true})
      for (const double along : {0.0, 0.3}) {  // the saddle bar, in radians from the feet. 0: none
        SCOPED_TRACE(testing::Message() << "mullion " << hasMullion << ", springer " << hasSpringer << ", at "
                                        << along);
        constexpr double width = 800, side = 2000;
        const PlanScene window;
        const QORMathPoint2D centres[] = {{0, side}, {width, side}};  // of the right half, of the left one
        const PlanScene::Element top = window.Point({width / 2, side + std::sqrt(0.75) * width});
        std::vector<PlanScene::Element> sills, feet, arcs, joints;
        // From the right to the left, so that index 0 means the right side in sills, feet and
        // joints, as it does in centres.
        for (const double x : {width, 0.0}) {
          sills.push_back(window.Point({x, 0}));
          feet.push_back(window.Point({x, side}));
          window.Join(sills.back(), feet.back());
          const QORMathVector2D reach = width * Towards(x > 0 ? along : QORPI - along);
          // At 0.3 the right joint is at 800 * cos(0.3) = 764.3 and 236.4 above the feet. Without
          // a saddle bar the foot itself serves as the joint, which avoids a second point in the
          // same place and an arc of no length.
          joints.push_back(along > 0 ? window.Point(centres[x == 0] + reach) : feet.back());
        }
        window.Join(sills[0], sills[1]);
        if (hasMullion) window.Join(top, window.Point({width / 2, 0}));
        if (hasSpringer) window.Join(feet[0], feet[1]);
        if (along > 0) window.Join(joints[0], joints[1]);
        // The upper arcs go in first: arcs[0] is then the one that ends at the top on the right,
        // with or without a saddle bar.
        arcs.push_back(window.Arc(joints[0], top, centres[0]));
        arcs.push_back(window.Arc(top, joints[1], centres[1]));
        if (along > 0) {
          arcs.push_back(window.Arc(feet[0], joints[0], centres[0]));
          arcs.push_back(window.Arc(joints[1], feet[1], centres[1]));
        }
        window.Drive(CstDistance, sills[0], sills[1]);
        window.Drive(CstDistance, sills[0], feet[0]);
        const QORICst_var drawn = window.Drive(CstRadius, arcs[0]);
        for (const double radius : {860.0, 780.0}) {
          drawn->SetValue(radius);
          // Just one arc has the size. The other half has to take the same radius, and so do the
          // lower arcs where a saddle bar parts them.
          for (const PlanScene::Element& arc : arcs) EXPECT_NEAR(window.Read(arc, 2), radius, Near);
          for (const int i : {0, 1}) EXPECT_NEAR(window.At(feet[i]).DistanceTo({i == 0 ? width : 0, side}), 0, Near);
          EXPECT_NEAR(window.At(top).x, width / 2, Near);
        }
      }
}

// Both mullions end on it, and part it.
TEST(RoundHeads, GrowAboutTheirCentreAboveTheirMullions) {
  constexpr double radius = 300, side = 1200, aside = 70;
  for (const bool isMirrored : {false, true}) {
    SCOPED_TRACE(isMirrored);
    const PlanScene window;
    std::vector<PlanScene::Element> sill, head;  // from the right
    for (const double x : {radius, aside, -aside, -radius}) {
      sill.push_back(window.Point({x, 0}));
      head.push_back(window.Point({x, side + std::sqrt(radius * radius - x * x)}));
      window.Join(sill.back(), head.back());
    }
    std::vector<PlanScene::Element> arcs;
    for (int i = 0; i < 3; ++i) {
      window.Join(sill[i], sill[i + 1]);
      arcs.push_back(window.Arc(head[i], head[i + 1], QORMathPoint2D(0, side)));
    }
    // On the outer arc of either side, so that the result can't depend on the order in which the
    // arcs were drawn.
    window.Drive(CstRadius, arcs[isMirrored ? 2 : 0])->SetValue(340);
    // The sides go out with the circle, while the mullions keep their places and only get longer:
    // at 70 the head rises from 291.7 to sqrt(340² - 70²) = 332.7 above the springing.
    const double wanted[] = {340, aside, -aside, -340};
    for (int i = 0; i < 4; ++i)
      EXPECT_NEAR(window.At(head[i]).DistanceTo({wanted[i], side + std::sqrt(340 * 340 - wanted[i] * wanted[i])}), 0,
                  Near);
  }
}

// Where one side has a height, the other one goes along, and another radius leaves both.
TEST(FlatArches, StandLevelAboveTheirMullions) {
  constexpr double radius = 700, side = 1200;
  // The lights are 300, 350 and 350 wide, so the mullions don't lie alike about the middle.
  const double places[] = {0, 300, 650, 1000};
  // Half the span is 500, which puts the centre sqrt(700² - 500²) = 489.9 below the springing, and
  // both ends of the arch exactly on it.
  const QORMathPoint2D centre(500, side - std::sqrt(radius * radius - 500 * 500));
  for (const bool isRadius : {false, true})
    for (const int arc : {0, 2}) {
      SCOPED_TRACE(testing::Message() << (isRadius ? "radius" : "width") << ", from " << arc);
      const PlanScene window;
      std::vector<PlanScene::Element> sill, head, uprights, arcs;
      for (const double x : places) {
        sill.push_back(window.Point({x, 0}));
        head.push_back(window.Point({x, centre.y + std::sqrt(radius * radius - (x - 500) * (x - 500))}));
        uprights.push_back(window.Join(sill.back(), head.back()));
      }
      for (int i = 0; i < 3; ++i) {
        window.Join(sill[i], sill[i + 1]);
        arcs.push_back(window.Arc(head[i + 1], head[i], centre));
      }
      if (isRadius) {
        window.Drive(CstRadius, arcs[arc])->SetValue(760);
      } else {
        // The height is given on the side away from the light that changes: the right upright for
        // the left light, the left one for the right light. The upright without a size has to stay
        // level with it.
        window.Drive(CstLength, uprights[arc == 0 ? 3 : 0]);
        window.Drive(CstDistance, uprights[arc], uprights[arc + 1])->SetValue(260);
      }
      for (const int i : {0, 3}) EXPECT_NEAR(window.At(head[i]).y, side, Near);
    }
}

// An arc that begins on a line and goes over into a ring is none.
TEST(FlatArches, EndSomewhere) {
  const PlanScene hook;
  const PlanScene::Element low = hook.Point({0, -100}), high = hook.Point({0, 100}), end = hook.Point({-100, -200}),
                           foot = hook.Point({-100, -400});
  // These two make a full ring that leads from low back to low, where the third arc ends as well.
  // A search that goes on from arc to arc finds no end in the ring, so setting the length below
  // has to return all the same.
  hook.Arc(low, high, QORMathPoint2D(0, 0));
  hook.Arc(high, low, QORMathPoint2D(0, 0));
  hook.Arc(low, end, QORMathPoint2D(0, -200));
  const QORICst_var length = hook.Drive(CstLength, hook.Join(end, foot));
  length->SetValue(210);
  EXPECT_NEAR(hook.At(end).DistanceTo(hook.At(foot)), 210, Near);
}

// Of a tracery, each between two of its cusps.
struct TraceryOfFoils : PlanScene {
  TraceryOfFoils(int number, double apart, double radius) : count(number) {
    // The cusps are the corners of a regular polygon with sides of apart: for four foils 200
    // apart, they are 141.4 from the middle. The radius has to be at least half of apart, or there
    // is no root; at exactly half, away is 0 and the foils are half circles.
    const double reach = apart / 2 / std::sin(QORPI / count), away = std::sqrt(radius * radius - apart * apart / 4);
    for (int i = 0; i < count; ++i) cusps.push_back(Point(QORMathPoint2D() + reach * Towards(i * QOR2PI / count)));
    for (int i = 0; i < count; ++i) {
      const Element &start = cusps[i], &end = cusps[(i + 1) % count];
      // Taken from the angle and not from the chord to the middle of the tracery: with two foils
      // the chord runs through that middle, and there would be no direction.
      const QORMathVector2D inwards = Towards((i + 0.5) * QOR2PI / count + QORPI);
      arcs.push_back(Arc(start, end, At(start) + 0.5 * (At(end) - At(start)) + away * inwards));
    }
  }
  void ExpectAll(double apart, double radius) const {
    // The distance between cusps that are count / 2 steps apart: 282.8 for four that are 200
    // apart, 400 for six. Equal sides alone would let four foils lean over like a diamond; this
    // doesn't.
    const double across = apart * std::sin(QORPI * (count / 2) / count) / std::sin(QORPI / count);
    for (int i = 0; i < count; ++i) {
      EXPECT_NEAR(At(cusps[i]).DistanceTo(At(cusps[(i + 1) % count])), apart, Near);
      EXPECT_NEAR(At(cusps[i]).DistanceTo(At(cusps[(i + count / 2) % count])), across, Near);
      EXPECT_NEAR(Read(arcs[i], 2), radius, Near);
    }
  }

  const int count;
  std::vector<Element> cusps, arcs;
};

// Half circles stay such, whatever is typed.
TEST(Foils, StayAsRoundAsEachOther) {
  constexpr double apart = 200;
  for (const int count : {2, 3, 4, 6})
    for (const double radius : {100, 160}) {
      SCOPED_TRACE(testing::Message() << count << " foils, " << radius);
      // Half circles tie both sizes together: a radius of 110 needs cusps 220 apart, and cusps 180
      // apart a radius of 90. With 160 the size that wasn't typed stays as it was.
      const bool areHalves = 2 * radius == apart;
      const TraceryOfFoils rounder(count, apart, radius), narrower(count, apart, radius);
      rounder.Drive(CstRadius, rounder.arcs[0])->SetValue(radius + 10);
      rounder.ExpectAll(areHalves ? apart + 20 : apart, radius + 10);
      narrower.Drive(CstDistance, narrower.cusps[0], narrower.cusps[1])->SetValue(apart - 20);
      narrower.ExpectAll(apart - 20, areHalves ? radius - 10 : radius);
    }
}

// Its sides are equal, whichever of them or of its diagonals is measured.
TEST(Quarries, StayDiamonds) {
  for (const bool isSide : {false, true}) {
    SCOPED_TRACE(isSide ? "side" : "width");
    const PlanScene scene;
    // Half the diagonals are 60 and 80, so the sides are 100.
    const PlanScene::Element corners[] = {scene.Point({60, 0}), scene.Point({0, 80}), scene.Point({-60, 0}),
                                          scene.Point({0, -80})};
    for (int i = 0; i < 4; ++i) scene.Join(corners[i], corners[(i + 1) % 4]);
    const QORICst_var size = scene.Drive(CstDistance, corners[0], corners[isSide ? 1 : 2]);
    // Makes the side longer, from 100, but the width smaller, from 120.
    size->SetValue(110);
    const QORMathVector2D side = scene.At(corners[1]) - scene.At(corners[0]);
    for (int i = 1; i < 4; ++i)
      EXPECT_NEAR(scene.At(corners[i]).DistanceTo(scene.At(corners[(i + 1) % 4])), side.Norm(), Near);
    // Equal sides would also allow a turned diamond; its width has to remain level.
    EXPECT_NEAR(scene.At(corners[0]).y, scene.At(corners[2]).y, Near);
  }
}

// Of the stones around an opening, which are as thick on both sides.
TEST(RingOfStones, GetsThickerOnBothSides) {
  const PlanScene scene;
  const PlanScene::Element ends[] = {scene.Point({500, 0}), scene.Point({800, 0}), scene.Point({-800, 0}),
                                     scene.Point({-500, 0})};
  scene.Join(ends[0], ends[1]);
  scene.Join(ends[2], ends[3]);
  scene.Arc(ends[1], ends[2], {0, 0});
  scene.Arc(ends[0], ends[3], {0, 0});
  scene.Drive(CstDistance, ends[0], ends[1])->SetValue(315);
  // The size is on the right end, from 300 to 315, and the left end has none: it has to follow
  // through the two arcs.
  EXPECT_NEAR(scene.At(ends[2]).DistanceTo(scene.At(ends[3])), 315, Near);
}

// The mouth of an oven, whose arch is drawn stone by stone: each has an arc of its own on either side.
struct Mouth : PlanScene {
  static constexpr double Inner = 400, Outer = 510, Reach = QORPI / 6;

  explicit Mouth(int stones) {
    for (int i = 0; i <= stones; ++i) {
      // From 60 to 120 degrees, in equal steps: two stones have their joints at 60, 90 and 120.
      // There is one joint more than there are stones, hence the loop up to and including stones.
      const double radians = QORPIBY2 - Reach + 2 * Reach * i / stones;
      for (const int k : {0, 1}) {
        const double radius = k == 0 ? Inner : Outer;
        joints[k].push_back(Point({radius * std::cos(radians), radius * std::sin(radians)}));
        if (i > 0) arcs[k].push_back(Arc(joints[k][i - 1], joints[k][i], QORMathPoint2D(0, 0)));
      }
      Join(joints[0][i], joints[1][i]);
    }
    // The feet stand below the ends of the inner circle, at 400 * sin(30°) = 200 on either side,
    // so the sides are upright and 400 apart.
    const double side = Inner * std::sin(Reach);
    const Element feet[] = {Point({side, 0}), Point({-side, 0})};
    sides = {Join(feet[0], joints[0].front()), Join(feet[1], joints[0].back())};
    Join(feet[0], feet[1]);
  }
  void Expect(double inner, double outer) const {
    for (const int k : {0, 1})
      for (const Element& arc : arcs[k]) {
        EXPECT_NEAR(Read(arc, 2), k == 0 ? inner : outer, Near);
        // Compared with the first inner arc and not with the origin: the centre may move, but the
        // inner and outer arcs must keep it in common.
        EXPECT_NEAR(At(arc).DistanceTo(At(arcs[0][0])), 0, Near);
      }
  }

  std::vector<Element> joints[2], arcs[2], sides;  // of the inner and the outer circle, from the right
};

TEST(RingOfStones, StaysOnItsCirclesHoweverManyStonesItHas) {
  for (const int stones : {2, 3, 5}) {
    SCOPED_TRACE(testing::Message() << stones << " stones");
    const Mouth inner(stones), outer(stones), wider(stones);
    inner.Drive(CstRadius, inner.arcs[0][0])->SetValue(440);
    inner.Expect(440, Mouth::Outer);
    outer.Drive(CstRadius, outer.arcs[1][0])->SetValue(560);
    outer.Expect(Mouth::Inner, 560);
    wider.Drive(CstDistance, wider.sides[0], wider.sides[1])->SetValue(480);
    // The opening gets wider on the same two circles: the radii stay at 400 and 510, so the arcs
    // have to reach further round.
    wider.Expect(Mouth::Inner, Mouth::Outer);
    const QORMathPoint2D right = Mouth::At(wider.joints[0].front()), left = Mouth::At(wider.joints[0].back());
    EXPECT_NEAR(right.x - left.x, 480, Near);
    EXPECT_NEAR(right.y, left.y, Near) << "the arch stands level";
  }
}

}  // namespace
