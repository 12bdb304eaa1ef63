// The plane in which a dimension between elements of a part has its true size.
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeomServices.h"
#include "tests/analysis/scene.h"
#include "tests/views/plate.h"

namespace {

constexpr const QORMathTransformation* notMoved = nullptr;

struct ReferencePlaneTest : AnalysisTest {
  QORBaseUnknown_var Line(const QORMathPoint& start, const QORMathPoint& end) const {
    return QORBodyBuilder::MakeEdge(part, part->CreateLine(start, end));
  }
  QORBaseUnknown_var Vertex(const QORMathPoint& point) const { return QORBodyBuilder::MakeVertex(part, point); }
  QORBaseUnknown_var Wall(const QORMathPoint& origin, const QORMathDirection& axis) const {
    const QORMathPlane across(origin, Cross(axis, {0.3, 1, 0.7}), Cross(axis, Cross(axis, {0.3, 1, 0.7})));
    QORMathDirection u, v;
    across.GetDirections(u, v);
    return Find<QORFace>(QORBodyBuilder::MakeCylinder(part, {origin, u, v, axis}, 2, 10, "wall"), "wall.1");
  }
};

void ExpectHolds(const QORMathPlane& plane, const QORMathPoint& point, const QORMathVector& normal) {
  EXPECT_LT(Distance(point, plane), 1e-6);
  EXPECT_TRUE(plane.GetNormal().IsParallel(normal))
      << plane.GetNormal().x << ' ' << plane.GetNormal().y << ' ' << plane.GetNormal().z;
}

}  // namespace

TEST_F(ReferencePlaneTest, HoldsBothElements) {
  const QORMathVector x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  const QORBaseUnknown_var circle =
      QORBodyBuilder::MakeEdge(part, part->CreateCircle(3, QORMathPlane({5, 5, 5}, x, y)));
  const struct {
    const char* what;
    QORBaseUnknown_var first, second;
    QORMathVector normal;  // none: there is no plane
  } cases[] = {
      {"two vertices of one height", Vertex({0, 0, 5}), Vertex({4, 4, 5}), z},
      {"two vertices, one above the other", Vertex({1, 1, 0}), Vertex({1, 1, 9}), y},
      {"the same place twice", Vertex({1, 1, 0}), Vertex({1, 1, 0}), {}},
      {"vertex and line", Vertex({0, 0, 5}), Line({0, 0, 0}, {4, 0, 0}), y},
      {"vertex on the line", Vertex({9, 0, 0}), Line({0, 0, 0}, {4, 0, 0}), {}},
      {"vertex and circle", Vertex({9, 5, 0}), circle, y},
      {"lines that cross", Line({0, 0, 0}, {4, 0, 0}), Line({9, 1, 0}, {9, 5, 0}), z},
      {"lines that pass each other", Line({0, 0, 0}, {4, 0, 0}), Line({9, 1, 1}, {9, 5, 1}), {}},
      {"parallel lines", Line({0, 0, 0}, {4, 0, 0}), Line({7, 0, 5}, {5, 0, 5}), y},
      {"line and circle", Line({0, 0, 0}, {4, 0, 0}), circle, z},
      {"parallel axes", Wall({0, 0, 0}, z), Wall({8, 0, 3}, z), y},
      {"one axis twice", Wall({0, 0, 0}, z), Wall({0, 0, 30}, z), {}},
      {"axes that cross", Wall({0, 0, 0}, z), Wall({30, 0, 7}, x), y},
      {"axis and parallel line", Wall({0, 0, 0}, z), Line({0, 6, 0}, {0, 6, 5}), x},
      {"axis and vertex", Wall({0, 0, 0}, z), Vertex({0, 6, 0}), x},
  };
  const QORMathPlane aslant({0, 0, 0}, {1, 2, 0}, {-1, 1, 3});
  const QORMathTransformation turn = QORMathTransformation::Rotation({{1, 2, 3}, QORMathVector(1, -1, 2)}, 0.7);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    for (const auto& [first, second] : {std::pair(each.first, each.second), std::pair(each.second, each.first)}) {
      QORMathPlane plane;
      const HRESULT result = QORAnnGeomServices::GetRefPlane(aslant, first, second, now, plane);
      EXPECT_EQ(result, each.normal.Norm() > 0 ? S_OK : E_FAIL);
      if (FAILED(result)) continue;
      EXPECT_TRUE(plane.GetNormal().IsParallel(each.normal));
      const QORVertex_var vertex = first;
      if (vertex) ExpectHolds(plane, vertex->GetPoint()->GetPoint(), each.normal);
      if (vertex && QORVertex_var(second)) continue;  // two points leave their plane free: the view decides
      QORMathPlane turned;
      ASSERT_EQ(QORAnnGeomServices::GetRefPlane(turn * aslant, first, &turn, second, &turn, now, turned), S_OK);
      EXPECT_TRUE(turned.GetNormal().IsParallel(turn * each.normal));
      EXPECT_LT(Distance(turn * plane.GetOrigin(), turned), 1e-6);
    }
  }
}

TEST_F(ReferencePlaneTest, OfOneElementFacesTheView) {
  QORMathPlane plane;
  const auto get = [&](const QORMathPlane& view, const QORBaseUnknown_var& element) {
    return QORAnnGeomServices::GetRefPlane(view, element, notMoved, now, plane);
  };
  const QORBaseUnknown_var wall = Wall({5, 5, 0}, {0, 0, 1});
  ASSERT_EQ(get(front, wall), S_OK);
  ExpectHolds(plane, {5, 5, 0}, {0, 1, 0});
  EXPECT_EQ(get(top, wall), E_FAIL) << "seen from its end";
  ASSERT_EQ(get(front, Line({0, 0, 5}, {4, 0, 5})), S_OK);
  ExpectHolds(plane, {0, 0, 5}, {0, 1, 0});
  const QORCurve_var twisted = part->CreateSpline({{0, 0, 0}, {5, 1, 0}, {9, -4, 3}, {12, 0, 0}});
  EXPECT_EQ(get(front, QORBodyBuilder::MakeEdge(part, twisted)), S_FALSE);
}

// From above the plate shows the rims of its holes and its sides.
TEST(ReferencePlaneOfItems, IsThatOfWhatTheyShow) {
  const Plate plate;
  const Sheet sheet;
  const QORListValQORIDrawItem_var items = Sheet::ItemsOf(sheet.Show(plate.GetRoot(), Sheet::Top()));
  QORListValQORIDrawItem_var sides, rims;
  for (const QORIDrawItem_var& item : items)
    (QORLine_var(item->GetGeometry()) || QORPLine_var(item->GetGeometry()) ? sides : rims).Append(item);
  ASSERT_GE(sides.Size(), 4);
  ASSERT_GE(rims.Size(), 2);
  for (const QORIDrawItem_var& item : {rims[1], rims[2]}) {
    QORMathPlane plane;
    EXPECT_EQ(QORAnnGeomServices::GetRefPlane(Sheet::Top(), item, notMoved, now, plane), S_OK);
    ExpectHolds(plane, plane.GetOrigin(), {0, 0, 1});
    EXPECT_EQ(QORAnnGeomServices::GetRefPlane(Sheet::Top(), item, sides[1], now, plane), S_OK);
  }
}
