// The dimensions that a part offers to a view.
#include <cmath>

#include "host/features/fields.h"
#include "host/modeler/places.h"
#include "host/part/part.h"
#include "host/runtime/error.h"
#include "host/sketch/dimsolver.h"
#include "tests/constraints/constraint_scene.h"

// Solves dimensions between the faces of a box and a cylinder that lie in a part, not in the
// drawing. Ask packs a kind and one or two cells into a context and returns an empty solution,
// which QORFillDimSolution then fills with mathematics and a representation. Other tests read the
// same mathematics from constraints that exist already, in a view or in a part. The destructor
// closes the part's container before the handles to its bodies are released.
class DimensionSolverTest : public ConstraintTest {
 protected:
  ~DimensionSolverTest() override { QORClosePXMContainer(part); }

  static QORBaseUnknown_var Cell(const QORBody_var& body, const char* label) {
    QORListValQORBaseUnknown_var cells;
    body->FindCells(label, cells);
    return cells.Size() ? cells[1] : QORBaseUnknown_var();
  }
  // A solution that is not filled yet.
  std::unique_ptr<QORDimSolution> Ask(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                                      const QORBaseUnknown_var& appDimension = nullptr) const {
    QORDimContextDftDim asked(kind, scene.view);
    // Selections count from 1. The second is left out where there is none, as for a radius.
    asked.SetSelection(1, first, nullptr, first);
    if (second) asked.SetSelection(2, second, nullptr, second);
    asked.SetAppDimension(appDimension);
    asked.SetIdentifier("D1");
    const auto context = QORDimContext_var::Adopt(new QORDimContext);
    context->SetCtxExtension(&asked);
    return std::make_unique<QORDimSolution>(context, scene.GetContainer());
  }

