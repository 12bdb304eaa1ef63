// Where pasted annotations go, and what they are tied to there.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/axis_lines.h"
#include "host/features/copy_paste.h"
#include "host/features/events.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "tests/scene.h"

namespace {

class PasteTest : public testing::Test {
 protected:
  // Copies the note afresh each time, so changes made between two calls are included. The handle
  // is null unless exactly one object was pasted. The check is an EXPECT because gtest's ASSERT
  // macros can't be used in a function that returns a value.
  QORISpecObject_var Paste(const QORBaseUnknown_var& target) const {
    EXPECT_EQ(QORClipboard::Copy({note}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
    return pasted.Size() == 1 ? QORISpecObject_var(pasted[1]) : QORISpecObject_var();
  }
  static QORBaseUnknown_var TieOf(const QORISpecObject_var& annotation) {
    QORIDrwAssociativePosition_var position;
    QORIDrwAnnotation_var(annotation)->GetAssociativePosition(position);
    return position ? position->GetReferenceElement() : nullptr;
  }
  // The place is set before tying so that tests know it: (3, 2) is 2 above a line along the x
  // axis. A failed ASSERT leaves only this helper, not the test that called it.
  void Tie(const QORBaseUnknown_var& element) const {
    const QORIDrwAnnotation_var annotation = note;
    annotation->InitPosition(3, 2, 0);
    ASSERT_EQ(annotation->SetAssociativePosition(element, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  }
  static QORIView_var ViewOf(const QORISpecObject_var& element) {
    return QORIDrwEltInView_var(element)->GetParentView();
  }

  Scene scene;
  QORISpecObject_var note = scene.Add("DrwSimpleText");
};

TEST_F(PasteTest, FindsTheViewOfWhatItIsPastedOnto) {
  const Scene other;
  // The new view becomes the current one. A view or an element as target leads to its own view,
  // while a sheet or a drawing leads to the current view.
  const QORIView_var second = QORDrawingServices::NewView(other.sheet, ViewSketched, "Second");
  EXPECT_EQ(ViewOf(Paste(other.view)), other.view);
  EXPECT_EQ(ViewOf(Paste(other.Line({0, 0}, {1, 0}))), other.view);
  EXPECT_EQ(ViewOf(Paste(other.sheet)), second) << "the current one";
  EXPECT_EQ(ViewOf(Paste(other.drawing)), second);
}

TEST_F(PasteTest, IsRefusedByASheetWithoutViews) {
  const QORIDrawing_var other = QORDrawingServices::NewDrawing("Other");
  // The current sheet is fetched before the second one is made, so this handle stays on the sheet
  // without views.
  const QORISheet_var empty = other->GetCurrentSheet(), second = QORDrawingServices::NewSheet(other, "Second");
  QORDrawingServices::NewView(second, ViewSketched, "View");
  EXPECT_FALSE(Paste(empty)) << "it is on no other sheet either";
  QORListValQORBaseUnknown_var left;
  // Searches the whole container, so a copy that was placed on the second sheet, or left without a
  // view, would be found as well.
  QORISpecObject_var(other)->GetFeatContainer()->ListMembers("QORIDrwAnnotation", left);
  EXPECT_EQ(left.Size(), 0);
}

TEST_F(PasteTest, IsRedrawnWhenItCameWithItsViewOrSheetAndIsSwitchedOff) {
  // Gives the note an activity parameter, which is on at first, so that its copies can be switched
  // off below.
  note->GetAttribute("InactivationFlag")
      ->SetSpecObject(QORINzkParmFactory_var(scene.GetContainer())->CreateBoolean("Activity", QORNzk::True));
  const QORIDrawing_var other = QORDrawingServices::NewDrawing("Other");
  // The last case pastes the sheet into its own drawing, where the original note is present beside
  // the copy.
  const struct {
    QORBaseUnknown_var copied, target;
  } cases[] = {{scene.view, other->GetCurrentSheet()}, {scene.sheet, other}, {scene.sheet, scene.drawing}};
  for (const auto& [copied, target] : cases) {
    SCOPED_TRACE(QORISpecObject_var(target)->GetName().ConvertToChar());
    ASSERT_EQ(QORClipboard::Copy({copied}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
    ASSERT_EQ(pasted.Size(), 1);
    EXPECT_EQ(QORISpecObject_var(pasted[1])->GetFather(), target);

    QORListValQORBaseUnknown_var notes;
    QORISpecObject_var(target)->GetFeatContainer()->ListMembers("QORIDrwAnnotation", notes);
    // Members are listed with the newest last. In the last case the original is in the list too,
    // which the next check rules out.
    const QORBaseUnknown_var copy = notes[notes.Size()];
    ASSERT_FALSE(copy == note);
    // The paste itself may log events. Clearing the log leaves just those of Deactivate, of which
    // there must be exactly one for the copy.
    QORModelEventLog::Clear();
    QORIActivate_var(copy)->Deactivate();
    EXPECT_EQ(QORModelEventLog::Count("QORModify", copy), 1);
  }
  EXPECT_EQ(QORClipboard::Copy({scene.sheet}), S_OK);
  // A view can't hold a sheet, so the copy goes to the drawing above the view and becomes its
  // current sheet.
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.view);
  ASSERT_EQ(pasted.Size(), 1);
  EXPECT_EQ(QORISpecObject_var(pasted[1])->GetFather(), scene.drawing) << "beside the sheet that it was pasted onto";
  EXPECT_EQ(scene.drawing->GetCurrentSheet(), pasted[1]);
}

TEST_F(PasteTest, KeepsItsPlaceAndLetsGoOfWhatStayedInTheOtherDrawing) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  Tie(line);
  EXPECT_EQ(TieOf(Paste(scene.view)), line) << "in the same drawing both are tied to it";

  const Scene other;
  const QORISpecObject_var copy = Paste(other.view);
  // The line isn't in the other drawing, so the tie is dropped, and the last place (3, 2) is kept
  // as a free position.
  EXPECT_FALSE(TieOf(copy));
  QORMathPoint2D place;
  QORIDrwAnnotation_var(copy)->GetPosition(place.x, place.y);
  EXPECT_NEAR(place.DistanceTo({3, 2}), 0, 1e-9);
}

TEST_F(PasteTest, IsTiedToTheElementThatItIsPastedOnto) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0}), circle = scene.Circle({50, 0}, 5);
  // A note without leaders is tied by its own position to what it is pasted onto.
  const QORISpecObject_var free = Paste(circle);
  EXPECT_EQ(TieOf(free), circle);

  const QORIDrwEltWithLeader_var leaders = note;
  // Three leaders that point at the same line, starting at (0, 0), (1, 0) and (2, 0). In a copy,
  // one of them is pointed at the target and the other two are removed.
  for (int i = 0; i < 3; ++i) {
    const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
    leader->SetPoint(0, i, 0);
    leaders->AddLeader(leader);
    ASSERT_EQ(leader->SetPointedElement(line), S_OK);
  }
  const Scene other;
  // The rule must hold for a target in the same drawing, where the line could still be reached,
  // and in another.
  for (const QORISpecObject_var& target : {circle, other.Circle({0, 0}, 1)}) {
    const QORISpecObject_var copy = Paste(target);
    const QORIDrwEltWithLeader_var itsLeaders = copy;
    ASSERT_EQ(itsLeaders->GetNbLeader(), 1) << "the others pointed elsewhere";
    EXPECT_EQ(itsLeaders->GetLeader(1)->GetAssociativePosition()->GetReferenceElement(), target);
    EXPECT_FALSE(TieOf(copy)) << "the leader ties it already";
  }
  // The two pastes must have changed only the copies.
  EXPECT_EQ(leaders->GetNbLeader(), 3);
}

TEST_F(PasteTest, LeavesAnAnnotationWhereItIsInAView) {
  // AdjustForPaste takes the handle by reference, so it can't be const or a temporary. The note
  // already has a view, so the target, here the view of a scene that is gone, must not matter.
  QORISpecObject_var target = Scene().view;
  QORIDrwElement_var(note)->AdjustForPaste(target);
  EXPECT_EQ(ViewOf(note), scene.view);
}

TEST_F(PasteTest, TellsWhatAnAnnotationPointsAt) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0}), circle = scene.Circle({50, 0}, 5);
  Tie(line);
  const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
  leader->SetPoint(0, 1, 1);
  QORIDrwEltWithLeader_var(note)->AddLeader(leader);
  leader->SetPointedElement(circle);
  QORListValQORBaseUnknown_var connectors, others;
  const QORIDrwElement_var element = note;
  EXPECT_EQ(element->GetPointedElements(connectors, others), S_OK);
  EXPECT_EQ(connectors.Size(), 0);
  // The element of the annotation's own tie comes first, then that of its leader. Neither is a
  // connector, so the first list stays empty.
  ASSERT_EQ(others.Size(), 2);
  EXPECT_EQ(others[1], line);
  EXPECT_EQ(others[2], circle);
  EXPECT_EQ(element->SetPointedElements(connectors, others), E_NOTIMPL);
}

