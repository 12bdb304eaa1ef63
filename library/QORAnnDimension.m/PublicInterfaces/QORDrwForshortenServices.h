// The begin point of a foreshortened dimension line: where it lies by itself, and what it follows.
#pragma once

#include "host/math/math2d.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"

class QORDrwForshortenServices {
 public:
  // Beside the dimension line, so that the broken line between them passes the value. E_FAIL: the dimension has no
  // foreshortened line.
  static HRESULT ComputeBeginingPoint(QORBaseUnknown* dimension, QORMathPoint2D& beginPoint);
  // The same for a line between two points. The size of the text is that in the view.
  static QORMathPoint2D ComputeBeginingPoint(const QORMathPoint2D& start, const QORMathPoint2D& end, double textSize);
  // Null for a line that is not foreshortened. Dimensions of the first versions don't say so: one that could be is.
  static QORIDrwDimDimensionLineForshortened_var GetForshortenedDimLine(const QORIDrwDimDimension_var& dimension);
  // A 2D line or a connector. S_FALSE: none.
  static HRESULT GetBeginingPointReference(QORBaseUnknown* dimension, QORBaseUnknown_var& reference);
  // Null takes it away. A connector that served as reference is deleted, a 2D line stays.
  static HRESULT SetBeginingPointReference(QORBaseUnknown* dimension, QORBaseUnknown* reference);
  // So that the begin point stays where it is drawn when the reference, which has moved it there, goes.
  static void HoldBeginingPoint(const QORIDrwDimDimension_var& dimension);
  static void SetForshortenVersion(const QORBaseUnknown_var& dimension);  // it says whether it is foreshortened
};
