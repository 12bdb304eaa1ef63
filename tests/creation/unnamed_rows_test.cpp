// Rows of holes that nobody has named, in the next revision or size of their part: made in another order, at another
// pitch, with some more or fewer.
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "tests/creation/unnamed.h"

// Some of them stand where others stood before.
TEST(UnnamedRows, AreInTheirOrderWhenTheyGetAnotherPitchOrMoveByTheirOwn) {
  constexpr auto wind = [](double pitch) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Spring"));
    Made coils;
    for (int i = 0; i < 5; ++i)
      coils.push_back(QORPartBuilder::AddShaft(tool, {{0, 0, i * pitch}, {1, 0, 0}, {0, 0, 1}}, {5, 20, 0, 1}, QOR2PI));
    return coils;
  };
  constexpr auto layGrid = [](double pitch) {
    Places places;
    for (int i = 0; i < 9; ++i) places.emplace_back(10 + i / 3 * 20.0, 10 + i % 3 * pitch);
    return places;
  };
  const auto layRow = [](double pitch, Places places, double start = 40, int count = 6) {
    for (int i = 0; i < count; ++i) places.emplace_back(start + i * pitch, 50);
    return places;
  };
  constexpr auto drillWall = [](double start, double pitch, double thickness) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Wall"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 200, 0, 1, 200, thickness, 1, 0, thickness}, 100);
    Made holes;
    for (int i = 0; i < 6; ++i)
      holes.push_back(QORPartBuilder::AddHole(tool, {start + i * pitch, thickness, 50}, {0, -1, 0}, 5, thickness));
    return holes;
  };
  // On the rail of a frame.
  constexpr auto drillUpright = [](double start, double width, double place = 200) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Frame"));
    const double half = width / 2, end = place + width;
    QORPartBuilder::AddPad(tool, {}, {0, -half, 1, 900, -half, 1, 900, half, 1, 0, half}, width);
    QORPartBuilder::AddPad(tool, {}, {place, -half, 1, end, -half, 1, end, half, 1, place, half}, 1200);
    Made holes;
    for (int i = 0; i < 8; ++i)
      holes.push_back(QORPartBuilder::AddHole(tool, {place + half, -half, start + i * 50}, {0, 1, 0}, 12, width));
    return holes;
  };
  const Places corners = {{15, 15}, {185, 15}, {185, 185}, {15, 185}};
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {
      {"coils of a spring", wind(10), wind(5)},
      {"a grid, along one side", Drill(layGrid(60), 200, 10), Drill(layGrid(30), 200, 10)},
      {"a row between equal holes", Drill(layRow(20, corners), 200, 10), Drill(layRow(10, corners), 200, 10)},
      {"a row beside a grid", Drill(layRow(20, layGrid(60)), 200, 10), Drill(layRow(10, layGrid(60)), 200, 10)},
      {"a row of a thicker plate", Drill(layRow(20, corners), 200, 10), Drill(layRow(10, corners), 200, 14)},
      {"a row that has moved on by one hole", Drill(layRow(20, corners), 200, 10),
       Drill(layRow(20, corners, 60), 200, 10)},
      {"a long row that has moved on by one hole", Drill(layRow(10, corners, 40, 12), 200, 10),
       Drill(layRow(10, corners, 50, 12), 200, 10)},
      {"a row that has moved back by two", Drill(layRow(10, {}), 200, 10), Drill(layRow(10, {}, 20), 200, 14)},
      {"two rows that have moved apart by their pitch", Drill(layRow(10, layRow(10, {}, 50, 4), 120, 4), 200, 10),
       Drill(layRow(10, layRow(10, {}, 40, 4), 130, 4), 200, 10)},
      {"two rows nearer to each other on a thicker plate", Drill(layRow(10, layRow(10, {}, 40, 4), 130, 4), 200, 10),
       Drill(layRow(10, layRow(10, {}, 60, 4), 110, 4), 200, 14)},
      {"a row that has moved on in a thicker wall", drillWall(40, 20, 10), drillWall(60, 20, 14)},
      {"a row with another pitch in a thicker wall", drillWall(40, 20, 10), drillWall(40, 10, 14)},
      {"a row one hole higher in the middle of a wider tube", drillUpright(300, 60), drillUpright(350, 70)},
      {"a row two holes lower in the middle of a narrower tube", drillUpright(300, 60), drillUpright(200, 50)},
      {"a row one hole higher in a wider tube that stands elsewhere", drillUpright(300, 60),
       drillUpright(350, 70, 280)},
      {"holes of a longer plate", Drill({{100, 15}, {160, 37}, {60, 37}, {120, 15}, {80, 15}}, 200, 10),
       Drill({{120, 15}, {192, 37}, {72, 37}, {144, 15}, {96, 15}}, 240, 10)}};
  for (const auto& [what, made, next] : cases) ExpectCounterparts(made, next, testing::Message() << what);
}

// Such as the pilot holes of a die, whose first ones stay, or screws around the middle of a plate.
TEST(UnnamedRows, KeepWhatHasStayedAtAnotherPitchInWhateverOrderTheyWereMade) {
  struct Grid {
    int columns, rows;
    double left, pitch;
  };
  const auto lay = [](const Grid& grid) {
    Places places;
    for (int i = 0; i < grid.columns * grid.rows; ++i)
      places.emplace_back(grid.left + i % grid.columns * grid.pitch, 20 + i / grid.columns * 44.0);
    return places;
  };
  const std::pair<Grid, Grid> cases[] = {{{8, 2, 40, 38}, {8, 2, 40, 40}}, {{3, 1, 160, 40}, {3, 1, 140, 60}}};
  for (const auto& [grid, nextGrid] : cases) {
    const Made made = Drill(lay(grid), 400, 10);
    Places places = lay(nextGrid);
    for (std::size_t begun = 0; begun < made.size(); ++begun) {
      const Made next = Drill(places, 400, 10);
      for (std::size_t i = 0; i < made.size(); ++i)
        EXPECT_EQ(FindCounterpart(made[(i + begun) % made.size()], next), QORFeature::Of(next[i]))
            << i << " of " << made.size() << ", begun with " << begun;
      std::ranges::rotate(places, places.begin() + 1);
    }
  }
}