  // Members are initialised in the order of their declaration, so the container has to come before
  // the bodies that are made in it, and the axis before the cylinder that stands on it.
  const QORGeoFactory_var part = QORCreatePXMContainer(0.001);
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 40, 20, 10, "box");
  const QORMathAxis upright{{60, 10, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  const QORBody_var hole = QORBodyBuilder::MakeCylinder(part, upright, 4, 10, "hole");
};

TEST_F(DimensionSolverTest, SelectedCellsGiveOneDimension) {
  const auto front = Cell(box, "box.1"), side = Cell(box, "box.2"), back = Cell(box, "box.3"), top = Cell(box, "box.5");
  const auto wall = Cell(hole, "hole.1");
  const struct {
    const char* what;
    int kind;
    QORBaseUnknown_var first, second;
    double expected;  // 0: that doesn't fit
  } cases[] = {
      {"two faces", CstDistance, front, back, 20},
      {"a face and an axis", CstDistance, wall, back, 10},
      {"an axis that runs into the face", CstDistance, wall, top, 0},
      {"two faces that meet", CstAngle, front, side, 90},
      {"two faces that don't", CstAngle, front, back, 0},
      {"a cylinder", CstRadius, wall, nullptr, 4},
      {"a plane has no radius", CstRadius, front, nullptr, 0},
  };
  for (const auto& c : cases) {
    const auto solution = Ask(c.kind, c.first, c.second);
    EXPECT_EQ(SUCCEEDED(QORFillDimSolution(*solution)), c.expected > 0) << c.what;
    // The comparison also serves as a count: 1 dimension where the cells fit, 0 where they don't.
    // It is asserted because the first dimension is read below.
    ASSERT_EQ(solution->GetNumberOfDimMath(), c.expected > 0) << c.what;
    if (c.expected == 0) continue;
    EXPECT_NEAR(solution->GetDimMath(0)->GetValue(c.kind), c.expected, Near) << c.what;
    // The representation fills a copy, which has to agree with the mathematics of the solution
    // itself.
    QORDimMath same;
    EXPECT_EQ(solution->GetDimRepresentation(0)->GetDimMath(0, same), S_OK);
    EXPECT_NEAR(same.P1.DistanceTo(solution->GetDimMath(0)->P1), 0, Near) << c.what;
    QORBaseUnknown_var constraint, first, second;
    EXPECT_EQ(same.GetElements(constraint, first, second), S_OK);
    // The dimension was made from selected cells, so no constraint stands behind it, and the cells
    // come back in the order of their selection.
    EXPECT_TRUE(!constraint && first == c.first && second == c.second) << c.what;
  }
}

TEST_F(DimensionSolverTest, TheDimensionOfAnApplicationIsKnownAgain) {
  const auto front = Cell(box, "box.1"), back = Cell(box, "box.3");
  const QORISpecObject_var own = scene.Add("DrwAnnotation");
  // The first round has no dimension of an application, the second has one. The identifier is set
  // in both.
  for (const QORBaseUnknown_var& dimension : {QORBaseUnknown_var(), QORBaseUnknown_var(own)}) {
    const auto solution = Ask(CstDistance, front, back, dimension);
    ASSERT_EQ(QORFillDimSolution(*solution), S_OK);
    // The caller owns the extension that it gets.
    const std::unique_ptr<QORDimMathDftDim> extension(solution->GetDimMath(0)->GetMathExtension());
    // An identifier alone brings no extension. Only the dimension does.
    ASSERT_EQ(extension != nullptr, bool(dimension));
    if (!extension) continue;
    EXPECT_EQ(extension->GetAppDimension(), dimension);
    EXPECT_EQ(extension->GetIdentifier(), "D1");
  }
}

TEST_F(DimensionSolverTest, AConstraintGivesItsPoints) {
  const auto front = Cell(box, "box.1"), side = Cell(box, "box.2"), back = Cell(box, "box.3");
  const QORBaseUnknown_var distance = Measure(CstDistance, front, back), angle = Measure(CstAngle, front, side);
  QORDimMath math;
  ASSERT_EQ(QORIDimRepresentation_var(distance)->GetDimMath(0, math), S_OK);
  EXPECT_NEAR(std::abs(math.P2.y - math.P1.y), 20, Near);
  // The points are 20 apart in y and 20 apart in all, so they don't differ in x.
  EXPECT_NEAR(math.P1.DistanceTo(math.P2), 20, Near);
  EXPECT_NEAR(math.L1.DistanceTo(math.P1), 0, Near);
  ASSERT_EQ(QORIDimRepresentation_var(angle)->GetDimMath(7, math), S_OK);
  EXPECT_NEAR(math.C.x, 40, Near) << "where the faces meet";
  EXPECT_NEAR(math.C.y, 0, Near);
  // A distance has no mathematics of a radius. The refused call leaves what the angle filled in,
  // as the elements read next show.
  EXPECT_EQ(QORCstDimType::GetCstDimType(CstRadius, distance, math), E_FAIL);

  QORBaseUnknown_var constraint, first, second;
  EXPECT_EQ(math.GetElements(constraint, first, second), S_OK);
  EXPECT_EQ(constraint, angle);
  // The mathematics refers to its constraint instead of keeping the elements, so asking again
  // after the constraint is deleted throws.
  QORDeleteFeature(angle);
  EXPECT_THROW(math.GetElements(constraint, first, second), QORReportConnexityError::ThrowSmartPtr);
}

// A plate 60 wide.
TEST_F(DimensionSolverTest, AConstraintOfAPartFollowsIt) {
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // Each corner is followed by a 1, and the first corner is repeated at the end to close the
  // outline: 4 * 3 + 2 = 14 numbers.
  const auto outline = [](double width) {
    return std::vector<double>{0, 0, 1, 100, 0, 1, 100, width, 1, 0, width, 1, 0, 0};
  };
  QORRawColldouble profile;
  for (const double number : outline(60)) profile.Append(number);
  const QORISpecObject_var pad = QORPartBuilder::AddPad(tool, QORMathPlane(), profile, 10);
  // Probes the middle of the side, half way up the pad of 10. The constraint gets a name made from
  // the face and its body, not the face itself, and so finds the side again when the pad is
  // rebuilt.
  const auto name = [&](double y) {  // the side face at that y
    const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
    const QORListValQORBaseUnknown_var faces = body->ListFaces();
    for (const QORCell_var face : faces)
      if (QORCellPlace::GetDistance({50, y, 5}, face) < Near) return QORBRepDecodeCellInBody(face, body);
    return QORIBRepAccess_var();
  };
  const QORIBRepAccess_var front = name(0), back = name(60);
  ASSERT_TRUE(front && back);
  const QORISpecObject_var width = QORPartBuilder::AddConstraint(pad, CstDistance, front, back);
  EXPECT_EQ(width->Update(nullptr), 0);
  EXPECT_NEAR(Value(width), 60, Near);
  QORFields(pad).SetReals("Profile", outline(45));
  // Only the constraint is updated after the edit. Reading 45 shows that its update brings the pad
  // along.
  EXPECT_EQ(width->Update(nullptr), 0);
  EXPECT_NEAR(Value(width), 45, Near);

  QORDimMath math;
  ASSERT_EQ(QORIDimRepresentation_var(width)->GetDimMath(0, math), S_OK);
  EXPECT_NEAR(math.GetValue(CstDistance), 45, Near);

  QORRawColldouble cut;  // takes the back away
  // The cut reaches from y = 30 to 99 and past both ends of the plate, so the side at y = 45 is
  // gone and a new one appears at y = 30.
  for (const double number : {-1, 30, 1, 101, 30, 1, 101, 99, 1, -1, 99, 1, -1, 30}) cut.Append(number);
  QORPartBuilder::AddPad(tool, QORMathPlane(), cut, 10, 1);
  // The constraint doesn't jump to the new side. Its update fails and the last value stays.
  EXPECT_NE(width->Update(nullptr), 0);
  EXPECT_NEAR(Value(width), 45, Near);
  document->Close();
}
