// What somebody picks on a part that is annotated in planes of its own: its faces and rims.
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "host/modeler/places.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"

namespace {

enum Dimension { Edges = 1, Faces = 2 };

struct PickedCell {
  Dimension dimension;
  QORMathPoint point;
};

class PickedPart : public testing::Test {
 protected:
  QORIView_var NewPlane(const QORMathPlane& plane) const {
    return QORDrawingServices::New3DView(tool->GetFeatContainer(), plane);
  }
  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool)->GetBody(); }
  QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(document); }
  QORCell_var Find(const PickedCell& pick) const {
    QORListValQORBaseUnknown_var cells;
    GetBody()->ListCells(pick.dimension, cells);
    for (const QORCell_var cell : cells)
      if (QORCellPlace::GetDistance(pick.point, cell) < 1e-6) return cell;
    ADD_FAILURE() << "nothing at " << pick.point.x << ' ' << pick.point.y << ' ' << pick.point.z;
    return nullptr;
  }
  QORIDrwDimDimension_var Measure(QORDrwDimType kind, const QORIView_var& view, const std::vector<PickedCell>& picks,
                                  const QORMathPoint2D& place) const {
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const PickedCell& pick : picks) {
      QORMathPoint2D seen;
      QORDrwCoordConverter(view).SpaceToView(pick.point, seen);
      owner.push_back(std::make_unique<QORAnnSelection>(view, QORBRepDecodeCellInBody(Find(pick), GetBody()), GetRoot(),
                                                        &seen, AnnPickElement, QORAnnConfiguration::AnnGvqConfig));
      owner.back()->FormatData();
      selections.Append(owner.back().get());
    }
    return QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure,
                                                     DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                     false);
  }
  // A tolerance frame whose leader ends on the cell.
  QORIDrwEltWithLeader_var PointAt(const QORIView_var& view, const PickedCell& pick) const {
    QORMathPoint2D tip;
    QORDrwCoordConverter(view).SpaceToView(pick.point, tip);
    const QORIDrwEltWithLeader_var frame = QORDrwGDTFactory(view).CreateGDT(tip.x, tip.y);
    EXPECT_EQ(frame->GetLeader(1)->SetPointedElement(QORDrwConnectorFactory::CreateDrwConnector(
                  QORISpecObject_var(view)->GetFeatContainer(), GetRoot(), Find(pick), GetBody(), view)),
              S_OK);
    return frame;
  }

  QORDocument* const document = QORPartBuilder::CreatePart("Picked part");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
};

// The plane runs through the bore, and so cuts each flat face into two pieces.
TEST_F(PickedPart, HasTheThicknessOfARingWhereverItsLineIsPut) {
  const QORISpecObject_var disc = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 80}, 20);
  QORPartBuilder::AddHole(tool, {10, 0, 50}, {0, 0, -1}, 40, 50);
  const QORIView_var front = NewPlane(Sheet::Front());
  std::vector<QORIDrwDimDimension_var> all;
  for (const double picked : {-70.0, 70.0})
    for (const double placed : {-95.0, 95.0}) {
      all.push_back(
          Measure(DrwDimDistance, front, {{Faces, {picked, 10, 0}}, {Faces, {picked, 10, 20}}}, {placed, 10}));
      ASSERT_TRUE(all.back()) << "picked at " << picked << ", placed at " << placed;
      EXPECT_NEAR(all.back()->GetValue()->GetValue(), 20, 1e-6);
    }
  // A length is that of the piece that was picked.
  const QORIDrwDimDimension_var left = Measure(DrwDimLength, front, {{Faces, {-70, 10, 20}}}, {-40, 30}),
                                right = Measure(DrwDimLength, front, {{Faces, {70, 10, 20}}}, {50, 30});
  ASSERT_TRUE(left && right);
  QORFields(disc).SetReals("Size", {25});
  ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  for (const QORIDrwDimDimension_var& thickness : all) EXPECT_NEAR(thickness->GetValue()->GetValue(), 25, 1e-6);
  EXPECT_NEAR(left->GetValue()->GetValue(), 70, 1e-6);
  EXPECT_NEAR(right->GetValue()->GetValue(), 50, 1e-6);
}