// Such as the screws along both flanges of a casing, which gets one more on each, or those in the corners of a cover.
TEST(UnnamedRows, KeepTheEndsOfEachRowThatStayWhenAllGetMoreOrFewer) {
  const auto lay = [](int columns, int rows) {
    Places places;
    for (int i = 0; i < columns * rows; ++i)
      places.emplace_back(22 + i % columns * 160.0 / (columns - 1), 20 + i / columns * 90.0);
    return places;
  };
  for (const int rows : {1, 2, 3})
    for (const auto& [columns, columnsThere] : {std::pair(5, 6), {6, 5}, {6, 8}, {3, 4}, {2, 3}}) {
      const Made made = Drill(lay(columns, rows), 300, 10), next = Drill(lay(columnsThere, rows), 300, 10);
      for (int row = 0; row < rows; ++row) {
        const int first = row * columns, firstThere = row * columnsThere;
        SCOPED_TRACE(testing::Message() << "row " << row << " of " << rows << ", " << columns << " to "
                                        << columnsThere);
        EXPECT_EQ(FindCounterpart(made[first], next), QORFeature::Of(next[firstThere]));
        EXPECT_EQ(FindCounterpart(made[first + columns - 1], next),
                  QORFeature::Of(next[firstThere + columnsThere - 1]));
        for (int i = 1; i + 1 < columns; ++i) EXPECT_EQ(FindCounterpart(made[first + i], next), nullptr) << i;
      }
    }
}

// Such as the slots for the frets of a neck. They get closer to each other, and those that end beside its edges longer.
// There may be more of them at its far end, wherever its nut is.
TEST(UnnamedRows, AreInTheirOrderWhenTheyAreUnevenlySpacedInAnotherLength) {
  const auto saw = [](double scale, bool isThrough, int first, int step, int count = 22, int side = 1) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Fretboard"));
    const auto getPlace = [scale](int fret) { return scale * (1 - std::pow(2, -fret / 12.0)); };
    const double end = getPlace(count) + 12;
    QORPartBuilder::AddPad(tool, {}, {0, -21, 1, side * end, -28, 1, side * end, 28, 1, 0, 21}, 6);
    Made slots(count);
    for (int i = 0, next = first; i < count; ++i, next = (next + step) % count) {
      const double place = getPlace(next + 1), half = isThrough ? 30 : 19 + 7 * place / end;
      const double x = side * place, far = x + side * 0.6;
      slots[next] = QORPartBuilder::AddPad(tool, {{0, 0, 4}, {1, 0, 0}, {0, 1, 0}},
                                           {x, -half, 1, far, -half, 1, far, half, 1, x, half}, 3, 1);
    }
    return slots;
  };
  for (const bool isThrough : {true, false})
    for (const double scale : {864.0, 635.0, 628.65})
      for (const auto& [first, step] : {std::pair(0, 1), {21, 21}, {11, 5}}) {
        const Made made = saw(648, isThrough, 0, 1), next = saw(scale, isThrough, first, step);
        ExpectCounterparts(made, next,
                           testing::Message() << (isThrough ? "" : "not up to the edges, ") << "for " << scale
                                              << ", begun with " << first);
      }
  for (const int side : {1, -1})
    for (const auto& [count, countThere] : {std::pair(19, 20), {19, 22}, {22, 19}})
      for (const double scale : {650.0, 628.0, 580.0})
        ExpectCounterparts(saw(650, true, 0, 1, count, side), saw(scale, true, 5, 1, countThere, side),
                           testing::Message() << count << " to " << countThere << " for " << scale << ", to " << side);
}

// Such as the pins of a harp, each a little farther from the next one. All of them have also moved, so that most are
// nearer to the place of another one.
TEST(UnnamedRows, AreInTheirOrderWhenTheyAreUnevenlySpacedAtAnotherScaleAndOthersFollowThem) {
  const auto drill = [](int count, double first, double scale) {
    Places places;
    for (int i = 0; i < count; ++i) places.emplace_back(first + scale * (27.55 + 1.45 * i) * i, 50);
    return Drill(places, places.back().x + 21, 10);
  };
  for (const auto& [count, countThere] : {std::pair(15, 14), {15, 17}, {6, 5}})
    ExpectCounterparts(drill(count, 68, 1), drill(countThere, 91.72, 1.04),
                       testing::Message() << count << " to " << countThere << " pins");
}

// Such as the holes for the pipes of an organ, each a little closer to the next one. With a wider pitch and one more,
// the last ones are nearly as far apart as before, and as far from the end of their board.
TEST(UnnamedRows, AreInTheirOrderWhenAWiderPitchPutsTheLastOnesNearlyAsFarApartAsBefore) {
  const auto drill = [](int count, double pitch) {
    Places places{{30, 50}};
    for (int i = 1; i < count; ++i) places.emplace_back(places.back().x + pitch * std::pow(0.97, i - 1), 50);
    return Drill(places, places.back().x + 40, 10);
  };
  for (const auto& [count, countThere] : {std::pair(5, 6), {9, 10}}) {
    Made made = drill(count, 30.5);
    made.pop_back();  // goes with the end of the board, which is as far from the last one there
    ExpectCounterparts(made, drill(countThere, 31.5), testing::Message() << count << " to " << countThere);
  }
}

