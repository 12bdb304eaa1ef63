// Distances between drawn elements, and lengths of them.
#include <cmath>
#include <limits>

#include "tests/experts/scene.h"

namespace {

using DistanceTest = ExpertTest;

TEST_F(DistanceTest, MeasuresBetweenTwoParallelLines) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({20, 40}, {80, 40});
  // A pick is an element and the point where it was clicked, and the last point is the place for
  // the dimension line. At x = 120 the place is to the right of both lines.
  Computed distance = Measure(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10});
  ASSERT_TRUE(distance.isDone);
  EXPECT_EQ(distance.Value(), 40);
  // The value is measured across the lines, from y = 0 to y = 40. The feet are the right ends,
  // (100, 0) and (80, 40), from where the extension lines reach out to x = 120.
  ExpectPoint(distance.description.Pt1LDC(), {120, 0});
  ExpectPoint(distance.description.Pt2LDC(), {120, 40});
  ExpectPoint(distance.description.Pt1LDR(), {100, 0});
  ExpectPoint(distance.description.Pt2LDR(), {80, 40});
  EXPECT_EQ(distance.description.extLine1, LegacyShown);

  // Laid across the lines it needs no extension lines.
  distance = Measure(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {50, 10});
  // At x = 50 the dimension line crosses both drawn lines, so its ends already touch them.
  EXPECT_EQ(distance.description.extLine1, LegacyHidden);
  EXPECT_EQ(distance.description.extLine2, LegacyHidden);
}

// A pick near the end of a line stands for that end. The clicks at (90, 0) and (25, 85) mean (100,
// 0) and (30, 90), which gives 70 along x, 90 along y and |-42 + 72| = 30 along (0.6, 0.8).
TEST_F(DistanceTest, MeasuresEveryPairAlongTheDirectionThatIsAsked) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), slanted = scene.Line({0, 50}, {30, 90}),
                           circle = scene.Circle({50, 60}, 10), other = scene.Circle({90, 30}, 10),
                           axis = UnboundedLine({0, -20}, {1, 0});
  // The same circle is picked twice, once on its edge and once by its centre. From the line at y =
  // 0 that makes the difference between 50, to the near side of the circle, and 60, to its centre.
  // Between the edges of the two circles, 60 along x runs from the left side at 40 to the right
  // side at 100.
  const Pick onLine{line, {90, 0}}, onSlanted{slanted, {25, 85}}, onCircle{circle, {50, 51}}, onOther{other, {91, 39}},
      centre{circle, {50, 51}, AnnPickAxis}, onAxis{axis, {0, -20}};
  const struct {
    Pick first, second;
    Measuring how;
    double value;  // -1: it can't be measured
  } cases[] = {
      {onLine, onSlanted, {DrwDimXMeasure, {}}, 70},
      {onLine, onSlanted, {DrwDimYMeasure, {}}, 90},
      {onLine, onSlanted, {DrwDimDirectionMeasure, {0.6, 0.8}}, std::abs(0.6 * -70 + 0.8 * 90)},
      {onLine, onCircle, {}, 50},
      {onLine, centre, {}, 60},
      {onCircle, onOther, {DrwDimXMeasure, {}}, 60},
      {centre, {other, {90, 21}, AnnPickAxis}, {}, 50},
      {onAxis, onCircle, {}, 70},
      {onAxis, onCircle, {DrwDimXMeasure, {}}, -1},
      {onSlanted, onAxis, {}, -1},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(&expected - cases);
    Computed distance = Measure(DrwDimDistance, {expected.first, expected.second}, {120, 110}, expected.how);
    // This comes before the check for success, so Value() has to give -1 for a dimension that
    // failed. A failure where a length is expected is caught here too, and the continue below
    // can't hide it.
    EXPECT_NEAR(distance.Value(), expected.value, 1e-9);
    if (!distance.isDone) continue;
    // What was stored gives the same dimension again.
    Computed again = Update(distance, {expected.first, expected.second}, expected.how);
    ExpectSame(again, distance);
  }
}

TEST_F(DistanceTest, FollowsItsElementsWhenTheyMove) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({20, 40}, {80, 40});
  const std::vector<Pick> picks{{lower, {90, 0}}, {upper, {70, 40}}};
  const Computed distance = Measure(DrwDimDistance, picks, {120, 10});
  // The picks are left empty here, so the update can't fall back on where the user clicked and has
  // to use the stored records. The upper line has gone up by 15, which turns 40 into 55, while the
  // dimension line stays at x = 120.
  const std::vector<Pick> moved{{lower, {}}, {scene.Line({20, 55}, {80, 55}), {}}};
  Computed updated = Update(distance, moved);
  EXPECT_EQ(updated.Value(), 55);
  ExpectPoint(updated.description.Pt1LDC(), {120, 0});
}

