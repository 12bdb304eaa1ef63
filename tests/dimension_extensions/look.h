// How a dimension looks, for comparing copies with their originals.
#pragma once

#include <gtest/gtest.h>

#include "tests/dimension_model/scene.h"

// What it is drawn with, wherever that lies.
inline std::vector<double> GetLook(const Dimension& dimension) {
  const auto [start, end] = dimension.GetEnds();
  QORMathPoint2D feet[2];
  dimension.dimension->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
  std::vector<double> look{dimension.GetValue(), static_cast<double>(dimension.CountPieces())};
  for (const QORMathPoint2D& point : {start, end, feet[0], feet[1]}) look.insert(look.end(), {point.x, point.y});
  return look;
}

inline void ExpectLook(const Dimension& dimension, const std::vector<double>& look) {
  const std::vector<double> found = GetLook(dimension);
  for (std::size_t i = 0; i < look.size(); ++i) EXPECT_NEAR(found[i], look[i], 1e-6) << i;
  EXPECT_FALSE(dimension.IsMarked());
}