// A square pin points at one of the corners of a plate, 10 mm before it.
TEST_F(PickedPart, IsMeasuredFromItsNearestCornerHoweverManyItHas) {
  constexpr int corners = 48;
  constexpr double radius = 50, thickness = 5;
  const auto at = [](double distance, int corner) {
    return QORMathPoint2D(distance, 0).Rotated({}, QOR2PI * corner / corners);
  };
  const auto outline = [](const std::vector<QORMathPoint2D>& points) {
    constexpr double line = 1;
    QORRawColldouble profile;
    for (const QORMathPoint2D& point : points) {
      if (profile.Size()) profile.Append(line);
      profile.Append({point.x, point.y});
    }
    return profile;
  };
  std::vector<QORMathPoint2D> plate;
  for (int i = 0; i < corners; ++i) plate.push_back(at(radius, i));
  QORPartBuilder::AddPad(tool, {}, outline(plate), thickness);
  for (const int corner : {0, 12, 24, 36}) {
    const QORMathPoint2D tip = at(radius + 10, corner);
    const QORMathVector2D out = 0.1 * (tip - QORMathPoint2D()), across(-out.y, out.x);
    const QORISpecObject_var pin = QORPartBuilder::AddPad(
        tool, {}, outline({tip, tip + out - across, tip + 2 * out, tip + out + across}), thickness);
    const QORMathPoint2D middle = tip + out;
    const QORIDrwDimDimension_var distance =
        Measure(DrwDimDistanceMin, NewPlane(Sheet::Top()),
                {{Faces, {0, 0, thickness}}, {Faces, {middle.x, middle.y, thickness}}}, {80, 80});
    ASSERT_TRUE(distance) << corner;
    EXPECT_NEAR(distance->GetValue()->GetValue(), 10, 1e-6) << corner;
    QORDeleteFeature(pin);
  }
}

class PickedPlate : public PickedPart {
 protected:
  const QORISpecObject_var pad = QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 10);
  const Sheet sheet;
};

// A pin leans by 5 degrees, and comes back.
TEST_F(PickedPlate, KeepsLeadersAtTheirPlaceOnARimThatLeans) {
  constexpr double radius = 12, height = 20, angle = 1;
  const auto lean = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPlane({50, 30, 10}, {1, 0, 0}, {0, std::cos(radians), std::sin(radians)});
  };
  const QORISpecObject_var pin = QORPartBuilder::AddPad(tool, lean(0), {5, 0, 0, radius}, height);
  const QORMathPoint2D tip(50 + radius * std::cos(angle), 30 + radius * std::sin(angle));
  const QORIDrwEltWithLeader_var frame = PointAt(NewPlane(Sheet::Top()), {Edges, {tip.x, tip.y, 10 + height}});
  for (const double degrees : {5.0, 0.0}) {
    const QORMathPlane::Coordinates plane = lean(degrees).GetCoordinates();
    QORFields(pin).SetReals("Plane", {plane.begin(), plane.end()});
    ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
    const QORMathPoint there = lean(degrees).EvalPoint(tip.x - 50, tip.y - 30) + height * lean(degrees).GetNormal();
    EXPECT_LT(frame->GetLeader(1)->GetPoint(1).DistanceTo({there.x, there.y}), 0.1) << degrees;
  }
}

// An edge that is drawn the other way round is still the same edge.
TEST_F(PickedPlate, KeepsLeadersAtTheirPlaceOnAnEdgeThatIsReversed) {
  const QORIDrwEltWithLeader_var frame = PointAt(NewPlane(Sheet::Top()), {Edges, {30, 60, 10}});
  QORFields(pad).SetReals("Profile", {100, 0, 1, 0, 0, 1, 0, 60, 1, 100, 60});
  ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  EXPECT_LT(frame->GetLeader(1)->GetPoint(1).DistanceTo({30, 60}), 1e-6) << frame->GetLeader(1)->GetPoint(1).x;
}

// From its edge the upper face is a line, from above it has borders.
TEST_F(PickedPlate, LetsLeadersEndOnItsFlatFaces) {
  const QORIView_var section = sheet.Show(GetRoot(), Sheet::Front());
  Sheet::Cut(section, {-10, 30, 110, 30});
  QORUpdateContainer(sheet.GetContainer());
  const struct {
    const char* what;
    QORIView_var view;
    QORMathPoint2D before, after;
  } cases[] = {{"a plane along the face", NewPlane(Sheet::Front()), {50, 10}, {50, 14}},
               {"a plane above it", NewPlane(Sheet::Top()), {50, 0}, {50, -30}},
               {"a view along it", sheet.Show(GetRoot(), Sheet::Front()), {50, 10}, {50, 14}},
               {"a view from above", sheet.Show(GetRoot(), Sheet::Top()), {50, 0}, {50, -30}},
               {"a section", section, {50, 10}, {50, 14}}};
  std::vector<QORIDrwEltWithLeader_var> frames;
  for (const auto& each : cases) {
    frames.push_back(PointAt(each.view, {Faces, {50, 20, 10}}));
    EXPECT_LT(frames.back()->GetLeader(1)->GetPoint(1).DistanceTo(each.before), 1e-6) << each.what;
  }
  QORFields(pad).SetReals("Size", {14});
  QORFields(pad).SetReals("Profile", {0, -30, 1, 100, -30, 1, 100, 60, 1, 0, 60});
  EXPECT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < frames.size(); ++i) {
    const QORMathPoint2D tip = frames[i]->GetLeader(1)->GetPoint(1);
    EXPECT_LT(tip.DistanceTo(cases[i].after), 1e-6) << cases[i].what << ": " << tip.x << ' ' << tip.y;
  }
}

