// The value that carries any 2D geometry from one part of the library to the next.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <memory>
#include <random>
#include <string>

#include "host/modeler/factory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "tests/geometry_2d/places.h"
#include "tests/scene.h"

namespace {

// Puts 2D elements into a QORAnn2DGeometry and checks that the answers survive the packing: type,
// wrapper class, distance, parameter, identity, side, normal and reference point. Line and Arc
// build wrappers straight from coordinates, so most tests need no drawing. The two tests that take
// elements from a Scene close its document once they have finished with it. An empty holder is
// tried alongside the filled ones, because it has to report a failure or a neutral value instead
// of reaching for an object it does not have.
const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

QORAnn2DGeometry Line(QORMathPoint2D start, QORMathPoint2D end) { return QORAnnLine2D(start, end, now); }
// The start vector gives both the radius and the place where the arc begins: {5, 0} is radius 5,
// starting at the right. A sweep of 0 stands for the whole circle, and a positive one runs
// counterclockwise, so QORPI from {5, 0} is the upper half.
QORAnn2DGeometry Arc(QORMathPoint2D centre, QORMathVector2D start, double sweep) {
  return QORAnnCircle2D(QORAnnPoint2D(centre, now), start, sweep, now);
}

// An element of an application, with a place and two axes.
class CentreMark : public QORImplements<IDMPoint2D, IDMLine2D, IDMCircle2D> {
  QOR_CLASS(CentreMark, QORBaseUnknown, QORImplementation)
 public:
  HRESULT GetPointData(double* xy) override { return SetXY(xy, 3, 4); }
  HRESULT GetLineData(double* origin, double* direction) override {
    // The comma operator runs both calls and returns the result of the second. The line y = 4
    // passes through the place (3, 4).
    return SetXY(origin, 0, 4), SetXY(direction, 1, 0);
  }
  // The circle has the same centre as the point, so a selection point of (3, 4) alone could not
  // tell which of the two was taken.
  HRESULT GetCircleData(double* centre, double* radius) override { return *radius = 5, SetXY(centre, 3, 4); }

 private:
  static HRESULT SetXY(double* xy, double x, double y) { return xy[0] = x, xy[1] = y, S_OK; }
};

}  // namespace

TEST(Holder, TakesEachElementOfADrawingAsWhatItIs) {
  const Scene scene;
  const QORI2DWFFactory_var factory = scene.view;
  const double centre[] = {1, 2}, major[] = {4, 0}, points[] = {0, 0, 3, 4, 6, 0};
  QORBaseUnknown_var origin, horizontal, vertical;
  scene.view->GetSketch()->GetAxisSystem(origin, horizontal, vertical);
  const struct {
    QORBaseUnknown_var element;
    QORAnn2DType type;
    const char* wrapper;
    QORMathPoint2D pick;  // when nobody picked
  } cases[] = {
      {factory->CreatePoint(centre), d2Point, "QORAnnPoint2D", {1, 2}},
      {scene.Line({1, 2}, {3, 4}), d2Line, "QORAnnLine2D", {1, 2}},
      {scene.Line({1, 2}, {1.0005, 2}), d2Point, "QORAnnPoint2D", {1, 2}},
      {horizontal, d2Line, "QORAnnAxis2D", {0, 0}},
      {scene.Circle({1, 2}, 3), d2Circle, "QORAnnCircle2D", {1, 2}},
      {scene.Circle({1, 2}, 0.0005), d2Point, "QORAnnPoint2D", {1, 2}},
      {factory->CreateEllipse(centre, major, 0.5), d2Ellipse, "QORAnnEllipse2D", {1, 2}},
      {factory->CreateSpline(3, points), d2Curve, "QORAnnCurve2D", {0, 0}},
      {QORBaseUnknown_var(scene.sheet), d2Undef, "", {0, 0}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.wrapper);
    const QORAnn2DGeometry held(each.element, now);
    // The questions below go to the copy, so a copy that lost the type or the wrapper class would
    // fail here too.
    const QORAnn2DGeometry copy = held;
    EXPECT_EQ(copy.GetGeometryType(), each.type);
    EXPECT_EQ(std::string(copy.GetObject() ? copy.GetObject()->IsA() : ""), each.wrapper);
    ExpectNear(copy.GetDefaultSelectionPt(), each.pick);

    // The modeler's form of it leads to the same geometry.
    QORPCurve_var curve;
    // The order of the enumeration matters: the type is tested first and keeps the undefined
    // holder, whose object is null, away from the call. An element that yields no curve is passed
    // over without a failure.
    if (each.type >= d2Line && SUCCEEDED(held.GetObject()->GetProjectedPCurve(curve))) {
      EXPECT_EQ(QORAnn2DGeometry(curve, now).IsIdentical(held), S_OK);
    }
  }
  QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close();
}

