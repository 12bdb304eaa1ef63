// A boss, a groove or a hole and its own centre line, which is joined to nothing: where one goes, the other one does
// too.
#include <gtest/gtest.h>

#include <set>
#include <vector>

#include "tests/sketch/plan_profile.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;
using Places = std::vector<QORMathPoint2D>;

// On a bar that is 200 long and 40 high, about x = 60. The left end of the bar is its last edge, the right one the
// second.
struct OnBar {
  const char* name;
  Places corners;   // from the right to the left, between those of the bar
  int left, right;  // its sides: edges of the bar
  std::vector<QORMathPoint2D> GetBar() const {
    Places all = {{0, 0}, {200, 0}, {200, 40}};
    all.insert(all.end(), corners.begin(), corners.end());
    all.push_back({0, 40});
    return all;
  }
  std::set<int> GetOwn() const {
    std::set<int> own;
    for (int i = 0; i < std::ssize(corners); ++i) own.insert(3 + i);
    return own;
  }
};
const OnBar features[] = {
    {"boss", {{80, 40}, {80, 70}, {40, 70}, {40, 40}}, 5, 3},
    {"groove", {{80, 40}, {80, 20}, {40, 20}, {40, 40}}, 5, 3},
    {"boss with chamfers", {{80, 40}, {80, 66}, {76, 70}, {44, 70}, {40, 66}, {40, 40}}, 7, 3},
    {"T-slot", {{70, 40}, {70, 30}, {80, 30}, {80, 20}, {40, 20}, {40, 30}, {50, 30}, {50, 40}}, 9, 3},
    {"outlet", {{70, 40}, {70, 60}, {80, 60}, {80, 70}, {40, 70}, {40, 60}, {50, 60}, {50, 40}}, 9, 3}};

TEST(OwnCentreLine, TakesItsBossAlong) {
  constexpr int rightEnd = 1;
  for (const OnBar& feature : features)
    for (const bool hasWidth : {false, true})
      for (const bool isFromRight : {false, true})
        for (const bool isLineFirst : {false, true}) {
          SCOPED_TRACE(testing::Message()
                       << feature.name << (hasWidth ? " with a width" : "") << (isFromRight ? ", from the right" : "")
                       << (isLineFirst ? ", line first" : ""));
          const Profile bar(feature.GetBar());
          const Element line = bar.Line({60, 10}, {60, 80}), end = isFromRight ? bar.edges[rightEnd] : bar.edges.back();
          if (hasWidth) bar.Drive(CstDistance, bar.edges[feature.left], bar.edges[feature.right]);
          bar.Type(isLineFirst ? bar.Drive(CstDistance, line, end) : bar.Drive(CstDistance, end, line), 10);
          const double step = isFromRight ? -10 : 10;
          EXPECT_NEAR(bar.At(line).x, 60 + step, Near);
          bar.ExpectMoved(feature.GetOwn(), {step, 0});
        }
}

// The bar would have gone along, and left its own axis. Where that has a place, it stays, whichever was picked first.
TEST(OwnCentreLine, TakesItsBossAloneFromTheAxisOfTheBar) {
  for (const OnBar& feature : features)
    for (const bool isAxisFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << feature.name << (isAxisFirst ? ", axis first" : ""));
      const Profile bar(feature.GetBar());
      const Element axis = bar.Line({100, -10}, {100, 50}), line = bar.Line({60, 10}, {60, 80});
      if (!isAxisFirst) bar.Drive(CstDistance, bar.edges.back(), axis);
      bar.Type(isAxisFirst ? bar.Drive(CstDistance, axis, line) : bar.Drive(CstDistance, line, axis), 10);
      EXPECT_NEAR(bar.At(axis).x, 100, Near);
      bar.ExpectMoved(feature.GetOwn(), {-10, 0});
    }
}

// Nor does the bar go along where a hole in its middle lies on the other line.
TEST(OwnCentreLine, TakesItsBossAloneFromAHoleInTheBar) {
  for (const OnBar& feature : features) {
    SCOPED_TRACE(feature.name);
    const Profile bar(feature.GetBar());
    const Element hole = bar.Circle({100, 12}, 5);
    bar.Type(bar.Drive(CstDistance, bar.Line({100, 4}, {100, 20}), bar.Line({60, 10}, {60, 80})), 10);
    EXPECT_NEAR(bar.At(hole).x, 100, Near);
    bar.ExpectMoved(feature.GetOwn(), {-10, 0});
  }
}

// It has a place from the left end: the right one moves.
TEST(OwnCentreLine, StaysWhenItIsMeasuredFromTheOtherEndToo) {
  for (const OnBar& feature : features) {
    SCOPED_TRACE(feature.name);
    const Profile bar(feature.GetBar());
    const Element line = bar.Line({60, 10}, {60, 80});
    bar.Drive(CstDistance, bar.edges.back(), line);
    bar.Type(bar.Drive(CstDistance, line, bar.edges[1]), 10);
    bar.ExpectMoved({1, 2}, {10, 0});
  }
}

