// Curves and what is computed with them: exact for lines, circles and ellipses, to 1e-9 for free-form curves.
#include <gtest/gtest.h>

#include <cmath>

#include "host/modeler/body_builder.h"
#include "host/modeler/operators.h"

namespace {

// Both are absolute tolerances. EXPECT_NEAR compares plain differences, so they suit the sizes
// used here, mostly some tens of units.
constexpr double exact = 1e-12, freeForm = 1e-9;

// GoogleTest builds a fresh fixture for each test, so a curve whose limits one test changes is not
// seen by another. The destructor closes the container while its handle still exists, since
// members are destroyed only after the destructor's body has run.
class CurveTest : public testing::Test {
 protected:
  ~CurveTest() override { QORClosePXMContainer(container); }

  // With a height other than 0 the second and fourth points leave the plane of the other three, so
  // the curve lies in no plane. With 0 it is given the same points as FlatWave.
  QORCurve_var Wave(double height = 0) {
    return container->CreateSpline({{0, 0, 0}, {10, 8, height}, {20, -3, 0}, {30, 5, 2 * height}, {40, 0, 0}});
  }
  QORPCurve_var FlatWave() { return container->CreatePSpline({{0, 0}, {10, 8}, {20, -3}, {30, 5}, {40, 0}}); }
  QORPCurve_var Loop() { return container->CreatePSpline({{10, 0}, {2, 9}, {-12, 1}, {0, -6}}, 1); }

  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORMathPlane front;  // XY
  const QORMathPlane side{{0, 0, 0}, QORMathVector(0, 1, 0), QORMathVector(0, 0, 1)};
  // Its first axis is that of space, the second is turned by 1 radian. Seen from the front,
  // lengths along the first axis keep their size and those along the second shrink by cos(1),
  // about 0.54.
  const QORMathPlane tilted{{3, 1, 2}, QORMathVector(1, 0, 0), QORMathVector(0, std::cos(1), std::sin(1))};
};

// Gives the parameter at a share of the current limits: 0 is the low end, 1 the high end. The same
// share on two curves means matching places only where both run through their parameters alike, as
// a curve and its parallel must.
double At(const QORCurve_var& curve, double share) {
  const QORCrvLimits limits = curve->GetLimits();
  return limits.GetLow().GetParam() + share * (limits.GetHigh().GetParam() - limits.GetLow().GetParam());
}

}  // namespace

TEST_F(CurveTest, LimitsAreSetAsDimensionsNeedThem) {
  struct Case {
    const char* what;
    QORCurve_var curve;
    QORCrvLimits set, expected;
  };
  // SetLimits changes the curve itself, so each row has a curve of its own. With a turn of about
  // 6.283, limits 4 and 1 on this closed circle become 4 and 7.283, while the open arc in the next
  // row just has 2 and 1 put in order.
  const QORCurve_var circle = container->CreateCircle(5, front);
  const Case cases[] = {
      {"closed conic, exchanged: a turn is added", circle, {4, 1}, {4, 1 + QOR2PI}},
      {"open conic, exchanged", container->CreateCircle(5, front, 0, 3), {2, 1}, {1, 2}},
      {"conic across its start", container->CreateCircle(5, front), {5, 8}, {5, 8}},
      {"more than a turn", container->CreateEllipse(5, 2, front), {1, 20}, {1, 1 + QOR2PI}},
      {"line, exchanged", container->CreateLine(QORMathPoint(), QORMathPoint(9, 0, 0)), {7, 2}, {2, 7}},
      {"line beyond all drawings", container->CreateLine(QORMathPoint(), QORMathPoint(9, 0, 0)), {0, 9e9}, {0, 2e8}},
      {"spline, cut back to its own", Wave(), {-1, 1e9}, Wave()->GetMaxLimits()},
  };
  for (const Case& each : cases) {
    each.curve->SetLimits(each.set);
    // Near 2e8 neighbouring doubles are about 3e-8 apart, so for the line that is cut back this
    // tolerance demands exactly the expected number.
    EXPECT_NEAR(each.curve->GetLimits().GetLow().GetParam(), each.expected.GetLow().GetParam(), exact) << each.what;
    EXPECT_NEAR(each.curve->GetLimits().GetHigh().GetParam(), each.expected.GetHigh().GetParam(), exact) << each.what;
  }
}

