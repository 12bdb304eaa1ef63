// Plates with edges that are neither level nor upright beside those that are typed into.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <numbers>
#include <tuple>
#include <utility>

#include "tests/sketch/plan_scene.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;

struct Plate : PlanScene {
  // In a drawing of its own, or in that one.
  Plate(const std::vector<QORMathPoint2D>& places, double degrees, const PlanScene& scene = {})
      : PlanScene(scene), turn(degrees * QORDegreeToRadian) {
    for (const QORMathPoint2D& place : places) corners.push_back(Point(place.Rotated({}, turn)));
    for (std::size_t i = 0; i < corners.size(); ++i)
      edges.push_back(Join(corners[i], corners[(i + 1) % corners.size()]));
  }
  void ExpectCorners(const std::vector<QORMathPoint2D>& places) const {
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_NEAR(At(corners[i]).DistanceTo(places[i].Rotated({}, turn)), 0, Near) << "corner " << i;
  }

  const double turn;
  std::vector<Element> corners, edges;
};

// Its short edges would vanish if the long one kept its direction.
TEST(SlantingEdges, TurnWhereAGussetGetsLower) {
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate gusset({{0, 0}, {500, 0}, {500, 20}, {20, 230}, {0, 230}}, degrees);
    gusset.Drive(CstLength, gusset.edges[4])->SetValue(184);
    gusset.ExpectCorners({{0, 46}, {500, 46}, {500, 66}, {20, 230}, {0, 230}});
  }
}

TEST(SlantingEdges, LeaveATrapezoidParallel) {
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate plate({{0, 0}, {600, 0}, {510, 400}, {90, 400}}, degrees);
    plate.Drive(CstLength, plate.edges[1])->SetValue(451);
    plate.ExpectCorners({{0, 0}, {600, 0}, {501, 440}, {99, 440}});
  }
}

// The front of a key cap has a given draft. Its foot stays.
TEST(SlantingEdges, LeadACornerAlongThemThatGetsAnotherHeight) {
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate cap({{0, 0}, {18, 0}, {15, 9}, {3, 6}}, degrees);
    cap.Drive(CstAngle, cap.edges[0], cap.edges[3]);
    cap.Drive(CstDistance, cap.edges[0], cap.corners[3])->SetValue(8);
    cap.ExpectCorners({{0, 0}, {18, 0}, {15, 9}, {4, 8}});
  }
}

// The edge beside it gets shorter instead, and the bracket stays as high and wide.
TEST(SlantingEdges, LeaveTheLegsOfABracketWhenItsCornerHasAGivenAngle) {
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate bracket({{90, 0}, {90, 6}, {26, 6}, {6, 26}, {6, 80}, {0, 80}, {0, 0}}, degrees);
    bracket.Drive(CstAngle, bracket.edges[2], bracket.edges[3]);
    bracket.Drive(CstDistance, bracket.edges[1], bracket.corners[3])->SetValue(18);
    bracket.ExpectCorners({{90, 0}, {90, 6}, {24, 6}, {6, 24}, {6, 80}, {0, 80}, {0, 0}});
  }
}

// A kitchen with a chimney in its wall. As it was measured, no corner is quite square, and a wall goes along all the
// same when the one before it gets longer.
TEST(SlantingEdges, OfAMeasuredRoomTurnNoMoreThanSquareOnes) {
  constexpr double more = 40;
  const std::vector<QORMathPoint2D> measured = {{0, 0},     {1830, 12},  {1838, 355}, {2410, 349}, {2402, 21},
                                                {3655, 40}, {3640, 660}, {640, 645},  {615, 2890}, {-22, 2882}};
  const std::size_t count = measured.size();
  for (const double degrees : {0.0, 25.0})
    for (std::size_t i = 0; i < count; ++i) {
      SCOPED_TRACE(testing::Message() << "wall " << i << " at " << degrees);
      const Plate room(measured, degrees);
      std::vector<QORMathPoint2D> places = measured;
      const QORMathVector2D wall = measured[(i + 1) % count] - measured[i];
      for (const std::size_t next : {i + 1, i + 2}) places[next % count] += more * Unit(wall);
      room.Drive(CstLength, room.edges[i])->SetValue(wall.Norm() + more);
      room.ExpectCorners(places);
    }
}

// Where the faces of tiles meet that are as thick as that on each wall of a room.
std::vector<QORMathPoint2D> GetFaces(const std::vector<QORMathPoint2D>& walls, const std::vector<double>& thickness) {
  std::vector<QORMathPoint2D> corners;
  const std::size_t count = walls.size();
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t last = (i + count - 1) % count;
    const QORMathVector2D before = Unit(walls[i] - walls[last]), after = Unit(walls[(i + 1) % count] - walls[i]);
    corners.push_back(walls[i] + 1 / Cross(before, after) * (thickness[last] * after - thickness[i] * before));
  }
  return corners;
}

// A bathroom gets thicker tiles, wall by wall. Its masonry stays, and no tile slides along the wall that it is on,
// whether all walls have a thickness or only two that face each other.
TEST(SlantingEdges, OfTilesLeaveTheWallsThatTheyAreMeasuredFrom) {
  constexpr double thin = 15, thick = 22;
  const std::vector<QORMathPoint2D> cutOff = {{0, 0}, {2600, 0}, {2600, 1800}, {1900, 2400}, {0, 2400}},
                                    measured = {{0, 0}, {2615, 40}, {2540, 2390}, {-35, 2410}};
  const std::pair<std::vector<QORMathPoint2D>, std::vector<int>> cases[] = {
      {cutOff, {0, 1, 2, 3, 4}}, {measured, {0, 1, 2, 3}}, {measured, {2, 0}}, {measured, {1, 3}}};
  for (const auto& [walls, tiled] : cases)
    for (const bool isFixed : {false, true}) {
      std::vector<double> thickness(walls.size(), thin);
      const Plate room(walls, 0), tiles(GetFaces(walls, thickness), 0, room);
      if (isFixed) std::ranges::for_each(room.edges, PlanScene::Fix);
      std::map<int, QORICst_var> sizes;
      for (const int wall : tiled) sizes[wall] = room.Drive(CstDistance, room.edges[wall], tiles.edges[wall]);
      for (const int wall : tiled) {
        SCOPED_TRACE(testing::Message() << "wall " << wall << " of " << testing::PrintToString(tiled) << ", fixed "
                                        << isFixed);
        sizes[wall]->SetValue(thick);
        thickness[wall] = thick;
        room.ExpectCorners(walls);
        tiles.ExpectCorners(GetFaces(walls, thickness));
      }
    }
}

// A room with a border all round, drawn square, gets its sizes as it was measured: out of square by some millimetres.
// All its walls turn by little, and the border with them. One that leans by next to nothing then counts as level still.
TEST(SlantingEdges, OfARoomWithABorderTurnToItsMeasuredSizes) {
  constexpr double border = 150;
  constexpr int up = 4, down = 5;  // from corner to corner, after the four walls
  const struct {
    double width, depth;
    std::vector<std::pair<int, double>> sizes;
  } rooms[] = {{4400, 3900, {{0, 4385}, {3, 3909}, {down, 5882}, {up, 5887}}},
               {4600, 3886, {{0, 4600.5}, {1, 3886.5}, {up, 6016}, {2, 4610}}}};
  for (const auto& [width, depth, sizes] : rooms) {
    const std::vector<QORMathPoint2D> drawn = {{0, 0}, {width, 0}, {width, depth}, {0, depth}};
    const Plate room(drawn, 0), inside(GetFaces(drawn, {border, border, border, border}), 0, room);
    for (const int wall : {0, 1, 2, 3}) room.Drive(CstDistance, room.edges[wall], inside.edges[wall]);
    std::vector<std::pair<QORICst_var, double>> given;
    for (const auto& [which, typed] : sizes) {
      SCOPED_TRACE(testing::Message() << width << " x " << depth << ", typed " << typed);
      std::vector<QORMathPoint2D> before;
      for (const Element& corner : room.corners) before.push_back(PlanScene::At(corner));
      const QORICst_var size = which < up
                                   ? room.Drive(CstLength, room.edges[which])
                                   : room.Drive(CstDistance, room.corners[which - up], room.corners[which - up + 2]);
      const double change = std::abs(typed - PlanScene::Get(size));
      size->SetValue(typed);
      given.push_back({size, typed});
      for (const auto& [each, wanted] : given) EXPECT_NEAR(PlanScene::Get(each), wanted, Near);
      for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_LT(PlanScene::At(room.corners[i]).DistanceTo(before[i]), 3 * change) << "corner " << i;
    }
  }
}

// A frame with mitred corners, as in a parquet panel. Turned by 45 degrees its mitres are level and upright, which
// nobody has meant: one board gets another width and no other does.
TEST(SlantingEdges, OfAMitreTurnHoweverItsFrameLies) {
  constexpr double size = 800, width = 100;
  const std::vector<QORMathPoint2D> outer = {{0, 0}, {size, 0}, {size, size}, {0, size}};
  for (const double degrees : {0.0, 30.0, 45.0, 135.0})
    for (const std::vector<int>& given : {std::vector<int>{1}, {1, 3}, {0, 1, 2, 3}})
      for (const double typed : {55, 95, 110}) {
        SCOPED_TRACE(testing::Message() << typed << " at " << degrees << " beside " << testing::PrintToString(given));
        std::vector<double> widths(4, width);
        const Plate frame(outer, degrees), inside(GetFaces(outer, widths), degrees, frame);
        for (const int corner : {0, 1, 2, 3}) frame.Join(frame.corners[corner], inside.corners[corner]);
        std::map<int, QORICst_var> sizes;
        for (const int board : given) sizes[board] = frame.Drive(CstDistance, frame.edges[board], inside.edges[board]);
        sizes[1]->SetValue(typed);
        widths[1] = typed;
        frame.ExpectCorners(outer);
        inside.ExpectCorners(GetFaces(outer, widths));
      }
}

// So are the diagonals of a tile: they turn, and meet in its middle.
TEST(SlantingEdges, OfATileMeetInItsMiddleHoweverItLies) {
  constexpr double size = 600, longer = 6;
  for (const double degrees : {0.0, 30.0, 45.0, 135.0}) {
    SCOPED_TRACE(degrees);
    const Plate tile({{0, 0}, {size, 0}, {size, size}, {0, size}}, degrees);
    const Element middle = tile.Point(QORMathPoint2D(size / 2, size / 2).Rotated({}, tile.turn));
    for (const Element& corner : tile.corners) tile.Join(corner, middle);
    tile.Drive(CstLength, tile.edges[0])->SetValue(size + longer);
    tile.ExpectCorners({{0, 0}, {size + longer, 0}, {size + longer, size}, {0, size}});
    const QORMathPoint2D expected((size + longer) / 2, size / 2);
    EXPECT_NEAR(PlanScene::At(middle).DistanceTo(expected.Rotated({}, tile.turn)), 0, Near);
  }
}

// Where the tiles were picked first, one wall moves, and the room doesn't slide along those beside it.
TEST(SlantingEdges, OfARoomLeaveItsTilesInTheirPlace) {
  const std::vector<QORMathPoint2D> rooms[] = {{{0, 0}, {3345, -44}, {3373, 2339}, {-57, 2379}},
                                               {{0, 0}, {2946, 13}, {2921, 1999}, {-28, 2036}},
                                               {{0, 0}, {2021, -21}, {2043, 2923}, {45, 2918}}};
  for (const std::vector<QORMathPoint2D>& walls : rooms) {
    const std::vector<QORMathPoint2D> faces = GetFaces(walls, {15, 15, 15, 15});
    const Plate room(walls, 0), tiles(faces, 0, room);
    for (const int wall : {3, 0}) room.Drive(CstDistance, room.edges[wall], tiles.edges[wall]);
    room.Drive(CstDistance, tiles.edges[1], room.edges[1])->SetValue(7);
    tiles.ExpectCorners(faces);
    room.ExpectCorners(GetFaces(faces, {-15, -7, -15, -15}));
  }
}

