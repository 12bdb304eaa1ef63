// Sections of extruded profiles: thin walls, and corners that are nearly all round.
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <set>

#include "tests/sketch/plan_scene.h"

namespace {

// Draws outlines with PlanScene, puts sizes on them with Drive, types other values with SetValue,
// and checks where corners and edges end up. Section turns a list of corners with radii into
// points, edges and arcs, and Strip works out such a list from one face of a bent strip and its
// thickness. Edges are numbered by the corner that they start at, and the tests pick and check
// them by that number. The sizes on one scene act together, so those that should hold are driven
// before the value that puts them to the test is typed. What is expected is either a place worked
// out by hand, a second drawing with the wanted corners, or a rule such as walls of even
// thickness.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// The outline is closed: the last edge leads back to corner 0. It is drawn once, by the
// constructor. After that the lists just give access to the elements, whose places are read from
// the scene again after a size has moved them.
struct Section : PlanScene {
  struct Corner {
    QORMathPoint2D place;
    // At 0 the corner is sharp: both of its edges end in the same point, and it gets no entry in
    // bends.
    double radius = 0;
  };
  std::vector<Element> edges;  // each from its corner to the next one
  // Sharp corners are left out, so these numbers aren't those of the corners. With only corners 2
  // and 4 round, bends[0] lies at corner 2 and bends[1] at corner 4.
  std::vector<Element> bends;  // of the round corners

