// The lines, arcs and curves that the values of legacy dimensions stand along.
#pragma once

#include <vector>

#include "host/math/math2d.h"

// What a value stands along. Places are told by their distance from the middle, positive in the sense of the carrier;
// it goes on beyond its ends.
class LegacyCarrier {
 public:
  struct Place {
    QORMathPoint2D point;
    QORMathVector2D tangent;  // unit
  };
  LegacyCarrier() = default;
  static LegacyCarrier Line(const QORMathPoint2D& start, const QORMathPoint2D& end);
  static LegacyCarrier Arc(const QORMathPoint2D& centre, const QORMathPoint2D& start, const QORMathPoint2D& end);
  static LegacyCarrier Circle(const QORMathPoint2D& centre, const QORMathPoint2D& start);
  static LegacyCarrier Curve(std::vector<QORMathPoint2D> points);

  bool IsArc() const { return kind_ == ArcKind; }
  bool IsLine() const { return kind_ == LineKind; }
  double Length() const { return length_; }
  const QORMathPoint2D& Centre() const { return centre_; }
  Place At(double abscissa) const;
  double Project(const QORMathPoint2D& point) const;

 private:
  enum Kind { LineKind, ArcKind, CurveKind } kind_ = LineKind;
  std::vector<QORMathPoint2D> points_;  // ends of a line or arc
  std::vector<double> abscissas_;       // of the points of a curve, from its start
  QORMathPoint2D centre_;
  double radius_ = 0, length_ = 0;
};
