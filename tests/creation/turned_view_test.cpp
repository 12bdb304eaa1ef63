// A view is laid out anew in its plane, or looks at the part from behind: its dimensions turn with the part.
#include <cmath>

#include "host/drawing/commands.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double tolerance = 1e-6;

// A copy of what a dimension shows at one moment: its number, the two ends of its line and the
// point halfway between the first and the last corner of its text box. It keeps no hold on the
// dimension, so one taken before a turn can be compared with one taken after it.
struct Drawn {
  explicit Drawn(const QORIDrwDimDimension_var& dimension) : number(dimension->GetValue()->GetValue()) {
    dimension->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
    QORMathPoint2D corners[4];
    QORIDrwAnnotationComponent_var(dimension)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    value = corners[0] + (corners[3] - corners[0]) / 2;
  }
  double number;
  QORMathPoint2D ends[2], value;
};

// Each side shows other outlines of the same pins.
TEST_F(PartDimension, StaysOverBothPinsFromWhereverTheyAreSeen) {
  const QORMathPoint first(30, 15, 10), second(65, 40, 10);
  for (const auto& [at, radius] : {std::pair(first, 5), {second, 8}})
    QORPartBuilder::AddPad(plate.tool, {at, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, static_cast<double>(radius)}, 20);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // From the front the pins reach from 25 to 35 and from 57 to 73. The first dimension takes the
  // outer sides, 48 apart, and the second the inner ones, 22 apart.
  const QORIDrwDimDimension_var over = Create(DrwDimDistance, {{{25, 20}}, {{73, 20}}}, {50, 50}),
                                between = Create(DrwDimDistance, {{{35, 20}}, {{57, 20}}}, {50, 40});
  for (const double degrees : {0, 90, 200, 300, 0}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian;
    const QORMathVector right(std::cos(radians), std::sin(radians), 0);
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, right, {0, 0, 1}}), S_OK);
    // Only what runs along the view's right counts of the way between the axes. At 90 degrees that
    // is 25, which gives 38 over both pins and 12 between them. At 300 degrees it is about 4.15:
    // the pins overlap in the view, the inner sides have changed places, and 4.15 less 13 is
    // negative. Its size, 8.85, is their distance.
    const double apart = std::abs((second - first) * right);
    Expect(over, apart + 13);
    Expect(between, std::abs(apart - 13));
  }
}

// It is led to an edge that the view looks along, which has no length there. The width goes on as if nobody had asked.
TEST_F(PartDimension, KeepsWhatItMeasuresWhenItIsLedToWhatItCannot) {
  const auto turn = [this](double radians) {
    const double x = std::cos(radians), y = std::sin(radians);
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {x, y, 0}, {-y, x, 0}});
    QORUpdateContainer(sheet.GetContainer());
  };
  // The edges that run along the line of sight show as points here. An item that is a point but
  // has no vertex behind it is taken for one of them. The list counts from 1, so there has to be
  // at least one for upright[1].
  QORListValQORBaseUnknown_var upright;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (IDMPoint2D_var(item) && !item->GetVertex()) upright.Append(item);
  ASSERT_GT(upright.Size(), 0);
  for (const bool isAsked : {false, true}) {
    SCOPED_TRACE(isAsked ? "after a refusal" : "nobody has asked");
    turn(0);
    const auto pick = Select(view, {FindItem({50, 0}), {50, 0}});
    const QORMathPoint2D place(50, -20);
    const QORIDrwDimDimension_var width =
        QORDrwDimFactory(view).CreateDrwDimension(DrwDimLength, {pick.get()}, &place.x, DrwDimXMeasure,
                                                  DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
    if (isAsked) {
      EXPECT_TRUE(FAILED(QORIDrwDimDimensionMdl_var(width)->Reroot({}, {upright[1]}, nullptr)));
    }
    // Turned by 1.5 radians, about 86 degrees, the edge takes up only some 7 along the view's x.
    // The width has to stay with the edge and say 100, whether or not the refused request came
    // before.
    turn(1.5);
    Expect(width, 100);
  }
}

// It says 0 when its edges have come to lie in line, but not because the view looks along it.
TEST_F(PartDimension, SaysZeroOnlyWhereItsElementsLineUp) {
  AddBox({20, 10}, {40, 20}, 5, 25);
  const QORISpecObject_var box = AddBox({60, 45}, {80, 55}, 5, 25);
  Sheet::Update(view);
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{20, 15}}, {{60, 50}}}, {50, -20});
  Expect(distance, 40);
  view->GetGenerationData()->SetPlane(Sheet::Side());
  for (const bool mayBeZero : {false, true}) {
    SCOPED_TRACE(mayBeZero);
    QORIDrwDimDimensionMdl_var(distance)->SetDimensionNullFlag(mayBeZero);
    // Marked as out of date by hand, so that the update works the value out anew under the flag
    // just set. The 40 now lie along the line of sight. Without leave to be zero the dimension is
    // marked and keeps its last value; with it, it says 0 and isn't marked.
    QORISpecObject_var(distance)->SetUpToDate(0);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_EQ(IsMarked(distance), !mayBeZero);
    EXPECT_NEAR(distance->GetValue()->GetValue(), mayBeZero ? 0 : 40, tolerance);
  }
  QORIDrwDimDimensionMdl_var(distance)->SetDimensionNullFlag(false);
  view->GetGenerationData()->SetPlane(Sheet::Top());
  Expect(distance, 40);
  // Now the box itself moves, and at 20 its side is in line with that of the other box. This 0
  // comes from the part and is expected though the flag is off again. At 30 the distance is 10.
  for (const double x : {20, 30}) {
    QORFields(box).SetReals("Profile", {x, 45, 1, x + 20, 45, 1, x + 20, 55, 1, x, 55});
    Expect(distance, x - 20);
  }
}

// Drawn from elsewhere, the arc of a rounded corner starts at its other end.
TEST_F(PartDimension, StaysAtItsEndOfARoundedCornerWhenTheViewLeansAndTurns) {
  const double radius = 14, half = std::sqrt(0.5);
  const QORMathPoint2D centre(100 - radius, 60 - radius);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, centre.y, 2, centre.x + half * radius,
                                            centre.y + half * radius, centre.x, 60, 1, 0, 60});
  Sheet::Update(view);
  const double steep = 80 * QORDegreeToRadian;
  // The rounding has its centre at 86, 46 and ends at 86, 60, where it runs level. At 80 degrees
  // the pick is about 2.4 away from that end and much farther from the other one at 100, 46, so
  // the upper end is meant and the distance is 60.
  const QORMathPoint2D nearItsEnd = centre + radius * QORMathVector2D(std::cos(steep), std::sin(steep));
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{50, 0}}, {nearItsEnd}}, {120, 30});
  for (const QORMathPlane& plane :
       {Sheet::Top(), QORMathPlane({}, {-1, 0, 0}, {0, 1, 0}), QORMathPlane({}, {-1, 0, 0}, {0, 0.96, 0.28}),
        Sheet::Top(), QORMathPlane({}, {1, 0, 0}, {0, -0.8, 0.6}), Sheet::Top()}) {
    view->GetGenerationData()->SetPlane(plane);
    QORMathDirection right, up;
    plane.GetDirections(right, up);
    // The shift goes along x, which shows as level in these planes, so it leaves the height alone.
    // It is 28 and 60 in the two leaning planes, where the height shrinks to 57.6 and 48, and 0 in
    // the others.
    QORFields(plate.pad).SetReals("Plane", {100 * up.z, 0, 0, 1, 0, 0, 0, 1, 0});  // it moves at the same time
    Expect(width, 60 * std::abs(up.y));
  }
}

