// Dimensions of drawn lines follow them.
#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/commands.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"
#include "tests/sketch/plan_scene.h"

namespace {

// The upper line is redrawn from y = 40 to y = 55 and from 80 to 60 long. The distance must then
// read 55 and the length 60 after nothing more than an Update of each dimension.
TEST_F(DimensionCreation, FollowsItsLines) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  const QORMathPoint2D place(120, 10);
  // The address of x stands for both coordinates here and in the tests below: the callee reads two
  // doubles, so y has to follow x directly in the point.
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  const Dimension length = Create(DrwDimLength, {{upper, {50, 40}}}, nullptr);
  ASSERT_TRUE(distance.feature && length.feature);
  EXPECT_NEAR(std::abs(length.GetEnds().first.y - 40), 5, 1e-9) << "beside the line";

  const QORMathPoint2D start(0, 55), end(60, 55);
  QORSketchServices::SetLine(upper, &start.x, &end.x);
  // SetLine only changes the line. The dimensions are computed anew one by one before their values
  // are read.
  distance.feature->Update(nullptr);
  length.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 55, 1e-9);
  EXPECT_NEAR(length.GetValue(), 60, 1e-9);
  EXPECT_NEAR(distance.GetEnds().second.y, 55, 1e-9);
  // The upper line now ends at x = 60, but the dimension line has to stay at x = 120 where it was
  // placed. Only its end moves up.
  EXPECT_NEAR(distance.GetEnds().second.x, 120, 1e-9);
}

// Computing leaves a trace between lines that are moved onto each other. There is no way from one to the other any
// more, but arrows still point at them from both sides.
TEST_F(DimensionCreation, SaysZeroBetweenLinesThatMeet) {
  // Both are directions of length 1, (0.8, 0.6) and (-0.6, 0.8), so the factors before them are
  // plain distances. The pick is at (26, 32) and the place at (40.8, 45.6).
  const QORMathDirection2D along(4, 3), across(-3, 4);
  const QORMathPoint2D start(10, 20), pick = start + 20 * along, place = start + 40 * along + 2 * across;
  const double turn = 0.5;
  // The trace is what remains of the distance or the angle once the lines have been moved
  // together. Both signs are tried, since a trace below zero puts the second line on the other
  // side of the first.
  for (const double trace : {0.0, 1e-7, -1e-7}) {
    SCOPED_TRACE(trace);
    const QORISpecObject_var border = scene.Line(start, start + 50 * along),
                             wall = scene.Line(start + 5 * across, start + 50 * along + 5 * across),
                             arm = scene.Line(start, (start + 50 * along).Rotated(start, turn));
    // The wall lies 5 beside the border and the arm is turned 0.5 away from it, so both dimensions
    // begin with a direction that can be told from the geometry.
    const Dimension made[] = {Create(DrwDimDistance, {{border, pick}, {wall, pick + 5 * across}}, &place.x),
                              Create(DrwDimAngle, {{border, pick}, {arm, pick.Rotated(start, turn)}}, &place.x)};
    // The default matrix turns nothing, so this is a mere shift. The wall goes from 5 to the trace
    // beside the border, and the arm below goes from 0.5 to an angle of the trace.
    QORSketchServices::Transform(wall, {QORMath2x2Matrix(), (trace - 5) * across});
    QORSketchServices::Transform(arm, QORMathTransformation2D::Rotation(start, trace - turn));
    for (const Dimension& dimension : made) {
      SCOPED_TRACE(dimension.dimension->GetDimensionType());
      dimension.feature->Update(nullptr);
      EXPECT_FALSE(dimension.IsMarked());
      // The limit is wider than the largest trace of 1e-7, so a value of exactly zero passes and
      // so does the trace itself.
      EXPECT_NEAR(dimension.GetValue(), 0, 1e-6);
      const LegacyDimensionLayout& layout = GetLayout(dimension.model);
      ASSERT_EQ(layout.symbols.size(), 2u);
      // The arrows must stand square to the border, on either side of it, and the next check has
      // them point against each other. A direction taken from two coinciding ends would have no
      // length to go by.
      EXPECT_NEAR(std::abs(layout.symbols[0].direction * across), 1, 1e-4);
      EXPECT_NEAR(layout.symbols[0].direction * layout.symbols[1].direction, -1, 1e-4);
      // An angle of nearly zero can also be drawn as nearly a full turn. The text would then be
      // far from the place, so its distance tells the two apart.
      EXPECT_LT(layout.texts[0].start.DistanceTo(place), 20) << "its line goes round";
      // The carrier of an angle is no straight line, so this part is for the distance alone.
      if (layout.carrier.IsLine()) {
        EXPECT_TRUE(IsReadable(layout.placement.alongAxis)) << "its value stands below it";
      }
    }
  }
}

// Doubling the curves about the origin also doubles the gaps between them. The same table
// therefore serves twice, first with its values and then with twice these.
TEST_F(DimensionCreation, GrowsWithItsCurves) {
  const double centre[] = {0, 0}, axis[] = {20, 0};
  const QORISpecObject_var ellipse = QORI2DWFFactory_var(scene.view)->CreateEllipse(centre, axis, 0.5),
                           inner = scene.Circle({0, 0}, 30), outer = scene.Circle({0, 0}, 50),
                           aside = scene.Circle({200, 0}, 10);
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    double value;
    QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure;
  } cases[] = {{"radius where the ellipse is sharpest", DrwDimRadius, {{ellipse, {20, 0}}}, {90, 0}, 5},
               {"width of the ellipse", DrwDimLength, {{ellipse, {20, 0}}}, {0, 90}, 40, DrwDimXMeasure},
               {"gap between rings", DrwDimDistanceOffset, {{inner, {30, 0}}, {outer, {50, 0}}}, {90, 0}, 20},
               {"gap between circles", DrwDimDistanceMin, {{outer, {50, 0}}, {aside, {190, 0}}}, {90, 80}, 140},
               {"circumference", DrwDimLengthCircular, {{inner, {30, 0}}}, {0, 90}, 30 * QOR2PI},
               {"diameter from the side", DrwDimDiameterTangent, {{inner, {30, 0}}}, {0, 90}, 60, DrwDimXMeasure}};
  std::vector<Dimension> made;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.kind, each.picks, &each.place.x, each.mode));
    // The test stops here on a failure, because the next line reads the value of the dimension and
    // the loop at the end relies on made having one entry for each case, in the same order.
    ASSERT_TRUE(made.back().feature);
    EXPECT_NEAR(made.back().GetValue(), each.value, 1e-6);
  }
  const QORMathTransformation2D twice(QORMath2x2Matrix({2, 0}, {0, 2}), {0, 0});
  // Several cases share a curve, so the curves are scaled in a loop of their own. Scaling them per
  // case would enlarge inner three times.
  for (const QORISpecObject_var& curve : {ellipse, inner, outer, aside}) QORSketchServices::Transform(curve, twice);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    made[i].feature->Update(nullptr);
    EXPECT_NEAR(made[i].GetValue(), 2 * cases[i].value, 1e-6);
  }
}

