// Plans that draughtsmen know, typed into and compared with plain arithmetic.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <random>

#include "host/runtime/system.h"
#include "tests/sketch/plan_profile.h"

namespace {

constexpr double Near = 1e-8;

using Element = PlanScene::Element;

struct Plan : PlanScene {
  static bool Type(const QORICst_var& constraint, double value) {
    constraint->SetValue(value);
    return std::abs(Get(constraint) - value) < Near;
  }
};

class Random {
 public:
  explicit Random(unsigned seed) : engine_(seed) {}
  double Number(double low, double high) { return std::uniform_real_distribution(low, high)(engine_); }
  int Choose(std::size_t count) { return std::uniform_int_distribution(0, static_cast<int>(count) - 1)(engine_); }

 private:
  std::mt19937 engine_;
};

// Where two bars meet that hang on these points, to the left of the way from the first to the second.
QORMathPoint2D Meet(const QORMathPoint2D& first, double length, const QORMathPoint2D& second, double otherLength) {
  const QORMathVector2D way = second - first;
  const double along = (way.SquareNorm() + length * length - otherLength * otherLength) / (2 * way.SquareNorm());
  const double across = std::sqrt(length * length / way.SquareNorm() - along * along);
  return first + along * way + across * QORMathVector2D(-way.y, way.x);
}

TEST(KnownPlans, ACrankLeadsItsRockerAllTheWayRound) {
  const Plan plan;
  constexpr double Crank = 25, Coupler = 90, Rocker = 70;
  const QORMathPoint2D pivot(0, 0), otherPivot(100, 10);
  const auto getPin = [](double degrees) { return QORMathPoint2D(Crank, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const Element start = plan.Point(pivot), end = plan.Point(otherPivot), pin = plan.Point(getPin(40)),
                knee = plan.Point(Meet(getPin(40), Coupler, otherPivot, Rocker)), ground = plan.Line(pivot, {50, 0}),
                crank = plan.Join(start, pin), coupler = plan.Join(pin, knee), rocker = plan.Join(end, knee);
  // A plate on the coupler, without sizes of its own.
  const Element corner = plan.Point(plan.At(knee) + QORMathVector2D(0, 30));
  plan.Join(pin, corner);
  plan.Join(knee, corner);
  const double reach = plan.At(corner).DistanceTo(plan.At(pin));
  for (const Element& fixed : {start, end, ground}) plan.Fix(fixed);
  for (const Element& bar : {crank, coupler, rocker}) plan.Drive(CstLength, bar);
  const QORICst_var angle = plan.Drive(CstAngle, ground, crank);
  QORIDimCst_var(angle)->SetAngleSector(DrwDimSector0);
  for (const double degrees : {90, 200, 350, 10, 170, 0, 300, 45}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    EXPECT_NEAR(plan.At(pin).DistanceTo(getPin(degrees)), 0, Near);
    EXPECT_NEAR(plan.At(knee).DistanceTo(Meet(getPin(degrees), Coupler, otherPivot, Rocker)), 0, Near);
    EXPECT_NEAR(plan.At(corner).DistanceTo(plan.At(pin)), reach, Near);
  }
}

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
        ASSERT_TRUE(Plan::Type(size, length + more));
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
    room.ExpectMoved({0, 1, 8, 9}, {0, 300});
  }
}

// Nobody has dimensioned the plate, which slants as its coupler does.
TEST(KnownPlans, ACouplerCarriesItsPlateAsItIs) {
  const Plan plan;
  const Element pivots[] = {plan.Point({0, 0}), plan.Point({100, 0})}, pin = plan.Point({20, 20}),
                knee = plan.Point({100, 60}), ground = plan.Join(pivots[0], pivots[1]),
                crank = plan.Join(pivots[0], pin);
  for (const Element& bar : {crank, plan.Join(pin, knee), plan.Join(knee, pivots[1])}) plan.Drive(CstLength, bar);
  const QORMathVector2D aside = 0.4 * Turned(plan.At(knee) - plan.At(pin));
  const Element corners[] = {pin, plan.Point(plan.At(pin) + aside), plan.Point(plan.At(knee) + aside), knee};
  for (const int i : {0, 1, 2}) plan.Join(corners[i], corners[i + 1]);
  for (const Element& pivot : pivots) plan.Fix(pivot);
  const QORICst_var angle = plan.Drive(CstAngle, ground, crank);
  for (const double degrees : {70, 110, 60}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    const QORMathVector2D expected = 0.4 * Turned(plan.At(knee) - plan.At(pin));
    EXPECT_LT((plan.At(corners[1]) - plan.At(pin) - expected).Norm(), Near);
    EXPECT_LT((plan.At(corners[2]) - plan.At(knee) - expected).Norm(), Near);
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
    std::map<std::pair<int, int>, double> lengths;
    std::vector<std::pair<std::pair<int, int>, QORICst_var>> bars;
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
        room = std::min(room, (sides[0] + sides[1] - sides[2]) / sides[2]);
      }
      return room;
    };
    const auto isLeft = [&](int i) {
      return Cross(plan.At(joints[i + 1]) - plan.At(joints[i]), plan.At(joints[i + 2]) - plan.At(joints[i])) > 0;
    };
    std::vector<bool> sides;
    for (int i = 0; i + 2 < count; ++i) sides.push_back(isLeft(i));
    for (int step = 0; step < 10; ++step) {
      const auto& [bar, constraint] = bars[random.Choose(bars.size())];
      const double before = lengths[bar], typed = before * random.Number(0.4, 1.8);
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
    struct Size {
      QORICst_var constraint;
      double* value;
      double factor;
    };
    std::vector<Size> sizes;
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
    all = {{sheet.left, 0, [] { return 0; }},
           {sheet.lower, 1, [] { return 0; }},
           {sheet.lower, 2, [&] { return sheet.width - r; }},
           {sheet.right, 3, [&] { return sheet.height - r; }},
           {farCorner, 0, [&] { return sheet.width - r; }},
           {farCorner, 1, [&] { return sheet.height - r; }},
           {farCorner, 2, [&] { return r; }}};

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
      EXPECT_TRUE(plan.Type(size.constraint, size.factor * *size.value));
      expect();
    }
  }
}

// A flat on the rim of a flange, whichever of the two is picked first.
TEST(KnownPlans, AFlatOnARimEndsWhereTheRimDoes) {
  for (const bool isFlatFirst : {false, true}) {
    const Plan plan;
    double radius = 100, depth = 90;
    const auto getHalf = [&] { return std::sqrt(radius * radius - depth * depth); };
    const Element centre = plan.Point({0, 0}), axis = plan.Line({0, 0}, {150, 0}),
                  start = plan.Point({-getHalf(), -90}), end = plan.Point({getHalf(), -90}),
                  flat = plan.Join(start, end), rim = plan.Arc(end, start, {0, 0});
    QORFields(rim).SetObject("Center", centre);
    for (const Element& fixed : {centre, axis}) plan.Fix(fixed);
    const QORICst_var size = plan.Drive(CstRadius, rim), distance = isFlatFirst ? plan.Drive(CstDistance, flat, axis)
                                                                                : plan.Drive(CstDistance, axis, flat);
    const struct {
      double& value;
      double typed;
    } rows[] = {{depth, 95},  {radius, 144}, {depth, 20},   {depth, 150}, {depth, 98.6},
                {radius, 90}, {radius, 0},   {radius, 100}, {depth, 90},  {radius, 45.9}};
    for (const auto& [value, typed] : rows) {
      SCOPED_TRACE(testing::Message() << (&value == &radius ? "radius " : "depth ") << value << " becomes " << typed);
      const double before = value, drawn = plan.Read(rim, 2);
      value = typed;
      const bool isPossible = radius > depth;
      EXPECT_EQ(plan.Type(&value == &radius ? size : distance, typed), isPossible);
      if (!isPossible) value = before;
      EXPECT_EQ(plan.Read(rim, 2), isPossible && &value == &radius ? typed : drawn) << "to the last bit";
      EXPECT_NEAR(plan.At(start).DistanceTo({-getHalf(), -depth}), 0, Near);
      EXPECT_NEAR(plan.At(end).DistanceTo({getHalf(), -depth}), 0, Near);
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
    while (sizes.size() < 8)
      if (const int from = random.Choose(edges.size()), to = random.Choose(edges.size());
          from != to && edges[from].coordinate == edges[to].coordinate)
        sizes.push_back({from, to, plan.Drive(CstDistance, edges[from].line, edges[to].line)});
    using Marks = std::vector<bool>;
    // Over all sizes but the typed one, and over the boxes too, but not to what is barred.
    const auto follow = [&](const Size& typed, std::vector<int> reached, bool overBoxes, const Marks& barred) {
      Marks marks(edges.size());
      for (const int edge : reached) marks[edge] = true;
      const auto add = [&](int edge) {
        if (!marks[edge] && !barred[edge]) reached.push_back(edge);
        marks[edge] = marks[edge] || !barred[edge];
      };
      for (std::size_t i = 0; i < reached.size(); ++i) {
        const int edge = reached[i];
        for (const Size& size : sizes)
          if (&size != &typed && (size.from == edge || size.to == edge)) add(size.from == edge ? size.to : size.from);
        if (overBoxes) add(edges[edge].opposite);
      }
      return marks;
    };
    // Empty: it is held.
    const auto findMoving = [&](const Size& typed, int moved, int held) {
      const Marks none(edges.size()), needed = follow(typed, {moved}, false, none);
      std::vector<int> staying = {held};
      for (std::size_t i = 0; i < edges.size(); ++i)
        if (edges[i].isFixed) staying.push_back(static_cast<int>(i));
      if (std::ranges::any_of(staying, [&](int edge) { return needed[edge]; })) return Marks();
      return follow(typed, {moved}, true, follow(typed, staying, true, needed));
    };
    for (int step = 0; step < 12; ++step) {
      const Size& size = sizes[random.Choose(sizes.size())];
      const double gap = edges[size.to].place - edges[size.from].place;
      const double typed = std::round(std::abs(gap) * random.Number(0.5, 1.8)) + 1;
      double motion = std::copysign(typed, gap) - gap;
      Marks moving = findMoving(size, size.to, size.from);
      if (moving.empty()) {
        moving = findMoving(size, size.from, size.to);
        motion = -motion;
      }
      const bool isPossible = !moving.empty();
      std::vector<double> places;
      for (std::size_t i = 0; i < edges.size(); ++i)
        places.push_back(edges[i].place + (isPossible && moving[i] ? motion : 0));
      bool isCrushed = false;
      for (std::size_t i = 0; i < edges.size(); i += 2) isCrushed = isCrushed || places[i + 1] - places[i] < 1;
      if (isCrushed) continue;
      EXPECT_EQ(plan.Type(size.constraint, typed), isPossible);
      for (std::size_t i = 0; i < edges.size(); ++i) {
        const double place = plan.Read(edges[i].corner, edges[i].coordinate);
        EXPECT_NEAR(place, places[i], places[i] == edges[i].place ? 0 : Near) << "edge " << i << ", step " << step;
        edges[i].place = place;
      }
    }
  }
}

// Its straight sides would vanish. They can't turn instead, because they are tangent to the round ends.
TEST(KnownPlans, ASlotStaysLongerThanItsRoundEnds) {
  const Plan plan;
  const Element corners[] = {plan.Point({40, 24}), plan.Point({90, 24}), plan.Point({90, 36}), plan.Point({40, 36})},
                curves[] = {plan.Join(corners[0], corners[1]), plan.Arc(corners[1], corners[2], {90, 30}),
                            plan.Join(corners[2], corners[3]), plan.Arc(corners[3], corners[0], {40, 30})};
  const QORICst_var length = plan.Drive(CstDistance, curves[3], curves[1]);
  for (const double typed : {0.0, 15.0, -5.0, 0.0, 80.0}) {
    SCOPED_TRACE(typed);
    const double before = plan.Get(length);
    EXPECT_EQ(plan.Type(length, typed), typed > 0);
    const double right = 40 + (typed > 0 ? typed : before);
    EXPECT_NEAR(plan.At(curves[3]).DistanceTo({40, 30}), 0, Near);
    EXPECT_NEAR(plan.At(curves[1]).DistanceTo({right, 30}), 0, Near);
    EXPECT_NEAR(plan.Read(curves[1], 2), 6, Near);
    EXPECT_NEAR(plan.At(corners[1]).DistanceTo({right, 24}), 0, Near);
  }
}

// One after the other they would be impossible.
TEST(KnownPlans, AFormulaGivesATriangleAllItsSidesAtOnce) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({10, 0}), plan.Point(Meet({0, 0}, 10, {10, 0}, 10))};
  const QORINzkParmFactory_var factory = plan.GetContainer();
  const QORINzkParm_var side = factory->CreateLength("Side", 0.01);
  for (int i = 0; i < 3; ++i) {
    const QORICst_var length = plan.Drive(CstLength, plan.Join(corners[i], corners[(i + 1) % 3]));
    const std::string name = "Side" + std::to_string(i);
    ASSERT_TRUE(factory->CreateFormula(name.c_str(), length->GetParameter(), {side}, "a1"));
  }
  double last = 10;
  for (const double value : {25.0, 400.0, 3.0, -5.0, 50.0}) {
    SCOPED_TRACE(value);
    side->Valuate(value / 1000);
    EXPECT_EQ(QORUpdateContainer(plan.GetContainer()) == S_OK, value > 0);
    if (value > 0) last = value;
    EXPECT_NEAR(plan.At(corners[0]).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(plan.At(corners[1]).DistanceTo({last, 0}), 0, Near);
    EXPECT_NEAR(plan.At(corners[2]).DistanceTo(Meet({0, 0}, last, {last, 0}, last)), 0, Near);
  }
}

