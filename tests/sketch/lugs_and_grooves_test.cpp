// Lugs on round heads, and edges in one line on both sides of a groove: a size changes nothing else.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <set>
#include <vector>

#include "tests/sketch/plan_profile.h"

namespace {

// The absolute tolerance for lengths, positions and angles alike. Sketch coordinates are a
// thousand times the parameter values used further down, so a length parameter is divided by 1000
// before it is set.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// A round head with a lug. Fillets lead from one to the other.
struct Lug : PlanScene {
  // Head and Fillet are radii, Half is half the width of the lug, and Length is the distance of
  // its free end from the centre of the head.
  static constexpr double Head = 30, Fillet = 12, Half = 10, Length = 120;
  // A fillet touches the head from outside, so its centre lies Head + Fillet = 42 from the hub. It
  // also touches a side of the lug, so it lies Half + Fillet = 22 from the axis. By Pythagoras,
  // root is sqrt(1764 - 484), about 35.78, and the straight sides begin at this x.
  const double root = std::sqrt((Head + Fillet) * (Head + Fillet) - (Half + Fillet) * (Half + Fillet));
  const QORMathVector2D above{root, Half + Fillet}, below{root, -Half - Fillet};  // the centres of the fillets
  // Members are initialised in the order of their declaration, so root and both vectors have to
  // stand before the points that use them. Head and fillet meet on the line between their centres:
  // 30/42 of the way gives about (25.56, 15.71) for the upper touching point, and both arcs have
  // the same tangent there.
  const Element hub = Point({0, 0}), upperTouch = Point(At(hub) + Head * Unit(above)),
                lowerTouch = Point(At(hub) + Head * Unit(below)), lowerRoot = Point({root, -Half}),
                lowerEnd = Point({Length, -Half}), upperEnd = Point({Length, Half}), upperRoot = Point({root, Half}),
                head = Arc(upperTouch, lowerTouch, hub), lower = Join(lowerEnd, lowerRoot),
                end = Join(lowerEnd, upperEnd), upper = Join(upperEnd, upperRoot);
  Lug() {
    // The points of an arc are given counter-clockwise: the lower fillet starts straight above its
    // centre and ends towards the hub, and the upper one the other way about. Both centres are
    // plain positions here, while the head has the point of the hub as its centre.
    Arc(lowerRoot, lowerTouch, At(hub) + below);
    Arc(upperTouch, upperRoot, At(hub) + above);
  }
  // Hub and roots are compared with the drawn places, and only the x of the free end depends on
  // the length. As both ends are expected at y = -10 and y = 10, this checks the width as well.
  void ExpectLength(double length) const {
    EXPECT_NEAR(At(hub).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(At(lowerRoot).DistanceTo({root, -Half}), 0, Near);
    EXPECT_NEAR(At(upperRoot).DistanceTo({root, Half}), 0, Near);
    EXPECT_NEAR(At(lowerEnd).DistanceTo({length, -Half}), 0, Near);
    EXPECT_NEAR(At(upperEnd).DistanceTo({length, Half}), 0, Near);
  }
};

TEST(Lugs, KeepTheirWidthWhenTheyGetAnotherLength) {
  const Lug lug;
  // The end is square to the axis and the hub lies in the origin, so this distance equals the x of
  // the end, 120 as drawn.
  const QORICst_var length = lug.Drive(CstDistance, lug.hub, lug.end);
  // The values go to one and the same lug, so each starts from the result of the one before. The
  // last one leads back to the drawn shape, which shows that nothing has crept away on the way.
  for (const double typed : {110.0, 130.0, 80.0, 120.0}) {
    SCOPED_TRACE(typed);
    length->SetValue(typed);
    EXPECT_NEAR(lug.Get(length), typed, Near);
    lug.ExpectLength(typed);
  }
}

TEST(Lugs, LeaveTheirHeadWhenASideGetsAnotherLength) {
  const Lug lug;
  const QORICst_var side = lug.Drive(CstLength, lug.lower);
  // The side reaches from 120 to about 35.78, which is no round number, so the new length is
  // derived from the one that was read. If the root stays, 10 less must bring the end to 110.
  side->SetValue(lug.Get(side) - 10);
  lug.ExpectLength(Lug::Length - 10);
}

// Its sides lead straight from the foot to the round head, which has no centre line. All other sizes are given.
TEST(Lugs, KeepTheirHeadInTheMiddleOfTheirFoot) {
  // These values index both sizes and driving below, so the order in all three places must be the
  // same.
  enum { Width, Thickness, Height };
  for (const auto& [typed, value] : {std::pair(Width, 120.0), {Width, 80.0}, {Thickness, 10.0}, {Height, 90.0}}) {
    SCOPED_TRACE(testing::Message() << "size " << typed << " becomes " << value);
    // The sizes as drawn. The typed one is overwritten after the change, and from then on the
    // array holds what is expected.
    double sizes[] = {100, 8, 70};
    const PlanScene lug;
    constexpr double radius = 20;
    const Element hub = lug.Point({0, sizes[Height]});
    const QORMathVector2D way = QORMathPoint2D(sizes[Width] / 2, sizes[Thickness]) - lug.At(hub);
    // This is the tangent from the upper right corner to the head. At the hub, the angle between
    // the way to the corner and the radius to the touching point has the cosine radius / distance.
    // Here, way is (50, -62) and about 79.65 long, so the angles are about -51.1 + 75.5 = 24.3
    // degrees, and touch is about (18.2, 8.2).
    const QORMathVector2D touch = radius * Towards(std::atan2(way.y, way.x) + std::acos(radius / way.Norm()));
    // The numbers in the corners have to agree with the width of 100 and the thickness of 8 in
    // sizes, from which the tangent was derived. The left touching point is the mirror image of
    // the right one.
    const Element left = lug.Point({-50, 0}), right = lug.Point({50, 0}), upperRight = lug.Point({50, 8}),
                  upperLeft = lug.Point({-50, 8}), start = lug.Point(lug.At(hub) + touch),
                  end = lug.Point(lug.At(hub) + QORMathVector2D(-touch.x, touch.y)), foot = lug.Join(left, right);
    lug.Join(upperRight, start);
    const Element head = lug.Arc(start, end, hub);
    lug.Join(end, upperLeft);
    lug.Join(upperLeft, left);
    lug.Hole(hub, 8);
    // The right edge is drawn only here, within the list, and closes the outline. With these three
    // sizes and the radius after them, each size other than the typed one is held by a value of
    // its own.
    const QORICst_var driving[] = {lug.Drive(CstLength, foot), lug.Drive(CstLength, lug.Join(right, upperRight)),
                                   lug.Drive(CstDistance, foot, hub)};
    lug.Drive(CstRadius, head);
    driving[typed]->SetValue(value);
    sizes[typed] = value;
    // Corners are compared relative to the hub, so it doesn't matter here which part of the lug
    // kept its place.
    const QORMathPoint2D centre = lug.At(hub);
    // The factors of width and thickness for each corner. With a width of 120, the left foot has
    // to lie at (-60, -70) from the hub. Factors of -0.5 and 0.5 are what puts the head in the
    // middle.
    for (const auto& [corner, x, y] :
         {std::tuple(left, -0.5, 0.0), {right, 0.5, 0}, {upperLeft, -0.5, 1}, {upperRight, 0.5, 1}})
      EXPECT_LT(
          (lug.At(corner) - centre - QORMathVector2D(x * sizes[Width], y * sizes[Thickness] - sizes[Height])).Norm(),
          Near)
          << x << ", " << y;
  }
}

// Its foot and its pillar have sizes, which would take along the whole stand. The arm is drawn either way.
TEST(Lugs, OfAStandGetLongerAtTheirFreeEnd) {
  for (const bool isBackwards : {false, true}) {
    SCOPED_TRACE(isBackwards);
    // Edge i leads from corner i to the next one. Here 0 is the foot, 7 and 3 are the outer and
    // inner side of the pillar, and 6 is the top of the arm.
    const Profile stand({{0, 0}, {200, 0}, {200, 25}, {50, 25}, {50, 260}, {150, 260}, {150, 300}, {0, 300}},
                        isBackwards);
    stand.Drive(CstLength, stand.edges[0]);
    stand.Drive(CstDistance, stand.edges[7], stand.edges[3]);
    stand.Drive(CstLength, stand.edges[7]);
    // The second argument is the change and not the new value: the top goes from 150 to 165. The
    // foot is 200 wide and the pillar 50, and both have to stay so.
    stand.Type(stand.Drive(CstLength, stand.edges[6]), 15);
    stand.ExpectMoved({5, 6}, {15, 0});
  }
}

// The ground is no such end, although the sizes of all storeys lead away from it, and nor is a setback.
TEST(SteppedTowers, StayOnWhatIsBelowAStoreyThatGetsHigher) {
  for (const int changed : {1, 3}) {
    SCOPED_TRACE(changed);
    const Profile tower({{0, 0}, {100, 0}, {100, 30}, {90, 30}, {90, 60}, {60, 60}, {60, 90}, {0, 90}});
    // Corners that lie at 60 or higher rise with either storey. The two at 30 are the top of the
    // lowest storey, so they rise only when that one, edge 1, is changed.
    std::set<int> above = {4, 5, 6, 7};
    if (changed == 1) above.insert({2, 3});
    // When edge 3 is changed, the lowest storey gets no size of its own, and yet it has to stay on
    // the ground.
    for (const int storey : {3, 5})
      if (storey != changed) tower.Drive(CstLength, tower.edges[storey]);
    tower.Type(tower.Drive(CstLength, tower.edges[changed]), 5);
    // A plain number stands for a step along y, in contrast to the vector that other tests hand
    // over.
    tower.ExpectMoved(above, 5);
  }
}

// Three eyes, and a round head about each of them.
struct RiggingPlate : PlanScene {
  static constexpr double Head = 50;
  const std::vector<Element> eyes{Point({0, 0}), Point({300, 0}), Point({150, 220})};
  std::vector<Element> heads;
  RiggingPlate() {
    // Both lists are indexed by side: side i begins at eye i and ends at the next eye. So the
    // point in ends[i] lies on the head about eye i + 1.
    std::vector<Element> starts, ends;  // of the sides
    for (std::size_t i = 0; i < eyes.size(); ++i) {
      const Element &eye = eyes[i], &next = eyes[(i + 1) % eyes.size()];
      // The eyes go round counter-clockwise, so the way turned clockwise by a quarter points
      // outwards. From the first to the second eye, way is (1, 0) and out is (0, -1), and the side
      // runs from (0, -50) to (300, -50).
      const QORMathVector2D way = Unit(At(next) - At(eye)), out(way.y, -way.x);
      starts.push_back(Point(At(eye) + Head * out));
      ends.push_back(Point(At(next) + Head * out));
      Join(starts.back(), ends.back());
      Hole(eye, 20);
    }
    // The first head begins where the last side ends, so this needs a loop of its own after the
    // sides are drawn. The size is added before 1 is taken off, as the index is unsigned and would
    // wrap round at 0.
    for (std::size_t i = 0; i < eyes.size(); ++i)
      heads.push_back(Arc(ends[(i + eyes.size() - 1) % eyes.size()], starts[i], eyes[i]));
  }
};

TEST(RiggingPlates, KeepTheirOtherEyesInPlace) {
  const auto expectAt = [](const Element& eye, const QORMathPoint2D& place) {
    EXPECT_NEAR(PlanScene::At(eye).DistanceTo(place), 0, Near);
  };
  // Two plates, so that the change of the radius starts from the drawn places and not from the
  // longer plate.
  const RiggingPlate longer, larger;
  // The second eye alone has to go 40 further out. The third one stays although its distance from
  // the second grows from about 266 to about 291, as nothing gives that distance.
  longer.Drive(CstDistance, longer.eyes[0], longer.eyes[1])->SetValue(340);
  expectAt(longer.eyes[0], {0, 0});
  expectAt(longer.eyes[1], {340, 0});
  expectAt(longer.eyes[2], {150, 220});
  // The head about the third eye grows from 50 to 60, and its centre has to stay although the
  // sides that touch it are shared with the heads beside it.
  larger.Drive(CstRadius, larger.heads[2])->SetValue(60);
  expectAt(larger.eyes[1], {300, 0});
  expectAt(larger.eyes[2], {150, 220});
}

// With a hole in each of its round corners. Where an edge is square or parallel to another one, it can't turn about a
// hole, however sharp its corner is.
TEST(Plates, TakeOnlyTheHoleOfACornerAlongThatGetsAnotherRadius) {
  constexpr double Drawn = 15, Typed = 18;
  // A rectangle, a trapezium with two slanting sides, one with a square side at the left, and a
  // triangle with a right angle. They are listed by their sharp corners, from which rounding and
  // centres are derived.
  const std::vector<QORMathPoint2D> plates[] = {{{0, 0}, {200, 0}, {200, 120}, {0, 120}},
                                                {{0, 0}, {200, 0}, {160, 120}, {40, 120}},
                                                {{0, 0}, {200, 0}, {150, 120}, {0, 120}},
                                                {{0, 0}, {200, 0}, {0, 150}}};
  for (const std::vector<QORMathPoint2D>& sharp : plates)
    for (const double turn : {0.0, 0.3})
      for (std::size_t typed = 0; typed < sharp.size(); ++typed) {
        SCOPED_TRACE(testing::Message() << sharp.size() << " corners, turned by " << turn << ", corner " << typed);
        const PlanScene plan;
        std::vector<QORMathPoint2D> wanted;
        std::vector<Element> starts, ends, centres;
        for (std::size_t i = 0; i < sharp.size(); ++i) {
          const QORMathPoint2D& corner = sharp[i];
          // Unit vectors from the corner to the one before and the one after it. Their sum points
          // along the bisector into the plate.
          const QORMathVector2D back = Unit(sharp[(i + sharp.size() - 1) % sharp.size()] - corner),
                                on = Unit(sharp[(i + 1) % sharp.size()] - corner);
          // The product of two unit vectors is the cosine of the angle between them, so a square
          // corner has half = 45 degrees.
          const double half = std::acos(back * on) / 2;
          // A circle that touches both edges has its centre on the bisector, radius / sin(half)
          // from the corner. In the square corner at the origin, 15 gives (15, 15) and 18 gives
          // (18, 18). The place is turned last, about the origin, just as the points of the
          // outline are.
          const auto getCentre = [&](double radius) {
            return (corner + radius / std::sin(half) * Unit(back + on)).Rotated({}, turn);
          };
          // How far from the corner the arc begins on either edge. At the corner (200, 0) of the
          // triangle, tan(half) is 1/3 and 45 are cut off, so a sharp corner takes far more of its
          // edges than a square one with 15.
          const double cut = Drawn / std::tan(half);
          ends.push_back(plan.Point((corner + cut * back).Rotated({}, turn)));
          starts.push_back(plan.Point((corner + cut * on).Rotated({}, turn)));
          centres.push_back(plan.Point(getCentre(Drawn)));
          // Only the typed corner gets another centre. The holes of all others are expected where
          // they were drawn.
          wanted.push_back(getCentre(i == typed ? Typed : Drawn));
        }
        std::vector<Element> corners, holes;
        // An edge leads to the arc of the next corner, so all points have to exist before the
        // first edge is drawn.
        for (std::size_t i = 0; i < sharp.size(); ++i) {
          plan.Join(starts[i], ends[(i + 1) % sharp.size()]);
          corners.push_back(plan.Arc(ends[i], starts[i], centres[i]));
          // The hole is drawn about the same point as the arc, so its place tells where the centre
          // of the corner has gone.
          holes.push_back(plan.Hole(centres[i], 6));
        }
        plan.Drive(CstRadius, corners[typed])->SetValue(Typed);
        for (std::size_t i = 0; i < sharp.size(); ++i)
          EXPECT_NEAR(plan.At(holes[i]).DistanceTo(wanted[i]), 0, Near) << i;
      }
}

// A plate whose corners are round about its holes, which are measured from each other.
struct DrilledPlate : PlanScene {
  static constexpr double Drawn = 10;
  // Counter-clockwise from the lower left. Corner i and the side that leaves it share the index,
  // so the sides 0 to 3 are the lower, right, upper and left one.
  const QORMathPoint2D holes[4] = {{0, 0}, {60, 0}, {60, 40}, {0, 40}};
  std::vector<Element> centres, ends, corners, edges;
  // Without the row, no size is given at all, and a test can choose its own.
  explicit DrilledPlate(bool hasRow = true) {
    for (int i = 0; i < 4; ++i) {
      centres.push_back(Point(holes[i]));
      Hole(centres[i], 3);
      // Each corner adds two ends: 2i on the side that arrives and 2i + 1 on the one that leaves.
      // For corner 0 these are the sides 3 and 0, which gives (-10, 0) and (0, -10).
      for (const int side : {(i + 3) % 4, i}) ends.push_back(Point(GetEnd(i, side, Drawn)));
    }
    for (int i = 0; i < 4; ++i) {
      corners.push_back(Arc(ends[2 * i], ends[2 * i + 1], centres[i]));
      // From the second end of one corner to the first end of the next. The remainder leads the
      // last edge from end 7 back to end 0.
      edges.push_back(Join(ends[2 * i + 1], ends[(2 * i + 2) % 8]));
    }
    if (hasRow) Drive(CstDistance, centres[0], centres[1]);
  }
  // The point where an arc of this radius about a hole touches a side: from the hole straight out,
  // square to that side. The constructor uses it to draw, and Expect uses it to check.
  QORMathPoint2D GetEnd(int corner, int side, double radius) const {
    constexpr QORMathVector2D out[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    return holes[corner] + radius * out[side];
  }
  // All holes have to be where they were drawn. Of each corner the end on the leaving side is
  // checked, so that each of the four sides has one point that shows its distance from the holes.
  void Expect(double radius) const {
    for (int i = 0; i < 4; ++i) {
      EXPECT_LT(At(centres[i]).DistanceTo(holes[i]), Near) << i;
      EXPECT_LT(At(ends[2 * i + 1]).DistanceTo(GetEnd(i, i, radius)), Near) << i;
    }
  }
};

// Else the row of the holes would come to lie askew.
TEST(DrilledPlates, GetOneRadiusAtAllCorners) {
  for (const bool hasColumn : {false, true})
    for (const double typed : {7, 12}) {
      SCOPED_TRACE(testing::Message() << typed << (hasColumn ? ", a row and a column" : ", a row"));
      const DrilledPlate plate;
      // The column between the first and last hole is 40 as drawn. With it, the holes are held in
      // both directions.
      if (hasColumn) plate.Drive(CstDistance, plate.centres[0], plate.centres[3]);
      // The radius is typed at one corner, but Expect wants it at all four. If only this one
      // became 12, an edge touching circles of 12 and 10 that are 60 apart would slant by about
      // 1.9 degrees.
      plate.Drive(CstRadius, plate.corners[0])->SetValue(typed);
      plate.Expect(typed);
    }
}

// Also where lines lead to the centres: the plate is no safety zone about them. Only one without a size of its own
// could lie about a frame through all holes.
TEST(DrilledPlates, KeepTheirSizeWhenTheirCornersGetAnotherRadius) {
  const struct {
    const char* name;
    std::vector<std::array<int, 2>> lines;  // from centre to centre
    // Left out in the first two cases, which gives false. The frame alone sets it.
    bool hasSize = false;
  } rows[] = {{"row", {{0, 1}}}, {"diagonals", {{0, 2}, {1, 3}}}, {"frame", {{0, 1}, {1, 2}, {2, 3}, {3, 0}}, true}};
  for (const auto& [name, lines, hasSize] : rows)
    for (const double typed : {7, 12}) {
      SCOPED_TRACE(testing::Message() << name << ", " << typed);
      const DrilledPlate plate(false);
      for (const auto& [from, to] : lines) plate.Join(plate.centres[from], plate.centres[to]);
      // Sides 0 and 2 are 60 apart, and 1 and 3 are 80 apart. Both values stay as they are, so the
      // outline has to keep its size while the radius changes.
      if (hasSize)
        for (const int side : {0, 1}) plate.Drive(CstDistance, plate.edges[side], plate.edges[side + 2]);
      const QORICst_var radius = plate.Drive(CstRadius, plate.corners[0]);
      radius->SetValue(typed);
      EXPECT_EQ(PlanScene::Get(radius), typed);
      // Each of these ends gives the one coordinate that its side fixes: end 0 the x of the left
      // side, 1 the y of the lower one, 4 the x of the right and 5 the y of the upper one. The
      // other coordinate shifts with the radius and so is left out.
      const QORMathPoint2D low(plate.At(plate.ends[0]).x, plate.At(plate.ends[1]).y),
          high(plate.At(plate.ends[4]).x, plate.At(plate.ends[5]).y);
      // The outline still reaches from (-10, -10) to (70, 50). The centres aren't compared: at a
      // radius of 12, the first one has to go to (2, 2) to keep its arc on both sides.
      EXPECT_LT(low.DistanceTo({-10, -10}), Near);
      EXPECT_LT(high.DistanceTo({70, 50}), Near);
    }
}

// Its width is that of the row and two radii.
TEST(DrilledPlates, RefuseAWidthThatTheirCornersDoNotAllow) {
  // Whether the radius is given or merely drawn makes no difference to what is expected.
  for (const bool hasRadius : {false, true})
    for (const bool isPitch : {false, true})
      for (const double more : {-16, 16}) {
        SCOPED_TRACE(testing::Message() << (isPitch ? "pitch" : "width") << (hasRadius ? ", a radius, " : ", ")
                                        << more);
        const DrilledPlate plate(false);
        if (hasRadius) plate.Drive(CstRadius, plate.corners[0]);
        // The width is 80 and the pitch 60, and both are driving at once. The remaining 20 are the
        // two radii of 10. A width of 96 would need radii of 18, and one of 64 would leave 2.
        const QORICst_var sizes[] = {plate.Drive(CstDistance, plate.edges[3], plate.edges[1]),
                                     plate.Drive(CstDistance, plate.centres[0], plate.centres[1])};
        // Read before the new value is set, as this is what a refused size has to show again. The
        // flag serves as the index: 0 is the width and 1 the pitch.
        const double drawn = PlanScene::Get(sizes[isPitch]);
        sizes[isPitch]->SetValue(drawn + more);
        EXPECT_EQ(PlanScene::Get(sizes[isPitch]), drawn);
        // Beside the value, the plate itself must be unchanged, or a refused size could leave it
        // half moved.
        plate.Expect(DrilledPlate::Drawn);
      }
}

// A frame, both of whose outlines are rounded about the same centres. A long and narrow one is no plank that turns with
// its holes: no corner gets sharp, but one that shares its centre with the outer outline has to follow its side.
TEST(Plates, KeepTheirRoundCornersWhenASideGetsAnotherAngle) {
  // Indices into sides, where the outer outline comes first with 0 to 3 and the inner one follows
  // with 4 to 7, both beginning at the bottom.
  enum { OuterBottom, OuterRight, InnerRight = 5, InnerTop };
  const struct {
    double width, height;  // between the centres
    int inner, outer;
    // The new angle in degrees, 90 as drawn, and how much a radius may differ afterwards. In the
    // long frame, a side of 20 that turns by 3 degrees moves its end by 20 * sin(3 degrees), about
    // 1.05, and an arc that follows it may change by as much.
    double typed, change;
  } frames[] = {{64, 68, InnerTop, OuterRight, 87, Near},
                {400, 20, InnerRight, OuterBottom, 93, 20 * std::sin(3 * QORPI / 180) + Near}};
  for (const auto& [width, height, inner, outer, typed, change] : frames) {
    SCOPED_TRACE(width);
    const PlanScene plan;
    std::vector<Element> centres, sides, arcs;
    for (const QORMathPoint2D& centre : {QORMathPoint2D(0, 0), {width, 0}, {width, height}, {0, height}})
      centres.push_back(plan.Point(centre));
    // The outer outline has to come first, because the enum and the check at the end rely on this
    // order. The frame is 17 - 12 = 5 thick.
    const double radii[] = {17, 12};
    for (const double radius : radii) {
      std::vector<Element> ends;  // of the arcs, counter-clockwise
      for (int i = 0; i < 4; ++i) {
        const QORMathPoint2D centre = plan.At(centres[i]), side(centre.x + radius, centre.y);
        // The point to the right of the centre is turned by quarters of a circle. Corner 0 gets
        // 180 and 270 degrees, so its outer ends are (-17, 0) and (0, -17). Each further corner is
        // a quarter ahead.
        for (const int quarters : {2, 3}) ends.push_back(plan.Point(side.Rotated(centre, (i + quarters) * QORPI / 2)));
      }
      for (int i = 0; i < 4; ++i) {
        arcs.push_back(plan.Arc(ends[2 * i], ends[2 * i + 1], centres[i]));
        sides.push_back(plan.Join(ends[2 * i + 1], ends[(2 * i + 2) % 8]));
      }
    }
    // One side is taken from each outline, so the turn has to be settled between two outlines that
    // are linked only by their common centres.
    const QORICst_var angle = plan.Drive(CstAngle, sides[inner], sides[outer]);
    angle->SetValue(typed);
    EXPECT_NEAR(plan.Get(angle), typed, Near);
    // The third value of an arc, at index 2, is its radius. Four arcs belong to each outline, so i
    // / 4 picks the radius that was drawn.
    for (std::size_t i = 0; i < arcs.size(); ++i) EXPECT_NEAR(plan.Read(arcs[i], 2), radii[i / 4], change) << i;
  }
}

// Their lengths are given outside, and the angle between both plates inside.
TEST(Brackets, KeepTheThicknessOfBothPlatesAtAnotherAngle) {
  constexpr double thickness = 12, length = 150;
  // Gives all six corners for an angle between the plates, for drawing as well as for the expected
  // result. The inner corner lies on the bisector, so its x is thickness / tan(half the angle): 12
  // at 90 degrees, about 29 at 45 and about 6.9 at 120. The outer corner always is the origin.
  const auto draw = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian, inside = thickness / std::tan(radians / 2);
    const QORMathPoint2D tip = QORMathPoint2D() + length * Towards(radians);
    return std::vector<QORMathPoint2D>{
        {0, 0}, {200, 0}, {200, thickness}, {inside, thickness}, tip - thickness * Turned(Towards(radians)), tip};
  };
  for (const double degrees : {45, 90, 120}) {
    SCOPED_TRACE(degrees);
    const Profile bracket(draw(degrees));
    // Both outer sides, 200 and 150 long, and both ends, which are as long as the plates are
    // thick. Nothing on the inside has a length.
    for (const int edge : {0, 1, 4, 5}) bracket.Drive(CstLength, bracket.edges[edge]);
    // The angle between these edges goes against the one that draw takes: it gets 6 degrees
    // smaller while the plates open by 6. Hence the different signs here and in the next line.
    bracket.Type(bracket.Drive(CstAngle, bracket.edges[2], bracket.edges[3]), -6);
    bracket.ExpectCorners(draw(degrees + 6));
  }
}

// Both arcs of a bend share their centre, as round corners do with holes. A radius that is given once counts for both
// bends.
TEST(BentStrips, GetThickerInBothBendsOfAChannel) {
  // None has to stay first, as the two others serve as choices of an arc while it leaves both
  // radii free.
  enum { None, Outer, Inner };
  for (const int given : {None, Outer, Inner})
    for (const int from : {0, 1}) {
      SCOPED_TRACE(testing::Message() << "given " << given << ", thickness at leg " << from);
      const PlanScene plan;
      // The outer radius about these centres is 13 and the inner one 6, so the strip is 7 thick.
      const Element centres[] = {plan.Point({13, 13}), plan.Point({67, 13})};
      std::vector<Element> ends, lines;
      // Once round the channel: down the left leg, along the web and up the right leg on the
      // outside, then back on the inside. Indices below refer to this order.
      for (const auto& [x, y] : std::vector<std::pair<double, double>>{{0, 60},
                                                                       {0, 13},
                                                                       {13, 0},
                                                                       {67, 0},
                                                                       {80, 13},
                                                                       {80, 60},
                                                                       {73, 60},
                                                                       {73, 13},
                                                                       {67, 7},
                                                                       {13, 7},
                                                                       {7, 13},
                                                                       {7, 60}})
        ends.push_back(plan.Point({x, y}));
      // The starts left out, 1, 3, 7 and 9, are where the bends come in. 11 is left out too, as
      // the edge that closes the outline is drawn by itself below. So lines[3] is the end of the
      // right leg, from (80, 60) to (73, 60).
      for (const int start : {0, 2, 4, 5, 6, 8, 10}) lines.push_back(plan.Join(ends[start], ends[start + 1]));
      const Element outer[] = {plan.Arc(ends[1], ends[2], centres[0]), plan.Arc(ends[3], ends[4], centres[1])},
                    inner[] = {plan.Arc(ends[10], ends[9], centres[0]), plan.Arc(ends[8], ends[7], centres[1])};
      const Element end = plan.Join(ends[11], ends[0]);
      if (given != None) plan.Drive(CstRadius, given == Outer ? outer[0] : inner[0]);
      // The thickness is typed as the length of the end of one leg only, and both bends and the
      // other leg have to follow.
      const QORICst_var thickness = plan.Drive(CstLength, from == 0 ? end : lines[3]);
      thickness->SetValue(7.7);
      EXPECT_NEAR(PlanScene::Get(thickness), 7.7, Near);
      for (const int bend : {0, 1}) {
        const double outside = PlanScene::Read(outer[bend], 2), inside = PlanScene::Read(inner[bend], 2);
        EXPECT_NEAR(outside - inside, 7.7, Near) << bend;
        // The given radius keeps its drawn value of 13 or 6, and the other one takes up the
        // change: 5.3 inside or 13.7 outside. Where none is given, this compares 0 with 0, and
        // only the difference above counts.
        EXPECT_NEAR(given == Outer ? outside - 13 : given == Inner ? inside - 6 : 0, 0, Near) << bend;
      }
    }
}

// Whichever way the side was drawn.
TEST(Lugs, LeaveTheirHeadAlsoWithoutFillets) {
  constexpr double radius = 30, half = 10, length = 120;
  // Without fillets, the sides meet the head where it is 10 from the axis, at x = sqrt(900 - 100),
  // about 28.28.
  const double root = std::sqrt(radius * radius - half * half);
  for (const bool isInwards : {false, true})
    for (const double more : {-10, 15}) {
      SCOPED_TRACE(testing::Message() << "side drawn " << (isInwards ? "inwards" : "outwards") << ", by " << more);
      const PlanScene plan;
      const Element hub = plan.Point({0, 0}), upperRoot = plan.Point({root, half}),
                    lowerRoot = plan.Point({root, -half}), lowerEnd = plan.Point({length, -half}),
                    upperEnd = plan.Point({length, half});
      plan.Arc(upperRoot, lowerRoot, hub);
      plan.Join(lowerRoot, lowerEnd);
      plan.Join(lowerEnd, upperEnd);
      // The sized side is drawn last, and its direction decides which of its ends is the first.
      // The result must be the same in both cases: the free end moves and the end on the head
      // stays.
      const QORICst_var size =
          plan.Drive(CstLength, isInwards ? plan.Join(upperEnd, upperRoot) : plan.Join(upperRoot, upperEnd));
      const double typed = plan.Get(size) + more;
      size->SetValue(typed);
      EXPECT_NEAR(plan.Get(size), typed, Near);
      EXPECT_NEAR(plan.At(hub).DistanceTo({0, 0}), 0, Near);
      EXPECT_NEAR(plan.At(upperRoot).DistanceTo({root, half}), 0, Near);
      EXPECT_NEAR(plan.At(lowerRoot).DistanceTo({root, -half}), 0, Near);
      // The lower side has no size, but has to get longer or shorter by the same amount, or the
      // end would lean.
      EXPECT_NEAR(plan.At(lowerEnd).DistanceTo({length + more, -half}), 0, Near);
      EXPECT_NEAR(plan.At(upperEnd).DistanceTo({length + more, half}), 0, Near);
    }
}

// Its left flank is given, so that only its right end is free to move, whichever way it was drawn.
TEST(Lugs, KeepTheirHeightWhenTheyGetWiderBesideAFlank) {
  for (const bool isBackwards : {false, true}) {
    SCOPED_TRACE(isBackwards ? "drawn backwards" : "drawn forwards");
    // The top of the lug is edge 2, from (40, 20) to (70, 20), and edges 0 and 4 are the shoulders
    // on both sides of it.
    const Profile pad({{0, 0}, {30, 0}, {40, 20}, {70, 20}, {80, 0}, {110, 0}, {110, -20}, {0, -20}}, isBackwards);
    Profile::Fix(pad.corners[0]);
    // With the first corner fixed, this length and the angle below hold the foot and the slope of
    // the left flank, so the added 10 can only go to the right.
    pad.Drive(CstLength, pad.edges[0]);
    pad.Drive(CstAngle, pad.edges[0], pad.edges[1]);
    pad.Type(pad.Drive(CstLength, pad.edges[2]), 10);
    for (int i = 0; i < static_cast<int>(pad.drawn.size()); ++i) {
      // Corners 3 and 4 are the upper and lower end of the right flank. It moves as a whole and
      // keeps its slope, and the right shoulder gets shorter from 30 to 20, as the outer corner
      // stays.
      const double step = i == 3 || i == 4 ? 10 : 0;
      EXPECT_NEAR(pad.At(pad.corners[i]).DistanceTo(pad.drawn[i] + QORMathVector2D(step, 0)), 0, Near) << i;
    }
  }
}

// The tabs on both sides of a plate, and how far its slot lies above the lower edge: each as if it were typed alone.
TEST(Lugs, LeaveTheirPlateAndTheSlotInItWhenOneThicknessDrivesThemAll) {
  constexpr double Thickness = 3;
  // One table serves for drawing and for checking: where a corner lies at first, and in which
  // direction it goes for each unit of thickness. Corners without a direction have to stay.
  const struct {
    QORMathPoint2D place;
    QORMathVector2D way = {};  // where more thickness leads it
  } corners[] = {{{44, 0}}, {{44, 5}}, {{47, 5}, {1, 0}},   {{47, 10}, {1, 0}}, {{44, 10}}, {{44, 15}},
                 {{0, 15}}, {{0, 10}}, {{-3, 10}, {-1, 0}}, {{-3, 5}, {-1, 0}}, {{0, 5}},   {{0, 0}}},
    slot[] = {{{20, 3}, {0, 1}}, {{30, 3}, {0, 1}}, {{30, 5}, {0, 1}}, {{20, 5}, {0, 1}}};
  for (const double turn : {0.0, 0.5}) {
    // With more = 0, this gives the places as drawn. The step is added before the turn, so that
    // the directions turn along with the plate.
    const auto getPlaces = [turn](const auto& drawn, double more) {
      std::vector<QORMathPoint2D> places;
      for (const auto& [place, way] : drawn) places.push_back((place + more * way).Rotated({}, turn));
      return places;
    };
    const Profile plate(getPlaces(corners, 0));
    std::vector<Element> points, sides;
    for (const QORMathPoint2D& place : getPlaces(slot, 0)) points.push_back(plate.Point(place));
    for (std::size_t i = 0; i < points.size(); ++i) sides.push_back(plate.Join(points[i], points[(i + 1) % 4]));
    // Between the right and the left side of the plate, 44 apart. This holds the width, and so a
    // thicker tab can't grow into the plate.
    plate.Drive(CstDistance, plate.edges[0], plate.edges[6]);
    const QORINzkParmFactory_var factory = plate.GetContainer();
    // In metres, while the places above are in millimetres.
    const QORINzkParm_var thickness = factory->CreateLength("Thickness", Thickness / 1000);
    // The right tab, the left tab, and the slot above the lower edge all measure 3 as drawn. Each
    // gets a formula that passes the one parameter on unchanged, so all three change in a single
    // update and not one after the other.
    for (const QORICst_var& size : {plate.Drive(CstDistance, plate.edges[0], plate.edges[2]),
                                    plate.Drive(CstDistance, plate.edges[8], plate.edges[10]),
                                    plate.Drive(CstDistance, plate.edges[11], sides[0])})
      ASSERT_TRUE(factory->CreateFormula("Size", size->GetParameter(), {thickness}, "a1"));
    // Each value is counted from the drawn thickness and not from the last one: 4, then 2, then 3,
    // which is the drawn plate again.
    for (const double more : {1.0, -1.0, 0.0}) {
      SCOPED_TRACE(testing::Message() << "turned by " << turn << ", thicker by " << more);
      thickness->Valuate((Thickness + more) / 1000);
      // The parameter is outside of the sketch, so the container is updated before any place is
      // read.
      QORUpdateContainer(plate.GetContainer());
      const auto expect = [more](const char* what, const std::vector<Element>& are,
                                 const std::vector<QORMathPoint2D>& wanted) {
        for (std::size_t i = 0; i < are.size(); ++i)
          EXPECT_LT(PlanScene::At(are[i]).DistanceTo(wanted[i]), Near) << what << ' ' << i;
      };
      expect("corner", plate.corners, getPlaces(corners, more));
      expect("corner of the slot", points, getPlaces(slot, more));
    }
  }
}

// On a plate whose thickness is given on one side of it.
TEST(Lugs, LeaveTheirPlateWhenTheyGetHigherBetweenSlantingFlanks) {
  // Both are indices of edges. Edge 4 leads from corner 4 to corner 5, so Upper also finds the two
  // corners of the top further down.
  constexpr int Lower = 0, Upper = 4;
  for (const int side : {1, 7})
    for (const double more : {3, -4}) {
      SCOPED_TRACE(testing::Message() << "side " << side << ", by " << more);
      const Profile bar({{0, 0}, {100, 0}, {100, 20}, {70, 20}, {60, 35}, {40, 35}, {30, 20}, {0, 20}});
      Profile::Fix(bar.corners[0]);
      // The side is 20 long and gives the thickness of the plate at its right or left end only.
      // The other end has no size and has to stay as high.
      bar.Drive(CstLength, bar.edges[side]);
      bar.Type(bar.Drive(CstDistance, bar.edges[Lower], bar.edges[Upper]), more);
      for (int i = 0; i < static_cast<int>(bar.drawn.size()); ++i) {
        // Only heights are compared, as corners on slanting flanks may also shift sideways when
        // the top moves. The top goes from 35 to 38 or 31, and the shoulders stay at 20.
        const double step = i == Upper || i == Upper + 1 ? more : 0;
        EXPECT_NEAR(bar.At(bar.corners[i]).y, bar.drawn[i].y + step, Near) << i;
      }
    }
}

// A plate with a groove 20 wide and 20 deep. Edge 0 is the lower edge, 1 and 7 are the right and
// left side, 2 and 6 the two halves of the upper edge, 3 and 5 the walls, and 4 is the floor
// between corners 4 and 5. Several tests below rely on these indices.
const std::vector<QORMathPoint2D> Grooved = {{0, 0},   {100, 0}, {100, 50}, {60, 50},
                                             {60, 30}, {40, 30}, {40, 50},  {0, 50}};

// The rim of a bore or shaft about the origin, with a keyway at its top.
struct KeyedRim : PlanScene {
  // Describes a keyway for drawing and for the expected result. In a bore the floor lies further
  // out than the rim, and in a shaft it lies further in, but the formulas are the same.
  struct Size {
    double radius, floor, half = 3;  // how high the floor lies above the centre, and half the width
    // How high the flanks meet the rim. It needs half to be no larger than the radius. With a
    // radius of 10 and half = 3, it is sqrt(91), about 9.54.
    double GetRim() const { return std::sqrt(radius * radius - half * half); }
    std::array<QORMathPoint2D, 4> ListCorners() const {
      return {{{-half, GetRim()}, {half, GetRim()}, {half, floor}, {-half, floor}}};
    }
  };
  // Indices into edges. The second flank has index 3 and no name, as no test asks for it.
  enum Edge { Rim, Flank, Floor };
  std::vector<Element> corners, edges;  // both from the left end of the rim on
  explicit KeyedRim(const Size& size, bool hasCentrePoint = false) {
    const QORMathPoint2D centre;
    // Without a centre point, this stays an empty element, and the arc below is drawn about a mere
    // position instead.
    const Element point = hasCentrePoint ? Point(centre) : Element();
    for (const QORMathPoint2D& corner : size.ListCorners()) corners.push_back(Point(corner));
    // From the left corner counter-clockwise to the right one, which is the long way round below
    // the centre and leaves the gap for the keyway at the top.
    edges.push_back(point ? Arc(corners[0], corners[1], point) : Arc(corners[0], corners[1], centre));
    for (const int i : {1, 2, 3}) edges.push_back(Join(corners[i], corners[(i + 1) % 4]));
  }
  void Expect(const Size& size) const {
    // The place of an arc is its centre, so the rim has to stay about the origin in every case.
    EXPECT_LT(At(edges[Rim]).DistanceTo({}), Near);
    for (int i = 0; i < 4; ++i) EXPECT_LT(At(corners[i]).DistanceTo(size.ListCorners()[i]), Near) << i;
  }
};

// The next bore of a hub reaches beyond the floor of its keyway, and a thinner shaft doesn't reach that any more.
TEST(Keyways, GoAlongWithABoreOrShaftInAnotherSize) {
  const struct {
    const char* name;
    KeyedRim::Size drawn;
    double radius;
  } cases[] = {{"bore", {10, 12.8}, 14}, {"much wider", {10, 12.8}, 25}, {"shaft", {15, 11.5}, 10}};
  for (const auto& [name, drawn, radius] : cases)
    for (const bool isFixed : {false, true}) {
      SCOPED_TRACE(testing::Message() << name << (isFixed ? ", fixed" : ""));
      const KeyedRim plan(drawn, true);
      // The centre of the rim is fixed itself, and the result has to be the same as without that.
      if (isFixed) plan.Fix(QORFields(plan.edges[KeyedRim::Rim]).GetObject("Center"));
      plan.Drive(CstRadius, plan.edges[KeyedRim::Rim])->SetValue(radius);
      KeyedRim::Size next{radius, 0};
      // The depth is measured from where the flanks meet the rim, and it has to stay. For the bore
      // from 10 to 14, the rim goes from about 9.54 to 13.67, and the floor from 12.8 to about
      // 16.94.
      next.floor = next.GetRim() + drawn.floor - drawn.GetRim();
      plan.Expect(next);
    }
}

// Its floor, or half of its width, is measured from a centre line of the hub, on which the bore stays.
TEST(Keyways, GetDeeperOrWiderInABoreThatStays) {
  const struct {
    const char* name;
    KeyedRim::Size drawn;
    // One end of the centre line, and the other one is its opposite about the origin. A floor is
    // measured from a level line and a flank from an upright one.
    QORMathPoint2D lineEnd;
    KeyedRim::Edge edge;
    double typed;
    KeyedRim::Size expected;
  } cases[] = {{"deeper", {10, 12.8}, {25, 0}, KeyedRim::Floor, 13.8, {10, 13.8}},
               {"a seat in a shaft", {10, 8}, {25, 0}, KeyedRim::Floor, 9, {10, 9}},
               {"wider", {10, 13}, {0, 25}, KeyedRim::Flank, 4, {10, 13, 4}}};
  for (const auto& [name, drawn, lineEnd, edge, typed, expected] : cases) {
    SCOPED_TRACE(name);
    const KeyedRim plan(drawn);
    const Element line = plan.Line({-lineEnd.x, -lineEnd.y}, lineEnd);
    plan.Drive(CstDistance, line, plan.edges[edge])->SetValue(typed);
    plan.Expect(expected);
  }
}

// Whether the flanks keep their slope or the groove its width: the plate beside it stays.
TEST(Grooves, LeaveTheirPlateWhenTheyGetAnotherDepth) {
  const std::vector<QORMathPoint2D> plates[] = {
      {{0, 0}, {100, 0}, {100, 50}, {60, 50}, {50, 30}, {40, 50}, {0, 50}},             // a V
      {{0, 0}, {100, 0}, {100, 50}, {70, 50}, {60, 30}, {40, 30}, {30, 50}, {0, 50}},   // with a floor
      {{0, 0}, {100, 0}, {100, 20}, {70, 20}, {80, 40}, {20, 40}, {30, 20}, {0, 20}}};  // a dovetail
  for (const std::vector<QORMathPoint2D>& drawn : plates)
    for (const bool isFloorGiven : {false, true})
      for (const bool isFromFloor : {false, true})
        for (const double more : {-4, 5}) {
          SCOPED_TRACE(testing::Message()
                       << drawn.size() << " corners, upper edge at " << drawn[2].y << ", by " << more
                       << (isFromFloor ? ", from the floor" : "") << (isFloorGiven ? ", as wide as before" : ""));
          const Profile plate(drawn);
          const int count = static_cast<int>(drawn.size());
          const bool hasFloor = count == 8;
          // The V has seven corners and no floor, so its depth is measured to its lowest corner.
          // In the other two plates, index 4 is the edge of the floor.
          const Element &edge = plate.edges[2], &floor = hasFloor ? plate.edges[4] : plate.corners[4];
          if (isFloorGiven && hasFloor) {
            Profile::Fix(plate.corners[0]);
            plate.Drive(CstLength, floor);
          }
          // The same size with its elements in either order. Which of them comes first must not
          // decide which one moves.
          plate.Type(isFromFloor ? plate.Drive(CstDistance, floor, edge) : plate.Drive(CstDistance, edge, floor), more);
          // The outer corners of the plate have to stay exactly. The two beside the groove are
          // compared only in height below, because they may slide along the upper edge as the
          // groove gets wider or narrower.
          for (const int i : {0, 1, 2, count - 1})
            EXPECT_NEAR(plate.At(plate.corners[i]).DistanceTo(drawn[i]), 0, Near) << i;
          for (const int i : {3, count - 2}) EXPECT_NEAR(plate.At(plate.corners[i]).y, drawn[i].y, Near) << i;
        }
}

// Wherever its walls and the plate's sides were drawn from.
TEST(Grooves, LeaveTheUpperEdgeInOneLineWhenAWallGetsAnotherLength) {
  constexpr int Right = 1, Wall = 3, OtherWall = 5, Left = 7;
  for (const bool isBackwards : {false, true})
    for (const int typed : {Right, Wall, OtherWall, Left}) {
      SCOPED_TRACE(testing::Message() << "edge " << typed << (isBackwards ? ", drawn backwards" : ""));
      const Profile plate(Grooved, isBackwards);
      plate.Type(plate.Drive(CstLength, plate.edges[typed]), 5);
      const bool isWall = typed == Wall || typed == OtherWall;
      // Longer by 5 means downwards in all four cases. A wall takes the floor down, from 30 to 25,
      // and a side takes the lower edge down, while the upper edge stays at 50.
      plate.ExpectMoved(isWall ? std::set{4, 5} : std::set{0, 1}, -5);
    }
}

TEST(Grooves, GoAlongWithAllOfTheUpperEdgeWhenThePlateGetsHigher) {
  // The index of an edge that isn't drawn, or -1 for none. Without a side, the lower edge hangs on
  // the other side alone, and the result must not depend on that.
  constexpr int none = -1, right = 1, left = 7;
  for (const int half : {2, 6})
    for (const int missing : {none, right, left}) {
      SCOPED_TRACE(testing::Message() << half << ", without side " << missing);
      const Profile plate(Grooved, false, missing);
      plate.Type(plate.Drive(CstDistance, plate.edges[0], plate.edges[half]), 5);
      // The size names one half of the upper edge, but the other half and the floor rise as well,
      // so that the groove keeps its depth of 20.
      plate.ExpectMoved({2, 3, 4, 5, 6, 7}, 5);
    }
}

// The plate keeps its thickness.
TEST(Grooves, GetAnotherDepthBelowAllOfTheUpperEdgeAlsoWhereTheirFloorIsFixed) {
  for (const int half : {2, 6})
    for (const bool isFromFloor : {false, true}) {
      SCOPED_TRACE(testing::Message() << half << (isFromFloor ? ", from the floor" : ""));
      const Profile plate(Grooved);
      const Element &edge = plate.edges[half], &floor = plate.edges[4];
      // As the floor can't move, the added depth has to lift everything else. The lower edge goes
      // along by the same 5, which keeps the plate at 50.
      Profile::Fix(floor);
      plate.Type(isFromFloor ? plate.Drive(CstDistance, floor, edge) : plate.Drive(CstDistance, edge, floor), 5);
      // These are all corners but the two of the floor.
      plate.ExpectMoved({0, 1, 2, 3, 6, 7}, 5);
    }
}

TEST(Grooves, KeepBothShouldersInOneLineWhereTheyAreWiderBelow) {
  // A slot with a neck 20 wide and a wider part 40 wide below it. The shoulders are the edges 4
  // and 8 at a height of 40, the floor is edge 6 at 30, and the upper edge is parted into 2 and
  // 10.
  const std::vector<QORMathPoint2D> drawn = {{0, 0},   {100, 0}, {100, 50}, {60, 50}, {60, 40}, {70, 40},
                                             {70, 30}, {30, 30}, {30, 40},  {40, 40}, {40, 50}, {0, 50}};
  constexpr int Lower = 0, Floor = 6;
  for (const int shoulder : {4, 8}) {
    SCOPED_TRACE(shoulder);
    for (const bool isFromFloor : {false, true}) {
      const Profile slot(drawn);
      const Element &edge = slot.edges[shoulder], &floor = slot.edges[Floor];
      slot.Type(isFromFloor ? slot.Drive(CstDistance, floor, edge) : slot.Drive(CstDistance, edge, floor), 3);
      slot.ExpectMoved({6, 7}, -3);
    }
    // Each size gets a slot of its own, as drawn. Otherwise the sizes before it would hold what
    // should be free to move.
    const Profile slot(drawn), fixed(drawn);
    slot.Type(slot.Drive(CstDistance, slot.edges[Lower], slot.edges[shoulder]), 3);
    // Measured from the lower edge, the shoulders take the floor with them: the wider part keeps
    // its height of 10, and the neck gets shorter from 10 to 7.
    slot.ExpectMoved({4, 5, 6, 7, 8, 9}, 3);
    // With both the lower edge and the floor fixed, only the shoulders are left to move, and the
    // one that isn't measured has to rise with the other.
    for (const int edge : {Lower, Floor}) Profile::Fix(fixed.edges[edge]);
    fixed.Type(fixed.Drive(CstDistance, fixed.edges[Floor], fixed.edges[shoulder]), 3);
    fixed.ExpectMoved({4, 5, 8, 9}, 3);
    for (const int upper : {2, 10}) {
      const Profile thicker(drawn);
      thicker.Type(thicker.Drive(CstDistance, thicker.edges[upper], thicker.edges[shoulder]), 3);
      // Measured from the upper edge, a longer neck pushes the shoulders and the floor down
      // together.
      thicker.ExpectMoved({4, 5, 6, 7, 8, 9}, -3);
    }
  }
}

// The goals of an air hockey table, between round corners that take more of its ends than is straight there.
TEST(Lugs, LeaveTheEndsOfATableInOneLineBetweenRoundCorners) {
  for (const bool isUpper : {false, true})
    for (const double length : {120, 95}) {
      SCOPED_TRACE(testing::Message() << length << (isUpper ? " to the upper side" : " to the lower side"));
      // The right end from bottom to top: a round corner, a straight piece of 15, the goal that
      // stands out by 10, a straight piece of 15 and a round corner of radius 20.
      const std::vector<QORMathPoint2D> half = {{30, -50}, {50, -30}, {50, -15}, {60, -15},
                                                {60, 15},  {50, 15},  {50, 30},  {30, 50}};
      const PlanScene table;
      std::vector<QORMathPoint2D> drawn = half;
      // The left end is the right one turned by half a circle, so corner i + 8 lies opposite to
      // corner i and the outline goes on counter-clockwise.
      for (const QORMathPoint2D& place : half) drawn.emplace_back(-place.x, -place.y);
      std::vector<Element> corners, edges;
      for (const QORMathPoint2D& place : drawn) corners.push_back(table.Point(place));
      for (std::size_t i = 0; i < corners.size(); ++i) {
        const Element &start = corners[i], &end = corners[(i + 1) % corners.size()];
        // The round corners have their centres at 30 in both directions, with the signs of the
        // corner they start from. For (30, -50), this gives (30, -30). Straight edges don't use
        // it.
        const QORMathPoint2D centre(std::copysign(30, drawn[i].x), std::copysign(30, drawn[i].y));
        // In each half, edge 0 and edge 6 are round.
        edges.push_back(i % half.size() == 0 || i % half.size() == 6 ? table.Arc(start, end, centre)
                                                                     : table.Join(start, end));
      }
      // Edge 13 is a straight piece at the left end. 1 and 5 are the pieces below and above the
      // goal at the right, 100 away from it.
      table.Drive(CstDistance, edges[13], edges[isUpper ? 5 : 1])->SetValue(length);
      for (std::size_t i = 0; i < corners.size(); ++i) {
        // All that lies to the right moves as one: both pieces, the goal between them and the
        // round corners. Nothing at the left does.
        const double step = drawn[i].x > 0 ? length - 100 : 0;
        EXPECT_LT(PlanScene::At(corners[i]).DistanceTo(drawn[i] + QORMathVector2D(step, 0)), Near) << i;
      }
    }
}

// Of 45 degrees on both sides, these are square to each other. But the floor between them is no chamfer of a corner,
// nor is the top of a dovetail.
TEST(Grooves, OpenAtTheUpperEdgeWhenAFlankGetsAnotherAngle) {
  // Half the width of the floor. A negative depth makes the same outline stand out above the edge
  // instead of being cut into it.
  for (const double half : {2, 20})
    for (const double depth : {8, -8})
      for (const double degrees : {135, 120}) {
        SCOPED_TRACE(testing::Message() << 2 * half << " wide, " << depth << " deep, from " << degrees);
        // The x at which the right flank meets the upper edge. For half = 20 and depth = 8, it is
        // 28 at 135 degrees, and for the same angle and depth = -8, it is 12.
        const auto getEnd = [&](double angle) { return half - depth / std::tan(angle * QORDegreeToRadian); };
        const Profile block({{-40, 0},
                             {40, 0},
                             {40, 20},
                             {getEnd(degrees), 20},
                             {half, 20 - depth},
                             {-half, 20 - depth},
                             {-getEnd(degrees), 20},
                             {-40, 20}});
        for (const int edge : {0, 1, 4}) block.Drive(CstLength, block.edges[edge]);
        // The depth is given as well as the width of the floor, so a flank can only turn about its
        // corner on the floor.
        block.Drive(CstDistance, block.edges[2], block.edges[4]);
        block.Type(block.Drive(CstAngle, block.edges[4], block.edges[3]), 5);
        const double steeper = depth > 0 ? -5 : 5;  // a groove opens, and a dovetail leans inwards
        // Only the upper end of the turned flank moves, along the edge. With half = 20 and depth =
        // 8, going from 135 to 130 degrees takes it from 28 to about 26.7. The other flank keeps
        // its angle though it has no size.
        block.ExpectMoved({3}, {getEnd(degrees + steeper) - getEnd(degrees), 0});
      }
}

// Each flank has an angle of its own. Both slide along their shoulders, and the top keeps its place.
TEST(Lugs, StayInTheMiddleWhenOneFlankAfterTheOtherGetsAnotherAngle) {
  constexpr double height = 10, half = 22;
  // The x of the foot for an angle of the flank. At 120 degrees, the tangent is negative and the
  // foot lies at about 16.2, further in than the top at 22, and at 126 it lies at about 14.7.
  const auto getFoot = [](double degrees) { return half + height / std::tan(degrees * QORDegreeToRadian); };
  for (const bool hasLine : {true, false})
    for (const int first : {0, 1}) {
      SCOPED_TRACE(testing::Message() << (hasLine ? "about a centre line, " : "") << (first ? "left" : "right"));
      const double foot = getFoot(120);
      const Profile bar({{-50, 0}, {50, 0}, {50, 25}, {foot, 25}, {half, 35}, {-half, 35}, {-foot, 25}, {-50, 25}});
      if (hasLine) bar.CentreLine({0, -10}, {0, 45});
      // The lower edge, the right side and the top get lengths. How far the lug lies from either
      // side isn't given, so only the choice of what moves keeps it in the middle.
      for (const int edge : {0, 1, 4}) bar.Drive(CstLength, bar.edges[edge]);
      bar.Drive(CstDistance, bar.edges[2], bar.edges[4]);
      // Right flank first, then the left one, each against the shoulder beside it.
      const QORICst_var angles[] = {bar.Drive(CstAngle, bar.edges[2], bar.edges[3]),
                                    bar.Drive(CstAngle, bar.edges[5], bar.edges[6])};
      // Both orders are tried, as the second change starts from a lug that is no longer symmetric.
      for (const int side : {first, 1 - first}) bar.Type(angles[side], 6);
      EXPECT_NEAR(bar.At(bar.corners[3]).x, getFoot(126), Near);
      EXPECT_NEAR(bar.At(bar.corners[6]).x, -getFoot(126), Near);
      EXPECT_NEAR(bar.At(bar.corners[4]).x, half, Near);
      EXPECT_NEAR(bar.At(bar.corners[5]).x, -half, Near);
    }
}

// What stands between the floors belongs to the upper edge, though they lie on both sides of it.
TEST(Grooves, LeaveTheLandBetweenThemInItsLineWhenAWallGetsAnotherLength) {
  const std::vector<QORMathPoint2D> drawn = {{0, 0},   {100, 0}, {100, 50}, {80, 50}, {80, 40}, {70, 40},
                                             {70, 50}, {30, 50}, {30, 40},  {20, 40}, {20, 50}, {0, 50}};
  // Each wall with the corners of the floor it leads to. The other floor has to stay, and so does
  // the land between corners 6 and 7.
  for (const auto& [wall, floor] : {std::pair(3, std::set{4, 5}), {5, {4, 5}}, {7, {8, 9}}, {9, {8, 9}}}) {
    SCOPED_TRACE(wall);
    const Profile plate(drawn);
    plate.Type(plate.Drive(CstLength, plate.edges[wall]), 5);
    plate.ExpectMoved(floor, -5);
  }
}

// As wide as the teeth between them, they leave exactly half of the upper edge: no rounding may decide who goes along.
TEST(Grooves, OfACombMoveAllItsTeethHoweverItLies) {
  constexpr double pitch = 60, width = 300, top = 80, floor = 30;
  std::vector<QORMathPoint2D> level = {{0, 0}, {width, 0}};
  std::set<int> upper;
  // From right to left, each step adds a tooth 30 wide and a gap 30 wide. Five of them fill the
  // 300, so tops and floors measure 150 each.
  for (double x = width; x > 0; x -= pitch) {
    // The corners of the top are the next two to be added, so this has to come before the
    // insertion changes the size.
    for (const int i : {0, 1}) upper.insert(static_cast<int>(level.size()) + i);
    level.insert(level.end(), {{x, top}, {x - pitch / 2, top}, {x - pitch / 2, floor}, {x - pitch, floor}});
  }
  for (int degrees = 0; degrees < 180; degrees += 20) {
    SCOPED_TRACE(degrees);
    std::vector<QORMathPoint2D> places;
    for (const QORMathPoint2D& place : level) places.push_back(place.Rotated({}, degrees * QORDegreeToRadian));
    const Profile comb(places);
    // From the first floor to the first top, 50 apart as drawn.
    comb.Type(comb.Drive(CstDistance, comb.edges[4], comb.edges[2]), 10);
    // The right side, from corner 1 to corner 2, points upwards in the turned comb. All tops have
    // to move along it, while the floors and the lower edge stay.
    comb.ExpectMoved(upper, 10 * Unit(places[2] - places[1]));
  }
}

// The field of a football table with its goal, and the penalty area about that: lines of their own.
TEST(Grooves, LeaveTheFeetOfAFrameAboutThemOnBothSides) {
  for (const bool isBackwards : {false, true})
    for (const int side : {0, 4})
      for (const double depth : {35, 25}) {
        SCOPED_TRACE(testing::Message() << "side " << side << ", " << depth
                                        << (isBackwards ? ", drawn backwards" : ""));
        // The goal is cut out below the line at y = 0, which it parts into the edges 0 and 4. The
        // frame stands above both, with one foot on each.
        const Profile field({{0, 0}, {40, 0}, {40, -10}, {60, -10}, {60, 0}, {100, 0}, {100, 80}, {0, 80}},
                            isBackwards);
        const std::vector<QORMathPoint2D> drawn = {{20, 0}, {20, 30}, {80, 30}, {80, 0}};
        std::vector<Element> corners;
        for (const QORMathPoint2D& each : drawn) corners.push_back(field.Point(each));
        field.Join(corners[0], corners[1]);
        field.Join(corners[2], corners[3]);
        // The bar of the frame is drawn here and lies at 30 at first. The size is taken from
        // either half of the line, and the feet at y = 0 must not follow the bar.
        field.Drive(CstDistance, field.edges[side], field.Join(corners[1], corners[2]))->SetValue(depth);
        for (const int i : {0, 1, 2, 3})
          EXPECT_LT(PlanScene::At(corners[i]).DistanceTo({drawn[i].x, drawn[i].y == 0 ? 0 : depth}), Near) << i;
        field.ExpectMoved({}, 0);
      }
}

// Of a football table one half was drawn, and copied to the other side of its middle. The copy has no line there.
TEST(Grooves, OfOneHalfLeaveTheOtherHalfAlone) {
  for (const bool isBackwards : {false, true})
    for (const double length : {110, 95}) {
      SCOPED_TRACE(testing::Message() << length << (isBackwards ? ", drawn backwards" : ""));
      // Edge 0 is the middle line at x = 0. The goal stands out from -100 to -110.
      const Profile half({{0, 0}, {0, 80}, {-100, 80}, {-100, 50}, {-110, 50}, {-110, 30}, {-100, 30}, {-100, 0}},
                         isBackwards);
      std::vector<Element> corners, edges;
      for (const QORMathPoint2D& each : half.drawn) corners.push_back(half.Point({-each.x, each.y}));
      // Starts at 1, so the copy gets no edge along the middle. This shifts the indices by one:
      // edges[1] leads from corner 2 to corner 3, from (100, 80) to (100, 50).
      for (std::size_t i = 1; i < corners.size(); ++i)
        edges.push_back(half.Join(corners[i], corners[(i + 1) % corners.size()]));
      half.Drive(CstDistance, half.edges[0], edges[1])->SetValue(length);
      // The drawn half has to stay completely, although its middle line is one end of the size.
      half.ExpectMoved({}, 0);
      for (std::size_t i = 0; i < corners.size(); ++i) {
        const auto& [x, y] = half.drawn[i];
        // Corners of the copy lie at -x and go out by length - 100, and with them the goal: at
        // 110, it moves from 110 to 120. Those on the middle stay at 0.
        EXPECT_LT(PlanScene::At(corners[i]).DistanceTo({x < 0 ? length - 100 - x : 0, y}), Near) << i;
      }
    }
}

// One leg of a channel has its length, and so goes along with the web; the other one is as long.
TEST(Grooves, LeaveBothLegsBesideThemInOneLine) {
  constexpr int Lower = 0, Right = 1, Floor = 4, Left = 7;
  for (const bool isBackwards : {false, true})
    for (const int leg : {Right, Left}) {
      SCOPED_TRACE(testing::Message() << "leg " << leg << (isBackwards ? ", drawn backwards" : ""));
      const Profile channel({{0, 0}, {100, 0}, {100, 50}, {90, 50}, {90, 10}, {10, 10}, {10, 50}, {0, 50}},
                            isBackwards);
      // The leg is 50 long and has to stay so. When the web gets thicker downwards, the lower edge
      // pulls this leg down, and the other one has to come along to keep both upper ends level.
      channel.Drive(CstLength, channel.edges[leg]);
      channel.Type(channel.Drive(CstDistance, channel.edges[Floor], channel.edges[Lower]), 2);
      // All but the two corners of the floor. The web grows from 10 to 12.
      channel.ExpectMoved({0, 1, 2, 3, 6, 7}, -2);
    }
}

// The floors are in one line, but what stands between them belongs to the upper edge.
TEST(Grooves, HaveEachAThicknessBelowThem) {
  const Profile plate({{0, 0},
                       {100, 0},
                       {100, 50},
                       {80, 50},
                       {80, 40},
                       {70, 40},
                       {70, 50},
                       {30, 50},
                       {30, 40},
                       {20, 40},
                       {20, 50},
                       {0, 50}});
  plate.Type(plate.Drive(CstDistance, plate.edges[0], plate.edges[4]), 3);
  // Only the floor that was measured rises, from 40 to 43. The other one stays at 40 although both
  // were drawn in one line.
  plate.ExpectMoved({4, 5}, 3);
}

// All that is sized leaves no choice but to open the notch into the lands beside it.
TEST(Grooves, LeaveTheUpperEdgeInOneLineBetweenFlanksWithAGivenAngle) {
  // Two notches whose flanks slope by 45 degrees, with floors 10 wide at a height of 40. Edges 4
  // and 8 are the floors, and each has its flanks just before and after it.
  const std::vector<QORMathPoint2D> drawn = {{0, 0},   {90, 0},  {90, 50}, {80, 50}, {70, 40}, {60, 40},
                                             {50, 50}, {40, 50}, {30, 40}, {20, 40}, {10, 50}, {0, 50}};
  for (const int measured : {2, 10})
    for (const bool isFloorGiven : {false, true}) {
      SCOPED_TRACE(testing::Message() << "edge " << measured << (isFloorGiven ? ", as wide as before" : ""));
      const Profile blank(drawn);
      Profile::Fix(blank.edges[0]);
      blank.Drive(CstDistance, blank.edges[0], blank.edges[measured]);
      // Only the left notch gets a thickness below it. The height of the plate, its lower edge and
      // the angles between the flanks are held at the same time.
      const QORICst_var thickness = blank.Drive(CstDistance, blank.edges[0], blank.edges[8]);
      for (const int floor : {4, 8}) {
        blank.Drive(CstAngle, blank.edges[floor - 1], blank.edges[floor + 1]);
        if (isFloorGiven) blank.Drive(CstLength, blank.edges[floor]);
      }
      // Down, up and back to the drawn height. With both flanks still at 45 degrees, a floor at 35
      // makes the notch 15 deep and so 5 wider on each side.
      for (const double typed : {35, 44, 40}) {
        thickness->SetValue(typed);
        EXPECT_NEAR(blank.At(blank.corners[8]).y, typed, Near);
        // All corners on the upper edge, at both notches. They may slide along it but not leave
        // it.
        for (const int corner : {2, 3, 6, 7, 10, 11})
          EXPECT_NEAR(blank.At(blank.corners[corner]).y, 50, Near) << corner;
      }
    }
}

// Half a circle is no head where the edge goes on behind it: the notch moves, and not the plate.
TEST(Grooves, MoveInTheirPlateWhenTheyAreRound) {
  const PlanScene plan;
  const Element lowerLeft = plan.Point({0, 0}), lowerRight = plan.Point({100, 0}), upperRight = plan.Point({100, 50}),
                upperLeft = plan.Point({0, 50}), right = plan.Point({60, 50}), left = plan.Point({40, 50});
  plan.Join(lowerLeft, lowerRight);
  const Element side = plan.Join(lowerRight, upperRight);
  plan.Join(left, upperLeft);
  // The width of 100 between both sides is given, so the edge beside the notch can't get longer by
  // widening the plate.
  plan.Drive(CstDistance, plan.Join(upperLeft, lowerLeft), side);
  // From left to right counter-clockwise, which is the lower half of the circle: a notch of radius
  // 10 and no bump.
  plan.Arc(left, right, plan.Point({50, 50}));
  // The edge goes from 40 to 45. Both ends of the notch have to move by 5 to the left, so it stays
  // 20 wide.
  plan.Drive(CstLength, plan.Join(upperRight, right))->SetValue(45);
  EXPECT_NEAR(plan.At(lowerLeft).DistanceTo({0, 0}), 0, Near);
  EXPECT_NEAR(plan.At(upperRight).DistanceTo({100, 50}), 0, Near);
  EXPECT_NEAR(plan.At(right).DistanceTo({55, 50}), 0, Near);
  EXPECT_NEAR(plan.At(left).DistanceTo({35, 50}), 0, Near);
}

// Whichever way it was drawn.
TEST(Grooves, MoveWhenTheEdgeBesideThemGetsAnotherLength) {
  // How high the centre of the arc lies above the edge: on it, above it or below it. So the notch
  // is half a circle, less, or more than that.
  for (const double above : {0, 3, -3})
    for (const bool isBackwards : {false, true})
      for (const bool isRight : {false, true}) {
        SCOPED_TRACE(testing::Message() << above << (isBackwards ? ", drawn backwards" : "")
                                        << (isRight ? ", right" : ""));
        // Half the opening of a notch of radius 10: 10 for a centre on the edge and sqrt(91),
        // about 9.54, for the others.
        const double half = std::sqrt(100 - above * above);
        const QORMathPoint2D drawn[] = {{0, 0}, {100, 0}, {100, 50}, {50 + half, 50}, {50 - half, 50}, {0, 50}};
        const PlanScene plan;
        std::vector<Element> corners, edges;
        for (const QORMathPoint2D& place : drawn) corners.push_back(plan.Point(place));
        // 3 is left out, as the arc takes the place of that edge. So edges[2] is the right half of
        // the upper edge, and edges[3] is the left one, which starts at corner 4.
        for (const int i : {0, 1, 2, 4, 5}) {
          const Element &start = corners[i], &end = corners[(i + 1) % 6];
          edges.push_back(isBackwards ? plan.Join(end, start) : plan.Join(start, end));
        }
        plan.Arc(corners[4], corners[3], {50, 50 + above});
        const QORICst_var length = plan.Drive(CstLength, edges[isRight ? 2 : 3]);
        length->SetValue(plan.Get(length) + 5);
        for (int i = 0; i < 6; ++i) {
          // A longer edge at the right pushes the notch to the left, and one at the left pushes it
          // to the right. Both of its ends go along by the same 5.
          const double step = i == 3 || i == 4 ? (isRight ? -5 : 5) : 0;
          EXPECT_NEAR(plan.At(corners[i]).DistanceTo(drawn[i] + QORMathVector2D(step, 0)), 0, Near) << i;
        }
      }
}

// The jaw of a vice with a V in its upper edge, all of whose sizes are given but the width of the jaw.
struct Prism : Profile {
  static constexpr double Upper = 50;
  // Edges 2 and 5 are the halves of the upper edge, and 3 and 4 are the flanks from Right to
  // Bottom and from Bottom to Left.
  static constexpr int Right = 3, Bottom = 4, Left = 5;  // corners
  explicit Prism(bool isBackwards)
      : Profile({{0, 0}, {100, 0}, {100, Upper}, {65, Upper}, {50, 35}, {35, Upper}, {0, Upper}}, isBackwards) {
    // The left side gives the height of 50, and the next line holds the bottom of the V at 50 from
    // that side. The V is 30 wide and 15 deep.
    Drive(CstLength, edges[6]);
    Drive(CstDistance, edges[6], corners[Bottom]);
  }
  // The corners between flanks and upper edge move along that, and no other one but the bottom.
  void ExpectPlate(const std::set<int>& moved) const {
    for (int i = 0; i < static_cast<int>(drawn.size()); ++i)
      EXPECT_TRUE(moved.contains(i) || At(corners[i]).DistanceTo(drawn[i]) < Near) << i;
    for (const int i : {Right, Left}) EXPECT_NEAR(At(corners[i]).y, Upper, Near) << i;
  }
};

TEST(Grooves, TurnAFlankInAPlateThatStays) {
  for (const bool isBackwards : {false, true})
    for (const bool isRight : {false, true}) {
      SCOPED_TRACE(testing::Message() << (isRight ? "right" : "left") << (isBackwards ? ", drawn backwards" : ""));
      const Prism prism(isBackwards);
      // Gives the depth of 15. Together with the distance from the left side, this leaves no
      // freedom to the bottom, and so a flank can only turn about it.
      prism.Drive(CstDistance, prism.corners[Prism::Bottom], prism.edges[2]);
      const QORICst_var left = prism.Drive(CstAngle, prism.edges[5], prism.edges[4]),
                        right = prism.Drive(CstAngle, prism.edges[2], prism.edges[3]);
      // Both changes go to the same prism and add up: first 15 degrees more than drawn, then 10
      // less. Its plate has to stay in both.
      for (const double more : {15, -25}) {
        prism.Type(isRight ? right : left, more);
        // Only the upper end of the turned flank is free here, and not even the bottom.
        prism.ExpectPlate({isRight ? Prism::Right : Prism::Left});
      }
    }
}

TEST(Grooves, OpenBetweenShouldersInOneLine) {
  for (const bool isBackwards : {false, true})
    for (const bool isAngle : {false, true}) {
      SCOPED_TRACE(testing::Message() << (isAngle ? "angle" : "width") << (isBackwards ? ", drawn backwards" : ""));
      const Prism prism(isBackwards);
      Profile::Fix(prism.edges[0]);
      // Width and angle are both driving and the depth is not, so the depth has to give way. At a
      // right angle, a symmetric V that gets 36 wide is 18 deep instead of 15, so the bottom is
      // among the free corners below.
      const QORICst_var width = prism.Drive(CstDistance, prism.corners[Prism::Right], prism.corners[Prism::Left]),
                        angle = prism.Drive(CstAngle, prism.edges[3], prism.edges[4]);
      for (const double more : {6, -10}) {
        prism.Type(isAngle ? angle : width, more);
        prism.ExpectPlate({Prism::Right, Prism::Bottom, Prism::Left});
      }
    }
}

// The notches part its rim, which is one circle still.
TEST(Grooves, LeaveTheirDiscRoundWhenItGetsAnotherRadius) {
  constexpr double Radius = 40, Half = 3, Floor = 32;
  // How far out the walls of a notch meet the rim: sqrt(1600 - 9), about 39.9.
  const double wall = std::sqrt(Radius * Radius - Half * Half);
  for (const int count : {2, 3, 8})
    for (const double typed : {38.0, 60.0}) {
      SCOPED_TRACE(testing::Message() << count << " notches, radius " << typed);
      const PlanScene plan;
      const Element hub = plan.Point({0, 0});
      std::vector<Element> corners, floors, rim;
      // Four corners for each notch, drawn at the right of the disc and then turned to their
      // place: outer end, two of the floor, outer end.
      for (int i = 0; i < count; ++i)
        for (const QORMathPoint2D& corner : {QORMathPoint2D(wall, -Half), {Floor, -Half}, {Floor, Half}, {wall, Half}})
          corners.push_back(plan.Point(corner.Rotated({}, 2 * QORPI * i / count)));
      for (std::size_t i = 0; i < corners.size(); i += 4) {
        plan.Join(corners[i], corners[i + 1]);
        floors.push_back(plan.Join(corners[i + 1], corners[i + 2]));
        plan.Join(corners[i + 2], corners[i + 3]);
        // From the last corner of a notch to the first one of the next. The remainder leads the
        // last arc back to the first notch.
        rim.push_back(plan.Arc(corners[i + 3], corners[(i + 4) % corners.size()], hub));
      }
      plan.Drive(CstRadius, rim[0])->SetValue(typed);
      EXPECT_NEAR(plan.At(hub).DistanceTo({0, 0}), 0, Near);
      // The radius was typed at one piece only, but each piece has to have it, or the rim would
      // have steps at the notches.
      for (const Element& arc : rim) EXPECT_NEAR(plan.Read(arc, 2), typed, Near);
      // Both ends of a floor are equally far from the hub, sqrt(32 * 32 + 3 * 3), about 32.1. So
      // it doesn't matter which of them this place is, and the floors have to stay where they are.
      for (const Element& floor : floors) EXPECT_NEAR(plan.At(floor).DistanceTo({0, 0}), std::hypot(Floor, Half), Near);
    }
}

TEST(Grooves, HaveEachARadiusWhenTheyAreCurvedAboutOneCentre) {
  const PlanScene plan;
  const Element hub = plan.Point({0, 0});
  std::vector<Element> outer;
  // The second slot is the first one turned by half a circle about the hub. That keeps the arcs
  // counter-clockwise with the same order of points.
  for (const int way : {1, -1}) {
    const Element corners[] = {plan.Point({way * 40.0, 0}), plan.Point({0, way * 40.0}), plan.Point({0, way * 30.0}),
                               plan.Point({way * 30.0, 0})};
    outer.push_back(plan.Arc(corners[0], corners[1], hub));
    plan.Join(corners[1], corners[2]);
    plan.Arc(corners[3], corners[2], hub);
    plan.Join(corners[3], corners[0]);
  }
  plan.Drive(CstRadius, outer[0])->SetValue(45);
  EXPECT_NEAR(plan.Read(outer[0], 2), 45, Near);
  // The two slots share their centre and had the same radius, but no edge connects them, so they
  // aren't pieces of one rim and the second one stays at 40.
  EXPECT_NEAR(plan.Read(outer[1], 2), 40, Near);
}

// The fins of a cooler stand on one plate, and what lies between them is one side of it.
TEST(Ribs, RiseWithTheWholePlateWhenItGetsThicker) {
  for (const bool areOnBothSides : {false, true}) {
    std::vector<QORMathPoint2D> drawn = {{0, 0}};
    // Adds the corners of one fin: from its foot to its tip at x, and back to the foot at end.
    // Which of them is larger depends on the direction in which the outline passes.
    const auto addFin = [&drawn](double x, double end, double foot, double tip) {
      for (const QORMathPoint2D& corner : {QORMathPoint2D(x, foot), {x, tip}, {end, tip}, {end, foot}})
        drawn.push_back(corner);
    };
    if (areOnBothSides)
      for (const double x : {20, 40}) addFin(x, x + 3, 0, -25);
    drawn.push_back({70, 0});
    std::set<int> upper;
    // All corners from this index on belong to the upper side, with the fins that stand on it.
    const int first = static_cast<int>(drawn.size());
    drawn.push_back({70, 5});
    // The outline comes back to the left, so the fins are listed from right to left, and each
    // begins at its right side.
    for (const double x : {50, 30, 10}) addFin(x + 3, x, 5, 30);
    drawn.push_back({0, 5});
    for (int i = first; i < static_cast<int>(drawn.size()); ++i) upper.insert(i);
    // Each fin adds four corners, so these steps lead to pieces of the upper side: the one right
    // of all fins, the one after the first fin and the last one at the left.
    for (const int between : {0, 4, 12}) {
      SCOPED_TRACE(testing::Message() << between << (areOnBothSides ? ", on both sides" : ""));
      const Profile cooler(drawn);
      cooler.Type(cooler.Drive(CstDistance, cooler.edges[0], cooler.edges[first + between]), 1);
      // The plate goes from 5 to 6. The pieces that weren't measured rise too, and so do the fins,
      // which keep their length, while the lower side stays.
      cooler.ExpectMoved(upper, 1);
    }
  }
}

// Its feet are in one line, too, but each has a thickness of its own.
TEST(Grooves, LeaveTheOtherFootOfAClampAlone) {
  const Profile clamp(
      {{0, 0}, {20, 0}, {20, 30}, {80, 30}, {80, 0}, {100, 0}, {100, 5}, {85, 5}, {85, 35}, {15, 35}, {15, 5}, {0, 5}});
  // Edge 4 is the lower side of the right foot and edge 6 its upper side, 5 apart. Corners 10 and
  // 11 of the left foot lie at the same height and have to stay there.
  clamp.Type(clamp.Drive(CstDistance, clamp.edges[4], clamp.edges[6]), 2);
  clamp.ExpectMoved({6, 7}, 2);
}

}  // namespace
