// What dimensions ask an annotable for beside its geometry.
#include <cmath>

#include "host/runtime/system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnProjection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCanonicityTool.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "tests/analysis/scene.h"
#include "tests/views/plate.h"

namespace {

// Helpers for tests that put questions to an annotable. In contrast to a bare constructor call,
// Pick here formats the selection before it returns it, so tests can ask at once; a failure to
// format is not reported and shows up in the answers.
struct QueriesTest : AnalysisTest {
  // Each call builds another cylinder of radius 5 and returns its curved face.
  QORFace_var Wall(const QORMathAxis& axis = {}) const {
    return Find<QORFace>(QORBodyBuilder::MakeCylinder(part, axis, 5, 20, "wall"), "wall.1");
  }
  // The annotable fills the list with objects that the caller must delete. They are copied into
  // values and deleted here, so tests needn't care about ownership.
  static std::vector<QORAnn2DGeometry> GetLimits(const QORAnnAnnotable& annotable, int flag = 0) {
    QORListPtrQORAnn2DGeometry list;
    EXPECT_EQ(annotable.GetLimiting2DGeometries(list, flag), S_OK);
    std::vector<QORAnn2DGeometry> limits;
    for (QORAnn2DGeometry* each : list) {
      limits.push_back(*each);
      delete each;
    }
    return limits;
  }
  QORAnnSelection Pick(const QORMathPlane& view, const QORBaseUnknown_var& element, const QORMathPoint2D& pick) const {
    QORAnnSelection selection(NewView(view), element, nullptr, &pick, AnnPickElement, now);
    selection.FormatData();
    return selection;
  }
};

}  // namespace

TEST_F(QueriesTest, AFaceIsBoundedByItsEdgesAndItsSilhouette) {
  const QORFace_var wall = Wall();
  const auto count = [](const std::vector<QORAnn2DGeometry>& limits, QORAnn2DType type) {
    return std::count_if(limits.begin(), limits.end(),
                         [type](const QORAnn2DGeometry& each) { return each.GetGeometryType() == type; });
  };
  const auto fromAbove = GetLimits(Pick(top, wall, {5, 0})), fromSide = GetLimits(Pick(front, wall, {5, 3}));
  // From above both rims fall on the same circle, and still count as two limits.
  EXPECT_EQ(fromAbove.size(), 2u);
  EXPECT_EQ(count(fromAbove, d2Circle), 2);
  EXPECT_EQ(fromSide.size(), 4u);  // both rims seen edge-on, and the sides
  EXPECT_EQ(count(fromSide, d2Line), 4);

  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  const QORFace_var floor = Find<QORFace>(box, "box.0");
  EXPECT_EQ(GetLimits(Pick(top, floor, {0, 0})).size(), 4u);
  // Seen from the edge, the four sides of the floor collapse into one line. It is the only limit,
  // equal to the face's own geometry, whichever flag is given.
  const QORAnnSelection edgeOn = Pick(front, floor, {3, 0});
  for (const int flag : {0, 1}) {
    const auto limits = GetLimits(edgeOn, flag);
    ASSERT_EQ(limits.size(), 1u);
    EXPECT_EQ(limits[0].IsIdentical(GetFlat(edgeOn)), S_OK);
  }
}

TEST_F(QueriesTest, AFreeFormCircleCanCountAsOne) {
  std::vector<QORMathPoint> points;
  // 64 steps of pi / 32 make one full turn. The first point isn't repeated at the end, because the
  // spline is asked to close itself.
  for (int i = 0; i < 64; ++i) points.push_back({7 * std::cos(i * QORPI / 32), 7 * std::sin(i * QORPI / 32), 0});
  constexpr int closed = 1;
  const QORBaseUnknown_var round = QORBodyBuilder::MakeEdge(part, part->CreateSpline(points, closed));
  const QORMathPoint2D pick(7, 0);
  QORAnnSelection selection(NewView(top), round, nullptr, &pick, AnnPickElement, QORAnnConfiguration(52000));
  selection.FormatData();
  QORAnn3DType type;
  // Until then the edge is a spline. Canonize replaces it by the circle it amounts to, so the type
  // and the geometry are read afterwards. The radius is met to 1e-3 and not exactly.
  EXPECT_EQ(selection.Canonize(), S_OK);
  selection.Get3DType(type);
  EXPECT_EQ(type, d3Circle);
  const std::unique_ptr<QORAnnCircle2D> circle(GetFlat(selection).AsCircle());
  ASSERT_TRUE(circle);
  EXPECT_NEAR(circle->GetRadius(), 7, 1e-3);
  // The request is refused for a face that is a cylinder to begin with.
  EXPECT_EQ(Pick(front, Wall(), {5, 3}).Canonize(), E_UNEXPECTED);
}