// Each length is placed above its element, and that element is then mirrored, turned and mirrored
// again. The ends of the dimension line must go through the same motions, so a line that changes
// sides after a mirroring is caught.
TEST_F(DimensionCreation, StaysOnTheSideOfItsLineInTheMirror) {
  const auto drawCurve = [&] {
    const double points[] = {0, 0, 10, 8, 25, 6, 40, 15};
    return Pick{QORI2DWFFactory_var(scene.view)->CreateSpline(4, points), {10, 8}};
  };
  const auto drawSlope = [&] { return Pick{scene.Line({0, 0}, {20, -40}), {10, -20}}; };
  // The seam comes first in the list, then the two points that bound the part to be measured. The
  // points are created on the curve itself, so they belong to it rather than lying loose at the
  // same place.
  const auto betweenNotches = [&](const Pick& seam, const QORMathPoint2D& start, const QORMathPoint2D& end) {
    const QORI2DWFFactory_var sketch = scene.view;
    return std::vector<Pick>{seam,
                             {sketch->CreatePointOnCurve(seam.element, &start.x), start},
                             {sketch->CreatePointOnCurve(seam.element, &end.x), end}};
  };
  const double above[] = {10, 30};
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
  } cases[] = {{"curve", DrwDimLengthCurvilinear, {drawCurve()}},
               {"line, along it", DrwDimLengthCurvilinear, {{scene.Line({0, 0}, {40, 0}), {10, 0}}}},
               {"slope", DrwDimLength, {drawSlope()}},
               {"between notches of a curve", DrwDimLengthCurvilinear, betweenNotches(drawCurve(), {10, 8}, {25, 6})},
               {"between notches of a slope", DrwDimLength, betweenNotches(drawSlope(), {5, -10}, {15, -30})}};
  for (const auto& [what, kind, picks] : cases) {
    SCOPED_TRACE(what);
    const Dimension length = Create(kind, picks, above);
    ASSERT_TRUE(length.feature);
    // The ends are kept as they were before the first motion. They are compared with the whole
    // motion later, so errors of single steps can't hide in a new starting point.
    const auto [start, end] = length.GetEnds();
    QORMathTransformation2D motion;
    // The first and the last step have the determinant -1 and are mirrorings, the one between is a
    // quarter turn. The element is thus seen mirrored after one and after two steps, and the right
    // way round again after three.
    for (const QORMathTransformation2D& step :
         {QORMathTransformation2D({{-1, 0}, {0, 1}}, {90, 0}), QORMathTransformation2D({{0, 1}, {-1, 0}}, {0, 0}),
          QORMathTransformation2D({{0.6, 0.8}, {0.8, -0.6}}, {0, 20})}) {
      // The new step has to stand on the left, as it acts on what the earlier ones have made.
      motion = step * motion;
      // Only the element that is measured is transformed. With notches the ends can be right only
      // if the points on the seam go along with it.
      QORSketchServices::Transform(picks[0].element, step);
      length.feature->Update(nullptr);
      EXPECT_LT(length.GetEnds().first.DistanceTo(motion * start), 1e-6);
      EXPECT_LT(length.GetEnds().second.DistanceTo(motion * end), 1e-6);
    }
  }
}

// Its arrows just fit between the extension lines, which are just as long as their gap.
TEST_F(DimensionCreation, LooksTheSameHoweverFarItHasTurned) {
  constexpr double scale = 0.02, turn = 10 * QORDegreeToRadian;
  QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
  const QORISpecObject_var line = scene.Line({300, 200}, {600, 200});
  // The place is 2 above the line on paper, which is 2 / 0.02 = 100 in the view.
  const double place[] = {303, 200 + 2 / scale};
  const Dimension length = Create(DrwDimLength, {{line, {302, 200}}}, place);
  for (int i = 0; i < 9; ++i) {
    SCOPED_TRACE(i);
    // The layout is fetched again on each pass, as the update at the end of the pass computes the
    // dimension anew.
    const LegacyDimensionLayout& layout = GetLayout(length.model);
    ASSERT_EQ(layout.symbols.size(), 2u);
    // The first arrow points away from the tip of the second, so both stand between the extension
    // lines. Were they put outside, their directions would turn round and the product would be
    // negative.
    EXPECT_GT(layout.symbols[0].direction * (layout.symbols[0].tip - layout.symbols[1].tip), 0);
    ASSERT_EQ(layout.extensionLines.size(), 2u);
    // At this scale 200 in the view are 4 on paper. The length must not change with the angle.
    for (const LegacyDimensionItem& each : layout.extensionLines) EXPECT_NEAR(each.p1.DistanceTo(each.p2), 200, 1e-6);
    QORSketchServices::Transform(line, QORMathTransformation2D::Rotation({}, turn));
    length.feature->Update(nullptr);
  }
}

// Such curves have another radius everywhere.
TEST_F(DimensionCreation, MeasuresBendsAtTheSamePlaceWhereverTheyGo) {
  const double centre[] = {0, 0}, axis[] = {20, 0}, points[] = {50, 0, 60, 8, 70, 0, 80, 3};
  const auto factory = QORI2DWFFactory_var(scene.view);
  const Pick ellipse{factory->CreateEllipse(centre, axis, 0.5), {0, 10}},
      curve{factory->CreateSpline(4, points), {80, 3}};
  const double aboveEllipse[] = {14, 25}, aboveCurve[] = {64, 25}, behindCurve[] = {95, 20};
  const Dimension radii[] = {Create(DrwDimRadius, {ellipse}, aboveEllipse), Create(DrwDimRadius, {curve}, aboveCurve),
                             Create(DrwDimRadius, {curve}, behindCurve)};
  double before[3];
  QORMathPoint2D tips[3];
  // The second end is the one at the curve. The values before the first step are kept throughout,
  // while the tips are carried on from step to step.
  for (int i : {0, 1, 2}) before[i] = radii[i].GetValue(), tips[i] = radii[i].GetEnds().second;
  const struct {
    QORMathTransformation2D motion;
    // It counts from the beginning and not from the step before: the last step only mirrors, but
    // its curves are still twice as large as drawn.
    double scale;  // all in all
  } steps[] = {{{QORMath2x2Matrix({1, 0}, {0, 1}), {30, -70}}, 1},
               {{QORMath2x2Matrix({0, 1}, {-1, 0}), {0, 0}}, 1},
               {{QORMath2x2Matrix({-0.6, 0.8}, {0.8, 0.6}), {9, 0}}, 1},
               {{QORMath2x2Matrix({2, 0}, {0, 2}), {0, 0}}, 2},
               {{QORMath2x2Matrix({1, 0}, {0, -1}), {0, 0}}, 2}};
  for (const auto& [motion, scale] : steps) {
    // The curves are moved once per step and before any radius is updated, because two of the
    // radii hang on the same spline.
    for (const Pick& each : {ellipse, curve}) QORSketchServices::Transform(each.element, motion);
    for (int i : {0, 1, 2}) {
      tips[i] = motion * tips[i];
      radii[i].feature->Update(nullptr);
      EXPECT_NEAR(radii[i].GetValue(), scale * before[i], 1e-6);
      EXPECT_LT(radii[i].GetEnds().second.DistanceTo(tips[i]), 1e-6);
      // Building it anew right after the update must not choose another spot, though nothing is
      // picked this time.
      radii[i].model->Build();
      EXPECT_NEAR(radii[i].GetValue(), scale * before[i], 1e-6);
    }
  }
}

