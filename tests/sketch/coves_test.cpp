// Arcs that end squarely on a line: those of mouldings and mounts, typed into in any order and compared with plain
// arithmetic.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <optional>
#include <random>

#include "tests/sketch/typed_plan.h"

namespace {

using Element = PlanScene::Element;
using Sizes = std::vector<double>;

// Draws outlines from lists of sizes, types other sizes into them and compares the corners with
// those that the same drawing function gives for the new sizes. A shape brings its sizes, the
// function that turns them into corners, and the constraints that stand for them. Outline makes
// points, lines and arcs of the corners, with edge i between corner i and the next one, and the
// constraints name edges by that index. Coves goes through the whole table with one seed at a
// time; the half arches are also tried alone, with sizes that make a side lean or the outline
// tilt.
struct Corner {
  QORMathPoint2D place;
  std::optional<QORMathPoint2D> centre = {};  // of the arc to the next one
};
struct Shape {
  const char* name;
  Sizes sizes;
  std::function<std::vector<Corner>(const Sizes&)> draw;
  // Both numbers are indices into the edges of an Outline. With other left at -1 the constraint
  // applies to a single edge, as a length or a radius does.
  struct Value {
    int kind, edge, other = -1;
  };
  // The test types sizes[i] into the constraint made from entry i, so both lists need the same
  // order and the same length.
  std::vector<Value> values;  // one for each size
};

// Its top is level.
std::vector<Corner> DrawHalfArch(double width, double height, double radius) {
  // The centre lies on the line of the right side, straight below the end of the arc, which is why
  // the arc is level there. For 90, 120 and 150 the root is 120, so the centre is at height 0 and
  // the top at 150. The radius must not be less than the width, or the root has no real value.
  const double centre = height - std::sqrt(radius * radius - width * width);
  return {{{0, 0}}, {{width, 0}}, {{width, centre + radius}, {{width, centre}}}, {{0, height}}};
}

const Shape shapes[] = {
    {"moulding with a cove and a bead",  // width, rebate, side, cove, fillet, bead and its side, sight edge
     {45, 7, 12, 10, 9, 3, 6, 2, 4},
     [](const Sizes& s) -> std::vector<Corner> {
       // With the sizes above: fillet 36, bead 24, cove 19, top 22. The cove then runs from (45,
       // 10) to (36, 19) round (45, 19), the bead from (36, 22) to (24, 22) round (30, 22).
       const double fillet = s[0] - s[4], bead = fillet - 2 * s[6], cove = s[3] + s[4], top = cove + s[5];
       return {{{s[1], 0}},
               {{s[0], 0}},
               {{s[0], s[3]}, {{s[0], cove}}},
               {{fillet, cove}},
               {{fillet, top}, {{fillet - s[6], top}}},
               {{bead, top}},
               {{bead, top - s[7]}},
               {{0, s[2] + s[8]}},
               {{0, s[2]}},
               {{s[1], s[2]}}};
     },
     {{CstDistance, 1, 7},
      {CstLength, 8},
      {CstLength, 9},
      {CstLength, 1},
      {CstRadius, 2},
      {CstLength, 3},
      {CstRadius, 4},
      {CstLength, 5},
      {CstLength, 7}}},
    {"skirting board with an ogee",  // thickness, side, both radii, fillet
     {30, 60, 8, 6, 5},
     [](const Sizes& s) -> std::vector<Corner> {
       // Here 30, 60, 8 and 6 give middle 22, fillet 16, ogee 68 and top 74. Both centres are
       // level with (22, 68), where the arcs meet, so one runs into the other without a kink.
       const double middle = s[0] - s[2], fillet = middle - s[3], ogee = s[1] + s[2], top = ogee + s[3];
       return {{{0, 0}},
               {{s[0], 0}},
               {{s[0], s[1]}, {{s[0], ogee}}},
               {{middle, ogee}, {{fillet, ogee}}},
               {{fillet, top}},
               {{fillet, top + s[4]}},
               {{0, top + s[4]}}};
     },
     {{CstDistance, 6, 1}, {CstLength, 1}, {CstRadius, 2}, {CstRadius, 3}, {CstLength, 4}}},
    {"half beads on a face and on a step",  // width, side, bead, step, bead, fillet
     {40, 10, 5, 4, 3, 6},
     [](const Sizes& s) -> std::vector<Corner> {
       const double face = s[1] + 2 * s[2], step = s[0] - s[3], fillet = step - 2 * s[4];
       return {{{0, 0}},
               {{s[0], 0}},
               {{s[0], s[1]}, {{s[0], s[1] + s[2]}}},
               {{s[0], face}},
               {{step, face}, {{step - s[4], face}}},
               {{fillet, face}},
               {{fillet, face + s[5]}},
               {{0, face + s[5]}}};
     },
     {{CstDistance, 7, 1}, {CstLength, 1}, {CstRadius, 2}, {CstLength, 3}, {CstRadius, 4}, {CstLength, 5}}},
    {"mount with two scooped corners",  // width, height, both radii
     {400, 300, 20, 30},
     [](const Sizes& s) -> std::vector<Corner> {
       return {{{0, 0}},
               {{s[0], 0}},
               {{s[0], s[1] - s[2]}, {{s[0], s[1]}}},
               {{s[0] - s[2], s[1]}},
               {{s[3], s[1]}, {{0, s[1]}}},
               {{0, s[1] - s[3]}}};
     },
     {{CstDistance, 5, 1}, {CstDistance, 0, 3}, {CstRadius, 2}, {CstRadius, 4}}},
    {"ogee in a board that has no other sizes",  // both radii
     {8, 6},
     [](const Sizes& s) -> std::vector<Corner> {
       // No constraint holds these three, yet the comparison expects them to stay as they are
       // while the radii change.
       constexpr double thickness = 30, side = 60, height = 80;
       const double middle = thickness - s[0], fillet = middle - s[1], ogee = side + s[0];
       return {{{0, 0}},
               {{thickness, 0}},
               {{thickness, side}, {{thickness, ogee}}},
               {{middle, ogee}, {{fillet, ogee}}},
               {{fillet, ogee + s[1]}},
               {{fillet, height}},
               {{0, height}}};
     },
     {{CstRadius, 2}, {CstRadius, 3}}},
    {"corner shelf",  // radius, degrees from one side on to the next
     {300, 90},
     [](const Sizes& s) -> std::vector<Corner> {
       // The last edge runs back to the centre, so the angle between the two sides' directions is
       // 180 degrees less the opening. At 100 the shelf opens by 80.
       return {{{0, 0}}, {{s[0], 0}, {{0, 0}}}, {QORMathPoint2D() + s[0] * Towards((180 - s[1]) * QORDegreeToRadian)}};
     },
     {{CstRadius, 1}, {CstAngle, 0, 2}}},
    {"shutter under half of an arch",  // width, height at its hinges, radius
     {450, 1000, 900},
     [](const Sizes& s) -> std::vector<Corner> { return DrawHalfArch(s[0], s[1], s[2]); },
     {{CstLength, 0}, {CstLength, 3}, {CstRadius, 2}}},
    {"shutter under half of an arch with both heights",
     {600, 1000, 1250},
     [](const Sizes& s) -> std::vector<Corner> {
       // Finds the radius from both heights: 600, 1000 and 1250 give a rise of 250 and (360000 +
       // 62500) / 500 = 845. DrawHalfArch then puts the centre at 405, and 405 + 845 is 1250
       // again.
       const double rise = s[2] - s[1];
       return DrawHalfArch(s[0], s[1], (s[0] * s[0] + rise * rise) / (2 * rise));
     },
     {{CstLength, 0}, {CstLength, 3}, {CstLength, 1}}},
};

struct Outline : Plan {
  explicit Outline(const std::vector<Corner>& drawn) {
    for (const Corner& corner : drawn) corners.push_back(Point(corner.place));
    for (std::size_t i = 0; i < drawn.size(); ++i) {
      const std::size_t next = (i + 1) % drawn.size();
      const auto& [place, centre] = drawn[i];
      // Arcs run counter-clockwise from start to end, so a hollow one gets its ends exchanged.
      // Half a circle gives a product of 0 and keeps its order, which suits the beads. The edge
      // keeps its index either way.
      const bool isClockwise = centre && Cross(place - *centre, drawn[next].place - *centre) < 0;
      const Element &start = corners[isClockwise ? next : i], &end = corners[isClockwise ? i : next];
      edges.push_back(centre ? Arc(start, end, *centre) : Join(start, end));
    }
  }

