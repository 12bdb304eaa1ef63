// What may join a system that has members already.
#include <dlfcn.h>

#include "host/runtime/error.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemRules.h"
#include "tests/dimension_system/scene.h"

namespace {

// Systems of several types are offered dimensions between the posts. The rules answer for each one
// without adding it, so all candidates of a row meet the same members.
TEST_F(DimensionSystemScene, TakesInWhatHangsOnTheMembers) {
  const Post posts[] = {Stand(0), Stand(20), Stand(50), Stand(90)};
  struct Between {
    int from, to;
  };
  const auto measure = [&](const Between& ends) { return Measure(posts[ends.from], posts[ends.to], 25); };
  // The numbers are indices into posts. In a chain just one end may be on a post in use: {1, 3}
  // fits after {0, 1} and {1, 2}, but {0, 2} doesn't. A stack needs at least one such end and
  // takes duplicates. A cumulated system wants its origin, post 0, as the first end, so {3, 0} is
  // refused.
  const struct {
    QORDrwDimSystemType type;
    std::vector<Between> members;
    std::vector<Between> admitted, refused;
  } cases[] = {{DimSystemBasic, {{0, 1}}, {{0, 1}, {1, 2}, {2, 3}}, {}},
               {DimSystemSymmetric, {{0, 1}}, {{0, 1}, {1, 2}, {2, 3}}, {}},
               {DimSystemChained, {{0, 1}}, {{1, 2}, {2, 1}, {0, 2}}, {{0, 1}, {1, 0}, {2, 3}}},
               {DimSystemChained, {{0, 1}, {1, 2}}, {{1, 3}, {2, 3}}, {{0, 2}}},
               {DimSystemStacked, {{0, 1}}, {{0, 1}, {0, 2}, {1, 2}, {2, 1}}, {{2, 3}}},
               {DimSystemCumulated, {{0, 1}, {0, 2}}, {{0, 3}}, {{0, 1}, {0, 2}, {1, 3}, {3, 0}}}};
  for (const auto& each : cases) {
    std::vector<Dimension> members;
    for (const Between& ends : each.members) members.push_back(measure(ends));
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemBasic, members);  // no user can make a symmetric one
    // The type is changed only when the members are in, so they join under the basic type,
    // whatever the row is about.
    QORIDrwDimSystemMdl_var(system)->SetSystemType(each.type);
    for (const auto* candidates : {&each.admitted, &each.refused})
      for (const Between& ends : *candidates) {
        SCOPED_TRACE(testing::Message() << "type " << each.type << ", " << ends.from << " to " << ends.to);
        const auto rules = QORDrwSystemRules::CreateRules(system, measure(ends).dimension);
        ASSERT_TRUE(rules);
        EXPECT_EQ(rules->CheckRules(), candidates == &each.admitted ? S_OK : E_FAIL);
      }
  }
}

// They count from 30 degrees, to both sides.
TEST_F(DimensionSystemScene, CumulatesAnglesFromOneOriginOnly) {
  const QORIDrwDimSystem_var system =
      MakeSystem(DimSystemCumulated, {MeasureAngle(30, 70, 60), MeasureAngle(0, 30, 60)});
  ASSERT_EQ(ListMembers(system).size(), 2u);
  // Angles may have the origin at either end: 10 to 30 ends there and passes. 0 to 70 misses it,
  // though both its rays are in use, while 0 to 30 and 30 to 70 are there already.
  const struct {
    double from, to;
    HRESULT result;
  } cases[] = {{30, 100, S_OK}, {10, 30, S_OK}, {0, 70, E_FAIL}, {0, 100, E_FAIL}, {0, 30, E_FAIL}, {30, 70, E_FAIL}};
  for (const auto& [from, to, result] : cases) {
    SCOPED_TRACE(testing::Message() << "from " << from << " to " << to);
    EXPECT_EQ(QORDrwSystemRules::CreateRules(system, MeasureAngle(from, to, 60).dimension)->CheckRules(), result);
  }
}

