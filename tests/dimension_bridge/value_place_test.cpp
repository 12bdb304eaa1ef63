// The value of a dimension stands where the cursor puts it, whatever carries it, and stays there.
#include <gtest/gtest.h>

#include <random>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/commands.h"
#include "host/drawing/view.h"
#include "host/features/copy_paste.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_model/scene.h"
#include "tests/leader.h"
#include "tests/standard_scene.h"

namespace {

// One element to be dimensioned and the point, in the coordinates of the view, at which it is
// picked.
struct Pick {
  QORISpecObject_var element;
  QORMathPoint2D point;
};

// A row of a test table, filled by position: a new member in the middle would shift the values of
// the rows that name the later ones. The members with defaults can be left off.
struct Measured {
  const char* what;
  QORDrwDimType kind;
  std::vector<Pick> picks;
  QORMathPoint2D place;
  bool isHalf = false, isForeshortened = false;
  // Applied by StaysWhereItIsDragged once the dimension exists, and null if there is nothing to
  // change. Being a plain function pointer, it takes only lambdas without a capture.
  void (*change)(const QORIDrwDimDimension_var& dimension) = nullptr;
};

// The representation is a template argument because Measured::change passes nothing but the
// dimension: represent<DimLineTwoParts> is a function of just that type.
template <QORDrwDimLineRep representation>
void represent(const QORIDrwDimDimension_var& dimension) {
  dimension->GetDimensionLine()->SetRepresentation(representation);
}

class ValuePlaceTest : public testing::TestWithParam<std::pair<double, double>> {  // scale of the view, and its angle
 protected:
  // The scale and the angle are set before a test draws anything, so all geometry and dimensions
  // of a test are made in a view that already has them.
  ValuePlaceTest() {
    QORIDftViewMakeUp_var(scene.view)->SetScale(GetParam().first);
    QORIDftViewMakeUp_var(scene.view)->SetAngle(GetParam().second);
  }
  // Creates the dimension from its definition. The order of the picks becomes the index of the
  // elements, so a chamfer needs its bevel first, then the edge it is measured from, then the
  // side.
  QORIDrwDimDimension_var Make(const Measured& measured) const {
    QORDimensionDefinition definition(measured.kind);
    int index = 0;
    for (const Pick& pick : measured.picks) definition.SetDimElement(index++, pick.element, pick.point, AnnPickElement);
    definition.SetLocationPoint(measured.place);
    if (measured.isHalf) definition.SetHalfDimMode(1);
    QORIDrwDimDimension_var made;
    // An ASSERT can't be used in a function that returns a value, so a failure is only recorded
    // here and the handle may come back null. Tests that go on with it check it themselves.
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&definition, made.Receive()), S_OK);
    if (made && measured.isForeshortened) QORIAnnDimensionLineForeshortenedEditor_var(made)->SetForeshorten(1);
    return made;
  }
  // Corners 0 and 3 are opposite each other, the lower first and the upper second, so half of the
  // way between them is the middle even if the box is turned with its view.
  static QORMathPoint2D GetMiddle(const QORIDrwAnnotationComponent_var& dimension) {
    QORMathPoint2D corners[4];
    dimension->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    return corners[0] + (corners[3] - corners[0]) / 2;
  }
  const DimensionScene scene;
};

// Under the value nobody would see the end of the leader, or take what sticks out of it for a comma.
TEST_P(ValuePlaceTest, IsPointedAtFromOutside) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const QORIDrwDimDimension_var length = Make({"length", DrwDimLength, {{line, {60, 0}}}, {50, 30}});
  // Each note is kept with its leader, because the check needs both: where the note stands and
  // where its leader ends.
  std::vector<std::pair<QORISpecObject_var, QORIDrwLeader_var>> notes;
  for (const QORMathPoint2D& place : {QORMathPoint2D(20, 30), {80, 31}, {50, 70}, {52, 5}}) {
    const QORISpecObject_var note = scene.Add("DrwSimpleText");
    QORIDrwAnnotation_var(note)->InitPosition(place.x, place.y, 0);
    notes.emplace_back(note, AddLeader(note, {50, 30}, length));
  }
  // Reads the box and the positions anew at each call, so that the same check serves before and
  // after the value has moved.
  const auto expectOutside = [&] {
    QORMathPoint2D corners[4];  // both lower ones, then both upper ones
    QORIDrwAnnotationComponent_var(length)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    const QORMathVector2D right = corners[1] - corners[0], up = corners[2] - corners[0];
    for (const auto& [note, leader] : notes) {
      QORMathPoint2D place;
      QORIDrwAnnotation_var(note)->GetPosition(place.x, place.y);
      SCOPED_TRACE(testing::Message() << "from " << place.x << ", " << place.y);
      const QORMathVector2D end = leader->GetPoint(1) - GetMiddle(length);
      // The products are dot products. Dividing by the squared side gives the offset from the
      // middle as a fraction of that side: in a box 10 wide, an end 6 to the right gives 60 / 100
      // = 0.6. The edge is at 0.5.
      const double aside = std::abs(end * right) / (right * right), above = std::abs(end * up) / (up * up);
      // It is enough to be beyond the edge in one direction, hence the larger of both fractions.
      EXPECT_GT(std::max(aside, above), 0.5);
      EXPECT_LT(end.Norm(), right.Norm()) << "it is the value that it points at";
      EXPECT_GT(end * (place - GetMiddle(length)), 0) << "it comes from there";
    }
  };
  expectOutside();
  // Moves the value by 10 and 6. No update follows, so the leaders have to end correctly right
  // after the drag.
  length->PositionFromPoint({60, 36}, DimMovesLineAndValue, DimSectorFromPoint);
  expectOutside();
}

