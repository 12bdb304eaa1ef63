// Every element of a sketch measures alike, whatever its shape.
#include <gtest/gtest.h>

#include <cmath>

#include "host/features/document.h"
#include "host/modeler/factory.h"
#include "tests/scene.h"

namespace {

// Checks curves of a sketch against known ends and lengths and against themselves: a parameter is
// turned into a point or a length and back, and derivatives are compared with differences of
// neighbouring values. CurveTest makes the elements in a scene, and Shapes pairs them with the
// expected numbers for the two tests that loop over them. Two further tests ask which interfaces
// an element answers to, and when two curves lie on the same line, circle or ellipse.
constexpr double Near = 1e-7;

// A length of 0 says that no length is known beforehand, as for the spline. The comparison with a
// known length is then skipped.
struct Shape {
  const char* name;
  QORISpecObject_var element;
  QORMathPoint2D start, end;
  double length;
};

class CurveTest : public testing::Test {
 protected:
  // The leak check can't see what the kernel's splines hold: none may be left at the end.
  ~CurveTest() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }

  QORISpecObject_var Arc(double start, double end) const {
    const double centre[] = {2, 1};
    return QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 5, start, end);
  }
  // The major axis is a vector from the centre, here 3 upwards, and 0.5 makes the other half axis
  // 1.5. The curve starts and ends at the tip of the major axis, (2, 4).
  QORISpecObject_var Ellipse() const {
    const double centre[] = {2, 1}, major[] = {0, 3};
    return QORI2DWFFactory_var(scene.view)->CreateEllipse(centre, major, 0.5);
  }
  QORISpecObject_var Spline() const {
    const double points[] = {0, 0, 2, 3, 5, 3, 9, -1};
    return QORI2DWFFactory_var(scene.view)->CreateSpline(4, points);
  }
  // Closed curves have the same start and end. The second arc goes past the full turn, from 270 to
  // 450 degrees, and must come out as half a circle of radius 5, not as the other half or as
  // nothing. Each call adds new elements to the scene.
  std::vector<Shape> Shapes() const {
    return {
        {"line", scene.Line({1, 1}, {4, 5}), {1, 1}, {4, 5}, 5},
        {"circle", scene.Circle({2, 1}, 5), {7, 1}, {7, 1}, 10 * QORPI},
        {"arc", Arc(0, QORPI / 2), {7, 1}, {2, 6}, 2.5 * QORPI},
        {"arc over the start angle", Arc(1.5 * QORPI, 2.5 * QORPI), {2, -4}, {2, 6}, 5 * QORPI},
        {"ellipse", Ellipse(), {2, 4}, {2, 4}, 14.53267235},
        {"spline", Spline(), {0, 0}, {9, -1}, 0},
    };
  }
  const Scene scene;
};

}  // namespace

TEST_F(CurveTest, PointsParametersAndLengthsAgree) {
  for (const Shape& shape : Shapes()) {
    SCOPED_TRACE(shape.name);
    const IDMCurve2D_var curve = shape.element;
    ASSERT_TRUE(curve);
    double ends[4], low, high, all;
    ASSERT_EQ(curve->GetEndPoints(ends, ends + 2), S_OK);
    EXPECT_NEAR(shape.start.DistanceTo(QORMathPoint2D(ends)), 0, Near);
    EXPECT_NEAR(shape.end.DistanceTo(QORMathPoint2D(ends + 2)), 0, Near);
    ASSERT_EQ(curve->GetParamExtents(&low, &high), S_OK);
    ASSERT_EQ(curve->GetLengthAtParam(low, high, &all), S_OK);
    if (shape.length > 0) {
      EXPECT_NEAR(all, shape.length, 1e-5);
    }

    double box[4];
    ASSERT_EQ(curve->GetRangeBox(box, box + 2), S_OK);
    // The ends are left out on purpose of the way back: on a closed curve they are one point with
    // two parameters.
    for (const double part : {0.1, 0.5, 0.8}) {
      double param = low + part * (high - low), point[2], distance, back;
      ASSERT_EQ(curve->GetPointAtParam(1, &param, point), S_OK);
      ASSERT_EQ(curve->GetParamAtPoint(1, point, nullptr, &distance, &back, nullptr), S_OK);
      EXPECT_NEAR(back, param, 1e-6);
      EXPECT_NEAR(distance, 0, Near);
      for (int i : {0, 1}) {
        EXPECT_GE(point[i], box[i] - 1e-3);
        EXPECT_LE(point[i], box[2 + i] + 1e-3);
      }

      // Length and parameter have to undo each other from either end. On a line of length 5, a
      // point 2 from the start is reached from the end with 2 - 5 = -3, so a negative length goes
      // backwards.
      double before, reached;
      curve->GetLengthAtParam(low, param, &before);
      ASSERT_EQ(curve->GetParamAtLength(low, before, &reached), S_OK);
      EXPECT_NEAR(reached, param, 1e-5);
      ASSERT_EQ(curve->GetParamAtLength(high, before - all, &reached), S_OK) << "backwards from the end";
      EXPECT_NEAR(reached, param, 1e-5);
    }
    // A length beyond the curve stops at its last parameter, which is compared exactly.
    double beyond;
    curve->GetParamAtLength(low, 10 * all, &beyond);
    EXPECT_EQ(beyond, high);
  }
}