TEST_F(QueriesTest, EachSideOfACylinderTakesADistance) {
  const QORAnnSelection side = Pick(front, Wall(), {5, 3});
  const double across[] = {1, 0};
  // The count starts at -1, so a 0 proves that it was set. Both arrays belong to the caller, who
  // has to free them with delete[].
  const auto list = [&](QORDrwDimType type, int elements) {
    int count = -1;
    double* points = nullptr;
    QORAnnAssociativity* records = nullptr;
    EXPECT_EQ(side.GetListOfAnchorPoint(type, elements, across, count, points, records, nullptr, nullptr), S_OK);
    delete[] points;
    delete[] records;
    return count;
  };
  // A minimal distance offers no anchor points here, which is still a success.
  EXPECT_EQ(list(DrwDimDistanceMin, 2), 0);
  const int alone = list(DrwDimDistance, 2);
  EXPECT_GT(alone, 0);
  // The variable works from the next call on, in the running process. It adds points for a
  // distance between two elements and none for a single one.
  setenv("QOR_DIMGPN_R162_ExtensionLineAnchorPoint", "1", 1);
  EXPECT_GT(list(DrwDimDistance, 2), alone);
  EXPECT_EQ(list(DrwDimDistance, 1), alone);
  // Unset again so that later tests in this process don't see it. The checks before it are
  // expectations, which don't leave the test, so this line is reached even if one of them fails.
  unsetenv("QOR_DIMGPN_R162_ExtensionLineAnchorPoint");
}

// A face of no simple shape is dimensioned on the line of its silhouette that was picked.
TEST_F(QueriesTest, ASilhouetteLineIsFoundAgainByItsRank) {
  const QORFace_var wall = Wall({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  // Upwards in this view is (0, 1, 3) at unit length, so the sides at x = -5 and 5 reach from 0 to
  // 20 * 3 / sqrt(10), about 19. A pick at height 9 lies on them near their middle.
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 1, 3});
  const QORIView_var view = NewView(aslant);
  // Counted after the wall is built: computing silhouettes must leave no objects behind in the
  // part.
  const int before = QORModelerProbe::GetObjectCount(part);
  for (const double x : {-5.0, 5.0}) {
    const QORMathPoint2D pick(x, 9);
    const QORAnnSelection selection(view, wall, nullptr, &pick, AnnPickElement, now);
    QORAnnListing listing;
    QORAnn3DGeometry again;
    QORAnnAssociativity record;
    ASSERT_EQ(QORAnnProjection(aslant, &selection).ListGeometry(listing), S_OK);
    // The view shows two such lines, but just the picked one is listed.
    ASSERT_EQ(listing.entries.size(), 1u);
    const std::unique_ptr<QORAnnLine> line(listing.entries[0].geometry.AsLine());
    ASSERT_TRUE(line);
    EXPECT_NEAR(line->GetStartPoint().x, x, 1e-6);
    EXPECT_NEAR(listing.distance, 0, 1e-6);
    // Nothing but the record of that entry is handed on, so it alone has to tell the line at -5
    // from the one at 5.
    const QORAnnParent parent(view, wall, listing.entries[0].record, now);
    ASSERT_EQ(QORAnnProjection(aslant, &parent).Extract(again, record), S_OK);
    EXPECT_NEAR(std::unique_ptr<QORAnnLine>(again.AsLine())->GetStartPoint().x, x, 1e-6);
  }
  EXPECT_EQ(QORModelerProbe::GetObjectCount(part), before);
}

