// Picks on the lines of generated views: what they mean in the part.
#include <cmath>

#include "host/modeler/factory.h"
#include "host/part/brep_access.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "tests/analysis/scene.h"
#include "tests/views/plate.h"

namespace {

// The view is asked from the item itself, so item and view can't be mismatched. The selection
// still has to compute its type before its geometry is read.
QORAnn3D2DSelection Pick(const QORIDrawItem_var& item, const QORMathPoint2D& pick) {
  return {QORIDrwEltInView_var(item)->GetParentView(), item, nullptr, &pick, AnnPickElement, now};
}

// The line or circle of the view that runs through the point.
QORIDrawItem_var FindItem(const QORIView_var& view, const QORMathPoint2D& point) {
  // The first item within 1e-6 of the point wins, and items without geometry are passed over. The
  // point has to lie on the curve itself: (31, 30) finds the rim of the left hole, centre (25, 30)
  // and radius 6, but (30, 30) would not.
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, now);
    if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(point) < 1e-6) return item;
  }
  return nullptr;
}

}  // namespace

TEST(PicksOnItems, FindTheElementThatIsShown) {
  const Plate plate;
  const Sheet sheet;
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  // Turned by a quarter about an axis away from the origin, the instance has other coordinates
  // than its part. Mixing up the two frames would show.
  QORProductBuilder::AddInstance(root, plate.document,
                                 QORMathTransformation::Rotation({{1, 2, 3}, QORMathVector(0, 0, 1)}, QORPIBY2));
  int sections = 0;  // that cut something
  for (const QORIProduct_var& product : {plate.GetRoot(), root})
    for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front(), Sheet::Side()})
      for (const bool isSection : {false, true}) {
        const QORIView_var view = sheet.Show(product, plane);
        if (isSection) Sheet::Cut(view, {-200, 27, 200, 31});
        const QORListValQORIDrawItem_var items = Sheet::ItemsOf(view);
        // A cut may miss the plate and leave an empty view, so sections are just counted; at least
        // 3 of the 6 have to show something. A plain view must not be empty.
        if (isSection)
          sections += items.Size() > 0;
        else
          EXPECT_GT(items.Size(), 0);
        for (const QORIDrawItem_var& item : items) {
          const QORAnn2DGeometry drawn(item, now);
          // The reference point of a line is its middle, so this lies 15 % along it, clear of the
          // ends and the middle. On a circle the straight step can leave the curve, which is why
          // the selection point is checked further down.
          const QORMathPoint2D pick =
              drawn.GetStartPoint(1) + 0.3 * (drawn.GetReferencePt(nullptr) - drawn.GetStartPoint(1));
          QORAnn3D2DSelection selection = Pick(item, pick);
          QORAnn2DType type;
          EXPECT_EQ(selection.Compute2DType(type), S_OK);
          EXPECT_EQ(type, drawn.GetGeometryType());
          QORAnnType kind;
          selection.GetType(kind, 0);
          // The pick stands for an element of the part, not merely for the line in the drawing.
          EXPECT_EQ(kind, Type3D);
          QORMathPoint2D moved;
          selection.GetSelectionPoint(&moved);
          // The point that the selection reports must lie on the geometry it shows, even if the
          // pick itself was beside it.
          ASSERT_TRUE(GetFlat(selection).GetObject());
          EXPECT_LT(GetFlat(selection).GetObject()->DistanceWithPoint(moved), 1e-3);
        }
      }
  EXPECT_GE(sections, 3);
}

TEST(PicksOnItems, FollowThePart) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORAnn3D2DSelection selection = Pick(FindItem(view, {31, 30}), {31, 30});
  QORAnn2DType type;
  ASSERT_EQ(selection.Compute2DType(type), S_OK);
  EXPECT_EQ(type, d2Circle);
  QORBaseUnknown_var cell;
  QORAnnAssociativity record;
  selection.GetGeometry(cell);
  selection.GetAssociativity(record);
  EXPECT_EQ(record.DrawItem, 1);
  // Decoded before the diameter changes: the access, unlike the cell, is what a dimension keeps,
  // and it has to lead to the rim of the changed part.
  const QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, plate.GetBody());
  ASSERT_TRUE(access);
  Plate::SetDiameter(plate.left, 18);
  // The view isn't updated in between, so a radius of 9 can come only from the part and not from
  // the old line of the drawing.
  QORAnnParent parent(view, access, record, now);
  parent.FormatData();
  const std::unique_ptr<QORAnnCircle2D> circle(GetFlat(parent).AsCircle());
  ASSERT_TRUE(circle);
  EXPECT_NEAR(circle->GetRadius(), 9, 1e-9);
}