// It shows in its rims there.
TEST_F(PickedPlate, LetsLeadersEndOnTheWallOfAHoleFromAbove) {
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {25, 30, 10}, {0, 0, -1}, 12, 10);
  const QORIDrwEltWithLeader_var frame = PointAt(NewPlane(Sheet::Top()), {Faces, {31, 30, 5}});
  QORFields(hole).SetReals("Origin", {40, 20, 10});
  QORFields(hole).SetReal("Diameter", 20);
  ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  EXPECT_LT(frame->GetLeader(1)->GetPoint(1).DistanceTo({50, 20}), 1e-6);
}

// As in a view that turns: leaders end where they did on the part, and texts stand beside that.
TEST_F(PickedPlate, TakesItsAnnotationsAlongWhenAPlaneIsLaidAnew) {
  const QORIView_var plane = NewPlane(Sheet::Top());
  const QORMathPoint place(80, 60, 10);
  const QORIDrwEltWithLeader_var frame = PointAt(plane, {Edges, place});
  const QORIDrwGDT_var tolerance = frame;
  tolerance->SetToleranceType(1, 10);
  tolerance->SetTolerance(1, 1, "0.1", 0);
  tolerance->SetPosition(100, 80);
  QORUnicodeString words[] = {"Drill"};
  const QORIDrwAnnotation_var beside =
      QORDrwSimpleTextFactory(plane).CreateFeatText(30, 60, JustifyLeft, 3.5, 1, words, nullptr);
  const QORIDrwConnector_var edge = QORDrwConnectorFactory::CreateDrwConnector(tool->GetFeatContainer(), GetRoot(),
                                                                               Find({Edges, place}), GetBody(), plane);
  ASSERT_EQ(beside->SetAssociativePosition(edge, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  const auto getWay = [&] {
    QORMathPoint2D corners[4];
    tolerance->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    return corners[0] + (corners[3] - corners[0]) / 2 - frame->GetLeader(1)->GetPoint(1);
  };
  const QORMathVector2D way = getWay();
  const struct {
    const char* what;
    QORMathPlane plane;
    QORMathVector2D way;
  } cases[] = {{"shifted", {{10, 5, 3}, {1, 0, 0}, {0, 1, 0}}, way},
               {"turned", {{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}, {way.y, -way.x}},
               {"from behind", {{80, 0, 0}, {-1, 0, 0}, {0, 1, 0}}, {-way.x, way.y}},
               {"aslant", {{0, 0, 0}, {1, 0, 0}, {0, 0.8, 0.6}}, way}};
  const auto expect = [&](const QORMathPlane& seen, const QORMathVector2D& expectedWay) {
    ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
    QORMathPoint2D tip, start, text;
    seen.Project(place, tip.x, tip.y);
    seen.Project({30, 60, 10}, start.x, start.y);
    beside->GetPosition(text.x, text.y);
    EXPECT_LT(frame->GetLeader(1)->GetPoint(1).DistanceTo(tip), 1e-6);
    EXPECT_LT((getWay() - expectedWay).Norm(), 1e-6);
    EXPECT_LT(text.DistanceTo(start), 1e-6);
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    QORUndoManager::Begin();
    plane->GetGenerationData()->SetPlane(each.plane);
    QORUndoManager::Commit();
    expect(each.plane, each.way);
    QORUndoManager::Undo();
    expect({}, way);
  }
  // Twice before an update, with a text that stands free.
  beside->SetPosition(30, 65);
  ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  const QORMathPlane shiftedAslant({10, 5, 3}, {1, 0, 0}, {0, 0.8, 0.6});
  for (const QORMathPlane& next : {cases[3].plane, shiftedAslant}) plane->GetGenerationData()->SetPlane(next);
  ASSERT_EQ(QORUpdateContainer(tool->GetFeatContainer()), S_OK);
  QORMathPoint2D start, text;
  shiftedAslant.Project({30, 60, 10}, start.x, start.y);
  beside->GetPosition(text.x, text.y);
  EXPECT_LT(text.DistanceTo(start + QORMathVector2D(0, 5)), 1e-6) << text.x << ' ' << text.y;
}

// Also where that lies deep behind the plane that they come from.
TEST_F(PickedPlate, GivesOtherSidesItsLeadersAtTheSamePlaceOfAnEdge) {
  QORFields(pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 40, 1, 80, 60, 1, 0, 60});
  const QORMathPoint place(90, 50, 10);
  const QORIDrwEltWithLeader_var frame = PointAt(NewPlane(Sheet::Front()), {Edges, place});
  for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Side(), QORMathPlane({5, 0, 0}, {-1, 0, 0}, {0, 0.8, 0.6})})
    for (const QORIView_var& target : {NewPlane(plane), sheet.Show(GetRoot(), plane)}) {
      QORClipboard::Copy({frame});
      const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
      ASSERT_TRUE(pasted.Size());
      ASSERT_EQ(QORUpdateContainer(QORISpecObject_var(target)->GetFeatContainer()), S_OK);
      QORMathPoint2D seen;
      plane.Project(place, seen.x, seen.y);
      const QORMathPoint2D tip = QORIDrwEltWithLeader_var(pasted[1])->GetLeader(1)->GetPoint(1);
      EXPECT_LT(tip.DistanceTo(seen), 1e-6) << tip.x << ' ' << tip.y;
    }
}

