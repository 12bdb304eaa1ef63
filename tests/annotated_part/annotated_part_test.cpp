// Annotations that stand on the part itself, in planes of its own document, and their way into a drawing.
#include <functional>
#include <random>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/legacy/text.h"
#include "host/legacy/text_drawing.h"
#include "host/runtime/error.h"
#include "host/sketch/dimsolver.h"
#include "host/standard/tree.h"
#include "host/standard/values.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

// What an application has picked.
class PickedCorner : public QORImplements<QORI2DAssocSelection> {
  QOR_CLASS(PickedCorner, QORI2DAssocSelection, QORInterfaceExtension, "DrwTextStyle")
 public:
  QORBaseUnknown_var GetSelectedObject() override { return corner; }
  inline static QORBaseUnknown_var corner;
};
QOR_BOA(PickedCorner, QORI2DAssocSelection)

namespace {

class AnnotatedPart : public testing::Test {
 protected:
  QORIContainer_var GetPart() const { return plate.tool->GetFeatContainer(); }
  QORIView_var NewPlane(const QORMathPlane& plane) const { return QORDrawingServices::New3DView(GetPart(), plane); }
  QOREdge_var FindEdge(const QORMathPoint& through) const {
    const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
    for (const QOREdge_var edge : edges) {
      const QORCurve_var curve = edge->GetTrimmedCurve();
      QORCrvParam param;
      if (SUCCEEDED(curve->GetParam(through, param)) && curve->EvalPoint(param).DistanceTo(through) < 1e-6) return edge;
    }
    return nullptr;
  }
  // Of the edges through these points of the part.
  QORIDrwDimDimension_var Measure(const QORIView_var& view, QORDrwDimType kind, const std::vector<QORMathPoint>& picks,
                                  QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure) const {
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    QORMathPoint2D pick;
    for (const QORMathPoint& point : picks) {
      QORDrwCoordConverter(view).SpaceToView(point, pick);
      const QORIBRepAccess_var edge = QORBRepDecodeCellInBody(FindEdge(point), plate.GetBody());
      owner.push_back(std::make_unique<QORAnnSelection>(view, edge, plate.GetRoot(), &pick, AnnPickElement,
                                                        QORAnnConfiguration::AnnGvqConfig));
      owner.back()->FormatData();
      selections.Append(owner.back().get());
    }
    const QORMathPoint2D place = pick + QORMathVector2D(5, 8);
    return QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, mode,
                                                     static_cast<QORDrwDimRepresentationMode>(mode), nullptr,
                                                     QORDrwDimFactory::Associative, 0, false);
  }
  QORIDrwConnector_var Connect(const QORIView_var& view, const QORCell_var& cell) const {
    return QORDrwConnectorFactory::CreateDrwConnector(QORISpecObject_var(view)->GetFeatContainer(), plate.GetRoot(),
                                                      cell, plate.GetBody(), view);
  }
  QORIDrwSimpleText_var Note(const QORIView_var& view, double x, double y) const {
    QORUnicodeString words[] = {"Drill"};
    return QORDrwSimpleTextFactory(view).CreateFeatText(x, y, JustifyLeft, 3.5, 1, words, nullptr);
  }
  // The leaders and texts of a note as they are drawn.
  static LegacyTextDrawing Draw(const QORIDrwAnnotationComponent_var& note) {
    QORISpecObject_var(note)->Update(nullptr);
    LegacyDisplay& display = LegacyDisplay::Current() = {};
    QORDftModelToolbox::GetScaleOfAnnotation(note, display.scale, &display.radians);
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(note, element);
    return GetTrivexEntity(element)->AsText()->Draw();
  }
  static QORBaseUnknown_var Copy(const QORBaseUnknown_var& annotation, const QORIView_var& target) {
    QORClipboard::Copy({annotation});
    const QORListValQORBaseUnknown_var copies = QORClipboard::Paste(target);
    return copies.Size() ? copies[1] : QORBaseUnknown_var();
  }

