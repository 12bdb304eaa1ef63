// What a connector points at, before and after its part, its product or its documents change.
#include <numbers>

#include "host/drawing/commands.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "tests/connectors/scene.h"

namespace {

// Runs a change as one transaction, so that a single Undo takes back the whole of it.
template <class F>
void Transact(F change) {
  QORUndoManager::Begin();
  change();
  QORUndoManager::Commit();
}

// A feature of an application, which stands for the small hole's face of a part.
class TestSurface : public QORImplements<QORILinkedGeometryAccess> {
  QOR_CLASS(TestSurface, QORBaseUnknown, QORCodeExtension, "TestSurface")
 public:
  // Searches the part's present body for the cylinder of radius 6 at each call, so the cell
  // follows changes of the part. The new list belongs to the caller.
  HRESULT GetCells(QORListValQORBaseUnknown_var** cells) override {
    const QORIGeometricalElement_var part = QORFields(this).GetObject("Part");
    *cells = new QORListValQORBaseUnknown_var{FindCylinder(part->GetBody(), 6)};
    return S_OK;
  }
  HRESULT GetOtherCells(QORListValQORBaseUnknown_var**) override { return E_FAIL; }
};

}  // namespace

QOR_TIE(TestSurface, QORILinkedGeometryAccess)

TEST_F(ConnectorTest, GivesTheCellOfThePresentBody) {
  ASSERT_TRUE(connector);
  EXPECT_EQ(QORCntrUtilities::GetCntrType(connector), DrwCntrTypeLinked);
  EXPECT_EQ(QORIDrwEltInView_var(connector)->GetParentView(), view);
  EXPECT_EQ(CellOf(connector), Left());
  EXPECT_EQ(Update(connector), 0);
  EXPECT_TRUE(IsUpToDate(connector));

  // SetDiameter takes a diameter, Left a radius: 16 here is Left(8) below. The connector finds the
  // new face at once but stays out of date until it is updated.
  Plate::SetDiameter(plate.left, 16);
  EXPECT_FALSE(IsUpToDate(connector));
  EXPECT_EQ(CellOf(connector), Left(8)) << "also without an update";
  EXPECT_EQ(Update(connector), 0);
  EXPECT_TRUE(IsUpToDate(connector));

  QORBody_var body;
  EXPECT_EQ(QORCntrTopoUtilities::GetBodyFromConnector(connector, body), S_OK);
  EXPECT_EQ(body, plate.GetBody());
}

TEST_F(ConnectorTest, LooksOnceInAReadingButKnowsWhatItIsTurnedInto) {
  QORListValQORIDrawItem_var items;
  constexpr int mode = CntrItemsUsual;
  {
    // While this object lives, a connector may reuse what it found. Isolating the connector has to
    // end that, or the calls below would still give the cell it no longer points at.
    const QORCntrReading reading;
    EXPECT_EQ(CellOf(connector), Left());
    EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, mode), S_OK);
    ASSERT_EQ(QORCntrUtilities::Isolate(connector, nullptr), S_OK);
    EXPECT_FALSE(CellOf(connector));
    EXPECT_FALSE(QORIConnector_var(connector)->GiveReferenceObject());
    EXPECT_NE(QORCntrUtilities::GetGenItems(connector, items, mode), S_OK);
  }
  // The first connector is isolated by now and has no cell to look for.
  const QORIDrwConnector_var other = Connect(Left());
  for (const double radius : {8, 9}) {
    Plate::SetDiameter(plate.left, 2 * radius);
    // Begins after the change and ends with the round, so the radii 8 and 9 are looked up in
    // separate readings.
    const QORCntrReading reading;
    EXPECT_EQ(CellOf(other), Left(radius)) << "each reading looks anew";
  }
}

TEST_F(ConnectorTest, IsUpToDateAfterAnUpdateOfItsDrawing) {
  Plate::SetDiameter(plate.left, 16);
  // Updates the whole drawing instead of the connector, which has to reach the connector and its
  // view alike.
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsUpToDate(connector));
  EXPECT_TRUE(IsUpToDate(view));
}

