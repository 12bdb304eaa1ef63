// Geometry that lives in memory only, and what takes it for elements of a drawing.
#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "host/drawing/representation.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"
#include "tests/geometry_2d/places.h"

namespace {

using Line_var = QORVar<QORDftFurtiveLine>;
using Circle_var = QORVar<QORDftFurtiveCircle>;

// The delegate goes to the constructor of the line, which then keeps it alive and offers its
// interfaces as its own. Without one the line shows nothing.
Line_var Line(QORMathPoint2D start, QORMathPoint2D end, QORBaseUnknown* delegate = nullptr) {
  return Line_var::Adopt(new QORDftFurtiveLine(start, end, delegate));
}
// The constructor takes the centre as a pointer to its x, so y has to follow directly in memory.
// Angles are in radians, and two equal ones make an arc of length 0, not a full turn.
Circle_var Circle(QORMathPoint2D centre, double radius, double start, double end) {
  return Circle_var::Adopt(new QORDftFurtiveCircle(&centre.x, radius, start, end));
}

class Picture : public QORExtIVisu {
  QOR_CLASS(Picture, QORExtIVisu, QORImplementation)
 public:
  // Reached through GiveRep of the line that has this object as its delegate. GetRep then returns
  // the same rep, so it is built here once and kept.
  QORRep* BuildNewRep() override { return new QOR2DRep; }
};
QOR_TIE(Picture, QORI2DGeoVisu)

}  // namespace

TEST(Transient, IsTakenForAnElementOfADrawing) {
  const struct {
    QORBaseUnknown_var element;
    // A circle is expected as its centre, the vector from there to its start and the angle it
    // sweeps. With radius 5 from -π/2 to π/2 that is {5·cos(-π/2), 5·sin(-π/2)} = {0, -5} and π.
    QORAnn2DGeometry expected;
  } cases[] = {
      {Line({1, 2}, {4, 6}), QORAnnLine2D({1, 2}, {4, 6}, QORAnnConfiguration::AnnGvqConfig)},
      {Circle({1, 2}, 5, 0, 0), QORAnnCircle2D(QORAnnPoint2D(1, 2, QORAnnConfiguration::AnnGvqConfig), {5, 0}, 0,
                                               QORAnnConfiguration::AnnGvqConfig)},
      {Circle({1, 2}, 5, -QORPIBY2, QORPIBY2), QORAnnCircle2D(QORAnnPoint2D(1, 2, QORAnnConfiguration::AnnGvqConfig),
                                                              {0, -5}, QORPI, QORAnnConfiguration::AnnGvqConfig)},
  };
  for (const auto& each : cases)
    EXPECT_EQ(QORAnn2DGeometry(each.element, QORAnnConfiguration::AnnGvqConfig).IsIdentical(each.expected), S_OK)
        << each.element->IsA();
}