// The spline gets points taken away or added at either end, with the drawn state in between. Its
// parameters and its length before the bend change with that, but the radius must still sit at the
// same bend.
TEST_F(DimensionCreation, OfABendStaysThereWhileTheCurveIsTrimmedOrGoesOn) {
  using Points = std::vector<double>;
  const Points drawn{0, 0, 40, 60, 70, 130, 80, 200, 50, 260, 0, 300, -80, 310};
  // Two numbers make a point, so leaving out a point means stepping over two entries.
  Points withoutFirst(drawn.begin() + 2, drawn.end()), withoutLast(drawn.begin(), drawn.end() - 2), withFirst = drawn,
                                                                                                    withLast = drawn;
  withFirst.insert(withFirst.begin(), {-30, -50});
  withLast.insert(withLast.end(), {-140, 300});
  const QORISpecObject_var curve = QORI2DWFFactory_var(scene.view)->CreateSpline(7, drawn.data());
  const IDMCurve2D_var shape = curve;
  // Both spots are inner points of the spline that none of the variants removes. The first one
  // names its type, as the list takes its element type from there and the braces after it have
  // none of their own.
  for (const QORMathPoint2D& picked : {QORMathPoint2D(70, 130), {80, 200}}) {
    const double place[] = {140, 170};
    const Dimension radius = Create(DrwDimRadius, {{curve, picked}}, place);
    const QORMathPoint2D tip = radius.GetEnds().second;
    for (const Points& points : {withoutFirst, drawn, withoutLast, drawn, withFirst, drawn, withLast, drawn}) {
      QORFields(curve).SetReals("Data", points);
      // The whole container is updated instead of the single feature, so the dimension has to
      // notice by itself that its curve has changed.
      QORUpdateContainer(scene.GetContainer());
      QORMathPoint2D now = radius.GetEnds().second;
      // A spline through other points also runs slightly differently between the remaining ones.
      // The tip may therefore shift a little, but by less than 1.
      EXPECT_LT(now.DistanceTo(tip), 1) << now.x << ", " << now.y;
      double parameter, curvature;
      QORMathVector2D normal;
      // The value is checked against the curve as it is now: the parameter is looked up at the
      // present tip, and radius times curvature must be 1 there. The curvature may be negative,
      // depending on the side to which the curve bends.
      shape->GetParamAtPoint(1, &now.x, nullptr, nullptr, &parameter, nullptr);
      shape->GetCurvature(1, &parameter, &normal.x, &curvature);
      EXPECT_NEAR(radius.GetValue() * std::abs(curvature), 1, 1e-6);
    }
  }
}

// Square to the first line, as one that was made that way.
TEST_F(DimensionCreation, LeavesTheAxisThatItWasMeasuredAlong) {
  const Pick level{scene.Line({10, 60}, {70, 60}), {60, 60}}, upright{scene.Line({100, 0}, {100, 50}), {100, 40}};
  const double place[] = {35, 85};
  // Along x the nearest ends are at 70 and 100, which makes 30. Square to the level line the ends
  // are at y = 60 and y = 50, which makes 10.
  const Dimension distance = Create(DrwDimDistance, {level, upright}, place, DrwDimXMeasure);
  EXPECT_NEAR(distance.GetValue(), 30, 1e-9);
  // The projected mode comes first, so the value has to change from 30 to 10 at once. The last two
  // modes show that the dimension can still be set back to either axis.
  for (const auto& [mode, value] : {std::pair(DrwDimProjectedRep, 10.0), {DrwDimXRep, 30.0}, {DrwDimYRep, 10.0}}) {
    distance.GetLine()->SetLineMode(mode, nullptr);
    distance.feature->Update(nullptr);
    EXPECT_NEAR(distance.GetValue(), value, 1e-9) << "mode " << mode;
  }
}

// A length that is limited by a point on its line measures one part only, and InvertPartialDim
// changes over to the other. The limit at x = 30 divides the line of 100 into 30 and 70.
TEST_F(DimensionCreation, TurnsToTheOtherPartOfItsLine) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const double limit[] = {30, 0};
  QORListValQORBaseUnknown_var limits;
  limits.Append(QORI2DWFFactory_var(scene.view)->CreatePoint(limit));
  const Dimension length = Create(DrwDimLength, {{line, {90, 0}}}, nullptr);
  // Without a limit there is no other part, so the call has to refuse. This is asked before the
  // limit is set.
  EXPECT_EQ(QORDrwDimServices::InvertPartialDim(length.dimension), E_UNEXPECTED) << "it measures all of it";
  QORAnnAssociativity record;
  // The length is tied to the second end of the line and then limited at 30, so it reads 100 - 30
  // = 70 first.
  record.CurvePoint = apExtremity2;
  const QORIDimCst_var constraint = length.dimension->GetDimCst();
  QORAnnServices::AdjustCst(record, constraint);
  length.model->SetLimitingElements(limits, 1);
  length.feature->Update(nullptr);
  EXPECT_NEAR(length.GetValue(), 70, 1e-9);
  // Two inversions lead to the other part and back again. The value is read without an update in
  // between, so the call itself has to leave the dimension computed.
  for (const double value : {30, 70}) {
    EXPECT_EQ(QORDrwDimServices::InvertPartialDim(length.dimension), S_OK);
    EXPECT_NEAR(length.GetValue(), value, 1e-9);
  }
}

// It runs counter-clockwise there too, so that its ends have changed places.
TEST_F(DimensionCreation, KeepsItsPartOfAnArcThatIsMirrored) {
  constexpr double centre[] = {0, 0}, radius = 50, start = 0.3, end = 2.5, place[] = {60, 60};
  // The notch is at the angle 1 on an arc from 0.3 to 2.5. The pick (30, 40) is at about 0.93,
  // just before the notch, so the first part of 50 * 0.7 = 35 is measured, and after the inversion
  // the other one of 50 * 1.5 = 75.
  const QORMathPoint2D limit(radius * std::cos(1), radius * std::sin(1));
  const QORISpecObject_var arc = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, radius, start, end),
                           notch = QORI2DWFFactory_var(scene.view)->CreatePoint(&limit.x);
  // The variable counts for the whole process. It is set only while the dimension is created and
  // removed straight after, so that neither the rest of this test nor later ones see it.
  setenv("QOR_TDE_LA", "", 1);
  const Dimension length = Create(DrwDimLengthCurvilinear, {{arc, {30, 40}}, {notch, limit}}, place);
  unsetenv("QOR_TDE_LA");
  const QORMathTransformation2D mirror{{{-1, 0}, {0, 1}}, {}};
  for (const double value : {radius * (1 - start), radius * (end - 1)}) {
    EXPECT_NEAR(length.GetValue(), value, 1e-6);
    // The second pass mirrors everything back, so each part is checked in both states. Mirrored,
    // the arc runs from about 0.64 to 2.84 with the notch at 2.14: the first part is now the last
    // one, yet still 0.7 wide.
    for (int i = 0; i < 2; ++i) {
      // The notch is a point of its own and not one made on the arc, so it has to be mirrored too.
      for (const QORISpecObject_var& each : {arc, notch}) QORSketchServices::Transform(each, mirror);
      QORUpdateContainer(scene.GetContainer());
      EXPECT_NEAR(length.GetValue(), value, 1e-6);
    }
    EXPECT_EQ(QORDrwDimServices::InvertPartialDim(length.dimension), S_OK);
  }
}