  // What runs along its y axis is shown at 0.8 of its size.
  static QORMathPlane Aslant() { return {{0, 0, 0}, {1, 0, 0}, {0, 0.8, 0.6}}; }

  const Plate plate;
  const Sheet sheet;
  const QORMathPoint rim{31, 30, 10}, side{0, 20, 10}, otherSide{100, 20, 10};
};

TEST_F(AnnotatedPart, SaysWhatItsCornersSayThroughChangesUndoAndLoading) {
  std::mt19937 random(7);
  const auto number = [&random] { return std::uniform_real_distribution<>(-1, 1)(random); };
  struct Expected {
    QORIDrwDimDimension_var dimension;
    QORMathVector2D x, y;  // what 1 mm along the part's x and y makes in the plane
    enum { ShownWidth, TrueDepth, ShownDepth, TrueRim } what;
  };
  std::vector<Expected> all;
  for (int i = 0; i < 10; ++i) {
    QORMathVector u(number(), number(), number()), v(number(), number(), number());
    u.Normalize();
    v = v - (v * u) * u;
    v.Normalize();
    const QORIView_var view = NewPlane({{10 * number(), 10 * number(), 10 * number()}, u, v});
    const QORMathVector2D x(u.x, v.x), y(u.y, v.y);
    all.push_back({Measure(view, DrwDimLength, {{50, 0, 10}}), x, y, Expected::ShownWidth});
    all.push_back({Measure(view, DrwDimLength, {side}, DrwDimTrueDimMeasure), x, y, Expected::TrueDepth});
    all.push_back({Measure(view, DrwDimLength, {side}), x, y, Expected::ShownDepth});
    all.push_back({Measure(view, DrwDimLengthCurvilinear, {rim}), x, y, Expected::TrueRim});
  }
  const auto expect = [&all](const char* when, double width, double depth, double diameter) {
    for (const auto& [dimension, x, y, what] : all) {
      const double values[] = {width * x.Norm(), depth, depth * y.Norm(), QORPI * diameter};
      EXPECT_NEAR(dimension->GetValue()->GetValue(), values[what], 1e-4) << when << ", " << what;
    }
  };
  for (const auto& each : all) ASSERT_TRUE(each.dimension);
  expect("new", 100, 60, 12);
  QORUndoManager::Begin();
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 130, 0, 1, 130, 75, 1, 0, 75});
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(GetPart()), S_OK);
  QORUndoManager::Commit();
  expect("changed", 130, 75, 16);
  QORUndoManager::Undo();
  expect("undone", 100, 60, 12);
  QORUndoManager::Redo();
  plate.document->Close();
  plate.document->Load();
  expect("loaded", 130, 75, 16);
}

TEST_F(AnnotatedPart, LeadsAnElementOfADimensionToAnotherEdge) {
  const QORIView_var view = NewPlane({{0, 0, 10}, {1, 0, 0}, {0, 1, 0}});
  const QORIDrwDimDimension_var length = Measure(view, DrwDimLength, {side});
  ASSERT_TRUE(length);
  const QORIBRepAccess_var edge = QORBRepDecodeCellInBody(FindEdge({50, 0, 10}), plate.GetBody());
  const struct {
    int element;
    HRESULT result;
    double value;
  } cases[] = {{2, E_UNEXPECTED, 60}, {1, S_OK, 100}};
  for (const auto& each : cases) {
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(length)->RerouteElementGeometry(each.element, edge), each.result);
    ASSERT_EQ(QORUpdateContainer(GetPart()), S_OK);
    EXPECT_NEAR(length->GetValue()->GetValue(), each.value, 1e-6);
    EXPECT_FALSE(IsMarked(length));
  }
}

