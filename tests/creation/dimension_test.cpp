// Dimensions from what is picked in a view to the lines on paper.
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/system.h"
#include "interfaces/lifecycle.h"
#include "library/LightConnector.m/PublicInterfaces/QORDimTrace.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_model/scene.h"

namespace {

struct Pick {
  QORISpecObject_var element;
  QORMathPoint2D point;
};

class DimensionCreation : public testing::Test {
 protected:
  ~DimensionCreation() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }

  // An empty one when the elements have no such dimension.
  Dimension Create(QORDrwDimType kind, const std::vector<Pick>& picks, const double* place,
                   QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure) const {
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const Pick& pick : picks) {
      owner.push_back(std::make_unique<QORAnnSelection>(scene.view, pick.element, nullptr, &pick.point, AnnPickElement,
                                                        QORAnnConfiguration::AnnGvqConfig));
      selections.Append(owner.back().get());
    }
    const QORIDrwDimDimension_var made = QORDrwDimFactory(scene.view)
                                             .CreateDrwDimension(kind, selections, place, mode, DrwDimProjectedRep,
                                                                 nullptr, QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }
  // As the record asks for it.
  Dimension Create(QORDimensionDefinition record, const std::vector<Pick>& picks, const QORMathPoint2D& place) const {
    int index = 0;
    for (const Pick& pick : picks) record.SetDimElement(index++, pick.element, pick.point, AnnPickElement);
    record.SetLocationPoint(place);
    QORIDrwDimDimension_var made;
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&record, made.Receive()), S_OK);
    return {made, made, made};
  }
  int CountFeatures() const {
    QORListValQORBaseUnknown_var features;
    scene.GetContainer()->ListMembers("QORISpecObject", features);
    return features.Size();
  }

  const DimensionScene scene;
};

// Nobody learns from "it can't be done" what to pick instead.
TEST_F(DimensionCreation, SaysWhyItIsRefused) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           circle = scene.Circle({0, 0}, 10);
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
    const char* reason;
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
  };
  for (const auto& each : cases) {
    QORLog::Clear();
    EXPECT_FALSE(Create(each.kind, each.picks, nullptr).dimension);
    EXPECT_EQ(QORLog::Lines("error"), std::vector<std::string>{each.reason});
  }
  // Developers see the step, too.
  QORDimTrace::OfDimensions().SetActive(1);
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
    double value;
    int pieces;
  } cases[] = {{"distance", DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10}, 40, 3},
               {"length", DrwDimLength, {{lower, {50, 0}}}, {50, -20}, 100, 3},
               {"angle", DrwDimAngle, {{lower, {50, 0}}, {slanting, {30, 30}}}, {60, 20}, QORPI / 4, 1},
               {"radius", DrwDimRadius, {{circle, {10, 0}}}, {20, 20}, 10, 2},
               {"diameter", DrwDimDiameter, {{circle, {10, 0}}}, {20, 20}, 20, 1}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension dimension = Create(each.kind, each.picks, &each.place.x);
    ASSERT_TRUE(dimension.feature);
    EXPECT_EQ(dimension.dimension->GetDimensionType(), each.kind);
    EXPECT_EQ(dimension.dimension->GetView(), scene.view);
    EXPECT_FALSE(dimension.IsMarked());
    EXPECT_NEAR(dimension.GetValue(), each.value, 1e-9);
    EXPECT_EQ(dimension.CountPieces(), each.pieces);
  }
}

TEST_F(DimensionCreation, IsDrawnAsEveryLaterBuildDrawsIt) {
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
  for (const auto& each : cases)
    for (const QORDrwDimMeasuringMode mode : {DrwDimProjectedMeasure, DrwDimXMeasure, DrwDimYMeasure})
      for (const QORMathPoint2D& place : {QORMathPoint2D(120, 10), {-30, 25}, {20, -45}, {35, 90}, {15, 20}}) {
        const Dimension made = Create(each.kind, each.picks, &place.x, mode);
        if (!made.feature) continue;
        const std::string drawn = Describe(made.model);
        for (const QORDrwDimBuildOrigin origin : {DrwOriginOwnGeometry, DrwOriginUpdate}) {
          made.model->Build(origin);
          EXPECT_EQ(drawn, Describe(made.model)) << each.kind << " " << mode << " at " << place.x << " " << place.y;
        }
      }
}

