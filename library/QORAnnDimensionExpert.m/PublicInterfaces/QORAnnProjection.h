// Analyzer of a face that has no simple shape, or is seen aslant: it is dimensioned on its silhouette.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"

class QORAnnProjection : public QORAnnWDerived {
 public:
  using QORAnnWDerived::QORAnnWDerived;

  // The record always tells the rank, also of a single edge: by that the operator knows the silhouette again.
  HRESULT ListGeometry(QORAnnListing& listing) override;

  int GetEdgeCount() const { return edgeCount_; }  // of the silhouette that Extract found

 protected:
  HRESULT MakeCells(const QORCell_var& element, QORListValQORBaseUnknown_var& cells) override;

 private:
  int edgeCount_ = 0;
};