// The block that it is measured to turns by a quarter: where that has taken the side would lie on the line of sight.
TEST_F(PartDimension, StaysAtItsSideOfAPinWhenOnlyTheOtherElementHasTurned) {
  QORPartBuilder::AddPad(plate.tool, {{20, 30, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 5}, 20);
  const QORISpecObject_var block =
      QORPartBuilder::AddPad(plate.tool, {{50, 20, 10}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 10, 0, 1, 10, 5, 1, 0, 5}, 20);
  const auto look = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathVector(std::cos(radians), std::sin(radians), 0);
  };
  const QORMathVector pin(20, 30, 0), before(60, 20, 0), after(50, 30, 0);
  const double side = pin * look(30) + 5, corner = before * look(30);
  view = sheet.Show(plate.GetRoot(), {{}, look(30), {0, 0, 1}});
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{side, 20}}, {{corner, 20}}}, {side + 5, 50});
  Expect(gap, corner - side);
  // The block turns about its own corner at 50, 20, which takes the edge at 60, 20 to 50, 30. That
  // is 30 from the pin's axis along x, so at 30 degrees the gap is about 26 less the radius of 5.
  // The side of the pin that faces the block has to be kept, or the radius would be added instead.
  QORFields(block).SetReals("Plane", {50, 20, 10, 0, 1, 0, -1, 0, 0});
  for (const double degrees : {30, 10, 50, 30}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{}, look(degrees), {0, 0, 1}}), S_OK);
    Expect(gap, (after - pin) * look(degrees) - 5);
  }
}

// Between axes, it ran square to them from the front. From above these are the centres of circles.
TEST_F(PartDimension, RunsStraightBetweenHolesThatAreSeenAlongTheirAxes) {
  constexpr double along = 45, across = 15, radii[] = {6, 10};
  Plate::MoveHole(plate.right, 25 + along, 30 + across);
  for (const bool toFirstAxis : {true, false})
    for (const bool toLastAxis : {true, false}) {
      SCOPED_TRACE(testing::Message() << toFirstAxis << ' ' << toLastAxis);
      view = sheet.Show(plate.GetRoot(), Sheet::Front());
      const auto distance = Create(DrwDimDistance,
                                   {{{25 - radii[0], 5}, toFirstAxis ? AnnPickAxis : AnnPickElement},
                                    {{25 + along + radii[1], 5}, toLastAxis ? AnnPickAxis : AnnPickElement}},
                                   {50, 30});
      // An end on an outline lies on the far side of its hole, so the radius comes on top. With
      // both ends on outlines the front view has 45 + 6 + 10 = 61, from 19 to 80. From above, the
      // line runs through both centres, about 47.4 apart, and on to the far sides of the circles,
      // which gives about 63.4.
      const double beyond = (toFirstAxis ? 0 : radii[0]) + (toLastAxis ? 0 : radii[1]);
      Expect(distance, along + beyond);
      view->GetGenerationData()->SetPlane(Sheet::Top());
      Expect(distance, std::hypot(along, across) + beyond);
      view->GetGenerationData()->SetPlane(Sheet::Front());
      Expect(distance, along + beyond);
    }
}

// From below holes show as circles, and a row of them runs along the centres of its first two. As soon as that is
// tilted their sides are there again, and lie aslant to the row when its first dimension is lost.
TEST_F(PartDimension, IsMarkedWhereItsRowRunsAslantToTheSidesOfItsHoles) {
  QORFields(plate.right).SetReal("Counterbore", 4);
  Sheet::Update(view);
  const QORMathVector right(0.6, 0.8, 0);
  // The two axes show at 39 and 66 along the view's right. The row starts at 76, on the right side
  // of the second hole, so its second member, which ends at 48.5, is 27.5.
  const double left = 25 * 0.6 + 30 * 0.8, middle = 70 * 0.6 + 30 * 0.8;
  view = sheet.Show(plate.GetRoot(), {{}, right, {0, 0, 1}});
  const QORIDrwDimSystem_var row =
      LineUp(DimSystemStacked, {70, 30}, {{{middle + 10, 3}}, {{left - 6, 5}}, {{middle - 17.5, 8}}});
  ASSERT_TRUE(row);
  QORListValQORBaseUnknown_var members;
  row->GetDimensions(members);
  ASSERT_EQ(members.Size(), 2);
  Expect(members[2], 27.5);
  const auto look = [&](double degrees) {
    const double sine = std::sin(degrees * QORDegreeToRadian), cosine = std::cos(degrees * QORDegreeToRadian);
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{}, right, {0.8 * sine, -0.6 * sine, cosine}}), S_OK);
    QORUpdateContainer(sheet.GetContainer());
  };
  look(90);
  // The order matters: the hole goes while the view looks along the axes and the row runs by the
  // centres. Only then does the tilt bring back the sides for the second member, with no first
  // hole left to tell the direction.
  QORDeleteFeature(plate.left);
  look(80);
  EXPECT_TRUE(IsMarked(members[2]));
}

// The north of a plan is corrected by two minutes at a time.
TEST_F(PartDimension, TurnsWithThePartHoweverLittleTheViewIsTurned) {
  Plate::MoveHole(plate.right, 70, 50);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const Pick left{{25, 36}, AnnPickAxis}, right{{60, 50}, AnnPickAxis};
  const QORIDrwDimDimension_var along = Create(DrwDimDistance, {left, right}, {50, 80}),
                                across = Create(DrwDimDistance, {left, right}, {-20, 40});
  QORIDrwDimDimensionMdl_var(along)->SetModesAndRecompute(DrwDimXMeasure, DrwDimXRep, nullptr);
  QORIDrwDimDimensionMdl_var(across)->SetModesAndRecompute(DrwDimYMeasure, DrwDimYRep, nullptr);
  for (int minutes = 0; minutes <= 60; minutes += 2) {
    SCOPED_TRACE(minutes);
    // Measured along the view's own x, a turn of two minutes would already make about 45.012 of
    // the 45, and the full degree at the end about 45.34. Each look starts from the one before, so
    // an error that adds up over the 31 looks would show as well.
    const double radians = minutes / 60.0 * QORDegreeToRadian, x = std::cos(radians), y = std::sin(radians);
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, {x, y, 0}, {-y, x, 0}}), S_OK);
    Expect(along, 45);
    Expect(across, 20);
  }
}