// The lines of dimensions stay on their side of the elements, whatever becomes of them all together, and as far away as
// they are on paper, unless they are scaled too. Those of elements that were changed before have followed them already.
TEST_F(DimensionCreation, MovesWithItsElements) {
  PlanScene plan;
  plan.view = scene.view;
  // The slanting line joins the two points, from (0, 0) to (30, 40), so it is 50 long and shares
  // its ends with the dimensions between corners.
  const QORISpecObject_var floor = scene.Line({0, 0}, {100, 0}), ceiling = scene.Line({0, 40}, {80, 40}),
                           foot = plan.Point({0, 0}), head = plan.Point({30, 40}), slanting = plan.Join(foot, head),
                           circle = scene.Circle({20, 70}, 10);
  const double centre[] = {0, 150}, axis[] = {30, 0}, points[] = {100, 0, 110, 10, 120, 5, 130, 0, 145, 15};
  const auto factory = QORI2DWFFactory_var(scene.view);
  const QORISpecObject_var ellipse = factory->CreateEllipse(centre, axis, 0.5),
                           curve = factory->CreateSpline(5, points);
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
  } cases[] = {{"distance", DrwDimDistance, {{floor, {0, 0}}, {ceiling, {0, 40}}}, {-20, 20}},
               {"length", DrwDimLength, {{ceiling, {50, 40}}}, {50, 20}},
               {"between corners", DrwDimDistance, {{foot, {0, 0}}, {head, {30, 40}}}, {40, 20}},
               {"from a corner", DrwDimDistance, {{foot, {0, 0}}, {ceiling, {0, 40}}}, {-20, 20}},
               {"slanting length", DrwDimLength, {{slanting, {15, 20}}}, {40, 20}},
               {"angle", DrwDimAngle, {{slanting, {15, 20}}, {floor, {50, 0}}}, {40, 20}},
               {"radius", DrwDimRadius, {{circle, {20, 80}}}, {40, 100}},
               {"diameter", DrwDimDiameter, {{circle, {20, 80}}}, {40, 100}},
               {"radius of an ellipse", DrwDimRadius, {{ellipse, {16, 163}}}, {40, 190}},
               {"radius of a curve", DrwDimRadius, {{curve, {110, 10}}}, {112, 30}}};
  // A shift and two turns are followed by three mirrorings. The last two motions also change the
  // size, to half with a quarter turn and to double with a mirroring.
  const QORMathTransformation2D motions[] = {{{{1, 0}, {0, 1}}, {13, -7}},
                                             QORMathTransformation2D::Rotation({10, 5}, 2),
                                             QORMathTransformation2D::Rotation({10, 5}, 3.5),
                                             {{{-1, 0}, {0, 1}}, {}},
                                             {{{1, 0}, {0, -1}}, {}},
                                             {{{0, 1}, {1, 0}}, {}},
                                             {{{0, 0.5}, {-0.5, 0}}, {3, 4}},
                                             {{{-2, 0}, {0, 2}}, {3, 4}}};
  std::vector<Dimension> dimensions;
  for (const auto& each : cases) dimensions.push_back(Create(each.kind, each.picks, &each.place.x));
  // The values serve as indices into the names below, so both have to keep the same order.
  enum Order { ElementsDuringMove, ElementsBefore, DimensionsFirst, ElementsAlone };
  constexpr const char* orders[] = {"elements during the move", "elements before it", "dimensions first",
                                    "elements alone"};
  // From where the line is placed: that of a round size leads to its circle.
  const auto getFeet = [](const Dimension& each) {
    QORMathPoint2D first, second, centre;
    const int kind = each.dimension->GetDimensionType();
    if (kind == DrwDimAngle) {
      each.GetLine()->GetDimLinePoints(&first.x, &second.x, &centre.x);
      return std::pair(centre, centre);
    }
    if (kind != DrwDimDistance && kind != DrwDimLength) return each.GetEnds();
    each.dimension->GetExtensionLine()->GetExtLinePoints(&first.x, &second.x, &centre.x);
    return std::pair(first, second);
  };
  const auto move = [&](const QORMathTransformation2D& motion, Order order) {
    // The determinant is the factor for areas and its root the one for lengths: 0.25 gives 0.5.
    // The sign is dropped because it is negative for a mirroring.
    const double scale = std::sqrt(std::abs(motion.GetMatrix().GetDeterminant()));
    std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>> before, feet;
    std::vector<double> values;
    // Everything is read before the first element moves, since the expected places are derived
    // from it afterwards.
    for (const Dimension& each : dimensions) {
      before.push_back(each.GetEnds());
      feet.push_back(getFeet(each));
      values.push_back(each.GetValue());
    }
    const auto moveAll = [&] {
      // It lives until the lambda returns, so the whole move lies within one step, which the Undo
      // at the end of move takes back.
      const Step step;
      const auto moveElements = [&] {
        // The points foot and head are missing on purpose here: the dimensions on them are still
        // expected to follow, by way of the line that joins them.
        for (const QORISpecObject_var& element : {floor, ceiling, slanting, circle, ellipse, curve})
          QORSketchServices::Transform(element, motion);
      };
      if (order == ElementsBefore || order == ElementsAlone) moveElements();
      if (order == ElementsAlone) return QORUpdateContainer(scene.GetContainer());
      // Each phase runs through all dimensions before the next one begins, so the elements can be
      // moved between BeforeMove and Move, or between Move and AfterMove.
      for (const Dimension& each : dimensions) QORIMove2D_var(each.feature)->BeforeMove();
      if (order == ElementsDuringMove) moveElements();
      for (const Dimension& each : dimensions) QORIMove2D_var(each.feature)->Move(motion);
      if (order == DimensionsFirst) moveElements();
      for (const Dimension& each : dimensions) QORIMove2D_var(each.feature)->AfterMove();
      return S_OK;
    };
    EXPECT_EQ(moveAll(), S_OK);
    for (std::size_t i = 0; i < dimensions.size(); ++i) {
      // The number of the motion is its distance from the start of the array. That works only
      // while motion is a reference to the array's own element, all the way from the loop below.
      SCOPED_TRACE(testing::Message() << cases[i].what << ", motion " << &motion - motions << ", " << orders[order]);
      const auto [start, end] = dimensions[i].GetEnds();
      // When only the elements move, the dimension line keeps its distance on paper, so the offset
      // is divided by the scale beforehand. An offset of 20 at scale 0.5 is stretched to 40, and
      // the motion then makes it 20 again.
      const double share = order == ElementsAlone ? 1 / scale : 1;
      const QORMathPoint2D wanted[] = {motion * (feet[i].first + share * (before[i].first - feet[i].first)),
                                       motion * (feet[i].second + share * (before[i].second - feet[i].second))};
      // A dimension may swap its two ends, after a mirroring for instance. The nearer one is
      // looked for, and the flag then serves as an index, so that both ends still have to match
      // different points.
      const bool isTurned = start.DistanceTo(wanted[0]) > start.DistanceTo(wanted[1]);
      EXPECT_LT(start.DistanceTo(wanted[isTurned]), 1e-6);
      EXPECT_LT(end.DistanceTo(wanted[!isTurned]), 1e-6);
      // Angles stay the same under these motions, while lengths, distances and radii grow with the
      // scale.
      EXPECT_NEAR(dimensions[i].GetValue(), values[i] * (cases[i].kind == DrwDimAngle ? 1 : scale), 1e-6);
    }
    QORUndoManager::Undo();
  };
  for (const QORMathTransformation2D& motion : motions)
    for (const Order order : {ElementsDuringMove, ElementsBefore, DimensionsFirst, ElementsAlone}) move(motion, order);
}

