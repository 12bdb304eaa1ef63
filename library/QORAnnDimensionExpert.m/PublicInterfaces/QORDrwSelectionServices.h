// From a line of a generated view to the elements of the part that it shows.
#pragma once

#include <memory>
#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"

class QORCell;
using QORCell_var = QORVar<QORCell>;

class QORDrwSelectionServices {
 public:
  // A selection for each face, then for each edge or vertex, that the picked item shows there. Each knows its place in
  // the assembly, what cuts it, and its place among the cells that are one element with it, as the pieces tell.
  static std::vector<std::unique_ptr<QORAnnSelection>> ComputeSelections(const QORAnnSelection& picked,
                                                                         QORAnnPieces pieces);
  // The place of a cell among those that are one element with it, from 1. E_FAIL, and untouched: no part knows it.
  static HRESULT ComputeCellIndex(const QORCell_var& cell, const QORBody_var& body, int& index);
};