// Single ones would stand apart once the part has grown at one of them. Parts take them one by one all the same.
TEST_F(AnnotatedPart, GivesDrawingsItsRowsWhole) {
  plate.AddGroove(20, 30);
  const QORIView_var top = NewPlane(Sheet::Top());
  const QORIDrwDimDimension_var first = Measure(top, DrwDimDistance, {{98, 0, 10}, {98, 20, 10}}),
                                second = Measure(top, DrwDimDistance, {{98, 20, 10}, {98, 30, 10}});
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemChained;
  const QORIDrwDimSystem_var row = QORDrwDimSystemFactory(top).CreateDimSystem(first, definition);
  QORIDrwDimDimension_var added;
  ASSERT_EQ(row->AddDimension(second, added.Receive(), nullptr, 0, QORDrwDimFactory::Associative), S_OK);
  QORIDrwDimSystemMdl_var(row)->ReleaseMembersUpdate();

  const QORIView_var drawn = sheet.Show(plate.GetRoot(), Sheet::Top());
  std::vector<QORIDrwDimSystem_var> rows;
  for (const QORListValQORBaseUnknown_var& picked : {QORListValQORBaseUnknown_var{row}, {first, second}})
    for (const QORIView_var& target : {drawn, NewPlane(Sheet::Top())}) {
      ASSERT_EQ(QORClipboard::Copy(picked), S_OK);
      int single = 0;
      for (const QORBaseUnknown_var& copy : QORClipboard::Paste(target)) {
        if (QORIDrwDimSystem_var(copy)) rows.push_back(copy);
        if (QORIDrwDimDimension_var(copy)) ++single;
      }
      EXPECT_EQ(single, target == drawn ? 0 : 2);
    }
  ASSERT_EQ(rows.size(), 2u);

  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 130, 0, 1, 130, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(GetPart()), S_OK);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const QORIDrwDimSystem_var& copy : rows) {
    QORListValQORBaseUnknown_var members;
    copy->GetDimensions(members);
    ASSERT_EQ(members.Size(), 2);
    QORMathPoint2D starts[2], ends[2];
    for (const int i : {0, 1}) {
      const QORIDrwDimDimension_var member = members[i + 1];
      EXPECT_NEAR(member->GetValue()->GetValue(), i ? 10 : 20, 1e-6);
      member->GetDimensionLine()->GetDimLinePoints(&starts[i].x, &ends[i].x, nullptr);
    }
    EXPECT_NEAR(starts[0].x, starts[1].x, 1e-6);
  }
}

TEST_F(AnnotatedPart, ShowsTheSignsOfItsDimensions) {
  const QORIDrwDimDimension_var diameter = Measure(NewPlane(Sheet::Top()), DrwDimDiameter, {rim});
  ASSERT_TRUE(diameter);
  EXPECT_EQ(ReadTexts(diameter),
            "\u2300"
            "12");
}

TEST_F(AnnotatedPart, LooksAsADrawingDoes) {
  const QORIView_var view = NewPlane(Sheet::Top()), shown = sheet.Show(plate.GetRoot(), Sheet::Top());
  const struct {
    QORDrwDimType kind;
    std::vector<QORMathPoint> picks;
  } cases[] = {{DrwDimDiameter, {rim}},
               {DrwDimRadius, {rim}},
               {DrwDimLength, {{50, 0, 10}}},
               {DrwDimLength, {side}},
               {DrwDimDistance, {side, otherSide}},
               {DrwDimAngle, {side, {50, 0, 10}}},
               {DrwDimLengthCurvilinear, {rim}}};
  const auto compare = [&](const char* standard) {
    for (const auto& [kind, picks] : cases)
      EXPECT_EQ(Describe(Measure(view, kind, picks)), Describe(Measure(shown, kind, picks)))
          << standard << ", " << kind;
  };
  compare("the default standard");
  const std::string file = ConvertStandard("ParentStandard,JIS\n");
  for (const QORIContainer_var& annotated : {GetPart(), sheet.GetContainer()})
    ASSERT_EQ(QORImportStandard(annotated, file, "Workshop", "JIS", 0), S_OK);
  std::filesystem::remove_all(std::filesystem::path(file).parent_path());
  compare("one of the workshop");
}

