// Connectors that are copied, exported, moved or led to another document.
#include <algorithm>
#include <set>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/commands.h"
#include "host/drawing/records.h"
#include "host/features/associations.h"
#include "host/features/copy_paste.h"
#include "host/features/early_spec.h"
#include "host/features/feature_types.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/part/tech_results.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/connectors/scene.h"

namespace {

// As older drawings have it.
class PlaceOfPart : public QOROsmEarlyEmulator {
 public:
  // The static instance below runs this before any test starts, so the type is known by the time
  // QORCreateEarlySpec asks for it by name.
  PlaceOfPart() { Register("PlaceOfPart"); }
  void OnCreate(QORBaseUnknown* early) override { QORIEarlySpec_var(early)->AddFacet("Place", "Place", 1, 1, 0); }
} placeOfPart;

}  // namespace

TEST_F(ConnectorTest, IsLedToTheSameCellOfAnotherPart) {
  const Plate other;
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), other.document->GetDocId()), S_OK);
  // The expected cell is found by its radius of 6 in the other body. This has to happen before the
  // next line changes the diameter there.
  EXPECT_EQ(CellOf(connector), FindCylinder(other.GetBody(), 6));
  // Editing the other part now makes the connector out of date, which shows that it watches the
  // new part and not merely points into it.
  Plate::SetDiameter(other.left, 16);
  EXPECT_FALSE(IsUpToDate(connector));
}

// Or it would tell the measures of a part beside the picture of another.
TEST_F(ConnectorTest, IsLedToAnotherPartTogetherWithItsView) {
  const Plate other;
  // The two parts must differ, or the picture could not tell which of them it shows: the left hole
  // has a radius of 6 in the plate and 16 / 2 = 8 here.
  Plate::SetDiameter(other.left, 16);
  QORMoveLinksToDocument(sheet.GetContainer(), other.document->GetDocId());
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // Collects the radii of the circles that the view shows at the time of the call. Items that are
  // no circles convert to null and are passed over.
  const auto holes = [this] {
    std::multiset<double> radii;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (const QORPCircle_var circle = item->GetGeometry()) radii.insert(circle->GetRadius());
    return radii;
  };
  EXPECT_TRUE(holes().contains(8));
  // A diameter of 14 would show as a radius of 7 if the view were still computed from the former
  // part.
  Plate::SetDiameter(plate.left, 14);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_FALSE(holes().contains(7)) << "it still follows the former part";
}

TEST_F(ConnectorTest, TakesNoOtherCellWhenTheNewPartLacksItsOwn) {
  const Plate other;
  // The other part keeps its right hole, a cylinder as well, which must not be taken as a
  // substitute.
  QORDeleteFeature(other.left);
  QORMoveLinksToDocument(sheet.GetContainer(), other.document->GetDocId());
  EXPECT_FALSE(CellOf(connector));
  // The connector has kept the description of its cell while it led nowhere. Going back to the
  // first part is enough to find the cell again, without connecting anew.
  QORMoveLinksToDocument(sheet.GetContainer(), plate.document->GetDocId());
  EXPECT_EQ(CellOf(connector), Left()) << "it is there again";
}

// Dimensions that a part has offered to an older drawing keep what they describe by plain links.
TEST_F(ConnectorTest, LeavesNoOldLinkOfADimensionBehind) {
  const Plate other;
  const QORISpecObject_var dimension = sheet.Add("DrwDimension");
  const QORISpecAttribute_var described = dimension->AddAttribute("GenDimDescribedObject", tk_specobject, sp_NEUTRAL);
  // A direct link to a feature, unlike the one below, which takes the way through the early
  // object. Moving the links has to reach both.
  described->SetSpecObject(plate.left);
  const QORIEarlySpec_var place = QORCreateEarlySpec("PlaceOfPart", "", sheet.GetContainer());
  ASSERT_TRUE(place);
  dimension->AddAttribute("3DStable", tk_specobject, sp_NEUTRAL)->SetSpecObject(place);
  // The right hole is used here and the left one above, so that a mix-up of the two links would
  // show.
  ASSERT_EQ(place->SetSpecLink(plate.right, 1), S_OK);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), other.document->GetDocId()), S_OK);
  EXPECT_EQ(described->GetSpecObject(), other.left);
  EXPECT_EQ(place->GetSpecLink(1), other.right);
}