TEST_F(CurveTest, AnEllipseTakesItsRadiiInAnyOrder) {
  // The larger radius lies along the second axis here, yet the angles 0 and 1 still count from the
  // first radius given: the arc starts at (2, 0). The ellipse is asked for its own start angle
  // because that need not be the 0 passed in.
  const QOREllipse_var upright = container->CreateEllipse(2, 5, front, 0, 1);
  EXPECT_EQ(upright->GetMajorRadius(), 5);
  EXPECT_NEAR(upright->EvalPoint(upright->GetStartAngle()).DistanceTo({2, 0, 0}), 0, exact);
  EXPECT_NEAR(upright->EvalPoint(upright->GetEndAngle()).DistanceTo({2 * std::cos(1), 5 * std::sin(1), 0}), 0, exact);
  const QORPEllipse_var flat = container->CreatePEllipse(2, 5, {1, 1}, 0, 0, 1);
  EXPECT_NEAR(flat->EvalUV(flat->GetStartAngle()).DistanceTo({3, 1}), 0, exact);
}

// Two searches are checked against each other's weak side: feet must be square to the curve but
// may be missing, while the nearest place must exist and may be an end, where nothing need be
// square.
TEST_F(CurveTest, EveryFootStandsSquareAndTheNearestPlaceIsFound) {
  QORCurve_var shallow = container->CreateEllipse(9, 4, front, 0.2, 5.5);
  const QORCurve_var curves[] = {container->CreateLine(QORMathPoint(-3, 1, 0), QORMathPoint(20, 9, 4)),
                                 container->CreateCircle(7, tilted, 5, 9),
                                 container->CreateEllipse(9, 4, tilted),
                                 shallow,
                                 Wave(3),
                                 Loop(),
                                 container->CreatePCircle(4, {2, 2}, 1, 3)};
  for (const QORCurve_var& curve : curves)
    for (int i = 0; i < 60; ++i) {
      // Remainders scatter the points in the same way on each run: x from -15 to 37, y from -9 to
      // 9, z from -2 to 2. For i = 1 this gives (22, -5, 0).
      const QORMathPoint point(-15 + (i * 37) % 53, -9 + (i * 23) % 19, (i * 7) % 5 - 2);
      for (const QORCurveFoot& foot : QORCreateProjection(point, curve)) {
        QORMathPoint place;
        QORMathVector tangent;
        curve->Eval(foot.param, &place, &tangent);
        // The tangent is made a direction first, so the product is a length along the curve and
        // does not grow with the speed of the parameter.
        EXPECT_NEAR((place - point) * QORMathDirection(tangent), 0, freeForm) << curve->IsA() << " from point " << i;
        EXPECT_NEAR(place.DistanceTo(point), foot.distance, exact);
      }
      double distance, sampled = INFINITY;
      QORCrvParam param;
      ASSERT_EQ(QORCreateDistanceMin(point, curve, distance, param), 1);
      // Shows that the distance is really reached at the returned parameter. Without it, a result
      // that is too small would pass the comparison with the samples below.
      EXPECT_NEAR(curve->EvalPoint(param).DistanceTo(point), distance, exact);
      for (int k = 0; k <= 1000; ++k)
        sampled = std::min(sampled, curve->EvalPoint(At(curve, k / 1000.0)).DistanceTo(point));
      // The comparison goes one way only, because a sample can miss the nearest place but never
      // lie nearer than it. Samples 0 and 1000 are the ends, so a minimum at an end is covered
      // too.
      EXPECT_LE(distance, sampled + exact) << curve->IsA() << " from point " << i;
    }
}

