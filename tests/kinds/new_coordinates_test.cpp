// Coordinate dimensions as commands make them: of what was picked, and still of that when the geometry changes.
#include <array>
#include <cmath>
#include <random>

#include "host/drawing/commands.h"
#include "host/drawing/elements_2d.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"
#include "tests/views/plate.h"

namespace {

// A selection that stands for another object, as applications have them.
class Selection : public QORImplements<QORI2DAssocSelection> {
  // Makes each feature of type DrwTextStyle answer as a selection, so a test gets one by adding a
  // text style.
  QOR_CLASS(Selection, QORI2DAssocSelection, QORInterfaceExtension, "DrwTextStyle")
 public:
  // Shared by the selections of all tests and holding on to its object, so a test sets it before
  // measuring and leaves it null at the end.
  static QORBaseUnknown_var selected;
  QORBaseUnknown_var GetSelectedObject() override { return selected; }
};
QORBaseUnknown_var Selection::selected;
QOR_BOA(Selection, QORI2DAssocSelection)

using Numbers = std::vector<double>;

// Null: it was refused.
QORIDrwCoordDimension_var Measure(const QORIView_var& view, const QORBaseUnknown_var& element, QORMathPoint2D pick,
                                  bool is3D = false) {
  QORMathPoint2D place(50, 80);
  QORIDrwCoordDimension_var made;
  const HRESULT result =
      QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(&pick.x, element, &place.x, made, is3D);
  // The result code and the output must agree: neither a success without a dimension nor a failure
  // that still hands one out.
  EXPECT_EQ(SUCCEEDED(result), static_cast<bool>(made));
  return made;
}
// Nine decimals let the lists be compared with ==. Adding 0.0 turns -0 into 0: -1e-12 rounds to
// -0, which compares equal but would be printed differently.
Numbers Round(Numbers values) {
  for (double& value : values) value = std::round(value * 1e9) / 1e9 + 0.0;
  return values;
}
// X and Y, of one in space Z too.
Numbers Read(const QORIDrwCoordDimension_var& dimension) {
  // A refused dimension reads as an empty list, which differs from each expected pair, so the
  // caller's check fails without a crash.
  if (!dimension) return {};
  QORMathPoint at;
  int is3D;
  dimension->GetType3D(is3D);
  // Both kinds are read through the same call; Z is dropped for one that isn't in space.
  dimension->GetCoordinates3D(at.x, at.y, at.z);
  return Round(is3D ? Numbers({at.x, at.y, at.z}) : Numbers({at.x, at.y}));
}
// The upper corner of the plate at (100, 60).
QORIDrawItem_var FindFarCorner(const QORIView_var& view) {
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (item->GetVertex() && item->GetVertex()->GetPoint()->GetPoint().DistanceTo({100, 60, 10}) < 1e-9) return item;
  return nullptr;
}

class NewCoordinates : public KindsTest {};

TEST_F(NewCoordinates, StayWithTheEndOrCentreThatWasPicked) {
  const QORI2DWFFactory_var factory = scene.view;
  const double centre[] = {100, 50}, major[] = {20, 0}, spot[] = {7, 8};
  // The view is scaled, turned and shifted, yet the numbers expected below are those the elements
  // were drawn with: coordinates count in the view's own system.
  const QORIDftViewMakeUp_var place = scene.view;
  place->SetScale(2);
  place->SetAngle(0.5);
  place->SetPosition(30, 40);
  // The pick decides between the ends. (30, 4) is about 10 from (40, 5) and 20 from (10, 0), so
  // the first line gives (40, 5). On the quarter circle (101, 49) is nearest to the centre and
  // (99, 61) to the end at (100, 60), while a full circle has no ends and gives its centre for the
  // same pick.
  const struct {
    QORISpecObject_var element;
    QORMathPoint2D pick, found;
  } cases[] = {{scene.Line({10, 0}, {40, 5}), {30, 4}, {40, 5}},
               {scene.Line({10, 0}, {40, 5}), {20, 4}, {10, 0}},
               {factory->CreateCircle(centre, 10), {99, 61}, {100, 50}},
               {factory->CreateCircle(centre, 10, 0, QORPI / 2), {101, 49}, {100, 50}},
               {factory->CreateCircle(centre, 10, 0, QORPI / 2), {99, 61}, {100, 60}},
               {factory->CreateEllipse(centre, major, 0.5), {99, 61}, {100, 50}},
               {factory->CreatePoint(spot), {0, 0}, {7, 8}}};
  const QORMathTransformation2D turn(QORMath2x2Matrix::Rotation(0.7), {5, -3});
  for (const auto& each : cases) {
    SCOPED_TRACE(&each - cases);
    const QORIDrwCoordDimension_var dimension = Measure(scene.view, each.element, each.pick);
    EXPECT_EQ(Read(dimension), Numbers({each.found.x, each.found.y}));
    // After the turn the dimension must read the turned image of the same end or centre, though
    // nothing is picked again.
    QORSketchServices::Transform(each.element, turn);
    QORISpecObject_var(dimension)->Update(nullptr);
    const QORMathPoint2D now = turn * each.found;
    EXPECT_EQ(Read(dimension), Round({now.x, now.y}));
  }
  // The loop has turned this line: it now runs from about (12.6, 3.4) to (32.4, 26.6). The pick is
  // still nearer its second end, 22.9 against 27.4, so the dimension has to go to (60, 20) with
  // it.
  const QORIDrwCoordDimension_var dimension = Measure(scene.view, cases[0].element, {40, 5});
  const double start[] = {10, 0}, end[] = {60, 20};
  QORSketchServices::SetLine(cases[0].element, start, end);
  QORISpecObject_var(dimension)->Update(nullptr);
  EXPECT_EQ(Show(dimension), "X = 60mm|Y = 20mm") << "the line is longer";
}

TEST_F(NewCoordinates, EndOnAnEndOfTheLineThatTheyArePastedOnto) {
  // Tied to the second end, at (100, 0), which lies far beyond the line it will be pasted onto.
  const QORISpecObject_var dimension = Measure(scene.view, scene.Line({0, 0}, {100, 0}), {99, 0});
  const QORISpecObject_var shorter = scene.Line({0, 50}, {10, 50});
  ASSERT_EQ(QORClipboard::Copy({dimension}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(shorter);
  ASSERT_EQ(pasted.Size(), 1);
  // Lists of this kind count from 1. The dimension reads the second end of its new line, not the
  // place it had on the old one.
  EXPECT_EQ(Read(pasted[1]), Numbers({10, 50}));
  const double start[] = {0, 50}, end[] = {20, 55};
  QORSketchServices::SetLine(shorter, start, end);
  // Redrawing the line shows that the pasted dimension is really linked to it and didn't just take
  // over a number.
  QORISpecObject_var(pasted[1])->Update(nullptr);
  EXPECT_EQ(Read(pasted[1]), Numbers({20, 55}));
}

TEST_F(NewCoordinates, AreRefusedWithoutATraceWhereThereAreNone) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0}), selection = scene.Add("DrwTextStyle");
  // The temporary array lives until the end of the whole statement, so the pointer is good for the
  // length of the call.
  const QORISpecObject_var point = QORI2DWFFactory_var(scene.view)->CreatePoint(std::array{7.0, 8.0}.data());
  Selection::selected = point;
  EXPECT_EQ(Show(Measure(scene.view, selection, {}, true)), "X = 7mm|Y = 8mm") << "a drawn point is not in space";
  // Counted after the successful dimension above, so that only the refused ones can change the
  // numbers.
  const int count = CountFeatures(), elementCount = CountElements();
  Selection::selected = line;
  // A selection that stands for a whole line is refused, though one that stands for a point is
  // accepted and the line itself can be measured.
  EXPECT_FALSE(Measure(scene.view, selection, {}));
  Selection::selected = nullptr;
  EXPECT_FALSE(Measure(scene.view, selection, {}));
  for (const char* missing : {"access", "legacy", "QORIAnnotationStandard"}) {
    QORDrawingServices::RemoveLink(scene.GetContainer(), missing);
    EXPECT_FALSE(Measure(scene.view, line, {})) << missing;
    QORDrawingServices::RemoveLink(scene.GetContainer(), "");
  }
  // Features and drawn elements are counted apart, since a failed attempt could leave one without
  // the other.
  EXPECT_EQ(CountFeatures(), count);
  EXPECT_EQ(CountElements(), elementCount);
}

