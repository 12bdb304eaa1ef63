// A circle or arc of the model, kept as numbers.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve.h"

class QORAnnCircle2D;
class QORCircle;
using QORCircle_var = QORVar<QORCircle>;
class QORIView;
using QORIView_var = QORVar<QORIView>;

// Runs from the tip of its radius vector by its angle (radians), counter-clockwise about first direction x second
// direction. An angle of 0 stands for a whole turn, except in SetAngle.
class QORAnnCircle : public QORAnnCurve {
  QOR_PLAIN_CLASS(QORAnnCircle, QORAnnCurve)
 public:
  explicit QORAnnCircle(const QORAnnConfiguration& configuration);  // without radius, at the origin
  QORAnnCircle(const QORMathPoint& centre, const QORMathVector& radiusVector, const QORMathVector& first,
               const QORMathVector& second, double radians, const QORAnnConfiguration& configuration);
  QORAnnCircle(const QORCircle_var& circle, const QORAnnConfiguration& configuration);
  // A circle of a view, brought into space.
  QORAnnCircle(const QORAnnCircle2D& circle, const QORIView_var& view, const QORAnnConfiguration& configuration);

  QORMathPoint GetCenter() const { return centre_; }
  double GetRadius() const { return radius_; }
  double GetAngle() const { return angle_; }
  QORMathVector GetRadiusVector() const { return radiusVector_; }
  QORMathVector GetFirstDirection() const { return first_; }
  QORMathVector GetSecondDirection() const { return second_; }
  HRESULT SetAngle(double radians);  // at most a whole turn
  HRESULT ApplyTransformation(const QORMathTransformation& t);

  // The points of the circle across the direction (3 doubles), behind the two ends of an arc. The array holds three
  // doubles a point; it is new[], the caller releases it.
  virtual HRESULT GetListOfAnchorPoint(const double* direction, int& count, double*& points) const;

  HRESULT GetCurve(QORCurve_var& curve, const QORGeoFactory_var& factory) const override;
  unsigned char IsClosed() const override;
  unsigned char IsIncluded(const QORMathPlane& plane) const override;
  // A 2D circle seen face-on, an ellipse at an angle, a line edge-on; an arc then gives an extension line.
  HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const override;
  QORMathPoint GetStartPoint(unsigned char inside = 0) const override;
  QORMathPoint GetEndPoint(unsigned char inside = 0) const override;
  HRESULT GetLength(double& length) const override;
  HRESULT InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode) override;
  HRESULT GetSupportPlane(QORMathPlane& plane) const override;

 protected:
  HRESULT TakeOver(const QORCurve_var& curve) override;

 private:
  HRESULT ProjectEdgeOn(const QORMathPlane& view, const QORMathPoint2D& centre, QORAnn2DGeoObject*& projection) const;

  QORMathPoint centre_;
  QORMathVector radiusVector_, first_{1, 0, 0}, second_{0, 1, 0};
  double radius_ = 0, angle_ = 0;
};
