// What constraints between drawn elements measure.
#include <cmath>

#include "host/features/path_object.h"
#include "host/modeler/body_builder.h"
#include "tests/constraints/constraint_scene.h"

// Creates measured constraints on drawn elements and body cells of known size, and compares the
// values with numbers worked out by hand. Tables of cases share one loop that creates a constraint
// and reads its value at once. Where a sector, a direction or an element changes later, the
// constraint is updated before its value is read again. Other tests check the types and interfaces
// of constraints and the arguments that give none.
TEST_F(ConstraintTest, EachKindMeasuresItsElements) {
  const auto near = Point({0, 0}), far = Point({30, 40});
  // The ceiling runs from right to left. That makes its angle with the slope 135 degrees, where
  // the floor gives 45.
  const auto floor = scene.Line({0, 0}, {100, 0}), ceiling = scene.Line({80, 25}, {20, 25});
  const auto slope = scene.Line({0, 0}, {30, 30}), hole = scene.Circle({50, 60}, 12.5);
  const double centre[] = {0, 0}, major[] = {20, 0};
  // The arc is a quarter of a circle, so its length is 10 * pi / 2. The ellipse reaches up to y =
  // 10, yet its distance from the ceiling is 25 and not 15: like circles, it is measured from its
  // centre.
  const auto arc = factory->CreateCircle(centre, 10, 0, QORPIBY2), ellipse = factory->CreateEllipse(centre, major, 0.5);
  const struct {
    const char* what;
    int kind;
    QORBaseUnknown_var first, second, third;
    // The slope lies on y = x. The point (30, 40) is 10 / sqrt(2) away from it at a right angle,
    // and 10 along the second axis.
    double expected;
  } cases[] = {
      {"points", CstDistance, near, far, nullptr, 50},
      {"points along an axis", CstDistance, near, far, Axis(1), 30},
      {"point and line", CstDistance, floor, far, nullptr, 40},
      {"point and slope", CstDistance, far, slope, nullptr, 10 / std::sqrt(2)},
      {"point and slope along an axis", CstDistance, far, slope, Axis(2), 10},
      {"parallel lines", CstDistance, floor, ceiling, nullptr, 25},
      {"hole and line", CstDistance, hole, floor, nullptr, 60},
      {"holes from centre to centre", CstDistance, hole, arc, nullptr, std::hypot(50, 60)},
      {"line and axis", CstDistance, ceiling, Axis(1), nullptr, 25},
      {"line", CstLength, ceiling, nullptr, nullptr, 60},
      {"line known by its path", CstLength, QORIPathAccess_var(ceiling)->GetPath(), nullptr, nullptr, 60},
      {"line along an axis", CstLength, slope, Axis(2), nullptr, 30},
      {"arc", CstLength, arc, nullptr, nullptr, 5 * QORPI},
      {"angle", CstAngle, floor, slope, nullptr, 45},
      {"angle of lines drawn against each other", CstAngle, ceiling, slope, nullptr, 135},
      {"radius", CstRadius, hole, nullptr, nullptr, 12.5},
      {"chamfer of 45 degrees", CstChamfer2, slope, floor, nullptr, 30},
      {"ellipse and line", CstDistance, ellipse, ceiling, nullptr, 25},
  };
  for (const auto& c : cases)
    EXPECT_NEAR(Value(Measure(c.kind, c.first, c.second, c.third)), c.expected, Near) << c.what;
}

TEST_F(ConstraintTest, AnAngleIsReadInItsSector) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 0}, {10, 10 * std::sqrt(3)});
  const QORICst_var angle = Measure(CstAngle, first, second);
  // The lines meet at 60 degrees, since the second rises by sqrt(3) for each step to the right.
  // Sector 2 adds half a turn, 60 + 180 = 240. Sector 3 gives 180 - 60 = 120, and sector 4 the
  // rest of the full turn, 360 - 60 = 300.
  const double expected[] = {60, 240, 120, 300};
  for (int sector = 1; sector <= 4; ++sector) {
    angle->SetSector(sector);
    QORISpecObject_var(angle)->Update(nullptr);
    EXPECT_NEAR(Value(angle), expected[sector - 1], Near) << sector;
  }
}