TEST_F(DimensionSystemScene, TellsTheEndsOfALineApart) {
  const Post left = Stand(0), right = Stand(90);
  const QORISpecObject_var bar = scene.Line({20, 10}, {50, 10});
  // Both posts have the same line, and only x tells which end is picked. Measure picks at y = 10,
  // the height of the bar, so the points are exactly its ends.
  const Post start{20, bar}, end{50, bar};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {Measure(left, start, 25)});
  const auto check = [&](const Dimension& candidate) {
    return QORDrwSystemRules::CreateRules(system, candidate.dimension)->CheckRules();
  };
  EXPECT_EQ(check(Measure(right, start, 25)), S_OK);
  // The chain reaches the start of the bar, so a dimension to its other end, at x = 50, has
  // nothing in common with it.
  EXPECT_EQ(check(Measure(right, end, 25)), E_FAIL);
}

TEST_F(DimensionSystemScene, TakesNoOtherKindNorALineBesideTheVertex) {
  const auto cross = [&](const QORISpecObject_var& first, const QORISpecObject_var& second) {
    return scene.Measure(DrwDimAngle, CstAngle, {first, second}, {40, 10});
  };
  const Dimension angle = cross(scene.Line({0, 0}, {50, 0}), scene.Line({0, 0}, {50, 50}));
  const QORIDrwDimSystem_var angles = MakeSystem(DimSystemChained, {angle}),
                             lengths = MakeSystem(DimSystemBasic, {Measure(Stand(0), Stand(20), 25)});
  const Dimension other = cross(scene.Line({0, 0}, {50, 0}), scene.Line({0, 0}, {50, 50}));
  const Dimension length = Measure(Stand(0), Stand(20), 25);
  EXPECT_EQ(QORDrwSystemRules::CreateRules(lengths, other.dimension)->CheckRules(), E_FAIL);
  EXPECT_EQ(QORDrwSystemRules::CreateRules(angles, length.dimension)->CheckRules(), E_FAIL);
  // The member itself passes, while a chain refuses a new dimension between the same posts, as the
  // first test shows.
  EXPECT_EQ(QORDrwSystemRules::CreateRules(angles, angle.dimension)->CheckRules(), S_OK) << "it is there already";

  // A line counts as endless: the first one runs from (-10, -20) to (-20, -40) and meets the
  // vertex only when extended. The permitted distance lies somewhere between 0.0005 and 1.
  const struct {
    const char* what;
    QORISpecObject_var element;
    HRESULT result;
  } cases[] = {{"through the vertex", scene.Line({-10, -20}, {-20, -40}), S_OK},
               {"hardly beside it", scene.Line({10, 0.0005}, {20, 0.0005}), S_OK},
               {"beside it", scene.Line({10, 1}, {20, 1}), E_FAIL},
               {"not straight", scene.Circle({30, 30}, 5), S_OK}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    // Without this, the key of the line refused before would still be found for the circle after
    // it.
    QORError::QORClearLastError();
    EXPECT_EQ(QORDrwSystemRules::CreateRules(angles, each.element)->CheckRules(), each.result);
    const QORError* error = QORError::QORGetLastError();
    EXPECT_STREQ(error ? error->GetKey() : "", each.result == E_FAIL ? "Error_DimSysAngle" : "");
    EXPECT_EQ(QORDrwSystemRules::CreateRules(lengths, each.element)->CheckRules(), S_OK);
  }
  QORError::QORClearLastError();
  // One past the last type, so no rules are made for it. This comes last, as the system keeps that
  // type.
  QORIDrwDimSystemMdl_var(lengths)->SetSystemType(static_cast<QORDrwDimSystemType>(5));
  EXPECT_FALSE(QORDrwSystemRules::CreateRules(lengths, length.dimension));
}

// The application asks for these functions by their plain names.
TEST_F(DimensionSystemScene, TellsKindsOfSystemsApart) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const QORIDrwDimSystem_var stack =
      MakeSystem(DimSystemStacked, {Measure(first, second, 20), Measure(first, third, 28)});
  const struct {
    const char* name;
    int expected;
  } rows[] = {{"QORAnnStackedDimSystPreCond", 1},
              {"QORAnnChainedDimSystPreCond", 0},
              {"QORAnnCumulatedDimSystPreCond", 0},
              {"QORAnnSymmetricDimSystPreCond", 0}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.name);
    // The name is looked up in all loaded libraries. A missing function gives null and fails the
    // row before any call.
    const auto condition = reinterpret_cast<int (*)(QORBaseUnknown*)>(dlsym(RTLD_DEFAULT, row.name));
    EXPECT_TRUE(condition && condition(stack) == row.expected);
  }
}

}  // namespace