// Each dimension is laid out once in the straight view and copied as Drawn. After each turn of the
// view its number has to be the same, and its line and value have to lie where the turn takes the
// copied points.
TEST_F(PartDimension, TurnsWithThePartWhenTheViewIsTurned) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 40, 1, 80, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const Pick left{{0, 20}}, right{{100, 20}}, lower{{50, 0}}, upper{{50, 60}}, bevel{{90, 50}};
  const double wall = 10 * std::sqrt(0.5);  // from the right hole's axis to its wall that faces the bevel
  enum { Plain, Half, ValueBeside };
  struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    int look = Plain;
    QORIDrwDimDimension_var dimension = {};
  } cases[] = {{"a right angle", DrwDimAngle, {lower, left}, {30, 30}},
               {"an obtuse angle", DrwDimAngle, {upper, bevel}, {130, 90}},
               {"half an angle", DrwDimAngle, {upper, bevel}, {70, 50}, Half},
               {"an angle with its value beside the arc", DrwDimAngle, {upper, bevel}, {70, 50}, ValueBeside},
               {"a width", DrwDimDistance, {left, right}, {50, -20}},
               {"a width with its value beside the middle", DrwDimDistance, {left, right}, {50, -20}, ValueBeside},
               {"a height", DrwDimDistance, {lower, upper}, {120, 30}},
               {"the length of the bevel", DrwDimLength, {bevel}, {110, 70}},
               {"to the near wall of a hole", DrwDimDistance, {left, {{19, 30}}}, {50, 80}},
               {"to the far wall of a hole", DrwDimDistance, {left, {{31, 30}}}, {50, 80}},
               {"up to a hole", DrwDimDistance, {lower, {{25, 36}}}, {-20, 80}},
               {"between two holes", DrwDimDistance, {{{31, 30}}, {{60, 30}}}, {50, 80}},
               {"from the bevel to a hole", DrwDimDistance, {bevel, {{70 + wall, 30 + wall}}}, {110, 20}},
               {"the length around a hole", DrwDimLengthCircular, {{{31, 30}}}, {20, 45}},
               {"a diameter", DrwDimDiameter, {{{31, 30}}}, {20, 70}},
               {"a radius", DrwDimRadius, {{{80, 30}}}, {90, 50}}};
  for (auto& each : cases) {
    each.dimension = Create(each.kind, each.picks, each.place);
    ASSERT_TRUE(each.dimension) << each.what;
    if (each.look == Half) each.dimension->SetSymmetryMode(1);
    if (each.look == ValueBeside) each.dimension->GetValue()->SetOffset(30, 0);
    // The changes for the special looks come after the dimension was made, so it is built once
    // more before the copies are taken.
    QORIDrwDimDimensionMdl_var(each.dimension)->Build(DrwOriginUpdate);
  }
  std::vector<Drawn> before;
  for (const auto& each : cases) before.emplace_back(each.dimension);

  const struct {
    const char* how;
    QORMathVector x, y;
  } turns[] = {
      {"from behind, turned about the upright", {-1, 0, 0}, {0, 1, 0}}, {"as it was", {1, 0, 0}, {0, 1, 0}},
      {"from behind, turned about the level", {1, 0, 0}, {0, -1, 0}},   {"upside down", {-1, 0, 0}, {0, -1, 0}},
      {"from behind, lying on its side", {0, 1, 0}, {1, 0, 0}},         {"as it was again", {1, 0, 0}, {0, 1, 0}}};
  for (const auto& [how, x, y] : turns) {
    const QORMathPlane plane({0, 0, 0}, x, y);
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The straight view has the part's own x and y as its coordinates, so a point copied from it
    // can be taken as a point of the part at height 0 and projected into the new plane. In the
    // first turn 50, -20 becomes -50, -20.
    const auto turn = [&plane](const QORMathPoint2D& point) {
      QORMathPoint2D turned;
      plane.Project({point.x, point.y, 0}, turned.x, turned.y);
      return turned;
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
      SCOPED_TRACE(testing::Message() << cases[i].what << ", " << how);
      const Drawn now(cases[i].dimension);
      EXPECT_NEAR(now.number, before[i].number, tolerance);
      const QORMathPoint2D ends[] = {turn(before[i].ends[0]), turn(before[i].ends[1])};
      // A turned line may be drawn from its other end. If the first end isn't where the first copy
      // has gone, both are compared crosswise, so the two ends still have to reach two different
      // places.
      const bool isSwapped = now.ends[0].DistanceTo(ends[0]) > tolerance;
      EXPECT_LT(now.ends[0].DistanceTo(ends[isSwapped]), tolerance);
      EXPECT_LT(now.ends[1].DistanceTo(ends[!isSwapped]), tolerance);
      // That of a radius begins where its line ends, and is read from there.
      if (cases[i].kind == DrwDimRadius) continue;
      EXPECT_LT(now.value.DistanceTo(turn(before[i].value)), tolerance);
    }
  }
}

// The upper skin of a wing's rib. Such a curve has its length along x unless somebody has asked for another direction.
TEST_F(PartDimension, KeepsTheLengthOfACurveWhenTheViewOrTheComponentIsTurned) {
  // From end to end the curve goes from x = 10 to x = 90, which makes the 80 expected below.
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {10, 5, 4, 3, 30, 13, 60, 14, 90, 7}, 2);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Wing")),
                        rib = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{30, 13}}}, {50, 80});
  const QORMathLine upwards({}, QORMathVector(0, 0, 1));
  for (const double degrees : {0, 90, 10, 200, 0}) {
    SCOPED_TRACE(degrees);
    const QORMathTransformation turned = QORMathTransformation::Rotation(upwards, degrees * QORDegreeToRadian);
    // First only the view turns. Then the component gets the same turn twice over, 20 degrees for
    // 10, so it doesn't simply go along with the view. The 80 holds along the x of the part
    // itself, so that is the direction the length has to keep.
    view->GetGenerationData()->SetPlane(turned * Sheet::Top());
    Expect(length, 80);
    QORProductBuilder::Move(rib, turned * turned);
    Expect(length, 80);
  }
}

// A pin with a fillet at its shoulder stands on the plate. From behind its left is on the right, and the line of its
// shoulder starts at the other end.
TEST_F(PartDimension, StaysAtTheSamePlacesOfATurnedPartFromBehind) {
  const double bend = 4 * (1 - std::sqrt(0.5));
  QORPartBuilder::AddShaft(
      plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 0, 1}},
      {0, 0, 1, 20, 0, 1, 20, 8, 1, 12, 8, 2, 8 + bend, 8 + bend, 8, 12, 1, 8, 24, 1, 5, 30, 1, 0, 30}, QOR2PI);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const Pick shoulder{{35, 18}};
  // Widths count from the plate's left side at 0, heights from the shoulder at 18. The pick
  // decides which end of an element is meant: the taper runs from 34 to 40, so the pick at 35
  // means its lower end, 16 above the shoulder, and the one at 39 its top, 22 above it. A fillet
  // counts by its end at the pin, at 42 or 58.
  struct {
    const char* what;
    QORMathPoint2D pick;
    double value;
    Pick from = {{0, 5}};
    QORMathPoint2D place = {20, 60};
    QORIDrwDimDimension_var dimension = {};
  } cases[] = {
      {"to the near end of the shoulder", {31, 18}, 30},      {"to its far end", {69, 18}, 70},
      {"to the near side of the pin", {42, 30}, 42},          {"to its far side", {58, 30}, 58},
      {"to the near fillet", {50 - 8 - bend, 18 + bend}, 42}, {"to the far one", {50 + 8 + bend, 18 + bend}, 58},
      {"up to a taper", {57.5, 35}, 16, shoulder, {40, 70}},  {"up to its top", {55.5, 39}, 22, shoulder, {40, 70}}};
  for (auto& each : cases) {
    each.dimension = Create(DrwDimDistance, {each.from, {each.pick}}, each.place);
    ASSERT_TRUE(each.dimension) << each.what;
  }
  const struct {
    const char* how;
    QORMathVector x, y;
  } turns[] = {{"as it was", {1, 0, 0}, {0, 0, 1}},
               {"from behind", {-1, 0, 0}, {0, 0, 1}},
               {"from behind, upside down", {1, 0, 0}, {0, 0, -1}},
               {"lying", {0, 0, 1}, {-1, 0, 0}},
               {"as it was again", {1, 0, 0}, {0, 0, 1}}};
  for (const auto& [how, x, y] : turns) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, x, y}), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The values are the same in each plane. From behind, the side at 42 shows on the right; a
    // dimension that stayed with the left of the view would say 58.
    for (const auto& each : cases)
      EXPECT_NEAR(each.dimension->GetValue()->GetValue(), each.value, tolerance) << each.what << ", " << how;
  }
}

