// Views: their place on the sheet, what they hold, and how they show a part.
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/modeler/body_builder.h"
#include "host/modeler/operators.h"
#include "tests/scene.h"

namespace {

// Used where points come straight from a projection or an attached leader; the section test allows
// 1e-6 instead for vertices of a computed cut.
constexpr double Near = 1e-9;

// Counts how often its view was placed anew, on the sheet and in space, and restricted.
class PlacingObserver
    : public QORImplements<QORIDftViewPositioningObserver, QORIViewPlaneObserver, QORIViewOperatorsObserver> {
  QOR_CLASS(PlacingObserver, QORBaseUnknown, QORDataExtension, "TestPlaced")
 public:
  // One counter per observed event, so a test of one event is not disturbed by the other two. They
  // are public because the tests bind a reference to a counter and read it again after each step.
  int count = 0, planes = 0, operators = 0;
  void AfterViewPositioned() override { ++count; }
  void OnViewPlaneModified() override { ++planes; }
  void OnViewOperatorsModified() override { ++operators; }
};
QOR_TIE(PlacingObserver, QORIDftViewPositioningObserver, QORIViewPlaneObserver, QORIViewOperatorsObserver)

const bool registered = [] {
  QORFeatureCatalog::AddType("TestPlaced", "Feature", "");
  QORFeatureCatalog::AddType("TestPart", "Feature", "Height:d=0");
  return true;
}();

// The order of the members matters: front is built from plane, and box from part. The sheet comes
// from the base, which is constructed before them.
struct PartScene : Scene {
  // Seen from the front: x to the right, z up.
  QORMathPlane plane{{0, 5, 0}, {1, 0, 0}, {0, 0, 1}};
  QORIView_var front = QORDrawingServices::NewProjectedView(sheet, ViewPrimary, "Front", plane);
  QORGeoFactory_var part = QORCreatePXMContainer(1e-3);
  // One corner lies at the origin: the box reaches from 0 to 20 in x and y and from 0 to 10 in z.
  // The section test relies on these limits.
  QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 20, 20, 10);

  ~PartScene() { QORClosePXMContainer(part); }
};

TEST(View, TellsItsAnnotationsWhenItIsPlaced) {
  const Scene scene;
  const QORISpecObject_var note = scene.Add("TestPlaced");
  // A reference, not a copy, so that every later check sees the present count.
  const int& told = QORExtensionOf<PlacingObserver>(note)->count;
  const QORIDftViewMakeUp_var place = scene.view;
  // Connecting twice must succeed and still register the note once. Otherwise the three changes
  // below would count as six.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(QORAnnModelToolbox::ConnectViewPositioning(note), S_OK);

  EXPECT_EQ(place->SetScale(0.5), S_OK);
  EXPECT_EQ(place->SetAngle(1), S_OK);
  EXPECT_EQ(place->SetPosition(30, 40), S_OK);
  EXPECT_EQ(told, 3);
  // A refused scale must neither change the view nor tell the observers. NaN is in the list
  // because a plain test for "zero or less" would let it through.
  for (const double bad : {0.0, -2.0, std::nan("")}) EXPECT_EQ(place->SetScale(bad), E_INVALIDARG) << bad;
  EXPECT_EQ(told, 3);
  double scale = 0, angle = 0, x = 0, y = 0;
  place->GetScale(scale), place->GetAngle(angle), place->GetPosition(x, y);
  EXPECT_TRUE(scale == 0.5 && angle == 1 && x == 30 && y == 40);

  // One disconnection is enough, although the note was connected twice above.
  EXPECT_EQ(QORAnnModelToolbox::DisconnectViewPositioning(note), S_OK);
  place->SetAngle(2);
  EXPECT_EQ(told, 3);
}