TEST_F(ConnectorTest, IsLedToThePartInAnotherAssembly) {
  const Plate other;
  // Returns the root of a new assembly and its instance of the part. With a null part the assembly
  // stays empty and the instance is null.
  const auto assemble = [](QORDocument* part) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    return std::pair(root, part ? QORProductBuilder::AddInstance(root, part) : QORIProduct_var());
  };
  const auto [root, instance] = assemble(plate.document);
  const auto [otherRoot, otherInstance] = assemble(other.document);
  const QORIProduct_var emptyRoot = assemble(nullptr).first;
  const Sheet drawing;
  // The connector is made with the instance as its product, not the root, so a move has to find
  // the matching instance in the new assembly as well as the cell in its part.
  const QORIDrwConnector_var inAssembly = QORDrwConnectorFactory::CreateDrwConnector(
      drawing.GetContainer(), instance, Left(), plate.GetBody(), drawing.Show(root, Sheet::Top()));
  const auto moveTo = [&drawing](const QORILinkableObject_var& target) {
    QORMoveLinksToDocument(drawing.GetContainer(), target->GetDocument()->GetDocId());
  };
  moveTo(otherRoot);
  EXPECT_EQ(QORCntrUtilities::GetProduct(inAssembly), otherInstance);
  EXPECT_EQ(CellOf(inAssembly), FindCylinder(other.GetBody(), 6));
  const Plate closed;
  // The radius of 8 occurs in neither of the other two parts' left holes, so it proves below that
  // the cell comes from this part.
  Plate::SetDiameter(closed.left, 16);
  const QORIProduct_var closedRoot = assemble(closed.document).first;
  // Must follow the building of the assembly, which needs the open document to add its instance.
  closed.document->Close();
  moveTo(closedRoot);
  EXPECT_FALSE(CellOf(inAssembly)) << "its part isn't open";
  closed.document->Load();
  // Loading the part isn't enough; the update makes the connector look for its cell again.
  Update(inAssembly);
  const QORFace_var hole = CellOf(inAssembly);
  ASSERT_TRUE(hole);
  EXPECT_EQ(QORCylinder_var(hole->GetSurface())->GetRadius(), 8);
  // Here no instance can take the place of the former one. The links have to be dropped
  // altogether, not left at the last assembly.
  moveTo(emptyRoot);
  EXPECT_FALSE(CellOf(inAssembly));
  EXPECT_FALSE(QORCntrUtilities::HasExternalLink(inAssembly)) << "nothing leads to the assembly before";
}

// An assembly shows another part in the place of the one before.
TEST_F(ConnectorTest, FollowsAReplacedPart) {
  const Plate other;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, plate.document);
  const QORIView_var shown = sheet.Show(root, Sheet::Top());
  const auto connect = [&](const QORCntrCreation& creation) {
    return QORIDrwConnector_var(QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), instance, Left(),
                                                                           plate.GetBody(), shown, creation));
  };
  // Both connectors lead to the same hole and differ just in autoRestore. After the exchange an
  // update restores the first one, while the second stays without a cell.
  const QORIDrwConnector_var follows = connect({}), stays = connect({.autoRestore = false});
  const QORIProduct_var replacement = other.GetRoot();
  // The instance remains the same object and shows another product, so the drawing's links to the
  // assembly are not touched at all.
  QORFields(instance).SetObject("Reference", replacement);
  EXPECT_FALSE(CellOf(follows)) << "it has not been updated";
  for (const QORIDrwConnector_var& each : {follows, stays}) Update(each);
  EXPECT_EQ(CellOf(follows), FindCylinder(other.GetBody(), 6));
  EXPECT_FALSE(CellOf(stays));

  const Plate withoutHole;
  QORDeleteFeature(withoutHole.left);
  // The hole is missing at first and then comes back with the plate. In the first round
  // FindCylinder is meant to find nothing, so both sides are null; in the second the connector has
  // to recover from that.
  for (const Plate* shown : std::initializer_list<const Plate*>{&withoutHole, &plate}) {
    const QORIProduct_var part = shown->GetRoot();
    QORFields(instance).SetObject("Reference", part);
    Update(follows);
    EXPECT_EQ(CellOf(follows), FindCylinder(shown->GetBody(), 6));
  }
}