TEST_F(DistanceTest, SlantsExtensionLinesWhereTheFeetAllowIt) {
  const QORISpecObject_var left = scene.Line({0, 0}, {0, 50}), right = scene.Line({60, 0}, {60, 70});
  // The picks are near the upper ends, at y = 50 and y = 70, but a common slant needs two feet at
  // the same height. The lower ends both lie at y = 0 and are taken instead.
  Computed slanted = Measure(DrwDimDistance, {{left, {0, 40}}, {right, {60, 60}}}, {30, -20}, {.slantDegrees = 30});
  ASSERT_TRUE(slanted.isDone);  // from the lower ends, which lie on one line across
  EXPECT_NEAR(slanted.Value(), 60, 1e-9);
  EXPECT_NEAR(slanted.description.Pt1LDC().y, -20, 1e-9);
  // The dimension line is 20 below the feet, so a slant of 30 degrees shifts its ends sideways by
  // 20 * tan(30°), about 11.55. The value stays 60.
  EXPECT_NEAR(std::abs(slanted.description.Pt1LDC().x - slanted.description.Pt1LDR().x), 20 * std::tan(QORPI / 6),
              1e-9);

  const QORISpecObject_var apart = scene.Line({60, 10}, {60, 70});
  // With ends at 0 and 50 on one line and at 10 and 70 on the other, no two of them are level, so
  // there are no feet to slant from.
  EXPECT_FALSE(Measure(DrwDimDistance, {{left, {0, 40}}, {apart, {60, 60}}}, {30, -20}, {.slantDegrees = 30}).isDone);
}

TEST_F(DistanceTest, MeasuresConcentricCirclesAsAnOffsetOnTheSideOfThePick) {
  const QORISpecObject_var inner = scene.Circle({0, 0}, 10), outer = scene.Circle({0, 0}, 15);
  for (const double side : {-1, 1}) {
    // The second pick stays on the right in both rounds, so it is the first one that decides the
    // side. At x = -9 the offset runs from -10 to -15, and its record keeps the left point of the
    // circle.
    const std::vector<Pick> picks{{inner, {side * 9, 4}}, {outer, {15, 0}}};
    Computed offset = Measure(DrwDimDistance, picks, {0, 30}, {DrwDimXMeasure, {}});
    // A plain distance was asked for. Between circles with one centre that would be 0, so the kind
    // changes to an offset, and the value is the difference of the radii, 15 - 10.
    EXPECT_EQ(offset.description.GetMode(), DrwDimDistanceOffset);
    EXPECT_EQ(offset.Value(), 5);
    ExpectPoint(offset.description.Pt1LDR(), {side * 10, 0});
    ExpectPoint(offset.description.Pt2LDC(), {side * 15, 30});
    EXPECT_EQ(offset.records[0].CurvePoint, side < 0 ? apLeft : apRight);
  }
  // Equal radii leave no gap to measure as an offset, so the kind must not change.
  const Computed same = Measure(DrwDimDistance, {{inner, {0, 10}}, {scene.Circle({0, 0}, 10), {0, -10}}}, {30, 0});
  EXPECT_EQ(same.description.GetMode(), DrwDimDistance);
}

TEST_F(DistanceTest, FindsTheSideWhereConcentricArcsAre) {
  // Two arcs above their centre, picked near their lower ends.
  const std::vector<Pick> above{{Arc({0, 0}, 10, 0.1, 3), {9, -1}}, {Arc({0, 0}, 15, 0.1, 3), {14, 0}}};
  Computed offset = Measure(DrwDimDistance, above, {30, 0}, {DrwDimYMeasure, {}});
  EXPECT_EQ(offset.Value(), 5);
  ExpectPoint(offset.description.Pt1LDR(), {0, 10});

  // From -1 to 1 radian the arcs contain neither the top nor the bottom, so nothing can be
  // measured along y. Without a direction the same arcs do work.
  const std::vector<Pick> aside{{Arc({0, 0}, 10, -1, 1), {9, 0}}, {Arc({0, 0}, 15, -1, 1), {14, 0}}};
  EXPECT_FALSE(Measure(DrwDimDistance, aside, {30, 0}, {DrwDimYMeasure, {}}).isDone);
  EXPECT_EQ(Measure(DrwDimDistance, aside, {30, 0}).Value(), 5);  // through the middle of the shorter arc
}

