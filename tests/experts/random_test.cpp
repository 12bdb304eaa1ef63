// Whatever is picked, and however it is measured: the value is right, and what was stored gives the same dimension.
#include <cmath>
#include <random>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "tests/experts/scene.h"

namespace {

// Draws random shapes and checks the dimensions offered for them. A Shape holds plain numbers;
// Make draws it in the scene and gives the pick, Offer asks which kinds fit, and the inherited
// Measure and Update compute a dimension and find it again from its records. Results are held
// against three things: formulas on the shape's numbers, the same scene turned about the origin,
// and dense samples of the curves. The helpers share one random generator, so adding or moving a
// draw changes the shapes that follow.
class RandomTest : public ExpertTest {
 protected:
  double Draw(double low, double high) { return std::uniform_real_distribution(low, high)(random_); }
  // Both ends of the distribution are included, hence count - 1: Choose(3) gives 0, 1 or 2.
  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  QORMathPoint2D DrawPoint() { return {Draw(-100, 100), Draw(-100, 100)}; }

  struct Shape {
    int kind;  // line, circle, arc, point, ellipse, spline
    QORMathPoint2D first, second;
    // The place of the pick as a fraction of the shape. For an ellipse it is also the ratio of the
    // short axis to the long one.
    double radius, start, end, along;
  };
  // Limits for Choose, which stays below them: 4 draws lines, circles, arcs and points, and 6 adds
  // ellipses and splines.
  static constexpr int LinesAndCircles = 4, AllKinds = 6;
  Shape DrawShape(int kinds) {
    // Braces evaluate from left to right, so the order of the draws is fixed. The end of an arc is
    // at least 3.5 and its start at most 3, so an arc runs forwards by between 0.5 and 6, less
    // than a full turn.
    return {Choose(kinds), DrawPoint(), DrawPoint(), Draw(5, 50), Draw(0, 3), Draw(3.5, 6), Draw(0.1, 0.9)};
  }
  // Turned about the origin, picked at the same place.
  Pick Make(const Shape& shape, double turn) {
    const QORMathPoint2D first = shape.first.Rotated({}, turn), second = shape.second.Rotated({}, turn);
    // Lies between start and end, so the pick is on the arc: from 1 to 5 with 0.25 along gives the
    // angle 2, to which the turn is added.
    const double angle = shape.start + shape.along * (shape.end - shape.start) + turn;
    const QORMathPoint2D onCircle = first + shape.radius * QORMathVector2D(std::cos(angle), std::sin(angle));
    switch (shape.kind) {
      case 0:
        return {scene.Line(first, second), first + shape.along * (second - first)};
      case 1:
        return {scene.Circle(first, shape.radius), onCircle};
      case 2:
        return {Arc(first, shape.radius, shape.start + turn, shape.end + turn), onCircle};
      case 3:
        return {Point(first), first};
      case 4: {
        const QORMathVector2D axis = second - first;
        const QORMathPoint2D onEllipse = first + std::cos(angle) * axis;
        return {QORI2DWFFactory_var(scene.view)->CreateEllipse(&first.x, &axis.x, shape.along), onEllipse};
      }
      default: {
        const QORMathVector2D way = second - first;
        // The second point stands off to one side, which bends the curve. For a way of (10, 0) it
        // is first + (3, 2).
        const QORMathPoint2D through[] = {first, first + 0.3 * way + 0.2 * QORMathVector2D(-way.y, way.x),
                                          first + 0.7 * way, second};
        return {QORI2DWFFactory_var(scene.view)->CreateSpline(4, &through[0].x), first + shape.along * way};
      }
    }
  }

  std::vector<QORDrwDimType> Offer(const std::vector<Pick>& picks, QORDrwDimMeasuringMode mode) {
    // Keeps the selections alive while the decision expert works on the plain pointers in the
    // list.
    std::vector<std::unique_ptr<QORAnnSelection>> selections;
    QORListPtrQORAnnSelection list;
    for (const Pick& pick : picks) {
      selections.push_back(Select(pick));
      list.Append(selections.back().get());
    }
    const std::unique_ptr<QORAnnDecisionExpert> decision(QORAnnDecisionExpert::sCreateInstance(scene.view, list, now));
    decision->SetMeasuringMode(mode, nullptr);
    int preferred;
    QORRawCollint types;
    decision->GetTypeList(preferred, types);
    std::vector<QORDrwDimType> kinds;
    for (int i = 1; i <= types.Size(); ++i) kinds.push_back(static_cast<QORDrwDimType>(types[i]));
    return kinds;
  }