// A circle may have been a hole to be drilled. Cut off from it or led elsewhere, they say where they end.
TEST_F(NewCoordinates, DontPassForThePlaceOfAnElementThatIsDeleted) {
  const QORISpecObject_var circle = scene.Circle({7, 8}, 5);
  const QORISpecObject_var cutOff = Measure(scene.view, circle, {}), led = Measure(scene.view, circle, {}),
                           left = Measure(scene.view, circle, {});
  // Isolated before the circle goes, so this one no longer depends on it and must never be marked.
  QORIAnnIsolate_var(cutOff)->Isolate(QORIAnnIsolate::DetachLinks);
  // Updates first, then gives one character each for cutOff, led and left: "-xx" means that only
  // the last two are marked.
  const auto areMarked = [&] {
    QORUpdateContainer(scene.GetContainer());
    std::string marks;
    for (const QORISpecObject_var& each : {cutOff, led, left}) marks += QORAnnServices::GetUpdateMark(each) ? 'x' : '-';
    return marks;
  };
  QORUndoManager::Begin();
  QORDeleteFeature(circle);
  // Asked while the transaction is still open, so the update that sets the marks belongs to what
  // Undo takes back.
  EXPECT_EQ(areMarked(), "-xx");
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  EXPECT_EQ(areMarked(), "---");
  QORUndoManager::Redo();
  // Moving a dimension along with its plan doesn't give it a new place to stand for, so the mark
  // stays.
  EXPECT_EQ(QORDrawingCommands::Move({left}, QORMathTransformation2D({}, {40, 0})), S_OK);
  EXPECT_EQ(areMarked(), "-xx") << "moved with the whole plan";
  // Leading the first point of the leader elsewhere by hand does give it one: the mark goes and
  // the dimension reads (20, 30).
  QORIDrwEltWithLeader_var(led)->GetLeader(1)->ReplacePoint(1, {20, 30});
  led->Build();
  EXPECT_EQ(areMarked(), "--x");
  EXPECT_EQ(Read(led), Numbers({20, 30}));
  const Scene other;
  ASSERT_EQ(QORClipboard::Copy({left}), S_OK);
  // The mark has to travel with the copy, as the other drawing never had the circle.
  EXPECT_GT(QORAnnServices::GetUpdateMark(QORClipboard::Paste(other.view)[1]), 0);
}

