// What a drawn centre line, or another line across a part, means for the sizes that are typed there.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <ranges>
#include <set>

#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/sketch/plan_profile.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// One side of a part from end to end, its mirror image in a drawn line, and the faces between them.
struct SymmetricPart : Profile {
  const QORMathLine2D axis;
  const Element line;
  SymmetricPart(const std::vector<QORMathPoint2D>& side, const QORMathPoint2D& start, const QORMathPoint2D& end)
      : Profile(AddOtherSide(side, {start, end - start})), axis(start, end - start), line(Line(start, end)) {}

  QORICst_var DriveWidth(int edge) const {  // from there to the other side, or the length of a face at its end
    const int opposite = (2 * std::ssize(edges) - 2 - edge) % std::ssize(edges);
    return opposite == edge ? Drive(CstLength, edges[edge]) : Drive(CstDistance, edges[edge], edges[opposite]);
  }
  void ExpectSide(const std::vector<QORMathPoint2D>& side) const { ExpectCorners(AddOtherSide(side, axis)); }
  void ExpectAlike() const {
    std::vector<QORMathPoint2D> side;
    for (std::size_t i = 0; i < corners.size() / 2; ++i) side.push_back(At(corners[i]));
    ExpectSide(side);
  }

 private:
  static std::vector<QORMathPoint2D> AddOtherSide(std::vector<QORMathPoint2D> places, const QORMathLine2D& axis) {
    for (const QORMathPoint2D& place : std::vector(places) | std::views::reverse)
      places.push_back(place + 2 * (axis.EvalPoint(axis.Project(place)) - place));
    return places;
  }
};

// Other lines leave its lower edge where it is. So does a centre line if a hole is measured from there.
TEST(PlateWithALine, GrowsAboutItWhereItIsItsCentreLine) {
  const struct {
    const char* name;
    QORMathPoint2D start, end;
    std::vector<QORMathPoint2D> holes;  // each measured from the one before it, the first from the lower edge
    double lower;
    bool isBetweenPosts = false;
  } cases[] = {{"centre line", {-5, 30}, {105, 30}, {}, -10},
               {"the plate has got longer", {-5, 30}, {90, 30}, {}, -10},
               {"the same at both ends", {10, 30}, {90, 30}, {}, -10},
               {"shelf between posts", {10, 30}, {90, 30}, {}, 0, true},
               {"hole on the line", {-5, 30}, {105, 30}, {{20, 30}}, 0},
               {"hole beside the line", {-5, 30}, {105, 30}, {{20, 10}}, 0},
               {"holes on both sides", {-5, 30}, {105, 30}, {{20, 10}, {20, 50}}, 0},
               {"shelf", {0, 30}, {100, 30}, {}, 0},
               {"pipe", {-80, 30}, {10, 30}, {}, 0},
               {"not in the middle", {-5, 28}, {105, 28}, {}, 0},
               {"across", {50, -5}, {50, 65}, {}, 0}};
  for (const auto& [name, start, end, holes, lower, isBetweenPosts] : cases) {
    SCOPED_TRACE(name);
    const Profile plate({{0, 0}, {100, 0}, {100, 60}, {0, 60}});
    plate.Line(start, end);
    if (isBetweenPosts)
      for (const double x : {start.x, end.x}) plate.Line({x, 0}, {x, 60});
    Element last = plate.edges[0];
    for (const QORMathPoint2D& hole : holes) {
      const Element next = plate.Hole(plate.Point(hole), 5);
      plate.Drive(CstDistance, last, next);
      last = next;
    }
    const QORICst_var height = plate.Drive(CstDistance, plate.edges[0], plate.edges[2]);
    QORDocument* const document = QORILinkableObject_var(plate.GetContainer())->GetDocument();
    document->Close();
    document->Load();
    height->SetValue(80);
    EXPECT_NEAR(plate.At(plate.corners[0]).y, lower, Near);
    EXPECT_NEAR(plate.At(plate.corners[2]).y, lower + 80, Near);
  }
}

TEST(PlateWithALine, GrowsAboutItWithAHoleBesideEachEdge) {
  const Profile plate({{0, 0}, {100, 0}, {100, 60}, {0, 60}});
  plate.Line({-5, 30}, {105, 30});
  const Element lower = plate.Hole(plate.Point({20, 10}), 5), upper = plate.Hole(plate.Point({20, 50}), 5);
  plate.Drive(CstDistance, plate.edges[0], lower);
  plate.Drive(CstDistance, plate.edges[2], upper);
  plate.Type(plate.Drive(CstDistance, plate.edges[0], plate.edges[2]), 20);
  EXPECT_NEAR(plate.At(plate.corners[0]).y, -10, Near);
  EXPECT_NEAR(plate.At(lower).y, 0, Near);
  EXPECT_NEAR(plate.At(upper).y, 60, Near);
}

// The hole lies on the line, and a longer side doesn't take it aside.
TEST(PlateWithALine, StaysAlikeWhenASlopeWithAHoleBesideItGetsLonger) {
  const SymmetricPart plate({{0, 75}, {40, 45}}, {-10, 0}, {50, 0});
  plate.Drive(CstDistance, plate.edges[0], plate.Hole(plate.Point({15, 0}), 4));
  plate.Type(plate.Drive(CstLength, plate.edges[0]), 5);
  plate.ExpectAlike();
}

// Across a guide bar, from one hole to the slot, to the other hole and on to an edge: that is measured on one side.
TEST(PlateWithALine, KeepsItsWidthAtTheEndOfAChain) {
  const Profile bar({{0, -30}, {400, -30}, {400, 30}, {0, 30}});
  bar.CentreLine({-20, 0}, {420, 0});
  const Element corners[] = {bar.Point({15, -5}), bar.Point({75, -5}), bar.Point({75, 5}), bar.Point({15, 5})};
  Element slot[4];
  for (int i = 0; i < 4; ++i) slot[i] = bar.Join(corners[i], corners[(i + 1) % 4]);
  const Element lower = bar.Hole(bar.Point({95, -15}), 4), upper = bar.Hole(bar.Point({95, 15}), 4);
  bar.Drive(CstDistance, lower, slot[0]);
  bar.Drive(CstDistance, slot[2], upper);
  bar.Drive(CstDistance, upper, bar.edges[2]);
  bar.Type(bar.Drive(CstDistance, slot[0], slot[2]), 1);
  EXPECT_NEAR(bar.At(bar.corners[2]).y - bar.At(bar.corners[1]).y, 60, Near);
}

// A size from one edge alone keeps the hole there. A plain line is no axis of theirs.
TEST(PlateWithALine, PartsItsHolesOnBothSidesOfItsCentreLine) {
  const struct {
    const char *name, *line;
    std::vector<int> measuredFrom;  // edges, each to the hole beside it
    double left, right;
  } cases[] = {{"free", "DrwCenterLine", {}, 15, 85},
               {"free, on an axis", "DrwAxisLine", {}, 15, 85},
               {"free, beside a plain line", "2DLine", {}, 20, 90},
               {"from the left edge", "DrwCenterLine", {3}, 20, 90},
               {"from both edges", "DrwCenterLine", {1, 3}, 15, 85}};
  for (const auto& [name, line, measuredFrom, left, right] : cases) {
    SCOPED_TRACE(name);
    const Profile plate({{0, 0}, {100, 0}, {100, 60}, {0, 60}});
    const Element axis = plate.Add(line);
    QORFields(axis).SetReals("Data", {50, -5, 50, 65});
    const Element holes[] = {plate.Hole(plate.Point({20, 30}), 5), plate.Hole(plate.Point({80, 30}), 5)};
    for (const int edge : measuredFrom) plate.Drive(CstDistance, plate.edges[edge], holes[edge == 1]);
    plate.Type(plate.Drive(CstDistance, holes[0], holes[1]), 10);
    EXPECT_NEAR(plate.At(holes[0]).x, left, Near);
    EXPECT_NEAR(plate.At(holes[1]).x, right, Near);
  }
}

// Measured from a side of the one to the same side of the other, as the latches of a case. They keep their width,
// whether or not that is given. Where one of them is fixed, the other one moves, as it does beside a plain line.
TEST(TwoPartsWithALine, PartOnBothSidesOfItAtAnotherPitch) {
  constexpr int Right = 1, Left = 3;
  const struct {
    const char* line;
    bool isFixed;
    double first, second;  // how far they move
  } cases[] = {{"DrwCenterLine", false, -10, 10}, {"DrwCenterLine", true, 0, 20}, {"2DLine", false, 0, 20}};
  for (const auto& [name, isFixed, firstStep, secondStep] : cases)
    for (const int side : {Left, Right})
      for (const int givenWidths : {0, 1, 2}) {
        SCOPED_TRACE(testing::Message() << name << (isFixed ? ", fixed" : "") << ", side " << side << ", "
                                        << givenWidths << " widths");
        const Profile first({{-100, 0}, {-60, 0}, {-60, 30}, {-100, 30}}),
            second({{60, 0}, {100, 0}, {100, 30}, {60, 30}}, first);
        const Element line = first.Add(name);
        QORFields(line).SetReals("Data", {0, -40, 0, 70});
        if (isFixed) PlanScene::Fix(first.edges[side]);
        if (givenWidths > 0) first.Drive(CstDistance, first.edges[Left], first.edges[Right]);
        if (givenWidths > 1) first.Drive(CstDistance, second.edges[Left], second.edges[Right]);
        first.Type(first.Drive(CstDistance, first.edges[side], second.edges[side]), 20);
        first.ExpectMoved({0, 1, 2, 3}, {firstStep, 0});
        second.ExpectMoved({0, 1, 2, 3}, {secondStep, 0});
      }
}

