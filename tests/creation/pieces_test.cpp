// The length of a line is that of the piece that it shows, whatever else belongs to the same edge or face.
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "tests/creation/part_scene.h"

namespace {

// A notch leaves two pieces of a plate's side, of 30 and 50.
TEST_F(PartDimension, OfALineBesideANotchTellsItsLength) {
  QORPartBuilder::AddPad(plate.tool, QORMathPlane(), {30, -5, 1, 50, -5, 1, 50, 10, 1, 30, 10}, 20, 1);
  Sheet::Update(view);
  for (const auto& [pick, length] : {std::pair(QORMathPoint2D(10, 0), 30.0), std::pair(QORMathPoint2D(70, 0), 50.0)}) {
    for (const bool isProposed : {false, true}) {
      SCOPED_TRACE(testing::Message() << length << (isProposed ? ", as it was proposed" : ""));
      QORAnn3D2DSelection selection(view, FindItem(pick), nullptr, &pick, AnnPickElement,
                                    QORAnnConfiguration::AnnGvqConfig);
      QORAnn2DType type;
      ASSERT_EQ(selection.Compute2DType(type), S_OK);
      int preferred = 0;
      QORRawCollint kinds;
      const std::unique_ptr<QORAnnDecisionExpert> decision(
          QORAnnDecisionExpert::sCreateInstance(view, {&selection}, QORAnnConfiguration::AnnGvqConfig));
      if (isProposed) {
        ASSERT_EQ(decision->GetTypeList(preferred, kinds), S_OK);
      }
      const double place[] = {pick.x, -20};
      const QORIDrwDimDimension_var made = QORDrwDimFactory(view).CreateDrwDimension(
          DrwDimLength, {&selection}, place, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
          QORDrwDimFactory::Associative, 0, false);
      EXPECT_TRUE(made);
      if (!made) continue;
      const auto [start, end] = GetLineEnds(made);
      EXPECT_NEAR(made->GetValue()->GetValue(), length, 1e-6) << "drawn from " << start.x << " to " << end.x;
    }
  }
}

class CutCylinder : public PartDimension {
 protected:
  // Everything above that height within the rectangle.
  void CutAway(const QORMathPoint2D& low, const QORMathPoint2D& high, double height) const {
    QORPartBuilder::AddPad(tool, {{0, 0, height}, {1, 0, 0}, {0, 1, 0}},
                           {low.x, low.y, 1, high.x, low.y, 1, high.x, high.y, 1, low.x, high.y}, 100, 1);
  }
  double Measure(const QORMathPoint2D& pick) {
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    const QORIDrwDimDimension_var length = Create(DrwDimLength, {{pick}}, {pick.x - 15, pick.y});
    return length ? length->GetValue()->GetValue() : -1;
  }
  QORDocument* const document = QORPartBuilder::CreatePart("Part");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
};

// The front is lower: there the corner ends in a line of 8.
TEST_F(CutCylinder, LengthOfTheLineInWhichARoundedCornerEnds) {
  const double bend = 10 * (1 - std::sqrt(0.5));
  QORPartBuilder::AddPad(tool, QORMathPlane(), {10, 0, 1, 40, 0, 1, 40, 30, 1, 0, 30, 1, 0, 10, 3, bend, bend, 10, 0},
                         20);
  CutAway({5, -5}, {50, 5}, 8);
  EXPECT_NEAR(Measure({10, 4}), 8, 1e-6);
}

TEST_F(CutCylinder, LengthOfEachOutlineOfASteppedPin) {
  QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 10}, 40);
  CutAway({-20, -20}, {0, 20}, 15);
  EXPECT_NEAR(Measure({-10, 5}), 15, 1e-6);
  EXPECT_NEAR(Measure({10, 5}), 40, 1e-6);
}

// A flat parts the upper outline of a lying pin, and another one cuts into what is left of it.
TEST_F(CutCylinder, LengthOfThePieceOfAnOutline) {
  QORPartBuilder::AddPad(tool, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 10}, 40);
  CutAway({16, -20}, {25, 20}, 7);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{5, 10}}}, {5, 30}),
                                right = Create(DrwDimLength, {{{38, 10}}}, {38, 30}),
                                lower = Create(DrwDimLength, {{{5, -10}}}, {5, -30});
  ASSERT_TRUE(left && right && lower);
  for (const bool isCutAgain : {false, true}) {
    SCOPED_TRACE(isCutAgain);
    if (isCutAgain) CutAway({30, -20}, {33, 20}, 7);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(left->GetValue()->GetValue(), 16, 1e-6);
    EXPECT_NEAR(right->GetValue()->GetValue(), 15, 1e-6);
    EXPECT_NEAR(lower->GetValue()->GetValue(), 40, 1e-6);
  }
}

