// Picks on the lines of random parts, found again after every edit.
#include "host/modeler/factory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "tests/analysis/scene.h"
#include "tests/random_part.h"
#include "tests/views/plate.h"

namespace {

// What a dimension on an item keeps.
struct Designation {
  QORIDrawItem_var item;
  QORIBRepAccess_var access;
  QORAnnAssociativity record;
};

std::vector<Designation> PickAll(const QORIView_var& view, const QORBody_var& body) {
  std::vector<Designation> picked;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, now);
    const QORMathPoint2D pick = drawn.GetReferencePt(nullptr);
    QORAnn3D2DSelection selection(view, item, nullptr, &pick, AnnPickElement, now);
    QORAnn2DType type;
    EXPECT_EQ(selection.Compute2DType(type), S_OK);
    EXPECT_EQ(type, drawn.GetGeometryType());
    Designation found{item, nullptr, {}};
    QORBaseUnknown_var cell;
    selection.GetGeometry(cell);
    selection.GetAssociativity(found.record);
    found.access = QORBRepDecodeCellInBody(cell, body);
    EXPECT_TRUE(found.access);
    if (found.access) picked.push_back(found);
  }
  return picked;
}

}  // namespace

TEST(RandomParts, DesignationsStayWithTheLinesOfTheView) {
  int followed = 0, lost = 0;
  for (unsigned seed = 1; seed <= 4; ++seed) {
    SCOPED_TRACE(seed);
    RandomPart part(seed);
    for (int i = 0; i < 8; ++i) part.Edit();
    const Sheet sheet;
    for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front()}) {
      const QORIView_var view = sheet.Show(part.GetRoot(), plane);
      const std::vector<Designation> picked = PickAll(view, part.GetBody());
      for (int i = 0; i < 4; ++i) part.Edit();
      Sheet::Update(view);
      for (const Designation& each : picked) {
        QORAnnParent parent(view, each.access, each.record, now);
        parent.FormatData();
        if (Sheet::IsGone(each.item) || each.access->ListCells().Size() == 0) {
          ++lost;
          continue;
        }
        ++followed;
        const QORAnn2DGeometry drawn(each.item, now), found = GetFlat(parent);
        ASSERT_TRUE(found.GetObject());
        const QORMathPoint2D place =
            drawn.GetGeometryType() == d2Circle ? drawn.GetStartPoint() : drawn.GetReferencePt(nullptr);
        EXPECT_EQ(found.GetGeometryType(), drawn.GetGeometryType());
        EXPECT_LT(found.GetObject()->DistanceWithPoint(place), 1e-3);
      }
    }
    QORAnnAnnotable::_AnnotableCache.Clear();
  }
  EXPECT_GT(followed, 150);
  EXPECT_GT(lost, 0);
}