// Tiled as well, and one wall has a length. The walls beside it are nearly parallel, and would meet 17 m away.
TEST(SlantingEdges, OfARoomStayNearWhenItsCornerGetsAnotherAngle) {
  const std::vector<QORMathPoint2D> walls = {{0, 0}, {2888, 10}, {2911, 3713}, {-23, 3703}};
  const double longest = walls[1].DistanceTo(walls[2]);
  for (const double degrees : {8, 15}) {
    SCOPED_TRACE(degrees);
    const Plate room(walls, 0), tiles(GetFaces(walls, {15, 15, 15, 15}), 0, room);
    PlanScene::Fix(room.corners[0]);
    for (int wall = 0; wall < 4; ++wall) room.Drive(CstDistance, room.edges[wall], tiles.edges[wall]);
    room.Drive(CstLength, room.edges[0]);
    const QORICst_var angle = room.Drive(CstAngle, room.edges[0], room.edges[1]);
    const double wanted = PlanScene::Get(angle) + degrees;
    angle->SetValue(wanted);
    EXPECT_NEAR(PlanScene::Get(angle), wanted, Near);
    for (std::size_t i = 0; i < walls.size(); ++i)
      EXPECT_LT(PlanScene::At(room.corners[i]).DistanceTo(walls[i]), longest * std::tan(degrees * QORDegreeToRadian))
          << "corner " << i;
  }
}

// Where its base and the other angle are given, there is no nearer place for its top, however far that is.
TEST(SlantingEdges, OfATriangleMeetWhereItsAnglesLead) {
  constexpr double width = 100;
  const auto getTop = [](double left, double right) {
    const double one = std::tan(left * QORDegreeToRadian), other = std::tan(right * QORDegreeToRadian);
    return QORMathPoint2D(width * other / (one + other), width * one * other / (one + other));
  };
  for (const auto& [left, drawn, typed] :
       {std::array{60.0, 60.0, 110.0}, {75.0, 60.0, 100.0}, {80.0, 45.0, 95.0}, {80.0, 75.0, 95.0}}) {
    SCOPED_TRACE(testing::Message() << typed << " for " << drawn << " beside " << left);
    const Plate roof({{0, 0}, {width, 0}, getTop(left, drawn)}, 0);
    roof.Drive(CstLength, roof.edges[0]);
    roof.Drive(CstAngle, roof.edges[0], roof.edges[2]);
    const QORICst_var angle = roof.Drive(CstAngle, roof.edges[0], roof.edges[1]);
    const bool isInside = std::abs(PlanScene::Get(angle) - drawn) < 1;
    angle->SetValue(isInside ? typed : 180 - typed);
    EXPECT_NEAR(PlanScene::At(roof.corners[0]).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(PlanScene::At(roof.corners[1]).DistanceTo({width, 0}), 0, Near);
    EXPECT_NEAR(PlanScene::At(roof.corners[2]).DistanceTo(getTop(left, typed)), 0, Near);
  }
}

// A footbridge with a ramp at either end. To keep their slope, they would have to begin metres away.
TEST(SlantingEdges, LeaveADeckInItsPlaceThatGetsHigher) {
  constexpr double ground = -1200, below = -3000;
  for (const double degrees : {0.0, 25.0})
    for (const bool isGroundFirst : {true, false})
      for (const double height : {1250, 1500, 1100, 900}) {
        SCOPED_TRACE(testing::Message() << height << " at " << degrees << ", " << isGroundFirst);
        const auto getPlaces = [&](double deck) -> std::vector<QORMathPoint2D> {
          return {{-25000, ground}, {-20000, ground}, {0, deck},      {48000, deck},
                  {68000, ground},  {73000, ground},  {73000, below}, {-25000, below}};
        };
        const Plate bridge(getPlaces(0), degrees);
        const Element &land = bridge.edges[0], &deck = bridge.edges[2];
        bridge.Drive(CstDistance, isGroundFirst ? land : deck, isGroundFirst ? deck : land)->SetValue(height);
        bridge.ExpectCorners(getPlaces(ground + height));
      }
}

// The holes for the pegs of a guitar lie along the edge of its head, and so may a slot begin.
TEST(SlantingEdges, LeadWhatIsMeasuredFromThemToItsNewPlace) {
  const std::vector<QORMathPoint2D> corners = {{0, 0}, {150, 0}, {150, 40}, {0, 60}};
  const double slope = -20.0 / 150;
  for (const double degrees : {0.0, 25.0})
    for (const bool isHole : {true, false}) {
      SCOPED_TRACE(testing::Message() << (isHole ? "hole" : "slot") << " at " << degrees);
      const Plate head(corners, degrees);
      const auto place = [&head](double x, double y) { return QORMathPoint2D(x, y).Rotated({}, head.turn); };
      const Element start = head.Point(place(40, 30));
      isHole ? head.Hole(start, 5) : head.Join(start, head.Point(place(60, 20)));
      const QORICst_var fromNut = head.Drive(CstDistance, head.edges[3], start),
                        fromEdge = head.Drive(CstDistance, head.edges[2], start);
      const auto expect = [&](double x, double y) {
        head.ExpectCorners(corners);
        EXPECT_NEAR(PlanScene::At(start).DistanceTo(place(x, y)), 0, Near);
      };
      fromNut->SetValue(45);
      expect(45, 30 + 5 * slope);
      fromEdge->SetValue(PlanScene::Get(fromEdge) + 3);
      expect(45, 30 + 5 * slope - 3 * std::hypot(1, slope));
    }
}

// The sides of a fretboard are drawn in pieces, from fret to fret.
TEST(SlantingEdges, InPiecesLeaveTheLinesBetweenThemParallel) {
  constexpr double frets[] = {0, 35, 68, 99, 128, 155};
  constexpr int count = std::size(frets);
  for (const double degrees : {0.0, 5.0, 45.0, 225.0}) {
    SCOPED_TRACE(degrees);
    std::vector<QORMathPoint2D> places;
    for (const double fret : frets) places.emplace_back(fret, -26 - 0.016 * fret);
    for (int i = count; i-- > 0;) places.emplace_back(frets[i], -places[i].y);
    const Plate board(places, degrees);
    const auto getOther = [&](int fret) { return board.corners[2 * count - 1 - fret]; };
    const Element nut = board.edges.back(), last = board.edges[count - 1];
    std::vector<Element> lines;
    for (int i = 1; i + 1 < count; ++i) lines.push_back(board.Join(board.corners[i], getOther(i)));
    board.Drive(CstDistance, nut, lines[0]);
    board.Drive(CstDistance, nut, last);
    board.Drive(CstDistance, lines[1], lines[2])->SetValue(30);
    const auto getPlace = [&](const Element& end) { return PlanScene::At(end).Rotated({}, -board.turn).x; };
    for (int i = 0; i < count; ++i)
      EXPECT_NEAR(getPlace(board.corners[i]), getPlace(getOther(i)), Near) << "fret " << i;
    EXPECT_NEAR(getPlace(getOther(3)) - getPlace(getOther(2)), 30, Near);
  }
}

// The flap of a carton blank, which is turned on its sheet until a side of the flap lies level or upright, or nearly.
TEST(SlantingEdges, OfAFlapGetAnotherAngleAndLeaveItsPanelSquare) {
  constexpr double depth = 30, lean = 12, newLean = 8;
  const auto draw = [](double degrees) -> std::vector<QORMathPoint2D> {
    const double firstIn = depth * std::tan(degrees * QORDegreeToRadian),
                 secondIn = depth * std::tan(lean * QORDegreeToRadian);
    return {{0, 0}, {0, -80}, {100, -80}, {100, 0}, {100 - secondIn, depth}, {firstIn, depth}};
  };
  for (const double degrees : {0.0, 10.0, lean, lean + 90, lean + 180, lean - 90}) {
    for (const bool isFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << degrees << ' ' << isFirst);
      Plate blank(draw(lean), degrees);
      const Element crease = blank.Join(blank.corners[0], blank.corners[3]), side = blank.edges[5];
      const QORICst_var angle = isFirst ? blank.Drive(CstAngle, side, crease) : blank.Drive(CstAngle, crease, side);
      angle->SetValue(blank.Get(angle) + (blank.Get(angle) < 90 ? lean - newLean : newLean - lean));
      blank.ExpectCorners(draw(newLean));
    }
  }
}

// The glue flap of a panel that gets higher. One of its edges lies level on some of the sheets.
TEST(SlantingEdges, OfAFlapThatKeepsItsLengthGoAlongHoweverTheyLie) {
  const double lean = std::atan2(6, 12) * QORRadianToDegree;
  for (const double degrees : {10.0, lean, lean - 90, lean + 180}) {
    SCOPED_TRACE(degrees);
    const Plate blank({{0, 0}, {98, 0}, {98, 94}, {0, 94}, {-12, 88}, {-12, 6}}, degrees);
    blank.Join(blank.corners[0], blank.corners[3]);
    blank.Drive(CstLength, blank.edges[4]);
    blank.Drive(CstDistance, blank.edges[0], blank.edges[2])->SetValue(100);
    blank.ExpectCorners({{0, 0}, {98, 0}, {98, 100}, {0, 100}, {-12, 94}, {-12, 12}});
  }
}

// The box of a shutter. Nothing of its top would be left, and its level edges don't turn instead.
TEST(SlantingEdges, TurnOnlyAsFarAsTheirPlateHasRoom) {
  const auto draw = [](double degrees) -> std::vector<QORMathPoint2D> {
    return {{0, 0}, {230, 0}, {230, 63}, {230 - 210 / std::tan(degrees * QORDegreeToRadian), 273}, {0, 273}};
  };
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate box(draw(55), degrees);
    const auto& [under, front, slope, top, back] =
        std::tie(box.edges[0], box.edges[1], box.edges[2], box.edges[3], box.edges[4]);
    PlanScene::Fix(box.corners[0]);
    box.Drive(CstDistance, back, front);
    box.Drive(CstDistance, under, top);
    box.Drive(CstDistance, box.corners[1], box.corners[2]);
    const QORICst_var angle = box.Drive(CstAngle, slope, top);
    for (const auto& [typed, wanted] : {std::pair(50, 50), {40, 50}, {20, 50}, {60, 60}}) {
      angle->SetValue(typed);
      EXPECT_NEAR(box.Get(angle), wanted, Near);
      box.ExpectCorners(draw(wanted));
    }
  }
}

// The lid of the box stays square to its back, also when it is picked first.
TEST(SlantingEdges, TurnAloneInAnOutlineThatLiesAskew) {
  for (const double degrees : {0.0, 25.0, -40.0})
    for (const bool isLidFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << degrees << (isLidFirst ? ", the lid first" : ""));
      const Plate box({{0, 0}, {254, 0}, {254, 55}, {107, 167}, {0, 167}}, degrees);
      PlanScene::Fix(box.corners[0]);
      const Element &slope = box.edges[2], &lid = box.edges[3];
      const QORICst_var angle = isLidFirst ? box.Drive(CstAngle, lid, slope) : box.Drive(CstAngle, slope, lid);
      const double typed = box.Get(angle) + (box.Get(angle) < 90 ? 20 : -20);
      angle->SetValue(typed);
      EXPECT_NEAR(box.Get(angle), typed, Near);
      const auto getHeight = [&](int corner) { return box.At(box.corners[corner]).Rotated({}, -box.turn).y; };
      EXPECT_NEAR(getHeight(3), getHeight(4), Near);
    }
}

// Once one side of a hexagon lies at another angle, it may turn again, and the others still stay.
TEST(SlantingEdges, TurnAloneInAHexagonThatIsNoLongerRegular) {
  constexpr double radius = 70;
  const auto at = [](double degrees) { return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian); };
  for (const bool isLevelFirst : {false, true})
    for (const double along : {-20, 15}) {  // from the regular corner, on the edge before it
      SCOPED_TRACE(testing::Message() << along << (isLevelFirst ? ", the level side first" : ""));
      const QORMathVector2D way = Unit(at(0) - at(-60));
      std::vector<QORMathPoint2D> places = {at(0) + along * way, at(60), at(120), at(180), at(240), at(300)};
      const Plate plate(places, 0);
      const Element &side = plate.edges[0], &level = plate.edges[1];
      const QORICst_var angle = isLevelFirst ? plate.Drive(CstAngle, level, side) : plate.Drive(CstAngle, side, level);
      angle->SetValue(PlanScene::Get(angle) > 90 ? 120 : 60);
      places[0] = at(0);
      plate.ExpectCorners(places);
    }
}