// Such as the air holes of a glass pane. In a deeper case, some stand where others stood, or all where they stood, if
// the pane is drawn around its middle.
TEST(UnnamedRows, GoWithTheMiddleOrAnEndOfALongerPartInWhateverOrderTheyWereMade) {
  constexpr int count = 5;
  constexpr double pitch = 30, usual = 400;
  struct Habit {
    double origin;  // this share of the pane is on its left
    double before;  // and this share of what a longer one has more lies before the row
  };
  const auto drill = [](double length, const Habit& habit, const std::array<int, count>& order, bool isBoredFirst) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pane"));
    const double left = -habit.origin * length, right = left + length,
                 middle = left + usual / 2 + habit.before * (length - usual);
    QORPartBuilder::AddPad(tool, {}, {left, 0, 1, right, 0, 1, right, 300, 1, left, 300}, 8);
    const auto bore = [&](double x, double y, double diameter) {
      return QORPartBuilder::AddHole(tool, {x, y, 8}, {0, 0, -1}, diameter, 8);
    };
    if (isBoredFirst) bore(left + 45, 240, 12);
    Made holes(count);
    for (const int i : order) holes[i] = bore(middle + (i - 2) * pitch, 35, 10);
    if (!isBoredFirst) bore(left + 45, 240, 12);
    return holes;
  };
  constexpr std::array order{0, 1, 2, 3, 4};
  for (const Habit& habit : {Habit{0, 0.5}, {0, 1}, {0.5, 0.5}, {0.5, 1}, {0.5, 0}, {1, 0.5}, {1, 0}}) {
    const Made made = drill(usual, habit, order, true);
    for (const double longer : {-2 * pitch, pitch, 2 * pitch, 4 * pitch})
      for (const auto& [next, isBoredFirst] :
           {std::pair(order, true), {order, false}, {{4, 3, 2, 1, 0}, true}, {{2, 0, 4, 1, 3}, true}}) {
        const Made holes = drill(usual + longer, habit, next, isBoredFirst);
        for (int i = 0; i < count; ++i)
          EXPECT_EQ(FindCounterpart(made[i], holes), QORFeature::Of(holes[i]))
              << i << " in a pane " << longer << " longer, drawn from " << habit.origin << ", with " << habit.before
              << " of it before the row, begun with " << next[0] << (isBoredFirst ? "" : ", before the bore");
      }
  }
}

// Such as the baffles of a tube that gets longer before the first one. They leave no room for another one behind them.
TEST(UnnamedRows, GoWithTheEndOfAPartThatTheyFillWhenThatMovesByTheirPitch) {
  constexpr double pitch = 18;
  for (const int count : {3, 5}) {
    Places places;
    for (int i = 0; i < count; ++i) places.emplace_back(7 + i * pitch, 50);
    const double length = places.back().x + 14;
    const Made made = Drill(places, length, 10);
    for (QORMathPoint2D& place : places) place.x += pitch;
    std::ranges::reverse(places);
    Made next = Drill(places, length + pitch, 10);
    std::ranges::reverse(next);
    ExpectCounterparts(made, next, testing::Message() << count);
  }
}

// Somebody has drawn the plate again, and begun to drill it at another corner.
TEST(UnnamedRows, AreKnownByTheirPlacesWhenTheyWereMadeInAnotherOrder) {
  constexpr int count = 5;
  const auto getPlace = [](int row, int column) { return QORMathPoint2D(20 + 10 * column, 20 + 10 * row); };
  Places byRows, byColumns;
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j) {
      byRows.push_back(getPlace(i, j));
      byColumns.push_back(getPlace(count - 1 - j, i));
    }
  const Made made = Drill(byRows, 100, 10), next = Drill(byColumns, 100, 10);
  for (std::size_t i = 0; i < made.size(); ++i) {
    const auto place = std::ranges::find(byColumns, byRows[i]);
    EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[place - byColumns.begin()])) << i;
  }
}

// Their middles are nearer to each other then.
TEST(UnnamedRows, OfSlotsThatBecomeDeeperAreKnownWhateverTheirOrder) {
  constexpr int count = 6;
  const auto cut = [](double inner, bool runsBack) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Segment"));
    QORPartBuilder::AddPad(tool, {}, {20, 0, 1, 41, 0, 2, 0, 41, -41, 0, 1, -20, 0, 2, 0, 20, 20, 0}, 4);
    Made slots(count);
    for (int i = 0; i < count; ++i) {
      const int place = runsBack ? count - 1 - i : i;
      const double angle = 0.2 + 0.05 * place, x = std::cos(angle), y = std::sin(angle);
      slots[place] = QORPartBuilder::AddPad(tool, {{}, {x, y, 0}, {-y, x, 0}},
                                            {inner, -0.4, 1, 43, -0.4, 1, 43, 0.4, 1, inner, 0.4}, 4, 1);
    }
    return slots;
  };
  const Made made = cut(28, false), next = cut(27, true);
  ExpectCounterparts(made, next);
}

// A coil lies around the middle of its tray. Its bends were made first, so that its pipes have other numbers.
TEST(UnnamedRows, HaveNoNewOneBetweenThemInTheMiddleOfALongerPart) {
  constexpr double pitch = 40;
  const auto lay = [](int count) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Coil"));
    const double end = pitch * (count - 1) / 2, edge = end + 20;
    QORPartBuilder::AddPad(tool, {}, {-40, -edge, 1, 340, -edge, 1, 340, edge, 1, -40, edge}, -5);
    for (int i = 0; i < count - 1; ++i)
      QORPartBuilder::AddShaft(tool, {{i % 2 ? 0. : 300., pitch * (i + 0.5) - end, 0}, {0, 1, 0}, {0, 0, 1}},
                               {5, pitch / 2, 0, 8}, i % 2 ? QORPI : -QORPI);
    Made pipes;
    for (int i = 0; i < count; ++i)
      pipes.push_back(QORPartBuilder::AddPad(tool, {{0, pitch * i - end, 0}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 8}, 300));
    return pipes;
  };
  const Made made = lay(6);
  for (const int count : {5, 7, 8}) {
    const Made next = lay(count);
    for (int i = 0; i < std::min(6, count); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i << " of " << count;
  }
}

