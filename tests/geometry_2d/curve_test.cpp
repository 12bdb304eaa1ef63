// Free-form curves: what drawings store about them must lead back to the same places.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "host/features/document.h"
#include "host/modeler/factory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "tests/geometry_2d/item.h"
#include "tests/geometry_2d/places.h"
#include "tests/scene.h"

namespace {

const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

// A wave of about two periods in a drawing: it turns back up and down four times.
struct Curve : testing::Test {
  // Members are destroyed after this body, so the document closes while element and wave still
  // hold their references.
  ~Curve() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }
  QORISpecObject_var Draw() const {
    std::vector<double> points;
    // Eight steps of 2 make one period of 16, so the 17 points span two periods, from (0, 0) to
    // (32, 0). The tops and bottoms are sampled at x = 4, 12, 20 and 28.
    for (int i = 0; i <= 16; ++i) points.insert(points.end(), {2.0 * i, 5 * std::sin(i * QORPI / 4)});
    return QORI2DWFFactory_var(scene.view)->CreateSpline(17, points.data());
  }
  // The order of these members matters: Draw needs the scene, and wave needs the element. They are
  // initialised in the order in which they are declared.
  const Scene scene;
  const IDMCurve2D_var element = Draw();
  const QORAnnCurve2D wave{element, now};
  const double across[2] = {0, 1}, along[2] = {1, 0};
};

}  // namespace

// A record keeps only the rank of a turning point, so the test checks that ranks follow the curve
// from its start and that a record leads back to the same point.
TEST_F(Curve, ListsItsTurningPointsInAnOrderThatStays) {
  const Places places(wave, DrwDimDistance, along);
  // The two ends come first, then the four points where the curve runs parallel to the direction.
  // Rank n is therefore found at index n + 1.
  ASSERT_EQ(places.points.size(), 6u);
  ExpectNear(places.points[0], {0, 0});
  ExpectNear(places.points[1], {32, 0});
  for (int rank = 1; rank <= 4; ++rank) {
    const QORMathPoint2D& top = places.points[rank + 1];
    // Rank 3 belongs near x = 20. The tolerance is wide because the spline need not turn exactly
    // at a sampled point.
    EXPECT_NEAR(top.x, 8 * rank - 4, 0.2);
    EXPECT_NEAR(top.y, rank % 2 ? 5 : -5, 0.1);
    EXPECT_EQ(places.records[rank + 1].CurvePoint, apTangencyPoint);
    // For a tangency point Parameter holds its rank, counted from 1, and not a parameter of the
    // curve.
    EXPECT_EQ(places.records[rank + 1].Parameter, rank);

    // What was picked near it is found again from the record.
    QORAnnAssociativity record;
    const QORMathPoint2D pick = top + QORMathVector2D(0.1, 1);
    QORMathPoint2D found, again;
    ASSERT_EQ(wave.GetAnchorPoint(DrwDimDistance, &pick.x, along, &found.x, record), S_OK);
    ExpectNear(found, top);
    ASSERT_EQ(wave.GetAnchorPoint(DrwDimDistance, record, along, &again.x), S_OK);
    ExpectNear(again, top);
  }
  // A curve that has lost such points gives the last one of the same sense; nonsense gives the start.
  const std::pair<double, int> remembered[] = {{7, 4}, {6, 5}, {1e300, 5}, {0, 0}, {-3, 0}, {std::nan(""), 0}};
  // Odd ranks are tops and even ones bottoms. Rank 7 falls back on 3, the last top, at index 4;
  // rank 6 on 4, at index 5. 1e300 is even as well but does not fit an integer, so it must not be
  // converted unchecked. Zero, negative ranks and NaN give the start.
  for (const auto& [rank, index] : remembered) {
    QORAnnAssociativity record;
    record.CurvePoint = apTangencyPoint;
    record.Parameter = rank;
    QORMathPoint2D found;
    EXPECT_EQ(wave.GetAnchorPoint(DrwDimDistance, record, along, &found.x), S_OK);
    ExpectNear(found, places.points[index]);
  }
  EXPECT_EQ(Places(wave, DrwDimAngle, along).points.size(), 0u);
}

TEST_F(Curve, KnowsItsExtentAndItsCharacteristicPoints) {
  QORMathPoint2D first, second;
  ASSERT_EQ(wave.GetTheTwoExtremums({0, 1}, first, second), S_OK);
  EXPECT_NEAR(first.y, -5, 0.1);
  EXPECT_NEAR(second.y, 5, 0.1);
  // Turning the direction round does not swap the results: the left end still comes first.
  ASSERT_EQ(wave.GetTheTwoExtremums({-1, 0}, first, second), S_OK);
  ExpectNear(first, {0, 0});
  ExpectNear(second, {32, 0});
  // The end is about 8.2 away from here; the nearest top, at (20, 5), is more than 10.
  ASSERT_EQ(wave.GetCarPoint({30, 8}, first), S_OK);
  ExpectNear(first, {32, 0});

  QORAnnAssociativity record;
  record.CurvePoint = apExtremity2;
  const QORMathPoint2D place(34, 6);
  double value;
  // Set beforehand to show that the failing call leaves the domain alone.
  QORDimPositioningDomain domain = DimPosDomain2;
  EXPECT_EQ(wave.GetPositioningData(DrwDimAngle, &place.x, across, record, value, domain), E_FAIL);
  EXPECT_EQ(domain, DimPosDomain2);
  // The record names the end (32, 0) as the place to measure from. Upwards (34, 6) is 6 away from
  // it; the 2 to the side do not count.
  EXPECT_EQ(wave.GetPositioningData(DrwDimDistance, &place.x, across, record, value, domain), S_OK);
  EXPECT_NEAR(value, 6, 1e-9);
}

