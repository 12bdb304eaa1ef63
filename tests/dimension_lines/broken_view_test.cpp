// Dimensions in views with breaks.
#include <gtest/gtest.h>

#include <cmath>

#include "interfaces/annotation.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "tests/dimension_lines/bare_dimension.h"

namespace {

using Services = QORDrwBrokenViewServices;

// The view shows nothing between x = 10 and x = 30, and what lies behind that 15 mm further left.
class BrokenViewTest : public testing::Test {
 protected:
  // The sheet has to exist before the view, and the view before its break. A point at x = 50 is
  // shown at 35 and one at x = 40 at 25, while x = 5 lies before the break and stays.
  BrokenViewTest() {
    scene.view =
        QORDrawingServices::NewProjectedView(scene.sheet, ViewPrimary, "Front", {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}});
    QORDrawingServices::AddBreak(scene.view, {10, 0}, {30, 0}, 0, -15);
  }
  // Strength GenStrong: all that it measures comes from the part.
  QORIDrwDimDimension_var Make(QORDrwDimType type, int strength = GenStrong) const {
    const QORIDrwDimDimension_var dimension = BareDimension::Make(scene, type).dimension;
    // Replaces the weak creation type that BareDimension::Make stores. The tests pass other
    // strengths to get a dimension that is measured differently.
    QORIDrwDimDimensionMdl_var(dimension)->SetCreationType(strength);
    return dimension;
  }
  // From (5, 0) to (50, 0), with the dimension line at y = 8.
  static QORAnnDescription Describe(QORDrwDimType type) {
    QORAnnDescription description(type, QORAnnConfiguration::AnnGvqConfig);
    // The first two points are the ends of the dimension line, the third its centre, the fourth
    // and fifth the starts of the extension lines. Unused ones are left at their defaults.
    description.SetPoints({5, 8}, {50, 8}, {}, {5, 0}, {50, 0}, {}, {});
    description.SetValue(45);
    return description;
  }

  // Not const as in the other fixtures, since the constructor gives it a view.
  Scene scene;
};

TEST_F(BrokenViewTest, ADimensionIsShownWithItsGeometryAndMeasuresTheWholePart) {
  QORAnnDescription description = Describe(DrwDimDistance);
  ASSERT_EQ(Services::AdjustDimForBrokenView(scene.view, Make(DrwDimDistance), description), S_OK);
  // Only what lies behind the break moves. The second element goes from 50 to 35 together with its
  // end of the dimension line, so 30 mm are drawn while the value still says 45.
  EXPECT_EQ(description.Pt1LDR(), QORMathPoint2D(5, 0));
  EXPECT_EQ(description.Pt2LDR(), QORMathPoint2D(35, 0));
  EXPECT_EQ(description.Pt2LDC(), QORMathPoint2D(35, 8));
  EXPECT_EQ(description.GetValue(), 45);

  for (const int strength : {DimStrengthNoGeom, Furtive2DGeomWeak}) {
    // A fresh description each time, because the previous adjustment has changed the points in
    // place.
    description = Describe(DrwDimDistance);
    Services::AdjustDimForBrokenView(scene.view, Make(DrwDimDistance, strength), description);
    EXPECT_EQ(description.Pt2LDR(), QORMathPoint2D(50, 0)) << "it was measured as it is shown";
  }
}

TEST_F(BrokenViewTest, ADimensionOfDrawnLinesMeasuresWhatItShows) {
  // Here the strength alone does not decide the case: the constraint added below holds two lines
  // drawn in the view, at x = 5 and x = 50.
  const QORIDrwDimDimension_var dimension = Make(DrwDimDistance, SketchStrong);
  QORBaseUnknown_var constraint =
      QORICstFactory_var(scene.view)
          ->Create(CstDistance, scene.Line({5, 0}, {5, 5}), scene.Line({50, 0}, {50, 5}), 0.0, QORCstVal_Mode_Measured);
  dimension->SetDimCst(constraint);
  QORAnnDescription description = Describe(DrwDimDistance);
  Services::AdjustDimForBrokenView(scene.view, dimension, description);
  // Nothing is shifted by 15, since the drawn lines are already where they are seen.
  EXPECT_EQ(description.Pt2LDR(), QORMathPoint2D(50, 0));
  EXPECT_EQ(description.GetValue(), 45);
}