// Its chamfer keeps its size, and the hole its place.
TEST(KnownPlans, AFormulaGivesAPlateBothItsSizesAtOnce) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({60, 0}), plan.Point({60, 50}), plan.Point({50, 60}),
                             plan.Point({0, 60})},
                hole = plan.Circle({20, 20}, 4);
  Element sides[5];
  for (int i = 0; i < 5; ++i) sides[i] = plan.Join(corners[i], corners[(i + 1) % 5]);
  plan.Drive(CstDistance, sides[4], hole);
  plan.Drive(CstDistance, sides[0], hole);
  const QORINzkParmFactory_var factory = plan.GetContainer();
  const QORINzkParm_var size = factory->CreateLength("Size", 0.06);
  ASSERT_TRUE(
      factory->CreateFormula("Width", plan.Drive(CstDistance, sides[4], sides[1])->GetParameter(), {size}, "a1"));
  ASSERT_TRUE(
      factory->CreateFormula("Height", plan.Drive(CstDistance, sides[0], sides[3])->GetParameter(), {size}, "a1"));
  double last = 60;
  for (const double typed : {80.0, 30.0, 5.0, 60.0}) {
    SCOPED_TRACE(typed);
    size->Valuate(typed / 1000);
    const bool isPossible = typed > 10;
    EXPECT_EQ(QORUpdateContainer(plan.GetContainer()) == S_OK, isPossible);
    if (isPossible) last = typed;
    const QORMathPoint2D places[] = {{0, 0}, {last, 0}, {last, last - 10}, {last - 10, last}, {0, last}};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
    EXPECT_NEAR(plan.At(hole).DistanceTo({20, 20}), 0, Near);
  }
}

// Side by side above the eaves, whichever way their edges were drawn. The roof stays, and the chimney in it.
TEST(KnownPlans, AFormulaMakesSolarModulesLongerAwayFromTheEaves) {
  constexpr double Left = 600, Low = 500, Width = 1134, Gap = 20;
  for (const bool isDownwards : {false, true}) {
    SCOPED_TRACE(isDownwards ? "drawn downwards" : "drawn upwards");
    const Plan plan;
    const Element eaves = plan.Join(plan.Point({0, 0}), plan.Point({9000, 0}));
    const QORINzkParmFactory_var factory = plan.GetContainer();
    const QORINzkParm_var length = factory->CreateLength("Length", 1.7);
    std::vector<std::array<Element, 2>> modules;  // lower and upper edge
    for (int column = 0; column < 3; ++column)
      for (int row = 0; row < 2; ++row) {
        const double left = Left + column * (Width + Gap), low = Low + row * (1700 + Gap);
        const Element corners[] = {plan.Point({left, low}), plan.Point({left + Width, low}),
                                   plan.Point({left + Width, low + 1700}), plan.Point({left, low + 1700})};
        const Element lower = plan.Join(corners[0], corners[1]), upper = plan.Join(corners[2], corners[3]);
        plan.Join(corners[1], corners[2]);
        const Element side = isDownwards ? plan.Join(corners[3], corners[0]) : plan.Join(corners[0], corners[3]);
        plan.Drive(CstDistance, row == 0 ? eaves : modules.back()[1], lower);
        const QORICst_var size = plan.Drive(CstLength, side);
        ASSERT_TRUE(factory->CreateFormula("Size", size->GetParameter(), {length}, "a1"));
        modules.push_back({lower, upper});
      }
    for (const double typed : {1650.0, 1762.0, 1700.0}) {
      SCOPED_TRACE(typed);
      length->Valuate(typed / 1000);
      EXPECT_EQ(QORUpdateContainer(plan.GetContainer()), S_OK);
      EXPECT_NEAR(plan.Read(eaves, 1), 0, Near);
      for (std::size_t i = 0; i < modules.size(); ++i) {
        const double low = Low + (i % 2) * (typed + Gap);
        EXPECT_NEAR(plan.Read(modules[i][0], 1), low, Near) << i;
        EXPECT_NEAR(plan.Read(modules[i][1], 1), low + typed, Near) << i;
      }
    }
  }
}

// Three columns of three, which are measured across only at the top. The first front stays, and the cabinet about them.
TEST(KnownPlans, AFormulaMovesDrawersAwayFromTheFirstOne) {
  constexpr int Count = 3;
  constexpr double Width = 600, Edge = 2;
  for (const bool hasCabinet : {false, true}) {
    SCOPED_TRACE(hasCabinet ? "in a cabinet" : "alone");
    const Plan plan;
    const auto draw = [&plan](double left, double low, double width, double height) {
      const Element corners[] = {plan.Point({left, low}), plan.Point({left + width, low}),
                                 plan.Point({left + width, low + height}), plan.Point({left, low + height})};
      std::array<Element, 4> sides;  // from the lower one on, counter-clockwise
      for (int i = 0; i < 4; ++i) sides[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
      return sides;
    };
    const QORINzkParmFactory_var factory = plan.GetContainer();
    struct {
      double now;
      QORINzkParm_var parameter;
    } gap{4, factory->CreateLength("Gap", 0.004)}, height{200, factory->CreateLength("Height", 0.2)};
    const auto drive = [&](const Element& first, const Element& second, const auto& size) {
      const QORICst_var distance = plan.Drive(CstDistance, first, second);
      EXPECT_TRUE(factory->CreateFormula("Size", distance->GetParameter(), {size.parameter}, "a1"));
    };
    const std::array<Element, 4> cabinet = draw(0, 0, 2000, 700);
    std::array<Element, 4> fronts[Count][Count];
    for (int i = 0; i < Count; ++i)
      for (int k = 0; k < Count; ++k) {
        auto& front = fronts[i][k] = draw(Edge + i * (Width + gap.now), Edge + k * (height.now + gap.now), Width, 200);
        drive(front[0], front[2], height);
        if (k > 0) drive(fronts[i][k - 1][2], front[0], gap);
        if (k < Count - 1) continue;
        plan.Drive(CstDistance, front[3], front[1]);
        if (i > 0) drive(fronts[i - 1][k][1], front[3], gap);
      }
    if (hasCabinet) {
      plan.Drive(CstDistance, cabinet[3], fronts[0][Count - 1][3]);
      for (const auto& column : fronts) plan.Drive(CstDistance, cabinet[0], column[0][0]);
    }
    for (const auto& [size, typed] : {std::pair(&gap, 3.0), {&height, 180.0}, {&gap, 12.0}, {&height, 210.0}}) {
      SCOPED_TRACE(typed);
      size->now = typed;
      size->parameter->Valuate(typed / 1000);
      EXPECT_EQ(QORUpdateContainer(plan.GetContainer()), S_OK);
      EXPECT_NEAR(plan.At(cabinet[0]).DistanceTo({0, 0}), 0, Near);
      for (int i = 0; i < Count; ++i) {
        for (int k = 0; k < Count; ++k)
          EXPECT_NEAR(plan.Read(fronts[i][k][0], 1), Edge + k * (height.now + gap.now), Near) << i << ", " << k;
        EXPECT_NEAR(plan.Read(fronts[i][Count - 1][0], 0), Edge + i * (Width + gap.now), Near) << i;
      }
    }
  }
}

TEST(KnownPlans, ARefusalNamesWhatStandsAgainstIt) {
  const Plan plan;
  const Element posts[] = {plan.Line({0, 0}, {0, 50}), plan.Line({20, 0}, {20, 50}), plan.Line({50, 0}, {50, 50})};
  for (const int end : {0, 2}) plan.Fix(posts[end]);
  const QORICst_var first = plan.Drive(CstDistance, posts[0], posts[1]),
                    second = plan.Drive(CstDistance, posts[1], posts[2]),
                    both = plan.Drive(CstDistance, posts[0], posts[2]);
  // A flat on a rim.
  const Element start = plan.Point({-60, -80}), end = plan.Point({60, -80}), axis = plan.Line({0, 0}, {150, 0}),
                rim = plan.Arc(end, start, {0, 0}), centre = plan.Point({0, 0});
  QORFields(rim).SetObject("Center", centre);
  for (const Element& fixed : {centre, axis}) plan.Fix(fixed);
  const QORICst_var radius = plan.Drive(CstRadius, rim), depth = plan.Drive(CstDistance, axis, plan.Join(start, end));
  const Element hole = plan.Circle({300, 0}, 5);
  plan.Fix(hole);
  const QORICst_var fixed = plan.Drive(CstRadius, hole),
                    angle = plan.Drive(CstAngle, plan.Line({300, 50}, {400, 50}), plan.Line({300, 50}, {380, 80}));
  const auto getName = [](const QORICst_var& each) {
    return std::string(QORISpecObject_var(each)->GetName().ConvertToChar());
  };
  const struct {
    QORICst_var typed;
    double value;
    std::string named;
  } rows[] = {{first, 25, getName(second)},         {both, 60, "its elements are fixed"},
              {depth, 110, getName(radius)},        {radius, 70, getName(depth)},
              {fixed, 6, "its elements are fixed"}, {angle, 400, "such elements never have it"}};
  for (const auto& [typed, value, named] : rows) {
    SCOPED_TRACE(getName(typed));
    const double before = plan.Get(typed);
    QORLog::Clear();
    EXPECT_FALSE(plan.Type(typed, value));
    EXPECT_EQ(plan.Get(typed), before);
    ASSERT_EQ(QORLog::Lines("error").size(), 1u);
    const std::string line = QORLog::Lines("error")[0];
    EXPECT_NE(line.find(": " + named), line.npos) << line;
  }
  EXPECT_EQ(plan.Read(posts[1], 0), 20);
}

// The floor of the notch would vanish. The hole that goes along with its side has nothing to do with it.
TEST(KnownPlans, ARefusalNamesNoBystander) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 30}), plan.Point({0, 0}), plan.Point({20, 0}), plan.Point({20, 30})};
  const Element left = plan.Join(corners[0], corners[1]), floor = plan.Join(corners[1], corners[2]),
                right = plan.Join(corners[2], corners[3]);
  const QORICst_var hole = plan.Drive(CstDistance, right, plan.Circle({50, 10}, 4)),
                    width = plan.Drive(CstDistance, left, right);
  QORLog::Clear();
  EXPECT_FALSE(plan.Type(width, 0));
  EXPECT_EQ(plan.Read(floor, 2), 20);
  ASSERT_EQ(QORLog::Lines("error").size(), 1u);
  const std::string line = QORLog::Lines("error")[0];
  EXPECT_EQ(line.find(QORISpecObject_var(hole)->GetName().ConvertToChar()), line.npos) << line;
}

// It would get deeper than the plate is high. Its place runs across.
TEST(KnownPlans, ANotchesPlaceHasNoSayInItsDepth) {
  const Plan plan;
  const QORMathPoint2D drawn[] = {{0, 0}, {100, 0}, {100, 60}, {70, 60}, {70, 40}, {30, 40}, {30, 60}, {0, 60}};
  Element corners[8], edges[8];
  for (int i = 0; i < 8; ++i) corners[i] = plan.Point(drawn[i]);
  for (int i = 0; i < 8; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 8]);
  plan.Drive(CstDistance, edges[2], edges[6]);
  plan.Drive(CstDistance, edges[7], edges[5]);
  const QORICst_var depth = plan.Drive(CstLength, edges[3]);
  QORLog::Clear();
  EXPECT_FALSE(plan.Type(depth, 100));
  ASSERT_EQ(QORLog::Lines("error").size(), 1u);
  const std::string line = QORLog::Lines("error")[0];
  EXPECT_NE(line.find("the outline has no room for it"), line.npos) << line;
}