  // Takes two passes. The first one sets the points at which the edges arrive at and leave each
  // corner, with an arc between them where it is round. The second one joins them, since an edge
  // needs the arriving point of the next corner. Neighbouring corners mustn't coincide, as there
  // would be no direction from one to the other.
  explicit Section(const std::vector<Corner>& corners) {
    const std::size_t count = corners.size();
    std::vector<Element> arriving, leaving;
    for (std::size_t i = 0; i < count; ++i) {
      const auto& [place, radius] = corners[i];
      // Both point away from the corner, so that the angle between them is the one that its edges
      // enclose. Adding count before taking 1 off keeps the unsigned index from running below 0 at
      // corner 0.
      const QORMathVector2D back = Unit(corners[(i + count - 1) % count].place - place),
                            on = Unit(corners[(i + 1) % count].place - place);
      const double half = std::acos(back * on) / 2;
      // The arc touches the edge at radius / tan(half) from the corner. At a square corner in (0,
      // 0) with radius 3, half is 45 degrees, so the edges end at (0, 3) and (3, 0).
      arriving.push_back(Point(place + radius / std::tan(half) * back));
      // A sharp corner hands the same point element to both edges. Two points at one place could
      // part as soon as a size moves one of them.
      leaving.push_back(radius > 0 ? Point(place + radius / std::tan(half) * on) : arriving[i]);
      if (radius == 0) continue;
      // The centre lies on the bisector, at radius / sin(half) from the corner: 3 / sin 45 along
      // (1, 1) is (3, 3) in the example above. Where the outline runs straight on, back and on
      // cancel out and there is no bisector, so a round corner needs a real turn.
      const QORMathPoint2D centre = place + radius / std::sin(half) * Unit(back + on);
      // The ends change places at a right turn, so that the arc runs the same way about its centre
      // at both kinds of turn. Otherwise it would be the rest of the circle that is drawn there.
      const bool isLeftTurn = Cross(on, back) > 0;
      bends.push_back(Arc(isLeftTurn ? arriving[i] : leaving[i], isLeftTurn ? leaving[i] : arriving[i], centre));
    }
    // Goes from the leaving point of one corner to the arriving point of the next, so an edge
    // between round corners is shorter than the distance of those corners.
    for (std::size_t i = 0; i < count; ++i) edges.push_back(Join(leaving[i], arriving[(i + 1) % count]));
  }
  void DrillBends(double radius) const {  // about their centres
    for (const Element& bend : bends) {
      const Element centre = Point(At(bend));
      // The constructor gives the arc just a place for its centre. Here it gets a point element,
      // which the hole uses as well, so that bend and hole are tied to each other by one point.
      QORFields(bend).SetObject("Center", centre);
      Hole(centre, radius);
    }
  }
  // Hides the function of the same name in PlanScene, which takes an element. That is why it has
  // to be called by its full name here.
  QORMathVector2D GetSpan(int edge) const { return PlanScene::GetSpan(edges[edge]); }
  // Crosses the lines of the edge that arrives and the one that leaves. Those mustn't be parallel,
  // or the divisor is 0. At a sharp corner the result is the corner itself.
  QORMathPoint2D GetCorner(int corner) const {  // where its edges would meet if it weren't round
    const std::size_t before = (corner + edges.size() - 1) % edges.size();
    const QORMathVector2D way = GetSpan(before), next = GetSpan(corner);
    const QORMathPoint2D start = At(edges[before]);
    // Goes from the start of the arriving edge along it, by the share at which it meets the other
    // line. With way (10, 0) from (0, 0) and next (0, 5) from (12, 1), the share is 60 / 50, and
    // the corner lies at (12, 0).
    return start + Cross(At(edges[corner]) - start, next) / Cross(way, next) * way;
  }
};

// A channel with short lips, which is as thick all around.
std::vector<Section::Corner> DrawShortLipped(double thickness) {
  // Where the inner faces of the right wall and of the lips lie: at 95 and 45 for a thickness of
  // 5. It has to be less than 20, as the lips end at 80 and 20 and the walls would reach past them
  // otherwise.
  const double right = 100 - thickness, top = 50 - thickness;
  return {{{0, 0}},           {{100, 0}},     {{100, 50}},          {{80, 50}},
          {{80, top}},        {{right, top}}, {{right, thickness}}, {{thickness, thickness}},
          {{thickness, top}}, {{20, top}},    {{20, 50}},           {{0, 50}}};
}

// Nobody has given how thick they are.
TEST(Extrusions, KeepTheirWallsWhenTheyGetWiderOrHigher) {
  // A corner without a second value is sharp. The rows further down refer to these lists by
  // number: edge 0 of the channel is its lower face from corner 0 to 1, edge 2 the top of its
  // right wall and edge 4 its inner floor.
  const std::vector<Section::Corner> channel = {{{0, 0}},  {{100, 0}}, {{100, 50}}, {{95, 50}},
                                                {{95, 5}}, {{5, 5}},   {{5, 50}},   {{0, 50}}},
                                     lipped = {{{0, 0}},  {{60, 0}},  {{60, 15}}, {{57, 15}}, {{57, 3}},  {{3, 3}},
                                               {{3, 37}}, {{57, 37}}, {{57, 25}}, {{60, 25}}, {{60, 40}}, {{0, 40}}},
                                     beam = {{{0, 0}},    {{60, 0}},  {{60, 5}}, {{33, 5}},  {{33, 95}}, {{60, 95}},
                                             {{60, 100}}, {{0, 100}}, {{0, 95}}, {{27, 95}}, {{27, 5}},  {{0, 5}}},
                                     came = {{{0, 0}},    {{100, 0}}, {{100, 12}}, {{57, 12}}, {{57, 48}}, {{100, 48}},
                                             {{100, 60}}, {{0, 60}},  {{0, 48}},   {{43, 48}}, {{43, 12}}, {{0, 12}}},
                                     comb = {{{0, 0}},   {{63, 0}},  {{63, 37}}, {{54, 37}}, {{54, 9}}, {{36, 9}},
                                             {{36, 37}}, {{27, 37}}, {{27, 9}},  {{9, 9}},   {{9, 37}}, {{0, 37}}},
                                     rolled = {{{0, 0}},       {{50, 0}},     {{50, 7}, 4}, {{6, 10.5}, 8},
                                               {{6, 89.5}, 8}, {{50, 93}, 4}, {{50, 100}},  {{0, 100}}},
                                     guide = {{{-45, 0}}, {{45, 0}},  {{45, 8}},  {{5, 11}},  {{5, 29}},  {{8, 29}},
                                              {{8, 62}},  {{-8, 62}}, {{-8, 29}}, {{-5, 29}}, {{-5, 11}}, {{-45, 8}}},
                                     tower = {{{-250, 0}},     {{0, 0}},       {{0, 12000}}, {{-200, 12000}},
                                              {{-200, 11900}}, {{-30, 11900}}, {{-30, 120}}, {{-250, 120}}},
                                     column = {{{-250, 0}}, {{250, 0}},   {{250, 100}}, {{15, 100}},
                                               {{15, 800}}, {{-15, 800}}, {{-15, 100}}, {{-250, 100}}},
                                     shortLipped = DrawShortLipped(5),
                                     rail = {{{0, 0}},  {{60, 0}}, {{60, 20}}, {{38, 20}}, {{38, 18}}, {{58, 18}},
                                             {{58, 2}}, {{2, 2}},  {{2, 18}},  {{22, 18}}, {{22, 20}}, {{0, 20}}},
                                     top = {{{0, 0}},     {{0, -40}},   {{20, -40}},  {{20, -38}},
                                            {{2, -38}},   {{2, -2}},    {{698, -2}},  {{698, -38}},
                                            {{685, -38}}, {{685, -40}}, {{700, -40}}, {{700, 0}}},
                                     thickRail = {{{0, 0}},  {{30, 0}}, {{30, 20}}, {{18, 20}}, {{18, 15}}, {{25, 15}},
                                                  {{25, 5}}, {{5, 5}},  {{5, 15}},  {{12, 15}}, {{12, 20}}, {{0, 20}}},
                                     shortLippedRound = {{{0, 0}, 3}, {{100, 0}, 3}, {{100, 50}, 3}, {{80, 50}},
                                                         {{80, 45}},  {{95, 45}},    {{95, 5}},      {{5, 5}},
                                                         {{5, 45}},   {{20, 45}},    {{20, 50}},     {{0, 50}, 3}},
                                     heatSink = {{{0, 0}},   {{89, 0}},  {{89, 54}}, {{81, 54}}, {{81, 8}},  {{62, 8}},
                                                 {{62, 54}}, {{54, 54}}, {{54, 8}},  {{35, 8}},  {{35, 54}}, {{27, 54}},
                                                 {{27, 8}},  {{8, 8}},   {{8, 54}},  {{0, 54}}};
  // Rebated at their ends.
  const std::vector<Section::Corner> housing = {{{0, 0}, 60}, {{900, 0}, 60}, {{900, 280}},    {{890, 280}},
                                                {{890, 265}}, {{880, 265}},   {{880, 20}, 10}, {{20, 20}, 10},
                                                {{20, 265}},  {{10, 265}},    {{10, 280}},     {{0, 280}}},
                                     board = {{{0, 0}},    {{1000, 0}}, {{1000, 30}}, {{960, 30}},
                                              {{960, 60}}, {{-40, 60}}, {{-40, 30}},  {{0, 30}}};
  // Each row names two parallel edges, the direction in which the far one goes when their distance
  // grows, and the corners that go along. In all rows the edge that is picked first stays where it
  // is. Picking the tower's edges the other way round therefore moves its other end.
  const struct {
    const char* name;
    const std::vector<Section::Corner>& corners;
    int first, second;
    QORMathVector2D way;
    // The corners that aren't listed have to stay. In the comb only the floor of the measured gap
    // goes down, from 9 to 1 when its depth grows from 28 to 36, while the other gap keeps its
    // floor at 9.
    std::set<int> moved;  // edges, each by its start
  } rows[] = {{"higher channel", channel, 0, 2, {0, 1}, {2, 3, 6, 7}},
              {"wider channel", channel, 7, 1, {1, 0}, {1, 2, 3, 4}},
              {"wider lipped channel", lipped, 11, 1, {1, 0}, {1, 2, 3, 4, 7, 8, 9, 10}},
              {"higher lipped channel", lipped, 0, 10, {0, 1}, {6, 7, 8, 9, 10, 11}},
              {"higher channel with short lips", shortLipped, 0, 2, {0, 1}, {2, 3, 4, 5, 8, 9, 10, 11}},
              {"higher round channel with short lips", shortLippedRound, 0, 2, {0, 1}, {2, 3, 4, 5, 8, 9, 10, 11}},
              {"higher rail", thickRail, 0, 2, {0, 1}, {2, 3, 4, 5, 8, 9, 10, 11}},
              {"wider channel with short lips", shortLipped, 11, 1, {1, 0}, {1, 2, 3, 4, 5, 6}},
              {"wider curtain rail", rail, 11, 1, {1, 0}, {1, 2, 3, 4, 5, 6}},
              {"longer worktop", top, 0, 10, {1, 0}, {6, 7, 8, 9, 10, 11}},
              {"wider housing", housing, 11, 1, {1, 0}, {1, 2, 3, 4, 5, 6}},
              {"higher housing", housing, 0, 2, {0, 1}, {2, 3, 4, 5, 8, 9, 10, 11}},
              {"housing with another rebate for its lid", housing, 2, 4, {0, -1}, {4, 5, 8, 9}},
              {"housing with a thicker wall", housing, 11, 7, {1, 0}, {7, 8}},
              {"longer board with half laps", board, 5, 1, {1, 0}, {1, 2, 3, 4}},
              {"higher beam", beam, 0, 6, {0, 1}, {4, 5, 6, 7, 8, 9}},
              {"higher lead came", came, 0, 6, {0, 1}, {4, 5, 6, 7, 8, 9}},
              {"comb with a deeper gap", comb, 2, 4, {0, -1}, {4, 5}},
              {"higher rolled channel", rolled, 0, 6, {0, 1}, {4, 5, 6, 7}},
              {"wider rolled channel", rolled, 7, 1, {1, 0}, {1, 2, 5, 6}},
              {"heat sink with longer fins", heatSink, 2, 4, {0, -1}, {0, 1, 4, 5, 8, 9, 12, 13}},
              {"longer tube with thick flanges, in section", tower, 0, 2, {0, 1}, {2, 3, 4, 5}},
              {"the same, upwards", tower, 2, 0, {0, -1}, {0, 1, 6, 7}},
              {"longer column on a thick base", column, 4, 0, {0, -1}, {0, 1, 2, 3, 6, 7}},
              {"wider guide rail", guide, 11, 1, {1, 0}, {1, 2}}};
  // A new scene is drawn for each row and for each sign, so that no result depends on an earlier
  // one. The corners are held by reference, and the lists above outlive the rows.
  for (const auto& [name, corners, first, second, way, moved] : rows)
    for (const double more : {8, -8}) {
      SCOPED_TRACE(testing::Message() << name << ", by " << more);
      const Section section(corners);
      // It is the only size on the outline. What keeps walls, lips and flanges as they are has to
      // come from the shape alone.
      const QORICst_var size = section.Drive(CstDistance, section.edges[first], section.edges[second]);
      size->SetValue(section.Get(size) + more);
      // The expected outline is drawn anew from the shifted corners, with the radii that they had.
      // Thereby the points where round corners touch their edges are worked out by the same
      // constructor, and sharp and round profiles can be compared alike.
      std::vector<Section::Corner> wanted = corners;
      for (const int corner : moved) wanted[corner].place = wanted[corner].place + more * way;
      const Section drawn(wanted);
      // Comparing the start of each edge is enough to place the sharp corners. At a round one it
      // is the leaving point of its arc.
      for (std::size_t i = 0; i < corners.size(); ++i)
        EXPECT_NEAR(section.At(section.edges[i]).DistanceTo(drawn.At(drawn.edges[i])), 0, Near) << i;
    }
}

// Its lower flange has a given width, and goes along with the web when there is less room inside.
TEST(Extrusions, KeepBothLipsWhereOneFlangeHasAWidth) {
  const std::vector<Section::Corner> corners = {{{0, 0}},   {{58, 0}},  {{58, 20}},  {{54, 20}},
                                                {{54, 4}},  {{4, 4}},   {{4, 108}},  {{54, 108}},
                                                {{54, 92}}, {{58, 92}}, {{58, 112}}, {{0, 112}}};
  const Section channel(corners);
  // The lower flange is given as 58, the width that it has, so it can't get shorter when the room
  // at the upper one shrinks.
  channel.Drive(CstLength, channel.edges[0]);
  // The upper inner edge goes from 50 to 40. If just one of its ends moved in by 10 and the outer
  // face stayed, the lip there would become 14 thick instead of 4.
  channel.Drive(CstLength, channel.edges[6])->SetValue(40);
  EXPECT_NEAR(channel.GetSpan(6).Norm(), 40, Near);
  // Edges 2 and 8 are the ends of both flanges, whose lengths are the thicknesses of their lips.
  for (const int lip : {2, 8}) EXPECT_NEAR(channel.GetSpan(lip).Norm(), 4, Near) << lip;
}

// Its legs have a height.
TEST(Extrusions, LeaveAllOfATableBelowItsThickerTop) {
  const std::vector<Section::Corner> corners = {{{0, 720}},   {{66, 720}},  {{66, 0}},    {{127, 0}},
                                                {{127, 720}}, {{811, 720}}, {{811, 0}},   {{876, 0}},
                                                {{876, 720}}, {{928, 720}}, {{928, 752}}, {{0, 752}}};
  const Section table(corners);
  // The right side of the left leg, which is 720 long. It ties the underside of the top to the
  // feet.
  table.Drive(CstLength, table.edges[3]);
  // From the feet to the upper face, which is 752 before. The 8 more have to go into the top,
  // which gets 40 thick instead of 32.
  table.Drive(CstDistance, table.edges[2], table.edges[10])->SetValue(760);
  // These edges are the underside of the top at the left, between the legs and at the right. Just
  // one of them belongs to a leg whose height is given.
  for (const int below : {0, 4, 8}) EXPECT_NEAR(table.At(table.edges[below]).y, 720, Near) << below;
  EXPECT_NEAR(table.At(table.edges[10]).y, 760, Near);
}

// All but the rebate stays, and the wall as thick.
TEST(Extrusions, KeepTheirFacesWhenTheStepOfARebateGetsLonger) {
  const std::vector<Section::Corner> board = {{{0, 0}}, {{95, 0}}, {{95, 5}}, {{84, 5}}, {{84, 10}}, {{0, 10}}},
                                     housing = {{{0, 0}},    {{116, 0}},  {{116, 50}}, {{114, 50}},
                                                {{114, 48}}, {{112, 48}}, {{112, 4}},  {{4, 4}},
                                                {{4, 48}},   {{2, 48}},   {{2, 50}},   {{0, 50}}};
  // The step is the edge whose length is typed, and way is where its free end goes. In the board
  // it grows from 5 to 6 by lowering corners 2 and 3 from 5 to 4, so that the upper face stays at
  // 10.
  const struct {
    const char* name;
    const std::vector<Section::Corner>& corners;
    int step;
    QORMathVector2D way;
    std::set<int> moved;
  } rows[] = {{"board", board, 3, {0, -1}, {2, 3}}, {"housing", housing, 4, {1, 0}, {3, 4}}};
  // All corners are sharp, so the start of edge i is corner i and can be compared with its
  // coordinates directly. Those outside moved are multiplied by 0 and have to stay.
  for (const auto& [name, corners, step, way, moved] : rows) {
    SCOPED_TRACE(name);
    const Section section(corners);
    const QORICst_var size = section.Drive(CstLength, section.edges[step]);
    size->SetValue(section.Get(size) + 1);
    for (int i = 0; i < std::ssize(corners); ++i)
      EXPECT_LT(section.At(section.edges[i]).DistanceTo(corners[i].place + (moved.contains(i) ? 1 : 0) * way), Near)
          << i;
  }
}

// They are measured from a line, or from the axis of the view, wherever on that they lie. One is only half drawn, and
// open there. The other one has a lug on its side.
TEST(Extrusions, StayAtTheAxisThatTheirWidthIsMeasuredFrom) {
  // The lower edge is put below the origin, level with it and above it. The line as well as the
  // axis lie at x = 0 in all cases, so the same places are expected.
  for (const bool isOfView : {false, true})
    for (const double low : {-50, 0, 30}) {
      SCOPED_TRACE(testing::Message() << "from " << low << (isOfView ? ", axis of the view" : ""));
      // Gives the upright axis of the view's own sketch, or draws a line in its place. It takes
      // the plan as an argument because both scenes below need one that belongs to them.
      const auto getAxis = [&](const PlanScene& plan) {
        QORBaseUnknown_var origin, level, upright;
        plan.view->GetSketch()->GetAxisSystem(origin, level, upright);
        return isOfView ? Element(upright) : plan.Line({0, -100}, {0, 100});
      };
      // Drawn by hand rather than as a Section, since that would close the outline. There is no
      // edge along the axis, and the outer corners 0 and 3 are free ends, which must stay at x =
      // 0.
      const PlanScene half;
      const Element corners[] = {half.Point({0, low}), half.Point({30, low}), half.Point({30, low + 20}),
                                 half.Point({0, low + 20})};
      const Element side = half.Join(corners[1], corners[2]);
      half.Join(corners[0], corners[1]);
      half.Join(corners[2], corners[3]);
      half.Drive(CstDistance, getAxis(half), side)->SetValue(32);
      for (const auto& [corner, x] : {std::pair(0, 0), {1, 32}, {2, 32}, {3, 0}})
        EXPECT_NEAR(half.At(corners[corner]).x, x, Near) << corner;

      // The lug sticks out by 4 between two pieces of the same side, edges 1 and 5. Just the lower
      // piece is measured.
      const Section lugged({{{0, low}},
                            {{30, low}},
                            {{30, low + 12}},
                            {{34, low + 12}},
                            {{34, low + 22}},
                            {{30, low + 22}},
                            {{30, low + 31}},
                            {{0, low + 31}}});
      lugged.Drive(CstDistance, getAxis(lugged), lugged.edges[1])->SetValue(32);
      // The side goes from 30 to 32 in both pieces, and the lug from 34 to 36, so that it still
      // sticks out by 4. The edges that start at the axis stay at 0.
      for (const auto& [edge, x] : {std::pair(0, 0), {1, 32}, {2, 32}, {3, 36}, {4, 36}, {5, 32}, {6, 32}, {7, 0}})
        EXPECT_NEAR(lugged.At(lugged.edges[edge]).x, x, Near) << edge;
    }
}

// Bent from one thickness. The edges of its outer face come first, then an end and those of the inner one.
struct Strip : Section {
  static constexpr double thickness = 3;