TEST(PastedElement, JoinsTheViewOrIsRefused) {
  const Scene scene, other;
  const QORIDrawing_var empty = QORDrawingServices::NewDrawing("Empty");
  // The line is made directly because it needs its two ends; the other types are added by name.
  std::vector<QORISpecObject_var> elements{scene.Line({0, 0}, {10, 0})};
  for (const char* type : {"AnnRasterImageStream", "AnnVectorImageStream", "DrwWelding", "DrwTable", "DrwArrow",
                           "DrwPicture", "DrwAreaFill", "DrwOleSite", "DrwDitto"})
    elements.push_back(scene.Add(type));
  for (const QORISpecObject_var& element : elements) {
    SCOPED_TRACE(element->GetType().ConvertToChar());
    ASSERT_EQ(QORClipboard::Copy({element}), S_OK);
    // One copy serves three pastes, so pasting must not use up the clipboard. The sheet and the
    // drawing lead to the view that is current in them.
    for (const QORBaseUnknown_var& target : QORListValQORBaseUnknown_var{other.view, other.sheet, other.drawing}) {
      const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
      ASSERT_EQ(pasted.Size(), 1);
      EXPECT_EQ(QORIDrwEltInView_var(pasted[1])->GetParentView(), other.view);
    }
    EXPECT_EQ(QORClipboard::Paste(empty).Size(), 0) << "no view would show it";
  }

  const QORISpecObject_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
  // These belong to another object and are refused on their own, even by a view that would take
  // other elements.
  for (const QORISpecObject_var& part : {leader, scene.Add("DrwThread"), scene.Add("DrwSectionCallout")}) {
    ASSERT_EQ(QORClipboard::Copy({part}), S_OK);
    EXPECT_EQ(QORClipboard::Paste(other.view).Size(), 0) << part->GetType().ConvertToChar() << " can't be alone";
  }
  // The scene's view holds the thread added above. Exactly one in the other drawing also proves
  // that the refused pastes left none behind.
  ASSERT_EQ(QORClipboard::Copy({scene.view}), S_OK);
  ASSERT_EQ(QORClipboard::Paste(other.sheet).Size(), 1);
  QORListValQORBaseUnknown_var threads;
  other.GetContainer()->ListMembers("QORIDrwThread", threads);
  EXPECT_EQ(threads.Size(), 1) << "with its view";
}