// Three quarters of a pin: from some directions its left side isn't there.
TEST_F(PartDimension, FollowsTheSideOfAPartOfATurnAsLongAsThatIsSeen) {
  QORPartBuilder::AddShaft(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 8, 0, 1, 8, 30, 1, 0, 30},
                           1.5 * QORPI);
  const auto lookFrom = [](double degrees) {
    const double radians = degrees * QORPI / 180;
    return QORMathPlane({0, 0, 0}, {std::cos(radians), std::sin(radians), 0}, {0, 0, 1});
  };
  view = sheet.Show(plate.GetRoot(), lookFrom(10));
  QORMathPoint2D axis;
  lookFrom(10).Project({50, 30, 25}, axis.x, axis.y);
  const QORMathPoint2D left = axis - QORMathVector2D(8, 0);
  const QORIDrwDimDimension_var radius = Create(DrwDimDistance, {{left}, {left, AnnPickAxis}}, {40, 60}),
                                length = Create(DrwDimLength, {{left}}, {20, 30});
  ASSERT_TRUE(radius && length);
  for (int degrees = 25; degrees <= 385; degrees += 30) {
    SCOPED_TRACE(degrees);
    ASSERT_EQ(view->GetGenerationData()->SetPlane(lookFrom(degrees)), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // From its axis it is as far to either side. A length stays on its own, which is the right one from behind.
    const bool isFromFront = std::cos((degrees - 10) * QORDegreeToRadian) > 0;
    for (const QORIDrwDimDimension_var& each : {radius, length}) {
      // An outline is there if its direction falls into the 270 degrees that the pin fills. The
      // right one lies at the look's own angle, the left one 180 further on. From 115 degrees the
      // left one falls at 295 and is missing, so the radius is marked, while the length has gone
      // to the right one at 115 and is seen. Both values are kept, marked or not.
      const bool isLeft = each == radius || isFromFront,
                 isSeen = (degrees + 180 * isLeft) % 360 < 270;  // the pin runs from x over y to -y
      EXPECT_EQ(!IsMarked(each), isSeen);
      EXPECT_NEAR(each->GetValue()->GetValue(), each == radius ? 8 : 30, tolerance);
    }
  }
}

// The outlines of a shaft look the same from all around: so does the angle between them, also while the view is tilted.
TEST_F(PartDimension, KeepsTheAngleBetweenTheSidesOfAConeAllRoundTheShaft) {
  QORDocument* document = QORPartBuilder::CreatePart("Shaft");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), {0, 0, 1, 20, 0, 1, 10, 20, 1, 0, 20},
                           QOR2PI);
  const auto lookFrom = [](double degrees, double tilt = 0) {
    const double radians = degrees * QORDegreeToRadian;
    const QORMathVector right(std::cos(radians), std::sin(radians), 0), back(-right.y, right.x, 0);
    return QORMathPlane({0, 0, 0}, right, std::sin(tilt) * back + std::cos(tilt) * QORMathVector(0, 0, 1));
  };
  view = sheet.Show(QORPartBuilder::GetRoot(document), lookFrom(0));
  const Pick left{{-15, 10}}, right{{15, 10}}, bottom{{3, 0}};
  const QORIDrwDimDimension_var taper = Create(DrwDimAngle, {left, right}, {0, -10}),
                                flank = Create(DrwDimAngle, {bottom, right}, {10, 5});
  ASSERT_TRUE(taper && flank);
  // The radius shrinks by 10 over a height of 20, so each side leans by atan(0.5) and the taper is
  // about 53.1 degrees. The later looks are compared with these first values.
  const double taperBefore = taper->GetValue()->GetValue(), flankBefore = flank->GetValue()->GetValue();
  EXPECT_NEAR(taperBefore, 2 * std::atan(0.5), 1e-6);
  // Tilted by so little, the view shows both almost as before.
  constexpr double nearly = 2;
  // A tilt does change the angles a little, so they are compared in degrees, with room for 2. At a
  // tilt of 0.2 radians the taper grows from about 53.1 to about 54.3.
  const struct { double degrees, tilt; } looks[] = {{150, 0.2}, {300, 0.1}, {90, 0.2}, {0, 0}};
  for (const auto& [degrees, tilt] : looks) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(lookFrom(degrees, tilt)), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [dimension, before] : {std::pair(taper, taperBefore), {flank, flankBefore}})
      EXPECT_NEAR(dimension->GetValue()->GetValue() * QORRadianToDegree, before * QORRadianToDegree, nearly)
          << "from " << degrees << " degrees";
  }
}

// The edge runs through the middle of the rounding, which has only one of its sides there.
TEST_F(PartDimension, StaysAtTheSideOfARoundingWhoseMiddleIsAbreast) {
  const double bend = 8 * (1 - std::sqrt(0.5));
  QORFields(plate.pad).SetReals(
      "Profile", {0, 0, 1, 100, 0, 1, 100, 52, 2, 100 - bend, 60 - bend, 92, 60, 1, 30, 60, 1, 22, 52, 1, 0, 52});
  Sheet::Update(view);
  // The edge at 52 is level with the centre of the rounding at 92, 52. The arc covers only the
  // side above it, up to 60, hence the 8. The pick is in the middle of the arc, equally far from
  // both its ends, so nearness to an end can't decide.
  const QORIDrwDimDimension_var step = Create(DrwDimDistance, {{{10, 52}}, {{100 - bend, 60 - bend}}}, {50, 70});
  for (const double degrees : {0, 180, 0, 90, 180, 0}) {
    SCOPED_TRACE(degrees);
    const double x = std::cos(degrees * QORDegreeToRadian), y = std::sin(degrees * QORDegreeToRadian);
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{}, {x, y, 0}, {-y, x, 0}}), S_OK);
    Expect(step, 8);
  }
}