TEST(Transient, LineIsMeasuredByFractions) {
  const IDMCurve2D_var line = Line({0, 0}, {10, 0});
  double value, points[] = {4, 3, -5, 1}, params[2], distances[2];
  // Parameters run from 0 at the start to 1 at the end, and lengths have a sign: (0.2 - 0.8) · 10
  // = -6.
  EXPECT_EQ(line->GetLengthAtParam(0.8, 0.2, &value), S_OK);
  EXPECT_DOUBLE_EQ(value, -6);
  // Here the line ends the walk: 0.5 + 8/10 would be 1.3, and 1 comes back.
  EXPECT_EQ(line->GetParamAtLength(0.5, 8, &value), S_OK);
  EXPECT_DOUBLE_EQ(value, 1);
  // The start is brought onto the line before the length is added: -3 becomes 0, and 0 + 2/10 =
  // 0.2.
  EXPECT_EQ(line->GetParamAtLength(-3, 2, &value), S_OK);
  EXPECT_DOUBLE_EQ(value, 0.2);
  // Points are dropped onto the endless line, without a stop at its ends: {-5, 1} gets -0.5. The
  // way back in GetPointAtParam does not stop either, and it overwrites the points given here.
  EXPECT_EQ(line->GetParamAtPoint(2, points, nullptr, distances, params, nullptr), S_OK);
  EXPECT_DOUBLE_EQ(params[0], 0.4);
  EXPECT_DOUBLE_EQ(params[1], -0.5);
  EXPECT_DOUBLE_EQ(distances[0], 3);
  EXPECT_EQ(line->GetPointAtParam(2, params, points), S_OK);
  ExpectAll({QORMathPoint2D(points), QORMathPoint2D(points + 2)}, {{4, 0}, {-5, 0}});

  QORMathPoint2D first, second;
  const IDMCurve2D_var falling = Line({2, 0}, {0, 1});
  // For a line the box is just its two ends in their order, not sorted into low and high as it is
  // for an arc. Sorted, it would be {0, 0} and {2, 1}.
  EXPECT_EQ(falling->GetRangeBox(&first.x, &second.x), S_OK);
  ExpectAll({first, second}, {{2, 0}, {0, 1}});

  const IDMCurve2D_var none = Line({1, 1}, {1, 1.001});
  // A line of length 0.001 counts as having no direction. Both calls still return S_OK but write
  // nothing, which the 7 put in beforehand makes visible.
  params[0] = points[0] = 7;
  EXPECT_EQ(none->GetParamAtPoint(1, points, nullptr, nullptr, params, nullptr), S_OK);
  EXPECT_EQ(none->GetPointAtParam(1, params, points), S_OK);
  EXPECT_EQ(params[0], 7);
  EXPECT_EQ(points[0], 7);
}

TEST(Transient, ArcReachesAsFarAsItRuns) {
  const struct {
    double start, end;
    // The box has to include the outermost points passed on the way, not just the ends. From 1.75π
    // to 2.75π the arc passes 0 and π/2, hence high {4, 5}. Low comes from the ends, at 3/√2 =
    // √4.5 left of and below the centre.
    QORMathPoint2D low, high;
    double length;
  } cases[] = {{0, QOR2PI, {-2, -1}, {4, 5}, 6 * QORPI},
               {-QORPIBY2, QORPIBY2, {1, -1}, {4, 5}, 3 * QORPI},
               {QORPI, 3 * QORPI, {-2, -1}, {4, 5}, 6 * QORPI},
               {1.75 * QORPI, 2.75 * QORPI, {1 - std::sqrt(4.5), 2 - std::sqrt(4.5)}, {4, 5}, 3 * QORPI},
               {0, 0, {4, 2}, {4, 2}, 0}};
  for (const auto& each : cases) {
    const IDMCurve2D_var arc = Circle({1, 2}, 3, each.start, each.end);
    QORMathPoint2D low, high;
    double from, to, length, param;
    ASSERT_EQ(arc->GetRangeBox(&low.x, &high.x), S_OK);
    ExpectAll({low, high}, {each.low, each.high});
    ASSERT_EQ(arc->GetParamExtents(&from, &to), S_OK);
    // An arc given from -π/2 is moved on by a full turn, so its extents do not start below 0.
    EXPECT_GE(from, 0);
    ASSERT_EQ(arc->GetLengthAtParam(from, to, &length), S_OK);
    EXPECT_NEAR(length, each.length, 1e-9);
    // Going back from the length has to lead to the end again, also where the arc runs past 2π.
    ASSERT_EQ(arc->GetParamAtLength(from, length, &param), S_OK);
    EXPECT_NEAR(param, to, 1e-9);
  }
}

