// Pads, cuts and tubes that nobody has named, in the next revision or size of their part.
#include <algorithm>
#include <cmath>

#include "tests/creation/unnamed.h"

// A longer rail has more holes, so that the cut of its end has another number. The floor of a bend shares corners with
// the walls beside it.
TEST(UnnamedPads, AreKnownInTheNextSizeOfATrack) {
  // The returned list holds the slots in their order and then the end cut. The base profile and
  // the holes stay out of it, so equal indices stand for the same cut in both lengths.
  const auto roll = [](double length, const std::vector<double>& slots) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
    QORPartBuilder::AddPad(tool, {{}, {0, 1, 0}, {0, 0, 1}}, {0, 0, 1, 100, 0, 1, 100, 3, 1, 0, 3}, length);
    Made cuts;
    for (const double x : slots)
      cuts.push_back(QORPartBuilder::AddPad(tool, {}, {x, 20, 1, x + 30, 20, 1, x + 30, 30, 1, x, 30}, 3, 1));
    // A rail of 600 gets six holes, at 50 to 550, and one of 900 gets nine, at 50 to 850. The end
    // cut is made after them, so three more features precede it in the longer rail.
    for (double x = 50; x < length; x += 100) QORPartBuilder::AddHole(tool, {x, 70, 3}, {0, 0, -1}, 12, 3);
    cuts.push_back(QORPartBuilder::AddPad(tool, {}, {length - 20, 0, 1, length, 0, 1, length, 100}, 3, 1));
    return cuts;
  };
  const auto bend = [](double radians) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bend"));
    // Each pad has two corners on the x axis and two on the ray in this direction. From a quarter
    // turn to a sixth, the far outer corner moves from (0, 600) to about (300, 520), while those
    // on the axis stay.
    const double x = std::cos(radians), y = std::sin(radians);
    Made pads;
    // The two walls come first, then the floor. The floor spans both radii, so its inner corners
    // are those of the wall that begins at 300 and its outer ones those of the wall that ends at
    // 600.
    for (const auto& [in, out, height] : {std::tuple(597.0, 600.0, 100.0), {300, 303, 100}, {300, 600, 3}})
      pads.push_back(
          QORPartBuilder::AddPad(tool, {}, {in, 0, 1, out, 0, 1, x * out, y * out, 1, x * in, y * in}, height));
    return pads;
  };
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {{"a rail", roll(600, {100, 400}), roll(900, {150, 700})}, {"a bend", bend(QORPI / 2), bend(QORPI / 3)}};
  for (const auto& [what, made, next] : cases) ExpectCounterparts(made, next, testing::Message() << what);
}

