// Analyzer of a vertex or point of a part.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

class QORAnnWPoint : public QORAnnWire {
 public:
  using QORAnnWire::QORAnnWire;

  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;
  using QORAnnWire::Extract;
  QORAnnViewing GetOrientation() const override { return vwUnset; }
};
