// Datums, tolerances and surfaces as a workshop reads them, tied to what they speak of: an element of the view, a line
// that FindLine has found there (plate.h), or a dimension, where they mean the axis of what it measures.
#pragma once

#include <vector>

#include "host/drawing/view.h"
#include "interfaces/annotation.h"

// Their leaders end at the tip, and the text stands at the place.
void AddDatum(const QORIView_var& view, const char* name, const QORBaseUnknown_var& element, QORMathPoint2D tip,
              QORMathPoint2D place);

enum Characteristic { Flatness = 2, Perpendicularity = 8, Parallelism = 9, Position = 10 };  // more with QORIDrwGDT
struct Tolerance {
  Characteristic characteristic;
  bool isRound;
  const char* value;
  std::vector<const char*> datums;
};
void AddTolerances(const QORIView_var& view, const std::vector<Tolerance>& rows, const QORBaseUnknown_var& element,
                   QORMathPoint2D tip, QORMathPoint2D place);

// Stands on its surface, and turns with it.
enum class SurfaceSide { LeftOrAbove, RightOrBelow };
void AddRoughness(const QORIView_var& view, const char* value, const QORBaseUnknown_var& surface, QORMathPoint2D place,
                  SurfaceSide side);