TEST(View, HoldsNothingThatCantBeInIt) {
  const Scene scene;
  const QORIDrwAnnotationHolder_var holder = scene.view->GetAnnotationHolder();
  // An unknown type gives a null object and not an error, so the null has to be refused one step
  // later, by AddElement.
  const QORISpecObject_var unknown = QORFeatureCatalog::Create("NoSuchType", scene.GetContainer());
  EXPECT_FALSE(unknown);
  EXPECT_EQ(scene.view->AddElement(unknown), E_INVALIDARG);
  EXPECT_EQ(scene.view->AddElement(scene.view), E_INVALIDARG) << "a view in itself";
  // The sheet is the father of the view, so taking it in would close a loop in the tree. The next
  // check shows that the refusals left the view under its sheet.
  EXPECT_EQ(holder->Add(scene.sheet), E_INVALIDARG);
  EXPECT_EQ(QORISpecObject_var(scene.view)->GetFather(), scene.sheet);

  // Adding to a view that is gone leaves the annotation where it was.
  const QORIView_var second = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second");
  const QORISpecObject_var note = scene.Add("DrwSimpleText");
  // The holder is fetched while the view still exists, so that both ways in, through the holder
  // and through the view itself, can be tried after the deletion.
  const QORIDrwAnnotationHolder_var gone = second->GetAnnotationHolder();
  EXPECT_EQ(QORDftModelToolbox::DeleteSpec(second), S_OK);
  EXPECT_TRUE(FAILED(gone->Add(note)));
  EXPECT_TRUE(FAILED(second->AddElement(note)));
  EXPECT_EQ(QORIDrwEltInView_var(note)->GetParentView(), scene.view);
}

TEST(View, IsNotMadeWithoutItsSheet) {
  EXPECT_FALSE(QORDrawingServices::NewSheet(NULL_var, "Sheet"));
  EXPECT_FALSE(QORDrawingServices::NewView(NULL_var, ViewSketched, "View"));
  EXPECT_FALSE(QORDrawingServices::NewProjectedView(NULL_var, ViewPrimary, "View", QORMathPlane()));
  EXPECT_FALSE(QORDrawingServices::NewDetail2D(NULL_var, "Detail"));
  EXPECT_FALSE(QORDftModelToolbox::FindMakeup(NULL_var));
  EXPECT_FALSE(QORDftModelToolbox::FindDrawing(NULL_var));
  // Deleting nothing counts as done, whereas connecting nothing to a sheet is an error. Callers
  // may therefore delete without testing for null first.
  EXPECT_EQ(QORDftModelToolbox::DeleteSpec(NULL_var), S_OK);
  EXPECT_EQ(QORAnnModelToolbox::ConnectToSheet(NULL_var), E_FAIL);

  const Scene scene;
  // A free-standing view is created from a sheet but does not belong to it: it knows no sheet and
  // does not become the current view. A sketched view does become current, as the undo test below
  // shows.
  const QORIView_var free = QORDrawingServices::NewView(scene.sheet, ViewFreeStanding, "Free");
  EXPECT_FALSE(free->GetSheet());
  EXPECT_FALSE(QORDftModelToolbox::FindMakeup(free));
  EXPECT_EQ(scene.sheet->GetCurrentView(), scene.view);
}

TEST(View, IsUndoneAndRedoneWithWhatItHolds) {
  const Scene scene;
  // Two transactions, so that each Undo has its own step to take back: first the scale, then the
  // view together with its note.
  QORUndoManager::Begin();
  const QORIView_var second = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second");
  // The note has to be created inside the transaction as well; otherwise undoing would take away
  // the view but leave the note alive.
  const QORISpecObject_var note = QORFeatureCatalog::Create("DrwSimpleText", scene.GetContainer());
  second->AddElement(note);
  QORUndoManager::Commit();
  const QORIDftViewMakeUp_var place = second;
  QORUndoManager::Begin();
  place->SetScale(4);
  QORUndoManager::Commit();

  double scale = 0;
  // Takes back the second transaction alone: the scale falls from 4 to the 1 that a new view
  // starts with, and the view itself stays.
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_TRUE(SUCCEEDED(place->GetScale(scale)) && scale == 1);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  // The handle outlives what it refers to: after the undo it is still held but its implementation
  // reports null. After the redo the same handle works again, so the checks below need no new
  // lookup.
  EXPECT_TRUE(note->GetImpl()->IsNull());
  EXPECT_EQ(scene.sheet->GetCurrentView(), scene.view);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  EXPECT_EQ(scene.sheet->GetCurrentView(), second);
  EXPECT_EQ(QORIDrwEltInView_var(note)->GetParentView(), second);
  EXPECT_TRUE(SUCCEEDED(place->GetScale(scale)) && scale == 4);
}

