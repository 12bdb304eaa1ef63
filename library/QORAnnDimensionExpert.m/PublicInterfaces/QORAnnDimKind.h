// What the kinds of dimensions have in common and where they differ.
#pragma once

#include "host/drawing/enums.h"

enum QORAnnDimKindTrait : int {
  AnnKindCanBeMade = 1,
  AnnKindHasHalf = 2,        // it can run from the axis to one side
  AnnKindAccumulates = 4,    // it can count from an origin that others share
  AnnKindFollowsAxes = 8,    // it can be measured along an axis of the view
  AnnKindFollowsWish = 16,   // it can be measured along any direction
  AnnKindFollowsCurve = 32,  // its value is the length of a curve
  AnnKindHasDiameterSign = 64,
  AnnKindHasRadiusSign = 128
};

constexpr bool AnnDimKindHas(QORDrwDimType kind, QORAnnDimKindTrait trait) {
  constexpr int made = AnnKindCanBeMade | AnnKindFollowsAxes;
  constexpr int radius = made | AnnKindHasRadiusSign, diameter = made | AnnKindHasDiameterSign;
  constexpr struct {
    QORDrwDimType kind;
    int traits;
  } kinds[] = {
      {DrwDimDistance, made | AnnKindHasHalf | AnnKindAccumulates | AnnKindFollowsWish},
      {DrwDimDistanceOffset, made | AnnKindAccumulates | AnnKindFollowsWish},
      {DrwDimLength, made | AnnKindFollowsWish},
      {DrwDimLengthCurvilinear, AnnKindCanBeMade | AnnKindFollowsCurve},
      {DrwDimAngle, made | AnnKindHasHalf | AnnKindAccumulates},
      {DrwDimRadius, radius},
      {DrwDimRadiusTangent, radius | AnnKindFollowsWish},
      {DrwDimRadiusCylinder, radius | AnnKindHasHalf},
      {DrwDimRadiusEdge, radius},
      {DrwDimDiameter, diameter},
      {DrwDimDiameterTangent, diameter | AnnKindHasHalf | AnnKindFollowsWish},
      {DrwDimDiameterCylinder, diameter | AnnKindHasHalf},
      {DrwDimDiameterEdge, diameter | AnnKindHasHalf},
      {DrwDimChamfer, AnnKindCanBeMade},
      {DrwDimLengthCircular, AnnKindCanBeMade | AnnKindFollowsCurve},
      {DrwDimFillet, AnnKindCanBeMade | AnnKindHasRadiusSign},
      {DrwDimRadiusTorus, radius},
      {DrwDimDiameterTorus, diameter | AnnKindHasHalf},
      {DrwDimDistanceMin, AnnKindCanBeMade | AnnKindHasHalf},
  };
  for (const auto& each : kinds)
    if (each.kind == kind) return each.traits & trait;
  return false;
}