// Equal radii make a slot of it, whose ends would grow together had it been drawn so.
TEST(KnownPlans, ALeverIsALeverStillAfterEqualRadii) {
  constexpr double Small = 12, Length = 80;
  for (const bool isDrawnAsSlot : {false, true}) {
    const Plan plan;
    const auto getTouch = [](double x, double radius, double hub, int side) {
      const double sine = (hub - Small) / Length;
      return QORMathPoint2D(x + radius * sine, side * radius * std::sqrt(1 - sine * sine));
    };
    const double drawn = isDrawnAsSlot ? Small : 30;
    const Element hub = plan.Point({0, 0}), tip = plan.Point({Length, 0}),
                  start = plan.Point(getTouch(0, drawn, drawn, -1)),
                  end = plan.Point(getTouch(Length, Small, drawn, -1)),
                  otherEnd = plan.Point(getTouch(Length, Small, drawn, 1)),
                  otherStart = plan.Point(getTouch(0, drawn, drawn, 1)), narrow = plan.Arc(end, otherEnd, tip),
                  wide = plan.Arc(otherStart, start, hub);
    plan.Join(start, end);
    plan.Join(otherEnd, otherStart);
    const QORICst_var radius = plan.Drive(CstRadius, wide);
    for (const double typed : {Small, 25.0, 6.0, Small, 30.0}) {
      SCOPED_TRACE(typed);
      ASSERT_TRUE(plan.Type(radius, typed));
      EXPECT_NEAR(plan.Read(narrow, 2), isDrawnAsSlot ? typed : Small, Near);
      EXPECT_NEAR(plan.At(tip).DistanceTo({Length, 0}), 0, Near);
      if (isDrawnAsSlot) continue;
      EXPECT_NEAR(plan.At(end).DistanceTo(getTouch(Length, Small, typed, -1)), 0, Near);
    }
  }
}
// Of a gland, a rocker or a spider nobody has given where the arms end.
TEST(KnownPlans, ArmsStayOnTheirHubWhenOneOfThemGetsAnotherRadius) {
  constexpr double Hub = 30, Tip = 12, Length = 60;
  for (const std::vector<double>& arms : {std::vector<double>{0, 180}, {20, 200}, {10, 170}, {90, 210, 330}})
    for (const bool isHubFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << arms.size() << " arms from " << arms[0] << ", " << isHubFirst);
      const Plan plan;
      const Element middle = plan.Point({0, 0});
      struct Arm {
        Element tip, right, rightEnd, leftEnd, left, end = {};
      };
      std::vector<Arm> made;
      for (const double degrees : arms) {
        const auto getPlace = [degrees](double x, double radius, int side) {
          constexpr double Sine = (Hub - Tip) / Length;
          return QORMathPoint2D(x + radius * Sine, side * radius * std::sqrt(1 - Sine * Sine))
              .Rotated({}, degrees * QORDegreeToRadian);
        };
        made.push_back({plan.Point(getPlace(Length, 0, 0)), plan.Point(getPlace(0, Hub, -1)),
                        plan.Point(getPlace(Length, Tip, -1)), plan.Point(getPlace(Length, Tip, 1)),
                        plan.Point(getPlace(0, Hub, 1))});
      }
      Element hub;
      const auto drawHub = [&] {
        for (std::size_t i = 0; i < made.size(); ++i)
          hub = plan.Arc(made[i].left, made[(i + 1) % made.size()].right, middle);
      };
      if (isHubFirst) drawHub();
      for (Arm& arm : made) {
        plan.Join(arm.right, arm.rightEnd);
        arm.end = plan.Arc(arm.rightEnd, arm.leftEnd, arm.tip);
        plan.Join(arm.leftEnd, arm.left);
        plan.Hole(arm.tip, 5);
      }
      if (!isHubFirst) drawHub();
      const QORICst_var hubRadius = plan.Drive(CstRadius, hub), tipRadius = plan.Drive(CstRadius, made[0].end);
      const auto expect = [&](double wantedHub, double wantedTip) {
        EXPECT_NEAR(plan.At(middle).DistanceTo({0, 0}), 0, Near);
        EXPECT_NEAR(plan.Read(hub, 2), wantedHub, Near);
        for (std::size_t i = 0; i < made.size(); ++i) {
          const QORMathPoint2D place = QORMathPoint2D(Length, 0).Rotated({}, arms[i] * QORDegreeToRadian);
          EXPECT_NEAR(plan.At(made[i].tip).DistanceTo(place), 0, Near) << i;
          EXPECT_NEAR(plan.Read(made[i].end, 2), i == 0 ? wantedTip : Tip, Near) << i;
        }
      };
      ASSERT_TRUE(plan.Type(hubRadius, 32));
      expect(32, Tip);
      ASSERT_TRUE(plan.Type(tipRadius, 13));
      expect(32, 13);
      ASSERT_TRUE(plan.Type(hubRadius, 28));
      expect(28, 13);
    }
}
// Its arms meet in a sharp corner inside, and nobody has given where their holes are.
TEST(KnownPlans, ABellCrankKeepsItsHolesWhenItGetsOtherRadii) {
  constexpr double Hub = 22, Eye = 12, Length = 80, Sine = (Hub - Eye) / Length;
  const double cosine = std::sqrt(1 - Sine * Sine);
  for (const double half : {45.0, 60.0}) {
    SCOPED_TRACE(half);
    const Plan plan;
    // Of the arm on that side of the level line through the hub. Its outer edge is on the same side.
    const auto getPlace = [&](int side, double x, double radius, int edge) {
      return QORMathPoint2D(x + radius * Sine, side * edge * radius * cosine)
          .Rotated({}, side * half * QORDegreeToRadian);
    };
    const double radians = half * QORDegreeToRadian;
    const QORMathPoint2D places[] = {{0, 0}, getPlace(-1, Length, 0, 0), getPlace(1, Length, 0, 0)};
    const Element hub = plan.Point(places[0]), lower = plan.Point(places[1]), upper = plan.Point(places[2]),
                  inside = plan.Point({Hub / (Sine * std::cos(radians) + cosine * std::sin(radians)), 0}),
                  corners[] = {plan.Point(getPlace(-1, Length, Eye, -1)), plan.Point(getPlace(-1, Length, Eye, 1)),
                               plan.Point(getPlace(-1, 0, Hub, 1)),       plan.Point(getPlace(1, 0, Hub, 1)),
                               plan.Point(getPlace(1, Length, Eye, 1)),   plan.Point(getPlace(1, Length, Eye, -1))};
    plan.Join(inside, corners[0]);
    const Element lowerEye = plan.Arc(corners[1], corners[0], lower), back = plan.Arc(corners[3], corners[2], hub);
    plan.Join(corners[1], corners[2]);
    plan.Join(corners[3], corners[4]);
    const Element upperEye = plan.Arc(corners[5], corners[4], upper);
    plan.Join(corners[5], inside);
    const Element holes[] = {plan.Hole(hub, 10), plan.Hole(lower, 6), plan.Hole(upper, 5)};
    for (const auto& [arc, typed] : {std::pair(upperEye, 12.4), {back, 23.0}, {lowerEye, 11.0}}) {
      ASSERT_TRUE(plan.Type(plan.Drive(CstRadius, arc), typed));
      for (int i = 0; i < 3; ++i) EXPECT_NEAR(plan.At(holes[i]).DistanceTo(places[i]), 0, Near) << i << ", " << typed;
    }
    EXPECT_NEAR(plan.Read(upperEye, 2), 12.4, Near);
  }
}
// Its sides are only measured from each other, or its floor is: with one of them alone the key would sit beside the
// axis.
TEST(KnownPlans, AKeywayAndFlatsStayInTheMiddleOfTheirCircle) {
  constexpr double Radius = 20, Floor = 23.3;
  enum Shape { Keyway, KeywayByFloor, Flats };
  // The shares of the rim where it is drawn in pieces, or another flat parts it.
  const std::vector<double> joints[] = {{}, {0.5}, {0.4, 0.6}};
  for (const std::vector<double>& shares : joints)
    for (const double degrees : {0.0, 30.0})
      for (const Shape shape : {Keyway, KeywayByFloor, Flats}) {
        SCOPED_TRACE(testing::Message() << degrees << ", shape " << shape << ", joints " << shares.size());
        const Plan plan;
        const auto getCorner = [&](int side, double width, bool isFar) {
          const double rim = std::sqrt(Radius * Radius - width * width / 4);
          return QORMathPoint2D(side * width / 2, !isFar           ? rim
                                                  : shape == Flats ? -rim
                                                                   : Floor)
              .Rotated({}, degrees * QORDegreeToRadian);
        };
        const double drawn = shape == Flats ? 32 : 12;
        const Element centre = plan.Point({0, 0}), right = plan.Point(getCorner(1, drawn, false)),
                      left = plan.Point(getCorner(-1, drawn, false)), farRight = plan.Point(getCorner(1, drawn, true)),
                      farLeft = plan.Point(getCorner(-1, drawn, true)), first = plan.Join(left, farLeft),
                      second = plan.Join(farRight, right);
        const auto drawRim = [&](const Element& start, const Element& end) {
          const QORMathPoint2D middle;
          const double turn = (plan.At(start) - middle).GetOrientedAngleTo(plan.At(end) - middle);
          std::vector<Element> parting;
          for (const double share : shares) parting.push_back(plan.Point(plan.At(start).Rotated({}, share * turn)));
          plan.Arc(start, parting.empty() ? end : parting.front(), centre);
          if (parting.size() > 1) plan.Join(parting.front(), parting.back());
          if (!parting.empty()) plan.Arc(parting.back(), end, centre);
        };
        drawRim(shape == Flats ? right : left, shape == Flats ? left : right);
        if (shape == Flats) drawRim(farLeft, farRight);
        const Element end = shape == Flats ? Element() : plan.Join(farLeft, farRight);
        const QORICst_var width =
            shape == KeywayByFloor ? plan.Drive(CstLength, end) : plan.Drive(CstDistance, first, second);
        for (const double typed : {drawn + 2, drawn - 2}) {
          ASSERT_TRUE(plan.Type(width, typed));
          EXPECT_NEAR(plan.At(centre).DistanceTo({0, 0}), 0, Near);
          EXPECT_NEAR(plan.At(left).DistanceTo(getCorner(-1, typed, false)), 0, Near);
          EXPECT_NEAR(plan.At(right).DistanceTo(getCorner(1, typed, false)), 0, Near);
          EXPECT_NEAR(plan.At(farLeft).DistanceTo(getCorner(-1, typed, true)), 0, Near);
          EXPECT_NEAR(plan.At(farRight).DistanceTo(getCorner(1, typed, true)), 0, Near);
        }
      }
}
// By the angle of one of their sides, or of their centre line. Nobody has given their length, and where a value makes a
// slot level it is a slot still.
TEST(KnownPlans, SlotsAndLeversTurnAsTheyAre) {
  constexpr double Small = 5, Length = 50;
  for (const double hub : {Small, 9.0})
    for (const bool isByCentreLine : {false, true}) {
      const Plan plan;
      const QORMathVector2D along(0.8, 0.6), left(-0.6, 0.8);
      const QORMathPoint2D centre(10, 20), far = centre + Length * along;
      const double sine = (hub - Small) / Length, cosine = std::sqrt(1 - sine * sine);
      const QORMathVector2D below = sine * along - cosine * left, above = sine * along + cosine * left;
      const Element corners[] = {plan.Point(centre + hub * below), plan.Point(far + Small * below),
                                 plan.Point(far + Small * above), plan.Point(centre + hub * above)},
                    ends[] = {plan.Point(centre), plan.Point(far)}, edge = plan.Line({0, -50}, {100, -50}),
                    side = plan.Join(corners[0], corners[1]), narrow = plan.Arc(corners[1], corners[2], ends[1]),
                    wide = plan.Arc(corners[3], corners[0], ends[0]);
      plan.Join(corners[2], corners[3]);
      plan.Fix(edge);
      const QORICst_var angle = plan.Drive(CstAngle, edge, isByCentreLine ? plan.Join(ends[0], ends[1]) : side),
                        radius = plan.Drive(CstRadius, wide);
      for (const double degrees : {60.0, 120.0, 45.0, 0.0}) {
        SCOPED_TRACE(testing::Message() << hub << ", " << isByCentreLine << ", " << degrees);
        EXPECT_TRUE(plan.Type(angle, degrees));
        EXPECT_NEAR(plan.At(wide).DistanceTo(centre), 0, Near);
        EXPECT_NEAR(plan.At(narrow).DistanceTo(centre), Length, Near);
        EXPECT_NEAR(plan.Read(narrow, 2), Small, Near);
      }
      EXPECT_TRUE(plan.Type(radius, hub + 1));
      EXPECT_NEAR(plan.Read(narrow, 2), hub == Small ? Small + 1 : Small, Near);
    }
}
// Whichever end is drawn first or has a hole, and whichever line is picked first. What hangs on its tip goes along.
TEST(KnownPlans, ALinkTurnsAboutTheEndWhereItMeetsTheOtherLine) {
  constexpr double Length = 45;
  const auto getTip = [](double degrees) { return QORMathPoint2D(Length, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const QORMathVector2D coupler(60, 20);
  for (int variant = 0; variant < 64; ++variant) {
    const auto has = [variant](int bit) { return (variant >> bit & 1) != 0; };
    const bool isReversed = has(0), isPickedFirst = has(1), hasCoupler = has(2);
    SCOPED_TRACE(testing::Message() << "variant " << variant);
    const Plan plan;
    const Element pivot = plan.Point({0, 0}), tip = plan.Point(getTip(60)), end = plan.Point(getTip(60) + coupler),
                  edge = plan.Line({0, 0}, {100, 0}), link = isReversed ? plan.Join(tip, pivot) : plan.Join(pivot, tip);
    if (hasCoupler) plan.Join(tip, end);
    if (has(3)) plan.Fix(pivot);
    if (has(4)) plan.Hole(pivot, 5);
    if (has(5)) plan.Hole(tip, 5);
    const QORICst_var angle = isPickedFirst ? plan.Drive(CstAngle, link, edge) : plan.Drive(CstAngle, edge, link);
    for (const double degrees : {70.0, 90.0, 150.0, 20.0, 60.0}) {
      ASSERT_TRUE(plan.Type(angle, isReversed ? 180 - degrees : degrees)) << degrees;
      EXPECT_NEAR(plan.At(pivot).DistanceTo({0, 0}), 0, Near);
      EXPECT_NEAR(plan.At(tip).DistanceTo(getTip(degrees)), 0, Near);
      EXPECT_NEAR(plan.At(end).DistanceTo(getTip(hasCoupler ? degrees : 60) + coupler), 0, Near);
    }
  }
}
// On a focus scale or a dial they are joined to nothing: only the ring on which they stand tells its centre, or the
// line that they are measured from. What is measured from the first one goes along.
TEST(KnownPlans, MarksTurnAboutTheCentreOfTheirScale) {
  constexpr double ring = 34, next = 14;
  const QORMathPoint2D centre(120, 80);
  const auto at = [&](double degrees, double radius) {
    return (centre + QORMathVector2D(radius, 0)).Rotated(centre, degrees * QORDegreeToRadian);
  };
  const struct {
    const char* from;
    double start, end;
  } indexes[] = {{"a mark", 38, ring}, {"a hand", 0, 20}, {"a centre line", 50, -50}};
  for (const auto& [from, start, end] : indexes)
    for (const double otherEnd : {30, 38})
      for (const bool isPickedFirst : {false, true}) {
        SCOPED_TRACE(testing::Message() << from << ", up to " << otherEnd << (isPickedFirst ? ", picked first" : ""));
        const Plan plan;
        const auto draw = [&](double degrees) { return plan.Line(at(degrees, ring), at(degrees, otherEnd)); };
        const Element index = plan.Line(at(90, start), at(90, end)), marks[] = {draw(101), draw(101 + next)};
        plan.Fix(index);
        const QORICst_var angle =
            isPickedFirst ? plan.Drive(CstAngle, marks[0], index) : plan.Drive(CstAngle, index, marks[0]);
        plan.Drive(CstAngle, marks[0], marks[1]);
        const bool countsFromOpposite = plan.Get(angle) > 90;
        for (const double degrees : {13, 47, 110, 90, 11}) {
          ASSERT_TRUE(plan.Type(angle, countsFromOpposite ? 180 - degrees : degrees)) << degrees;
          for (const int i : {0, 1}) {
            const double now = 90 + degrees + i * next;
            EXPECT_NEAR(plan.At(marks[i]).DistanceTo(at(now, ring)), 0, Near) << degrees;
            EXPECT_NEAR((plan.At(marks[i]) + plan.GetSpan(marks[i])).DistanceTo(at(now, otherEnd)), 0, Near) << degrees;
          }
        }
      }
}
// Those of a trestle are as long as each other, and joined to nothing: only their upper ends show where the hinge is.
TEST(KnownPlans, ALegTurnsAboutItsUpperEnd) {
  const Plan plan;
  const QORMathPoint2D hinge(30, 0);
  const Element left = plan.Line({-30, 0}, {-130, -240}), right = plan.Line(hinge, {130, -240});
  plan.Fix(left);
  const QORICst_var angle = plan.Drive(CstAngle, left, right);
  for (const double degrees : {60, 30, 90}) {
    ASSERT_TRUE(plan.Type(angle, degrees));
    EXPECT_NEAR(plan.At(right).DistanceTo(hinge), 0, Near);
    EXPECT_NEAR(plan.GetSpan(right).Norm(), 260, Near);
  }
}
TEST(KnownPlans, AnAngleComesBackFromZeroOnItsSide) {
  for (const int side : {1, -1}) {
    const Plan plan;
    const QORMathPoint2D tip(30, 40 * side);
    const Element edge = plan.Line({0, 0}, {100, 0}), link = plan.Line({0, 0}, tip);
    const QORICst_var angle = plan.Drive(CstAngle, edge, link);
    const double drawn = plan.Get(angle);
    for (const double straight : {0.0, 180.0}) {
      ASSERT_TRUE(plan.Type(angle, straight));
      ASSERT_TRUE(plan.Type(angle, drawn));
      EXPECT_NEAR(plan.Read(link, 2), tip.x, Near);
      EXPECT_NEAR(plan.Read(link, 3), tip.y, Near);
    }
  }
}
// They touch rings about it. The first one rests, whatever is fixed.
TEST(KnownPlans, ALineTurnsAboutTheHoleThatItIsMeasuredFrom) {
  const auto at = [](double degrees, double along) {
    return QORMathPoint2D(along, 10).Rotated({}, degrees * QORDegreeToRadian);
  };
  for (const bool isFixed : {false, true}) {
    const Plan plan;
    const Element hole = plan.Circle({0, 0}, 5), first = plan.Line(at(20, 50), at(20, 80)),
                  second = plan.Line(at(100, 50), at(100, 80));
    if (isFixed) plan.Fix(hole);
    plan.Drive(CstDistance, hole, first);
    plan.Drive(CstDistance, hole, second);
    const QORICst_var angle = plan.Drive(CstAngle, first, second);
    for (const double degrees : {100.0, 30.0, 160.0, 80.0}) {
      SCOPED_TRACE(testing::Message() << isFixed << ", " << degrees);
      ASSERT_TRUE(plan.Type(angle, degrees));
      EXPECT_NEAR(plan.At(hole).DistanceTo({0, 0}), 0, Near);
      EXPECT_NEAR(plan.At(first).DistanceTo(at(20, 50)), 0, Near);
      EXPECT_NEAR(plan.At(second).DistanceTo(at(20 + degrees, 50)), 0, Near);
    }
  }
}
// By a new angle to another edge. The old one gives the old outline.
TEST(KnownPlans, AnEdgeTurnsThereAndBack) {
  const std::vector<QORMathPoint2D> plate = {{0, 0}, {100, 0}, {100, 70}, {0, 70}},
                                    slanting = {{0, 0}, {100, 0}, {80, 60}, {0, 60}},
                                    chamfered = {{0, 0}, {100, 0}, {100, 60}, {90, 70}, {0, 70}};
  constexpr int None = -1;
  const struct {
    const std::vector<QORMathPoint2D>& corners;
    double radians;  // by which it is turned as a whole
    int first, second, fixedCorner;
  } rows[] = {{plate, 0, 2, 1, 1},       {plate, 0, 3, 2, 2},          {slanting, 0, 1, 2, 1},
              {slanting, 0, 3, 0, None}, {chamfered, 0.3, 0, 1, None}, {chamfered, 0, 4, 3, None}};
  for (const auto& [corners, radians, first, second, fixedCorner] : rows)
    for (const double more : {-8, 5, 14}) {
      SCOPED_TRACE(testing::Message() << corners.size() << " corners, edge " << second << ", by " << more);
      const Plan plan;
      std::vector<Element> points, edges;
      for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner.Rotated({}, radians)));
      for (std::size_t i = 0; i < points.size(); ++i)
        edges.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
      if (fixedCorner != None) plan.Fix(points[fixedCorner]);
      const QORICst_var angle = plan.Drive(CstAngle, edges[first], edges[second]);
      const double drawn = plan.Get(angle);
      ASSERT_TRUE(plan.Type(angle, drawn + more));
      ASSERT_TRUE(plan.Type(angle, drawn));
      for (std::size_t i = 0; i < points.size(); ++i)
        EXPECT_NEAR(plan.At(points[i]).DistanceTo(corners[i].Rotated({}, radians)), 0, Near) << i;
    }
}
// Whichever of them was picked first, and whether or not they share the corner where they are hinged. A window in the
// upper one goes along.
TEST(KnownPlans, TheBoardsOfABellowsOpenAsTheyAre) {
  constexpr double Length = 300, Thick = 20;
  const std::vector<QORMathPoint2D> board = {{0, 0}, {Length, 0}, {Length, -Thick}, {0, -Thick}},
                                    lid = {{0, 0}, {Length, 0}, {Length, Thick / 2}, {280, Thick}, {0, Thick}},
                                    window = {{40, 5}, {80, 5}, {80, 12}, {40, 12}};
  for (const double lean : {0.0, 25.0})
    for (const int variant : {0, 1, 2, 3}) {
      const bool isPickedFirst = variant % 2 == 1, isHinged = variant > 1;
      const Plan plan;
      std::vector<Element> points;
      const auto draw = [&](const std::vector<QORMathPoint2D>& corners, double degrees) {
        const std::size_t first = points.size();
        for (const QORMathPoint2D& corner : corners) {
          const bool isHinge = isHinged && first > 0 && corner == QORMathPoint2D();
          points.push_back(isHinge ? points[0] : plan.Point(corner.Rotated({}, (lean + degrees) * QORDegreeToRadian)));
        }
        std::vector<Element> edges;
        for (std::size_t i = first; i < points.size(); ++i)
          edges.push_back(plan.Join(points[i], points[i + 1 < points.size() ? i + 1 : first]));
        return edges;
      };
      const std::vector<Element> lower = draw(board, 0), upper = draw(lid, 10), opening = draw(window, 10);
      plan.Fix(lower[0]);
      plan.Drive(CstDistance, upper[0], opening[0]);
      plan.Drive(CstDistance, upper[4], opening[3]);
      const QORICst_var angle =
          isPickedFirst ? plan.Drive(CstAngle, upper[0], lower[0]) : plan.Drive(CstAngle, lower[0], upper[0]);
      for (const double degrees : {25.0, 3.0, 60.0, 10.0}) {
        SCOPED_TRACE(testing::Message() << lean << ", variant " << variant << ", " << degrees);
        ASSERT_TRUE(plan.Type(angle, degrees));
        std::size_t i = 0;
        for (const auto& [corners, turned] : {std::pair(board, 0.0), {lid, degrees}, {window, degrees}})
          for (const QORMathPoint2D& corner : corners)
            EXPECT_NEAR(plan.At(points[i++]).DistanceTo(corner.Rotated({}, (lean + turned) * QORDegreeToRadian)), 0,
                        Near);
      }
    }
}
// A rod hangs on its corner, down to a slide.
TEST(KnownPlans, AKeyTurnsOnItsBoreAsItIs) {
  constexpr double Rod = 60, Wall = 180;
  const Plan plan;
  const std::vector<QORMathPoint2D> corners = {{-50, -6}, {170, -6}, {170, 6}, {-50, 6}};
  const auto getSlide = [&](const QORMathPoint2D& tip) {
    return QORMathPoint2D(Wall, tip.y - std::sqrt(Rod * Rod - (Wall - tip.x) * (Wall - tip.x)));
  };
  const auto turn = [](const QORMathPoint2D& corner, double degrees) {
    return corner.Rotated({}, degrees * QORDegreeToRadian);
  };
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(turn(corner, 8)));
  for (std::size_t i = 0; i < points.size(); ++i)
    edges.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
  const Element pivot = plan.Point({0, 0}), bore = plan.Hole(pivot, 3),
                slide = plan.Point(getSlide(plan.At(points[1]))), level = plan.Line({-100, -100}, {300, -100}),
                wall = plan.Line({Wall, -200}, {Wall, 200});
  for (const Element& fixed : {pivot, level, wall}) plan.Fix(fixed);
  plan.Drive(CstLength, plan.Join(points[1], slide));
  plan.Drive(CstDistance, wall, slide);
  plan.Drive(CstDistance, edges[0], bore);
  plan.Drive(CstDistance, edges[3], bore);
  const QORICst_var angle = plan.Drive(CstAngle, level, edges[0]);
  for (const double degrees : {3.0, 14.0, 8.0}) {
    SCOPED_TRACE(degrees);
    ASSERT_TRUE(plan.Type(angle, degrees));
    for (std::size_t i = 0; i < points.size(); ++i)
      EXPECT_NEAR(plan.At(points[i]).DistanceTo(turn(corners[i], degrees)), 0, Near) << i;
    EXPECT_NEAR(plan.At(slide).DistanceTo(getSlide(turn(corners[1], degrees))), 0, Near);
  }
}
// What only shares a corner with a closed outline may still belong to it.
TEST(KnownPlans, RaftersStayStraightOverTheirWalls) {
  const Plan plan;
  const Element foot = plan.Point({0, 0}), otherFoot = plan.Point({90, 0}), left = plan.Point({0, 60}),
                right = plan.Point({90, 60}), ridge = plan.Point({45, 130}), eaves = plan.Point({-9, 46}),
                otherEaves = plan.Point({99, 46});
  plan.Join(foot, otherFoot);
  plan.Join(otherFoot, right);
  plan.Fix(plan.Join(right, left));
  plan.Join(left, foot);
  plan.Join(right, ridge);
  plan.Join(ridge, left);
  plan.Join(left, eaves);
  plan.Join(right, otherEaves);
  const QORICst_var length = plan.Drive(CstDistance, left, ridge);
  for (const double typed : {88.0, 80.0, 100.0}) {
    ASSERT_TRUE(plan.Type(length, typed));
    for (const auto& [wall, end] : {std::pair(left, eaves), {right, otherEaves}})
      EXPECT_NEAR(Cross(plan.At(ridge) - plan.At(wall), plan.At(end) - plan.At(wall)), 0, Near) << typed;
  }
}
TEST(KnownPlans, AnotherLengthLeavesTheNextPanelAsItIs) {
  const Plan plan;
  const std::vector<QORMathPoint2D> places = {{0, 0}, {22, 0}, {22, 37}, {0, 37}, {22, -53}, {70, -53}, {70, 0}};
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(place));
  for (const auto& [start, end] :
       std::vector<std::pair<int, int>>{{0, 1}, {1, 2}, {2, 3}, {3, 0}, {1, 4}, {4, 5}, {5, 6}, {6, 1}})
    edges.push_back(plan.Join(points[start], points[end]));
  ASSERT_TRUE(plan.Type(plan.Drive(CstLength, edges[3]), 32));
  for (const int i : {0, 1, 4, 5, 6}) EXPECT_NEAR(plan.At(points[i]).DistanceTo(places[i]), 0, Near) << i;
}
TEST(KnownPlans, AHandleTurnsAndNotTheGate) {
  const Plan plan;
  const auto lean = [](const QORMathPoint2D& place) { return place.Rotated({}, 17 * QORDegreeToRadian); };
  const std::vector<QORMathPoint2D> corners = {lean({0, 0}), lean({167, 0}), lean({167, 96}), lean({0, 96})};
  std::vector<Element> points;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
  std::vector<Element> edges;
  for (std::size_t i = 0; i < points.size(); ++i)
    edges.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
  const Element brace = plan.Join(points[0], points[2]), handle = plan.Join(points[2], plan.Point(lean({197, 101})));
  plan.Drive(CstLength, edges[3]);
  plan.Drive(CstAngle, edges[0], brace);
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, handle, brace), 33));
  for (std::size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(plan.At(points[i]).DistanceTo(corners[i]), 0, Near) << i;
}
// Its lid is held at the tip, so that the hinge and the lower board make room.
TEST(KnownPlans, BothBoardsKeepTheirFormsWhereTheHingeMoves) {
  const auto lean = [](const QORMathPoint2D& place) { return place.Rotated({}, 29 * QORDegreeToRadian); };
  const std::vector<QORMathPoint2D> places = {{0, 0},         {82, 0},         {82, -25},    {0, -25},
                                              lean({190, 0}), lean({190, 20}), lean({0, 20})};
  const Plan plan;
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(place));
  for (const auto& ring : {std::vector{0, 1, 2, 3}, {0, 4, 5, 6}})
    for (std::size_t i = 0; i < ring.size(); ++i)
      edges.push_back(plan.Join(points[ring[i]], points[ring[(i + 1) % ring.size()]]));
  plan.Fix(points[5]);
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, edges[6], edges[3]), 95));
  for (const auto& ring : {std::vector{0, 1, 2, 3}, {0, 4, 5, 6}})
    for (const int i : ring)
      for (const int k : ring)
        EXPECT_NEAR(plan.At(points[i]).DistanceTo(plan.At(points[k])), places[i].DistanceTo(places[k]), Near) << i << k;
}
// The small one beside its stay can't turn as it is: it is measured from the far edge of the sign.
TEST(KnownPlans, ASignStaysAsItIsWhenAnEdgeOfTheNextOneTurns) {
  const std::vector<QORMathPoint2D> places = {{0, 0},     {197, 0},   {197, 63},  {0, 63},
                                              {197, -63}, {197, -31}, {227, -31}, {227, 0}};
  const Plan plan;
  const auto lean = [](const QORMathPoint2D& place) { return place.Rotated({}, 45 * QORDegreeToRadian); };
  std::vector<Element> points;
  for (const QORMathPoint2D& place : places) points.push_back(plan.Point(lean(place)));
  const auto join = [&](int start, int end) { return plan.Join(points[start], points[end]); };
  join(0, 1);
  join(1, 2);
  join(2, 3);
  const Element edge = join(3, 0), stay = join(1, 4);
  join(1, 5);
  join(5, 6);
  const Element farEdge = join(6, 7), top = join(7, 1);
  plan.Fix(points[0]);
  plan.Drive(CstDistance, farEdge, edge);
  ASSERT_TRUE(plan.Type(plan.Drive(CstAngle, stay, top), 72));
  for (const int i : {0, 1, 2, 3, 4, 5, 6}) EXPECT_NEAR(plan.At(points[i]).DistanceTo(lean(places[i])), 0, Near) << i;
}
// By its angle, or as a room is measured: from the end of one wall to that of the other. The cabinet stays as it is,
// and the worktop in the corner is cut squarely at both ends.
TEST(KnownPlans, AKitchenTurnsWithItsWall) {
  constexpr double WallLength = 3000, Gap = 10, Depth = 600, TopLengths[] = {2500, 1800};
  // From the corner, in the axes of the wall that turns.
  const auto at = [](double degrees, double along, double across) {
    return QORMathPoint2D(across, along).Rotated({}, (degrees - 90) * QORDegreeToRadian);
  };
  const auto getCabinet = [&](double degrees) {
    return std::vector{at(degrees, 700, Gap), at(degrees, 700, 570), at(degrees, 1150, 570), at(degrees, 1150, Gap)};
  };
  const auto getWorktop = [&](double degrees) {
    const auto meet = [&](double gap) {  // both edges that are this far from their walls
      const double radians = degrees * QORDegreeToRadian;
      return QORMathPoint2D(gap * (1 + std::cos(radians)) / std::sin(radians), gap);
    };
    return std::vector{
        meet(Gap),         QORMathPoint2D(TopLengths[0], Gap),      QORMathPoint2D(TopLengths[0], Gap + Depth),
        meet(Gap + Depth), at(degrees, TopLengths[1], Gap + Depth), at(degrees, TopLengths[1], Gap)};
  };
  for (const double drawn : {90.0, 91.5})
    for (const bool isDiagonal : {false, true}) {
      const Plan plan;
      const Element corner = plan.Point({0, 0}), end = plan.Point({WallLength, 0}),
                    otherEnd = plan.Point(at(drawn, WallLength, 0)), wall = plan.Join(corner, end),
                    turning = plan.Join(corner, otherEnd);
      plan.Fix(wall);
      std::vector<Element> points, edges;
      for (const auto& outline : {getCabinet(drawn), getWorktop(drawn)}) {
        const std::size_t first = points.size();
        for (const QORMathPoint2D& place : outline) points.push_back(plan.Point(place));
        for (std::size_t i = first; i < points.size(); ++i)
          edges.push_back(plan.Join(points[i], points[i + 1 < points.size() ? i + 1 : first]));
      }
      plan.Drive(CstDistance, turning, edges[3]);
      plan.Drive(CstDistance, corner, edges[0]);
      const Element* const top = &edges[4];
      plan.Drive(CstDistance, wall, top[0]);
      plan.Drive(CstDistance, top[0], top[2]);
      plan.Drive(CstDistance, corner, top[1]);
      plan.Drive(CstDistance, turning, top[5]);
      plan.Drive(CstDistance, top[5], top[3]);
      plan.Drive(CstDistance, corner, top[4]);
      plan.Drive(CstLength, turning);
      const QORICst_var size =
          isDiagonal ? plan.Drive(CstDistance, end, otherEnd) : plan.Drive(CstAngle, wall, turning);
      for (const double degrees : {89.0, 93.5, 90.0, 88.0}) {
        SCOPED_TRACE(testing::Message() << drawn << (isDiagonal ? ", by its diagonal, " : ", ") << degrees);
        ASSERT_TRUE(plan.Type(size, isDiagonal ? 2 * WallLength * std::sin(degrees / 2 * QORDegreeToRadian) : degrees));
        std::vector<QORMathPoint2D> places = getCabinet(degrees);
        for (const QORMathPoint2D& place : getWorktop(degrees)) places.push_back(place);
        for (std::size_t i = 0; i < places.size(); ++i)
          EXPECT_NEAR(plan.At(points[i]).DistanceTo(places[i]), 0, 1e-6) << i;
      }
    }
}
TEST(KnownPlans, ARoofThatAValueMadeLevelSlantsAgain) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 40}), plan.Point({0, 30})};
  Element sides[4];
  for (int i = 0; i < 4; ++i) sides[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
  const QORICst_var right = plan.Drive(CstLength, sides[1]);
  plan.Drive(CstLength, sides[3]);
  for (const double height : {30.0, 40.0, 20.0}) {
    EXPECT_TRUE(plan.Type(right, height));
    EXPECT_NEAR(plan.At(corners[2]).DistanceTo({100, height}), 0, Near);
    EXPECT_NEAR(plan.At(corners[3]).DistanceTo({0, 30}), 0, Near);
  }
}