// The next size is as wide as a step on this one, or has its middle where that has it.
TEST(UnnamedPads, KeepTheirStepsInTheNextSize) {
  enum Use { Add = 0, Cut = 1 };
  // All steps start on the same plane and share one axis, so a step shows only where it is
  // narrower and higher than the one before. The heights come from the count of steps made so far:
  // 8, 12, 16.
  const auto turn = [](const std::vector<double>& radii, Use use = Add, bool hasRim = false) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Hotplate"));
    // A recess needs material to be cut from. This plate and the rim are not put into the list,
    // but they do shift the numbers of the steps that follow.
    if (use == Cut) QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 200}, 20);
    if (hasRim) QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 220}, 5);
    Made steps;
    for (const double radius : radii)
      steps.push_back(
          QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, 8 + 4 * static_cast<double>(steps.size()), use));
    return steps;
  };
  const auto weld = [](double width, double height, int vents) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stove"));
    constexpr double depth = 480;
    // The border is taken off at both sides of the width only; low and high are heights from the
    // ground. For a stove 650 wide, a border of 50 leaves a front from -275 to 275.
    const auto addBox = [&](double border, double low, double high, double start, double size) {
      const double side = width / 2 - border;
      return QORPartBuilder::AddPad(tool, {{0, 0, start}, {1, 0, 0}, {0, 1, 0}},
                                    {-side, low, 1, side, low, 1, side, high, 1, -side, high}, size);
    };
    // Elements in braces are evaluated from left to right, so the body is made before the front
    // that is set on it at depth / 2.
    const Made boxes{addBox(0, 0, height, -depth / 2, depth), addBox(50, 250, height - 150, depth / 2, 10)};
    // The row of vents is centred whatever their number: nine run from -160 to 160, seven from
    // -120 to 120. With another count, the outermost vents have no equal in the other size.
    for (int i = 0; i < vents; ++i)
      QORPartBuilder::AddHole(tool, {40 * (i + 0.5 * (1 - vents)), 100, depth / 2}, {0, 0, -1}, 20, 5);
    return boxes;
  };
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {{"a hotplate of two steps", turn({100, 75}), turn({75, 50})},
               {"one of three steps", turn({100, 75, 50}), turn({125, 100, 75})},
               {"a recess", turn({100, 75}, Cut), turn({75, 50}, Cut)},
               {"a recess in a plate without a rim", turn({100, 75}, Cut, true), turn({75, 50}, Cut)},
               {"a lower stove", weld(650, 1000, 9), weld(550, 900, 7)},
               {"a higher stove", weld(650, 1000, 9), weld(700, 1100, 9)}};
  for (const auto& [what, made, next] : cases) ExpectCounterparts(made, next, testing::Message() << what);
  // The other part begins with a disc of 75, 8 high, which lies wholly within the later one of
  // 120, 12 high. Equal number and thickness must not make it the counterpart of the disc of 100.
  // Finding none would pass as well.
  const Made made = turn({100, 75}), inOtherOrder = turn({75, 120});
  EXPECT_NE(FindCounterpart(made[0], inOtherOrder), QORFeature::Of(inOtherOrder[0]));
  // The next size may have a step less. But a plate that is as thick as before was only put on another one.
  const Made three = turn({100, 75, 50}), two = turn({125, 100});
  // The disc of 100 is 8 high and belongs to the one of 125, also 8 high, although the next size
  // has a disc of exactly 100 that is 12 high.
  EXPECT_EQ(FindCounterpart(three[0], two), QORFeature::Of(two[0]));
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Raised hotplate"));
  Made raised;
  // The pairs hold ints, and braces refuse to narrow a variable int to double, hence the cast of
  // the radius in the profile.
  for (const auto& [radius, height] : {std::pair(125, 5), {100, 8}, {75, 12}})
    raised.push_back(QORPartBuilder::AddPad(tool, {}, {5, 0, 0, static_cast<double>(radius)}, height));
  // Here radius 100 and height 8 both recur in the second disc, and that outweighs the place in
  // the order: the new plate of 125, 5 high, took the first number.
  EXPECT_EQ(FindCounterpart(made[0], raised), QORFeature::Of(raised[1]));
}

// The relief of the next size is as wide as the seat was. Its ribs cross on the plate, and its ends are alike.
TEST(UnnamedPads, AreKnownInTheNextSizeInWhateverOrderThatWasMade) {
  const auto build = [](double size, const std::vector<int>& order) {
    // Lengths, widths, diameters, heights and offsets are all multiplied by size, so the next part
    // is an exact enlargement. At 1.25 the relief of 40 gets 50 wide, as the seat was, and the
    // bore of 32 gets 40, as the relief was.
    const auto box = [size](double length, double width) {
      const double x = size * length / 2, y = size * width / 2;
      return QORRawColldouble{-x, -y, 1, x, -y, 1, x, y, 1, -x, y};
    };
    const auto disc = [size](double diameter) { return QORRawColldouble{5, 0, 0, size * diameter / 2}; };
    const auto lift = [size](double z) { return QORMathPlane({0, 0, size * z}, {1, 0, 0}, {0, 1, 0}); };
    const auto face = [size](double x) { return QORMathPlane({size * x, 0, size * 5}, {0, 1, 0}, {0, 0, 1}); };
    // The position in this table is the identity of a feature: the results are stored by it,
    // whatever order they are made in. The last two are equal discs at opposite ends, told apart
    // only by their place.
    const struct {
      QORMathPlane plane;
      QORRawColldouble profile;
      double height;
      int remove = 0;
    } features[] = {{lift(0), box(100, 64), 10}, {lift(10), box(100, 8), 12}, {lift(10), box(8, 64), 12},
                    {lift(10), disc(50), 20},    {lift(0), disc(40), 8, 1},   {lift(0), disc(32), 19, 1},
                    {face(50), disc(8), 5},      {face(-55), disc(8), 5}};
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bearing foot"));
    // The list has its full length from the start. A feature that an order leaves out keeps a
    // default entry, so the indices of the others still agree with those of the first part.
    Made made(std::size(features));
    for (const int i : order) {
      const auto& [plane, profile, height, remove] = features[i];
      made[i] = QORPartBuilder::AddPad(tool, plane, profile, size * height, remove);
    }
    return made;
  };
  const Made made = build(1, {0, 1, 2, 3, 4, 5, 6, 7});
  // Each order begins with the plate, since the others are joined to it or cut from it. The first
  // one shuffles all eight features; the others leave out one rib, the other rib and the narrower
  // bore in turn.
  for (const std::vector<int>& order : std::vector<std::vector<int>>{
           {0, 7, 5, 3, 2, 1, 4, 6}, {0, 2, 3, 4, 5, 6, 7}, {0, 1, 3, 4, 5, 6, 7}, {0, 1, 2, 3, 4, 6, 7}}) {
    const Made next = build(1.25, order);
    ExpectCounterparts(made, next, testing::Message() << testing::PrintToString(order));
  }
}