struct Leg {
  double length, degrees;
};
// Along the legs from the origin, and back on their other side.
std::vector<QORMathPoint2D> DrawPath(const std::vector<Leg>& legs, double width) {
  const auto getWay = [&](std::size_t leg) { return Towards(legs[leg].degrees * QORDegreeToRadian); };
  const std::size_t count = legs.size();
  std::vector<QORMathPoint2D> places = {{0, 0}};
  for (std::size_t leg = 0; leg < count; ++leg) places.push_back(places.back() + legs[leg].length * getWay(leg));
  for (std::size_t corner = count + 1; corner-- > 0;) {
    const QORMathVector2D before = Turned(getWay(corner ? corner - 1 : 0)),
                          after = Turned(getWay(std::min(corner, count - 1)));
    places.push_back(places[corner] + width / (1 + before * after) * (before + after));
  }
  return places;
}

// A ramp between its landings, seen from above: three legs that are hardly longer than wide.
TEST(SlantingEdges, OfABentRampGoAlongWhenALegGetsLonger) {
  constexpr double width = 1500, more = 1000;
  const std::vector<Leg> legs = {{5000, 0}, {4000, 20}, {3000, -15}};
  for (const double degrees : {0.0, 25.0})
    for (std::size_t leg = 0; leg < legs.size(); ++leg) {
      SCOPED_TRACE(testing::Message() << "leg " << leg << " at " << degrees);
      std::vector<Leg> longer = legs;
      longer[leg].length += more;
      const Plate ramp(DrawPath(legs, width), degrees);
      ramp.Drive(CstLength, ramp.edges[leg])->SetValue(longer[leg].length);
      ramp.ExpectCorners(DrawPath(longer, width));
    }
}

// Its slab between two landings, seen from the side.
TEST(SlantingEdges, OfAFlatRampTurnWhenItsUpperLandingGetsHigher) {
  constexpr double reach = 10000, thickness = 300, more = 400;
  const auto draw = [](double height) {
    const double slope = std::atan2(height, reach) / QORDegreeToRadian;
    return DrawPath({{6000, 0}, {std::hypot(reach, height), slope}, {8000, 0}}, thickness);
  };
  for (const double degrees : {0.0, 25.0})
    for (const double height : {500.0, 1500.0, 3000.0}) {
      SCOPED_TRACE(testing::Message() << height << " at " << degrees);
      const Plate slab(draw(height), degrees);
      slab.Drive(CstDistance, slab.edges[0], slab.edges[2])->SetValue(height + more);
      slab.ExpectCorners(draw(height + more));
    }
}

TEST(SlantingEdges, OfASteepRampGetLongerAndTakeItsLandingAlong) {
  const auto draw = [](double length) { return DrawPath({{6000, 0}, {length, 45}, {8000, 0}}, 300); };
  const Plate slab(draw(4000), 0);
  slab.Drive(CstDistance, slab.edges[0], slab.edges[2])->SetValue(4400 * std::numbers::sqrt2 / 2);
  slab.ExpectCorners(draw(4400));
}

// A tunnel in its long section. With its old gradients the portals would lie up to 200 m away.
TEST(SlantingEdges, OfATunnelTurnWhenItGetsOtherLevels) {
  std::vector<QORMathPoint2D> places = {{0, 440}, {1400, 454}, {2400, 439}, {2400, 446}, {1400, 461}, {0, 447}};
  const Plate tunnel(places, 0);
  const Element seaLevel = tunnel.Line({-50, 0}, {2450, 0});
  PlanScene::Fix(seaLevel);
  for (const auto& [corner, level] : {std::pair(1, 458.0), {0, 442.0}, {2, 441.0}}) {
    tunnel.Drive(CstDistance, seaLevel, tunnel.corners[corner])->SetValue(level);
    places[corner].y = level;
  }
  for (const int corner : {0, 1, 2}) EXPECT_LT(tunnel.At(tunnel.corners[corner]).DistanceTo(places[corner]), Near);
  for (const int corner : {3, 5}) EXPECT_NEAR(tunnel.At(tunnel.corners[corner]).x, places[corner].x, Near);
}

// An elbow of a flue, welded from straight pieces: one pipe with a seam at each bend.
struct Elbow : Plate {
  static constexpr double Width = 150;

  Elbow(const std::vector<Leg>& pieces, double degrees)
      : Plate(DrawPath(pieces, Width), degrees), count(pieces.size()) {
    for (std::size_t bend = 1; bend < count; ++bend) Join(corners[bend], corners[GetOpposite(bend)]);
  }
  std::size_t GetOpposite(std::size_t corner) const { return 2 * count + 1 - corner; }

  const std::size_t count;
};

TEST(SlantingEdges, OfAnElbowStayAsFarApartInAllItsPieces) {
  constexpr double wider = 165;
  for (const double length : {160.0, 300.0})
    for (const double degrees : {0.0, 25.0}) {
      const std::vector<Leg> pieces = {{400, 0}, {length, 30}, {length, 60}, {400, 90}};
      for (std::size_t piece = 0; piece < pieces.size(); ++piece) {
        SCOPED_TRACE(testing::Message() << "piece " << piece << " of " << length << " at " << degrees);
        const Elbow elbow(pieces, degrees);
        elbow.Drive(CstDistance, elbow.edges[piece], elbow.edges[elbow.GetOpposite(piece + 1)])->SetValue(wider);
        elbow.ExpectCorners(DrawPath(pieces, wider));
      }
    }
}

// Bent from one sheet, without seams, like the shell of a case: its only thickness is that of all pieces.
TEST(SlantingEdges, OfABentSheetStayAsFarApartInAllItsPieces) {
  constexpr double thickness = 3, thicker = 4;
  const struct {
    const char* name;
    std::vector<Leg> pieces;
  } sheets[] = {
      {"elbow", {{60, 0}, {50, 45}}},
      {"joggle", {{60, 0}, {20, 30}, {50, 0}}},
      {"hat", {{40, 0}, {20, 70}, {50, 0}, {20, -70}, {40, 0}}},
      {"low ribs", {{60, 0}, {8.5, 45}, {25, 0}, {8.5, -45}, {30, 0}, {8.5, 45}, {25, 0}, {8.5, -45}, {70, 0}}}};
  for (const auto& [name, pieces] : sheets)
    for (const double degrees : {0.0, 25.0})
      for (std::size_t piece = 0; piece < pieces.size(); ++piece) {
        SCOPED_TRACE(testing::Message() << "piece " << piece << " of " << name << " at " << degrees);
        const Plate sheet(DrawPath(pieces, thickness), degrees);
        sheet.Drive(CstDistance, sheet.edges[piece], sheet.edges[2 * pieces.size() - piece])->SetValue(thicker);
        for (std::size_t i = 0; i < pieces.size(); ++i) {
          const QORMathPoint2D start = sheet.At(sheet.corners[i]);
          const QORMathDirection2D way = sheet.At(sheet.corners[i + 1]) - start;
          for (const std::size_t opposite : {2 * pieces.size() - i, 2 * pieces.size() + 1 - i})
            EXPECT_NEAR(Cross(way, sheet.At(sheet.corners[opposite]) - start), thicker, Near) << "piece " << i;
        }
      }
}

// They are longer than the land between them, and square to each other, like the edges beside a chamfer.
TEST(SlantingEdges, OfTwoRibsMoveApartWhenTheLandBetweenThemGetsLonger) {
  constexpr std::size_t land = 4;
  std::vector<Leg> pieces = {{60, 0}, {24, 45}, {50, 0}, {24, -45}, {18, 0}, {24, 45}, {50, 0}, {24, -45}, {60, 0}};
  for (const double degrees : {0.0, 25.0})
    for (const double thickness : {2.0, 5.0}) {
      SCOPED_TRACE(testing::Message() << thickness << " thick, at " << degrees);
      pieces[land].length = 18;
      const Plate sheet(DrawPath(pieces, thickness), degrees);
      pieces[land].length = 22;
      sheet.Drive(CstLength, sheet.edges[land])->SetValue(pieces[land].length);
      sheet.ExpectCorners(DrawPath(pieces, thickness));
    }
}

// All widths are given, also those of the lands beside them, and the panel stays as long as it is.
TEST(SlantingEdges, OfARibTurnAlikeWhenItGetsHigher) {
  const auto draw = [](double height, double aside) -> std::vector<QORMathPoint2D> {
    return {{0, 0},
            {50, 0},
            {50 + aside, height},
            {90 + aside, height},
            {90 + 2 * aside, 0},
            {140 + 2 * aside, 0},
            {140 + 2 * aside, -20},
            {0, -20}};
  };
  constexpr double aside = 17;
  for (const double degrees : {0.0, 25.0})
    for (const bool isTopFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << degrees << (isTopFirst ? ", top first" : ""));
      const Plate panel(draw(10, aside), degrees);
      const Element &land = panel.edges[0], &top = panel.edges[2];
      for (const int edge : {0, 2, 4}) panel.Drive(CstLength, panel.edges[edge]);
      panel.Drive(CstDistance, isTopFirst ? top : land, isTopFirst ? land : top)->SetValue(14);
      panel.ExpectCorners(draw(14, aside));
    }
}

TEST(SlantingEdges, OfAnElbowTurnTogether) {
  for (const std::size_t bend : {1, 2, 3}) {
    SCOPED_TRACE(bend);
    const Elbow elbow({{400, 0}, {300, 30}, {300, 60}, {400, 90}}, 0);
    const QORICst_var angle = elbow.Drive(CstAngle, elbow.edges[bend - 1], elbow.edges[bend]);
    angle->SetValue(elbow.Get(angle) + 3);
    for (std::size_t piece = 0; piece < elbow.count; ++piece) {
      const QORMathPoint2D start = elbow.At(elbow.corners[piece]);
      const QORMathDirection2D way = elbow.At(elbow.corners[piece + 1]) - start;
      for (const std::size_t corner : {piece, piece + 1})
        EXPECT_NEAR(Cross(way, elbow.At(elbow.corners[elbow.GetOpposite(corner)]) - start), Elbow::Width, Near);
    }
  }
}

// A flight of stairs, seen from the side. Its landings stay level, and as high as they are.
TEST(SlantingEdges, GetSteeperBetweenTwoLandings) {
  constexpr double rise = 2100, thickness = 200, landing = 1500;
  const auto draw = [](double degrees) {
    return DrawPath({{landing, 0}, {rise / std::sin(degrees * QORDegreeToRadian), degrees}, {landing, 0}}, thickness);
  };
  for (const double degrees : {0.0, 25.0})
    for (const bool isFlightFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << degrees << ", " << isFlightFirst);
      const Plate stair(draw(32), degrees);
      const Element &lower = stair.edges[0], &flight = stair.edges[1];
      const QORICst_var angle = stair.Drive(CstAngle, isFlightFirst ? flight : lower, isFlightFirst ? lower : flight);
      angle->SetValue(stair.Get(angle) + (stair.Get(angle) < 90 ? 4 : -4));
      stair.ExpectCorners(draw(36));
    }
}

// The foot of a stair on sloping ground.
TEST(SlantingEdges, AtTheEndOfAWallTurnAlone) {
  constexpr double thickness = 200;
  std::vector<QORMathPoint2D> places = DrawPath({{1500, 0}, {4000, 32}, {1500, 0}}, thickness);
  enum { Top = 6, End = 7 };
  const Plate stair(places, 0);
  PlanScene::Fix(stair.corners[0]);
  const QORICst_var angle = stair.Drive(CstAngle, stair.edges[Top], stair.edges[End]);
  angle->SetValue(98);
  places[End].x -= thickness * std::tan(8 * QORDegreeToRadian);
  stair.ExpectCorners(places);
}

// The leg of a channel, which ends in one line with the other one.
TEST(SlantingEdges, AtTheEndOfALegTurnAlone) {
  constexpr double thickness = 10;
  std::vector<QORMathPoint2D> places = {{0, 0}, {100, 0}, {100, 60}, {90, 60}, {90, 10}, {10, 10}, {10, 60}, {0, 60}};
  enum { Outside = 1, End = 2, Inner = 3 };
  const Plate channel(places, 0);
  channel.Drive(CstAngle, channel.edges[Outside], channel.edges[End])->SetValue(92);
  places[Inner].y -= thickness * std::tan(2 * QORDegreeToRadian);
  channel.ExpectCorners(places);
}