TEST_F(CurveTest, FeetOfSpecialPlaces) {
  const QORCurve_var circle = container->CreateCircle(5, front, 1, 4);
  // From the centre each place of the arc is a foot at the same distance. Just one is expected, at
  // the start of the limits, instead of an endless choice or none.
  const auto ofCentre = QORCreateProjection({0, 0, 0}, circle);
  ASSERT_EQ(ofCentre.size(), 1u);
  EXPECT_EQ(ofCentre[0].param.GetParam(), 1);
  EXPECT_EQ(ofCentre[0].distance, 5);

  // Along a direction: where the line through the point meets the curve, behind it too.
  const QORMathDirection up(0, 1, 0);
  // The line x = 3 meets the circle at y = 4 and y = -4, which are 24 and 16 from the point. The
  // farther one comes first because feet follow the parameter: its angle is about 0.93, the
  // other's about 5.36.
  const auto met = QORCreateProjection({3, -20, 0}, container->CreateCircle(5, front), &up);
  ASSERT_EQ(met.size(), 2u);
  EXPECT_NEAR(met[0].distance, 24, exact);
  EXPECT_NEAR(met[1].distance, 16, exact);

  // An end is no foot unless the point stands square to it.
  const QORCurve_var line = container->CreateLine(QORMathPoint(), QORMathPoint(10, 0, 0));
  // The perpendicular from this point falls at x = -1, before the line starts. From x = 0 it falls
  // exactly on the start, which does count.
  EXPECT_TRUE(QORCreateProjection({-1, 3, 0}, line).empty());
  EXPECT_EQ(QORCreateProjection({0, 3, 0}, line).size(), 1u);
  // Unless it lies beyond the end by less than the modeler's tolerance.
  EXPECT_TRUE(QORCreateProjection({10.005, 3, 0}, line).empty());
  // The points lie 5e-4 past the end, half of the container's 0.001, and the foot must then be the
  // high limit itself, with no rounding. It is looked for at the back of the list, since a curve
  // may have other feet at lower parameters.
  for (const QORCurve_var& curve : {line, QORCurve_var(container->CreateCircle(5, front, 0, 1)), Wave()}) {
    QORMathPoint end;
    QORMathVector along;
    curve->Eval(curve->GetLimits().GetHigh(), &end, &along);
    const QORMathDirection onwards(along);
    ASSERT_FALSE(QORCreateProjection(end + onwards * 5e-4, curve).empty()) << curve->IsA();
    EXPECT_EQ(QORCreateProjection(end + onwards * 5e-4, curve).back().param, curve->GetLimits().GetHigh());
  }
}

TEST_F(CurveTest, ProjectionOnAPlaneKeepsLinesAndConics) {
  struct Case {
    const char* what;
    QORCurve_var curve;
    const QORMathPlane& plane;
    const char* kind;
    double size;  // length of a line, major radius of a conic
  };
  // Used to make an ellipse look round: its major axis of 5 leans by 1 radian and appears as 5 *
  // 0.54 = 2.70, just as long as the minor axis, which lies level and keeps its length.
  const double shrink = std::cos(1);
  // Seen edge-on, a circle becomes the line its places sweep, not the line between its ends. For
  // the arc from 0 to 3, y = 5 sin(t) rises from 0 to 5 and falls back to about 0.71, so the
  // length is 5.
  const Case cases[] = {
      {"line", container->CreateLine(QORMathPoint(1, 2, 3), QORMathPoint(4, 6, 9)), front, "QORPLine", 5},
      {"line seen end-on", container->CreateLine(QORMathPoint(1, 2, 3), QORMathPoint(9, 2, 3)), side, "QORPLine", 0},
      {"circle", container->CreateCircle(5, front), front, "QORPCircle", 5},
      {"circle seen from its back",
       container->CreateCircle(5, {{1, 1, 1}, QORMathVector(0, 1, 0), QORMathVector(1, 0, 0)}, 1, 2), front,
       "QORPCircle", 5},
      {"circle seen edge-on", container->CreateCircle(5, front), side, "QORPLine", 10},
      {"arc seen edge-on, back and forth", container->CreateCircle(5, front, 0, 3), side, "QORPLine", 5},
      {"oblique circle", container->CreateCircle(5, tilted, 1, 4), front, "QORPEllipse", 5},
      {"oblique ellipse that looks round",
       container->CreateEllipse(5, 5 * shrink,
                                {{0, 0, 0}, QORMathVector(0, shrink, std::sin(1)), QORMathVector(1, 0, 0)}),
       front, "QORPCircle", 5 * shrink},
      {"spline", Wave(6), tilted, "QORPCurve", 0},
  };
  for (const Case& each : cases) {
    QORListValQORBaseUnknown_var found;
    ASSERT_EQ(QORCreateProjection(container, each.curve, each.plane, found), 1) << each.what;
    // Lists of the modeler count from 1. The assignment asks the object for its curve side, and
    // the handle tests below likewise come out empty when the curve is of another kind, so a
    // spline passes through them unmeasured.
    const QORPCurve_var flat = found[1];
    EXPECT_STREQ(flat->IsA(), each.kind) << each.what;
    const QORCrvLimits limits = flat->GetLimits();
    if (const QORPLine_var line = flat) {
      EXPECT_NEAR(flat->EvalUV(limits.GetLow()).DistanceTo(flat->EvalUV(limits.GetHigh())), each.size, exact)
          << each.what;
    } else if (const QORPCircle_var circle = flat) {
      EXPECT_NEAR(circle->GetRadius(), each.size, exact) << each.what;
    } else if (const QORPEllipse_var ellipse = flat) {
      EXPECT_NEAR(ellipse->GetMajorRadius(), each.size, exact) << each.what;
    }
    // Each sampled place of the source is dropped onto the plane and must lie on the flat curve.
    // This alone would let a result that runs on too far pass; the sizes above catch that for
    // lines.
    for (int i = 0; i <= 20; ++i) {
      double u, v;
      each.plane.Project(each.curve->EvalPoint(At(each.curve, i / 20.0)), u, v);
      double distance;
      QORCrvParam param;
      QORCreateDistanceMin(each.plane.EvalPoint(u, v), flat, distance, param);
      EXPECT_NEAR(distance, 0, 1e-10) << each.what << " at " << i;
    }
  }
}