TEST_F(ConnectorTest, SaysThatItsCellIsGoneUntilItIsBack) {
  Transact([&] { QORDeleteFeature(plate.left); });
  EXPECT_FALSE(CellOf(connector));
  // A missing cell is no failed update: the result is 0 as usual, and the type of the connector
  // stays.
  EXPECT_EQ(Update(connector), 0);
  EXPECT_FALSE(CellOf(connector));
  EXPECT_EQ(QORCntrUtilities::GetCntrType(connector), DrwCntrTypeLinked) << "it keeps its link";

  QORUndoManager::Undo();
  EXPECT_EQ(CellOf(connector), Left());
  QORUndoManager::Redo();
  EXPECT_FALSE(CellOf(connector));
}

TEST_F(ConnectorTest, ComesBackWithAnUndoAndFollowsAgain) {
  // Here the connector itself is deleted, not its target. After the undo it must again hear of
  // changes to the part, which the new diameter checks.
  Transact([&] { QORDeleteFeature(connector); });
  QORUndoManager::Undo();
  Plate::SetDiameter(plate.left, 16);
  EXPECT_FALSE(IsUpToDate(connector));
  EXPECT_EQ(CellOf(connector), Left(8));
}

TEST_F(ConnectorTest, NoticesWhatHappenedWhileADocumentWasClosed) {
  QORDocument* drawing = QORILinkableObject_var(connector)->GetDocument();
  // Brings the connector up to date first; otherwise it couldn't be told whether the change made
  // in the meantime was noticed.
  Update(connector);
  drawing->Close();
  // The drawing is closed and can't be told of this change. It has to find out by comparison when
  // it is loaded.
  Plate::SetDiameter(plate.left, 16);
  drawing->Load();
  EXPECT_FALSE(IsUpToDate(connector));
  EXPECT_EQ(CellOf(connector), Left(8));
  Update(connector);

  // Now it is the part that is missing. The drawing is even loaded without it, and the link has to
  // survive that, as well as the part's new name.
  plate.document->Close();
  EXPECT_FALSE(CellOf(connector));
  drawing->Close();
  drawing->Load();
  EXPECT_FALSE(CellOf(connector));
  plate.document->SaveAs("Renamed");
  plate.document->Load();
  EXPECT_EQ(CellOf(connector), Left(8));
  Update(connector);
  // Finding the cell again isn't enough: the connector must also be told of later changes in the
  // document that came back.
  Plate::SetDiameter(plate.left, 18);
  EXPECT_FALSE(IsUpToDate(connector));
}

TEST_F(ConnectorTest, StandsWhereItsProductShowsThePart) {
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const auto at = [](double x) { return QORMathTransformation({}, QORMathVector(x, 0, 0)); };
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  const QORIProduct_var group = QORProductBuilder::AddInstance(root, plate.document, at(1000));
  const QORIView_var shown = sheet.Show(root, Sheet::Top());
  // The product is the instance in the assembly, not the part's own root, so the instance's
  // position counts.
  const QORIDrwConnector_var inAssembly =
      QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), group, Left(), plate.GetBody(), shown);
  ASSERT_TRUE(inAssembly);
  // The hole lies at x = 25 in its part, so an instance at 1000 shows it at 1025. The -1 means
  // that there is no cylinder, and lists count from 1.
  const auto getX = [&] {
    const QORListValQORBaseUnknown_var elements = QORIConnector_var(inAssembly)->ListPointedElements("", nullptr);
    const QORCylinder_var cylinder = elements.Size() ? elements[1] : nullptr;
    return cylinder ? cylinder->GetAxis().GetOrigin().x : -1;
  };
  EXPECT_EQ(getX(), 1025);
  Update(shown);
  EXPECT_TRUE(IsUpToDate(inAssembly));
  // The part itself doesn't change. Moving the instance is enough to make the connector out of
  // date.
  QORProductBuilder::Move(group, at(2000));
  EXPECT_FALSE(IsUpToDate(inAssembly));
  EXPECT_EQ(getX(), 2025) << "also without an update";
  Update(shown);
  EXPECT_EQ(getX(), 2025);

  QORProductBuilder::RemoveInstance(group);
  EXPECT_FALSE(CellOf(inAssembly));
}