  // With its inner radius. Some corners may be sharp all the same.
  Strip(const std::vector<QORMathPoint2D>& face, double bend, const std::set<int>& sharp = {})
      : Section(ListCorners(face, bend, sharp)) {}
  // Each face has one point more than there are legs, and there is an edge for each point of both.
  // Three legs make 8 edges, and 8 / 2 - 1 is 3 again.
  int CountLegs() const { return static_cast<int>(edges.size()) / 2 - 1; }
  // Checks both ends of each inner edge against the line of the outer one. Equal distances at both
  // ends also mean that the faces are parallel. Finally both ends of the strip have to be square
  // to the legs beside them.
  void ExpectWalls(double thickness = Strip::thickness) const {
    const int last = 2 * CountLegs();
    for (int leg = 0; leg < CountLegs(); ++leg) {
      const QORMathLine2D face(At(edges[leg]), QORMathDirection2D(GetSpan(leg)));
      const QORMathPoint2D start = At(edges[last - leg]);
      for (const QORMathPoint2D& end : {start, start + GetSpan(last - leg)})
        EXPECT_NEAR(face.DistanceTo(end), thickness, Near) << "leg " << leg;
    }
    // Edge last / 2 is the end after the last outer leg, and last + 1 is the one that closes the
    // outline in front of leg 0. The product of the directions is 0 where they are square.
    EXPECT_NEAR(GetSpan(last / 2) * GetSpan(last / 2 - 1), 0, Near);
    EXPECT_NEAR(GetSpan(last + 1) * GetSpan(0), 0, Near);
  }

