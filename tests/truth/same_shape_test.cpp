// A part is known again in its mirror image, however the kernel cuts the two, but not where anything has another size.
#include <gtest/gtest.h>

#include "host/features/feature.h"
#include "host/features/fields.h"
#include "host/part/part.h"
#include "host/part/same_part.h"
#include "tests/truth/designer.h"
#include "tests/truth/mirrored_part.h"

namespace {

bool HaveOneShape(const std::vector<Feature>& features, const std::vector<Feature>& others) {
  const auto makeTool = [](const std::vector<Feature>& all) {
    return QORPartBuilder::GetTool(QORILinkableObject_var(MakePart(all))->GetDocument());
  };
  const QORISpecObject_var tool = makeTool(features), other = makeTool(others);
  return QORSamePart::Find(*QORFeature::Of(tool), *QORFeature::Of(other)).has_value();
}

TEST(MirroredPart, HasOneShapeWithTheOtherHoweverItsFacesAreCut) {
  // Their round faces and edges are in other pieces in the mirror image, or begin elsewhere. In the last two, faces
  // that graze have edges of another length there.
  for (const unsigned day : {421, 442, 458, 461, 468, 538, 573, 51, 1342}) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    Designer designer(day);
    const std::vector<Feature> features = designer.Draw();
    const Mirror mirror{designer.Pick(3), designer.Chance(0.5)};
    EXPECT_TRUE(HaveOneShape(features, mirror(features)));
  }
}

TEST(MirroredPart, HasAnotherShapeOnceAnythingDiffers) {
  const auto at = [](double x, double y, double z) { return Frame({x, y, z}, {1, 0, 0}, {0, 1, 0}); };
  const double middle = 10 - 10 * std::sqrt(0.5);
  const std::vector<Feature> features = {
      {1, Feature::Pad, false, at(0, 0, 0), {0, 10, 2, middle, middle, 10, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 20},
      {2, Feature::Hole, true, {{30, 20, 20}, {0, 1, 0}, {1, 0, 0}}, {10, 0}, 12},
      {3, Feature::Shaft, true, {{70, 40, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 8, 10, 1, 0, 10}, QOR2PI}};
  const Mirror mirror{0, true};
  ASSERT_TRUE(HaveOneShape(features, mirror(features)));
  constexpr double little = 0.01;
  const std::pair<const char*, void (*)(std::vector<Feature>&)> changes[] = {
      {"a hole lies elsewhere", [](auto& all) { all[1].frame.origin.x += little; }},
      {"a hole is wider", [](auto& all) { all[1].profile[0] += little; }},
      {"a hole is deeper", [](auto& all) { all[1].size += little; }},
      {"a corner is rounded otherwise", [](auto& all) { all[0].profile[3] -= little; }},
      {"a countersink goes deeper within the same rim", [](auto& all) { all[2].profile[1] -= little; }},
      {"the part is thicker", [](auto& all) { all[0].size += little; }}};
  for (const auto& [what, change] : changes) {
    SCOPED_TRACE(what);
    std::vector<Feature> others = features;
    change(others);
    EXPECT_FALSE(HaveOneShape(features, others));
    EXPECT_FALSE(HaveOneShape(features, mirror(others)));
  }
}

}  // namespace
