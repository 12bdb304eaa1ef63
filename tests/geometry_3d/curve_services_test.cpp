/*
 * Checks the services that measure, relimit, offset, move and project curves, both in space and on
 * the plane of a view. Curves are created in the part that the fixture provides, changed by a
 * service and then compared by length, limits or single points. Circles serve for most cases
 * because every expected value follows from radius and angle. Several services replace the curve
 * passed to them, so tests work on a fresh curve or a copy where the original is still needed.
 */
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "tests/geometry_3d/part.h"

using CurveServicesTest = PartTest;
using Services = QORAnnCurvesServices;

TEST_F(CurveServicesTest, ClosedCurvesHaveTwoEndsInside) {
  const QORMathPlane plane({1, 2, 3}, {0, 1, 0}, {0, 0, 1});
  const std::vector<QORMathPoint> loop = {{0, 0, 0}, {50, 0, 0}, {60, 40, 0}, {10, 30, 5}};
  const QORCurve_var curves[] = {part->CreateCircle(4, plane), part->CreateCircle(4000, plane, 1, 1 + QOR2PI),
                                 part->CreateEllipse(9, 2, plane), part->CreateSpline(loop, 1)};
  for (const QORCurve_var& curve : curves) {
    QORMathPoint start, end, innerStart, innerEnd;
    EXPECT_EQ(Services::GetEndPoints(curve, start, end, 0), S_OK);
    EXPECT_EQ(Services::GetEndPoints(curve, innerStart, innerEnd, 1), S_OK);
    ExpectNear(start, end);
    // With the last argument 1 the two ends of a closed curve stand apart by 2e-8, measured along
    // the curve and not in its parameter: radius 4 and radius 4000 give the same gap. The
    // tolerance allows for rounding of coordinates and a small relative error.
    EXPECT_NEAR(innerStart.DistanceTo(innerEnd), 2e-8, 1e-11 + 1e-4 * 2e-8);
  }
  // An open arc has distinct ends anyway, and they are expected at its limits.
  const QORPCurve_var arc = part->CreatePCircle(4, {1, 1}, 0, QORPIBY2);
  QORMathPoint2D start, end;
  EXPECT_EQ(Services::GetEndPoints(arc, start, end, 1), S_OK);
  ExpectNear(start, {5, 1});
  ExpectNear(end, {1, 5});
}

TEST_F(CurveServicesTest, FindThePlaneOfACurve) {
  const QORMathPlane slanted({1, 2, 3}, {1, 1, 0}, {0, 1, 1});
  QORMathPlane plane;
  for (const QORCurve_var& curve :
       {QORCurve_var(part->CreateCircle(4, slanted, 1, 2)), QORCurve_var(part->CreateEllipse(9, 2, slanted)),
        part->CreateSpline({slanted.EvalPoint(0, 0), slanted.EvalPoint(3, 1), slanted.EvalPoint(5, -2)})}) {
    ASSERT_EQ(Services::GetSupportPlane(curve, plane), S_OK);
    // The normal may point either way, and the origin may be any point of the plane, so only these
    // two distances are compared.
    EXPECT_NEAR(std::abs(plane.GetNormal() * slanted.GetNormal()), 1, 1e-9);
    EXPECT_NEAR(Distance(plane.GetOrigin(), slanted), 0, 1e-9);
  }
  // The fourth point leaves the plane of the first three, so no plane holds the curve.
  EXPECT_EQ(Services::GetSupportPlane(part->CreateSpline({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {9, 9, 9}}), plane), E_FAIL);

  // The plane of a straight curve: its second direction for each way that the curve can run.
  const std::pair<QORMathVector, QORMathVector> straight[] = {{{1, 0, 0}, {0, 1, 0}},      {{0, 1, 0}, {-1, 0, 0}},
                                                              {{0, 0, -1}, {1, 0, 0}},     {{0, 0, 1}, {1, 0, 0}},
                                                              {{0, 3, 4}, {0, 0.8, -0.6}}, {{0, -3, 4}, {1, 0, 0}}};
  for (const auto& [way, expected] : straight) {
    const QORMathPoint start(1, 1, 1);
    // A line lies in many planes, so the choice is fixed: origin at its start, first direction
    // along it, second as in the table. The second does not follow from symmetry: {0, 3, 4} gets
    // one in the yz plane, {0, -3, 4} gets the x axis.
    ASSERT_EQ(Services::GetSupportPlane(part->CreateLine(start, start + way * 7), plane), S_OK);
    QORMathDirection u, v;
    plane.GetDirections(u, v);
    ExpectNear(plane.GetOrigin(), start);
    ExpectNear(QORMathPoint() + u, QORMathPoint() + QORMathDirection(way));
    ExpectNear(QORMathPoint() + v, QORMathPoint() + expected);
  }
}

