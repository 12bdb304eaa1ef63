// The breaks of a view: strips are cut out of what it shows, and the rest is moved together.
#pragma once

#include <vector>

#include "host/math/math2d.h"

class QORIView;

struct ViewBreak {
  QORMathPoint2D first, second;  // a point on each border of the strip, as it lies in the part
  double before = 0, after = 0;  // how far what lies before and behind it is shifted
};

struct ViewBreaks {
  explicit ViewBreaks(QORIView* view);

  bool isBroken = false;
  QORMathVector2D along;          // across the strips, of length 1
  std::vector<ViewBreak> strips;  // in their order
};