TEST(Holder, TakesAnElementThatIsSeveralThingsAsAPoint) {
  const QORBaseUnknown_var mark = QORVar<CentreMark>::Adopt(new CentreMark);
  const QORAnn2DGeometry held(mark, now);
  // The point wins over the line and the circle that the same element also offers.
  EXPECT_EQ(held.GetGeometryType(), d2Point);
  ExpectNear(held.GetDefaultSelectionPt(), {3, 4});
}

TEST(Holder, KeepsTheExactClassOfALine) {
  const double from[] = {-5, 0}, to[] = {5, 0};
  QORAnn2DGeometry held = QORAnnExtLine2D({0, 0}, {5, 0}, from, to, now);
  // The caller owns what AsLine returns, hence the unique_ptr. It has to keep its dynamic class: a
  // copy made as a plain QORAnnLine2D would lose the longer extent from -5 to 5 that the derived
  // line was given.
  const std::unique_ptr<QORAnnLine2D> line(held.AsLine());
  ASSERT_TRUE(line);
  EXPECT_STREQ(line->IsA(), "QORAnnExtLine2D");
  EXPECT_EQ(held.AsCircle(), nullptr);
  // Assigning an empty holder drops the line, after which the cast has to give null.
  held = QORAnn2DGeometry();
  EXPECT_EQ(held.GetGeometryType(), d2Undef);
  EXPECT_EQ(held.AsLine(), nullptr);
}

TEST(Holder, MeasuresBetweenAnyTwoElements) {
  const QORAnn2DGeometry origin = QORAnnPoint2D(0, 0, now), point = QORAnnPoint2D(3, 4, now);
  const QORAnn2DGeometry line = Line({-10, 12}, {10, 12}), circle = Arc({0, 0}, {5, 0}, 0);
  const QORAnn2DGeometry ellipse = QORAnnEllipse2D(QORAnnPoint2D(20, 0, now), 10, 5, {1, 0}, 0, QOR2PI, now);
  const struct {
    const QORAnn2DGeometry &first, &second;
    // Zero marks the pair whose distance is not written down; the other distances follow from the
    // figures, such as 12 - 5 = 7 from the line to the circle and (20 - 10) - 5 = 5 from the
    // circle to the ellipse.
    double distance;
    QORMathPoint2D onFirst, onSecond;
  } cases[] = {{origin, point, 5, {0, 0}, {3, 4}},
               {origin, line, 12, {0, 0}, {0, 12}},
               {line, circle, 7, {0, 12}, {0, 5}},
               {circle, ellipse, 5, {5, 0}, {10, 0}},
               {ellipse, point, 0, {}, {3, 4}}};
  for (const auto& each : cases) {
    QORMathPoint2D onFirst, onSecond;
    double distance;
    ASSERT_EQ(each.first.GetMinDistance(each.second, onFirst, onSecond, distance), S_OK);
    if (each.distance > 0) {
      EXPECT_NEAR(distance, each.distance, 1e-9);
      // Places get a wider tolerance than distances: near a minimum the distance changes only with
      // the square of a shift along the curve, so it fixes the place less sharply.
      ExpectNear(onFirst, each.onFirst, 1e-7);
    }
    ExpectNear(onSecond, each.onSecond, 1e-7);
    // This holds for the unmarked pair as well: the distance must be the one between the two
    // places returned.
    EXPECT_NEAR(onFirst.DistanceTo(onSecond), distance, 1e-9);
  }
  QORMathPoint2D unused;
  double distance;
  EXPECT_EQ(origin.GetMinDistance(QORAnn2DGeometry(), unused, unused, distance), E_FAIL);
  // The variable had no value before the call, so the -1 is written by the failing call itself.
  EXPECT_EQ(distance, -1);
}

