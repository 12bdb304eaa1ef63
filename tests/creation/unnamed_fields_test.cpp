// Fields of holes that nobody has named, several rows beside each other, in the next revision or size of their part:
// made in another order, at another pitch, with some more or fewer.
#include <algorithm>
#include <array>

#include "tests/creation/unnamed.h"

// Such as the posts of a filter, or the ports of a chip beside its vents, which stay: some stand where others stood,
// and next to no row does.
TEST(UnnamedRows, OfAGridAtAnotherPitchAreKnownInWhateverOrderTheyWereMade) {
  struct Grid {
    double left, pitch, offset;  // of every second row
  };
  const auto lay = [](const Grid& grid) {
    Places places = {{390, 10}, {390, 190}};
    constexpr int columns = 6, rows = 4;
    for (int i = 0; i < columns * rows; ++i) {
      const int row = i / columns;
      places.emplace_back(grid.left + i % columns * grid.pitch + row % 2 * grid.offset, 15 + row * grid.pitch);
    }
    return places;
  };
  const std::pair<Grid, Grid> cases[] = {
      {{20, 60, 0}, {20, 50, 0}}, {{20, 45, 0}, {20, 50, 0}}, {{20, 30, 0}, {10, 60, 0}}, {{20, 40, 20}, {20, 30, 15}}};
  for (const auto& [grid, nextGrid] : cases) {
    const Made made = Drill(lay(grid), 400, 10);
    const Places places = lay(nextGrid);
    for (const std::size_t step : {1, 5, 25}) {
      Places inOrder;
      for (std::size_t i = 0; i < places.size(); ++i) inOrder.push_back(places[i * step % places.size()]);
      for (const double thickness : {10, 14}) {
        const Made next = Drill(inOrder, 400, thickness);
        for (std::size_t i = 0; i < next.size(); ++i)
          EXPECT_EQ(FindCounterpart(made[i * step % made.size()], next), QORFeature::Of(next[i]))
              << i << " at " << nextGrid.pitch << " instead of " << grid.pitch << ", each " << step << " further on, "
              << thickness << " thick";
      }
    }
  }
}

// Such as the cut-outs of a keyboard, whose rows begin a quarter or half of a key beside each other. Made from below
// up, they have the numbers that they would have in the mirror image of the plate. Each has a recess around it.
TEST(UnnamedRows, KeepTheirPlacesInAFieldThatGetsAnotherPitchInWhateverOrderTheyWereMade) {
  constexpr int columns = 11, rows = 4, count = columns * rows;
  constexpr int (*orders[])(int) = {[](int i) { return i; },
                                    [](int i) { return (rows - 1 - i / columns) * columns + i % columns; },
                                    [](int i) { return i % rows * columns + i / rows; }};
  const auto cut = [](double pitch, double width, const auto& order) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Switch plate"));
    const double length = 13 * pitch + 12, depth = rows * pitch + 12;
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, depth, 1, 0, depth}, 1.5);
    const auto cutSquare = [&tool](double x, double y, double half, double deep) {
      return QORPartBuilder::AddPad(
          tool, {}, {x - half, y - half, 1, x + half, y - half, 1, x + half, y + half, 1, x - half, y + half}, deep, 1);
    };
    Made keys(count);
    for (int i = 0; i < count; ++i) {
      constexpr std::array starts{0.0, 0.5, 0.75, 1.25};
      const int key = order(i), row = key / columns;
      const double x = 6 + (starts[row] + key % columns + 0.5) * pitch, y = 6 + (row + 0.5) * pitch;
      cutSquare(x, y, 7.5, 0.5);
      keys[key] = cutSquare(x, y, width / 2, 1.5);
    }
    return keys;
  };
  const Made made = cut(19, 14, orders[0]);
  for (const auto& [pitch, width] : {std::pair(18, 14), {16, 14}, {16, 13}, {20, 14}})
    for (std::size_t order = 0; order < std::size(orders); ++order) {
      const Made next = cut(pitch, width, orders[order]);
      ExpectCounterparts(made, next,
                         testing::Message() << "at " << pitch << ", " << width << " wide, in order " << order);
    }
}

