// Rows whose marks lie on each other for a while, or pass each other.
#include "tests/dimension_system/scene.h"

namespace {

// Brings a measured point or post onto another one and takes it off again, then checks the values
// and heights of the dimensions in a row. Geometry is changed first, Update() recomputes the
// container, and the members are read last, because they follow the geometry through that update.
class MeetingMarks : public DimensionSystemScene {
 protected:
  void Update() const { QORUpdateContainer(scene.GetContainer()); }
};

TEST_F(MeetingMarks, LeaveTheRowWhereItIs) {
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    const auto draw = [&](double x) {
      const QORMathPoint2D place(x, 0);
      return QORI2DWFFactory_var(scene.view)->CreatePoint(&place.x);
    };
    const QORISpecObject_var points[] = {draw(0), draw(20), draw(50)};
    const std::vector<Dimension> members = {
        scene.Measure(DrwDimDistance, CstDistance, {points[0], points[1]}, {10, 30}),
        scene.Measure(DrwDimDistance, CstDistance, {points[type == DimSystemChained], points[2]}, {20, 30})};
    const QORIDrwDimSystem_var row = MakeSystem(type, members);
    const auto expect = [&](double first, double second, double apart) {
      Update();
      EXPECT_EQ(row->Update(3), S_OK);
      EXPECT_NEAR(members[0].GetValue(), first, 1e-6);
      EXPECT_NEAR(members[1].GetValue(), second, 1e-6);
      const double heights[] = {GetHeight(members[0]), GetHeight(members[1])};
      EXPECT_NEAR(std::min(heights[0], heights[1]), 30, 1e-6);
      EXPECT_NEAR(std::abs(heights[1] - heights[0]), apart, 1e-6);
    };
    const double apart = type == DimSystemStacked ? 8 : 0;
    expect(20, type == DimSystemChained ? 30 : 50, apart);
    // Brings the last point exactly onto the start of the second member, 50 - 30 = 20 or 50 - 50 =
    // 0, so that it measures 0 while the height and the gap must stay.
    const double back = type == DimSystemChained ? -30 : -50;
    QORSketchServices::Transform(points[2], QORMathTransformation2D({}, {back, 0}));
    expect(20, 0, apart);
    QORSketchServices::Transform(points[2], QORMathTransformation2D({}, {-back, 0}));
    expect(20, type == DimSystemChained ? 30 : 50, apart);
  }
}

// One stands above the other when they meet, and the first member has lost what it measured.
TEST_F(MeetingMarks, AreMeasuredAgainAsSoonAsTheyPart) {
  for (const QORDrwDimSystemType type : {DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    const Post origin = Stand(0), lost = Stand(20), above = {50, scene.Line({50, 24}, {50, 34})};
    const Dimension left = Measure(origin, above, 40);
    MakeSystem(type, {Measure(origin, lost, 40), left});
    QORDeleteFeature(lost.line);
    Update();
    // The moves add up: the origin goes from 0 to 50, onto the other post (value 0), then back to
    // 20, which leaves 50 - 20 = 30.
    for (const double way : {50, -30}) {
      QORSketchServices::Transform(origin.line, QORMathTransformation2D({}, {way, 0}));
      Update();
      EXPECT_FALSE(left.IsMarked());
      EXPECT_NEAR(left.GetValue(), way > 0 ? 0 : 30, 1e-6);
    }
  }
}

}  // namespace