// The web of a T has its length and its place. The lower side of the flange turns beside it, up to its end.
TEST(SlantingEdges, TurnOneHalfOfAFlangeWhoseWebIsHeld) {
  constexpr double half = 150, degrees = 7;
  const std::vector<QORMathPoint2D> places = {{0, 0},     {330, 0},   {330, 15}, {180, 15},
                                              {180, 320}, {166, 320}, {166, 15}, {0, 15}};
  const Plate profile(places, 0);
  for (const int edge : {0, 2, 3, 5, 7}) profile.Drive(CstLength, profile.edges[edge]);
  profile.Drive(CstDistance, profile.edges[4], profile.edges[6]);
  const QORICst_var angle = profile.Drive(CstAngle, profile.edges[2], profile.edges[3]);
  angle->SetValue(90 + degrees);
  EXPECT_NEAR(PlanScene::Get(angle), 90 + degrees, Near);
  for (const int corner : {3, 4, 5, 6})
    EXPECT_NEAR(PlanScene::At(profile.corners[corner]).DistanceTo(places[corner]), 0, Near) << "corner " << corner;
  const QORMathPoint2D tip =
      QORMathPoint2D(places[3] + QORMathVector2D(half, 0)).Rotated(places[3], degrees * QORDegreeToRadian);
  EXPECT_NEAR(PlanScene::At(profile.corners[2]).DistanceTo(tip), 0, Near);
}

// A wall round a corner, or a bent strap, whose legs stay square to each other.
TEST(SlantingEdges, TurnWithTheBevelBetweenTwoSquareLegs) {
  constexpr double width = 40, height = 140, thickness = 5;
  const auto draw = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return DrawPath({{100, 0}, {width / std::cos(radians), degrees}, {height - width * std::tan(radians), 90}},
                    thickness);
  };
  for (const double degrees : {0.0, 25.0})
    for (const double typed : {40.0, 50.0}) {
      SCOPED_TRACE(testing::Message() << typed << " at " << degrees);
      const Plate strap(draw(45), degrees);
      const QORICst_var angle = strap.Drive(CstAngle, strap.edges[0], strap.edges[1]);
      angle->SetValue(strap.Get(angle) < 90 ? typed : 180 - typed);
      strap.ExpectCorners(draw(typed));
    }
}

// It stands on its corner, and is measured from corner to corner: nobody needs its right angles.
TEST(SlantingEdges, OfAWarningSignStayEqualWhenItGetsHigher) {
  for (const double width : {80.0, 60.0})
    for (const double degrees : {0.0, 90.0, 25.0}) {
      SCOPED_TRACE(testing::Message() << width << " wide at " << degrees);
      const double half = width / 2;
      const Plate sign({{half, 0}, {0, 40}, {-half, 0}, {0, -40}}, degrees);
      sign.Drive(CstDistance, sign.corners[0], sign.corners[2]);
      sign.Drive(CstDistance, sign.corners[1], sign.corners[3])->SetValue(90);
      sign.ExpectCorners({{half, -5}, {0, 40}, {-half, -5}, {0, -50}});
    }
}

// Its right angle is given, and it stays a square.
TEST(SlantingEdges, OfATileOnItsCornerStayEqualWhenItGetsWider) {
  const Plate tile({{0, 72}, {72, 0}, {0, -72}, {-72, 0}}, 0);
  QORBaseUnknown_var origin, across, upwards;
  tile.view->GetSketch()->GetAxisSystem(origin, across, upwards);
  tile.Drive(CstAngle, tile.edges[0], tile.edges[1]);
  tile.Drive(CstDistance, tile.corners[3], tile.corners[1], across)->SetValue(154);
  tile.ExpectCorners({{5, 77}, {82, 0}, {5, -77}, {-72, 0}});
}

// Its sides can't be equal any more, and its corners stay level.
TEST(SlantingEdges, OfAWarningSignTurnWhereHalfItsHeightIsGiven) {
  const Plate sign({{40, 0}, {0, 40}, {-40, 0}, {0, -40}}, 0);
  QORBaseUnknown_var origin, across, upwards;
  sign.view->GetSketch()->GetAxisSystem(origin, across, upwards);
  sign.Drive(CstDistance, sign.corners[0], sign.corners[2]);
  sign.Drive(CstDistance, sign.corners[0], sign.corners[1], upwards);
  sign.Drive(CstDistance, sign.corners[1], sign.corners[3])->SetValue(90);
  sign.ExpectCorners({{40, 0}, {0, 40}, {-40, 0}, {0, -50}});
}

// Its points have right angles, and only one thickness is given besides.
TEST(SlantingEdges, OfAChevronKeepItsTipInTheMiddle) {
  const auto draw = [](double height) -> std::vector<QORMathPoint2D> {
    const double half = height / 2;
    return {{0, 0}, {half, half}, {0, height}, {-30, height}, {half - 30, half}, {-30, 0}};
  };
  enum { Foot = 0, Tip = 1, Top = 2, InnerTip = 4 };
  for (const double degrees : {0.0, 90.0, 25.0})
    for (const double height : {90.0, 66.0}) {
      SCOPED_TRACE(testing::Message() << height << " at " << degrees);
      const Plate chevron(draw(80), degrees);
      chevron.Drive(CstDistance, chevron.corners[InnerTip], chevron.corners[Tip]);
      chevron.Drive(CstDistance, chevron.corners[Foot], chevron.corners[Top])->SetValue(height);
      chevron.ExpectCorners(draw(height));
    }
}

// An arrow on a road sign: its arms are one strip, which gets wider as a whole.
TEST(SlantingEdges, OfAChevronStayParallelWhenItGetsWider) {
  const auto draw = [](double width) -> std::vector<QORMathPoint2D> {
    return {{0, 0}, {width, 0}, {width + 30, 50}, {width, 100}, {0, 100}, {30, 50}};
  };
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate chevron(draw(40), degrees);
    chevron.Drive(CstLength, chevron.edges[0])->SetValue(45);
    chevron.ExpectCorners(draw(45));
  }
}

// The abutment of a bridge, seen from above. Its wings end squarely, and on most plans the river runs askew. So does a
// bay, whose wings may stand squarely to each other.
TEST(SlantingEdges, TurnWithAWingAndLeaveItsAbutment) {
  constexpr double width = 3000, thickness = 400;
  const auto getWing = [](double length, double degrees) -> std::vector<QORMathPoint2D> {  // from the corner
    const double radians = degrees * QORDegreeToRadian;
    const QORMathVector2D along(-std::cos(radians), std::sin(radians));
    const QORMathPoint2D corner(width, 0), end = corner + length * along;
    return {corner, end, end + thickness * Turned(along), {width - thickness / std::tan(radians / 2), thickness}};
  };
  const auto draw = [&](double length, double right, double left) {
    std::vector<QORMathPoint2D> places = getWing(length, right);
    for (const QORMathPoint2D& place : getWing(length, left))
      places.insert(places.begin() + 4, {width - place.x, place.y});
    return places;
  };
  enum { RightWing = 0, LeftWing = 6, Front = 7 };
  for (const auto& [length, right, left] : {std::tuple(3500.0, 120.0, 115.0), {1500.0, 135.0, 135.0}})
    for (const double degrees : {0.0, 25.0, right - 180, 180 - left})  // a wing lies level in the last two
      for (const bool isRight : {true, false})
        for (const bool isWingFirst : {false, true}) {
          SCOPED_TRACE(testing::Message()
                       << (isRight ? "right" : "left") << " of " << length << " at " << degrees << ", " << isWingFirst);
          const Plate abutment(draw(length, right, left), degrees);
          const Element &wing = abutment.edges[isRight ? RightWing : LeftWing], &front = abutment.edges[Front];
          const QORICst_var angle = abutment.Drive(CstAngle, isWingFirst ? wing : front, isWingFirst ? front : wing);
          constexpr double less = 10;
          angle->SetValue(abutment.Get(angle) + (abutment.Get(angle) > 90 ? -less : less));
          abutment.ExpectCorners(isRight ? draw(length, right - less, left) : draw(length, right, left - less));
        }
}

// Two rails of blinds in the corner of a bay window, seen from above, with a mitre between them.
TEST(SlantingEdges, EndARailSquarelyAlsoWhenItTurnsWithItsWall) {
  constexpr double length = 500, depth = 150;
  const auto draw = [](double degrees) -> std::vector<QORMathPoint2D> {
    const double radians = degrees * QORDegreeToRadian;
    const QORMathVector2D along(-std::cos(radians), -std::sin(radians));
    const QORMathPoint2D corner(1400, 0), end = corner + length * along;
    return {{0, 0},     corner, end, end - depth * Turned(along), {1400 - depth / std::tan(radians / 2), -depth},
            {0, -depth}};
  };
  const Plate rails(draw(140), 0);
  const std::vector<Element>& edges = rails.edges;
  rails.Join(rails.corners[1], rails.corners[4]);
  PlanScene::Fix(edges[0]);
  rails.Drive(CstLength, edges[1]);
  rails.Drive(CstDistance, edges[0], edges[4]);
  rails.Drive(CstDistance, edges[1], edges[3]);
  const QORICst_var angle = rails.Drive(CstAngle, edges[0], edges[1]);
  const double drawn = rails.Get(angle);
  for (const double degrees : {130, 115, 155}) {
    SCOPED_TRACE(degrees);
    angle->SetValue(drawn < 90 ? 180 - degrees : degrees);
    rails.ExpectCorners(draw(degrees));
  }
}

// An awning seen from the side: its arm turns about a joint at the wall. The wall goes on from there to the box, which
// the cloth hangs on, and stays straight.
TEST(SlantingEdges, TurnWithAnArmBesideAWallThatStays) {
  constexpr double length = 900;
  const auto getTip = [](double degrees) {
    return QORMathPoint2D(0, -length).Rotated({}, degrees * QORDegreeToRadian);
  };
  for (const bool isHeightGiven : {false, true})
    for (const double drawn : {50.0, 90.0, 110.0}) {
      SCOPED_TRACE(testing::Message() << drawn << (isHeightGiven ? ", with the height of the box" : ""));
      const PlanScene plan;
      const Element foot = plan.Point({0, -600}), joint = plan.Point({0, 0}), box = plan.Point({0, 1300}),
                    tip = plan.Point(getTip(drawn)), wall = plan.Join(foot, joint), above = plan.Join(joint, box),
                    arm = plan.Join(joint, tip);
      plan.Join(box, tip);
      PlanScene::Fix(wall);
      plan.Drive(CstLength, arm);
      if (isHeightGiven) plan.Drive(CstLength, above);
      const QORICst_var angle = plan.Drive(CstAngle, wall, arm);
      angle->SetValue(plan.Get(angle) - 25);  // it is measured from the wall above
      EXPECT_NEAR(plan.At(tip).DistanceTo(getTip(drawn + 25)), 0, Near);
      EXPECT_NEAR(plan.At(box).DistanceTo({0, 1300}), 0, Near);
    }
}

// A blind in a gable, whose head rail lies along the slope and is as thick when the blind gets higher.
TEST(SlantingEdges, OfARailStayAsFarApart) {
  constexpr double thickness = 40;
  const auto draw = [](double left, double right) -> std::vector<QORMathPoint2D> {
    return {{0, 0}, {1500, 0}, {1500, right - thickness}, {1500, right}, {0, left}, {0, left - thickness}};
  };
  for (const double degrees : {0.0, 25.0})
    for (const double right : {1000, 1200, 700}) {
      SCOPED_TRACE(testing::Message() << "1000 to " << right << ", turned by " << degrees);
      const Plate blind(draw(1000, right), degrees);
      blind.Join(blind.corners[2], blind.corners[5]);
      PlanScene::Fix(blind.corners[0]);
      blind.Drive(CstDistance, blind.edges[0], blind.corners[4])->SetValue(1050);
      blind.ExpectCorners(draw(1050, right + 50));
    }
}

