// 2D elements as others edit them, hang on to them and take them into space.
#include <gtest/gtest.h>

#include "host/features/events.h"
#include "host/features/fields.h"
#include "host/modeler/factory.h"
#include "tests/scene.h"

namespace {

// Makes points, lines, circles, ellipses and splines through the factory of a view, edits them and
// checks what follows from that: places, points tied to curves, change events and the geometry
// built from them. ElementTest provides the scene and Place, which reads a point's position. Many
// tests edit an element twice or more, and the later numbers rest on the earlier edits, so the
// order of the steps matters.
constexpr double Near = 1e-9;

class ElementTest : public testing::Test {
 protected:
  const Scene scene;
  // Taken from scene.view, so scene has to be declared before it.
  const QORI2DWFFactory_var factory = scene.view;

  // The start value gives a definite result when the call fails and leaves xy untouched; the
  // failure itself is reported and the test goes on.
  static QORMathPoint2D Place(const QORBaseUnknown_var& point) {
    double xy[2] = {-1, -1};
    EXPECT_EQ(IDMPoint2D_var(point)->GetPointData(xy), S_OK);
    return QORMathPoint2D(xy);
  }
};

}  // namespace

TEST_F(ElementTest, WhatHasNoShapeIsNotMade) {
  const QORISpecAttribute_var children = QORISpecObject_var(scene.view)->GetAttribute("_FtrList");
  const int before = children->GetListSize();
  const double here[] = {1, 2}, nothing[] = {0, 0};
  EXPECT_FALSE(factory->CreateLine(here, here));
  EXPECT_FALSE(factory->CreateCircle(here, 0));
  EXPECT_FALSE(factory->CreateCircle(here, -3));
  EXPECT_FALSE(factory->CreateEllipse(here, nothing, 0.5));
  EXPECT_FALSE(factory->CreateEllipse(nothing, here, 0));
  EXPECT_FALSE(factory->CreateSpline(1, here));
  // The inner call makes a proper point, but a point can't carry another one. This is the one
  // child added to the view.
  EXPECT_FALSE(factory->CreatePointOnCurve(factory->CreatePoint(here), here));
  EXPECT_EQ(children->GetListSize(), before + 1) << "the point only";
}

TEST_F(ElementTest, APointOnACurveStaysOnIt) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const double beside[] = {4, 3};
  // The place given is off the line and is brought to the nearest spot, (4, 0). That is 4 of 10,
  // hence the ratio 0.4.
  const QORISpecObject_var point = factory->CreatePointOnCurve(line, beside);
  ASSERT_TRUE(point);
  EXPECT_NEAR(Place(point).DistanceTo({4, 0}), 0, Near);
  double ratio;
  EXPECT_EQ(QORI2DPointOnCurve_var(point)->GetRatio(ratio), S_OK);
  EXPECT_NEAR(ratio, 0.4, Near);
  EXPECT_FALSE(QORI2DWFGeometry_var(point));

  const double from[] = {0, 5}, to[] = {20, 5};
  // The line is now 20 long and 5 higher. The point keeps its ratio: 0.4 of 20 is 8, so it is at
  // (8, 5).
  EXPECT_EQ(QORSketchServices::SetLine(line, from, to), S_OK);
  EXPECT_NEAR(Place(point).DistanceTo({8, 5}), 0, Near);

  // The point outlives its line, but then has neither a place nor a curve to give, and both calls
  // must fail.
  QORDeleteFeature(line);
  double xy[2];
  QORBaseUnknown_var curve;
  EXPECT_TRUE(FAILED(IDMPoint2D_var(point)->GetPointData(xy)));
  EXPECT_TRUE(FAILED(QORI2DPointOnCurve_var(point)->GetCurve(curve)));
}

// A load chart gets another scale for its loads: 10 m is still the reach for which a load was read.
TEST_F(ElementTest, APointStaysAtItsPlaceOfACurveThatIsStretched) {
  const double loads[] = {20, 150, 42, 71, 64, 47, 86, 35, 108, 28, 130, 23}, read[] = {86, 35};
  const QORISpecObject_var curve = factory->CreateSpline(6, loads), point = factory->CreatePointOnCurve(curve, read);
  // Heights grow by half, so 35 becomes 52.5 while 86 stays. This changes the length of steep
  // parts more than that of flat ones, so a fixed share of the curve's length would end up at
  // another reach.
  const QORMathTransformation2D higher({{1, 0}, {0, 1.5}}, {});
  ASSERT_EQ(QORSketchServices::Transform(curve, higher), S_OK);
  EXPECT_NEAR(Place(point).DistanceTo({86, 52.5}), 0, Near);
  ASSERT_EQ(QORSketchServices::Transform(curve, higher.Inverse()), S_OK);
  EXPECT_NEAR(Place(point).DistanceTo({86, 35}), 0, Near);
}

