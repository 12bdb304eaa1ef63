// The way up from a part of a dimension (its own early object, that of its lines or of its value, or any extension of
// one) to the dimension, and to what the dimension knows.
//
//   const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
//   if (AnnMissing(dimension)) return E_UNEXPECTED;
//
// Also from the dimension itself.
#pragma once

#include "interfaces/dimension.h"
#include "interfaces/standard.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

QORIDrwDimDimension_var GetDimensionOf(QORBaseUnknown* part);  // null: it belongs to none

// The three early objects that hold the slots. Empty when the dimension lacks it.
DimSlots GetDimensionSlots(QORBaseUnknown* part);
DimSlots GetLineSlots(QORBaseUnknown* part);
DimSlots GetValueSlots(QORBaseUnknown* part);

// From here on, a part without dimension or view gets a neutral answer.
int GetDimensionTypeOf(QORBaseUnknown* part);  // QORDrwDimType; -1: no dimension
QORIView_var GetViewOf(QORBaseUnknown* part);
double GetViewScaleOf(QORBaseUnknown* part);                           // 1 for a view without, or with a scale of 0
QORIDftStandard_var GetStandardOf(QORBaseUnknown* part);               // of the drawing
QORIAnnotationStandard_var GetLegacyStandardOf(QORBaseUnknown* part);  // its parameters by 8-character names

// One parameter of the drawing's legacy standard, by name without blanks: a real into a double, an integer into an int.
// False, and the value untouched, when the drawing has no standard.
bool ReadStandardParameter(QORBaseUnknown* part, const char* name, double& value);
bool ReadStandardParameter(QORBaseUnknown* part, const char* name, int& value);

// What is set for the dimension, else what the standard says: S_OK or E_FAIL. The value is untouched when neither is
// there.
template <int code, class T>
HRESULT ReadSlotOrStandard(QORBaseUnknown* part, const DimSlots& slots, const DimParameter<code>& parameter,
                           const char* standardName, T& value) {
  if (slots.Read(parameter, value)) return S_OK;
  ReadStandardParameter(part, standardName, value);
  return E_FAIL;
}
