// What an element is, and what a view shows of it.
#include <cmath>
#include <random>

#include "host/modeler/operators.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotable.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"
#include "tests/analysis/scene.h"

using AnnotableTest = AnalysisTest;

// Elements that lie in the view itself need no picked point: a null pointer is passed, and
// GetPoint must then supply a point from the geometry. Each element goes through QORAnnSelection
// and through QORAnnParent, and both must report the same flat type.
TEST_F(AnnotableTest, ElementsOfTheDrawingHaveTheirGeometryAtOnce) {
  const QORI2DWFFactory_var factory = scene.view;
  // The spline reads its points as three x, y pairs: (0, 0), (3, 4) and (6, 0).
  const double centre[] = {1, 2}, major[] = {4, 0}, points[] = {0, 0, 3, 4, 6, 0};
  // Made with new instead of by the factory of the view, yet it must be taken for a circle like
  // any other.
  const auto furtive = QORBaseUnknown_var::Adopt(new QORDftFurtiveCircle(centre, 3, 0, 1));
  const struct {
    QORBaseUnknown_var element;
    QORAnn2DType type;
    // A line gives its start, a circle or an ellipse its centre and a spline its first point,
    // which is why only that row expects (0, 0).
    QORMathPoint2D pick;  // when nobody picked
  } cases[] = {{factory->CreatePoint(centre), d2Point, {1, 2}},
               {scene.Line({1, 2}, {3, 4}), d2Line, {1, 2}},
               {scene.Circle({1, 2}, 3), d2Circle, {1, 2}},
               {factory->CreateEllipse(centre, major, 0.5), d2Ellipse, {1, 2}},
               {factory->CreateSpline(3, points), d2Curve, {0, 0}},
               {furtive, d2Circle, {1, 2}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    QORAnnSelection selection(scene.view, each.element, nullptr, nullptr, AnnPickElement, now);
    EXPECT_EQ(selection.FormatData(), S_OK);
    QORAnnType type;
    QORAnn2DType flat;
    selection.GetType(type, 0);
    selection.Get2DType(flat, 0);
    EXPECT_EQ(type, Type2D);
    EXPECT_EQ(flat, each.type);
    ExpectNear(selection.GetPoint().AsPoint(), each.pick);
    EXPECT_EQ(GetFlat(QORAnnParent(scene.view, each.element, {}, now)).GetGeometryType(), each.type);
  }
  EXPECT_EQ(GetReportCount(), 0);

  QORAnnType type;
  // A sheet is passed where an element is expected; it has no geometry, so the type must stay
  // undefined.
  QORAnnAnnotable(scene.view, QORBaseUnknown_var(scene.sheet), now).GetType(type, 0);
  EXPECT_EQ(type, TypeUndef);
}

// The line runs from (1, 5) to (4, 9) in the front view. Its second coordinate is a height there,
// and the top view looks along it, so both ends fall on y = 0 and only the stretch from x = 1 to x
// = 4 is left.
TEST_F(AnnotableTest, AnElementOfAnotherViewIsSeenByItsPlaceInSpace) {
  const QORIView_var fromFront = NewView(front), fromTop = NewView(top);
  const double start[] = {1, 5}, end[] = {4, 9};
  const QORISpecObject_var line = QORI2DWFFactory_var(fromFront)->CreateLine(start, end);
  // FormatData is not called on purpose of this check: for an element of a drawing the constructor
  // alone must provide types and geometry.
  const QORAnnSelection selection(fromTop, line, nullptr, nullptr, AnnPickElement, now);
  QORAnnType type;
  selection.GetType(type, 0);
  EXPECT_EQ(type, Type2D3D);
  selection.GetType(type, 1);
  EXPECT_EQ(type, Type2D);
  ExpectNear(GetFlat(selection).GetStartPoint(), {1, 0});
  ExpectNear(GetFlat(selection).GetEndPoint(), {4, 0});
}

TEST_F(AnnotableTest, AnEdgeIsWhatTheViewShowsOfIt) {
  const QORBody_var shaft =
      QORBodyBuilder::MakeCylinder(part, {{1, 2, 3}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 5, 20, "c");
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  // These lists count from 1, so corners[1] below is the first vertex.
  const QORListValQORBaseUnknown_var rims = shaft->ListEdges(), edges = box->ListEdges(), corners = box->ListVertices();
  QOREdge_var rim;
  // The conversion gives null for an edge whose curve is no circle. The last circle found stays,
  // and either rim will do because they differ only in height.
  for (const QOREdge_var each : rims)
    if (QORCircle_var(each->GetCurve())) rim = each;
  // The second direction leans by 45 degrees, so the rim is seen neither straight on nor edge-on
  // and becomes an ellipse.
  const QORMathPlane slanted({0, 0, 0}, {1, 0, 0}, {0, 1, 1});
  const struct {
    QORMathPlane plane;
    QORBaseUnknown_var cell;
    QORAnn2DType type;
    // The rim has radius 5: from the top it is a circle of length 2 * 5 * pi, from the front it
    // shrinks to its diameter of 10. With 0 the length is not checked, as for the ellipse and the
    // point.
    double length;
  } cases[] = {{top, rim, d2Circle, 10 * QORPI},
               {front, rim, d2Line, 10},
               {slanted, rim, d2Ellipse, 0},
               {front, corners[1], d2Point, 0}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    const QORMathPoint2D pick(0, 0);
    QORAnnSelection selection(NewView(each.plane), each.cell, nullptr, &pick, AnnPickElement, now);
    ASSERT_EQ(selection.FormatData(), S_OK);
    const QORAnn2DGeometry shown = GetFlat(selection);
    EXPECT_EQ(shown.GetGeometryType(), each.type);
    double length = 0;
    shown.GetObject()->GetLength(length);
    if (each.length > 0) {
      EXPECT_NEAR(length, each.length, 1e-9);
    }
  }

  // Each edge of a box is a line of its length, or a point where it is looked at end-on.
  double sum = 0;
  int points = 0;
  for (const QORBaseUnknown_var& edge : edges) {
    const QORMathPoint2D pick(0, 0);
    QORAnnSelection selection(NewView(top), edge, nullptr, &pick, AnnPickElement, now);
    ASSERT_EQ(selection.FormatData(), S_OK);
    // Starts at 0 for each edge, so that one seen as a point cannot add the length of the edge
    // before it.
    double length = 0;
    GetFlat(selection).GetObject()->GetLength(length);
    sum += length;
    points += GetFlat(selection).GetGeometryType() == d2Point;
  }
  // Four edges of 10 and four of 20 lie flat and keep their length, 120 in all. The four upright
  // ones of 30 are the points counted below.
  EXPECT_NEAR(sum, 4 * 10 + 4 * 20, 1e-9);
  EXPECT_EQ(points, 4);
}

// Wherever an instance stands in its assembly, and however the view looks at it: what counts is how the two stand to
// each other.
TEST_F(AnnotableTest, AMovedInstanceShowsWhatThePartShows) {
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  const QORBody_var shaft =
      QORBodyBuilder::MakeCylinder(part, {{1, 2, 3}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 5, 20, "c");
  QORListValQORBaseUnknown_var cells;
  // ListCells adds to the list instead of replacing it, so the vertices and edges of both bodies
  // come together in one.
  for (const QORBody_var& body : {box, shaft})
    for (const int dimension : {0, 1}) body->ListCells(dimension, cells);
  // A fixed seed repeats the same sequence on each run, so a failure can be reproduced with the
  // same build.
  std::mt19937 random(1);
  const auto any = [&random] { return std::uniform_real_distribution<double>(-1, 1)(random); };
  const auto anyVector = [&] { return QORMathVector(any(), any(), any()); };
  // A turn of up to 3 radians either way about an arbitrary axis, combined with a shift of up to
  // 100 along each coordinate.
  const auto anyPlace = [&] {
    const QORMathLine axis(QORMathPoint() + 100 * anyVector(), anyVector());
    return QORMathTransformation::Rotation(axis, 3 * any()) * QORMathTransformation({}, 100 * anyVector());
  };
  for (int i = 0; i < 40; ++i) {
    const QORMathPlane plane(QORMathPoint() + 50 * anyVector(), anyVector(), anyVector());
    const QORMathTransformation assembly = anyPlace(), alignment = anyPlace();
    const QORMathPoint2D pick(30 * any(), 30 * any());
    // The remainder runs from 0 to Size() - 1, and the list counts from 1. Once all cells have had
    // their turn, they come again with other planes and picks.
    const QORBaseUnknown_var cell = cells[i % cells.Size() + 1];
    QORAnnSelection alone(NewView(plane), cell, nullptr, &pick, AnnPickElement, now);
    // The plane is moved by the assembly first and by the alignment second, just as the instance
    // is. Cell and view thus stand to each other as they do for alone, and the same pick fits
    // both.
    QORAnnSelection placed(NewView(alignment * (assembly * plane)), cell, nullptr, &pick, AnnPickElement, now);
    // Both transformations must be set before FormatData, which works out what the view shows from
    // them.
    placed.SetAssemblyTransfo(assembly);
    placed.SetAlignedTransfo(alignment);
    ASSERT_EQ(alone.FormatData(), S_OK);
    ASSERT_EQ(placed.FormatData(), S_OK);
    EXPECT_EQ(GetFlat(alone).GetGeometryType(), GetFlat(placed).GetGeometryType());
    ExpectNear(GetFlat(alone).GetStartPoint(), GetFlat(placed).GetStartPoint(), 1e-6);
    ExpectNear(GetFlat(alone).GetEndPoint(), GetFlat(placed).GetEndPoint(), 1e-6);

    // The pick is as far from it, too.
    const auto distanceOf = [](const QORAnnSelection& selection) {
      QORAnnListing listing;
      EXPECT_EQ(QORAnnOperator3D2D(&selection).ListGeometry(listing), S_OK);
      return listing.distance;
    };
    EXPECT_NEAR(distanceOf(alone), distanceOf(placed), 1e-6);
    // Comparing the two selections alone would miss an error that both share, so the distance is
    // also measured independently in the view.
    EXPECT_NEAR(distanceOf(alone), GetFlat(alone).GetObject()->DistanceWithPoint(pick), 1e-6);
  }
}

// The edge goes from the origin to (0, 6, 8) and is 10 long. The view from the top drops the
// height and shows 6 of it, while the slanted plane contains the edge and must show all 10.
TEST_F(AnnotableTest, TheTrueSizeIsMeasuredInItsOwnPlane) {
  // The second direction has length 5 and must be normalized: (0, 6, 8) along (0, 0.6, 0.8) gives
  // 3.6 + 6.4 = 10.
  const QORMathPlane slanted({0, 0, 0}, {1, 0, 0}, {0, 3, 4});
  const QOREdge_var edge = QORBodyBuilder::MakeEdge(part, part->CreateLine({0, 0, 0}, QORMathPoint(0, 6, 8)));
  const QORMathPoint2D pick(0, 0);
  QORAnnSelection selection(NewView(top), edge, nullptr, &pick, AnnPickElement, now);
  selection.SetTrueDimPlane(slanted);
  ASSERT_EQ(selection.FormatData(), S_OK);
  QORAnn2DGeometry shown, trueSize;
  // Index 0 is what the view shows, index 1 the geometry in the plane of the true size.
  selection.Get2DGeometry(shown, 0);
  selection.Get2DGeometry(trueSize, 1);
  ExpectNear(shown.GetEndPoint(), {0, 6});
  ExpectNear(trueSize.GetEndPoint(), {0, 10});
}

TEST_F(AnnotableTest, PiecesOfASplitEdgeAreOneAgain) {
  const auto edge = [this](const QORCurve_var& curve) {
    return QORBaseUnknown_var(QORBodyBuilder::MakeEdge(part, curve));
  };
  const QORMathPlane plane;
  std::vector<QORMathPoint> points;
  for (int i = 0; i <= 8; ++i) points.push_back({5.0 * i, 5 * std::sin(i), 0});
  const QORCurve_var wave = part->CreateSpline(points);
  // The reference length is taken from the curve before it is split. The wave lies flat at z = 0,
  // so the view from the top does not shorten it.
  const double whole = QORDynCreateMassProperties1D(wave, wave->GetLimits().GetLow(), wave->GetLimits().GetHigh());
  const QORCrvLimits limits = wave->GetLimits();
  const QORCrvParam middle = 0.5 * (limits.GetLow() + limits.GetHigh());
  // Each piece needs a copy of its own, since SetLimits changes the curve it is called on and wave
  // would otherwise lose its full range.
  const QORCurve_var left = QORCloneManager::Copy(wave, part), right = QORCloneManager::Copy(wave, part);
  left->SetLimits({limits.GetLow(), middle});
  right->SetLimits({middle, limits.GetHigh()});
  // The tip keeps only the last thousandth of the parameter range, so little that its bend can
  // hardly be told from that of an arc.
  const QORCrvParam nearEnd = limits.GetLow() + 0.999 * (limits.GetHigh() - limits.GetLow());
  const QORCurve_var most = QORCloneManager::Copy(wave, part), tip = QORCloneManager::Copy(wave, part);
  most->SetLimits({limits.GetLow(), nearEnd});
  tip->SetLimits({nearEnd, limits.GetHigh()});
  struct Case {
    const char* what;
    QORListValQORBaseUnknown_var edges;
    QORAnn2DType type;
    double length;
  };
  // The pieces of the line and of the free-form curve are listed back to front, so joining must
  // not depend on their order. The lines with a gap are both 4 long: a result of 4 means that one
  // was taken alone, whereas joining them across the gap would give 9.
  const Case cases[] = {
      {"halves of a circle",
       {edge(part->CreateCircle(5, plane, 0, QORPI)), edge(part->CreateCircle(5, plane, QORPI, QOR2PI))},
       d2Circle,
       10 * QORPI},
      {"parts of a line",
       {edge(part->CreateLine({4, 0, 0}, QORMathPoint(9, 0, 0))),
        edge(part->CreateLine({0, 0, 0}, QORMathPoint(4, 0, 0)))},
       d2Line,
       9},
      {"lines with a gap: the first alone",
       {edge(part->CreateLine({5, 0, 0}, QORMathPoint(9, 0, 0))),
        edge(part->CreateLine({0, 0, 0}, QORMathPoint(4, 0, 0)))},
       d2Line,
       4},
      {"parts of a free-form curve", {edge(right), edge(left)}, d2Curve, whole},
      {"one so short that it looks like an arc", {edge(tip), edge(most)}, d2Curve, whole}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    const QORMathPoint2D pick(0, 0);
    // The whole list is handed over together with the index 1, which names the piece that was
    // picked.
    QORAnnSelection selection(NewView(top), each.edges, 1, &pick, AnnPickElement, now);
    ASSERT_EQ(selection.FormatData(), S_OK);
    EXPECT_EQ(GetFlat(selection).GetGeometryType(), each.type);
    double length = 0;
    GetFlat(selection).GetObject()->GetLength(length);
    EXPECT_NEAR(length, each.length, 1e-5);
  }
}

// The points and curves are passed as they come from the part, without the MakeEdge that other
// tests use. The line climbs to z = 3 and is still a line from the top; circle and ellipse lie
// flat and keep their type.
TEST_F(AnnotableTest, CurvesOfTheModelerNeedNoEdge) {
  const QORMathPlane plane;
  const std::pair<QORBaseUnknown_var, QORAnn2DType> cases[] = {
      {part->CreatePoint({1, 2, 3}), d2Point},
      {part->CreateLine({0, 0, 0}, QORMathPoint(1, 2, 3)), d2Line},
      {part->CreateCircle(4, plane), d2Circle},
      {part->CreateEllipse(4, 2, plane), d2Ellipse},
      {part->CreateSpline({{0, 0, 0}, {5, 1, 0}, {9, -4, 3}, {12, 0, 0}}), d2Curve}};
  for (const auto& [curve, type] : cases) {
    const QORMathPoint2D pick(0, 0);
    QORAnnSelection selection(NewView(top), curve, nullptr, &pick, AnnPickElement, now);
    EXPECT_EQ(selection.FormatData(), S_OK);
    EXPECT_EQ(GetFlat(selection).GetGeometryType(), type);
  }
}

TEST_F(AnnotableTest, WhatIsGoneShowsNothing) {
  // The edge gets a container of its own, which can be closed halfway through the test while the
  // part of the fixture stays open.
  const QORGeoFactory_var closing = QORCreatePXMContainer(0.001);
  const QORBaseUnknown_var edge =
      QORBodyBuilder::MakeEdge(closing, closing->CreateLine({0, 0, 0}, QORMathPoint(1, 2, 3)));
  const QORIView_var view = NewView(top);
  const QORMathPoint2D pick(0, 0);
  QORAnnSelection selection(view, edge, nullptr, &pick, AnnPickElement, now);
  QORAnnParent parent(view, edge, {}, now);
  // Only the parent is formatted while the edge still exists. The selection waits until the
  // container is closed, so its first attempt already finds nothing.
  EXPECT_EQ(parent.FormatData(), S_OK);
  EXPECT_EQ(GetFlat(parent).GetGeometryType(), d2Line);
  QORClosePXMContainer(closing);
  EXPECT_EQ(selection.FormatData(), E_FAIL);
  // Unlike the selection, a parent whose element has gone still reports success, but its geometry
  // must be undefined again and not the line found before.
  EXPECT_EQ(parent.FormatData(), S_OK);
  EXPECT_EQ(GetFlat(parent).GetGeometryType(), d2Undef);
  EXPECT_EQ(QORAnnSelection(view, QORBaseUnknown_var(), nullptr, &pick, AnnPickElement, now).FormatData(), E_FAIL);
}

TEST_F(AnnotableTest, AFreeFormFaceCountsAsWhatItIs) {
  // The ring starts at (10, 0), and the 64 announces the 64 x, y pairs that the loop appends. They
  // are 5.625 degrees apart on a circle of radius 10, and the last one closes the ring at the
  // start.
  QORRawColldouble ring{10, 0, 4, 64};
  for (int i = 1; i <= 64; ++i) {
    ring.Append(10 * std::cos(i * QORPI / 32));
    ring.Append(10 * std::sin(i * QORPI / 32));
  }
  const QORBody_var tube = QORBodyBuilder::MakePad(part, QORMathPlane(), ring, 30, "tube");
  const QORGeoFactory_var drawing = QORIDrwAccessContainer_var(scene.GetContainer())->GetGeoFactory();
  const int before = QORModelerProbe::GetObjectCount(drawing);
  auto annotable = std::make_unique<QORAnnAnnotable>(NewView(front), Find<QORFace>(tube, "tube.1"), now);
  const QORAnnAnnotable copy = *annotable;
  // The original is destroyed before the first question, so the copy must answer without relying
  // on anything that the original owned.
  annotable.reset();
  QORAnnSurfType type;
  copy.GetSurfType(type);
  EXPECT_EQ(type, stCylinder);
  const QORCylinder_var cylinder = copy.GetCanonicalGeometry(-1, 1);
  ASSERT_TRUE(cylinder);
  // The face only follows a curve through points of the circle, hence a tolerance wider than
  // rounding alone would need.
  EXPECT_NEAR(cylinder->GetRadius(), 10, 1e-3);
  QORAnnViewing viewing;
  copy.GetOrientation(viewing);
  EXPECT_EQ(viewing, vwAxisInPlane);
  // Counted while the cylinder and the copy are still held: even then the analysis may not have
  // left an additional object in the drawing.
  EXPECT_EQ(QORModelerProbe::GetObjectCount(drawing), before);
}

TEST_F(AnnotableTest, AnalysesLeaveNothingBehind) {
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  // With a cylinder, a cone, a torus and a free-form profile, about the y axis.
  const QORBody_var shaft = QORBodyBuilder::MakeShaft(
      part, QORMathPlane(), {0, 0, 1, 10, 0, 1, 10, 5, 1, 8, 9, 2, 6, 11, 8, 13, 4, 2, 7, 15, 5, 16, 1, 0, 20}, QOR2PI,
      "shaft");
  QORListValQORBaseUnknown_var cells;
  for (const QORBody_var& body : {box, shaft})
    for (const int dimension : {0, 1, 2}) body->ListCells(dimension, cells);
  // The view is made before the objects are counted, so whatever it needs itself belongs to the
  // starting count.
  const QORIView_var view = NewView(top);
  const QORGeoFactory_var drawing = QORIDrwAccessContainer_var(scene.GetContainer())->GetGeoFactory();
  const int inPart = QORModelerProbe::GetObjectCount(part), inDrawing = QORModelerProbe::GetObjectCount(drawing);
  for (int i = 0; i < 1000; ++i) {
    const QORMathPoint2D pick(i % 10, i % 7);
    // The selection is a temporary and is gone at the end of the statement. Its result does not
    // matter here, only what remains in the two factories after 1000 rounds.
    QORAnnSelection(view, cells[i % cells.Size() + 1], nullptr, &pick, AnnPickElement, now).FormatData();
  }
  EXPECT_EQ(QORModelerProbe::GetObjectCount(part), inPart);
  EXPECT_EQ(QORModelerProbe::GetObjectCount(drawing), inDrawing);
}

// ---------------------------------------------------------------------------------------------------------- The cache

TEST_F(AnnotableTest, TheLastThreePicksAreRemembered) {
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  const QORListValQORBaseUnknown_var edges = box->ListEdges();
  // The normal of this plane points along (6, -3, 1), parallel to no edge of the box. Each edge is
  // therefore seen as a line and none as a point.
  const QORIView_var view = NewView(QORMathPlane({0, 0, 0}, {1, 2, 0}, {0, 1, 3}));
  const QORMathPoint2D pick(0, 0);
  const auto pickEdge = [&](int index) {
    return QORAnnSelection(view, edges[index], nullptr, &pick, AnnPickElement, now);
  };
  // Four picks for three places: the fourth pushes out the first.
  for (int i = 1; i <= 4; ++i) EXPECT_EQ(pickEdge(i).FormatData(), S_OK);
  for (int i = 1; i <= 4; ++i) {
    // A new selection that is never formatted, so any geometry it has can only come from the
    // cache. The failed search for the first pick must not push out the other three either.
    QORAnnSelection again = pickEdge(i);
    EXPECT_EQ(QORAnnAnnotable::_AnnotableCache.FindSelection(again), i == 1 ? E_FAIL : S_OK);
    EXPECT_EQ(GetFlat(again).GetGeometryType(), i == 1 ? d2Undef : d2Line);
  }
  // Another place, another point or another meaning is another pick.
  const QORMathPoint2D beside(1, 0);
  // All three variants start from edge 4, which is still in the cache, and differ from the stored
  // pick in one thing each. A hit would mean that this one thing is not compared.
  QORAnnSelection moved = pickEdge(4), axis = pickEdge(4);
  QORAnnSelection elsewhere(view, edges[4], nullptr, &beside, AnnPickElement, now);
  moved.SetAssemblyTransfo(QORMathTransformation({}, {0, 0, 1}));
  axis.SetInfo(AnnPickAxis, 0);
  for (QORAnnSelection* other : {&moved, &elsewhere, &axis})
    EXPECT_EQ(QORAnnAnnotable::_AnnotableCache.FindSelection(*other), E_FAIL);
}

TEST_F(AnnotableTest, ASilhouetteIsRememberedForItsFacesAndItsView) {
  const QORBody_var shaft =
      QORBodyBuilder::MakeCylinder(part, {{1, 2, 3}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 5, 20, "c");
  const QORBaseUnknown_var side = Find<QORFace>(shaft, "c.1"), cap = Find<QORFace>(shaft, "c.0");
  QORAnnAnnotableCache cache;
  QORBody_var found;
  // The second entry stores a null body, which records that these faces have no silhouette in this
  // plane.
  cache.StoreProjection({side, cap}, front, shaft);
  cache.StoreProjection({cap}, front, nullptr);
  EXPECT_EQ(cache.FindProjection({side, cap}, front, found), S_OK);
  ASSERT_TRUE(found);
  // What comes back is a body other than the one stored, yet it lives in the same factory.
  EXPECT_FALSE(found == shaft);
  EXPECT_EQ(found->GetFactory(), part);
  // The faces are compared in their order, so the same two the other way round are not found.
  EXPECT_EQ(cache.FindProjection({cap, side}, front, found), E_FAIL);
  EXPECT_EQ(cache.FindProjection({side, cap}, top, found), E_FAIL);
  EXPECT_EQ(cache.FindProjection({}, front, found), E_FAIL);
  // Success with a null body differs from E_FAIL: the first spares the caller a new calculation,
  // the second asks for one.
  EXPECT_EQ(cache.FindProjection({cap}, front, found), S_OK);
  EXPECT_FALSE(found) << "it is known that there is none";
  // Five more entries, each for a plane at another height, make seven in all, which is more than
  // the cache keeps.
  for (int i = 1; i <= 5; ++i)
    cache.StoreProjection({side}, QORMathPlane({0, 0, 1.0 * i}, {1, 0, 0}, {0, 1, 0}), nullptr);
  EXPECT_EQ(cache.FindProjection({side, cap}, front, found), E_FAIL) << "the oldest made room";
}
