/*
 * Checks how bodies are projected onto a plane. Each case of a table holds a body, a plane and the
 * kinds of lines expected. The test projects the body, Count turns the result into a map from kind
 * to number, and the two maps are compared whole, so that a kind too many fails just like a
 * missing one. Where the lines run isn't looked at. The bodies come from one shared factory.
 */
#include "host/drawing/project.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "host/modeler/body_builder.h"

namespace {

const QORGeoFactory_var& Factory() {
  // Allocated on the first call and never deleted, so that nothing of it is torn down when the
  // program ends.
  static const QORGeoFactory_var& factory = *new QORGeoFactory_var(QORCreatePXMContainer(1e-3));
  return factory;
}

// How many lines there are of each kind: "edge QORPLine", "silhouette QORPCircle", "vertex point".
std::map<std::string, int> Count(const QORProjectedLines& lines) {
  std::map<std::string, int> counts;
  for (const QORProjectedLine& line : lines) {
    // The index is the dimension of the cell, which has to be 0, 1 or 2. A line without a curve is
    // a point: an upright edge seen from above counts as "edge point".
    const char* kinds[] = {"vertex ", "edge ", "face "};
    ++counts[kinds[line.cell->GetDimension()] + std::string(line.curve ? line.curve->IsA() : "point")];
  }
  return counts;
}

}  // namespace

TEST(Projection, ShowsEdgesSilhouettesAndCorners) {
  const QORMathPlane above, front{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, side{{0, 0, 0}, {0, 1, 0}, {0, 0, 1}},
      slanted{{0, 0, 0}, {1, 0, 0}, {0, 1, 1}};
  const QORBody_var box = QORBodyBuilder::MakeBox(Factory(), {0, 0, 0}, 10, 20, 30);
  const QORBody_var cylinder = QORBodyBuilder::MakeCylinder(Factory(), QORMathOIJK, 5, 20);
  // A profile turned about the z axis.
  const auto shaft = [&front](const QORRawColldouble& profile) {
    return QORBodyBuilder::MakeShaft(Factory(), front, profile, QOR2PI);
  };
  const QORBody_var cone = shaft({0, 0, 1, 10, 0, 1, 0, 10}), sphere = shaft({0, -5, 2, 5, 0, 0, 5});
  // The circle around (5, 10) with radius 3 reaches from 2 to 8 off the axis, hence two circles
  // from above, and from 7 to 13 in height, hence two lines from the front.
  const QORBody_var ring = shaft({5, 10, 0, 3});
  // Cut out of a plate so deep that it breaks through below. Its halves are two faces, with half a rim each.
  const double half = 18 * std::sqrt(0.5);
  // The centre is at height 15 of 20, so the widest circle of the ball, with radius 18, lies
  // within the plate and shows as a silhouette in two halves. The rims have radius 17.49 on top
  // and 9.95 below.
  const QORBody_var ball = QORBodyBuilder::MakeShaft(Factory(), {{40, 25, 15}, {1, 0, 0}, {0, 1, 0}},
                                                     {0, -18, 3, half, -half, 18, 0, 3, half, half, 0, 18}, QOR2PI),
                    pocket = QORBodyBuilder::Combine(
                        Factory(), QORBodyBuilder::MakeBox(Factory(), {0, 0, 0}, 80, 50, 20), ball, 1);
  const auto cut = [](const QORBody_var& body, const QORMathPoint& corner, double x, double y, double z) {
    return QORBodyBuilder::Combine(Factory(), body, QORBodyBuilder::MakeBox(Factory(), corner, x, y, z), 1);
  };
  using Counts = std::map<std::string, int>;
  // Lines that cover each other on the sheet count one by one: of the 12 edges of the box, the 4
  // on top and the 4 below are lines, and the 4 upright ones are points.
  const struct {
    const char* name;
    QORBody_var body;
    QORMathPlane plane;
    Counts expected;
  } cases[] = {
      {"box", box, above, {{"edge QORPLine", 8}, {"edge point", 4}, {"vertex point", 8}}},
      {"cylinder along its axis", cylinder, above, {{"edge QORPCircle", 2}}},
      {"cylinder with a step, where the rest of its rim still starts",
       cut(cylinder, {-10, -10, 10}, 7, 20, 20),
       above,
       {{"edge QORPCircle", 4}, {"edge QORPLine", 2}, {"edge point", 2}, {"vertex point", 4}}},
      {"half a cone",
       cut(cone, {-20, -20, -1}, 40, 20, 20),
       above,
       {{"edge QORPCircle", 1}, {"edge QORPLine", 3}, {"vertex point", 3}}},
      {"cylinder from the front", cylinder, front, {{"edge QORPLine", 2}, {"face QORPLine", 2}}},
      {"slanted cylinder", cylinder, slanted, {{"edge QORPEllipse", 2}, {"face QORPLine", 2}}},
      {"cone", cone, front, {{"edge QORPLine", 1}, {"face QORPLine", 2}, {"vertex point", 1}}},
      {"sphere", sphere, front, {{"face QORPCircle", 1}}},
      {"ball-shaped pocket",
       pocket,
       above,
       {{"edge QORPLine", 8}, {"edge point", 4}, {"edge QORPCircle", 4}, {"face QORPCircle", 2}, {"vertex point", 8}}},
      {"ring along its axis", ring, above, {{"face QORPCircle", 2}}},
      {"ring from the front", ring, front, {{"face QORPCircle", 2}, {"face QORPLine", 2}}},
      {"ring from the side, where it starts", ring, side, {{"face QORPCircle", 2}, {"face QORPLine", 2}}},
  };
  for (const auto& each : cases) {
    ASSERT_TRUE(each.body) << each.name;
    EXPECT_EQ(Count(QORProjectBody(each.body, each.plane)), each.expected) << each.name;
  }
}
