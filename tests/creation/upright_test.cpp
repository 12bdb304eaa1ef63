// Lines that stand almost upright are read from the other end as soon as they have turned past the vertical. Their
// dimensions stay on the same sides of holes, and their values at the same end.
#include <cmath>

#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

TEST_F(PartDimension, StaysWhereItIsWhenItsLineTurnsPastTheVertical) {
  constexpr double lowRadius = 6, highRadius = 10, thickness = 10;
  const QORMathPoint2D low(50, 12);
  for (const double tilt : {0.0, 0.5}) {  // in radians: the holes show as ellipses then
    const QORMathPlane plane({0, 0, 0}, {1, 0, 0}, {0, std::cos(tilt), std::sin(tilt)});
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    const auto see = [&](const QORMathPoint2D& point) {  // on the upper face
      return QORMathPoint2D(point.x, point.y * std::cos(tilt) + thickness * std::sin(tilt));
    };
    const auto move = [&](double x) {
      Plate::MoveHole(plate.left, low.x, low.y);
      Plate::MoveHole(plate.right, x, 46);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    };
    // From the centre of a hole to its rim, along the line that joins both.
    const auto reach = [&](double x, double radius) {
      const QORMathDirection2D along(see({x, 46}) - see(low));
      return radius * std::hypot(along.x, along.y * std::cos(tilt));
    };
    const auto getPick = [&](const QORMathPoint2D& centre, double radius, double side) {
      return see(centre + QORMathVector2D(0, side * radius));
    };
    move(50);
    const Pick under{getPick(low, lowRadius, -1)}, over{getPick(low, lowRadius, 1)},
        farSide{getPick({50, 46}, highRadius, 1)}, nearSide{getPick({50, 46}, highRadius, -1)},
        centre{farSide.point, AnnPickAxis};
    struct {
      const char* what;
      QORDrwDimType kind;
      std::vector<Pick> picks;
      QORMathPoint2D place;
      double lowSide, highSide;  // how many radii it measures beyond the centres
      QORIDrwDimDimension_var dimension = {};
      double textHeight = 0;
    } cases[] = {{"over both", DrwDimDistance, {under, farSide}, {80, 40}, 1, 1},
                 {"between both", DrwDimDistance, {over, nearSide}, {90, 40}, -1, -1},
                 {"to a centre", DrwDimDistance, {under, centre}, {100, 40}, 1, 0},
                 {"from the upper one", DrwDimDistance, {nearSide, under}, {110, 40}, 1, -1},
                 {"diameter", DrwDimDiameter, {farSide}, {50.1, 90}, 0, 0}};
    for (auto& each : cases) {
      if (each.kind == DrwDimDiameter && tilt != 0) continue;
      each.dimension = Create(each.kind, each.picks, each.place);
      ASSERT_TRUE(each.dimension) << each.what;
      if (each.kind == DrwDimDistance) each.dimension->GetValue()->SetOffset(30, 0);
    }
    move(50.5);
    for (auto& each : cases)
      if (each.dimension) each.textHeight = GetLayout(each.dimension).texts.front().start.y;
    for (const double x : {52.0, 49.0, 47.0, 50.0, 49.5, 51.0}) {
      move(x);
      for (const auto& each : cases) {
        if (!each.dimension) continue;
        SCOPED_TRACE(testing::Message() << each.what << ", the upper hole at " << x << ", tilted by " << tilt);
        const double expected = each.kind == DrwDimDiameter
                                    ? 2 * highRadius
                                    : (see({x, 46}) - see(low)).Norm() + each.lowSide * reach(x, lowRadius) +
                                          each.highSide * reach(x, highRadius);
        EXPECT_FALSE(IsMarked(each.dimension));
        EXPECT_NEAR(each.dimension->GetValue()->GetValue(), expected, 1e-6);
        EXPECT_NEAR(GetLayout(each.dimension).texts.front().start.y, each.textHeight, 12);
      }
    }
    for (const auto& each : cases)
      if (each.dimension) QORDeleteFeature(each.dimension);
  }
}