TEST(View, TakesItsAnnotationsAlongWhenItIsDeleted) {
  const Scene scene;
  // Both are put into the scene's view, which is why deleting that view has to take them along.
  const QORISpecObject_var note = scene.Add("DrwSimpleText"), line = scene.Line({0, 0}, {1, 0});
  QORUndoManager::Begin();
  EXPECT_EQ(QORDftModelToolbox::DeleteSpec(scene.view), S_OK);
  QORUndoManager::Commit();
  EXPECT_TRUE(note->GetImpl()->IsNull() && line->GetImpl()->IsNull());
  // The sheet must not keep pointing at the deleted view, and there is no other view here to
  // become current.
  EXPECT_FALSE(scene.sheet->GetCurrentView());
  EXPECT_EQ(QORDftModelToolbox::DeleteSpec(scene.view), S_OK) << "it is gone already";

  // One step brings back the view, what it held and its place as current view, since the whole
  // deletion was one transaction.
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_EQ(QORIDrwEltInView_var(note)->GetParentView(), scene.view);
  EXPECT_EQ(scene.sheet->GetCurrentView(), scene.view);
}

TEST(View, IsCopiedWithAnnotationsThatFollowTheCopiedElements) {
  const PartScene scene;
  const double ends[] = {0, 0, 10, 0};
  const QORISpecObject_var line = QORI2DWFFactory_var(scene.front)->CreateLine(ends, ends + 2);
  const QORISpecObject_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
  scene.front->AddElement(leader);
  // The point (4, 3) lies beside the line from (0, 0) to (10, 0). Once the leader is attached and
  // updated, its end is expected straight below, at (4, 0).
  QORIDrwLeader_var(leader)->SetPoint(0, 4, 3);
  ASSERT_EQ(QORIDrwLeader_var(leader)->SetPointedElement(line), S_OK);

  ASSERT_EQ(QORClipboard::Copy({scene.front}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.sheet);
  ASSERT_EQ(pasted.Size(), 1);
  // These lists count from 1, so the first element is at index 1.
  const QORIView_var copy = pasted[1];
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->GetSheet(), scene.sheet);
  QORMathPlane plane;
  ASSERT_TRUE(copy->GetGenerationData());
  copy->GetGenerationData()->GetPlane(plane);
  EXPECT_EQ(plane, scene.plane);

  QORListValQORBaseUnknown_var leaders;
  copy->GetAnnotationHolder()->ListMembers("QORIDrwLeader", leaders);
  ASSERT_EQ(leaders.Size(), 1);
  const QORIDrwLeader_var copied = leaders[1];
  const QORBaseUnknown_var element = copied->GetAssociativePosition()->GetReferenceElement();
  // The pasted leader must point at the pasted line. If it still referred to the original, moving
  // the original would drag the copy along.
  ASSERT_TRUE(element && element != line);
  // Moves the copied line alone, by 7 in y. After both leaders are updated, the copied end must
  // have gone from (4, 0) to (4, 7), while the original end stays at (4, 0).
  QORSketchServices::Transform(element, {QORMath2x2Matrix(), {0, 7}});
  QORISpecObject_var(copied)->Update(nullptr);
  leader->Update(nullptr);
  EXPECT_NEAR(copied->GetPoint(1).DistanceTo({4, 7}), 0, Near);
  EXPECT_NEAR(QORIDrwLeader_var(leader)->GetPoint(1).DistanceTo({4, 0}), 0, Near);
}

