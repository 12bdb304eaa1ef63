// Plans that draughtsmen know, typed into and compared with plain arithmetic.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <random>
#include <utility>
#include <vector>

#include "tests/sketch/plan_profile.h"
#include "tests/sketch/typed_plan.h"

namespace {

constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// A seed repeats a whole plan, because every number comes from one engine in the order of the
// calls. A draw that is added or moved therefore changes what follows it. The standard lays down
// the engine's numbers but not those of the distributions, so another library may draw other
// plans.
class Random {
 public:
  explicit Random(unsigned seed) : engine_(seed) {}
  double Number(double low, double high) { return std::uniform_real_distribution(low, high)(engine_); }
  // From 0 to count - 1, both included. Count has to be at least 1, since a range of 0 to -1 isn't
  // allowed. Choose(4) == 0 is true one time in four on average.
  int Choose(std::size_t count) { return std::uniform_int_distribution(0, static_cast<int>(count) - 1)(engine_); }

 private:
  std::mt19937 engine_;
};

// The outline of its walls, 200 thick. Nobody has given how wide the door is, or how thick a wall.
TEST(KnownPlans, ALongerRoomKeepsItsDoorWhereItIs) {
  enum { Left = 1, Right = 3 };
  constexpr double length = 6000;
  for (const double door : {700, 1000, 4000})  // from the left
    for (const double more : {500, -300})
      for (const bool isFromLeft : {true, false}) {
        SCOPED_TRACE(testing::Message() << "door at " << door << ", room longer by " << more
                                        << (isFromLeft ? ", from the left" : ", from the right"));
        const Profile room({{door, 0},
                            {0, 0},
                            {0, 4000},
                            {length, 4000},
                            {length, 0},
                            {door + 900, 0},
                            {door + 900, -200},
                            {length + 200, -200},
                            {length + 200, 4200},
                            {-200, 4200},
                            {-200, -200},
                            {door, -200}});
        const Element &left = room.edges[Left], &right = room.edges[Right];
        const QORICst_var size =
            isFromLeft ? room.Drive(CstDistance, left, right) : room.Drive(CstDistance, right, left);
        // Plan::Type takes the whole size, here 6500 or 5700, while the Type of a Profile, used
        // further down, takes the change.
        ASSERT_TRUE(Plan::Type(size, length + more));
        // The wall that was picked second moves, its inner and outer corners alike, so it stays
        // 200 thick. The door stays in place too, although no size holds either of them.
        if (isFromLeft)
          room.ExpectMoved({3, 4, 7, 8}, {more, 0});
        else
          room.ExpectMoved({1, 2, 9, 10}, {-more, 0});
      }
}

// It ends at another door, in the next wall, so that nothing else of the front is joined to it.
TEST(KnownPlans, AShortWallBesideADoorStaysAsThickAsItIs) {
  enum { Front = 0, Back = 2 };
  for (const double piece : {500, 700}) {
    SCOPED_TRACE(piece);
    const Profile room({{piece, 0},
                        {0, 0},
                        {0, 4000},
                        {6000, 4000},
                        {6000, 2200},
                        {6200, 2200},
                        {6200, 4200},
                        {-200, 4200},
                        {-200, -200},
                        {piece, -200}});
    ASSERT_TRUE(Plan::Type(room.Drive(CstDistance, room.edges[Back], room.edges[Front]), 3700));
    // The inner front comes up by 4000 - 3700 = 300. Its outer face, corners 8 and 9, has to go
    // along, or the wall would be left 500 thick.
    room.ExpectMoved({0, 1, 8, 9}, {0, 300});
  }
}

// All bars have their lengths. A new one is possible as long as its triangles are.
TEST(KnownPlans, ATrussTakesEachLengthThatItsTrianglesAllow) {
  for (unsigned seed = 1; seed <= 8; ++seed) {
    SCOPED_TRACE(seed);
    Random random(seed);
    const Plan plan;
    const int count = 3 + random.Choose(8), fixedCount = random.Choose(3);
    std::vector<Element> joints;
    for (int i = 0; i < count; ++i)
      joints.push_back(plan.Point({30.0 * i + random.Number(-8, 8), (i % 2 ? 40 : 0) + random.Number(-8, 8)}));
    for (int i = 0; i < fixedCount; ++i) plan.Fix(joints[i]);
    // The key has the lower joint first. A bar between two fixed joints is in here too, since its
    // triangle needs it, but not in bars, since it can't change.
    std::map<std::pair<int, int>, double> lengths;
    std::vector<std::pair<std::pair<int, int>, QORICst_var>> bars;
    // This makes a strip of triangles: from joint 2 on, each joint is tied to the two before it.
    // Once the first bar is placed, the lengths settle the rest, except for the side on which a
    // triangle lies.
    for (int i = 1; i < count; ++i)
      for (const int j : {i - 1, i - 2}) {
        if (j < 0) continue;
        lengths[{j, i}] = plan.At(joints[j]).DistanceTo(plan.At(joints[i]));
        if (i >= fixedCount) bars.emplace_back(std::pair(j, i), plan.Drive(CstLength, plan.Join(joints[j], joints[i])));
      }
    const auto getRoom = [&] {  // of the tightest triangle
      double room = HUGE_VAL;
      for (int i = 0; i + 2 < count; ++i) {
        double sides[] = {lengths[{i, i + 1}], lengths[{i + 1, i + 2}], lengths[{i, i + 2}]};
        std::ranges::sort(sides);
        // Above zero as long as the two shorter sides reach over the longest one: 3, 4 and 5 give
        // 2 / 5 = 0.4, while 3, 4 and 8 give -1 / 8. The three keys were set when the bars were
        // drawn, so looking them up adds nothing to the map.
        room = std::min(room, (sides[0] + sides[1] - sides[2]) / sides[2]);
      }
      return room;
    };
    // A triangle and its mirror image have the same sides, so the lengths wouldn't tell if one had
    // flipped over. The sign of the cross product does.
    const auto isLeft = [&](int i) {
      return Cross(plan.At(joints[i + 1]) - plan.At(joints[i]), plan.At(joints[i + 2]) - plan.At(joints[i])) > 0;
    };
    std::vector<bool> sides;
    for (int i = 0; i + 2 < count; ++i) sides.push_back(isLeft(i));
    for (int step = 0; step < 10; ++step) {
      const auto& [bar, constraint] = bars[random.Choose(bars.size())];
      const double before = lengths[bar], typed = before * random.Number(0.4, 1.8);
      // The typed length has to be in the map before getRoom reads it. It is taken back below if
      // the plan refuses it, and the comparison then asks that the plan still has its former
      // lengths.
      lengths[bar] = typed;
      const double room = getRoom();
      const bool isTaken = plan.Type(constraint, typed);
      constexpr double DeadPoint = 0.01;
      if (std::abs(room) > DeadPoint) {
        EXPECT_EQ(isTaken, room > 0) << before << " becomes " << typed;
      }
      if (!isTaken) lengths[bar] = before;
      for (const auto& [ends, length] : lengths)
        EXPECT_NEAR(plan.At(joints[ends.first]).DistanceTo(plan.At(joints[ends.second])), length, Near);
      for (int i = 0; i + 2 < count; ++i) EXPECT_EQ(isLeft(i), sides[i]);
    }
  }
}

// A sheet with round corners, slots and holes, measured from its left and lower edges, which nobody has fixed.
TEST(KnownPlans, ABlankIsWhatItsSizesAddUpTo) {
  for (unsigned seed = 1; seed <= 8 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    Random random(seed);
    const Plan plan;
    // Value points at the number in the outline that the size stands for, and factor leads from
    // there to what is typed: a slot of radius 5 that is measured across its sides is typed as 10.
    struct Size {
      QORICst_var constraint;
      double* value;
      double factor;
    };
    std::vector<Size> sizes;
    // This keeps the address of value, so the outline it belongs to must stay where it is in
    // memory until the last step.
    const auto measure = [&](int kind, const Element& first, const Element& second, double& value, double factor = 1) {
      sizes.push_back({plan.Drive(kind, first, second), &value, factor});
    };
    struct Expected {
      Element element;
      int place;  // in its data
      std::function<double()> get;
    };
    std::vector<Expected> all;
    // Two level lines and two upright ones or half circles, counter-clockwise from below.
    struct Outline {
      // For the sheet, x and y are the lower left corner, and radius rounds its corners. For a
      // slot they are the centre of the left half circle, width is the distance between the two
      // centres, and height stays 0.
      double x, y, width, height, radius;
      Element lower, right, upper, left;
    };

    Outline sheet{0, 0, 200, 120, 10, {}, {}, {}, {}};
    const double r = sheet.radius, w = sheet.width, h = sheet.height;
    Element corners[8];
    const QORMathPoint2D places[] = {{r, 0}, {w - r, 0}, {w, r}, {w, h - r}, {w - r, h}, {r, h}, {0, h - r}, {0, r}};
    for (int i = 0; i < 8; ++i) corners[i] = plan.Point(places[i]);
    sheet.lower = plan.Join(corners[0], corners[1]);
    sheet.right = plan.Join(corners[2], corners[3]);
    sheet.upper = plan.Join(corners[4], corners[5]);
    sheet.left = plan.Join(corners[6], corners[7]);
    plan.Arc(corners[1], corners[2], {w - r, r});
    const Element farCorner = plan.Arc(corners[3], corners[4], {w - r, h - r});
    plan.Arc(corners[5], corners[6], {r, h - r});
    plan.Arc(corners[7], corners[0], {r, r});
    measure(CstDistance, sheet.left, sheet.right, sheet.width);
    measure(CstDistance, sheet.lower, sheet.upper, sheet.height);
    // The number picks a value from the data: 0 and 1 are the start of a line or the centre of an
    // arc, 2 and 3 the end of a line, and 2 is the radius of an arc.
    all = {{sheet.left, 0, [] { return 0; }},
           {sheet.lower, 1, [] { return 0; }},
           {sheet.lower, 2, [&] { return sheet.width - r; }},
           {sheet.right, 3, [&] { return sheet.height - r; }},
           {farCorner, 0, [&] { return sheet.width - r; }},
           {farCorner, 1, [&] { return sheet.height - r; }},
           {farCorner, 2, [&] { return r; }}};

    // The slots are complete before the loop below takes addresses and references into them. A
    // later push_back could move them in memory and leave sizes and all pointing at nothing.
    std::vector<Outline> slots;
    for (int i = 0; i < 2; ++i)
      slots.push_back(
          {random.Number(20, 60), 30.0 + 40 * i, random.Number(20, 50), 0, random.Number(3, 8), {}, {}, {}, {}});
    for (Outline& slot : slots) {
      const double end = slot.x + slot.width, low = slot.y - slot.radius, high = slot.y + slot.radius;
      const Element a = plan.Point({slot.x, low}), b = plan.Point({end, low}), c = plan.Point({end, high}),
                    d = plan.Point({slot.x, high});
      slot.lower = plan.Join(a, b);
      slot.right = plan.Arc(b, c, {end, slot.y});
      slot.upper = plan.Join(c, d);
      slot.left = plan.Arc(d, a, {slot.x, slot.y});
      measure(CstDistance, sheet.left, slot.left, slot.x);
      measure(CstDistance, sheet.lower, slot.left, slot.y);
      measure(CstDistance, slot.left, slot.right, slot.width);
      if (random.Choose(2))
        measure(CstRadius, slot.right, {}, slot.radius);
      else
        measure(CstDistance, slot.lower, slot.upper, slot.radius, 2);
      all.insert(all.end(), {{slot.left, 0, [&slot] { return slot.x; }},
                             {slot.left, 1, [&slot] { return slot.y; }},
                             {slot.left, 2, [&slot] { return slot.radius; }},
                             {slot.right, 0, [&slot] { return slot.x + slot.width; }},
                             {slot.right, 1, [&slot] { return slot.y; }},
                             {slot.lower, 2, [&slot] { return slot.x + slot.width; }},
                             {slot.lower, 3, [&slot] { return slot.y - slot.radius; }},
                             {slot.upper, 1, [&slot] { return slot.y + slot.radius; }}});
    }
    const auto expect = [&] {
      for (std::size_t i = 0; i < all.size(); ++i)
        EXPECT_NEAR(plan.Read(all[i].element, all[i].place), all[i].get(), Near) << "number " << i;
    };
    expect();
    for (int step = 0; step < 20 && !HasFailure(); ++step) {
      const int chosen = random.Choose(sizes.size());
      const Size& size = sizes[chosen];
      SCOPED_TRACE(testing::Message() << "size " << chosen << " was " << *size.value);
      *size.value = std::max(1.0, std::round(*size.value * random.Number(0.6, 1.6)));
      // The outline has got its new value already, so expect compares with the size typed here. It
      // is rounded before the factor applies: a radius of 8 across the sides is typed as 16.
      EXPECT_TRUE(plan.Type(size.constraint, size.factor * *size.value));
      expect();
    }
  }
}

// Two holes that are measured from the bore and from each other.
TEST(KnownPlans, ThePlaceOfAHoleMovesNoOtherHole) {
  const Plan plan;
  const Element bore = plan.Circle({0, 0}, 30), first = plan.Circle({75, 0}, 5), second = plan.Circle({0, 75}, 5);
  plan.Drive(CstDistance, bore, first);
  const QORICst_var distance = plan.Drive(CstDistance, bore, second), between = plan.Drive(CstDistance, first, second);
  const double chord = plan.Get(between);
  for (const double typed : {80.0, 60.0, 75.0}) {
    ASSERT_TRUE(plan.Type(distance, typed));
    // The first hole has to stay where it is. The second one then lies where the circle of the
    // typed radius about the bore meets the circle about the first hole, whose radius is the given
    // chord, 75 * sqrt(2) or about 106.07.
    EXPECT_EQ(plan.At(first), QORMathPoint2D(75, 0));
    EXPECT_NEAR(plan.At(second).DistanceTo(Meet({0, 0}, typed, {75, 0}, chord)), 0, Near);
  }
}

// Boxes with some of their sizes, and some corners fixed. Who moves is found by following the sizes from edge to edge.
TEST(KnownPlans, BoxesMoveWithWhatIsMeasuredFromThem) {
  for (unsigned seed = 1; seed <= 40 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    Random random(seed);
    const Plan plan;
    // A model of the plan, kept beside it. Place is the x of an upright edge or the y of a level
    // one, as read from corner, and opposite is the index of the parallel edge of the same box.
    struct Edge {
      Element line, corner;
      int coordinate;  // 0: upright, 1: level
      bool isFixed;
      int opposite;
      double place;
    };
    std::vector<Edge> edges;
    for (int i = 0; i < 4; ++i) {
      const QORMathPoint2D low(random.Number(0, 1000), random.Number(0, 1000)),
          high = low + QORMathVector2D(random.Number(60, 300), random.Number(60, 300));
      const Element a = plan.Point(low), b = plan.Point({high.x, low.y}), c = plan.Point(high),
                    d = plan.Point({low.x, high.y});
      const bool isFixed = random.Choose(4) == 0;
      if (isFixed) plan.Fix(a);
      const int first = static_cast<int>(edges.size());
      // Four edges per box, the left before the right and the lower before the upper. The check
      // for crushed boxes relies on these pairs starting at even indices.
      edges.push_back({plan.Join(d, a), a, 0, isFixed, first + 1, low.x});
      edges.push_back({plan.Join(b, c), c, 0, false, first, high.x});
      edges.push_back({plan.Join(a, b), a, 1, isFixed, first + 3, low.y});
      edges.push_back({plan.Join(c, d), c, 1, false, first + 2, high.y});
    }
    struct Size {
      int from, to;
      QORICst_var constraint;
    };
    std::vector<Size> sizes;
    // An edge paired with itself or with one across its direction is dropped and drawn again, but
    // the same pair may come twice. A new value for one of two such sizes is impossible, because
    // the other still holds the gap.
    while (sizes.size() < 8)
      if (const int from = random.Choose(edges.size()), to = random.Choose(edges.size());
          from != to && edges[from].coordinate == edges[to].coordinate)
        sizes.push_back({from, to, plan.Drive(CstDistance, edges[from].line, edges[to].line)});
    using Marks = std::vector<bool>;
    // Over all sizes but the typed one, and over the boxes too, but not to what is barred.
    const auto follow = [&](const Size& typed, std::vector<int> reached, bool overBoxes, const Marks& barred) {
      Marks marks(edges.size());
      for (const int edge : reached) marks[edge] = true;
      // Reached is the list of work and grows while it is walked by index. An edge goes in before
      // it is marked, and a marked one isn't added again, so circles of sizes come to an end. A
      // barred edge that is come upon stays unmarked and leads no further.
      const auto add = [&](int edge) {
        if (!marks[edge] && !barred[edge]) reached.push_back(edge);
        marks[edge] = marks[edge] || !barred[edge];
      };
      for (std::size_t i = 0; i < reached.size(); ++i) {
        const int edge = reached[i];
        // Addresses are compared, so typed has to be a reference into sizes. A copy would match
        // none of them, and the typed size would be followed like the rest.
        for (const Size& size : sizes)
          if (&size != &typed && (size.from == edge || size.to == edge)) add(size.from == edge ? size.to : size.from);
        if (overBoxes) add(edges[edge].opposite);
      }
      return marks;
    };
    // Empty: it is held.
    const auto findMoving = [&](const Size& typed, int moved, int held) {
      // Needed are the edges that other sizes tie to the moved one, so they must go along. If the
      // held edge or a fixed one is among them, nothing can move this way and the empty result
      // says so.
      const Marks none(edges.size()), needed = follow(typed, {moved}, false, none);
      std::vector<int> staying = {held};
      for (std::size_t i = 0; i < edges.size(); ++i)
        if (edges[i].isFixed) staying.push_back(static_cast<int>(i));
      if (std::ranges::any_of(staying, [&](int edge) { return needed[edge]; })) return Marks();
      // Rest spreads first, from the held and fixed edges over sizes and boxes, but not into what
      // is needed. Then the motion spreads from the moved edge over the same links and halts at
      // what rests. So a box goes along whole unless its opposite edge rests, and then it is
      // stretched or shortened.
      return follow(typed, {moved}, true, follow(typed, staying, true, needed));
    };
    for (int step = 0; step < 12; ++step) {
      const Size& size = sizes[random.Choose(sizes.size())];
      const double gap = edges[size.to].place - edges[size.from].place;
      const double typed = std::round(std::abs(gap) * random.Number(0.5, 1.8)) + 1;
      // The sign of the gap is kept, so the two edges don't change sides: a gap of -100 typed as
      // 130 becomes -130, a motion of -30 for the second edge.
      double motion = std::copysign(typed, gap) - gap;
      Marks moving = findMoving(size, size.to, size.from);
      // The edge that was picked second moves if it can. Otherwise the first one does, in the
      // opposite direction, which gives the same gap. If both are bound, the plan has to refuse
      // the value and stay as it is.
      if (moving.empty()) {
        moving = findMoving(size, size.from, size.to);
        motion = -motion;
      }
      const bool isPossible = !moving.empty();
      std::vector<double> places;
      for (std::size_t i = 0; i < edges.size(); ++i)
        places.push_back(edges[i].place + (isPossible && moving[i] ? motion : 0));
      bool isCrushed = false;
      // A value that would leave a box less than 1 wide or high is skipped before it is typed, so
      // plan and model still agree at the next step.
      for (std::size_t i = 0; i < edges.size(); i += 2) isCrushed = isCrushed || places[i + 1] - places[i] < 1;
      if (isCrushed) continue;
      EXPECT_EQ(plan.Type(size.constraint, typed), isPossible);
      for (std::size_t i = 0; i < edges.size(); ++i) {
        const double place = plan.Read(edges[i].corner, edges[i].coordinate);
        EXPECT_NEAR(place, places[i], places[i] == edges[i].place ? 0 : Near) << "edge " << i << ", step " << step;
        // The model takes its place from the plan, so rounding doesn't add up over the steps and
        // the next one can ask for resting edges without any tolerance.
        edges[i].place = place;
      }
    }
  }
}

// The plate's width and its hole are measured from the left edge, where the relief is.
TEST(KnownPlans, ADeeperReliefLeavesThePlateHoweverItWasDrawn) {
  for (const bool isInwards : {true, false}) {
    SCOPED_TRACE(isInwards ? "drawn inwards" : "drawn outwards");
    const Plan plan;
    const QORMathPoint2D drawn[] = {{0, 0}, {100, 0}, {100, 60}, {0, 60}, {0, 34}, {8, 34}, {8, 30}, {0, 30}};
    Element corners[8], edges[8];
    for (int i = 0; i < 8; ++i) corners[i] = plan.Point(drawn[i]);
    for (int i = 0; i < 8; ++i) {
      const Element &start = corners[i], &end = corners[(i + 1) % 8];
      // The depth of the relief is the length of edge 6, between its floor and the left edge. The
      // end that it was drawn from must not decide which end moves, so both ways are tried.
      edges[i] = isInwards ? plan.Join(end, start) : plan.Join(start, end);
    }
    const Element hole = plan.Circle({40, 20}, 5);
    for (const Element& measured : {edges[1], hole}) plan.Drive(CstDistance, edges[7], measured);
    ASSERT_TRUE(plan.Type(plan.Drive(CstLength, edges[6]), 12));
    for (int i = 0; i < 8; ++i) EXPECT_NEAR(plan.At(corners[i]).x, i == 5 || i == 6 ? 12 : drawn[i].x, Near) << i;
    EXPECT_NEAR(plan.At(hole).x, 40, Near);
  }
}

// The hole is measured from the left edge, beyond a round corner.
TEST(KnownPlans, ALengthLeavesTheEdgeThatAHoleIsMeasuredFrom) {
  for (const bool isFromTheLeft : {true, false}) {
    SCOPED_TRACE(isFromTheLeft ? "drawn from the left" : "drawn from the right");
    const Plan plan;
    const Element start = plan.Point({5, 0}), end = plan.Point({95, 0}), right = plan.Point({100, 5}),
                  upperRight = plan.Point({100, 60}), upperLeft = plan.Point({0, 60}), left = plan.Point({0, 5}),
                  lower = isFromTheLeft ? plan.Join(start, end) : plan.Join(end, start),
                  edge = plan.Join(upperLeft, left);
    plan.Arc(end, right, QORMathPoint2D(95, 5));
    plan.Arc(left, start, QORMathPoint2D(5, 5));
    plan.Join(right, upperRight);
    plan.Join(upperRight, upperLeft);
    plan.Drive(CstDistance, edge, plan.Circle({40, 20}, 5));
    // From 90 to 80: the right side has to come in by 10, beyond its own round corner, and the
    // upper edge gets shorter with it. The left edge rests, as the hole is measured from there.
    ASSERT_TRUE(plan.Type(plan.Drive(CstLength, lower), 80));
    EXPECT_NEAR(plan.At(upperLeft).x, 0, Near);
    EXPECT_NEAR(plan.At(upperRight).x, 90, Near);
  }
}

// Its size is given: only this corner can move, or all the others, which would leave a hole behind.
TEST(KnownPlans, APlateStaysWhenTheEdgeBesideItsSlopeGetsAnotherLength) {
  const std::vector<QORMathPoint2D> deck = {{0, 0}, {60, 0}, {60, 25}, {50, 35}, {0, 35}},
                                    shed = {{0, 0}, {30, 0}, {30, 22}, {0, 30}};
  // Given gets a length that keeps its value, and typed is the edge that changes. Way is where the
  // moved corner goes when that edge grows; with a negative change it goes back. On the first
  // deck, 3 more takes corner 3 from x = 50 to 53.
  const struct {
    const char* what;
    const std::vector<QORMathPoint2D>& corners;
    int given, typed, moved;  // edges by their first corners, and a corner
    QORMathVector2D way;
  } cases[] = {{"deck with a chamfer", deck, 0, 3, 3, {1, 0}},
               {"its other side", deck, 4, 1, 2, {0, 1}},
               {"shed", shed, 3, 1, 2, {0, 1}}};
  for (const auto& [what, corners, given, typed, moved, way] : cases)
    for (const bool isBackwards : {false, true})
      for (const double more : {3, -5}) {
        SCOPED_TRACE(testing::Message() << what << (isBackwards ? " drawn backwards" : "") << ", by " << more);
        const Profile plan(corners, isBackwards);
        plan.Drive(CstLength, plan.edges[given]);
        plan.Type(plan.Drive(CstLength, plan.edges[typed]), more);
        plan.ExpectMoved({moved}, more * way);
      }
}

// Both are alike: the one where it was drawn to.
TEST(KnownPlans, AnEdgeBetweenTwoChamfersMovesOneCorner) {
  for (const bool isBackwards : {false, true})
    for (const double more : {3, -5}) {
      SCOPED_TRACE(testing::Message() << (isBackwards ? "backwards, by " : "by ") << more);
      const Profile plan({{0, 0}, {60, 0}, {60, 25}, {50, 35}, {10, 35}, {0, 25}}, isBackwards);
      plan.Drive(CstLength, plan.edges[0]);
      plan.Type(plan.Drive(CstLength, plan.edges[3]), more);
      // The upper edge of 40 has a chamfer at either end. Drawn forwards it ends at corner 4,
      // which goes left when the edge grows; drawn backwards it ends at corner 3, which goes
      // right.
      plan.ExpectMoved({isBackwards ? 3 : 4}, {isBackwards ? more : -more, 0});
    }
}

// Its heel is so much longer than its toe that it passes for a wall of its own.
TEST(KnownPlans, TheFootOfARetainingWallStaysLevelWhenOneEndGetsThicker) {
  for (const int end : {1, 7})
    for (const bool isBackwards : {false, true}) {
      SCOPED_TRACE(testing::Message() << "edge " << end << (isBackwards ? " drawn backwards" : ""));
      const Profile wall({{0, 0}, {145, 0}, {145, 20}, {45, 20}, {45, 180}, {20, 180}, {20, 20}, {0, 20}}, isBackwards);
      wall.Type(wall.Drive(CstLength, wall.edges[end]), 5);
      // Both ends are compared although one was typed. The 20 and 5 more have to make 25 at the
      // heel and at the toe, or the top of the foot would no longer be level.
      const double heel = wall.At(wall.corners[2]).y - wall.At(wall.corners[1]).y;
      const double toe = wall.At(wall.corners[7]).y - wall.At(wall.corners[0]).y;
      EXPECT_NEAR(heel, 25, Near);
      EXPECT_NEAR(toe, 25, Near);
    }
}

// It has its length, and the plate its height. The edges beside it get longer or shorter.
TEST(KnownPlans, AChamferTurnsInAPlateThatStays) {
  const Plan plan;
  const double length = 10 * std::sqrt(2);
  const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 70}), plan.Point({10, 70}),
                             plan.Point({0, 60})};
  Element edges[5];
  for (int i = 0; i < 5; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 5]);
  plan.Drive(CstDistance, edges[0], edges[2]);
  plan.Drive(CstLength, edges[3]);
  const QORICst_var angle = plan.Drive(CstAngle, edges[4], edges[3]);
  for (const double degrees : {55.0, 20.0, 45.0}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    const double radians = degrees * QORDegreeToRadian;
    // The chamfer slides with its ends on the upper and the left edge. Its length times the sine
    // of the angle lies along the top, times the cosine down the side. At 45 degrees that is 10
    // and 10, the plate as drawn; at 20 degrees it is about 4.84 and 13.29.
    const QORMathPoint2D places[] = {
        {0, 0}, {100, 0}, {100, 70}, {length * std::sin(radians), 70}, {0, 70 - length * std::cos(radians)}};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
  }
}