// About a pivot that nobody has fixed. Its ends keep their places, and its sides get other radii.
TEST(KnownPlans, ABentSlotGrowsAboutTheMiddleOfItsWay) {
  const Plan plan;
  const auto getPlace = [](double radius, double degrees) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  double half = 4;
  const Element pivot = plan.Point({0, 0}), first = plan.Point(getPlace(50, 20)), second = plan.Point(getPlace(50, 80)),
                corners[] = {plan.Point(getPlace(46, 20)), plan.Point(getPlace(54, 20)), plan.Point(getPlace(54, 80)),
                             plan.Point(getPlace(46, 80))},
                inner = plan.Arc(corners[0], corners[3], pivot), outer = plan.Arc(corners[1], corners[2], pivot),
                end = plan.Arc(corners[0], corners[1], first), otherEnd = plan.Arc(corners[2], corners[3], second);
  const QORICst_var radius = plan.Drive(CstRadius, end);
  for (const double typed : {5.0, 1.5, 12.0}) {
    SCOPED_TRACE(typed);
    half = typed;
    ASSERT_TRUE(plan.Type(radius, typed));
    EXPECT_NEAR(plan.At(pivot).DistanceTo({0, 0}), 0, Near);
    EXPECT_NEAR(plan.At(first).DistanceTo(getPlace(50, 20)), 0, Near);
    EXPECT_NEAR(plan.At(second).DistanceTo(getPlace(50, 80)), 0, Near);
    EXPECT_NEAR(plan.Read(inner, 2), 50 - half, Near);
    EXPECT_NEAR(plan.Read(outer, 2), 50 + half, Near);
    EXPECT_NEAR(plan.Read(otherEnd, 2), half, Near);
  }
}