// What is left of it has a part with twice the pitch.
TEST(UnnamedRows, StayWhereTheyAreWhenSomeAreLeftOut) {
  Places row;
  for (int i = 1; i <= 7; ++i) row.emplace_back(20 * i, 50);
  const Made made = Drill(row, 200, 10), next = Drill({row[0], row[1], row[2], row[4], row[6]}, 200, 10);
  const std::optional<int> expected[] = {0, 1, 2, {}, 3, {}, 4};
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), expected[i] ? QORFeature::Of(next[*expected[i]]) : nullptr) << i;
}

// The distances between all of them are in the same proportion as before, but from another hole on.
TEST(UnnamedRows, StayWhereTheyAreWhenOneIsPutAtTheirOtherEndOrBetweenThem) {
  const std::pair<std::vector<double>, std::vector<double>> cases[] = {
      {{200, 260, 280}, {200, 260, 20}},
      {{160, 240, 80, 120}, {160, 100, 80, 120}},
      {{20, 30, 40, 60}, {20, 30, 40, 60, 25}},
      {{200, 165, 135, 95, 50}, {200, 165, 135, 95, 50, 72.5}}};
  const auto drill = [](const std::vector<double>& row) {
    Places places;
    for (const double x : row) places.emplace_back(x, 50);
    return Drill(places, 300, 10);
  };
  for (const auto& [row, nextRow] : cases) {
    const Made made = drill(row), next = drill(nextRow);
    ExpectCounterparts(made, next, testing::Message() << row.size() << " holes");
  }
}

// Such as the hooks of a batten. Each is still the nearest to its former place.
TEST(UnnamedRows, StayWhereTheyAreWhenALongerOneHasNearlyTheSamePitch) {
  constexpr auto make = [](int count, double pitch) {
    Places row;
    for (int i = 0; i < count; ++i) row.emplace_back(100 + i * pitch, 150);
    return Drill(row, count * 400 + 200 + pitch, 10);
  };
  for (const auto& [count, countThere] : {std::pair(4, 6), {6, 4}, {7, 8}, {8, 6}})
    ExpectCounterparts(make(count, 400), make(countThere, 402),
                       testing::Message() << count << " to " << countThere << " holes");
}

// Such as the platforms of a car stacker, each with a hole for both of its chains. All holes of a chain have one axis.
TEST(UnnamedRows, OneAboveTheOtherStayWhereTheyAreWhenTheirPartGetsOneMoreLevel) {
  constexpr auto make = [](int levels) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stacker"));
    Made made;
    for (int i = 0; i < levels; ++i)
      QORPartBuilder::AddPad(tool, {{0, 0, i * 2000.0}, {1, 0, 0}, {0, 1, 0}},
                             {0, 0, 1, 5000, 0, 1, 5000, 2600, 1, 0, 2600}, 120);
    for (int i = 0; i < levels; ++i)
      for (const double x : {300, 4700})
        made.push_back(QORPartBuilder::AddHole(tool, {x, 1300, i * 2000.0 + 120}, {0, 0, -1}, 40, 120));
    return made;
  };
  for (const auto& [levels, levelsThere] : {std::pair(2, 3), {3, 4}, {4, 5}, {3, 5}, {4, 3}, {3, 2}}) {
    const Made made = make(levels), next = make(levelsThere);
    ExpectCounterparts(made, next, testing::Message() << levels << " to " << levelsThere << " levels");
  }
}

// Whatever is changed beside them: those that were known tell no more of the others.
TEST(UnnamedRows, AtAnotherPitchAreKnownAsBeforeOnceSomethingElseHasChanged) {
  const auto drill = [](int count, double pitch) {
    Places places{{15, 150}};
    for (int i = 0; i < count; ++i) places.emplace_back(30 + pitch * i, 50);
    return Drill(places, 300, 10);
  };
  for (const auto& [count, pitch] : {std::pair{5, 60.0}, {7, 40.0}, {5, 20.0}}) {
    const Made row = drill(3, count * pitch > 200 ? 120 : 30), next = drill(count, pitch);
    const auto list = [&] {
      std::vector<const QORFeature*> found;
      for (const QORISpecObject_var& each : row) found.push_back(FindCounterpart(each, next));
      return found;
    };
    const std::vector<const QORFeature*> before = list();
    QORFields(next[0]).SetReal("Diameter", 6);
    EXPECT_EQ(list(), before) << count << " at " << pitch;
  }
}

// Others were moved, and one was added after all.
TEST(UnnamedRows, AreKnownByTheirNumbersBeforeOneThatHasStayed) {
  const Made made = Drill({{20, 50}, {50, 80}, {110, 20}, {170, 50}}, 200, 10),
             next = Drill({{24, 55}, {56, 83}, {110, 20}, {170, 50}, {80, 110}}, 200, 10);
  ExpectCounterparts(made, next);
}

TEST(UnnamedRows, TakeNoNewHoleOfTheNextSizeForADeletedOne) {
  const Made made = Drill({{20, 50}, {60, 20}, {100, 80}, {140, 50}}, 200, 10);
  Made next = Drill({{24, 50}, {72, 20}, {120, 80}, {168, 50}}, 240, 10);
  QORDeleteFeature(next[3]);
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORILinkableObject_var(next[0])->GetDocument());
  next[3] = QORPartBuilder::AddHole(tool, {200, 50, 10}, {0, 0, -1}, 5, 10);
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), i < 3 ? QORFeature::Of(next[i]) : nullptr) << i;
}

