// Dimensions from what is picked in a view to the lines on paper.
#include <gtest/gtest.h>

#include <cmath>

#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/system.h"
#include "interfaces/lifecycle.h"
#include "library/LightConnector.m/PublicInterfaces/QORDimTrace.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"

namespace {

// Nobody learns from "it can't be done" what to pick instead.
TEST_F(DimensionCreation, SaysWhyItIsRefused) {
  // Both lines run level, at y = 0 and y = 40, so the angle row has two parallel lines to refuse.
  // The circle is only there for the torus row.
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           circle = scene.Circle({0, 0}, 10);
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
    const char* reason;
    // Rows that leave the mode out are measured projected. Only the last two rows set another one,
    // since there the mode itself is the reason for the refusal.
    QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure;
  } cases[] = {
      {DrwDimAngle,
       {{lower, {50, 0}}, {upper, {50, 40}}},
       "No angle can be made: it is measured between two lines that aren't parallel, or on a cone that shows from the "
       "side"},
      {DrwDimDiameter,
       {{lower, {50, 0}}},
       "No diameter can be made: it is measured on a circle or an arc, and DrwDimDiameterCylinder on the outline of a "
       "hole or pin"},
      {DrwDimDistance, {{lower, {50, 0}}}, "No distance can be made: it is measured on another number of elements"},
      {DrwDimDistance,
       {{lower, {50, 0}}, {lower, {60, 0}}},
       "No distance can be made: it would measure nothing, as its ends coincide"},
      {DrwDimRadiusTorus,
       {{circle, {10, 0}}},
       "No radius of a torus can be made: dimensions of tori have to be switched on by TORUSDIMR17"},
      {DrwDimLength, {}, "No length can be made: nothing is picked, or there was no line"},
      {DrwDimLength, {{nullptr, {50, 90}}}, "No length can be made: nothing is picked, or there was no line"},
      {DrwDimLength,
       {{lower, {50, 0}}},
       "No length can be made: element 1 is drawn: only what a part shows has another size than that",
       DrwDimTrueDimMeasure},
      {DrwDimChamfer,
       {{lower, {50, 0}}, {upper, {50, 40}}},
       "No chamfer can be made: it is measured along the edge beside the bevel, and no other way",
       DrwDimXMeasure},
  };
  // Each row is created without a place. The log is emptied first, and comparing it with a list of
  // one line means that a refusal has to report exactly one error: a second message fails as well
  // as none.
  for (const auto& each : cases) {
    QORLog::Clear();
    EXPECT_FALSE(Create(each.kind, each.picks, nullptr, each.mode).dimension);
    EXPECT_EQ(QORLog::Lines("error"), std::vector<std::string>{each.reason});
  }
  // Developers see the step, too.
  QORDimTrace::OfDimensions().SetActive(1);
  // Tracing is on for this one call and off again before the check, so that a failing comparison
  // can't leave it on for other tests. The expected line carries the same reason as the diameter
  // row above, but with the kind as a number and the step in place of "No diameter can be made".
  Create(DrwDimDiameter, {{lower, {50, 0}}}, nullptr);
  QORDimTrace::OfDimensions().SetActive(0);
  EXPECT_EQ(QORLog::Lines("FeatDimAnl"),
            std::vector<std::string>{"Kind 9 ended in DispatchDimCase: it is measured on a circle or an arc, and "
                                     "DrwDimDiameterCylinder on the outline of a hole or pin"});
}

TEST_F(DimensionCreation, MeasuresWhatIsPicked) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50}), circle = scene.Circle({0, 0}, 10);
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    // In the units of the drawing, or in radians for the angle: a level line and one rising 50
    // over 50 enclose 45 degrees, which is QORPI / 4.
    double value;
    int pieces;
  } cases[] = {{"distance", DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10}, 40, 3},
               {"length", DrwDimLength, {{lower, {50, 0}}}, {50, -20}, 100, 3},
               {"angle", DrwDimAngle, {{lower, {50, 0}}, {slanting, {30, 30}}}, {60, 20}, QORPI / 4, 1},
               {"radius", DrwDimRadius, {{circle, {10, 0}}}, {20, 20}, 10, 2},
               {"diameter", DrwDimDiameter, {{circle, {10, 0}}}, {20, 20}, 20, 1}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    // A place is handed over as a pointer to its x, and y is read from the double behind it. A
    // null pointer, as in other tests, leaves the place open.
    const Dimension dimension = Create(each.kind, each.picks, &each.place.x);
    // This has to stop the test, as the checks below go through the dimension's pointers.
    ASSERT_TRUE(dimension.feature);
    EXPECT_EQ(dimension.dimension->GetDimensionType(), each.kind);
    EXPECT_EQ(dimension.dimension->GetView(), scene.view);
    EXPECT_FALSE(dimension.IsMarked());
    EXPECT_NEAR(dimension.GetValue(), each.value, 1e-9);
    EXPECT_EQ(dimension.CountPieces(), each.pieces);
  }
}