// With one length in all, the chamfer is no bar that the plate could turn with.
TEST(KnownPlans, AnOpenSlotGetsWiderInAPlateThatStays) {
  for (const bool isMeasured : {false, true}) {
    const Plan plan;
    const std::vector<QORMathPoint2D> drawn = {{0, 0},     {300, 0},   {300, 155}, {275, 180}, {128, 180},
                                               {128, 140}, {112, 140}, {112, 180}, {0, 180}};
    constexpr int Chamfer = 2, Upper = 4, Right = 5, Left = 6, OtherUpper = 7;
    std::vector<Element> corners;
    for (const QORMathPoint2D& place : drawn) corners.push_back(plan.Point(place));
    const Element arc = plan.Arc(corners[Left], corners[Right], {120, 140});
    for (int i = 0; i < static_cast<int>(drawn.size()); ++i) {
      if (i == Right) continue;
      const Element line = plan.Join(corners[i], corners[(i + 1) % drawn.size()]);
      if (isMeasured && i == Chamfer) plan.Drive(CstLength, line);
    }
    const QORICst_var radius = plan.Drive(CstRadius, arc);
    for (const double typed : {10.5, 2.0, 40.0}) {
      SCOPED_TRACE(typed);
      EXPECT_TRUE(plan.Type(radius, typed));
      for (int i = 0; i < static_cast<int>(drawn.size()); ++i) {
        // The slot widens about x = 120: its two right corners lie one radius to the right, its
        // two left ones as far to the left. A radius of 10.5 puts them at 130.5 and 109.5, and the
        // rest of the plate stays.
        const double side = i == Upper || i == Right ? 1 : i == Left || i == OtherUpper ? -1 : 0;
        const QORMathPoint2D wanted(side == 0 ? drawn[i].x : 120 + side * typed, drawn[i].y);
        EXPECT_NEAR(plan.At(corners[i]).DistanceTo(wanted), 0, Near) << i;
      }
    }
  }
}

