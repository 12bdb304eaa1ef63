// The elements of a constraint, as the dimension that measures it gets them.
#include <cmath>

#include "host/drawing/constraints.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/analysis/scene.h"
#include "tests/views/plate.h"

namespace {

using Parents = std::vector<std::unique_ptr<QORAnnAnnotable>>;

// Asks the service for the elements of a constraint and takes ownership of the raw pointers it
// returns, of which found has room for three. The check is an EXPECT because a fatal assertion
// cannot stand in a function that returns a value; callers therefore test the size before they use
// an element.
Parents GetParents(const QORIView_var& view, const QORIDimCst_var& constraint, QORDrwDimType type, double value,
                   const double* points = nullptr) {
  QORDimDefinition definition;
  definition.Kind = type;
  QORAnnAnnotable* found[3] = {};
  int count = 0;
  EXPECT_EQ(QORAnnServices::GetAnnParents(constraint, view, &definition, DrwDimXMeasure, value, count, found, now, {},
                                          points),
            S_OK);
  return Parents(found, found + count);
}

// Of a circle, on the side that its record names, for a distance along x.
QORMathPoint2D GetPlace(const QORAnnAnnotable& circle) {
  QORAnnAssociativity wanted;
  circle.GetAssociativity(wanted);
  // Points along negative y, at right angles to the measured direction x.
  const double across[] = {0, -1};
  int count = 0;
  double* points = nullptr;
  QORAnnAssociativity* records = nullptr;
  GetFlat(circle).GetListOfAnchorPoint(DrwDimDistance, across, count, points, records);
  // The two arrays are handed over to the caller and must be released with delete[], hence the
  // array form of unique_ptr.
  const std::unique_ptr<double[]> heldPoints(points);
  const std::unique_ptr<QORAnnAssociativity[]> heldRecords(records);
  for (int i = 0; i < count; ++i)
    if (records[i].Side == wanted.Side && records[i].CurvePoint == wanted.CurvePoint)
      return QORMathPoint2D(points + 2 * i);
  // No anchor matches: a point this far off makes the comparison in the test fail.
  return {1e9, 1e9};
}

}  // namespace

TEST(ElementsOfConstraints, ADistanceIsMeasuredBetweenTheSidesThatItTells) {
  const Sheet sheet;
  const QORBaseUnknown_var left = sheet.Circle({0, 0}, 5), right = sheet.Circle({50, 0}, 10);
  const QORICst_var constraint =
      QORICstFactory_var(sheet.view)->Create(CstDistance, left, right, 50, QORCstVal_Mode_Measured);
  ASSERT_TRUE(constraint);
  // The left circle spans -5 to 5, the right one 40 to 60. The side names the end of the left
  // circle, and the orientation tells whether the right one uses the same end or the other.
  // Negative with opposite thus runs from -5 to 60, which is 65; positive with opposite from 5 to
  // 40, which is 35.
  const struct {
    double from, to;
    QORUnicodeString orientation, side;
  } cases[] = {{-5, 60, QORCstVal_Orient_Opposite, QORCstVal_Side_Negative},
               {5, 40, QORCstVal_Orient_Opposite, QORCstVal_Side_Positive},
               {-5, 40, QORCstVal_Orient_Same, QORCstVal_Side_Negative},
               {5, 60, QORCstVal_Orient_Same, QORCstVal_Side_Positive}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.to - each.from);
    // One constraint serves all cases, so both attributes are set anew each time.
    constraint->SetAttributeValue(QORCstAttr_Orientation, each.orientation, 1);
    constraint->SetAttributeValue(QORCstAttr_Side, each.side, 1);
    const Parents parents = GetParents(sheet.view, constraint, DrwDimDistance, each.to - each.from);
    ASSERT_EQ(parents.size(), 2u);
    const double expected[] = {each.from, each.to};
    for (const int i : {0, 1}) ExpectNear(GetPlace(*parents[i]), {expected[i], 0});
  }
}

// Its radius is told by the face, whether the dimension hangs on that or on an edge of it.
TEST(ElementsOfConstraints, AFilletComesWithItsFace) {
  QORDocument* document = QORPartBuilder::CreatePart("Rounded");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // About 1.46, the distance of the middle of the arc from the corner at (20, 10) along each axis.
  // With centre (15, 5) and radius 5 that middle lies at (18.54, 8.54).
  const double c = 5 * (1 - std::sqrt(0.5));
  QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 20, 0, 1, 20, 5, 3, 20 - c, 10 - c, 15, 10, 1, 0, 10}, 4);
  const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
  const QORIProduct_var root = QORPartBuilder::GetRoot(document);
  Sheet sheet;
  sheet.view = sheet.Show(root, Sheet::Top());
  QORListValQORBaseUnknown_var cells;
  for (const int dimension : {1, 2}) body->ListCells(dimension, cells);
  int tested = 0;
  for (const QORCell_var cell : cells) {
    const QORFace_var face = cell;
    const QOREdge_var edge = cell;
    // Lets through only the rounded face and the circular edges; a cell of the other sort converts
    // to null and fails its half of the test.
    if (!(face && QORFilletSurface_var(face->GetSurface())) && !(edge && QORCircle_var(edge->GetCurve()))) continue;
    ++tested;
    const QORIDrwConnector_var connector =
        QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), root, cell, body, sheet.view);
    const QORIDimCst_var constraint =
        QORICstFactory_var(sheet.view)->Create(CstRadius, connector, 5, QORCstVal_Mode_Measured);
    const Parents parents = GetParents(sheet.view, constraint, DrwDimFillet, 5);
    ASSERT_EQ(parents.size(), 1u);
    QORListValQORBaseUnknown_var beside;
    // The cast to a reference throws if the element is not a QORAnnParent, so the test fails
    // instead of going on.
    dynamic_cast<const QORAnnParent&>(*parents[0]).GetCellList(beside);
    int fillets = 0;
    // Cells that are not faces become null and are skipped. Exactly one fillet must remain, even
    // where the connector was made on an edge.
    for (const QORFace_var each : beside) fillets += each && QORFilletSurface_var(each->GetSurface());
    EXPECT_EQ(fillets, 1);
  }
  // One rounded face and its two arcs, at the bottom and the top of the pad. Without this count
  // the test would pass even if no cell were let through.
  EXPECT_EQ(tested, 3);
}
