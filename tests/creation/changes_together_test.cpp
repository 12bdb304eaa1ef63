// Somebody who changes several things before the drawing is updated gets the same sheet as somebody who waits each
// time.
#include <span>

#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Builds the same small drawing several times, changes it in different orders and checks that the
// sheet ends up the same. A Desk sets up its whole scene in the constructor, a table entry or Move
// changes it, and Update brings the sheet up to date. See then flattens values and points into one
// list, so two desks are compared number by number within 1e-6. The later tests also close the
// part between the steps, and load it again before they update.
const QORMathPlane quarterTurn({0, 0, 0}, {0, 1, 0}, {-1, 0, 0});

// A drawing with a width, a note at a hole and a text beside an edge.
struct Desk : PartDimension {
  using PartDimension::plate, PartDimension::view, PartDimension::Create;
  // Desks are plain local objects that gtest doesn't run, so no SetUp is called and the scene has
  // to be complete when the constructor ends.
  Desk() {
    other = sheet.Show(plate.GetRoot(), quarterTurn);
    width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -15});
    // The offsets 3.6 and 4.8 are the legs of a right triangle whose long side is 6, so this point
    // is 6 away from the hole's centre at (25, 30).
    const QORMathPoint2D rim(25 + 3.6, 30 + 4.8);
    // WriteNote gives back the leader. Its father is the note itself, which is what gets moved and
    // copied.
    note = QORISpecObject_var(WriteNote(view, rim, FindItem(rim)))->GetFather();
    QORUnicodeString words = "Deburr";
    beside = QORDrwSimpleTextFactory(view).CreateFeatText(125, 20, JustifyLeft, 3.5, 1, &words, nullptr);
    const QORIDrawItem_var edge = FindItem({100, 20});
    // Ties the text to the edge at x = 100, 25 to the left of it, so that a change of the plate's
    // length matters to the text, too.
    QORIDrwAnnotation_var(beside)->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint);
    Update();
  }
  // The fixture's body is pure virtual in gtest. Without this one no Desk could be created.
  void TestBody() override {}
  void Update() const { QORUpdateContainer(sheet.GetContainer()); }
  void Move(const QORMathVector2D& way) const {
    EXPECT_EQ(QORDrawingCommands::Move({width, note, beside}, {{}, way}), S_OK);
  }
  // The order is that of the views and of their lists, so an index means the same number on two
  // desks only if their annotations are listed alike.
  std::vector<double> See() const {
    std::vector<double> seen;
    const auto add = [&seen](const QORMathPoint2D& point) { seen.insert(seen.end(), {point.x, point.y}); };
    for (const QORIView_var& each : {view, other}) {
      QORListValQORBaseUnknown_var annotations;
      each->GetAnnotationHolder()->ListMembers("QORIDrwAnnotation", annotations);
      for (const QORIDrwAnnotation_var annotation : annotations) {
        QORMathPoint2D place, end;
        annotation->GetPosition(place.x, place.y);
        if (const QORIDrwDimDimension_var dimension = annotation) {
          seen.push_back(dimension->GetValue()->GetValue());
          // Both calls fill x and y through a pointer to x. A dimension gives the two ends of its
          // line in place of its position, and so adds five numbers where other annotations add
          // four.
          dimension->GetDimensionLine()->GetDimLinePoints(&place.x, &end.x, nullptr);
        } else if (const QORIDrwEltWithLeader_var pointing = annotation; pointing->GetNbLeader()) {
          end = pointing->GetLeader(1)->GetPoint(1);
        }
        add(place);
        add(end);
      }
    }
    return seen;
  }

  QORIView_var other;
  QORISpecObject_var width, note, beside;
};

// The lambdas capture nothing, or they wouldn't convert to this function pointer. The order of the
// entries counts, as the test takes its first changes from the front.
const struct {
  const char* what;
  void (*change)(Desk&);
} changes[] = {
    {"longer plate",
     [](Desk& desk) {
       QORFields(desk.plate.pad).SetReals("Profile", {0, 0, 1, 130, 5, 1, 130, 70, 1, 0, 60});
       Plate::MoveHole(desk.plate.left, 35, 33);
     }},
    {"longer plate, and another look",
     [](Desk& desk) {
       QORFields(desk.plate.pad).SetReals("Profile", {0, 0, 1, 130, 5, 1, 130, 70, 1, 0, 60});
       // Touches the dimension while the new profile still waits to be drawn.
       QORIDrwDimDimension_var(desk.width)->ShowDualValue();
     }},
    {"turned view", [](Desk& desk) { desk.view->GetGenerationData()->SetPlane(quarterTurn); }},
    {"broken view",
     [](Desk& desk) {
       QORDrawingServices::AddBreak(desk.view, {45, 0}, {55, 0}, 0, -8);
     }},
    {"larger scale", [](Desk& desk) { QORIDftViewMakeUp_var(desk.view)->SetScale(2); }},
    {"moved annotations",
     [](Desk& desk) {
       desk.Move({7, 5});
     }},
    {"copied annotations",
     [](Desk& desk) {
       EXPECT_EQ(QORClipboard::Copy({desk.width, desk.note, desk.beside}), S_OK);
       // See reads the other view as well, so the copies are compared along with their originals.
       EXPECT_GE(QORClipboard::Paste(desk.other).Size(), 3);
     }},
};