TEST_F(CurveServicesTest, RelimitBetweenTwoPlaces) {
  const QORMathPlane flat;
  struct Case {
    const char* what;
    double from, to;  // angles of the two points
    // 0 keeps the part from the first point to the second in the sense of the curve, 1 the shorter
    // of the two parts and 2 the longer. With two equal halves, 1 keeps the one that starts at the
    // first point.
    int mode;
    // The end is always above the start, by a full turn if need be: from 5 to 1 the arc crosses
    // the joint and ends at 1 + 2π, about 7.28.
    double start, end;  // of the arc left
  };
  const Case cases[] = {{"first to second", 0, 1.5 * QORPI, 0, 0, 1.5 * QORPI},
                        {"shorter side", 0, 1.5 * QORPI, 1, 1.5 * QORPI, 2 * QORPI},
                        {"already the shorter one", 1, 2, 1, 1, 2},
                        {"across the joint", 5, 1, 1, 5, 1 + QOR2PI},
                        {"half", 1, 1 + QORPI, 1, 1, 1 + QORPI},
                        {"longer side", 0, 1.5 * QORPI, 2, 0, 1.5 * QORPI},
                        {"the longer one is the other", 1, 2, 2, 2, 1 + QOR2PI}};
  // The length alone could not tell an arc from an equally long one elsewhere, so the middle is
  // compared too.
  const auto expectArc = [](const QORCurve_var& curve, const Case& each) {
    const double middle = (each.start + each.end) / 2;
    EXPECT_NEAR(Services::GetLength(curve), 10 * (each.end - each.start), 1e-9);
    ExpectNear(curve->EvalPoint(0.5 * (curve->GetLimits().GetLow() + curve->GetLimits().GetHigh())),
               {10 * std::cos(middle), 10 * std::sin(middle), 0});
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    QORPCurve_var onView = part->CreatePCircle(10, {0, 0}, 0, QOR2PI);
    // At 12 the points lie off the circle of radius 10. On a view they are projected onto the
    // curve first, whereas a curve in space accepts only points on it, hence the 10 further down.
    const auto uv = [](double angle) { return QORMathPoint2D(12 * std::cos(angle), 12 * std::sin(angle)); };
    EXPECT_EQ(Services::RelimitCurve(onView, uv(each.from), uv(each.to), each.mode), S_OK);
    expectArc(onView, each);
    if (each.mode == 2) continue;
    QORCurve_var inSpace = part->CreateCircle(10, flat);
    const auto xyz = [](double angle) { return QORMathPoint(10 * std::cos(angle), 10 * std::sin(angle), 0); };
    EXPECT_EQ(Services::RelimitCurve(inSpace, xyz(each.from), xyz(each.to), each.mode), S_OK);
    expectArc(inSpace, each);
  }

  QORCurve_var line = part->CreateLine({0, 0, 0}, QORMathPoint(10, 0, 0)), none;
  // The points come in reverse order, yet the limits are stored in ascending order, 2 to 7.
  EXPECT_EQ(Services::RelimitCurve(line, {7, 0, 0}, {2, 0, 0}, 1), S_OK);
  EXPECT_EQ(line->GetLimits(), QORCrvLimits(2, 7));
  EXPECT_EQ(Services::RelimitCurve(line, {3, 0, 0}, {5, 0, 0.01}, 1), E_FAIL) << "off the curve";
  // A refused call leaves the limits as they were.
  EXPECT_EQ(line->GetLimits(), QORCrvLimits(2, 7));
  EXPECT_EQ(Services::RelimitCurve(none, {3, 0, 0}, {5, 0, 0}, 1), E_FAIL);

  // Ends beyond what counts as infinite must not keep the line from being cut to a finite piece.
  // The tolerance for its length is wider here.
  const double infinity = 2 * GetAnnTolerance(AnnInfinity);
  QORPCurve_var unbounded = part->CreatePLine({-infinity, 0}, {infinity, 0});
  EXPECT_EQ(Services::RelimitCurve(unbounded, {5, 0}, {15, 0}, 1), S_OK);
  EXPECT_NEAR(Services::GetLength(unbounded), 10, 1e-6);
}

