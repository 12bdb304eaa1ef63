// An annotation with text: its style, its leaders, the legacy element that draws it, and its activity.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "host/features/events.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/knowledge/instance.h"
#include "host/legacy/text.h"
#include "host/runtime/value.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotVersioningToolbox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"
#include "tests/scene.h"

namespace {

using Services = QORDrwAnnComponentServices;
using Keys = QORKeySetDraftCatalog;

// Works on one text annotation in a fresh drawing. The component and the leaders are two
// interfaces of the same feature, so what a test changes through one is seen through the other.
// LinkText attaches the legacy element that measures and draws the annotation; without it there is
// none.
class AnnotationComponentTest : public testing::Test {
 protected:
  static LegacyContainer* LegacyContainerOf(const Scene& scene) {
    void* found = nullptr;
    QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(IID_QORIContainer, &found);
    // The interface came back as an untyped pointer, and Adopt takes over its reference instead of
    // adding another.
    const QORIContainer_var container = QORIContainer_var::Adopt(static_cast<QORIContainer*>(found));
    return GetTrivexEntity(container)->AsContainer();
  }
  static void SetCharacterSize(LegacyContainer& container, double height) {
    // The names are padded with blanks to eight characters, and both entries get the same height.
    for (const char* name : {"IAFHAU  ", "IAFLAR  "}) container.Standard()->Write(name, LegacyReal, 1, &height);
  }
  // A text of the drawing's legacy container, linked to the annotation.
  LegacyText* LinkText(int kind = LegacyText::Text, const char* words = "Drill") const {
    LegacyContainer* container = LegacyContainerOf(scene);
    SetCharacterSize(*container, 2.0);
    LegacyText* text = container->AddText(kind);
    text->Place(100, 50, 0);
    // The length excludes the terminating zero.
    text->AddText(words, static_cast<int>(std::char_traits<char>::length(words)));
    // The link goes through the plug of the text. From here on the annotation finds this element
    // when it is asked for its box or its leaders.
    EXPECT_EQ(Services::SetYqObject(component, text->GetPlug()), S_OK);
    return text;
  }
  // The point is set before the leader is added, and the tests recognise a leader by it.
  QORIDrwLeader_var AddLeader(double x, double y) const {
    const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
    leader->SetPoint(0, x, y);
    leaders->AddLeader(leader);
    return leader;
  }
  // The key speaks of inactivation, yet a boolean parameter stored under it holds the activity:
  // True means active. The integer of older drawings has the opposite sense.
  QORINzkParm_var AddActivity(const QORISpecObject_var& parameter) const {
    QORISpecAttrAccess_var(feature)->SetSpecObject(Keys::GetKeyDrwAnnotationComponentInactivationFlag(), parameter);
    return parameter;
  }

