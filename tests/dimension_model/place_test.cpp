// Dragging: what is put at a point is drawn there, and still is after the next build.
#include <gtest/gtest.h>

#include "host/drawing/drawing.h"
#include "tests/dimension_model/scene.h"

namespace {

// Asks for the place as it is drawn. Both coordinates are written from the address of x on.
QORMathPoint2D GetValuePlace(const Dimension& dimension) {
  QORMathPoint2D place;
  dimension.dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
  return place;
}

// The numbers by which a drawn dimension tells the types of its pieces; GetEndOf compares with
// them.
enum Piece { SecondPart = 2, Leader = 3 };

struct Case {
  const char* what;
  QORDrwDimType type;
  int constraint;
  // 0 leaves the mode that the dimension was created with.
  int representationMode;
  // Where the dimension is created, and where it is then dragged to. Tests that drag to points of
  // their own leave the target empty.
  QORMathPoint2D place, target;
};

// Runs each test once per view scale. The expected points are the same for all of them, because
// places are given in the coordinates of the view and must not depend on its scale.
class DimensionPlaceTest : public testing::TestWithParam<double> {
 protected:
  // The scene already exists when the body runs, so the scale is set before any dimension is made.
  DimensionPlaceTest() { QORIDftViewMakeUp_var(scene.view)->SetScale(GetParam()); }

  Dimension Make(const Case& c) const {
    const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                             slanting = scene.Line({0, 0}, {50, 50}), circle = scene.Circle({0, 0}, 10);
    const double centre[] = {0, 0};
    const QORISpecObject_var arc = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 30, 0.0, QORPIBY2);
    // The circle is what remains if none of the cases below applies, as for a radius. The curve is
    // told by its type, since its constraint is a plain length.
    std::vector<QORISpecObject_var> elements{circle};
    if (c.constraint == CstDistance) elements = {lower, upper};
    if (c.constraint == CstAngle) elements = {lower, slanting};
    if (c.type == DrwDimLengthCurvilinear) elements = {arc};
    const Dimension dimension = scene.Measure(c.type, c.constraint, elements, c.place);
    if (c.representationMode) {
      // The new mode shows only after a build, which has to come before anything is dragged.
      dimension.model->SetMeasuringRepresentationModes(DrwDimProjectedMeasure, c.representationMode);
      dimension.feature->Build();
    }
    return dimension;
  }
  const DimensionScene scene;
};

// Coarser than one would expect of exact geometry: a thousandth of a unit is allowed.
void ExpectPoint(const QORMathPoint2D& actual, const QORMathPoint2D& expected) {
  EXPECT_LT(actual.DistanceTo(expected), 1e-3)
      << actual.x << ", " << actual.y << "; expected " << expected.x << ", " << expected.y;
}

TEST_P(DimensionPlaceTest, PutsTheValueWhereItIsDragged) {
  for (const Case& c : {Case{"straight line", DrwDimDistance, CstDistance, 0, {120, 10}, {112, 31}},
                        Case{"arc", DrwDimAngle, CstAngle, 0, {60, 20}, {40, 30}},
                        Case{"radius", DrwDimRadius, CstRadius, 0, {20, 20}, {12, 17}},
                        Case{"curve", DrwDimLengthCurvilinear, CstLength, DrwDimRep7, {40, 0}, {35, 25}}}) {
    SCOPED_TRACE(c.what);
    const Dimension dimension = Make(c);
    EXPECT_FALSE(dimension.IsMarked());
    // Any success will do here, S_OK as well as S_FALSE; failures are negative.
    EXPECT_GE(dimension.dimension->PositionFromPoint(c.target, DimMovesValueFreely, DimSectorFromPoint), 0);
    ExpectPoint(GetValuePlace(dimension), c.target);
    dimension.feature->Build();
    // The second look is the real test: a place that was only drawn and not stored would be lost
    // in the build.
    ExpectPoint(GetValuePlace(dimension), c.target);

    const QORMathPoint2D before = GetValuePlace(dimension);
    // A shift by nothing must leave the value alone. It would jump if the shift were counted from
    // another place than the drawn one.
    EXPECT_EQ(dimension.dimension->MoveValue(0, 0), S_OK);
    ExpectPoint(GetValuePlace(dimension), before);
  }
}

TEST_P(DimensionPlaceTest, PutsTheValueBackIntoTheMiddleAtOnce) {
  const Dimension distance = Make({"", DrwDimDistance, CstDistance, 0, {120, 10}, {}});
  // The line runs from 0 to 40, so its middle is at 20. The value first goes outside to -5 and
  // then back to the middle, which is answered with S_FALSE although it succeeds. No build comes
  // in between.
  for (const auto& [y, result] : {std::pair(-5.0, S_OK), std::pair(20.0, S_FALSE)}) {
    EXPECT_EQ(distance.dimension->PositionFromPoint({120, y}, DimMovesLineAndValue, DimSectorFromPoint), result);
    ExpectPoint(GetValuePlace(distance), {120, y});
  }
}