TEST_F(CurveTest, PlaneCurvesMeetWhereTheyCross) {
  const auto line = [&](double x1, double y1, double x2, double y2) -> QORPCurve_var {
    return container->CreatePLine({x1, y1}, {x2, y2});
  };
  struct Case {
    const char* what;
    QORPCurve_var first, second;
    // A stretch that both curves share counts as one segment, and its ends are not reported again
    // as points.
    std::size_t points, segments;
  };
  // Two rows use the same circles. Their centres are about 51.8 apart, between 67.5 - 22 and 67.5
  // + 22, so they cross twice, at about 0.12 and 0.65 on the large one. The arc ends at 0.3 and
  // keeps only the first crossing.
  const Case cases[] = {
      {"two lines", line(0, 0, 10, 10), line(0, 8, 10, 2), 1, 0},
      {"lines that only meet extended", line(0, 0, 3, 3), line(0, 8, 10, 2), 0, 0},
      {"end on a line", line(0, 0, 10, 0), line(5, 0, 5, 9), 1, 0},
      {"overlapping lines", line(0, 0, 10, 0), line(4, 0, 20, 0), 0, 1},
      {"line through a circle", line(-9, 1, 9, 1), container->CreatePCircle(5, {0, 0}, 0, QOR2PI), 2, 0},
      {"line through an arc", line(-9, 1, 9, 1), container->CreatePCircle(5, {0, 0}, -1, 1), 1, 0},
      {"tangent", line(-9, 5, 9, 5), container->CreatePCircle(5, {0, 0}, 0, QOR2PI), 1, 0},
      {"ellipse and circle", container->CreatePEllipse(9, 3, {0, 0}, 0.4, 0, QOR2PI),
       container->CreatePCircle(5, {0, 0}, 0, QOR2PI), 4, 0},
      {"line through a spline", line(0, 1, 40, 1.5), FlatWave(), 4, 0},
      {"circles that cross", container->CreatePCircle(67.5, {0, 0}, 0, QOR2PI),
       container->CreatePCircle(22, {48, 19.5}, 0, QOR2PI), 2, 0},
      {"arc through a circle", container->CreatePCircle(67.5, {0, 0}, 0, 0.3),
       container->CreatePCircle(22, {48, 19.5}, 0, QOR2PI), 1, 0},
      {"one circle twice", container->CreatePCircle(5, {0, 0}, 0, QOR2PI),
       container->CreatePCircle(5, {0, 0}, 0, QOR2PI), 0, 1},
  };
  for (const Case& each : cases) {
    const QORIntersection met = QORCreateIntersection(each.first, each.second);
    EXPECT_EQ(met.points.size(), each.points) << each.what;
    EXPECT_EQ(met.segments.size(), each.segments) << each.what;
    EXPECT_TRUE(std::is_sorted(met.params.begin(), met.params.end())) << each.what;
    for (const QORMathPoint& point : met.points)
      for (const QORPCurve_var& curve : {each.first, each.second}) {
        double distance;
        QORCrvParam param;
        QORCreateDistanceMin(point, curve, distance, param);
        // Where curves merely touch, two solutions fall together and are found less sharply than a
        // crossing, hence the wider 1e-7. Wrapping the name in std::string makes this compare the
        // text instead of two addresses.
        EXPECT_NEAR(distance, 0, each.what == std::string("tangent") ? 1e-7 : freeForm) << each.what;
      }
  }
  // Index 3 is the row with the overlapping lines, so a row added above it must move this index
  // along. The lines cover x from 0 to 10 and from 4 to 20 and share 4 to 10.
  const auto overlap = QORCreateIntersection(cases[3].first, cases[3].second).segments[0];
  EXPECT_NEAR(overlap.first.x, 4, freeForm);
  EXPECT_NEAR(overlap.second.x, 10, freeForm);
}

