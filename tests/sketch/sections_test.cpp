// Turned parts that are drawn cut open: one outline above their axis, and its mirror image below it. A size of the one
// is a size of both.
#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <numbers>
#include <tuple>
#include <vector>

#include "tests/sketch/plan_profile.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;
using Places = std::vector<QORMathPoint2D>;

// The outline above is the section itself. Both are given as if the axis lay level.
struct Section : Profile {
  explicit Section(const Places& wall, double degrees = 0)
      : Profile(Lay(wall, 1, degrees)),
        below(Lay(wall, -1, degrees), *this),
        axis(Add("DrwAxisLine")),
        degrees_(degrees) {
    const Places ends = Lay({{-10, 0}, {90, 0}}, 1, degrees);
    QORFields(axis).SetReals("Data", {ends[0].x, ends[0].y, ends[1].x, ends[1].y});
  }
  void ExpectAbove(const Places& wall) const { ExpectCorners(Lay(wall, 1, degrees_)); }
  void ExpectBelow(const Places& wall) const { below.ExpectCorners(Lay(wall, -1, degrees_)); }
  void ExpectWalls(const Places& wall) const {
    ExpectAbove(wall);
    ExpectBelow(wall);
  }

  const Profile below;
  const Element axis;

 private:
  static Places Lay(Places places, int side, double degrees) {
    for (QORMathPoint2D& place : places)
      place = QORMathPoint2D(place.x, side * place.y).Rotated({}, degrees * QORDegreeToRadian);
    return places;
  }

  const double degrees_;
};

// All but the diameters is given on the upper outline alone.
TEST(Sections, ChangeOnBothSidesByASizeOfOne) {
  const Places half = {{0, 20}, {30, 20}, {30, 22}, {34, 22}, {34, 20}, {80, 20}, {80, 28}, {78, 30}, {0, 30}};
  const struct {
    const char* name;
    int kind, edge, other;  // the same: it is a length
    double more;
    std::map<int, QORMathVector2D> moved;
  } cases[] = {{"wall", CstDistance, 4, 7, 1, {{6, {0, 1}}, {7, {0, 1}}, {8, {0, 1}}}},
               {"wall at its end", CstLength, 8, 8, 1, {{6, {0, 1}}, {7, {0, 1}}, {8, {0, 1}}}},
               {"depth of a groove", CstLength, 1, 1, 0.5, {{2, {0, 0.5}}, {3, {0, 0.5}}}},
               {"chamfer", CstLength, 6, 6, std::numbers::sqrt2, {{6, {0, -1}}, {7, {-1, 0}}}},
               {"length", CstDistance, 8, 5, 5, {{5, {5, 0}}, {6, {5, 0}}, {7, {5, 0}}}}};
  for (const auto& [name, kind, edge, other, more, moved] : cases) {
    SCOPED_TRACE(name);
    const Section tube(half);
    tube.Drive(CstDistance, tube.edges[0], tube.below.edges[0]);
    tube.Type(tube.Drive(kind, tube.edges[edge], other == edge ? Element() : tube.edges[other]), more);
    Places wanted = half;
    for (const auto& [corner, way] : moved) wanted[corner] = wanted[corner] + way;
    tube.ExpectWalls(wanted);
  }
}

// Both outlines hang together by the bore. The chamfer outside, which is square to the countersink, doesn't turn.
TEST(Sections, GetAnotherCountersinkOnBothSides) {
  const Places wall = {{0, 10}, {40, 10}, {45, 15}, {45, 23}, {43, 25}, {0, 25}};
  const Section bush(wall);
  bush.Drive(CstDistance, bush.edges[0], bush.below.edges[0]);
  bush.Type(bush.Drive(CstAngle, bush.edges[0], bush.edges[1]), 5);
  Places wanted = wall;
  for (const int corner : {0, 1, 2}) wanted[corner] = bush.At(bush.corners[corner]);
  bush.ExpectWalls(wanted);
}

// The wider one begins behind a cone, as a drill leaves it.
TEST(Sections, KeepTheirOtherBore) {
  const Section bush({{0, 10}, {20, 10}, {25, 16}, {50, 16}, {50, 25}, {0, 25}});
  bush.Drive(CstDistance, bush.edges[0], bush.below.edges[0])->SetValue(22);
  bush.ExpectWalls({{0, 11}, {20, 11}, {25, 16}, {50, 16}, {50, 25}, {0, 25}});
}