TEST_F(ElementTest, EditsMoveThePointElementsAndAreToldOnce) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const double start[] = {0, 0}, end[] = {10, 0};
  const QORISpecObject_var first = factory->CreatePoint(start);
  const QORISpecObject_var last = factory->CreatePoint(end);
  // The points are tied to the line as its ends, so an edit of the line has to take them along.
  line->GetAttribute("StartPoint")->SetSpecObject(first);
  line->GetAttribute("EndPoint")->SetSpecObject(last);
  // Forgets what the set-up has caused. The counts below add up: 1 after the first edit, 2 after
  // the second.
  QORModelEventLog::Clear();

  const double newStart[] = {1, 1}, newEnd[] = {5, 1};
  EXPECT_EQ(QORSketchServices::SetLine(line, newStart, newEnd), S_OK);
  EXPECT_EQ(Place(first), QORMathPoint2D(1, 1));
  EXPECT_EQ(QORModelEventLog::Count("QORModify", line), 1);

  const QORMathTransformation2D shift({}, {2, 3});
  EXPECT_EQ(QORSketchServices::Transform(line, shift), S_OK);
  EXPECT_EQ(Place(first), QORMathPoint2D(3, 4));
  EXPECT_EQ(Place(last), QORMathPoint2D(7, 4));
  EXPECT_EQ(QORModelEventLog::Count("QORModify", line), 2);
  EXPECT_TRUE(FAILED(QORSketchServices::SetLine(line, newStart, newStart)));
}

TEST_F(ElementTest, AMirroredArcKeepsItsSweep) {
  const double centre[] = {2, 0}, major[] = {4, 0};
  const QORISpecObject_var arc = factory->CreateCircle(centre, 4, 0, QORPI / 2),
                           ofEllipse = factory->CreateEllipse(centre, major, 0.5);
  // The factory makes a whole ellipse. Writing its numbers anew, with the same centre, axis and
  // ratio, adds the range from 0 to a quarter turn.
  QORFields(ofEllipse).SetReals("Data", {2, 0, 4, 0, 0.5, 0, QORPI / 2});
  const QORMathTransformation2D mirror(QORMath2x2Matrix({-1, 0}, {0, 1}), {});
  // Before mirroring, the arcs run from (6, 0) to (2, 4) or (2, 2). Mirrored and still
  // counter-clockwise, they have to start at the former end, (-2, 4) or (-2, 2), and end at (-6,
  // 0).
  for (const auto& [curve, height] : {std::pair(arc, 4), {ofEllipse, 2}}) {
    EXPECT_EQ(QORSketchServices::Transform(curve, mirror), S_OK);
    double ends[4];
    EXPECT_EQ(IDMCurve2D_var(curve)->GetEndPoints(ends, ends + 2), S_OK);
    EXPECT_NEAR(QORMathPoint2D(ends).DistanceTo(QORMathPoint2D(-2, height)), 0, Near) << "arcs run counter-clockwise";
    EXPECT_NEAR(QORMathPoint2D(ends + 2).DistanceTo({-6, 0}), 0, Near);
  }
}

TEST_F(ElementTest, ACircleIsNotStretchedIntoAnother) {
  const double centre[] = {2, 0}, major[] = {6, 0};
  // The first two would change the proportions, the last two would crush the curve to a line or a
  // point. An ellipse refuses them just as a circle does.
  const QORMath2x2Matrix stretched({2, 0}, {0, 1}), slanted({1, 0}, {0.3, 1}), flat({1, 0}, {0, 0}),
      gone({0, 0}, {0, 0});
  for (const QORISpecObject_var& curve : {scene.Circle({2, 0}, 4), factory->CreateCircle(centre, 4, 0, QORPI / 2),
                                          factory->CreateEllipse(centre, major, 0.5)}) {
    double low[2], high[2];
    for (const QORMath2x2Matrix& matrix : {stretched, slanted, flat, gone})
      EXPECT_EQ(QORSketchServices::Transform(curve, {matrix, {10, 0}}), E_INVALIDARG);
    ASSERT_EQ(IDMCurve2D_var(curve)->GetRangeBox(low, high), S_OK);
    // The right edge is 2 + 4 = 6, or 2 + 6 = 8 for the ellipse. A refused call that had still
    // applied its shift by 10 would show here.
    EXPECT_NEAR(high[0], curve->IsAKindOf("2DEllipse") ? 8 : 6, Near) << "it stays as it was";
    // Turned, mirrored and enlarged by the same 1.5 in both directions, a circle stays a circle,
    // so this is accepted.
    const QORMath2x2Matrix larger = QORMath2x2Matrix::Rotation(QORPI) * QORMath2x2Matrix({-1.5, 0}, {0, 1.5});
    EXPECT_EQ(QORSketchServices::Transform(curve, {larger, {}}), S_OK);
  }
}

