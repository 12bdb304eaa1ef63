#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <random>

#include "host/drawing/representation.h"
#include "host/features/undo.h"
#include "host/modeler/operators.h"
#include "tests/views/plate.h"
#include "tests/views/saved.h"

namespace {

using Items = std::vector<QORIDrawItem_var>;

Items ToVector(const QORListValQORIDrawItem_var& list) { return {list.begin(), list.end()}; }

QORListPtrQOREdge EdgesOf(const QORIDrawItem_var& item) {
  const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
  return edges ? *edges : QORListPtrQOREdge();
}

// The item that shows this very edge, which comes first.
QORIDrawItem_var ItemOf(const QORIView_var& view, const QOREdge_var& edge) {
  QORListValQORIDrawItem_var items;
  Sheet::HlrOf(view)->GetItemsOfCell(edge, nullptr, items);
  return items.Size() ? items[1] : nullptr;
}

// The rim of a hole in the top of the plate.
QOREdge_var RimAt(const QORBody_var& body, double x, double y) {
  const QORListValQORBaseUnknown_var edges = body->ListEdges();
  for (const QOREdge_var edge : edges)
    if (const QORCircle_var circle = edge->GetCurve(); circle && circle->GetCenter().DistanceTo({x, y, 10}) < 1e-6)
      return edge;
  return nullptr;
}

double RadiusOf(const QORIDrawItem_var& item) {
  const IDMCircle2D_var circle = item;
  double centre[2], radius = -1;
  if (circle) circle->GetCircleData(centre, &radius);
  return radius;
}

}  // namespace

TEST(GeneratedView, TellsWhereEachLineComesFrom) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var views[] = {sheet.Show(plate.GetRoot(), Sheet::Top()), sheet.Show(plate.GetRoot(), Sheet::Front())};
  const QORBody_var body = plate.GetBody();
  for (const QORIView_var& view : views) {
    const QORIHlrView_var hlr = Sheet::HlrOf(view);
    for (const QOREdge_var edge : body->ListEdges()) {
      if (edge->GetSmoothness() == QOREdge::Seam) continue;
      const QORIDrawItem_var item = ItemOf(view, edge);
      ASSERT_TRUE(item) << edge->GetLabel();
      EXPECT_EQ(EdgesOf(item)[1], edge);
      EXPECT_EQ(item->GetBody(), body);
      EXPECT_EQ(item->GetTool(), plate.tool);
      EXPECT_EQ(item->GetProduct(), plate.GetRoot());
      QORListPtrQORFace faces;
      item->GetFaces(faces);
      EXPECT_GE(faces.Size(), 2);
      QORListValQORIDrawItem_var ofFace;
      hlr->GetItemsOfCell(faces[1], plate.GetRoot(), ofFace);
      EXPECT_TRUE(ofFace.Locate(item));
    }
    for (const QORIDrawItem_var& item : ToVector(Sheet::ItemsOf(view))) {
      QORListPtrQORFace faces;
      item->GetFaces(faces);
      EXPECT_TRUE(faces.Size() || item->GetVertex());
      EXPECT_EQ(QORIDrwEltInView_var(item)->GetParentView(), view);
    }
  }
  // The far rim of a hole lies behind the near one: both items tell both.
  const QORIDrawItem_var rim = ItemOf(views[0], RimAt(body, 25, 30));
  EXPECT_EQ(EdgesOf(rim).Size(), 2);
  EXPECT_EQ(rim->GetFeature(), plate.left);

  QORListValQORIDrawItem_var ofHole;
  Sheet::HlrOf(views[1])->GetItemsOfElement(plate.right, ofHole);
  EXPECT_EQ(ofHole.Size(), 4);  // two rims seen edge-on, and two silhouettes
  const std::unique_ptr<QOR2DBoundingBox> box(Sheet::HlrOf(views[1])->GetBox());
  ASSERT_TRUE(box);
  EXPECT_EQ(box->xmax, 100);
  EXPECT_EQ(box->ymax, 10);
}