  // From the shapes alone. Nothing for kinds whose value depends on the pick.
  static std::optional<double> GetExpected(QORDrwDimType kind, const std::vector<Shape>& shapes) {
    const Shape& first = shapes[0];
    // Points, ellipses and splines have no formula here. Only the first shape is looked at.
    if (first.kind > 2) return {};
    // An arc from 1 to 4 with radius 10 has the length 10 * 3 = 30; a circle takes the full turn.
    const double angle = first.kind == 2 ? first.end - first.start : QOR2PI;
    switch (kind) {
      case DrwDimRadius:
      case DrwDimRadiusTangent:
        return first.radius;
      case DrwDimDiameter:
      case DrwDimDiameterTangent:
        return 2 * first.radius;
      case DrwDimLengthCircular:
        return first.radius * angle;
      case DrwDimDiameterEdge:
        // The edge itself is taken as the diameter seen from the side, so its length is the value.
        return first.first.DistanceTo(first.second);
      case DrwDimRadiusEdge:
        return first.first.DistanceTo(first.second) / 2;
      default:
        return {};
    }
  }

  // The fixture is built anew for each test, so each one starts from this same seed and a failing
  // round comes back on the next run.
  std::mt19937 random_{20};
};

TEST_F(RandomTest, MeasuresRightAndFindsItselfAgain) {
  constexpr QORDrwDimMeasuringMode modes[] = {DrwDimProjectedMeasure, DrwDimXMeasure, DrwDimYMeasure};
  int measured = 0;
  // Stops after the first round that fails, so that one fault does not bury its own trace.
  for (int round = 0; round < 300 && !HasFailure(); ++round) {
    std::vector<Shape> shapes(1 + Choose(2));
    std::vector<Pick> picks;
    // Stores the shape while it is drawn, as GetExpected needs its numbers later.
    for (Shape& shape : shapes) picks.push_back(Make(shape = DrawShape(AllKinds), 0));
    Measuring how{modes[Choose(3)]};
    const QORMathPoint2D place = DrawPoint();
    for (const QORDrwDimType kind : Offer(picks, how.mode)) {
      SCOPED_TRACE(testing::Message() << "round " << round << ", kind " << kind << ", mode " << how.mode << ", shapes "
                                      << shapes[0].kind << " and " << shapes.back().kind);
      Computed dimension = Measure(kind, picks, place, how);
      ASSERT_TRUE(dimension.isDone);
      ++measured;
      const QORMathPoint2D start = dimension.description.Pt1LDC(), end = dimension.description.Pt2LDC();
      const QORMathVector2D feet = dimension.description.Pt2LDR() - dimension.description.Pt1LDR();
      // Without a formula the value is compared with itself, which leaves the check to the lines
      // below.
      EXPECT_NEAR(dimension.Value(), GetExpected(kind, shapes).value_or(dimension.Value()), 1e-6);
      if (kind == DrwDimDistance || kind == DrwDimLength) {
        const QORMathVector2D along = how.mode == DrwDimXMeasure   ? QORMathVector2D(1, 0)
                                      : how.mode == DrwDimYMeasure ? QORMathVector2D(0, 1)
                                                                   : QORMathDirection2D(end - start);
        // The span between the feet is projected on the direction of measuring: feet that differ
        // by (3, 4) give 3 in x, 4 in y, and 5 along their own direction.
        EXPECT_NEAR(dimension.Value(), std::abs(feet * along), 1e-6);
      }
      if (kind == DrwDimRadius || kind == DrwDimDiameter) continue;  // placed by a point again
      how.origin = DrwOriginUpdate;
      // Works from the stored records and placing; the points of the picks are not used again.
      Computed again = Update(dimension, picks, how);
      ExpectSame(again, dimension);
      EXPECT_EQ(again.sector, dimension.sector);
    }
  }
  // Without this the test would pass if hardly any kind were offered.
  EXPECT_GT(measured, 500);
}

TEST_F(RandomTest, KeepsKindsAndValuesWhenLinesAndCirclesAreTurned) {
  for (int round = 0; round < 200 && !HasFailure(); ++round) {
    std::vector<Shape> shapes(1 + Choose(2));
    for (Shape& shape : shapes) shape = DrawShape(LinesAndCircles);
    const double turn = Draw(0, 6);
    std::vector<Pick> picks, turned;
    for (const Shape& shape : shapes) {
      picks.push_back(Make(shape, 0));
      turned.push_back(Make(shape, turn));
    }
    const QORMathPoint2D place = DrawPoint();
    const std::vector<QORDrwDimType> kinds = Offer(picks, DrwDimProjectedMeasure);
    SCOPED_TRACE(testing::Message() << "round " << round << ", shapes " << shapes[0].kind << " and "
                                    << shapes.back().kind);
    // Compares the order of the kinds too, not just which ones there are.
    EXPECT_EQ(Offer(turned, DrwDimProjectedMeasure), kinds);
    for (const QORDrwDimType kind : kinds) {
      SCOPED_TRACE(kind);
      // Tangents and lengths of circles follow the axes of the view.
      if (kind == DrwDimDiameterTangent || kind == DrwDimRadiusTangent) continue;
      // The place is turned along with the shapes, so both scenes differ by a rotation alone and
      // the value must not change.
      EXPECT_NEAR(Measure(kind, turned, place.Rotated({}, turn)).Value(), Measure(kind, picks, place).Value(), 1e-6);
    }
  }
}

// Against points that lie close together on the elements.
TEST_F(RandomTest, AgreesWithSamplesOfTheCurves) {
  constexpr int count = 2000;
  const auto sample = [](const Shape& shape) {
    std::vector<QORMathPoint2D> points;
    for (int i = 0; i <= count; ++i) {
      const double along = static_cast<double>(i) / count;
      // An arc is sampled from its start to its end, closed curves over a full turn. With both
      // ends included there are 2001 points.
      const double angle = shape.kind == 2 ? shape.start + along * (shape.end - shape.start) : along * QOR2PI;
      const QORMathVector2D axis = shape.second - shape.first, way(std::cos(angle), std::sin(angle));
      points.push_back(shape.first + (shape.kind == 0 ? along * axis
                                      : shape.kind == 4
                                          ? way.x * axis + shape.along * way.y * QORMathVector2D(-axis.y, axis.x)
                                          : shape.radius * way));
    }
    return points;
  };
  for (int round = 0; round < 100 && !HasFailure(); ++round) {
    // One kind less leaves out the spline, for which the sampler has no formula. A point becomes a
    // line, using the second end that was drawn for it anyway.
    Shape shapes[] = {DrawShape(AllKinds - 1), DrawShape(AllKinds - 1)};
    for (Shape& shape : shapes)
      if (shape.kind == 3) shape.kind = 0;
    SCOPED_TRACE(testing::Message() << "round " << round << ", shapes " << shapes[0].kind << " and " << shapes[1].kind);
    const std::vector<Pick> picks{Make(shapes[0], 0), Make(shapes[1], 0)};
    const std::vector<QORMathPoint2D> points = sample(shapes[0]), others = sample(shapes[1]);
    const QORMathPoint2D place = DrawPoint();

    double length = 0, low = points[0].x, high = low, nearest = GetAnnTolerance(AnnInfinity);
    // Chords are a little shorter than the curve. For a circle of radius 50 the sum misses about
    // 0.00013 of 314.16, well within the tolerance.
    for (int i = 1; i <= count; ++i) length += points[i].DistanceTo(points[i - 1]);
    for (const QORMathPoint2D& point : points) {
      low = std::min(low, point.x);
      high = std::max(high, point.x);
    }
    // Every tenth sample of each curve makes 201 * 201 pairs instead of some four million.
    for (int i = 0; i <= count; i += 10)
      for (int j = 0; j <= count; j += 10) nearest = std::min(nearest, points[i].DistanceTo(others[j]));
    EXPECT_NEAR(Measure(DrwDimLengthCurvilinear, {picks[0]}, place).Value(), length, 1e-3);
    // Measured in x, the length of a curve is its extent between the leftmost and the rightmost
    // point.
    EXPECT_NEAR(Measure(DrwDimLength, {picks[0]}, place, {DrwDimXMeasure}).Value(), high - low, 1e-3);
    constexpr double step = 3;  // between the samples that were compared; nearer elements may cross
    if (nearest > step) {
      // Samples lie on the curves, so the nearest pair can be too far apart but not too close; the
      // tolerance leaves room for that.
      EXPECT_NEAR(Measure(DrwDimDistanceMin, picks, place).Value(), nearest, 0.5);
    }
  }
}

}  // namespace