TEST_F(NewCoordinates, AreGoodInAnotherDrawingWhileTheirOwnIsClosed) {
  const QORISpecObject_var dimension = Measure(scene.view, scene.Circle({7, 8}, 5), {});
  const Scene other;
  ASSERT_EQ(QORClipboard::Copy({dimension}), S_OK);
  // Closed between copying and pasting: the clipboard has to supply the coordinates without the
  // drawing they came from.
  QORILinkableObject_var(scene.drawing)->GetDocument()->Close();
  const QORISpecObject_var copy = QORClipboard::Paste(other.view)[1];
  EXPECT_EQ(Read(copy), Numbers({7, 8}));
  EXPECT_EQ(QORAnnServices::GetUpdateMark(copy), 0);
}

TEST_F(NewCoordinates, TakeTheLookOfADefaultInstanceButNotItsTexts) {
  // A default with texts and two leaders, so anything wrongly taken over from it would show in the
  // new dimension.
  const QORISpecObject_var usual = Make("DrwCoordDimension", {"old", "old", "old"});
  AddLeader(usual, 1, 1);
  AddLeader(usual, 2, 2)->SetSymbol(SymFilledCircle);
  QORFeatureCatalog::SetDefault("DrwCoordDimension", "", usual);
  const QORIDrwCoordDimension_var dimension = Measure(scene.view, scene.Line({10, 0}, {40, 5}), {});
  // Withdrawn as soon as the dimension is made, before the checks, so the default can't reach into
  // later tests.
  QORFeatureCatalog::SetDefault("DrwCoordDimension", "", nullptr);
  EXPECT_EQ(Show(dimension), "X = 10mm|Y = 0mm");
  const QORIDrwEltWithLeader_var leaders = dimension;
  // The default has two leaders but a coordinate dimension needs just one, which shows the filled
  // circle set on the second of them.
  ASSERT_EQ(leaders->GetNbLeader(), 1);
  EXPECT_EQ(leaders->GetLeader(1)->GetSymbol(), SymFilledCircle);
  EXPECT_EQ(GetElement(dimension)->Segments()[0].height, 5);
}