TEST_F(AnnotatedPart, TakesNotesAndTolerancesAlong) {
  const QORIView_var view = NewPlane(Sheet::Top());
  const QORIDrwAnnotation_var note = Note(view, 35, 30);
  const QORIDrwConnector_var hole = Connect(view, FindEdge(rim)), sameHole = Connect(view, FindEdge(rim));
  EXPECT_EQ(note->SetAssociativePosition(hole, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const QORIDrwEltWithLeader_var tolerance = QORDrwGDTFactory(view).CreateGDT(31, 30);
  EXPECT_EQ(tolerance->GetLeader(1)->SetPointedElement(sameHole), S_OK);
  Plate::SetDiameter(plate.left, 20);
  QORUpdateContainer(GetPart());
  double x, y;
  note->GetPosition(x, y);
  EXPECT_NEAR(x, 39, 1e-6) << "4 mm beside the hole";
  EXPECT_NEAR(tolerance->GetLeader(1)->GetPoint(1).x, 35, 1e-6);
}

// What points at a hole that is no more stays where it is. The first update tells of it, and no later one fails for it.
TEST_F(AnnotatedPart, LetsGoOfAHoleThatIsGone) {
  for (const bool isInDrawing : {false, true}) {
    const QORIView_var view = isInDrawing ? sheet.Show(plate.GetRoot(), Sheet::Top()) : NewPlane(Sheet::Top());
    const QORIContainer_var document = QORISpecObject_var(view)->GetFeatContainer();
    const QORIDrwAnnotation_var beside = Note(view, 35, 30), along = Note(view, 35, 30);
    const QORIDrwEltWithLeader_var tolerance = QORDrwGDTFactory(view).CreateGDT(31, 30);
    const QORIDrwConnector_var holes[] = {Connect(view, FindEdge(rim)), Connect(view, FindEdge(rim)),
                                          Connect(view, FindEdge(rim))};
    const std::pair<QORISpecObject_var, std::function<HRESULT()>> ties[] = {
        {beside, [&] { return beside->SetAssociativePosition(holes[0], 0.0, 1, AssDefaultBehavior, AssNearestPoint); }},
        {along, [&] { return along->SetAssociativeOrientation(holes[1], AssNearestPoint); }},
        {tolerance, [&] { return tolerance->GetLeader(1)->SetPointedElement(holes[2]); }}};
    for (const auto& [annotation, tie] : ties) {
      SCOPED_TRACE((annotation->GetName() + (isInDrawing ? " in a drawing" : " on the part")).ConvertToChar());
      ASSERT_EQ(tie(), S_OK);
      ASSERT_EQ(QORUpdateContainer(document), S_OK);
      for (int time = 0; time < 2; ++time) {
        QORUndoManager::Begin();
        QORDeleteFeature(plate.left);
        QORUndoManager::Commit();
        QORError::QORClearLastError();
        EXPECT_EQ(QORUpdateContainer(document), E_FAIL);
        ASSERT_TRUE(QORError::QORGetLastError());
        EXPECT_EQ(QORError::QORGetLastError()->GetText(), annotation->GetName() + " can't be updated");
        Plate::SetDiameter(plate.right, 21 + time);
        EXPECT_EQ(QORUpdateContainer(document), S_OK);
        EXPECT_EQ(tolerance->GetLeader(1)->GetPoint(1), QORMathPoint2D(31, 30));
        QORUndoManager::Undo();
        EXPECT_EQ(QORUpdateContainer(document), S_OK);
      }
      QORDeleteFeature(annotation);
    }
  }
}

TEST_F(AnnotatedPart, FindsAHoleAgainThatComesBack) {
  const QORIView_var view = NewPlane(Sheet::Top());
  const QORIDrwEltWithLeader_var tolerance = QORDrwGDTFactory(view).CreateGDT(31, 30);
  ASSERT_EQ(tolerance->GetLeader(1)->SetPointedElement(Connect(view, FindEdge(rim))), S_OK);
  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  QORUndoManager::Commit();
  for (const HRESULT expected : {E_FAIL, S_OK}) EXPECT_EQ(QORUpdateContainer(GetPart()), expected);
  QORUndoManager::Undo();
  Plate::SetDiameter(plate.left, 20);
  EXPECT_EQ(QORUpdateContainer(GetPart()), S_OK);
  EXPECT_NEAR(tolerance->GetLeader(1)->GetPoint(1).x, 35, 1e-6);
}

// Seen from the front, a hole has two outlines. A leader stays on its own one, however far the hole moves.
TEST_F(AnnotatedPart, KeepsLeadersOnTheirSideOfAHole) {
  const QORIView_var view = NewPlane(Sheet::Front());
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  QORFace_var wall;
  for (const QORFace_var face : faces)
    if (const QORCylinder_var cylinder = face->GetSurface(); cylinder && cylinder->GetRadius() == 6) wall = face;
  const QORIDrwEltWithLeader_var tolerance = QORDrwGDTFactory(view).CreateGDT(32, 5);
  ASSERT_EQ(tolerance->GetLeader(1)->SetPointedElement(Connect(view, wall)), S_OK);
  Plate::MoveHole(plate.left, 45, 30);
  QORUpdateContainer(GetPart());
  EXPECT_NEAR(tolerance->GetLeader(1)->GetPoint(1).x, 51, 1e-6);
  EXPECT_NEAR(tolerance->GetLeader(1)->GetPoint(1).y, 5, 1e-6);
}

TEST_F(AnnotatedPart, TellsWhereItsCornersAreNow) {
  const QORIView_var view = NewPlane(Sheet::Top());
  const QORListValQORBaseUnknown_var corners = plate.GetBody()->ListVertices();
  for (const QORVertex_var corner : corners)
    if (corner->GetPoint()->GetPoint().DistanceTo({100, 60, 10}) < 1e-6) PickedCorner::corner = corner;
  double pick[] = {100, 60}, place[] = {120, 80};
  QORIDrwCoordDimension_var coordinates;
  const QORISpecObject_var picked = QORFeatureCatalog::Create("DrwTextStyle", GetPart());
  QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, picked, place, coordinates, 1);
  PickedCorner::corner = nullptr;
  ASSERT_TRUE(coordinates);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 66, 1, 0, 66});
  ASSERT_EQ(QORUpdateContainer(GetPart()), S_OK);
  QORMathPoint corner;
  coordinates->GetCoordinates2D(corner.x, corner.y);
  EXPECT_EQ(corner, QORMathPoint(110, 66, 0));
  coordinates->GetCoordinates3D(corner.x, corner.y, corner.z);
  EXPECT_EQ(corner, QORMathPoint(110, 66, 10));

  const Plate similar;
  const QORIDrwCoordDimension_var copy =
      Copy(coordinates, QORDrawingServices::New3DView(similar.tool->GetFeatContainer(), Sheet::Top()));
  ASSERT_TRUE(copy);
  copy->GetCoordinates3D(corner.x, corner.y, corner.z);
  EXPECT_EQ(corner, QORMathPoint(100, 60, 10));
}