// The lines make a full turn in fifteen steps of 24 degrees. On the way they pass through
// directions where a value has to be turned to stay readable, and the dimension lines must not
// change sides there.
TEST_F(DimensionCreation, StaysOnItsSideWhileItsLinesTurn) {
  const QORISpecObject_var floor = scene.Line({0, 0}, {100, 0}), ceiling = scene.Line({0, 40}, {100, 40});
  const QORMathPoint2D below(50, -20), beside(130, 10);
  const Dimension dimensions[] = {Create(DrwDimLength, {{floor, {50, 0}}}, &below.x),
                                  Create(DrwDimDistance, {{floor, {100, 0}}, {ceiling, {100, 40}}}, &beside.x)};
  const QORMathPoint2D places[] = {dimensions[0].GetEnds().first, dimensions[1].GetEnds().first};
  constexpr double step = 24;
  for (double degrees = step; degrees <= 360; degrees += step) {
    SCOPED_TRACE(degrees);
    for (const QORISpecObject_var& line : {floor, ceiling})
      QORSketchServices::Transform(line, QORMathTransformation2D::Rotation({0, 0}, step * QORDegreeToRadian));
    for (const int i : {0, 1}) {
      dimensions[i].feature->Update(nullptr);
      // The expected place is turned from the original one by the whole angle, so inaccuracies
      // that the dimension gathers from step to step would show up.
      const QORMathPoint2D wanted = places[i].Rotated({0, 0}, degrees * QORDegreeToRadian);
      EXPECT_LT(dimensions[i].GetEnds().first.DistanceTo(wanted), 1e-6);
    }
  }
}

