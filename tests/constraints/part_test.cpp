// Constraints between what views show of a part: they follow the part, and sketched lines follow it through them.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/knowledge/parameter.h"
#include "host/standard/enums.h"
#include "tests/connectors/scene.h"

namespace {

class PartConstraintTest : public ConnectorTest {
 protected:
  const QORICstFactory_var constraints = view;

  // Needs a constraint that has a parameter.
  static double Value(const QORISpecObject_var& constraint) {
    return QORIParmAsStored_var(QORICst_var(constraint)->GetParameter())->GetStoredValue();
  }
  void UpdateDrawing() const { QORUpdateContainer(sheet.GetContainer()); }
  // The drawn rim of a hole.
  QORIDrawItem_var Rim(double diameter) const {
    // Items that aren't circles drop out at the cast. The diameter is compared exactly, the first
    // match is taken, and null means that no rim of that size is drawn.
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      double centre[2], radius = 0;
      if (const IDMCircle2D_var circle = item; circle && SUCCEEDED(circle->GetCircleData(centre, &radius)))
        if (2 * radius == diameter) return item;
    }
    return nullptr;
  }
};

}  // namespace

TEST_F(PartConstraintTest, OneBetweenDrawnLinesIsNeverOlderThanThePart) {
  const QORISpecObject_var gap = constraints->Create(CstDistance, Rim(12), Rim(20), 0, QORCstVal_Mode_Measured);
  EXPECT_NEAR(Value(gap), 45, 1e-6);
  // The holes were 45 apart. Moving one in the part makes the constraint old at once, and its own
  // update measures the part without waiting for the view to be drawn again.
  Plate::MoveHole(plate.right, 85, 50);  // 60 to the right of the other one, and 20 above it
  EXPECT_FALSE(IsUpToDate(gap));
  EXPECT_EQ(Update(gap), 0) << "on its own, before the view";
  EXPECT_NEAR(Value(gap), std::hypot(60, 20), 1e-6);
  EXPECT_TRUE(IsUpToDate(gap));

  // Closing the part is not a change: an update of the drawing leaves the constraint up to date.
  // The part has to be loaded again before its hole can be deleted.
  plate.document->Close();
  UpdateDrawing();
  EXPECT_TRUE(IsUpToDate(gap));
  plate.document->Load();
  QORDeleteFeature(plate.right);
  UpdateDrawing();
  EXPECT_NE(Update(gap), 0) << "a hole that is gone has no distance";
  EXPECT_NEAR(Value(gap), std::hypot(60, 20), 1e-6);
}

TEST_F(PartConstraintTest, ADrivenLineKeepsItsDistanceFromAHole) {
  const QORMathPoint2D start(60, 0), end(60, 50);
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  const QORISpecObject_var gap = constraints->Create(CstDistance, connector, line, 10, QORCstVal_Mode_Constrained);
  ASSERT_TRUE(QORI2DHybConstraint_var(gap));
  const auto getPlace = [&line] {
    QORMathPoint2D place;
    QORI2DLine_var(line)->GetStartPoint(&place.x);
    return place.x;
  };
  EXPECT_EQ(view->GetSketch()->Recompute(), S_OK);
  EXPECT_NEAR(getPlace(), 35, 1e-6);
  // The hole moves by 5 to x = 30. The update of the drawing also solves the sketch, so the line
  // follows to 40 without a call of Recompute.
  Plate::MoveHole(plate.left, 30, 30);
  EXPECT_FALSE(IsUpToDate(gap));
  UpdateDrawing();
  EXPECT_NEAR(getPlace(), 40, 1e-6);

  // Two places of a part can't be moved from a drawing.
  const QORIDrwConnector_var right = Connect(FindCylinder(plate.GetBody(), 10));
  const QORISpecObject_var fixed = constraints->Create(CstDistance, connector, right, 3, QORCstVal_Mode_Constrained);
  EXPECT_EQ(view->GetSketch()->Recompute(), S_FALSE);
  EXPECT_NE(Update(fixed), 0);
  // Taken away again, so that the failures below come from the lost hole and not from this
  // contradiction.
  QORDeleteFeature(fixed);

  QORDeleteFeature(plate.left);
  EXPECT_NE(Update(gap), 0);
  EXPECT_NE(QORI2DHybConstraint_var(gap)->IsValid(), S_OK);
  // A constraint that lost its hole moves nothing, and the line stays where it was last.
  EXPECT_NEAR(getPlace(), 40, 1e-6);
}

// Whichever feature holds a constraint, and whichever bodies it measures.
TEST_F(PartConstraintTest, AnUpdateOfThePartAloneMeasuresAllItsBodies) {
  const QORISpecObject_var root = QORPartBuilder::GetRoot(plate.document),
                           second = QORFields(root).Make("Tools", "PrtTool");
  // Writes a rectangle 60 high between two places along x, with its first corner repeated to close
  // it.
  const auto write = [](const QORISpecObject_var& pad, double from, double to) {
    QORFields(pad).SetReals("Profile", {from, 0, 1, to, 0, 1, to, 60, 1, from, 60});
  };
  // The outline given here is only a start and is replaced at once.
  const QORISpecObject_var pad = QORPartBuilder::AddPad(second, QORMathPlane(), {0, 0, 1, 1, 0, 1, 1, 1}, 10);
  write(pad, 200, 250);
  const auto findSide = [](const QORISpecObject_var& tool, double x) {
    const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
    const QORListValQORBaseUnknown_var faces = body->ListFaces();
    for (const QORFace_var face : faces)
      if (const QORMathBox box = face->GetBox();
          std::abs(box.GetLowLimit().x - x) + std::abs(box.GetHigh().x - x) < 1e-3)
        return QORBRepDecodeCellInBody(face, body);
    return QORIBRepAccess_var();
  };
  const auto left = findSide(plate.tool, 0), right = findSide(plate.tool, 100), start = findSide(second, 200),
             end = findSide(second, 250);
  ASSERT_TRUE(left && right && start && end);
  // The holder is chosen apart from what is measured: the second pad holds a width of the plate, a
  // hole of the plate holds the width of the second body, and the last constraint spans both
  // bodies.
  const QORISpecObject_var ownWidth = QORPartBuilder::AddConstraint(plate.pad, CstDistance, left, right),
                           widthBeside = QORPartBuilder::AddConstraint(pad, CstDistance, left, right),
                           otherWidth = QORPartBuilder::AddConstraint(plate.left, CstDistance, start, end),
                           gap = QORPartBuilder::AddConstraint(pad, CstDistance, right, start);
  const struct {
    double plate, from, to;
  } edits[] = {{100, 200, 250}, {110, 200, 250}, {110, 205, 250}, {90, 190, 260}};
  // The edits change nothing, then the plate alone, then the second body alone, then both. The gap
  // goes from 200 - 100 = 100 to 90, 95 and 100.
  for (const auto& edit : edits) {
    write(plate.pad, 0, edit.plate);
    write(pad, edit.from, edit.to);
    // One update of the part has to reach all four constraints, as none is updated on its own.
    EXPECT_EQ(QORUpdateContainer(root->GetFeatContainer()), S_OK);
    EXPECT_NEAR(Value(ownWidth), edit.plate, 1e-6);
    EXPECT_NEAR(Value(widthBeside), edit.plate, 1e-6);
    EXPECT_NEAR(Value(otherWidth), edit.to - edit.from, 1e-6);
    EXPECT_NEAR(Value(gap), edit.from - edit.plate, 1e-6);
  }
}