// Such as the tufts of a brush, which is drawn around its middle. With one more in each row, they stand level with
// where those of the next row stood, as in the mirror image of the brush.
TEST(UnnamedRows, KeepTheirSideWhenStaggeredOnesGetMoreOrFewer) {
  constexpr double pitch = 10, margin = 12, depth = 8;
  constexpr auto bore = [](int longest, int count, bool isBackwards, double thickness) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Brush"));
    const double start = (longest - 1) * pitch / -2, end = margin - start, side = count * pitch / 2;
    QORPartBuilder::AddPad(tool, {}, {-end, -side, 1, end, -side, 1, end, side, 1, -end, side}, thickness);
    std::vector<Made> rows(count);
    for (int i = 0; i < count; ++i) {
      const int row = isBackwards ? count - 1 - i : i, isShifted = row % 2;
      for (int hole = 0; hole < longest - isShifted; ++hole)
        rows[row].push_back(QORPartBuilder::AddHole(
            tool, {start + (hole + isShifted / 2.0) * pitch, (row + 0.5) * pitch - side, thickness}, {0, 0, -1}, 4,
            depth));
    }
    return rows;
  };
  for (const int count : {2, 4})
    for (const int longest : {8, 10})
      for (const bool isBackwards : {false, true}) {
        const std::vector<Made> rows = bore(9, count, false, 16),
                                next = bore(longest, count, isBackwards, isBackwards ? 16 : 18);
        for (int row = 0; row < count; ++row)
          for (std::size_t i = 0; i < std::min(rows[row].size(), next[row].size()); ++i)
            EXPECT_EQ(FindCounterpart(rows[row][i], next[row]), QORFeature::Of(next[row][i]))
                << longest << " in each of " << count << " rows, hole " << i << " of row " << row;
      }
}

// Such as those of a bent brush, whose ends turn with them. Somebody may have bored it from its other side.
TEST(UnnamedRows, KeepTheirEndsWhenBentOnesGetMoreOrFewer) {
  constexpr int count = 3;
  constexpr double radius = 240, pitch = 10, step = 4, depth = 8;
  constexpr auto lay = [](double away, double steps) {
    return QORMathPoint2D(0, radius + away).Rotated({}, steps * step * QORDegreeToRadian);
  };
  constexpr auto bore = [lay](int longest, bool isBackwards, int besideThem) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Brush"));
    const double start = (longest - 1) / 2.0, end = start + 1;
    const auto add = [&](const QORMathPoint2D& place) {
      return QORPartBuilder::AddHole(tool, {place.x, place.y, 2 * depth}, {0, 0, -1}, 4, depth);
    };
    const QORMathPoint2D corners[] = {lay(-2 * pitch, end),     lay(-2 * pitch, 0),    lay(-2 * pitch, -end),
                                      lay(count * pitch, -end), lay(count * pitch, 0), lay(count * pitch, end)};
    const auto& [a, b, c, d, e, f] = corners;
    QORPartBuilder::AddPad(tool, {}, {a.x, a.y, 2, b.x, b.y, c.x, c.y, 1, d.x, d.y, 2, e.x, e.y, f.x, f.y}, 2 * depth);
    std::vector<Made> rows(count);
    for (int i = 0; i < count; ++i) {
      const int row = isBackwards ? count - 1 - i : i, last = longest - 1 - row % 2;
      for (int k = 0; k <= last; ++k)
        rows[row].push_back(add(lay(row * pitch, start - (isBackwards ? last - k : k) - row % 2 / 2.0)));
      if (isBackwards) std::ranges::reverse(rows[row]);
    }
    for (int i = 0; i < besideThem; ++i) add(lay(-1.5 * pitch, i));
    return rows;
  };
  const struct {
    int longest, next;
    bool isBackwards;
    int besideThem;  // new ones
  } cases[] = {{7, 8, false, 0}, {8, 7, true, 0}, {14, 15, true, 0}, {14, 15, false, 5}};
  for (const auto& [longest, nextLongest, isBackwards, besideThem] : cases) {
    const std::vector<Made> rows = bore(longest, false, 0), next = bore(nextLongest, isBackwards, besideThem);
    for (int row = 0; row < count; ++row) {
      SCOPED_TRACE(testing::Message() << longest << " to " << nextLongest << ", row " << row);
      const Made &own = rows[row], &there = next[row];
      for (const int i : {0, 1}) {
        EXPECT_EQ(FindCounterpart(own[i], there), QORFeature::Of(there[i]));
        EXPECT_EQ(FindCounterpart(own.rbegin()[i], there), QORFeature::Of(there.rbegin()[i]));
      }
    }
  }
}