TEST(Holder, FindsNoPlacesNearerThanTheNearest) {
  // The fixed seed repeats the same elements on every run of one build. Another standard library
  // or compiler may draw others, since the distribution and the order of constructor arguments are
  // left to them.
  std::mt19937 random(1);
  const auto among = [&random](double low, double high) {
    return std::uniform_real_distribution<double>(low, high)(random);
  };
  const auto anyElement = [&]() -> QORAnn2DGeometry {
    const QORMathPoint2D centre(among(-300, 300), among(-300, 300));
    // Sizes run from 1 to about 403, spread evenly by ratio, so small and large elements meet
    // equally often. About half of the sweeps are 0.
    const double angle = among(0, QOR2PI), size = std::exp(among(0, 6)), sweep = among(0, 1) < 0.5 ? 0 : among(0.1, 6);
    const QORMathVector2D way(size * std::cos(angle), size * std::sin(angle));
    switch (static_cast<int>(among(0, 3))) {
      case 0:
        return Line(centre, centre + way);
      case 1:
        return Arc(centre, way, sweep);
      default:
        // The ellipse takes a start and an end angle, not a sweep, so 0 has to become a full turn
        // here.
        return QORAnnEllipse2D(QORAnnPoint2D(centre, now), size, size * among(0.02, 1), way, 0, sweep ? sweep : QOR2PI,
                               now);
    }
  };
  for (int i = 0; i < 300; ++i) {
    SCOPED_TRACE(i);
    const QORAnn2DGeometry first = anyElement(), second = anyElement();
    QORMathPoint2D onFirst, onSecond;
    double distance;
    ASSERT_EQ(first.GetMinDistance(second, onFirst, onSecond, distance), S_OK);
    EXPECT_NEAR(onFirst.DistanceTo(onSecond), distance, 1e-9);
    // Two places at the right distance from each other prove nothing unless both also lie on their
    // elements.
    EXPECT_LT(first.GetObject()->DistanceWithPoint(onFirst), 1e-6);
    EXPECT_LT(second.GetObject()->DistanceWithPoint(onSecond), 1e-6);
    QORPCurve_var curve;
    ASSERT_EQ(first.GetObject()->GetProjectedPCurve(curve), S_OK);
    // The range of the curve is split into 400 equal steps, both ends included.
    const QORCrvParam start = curve->GetLimits().GetLow(), whole = curve->GetLimits().GetHigh() - start;
    // Walking the first element is enough: DistanceWithPoint already takes the nearest place of
    // the second. A search that stopped at a merely local minimum would be beaten by one of these
    // 401 samples.
    for (int k = 0; k <= 400; ++k)
      EXPECT_LT(distance, second.GetObject()->DistanceWithPoint(curve->EvalUV(start + k / 400.0 * whole)) + 1e-6);
  }
}

TEST(Holder, NumbersThePlacesOnAnElement) {
  const struct {
    QORAnn2DGeometry on;
    QORMathPoint2D point;
    // On a line the parameter is a share of the length, 5 of 10 giving 0.5; on an arc it is the
    // angle from the start. Places outside are held at the nearer end: (-3, 4) gets 0 and distance
    // 5 to the end, not 4 to the endless line.
    double param, distance;
    QORMathPoint2D place;
  } cases[] = {{Line({0, 0}, {10, 0}), {5, 7}, 0.5, 7, {5, 0}},
               {Line({0, 0}, {10, 0}), {-3, 4}, 0, 5, {0, 0}},
               {Arc({0, 0}, {5, 0}, 0), {0, 8}, QORPIBY2, 3, {0, 5}},
               {Arc({0, 0}, {5, 0}, 1), {5, -1}, 0, 1, {5, 0}}};
  for (const auto& [on, point, param, distance, place] : cases) {
    double foundParam, foundDistance;
    QORMathPoint2D foundPlace;
    ASSERT_EQ(on.GetAnnParamAtPoint(point, foundParam, foundDistance), S_OK);
    EXPECT_NEAR(foundParam, param, 1e-9);
    EXPECT_NEAR(foundDistance, distance, 1e-9);
    // The parameter just found is fed back, so both directions must share one numbering.
    ASSERT_EQ(on.GetPointAtAnnParam(foundParam, foundPlace), S_OK);
    ExpectNear(foundPlace, place);
  }
}

