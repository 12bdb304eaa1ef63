// Compares places of 2D geometry.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeoObject.h"

// Compares places by their distance, so the tolerance is a radius and not a limit per coordinate.
inline void ExpectNear(const QORMathPoint2D& found, const QORMathPoint2D& expected, double tolerance = 1e-9) {
  EXPECT_LE(found.DistanceTo(expected), tolerance)
      << "found " << found.x << ", " << found.y << "; expected " << expected.x << ", " << expected.y;
}

inline void ExpectAll(const std::vector<QORMathPoint2D>& found, const std::vector<QORMathPoint2D>& expected,
                      double tolerance = 1e-9) {
  // Stops here when the sizes differ, as the loop indexes both lists by the size of the first.
  ASSERT_EQ(found.size(), expected.size());
  for (std::size_t i = 0; i < found.size(); ++i) ExpectNear(found[i], expected[i], tolerance);
}

// The anchor points that an element offers.
struct Places {
  Places(const QORAnn2DGeoObject& element, QORDrwDimType type, const double* direction) {
    int count;
    double* coordinates;
    QORAnnAssociativity* found;
    // The element allocates both arrays and the caller frees them. Count and pointers are used
    // whatever the result, so the element has to set them on failure too.
    result = element.GetListOfAnchorPoint(type, direction, count, coordinates, found);
    // Coordinates lie flat as x, y pairs, so point i begins at 2 * i.
    for (int i = 0; i < count; ++i) points.emplace_back(coordinates + 2 * i);
    records.assign(found, found + count);
    delete[] coordinates;
    delete[] found;
  }
  HRESULT result;
  std::vector<QORMathPoint2D> points;
  std::vector<QORAnnAssociativity> records;
};