// Whether the assembly shows another part, or the drawing another assembly.
TEST(LeadersAtAPart, StayOnTheLinesOfItsReplacement) {
  // Three ways to exchange the part: under the same instance, by leading the drawing to another
  // assembly, and the latter while the former documents are closed.
  enum Exchange { InItsAssembly, WithItsAssembly, WhileClosed };
  for (const Exchange exchange : {InItsAssembly, WithItsAssembly, WhileClosed}) {
    SCOPED_TRACE(exchange);
    const Plate plate, other;
    Plate::SetDiameter(other.left, 16);
    // Both parts get a feature with a curve named "mark", a circle around (50, 10) of radius 3 in
    // the first and 4 in the other. The name is the same, so the leader can find its counterpart,
    // and the radii tell the two apart.
    for (const auto& [part, radius] : {std::pair(&plate, 3), std::pair(&other, 4)}) {
      const QORISpecObject_var feature = QORFields(part->tool).Make("Features", "PrtUserFeature");
      QORIDrwTmpGeomOnFeat_var(feature)->SetCurve(
          "mark", QORCreatePXMContainer(0)->CreateCircle(radius, {{50, 10, 10}, {1, 0, 0}, {0, 1, 0}}));
    }
    const auto assemble = [](const Plate& part) {
      const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
      return std::pair(root, QORProductBuilder::AddInstance(root, part.document));
    };
    const auto [root, instance] = assemble(plate);
    const Sheet drawing;
    const QORIView_var shown = drawing.Show(root, Sheet::Top());
    // Puts the leader on top of the circle and then links it to the drawn item with exactly this
    // radius. Should no circle match, the leader stays unlinked and the distances checked at the
    // end come out wrong.
    const auto point = [&](const QORMathPoint2D& centre, double radius) {
      const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(drawing.GetContainer());
      leader->SetPoint(0, centre.x, centre.y + radius);
      for (const QORIDrawItem_var& item : Sheet::ItemsOf(shown))
        if (const QORPCircle_var circle = item->GetGeometry(); circle && circle->GetRadius() == radius) {
          EXPECT_EQ(leader->SetPointedElement(item), S_OK);
        }
      return leader;
    };
    const QORIDrwLeader_var atHole = point({25, 30}, 6), atMark = point({50, 10}, 3);

    if (exchange == InItsAssembly) {
      const QORIProduct_var replacement = other.GetRoot();
      QORFields(instance).SetObject("Reference", replacement);
    } else {
      const QORILinkableObject_var target = assemble(other).first;
      // The new assembly is built before this, and its own documents stay open. The move has to do
      // without the former part and assembly, whose contents can't be asked any more.
      if (exchange == WhileClosed)
        for (QORDocument* document : {plate.document, QORILinkableObject_var(root)->GetDocument()}) document->Close();
      EXPECT_EQ(QORMoveLinksToDocument(drawing.GetContainer(), target->GetDocument()->GetDocId()), S_OK);
    }
    ASSERT_EQ(QORUpdateContainer(drawing.GetContainer()), S_OK);
    // The leader started 6 from the centre of the hole and has to end 8 from it. An unchanged end
    // point at (25, 36) would give 6 and fail. The mark goes from 3 to 4 in the same way.
    EXPECT_NEAR(atHole->GetPoint(1).DistanceTo({25, 30}), 8, 1e-6);
    EXPECT_NEAR(atMark->GetPoint(1).DistanceTo({50, 10}), 4, 1e-6);
  }
}

