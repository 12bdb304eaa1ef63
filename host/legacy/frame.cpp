/*
 * Sizes a frame around a text block and draws it as polylines. The constructor turns the size of
 * the content into the outer width and height and finds the corner where the content goes; Lines
 * later rebuilds the outline from the type and these two sizes alone. Both hold the proportions of
 * each shape, so a change to one has to be made in both.
 */
#include "host/legacy/frame.h"

#include <algorithm>
#include <cmath>

LegacyFrame::LegacyFrame(int type, double contentWidth, double contentHeight, double margin, double heightBelowScore)
    : type(type), width(contentWidth), height(contentHeight) {
  switch (type) {
    case LegacyNoFrame:
      return;
    case LegacyCircle:
      width = height = std::hypot(width, height) + margin / 2;
      break;
    case LegacyScoredCircle: {  // around the line, whose sides may be filled unlike
      // With nothing below the line the value is negative and lifts the content off it: at margin
      // 5 it is -2, so content of 18 by 10 reaches 12 above the line and the diameter is hypot(18,
      // 24) + 2.5 = 32.5.
      const double below = heightBelowScore > 0 ? heightBelowScore : -0.4 * margin;
      width = height = std::hypot(width, 2 * std::max(below, contentHeight - below)) + margin / 2;
      content = {(width - contentWidth) / 2, height / 2 - below};
      return;
    }
    case LegacySquare:
      width = height = std::max(width, height) + margin;
      break;
    case LegacyDiamond:
    case LegacyTriangle:  // the text stands inside
      width = 2 * width + margin;
      height = 2 * height + margin;
      break;
    case LegacyRightFlag:  // the text ends where the tip begins
      height += margin;
      width += margin / 2 + height / 2;
      content = {margin / 2, margin / 2};
      return;
    case LegacyOblong: {  // the corners of the text stand inside its ends, also those of several lines
      height += margin;
      // The inset is how far the round end has curved in at the height of the text's corners: text
      // height 8 and margin 2 give radius 5 and inset 5 - 3 = 2.
      const double radius = height / 2, inset = radius - std::sqrt(radius * radius - contentHeight * contentHeight / 4);
      // Never narrower than high, or the centres of the two end arcs in Lines would cross.
      width = std::max(width + std::max(1.5 * margin, 2 * inset + margin / 2), height);
      break;
    }
    default:
      width += margin;
      height += margin;
  }
  // The text of a triangle stands near the base: its top is at half the height, where the triangle
  // is still contentWidth + margin / 2 wide.
  content = {(width - contentWidth) / 2, type == LegacyTriangle ? margin / 2 : (height - contentHeight) / 2};
}

std::vector<std::vector<QORMathPoint2D>> LegacyFrame::Lines() const {
  const double radius = height / 2;
  const QORMathPoint2D middle(width / 2, radius);
  const auto arc = [&](double x, double from, double to) {
    constexpr int steps = 48;
    std::vector<QORMathPoint2D> points;
    for (int i = 0; i <= steps; ++i) {
      const double angle = from + (to - from) * i / steps;
      points.emplace_back(x + radius * std::cos(angle), middle.y + radius * std::sin(angle));
    }
    return points;
  };
  switch (type) {
    case LegacyNoFrame:
      return {};
    case LegacyScoredCircle:
      return {{{0, middle.y}, {width, middle.y}}, arc(middle.x, 0, 2 * QORPI)};
    case LegacyCircle:
      return {arc(middle.x, 0, 2 * QORPI)};
    case LegacyDiamond:
      return {{{0, middle.y}, {middle.x, height}, {width, middle.y}, {middle.x, 0}, {0, middle.y}}};
    case LegacyTriangle:
      return {{{0, 0}, {middle.x, height}, {width, 0}, {0, 0}}};
    case LegacyRightFlag:
      return {{{0, 0}, {width - radius, 0}, {width, middle.y}, {width - radius, height}, {0, height}, {0, 0}}};
    case LegacyOblong:
      return {{{radius, height}, {width - radius, height}},
              {{radius, 0}, {width - radius, 0}},
              arc(width - radius, -QORPIBY2, QORPIBY2),
              arc(radius, QORPIBY2, 3 * QORPIBY2)};
    default:
      return {{{0, 0}, {width, 0}, {width, height}, {0, height}, {0, 0}}};
  }
}
