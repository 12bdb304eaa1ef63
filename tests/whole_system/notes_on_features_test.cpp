// One feature of a part is turned or made anew: notes go along with it, and those on its outlines stay on their sides.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

class NotesOnFeatures : public PartDimension {
 protected:
  // On all outlines that the view shows of the feature.
  void PointToOutlinesOf(const QORISpecObject_var& feature) {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
      const auto place = FindPlaceOn(item);
      if (place && QORFace_var(access->GetCell()) && access->GetFeature() == feature)
        notes_.emplace_back(WriteNote(view, *place, item), *place);
    }
  }
  void Expect(const QORMathTransformation2D& motion = {}) const {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, place] : notes_) {
      const QORMathPoint2D tip = leader->GetPoint(1), wanted = motion * place;
      EXPECT_TRUE(leader->GetAssociativePosition());
      EXPECT_LT(tip.DistanceTo(wanted), 1e-6) << tip.x << ", " << tip.y << " for " << wanted.x << ", " << wanted.y;
    }
  }

  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> notes_;
};

// From 25 degrees on, the lower end of the tube comes out below the plate, where it shows only one of its outlines.
TEST_F(NotesOnFeatures, KeepTheirPlacesOfATubeThatLeansThroughItsPlate) {
  const QORMathPoint2D pivot(50, 10);
  const QORISpecObject_var tube =
      QORPartBuilder::AddPad(plate.tool, {{50, 30, 5}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 15}, 40);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  PointToOutlinesOf(tube);
  ASSERT_EQ(notes_.size(), 2);
  for (const double degrees : {10, 20, 25, 35, 20, 0, 30, 5}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian;
    const QORMathTransformation lean = QORMathTransformation::Rotation({{50, 30, 10}, QORMathVector(0, 1, 0)}, radians);
    const QORMathPlane::Coordinates plane = (lean * QORMathPlane({50, 30, 5}, {1, 0, 0}, {0, 1, 0})).GetCoordinates();
    QORFields(tube).SetReals("Plane", {plane.begin(), plane.end()});
    Expect(QORMathTransformation2D::Rotation(pivot, -radians));
  }
}

TEST_F(NotesOnFeatures, StayOnTheirSidesOfAHoleThatIsDrilledFromItsOtherEnd) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  PointToOutlinesOf(plate.left);
  ASSERT_EQ(notes_.size(), 2);
  for (const double up : {1, -1}) {
    QORFields(plate.left).SetReals("Origin", {25, 30, up > 0 ? 0.0 : 10.0});
    QORFields(plate.left).SetReals("Direction", {0, 0, up});
    Expect();
  }
}

// The section turns off at the axis of a flange, towards a hole 45 degrees behind its plane.
TEST_F(NotesOnFeatures, StayOnTheirSidesOfAHoleThatASectionTurnsIntoItsPlane) {
  struct Size {
    double fromAxis, diameter;
  };
  const auto make = [](const Size& size) {
    QORDocument* const flange = QORPartBuilder::CreatePart("Flange");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(flange);
    const double aside = size.fromAxis * std::sqrt(0.5);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, size.fromAxis + 20}, 10);
    QORPartBuilder::AddHole(tool, {aside, aside, 10}, {0, 0, -1}, size.diameter, 10);
    return flange;
  };
  const Size middle{82.5, 12}, small{65, 10}, large{107.5, 14};
  view = sheet.Show(QORPartBuilder::GetRoot(make(middle)), Sheet::Front());
  const double joints[][2] = {{-100, 0}, {0, 0}, {100, 100}};
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  for (const int i : {0, 1}) profile->CreateLine(joints[i], joints[i + 1]);
  Sheet::Update(view);
  std::vector<std::pair<QORIDrwLeader_var, int>> leaders;  // with their sides
  for (const int side : {-1, 1}) {
    const QORMathPoint2D wall(middle.fromAxis + side * middle.diameter / 2, 5);
    leaders.emplace_back(WriteNote(view, wall, FindItem(wall)), side);
  }
  for (const Size& size : {small, middle, large, middle}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(size)->GetDocId()), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, side] : leaders)
      EXPECT_NEAR(leader->GetPoint(1).x, size.fromAxis + side * size.diameter / 2, 1e-6) << size.fromAxis;
  }
}

}  // namespace
