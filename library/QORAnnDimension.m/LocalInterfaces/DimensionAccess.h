// The way up from a part of a dimension (its own early object, that of its lines or of its value, or any extension of
// one) to the dimension, and to what the dimension knows.
//
//   const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
//   if (AnnMissing(dimension)) return E_UNEXPECTED;
//
// Also from the dimension itself.
#pragma once

#include "host/runtime/value.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class QORAnnConfiguration;

QORIDrwDimDimension_var GetDimensionOf(QORBaseUnknown* part);  // null: it belongs to none

// The first member of the dimension's system, along which the later ones measure; null for that one itself, and outside
// of systems.
QORIDrwDimDimension_var GetLeaderInSystem(QORBaseUnknown* part);
// Once the hand has put the dimension somewhere: the first member lines its system up again, any other one stays there.
void LineUpIfFirst(const QORIDrwDimDimension_var& dimension);

// The early objects with the slots of the dimension and of its line. Empty when the dimension lacks it.
DimSlots GetDimensionSlots(QORBaseUnknown* part);
DimSlots GetLineSlots(QORBaseUnknown* part);

// How a dimension measures (QORDrwDimMeasuringMode), and how its line lies (QORDrwDimRepresentationMode).
struct DimensionModes {
  explicit DimensionModes(const QORIDrwDimDimensionMdl_var& model) {
    if (model) model->GetMeasuringRepresentationModes(&measuring, &representation);
  }
  int measuring = DrwDimNoMeasure, representation = DrwDimNoRep;
};

// How far the value was moved counts along the part of the line that carries it: on another one it starts from the
// middle. Answers whether it was moved.
bool PutValueInMiddle(const QORIDrwDimDimension_var& dimension);

// The point where the dimension is cut off, and the mode of its clipping. False, too, for older drawings: they keep a
// length in place of the point, of which nobody tells from where it counts.
bool ReadCut(const QORIDrwDimClipping_var& dimension, QORMathPoint2D& point, int& mode);

// Makes a radius or diameter of another type of a dimension that is there. It goes on telling the same size, also while
// nothing can be measured: its line comes to run from the axis to one side, or from side to side.
void ChangeDimensionType(const QORIDrwDimDimension_var& dimension, QORDrwDimType type);

// From here on, a part without dimension or view gets a neutral answer.
int GetDimensionTypeOf(QORBaseUnknown* part);                  // QORDrwDimType; -1: no dimension
QORAnnConfiguration GetConfigurationOf(QORBaseUnknown* part);  // under which the dimension is computed
QORIView_var GetViewOf(QORBaseUnknown* part);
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

// Where the x and y of two points and of a centre are kept. The centre may be null.
using DimPoints = const DimReal* const[6];
void ReadPoints(const DimSlots& slots, const DimPoints& places, double p1[2], double p2[2], double* centre);
void WritePoints(const DimSlots& slots, const DimPoints& places, const double p1[2], const double p2[2],
                 const double* centre);

// Named values of the dimension or one of its early objects. False, and the value untouched, when there is none.
template <class T>
bool ReadProperty(const QORIProperty_var& properties, const char* name, T& value) {
  CORBAAny stored;
  return properties && SUCCEEDED(properties->GetProperty(GetDimName(name), stored)) && stored.Get(value);
}
template <class T>
HRESULT WriteProperty(const QORIProperty_var& properties, const char* name, const T& value) {
  if (AnnMissing(properties)) return E_UNEXPECTED;
  CORBAAny stored;
  stored.Set(value);
  return properties->SetProperty(GetDimName(name), stored);
}
