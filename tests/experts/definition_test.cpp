// The record that a dimension is created from without interaction.
#include <gtest/gtest.h>

#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "tests/scene.h"

namespace {

// The modes are passed as plain integers and cast here, so the cases can name combinations that a
// kind has to refuse. A new definition is built for each call, so no result depends on a mode that
// was set before. The last two arguments stay null and 0 throughout.
HRESULT Orient(QORDrwDimType kind, int measuring, int representation) {
  return QORDimensionDefinition(kind).SetDimLineOrientation(static_cast<QORDrwDimMeasuringMode>(measuring),
                                                            static_cast<QORDrwDimRepresentationMode>(representation),
                                                            nullptr, 0);
}

// What is accepted depends on the kind together with the pair of modes. The pair 4, 4 is good for
// a distance but not for a radius or a curvilinear length, while 1, 1 is good for a radius but not
// for a chamfer.
TEST(DimensionDefinition, TakesWhatItsKindCanDo) {
  EXPECT_EQ(Orient(DrwDimDistance, 3, 0), S_OK);
  EXPECT_EQ(Orient(DrwDimDistance, 2, 1), E_INVALIDARG);
  EXPECT_EQ(Orient(DrwDimDistance, 4, 4), S_OK);
  EXPECT_EQ(Orient(DrwDimRadius, 4, 4), E_INVALIDARG);
  EXPECT_EQ(Orient(DrwDimRadius, 1, 1), S_OK);
  EXPECT_EQ(Orient(DrwDimChamfer, 1, 1), E_INVALIDARG);
  EXPECT_EQ(Orient(DrwDimLengthCurvilinear, 5, 1), S_OK);
  EXPECT_EQ(Orient(DrwDimLengthCurvilinear, 4, 4), E_INVALIDARG);

  EXPECT_EQ(QORDimensionDefinition(DrwDimLength).SetHalfDimMode(1), E_INVALIDARG);
  EXPECT_EQ(QORDimensionDefinition(DrwDimRadiusCylinder).SetHalfDimMode(1), S_OK);
  EXPECT_EQ(QORDimensionDefinition(DrwDimRadius).SetCumulateMode(1), E_INVALIDARG);
  EXPECT_EQ(QORDimensionDefinition(DrwDimDistanceOffset).SetCumulateMode(1), S_OK);

  // A refused kind must leave the old one in place, so the definition still has to report a
  // distance after five refusals in a row.
  QORDimensionDefinition definition(DrwDimDistance);
  for (const QORDrwDimType kind : {DrwDimDiameterCone, DrwDimSlope, DrwDimBalloon, DrwDimNoType, DrwDimAngleArc})
    EXPECT_EQ(definition.SetDimensionType(kind), E_INVALIDARG);
  // This has no value yet, so the comparison below relies on GetDimensionType writing to it.
  QORDrwDimType kind;
  definition.GetDimensionType(kind);
  EXPECT_EQ(kind, DrwDimDistance);
}

TEST(DimensionDefinition, IsPlacedByAPointOrElseByAShift) {
  QORDimensionDefinition definition(DrwDimDistance);
  double shift = 0;
  QORMathPoint2D location;
  // A new definition already has a shift, 5, but no point. Asking for the point therefore fails
  // until one is set.
  EXPECT_EQ(definition.GetDimLineShift(shift), S_OK);
  EXPECT_EQ(shift, 5);
  EXPECT_EQ(definition.GetLocationPoint(location), E_FAIL);
  definition.SetLocationPoint({3, 4});
  // The shift is set after the point on purpose. The point still wins: reading the shift now
  // fails, and the point comes back unchanged.
  definition.SetDimLineShift(8);
  EXPECT_EQ(definition.GetDimLineShift(shift), E_FAIL);
  EXPECT_EQ(definition.GetLocationPoint(location), S_OK);
  EXPECT_EQ(location, QORMathPoint2D(3, 4));
}

TEST(DimensionDefinition, KeepsWhatAnAssignedOneLacks) {
  const Scene scene;
  const QORISpecObject_var first = scene.Line({0, 0}, {9, 0}), second = scene.Line({0, 5}, {9, 5});
  QORDimensionDefinition distance(DrwDimDistance), length(DrwDimLength);
  EXPECT_EQ(distance.SetDimElement(0, first, {1, 0}, 2), S_OK);
  EXPECT_EQ(distance.SetDimElement(1, second, {1, 5}, 1), S_OK);
  EXPECT_EQ(distance.SetDimElement(3, second, {1, 5}, 1), E_INVALIDARG);
  EXPECT_EQ(distance.SetDimElement(0, nullptr, {1, 5}, 1), E_INVALIDARG);
  length.SetDimElement(0, second, {2, 5}, 2);
  // Here length has an element at index 0 alone. Index 0 of distance is overwritten with the pick
  // (2, 5), while index 1 keeps its own element and its info 1.
  distance = length;

  IUnknown *one = nullptr, *two = nullptr, *none = nullptr;
  QORMathPoint2D pick;
  QORAnnInfo info;
  EXPECT_EQ(distance.GetDimElement(0, one, pick, info), S_OK);
  EXPECT_EQ(pick, QORMathPoint2D(2, 5));
  EXPECT_EQ(distance.GetDimElement(1, two, pick, info), S_OK);
  EXPECT_EQ(info, 1);
  // Both indexes now lead to the second line: index 0 got it from length, and index 1 had it from
  // the start.
  EXPECT_EQ(QORBaseUnknown_var(one), QORBaseUnknown_var(two));
  EXPECT_EQ(distance.GetDimElement(2, none, pick, info), E_FAIL);
  // The same call succeeded above. What differs is that the pointer is already filled, so a caller
  // has to pass a null pointer in.
  EXPECT_EQ(distance.GetDimElement(0, one, pick, info), E_INVALIDARG);
  // GetDimElement hands out a reference that the caller owns. Two calls filled a pointer, so there
  // are two releases; the refused calls add none.
  one->Release();
  two->Release();
}

}  // namespace
