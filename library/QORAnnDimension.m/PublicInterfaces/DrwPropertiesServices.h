// What the property panels and the drawing of dimensions share: units of values, kinds of dimensions, controls.
#pragma once

#include "interfaces/dimension.h"

class QORDlgCombo;
class QORDlgControl;

// As value formats number them. 5 to 8 are feet in four forms.
enum DimUnit : int {
  DimUnitMillimetre = 0,
  DimUnitInch,
  DimUnitMetre,
  DimUnitCentimetre,
  DimUnitKilometre,
  DimUnitFoot,
  DimUnitDegree = 10,
  DimUnitRadian,
  DimUnitGrade
};

// Dimensions hold millimetres and radians, "MKS" is metres and radians, and a unit is what the user reads. 0 for a code
// without unit.
double ConvertFeatureToMKS(int unit, double value);
double ConvertMKSToFeature(int unit, double value);
double ConvertMKSToUnit(int unit, double value);
double ConvertUnitToMKS(int unit, double value);

bool HasOneSymbol(const QORIDrwDimDimension_var& dimension);        // a diameter whose line has one end
bool IsChamferInOnePart(const QORIDrwDimDimension_var& dimension);  // its line ends on the bevel
// Whether its line ends at the element on one side only: radii, and the two above.
bool IsASingleSidedDim(const QORIDrwDimDimension_var& dimension);
bool IsASingleSidedDim(int type, bool hasOneSymbol, int chamferRepresentation);  // for who knows them already
// The same of all that are measured from a centre or an axis.
bool IsMeasuredToOneSide(const QORIDrwDimDimension_var& dimension);

bool IsCumulatedDim(const QORIDrwDimDimension_var& dimension);  // it counts from an origin that others share

enum DimQuantity : int { DimOfLength = 0, DimOfAngle = 1, DimOfRadius = 2, DimOfNothing = 255 };
int IsLengthOrAngleDim(const QORIDrwDimDimension_var& dimension);          // radii are lengths
int IsLengthOrAngleDim(int type, int chamferFormat);                       // for who knows them already
int IsLengthOrAngleOrRadiusDim(const QORIDrwDimDimension_var& dimension);  // radii on the circle are radii

// Show numbers of the kind in the unit that the user has chosen for it.
void SetControlUnitToNzkAngle(QORDlgControl* control, int precision);
void SetControlUnitToNzkLength(QORDlgControl* control, int precision);

// Selects the value in a list in ascending order: 0, or 1 when it had to be added.
int SetField(QORDlgCombo* combo, double value);
int SetField(QORDlgCombo* combo, const QORUnicodeString& text);  // an empty text changes nothing
