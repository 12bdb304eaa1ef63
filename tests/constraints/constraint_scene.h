// A drawing whose elements get constraints.
#pragma once

#include <gtest/gtest.h>

#include "host/drawing/constraints.h"
#include "host/knowledge/parameter.h"
#include "host/standard/enums.h"
#include "tests/scene.h"

// Sets up a drawing for each test and reaches its view through two interfaces, one that draws
// elements and one that constrains them. Measure and Drive create constraints in the two modes,
// while Value, Place and ExpectLine read back what came of them. Neither creator updates or solves
// anything itself.
constexpr double Near = 1e-6;

class ConstraintTest : public testing::Test {
 protected:
  const Scene scene;
  // Both handles come from the view, so scene has to stay declared before them.
  const QORI2DWFFactory_var factory = scene.view;
  const QORICstFactory_var constraints = scene.view;

  QORISpecObject_var Point(QORMathPoint2D place) const { return factory->CreatePoint(&place.x); }
  QORBaseUnknown_var Axis(int i) const {
    QORBaseUnknown_var origin, h, v;
    scene.view->GetSketch()->GetAxisSystem(origin, h, v);
    return i == 0 ? origin : i == 1 ? h : v;
  }
  QORICst_var Measure(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second = nullptr,
                      const QORBaseUnknown_var& third = nullptr) const {
    return constraints->Create(kind, first, second, third, 0, QORCstVal_Mode_Measured);
  }
  QORICst_var Drive(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second, double value) const {
    return constraints->Create(kind, first, second, value, QORCstVal_Mode_Constrained);
  }
  // Gives -1 where there is no parameter, which no test here expects.
  static double Value(const QORBaseUnknown_var& constraint) {
    const QORIParmAsStored_var parameter = QORICst_var(constraint)->GetParameter();
    return parameter ? parameter->GetStoredValue() : -1;
  }
  static QORMathPoint2D Place(const QORBaseUnknown_var& point) {
    double xy[2] = {-1, -1};
    EXPECT_EQ(IDMPoint2D_var(point)->GetPointData(xy), S_OK);
    return QORMathPoint2D(xy);
  }
  // Compares the ends in order, so a line that was turned round fails.
  static void ExpectLine(const QORBaseUnknown_var& line, QORMathPoint2D start, QORMathPoint2D end) {
    QORMathPoint2D ends[2];
    QORI2DLine_var(line)->GetStartPoint(&ends[0].x);
    QORI2DLine_var(line)->GetEndPoint(&ends[1].x);
    EXPECT_NEAR(ends[0].DistanceTo(start), 0, Near) << ends[0].x << ", " << ends[0].y;
    EXPECT_NEAR(ends[1].DistanceTo(end), 0, Near) << ends[1].x << ", " << ends[1].y;
  }
};
