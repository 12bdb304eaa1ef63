// A part is known again in its mirror image, however the kernel cuts the two, but not where anything has another size.
#include <gtest/gtest.h>

#include "host/features/feature.h"
#include "host/features/fields.h"
#include "host/part/part.h"
#include "host/part/same_part.h"
#include "tests/truth/designer.h"
#include "tests/truth/mirrored_part.h"

namespace {

// Builds a part from each of two feature lists and asks whether one has the shape of the other,
// and by which motion. The tests feed it a list and its mirror image: parts drawn from fixed seeds
// must match, a hand-made one must stop matching after each small change. A last one follows the
// motion itself, as a part with several like pockets can match in a wrong way.
std::optional<QORSamePart> FindSame(const std::vector<Feature>& features, const std::vector<Feature>& others) {
  const auto makeTool = [](const std::vector<Feature>& all) {
    return QORPartBuilder::GetTool(QORILinkableObject_var(MakePart(all))->GetDocument());
  };
  const QORISpecObject_var tool = makeTool(features), other = makeTool(others);
  return QORSamePart::Find(*QORFeature::Of(tool), *QORFeature::Of(other));
}
bool HaveOneShape(const std::vector<Feature>& features, const std::vector<Feature>& others) {
  return FindSame(features, others).has_value();
}

TEST(MirroredPart, HasOneShapeWithTheOtherHoweverItsFacesAreCut) {
  // Their round faces and edges are in other pieces in the mirror image, or begin elsewhere. In the last two, faces
  // that graze have edges of another length there.
  for (const unsigned day : {421, 442, 458, 461, 468, 538, 573, 51, 1342}) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    Designer designer(day);
    const std::vector<Feature> features = designer.Draw();
    // Braces evaluate from left to right, so the axis is picked before the chance is drawn; in
    // parentheses that order would be open.
    const Mirror mirror{designer.Pick(3), designer.Chance(0.5)};
    EXPECT_TRUE(HaveOneShape(features, mirror(features)));
  }
}

TEST(MirroredPart, HasAnotherShapeOnceAnythingDiffers) {
  const auto at = [](double x, double y, double z) { return Frame({x, y, z}, {1, 0, 0}, {0, 1, 0}); };
  // About 2.93: the point at (middle, middle) lies on the circle of radius 10 about (10, 10),
  // halfway between (0, 10) and (10, 0).
  const double middle = 10 - 10 * std::sqrt(0.5);
  const std::vector<Feature> features = {
      {1, Feature::Pad, false, at(0, 0, 0), {0, 10, 2, middle, middle, 10, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 20},
      {2, Feature::Hole, true, {{30, 20, 20}, {0, 1, 0}, {1, 0, 0}}, {10, 0}, 12},
      {3, Feature::Shaft, true, {{70, 40, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 8, 10, 1, 0, 10}, QOR2PI}};
  const Mirror mirror{0, true};
  // Without this, a search that never finds anything would pass all the checks below.
  ASSERT_TRUE(HaveOneShape(features, mirror(features)));
  // Being constexpr, it can be read in the lambdas without a capture, which would keep them from
  // becoming plain function pointers.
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

// A milling cutter, whose pockets lean both ways: each of them may become any other one.
TEST(MirroredPart, HasEachOfSeveralPocketsWhereItsFeatureIs) {
  std::vector<Feature> cutter = {{1, Feature::Pad, false, Frame({0, 0, 0}, {1, 0, 0}, {0, 1, 0}), {5, 0, 0, 30}, 40}};
  for (const Vector& out : {Vector(1, 0, 0), Vector(0, 1, 0), Vector(-1, 0, 0), Vector(0, -1, 0)}) {
    // As 0.96² + 0.28² = 1, the tilted vectors keep their unit length, and across stays square to
    // along.
    const Vector up(0, 0, 1), back = Cross(out, up), along = 0.96 * out + 0.28 * back,
                              across = 0.96 * up + 0.28 * Cross(along, up);
    cutter.push_back({static_cast<int>(cutter.size()) + 1,
                      Feature::Pad,
                      true,
                      {Point() + 20 * out, along, across},
                      {0, -15, 1, 20, -15, 1, 20, 12, 1, 0, 12},
                      15});
  }
  for (const int axis : {0, 1}) {
    SCOPED_TRACE(axis);
    const Mirror mirror{axis, false};
    // Off the upright axis, so that a match with the wrong pocket shows: a quarter turn about it
    // would move this point by about 3.16.
    const Vector place(1, 2, 3);
    for (const auto& [from, to] : {std::pair(cutter, mirror(cutter)), {mirror(cutter), cutter}}) {
      const std::optional<QORSamePart> same = FindSame(from, to);
      ASSERT_TRUE(same);
      EXPECT_LT((same->motion * (Point() + place)).DistanceTo(Point() + mirror(place)), 1e-6);
    }
  }
}

}  // namespace
