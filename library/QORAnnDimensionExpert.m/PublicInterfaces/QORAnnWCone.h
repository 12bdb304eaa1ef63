// Analyzer of a conical face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

// From the end it shows the circles at both ends of its axis, unless one is the apex.
class QORAnnWCone : public QORAnnWRuled {
 public:
  // Their numbers in the record.
  static constexpr int StartCircle = 6, EndCircle = 7;

  QORAnnWCone(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing viewing) const override;
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetCircle(int number, QORAnnCircle& circle) const override;
  HRESULT AnswerNothing() const override { return E_FAIL; }
  HRESULT RefuseSides() const override;
};