TEST(GeneratedView, FollowsItsPartWithTheSameItems) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrawItem_var left = ItemOf(top, RimAt(plate.GetBody(), 25, 30));
  const QORIDrawItem_var right = ItemOf(top, RimAt(plate.GetBody(), 70, 30));
  const Items before = ToVector(Sheet::ItemsOf(top));
  const int rightTag = right->GetGeometry()->GetTag();

  Plate::SetDiameter(plate.left, 16);
  EXPECT_FALSE(QORISpecObject_var(top)->IsUpToDate(nullptr));
  EXPECT_EQ(Sheet::Update(top), 0);
  EXPECT_TRUE(QORISpecObject_var(top)->IsUpToDate(nullptr));
  EXPECT_EQ(RadiusOf(left), 8);
  EXPECT_EQ(ItemOf(top, RimAt(plate.GetBody(), 25, 30)), left);
  EXPECT_EQ(ToVector(Sheet::ItemsOf(top)), before);
  EXPECT_EQ(right->GetGeometry()->GetTag(), rightTag);  // untouched, so nobody who reads it has to look again

  // A removed hole takes its lines along, and no others.
  const std::size_t count = before.size();
  QORDeleteFeature(plate.right);
  EXPECT_EQ(Sheet::Update(top), 0);
  EXPECT_TRUE(Sheet::IsGone(right));
  EXPECT_FALSE(Sheet::IsGone(left));
  EXPECT_EQ(ToVector(Sheet::ItemsOf(top)).size(), count - 2);
}

TEST(GeneratedView, KeepsTheItemsOfAnEdgeThatWasCut) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  // Lines of the plate's front edge, at the top.
  const auto find = [&](double x) {
    const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
    for (const QOREdge_var edge : edges) {
      const QORCurve_var curve = edge->GetTrimmedCurve();
      const QORMathPoint start = curve->EvalPoint(curve->GetLimits().GetLow()),
                         end = curve->EvalPoint(curve->GetLimits().GetHigh());
      if (std::max(start.y, end.y) < 1e-6 && std::min(start.z, end.z) > 10 - 1e-6 && (start.x - x) * (end.x - x) < 0)
        return ItemOf(top, edge);
    }
    return QORIDrawItem_var();
  };
  const QORIDrawItem_var whole = find(10);
  const auto cutAt = [](double from, double to) {
    return std::vector<double>{from, -5, 1, to, -5, 1, to, 5, 1, from, 5};
  };
  const QORISpecObject_var slot =
      QORPartBuilder::AddPad(plate.tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 1, 0, 1, 1, 1}, 10, 1);
  QORFields(slot).SetReals("Profile", cutAt(40, 50));
  Sheet::Update(top);
  const QORIDrawItem_var left = find(10), right = find(90);
  EXPECT_TRUE(left == whole || right == whole);
  for (const auto& [from, to] : {std::pair(30, 45), std::pair(60, 80), std::pair(20, 25)}) {
    QORFields(slot).SetReals("Profile", cutAt(from, to));
    Sheet::Update(top);
    EXPECT_EQ(find(10), left) << from;
    EXPECT_EQ(find(90), right) << from;
  }
  QORDeleteFeature(slot);
  Sheet::Update(top);
  const QORIDrawItem_var joined = find(50);
  EXPECT_TRUE(joined && (joined == left || joined == right));
}

