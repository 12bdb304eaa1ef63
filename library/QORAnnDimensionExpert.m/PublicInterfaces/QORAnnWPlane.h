// Analyzer of a planar face. It can be measured where it is seen edge-on: as a line, as long as the face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

class QORPlane;
using QORPlane_var = QORVar<QORPlane>;

class QORAnnWPlane : public QORAnnWire {
 public:
  using QORAnnWire::QORAnnWire;

  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;  // E_FAIL: not seen edge-on
  using QORAnnWire::Extract;
  QORAnnViewing GetOrientation() const override;

 private:
  // The ways to find the line. Each answers E_FAIL, and leaves it untouched, when it finds none.
  HRESULT GetProjectionByGeometry(const QORPlane_var& surface, QORAnnLine& line) const;
  HRESULT GetProjectionBySection(QORAnnLine& line, QORAnnAssociativity& record) const;
  HRESULT GetProjectionByTopo(QORAnnLine& line) const;

  QORPlane_var GetSurface() const;
};