// Whichever of them was drawn first.
TEST(PlateWithALine, GrowsAboutBothOfItsCentreLines) {
  const Profile plate({{0, 0}, {100, 0}, {100, 60}, {0, 60}});
  plate.Line({-5, 30}, {105, 30});
  plate.Line({50, -5}, {50, 65});
  plate.Type(plate.Drive(CstDistance, plate.edges[0], plate.edges[2]), 20);
  plate.Type(plate.Drive(CstDistance, plate.edges[1], plate.edges[3]), 10);
  EXPECT_NEAR(plate.At(plate.corners[0]).DistanceTo({-5, -10}), 0, Near);
  EXPECT_NEAR(plate.At(plate.corners[2]).DistanceTo({105, 70}), 0, Near);
}

// It is hardly longer than the arrows of the axes.
TEST(TinyPlate, TakesTheAxisOfItsViewForNoCentreLine) {
  const Profile plate({{-0.2, -0.5}, {1.3, -0.5}, {1.3, 0.5}, {-0.2, 0.5}});
  plate.Type(plate.Drive(CstDistance, plate.edges[0], plate.edges[2]), 1);
  plate.ExpectMoved({2, 3}, 1);
}

// A groove about its middle gets wider to both ends, above and below its axis.
TEST(ShaftWithALine, KeepsItsGrooveAlikeAboutTheLineAcrossIt) {
  const SymmetricPart shaft({{0, 20}, {40, 20}, {40, 12}, {60, 12}, {60, 20}, {100, 20}}, {-5, 0}, {105, 0});
  shaft.Line({50, -25}, {50, 25});
  shaft.Type(shaft.Drive(CstLength, shaft.edges[2]), 10);
  shaft.ExpectSide({{0, 20}, {35, 20}, {35, 12}, {65, 12}, {65, 20}, {100, 20}});
}

// The one in the end that moves goes along.
TEST(ShaftWithALine, KeepsItsBoresAsDeepWhenItGetsLonger) {
  const std::vector<QORMathPoint2D> places = {{0, 20},    {100, 20}, {100, 8}, {70, 8},  {70, -8}, {100, -8},
                                              {100, -20}, {0, -20},  {0, -8},  {30, -8}, {30, 8},  {0, 8}};
  for (const bool isByEdge : {false, true}) {
    SCOPED_TRACE(isByEdge);
    const Profile shaft(places);
    shaft.Line({-10, 0}, {110, 0});
    const std::vector<Element>& edges = shaft.edges;
    shaft.Type(isByEdge ? shaft.Drive(CstLength, edges[0]) : shaft.Drive(CstDistance, edges[11], edges[1]), 10);
    const auto getLength = [&](int from, int to) {
      return shaft.At(shaft.corners[to]).x - shaft.At(shaft.corners[from]).x;
    };
    EXPECT_NEAR(getLength(0, 1), 110, Near);
    EXPECT_NEAR(getLength(3, 2), 30, Near);
    EXPECT_NEAR(getLength(8, 9), 30, Near);
  }
}

// Only the cone beside what gets wider has another slope then. A chamfer goes along with its step, and so do the floor
// and the other land of a groove.
TEST(ShaftWithALine, KeepsItsOtherDiametersBehindACone) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> half;
    int typed;  // a step, or the face at an end
    std::set<int> wider;
  } cases[] = {
      {"shaft with a chamfer", {{0, 10}, {97, 10}, {100, 7}}, 0, {0, 1, 2}},
      {"the same by the face at its start", {{0, 10}, {97, 10}, {100, 7}}, 5, {0, 1, 2}},
      {"larger seat", {{0, 10}, {30, 10}, {50, 20}, {80, 20}}, 2, {2, 3}},
      {"smaller seat with chamfers", {{0, 8}, {2, 10}, {30, 10}, {50, 20}, {78, 20}, {80, 18}}, 1, {0, 1, 2}},
      {"middle between equal seats", {{0, 10}, {30, 10}, {40, 20}, {60, 20}, {70, 10}, {99, 10}}, 2, {2, 3}},
      {"head of a screw", {{0, 10}, {1, 10}, {6, 5}, {40, 5}, {41, 4}}, 0, {0, 1}},
      {"its shank", {{0, 10}, {1, 10}, {6, 5}, {40, 5}, {41, 4}}, 2, {2, 3, 4}},
      {"mouth of a horn", {{0, 11}, {30, 11}, {140, 45}}, 2, {2}},
      {"its throat", {{0, 11}, {30, 11}, {140, 45}}, 0, {0, 1}},
      {"shank with a sharp head", {{0, 4}, {1, 5}, {36, 5}, {41, 10}}, 1, {0, 1, 2}},
      {"sharp head", {{0, 4}, {1, 5}, {36, 5}, {41, 10}}, 3, {3}},
      {"seat with a relief groove", {{0, 10}, {28, 10}, {29, 9}, {30, 9}, {30, 40}, {60, 40}}, 0, {0, 1, 2, 3}},
      {"step with a chamfer", {{0, 10}, {30, 10}, {30, 18}, {32, 20}, {60, 20}}, 3, {2, 3, 4}},
      {"belly of a spindle", {{0, 8}, {20, 8}, {20, 10}, {200, 16}, {220, 16}, {400, 10}, {400, 8}}, 3, {3, 4}},
      {"foot of a leg", {{0, 22}, {150, 22}, {150, 20}, {440, 11}, {440, 14}, {480, 12}}, 5, {5}},
      {"pulley", {{0, 50}, {5, 50}, {8, 40}, {16, 40}, {19, 50}, {24, 50}}, 0, {0, 1, 2, 3, 4, 5}}};
  for (const auto& [name, half, typed, wider] : cases) {
    SCOPED_TRACE(name);
    const SymmetricPart shaft(half, {-5, 0}, {half.back().x + 5, 0});
    shaft.Type(shaft.DriveWidth(typed), 4);
    std::vector<QORMathPoint2D> wanted = half;
    for (const int corner : wider) wanted[corner].y += 2;
    shaft.ExpectSide(wanted);
  }
}

// It can't go along with its step, as the face behind it is given.
TEST(ShaftWithALine, GetsALargerChamferAndNoSteeperOne) {
  const SymmetricPart shaft({{0, 20}, {40, 20}, {40, 10}, {97, 10}, {100, 7}}, {-5, 0}, {105, 0});
  shaft.DriveWidth(4);
  shaft.Type(shaft.Drive(CstDistance, shaft.edges[0], shaft.edges[2]), -1);
  shaft.ExpectSide({{0, 20}, {40, 20}, {40, 11}, {96, 11}, {100, 7}});
}

// Nor does a shoulder move where the cone has a given angle: it ends elsewhere on the step that gets wider, or on the
// other one if that step has a length.
TEST(ShaftWithALine, KeepsItsLengthsBesideAConeWithAGivenAngle) {
  const std::vector<QORMathPoint2D> half = {{0, 20}, {34, 20}, {40, 14}, {49, 14}, {51, 12}};
  enum Given { Nothing, OtherLength, OwnLength };
  for (const int typed : {0, 2})
    for (const Given given : {Nothing, OtherLength, OwnLength}) {
      SCOPED_TRACE(testing::Message() << "step " << typed << ", given " << given);
      const SymmetricPart shaft(half, {-5, 0}, {56, 0});
      shaft.Drive(CstAngle, shaft.edges[0], shaft.edges[1]);
      const int own = typed == 0 ? 1 : 2, other = 3 - own;  // corners of the cone
      if (given == OtherLength) shaft.Drive(CstDistance, shaft.corners[other], shaft.edges[4]);
      if (given == OwnLength) shaft.Drive(CstLength, shaft.edges[typed]);
      shaft.Type(shaft.DriveWidth(typed), 2);
      std::vector<QORMathPoint2D> wanted = half;
      for (const int corner : typed == 0 ? std::vector{0, 1} : std::vector{2, 3, 4}) wanted[corner].y += 1;
      if (given == OwnLength)
        wanted[other].x += 1;
      else
        wanted[own].x -= 1;
      shaft.ExpectSide(wanted);
    }
}

