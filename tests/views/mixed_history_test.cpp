// Undo of steps between which the part was edited, and its views updated, outside of any transaction.
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "host/features/undo.h"
#include "tests/views/plate.h"

namespace {

class MixedHistory : public testing::TestWithParam<unsigned> {
 protected:
  static constexpr double y = 30;  // of all holes, and of the section through them

  QORIView_var ShowSection() const {
    const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
    const QORMathPoint2D start(-5, y), end(205, y);
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(&start.x, &end.x);
    EXPECT_EQ(Sheet::Update(view), 0);
    return view;
  }
  QORIView_var ShowTop() const { return sheet.Show(plate.GetRoot(), Sheet::Top()); }
  void Update() const {
    for (const QORIView_var& view : {section, top}) EXPECT_EQ(Sheet::Update(view), 0);
  }

  // Gives 0 to count - 1, and count must not be 0. Each call advances the generator, so adding or
  // reordering calls changes what a seed leads to.
  int Pick(int count) { return static_cast<int>(random() % count); }
  void Edit() {
    QORISpecObject_var& hole = holes[Pick(static_cast<int>(holes.size()))];
    // The hole goes to 12, 37, 62 or 87, with a diameter from 6 to 11.
    const double x = 12 + 25 * Pick(4), diameter = 6 + Pick(6);
    if (hole->IsNull()) {
      // This may move the elements and invalidate the reference hole, which isn't used afterwards.
      // The entry of a deleted hole stays in the list.
      holes.push_back(plate.AddHole(x, y, diameter));
    } else if (Pick(2)) {
      QORDeleteFeature(hole);
    } else {
      Plate::SetDiameter(hole, diameter);
      Plate::MoveHole(hole, x, y);
    }
  }

  // Where each line runs, in thousandths.
  static std::vector<std::vector<long>> LinesOf(const QORIView_var& view) {
    std::vector<std::vector<long>> lines;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      // One row for each item, so a line that is shown twice gives two equal rows and the
      // comparison with a fresh view fails.
      std::vector<long>& line = lines.emplace_back();
      const auto add = [&line](double a, double b) {
        line.insert(line.end(), {std::lround(1000 * a), std::lround(1000 * b)});
      };
      const QORGeometry_var geometry = item->GetGeometry();
      if (const QORPoint_var point = geometry) add(point->GetPoint().x, point->GetPoint().y);
      if (const QORPCurve_var curve = geometry) {
        // The box is the same whichever way the curve runs, just as sorting the rows makes the
        // order of the items irrelevant.
        const QORSurLimits box = curve->GetUVBox();
        add(box.GetLow().GetU(), box.GetLow().GetV());
        add(box.GetHigh().GetU(), box.GetHigh().GetV());
      }
    }
    std::ranges::sort(lines);
    return lines;
  }

  std::mt19937 random{GetParam()};
  const Plate plate;
  const Sheet sheet;
  std::vector<QORISpecObject_var> holes{plate.left, plate.right};
  const QORIView_var section = ShowSection(), top = ShowTop();
};

}  // namespace

TEST_P(MixedHistory, ShowsEachLineOnce) {
  for (int round = 0; round < 6; ++round) {
    if (Pick(2)) Edit();  // the step takes back the update for it, but not the edit
    QORUndoManager::Begin();
    if (Pick(3)) Edit();
    Update();
    QORUndoManager::Commit();
    // Up to two edits that no transaction holds, so the undo below may start from another state
    // than the committed one.
    for (int i = Pick(3); i > 0; --i) {
      Edit();
      Update();
    }
    for (const auto step : {QORUndoManager::Undo, QORUndoManager::Redo}) {
      step();
      Update();
      // A view made just now from the part as it stands is the measure, so no expected lines have
      // to be written down.
      ASSERT_EQ(LinesOf(section), LinesOf(ShowSection())) << "round " << round;
      ASSERT_EQ(LinesOf(top), LinesOf(ShowTop())) << "round " << round;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Plates, MixedHistory, testing::Range(1u, 6u));
