// Where cells are, so that one can be found again by its place.
#pragma once

#include "host/modeler/topology.h"

// A point inside it, with the normal of the face or the tangent of the edge there.
struct QORCellPlace {
  QORMathPoint point;
  QORMathDirection direction;  // of a vertex X

  static bool Find(const QORCell_var& cell, QORCellPlace& place);  // false: the cell is too small to have an inside
  // The same at the foot of the point on the cell's curve or surface.
  static bool FindNear(const QORMathPoint& point, const QORCell_var& cell, QORCellPlace& place);
  static double GetDistance(const QORMathPoint& point, const QORCell_var& cell);
  // The label that a cell has from the merged faces which lie along the line: another one than its own where that is
  // elsewhere.
  static std::string GetLabelAlong(const QORMathLine& sight, const QORCell_var& cell);
};