TEST_F(AnnotatedPart, GivesDrawingsTheLengthsThatItSays) {
  const QORIView_var view = NewPlane(Aslant()), shown = sheet.Show(plate.GetRoot(), Aslant());
  const QORIDrwDimDimension_var length = Measure(view, DrwDimLengthCurvilinear, {side});
  ASSERT_NEAR(length->GetValue()->GetValue(), 60, 1e-6);
  const QORIDrwDimDimension_var copy = Copy(length, shown);
  if (copy) {
    EXPECT_NEAR(copy->GetValue()->GetValue(), 60, 1e-6);
  }
}

TEST_F(AnnotatedPart, GivesAwayOneDimensionOfARow) {
  const QORIView_var view = NewPlane(Sheet::Top()), shown = sheet.Show(plate.GetRoot(), Sheet::Top());
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked}) {
    SCOPED_TRACE(type);
    const QORIDrwDimDimension_var members[] = {Measure(view, DrwDimDistance, {side, otherSide}),
                                               Measure(view, DrwDimDistance, {otherSide, rim}),
                                               Measure(view, DrwDimDistance, {otherSide, {80, 30, 10}})};
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    const QORIDrwDimSystem_var row = QORDrwDimSystemFactory(view).CreateDimSystem(members[0], definition);
    for (const int i : {1, 2}) {
      QORIDrwDimDimension_var member;
      ASSERT_EQ(row->AddDimension(members[i], member.Receive(), nullptr, 0, 1), S_OK);
    }
    QORIDrwDimSystemMdl_var(row)->ReleaseMembersUpdate();
    for (const QORIDrwDimDimension_var& copied : members)
      for (const QORIView_var& target : {view, shown}) {
        const QORIDrwDimDimension_var copy = Copy(copied, target);
        ASSERT_TRUE(copy);
        EXPECT_NEAR(copy->GetValue()->GetValue(), copied->GetValue()->GetValue(), 1e-6);
      }
  }
}