TEST_F(QueriesTest, TheNearestParentIsChosen) {
  const QORIView_var view = NewView(top);
  const auto line = [&](const QORMathPoint& start, const QORMathPoint& end) {
    return QORAnnParent(view, QORBodyBuilder::MakeEdge(part, part->CreateLine(start, end)), {}, now);
  };
  // The vertex is removed after the parent was made from it, which leaves a parent with nothing to
  // show.
  const QORBaseUnknown_var gone = QORBodyBuilder::MakeVertex(part, {0, 0, 0});
  QORAnnParent empty(view, gone, {}, now), near = line({0, 1, 0}, {9, 1, 0}), along = line({20, 0, 0}, {29, 0, 0}),
                                           far = line({0, 7, 0}, {9, 7, 0});
  part->Remove(gone);
  const auto find = [&](const QORListPtrQORAnnParent& parents, const QORAnn2DGeometry& geometry) {
    return QORAnnTopoServices::FindNearestElement(parents, geometry);
  };
  // The result is a rank that counts from 1. From (3, 0) the first line is 7 away and the second
  // 1, hence 2.
  EXPECT_EQ(find({&far, &near}, QORAnnPoint2D(3, 0, now)), 2);
  // A parent without geometry can't win but keeps its rank: the distances 5.5 and 0.5 belong to
  // ranks 2 and 3.
  EXPECT_EQ(find({&empty, &near, &far}, QORAnnPoint2D(3, 6.5, now)), 3);
  // Of equally near parents the first is taken, and 0 means that none had anything to measure.
  EXPECT_EQ(find({&near, &near}, QORAnnPoint2D(3, 0, now)), 1);
  EXPECT_EQ(find({&empty}, QORAnnPoint2D(3, 0, now)), 0);
  int index = 0;
  // Success with an index of -1 means that there was no need to choose.
  EXPECT_EQ(QORAnnTopoServices::FindNearestAnnotable({&near, &far}, {}, index), S_OK);
  EXPECT_EQ(index, -1) << "edges are told apart by themselves";
}

TEST(QueriesOnItems, TellHowTheViewLooksAtAFace) {
  const Plate plate;
  const Sheet sheet;
  int holes = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(sheet.Show(plate.GetRoot(), Sheet::Top()))) {
    QORListPtrQORFace faces;
    item->GetFaces(faces);
    for (QORFace* face : faces) {
      // The flat faces are passed over; the plate's cylinders are the walls of its holes.
      if (!QORCylinder_var(face->GetSurface())) continue;
      ++holes;
      QORAnnViewing viewing = vwUnset;
      QORAnnSurfType type = stUndef;
      QORAnn2DGeometry* shown = nullptr;
      // S_FALSE is the expected answer here, not an error, and the geometry still comes with it.
      EXPECT_EQ(QORAnnCanonicityTool::CheckOrientation(face, item, 1, &viewing, &type, &shown), S_FALSE);
      // Taken over at once, as the caller owns it and the same pointer is passed to the next call.
      const std::unique_ptr<QORAnn2DGeometry> owned(shown);
      EXPECT_EQ(viewing, vwAlongAxis);
      EXPECT_EQ(type, stCylinder);
      ASSERT_TRUE(shown);
      EXPECT_EQ(shown->GetGeometryType(), d2Circle);
      // With 0 in place of 1 the same face in the same view gets S_OK.
      EXPECT_EQ(QORAnnCanonicityTool::CheckOrientation(face, item, 0, &viewing, &type, &shown), S_OK);
    }
  }
  EXPECT_GE(holes, 2);
}

// In a section the wall of a hole is remembered by the side that is cut.
TEST(QueriesOnItems, TellWhatADimensionWouldRemember) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The cut runs at y = 30 through the centre of the left hole, so its wall is met at x = 19 and
  // 31.
  const QORISpecObject_var cut = Sheet::Cut(view, {-5, 30, 105, 30});
  int walls = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    QORAnnAssociativity record;
    QORAnnSurfType type = stUndef;
    EXPECT_EQ(QORAnnDrawItemToolbox::GetDrawItemAssociativity(item, now, record, type), S_OK);
    // The type starts as stUndef for each item, so nothing is carried over from the one before.
    if (type != stCylinder) continue;
    ++walls;
    const QORMathPoint2D pick = QORAnn2DGeometry(item, now).GetReferencePt(nullptr);
    QORAnn3D2DSelection selection(view, item, nullptr, &pick, AnnPickElement, now);
    QORAnn2DType flat;
    ASSERT_EQ(selection.Compute2DType(flat), S_OK);
    QORISpecObject_var profile;
    int kind = -1;
    // Set to another value first, so that the 2 expected below must have been written by the call.
    record.Interpretation = 1;
    EXPECT_EQ(QORDrwDimServices::FormatSelectionForSection(&selection, 1, profile, kind, record), S_OK);
    EXPECT_EQ(profile, cut);
    EXPECT_EQ(kind, QORDrwDimServices::SectionCuts);
    EXPECT_EQ(record.Interpretation, 2);
    // The left hole's centre is at 25, so its wall at 19 counts as left and the one at 31 as
    // right. The bounds 50 and 70 divide the right hole in the same way.
    const bool isLeft = pick.x < 25 || (pick.x > 50 && pick.x < 70);
    EXPECT_EQ(record.Contour, isLeft ? ctLeft : ctRight);
  }
  // Two holes with two sides each.
  EXPECT_EQ(walls, 4);
}