// Turned by hand, the second edge of its half is hollow or round. Both its ends stay where they are along the shaft.
TEST(ShaftWithALine, KeepsItsOtherDiametersBehindACove) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> half;
    int typed;  // a step
    std::set<int> wider;
  } cases[] = {{"larger seat", {{0, 20}, {30, 20}, {50, 15}, {80, 15}}, 0, {0, 1}},
               {"smaller seat", {{0, 20}, {30, 20}, {50, 15}, {80, 15}}, 2, {2, 3}},
               {"both sides of a cove", {{0, 20}, {30, 20}, {50, 20}, {80, 20}}, 0, {0, 1, 2, 3}},
               {"beside a shoulder", {{0, 18}, {0, 16}, {16, 16}, {20, 16}, {20, 20}, {60, 20}}, 2, {1, 2, 3}},
               {"below a taper", {{0, 20}, {230, 11}, {246, 11}, {250, 11}, {250, 14}, {260, 14}}, 2, {1, 2, 3}}};
  constexpr int cove = 1;
  for (const bool isBead : {false, true})
    for (const auto& [name, half, typed, wider] : cases) {
      SCOPED_TRACE(testing::Message() << name << (isBead ? ", bead" : ", cove"));
      const PlanScene plan;
      const int count = static_cast<int>(half.size());
      std::vector<Element> corners[2], lands;
      for (const int side : {1, -1}) {
        std::vector<Element>& points = corners[side < 0];
        for (const QORMathPoint2D& place : half) points.push_back(plan.Point({place.x, side * place.y}));
        for (int i = 0; i + 1 < count; ++i) {
          if (i != cove) {
            const Element line = plan.Join(points[i], points[i + 1]);
            if (i == typed) lands.push_back(line);
            continue;
          }
          const QORMathVector2D span = plan.At(points[i + 1]) - plan.At(points[i]);
          const int outwards = isBead ? -side : side;
          const QORMathPoint2D centre = plan.At(points[i]) + 0.5 * (span + outwards * Turned(span));
          if (outwards > 0)
            plan.Arc(points[i], points[i + 1], centre);
          else
            plan.Arc(points[i + 1], points[i], centre);
        }
      }
      for (const int end : {0, count - 1}) plan.Join(corners[0][end], corners[1][end]);
      plan.Line({-5, 0}, {half.back().x + 5, 0});
      const QORICst_var width = plan.Drive(CstDistance, lands[0], lands[1]);
      width->SetValue(plan.Get(width) + 2);
      for (const int side : {1, -1})
        for (int i = 0; i < count; ++i) {
          const QORMathPoint2D wanted(half[i].x, side * (half[i].y + (wider.contains(i) ? 1 : 0)));
          EXPECT_LT(plan.At(corners[side < 0][i]).DistanceTo(wanted), Near) << i;
        }
    }
}

TEST(ShaftWithALine, KeepsTheDiameterAtTheEndOfALongerCone) {
  const PlanScene plan;
  std::vector<Element> corners, lines;
  for (const QORMathPoint2D& place :
       {QORMathPoint2D(0, 11), {40, 11}, {40, 14}, {80, 12}, {80, -12}, {40, -14}, {40, -11}, {0, -11}})
    corners.push_back(plan.Point(place));
  for (int i = 0; i < 8; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 8]));
  plan.Line({-5, 0}, {85, 0});
  plan.Drive(CstDistance, lines[1], lines[3])->SetValue(42);
  EXPECT_LT(plan.At(corners[2]).DistanceTo({40, 14}), Near);
  EXPECT_LT(plan.At(corners[3]).DistanceTo({82, 12}), Near);
}

// Between a chamfer and a groove whose flank is as steep.
TEST(ShaftWithALine, KeepsItsDiametersWhenASeatGetsLonger) {
  const QORMathPoint2D half[] = {{0, 9}, {1, 10}, {30, 10}, {31, 9}, {34, 9}, {34, 20}, {60, 20}};
  constexpr int Count = std::size(half);
  const PlanScene plan;
  std::vector<Element> corners, lines;
  for (const QORMathPoint2D& place : half) corners.push_back(plan.Point(place));
  for (int i = Count - 1; i >= 0; --i) corners.push_back(plan.Point({half[i].x, -half[i].y}));
  for (int i = 0; i < 2 * Count; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % (2 * Count)]));
  plan.Line({-5, 0}, {65, 0});
  plan.Drive(CstLength, lines[1])->SetValue(32);
  EXPECT_NEAR(plan.At(corners[2]).x - plan.At(corners[1]).x, 32, Near);
  for (int i = 0; i < Count; ++i) {
    EXPECT_NEAR(plan.At(corners[i]).y, half[i].y, Near) << i;
    EXPECT_NEAR(plan.At(corners[2 * Count - 1 - i]).y, -half[i].y, Near) << i;
  }
}

// Its floor has round corners.
TEST(ShaftWithALine, KeepsTheGrooveOfItsPulley) {
  const QORMathPoint2D half[] = {{0, 50}, {12, 50}, {19.2, 40.4}, {20, 40}, {22, 40}, {22.8, 40.4}, {30, 50}, {42, 50}};
  constexpr int Count = std::size(half);
  const PlanScene plan;
  std::vector<Element> corners[2], lands;
  for (const int side : {1, -1}) {
    std::vector<Element>& points = corners[side < 0];
    for (const QORMathPoint2D& place : half) points.push_back(plan.Point({place.x, side * place.y}));
    const auto round = [&](int first, int second, double x) {
      const QORMathPoint2D centre(x, side * 41);
      side > 0 ? plan.Arc(points[first], points[second], centre) : plan.Arc(points[second], points[first], centre);
    };
    round(2, 3, 20);
    round(4, 5, 22);
    lands.push_back(plan.Join(points[0], points[1]));
    for (const int i : {1, 3, 5, 6}) plan.Join(points[i], points[i + 1]);
  }
  for (const int end : {0, Count - 1}) plan.Join(corners[0][end], corners[1][end]);
  plan.Line({-5, 0}, {47, 0});
  plan.Drive(CstDistance, lands[0], lands[1])->SetValue(106);
  for (int i = 0; i < Count; ++i) {
    EXPECT_LT(plan.At(corners[0][i]).DistanceTo({half[i].x, half[i].y + 3}), Near) << i;
    EXPECT_LT(plan.At(corners[1][i]).DistanceTo({half[i].x, -half[i].y - 3}), Near) << i;
  }
}

// From the seat beside it, from the centre line, or from side to side. Its ends slide, far where it is slender.
TEST(ShaftWithALine, TurnsBothSidesOfItsCone) {
  for (const double radius : {20, 12})
    for (const int start : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << radius << ", " << start);
      const SymmetricPart shaft({{0, 10}, {30, 10}, {50, radius}, {80, radius}}, {-5, 0}, {85, 0});
      const Element starts[] = {shaft.edges[0], shaft.line, shaft.edges[5]};
      shaft.Type(shaft.Drive(CstAngle, starts[start], shaft.edges[1]), 4);
      const double first = shaft.At(shaft.corners[1]).x, second = shaft.At(shaft.corners[2]).x;
      shaft.ExpectSide({{0, 10}, {first, 10}, {second, radius}, {80, radius}});
    }
}

// Both its sides were upright, and turn at the end that the angle is measured from, whichever was picked first. So they
// do on a copy that was turned, whose corners lie a trace beside their places.
TEST(PartWithALine, BecomesAConeByTheAngleOfOneSide) {
  enum { Bottom, Right, Top, Left };
  const double gone = 3000 * std::tan(2 * QORDegreeToRadian);
  for (const double quarters : {0, 1, 2, 3})
    for (const int end : {Bottom, Top})
      for (const int side : {Right, Left})
        for (const bool isSideFirst : {false, true}) {
          SCOPED_TRACE(testing::Message() << "end " << end << ", side " << side << (isSideFirst ? " first" : "")
                                          << ", turned by " << quarters);
          const auto at = [quarters](double x, double y) {
            return QORMathPoint2D(x, y).Rotated({}, quarters * QORPI / 2);
          };
          const Profile tube({at(-1000, 0), at(1000, 0), at(1000, 3000), at(-1000, 3000)});
          tube.Line(at(0, -100), at(0, 3100));
          const Element &face = tube.edges[end], &turned = tube.edges[side];
          tube.Type(isSideFirst ? tube.Drive(CstAngle, turned, face) : tube.Drive(CstAngle, face, turned), 2);
          const int left = end == Bottom ? 3 : 0, right = end == Bottom ? 2 : 1;  // corners that may move
          const double level = end == Bottom ? 3000 : 0, reach = tube.At(tube.corners[left]).DistanceTo(at(0, level));
          EXPECT_NEAR(std::abs(reach - 1000), gone, Near);
          EXPECT_LT(tube.At(tube.corners[left]).DistanceTo(at(-reach, level)), Near);
          EXPECT_LT(tube.At(tube.corners[right]).DistanceTo(at(reach, level)), Near);
        }
}

// Round on its right. Its sides had leaned by 24 mm for that, as nothing but wishes keeps its right angles.
TEST(PlateWithALine, StaysWhereItLiesAskewWhenAChamferGetsAnotherAngle) {
  const auto at = [](double x, double y) { return QORMathPoint2D(x, y).Rotated({}, 23 * QORDegreeToRadian); };
  const PlanScene plan;
  const std::vector<QORMathPoint2D> drawn = {at(10, 0),   at(54, 0),   at(64, 10), at(64, 97),
                                             at(54, 107), at(10, 107), at(0, 97),  at(0, 10)};
  std::vector<Element> corners, edges;
  for (const QORMathPoint2D& place : drawn) corners.push_back(plan.Point(place));
  for (int i = 0; i < 8; ++i) {
    const Element &start = corners[i], &end = corners[(i + 1) % 8];
    const bool isRound = i == 1 || i == 3;
    edges.push_back(isRound ? plan.Arc(start, end, i == 1 ? at(54, 10) : at(54, 97)) : plan.Join(start, end));
  }
  plan.CentreLine(at(32, -10), at(32, 117));
  plan.Drive(CstLength, edges[6]);
  plan.Drive(CstDistance, edges[0], edges[4]);
  const QORICst_var angle = plan.Drive(CstAngle, edges[4], edges[5]);
  angle->SetValue(PlanScene::Get(angle) + 8);
  for (const int i : {0, 1, 2, 3, 6, 7}) EXPECT_LT(plan.At(corners[i]).DistanceTo(drawn[i]), Near) << i;
}