TEST(NewCoordinatesOfAPart, FollowEachCornerInSpace) {
  // The two axes are unit vectors at right angles, and the origin lies off the part's own.
  // Coordinates in space must not depend on either.
  const QORMathPlane slanted({5, 5, 5}, {0.8, 0.6, 0}, {0, 0, 1});
  for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front(), slanted}) {
    // A new plate for each plane, since the loop shrinks it further down.
    const Plate plate;
    const Sheet sheet;
    const QORIView_var view = sheet.Show(plate.GetRoot(), plane);
    const QORISpecObject_var selection = QORTextFactory::CreateTextStyle(sheet.GetContainer());
    std::vector<std::pair<QORIDrwCoordDimension_var, QORMathPoint>> corners;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      if (!item->GetVertex()) continue;
      // Every other one is picked through a selection, of what the view shows or of the corner itself.
      Selection::selected = corners.size() % 4 == 1 ? QORBaseUnknown_var(item) : QORBaseUnknown_var(item->GetVertex());
      // With n dimensions made so far, an even n picks the item directly. For n = 1 and 5 the
      // selection stands for the item, for 3 and 7 for the vertex.
      const QORBaseUnknown_var element = corners.size() % 2 ? QORBaseUnknown_var(selection) : QORBaseUnknown_var(item);
      // The corner's place is stored as a number beside its dimension, because the plate changes
      // before the second comparison.
      corners.emplace_back(Measure(view, element, {}, true), item->GetVertex()->GetPoint()->GetPoint());
    }
    Selection::selected = nullptr;
    // A box has eight corners. In the top and front views pairs of them fall on one spot, yet each
    // is measured.
    EXPECT_EQ(corners.size(), 8);
    for (const auto& [dimension, at] : corners) EXPECT_EQ(Read(dimension), Numbers({at.x, at.y, at.z}));

    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50});
    Sheet::Update(view);
    QORUpdateContainer(sheet.GetContainer());
    // The plate shrinks from 100 by 60 to 80 by 50 at the same thickness: (100, 60, 10) becomes
    // (100 * 0.8, 60 * 5 / 6, 10) = (80, 50, 10).
    for (const auto& [dimension, at] : corners)
      EXPECT_EQ(Read(dimension), Numbers({at.x * 0.8, at.y * 5 / 6, at.z})) << "the plate is smaller";
  }
}

TEST(NewCoordinatesOfAPart, CountAsIfTheViewWereNotBroken) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {30, 0}, {60, 0}, 0, -25), S_OK);
  Sheet::Update(view);
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    QORMathPoint2D shown;
    const IDMPoint2D_var point = item;
    // Items that aren't points, or have no point to give, are skipped.
    if (!point || FAILED(point->GetPointData(&shown.x))) continue;
    // The break draws what lies beyond it 25 further left, so the far edge is shown at 100 - 25 =
    // 75 but must still be counted as 100.
    EXPECT_EQ(Read(Measure(view, item, {})), Numbers({shown.x == 75 ? 100.0 : 0.0, shown.y}));
  }
}

// Also those of the upright edge there, which is seen as a point.
TEST(NewCoordinatesOfAPart, StayWhereTheyAreWhileABreakHidesTheirCorner) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  std::vector<QORIDrwCoordDimension_var> made;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (const QORPoint_var point = item->GetGeometry(); point && point->GetPoint().DistanceTo({100, 60, 0}) < 1e-9)
      made.push_back(Measure(view, item, {}));
  // The lower corner, the upper one and the edge between them fall on the same spot when seen from
  // above.
  ASSERT_EQ(made.size(), 3u);
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {90, 0}, {120, 0}, 0, -20), S_OK);
  // Both widths lie between 90 and 120, so the corner stays hidden in the break while its X
  // changes from 100 to 95.
  for (const double width : {100.0, 95.0}) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60});
    Sheet::Update(view);
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwCoordDimension_var& each : made) {
      // The leader keeps the last visible place, whereas the numbers on the next line follow the
      // hidden corner.
      EXPECT_EQ(QORIDrwEltWithLeader_var(each)->GetLeader(1)->GetPoint(1), QORMathPoint2D(100, 60));
      EXPECT_EQ(Read(each), Numbers({width, 60}));
    }
  }
}