  std::vector<Element> corners, edges;
};

class Coves : public testing::TestWithParam<int> {};

}  // namespace

// Only the first corner may move, and all others with it.
TEST_P(Coves, StayAsRoundAsTheyAre) {
  // The seed is the test's parameter, so a failing run can be repeated.
  std::mt19937 random(GetParam());
  for (const auto& [name, drawn, draw, values] : shapes) {
    SCOPED_TRACE(name);
    Sizes sizes = drawn;
    const Outline plan(draw(sizes));
    std::vector<QORICst_var> typed;
    for (const auto& [kind, edge, other] : values)
      typed.push_back(plan.Drive(kind, plan.edges[edge], other < 0 ? Element() : plan.edges[other]));
    for (int step = 0; step < 12; ++step) {
      const std::size_t i = random() % sizes.size();
      // The factor applies to the size as first drawn, not to the current one, so twelve steps
      // can't drift away from the shape. A size of 12 with the factor 1.03 is 12.36 and is typed
      // as 12.4.
      sizes[i] = std::round(10 * drawn[i] * std::uniform_real_distribution(0.92, 1.1)(random)) / 10;
      SCOPED_TRACE(testing::Message() << "size " << i << " becomes " << sizes[i]);
      ASSERT_TRUE(plan.Type(typed[i], sizes[i]));
      const std::vector<Corner> wanted = draw(sizes);
      // The outline may shift as a whole. Taking the shift from the first corner and asking it of
      // the others leaves no room for a turn or a bulge.
      const QORMathVector2D moved = plan.At(plan.corners[0]) - wanted[0].place;
      for (std::size_t k = 0; k < wanted.size(); ++k)
        ASSERT_LT(plan.At(plan.corners[k]).DistanceTo(wanted[k].place + moved), 1e-6) << "corner " << k;
    }
  }
}
INSTANTIATE_TEST_SUITE_P(, Coves, testing::Range(1, 9));