TEST_F(CurveTest, ALineInSpaceMeetsCurvesAndSurfaces) {
  // Stands at (3, 4), and 3² + 4² = 5², so it touches the circle of radius 5 in one point and lies
  // wholly in the cylinder of that radius. The other line, at y = 3, crosses both at x = -4 and x
  // = 4.
  const QORMathLine up(QORMathPoint(3, 4, -50), QORMathVector(0, 0, 1));
  const QORMathLine across(QORMathPoint(-50, 3, 0), QORMathVector(1, 0, 0));
  EXPECT_EQ(QORCreateIntersection(container->CreateCircle(5, front), up).points.size(), 1u);
  EXPECT_EQ(QORCreateIntersection(container->CreateCircle(5, front), across).points.size(), 2u);
  EXPECT_EQ(QORCreateIntersection(container->CreateCircle(2, front), across).points.size(), 0u);
  EXPECT_EQ(QORCreateIntersection(Wave(), across).points.size(), 4u);
  const QORCurve_var along = container->CreateLine(QORMathPoint(1, 3, 0), QORMathPoint(9, 3, 0));
  EXPECT_EQ(QORCreateIntersection(along, across).segments.size(), 1u);

  // The second line runs at z = 0, right on the lower rim of this cylinder, so the two hits also
  // show that the border belongs to the surface.
  const QORSurface_var cylinder = container->CreateCylinder(QORMathAxis(), 5, 0, 10, 0, QOR2PI);
  const auto pierced = QORCreateIntersection(cylinder, across);
  ASSERT_EQ(pierced.points.size(), 2u);
  // Hits come in the order of the line's direction: it starts at x = -50 and reaches -4 before 4.
  EXPECT_NEAR(pierced.points[0].DistanceTo({-4, 3, 0}), 0, freeForm);
  // A line that lies in the surface.
  EXPECT_EQ(QORCreateIntersection(cylinder, up).segments.size(), 1u);
  EXPECT_EQ(QORCreateIntersection(container->CreatePlane(front), across).segments.size(), 1u);
}