// By the distance between its sides, or by the radius of its top. Nothing is fixed, but it is measured from there.
TEST(KnownPlans, AGateWithARoundTopGetsWiderBesideItsWall) {
  constexpr double gap = 10, height = 1400, Near = 1e-6;
  for (const bool isRadius : {false, true})
    for (const bool isTurned : {false, true}) {
      SCOPED_TRACE(testing::Message() << (isRadius ? "radius" : "width") << (isTurned ? ", right side first" : ""));
      const PlanScene plan;
      const PlanScene::Element wall = plan.Line({0, 0}, {0, 2000}), left = plan.Point({gap, 50}),
                               right = plan.Point({gap + 1000, 50}), rightTop = plan.Point({gap + 1000, height}),
                               leftTop = plan.Point({gap, height});
      plan.Join(left, right);
      const PlanScene::Element top = plan.Arc(rightTop, leftTop, QORMathPoint2D(gap + 500, height));
      PlanScene::Element sides[] = {plan.Join(leftTop, left), plan.Join(right, rightTop)};
      // The gap is given before the sides may change places. After the swap this would measure
      // from the wall to the right side.
      plan.Drive(CstDistance, wall, sides[0]);
      if (isTurned) std::swap(sides[0], sides[1]);
      if (isRadius)
        plan.Drive(CstRadius, top)->SetValue(550);
      else
        plan.Drive(CstDistance, sides[0], sides[1])->SetValue(1100);
      EXPECT_NEAR(PlanScene::At(wall).x, 0, Near);
      EXPECT_LT(PlanScene::At(left).DistanceTo({gap, 50}), Near);
      EXPECT_LT(PlanScene::At(rightTop).DistanceTo({gap + 1100, height}), Near);
      EXPECT_LT(PlanScene::At(top).DistanceTo({gap + 550, height}), Near);
    }
}