TEST(PartWithALine, TakesItsChamfersAlongWhenItBecomesACone) {
  for (const double turn : {0, 23})
    for (const double degrees : {8, -8}) {
      SCOPED_TRACE(testing::Message() << degrees << ", turned by " << turn);
      const auto draw = [turn](double slope) {
        const double in = 49 * std::tan(slope * QORDegreeToRadian);
        std::vector<QORMathPoint2D> places = {{36, 0},       {36 - in, 49}, {33 - in, 52},
                                              {in - 33, 52}, {in - 36, 49}, {-36, 0}};
        for (QORMathPoint2D& place : places) place = place.Rotated({}, turn * QORDegreeToRadian);
        return places;
      };
      const Profile block(draw(0));
      block.CentreLine(QORMathPoint2D(0, -10).Rotated({}, turn * QORDegreeToRadian),
                       QORMathPoint2D(0, 62).Rotated({}, turn * QORDegreeToRadian));
      block.Type(block.Drive(CstAngle, block.edges[5], block.edges[0]), degrees);
      block.ExpectCorners(draw(degrees));
    }
}

// A lid in section is thinner than its centre line is long. By its whole width, or from that line.
TEST(PlateWithALine, GrowsAboutItWhereItIsThin) {
  for (const bool isHalf : {false, true}) {
    SCOPED_TRACE(isHalf);
    const Profile lid({{-100, 0}, {100, 0}, {100, 2}, {-100, 2}});
    const Element axis = lid.Line({0, -5}, {0, 7});
    lid.Type(lid.Drive(CstDistance, isHalf ? axis : lid.edges[3], lid.edges[1]), isHalf ? 10 : 20);
    EXPECT_NEAR(lid.At(lid.corners[0]).x, -110, Near);
    EXPECT_NEAR(lid.At(lid.corners[1]).x, 110, Near);
    EXPECT_NEAR(lid.At(axis).x, 0, Near);
  }
}

// All its boards get as wide as the one that is typed.
TEST(FrameWithALine, KeepsItsMitres) {
  const Profile frame({{0, 0}, {253, 0}, {253, 216}, {0, 216}});
  frame.CentreLine({126.5, -30}, {126.5, 246});
  const QORMathPoint2D places[] = {{51, 51}, {202, 51}, {202, 165}, {51, 165}};
  std::vector<Element> inside;
  for (const QORMathPoint2D& place : places) inside.push_back(frame.Point(place));
  for (int i = 0; i < 4; ++i) frame.Join(frame.corners[i], inside[i]);
  const Element opening = frame.Join(inside[1], inside[2]);
  for (const int i : {0, 2, 3}) frame.Join(inside[i], inside[(i + 1) % 4]);
  frame.Type(frame.Drive(CstDistance, frame.edges[1], opening), 3);
  for (int i = 0; i < 4; ++i) {
    const QORMathVector2D mitre = frame.At(inside[i]) - frame.At(frame.corners[i]);
    EXPECT_NEAR(std::abs(mitre.x), std::abs(mitre.y), Near) << i;
  }
}

// Given on one side of the line, as the wall of a pot in section is: the other wall gets as thick.
TEST(PartWithALine, StaysAlikeOnBothSidesWhenAWallGetsThicker) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> half;  // on the right of the line
    std::set<int> moved;               // its corners that go along with the second edge
    int first, second;                 // edges
    double shift;
  } cases[] = {{"wall of a pot, outwards", {{100, 0}, {100, 60}, {98, 60}, {98, 5}}, {0, 1}, 2, 0, 1},
               {"wall of a pot, inwards", {{100, 0}, {100, 60}, {98, 60}, {98, 5}}, {2, 3}, 0, 2, -1},
               {"groove", {{15, 0}, {15, 40}, {12, 40}, {12, 44}, {15, 44}, {15, 80}}, {2, 3}, 0, 2, -1},
               {"flange", {{50, 0}, {50, 10}, {4, 10}, {4, 80}}, {0, 1}, 2, 0, 1}};
  for (const auto& [name, half, moved, first, second, shift] : cases) {
    SCOPED_TRACE(name);
    const SymmetricPart part(half, {0, -5}, {0, 85});
    part.Type(part.Drive(CstDistance, part.edges[first], part.edges[second]), 1);
    std::vector<QORMathPoint2D> wanted = half;
    for (const int corner : moved) wanted[corner].x += shift;
    part.ExpectSide(wanted);
  }
}

// Like the template of a spindle. Whichever end of a radius is picked first.
TEST(HalfOfAPart, StaysOnItsCentreLine) {
  constexpr int seat = 1, face = 4, onLine = 5;
  for (const int typed : {seat, face, onLine}) {
    SCOPED_TRACE(typed);
    const Profile half({{0, 0}, {0, 10}, {30, 10}, {30, 15}, {80, 15}, {80, 0}});
    const Element line = half.Line({-10, 0}, {90, 0});
    half.Type(typed == face   ? half.Drive(CstLength, half.edges[face])
              : typed == seat ? half.Drive(CstDistance, half.edges[seat], half.edges[onLine])
                              : half.Drive(CstDistance, half.edges[seat], line),
              2);
    half.ExpectMoved(typed == face ? std::set<int>{3, 4} : std::set<int>{1, 2}, 2);
    EXPECT_NEAR(half.At(line).y, 0, Profile::Near);
  }
}

// Like a hub, a bush or a clutch: each diameter and radius is that of one step.
TEST(HalfOfAPart, KeepsItsOtherDiametersWhereItIsHollow) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> half;
    int typed;  // an edge
    std::set<int> moved;
  } cases[] = {{"flange of a hub", {{0, 12}, {0, 50}, {14, 50}, {14, 30}, {60, 30}, {60, 12}}, 1, {1, 2}},
               {"bore of a hub", {{0, 12}, {0, 50}, {14, 50}, {14, 30}, {60, 30}, {60, 12}}, 5, {5, 0}},
               {"bore with chamfers", {{0, 13}, {0, 30}, {60, 30}, {60, 13}, {59, 12}, {1, 12}}, 4, {3, 4, 5, 0}},
               {"bush", {{0, 10}, {0, 13}, {30, 13}, {30, 10}}, 1, {1, 2}}};
  for (const auto& [name, half, typed, moved] : cases)
    for (const QORDrwDimType kind : {DrwDimRadiusCylinder, DrwDimDiameterCylinder}) {
      SCOPED_TRACE(testing::Message() << name << (kind == DrwDimDiameterCylinder ? ", diameter" : ", radius"));
      const Profile part(half);
      const Element line = part.Line({-5, 0}, {65, 0});
      QORDimensionDefinition record(kind);
      record.SetHalfDimMode(1);
      record.SetDimElement(0, line, {30, 0}, AnnPickElement);
      record.SetDimElement(1, part.edges[typed], half[typed], AnnPickElement);
      QORIDrwDimDimension_var size;
      ASSERT_EQ(QORDrwDimFactory(part.view).CreateDimension(&record, size.Receive()), S_OK);
      QORICst_var(size)->SetMode(QORCstVal_Mode_Constrained);
      const double wanted = half[typed].y + 1;
      QORAnnDrivingDimServices::SetDrivingValue(size, kind == DrwDimDiameterCylinder ? 2 * wanted : wanted);
      part.ExpectMoved(moved, 1);
      EXPECT_NEAR(part.At(line).y, 0, Near);
    }
}

// As anywhere else.
TEST(PlateBetweenLines, KeepsTheEdgeThatIsPickedFirst) {
  for (const int first : {0, 2}) {
    SCOPED_TRACE(first);
    const Profile plate({{0, 0}, {100, 0}, {100, 40}, {0, 40}});
    for (const double y : {0, 40}) plate.Line({-20, y}, {120, y});
    plate.Type(plate.Drive(CstDistance, plate.edges[first], plate.edges[2 - first]), 5);
    plate.ExpectMoved(first == 0 ? std::set<int>{2, 3} : std::set<int>{0, 1}, first == 0 ? 5 : -5);
  }
}

TEST(PlateWithALine, StaysWhenAHoleLeavesTheLine) {
  const Profile plate({{0, 0}, {100, 0}, {100, 60}, {0, 60}});
  const Element hole = plate.Hole(plate.Point({20, 30}), 5);
  plate.Line({-5, 30}, {105, 30});
  plate.Type(plate.Drive(CstDistance, plate.edges[0], hole), 2);
  plate.ExpectMoved({}, 0);
  EXPECT_NEAR(plate.At(hole).y, 32, Profile::Near);
}

// Drawn as one outline within the other. Its wall is given on one side of the line.
TEST(TubeWithALine, StaysAboutItWhenItsWallGetsThicker) {
  for (const int wall : {0, 2}) {
    SCOPED_TRACE(wall);
    const PlanScene plan;
    std::vector<Element> corners[2], edges[2];
    for (const int isBore : {0, 1}) {
      const double radius = isBore ? 10 : 15;
      for (const QORMathPoint2D& place : {QORMathPoint2D(0, -radius), {100, -radius}, {100, radius}, {0, radius}})
        corners[isBore].push_back(plan.Point(place));
      for (int i = 0; i < 4; ++i) edges[isBore].push_back(plan.Join(corners[isBore][i], corners[isBore][(i + 1) % 4]));
    }
    plan.Line({-5, 0}, {105, 0});
    const auto expect = [&](double outside, double inside) {
      for (int i = 0; i < 4; ++i) {
        const int side = i < 2 ? -1 : 1;
        EXPECT_NEAR(plan.At(corners[0][i]).y, side * outside, Near) << i;
        EXPECT_NEAR(plan.At(corners[1][i]).y, side * inside, Near) << i;
      }
    };
    plan.Drive(CstDistance, edges[0][wall], edges[1][wall])->SetValue(6);
    expect(15, 9);
    plan.Drive(CstDistance, edges[0][0], edges[0][2])->SetValue(34);
    expect(17, 11);
  }
}

