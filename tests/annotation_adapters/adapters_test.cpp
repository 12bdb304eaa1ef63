// What every annotation answers to the platform: colours, mirroring, settings, standard, rules, its place in the view.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/runtime/value.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnInstanceAdapter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeadersAnchorAdapt.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotDeltaValueModesToolbox.h"
#include "tests/scene.h"

namespace {

// Lets the rules adapter be tried on a plain text. It answers no specific value of its own, so
// what a test reads from it, such as HavingAssocElem, has to come from the adapter underneath.
class TestInstance : public QORAnnInstanceAdapter {
  QOR_CLASS(TestInstance, QORAnnInstanceAdapter, QORCodeExtension, "DrwSimpleText")
 public:
  // Shared by all instances, so a test can change the type name after the extension has been
  // attached to its feature, without looking the extension up again.
  inline static QORUnicodeString typeName;

 protected:
  QORUnicodeString GetKnowledgeTypeName() const override { return typeName; }
  QORIValue* DoGetSpecificValue(const QORUnicodeString&) override { return nullptr; }
};

// An annotation without anchor points whose version can be set. Tests write the version on the
// extension and then see how the toolbox treats a shift stored under that version.
class TestAnchors : public QORAnnLeadersAnchorAdapt {
  QOR_CLASS(TestAnchors, QORIAnnLeadersAnchor, QORDataExtension, "TestAnchored")
 public:
  int version = 6;
  HRESULT GetNbAnchorPoint(int& count) override {
    count = 0;
    return S_OK;
  }
  HRESULT GetAnnVersion(int& stored) override {
    stored = version;
    return S_OK;
  }
};

class AdaptersTest : public testing::Test {
 protected:
  Scene scene;
  QORISpecObject_var note = scene.Add("DrwSimpleText");
};

}  // namespace

QOR_BOA(TestAnchors, QORIAnnLeadersAnchor)