TEST(NewCoordinatesOfAPart, CountInThePlaneThatTheViewHasNow) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwCoordDimension_var dimension = Measure(view, FindFarCorner(view), {});
  // The view's X axis now points along the part's Y, and its Y axis along the part's negative X,
  // so the corner (100, 60) reads (60, -100).
  ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}), S_OK);
  Sheet::Update(view);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_EQ(Read(dimension), Numbers({60, -100}));
}

TEST(NewCoordinatesOfAPart, FollowItStillWhenTheyAreCutAndPasted) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwCoordDimension_var dimension = Measure(view, FindFarCorner(view), {}, true);
  ASSERT_EQ(QORClipboard::Cut({dimension}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(view);
  ASSERT_EQ(pasted.Size(), 1);
  // The plate changes only after the paste, so a dimension that kept its old numbers without the
  // link would still say (100, 60, 10).
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50});
  Sheet::Update(view);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_EQ(Read(pasted[1]), Numbers({80, 50, 10}));
}

TEST(NewCoordinatesOfAPart, LeaveNothingBehindWhenTheyAreCut) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  // Updating before counting lets pending work finish, so features added or cleared by an update
  // are in the number.
  const auto countFeatures = [&sheet] {
    QORUpdateContainer(sheet.GetContainer());
    QORListValQORBaseUnknown_var all;
    sheet.GetContainer()->ListMembers("QORISpecObject", all);
    return all.Size();
  };
  const int empty = countFeatures();
  const QORIDrwCoordDimension_var dimension = Measure(view, FindFarCorner(view), {}, true);
  // May exceed the empty count by more than one: whatever is made to support the dimension counts
  // too and has to go with it.
  const int measured = countFeatures();
  QORUndoManager::Begin();
  ASSERT_EQ(QORClipboard::Cut({dimension}), S_OK);
  QORUndoManager::Commit();
  EXPECT_EQ(countFeatures(), empty);
  QORUndoManager::Undo();
  EXPECT_EQ(countFeatures(), measured);
  QORUndoManager::Redo();
  // Done twice, since the clipboard must still be good after its first paste has been deleted
  // again.
  for (int i = 0; i < 2; ++i) {
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(view);
    ASSERT_EQ(pasted.Size(), 1);
    EXPECT_EQ(countFeatures(), measured);
    QORDeleteFeature(pasted[1]);
    EXPECT_EQ(countFeatures(), empty);
  }
  // The pastes and deletions above ran outside a transaction, so this takes back the cut. The
  // first dimension returns and must follow the plate once more.
  QORUndoManager::Undo();
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_EQ(Read(dimension), Numbers({80, 50, 10}));
}

TEST(NewCoordinatesOfAPart, FollowTheViewThatTheyAreCopiedTo) {
  for (const bool is3D : {false, true}) {
    SCOPED_TRACE(is3D);
    const Plate plate;
    const Sheet sheet;
    const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
    const QORIDrwCoordDimension_var first = Measure(view, FindFarCorner(view), {}, is3D);
    // Where each view shows the far corner once the plate is 110 wide: X turns negative where the
    // view's X axis is reversed, and the front view has the thickness of 10 as its Y.
    const struct {
      QORIView_var view;
      QORMathPoint2D corner;
    } others[] = {{sheet.Show(plate.GetRoot(), Sheet::Top()), {110, 60}},
                  {sheet.Show(plate.GetRoot(), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}}), {-110, 60}},
                  {sheet.Show(plate.GetRoot(), Sheet::Front()), {110, 10}}};
    std::vector<QORIDrwCoordDimension_var> copies;
    ASSERT_EQ(QORClipboard::Copy({first}), S_OK);
    for (const auto& each : others) copies.push_back(QORClipboard::Paste(each.view)[1]);
    // The view copied from is first turned and then deleted. Copies that still leaned on it would
    // go wrong at one of these steps.
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}});
    QORUpdateContainer(sheet.GetContainer());
    QORDeleteFeature(view);
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60});
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < copies.size(); ++i) {
      const QORMathPoint2D& corner = others[i].corner;
      EXPECT_LT(QORIDrwEltWithLeader_var(copies[i])->GetLeader(1)->GetPoint(1).DistanceTo(corner), 1e-9) << i;
      // Those in space read the same in each view; the flat ones read what their own view makes of
      // the corner.
      EXPECT_EQ(Read(copies[i]), is3D ? Numbers({110, 60, 10}) : Numbers({corner.x, corner.y})) << i;
    }
  }
}