// Until the other height is typed, too.
TEST(HalfArches, TiltWhereTheHeightsOfBothSidesLeaveNoOtherWay) {
  // The right side is about 1229 high, and a level top is highest there. With 1300 typed on the
  // left, that can't hold any longer.
  const Outline shutter(DrawHalfArch(600, 1000, 900));
  const QORICst_var height = shutter.Drive(CstLength, shutter.edges[3]);
  shutter.Drive(CstLength, shutter.edges[1]);
  EXPECT_TRUE(shutter.Type(height, 1300));
}

// The stile below their top gets another angle to the sill.
TEST(HalfArches, LeaveTheSillLevelWhenAStileLeans) {
  // These are indices of edges in the order DrawHalfArch gives them. Top is not used below but
  // keeps Beside at 3.
  enum { Sill, Below, Top, Beside };
  // For 120 the arch has its centre on the sill, for 116 it lies 4 below.
  for (const double height : {120, 116})
    for (const double typed : {94, 87}) {
      SCOPED_TRACE(testing::Message() << height << ", " << typed);
      const Outline shutter(DrawHalfArch(90, height, 150));
      // Three lengths are held but no radius, so the arch can give way when the angle leaves 90
      // degrees.
      for (const int side : {Sill, Below, Beside}) shutter.Drive(CstLength, shutter.edges[side]);
      const QORICst_var angle = shutter.Drive(CstAngle, shutter.edges[Sill], shutter.edges[Below]);
      EXPECT_TRUE(shutter.Type(angle, typed));
      EXPECT_NEAR(shutter.GetSpan(shutter.edges[Sill]).y, 0, 1e-6);
      EXPECT_NEAR(shutter.GetSpan(shutter.edges[Beside]).x, 0, 1e-6);
    }
}