TEST_F(DimensionCreation, FollowsItsLines) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  const QORMathPoint2D place(120, 10);
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  const Dimension length = Create(DrwDimLength, {{upper, {50, 40}}}, nullptr);
  ASSERT_TRUE(distance.feature && length.feature);
  EXPECT_NEAR(std::abs(length.GetEnds().first.y - 40), 5, 1e-9) << "beside the line";

  const QORMathPoint2D start(0, 55), end(60, 55);
  QORSketchServices::SetLine(upper, &start.x, &end.x);
  distance.feature->Update(nullptr);
  length.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 55, 1e-9);
  EXPECT_NEAR(length.GetValue(), 60, 1e-9);
  EXPECT_NEAR(distance.GetEnds().second.y, 55, 1e-9);
  EXPECT_NEAR(distance.GetEnds().second.x, 120, 1e-9);
}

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
    ASSERT_TRUE(made.back().feature);
    EXPECT_NEAR(made.back().GetValue(), each.value, 1e-6);
  }
  const QORMathTransformation2D twice(QORMath2x2Matrix({2, 0}, {0, 2}), {0, 0});
  for (const QORISpecObject_var& curve : {ellipse, inner, outer, aside}) QORSketchServices::Transform(curve, twice);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    made[i].feature->Update(nullptr);
    EXPECT_NEAR(made[i].GetValue(), 2 * cases[i].value, 1e-6);
  }
}

TEST_F(DimensionCreation, TurnsToTheOtherPartOfItsLine) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const double limit[] = {30, 0};
  QORListValQORBaseUnknown_var limits;
  limits.Append(QORI2DWFFactory_var(scene.view)->CreatePoint(limit));
  const Dimension length = Create(DrwDimLength, {{line, {90, 0}}}, nullptr);
  EXPECT_EQ(QORDrwDimServices::InvertPartialDim(length.dimension), E_UNEXPECTED) << "it measures all of it";
  QORAnnAssociativity record;
  record.CurvePoint = apExtremity2;
  const QORIDimCst_var constraint = length.dimension->GetDimCst();
  QORAnnServices::AdjustCst(record, constraint);
  length.model->SetLimitingElements(limits, 1);
  length.feature->Update(nullptr);
  EXPECT_NEAR(length.GetValue(), 70, 1e-9);
  for (const double value : {30, 70}) {
    EXPECT_EQ(QORDrwDimServices::InvertPartialDim(length.dimension), S_OK);
    EXPECT_NEAR(length.GetValue(), value, 1e-9);
  }
}

TEST_F(DimensionCreation, DrawsAFinishedDimensionThatOneUndoTakesBack) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  const QORMathPoint2D place(120, 10);
  Create(DrwDimLength, {{lower, {50, 0}}}, nullptr);  // with the first one the drawing gets its standard, which stays
  const int before = CountFeatures();
  QORUndoManager::Begin();
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  QORUndoManager::Commit();
  ASSERT_TRUE(distance.feature);

  // What a display gets: the line between its two extension lines, an arrow at each end, and the value.
  const QORBaseUnknown_var element = QORFields(distance.feature).GetObject("JeleYqElt");
  const LegacyDimensionLayout& drawn = GetTrivexEntity(element)->AsDimension()->Layout();
  ASSERT_EQ(drawn.line.size(), 1u);
  EXPECT_NEAR(drawn.line[0].p1.x, 120, 1e-9);
  EXPECT_NEAR(drawn.line[0].p1.DistanceTo(drawn.line[0].p2), 40, 1e-9);
  EXPECT_EQ(drawn.extensionLines.size(), 2u);
  ASSERT_EQ(drawn.symbols.size(), 2u);
  EXPECT_NEAR(std::abs(drawn.symbols[0].tip.y - drawn.symbols[1].tip.y), 40, 1e-9);
  ASSERT_EQ(drawn.texts.size(), 1u);
  EXPECT_EQ(drawn.texts[0].text, "40");

  QORUndoManager::Undo();
  EXPECT_EQ(CountFeatures(), before);
  QORUndoManager::Redo();
  EXPECT_NEAR(distance.GetValue(), 40, 1e-9);
  const QORMathPoint2D start(0, 55), end(60, 55);
  QORSketchServices::SetLine(upper, &start.x, &end.x);
  distance.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 55, 1e-9) << "it follows again";
}

