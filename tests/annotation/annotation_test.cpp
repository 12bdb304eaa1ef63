// An annotation in a view: where it stands, what it is tied to, how it moves.
#include "interfaces/annotation.h"

#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/runtime/system.h"
#include "tests/scene.h"

namespace {

// Tolerance for places and angles that are computed from a reference element, where rounding can
// leave a tiny difference from the expected value.
constexpr double Near = 1e-9;

class AnnotationTest : public testing::Test {
 protected:
  // GetPosition hands back its result through two references, so the coordinates are gathered into
  // one point that tests can compare.
  QORMathPoint2D Position() const {
    QORMathPoint2D point;
    annotation->GetPosition(point.x, point.y);
    return point;
  }
  // The 1 keeps the annotation at its distance from the element; StartsOnItsElementOrWhereItStands
  // passes 0 there to place it on the element instead. The result is returned unchecked because
  // some tests expect S_FALSE.
  HRESULT TieTo(const QORBaseUnknown_var& element, QORAssProjectingMode mode = AssNearestPoint) const {
    return annotation->SetAssociativePosition(element, 0.0, 1, AssDefaultBehavior, mode);
  }
  HRESULT AlignTo(const QORBaseUnknown_var& element) const {
    return annotation->SetAssociativeOrientation(element, AssNearestPoint);
  }
  // The order matters: BeforeMove unties the annotation, Move shifts it, and AfterMove ties it
  // again at the new place. Without the last call a tied annotation would stay free. The results
  // are ignored, so this also works where BeforeMove fails.
  void MoveBy(const QORMathTransformation2D& t) const {
    const QORIMove2D_var move = annotation;
    move->BeforeMove();
    move->Move(t);
    move->AfterMove();
  }

  // Members are initialised in the order of declaration, so the scene has to come first: the
  // feature is made in it, and the annotation is a second handle on that same feature.
  Scene scene;
  QORISpecObject_var feature = scene.Add("DrwAnnotation");
  QORIDrwAnnotation_var annotation = feature;
};

TEST_F(AnnotationTest, KeepsItsPlaceAndIgnoresWhatIsNoChange) {
  annotation->InitPosition(10, 20, 30);
  // Rotating adds to the angle, 30 + 90 = 120, and leaves the place alone. Only Move changes the
  // point, from (10, 20) to (11, 19).
  annotation->Rotate(90);
  annotation->Move(1, -1);
  EXPECT_EQ(annotation->GetOrientation(), 120);
  EXPECT_EQ(Position(), QORMathPoint2D(11, 19));

  // Counted after the real changes, so that steps of 0.0005 in place and 1e-7 in angle must leave
  // the number exactly as it is.
  const int changes = QORFeatureProbe::GetModificationCount(feature);
  annotation->SetPosition(11.0005, 19);
  annotation->SetOrientation(120 + 1e-7);
  EXPECT_EQ(QORFeatureProbe::GetModificationCount(feature), changes) << "within the tolerance of drawings";

  // Comparisons with NaN are false, so a test for "differs by more than the tolerance" would take
  // the new place for no change and keep the NaN forever.
  annotation->InitPosition(std::nan(""), 0, 0);
  annotation->SetPosition(1, 2);
  EXPECT_EQ(Position(), QORMathPoint2D(1, 2)) << "what a damaged file holds can be overwritten";
}

TEST_F(AnnotationTest, FollowsTheElementThatItIsTiedTo) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  annotation->InitPosition(3, 2, 0);
  ASSERT_EQ(TieTo(line), S_OK);
  ASSERT_EQ(AlignTo(line), S_OK);
  // The annotation stands 3 along the line and 2 to its left. Once the line points up, 3 along is
  // (0, 3) and left is towards negative x, which gives (-2, 3) and turns the angle from 0 to 90.
  const double from[] = {0, 0}, to[] = {0, 10};
  QORSketchServices::SetLine(line, from, to);
  EXPECT_EQ(feature->Update(nullptr), 0);
  EXPECT_NEAR(Position().DistanceTo({-2, 3}), 0, Near) << "on the same side, at the same distance";
  EXPECT_NEAR(annotation->GetOrientation(), 90, Near);