 private:
  // Lists the given face and then the other one, which lies to the left of it, one thickness away.
  // Bends get radii about a common centre, so that the strip is as thick in them as in its legs.
  // The face needs at least two points, and mustn't turn straight back at one.
  static std::vector<Corner> ListCorners(const std::vector<QORMathPoint2D>& face, double bend,
                                         const std::set<int>& sharp) {
    const int legs = static_cast<int>(face.size()) - 1;
    const auto getWay = [&](int leg) { return Unit(face[leg + 1] - face[leg]); };
    std::vector<Corner> outside, inside;
    for (int i = 0; i <= legs; ++i) {
      // The ends have a leg on just one side. Limiting the index gives them that leg twice, so
      // that turn is 0 and the offset square to it.
      const QORMathVector2D before = getWay(std::max(i - 1, 0)), after = getWay(std::min(i, legs - 1)),
                            across = Turned(before) + Turned(after);
      const double turn = Cross(before, after);
      // The ends and corners in a straight line have no turn, and thus stay sharp, whatever the
      // bend is.
      const bool isRound = bend > 0 && turn != 0 && !sharp.contains(i);
      // At a left turn the other face is the inner one, so the given face gets the larger radius,
      // and at a right turn the smaller one. With bend 2 and thickness 3 these are 5 and 2.
      outside.push_back({face[i], !isRound ? 0 : turn > 0 ? bend + thickness : bend});
      // Scales the sum of both normals so that the new corner has the thickness as its distance
      // from both legs. Where a leg along (1, 0) is followed by one along (0, 1), the sum is (-1,
      // 1) and the divisor 1, which gives (-3, 3). At an end it is twice the normal, divided by 2.
      // A leg that turned straight back would make the divisor 0.
      inside.push_back({face[i] + thickness / (1 + before * after) * across, !isRound   ? 0
                                                                             : turn > 0 ? bend
                                                                                        : bend + thickness});
    }
    // The inner face is added backwards, so that the outline goes round the strip instead of
    // crossing it. The bends take the same order: outer ones forwards, then inner ones backwards.
    outside.insert(outside.end(), inside.rbegin(), inside.rend());
    return outside;
  }
};

// A headbox is bent twice at its upper front, as a plate has a chamfer there. Its front doesn't slide down along that.
TEST(Extrusions, KeepTheirBevelWhenTheyGetDeeperOrHigher) {
  // The face goes up the front, along the bevel, back along the top, down the back and to the
  // front again along the lip. The bevel takes the same amount off depth and height, so it leans
  // by 45 degrees.
  const auto draw = [](double depth, double height, double bevel, double bend) {
    return Strip({{depth, 0}, {depth, height - bevel}, {depth - bevel, height}, {0, height}, {0, 0}, {20, 0}}, bend);
  };
  enum { Front, Bevel, Top, Back, Lip };
  for (const double bend : {0, 2})
    for (const double more : {20, -20}) {
      SCOPED_TRACE(testing::Message() << "bent about " << bend << ", by " << more);
      const Strip box = draw(165, 165, 45, bend);
      // Compares with a strip that is drawn anew from the wanted measures. The three changes are
      // typed into the same box one after the other, so each comparison includes the earlier ones.
      const auto expect = [&](const char* what, const Strip& wanted) {
        for (std::size_t i = 0; i < box.edges.size(); ++i)
          EXPECT_LT(box.At(box.edges[i]).DistanceTo(wanted.At(wanted.edges[i])), Near) << what << ": edge " << i;
      };
      box.Drive(CstDistance, box.edges[Back], box.edges[Front])->SetValue(165 + more);
      expect("depth", draw(165 + more, 165, 45, bend));
      box.Drive(CstDistance, box.edges[Lip], box.edges[Top])->SetValue(165 + more);
      expect("height", draw(165 + more, 165 + more, 45, bend));
      const QORICst_var length = box.Drive(CstLength, box.edges[Bevel]);
      // Adding 20 to both sides of the bevel makes it 20 * sqrt(2) longer. The change is added to
      // the measured length because bends shorten the edge; they do so by the same amount before
      // and after, as the angles stay.
      length->SetValue(box.Get(length) + more * std::sqrt(2));
      expect("bevel", draw(165 + more, 165 + more, 45 + more, bend));
    }
}

// With another length of each edge, and another angle at each corner.
TEST(Extrusions, KeepTheirWallsWhenTheyLean) {
  const std::vector<std::vector<QORMathPoint2D>> faces = {
      {{0, 80}, {30, 0}, {130, 0}, {160, 80}},                     // a trough
      {{0, 0}, {40, 0}, {60, 50}, {120, 50}, {140, 0}, {180, 0}},  // a hat
      {{0, 0}, {40, 0}, {40, 50}, {120, 50}, {120, 0}, {160, 0}},  // an upright one
      {{0, 0}, {60, 0}, {80, 70}, {140, 70}},
      {{0, 0}, {80, 0}, {130, 60}, {140, 130}},  // a rail along a winding stair
      {{0, 0}, {80, 0}, {130, 60}},
      {{0, 0}, {60, 0}, {60, 50}}};
  for (const std::vector<QORMathPoint2D>& face : faces)
    for (const double bend : {0, 2})
      for (int edge = 0; edge <= 2 * (static_cast<int>(face.size()) - 1); ++edge)
        for (const bool isAngle : {false, true})
          for (const double more : {5, -4}) {
            const Strip strip(face, bend);
            const int legs = strip.CountLegs();
            // Edge number legs is an end, whose length is the thickness itself. An angle needs two
            // edges of one face, so the last edge of either face is left out for it: the one after
            // that is an end.
            if (edge == legs || (isAngle && (edge + 1 == legs || edge == 2 * legs))) continue;  // at its ends
            SCOPED_TRACE(testing::Message() << legs << " legs, R" << bend << ", " << (isAngle ? "angle" : "length")
                                            << " of " << edge << ", by " << more);
            const QORICst_var size = isAngle ? strip.Drive(CstAngle, strip.edges[edge], strip.edges[edge + 1])
                                             : strip.Drive(CstLength, strip.edges[edge]);
            if (isAngle && edge + 2 < legs) {  // its length and the next angle are given, too
              strip.Drive(CstLength, strip.edges[edge]);
              strip.Drive(CstAngle, strip.edges[edge + 1], strip.edges[edge + 2]);
            }
            // Kept from before the change, for the comparison of directions below.
            const QORMathVector2D before = strip.GetSpan(edge), after = strip.GetSpan(edge + 1);
            const double typed = strip.Get(size) + more;
            size->SetValue(typed);
            EXPECT_NEAR(strip.Get(size), typed, Near);
            // Each product is 0 where that edge kept its direction, so the product of both is 0 if
            // at least one of them did.
            if (isAngle) {  // only one of them turns
              EXPECT_NEAR(
                  Cross(Unit(before), Unit(strip.GetSpan(edge))) * Cross(Unit(after), Unit(strip.GetSpan(edge + 1))), 0,
                  Near);
            }
            strip.ExpectWalls();
          }
}

// Wherever that is given, also as the length of an end.
TEST(Extrusions, GetThickerInAllTheirLegsWithoutTurning) {
  const std::vector<std::vector<QORMathPoint2D>> faces = {
      {{-110, 200}, {-80, 200}, {0, 0}, {600, 0}, {680, 200}, {710, 200}},  // a tray with its rims
      {{0, 0}, {40, 0}, {60, 50}, {120, 50}, {140, 0}, {180, 0}},
      {{0, 0}, {80, 0}, {122, 70}, {182, 70}}};
  for (const std::vector<QORMathPoint2D>& face : faces)
    for (const auto& [bend, sharp] : {std::pair(0, std::set<int>()), {8, {}}, {8, {1, 4}}})
      for (int edge = 0; edge < 2 * static_cast<int>(face.size()); ++edge)
        for (const double typed : {2, 4}) {
          const Strip strip(face, bend, sharp);
          const int legs = strip.CountLegs(), opposite = 2 * legs - edge;
          SCOPED_TRACE(testing::Message() << legs << " legs, R" << bend << ", " << sharp.size() << " sharp, " << typed
                                          << " at edge " << edge);
          std::vector<QORMathVector2D> drawn;
          for (int i = 0; i < static_cast<int>(strip.edges.size()); ++i) drawn.push_back(strip.GetSpan(i));
          // The middle leg gets a length on its outer edge, which has to go together with the new
          // thickness.
          strip.Drive(CstLength, strip.edges[legs / 2]);
          // The end in the middle of the list is its own opposite, and for the closing one the
          // number gets negative: with three legs, 6 - 3 is 3 and 6 - 7 is -1. Both are measured
          // by their length, all others by the distance to the edge across.
          const bool isEnd = edge == opposite || opposite < 0;
          const QORICst_var size = isEnd ? strip.Drive(CstLength, strip.edges[edge])
                                         : strip.Drive(CstDistance, strip.edges[edge], strip.edges[opposite]);
          size->SetValue(typed);
          strip.ExpectWalls(typed);
          // Legs may get longer or shorter with the thickness, but have to stay parallel to what
          // was drawn.
          for (int i = 0; i < static_cast<int>(drawn.size()); ++i)
            EXPECT_NEAR(Cross(Unit(drawn[i]), Unit(strip.GetSpan(i))), 0, Near) << "edge " << i;
        }
}

// It turns to and fro: the sharper bends lie on both faces. One radius is given for them.
TEST(Extrusions, GetThickerOutsideTheirBendsWhereThoseHaveAGivenRadius) {
  // The strip turns left first and then right, so the smaller radius lies on the inner face at the
  // first bend and on the outer face at the second. The order is that of bends: the outer face
  // forwards, then the inner one backwards.
  enum { OuterOfFirst, InnerOfSecond, OuterOfSecond, InnerOfFirst };
  constexpr double radius = 40;
  for (const int given : {InnerOfFirst, InnerOfSecond})
    for (const int leg : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << "bend " << given << ", leg " << leg);
      const Strip handle({{0, 0}, {300, 0}, {470, 100}, {700, 100}}, radius);
      handle.Drive(CstRadius, handle.bends[given]);
      // With three legs, 6 - leg is the edge across. The strip gets 5 thick instead of 3, measured
      // at each of its legs in turn.
      handle.Drive(CstDistance, handle.edges[leg], handle.edges[6 - leg])->SetValue(5);
      handle.ExpectWalls(5);
      // Just one of the radii has a size, so the other one is read from its arc. Both have to stay
      // at 40, and the added thickness goes to the outer sides of the bends.
      for (const int inner : {InnerOfFirst, InnerOfSecond})
        EXPECT_NEAR(PlanScene::Read(handle.bends[inner], 2), radius, Near) << inner;
    }
}

