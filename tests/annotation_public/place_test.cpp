// Annotations as other applications see them: their place and angle.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "interfaces/annotation.h"
#include "interfaces/public.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/scene.h"

namespace {

// Drives annotations through their public interface and checks the results, partly against the
// internal interfaces of the same feature. Valid changes must be visible from both sides, and
// impossible ones must give an error code and leave the position alone. The last test keeps
// handles to features while their document is closed, loads it again and deletes them one by one;
// calls on such handles must fail without creating anything.
TEST(PublicAnnotation, IsMovedAndTurned) {
  const Scene scene;
  const QORISpecObject_var feature = scene.Add("DrwSimpleText");
  const QORIDftAnnotation_var annotation = feature;
  const double place[] = {10, 20}, offset[] = {1, -2};
  EXPECT_EQ(annotation->SetPosition(place, DftNoAssociativity), S_OK);
  // Moves and turns are relative to what was set before: 10 + 1 = 11, 20 - 2 = 18, and an angle of
  // 30 + 15 = 45.
  EXPECT_EQ(annotation->Move(offset, DftNoAssociativity), S_OK);
  EXPECT_EQ(annotation->SetOrientation(30), S_OK);
  EXPECT_EQ(annotation->Rotate(15), S_OK);
  EXPECT_EQ(annotation->SetOrientationReference(DftOrientView), S_OK);

  double x = 0, y = 0;
  const QORIDrwAnnotation_var inside = feature;
  inside->GetPosition(x, y);
  EXPECT_EQ(x, 11);
  EXPECT_EQ(y, 18);
  EXPECT_EQ(inside->GetOrientation(), 45);
  EXPECT_EQ(QORIDrwAnnotationComponent_var(feature)->GetOrientationReference(), DftOrientView);

  double position[2], angle = 0;
  // Starts with the value that is not expected, so the check below fails if the call leaves it
  // untouched.
  DftOrientationReference reference = DftOrientSheet;
  EXPECT_EQ(annotation->GetPosition(position), S_OK);
  EXPECT_EQ(position[1], 18);
  EXPECT_EQ(annotation->GetOrientation(&angle, DftOrientSheet), S_OK);
  EXPECT_EQ(angle, 45);
  EXPECT_EQ(annotation->GetOrientationReference(&reference), S_OK);
  EXPECT_EQ(reference, DftOrientView);
}

TEST(PublicAnnotation, RefusesWhatItCannotDo) {
  const Scene scene;
  const QORIDftAnnotation_var annotation = scene.Add("DrwAnnotation");
  // A mode other than DftNoAssociativity, which is the one the calls above succeed with.
  const auto tied = static_cast<DftAssociativityMode>(1);
  const double place[] = {10, 20};
  EXPECT_EQ(annotation->SetPosition(place, tied), E_NOTIMPL);
  EXPECT_EQ(annotation->Move(place, tied), E_NOTIMPL);
  EXPECT_EQ(annotation->Move(nullptr, DftNoAssociativity), E_INVALIDARG);
  // The -1 shows that GetPosition really wrote the 0, and the 0 shows that neither refused call
  // applied its values before giving up.
  double position[] = {-1, -1};
  annotation->GetPosition(position);
  EXPECT_EQ(position[0], 0) << "it stayed where it was";
  EXPECT_EQ(annotation->GetOrientation(nullptr, DftOrientSheet), E_INVALIDARG);
  EXPECT_EQ(annotation->SetOrientationReference(DftOrientView), E_FAIL) << "only annotations with text have one";
}

// Who works through many drawings may still hold what is in none of them any more.
TEST(PublicAnnotation, AnswersAnErrorWhenItIsGone) {
  const Scene scene;
  // Fetched while the document is open, because the pointer is needed to load it again after
  // closing.
  QORDocument* const document = QORILinkableObject_var(scene.GetContainer())->GetDocument();
  QORUnicodeString name = "A", size = "10";
  const QORISpecObject_var made[] = {
      QORDrwBalloonFactory(scene.view).CreateBalloon(0, 0, 20, 20, name),
      QORDrwDatumFeatureFactory(scene.view).CreateDatumFeature(0, 0, 20, 20, name),
      QORDrwDatumTargetFactory(scene.view).CreateDatumTarget(0, 0, 20, 20, size, name, 1),
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(20, 20, JustifyLeft, 3.5, 1, &name, nullptr)};
  // Compared before and after a check, to notice features that a failing call creates on the side.
  const auto countAll = [&] {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  };
  // Runs the same operations on each kind of feature. The interfaces are used without a test for
  // null, so a feature that is gone must still hand them out and still tell its type.
  const auto check = [](const QORISpecObject_var& feature) {
    SCOPED_TRACE(feature->GetType().ConvertToChar());
    const QORIDftAnnotation_var annotation = feature;
    const QORIDftElementWithLeader_var leaders = feature;
    const QORIDftTextProperties_var text = feature;
    double place[] = {1, 2};
    QORIDftLeader_var leader;
    const HRESULT results[] = {annotation->GetPosition(place),
                               annotation->SetPosition(place, DftNoAssociativity),
                               annotation->Rotate(30),
                               leaders->AddLeader(0, place, leader.Receive(), SymFilledArrow),
                               leaders->RemoveLeader(0),
                               leaders->SetStandardBehavior(0),
                               text->SetAnchorPoint(AnchorMiddleCenter),
                               text->SetFontSize(5),
                               text->Refresh(1)};
    // A failure is a negative HRESULT, so S_FALSE would not pass here. Taking the elements by
    // reference lets the pointer difference name the failed call: 3 is AddLeader.
    for (const HRESULT& each : results) EXPECT_LT(each, 0) << "operation " << &each - results;
    // The handle is empty for features that are no datum target, which skips these calls.
    if (const QORIDftDatumTarget_var target = feature) {
      int symbol = 0;
      QORUnicodeString written;
      EXPECT_LT(target->SetDiameterSymbol(1), 0);
      EXPECT_LT(target->GetDiameterSymbol(&symbol), 0);
      EXPECT_LT(target->GetSecondText(written), 0);
    }
  };

  document->Close();
  for (const QORISpecObject_var& each : made) check(each);
  // The deletions below need a loaded document, and so does counting the members of its container.
  document->Load();
  for (const QORISpecObject_var& each : made) {
    QORDeleteFeature(each);
    // Counted after the deletion, so that what the deletion removes does not hide something the
    // check adds.
    const int left = countAll();
    check(each);
    EXPECT_EQ(countAll(), left) << "nothing was made for it";
  }
}

}  // namespace