// By the length of a slanting wall, or its angle against the floor or the line: on one side or the other.
TEST(PartWithALine, StaysAlikeWhenAWallOfAConeChanges) {
  constexpr int floor = 7;
  for (const int wall : {0, 2, 4, 6})
    for (int base = 0; base < 3; ++base) {
      SCOPED_TRACE(testing::Message() << "edge " << wall << " against " << base);
      const SymmetricPart pan({{75, 0}, {102, 45}, {100, 45}, {73, 3}}, {0, -5}, {0, 50});
      const Element bases[] = {nullptr, pan.edges[floor], pan.line}, &typed = pan.edges[wall];
      pan.Type(base == 0 ? pan.Drive(CstLength, typed) : pan.Drive(CstAngle, bases[base], typed), 4);
      pan.ExpectAlike();
      EXPECT_NEAR(pan.GetSpan(pan.line).x, 0, Near);
    }
}

// Like the handle of a fork: splines lead from there to what lies on both sides of the same line.
TEST(PartWithALine, GrowsAboutItBetweenSplines) {
  const PlanScene plan;
  std::vector<Element> corners;
  for (const QORMathPoint2D& place :
       {QORMathPoint2D(0, 8), {100, 8}, {130, 12}, {190, 12}, {190, -12}, {130, -12}, {100, -8}, {0, -8}})
    corners.push_back(plan.Point(place));
  const auto join = [&](int i) { return plan.Join(corners[i], corners[(i + 1) % 8]); };
  const Element upper = join(0), lower = join(6);
  for (const int i : {2, 3, 4, 7}) join(i);
  const Element splines[] = {plan.Spline(corners[1], {115, 9}, corners[2]),
                             plan.Spline(corners[6], {115, -9}, corners[5])};
  plan.Line({-15, 0}, {210, 0});
  plan.Drive(CstDistance, lower, upper)->SetValue(18);
  const double asides[] = {9, 9, 12, 12, -12, -12, -9, -9};
  for (int i = 0; i < 8; ++i) EXPECT_NEAR(plan.At(corners[i]).y, asides[i], Near) << i;
  constexpr int through = 2;  // its second point
  EXPECT_NEAR(plan.Read(splines[0], through), plan.Read(splines[1], through), Near);
  EXPECT_NEAR(plan.Read(splines[0], through + 1), -plan.Read(splines[1], through + 1), Near);
}

// Splines lead from both ends of its roller to its handles, so that no edge joins both sides of the line.
TEST(RollingPin, KeepsItsOtherDiameters) {
  const PlanScene plan;
  const QORMathPoint2D half[] = {{0, 10}, {100, 9}, {110, 9}, {110, 30}, {360, 30}, {360, 9}, {370, 9}, {470, 10}};
  constexpr int Count = std::size(half), roller = 3;
  std::vector<Element> corners[2], edges[2];
  for (const int side : {0, 1}) {
    std::vector<Element>& points = corners[side];
    for (const QORMathPoint2D& place : half) points.push_back(plan.Point({place.x, side ? -place.y : place.y}));
    for (int i = 0; i + 1 < Count; ++i) {
      const QORMathPoint2D through(half[i].x + 50, side ? -14 : 14);
      edges[side].push_back(i == 0 || i + 2 == Count ? plan.Spline(points[i], through, points[i + 1])
                                                     : plan.Join(points[i], points[i + 1]));
    }
  }
  for (const int end : {0, Count - 1}) plan.Join(corners[0][end], corners[1][end]);
  plan.Line({-10, 0}, {480, 0});
  plan.Drive(CstDistance, edges[0][roller], edges[1][roller])->SetValue(62);
  for (int i = 0; i < Count; ++i)
    EXPECT_NEAR(plan.At(corners[0][i]).y, half[i].y + (i == roller || i == roller + 1 ? 1 : 0), 1e-6) << i;
}

// That of a spoon gets wider towards its round end, which is half a circle or touches its sides, or has a level part
// behind it. Only beside this, it needs the line to keep its shoulders.
TEST(HandleWithALine, KeepsItsNeckWhenItsEndGetsAnotherRadius) {
  constexpr double Neck = 3, Length = 110, Level = 40;
  enum Shape { HalfCircle, Touching, LevelBehind };
  const std::pair<Shape, bool> cases[] = {
      {HalfCircle, true}, {HalfCircle, false}, {Touching, true}, {Touching, false}, {LevelBehind, true}};
  for (const auto& [shape, hasLine] : cases)
    for (const double degrees : {0.0, 90.0, 25.0}) {
      SCOPED_TRACE(testing::Message() << "shape " << shape << (hasLine ? "" : " without a line") << " at " << degrees
                                      << " degrees");
      const PlanScene plan;
      const auto at = [degrees](double x, double y) {
        return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian);
      };
      const auto getCorner = [&](double radius, int side) {
        const double touch = std::atan2(Neck, Length) + std::acos(radius / std::hypot(Neck, Length)),
                     turn = shape == Touching ? touch : QORPI / 2;
        return at(radius * std::cos(turn), side * radius * std::sin(turn));
      };
      std::vector<Element> corners, joints, necks;
      for (const int side : {1, -1}) {
        corners.push_back(plan.Point(getCorner(8, side)));
        necks.push_back(plan.Point(at(Length, side * Neck)));
        if (shape == LevelBehind) {
          joints.push_back(plan.Point(at(Level, side * 8)));
          plan.Join(corners.back(), joints.back());
        }
        plan.Join(shape == LevelBehind ? joints.back() : corners.back(), necks.back());
      }
      plan.Join(necks[0], necks[1]);
      const QORICst_var radius = plan.Drive(CstRadius, plan.Arc(corners[0], corners[1], at(0, 0)));
      if (hasLine) plan.Line(at(-20, 0), at(Length + 20, 0));
      for (const double typed : {9.0, 7.0, 8.0}) {
        radius->SetValue(typed);
        ASSERT_NEAR(PlanScene::Get(radius), typed, Near);
        for (const int i : {0, 1}) {
          const int side = 1 - 2 * i;
          EXPECT_LT(PlanScene::At(necks[i]).DistanceTo(at(Length, side * Neck)), Near);
          EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(getCorner(typed, side)), Near);
          if (shape != LevelBehind) continue;
          EXPECT_LT(PlanScene::At(joints[i]).DistanceTo(at(Level, side * typed)), Near);
        }
      }
    }
}

// Its sides are bowed, and both have a radius.
TEST(HandleWithALine, StaysOnItWhenOneSideGetsFlatter) {
  constexpr double Half = 55, End = 8, Radius = 380;
  const double rise = std::sqrt(Radius * Radius - Half * Half) - End;  // of the centre, beyond the line
  for (const double degrees : {0.0, 30.0}) {
    SCOPED_TRACE(degrees);
    const PlanScene plan;
    const auto at = [degrees](double x, double y) {
      return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian);
    };
    const QORMathPoint2D places[] = {at(Half, End), at(-Half, End), at(-Half, -End), at(Half, -End)};
    std::vector<Element> corners;
    for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
    const QORICst_var back = plan.Drive(CstRadius, plan.Arc(corners[0], corners[1], at(0, -rise))),
                      belly = plan.Drive(CstRadius, plan.Arc(corners[2], corners[3], at(0, rise)));
    plan.Join(corners[1], corners[2]);
    plan.Join(corners[3], corners[0]);
    plan.Line(at(-80, 0), at(80, 0));
    for (const auto& [typed, other] : {std::pair(back, belly), {belly, back}}) {
      const double given = PlanScene::Get(other);
      typed->SetValue(420);
      EXPECT_NEAR(PlanScene::Get(typed), 420, Near);
      EXPECT_NEAR(PlanScene::Get(other), given, Near);
      for (int i = 0; i < 4; ++i) EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(places[i]), Near) << i;
    }
  }
}

// Its cross section comes to a point at one edge, or at both. Most of the line lies beyond its flat sides.
TEST(BladeWithALine, GetsThickerOnBothSidesOfIt) {
  using Places = std::vector<QORMathPoint2D>;
  for (const Places& drawn : {Places{{0, -1.5}, {15, -1.5}, {40, 0}, {15, 1.5}, {0, 1.5}},
                              Places{{5, -1.5}, {15, -1.5}, {40, 0}, {15, 1.5}, {5, 1.5}, {-20, 0}}}) {
    const Profile blade(drawn);
    blade.Line({-25, 0}, {45, 0});
    blade.Type(blade.Drive(CstDistance, blade.edges[0], blade.edges[3]), 0.5);
    for (std::size_t i = 0; i < drawn.size(); ++i)
      EXPECT_LT(PlanScene::At(blade.corners[i]).DistanceTo({drawn[i].x, drawn[i].y * 3.5 / 3}), Near) << i;
  }
}