TEST_F(BrokenViewTest, AnAngleMeetsAgainWhereItsSidesAreShown) {
  QORAnnDescription description(DrwDimAngle, QORAnnConfiguration::AnnGvqConfig);
  // Sides at 0 and 90 degrees about (50, 0).
  description.SetPoints({58, 0}, {50, 8}, {50, 0}, {60, 0}, {50, 10}, {}, {});
  const QORIDrwDimDimension_var dimension = Make(DrwDimAngle);
  // The position of an angle is given as in the unbroken view. It moves with the sides, from (55,
  // 5) to (40, 5).
  QORIDrwAnnotation_var(dimension)->SetPosition(55, 5);
  Services::AdjustDimForBrokenView(scene.view, dimension, description);
  EXPECT_EQ(description.PtLDCC(), QORMathPoint2D(35, 0));
  // The radius is the distance from the moved centre (35, 0) to the moved position (40, 5), the
  // root of 25 + 25. Taken from the unmoved position it would be the root of 425.
  EXPECT_NEAR(description.Pt1LDC().x, 35 + std::sqrt(50.0), 1e-9) << "through the position";
  EXPECT_NEAR(description.Pt2LDC().y, std::sqrt(50.0), 1e-9);
}

TEST_F(BrokenViewTest, ADiameterTurnsToItsPositionOrNotAtAll) {
  const QORIDrwDimDimension_var dimension = Make(DrwDimDiameter);
  // A circle of radius 5 about (40, 0), shown about (25, 0).
  const auto adjust = [&](QORMathPoint2D position) {
    QORAnnDescription description(DrwDimDiameter, QORAnnConfiguration::AnnGvqConfig);
    description.SetPoints({35, 0}, {45, 0}, {}, {35, 0}, {45, 0}, {40, 0}, {40, 0});
    // Unlike that of an angle, this position is taken as it is shown: (25, 9) stands straight
    // above the shown centre (25, 0).
    QORIDrwAnnotation_var(dimension)->SetPosition(position.x, position.y);
    Services::AdjustDimForBrokenView(scene.view, dimension, description);
    return description;
  };
  QORAnnDescription turned = adjust({25, 9});
  // Either end may be the upper one, so the nearer of the two is compared. The diameter of 10
  // about (25, 0) must then reach from (25, 5) to (25, -5).
  EXPECT_LT(std::min(turned.Pt1LDC().DistanceTo({25, 5}), turned.Pt2LDC().DistanceTo({25, 5})), 1e-9);
  EXPECT_NEAR(turned.Pt1LDC().DistanceTo(turned.Pt2LDC()), 10, 1e-9);
}

TEST_F(BrokenViewTest, PositionsAreConvertedTheWayThatTheirTypeIsComputed) {
  struct Case {
    QORDrwDimType type;
    bool outOfBrokenView;
    double x, expected;
  };
  // A distance is computed in the unbroken view: 35 as shown becomes 50, and 50 needs no change. A
  // radius is computed as it is shown: 35 stays, and 50 becomes 35. The flag tells which of the
  // two the caller has.
  for (const Case& c : {Case{DrwDimDistance, true, 35, 50}, Case{DrwDimDistance, false, 50, 50},
                        Case{DrwDimRadius, true, 35, 35}, Case{DrwDimRadius, false, 50, 35}}) {
    double position[] = {c.x, 3};
    EXPECT_EQ(Services::AdjustDimPosForBrokenView(scene.view, Make(c.type), position, c.outOfBrokenView), S_OK);
    EXPECT_EQ(position[0], c.expected) << c.type << ' ' << c.outOfBrokenView;
  }
  double position[] = {35, 3};
  EXPECT_EQ(Services::AdjustDimPosInBrokenView(scene.view, Make(DrwDimDistance), position), S_OK);
  // This call goes towards the shown view, so 35, which lies behind the break, becomes 35 - 15 =
  // 20.
  EXPECT_EQ(position[0], 20) << "as far the other way";
}

}  // namespace