TEST_F(CurveServicesTest, TheEndsOfACurveBelongToIt) {
  // Sines of i give uneven but repeatable places, so the ends carry real rounding errors.
  // RelimitCurve has to accept them as points on the curve all the same.
  for (int i = 0; i < 200; ++i) {
    const QORMathPoint start(std::sin(i), std::cos(3 * i), 0.01 * i);
    // The two directions can never be parallel, as only the first has an x and only the second a
    // z.
    const QORMathPlane plane(start, {1, std::sin(7 * i), 0}, {0, std::cos(2 * i), 1});
    const QORMathPoint end = plane.EvalPoint(10, i);
    for (const QORCurve_var& source :
         {QORCurve_var(part->CreateLine(start, end)), QORCurve_var(part->CreateCircle(10, plane, 0.1 * i, 0.1 * i + 2)),
          QORCurve_var(part->CreateEllipse(10, 4, plane, 0.1 * i, 0.1 * i + 2)),
          part->CreateSpline({start, plane.EvalPoint(2, -3), end})}) {
      // RelimitCurve changes the variable it is given, and the source is const.
      QORCurve_var curve = source;
      const double length = Services::GetLength(curve);
      QORMathPoint first, last;
      Services::GetEndPoints(curve, first, last, 0);
      ASSERT_EQ(Services::RelimitCurve(curve, first, last, 1), S_OK) << curve->IsA() << " " << i;
      ASSERT_NEAR(Services::GetLength(curve), length, 1e-9) << curve->IsA() << " " << i;
    }
  }
}

