// The corners of a box.
#pragma once

#include <array>

#include "host/math/math3d.h"

inline std::array<QORMathPoint, 8> GetCorners(const QORMathBox& box) {
  const QORMathPoint ends[] = {box.GetLowLimit(), box.GetHigh()};
  std::array<QORMathPoint, 8> corners;
  // The bits of i choose the low or high end for x, y and z: 5 gives high x, low y, high z.
  for (int i = 0; i < 8; ++i) corners[i] = {ends[i & 1].x, ends[i >> 1 & 1].y, ends[i >> 2].z};
  return corners;
}