TEST_F(Curve, BendsLikeItsLocalCircle) {
  const QORAnnCircle2D arc(QORAnnPoint2D(3, 4, now), {5, 0}, 2, now);
  QORPCurve_var modelerArc;
  arc.GetProjectedPCurve(modelerArc);
  // The curve is handed over as a general one, so the circle has to come from its curvature. The
  // caller owns the result.
  const std::unique_ptr<QORAnnCircle2D> local(QORAnnCurve2D(modelerArc, now).GetLocalCircle({20, 20}));
  ASSERT_TRUE(local);
  ExpectNear(local->GetCenter().AsPoint(), {3, 4});
  // The local circle is complete. Below the centre it passes (3, -1), 1 away from this point,
  // although the arc itself sweeps from 0 to 2 radians and never gets there.
  EXPECT_NEAR(local->DistanceWithPoint({3, 0}), 1, 1e-9);

  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORAnnCurve2D straight(QORPCurve_var(container->CreatePLine({0, 0}, {10, 0})), now);
  // A straight curve has no circle of finite radius, so null is a regular answer that callers must
  // expect.
  EXPECT_EQ(straight.GetLocalCircle({5, 1}), nullptr);
  QORClosePXMContainer(container);
}

TEST_F(Curve, LeavesNothingBehindAndDoesNotTouchItsElement) {
  QORPCurve_var curve;
  ASSERT_EQ(wave.GetProjectedPCurve(curve), S_OK);
  const QORGeoFactory_var container = curve->GetFactory();
  // Counted in the container where the wave's own curve lives. Holding curve keeps that one object
  // in both counts.
  const int before = QORModelerProbe::GetObjectCount(container);
  {
    // The inner block ends the lives of cut and copy before the objects are counted again.
    QORAnnCurve2D cut(element, now);
    const QORAnnCurve2D copy = cut;
    double whole, rest;
    cut.GetLength(whole);
    ASSERT_EQ(cut.InnerRelimitation(wave.GetStartPoint().AsPoint(), {16, 0}, 1), S_OK);
    cut.GetLength(rest);
    // The wave looks the same from both ends, turned about (16, 0), so cutting there leaves half
    // its length.
    EXPECT_NEAR(rest, whole / 2, 1e-6);
    ExpectNear(cut.GetEndPoint().AsPoint(), {16, 0});
    // Neither the copy nor a curve read anew from the element may notice the cut.
    ExpectNear(copy.GetEndPoint().AsPoint(), {32, 0});
    ExpectNear(QORAnnCurve2D(element, now).GetEndPoint().AsPoint(), {32, 0});

    // Assigning over a curve that was cut must also give up what the cut had created, or the count
    // below rises.
    cut = copy;
    ExpectNear(cut.GetEndPoint().AsPoint(), {32, 0});
    // The answers of this and the next two calls do not matter here, just whether they leave
    // objects in the container.
    wave.IsOffsetable();
    delete wave.GetLocalCircle({3, 3});
    Places(wave, DrwDimDistance, along);
  }
  EXPECT_EQ(QORModelerProbe::GetObjectCount(container), before);

  // A curve around null can be built and asked; it reports failure instead of a length.
  const QORAnnCurve2D empty(QORPCurve_var(), now);
  double length;
  EXPECT_EQ(empty.GetLength(length), E_FAIL);
  EXPECT_FALSE(empty.IsOffsetable());
}

// Two points on a circle bound two pieces, and the measured value decides which is meant: 15 is
// close to 5 pi (15.7), 47 to 15 pi (47.1). Seen in space the value is not used, and 47 also gives
// the short piece. Without points the curve stays whole.
TEST_F(Curve, OfADrawingElementIsCutBackToWhatWasMeasured) {
  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORISpecObject_var circle = scene.Circle({0, 0}, 10);
  const QORMathPoint2D ends[] = {{10, 0}, {0, 10}}, waveEnds[] = {{0, 0}, {16, 0}};
  const struct {
    QORBaseUnknown_var item;
    const QORMathPoint2D* points;
    unsigned char inSpace;
    double value, length;
  } cases[] = {{circle, nullptr, 0, 0, 20 * QORPI},
               {circle, ends, 0, 15, 5 * QORPI},
               {circle, ends, 0, 47, 15 * QORPI},
               {circle, ends, 1, 47, 5 * QORPI},
               {MakeItem(scene.view, QORLooseCurves::Circle({0, 0}, 10)), ends, 0, 47, 15 * QORPI},
               {scene.Line({0, 0}, {30, 0}), waveEnds, 0, 16, 16}};
  for (const auto& each : cases) {
    QORPCurve_var curve;
    ASSERT_EQ(QORAnnCurvesServices::GetPCurveFromItem(container, each.item, curve, each.points, each.inSpace,
                                                      each.value, now),
              S_OK);
    EXPECT_NEAR(QORAnnCurvesServices::GetLength(curve), each.length, 1e-9);
  }
  QORPCurve_var curve;
  // A sheet is a valid object but has no curve to give.
  EXPECT_EQ(QORAnnCurvesServices::GetPCurveFromItem(container, scene.sheet, curve, nullptr, 0, 0, now), E_FAIL);
  QORClosePXMContainer(container);
}
