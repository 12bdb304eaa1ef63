// A dimension of 3D annotations lies above the part. Its extension lines come down to what it measures.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/views/plate.h"

namespace {

class LinesInSpace : public testing::Test {
 protected:
  // The width of the plate between the cells that fit, 25 mm above its lower face.
  template <class Fits>
  QORIDrwDimDimension_var MeasureWidth(int dimension, Fits fits) const {
    const QORIContainer_var part = plate.pad->GetFeatContainer();
    const QORIView_var view = QORDrawingServices::New3DView(part, Sheet::Top());
    QORDimensionDefinition record(DrwDimDistance);
    record.SetLocationPoint({50, 80});
    QORListValQORBaseUnknown_var cells;
    plate.GetBody()->ListCells(dimension, cells);
    int count = 0;
    for (const QORCell_var cell : cells) {
      if (!fits(cell)) continue;
      const QORIDrwConnector_var side =
          QORDrwConnectorFactory::CreateDrwConnector(part, plate.GetRoot(), cell, plate.GetBody(), view);
      record.SetDimElement(count++, side, {0, 30}, AnnPickElement);
    }
    QORIDrwDimDimension* made = nullptr;
    EXPECT_EQ(QORDrwDimFactory(view).CreateDimension(&record, &made), S_OK);
    const auto width = QORIDrwDimDimension_var::Adopt(made);
    QORIAnn3DPosition_var(width)->Set(Sheet::Top(), 25);
    QORIDrwDimDimensionMdl_var(width)->SetExtLine3DFlag(1);
    QORISpecObject_var(width)->SetUpToDate(0);
    QORISpecObject_var(width)->Update(nullptr);
    EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
    return width;
  }
  static void ExpectLinesToUpperFace(const QORIDrwDimDimension_var& width) {
    const QORIDrwDimExtensionLine3D_var lines = width->GetExtensionLine();
    unsigned char first = 0, second = 0;
    QORMathPoint ends[2];
    lines->GetExtLineLine3D(first, second);
    lines->Get3DExtLinePoints(&ends[0].x, &ends[1].x);
    EXPECT_TRUE(first && second);
    for (const QORMathPoint& end : ends) EXPECT_NEAR(end.z, 10, 1e-6);
  }
  const Plate plate;
};

TEST_F(LinesInSpace, ReachEdges) {
  ExpectLinesToUpperFace(MeasureWidth(1, [](const QOREdge_var& edge) {
    const QORCurve_var side = edge->GetTrimmedCurve();
    const QORMathPoint start = side->EvalPoint(side->GetLimits().GetLow()),
                       end = side->EvalPoint(side->GetLimits().GetHigh());
    return start.z == 10 && end.z == 10 && start.x == end.x && start.DistanceTo(end) > 59;
  }));
}

TEST_F(LinesInSpace, ReachFaces) {
  const QORIDrwDimDimension_var width = MeasureWidth(2, [](const QORFace_var& face) {
    const QORPlane_var side = face->GetSurface();
    return side && side->GetPlane().GetNormal().IsParallel({1, 0, 0});
  });
  ExpectLinesToUpperFace(width);

  const QORIView_var shifted =
      QORDrawingServices::New3DView(plate.pad->GetFeatContainer(), {{30, 5, 0}, {1, 0, 0}, {0, 1, 0}});
  QORClipboard::Copy({width});
  const QORListValQORBaseUnknown_var copies = QORClipboard::Paste(shifted);
  ASSERT_TRUE(copies.Size());
  QORISpecObject_var(copies[1])->SetUpToDate(0);
  QORISpecObject_var(copies[1])->Update(nullptr);
  ExpectLinesToUpperFace(copies[1]);
}

TEST_F(LinesInSpace, ReachCorners) {
  ExpectLinesToUpperFace(MeasureWidth(0, [](const QORVertex_var& corner) {
    const QORMathPoint place = corner->GetPoint()->GetPoint();
    return place.y == 0 && place.z == 10;
  }));
}

}  // namespace