// The step in the middle of the next size is what the upper one was. Both stand elsewhere on the plate.
TEST(UnnamedPads, AreNotTakenForOthersOfTheirSizeWhereNoneIsMissing) {
  const auto stack = [](double middle, const std::vector<double>& widths) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stepped block"));
    Made steps;
    for (const double width : widths) {
      // The lowest step is centred at 0 and those above it at middle, so the upper steps shift
      // against the lowest one.
      const double start = (steps.empty() ? 0 : middle) - width / 2, end = start + width;
      steps.push_back(
          QORPartBuilder::AddPad(tool, {{0, 0, 20.0 * static_cast<double>(steps.size())}, {1, 0, 0}, {0, 1, 0}},
                                 {start, -width / 3, 1, end, -width / 3, 1, end, width / 3, 1, start, width / 3}, 20));
    }
    return steps;
  };
  const Made made = stack(20, {240, 150, 100}), next = stack(0, {150, 100, 60});
  // The upper step, 100 wide, is centred at 20 and starts at a height of 40. The middle one of the
  // next size is also 100 wide, but centred at 0 and starting at 20. Equal width alone must not
  // join them.
  EXPECT_NE(FindCounterpart(made[2], next), QORFeature::Of(next[1]));
}

// Beds for a set of tools of several lengths, in foam. When a shorter or another one comes first, each of the others
// stands nearly where the one before it stood. Round beds that are all wider now have stayed.
TEST(UnnamedPads, KeepTheBedsOfToolsThatMakeRoomForAnotherOne) {
  struct Bed {
    double x, length, width;
  };
  // The sheet goes into the list first, so bed i of the input is entry i + 1 of the result. There
  // must be at least one bed, as the sheet's length is taken from the last one.
  const auto cut = [](const std::vector<Bed>& beds) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Foam"));
    const double length = beds.back().x + beds.back().length + 20;
    Made made{QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 58, 1, 0, 58}, 40)};
    for (const auto& [x, along, width] : beds) {
      const double end = x + along, low = 29 - width / 2, high = 29 + width / 2;
      // A bed as long as it is wide is drawn as a circle about its middle. An exact comparison
      // will do, since such beds are given by the same literal twice.
      const bool isRound = along == width;
      made.push_back(QORPartBuilder::AddPad(
          tool, {{0, 0, 28}, {1, 0, 0}, {0, 1, 0}},
          isRound ? QORRawColldouble{5, x + along / 2, 29, along / 2}
                  : QORRawColldouble{x, low, 1, end, low, 2, end + width / 2, 29, end, high, 1, x, high},
          13, 1));
    }
    return made;
  };
  // The spanners lie 12 apart. The wider sockets keep the middles of the former ones: 20 + 7.5 and
  // 19 + 8.5 are both 27.5. The first of them has the former width of the second, so place has to
  // decide there.
  const std::vector<Bed> spanners{{20, 80, 18}, {112, 92, 18}, {216, 104, 18}, {332, 116, 18}},
      sockets{{20, 15, 15}, {49, 17, 17}, {78, 19, 19}, {107, 21, 21}},
      wider{{19, 17, 17}, {48, 19, 19}, {77, 21, 21}, {106, 23, 23}, {150, 40, 12}};
  for (const Bed& first : {Bed{20, 68, 18}, {20, 100, 16}}) {
    std::vector<Bed> more{first};
    // All beds move by the length of the new one and a gap. With 68 in front, the bed of 80 goes
    // from 20 to 100, close to 112 where that of 92 began, so the nearest place would give the
    // wrong bed.
    for (const auto& [x, length, width] : spanners) more.push_back({x + first.length + 12, length, width});
    const Made made = cut(spanners), next = cut(more);
    for (std::size_t i = 1; i < made.size(); ++i) {
      // Entry 0 is the sheet and entry 1 of the longer set is the added bed, hence i + 1. Both
      // directions are checked, as the search may start from either part.
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i + 1])) << "bed " << i;
      EXPECT_EQ(FindCounterpart(next[i + 1], made), QORFeature::Of(made[i])) << "bed " << i;
    }
  }
  const Made made = cut(sockets), next = cut(wider);
  for (std::size_t i = 1; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << "socket " << i;
}