// Measured from a line elsewhere, the one end of a ring's segment leaves the other one where it is.
TEST(KnownPlans, AnEndOfARingSegmentTurnsAboutItsCentre) {
  const Plan plan;
  const QORMathPoint2D centre(0, 0);
  const auto getPlace = [](double radius, double degrees) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  const Element inner[] = {plan.Point(getPlace(50, 20)), plan.Point(getPlace(50, 60))},
                outer[] = {plan.Point(getPlace(80, 20)), plan.Point(getPlace(80, 60))};
  plan.Arc(inner[0], inner[1], centre);
  plan.Arc(outer[0], outer[1], centre);
  const Element side = plan.Join(inner[0], outer[0]);
  plan.Join(inner[1], outer[1]);
  const QORICst_var angle = plan.Drive(CstAngle, plan.Line(centre, {100, -20}), side);
  EXPECT_TRUE(plan.Type(angle, plan.Get(angle) + 8));
  EXPECT_NEAR(plan.At(inner[0]).DistanceTo(getPlace(50, 28)), 0, Near);
  EXPECT_NEAR(plan.At(inner[1]).DistanceTo(getPlace(50, 60)), 0, Near);
}

// Between its ends lie two arcs about one centre, whether or not they share a point there. Its corners may be round.
TEST(KnownPlans, TheEndsOfARingSegmentLeadToItsCentre) {
  for (const bool isShared : {false, true})
    for (const double corner : {0, 4}) {
      SCOPED_TRACE(testing::Message() << (isShared ? "shared, " : "apart, ") << corner);
      const Plan plan;
      const QORMathPoint2D centre(0, 0);
      double inner = 40, outer = 60, degrees = 60;
      constexpr double First = 20;
      const auto getEnd = [&](bool isOuter, bool isSecond) {
        const double middle = isOuter ? outer - corner : inner + corner;  // of the round corner
        const double angle = First + (isSecond ? degrees : 0);
        return QORMathPoint2D(std::sqrt(middle * middle - corner * corner), 0).Rotated({}, angle * QORDegreeToRadian);
      };
      const Element hub = plan.Point(centre);
      Element ends[2][2], rims[2][2];
      for (const bool isOuter : {false, true})
        for (const bool isSecond : {false, true}) {
          const QORMathPoint2D end = getEnd(isOuter, isSecond);
          const Element point = ends[isOuter][isSecond] = rims[isOuter][isSecond] = plan.Point(end);
          if (corner == 0) continue;
          const QORMathVector2D across = (isSecond ? -1 : 1) * Turned(Unit(end - centre));
          const QORMathPoint2D middle = end + corner * across;
          const Element rim = rims[isOuter][isSecond] =
              plan.Point(centre + (isOuter ? outer : inner) * Unit(middle - centre));
          const bool startsAtRim = isOuter == isSecond;
          plan.Arc(startsAtRim ? rim : point, startsAtRim ? point : rim, middle);
        }
      Element arcs[2], sides[2];
      for (const bool isOuter : {false, true})
        arcs[isOuter] = isShared ? plan.Arc(rims[isOuter][0], rims[isOuter][1], hub)
                                 : plan.Arc(rims[isOuter][0], rims[isOuter][1], centre);
      for (const bool isSecond : {false, true}) sides[isSecond] = plan.Join(ends[0][isSecond], ends[1][isSecond]);
      const auto type = [&](const QORICst_var& size, double& value, double typed) {
        SCOPED_TRACE(testing::Message() << value << " becomes " << typed);
        value = typed;
        EXPECT_TRUE(plan.Type(size, typed));
        for (const bool isOuter : {false, true})
          for (const bool isSecond : {false, true})
            EXPECT_NEAR(plan.At(ends[isOuter][isSecond]).DistanceTo(getEnd(isOuter, isSecond)), 0, Near);
      };
      const QORICst_var angle = plan.Drive(CstAngle, sides[0], sides[1]);
      for (const double typed : {50, 80, 120}) type(angle, degrees, typed);
      if (corner == 0) {
        double width = outer - inner;
        const QORICst_var length = plan.Drive(CstLength, sides[0]);
        for (const double typed : {35, 20}) {
          outer = inner + typed;
          type(length, width, typed);
        }
        length->SetMode(QORCstVal_Mode_Measured);
      }
      const QORICst_var radii[] = {plan.Drive(CstRadius, arcs[0]), plan.Drive(CstRadius, arcs[1])};
      type(radii[1], outer, 75);
      type(radii[0], inner, 25);
      EXPECT_FALSE(plan.Type(radii[0], 80)) << "the segment would lie inside out";
    }
}