// Typing a value moves what is drawn, and never what is fixed.
TEST_F(DimensionCreation, DrivesItsElements) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({200, 0}, {250, 50}), level = scene.Line({200, 0}, {260, 0}),
                           circle = scene.Circle({0, 200}, 10), bar = scene.Line({0, 300}, {50, 300});
  for (const QORISpecObject_var& fixed : {lower, level}) QORSketchServices::SetFixed(fixed, 1);
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    double value, stored;
  } cases[] = {{"distance", DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10}, 55, 55},
               {"angle", DrwDimAngle, {{level, {250, 0}}, {slanting, {230, 30}}}, {260, 20}, QORPI / 3, 60},
               {"diameter", DrwDimDiameter, {{circle, {10, 200}}}, {20, 220}, 32, 16},
               {"length", DrwDimLength, {{bar, {20, 300}}}, {20, 320}, 70, 70}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension dimension = Create(each.kind, each.picks, &each.place.x);
    ASSERT_TRUE(dimension.feature);
    const double before = dimension.GetValue();
    const int features = CountFeatures();
    ASSERT_TRUE(QORAnnDrivingDimServices::CanDrive(dimension.dimension));
    const QORICst_var constraint = dimension.feature;
    constraint->SetMode(QORCstVal_Mode_Constrained);
    EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Constrained);
    dimension.feature->Update(nullptr);
    EXPECT_NEAR(dimension.GetValue(), before, 1e-9) << "nothing moves yet";

    QORAnnDrivingDimServices::SetDrivingValue(dimension.dimension, each.value);
    dimension.feature->Update(nullptr);
    EXPECT_NEAR(dimension.GetValue(), each.value, 1e-9);
    EXPECT_NEAR(QORIParmAsStored_var(constraint->GetParameter())->GetStoredValue(), each.stored, 1e-9);
    EXPECT_FALSE(dimension.IsMarked());
    const QORIParmSelector_var selector = dimension.feature;
    EXPECT_EQ(selector->GetParameter(), constraint->GetParameter());

    constraint->SetMode(QORCstVal_Mode_Measured);
    EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Measured);
    EXPECT_FALSE(selector->GetParameter()) << "what is measured can't be changed";
    EXPECT_EQ(CountFeatures(), features);
    dimension.feature->Update(nullptr);
    EXPECT_NEAR(dimension.GetValue(), each.value, 1e-9);
  }
  double ends[4];
  IDMCurve2D_var(lower)->GetEndPoints(ends, ends + 2);
  EXPECT_EQ(ends[1], 0);
  IDMCurve2D_var(upper)->GetEndPoints(ends, ends + 2);
  EXPECT_NEAR(ends[1], 55, 1e-9);
}

// Lines picked either way round, and the dimension between them, beside them or behind them.
TEST_F(DimensionCreation, ShowsTheAngleInWhichItStands) {
  const auto at = [](double degrees) { return QORMathPoint2D(50, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const struct {
    double first, second, place, degrees;
  } cases[] = {{0, 30, 15, 30},   {30, 0, 15, 30},    {30, 0, 200, 330}, {0, 30, 100, 30},
               {0, 180, 90, 180}, {0, 180, 270, 180}, {180, 0, 80, 180}, {150, 0, 75, 150}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << each.first << " to " << each.second << " degrees, placed at " << each.place);
    const std::vector<Pick> picks{{scene.Line({0, 0}, at(each.first)), at(each.first)},
                                  {scene.Line({0, 0}, at(each.second)), at(each.second)}};
    const QORMathPoint2D place = at(each.place);
    const Dimension angle = Create(DrwDimAngle, picks, &place.x);
    ASSERT_TRUE(angle.feature);
    EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, each.degrees, 1e-6);
    const auto [start, end] = angle.GetEnds();
    EXPECT_NEAR((start - QORMathPoint2D()).GetOrientedAngleTo(end - QORMathPoint2D()), angle.GetValue(), 1e-6);
    const double toPlace = (start - QORMathPoint2D()).GetOrientedAngleTo(place - QORMathPoint2D());
    EXPECT_TRUE(toPlace < angle.GetValue() || each.degrees < 180) << "the line misses its place";
  }
  const Dimension unplaced =
      Create(DrwDimAngle, {{scene.Line({0, 0}, at(40)), at(40)}, {scene.Line({0, 0}, at(0)), at(0)}}, nullptr);
  EXPECT_NEAR(unplaced.GetValue() * QORRadianToDegree, 40, 1e-6);
}

// As the sides of a casting with a little draft: they meet far away, and on the other side when the draft is reversed.
TEST_F(DimensionCreation, KeepsAnAngleBesideLinesThatAreAlmostParallel) {
  const QORMathPoint2D corner(0, 40);
  const auto turn = [&](double degrees) {
    return QORMathTransformation2D::Rotation(corner, degrees * QORDegreeToRadian);
  };
  for (const bool isLowerFirst : {true, false})
    for (const double x : {120.0, 50.0, -15.0}) {
      SCOPED_TRACE(testing::Message() << (isLowerFirst ? "lower" : "upper") << " line first, placed at " << x);
      const QORISpecObject_var lower = scene.Line({-60, 0}, {100, 0}), upper = scene.Line(corner, {100, 40});
      double present = -2;
      QORSketchServices::Transform(upper, turn(present));
      const std::vector<Pick> picks{{lower, {50, 0}}, {upper, {50, 38}}};
      const QORMathPoint2D place(x, 20);
      const Dimension angle =
          Create(DrwDimAngle, isLowerFirst ? picks : std::vector<Pick>(picks.rbegin(), picks.rend()), &place.x);
      ASSERT_TRUE(angle.feature);
      const auto expect = [&](double degrees, double at) {
        SCOPED_TRACE(testing::Message() << "turned by " << degrees);
        EXPECT_FALSE(angle.IsMarked());
        EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, std::abs(degrees), 1e-6);
        const auto [start, end] = angle.GetEnds();
        EXPECT_NEAR(start.x, at, 5);
        EXPECT_NEAR(end.x, at, 5);
      };
      expect(present, x);
      constexpr double meetingOnLower = 40;
      for (const double next : {-1.0, -4.0, meetingOnLower, 0.5, 3.0, -0.25, -2.0}) {
        const Step step;
        QORSketchServices::Transform(upper, turn(next - present));
        QORUpdateContainer(scene.GetContainer());
        present = next;
        if (next != meetingOnLower) expect(next, x);
      }
      for (int i = 0; i < 3; ++i) QORUndoManager::Undo();
      expect(0.5, x);
      for (int i = 0; i < 3; ++i) QORUndoManager::Redo();
      expect(-2, x);
      for (const QORISpecObject_var& line : {lower, upper})
        QORSketchServices::Transform(line, QORMathTransformation2D({}, {700, 300}));
      QORUpdateContainer(scene.GetContainer());
      expect(-2, x + 700);
    }
}

