// Values that a plan has no room for: nothing moves, and the message names the cause.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/runtime/system.h"
#include "tests/sketch/typed_plan.h"

namespace {

// Types sizes into small drawings that have no room for them and checks that the value is turned
// down, that the geometry stays as it was and, in several tests, that the log holds one error line
// with the cause. Each test builds a plan of its own, drives the sizes on it and then types into
// them; the result of Type tells whether the value was taken. The log outlives the single plan, so
// the tests that count its lines clear it right before they type. Values that fit are mixed in,
// and later refusals must then leave the newer state.
constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// Its straight sides would vanish. They can't turn instead, because they are tangent to the round ends.
TEST(RefusedValues, ASlotStaysLongerThanItsRoundEnds) {
  const Plan plan;
  // The corners run counterclockwise from the lower left one. So curves[1] and curves[3] are the
  // round ends, with radius 6 about (90, 30) and (40, 30), and the length starts at 50.
  const Element corners[] = {plan.Point({40, 24}), plan.Point({90, 24}), plan.Point({90, 36}), plan.Point({40, 36})},
                curves[] = {plan.Join(corners[0], corners[1]), plan.Arc(corners[1], corners[2], {90, 30}),
                            plan.Join(corners[2], corners[3]), plan.Arc(corners[3], corners[0], {40, 30})};
  const QORICst_var length = plan.Drive(CstDistance, curves[3], curves[1]);
  // The rounds build on each other: 0 is refused at 50, 15 is taken, -5 and 0 must then leave 15,
  // and 80 is taken again.
  for (const double typed : {0.0, 15.0, -5.0, 0.0, 80.0}) {
    SCOPED_TRACE(typed);
    const double before = plan.Get(length);
    EXPECT_EQ(plan.Type(length, typed), typed > 0);
    const double right = 40 + (typed > 0 ? typed : before);
    EXPECT_NEAR(plan.At(curves[3]).DistanceTo({40, 30}), 0, Near);
    EXPECT_NEAR(plan.At(curves[1]).DistanceTo({right, 30}), 0, Near);
    EXPECT_NEAR(plan.Read(curves[1], 2), 6, Near);
    EXPECT_NEAR(plan.At(corners[1]).DistanceTo({right, 24}), 0, Near);
  }
}

TEST(RefusedValues, ARefusalNamesWhatStandsAgainstIt) {
  const Plan plan;
  const Element posts[] = {plan.Line({0, 0}, {0, 50}), plan.Line({20, 0}, {20, 50}), plan.Line({50, 0}, {50, 50})};
  // With both outer posts fixed, first and second have to add up to 50. Typing 25 into first would
  // need 25 instead of 30 in second, so second is the one to name.
  for (const int end : {0, 2}) plan.Fix(posts[end]);
  const QORICst_var first = plan.Drive(CstDistance, posts[0], posts[1]),
                    second = plan.Drive(CstDistance, posts[1], posts[2]),
                    both = plan.Drive(CstDistance, posts[0], posts[2]);
  // A flat on a rim.
  const Element start = plan.Point({-60, -80}), end = plan.Point({60, -80}), axis = plan.Line({0, 0}, {150, 0}),
                rim = plan.Arc(end, start, {0, 0}), centre = plan.Point({0, 0});
  // Ties the middle of the rim to a point of its own, which can be fixed while the radius stays
  // open.
  QORFields(rim).SetObject("Center", centre);
  for (const Element& fixed : {centre, axis}) plan.Fix(fixed);
  const QORICst_var radius = plan.Drive(CstRadius, rim), depth = plan.Drive(CstDistance, axis, plan.Join(start, end));
  const Element hole = plan.Circle({300, 0}, 5);
  plan.Fix(hole);
  const QORICst_var fixed = plan.Drive(CstRadius, hole),
                    angle = plan.Drive(CstAngle, plan.Line({300, 50}, {400, 50}), plan.Line({300, 50}, {380, 80}));
  const auto getName = [](const QORICst_var& each) {
    return std::string(QORISpecObject_var(each)->GetName().ConvertToChar());
  };
  // The text in named has to follow a colon in the error line. The rim has a radius of hypot(60,
  // 80) = 100 and the flat lies 80 from the axis, so a depth of 110 fails because of the radius,
  // and a radius of 70 because of the depth.
  const struct {
    QORICst_var typed;
    double value;
    std::string named;
  } rows[] = {{first, 25, getName(second)},         {both, 60, "its elements are fixed"},
              {depth, 110, getName(radius)},        {radius, 70, getName(depth)},
              {fixed, 6, "its elements are fixed"}, {angle, 400, "such elements never have it"}};
  for (const auto& [typed, value, named] : rows) {
    SCOPED_TRACE(getName(typed));
    const double before = plan.Get(typed);
    QORLog::Clear();
    EXPECT_FALSE(plan.Type(typed, value));
    EXPECT_EQ(plan.Get(typed), before);
    // An assertion, as the next line reads entry 0 and must not be reached with an empty log.
    ASSERT_EQ(QORLog::Lines("error").size(), 1u);
    const std::string line = QORLog::Lines("error")[0];
    EXPECT_NE(line.find(": " + named), line.npos) << line;
  }
  EXPECT_EQ(plan.Read(posts[1], 0), 20);
}

// The floor of the notch would vanish. The hole that goes along with its side has nothing to do with it.
TEST(RefusedValues, ARefusalNamesNoBystander) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 30}), plan.Point({0, 0}), plan.Point({20, 0}), plan.Point({20, 30})};
  const Element left = plan.Join(corners[0], corners[1]), floor = plan.Join(corners[1], corners[2]),
                right = plan.Join(corners[2], corners[3]);
  const QORICst_var hole = plan.Drive(CstDistance, right, plan.Circle({50, 10}, 4)),
                    width = plan.Drive(CstDistance, left, right);
  QORLog::Clear();
  EXPECT_FALSE(plan.Type(width, 0));
  EXPECT_EQ(plan.Read(floor, 2), 20);
  ASSERT_EQ(QORLog::Lines("error").size(), 1u);
  const std::string line = QORLog::Lines("error")[0];
  // Here the name has to be absent, so finding nothing is the success.
  EXPECT_EQ(line.find(QORISpecObject_var(hole)->GetName().ConvertToChar()), line.npos) << line;
}