// The outside is given: the wall gets thicker inwards, and the tube stays on its axis.
TEST(Sections, KeepBothWallsOfATubeAlike) {
  enum { Bore, End, Outside };
  const struct {
    const char* name;
    QORICst_var (*drive)(const Section&);
    double typed;
  } sizes[] = {
      {"from outside", [](const Section& it) { return it.Drive(CstDistance, it.edges[Outside], it.edges[Bore]); }, 7},
      {"from inside", [](const Section& it) { return it.Drive(CstDistance, it.edges[Bore], it.edges[Outside]); }, 7},
      {"at its end", [](const Section& it) { return it.Drive(CstLength, it.edges[End]); }, 7},
      {"radius", [](const Section& it) { return it.Drive(CstDistance, it.axis, it.edges[Bore]); }, 8}};
  for (const auto& [name, drive, typed] : sizes) {
    SCOPED_TRACE(name);
    const Section bush({{0, 10}, {60, 10}, {60, 15}, {0, 15}});
    bush.Drive(CstDistance, bush.edges[Outside], bush.below.edges[Outside]);
    drive(bush)->SetValue(typed);
    bush.ExpectWalls({{0, 8}, {60, 8}, {60, 15}, {0, 15}});
  }
}

// A door parts the wall below the line. Both its pieces are measured from the one above.
TEST(Sections, KeepAllWallsOfATowerWithADoorAlike) {
  enum { Above, Before, Behind };
  const struct {
    const char* name;
    int first, second;  // walls: the inside of the one, and that of the other one or its own outside
  } sizes[] = {{"wall above", Above, Above}, {"wall beside the door", Before, Before}, {"bore", Above, Before}};
  for (const auto& [name, first, second] : sizes) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    plan.CentreLine({-5, 0}, {125, 0});
    std::vector<Element> insides, outsides;
    for (const auto& [start, end, side] : {std::tuple(0.0, 120.0, 1), {0, 15, -1}, {37, 120, -1}}) {
      const Element corners[] = {plan.Point({start, 16.0 * side}), plan.Point({end, 16.0 * side}),
                                 plan.Point({end, 20.0 * side}), plan.Point({start, 20.0 * side})};
      insides.push_back(plan.Join(corners[0], corners[1]));
      plan.Join(corners[1], corners[2]);
      outsides.push_back(plan.Join(corners[2], corners[3]));
      plan.Join(corners[3], corners[0]);
    }
    for (const int piece : {Before, Behind}) plan.Drive(CstDistance, outsides[piece], outsides[Above]);
    const bool isBore = first != second;
    plan.Drive(CstDistance, insides[first], isBore ? insides[second] : outsides[second])->SetValue(isBore ? 30 : 5);
    for (const int piece : {Above, Before, Behind}) {
      EXPECT_NEAR(std::abs(plan.At(insides[piece]).y), 15, Near) << piece;
      EXPECT_NEAR(std::abs(plan.At(outsides[piece]).y), 20, Near) << piece;
    }
  }
}

// The neck would have vanished, and goes along, though a bevel for its weld leaves little of its end.
TEST(Sections, TakeTheNeckOfTheirFlangeAlong) {
  constexpr int outside = 1;
  for (const double thickness : {4, 5}) {
    SCOPED_TRACE(thickness);
    const auto draw = [thickness](double radius) -> Places {
      const double inside = radius - thickness;
      return {{0, 185}, {0, radius}, {27, radius}, {30, radius - 3}, {30, inside}, {11, inside}, {11, 185}};
    };
    const Section flange(draw(215));
    flange.Drive(CstDistance, flange.edges[outside], flange.below.edges[outside])->SetValue(2 * 210);
    flange.ExpectWalls(draw(210));
  }
}