// Its rim shows the same from all around, but a line that somebody drew stays where it is in the view.
TEST_F(PartDimension, HasItsAngleToADrawnLineAgainAfterLooksFromElsewhere) {
  QORPartBuilder::AddPad(plate.tool, {{40, 30, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 8}, 20);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORMathPoint2D start(-30, -20), end(-25, 60), pick = start + 0.4 * (end - start), place(20, 30);
  QORAnnSelection line(view, QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x), nullptr, &pick, AnnPickElement,
                       QORAnnConfiguration::AnnGvqConfig);
  const auto rim = Select(view, {FindItem({47, 30}), {47, 30}});
  const QORIDrwDimDimension_var angle =
      QORDrwDimFactory(view).CreateDrwDimension(DrwDimAngle, {rim.get(), &line}, &place.x, DrwDimProjectedMeasure,
                                                DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
  // Those of an older drawing know nothing of sections, which are the last four numbers.
  const auto shortenPlaces = [properties = QORIProperty_var(angle)] {
    CORBAAny stored;
    // A dimension without this property, or with something else in it, is left as it is.
    _SEQUENCE_CORBAAny places;
    if (FAILED(properties->GetProperty("OutputDimFormerPlaces", stored)) || !stored.Get(places)) return;
    places.length(places.length() - 4);
    stored.Set(places);
    properties->SetProperty("OutputDimFormerPlaces", stored);
  };
  for (const bool isOlder : {false, true})
    for (const double degrees : {0, 30, 120, 0, 60, 0, 240, 100, 0}) {
      SCOPED_TRACE(testing::Message() << degrees << (isOlder ? ", in an older drawing" : ""));
      const double radians = degrees * QORDegreeToRadian;
      const QORMathPlane plane({0, 0, 0}, {std::cos(radians), std::sin(radians), 0}, {0, 0, 1});
      ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
      QORUpdateContainer(sheet.GetContainer());
      // From the front the rim is level and the line leans by atan(5/80), about 3.6 degrees, from
      // the upright, so the angle is about 93.6 degrees. From elsewhere the update runs but the
      // value isn't checked.
      if (degrees == 0) Expect(angle, QORPIBY2 + std::atan2(5, 80));
      // Shortened after each look, so that the next one finds the short list even if the update
      // has written a full one. The first look of the second round still starts from the full
      // list.
      if (isOlder) shortenPlaces();
    }
}

// The end shows the same from all around, but the outline of the point that was picked changes sides.
TEST_F(PartDimension, KeepsTheAngleFromAPointToTheEndAllRoundTheShaft) {
  QORDocument* document = QORPartBuilder::CreatePart("Shaft");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), {0, 0, 1, 10, 20, 1, 10, 40, 1, 0, 40},
                           QOR2PI);
  for (const bool isCut : {false, true})
    for (const double step : {270, 110, 40}) {
      view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
      if (isCut) Sheet::Cut(view, {-50, 0, 50, 0});
      const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{5, 10}}, {{3, 40}}}, {15, 35});
      // Up to 990 degrees, steps of 270 make four looks, steps of 110 ten and steps of 40
      // twenty-five. The outline thus changes sides after large jumps as well as after small ones.
      for (double degrees = 0; degrees <= 990; degrees += step) {
        SCOPED_TRACE(testing::Message() << "from " << degrees << " degrees, by " << step << (isCut ? ", cut" : ""));
        const double radians = degrees * QORDegreeToRadian;
        const QORMathPlane plane({0, 0, 0}, {std::cos(radians), std::sin(radians), 0}, {0, 0, 1});
        ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
        // The cone widens by 10 over a height of 20 and the end is level, which makes about 63.4
        // degrees. The outline on the other side leans the other way: against the same arm of the
        // end it would give 116.6.
        Expect(angle, std::atan2(20, 10));
      }
    }
}

// From behind, the outline of a cone that was picked on the left is the right one.
TEST_F(PartDimension, KeepsTheAngleToOneOutlineOfACone) {
  QORPartBuilder::AddShaft(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 20, 0, 1, 10, 20, 1, 0, 20},
                           QOR2PI);
  const auto lookFrom = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPlane({50, 30, 0}, {std::cos(radians), std::sin(radians), 0}, {0, 0, 1});
  };
  view = sheet.Show(plate.GetRoot(), lookFrom(0));
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{-15, 20}}, {{40, 10}}}, {-10, 15});
  ASSERT_TRUE(angle);
  const double before = angle->GetValue()->GetValue();
  // The side leans by 10 over a height of 20, so the tangent is 2 in size for both angles that it
  // makes with the level edge, about 63.4 and 116.6 degrees. Whichever of them the first view gave
  // has to stay.
  EXPECT_NEAR(std::abs(std::tan(before)), 2, 1e-6);
  for (const double degrees : {100, 20, 170, 260, 330, 0}) {
    SCOPED_TRACE(degrees);
    ASSERT_EQ(view->GetGenerationData()->SetPlane(lookFrom(degrees)), S_OK);
    Expect(angle, before);
  }
}

// For rows of dimensions. Expect takes the members in the system's own order and wants as many as
// there are values, none of them marked. It hides the one for a single dimension and brings
// nothing up to date, so after a change of part or view the caller has to do that first.
class TurnedSystem : public PartDimension {
 protected:
  static void Expect(const QORIDrwDimSystem_var& system, const std::vector<double>& values) {
    QORListValQORBaseUnknown_var members;
    system->GetDimensions(members);
    ASSERT_EQ(members.Size(), static_cast<int>(values.size()));
    int i = 0;
    for (const QORIDrwDimDimension_var member : members) {
      EXPECT_FALSE(IsMarked(member)) << i;
      EXPECT_NEAR(member->GetValue()->GetValue(), values[i], tolerance) << i;
      ++i;
    }
  }
};

// A stepped pin on the plate, 40 wide up to 18 and 16 wide up to 40.
TEST_F(TurnedSystem, SaysWhatItsMembersShow) {
  QORPartBuilder::AddShaft(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 0, 1}},
                           {0, 0, 1, 20, 0, 1, 20, 8, 1, 8, 8, 1, 8, 30, 1, 0, 30}, QOR2PI);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const Pick left{{0, 5}}, right{{100, 5}}, axis{{42, 30}, AnnPickAxis}, top{{20, 10}}, shoulder{{35, 18}};
  // Stacked and cumulated members count from the first pick, chained ones from their neighbour.
  // The pin stands at 50, so its sides are at 30, 42, 58 and 70. For the middle its outline at 42
  // is picked, but the axis counts.
  const QORIDrwDimSystem_var sides = LineUp(DimSystemStacked, {20, 60},
                                            {left, {{30, 14}}, {{42, 30}}, {{58, 30}}, {{70, 14}}, right}),
                             middle = LineUp(DimSystemCumulated, {20, 70}, {left, axis, right}),
                             heights = LineUp(DimSystemChained, {-20, 5}, {{{20, 0}}, top, shoulder, {{50, 40}}});
  constexpr double up = 0.8, away = 0.6;
  // Tilted, a height shows at 0.8 of its size, and what lies farther back shows higher by 0.6 of
  // its depth. The plate's edge is at the front and the shoulder's centre 30 behind it, so the
  // second member grows to 6.4 + 18 = 24.4. The third lies between two circles about one axis and
  // is 17.6.
  const std::vector<double> upright{10, 8, 22}, tilted{up * 10, up * 8 + away * 30, up * 22};
  const struct {
    const char* how;
    QORMathVector x, y;
    const std::vector<double>& heights;
  } turns[] = {{"as it was", {1, 0, 0}, {0, 0, 1}, upright},
               {"from behind", {-1, 0, 0}, {0, 0, 1}, upright},
               {"from behind, upside down", {1, 0, 0}, {0, 0, -1}, upright},
               {"lying", {0, 0, 1}, {-1, 0, 0}, upright},
               {"as it was again", {1, 0, 0}, {0, 0, 1}, upright},
               {"tilted", {1, 0, 0}, {0, away, up}, tilted}};
  for (const auto& [how, x, y, shown] : turns) {
    SCOPED_TRACE(how);
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, x, y}), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(sides, {30, 42, 58, 70, 100});
    Expect(middle, {50, 100});
    Expect(heights, shown);
  }
}

