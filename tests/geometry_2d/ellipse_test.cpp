// Ellipses are answered from their own data: exactly, whatever their proportions.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "host/modeler/operators.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "tests/geometry_2d/places.h"
#include "tests/scene.h"

namespace {

const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

QORAnnEllipse2D Ellipse(double a, double b, double start = 0, double end = QOR2PI,
                        const QORAnnConfiguration& configuration = now) {
  // a is the radius along x and b the one along y. Either may be the larger, so code that takes
  // the first for the major one shows up in the cases where a is less than b.
  return {QORAnnPoint2D(0, 0, configuration), a, b, {1, 0}, start, end, configuration};
}

struct Foot {
  // Projects once, without a direction, and keeps all the answers, so that a test can look at
  // point, distance, tangent and result of the same call.
  Foot(const QORAnnEllipse2D& ellipse, const QORMathPoint2D& from) {
    result = ellipse.ProjectPoint(from, nullptr, point, distance, &tangent, nullptr);
  }
  QORMathPoint2D point;
  double distance;
  QORMathVector2D tangent;
  HRESULT result;
};

}  // namespace

TEST(Ellipse, FindsTheNearestPointFromAnywhere) {
  // Besides ordinary proportions in both orientations: nearly a circle, exactly a circle, and one
  // 200 times as long as wide.
  const double radii[][2] = {{10, 5}, {5, 10}, {10, 9.9999}, {10, 10}, {100, 0.5}};
  for (const auto& [a, b] : radii) {
    const QORAnnEllipse2D ellipse = Ellipse(a, b);
    // For 10 x 5 this is 75 / 10 = 7.5. On the long axis, points nearer to the centre than that
    // have two nearest points, mirrored across the axis; those farther out have just the end of
    // the axis.
    const double focal = std::abs(a * a - b * b) / std::max(a, b);  // where two nearest points become one
    // The values lie on the axes, a hair beside them, and at and just beyond the focal point,
    // where dividing by a small difference would lose the most digits.
    for (const double x : {0.0, 1e-7, 0.3, focal * 0.5, focal, focal * 1.0001, 3.0, a, 12.0, -2.5, -40.0})
      for (const double y : {0.0, 1e-7, 0.3, focal * 0.5, focal, 4.0, b, 11.0, -1.5, -70.0}) {
        SCOPED_TRACE(testing::Message() << a << " x " << b << " from " << x << ", " << y);
        const QORMathPoint2D from(x, y);
        const Foot foot(ellipse, from);
        // On the ellipse, square to it, and nothing else is nearer.
        EXPECT_NEAR(std::hypot(foot.point.x / a, foot.point.y / b), 1, 1e-12);
        // Compared exactly: the distance must be that to the very point returned, not one computed
        // another way.
        EXPECT_EQ(foot.distance, from.DistanceTo(foot.point));
        if (std::hypot(x, y) < 0.001) continue;  // counts as the centre
        // The product is the part of the connecting line that runs along the tangent, which is 0
        // at a foot. Rounding grows with the distance, and the tolerance with it.
        EXPECT_NEAR((from - foot.point) * QORMathDirection2D(foot.tangent), 0, 1e-9 * std::max(1.0, foot.distance));
        // Being square to the ellipse also holds for the farthest point, so a scan in steps of a
        // tenth of a degree proves that the foot is the nearest.
        for (int i = 0; i < 3600; ++i) {
          const double t = i * QOR2PI / 3600;
          ASSERT_GE(from.DistanceTo({a * std::cos(t), b * std::sin(t)}), foot.distance - 1e-9) << t;
        }
      }
  }
  // From the centre (0, 5) and (0, -5) are equally near; the one above is expected each time.
  ExpectNear(Foot(Ellipse(10, 5), {0, 0}).point, {0, 5});
  // The foot has x = 100 * 6 / 75 = 8 and y = 5 * sqrt(1 - 0.64) = 3.
  ExpectNear(Foot(Ellipse(10, 5), {6, 0}).point, {8, 3});  // inside the focal point, not the end of the axis
  EXPECT_EQ(Ellipse(10, 5).DistanceWithPoint({12, 0}), 2);
}

TEST(Ellipse, FindsTheNearestPointOfAnArc) {
  // From (0, 1) the complete ellipse would answer (0, 5), 4 away, which this half lacks. Its ends
  // are about 10.05 away, so trying them alone would miss (0, -5) at a distance of 6.
  const QORAnnEllipse2D lower = Ellipse(10, 5, QORPI, QOR2PI);
  // The foot of the complete ellipse is missing; the other side is nearer than both ends.
  const Foot inside(lower, {0, 1});
  ExpectNear(inside.point, {0, -5});
  EXPECT_NEAR(lower.DistanceWithPoint({0, 1}), 6, 1e-9);
  const Foot above(lower, {20, 3});
  ExpectNear(above.point, {10, 0});
  // S_FALSE says that an end was taken because no foot lies on the arc.
  EXPECT_EQ(above.result, S_FALSE);
}