// An inspector's balloon at a value with its deviations in both units, and at a list of notes.
TEST_P(ValuePlaceTest, IsPointedAtFromNearHoweverManyLinesItHas) {
  const QORIDrwDimDimension_var length =
      Make({"length", DrwDimLength, {{scene.Line({0, 0}, {100, 0}), {60, 0}}}, {50, 30}});
  length->SetNumericalTolerance(0.1, -0.2, 0, 0);
  constexpr int below = 1;
  length->GetValue()->SetDualValueDisplay(below);
  // Eight lines make the box tall, so that a wrong choice between its side and its top or bottom
  // would show.
  std::vector<QORUnicodeString> lines(8, "Remove burrs");
  const QORISpecObject_var notes =
      QORDrwSimpleTextFactory(scene.view)
          .CreateFeatText(0, 200, JustifyLeft, 3.5, static_cast<int>(lines.size()), lines.data(), nullptr);
  // The boxes are read below, so the new tolerance, the dual value and the notes must have been
  // brought up to date first.
  QORUpdateContainer(scene.GetContainer());
  for (const QORIDrwAnnotationComponent_var target : {QORISpecObject_var(length), notes}) {
    QORMathPoint2D corner, right, above, opposite;
    target->GetTextBox(corner, right, above, opposite);
    // Three widths of the box to the right of its middle and at the same height, so the side that
    // faces the balloon is the right one.
    const QORMathPoint2D place = GetMiddle(target) + 3 * (right - corner);
    QORUnicodeString number = "1";
    const QORIDrwLeader_var leader =
        QORIDrwEltWithLeader_var(
            QORDrwBalloonFactory(scene.view).CreateBalloon(place.x, place.y, place.x, place.y, number))
            ->GetLeader(1);
    ASSERT_EQ(leader->SetPointedElement(target), S_OK);
    // The gap between the end of the leader and the middle of the right side. Lengths in the view
    // times its scale are lengths on paper: at a scale of 0.5 a gap of 2 in the view is 1 on
    // paper.
    const double onPaper = leader->GetPoint(1).DistanceTo(right + (above - corner) / 2) * GetParam().first;
    EXPECT_GT(onPaper, 0.5);
    EXPECT_LT(onPaper, 1.5);
  }
}

TEST_P(ValuePlaceTest, TakesAlongWhatStandsBesideIt) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const QORIDrwDimDimension_var length = Make({"length", DrwDimLength, {{line, {60, 0}}}, {50, 30}});
  const QORIDrwAnnotation_var note = scene.Add("DrwSimpleText");
  note->InitPosition(45, 20, 0);
  ASSERT_EQ(note->SetAssociativePosition(length, 0, 1, AssDefaultBehavior, AssOnDimension), S_OK);
  // From the middle of the value to the note. As a vector it also shows a note that keeps its
  // distance but ends up on another side.
  const auto getDistance = [&] {
    QORMathPoint2D place;
    note->GetPosition(place.x, place.y);
    return place - GetMiddle(length);
  };
  // Measured only after the note was attached, so that a shift caused by attaching it would not
  // count as an error.
  const QORMathVector2D beside = getDistance();
  // The line grows from 100 to 180 and then shrinks back, so the note has to follow in both
  // directions.
  for (const double end : {180.0, 100.0}) {
    const double ends[] = {0, 0, end, 0};
    // The array holds the start and then the end, two coordinates each, so ends + 2 points to the
    // end.
    QORSketchServices::SetLine(line, ends, ends + 2);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_LT((getDistance() - beside).Norm(), 1e-6) << end;
  }
  for (const int part : {DimMovesLineAndValue, DimMovesValue}) {
    length->PositionFromPoint({70, 60}, part, DimSectorFromPoint);
    EXPECT_LT((getDistance() - beside).Norm(), 1e-6) << "dragged";
  }
}

