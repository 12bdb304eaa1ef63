// An ellipse or elliptic arc of the model, kept as numbers.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve.h"

class QORAnnEllipse2D;
class QOREllipse;
using QOREllipse_var = QORVar<QOREllipse>;
class QORIView;
using QORIView_var = QORVar<QORIView>;

// Runs counter-clockwise about the normal of its plane, whose directions are the two axes. An angle t names the point
// centre + major radius * cos t * U + minor radius * sin t * V, as in the modeler.
class QORAnnEllipse : public QORAnnCurve {
  QOR_PLAIN_CLASS(QORAnnEllipse, QORAnnCurve)
 public:
  QORAnnEllipse(const QOREllipse_var& ellipse, const QORAnnConfiguration& configuration);
  // An ellipse of a view, brought into space.
  QORAnnEllipse(const QORAnnEllipse2D& ellipse, const QORIView_var& view, const QORAnnConfiguration& configuration);

  void GetCenter(QORMathPoint& centre) const { centre = plane_.GetOrigin(); }
  void GetMajorAxis(QORMathVector& axis) const;
  void GetMajorRadius(double* radius) const;  // null is allowed in these four
  void GetMinorRadius(double* radius) const;
  void GetStartAngle(double* radians) const;
  void GetEndAngle(double* radians) const;
  void SetEndAngle(double radians);  // whole turns are added until it is not below the start
  HRESULT ApplyTransformation(const QORMathTransformation& t);

  // The two points that lie farthest apart along the direction.
  HRESULT GetTheTwoExtremums(const QORMathVector& direction, QORMathPoint& first, QORMathPoint& second) const;

  HRESULT GetCurve(QORCurve_var& curve, const QORGeoFactory_var& factory) const override;
  unsigned char IsClosed() const override;
  unsigned char IsIncluded(const QORMathPlane& plane) const override;
  // A 2D ellipse, or a 2D line when it is seen edge-on.
  HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const override;
  QORMathPoint GetStartPoint(unsigned char inside = 0) const override;
  QORMathPoint GetEndPoint(unsigned char inside = 0) const override;
  HRESULT InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode) override;
  HRESULT GetSupportPlane(QORMathPlane& plane) const override;

 protected:
  HRESULT TakeOver(const QORCurve_var& curve) override;

 private:
  QORMathPoint EvalPoint(double radians) const;
  QORAnnEllipse2D ProjectFaceOn(const QORMathPlane& view) const;
  QORAnnEllipse2D ProjectOblique(const QORMathPlane& view) const;

  QORMathPlane plane_;
  double majorRadius_ = 0, minorRadius_ = 0, start_ = 0, end_ = 0;
};