// The dimension has followed its line by then, and the texts have followed the dimension.
TEST_F(DimensionCreation, KeepsTextsBesideItInAPlanThatIsMovedWithAllOfIt) {
  const Pick floor{scene.Line({0, 0}, {300, 0}), {100, 0}};
  const double above[] = {150, 40};
  const Dimension length = Create(DrwDimLength, {floor}, above);
  const QORIDrwAnnotation_var text = scene.Add("DrwSimpleText"), onText = scene.Add("DrwSimpleText");
  text->InitPosition(130, 42, 0);
  onText->InitPosition(130, 52, 0);
  // The first text hangs on the dimension and the second on the first text. Both are also selected
  // for the move, so each could be moved twice: once by what it hangs on and once by itself.
  ASSERT_EQ(text->SetAssociativePosition(length.feature, 0, 1, AssDefaultBehavior, AssOnDimension), S_OK);
  ASSERT_EQ(onText->SetAssociativePosition(text, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  QORUpdateContainer(scene.GetContainer());
  // The same features are selected in both orders, so that the result can't depend on whether a
  // text comes before or after what it hangs on.
  const QORListValQORBaseUnknown_var selections[] = {{length.feature, text, onText}, {onText, text, length.feature}};
  std::pair<QORIDrwAnnotation_var, QORMathPoint2D> wanted[] = {{text, {130, 42}}, {onText, {130, 52}}};
  for (const QORListValQORBaseUnknown_var& selection : selections)
    for (const QORMathTransformation2D& motion :
         {QORMathTransformation2D({}, {900, 400}), QORMathTransformation2D::Rotation({10, 5}, QORPI / 4),
          QORMathTransformation2D::Rotation({10, 5}, -QORPI / 4)}) {
      QORSketchServices::Transform(floor.element, motion);
      EXPECT_EQ(QORDrawingCommands::Move(selection, motion), S_OK);
      QORUpdateContainer(scene.GetContainer());
      for (auto& [each, there] : wanted) {
        // The wanted place is carried on through all six moves, as the scene isn't put back
        // between the selections.
        there = motion * there;
        QORMathPoint2D place;
        each->GetPosition(place.x, place.y);
        EXPECT_LT(place.DistanceTo(there), 1e-6) << place.x << ", " << place.y;
      }
    }
}

// Its marked numbers belong to the place where they were.
TEST_F(DimensionCreation, MovesWithItsPlanAfterItHasLostALine) {
  const Pick floor{scene.Line({0, 0}, {100, 0}), {50, 0}}, ramp{scene.Line({0, 0}, {60, 80}), {30, 40}},
      wall{scene.Line({100, 0}, {100, 80}), {100, 40}};
  const double between[] = {80, 40}, beside[] = {120, 40};
  const Dimension made[] = {Create(DrwDimAngle, {floor, ramp}, between), Create(DrwDimLength, {wall}, beside)};
  // The angle keeps one of its two lines while the length loses its only one. Neither can be
  // measured any more, so both have to be marked.
  for (const Pick& each : {ramp, wall}) QORDeleteFeature(each.element);
  QORUpdateContainer(scene.GetContainer());
  for (const QORMathTransformation2D& motion :
       {QORMathTransformation2D({}, {0, 1000}), QORMathTransformation2D::Rotation({10, 5}, QORPI / 4)}) {
    std::vector<QORMathPoint2D> wanted;
    // The wanted places are taken before anything moves and anew for each motion. The length has
    // no element left to follow, so Move alone has to carry it.
    for (const Dimension& each : made) wanted.push_back(motion * each.GetEnds().first);
    QORSketchServices::Transform(floor.element, motion);
    QORDrawingCommands::Move({made[0].feature, made[1].feature}, motion);
    QORUpdateContainer(scene.GetContainer());
    for (const int i : {0, 1}) {
      // Moving must not clear the mark, although the floor under the angle has been moved as well.
      EXPECT_TRUE(made[i].IsMarked());
      EXPECT_LT(made[i].GetEnds().first.DistanceTo(wanted[i]), 1e-6) << "dimension " << i;
    }
  }
}

// It was moved aside, along its line.
TEST_F(DimensionCreation, KeepsItsValueAtItsEndInATurnedPlan) {
  const Pick floor{scene.Line({0, 0}, {200, 0}), {190, 0}}, wall{scene.Line({0, 0}, {0, 150}), {0, 140}},
      post{scene.Line({200, 10}, {200, 150}), {200, 140}};
  const double below[] = {100, -30}, above[] = {100, 180};
  const Dimension made[] = {Create(DrwDimLength, {floor}, below), Create(DrwDimDistance, {wall, post}, above)};
  const auto getValuePlace = [](const Dimension& dimension) {
    QORMathPoint2D place;
    dimension.dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
    return place;
  };
  for (const Dimension& each : made)
    each.dimension->PositionFromPoint({160, each.GetEnds().first.y}, DimMovesValue, DimSectorKept);
  // First only the elements are transformed and the dimensions follow by the update, then the
  // dimensions are moved too. Both ways have to end at the same place.
  for (const bool isMovedToo : {false, true})
    for (const QORMathTransformation2D& motion :
         {QORMathTransformation2D::Rotation({10, 5}, QORPI), QORMathTransformation2D::Rotation({10, 5}, 2),
          QORMathTransformation2D({{-1, 0}, {0, 1}}, {})}) {
      // The places are read again before each motion, so the deviation of a text height that is
      // allowed once doesn't add up.
      const QORMathPoint2D wanted[] = {motion * getValuePlace(made[0]), motion * getValuePlace(made[1])};
      for (const Pick& each : {floor, wall, post}) QORSketchServices::Transform(each.element, motion);
      if (isMovedToo) QORDrawingCommands::Move({made[0].feature, made[1].feature}, motion);
      QORUpdateContainer(scene.GetContainer());
      constexpr double textHeight = 12;  // it stands above the line, however that runs
      for (const int i : {0, 1}) EXPECT_LT(getValuePlace(made[i]).DistanceTo(wanted[i]), textHeight);
    }
}

// The lines of a height, and of an arc's length that is drawn upright, don't turn. The upper end of a ramp is its lower
// one by and by.
TEST_F(DimensionCreation, KeepsTheValueOfAHeightAtItsEndInATurnedPlan) {
  const QORMathPoint2D centre(-100, 100), onArc(-100, 150);
  const double beside[] = {150, 100};
  const Pick rafter{scene.Line({0, 0}, {100, 200}), {0, 0}}, ramp{scene.Line({0, 0}, {100, 30}), {0, 0}},
      arc{QORI2DWFFactory_var(scene.view)->CreateCircle(&centre.x, 50, -1, 2), onArc};
  const Dimension made[] = {Create(DrwDimLength, {rafter}, beside, DrwDimYMeasure),
                            Create(DrwDimLength, {ramp}, beside, DrwDimYMeasure),
                            Create(DrwDimLengthCurvilinear, {arc}, beside, DrwDimYMeasure)};
  // Tells how far along the dimension line the value stands, as 0 at the first end and 1 at the
  // second. It is a projection, so the height of the text above the line doesn't count.
  const auto getShare = [](const Dimension& dimension) {
    const auto [start, end] = dimension.GetEnds();
    QORMathPoint2D place;
    dimension.dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
    return (place - start) * (end - start) / (end - start).SquareNorm();
  };
  for (const Dimension& each : made) {
    const auto [start, end] = each.GetEnds();
    // The value is put at 0.8, clearly in the second half, so that it has room to shift without
    // reaching the middle.
    each.dimension->PositionFromPoint(start + 0.8 * (end - start), DimMovesValue, DimSectorKept);
  }
  // The turns add up to 1, 2, 22, 2, 182, 183, 143 and 144 degrees. Small steps after large ones
  // show whether the value still knows its end when hardly anything changes.
  for (const double degrees : {1, 1, 20, -20, 180, 1, -40, 1}) {
    const auto turn = QORMathTransformation2D::Rotation({10, 5}, degrees * QORDegreeToRadian);
    for (const Pick& each : {rafter, ramp, arc}) QORSketchServices::Transform(each.element, turn);
    QORUpdateContainer(scene.GetContainer());
    // Only the half is checked. The height itself changes with each turn, so the exact share may
    // differ.
    for (const Dimension& each : made) EXPECT_GT(getShare(each), 0.5) << degrees;
  }
}

// The first one passes the other on its way, and its line runs downwards meanwhile.
TEST_F(DimensionCreation, GoesOnToItsValueAtTheSameEndWhenItsLinesMove) {
  const Pick floor{scene.Line({0, 0}, {30, 0}), {10, 0}}, step{scene.Line({0, 20}, {30, 20}), {10, 20}};
  const double beside[] = {60, 60};
  const Dimension made[] = {Create(DrwDimDistance, {floor, step}, beside),
                            Create(DrwDimDistance, {step, floor}, beside)};
  // The product is positive only if the value lies beyond the second end, seen from the first one.
  // It doesn't depend on the direction in which the line runs.
  const auto isBehindEnd = [](const Dimension& dimension) {
    const auto [start, end] = dimension.GetEnds();
    QORMathPoint2D place;
    dimension.dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
    return (place - end) * (end - start) > 0;
  };
  for (const Dimension& each : made) each.GetLine()->SetRepresentation(DimLineTwoParts);
  const QORMathTransformation2D up(QORMath2x2Matrix::Rotation(0), {0, 27});
  for (const QORMathTransformation2D& motion : {up, up.Inverse(), QORMathTransformation2D::Rotation({10, 10}, QORPI)}) {
    // The lines move one after the other: the floor goes to y = 27, above the step at 20, until
    // the step follows to 47.
    for (const Pick& each : {floor, step}) QORSketchServices::Transform(each.element, motion);
    QORUpdateContainer(scene.GetContainer());
    for (const Dimension& each : made) EXPECT_TRUE(isBehindEnd(each));
  }
}

// Whichever way its line ran, and whichever way it is read.
TEST_F(DimensionCreation, KeepsItsValueAtItsEndThroughAQuarterTurn) {
  const auto getValuePlace = [](const Dimension& dimension) {
    QORMathPoint2D place;
    dimension.dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
    return place;
  };
  // The same figure is drawn in 24 directions, each with a line and a dimension of its own, so
  // that a rule for readable values can't fail in just one of them unnoticed.
  for (int degrees = 0; degrees < 360; degrees += 15) {
    SCOPED_TRACE(degrees);
    const auto turn = [&](const QORMathPoint2D& point) { return point.Rotated({0, 0}, degrees * QORDegreeToRadian); };
    const QORISpecObject_var line = scene.Line({0, 0}, turn({200, 0}));
    const QORMathPoint2D place = turn({100, 30});
    const Dimension length = Create(DrwDimLength, {{line, turn({100, 0})}}, &place.x);
    length.dimension->PositionFromPoint(turn({160, 30}), DimMovesValue, DimSectorFromPoint);
    // The second turn leads back to the drawn direction, so both ways across the change of reading
    // direction are tried.
    for (const double quarter : {90.0, -90.0}) {
      // It is taken from where the value stands now. At the wrong end it would be about 120 away,
      // since it was put at 160 of 200.
      const QORMathPoint2D wanted = getValuePlace(length).Rotated({0, 0}, quarter * QORDegreeToRadian);
      QORSketchServices::Transform(line, QORMathTransformation2D::Rotation({0, 0}, quarter * QORDegreeToRadian));
      length.feature->Update(nullptr);
      constexpr double textHeight = 12;  // it stands above the line, however that runs
      EXPECT_LT(getValuePlace(length).DistanceTo(wanted), textHeight);
    }
  }
}

TEST_F(DimensionCreation, CanBePutOnOtherElements) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           top = scene.Line({0, 65}, {90, 65}), slanting = scene.Line({0, 0}, {50, 50}),
                           circle = scene.Circle({200, 0}, 10);
  const QORMathPoint2D place(120, 10);
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  ASSERT_TRUE(distance.feature);
  // Counted before the first attempt, so that anything a refused Reroot leaves behind in the
  // container is noticed.
  const int features = CountFeatures();
  // Positions are numbered from 1, and none are given by default. With one position for two
  // elements the call below has to refuse.
  const auto put = [&](std::initializer_list<QORBaseUnknown_var> elements, int positions = 0) {
    QORListValQORBaseUnknown_var list;
    for (const QORBaseUnknown_var& element : elements) list.Append(element);
    QORRawCollint places;
    for (int i = 1; i <= positions; ++i) places.Append(i);
    return distance.model->Reroot(places, list, nullptr);
  };
  // A constrained distance has to take its value from the new elements just as a measured one
  // does, and must have the same mode afterwards. Each pass ends on the lines it began with, so
  // the second one starts alike.
  for (const bool isDriving : {false, true}) {
    SCOPED_TRACE(isDriving);
    const QORICst_var constraint = distance.feature;
    constraint->SetMode(isDriving ? QORCstVal_Mode_Constrained : QORCstVal_Mode_Measured);
    EXPECT_EQ(put({lower, top}), S_OK);
    EXPECT_NEAR(distance.GetValue(), 65, 1e-9);
    // The slanting line is at 45 degrees to the lower one, and the next attempt names a single
    // circle. Both are refused, and the distance must go on reading 65 from the lines before.
    EXPECT_EQ(put({lower, slanting}), E_FAIL);
    EXPECT_EQ(put({circle}), E_FAIL);
    EXPECT_EQ(put({lower, upper}, 1), E_UNEXPECTED);
    EXPECT_NEAR(distance.GetValue(), 65, 1e-9) << "a refusal changes nothing";
    EXPECT_FALSE(distance.IsMarked());
    EXPECT_EQ(constraint->GetMode(), isDriving ? QORCstVal_Mode_Constrained : QORCstVal_Mode_Measured);
    EXPECT_EQ(CountFeatures(), features);
    EXPECT_EQ(put({lower, upper}), S_OK);
    EXPECT_NEAR(distance.GetValue(), 40, 1e-9);
  }
}

// Like that of two buttons along the grain of their cloth.
TEST_F(DimensionCreation, IsMeasuredAlongItsLineOnOtherElements) {
  const QORMathPoint2D places[] = {{0, 0}, {50, 170}}, line(200, 100);
  const QORISpecObject_var buttons[] = {scene.Circle(places[0], 6), scene.Circle(places[1], 6)},
                           larger = scene.Circle({60, 180}, 9);
  // The dimension runs along the grain at 0 degrees and square to it at 90. From (0, 0) to the
  // larger button at (60, 180) that makes 180 or 60.
  for (const double degrees : {0, 90}) {
    SCOPED_TRACE(degrees);
    // It is drawn anew on each pass, because the one before has been turned at the end.
    const QORISpecObject_var grain = scene.Line({100, 0}, {100, 50});
    QORDimensionDefinition record(DrwDimDistance);
    for (const int i : {0, 1}) record.SetDimElement(i, buttons[i], places[i], AnnPickAxis);
    record.SetDimLineOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, grain, degrees);
    record.SetLocationPoint(line);
    QORIDrwDimDimension_var distance;
    ASSERT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&record, distance.Receive()), S_OK);
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(distance)->Reroot({}, {buttons[0], larger}, nullptr), S_OK);
    EXPECT_NEAR(distance->GetValue()->GetValue(), degrees == 0 ? 180 : 60, 1e-9);
    // Turning the grain by a quarter swaps the two values. This shows that the dimension still
    // depends on the grain after Reroot and has not just kept its former direction.
    QORSketchServices::Transform(grain, QORMathTransformation2D::Rotation({0, 0}, QORPIBY2));
    QORISpecObject_var(distance)->Update(nullptr);
    EXPECT_NEAR(distance->GetValue()->GetValue(), degrees == 0 ? 60 : 180, 1e-9) << "it follows that no more";
  }
}