TEST_P(ValuePlaceTest, StaysWhereItIsDragged) {
  const double centre[] = {200, 100};
  // The picks are shared by the rows below. The bevel runs from the end of the upper line at 80,
  // 40 to the start of the side at 100, 20, as a chamfer needs it. The arc spans half a radian to
  // both sides of its pick.
  const Pick lower{scene.Line({0, 0}, {100, 0}), {60, 0}}, upper{scene.Line({0, 40}, {80, 40}), {70, 40}},
      slanting{scene.Line({0, 0}, {50, 50}), {30, 30}}, circle{scene.Circle({0, 0}, 50), {50, 0}},
      arc{QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 150, -0.5, 0.5), {350, 100}},
      bevel{scene.Line({80, 40}, {100, 20}), {90, 30}}, side{scene.Line({100, 20}, {100, 0}), {100, 5}};
  // After the place come isHalf, isForeshortened and change. Rows that need only the last one
  // still have to spell out both flags.
  const Measured rows[] = {
      {"distance", DrwDimDistance, {lower, upper}, {120, 10}},
      {"half a distance", DrwDimDistance, {lower, upper}, {120, 10}, true},
      {"half an angle", DrwDimAngle, {slanting, lower}, {60, 20}, true},
      {"angle", DrwDimAngle, {lower, slanting}, {60, 20}},
      {"radius", DrwDimRadius, {circle}, {30, 30}},
      {"diameter", DrwDimDiameter, {circle}, {30, 30}},
      {"foreshortened radius", DrwDimRadius, {arc}, {340, 105}, false, true},
      {"length of an arc", DrwDimLengthCircular, {arc}, {370, 105}},
      {"chamfer", DrwDimChamfer, {bevel, upper, side}, {105, 45}},
      {"second part", DrwDimDistance, {lower, upper}, {120, 10}, false, false, represent<DimLineTwoParts>},
      {"leader", DrwDimDistance, {lower, upper}, {120, 10}, false, false, represent<DimLineLeaderOnePart>},
      {"second part of a leader",
       DrwDimAngle,
       {lower, slanting},
       {60, 20},
       false,
       false,
       represent<DimLineLeaderTwoParts>},
      {"mirrored",
       DrwDimDistance,
       {lower, upper},
       {120, 10},
       false,
       false,
       [](const QORIDrwDimDimension_var& d) {
         constexpr int both = 4;
         QORIAnnMirrorable_var(d)->SetMirrorMode(both);
       }},
      {"value outside", DrwDimRadius, {circle}, {30, 30}, false, false, [](const QORIDrwDimDimension_var& d) {
         QORIDrwDimDimensionMdl_var(d)->SetValueSide(DimValueOutside);
       }}};
  // A fixed seed makes a failure repeatable. The generator runs on through the rows, so a row
  // added in the middle gives those after it other targets.
  std::mt19937 random(7);
  std::uniform_real_distribution<double> away(-15, 15);
  constexpr double tolerance = 1e-6;
  for (const Measured& row : rows) {
    SCOPED_TRACE(row.what);
    const QORIDrwDimDimension_var dimension = Make(row);
    ASSERT_TRUE(dimension);
    if (row.change) {
      row.change(dimension);
      // The change goes to the dimension or its model, so it is built again before its middle is
      // taken as the start.
      QORIDrwDimDimensionMdl_var(dimension)->Build(DrwOriginProperty);
    }
    const QORMathPoint2D start = GetMiddle(dimension);
    QORMathPoint2D target;
    for (int i = 0; i < 4; ++i) {
      // Each target is taken from the start and not from the one before, so the value never gets
      // farther than 15 from it along either axis.
      target = start + QORMathVector2D(away(random), away(random));
      dimension->PositionFromPoint(target, DimMovesValueFreely, DimSectorFromPoint);
      EXPECT_LT(GetMiddle(dimension).DistanceTo(target), tolerance);
      // Marked as out of date first, so that the update has to work out the position again. A
      // value that kept its place only until then would fail below.
      QORISpecObject_var(dimension)->SetUpToDate(0);
      QORISpecObject_var(dimension)->Update(nullptr);
      EXPECT_LT(GetMiddle(dimension).DistanceTo(target), tolerance) << "after an update";
    }
    // The target is still the last of the four, where the dimension stood when it was copied.
    ASSERT_EQ(QORClipboard::Copy({dimension}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.view);
    // These lists count from 1. The dimension is expected as the first of the two, and the size is
    // asserted because it is read by its index.
    ASSERT_EQ(pasted.Size(), 2) << "with its constraint";
    EXPECT_LT(GetMiddle(pasted[1]).DistanceTo(target), tolerance) << "of a copy";
  }
}
// Applies to every test of the fixture, also to those further down. The second view is both scaled
// and turned, which shows where lengths on paper are mixed up with those in the view, or the axes
// of the sheet with its own.
INSTANTIATE_TEST_SUITE_P(Views, ValuePlaceTest, testing::Values(std::pair(1.0, 0.0), std::pair(0.5, 0.7)));