// It shows twice what it measures.
TEST_F(DimensionCreation, KeepsHalfAnAngleWithinAFullTurn) {
  const QORISpecObject_var axis = scene.Line({0, 0}, {100, 0}), side = scene.Line({0, 0}, {80, 60});
  for (const bool isAxisFirst : {true, false})
    for (const QORMathPoint2D& place : {QORMathPoint2D(50, 10), {-50, 10}, {20, -50}, {0, 60}}) {
      QORDimensionDefinition record(DrwDimAngle);
      record.SetDimElement(isAxisFirst ? 0 : 1, axis, {70, 0}, AnnPickElement);
      record.SetDimElement(isAxisFirst ? 1 : 0, side, {40, 30}, AnnPickElement);
      record.SetLocationPoint(place);
      record.SetHalfDimMode(1);
      QORVar<QORIDrwDimDimension> made;
      ASSERT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&record, made.Receive()), S_OK);
      for (int update = 0; update < 2; ++update) {
        EXPECT_LE(made->GetValue()->GetValue(), QORPI) << isAxisFirst << " at " << place.x << " " << place.y;
        QORIDrwDimDimensionMdl_var(made)->Build(DrwOriginUpdate);
      }
    }
}

// Its line runs from the axis to the side, whichever lies first, and has its arrow there.
TEST_F(DimensionCreation, DrawsHalfAnAngleBetweenItsLines) {
  const QORMathPoint2D low(50, 0), high = low.Rotated({}, QORPI / 6), between = low.Rotated({}, QORPI / 12);
  const Pick lower{scene.Line({0, 0}, low), low}, upper{scene.Line({0, 0}, high), high};
  QORDimensionDefinition record(DrwDimAngle);
  record.SetHalfDimMode(1);
  for (const auto& [axis, side] : {std::pair(lower, upper), {upper, lower}}) {
    const Dimension angle = Create(record, {axis, side}, between);
    ASSERT_TRUE(angle.feature);
    const LegacyDimensionLayout& layout = ElementOf(angle).Layout();
    ASSERT_EQ(layout.line.size(), 1u);
    EXPECT_LT(layout.line[0].p1.DistanceTo(low), 1e-6);
    EXPECT_LT(layout.line[0].p2.DistanceTo(high), 1e-6);
    ASSERT_EQ(layout.symbols.size(), 1u);
    EXPECT_LT(layout.symbols[0].tip.DistanceTo(side.point), 1e-6);
  }
}

TEST_F(DimensionCreation, DrivesAnAngleAllTheWayRound) {
  const auto at = [](double degrees) { return QORMathPoint2D(50, 0).Rotated({}, degrees * QORDegreeToRadian); };
  for (const double slope : {30, -30})
    for (const bool isSwapped : {false, true}) {
      SCOPED_TRACE(testing::Message() << slope << " degrees" << (isSwapped ? ", second line first" : ""));
      const QORISpecObject_var level = scene.Line({0, 0}, {50, 0});
      QORSketchServices::SetFixed(level, 1);
      std::vector<Pick> picks{{level, {50, 0}}, {scene.Line({0, 0}, at(slope)), at(slope)}};
      if (isSwapped) std::swap(picks[0], picks[1]);
      const QORMathPoint2D place = at(slope / 2);
      const Dimension angle = Create(DrwDimAngle, picks, &place.x);
      QORICst_var(angle.feature)->SetMode(QORCstVal_Mode_Constrained);
      for (const double degrees : {200, 180, 60, 350, 90, 180, 300}) {
        QORAnnDrivingDimServices::SetDrivingValue(angle.dimension, degrees * QORDegreeToRadian);
        angle.feature->Update(nullptr);
        EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, degrees, 1e-6);
      }
    }
}