TEST(Ellipse, HasAModelerCurveWithTheSameEnds) {
  // From 7 to 1 the start exceeds the end and counts as about 0.717, a full turn less. The pair 2
  // and 2 + 2 pi is closed but does not start on an axis, and 5 x 10 has its long axis along y.
  const struct {
    double a, b, start, end;
  } cases[] = {{10, 5, 0, QOR2PI}, {10, 5, 1, 2},      {10, 5, 7, 1},          {10, 5, -1, 1},
               {5, 10, 1, 2},      {5, 10, 0, QOR2PI}, {10, 5, 2, 2 + QOR2PI}, {10, 5, 2, 6}};
  for (const auto& [a, b, start, end] : cases) {
    SCOPED_TRACE(testing::Message() << a << " x " << b << ", " << start << " to " << end);
    const QORAnnEllipse2D ellipse = Ellipse(a, b, start, end);
    QORPCurve_var curve;
    ASSERT_EQ(ellipse.GetProjectedPCurve(curve), S_OK);
    const QORCrvLimits limits = curve->GetLimits();
    // Low and high limits must match start and end in this order, so the modeler curve has to run
    // in the same sense.
    ExpectNear(curve->EvalUV(limits.GetLow()), ellipse.GetStartPoint().AsPoint());
    ExpectNear(curve->EvalUV(limits.GetHigh()), ellipse.GetEndPoint().AsPoint());
    // The angles are taken from the ellipse because it has brought them into order. The mean of
    // the raw 7 and 1 would be 4, which is not on that arc.
    const double middle = (ellipse.GetStartAngle() + ellipse.GetEndAngle()) / 2;
    EXPECT_TRUE(ellipse.IsIncluded(middle));
    QORCrvParam param;
    double distance;
    // Equal ends do not prove equal arcs, since the remaining part of the ellipse has the same
    // ones. A point halfway must therefore lie on the curve as well.
    ASSERT_TRUE(QORCreateDistanceMin({ellipse.GetPointAtAngle(middle).x, ellipse.GetPointAtAngle(middle).y, 0}, curve,
                                     distance, param));
    EXPECT_NEAR(distance, 0, 1e-9);
    const QORAnnEllipse2D again(QORPEllipse_var(curve), now);
    EXPECT_EQ(again.IsClosed(), ellipse.IsClosed());
    // For a closed ellipse the start is not compared.
    if (!again.IsClosed()) ExpectNear(again.GetStartPoint().AsPoint(), ellipse.GetStartPoint().AsPoint());
  }
  // The angle is that of the ray from the centre. Taken as the parameter, 45 degrees would give
  // about (7.07, 3.54) instead of (4.47, 4.47).
  const double atHalfRight = 10 * 5 / std::sqrt(125);  // the ray at 45 degrees, not the parameter
  ExpectNear(Ellipse(10, 5, QORPI / 4, 3).GetStartPoint().AsPoint(), {atHalfRight, atHalfRight});
  const QORAnnEllipse2D arc = Ellipse(10, 5, 1, 2);
  // A full turn more is the same place, so included angles need not lie between the start and end
  // angles.
  EXPECT_TRUE(arc.IsIncluded(1.5 + QOR2PI));
  EXPECT_FALSE(arc.IsIncluded(3));
}

TEST(Ellipse, AnchorsDimensionsAtItsExtremePoints) {
  const double up[] = {0, 1}, slanted[] = {1, 1};
  // The radii projected on the normal (1, -1) / sqrt(2) give sqrt((100 + 25) / 2), about 7.9.
  const double apart = std::sqrt(125 / 2.0);  // half the width square to the slanted direction
  // Both versions must give the same anchors.
  for (const int version : {62149, 64270}) {
    const QORAnnConfiguration configuration(version);
    const QORAnnEllipse2D ellipse = Ellipse(10, 5, 0, QOR2PI, configuration);
    const QORAnnEllipse2D upper = Ellipse(10, 5, 0, QORPI, configuration), corner = Ellipse(10, 5, 1, 2, configuration);
    ExpectAll(Places(ellipse, DrwDimDistance, up).points, {{-10, 0}, {0, 0}, {10, 0}});
    ExpectAll(Places(upper, DrwDimDistance, up).points, {{10, 0}, {0, 0}, {-10, 0}});
    // Only an arc has a length of this kind; a complete ellipse has no ends to measure between.
    EXPECT_EQ(Places(ellipse, DrwDimLength, up).result, E_FAIL);
    const Places across(ellipse, DrwDimDistance, slanted);
    EXPECT_NEAR((across.points[2] - across.points[0]) * QORMathDirection2D(1, -1), 2 * apart, 1e-9);

    // The height of a small arc: its top and the lower one of its ends.
    const double right[] = {1, 0};
    QORMathPoint2D found[2];
    QORAnnAssociativity record;
    // No pick is needed, as both points follow from the shape. The top (0, 5) lies within the arc;
    // the end at angle 1 has y = 4.76 and the one at 2 has 4.87, so the start is the lower one.
    ASSERT_EQ(corner.GetAnchorPoint(DrwDimLength, nullptr, right, &found[0].x, record), S_OK);
    ExpectNear(found[0], corner.GetStartPoint().AsPoint());
    ExpectNear(found[1], {0, 5});
    EXPECT_EQ(corner.GetAnchorPoint(DrwDimLength, nullptr, nullptr, &found[0].x, record), E_FAIL);

    const QORMathPoint2D pick(7, 1);
    ASSERT_EQ(ellipse.GetAnchorPoint(DrwDimDistance, &pick.x, up, &found[0].x, record), S_OK);
    ExpectNear(found[0], {10, 0});
    EXPECT_EQ(record.Side, siRight);
    // The record alone must lead back to the point that was picked.
    ASSERT_EQ(ellipse.GetAnchorPoint(DrwDimDistance, record, up, &found[1].x), S_OK);
    ExpectNear(found[1], found[0]);
  }
}