TEST_F(ConnectorTest, IsMadeOnlyOnWhatItsProductShows) {
  Plate other;
  const QORFace_var stranger = FindCylinder(other.GetBody(), 6);
  // In the last two cases the cell is the same stranger. First its own body comes with it, so cell
  // and body fit each other but not the product; then the plate's body, to which the cell doesn't
  // belong.
  const struct {
    const char* what;
    QORISpecObject_var product;
    QORCell_var cell;
    QORBody_var body;
  } refused[] = {{"no cell", plate.GetRoot(), nullptr, plate.GetBody()},
                 {"no product", nullptr, Left(), plate.GetBody()},
                 {"no product but a feature", plate.pad, Left(), plate.GetBody()},
                 {"a cell of another part", plate.GetRoot(), stranger, other.GetBody()},
                 {"a cell of another body", plate.GetRoot(), stranger, plate.GetBody()}};
  QORListValQORBaseUnknown_var before, after;
  // Counts the drawing's features around the refused calls, as a connector that was made and then
  // given up would remain there.
  sheet.GetContainer()->ListMembers("", before);
  for (const auto& [what, product, cell, body] : refused)
    EXPECT_FALSE(QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), product, cell, body, view)) << what;
  sheet.GetContainer()->ListMembers("", after);
  EXPECT_EQ(after.Size(), before.Size()) << "nothing is left behind";
}

TEST_F(ConnectorTest, KeepsWhichPointOfItsTargetItIsFor) {
  QORAnnAssociativity record;
  EXPECT_EQ(connector->GetStoredAssociativity(record), S_FALSE);
  // The real numbers are sums of powers of two, so they can be compared exactly after storing.
  record.Contour = 2, record.SubElement = 3, record.Side = 1, record.CurvePoint = 7, record.Parameter = 0.25;
  record.DrawItem = 1, record.Interpretation = 2, record.CellIndex = 4, record.DataVersion = 64270, record.RealA = 0.5;
  record.RealB = 0.75;
  connector->SetStoredAssociativity(record);
  connector->SetStoredAssociativity(record);  // takes the place of the first
  // A fresh record, so that the values below can only come from the connector.
  QORAnnAssociativity read;
  ASSERT_EQ(connector->GetStoredAssociativity(read), S_OK);
  EXPECT_EQ(read.Contour, 2);
  EXPECT_EQ(read.SubElement, 3);
  EXPECT_EQ(read.Side, 1);
  EXPECT_EQ(read.CurvePoint, 7);
  EXPECT_EQ(read.Parameter, 0.25);
  EXPECT_EQ(read.DrawItem, 1);
  EXPECT_EQ(read.Interpretation, 2);
  EXPECT_EQ(read.CellIndex, 4);
  EXPECT_EQ(read.DataVersion, 64270);
  EXPECT_EQ(read.RealA, 0.5);
  EXPECT_EQ(read.RealB, 0.75);
}

// Connectors of old drawings have shorter lists, under other names.
TEST_F(ConnectorTest, ReadsTheRecordsOfOldConnectors) {
  const QORISpecObject_var feature = connector;
  const QORISpecAttribute_var integers = feature->AddAttribute("IntAtt", tk_list, tk_integer, sp_IN);
  for (const int value : {2, 7, 0, 3, 1}) integers->SetInt(value);
  QORAnnAssociativity record;
  // The old list has no place for this field, so reading must leave the 5 alone.
  record.DrawItem = 5;
  ASSERT_EQ(connector->GetStoredAssociativity(record), S_OK);
  EXPECT_EQ(record.CurvePoint, 7);
  EXPECT_EQ(record.Side, 1);
  EXPECT_EQ(record.CellIndex, 1);
  EXPECT_EQ(record.DrawItem, 5);
  // Storing makes the old list longer, from five to seven values, instead of adding a second list
  // under the new name beside it.
  connector->SetStoredAssociativity(record);
  EXPECT_FALSE(feature->GetAttribute("AssocData1Int")) << "they keep their lists";
  EXPECT_EQ(integers->GetListSize(), 7);
}

