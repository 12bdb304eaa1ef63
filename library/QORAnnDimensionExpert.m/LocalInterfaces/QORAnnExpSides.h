// Base of the experts that also take a single round face, which the view shows from the side.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// The sides of its silhouette stand for two elements. The first one is that which was picked.
class QORAnnExpSides : public QORAnnExpert {
 protected:
  using QORAnnExpert::QORAnnExpert;

  bool IsSeenFromSide(QORAnnSurfType surface) const;  // the first element, a face of that kind

  HRESULT Generate3D() override;
  HRESULT Generate2D() override;
};
