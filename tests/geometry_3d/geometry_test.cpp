/*
 * Checks the holder that carries any kind of 3D wrapper by value, and what it passes on to the
 * object inside. The first test copies holders and compares type, length, projection and
 * conversions for each kind. The second covers distances and the answers of an empty holder. The
 * last builds holders from elements of a drawing view, which have to be placed in space through
 * the plane of that view.
 */
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "tests/geometry_3d/part.h"
#include "tests/scene.h"

using GeometryTest = PartTest;

static const QORAnnConfiguration now;

TEST_F(GeometryTest, AHolderCarriesAnyKindByValue) {
  const QORMathPlane flat, upright({}, {1, 0, 0}, {0, 0, 1});
  std::vector<QORMathPoint> onCircle;
  for (int i = 0; i <= 200; ++i) onCircle.push_back({8 * std::cos(i * 0.01), 8 * std::sin(i * 0.01), 0});
  // The wrapper cannot be copied through its unique_ptr, so the cases are moved into a vector one
  // at a time.
  struct Case {
    std::unique_ptr<QORAnn3DGeoObject> object;
    QORAnn3DType type;
    double length;
    QORAnn2DType seen;  // edge-on
    int isCircle, isApproximatelyCircle;
  };
  std::vector<Case> cases;
  cases.push_back({std::make_unique<QORAnnPoint>(QORMathPoint(1, 2, 0), now), d3Point, 0, d2Point, 0, 0});
  cases.push_back({std::make_unique<QORAnnLine>(QORMathPoint(), QORMathPoint(0, 5, 0), now), d3Line, 5, d2Point, 0, 0});
  // An arc of 2 rad at radius 8 is 16 long, and so are the two cases below, although only this one
  // is stored as a circle.
  cases.push_back({std::make_unique<QORAnnCircle>(part->CreateCircle(8, flat, 0, 2), now), d3Circle, 16, d2Line, 1, 1});
  // Equal radii do not turn an ellipse into a circle: both conversions must refuse it. The spline
  // below is refused by the exact conversion but accepted by the approximate one.
  cases.push_back(
      {std::make_unique<QORAnnEllipse>(part->CreateEllipse(8, 8, flat, 0, 2), now), d3Ellipse, 16, d2Line, 0, 0});
  cases.push_back({std::make_unique<QORAnnCurve>(part->CreateSpline(onCircle), now), d3Curve, 16, d2Line, 0, 1});
  for (const Case& each : cases) {
    SCOPED_TRACE(each.object->IsA());
    const int objects = QORModelerProbe::GetObjectCount(part), containers = QORModelerProbe::GetContainerCount();
    {
      // The holder copies the object it is given, since the table still owns it and uses it
      // afterwards.
      QORAnn3DGeometry holder, source(each.object.get());
      holder = source;
      // Emptying the source shows that the assignment made a copy of its own and does not share
      // the object.
      source = QORAnn3DGeometry();
      EXPECT_EQ(holder.GetGeometryType(), each.type);
      EXPECT_STREQ(holder.GetObject()->IsA(), each.object->IsA());
      EXPECT_TRUE(holder.IsIncluded(flat));
      EXPECT_FALSE(holder.IsIncluded(upright));
      double length = -1;
      // A point has no length to measure, so it answers S_FALSE, yet it still sets the value to 0.
      EXPECT_EQ(holder.GetLength(length), each.type == d3Point ? S_FALSE : S_OK);
      EXPECT_NEAR(length, each.length, 1e-6);
      QORAnn2DGeometry seen;
      EXPECT_EQ(holder.ProjectOnPlane(upright, seen), S_OK);
      EXPECT_EQ(seen.GetGeometryType(), each.seen);

      // Each conversion returns a new object for the caller to delete, or null if the kind does
      // not fit.
      const std::unique_ptr<QORAnnPoint> point(holder.AsPoint());
      const std::unique_ptr<QORAnnLine> line(holder.AsLine());
      const std::unique_ptr<QORAnnCircle> circle(holder.AsCircle(0)), approximate(holder.AsCircle(1));
      EXPECT_EQ(point != nullptr, each.type == d3Point);
      EXPECT_EQ(line != nullptr, each.type == d3Line);
      EXPECT_EQ(circle != nullptr, each.isCircle);
      // This one is an assertion because the radius is read through the pointer next.
      ASSERT_EQ(approximate != nullptr, each.isApproximatelyCircle);
      if (approximate) {
        EXPECT_NEAR(approximate->GetRadius(), 8, 1e-6);
      }
    }
    EXPECT_EQ(QORModelerProbe::GetObjectCount(part), objects);
    // The number of containers may fall while the holders come and go, but it must not rise.
    EXPECT_LE(QORModelerProbe::GetContainerCount(), containers);
  }
  EXPECT_EQ(GetReportCount(), 0);
}