// The drawing is led to a revision without the hole, and on to the next one, which has it again.
TEST(LeadersAtAPart, ComeBackToAHoleThatOneRevisionLacked) {
  // The revision without the hole is shown as the part itself, as an instance in an assembly, or
  // by an assembly from which the part is missing.
  enum Shown { Alone, InAssembly, MissingInAssembly };
  for (const Shown shown : {Alone, InAssembly, MissingInAssembly}) {
    SCOPED_TRACE(shown);
    const Plate plate, lacking, next;
    QORDeleteFeature(lacking.left);
    Plate::SetDiameter(next.left, 16);
    const auto show = [shown](const Plate& part) {
      if (shown == Alone) return part.GetRoot();
      const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
      // Deleting the left hole has made it null in the lacking part. With MissingInAssembly that
      // part is therefore not added and its assembly stays empty, while the plate and the next
      // revision get their instances as usual.
      if (shown == InAssembly || !part.left->IsNull()) QORProductBuilder::AddInstance(root, part.document);
      return root;
    };
    const Sheet drawing;
    const QORIView_var view = drawing.Show(show(plate), Sheet::Top());
    QORBaseUnknown_var rim;
    // The rim is known by its radius of 6, half of the hole's diameter of 12.
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (const QORPCircle_var circle = item->GetGeometry(); circle && circle->GetRadius() == 6) rim = item;
    QORUnicodeString number = "7";
    const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
    // The hole's centre is (25, 30), so the balloon's leader starts at the top of the rim, at y =
    // 30 + 6 = 36. The roughness symbol below sits at the bottom, at y = 30 - 6 = 24.
    const QORIDrwLeader_var leader =
        QORIDrwEltWithLeader_var(QORDrwBalloonFactory(view).CreateBalloon(25, 36, 45, 60, number))->GetLeader(1);
    const QORIDrwAnnotation_var symbol = QORDrwRoughnessFactory(view).CreateDrwRoughness(25, 24, 3.5, texts, 1, 1, 1);
    ASSERT_EQ(leader->SetPointedElement(rim), S_OK);
    ASSERT_EQ(symbol->SetAssociativePosition(rim, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);

    // The order is the point of the test: the links have to outlast a round in which their hole
    // doesn't exist.
    for (const Plate* part : {&lacking, &next}) {
      const QORILinkableObject_var target = show(*part);
      QORMoveLinksToDocument(drawing.GetContainer(), target->GetDocument()->GetDocId());
      QORUpdateContainer(drawing.GetContainer());
      // The leader has no associative position while the hole is missing and regains it with the
      // next revision, without being attached again.
      EXPECT_EQ(leader->GetAssociativePosition() != nullptr, part == &next);
    }
    QORMathPoint2D place;
    symbol->GetPosition(place.x, place.y);
    // With the radius of 8 the top of the rim is at y = 30 + 8 = 38 and the bottom at 30 - 8 = 22.
    // Both annotations have to keep their side of the hole.
    EXPECT_LT(leader->GetPoint(1).DistanceTo({25, 38}), 1e-6);
    EXPECT_LT(place.DistanceTo({25, 22}), 1e-6);
  }
}

TEST_F(ConnectorTest, IsPastedWithItsView) {
  const Sheet other;
  ASSERT_EQ(QORClipboard::Copy({view}), S_OK);
  const QORIView_var pasted = QORClipboard::Paste(other.sheet)[1];
  QORListValQORBaseUnknown_var connectors;
  // The other sheet had no connector of its own, so the one found there has come along with the
  // view.
  other.GetContainer()->ListMembers("QORIDrwConnector", connectors);
  ASSERT_EQ(connectors.Size(), 1);
  const QORIDrwConnector_var copy = connectors[1];
  EXPECT_EQ(QORIDrwEltInView_var(copy)->GetParentView(), pasted);
  EXPECT_EQ(CellOf(copy), Left());
  Plate::SetDiameter(plate.left, 16);
  // The hole is now looked up by its new radius, 16 / 2 = 8. The copy leads to the same part as
  // the original, so it follows the edit and is out of date as well.
  EXPECT_EQ(CellOf(copy), Left(8));
  EXPECT_FALSE(IsUpToDate(copy));
}

TEST_F(ConnectorTest, IsDuplicatedIntoTheGivenView) {
  const QORIView_var other = sheet.Show(plate.GetRoot(), Sheet::Front());
  QORISpecObject_var copy;
  ASSERT_EQ(QORDrwConnectorFactory::DuplicateDrwConnector(connector, copy, other), S_OK);
  EXPECT_EQ(QORIDrwEltInView_var(copy)->GetParentView(), other);
  EXPECT_EQ(CellOf(copy), Left());
  // A missing connector is reported as a failure, even with a view to put the copy into.
  EXPECT_EQ(QORDrwConnectorFactory::DuplicateDrwConnector(nullptr, copy, other), E_FAIL);

  const QORIConnector_var ofNoView =
      QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), plate.GetRoot(), Left(), plate.GetBody());
  // The original has no view that the copy could take over, so without a given one there is no
  // place for it. The next call names a view and succeeds.
  EXPECT_EQ(QORDrwConnectorFactory::DuplicateDrwConnector(ofNoView, copy, nullptr), E_FAIL);
  ASSERT_EQ(QORDrwConnectorFactory::DuplicateDrwConnector(ofNoView, copy, other), S_OK);
  EXPECT_EQ(QORIDrwEltInView_var(copy)->GetParentView(), other);
}

