// What existing dimensions can become, and what goes with it.
#include <gtest/gtest.h>

#include "host/features/feature_types.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/dimension_lines/bare_dimension.h"

namespace {

class ToolboxTest : public testing::Test {
 protected:
  // Creates a bare dimension and a measured constraint on one or two elements, and joins them. The
  // dimension ends up as IntWeak, a creation type for which modes are offered; a test that needs
  // another sets it afterwards.
  BareDimension Measure(QORDrwDimType type, int constraintKind, const QORBaseUnknown_var& first,
                        const QORBaseUnknown_var& second = nullptr) const {
    BareDimension made = BareDimension::Make(scene, type);
    // A named variable, because SetDimCst takes its argument by non-const reference.
    QORBaseUnknown_var constraint =
        QORICstFactory_var(scene.view)->Create(constraintKind, first, second, 0, QORCstVal_Mode_Measured);
    made.dimension->SetDimCst(constraint);
    QORIDrwDimDimensionMdl_var(made.dimension)->SetCreationType(IntWeak);
    return made;
  }
  QORISpecObject_var Point(QORMathPoint2D point) const {
    // The factory wants a pointer to two coordinates. Passing the address of x relies on y lying
    // right behind it.
    return QORI2DWFFactory_var(scene.view)->CreatePoint(&point.x);
  }
  const Scene scene;
};

// Expects the query to succeed even where it offers nothing, so an empty result means no modes and
// not a failure. The second list is copied out when the caller asks for it.
std::vector<int> ListModes(const QORIDrwDimDimension_var& dimension, std::vector<int>* representations = nullptr) {
  QORRawCollint measuring, lying;
  EXPECT_EQ(QORDrwDimServices::GetListOfPossibleMeasureModesAndRepModes(dimension, measuring, lying), S_OK);
  if (representations) representations->assign(lying.begin(), lying.end());
  return {measuring.begin(), measuring.end()};
}

// A mode that would measure nothing is left out. The points (0, 0) and (50, 0) lose mode 2, and
// lifting the second to y = 20 brings it back. The upright line, which has no extent along x,
// loses mode 1 instead.
TEST_F(ToolboxTest, OffersTheModesThatGiveAValue) {
  const QORISpecObject_var point = Point({0, 0}), level = Point({50, 0}), above = Point({50, 20});
  const QORISpecObject_var slanted = scene.Line({0, 0}, {30, 40}), upright = scene.Line({0, 0}, {0, 40});
  const QORISpecObject_var circle = scene.Circle({0, 0}, 10);
  using Modes = std::vector<int>;
  EXPECT_EQ(ListModes(Measure(DrwDimDistance, CstDistance, point, level).dimension), (Modes{1, 3, 4}));
  EXPECT_EQ(ListModes(Measure(DrwDimDistance, CstDistance, point, above).dimension), (Modes{1, 2, 3, 4}));
  EXPECT_EQ(ListModes(Measure(DrwDimLength, CstLength, upright).dimension), (Modes{2, 3, 4}));
  EXPECT_EQ(ListModes(Measure(DrwDimLength, CstLength, circle).dimension), (Modes{1, 2, 4}));
  EXPECT_EQ(ListModes(Measure(DrwDimAngle, CstAngle, slanted, upright).dimension), (Modes{3}));
  Modes lying;
  EXPECT_EQ(ListModes(Measure(DrwDimLengthCurvilinear, CstLength, slanted).dimension, &lying), (Modes{3}));
  // Vectors are compared element by element, so the order of the modes is checked too.
  EXPECT_EQ(lying, (Modes{7, 6, 3, 1, 2}));

  const BareDimension generated = Measure(DrwDimDistance, CstDistance, point, above);
  // The same pair offered four modes as IntWeak. As GenStrong it offers none, though the query
  // still succeeds.
  QORIDrwDimDimensionMdl_var(generated.dimension)->SetCreationType(GenStrong);
  EXPECT_EQ(ListModes(generated.dimension), Modes());
}

// Changing the type also hands back the lines that go with it. The slots are read from the
// returned object, not from the one the dimension was made with.
TEST_F(ToolboxTest, GivesLinesToADimensionOfItsType) {
  const BareDimension made = BareDimension::Make(scene, DrwDimDistance);
  QORIEarlySpec_var lines;
  ASSERT_EQ(QORDrwDimServices::AdjustDimType(made.dimension, DrwDimAngle, lines), S_OK);
  EXPECT_EQ(made.dimension->GetDimensionType(), DrwDimAngle);
  EXPECT_EQ(DimSlots(lines).Get(DimensionLineBlock.DimLineType), 3);
  EXPECT_EQ(DimSlots(lines).Get(ExtensionLineBlock.Gap), 2);

  EXPECT_EQ(QORDrwDimServices::AdjustDimType(made.dimension, DrwDimRadius, lines), S_OK);
  EXPECT_EQ(DimSlots(lines).Get(DimensionLineBlock.DimLineType), 1);
  EXPECT_EQ(DimSlots(lines).Get(ExtensionLineBlock.ExtensionLineType), 1);
  // A type that can't be taken on is refused, and the dimension must keep the radius it had from
  // the call before.
  EXPECT_EQ(QORDrwDimServices::AdjustDimType(made.dimension, DrwDimSlope, lines), E_FAIL);
  EXPECT_EQ(made.dimension->GetDimensionType(), DrwDimRadius);
}

TEST_F(ToolboxTest, SwapsRadiiAndDiametersWhereBothExist) {
  // Sets the creation type before asking, because the answer depends on it as well as on the kind
  // of dimension and the element.
  const auto canSwap = [](const BareDimension& made, int strength) {
    QORIDrwDimDimensionMdl_var(made.dimension)->SetCreationType(strength);
    return QORDrwDimServices::IsSwapRadDiamPossible(made.dimension) == S_OK;
  };
  const double centre[] = {0, 0}, axis[] = {20, 0};
  const QORISpecObject_var circle = scene.Circle({0, 0}, 10);
  const QORISpecObject_var ellipse = QORI2DWFFactory_var(scene.view)->CreateEllipse(centre, axis, 0.5);
  EXPECT_TRUE(canSwap(Measure(DrwDimDiameter, CstRadius, circle), IntWeak));
  // As GenStrong the diameter can't be swapped, while the radius of the same circle below can.
  EXPECT_FALSE(canSwap(Measure(DrwDimDiameter, CstRadius, circle), GenStrong));
  EXPECT_TRUE(canSwap(Measure(DrwDimRadius, CstRadius, circle), GenStrong));
  // An ellipse has no single radius that a diameter could be derived from.
  EXPECT_FALSE(canSwap(Measure(DrwDimRadius, CstRadius, ellipse), IntWeak));
  // The element is the same circle, but the dimension gives its length, so there is nothing to
  // swap.
  EXPECT_FALSE(canSwap(Measure(DrwDimLength, CstLength, circle), IntWeak));
}

// Three cases: limits 0.0005 apart count as degenerated and not valid, limits 10 apart are valid,
// and a sheet in place of the first point is neither valid nor degenerated. So "not valid" alone
// doesn't tell why.
TEST_F(ToolboxTest, KnowsLimitsThatLeaveNothing) {
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  const QORISpecObject_var first = Point({0, 0}), near = Point({0, 0.0005}), far = Point({10, 0});
  QORAnnPartialDimManager whole(first, near, now), part(first, far, now), none(scene.sheet, far, now);
  EXPECT_TRUE(whole.IsPartialDimDegenerated(scene.view));
  EXPECT_FALSE(whole.IsPartialDimValid(scene.view));
  EXPECT_TRUE(part.IsPartialDimValid(scene.view));
  EXPECT_FALSE(none.IsPartialDimValid(scene.view));
  EXPECT_FALSE(none.IsPartialDimDegenerated(scene.view));

  QORAnnLimitingPoints* points = nullptr;
  ASSERT_EQ(part.GetLimitingPoints(scene.view, &points), S_OK);
  QORMathPoint2D second;
  EXPECT_EQ(points->GetSecond2DPoint(second), S_OK);
  EXPECT_EQ(second, QORMathPoint2D(10, 0));
  // GetLimitingPoints hands over a new object that the caller has to delete.
  delete points;
  QORListValQORBaseUnknown_var elements;
  // The last argument may be null when the caller has no use for it.
  EXPECT_EQ(part.GetLimitingElements(scene.view, elements, nullptr), S_OK);
  EXPECT_EQ(elements.Size(), 2);
}

}  // namespace