// A deleted one stood where another one has moved up since.
TEST(UnnamedRows, AreKnownThroughTheRevisionInBetween) {
  const Places row = {{40, 50}, {60, 50}, {80, 50}, {100, 50}, {120, 50}};
  const Made made = Drill(row, 200, 10), next = Drill(row, 200, 10);
  for (const int i : {1, 3}) QORDeleteFeature(next[i]);
  for (const int i : {0, 2, 4}) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
  QORFields(next[2]).SetReals("Origin", {60, 50, 10});
  QORFields(next[4]).SetReals("Origin", {80, 50, 10});
  const Made last = Drill({row[0], row[1], row[2]}, 200, 10);
  for (const int i : {0, 2, 4}) EXPECT_EQ(FindCounterpart(next[i], last), QORFeature::Of(last[i / 2])) << i;
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], last), i % 2 ? nullptr : QORFeature::Of(last[i / 2])) << i;
}

// Equal holes have moved up to the numbers of others. That says nothing about the one chamber of the housing.
TEST(UnnamedRows, LeaveTheNumbersOfOtherFeaturesWhenTheyHaveMoreHoles) {
  const auto cast = [](double size, int bolts) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Housing"));
    const QORMathPlane upright({}, {1, 0, 0}, {0, 0, 1});
    QORPartBuilder::AddShaft(tool, upright, {0, 0, 1, size, 0, 1, size, 50, 1, 0, 50}, QOR2PI);
    const double floor = 50 - 0.2 * size, above = 50 + 0.1 * size, radius = 0.7 * size;
    const Made chamber = {QORPartBuilder::AddShaft(
        tool, upright, {0, floor, 1, radius, floor, 1, radius, above, 1, 0, above}, QOR2PI, 1)};
    for (const auto& [count, circle, diameter] : {std::tuple(bolts, 0.9, 14.0), {6, 0.8, 8.0}})
      for (int i = 0; i < count; ++i) {
        const double radians = QOR2PI * (i + 0.5) / count, r = circle * size;
        QORPartBuilder::AddHole(tool, {r * std::cos(radians), r * std::sin(radians), 50}, {0, 0, -1}, diameter, 50);
      }
    return chamber;
  };
  const Made made = cast(100, 4), next = cast(120, 8);
  EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
  EXPECT_EQ(FindCounterpart(next[0], made), QORFeature::Of(made[0]));
}

// More bolts on top have moved the holes of the front up together, in whatever order these were made.
TEST(UnnamedRows, KeepTheirOrderOnOneSideWhenAnotherOneHasMoreHoles) {
  const auto drill = [](double size, int bolts, const std::vector<int>& order) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Housing"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, size, 0, 1, size, size, 1, 0, size}, size);
    for (int i = 0; i < bolts; ++i)
      QORPartBuilder::AddHole(tool, {(i + 1) * size / (bolts + 1), 0.8 * size, size}, {0, 0, -1}, 9, 20);
    constexpr double places[][2] = {{0.2, 0.2}, {0.8, 0.2}, {0.8, 0.7}, {0.2, 0.7}};
    Made holes;
    for (const int i : order)
      holes.push_back(QORPartBuilder::AddHole(tool, {places[i][0] * size, 0, places[i][1] * size}, {0, 1, 0}, 9, 20));
    return holes;
  };
  const Made made = drill(100, 4, {0, 1, 2, 3});
  for (const std::vector<int>& order : {std::vector{0, 1, 2, 3}, {0, 2, 1, 3}}) {
    const Made next = drill(130, 6, order);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[order[i]], next), QORFeature::Of(next[i])) << order[i];
  }
}

// The left-hand part has all holes at their distances from each other, in whatever order they were drilled.
TEST(UnnamedRows, AreKnownInALeftHandThatWasDrilledInAnotherOrder) {
  const auto drill = [](const std::vector<double>& places) {
    Places row;
    for (const double x : places) row.emplace_back(x, 50);
    return Drill(row, places[0] < 0 ? -200 : 200, 10);
  };
  const Made made = drill({20, 45, 80, 140}), inOrder = drill({-20, -45, -80, -140}),
             inOtherOrder = drill({-80, -20, -140, -45});
  constexpr int there[] = {1, 3, 0, 2};
  for (std::size_t i = 0; i < made.size(); ++i) {
    EXPECT_EQ(FindCounterpart(made[i], inOtherOrder), QORFeature::Of(inOtherOrder[there[i]])) << i;
    EXPECT_EQ(FindCounterpart(made[i], inOrder), QORFeature::Of(inOrder[i])) << i;
  }
}

// Only the plug at one end of the block tells its hand, which lacks the first port, and then the last one.
TEST(UnnamedRows, AreKnownInALeftHandThatLacksOneOfTheirEnds) {
  constexpr std::size_t count = 5;
  const auto drill = [](double hand, std::size_t missing) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Manifold"));
    const double end = 100 * hand;
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, end, 0, 1, end, 40, 1, 0, 40}, 30);
    Made ports;
    for (std::size_t i = 0; i < count; ++i)
      if (i != missing)
        ports.push_back(QORPartBuilder::AddHole(tool, {hand * (20.0 + 15 * i), 20, 30}, {0, 0, -1}, 8, 15));
    QORPartBuilder::AddHole(tool, {0, 20, 15}, {hand, 0, 0}, 12, 100);
    QORPartBuilder::AddHole(tool, {0, 20, 15}, {hand, 0, 0}, 16, 10);
    return ports;
  };
  const Made made = drill(1, count);
  for (const std::size_t missing : {std::size_t{0}, count - 1}) {
    const Made next = drill(-1, missing);
    for (std::size_t i = 0; i < count; ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), i == missing ? nullptr : QORFeature::Of(next[i - (i > missing)]))
          << "port " << i << " without " << missing;
  }
}