// The eleventh row comes to lie where the tenth one lay.
TEST(UnnamedRows, KeepTheirPlacesInAGridWhenTheyComeToLieInOtherRows) {
  constexpr int count = 12;
  const auto drill = [](double pitch) {
    Places places;
    for (int i = 0; i < count * count; ++i) places.emplace_back(5 + i % count * pitch, 5 + i / count * pitch);
    return Drill(places, 200, 10);
  };
  const Made made = drill(10), next = drill(9);
  ExpectCounterparts(made, next);
}

// A keyboard is drawn from its upper side on. The keys of the new row stand where those of the first one stood.
TEST(UnnamedRows, MakeRoomForOneMoreAtTheSideThatTheirPlateIsDrawnFrom) {
  constexpr double pitch = 19;
  constexpr int columns = 10;
  const auto drill = [](double more, bool isMoreFirst) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Switch plate"));
    const double length = 12 * pitch, depth = 4 * pitch + more;
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, -depth, 1, 0, -depth}, 1.5);
    const auto drillRow = [&](double x, double y, Made& row) {
      for (int i = 0; i < columns; ++i)
        row.push_back(QORPartBuilder::AddHole(tool, {x + i * pitch, -y, 1.5}, {0, 0, -1}, 14, 1.5));
    };
    Made keys, added;
    if (more > 0 && isMoreFirst) drillRow(pitch / 2, pitch / 2, added);
    for (const auto& [x, y] : {std::pair(0.5, 0.5), {1.0, 1.5}, {1.25, 2.5}, {1.75, 3.5}})
      drillRow(x * pitch, y * pitch + more, keys);
    if (more > 0 && !isMoreFirst) drillRow(pitch / 2, pitch / 2, added);
    return keys;
  };
  const Made made = drill(0, false);
  for (const bool isMoreFirst : {false, true}) {
    const Made next = drill(1.25 * pitch, isMoreFirst);
    ExpectCounterparts(made, next, testing::Message() << (isMoreFirst ? "after the new ones" : "before the new ones"));
  }
}

// The next size of a grille, or of a zip that is moulded in one piece, has another pitch both ways: some holes lie
// where others lay, or straight above them.
TEST(UnnamedRows, OfAGridAreInTheirOrderAtOtherPitchesBothWays) {
  constexpr int columns = 6;
  for (const int rows : {2, 3, 4})
    for (const double aside : {0.0, 0.5}) {  // of every other row
      const auto drill = [&](double pitch, double apart) {
        Places places;
        for (int row = 0; row < rows; ++row)
          for (int column = 0; column < columns; ++column)
            places.emplace_back(20 + (column + row % 2 * aside) * pitch, 100 + (row - (rows - 1) / 2.0) * apart);
        return Drill(places, 200, 10);
      };
      const Made made = drill(20, 26);
      for (const double pitch : {15, 25, 30})
        for (const double apart : {21, 33}) {
          const Made next = drill(pitch, apart);
          ExpectCounterparts(made, next, testing::Message() << rows << " rows at " << pitch << " and " << apart);
        }
    }
}

// Such as the vents at the end of a longer plate: the nearest ones are as far apart as they were.
TEST(UnnamedRows, OfAGridThatHasGoneWithAnEndAreKnownInWhateverOrderTheyWereMade) {
  constexpr int columns = 3, count = 12;
  const auto lay = [](double left, double apart, int step) {
    Places places;
    for (int i = 0; i < count; ++i) {
      const int at = i * step % count;
      places.emplace_back(left + at % columns * 14, 32 + at / columns * apart);
    }
    return places;
  };
  for (const double apart : {24, 20, 14})
    for (const int step : {5, 7, 11}) {
      const Made made = Drill(lay(142, 24, step), 194, 8), next = Drill(lay(155, apart, 1), 207, 8);
      for (int i = 0; i < count; ++i)
        EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i * step % count]))
            << i << " with rows " << apart << " apart, each " << step << " further on";
    }
}

