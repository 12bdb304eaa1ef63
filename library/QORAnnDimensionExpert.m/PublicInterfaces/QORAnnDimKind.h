// What the kinds of dimensions have in common and where they differ.
#pragma once

#include "host/drawing/enums.h"

enum QORAnnDimKindTrait : int {
  AnnKindCanBeMade = 1,
  AnnKindHasHalf = 2,       // it can run from the axis to one side
  AnnKindAccumulates = 4,   // it can count from an origin that others share
  AnnKindFollowsAxes = 8,   // it can be measured along an axis of the view
  AnnKindFollowsWish = 16,  // it can be measured along any direction
  AnnKindHasDiameterSign = 32,
  AnnKindHasRadiusSign = 64
};

// The ends of a dimension line, and the lines and sides that belong to them, are counted 1 and 2.
constexpr int GetOtherEnd(int end) { return 3 - end; }

// The length of a curve.
constexpr bool IsCurvedLength(int type) { return type == DrwDimLengthCurvilinear || type == DrwDimLengthCircular; }

// Measured and drawn on the circle itself: their extension lines are arcs about its centre.
constexpr bool IsOnCircle(int type) { return type == DrwDimRadius || type == DrwDimDiameter || type == DrwDimFillet; }
// Measured from the centre or axis to one side.
constexpr bool IsOfRadiusFamily(int type) {
  return (type >= DrwDimRadius && type <= DrwDimRadiusEdge) || type == DrwDimFillet || type == DrwDimRadiusTorus;
}
// Measured from side to side.
constexpr bool IsOfDiameterFamily(int type) {
  return (type >= DrwDimDiameter && type <= DrwDimDiameterCone) || type == DrwDimDiameterTorus;
}
// How often the length of its line goes into the number that a dimension shows. Half of a symmetric one tells the size
// of both sides; radii run from the axis to one side anyway.
constexpr int GetShownFactor(int type, bool isHalf) { return isHalf && !IsOfRadiusFamily(type) ? 2 : 1; }
// Radii and diameters with straight extension lines, as distances have them.
constexpr bool IsRoundBetweenLines(int type) {
  return (IsOfRadiusFamily(type) || IsOfDiameterFamily(type)) && !IsOnCircle(type);
}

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
      {DrwDimLengthCurvilinear, AnnKindCanBeMade},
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
      {DrwDimLengthCircular, AnnKindCanBeMade},
      {DrwDimFillet, AnnKindCanBeMade | AnnKindHasRadiusSign},
      {DrwDimRadiusTorus, radius},
      {DrwDimDiameterTorus, diameter | AnnKindHasHalf},
      {DrwDimDistanceMin, AnnKindCanBeMade | AnnKindHasHalf},
  };
  for (const auto& each : kinds)
    if (each.kind == kind) return each.traits & trait;
  return false;
}

// Whether a dimension of that kind can measure (QORDrwDimMeasuringMode) and lie (QORDrwDimRepresentationMode) that way.
// Only the line of a curved length may lie otherwise than it is measured. DrwDimNoRep stands for the same.
constexpr bool AnnCanMeasure(QORDrwDimType kind, int measuring, int representation) {
  if (measuring < DrwDimXMeasure || measuring > DrwDimTrueDimMeasure) return false;
  if (representation < DrwDimNoRep || representation > DrwDimRep7) return false;
  if (IsCurvedLength(kind)) return measuring == DrwDimProjectedMeasure || measuring == DrwDimTrueDimMeasure;
  if (representation != DrwDimNoRep && representation != measuring) return false;
  if (measuring == DrwDimXMeasure || measuring == DrwDimYMeasure) return AnnDimKindHas(kind, AnnKindFollowsAxes);
  return measuring != DrwDimDirectionMeasure || AnnDimKindHas(kind, AnnKindFollowsWish);
}