// One step more, also in another size, moves all that comes after it up to other numbers and places.
TEST(UnnamedPads, KeepTheirStepsWhenOneIsPutIn) {
  struct Step {
    double diameter, length;
    bool isNew = false;
  };
  const auto turn = [](const std::vector<Step>& steps, const std::vector<Step>& bores = {}) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Valve"));
    Made made;
    // Each pad starts where the one before it ended, so a longer or added step moves all later
    // ones. The start is 0 again in each call, which lets the bores begin at the same end as the
    // outer steps.
    const auto stack = [&](const std::vector<Step>& pads, int remove) {
      double start = 0;
      for (const auto& [diameter, length, isNew] : pads) {
        const QORISpecObject_var pad = QORPartBuilder::AddPad(tool, {{0, 0, start}, {1, 0, 0}, {0, 1, 0}},
                                                              {5, 0, 0, diameter / 2}, length, remove);
        // New steps are made but not returned. The remaining ones keep equal indices in both
        // parts, while the new one can still be mistaken for one of them.
        if (!isNew) made.push_back(pad);
        start += length;
      }
    };
    stack(steps, 0);
    stack(bores, 1);
    return made;
  };
  const Made shaft = turn({{17, 14}, {20, 40}, {17, 14}, {14, 30}});
  // In the first case the relief takes its 2 from the seat, 40 to 38, so the later steps stay in
  // place and only their numbers change. In the second, the collar and the larger lengths move
  // them as well.
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {
      {"a relief", shaft, turn({{17, 14}, {16, 2, true}, {20, 38}, {17, 14}, {14, 30}})},
      {"a collar on the next size", shaft, turn({{20, 14}, {31, 5, true}, {25, 50}, {20, 14}, {16, 40}})},
      {"a counterbore", turn({{20, 3}, {16, 7}}, {{10, 10}}), turn({{20, 3}, {16, 7}}, {{13, 3, true}, {10, 7}})},
      {"a relief behind the seat of the next size, as wide as the seat was", turn({{80, 8}, {50, 15}}, {{32, 8}}),
       turn({{100, 10}, {63, 18}}, {{40, 10}, {32, 9, true}})},
      {"a spigot on the next size, before its bores", turn({{65, 12}, {40, 25}, {55, 40}}, {{20, 45}, {38, 32}}),
       turn({{75, 14}, {45, 28}, {65, 46}, {53, 6, true}}, {{25, 50}, {46, 44}})}};
  for (const auto& [what, made, next] : cases) {
    ExpectCounterparts(made, next, testing::Message() << what);
    ExpectCounterparts(next, made, testing::Message() << what << ", back");
  }
}

// The last step stands right below one of the next stair, which has narrower treads and more of them.
TEST(UnnamedPads, AreNotTakenForTheNextStepOfAnotherStair) {
  const auto build = [](double tread, int count) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stair"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 1375, 0, 1, 1375, 900, 1, 0, 900}, 40);
    Made steps;
    for (int i = 0; i < count; ++i) {
      // Every step is 250 wide, whatever the tread; only the distance between them changes. So
      // size can't tell one step from another.
      const double middle = 117.5 + i * tread, left = middle - 125, right = middle + 125;
      steps.push_back(QORPartBuilder::AddPad(tool, {{0, 0, 40.0 + 150 * i}, {1, 0, 0}, {0, 1, 0}},
                                             {left, 0, 1, right, 0, 1, right, 900, 1, left, 900}, 40));
    }
    return steps;
  };
  // The last step has its middle at 117.5 + 4 * 235 = 1057.5, and so has the sixth of the next
  // stair, at 117.5 + 5 * 188. It stands just one rise of 150 higher.
  const Made made = build(235, 5), next = build(188, 7);
  for (std::size_t i = 0; i < made.size(); ++i) ExpectNoOther(made[i], next, i);
}