// Each is an outline of its own. The second one isn't what the first one stands on.
TEST(KnownPlans, ACabinetBesideAnotherOneMovesAside) {
  constexpr double width = 600, Near = 1e-6;
  for (const double depth : {600, 500})
    for (const bool isWidthGiven : {false, true}) {
      SCOPED_TRACE(testing::Message() << depth << (isWidthGiven ? ", width given" : ""));
      const PlanScene plan;
      // Each call makes corner points of its own. The left side of the second cabinet lies along
      // the right side of the first, at x = 600, but the two share no element.
      const auto draw = [&](double x, double front) {  // its left side
        const PlanScene::Element corners[] = {plan.Point({x, 0}), plan.Point({x, -front}),
                                              plan.Point({x + width, -front}), plan.Point({x + width, 0})};
        const PlanScene::Element left = plan.Join(corners[0], corners[1]);
        plan.Join(corners[1], corners[2]);
        const PlanScene::Element right = plan.Join(corners[2], corners[3]);
        plan.Join(corners[3], corners[0]);
        if (isWidthGiven) plan.Drive(CstDistance, left, right);
        return left;
      };
      const PlanScene::Element first = draw(0, depth), second = draw(width, 600);
      // Measured from left side to left side, 600 becomes 650: the second cabinet goes 50 aside,
      // whether the widths are given or not and whether the first is as deep or less.
      plan.Drive(CstDistance, first, second)->SetValue(650);
      EXPECT_NEAR(PlanScene::At(first).x, 0, Near);
      EXPECT_NEAR(PlanScene::At(second).x, 650, Near);
    }
}