// Picked on an outline, of which its axis is meant.
TEST_F(TurnedSystem, ReachesToTheAxesOfHolesThatShowFromTheSide) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const std::vector<Pick> picks{{{0, 5}}, {{19, 3}, AnnPickAxis}, {{60, 3}, AnnPickAxis}, {{100, 5}}};
  Expect(LineUp(DimSystemChained, {10, 30}, picks), {25, 45, 30});
  Expect(LineUp(DimSystemStacked, {10, 40}, picks), {25, 70, 100});
  Expect(LineUp(DimSystemCumulated, {10, 60}, picks), {25, 70, 100});
  // The outline lies beyond one end of the chain, and its axis beyond the other.
  AddBox({40, 0}, {45, 4}, 10, 30);
  QORPartBuilder::AddShaft(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 20, 0, 1, 20, 8, 1, 0, 8},
                           QOR2PI);
  Sheet::Update(view);
  // The chain goes from 40 to 45 and on to the axis at 50. Judged by the picked outline at 30, the
  // new member would go before the start.
  Expect(LineUp(DimSystemChained, {10, 80}, {{{40, 25}}, {{45, 25}}, {{30, 14}, AnnPickAxis}}), {5, 5});
}

// The cut leaves a wall on either side of each axis.
TEST_F(TurnedSystem, StartsAtTheAxesOfHolesThatAreCut) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The cut runs through both axes, at y = 30. The picks are on the left walls, at 19 and 60, and
  // the axes at 25 and 70 have to count.
  Sheet::Cut(view, {-5, 30, 105, 30});
  const std::vector<Pick> picks{{{19, 3}, AnnPickAxis}, {{60, 3}, AnnPickAxis}, {{100, 5}}};
  Expect(LineUp(DimSystemChained, {30, 30}, picks), {45, 30});
  Expect(LineUp(DimSystemStacked, {30, 40}, picks), {45, 75});
  Expect(LineUp(DimSystemCumulated, {30, 60}, picks), {45, 75});
}

