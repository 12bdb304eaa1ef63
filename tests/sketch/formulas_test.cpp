// Formulas that give a plan several sizes at once.
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <utility>
#include <vector>

#include "tests/sketch/typed_plan.h"

namespace {

// One length parameter feeds several driven sizes through formulas, so a single update of the
// container has to solve them together. Each test drives the sizes as drawn, ties their parameters
// to the shared one, sets it and only then updates and compares places. The parameters hold a
// thousandth of the plan's numbers, hence the divisions by 1000. Where a value is impossible, the
// update must fail and leave the plan as the last good value made it.
constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// One after the other they would be impossible.
TEST(Formulas, GiveATriangleAllItsSidesAtOnce) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({10, 0}), plan.Point(Meet({0, 0}, 10, {10, 0}, 10))};
  const QORINzkParmFactory_var factory = plan.GetContainer();
  const QORINzkParm_var side = factory->CreateLength("Side", 0.01);
  for (int i = 0; i < 3; ++i) {
    const QORICst_var length = plan.Drive(CstLength, plan.Join(corners[i], corners[(i + 1) % 3]));
    const std::string name = "Side" + std::to_string(i);
    // The formula passes the shared length on unchanged, so all three sides get the same value.
    ASSERT_TRUE(factory->CreateFormula(name.c_str(), length->GetParameter(), {side}, "a1"));
  }
  double last = 10;
  // From 10 to 25, one side alone would fail, as the other two reach only 10 + 10 = 20. The value
  // after -5 shows that the plan still works once an update has failed.
  for (const double value : {25.0, 400.0, 3.0, -5.0, 50.0}) {
    SCOPED_TRACE(value);
    side->Valuate(value / 1000);
    EXPECT_EQ(QORUpdateContainer(plan.GetContainer()) == S_OK, value > 0);
    // A failed value leaves last alone, so after -5 the corners are still expected where 3 put
    // them.
    if (value > 0) last = value;
    EXPECT_NEAR(plan.At(corners[0]).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(plan.At(corners[1]).DistanceTo({last, 0}), 0, Near);
    EXPECT_NEAR(plan.At(corners[2]).DistanceTo(Meet({0, 0}, last, {last, 0}, last)), 0, Near);
  }
}

// Its chamfer keeps its size, and the hole its place.
TEST(Formulas, GiveAPlateBothItsSizesAtOnce) {
  const Plan plan;
  // A square of 60 whose corner at (60, 60) is cut off from (60, 50) to (50, 60).
  const Element corners[] = {plan.Point({0, 0}), plan.Point({60, 0}), plan.Point({60, 50}), plan.Point({50, 60}),
                             plan.Point({0, 60})},
                hole = plan.Circle({20, 20}, 4);
  Element sides[5];
  for (int i = 0; i < 5; ++i) sides[i] = plan.Join(corners[i], corners[(i + 1) % 5]);
  // These two distances of 20 have no formula, so they hold the hole in place while the plate
  // grows.
  plan.Drive(CstDistance, sides[4], hole);
  plan.Drive(CstDistance, sides[0], hole);
  const QORINzkParmFactory_var factory = plan.GetContainer();
  const QORINzkParm_var size = factory->CreateLength("Size", 0.06);
  ASSERT_TRUE(
      factory->CreateFormula("Width", plan.Drive(CstDistance, sides[4], sides[1])->GetParameter(), {size}, "a1"));
  ASSERT_TRUE(
      factory->CreateFormula("Height", plan.Drive(CstDistance, sides[0], sides[3])->GetParameter(), {size}, "a1"));
  double last = 60;
  for (const double typed : {80.0, 30.0, 5.0, 60.0}) {
    SCOPED_TRACE(typed);
    size->Valuate(typed / 1000);
    // The chamfer takes 10 off both sides, so at 5 its ends would lie at -5, beyond the opposite
    // sides. That update has to fail, and the plate stays at 30.
    const bool isPossible = typed > 10;
    EXPECT_EQ(QORUpdateContainer(plan.GetContainer()) == S_OK, isPossible);
    if (isPossible) last = typed;
    const QORMathPoint2D places[] = {{0, 0}, {last, 0}, {last, last - 10}, {last - 10, last}, {0, last}};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
    EXPECT_NEAR(plan.At(hole).DistanceTo({20, 20}), 0, Near);
  }
}

