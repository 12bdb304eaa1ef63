// Analyzer of a spherical face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRound.h"

// It looks the same from everywhere: an outline (ctEdge) about its centre (ctAxis).
class QORAnnWSphere : public QORAnnWRound {
 public:
  QORAnnWSphere(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

  // Always the outline, also when the centre was picked.
  HRESULT ListGeometry(QORAnnListing& listing) override;
  QORAnnViewing GetOrientation() const override { return vwAlongAxis; }

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing) const override { return {{ctEdge}}; }
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const override;

 private:
  double radius_ = 0;
};
