// Where the members of a system stand, whatever order they came in.
#include "tests/dimension_system/scene.h"

namespace {

TEST_F(DimensionSystemScene, StacksMembersByTheirLength) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  const Dimension longest = Measure(first, fourth, 25), shortest = Measure(first, second, 20),
                  middle = Measure(first, third, 60);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {longest, shortest, middle});
  ASSERT_EQ(system->Update(3), S_OK);
  EXPECT_NEAR(GetHeight(shortest), 25, 1e-6);
  EXPECT_NEAR(GetHeight(middle), 33, 1e-6);
  EXPECT_NEAR(GetHeight(longest), 41, 1e-6);
}

TEST_F(DimensionSystemScene, ChainsMembersOnOneLine) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension left = Measure(first, second, 25), right = Measure(second, third, 40);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {left, right});
  ASSERT_EQ(system->Update(3), S_OK);
  EXPECT_NEAR(GetHeight(left), 25, 1e-6);
  EXPECT_NEAR(GetHeight(right), 25, 1e-6);
}

}  // namespace