TEST(NewCoordinatesOfAPart, AreThoseOfTheCornerThatTheyArePastedOnto) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwCoordDimension_var first = Measure(view, FindFarCorner(view), {}, true);
  ASSERT_EQ(QORClipboard::Copy({first}), S_OK);
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORVertex_var vertex = item->GetVertex();
    if (!vertex) continue;
    const QORMathPoint corner = vertex->GetPoint()->GetPoint();
    // What is pasted was measured at the far corner, so for the other vertices the numbers have to
    // come from the item pasted onto.
    EXPECT_EQ(Read(QORClipboard::Paste(item)[1]), Numbers({corner.x, corner.y, corner.z}));
  }
}

// Whatever is done to the drawing, a coordinate dimension says where its corner lies in the part; once it is cut off
// from that, it says what it said last.
TEST(NewCoordinatesOfAPart, NeverSayWhereABrokenViewShowsIt) {
  for (unsigned seed = 1; seed <= 4; ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    std::mt19937 random(seed);
    // Plain remainders are used because std::mt19937 gives the same numbers everywhere while the
    // standard distributions may not. The seed and step in the trace are thus enough to repeat a
    // failure.
    const auto choose = [&random](std::size_t count) { return static_cast<int>(random() % count); };
    const Plate plate;
    const Sheet sheet;
    const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
    const QORIView_var other = sheet.Show(plate.GetRoot(), Sheet::Top());
    // What a dimension is expected to say. X is the current width for a far corner and 0 for a
    // near one, until it is cut off; from then on it is the kept number. Since 0 is a valid X, -1
    // marks one that is still linked.
    struct Entry {
      QORIDrwCoordDimension_var dimension;
      bool isFar;
      double y;
      double kept = -1;  // X after it was cut off
    };
    std::vector<Entry> entries;
    double width = 100;
    int breakCount = 0;
    const auto measure = [&] {
      const QORListValQORIDrawItem_var items = Sheet::ItemsOf(view);
      // The list counts from 1 while choose() gives 0 to count - 1.
      const QORIDrawItem_var item = items[1 + choose(items.Size())];
      const QORVertex_var corner = item->GetVertex();
      if (!corner || Sheet::IsGone(item)) return;
      const QORMathPoint at = corner->GetPoint()->GetPoint();
      // An entry can only describe an X of 0 or of the full width, so other corners are left out.
      if (at.x != 0 && at.x != width) return;
      entries.push_back({Measure(view, item, {}), at.x == width, at.y});
    };
    for (int step = 0; step < 40; ++step) {
      // Without entries there is nothing to cut off or copy, so the first steps measure until one
      // is made.
      const int action = entries.empty() ? 0 : choose(7);
      SCOPED_TRACE(testing::Message() << "step " << step << ", action " << action);
      const int which = entries.empty() ? 0 : choose(entries.size());
      if (action <= 1) {
        measure();
      } else if (action == 2) {
        Entry& entry = entries[which];
        // Only the first cut counts: isolating it again later must not replace the kept X by the
        // present width.
        if (entry.kept < 0) entry.kept = entry.isFar ? width : 0;
        QORIAnnIsolate_var(entry.dimension)
            ->Isolate(choose(2) ? QORIAnnIsolate::IsolateAndRebuild : QORIAnnIsolate::DetachLinks);
      } else if (action == 3 && breakCount < 3) {
        // Each row begins with the shift that the row before ended with: 0 to -16, -16 to -24, -24
        // to -40. The breaks are therefore added in this order, each once.
        const double breaks[][4] = {
            {32, 52, 0, -16}, {88, 98, -16, -24}, {99, 120, -24, -40}};  // the last hides corners
        const auto [from, to, before, after] = breaks[breakCount++];
        ASSERT_EQ(QORDrawingServices::AddBreak(view, {from, 0}, {to, 0}, before, after), S_OK);
      } else if (action == 4) {
        // Whole numbers from 95 to 114, so the far corner moves into and out of the stretch that
        // the last break hides.
        width = 95 + choose(20);
        QORFields(plate.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60});
      } else if (action >= 5) {
        ASSERT_EQ(QORClipboard::Copy({entries[which].dimension}), S_OK);
        const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(action == 5 ? view : other);
        ASSERT_EQ(pasted.Size(), 1);
        // The copy inherits the whole expectation, kept X included: a copy of one that was cut off
        // stays cut off.
        entries.push_back(entries[which]);
        entries.back().dimension = pasted[1];
      }
      Sheet::Update(view);
      Sheet::Update(other);
      QORUpdateContainer(sheet.GetContainer());
      // Checks every entry after each step, not just the one acted on, so a side effect on the
      // others is caught where it happens.
      for (const Entry& entry : entries) {
        QORISpecObject_var(entry.dimension)->Build();
        ASSERT_EQ(Read(entry.dimension), Numbers({entry.kept >= 0 ? entry.kept : entry.isFar ? width : 0, entry.y}));
      }
    }
  }
}