// The boss for a screw in a housing, a groove or a lug: anywhere on the part, also where the line is no longer than
// that.
TEST(PartWithALine, WidensABossAboutItsOwnCentreLine) {
  const std::vector<QORMathPoint2D> housing = {{0, 0},     {90, 0},    {90, 28},  {88, 28},  {88, 2},    {28.5, 2},
                                               {28.5, 20}, {26.4, 20}, {26.4, 6}, {23.6, 6}, {23.6, 20}, {21.5, 20},
                                               {21.5, 2},  {2, 2},     {2, 28},   {0, 28}},
                                    grooved = {{0, -60}, {90, -60}, {90, 20}, {30, 20},
                                               {30, 12}, {20, 12},  {20, 20}, {0, 20}},
                                    table = {{0, 0},  {90, 0}, {90, 20}, {30, 20}, {30, 14}, {35, 14},
                                             {35, 6}, {15, 6}, {15, 14}, {20, 14}, {20, 20}, {0, 20}},
                                    lugged = {{0, 0},   {90, 0},  {90, 12}, {30, 12},
                                              {30, 20}, {20, 20}, {20, 12}, {0, 12}},
                                    bracket = {{21, 0}, {90, 0}, {90, 8}, {29, 8}, {29, 20}, {21, 20}};
  const struct {
    const char* name;
    const std::vector<QORMathPoint2D>& corners;
    int first, second;
    std::set<int> left, right;  // corners that move to that side
    double share = 0.5;         // of the right ones
  } rows[] = {{"boss", housing, 11, 5, {9, 10, 11, 12}, {5, 6, 7, 8}},
              {"core of a boss", housing, 7, 9, {9, 10, 11, 12}, {5, 6, 7, 8}},
              {"groove", grooved, 5, 3, {5, 6}, {3, 4}},
              {"neck of a T-slot", table, 3, 9, {9, 10}, {3, 4}},
              {"foot of a T-slot", table, 5, 7, {7, 8}, {5, 6}},
              {"lug", lugged, 3, 5, {5, 6}, {3, 4}},
              {"leg at the end of a bracket", bracket, 5, 3, {}, {3, 4}, 1}};
  for (const auto& [name, corners, first, second, left, right, share] : rows) {
    SCOPED_TRACE(name);
    const Profile part(corners);
    part.Line({25, -3}, {25, 23});
    part.Type(part.Drive(CstDistance, part.edges[first], part.edges[second]), 1);
    for (int i = 0; i < std::ssize(corners); ++i) {
      const double x = left.contains(i) ? share - 1 : right.contains(i) ? share : 0;
      EXPECT_LT(part.At(part.corners[i]).DistanceTo(corners[i] + QORMathVector2D(x, 0)), Near) << i;
    }
  }
}

// A pipe with a branch, or a bar with a flat or a boss: whatever stands out of it or is cut into it, the rest stays on
// the line. So does a shaft whose diameter was picked on one seat below and on another one above.
TEST(PartWithALine, StaysOnItBesideABranch) {
  const std::vector<QORMathPoint2D> tee = {{0, -45},   {80, -45},  {80, -100}, {140, -100},
                                           {140, -45}, {220, -45}, {220, 45},  {0, 45}},
                                    flattened = {{0, -15}, {100, -15}, {100, 10}, {60, 10}, {60, 15}, {0, 15}},
                                    lugged = {{0, -15}, {100, -15}, {100, 15}, {60, 15},
                                              {60, 25}, {30, 25},   {30, 15},  {0, 15}},
                                    seats = {{0, -22},  {80, -22}, {80, -40}, {100, -40}, {100, -22}, {200, -22},
                                             {200, 22}, {100, 22}, {100, 40}, {80, 40},   {80, 22},   {0, 22}};
  constexpr int line = -1;
  const struct {
    const char* name;
    const std::vector<QORMathPoint2D>& corners;
    int first, second;           // edges
    std::set<int> lower, upper;  // corners that move away from the line
    double share = 1;
  } rows[] = {{"pipe", tee, 0, 6, {0, 1, 4, 5}, {6, 7}, 0.5},
              {"pipe beyond its branch", tee, 6, 4, {0, 1, 4, 5}, {6, 7}, 0.5},
              {"half of the pipe", tee, line, 6, {0, 1, 4, 5}, {6, 7}},
              {"branch", tee, line, 2, {2, 3}, {}},
              {"branch, picked first", tee, 2, line, {2, 3}, {}},
              {"flat", flattened, line, 2, {}, {2, 3}},
              {"boss", lugged, 4, line, {}, {4, 5}},
              {"both seats", seats, 0, 6, {0, 1, 4, 5}, {6, 7, 10, 11}, 0.5}};
  for (const auto& [name, corners, first, second, lower, upper, share] : rows) {
    SCOPED_TRACE(name);
    const Profile part(corners);
    const Element axis = part.Line({-20, 0}, {240, 0});
    const auto get = [&](int edge) { return edge == line ? axis : part.edges[edge]; };
    part.Type(part.Drive(CstDistance, get(first), get(second)), 2);
    for (int i = 0; i < std::ssize(corners); ++i) {
      const double y = lower.contains(i) ? -2 * share : upper.contains(i) ? 2 * share : 0;
      EXPECT_LT(part.At(part.corners[i]).DistanceTo(corners[i] + QORMathVector2D(0, y)), Near) << i;
    }
  }
}

// The line of the middle one has the outer ones alike on both its sides, but each of them has its own.
TEST(RowOfOutlets, GetAnotherFlangeAtOneAlone) {
  std::vector<QORMathPoint2D> corners = {{0, 0}, {420, 0}, {420, 40}};
  const QORMathVector2D outlet[] = {{20, 40}, {20, 70}, {40, 70}, {40, 80}, {-40, 80}, {-40, 70}, {-20, 70}, {-20, 40}};
  constexpr double middles[] = {330, 220, 110};
  for (const double x : middles)
    for (const QORMathVector2D& corner : outlet) corners.push_back(QORMathPoint2D(x, 0) + corner);
  corners.push_back({0, 40});
  const Profile pipe(corners);
  std::vector<QORICst_var> flanges;
  for (int i = 0; i < 3; ++i) {
    pipe.Line({middles[i], -10}, {middles[i], 90});
    flanges.push_back(pipe.Drive(CstDistance, pipe.edges[4 + 8 * i], pipe.edges[6 + 8 * i]));
  }
  pipe.Type(flanges.back(), 2);
  pipe.ExpectMoved({22, 23}, 2);
}

// The pocket has round corners, and begins in the middle of the plate.
TEST(PlateWithAPocket, TakesTheSideOfThatForNoCentreLine) {
  const Profile plate({{0, 0}, {100, 0}, {100, 60}, {0, 60}});
  const Element upper = plate.Point({50, 50}), lower = plate.Point({50, 10});
  plate.Join(upper, lower);
  plate.Arc(plate.Point({54, 54}), upper, {54, 50});
  plate.Arc(lower, plate.Point({54, 6}), {54, 10});
  plate.Type(plate.Drive(CstDistance, plate.edges[3], plate.edges[1]), 10);
  plate.ExpectMoved({1, 2}, {10, 0});
}

// Unless each of them has a radius of its own.
TEST(PlateWithALine, GetsRounderCornersOnBothSidesOfIt) {
  const struct {
    const char* name;
    bool isLevel, isUpright, areAllGiven;
    std::array<double, 4> radii;  // from the lower right corner on, which is typed
  } cases[] = {{"no line", false, false, false, {15, 10, 10, 10}},
               {"level line", true, false, false, {15, 15, 10, 10}},
               {"upright line", false, true, false, {15, 10, 10, 15}},
               {"both lines", true, true, false, {15, 15, 15, 15}},
               {"each given", true, true, true, {15, 10, 10, 10}}};
  for (const auto& [name, isLevel, isUpright, areAllGiven, radii] : cases) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    const QORMathPoint2D centres[] = {{40, -20}, {40, 20}, {-40, 20}, {-40, -20}};
    std::vector<Element> corners, arcs;
    for (int i = 0; i < 4; ++i)
      for (const int turn : {i - 1, i})
        corners.push_back(plan.Point((centres[i] + QORMathVector2D(10, 0)).Rotated(centres[i], turn * QORPI / 2)));
    for (int i = 0; i < 4; ++i) {
      arcs.push_back(plan.Arc(corners[2 * i], corners[2 * i + 1], centres[i]));
      plan.Join(corners[2 * i + 1], corners[(2 * i + 2) % 8]);
    }
    if (isLevel) plan.Line({-60, 0}, {60, 0});
    if (isUpright) plan.Line({0, -40}, {0, 40});
    const QORICst_var typed = plan.Drive(CstRadius, arcs[0]);
    for (int i = 1; i < 4 && areAllGiven; ++i) plan.Drive(CstRadius, arcs[i]);
    typed->SetValue(15);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(plan.Read(arcs[i], 2), radii[i], Near) << i;
  }
}