// Like the height of a sleeve's cap along the grain, which is led to the cap of the next size.
TEST_F(DimensionCreation, LeadsToTheTopOfAnotherCurveAlongItsLine) {
  // The three points are symmetric about the middle, so the top of the curve is exactly at the
  // given height.
  const auto drawCap = [&](double width, double height) {
    const double points[] = {0, 80, width / 2, height, width, 80};
    return QORI2DWFFactory_var(scene.view)->CreateSpline(3, points);
  };
  const double origin[] = {0, 0};
  const QORISpecObject_var wrist = QORI2DWFFactory_var(scene.view)->CreatePoint(origin),
                           grain = scene.Line({100, 0}, {100, 50});
  QORDimensionDefinition record(DrwDimDistance);
  record.SetDimLineOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, grain, 0);
  const Dimension height = Create(record, {{wrist, {0, 0}}, {drawCap(80, 120), {40, 120}}}, {-30, 60});
  EXPECT_NEAR(height.GetValue(), 120, 1e-6);
  // The top of the larger cap is at x = 44 instead of 40, so it has to be found again on the new
  // curve. The former pick would give less than 132.
  EXPECT_EQ(height.model->Reroot({}, {wrist, drawCap(88, 132)}, nullptr), S_OK);
  EXPECT_NEAR(height.GetValue(), 132, 1e-6);
}

// It is measured square to them, so it is gone once they lie beside each other no more.
TEST_F(DimensionCreation, OfAGapIsMarkedWhileThatIsGone) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 20}, {100, 20});
  const double place[] = {50, 10};
  const Dimension gap = Create(DrwDimDistanceOffset, {{lower, {50, 0}}, {upper, {50, 20}}}, place);
  ASSERT_TRUE(gap.feature);
  const struct {
    double shift;
    // The shifts add up: the upper line begins at 60, then at 300 and then at 50, while the lower
    // one ends at 100. They lie beside each other in the first and last case, and even there x =
    // 50, where they were picked, need not be inside.
    bool isThere;
  } steps[] = {{60, true}, {240, false}, {-250, true}};
  for (const auto& [shift, isThere] : steps) {
    QORSketchServices::Transform(upper, QORMathTransformation2D({}, {shift, 0}));
    gap.feature->Update(nullptr);
    for (const char* when : {"updated", "placed anew"}) {
      SCOPED_TRACE(testing::Message() << "shifted by " << shift << ", " << when);
      EXPECT_EQ(gap.IsMarked(), !isThere);
      // While the gap is gone the last value stays, so 20 is expected in the marked state too.
      EXPECT_NEAR(gap.GetValue(), 20, 1e-9);
      // The second pass checks the result of this call, which has to come to the same verdict as
      // the update.
      gap.model->Build(DrwOriginOwnGeometry);
    }
  }
}

// So is the distance to the belly of a curve, also when the curve has got another one in front of it.
TEST_F(DimensionCreation, ToTheBellyOfACurveIsMarkedWhileThatIsGone) {
  const std::vector<double> symmetric{0, 0, 30, -20, 70, -20, 100, 0}, wavy{0, -30, 30, -20, 70, -30, 100, 0};
  const QORISpecObject_var curve = QORI2DWFFactory_var(scene.view)->CreateSpline(4, symmetric.data()),
                           seam = scene.Line({0, 100}, {100, 100});
  double start, end;
  QORMathPoint2D belly;
  IDMCurve2D_var(curve)->GetParamExtents(&start, &end);
  // The curve is symmetric, so its lowest point is at the middle parameter. It lies between two
  // drawn points, so its height is asked from the curve instead of being written down.
  double middle = (start + end) / 2;
  IDMCurve2D_var(curve)->GetPointAtParam(1, &middle, &belly.x);
  const double place[] = {50, 50};
  const Dimension depth = Create(DrwDimDistance, {{seam, {50, 100}}, {curve, belly}}, place);
  ASSERT_TRUE(depth.feature);
  const std::vector<double> above{0, 100, 100, 100}, below{0, -100, 100, -100}, steep{0, 100, 50, 200};
  const struct {
    const char* what;
    const std::vector<double>&seam, &curve;
    bool isThere;
    double value;
  } steps[] = {{"as it was drawn", above, symmetric, true, 100 - belly.y},
               {"the seam is steeper than the curve", steep, symmetric, false, 100 - belly.y},
               {"the seam is back", above, symmetric, true, 100 - belly.y},
               {"the curve rises first", above, wavy, false, 100 - belly.y},
               {"the seam is on the other side", below, symmetric, true, 100 + belly.y}};
  for (const auto& step : steps) {
    SCOPED_TRACE(step.what);
    QORFields(seam).SetReals("Data", step.seam);
    QORFields(curve).SetReals("Data", step.curve);
    depth.feature->Update(nullptr);
    EXPECT_EQ(depth.IsMarked(), !step.isThere);
    EXPECT_NEAR(depth.GetValue(), step.value, 1e-6);
  }
  for (const QORISpecObject_var& element : {seam, curve})
    QORSketchServices::Transform(element, QORMathTransformation2D({{1, 0}, {0, -1}}, {}));
  EXPECT_FALSE(depth.IsMarked()) << "mirrored";
  EXPECT_NEAR(depth.GetValue(), 100 + belly.y, 1e-6);
}