// The rim of a boss is cut by a rib, and once more where its cylinder happens to start. Both arcs are one edge.
TEST(GeneratedView, KeepsBothPiecesOfARimThatARibCuts) {
  const Plate plate;
  const Sheet sheet;
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 48, 45, 8}, 20);
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {10, 43, 1, 48, 43, 1, 48, 47, 1, 10, 47}, 10);
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const Items before = ToVector(Sheet::ItemsOf(top));
  for (const double diameter : {16, 18}) {
    Plate::SetDiameter(plate.left, diameter);
    EXPECT_EQ(Sheet::Update(top), 0);
    EXPECT_EQ(ToVector(Sheet::ItemsOf(top)), before);
  }
  const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
  for (const QOREdge_var edge : edges) {
    QORListValQORIDrawItem_var items;
    Sheet::HlrOf(top)->GetItemsOfCell(edge, plate.GetRoot(), items);
    EXPECT_TRUE(items.Size() > 0 || edge->GetSmoothness() == QOREdge::Seam) << edge->GetLabel();
  }
}

TEST(GeneratedView, ChangesNothingWhenNothingChanged) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORGeoFactory_var geometry = QORIDrwAccessContainer_var(sheet.GetContainer())->GetGeoFactory();
  const auto countChanges = [&sheet] {
    QORListValQORBaseUnknown_var members;
    sheet.GetContainer()->ListMembers("", members);
    int changes = 0;
    for (const QORBaseUnknown_var& member : members) changes += QORFeatureProbe::GetModificationCount(member);
    return std::pair(members.Size(), changes);
  };
  Plate::SetDiameter(plate.left, 14);
  Sheet::Update(view);
  const int objects = QORModelerProbe::GetObjectCount(geometry);
  const auto changes = countChanges();
  const std::string saved = Save(view);
  Sheet::Update(view);
  QORUpdateContainer(sheet.GetContainer());
  QORISpecObject_var(Sheet::HlrOf(view))->Build();
  EXPECT_EQ(QORModelerProbe::GetObjectCount(geometry), objects);
  EXPECT_EQ(countChanges(), changes);
  EXPECT_EQ(Save(view), saved);

  // Neither does it collect what it no longer shows.
  for (const double diameter : {10.0, 12.0, 14.0}) {
    Plate::SetDiameter(plate.left, diameter);
    Sheet::Update(view);
  }
  EXPECT_EQ(QORModelerProbe::GetObjectCount(geometry), objects);
  EXPECT_EQ(Save(view), saved);
}

TEST(GeneratedView, StaysAsItIsWhileItsPartIsClosed) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrawItem_var rim = ItemOf(top, RimAt(plate.GetBody(), 25, 30));
  const std::string saved = Save(top);
  const QORIProduct_var product = plate.GetRoot();
  int stamp = 0;
  EXPECT_EQ(top->GetGenerationData()->GetProductStamp(product, &stamp), S_OK);

  plate.document->Close();
  QORISpecObject_var(top)->SetUpToDate(0);
  EXPECT_TRUE(QORISpecObject_var(Sheet::HlrOf(top))->IsUpToDate(nullptr));
  EXPECT_EQ(Sheet::Update(top), 0);
  EXPECT_EQ(QORISpecObject_var(Sheet::HlrOf(top))->Build(), 0);
  EXPECT_EQ(RadiusOf(rim), 6);
  EXPECT_EQ(EdgesOf(rim).Size(), 0);
  int there = 0;
  EXPECT_EQ(top->GetGenerationData()->GetProductStamp(product, &there), S_OK);
  EXPECT_EQ(there, stamp);

  plate.document->Load();
  EXPECT_EQ(Sheet::Update(top), 0);
  EXPECT_EQ(Save(top), saved);
  EXPECT_EQ(ItemOf(top, RimAt(plate.GetBody(), 25, 30)), rim);
  Plate::SetDiameter(plate.left, 9);
  EXPECT_EQ(Sheet::Update(top), 0);
  EXPECT_EQ(RadiusOf(rim), 4.5);
}

