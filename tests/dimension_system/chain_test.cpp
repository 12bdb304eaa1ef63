// Chains without gaps: whoever joins inside splits a member, and whoever leaves hands over its stretch.
#include "tests/dimension_system/scene.h"

namespace {

TEST_F(DimensionSystemScene, SplitsTheMemberThatANewOneLiesIn) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  const Dimension whole = Measure(first, fourth, 25);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {whole});
  const Dimension left = Measure(first, second, 40), right = Measure(fourth, third, 15);
  EXPECT_EQ(Add(system, left), S_OK);
  EXPECT_NEAR(whole.GetValue(), 70, 1e-6);
  EXPECT_EQ(Add(system, right), S_OK);
  EXPECT_NEAR(whole.GetValue(), 30, 1e-6);
  for (const Dimension& member : {whole, left, right}) EXPECT_NEAR(GetHeight(member), 25, 1e-6);
}

}  // namespace
