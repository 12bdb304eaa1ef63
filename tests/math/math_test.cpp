/*
 * Checks plane and space geometry on small cases that can be worked out by hand: angles, lines,
 * arcs, boxes, transformations, planes, sets of points and the union of ranges. Several tests walk
 * a table of inputs and expected results, among them the borders where rounding or a degenerate
 * input could tip the answer. Zero vectors are expected to give plain values, while geometry that
 * can't be built or inverted is expected to throw. The tests share nothing but a tolerance, so
 * their order doesn't matter.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "host/math/math3d.h"
#include "host/math/ranges.h"
#include "host/runtime/error.h"

namespace {

constexpr double Near = 1e-12;

TEST(Angles, KeepTheirRanges) {
  const QORMathVector2D x(1, 0);
  // The signed angle lies above -pi and goes up to pi, the oriented one runs from 0 to less than 2
  // pi: (0, -1) is -pi/2 in the one and 3 pi/2 in the other.
  const struct {
    QORMathVector2D to;
    double signedAngle, oriented;
  } cases[] = {{{1, 0}, 0, 0},
               {{0, 2}, QORPIBY2, QORPIBY2},
               {{-1, 0}, QORPI, QORPI},
               {{-1, -0.0}, QORPI, QORPI},
               {{-1, -1e-20}, QORPI, QORPI},  // rounds to a half turn, which is never negative
               {{0, -1}, -QORPIBY2, 3 * QORPIBY2},
               {{0, 0}, 0, 0}};
  for (const auto& each : cases) {
    EXPECT_DOUBLE_EQ(x.GetAngleTo(each.to), each.signedAngle);
    EXPECT_DOUBLE_EQ(x.AngleTo(each.to), each.signedAngle * 180 / QORPI);
    EXPECT_DOUBLE_EQ(x.GetOrientedAngleTo(each.to), each.oriented);
  }
  // 2 pi - 1e-18 has no double of its own and would become 2 pi, which is outside the range.
  EXPECT_LT(x.GetOrientedAngleTo({1, -1e-18}), QOR2PI) << "a tiny negative angle must not round up to a full turn";

  const QORMathVector a(1, 0, 0), b(0, 1, 0), z(0, 0, 1);
  // The normal sets the sense of turning: a quarter turn about z is three quarters about -z.
  EXPECT_DOUBLE_EQ(a.GetAngleTo(b, z), QORPIBY2);
  EXPECT_DOUBLE_EQ(a.GetAngleTo(b, -z), 3 * QORPIBY2);
  EXPECT_LT(a.GetAngleTo({1, -1e-18, 0}, z), QOR2PI);
}

TEST(ZeroVectors, GiveNoErrorAndNoNaN) {
  QORMathVector2D flat;
  flat.Normalize();
  EXPECT_EQ(flat, QORMathVector2D(0, 0));
  EXPECT_EQ(QORMathVector2D().GetAngleTo({-1, -1}), 0);
  EXPECT_EQ(QORMathVector().GetAngleTo({-1, -1, -1}), 0);
  // A direction has length 1, so a zero vector can't stay as it is and becomes the x axis. A line
  // without a direction measures from its point, here 5 from (3, 4).
  EXPECT_EQ(QORMathDirection2D(0, 0), QORMathVector2D(1, 0));
  EXPECT_EQ(QORMathDirection(QORMathVector()), QORMathVector(1, 0, 0));
  EXPECT_EQ(QORMathLine2D({3, 4}, QORMathVector2D()).DistanceTo({0, 0}), 5);
}

TEST(Lines, MeetOnceOrAreParallel) {
  const QORMathLine2D line({0, 0}, QORMathVector2D(2, 0));
  const struct {
    QORMathLine2D other;
    // 0 is parallel, 1 is one common point, 2 is the same line.
    int answer;
  } cases[] = {{{{3, -1}, QORMathVector2D(0, 1)}, 1},
               {{{0, 1}, QORMathVector2D(-1, 0)}, 0},
               {{{9, 0}, QORMathVector2D(-1, 0)}, 2},
               {{{9, 0.0005}, QORMathVector2D(1, 1e-7)}, 2}};  // closer than the tolerances
  for (const auto& each : cases) {
    double t = -7, tOther = -7;
    EXPECT_EQ(line.Intersect(each.other, t, tOther), each.answer);
    if (each.answer == 1) {
      // The line starts at 0 with the vector (2, 0) and is met at x = 3: parameters count in
      // lengths of the given vector, not in units.
      EXPECT_DOUBLE_EQ(t, 1.5);
      EXPECT_DOUBLE_EQ(tOther, 1);
    } else {
      EXPECT_EQ(t, -7) << "the parameters are written for one point only";
    }
  }
  EXPECT_THROW(QORMathLine2D(QORMathPoint2D(1, 1), QORMathPoint2D(1, 1)), QORErrorGeometry::ThrowSmartPtr);
}

TEST(Arcs, ThroughThreePointsRunCounterClockwise) {
  const QORMathPoint2D east(3, 1), north(1, 3), west(-1, 1), south(1, -1);  // about (1, 1), radius 2
  const struct {
    QORMathPoint2D a, middle, b;
    // The end is kept above the start, so an arc over the x axis ends at 5 pi/2 and not at pi/2.
    // When both ends are one point, the middle is taken as the opposite end of a diameter.
    double start, end;
  } cases[] = {
      {east, north, west, 0, QORPI},
      {west, north, east, 0, QORPI},  // given clockwise: the ends are exchanged
      {north, west, south, QORPIBY2, 3 * QORPIBY2},
      {south, east, north, 3 * QORPIBY2, 5 * QORPIBY2},  // over the x axis
      {east, west, east, 0, QOR2PI},                     // a full circle
  };
  for (const auto& each : cases) {
    const QORMathCircleArc2D arc(each.a, each.middle, each.b);
    EXPECT_NEAR(arc.GetCenter().DistanceTo({1, 1}), 0, Near);
    EXPECT_NEAR(arc.GetRadius(), 2, Near);
    EXPECT_NEAR(arc.GetStartAngle(), each.start, Near);
    EXPECT_NEAR(arc.GetEndAngle(), each.end, Near);
  }
  EXPECT_THROW(QORMathCircleArc2D({0, 0}, {1, 1}, {2, 2}), QORErrorGeometry::ThrowSmartPtr);
  EXPECT_THROW(QORMathCircleArc2D({0, 0}, {0, 0}, {0, 0}), QORErrorGeometry::ThrowSmartPtr);
}

TEST(Boxes, KnowWhatCrossesThem) {
  QORMathBox2D box({4, 3}, {0, 0});
  EXPECT_TRUE(box.IsContaining({4, 0}));
  EXPECT_TRUE(box.IsCrossing({-1, 1}, {5, 2})) << "both ends outside";
  EXPECT_TRUE(box.IsCrossing({1, 1}, {1, 1}));
  // At x = 0 the segment is already at y = 3.05, above the top at 3.
  EXPECT_FALSE(box.IsCrossing({-1, 2}, {1, 4.1})) << "past a corner";
  // Takes 2 from each side: x shrinks to the single value 2, but y would run from 2 to 1, which
  // makes the box empty.
  box.Inflate(-2);
  EXPECT_TRUE(box.IsEmpty());
  EXPECT_FALSE(box.IsContaining({2, 1.5}));
}

TEST(Transformations, GoThereAndBack) {
  const QORMathTransformation2D turn = QORMathTransformation2D::Rotation({1, 0}, QORPIBY2);
  EXPECT_NEAR((turn * QORMathPoint2D(2, 0)).DistanceTo({1, 1}), 0, Near);
  EXPECT_NEAR((turn.Inverse() * turn * QORMathPoint2D(5, 7)).DistanceTo({5, 7}), 0, Near);
  EXPECT_NEAR(QORMathPoint2D(2, 0).Rotated({1, 0}, QORPIBY2).DistanceTo({1, 1}), 0, Near);

  const QORMathAxis tilted({1, 2, 3}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
  const QORMathTransformation toTilted(QORMathOIJK, tilted);
  // 4 along the first axis (0, 1, 0) from the origin (1, 2, 3) gives (1, 6, 3).
  EXPECT_NEAR((toTilted * QORMathPoint(4, 0, 0)).DistanceTo({1, 6, 3}), 0, Near);
  EXPECT_NEAR((toTilted.Inverse() * QORMathPoint(1, 6, 3)).DistanceTo({4, 0, 0}), 0, Near) << "coordinates in the axes";
  const auto aboutZ = QORMathTransformation::Rotation({{1, 0, 0}, QORMathVector(0, 0, 1)}, QORPIBY2);
  EXPECT_NEAR((aboutZ * QORMathPoint(2, 0, 5)).DistanceTo({1, 1, 5}), 0, Near);

  double ratio = 0;
  const QORMathTransformation mirror(QORMath3x3Matrix({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}), {});
  EXPECT_TRUE(mirror.IsIsometry());
  EXPECT_FALSE(mirror.IsScaling(ratio));
  const QORMathTransformation doubled(QORMath3x3Matrix({2, 0, 0}, {0, 2, 0}, {0, 0, 2}), {1, 0, 0});
  EXPECT_TRUE(doubled.IsScaling(ratio) && (doubled * aboutZ).IsSimilitude(ratio));
  EXPECT_NEAR(ratio, 2, Near);
  const QORMathTransformation flat(QORMath3x3Matrix({1, 0, 0}, {0, 1, 0}, {0, 0, 0}), {});
  EXPECT_FALSE(flat.IsSimilitude(ratio));
  EXPECT_THROW(flat.Inverse(), QORErrorGeometry::ThrowSmartPtr);
}

TEST(Planes, KeepTheirFirstAxisAndMeetInLines) {
  // The second vector loses its part along the first: (5, 1, 0) leaves (0, 1, 0).
  const QORMathPlane skewed({0, 0, 0}, {2, 0, 0}, {5, 1, 0});
  QORMathDirection u, v;
  skewed.GetDirections(u, v);
  EXPECT_EQ(u, QORMathVector(1, 0, 0));
  EXPECT_NEAR((v - QORMathVector(0, 1, 0)).Norm(), 0, Near);
  QORMathPlane(QORMathPoint(), {0, 0, 1}, {0, 0, 2}).GetDirections(u, v);
  EXPECT_NEAR(u * v, 0, Near) << "parallel axes: any square one";

  const QORMathPlane floor, wall({2, 0, 0}, {0, 1, 0}, {0, 0, 1});
  QORMathLine edge({}, QORMathVector(1, 0, 0));
  ASSERT_TRUE(floor.Intersect(wall, edge));
  EXPECT_NEAR(edge.DistanceTo(QORMathPoint(2, -9, 0)), 0, Near);
  double a = 0, b = 0, w = 0;
  ASSERT_TRUE(floor.Intersect(QORMathLine({1, 2, 8}, QORMathVector(0, 0, -3)), a, b, w, 1e-9));
  // 8 is a distance along the line, not a multiple of the given vector, which would be 8/3.
  EXPECT_NEAR(w, 8, Near);
  EXPECT_FALSE(floor.Intersect(QORMathLine({1, 2, 8}, QORMathVector(0, 1, 0)), a, b, w, 1e-9));
}

TEST(SetOfPoints, FindsItsDimension) {
  const QORMathPoint corners[] = {{1, 1, 1}, {3, 1, 1}, {1, 4, 1}, {1, 1, 9}};
  for (int count = 1; count <= 4; ++count) {
    QORMathSetOfPoints points(count);
    for (int i = 0; i < count; ++i) points.SetPoint(i, corners[i]);
    QORMathPoint origin;
    QORMathVector axes[3];
    int dimension = -1;
    points.GetAffineSpace(origin, axes[0], axes[1], axes[2], dimension);
    // One point has dimension 0, and each further corner lies outside the space of those before
    // it.
    EXPECT_EQ(dimension, count - 1);
    for (int i = 0; i < dimension; ++i) EXPECT_NEAR(axes[i].Norm(), 1, Near);
  }
}

TEST(Ranges, LeaveOutTheWidestGapAroundAClosedCurve) {
  using Range = std::pair<double, double>;
  // On a closed curve the result starts after the widest gap. {0, 2} and {7, 10} with a turn of 10
  // leave 5 free between 2 and 7, so it runs from 7 to 2 + 10 = 12. A turn of 0 means an open
  // curve, where the ranges are simply spanned.
  const struct {
    const char* what;
    std::vector<Range> ranges;
    double turn;
    Range united;
  } cases[] = {{"open", {{5, 6}, {1, 2}, {1, 4}}, 0, {1, 6}},
               {"one alone", {{-3, 2}}, 10, {-3, 2}},
               {"gap at the start", {{2, 4}, {5, 9}}, 10, {2, 9}},
               {"gap between them", {{0, 2}, {7, 10}}, 10, {7, 12}},
               {"turns apart", {{-9, -8}, {23, 25}}, 10, {1, 5}},
               {"one within another", {{1, 8}, {2, 3}}, 10, {1, 8}},
               {"one that reaches over the start", {{5, 13}, {1, 2}, {4.5, 4.9}}, 10, {4.5, 13}},
               {"all around", {{0, 6}, {5, 11}}, 10, {0, 10}}};
  for (const auto& [what, ranges, turn, united] : cases) {
    const Range found = UniteRanges(ranges, turn);
    EXPECT_NEAR(found.first, united.first, Near) << what;
    EXPECT_NEAR(found.second, united.second, Near) << what;
  }
}

}  // namespace