  // The order of these members matters, as the feature is made in the scene and both interfaces
  // are taken from the feature.
  Scene scene;
  QORISpecObject_var feature = scene.Add("DrwSimpleText");
  QORIDrwAnnotationComponent_var component = feature;
  QORIDrwEltWithLeader_var leaders = feature;
};

TEST_F(AnnotationComponentTest, KeepsTheDisplayOfItsTextBox) {
  // Starts with another value than the expected default, so the check shows that it was written.
  QORDftTextBoxDisplay display = TextBoxHide;
  EXPECT_EQ(component->GetTextBoxDisplay(display), S_OK);
  EXPECT_EQ(display, TextBoxValue) << "before one is set";
  EXPECT_EQ(component->SetTextBoxDisplay(TextBoxBox), S_OK);
  // A number outside the enumeration is refused, and the box set before it remains.
  EXPECT_EQ(component->SetTextBoxDisplay(static_cast<QORDftTextBoxDisplay>(77)), E_FAIL);
  component->GetTextBoxDisplay(display);
  EXPECT_EQ(display, TextBoxBox);
}

// Leaders count from 1, and the numbers 0 and 4 give null. Removing number 4 of three does
// nothing. Removing the second by its object moves the third up to number 2, and removing number 0
// clears them all.
TEST_F(AnnotationComponentTest, KeepsItsLeadersInOrder) {
  const QORIDrwLeader_var first = AddLeader(1, 0), second = AddLeader(2, 0), third = AddLeader(3, 0);
  EXPECT_EQ(leaders->GetNbLeader(), 3);
  EXPECT_FALSE(leaders->GetLeader(0));
  EXPECT_FALSE(leaders->GetLeader(4));
  leaders->RemoveLeader(4);
  leaders->RemoveLeader(second);
  ASSERT_EQ(leaders->GetNbLeader(), 2);
  // AddLeader set this point with index 0, while reading it back counts from 1. Its x of 3 tells
  // that it is the third leader.
  EXPECT_EQ(leaders->GetLeader(2)->GetPoint(1).x, 3);
  leaders->RemoveLeader(0);
  EXPECT_EQ(leaders->GetNbLeader(), 0);
}

TEST_F(AnnotationComponentTest, LetsTheLegacyTextMeasureIt) {
  QORMathPoint2D corners[4];
  // The corners come as lower left, lower right, upper left and upper right, so 0 to 1 is the
  // width and 0 to 2 the height.
  const auto readBox = [&] { component->GetTextBox(corners[0], corners[1], corners[2], corners[3]); };
  readBox();
  EXPECT_EQ(corners[3], QORMathPoint2D()) << "nothing draws it yet";

  LinkText();
  readBox();
  const double width = corners[0].DistanceTo(corners[1]), height = corners[0].DistanceTo(corners[2]);
  EXPECT_GT(width, height);
  EXPECT_GT(height, 0);
  EXPECT_NEAR(corners[3].DistanceTo(corners[1]), height, 1e-9);

  // The box is given in lengths of the view: text of a fixed size on paper covers half as much of
  // a view drawn at scale 2.
  QORDftModelToolbox::FindMakeup(scene.view)->SetScale(2.0);
  readBox();
  EXPECT_NEAR(corners[0].DistanceTo(corners[1]), width / 2, 1e-9) << "paper lengths are shorter in an enlarged view";

  // The list holds pointers to points that belong to the caller, which is why they are deleted at
  // the end of the test.
  QORListPtrQORMathPoint2D points;
  QORRawCollint codes;
  leaders->GetLeaderAnchorPoints(points, codes);
  EXPECT_GT(points.Size(), 0);
  EXPECT_EQ(points.Size(), codes.Size());
  EXPECT_EQ(leaders->GetLeaderAnchorPoint(1), *points[1]);
  // A number past the last anchor point gives the origin, not an error.
  EXPECT_EQ(leaders->GetLeaderAnchorPoint(points.Size() + 1), QORMathPoint2D());
  for (const QORMathPoint2D* point : points) delete point;
}

// The kinds of annotation call it from their Build.
class BuiltComponent : public QORDrwAnnotationComponent {
 public:
  using QORDrwAnnotationComponent::BuildYqLeader;
};

// A free leader arrives with mode 1 and its own point, a tied one with mode 2 and a point on its
// element. The line from (0, 0) to (10, 0) is met at (10, 0).
TEST_F(AnnotationComponentTest, HandsItsLeadersToTheLegacyText) {
  LegacyText* text = LinkText();
  QORIDrwAnnotation_var(feature)->SetOrientation(30);
  QORDftModelToolbox::FindMakeup(scene.view)->SetAngle(0.5);
  AddLeader(4, 5);
  const QORIDrwLeader_var tied = AddLeader(5, 1);
  ASSERT_EQ(tied->SetPointedElement(scene.Line({0, 0}, {10, 0})), S_OK);

  auto* built = static_cast<BuiltComponent*>(QORExtensionOf<QORDrwAnnotationComponent>(feature));
  EXPECT_EQ(built->BuildYqLeader(), 0);
  ASSERT_EQ(text->Leaders().size(), 2u);
  EXPECT_EQ(text->Leaders()[0].mode, 1);
  EXPECT_EQ(text->Leaders()[0].points[0], QORMathPoint2D(4, 5));
  EXPECT_EQ(text->Leaders()[1].mode, 2) << "tied to an element";
  EXPECT_EQ(text->Leaders()[1].q, QORMathPoint2D(10, 0));
  double x, y, angle;
  text->Position(x, y, angle);
  // The orientation is given in degrees and the view angle in radians: 30 degrees are about
  // 0.5236, less 0.5 leaves about 0.0236 for the text within the turned view.
  EXPECT_NEAR(angle, 30 * QORDegreeToRadian - 0.5, 1e-12) << "it keeps its own angle on the sheet";
}

// With no link, reading fails and unlinking reports S_FALSE. A line of the drawing is refused as a
// partner with E_UNEXPECTED.
TEST_F(AnnotationComponentTest, LinksOnlyWhatCanDrawIt) {
  QORILinkableObject_var element;
  EXPECT_EQ(Services::GetYqObject(component, element), E_FAIL);
  EXPECT_EQ(Services::SetYqObject(component, scene.Line({0, 0}, {1, 0})), E_UNEXPECTED);
  EXPECT_EQ(Services::UnsetLinkToYqObject(component), S_FALSE);

  // A dimension system can be linked, but it is not this annotation's to remove.
  TrivexEntity* system = LegacyContainerOf(scene)->AddDimensionSystem();
  EXPECT_EQ(Services::SetYqObject(component, system->GetPlug()), S_OK);
  EXPECT_EQ(Services::GetYqObject(component, element), S_OK);
  EXPECT_EQ(Services::DestroyYqObject(component, 1), E_FAIL);
  // The dimension system was linked above, yet unlinking gives the same S_FALSE as with no link at
  // all.
  EXPECT_EQ(Services::UnsetLinkToYqObject(component), S_FALSE);
}

// The copy is a new element in the legacy container of the other drawing, linked to the annotation
// there.
TEST_F(AnnotationComponentTest, CopiesItsElementIntoAnotherDrawing) {
  LegacyText* text = LinkText();
  const Scene other;
  const QORISpecObject_var copy = other.Add("DrwSimpleText");
  ASSERT_EQ(Services::DuplicateYqObject(component, copy, 0, 1, 1, 0), S_OK);
  QORILinkableObject_var element;
  ASSERT_EQ(Services::GetYqObject(copy, element), S_OK);
  const TrivexEntity* copied = GetTrivexEntity(element);
  EXPECT_NE(copied, text);
  EXPECT_EQ(copied->GetContainer(), LegacyContainerOf(other));

  // Onto itself: the copy takes the place of the element.
  const QORVar<TrivexPlug> former = text->GetPlug();
  // Without a target the annotation receives the copy itself, and the former element is removed.
  EXPECT_EQ(Services::DuplicateYqObject(component, nullptr, 1, 1, 1, 0), S_OK);
  EXPECT_TRUE(former->IsNull());
  ASSERT_EQ(Services::GetYqObject(component, element), S_OK);
  // Unlike the dimension system above, a text may be destroyed through its annotation, and the
  // link goes with it.
  EXPECT_EQ(Services::DestroyYqObject(component, 1), S_OK);
  EXPECT_EQ(Services::GetYqObject(component, element), E_FAIL);
}

TEST_F(AnnotationComponentTest, DrawsItselfAnewAfterAnUndo) {
  LinkText();
  // Drops the linked element, so an undo does not leave a drawing that no longer fits the restored
  // feature.
  QORIDrwUndoRedo_var(feature)->AfterUndoRedo();
  QORILinkableObject_var element;
  EXPECT_EQ(Services::GetYqObject(component, element), E_FAIL) << "the next build makes another one";
}

// A feature without a stored version answers 0. A refused number is followed by an accepted one,
// and setting the current version then replaces that.
TEST_F(AnnotationComponentTest, RemembersTheVersionThatBuiltIt) {
  int version = -1;
  EXPECT_EQ(Services::GetVersionNumber(feature, version), S_OK);
  EXPECT_EQ(version, 0);
  EXPECT_EQ(Services::SetVersionNumber(feature, 60000), E_UNEXPECTED);
  EXPECT_EQ(Services::SetVersionNumber(feature, 51304), S_OK);
  EXPECT_EQ(Services::SetCurrentVersionNumber(feature), S_OK);
  Services::GetVersionNumber(feature, version);
  EXPECT_EQ(version, Services::GetCurrentAnnVersion());

  EXPECT_FALSE(QORDrwAnnotVersioningToolbox::IsMarkedForTTCLinking(feature));
  CORBAAny mark;
  // The cast chooses the type stored in the CORBAAny; a plain 1 would be an int.
  mark.Set(static_cast<unsigned short>(1));
  QORIProperty_var(feature)->SetProperty("TTCLinkingByPass", mark);
  EXPECT_TRUE(QORDrwAnnotVersioningToolbox::IsMarkedForTTCLinking(feature));
}

// The flag is the reverse of the parameter: True gives 0, and Deactivate makes the flag 1.
TEST_F(AnnotationComponentTest, IsSwitchedOffAndOn) {
  const QORIActivateInternal_var activity = feature;
  // Starts at 1, so the 0 expected below must have been written by the call.
  int isInactive = 1;
  EXPECT_EQ(activity->GetInactivationFlag(&isInactive), S_OK);
  EXPECT_EQ(isInactive, 0) << "without a parameter it is always active";

  const QORINzkParmFactory_var factory = scene.GetContainer();
  AddActivity(factory->CreateBoolean("Activity", QORNzk::True));
  const QORIDrwSubscriber_var subscriber = feature;
  EXPECT_EQ(subscriber->DoConnection(), S_OK);
  EXPECT_EQ(subscriber->DoConnection(), S_FALSE) << "connecting twice is once";
  QORVisuLog::Clear();
  activity->Deactivate();
  activity->GetInactivationFlag(&isInactive);
  EXPECT_EQ(isInactive, 1);
  EXPECT_EQ(subscriber->RemoveConnection(), S_OK);
  EXPECT_EQ(subscriber->RemoveConnection(), S_FALSE);
  // Switching works after the connection was removed, so it does not depend on the subscriber.
  activity->Activate();
  activity->GetInactivationFlag(&isInactive);
  EXPECT_EQ(isInactive, 0);
}

// Connecting is what converts the parameter. The integer 1 means switched off, so the boolean that
// replaces it has to say not active for the flag to stay 1.
TEST_F(AnnotationComponentTest, ReplacesTheIntegerFlagOfOlderDrawings) {
  const QORINzkParmFactory_var factory = scene.GetContainer();
  const QORINzkParm_var old = AddActivity(factory->CreateInteger("InactivationFlag", 1));
  const QORIDrwSubscriber_var subscriber = feature;
  subscriber->DoConnection();
  const QORIActivateInternal_var activity = feature;
  int isInactive = 0;
  EXPECT_EQ(activity->GetInactivationFlag(&isInactive), S_OK);
  EXPECT_EQ(isInactive, 1);

  // Read again under the same key, since connecting put another parameter in the place of the old
  // one.
  const QORINzkParm_var now =
      QORISpecAttrAccess_var(feature)->GetSpecObject(Keys::GetKeyDrwAnnotationComponentInactivationFlag());
  ASSERT_TRUE(now);
  const QORIType_var type = now->GetType(), boolean = QORParmDictionary::BooleanType();
  EXPECT_TRUE(type->IsEqual(boolean));
  EXPECT_TRUE(subscriber->IsConnected());
  activity->GetInactivationFlag(&isInactive);
  EXPECT_EQ(isInactive, 1) << "the new parameter says the same";
}

// Asking for the children must not make a parameter where none is stored: both ways find nothing
// until AddActivity has run, and one child afterwards.
TEST_F(AnnotationComponentTest, PublishesItsActivityAndCreatesNone) {
  const QORIParmPublisher_var publisher = feature;
  ASSERT_TRUE(publisher);
  QORListValQORISpecObject_var children;
  publisher->GetDirectChildren("", children);
  EXPECT_EQ(children.Size(), 0);
  QORListValQORBaseUnknown_var found;
  // The visitor writes into the list it was given. It is declared after that list and so released
  // before it.
  const QORVar<QORStdVisitor> visitor = QORVar<QORStdVisitor>::Adopt(new QORStdVisitor("", &found));
  publisher->VisitChildren(visitor, 0);
  EXPECT_EQ(found.Size(), 0);

  AddActivity(QORINzkParmFactory_var(scene.GetContainer())->CreateBoolean("Activity", QORNzk::True));
  publisher->GetDirectChildren("", children);
  EXPECT_EQ(children.Size(), 1);
  publisher->VisitChildren(visitor, 0);
  EXPECT_EQ(found.Size(), 1);
}

}  // namespace