TEST_F(ConnectorTest, LosesItsLinksInAnExportedDrawingWithoutThePart) {
  for (const auto kind : {QORDrawingCommands::ForPDF, QORDrawingCommands::ForGlobalCopy}) {
    // A fresh target in each round keeps the count of connectors at one.
    const Scene exported;
    QORListValQORBaseUnknown_var copies, connectors;
    EXPECT_EQ(QORDrawingCommands::Export({view}, exported.GetContainer(), kind, nullptr, copies), S_OK);
    exported.GetContainer()->ListMembers("QORIDrwConnector", connectors);
    ASSERT_EQ(connectors.Size(), 1);
    // The part isn't among the exported elements. The copy must not reach back to the original
    // part, so it has neither a cell nor an external link.
    EXPECT_FALSE(CellOf(connectors[1]));
    EXPECT_FALSE(QORCntrUtilities::HasExternalLink(connectors[1]));
  }
  EXPECT_EQ(CellOf(connector), Left());
}

namespace {

// A view of 3D annotations lies in the document of its part, and both are exported together. The copy of its only
// connector, and of the part's root.
std::pair<QORIDrwConnector_var, QORISpecObject_var> ExportWithPart(const Plate& plate, const QORIView_var& inSpace,
                                                                   QORDrawingCommands::ExportKind kind) {
  const QORIContainer_var target = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Exported"))->GetFeatContainer();
  const QORISpecObject_var root = plate.GetRoot();
  QORListValQORBaseUnknown_var copies, connectors;
  // The root is named first, so its copy is the first of the copies returned below.
  EXPECT_EQ(QORDrawingCommands::Export({root, inSpace}, target, kind, nullptr, copies), S_OK);
  target->ListMembers("QORIDrwConnector", connectors);
  // This can't be an ASSERT, since those return without a value and the function has one to give.
  EXPECT_EQ(connectors.Size(), 1);
  return {connectors[1], copies[1]};
}

}  // namespace

TEST_F(ConnectorTest, IsLedToTheExportedPart) {
  const QORIContainer_var part = QORISpecObject_var(plate.tool)->GetFeatContainer();
  const QORIView_var inSpace = QORDrawingServices::New3DView(part, QORMathPlane());
  const QORIDrwConnector_var original =
      QORDrwConnectorFactory::CreateDrwConnector(part, plate.GetRoot(), Left(), plate.GetBody(), inSpace);
  ASSERT_TRUE(original);
  for (const auto kind : {QORDrawingCommands::ForPDF, QORDrawingCommands::ForGlobalCopy}) {
    const auto [copy, root] = ExportWithPart(plate, inSpace, kind);
    // The cell is compared with the body of the exported part, so a copy that still leads to the
    // original part fails. GetObjects counts from 0, unlike the lists elsewhere.
    const QORIGeometricalElement_var tool = QORFields(root).GetObjects("Tools")[0];
    EXPECT_EQ(CellOf(copy), FindCylinder(tool->GetBody(), 6)) << kind;
  }
}

