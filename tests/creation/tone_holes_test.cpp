// Holes in the wall of a tube, and the angles between them. One that lies opposite now runs along the same line as
// before, but it is elsewhere.
#include <cmath>
#include <ranges>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

// A part of its own: a tube along x with an outer radius of 20 and a bore of 6. Tests drill it,
// show it in a view, measure there and then move the holes.
class ToneHoles : public PartDimension {
 protected:
  // Drilled towards the axis of the tube.
  struct Hole {
    QORMathPoint foot;  // on that axis
    // From the axis outwards, against the direction of drilling. It tells apart two holes on one
    // line that lie at opposite sides of the tube.
    QORMathDirection out;
    QORISpecObject_var feature = {};
  };

  // The tool is ready here, since members are initialised before this body runs, the document
  // ahead of the tool that is taken from it.
  ToneHoles() { AddTube(tool, 200); }
  static void AddTube(const QORISpecObject_var& tool, double length) {
    QORPartBuilder::AddShaft(tool, {{}, {0, 1, 0}, {1, 0, 0}}, {6, 0, 1, 20, 0, 1, 20, length, 1, 6, length}, QOR2PI);
  }
  // Across the tube, that many degrees around it.
  static QORMathDirection Around(double degrees) { return Lean(degrees, {0, 1, 0}, {0, 0, 1}); }
  // Both vectors have to be of unit length and square to each other. With 90 degrees the result is
  // the second one.
  static QORMathDirection Lean(double degrees, const QORMathVector& from, const QORMathVector& to) {
    return std::cos(degrees * QORDegreeToRadian) * from + std::sin(degrees * QORDegreeToRadian) * to;
  }
  // Starts 40 from the axis and goes 38 deep, so it ends 2 short of the axis, within the bore, and
  // leaves the opposite wall whole.
  Hole Drill(double x, const QORMathDirection& out) const {
    const QORMathPoint foot(x, 0, 0);
    return {foot, out, QORPartBuilder::AddHole(tool, foot + reach * out, -out, 5, reach - 2)};
  }
  // Start and direction change together, so that the hole still aims at its foot. The part isn't
  // updated here.
  static void Turn(Hole& hole, const QORMathDirection& out) {
    const QORMathPoint start = hole.foot + reach * out;
    hole.out = out;
    QORFields(hole.feature).SetReals("Origin", {start.x, start.y, start.z});
    QORFields(hole.feature).SetReals("Direction", {-out.x, -out.y, -out.z});
  }
  // Its axis, by a wall that the view shows.
  Pick PickAxis(const Hole& hole) const {
    QORMathPoint2D middle, start;
    const QORMathPlane plane = QORPlaneOfView(view);
    plane.Project(hole.foot, start.x, start.y);
    // Square to the tube, 15 from the axis lies within the wall, which reaches from 6 to 20.
    plane.Project(hole.foot + 15 * hole.out, middle.x, middle.y);
    const QORMathDirection2D along(middle - start);
    // Half of the diameter 5 that Drill gives, to the left of the way out. With the foot seen at
    // (41, 0) and the way out along y, the pick is (38.5, 15).
    return {middle + 2.5 * QORMathVector2D(-along.y, along.x), AnnPickAxis};
  }

  static constexpr double reach = 40;
  QORDocument* const document = QORPartBuilder::CreatePart("Joint");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
};

TEST_F(ToneHoles, HaveTheirAnglesAroundTheTube) {
  Hole finger = Drill(40, Around(0)), thumb = Drill(80, Around(75));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Side());
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {PickAxis(finger), PickAxis(thumb)}, {30, 25});
  // At 255 degrees the thumb lies on the same line as at 75, but the angle to the finger is 360 -
  // 255 = 105.
  for (const auto& [degrees, apart] : {std::pair(75.0, 75.0), {255.0, 105.0}, {260.0, 100.0}, {80.0, 80.0}}) {
    SCOPED_TRACE(degrees);
    Turn(thumb, Around(degrees));
    Expect(angle, apart * QORDegreeToRadian);
  }
}