  // When the element is gone, the last place and angle stay.
  QORDeleteFeature(line);
  EXPECT_EQ(feature->Update(nullptr), 0);
  QORIDrwAssociativePosition_var position;
  annotation->GetAssociativePosition(position);
  EXPECT_FALSE(position);
  EXPECT_NEAR(Position().DistanceTo({-2, 3}), 0, Near);
  EXPECT_NEAR(annotation->GetOrientation(), 90, Near);
}

TEST_F(AnnotationTest, KeepsItsTieWhileTheOtherDrawingIsClosed) {
  // A second scene has a drawing and document of its own, so it can be closed while the
  // annotation's drawing stays open.
  const Scene other;
  const QORISpecObject_var line = other.Line({0, 0}, {10, 0});
  annotation->InitPosition(3, 2, 0);
  ASSERT_EQ(TieTo(line), S_OK);
  ASSERT_EQ(AlignTo(line), S_OK);
  QORILinkableObject_var(line)->GetDocument()->Close();
  // Marks the feature as outdated so that Update has work to do while the line can't be reached.
  // Unlike after a deletion, both ties must survive this.
  feature->SetUpToDate(0);
  EXPECT_EQ(feature->Update(nullptr), 0);
  QORIDrwAssociativePosition_var position;
  QORIDrwAssociativeOrientation_var orientation;
  annotation->GetAssociativePosition(position);
  annotation->GetAssociativeOrientation(orientation);
  EXPECT_TRUE(position && orientation);
  EXPECT_NEAR(Position().DistanceTo({3, 2}), 0, Near);
}

TEST_F(AnnotationTest, IsNeverTiedToItself) {
  EXPECT_EQ(TieTo(feature), S_FALSE);
  EXPECT_EQ(AlignTo(feature), S_FALSE);

  const QORISpecObject_var middle = scene.Add("DrwAnnotation");
  const QORISpecObject_var last = scene.Add("DrwAnnotation");
  // TieTo works on the fixture's annotation only; this ties any one to another.
  const auto tie = [](const QORISpecObject_var& from, const QORISpecObject_var& to) {
    return QORIDrwAnnotation_var(from)->SetAssociativePosition(to, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
  };
  EXPECT_EQ(tie(middle, feature), S_OK);
  EXPECT_EQ(tie(last, middle), S_OK);
  // The chain is last to middle to feature, so tying feature to last would close a circle in which
  // each place depends on itself.
  EXPECT_EQ(tie(feature, last), S_FALSE) << "over two others";
}

TEST_F(AnnotationTest, MovesAndIsTiedAgainAtTheNewPlace) {
  annotation->InitPosition(1, 2, 0);
  MoveBy({QORMath2x2Matrix(), {10, 5}});
  EXPECT_EQ(Position(), QORMathPoint2D(11, 7));

  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  TieTo(line);
  // The steps of MoveBy are called one by one here, to look at the tie between them.
  const QORIMove2D_var move = annotation;
  EXPECT_EQ(move->BeforeMove(), S_OK);
  QORIDrwAssociativePosition_var position;
  annotation->GetAssociativePosition(position);
  EXPECT_FALSE(position) << "free while it moves";
  move->Move({QORMath2x2Matrix(), {20, 0}});
  EXPECT_EQ(move->AfterMove(), S_OK);
  annotation->GetAssociativePosition(position);
  ASSERT_TRUE(position);
  EXPECT_TRUE(position->GetReferenceElement() == line);
  // 11 + 20 = 31. The line reaches to x = 100, so the new place still lies beside it.
  EXPECT_NEAR(Position().DistanceTo({31, 7}), 0, Near);
}

TEST_F(AnnotationTest, MovesWhenItsElementIsGone) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  annotation->InitPosition(3, 4, 0);
  TieTo(line);
  // The tie isn't cleared by the test, so BeforeMove and AfterMove meet an annotation whose
  // element was deleted. It must still move, 3 + 20 = 23.
  QORDftModelToolbox::DeleteSpec(line);
  MoveBy({QORMath2x2Matrix(), {20, 0}});
  EXPECT_EQ(Position(), QORMathPoint2D(23, 4));
}