TEST(View, OfAPartsAnnotationsStandsInSpace) {
  QORDocument* document = QORDocument::Create("QORPart", "Part");
  const auto part = QORIContainer_var::Adopt(new QORFeatureContainer("QORPrtCont", document));
  document->AddContainer(part);
  using Toolbox = QORDfsPrivateSpecToolbox;
  // Asked before and after, because creating the first 3D view is what turns an ordinary part
  // container into one that holds annotation views.
  EXPECT_EQ(Toolbox::IsADftKVBContainer(part), 0);
  const QORMathPlane plane({0, 0, 5}, {0, 1, 0}, {0, 0, 1});
  const QORIView_var view = QORDrawingServices::New3DView(part, plane);
  ASSERT_TRUE(view);
  EXPECT_NE(Toolbox::IsADftKVBContainer(part), 0);
  EXPECT_EQ(Toolbox::IsItAViewForKVB(view), S_OK);
  // The view lies in a part and not on a sheet, so whatever is normally reached through the sheet
  // comes back null.
  EXPECT_FALSE(view->GetSheet());
  EXPECT_FALSE(QORDftModelToolbox::FindMakeup(view));
  EXPECT_FALSE(QORDftModelToolbox::FindDrawing(view));
  const QORIDftGenView_var generated = view;
  ASSERT_TRUE(generated);
  EXPECT_EQ(generated->GetGenerationData()->GetSourceDocument(), document) << "it shows the part that it lies in";
  QORIContainer_var legacy;
  const auto out = legacy.ReceiveAny();
  EXPECT_EQ(QORIDrwAccessContainer_var(part)->GetYqContainer(out.iid, out.object), S_OK);
  const QORIDft3DViewContext_var context = view;
  ASSERT_TRUE(context);
  EXPECT_TRUE(context->GetContext() == Dft3DNormal && context->GetFactor() == 0);
  QORMathPoint inSpace;
  // From the origin (0, 0, 5), 1 along (0, 1, 0) and 2 along (0, 0, 1) lead to (0, 1, 7).
  QORDrwCoordConverter(view).ViewToSpace(QORMathPoint2D(1, 2), inSpace);
  EXPECT_EQ(inSpace, QORMathPoint(0, 1, 7));

  const Scene scene;
  // S_FALSE passes SUCCEEDED just as S_OK does, so callers have to compare the value itself to
  // learn the answer.
  EXPECT_EQ(Toolbox::IsItAViewForKVB(scene.view), S_FALSE);
  EXPECT_EQ(Toolbox::IsItAViewForKVB(NULL_var), S_FALSE);
  EXPECT_EQ(Toolbox::IsADftKVBContainer(scene.GetContainer()), 0);
}

TEST(Drawing, LosesSingleLinksToWhatStandsBesideIt) {
  const Scene scene;
  const QORIContainer_var container = scene.GetContainer();
  // Taken before the links are cut: once "access" is gone, the container no longer converts to
  // this interface, but the handle held here can still be asked.
  const QORIDrwAccessContainer_var access = container;
  // Asks again on each call and receives into a fresh handle, so an earlier answer cannot hide a
  // link that has been cut since.
  const auto hasLegacy = [&access] {
    QORIContainer_var legacy;
    return SUCCEEDED(access->GetYqContainer(IID_QORIContainer, reinterpret_cast<void**>(legacy.Receive())));
  };
  const auto cut = [&container](const char* what) { QORDrawingServices::RemoveLink(container, what); };
  EXPECT_TRUE(hasLegacy() && access->GetGeoFactory() && access->GetStandardManager());
  // The links are independent: without the factory, the legacy container and the standard are
  // still found.
  cut("factory");
  EXPECT_TRUE(hasLegacy() && !access->GetGeoFactory() && access->GetStandardManager());
  cut("standard");
  EXPECT_FALSE(access->GetStandardManager());
  // The toolbox finds the standard of a view through the same link, so it loses it too.
  EXPECT_FALSE(QORAnnModelToolbox::GetStandard(scene.view));
  cut("legacy");
  EXPECT_FALSE(hasLegacy());
  cut("access");
  EXPECT_FALSE(QORIDrwAccessContainer_var(container));
  cut("");
  EXPECT_TRUE(hasLegacy() && access->GetGeoFactory() && QORAnnModelToolbox::GetStandard(scene.view));
}

// ---- Views of a part