TEST(PicksOnItems, CountAsDrawnInApproximateViews) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  constexpr int approximate = 2;
  QORIDftGenView_var(view)->GetGenerationData()->SetGenerationMode(approximate);
  const QORIDrawItem_var rim = FindItem(view, {31, 30});
  // The selection is made anew after each change of the setting. The shape stays a circle both
  // times; what changes is whether it counts as part of the model or as a mere drawn line.
  for (const int mayFollow : {0, 1}) {
    QORSettingRepository::Write("DraftingOptions", "QORDrwAssocDimOnApproximate", mayFollow);
    QORAnn3D2DSelection selection = Pick(rim, {31, 30});
    QORAnn2DType type;
    QORAnnType kind;
    EXPECT_EQ(selection.Compute2DType(type), S_OK);
    EXPECT_EQ(type, d2Circle);
    selection.GetType(kind, 0);
    EXPECT_EQ(kind, mayFollow ? Type3D : Type2D);
  }
  // The setting isn't tied to this test's objects, so it is put back for the tests that follow.
  QORSettingRepository::Write("DraftingOptions", "QORDrwAssocDimOnApproximate", 0);
}

TEST(PicksOnItems, NeedAPlaneForTheTrueSize) {
  const Plate plate;
  const Sheet sheet;
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 1, 1});
  const QORIView_var view = sheet.Show(plate.GetRoot(), aslant);
  // The edge lies at y = 60 and z = 10. Upwards in the view is (0, 1, 1) at unit length, which
  // gives (60 + 10) / sqrt(2), about 49.5.
  const QORMathPoint2D middle(50, 70 / std::sqrt(2));  // of the upper edge at the back
  const QORIDrawItem_var side = FindItem(view, middle);
  ASSERT_TRUE(side);
  QORAnn3D2DSelection selection = Pick(side, middle);
  // The true size is measured in a plane that the caller supplies; without one the request is
  // refused.
  EXPECT_EQ(selection.FormatReliantData(DrwDimTrueDimMeasure, 0, d3Undef, 0, nullptr, 1), E_UNEXPECTED);
  const QORMathPlane top;
  EXPECT_EQ(selection.FormatReliantData(DrwDimTrueDimMeasure, 0, d3Undef, 0, &top, 1), S_OK);
  QORAnn2DGeometry trueSize;
  selection.Get2DGeometry(trueSize, 1);
  // In the plane from above the middle is at y = 60 again, no longer foreshortened to 49.5.
  ExpectNear(trueSize.GetReferencePt(nullptr), {50, 60}, 1e-6);
}

// A feature may offer curves that are no edges of its part.
TEST(PicksOnItems, FindTheCurveOfAFeatureByItsName) {
  const Plate plate;
  const Sheet sheet;
  const QORISpecObject_var offering = QORFields(plate.tool).Make("Features", "PrtUserFeature");
  QORFields(offering).SetInt("Key", 100);
  const QORIDrwTmpGeomOnFeat_var feature = offering;
  // The curves live in a container of their own, so no cell of the plate belongs to them. They are
  // set before the view is made, which then draws them.
  const QORGeoFactory_var factory = QORCreatePXMContainer(1e-3);
  feature->SetCurve("bend", factory->CreateLine({-20, 10, 0}, QORMathPoint(-20, 50, 0)));
  feature->SetCurve("stamp", factory->CreateCircle(7, QORMathPlane({-40, 30, 0}, {1, 0, 0}, {0, 1, 0})));
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  // The line at x = -20 runs from y = 10 to 50, so (-20, 30) is its middle. The circle has its
  // centre at (-40, 30) and radius 7, hence -33.
  const std::pair<QORMathPoint2D, const char*> picks[] = {{{-20, 30}, "bend"}, {{-33, 30}, "stamp"}};
  for (const auto& [pick, expected] : picks) {
    SCOPED_TRACE(expected);
    const QORIDrawItem_var item = FindItem(view, pick);
    ASSERT_TRUE(item);
    EXPECT_EQ(QORAnnDrawItemToolbox::HasNoCell(item), 1);
    QORAnn3D2DSelection selection = Pick(item, pick);
    QORAnn2DType type;
    ASSERT_EQ(selection.Compute2DType(type), S_OK);
    EXPECT_EQ(GetFlat(selection).IsIdentical(QORAnn2DGeometry(item, now)), S_OK);
    QORILinkableObject_var link;
    QORUnicodeString* name = nullptr;
    selection.GetLinkTo3D(link, name);
    // The caller owns the name. It is taken over before the assertion, which may leave the test
    // early.
    const std::unique_ptr<QORUnicodeString> owned(name);
    ASSERT_TRUE(name);
    EXPECT_EQ(*name, expected);
    // Both curves lead to the same feature, so the name alone tells them apart.
    EXPECT_EQ(link, offering);
    // Neither takes a radius, although the stamp is a circle.
    EXPECT_EQ(selection.IsDimTypeAvailable(DrwDimRadius), 0);
  }
}
