// The front of a bank of letter boxes, each with the same slot, lock and hinge pins. The next order has as many boxes
// in other rows: those that stay are known there.
#include "host/features/revisions.h"
#include "tests/creation/part_scene.h"

namespace {

struct Grid {
  int columns, rows;
};

// Gives the features row by row, four to a box: large hole, slot, then two small holes. The plate
// itself isn't among them, so the index of a feature alone tells its box and its place in it.
std::vector<QORISpecObject_var> Build(const Grid& grid) {
  constexpr double width = 280, height = 130, thickness = 2;
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Front"));
  // Corners are parted by a 1, with none behind the last.
  const auto addBox = [&](double x, double y, double dx, double dy, int remove) {
    return QORPartBuilder::AddPad(tool, {}, {x, y, 1, x + dx, y, 1, x + dx, y + dy, 1, x, y + dy}, thickness, remove);
  };
  const auto drill = [&](double x, double y, double diameter) {
    return QORPartBuilder::AddHole(tool, {x, y, thickness}, {0, 0, -1}, diameter, thickness);
  };
  addBox(0, 0, 65 + width * grid.columns, 40 + height * grid.rows, 0);
  std::vector<QORISpecObject_var> features;
  for (int row = 0; row < grid.rows; ++row)
    for (int column = 0; column < grid.columns; ++column) {
      // Counted from the fixed corner at 0, 0, so a box has the same coordinates in a grid of any
      // size.
      const double x = 30 + width * column, y = 30 + height * row;
      features.insert(features.end(), {drill(x + 235, y + 30, 19), addBox(x + 15, y + 65, 230, 30, 1),
                                       drill(x + 8, y + 6, 5), drill(x + 8, y + 104, 5)});
    }
  return features;
}

}  // namespace

TEST(UnnamedBoxes, StayWhereAsManyStandInOtherRows) {
  // Both grids of an order hold equally many boxes, so the number of features can't tell who has
  // stayed.
  constexpr struct {
    Grid before, after;
  } orders[] = {{{3, 4}, {4, 3}}, {{4, 3}, {3, 4}}, {{2, 6}, {3, 4}}, {{2, 4}, {4, 2}}, {{4, 2}, {2, 4}}};
  for (const auto& [before, after] : orders) {
    SCOPED_TRACE(&before - &orders[0].before);
    const std::vector<QORISpecObject_var> features = Build(before), others = Build(after);
    const int ofBox = static_cast<int>(features.size()) / (before.columns * before.rows);
    for (int i = 0; i < std::ssize(features); ++i) {
      // From 3 columns to 4, feature 17 is number 1 of box 4, in row 1, column 1. It is expected
      // at (1 * 4 + 1) * 4 + 1 = 21.
      const int row = i / ofBox / before.columns, column = i / ofBox % before.columns;
      const bool hasStayed = row < after.rows && column < after.columns;
      const QORFeature* const expected =
          hasStayed ? QORFeature::Of(others[(row * after.columns + column) * ofBox + i % ofBox]) : nullptr;
      // A box whose row or column is gone must find nothing, rather than an equal box elsewhere.
      QORDocument& document = *QORILinkableObject_var(others[0])->GetDocument();
      EXPECT_EQ(QORRevisions::FindCounterpart(*QORFeature::Of(features[i]), document), expected) << i;
    }
  }
}