// Between aisles that are as wide everywhere, so that its sides pass by the centre of its rows.
TEST(KnownPlans, ACurvedBlockOfSeatsTurnsOneSideAboutItsCentre) {
  constexpr double HalfAisle = 600;
  const QORMathPoint2D centre(0, 0);
  for (const std::vector<double>& radii : {std::vector<double>{12000, 18000}, {12000, 12900, 13800}})
    for (const bool isShared : {false, true})
      for (const double first : {70, 20}) {  // at first its rows lie level, or askew
        SCOPED_TRACE(testing::Message() << radii.size() << (isShared ? " shared, " : " apart, ") << first);
        const Plan plan;
        double degrees = 40;
        const auto getEnd = [&](double radius, bool isSecond) {
          const double along = std::sqrt(radius * radius - HalfAisle * HalfAisle);
          return QORMathPoint2D(along, isSecond ? -HalfAisle : HalfAisle)
              .Rotated({}, (first + (isSecond ? degrees : 0)) * QORDegreeToRadian);
        };
        const Element hub = plan.Point(centre);
        std::vector<std::array<Element, 2>> ends, sides;
        for (const double radius : radii) {
          const Element start = plan.Point(getEnd(radius, false)), end = plan.Point(getEnd(radius, true));
          isShared ? plan.Arc(start, end, hub) : plan.Arc(start, end, centre);
          if (!ends.empty()) sides.push_back({plan.Join(ends.back()[0], start), plan.Join(ends.back()[1], end)});
          ends.push_back({start, end});
        }
        const QORICst_var angle = plan.Drive(CstAngle, sides[0][0], sides[0][1]);
        for (const double typed : {45, 30, 75, 40}) {
          SCOPED_TRACE(typed);
          degrees = typed;
          EXPECT_TRUE(plan.Type(angle, typed));
          for (std::size_t i = 0; i < radii.size(); ++i)
            for (const bool isSecond : {false, true})
              EXPECT_NEAR(plan.At(ends[i][isSecond]).DistanceTo(getEnd(radii[i], isSecond)), 0, Near);
        }
      }
}

// Nobody has given its outer radius.
TEST(KnownPlans, TheGapOfAClipStaysWhereItIs) {
  for (const bool isShared : {false, true})
    for (const double askew : {0, 35}) {
      SCOPED_TRACE(testing::Message() << (isShared ? "shared, " : "apart, ") << askew);
      const Plan plan;
      constexpr double HalfGap = 3;
      double radius = 16, width = 4;  // at its ends
      const auto getEnd = [&](bool isOuter, bool isSecond) {
        const double below = std::sqrt(radius * radius - HalfGap * HalfGap) + (isOuter ? width : 0);
        return QORMathPoint2D(isSecond ? -HalfGap : HalfGap, -below).Rotated({}, askew * QORDegreeToRadian);
      };
      const Element hub = plan.Point({0, 0});
      Element ends[2][2], arcs[2];
      for (const bool isOuter : {false, true}) {
        for (const bool isSecond : {false, true}) ends[isOuter][isSecond] = plan.Point(getEnd(isOuter, isSecond));
        const auto& [first, second] = ends[isOuter];
        arcs[isOuter] = isShared ? plan.Arc(first, second, hub) : plan.Arc(first, second, plan.At(hub));
      }
      const Element side = plan.Join(ends[0][0], ends[1][0]);
      plan.Join(ends[0][1], ends[1][1]);
      const QORICst_var size = plan.Drive(CstRadius, arcs[0]), length = plan.Drive(CstLength, side);
      const auto type = [&](const QORICst_var& typed, double& value, double wanted) {
        SCOPED_TRACE(testing::Message() << value << " becomes " << wanted);
        value = wanted;
        EXPECT_TRUE(plan.Type(typed, wanted));
        const QORMathVector2D moved = plan.At(arcs[0]) - plan.At(hub);
        EXPECT_NEAR(plan.At(arcs[1]).DistanceTo(plan.At(arcs[0])), 0, Near);
        for (const bool isOuter : {false, true})
          for (const bool isSecond : {false, true})
            EXPECT_NEAR(plan.At(ends[isOuter][isSecond]).DistanceTo(getEnd(isOuter, isSecond) + moved), 0, Near);
      };
      for (const double typed : {15, 19, 12}) type(size, radius, typed);
      for (const double typed : {3, 6}) type(length, width, typed);
    }
}

// A half circle, and more or less than that, between two edges in one line.
TEST(KnownPlans, ARoundNotchGoesAlongWithItsEdge) {
  constexpr double Radius = 10;
  for (const double above : {0, 3, -3}) {
    SCOPED_TRACE(above);
    const Plan plan;
    QORMathPoint2D centre(50, 60 + above);
    double height = 60;
    const auto getEnd = [&](int side) {
      return QORMathPoint2D(centre.x + side * std::sqrt(Radius * Radius - std::pow(centre.y - height, 2)), height);
    };
    const Element corners[] = {plan.Point({0, 60}), plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 60})},
                  left = plan.Point(getEnd(-1)), right = plan.Point(getEnd(1)), notch = plan.Arc(left, right, centre),
                  edge = plan.Join(right, corners[3]), lower = plan.Join(corners[1], corners[2]),
                  side = plan.Join(corners[0], corners[1]);
    plan.Join(left, corners[0]);
    plan.Join(corners[2], corners[3]);
    const auto type = [&](const QORICst_var& size, double typed) {
      SCOPED_TRACE(typed);
      EXPECT_TRUE(plan.Type(size, typed));
      EXPECT_NEAR(plan.At(notch).DistanceTo(centre), 0, Near);
      EXPECT_NEAR(plan.At(left).DistanceTo(getEnd(-1)), 0, Near);
      EXPECT_NEAR(plan.At(right).DistanceTo(getEnd(1)), 0, Near);
      EXPECT_NEAR(plan.At(corners[0]).DistanceTo({0, height}), 0, Near);
      EXPECT_NEAR(plan.At(corners[3]).DistanceTo({100, height}), 0, Near);
    };
    const QORICst_var upwards = plan.Drive(CstDistance, lower, edge), across = plan.Drive(CstDistance, side, notch);
    centre.y = 70 + above;
    height = 70;
    type(upwards, 70);
    centre.x = 35;
    type(across, 35);
    centre.y = 70 + (above < 0 ? -5 : 5);
    type(plan.Drive(CstDistance, edge, notch), 5);
  }
}

// Also in a plate that lies aslant, where nothing else holds its right angles.
TEST(KnownPlans, ARoundNotchNeverBendsItsEdge) {
  constexpr double Radius = 6, Above = 4, Half = 4.47213595499958;
  for (const double degrees : {0, 20}) {
    SCOPED_TRACE(degrees);
    const Plan plan;
    const auto turn = [&](const QORMathPoint2D& place) { return place.Rotated({}, degrees * QORDegreeToRadian); };
    const QORMathPoint2D drawn[] = {{0, 0}, {100, 0}, {100, 60}, {50 + Half, 60}, {50 - Half, 60}, {0, 60}};
    std::vector<Element> corners, lines;
    for (const QORMathPoint2D& place : drawn) corners.push_back(plan.Point(turn(place)));
    for (const int i : {0, 1, 2, 4, 5}) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 6]));
    const Element notch = plan.Arc(corners[4], corners[3], turn({50, 60 + Above}));
    const QORICst_var radius = plan.Drive(CstRadius, notch), height = plan.Drive(CstDistance, lines[0], notch),
                      place = plan.Drive(CstDistance, lines[4], notch);
    for (const int fixed : {0, 2}) plan.Fix(corners[fixed]);
    const auto expect = [&](double half) {
      for (int i = 0; i < 6; ++i) {
        const double side = i == 3 ? 1 : i == 4 ? -1 : 0;
        const QORMathPoint2D wanted(side == 0 ? drawn[i].x : 50 + side * half, drawn[i].y);
        EXPECT_NEAR(plan.At(corners[i]).DistanceTo(turn(wanted)), 0, Near) << i;
      }
    };
    EXPECT_FALSE(plan.Type(radius, 3)) << "it wouldn't reach the edge";
    expect(Half);
    EXPECT_TRUE(plan.Type(height, 62));
    expect(std::sqrt(Radius * Radius - 4));
    const QORICst_var edge = plan.Drive(CstLength, lines[2]);
    EXPECT_FALSE(plan.Type(place, 70)) << "it would cross the edge";
    expect(std::sqrt(Radius * Radius - 4));
  }
}

// Two outlines about the same wheels. The second one follows the gap between their lines, by its radii.
TEST(KnownPlans, TheInnerOutlineOfACoverFollowsItsGap) {
  for (const bool hasRadius : {false, true}) {
    SCOPED_TRACE(hasRadius ? "an outer radius is typed" : "no radius is typed");
    const Plan plan;
    constexpr double Apart = 150, Sine = 25 / Apart;
    const Element driver = plan.Point({0, 0}), driven = plan.Point({Apart, 0});
    const QORMathVector2D below(Sine, -std::sqrt(1 - Sine * Sine)), above(Sine, -below.y);
    Element lower[2], large[2], small[2];
    for (const int i : {0, 1}) {
      const double gap = 8 * i;
      const Element start = plan.Point(plan.At(driver) + (60 - gap) * below),
                    end = plan.Point(plan.At(driven) + (35 - gap) * below),
                    upperEnd = plan.Point(plan.At(driven) + (35 - gap) * above),
                    upperStart = plan.Point(plan.At(driver) + (60 - gap) * above);
      lower[i] = plan.Join(start, end);
      small[i] = plan.Arc(end, upperEnd, driven);
      plan.Join(upperEnd, upperStart);
      large[i] = plan.Arc(upperStart, start, driver);
    }
    if (hasRadius) plan.Drive(CstRadius, large[0]);
    ASSERT_TRUE(plan.Type(plan.Drive(CstDistance, lower[0], lower[1]), 12));
    for (const int i : {0, 1}) {
      EXPECT_NEAR(plan.Read(large[i], 2), 60 - 12 * i, Near);
      EXPECT_NEAR(plan.Read(small[i], 2), 35 - 12 * i, Near);
    }
    EXPECT_NEAR(plan.At(driven).DistanceTo({Apart, 0}), 0, Near);
  }
}

// Two round ends between two flat arcs. Both bolts are measured from a bore that is fixed between them.
TEST(KnownPlans, TheBoltsOfAGasketStayOnItsCentreLine) {
  constexpr double Side = 90, End = 14;
  const struct {
    double drawn, typed;
    bool isPossible;  // the bolts are at most 2 * (Side - End) apart
  } rows[] = {{50, 60, true}, {74, 60, true}, {50, 120, false}};
  for (const auto& [drawn, typed, isPossible] : rows) {
    SCOPED_TRACE(testing::Message() << drawn << " becomes " << typed);
    const Plan plan;
    const double height = std::sqrt((Side - End) * (Side - End) - drawn * drawn);
    const Element bore = plan.Point({0, 0}), left = plan.Point({-drawn, 0}), right = plan.Point({drawn, 0}),
                  above = plan.Point({0, height}), below = plan.Point({0, -height});
    const auto touch = [&](const Element& side, const Element& end) {
      return plan.Point(plan.At(side) + Side * Unit(plan.At(end) - plan.At(side)));
    };
    const Element corners[] = {touch(above, left), touch(above, right), touch(below, right), touch(below, left)},
                  centres[] = {above, right, below, left};
    for (int i = 0; i < 4; ++i) plan.Arc(corners[i], corners[(i + 1) % 4], centres[i]);
    plan.Fix(bore);
    const QORICst_var distance = plan.Drive(CstDistance, bore, left);
    plan.Drive(CstDistance, bore, right);
    EXPECT_EQ(plan.Type(distance, typed), isPossible);
    EXPECT_NEAR(plan.At(left).DistanceTo({isPossible ? -typed : -drawn, 0}), 0, Near);
    EXPECT_NEAR(plan.At(right).DistanceTo({drawn, 0}), 0, Near);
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
    ASSERT_TRUE(plan.Type(plan.Drive(CstLength, lower), 80));
    EXPECT_NEAR(plan.At(upperLeft).x, 0, Near);
    EXPECT_NEAR(plan.At(upperRight).x, 90, Near);
  }
}