// A fish ladder leads down by steps of another height, so that it has more or fewer pools. Where the last cross wall of
// both stands at the same height, it may be that one, or the one at its former place: it is marked.
TEST(UnnamedPads, KeepTheirPlacesAlongASlopeThatGetsAnotherFallAndCount) {
  const auto build = [](int count, double drop) {
    constexpr double pitch = 2900, width = 2000;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Fish ladder"));
    const QORMathPlane side({0, 0, 0}, {0, 1, 0}, {0, 0, 1});
    const double end = count * pitch, fall = count * drop;
    QORPartBuilder::AddPad(tool, side, {0, -300, 1, end, -300 - fall, 1, end, -fall, 1, 0, 0}, width);
    Made walls;
    for (int i = 0; i < count; ++i) {
      // A wall starts 50 below the slope at its near edge. Over its thickness of 200 the slope
      // falls by less than 15 even at the largest drop, so the wall has no gap beneath it.
      const double start = i * pitch, low = -i * drop - 50, high = low + 1500;
      walls.push_back(QORPartBuilder::AddPad(
          tool, side, {start, low, 1, start + 200, low, 1, start + 200, high, 1, start, high}, width));
    }
    return walls;
  };
  const Made made = build(8, 150);
  // The last wall of the first ladder lies 7 * 150 = 1050 down. So does that of 9 pools by 131.25,
  // 7 by 175 and 6 by 210, and there known is one less than the walls both have. In the other
  // cases it ends elsewhere, and all common walls are known.
  const struct {
    int count;
    double drop;
    std::size_t known;
  } cases[] = {{9, 120, 8}, {10, 105, 8}, {7, 160, 7}, {9, 131.25, 7}, {7, 175, 6}, {6, 210, 5}};
  for (const auto& [count, drop, known] : cases) {
    const Made next = build(count, drop);
    // Walls from known on must have no counterpart at all. As known is at most count, next isn't
    // read past its end where it has fewer walls.
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), i < known ? QORFeature::Of(next[i]) : nullptr) << i << " of " << count;
  }
}

// A cut of another depth stands beside where one as deep stood before: it hasn't moved there.
TEST(UnnamedCuts, StayAtTheirPlacesInAKeyWithAnotherBitting) {
  constexpr double height = 8.4, pitch = 4;
  const auto file = [](const std::vector<int>& bitting, double slope) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Key"));
    const double length = pitch * (static_cast<double>(bitting.size()) + 2);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length - 3, 0, 1, length, 3, 1, length, height, 1, 0, height}, 2);
    Made cuts;
    // A depth of 5 puts the root at 8.4 - 1 - 3 = 4.4 and a depth of 1 at 6.8. With a slope of 0.6
    // their half widths at the top are 3.5 and 2.06, more than the pitch of 4 together, so such
    // neighbours run into each other.
    for (const int depth : bitting) {
      const double middle = pitch * (static_cast<double>(cuts.size()) + 1), top = height + 1,
                   root = height - 1 - 0.6 * depth, half = 0.5 + slope * (top - root);
      cuts.push_back(QORPartBuilder::AddPad(
          tool, {}, {middle - 0.5, root, 1, middle + 0.5, root, 1, middle + half, top, 1, middle - half, top}, 2, 1));
    }
    return cuts;
  };
  const std::vector<std::vector<int>> bittings = {{5, 1, 5, 1, 4, 1}, {1, 2, 1, 5, 1, 2},   {2, 3, 5, 1, 2, 4},
                                                  {5, 1, 2, 3, 4, 2}, {4, 1, 4, 5, 1, 5},   {1, 4, 1, 2, 3, 1},
                                                  {5, 1, 5, 2, 3},    {1, 5, 1, 5, 2, 4, 3}};
  for (const double slope : {0.0, 0.6})
    for (const std::vector<int>& bitting : bittings) {
      const Made made = file(bitting, slope);
      for (const std::vector<int>& other : bittings) {
        const Made next = file(other, slope);
        // The bittings have five to seven cuts, so only the places that both keys have are
        // compared. The index is the place along the key, and it decides whatever the depths are.
        for (std::size_t i = 0; i < std::min(made.size(), next.size()); ++i)
          EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i]))
              << testing::PrintToString(bitting) << " to " << testing::PrintToString(other) << ": " << i;
      }
    }
}