TEST_F(DimensionCreation, IsDrawnAsEveryLaterBuildDrawsIt) {
  // The lines are level, slanting and upright, because projected, x and y measuring agree on some
  // of them and differ on others. The upright line at x = 30 also passes clear of the circle,
  // whose radius is 10, which gives the distance between the two something to measure.
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50}), upright = scene.Line({30, -20}, {30, 60}),
                           circle = scene.Circle({0, 0}, 10);
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
  } cases[] = {{DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}},
               {DrwDimLength, {{lower, {50, 0}}}},
               {DrwDimLength, {{slanting, {25, 25}}}},
               {DrwDimLength, {{upright, {30, 10}}}},
               {DrwDimAngle, {{lower, {50, 0}}, {slanting, {30, 30}}}},
               {DrwDimRadius, {{circle, {10, 0}}}},
               {DrwDimDistance, {{upright, {30, 0}}, {circle, {10, 0}}}},
               {DrwDimDiameter, {{circle, {10, 0}}}},
               {DrwDimRadiusTangent, {{circle, {10, 0}}}},
               {DrwDimDiameterTangent, {{circle, {10, 0}}}}};
  // Ten picks, three modes and five places make 150 combinations. The places lie on different
  // sides of the geometry and close to it, as the place decides where lines and value go.
  for (const auto& each : cases)
    for (const QORDrwDimMeasuringMode mode : {DrwDimProjectedMeasure, DrwDimXMeasure, DrwDimYMeasure})
      for (const QORMathPoint2D& place : {QORMathPoint2D(120, 10), {-30, 25}, {20, -45}, {35, 90}, {15, 20}}) {
        const Dimension made = Create(each.kind, each.picks, &place.x, mode);
        // A combination that yields no feature has no drawing to compare. Refusals are checked in
        // other tests.
        if (!made.feature) continue;
        // The description is taken before any rebuild and stays the reference for both. The second
        // rebuild works on what the first one left, so a small shift that adds up shows there too.
        const std::string drawn = Describe(made.model);
        for (const QORDrwDimBuildOrigin origin : {DrwOriginOwnGeometry, DrwOriginUpdate}) {
          made.model->Build(origin);
          EXPECT_EQ(drawn, Describe(made.model)) << each.kind << " " << mode << " at " << place.x << " " << place.y;
        }
      }
}

TEST_F(DimensionCreation, DrawsAFinishedDimensionThatOneUndoTakesBack) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  const QORMathPoint2D place(120, 10);
  Create(DrwDimLength, {{lower, {50, 0}}}, nullptr);  // with the first one the drawing gets its standard, which stays
  // Counted only after the first dimension, or what that one added for good would look like
  // something the undo forgot.
  const int before = CountFeatures();
  // Begin and Commit enclose the whole creation, so whatever features it adds belong to one step,
  // and a single Undo has to bring the count back.
  QORUndoManager::Begin();
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  QORUndoManager::Commit();
  ASSERT_TRUE(distance.feature);

  // What a display gets: the line between its two extension lines, an arrow at each end, and the value.
  const QORBaseUnknown_var element = QORFields(distance.feature).GetObject("JeleYqElt");
  // This is a reference into the drawn entity, not a copy. The element is held in a variable
  // meanwhile, and all reads come before the undo, which takes the dimension away.
  const LegacyDimensionLayout& drawn = GetTrivexEntity(element)->AsDimension()->Layout();
  ASSERT_EQ(drawn.line.size(), 1u);
  // The dimension line stands upright at the x of the place, 120, and reaches from y = 0 to y =
  // 40. Its length is compared rather than its ends, so either end may come first.
  EXPECT_NEAR(drawn.line[0].p1.x, 120, 1e-9);
  EXPECT_NEAR(drawn.line[0].p1.DistanceTo(drawn.line[0].p2), 40, 1e-9);
  EXPECT_EQ(drawn.extensionLines.size(), 2u);
  ASSERT_EQ(drawn.symbols.size(), 2u);
  EXPECT_NEAR(std::abs(drawn.symbols[0].tip.y - drawn.symbols[1].tip.y), 40, 1e-9);
  ASSERT_EQ(drawn.texts.size(), 1u);
  EXPECT_EQ(drawn.texts[0].text, "40");

  // Undo has to reach the earlier count, and after Redo the same handle must answer again with 40.
  // The links to the geometry are tested next, since a value alone could have come back without
  // them.
  QORUndoManager::Undo();
  EXPECT_EQ(CountFeatures(), before);
  QORUndoManager::Redo();
  EXPECT_NEAR(distance.GetValue(), 40, 1e-9);
  const QORMathPoint2D start(0, 55), end(60, 55);
  // The upper line goes from y = 40 to y = 55 and gets shorter. Only the height counts for the
  // distance, so after the update the value is 55.
  QORSketchServices::SetLine(upper, &start.x, &end.x);
  distance.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 55, 1e-9) << "it follows again";
}