// Nobody drills at the place of a corner that the part doesn't have any more.
TEST(CoordinatesOfAPart, DontPassForThePlaceOfACornerThatIsGone) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  for (const bool is3D : {false, true}) {
    SCOPED_TRACE(is3D ? "in space" : "in the view");
    const QORIDrwCoordDimension_var dimension = Measure(view, FindFarCorner(view), {100, 60}, is3D);
    ASSERT_TRUE(dimension);
    // Whether the corner is there may only change the result of the update and the reported
    // status. The coordinates and the text must stay as they were throughout.
    const auto expect = [&](bool isThere, const char* when) {
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_EQ(QORISpecObject_var(dimension)->Update(nullptr) == 0, isThere) << when;
      QORRawCollint types;
      QORAnnServices::GetAnalysisType(dimension, types, QORAnnServices::ReadStatus);
      // Locate gives a position counted from 1, so 0 means that the status isn't in the list.
      EXPECT_EQ(types.Locate(UnUpdatableDim) == 0, isThere) << when;
      EXPECT_EQ(Read(dimension), is3D ? Numbers({100, 60, 10}) : Numbers({100, 60})) << when;
      EXPECT_EQ(QORIDrwSimpleText_var(dimension)->GetSubText(1)->GetText(0), "X = 100mm") << when;
    };
    expect(true, "as made");
    // The triangle (90, 60), (100, 40), (100, 60) takes away the far corner over the full
    // thickness of 10.
    const QORISpecObject_var cut = QORPartBuilder::AddPad(plate.tool, {}, {90, 60, 1, 100, 40, 1, 100, 60}, 10, 1);
    expect(false, "cut off");
    // A second update must not accept the old numbers as good again.
    expect(false, "at the next update");
    LifeCycleObject_var(cut)->remove(0);
    expect(true, "there again");
    // A part that isn't loaded can't be asked about its corner, which must not be mistaken for a
    // corner that is gone.
    plate.document->Close();
    expect(true, "the part isn't loaded");
    plate.document->Load();
    expect(true, "it is loaded again");
    // The plate and view serve the next round too; the cut was already removed above.
    LifeCycleObject_var(dimension)->remove(0);
  }
}

TEST(CoordinatesOfAPart, StayMarkedInAnotherDrawingOnceTheirCornerIsGone) {
  const Plate plate;
  const Sheet sheet, other;
  const QORIView_var shown = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwCoordDimension_var dimension = Measure(shown, FindFarCorner(shown), {});
  // The corner goes before the copy is made, so the clipboard receives a dimension that has
  // already lost it.
  QORPartBuilder::AddPad(plate.tool, {}, {90, 60, 1, 100, 40, 1, 100, 60}, 10, 1);
  QORUpdateContainer(sheet.GetContainer());
  ASSERT_EQ(QORClipboard::Copy({dimension}), S_OK);
  // Pasted both into a view of the same part, which lacks the corner, and into a plain view that
  // shows no part.
  for (const QORIView_var& view : {other.Show(plate.GetRoot(), Sheet::Top()), other.view}) {
    const QORISpecObject_var copy = QORClipboard::Paste(view)[1];
    QORUpdateContainer(other.GetContainer());
    EXPECT_GT(QORAnnServices::GetUpdateMark(copy), 0);
  }
}

}  // namespace