// One side of a flume, whose rim is cut level.
TEST(Extrusions, GetThickerBetweenFacesThatStayParallel) {
  // The sides lean by 200 in 600, a third. The inner face is 550 high, so it has to go sideways by
  // 550 / 3 to be parallel to the outer one.
  const double inside = 550.0 / 3;
  const std::vector<Section::Corner> corners = {{{0, 0}},      {{800, 0}},           {{1000, 600}},
                                                {{950, 600}},  {{950 - inside, 50}}, {{inside - 150, 50}},
                                                {{-150, 600}}, {{-200, 600}}};
  const Section section(corners);
  // The rim is edge 2, which goes from 50 to 60. It is level and not square to the wall, so the
  // inner face moves by 10 along x, and its foot at corner 4 stays at the height of the floor.
  section.Drive(CstLength, section.edges[2])->SetValue(60);
  for (int i = 0; i < static_cast<int>(corners.size()); ++i)
    EXPECT_NEAR(
        section.At(section.edges[i]).DistanceTo(corners[i].place + QORMathVector2D(i == 3 || i == 4 ? -10 : 0, 0)), 0,
        Near)
        << i;
}

// Whichever line is picked first. The corner across from theirs moves.
TEST(Extrusions, GetABevelledEndWithoutTurning) {
  enum { Lower, End, Upper };
  const std::vector<Section::Corner> corners = {{{0, 0}}, {{480, 0}}, {{480, 20}}, {{20, 20}}, {{20, 70}}, {{0, 70}}};
  // The last number is the corner that moves. The angle lies at one end of End, and it is the
  // other end of it that gives way: corner 2 when measured at Lower, corner 1 when measured at
  // Upper.
  const int rows[][3] = {{Lower, End, 2}, {End, Lower, 2}, {Upper, End, 1}, {End, Upper, 1}};
  for (const auto& [first, second, moved] : rows)
    for (const double typed : {80, 100}) {
      SCOPED_TRACE(testing::Message() << first << " to " << second << ": " << typed);
      const Section section(corners);
      section.Drive(CstAngle, section.edges[first], section.edges[second])->SetValue(typed);
      // The angle counts between the directions in which the edges run. From Lower along (1, 0) to
      // End, 80 degrees lean the end outwards, by 20 * tan 10, about 3.53, over its height of 20.
      // At 100 it leans inwards by as much.
      const double step = (typed < 90 ? 20 : -20) * std::tan(10 * QORPI / 180);
      for (int i = 0; i < static_cast<int>(corners.size()); ++i)
        EXPECT_NEAR(
            section.At(section.edges[i]).DistanceTo(corners[i].place + QORMathVector2D(i == moved ? step : 0, 0)), 0,
            Near)
            << i;
    }
}

// From above, about its centre line. Whichever of its slopes is measured, both sides turn, and its ends only get wider.
TEST(Trays, KeepTheirLengthAtAnotherTaper) {
  enum { Side, Back, OtherSide, Front };
  // The holes share their centres with the round corners, so in the last case both have to find
  // places that fit the new taper.
  for (const auto& [radius, hasHoles] : {std::pair(0.0, false), {60, false}, {60, true}})
    for (const auto& [first, second] : {std::pair(Side, OtherSide), {OtherSide, Side}, {Side, Back}, {Front, Side}})
      for (const double more : {2, -2}) {
        SCOPED_TRACE(testing::Message() << "R" << radius << (hasHoles ? " with holes, " : ", ") << first << " to "
                                        << second << ", by " << more);
        const Section tray({{{0, -190}, radius}, {{800, -250}, radius}, {{800, 250}, radius}, {{0, 190}, radius}});
        tray.CentreLine({-30, 0}, {830, 0});
        if (hasHoles) tray.DrillBends(10);
        const QORICst_var taper = tray.Drive(CstAngle, tray.edges[first], tray.edges[second]);
        const double typed = tray.Get(taper) + more;
        taper->SetValue(typed);
        EXPECT_NEAR(tray.Get(taper), typed, Near);
        // Both ends stay where they are along the tray. The ones that start or end at a round
        // corner still lie on these lines.
        EXPECT_NEAR(tray.At(tray.edges[Front]).x, 0, Near);
        EXPECT_NEAR(tray.At(tray.edges[Back]).x, 800, Near);
        // The sides run in opposite directions, so for a pair that mirrors about the centre line
        // the x parts have different signs and the y parts are equal.
        EXPECT_NEAR(Unit(tray.GetSpan(Side)).y, Unit(tray.GetSpan(OtherSide)).y, Near);
      }
}

// The length of one rim is given outside, and the angle beside the other one inside.
TEST(Trays, KeepTheThicknessOfTheirRimsAtAnotherAngle) {
  for (const double bend : {0, 30})
    for (const double more : {5, -5}) {
      SCOPED_TRACE(testing::Message() << "R" << bend << ", by " << more);
      const Strip tray({{-410, 200}, {-380, 200}, {-300, 0}, {300, 0}, {380, 200}, {410, 200}}, bend);
      tray.CentreLine({0, -30}, {0, 230});
      tray.Drive(CstLength, tray.edges[0]);
      // With five legs, edge 6 is the inner face of the right rim and 7 that of the slope beside
      // it, as they lie across from legs 4 and 3. Edge 0, whose length is given, is the outer face
      // of the left rim.
      const QORICst_var angle = tray.Drive(CstAngle, tray.edges[6], tray.edges[7]);
      const double typed = tray.Get(angle) + more;
      angle->SetValue(typed);
      EXPECT_NEAR(tray.Get(angle), typed, Near);
      tray.ExpectWalls();
    }
}

// With round corners as with sharp ones. About a centre line, both sides of the point turn, also where they happen to
// meet squarely, and so do both bevels.
TEST(Plates, RestBesideASlopeThatGetsAnotherAngle) {
  // The point of the first label is square, as its slopes go by 40 both ways; the one of the blunt
  // label isn't.
  const std::vector<QORMathPoint2D> label = {{-40, 0}, {40, 0}, {40, 90}, {0, 130}, {-40, 90}},
                                    bluntLabel = {{-40, 0}, {40, 0}, {40, 90}, {0, 120}, {-40, 90}},
                                    toePlate = {{-160, 0}, {160, 0}, {200, 40}, {200, 220}, {-200, 220}, {-200, 40}};
  const struct {
    const char* name;
    const std::vector<QORMathPoint2D>& corners;
    bool hasLine;
    int side, slope;
    // The corners that have to stay. For the labels it is just the point that may move. The toe
    // plate keeps the lower ends of its bevels, and their upper ends, corners 2 and 5, may go.
    std::vector<int> resting;
  } cases[] = {{"blunt label", bluntLabel, false, 1, 2, {0, 1, 2, 4}},
               {"label with a line", label, true, 1, 2, {0, 1, 2, 4}},
               {"toe plate with a line", toePlate, true, 2, 1, {0, 1, 3, 4}}};
  for (const auto& [name, corners, hasLine, side, slope, resting] : cases)
    for (const double radius : {0, 5})
      for (const double more : {3, -3}) {
        SCOPED_TRACE(testing::Message() << name << ", R" << radius << ", by " << more);
        std::vector<Section::Corner> drawn;
        for (const QORMathPoint2D& corner : corners) drawn.push_back({corner, radius});
        const Section plate(drawn);
        if (hasLine) plate.CentreLine({0, -20}, {0, 250});
        const QORICst_var angle = plate.Drive(CstAngle, plate.edges[side], plate.edges[slope]);
        const double typed = plate.Get(angle) + more;
        angle->SetValue(typed);
        EXPECT_NEAR(plate.Get(angle), typed, Near);
        // With a radius nothing is drawn at the corner itself, so the place where its edges would
        // meet is compared.
        for (const int corner : resting) EXPECT_LT(plate.GetCorner(corner).DistanceTo(corners[corner]), Near) << corner;
        const int count = static_cast<int>(corners.size());
        for (int i = 0; hasLine && i < count; ++i) {
          // The corners are listed from the left end of the base, so 0 mirrors to 1, 2 to the last
          // one, and so on. In the label 3 gives (5 + 1 - 3) % 5, which is 3 again: the point lies
          // on the line itself.
          const QORMathPoint2D left = plate.GetCorner(i), right = plate.GetCorner((count + 1 - i) % count);
          EXPECT_LT(left.DistanceTo({-right.x, right.y}), Near) << i;
        }
      }
}