// Whatever else is measured on it, and with its other line. So does a pocket.
TEST(OwnCentreLine, TakesItsHoleAlong) {
  enum Size { None, Radius, Height, Pitch };
  for (const Size size : {None, Radius, Height, Pitch}) {
    SCOPED_TRACE(size);
    const Profile plate({{0, 0}, {200, 0}, {200, 80}, {0, 80}});
    const Element hole = plate.Circle({60, 30}, 8), next = plate.Circle({120, 30}, 8),
                  upright = plate.Line({60, 15}, {60, 45}), level = plate.Line({45, 30}, {75, 30});
    if (size == Radius) plate.Drive(CstRadius, hole);
    if (size == Height) plate.Drive(CstDistance, plate.edges[0], hole);
    if (size == Pitch) plate.Drive(CstDistance, hole, next);
    plate.Type(plate.Drive(CstDistance, plate.edges[3], upright), 10);
    EXPECT_LT(plate.At(hole).DistanceTo({70, 30}), Near);
    EXPECT_LT(plate.At(next).DistanceTo({size == Pitch ? 130.0 : 120.0, 30}), Near);
    EXPECT_LT(plate.At(level).DistanceTo({55, 30}), Near);
    plate.ExpectMoved({}, 0);
  }
  const Profile plate({{0, 0}, {200, 0}, {200, 80}, {0, 80}});
  const Places drawn = {{50, 20}, {70, 20}, {70, 60}, {50, 60}};
  std::vector<Element> pocket;
  for (const QORMathPoint2D& corner : drawn) pocket.push_back(plate.Point(corner));
  for (int i = 0; i < 4; ++i) plate.Join(pocket[i], pocket[(i + 1) % 4]);
  plate.Type(plate.Drive(CstDistance, plate.edges[3], plate.Line({60, 10}, {60, 70})), 10);
  for (int i = 0; i < 4; ++i) EXPECT_LT(plate.At(pocket[i]).DistanceTo(drawn[i] + QORMathVector2D(10, 0)), Near) << i;
  plate.ExpectMoved({}, 0);
}

// The next ones lie alike on both sides of it, but have their own places.
TEST(OwnCentreLine, LeavesTheOutletsBesideItsOwn) {
  Places corners = {{0, 0}, {300, 0}, {300, 40}};
  for (const double x : {160, 110, 60})
    for (const QORMathVector2D& corner : {QORMathVector2D(15, 40), {15, 70}, {-15, 70}, {-15, 40}})
      corners.push_back(QORMathPoint2D(x, 0) + corner);
  corners.push_back({0, 40});
  const Profile pipe(corners);
  pipe.Type(pipe.Drive(CstDistance, pipe.edges.back(), pipe.Line({110, 30}, {110, 80})), 5);
  pipe.ExpectMoved({7, 8, 9, 10}, {5, 0});
}

// Nothing is refused, and the bar doesn't change, where the boss has a place of its own or gets another width.
TEST(OwnCentreLine, LeavesABossThatIsMeasuredItself) {
  const OnBar& boss = features[0];
  const Profile placed(boss.GetBar()), widened(boss.GetBar());
  placed.Drive(CstDistance, placed.edges.back(), placed.edges[boss.left]);
  placed.Drive(CstDistance, placed.edges[boss.left], placed.edges[boss.right]);
  placed.Type(placed.Drive(CstDistance, placed.edges.back(), placed.Line({60, 10}, {60, 80})), 10);
  placed.ExpectMoved({}, 0);
  widened.Drive(CstDistance, widened.edges.back(), widened.Line({60, 10}, {60, 80}));
  widened.Type(widened.Drive(CstDistance, widened.edges[boss.left], widened.edges[boss.right]), 10);
  for (const auto& [corner, x] : {std::pair(3, 85), {4, 85}, {5, 35}, {6, 35}})
    EXPECT_NEAR(widened.At(widened.corners[corner]).x, x, Near) << corner;
}

// It has no size itself. Where only one side of a boss moves, the line stays in the middle.
TEST(OwnCentreLine, GoesAlongWithItsBoss) {
  const auto type = [](const OnBar& feature, bool hasWidth) {
    const Profile bar(feature.GetBar());
    const Element line = bar.Line({60, 10}, {60, 80}), left = bar.edges[feature.left];
    if (hasWidth) bar.Drive(CstDistance, left, bar.edges[feature.right]);
    bar.Type(bar.Drive(CstDistance, bar.edges.back(), left), 4);
    return bar.At(line).x;
  };
  for (const OnBar& feature : features) EXPECT_NEAR(type(feature, true), 64, Near) << feature.name;
  EXPECT_NEAR(type(features[0], false), 62, Near);
}