// Beside the plate, and not on it: where a copy from another view of the drawing stands, too.
TEST_F(PickedPlate, GivesViewsAndPlanesFromBehindItsFramesBesideIt) {
  const QORMathPlane behind({0, 0, 0}, {-1, 0, 0}, {0, 1, 0});
  for (const QORIView_var& from : {sheet.Show(GetRoot(), Sheet::Top()), NewPlane(Sheet::Top())}) {
    SCOPED_TRACE(from->GetSheet() ? "from a view" : "from the part");
    const QORIDrwEltWithLeader_var frame = PointAt(from, {Edges, {80, 60, 10}});
    const QORIDrwGDT_var tolerance = frame;
    tolerance->SetToleranceType(1, 10);
    tolerance->SetTolerance(1, 1, "0.1", 0);
    tolerance->SetPosition(120, 40);
    ASSERT_EQ(QORUpdateContainer(QORISpecObject_var(from)->GetFeatContainer()), S_OK);
    const auto getSides = [](const QORIDrwAnnotationComponent_var& text) {
      QORMathPoint2D lowerLeft, lowerRight, upperLeft, upperRight;
      text->GetTextBox(lowerLeft, lowerRight, upperLeft, upperRight);
      return std::pair(lowerLeft.x, lowerRight.x);
    };
    const auto [left, right] = getSides(frame);
    for (const QORIView_var& target : {sheet.Show(GetRoot(), behind), NewPlane(behind)}) {
      QORClipboard::Copy({frame});
      const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
      ASSERT_TRUE(pasted.Size());
      ASSERT_EQ(QORUpdateContainer(QORISpecObject_var(target)->GetFeatContainer()), S_OK);
      const auto [copyLeft, copyRight] = getSides(pasted[1]);
      EXPECT_NEAR(copyLeft, -right, 1e-6);
      EXPECT_NEAR(copyRight, -left, 1e-6);
    }
  }
}

// Both lie elsewhere by the next update.
TEST_F(PickedPlate, KeepsNotesBesideTheirEdgeWhenPartAndViewMoveTogether) {
  for (const QORIView_var& view : {sheet.Show(GetRoot(), Sheet::Top()), NewPlane(Sheet::Top())}) {
    SCOPED_TRACE(view->GetSheet() ? "view" : "plane");
    const auto update = [&] {
      QORUpdateContainer(tool->GetFeatContainer());
      QORUpdateContainer(sheet.GetContainer());
    };
    update();
    QORUnicodeString words[] = {"Drill"};
    const QORIDrwAnnotation_var note =
        QORDrwSimpleTextFactory(view).CreateFeatText(30, 65, JustifyLeft, 3.5, 1, words, nullptr);
    const QORIDrwConnector_var edge = QORDrwConnectorFactory::CreateDrwConnector(
        QORISpecObject_var(view)->GetFeatContainer(), GetRoot(), Find({Edges, {30, 60, 10}}), GetBody(), view);
    ASSERT_EQ(note->SetAssociativePosition(edge, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    const auto expect = [&](const char* when, double wanted) {
      update();
      QORMathPoint2D place;
      note->GetPosition(place.x, place.y);
      EXPECT_LT(place.DistanceTo({30, wanted}), 1e-6) << when << ": " << place.x << ' ' << place.y;
    };
    expect("at first", 65);
    QORUndoManager::Begin();
    QORFields(pad).SetReals("Plane", {0, 20, 0, 1, 0, 0, 0, 1, 0});
    view->GetGenerationData()->SetPlane({{0, 5, 0}, {1, 0, 0}, {0, 1, 0}});
    QORUndoManager::Commit();
    expect("moved", 80);
    QORDocument* const document = QORILinkableObject_var(view)->GetDocument();
    document->Close();
    document->Load();
    expect("loaded", 80);
    QORUndoManager::Undo();
    expect("undone", 65);
  }
}

}  // namespace