namespace {

// Runs during static initialisation, so the type is known before a test body asks the scene for a
// TestAnchored.
const bool typesAreKnown = [] {
  QORFeatureCatalog::AddType("TestAnchored", "DrwSimpleText", "");
  return true;
}();

TEST_F(AdaptersTest, ReplaceOneColourByAnother) {
  const QORI2DSubstituteColor_var substitute = note;
  const QORIVisProperties_var look = note;
  EXPECT_EQ(substitute->SubstituteColor(0, 0, 0, 0, 1, 2, 3, 0), E_UNEXPECTED) << "it has none";
  for (const auto& part : {VisGeomPoints, VisGeomLines}) {  // lines come first when both are there
    QORVisPropertiesValues values;
    values.SetColor(10, 20, 30);
    look->SetPropertiesAtt(values, VisColor, part);
    QORVisuLog::Clear();
    // One component that is off by one is enough to refuse. The log was cleared just before, so
    // the single entry counted below also proves that this call announced no change.
    EXPECT_EQ(substitute->SubstituteColor(10, 20, 31, 0, 1, 2, 3, 0), S_FALSE);
    // The fourth number of the old colour is 7 here, although the colour was set from three
    // components. It still matches, so that number takes no part in the comparison.
    EXPECT_EQ(substitute->SubstituteColor(10, 20, 30, 7, 1, 2, 3, 8), S_OK);
    EXPECT_EQ(QORVisuLog::Count("properties", note), 1);
    QORVisPropertiesValues found;
    look->GetPropertiesAtt(found, VisColor, part);
    unsigned red, green, blue;
    ASSERT_EQ(found.GetColor(red, green, blue), S_OK);
    EXPECT_TRUE(red == 1 && green == 2 && blue == 3) << part;
  }
}

TEST_F(AdaptersTest, AreMirrored) {
  const QORIAnnMirrorable_var mirrorable = note;
  int mode = -1;
  mirrorable->GetMirrorMode(mode);
  EXPECT_EQ(mode, 0);
  EXPECT_EQ(mirrorable->SetMirrorMode(4), S_OK);
  // The values just outside the range 0 to 4. A refused mode leaves the former one in place, which
  // is why 4 is read back afterwards.
  for (const int bad : {-1, 5}) EXPECT_EQ(mirrorable->SetMirrorMode(bad), E_INVALIDARG) << bad;
  mirrorable->GetMirrorMode(mode);
  EXPECT_EQ(mode, 4);

  const QORIDftMirroringGroupMaster_var group = note;
  const QORIDftMirroringAxis_var axes = note;
  double axis1[4], axis2[4];
  QORMathPoint2D centre;
  QORVar<IUnknown> master;
  // Without a master the annotation gives its own axes. As soon as it has one, the axes are
  // refused, and clearing the master brings them back.
  EXPECT_EQ(group->GetGroupMaster(master.Receive()), E_FAIL);
  EXPECT_EQ(axes->GetMirroringAxes(axis1, axis2, centre), S_OK);
  group->SetGroupMaster(scene.view);
  EXPECT_EQ(group->GetGroupMaster(master.Receive()), S_OK);
  EXPECT_EQ(axes->GetMirroringAxes(axis1, axis2, centre), E_FAIL) << "the group decides";
  // A deleted feature cannot become master. The refusal must not clear the view that was set
  // before, so the axes stay unavailable until nullptr is passed on purpose.
  const QORISpecObject_var gone = scene.Line({0, 0}, {10, 0});
  QORDeleteFeature(gone);
  EXPECT_EQ(group->SetGroupMaster(gone), E_INVALIDARG);
  EXPECT_EQ(axes->GetMirroringAxes(axis1, axis2, centre), E_FAIL) << "the group still does";
  group->SetGroupMaster(nullptr);
  EXPECT_EQ(axes->GetMirroringAxes(axis1, axis2, centre), S_OK);
}

TEST_F(AdaptersTest, KeepSettingsThatDoNotShow) {
  const QORIAnnProperties_var settings = note;
  QOROmxAny value, yes, number;
  yes.Set(true);
  number.Set(1);
  // Starts as true, so the default of false must really have been written by Get.
  bool isLocked = true;
  EXPECT_EQ(settings->GetProperty("UILock", value), S_DEFAULTED);
  EXPECT_TRUE(value.Get(isLocked) && !isLocked);
  // A known name with a value of the wrong type is refused just like an unknown name with a good
  // value. Neither is stored.
  EXPECT_EQ(settings->SetProperty("UILock", number), E_INVALIDARG);
  EXPECT_EQ(settings->SetProperty("Other", yes), E_INVALIDARG);
  EXPECT_EQ(settings->SetProperty("UILock", yes), S_OK);
  EXPECT_EQ(settings->GetProperty("UILock", value), S_OK);
  EXPECT_TRUE(value.Get(isLocked) && isLocked);
}

TEST_F(AdaptersTest, HaveTheStandardOfTheirDrawing) {
  const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
  QORIDftStandard_var expected;
  ASSERT_EQ(QORIDftElementWithStandard_var(note)->GetStandard(expected.Receive()), S_OK);
  // From the leader up to the container, each of these must lead to the same standard object as
  // the note, and none of them lets it be replaced.
  const QORBaseUnknown_var others[] = {leader, scene.view, scene.sheet, scene.drawing, scene.GetContainer()};
  for (const QORBaseUnknown_var& each : others) {
    QORIDftStandard_var found;
    const QORIDftElementWithStandard_var element = each;
    ASSERT_TRUE(element);
    EXPECT_EQ(element->GetStandard(found.Receive()), S_OK);
    EXPECT_EQ(found, expected);
    EXPECT_EQ(element->SetStandard(expected), E_NOTIMPL);
  }
  // The standard hangs on the container by this link. Once it is gone the lookup fails, and the
  // variable that held a standard before comes back empty instead of keeping the old one.
  QORDrawingServices::RemoveLink(scene.GetContainer(), "standard");
  EXPECT_EQ(QORIDftElementWithStandard_var(note)->GetStandard(expected.Receive()), E_FAIL);
  EXPECT_FALSE(expected);
}

TEST_F(AdaptersTest, TellRulesWhetherTheyAreTied) {
  auto* instance = QORExtensionOf<TestInstance>(note);
  const auto isTied = [instance] {
    // GetValue hands over a reference, so the value is adopted here and released when the lambda
    // returns.
    const auto value = QORIValue_var::Adopt(instance->GetValue("HavingAssocElem"));
    return value && value->AsBoolean() == QORNzk::True;
  };
  EXPECT_FALSE(isTied());
  const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
  // A leader that ends at a free point does not make the annotation tied. Only an element it
  // points at does.
  leader->SetPoint(0, 1, 1);
  QORIDrwEltWithLeader_var(note)->AddLeader(leader);
  EXPECT_FALSE(isTied());
  leader->SetPointedElement(scene.Line({0, 0}, {10, 0}));
  EXPECT_TRUE(isTied());

  TestInstance::typeName = "";
  EXPECT_FALSE(instance->Type());
  TestInstance::typeName = "NoSuchType";
  EXPECT_FALSE(instance->Type());
}

TEST_F(AdaptersTest, KeepShiftsOfLeadersWithOrWithoutTheScaleOfTheView) {
  using Toolbox = QORDrwAnnotDeltaValueModesToolbox;
  const QORISpecObject_var text = scene.Add("TestAnchored");
  // A scale other than 1 is needed to tell the two modes apart.
  QORDftModelToolbox::FindMakeup(scene.view)->SetScale(2);
  const QORIAnnLeadersAnchor_var anchors = text;
  QORAnnLeaderAnchor* made = nullptr;
  // The status says that the question does not apply, yet a record is still made, with a shift of
  // 0. The caller owns it and adopts it below.
  EXPECT_EQ(anchors->GetLeaderAnchor(7, made), S_NOTAPPLIED);
  const auto record = QORVar<QORAnnLeaderAnchor>::Adopt(made);
  EXPECT_EQ(record->GetDelta(), 0);
  // Starts with one entry, so a size of 0 shows that the call empties the list.
  QORListValQORBaseUnknown_var list{note};
  EXPECT_EQ(anchors->GetLeaderAnchorList(list), S_NOTAPPLIED);
  EXPECT_EQ(list.Size(), 0);

  record->SetDelta(10);
  record->SetDeltaValueMode(QORAnnLeaderAnchor::WithViewScale);
  const struct {
    int version;
    double expected;
  } cases[] = {{5, 5}, {6, 10}};
  for (const auto& [version, expected] : cases) {
    QORExtensionOf<TestAnchors>(text)->version = version;
    double delta = 0;
    EXPECT_EQ(Toolbox::GetDeltaWithoutViewScale(text, record, delta), S_OK);
    EXPECT_EQ(delta, expected) << version;
  }

  CORBAAny modes, stored;
  _SEQUENCE_CORBAAny both;
  both.length(2);
  // Stores 0 and then -1. The toolbox counts from 1, so index 2 reads the second entry and hands
  // out -1 without checking that it names a mode.
  for (int i = 0; i < 2; ++i) both[i].Set(static_cast<short>(-i));
  modes.Set(both);
  const QORIProperty_var properties = text;
  properties->SetProperty("DeltaValueModes", modes);
  QORAnnLeaderAnchor::DeltaValueModeName mode;
  EXPECT_EQ(Toolbox::GetDeltaValueModesProp(properties, 5, 2, mode), S_OK);
  EXPECT_EQ(static_cast<int>(mode), -1) << "as it was stored";
  // Index 3 lies behind the two stored entries. With 5 as second argument that is a failure which
  // still sets a mode, with 6 it is a success with the other mode.
  EXPECT_EQ(Toolbox::GetDeltaValueModesProp(properties, 5, 3, mode), E_FAIL);
  EXPECT_EQ(mode, QORAnnLeaderAnchor::WithViewScale);
  EXPECT_EQ(Toolbox::GetDeltaValueModesProp(properties, 6, 3, mode), S_OK);
  EXPECT_EQ(mode, QORAnnLeaderAnchor::WithoutViewScale);
}

TEST_F(AdaptersTest, FollowTheirViewOnTheSheet) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const QORIDrwAnnotation_var annotation = note;
  ASSERT_EQ(annotation->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const double start[2] = {0, 20}, end[2] = {10, 20};
  QORSketchServices::SetLine(line, start, end);
  const QORIDftViewPositioningObserver_var observer = note;
  QORMathPoint2D position;
  // These two must leave the stored position alone, which the check for 0 below confirms. Only
  // AfterViewPositioned rebuilds it.
  observer->Reserved2();
  observer->Reserved3();
  // Reads the stored attribute and not the position through the annotation, so a position worked
  // out on request could not hide a missing rebuild. The member needs an initialiser in the
  // capture because a lambda cannot capture members by name.
  const auto stored = [&note = note] {
    return QORISpecAttrAccess_var(note)->GetDouble(QORKeySetDraftCatalog::GetKeyDrwAnnotationAnnPositionY());
  };
  EXPECT_EQ(stored(), 0);
  observer->AfterViewPositioned();
  EXPECT_EQ(stored(), 20) << "built anew";
}

}  // namespace