// A command may still hold the view when its drawing is closed, or the view deleted.
TEST(PastedElement, StaysOutOfWhatIsGone) {
  const Scene scene, other;
  // Counts every feature in the container, so that a copy without a view would show up too.
  const auto count = [&] {
    QORListValQORBaseUnknown_var members;
    other.GetContainer()->ListMembers("QORISpecObject", members);
    return members.Size();
  };
  ASSERT_EQ(QORClipboard::Copy({scene.Line({0, 0}, {10, 0})}), S_OK);
  // Fetched while the drawing is open, since the document is needed again after Close to load it.
  QORDocument* const document = QORILinkableObject_var(other.drawing)->GetDocument();
  int before = count();
  document->Close();
  EXPECT_EQ(QORClipboard::Paste(other.view).Size(), 0);
  // Loaded again so that the members can be counted and compared with the number from before
  // closing.
  document->Load();
  EXPECT_EQ(count(), before) << "closed";

  QORDeleteFeature(other.view);
  // The deletion itself changes the number, so it is taken anew; only what the paste adds must
  // show.
  before = count();
  EXPECT_EQ(QORClipboard::Paste(other.view).Size(), 0);
  EXPECT_EQ(count(), before) << "deleted";
}

// A stamp holds an instance of a frame, and two instances of it are copied.
TEST(PastedInstance, BringsItsDetailIntoAnotherDrawing) {
  const Scene scene, other;
  const auto listViews = [](const Scene& where) {
    QORListValQORBaseUnknown_var views;
    where.GetContainer()->ListMembers("QORIView", views);
    return views.Size();
  };
  const auto addInstance = [&](const QORIView_var& detail) {
    const QORISpecObject_var instance = scene.Add("DrwDitto");
    // The "Reference" field is what makes the feature an instance of that detail.
    QORFields(instance).SetObject("Reference", detail);
    return instance;
  };
  const QORIView_var stamp = QORDrawingServices::NewDetail2D(scene.sheet, "Stamp"),
                     frame = QORDrawingServices::NewDetail2D(scene.sheet, "Frame");
  // The stamp refers to the frame through this instance, so copying the stamp must follow two
  // steps of references.
  stamp->AddElement(addInstance(frame));
  ASSERT_EQ(QORClipboard::Copy({addInstance(stamp), addInstance(stamp)}), S_OK);
  // Counted after both details were made, so any difference comes from pasting.
  const int before = listViews(scene), beforeInOther = listViews(other);

  QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.view);
  ASSERT_EQ(pasted.Size(), 2);
  EXPECT_EQ(QORI2DDitto_var(pasted[1])->GetReference(), stamp);
  // In its own drawing a copied instance refers to the existing stamp, so no view may be added.
  EXPECT_EQ(listViews(scene), before) << "the drawing has it";

  // With the source closed, the details can only come from what the clipboard took when copying.
  QORILinkableObject_var(scene.drawing)->GetDocument()->Close();
  EXPECT_EQ(QORClipboard::Paste(QORDrawingServices::NewDrawing("Empty")).Size(), 0) << "no view would show it";
  pasted = QORClipboard::Paste(other.view);
  ASSERT_EQ(pasted.Size(), 2);
  const QORIView_var brought = QORI2DDitto_var(pasted[1])->GetReference();
  ASSERT_TRUE(brought);
  EXPECT_EQ(QORI2DDitto_var(pasted[2])->GetReference(), brought);
  EXPECT_EQ(brought->GetSheet(), other.sheet);
  // The two instances share one stamp, so 2 views are added, not 4.
  EXPECT_EQ(listViews(other), beforeInOther + 2) << "the stamp and its frame";
  // Also covers the instance inside the stamp: it must refer to the frame that was brought along,
  // not to the one in the closed drawing.
  EXPECT_TRUE(QORFeature::DependentsOnOthers(*QORILinkableObject_var(other.drawing)->GetDocument()).empty());
}

}  // namespace