// The copy has the scale of its view at once, and not only after an update.
TEST_P(ValuePlaceTest, StandsInACopyOfItsViewWhereItStood) {
  const Pick circle{scene.Circle({0, 0}, 10), {10, 0}};
  const QORIDrwDimDimension_var diameter = Make({"", DrwDimDiameter, {circle}, {30, 20}});
  const QORISpecObject_var note = scene.Add("DrwSimpleText");
  QORIDrwAnnotation_var(note)->InitPosition(60, 50, 0);
  const QORIDrwLeader_var leader = AddLeader(note, {30, 20}, diameter);
  ASSERT_EQ(QORClipboard::Copy({scene.view}), S_OK);
  // The first in the list is the copy of the view itself.
  const QORIView_var copy = QORClipboard::Paste(scene.sheet)[1];
  QORListValQORBaseUnknown_var copied;
  copy->GetAnnotationHolder()->ListMembers("QORIDrwAnnotationComponent", copied);
  // The diameter and the note, in the order in which they were created. The lines below rely on
  // it.
  ASSERT_EQ(copied.Size(), 2);
  // Both middles are in the coordinates of their own view, so they are equal although the views
  // are two different ones.
  EXPECT_LT(GetMiddle(copied[1]).DistanceTo(GetMiddle(diameter)), 1e-6);
  EXPECT_LT(QORIDrwEltWithLeader_var(copied[2])->GetLeader(1)->GetPoint(1).DistanceTo(leader->GetPoint(1)), 1e-6);
}

TEST_P(ValuePlaceTest, StandsOnTheShortLineOfAForeshortenedRadius) {
  const double centre[] = {0, 0};
  const Pick arc{QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 400, -0.2, 0.2), {400, 0}};
  for (const double place : {390, 500}) {  // also one that was placed outside of its arc before
    const QORIDrwDimDimension_var radius = Make({"", DrwDimRadius, {arc}, {place, 0}, false, true});
    ASSERT_TRUE(radius);
    const QORIDftGraphicDimension_var drawn = radius;
    // Pairs of a location mode and the component of the drawing whose middle the value must then
    // stand at: mode 0 goes with component 3 and mode 1 with component 1.
    for (const auto& [location, part] : {std::pair(0, 3), {1, 1}}) {
      QORIAnnDimensionLineForeshortenedEditor_var(radius)->SetValueLocationMode(location);
      int type, subType;
      QORMathPoint2D start, end, unused;
      // The address of x stands for an array of two coordinates, which works because y lies
      // directly behind it. The same is done wherever a point is filled through a pointer.
      ASSERT_EQ(drawn->GetComponent(part, type, &start.x, &end.x, &unused.x, subType), S_OK);
      const QORMathPoint2D middle = start + (end - start) / 2;
      // Only the offset along the line has to vanish. The value may stand above the line, so its
      // distance across is left open.
      EXPECT_NEAR((GetMiddle(radius) - middle) * QORMathDirection2D(end - start), 0, 1e-6);
    }
  }
}

TEST_P(ValuePlaceTest, IsReachedByAForeshortenedRadiusThatItIsDraggedAwayFrom) {
  const double centre[] = {0, 0};
  const Pick arc{QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 400, -0.2, 0.2), {400, 0}};
  const QORIDrwDimDimension_var radius = Make({"", DrwDimRadius, {arc}, {390, 0}, false, true});
  ASSERT_TRUE(radius);
  // The arc is at 400 and the value starts near it, so this drags it past the middle of the
  // radius, towards the centre.
  radius->PositionFromPoint({150, 0}, DimMovesValue, DimSectorKept);
  const QORMathPoint2D value = GetMiddle(radius);
  // Without this the test could pass with a value that never left the arc.
  ASSERT_LT(value.x, 200);
  const LegacyDimensionItem& line = GetLayout(radius).line.back();
  QORMathPoint2D corner, opposite, unused;
  QORIDrwAnnotationComponent_var(radius)->GetTextBox(corner, unused, unused, opposite);
  // Half of the diagonal is the radius of the circle around the box. The nearer end of the last
  // piece of the line has to lie within it, so no visible gap is left between the two.
  EXPECT_LE(std::min(line.p1.DistanceTo(value), line.p2.DistanceTo(value)), corner.DistanceTo(opposite) / 2);
}