// The window of a round-cornered door, in two places. In the first one its side runs through the centre of a corner,
// where there is nothing that could stand on it.
TEST(KnownPlans, AWindowMovesInItsDoor) {
  for (const double inset : {150, 160}) {
    SCOPED_TRACE(inset);
    const PlanScene plan;
    const PlanScene::Element low = plan.Point({0, 0}), high = plan.Point({0, 490}), top = plan.Point({150, 640}),
                             end = plan.Point({700, 640}), side = plan.Join(low, high);
    // The round corner has its centre at (150, 490). With an inset of 150 the window's side, from
    // 300 to 560, runs through that point; with 160 it passes beside it.
    plan.Arc(top, high, plan.Point({150, 490}));
    plan.Join(top, end);
    plan.Join(end, low);
    const PlanScene::Element window = plan.Line({inset, 300}, {inset, 560});
    plan.Drive(CstDistance, side, window)->SetValue(120);
    EXPECT_NEAR(PlanScene::At(low).x, 0, 1e-6);
    EXPECT_NEAR(PlanScene::At(window).x, 120, 1e-6);
  }
}

// A bracket stands with its tip on the ground, which was picked second. The tip is also the centre of its arc.
TEST(KnownPlans, TheGroundStaysBelowABracket) {
  const PlanScene plan;
  const PlanScene::Element ground = plan.Line({-1000, 0}, {1000, 0}), corner = plan.Point({0, 0}),
                           left = plan.Point({-300, 400}), right = plan.Point({300, 400}),
                           leftTop = plan.Point({-300, 600}), rightTop = plan.Point({300, 600}),
                           top = plan.Join(leftTop, rightTop);
  plan.Join(corner, left);
  plan.Join(corner, right);
  plan.Arc(right, left, corner);
  plan.Join(left, leftTop);
  plan.Join(right, rightTop);
  // If the element picked second simply moved, the ground would sink by 100. Instead the top goes
  // up from 600 to 700, and the tip stays on the ground, though no line joins the two.
  plan.Drive(CstDistance, top, ground)->SetValue(700);
  EXPECT_NEAR(PlanScene::At(ground).y, 0, 1e-6);
  EXPECT_NEAR(PlanScene::At(corner).y, 0, 1e-6);
  EXPECT_NEAR(PlanScene::At(top).y, 700, 1e-6);
}