TEST_F(ConstraintTest, AChamferHasThreeValues) {
  const auto bevel = scene.Line({10, 0}, {0, 5}), floor = scene.Line({10, 0}, {40, 0}),
             wall = scene.Line({0, 5}, {0, 30});
  QORListValQORBaseUnknown_var parameters;
  QORIDimCst_var(Measure(CstChamfer3, bevel, floor, wall))->GetParameters(parameters);
  // The bevel takes 10 off the floor and 5 off the wall, and its slope against the floor is 5 /
  // 10. The order is length along the second element, angle in degrees, length along the third.
  const double expected[] = {10, std::atan(0.5) * QORRadianToDegree, 5};
  ASSERT_EQ(parameters.Size(), 3);
  // The list of parameters counts from 1, the array from 0.
  for (int i = 0; i < 3; ++i)
    EXPECT_NEAR(QORIParmAsStored_var(parameters[i + 1])->GetStoredValue(), expected[i], Near) << i;
}

TEST_F(ConstraintTest, AMeasuredValueFollowsItsElements) {
  const auto floor = scene.Line({0, 0}, {10, 0}), ceiling = scene.Line({0, 5}, {10, 5});
  const QORICst_var gap = Measure(CstDistance, floor, ceiling);
  const QORISpecObject_var feature = gap;
  EXPECT_TRUE(feature->IsUpToDate(nullptr));

  const double start[] = {0, 8}, end[] = {10, 8}, up[] = {3, 20};
  // Moving a line makes the constraint out of date but measures nothing yet. The update does that.
  QORSketchServices::SetLine(ceiling, start, end);
  EXPECT_FALSE(feature->IsUpToDate(nullptr));
  EXPECT_EQ(feature->Update(nullptr), 0);
  EXPECT_NEAR(Value(gap), 8, Near);

  QORSketchServices::SetLine(ceiling, start, up);  // no distance any more: what was measured last stays
  EXPECT_EQ(feature->Update(nullptr), 0);
  EXPECT_NEAR(Value(gap), 8, Near);

  // Lines that are no longer parallel still update with success, but a lost element is a failure.
  // The last value, 8, stays in both cases.
  QORDeleteFeature(ceiling);
  EXPECT_NE(feature->Update(nullptr), 0);
  EXPECT_NEAR(Value(gap), 8, Near);
  // The deleted line keeps its place in the list as an empty entry, so the first element is still
  // found under its number.
  EXPECT_EQ(gap->GetElementList().Size(), 2);
  EXPECT_FALSE(gap->GetElement(2));
}

TEST_F(ConstraintTest, ADirectionMeasuresAlongAnAxis) {
  // The points are 3 apart in x and 4 in y, hence 5 without a direction.
  const QORICst_var gap = Measure(CstDistance, Point({1, 2}), Point({4, 6}));
  const struct {
    QORUnicodeString direction;
    double expected;
  } cases[] = {{QORCstVal_Direction_1, 3}, {QORCstVal_Direction_2, 4}, {QORCstVal_Direction_None, 5}};
  for (const auto& c : cases) {
    gap->SetAttributeValue(QORCstAttr_Direction, c.direction, 0);
    QORISpecObject_var(gap)->Update(nullptr);
    EXPECT_NEAR(Value(gap), c.expected, Near) << c.direction.ConvertToChar();
    EXPECT_EQ(gap->GetAttributeValue(QORCstAttr_Direction), c.direction);
  }
  // Neither attribute was set before, so these two read the defaults.
  EXPECT_EQ(gap->GetAttributeValue(QORCstAttr_Side), "");
  EXPECT_EQ(gap->GetRealAttributeValue(QORCstAttr_Crv1Param), 0);
  gap->SetRealAttributeValue(QORCstAttr_Crv1Param, 0.1, 0);
  EXPECT_EQ(gap->GetRealAttributeValue(QORCstAttr_Crv1Param), 0.1);
}