TEST_F(CurveTest, NearestPlacesOfTwoCurves) {
  double toEllipse;
  QORCrvParam foot;
  // Distance from the centre of the hole to the ellipse, found by the search from a point. The
  // hole has radius 8, so the search between two curves must give exactly 8 less.
  QORCreateDistanceMin(QORMathPoint(76, 86, 0), container->CreateEllipse(200, 69, front), toEllipse, foot);
  struct Case {
    const char* what;
    QORCurve_var first, second;
    double distance;
  };
  // The nearest places may be ends. The arc up to 30 degrees reaches only y = 2.5, which leaves
  // 5.5 to the line at 8. The arcs that bulge away are 25 apart at their middles, where a common
  // normal stands, but 5 + 17.32 = 22.32 at their ends. The hole's equal limits 0 and 0 must mean
  // the whole circle, as its nearest place faces the ellipse.
  const Case cases[] = {
      {"skew lines", container->CreateLine(QORMathPoint(-9, 0, 0), QORMathPoint(9, 0, 0)),
       container->CreateLine(QORMathPoint(0, -9, 4), QORMathPoint(0, 9, 4)), 4},
      {"line and circle", container->CreateLine(QORMathPoint(-9, 8, 0), QORMathPoint(9, 8, 0)),
       container->CreateCircle(5, front), 3},
      {"end of an arc", container->CreateLine(QORMathPoint(-9, 8, 0), QORMathPoint(9, 8, 0)),
       container->CreateCircle(5, front, 0, QORPI / 6), 5.5},
      {"line of length 0", container->CreatePLine({8, 0}, {8, 0}), container->CreateCircle(5, front), 3},
      {"arcs that bulge away from each other", container->CreateCircle(10, front, QORPI / 3, 2 * QORPI / 3),
       container->CreatePCircle(10, {0, -5}, -2 * QORPI / 3, -QORPI / 3), 5 + 20 * std::sin(QORPI / 3)},
      {"hole beside an ellipse", container->CreateEllipse(200, 69, front), container->CreatePCircle(8, {76, 86}, 0, 0),
       toEllipse - 8},
      {"crossing", Wave(), container->CreateLine(QORMathPoint(5, -9, 0), QORMathPoint(5, 20, 0)), 0},
  };
  for (const Case& each : cases) {
    double distance;
    QORCrvParam onFirst, onSecond;
    ASSERT_EQ(QORCreateDistanceMin(each.first, each.second, distance, onFirst, onSecond), 1) << each.what;
    EXPECT_NEAR(distance, each.distance, freeForm) << each.what;
    EXPECT_NEAR(each.first->EvalPoint(onFirst).DistanceTo(each.second->EvalPoint(onSecond)), distance, exact)
        << each.what;
  }
  QORCrvParam farthest;
  const QORMathLine base(QORMathPoint(), QORMathVector(1, 0, 0));
  // The arc's farthest place from the x axis is its top, at a quarter turn, well inside the limits
  // 0.5 and 2.5. Both ends lie lower.
  ASSERT_EQ(CreateDeviationLnCrv(base, container->CreateCircle(5, front, 0.5, 2.5), farthest), 1);
  EXPECT_NEAR(farthest.GetParam(), QORPIBY2, freeForm);
}