// The next update finds everything in its place.
TEST_F(DimensionCreation, KeepsDrivenElementsTogetherWhenOneIsMoved) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {100, 40});
  const QORMathPoint2D place(120, 10);
  const Dimension dimension = Create(DrwDimDistance, {{lower, {50, 0}}, {upper, {50, 40}}}, &place.x);
  QORICst_var(dimension.feature)->SetMode(QORCstVal_Mode_Constrained);
  const auto heightOf = [](const QORISpecObject_var& line) {
    double ends[4];
    IDMCurve2D_var(line)->GetEndPoints(ends, ends + 2);
    return ends[1];
  };
  const QORMathTransformation2D up({}, {0, 15});
  const auto expect = [&](const char* when, double low) {
    SCOPED_TRACE(when);
    EXPECT_NEAR(dimension.GetValue(), 40, 1e-9);
    EXPECT_NEAR(heightOf(lower), low, 1e-9);
    EXPECT_NEAR(heightOf(upper), low + 40, 1e-9);
  };
  const auto expectBeforeAndAfterUpdate = [&](double low) {
    expect("at once", low);
    dimension.feature->Update(nullptr);
    expect("after an update", low);
  };
  QORSketchServices::Transform(upper, up);
  expectBeforeAndAfterUpdate(0);
  QORSketchServices::Transform(lower, up);
  expectBeforeAndAfterUpdate(15);
  const QORISketchEditor_var sketch = scene.view;
  sketch->BeginEvaluate();
  for (const QORISpecObject_var& line : {lower, upper}) QORSketchServices::Transform(line, up);
  sketch->Evaluate();
  sketch->EndEvaluate();
  expectBeforeAndAfterUpdate(30);
}

// Its constraint would hold another distance than the one that it shows.
TEST_F(DimensionCreation, DrivesOnlyWhatItCan) {
  const QORISpecObject_var inner = scene.Circle({0, 0}, 10), outer = scene.Circle({0, 0}, 25),
                           other = scene.Circle({100, 0}, 10), line = scene.Line({-50, 60}, {50, 60}),
                           parallel = scene.Line({-50, 80}, {50, 80});
  const QORMathPoint2D place(60, 40);
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
  } cases[] = {{"gap between rings", DrwDimDistanceOffset, {{inner, {10, 0}}, {outer, {25, 0}}}},
               {"gap between lines", DrwDimDistanceOffset, {{line, {0, 60}}, {parallel, {0, 80}}}},
               {"least distance", DrwDimDistanceMin, {{inner, {10, 0}}, {other, {90, 0}}}},
               {"sides of circles", DrwDimDistance, {{inner, {10, 0}}, {other, {90, 0}}}},
               {"length of an arc", DrwDimLengthCircular, {{inner, {10, 0}}}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension dimension = Create(each.kind, each.picks, &place.x);
    ASSERT_TRUE(dimension.feature);
    const double value = dimension.GetValue();
    EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(dimension.dimension));
    const QORICst_var constraint = dimension.feature;
    constraint->SetMode(QORCstVal_Mode_Constrained);
    EXPECT_EQ(constraint->GetMode(), QORCstVal_Mode_Measured);
    dimension.feature->Update(nullptr);
    EXPECT_EQ(dimension.GetValue(), value);
  }
}

// Constraints join circles by their centres.
TEST_F(DimensionCreation, DrivesCirclesByTheirCentresOnly) {
  const QORISpecObject_var small = scene.Circle({0, 0}, 10), large = scene.Circle({100, 0}, 20);
  const QORMathPoint2D place(50, 50);
  const Dimension sides = Create(DrwDimDistance, {{small, {10, 0}}, {large, {80, 0}}}, &place.x);
  EXPECT_NEAR(sides.GetValue(), 70, 1e-9);
  EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(sides.dimension));
  const Dimension centres = Create(DrwDimDistance, {{small, {0, 0}}, {large, {100, 0}}}, &place.x);
  EXPECT_NEAR(centres.GetValue(), 100, 1e-9);
  ASSERT_TRUE(QORAnnDrivingDimServices::CanDrive(centres.dimension));
  QORICst_var(centres.feature)->SetMode(QORCstVal_Mode_Constrained);
  QORAnnDrivingDimServices::SetDrivingValue(centres.dimension, 120);
  for (const Dimension& each : {sides, centres}) each.feature->Update(nullptr);
  EXPECT_NEAR(centres.GetValue(), 120, 1e-9);
  EXPECT_NEAR(sides.GetValue(), 90, 1e-9);

  const Dimension width = Create(DrwDimLength, {{small, {10, 0}}}, &place.x, DrwDimXMeasure);
  EXPECT_NEAR(width.GetValue(), 20, 1e-9);
  EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(width.dimension));
}