// A guide rail of another length has more or fewer brackets, so that what was made after them has got another number.
TEST(UnnamedRows, LeaveTheHolesAtTheFarEndWhereTheyAre) {
  struct Rail {
    Rail(double length, int brackets) {
      const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
      QORPartBuilder::AddPad(tool, {}, {0, -45, 1, 45, -45, 1, 45, 45, 1, 0, 45}, length);
      const auto drill = [&](Made& holes, double height, double y, double diameter) {
        holes.push_back(QORPartBuilder::AddHole(tool, {0, y, height}, {1, 0, 0}, diameter, 45));
      };
      for (const double height : {25.0, 105.0, length - 105, length - 25})
        for (const double y : {-28.0, 28.0}) drill(others, height, y, 13);
      for (int i = 0; i < brackets; ++i) drill(row, 700 + 1000 * i, 0, 11);
      for (const double height : {300.0, length - 300}) drill(others, height, 0, height > 300 ? 20 : 30);
    }
    Made row, others;
  };
  const Rail rail(5000, 4);
  for (const Rail& next : {Rail(2500, 2), Rail(6000, 5), Rail(6000, 4), Rail(4800, 4)}) {
    for (std::size_t i = 0; i < rail.others.size(); ++i)
      EXPECT_EQ(FindCounterpart(rail.others[i], next.others), QORFeature::Of(next.others[i])) << i;
    for (std::size_t i = 0; i < rail.row.size(); ++i)
      EXPECT_EQ(FindCounterpart(rail.row[i], next.row), i < next.row.size() ? QORFeature::Of(next.row[i]) : nullptr)
          << i;
  }
}

// The first row has moved by just its own pitch, so that two of its holes stand where others stood, and the second one
// has as many of their size.
TEST(UnnamedRows, MoveTogetherWithTheEndOfAShorterPlate) {
  const auto drill = [](double length) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 120, 1, 0, 120}, 12);
    Made holes;
    const auto add = [&](double x, double y, double diameter) {
      holes.push_back(QORPartBuilder::AddHole(tool, {x, y, 12}, {0, 0, -1}, diameter, 12));
    };
    for (const double toEnd : {36, 56, 76}) add(length - toEnd, 12, 4);
    for (const double x : {33, 50}) add(x, 36, 8);
    for (const double toEnd : {18, 32, 46, 60, 74, 88}) add(length - toEnd, 62, 4);
    return holes;
  };
  const Made made = drill(220);
  for (const double length : {200, 240, 206}) {
    const Made next = drill(length);
    ExpectCounterparts(made, next, testing::Message() << length << " long");
  }
}

// In a narrower press, a rod stands where the spindle did: as little as its size does its number say that it is the
// same.
TEST(UnnamedRows, TakeNoOtherHoleThatStandsThereInANarrowerPart) {
  const auto cast = [](double width, double reach, int grooves) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Press"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, 70, 1, 0, 70}, 80);
    for (int i = 0; i < grooves; ++i) {
      const double y = 5 + 10 * i;
      QORPartBuilder::AddPad(tool, {}, {0, y, 1, width, y, 1, width, y + 4, 1, 0, y + 4}, 2, 1);
    }
    Made holes;
    const auto drill = [&](double x, double y, double height, double diameter) {
      holes.push_back(QORPartBuilder::AddHole(tool, {x, y, height}, {0, 0, -1}, diameter, height));
    };
    for (const double x : {20.0, width - 20})
      for (const double y : {18, 52}) drill(x, y, 80, 11);
    drill(width / 2, 35, 115, 32);
    for (const double x : {width / 2 - reach, width / 2 + reach}) drill(x, 35, 80, 16);
    return holes;
  };
  for (const int grooves : {0, 5}) {
    const Made made = cast(460, 60, grooves), next = cast(360, 50, grooves);
    ExpectCounterparts(made, next, testing::Message() << grooves << " grooves");
  }
}

// A hole more before them has given each seat the number of the next bore.
TEST(UnnamedRows, TakeNoSeatOfALongerPartForItsBore) {
  const auto drill = [](double length, const std::vector<double>& places, bool hasMore) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bar"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 40, 1, 0, 40}, 10);
    const auto add = [&](double x, double diameter, double depth) {
      return QORPartBuilder::AddHole(tool, {x, 20, 10}, {0, 0, -1}, diameter, depth);
    };
    if (hasMore) add(8, 5, 10);
    Made holes;
    for (const double x : places) {
      holes.push_back(add(x, 9, 10));
      holes.push_back(add(x, 15, 4));
    }
    return holes;
  };
  const Made made = drill(200, {20, 60, 105, 160}, false), next = drill(260, {20, 75, 140, 215}, true);
  for (std::size_t i = 0; i < made.size(); ++i) ExpectNoOther(made[i], next, i);
}

// A wider castor plate has its slots elsewhere, and no screws. Of two bolts, the one that is left stands where it was.
TEST(UnnamedRows, LeaveTheOnlyHoleOfItsSideWhereItIs) {
  const auto make = [](double width, int screws, const std::vector<double>& heights) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {-width, -40, 1, width, -40, 1, width, 40, 1, -width, 40}, 60);
    for (const double x : {10 - width, width - 10})
      for (const double y : {-28, 28})
        QORPartBuilder::AddPad(tool, {}, {x - 6, y - 4, 1, x + 6, y - 4, 1, x + 6, y + 4, 1, x - 6, y + 4}, 60, 1);
    for (int i = 0; i < screws; ++i) QORPartBuilder::AddHole(tool, {20.0 * i - 10, 0, 60}, {0, 0, -1}, 5, 10);
    Made bolts;
    for (const double z : heights) bolts.push_back(QORPartBuilder::AddHole(tool, {0, -40, z}, {0, 1, 0}, 8, 80));
    return bolts;
  };
  const Made next = make(58, 0, {30});
  EXPECT_EQ(FindCounterpart(make(52, 2, {30})[0], next), QORFeature::Of(next[0]));
  const Made two = make(52, 2, {16, 30});
  EXPECT_EQ(FindCounterpart(two[0], next), nullptr);
  EXPECT_EQ(FindCounterpart(two[1], next), QORFeature::Of(next[0]));
}

