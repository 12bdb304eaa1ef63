// A part with bodies for the tests of this folder.
#pragma once

#include <gtest/gtest.h>

#include "host/modeler/body_builder.h"
#include "host/modeler/operators.h"
#include "host/runtime/system.h"

using Cells = QORListValQORBaseUnknown_var;

class PartTest : public testing::Test {
 protected:
  // The part is a member and so exists before this body runs: messages from its creation are
  // cleared too, and GetReportCount starts from zero in each test.
  PartTest() { QORLog::Clear(); }
  ~PartTest() override { QORClosePXMContainer(part); }

  template <class Cell>
  static QORVar<Cell> Find(const QORBody_var& body, const char* label) {
    // Lists count from 1. With several cells under one label the first is taken; with none the
    // handle is empty.
    Cells cells;
    body->FindCells(label, cells);
    return cells.Size() ? QORVar<Cell>(cells[1]) : QORVar<Cell>();
  }
  static int GetReportCount() { return static_cast<int>(QORLog::Lines("error").size()); }

  const QORGeoFactory_var part = QORCreatePXMContainer(0.001);
};

// A distance that is not a number fails as well, since it is not less than the tolerance.
inline void ExpectNear(const QORMathPoint& actual, const QORMathPoint& expected, double tolerance = 1e-9) {
  EXPECT_LT(actual.DistanceTo(expected), tolerance) << actual.x << " " << actual.y << " " << actual.z;
}
inline void ExpectNear(const QORMathPoint2D& actual, const QORMathPoint2D& expected, double tolerance = 1e-9) {
  EXPECT_LT(actual.DistanceTo(expected), tolerance) << actual.x << " " << actual.y;
}