TEST_F(ConnectorTest, TellsTheLengthOfAPieceFromAPlaceOnACurve) {
  constexpr struct {
    int point;
    double stored;
    bool isLength;
    // For an undefined point the sign tells the two apart: -2 is a length of 2, and 2 is a
    // parameter. With apParam the value is a parameter whatever its sign, and -2 stays -2.
    double parameter;
  } cases[] = {{apUndefined, -2, true, 2}, {apUndefined, 2, false, 2}, {apParam, -2, false, -2}};
  for (const auto& each : cases) {
    QORAnnAssociativity record;
    record.CurvePoint = each.point;
    record.Parameter = each.stored;
    connector->SetStoredAssociativity(record);
    // The second round reads what the first one wrote back. The record then holds a length of 2
    // without its sign, so storing has to turn it into -2 again, or it would come back as a
    // parameter.
    for (const char* when : {"as connectors have always stored it", "and again"}) {
      ASSERT_EQ(connector->GetStoredAssociativity(record), S_OK);
      EXPECT_EQ(record.IsLength, each.isLength) << when;
      EXPECT_EQ(record.Parameter, each.parameter) << when;
      connector->SetStoredAssociativity(record);
    }
  }
}

TEST_F(ConnectorTest, KeepsItsGeometryWhenItIsIsolated) {
  const QORAnnConfiguration& configuration = QORAnnConfiguration::AnnGvqConfig;
  const QORAnnEllipse2D ellipse({0, 0, configuration}, 10, 5, {1, 0}, 0, 1, configuration);
  QORAnn2DGeometry geometry(ellipse);
  // An ellipse can't be kept. The refusal has to come before anything of the link is given up.
  EXPECT_EQ(QORCntrUtilities::Isolate(connector, &geometry), E_FAIL);
  EXPECT_EQ(CellOf(connector), Left()) << "what can't be kept leaves the link";

  // A full circle around the hole's axis at (25, 30), with the radius given as the vector (6, 0).
  geometry = QORAnn2DGeometry(QORAnnCircle2D({25, 30, configuration}, {6, 0}, 2 * std::numbers::pi, configuration));
  EXPECT_EQ(QORCntrUtilities::Isolate(connector, &geometry), S_OK);
  EXPECT_EQ(QORCntrUtilities::GetCntrType(connector), DrwCntrTypeConvertedGeom);
  EXPECT_FALSE(CellOf(connector));
  const QORListValQORBaseUnknown_var elements = QORIConnector_var(connector)->ListPointedElements("", nullptr);
  const IDMCircle2D_var circle = elements.Size() ? elements[1] : nullptr;
  ASSERT_TRUE(circle);
  double centre[2], radius = 0;
  circle->GetCircleData(centre, &radius);
  EXPECT_EQ(centre[0], 25);
  EXPECT_EQ(radius, 6);
  // The kept circle depends on nothing outside the connector, so there is nothing left to follow.
  EXPECT_TRUE(IsUpToDate(connector));
}

TEST_F(ConnectorTest, RecordsTheSectionThatCutsItsTarget) {
  const QORISpecObject_var line = sheet.Line({0, 0}, {10, 0});
  QORISpecObject_var section;
  // A value that the calls below don't expect first, to show that the flag isn't touched while no
  // section is recorded.
  int flag = 5;
  EXPECT_EQ(QORCntrUtilities::GetSectionData(connector, section, flag), S_FALSE);
  EXPECT_EQ(flag, 5);
  // Each call replaces the section recorded before. CntrNoSectionFlag is stored like any other
  // value and doesn't remove the line.
  for (const int wanted : {CntrNoSectionFlag, 1, 0}) {
    EXPECT_EQ(QORCntrUtilities::SetSectionData(connector, line, wanted), S_OK);
    EXPECT_EQ(QORCntrUtilities::GetSectionData(connector, section, flag), S_OK);
    EXPECT_EQ(section, line);
    EXPECT_EQ(flag, wanted);
  }
  EXPECT_EQ(QORCntrUtilities::SetSectionData(connector, nullptr, 1), E_FAIL);
}