TEST_F(AnnotationTest, StartsOnItsElementOrWhereItStands) {
  const auto startAt = [this](const QORBaseUnknown_var& element) {
    constexpr unsigned char onTheElement = 0;
    EXPECT_EQ(annotation->SetAssociativePosition(element, 0.0, onTheElement, AssDefaultBehavior, AssNearestPoint),
              S_OK);
    return Position();
  };
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  annotation->InitPosition(30, 5, 0);
  // The nearest point of the line is its end (10, 0), but (30, 5) isn't beside the line, so the
  // annotation stays. From (4, 5) the foot (4, 0) lies on the line, and it goes there.
  EXPECT_EQ(startAt(line), QORMathPoint2D(30, 5)) << "not 20 mm beyond the end of the line";
  annotation->SetPosition(4, 5);
  EXPECT_EQ(startAt(line), QORMathPoint2D(4, 0));
  const QORMathPoint2D place(7, 7);
  EXPECT_EQ(startAt(QORI2DWFFactory_var(scene.view)->CreatePoint(&place.x)), place);
}

TEST_F(AnnotationTest, WithLocalOffsetsIsPlacedByItsElement) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  annotation->InitPosition(3, 4, 0);
  ASSERT_EQ(TieTo(line, AssLocalOffsets), S_OK);
  const QORIMove2D_var move = annotation;
  // With local offsets the element decides the place, so a free move is refused. Move and
  // AfterMove are called all the same and must leave it at (3, 4).
  EXPECT_EQ(move->BeforeMove(), E_FAIL);
  move->Move({QORMath2x2Matrix(), {20, 0}});
  move->AfterMove();
  EXPECT_NEAR(Position().DistanceTo({3, 4}), 0, Near);
  EXPECT_EQ(move->BeforeMove(), E_FAIL) << "the same again: nothing is left over from the first move";
  // The line now runs from x = -100 to 0. Keeping the offset from its start gives 3 - 100 = -97,
  // whereas the point nearest to (3, 4) would have been its other end.
  QORSketchServices::Transform(line, {QORMath2x2Matrix(), {-100, 0}});
  move->AfterMove();
  EXPECT_NEAR(Position().DistanceTo({-97, 4}), 0, Near) << "it stays with its end of the line";
}

TEST_F(AnnotationTest, IsCopiedDeletedAndUndone) {
  annotation->InitPosition(1, 2, 3);
  ASSERT_EQ(QORClipboard::Copy({feature}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.view);
  ASSERT_EQ(pasted.Size(), 1);
  const QORIDrwAnnotation_var copy = pasted[1];
  ASSERT_TRUE(copy);
  EXPECT_TRUE(copy != feature);
  EXPECT_EQ(copy->GetOrientation(), 3);

  // What happens between Begin and Commit is undone and redone as one step. The same handle is
  // null after the deletion, valid after Undo and null again after Redo.
  QORUndoManager::Begin();
  QORDeleteFeature(feature);
  QORUndoManager::Commit();
  EXPECT_TRUE(feature->IsNull());
  QORUndoManager::Undo();
  EXPECT_FALSE(feature->IsNull());
  EXPECT_EQ(QORIDrwAnnotation_var(feature)->GetOrientation(), 3);
  QORUndoManager::Redo();
  EXPECT_TRUE(feature->IsNull());
}

}  // namespace