TEST_F(DimensionCreation, FollowsARecord) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0});
  const double place[] = {80, 70};
  QORDimensionDefinition record(DrwDimDistance);
  QORDrwDimFactory factory(scene.view);
  QORVar<QORIDrwDimDimension> made;
  // The record has a kind but no elements yet. The same record and factory go on to succeed below,
  // so a refusal may not spoil them for later use.
  EXPECT_EQ(factory.CreateDimension(&record, made.Receive()), E_FAIL) << "without elements";

  record.SetDimElement(0, lower, {0, 0}, AnnPickElement);
  // A point at (80, 70), above a line at y = 0. Measured along y that gives 70, whatever the x of
  // the point is.
  const QORISpecObject_var corner = QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  record.SetDimElement(1, corner, {80, 70}, AnnPickElement);
  record.SetDimLineOrientation(DrwDimYMeasure, DrwDimYRep, nullptr, 0);
  record.SetLocationPoint({120, 10});
  // The one code 5 is read back below as two settings, reference 1 and orientation 2, while the
  // angle of 30 comes back as it was given.
  record.SetValueOrientation(5, 30);  // at an angle to the view
  ASSERT_EQ(factory.CreateDimension(&record, made.Receive()), S_OK);
  // One object fills all three members, each through the interface that the member needs.
  const Dimension distance{made, made, made};
  EXPECT_NEAR(distance.GetValue(), 70, 1e-9);
  EXPECT_NEAR(distance.GetEnds().first.x, 120, 1e-9);
  EXPECT_EQ(made->GetValue()->GetValueReference(), 1);
  EXPECT_EQ(made->GetValue()->GetValueOrientation(), 2);
  EXPECT_NEAR(made->GetValue()->GetAngle(), 30, 1e-9);

  const int before = CountFeatures();
  // The record keeps its line and its point, neither of which has a radius. Only the kind is
  // changed, so the refusal comes from the elements and not from an empty record.
  record.SetDimensionType(DrwDimRadius);
  // Without this reset the variable would still hold the dimension made above, and the check that
  // nothing came out would say nothing about the failed call.
  made = nullptr;
  EXPECT_EQ(factory.CreateDimension(&record, made.Receive()), E_FAIL);
  EXPECT_FALSE(made);
  EXPECT_EQ(CountFeatures(), before);
}

// It would be measured along its angle to the view, and nobody would see that this isn't what was asked for.
TEST_F(DimensionCreation, RefusesADirectionWhoseElementCantBeHad) {
  // An object that is there but answers to no interface. It isn't null, so it can't be mistaken
  // for a direction that was left out, yet nobody can get a line from it.
  struct Gone : QORBaseUnknown {
    HRESULT QueryInterface(const IID&, void**) override { return E_NOINTERFACE; }
  };
  const QORISpecObject_var slope = scene.Line({0, 0}, {30, 40}), line = scene.Line({0, 0}, {100, 0});
  const QORBaseUnknown_var gone = QORBaseUnknown_var::Adopt(new Gone);
  // The first entry spells out its type so that the second can be written in braces. Apart from
  // the followed element both records are alike, so that element alone decides between success and
  // failure.
  for (const auto& [followed, expected] : {std::pair<QORBaseUnknown_var, HRESULT>(slope, S_OK), {gone, E_FAIL}}) {
    QORDimensionDefinition record(DrwDimLength);
    record.SetDimElement(0, line, {50, 0}, AnnPickElement);
    // The angle is 0 on purpose: if the element were passed over, the level line would be measured
    // at its full 100 and the check below would notice.
    record.SetDimLineOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, followed, 0);
    QORIDrwDimDimension_var made;
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&record, made.Receive()), expected);
    EXPECT_EQ(made.operator bool(), expected == S_OK);
    if (made) {
      // The slope runs 30 over and 40 up, 50 in length, so its direction is (0.6, 0.8), and 100
      // along x projects to 100 * 0.6 = 60. The extra parentheses keep the macro from splitting
      // the braces at their commas.
      EXPECT_NEAR((Dimension{made, made, made}.GetValue()), 60, 1e-9) << "100 along the slope";
    }
  }
}

