// Where the pieces of a drawn dimension are.
#include <gtest/gtest.h>

#include "host/drawing/view.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimDimensionGraphicServices.h"
#include "tests/dimension_model/scene.h"

namespace {

using Services = QORDrwDimDimensionGraphicServices;

// Compares by distance, so the tolerance is a radius around the expected point and not a limit for
// each coordinate.
void ExpectPoint(const QORMathPoint2D& actual, const QORMathPoint2D& expected) {
  EXPECT_LT(actual.DistanceTo(expected), 1e-6) << actual.x << ", " << actual.y;
}

class DimensionGraphicTest : public testing::Test {
 protected:
  // Has to be declared before the dimension, whose initializer already draws in it.
  const DimensionScene scene;
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
};

TEST_F(DimensionGraphicTest, TellsTheEndOfTheLineUnderTheValue) {
  QORMathPoint2D point, ends[2], centre;
  QORMathVector2D direction;
  EXPECT_EQ(Services::GetDimLineMiddlePoint(length.dimension, point, direction), S_OK);
  ExpectPoint(point, {50, 20});
  EXPECT_EQ(Services::GetDimLinePoints(length.dimension, ends[0], ends[1], centre), Services::StraightLine);
  // The right end of the measured line, (100, 0), carried up to the height 20 at which the
  // dimension was placed.
  ExpectPoint(ends[1], {100, 20});
  EXPECT_EQ(Services::GetEndPointOfValueComponent(length.dimension, point), E_FAIL) << "between the extension lines";

  // The shifts add up, because MoveValue counts from where the value is: 50 + 70 = 120 lies beyond
  // the end at 100, then 120 - 140 = -20 lies beyond the one at 0.
  for (const double shift : {70.0, -140.0}) {  // beyond the right end, then beyond the left one
    ASSERT_TRUE(SUCCEEDED(length.dimension->MoveValue(shift, 0)));
    ASSERT_EQ(Services::GetEndPointOfValueComponent(length.dimension, point), S_OK);
    EXPECT_NEAR(point.y, 20, 1e-6);
    EXPECT_TRUE(shift > 0 ? point.x > 100 : point.x < 0) << point.x;
    QORMathPoint2D sameFromLine;
    // The line has to agree with the service. It fills two doubles from the address of x, so y
    // must directly follow x in the point.
    EXPECT_EQ(length.GetLine()->GetEndPointOfValueComponent(&sameFromLine.x), S_OK);
    ExpectPoint(sameFromLine, point);
  }
  EXPECT_EQ(length.GetLine()->GetStartPointOfSecondaryPart(&point.x), E_FAIL) << "a line without second part";
}

TEST_F(DimensionGraphicTest, GivesExtensionLinesTheLengthsThatAreSeen) {
  QORIDftViewMakeUp_var(scene.view)->SetScale(2.0);
  const QORIDrwDimExtensionLine_var lines = length.dimension->GetExtensionLine();
  ASSERT_EQ(Services::SetExtLineVisualBlankings(length.dimension, 3, 4), S_OK);
  double left, right, stored;
  EXPECT_EQ(Services::GetExtLineVisualBlankings(length.dimension, left, right), S_OK);
  EXPECT_NEAR(left, 3, 1e-12);
  EXPECT_NEAR(right, 4, 1e-12);
  // The right gap was checked above and now serves as scratch space, so it no longer holds the
  // visual length.
  lines->GetGaps(stored, right);
  QORDrwScaleMode mode;
  const bool isScaled = SUCCEEDED(QORIDrwTextProperties_var(length.feature)->GetScaleMode(mode)) && mode;
  // In a view of scale 2 a gap that is seen as 3 is stored as 3 / 2 = 1.5 if the dimension scales
  // with its view, otherwise as it is.
  EXPECT_NEAR(stored, isScaled ? 1.5 : 3, 1e-12);
  EXPECT_EQ(Services::GetExtLineVisualOverruns(nullptr, left, right), E_UNEXPECTED);
}

TEST_F(DimensionGraphicTest, FollowsItsOwnViewWhicheverWasShownLast) {
  // The copy stays on the same sheet and gets a view of its own, so both dimensions live in one
  // drawing with different scales.
  DimensionScene detail = scene;
  detail.view = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Detail");
  QORIDftViewMakeUp_var(scene.view)->SetScale(0.5);
  QORIDftViewMakeUp_var(detail.view)->SetScale(4);
  const Dimension other = detail.Measure(DrwDimLength, CstLength, {detail.Line({0, 0}, {100, 0})}, {50, 20});
  // This one was made before its view got the scale 0.5, so it is built again, and after the other
  // one.
  length.feature->Build();
  constexpr double overrun = 2;
  // Comes back to the first dimension after the second, so that a scale remembered from the last
  // view asked would show.
  for (const auto& [dimension, scale] : {std::pair(&length, 0.5), {&other, 4.0}, {&length, 0.5}}) {
    int type, subType;
    QORMathPoint2D start, end, unused;
    QORIDftGraphicDimension_var(dimension->feature)
        ->GetExtensionComponent(1, type, &start.x, &end.x, &unused.x, subType);
    // The overrun is 2 as seen, so in the view it is 2 / 0.5 = 4 and ends at 24, or 2 / 4 = 0.5
    // and ends at 20.5.
    ExpectPoint(end, {0, 20 + overrun / scale});
  }
}

}  // namespace