TEST_F(CurveTest, TangencyPointsComeByParameter) {
  const QORMathDirection level(1, 0, 0);
  struct Case {
    const char* what;
    QORPCurve_var curve;
    std::vector<double> heights;
  };
  // The order follows the parameter, not the height: a circle that starts at 3 radians meets its
  // bottom at 4.71 before its top at 7.85. The turned ellipse touches right at its start, which is
  // also its end, and that place is listed once. A line along the direction touches everywhere and
  // yields nothing.
  const Case cases[] = {
      {"circle", container->CreatePCircle(5, {0, 1}, 0, QOR2PI), {6, -4}},
      {"circle that starts elsewhere", container->CreatePCircle(5, {0, 1}, 3, 3 + QOR2PI), {-4, 6}},
      {"arc", container->CreatePCircle(5, {0, 1}, 0, 3), {6}},
      {"turned ellipse", container->CreatePEllipse(5, 2, {0, 0}, QORPIBY2, 0, QOR2PI), {5, -5}},
      {"line", container->CreatePLine({0, 0}, {9, 0}), {}},
  };
  for (const Case& each : cases) {
    const auto points = QORDynCreateExtractSameTangent(each.curve, level);
    ASSERT_EQ(points.size(), each.heights.size()) << each.what;
    for (std::size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(points[i].y, each.heights[i], exact) << each.what;
  }
  const auto crests = QORDynCreateExtractSameTangent(FlatWave(), level);
  ASSERT_EQ(crests.size(), 3u);
  EXPECT_TRUE(crests[0].x < crests[1].x && crests[1].x < crests[2].x);
  EXPECT_EQ(QORDynCreateExtractSameTangent(Loop(), level).size(), 2u);
}

TEST_F(CurveTest, AParallelKeepsItsDistanceOrIsRefused) {
  struct Case {
    const char* what;
    QORPCurve_var curve;
    double offset;
    bool possible;
  };
  // An inward parallel exists only while the offset stays below the smallest radius of curvature.
  // For the ellipse that is 5² / 10 = 2.5, so 2.4 is possible and 2.6 is not. For the arc it is
  // the radius 5, which 6 exceeds.
  const Case cases[] = {
      {"line", container->CreatePLine({0, 0}, {10, 5}), 3, true},
      {"arc, outwards", container->CreatePCircle(5, {1, 1}, 0, 2), 3, true},
      {"arc, past its centre", container->CreatePCircle(5, {1, 1}, 0, 2), -6, false},
      {"ellipse", container->CreatePEllipse(10, 5, {0, 0}, 0.3, 0, QOR2PI), -2.4, true},
      {"ellipse, past a centre of curvature", container->CreatePEllipse(10, 5, {0, 0}, 0.3, 0, QOR2PI), -2.6, false},
      {"spline", FlatWave(), 0.5, true},
      {"spline, past a centre of curvature", FlatWave(), 20, false},
  };
  for (const Case& each : cases) {
    const QORPCurve_var parallel = QORCreateParallel(container, each.curve, each.offset);
    ASSERT_EQ(static_cast<bool>(parallel), each.possible) << each.what;
    for (int i = 0; parallel && i <= 20; ++i) {
      QORMathVector2D along;
      const QORMathPoint2D from = each.curve->EvalUV(At(each.curve, i / 20.0), &along);
      const double speed = along.Norm();
      // A positive offset goes to the right of the running direction, which is outwards for an arc
      // run anticlockwise. Dividing by the speed keeps the distance the same however fast the
      // parameter runs.
      const QORMathPoint2D to(from.x + along.y / speed * each.offset, from.y - along.x / speed * each.offset);
      EXPECT_NEAR(parallel->EvalUV(At(parallel, i / 20.0)).DistanceTo(to), 0, 1e-11) << each.what;
    }
  }
}

TEST_F(CurveTest, CurvesGivenEndToEndBecomeOne) {
  const auto arc = [&](double start, double end) { return container->CreateCircle(5, tilted, start, end); };
  const auto oval = [&](double start, double end) { return container->CreateEllipse(9, 4, tilted, start, end); };
  struct Case {
    const char* what;
    std::vector<QORCurve_var> curves;
    const char* kind;
    double length;
  };
  // The cut at 1e-4 leaves a piece only 5e-4 long, shorter than the container's tolerance of
  // 0.001, which must still join the rest to a full circle. The short arcs span 0.1 radian at
  // radius 5, hence 0.5. The last row starts its line at the arc's own end, so it is refused for
  // its shape and not for a gap.
  const Case cases[] = {
      {"half circles", {arc(0, QORPI), arc(QORPI, QOR2PI)}, "QORCircle", 10 * QORPI},
      {"a cut just beside the start", {arc(0, 1e-4), arc(1e-4, QOR2PI)}, "QORCircle", 10 * QORPI},
      {"two short arcs", {arc(1, 1.05), arc(1.05, 1.1)}, "QORCircle", 0.5},
      {"two pieces of an ellipse", {oval(0.2, 0.25), oval(0.25, 0.3)}, "QOREllipse", 0},
      {"an arc and a corner",
       {arc(0, 1), container->CreateLine(arc(0, 1)->EvalPoint(1), QORMathPoint(0, 50, 0))},
       "",
       0},
  };
  for (const Case& each : cases) {
    QORListValQORBaseUnknown_var curves;
    // Starts and ends must match the list of curves place by place, so all three are filled in one
    // pass.
    std::vector<QORCrvParam> starts, ends;
    for (const QORCurve_var& curve : each.curves) {
      curves.Append(curve);
      starts.push_back(curve->GetLimits().GetLow());
      ends.push_back(curve->GetLimits().GetHigh());
    }
    const QORCurve_var one = QORCreateCurveToCanonic(container, curves, starts, ends);
    if (!*each.kind) {
      EXPECT_FALSE(one) << each.what;
      continue;
    }
    ASSERT_TRUE(one) << each.what;
    EXPECT_STREQ(one->IsA(), each.kind) << each.what;
    // A length of 0 means it is not compared. Where it is, it shows that the result is no longer
    // than the pieces: a full circle would also contain two short arcs and pass the check of
    // places below.
    if (each.length > 0) {
      const double length = QORDynCreateMassProperties1D(one, one->GetLimits().GetLow(), one->GetLimits().GetHigh());
      EXPECT_NEAR(length, each.length, freeForm) << each.what;
    }
    for (const QORCurve_var& curve : each.curves)
      for (int i = 0; i <= 10; ++i) {
        double distance;
        QORCrvParam param;
        QORCreateDistanceMin(curve->EvalPoint(At(curve, i / 10.0)), one, distance, param);
        EXPECT_NEAR(distance, 0, freeForm) << each.what;
      }
  }
}

TEST_F(CurveTest, AnArcThatIsRunBackAndForthIsWhole) {
  // The rim of a cross hole, seen along the shaft.
  const QORBody_var shaft = QORBodyBuilder::MakeCylinder(container, QORMathAxis(), 10, 60, "shaft");
  // Seen along the shaft, a rim lies on the circle of radius 10 and is run out and back as it goes
  // round the pin. It reaches a half angle of asin(radius / 10) on either side, so for radius 3
  // the whole arc spans about 0.609. An arc built from one part of the run would be shorter.
  for (const double radius : {1.0, 2.0, 3.0, 4.0}) {
    const QORBody_var pin =
        QORBodyBuilder::MakeCylinder(container, {{0, -50, 30}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}}, radius, 100, "pin");
    QORListValQORBaseUnknown_var rims, seen;
    QORBodyBuilder::Combine(container, shaft, pin, 1)->FindCells("pin.1|shaft.1", rims);
    ASSERT_EQ(rims.Size(), 2);
    // Both rims add to the same list, so the checks below cover all of their projections.
    for (const QOREdge_var rim : rims) QORCreateProjection(container, rim->GetTrimmedCurve(), front, seen);
    EXPECT_GE(seen.Size(), 2);
    for (const QORCurve_var flat : seen) {
      const QORPCircle_var arc = QORCreateCurveToCanonic(container, flat, flat->GetLimits(), 0.001);
      ASSERT_TRUE(arc) << radius;
      const QORCrvLimits limits = arc->GetLimits();
      EXPECT_NEAR(limits.GetHigh().GetParam() - limits.GetLow().GetParam(), 2 * std::asin(radius / 10), 0.01);
    }
  }
}