// Its size is given: only this corner can move, or all the others, which would leave a hole behind.
TEST(KnownPlans, APlateStaysWhenTheEdgeBesideItsSlopeGetsAnotherLength) {
  const std::vector<QORMathPoint2D> deck = {{0, 0}, {60, 0}, {60, 25}, {50, 35}, {0, 35}},
                                    shed = {{0, 0}, {30, 0}, {30, 22}, {0, 30}};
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
      const double heel = wall.At(wall.corners[2]).y - wall.At(wall.corners[1]).y;
      const double toe = wall.At(wall.corners[7]).y - wall.At(wall.corners[0]).y;
      EXPECT_NEAR(heel, 25, Near);
      EXPECT_NEAR(toe, 25, Near);
    }
}

// One flank is straight, the other one hollow. Only a line between the centres tells where the nose is.
TEST(KnownPlans, ACamKeepsItsLift) {
  const Plan plan;
  constexpr double Base = 40, Nose = 12, Hollow = 90, Lift = 60, Sine = (Base - Nose) / Lift;
  const QORMathPoint2D pivot(0, 0), tip(Lift, 0), middle = Meet(pivot, Base + Hollow, tip, Nose + Hollow);
  const QORMathVector2D across(Sine, -std::sqrt(1 - Sine * Sine));
  const Element hub = plan.Point(pivot), nose = plan.Point(tip), start = plan.Point(pivot + Base * across),
                end = plan.Point(tip + Nose * across), upperEnd = plan.Point(tip + Nose * Unit(middle - tip)),
                upperStart = plan.Point(pivot + Base * Unit(middle - pivot)), hollow = plan.Point(middle);
  plan.Fix(hub);
  plan.Join(hub, nose);
  plan.Join(start, end);
  plan.Arc(upperStart, upperEnd, hollow);
  const QORICst_var radii[] = {plan.Drive(CstRadius, plan.Arc(upperStart, start, hub)),
                               plan.Drive(CstRadius, plan.Arc(end, upperEnd, nose))};
  double values[] = {Base, Nose};
  for (const auto& [which, typed] : std::vector<std::pair<int, double>>{{0, 38}, {1, 14}, {0, 45}, {1, 9}}) {
    SCOPED_TRACE(typed);
    ASSERT_TRUE(plan.Type(radii[which], typed));
    values[which] = typed;
    EXPECT_NEAR(plan.At(hub).DistanceTo(pivot), 0, Near);
    EXPECT_NEAR(plan.At(nose).DistanceTo(tip), 0, Near);
    EXPECT_NEAR(plan.At(hollow).DistanceTo(Meet(pivot, values[0] + Hollow, tip, values[1] + Hollow)), 0, Near);
  }
  QORLog::Clear();
  EXPECT_FALSE(plan.Type(radii[0], 120));
  ASSERT_EQ(QORLog::Lines("error").size(), 1u);
  EXPECT_NE(QORLog::Lines("error")[0].find("the outline has no room for it"), std::string::npos)
      << "only its centre is fixed";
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
  plan.Drive(CstLength, foot)->SetValue(120);
  EXPECT_NEAR(PlanScene::At(wall).x, 0, 1e-6);
  EXPECT_NEAR(PlanScene::At(right).x, 130, 1e-6);
  EXPECT_NEAR(PlanScene::At(hole).x, 110, 1e-6);
}