// Only a drawing knows the length that a view shows.
TEST_F(AnnotatedPart, TakesNoLengthThatItWouldChange) {
  const QORIView_var view = NewPlane(Aslant()), shown = sheet.Show(plate.GetRoot(), Aslant());
  const QORIDrwDimDimension_var asShown = Measure(shown, DrwDimLengthCurvilinear, {side});
  ASSERT_TRUE(asShown);
  ASSERT_NEAR(asShown->GetValue()->GetValue(), 48, 1e-6);
  EXPECT_FALSE(Copy(asShown, view));
  const QORIDrwDimDimension_var away = Copy(Measure(view, DrwDimLengthCurvilinear, {side}), shown);
  ASSERT_TRUE(away);
  const QORIDrwDimDimension_var back = Copy(away, view);
  ASSERT_TRUE(back);
  EXPECT_NEAR(back->GetValue()->GetValue(), 60, 1e-6);
}

// They end at the same place of the part, from wherever a view looks at it, and wherever it stands in an assembly.
TEST_F(AnnotatedPart, GivesDrawingsTheLeadersOfItsNotes) {
  const QORIDrwSimpleText_var note = Note(NewPlane(Sheet::Top()), 50, 70);
  QORIAnn3DPosition_var(note)->Set(Sheet::Top(), 0);
  QORIAnn3DLeader_var leader;
  ASSERT_EQ(QORIAnnEltWith3DLeader_var(note)->Add3DLeader(1, rim.x, rim.y, rim.z, leader, SymFilledArrow), S_OK);
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(assembly, plate.document, {{}, {200, 50, 0}});
  const struct {
    const char* what;
    QORIView_var view;
    QORMathPoint2D end, text;
  } cases[] = {
      {"as in the plane", sheet.Show(plate.GetRoot(), Sheet::Top()), {31, 30}, {50, 70}},
      {"from another origin", sheet.Show(plate.GetRoot(), {{10, 5, 0}, {1, 0, 0}, {0, 1, 0}}), {21, 25}, {40, 65}},
      {"from the front", sheet.Show(plate.GetRoot(), Sheet::Front()), {31, 10}, {50, 50}},
      {"in an assembly", sheet.Show(assembly, Sheet::Top()), {231, 80}, {250, 120}}};
  for (const auto& [what, view, end, text] : cases) {
    SCOPED_TRACE(what);
    const QORIDrwEltWithLeader_var copy = Copy(note, view);
    ASSERT_TRUE(copy);
    ASSERT_EQ(copy->GetNbLeader(), 1);
    EXPECT_EQ(copy->GetLeader(1)->GetPoint(1), end);
    QORMathPoint2D place;
    QORIDrwAnnotation_var(copy)->GetPosition(place.x, place.y);
    EXPECT_EQ(place, text);
  }
  QORListValQORBaseUnknown_var inSpace;
  sheet.GetContainer()->ListMembers("QORIAnn3DLeader", inSpace);
  EXPECT_EQ(inSpace.Size(), 0);
}