TEST(Holder, TellsElementsApart) {
  const QORAnn2DGeometry line = Line({0, 0}, {10, 0}), upper = Arc({0, 0}, {5, 0}, QORPI);
  // Direction does not count: swapped ends are still the same line.
  EXPECT_EQ(line.IsIdentical(Line({10, 0}, {0, 0})), S_OK);
  EXPECT_EQ(line.IsIdentical(Line({0, 0}, {9, 0})), S_FALSE);
  EXPECT_EQ(line.IsIdentical(QORAnnPoint2D(0, 0, now)), S_FALSE);
  EXPECT_EQ(upper.IsIdentical(Arc({0, 0}, {5, 0}, QORPI)), S_OK);
  EXPECT_EQ(upper.IsIdentical(Arc({0, 0}, {-5, 0}, QORPI)), S_FALSE);  // the other half of the circle
  // Two empty holders are not equal; the question itself is an error.
  EXPECT_EQ(QORAnn2DGeometry().IsIdentical(QORAnn2DGeometry()), E_UNEXPECTED);

  const Scene scene;
  const double points[] = {0, 0, 10, 5, 20, 0, 30, -5, 40, 0};
  QORAnnCurve2D cut(IDMCurve2D_var(QORI2DWFFactory_var(scene.view)->CreateSpline(5, points)), now);
  // Taken before the cut, so it keeps the full spline for the comparison below.
  const QORAnn2DGeometry whole = cut;
  ASSERT_EQ(cut.InnerRelimitation({0, 0}, {10, 5}, 1), S_OK);
  const QORAnn2DGeometry held = cut;
  EXPECT_EQ(held.IsIdentical(QORAnn2DGeometry(held)), S_OK);
  EXPECT_EQ(held.IsIdentical(whole), S_FALSE);
  QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close();

  // The line runs along x, so (0, 1) lies on its left and counts as positive seen with z upwards.
  // Turning the normal over changes the sign.
  EXPECT_EQ(line.SideSign({0, 1}, {0, 0, 1}), 1);
  EXPECT_EQ(line.SideSign({0, -1}, {0, 0, 1}), -1);
  EXPECT_EQ(line.SideSign({0, 1}, {0, 0, -1}), -1);
  EXPECT_EQ(QORAnn2DGeometry().SideSign({0, 1}, {0, 0, 1}), 0);

  QORMathVector2D normal;
  EXPECT_EQ(line.GetNormal(DrwDimLength, normal), S_OK);
  EXPECT_EQ(normal, QORMathVector2D(0, 1));
  // For a distance the result runs along the line itself, while for a length it stands across it.
  EXPECT_EQ(line.GetNormal(DrwDimDistance, normal), S_OK);
  EXPECT_EQ(normal, QORMathVector2D(1, 0));
  EXPECT_EQ(upper.GetNormal(DrwDimLength, normal), E_FAIL);
}

TEST(Holder, HasAReferencePointInTheMiddle) {
  const double left[] = {-2, 0};
  ExpectNear(Line({0, 0}, {10, 0}).GetReferencePt(nullptr), {5, 0});
  ExpectNear(Arc({0, 0}, {5, 0}, QORPI).GetReferencePt(nullptr), {0, 5});
  // With a place given, the nearest place of the arc replaces the middle: (-2, 0) leads to the end
  // (-5, 0).
  ExpectNear(Arc({0, 0}, {5, 0}, QORPI).GetReferencePt(left), {-5, 0});
  const QORAnn2DGeometry upper = QORAnnEllipse2D(QORAnnPoint2D(1, 2, now), 10, 5, {0, 1}, 0, QORPI, now);
  // The major axis points up, so a quarter turn on from it lies to the left, at the minor radius
  // 5.
  ExpectNear(upper.GetReferencePt(nullptr), {1 - 5, 2});
  EXPECT_EQ(QORAnn2DGeometry().GetReferencePt(nullptr).x, std::numeric_limits<double>::max());
}