TEST_F(CurveTest, DerivativesAreThoseOfThePoints) {
  constexpr double Step = 1e-4;
  for (const Shape& shape : Shapes()) {
    SCOPED_TRACE(shape.name);
    const IDMCurve2D_var curve = shape.element;
    double low, high;
    curve->GetParamExtents(&low, &high);
    const double t = low + 0.45 * (high - low);
    // The arrays hold three pairs of x and y. The middle parameter is at index 2 and 3, its
    // neighbours at 0 and 4.
    double params[] = {t - Step, t, t + Step};
    double points[6], first[6], second[6], third[6], tangent[6], normal[6], bend[3];
    ASSERT_EQ(curve->GetPointAtParam(3, params, points), S_OK);
    ASSERT_EQ(curve->GetDerivatives(3, params, first, second, third), S_OK);
    ASSERT_EQ(curve->GetTangent(3, params, tangent), S_OK);
    ASSERT_EQ(curve->GetCurvature(3, params, normal, bend), S_OK);
    for (int i : {0, 1}) {
      // Each derivative is checked by the difference of the one before it across two steps. The
      // tolerance grows tenfold with each order.
      EXPECT_NEAR(first[2 + i], (points[4 + i] - points[i]) / (2 * Step), 1e-4);
      EXPECT_NEAR(second[2 + i], (first[4 + i] - first[i]) / (2 * Step), 1e-3);
      EXPECT_NEAR(third[2 + i], (second[4 + i] - second[i]) / (2 * Step), 1e-2);
    }
    // The tangent turns towards the normal, as fast as the curvature says.
    const QORMathVector2D speed(first + 2),
        turn = (QORMathVector2D(tangent + 4) - QORMathVector2D(tangent)) / (2 * Step);
    EXPECT_NEAR(QORMathVector2D(tangent + 2).Norm(), 1, Near);
    EXPECT_NEAR(turn.Norm(), bend[1] * speed.Norm(), 1e-3);
    // A straight line has no side to turn to, so its normal is not compared.
    if (bend[1] > Near) {
      EXPECT_GT(turn * QORMathVector2D(normal + 2), 0);
    }
  }
}

