// Where the pieces of a drawn dimension are, for those who place and edit dimensions by hand. Points are view
// coordinates.
#pragma once

#include "interfaces/dimension.h"

// S_OK, unless told otherwise. E_UNEXPECTED: there is no such dimension, or it lacks its line or its element. E_FAIL:
// it is drawn without such a piece. Outputs are written on success only.
class QORDrwDimDimensionGraphicServices {
 public:
  static HRESULT GetDimLineMiddlePoint(QORIDrwDimDimension* dimension, QORMathPoint2D& point,
                                       QORMathVector2D& direction);
  // As they are stored. Answers the kind of the line.
  enum LineKind : int { NoLine = 0, StraightLine = 1, AngleArc = 2, CurveArc = 3 };
  static int GetDimLinePoints(QORIDrwDimDimension* dimension, QORMathPoint2D& first, QORMathPoint2D& second,
                              QORMathPoint2D& centre);

  // The end of the line on the side of the value, where that stands beyond the extension lines.
  static HRESULT GetEndPointOfValueComponent(QORIDrwDimDimension* dimension, QORMathPoint2D& point);
  static HRESULT GetMainLeaderPartExtremities(QORIDrwDimDimension* dimension, QORMathPoint2D& first,
                                              QORMathPoint2D& second);
  static HRESULT GetStartPointOfSecondaryPart(QORIDrwDimDimension* dimension, QORMathPoint2D& point);

  static HRESULT GetTextBox(QORIDrwDimDimension* dimension, QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight,
                            QORMathPoint2D& upperLeft, QORMathPoint2D& upperRight);
  static HRESULT GetValuePositionOnCarrierSubPart(QORIDrwDimDimension* dimension, QORMathPoint2D& point);

  // Gaps and overruns of the two extension lines, as long as the view shows them.
  static HRESULT GetExtLineVisualBlankings(QORIDrwDimDimension* dimension, double& first, double& second);
  static HRESULT SetExtLineVisualBlankings(QORIDrwDimDimension* dimension, double first, double second);
  static HRESULT GetExtLineVisualOverruns(QORIDrwDimDimension* dimension, double& first, double& second);
  static HRESULT SetExtLineVisualOverruns(QORIDrwDimDimension* dimension, double first, double second);
};