TEST_F(DimensionCreation, RefusesADirectionThatIsNoNumber) {
  const QORISpecObject_var left = scene.Line({0, 0}, {0, 50}), right = scene.Line({80, 0}, {80, 50});
  const int before = CountFeatures();
  // Neither value is a usable angle, and each is tried on two ways in: the record refuses it when
  // it is set, and the factory refuses it when it gets a direction directly, without a record.
  for (const double degrees : {std::nan(""), HUGE_VAL}) {
    QORDimensionDefinition record(DrwDimDistance);
    EXPECT_EQ(record.SetDimLineOrientation(DrwDimDirectionMeasure, DrwDimNoRep, nullptr, degrees), E_INVALIDARG);
    // A constructor has no result to report, so the refusal is only seen when the factory is asked
    // for the dimension. The two walls stand 80 apart, so the picks themselves would give
    // something to measure.
    QORAnnDirection direction(degrees, 1, QORAnnConfiguration::AnnGvqConfig);
    QORAnnSelection first(scene.view, left, nullptr, nullptr, AnnPickElement, QORAnnConfiguration::AnnGvqConfig),
        second(scene.view, right, nullptr, nullptr, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    EXPECT_FALSE(QORDrwDimFactory(scene.view)
                     .CreateDrwDimension(DrwDimDistance, {&first, &second}, nullptr, DrwDimDirectionMeasure,
                                         DrwDimDirectionRep, &direction, QORDrwDimFactory::Associative, 0, false));
  }
  // Both rounds are covered by this one count: anything left behind by either of them would raise
  // it.
  EXPECT_EQ(CountFeatures(), before);
}

TEST_F(DimensionCreation, MeasuresALineBetweenTwoPointsOnIt) {
  const Pick bar{scene.Line({0, 0}, {100, 0}), {50, 0}};
  // Makes a real point in the view at x on the bar, and a pick at the same spot, so element and
  // picked position agree.
  const auto point = [this](double x) {
    const QORMathPoint2D at(x, 0);
    return Pick{QORI2DWFFactory_var(scene.view)->CreatePoint(&at.x), at};
  };
  const QORMathPoint2D place(50, -20);
  const Pick start = point(30), end = point(70);
  // The order of the picks matters: first the line that is measured, then the two points that
  // limit it. From 30 to 70 leaves 40 of its 100.
  const Dimension part = Create(DrwDimLength, {bar, start, end}, &place.x);
  ASSERT_TRUE(part.feature);
  EXPECT_NEAR(part.GetValue(), 40, 1e-9);

  // Limits that coincide, or are no points, leave it whole.
  const Pick across{scene.Line({30, -5}, {30, 5}), {30, 1}}, other{scene.Line({70, -5}, {70, 5}), {70, 1}};
  for (const auto& [first, second] : {std::pair(start, start), {across, other}}) {
    const Dimension whole = Create(DrwDimLength, {bar, first, second}, &place.x);
    ASSERT_TRUE(whole.feature);
    EXPECT_NEAR(whole.GetValue(), 100, 1e-9);
    // Marking it as out of date makes the container's update compute it again. Otherwise the 100
    // could simply be the value from its creation, and limits that only take effect on an update
    // would go unnoticed.
    whole.feature->SetUpToDate(0);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(whole.GetValue(), 100, 1e-9) << "updated";
  }
}

// Between two notches of a seam, which stay on it.
TEST_F(DimensionCreation, MeasuresACurveBetweenPointsThatFollowIt) {
  const double points[] = {0, 50, 30, 60, 70, 45, 100, 50}, place[] = {50, 90};
  const QORISpecObject_var seam = QORI2DWFFactory_var(scene.view)->CreateSpline(4, points);
  const IDMCurve2D_var curve = seam;
  double low, high, between;
  ASSERT_EQ(curve->GetParamExtents(&low, &high), S_OK);
  // Turns a parameter into a position and makes a point there that is tied to the seam, not a free
  // one. That tie is what lets the notches move along when the seam is transformed.
  const auto notch = [&](double parameter) {
    QORMathPoint2D at;
    curve->GetPointAtParam(1, &parameter, &at.x);
    return Pick{QORI2DWFFactory_var(scene.view)->CreatePointOnCurve(seam, &at.x), at};
  };
  // These are 30 and 70 percent of the parameter range, which on a spline needn't be 30 and 70
  // percent of its length. That is why the expected length is asked from the curve instead of
  // being worked out as 40 percent.
  const double first = low + 0.3 * (high - low), last = low + 0.7 * (high - low);
  ASSERT_EQ(curve->GetLengthAtParam(first, last, &between), S_OK);
  const Dimension length = Create(DrwDimLengthCurvilinear, {{seam, {70, 45}}, notch(first), notch(last)}, place);
  ASSERT_TRUE(length.feature);
  EXPECT_NEAR(length.GetValue(), between, 1e-6);
  // The matrix is a quarter turn combined with a scale of 2, and the shift by 30 changes no
  // length. The part between the notches therefore has to come out at twice its old length.
  QORSketchServices::Transform(seam, {QORMath2x2Matrix({0, 2}, {-2, 0}), {30, 0}});
  length.feature->Update(nullptr);
  EXPECT_FALSE(length.IsMarked());
  EXPECT_NEAR(length.GetValue(), 2 * between, 1e-6);
}

TEST_F(DimensionCreation, LeavesTheDefaultInstanceItsConstraint) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), other = scene.Line({0, 40}, {80, 40});
  const Dimension original = Create(DrwDimLength, {{line, {50, 0}}}, nullptr);
  // From here on new dimensions of this entry start from the original, which must not lose its own
  // constraint to a copy.
  QORFeatureCatalog::SetDefault("DrwDimension", "Distance", original.feature);
  // The original is included in this count, so each round has to end with it and nothing else
  // added.
  const int before = CountFeatures();
  for (const bool isLost : {false, true}) {
    SCOPED_TRACE(isLost ? "one that lost its geometry isn't copied" : "copied");
    // In the second round the original is marked as one that can't be updated. The new dimension
    // may neither be copied from it nor come out marked itself.
    if (isLost) original.model->SetImpossibleUpdateColor(0, 1);
    const Dimension made = Create(DrwDimLength, {{other, {50, 40}}}, nullptr);
    EXPECT_FALSE(made.IsMarked());
    // 80 is the length of the other line. A copy that still measured the geometry of the original
    // would show 100.
    EXPECT_NEAR(made.GetValue(), 80, 1e-9);
    // Deleting the new dimension is the real test: if it shared the constraint with the original,
    // that would go too.
    QORDeleteFeature(made.feature);
    EXPECT_TRUE(original.dimension->GetDimCst());
    EXPECT_EQ(CountFeatures(), before);
  }
  // The default is set through the catalog and not on this scene, so it is taken back before the
  // original goes.
  QORFeatureCatalog::SetDefault("DrwDimension", "Distance", nullptr);
}