// Without that one, all others would also fit if they had moved on by a row.
TEST(UnnamedRows, StayInAGridThatLacksOneAndHasGotARowMore) {
  constexpr int columns = 8, count = 2 * columns, gone = 2;
  Places places;
  for (int i = 0; i < count + columns; ++i) places.emplace_back(20 + i % columns * 20, 100 - i / columns * 20);
  const Made made = Drill({places.begin(), places.begin() + count}, 200, 10);
  places.erase(places.begin() + gone);
  const Made next = Drill(places, 200, 10);
  for (int i = 0; i < count; ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), i == gone ? nullptr : QORFeature::Of(next[i < gone ? i : i - 1])) << i;
}

// Each grid would fit the other one at another pitch. The holes of both are told apart by their widths or, where these
// have changed, by their own pitch.
TEST(UnnamedRows, StayInTheirGridWhenAnotherOneHasAsMany) {
  const auto drill = [](double thickness, double wider, double aside) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 400 + aside, 0, 1, 400 + aside, 200, 1, 0, 200}, thickness);
    Made holes;
    for (const auto& [left, pitch, width] : {std::array{25.0, 18.0, 4.0}, {200.0, 22.0, 5.0}})
      for (int i = 0; i < 16; ++i)
        holes.push_back(QORPartBuilder::AddHole(tool, {left + aside + i % 8 * pitch, 30 + i / 8 * pitch, thickness},
                                                {0, 0, -1}, width + wider, thickness));
    return holes;
  };
  const Made made = drill(10, 0, 0);
  for (const auto& [thickness, wider, aside] : {std::array{14.0, 0.0, 0.0}, {10.0, 0.5, 7.0}, {14.0, 0.5, 7.0}}) {
    const Made next = drill(thickness, wider, aside);
    ExpectCounterparts(made, next, testing::Message() << thickness << " mm thick, holes " << wider << " mm wider");
  }
}

// Each row is still in its line, though all of the grid would fit if it had moved on by a row.
TEST(UnnamedRows, StayInAGridAtAnotherPitchThatLacksItsFirstRowAndHasGotALastOne) {
  constexpr int columns = 4, rows = 5;
  const auto drill = [](double pitch, int firstRow) {
    Places places;
    for (int i = 0; i < columns * rows; ++i)
      places.emplace_back(20 + i % columns * pitch, 20 + (firstRow + i / columns) * 16);
    return Drill(places, 200, 10);
  };
  const Made made = drill(20, 0);
  for (const double pitch : {14, 15, 18, 22}) {
    const Made next = drill(pitch, 1);
    for (int i = 0; i < columns * rows; ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), i < columns ? nullptr : QORFeature::Of(next[i - columns]))
          << "hole " << i << " at " << pitch;
  }
}

// The perforations of a drum lie in fields between its lifters. A longer one has these farther apart, perhaps by whole
// pitches, and a wider one has more of them beside each other.
TEST(UnnamedRows, StayInTheirFieldsWhenTheseMoveApartAndGetOneMoreAcross) {
  constexpr int fields = 3, columns = 3;
  constexpr auto list = [](double apart, int count) {
    Places places;
    for (int i = 0; i < fields * columns; ++i)
      for (int j = 0; j < count; ++j) places.emplace_back(50 + i / columns * apart + i % columns * 40, 30 + j * 32);
    return places;
  };
  constexpr int count = 4;
  const Made made = Drill(list(500, count), 1500, 1);
  for (const double apart : {460, 533, 540, 580})
    for (const int countThere : {count, count + 1}) {
      const Made next = Drill(list(apart, countThere), fields * apart, 1);
      for (int i = 0; i < fields * columns * count; ++i)
        EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i / count * countThere + i % count]))
            << "hole " << i << " where fields are " << apart << " apart and " << countThere << " wide";
    }
}