// The rails along the middle of a bay window and its sides: they turn about their mitres, and nobody typed how long the
// middle one is.
TEST(SlantingEdges, TurnASideOfABayAndLeaveItsMiddle) {
  constexpr double width = 1500, length = 900, depth = 100, drawn = 140;
  const auto draw = [](double degrees) {
    std::vector<QORMathPoint2D> places;
    const auto add = [&](double angle, bool isLeft) {  // from the end of a side to the corner, and back inside
      const double radians = angle * QORDegreeToRadian;
      const QORMathVector2D along(-std::cos(radians), -std::sin(radians));
      const QORMathPoint2D corner(width, 0), end = corner + length * along;
      for (const QORMathPoint2D& place :
           {corner, end, end - depth * Turned(along), {width - depth / std::tan(radians / 2), -depth}})
        places.emplace_back(isLeft ? width - place.x : place.x, place.y);
    };
    add(degrees, false);
    add(drawn, true);
    std::reverse(places.begin() + 4, places.end());
    return places;
  };
  const Plate bay(draw(drawn), 0);
  bay.Join(bay.corners[0], bay.corners[3]);
  bay.Join(bay.corners[4], bay.corners[7]);
  PlanScene::Fix(bay.corners[7]);
  bay.Drive(CstLength, bay.edges[0]);
  bay.Drive(CstDistance, bay.edges[0], bay.edges[2]);
  const QORICst_var angle = bay.Drive(CstAngle, bay.edges[7], bay.edges[0]);
  const bool isInside = bay.Get(angle) > 90;
  for (const double degrees : {120, 155}) {
    SCOPED_TRACE(degrees);
    angle->SetValue(isInside ? degrees : 180 - degrees);
    bay.ExpectCorners(draw(degrees));
  }
}

TEST(SlantingEdges, OfAChamferGoAlongWithASideThatTurns) {
  const Plate plate({{0, 0}, {400, 0}, {400, 290}, {390, 300}, {0, 300}}, 0);
  const QORICst_var angle = plate.Drive(CstAngle, plate.edges[0], plate.edges[1]);
  const QORMathVector2D chamfer = plate.At(plate.corners[3]) - plate.At(plate.corners[2]);
  angle->SetValue(85);
  EXPECT_NEAR(plate.Get(angle), 85, Near);
  EXPECT_NEAR((plate.At(plate.corners[3]) - plate.At(plate.corners[2]) - chamfer).Norm(), 0, Near);
}

// The front of a worktop whose corners are both cut off. They are square to each other, but the front is no chamfer.
TEST(SlantingEdges, StayAsTheyAreWhenTheEdgeBetweenThemGetsLonger) {
  for (const double degrees : {0.0, 25.0})
    for (const double longer : {40, -200}) {
      SCOPED_TRACE(testing::Message() << longer << " at " << degrees);
      const auto getPlaces = [](double left) -> std::vector<QORMathPoint2D> {
        return {{left, 0}, {2400, 0}, {2400, 450}, {2250, 600}, {left + 150, 600}, {left, 450}};
      };
      const Plate worktop(getPlaces(0), degrees);
      worktop.Drive(CstLength, worktop.edges[3])->SetValue(2100 + longer);
      worktop.ExpectCorners(getPlaces(-longer));
    }
}

// So do the sides of a bay, whose front is no chamfer either: it stays as deep, and the wall that it steps out of in
// one line, whatever else has a size. The room may be as it was measured.
TEST(SlantingEdges, OfABayStayAsTheyAreWhenItsFrontGetsLonger) {
  const std::vector<QORMathPoint2D> square = {{0, 0},       {4500, 0},    {4500, 3550}, {2470, 3550},
                                              {2010, 4010}, {1010, 4010}, {550, 3550},  {0, 3550}},
                                    measured = {{0, 0},       {4506, 11},   {4497, 3561}, {2470, 3555},
                                                {2008, 4013}, {1010, 4010}, {552, 3549},  {-5, 3547}};
  for (const std::vector<QORMathPoint2D>& drawn : {square, measured})
    for (const double degrees : {0.0, 25.0})
      for (const std::vector<int>& given : {std::vector<int>{}, {2}, {2, 3}, {0, 1, 2, 3}})
        for (const double longer : {17, -60}) {
          SCOPED_TRACE(testing::Message() << longer << " at " << degrees << " beside " << testing::PrintToString(given)
                                          << (drawn == measured ? ", measured" : ""));
          const Plate room(drawn, degrees);
          for (const int wall : given) room.Drive(CstLength, room.edges[wall]);
          const QORMathVector2D front = drawn[5] - drawn[4];
          room.Drive(CstLength, room.edges[4])->SetValue(front.Norm() + longer);
          std::vector<QORMathPoint2D> places = drawn;
          for (const int moved : {5, 6}) places[moved] += longer * Unit(front);
          room.ExpectCorners(places);
        }
}

// Its corner moves, and not the walls of the room, whose ends can't slide.
TEST(SlantingEdges, OfABayLeaveTheRoomAloneWhenTheyGetAnotherAngleToItsFront) {
  const std::vector<QORMathPoint2D> drawn = {{0, 0},       {4500, 0},    {4500, 3550}, {3250, 3550},
                                             {2750, 4050}, {1750, 4050}, {1250, 3550}, {0, 3550}};
  const Plate room(drawn, 0);
  room.Line({2250, -300}, {2250, 4350});
  room.Drive(CstLength, room.edges[6]);
  room.Drive(CstAngle, room.edges[3], room.edges[4])->SetValue(49);
  const double wide = 500 / std::tan(49 * QORDegreeToRadian);
  std::vector<QORMathPoint2D> places = drawn;
  places[4].x = 3250 - wide;
  places[5].x = 1250 + wide;
  room.ExpectCorners(places);
}

// The slope of a gusset is longer than both edges beside it, and still it is no front between cut-off corners.
TEST(SlantingEdges, OfAGussetKeepTheirSlopeWhenTheyGetAnotherLength) {
  for (const double degrees : {0.0, 25.0})
    for (const double less : {5, -10}) {
      SCOPED_TRACE(testing::Message() << less << " less at " << degrees);
      const Plate bracket({{0, 0}, {80, 0}, {80, 10}, {40, 10}, {10, 40}, {10, 60}, {0, 60}}, degrees);
      bracket.Drive(CstLength, bracket.edges[3])->SetValue((30 - less) * std::numbers::sqrt2);
      bracket.ExpectCorners({{0, 0}, {80, 0}, {80, 10}, {40 - less, 10}, {10, 40 - less}, {10, 60}, {0, 60}});
    }
}

// It is an outline of its own, and one of its sides is upright. Whether it gets higher or lower, it stays on the plate
// that this is measured from.
TEST(SlantingEdges, OfAGussetTurnAndLeaveThePlateThatItStandsOn) {
  for (const double degrees : {0.0, 90.0, 25.0})
    for (const bool isPlateFixed : {false, true})
      for (const int first : {0, 1})
        for (const double height : {7, 11}) {
          SCOPED_TRACE(testing::Message() << height << " high at " << degrees << ", picked "
                                          << (first ? "last" : "first") << (isPlateFixed ? ", fixed" : ""));
          const std::vector<QORMathPoint2D> places = {{0, 0}, {100, 0}, {100, 6}, {0, 6}};
          const Plate plate(places, degrees), gusset({{30, 6}, {80, 6}, {36, 15}, {30, 15}}, degrees, plate);
          if (isPlateFixed) PlanScene::Fix(plate.edges[2]);
          const Element picks[] = {plate.edges[2], gusset.edges[2]};
          plate.Drive(CstDistance, picks[first], picks[1 - first])->SetValue(height);
          plate.ExpectCorners(places);
          gusset.ExpectCorners({{30, 6}, {80, 6}, {36, 6 + height}, {30, 6 + height}});
        }
}

// Its slope would have no room. What is left of its top keeps its length.
TEST(SlantingEdges, OfATallFootTurnAndLeaveThePlateThatItStandsOn) {
  for (const double degrees : {0.0, 25.0})
    for (const double height : {30, 40}) {
      SCOPED_TRACE(testing::Message() << height << " high at " << degrees);
      const std::vector<QORMathPoint2D> places = {{0, 0}, {150, 0}, {150, -25}, {0, -25}};
      const Plate plate(places, degrees), foot({{40, 0}, {70, 0}, {55, 20}, {47, 20}}, degrees, plate);
      plate.Drive(CstDistance, plate.edges[0], foot.edges[2])->SetValue(height);
      plate.ExpectCorners(places);
      foot.ExpectCorners({{40, 0}, {70, 0}});
      EXPECT_NEAR(PlanScene::GetSpan(foot.edges[2]).Norm(), 8, Near);
    }
}

// The foot of a bracket has a length and its place on the plate. Its top gets longer where its slope can turn.
TEST(SlantingEdges, OfABracketTurnBeforeItLeavesItsPlace) {
  for (const double degrees : {0.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const std::vector<QORMathPoint2D> places = {{0, 0}, {150, 0}, {150, -25}, {0, -25}};
    const Plate plate(places, degrees), bracket({{40, 0}, {70, 0}, {70, 20}, {62, 20}}, degrees, plate);
    plate.Drive(CstDistance, plate.edges[3], bracket.corners[0]);
    plate.Drive(CstLength, bracket.edges[0]);
    plate.Drive(CstLength, bracket.edges[2])->SetValue(12);
    plate.ExpectCorners(places);
    bracket.ExpectCorners({{40, 0}, {70, 0}, {70, 20}, {58, 20}});
  }
}

// No corner of this plot is square, and one of them is fixed. The boundary opposite goes away as it lies.
TEST(SlantingEdges, DoNotTurnWhenTheyAreMeasuredFromAFixedCorner) {
  const std::vector<QORMathPoint2D> places = {{0, 0}, {25000, 1300}, {23100, 31000}, {-2100, 28000}};
  for (const double degrees : {0.0, 25.0})
    for (const bool isCornerFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << "corner first " << isCornerFirst << " at " << degrees);
      const Plate plot(places, degrees);
      PlanScene::Fix(plot.edges[0]);
      const Element &corner = plot.corners[0], &boundary = plot.edges[2];
      const QORICst_var depth =
          isCornerFirst ? plot.Drive(CstDistance, corner, boundary) : plot.Drive(CstDistance, boundary, corner);
      depth->SetValue(30000);
      EXPECT_EQ(PlanScene::Get(depth), 30000);
      const QORMathVector2D drawn = places[3] - places[2],
                            now = PlanScene::At(plot.corners[3]) - PlanScene::At(plot.corners[2]);
      EXPECT_NEAR(drawn.GetOrientedAngleTo(now), plot.turn, 1e-9);
    }
}

// The walls behind this worktop are out of square, and so are its front and its end.
struct MeasuredWorktop : Plate {
  explicit MeasuredWorktop(double degrees) : Plate(GetPlaces(100), degrees) {}
  static std::vector<QORMathPoint2D> GetPlaces(double cutOff) {
    const QORMathPoint2D corner(2409, 612), left(0, 600), right(2400, 0);
    return {{0, 0}, right, corner + cutOff * Unit(right - corner), corner + cutOff * Unit(left - corner), left};
  }
};

TEST(SlantingEdges, CutMoreOffACornerThatIsNearlySquare) {
  for (const double degrees : {0.0, 25.0})
    for (const double cutOff : {130, 60}) {
      SCOPED_TRACE(testing::Message() << cutOff << " at " << degrees);
      const MeasuredWorktop worktop(degrees);
      const QORICst_var length = worktop.Drive(CstLength, worktop.edges[2]);
      length->SetValue(cutOff / 100 * PlanScene::Get(length));
      worktop.ExpectCorners(MeasuredWorktop::GetPlaces(cutOff));
    }
}