// 20 along the upper edge, 15 down the side: atan(15 / 20) is 36.87 degrees.
TEST_F(DimensionCreation, WritesAChamferAsItsFormatSays) {
  // The edge ends at (20, 25), where the bevel begins, and the side begins at (40, 10), where it
  // ends. All three are picked in that order, the bevel first.
  const Pick bevel{scene.Line({20, 25}, {40, 10}), {30, 17.5}}, edge{scene.Line({0, 25}, {20, 25}), {10, 25}},
      side{scene.Line({40, 10}, {40, 0}), {40, 5}};
  const struct {
    QORDrwDimChfValFormat format;
    // In the order in which the format writes them, with angles in radians: atan(0.75) is about
    // 0.6435. The last two rows hold the same pair the other way round, so values that were
    // swapped would be found.
    std::vector<double> values;
  } rows[] = {{ChfLength, {20}},
              {ChfLengthLength, {20, 15}},
              {ChfLengthAngle, {20, std::atan(0.75)}},
              {ChfAngleLength, {std::atan(0.75), 20}}};
  // Two representations with four formats each. The number of extension lines depends on the
  // representation alone, the number of values on the format alone.
  for (const auto& [representation, extensionLines] : {std::pair(ChfRepTwo, 1), {ChfRepByLengths, 2}})
    for (const auto& row : rows) {
      SCOPED_TRACE(testing::Message() << extensionLines << " extension lines, format " << row.format);
      QORDimensionDefinition record(DrwDimChamfer);
      record.SetChamferParameters(representation, row.format);
      const Dimension chamfer = Create(record, {bevel, edge, side}, {45, 32});
      ASSERT_TRUE(chamfer.feature);
      // The first pass reads the chamfer as it was created, then has it computed again at its end,
      // and the second pass reads that. The element is fetched anew each time, so no reference
      // outlives an update.
      for (const char* when : {"new", "updated"}) {
        const LegacyDimension& element = ElementOf(chamfer);
        EXPECT_EQ(element.ValueCount(), static_cast<int>(row.values.size())) << when;
        // Values are numbered from 1 in the element but from 0 in the row, hence the added 1.
        for (std::size_t i = 0; i < row.values.size(); ++i)
          EXPECT_NEAR(element.Value(static_cast<int>(i) + 1), row.values[i], 1e-9) << when;
        EXPECT_EQ(element.ExtensionLineCount(), extensionLines) << when;
        // One arrow belongs to each extension line, so both numbers have to change together.
        EXPECT_EQ(element.Layout().symbols.size(), static_cast<std::size_t>(extensionLines)) << when;
        chamfer.feature->SetUpToDate(0);
        chamfer.feature->Update(nullptr);
      }
    }
}

