// Pickets of a fence, which have no centre line: both sides stay alike.
#include <gtest/gtest.h>

#include <vector>

#include "tests/sketch/typed_plan.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;
using Places = std::vector<QORMathPoint2D>;

// Its edges run from each corner to the next one. Round: the one from corner 4 on is half a circle.
struct Picket : Plan {
  explicit Picket(const Places& places, bool isRound = false) {
    for (const QORMathPoint2D& place : places) corners.push_back(Point(place));
    for (std::size_t i = 0; i < places.size(); ++i) {
      const Element &start = corners[i], &end = corners[(i + 1) % places.size()];
      edges.push_back(isRound && i == 4 ? Arc(start, end, places[4] + 0.5 * (places[5] - places[4]))
                                        : Join(start, end));
    }
  }
  // Whichever side stays.
  void Expect(const Places& places) const {
    const QORMathVector2D way = At(corners[0]) - places[0];
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(At(corners[i]).DistanceTo(places[i] + way), Near) << "corner " << i;
  }
  std::vector<Element> corners, edges;
};

}  // namespace

// From side to side, as it is mostly measured.
TEST(Pickets, KeepTheirRoundHeadInTheMiddleWhenTheyGetWider) {
  constexpr double height = 1200, neck = 40, radius = 25;
  const auto draw = [](double width) -> Places {
    const double left = width / 2 - radius, right = width / 2 + radius;
    return {{0, 0},         {width, 0}, {width, height}, {right, height}, {right, height + neck}, {left, height + neck},
            {left, height}, {0, height}};
  };
  for (const bool hasAllSizes : {false, true}) {
    const Picket picket(draw(100), true);
    const QORICst_var width = picket.Drive(CstDistance, picket.edges[7], picket.edges[1]);
    if (hasAllSizes) {
      picket.Drive(CstLength, picket.edges[1]);
      picket.Drive(CstLength, picket.edges[3]);
      picket.Drive(CstRadius, picket.edges[4]);
    }
    for (const double typed : {130.0, 90.0, 100.0}) {
      SCOPED_TRACE(testing::Message() << typed << (hasAllSizes ? ", with all sizes" : ""));
      ASSERT_TRUE(picket.Type(width, typed));
      picket.Expect(draw(typed));
    }
  }
}

// One of its sides is given, and the other one is as long.
TEST(Pickets, KeepBothShouldersLevelWhenTheirPointGetsHigher) {
  constexpr double width = 90, side = 1000;
  const auto draw = [](double height) -> Places {
    return {{0, 0}, {width, 0}, {width, side}, {width / 2, height}, {0, side}};
  };
  for (const int given : {1, 4})
    for (const bool isFromPoint : {false, true}) {
      const Picket picket(draw(1060));
      picket.Drive(CstDistance, picket.edges[4], picket.edges[1]);
      picket.Drive(CstLength, picket.edges[given]);
      const Element &ground = picket.edges[0], &point = picket.corners[3];
      const QORICst_var height =
          isFromPoint ? picket.Drive(CstDistance, point, ground) : picket.Drive(CstDistance, ground, point);
      for (const double typed : {1080.0, 1030.0, 1060.0}) {
        SCOPED_TRACE(testing::Message() << typed << ", side " << given << (isFromPoint ? ", from its point" : ""));
        ASSERT_TRUE(picket.Type(height, typed));
        picket.Expect(draw(typed));
      }
    }
}
