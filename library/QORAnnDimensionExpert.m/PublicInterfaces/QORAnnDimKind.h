// What the kinds of dimensions have in common and where they differ.
#pragma once

#include "host/standard/enums.h"

enum QORAnnDimKindTrait : int {
  AnnKindCanBeMade = 1,
  AnnKindHasHalf = 2,       // it can run from the axis to one side
  AnnKindAccumulates = 4,   // it can count from an origin that others share
  AnnKindFollowsAxes = 8,   // it can be measured along an axis of the view
  AnnKindFollowsWish = 16,  // it can be measured along any direction
  AnnKindHasDiameterSign = 32,
  AnnKindHasRadiusSign = 64,
  // Half a distance stays half when its circles become concentric, and it an offset. Nobody can ask for such a one.
  AnnKindStaysHalf = 128
};

// The ends of a dimension line, and the lines and sides that belong to them, are counted 1 and 2.
constexpr int GetOtherEnd(int end) { return 3 - end; }

// The length of a curve.
constexpr bool IsCurvedLength(int type) { return type == DrwDimLengthCurvilinear || type == DrwDimLengthCircular; }
// The length of one element from end to end.
constexpr bool IsLength(int type) { return type == DrwDimLength || IsCurvedLength(type); }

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

struct QORAnnDimKind {
  QORDrwDimType kind;
  int traits;
  // The constraints (QORCstKind) that the kind measures: on drawn elements and between two of any sort, on one face or
  // edge of a part, and as parts offer it. 0: there is none.
  int drawn, onPart, offered;
  const char* name;
  const char* needs;  // on what it is measured
};

namespace ann_dim_kinds {

constexpr int made = AnnKindCanBeMade | AnnKindFollowsAxes, half = AnnKindHasHalf | AnnKindStaysHalf;
constexpr int radius = made | AnnKindHasRadiusSign, diameter = made | AnnKindHasDiameterSign;
constexpr const char* circle = "it is measured on a circle or an arc";
constexpr const char* circleOfDiameter =
    "it is measured on a circle or an arc, and DrwDimDiameterCylinder on the outline of a hole or pin";
constexpr const char* edgeOn = "it is measured on a circle that shows as a line, from the side";
constexpr const char* sides = "it is measured on a cylinder that shows from the side, or between two parallel lines";
constexpr const char* torus = "it is measured on a torus that shows from the side";
constexpr const char* curve = "it is measured on one line or curve, or between two places of it";

// Why the constraints differ:
// - What a part has round is a radius for its solver, however the view shows it. Drawn, its outline is all
//   there is: two lines apart, or one line as long as the diameter.
// - A cone has its angle alone, as no two lines of it are elements of the part.
// - Parts offer a cylinder by the length of its outline, and a diameter by the radius behind it: asked for anything
//   else, they find none.
// - A drawn fillet rests on the circle that stands for it, as one does that has lost its part.
inline constexpr QORAnnDimKind table[] = {
    {DrwDimDistance, made | half | AnnKindAccumulates | AnnKindFollowsWish, CstDistance, CstDistance, CstDistance,
     "distance", "it is measured between two elements that have places to measure from"},
    {DrwDimDistanceOffset, made | AnnKindStaysHalf | AnnKindAccumulates | AnnKindFollowsWish, CstDistance, CstDistance,
     0, "offset", "it is measured where two lines or curves run side by side"},
    {DrwDimLength, made | AnnKindFollowsWish, CstLength, CstLength, CstLength, "length",
     "it is measured on one element that has two ends"},
    {DrwDimLengthCurvilinear, AnnKindCanBeMade, CstLength, CstLength, 0, "curved length", curve},
    {DrwDimAngle, made | half | AnnKindAccumulates, CstAngle, CstConeAngle, CstAngle, "angle",
     "it is measured between two lines that aren't parallel, or on a cone that shows from the side"},
    {DrwDimRadius, radius, CstRadius, CstRadius, CstRadius, "radius", "it is measured on a circle, an arc or a bend"},
    {DrwDimRadiusTangent, radius | AnnKindFollowsWish, CstRadius, CstRadius, 0, "radius between tangents", circle},
    {DrwDimRadiusCylinder, radius | half, CstDistance, CstRadius, 0, "radius of a cylinder", sides},
    {DrwDimRadiusEdge, radius, CstLength, CstRadius, 0, "radius of an edge", edgeOn},
    {DrwDimDiameter, diameter, CstRadius, CstRadius, CstRadius, "diameter", circleOfDiameter},
    {DrwDimDiameterTangent, diameter | half | AnnKindFollowsWish, CstRadius, CstRadius, 0, "diameter between tangents",
     circle},
    {DrwDimDiameterCylinder, diameter | half, CstDistance, CstRadius, CstLength, "diameter of a cylinder", sides},
    {DrwDimDiameterEdge, diameter | half, CstLength, CstRadius, 0, "diameter of an edge", edgeOn},
    {DrwDimChamfer, AnnKindCanBeMade, CstChamfer3, CstChamfer3, CstChamfer3, "chamfer",
     "it is measured on a bevel and one or both of the edges beside it"},
    {DrwDimLengthCircular, AnnKindCanBeMade, CstLength, CstLength, 0, "length of an arc", curve},
    {DrwDimFillet, AnnKindCanBeMade | AnnKindHasRadiusSign, CstRadius, CstRadius, 0, "fillet",
     "it is measured on an edge of a rounded face"},
    {DrwDimRadiusTorus, radius, CstLength, CstRadius, 0, "radius of a torus", torus},
    {DrwDimDiameterTorus, diameter | half, CstLength, CstRadius, 0, "diameter of a torus", torus},
    {DrwDimDistanceMin, AnnKindCanBeMade | half, CstDistance, CstDistance, 0, "smallest distance",
     "it is measured between two elements that neither touch nor lie over each other"},
    {DrwDimNoType, 0, 0, 0, 0, "such dimension", "it can't be measured"},  // last
};

}  // namespace ann_dim_kinds

// What can't be made has no traits and no constraint.
constexpr const QORAnnDimKind& GetAnnDimKind(int kind) {
  const QORAnnDimKind* found = ann_dim_kinds::table;
  while (found->kind != kind && found->kind != DrwDimNoType) ++found;
  return *found;
}

constexpr bool AnnDimKindHas(int kind, QORAnnDimKindTrait trait) { return GetAnnDimKind(kind).traits & trait; }

// The constraint that ties a dimension to so many elements.
constexpr int GetAnnConstraint(int kind, int elementCount, bool isOnPart) {
  if (kind == DrwDimChamfer && elementCount == 2) return CstChamfer2;
  const QORAnnDimKind& found = GetAnnDimKind(kind);
  return isOnPart && elementCount == 1 ? found.onPart : found.drawn;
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