TEST_F(DistanceTest, MeasuresLengthsAndParts) {
  // The line is 50 long, 30 along x and 40 along y. A point at (6, 8) on it is 10 from its start,
  // and one at (15, 20) is 25 from it.
  const QORISpecObject_var line = scene.Line({0, 0}, {30, 40});
  const Pick whole{line, {27, 36}};
  EXPECT_EQ(Measure(DrwDimLength, {whole}, {50, 0}).Value(), 50);
  EXPECT_EQ(Measure(DrwDimLength, {whole}, {50, 0}, {DrwDimXMeasure, {}}).Value(), 30);
  // Along a direction a circle counts with its whole width, here 2 * 10. A line without ends has
  // no length and is refused.
  EXPECT_EQ(Measure(DrwDimLength, {{scene.Circle({0, 0}, 10), {10, 0}}}, {50, 0}, {DrwDimYMeasure, {}}).Value(), 20);
  EXPECT_FALSE(Measure(DrwDimLength, {{UnboundedLine({0, 0}, {1, 0}), {}}}, {50, 0}).isDone);

  // Up to the end that is picked, or between two points.
  QORAnnLimitingPoints one(QORMathPoint2D(6, 8), {}, {}, {});
  // The limit cuts the line into 10 and 40. The pick at (27, 36) is on the longer part, so the
  // measure runs to the second end, and the record has to name that end so that an update can
  // choose the same part.
  const Computed part = Measure(DrwDimLength, {whole}, {50, 0}, {.limits = &one});
  EXPECT_NEAR(part.Value(), 40, 1e-9);
  EXPECT_EQ(part.records[0].CurvePoint, apExtremity2);
  EXPECT_NEAR(Update(part, {whole}, {.limits = &one}).Value(), 40, 1e-9);
  const Pick first{Point({6, 8}), {6, 8}}, second{Point({15, 20}), {15, 20}};
  // Two points among the elements bound the part on both sides, and 25 - 10 = 15 is left.
  EXPECT_NEAR(Measure(DrwDimLength, {whole, first, second}, {50, 0}).Value(), 15, 1e-9);
  // The third element must be a point; a line can't be a limit.
  EXPECT_FALSE(Measure(DrwDimLength, {whole, first, whole}, {50, 0}).isDone);
  // A whole circle has no ends, so a single limit doesn't bound a part of it.
  EXPECT_FALSE(Measure(DrwDimLength, {{scene.Circle({0, 0}, 10), {10, 0}}}, {50, 0}, {.limits = &one}).isDone);
}

TEST_F(DistanceTest, MeasuresOffsetsSquareToThePlaceThatIsPicked) {
  const Pick line{scene.Line({0, 0}, {100, 0}), {30, 1}}, parallel{scene.Line({20, 5}, {60, 5}), {40, 5}},
      circle{scene.Circle({0, 0}, 10), {6, 8}}, outer{scene.Circle({0, 0}, 15), {15, 0}};
  // The pick at (30, 1) is dropped onto the line at (30, 0), and the offset goes straight up from
  // there to (30, 5). The place at (70, 20) doesn't move it.
  Computed offset = Measure(DrwDimDistanceOffset, {line, parallel}, {70, 20});
  EXPECT_EQ(offset.Value(), 5);
  ExpectPoint(offset.description.Pt1LDC(), {30, 0});
  ExpectPoint(offset.description.Pt2LDC(), {30, 5});
  // The place is kept as a share of the line.
  Computed longer = Update(offset, {{scene.Line({0, 0}, {150, 0}), {}}, parallel});
  ExpectPoint(longer.description.Pt1LDC(), {45, 0});
  // The stored place is at x = 30, but the other line now spans 200 to 260, so the way square to
  // the first line misses it.
  EXPECT_FALSE(Update(offset, {line, {scene.Line({200, 5}, {260, 5}), {}}}).isDone);

  offset = Measure(DrwDimDistanceOffset, {circle, outer}, {70, 20});
  EXPECT_NEAR(offset.Value(), 5, 1e-9);
  // The pick (6, 8) gives the direction (0.6, 0.8) from the centre. At the radius 15 that is (9,
  // 12).
  ExpectPoint(offset.description.Pt2LDC(), {9, 12});
  EXPECT_EQ(Measure(DrwDimDistanceOffset, {circle, outer}, {70, 20}, {DrwDimXMeasure}).Value(), 5);
  // Both lines run along x, so there is no gap between them in that direction. The circles above
  // do have one.
  EXPECT_FALSE(Measure(DrwDimDistanceOffset, {line, parallel}, {70, 20}, {DrwDimXMeasure}).isDone);
  // From here no way square to the line reaches the other one.
  EXPECT_FALSE(Measure(DrwDimDistanceOffset, {line, {scene.Line({200, 5}, {260, 5}), {}}}, {70, 20}).isDone);
}