TEST_P(ValuePlaceTest, BendsAForeshortenedRadiusAsItIsTold) {
  const double centre[] = {0, 0};
  const Pick arc{QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 400, -0.2, 0.2), {400, 0}};
  const QORIDrwDimDimension_var radius = Make({"", DrwDimRadius, {arc}, {390, 0}, false, true});
  ASSERT_TRUE(radius);
  // The order matters, as the enumerators are passed on as the modes 0 and 1.
  enum Orientation { Parallel, Convergent };
  for (const Orientation orientation : {Parallel, Convergent}) {
    QORIAnnDimensionLineForeshortenedEditor_var(radius)->SetSegmentOrientationMode(orientation);
    QORMathPoint2D start[3], end[3], unused;
    // Components count from 1, so 1 to 3 are the first part of the line, the jog and the last
    // part.
    for (int i = 0; i < 3; ++i) {
      int type, subType;
      QORIDftGraphicDimension_var(radius)->GetComponent(i + 1, type, &start[i].x, &end[i].x, &unused.x, subType);
    }
    const QORMathDirection2D first(end[0] - start[0]), jog(end[1] - start[1]), last(end[2] - start[2]);
    // The jog leaves the first part at 60 degrees in both modes, to whichever side it bends.
    EXPECT_NEAR(std::abs(first.GetAngleTo(jog)), QORPI / 3, 1e-9);
    // The product of two unit vectors is 1 only if they have the same direction. Parallel compares
    // the last part with the first one. Convergent compares it with the way from the start of the
    // first part to its own end, so extended backwards it must meet that start.
    EXPECT_NEAR(last * (orientation == Parallel ? first : QORMathDirection2D(end[2] - start[0])), 1, 1e-9);
  }
}

TEST_P(ValuePlaceTest, StandsOnTheSideThatWasChosen) {
  const Pick lower{scene.Line({0, 0}, {100, 0}), {60, 0}}, upper{scene.Line({0, 40}, {80, 40}), {70, 40}},
      slanting{scene.Line({0, 0}, {50, 50}), {30, 30}}, circle{scene.Circle({0, 0}, 50), {50, 0}};
  const Measured rows[] = {{"distance", DrwDimDistance, {lower, upper}, {120, 10}},
                           {"angle", DrwDimAngle, {lower, slanting}, {60, 20}},
                           {"radius", DrwDimRadius, {circle}, {30, 30}},
                           {"diameter", DrwDimDiameter, {circle}, {30, 30}}};
  for (const Measured& row : rows) {
    SCOPED_TRACE(row.what);
    const QORIDrwDimDimension_var dimension = Make(row);
    ASSERT_TRUE(dimension);
    constexpr int dimensionLine = 2;
    dimension->GetValue()->SetValueReference(dimensionLine);
    // Sets the mode and the side, builds the dimension so that both take effect, and returns where
    // the value then stands.
    const auto choose = [&](int mode, int side) {
      EXPECT_EQ(dimension->SetAutoMode(mode), S_OK);
      EXPECT_EQ(dimension->SetValueSide(side), S_OK);
      QORIDrwDimDimensionMdl_var(dimension)->Build(DrwOriginProperty);
      return GetMiddle(dimension);
    };
    // The automatic place is the reference. Choosing the inside by hand must give the same, both
    // before and after the value has been outside.
    const QORMathPoint2D start = choose(DimPlacedAutomatically, DimValueInside);
    EXPECT_LT(choose(DimPlacedByHand, DimValueInside).DistanceTo(start), 1e-6);
    const QORMathPoint2D outside = choose(DimPlacedByHand, DimValueOutside);
    QORMathPoint2D first, second, centre;
    dimension->GetDimensionLine()->GetDimLinePoints(&first.x, &second.x, &centre.x);
    // What is outside depends on the kind: beyond the circle of 50 around the origin, more than
    // the 45 degrees between the sides away from the first one, or farther along the line than its
    // second end. For the distance of 40 that means more than 40 from the first end.
    if (row.kind == DrwDimRadius || row.kind == DrwDimDiameter)
      EXPECT_GT(outside.DistanceTo({}), 50);
    else if (row.kind == DrwDimAngle)
      EXPECT_GT(std::abs((first - centre).GetAngleTo(outside - centre)), QORPI / 4);
    else
      EXPECT_GT((outside - first) * QORMathDirection2D(second - first), first.DistanceTo(second));
    // All of it, or it would cover the end of its line.
    QORMathPoint2D box[4];
    QORIDrwAnnotationComponent_var(dimension)->GetTextBox(box[0], box[1], box[2], box[3]);
    for (const QORMathPoint2D& corner : box) {
      // How far a corner lies past the second end, along the line. It counts for the distance
      // alone: the other kinds get a 1 below, which always passes.
      const double beyond = (corner - second) * QORMathDirection2D(second - first);
      EXPECT_GT(row.kind == DrwDimDistance ? beyond : 1, 0);
    }
    EXPECT_LT(choose(DimPlacedByHand, DimValueInside).DistanceTo(start), 1e-6);
  }
}

