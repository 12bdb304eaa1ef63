// What the model of a dimension stores, and what it answers when something was never stored.
#include <gtest/gtest.h>

#include "host/features/events.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimColorStatusNotif.h"
#include "tests/dimension_model/scene.h"

namespace {

// The tests work on two levels: some use the model interfaces alone, others write into the stored
// slots directly, to imitate data that the interfaces themselves would not produce.
class DimensionModelTest : public testing::Test {
 protected:
  // Gives the raw storage behind a dimension, past the checks of its model.
  DimSlots GetSlots(const Dimension& dimension) const {
    return DimSlots(QORDrwDimServices::GetDimensionEarly(dimension.dimension));
  }
  const DimensionScene scene;
};

TEST_F(DimensionModelTest, ReadsOldAndMissingData) {
  const Dimension made = scene.Make(DrwDimDistance);
  const DimSlots slots = GetSlots(made);
  // Of these numbers 4, 12 and -1 are read as 5, the others as they were stored. The setter is
  // avoided, so that the odd ones really get into the slot.
  for (const auto& [stored, read] : {std::pair(0, 0), {3, 3}, {4, 5}, {6, 6}, {9, 9}, {12, 5}, {-1, 5}}) {
    slots.Set(DimensionInstanceBlock.CreationType, stored);
    EXPECT_EQ(made.model->GetCreationType(), read) << stored;
  }
  slots.Unset(DimensionStyleBlock.ValueSide);
  EXPECT_EQ(made.model->GetValueSide(), DimValueOutside);
  // The default is only answered. Were reading to store it, a dimension without a choice could not
  // be told from one whose side was chosen.
  EXPECT_FALSE(slots.Has(DimensionStyleBlock.ValueSide)) << "nobody has chosen it";

  // The data of the lines is in a block of its own, which is reached through a slot of the
  // instance.
  const DimSlots lines(slots.Get(DimensionInstanceBlock.DimensionLines));
  // Starts at 7, so that an answer which was never written would show.
  unsigned left = 7, right = 7;
  EXPECT_EQ(made.model->GetExtLinesVisibility(&left, &right), S_OK);
  // Without the slot for the right line the call fails, but the left answer is still filled in,
  // here with the 2 stored below. A caller that gets E_FAIL may thus find one output changed.
  lines.Unset(DimMathBlock.RightExtLineVisu);
  lines.Set(ExtensionLineBlock.free1, 2);
  EXPECT_EQ(made.model->GetExtLinesVisibility(&left, &right), E_FAIL) << "an older dimension";
  EXPECT_EQ(left, 2u);

  // A bare feature to which nothing was given. The getters must answer with their defaults,
  // without needing any geometry, and the build has to report that it could not be done.
  const QORIDrwDimDimension_var empty = scene.Add("DrwDimension");
  const QORIDrwDimDimensionMdl_var model = empty;
  EXPECT_EQ(empty->GetDimensionType(), DrwDimNoType);
  EXPECT_FALSE(empty->GetValue());
  EXPECT_EQ(model->GetCreationType(), DimStrengthNoGeom);
  EXPECT_EQ(model->GetExtLine3DFlag(), 1);
  EXPECT_NE(model->Build(), 0);
}

TEST_F(DimensionModelTest, KeepsTheLimitsOfAPartialLength) {
  const Dimension made = scene.Make(DrwDimLength);
  const auto point = [&](double x) {
    const double place[] = {x, 0};
    return QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  };
  const QORISpecObject_var first = point(10), second = point(20),
                           connector = QORFeatureCatalog::Create("DrwConnector", scene.GetContainer());
  ASSERT_TRUE(QORIDrwConnector_var(connector));
  QORListValQORBaseUnknown_var read;
  // No limits were ever set, which is an error and not an empty list.
  EXPECT_EQ(made.model->GetLimitingElements(read), E_FAIL);
  // At most two limits fit, so three are refused and nothing is stored.
  EXPECT_EQ(made.model->SetLimitingElements({first, second, connector}, 1), E_UNEXPECTED);
  EXPECT_EQ(made.model->SetLimitingElements({first, connector}, 1), S_OK);
  const QORISpecObject_var gone = point(30);
  // The handle stays but its object is gone. Such an element is refused, and the two limits from
  // before must still be there.
  QORDeleteFeature(gone);
  EXPECT_EQ(made.model->SetLimitingElements({first, gone}, 1), E_INVALIDARG);
  EXPECT_EQ(made.model->GetLimitingElements(read), S_OK);
  EXPECT_EQ(read.Size(), 2);
  // Going from two limits to one drops both old ones. The connector is deleted with that, while
  // the point is merely let go, since it belongs to the drawing.
  EXPECT_EQ(made.model->SetLimitingElements({second}, 0), S_OK);
  EXPECT_TRUE(connector->IsNull()) << "connectors belong to the dimension";
  EXPECT_FALSE(first->IsNull());
  // S_FALSE counts as success, so a caller who only tests SUCCEEDED misses the difference. The
  // list still holds the one limit that is left.
  EXPECT_EQ(made.model->GetLimitingElements(read), S_FALSE) << "there were two";
  EXPECT_EQ(read[1], second);
}

TEST_F(DimensionModelTest, RefusesWhatDoesNotFit) {
  const Dimension distance = scene.Make(DrwDimDistance), angle = scene.Make(DrwDimAngle),
                  fillet = scene.Make(DrwDimFillet);
  int value = 7;
  // The two refusals have different reasons: 2 is no possible value even for a distance, while 1
  // is possible but not for an angle.
  EXPECT_EQ(distance.model->SetAddBreakGap(2), E_INVALIDARG);
  EXPECT_EQ(angle.model->SetAddBreakGap(1), E_INVALIDARG);
  EXPECT_EQ(distance.model->SetAddBreakGap(1), S_OK);
  EXPECT_EQ(distance.model->GetAddBreakGap(&value), S_OK);
  EXPECT_EQ(value, 1);
  // Asking is milder than setting: the angle answers that this does not apply to it, not that the
  // argument is wrong.
  EXPECT_EQ(angle.model->GetAddBreakGap(&value), S_NOTAPPLIED);

  // Refused as out of range; 6 below is accepted and read back unchanged.
  EXPECT_EQ(angle.model->SetAngleSector(8), E_UNEXPECTED);
  EXPECT_EQ(angle.model->SetAngleSector(6), S_OK);
  EXPECT_EQ(angle.model->GetAngleSector(value), S_OK);
  EXPECT_EQ(value, 6);

  EXPECT_EQ(fillet.model->SetBuildInactiveFlag(1), E_FAIL) << "its builds are short anyway";
  EXPECT_EQ(fillet.model->GetBuildInactiveFlag(&value), S_OK);
  EXPECT_EQ(value, 0);
  EXPECT_EQ(distance.model->SetTorusMeasuringMode(4), E_UNEXPECTED);

  // Nowhere to write to.
  QORBaseUnknown_var element;
  // A null output has to be refused even if the others are valid, as in the calls that pass one
  // good address and one null.
  EXPECT_EQ(distance.model->GetAddBreakGap(nullptr), E_INVALIDARG);
  EXPECT_EQ(distance.model->GetExtLinesVisibility(nullptr, nullptr), E_INVALIDARG);
  EXPECT_EQ(distance.model->GetMeasuringRepresentationModes(&value, nullptr), E_INVALIDARG);
  EXPECT_EQ(distance.model->GetMeasuringModesAndOrientation(&value, &value, element, nullptr), E_INVALIDARG);
  EXPECT_EQ(distance.model->GetMeasuringModesAndDirection(nullptr, &value, nullptr), E_INVALIDARG);
}

TEST_F(DimensionModelTest, IsMarkedUntilItCanBeUpdated) {
  const Dimension made = scene.Make(DrwDimDistance);
  int value = 7;
  // Answers in two ways: the result tells whether there is a mark, the argument which kind.
  // Without a mark the kind is set to 0 and does not keep the 7.
  EXPECT_FALSE(made.model->IsImpossibleUpdateColor(&value));
  EXPECT_EQ(value, 0);
  made.model->SetImpossibleUpdateColor(DimMarkQuietly, DimLostCurve);
  EXPECT_TRUE(made.model->IsImpossibleUpdateColor(&value));
  EXPECT_EQ(value, 2);
  QORRawCollint types;
  made.dimension->GetAnalysisTypes(types);
  // Locate counts from 1 and gives 0 for what is not in the list, so any positive place means
  // found.
  EXPECT_GT(types.Locate(UnUpdatableDim), 0);
  made.model->ResetImpossibleUpdateColor();
  // The same collection is passed again, and the old entry must be gone from it. The mark and the
  // analysis thus always have to agree.
  made.dimension->GetAnalysisTypes(types);
  EXPECT_EQ(types.Locate(UnUpdatableDim), 0);
}

TEST_F(DimensionModelTest, TurnsRadiiIntoDiameters) {
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({0, 0}, 10)}, {20, 20});
  // The geometry stays the same: the circle of radius 10 reads 20 as a diameter, and a second swap
  // leads back to 10.
  ASSERT_EQ(radius.model->SwapRadiusDiameter(), S_OK);
  EXPECT_EQ(radius.dimension->GetDimensionType(), DrwDimDiameter);
  EXPECT_NEAR(radius.GetValue(), 20, 1e-9);
  ASSERT_EQ(radius.model->SwapRadiusDiameter(), S_OK);
  EXPECT_NEAR(radius.GetValue(), 10, 1e-9);
  // There is nothing to swap in a distance, so it is refused.
  EXPECT_EQ(scene.Make(DrwDimDistance).model->SwapRadiusDiameter(), E_FAIL);
}