// Its slopes meet squarely by chance, and nothing but their ends has to move for that.
TEST(Plates, KeepTheSlopesOfTheirPointWhenTheirSidesGetAnotherAngle) {
  enum { Base, Right, RightSlope, LeftSlope, Left };
  for (const double more : {4, -7}) {
    SCOPED_TRACE(more);
    const Section label({{{-40, 0}}, {{40, 0}}, {{40, 90}, 6}, {{0, 130}}, {{-40, 90}, 6}});
    label.CentreLine({0, -20}, {0, 150});
    // The left side has a length, so when it leans its upper end has to go down a bit as well as
    // sideways.
    label.Drive(CstLength, label.edges[Left]);
    const QORICst_var angle = label.Drive(CstAngle, label.edges[Left], label.edges[Base]);
    angle->SetValue(90 + more);
    EXPECT_NEAR(label.Get(angle), 90 + more, Near);
    // The side was upright, so the x part of its direction is the sine of what was added: about
    // 0.122 for 7 degrees.
    EXPECT_NEAR(std::abs(Unit(label.GetSpan(Left)).x), std::sin(std::abs(more) * QORDegreeToRadian), Near);
    // Both slopes lie at 45 degrees, where the x part of the direction is sqrt(0.5).
    for (const int slope : {RightSlope, LeftSlope})
      EXPECT_NEAR(std::abs(Unit(label.GetSpan(slope)).x), std::sqrt(0.5), Near) << slope;
  }
}

// With round corners as with sharp ones: all slopes turn, and no corner slides along one.
TEST(Plates, GetWiderOrHigherAndNothingElse) {
  const std::vector<QORMathPoint2D> hat = {{-90, 0}, {90, 0},   {90, 25},  {50, 25},
                                           {35, 80}, {-35, 80}, {-50, 25}, {-90, 25}};
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> corners;
    std::set<int> round;
    bool hasLine;
    int first, second;
    // They get a size as well, but no new value. The hat has two brims at 25: edge 2 is typed and
    // edge 6 is given as it is.
    std::vector<int> others = {};  // that are measured from the first one, too
  } cases[] = {{"label", {{-40, 0}, {40, 0}, {40, 90}, {0, 120}, {-40, 90}}, {0, 1, 2, 3, 4}, false, 1, 4},
               {"hull", {{-100, 0}, {100, 0}, {140, 60}, {100, 120}, {-100, 120}, {-140, 60}}, {0, 1}, false, 3, 0},
               {"keystone with a line", {{-70, 0}, {70, 0}, {55, 40}, {-55, 40}}, {0, 1}, true, 0, 2},
               {"hat", hat, {3, 6}, false, 0, 2, {6}}};
  for (const auto& [name, corners, round, hasLine, first, second, others] : cases)
    for (const double radius : {0, 5})
      for (const double more : {4, -4}) {
        SCOPED_TRACE(testing::Message() << name << ", R" << radius << ", by " << more);
        std::vector<Section::Corner> drawn;
        for (int i = 0; i < static_cast<int>(corners.size()); ++i)
          drawn.push_back({corners[i], round.contains(i) ? radius : 0});
        const Section plate(drawn);
        if (hasLine) plate.CentreLine({0, -20}, {0, 60});
        // The direction of the edge that stays. The size is measured square to it.
        const QORMathVector2D along = Unit(plate.GetSpan(first));
        for (const int other : others) plate.Drive(CstDistance, plate.edges[first], plate.edges[other]);
        const QORICst_var size = plate.Drive(CstDistance, plate.edges[first], plate.edges[second]);
        size->SetValue(plate.Get(size) + more);
        // Corners may go square to the first edge, but not along it. A label that gets wider keeps
        // its heights, and a hull that gets higher keeps its widths, so the slopes between them
        // have to turn.
        for (int i = 0; i < static_cast<int>(corners.size()); ++i)
          EXPECT_NEAR((plate.GetCorner(i) - corners[i]) * along, 0, Near) << i;
      }
}

TEST(Plates, KeepTheHolesInTheirRoundShouldersLevelWhenTheyGetWider) {
  for (const double typed : {72, 88}) {
    SCOPED_TRACE(typed);
    const Section label({{{-40, 0}}, {{40, 0}}, {{40, 90}, 8}, {{0, 120}}, {{-40, 90}, 8}});
    label.DrillBends(3);
    // An arc is placed by its centre, which is where the hole sits. When a slope turns, the
    // distance from the corner to the touching point changes for the same radius, so corner and
    // centre can't both stay level. With holes it is the centre that has to.
    const double height = label.At(label.bends[0]).y;
    label.Drive(CstDistance, label.edges[1], label.edges[4])->SetValue(typed);
    for (const Element& bend : label.bends) EXPECT_NEAR(label.At(bend).y, height, Near);
    EXPECT_NEAR(label.GetCorner(3).y, 120, Near);
  }
}

// Each leg has its length, as who bends it needs it.
TEST(Extrusions, KeepTheirWallsWhenALegOfABentStripGetsAnotherLength) {
  const std::vector<std::vector<QORMathPoint2D>> faces = {
      {{0, 0}, {40, 0}, {80, 30}, {120, 30}},                      // a joggle
      {{0, 0}, {40, 0}, {80, 30}, {140, 30}, {180, 0}, {220, 0}},  // a blade
      {{0, 0}, {20, 0}, {20, 25}, {70, 25}, {70, 0}, {90, 0}}};    // a hat
  // The faces are drawn without bends, and each of their legs is changed in turn, once shorter and
  // once longer.
  for (const std::vector<QORMathPoint2D>& face : faces)
    for (int typed = 0; typed + 1 < static_cast<int>(face.size()); ++typed)
      for (const double share : {0.85, 1.3}) {
        const Strip strip(face, 0);
        SCOPED_TRACE(testing::Message() << strip.CountLegs() << " legs, leg " << typed << " by " << share);
        std::vector<QORICst_var> lengths;
        // All legs have a length before one of them is changed. No angle is given, so the legs can
        // only fit by turning or by moving along.
        for (int leg = 0; leg < strip.CountLegs(); ++leg) lengths.push_back(strip.Drive(CstLength, strip.edges[leg]));
        const double length = share * strip.Get(lengths[typed]);
        lengths[typed]->SetValue(length);
        EXPECT_NEAR(strip.GetSpan(typed).Norm(), length, Near);
        strip.ExpectWalls();
      }
}

// Its outer face would have to be bent first.
TEST(Extrusions, GetNoThickerWhereABendHasNoRoomToBecomeSharper) {
  enum { Outer, Inner };
  for (const QORMathPoint2D& end : {QORMathPoint2D(200, 200), {300, 150}}) {
    const Strip strip({{0, 0}, {200, 0}, end}, 40);
    // With two legs, 3 and 4 are the edges of the inner face. Their lengths are given, which
    // limits where the bend can go.
    for (const int edge : {3, 4}) strip.Drive(CstLength, strip.edges[edge]);
    const QORICst_var radius = strip.Drive(CstRadius, strip.bends[Inner]);
    for (const double typed : {10, 38}) {
      // Both values go into the same strip, so 38 starts from whatever 10 has left. After each of
      // them the walls must be 3 thick, and the radius itself is read once, after the last one.
      radius->SetValue(typed);
      strip.ExpectWalls();
    }
    EXPECT_NEAR(strip.Get(radius), 38, Near);
  }
}

// Whichever side of the lip is picked first, and however its corners are rounded. The other lip gets thicker too,
// unless it has a thickness of its own.
TEST(Extrusions, KeepTheirOuterFaceInOneLineWhenALipGetsThicker) {
  // Face and Inside are both sides of the right lip, LipFace and LipInside those of the left one,
  // whose thickness is typed.
  enum { Face = 2, Inside = 4, LipInside = 8, LipFace = 10 };
  for (const auto& [outer, inner] : {std::pair(0.0, 0.0), {0, 1.5}, {4, 0}, {4, 1.5}})
    for (const bool isOtherGiven : {false, true})
      for (const bool isFromInside : {false, true}) {
        SCOPED_TRACE(testing::Message() << "R" << outer << " outside, R" << inner << " inside"
                                        << (isFromInside ? ", measured from there" : "")
                                        << (isOtherGiven ? ", both lips" : ""));
        const Section channel({{{0, 0}, outer},
                               {{60, 0}, outer},
                               {{60, 40}, outer},
                               {{35, 40}},
                               {{35, 37}},
                               {{57, 37}, inner},
                               {{57, 3}, inner},
                               {{3, 3}, inner},
                               {{3, 37}, inner},
                               {{15, 37}},
                               {{15, 40}},
                               {{0, 40}, outer}});
        const Element &face = channel.edges[LipFace], &inside = channel.edges[LipInside];
        const QORICst_var thickness =
            isFromInside ? channel.Drive(CstDistance, inside, face) : channel.Drive(CstDistance, face, inside);
        if (isOtherGiven) channel.Drive(CstDistance, channel.edges[Face], channel.edges[Inside]);
        thickness->SetValue(4);
        // The lips go from 3 to 4 thick with their outer faces at 40, so the inner ones go down to
        // 36. The right one stays at 37 if its 3 are given.
        const int other = isOtherGiven ? 37 : 36;
        for (const auto& [edge, height] : {std::pair(Face, 40), {LipFace, 40}, {Inside, other}, {LipInside, 36}})
          EXPECT_NEAR(channel.At(channel.edges[edge]).y, height, Near) << edge;
      }
}