// It would get deeper than the plate is high. Its place runs across.
TEST(RefusedValues, ANotchesPlaceHasNoSayInItsDepth) {
  const Plan plan;
  const QORMathPoint2D drawn[] = {{0, 0}, {100, 0}, {100, 60}, {70, 60}, {70, 40}, {30, 40}, {30, 60}, {0, 60}};
  Element corners[8], edges[8];
  for (int i = 0; i < 8; ++i) corners[i] = plan.Point(drawn[i]);
  for (int i = 0; i < 8; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 8]);
  // Both pieces of the upper edge lie at y = 60, so this distance is 0 and ties them to one line.
  plan.Drive(CstDistance, edges[2], edges[6]);
  plan.Drive(CstDistance, edges[7], edges[5]);
  // The right side of the notch, 20 long. At 100 the floor of the notch would lie at 60 - 100 =
  // -40, below the plate.
  const QORICst_var depth = plan.Drive(CstLength, edges[3]);
  QORLog::Clear();
  EXPECT_FALSE(plan.Type(depth, 100));
  ASSERT_EQ(QORLog::Lines("error").size(), 1u);
  const std::string line = QORLog::Lines("error")[0];
  EXPECT_NE(line.find("the outline has no room for it"), line.npos) << line;
}

// Else nothing would be left of its upper edge.
TEST(RefusedValues, APlateStaysWiderThanItsChamfer) {
  for (const bool isFixed : {false, true}) {
    const Plan plan;
    const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 70}), plan.Point({10, 70}),
                               plan.Point({0, 60})};
    Element edges[5];
    for (int i = 0; i < 5; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 5]);
    if (isFixed) plan.Fix(corners[0]);
    const QORICst_var width = plan.Drive(CstLength, edges[0]);
    // The chamfer takes 10 of the width: 10 would leave an upper edge of 0, and 9 or 2 would turn
    // it round. The value that is taken comes last, because the refused ones are compared with the
    // drawn width of 100.
    for (const double typed : {10.0, 9.0, 2.0, 30.0}) {
      SCOPED_TRACE(testing::Message() << isFixed << ", " << typed);
      EXPECT_EQ(plan.Type(width, typed), typed > 10);
      const double right = typed > 10 ? typed : 100;
      const QORMathPoint2D places[] = {{0, 0}, {right, 0}, {right, 70}, {10, 70}, {0, 60}};
      for (int i = 0; i < 5; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
    }
  }
}