TEST_F(CurveTest, AShapeTellsWhatItIs) {
  QORBaseUnknown_var origin, h, v;
  scene.view->GetSketch()->GetAxisSystem(origin, h, v);
  const double xy[] = {1, 2};
  const struct {
    const char* name;
    QORBaseUnknown_var element;
    GUID type;
    // The flags tell which conversions must succeed. An axis counts as a line and as a direction
    // as well; an ellipse does not pass for a circle.
    bool isLine, isCircle, isDirection, isPoint;
  } cases[] = {
      {"line", scene.Line({0, 0}, {1, 0}), IID_IDMLine2D, true, false, false, false},
      {"circle", scene.Circle({0, 0}, 1), IID_IDMCircle2D, false, true, false, false},
      {"ellipse", Ellipse(), IID_IDMEllipse2D, false, false, false, false},
      {"spline", Spline(), IID_IDMCurve2D, false, false, false, false},
      {"axis", h, IID_IDMLine2D, true, false, true, false},
      {"origin", origin, {}, false, false, false, true},
      {"point", QORI2DWFFactory_var(scene.view)->CreatePoint(xy), {}, false, false, false, true},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    ASSERT_TRUE(each.element);
    EXPECT_EQ(static_cast<bool>(IDMLine2D_var(each.element)), each.isLine);
    EXPECT_EQ(static_cast<bool>(IDMCircle2D_var(each.element)), each.isCircle);
    EXPECT_EQ(static_cast<bool>(QORI2DDirection_var(each.element)), each.isDirection);
    EXPECT_EQ(static_cast<bool>(IDMPoint2D_var(each.element)), each.isPoint);
    EXPECT_EQ(QORI2DWFGeometry_var(each.element)->GetSketch(), scene.view);
    GUID type;
    // A point yields no curve and so no type. The last check of the loop then asks that the table
    // calls it a point.
    const IDMCurve2D_var curve = each.element;
    if (curve) {
      EXPECT_EQ(curve->GetCurveType(&type), S_OK);
    }
    EXPECT_TRUE(curve ? type == each.type : each.isPoint);
  }
  double ends[4];
  EXPECT_TRUE(FAILED(IDMCurve2D_var(h)->GetEndPoints(ends, ends + 2))) << "an axis has no ends";
}

TEST(SupportTest, CurvesOnTheSameSupportAreRecognised) {
  // The table stays on either side of these limits: 5e-4 beside the line is still the same, 2e-3
  // is not, and a slope of 1e-3 is ten times too much.
  constexpr double Distance = 1e-3, Angle = 1e-4;
  const QORMathPoint2D origin(0, 0);
  const QORMathVector2D along(1, 0);
  const struct {
    const char* name;
    QORMathPoint2D point;
    QORMathVector2D direction;
    bool isSame;
  } lines[] = {
      {"further along, opposite", {50, 0}, {-1, 0}, true},
      {"any length of direction", {5, 5e-4}, {7, 0}, true},
      {"beside it", {0, 2e-3}, {1, 0}, false},
      {"turned", {0, 0}, {1, 1e-3}, false},
      {"without direction", {0, 0}, {0, 0}, false},
  };
  for (const auto& each : lines)
    EXPECT_EQ(SameLineSupport(origin, along, each.point, each.direction, Distance, Angle) != 0, each.isSame)
        << each.name;

  EXPECT_TRUE(SameCircleSupport(origin, 5, {5e-4, 0}, 5, Distance));
  EXPECT_FALSE(SameCircleSupport(origin, 5, origin, 5.01, Distance));
  // Turning the major axis round gives the same ellipse, a quarter turn gives another one, unless
  // both radii are equal.
  EXPECT_TRUE(SameEllipseSupport(origin, along, 5, 3, origin, {-1, 0}, 5, 3, Distance, Angle));
  EXPECT_FALSE(SameEllipseSupport(origin, along, 5, 3, origin, {0, 1}, 5, 3, Distance, Angle));
  EXPECT_TRUE(SameEllipseSupport(origin, along, 5, 5, origin, {0, 1}, 5, 5, Distance, Angle)) << "a circle";

  const QORGeoFactory_var factory = QORCreatePXMContainer(Distance);
  QORMathPoint2D place;
  QORMathVector2D direction;
  double major, minor;
  // Place and direction may be any that describe the line, so they go through SameLineSupport
  // instead of being compared with fixed numbers.
  EXPECT_EQ(GetLineSupport(factory->CreatePLine({1, 2}, {1, 6}), place, direction), S_OK);
  EXPECT_TRUE(SameLineSupport(place, direction, {1, 2}, {0, 1}, Distance, Angle));
  // Where both ends coincide there is no direction to give, so the call has to fail.
  EXPECT_EQ(GetLineSupport(factory->CreatePLine({1, 2}, {1, 2}), place, direction), E_FAIL);
  // The quarter turn puts the major axis upright, hence the direction (0, 1) in the comparison
  // that follows.
  EXPECT_EQ(GetEllipseSupport(factory->CreatePEllipse(5, 3, {1, 2}, QORPI / 2, 0, 1), place, direction, major, minor),
            S_OK);
  EXPECT_TRUE(SameEllipseSupport(place, direction, major, minor, {1, 2}, {0, 1}, 5, 3, Distance, Angle));
  QORClosePXMContainer(factory);
}