// Its wall was picked second, and a hole before the side that it is measured from. That goes along.
TEST(KnownPlans, APlateWithAHoleGetsLongerBesideItsWall) {
  const PlanScene plan;
  const PlanScene::Element wall = plan.Line({0, -100}, {0, 200}), left = plan.Point({10, 0}),
                           right = plan.Point({110, 0}), rightTop = plan.Point({110, 50}),
                           leftTop = plan.Point({10, 50}), foot = plan.Join(left, right),
                           side = plan.Join(right, rightTop), hole = plan.Hole(plan.Point({90, 25}), 4);
  plan.Join(rightTop, leftTop);
  plan.Drive(CstDistance, plan.Join(leftTop, left), wall);
  plan.Drive(CstDistance, hole, side);
  // The foot goes from 100 to 120 while the left edge keeps its gap of 10 from the wall, so the
  // right side comes to 130. The hole stays 20 before it and goes from 90 to 110.
  plan.Drive(CstLength, foot)->SetValue(120);
  EXPECT_NEAR(PlanScene::At(wall).x, 0, 1e-6);
  EXPECT_NEAR(PlanScene::At(right).x, 130, 1e-6);
  EXPECT_NEAR(PlanScene::At(hole).x, 110, 1e-6);
}

// Behind the slope the toe has its length, behind the chamfer nothing rests.
TEST(KnownPlans, ABracketsHeightShortensItsSlopeAndTakesTheChamferAlong) {
  const double cot = std::sqrt(3);
  for (const bool isFixed : {false, true}) {
    const Plan plan;
    const auto getCorners = [cot](double height) {
      // The slope leaves the toe at (120, 20) and keeps its angle, so the higher the upper edge
      // lies, the further left they meet: at about 33.4 for a height of 70 and 16.1 for 80. The
      // chamfer keeps its 10 by 10 and goes up and down with the edge.
      const double x = 120 - (height - 20) * cot;
      return std::vector<QORMathPoint2D>{{0, 0}, {120, 0}, {120, 20}, {x, height}, {10, height}, {0, height - 10}};
    };
    std::vector<Element> corners, edges;
    for (const QORMathPoint2D& corner : getCorners(70)) corners.push_back(plan.Point(corner));
    for (int i = 0; i < 6; ++i) edges.push_back(plan.Join(corners[i], corners[(i + 1) % 6]));
    if (isFixed) plan.Fix(corners[0]);
    plan.Drive(CstLength, edges[1]);
    const QORICst_var height = plan.Drive(CstDistance, edges[0], edges[3]);
    for (const double typed : {60.0, 45.0, 80.0, 70.0}) {
      SCOPED_TRACE(testing::Message() << isFixed << ", " << typed);
      ASSERT_TRUE(plan.Type(height, typed));
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(getCorners(typed)[i]), 0, Near) << i;
    }
  }
}

// None of its edges is level or upright, and nothing is fixed. What lies before the typed distance rests all the same.
TEST(KnownPlans, ASlantingOctagonTakesADistanceBetweenItsRoundCorners) {
  constexpr int Count = 8, First = 2;
  constexpr double Round = 8;
  QORMathPoint2D drawn[Count];
  for (int i = 0; i < Count; ++i)
    drawn[i] = QORMathPoint2D(100 + 7 * (i % 3), 0).Rotated({}, (i + 0.1) * QOR2PI / Count);
  for (const bool isOpen : {false, true})
    for (const int last : {3, 4, 5})
      for (const double more : {3, -3, 12}) {
        SCOPED_TRACE(testing::Message() << (isOpen ? "open, to corner " : "to corner ") << last << ", by " << more);
        const Plan plan;
        Element starts[Count], ends[Count], arcs[Count];
        for (int i = 0; i < Count; ++i) {
          const QORMathVector2D back = Unit(drawn[(i + Count - 1) % Count] - drawn[i]),
                                on = Unit(drawn[(i + 1) % Count] - drawn[i]);
          // Half the angle inside the corner. The arc touches both edges at Round / tan(half) from
          // the corner and has its centre at Round / sin(half) on the line that halves the angle.
          // In a right angle those would be 8 and about 11.31.
          const double half = std::abs(back.GetAngleTo(on)) / 2;
          starts[i] = plan.Point(drawn[i] + Round / std::tan(half) * back);
          ends[i] = plan.Point(drawn[i] + Round / std::tan(half) * on);
          arcs[i] = plan.Arc(starts[i], ends[i], plan.Point(drawn[i] + Round / std::sin(half) * Unit(back + on)));
        }
        for (int i = 0; i < Count - isOpen; ++i) plan.Join(ends[i], starts[(i + 1) % Count]);
        // These places are noted before the distance is typed. Corners 0 to 2 come before it in
        // the order of drawing, so both ends of their arcs have to stay.
        std::vector<std::pair<Element, QORMathPoint2D>> resting;
        for (int i = 0; i <= First; ++i)
          for (const Element& each : {starts[i], ends[i]}) resting.push_back({each, plan.At(each)});
        const QORICst_var distance = plan.Drive(CstDistance, ends[First], starts[last]);
        const double typed = plan.Get(distance) + more;
        ASSERT_TRUE(plan.Type(distance, typed));
        EXPECT_NEAR(plan.At(ends[First]).DistanceTo(plan.At(starts[last])), typed, Near);
        for (const auto& [point, place] : resting) EXPECT_NEAR(plan.At(point).DistanceTo(place), 0, Near);
        for (const Element& arc : arcs) EXPECT_NEAR(plan.Read(arc, 2), Round, Near);
      }
}