TEST_F(DimensionModelTest, RestoresALostConstraint) {
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance,
                                           {scene.Line({0, 0}, {100, 0}), scene.Line({0, 40}, {80, 40})}, {120, 10});
  const QORIDrwDimDimensionMdlLocal_var local = distance.feature;
  // Restoring is only for a dimension whose constraint is gone. Otherwise the call fails and
  // leaves the present one alone.
  EXPECT_EQ(local->RestoreConstraint(), E_FAIL) << "it has one";
  QORDeleteFeature(distance.dimension->GetDimCst());
  EXPECT_FALSE(distance.dimension->GetDimCst());
  ASSERT_EQ(local->RestoreConstraint(), S_OK);
  ASSERT_TRUE(distance.dimension->GetDimCst());
  // The value is checked after an update, so it has to come from the lines through the new
  // constraint: from 0 to 40.
  distance.feature->Update(nullptr);
  EXPECT_NEAR(distance.GetValue(), 40, 1e-6);
}

TEST_F(DimensionModelTest, AnswersForItsConstraint) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  // The dimension feature is itself asked as a constraint here, and passes on what its constraint
  // knows.
  const QORICst_var distance = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10}).feature;
  EXPECT_EQ(distance->GetCstType(), CstDistance);
  EXPECT_EQ(distance->GetMode(), QORCstVal_Mode_Measured);
  EXPECT_EQ(distance->GetElement(2), upper);
  // Made without elements, this one has no constraint to ask. It then answers with an error mode,
  // with -1 for a number, and refuses to take an element.
  const QORICst_var none = scene.Make(DrwDimDistance).feature;
  EXPECT_EQ(none->GetMode(), CstMode_ERROR);
  EXPECT_EQ(none->GetRealAttributeValue("Value"), -1.0);
  EXPECT_EQ(none->SetElement(1, lower), E_FAIL);
}

TEST_F(DimensionModelTest, TellsTheDisplayOfItsColour) {
  const QORISpecObject_var dimension = scene.Add("DrwDimension");
  const QORDrwDimColorStatusNotif change(dimension);
  // Clone is not const, hence the cast. The clone comes back as a general notification, and the
  // conversion to the derived type gives null if it has lost its class, which the next line
  // checks.
  const QORVar<QORDrwDimColorStatusNotif> copy =
      QORVar<QORModelNotification>::Adopt(const_cast<QORDrwDimColorStatusNotif&>(change).Clone());
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->GetObject(), dimension);
  // Listeners that only know QORModify have to be reached by this notification as well.
  EXPECT_TRUE(copy->IsAKindOf("QORModify"));
}

}  // namespace
