// Circles and circular arcs of a view.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve2D.h"

struct QORMathVector;
class IDMCircle2D;
using IDMCircle2D_var = QORVar<IDMCircle2D>;
class QORPCircle;
using QORPCircle_var = QORVar<QORPCircle>;

// Runs counter-clockwise from its start point. The modeler curve is made only when a query needs it.
//
// A record names a place by its side: siLeft and siRight are the points of the circle on the line through the centre
// square to the measuring direction, the right one towards +x (+y when that line is vertical); siCenter is the centre;
// siUndefined an end of the arc, which the curve point tells.
class QORAnnCircle2D : public QORAnnCurve2D {
  QOR_PLAIN_CLASS(QORAnnCircle2D, QORAnnCurve2D)
 public:
  explicit QORAnnCircle2D(const QORAnnConfiguration& configuration) : QORAnnCurve2D(configuration) {}
  // The vector leads from the centre to the start point; its length is the radius. Radians; 0 is a full circle.
  QORAnnCircle2D(const QORAnnPoint2D& centre, const QORMathVector2D& startVector, double radians,
                 const QORAnnConfiguration& configuration);
  QORAnnCircle2D(const QORMathCircleArc2D& arc, const QORAnnConfiguration& configuration);
  QORAnnCircle2D(const QORPCircle_var& circle, const QORAnnConfiguration& configuration);
  QORAnnCircle2D(const IDMCircle2D_var& element, const QORAnnConfiguration& configuration);

  QORMathCircleArc2D AsCircle() const;
  unsigned char GetAngles(double& start, double& end) const;  // from the x axis; 1 = a full circle: 0 and 2π
  QORAnnPoint2D GetCenter() const;
  double GetRadius() const { return radius_; }
  // On the circle and, when that is asked, on the arc.
  unsigned char IsIncluded(const QORMathPoint2D& point, unsigned char checkArc) const;
  int SideSign(const QORMathPoint2D& point, const QORMathVector& normal) const;  // 1 inside or on it, else -1
  // The ends of an arc and the points of the circle on the line through the centre square to the direction, as far as
  // they lie on the arc. The array is new[].
  HRESULT GetListOfAnchorPoint(const double* direction, int& count, double*& points) const;

  HRESULT GetLength(double& length) const override;
  QORAnnPoint2D GetStartPoint(unsigned char inside = 0) const override;
  QORAnnPoint2D GetEndPoint(unsigned char inside = 0) const override;
  unsigned char IsClosed() const override;
  HRESULT GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const override;  // outwards
  HRESULT GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                             QORMathPoint2D& second) const override;
  QORAnnCircle2D* GetLocalCircle(const QORMathPoint2D& at) const override;  // null: a mistake of the caller
  QOR_PLACING_OVERRIDES
  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const override;
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const override;
  double DistanceWithPoint(const QORMathPoint2D& point) const override;
  // Without a direction the first derivative runs clockwise and the second is not written.
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative,
                       QORMathVector2D* secondDerivative) const override;

 protected:
  QORPCurve_var CreatePCurve() const override;
  HRESULT InitData(const QORPCurve_var& curve) override;

 private:
  void SetArc(const QORMathPoint2D& centre, double radius, double start, double end);
  QORMathPoint2D Start() const { return centre_ + startVector_; }
  QORMathPoint2D End() const;
  bool IsWithinArc(const QORMathPoint2D& point) const;

  QORMathPoint2D centre_;
  QORMathVector2D startVector_;
  double radius_ = 0, angle_ = 0;  // counter-clockwise from start to end
};