// The plate would have to grow, or an edge to turn back.
TEST(RefusedValues, ACornerTakesNoMoreThanItsEdgesHave) {
  const Plan plan;
  const Element start = plan.Point({0, 10}), end = plan.Point({10, 0}), right = plan.Point({100, 0}),
                far = plan.Point({100, 60}), top = plan.Point({0, 60}), left = plan.Join(top, start),
                centre = plan.Point({10, 10}), arc = plan.Arc(start, end, centre);
  plan.Join(end, right);
  plan.Join(right, far);
  plan.Join(far, top);
  const QORICst_var radius = plan.Drive(CstRadius, arc);
  // A value counts as taken when typed equals drawn; otherwise drawn is the radius that is there
  // already. An empty cause means that no error may be logged.
  const auto expect = [&](double typed, double drawn, const std::string& cause) {
    SCOPED_TRACE(typed);
    QORLog::Clear();
    EXPECT_EQ(plan.Type(radius, typed), typed == drawn);
    const std::vector<std::string> lines = QORLog::Lines("error");
    EXPECT_EQ(lines.size(), cause.empty() ? 0u : 1u);
    for (const std::string& line : lines) EXPECT_NE(line.find(cause), line.npos) << line;
    EXPECT_NEAR(plan.At(start).DistanceTo({0, drawn}), 0, Near);
    EXPECT_NEAR(plan.At(end).DistanceTo({drawn, 0}), 0, Near);
    EXPECT_NEAR(plan.At(top).DistanceTo({0, 60}), 0, Near);
  };
  // The left edge is 60 high, so 65 doesn't fit, while 55 leaves 5 of it. The order matters, since
  // the calls after that expect to find 55.
  expect(65, 10, "the outline has no room for it");
  expect(55, 55, "");
  expect(-5, 55, "it is negative");
  expect(0, 55, "nothing would be left of its element");
  for (const Element& fixed : {centre, left}) {
    plan.Fix(fixed);
    expect(20, 55, "its elements are fixed");
    // Released again, so that the next element is the sole one fixed when its turn comes.
    QORSketchServices::SetFixed(fixed, 0);
  }
}

// Half of a bolt, which is measured from its centre line and not joined to that. It doesn't lean over for a head that
// it has no room for.
TEST(RefusedValues, AHeadStaysWiderThanItsShank) {
  const Plan plan;
  // The fillet has a radius of 0.6 about (8.6, 7.1). So the underside of the head runs from y = 11
  // down to 7.1: a head of 7 would turn it back, and one of 9 leaves 1.9.
  const std::vector<QORMathPoint2D> corners = {{0, 0}, {0, 11}, {8, 11}, {8, 7.1}, {8.6, 6.5}, {30, 6.5}, {30, 0}};
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
  constexpr std::size_t fillet = 3;
  for (std::size_t i = 0; i + 1 < points.size(); ++i)
    edges.push_back(i == fillet ? plan.Arc(points[i], points[i + 1], QORMathPoint2D(8.6, 7.1))
                                : plan.Join(points[i], points[i + 1]));
  const Element centreLine = plan.Line({-5, 0}, {35, 0});
  plan.Drive(CstRadius, edges[fillet]);
  plan.Drive(CstDistance, centreLine, edges[4]);
  plan.Drive(CstDistance, edges[0], edges[2]);
  plan.Drive(CstDistance, edges[2], edges[5]);
  const QORICst_var head = plan.Drive(CstDistance, centreLine, edges[1]);
  EXPECT_FALSE(plan.Type(head, 7));
  for (std::size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(plan.At(points[i]).DistanceTo(corners[i]), 0, Near) << i;
  EXPECT_TRUE(plan.Type(head, 9));
  EXPECT_NEAR(plan.At(points[1]).DistanceTo({0, 9}), 0, Near);
}

TEST(RefusedValues, ATriangleIsNeverFlat) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({50, 0}), plan.Point({30, 40})},
                base = plan.Join(corners[0], corners[1]), side = plan.Join(corners[0], corners[2]);
  plan.Join(corners[1], corners[2]);
  // Either 0 would put the third corner on the line of the base. The exact comparison below shows
  // that neither attempt has shifted it.
  EXPECT_FALSE(plan.Type(plan.Drive(CstAngle, base, side), 0));
  EXPECT_FALSE(plan.Type(plan.Drive(CstDistance, base, corners[2]), 0));
  EXPECT_EQ(plan.At(corners[2]), QORMathPoint2D(30, 40));
}

}  // namespace
