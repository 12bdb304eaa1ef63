// What stands on the sheet of a dimension.
#pragma once

#include <cmath>
#include <string>

#include "host/drawing/toolboxes.h"
#include "host/legacy/dimension_layout.h"
#include "interfaces/dimension.h"
#include "interfaces/legacy.h"

// Turns what a dimension shows into strings, so that a test can compare whole drawings as text.
// The layout of the legacy element feeds both ReadTexts, which joins the texts alone, and
// Describe, which also writes lines and symbols with their numbers. DescribeOnPaper calls Describe
// while the shared LegacyDisplay holds the scale and angle of the view.
inline const LegacyDimensionLayout& GetLayout(const QORIDrwDimDimensionMdl_var& dimension) {
  QORIYqDimension_var element;
  dimension->GetLegacyDimension(element);
  return GetTrivexEntity(element)->AsDimension()->Layout();
}

inline std::string ReadTexts(const QORIDrwDimDimensionMdl_var& dimension) {
  std::string texts;
  for (const LegacyTextPiece& piece : GetLayout(dimension).texts) texts += piece.text.ConvertToChar();
  return texts;
}

// A line for each piece.
inline std::string Describe(const QORIDrwDimDimensionMdl_var& dimension) {
  const LegacyDimensionLayout& layout = GetLayout(dimension);
  std::string drawn;
  const auto add = [&drawn](std::initializer_list<double> numbers) {
    // Tiny numbers are written as 0, or else -0.0000001 would read -0.00000 and differ from
    // 0.00000.
    for (const double number : numbers) drawn += QORNumText("%.5f ", std::abs(number) < 1e-6 ? 0 : number);
    drawn += '\n';
  };
  for (const auto* items : {&layout.line, &layout.extensionLines})
    for (const LegacyDimensionItem& item : *items)
      add({1.0 * item.type, item.p1.x, item.p1.y, item.p2.x, item.p2.y, item.p3.x, item.p3.y});
  for (const LegacySymbol& symbol : layout.symbols)
    add({1.0 * symbol.code, symbol.tip.x, symbol.tip.y, symbol.direction.x, symbol.direction.y, symbol.size});
  for (const LegacyTextPiece& text : layout.texts) {
    drawn += text.text.ConvertToChar();
    add({text.start.x, text.start.y, text.direction.x, text.direction.y, text.height});
  }
  return drawn;
}

// The same on paper, at the scale and angle of its view.
inline std::string DescribeOnPaper(const QORIDrwDimDimensionMdl_var& dimension) {
  // A copy, since the next line resets the shared display that Describe works under. It has to be
  // put back before returning, or later drawings would keep this scale and angle.
  const LegacyDisplay before = LegacyDisplay::Current();
  LegacyDisplay& display = LegacyDisplay::Current() = {};
  QORDftModelToolbox::GetScaleOfAnnotation(dimension, display.scale, &display.radians);
  std::string drawn = Describe(dimension);
  LegacyDisplay::Current() = before;
  return drawn;
}