TEST_F(CurveTest, AFreeFormCurveAlongALineOrCircleIsRecognised) {
  const QORCurve_var straight = container->CreateSpline({{0, 0, 0}, {3, 3, 0}, {4, 4, 0}, {9, 9, 0}});
  const auto form = straight->GetMathForm();
  // Only borrowed: the form keeps ownership, so it must outlive this pointer.
  const auto* line = dynamic_cast<const QORMathLine*>(form.get());
  ASSERT_TRUE(line);
  EXPECT_NEAR(line->GetLength(), 9 * std::sqrt(2), freeForm);
  EXPECT_FALSE(Wave()->GetMathForm());
  EXPECT_FALSE(QORCreateCurveToCanonic(container, Wave(), Wave()->GetLimits()));

  // Nor is it either of these when it swings around them, however often.
  for (int waves = 1; waves <= 50; ++waves) {
    std::vector<QORMathPoint> onLine, onCircle;
    constexpr int pointsOfWave = 8;
    for (int i = 0; i <= waves * pointsOfWave; ++i) {
      // The swing goes through 0, 0.354, 0.5, 0.354 and back to 0 in half a wave, far beyond the
      // container's tolerance of 0.001. On the circle it moves the radius between 29.5 and 30.5.
      const double swing = 0.5 * std::sin(QOR2PI * i / pointsOfWave), turn = QOR2PI * i / (waves * pointsOfWave);
      onLine.emplace_back(i, swing, 0);
      onCircle.emplace_back((30 + swing) * std::cos(turn), (30 + swing) * std::sin(turn), 0);
    }
    for (const QORCurve_var& wavy : {container->CreateSpline(onLine), container->CreateSpline(onCircle, 1)})
      EXPECT_FALSE(QORCreateCurveToCanonic(container, wavy, wavy->GetLimits())) << waves;
  }

  // In 2D the result lies on the same plane, and a curve that is hardly there becomes a point.
  const QORPCurve_var flat = container->CreatePSpline({{1, 1}, {1 + 1e-6, 1}, {1 + 2e-6, 1}});
  const QORPLine_var point = QORCreateCurveToCanonic(container, flat, flat->GetLimits());
  ASSERT_TRUE(point);
  EXPECT_EQ(point->GetLimits(), QORCrvLimits(0, 0));
  EXPECT_TRUE(point->GetSupport() == flat->GetSupport());
}
