// Analyzer of an edge or curve of a part.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

// The pieces of an edge that the modeler has split are one line, circle, ellipse or curve again, as far as they join.
class QORAnnWEdge : public QORAnnWire {
 public:
  using QORAnnWire::QORAnnWire;

  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;  // S_FALSE and empty: no curve
  using QORAnnWire::Extract;
  QORAnnViewing GetOrientation() const override { return vwAxisInPlane; }
  void TakeAsLength(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;

 private:
  HRESULT FindGeometry(QORAnn3DGeometry& geometry) const;
};