// Between other members, the first one has no direction of its own: it runs from one hole to another.
TEST_F(TurnedSystem, RunsAlongThePartWhateverItsFirstMemberMeasures) {
  Plate::MoveHole(plate.right, 70, 40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The first member is made between the sides of the plate. The holes at 25 and 70 are added
  // after it and each takes a piece away, so it ends up between them with 45, and 25 and 30
  // follow.
  const QORIDrwDimSystem_var chain =
      LineUp(DimSystemChained, {50, -20}, {{{0, 20}}, {{100, 20}}, {{31, 30}, AnnPickAxis}, {{80, 40}, AnnPickAxis}});
  const QORMathPlane lying({0, 0, 0}, {0, 1, 0}, {-1, 0, 0}), askew({0, 0, 0}, {0.8, 0.6, 0}, {-0.6, 0.8, 0});
  for (const QORMathPlane& plane : {Sheet::Top(), lying, askew, Sheet::Top()}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The holes lie 10 apart across the row. Straight from one to the other it would be about
    // 46.1, so 45 shows that the first member still measures along the plate.
    Expect(chain, {45, 25, 30});
  }
}

// Only the first member ends at the hole that goes away. The other two count from the side of the
// plate and don't need it, so they have to stay right in each plane while the first one is marked.
TEST_F(TurnedSystem, StaysTrueWhileItsFirstMemberHasLostItsHole) {
  Plate::MoveHole(plate.right, 70, 40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimSystem_var stack =
      LineUp(DimSystemStacked, {10, -20}, {{{0, 20}}, {{31, 30}, AnnPickAxis}, {{80, 40}, AnnPickAxis}, {{100, 20}}});
  const QORMathPlane planes[] = {
      {{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}, {{0, 0, 0}, {0.8, 0.6, 0}, {-0.6, 0.8, 0}}, Sheet::Front(), Sheet::Top()};
  // The deletion and the turns lie between Begin and Commit, which comes before Undo. After that
  // the stack is read without a further update.
  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  QORUpdateContainer(sheet.GetContainer());
  for (const QORMathPlane& plane : planes) {
    SCOPED_TRACE(testing::Message() << "plane " << &plane - planes);
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    QORListValQORBaseUnknown_var members;
    stack->GetDimensions(members);
    for (const auto& [i, value] : {std::pair(2, 70.0), {3, 100.0}}) {
      EXPECT_FALSE(IsMarked(members[i]));
      EXPECT_NEAR(QORIDrwDimDimension_var(members[i])->GetValue()->GetValue(), value, tolerance);
    }
    EXPECT_TRUE(IsMarked(members[1]));
  }
  QORUndoManager::Commit();
  ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  Expect(stack, {25, 70, 100});
}

// Nobody tells how the row runs once its first hole is gone: what is measured along the former line isn't its pitch.
class RowOfHoles : public TurnedSystem, public testing::WithParamInterface<double> {};

TEST_P(RowOfHoles, IsMarkedWhenItTurnsWithoutItsFirstHole) {
  constexpr int count = 4;
  const double stagger = GetParam(), length = std::hypot(20, stagger);
  // Each pitch is taken along the line through the first two holes. With a stagger of 3 these are
  // about 20.22 apart. The next hole steps back by 3, so the second pitch is (400 - 9) / 20.22,
  // about 19.33. Without a stagger all three are 20.
  const std::vector<double> pitches{length, (400 - stagger * stagger) / length, length};  // along the first one
  const auto getPlace = [stagger](int i, double degrees) {
    return QORMathPoint2D(20, 10) +
           QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(20 * i, i % 2 * stagger);
  };
  std::vector<QORISpecObject_var> row;
  std::vector<Pick> picks;
  for (int i = 0; i < count; ++i) {
    const QORMathPoint2D place = getPlace(i, 30);
    row.push_back(plate.AddHole(place.x, place.y, 5));
    // 1.5 and 2 make a distance of 2.5, half of the 5 given for the hole, which puts the pick on
    // its rim.
    picks.push_back({place + QORMathVector2D(1.5, 2), AnnPickAxis});
  }
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimSystem_var chain = LineUp(DimSystemChained, {10, 60}, picks);
  Expect(chain, pitches);
  const auto expect = [&](bool isMarked) {
    QORUpdateContainer(sheet.GetContainer());
    QORListValQORBaseUnknown_var members;
    chain->GetDimensions(members);
    for (int i = 2; i < count; ++i) {
      EXPECT_EQ(IsMarked(members[i]), isMarked) << i;
      EXPECT_NEAR(QORIDrwDimDimension_var(members[i])->GetValue()->GetValue(), pitches[i - 1], tolerance) << i;
    }
  };
  const auto turn = [&](double degrees) {
    for (int i = 1; i < count; ++i) {
      const QORMathPoint2D place = getPlace(i, degrees);
      Plate::MoveHole(row[i], place.x, place.y);
    }
  };
  QORUndoManager::Begin();
  // Without its first hole the row is right as long as it lies at 30 degrees, as it did when it
  // was made. At 10 it is marked, since along the former line a pitch of 20 would be only about
  // 18.8. Back at 30 the mark goes.
  QORDeleteFeature(row[0]);
  expect(false);
  turn(10);
  expect(true);
  turn(30);
  expect(false);
  QORUndoManager::Commit();
  ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  turn(10);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(chain, pitches);

  // Who takes the lost one away has the pitch again, and not what that was along the former line.
  QORDeleteFeature(row[0]);
  // This time the hole goes while the row lies at 10 degrees, so it is right there and marked at
  // 30.
  expect(false);
  turn(30);
  expect(true);
  QORListValQORBaseUnknown_var members;
  chain->GetDimensions(members);
  // With the member that lost its hole the former line goes too. The two that are left measure
  // along the row as it lies now: 19.33 and 20.22 with the stagger, and 20 twice without.
  QORDeleteFeature(members[1]);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(chain, {pitches[1], pitches[2]});
}
INSTANTIATE_TEST_SUITE_P(TurnedSystem, RowOfHoles, testing::Values(0, 3));

// The height of a hole above the end of a side is no distance from that side.
TEST_F(TurnedSystem, SaysNothingNewInAViewAlongItsDirection) {
  const std::vector<Pick> picks{{{0, 20}}, {{31, 30}, AnnPickAxis}, {{80, 30}, AnnPickAxis}, {{100, 20}}};
  const std::vector<double> values{25, 70, 100};
  for (const QORDrwDimSystemType type : {DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    const QORIDrwDimSystem_var system = LineUp(type, {10, -20}, picks);
    // The view now looks along the direction in which the members measure. They are marked and
    // keep their values, and the view from above makes them right again.
    ASSERT_EQ(view->GetGenerationData()->SetPlane(Sheet::Side()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    QORListValQORBaseUnknown_var members;
    system->GetDimensions(members);
    for (int i = 1; i <= members.Size(); ++i) {
      EXPECT_TRUE(IsMarked(members[i])) << i;
      EXPECT_NEAR(QORIDrwDimDimension_var(members[i])->GetValue()->GetValue(), values[i - 1], tolerance) << i;
    }
    ASSERT_EQ(view->GetGenerationData()->SetPlane(Sheet::Top()), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(system, values);
  }
}

// Pins on the leaning side of a tower, which come to its next side.
TEST_F(TurnedSystem, IsRightAgainOnceTheViewFollowsItsPins) {
  constexpr double up = 0.28, forwards = 0.96, radius = 5, length = 20;
  const std::vector<double> places{120, 150, 180};
  const auto turn = [](double radians, const QORMathPlane& plane) { return TurnAboutZ(radians) * plane; };
  const auto getBase = [&](double x, double radians) {
    return turn(radians, {{x, 130, 10}, {1, 0, 0}, {0, -forwards, up}});
  };
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    std::vector<QORISpecObject_var> pins;
    std::vector<Pick> picks;
    for (const double x : places) {
      pins.push_back(QORPartBuilder::AddShaft(plate.tool, getBase(x, 0),
                                              {0, 0, 1, radius, 0, 1, radius, length, 1, 0, length}, QOR2PI));
      // The pick is on the highest point of the pin's end. Over its length of 20 the pin rises by
      // 5.6 from 10, and the rim reaches 4.8 above its centre, which makes 20.4.
      picks.push_back({{x, 10 + length * up + radius * forwards}, AnnPickAxis});
    }
    view = sheet.Show(plate.GetRoot(), Sheet::Front());
    const QORIDrwDimSystem_var row = LineUp(type, {130, 60}, picks);
    const std::vector<double> values{30, type == DimSystemChained ? 30.0 : 60};
    Expect(row, values);
    // A quarter turn about z takes the bases, which were 30 apart along x, into one line of sight
    // of the front view. The members are marked until the view has made the same turn.
    for (std::size_t i = 0; i < pins.size(); ++i) Lay(pins[i], getBase(places[i], 0.5 * QORPI));
    QORUpdateContainer(sheet.GetContainer());
    QORListValQORBaseUnknown_var members;
    row->GetDimensions(members);
    for (const QORIDrwDimDimension_var member : members) EXPECT_TRUE(IsMarked(member));
    ASSERT_EQ(view->GetGenerationData()->SetPlane(turn(0.5 * QORPI, Sheet::Front())), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    Expect(row, values);
    // The pins of this round go, so that the next one starts with the plate alone.
    for (const QORISpecObject_var& pin : pins) QORDeleteFeature(pin);
  }
}

// Edges that lie at different heights have a distance from there too, but it is no width.
TEST_F(TurnedSystem, HasNoHeightsInPlaceOfItsWidths) {
  AddBox({20, 10}, {40, 20}, 5, 25);
  AddBox({60, 10}, {80, 20}, 5, 30);
  Sheet::Update(view);
  const std::vector<Pick> picks{{{0, 5}}, {{20, 15}}, {{60, 15}}, {{100, 5}}};
  std::vector<std::pair<QORIDrwDimDimension_var, double>> members;
  for (const auto& [type, values] : {std::pair(DimSystemChained, std::vector<double>{20, 40, 40}),
                                     {DimSystemStacked, {20, 60, 100}},
                                     {DimSystemCumulated, {20, 60, 100}}}) {
    QORListValQORBaseUnknown_var made;
    LineUp(type, {50, -20}, picks)->GetDimensions(made);
    for (std::size_t i = 0; i < values.size(); ++i) members.emplace_back(made[i + 1], values[i]);
  }
  const auto first = Select(view, {FindItem({20, 15}), {20, 15}}),
             second = Select(view, {FindItem({60, 15}), {60, 15}});
  const QORMathPoint2D place(50, 80);
  members.emplace_back(
      QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {first.get(), second.get()}, &place.x, DrwDimXMeasure,
                                                DrwDimXRep, nullptr, QORDrwDimFactory::Associative, 0, false),
      40);
  for (const QORMathPlane& plane : {Sheet::Side(), Sheet::Top()}) {
    // The product is 0 for planes that are square to each other, so this is true for the side view
    // and false from above. From the side, the differences in height between the edges must not
    // take the place of the widths: the members are marked and keep what they said.
    const bool isAlong = plane.GetNormal() * Sheet::Side().GetNormal() != 0;
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [member, value] : members) {
      EXPECT_EQ(IsMarked(member), isAlong);
      EXPECT_NEAR(member->GetValue()->GetValue(), value, tolerance);
    }
  }
}

// A zero that comes from the part is a value like others: the second member is 0 when the box has
// come to 20, and isn't marked. The last one takes what is left, 80 then, and 70 with the box at
// 30.
TEST_F(TurnedSystem, SaysZeroWhereItsWallsLineUp) {
  AddBox({20, 10}, {40, 20}, 5, 25);
  const QORISpecObject_var box = AddBox({}, {1, 1}, 5, 25);
  const auto move = [&](double x) {
    QORFields(box).SetReals("Profile", {x, 45, 1, x + 20, 45, 1, x + 20, 55, 1, x, 55});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  move(60);
  const QORIDrwDimSystem_var chain =
      LineUp(DimSystemChained, {50, -20}, {{{0, 5}}, {{20, 15}}, {{60, 50}}, {{100, 5}}});
  for (const double x : {60, 20, 30}) {
    move(x);
    Expect(chain, {20, x - 20, 100 - x});
  }
}

// It ends there since other members have taken the rest of what it measured, or was begun there.
TEST_F(TurnedSystem, DoesNotTurnWithThePocketThatItsFirstMemberEndsAt) {
  const QORISpecObject_var pocket = AddBox({45, 10}, {55, 50}, 5, 10, 1);
  AddBox({10, 10}, {20, 50}, 5, 10, 1);
  Sheet::Update(view);
  const Pick left{{0, 5}}, right{{100, 5}}, side{{55, 15}}, others[] = {{{10, 15}}, {{20, 15}}};
  // In the first two chains each further pick takes a piece of the first member. From 0 to 100 it
  // shrinks to 0 to 55, then to 10 to 55 and at last to 20 to 55, so it comes first with 35,
  // followed by 45, 10 and 10. The third chain begins at the pocket: there the first member is 45
  // and the second 35.
  const QORIDrwDimSystem_var fromLeft = LineUp(DimSystemChained, {50, -20}, {left, right, side, others[0], others[1]}),
                             fromRight = LineUp(DimSystemChained, {50, -30}, {right, left, side, others[0], others[1]}),
                             fromPocket = LineUp(DimSystemChained, {50, -40}, {side, right, others[0], others[1]});
  const auto expect = [&](double corner) {
    Expect(fromLeft, {corner - 20, 100 - corner, 10, 10});
    Expect(fromRight, {corner - 20, 100 - corner, 10, 10});
    Expect(fromPocket, {100 - corner, corner - 20, 10});
  };
  for (const double degrees : {0, 4, -4, 0}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian, cosine = std::cos(radians), sine = std::sin(radians);
    Lay(pocket, {{0, 0, 5}, {cosine, sine, 0}, {-sine, cosine, 0}});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The place along x of the pocket's corner at 55, 10, next to the pick: about 54.17 at 4
    // degrees and 55.56 at -4. The chains go on along x, so only the two members that end there
    // change. Neither moving the chains nor turning the view may alter that.
    const double corner = 55 * cosine - 10 * sine;
    expect(corner);
    QORDrawingCommands::Move({fromLeft, fromRight, fromPocket}, QORMathTransformation2D({}, {0, -3}));
    expect(corner);
    for (const QORMathPlane& plane : {QORMathPlane({}, {0, 1, 0}, {-1, 0, 0}), Sheet::Top()}) {
      ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      expect(corner);
    }
  }
}

// They don't turn with the part that the view shows.
TEST_F(TurnedSystem, OfDrawnLinesStaysAsTheyAre) {
  constexpr double places[] = {0, 25, 70, 100};
  std::vector<QORISpecObject_var> lines;
  for (const double x : places) {
    const double foot[] = {x, 200}, top[] = {x, 210};
    lines.push_back(QORI2DWFFactory_var(view)->CreateLine(foot, top));
  }
  // The first two lines give the leading dimension, from which the chain is made. The other two
  // are added one at a time, each measured from the line before it, which gives 45 and 30.
  QORDimensionDefinition first(DrwDimDistance);
  for (const int i : {0, 1}) first.SetDimElement(i, lines[i], {places[i], 205}, AnnPickElement);
  first.SetLocationPoint({10, 230});
  QORIDrwDimDimension_var leading;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&first, leading.Receive()), S_OK);
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemChained;
  const QORIDrwDimSystem_var chain = QORDrwDimSystemFactory(view).CreateDimSystem(leading, definition);
  for (const int i : {2, 3}) {
    QORIDrwDimDimension_var next;
    QORMathPoint2D pick(places[i], 205);
    ASSERT_EQ(chain->AddDimension(lines[i], next.Receive(), &pick, 0, 1), S_OK);
  }
  QORIDrwDimSystemMdl_var(chain)->ReleaseMembersUpdate();
  for (const QORMathPlane& plane : {QORMathPlane({}, {0, 1, 0}, {-1, 0, 0}), Sheet::Front(), Sheet::Top()}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(chain, {25, 45, 30});
  }
}

// How far apart they are tells how much room the values have, so all have to be there already.
TEST_F(TurnedSystem, KeepsItsStepsWhereverItIsMoved) {
  AddBox({40, 10}, {60, 50}, 5, 10, 1);
  // The part lies on its side: the view's x is the part's y, and its y is the part's x with the
  // sign changed. The picks at -100, -60, -40 and 0 are thus the right side, the two walls of the
  // pocket and the left side.
  view = sheet.Show(plate.GetRoot(), {{}, {0, 1, 0}, {-1, 0, 0}});
  QORListValQORBaseUnknown_var members;
  const QORIDrwDimSystem_var stack =
      LineUp(DimSystemStacked, {-20, -50}, {{{5, -100}}, {{12, -60}}, {{12, -40}}, {{5, 0}}});
  stack->GetDimensions(members);
  double place = -20;
  for (const double way : {0, -10, -7, 5}) {
    QORDrawingCommands::Move({stack}, QORMathTransformation2D({}, {way, 0}));
    place += way;
    // Each line stands 10 further out than the one before it. The first goes from -20 to -30, -37
    // and -32, and the others have to keep their steps, also on the way back.
    for (const int i : {0, 1, 2}) EXPECT_NEAR(Drawn(members[i + 1]).ends[0].x, place - 10 * i, tolerance) << way;
  }
}

// Its value is wrong by now, but it can be put aside.
TEST_F(TurnedSystem, MovesWithAMemberThatCannotBeMeasured) {
  const QORISpecObject_var pocket = AddBox({45, 10}, {55, 50}, 5, 10, 1);
  Sheet::Update(view);
  const QORIDrwDimSystem_var chain =
      LineUp(DimSystemChained, {20, -20}, {{{0, 5}}, {{45, 15}}, {{55, 15}}, {{100, 5}}});
  // Turned by about a tenth of a radian, the pocket's walls no longer stand square to the chain,
  // so the member between them gets marked.
  Lay(pocket, {{0, 0, 5}, {0.995, 0.1, 0}, {-0.1, 0.995, 0}});
  QORUpdateContainer(sheet.GetContainer());
  QORListValQORBaseUnknown_var members;
  chain->GetDimensions(members);
  ASSERT_TRUE(IsMarked(members[2]));
  const auto expectAt = [&](double height) {
    for (const QORIDrwDimDimensionMdl_var member : members)
      EXPECT_NEAR(GetLayout(member).line[0].p1.y, height, tolerance);
  };
  QORDrawingCommands::Move({chain}, QORMathTransformation2D({}, {0, -7}));
  expectAt(-27);
  const double way[] = {0, -5};
  // Moving one member takes the whole chain along: the command has brought it from -20 to -27, and
  // 5 further down for the first member puts each of them at -32, the marked one included.
  QORIDrwDimDimension_var(members[1])->Move(way);
  QORUpdateContainer(sheet.GetContainer());
  expectAt(-32);
}

}  // namespace