// Side by side above the eaves, whichever way their edges were drawn. The roof stays, and the chimney in it.
TEST(Formulas, MakeSolarModulesLongerAwayFromTheEaves) {
  constexpr double Left = 600, Low = 500, Width = 1134, Gap = 20;
  for (const bool isDownwards : {false, true}) {
    SCOPED_TRACE(isDownwards ? "drawn downwards" : "drawn upwards");
    const Plan plan;
    const Element eaves = plan.Join(plan.Point({0, 0}), plan.Point({9000, 0}));
    const QORINzkParmFactory_var factory = plan.GetContainer();
    const QORINzkParm_var length = factory->CreateLength("Length", 1.7);
    std::vector<std::array<Element, 2>> modules;  // lower and upper edge
    for (int column = 0; column < 3; ++column)
      for (int row = 0; row < 2; ++row) {
        const double left = Left + column * (Width + Gap), low = Low + row * (1700 + Gap);
        const Element corners[] = {plan.Point({left, low}), plan.Point({left + Width, low}),
                                   plan.Point({left + Width, low + 1700}), plan.Point({left, low + 1700})};
        const Element lower = plan.Join(corners[0], corners[1]), upper = plan.Join(corners[2], corners[3]);
        plan.Join(corners[1], corners[2]);
        // The driven side runs up or down, but the module must grow away from the eaves both
        // times.
        const Element side = isDownwards ? plan.Join(corners[3], corners[0]) : plan.Join(corners[0], corners[3]);
        // The lower row is measured from the eaves, 500, and the upper one from the module below
        // it, 20. modules.back() is that module only because the rows are the inner loop.
        plan.Drive(CstDistance, row == 0 ? eaves : modules.back()[1], lower);
        const QORICst_var size = plan.Drive(CstLength, side);
        ASSERT_TRUE(factory->CreateFormula("Size", size->GetParameter(), {length}, "a1"));
        modules.push_back({lower, upper});
      }
    for (const double typed : {1650.0, 1762.0, 1700.0}) {
      SCOPED_TRACE(typed);
      length->Valuate(typed / 1000);
      EXPECT_EQ(QORUpdateContainer(plan.GetContainer()), S_OK);
      EXPECT_NEAR(plan.Read(eaves, 1), 0, Near);
      for (std::size_t i = 0; i < modules.size(); ++i) {
        // Modules were added row by row within a column, so i % 2 is the row. At 1762 the upper
        // row starts at 500 + 1782 = 2282.
        const double low = Low + (i % 2) * (typed + Gap);
        EXPECT_NEAR(plan.Read(modules[i][0], 1), low, Near) << i;
        EXPECT_NEAR(plan.Read(modules[i][1], 1), low + typed, Near) << i;
      }
    }
  }
}

// Three columns of three, which are measured across only at the top. The first front stays, and the cabinet about them.
TEST(Formulas, MoveDrawersAwayFromTheFirstOne) {
  constexpr int Count = 3;
  constexpr double Width = 600, Edge = 2;
  // The cabinet is drawn both times; only the distances from it to the fronts are left out when it
  // is false.
  for (const bool hasCabinet : {false, true}) {
    SCOPED_TRACE(hasCabinet ? "in a cabinet" : "alone");
    const Plan plan;
    const auto draw = [&plan](double left, double low, double width, double height) {
      const Element corners[] = {plan.Point({left, low}), plan.Point({left + width, low}),
                                 plan.Point({left + width, low + height}), plan.Point({left, low + height})};
      std::array<Element, 4> sides;  // from the lower one on, counter-clockwise
      for (int i = 0; i < 4; ++i) sides[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
      return sides;
    };
    const QORINzkParmFactory_var factory = plan.GetContainer();
    // now is in the plan's numbers and parameter in thousandths, so both must change together. One
    // declaration for both gives them the same unnamed type, which the list of pointers below
    // needs.
    struct {
      double now;
      QORINzkParm_var parameter;
    } gap{4, factory->CreateLength("Gap", 0.004)}, height{200, factory->CreateLength("Height", 0.2)};
    const auto drive = [&](const Element& first, const Element& second, const auto& size) {
      const QORICst_var distance = plan.Drive(CstDistance, first, second);
      EXPECT_TRUE(factory->CreateFormula("Size", distance->GetParameter(), {size.parameter}, "a1"));
    };
    const std::array<Element, 4> cabinet = draw(0, 0, 2000, 700);
    std::array<Element, 4> fronts[Count][Count];
    for (int i = 0; i < Count; ++i)
      for (int k = 0; k < Count; ++k) {
        auto& front = fronts[i][k] = draw(Edge + i * (Width + gap.now), Edge + k * (height.now + gap.now), Width, 200);
        drive(front[0], front[2], height);
        if (k > 0) drive(fronts[i][k - 1][2], front[0], gap);
        // Fronts below the top row get no size across, so they have to move sideways with the top
        // one of their column.
        if (k < Count - 1) continue;
        plan.Drive(CstDistance, front[3], front[1]);
        if (i > 0) drive(fronts[i - 1][k][1], front[3], gap);
      }
    if (hasCabinet) {
      plan.Drive(CstDistance, cabinet[3], fronts[0][Count - 1][3]);
      for (const auto& column : fronts) plan.Drive(CstDistance, cabinet[0], column[0][0]);
    }
    // Each step changes one size and keeps the other, so gap and height go through 3 and 200, 3
    // and 180, 12 and 180, 12 and 210. At the last, the top row starts at 2 + 2 * 222 = 446.
    for (const auto& [size, typed] : {std::pair(&gap, 3.0), {&height, 180.0}, {&gap, 12.0}, {&height, 210.0}}) {
      SCOPED_TRACE(typed);
      size->now = typed;
      size->parameter->Valuate(typed / 1000);
      EXPECT_EQ(QORUpdateContainer(plan.GetContainer()), S_OK);
      EXPECT_NEAR(plan.At(cabinet[0]).DistanceTo({0, 0}), 0, Near);
      for (int i = 0; i < Count; ++i) {
        for (int k = 0; k < Count; ++k)
          EXPECT_NEAR(plan.Read(fronts[i][k][0], 1), Edge + k * (height.now + gap.now), Near) << i << ", " << k;
        // Across, only the top row is compared, since that is where the gaps between columns are
        // driven: with a gap of 12 the third column starts at 2 + 2 * 612 = 1226.
        EXPECT_NEAR(plan.Read(fronts[i][Count - 1][0], 0), Edge + i * (Width + gap.now), Near) << i;
      }
    }
  }
}

}  // namespace
