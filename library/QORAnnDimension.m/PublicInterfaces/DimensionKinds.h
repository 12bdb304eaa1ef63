// Families of dimension types (QORDrwDimType) that are computed and drawn alike, and of how dimensions are tied to what
// they measure (QORDrwDimStrength).
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"  // the families that others know too

// From one element to another, and of something round from the side that was picked.
constexpr bool IsAnyDistance(int type) {
  return type == DrwDimDistance || type == DrwDimDistanceOffset || type == DrwDimDistanceMin;
}
// Of one element. Where that is an outline of something round, the other one would do as well, but lies elsewhere.
constexpr bool IsOfOneElement(int type) { return IsLength(type) || IsRoundBetweenLines(type) || type == DrwDimChamfer; }
// From tangent to tangent is measured along an axis only. What such a type is without one.
constexpr QORDrwDimType GetTypeWithoutAxis(int type) {
  if (type == DrwDimRadiusTangent) return DrwDimRadius;
  return type == DrwDimDiameterTangent ? DrwDimDiameter : static_cast<QORDrwDimType>(type);
}
// Sectors in which the two elements of an angle are taken in reverse order.
constexpr bool IsReversedSector(int sector) { return sector == 1 || sector == 3 || sector == 4 || sector == 6; }
// The numbers by which those differ in which an arm points the other way.
constexpr int OppositeFirstArm = 7, OppositeSecondArm = 5;
// The same measure as the other one of both. DrwDimNoType: there is none.
constexpr int GetRadiusOrDiameterOf(int type) {
  if (type >= DrwDimRadius && type <= DrwDimRadiusEdge) return type + DrwDimDiameter - DrwDimRadius;
  if (type >= DrwDimDiameter && type <= DrwDimDiameterEdge) return type + DrwDimRadius - DrwDimDiameter;
  if (type == DrwDimRadiusTorus) return DrwDimDiameterTorus;
  return type == DrwDimDiameterTorus ? DrwDimRadiusTorus : DrwDimNoType;
}

// The line of a curved length (QORDrwDimRepresentationMode) that is bent as what it measures: moved there, or parallel.
constexpr bool IsAlongCurve(int representation) { return representation == DrwDimRep6 || representation == DrwDimRep7; }

// A part or an application has it already, and the view shows it.
constexpr bool IsOffered(int strength) { return strength == GenStrong || strength == FeatStrong; }
// Its points lie in the drawing, and move with the dimension alone.
constexpr bool KeepsItsPoints(int strength) { return strength == DimStrengthNoGeom || strength == Furtive2DGeomWeak; }
