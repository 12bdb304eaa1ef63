// Analyzer of a cylindrical face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

// A hole or shaft is a circle from the end, which the record leaves unnamed.
class QORAnnWCyl : public QORAnnWRuled {
 public:
  QORAnnWCyl(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

  double GetRadius() const { return startRadius_; }

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing viewing) const override;
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetCircle(int number, QORAnnCircle& circle) const override;

 private:
  double startAngle_ = 0, endAngle_ = 0;  // radians
};