TEST_F(DimensionCreation, LeavesNothingWhenTheElementsRefuse) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), circle = scene.Circle({0, 0}, 10);
  const QORMathPoint2D place(20, 20);
  // Taken after the line and the circle are made, so they don't count as leftovers. It is compared
  // once after all four refusals: a radius on a line, an angle with a circle, a torus that isn't
  // switched on, and nothing picked.
  const int before = CountFeatures();
  EXPECT_FALSE(Create(DrwDimRadius, {{line, {50, 0}}}, &place.x).feature);
  EXPECT_FALSE(Create(DrwDimAngle, {{line, {50, 0}}, {circle, {10, 0}}}, &place.x).feature);
  EXPECT_FALSE(Create(DrwDimRadiusTorus, {{circle, {10, 0}}}, &place.x).feature);
  EXPECT_FALSE(Create(DrwDimLength, {}, &place.x).feature);
  EXPECT_EQ(CountFeatures(), before);
}

// Every slot of its early objects that holds no link.
std::string ListSettings(const QORIDrwDimDimension_var& dimension) {
  const QORIEarlySpec_var own = QORDrwDimServices::GetDimensionEarly(dimension);
  const DimSlots slots(own);
  const QORISpecObject_var lines = slots.Get(DimensionInstanceBlock.DimensionLines),
                           value = slots.Get(DimensionInstanceBlock.DimensionValue);
  std::string settings;
  // The settings are spread over three objects: the dimension itself, its dimension line and its
  // value. Their order is fixed, so two listings can be compared as plain text.
  for (const QORIEarlySpec_var early : {QORISpecObject_var(own), lines, value})
    for (const DimFacet& facet : GetDimFacets(QORISpecObject_var(early)->GetType().ConvertToChar())) {
      // A facet that can't be selected on this object is left out, name and all, so reading never
      // goes on with the facet selected before.
      if (early->SelectFacet(facet.name) != S_OK) continue;
      settings += facet.name;
      for (int i = 1; i <= 20; ++i) {
        // A new string for each slot, so that one without text can't repeat the text of the slot
        // before it.
        QORUnicodeString text;
        early->GetString(text, i);
        settings += std::to_string(early->GetInt(i)) + QORNumText(" %g ", early->GetDouble(i)) +
                    std::to_string(early->GetByte(i)) + text.ConvertToChar();
        // Tells a slot that was never set from one that was set to zero: both read as 0 above, but
        // one ends in '-' and the other in '+' for that type.
        for (const int kind : {tk_integer, tk_double, tk_octet, tk_string})
          settings += early->IsValued(kind, i) ? '+' : '-';
      }
      settings += '\n';
    }
  return settings;
}