// Beside a centre line both flanks of a slot turn, or two chamfers change. All else stays, and no corner leaves its
// edge.
TEST(PlateWithALine, StaysWhenItsSlopesGetAnotherAngleOrLength) {
  const std::vector<QORMathPoint2D> chamfered = {{-40, 0}, {40, 0}, {40, 25}, {35, 30}, {-35, 30}, {-40, 25}};
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> corners;
    int typed, beside;  // the same: its length
    int top;
    std::set<int> sliding;
  } cases[] = {
      {"dovetail", {{-40, 0}, {40, 0}, {40, 30}, {15, 30}, {20, 20}, {-20, 20}, {-15, 30}, {-40, 30}}, 3, 4, 2, {3, 6}},
      {"chamfers", chamfered, 2, 3, 3, {2, 5}},
      {"length of a chamfer", chamfered, 2, 2, 3, {2, 3, 4, 5}},
      {"length of the other one", chamfered, 4, 4, 3, {2, 3, 4, 5}}};
  for (const auto& [name, places, typed, beside, top, sliding] : cases)
    for (const auto& [more, hasHeight] : {std::pair(-5, false), {4, false}, {4, true}}) {
      SCOPED_TRACE(testing::Message() << name << ", by " << more << (hasHeight ? " with a given height" : ""));
      const Profile plate(places);
      plate.Line({0, -5}, {0, 35});
      if (hasHeight) plate.Drive(CstDistance, plate.edges[0], plate.edges[top]);
      const Element& edge = plate.edges[typed];
      plate.Type(beside == typed ? plate.Drive(CstLength, edge) : plate.Drive(CstAngle, edge, plate.edges[beside]),
                 more);
      for (int i = 0; i < std::ssize(places); ++i) {
        const QORMathVector2D way = plate.At(plate.corners[i]) - places[i];
        EXPECT_LT(std::min(std::abs(way.x), std::abs(way.y)), Near) << i;
        EXPECT_EQ(way.Norm() > Near, sliding.contains(i)) << i;
      }
    }
}

// Each has a length that is just as great as what it is compared with: no rounding may decide what moves.
TEST(PlansWithALine, MoveAlikeHoweverTheyLie) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> corners;
    int edge;
    QORMathPoint2D start, end;  // of the line
  } plans[] = {
      {"a house", {{-400, 0}, {400, 0}, {400, 300}, {0, 500}, {-400, 300}}, 0, {0, -50}, {0, 550}},
      {"a hipped roof", {{-400, 0}, {400, 0}, {400, 400}, {100, 600}, {-100, 600}, {-400, 400}}, 0, {0, -50}, {0, 650}},
      {"a bracket",
       {{-46, 0}, {46, 0}, {46, 11}, {5.5, 11}, {5.5, 55}, {-5.5, 55}, {-5.5, 11}, {-46, 11}},
       6,
       {0, -5},
       {0, 60}},
  };
  for (const auto& [name, corners, edge, start, end] : plans) {
    std::vector<QORMathPoint2D> level;
    for (int degrees = 0; degrees < 180; degrees += 10) {
      SCOPED_TRACE(std::string(name) + " at " + std::to_string(degrees));
      const auto turn = [&](const QORMathPoint2D& place) { return place.Rotated({}, degrees * QORDegreeToRadian); };
      std::vector<QORMathPoint2D> places;
      for (const QORMathPoint2D& corner : corners) places.push_back(turn(corner));
      const Profile plan(places);
      plan.Line(turn(start), turn(end));
      plan.Type(plan.Drive(CstLength, plan.edges[edge]), 4);
      if (degrees == 0)
        for (const PlanScene::Element& corner : plan.corners) level.push_back(plan.At(corner));
      for (std::size_t i = 0; i < level.size(); ++i)
        EXPECT_NEAR(plan.At(plan.corners[i]).DistanceTo(turn(level[i])), 0, Near) << i;
    }
  }
}

// Whether it is the centre line of what gets wider, or only happens to lie halfway between two edges.
TEST(PlansWithALine, KeepTheWidthsThatNobodyTyped) {
  struct Size {  // between edges, each with its outline
    int outline, edge, otherOutline, otherEdge;
  };
  using Corners = std::vector<QORMathPoint2D>;
  const auto rectangle = [](double left, double right, double top) -> Corners {
    return {{left, 0}, {right, 0}, {right, top}, {left, top}};
  };
  const struct {
    const char* name;
    std::vector<Corners> outlines;
    QORMathPoint2D start, end;
    std::vector<Size> sizes;   // the last one is typed
    std::vector<int> corners;  // of the first outline, that stay or go along together
    QORMathVector2D shift;
  } cases[] = {{"plates",
                {rectangle(0, 100, 60), rectangle(140, 200, 60)},
                {70, -20},
                {70, 80},
                {{0, 3, 1, 3}},
                {0, 1, 2, 3},
                {}},
               {"door",
                {rectangle(0, 1000, 600), rectangle(300, 500, 40)},
                {-50, 300},
                {1050, 300},
                {{1, 0, 0, 2}},
                {0, 1, 2, 3},
                {0, 5}},
               {"door in the middle",
                {rectangle(400, 600, 400), rectangle(0, 1000, 600)},
                {500, -50},
                {500, 650},
                {{1, 3, 0, 3}},
                {0, 1, 2, 3},
                {5, 0}},
               {"window by its sill",
                {{{400, 200}, {600, 200}, {600, 400}, {400, 400}}, rectangle(0, 1000, 600)},
                {500, -50},
                {500, 650},
                {{1, 0, 0, 0}},
                {0, 1, 2, 3},
                {0, 5}},
               {"slot by its nearer side",
                {{{300, 40}, {700, 40}, {700, 60}, {300, 60}}, rectangle(0, 1000, 100)},
                {500, -50},
                {500, 150},
                {{1, 0, 0, 0}},
                {0, 1, 2, 3},
                {0, 5}},
               {"one wall of a room",
                {{{50, 50}, {950, 50}, {950, 550}, {50, 550}}, rectangle(0, 1000, 600)},
                {500, -50},
                {500, 650},
                {{1, 0, 0, 0}},
                {2, 3},
                {}},
               {"next plank in a log",
                {{{350, 29}, {650, 29}, {650, 79}, {350, 79}}, rectangle(400, 600, 25)},
                {500, -50},
                {500, 650},
                {{1, 2, 0, 0}, {1, 0, 1, 2}},
                {0, 1, 2, 3},
                {0, 5}},
               {"board on one side of a cant",
                {{{104, 20}, {125, 20}, {125, 220}, {104, 220}},
                 rectangle(-100, 100, 240),
                 {{-125, 20}, {-104, 20}, {-104, 220}, {-125, 220}}},
                {0, -20},
                {0, 260},
                {{1, 1, 0, 3}, {1, 3, 2, 1}, {1, 3, 1, 1}},
                {0, 1, 2, 3},
                {2.5, 0}},
               {"tee on its centre line",
                {{{60, 60}, {100, 60}, {100, 80}, {0, 80}, {0, 60}, {40, 60}, {40, 0}, {60, 0}}},
                {50, -20},
                {50, 100},
                {{0, 3, 0, 1}},
                {0, 5, 6, 7},
                {}},
               {"notch measured from the far side",
                {{{0, 0}, {100, 0}, {100, 80}, {70, 80}, {70, 60}, {30, 60}, {30, 80}, {0, 80}}},
                {50, -20},
                {50, 100},
                {{0, 5, 0, 1}, {0, 5, 0, 3}},
                {0, 1, 2, 7},
                {}}};
  for (const auto& [name, outlines, start, end, sizes, resting, shift] : cases) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    std::vector<std::vector<Element>> corners, edges;
    for (const Corners& outline : outlines) {
      std::vector<Element>&points = corners.emplace_back(), &lines = edges.emplace_back();
      for (const QORMathPoint2D& corner : outline) points.push_back(plan.Point(corner));
      for (std::size_t i = 0; i < points.size(); ++i)
        lines.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
    }
    plan.Line(start, end);
    QORICst_var typed;
    for (const auto& [outline, edge, otherOutline, otherEdge] : sizes)
      typed = plan.Drive(CstDistance, edges[outline][edge], edges[otherOutline][otherEdge]);
    typed->SetValue(plan.Get(typed) + 5);
    for (const int corner : resting)
      EXPECT_LT(plan.At(corners[0][corner]).DistanceTo(outlines[0][corner] + shift), Near) << corner;
  }
}

// Its ribs hang on the top of the stick, each held by a stretcher from the runner. Both grow, unless the other one has
// a length of its own.
TEST(UmbrellaWithItsStick, GetsALongerRibOnBothSidesOrOnOne) {
  const QORMathVector2D beyond(240, -100);  // the outer part of a rib, 260 long
  const auto mirrored = [](const QORMathPoint2D& place) { return QORMathPoint2D(-place.x, place.y); };
  for (const bool isOtherGiven : {false, true}) {
    const PlanScene plan;
    const QORMathPoint2D joint(240, 700);
    const Element top = plan.Point({0, 800}), foot = plan.Point({0, 0}), runner = plan.Point({0, 600});
    for (const Element& fixed : {top, foot}) plan.Fix(fixed);
    plan.Join(top, runner);
    plan.Join(runner, foot);
    std::vector<Element> tips, outer;
    for (const bool isLeft : {false, true}) {
      const auto add = [&](const QORMathPoint2D& place) { return plan.Point(isLeft ? mirrored(place) : place); };
      const Element middle = add(joint);
      tips.push_back(add(joint + beyond));
      for (const Element& end : {top, runner}) plan.Drive(CstLength, plan.Join(end, middle));
      outer.push_back(plan.Join(middle, tips.back()));
    }
    if (isOtherGiven) plan.Drive(CstLength, outer[1]);
    plan.Drive(CstLength, outer[0])->SetValue(390);
    const QORMathPoint2D longer = joint + 1.5 * beyond;
    EXPECT_LT(plan.At(tips[0]).DistanceTo(longer), Near);
    EXPECT_LT(plan.At(tips[1]).DistanceTo(mirrored(isOtherGiven ? joint + beyond : longer)), Near) << isOtherGiven;
  }
}

