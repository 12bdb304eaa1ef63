// Which kinds of dimensions the geometry of one to three elements suggests.
#pragma once

#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

// What is known of a selected element.
struct QORAnnReport {
  QORAnnReport(const QORAnnSelection& selection, bool isTrueSize);

  bool IsIn3D() const { return type == Type3D; }

  QORBaseUnknown_var element;
  QORAnnType type = TypeUndef;
  QORAnnInfo info = AnnPickElement;
  QORAnn3DType type3D = d3Undef;
  QORAnnSurfType surface = stUndef;
  QORAnnEdgeType edge = etUndef;
  QORISpecObject_var profile;  // of the section that cuts it
  int isCutAlongAxis = 0;
  QORAnn2DGeometry geometry;
  QORAnn3DGeometry geometry3D;
};

struct DimensionCandidates {
  std::vector<QORDrwDimType> kinds;
  int preferred = -1;  // its place, from 1
};

// E_FAIL: nothing can be measured on them. S_OK also comes with an empty list.
HRESULT ListDimensionCandidates(const std::vector<QORAnnReport>& elements, QORDrwDimMeasuringMode mode,
                                bool isViewOf3DAnnotations, DimensionCandidates& candidates);