TEST(ChangesTogether, LeaveTheSameSheetAsOneByOne) {
  // Four first changes with seven second ones make 28 pairs. A new entry whose effect waits for an
  // update belongs among the first, and the number has to grow with it.
  for (const auto& first : std::span(changes).first<4>())  // nothing waits after the others
    for (const auto& second : changes) {
      SCOPED_TRACE(testing::Message() << first.what << ", " << second.what);
      std::vector<double> seen[2];
      // The flag is also the index: seen[0] is from the desk updated once at the end, seen[1] from
      // the one updated in between.
      for (const bool isPatient : {false, true}) {
        Desk desk;
        first.change(desk);
        if (isPatient) desk.Update();
        second.change(desk);
        desk.Update();
        seen[isPatient] = desk.See();
      }
      // Stops here if the lengths differ, since the loop below reads both lists up to the length
      // of the first.
      ASSERT_EQ(seen[0].size(), seen[1].size());
      for (std::size_t i = 0; i < seen[0].size(); ++i) EXPECT_NEAR(seen[0][i], seen[1][i], 1e-6) << "number " << i;
    }
}

TEST(ChangesTogether, TakeAlongWhatWasMovedWhileItsPartWasClosed) {
  std::vector<double> seen[2];
  for (const bool isClosed : {false, true}) {
    Desk desk;
    // Rim and axis share one point on the circle. The pick mode makes the second one stand for the
    // centre line.
    const Pick rim{{25 + 3.6, 30 + 4.8}}, axis{rim.point, AnnPickAxis}, side{{0, 20}}, bottom{{50, 0}};
    const QORISpecObject_var others[] = {
        desk.Create(DrwDimDistance, {side, axis}, {10, 80}), desk.Create(DrwDimAngle, {side, bottom}, {20, 20}),
        desk.Create(DrwDimDiameter, {rim}, {40, 50}), desk.Create(DrwDimLength, {side}, {-20, 20})};
    desk.Update();
    if (isClosed) desk.plate.document->Close();
    desk.Move({7, 5});
    // These are moved one at a time, unlike the three that Move takes together. See finds them
    // through the view, so they need no place in Desk.
    for (const QORISpecObject_var& each : others) QORDrawingCommands::Move({each}, {{}, {-4, -7}});
    desk.plate.document->Load();
    // The plate goes up by 80 and keeps its height, 140 - 80 = 60. The hole follows to 110, again
    // 30 above the lower edge.
    QORFields(desk.plate.pad).SetReals("Profile", {0, 80, 1, 100, 80, 1, 100, 140, 1, 0, 140});
    Plate::MoveHole(desk.plate.left, 25, 110);
    desk.Update();
    seen[isClosed] = desk.See();
  }
  ASSERT_EQ(seen[0].size(), seen[1].size());
  for (std::size_t i = 0; i < seen[0].size(); ++i) EXPECT_NEAR(seen[0][i], seen[1][i], 1e-6) << "number " << i;
}

// It can't be drawn anew before its part is there again.
TEST(ChangesTogether, KeepWhatIsMovedInATurnedViewWhosePartIsClosed) {
  Desk desk, turned;
  desk.Move({7, 5});
  const auto generation = turned.view->GetGenerationData();
  turned.plate.document->Close();
  // From here to the next update the view has a new plane but still shows the old picture, and the
  // move below falls into that gap.
  generation->SetPlane(quarterTurn);
  turned.Move({7, 5});
  turned.plate.document->Load();
  turned.Update();
  // Turns the view back, so that its numbers can be compared with those of the desk that was never
  // turned. The update before this draws the turned state first.
  generation->SetPlane({});
  turned.Update();
  desk.Update();
  EXPECT_EQ(turned.See().size(), desk.See().size());
  for (std::size_t i = 0; i < desk.See().size(); ++i)
    EXPECT_NEAR(turned.See()[i], desk.See()[i], 1e-6) << "number " << i;
}

}  // namespace