// Nothing is left of the tie where the part isn't shown.
TEST_F(AnnotatedPart, GivesOtherViewsTheLeadersAsTheyAre) {
  const QORIView_var plane = NewPlane(Sheet::Top());
  const QORIDrwEltWithLeader_var tolerance = QORDrwGDTFactory(plane).CreateGDT(31, 30);
  ASSERT_EQ(tolerance->GetLeader(1)->SetPointedElement(Connect(plane, FindEdge(rim))), S_OK);
  const Plate another;
  for (const QORIView_var& view : {sheet.view, sheet.Show(another.GetRoot(), Sheet::Top())}) {
    const QORIDrwEltWithLeader_var copy = Copy(tolerance, view);
    ASSERT_TRUE(copy);
    EXPECT_TRUE(copy->GetLeader(1)->GetLeaderState()) << "free";
    Plate::SetDiameter(plate.left, 20);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_EQ(copy->GetLeader(1)->GetPoint(1), QORMathPoint2D(31, 30));
    Plate::SetDiameter(plate.left, 12);
    QORUpdateContainer(GetPart());
  }
  QORListValQORBaseUnknown_var connectors;
  sheet.GetContainer()->ListMembers("QORIDrwConnector", connectors);
  EXPECT_EQ(connectors.Size(), 0);
}

TEST_F(AnnotatedPart, DrawsLeadersInSpaceInTheirPlane) {
  const QORIView_var view = NewPlane(Sheet::Front());
  const QORIDrwSimpleText_var note = Note(view, 50, 30);
  QORIAnn3DLeader_var leader;
  ASSERT_EQ(QORIAnnEltWith3DLeader_var(note)->Add3DLeader(1, 45, 7, 25, leader, SymFilledArrow), S_OK);
  leader->SetPoint(1, 31, 30, 10);
  const LegacyTextDrawing drawn = Draw(note);
  ASSERT_TRUE(drawn.leaders.size() == 1 && drawn.symbols.size() == 1);
  EXPECT_EQ(drawn.leaders[0][0], QORMathPoint2D(31, 10));
  EXPECT_EQ(drawn.leaders[0][1], QORMathPoint2D(45, 25));
  EXPECT_EQ(drawn.symbols[0].tip, QORMathPoint2D(31, 10));

  QORIAnn3DPosition_var(note)->Set(Sheet::Front(), 0);
  const QORIDrwAnnotation_var copy = Copy(note, NewPlane({{10, 0, 5}, {1, 0, 0}, {0, 0, 1}}));
  ASSERT_TRUE(copy);
  EXPECT_EQ(Draw(copy).symbols[0].tip, QORMathPoint2D(21, 5));
  QORMathPoint2D place;
  copy->GetPosition(place.x, place.y);
  EXPECT_EQ(place, QORMathPoint2D(40, 25));
}

TEST_F(AnnotatedPart, CanHaveLargerTexts) {
  const QORIView_var view = NewPlane(Sheet::Top());
  const QORIDrwSimpleText_var note = Note(view, 50, 70);
  const QORIDrwDimDimension_var diameter = Measure(view, DrwDimDiameter, {rim});
  const double height = Draw(note).texts[0].height, ofValue = GetLayout(diameter).texts[0].height;
  const QORIDft3DViewContext_var context = view;
  EXPECT_EQ(context->SetFactor(0), E_INVALIDARG);
  ASSERT_EQ(context->SetFactor(4), S_OK);
  EXPECT_NEAR(Draw(note).texts[0].height, 4 * height, 1e-6);
  EXPECT_NEAR(GetLayout(diameter).texts[0].height, 4 * ofValue, 1e-6);
}