TEST(GeneratedView, ShowsItsLinesAgainAfterItWasAskedForThemWhileItsDrawingWasClosed) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const int count = Sheet::ItemsOf(top).Size();
  QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
  document->Close();
  document->Load();
  const QORIHlrView_var lines = Sheet::HlrOf(top);
  const auto countItems = [&] {
    QORListValQORIDrawItem_var all, ofHole;
    lines->GetItems(all);
    lines->GetItemsOfElement(plate.left, ofHole);
    return std::pair(all.Size(), ofHole.Size());
  };
  document->Close();
  EXPECT_EQ(countItems(), std::pair(0, 0));
  document->Load();
  EXPECT_EQ(countItems(), std::pair(count, 2));
}

TEST(GeneratedView, ComesBackWithEachUndoAndRedo) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const std::function<void()> steps[] = {
      [&] { Plate::SetDiameter(plate.left, 17); },
      [&] { plate.AddHole(45, 15, 6); },
      [&] { QORDeleteFeature(plate.right); },
      [&] { top->GetGenerationData()->SetPlane(Sheet::Side()); },
      [&] { QORFields(plate.pad).SetReal("Size", 20); },
  };
  const auto save = [&] { return Save(plate.tool) + Save(top); };
  std::vector<std::string> states{save()};
  for (const auto& step : steps) {
    QORUndoManager::Begin();
    step();
    Sheet::Update(top);
    QORUndoManager::Commit();
    states.push_back(save());
    EXPECT_NE(states.back(), states[states.size() - 2]);
  }
  const std::size_t last = std::size(steps);
  for (std::size_t i = last; i > 0; --i) {
    EXPECT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(save(), states[i - 1]) << "undo " << i;
  }
  Sheet::Update(top);  // finds everything as it should be
  EXPECT_EQ(save(), states[0]);
  for (std::size_t i = 1; i <= last; ++i) {
    EXPECT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(save(), states[i]) << "redo " << i;
  }
}

TEST(GeneratedView, ShowsTheCurvesThatFeaturesOffer) {
  const Plate plate;
  const QORISpecObject_var feature = QORFields(plate.tool).Make("Features", "PrtUserFeature");
  QORFields(feature).SetInt("Key", 100);
  const QORIDrwTmpGeomOnFeat_var curves = feature;
  const QORGeoFactory_var factory = QORCreatePXMContainer(1e-3);
  curves->SetCurve("axis", factory->CreateLine(QORMathPoint(50, 10, 0), QORMathPoint(50, 50, 0)));
  curves->SetCurve("circle", factory->CreateCircle(5, {{50, 30, 10}, {1, 0, 0}, {0, 1, 0}}));
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const auto find = [&](const char* wanted) {
    for (const QORIDrawItem_var& item : ToVector(Sheet::ItemsOf(top))) {
      QORUnicodeString name;
      if (SUCCEEDED(item->GetDescribedFeature(nullptr, nullptr, &name)) && name == wanted) return item;
    }
    return QORIDrawItem_var();
  };
  const QORIDrawItem_var circle = find("circle");
  ASSERT_TRUE(circle);
  EXPECT_EQ(RadiusOf(circle), 5);
  EXPECT_EQ(circle->GetTmpGeomOnFeat(), curves);
  EXPECT_EQ(circle->GetFeature(), feature);
  EXPECT_FALSE(circle->GetVertex() || circle->GetBody());

  const QORPCurve_var line = find("axis")->GetGeometry();
  QORUnicodeString name;
  EXPECT_EQ(curves->Identify(nullptr, Sheet::Top(), line, {50.5, 20}, name), S_OK);
  EXPECT_EQ(name, "axis");
  EXPECT_EQ(curves->Identify(nullptr, Sheet::Top(), line, {52, 20}, name), E_FAIL);

  curves->SetCurve("circle", factory->CreateCircle(7, {{50, 30, 10}, {1, 0, 0}, {0, 1, 0}}));
  curves->SetCurve("axis", nullptr);
  EXPECT_EQ(Sheet::Update(top), 0);
  EXPECT_EQ(find("circle"), circle);
  EXPECT_EQ(RadiusOf(circle), 7);
  EXPECT_FALSE(find("axis"));
}