TEST_F(ConstraintTest, TheTypeTellsWhatAConstraintDoes) {
  const auto line = scene.Line({0, 0}, {10, 0}), other = scene.Line({0, 5}, {10, 5});
  // Kind and lines are the same for both, so the mode alone decides the type. The driving one also
  // has an interface that the measured one lacks.
  const QORBaseUnknown_var measured = Measure(CstDistance, line, other);
  const QORBaseUnknown_var driving = Drive(CstDistance, line, other, 5);
  EXPECT_TRUE(measured->IsAKindOf("ConstraintDRW") && !QORI2DConstraint_var(measured));
  EXPECT_TRUE(driving->IsAKindOf("ConstraintDYS") && QORI2DConstraint_var(driving));
  EXPECT_EQ(QORISpecObject_var(driving)->GetFather(), QORISpecObject_var(scene.view));
  // Without a first element, or with a kind that is not known, there is no constraint at all.
  EXPECT_FALSE(constraints->Create(CstDistance, nullptr, 5, QORCstVal_Mode_Measured));
  EXPECT_FALSE(Measure(99, line));

  const double centre[] = {0, 0};
  // Both have the same kind and radius. The full circle counts as a diameter, the arc from 0 to 1
  // radian as a radius.
  const QORIDimCst_var hole = Measure(CstRadius, scene.Circle({0, 0}, 5));
  const QORIDimCst_var fillet = Measure(CstRadius, factory->CreateCircle(centre, 5, 0, 1));
  EXPECT_TRUE(hole->IsDiameter() && !hole->IsRadius());
  EXPECT_TRUE(fillet->IsRadius() && !fillet->IsDiameter());
}

// What lies in space is measured as the view, here from above, shows it.
TEST_F(ConstraintTest, CellsOfABodyAreMeasuredInTheView) {
  const QORGeoFactory_var part = QORCreatePXMContainer(0.001);
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 5}, 40, 20, 10, "box");
  const QORMathAxis upright({60, 10, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
  // The third direction is the axis of the cylinder. This one runs along x at y = 50 and the other
  // along z, so from above one shows as a strip and the other as a circle.
  const QORMathAxis lying({0, 50, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
  const QORBody_var hole = QORBodyBuilder::MakeCylinder(part, upright, 4, 10, "hole");
  const QORBody_var shaft = QORBodyBuilder::MakeCylinder(part, lying, 7, 30, "shaft");
  // Takes the first cell with that label from a list that counts from 1. A label that isn't found
  // gives null, which the loop below reports for the first element of a case.
  const auto cell = [](const QORBody_var& body, const char* label) {
    QORListValQORBaseUnknown_var cells;
    body->FindCells(label, cells);
    return cells.Size() ? cells[1] : QORBaseUnknown_var();
  };
  const auto front = cell(box, "box.1"), side = cell(box, "box.2"), back = cell(box, "box.3"), top = cell(box, "box.5");
  const auto edge = scene.Line({0, -10}, {30, -10});
  const struct {
    const char* what;
    int kind;
    QORBaseUnknown_var first, second;
    // The front lies at y = 0 and the back at y = 20, so the back is 20 + 10 = 30 away from the
    // drawn line. Cylinders are measured from their axes, at y = 10 and y = 50.
    double expected;
  } cases[] = {
      {"faces seen from their edges", CstDistance, front, back, 20},
      {"angle of faces", CstAngle, front, side, 90},
      {"face and drawn line", CstDistance, back, edge, 30},
      {"upright cylinder and face", CstDistance, cell(hole, "hole.1"), front, 10},
      {"lying cylinder and face", CstDistance, cell(shaft, "shaft.1"), front, 50},
      {"radius of the upright one", CstRadius, cell(hole, "hole.1"), nullptr, 4},
      {"radius of the lying one", CstRadius, cell(shaft, "shaft.1"), nullptr, 7},
      {"a face seen from above has no place", CstDistance, top, front, 0},
  };
  for (const auto& c : cases) {
    ASSERT_TRUE(c.first) << c.what;
    EXPECT_NEAR(Value(Measure(c.kind, c.first, c.second)), c.expected, Near) << c.what;
  }
  // With a single cylinder and no second element, a distance becomes a dimension of the cylinder's
  // radius.
  EXPECT_EQ(QORIDimCst_var(Measure(CstDistance, cell(shaft, "shaft.1")))->GetTypeText(), QORCstVal_Type_CylinderRadius);
  EXPECT_TRUE(QORIDimCst_var(Measure(CstRadius, cell(hole, "hole.1")))->IsDiameter());
  // Closed last, because the constraints above measure cells that live in this container.
  QORClosePXMContainer(part);
}
