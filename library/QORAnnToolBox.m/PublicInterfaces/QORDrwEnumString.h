// Printable names of the enumerations of annotation geometry, for traces.
#pragma once

#include "host/runtime/text.h"
#include "host/standard/enums.h"

// A value without a name is reported, and answers a text that says so.
class QORDrwEnumString {
 public:
  static QORUnicodeString Ann2DType2String(QORAnn2DType value);
  static QORUnicodeString Ann3DType2String(QORAnn3DType value);
  static QORUnicodeString AnnContour2String(QORAnnContour value);
  static QORUnicodeString AnnCurPoint2String(QORAnnCurPoint value);
  static QORUnicodeString AnnEdgeType2String(QORAnnEdgeType value);
  static QORUnicodeString AnnSide2String(QORAnnSide value);
  static QORUnicodeString AnnSurfType2String(QORAnnSurfType value);
  static QORUnicodeString AnnType2String(QORAnnType value);
  static QORUnicodeString DimAnalysisType2String(int value);  // a QORDrwDimAnalysisType
  static QORUnicodeString DimMode2String(QORDrwDimMode value);
  static QORUnicodeString DimStatus2String(int value);    // a QORDrwDimStatus
  static QORUnicodeString DimStrength2String(int value);  // a QORDrwDimStrength
  static QORUnicodeString DimType2String(QORDrwDimType value);
};
