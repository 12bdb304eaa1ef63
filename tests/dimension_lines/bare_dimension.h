// A dimension with its early objects and nothing set: what the tests of its parts ask of it.
#pragma once

#include "host/drawing/constraints.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "tests/scene.h"

struct BareDimension {
  QORIDrwDimDimension_var dimension;
  QORIEarlySpec_var early, lines;
  QORIDrwDimDimensionLine_var line;
  QORIDrwDimExtensionLine_var extension;
  QORIDrwDimValue_var value;

  static BareDimension Make(const Scene& scene, QORDrwDimType type, const char* linesType = "QORDrwDimLinesEarly");
};

// They are members from then on, and stay where they are.
void PutIntoSystem(const Scene& scene, QORDrwDimSystemType type, const QORListValQORBaseUnknown_var& dimensions);
