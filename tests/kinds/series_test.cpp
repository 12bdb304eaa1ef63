// Random series of edits, moves, copies, undo, redo, closing and loading: each annotation has one element, which says
// what the annotation says and stands where it stands.
#include <random>

#include "host/features/copy_paste.h"
#include "host/features/document.h"
#include "host/features/undo.h"
#include "interfaces/public.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"

namespace {

// Runs up to 400 random steps on one scene and compares every annotation with its drawn element
// after each of them. A step closes and loads the document, undoes, redoes, or makes one Add or
// Change between Begin and Commit. Annotations are listed anew from the container whenever they
// are needed, because a step may remove them or bring them back. All choices draw on the same
// generator, so the order of the calls to Pick decides the whole series.
class SeriesTest : public KindsTest {
 protected:
  // Gives 0 to count - 1, both included. The count must be at least 1, since the distribution is
  // undefined when its upper bound lies below the lower one.
  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  QORListValQORBaseUnknown_var ListAnnotations() const {
    QORListValQORBaseUnknown_var all;
    scene.GetContainer()->ListMembers("QORIDrwAnnotationComponent", all);
    return all;
  }
  void Add() {
    static constexpr const char* types[] = {"DrwSimpleText",  "DrwBalloon", "DrwDatumFeature",
                                            "DrwDatumTarget", "DrwRough",   "DrwCoordDimension"};
    // One choice more than the table has entries: 0 to 5 pick a type from it, and 6 goes on to the
    // tolerance frame, which takes a type and a value in place of words.
    const int type = Pick(std::size(types) + 1);
    if (type < static_cast<int>(std::size(types))) {
      Make(types[type], {"1", "2", "", "", "", ""})->Build();
      return;
    }
    const QORISpecObject_var frame = Make("DrwGDT", {});
    QORIDrwGDT_var(frame)->SetToleranceType(1, 1 + Pick(14));
    QORIDrwGDT_var(frame)->SetTolerance(1, 0, "0.1", 0);
    frame->Build();
  }
  static void Write(const QORISpecObject_var& annotation, const char* words) {
    // Both conversions are tried, and one that gives null skips its write, so the caller need not
    // know the kind.
    if (const QORIDrwGDT_var frame = annotation) frame->SetTolerance(1, 0, words, 0);
    if (const QORIDrwSimpleText_var text = annotation) text->GetSubText(1)->SetText(words);
    annotation->Build();
  }
  void Change() {
    QORListValQORBaseUnknown_var all = ListAnnotations();
    // With an empty list Pick would get a count of 0, so the step adds an annotation instead.
    if (!all.Size()) return Add();
    // The list counts from 1: of three annotations Pick(3) gives 0 to 2, and the index becomes 1
    // to 3.
    const QORISpecObject_var feature = all[1 + Pick(all.Size())];
    const QORIDrwAnnotation_var annotation = feature;
    switch (Pick(6)) {
      case 0:
        // Moves by -4 to 4 each way. No Build follows, so the move itself has to take the element
        // along.
        return annotation->Move(Pick(9) - 4, Pick(9) - 4);
      case 1:
        annotation->Rotate(15 * Pick(9));
        feature->Build();  // a tolerance frame turns with the next update only
        return;
      case 2:
        return Write(feature, std::to_string(Pick(1000)).c_str());
      case 3:
        AddLeader(feature, Pick(100), Pick(100));
        feature->Build();
        return;
      case 4: {
        QORIDftAnnotation_var copy;
        const QORIDftAnnotDuplicator_var duplicator = scene.view;
        EXPECT_EQ(duplicator->DuplicateAnnotation(feature, copy.Receive(), nullptr), S_OK);
        QORISpecObject_var(copy)->Build();
        return;
      }
      default:
        return LifeCycleObject_var(feature)->remove(0);
    }
  }
  void CloseAndLoad() const {
    QORDocument* document = QORILinkableObject_var(scene.drawing)->GetDocument();
    document->Close();
    document->Load();
  }
  // The count finds elements that are left over, the loop finds annotations without one. A failed
  // ASSERT_TRUE leaves only this method; the series then ends through HasFailure.
  void ExpectOneElementEach() {
    const QORListValQORBaseUnknown_var all = ListAnnotations();
    EXPECT_EQ(CountElements(), all.Size());
    for (const QORISpecObject_var feature : all) {
      const QORIDrwAnnotation_var annotation = feature;
      const LegacyText* element = GetElement(feature);
      ASSERT_TRUE(element);
      double x, y;
      annotation->GetPosition(x, y);
      EXPECT_EQ(GetPlace(feature)[0], x);
      EXPECT_EQ(GetPlace(feature)[1], y);
      EXPECT_NEAR(GetPlace(feature)[2], annotation->GetOrientation(), 1e-9);
      EXPECT_EQ(element->Leaders().size(), QORIDrwEltWithLeader_var(feature)->GetNbLeader());
      if (const QORIDrwSimpleText_var text = feature) {
        // Searches instead of comparing, because the shown text may hold further pieces after the
        // first.
        EXPECT_NE(Show(feature).find(text->GetSubText(1)->GetText(0).ConvertToChar()), std::string::npos);
      } else {
        int valueType, modifier;
        QORUnicodeString value;
        QORIDrwGDT_var(feature)->GetTolerance(1, valueType, value, modifier);
        // The value stands in the second box. at() throws when there is none, where an index would
        // read past the end.
        EXPECT_EQ(element->Boxes().at(1).text.bytes, value.ConvertToChar());
      }
    }
  }

 private:
  // The fixed seed repeats the series in each run, so a failing step can be reached again. One
  // more or one less call to Pick changes all the choices after it.
  std::mt19937 random_{7};
};

TEST_F(SeriesTest, KeepsOneElementForEachAnnotation) {
  for (int step = 0; step < 400 && !HasFailure(); ++step) {
    SCOPED_TRACE(step);
    const int action = Pick(10);
    // True at steps 49, 99 and so on up to 399, eight times in all. The action has been drawn by
    // then, so these steps use up a number too.
    if (step % 50 == 49) {
      CloseAndLoad();
    } else if (action == 0) {
      // The result is ignored, as there may be nothing to redo; the same goes for undo.
      QORUndoManager::Redo();
    } else if (action < 4) {
      QORUndoManager::Undo();
    } else {
      QORUndoManager::Begin();
      // Of the actions 4 to 9, two add and four change, so most edits meet annotations that
      // already have a history.
      action < 6 ? Add() : Change();
      QORUndoManager::Commit();
    }
    ExpectOneElementEach();
  }
}

}  // namespace