// The first dimension of a kind is set up step by step, and later ones take over what it came to.
TEST_F(DimensionCreation, StartsAlikeUntilTheStandardOrTheUnitsChange) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50}), circle = scene.Circle({0, 0}, 10);
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
  } cases[] = {{DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}},
               {DrwDimLength, {{lower, {50, 0}}}},
               {DrwDimAngle, {{lower, {50, 0}}, {slanting, {30, 30}}}},
               {DrwDimRadius, {{circle, {10, 0}}}},
               {DrwDimDiameter, {{circle, {10, 0}}}}};
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(scene.GetContainer());
  const QORINzkMagnitude_var length = QORParmDictionary::LengthType();
  const QORMathPoint2D place(60, 20);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.kind);
    std::vector<std::string> known;
    // The first round is the base, the second changes only the unit, and the third only the
    // parameter of the standard. The next kind then starts with 6.125 again, after 7.375, so it
    // meets a change in its first round as well.
    for (const auto& [unit, leader] : {std::pair("MM", 6.125), {"INCH", 6.125}, {"MM", 7.375}}) {
      length->SetDisplayUnit(unit);
      standard->SetStandardParameter(GetYqStdParam("SLPPLD"), &leader, 0);
      // The first is made right after a change and can't rely on what was kept from before, while
      // the second may take it over. Both have the same picks and place, so any difference comes
      // from the way they were set up.
      const QORIDrwDimDimension_var first = Create(each.kind, each.picks, &place.x).dimension,
                                    second = Create(each.kind, each.picks, &place.x).dimension;
      // The unit is put back before the first check that can end the test, or a failure would
      // leave inches behind for the tests that follow.
      length->SetDisplayUnit("MM");
      ASSERT_TRUE(first && second);
      EXPECT_EQ(ListSettings(second), ListSettings(first));
      EXPECT_EQ(Describe(second), Describe(first));
      EXPECT_EQ(QORIDrwAnnotation_var(second)->GetOrientation(), QORIDrwAnnotation_var(first)->GetOrientation());
      known.push_back(ListSettings(first));
    }
    // Both rounds use millimetres, so only the changed parameter can tell them apart. Equal
    // listings would mean that settings from before the change were used again.
    EXPECT_NE(known[2], known[0]) << "another standard";
    // An angle isn't written in a unit of length, so its settings have to stay the same in inches.
    // Those of all the other kinds have to differ.
    EXPECT_EQ(known[1] != known[0], each.kind != DrwDimAngle) << "another unit";
  }
}

// In each direction that is offered, also while its extension lines slant as they can't in the new one.
TEST_F(DimensionCreation, IsMeasuredInAnotherDirection) {
  const QORMathPoint2D place(20, 25);
  // The line runs 40 over and 10 up, so it measures 40 along x, 10 along y and about 41.23 along
  // itself.
  const std::pair<int, double> directions[] = {
      {DrwDimXMeasure, 40}, {DrwDimYMeasure, 10}, {DrwDimProjectedMeasure, std::hypot(40, 10)}};
  for (const auto& [mode, value] : directions) {
    SCOPED_TRACE(mode);
    const Dimension length = Create(DrwDimLength, {{scene.Line({0, 0}, {40, 10}), {30, 7.5}}}, &place.x);
    QORRawCollint offered, unused;
    QORDrwDimServices::GetListOfPossibleMeasureModesAndRepModes(length.dimension, offered, unused);
    EXPECT_TRUE(offered.Locate(mode));
    // The slant is set before the direction changes, so that the switch has to cope with extension
    // lines that already lean.
    ASSERT_EQ(QORIDrwDimExtensionLineLinear_var(length.dimension->GetExtensionLine())->SetSlant(20), S_OK);
    length.model->SetModesAndRecompute(mode, mode, nullptr);
    length.feature->Update(nullptr);
    EXPECT_FALSE(length.IsMarked());
    EXPECT_NEAR(length.GetValue(), value, 1e-6);
  }
  const Dimension length = Create(DrwDimLength, {{{scene.Line({0, 0}, {40, 0}), {30, 0}}}}, &place.x);
  // Measured on a level line of 40: along the slope (30, 40) it is 40 * 0.6 = 24, at 0 degrees 40,
  // and at 60 degrees 40 * cos(60) = 20. Without an element the degrees give the direction.
  for (const auto& [element, degrees, value] :
       {std::tuple(scene.Line({0, 0}, {30, 40}), 0, 24), {QORISpecObject_var(), 0, 40}, {nullptr, 60, 20}}) {
    length.GetLine()->SetLineModeAndOrientation(DrwDimDirectionRep, element, degrees);
    length.feature->Update(nullptr);
    EXPECT_FALSE(length.IsMarked()) << degrees;
    EXPECT_NEAR(length.GetValue(), value, 1e-6);
    // Set after the checks, so the next row starts from slanted extension lines.
    QORIDrwDimExtensionLineLinear_var(length.dimension->GetExtensionLine())->SetSlant(20);
  }
}

