// Analyzer of a conical face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

// From the end it shows the circles at both ends of its axis, unless one is the apex.
class QORAnnWCone : public QORAnnWRuled {
 public:
  // Their numbers in the record.
  static constexpr int StartCircle = 6, EndCircle = 7;

  QORAnnWCone(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

  // E_FAIL for a cone that is seen aslant.
  HRESULT ListGeometry(int& count, QORAnn3DGeometry* geometries, QORAnnAssociativity* records, int& chosen,
                       double& distance) override;

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing viewing) const override;
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetCircle(int number, QORAnnCircle& circle) const override;
  HRESULT RefuseSides() const override;
};