// The lines of dimensions stay on their side of the elements, whatever becomes of them all together.
TEST_F(DimensionCreation, MovesWithItsElements) {
  const QORISpecObject_var floor = scene.Line({0, 0}, {100, 0}), ceiling = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {30, 40}), circle = scene.Circle({20, 70}, 10);
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
  } cases[] = {{"distance", DrwDimDistance, {{floor, {0, 0}}, {ceiling, {0, 40}}}, {-20, 20}},
               {"length", DrwDimLength, {{ceiling, {50, 40}}}, {50, 20}},
               {"slanting length", DrwDimLength, {{slanting, {15, 20}}}, {40, 20}},
               {"angle", DrwDimAngle, {{slanting, {15, 20}}, {floor, {50, 0}}}, {40, 20}},
               {"radius", DrwDimRadius, {{circle, {20, 80}}}, {40, 100}},
               {"diameter", DrwDimDiameter, {{circle, {20, 80}}}, {40, 100}}};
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
  for (const QORMathTransformation2D& motion : motions) {
    std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>> before;
    std::vector<double> values;
    for (const Dimension& each : dimensions) {
      before.push_back(each.GetEnds());
      values.push_back(each.GetValue());
    }
    {
      const Step move;
      for (const Dimension& each : dimensions) QORIMove2D_var(each.feature)->BeforeMove();
      for (const QORISpecObject_var& element : {floor, ceiling, slanting, circle})
        QORSketchServices::Transform(element, motion);
      for (const Dimension& each : dimensions) QORIMove2D_var(each.feature)->Move(motion);
      for (const Dimension& each : dimensions) QORIMove2D_var(each.feature)->AfterMove();
    }
    const double scale = std::sqrt(std::abs(motion.GetMatrix().GetDeterminant()));
    for (std::size_t i = 0; i < dimensions.size(); ++i) {
      SCOPED_TRACE(testing::Message() << cases[i].what << ", motion " << &motion - motions);
      const auto [start, end] = dimensions[i].GetEnds();
      const QORMathPoint2D wanted[] = {motion * before[i].first, motion * before[i].second};
      const bool isTurned = start.DistanceTo(wanted[0]) > start.DistanceTo(wanted[1]);
      EXPECT_LT(start.DistanceTo(wanted[isTurned]), 1e-6);
      EXPECT_LT(end.DistanceTo(wanted[!isTurned]), 1e-6);
      EXPECT_NEAR(dimensions[i].GetValue(), values[i] * (cases[i].kind == DrwDimAngle ? 1 : scale), 1e-6);
    }
    QORUndoManager::Undo();
  }
}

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
      const QORMathPoint2D wanted = places[i].Rotated({0, 0}, degrees * QORDegreeToRadian);
      EXPECT_LT(dimensions[i].GetEnds().first.DistanceTo(wanted), 1e-6);
    }
  }
}

TEST_F(DimensionCreation, DoesNotDriveWhatCannotMove) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  for (const QORISpecObject_var& fixed : {lower, upper}) QORSketchServices::SetFixed(fixed, 1);
  const QORMathPoint2D place(120, 10);
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  ASSERT_TRUE(distance.feature);
  EXPECT_FALSE(QORAnnDrivingDimServices::CanDrive(distance.dimension));
  QORAnnDrivingDimServices::SetDrivingValue(distance.dimension, 70);
  distance.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 40, 1e-9);
}