TEST_F(ElementTest, GeometryIsBuiltAnewOnlyWhenTheElementChanged) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const double middle[] = {5, 0};
  const QORGeoFactory_var own = QORIDrwAccessContainer_var(scene.GetContainer())->GetGeoFactory();
  for (const QORISpecObject_var& element : {line, factory->CreatePointOnCurve(line, middle)}) {
    SCOPED_TRACE(element->GetType().ConvertToChar());
    const QORI2DEquivalentGeometry_var equivalent = element;
    QORGeometry_var first, second;
    unsigned char created = 0;
    ASSERT_EQ(equivalent->BuildGeometry(own, first, created), S_OK);
    EXPECT_EQ(created, 1);
    ASSERT_EQ(equivalent->BuildGeometry(own, second, created), S_OK);
    EXPECT_EQ(created, 0);
    EXPECT_EQ(first, second);

    // Raising the line changes the point on it too, though that is not edited itself. So the same
    // edit serves both passes.
    const double from[] = {0, 5}, to[] = {10, 5}, back[] = {0, 0}, backEnd[] = {10, 0};
    QORSketchServices::SetLine(line, from, to);
    ASSERT_EQ(equivalent->BuildGeometry(own, second, created), S_OK);
    EXPECT_EQ(created, 1) << "its place has changed";
    EXPECT_NE(first, second);
    EXPECT_TRUE(first->IsNull()) << "the drawing keeps one geometry for each element";
    // The next pass raises the line again. Left where it is, it would not move then, and nothing
    // would call for new geometry.
    QORSketchServices::SetLine(line, back, backEnd);
  }
}

TEST_F(ElementTest, GeometryInTheDrawingFollowsThePlaneOfItsView) {
  const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Top view", {});
  const double xy[] = {3, 4};
  const QORISpecObject_var point = QORI2DWFFactory_var(view)->CreatePoint(xy);
  const QORGeoFactory_var own = QORIDrwAccessContainer_var(scene.GetContainer())->GetGeoFactory();
  const QORGeoFactory_var other = QORCreatePXMContainer(1e-3);
  // The second plane starts at height 7 with its axes along y and z, so (3, 4) lands at (0, 3, 7 +
  // 4). A factory other than the drawing's own gets the plain coordinates of the sketch, whatever
  // the plane.
  const struct {
    QORMathPlane plane;
    QORGeoFactory_var factory;
    QORMathPoint place;
  } cases[] = {
      {{}, own, {3, 4, 0}},
      {{{0, 0, 7}, {0, 1, 0}, {0, 0, 1}}, own, {0, 3, 11}},
      {{{0, 0, 7}, {0, 1, 0}, {0, 0, 1}}, other, {3, 4, 0}},
  };
  for (const auto& each : cases) {
    view->GetGenerationData()->SetPlane(each.plane);
    QORGeometry_var geometry;
    unsigned char created = 0;
    ASSERT_EQ(QORI2DEquivalentGeometry_var(point)->BuildGeometry(each.factory, geometry, created), S_OK);
    const QORPoint_var built = geometry;
    EXPECT_NEAR(built->GetPoint().DistanceTo(each.place), 0, Near);
  }
  QORClosePXMContainer(other);
}

TEST_F(ElementTest, ACopyOfAnElementIsAnElementOfItsOwn) {
  const QORISpecObject_var circle = scene.Circle({1, 2}, 3);
  const QORISpecObject_var copy = circle->InstanciateForCopy("", nullptr, nullptr);
  // The original's centre goes from 1 to 6. A copy that shared its data would follow.
  EXPECT_EQ(QORSketchServices::Transform(circle, QORMathTransformation2D({}, {5, 0})), S_OK);
  double centre[2], radius;
  EXPECT_EQ(IDMCircle2D_var(copy)->GetCircleData(centre, &radius), S_OK);
  EXPECT_EQ(centre[0], 1);
  EXPECT_EQ(radius, 3);
}