// The surface of a turned pin starts and ends in the very line that the view shows as its outline.
TEST_F(CutCylinder, LengthOfThePieceOfATurnedOutline) {
  QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {0, 0, 1, 12, 0, 1, 12, 40, 1, 0, 40}, QOR2PI);
  CutAway({20, -20}, {25, 20}, 5);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{10, 12}}}, {10, 30}),
                                right = Create(DrwDimLength, {{{35, 12}}}, {35, 30});
  ASSERT_TRUE(left && right);
  for (const bool hasBoss : {false, true}) {
    SCOPED_TRACE(hasBoss);
    if (hasBoss) QORPartBuilder::AddPad(tool, {{0, 0, -15}, {1, 0, 0}, {0, 1, 0}}, {5, 40, 0, 6}, 10);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(left->GetValue()->GetValue(), 20, 1e-6);
    EXPECT_NEAR(right->GetValue()->GetValue(), 15, 1e-6);
  }
}

// Two tubes of a frame lean nearly alike, first the one a little more, then the other one. A strut between them parts
// the sides that face each other.
TEST_F(CutCylinder, LengthOfTheSameSideWhicheverTubeLeansMore) {
  constexpr double radius = 15, strut = 10, height = 250, length = 500, gap = 400;
  const auto lay = [](double x, double degrees) {
    const double lean = degrees * QORDegreeToRadian;
    return QORMathPlane({x, 0, 0}, {std::cos(lean), -std::sin(lean), 0}, {0, 0, -1});
  };
  // Of a side that the strut parts, as far as that.
  const auto getFoot = [](double degrees, int side) {
    const double lean = degrees * QORDegreeToRadian;
    return (height - strut + side * radius * std::sin(lean)) / std::cos(lean);
  };
  constexpr double first = 17, second = 17.5;
  const QORISpecObject_var leaning = QORPartBuilder::AddPad(tool, lay(0, first), {5, 0, 0, radius}, length);
  QORPartBuilder::AddPad(tool, lay(gap, second), {5, 0, 0, radius}, length);
  QORPartBuilder::AddPad(tool, {{height * std::tan(first * QORDegreeToRadian), height, 0}, {0, 1, 0}, {0, 0, 1}},
                         {5, 0, 0, strut}, gap);
  for (const auto type : {ViewPrimary, ViewSection}) {
    SCOPED_TRACE(type == ViewSection ? "cut" : "seen from its side");
    Lay(leaning, lay(0, first));
    view = QORDrawingServices::NewGeneratedView(sheet.sheet, type, QORPartBuilder::GetRoot(document), Sheet::Top());
    if (type == ViewSection) Sheet::Cut(view, {-100, 0, 1000, 0});
    const auto measure = [&](double x, double degrees, int side) {
      const double lean = degrees * QORDegreeToRadian;
      const QORMathPoint2D on(x + 100 * std::sin(lean) + side * radius * std::cos(lean),
                              100 * std::cos(lean) - side * radius * std::sin(lean));
      return Create(DrwDimLength, {{on}}, {on.x + 30 * side, on.y});
    };
    const QORIDrwDimDimension_var sides[] = {measure(0, first, -1), measure(0, first, 1), measure(gap, second, -1),
                                             measure(gap, second, 1)};
    for (const double degrees : {first, 18.5, 17.5, 16.5}) {
      SCOPED_TRACE(degrees);
      Lay(leaning, lay(0, degrees));
      Expect(sides[0], length);
      Expect(sides[1], getFoot(degrees, 1));
      Expect(sides[2], getFoot(second, -1));
      Expect(sides[3], length);
    }
  }
}

// A bore between two slanted sides has no circle at either end, and each of its outlines a length of its own.
TEST_F(CutCylinder, LengthOfTheOutlinesOfABoreThatEndsAslant) {
  QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 100, 20, 1, 100, 50, 1, 0, 60}, 10);
  const QORISpecObject_var bore =
      QORPartBuilder::AddPad(tool, {{0, -10, 0}, {1, 0, 0}, {0, 0, 1}}, {5, 50, 5, 3}, -100, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{47, 30}}}, {30, 30}),
                                right = Create(DrwDimLength, {{{53, 30}}}, {70, 30});
  ASSERT_TRUE(left && right);
  for (const double radius : {3, 4}) {
    QORFields(bore).SetReals("Profile", {5, 50, 5, radius});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(left->GetValue()->GetValue(), 60 - 0.3 * (50 - radius), 1e-6);
    EXPECT_NEAR(right->GetValue()->GetValue(), 60 - 0.3 * (50 + radius), 1e-6);
  }
}

}  // namespace