// The place where a whole circle begins means nothing: it stays to the right of its centre when a drawing is turned.
TEST_F(DistanceTest, MeasuresOffsetsThroughTheMiddleOfAHoleThatIsNotOppositeThePick) {
  for (const double turn : {0.0, 0.5, 2.0}) {
    SCOPED_TRACE(turn);
    // The points are written as if nothing were turned and go through this rotation about the
    // origin, including the picks, the place and the expected foot. The result must then be the
    // same for each turn.
    const auto at = [turn](double x, double y) { return QORMathPoint2D(x, y).Rotated({0, 0}, turn); };
    const Pick edge{scene.Line(at(0, 0), at(100, 0)), at(70, 0)}, hole{scene.Circle(at(30, 30), 3), at(30, 33)};
    const Computed offset = Measure(DrwDimDistanceOffset, {edge, hole}, at(70, 20));
    // The edge is picked at 70, but the centre of the hole is over 30. The offset therefore starts
    // at 30 and ends on the near side of the hole, 30 - 3 = 27, although the hole was picked on
    // its far side.
    EXPECT_NEAR(offset.Value(), 27, 1e-9);
    ExpectPoint(offset.description.Pt1LDC(), at(30, 0));
  }
}

TEST_F(DistanceTest, FindsTheSmallestDistance) {
  const Pick line{scene.Line({0, 0}, {100, 0}), {90, 0}}, circle{scene.Circle({50, 30}, 10), {50, 40}},
      point{Point({130, 40}), {}};
  Computed smallest = Measure(DrwDimDistanceMin, {line, circle}, {70, 10});
  EXPECT_NEAR(smallest.Value(), 20, 1e-6);
  // The shortest way goes straight up from (50, 0) to the lowest point of the circle, (50, 20).
  // The place only shifts the dimension line to x = 70; the feet stay at x = 50.
  ExpectPoint(smallest.description.Pt1LDC(), {70, 0}, 1e-6);
  ExpectPoint(smallest.description.Pt2LDR(), {50, 20}, 1e-6);
  Computed again = Update(smallest, {line, circle});
  ExpectSame(again, smallest);
  // The point lies beyond the end of the line, so the distance counts from (100, 0): 30 across and
  // 40 up give 50, not the height of 40.
  EXPECT_NEAR(Measure(DrwDimDistanceMin, {line, point}, {70, 10}).Value(), 50, 1e-6);
  // These lines cross, so the smallest distance is 0 and there is nothing to draw.
  EXPECT_FALSE(Measure(DrwDimDistanceMin, {line, {scene.Line({50, -9}, {50, 9}), {}}}, {70, 10}).isDone);
}

TEST_F(DistanceTest, MeasuresAlongCurves) {
  const Pick arc{Arc({0, 0}, 10, 0, QORPIBY2), {9, 1}}, line{scene.Line({0, 0}, {30, 40}), {}};
  Computed length = Measure(DrwDimLengthCurvilinear, {arc}, {20, 20});
  // A curvilinear length was asked for, but on an arc it becomes a circular one. A quarter of a
  // circle with radius 10 is 5 * pi long.
  EXPECT_EQ(length.description.GetMode(), DrwDimLengthCircular);
  EXPECT_NEAR(length.Value(), 5 * QORPI, 1e-9);
  ExpectPoint(length.description.Pt1LDR(), {10, 0});
  ExpectPoint(length.description.PtLDCC(), {0, 0});
  EXPECT_EQ(Measure(DrwDimLengthCurvilinear, {line}, {20, 20}).Value(), 50);
  EXPECT_FALSE(Measure(DrwDimLengthCurvilinear, {{Point({1, 1}), {}}}, {20, 20}).isDone);

  // This point is halfway along the arc, at 45 degrees. The pick at (9, 1) is near the start, so
  // the measured part runs from there to the limit: 10 * pi / 4, and the record names the first
  // end.
  QORAnnLimitingPoints half(QORMathPoint2D(std::sqrt(50), std::sqrt(50)), {}, {}, {});
  const Computed part = Measure(DrwDimLengthCircular, {arc}, {20, 20}, {.limits = &half});
  EXPECT_NEAR(part.Value(), 2.5 * QORPI, 1e-6);
  EXPECT_EQ(part.records[0].CurvePoint, apExtremity1);
}

