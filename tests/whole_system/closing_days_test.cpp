// A part and its drawing are edited, closed and loaded in any order. Whenever both are open and up to date, every
// dimension says what follows from the numbers that the part was made of.
#include <cmath>
#include <cstdlib>
#include <functional>
#include <random>

#include "host/features/undo.h"
#include "host/legacy/dimension.h"
#include "interfaces/legacy.h"
#include "tests/creation/part_scene.h"

namespace {

struct Numbers {
  double width = 100, bevel = 20;
  QORMathPoint left{25, 30, 10}, right{70, 25, 10};
  double leftDiameter = 12, rightDiameter = 20;
};

struct Measured {
  const char* what;
  std::function<double(const Numbers&)> expected;
  bool isStraight;  // its line is as long as its value
  QORIDrwDimDimension_var dimension;
};

class ClosingDays : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  void SetUp() override {
    Write();
    Update();
    const Pick leftSide{{0, 50}}, leftAxis{{31, 30}, AnnPickAxis}, rightAxis{{80, 25}, AnnPickAxis};
    Measure("width", DrwDimDistance, {leftSide, {{100, 20}}}, {50, -30}, [](auto& n) { return n.width; });
    Measure(
        "left hole", DrwDimDiameter, {{{31, 30}}}, {15, 80}, [](auto& n) { return n.leftDiameter; }, false);
    Measure(
        "right hole", DrwDimRadius, {{{80, 25}}}, {120, 80}, [](auto& n) { return n.rightDiameter / 2; }, false);
    Measure("side to hole", DrwDimDistance, {leftSide, leftAxis}, {12, -15}, [](auto& n) { return n.left.x; });
    Measure("hole to hole", DrwDimDistance, {leftAxis, rightAxis}, {50, 70},
            [](auto& n) { return std::hypot(n.right.x - n.left.x, n.right.y - n.left.y); });
    Measure("upper side", DrwDimLength, {{{30, 60}}}, {30, 90}, [](auto& n) { return n.width - n.bevel; });
    Measure("bevel", DrwDimLength, {{{90, 50}}}, {110, 70}, [](auto& n) { return std::hypot(n.bevel, 20); });
  }
  void Measure(const char* what, QORDrwDimType kind, const std::vector<Pick>& picks, const QORMathPoint2D& place,
               std::function<double(const Numbers&)> expected, bool isStraight = true) {
    measured_.push_back({what, std::move(expected), isStraight, Create(kind, picks, place)});
    ASSERT_TRUE(measured_.back().dimension) << what;
  }

  void Write() const {
    const Numbers& n = numbers_;
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, n.width, 0, 1, n.width, 40, 1, n.width - n.bevel, 60, 1, 0, 60});
    Plate::MoveHole(plate.left, n.left.x, n.left.y);
    Plate::MoveHole(plate.right, n.right.x, n.right.y);
    Plate::SetDiameter(plate.left, n.leftDiameter);
    Plate::SetDiameter(plate.right, n.rightDiameter);
  }
  void Update() const {
    QORUpdateContainer(plate.tool->GetFeatContainer());
    QORUpdateContainer(sheet.GetContainer());
  }
  static void Toggle(QORDocument* document) { document->IsNull() ? document->Load() : document->Close(); }

  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  void EditPart() {
    Numbers& n = numbers_;
    switch (Choose(5)) {
      case 0:
        n.width += n.width < 110 ? 7 : -13;
        break;
      case 1:
        n.bevel = n.bevel == 20 ? 11 : 20;
        break;
      case 2:
        n.left = {15.0 + Choose(20), 32.0 + Choose(12), 10};
        break;
      case 3:
        n.leftDiameter += n.leftDiameter < 12 ? 3 : -5;
        break;
      case 4:
        n.rightDiameter += n.rightDiameter < 18 ? 5 : -7;
        break;
    }
    Write();
  }
  void Work() {
    const bool isPartOpen = !plate.document->IsNull(), isDrawingOpen = !drawing_->IsNull();
    switch (Choose(6)) {
      case 0:
        return Toggle(plate.document);
      case 1:
        return Toggle(drawing_);
      case 2:
        if (isDrawingOpen) QORUpdateContainer(sheet.GetContainer());
        return;
      case 3:
        if (isDrawingOpen) QORIDftViewMakeUp_var(view)->SetScale(0.5 * (1 + Choose(4)));
        return;
      case 4:
        if (isDrawingOpen) {
          const QORIDrwDimDimension_var& one = measured_[Choose(measured_.size())].dimension;
          const auto [start, end] = GetLineEnds(one);
          one->MoveDimensionLine({start.x + 2, start.y + 3}, DimSectorKept);
        }
        return;
      default:
        if (isPartOpen) EditPart();
    }
  }

  void Expect() const {
    for (const Measured& each : measured_) {
      SCOPED_TRACE(each.what);
      const double expected = each.expected(numbers_);
      EXPECT_NEAR(each.dimension->GetValue()->GetValue(), expected, 1e-6);
      const QORIDrwDimDimensionMdl_var model = each.dimension;
      EXPECT_FALSE(model->IsImpossibleUpdateColor(nullptr));
      QORIYqDimension_var element;
      model->GetLegacyDimension(element);
      ASSERT_TRUE(element);
      const QORUnicodeString text = GetTrivexEntity(element)->AsDimension()->ValueText(1);
      EXPECT_NEAR(std::atof(text.ConvertToChar()), expected, 0.006);
      const auto [start, end] = GetLineEnds(each.dimension);
      if (each.isStraight) {
        EXPECT_NEAR(start.DistanceTo(end), expected, 1e-6);
      }
    }
  }

  Numbers numbers_;
  std::vector<Measured> measured_;
  QORDocument* const drawing_ = QORILinkableObject_var(sheet.drawing)->GetDocument();
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(ClosingDays, EndWithTheNumbersOfThePart) {
  for (int day = 0; day < 15 && !HasFailure(); ++day) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    for (int i = 0; i < 6; ++i) Work();
    for (QORDocument* document : {plate.document, drawing_}) document->Load();
    Update();
    Expect();
  }
}

INSTANTIATE_TEST_SUITE_P(, ClosingDays, testing::Range(1, 5));

}  // namespace
