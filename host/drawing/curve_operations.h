// The operations of IDMCurve2D for anything whose shape is a curve of the geometric modeler: 2D elements, and the items
// of generated views. So both measure alike.
#pragma once

#include "host/drawing/elements_2d.h"
#include "host/modeler/factory.h"

// Curves that no container holds: each lives as long as its handle.
struct QORLooseCurves {
  static QORPCurve_var Line(const QORMathPoint2D& start, const QORMathPoint2D& end);
  static QORPCurve_var Axis(const QORMathPoint2D& origin, const QORMathVector2D& direction);  // unbounded
  static QORPCurve_var Circle(const QORMathPoint2D& centre, double radius, double start = 0, double end = 0);
  static QORPCurve_var Ellipse(const QORMathPoint2D& centre, const QORMathVector2D& majorAxis, double ratio,
                               double start = 0, double end = 0);
  static QORPCurve_var Spline(const std::vector<QORMathPoint2D>& points);
};

class QORCurveOperations : public QORImplements<IDMCurve2D> {
 public:
  QOR_CURVE_OVERRIDES

 protected:
  virtual QORPCurve_var GetShape() = 0;  // null when the element has none
};