TEST_F(ConnectorTest, LeadsToTheElementsOfATechnologicalLink) {
  const QORISpecObject_var line = sheet.Line({0, 0}, {30, 40});
  const QORIDrwConnector_var link = QORDrwConnectorFactory::CreateDrwConnector(line, sheet.view, NULL_var);
  ASSERT_TRUE(link);
  EXPECT_EQ(QORCntrUtilities::GetCntrType(link), DrwCntrTypeTechnoLink);
  QORVar<QORIUnknownList> elements;
  ASSERT_EQ(link->GetPointedElementList(elements.Receive()), S_OK);
  IDMLine2D_var found;
  const auto out = found.ReceiveAny();
  // This list counts from 0, whereas the list of geometry further down counts from 1.
  ASSERT_EQ(elements->Item(0, out.iid, out.object), S_OK);

  Update(link);
  EXPECT_TRUE(IsUpToDate(link));
  // Moves the end of the line from (30, 40) to (3, 4). The geometry given in space has to end
  // there too, with z = 0.
  QORFields(line).SetReals("Data", {0, 0, 3, 4});
  EXPECT_FALSE(IsUpToDate(link)) << "what hangs on it has to follow";
  const QORListValQORBaseUnknown_var geometry = QORIConnector_var(link)->ListPointedElements("", nullptr);
  ASSERT_EQ(geometry.Size(), 1);
  const QORCurve_var inSpace = geometry[1];
  ASSERT_TRUE(inSpace);
  EXPECT_EQ(inSpace->EvalPoint(inSpace->GetLimits().GetHigh()), QORMathPoint(3, 4, 0));

  QORDeleteFeature(line);
  // Without its element the link reports failure rather than an empty list.
  EXPECT_EQ(link->GetPointedElementList(elements.Receive()), E_FAIL);
}

// The drawing makes them for applications: on what lies in it, or in the part that the product shows.
TEST_F(ConnectorTest, LeadsToAFeatureThatKnowsItsCells) {
  QORFeatureCatalog::AddType("TestSurface", "Feature", "Part:x");
  // The surface can lie in any container, but its cells are those of this plate. The cases thus
  // differ in where the feature lies, not in what it shows.
  const auto addSurface = [&](const QORIContainer_var& container) {
    const QORISpecObject_var surface = QORFeatureCatalog::Create("TestSurface", container);
    QORFields(surface).SetObject("Part", plate.tool);
    return surface;
  };
  const Plate other;
  const QORIContainer_var drawing = sheet.GetContainer();
  // The instance lies in the drawing and refers to the part's root. This is what lets features of
  // the drawing and of the part be pointed at through it.
  const QORISpecObject_var instance = QORFeatureCatalog::Create("PrdInstance", drawing);
  const QORIProduct_var root = plate.GetRoot();
  QORFields(instance).SetObject("Reference", root);
  // "In another part" is refused although the surface's cells belong to the plate: the feature has
  // to lie in the drawing or in the part shown. With the root as product, a feature of the drawing
  // has no instance to go with.
  const struct {
    const char* what;
    QORBaseUnknown_var product, feature;
    HRESULT result;
  } cases[] = {{"in the drawing", instance, addSurface(drawing), S_OK},
               {"in the part", instance, addSurface(plate.tool->GetFeatContainer()), S_OK},
               {"in another part", instance, addSurface(other.tool->GetFeatContainer()), E_FAIL},
               {"shown elsewhere", root, addSurface(drawing), E_FAIL},
               {"without cells of its own", instance, plate.pad, E_FAIL},
               {"nothing", instance, nullptr, E_UNEXPECTED}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    QORBaseUnknown_var product = each.product, feature = each.feature;
    QORIConnector_var made;
    ASSERT_EQ(QORIDrwConnectorFactory_var(drawing)->CreateConnector(product, feature, nullptr, made, 0), each.result);
    // A failed call has to leave the connector empty, whatever the reason.
    ASSERT_EQ(static_cast<bool>(made), each.result == S_OK);
    if (!made) continue;
    EXPECT_EQ(QORCntrUtilities::GetCntrType(made), DrwCntrTypeLinkedPointedFeat);
    EXPECT_EQ(CellOf(made), Left());
    QORISpecObject_var pointed;
    EXPECT_EQ(QORIDrwConnector_var(made)->GetPointedSpecFeat(pointed), S_OK);
    EXPECT_EQ(pointed, each.feature);
  }
}