TEST_F(DimensionCreation, CanBePutOnOtherElements) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           top = scene.Line({0, 65}, {90, 65}), slanting = scene.Line({0, 0}, {50, 50}),
                           circle = scene.Circle({200, 0}, 10);
  const QORMathPoint2D place(120, 10);
  const Dimension distance = Create(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, &place.x);
  ASSERT_TRUE(distance.feature);
  const int features = CountFeatures();
  const auto put = [&](std::initializer_list<QORBaseUnknown_var> elements, int positions = 0) {
    QORListValQORBaseUnknown_var list;
    for (const QORBaseUnknown_var& element : elements) list.Append(element);
    QORRawCollint places;
    for (int i = 1; i <= positions; ++i) places.Append(i);
    return distance.model->Reroot(places, list, nullptr);
  };
  for (const bool isDriving : {false, true}) {
    SCOPED_TRACE(isDriving);
    const QORICst_var constraint = distance.feature;
    constraint->SetMode(isDriving ? QORCstVal_Mode_Constrained : QORCstVal_Mode_Measured);
    EXPECT_EQ(put({lower, top}), S_OK);
    EXPECT_NEAR(distance.GetValue(), 65, 1e-9);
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

// It drives before and after, along its direction, and nothing moves before a value is typed.
TEST_F(DimensionCreation, DrivesItsOtherElementsAlike) {
  const auto point = [&](const QORMathPoint2D& at) {
    return QORISpecObject_var(QORI2DWFFactory_var(scene.view)->CreatePoint(&at.x));
  };
  const auto placeOf = [](const IDMPoint2D_var& element) {
    QORMathPoint2D place;
    element->GetPointData(&place.x);
    return place;
  };
  const QORISpecObject_var first = point({10, 10}), second = point({50, 40}), third = point({70, 90}),
                           lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 65}, {90, 65}),
                           small = scene.Circle({200, 0}, 10), large = scene.Circle({200, 100}, 30);
  const QORMathPoint2D place(20, 60), beside(240, 40);
  const auto put = [](const Dimension& dimension, std::initializer_list<QORBaseUnknown_var> elements) {
    QORListValQORBaseUnknown_var list;
    for (const QORBaseUnknown_var& element : elements) list.Append(element);
    return dimension.model->Reroot({}, list, nullptr);
  };
  const Dimension width = Create(DrwDimDistance, {{first, {10, 10}}, {second, {50, 40}}}, &place.x, DrwDimXMeasure);
  const Dimension diameter = Create(DrwDimDiameter, {{small, {200, 10}}}, &beside.x);
  for (const Dimension& each : {width, diameter})
    for (const QORUnicodeString& mode :
         {QORCstVal_Mode_Constrained, QORCstVal_Mode_Measured, QORCstVal_Mode_Constrained}) {
      const double value = each.GetValue();
      QORICst_var(each.feature)->SetMode(mode);
      EXPECT_NEAR(each.GetValue(), value, 1e-9);
    }
  EXPECT_LT(placeOf(second).DistanceTo({50, 40}), 1e-9);

  EXPECT_EQ(put(width, {first, third}), S_OK);
  EXPECT_EQ(put(diameter, {large}), S_OK);
  EXPECT_NEAR(width.GetValue(), 60, 1e-9);
  EXPECT_NEAR(diameter.GetValue(), 60, 1e-9);
  EXPECT_EQ(put(width, {lower, upper}), E_FAIL) << "they have no distance along x";
  EXPECT_NEAR(width.GetValue(), 60, 1e-9);
  EXPECT_LT(placeOf(third).DistanceTo({70, 90}), 1e-9) << "a refusal moves nothing";

  for (const Dimension& each : {width, diameter}) {
    EXPECT_EQ(QORICst_var(each.feature)->GetMode(), QORCstVal_Mode_Constrained);
    QORAnnDrivingDimServices::SetDrivingValue(each.dimension, 80);
    each.feature->Update(nullptr);
    EXPECT_NEAR(each.GetValue(), 80, 1e-9);
  }
  EXPECT_LT(placeOf(third).DistanceTo({90, 90}), 1e-9);
}

TEST_F(DimensionCreation, FollowsARecord) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0});
  const double place[] = {80, 70};
  QORDimensionDefinition record(DrwDimDistance);
  QORDrwDimFactory factory(scene.view);
  QORVar<QORIDrwDimDimension> made;
  EXPECT_EQ(factory.CreateDimension(&record, made.Receive()), E_FAIL) << "without elements";

  record.SetDimElement(0, lower, {0, 0}, AnnPickElement);
  const QORISpecObject_var corner = QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  record.SetDimElement(1, corner, {80, 70}, AnnPickElement);
  record.SetDimLineOrientation(DrwDimYMeasure, DrwDimYRep, nullptr, 0);
  record.SetLocationPoint({120, 10});
  record.SetValueOrientation(5, 30);  // at an angle to the view
  ASSERT_EQ(factory.CreateDimension(&record, made.Receive()), S_OK);
  const Dimension distance{made, made, made};
  EXPECT_NEAR(distance.GetValue(), 70, 1e-9);
  EXPECT_NEAR(distance.GetEnds().first.x, 120, 1e-9);
  EXPECT_EQ(made->GetValue()->GetValueReference(), 1);
  EXPECT_EQ(made->GetValue()->GetValueOrientation(), 2);
  EXPECT_NEAR(made->GetValue()->GetAngle(), 30, 1e-9);

  const int before = CountFeatures();
  record.SetDimensionType(DrwDimRadius);
  made = nullptr;
  EXPECT_EQ(factory.CreateDimension(&record, made.Receive()), E_FAIL);
  EXPECT_FALSE(made);
  EXPECT_EQ(CountFeatures(), before);
}

TEST_F(DimensionCreation, LeavesTheDefaultInstanceItsConstraint) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), other = scene.Line({0, 40}, {80, 40});
  const Dimension original = Create(DrwDimLength, {{line, {50, 0}}}, nullptr);
  QORFeatureCatalog::SetDefault("DrwDimension", "Distance", original.feature);
  const int before = CountFeatures();
  for (const bool isLost : {false, true}) {
    SCOPED_TRACE(isLost ? "one that lost its geometry isn't copied" : "copied");
    if (isLost) original.model->SetImpossibleUpdateColor(0, 1);
    const Dimension made = Create(DrwDimLength, {{other, {50, 40}}}, nullptr);
    EXPECT_FALSE(made.IsMarked());
    EXPECT_NEAR(made.GetValue(), 80, 1e-9);
    QORDeleteFeature(made.feature);
    EXPECT_TRUE(original.dimension->GetDimCst());
    EXPECT_EQ(CountFeatures(), before);
  }
  QORFeatureCatalog::SetDefault("DrwDimension", "Distance", nullptr);
}