TEST(SlantingEdges, OfACutOffCornerTurnAndNotTheWorktop) {
  constexpr int end = 1, bevel = 2, front = 3;
  for (const double degrees : {0.0, 25.0})
    for (const auto& [first, second] : {std::pair(bevel, front), {front, bevel}, {bevel, end}, {end, bevel}}) {
      SCOPED_TRACE(testing::Message() << first << " and " << second << " at " << degrees);
      const MeasuredWorktop worktop(degrees);
      const QORICst_var angle = worktop.Drive(CstAngle, worktop.edges[first], worktop.edges[second]);
      const double typed = PlanScene::Get(angle) + 5;
      angle->SetValue(typed);
      EXPECT_NEAR(PlanScene::Get(angle), typed, Near);
      const std::vector<QORMathPoint2D> drawn = MeasuredWorktop::GetPlaces(100);
      const auto at = [&](int corner) { return worktop.At(worktop.corners[corner]).Rotated({}, -worktop.turn); };
      for (const int corner : {0, 1, 4}) EXPECT_NEAR(at(corner).DistanceTo(drawn[corner]), 0, Near);
      EXPECT_NEAR(Distance(at(2), {drawn[1], drawn[2]}), 0, Near);
      EXPECT_NEAR(Distance(at(3), {drawn[4], drawn[3]}), 0, Near);
    }
}

// With a right angle at the ridge, a longer rafter pushes squarely against the other one, which turns.
TEST(SlantingEdges, OfARoofLeaveItsWallsAlone) {
  const QORMathPoint2D corners[] = {{0, 0}, {108, 0}, {108, 71}, {54, 125}, {0, 71}};
  const PlanScene plan;
  std::vector<Element> points;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
  PlanScene::Fix(points[0]);
  for (const int i : {0, 1, 4}) plan.Join(points[i], points[(i + 1) % 5]);
  const Element ceiling = plan.Join(points[4], points[2]), left = plan.Join(points[3], points[4]),
                right = plan.Join(points[2], points[3]);
  for (const Element& given : {ceiling, left}) plan.Drive(CstLength, given);
  plan.Drive(CstLength, right)->SetValue(61);
  EXPECT_NEAR(plan.At(points[3]).DistanceTo(corners[2]), 61, 1e-6);
  for (const int i : {0, 1, 2, 4}) EXPECT_LT(plan.At(points[i]).DistanceTo(corners[i]), 1e-6) << i;
}

