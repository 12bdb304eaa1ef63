// Frames around texts, as large as their content needs.
#pragma once

#include <vector>

#include "host/math/math2d.h"

enum LegacyFrameType : int {
  LegacyNoFrame = 0,
  LegacyRectangle = 1,
  LegacySquare,
  LegacyCircle,
  LegacyScoredCircle,  // with a line across its middle
  LegacyDiamond,
  LegacyTriangle,
  LegacyRightFlag,
  LegacyOblong = 10
};

// Lengths are those of the content, points are counted from the lower left corner of the frame.
struct LegacyFrame {
  // The margin is that of both sides together. The line of a scored circle runs below the content, unless some of that
  // is to stand below the line. Types that aren't known are rectangles.
  LegacyFrame(int type, double contentWidth, double contentHeight, double margin, double heightBelowScore = 0);
  std::vector<std::vector<QORMathPoint2D>> Lines() const;

  int type;
  double width, height;
  QORMathPoint2D content;  // its lower left corner
};