// A groove splits the upper face, and the connector is for one of its two pieces.
TEST_F(ConnectorTest, IsLedToThePickedPieceOfASplitFace) {
  // The groove takes x = 45 to 50 and runs from y = -5 to y = 65, past both sides of the plate. It
  // starts at z = 5 and is 10 high, so it goes through the upper face at z = 10 and leaves two
  // separate pieces.
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, {45, -5, 1, 50, -5, 1, 50, 65, 1, 45, 65}, 10,
                         1);
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  // The low limit of z is above 9.9 just for faces that lie entirely at the top; the walls of the
  // plate reach further down.
  const auto upper = std::find_if(faces.begin(), faces.end(),
                                  [](const QORFace_var face) { return face->GetBox().GetLowLimit().z > 9.9; });
  ASSERT_NE(upper, faces.end());
  const QORIContainer_var part = QORISpecObject_var(plate.tool)->GetFeatContainer();
  // Tells the pieces apart by where they begin in x. The value -1 stands for a missing cell, as no
  // piece begins left of 0.
  const auto getPlace = [](const QORCell_var& cell) { return cell ? QORFace_var(cell)->GetBox().GetLowLimit().x : -1; };
  std::set<double> places;
  for (const int picked : {1, 2})
    for (const auto kind : {QORDrawingCommands::ForPDF, QORDrawingCommands::ForGlobalCopy}) {
      // A new view in each round, because ExportWithPart expects a single connector in it.
      const QORIView_var inSpace = QORDrawingServices::New3DView(part, QORMathPlane());
      QORAnnAssociativity record;
      // The same face is handed over in each round; the index in the record chooses between the
      // pieces.
      record.CellIndex = picked;
      const QORIDrwConnector_var original = QORDrwConnectorFactory::CreateDrwConnector(
          part, plate.GetRoot(), *upper, plate.GetBody(), inSpace, {.associativity = &record});
      places.insert(getPlace(CellOf(original)));
      const QORIDrwConnector_var copy = ExportWithPart(plate, inSpace, kind).first;
      EXPECT_EQ(getPlace(CellOf(copy)), getPlace(CellOf(original))) << picked << " " << kind;
    }
  // Two missing cells would also agree in the comparison above, as -1 equals -1. Two different
  // places show that the index was heeded.
  EXPECT_EQ(places.size(), 2u) << "each piece was picked once";
}

// Two grooves leave four pieces of the upper face. One of them is deleted and made anew, at nearly the same place.
TEST_F(ConnectorTest, LeadsToNoOtherPieceOfASplitFace) {
  // This groove divides the upper face in x, at 39 to 44; the second one crosses it in y.
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, {39, -5, 1, 44, -5, 1, 44, 65, 1, 39, 65}, 10,
                         1);
  const QORISpecObject_var groove = plate.AddGroove(28, 38);
  std::vector<std::pair<QORIDrwConnector_var, QORMathBox>> made;
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  // The box is stored together with the connector, because the face itself changes with the edits
  // that follow.
  for (const QORFace_var face : faces)
    if (face->GetBox().GetLowLimit().z > 9.9) made.emplace_back(Connect(face), face->GetBox());
  ASSERT_EQ(made.size(), 4u);
  QORDeleteFeature(groove);
  // Without the second groove two pieces remain, and two connectors may share one. None of them
  // may be lost.
  for (const auto& each : made) EXPECT_TRUE(CellOf(each.first)) << "it is part of a larger piece";
  plate.AddGroove(23, 31);
  for (const auto& [piece, before] : made) {
    const QORFace_var face = CellOf(piece);
    ASSERT_TRUE(face);
    const QORMathBox now = face->GetBox();
    // The two ranges in y have to overlap. A piece that reached from 0 to 28 may now reach from 0
    // to 23, but not from 31 on, since 31 is not below 28.
    EXPECT_TRUE(now.GetLowLimit().y < before.GetHigh().y && now.GetHigh().y > before.GetLowLimit().y)
        << "from " << before.GetLowLimit().y << " it went to " << now.GetLowLimit().y;
  }
}