// Small circles have no room for their value, and nobody could read it across the outline.
TEST_P(ValuePlaceTest, StandsClearOfTheCircleWhereItIsPlaced) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const QORMathPoint2D centre(20, 15);
  for (const double radius : {2.0, 5.0, 12.0, 60.0})
    for (const QORDrwDimType kind : {DrwDimRadius, DrwDimDiameter})
      for (const double away : {0.5 * radius, radius + 1, radius + 50}) {
        SCOPED_TRACE(testing::Message() << (kind == DrwDimRadius ? "R" : "D") << radius << " placed at " << away);
        // Has length 1, as 0.64 + 0.36 = 1, so a place at away * way is exactly that far from the
        // centre.
        const QORMathVector2D way(0.8, 0.6);
        const Pick circle{scene.Circle(centre, radius), centre + QORMathVector2D(radius, 0)};
        const QORIDrwDimDimension_var dimension = Make({"", kind, {circle}, centre + away * way});
        ASSERT_TRUE(dimension);
        // Only the far place has to be kept to the point. Nearer ones may have to give way, or the
        // value would lie across the circle.
        if (away > radius + 1) {
          EXPECT_NEAR((GetMiddle(dimension) - centre) * way, away, 1e-6);
        }
        QORMathPoint2D box[4];
        QORIDrwAnnotationComponent_var(dimension)->GetTextBox(box[0], box[1], box[2], box[3]);
        double nearest = 1e9, farthest = 0;
        constexpr int steps = 20;
        // Looks at 21 by 21 points of the box. The corners are not enough: all four can be outside
        // of a small circle that the box covers.
        for (int i = 0; i <= steps; ++i)
          for (int j = 0; j <= steps; ++j) {
            const QORMathPoint2D point = box[0] + (box[1] - box[0]) * i / steps + (box[2] - box[0]) * j / steps;
            nearest = std::min(nearest, point.DistanceTo(centre));
            farthest = std::max(farthest, point.DistanceTo(centre));
          }
        // Either all points are outside or all are inside. With a radius of 5, distances from 3 to
        // 7 mean that the outline runs through the value.
        EXPECT_TRUE(nearest > radius || farthest < radius) << "from " << nearest << " to " << farthest;
      }
}

// Most get their tolerance after they were placed.
TEST_P(ValuePlaceTest, StaysClearOfItsCircleWhenItGrows) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ANSI\n"), S_OK);
  for (const double radius : {0.5, 2.0, 6.0, 13.0}) {
    const Pick circle{scene.Circle({0, 0}, radius), {radius, 0}};
    const QORIDrwDimDimension_var diameter = Make({"", DrwDimDiameter, {circle}, {radius + 8, radius + 3}});
    ASSERT_TRUE(diameter);
    // Comes after the placing, so the wider value has to find room when the dimension is built
    // again.
    diameter->SetNumericalTolerance(0.05, -0.02, 0, 0);
    QORIDrwDimDimensionMdl_var(diameter)->Build(DrwOriginProperty);
    QORMathPoint2D box[4];
    QORIDrwAnnotationComponent_var(diameter)->GetTextBox(box[0], box[1], box[2], box[3]);
    const QORMathVector2D right = box[1] - box[0], up = box[2] - box[0];
    const auto expectClear = [&](const QORMathPoint2D& point) {
      // Position of the point as fractions of the two sides, counted from the first corner, so it
      // also holds for a turned box. Strictly between 0 and 1 in both is inside; a point on the
      // edge is not.
      const double x = (point - box[0]) * right / right.SquareNorm(), y = (point - box[0]) * up / up.SquareNorm();
      EXPECT_FALSE(x > 0 && x < 1 && y > 0 && y < 1) << radius << ": " << point.x << ' ' << point.y;
    };
    for (int degrees = 0; degrees < 360; degrees += 5)
      expectClear(QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian));
    // Besides the outline, the end of each arrow away from its tip has to stay clear of the value.
    for (const LegacySymbol& arrow : GetLayout(diameter).symbols) expectClear(arrow.tip - arrow.size * arrow.direction);
  }
}