// It may still have others, which bend alike.
TEST_F(DimensionCreation, ToABellyNeverGoesOverToAnotherOne) {
  // The first curve has bellies near x = 20, 60 and 100. In the second it falls steadily down to
  // the one at 60, and in the third it rises steadily from there, so one outer belly is gone while
  // the middle one remains as a tempting substitute.
  const std::vector<double> wavy{0, 0, 20, -20, 40, 10, 60, -40, 80, 10, 100, -60, 120, 0},
      calmAtFirst{0, 0, 20, -10, 40, -25, 60, -40, 80, 10, 100, -60, 120, 0},
      calmAtLast{0, 0, 20, -20, 40, 10, 60, -40, 80, -25, 100, -10, 120, 0};
  const QORISpecObject_var curve = QORI2DWFFactory_var(scene.view)->CreateSpline(7, wavy.data()),
                           seam = scene.Line({0, 100}, {120, 100});
  const double place[] = {50, 50};
  const auto measure = [&](const QORMathPoint2D& belly) {
    return Create(DrwDimDistance, {{seam, {50, 100}}, {curve, belly}}, place);
  };
  const Dimension first = measure({18, -21}), last = measure({102, -61});
  const double toFirst = first.GetValue(), toLast = last.GetValue();
  const Dimension older = measure({18, -21});
  const QORIProperty_var properties = older.feature;
  CORBAAny stored;
  _SEQUENCE_CORBAAny sides;
  ASSERT_EQ(properties->GetProperty("OutputDimSides", stored), S_OK);
  ASSERT_TRUE(stored.Get(sides));
  // Shortening the sequence drops its last two entries. It is a copy, so it has to be put back
  // into the property.
  sides.length(sides.length() - 2);  // it doesn't know yet where on the curve they are
  stored.Set(sides);
  properties->SetProperty("OutputDimSides", stored);
  // The bellies shift slightly when other points of the curve change. Their depths of about 20, 40
  // and 60 differ by far more than 3, so a jump to a neighbour can't pass.
  constexpr double little = 3;
  const struct {
    const char* what;
    const std::vector<double>& curve;
    bool hasFirst, hasLast;
  } steps[] = {{"as it was drawn", wavy, true, true},
               {"without the last two", calmAtLast, true, false},
               {"without the first two", calmAtFirst, false, true},
               {"as it was again", wavy, true, true}};
  for (const auto& step : steps) {
    SCOPED_TRACE(step.what);
    QORFields(curve).SetReals("Data", step.curve);
    for (const Dimension& each : {first, last, older}) each.feature->Update(nullptr);
    EXPECT_EQ(first.IsMarked(), !step.hasFirst);
    EXPECT_EQ(last.IsMarked(), !step.hasLast);
    // The older one may be marked even while its belly is there, but it must never claim to
    // measure it once that is gone.
    EXPECT_TRUE(step.hasFirst || older.IsMarked());
    EXPECT_NEAR(first.GetValue(), toFirst, little);
    EXPECT_NEAR(last.GetValue(), toLast, little);
  }
}

// Older drawings only tell which part of the curve lies before it.
TEST_F(DimensionCreation, OfABendStaysThereInAnOlderDrawing) {
  const std::vector<double> drawn{0, 0, 40, 60, 70, 130, 80, 200, 50, 260, 0, 300, -80, 310};
  std::vector<double> larger = drawn;
  // Scaling all coordinates about the origin keeps the shape, so the bend has the same part of the
  // curve before it and its tip is at 1.5 times the former coordinates.
  for (double& each : larger) each *= 1.5;
  const QORISpecObject_var curve = QORI2DWFFactory_var(scene.view)->CreateSpline(7, drawn.data());
  const double place[] = {140, 170};
  const Dimension radius = Create(DrwDimRadius, {{curve, {70, 130}}}, place);
  const QORMathPoint2D tip = radius.GetEnds().second;
  const QORIProperty_var properties = radius.feature;
  CORBAAny stored;
  _SEQUENCE_CORBAAny numbers;
  double share = 0;
  ASSERT_EQ(properties->GetProperty("OutputDimBend", stored), S_OK);
  // The first number of the sequence is that part. It is stored back alone, as a plain number
  // instead of a sequence, which is the form that has to be understood.
  ASSERT_TRUE(stored.Get(numbers) && numbers[0].Get(share));
  CORBAAny older;
  older.Set(share);
  properties->SetProperty("OutputDimBend", older);
  QORFields(curve).SetReals("Data", larger);
  QORUpdateContainer(scene.GetContainer());
  EXPECT_LT(radius.GetEnds().second.DistanceTo({1.5 * tip.x, 1.5 * tip.y}), 1e-3);
}

// One side was moved alone, so that the next one begins where the corner was.
TEST_F(DimensionCreation, MovesOnceWithAnOutlineThatHasBeenTornOpen) {
  PlanScene plan;
  plan.view = scene.view;
  // The corners are shared: the width is measured between the points left and right, and each of
  // them also belongs to two sides of the outline.
  const QORISpecObject_var left = plan.Point({0, 0}), right = plan.Point({100, 0}), top = plan.Point({50, 80}),
                           floor = plan.Join(left, right);
  const QORMathPoint2D place(50, -20);
  const Dimension width = Create(DrwDimDistance, {{left, {0, 0}}, {right, {100, 0}}}, &place.x);
  const std::vector<QORISpecObject_var> sides = {floor, plan.Join(right, top), plan.Join(top, left)};
  const auto move = [](const QORISpecObject_var& side, double x, double y) {
    QORSketchServices::Transform(side, {{{1, 0}, {0, 1}}, {x, y}});
  };
  // Only the floor goes down, so its ends no longer meet the sides beside it. The starting place
  // is read after the update, once the width has followed.
  move(floor, 0, -10);
  QORUpdateContainer(scene.GetContainer());
  const QORMathPoint2D before = width.GetEnds().first;
  // All three sides move by the same amount, one after the other. A corner that went along with
  // both of its sides would move by (60, 10), but the width must move by (30, 5).
  for (const QORISpecObject_var& side : sides) move(side, 30, 5);
  QORUpdateContainer(scene.GetContainer());
  EXPECT_LT(width.GetEnds().first.DistanceTo(before + QORMathVector2D(30, 5)), 1e-6);
}

}  // namespace