TEST_F(ConnectorTest, MovesTheNumbersThatItKeeps) {
  const struct {
    QORISpecObject_var element;
    // For the line, (1, 2) turns to (-2, 1), shifts to (8, 1) and is mirrored to (8, -1); (3, 4)
    // becomes (6, -3) likewise. The circle's centre takes the same way as (1, 2), and its radius
    // of 5 stays.
    std::vector<double> moved;  // by a quarter turn and (10, 0), then mirrored on the x axis
  } cases[] = {{sheet.Line({1, 2}, {3, 4}), {2, 8, -1, 6, -3}}, {sheet.Circle({1, 2}, 5), {3, 8, -1, 5}}};
  const QORMathTransformation2D mirror({{1, 0}, {0, -1}}, {});
  const QORMathTransformation2D turn = QORMathTransformation2D({{0, 1}, {-1, 0}}, {10, 0});
  for (const auto& [element, moved] : cases) {
    const IDMCurve2D_var curve = element;
    QORBaseUnknown_var kept;
    ASSERT_EQ(QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), sheet.view, curve, kept.Receive()),
              S_OK);
    // The right factor applies first, so the turn comes before the mirror. The other way round,
    // (1, 2) would end at (12, 1).
    EXPECT_EQ(QORDrawingCommands::MoveWithView({kept, connector}, mirror * turn), S_OK);
    const std::vector<double> values = QORFields(kept).GetReals("YqToXqDimGeom");
    // Stops here when the sizes differ, as the loop reads both lists with one index.
    ASSERT_EQ(values.size(), moved.size());
    for (std::size_t i = 0; i < values.size(); ++i) EXPECT_NEAR(values[i], moved[i], 1e-9) << i;
  }
}

namespace {

// Works with results of the part, which have a label and a kind, instead of cells of its body.
// Labels may occur twice, and the tests ask which result a connector takes then.
struct ThreadConnectorTest : ConnectorTest {
  // The values are written to the result's "Kind" as they are, so they can't be renumbered freely.
  enum Kind { Hole = 0, Thread = 1 };
  QORISpecObject_var Add(const char* label, Kind kind) const {
    const QORISpecObject_var result = QORFields(plate.tool).Make("Results", "PrtTechRes");
    QORFields(result).SetText("Label", label);
    QORFields(result).SetInt("Kind", kind);
    return result;
  }
  QORIDrwConnector_var ConnectTo(const QORISpecObject_var& target) const {
    QORIConnector_var made;
    EXPECT_EQ(QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), plate.GetRoot(), target, view, made),
              S_OK);
    return made;
  }
  // Null stands for any outcome but S_OK, so a test can compare the target directly.
  static QORISpecObject_var TargetOf(const QORIDrwConnector_var& connector) {
    QORISpecObject_var target;
    return connector->GetPointedSpecFeat(target) == S_OK ? target : QORISpecObject_var();
  }
  // Deletes the target for a moment to see whether the connector would turn to another result, and
  // then restores it. Whoever calls this has set up a rival that it might wrongly take.
  static void ExpectOnly(const QORISpecObject_var& target, const QORIDrwConnector_var& connector) {
    ASSERT_EQ(TargetOf(connector), target);
    // The deletion is a step of its own, so that Undo takes back this and nothing the test did
    // before.
    QORUndoManager::Begin();
    QORDeleteFeature(target);
    QORUndoManager::Commit();
    EXPECT_FALSE(TargetOf(connector)) << "this is another one";
    QORUndoManager::Undo();
    EXPECT_EQ(TargetOf(connector), target);
  }
};

}  // namespace