// The whole width, the inner one and a lip are given. As long as one side stayed as thick as it is, nothing was left of
// the other one.
TEST(Extrusions, GetBothWallsThinnerWhenTheirWidthsSaySo) {
  enum { Right = 1, Lip = 2, LipInside = 4, RightInside = 5, LeftInside = 7, Left = 11 };
  const Section channel(DrawShortLipped(5));
  channel.Drive(CstDistance, channel.edges[Left], channel.edges[Right]);
  channel.Drive(CstDistance, channel.edges[Lip], channel.edges[LipInside]);
  // The inner width goes from 90 to 96 while the outer one is given as 100. If one side stayed at
  // 5, the inner face of the other one would come to lie at 101, outside. Shared evenly, each wall
  // is 2 thick.
  channel.Drive(CstDistance, channel.edges[LeftInside], channel.edges[RightInside])->SetValue(96);
  for (const auto& [edge, x] : {std::pair(Left, 0), {LeftInside, 2}, {RightInside, 98}, {Right, 100}})
    EXPECT_NEAR(channel.At(channel.edges[edge]).x, x, Near) << edge;
}

// Nobody sees from which of them the thickness counts.
TEST(Extrusions, GetBothLipsThickerWhenMeasuredFromOneToTheOther) {
  enum { Face = 2, Inside = 4, LipInside = 8, LipFace = 10 };
  // Each pair takes the outer face of one lip and the inner face of the other, in both orders.
  // Their distance equals the thickness, as the lips lie at the same height.
  const std::pair<int, int> picks[] = {{Face, LipInside}, {LipInside, Face}, {LipFace, Inside}, {Inside, LipFace}};
  for (const double width : {2, 5})
    for (const auto& [first, second] : picks) {
      SCOPED_TRACE(testing::Message() << width << " thick, edge " << first << " to " << second);
      const Section channel(DrawShortLipped(width));
      // With 5 it becomes 6: the faces stay at 50 and both inner sides go to 44, which is 49 -
      // width.
      channel.Drive(CstDistance, channel.edges[first], channel.edges[second])->SetValue(width + 1);
      for (const auto& [edge, height] :
           {std::pair(Face, 50.0), {LipFace, 50}, {Inside, 49 - width}, {LipInside, 49 - width}})
        EXPECT_NEAR(channel.At(channel.edges[edge]).y, height, Near) << edge;
    }
}

// The flanges of a wheel's rim are hardly longer than thick: the inner face of one would pass its outer face.
TEST(Extrusions, TakeAShortFlangeAlongWhenTheyGetWiderInside) {
  enum { LeftInside = 1, RightInside = 7, RightOutside = 11, LeftOutside = 17 };
  const Section rim({{{-152, 35}}, {{-140, 35}}, {{-140, 17}}, {{-111, 15}}, {{-33, 0}},   {{13, 0}},   {{21, 15}},
                     {{50, 17}},   {{50, 35}},   {{62, 35}},   {{62, 30}},   {{55, 26}},   {{55, 10}},  {{24, 10}},
                     {{15, -5}},   {{-35, -5}},  {{-114, 10}}, {{-145, 10}}, {{-145, 26}}, {{-152, 30}}});
  // The inner width was 190, so the left inner face goes 13 to the left, from -140 to -153. The
  // outer face of that flange is just 5 away, at -145, and has to go by the same 13, to -158. The
  // right flange stays.
  rim.Drive(CstDistance, rim.edges[LeftInside], rim.edges[RightInside])->SetValue(203);
  for (const auto& [edge, x] :
       {std::pair(LeftOutside, -158), {LeftInside, -153}, {RightInside, 50}, {RightOutside, 55}})
    EXPECT_NEAR(rim.At(rim.edges[edge]).x, x, Near) << edge;
}

// The tops of the fins are 1 mm long between their corners. What would be crushed goes along.
TEST(Extrusions, TakeAnotherPitchWhereShortEdgesAreInItsWay) {
  // Right and LeftInside are 22 apart as drawn. The fins are 4 wide, and the base reaches 7 beyond
  // each of them.
  enum { RightEnd = 1, Right = 3, RightInside = 5, LeftInside = 7, Left = 9, LeftEnd = 11 };
  constexpr double tip = 1.5, root = 1;
  // The last pitch is more than the whole base, which is 40 wide. The ends have to go outwards
  // then.
  for (const double pitch : {23, 28, 34, 47}) {
    SCOPED_TRACE(pitch);
    const Section sink({{{0, 0}, tip},
                        {{40, 0}, tip},
                        {{40, 10}, tip},
                        {{33, 10}, root},
                        {{33, 30}, tip},
                        {{29, 30}, tip},
                        {{29, 10}, root},
                        {{11, 10}, root},
                        {{11, 30}, tip},
                        {{7, 30}, tip},
                        {{7, 10}, root},
                        {{0, 10}, tip}});
    const QORICst_var size = sink.Drive(CstDistance, sink.edges[Right], sink.edges[LeftInside]);
    size->SetValue(pitch);
    EXPECT_NEAR(sink.Get(size), pitch, Near);
    const auto getX = [&](int edge) { return sink.At(sink.edges[edge]).x; };
    EXPECT_NEAR(getX(Right) - getX(LeftInside), pitch, Near);
    // Two tips of 1.5 take up 3 of a fin's width, and what is left over is its straight top. The
    // base beside a fin has a root and a tip, and thus needs more than 2.5.
    EXPECT_GT(getX(LeftInside) - getX(Left), 2 * tip);
    EXPECT_GT(getX(Right) - getX(RightInside), 2 * tip);
    EXPECT_GT(getX(Left) - getX(LeftEnd), tip + root);
    EXPECT_GT(getX(RightEnd) - getX(Right), tip + root);
  }
}

// However it lies on the sheet, and whichever side of the angle is picked first.
TEST(Extrusions, StaySquareWhenTheFlankOfADovetailGetsAnotherAngle) {
  enum { Base = 0, Side = 1, Flank = 3, Floor = 4, OtherSide = 7 };
  for (const double turn : {0, 30, 90, 137})
    for (const bool isFromFloor : {false, true})
      for (const double typed : {50, 65}) {
        SCOPED_TRACE(testing::Message() << "turned by " << turn << ", typed " << typed
                                        << (isFromFloor ? " from the floor" : " from the flank"));
        // Turns the places about the origin, by degrees. The outline is written down as if it lay
        // level.
        const auto at = [turn](double x, double y) {
          return QORMathPoint2D(x, y).Rotated({}, turn * QORDegreeToRadian);
        };
        // The flanks lean by 60 degrees over a height of 9, so the groove is about 5.2 narrower at
        // each side of its opening than at its floor.
        const double reach = 9 / std::tan(60 * QORDegreeToRadian);
        const Section rail({{at(0, 0), 3},
                            {at(70, 0), 3},
                            {at(70, 30), 3},
                            {at(48 - reach, 30)},
                            {at(48, 21)},
                            {at(18, 21)},
                            {at(18 + reach, 30)},
                            {at(0, 30), 3}});
        const Element &flank = rail.edges[Flank], &floor = rail.edges[Floor];
        const QORICst_var angle = isFromFloor ? rail.Drive(CstAngle, floor, flank) : rail.Drive(CstAngle, flank, floor);
        // The same slope can be measured as 60 or as 120, according to how the edges run. Typing
        // 50 becomes 130 in the second case, so that the flank leans alike in both.
        const double before = rail.Get(angle), now = before > 90 ? 180 - typed : typed;
        angle->SetValue(now);
        EXPECT_NEAR(rail.Get(angle), now, Near);
        // The expected directions are turned like the outline. Taking the origin off makes a
        // vector of the turned point.
        for (const auto& [edge, way] :
             {std::pair(Base, at(1, 0)), {Floor, at(-1, 0)}, {Side, at(0, 1)}, {OtherSide, at(0, -1)}})
          EXPECT_NEAR((Unit(rail.GetSpan(edge)) - (way - QORMathPoint2D())).Norm(), 0, Near) << edge;
      }
}