// Each is as it was, one pitch on: none has got the size of its neighbour.
TEST(UnnamedCuts, AreKnownByTheirSizesWhereTheyMoveInTheirRow) {
  struct Step {
    double width, depth;
  };
  constexpr double pitch = 20;
  // The flag is also the last argument of the pad, and it turns the depth downwards: the same row
  // either stands on the upper face or is sunk into it.
  const auto make = [](const std::vector<Step>& steps, int areCut) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Gauge"));
    const double length = pitch * (static_cast<double>(steps.size()) + 1);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 50, 1, 0, 50}, 10);
    Made row;
    for (const auto& [width, depth] : steps) {
      const double left = pitch * (static_cast<double>(row.size()) + 1), right = left + 6;
      row.push_back(QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}},
                                           {left, 5, 1, right, 5, 1, right, 5 + width, 1, left, 5 + width},
                                           areCut ? -depth : depth, areCut));
    }
    return row;
  };
  // In the first row only the widths differ. In the second, the depths do too, and high and low
  // steps alternate, so that each differs clearly from its neighbours.
  const std::vector<Step> equallyDeep{{30, 4}, {18, 4}, {26, 4}, {14, 4}, {22, 4}},
      stepped{{30, 4}, {10, 9}, {26, 5}, {14, 8}, {22, 6}};
  for (const int areCut : {0, 1}) {
    for (const std::vector<Step>& steps : {equallyDeep, stepped}) {
      // Without the first step, each other one moves down by a pitch of 20, to where its neighbour
      // stood. The index differs by one, and the size has to win over the place.
      const Made all = make(steps, areCut), fewer = make({steps.begin() + 1, steps.end()}, areCut);
      for (std::size_t i = 0; i < fewer.size(); ++i) {
        EXPECT_EQ(FindCounterpart(fewer[i], all), QORFeature::Of(all[i + 1])) << areCut << ' ' << i;
        EXPECT_EQ(FindCounterpart(all[i + 1], fewer), QORFeature::Of(fewer[i])) << areCut << ' ' << i;
      }
    }
    std::vector<Step> swapped = stepped;
    std::swap(swapped[1], swapped[2]);
    const Made made = make(stepped, areCut), next = make(swapped, areCut);
    // The steps of 10 by 9 and 26 by 5 have changed places, so their indices cross, while the
    // other three must stay matched to themselves.
    for (const auto& [from, to] : {std::pair(0, 0), {1, 2}, {2, 1}, {3, 3}, {4, 4}})
      EXPECT_EQ(FindCounterpart(made[from], next), QORFeature::Of(next[to])) << areCut << ' ' << from;
  }
}

// Openings for doors of several heights, all in one sheet. Each row gets another pitch as its doors get wider.
TEST(UnnamedCuts, AreKnownInEachRowOfAWiderFrontInWhateverOrderTheyWereMade) {
  constexpr double side = 60, top = 600;
  const auto cut = [](int columns, double width, int step) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Front"));
    const auto draw = [](double left, double low, double right, double high) {
      return QORRawColldouble{left, low, 1, right, low, 1, right, high, 1, left, high};
    };
    QORPartBuilder::AddPad(tool, {}, draw(0, 0, side + columns * (width + side), top), 1.5);
    const int count = 2 * columns;
    Made openings(count);
    for (int i = 0; i < count; ++i) {
      // The step must have no common divisor with the count, or some openings would be made twice
      // and others not at all. With eight openings and a step of 3 the order is 0, 3, 6, 1, 4, 7,
      // 2, 5.
      const int opening = i * step % count, column = opening / 2;
      const double left = side + column * (width + side);
      // Even numbers are the low openings and odd ones the high ones above them, two to a column.
      // They are stored by this number, so the order of making leaves the indices alone.
      const bool isLow = opening % 2 == 0;
      openings[opening] =
          QORPartBuilder::AddPad(tool, {}, draw(left, isLow ? 20 : 130, left + width, isLow ? 110 : top - 20), 1.5, 1);
    }
    return openings;
  };
  // The first front is made in plain order with doors of 350, at a pitch of 410. The others have a
  // pitch of 460 or 380, so the shift of an opening grows with its column.
  for (const auto& [columns, step] : {std::pair(3, 5), {4, 3}, {4, 5}, {4, 7}})
    for (const double width : {400, 320})
      ExpectCounterparts(cut(columns, 350, 1), cut(columns, width, step),
                         testing::Message() << columns << " columns, " << width << " wide, by " << step);
}

// All of its tubes have other lengths and lean otherwise. The gusset can't be any of them, also where it was made
// first.
TEST(UnnamedTubes, AreKnownInTheNextSizeThatHasAGussetMore) {
  enum class Gusset { None, AddedFirst, AddedLast };
  const auto weld = [](double size, double lean, Gusset gusset) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Frame"));
    const auto addGusset = [&] { QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 60, 0, 1, 0, 60}, 4); };
    const auto addTube = [&](const QORMathPoint& start, double radians, double radius, double length) {
      // This axis lies square to the tube in the plane of the frame. Together with the downward z
      // axis it makes the plane's normal (cos, sin, 0), so the tube runs in the direction of the
      // given angle.
      const QORMathDirection across(std::sin(radians), -std::cos(radians), 0);
      return QORPartBuilder::AddPad(tool, {start, across, {0, 0, -1}}, {5, 0, 0, radius}, length);
    };
    if (gusset == Gusset::AddedFirst) addGusset();
    // The lean is added to some angles and taken from others, so no common turn of the frame
    // explains the change. The gusset isn't in the list; made first, it takes the number of the
    // first tube.
    const Made tubes = {addTube({}, 1.9 + lean, 15, size), addTube({0.7 * size, 0.8 * size, 0}, 1.88 - lean, 18, 150),
                        addTube({}, 0.8 + lean, 17, 1.1 * size), addTube({-0.3 * size, size, 0}, lean, 14, size)};
    if (gusset == Gusset::AddedLast) addGusset();
    return tubes;
  };
  const Made made = weld(540, 0, Gusset::None), next = weld(570, 0.01, Gusset::AddedLast),
             other = weld(610, 0.02, Gusset::AddedFirst);
  ExpectCounterparts(made, next);
  ExpectCounterparts(next, made, testing::Message() << "back");
  ExpectCounterparts(made, other, testing::Message() << "where the gusset was made first");
}