TEST(PartView, ShowsEachEdgeBetweenItsCorners) {
  const PartScene scene;
  const QORDrwCoordConverter converter(scene.front);
  const QORListValQORBaseUnknown_var edges = scene.box->ListEdges();
  ASSERT_EQ(edges.Size(), 12);
  for (const QOREdge_var edge : edges) {
    QORListValQORBaseUnknown_var curves;
    // One curve is expected for each edge, even for those along y, which the view sees end on and
    // which shrink to a point.
    ASSERT_EQ(QORCreateProjection(scene.part, edge->GetTrimmedCurve(), scene.plane, curves), 1);
    const QORPCurve_var shown = curves[1];
    QORVertex_var corners[2];
    edge->GetVertices(corners[0], corners[1]);
    QORMathPoint2D expected[2];
    for (int i = 0; i < 2; ++i) converter.SpaceToView(corners[i]->GetPoint()->GetPoint(), expected[i]);
    const QORMathPoint2D ends[] = {shown->EvalUV(shown->GetLimits().GetLow()),
                                   shown->EvalUV(shown->GetLimits().GetHigh())};
    // A curve may run against the order of the edge's corners. If its low end is not at the first
    // corner, the flag, used as an index of 0 or 1, swaps the two expected points.
    const bool isReversed = ends[0].DistanceTo(expected[0]) > Near;
    EXPECT_NEAR(ends[0].DistanceTo(expected[isReversed]), 0, Near);
    EXPECT_NEAR(ends[1].DistanceTo(expected[!isReversed]), 0, Near);
  }

  QORMathPoint back;
  converter.ViewToSpace(QORMathPoint2D(3, 4), back);
  EXPECT_EQ(back, QORMathPoint(3, 5, 4));
  QORMathVector2D seen;
  // A direction has no position, so the plane's origin plays no part: (1, 2, 3) loses its depth
  // and becomes (1, 3).
  converter.SpaceToView(QORMathVector(1, 2, 3), seen);
  EXPECT_EQ(seen, QORMathVector2D(1, 3));
}

TEST(PartView, TellsWhoFollowsItsPlane) {
  const PartScene scene;
  const QORISpecObject_var note = scene.Add("TestPlaced");
  const int& told = QORExtensionOf<PlacingObserver>(note)->planes;
  const QORIViewPlaneObservable_var planes = scene.front;
  const QORIViewPlaneObserver_var observer = note;
  // Adding the observer twice must register it once, or the change below would count as two.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(planes->AddObserver(observer), S_OK);
  const QORIDftGenData_var generation = scene.front->GetGenerationData();
  // Setting the plane that is already there succeeds but tells nobody.
  EXPECT_EQ(generation->SetPlane(scene.plane), S_OK);
  EXPECT_EQ(told, 0) << "no change";

  QORUndoManager::Begin();
  generation->SetPlane(QORMathPlane());
  QORUndoManager::Commit();
  EXPECT_EQ(told, 1);
  QORMathPlane plane;
  // The undo also makes the last SetPlane a real change again. Without it the plane would already
  // be the default one, and silence would prove nothing about RemoveObserver.
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  generation->GetPlane(plane);
  EXPECT_EQ(plane, scene.plane);

  EXPECT_EQ(planes->RemoveObserver(observer), S_OK);
  generation->SetPlane(QORMathPlane());
  EXPECT_EQ(told, 1);
}

TEST(PartView, TellsWhoFollowsItsRestrictions) {
  const PartScene scene;
  const QORISpecObject_var note = scene.Add("TestPlaced"), circle = scene.Circle({0, 0}, 1);
  const int& told = QORExtensionOf<PlacingObserver>(note)->operators;
  const QORIViewOperatorsObserver_var observer = note;
  ASSERT_EQ(QORIViewOperatorsObservable_var(scene.front)->AddObserver(observer), S_OK);
  using Services = QORDrawingServices;
  // Both ends are the same point, so no break results and the observers must hear nothing.
  Services::AddBreak(scene.front, {0, 0}, {0, 0}, 0, 0);
  EXPECT_EQ(told, 0) << "no break was made";
  // Four different restrictions follow, and each must be told exactly once.
  Services::AddBreak(scene.front, {1, 0}, {2, 0}, 0, 0);
  Services::MakeSection(scene.front);
  Services::MakeDetail(scene.front, {circle});
  Services::AddBreakOut(scene.front, scene.plane, scene.plane);
  EXPECT_EQ(told, 4);
}