TEST(Extrusions, GetWhatTheyWouldGetIfTheyLayLevelOnTheSheet) {
  // The fixed seed gives the same plates in each run.
  std::mt19937 random(2);
  const auto draw = [&random](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  for (int i = 0; i < 120; ++i) {
    SCOPED_TRACE(testing::Message() << "plate " << i);
    // The ranges keep the rib on its plate: right is at most width - 10, and at least 8 more than
    // left. Its sides lean in by 3 at most, so that 2 or more of its top remain.
    const double width = draw(50, 90), thickness = draw(5, 12), height = thickness + draw(10, 30),
                 left = draw(10, width / 2), right = left + draw(8, width / 2 - 10);
    const QORMathPoint2D drawn[] = {{0, 0},
                                    {width, 0},
                                    {width, thickness},
                                    {right, thickness},
                                    {right - draw(0.5, 3), height},  // of a rib
                                    {left + draw(0.5, 3), height},
                                    {left, thickness},
                                    {0, thickness}};
    constexpr int Count = std::size(drawn);
    const double factor = draw(0.6, 1.5), degrees = draw(2, 25);
    std::vector<QORMathPoint2D> level;
    // The level one has to come first, as it fills the list that the turned ones are compared
    // with.
    for (const double turn : {0.0, 0.5, 2.0}) {
      const PlanScene plan;
      std::vector<Element> corners, edges;
      for (const QORMathPoint2D& corner : drawn) corners.push_back(plan.Point(corner.Rotated({}, turn)));
      for (int k = 0; k < Count; ++k) edges.push_back(plan.Join(corners[k], corners[(k + 1) % Count]));
      // The height is driven on all plates. On two out of three it stays as it is, and the width
      // or the angle at the top of the rib is the size that gets typed.
      QORICst_var size = plan.Drive(CstDistance, edges[0], edges[4]);
      if (i % 3 == 1) size = plan.Drive(CstDistance, edges[7], edges[1]);
      if (i % 3 == 2) size = plan.Drive(CstAngle, edges[3], edges[4]);
      const double before = plan.Get(size);
      // Lengths are scaled, and angles go away from 90 degrees, so that a flank doesn't lean to
      // the other side.
      size->SetValue(i % 3 < 2 ? before * factor : before + (before > 90 ? degrees : -degrees));
      for (int k = 0; k < Count; ++k) {
        // Turned back by the same angle, so that the places can be compared with those of the
        // level plate.
        const QORMathPoint2D now = plan.At(corners[k]).Rotated({}, -turn);
        if (turn == 0) level.push_back(now);
        EXPECT_LT(now.DistanceTo(level[k]), 1e-5) << "corner " << k << ", turned by " << turn;
      }
    }
  }
}

// It is drawn as it lies in its roof, so that its notch is level and the timber isn't.
TEST(Extrusions, ARafterStaysStraightBeyondItsNotch) {
  // The names serve for corners and edges alike, as each edge is called after the corner that it
  // starts at. Upper is the whole upper side, and Inner and Outer are the lower side before and
  // beyond the notch.
  enum { Ridge = 0, Inner = 1, Seat = 2, Heel = 3, Outer = 4, Eaves = 5, Upper = 6 };
  constexpr double slope = 35 * QORDegreeToRadian, length = 4000, height = 200, depth = 40, notch = 3000;
  const double lean = std::tan(slope);
  // Written down along the timber, with its lower side at y = 0. The cuts are 200 high and lean by
  // 200 * tan 35, about 140, so that they are upright once it is turned by its slope. The seat of
  // the notch becomes level in the same way.
  const QORMathPoint2D drawn[] = {{0, height},     {height * lean, 0},        {notch - depth / lean, 0},
                                  {notch, depth},  {notch + depth * lean, 0}, {length + height * lean, 0},
                                  {length, height}};
  const PlanScene plan;
  std::vector<Element> corners, edges;
  for (const QORMathPoint2D& corner : drawn) corners.push_back(plan.Point(corner.Rotated({}, -slope)));
  for (std::size_t i = 0; i < corners.size(); ++i)
    edges.push_back(plan.Join(corners[i], corners[(i + 1) % corners.size()]));
  // The lower side is measured just at Inner. No size says that Outer lies in line with it; beyond
  // the notch there are just lengths and angles.
  const QORICst_var ridge = plan.Drive(CstAngle, edges[Ridge], edges[Upper]);
  plan.Drive(CstDistance, edges[Upper], edges[Inner]);
  plan.Drive(CstAngle, edges[Eaves], edges[Upper]);
  plan.Drive(CstAngle, edges[Seat], edges[Heel]);
  for (const int edge : {Upper, Seat, Heel, Outer}) plan.Drive(CstLength, edges[edge]);
  ridge->SetValue(plan.Get(ridge) + 5);
  const QORMathLine2D upper(plan.At(corners[Upper]), plan.At(corners[Ridge]));
  // The heel is left out, as it lies 40 deep inside the timber. The other lower corners must all
  // be 200 from the upper side, on both sides of the notch.
  for (const int corner : {Inner, Seat, Outer, Eaves})
    EXPECT_NEAR(upper.DistanceTo(plan.At(corners[corner])), height, Near) << corner;
}

// The corners of both sides are round about the same centres, so that all walls have the thickness of one.
TEST(Extrusions, KeepTheirWallsEvenHoweverTheyLieOnTheSheet) {
  constexpr double width = 60, height = 40, radii[] = {5, 6, 4, 7};
  constexpr QORMathVector2D ways[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};  // of the edges
  for (const double turn : {0.0, 0.5, 2.0}) {
    SCOPED_TRACE(turn);
    const PlanScene tube;
    const auto at = [turn](const QORMathPoint2D& place) { return place.Rotated({}, turn); };
    // Holds one of the two outlines, numbered as in Section. The same number stands for the same
    // corner or wall in both.
    struct Side {
      Element arriving[4], leaving[4], arcs[4], edges[4];
    } outside, inside;
    double thickness = 2;
    for (int i = 0; i < 4; ++i) {
      const QORMathVector2D back = -ways[(i + 3) % 4], on = ways[i];
      // The corners go round from (0, 0), and the centre lies one radius inside both edges. For
      // the first one, with radius 5, that is (5, 5).
      const QORMathPoint2D corner(i == 1 || i == 2 ? width : 0, i < 2 ? 0 : height),
          centre = corner + radii[i] * (back + on);
      const Element middle = tube.Point(at(centre));
      // Both arcs get the same centre element, and their radii differ by the thickness: 5 and 3 at
      // the first corner. The inner edges thereby lie 2 inside the outer ones.
      for (const auto& [side, radius] : {std::pair(&outside, radii[i]), {&inside, radii[i] - thickness}}) {
        side->arriving[i] = tube.Point(at(centre - radius * on));
        side->leaving[i] = tube.Point(at(centre - radius * back));
        side->arcs[i] = tube.Arc(side->arriving[i], side->leaving[i], middle);
      }
    }
    for (int i = 0; i < 4; ++i)
      for (Side* side : {&outside, &inside}) side->edges[i] = tube.Join(side->leaving[i], side->arriving[(i + 1) % 4]);
    tube.Drive(CstDistance, outside.edges[3], outside.edges[1]);
    tube.Drive(CstDistance, outside.edges[0], outside.edges[2]);
    const QORICst_var wall = tube.Drive(CstDistance, outside.edges[0], inside.edges[0]);
    std::vector<QORICst_var> corners;
    for (const Element& arc : outside.arcs) corners.push_back(tube.Drive(CstRadius, arc));
    // Types a value and checks all four walls, whichever size it was. It takes thickness by
    // reference, so what counts is its value at the time of the call.
    const auto type = [&](const QORICst_var& size, double typed) {
      SCOPED_TRACE(typed);
      size->SetValue(typed);
      EXPECT_NEAR(tube.Get(size), typed, Near);
      for (int i = 0; i < 4; ++i) {
        // Both ends of the inner edge are compared with the line of the outer one, so that a wall
        // that got uneven is found, too.
        const QORMathLine2D face(tube.At(outside.leaving[i]), tube.At(outside.arriving[(i + 1) % 4]));
        for (const Element& end : {inside.leaving[i], inside.arriving[(i + 1) % 4]})
          EXPECT_NEAR(face.DistanceTo(tube.At(end)), thickness, Near) << "wall " << i;
      }
    };
    type(corners[0], 4.5);
    type(corners[3], 9);
    // The assignment is made before the call, so the walls are already checked against 2.6. The
    // radii that were typed before are still in place.
    type(wall, thickness = 2.6);
  }
}

}  // namespace