TEST_F(ConnectorTest, LetsANoteFollowAnEdgeOfThePart) {
  QORListValQORBaseUnknown_var edges;
  Left()->ListLoopEdges(1, edges);
  // The loop may also have straight edges, so the first one that lies on a circle is taken.
  const auto circle =
      std::find_if(edges.begin(), edges.end(), [](const QOREdge_var edge) { return QORCircle_var(edge->GetCurve()); });
  const QORIDrwConnector_var onEdge = Connect(*circle);
  const QORISpecObject_var feature = sheet.Add("DrwSimpleText");
  view->AddElement(feature);
  const QORIDrwAnnotation_var note = feature;
  note->InitPosition(33, 30, 0);  // 2 mm beside the hole
  ASSERT_EQ(note->SetAssociativePosition(onEdge, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const auto getPosition = [&] {
    QORMathPoint2D position;
    note->GetPosition(position.x, position.y);
    return position;
  };
  // The view isn't updated here: the note has to bring its connector up to date by itself.
  Update(feature);
  EXPECT_EQ(getPosition(), QORMathPoint2D(33, 30));
  // The hole's edge moves from x = 25 + 6 = 31 to 25 + 10 = 35, and the note keeps its 2 mm: 33
  // becomes 37.
  Plate::SetDiameter(plate.left, 20);
  Update(feature);
  EXPECT_EQ(getPosition(), QORMathPoint2D(37, 30)) << "also when the note alone is updated";
  EXPECT_TRUE(IsUpToDate(feature));
  // This time the view is updated, and the note has to follow as one of its elements.
  Plate::MoveHole(plate.left, 25, 28);
  Update(view);
  EXPECT_EQ(getPosition(), QORMathPoint2D(37, 28));
}

// As long as it is hidden, the note stands where it was.
TEST_F(ConnectorTest, LetsANoteWaitForAnEdgeThatItsViewDoesNotShow) {
  const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
  // Finds the plate's right side as the straight edge whose two ends both lie beyond x = 99.
  // Looking at one end alone would also accept edges that merely reach that side.
  const auto right = std::find_if(edges.begin(), edges.end(), [](const QOREdge_var edge) {
    const QORCurve_var curve = edge->GetTrimmedCurve();
    return QORLine_var(curve) && curve->EvalPoint(curve->GetLimits().GetLow()).x > 99 &&
           curve->EvalPoint(curve->GetLimits().GetHigh()).x > 99;
  });
  const QORIDrwConnector_var onEdge = Connect(*right);
  const QORISpecObject_var feature = sheet.Add("DrwSimpleText");
  view->AddElement(feature);
  const QORIDrwAnnotation_var note = feature;
  note->InitPosition(103, 20, 0);
  ASSERT_EQ(note->SetAssociativePosition(onEdge, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  // Updates the whole drawing before it reads, so the positions below are those after an update.
  const auto getPosition = [&] {
    QORUpdateContainer(sheet.GetContainer());
    QORMathPoint2D position;
    note->GetPosition(position.x, position.y);
    return position;
  };
  // The break runs from x = 90 to 110 and hides the edge at 100. It is a transaction of its own,
  // so that one Undo shows the edge again.
  QORUndoManager::Begin();
  QORDrawingServices::AddBreak(view, {90, 0}, {110, 0}, 0, -10);
  QORUndoManager::Commit();
  EXPECT_EQ(getPosition(), QORMathPoint2D(103, 20));
  const QORISpecObject_var late = sheet.Add("DrwSimpleText");
  EXPECT_EQ(QORIDrwAnnotation_var(late)->SetAssociativePosition(onEdge, 0.0, 1, AssDefaultBehavior, AssNearestPoint),
            E_FAIL)
      << "there is nothing to stand on";
  QORUndoManager::Undo();
  // The right side moves from 100 to 110. The note still has its distance of 3 from before the
  // break, so it goes to 113.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60});
  EXPECT_EQ(getPosition(), QORMathPoint2D(113, 20));
}

TEST_F(ConnectorTest, LetsANoteFollowWhatIsDrawnLikeAnyTie) {
  const double corner[] = {5, 5};
  const QORI2DWFFactory_var factory = sheet.view;
  for (const QORISpecObject_var& element :
       {sheet.Line({0, 0}, {100, 0}), sheet.Circle({20, 0}, 5), QORISpecObject_var(factory->CreatePoint(corner))}) {
    SCOPED_TRACE(element->GetType().ConvertToChar());
    const QORIConnector_var link = QORDrwConnectorFactory::CreateDrwConnector(element, sheet.view, NULL_var);
    const QORISpecObject_var notes[] = {sheet.Add("DrwSimpleText"), sheet.Add("DrwSimpleText")};
    // One note is tied to the element itself, the other to a connector on it. The first serves as
    // the measure for the second.
    const QORBaseUnknown_var ties[] = {element, link};
    for (const int i : {0, 1}) {
      const QORIDrwAnnotation_var note = notes[i];
      note->InitPosition(10, 3, 0);
      EXPECT_EQ(note->SetAssociativePosition(ties[i], 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
      EXPECT_EQ(note->SetAssociativeOrientation(ties[i], AssNearestPoint), S_OK);
    }
    QORSketchServices::Transform(element, QORMathTransformation2D::Rotation({0, 0}, 0.5));
    QORMathPoint2D places[2];
    for (const int i : {0, 1}) {
      Update(notes[i]);
      QORIDrwAnnotation_var(notes[i])->GetPosition(places[i].x, places[i].y);
    }
    // Makes sure that the note moved at all; two notes left at (10, 3) would also agree with each
    // other.
    EXPECT_GT(places[1].DistanceTo({10, 3}), 1);
    EXPECT_LT(places[1].DistanceTo(places[0]), 1e-9);
    EXPECT_NEAR(QORIDrwAnnotation_var(notes[1])->GetOrientation(), QORIDrwAnnotation_var(notes[0])->GetOrientation(),
                1e-9);
  }
}

TEST_F(ConnectorTest, LetsANoteKeepItsLineWhenItIsMoved) {
  const QORISpecObject_var line = sheet.Line({0, 0}, {100, 0}), note = sheet.Add("DrwSimpleText");
  const QORIConnector_var link = QORDrwConnectorFactory::CreateDrwConnector(line, sheet.view, NULL_var);
  const QORIDrwAnnotation_var annotation = note;
  annotation->InitPosition(10, 3, 0);
  ASSERT_EQ(annotation->SetAssociativePosition(link, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  // The move takes the note to (30, 5), so it now belongs to the line's point at x = 30 with a
  // distance of 5.
  EXPECT_EQ(QORDrawingCommands::Move({note}, QORMathTransformation2D({}, {20, 2})), S_OK);
  // Lifting the line by 10 gives 10 + 5 = 15. With the distance of 3 from before the move it would
  // be 13.
  QORFields(line).SetReals("Data", {0, 10, 100, 10});
  Update(note);
  QORMathPoint2D position;
  annotation->GetPosition(position.x, position.y);
  EXPECT_EQ(position, QORMathPoint2D(30, 15));
}