// The distance is measured to the foot of the perpendicular, which must lie on the line itself.
// The optional last argument tells which end is nearer, 1 for the start and 2 for the end.
TEST_F(GeometryTest, TellsHowFarAPointIs) {
  const QORAnn3DGeometry line(QORAnnLine({0, 0, 0}, {10, 0, 0}, now)), point(QORAnnPoint({1, 2, 2}, now)), empty;
  double distance;
  int end = 0;
  // The foot is at x = 3, which is 3 from the start and 7 from the end, so the answer is end 1.
  EXPECT_EQ(line.DistanceWithPoint({3, 4, 0}, distance, &end), S_OK);
  EXPECT_NEAR(distance, 4, 1e-12);
  EXPECT_EQ(end, 1);
  EXPECT_EQ(line.DistanceWithPoint({8, 0, 3}, distance, &end), S_OK);
  EXPECT_EQ(end, 2);
  EXPECT_EQ(point.DistanceWithPoint({}, distance, nullptr), S_OK);
  EXPECT_NEAR(distance, 3, 1e-12);
  EXPECT_EQ(line.DistanceWithPoint({-3, 4, 0}, distance, &end), E_UNEXPECTED) << "it has no foot there";
  // A failed call sets the distance to -1, so the 3 from the check before does not linger.
  EXPECT_EQ(distance, -1);
  EXPECT_EQ(empty.DistanceWithPoint({}, distance, nullptr), E_UNEXPECTED);

  QORAnn2DGeometry seen;
  // An empty holder answers E_FAIL here, but E_UNEXPECTED when asked for a distance.
  EXPECT_EQ(empty.GetLength(distance), E_FAIL);
  EXPECT_EQ(empty.ProjectOnPlane({}, seen), E_FAIL);
  EXPECT_FALSE(empty.GetGeometry(part));
  EXPECT_FALSE(empty.AsCircle(1));
}

TEST_F(GeometryTest, ADrawingElementIsTakenWhereItLiesInSpace) {
  const Scene scene;
  const QORMathPlane side({5, 0, 0}, {0, 1, 0}, {0, 0, 1});
  const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Side view", side);
  const QORI2DWFFactory_var elements = view;
  const double first[] = {1, 2}, second[] = {4, 6};
  const QORIDrwAccessContainer_var access = scene.GetContainer();
  const QORGeoFactory_var drawing = access->GetGeoFactory();

  // The sheet is no geometric element, so its holder stays undefined instead of failing.
  const QORAnn3DGeometry circle(elements->CreateCircle(first, 3), now), line(elements->CreateLine(first, second), now),
      point(elements->CreatePoint(first), now), none(scene.sheet, now);
  // Circles and lines of a drawing arrive as general curves, not as their own kinds. The circle is
  // therefore asked for with the approximate conversion.
  EXPECT_EQ(circle.GetGeometryType(), d3Curve);
  EXPECT_TRUE(circle.IsIncluded(side));
  const std::unique_ptr<QORAnnCircle> wrapped(circle.AsCircle(1));
  ASSERT_TRUE(wrapped);
  // The view maps (x, y) to (5, x, y), so the centre (1, 2) lands at (5, 1, 2).
  ExpectNear(wrapped->GetCenter(), {5, 1, 2});
  EXPECT_EQ(line.GetGeometryType(), d3Curve);
  EXPECT_TRUE(line.IsIncluded(side));
  EXPECT_TRUE(line.IsIncluded(QORMathPlane({5, 1, 2}, {1, 0, 0}, {0, 3, 4})));  // a straight one lies in many planes
  // The line runs along (0, 3, 4), so a plane spanned by (0, 3, 5) only touches it at the start.
  EXPECT_FALSE(line.IsIncluded(QORMathPlane({5, 1, 2}, {1, 0, 0}, {0, 3, 5})));
  ExpectNear(line.GetObject()->GetEndPoint(), {5, 4, 6});
  EXPECT_EQ(point.GetGeometryType(), d3Point);
  ExpectNear(point.GetObject()->GetEndPoint(), {5, 1, 2});
  EXPECT_EQ(none.GetGeometryType(), d3Undef);
  // The holders are still alive, yet they may not keep any helper geometry in the drawing's
  // container.
  EXPECT_EQ(QORModelerProbe::GetObjectCount(drawing), 0);
}