TEST_F(CurveServicesTest, OffsetAndMoveCurvesOfAView) {
  struct Case {
    double offset, radius, start;
  };
  QORPCurve_var result;
  const QORPCurve_var arc = part->CreatePCircle(5, {1, 2}, 1, 2);
  // A positive offset enlarges the arc. At -5 the radius would be 0, and 0.002 is used instead. At
  // -8 the arc passes through its centre: 5 - 8 = -3 becomes radius 3, starting half a turn
  // further on.
  for (const Case& each : {Case{-2, 3, 1}, Case{4, 9, 1}, Case{-5, 0.002, 1}, Case{-8, 3, 1 + QORPI}}) {
    ASSERT_EQ(Services::PCurveOffset(part, arc, each.offset, result), S_OK);
    const QORPCircle_var circle = result;
    EXPECT_DOUBLE_EQ(circle->GetRadius(), each.radius);
    ExpectNear(circle->EvalUV(circle->GetLimits().GetLow()),
               {1 + each.radius * std::cos(each.start), 2 + each.radius * std::sin(each.start)});
  }
  EXPECT_EQ(Services::PCurveOffset(part, part->CreatePLine({0, 0}, {9, 0}), 2, result), S_OK);
  // A positive offset goes to the right of the running direction, which for an arc running
  // counterclockwise is outwards.
  ExpectNear(result->EvalUV(result->GetLimits().GetLow()), {0, -2});
  const QORPCurve_var bend = part->CreatePSpline({{0, 0}, {5, 1}, {0, 2}});
  EXPECT_EQ(Services::PCurveOffset(part, bend, -50, result), E_FAIL) << "folds back on itself";
  EXPECT_EQ(Services::PCurveOffset(nullptr, arc, 1, result), E_INVALIDARG);

  const double three = -3;
  // The two points give only the direction, and the distance replaces their gap of 7. Its minus
  // sign does not reverse the move: the centre goes from y = 2 up to 5.
  EXPECT_EQ(Services::PCurveTranslate(part, arc, {0, 0}, {0, 7}, &three, result), S_OK);
  ExpectNear(QORPCircle_var(result)->GetCenter(), {1, 5});
  // This form moves the given curve itself, while the one above leaves its source alone, as the
  // centre of arc shows.
  EXPECT_EQ(Services::PCurveTranslate(result, {10, 0}), S_OK);
  ExpectNear(QORPCircle_var(result)->GetCenter(), {11, 5});
  ExpectNear(QORPCircle_var(arc)->GetCenter(), {1, 2});
  EXPECT_EQ(Services::PCurveTranslate(part, nullptr, {0, 0}, {0, 7}, nullptr, result), E_INVALIDARG);
}

TEST_F(CurveServicesTest, ProjectAPointOntoACurveOfAView) {
  const QORMathPlane upright({9, 9, 9}, {0, 0, 1}, {1, 0, 0});
  // The plane stands upright and away from the origin on purpose: points, directions and distances
  // are all in its own two coordinates.
  const QORPCurve_var quarter = part->CreatePCircle(10, {0, 0}, 0, QORPIBY2, part->CreatePlane(upright));
  const QORAnnConfiguration now, old(51799);
  const QORMathVector2D across(1, 0), up(0, 1);
  struct Case {
    const char* what;
    QORMathPoint2D point;
    const QORMathVector2D* direction;
    // Held by reference, so both configurations have to be declared before the table and outlive
    // it.
    const QORAnnConfiguration& configuration;
    HRESULT result;
    QORMathPoint2D projected;
    double distance;
  };
  // S_FALSE marks an end of the curve taken in place of a true foot. For {0, 6} along x the circle
  // is hit at {8, 6}, 8 away; the old configuration prefers the end {0, 10}, only 4 away. From
  // {12, 1} upwards nothing is hit, and the end {10, 0} is √(2² + 1²) away.
  const Case cases[] = {{"foot", {6, 8}, nullptr, now, S_OK, {6, 8}, 0},
                        {"foot from outside", {0.6, 0.8}, nullptr, now, S_OK, {6, 8}, 9},
                        {"beyond the end", {10, -3}, nullptr, now, S_FALSE, {10, 0}, 3},
                        {"along a direction", {0, 6}, &across, now, S_OK, {8, 6}, 8},
                        {"an end is nearer, since then ignored", {0, 6}, &across, old, S_FALSE, {0, 10}, 4},
                        {"nothing along the direction", {12, 1}, &up, now, S_FALSE, {10, 0}, std::sqrt(5.0)}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    QORMathPoint2D projected;
    double distance;
    QORMathVector2D tangent, second;
    EXPECT_EQ(Services::ProjectPointOnPCurve(quarter, each.point, each.direction, each.configuration, projected,
                                             distance, &tangent, &second),
              each.result);
    ExpectNear(projected, each.projected);
    EXPECT_NEAR(distance, each.distance, 1e-9);
    // The derivatives are by the angle and not normalised: 10·{-sin, cos} and -10·{cos, sin} have
    // the cross product 100 everywhere. They are filled in for an end as well.
    EXPECT_NEAR(Cross(tangent, second), 100, 1e-7);
    EXPECT_NEAR(tangent * (projected - QORMathPoint2D()), 0, 1e-7);
  }
}