TEST_P(DimensionPlaceTest, LaysTheLineThroughThePoint) {
  const Dimension distance = Make({"", DrwDimDistance, CstDistance, 0, {120, 10}, {}});
  // Of the point only x counts for an upright line. The ends keep the heights 0 and 40 of what is
  // measured.
  EXPECT_EQ(distance.dimension->PositionFromPoint({150, 20}, DimMovesLine, DimSectorFromPoint), S_OK);
  // The first round looks at the line as dragged, the second after the build that ends the first.
  for (int i = 0; i < 2; ++i, distance.feature->Build()) {
    ExpectPoint(distance.GetEnds().first, {150, 0});
    ExpectPoint(distance.GetEnds().second, {150, 40});
  }
  const Dimension angle = Make({"", DrwDimAngle, CstAngle, 0, {60, 20}, {}});
  // 30 away from the vertex at the origin, at 0.3 radians and so between the two lines, which are
  // 45 degrees apart. The arc has to get the radius 30.
  const QORMathPoint2D place = QORMathPoint2D(30, 0).Rotated({}, 0.3);
  angle.dimension->PositionFromPoint(place, DimMovesLine, DimSectorKept);
  for (int i = 0; i < 2; ++i, angle.feature->Build()) EXPECT_NEAR(angle.GetEnds().first.DistanceTo({}), 30, 1e-6);
}

TEST_P(DimensionPlaceTest, MovesLinesByAMotion) {
  const Dimension distance = Make({"", DrwDimDistance, CstDistance, 0, {120, 10}, {}});
  // The part along the line is ignored, however large: 120 + 7 = 127, while the end stays at
  // height 0.
  const double motion[] = {7, 100};
  distance.dimension->Move(motion);
  ExpectPoint(distance.GetEnds().first, {127, 0});
  const Dimension radius = Make({"", DrwDimRadius, CstRadius, 0, {20, 20}, {}});
  const QORMathVector2D before = radius.GetEnds().second - radius.GetEnds().first;
  // How many numbers a motion has depends on the dimension: a distance reads two, a radius one
  // angle in degrees.
  const double degrees = 30;
  radius.dimension->Move(&degrees);
  EXPECT_NEAR(before.AngleTo(radius.GetEnds().second - radius.GetEnds().first), 30, 1e-6);
}

// Looks for the first piece of the type; pieces count from 1. A second part is asked for its
// start, where it leaves the dimension line, and a leader for its end.
QORMathPoint2D GetEndOf(const Dimension& dimension, int pieceType) {
  const QORIDftGraphicDimension_var drawn = dimension.feature;
  int count = 0;
  drawn->GetNbComponents(count);
  for (int i = 1; i <= count; ++i) {
    int type, subType;
    QORMathPoint2D start, end, centre;
    drawn->GetComponent(i, type, &start.x, &end.x, &centre.x, subType);
    if (type == pieceType) return pieceType == SecondPart ? start : end;
  }
  // Marks the test as failed but lets it go on, so the caller still gets a point, the origin.
  ADD_FAILURE() << "it has no such piece";
  return {};
}

TEST_P(DimensionPlaceTest, ContinuesTheLineToItsSecondPart) {
  struct OverrunCase {
    Case dimension;
    QORMathPoint2D bend;  // of the line to its second part
  };
  // The second part is level, so the bend has the height of the target and the x = 120 of the
  // line. The targets lie beyond either end, at -17 below 0 and at 65 above 40.
  for (const OverrunCase& c :
       {OverrunCase{{"first end", DrwDimDistance, CstDistance, 0, {120, 10}, {130, -17}}, {120, -17}},
        OverrunCase{{"second end", DrwDimDistance, CstDistance, 0, {120, 10}, {130, 65}}, {120, 65}}}) {
    SCOPED_TRACE(c.dimension.what);
    const Dimension dimension = Make(c.dimension);
    dimension.GetLine()->SetRepresentation(DimLineTwoParts);
    dimension.GetLine()->SetReference(0);  // level on the sheet
    // Draws the line with its second part before the overrun is dragged.
    dimension.feature->Build();
    EXPECT_EQ(dimension.dimension->PositionFromPoint(c.dimension.target, DimMovesOverrun, DimSectorFromPoint), S_OK);
    for (int i = 0; i < 2; ++i, dimension.feature->Build()) ExpectPoint(GetEndOf(dimension, SecondPart), c.bend);
  }
}

TEST_P(DimensionPlaceTest, LeadsToThePointThatTheLeaderIsDraggedTo) {
  const Dimension dimension = Make({"", DrwDimDistance, CstDistance, 0, {120, 10}, {}});
  dimension.GetLine()->SetRepresentation(DimLineLeaderTwoParts);
  dimension.feature->Build();
  EXPECT_EQ(dimension.dimension->PositionFromPoint({140, 35}, DimMovesLeaderAndValue, DimSectorFromPoint), S_OK);
  // The leader has to end at the very point, right after the drag and again after a build.
  for (int i = 0; i < 2; ++i, dimension.feature->Build()) ExpectPoint(GetEndOf(dimension, Leader), {140, 35});
}

// True size, a reduced view and an enlarged one, so that a factor applied twice or the wrong way
// round shows.
INSTANTIATE_TEST_SUITE_P(Scales, DimensionPlaceTest, testing::Values(1.0, 0.5, 4.0));

}  // namespace