// From the bore to the outside beyond the axis, which is no pitch of two parts.
TEST(Sections, GetAnotherFlangeMeasuredFromTheirOtherHalf) {
  Places wall = {{0, 15}, {50, 15}, {50, 28}, {6, 28}, {6, 46}, {0, 46}};
  const Section bush(wall);
  bush.Drive(CstDistance, bush.edges[0], bush.below.edges[0]);
  const QORICst_var width = bush.Drive(CstDistance, bush.below.edges[0], bush.edges[4]);
  width->SetValue(bush.Get(width) + 10);
  bush.ExpectBelow(wall);
  for (const int corner : {4, 5}) wall[corner].y += 10;
  bush.ExpectAbove(wall);
}

// Both sides would lean, but for a size of the other half.
TEST(Sections, LeanOnOneSideWhereTheOtherIsHeld) {
  enum { Bore, Top, Outside, Bottom };
  const Places wall = {{0, 18}, {50, 18}, {50, 25}, {0, 25}};
  for (const bool isWidthGiven : {true, false}) {
    SCOPED_TRACE(isWidthGiven);
    const Section tube(wall);
    const std::vector<Element>&above = tube.edges, &below = tube.below.edges;
    if (isWidthGiven) {
      tube.Drive(CstDistance, below[Outside], above[Outside]);
    } else {
      tube.Drive(CstDistance, below[Top], above[Bottom]);
      tube.Drive(CstLength, below[Top]);
    }
    tube.Type(tube.Drive(CstAngle, above[Outside], above[Bottom]), -8);
    tube.ExpectBelow(wall);
  }
}

// Also where the tube lies askew: nothing but wishes keeps its right angles then.
TEST(Sections, GetAnotherLengthOnOneSideWhereTheOtherHasItsOwn) {
  enum { Bore, End, Outside };
  for (const double degrees : {90, 113}) {
    SCOPED_TRACE(degrees);
    const Section tube({{0, 11}, {38, 11}, {38, 17}, {0, 17}}, degrees);
    tube.Drive(CstDistance, tube.edges[Outside], tube.below.edges[Bore]);
    tube.Drive(CstLength, tube.below.edges[Bore]);
    tube.Type(tube.Drive(CstLength, tube.edges[Outside]), 4);
    EXPECT_NEAR(tube.GetSpan(tube.below.edges[Bore]).Norm(), 38, Near);
    EXPECT_NEAR(tube.GetSpan(tube.edges[Bore]).Norm(), 42, Near);
  }
}

TEST(Sections, GetAnotherFilletOnBothSides) {
  const PlanScene plan;
  plan.CentreLine({-5, 0}, {65, 0});
  std::vector<Element> corners, outsides, fillets;
  for (const int side : {1, -1}) {
    const std::size_t first = corners.size();
    for (const auto& [x, y] : {std::pair(0, 10), {60, 10}, {60, 15}, {14, 15}, {10, 19}, {10, 30}, {0, 30}})
      corners.push_back(plan.Point({1.0 * x, 1.0 * side * y}));
    const Element *const own = &corners[first], centre = plan.Point({14, 19.0 * side});
    for (const int i : {0, 1, 2, 4, 5, 6}) {
      const Element edge = plan.Join(own[i], own[(i + 1) % 7]);
      if (i == 2) outsides.push_back(edge);
    }
    fillets.push_back(side > 0 ? plan.Arc(own[4], own[3], centre) : plan.Arc(own[3], own[4], centre));
  }
  plan.Drive(CstDistance, outsides[0], outsides[1]);
  plan.Drive(CstRadius, fillets[0])->SetValue(6);
  for (const Element& fillet : fillets) EXPECT_NEAR(PlanScene::Read(fillet, 2), 6, Near);
}

// Half of a section. Its wall gets thinner with the bevel as it is, and only the upper side of its flange slopes.
TEST(WeldFlange, LeavesTheRestByAnotherEndOrAngle) {
  const std::vector<QORMathPoint2D> half = {{28, 0}, {28, 52}, {34, 52}, {35, 51}, {35, 9}, {55, 9}, {55, 0}};
  const Profile thinner(half), sloping(half);
  thinner.Type(thinner.Drive(CstLength, thinner.edges[1]), -0.5);
  thinner.ExpectMoved({2, 3, 4}, {-0.5, 0});
  sloping.Type(sloping.Drive(CstAngle, sloping.edges[3], sloping.edges[4]), -6);
  sloping.ExpectMoved({5}, -20 * std::tan(6 * QORDegreeToRadian));
}

}  // namespace