TEST(Ellipse, KeepsTheValueOfADimensionInPlace) {
  const QORAnnEllipse2D ellipse = Ellipse(10, 5);
  const QORMathVector2D along(0, 1);
  for (const double height : {2.0, -5.0, 9.0, -6.0}) {
    const QORMathPoint2D place(3, height);
    QORAnnAssociativity record;
    double value;
    QORDimPositioningDomain domain;
    QORMathPoint2D back;
    ASSERT_EQ(ellipse.GetPositioningData(DrwDimDistance, &place.x, &along.x, record, value, domain), S_OK);
    // Along y the ellipse reaches 5 from its centre. A height of -5 is exactly on that limit and
    // still belongs to the inner domain.
    EXPECT_EQ(domain, std::abs(height) <= 5 ? DimPosDomain0 : DimPosDomain1);
    ASSERT_EQ(ellipse.GetRefPoint(DrwDimDistance, &place.x, &along.x, value, domain, record, &back.x), S_OK);
    ExpectNear(back, place);
  }
}

TEST(Ellipse, ComesFromDrawingsAndBendsLikeACircle) {
  const Scene scene;
  const double centre[] = {1, 2}, major[] = {0, 10};
  // The major axis comes as a vector, the minor one as a ratio: 0.5 * 10 = 5. Angle 0 points along
  // the major axis, here upwards, so it gives (1, 12).
  const QORAnnEllipse2D drawn(IDMEllipse2D_var(QORI2DWFFactory_var(scene.view)->CreateEllipse(centre, major, 0.5)),
                              now);
  EXPECT_EQ(drawn.GetMajorRadius(), 10);
  EXPECT_EQ(drawn.GetMinorRadius(), 5);
  ExpectNear(drawn.GetPointAtAngle(0), {1, 12});
  EXPECT_TRUE(drawn.IsClosed());

  const std::unique_ptr<QORAnnCircle2D> local(drawn.GetLocalCircle({1, 30}));
  ASSERT_TRUE(local);
  // The local circle starts at the foot of the point asked about, where it touches the ellipse.
  ExpectNear(local->GetStartPoint().AsPoint(), {1, 12});
  ExpectNear(local->GetCenter().AsPoint(), {1, 12 - 2.5});  // radius b² / a
  const QORAnnEllipse2D flat(QORAnnPoint2D(0, 0, now), 10000, 10, {1, 0}, 0, QOR2PI, now);
  const std::unique_ptr<QORAnnCircle2D> large(flat.GetLocalCircle({0, 20}));
  ASSERT_TRUE(large);
  EXPECT_NEAR(large->GetRadius(), 1e7, 1);  // a² / b, however large

  // Whoever asks it as any element gets its extent, too.
  const QORAnn2DGeoObject& element = flat;
  QORMathPoint2D left, right;
  ASSERT_EQ(element.GetTheTwoExtremums({1, 0}, left, right), S_OK);
  ExpectNear(left, {-10000, 0});
  ExpectNear(right, {10000, 0});
}

TEST(Ellipse, IsClosedWhenItEndsWhereItStarts) {
  // Equal angles, or angles a full turn apart in either order, mean the complete ellipse and never
  // an empty arc.
  for (const auto& [start, end] : {std::pair(0.0, 0.0), {2.0, 2.0}, {QOR2PI, 0.0}, {0.0, QOR2PI}}) {
    SCOPED_TRACE(testing::Message() << start << " to " << end);
    const QORAnnEllipse2D ellipse = Ellipse(10, 5, start, end);
    // Starts at 0 so that a call which fails to set it cannot pass.
    double length = 0;
    ellipse.GetLength(length);
    EXPECT_NEAR(length, 48.4422, 1e-3);
    EXPECT_TRUE(ellipse.IsClosed());
    // Whatever was passed in, the stored angles must be one full turn apart, with the end above
    // the start.
    EXPECT_NEAR(ellipse.GetEndAngle() - ellipse.GetStartAngle(), QOR2PI, 1e-9);
  }
}