TEST(PartView, IsOutOfDateWhenItsPartHasChanged) {
  const PartScene scene;
  const QORISpecObject_var part = QORFeatureCatalog::Create("TestPart", scene.GetContainer());
  const QORISpecObject_var view = scene.front, generation = scene.front->GetGenerationData();
  // The view depends on the part through its generation data: the part is listed there as a
  // product, and a change to it makes the view out of date although the view itself was not
  // touched.
  ASSERT_EQ(QORFields(generation).Append("Products", part), S_OK);
  EXPECT_EQ(QORIDftGenRequest_var(generation)->GetCount(), 1);
  EXPECT_EQ(view->Update(nullptr), 0);
  EXPECT_TRUE(view->IsUpToDate(nullptr));
  QORFields(part).SetReal("Height", 12);
  EXPECT_FALSE(view->IsUpToDate(nullptr));
  EXPECT_EQ(view->Update(nullptr), 0);
  EXPECT_TRUE(view->IsUpToDate(nullptr));

  // A deleted part must leave no dangling entry behind: the count returns to 0 and there is no
  // source document any more.
  QORDeleteFeature(part);
  EXPECT_EQ(QORIDftGenRequest_var(generation)->GetCount(), 0);
  EXPECT_EQ(scene.front->GetGenerationData()->GetSourceDocument(), nullptr);
}

// The profile runs along the view's plane and then turns away from the reader by 45 degrees.
TEST(SectionView, UnfoldsWhatItCutsIntoItsPlane) {
  const PartScene scene;
  const QORISketch_var profile = QORDrawingServices::MakeSection(scene.front);
  ASSERT_TRUE(profile);
  QORMathPlane drawn;
  profile->GetAbsolutePlane(drawn);
  // The profile is drawn in a plane at right angles to the view: its first coordinate runs along
  // x, its second away from the reader, starting at y = 5. So (10, 10) becomes (10, 15, 0).
  EXPECT_EQ(drawn.EvalPoint(10, 10), QORMathPoint(10, 15, 0));

  const QORISection_var section = scene.front->GetGenerationData()->GetSection();
  const QORDrwCoordConverter converter(scene.front);
  // Three points for two segments, (0, 0) to (10, 0) and (10, 0) to (20, 10). Stepping by one pair
  // of numbers makes the second segment start where the first ends.
  const double corners[] = {0, 0, 10, 0, 20, 10};
  double right = 0, top = 0;
  for (int i = 0; i < 2; ++i) {
    const double* ends = corners + 2 * i;
    const QORISpecObject_var line = QORI2DWFFactory_var(profile)->CreateLine(ends, ends + 2);
    const QORMathPoint start = drawn.EvalPoint(ends[0], ends[1]), end = drawn.EvalPoint(ends[2], ends[3]);
    const QORBody_var cut =
        QORDynCreateIntersectionSurBody(scene.part, {start, end - start, drawn.GetNormal()}, scene.box);
    ASSERT_TRUE(cut);
    QORMathTransformation* found = nullptr;
    ASSERT_EQ(section->GetElementData(line, &found), S_OK);
    // The caller owns the transformation it receives, so it is put into a smart pointer that
    // deletes it at the end of each round.
    const std::unique_ptr<QORMathTransformation> unfolding(found);
    // The first segment already lies in the view's plane and needs no movement; the slanting one
    // has to be turned into it.
    EXPECT_EQ(unfolding->IsIdentity() != 0, i == 0);
    const QORListValQORBaseUnknown_var vertices = cut->ListVertices();
    for (const QORVertex_var vertex : vertices) {
      const QORMathPoint unfolded = *unfolding * vertex->GetPoint()->GetPoint();
      EXPECT_NEAR(Distance(unfolded, scene.plane), 0, 1e-6);
      QORMathPoint2D shown;
      converter.SpaceToView(unfolded, shown);
      right = std::max(right, shown.x), top = std::max(top, shown.y);
    }
  }
  // The slanting cut leaves the box at x = 20, y = 15. From the bend at (10, 5) that is 10 *
  // sqrt(2), about 14.14, and unfolding keeps this length, so the right end lies at about 24.14
  // instead of 20.
  EXPECT_NEAR(right, 10 + 10 * std::sqrt(2), 1e-6);
  EXPECT_NEAR(top, 10, 1e-6);

  QORMathTransformation* none = nullptr;
  EXPECT_EQ(section->GetElementData(scene.Line({0, 0}, {1, 0}), &none), E_FAIL) << "no part of the profile";
  EXPECT_EQ(none, nullptr);
  EXPECT_FALSE(QORDrawingServices::MakeSection(scene.view)) << "a view of no part";
}