// The rail of a rack with more or fewer units is also a little longer at both ends. Its holes come again with each
// unit, and those in the middle would be as far from the middle as all were before.
TEST(UnnamedRows, AreCountedFromTheFirstOneOfALongerRail) {
  const auto punch = [](int units, double end) {
    constexpr double unit = 44.45, thickness = 2;
    const double length = units * unit + 2 * end;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 20, 0, 1, 20, length, 1, 0, length}, thickness);
    Made holes;
    for (int i = 0; i < units; ++i)
      for (const double place : {6.35, 22.225, 38.1})
        holes.push_back(
            QORPartBuilder::AddHole(tool, {10, end + i * unit + place, thickness}, {0, 0, -1}, 9.5, thickness));
    return holes;
  };
  const Made made = punch(42, 0);
  for (const auto& [units, end] : {std::pair(48, 5.0), {48, 20.0}, {44, 10.0}, {38, 5.0}}) {
    const Made next = punch(units, end);
    ExpectCounterparts(made, next, testing::Message() << units << " units, " << end << " mm longer at both ends");
  }
}

// Such as the rivets in the arm of a hinge that is moulded anew.
TEST(UnnamedRows, OfTwoAreInTheirOrderWhenBothHaveMovedAndWereMadeInTheOther) {
  const auto mould = [](double length, double first, double second, double width) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Hinge"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 26, 1, 0, 26}, 16);
    QORPartBuilder::AddHole(tool, {13, 13, 16}, {0, 0, -1}, 10, 16);  // for its pin
    Made rivets;
    for (const double x : {first, second})
      rivets.push_back(QORPartBuilder::AddHole(tool, {x, 13, 16}, {0, 0, -1}, width, 16));
    return rivets;
  };
  const Made made = mould(80, 45, 60, 5);
  for (const double length : {74, 80, 96})
    for (const auto& [near, far] : {std::pair(40, 56), {50, 68}, {52, 62}, {62, 70}})
      for (const double width : {5, 6}) {
        const Made next = mould(length, far, near, width);
        ExpectCounterparts(made, {next[1], next[0]},
                           testing::Message()
                               << "at " << near << " and " << far << " of " << length << ", " << width << " wide");
      }
}

// A row goes with the far side of a wider plate, or with the far end of a longer one, from which the others are as far
// as before. The second case may stay unknown.
TEST(UnnamedRows, GetOneMoreBeforeTheirFirstOneWhileTheyGoWithAnEndOfTheirPlate) {
  const auto drill = [](int count, double start, double y, double length, double width) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 10);
    Made holes;
    for (int i = 0; i < count; ++i)
      holes.push_back(QORPartBuilder::AddHole(tool, {start + i * 20, y, 10}, {0, 0, -1}, 5, 10));
    return holes;
  };
  const Made made = drill(8, 40, 50, 220, 100);
  const Made wider = drill(9, 20, 68, 220, 118), longer = drill(9, 45, 50, 245, 100);
  for (std::size_t i = 0; i < made.size(); ++i) {
    EXPECT_EQ(FindCounterpart(made[i], wider), QORFeature::Of(wider[i + 1])) << i;
    EXPECT_NE(FindCounterpart(made[i], longer), QORFeature::Of(longer[i])) << i;
  }
}

// The ring of the other flange has as many holes, and that one is as thick now as this one was.
TEST(UnnamedRows, StayInTheirRingWhenBothFlangesGetThicker) {
  constexpr int count = 8;
  const auto build = [](double thickness) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pipe"));
    const double upper = thickness + 4, end = 100 + thickness + upper;
    const auto turn = [&](double radius, double from, double to) {
      QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
                               {10, from, 1, radius, from, 1, radius, to, 1, 10, to}, QOR2PI);
    };
    turn(60, 0, thickness);
    turn(20, thickness, end - upper);
    turn(70, end - upper, end);
    Made holes;
    for (const auto& [radius, top, depth] : {std::array{50.0, thickness, thickness}, {60.0, end, upper}})
      for (int i = 0; i < count; ++i) {
        const double angle = QOR2PI * i / count;
        holes.push_back(QORPartBuilder::AddHole(tool, {radius * std::cos(angle), radius * std::sin(angle), top},
                                                {0, 0, -1}, 10, depth));
      }
    return holes;
  };
  ExpectCounterparts(build(14), build(18));
}

// The bolts round a bore through a block, which is no round part itself.
TEST(UnnamedRows, KeepTheFirstAndTheOppositeOneOfEachRingThatGetsMoreOrFewer) {
  constexpr double length = 120;
  constexpr auto drill = [](int count) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Block"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 90, 1, 0, 90}, 80);
    Made holes;
    for (const double x : {0.0, length})
      for (int i = 0; i < count; ++i) {
        const QORMathPoint2D place = QORMathPoint2D(75, 40).Rotated({45, 40}, i * QOR2PI / count);
        holes.push_back(QORPartBuilder::AddHole(tool, {x, place.x, place.y}, {x > 0 ? -1.0 : 1.0, 0, 0}, 6, 15));
      }
    return holes;
  };
  for (const auto& [count, countThere] : {std::pair(6, 8), {8, 6}, {4, 6}}) {
    const Made made = drill(count), next = drill(countThere);
    for (int i = 0; i < 2 * count; ++i) {
      const bool isKnown = 2 * i % count == 0;
      EXPECT_EQ(FindCounterpart(made[i], next), isKnown ? QORFeature::Of(next[i * countThere / count]) : nullptr)
          << "hole " << i << " of " << count << " at each end";
    }
  }
}

