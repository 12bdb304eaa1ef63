// How annotations are shown in their view.
#pragma once

#include "interfaces/types.h"

class QOR3x3Matrix;
class QORRep;

class QORDftAnnotationToolBox {
 public:
  enum TypeAnnot { DatumFeature = 2, DatumTarget = 3, CoordDimension = 10 };  // 0 to 12

  // The scale and angle (radians) under which an element is shown; 1.0 and 0.0 where nothing gives them. S_FALSE: it is
  // in no view. Either output may be null, but the scale is asked for.
  static HRESULT GetViewScaleForAnnotVisu(QORBaseUnknown* element, double* scale, double* radians);

  // Carries the matrix from the representation to its first parent or, recursive, through all of them up to the view
  // and on to the sheet. Parents whose object answers the interface `skip` are passed over.
  static HRESULT GetParentMatrix(QORRep* rep, QOR3x3Matrix* matrix, int recursive, const GUID* skip);

  // Whether a line is needed from the point of an annotation towards the element it is aligned with, and where that
  // line ends.
  static HRESULT GetAdditionnalLine(const QORBaseUnknown_var& element, double* point,
                                    const QORMathTransformation2D& transformation, unsigned char& needed,
                                    QORMathPoint2D& endPoint, const double& offset);

  // The end symbol of a leader that has none of its own. E_FAIL for an unknown kind.
  static HRESULT GetDefaultSymbolLeader(const TypeAnnot& kind, const QORUnicodeString& standard, const int& assocType,
                                        QORSymbolType& symbol);

  static bool AngleIsOutsideMirrorLimit(float radians, int kind, int mode);
};