TEST(Transient, CircleTellsHowItRuns) {
  const Circle_var circle = Circle({1, 2}, 2, -QORPIBY2, QORPIBY2);
  QORMathPoint2D bottom(1, 0);
  double param = 0, curvature, slope[2], bend[2];
  QORMathVector2D tangent, normal;
  // The bottom is the start of the arc, given as -π/2, yet its parameter is reported as 1.5π.
  EXPECT_EQ(circle->GetParamAtPoint(1, &bottom.x, nullptr, nullptr, &param, nullptr), S_OK);
  EXPECT_NEAR(param, 1.5 * QORPI, 1e-12);

  // On the lower half, a sixth of a turn before the rightmost point, the circle rises by 1/√3 and bends upwards.
  param = -QORPI / 3;
  EXPECT_EQ(circle->GetTangent(1, &param, &tangent.x), S_OK);
  EXPECT_NEAR(tangent.y, 0.5, 1e-12);
  // At -π/3 the vector from the centre to the point has the direction {0.5, -√3/2}. The normal has
  // x = +0.5, so it points away from the centre. The curvature is 1/radius.
  EXPECT_EQ(circle->GetCurvature(1, &param, &normal.x, &curvature), S_OK);
  EXPECT_NEAR(normal.x, 0.5, 1e-12);
  EXPECT_DOUBLE_EQ(curvature, 0.5);
  EXPECT_EQ(circle->GetDerivatives(1, &param, slope, bend, nullptr), S_OK);
  EXPECT_NEAR(slope[1] / slope[0], 1 / std::sqrt(3), 1e-12);
  // Both ratios are derivatives of y by x, not by the angle. With d = x - 1 = 1 the second one is
  // 4 / (4 - d²)^1.5 = 4 / 3^1.5.
  EXPECT_NEAR(bend[1] / bend[0], 4 / std::pow(3, 1.5), 1e-12);

  const Circle_var none = Circle({1, 2}, 0, 0, 0);
  EXPECT_EQ(none->GetCurvature(1, &param, nullptr, &curvature), E_FAIL);
}

TEST(Transient, KeepsItsNameAndGraphicProperties) {
  const Line_var line = Line({0, 0}, {1, 0});
  char16_t* name = nullptr;
  EXPECT_EQ(line->GetName(&name), E_FAIL);
  EXPECT_EQ(name, nullptr);
  EXPECT_EQ(line->SetName(u"Kante"), S_OK);
  // A null name is refused and leaves the earlier one in place.
  EXPECT_EQ(line->SetName(nullptr), E_FAIL);
  ASSERT_EQ(line->GetName(&name), S_OK);
  EXPECT_EQ(std::u16string(name), u"Kante");
  // GetName hands out an array that belongs to the caller.
  delete[] name;

  EXPECT_EQ(line->SetGraphProp(63, 55), S_OK);
  // The first value has to be within 1 to 63, the second must not exceed 55. A refused pair
  // changes neither of the stored values.
  for (const auto& [first, second] : {std::pair(0u, 5u), std::pair(64u, 1u), std::pair(1u, 56u)})
    EXPECT_EQ(line->SetGraphProp(first, second), E_UNEXPECTED);
  unsigned first, second;
  EXPECT_EQ(line->GetGraphProp(first, second), S_OK);
  EXPECT_EQ(first, 63u);
  EXPECT_EQ(second, 55u);
}

TEST(Transient, LineIsShownByItsDelegate) {
  EXPECT_FALSE(QORI2DGeoVisu_var(Line({0, 0}, {1, 0})));

  auto picture = QORVar<Picture>::Adopt(new Picture);
  Line_var line = Line({0, 0}, {1, 0}, picture);
  QORI2DGeoVisu_var shown = line;
  ASSERT_TRUE(shown);
  // The interface comes from the delegate but passes for the line itself, so comparing it with the
  // line holds.
  EXPECT_TRUE(shown == line);
  QORRep* const rep = shown->GiveRep();
  EXPECT_TRUE(rep);
  EXPECT_EQ(picture->GetRep(), rep);

  QORI2DGeoVisu_var own;
  // This special identifier leads past the line to the delegate's own interface, which compares
  // equal to the picture.
  ASSERT_EQ(shown->QueryInterface(IID_QORInterfaceOnDelegate, reinterpret_cast<void**>(own.Receive())), S_OK);
  EXPECT_TRUE(own == picture);

  // The line keeps its delegate, and nothing else does.
  const QORBaseUnknown_WR seen(picture);
  own = nullptr;
  picture = nullptr;
  EXPECT_TRUE(seen.Get());
  // The interface holds the line as well, so the delegate goes only when both variables have let
  // go.
  shown = nullptr;
  line = nullptr;
  EXPECT_FALSE(seen.Get());
}
