// A drawing with a view of a part, whose bodies are made in a container of their own.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "host/features/document.h"
#include "host/modeler/body_builder.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "tests/scene.h"

inline const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

class AnalysisTest : public testing::Test {
 protected:
  AnalysisTest() { QORLog::Clear(); }
  ~AnalysisTest() override {
    QORClosePXMContainer(part);
    QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close();
  }

  QORIView_var NewView(const QORMathPlane& plane) const {
    return QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "View", plane);
  }
  template <class Cell>
  static QORVar<Cell> Find(const QORBody_var& body, const char* label) {
    QORListValQORBaseUnknown_var cells;
    body->FindCells(label, cells);
    return cells.Size() ? QORVar<Cell>(cells[1]) : QORVar<Cell>();
  }
  static int GetReportCount() { return static_cast<int>(QORLog::Lines("error").size()); }

  const Scene scene;
  const QORGeoFactory_var part = QORCreatePXMContainer(0.001);
  const QORMathPlane top{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, front{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
};

inline QORAnn2DGeometry GetFlat(const QORAnnAnnotable& annotable) {
  QORAnn2DGeometry geometry;
  annotable.Get2DGeometry(geometry, 0);
  return geometry;
}
inline void ExpectNear(const QORMathPoint2D& actual, const QORMathPoint2D& expected, double tolerance = 1e-9) {
  EXPECT_LT(actual.DistanceTo(expected), tolerance)
      << actual.x << ", " << actual.y << "; expected " << expected.x << ", " << expected.y;
}