// The extension lines of what is too short for its value would be hidden behind it.
TEST_P(ValuePlaceTest, StandsClearOfItsExtensionLines) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ANSI\n"), S_OK);
  const double scale = GetParam().first;
  for (const QORMathVector2D& along : {QORMathVector2D(1, 0), {0, 1}})
    for (double onPaper = 2; onPaper < 16; onPaper += 0.3) {
      // The sizes are chosen on paper, where the text has its size. At a scale of 0.5, 4 mm on
      // paper are 8 in the view.
      const double size = onPaper / scale;
      const QORMathPoint2D end = QORMathPoint2D() + size * along;
      const Pick edge{scene.Line({0, 0}, end), QORMathPoint2D() + 0.5 * size * along};
      const QORIDrwDimDimension_var length = Make({"", DrwDimLength, {edge}, {-20, -20}});
      ASSERT_TRUE(length);
      QORMathPoint2D box[4];
      QORIDrwAnnotationComponent_var(length)->GetTextBox(box[0], box[1], box[2], box[3]);
      // The extent of the box along the measured direction, in which the extension lines stand at
      // 0 and at size.
      double low = HUGE_VAL, high = -HUGE_VAL;
      for (const QORMathPoint2D& corner : box) {
        low = std::min(low, (corner - QORMathPoint2D()) * along);
        high = std::max(high, (corner - QORMathPoint2D()) * along);
      }
      // The value may stand between the lines, before the first or behind the second, and the
      // largest of the three is the gap of the case that applies. For a size of 10 and a box from
      // 12 to 20 they are -10, -20 and 2, so the gap is 2. A box across a line gives only negative
      // ones.
      const double gap = std::max({std::min(low, size - high), -high, low - size});
      EXPECT_GE(gap * scale, 0.7) << onPaper << " mm along " << along.x << ' ' << along.y;
    }
}

TEST_P(ValuePlaceTest, StandsClearOfTheSidesOfItsAngle) {
  const double scale = GetParam().first;
  for (const char* parent : {"ParentStandard,ISO\n", "ParentStandard,ANSI\n"}) {
    ASSERT_EQ(ImportStandard(scene, parent), S_OK);
    // From 5 to 173 degrees, so from an angle much too narrow for its value to one that is nearly
    // flat.
    for (int degrees = 5; degrees < 180; degrees += 7) {
      const QORMathPoint2D end(60 / scale, 0), other = end.Rotated({}, degrees * QORDegreeToRadian);
      // On the bisector, half as far out as the sides reach: the place where a narrow angle leaves
      // the least room to both sides.
      const QORMathPoint2D place = QORMathPoint2D(30 / scale, 0).Rotated({}, degrees / 2.0 * QORDegreeToRadian);
      const Pick first{scene.Line({0, 0}, end), end}, second{scene.Line({0, 0}, other), other};
      const QORIDrwDimDimension_var angle = Make({"", DrwDimAngle, {first, second}, place});
      ASSERT_TRUE(angle);
      QORMathPoint2D box[4];
      QORIDrwAnnotationComponent_var(angle)->GetTextBox(box[0], box[1], box[2], box[3]);
      for (const QORMathPoint2D& side : {end, other}) {
        double low = HUGE_VAL, high = -HUGE_VAL;
        for (const QORMathPoint2D& corner : box) {
          // The cross product with a unit vector is the distance from the side, with a sign that
          // tells on which hand the corner lies. The side counts as endless here, so its extension
          // has to stay clear as well.
          const double beside = scale * Cross(QORMathDirection2D(side - QORMathPoint2D()), corner - QORMathPoint2D());
          low = std::min(low, beside), high = std::max(high, beside);
        }
        // The whole box must lie on one hand. From 1 to 6 gives 1 and passes; from -2 to 3 gives
        // -2, as the side runs through it.
        EXPECT_GE(std::max(low, -high), 0.7) << parent << degrees;
      }
    }
  }
}