// Nothing turns the outline about the end that is fixed. Only the corner opens.
TEST(KnownPlans, ALevelEdgeStaysSoBesideABarThatIsFixed) {
  const Plan plan;
  const QORMathPoint2D corner(100, 0), end(125, 50);
  const QORMathVector2D back(-1, 0), on = Unit(end - corner);
  constexpr double Cut = 15;
  const Element start = plan.Point({0, 0}), arriving = plan.Point(corner + Cut * back),
                leaving = plan.Point(corner + Cut * on), fixed = plan.Point(end), far = plan.Point({60, 90}),
                level = plan.Join(start, arriving);
  // The centre stands square above the end of the level edge, higher by Cut times the tangent of
  // half the angle between the edges, about 24.3. From there the arc touches both of them.
  plan.Arc(arriving, leaving, {100 - Cut, Cut * std::tan(std::abs(back.GetAngleTo(on)) / 2)});
  plan.Drive(CstLength, plan.Join(leaving, fixed));
  plan.Join(fixed, far);
  plan.Join(far, start);
  plan.Fix(fixed);
  const QORICst_var distance = plan.Drive(CstDistance, arriving, fixed);
  ASSERT_TRUE(plan.Type(distance, plan.Get(distance) - 3));
  // Numbers 1 and 3 are the y of the two ends. The edge may go up or down, but both ends have to
  // do so together.
  EXPECT_NEAR(plan.Read(level, 1), plan.Read(level, 3), Near);
}

// Next to nothing is left of the left edge beside its corner. The upper edges still have no reason to move.
TEST(KnownPlans, AnEdgeGetsAsShortAsItsCornerAllows) {
  for (const double left : {0.01, 0.001}) {
    SCOPED_TRACE(left);
    const Plan plan;
    const std::vector<QORMathPoint2D> drawn = {{0, 0},   {100, 0}, {100, 60}, {60, 60}, {60, 65},
                                               {40, 65}, {40, 60}, {10, 60},  {0, 50}};
    std::vector<Element> corners, lines;
    for (const QORMathPoint2D& place : drawn) corners.push_back(plan.Point(place));
    plan.Arc(corners[7], corners[8], {10, 50});
    for (const int i : {0, 1, 2, 3, 4, 5, 6, 8}) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 9]));
    // The lower edge comes up from 0 to 60 - (10 + left) = 50 - left, where the left edge has 0.01
    // or 0.001 of its length remaining. The round corner of radius 10 takes the rest of the
    // height.
    ASSERT_TRUE(plan.Type(plan.Drive(CstDistance, lines[2], lines[0]), 10 + left));
    for (int i = 0; i < 9; ++i)
      EXPECT_NEAR(plan.At(corners[i]).DistanceTo({drawn[i].x, i < 2 ? 50 - left : drawn[i].y}), 0, Near) << i;
  }
}

TEST(KnownPlans, ALineGetsWiderAndStaysAsHighAsItIs) {
  const PlanScene plan;
  const Element start = plan.Point({0, 0}), end = plan.Point({30, 40});
  plan.Join(start, end);
  QORBaseUnknown_var origin, across, upwards;
  plan.view->GetSketch()->GetAxisSystem(origin, across, upwards);
  // The third element gives the direction of measuring, so this is the width of 30 and not the
  // length of 50. It becomes 33, and the height of 40 stays.
  plan.Drive(CstDistance, start, end, across)->SetValue(33);
  EXPECT_LT(PlanScene::At(end).DistanceTo({33, 40}), Near);
}

// The arc before the penalty area of a pitch is part of a circle about the spot.
TEST(KnownPlans, ThePenaltySpotStaysBeforeTheGoalWhenItsAreaGetsDeeper) {
  constexpr double Width = 40320, Depth = 16500, Spot = 11000, Radius = 9150;
  // Half the chord that the front cuts from the circle about the spot. At the drawn depth of 16500
  // the front lies 5500 beyond the spot, which gives about 7312; at 17300 it is about 6636. The
  // depth may differ from Spot by no more than Radius, or the root has no real value.
  const auto getReach = [](double depth) { return std::sqrt(Radius * Radius - (depth - Spot) * (depth - Spot)); };
  const Plan plan;
  const Element spot = plan.Point({0, Spot}), left = plan.Point({-Width / 2, 0}), right = plan.Point({Width / 2, 0}),
                goalLine = plan.Join(left, right), start = plan.Point({-getReach(Depth), Depth}),
                end = plan.Point({getReach(Depth), Depth}), front = plan.Join(start, end),
                corner = plan.Point({-Width / 2, Depth}), otherCorner = plan.Point({Width / 2, Depth});
  for (const auto& [from, to] : {std::pair(left, corner), {corner, start}, {end, otherCorner}, {otherCorner, right}})
    plan.Join(from, to);
  // The spot is itself the centre of the arc, one and the same element, so an arc that moved along
  // with the front would take the spot with it.
  plan.Drive(CstRadius, plan.Arc(end, start, spot));
  plan.Drive(CstDistance, goalLine, spot);
  const QORICst_var depth = plan.Drive(CstDistance, goalLine, front);
  for (const double typed : {17300.0, 15000.0, Depth}) {
    SCOPED_TRACE(typed);
    ASSERT_TRUE(plan.Type(depth, typed));
    EXPECT_LT(plan.At(spot).DistanceTo({0, Spot}), 1e-6) << "it is at " << plan.At(spot).x;
    EXPECT_LT(plan.At(start).DistanceTo({-getReach(typed), typed}), 1e-6);
    EXPECT_LT(plan.At(end).DistanceTo({getReach(typed), typed}), 1e-6);
  }
}