TEST(OwnCentreLine, GoesAlongWithItsHoleUnlessOthersStayOnIt) {
  for (const bool isRow : {false, true}) {
    SCOPED_TRACE(isRow ? "row" : "one hole");
    const Profile plate({{0, 0}, {200, 0}, {200, 80}, {0, 80}});
    const Element hole = plate.Circle({60, 30}, 8), upright = plate.Line({60, 15}, {60, 45}),
                  level = plate.Line({45, 30}, {isRow ? 135.0 : 75.0, 30});
    if (isRow) plate.Circle({120, 30}, 8);
    plate.Type(plate.Drive(CstDistance, plate.edges[0], hole), 5);
    EXPECT_NEAR(plate.At(upright).y, 20, Near);
    EXPECT_NEAR(plate.At(level).y, isRow ? 30 : 35, Near);
  }
}

// Two edges of a door lead from one jamb to the other: going round them has to end.
TEST(OwnCentreLine, StaysOnADoorWithALintelBelowItsArch) {
  const PlanScene plan;
  const Element left = plan.Point({60, 50}), right = plan.Point({100, 50}), lintel = plan.Join(left, right);
  plan.Arc(right, left, QORMathPoint2D(80, 40));
  Element ground, last = right;
  for (const QORMathPoint2D& corner : Places{{100, 0}, {300, 0}, {300, 100}, {0, 100}, {0, 0}, {60, 0}}) {
    const Element next = plan.Point(corner);
    ground = plan.Join(last, next);
    last = next;
  }
  plan.Join(last, left);
  const Element line = plan.Line({80, -10}, {80, 80});
  plan.Drive(CstDistance, ground, lintel)->SetValue(55);
  EXPECT_NEAR(plan.At(left).y, 55, Near);
  EXPECT_NEAR(plan.At(right).y, 55, Near);
  EXPECT_NEAR(plan.At(line).x, 80, Near);
}

// Their line ends inside the leaf of a hinge, which would have got wider on its other side, too.
TEST(OwnCentreLine, TakesARowOfHolesAlongInAHinge) {
  const Profile leaf({{0, 0}, {40, 0}, {40, 80}, {0, 80}});
  leaf.Line({40, 0}, {40, 80});  // the knuckle
  const std::vector<Element> holes = {leaf.Circle({20, 15}, 3), leaf.Circle({20, 65}, 3)};
  leaf.Type(leaf.Drive(CstDistance, leaf.edges[3], leaf.Line({20, 5}, {20, 75})), 2);
  for (const Element& hole : holes) EXPECT_NEAR(leaf.At(hole).x, 22, Near);
  leaf.ExpectMoved({}, 0);
}

// Measured from another line, the axis of a house leaves its rooms where they are.
TEST(OwnCentreLine, IsNoAxisOfAHouseWithARoom) {
  const Profile house({{0, 0}, {9000, 0}, {9000, 6000}, {0, 6000}});
  const Places drawn = {{240, 240}, {8760, 240}, {8760, 5760}, {240, 5760}};
  std::vector<Element> room;
  for (const QORMathPoint2D& corner : drawn) room.push_back(house.Point(corner));
  for (int i = 0; i < 4; ++i) house.Join(room[i], room[(i + 1) % 4]);
  house.Type(house.Drive(CstDistance, house.Line({-900, 120}, {9900, 120}), house.Line({-180, 3000}, {9180, 3000})),
             300);
  for (int i = 0; i < 4; ++i) EXPECT_LT(house.At(room[i]).DistanceTo(drawn[i]), Near) << i;
}

// The fold of a sheet and a boundary with a tree on it.
TEST(OwnCentreLine, IsNoOtherLineWithAHoleOnIt) {
  const Profile sheet({{0, 0}, {200, 0}, {200, 100}, {0, 100}});
  const Element fold = sheet.Line({60, 0}, {60, 100}), boundary = sheet.Line({-300, 50}, {500, 50}),
                hole = sheet.Circle({60, 50}, 8);
  sheet.Type(sheet.Drive(CstDistance, sheet.edges[0], hole), 5);
  EXPECT_LT(sheet.At(fold).DistanceTo({60, 0}), Near);
  EXPECT_LT(sheet.At(boundary).DistanceTo({-300, 50}), Near);
  sheet.Type(sheet.Drive(CstDistance, sheet.edges[3], fold), 5);
  EXPECT_LT(sheet.At(hole).DistanceTo({60, 55}), Near);
}

// The doors and drawers of a cabinet: lines that only cross each other, and one that ends at its sides.
TEST(OwnCentreLine, IsNoLineThatPartsACabinet) {
  const Profile cabinet({{0, 0}, {800, 0}, {800, 720}, {0, 720}});
  const Element upright = cabinet.Line({400, 0}, {400, 720}), middle = cabinet.Line({0, 360}, {800, 360}),
                upper = cabinet.Line({0, 540}, {800, 540});
  cabinet.Type(cabinet.Drive(CstDistance, cabinet.edges[3], upright), 40);
  EXPECT_LT(cabinet.At(middle).DistanceTo({0, 360}), Near);
  cabinet.Type(cabinet.Drive(CstDistance, upper, cabinet.edges[2]), 20);
  EXPECT_LT(cabinet.At(middle).DistanceTo({0, 360}), Near);
}

}  // namespace