// As it does with a round corner.
TEST(KnownPlans, APlateStaysWiderThanItsChamfer) {
  for (const bool isFixed : {false, true}) {
    const Plan plan;
    const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 70}), plan.Point({10, 70}),
                               plan.Point({0, 60})};
    Element edges[5];
    for (int i = 0; i < 5; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 5]);
    if (isFixed) plan.Fix(corners[0]);
    const QORICst_var width = plan.Drive(CstLength, edges[0]);
    for (const double typed : {10.0, 9.0, 2.0, 30.0}) {
      SCOPED_TRACE(testing::Message() << isFixed << ", " << typed);
      EXPECT_EQ(plan.Type(width, typed), typed > 10);
      const double right = typed > 10 ? typed : 100;
      const QORMathPoint2D places[] = {{0, 0}, {right, 0}, {right, 70}, {10, 70}, {0, 60}};
      for (int i = 0; i < 5; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
    }
  }
}
// Behind the slope the toe has its length, behind the chamfer nothing rests.
TEST(KnownPlans, ABracketsHeightShortensItsSlopeAndTakesTheChamferAlong) {
  const double cot = std::sqrt(3);
  for (const bool isFixed : {false, true}) {
    const Plan plan;
    const auto getCorners = [cot](double height) {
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

// A carton with a fold between its panel and the flap.
struct GlueFlap : Plan {
  void ExpectPlaces(double width, double slope) const {
    const double x = At(corners[1]).x;
    const QORMathPoint2D places[] = {{x - width, slope * width},      {x, 0}, {x + 80, 0}, {x + 80, 120}, {x, 120},
                                     {x - width, 120 - Slope * width}};
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
  }

  static constexpr double Slope = 4.0 / 15;
  const Element corners[6] = {Point({0, 4}),    Point({15, 0}),   Point({95, 0}),
                              Point({95, 120}), Point({15, 120}), Point({0, 116})};
  const Element lower = Join(corners[0], corners[1]), upper = Join(corners[4], corners[5]),
                edge = Join(corners[5], corners[0]), fold = Join(corners[1], corners[4]),
                panel[3] = {Join(corners[1], corners[2]), Join(corners[2], corners[3]), Join(corners[3], corners[4])};
};

// Its flanks get longer, wherever its width is measured from, and its edge gets shorter than the fold.
TEST(KnownPlans, AGlueFlapGetsWiderBetweenItsFlanks) {
  for (const bool isFromTheFold : {false, true}) {
    SCOPED_TRACE(isFromTheFold ? "from the fold" : "from its edge");
    const GlueFlap flap;
    const QORICst_var width =
        isFromTheFold ? flap.Drive(CstDistance, flap.fold, flap.edge) : flap.Drive(CstDistance, flap.edge, flap.fold);
    for (const double typed : {18.0, 12.0, 25.0, 15.0}) {
      SCOPED_TRACE(typed);
      ASSERT_TRUE(flap.Type(width, typed));
      flap.ExpectPlaces(typed, GlueFlap::Slope);
    }
  }
}

// The panel keeps its height, also when the angle is measured from the edge of the flap.
TEST(KnownPlans, AFlankTurnsAboutTheFold) {
  for (const bool isFromTheFold : {false, true})
    for (const bool isFlankFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << isFromTheFold << isFlankFirst);
      const GlueFlap flap;
      const Element& other = isFromTheFold ? flap.fold : flap.edge;
      const QORICst_var angle =
          isFlankFirst ? flap.Drive(CstAngle, flap.lower, other) : flap.Drive(CstAngle, other, flap.lower);
      for (const double more : {5, -3, 8}) {
        const double typed = flap.Get(angle) + more, before = flap.At(flap.corners[0]).y / 15;
        ASSERT_TRUE(flap.Type(angle, typed));
        const double slope = std::abs(std::tan((90 - typed) * QORDegreeToRadian));
        EXPECT_NE(slope, before);
        flap.ExpectPlaces(15, slope);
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
          const double half = std::abs(back.GetAngleTo(on)) / 2;
          starts[i] = plan.Point(drawn[i] + Round / std::tan(half) * back);
          ends[i] = plan.Point(drawn[i] + Round / std::tan(half) * on);
          arcs[i] = plan.Arc(starts[i], ends[i], plan.Point(drawn[i] + Round / std::sin(half) * Unit(back + on)));
        }
        for (int i = 0; i < Count - isOpen; ++i) plan.Join(ends[i], starts[(i + 1) % Count]);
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

// The plate would have to grow, or an edge to turn back.
TEST(KnownPlans, ACornerTakesNoMoreThanItsEdgesHave) {
  const Plan plan;
  const Element start = plan.Point({0, 10}), end = plan.Point({10, 0}), right = plan.Point({100, 0}),
                far = plan.Point({100, 60}), top = plan.Point({0, 60}), left = plan.Join(top, start),
                centre = plan.Point({10, 10}), arc = plan.Arc(start, end, centre);
  plan.Join(end, right);
  plan.Join(right, far);
  plan.Join(far, top);
  const QORICst_var radius = plan.Drive(CstRadius, arc);
  const auto expect = [&](double typed, double drawn, const std::string& cause) {
    SCOPED_TRACE(typed);
    QORLog::Clear();
    EXPECT_EQ(plan.Type(radius, typed), typed == drawn);
    const std::vector<std::string> lines = QORLog::Lines("error");
    EXPECT_EQ(lines.size(), cause.empty() ? 0u : 1u);
    for (const std::string& line : lines) EXPECT_NE(line.find(cause), line.npos) << line;
    EXPECT_NEAR(plan.At(start).DistanceTo({0, drawn}), 0, Near);
    EXPECT_NEAR(plan.At(end).DistanceTo({drawn, 0}), 0, Near);
    EXPECT_NEAR(plan.At(top).DistanceTo({0, 60}), 0, Near);
  };
  expect(65, 10, "the outline has no room for it");
  expect(55, 55, "");
  expect(-5, 55, "it is negative");
  expect(0, 55, "nothing would be left of its element");
  for (const Element& fixed : {centre, left}) {
    plan.Fix(fixed);
    expect(20, 55, "its elements are fixed");
    QORSketchServices::SetFixed(fixed, 0);
  }
}
// Half of a bolt, which is measured from its centre line and not joined to that. It doesn't lean over for a head that
// it has no room for.
TEST(KnownPlans, AHeadStaysWiderThanItsShank) {
  const Plan plan;
  const std::vector<QORMathPoint2D> corners = {{0, 0}, {0, 11}, {8, 11}, {8, 7.1}, {8.6, 6.5}, {30, 6.5}, {30, 0}};
  std::vector<Element> points, edges;
  for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
  constexpr std::size_t fillet = 3;
  for (std::size_t i = 0; i + 1 < points.size(); ++i)
    edges.push_back(i == fillet ? plan.Arc(points[i], points[i + 1], QORMathPoint2D(8.6, 7.1))
                                : plan.Join(points[i], points[i + 1]));
  const Element centreLine = plan.Line({-5, 0}, {35, 0});
  plan.Drive(CstRadius, edges[fillet]);
  plan.Drive(CstDistance, centreLine, edges[4]);
  plan.Drive(CstDistance, edges[0], edges[2]);
  plan.Drive(CstDistance, edges[2], edges[5]);
  const QORICst_var head = plan.Drive(CstDistance, centreLine, edges[1]);
  EXPECT_FALSE(plan.Type(head, 7));
  for (std::size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(plan.At(points[i]).DistanceTo(corners[i]), 0, Near) << i;
  EXPECT_TRUE(plan.Type(head, 9));
  EXPECT_NEAR(plan.At(points[1]).DistanceTo({0, 9}), 0, Near);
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
  plan.Arc(arriving, leaving, {100 - Cut, Cut * std::tan(std::abs(back.GetAngleTo(on)) / 2)});
  plan.Drive(CstLength, plan.Join(leaving, fixed));
  plan.Join(fixed, far);
  plan.Join(far, start);
  plan.Fix(fixed);
  const QORICst_var distance = plan.Drive(CstDistance, arriving, fixed);
  ASSERT_TRUE(plan.Type(distance, plan.Get(distance) - 3));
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
    ASSERT_TRUE(plan.Type(plan.Drive(CstDistance, lines[2], lines[0]), 10 + left));
    for (int i = 0; i < 9; ++i)
      EXPECT_NEAR(plan.At(corners[i]).DistanceTo({drawn[i].x, i < 2 ? 50 - left : drawn[i].y}), 0, Near) << i;
  }
}

// As measured on site. It was drawn square.
TEST(KnownPlans, ARailFollowsTheCornerOfItsWalls) {
  for (const bool isFixed : {false, true})
    for (const double typed : {88.4, 93.0}) {
      const Plan plan;
      const auto draw = [&](double gap) {
        const Element corner = plan.Point({-gap, gap});
        return std::pair(plan.Join(plan.Point({-3000, gap}), corner), plan.Join(corner, plan.Point({-gap, 3000})));
      };
      const auto walls = draw(0), rails = draw(110);
      if (isFixed) plan.Fix(walls.first);
      const QORICst_var gaps[] = {plan.Drive(CstDistance, walls.first, rails.first),
                                  plan.Drive(CstDistance, walls.second, rails.second)};
      const QORICst_var corner = plan.Drive(CstAngle, walls.first, walls.second);
      ASSERT_TRUE(plan.Type(corner, typed)) << typed;
      for (const QORICst_var& gap : gaps) {
        EXPECT_NEAR(plan.Get(gap), 110, Near);
        EXPECT_TRUE(QORIDimCst_var(gap)->IsTrue());
      }
    }
}

// It was drawn level. Its end would have to slide along the wall for 1800 mm.
TEST(KnownPlans, ARailTurnsBesideAWallThatLeansByLittle) {
  constexpr double length = 3000;
  for (const bool isMeasuredFromRail : {false, true}) {
    SCOPED_TRACE(isMeasuredFromRail);
    const Plan plan;
    const Element ends[] = {plan.Point({0, 0}), plan.Point({length, 0})},
                  corners[] = {plan.Point({0, 120}), plan.Point({length, 115.5})}, rail = plan.Join(ends[0], ends[1]),
                  wall = plan.Join(corners[0], corners[1]);
    for (const Element& fixed : {corners[0], corners[1], wall}) plan.Fix(fixed);
    QORICst_var gaps[2];
    for (int i : {0, 1})
      gaps[i] = isMeasuredFromRail ? plan.Drive(CstDistance, rail, corners[i]) : plan.Drive(CstDistance, wall, ends[i]);
    const double left = plan.Get(gaps[0]);
    ASSERT_TRUE(plan.Type(gaps[1], 112.8));
    EXPECT_NEAR(plan.Get(gaps[0]), left, Near);
    EXPECT_TRUE(QORIDimCst_var(gaps[0])->IsTrue());
    EXPECT_NEAR(plan.At(ends[0]).DistanceTo(plan.At(ends[1])), length, Near);
  }
}

TEST(KnownPlans, ALineGetsWiderAndStaysAsHighAsItIs) {
  const PlanScene plan;
  const Element start = plan.Point({0, 0}), end = plan.Point({30, 40});
  plan.Join(start, end);
  QORBaseUnknown_var origin, across, upwards;
  plan.view->GetSketch()->GetAxisSystem(origin, across, upwards);
  plan.Drive(CstDistance, start, end, across)->SetValue(33);
  EXPECT_LT(PlanScene::At(end).DistanceTo({33, 40}), Near);
}

// Drawn level and upright, with all its sizes: what lies behind a bend turns as a whole.
TEST(KnownPlans, ARailIsBentByAnotherAngleAnywhere) {
  const QORMathPoint2D corners[] = {{0, 0}, {1000, 0}, {1000, 1500}, {1800, 1500}, {1800, 2800}};
  constexpr int Bends = 3, sides[Bends] = {1, -1, 1};
  for (int bend = 0; bend < Bends; ++bend)
    for (const double typed : {104, 80}) {
      SCOPED_TRACE(testing::Message() << "bend " << bend << " by " << typed);
      const Plan plan;
      std::vector<Element> points, legs;
      for (const QORMathPoint2D& corner : corners) points.push_back(plan.Point(corner));
      for (int i = 0; i <= Bends; ++i) legs.push_back(plan.Join(points[i], points[i + 1]));
      for (const Element& leg : legs) plan.Drive(CstLength, leg);
      std::vector<QORICst_var> angles;
      for (int i = 0; i < Bends; ++i) angles.push_back(plan.Drive(CstAngle, legs[i], legs[i + 1]));
      ASSERT_TRUE(plan.Type(angles[bend], typed));
      const auto getLeg = [&](int i) { return plan.At(points[i + 1]) - plan.At(points[i]); };
      for (int i = 0; i <= Bends; ++i) EXPECT_NEAR(getLeg(i).Norm(), corners[i].DistanceTo(corners[i + 1]), Near);
      for (int i = 0; i < Bends; ++i)
        EXPECT_NEAR(getLeg(i).GetAngleTo(getLeg(i + 1)) * QORRadianToDegree, sides[i] * (i == bend ? typed : 90), Near);
    }
}

// The straights have their lengths, and have to move for a wider bend. None is level.
TEST(KnownPlans, ACableKeepsItsDirectionsWhenItsBendsGetAnotherRadius) {
  constexpr double lengths[] = {120, 90, 150}, turns[] = {65, 40};
  const Plan plan;
  QORMathPoint2D end(0, 0);
  QORMathVector2D way(std::cos(0.3), std::sin(0.3));
  Element point = plan.Point(end);
  std::vector<Element> straights;
  std::vector<QORMathVector2D> ways;
  std::vector<QORICst_var> radii;
  for (int i = 0; i < 3; ++i) {
    if (i > 0) {
      const QORMathPoint2D centre = end + 20 * QORMathVector2D(-way.y, way.x);
      const QORMathTransformation2D turn = QORMathTransformation2D::Rotation(centre, turns[i - 1] * QORDegreeToRadian);
      end = turn * end;
      way = turn * way;
      const Element next = plan.Point(end);
      radii.push_back(plan.Drive(CstRadius, plan.Arc(point, next, centre)));
      point = next;
    }
    end = end + lengths[i] * way;
    const Element next = plan.Point(end);
    straights.push_back(plan.Join(point, next));
    ways.push_back(way);
    point = next;
  }
  for (const Element& straight : straights) plan.Drive(CstLength, straight);
  for (const auto& [bend, radius] : {std::pair(0, 32), {1, 11}, {0, 14}, {1, 45}}) {
    SCOPED_TRACE(testing::Message() << "bend " << bend << " with a radius of " << radius);
    ASSERT_TRUE(plan.Type(radii[bend], radius));
    for (int i = 0; i < 3; ++i) {
      const QORMathVector2D span(plan.Read(straights[i], 2) - plan.Read(straights[i], 0),
                                 plan.Read(straights[i], 3) - plan.Read(straights[i], 1));
      EXPECT_NEAR(span.Norm(), lengths[i], Near);
      EXPECT_NEAR(ways[i].GetAngleTo(span) * QORRadianToDegree, 0, 1e-6) << "straight " << i;
    }
  }
}

// Copper that steps over another bar, seen from the side: both arcs of each bend share their centre.
TEST(KnownPlans, ABusbarKeepsItsSlopeWhenABendGetsAnotherRadius) {
  constexpr double thickness = 10, radius = 15, lengths[] = {150, 60, 200}, slope = QORPI / 4, slopes[] = {0, slope, 0};
  for (const int bend : {0, 1})
    for (const double typed : {8, 25}) {
      SCOPED_TRACE(testing::Message() << "bend " << bend << " with a radius of " << typed);
      const Plan plan;
      Element lower = plan.Point({0, 0}), upper = plan.Point({0, thickness});
      plan.Join(upper, lower);
      std::vector<Element> straights;
      std::vector<QORICst_var> radii;
      for (int i = 0; i < 3; ++i) {
        const QORMathVector2D way(std::cos(slopes[i]), std::sin(slopes[i])), across(-way.y, way.x);
        const auto lead = [&](Element& side) {
          const Element end = plan.Point(plan.At(side) + lengths[i] * way);
          straights.push_back(plan.Join(side, end));
          side = end;
        };
        lead(lower);
        plan.Drive(CstLength, straights.back());
        lead(upper);
        if (i == 2) break;
        const bool isUpwards = i == 0;
        const QORMathPoint2D centre = isUpwards ? plan.At(upper) + radius * across : plan.At(lower) - radius * across;
        const Element shared = plan.Point(centre);
        const auto turn = [&](Element& side) {
          const Element end =
              plan.Point(QORMathTransformation2D::Rotation(centre, isUpwards ? slope : -slope) * plan.At(side));
          const Element arc = isUpwards ? plan.Arc(side, end, shared) : plan.Arc(end, side, shared);
          side = end;
          return arc;
        };
        turn(isUpwards ? lower : upper);
        radii.push_back(plan.Drive(CstRadius, turn(isUpwards ? upper : lower)));
      }
      plan.Join(lower, upper);
      ASSERT_TRUE(plan.Type(radii[bend], typed));
      for (std::size_t i = 0; i < straights.size(); ++i) {
        const QORMathVector2D span = plan.GetSpan(straights[i]);
        EXPECT_NEAR(std::atan2(span.y, span.x), slopes[i / 2], 1e-9) << "straight " << i;
        if (i % 2 == 0) {
          EXPECT_NEAR(span.Norm(), lengths[i / 2], Near);
        }
      }
    }
}

// The arc before the penalty area of a pitch is part of a circle about the spot.
TEST(KnownPlans, ThePenaltySpotStaysBeforeTheGoalWhenItsAreaGetsDeeper) {
  constexpr double Width = 40320, Depth = 16500, Spot = 11000, Radius = 9150;
  const auto getReach = [](double depth) { return std::sqrt(Radius * Radius - (depth - Spot) * (depth - Spot)); };
  const Plan plan;
  const Element spot = plan.Point({0, Spot}), left = plan.Point({-Width / 2, 0}), right = plan.Point({Width / 2, 0}),
                goalLine = plan.Join(left, right), start = plan.Point({-getReach(Depth), Depth}),
                end = plan.Point({getReach(Depth), Depth}), front = plan.Join(start, end),
                corner = plan.Point({-Width / 2, Depth}), otherCorner = plan.Point({Width / 2, Depth});
  for (const auto& [from, to] : {std::pair(left, corner), {corner, start}, {end, otherCorner}, {otherCorner, right}})
    plan.Join(from, to);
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
      for (const Element& foot : feet) EXPECT_NEAR(plan.At(shelf).y - plan.At(foot).y, typed, 1e-6);
    }
  }
}

// The branch took the point along in which both begin.
TEST(KnownPlans, ACableTakesALengthAfterItsBranchWasMoved) {
  for (const QORMathVector2D& way : {QORMathVector2D(5, 0), QORMathVector2D(3, 4)}) {
    const Plan plan;
    const Element fork = plan.Point({0, 0}), plug = plan.Point({200, 0}), trunk = plan.Join(fork, plug),
                  branch = plan.Join(fork, plan.Point({-50, 60}));
    const QORICst_var length = plan.Drive(CstLength, trunk);
    QORSketchServices::Transform(branch, QORMathTransformation2D({}, way));
    EXPECT_TRUE(plan.Type(length, 240));
    EXPECT_TRUE(QORIDimCst_var(length)->IsTrue());
    const QORMathPoint2D start = plan.At(trunk), end(plan.Read(trunk, 2), plan.Read(trunk, 3));
    EXPECT_NEAR(start.DistanceTo(end), 240, Near);
    EXPECT_NEAR(start.DistanceTo(plan.At(fork)), 0, Near);
    EXPECT_NEAR(end.DistanceTo(plan.At(plug)), 0, Near);
  }
}

TEST(KnownPlans, ATriangleIsNeverFlat) {
  const Plan plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({50, 0}), plan.Point({30, 40})},
                base = plan.Join(corners[0], corners[1]), side = plan.Join(corners[0], corners[2]);
  plan.Join(corners[1], corners[2]);
  EXPECT_FALSE(plan.Type(plan.Drive(CstAngle, base, side), 0));
  EXPECT_FALSE(plan.Type(plan.Drive(CstDistance, base, corners[2]), 0));
  EXPECT_EQ(plan.At(corners[2]), QORMathPoint2D(30, 40));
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
  const Drawing drawings[] = {
      {"segment", {{0, 0}, {30, 0}, onRing(30, 66), {52, 0}, onRing(52, 66)}, {{1, 3}, {2, 4}}, {{1, 2, 0}, {3, 4, 0}}},
      {"carton",
       {{0, 0},
        {0, 60},
        {40, 0},
        {40, 60},
        {94.5, 0},
        {94.5, 60},
        {134.5, 0},
        {134.5, 60},
        {40, 80},
        {94.5, 80},
        {134.5, 80}},
       {{0, 1},
        {2, 3},
        {0, 2},
        {1, 3},
        {4, 5},
        {2, 4},
        {3, 5},
        {3, 8},
        {8, 9},
        {9, 5},
        {6, 7},
        {4, 6},
        {5, 7},
        {9, 10},
        {10, 7}},
       {}}};
  for (const Drawing& drawn : drawings) {
    const int count = static_cast<int>(drawn.points.size());
    const int lineCount = static_cast<int>(drawn.lines.size());
    for (int line = 0; line < lineCount; ++line)
      for (int point = -1; point < count; ++point) {  // the length of the line, then how far each point is from it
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
          size->SetValue(std::round(8 * plan.Get(size)) / 10);
          for (int i = 0; i < count; ++i) {
            const QORMathPoint2D now = (Plan::At(points[i]) - shift).Rotated({}, -turn);
            if (static_cast<int>(expected.size()) < count) expected.push_back(now);
            EXPECT_LT(now.DistanceTo(expected[i]), 1e-5)
                << drawn.what << " at " << degrees << " degrees, line " << line << ", point " << point << ": " << i;
          }
        }
      }
  }
}

}  // namespace
