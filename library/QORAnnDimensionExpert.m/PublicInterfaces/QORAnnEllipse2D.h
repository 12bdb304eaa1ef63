// Ellipses and elliptic arcs of a view.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve2D.h"

class IDMEllipse2D;
using IDMEllipse2D_var = QORVar<IDMEllipse2D>;
class QORPEllipse;
using QORPEllipse_var = QORVar<QORPEllipse>;

// Runs counter-clockwise. Its angles are those of the rays from the centre, from the major direction; not the parameter
// of the ellipse. Either radius may be the larger one. The modeler curve is made only when a query needs it.
//
// A record names a place by its side: siLeft and siRight are the two extreme points across the measuring direction,
// siCenter is the centre, siUndefined an end of the arc, which the curve point tells.
class QORAnnEllipse2D : public QORAnnCurve2D {
  QOR_PLAIN_CLASS(QORAnnEllipse2D, QORAnnCurve2D)
 public:
  explicit QORAnnEllipse2D(const QORAnnConfiguration& configuration) : QORAnnCurve2D(configuration) {}
  QORAnnEllipse2D(const QORAnnPoint2D& centre, double majorRadius, double minorRadius,
                  const QORMathDirection2D& majorDirection, double start, double end,
                  const QORAnnConfiguration& configuration);
  QORAnnEllipse2D(const QORPEllipse_var& ellipse, const QORAnnConfiguration& configuration);
  QORAnnEllipse2D(const IDMEllipse2D_var& element, const QORAnnConfiguration& configuration);

  QORAnnPoint2D GetCenter() const;
  QORMathPoint2D GetPointAtAngle(double radians) const;  // where the ray at that angle meets the complete ellipse
  QORMathDirection2D GetMajorDirection() const { return majorDirection_; }
  double GetMajorRadius() const { return majorRadius_; }
  double GetMinorRadius() const { return minorRadius_; }
  double GetStartAngle() const { return startAngle_; }
  double GetEndAngle() const { return endAngle_; }  // above the start angle

  unsigned char IsIncluded(double radians) const;        // whether the ray at that angle meets the arc
  unsigned char IsIncluded(QORMathPoint2D point) const;  // the same for the point's foot

  // These two hide those of the base on purpose: a caller who knows the ellipse gets the exact answers, one who asks a
  // wrapper of any kind gets those of the modeler curve.
  virtual double DistanceWithPoint(QORMathPoint2D point) const;
  virtual HRESULT GetTheTwoExtremums(QORMathDirection2D direction, QORMathPoint2D& first, QORMathPoint2D& second) const;

  QORAnnPoint2D GetStartPoint(unsigned char inside = 0) const override;
  QORAnnPoint2D GetEndPoint(unsigned char inside = 0) const override;
  unsigned char IsClosed() const override;
  QORAnnCircle2D* GetLocalCircle(const QORMathPoint2D& at) const override;  // of any radius
  QOR_PLACING_OVERRIDES
  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const override;
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const override;
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative,
                       QORMathVector2D* secondDerivative) const override;

 protected:
  QORPCurve_var CreatePCurve() const override;
  HRESULT InitData(const QORPCurve_var& curve) override;

 private:
  QORMathPoint2D Evaluate(double parameter, QORMathVector2D* first = nullptr, QORMathVector2D* second = nullptr) const;
  double GetParameter(double radians) const;                   // of the point on the ray
  double GetFootParameter(const QORMathPoint2D& point) const;  // on the complete ellipse, in [0, 2π)
  std::vector<AnchorPoint> GetAnchorPoints(QORDrwDimType type, const double* direction) const;
  double GetHalfWidth(const QORMathDirection2D& direction) const;
  void NoteEnds();

  QORMathPoint2D centre_;
  QORMathDirection2D majorDirection_;
  double majorRadius_ = 0, minorRadius_ = 0;
  double startAngle_ = 0, endAngle_ = QOR2PI;
};