// Whichever is picked first: its shelf, which the legs part, or one of its feet.
TEST(KnownPlans, ARackStandsOnBothFeetAtAnotherHeight) {
  for (const bool isFootFirst : {false, true}) {
    SCOPED_TRACE(isFootFirst ? "from its foot" : "from its shelf");
    const Plan plan;
    const Element joints[] = {plan.Point({-800, 1000}), plan.Point({800, 1000})},
                  shelf = plan.Join(joints[0], joints[1]);
    Element feet[2];
    for (const int i : {0, 1}) {
      // The second leg is the mirror image of the first. On either side the shelf reaches out to
      // 1.25 * 800 = 1000, and the foot from there in to 600. Both are drawn in pieces that end at
      // the leg, so shelf is the middle piece and feet[i] the inner one.
      const double x = i == 0 ? -800 : 800;
      const Element ankle = plan.Point({x, 0});
      plan.Join(joints[i], plan.Point({1.25 * x, 1000}));
      plan.Join(joints[i], ankle);
      plan.Join(ankle, plan.Point({1.25 * x, 0}));
      feet[i] = plan.Join(ankle, plan.Point({0.75 * x, 0}));
    }
    const QORICst_var height =
        isFootFirst ? plan.Drive(CstDistance, feet[0], shelf) : plan.Drive(CstDistance, shelf, feet[0]);
    for (const double typed : {1050.0, 900.0}) {
      ASSERT_TRUE(plan.Type(height, typed));
      // One foot is measured, yet both have to lie the typed height below the shelf. The
      // difference is compared, so it doesn't matter here which of them moves.
      for (const Element& foot : feet) EXPECT_NEAR(plan.At(shelf).y - plan.At(foot).y, typed, 1e-6);
    }
  }
}

// Lines drawn over each other are a common slip, and a wall may well consist of pieces beside its whole length: going
// on along the wall led back and forth for ever.
TEST(KnownPlans, AHouseGetsWiderThoughItsWallIsDrawnTwice) {
  for (const bool isInPieces : {false, true}) {
    SCOPED_TRACE(isInPieces ? "the second time in two pieces" : "twice in one piece");
    const Plan plan;
    const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 60}), plan.Point({50, 90}),
                               plan.Point({0, 60})};
    Element edges[5];
    for (const int i : {0, 1, 2, 3, 4}) edges[i] = plan.Join(corners[i], corners[(i + 1) % 5]);
    // The second drawing lies on edge 4. In one piece it runs between the same two corners, in two
    // pieces it has a corner of its own at a height of 25.
    const Element middle = isInPieces ? plan.Point({0, 25}) : corners[0];
    plan.Join(corners[4], middle);
    if (isInPieces) plan.Join(middle, corners[0]);
    ASSERT_TRUE(plan.Type(plan.Drive(CstDistance, edges[4], edges[1]), 130));
    // The right side goes out by 30. The ridge stays in the middle and the roof keeps its slope of
    // 30 in 50, so it rises by 65 * 0.6 = 39 above the eaves at 60.
    const QORMathPoint2D wanted[] = {{0, 0}, {130, 0}, {130, 60}, {65, 99}, {0, 60}};
    for (const int i : {0, 1, 2, 3, 4}) EXPECT_LT(plan.At(corners[i]).DistanceTo(wanted[i]), Near) << "corner " << i;
  }
}

// Askew, the segment of a ring and a carton with two flaps change alike, wherever they lie and whatever is typed.
// Rounding told which end of an edge moved.
TEST(KnownPlans, ChangeAlikeAtEveryAngle) {
  struct Drawing {
    const char* what;
    std::vector<QORMathPoint2D> points;
    std::vector<std::array<int, 2>> lines;
    std::vector<std::array<int, 3>> arcs;  // start, end, centre
  };
  const auto onRing = [](double radius, double degrees) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  const std::vector<QORMathPoint2D> corners = {{0, 0},     {0, 60},     {40, 0},  {40, 60},   {94.5, 0},  {94.5, 60},
                                               {134.5, 0}, {134.5, 60}, {40, 80}, {94.5, 80}, {134.5, 80}};
  const std::vector<std::array<int, 2>> edges = {{0, 1}, {2, 3}, {0, 2}, {1, 3}, {4, 5}, {2, 4},  {3, 5}, {3, 8},
                                                 {8, 9}, {9, 5}, {6, 7}, {4, 6}, {5, 7}, {9, 10}, {10, 7}};
  const Drawing drawings[] = {
      {"segment", {{0, 0}, {30, 0}, onRing(30, 66), {52, 0}, onRing(52, 66)}, {{1, 3}, {2, 4}}, {{1, 2, 0}, {3, 4, 0}}},
      {"carton", corners, edges, {}}};
  for (const Drawing& drawn : drawings) {
    const int count = static_cast<int>(drawn.points.size());
    for (std::size_t line = 0; line < drawn.lines.size(); ++line)
      for (int point = -1; point < count; ++point) {  // the length of the line, then how far each point is from it
        // Filled at the first angle, 20 degrees, and then the measure for the other five. The test
        // doesn't say where the points should go, but that they go there alike at each angle.
        std::vector<QORMathPoint2D> expected;
        for (const double degrees : {20, 35, 50, 110, 200, 283}) {
          const QORMathVector2D shift(3 * degrees + 0.3, 7.7);
          const double turn = degrees * QORDegreeToRadian;
          const Plan plan;
          std::vector<Element> points, lines;
          for (const QORMathPoint2D& place : drawn.points)
            points.push_back(plan.Point(place.Rotated({}, turn) + shift));
          for (const auto& [start, end] : drawn.lines) lines.push_back(plan.Join(points[start], points[end]));
          for (const auto& [start, end, centre] : drawn.arcs) plan.Arc(points[start], points[end], points[centre]);
          const QORICst_var size =
              point < 0 ? plan.Drive(CstLength, lines[line]) : plan.Drive(CstDistance, lines[line], points[point]);
          // About four fifths of the size, in tenths: 54.5 becomes 43.6. A point that lies on the
          // line keeps its distance of 0. Nothing asks whether the value was taken, since the
          // outcome just has to be the same at each angle.
          size->SetValue(std::round(8 * plan.Get(size)) / 10);
          for (int i = 0; i < count; ++i) {
            // The reverse of how the points were drawn: first the shift is taken off, then the
            // turn. The other way round, what remains of the shift would differ from angle to
            // angle.
            const QORMathPoint2D now = (Plan::At(points[i]) - shift).Rotated({}, -turn);
            if (std::ssize(expected) < count) expected.push_back(now);
            EXPECT_LT(now.DistanceTo(expected[i]), 1e-5)
                << drawn.what << " at " << degrees << " degrees, line " << line << ", point " << point << ": " << i;
          }
        }
      }
  }
}

}  // namespace