// The end of a keyway is half a circle. Its other half isn't there.
TEST_P(ValuePlaceTest, APointerOfARadiusEndsOnItsArc) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const double centre[] = {40, 15};
  // The right half of a circle of 5 around 40, 15, so no point of it has an x below 40.
  const Pick arc{QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 5, -QORPIBY2, QORPIBY2), {45, 15}};
  // Several places lie left of the centre, where the nearest point of the full circle would be on
  // the half that is not drawn.
  for (const QORMathPoint2D place : {QORMathPoint2D(20, 15), {60, 15}, {30, 40}, {35, -20}, {5, 28}}) {
    const QORIDrwDimDimension_var radius = Make({"", DrwDimRadius, {arc}, place});
    ASSERT_TRUE(radius);
    const LegacyDimensionLayout& layout = GetLayout(radius);
    // Asserted, since the only symbol is read by its index next.
    ASSERT_EQ(layout.symbols.size(), 1u);
    EXPECT_GE(layout.symbols[0].tip.x, 40 - 1e-6) << place.x << " " << place.y;
    // Across the direction from the centre the value may shift by up to 10. Along it, as the next
    // check demands, it stays exactly as far out as it was placed.
    EXPECT_NEAR(Cross(GetMiddle(radius) - place, QORMathDirection2D(place - QORMathPoint2D(centre))), 0, 10);
    EXPECT_NEAR((GetMiddle(radius) - place) * QORMathDirection2D(place - QORMathPoint2D(centre)), 0, 1e-6);
  }
}

TEST_P(ValuePlaceTest, StandsClearOfTheBevelOfAChamfer) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  // The corner of the plate would be at 30, 20. The cut takes the same length off both edges, so
  // the bevel is at 45 degrees and x + y is 50 - cut all along it.
  for (const double cut : {1.0, 10.0}) {
    const Pick edge{scene.Line({0, 20}, {30 - cut, 20}), {5, 20}},
        bevel{scene.Line({30 - cut, 20}, {30, 20 - cut}), {30 - cut / 2, 20 - cut / 2}},
        side{scene.Line({30, 20 - cut}, {30, 0}), {30, 5}};
    const QORIDrwDimDimension_var chamfer =
        Make({"", DrwDimChamfer, {bevel, edge, side}, {35 - cut / 2, 25 - cut / 2}});
    ASSERT_TRUE(chamfer);
    const auto expectClear = [&](const char* when) {
      QORMathPoint2D box[4];
      QORIDrwAnnotationComponent_var(chamfer)->GetTextBox(box[0], box[1], box[2], box[3]);
      // A larger sum is on the outer side. With a cut of 10 the bevel runs from 20, 20 to 30, 10,
      // both with a sum of 40, so each corner of the box needs more than 40.
      for (const QORMathPoint2D& corner : box) EXPECT_GT(corner.x + corner.y, 50 - cut) << when;
    };
    expectClear("where it was placed");
    // The same must hold after the place given by hand has been replaced by the dimension's own.
    chamfer->RefreshYqPositioning();
    expectClear("where it stands by itself");
  }
}

// Inside it would be taken for something of the plate.
TEST_P(ValuePlaceTest, StaysOutsideOfTheBevelAsThePlateTurns) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const Pick edge{scene.Line({0, 20}, {29, 20}), {5, 20}}, bevel{scene.Line({29, 20}, {30, 19}), {29.5, 19.5}},
      side{scene.Line({30, 19}, {30, 0}), {30, 5}};
  const QORIDrwDimDimension_var chamfer = Make({"", DrwDimChamfer, {bevel, edge, side}, {45, 35}});
  ASSERT_TRUE(chamfer);
  const QORMath2x2Matrix upsideDown({1, 0}, {0, -1});
  // Square to the bevel and away from the plate. It is turned together with the lines, as is the
  // middle, so both always describe the bevel where it is now.
  QORMathVector2D outwards(1, 1);
  QORMathPoint2D middle = bevel.point;
  for (const auto& turn : {QORMath2x2Matrix::Rotation(2), QORMath2x2Matrix::Rotation(QORPI), upsideDown})
    for (const bool isSelected : {true, false}) {
      const QORMathTransformation2D turned(turn, {});
      for (const Pick& line : {edge, bevel, side}) QORSketchServices::Transform(line.element, turned);
      if (isSelected) QORDrawingCommands::Move({chamfer}, turned);
      QORUpdateContainer(scene.GetContainer());
      outwards = turn * outwards;
      middle = turned * middle;
      // Only the sign matters: how far out the value stands is left open, but it must not be on
      // the side of the plate.
      EXPECT_GT((GetMiddle(chamfer) - middle) * outwards, 0) << "seen along " << outwards.x << ' ' << outwards.y;
    }
}

}  // namespace