// The point of an arrow, the legs of an easel, and a diamond: only two corners lie beside the line.
TEST(TriangleWithALine, KeepsItsTipInTheMiddle) {
  const QORMathPoint2D right(600, 0), left(-600, 0), tip(0, 1800), lower(0, -900);
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> corners;
    std::size_t missing;
  } shapes[] = {
      {"point", {right, tip, left}, 3}, {"easel", {right, tip, left}, 2}, {"diamond", {right, tip, left, lower}, 4}};
  for (const auto& [name, corners, missing] : shapes) {
    SCOPED_TRACE(name);
    const Profile part(corners, false, missing);
    part.Line({0, -1000}, {0, 2000});
    part.Type(part.Drive(CstDistance, part.corners[0], part.corners[2]), 100);
    EXPECT_LT(part.At(part.corners[0]).DistanceTo({650, 0}), Near);
    EXPECT_LT(part.At(part.corners[2]).DistanceTo({-650, 0}), Near);
    EXPECT_LT(part.At(part.corners[1]).DistanceTo(tip), Near);
  }
}

// Whichever of its slopes is typed, and whichever way it was drawn. Where the height of its ridge is given, the eaves
// get lower.
TEST(RoofWithALine, RisesAtItsRidgeWhenItGetsLonger) {
  const std::vector<QORMathPoint2D> roof = {{60, 0}, {0, 80}, {-60, 0}},
                                    house = {{60, 0}, {0, 80}, {-60, 0}, {-60, -50}, {60, -50}};
  const double rise = std::sqrt(110.0 * 110 - 60 * 60) - 80;
  for (const auto& [corners, isHeightGiven] : {std::pair(roof, false), {house, false}, {house, true}})
    for (const bool isBackwards : {false, true})
      for (const int slope : {0, 1}) {
        SCOPED_TRACE(testing::Message() << corners.size() << " corners, slope " << slope
                                        << (isBackwards ? " backwards" : "")
                                        << (isHeightGiven ? ", height given" : ""));
        const Profile part(corners, isBackwards);
        part.Line({0, -100}, {0, 90});
        if (isHeightGiven) part.Drive(CstDistance, part.edges[3], part.corners[1]);
        part.Type(part.Drive(CstLength, part.edges[slope]), 10);
        if (isHeightGiven)
          part.ExpectMoved({0, 2}, -rise);
        else
          part.ExpectMoved({1}, rise);
      }
}

// Its eaves lie on the walls, unlike the tip of a rib: the ridge leaves the line.
TEST(HouseWithALine, KeepsItsWallsWhenOneOfTwoGivenRaftersGetsLonger) {
  const Profile house({{0, 0}, {8000, 0}, {8000, 4000}, {4000, 6000}, {0, 4000}});
  house.Line({4000, -500}, {4000, 6500});
  const QORICst_var right = house.Drive(CstLength, house.edges[2]);
  house.Drive(CstLength, house.edges[3]);
  house.Type(right, 200);
  for (const int corner : {0, 1, 2, 4})
    EXPECT_LT(house.At(house.corners[corner]).DistanceTo(house.drawn[corner]), Near) << corner;
}

// One of them is measured from the edge of the plate. The others would have stayed while that moved.
TEST(PlateWithALine, StaysBelowItsHolesWhenTheirLineGetsAnotherPlace) {
  const Profile plate({{0, 0}, {240, 0}, {240, 60}, {0, 60}});
  const Element line = plate.Line({-5, 30}, {245, 30}), hole = plate.Circle({30, 30}, 8);
  plate.Circle({210, 30}, 8);
  plate.Drive(CstDistance, plate.edges[0], hole);
  plate.Type(plate.Drive(CstDistance, plate.edges[0], line), 3);
  plate.ExpectMoved({}, 0);
}

// Whatever has a size on one side, and although its centre line has a place.
TEST(HouseWithALine, KeepsItsFormWhenItsRidgeRisesOrGetsAnotherAngle) {
  enum { Ground, RightWall, RightRafter, LeftRafter, LeftWall };
  for (const bool isAngle : {false, true})
    for (const int wall : {RightWall, LeftWall})
      for (const int rafter : {RightRafter, LeftRafter}) {
        SCOPED_TRACE(testing::Message() << (isAngle ? "angle" : "height") << ", wall " << wall << ", rafter "
                                        << rafter);
        const Profile house({{0, 0}, {8000, 0}, {8000, 3000}, {4000, 5500}, {0, 3000}});
        house.Drive(CstDistance, house.edges[LeftWall], house.Line({4000, -300}, {4000, 6000}));
        house.Drive(CstLength, house.edges[wall]);
        house.Drive(CstLength, house.edges[rafter]);
        if (isAngle)
          house.Type(house.Drive(CstAngle, house.edges[RightRafter], house.edges[LeftRafter]), 6);
        else
          house.Type(house.Drive(CstDistance, house.edges[Ground], house.corners[3]), 300);
        const auto at = [&](int corner) { return house.At(house.corners[corner]); };
        EXPECT_NEAR(at(2).y, 3000, Near);
        EXPECT_NEAR(at(4).y, 3000, Near);
        EXPECT_NEAR(at(3).x, (at(2).x + at(4).x) / 2, Near);
      }
}

// Its block can't stay in the middle, too: the flat beside the groove has a length.
TEST(GrooveWithALine, KeepsBothSidesAlikeAtAnotherAngle) {
  const Profile block({{0, 0}, {100, 0}, {100, 60}, {80, 60}, {50, 30}, {20, 60}, {0, 60}});
  const Element line = block.Line({50, -6}, {50, 70});
  block.Drive(CstDistance, block.edges[6], block.edges[1]);
  block.Drive(CstDistance, block.edges[6], line);
  for (const int edge : {2, 3}) block.Drive(CstLength, block.edges[edge]);
  block.Type(block.Drive(CstAngle, block.edges[3], block.edges[4]), 9);
  const auto at = [&](int corner) { return block.At(block.corners[corner]); };
  EXPECT_NEAR(at(4).x, (at(3).x + at(5).x) / 2, Near);
  EXPECT_NEAR(at(3).y, at(5).y, Near);
}

// It stands in the middle now, but goes along with the wall that it is measured from.
TEST(HouseWithALine, KeepsItsFormBesideADoor) {
  const Profile house({{0, 0}, {8000, 0}, {8000, 3000}, {4000, 5500}, {0, 3000}});
  house.Line({4000, -300}, {4000, 6000});
  const Element left = house.Point({3500, 0}), right = house.Point({4500, 0}), leftHead = house.Point({3500, 2100}),
                rightHead = house.Point({4500, 2100}), jamb = house.Join(leftHead, left);
  house.Join(leftHead, rightHead);
  house.Join(left, right);
  house.Drive(CstDistance, jamb, house.Join(right, rightHead));
  house.Drive(CstDistance, house.edges[4], jamb);
  house.Drive(CstDistance, house.edges[0], house.corners[3]);
  house.Drive(CstAngle, house.edges[2], house.edges[3]);
  house.Type(house.Drive(CstLength, house.edges[2]), 500);
  const auto at = [&](int corner) { return house.At(house.corners[corner]); };
  EXPECT_NEAR(at(2).y, at(4).y, Near);
  EXPECT_NEAR(at(3).x, (at(2).x + at(4).x) / 2, Near);
}

// The other side has a thickness of its own: the tip would leave the line by 9 mm to get it.
TEST(ChevronWithALine, GetsThickerOnOneSideWhereBothAreGiven) {
  for (const char* const line : {"DrwAxisLine", "2DLine"}) {
    SCOPED_TRACE(line);
    const Profile chevron({{0, 60}, {-80, 0}, {-80, 20}, {0, 80}, {80, 20}, {80, 0}});
    const Element drawn = chevron.Add(line);
    QORFields(drawn).SetReals("Data", {0, -5, 0, 85});
    chevron.Drive(CstDistance, chevron.edges[3], chevron.edges[5]);
    chevron.Type(chevron.Drive(CstDistance, chevron.edges[2], chevron.edges[0]), 2.4);
    const std::vector<QORMathPoint2D> wanted = {{2, 58.5}, {-80, -3}, {-80, 20}, {0, 80}, {80, 20}, {80, 0}};
    chevron.ExpectCorners(wanted);
  }
}

// Of two that have a length each, only the typed one moves, also where the posts lean.
TEST(FrameWithALine, GetsAnotherBraceOnBothSidesOrOnOne) {
  for (const double lean : {0, 250})
    for (const bool isOtherGiven : {false, true}) {
      SCOPED_TRACE(testing::Message() << "lean " << lean << ", other given " << isOtherGiven);
      const SymmetricPart frame({{-2000, 0}, {-2000 + 0.7 * lean, 1960}, {-2000 + lean, 2800}, {-1100, 2800}},
                                {0, -100}, {0, 2900});
      const Element brace = frame.Join(frame.corners[1], frame.corners[3]),
                    other = frame.Join(frame.corners[4], frame.corners[6]), sill = frame.edges[7];
      frame.Drive(CstLength, sill);
      for (const int post : {0, 6}) frame.Drive(CstAngle, sill, frame.edges[post]);
      if (isOtherGiven) frame.Drive(CstLength, other);
      frame.Type(frame.Drive(CstLength, brace), -100);
      if (!isOtherGiven) {
        frame.ExpectAlike();
        continue;
      }
      for (const int corner : {0, 2, 4, 5, 6, 7})
        EXPECT_LT(frame.At(frame.corners[corner]).DistanceTo(frame.drawn[corner]), Near) << corner;
    }
}

}  // namespace
