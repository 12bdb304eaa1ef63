// What annotations ask of curves of the geometric modeler: in space, or flat (QORPCurve) in the coordinates of a view.
//
// Lengths are millimetres. A curve counts between its limits.
#pragma once

#include "host/modeler/factory.h"

class QORAnnConfiguration;

class QORAnnCurvesServices {
 public:
  // With inside, a closed curve answers two distinct points right beside its joint.
  static HRESULT GetEndPoints(const QORCurve_var& curve, QORMathPoint& start, QORMathPoint& end, unsigned char inside);
  static HRESULT GetEndPoints(const QORPCurve_var& curve, QORMathPoint2D& start, QORMathPoint2D& end,
                              unsigned char inside);
  static double GetLength(const QORCurve_var& curve);  // 0 for a null curve

  // The plane that the curve lies in; a straight one lies in many, and always gets the same. E_FAIL when there is none.
  static HRESULT GetSupportPlane(const QORCurve_var& curve, QORMathPlane& plane);
  static bool IsStraight(const QORCurve_var& curve);

  // The line, circle or ellipse that the curve runs along, new in the curve's container. E_FAIL when there is none.
  static HRESULT GetApproximateGeometry(const QORCurve_var& curve, QORCurve_var& result);

  static QORPCurve_var CloneTheCurve(const QORPCurve_var& curve, const QORGeoFactory_var& factory);

  // Cuts the curve back to what lies between two places, given by points. Of a complete circle or ellipse mode 1 keeps
  // the shorter side, mode 2 (flat curves only) the longer one, any other what runs from the first place to the second.
  // Points that are not on a curve in space: E_FAIL, and the curve stays as it was. On a flat one they are projected.
  static HRESULT RelimitCurve(QORCurve_var& curve, const QORMathPoint& first, const QORMathPoint& second, int mode);
  static HRESULT RelimitCurve(QORPCurve_var& curve, const QORMathPoint2D& first, const QORMathPoint2D& second,
                              int mode);

  // The parallel curve, new in the factory. A positive offset makes a circle larger; one that passes its centre turns
  // it round, and no circle gets smaller than two length tolerances. E_FAIL when the parallel would fold back on
  // itself.
  static HRESULT PCurveOffset(const QORGeoFactory_var& factory, const QORPCurve_var& curve, double offset,
                              QORPCurve_var& result);

  static HRESULT PCurveTranslate(QORPCurve_var& curve, const QORMathVector2D& vector);  // in place
  // A copy moved from one point to the other or, when a length is given, that far in this direction.
  static HRESULT PCurveTranslate(const QORGeoFactory_var& factory, const QORPCurve_var& curve,
                                 const QORMathPoint2D& from, const QORMathPoint2D& to, const double* length,
                                 QORPCurve_var& result);

  // The nearest foot of the point, or with a direction the nearest place where the line along it meets the curve.
  // 1 = found; else the outputs stay untouched. The count is that of all such places.
  static unsigned char SimpleProjectionCurve3D(const QORCurve_var& curve, const QORMathPoint& point,
                                               const QORMathDirection* direction, QORCrvParam& param, double& distance,
                                               int* count = nullptr);
  static unsigned char SimpleProjectionCurve2D(const QORPCurve_var& curve, const QORMathPoint2D& point,
                                               const QORMathVector2D* direction, QORCrvParam& param, double& distance);

  // The same, with what the curve does there. An end that is nearer than any foot takes its place: S_FALSE. Since
  // version 51800 no end stands in for a place found along a direction. E_FAIL: neither was found, and the outputs
  // describe the start of the curve.
  static HRESULT ProjectPointOnPCurve(const QORPCurve_var& curve, const QORMathPoint2D& point,
                                      const QORMathVector2D* direction, const QORAnnConfiguration& configuration,
                                      QORMathPoint2D& projected, double& distance, QORMathVector2D* firstDerivative,
                                      QORMathVector2D* secondDerivative);

  // What a 2D element or an item of a generated view looks like, as a new curve in the container. With two points it is
  // cut back to what lies between them: of a complete circle or ellipse to the shorter side, unless the value is more
  // than half of the length. That counts in the view, or in space, where both have none. E_FAIL for anything else.
  static HRESULT GetPCurveFromItem(const QORGeoFactory_var& factory, const QORBaseUnknown_var& item,
                                   QORPCurve_var& result, const QORMathPoint2D* points, unsigned char use3DLength,
                                   double value, const QORAnnConfiguration& configuration);
};