// In a door that is drilled in the other order, the upper hinge sits higher by as much as its holes are apart.
TEST(UnnamedRows, BelongToAHingeThatMovesByItsOwnSpacing) {
  const Made made = Drill({{96, 37}, {160, 37}, {1704, 37}, {1768, 37}}, 2000, 16);
  for (const double moved : {64, -64}) {
    Made next = Drill({{1768 + moved, 37}, {1704 + moved, 37}, {160, 37}, {96, 37}}, 2000, 16);
    std::ranges::reverse(next);
    ExpectCounterparts(made, next, testing::Message() << "moved by " << moved);
  }
}

namespace {

// Like the louvres of a shutter on both sides of its middle rail.
struct Field {
  double start;
  int count, firstThere = 0;  // which one of the next revision is the first one, or was before that
};

Places ListPlaces(const std::vector<Field>& fields) {
  constexpr double pitch = 40;
  Places places;
  for (const auto& [start, count, firstThere] : fields)
    for (int i = 0; i < count; ++i) places.emplace_back(start + i * pitch, 50);
  return places;
}

Made DrillFields(const Places& places, double thickness, double diameter) {
  const Made holes = Drill(places, places.back().x + 500, thickness);
  for (const QORISpecObject_var& hole : holes) QORFields(hole).SetReal("Diameter", diameter);
  return holes;
}
Made DrillBesideWiderOnes(Places places) {
  const std::size_t count = places.size();
  for (std::size_t i = 0; i < count; ++i) places.emplace_back(places[i].x, 150);
  const Made holes = DrillFields(places, 10, 5);
  for (std::size_t i = count; i < holes.size(); ++i) QORFields(holes[i]).SetReal("Diameter", 8);
  return holes;
}
Made PutInLouvres(const Places& places, double length) {
  QORDocument* const louvre = QORPartBuilder::CreatePart("Louvre");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(louvre), {}, {0, 0, 1, 8, 0, 1, 8, length, 1, 0, length}, 38);
  const QORIProduct_var shutter = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Shutter"));
  Made louvres;
  for (const auto& [x, y] : places) louvres.push_back(QORProductBuilder::AddInstance(shutter, louvre, {{}, {x, y, 0}}));
  return louvres;
}

void ExpectFields(const Made& made, const std::vector<Field>& fields, const Made& there,
                  const std::vector<Field>& next) {
  for (std::size_t field = 0, own = 0, other = 0; field < fields.size(); ++field) {
    for (int i = 0; i < fields[field].count; ++i) {
      const int place = i + next[field].firstThere;
      const bool isGone = place < 0 || place >= next[field].count;
      EXPECT_EQ(FindCounterpart(made[own + i], there), isGone ? nullptr : QORFeature::Of(there[other + place]))
          << i << " of field " << field;
    }
    own += fields[field].count;
    other += next[field].count;
  }
}

}  // namespace

// Those in the next field are not taken for their neighbours.
TEST(UnnamedRows, InSeveralFieldsMakeRoomForMoreOrFewerInOneOfThem) {
  using Make = std::function<Made(const Places&)>;
  const auto drill = [](double thickness, double diameter) -> Make {
    return [=](const Places& places) { return DrillFields(places, thickness, diameter); };
  };
  const auto putIn = [](double length) -> Make {
    return [=](const Places& places) { return PutInLouvres(places, length); };
  };
  const struct {
    const char* what;
    Make make, makeNext;
  } kinds[] = {{"holes", drill(10, 5), drill(10, 5)},
               {"deeper holes", drill(10, 5), drill(14, 5)},
               {"wider holes", drill(10, 5), drill(10, 6)},
               {"holes beside wider ones", DrillBesideWiderOnes, DrillBesideWiderOnes},
               {"longer louvres", putIn(300), putIn(340)}};
  const std::vector<Field> fields = {{50, 5}, {310, 7}};
  const struct {
    const char* what;
    std::vector<Field> next;
  } cases[] = {{"one more in the first field", {{50, 6}, {350, 7}}},
               {"three more, so that the last one stands where the next field began", {{50, 8}, {430, 7}}},
               {"two fewer", {{50, 3}, {230, 7}}},
               {"two more in the first field, and one more in the next one", {{50, 7}, {390, 8}}},
               {"one that was the first of the next field is left out", {{50, 5}, {350, 6, -1}}}};
  for (const auto& [kind, make, makeNext] : kinds)
    for (const auto& [what, next] : cases) {
      SCOPED_TRACE(testing::Message() << kind << ", " << what);
      ExpectFields(make(ListPlaces(fields)), fields, makeNext(ListPlaces(next)), next);
    }
}

// As the holes of a wind chest, which is drilled from its other end. All but the first one have made room for another
// one. The first one still stands there, though all may as well have gone that way.
TEST(UnnamedRows, GiveTheFirstHoleToNoNewOneThatHasRoomBehindIt) {
  const auto drill = [](const std::vector<double>& places) {
    Places reversed;
    for (const double x : places) reversed.insert(reversed.begin(), {x, 50});
    return Drill(reversed, places.back() + 50, 10);
  };
  const Made made = drill({50, 100, 130, 175, 205, 235, 275, 290, 330}),
             next = drill({50, 85, 135, 165, 210, 240, 270, 310, 325, 365});
  ExpectNoOther(made.back(), next, next.size() - 1);
}
