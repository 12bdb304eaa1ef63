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
// Radii and diameters with straight extension lines, as distances have them.
constexpr bool IsRoundBetweenLines(int type) {
  return (IsOfRadiusFamily(type) || IsOfDiameterFamily(type)) && !IsOnCircle(type);
}

struct QORAnnDimKind {
  QORDrwDimType kind;
  int traits;
  const char* name;
  const char* needs;  // on what it is measured
};

namespace ann_dim_kinds {

constexpr int made = AnnKindCanBeMade | AnnKindFollowsAxes;
constexpr int radius = made | AnnKindHasRadiusSign, diameter = made | AnnKindHasDiameterSign;
constexpr const char* circle = "it is measured on a circle or an arc";
constexpr const char* edgeOn = "it is measured on a circle that shows as a line, from the side";
constexpr const char* sides = "it is measured on a cylinder that shows from the side, or between two parallel lines";
constexpr const char* torus = "it is measured on a torus that shows from the side";
constexpr const char* curve = "it is measured on one line or curve, or between two places of it";

inline constexpr QORAnnDimKind table[] = {
    {DrwDimDistance, made | AnnKindHasHalf | AnnKindAccumulates | AnnKindFollowsWish, "distance",
     "it is measured between two elements that have places to measure from"},
    {DrwDimDistanceOffset, made | AnnKindAccumulates | AnnKindFollowsWish, "offset",
     "it is measured where two lines or curves run side by side"},
    {DrwDimLength, made | AnnKindFollowsWish, "length", "it is measured on one element that has two ends"},
    {DrwDimLengthCurvilinear, AnnKindCanBeMade, "curved length", curve},
    {DrwDimAngle, made | AnnKindHasHalf | AnnKindAccumulates, "angle",
     "it is measured between two lines that aren't parallel, or on a cone that shows from the side"},
    {DrwDimRadius, radius, "radius", "it is measured on a circle, an arc or a bend"},
    {DrwDimRadiusTangent, radius | AnnKindFollowsWish, "radius between tangents", circle},
    {DrwDimRadiusCylinder, radius | AnnKindHasHalf, "radius of a cylinder", sides},
    {DrwDimRadiusEdge, radius, "radius of an edge", edgeOn},
    {DrwDimDiameter, diameter, "diameter", circle},
    {DrwDimDiameterTangent, diameter | AnnKindHasHalf | AnnKindFollowsWish, "diameter between tangents", circle},
    {DrwDimDiameterCylinder, diameter | AnnKindHasHalf, "diameter of a cylinder", sides},
    {DrwDimDiameterEdge, diameter | AnnKindHasHalf, "diameter of an edge", edgeOn},
    {DrwDimChamfer, AnnKindCanBeMade, "chamfer", "it is measured on a bevel and one or both of the edges beside it"},
    {DrwDimLengthCircular, AnnKindCanBeMade, "length of an arc", curve},
    {DrwDimFillet, AnnKindCanBeMade | AnnKindHasRadiusSign, "fillet", "it is measured on an edge of a rounded face"},
    {DrwDimRadiusTorus, radius, "radius of a torus", torus},
    {DrwDimDiameterTorus, diameter | AnnKindHasHalf, "diameter of a torus", torus},
    {DrwDimDistanceMin, AnnKindCanBeMade | AnnKindHasHalf, "smallest distance",
     "it is measured between two elements that neither touch nor lie over each other"},
    {DrwDimNoType, 0, "such dimension", "it can't be measured"},  // last
};

}  // namespace ann_dim_kinds

// What can't be made has no traits.
constexpr const QORAnnDimKind& GetAnnDimKind(int kind) {
  const QORAnnDimKind* found = ann_dim_kinds::table;
  while (found->kind != kind && found->kind != DrwDimNoType) ++found;
  return *found;
}

constexpr bool AnnDimKindHas(int kind, QORAnnDimKindTrait trait) { return GetAnnDimKind(kind).traits & trait; }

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