// All stays of the next size are wider, and lean otherwise. It begins with a seat stay, and the other one lies beside
// that as the second chainstay lay beside the first.
TEST(UnnamedTubes, AreNotTakenForOthersWhereTheNextSizeBeginsWithAnotherOne) {
  const auto weld = [](const QORMathPoint& axle, const QORMathPoint& seat, double wider,
                       const std::vector<int>& order) {
    const auto place = [](const QORMathPoint& middle, double z) { return middle + QORMathVector(0, 0, z); };
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rear triangle"));
    Made stays(order.size());
    for (const int i : order) {
      // Stays 0 and 1 run from the origin to the axle, 2 and 3 from the axle to the seat. Even
      // ones lie at positive z and odd ones mirrored at negative z, so a pair differs only in its
      // side.
      const bool isOfSeat = i > 1;
      const double side = i % 2 ? -1 : 1, half = side * (66 + 5 * wider);
      const QORMathPoint start = isOfSeat ? place(axle, half) : place({}, 24 * side),
                         end = isOfSeat ? place(seat, 13 * side) : place(axle, half);
      // The profile plane needs two axes square to the stay. The cross product with y gives the
      // first, which would vanish for a stay parallel to y; none of these is.
      const QORMathDirection along(end - start), across(Cross({0, 1, 0}, along));
      stays[i] = QORPartBuilder::AddPad(tool, {start, across, Cross(along, across)},
                                        {5, 0, 0, (isOfSeat ? 8 : 11) + wider}, start.DistanceTo(end));
    }
    QORPartBuilder::AddPad(tool, {{0, 0, -34}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 20}, 68);
    return stays;
  };
  const Made made = weld({-397, 78, 0}, {-112, 405, 0}, 0, {0, 1, 2, 3});
  for (const std::vector<int>& order : {std::vector{2, 1, 0, 3}, {3, 0, 1, 2}, {1, 0, 2, 3}}) {
    const Made next = weld({-420, 63, 0}, {-171, 544, 0}, 1, order);
    for (std::size_t i = 0; i < made.size(); ++i) {
      ExpectNoOther(made[i], next, i, testing::Message() << testing::PrintToString(order));
      ExpectNoOther(next[i], made, i, testing::Message() << testing::PrintToString(order) << ", back");
    }
    // The checks above also accept that no counterpart is found. This one makes sure that the
    // search doesn't simply give up on both chainstays.
    EXPECT_TRUE(FindCounterpart(made[0], next) || FindCounterpart(made[1], next)) << testing::PrintToString(order);
  }
}

// The screw bosses of a small housing stand a little further on in the next revision, which was made in another order.
TEST(UnnamedPads, AreKnownByTheirPlacesAndSizesInASmallHousing) {
  struct Boss {
    double x, diameter, height;
  };
  using Bosses = std::vector<Boss>;
  // From the last one to the first, or as they stand here.
  const auto mould = [](const Bosses& bosses, bool fromLast) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Housing"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 34, 0, 1, 34, 12, 1, 0, 12}, 0.8);
    Made made(bosses.size());
    for (std::size_t i = 0; i < bosses.size(); ++i) {
      // The bosses are made in reverse but stored at their own index, so the first one made in one
      // housing belongs to the last one made in the other.
      const std::size_t next = fromLast ? bosses.size() - 1 - i : i;
      const auto& [x, diameter, height] = bosses[next];
      made[next] = QORPartBuilder::AddPad(tool, {}, {5, x, 6, diameter / 2}, height);
    }
    return made;
  };
  // The shifts are small and uneven: 14.2 goes to 14.3 but 17 to 17.2. In the last case both
  // bosses have the same size, so only their places can tell them apart.
  const struct {
    const char* what;
    Bosses before, after;
  } cases[] = {
      {"one is wider", {{14.2, 0.6, 1.5}, {17, 0.8, 1.5}}, {{14.3, 0.6, 1.5}, {17.2, 0.8, 1.5}}},
      {"one is higher, and both have grown", {{4, 0.5, 1.3}, {8, 0.5, 1.4}}, {{4.3, 0.6, 1.5}, {8.3, 0.6, 1.6}}},
      {"equal ones", {{14, 0.6, 1.5}, {17, 0.6, 1.5}}, {{14.3, 0.6, 1.5}, {17.2, 0.6, 1.5}}}};
  for (const auto& [what, before, after] : cases)
    ExpectCounterparts(mould(before, false), mould(after, true), testing::Message() << what);
}