// 20 along the upper edge, 15 down the side: atan(15 / 20) is 36.87 degrees.
TEST_F(DimensionCreation, WritesAChamferAsItsFormatSays) {
  const Pick bevel{scene.Line({20, 25}, {40, 10}), {30, 17.5}}, edge{scene.Line({0, 25}, {20, 25}), {10, 25}},
      side{scene.Line({40, 10}, {40, 0}), {40, 5}};
  const struct {
    QORDrwDimChfValFormat format;
    std::vector<double> values;
  } rows[] = {{ChfLength, {20}},
              {ChfLengthLength, {20, 15}},
              {ChfLengthAngle, {20, std::atan(0.75)}},
              {ChfAngleLength, {std::atan(0.75), 20}}};
  for (const auto& [representation, extensionLines] : {std::pair(ChfRepTwo, 1), {ChfRepByLengths, 2}})
    for (const auto& row : rows) {
      SCOPED_TRACE(testing::Message() << extensionLines << " extension lines, format " << row.format);
      QORDimensionDefinition record(DrwDimChamfer);
      record.SetChamferParameters(representation, row.format);
      const Dimension chamfer = Create(record, {bevel, edge, side}, {45, 32});
      ASSERT_TRUE(chamfer.feature);
      for (const char* when : {"new", "updated"}) {
        const LegacyDimension& element = ElementOf(chamfer);
        EXPECT_EQ(element.ValueCount(), static_cast<int>(row.values.size())) << when;
        for (std::size_t i = 0; i < row.values.size(); ++i)
          EXPECT_NEAR(element.Value(static_cast<int>(i) + 1), row.values[i], 1e-9) << when;
        EXPECT_EQ(element.ExtensionLineCount(), extensionLines) << when;
        EXPECT_EQ(element.Layout().symbols.size(), static_cast<std::size_t>(extensionLines)) << when;
        chamfer.feature->SetUpToDate(0);
        chamfer.feature->Update(nullptr);
      }
    }
}

TEST_F(DimensionCreation, LeavesNothingWhenTheElementsRefuse) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), circle = scene.Circle({0, 0}, 10);
  const QORMathPoint2D place(20, 20);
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
  for (const QORIEarlySpec_var early : {QORISpecObject_var(own), lines, value})
    for (const DimFacet& facet : GetDimFacets(QORISpecObject_var(early)->GetType().ConvertToChar())) {
      if (early->SelectFacet(facet.name) != S_OK) continue;
      settings += facet.name;
      for (int i = 1; i <= 20; ++i) {
        QORUnicodeString text;
        early->GetString(text, i);
        settings += std::to_string(early->GetInt(i)) + QORNumText(" %g ", early->GetDouble(i)) +
                    std::to_string(early->GetByte(i)) + text.ConvertToChar();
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
    for (const auto& [unit, leader] : {std::pair("MM", 6.125), {"INCH", 6.125}, {"MM", 7.375}}) {
      length->SetDisplayUnit(unit);
      standard->SetStandardParameter(GetYqStdParam("SLPPLD"), &leader, 0);
      const QORIDrwDimDimension_var first = Create(each.kind, each.picks, &place.x).dimension,
                                    second = Create(each.kind, each.picks, &place.x).dimension;
      length->SetDisplayUnit("MM");
      ASSERT_TRUE(first && second);
      EXPECT_EQ(ListSettings(second), ListSettings(first));
      EXPECT_EQ(Describe(second), Describe(first));
      EXPECT_EQ(QORIDrwAnnotation_var(second)->GetOrientation(), QORIDrwAnnotation_var(first)->GetOrientation());
      known.push_back(ListSettings(first));
    }
    EXPECT_NE(known[2], known[0]) << "another standard";
    EXPECT_EQ(known[1] != known[0], each.kind != DrwDimAngle) << "another unit";
  }
}

// Its activity is a parameter that is only made when somebody changes it.
TEST_F(DimensionCreation, IsRedrawnWhenItIsSwitchedOffAndOn) {
  const QORMathPoint2D place(50, -20);
  const Dimension length = Create(DrwDimLength, {{scene.Line({0, 0}, {100, 0}), {50, 0}}}, &place.x);
  ASSERT_TRUE(length.feature);
  const QORIActivate_var activity = length.feature;
  for (const int isOff : {1, 0, 1}) {
    QORModelEventLog::Clear();
    EXPECT_EQ(isOff ? activity->Deactivate() : activity->Activate(), S_OK);
    EXPECT_GT(QORModelEventLog::Count("QORModify", length.feature), 0);
    int inactive = -1;
    EXPECT_EQ(activity->GetInactivationFlag(&inactive), S_OK);
    EXPECT_EQ(inactive, isOff);
  }
}

}  // namespace
