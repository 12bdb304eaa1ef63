// Rules of measuring and reading that dimensions, analysis and wrappers share. Angles are radians.
#pragma once

#include "host/math/math3d.h"
#include "host/runtime/object.h"

class QORAnnConfiguration;
class QORAnnLine;
class QORCell;
using QORCell_var = QORVar<QORCell>;
class QORI2DCurve;
using QORI2DCurve_var = QORVar<QORI2DCurve>;
class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;

class QORAnnMathServices {
 public:
  // Between a leader's first part, turned a quarter to the left, and its second one, in [0, 2π). Where the leader would
  // fold back (from a quarter to three eighths of a turn) it is the angle of the other sense. 0 without a direction.
  static double AnnAngleRefLdr(const QORMathVector2D& first, const QORMathVector2D& second);

  // The normal of a dimension as the sheet is read: never downwards, and exactly along an axis that it almost follows.
  static QORMathDirection2D AnnOrientNormal(const QORMathVector2D& normal, const QORAnnConfiguration& configuration);
  // Turns a text's direction round when it would read from above or from the right; 1 = turned.
  static int AnnOrientVector(QORMathVector2D& vector);

  // Brings an angle into one turn; nothing becomes a whole turn, as for the arc of a full circle.
  static void FormatAngle(double& radians);

  // 1 = the same within the length tolerance. Planes may face each other.
  static int AreIdentical(const QORMathPlane& first, const QORMathPlane& second);
  static int AreIdentical(const QORMathPoint2D& first, const QORMathPoint2D& second);
  static int AreIdentical(const QORMathTransformation& first, const QORMathTransformation& second);

  // From a point of an unbounded line to an end that counts as infinite, whatever the line's place and slope.
  static QORMathVector2D GetWayToInfinity(const QORMathPoint2D& origin, const QORMathDirection2D& direction);

  static void GetCurveExtremities(const QORPCurve_var& curve, QORMathPoint2D& start, QORMathPoint2D& end);

  // Where the view lies in space; the XY plane for anything else, which is reported.
  static QORMathPlane GetViewPlane(QORBaseUnknown* view);

  static double GetScaleRatio(const QORMathTransformation& transformation);  // 0: it is no similitude
  static int IsReflection2D(const QORMathTransformation2D& transformation);  // 1 = a mirror
  static QORMathPoint TransformPoint(const QORMathPoint& point, const QORMathTransformation& transformation);

  // The axis of a cylindrical or conical face, as far as the face reaches along it. 0 for any other face, and the axis
  // is untouched.
  static int GetAxisLine(const QORCell_var& face, QORAnnLine& axis, const QORAnnConfiguration& configuration);
  // Whether that axis lies in the plane that the line of a section profile cuts. The transformation, which may be null,
  // takes the part to where the profile sees it.
  static int IsAxisInSectionPlane(const QORCell_var& face, const QORI2DCurve_var& profile,
                                  const QORAnnConfiguration& configuration,
                                  const QORMathTransformation* transformation);

  // The real roots of x⁴ + a x³ + b x² + c x + d = 0, up to four; the answer is their number. A double root may be
  // missing. The scaled form keeps its precision for a large d.
  static int SolveQuartic(double roots[4], double a, double b, double c, double d);
  static int SolveQuarticScaled(double roots[4], double a, double b, double c, double d);
};