TEST_F(ThreadConnectorTest, FindsAThreadAgainByItsName) {
  const QORISpecObject_var thread = Add("Thread.1", Thread);
  const QORIDrwConnector_var connector = ConnectTo(thread);
  EXPECT_EQ(QORCntrUtilities::GetCntrType(connector), DrwCntrTypeOnTechResult);
  EXPECT_EQ(TargetOf(connector), thread);
  EXPECT_EQ(Update(connector), 0);
  EXPECT_TRUE(IsUpToDate(connector));

  QORDeleteFeature(thread);
  EXPECT_FALSE(TargetOf(connector));
  const QORISpecObject_var again = Add("Thread.1", Thread);
  // The new thread is found by its label alone, even before an update.
  EXPECT_EQ(TargetOf(connector), again);
  EXPECT_EQ(Update(connector), 0);
  // The new name would break a search by "Thread.1". The connector must hold a link by now, which
  // the update above has made.
  QORFields(again).SetText("Label", "Outlet");
  EXPECT_EQ(TargetOf(connector), again) << "the update has linked it";
}

TEST_F(ThreadConnectorTest, LeadsToNoOtherThreadThatTookTheName) {
  const QORISpecObject_var thread = Add("Thread.1", Thread);
  const QORIDrwConnector_var connector = ConnectTo(thread);
  QORFields(thread).SetText("Label", "Inlet");
  // The update falls between the renaming and the arrival of the second thread. At this moment
  // "Inlet" is the name of the target and no thread is called "Thread.1", so the connector can
  // take note of the new name.
  QORUpdateContainer(sheet.GetContainer());
  Add("Thread.1", Thread);
  ExpectOnly(thread, connector);
}

TEST_F(ThreadConnectorTest, LeadsToNoHoleOfThatName) {
  // The hole comes first, so a search by the label alone would meet it before the thread.
  Add("M12", Hole);
  const QORISpecObject_var thread = Add("M12", Thread);
  ExpectOnly(thread, ConnectTo(thread));
}

// A feature of a part that names a result by its label and kind, instead of being linked to it.
TEST_F(ThreadConnectorTest, FindsTheResultOfTheKindThatAFeatureNames) {
  constexpr int userFeature = 2;
  const QORISpecObject_var root = plate.GetRoot();
  root->AddAttribute("Connectors", tk_list, tk_component, sp_NEUTRAL);
  // The three results share the label "M12", so the type of the feature has to settle the kind: 0
  // for the hole, 1 for the thread and 2 for the user feature.
  const struct {
    const char* type;
    QORISpecObject_var result;
  } cases[] = {{"DrwConnectorTechResHole", Add("M12", Hole)},
               {"DrwConnectorTechResThread", Add("M12", Thread)},
               {"DrwConnectorTechResUserFeat", Add("M12", static_cast<Kind>(userFeature))}};
  Add("M12", Thread);  // the first one counts
  for (const auto& [type, result] : cases) {
    SCOPED_TRACE(type);
    const QORISpecObject_var link = QORFields(root).Make("Connectors", "DrwConnectorTechnologicalResult");
    const QORIDrwConnectorFeatureAccess_var feature = QORFields(root).Make("Connectors", type);
    QORFields(feature).SetObject("TechnologicalResult", link);
    QORFields(feature).SetText("Label", "M14");
    // No result is called "M14". The failed search must leave no link behind, or the right label
    // could not take effect afterwards.
    EXPECT_FALSE(feature->GetFeature());
    QORFields(feature).SetText("Label", "M12");
    // Asking has an effect: the first search that succeeds also links the result. The label is
    // used just until then, so changing it back to "M14" makes no difference.
    EXPECT_EQ(feature->GetFeature(), result);
    QORFields(feature).SetText("Label", "M14");
    EXPECT_EQ(feature->GetFeature(), result) << "it is linked by now";

    QORBaseUnknown_Associations copies(root->GetFeatContainer());
    // Copying the tool copies its results too, and "copies" records which copy belongs to which
    // original.
    ASSERT_TRUE(plate.tool->InstanciateForCopy("", nullptr, nullptr, &copies));
    const QORISpecObject_var copy = copies.IsAssociatedTo(result);
    QORBaseUnknown_var former = result;
    // Reconcile looks up the former result in the associations and leads the link to its copy. The
    // feature is not touched itself, but gives the copy as it goes through this link.
    EXPECT_EQ(QORIDrwConnectorTechResReconciliation_var(link)->Reconcile(&former, &copies), S_OK);
    EXPECT_EQ(feature->GetFeature(), copy);
  }
}
