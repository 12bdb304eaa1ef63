// A part that is written anew from a table becomes its left hand in place. Its outlines begin at their own lower left
// corner there, too, and a rectangle is the same one.
#include "host/part/part.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

struct Row {
  double length;
  bool isLeft;
};

std::vector<double> DrawPlate(const Row& row, bool isRectangular) {
  const double length = row.length;
  if (isRectangular) return {0, 0, 1, length, 0, 1, length, 60, 1, 0, 60};
  if (row.isLeft) return {0, 0, 1, length, 0, 1, length, 40, 1, length - 20, 60, 1, 0, 60};
  return {0, 0, 1, length, 0, 1, length, 60, 1, 20, 60, 1, 0, 40};
}
std::vector<double> DrawWindow(const Row& row) {
  const double low = row.isLeft ? row.length - 45 : 25, high = low + 20;
  return {low, 10, 1, high, 10, 1, high, 24, 1, low, 24};
}
std::vector<std::vector<double>> PlaceHoles(const Row& row) {
  std::vector<std::vector<double>> places = {
      {60, 40, 10}, {8, 8, 10}, {row.length - 8, 8, 10}, {row.length - 8, 52, 10}};
  if (row.isLeft)
    for (std::vector<double>& place : places) place[0] = row.length - place[0];
  return places;
}

}  // namespace

class EditedHand : public PartDimension, public testing::WithParamInterface<bool> {};

TEST_P(EditedHand, KeepsTheDistancesFromItsSide) {
  const bool isRectangular = GetParam();
  const Row first{100, false};
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           outline = QORPartBuilder::AddPad(tool, {}, ToProfile(DrawPlate(first, isRectangular)), 10),
                           window = QORPartBuilder::AddPad(tool, {}, ToProfile(DrawWindow(first)), 10, 1);
  std::vector<QORISpecObject_var> holes;
  for (const std::vector<double>& place : PlaceHoles(first))
    holes.push_back(QORPartBuilder::AddHole(tool, QORMathPoint(place.data()), {0, 0, -1}, 6, 10));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const Pick side{{0, 20}}, axis{{63, 40}, AnnPickAxis};
  const auto toWindow = Create(DrwDimDistance, {side, {{25, 15}}}, {10, -10}),
             acrossWindow = Create(DrwDimDistance, {side, {{45, 15}}}, {10, -20}),
             toBore = Create(DrwDimDistance, {side, axis}, {10, 70}), end = Create(DrwDimLength, {side}, {-20, 20});
  for (const Row& row : {Row{100, true}, {130, false}, {160, true}, {100, true}, first}) {
    SCOPED_TRACE(row.length);
    QORFields(outline).SetReals("Profile", DrawPlate(row, isRectangular));
    QORFields(window).SetReals("Profile", DrawWindow(row));
    for (std::size_t i = 0; i < holes.size(); ++i) QORFields(holes[i]).SetReals("Origin", PlaceHoles(row)[i]);
    Expect(toWindow, 25);
    Expect(acrossWindow, 45);
    Expect(toBore, 60);
    Expect(end, isRectangular ? 60 : 40);
  }
}
INSTANTIATE_TEST_SUITE_P(Plates, EditedHand, testing::Bool());