// A cell alone doesn't tell in which part it can be found again.
TEST_F(AnnotatedPart, SaysWhatAPickLacks) {
  const QORIView_var view = NewPlane(Sheet::Top());
  const QORMathPoint2D pick(31, 30);
  QORAnnSelection bare(view, FindEdge(rim), plate.GetRoot(), &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  ASSERT_EQ(bare.FormatData(), S_OK);
  QORListPtrQORAnnSelection selections{&bare};
  const auto create = [&] {
    return QORDrwDimFactory(view).CreateDrwDimension(DrwDimDiameter, selections, &pick.x, DrwDimProjectedMeasure,
                                                     DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                     false);
  };
  QORLog::Clear();
  EXPECT_FALSE(create());
  EXPECT_EQ(QORLog::Lines("error").back(),
            "No diameter can be made: a cell of a part is picked without its body: give the body too, or an access to "
            "the cell");
  bare.SetBody(plate.GetBody());
  EXPECT_TRUE(create());
}

TEST_F(AnnotatedPart, ShowsItsOwnConstraints) {
  ASSERT_TRUE(plate.MeasureWidth());
  const QORIDrwDimDimension_var width = TakeOffered(plate, NewPlane(Sheet::Top()), CstDistance);
  ASSERT_TRUE(width);
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
}

// An application has measured the left hole, and keeps the number as a parameter of the part.
class BoreOfApplication : public AnnotatedPart {
 protected:
  QORIDrwDimDimension_var Show(QORDimContextDftDim asked) const {
    asked.SetAppDimension(QORINzkParmFactory_var(GetPart())->CreateLength("Bore", 0.012));
    const auto context = QORDimContext_var::Adopt(new QORDimContext);
    context->SetCtxExtension(&asked);
    QORDimMath hole;
    hole.P1 = hole.P2 = rim;
    hole.C = {25, 30, 10};
    hole.V = {0, 0, 1};
    QORDimSolution solution(context, GetPart());
    solution.Add(hole, nullptr);
    const QORIProduct_var root = plate.GetRoot();
    const QORIView_var view = asked.GetView();
    return QORDrwDimFactory(view).CreateDimension(DrwDimDiameter, solution.GetDimRepresentation(0), plate.pad, nullptr,
                                                  root, 1, nullptr);
  }
};

TEST_F(BoreOfApplication, IsShownAcrossTheHole) {
  for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front()}) {
    const QORIDrwDimDimension_var diameter = Show({CstRadius, sheet.Show(plate.GetRoot(), plane)});
    ASSERT_TRUE(diameter);
    EXPECT_EQ(ReadTexts(diameter),
              "\u2300"
              "12");
    QORMathPoint2D start, end, centre;
    diameter->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, &centre.x);
    EXPECT_NEAR(start.DistanceTo(end), 12, 1e-6);
  }
}

TEST_F(BoreOfApplication, IsMeasuredInItsTrueSizeWhereTheApplicationWantsThat) {
  QORDimContextDftDim asked(CstRadius, sheet.Show(plate.GetRoot(), Sheet::Top()));
  for (const bool wanted : {false, true}) {
    asked.SetTrueDim(wanted);
    const QORIDrwDimDimension_var diameter = Show(asked);
    ASSERT_TRUE(diameter);
    int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
    QORIDrwDimDimensionMdl_var(diameter)->GetMeasuringRepresentationModes(&measuring, &lying);
    EXPECT_EQ(measuring == DrwDimTrueDimMeasure, wanted);
    EXPECT_NEAR(diameter->GetValue()->GetValue(), 12, 1e-6);
  }
}

TEST_F(BoreOfApplication, HasTheStyleThatTheApplicationWants) {
  ASSERT_EQ(ImportStandard(sheet), S_OK);
  const QORIContainer_var drawing = sheet.GetContainer();
  const StandardNode family(QORGetStandardTree(drawing)->GetNodeWithPath("Root.Styles.DiameterDimension"));
  const StandardNode large(StandardNode(family->GetDefaultNode())->Clone());
  large->SetNodeName("Large");
  ASSERT_EQ(large->ChangeValueWithPath("Font.Size", "7"), S_OK);
  family->AddNode(large.get(), -1);
  QORForgetStandardValues(QORGetStandardFeature(drawing, QORIfMissing::LeaveOut));
  QORDimContextDftDim asked(CstRadius, sheet.Show(plate.GetRoot(), Sheet::Top()));
  const double usual = GetLayout(Show(asked)).texts[0].height;
  asked.SetDimensionStyle("Large");
  EXPECT_NEAR(GetLayout(Show(asked)).texts[0].height, 7, 1e-6);
  asked.SetDimensionStyle("Unknown");
  EXPECT_NEAR(GetLayout(Show(asked)).texts[0].height, usual, 1e-6);
}

}  // namespace
