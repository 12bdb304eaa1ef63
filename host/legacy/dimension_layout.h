// Where everything of a legacy dimension stands in its view.
#pragma once

#include <array>
#include <optional>

#include "host/legacy/carrier.h"
#include "host/legacy/dimension.h"
#include "host/legacy/text.h"

struct LegacyDimensionLayout {
  LegacyDimensionLayout(const LegacyDimension& dimension, const LegacyDisplay& display);
  bool IsFor(const LegacyDisplay& display) const;

  std::vector<LegacyDimensionItem> line, extensionLines;
  std::vector<LegacySymbol> symbols;
  std::vector<LegacyTextPiece> texts;
  std::vector<LegacyRule> rules;
  QORMathPoint2D box[4];                              // as LegacyDimension::Box
  std::optional<std::array<QORMathPoint2D, 4>> zero;  // the box of the zero that it writes where it counts from
  YqDimensionData placement;
  LegacyCarrier carrier;              // the dimension line itself
  double shownFrom = 0, shownTo = 0;  // the places on it where that ends, or is cut off
  bool hasSecondPart = false;
  QORMathPoint2D overrunEnd, overrunElbow, overrunTail;

 private:
  class Form;
  class Maker;
  double scale_, angle_, diagonal_[2];
};