// The left half of a small housing is longer than the right one, and was made in another order.
TEST(UnnamedPads, AreKnownInTheOtherHandOfTheNextSize) {
  constexpr double width = 12;
  constexpr QORMathPoint2D vents[] = {{5.1, 1.6}, {8.6, 1.6}, {11.1, 1.6}, {30.2, 1.9}}, boss(20.4, 8.6);
  enum Hand { Right, Left };
  const auto mould = [&](Hand hand, double length, double further) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Housing"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 0.8);
    // The other hand is mirrored across the width only: a vent at 1.6 goes to 10.4 and the boss at
    // 8.6 to 3.4. The offset along the length is the same for all, though the housing grows by
    // more than that.
    const auto place = [&](const QORMathPoint2D& at) {
      return QORMathPoint2D(at.x + further, hand == Left ? width - at.y : at.y);
    };
    Made made(std::size(vents) + 1);
    for (std::size_t i = 0; i < made.size(); ++i) {
      // The index after the last vent stands for the boss. The left hand is made backwards, so its
      // boss comes before all vents, yet each feature is stored under the index it has in the
      // right hand.
      const std::size_t next = hand == Left ? made.size() - 1 - i : i;
      const auto [x, y] = place(next < std::size(vents) ? vents[next] : boss);
      made[next] = next < std::size(vents) ? QORPartBuilder::AddHole(tool, {x, y, 0.8}, {0, 0, -1}, 0.8, 0.8)
                                           : QORPartBuilder::AddPad(tool, {}, {5, x, y, 0.4}, 2);
    }
    return made;
  };
  ExpectCounterparts(mould(Right, 34, 0), mould(Left, 35.5, 0.2));
}

// Each size of a roller has one keyway, wherever that begins and ends. Some were drilled before it was cut.
TEST(UnnamedPads, AreKnownAsTheOnlyKeywayOfAShaft) {
  struct Roller {
    double radius, length, keyStart, keyEnd, keyWidth, keyDepth;
  };
  const auto make = [](const Roller& roller, bool isDrilledFirst) {
    const auto& [radius, length, start, end, width, depth] = roller;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Roller"));
    Made made = {QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                                          {0, 0, 1, radius, 0, 1, radius, length, 1, 0, length}, QOR2PI)};
    const auto drill = [&] {
      // The hole starts at the top of the roller and is as deep as its diameter, so it goes right
      // through at mid-length.
      made.push_back(QORPartBuilder::AddHole(tool, {length / 2, 0, radius}, {0, 0, -1}, 10, 2 * radius));
    };
    if (isDrilledFirst) drill();
    const double side = width / 2;
    // The cut begins at the floor of the keyway and is twice as deep as that, so it ends above the
    // surface. For the small roller it goes from 11 to 19, past the top at 15, and leaves no skin.
    made.push_back(QORPartBuilder::AddPad(
        tool, {{0, 0, radius - depth}, {1, 0, 0}, {0, 1, 0}},
        {start, -side, 1, end, -side, 2, end + side, 0, end, side, 1, start, side, 2, start - side, 0, start, -side},
        2 * depth, 1));
    if (!isDrilledFirst) drill();
    // The list has to read shaft, keyway, hole in both orders of making, so the last two are
    // exchanged where the hole came first.
    if (isDrilledFirst) std::swap(made[1], made[2]);
    return made;
  };
  // The keyway isn't scaled with the roller: it grows from 24 to 36 in length and starts at 16
  // instead of 12, while the roller grows from 200 to 330.
  const Roller small = {15, 200, 12, 36, 8, 4}, large = {22.5, 330, 16, 52, 12, 5};
  for (const bool isDrilledFirst : {false, true}) ExpectCounterparts(make(small, false), make(large, isDrilledFirst));
}