// They meet squarely, but no more so than those of another roof: how high the ridge is tells how they lie.
TEST(SlantingEdges, OfARoofAt45DegreesTurnWhenItsRidgeGetsHigher) {
  for (const double degrees : {0.0, 90.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate house({{0, 0}, {800, 0}, {800, 300}, {400, 700}, {0, 300}}, degrees);
    house.Drive(CstDistance, house.edges[4], house.edges[1]);
    for (const int wall : {1, 4}) house.Drive(CstLength, house.edges[wall]);
    house.Drive(CstDistance, house.edges[0], house.corners[3])->SetValue(760);
    house.ExpectCorners({{0, 0}, {800, 0}, {800, 300}, {400, 760}, {0, 300}});
  }
  for (const double degrees : {0.0, 90.0}) {
    SCOPED_TRACE(degrees);
    const Plate truss({{0, 0}, {800, 0}, {400, 400}}, degrees);
    truss.Drive(CstLength, truss.edges[0]);
    truss.Drive(CstDistance, truss.edges[0], truss.corners[2])->SetValue(420);
    truss.ExpectCorners({{0, 0}, {800, 0}, {400, 420}});
  }
}

// The block stays, and so does the right angle of the groove, unless its width is given too.
TEST(SlantingEdges, OfAVBlockLeaveItInItsPlaceWhenTheyLeadDeeper) {
  for (const double degrees : {0.0, 90.0, 25.0})
    for (const bool hasWidth : {false, true}) {
      SCOPED_TRACE(testing::Message() << degrees << (hasWidth ? " with its width" : ""));
      const Plate block({{0, 0}, {100, 0}, {100, 60}, {70, 60}, {50, 40}, {30, 60}, {0, 60}}, degrees);
      block.Drive(CstLength, block.edges[1]);
      if (hasWidth) block.Drive(CstDistance, block.corners[5], block.corners[3]);
      block.Drive(CstDistance, block.edges[0], block.corners[4])->SetValue(34);
      const double reach = hasWidth ? 20 : 26;
      block.ExpectCorners({{0, 0}, {100, 0}, {100, 60}, {50 + reach, 60}, {50, 34}, {50 - reach, 60}, {0, 60}});
    }
}

// A frame whose rafters stay as thick as they are: neither goes on in its line and takes its post along.
TEST(SlantingEdges, OfAPortalFrameTurnBetweenItsPostsWhenItsRidgeGetsHigher) {
  for (const double rise : {100, 300, 400}) {
    SCOPED_TRACE(rise);
    constexpr double post = 40, eaves = 300, higher = 20;
    const auto draw = [](double slope) -> std::vector<QORMathPoint2D> {
      const double ridge = eaves + 400 * slope, depth = post * std::hypot(1, slope),
                   inside = eaves + post * slope - depth;
      return {{0, 0},          {post, 0}, {post, inside}, {400, ridge - depth}, {800 - post, inside},
              {800 - post, 0}, {800, 0},  {800, eaves},   {400, ridge},         {0, eaves}};
    };
    const Plate frame(draw(rise / 400), 0);
    frame.Drive(CstDistance, frame.edges[9], frame.edges[6]);
    for (const int side : {6, 9}) frame.Drive(CstLength, frame.edges[side]);
    frame.Drive(CstDistance, frame.edges[0], frame.corners[8])->SetValue(eaves + rise + higher);
    frame.ExpectCorners(draw((rise + higher) / 400));
  }
}

// Both ends of its floor have a given length, so that turns: no rim sinks for another depth, nor for another length.
TEST(SlantingEdges, OfABasinTurnBeforeItsRimsLeaveTheirLine) {
  struct Basin {
    double shallow = 110, deep = 170, length = 800;
  };
  const auto draw = [](const Basin& basin) -> std::vector<QORMathPoint2D> {
    constexpr double wall = 30, slab = 25;
    const auto& [shallow, deep, length] = basin;
    const double from = 180, to = length - 220,
                 under = slab * std::tan(std::atan((deep - shallow) / (to - from)) / 2);  // beside a break of the floor
    return {{-wall, 0},
            {-wall, -shallow - slab},
            {from - under, -shallow - slab},
            {to - under, -deep - slab},
            {length + wall, -deep - slab},
            {length + wall, 0},
            {length, 0},
            {length, -deep},
            {to, -deep},
            {from, -shallow},
            {0, -shallow},
            {0, 0}};
  };
  const Basin rows[] = {{120, 170, 800}, {100, 170, 800}, {110, 190, 800},
                        {110, 150, 800}, {110, 170, 900}, {110, 170, 700}};
  for (const Basin& wanted : rows)
    for (const double degrees : {0.0, 90.0}) {
      SCOPED_TRACE(testing::Message() << wanted.shallow << " to " << wanted.deep << " in " << wanted.length << " at "
                                      << degrees);
      const Plate section(draw({}), degrees);
      const QORICst_var sizes[] = {section.Drive(CstDistance, section.edges[11], section.edges[9]),
                                   section.Drive(CstDistance, section.edges[5], section.edges[7]),
                                   section.Drive(CstDistance, section.edges[10], section.edges[6])};
      section.Drive(CstDistance, section.edges[10], section.corners[9]);
      section.Drive(CstDistance, section.edges[6], section.corners[8]);
      const double values[] = {wanted.shallow, wanted.deep, wanted.length};
      for (const int i : {0, 1, 2})
        if (section.Get(sizes[i]) != values[i]) sizes[i]->SetValue(values[i]);
      section.ExpectCorners(draw(wanted));
    }
}

// A floor with a fall over a level base is no flange that has to stay as slim: its rims stay in one line.
TEST(SlantingEdges, OfATrayTurnWhereItGetsDeeper) {
  const std::vector<QORMathPoint2D> drawn = {{-30, 0}, {-30, -195}, {830, -195}, {830, 0},
                                             {800, 0}, {800, -170}, {0, -110},   {0, 0}};
  enum { FarRim = 3, FarCorner = 5, Corner = 6, Rim = 7 };
  for (const int typed : {Corner, FarCorner})
    for (const double more : {10, -10}) {
      SCOPED_TRACE(testing::Message() << "corner " << typed << " by " << more);
      const Plate tray(drawn, 0);
      const QORICst_var depth = tray.Drive(CstDistance, tray.edges[Rim], tray.corners[Corner]),
                        farDepth = tray.Drive(CstDistance, tray.edges[FarRim], tray.corners[FarCorner]);
      const QORICst_var& size = typed == Corner ? depth : farDepth;
      size->SetValue(tray.Get(size) + more);
      std::vector<QORMathPoint2D> wanted = drawn;
      wanted[typed].y -= more;
      tray.ExpectCorners(wanted);
    }
}

// It stays as thick, like a level one, until both its ends have a depth.
TEST(SlantingEdges, OfATrayStayWhereTheyAreWhenItGetsHigher) {
  for (const double degrees : {0.0, 90.0}) {
    SCOPED_TRACE(degrees);
    const Plate tray({{0, 0}, {800, 0}, {800, 150}, {770, 150}, {770, 50}, {30, 30}, {30, 150}, {0, 150}}, degrees);
    tray.Drive(CstDistance, tray.edges[0], tray.edges[6])->SetValue(155);
    tray.ExpectCorners({{0, 0}, {800, 0}, {800, 155}, {770, 155}, {770, 50}, {30, 30}, {30, 155}, {0, 155}});
  }
}

// Both floors are level, and the base goes along with the one that gets another depth: neither rim does.
TEST(SlantingEdges, OfABasinTurnAboveItsLevelBase) {
  const std::vector<QORMathPoint2D> drawn = {{-30, 0},    {-30, -170}, {830, -170}, {830, 0},  {800, 0},
                                             {800, -150}, {550, -150}, {250, -130}, {0, -130}, {0, 0}};
  enum { FarRim = 3, Deep = 5, Shallow = 7, Rim = 9 };
  for (const int typed : {Deep, Shallow})
    for (const double more : {5, -5})
      for (const double degrees : {0.0, 90.0}) {
        SCOPED_TRACE(testing::Message() << "floor " << typed << " by " << more << " at " << degrees);
        const Plate basin(drawn, degrees);
        const QORICst_var shallow = basin.Drive(CstDistance, basin.edges[Rim], basin.edges[Shallow]),
                          deep = basin.Drive(CstDistance, basin.edges[FarRim], basin.edges[Deep]);
        const QORICst_var& size = typed == Deep ? deep : shallow;
        size->SetValue(basin.Get(size) + more);
        std::vector<QORMathPoint2D> wanted = drawn;
        for (const int end : {typed, typed + 1, 1, 2}) wanted[end].y -= more;
        basin.ExpectCorners(wanted);
      }
}

// Its legs begin on one line, and have given widths between them, like parking bays. But they stand at its ends.
TEST(SlantingEdges, OfAChannelLeaveItsLegsUprightWhenTheEndOfOneSlants) {
  const Plate channel({{0, 0}, {100, 0}, {100, 60}, {90, 60}, {90, 10}, {10, 10}, {10, 60}, {0, 60}}, 0);
  enum { End = 2, Inside = 3, OtherInside = 5, OtherOutside = 7 };
  for (const int face : {Inside, OtherInside})
    channel.Drive(CstDistance, channel.edges[OtherOutside], channel.edges[face]);
  channel.Drive(CstAngle, channel.edges[End], channel.edges[OtherInside])->SetValue(85);
  const double more = 10 * std::tan(5 * QORDegreeToRadian);
  channel.ExpectCorners({{0, 0}, {100, 0}, {100, 60}, {90, 60 + more}, {90, 10}, {10, 10}, {10, 60}, {0, 60}});
}

// The sides of the well in a wheel's rim are steeper, and nothing but their thickness is typed.
TEST(SlantingEdges, OfARimStayParallelWhenTheyGetThicker) {
  std::vector<QORMathPoint2D> places = {{0, 37},   {0, 24},   {36, 24},  {46, 0},   {193, 0},  {203, 24},
                                        {239, 24}, {239, 37}, {233, 37}, {233, 28}, {207, 28}, {197, 4},
                                        {42, 4},   {32, 28},  {6, 28},   {6, 37}};
  const Plate rim(places, 0);
  QORBaseUnknown_var origin, across, upwards;
  rim.view->GetSketch()->GetAxisSystem(origin, across, upwards);
  rim.Drive(CstLength, rim.edges[1]);
  rim.Drive(CstDistance, rim.corners[4], rim.corners[11], across)->SetValue(5);
  for (const int corner : {10, 11}) places[corner].x += 1;
  rim.ExpectCorners(places);
}

// Both end freely, so neither has to turn: the one that is cut longer gets thicker.
TEST(SlantingEdges, OfABentStripStayWhenOneOfItsEndsGetsLonger) {
  for (const double degrees : {0.0, 90.0}) {
    SCOPED_TRACE(degrees);
    const Plate strip({{0, 0}, {200, 150}, {400, 0}, {400, -30}, {200, 120}, {0, -30}}, degrees);
    strip.Drive(CstLength, strip.edges[2])->SetValue(36);
    strip.ExpectCorners({{0, 0}, {200, 150}, {400, 0}, {400, -36}, {196, 117}, {0, -30}});
  }
}

// However steep they are, its wings keep their slopes.
TEST(SlantingEdges, OfABentStripSlideAlongWhenItsBendMoves) {
  for (const double rise : {300.0, 390.0, 450.0})
    for (const double degrees : {0.0, 90.0}) {
      SCOPED_TRACE(testing::Message() << rise << " at " << degrees);
      const Plate strip({{0, 0}, {390, rise}, {780, 0}, {780, -30}, {390, rise - 30}, {0, -30}}, degrees);
      strip.Drive(CstDistance, strip.edges[2], strip.corners[1]);
      strip.Drive(CstDistance, strip.edges[2], strip.corners[4])->SetValue(371);
      const double up = 19 * rise / 390;
      strip.ExpectCorners({{19, 2 * up}, {390, rise + up}, {780, up}, {780, up - 30}, {409, rise - 30}, {19, -30}});
    }
}

// Nothing would be left of its eaves if the wall alone slid along below them: they go along.
TEST(SlantingEdges, OfARoofKeepTheirEavesWhenAWallMovesByAsMuch) {
  for (const double slope : {1.0, 0.8})
    for (const double degrees : {0.0, 90.0}) {
      SCOPED_TRACE(testing::Message() << slope << " at " << degrees);
      const double down = 40 * slope, eaves = 210 - down, top = eaves + 30, ridge = top + 440 * slope;
      const Plate house(
          {{0, 0}, {800, 0}, {800, 210}, {840, eaves}, {840, top}, {400, ridge}, {-40, top}, {-40, eaves}, {0, 210}},
          degrees);
      PlanScene::Fix(house.corners[5]);
      house.Drive(CstDistance, house.edges[8], house.corners[5])->SetValue(440);
      house.ExpectCorners({{-40, 0},
                           {800, 0},
                           {800, 210},
                           {840, eaves},
                           {840, top},
                           {400, ridge},
                           {-80, top - down},
                           {-80, eaves - down},
                           {-40, 210 - down}});
    }
}

// Its tip is measured from its tail, which moves.
TEST(SlantingEdges, LeaveTheTipOfAnArrowBetweenThem) {
  for (const double degrees : {0.0, 90.0, 25.0}) {
    SCOPED_TRACE(degrees);
    const Plate arrow({{0, 60}, {350, 60}, {350, 0}, {430, 100}, {350, 200}, {350, 140}, {0, 140}}, degrees);
    arrow.Drive(CstDistance, arrow.edges[6], arrow.corners[3]);
    arrow.Drive(CstLength, arrow.edges[0])->SetValue(300);
    arrow.ExpectCorners({{50, 60}, {350, 60}, {350, 0}, {480, 100}, {350, 200}, {350, 140}, {50, 140}});
  }
}

// It goes along with the wall that it is measured from, and no more than that.
TEST(SlantingEdges, LeaveTheRidgeOfAWiderHouseAsHighAsItIs) {
  for (const double ridge : {310.0, 300.0})  // squarely or not
    for (const double degrees : {0.0, 90.0, 25.0}) {
      SCOPED_TRACE(testing::Message() << ridge << " at " << degrees);
      const Plate house({{0, 0}, {380, 0}, {380, 120}, {190, ridge}, {0, 120}}, degrees);
      for (const int wall : {1, 4}) house.Drive(CstLength, house.edges[wall]);
      house.Drive(CstDistance, house.edges[4], house.corners[3]);
      house.Drive(CstDistance, house.edges[1], house.edges[4])->SetValue(399);
      house.ExpectCorners({{-19, 0}, {380, 0}, {380, 120}, {171, ridge}, {-19, 120}});
    }
}

// Its upper end slides along the roof on which it stands squarely.
TEST(SlantingEdges, OfARoofStayWhenItsSkylightGetsAnotherWidth) {
  std::vector<QORMathPoint2D> places = {{0, 0}, {800, 0}, {800, 300}, {640, 420}, {560, 480}, {400, 600}, {0, 300}};
  enum { LowerEnd = 3, UpperEnd = 4 };
  const Plate house(places, 0);
  const Element lower = house.Point({670, 460}), upper = house.Point({590, 520});
  for (const auto& [start, end] :
       {std::pair(house.corners[LowerEnd], lower), {lower, upper}, {upper, house.corners[UpperEnd]}})
    house.Join(start, end);
  house.Drive(CstLength, house.edges[LowerEnd])->SetValue(110);
  places[UpperEnd] += QORMathVector2D(-8, 6);
  house.ExpectCorners(places);
}

// The panel of a stair railing, whose lower corner is measured from the ground. Both stiles get longer at the top,
// although that leads to the lower corner too, all the way round.
TEST(SlantingEdges, LeaveTheGroundBelowAPanel) {
  for (const bool isSlopeGiven : {true, false})
    for (const int stile : {0, 1}) {
      if (stile == 0 && !isSlopeGiven) continue;  // the other one may go along
      SCOPED_TRACE(testing::Message() << "stile " << stile << (isSlopeGiven ? ", slope given" : ""));
      const std::vector<QORMathPoint2D> drawn = {{0, 950}, {1200, 1650}, {1200, 800}, {0, 100}};
      const Plate panel(drawn, 0);
      const Element ground = panel.Line({-300, 0}, {2000, 0});
      panel.Drive(CstDistance, ground, panel.corners[3]);
      if (isSlopeGiven) panel.Drive(CstAngle, ground, panel.edges[2]);
      const QORICst_var lengths[] = {panel.Drive(CstLength, panel.edges[3]), panel.Drive(CstLength, panel.edges[1])};
      lengths[stile]->SetValue(900);
      panel.ExpectCorners({{0, stile == 0 ? 1000.0 : 950.0}, {1200, stile == 1 ? 1700.0 : 1650.0}, drawn[2], drawn[3]});
      EXPECT_NEAR(PlanScene::At(ground).y, 0, Near);
    }
}

// The rail of a stair is cut upright at both ends. Neither does it become a wedge, nor leave its posts.
TEST(SlantingEdges, OfARailTurnTogether) {
  constexpr double length = 1450, slope = 35;
  enum Given { Nothing, Height, Thickness };
  const auto getRise = [](double degrees) { return length * std::tan(degrees * QORDegreeToRadian); };
  const std::vector<QORMathPoint2D> besideRail = {{-50, -80}, {0, -80}, {0, 1000}, {-50, 1000}};
  for (const double degrees : {0, 90})
    for (const double height : {50, 900})
      for (const double more : {3, -4})
        for (const int typedSide : {0, 2})
          for (const Given given : {Nothing, Height, Thickness}) {
            SCOPED_TRACE(testing::Message() << height << " high at " << degrees << ", side " << typedSide << " gets "
                                            << more << " degrees more, given " << given);
            const Plate rail({{0, 0}, {length, getRise(slope)}, {length, getRise(slope) + height}, {0, height}},
                             degrees),
                post(besideRail, degrees, rail);
            if (given == Height) rail.Drive(CstLength, rail.edges[3]);
            if (given == Thickness) rail.Drive(CstDistance, rail.edges[0], rail.edges[2]);
            const QORICst_var angle = rail.Drive(CstAngle, post.edges[1], rail.edges[typedSide]);
            const double drawn = PlanScene::Get(angle);
            angle->SetValue(drawn < 90 ? drawn - more : drawn + more);
            const double stretch = std::cos(slope * QORDegreeToRadian) / std::cos((slope + more) * QORDegreeToRadian),
                         now = given == Thickness ? stretch * height : height;
            const QORMathVector2D left = rail.At(rail.corners[0]).Rotated({}, -rail.turn) - QORMathPoint2D();
            EXPECT_NEAR(left.x, 0, Near);
            rail.ExpectCorners({{0, left.y},
                                {length, left.y + getRise(slope + more)},
                                {length, left.y + getRise(slope + more) + now},
                                {0, left.y + now}});
            post.ExpectCorners(besideRail);
          }
}

// A level bar is cut at one angle at both ends, until one of them gets another.
TEST(SlantingEdges, OfABarTurnEachByItself) {
  for (const double degrees : {0, 90}) {
    const Plate bar({{0, 0}, {1000, 0}, {1050, 50}, {50, 50}}, degrees);
    bar.Drive(CstAngle, bar.edges[0], bar.edges[1])->SetValue(60);
    bar.ExpectCorners({{0, 0}, {1000, 0}, {1000 + 50 / std::tan(60 * QORDegreeToRadian), 50}, {50, 50}});
  }
}

// The upper rail is measured from the lower one.
TEST(SlantingEdges, OfTwoRailsTurnTogether) {
  constexpr double length = 1450, thickness = 50;
  const auto draw = [](double bottom, double rise) -> std::vector<QORMathPoint2D> {
    return {{0, bottom}, {length, bottom + rise}, {length, bottom + rise + thickness}, {0, bottom + thickness}};
  };
  const auto getRise = [](double degrees) { return length * std::tan(degrees * QORDegreeToRadian); };
  for (const double slope : {38, 31}) {
    const Plate lower(draw(80, getRise(35)), 0), upper(draw(900, getRise(35)), 0, lower);
    const Element ground = lower.Line({-500, 0}, {2000, 0});
    lower.Drive(CstDistance, lower.edges[2], upper.edges[0]);
    lower.Drive(CstAngle, ground, lower.edges[0])->SetValue(slope);
    lower.ExpectCorners(draw(80, getRise(slope)));
    const double apart = 770 * std::cos(35 * QORDegreeToRadian) / std::cos(slope * QORDegreeToRadian);
    upper.ExpectCorners(draw(80 + thickness + apart, getRise(slope)));
  }
}

// A solar module on its roof, from the side: whichever way its edges were drawn, its foot stays.
TEST(SlantingEdges, GetLongerAwayFromTheRoofOnWhichTheyStand) {
  const double radians = 15 * QORDegreeToRadian;
  const QORMathVector2D along = Towards(radians), upwards = Turned(along);
  const QORMathPoint2D foot(1000, 0);
  for (const bool isDownwards : {false, true})
    for (const bool isUpperTyped : {false, true}) {
      SCOPED_TRACE(testing::Message() << (isUpperTyped ? "upper" : "lower") << " edge, drawn "
                                      << (isDownwards ? "downwards" : "upwards"));
      const PlanScene plan;
      const Element roof = plan.Join(plan.Point({0, 0}), plan.Point({9000, 0}));
      const Element low[] = {plan.Point(foot), plan.Point(foot + 30 * upwards)},
                    high[] = {plan.Point(foot + 1134 * along), plan.Point(foot + 1134 * along + 30 * upwards)};
      Element edges[2];
      for (const int i : {0, 1}) edges[i] = isDownwards ? plan.Join(high[i], low[i]) : plan.Join(low[i], high[i]);
      plan.Join(low[0], low[1]);
      plan.Join(high[0], high[1]);
      plan.Drive(CstAngle, roof, edges[0]);
      const QORICst_var length = plan.Drive(CstLength, edges[isUpperTyped]);
      for (const double typed : {1052.0, 1303.0}) {
        length->SetValue(typed);
        EXPECT_NEAR(plan.Read(roof, 1), 0, Near) << typed;
        EXPECT_NEAR(plan.At(low[0]).DistanceTo(foot), 0, Near) << typed;
        EXPECT_NEAR(plan.At(high[0]).DistanceTo(foot + typed * along), 0, Near) << typed;
      }
    }
}

// The stand below it, whose carrier was drawn from its foot or down to it: the base stays on the roof.
TEST(SlantingEdges, GetLongerAwayFromTheAngleOfAStand) {
  const auto list = [](double length, bool isDownwards) -> std::vector<QORMathPoint2D> {
    const double radians = 15 * QORDegreeToRadian;
    const QORMathPoint2D top(length * std::cos(radians), length * std::sin(radians)), below(top.x, 0);
    if (isDownwards) return {{0, 0}, below, top};
    return {{0, 0}, top, below};
  };
  for (const double degrees : {0.0, 90.0})
    for (const bool isDownwards : {false, true}) {
      SCOPED_TRACE(testing::Message() << "drawn " << (isDownwards ? "downwards" : "upwards") << ", at " << degrees);
      const Plate stand(list(1200, isDownwards), degrees);
      const Element &carrier = stand.edges[isDownwards ? 2 : 0], &base = stand.edges[isDownwards ? 0 : 2];
      stand.Drive(CstAngle, base, carrier);
      const QORICst_var length = stand.Drive(CstLength, carrier);
      for (const double typed : {1052.0, 1700.0}) {
        length->SetValue(typed);
        stand.ExpectCorners(list(typed, isDownwards));
      }
    }
}

// Nothing leaves the floor, so the angle of its far side doesn't hold it there.
TEST(SlantingEdges, GetLongerAwayFromAWallAlongTheFloor) {
  for (const bool isTowardsWall : {false, true}) {
    SCOPED_TRACE(isTowardsWall ? "drawn towards the wall" : "drawn away from it");
    const PlanScene plan;
    const Element floor = plan.Join(plan.Point({-30, 0}), plan.Point({150, 0})),
                  wall = plan.Join(plan.Point({-30, -20}), plan.Point({-30, 100}));
    const Element foot = plan.Point({0, 0}), far = plan.Point({80, 0}), top = plan.Point({80, 50});
    const Element base = isTowardsWall ? plan.Join(far, foot) : plan.Join(foot, far), side = plan.Join(far, top);
    plan.Join(top, foot);
    plan.Drive(CstAngle, floor, side);
    plan.Drive(CstDistance, wall, foot);
    plan.Drive(CstLength, base)->SetValue(72);
    EXPECT_NEAR(plan.Read(wall, 0), -30, Near);
    EXPECT_NEAR(plan.At(foot).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(plan.At(far).DistanceTo({72, 0}), 0, Near);
  }
}

// Both its sides have their lengths, and the left one its distance from a wall.
TEST(SlantingEdges, ComeBackToASquarePlateWhenOneIsDragged) {
  const PlanScene plan;
  const Element wall = plan.Join(plan.Point({-30, -20}), plan.Point({-30, 100}));
  const QORMathPoint2D places[] = {{0, 0}, {100, 0}, {100, 60}, {0, 60}};
  std::vector<Element> corners, edges;
  for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
  for (const int i : {0, 1, 2, 3}) edges.push_back(plan.Join(corners[(i + 1) % 4], corners[i]));
  plan.Drive(CstDistance, wall, corners[0]);
  for (const int side : {3, 1}) plan.Drive(CstLength, edges[side]);
  QORSketchServices::Transform(edges[0], QORMathTransformation2D({}, {5, -5}));
  QORUpdateContainer(plan.GetContainer());
  for (const int i : {0, 1, 2, 3}) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(places[i]), 0, 1e-6) << i;
}

TEST(SlantingEdges, LeaveTheTieBeamBelowRaftersWithATypedAngle) {
  const PlanScene plan;
  const Element feet[] = {plan.Point({0, 0}), plan.Point({100, 0})}, ridge = plan.Point({50, 30});
  plan.Join(feet[0], feet[1]);
  const Element rafter = plan.Join(feet[0], ridge), other = plan.Join(feet[1], ridge);
  plan.Drive(CstAngle, rafter, other);
  plan.Drive(CstLength, rafter)->SetValue(64);
  EXPECT_NEAR(plan.At(feet[0]).DistanceTo({0, 0}), 0, Near);
  EXPECT_NEAR(plan.At(feet[1]).DistanceTo({100, 0}), 0, Near);
}

// The cushion of a billiard table, as deep as it is, which has to move since what it is measured from can't.
TEST(SlantingEdges, GoAlongWithACushionThatIsPickedFirst) {
  const std::vector<QORMathPoint2D> drawn = {{20, 50}, {180, 50}, {160, 70}, {40, 70}};
  for (const double degrees : {0.0, 25.0, 90.0})
    for (const int measured : {0, 2})
      for (const double way : {30, -20}) {
        SCOPED_TRACE(testing::Message() << "edge " << measured << " by " << way << " at " << degrees);
        const Plate cushion(drawn, degrees);
        const Element frame = cushion.Line({0, 0}, QORMathPoint2D(200, 0).Rotated({}, cushion.turn));
        PlanScene::Fix(frame);
        cushion.Drive(CstDistance, cushion.edges[0], cushion.edges[2]);
        cushion.Drive(CstDistance, cushion.edges[measured], frame)->SetValue(drawn[measured].y + way);
        std::vector<QORMathPoint2D> moved = drawn;
        for (QORMathPoint2D& corner : moved) corner.y += way;
        cushion.ExpectCorners(moved);
      }
}

// Two cushions with a pocket between them. Both corners beside it lie as far to the left as any other.
TEST(SlantingEdges, OfCushionsOnBothSidesOfAPocketGetShorterTogether) {
  const std::vector<QORMathPoint2D> drawn = {{-50, -240}, {-50, -50}, {0, -70}, {0, -230}};
  const Plate lower(drawn, 0);
  std::vector<Element> corners, edges;
  for (const QORMathPoint2D& place : drawn) corners.push_back(lower.Point({place.x, -place.y}));
  for (std::size_t i = 0; i < corners.size(); ++i)
    edges.push_back(lower.Join(corners[(i + 1) % corners.size()], corners[i]));
  lower.Arc(corners[1], lower.corners[1], QORMathPoint2D(-50, 0));
  lower.Drive(CstDistance, edges[0], edges[2])->SetValue(45);
  lower.ExpectCorners({{-50, -240}, {-50, -50}, {-5, -68}, {-5, -231}});
}

// Each rib of a canopy has its angle to the one before it. They turn about the hub, also the one that is upright, and
// the base stays level.
TEST(SlantingEdges, OfACanopyTurnAboveItsBase) {
  constexpr double radius = 800, more = 2;
  for (const std::vector<double>& drawn : {std::vector<double>{45, 90}, {45, 90, 135}, {30, 60, 90, 120, 150}})
    for (std::size_t typed = 0; typed < drawn.size(); ++typed) {
      SCOPED_TRACE(testing::Message() << "rib " << typed << " of " << drawn.size());
      const PlanScene plan;
      const auto getTip = [](double degrees) {
        return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
      };
      const Element hub = plan.Point({0, 0}), left = plan.Point(getTip(180)), right = plan.Point(getTip(0));
      plan.Join(left, hub);
      std::vector<Element> ribs = {plan.Join(hub, right)}, tips = {right};
      std::vector<QORICst_var> angles;
      for (const double degrees : drawn) {
        tips.push_back(plan.Point(getTip(degrees)));
        ribs.push_back(plan.Join(hub, tips.back()));
      }
      tips.push_back(left);
      for (std::size_t i = 0; i + 1 < tips.size(); ++i) plan.Arc(tips[i], tips[i + 1], hub);
      for (std::size_t i = 0; i < drawn.size(); ++i) angles.push_back(plan.Drive(CstAngle, ribs[i], ribs[i + 1]));
      angles[typed]->SetValue(drawn[0] + more);
      EXPECT_NEAR(plan.At(left).DistanceTo(getTip(180)), 0, Near);
      EXPECT_NEAR(plan.At(right).DistanceTo(getTip(0)), 0, Near);
      for (std::size_t i = 0; i < drawn.size(); ++i)
        EXPECT_NEAR(plan.At(tips[i + 1]).DistanceTo(getTip(drawn[i] + (i < typed ? 0 : more))), 0, Near) << "rib " << i;
    }
}

// Its floors are measured from each other. A wall with an angle of its own stays, also beside a centre line.
TEST(SlantingEdges, OfATowerTurnAndLeaveItsFloorsLevel) {
  constexpr double heights[] = {0, 2500, 5200, 8000}, foot = 3000, drawn = 80, typed = 83;
  const auto getPlace = [](double height, double degrees, int side) {
    return QORMathPoint2D(side * (foot - height / std::tan(degrees * QORDegreeToRadian)), height);
  };
  for (const bool hasAxis : {false, true})
    for (const bool isOtherGiven : {false, true}) {
      SCOPED_TRACE(testing::Message() << "axis " << hasAxis << ", other wall given " << isOtherGiven);
      const PlanScene plan;
      std::vector<Element> left, right, floors, walls;
      for (const double height : heights) {
        left.push_back(plan.Point(getPlace(height, drawn, -1)));
        right.push_back(plan.Point(getPlace(height, drawn, 1)));
        floors.push_back(plan.Join(left.back(), right.back()));
        if (floors.size() == 1) continue;
        for (const std::vector<Element>& side : {left, right})
          walls.push_back(plan.Join(side[side.size() - 2], side.back()));
        plan.Drive(CstDistance, floors[floors.size() - 2], floors.back());
      }
      if (hasAxis) plan.CentreLine({0, -500}, {0, 9000});
      plan.Fix(left[0]);
      if (isOtherGiven) plan.Drive(CstAngle, floors[0], walls[1]);
      plan.Drive(CstAngle, floors[0], walls[0])->SetValue(typed);
      for (std::size_t i = 0; i < std::size(heights); ++i) {
        EXPECT_NEAR(plan.At(left[i]).DistanceTo(getPlace(heights[i], typed, -1)), 0, Near) << i;
        const double other = hasAxis && !isOtherGiven ? typed : drawn;
        EXPECT_NEAR(plan.At(right[i]).DistanceTo(getPlace(heights[i], other, 1)), 0, Near) << i;
      }
    }
}

}  // namespace