TEST(PartView, IsRestrictedToADetailOrCutOpen) {
  const PartScene scene;
  const QORISpecObject_var circle = scene.Circle({3, 4}, 5), another = scene.Circle({0, 0}, 1);
  using Services = QORDrawingServices;
  // A first detail is made so that the second has something to replace.
  ASSERT_TRUE(Services::MakeDetail(scene.front, {another}));
  const QORIDetail_var detail = Services::MakeDetail(scene.front, {circle});
  ASSERT_TRUE(detail);
  EXPECT_EQ(scene.front->GetGenerationData()->GetDetail(), detail) << "the new one replaces the old";
  // The detail refers to the view in which its circle was drawn, not to the view that it
  // restricts.
  EXPECT_EQ(detail->GetReferencedSpec(), QORISpecObject_var(scene.view));
  QORListValQORBaseUnknown_var profile;
  detail->GetProfile(profile);
  EXPECT_TRUE(profile.Size() == 1 && profile[1] == circle);
  EXPECT_FALSE(Services::MakeDetail(scene.front, {}));
  EXPECT_FALSE(Services::MakeDetail(scene.view, {circle})) << "a view of no part";

  // Parallel to the view's plane but 10 farther from the reader, at y = 15 instead of 5.
  const QORMathPlane behind({0, 15, 0}, {1, 0, 0}, {0, 0, 1});
  const QORIDftGenBreakOut_var breakOut = Services::AddBreakOut(scene.front, scene.plane, behind);
  ASSERT_TRUE(breakOut);
  QORMathPlane first, second;
  EXPECT_EQ(breakOut->GetPlanes(first, second), S_OK);
  EXPECT_TRUE(first == scene.plane && second == behind);
  EXPECT_EQ(QORIDrwEltInView_var(breakOut)->GetParentView(), scene.front);
}

TEST(BreakView, ListsItsBreaksInTheirOrder) {
  const PartScene scene;
  using Services = QORDrawingServices;
  // The break farther right is added first, so that the order of the list cannot simply be the
  // order of adding. The shifts join up: the break from 10 to 30 ends with -16, where this one
  // begins.
  ASSERT_EQ(Services::AddBreak(scene.front, {50, 0}, {60, 0}, -16, -26), S_OK);
  ASSERT_EQ(Services::AddBreak(scene.front, {10, 0}, {30, 0}, 0, -16), S_OK);
  // A break needs some length, and it must run in the same direction as those the view already
  // has.
  EXPECT_EQ(Services::AddBreak(scene.front, {70, 0}, {70, 0}, 0, 0), E_INVALIDARG);
  EXPECT_EQ(Services::AddBreak(scene.front, {70, 0}, {70, 9}, 0, 0), E_INVALIDARG) << "across the others";
  EXPECT_EQ(Services::AddBreak(NULL_var, {70, 0}, {80, 0}, 0, 0), E_INVALIDARG);

  const QORIDrwBreakView_var view = scene.front->GetGenerationData()->GetBreak();
  ASSERT_TRUE(view);
  QORListValQORBaseUnknown_var breaks, none;
  // The direction need not have unit length. Asking along y below finds nothing, because both
  // breaks run along x.
  view->ListBreaks({2, 0}, breaks);
  ASSERT_EQ(breaks.Size(), 2);
  double before = 0, after = 0;
  QORIDrwBrokenLines_var(breaks[1])->GetShifts(before, after);
  EXPECT_TRUE(before == 0 && after == -16);
  view->ListBreaks({0, 1}, none);
  EXPECT_EQ(none.Size(), 0);
}

}  // namespace