TEST_F(ToneHoles, LeanAsFarOnEitherSideOfTheTube) {
  const QORMathVector along(1, 0, 0), up(0, 0, 1);
  Hole hole = Drill(90, Lean(80, along, up));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  // The first pick is on the wall of the bore, at height 6, and stands for the axis of the tube.
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{190, 6}, AnnPickAxis}, PickAxis(hole)}, {120, 30});
  // 100 below is the same line as 80 above. At 90 both sides give the same angle, so the last step
  // shows whether the side was kept: otherwise 70 would come out as 110.
  for (const auto& [degrees, side] : {std::pair(80.0, up), {100.0, -up}, {90.0, -up}, {90.0, up}, {70.0, up}}) {
    SCOPED_TRACE(testing::Message() << degrees << (side.z > 0 ? " above" : " below"));
    Turn(hole, Lean(degrees, along, side));
    Expect(angle, degrees * QORDegreeToRadian);
  }
}

// All are elsewhere by a few per cent then, and none is as wide as it was.
TEST_F(ToneHoles, AreKnownInAnotherPitchWhicheverIsDrilledFirst) {
  const struct {
    double place, next, diameter;
  } holes[] = {{41, 43, 5.4}, {70, 72.8, 4.7}, {81, 84.5, 5.2}, {120, 124.6, 4.9}, {157, 163.4, 5.6}};
  QORDocument* const other = QORPartBuilder::CreatePart("Next pitch");
  const QORISpecObject_var toolThere = QORPartBuilder::GetTool(other);
  AddTube(toolThere, 208);
  // Drilled in reverse, so the order of creation doesn't tell which hole corresponds to which.
  for (const auto& [place, next, diameter] : holes | std::views::reverse)
    QORPartBuilder::AddHole(toolThere, {next, reach, 0}, {0, -1, 0}, diameter, reach - 2);

  std::vector<Hole> drilled;
  for (const auto& each : holes) drilled.push_back(Drill(each.place, Around(0)));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> distances;
  // Measured from the end of the tube at x = 0, so each distance is the place of its hole.
  for (const Hole& each : drilled) distances.push_back(Create(DrwDimDistance, {{{0, 10}}, PickAxis(each)}, {20, 50}));
  for (const bool isNext : {true, false}) {
    QORMoveLinksToDocument(sheet.GetContainer(), (isNext ? other : document)->GetDocId());
    for (std::size_t i = 0; i < distances.size(); ++i) Expect(distances[i], isNext ? holes[i].next : holes[i].place);
  }
}

// Seen from the side, a mouth runs back on itself. Its middle lies on the axis.
TEST_F(ToneHoles, AreMeasuredToTheMiddleOfTheirMouthInAnySize) {
  const Hole hole = Drill(75, {0, 0, 1});
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  constexpr double freeForm = 1e-4;
  // At x = 75 the mouth is 2.5 off the plane of the axis, to the front and to the back, hence its
  // height of about 19.84 on the radius 20.
  const QORMathPoint2D end(0, 10), middle(75, std::sqrt(20 * 20 - 2.5 * 2.5));
  QORIDrawItem_var mouth;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(middle) < freeForm) mouth = item;
  }
  ASSERT_TRUE(mouth);
  const QORIDrwDimDimension_var distance =
      CreateDimension(view, DrwDimDistance, {{FindItem(end), end}, {mouth, middle, AnnPickAxis}}, {40, 50});
  ASSERT_TRUE(distance);
  // The width changes alone at first, which must leave the distance at 75. Only the last step
  // moves the hole.
  for (const auto& [place, diameter] : {std::pair(75.0, 5.0), {75.0, 5.5}, {75.0, 4.0}, {75.0, 6.5}, {90.0, 6.5}}) {
    SCOPED_TRACE(testing::Message() << diameter << " wide at " << place);
    QORFields(hole.feature).SetReal("Diameter", diameter);
    QORFields(hole.feature).SetReals("Origin", {place, 0, reach});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_FALSE(IsMarked(distance));
    EXPECT_NEAR(distance->GetValue()->GetValue(), place, freeForm);
  }
}

}  // namespace