// Between walls: from end to end, across, and again at right angles to them.
TEST_F(DimensionCreation, IsMeasuredAgainAsItWas) {
  const QORMathPoint2D place(30, 60);
  const Dimension room = Create(
      DrwDimDistance, {{{scene.Line({0, 0}, {0, 40}), {0, 20}}, {scene.Line({60, 0}, {60, 30}), {60, 20}}}}, &place.x);
  // The walls stand 60 apart and are 40 and 30 high. Along y their upper ends differ by 10, across
  // it is 60, and projected it has to be 60 again. One dimension goes through all three, so each
  // mode starts from what the last one left.
  for (const auto& [mode, value] : {std::pair(DrwDimYRep, 10), {DrwDimXRep, 60}, {DrwDimProjectedRep, 60}}) {
    room.GetLine()->SetLineMode(mode, nullptr);
    room.feature->Update(nullptr);
    EXPECT_FALSE(room.IsMarked()) << mode;
    EXPECT_NEAR(room.GetValue(), value, 1e-6);
  }
}

// Its activity is a parameter that is only made when somebody changes it.
TEST_F(DimensionCreation, IsRedrawnWhenItIsSwitchedOffAndOn) {
  const QORMathPoint2D place(50, -20);
  const Dimension length = Create(DrwDimLength, {{scene.Line({0, 0}, {100, 0}), {50, 0}}}, &place.x);
  ASSERT_TRUE(length.feature);
  const QORIActivate_var activity = length.feature;
  // Off, on, and off again: the first call has to make the parameter, and the others work with one
  // that is already there.
  for (const int isOff : {1, 0, 1}) {
    // Emptied in each round, so that an event from an earlier switch can't stand in for one that
    // is missing.
    QORModelEventLog::Clear();
    EXPECT_EQ(isOff ? activity->Deactivate() : activity->Activate(), S_OK);
    EXPECT_GT(QORModelEventLog::Count("QORModify", length.feature), 0);
    // Starts as neither 0 nor 1, so a call that leaves it untouched fails the comparison.
    int inactive = -1;
    EXPECT_EQ(activity->GetInactivationFlag(&inactive), S_OK);
    EXPECT_EQ(inactive, isOff);
  }
}

// It moves with its plan, which somebody turns or rearranges meanwhile.
TEST_F(DimensionCreation, GoesWhereItIsMovedWhileItIsSwitchedOff) {
  const QORMathPoint2D place(50, -20);
  for (const bool isRedone : {false, true}) {
    SCOPED_TRACE(isRedone ? "by a step that is done again" : "once");
    const Dimension length = Create(DrwDimLength, {{scene.Line({0, 0}, {100, 0}), {50, 0}}}, &place.x);
    QORMathPoint2D before, start, end, value;
    length.dimension->GetYqValuePosition(&before.x, DimValueAsDrawn);
    const QORIActivate_var activity = length.feature;
    // Switching off is a step of its own, so the undo and redo below replay just that and leave
    // the dimension itself in place.
    QORUndoManager::Begin();
    activity->Deactivate();
    QORUndoManager::Commit();
    if (isRedone) {
      QORUndoManager::Undo();
      QORUndoManager::Redo();
    }
    // Both moves happen while it is off, and nothing is read until it is on again. The line goes
    // from y = -20 to y = -35, and the value another 12 along it.
    length.dimension->MoveDimensionLine({50, -35}, DimSectorFromPoint);
    length.dimension->MoveValue(12, 0);
    activity->Activate();
    length.dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    EXPECT_EQ(start, QORMathPoint2D(0, -35));
    EXPECT_EQ(end, QORMathPoint2D(100, -35));
    length.dimension->GetYqValuePosition(&value.x, DimValueAsDrawn);
    EXPECT_LT(value.DistanceTo(before + QORMathVector2D(12, -15)), 1e-6) << value.x << ' ' << value.y;
  }
}

}  // namespace