TEST_F(DistanceTest, MeasuresChamfersAlongTheFirstEdge) {
  const Pick bevel{scene.Line({90, 0}, {100, 5}), {95, 2}}, lower{scene.Line({0, 0}, {90, 0}), {50, 0}},
      right{scene.Line({100, 5}, {100, 60}), {100, 50}};
  // The second edge is optional, and the result must not depend on it. The first edge runs along
  // x, so the bevel counts from 90 to 100, which is 10, and not with its height of 5 or its full
  // length.
  for (const std::vector<Pick>& picks : {std::vector<Pick>{bevel, lower, right}, {bevel, lower}}) {
    Computed chamfer = Measure(DrwDimChamfer, picks, {95, -20});
    EXPECT_NEAR(chamfer.Value(), 10, 1e-9);
    ExpectPoint(chamfer.description.Pt1LDC(), {90, -20});
    ExpectPoint(chamfer.description.Pt2LDC(), {100, -20});
    ExpectPoint(chamfer.description.Pt2LDR(), {100, 5});
  }
  // At least one edge is needed to give the direction, and it has to be a line.
  EXPECT_FALSE(Measure(DrwDimChamfer, {bevel}, {95, -20}).isDone);
  EXPECT_FALSE(Measure(DrwDimChamfer, {bevel, {scene.Circle({0, 0}, 5), {}}}, {95, -20}).isDone);

  // With one leader it stands square on the bevel, and reaches to the corner that is missing.
  Computed leader = Measure(DrwDimChamfer, {bevel, lower, right}, {95, 2.5}, {.chamfer = ChfRepTwo});
  // The place is the middle of the bevel, from (90, 0) to (100, 5), and the leader has to end
  // exactly there.
  ExpectPoint(leader.description.Pt2LDC(), {95, 2.5});
  // The vector (10, 5) runs along the bevel, so a product of 0 means that the leader is square to
  // it.
  EXPECT_NEAR((leader.description.Pt1LDC() - leader.description.Pt2LDC()) * QORMathVector2D(10, 5), 0, 1e-9);
}

TEST_F(DistanceTest, TakesNoOtherElements) {
  const Pick line{scene.Line({0, 0}, {100, 0}), {90, 0}}, point{Point({6, 8}), {6, 8}};
  EXPECT_FALSE(Measure(DrwDimDistance, {line}, {0, 10}).isDone);
  EXPECT_FALSE(Measure(DrwDimDistance, {line, line, line}, {0, 10}).isDone);
  EXPECT_FALSE(Measure(DrwDimLength, {line, point}, {0, 10}).isDone);
  EXPECT_FALSE(Measure(DrwDimLength, {point}, {0, 10}).isDone);
  EXPECT_FALSE(Measure(DrwDimDistance, {line, {nullptr, {}}}, {0, 10}).isDone);
  EXPECT_FALSE(Measure(DrwDimDistance, {line, point}, {0, 10}, {DrwDimNoMeasure, {}}).isDone);
  // For a kind that has no expert, Create gives null, so a caller has to check for that before
  // running it. In the cases above it is the measurement that fails instead.
  EXPECT_EQ(QORAnnExpert::Create(DrwDimSlope, plane, 1, nullptr, {0, 0}, DimPosFirst, now), nullptr);
  // Nothing to measure: the point lies on the line.
  EXPECT_FALSE(Measure(DrwDimDistance, {line, {Point({50, 0}), {50, 0}}}, {0, 10}).isDone);
}

TEST_F(DistanceTest, RefusesWhatCantBeLaidOut) {
  const Pick line{scene.Line({0, 0}, {40, 0}), {20, 0}}, further{scene.Line({60, 0}, {90, 0}), {70, 0}},
      circle{scene.Circle({0, 50}, 10), {10, 50}};
  const double nowhere = std::numeric_limits<double>::quiet_NaN();
  // One coordinate at a time isn't a number, so a check of x alone or y alone would not be enough.
  for (const QORMathPoint2D& place : {QORMathPoint2D(nowhere, 0), QORMathPoint2D(0, nowhere)})
    for (const QORDrwDimType type : {DrwDimRadius, DrwDimDiameter}) EXPECT_FALSE(Measure(type, {circle}, place).isDone);
  Measuring slanted;
  slanted.slantDegrees = 30;
  // Both lines lie on y = 0. As the two sides of a cylinder they would have no width between them.
  EXPECT_FALSE(Measure(DrwDimDiameterCylinder, {line, further}, {50, 20}, slanted).isDone) << "on one straight";
}

}  // namespace
