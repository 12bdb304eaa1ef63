// What may join a system that has members already.
#include "host/runtime/error.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemRules.h"
#include "tests/dimension_system/scene.h"

namespace {

TEST_F(DimensionSystemScene, TakesInWhatHangsOnTheMembers) {
  const Post posts[] = {Stand(0), Stand(20), Stand(50), Stand(90)};
  struct Between {
    int from, to;
  };
  const auto measure = [&](const Between& ends) { return Measure(posts[ends.from], posts[ends.to], 25); };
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

}  // namespace