// Seen from their ends, one above the other. Some slid aside by most of the way that they had to go up or down.
TEST(SlantingEdges, OfLouvresGoStraightUpOrDownToAnotherPlace) {
  constexpr double Height = 60, Pitch = 40;
  const std::vector<QORMathPoint2D> section = {{0, 0}, {42, 0}, {42, 8}, {0, 8}};
  for (const double degrees : {40, 135})
    for (const double way : {-12, 15}) {
      SCOPED_TRACE(testing::Message() << "at " << degrees << " degrees, moved by " << way);
      const PlanScene plan;
      const Element sill = plan.Line({0, 0}, {45, 0}), stile = plan.Line({0, 0}, {0, 400});
      for (const Element& fixed : {sill, stile}) plan.Fix(fixed);
      QORBaseUnknown_var origin, across, upwards;
      plan.view->GetSketch()->GetAxisSystem(origin, across, upwards);
      std::vector<Plate> louvres;
      std::vector<std::vector<QORMathPoint2D>> wanted;
      for (int i = 0; i < 3; ++i) {
        const auto place = [&, turn = degrees * QORDegreeToRadian](double height) {
          std::vector<QORMathPoint2D> places;
          for (const QORMathPoint2D& corner : section)
            places.push_back(corner.Rotated({}, turn) + QORMathVector2D(40, height + i * Pitch));
          return places;
        };
        const Plate& louvre = louvres.emplace_back(place(Height), 0, plan);
        wanted.push_back(place(Height + way));
        for (const int size : {0, 1}) plan.Drive(CstLength, louvre.edges[size]);
        plan.Drive(CstAngle, stile, louvre.edges[0]);
        if (i > 0) plan.Drive(CstDistance, louvres[i - 1].corners[0], louvre.corners[0], upwards);
      }
      plan.Drive(CstDistance, sill, louvres[0].corners[0])->SetValue(Height + way);
      for (std::size_t i = 0; i < louvres.size(); ++i) louvres[i].ExpectCorners(wanted[i]);
    }
}
