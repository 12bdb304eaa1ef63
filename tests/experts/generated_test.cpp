// Dimensions that a part offers, as a view shows them.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/features/document.h"
#include "host/modeler/body_builder.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnTimer.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"
#include "tests/experts/scene.h"

namespace {

// Checks the dimensions that constraints between cells of solids give in a projected view, and
// what a feature offers. The fixture builds a box and an upright cylinder in one container, with a
// top and a front view. Cell finds a labelled cell and Constrain turns cells into a measured
// constraint, which a test hands to QORGenDimDescription. Members are initialised in the order of
// declaration, so the container must stand before the solids.
class GeneratedTest : public ExpertTest {
 protected:
  // Runs while the handles to the solids still exist; the base class closes the document of the
  // scene afterwards.
  ~GeneratedTest() override { QORClosePXMContainer(part); }

  QORIView_var See(const QORMathVector& u, const QORMathVector& v) const {
    return QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "View", {{0, 0, 0}, u, v});
  }
  static QORBaseUnknown_var Cell(const QORBody_var& body, const char* label) {
    QORListValQORBaseUnknown_var cells;
    body->FindCells(label, cells);
    // The list counts from 1, and an unknown label gives an empty handle.
    return cells.Size() ? cells[1] : QORBaseUnknown_var();
  }
  static QORBaseUnknown_var Constrain(const QORIView_var& view, int kind, const QORBaseUnknown_var& first,
                                      const QORBaseUnknown_var& second = nullptr) {
    return QORICstFactory_var(view)->Create(kind, first, second, 0, QORCstVal_Mode_Measured);
  }

  const QORGeoFactory_var part = QORCreatePXMContainer(0.001);
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 40, 20, 10, "box");
  const QORMathAxis upright{{60, 10, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  const QORBody_var hole = QORBodyBuilder::MakeCylinder(part, upright, 4, 10, "hole");
  const QORIView_var top = See({1, 0, 0}, {0, 1, 0}), front = See({1, 0, 0}, {0, 0, 1});
};

TEST_F(GeneratedTest, IsTrueWhereTheViewShowsItsSize) {
  const QORBaseUnknown_var near = Cell(box, "box.1"), side = Cell(box, "box.2"), back = Cell(box, "box.3"),
                           wall = Cell(hole, "hole.1");
  // The box is 20 deep along y. The front view spans x and z, so that width runs straight into the
  // sheet: its status is impossible, yet its value stays 20. The hole of radius 4 gives 8, because
  // a radius constraint is shown as a diameter here.
  const struct {
    const char* what;
    QORIView_var view;
    int kind;
    QORBaseUnknown_var first, second;
    QORDrwDimType type;
    double value;
    QORDrwDimStatus status;
  } cases[] = {
      {"a width from above", top, CstDistance, near, back, DrwDimDistance, 20, DrwDimTrue},
      {"a width from its end", front, CstDistance, near, back, DrwDimDistance, 20, DrwDimImpossible},
      {"an angle from above", top, CstAngle, near, side, DrwDimAngle, QORPIBY2, DrwDimTrue},
      {"a hole from above", top, CstRadius, wall, nullptr, DrwDimDiameter, 8, DrwDimTrue},
      {"a hole from the side", front, CstRadius, wall, nullptr, DrwDimDiameterCylinder, 8, DrwDimTrue},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    // Made in the top view for each row, so that only the view given to the description differs.
    const QORBaseUnknown_var constraint = Constrain(top, expected.kind, expected.first, expected.second);
    QORGenDimDescription dimension(constraint, expected.view);
    EXPECT_EQ(dimension.GetMode(), expected.type);
    EXPECT_NEAR(dimension.GetValue(), expected.value, 1e-6);
    EXPECT_EQ(dimension.GetStatus(), expected.status);
  }
  EXPECT_EQ(QORGenDimDescription(scene.sheet, top).GetMode(), DrwDimNoType);
  EXPECT_EQ(QORGenDimDescription(nullptr, top).GetStatus(), DrwDimImpossible);
}

TEST_F(GeneratedTest, GivesTheSamePointsWhenItIsComputedAgain) {
  const QORBaseUnknown_var constraint = Constrain(top, CstDistance, Cell(box, "box.1"), Cell(box, "box.3"));
  QORMathTransformation shift(QORMath3x3Matrix(), QORMathVector(5, 0, 0));
  QORDimMath math;
  ASSERT_EQ(QORCstDimType::GetCstDimType(CstDistance, constraint, math), S_OK);
  QORGenDimDescription dimension(&math, top, nullptr, nullptr, &shift);
  const QORMathPoint2D first = dimension.Pt1LDC();
  // The shift is not passed again. The point would move if this call dropped it or added it twice.
  dimension.ComputePoints(&math, constraint, top, nullptr);
  ExpectPoint(dimension.Pt1LDC(), first);
}

TEST_F(GeneratedTest, ListsWhatAFeatureOffers) {
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORRawColldouble profile;
  // Corners of a 100 by 60 rectangle with a 1 between neighbours; the first corner is repeated to
  // close the outline.
  for (const double number : {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60, 1, 0, 0}) profile.Append(number);
  QORISpecObject_var pad = QORPartBuilder::AddPad(tool, QORMathPlane(), profile, 10);
  const QORIProduct_var product = QORPartBuilder::GetRoot(document);
  QORRawCollint kinds;
  QORListValQORUnicodeString texts;
  {
    QORDftAnalyserForDim withoutProduct(top, 4, pad, nullptr, nullptr, nullptr);
    EXPECT_EQ(withoutProduct.GetSelectionNbr(), 1);
    // The feature counts as selected, but without a container and a product there is no answer.
    EXPECT_EQ(withoutProduct.GetAvailableDimension(&kinds, &texts), E_FAIL);
    QORDftAnalyserForDim analyser(top, 4, scene.GetContainer(), product, pad, nullptr, nullptr, nullptr, nullptr);
    for (int asked = 0; asked < 2; ++asked) {
      EXPECT_EQ(analyser.GetAvailableDimension(&kinds, &texts), S_OK);
      EXPECT_EQ(kinds.Size(), 0) << "a feature without constraints";
    }
    QORIDrwDimDimension* made = nullptr;
    // Nothing was offered, so neither 0 nor 99 names a dimension.
    EXPECT_EQ(analyser.CreateDimension(0, made), E_FAIL);
    EXPECT_EQ(analyser.CreateDimension(99, made), E_FAIL);
  }
  // The inner block has already destroyed both analysers, which worked on this document's feature.
  document->Close();
}

TEST(Timer, CountsOnlyWhileItRuns) {
  QORAnnTimer timer;
  // Stopping a timer that was never started must not count anything.
  timer.Stop();
  EXPECT_EQ(timer.GetElapsed(), 0);
  timer.Start();
  while (timer.GetElapsed() < 5) continue;
  timer.Stop();
  // Read after the stop and compared with a later reading, to show that the time stands still.
  const int elapsed = timer.GetElapsed();
  EXPECT_GE(elapsed, 5);
  EXPECT_EQ(timer.GetElapsed(), elapsed);
  timer.Reset();
  EXPECT_EQ(timer.GetElapsed(), 0);
}

}  // namespace
