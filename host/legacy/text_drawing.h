// What a display draws of a legacy text, in coordinates of its view.
#pragma once

#include <vector>

#include "host/legacy/dimension.h"
#include "host/legacy/text.h"

struct LegacyTextDrawing {
  std::vector<LegacyTextPiece> texts;
  std::vector<std::vector<QORMathPoint2D>> lines;    // of frames and signs
  std::vector<std::vector<QORMathPoint2D>> outline;  // where leaders meet it: its frame, else its box
  std::vector<std::vector<QORMathPoint2D>> leaders;
  std::vector<LegacySymbol> symbols;  // at the ends of leaders
};
