// Annotations that other applications copy into a view.
#include <gtest/gtest.h>

#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/runtime/error.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "interfaces/public.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/scene.h"

// Copies annotations from one scene into the view of another and checks the results. The fixture
// takes the duplicator from the target view; the tests build their sources in `scene` and look at
// what arrives in `other.view`. The copy type kept by QORCCP_Actor is state they share: the
// fixture sets it to 7, the extension below sees 3 while a source is extracted, and 7 has to be
// back afterwards, even after an exception. The type TestUncopyable is registered during static
// initialization, so it exists before a test adds such a feature.
static const bool typesAreKnown = [] {
  QORFeatureCatalog::AddType("TestUncopyable", "DrwSimpleText", "");
  return true;
}();

class TestUncopyableCCP : public ObjectCCP_SPEC {
  QOR_CLASS(TestUncopyableCCP, QORICutAndPastable, QORInterfaceExtension, "TestUncopyable")
 public:
  int BoundaryExtract(QORListValQORBaseUnknown_var&, const QORListValQORBaseUnknown_var*,
                      const QORFormat*) const override {
    // The fixture has set 7, so finding 3 here shows that the duplicator switches the type for the
    // time of the copy.
    EXPECT_EQ(QORCCP_Actor::GetCCPType(), 3);
    QORError::Throw(new QORError("can't be copied"), __FILE__, __LINE__);
  }
};
QOR_BOA(TestUncopyableCCP, QORICutAndPastable)

namespace {

class DuplicateTest : public testing::Test {
 protected:
  // Neither 0 nor the 3 used while copying, so a value that was merely reset or left behind is
  // told from one that was restored.
  DuplicateTest() { QORCCP_Actor::SetCCPType(7); }
  ~DuplicateTest() override { QORCCP_Actor::SetCCPType(0); }

  const Scene scene, other;
  const QORIDftAnnotDuplicator_var duplicator = other.view;
};

TEST_F(DuplicateTest, MakesAnAnnotationInTheView) {
  const QORISpecObject_var note = scene.Add("DrwSimpleText");
  QORIDrwAnnotation_var(note)->InitPosition(3, 4, 0);
  QORIDftAnnotation_var copy;
  ASSERT_EQ(duplicator->DuplicateAnnotation(note, copy.Receive(), nullptr), S_OK);
  EXPECT_EQ(QORIDrwEltInView_var(copy)->GetParentView(), other.view);
  double position[2];
  copy->GetPosition(position);
  EXPECT_EQ(position[1], 4);
  EXPECT_EQ(QORCCP_Actor::GetCCPType(), 7);

  EXPECT_EQ(duplicator->DuplicateAnnotation(nullptr, copy.Receive(), nullptr), E_INVALIDARG);
  const QORISpecObject_var line = scene.Line({0, 0}, {1, 0});
  EXPECT_EQ(duplicator->DuplicateAnnotation(line, copy.Receive(), nullptr), E_FAIL);
  // The handle held the first copy before these calls; after a failure it must be empty, not keep
  // the old annotation.
  EXPECT_FALSE(copy);
}

TEST_F(DuplicateTest, MakesSeveralAtOnce) {
  const QORISpecObject_var first = scene.Add("DrwSimpleText"), second = scene.Add("DrwBalloon");
  QORRawCollPV sources{static_cast<IUnknown*>(first), static_cast<IUnknown*>(second)}, copies;
  ASSERT_EQ(duplicator->DuplicateAnnotations(sources, copies, nullptr), S_OK);
  ASSERT_EQ(copies.Size(), 2);
  // The collection counts from 1 and holds raw pointers, so copies[2] belongs to the second source
  // and is given to a smart handle here.
  const auto balloon = QORBaseUnknown_var::Adopt(static_cast<IUnknown*>(copies[2]));
  const auto text = QORBaseUnknown_var::Adopt(static_cast<IUnknown*>(copies[1]));
  EXPECT_EQ(QORISpecObject_var(balloon)->GetType(), "DrwBalloon");

  sources.RemoveAll();
  EXPECT_EQ(duplicator->DuplicateAnnotations(sources, copies, nullptr), E_FAIL);
}

TEST_F(DuplicateTest, TellsAllDimensionsOfAChain) {
  const QORISpecObject_var posts[] = {scene.Line({0, 0}, {0, 40}), scene.Line({20, 0}, {20, 40}),
                                      scene.Line({50, 0}, {50, 40})};
  QORIDrwDimDimension_var members[2];
  for (int i : {0, 1}) {
    QORDimensionDefinition distance(DrwDimDistance);
    // With i = 1 the sides are posts[1] and posts[2]; the middle post is shared by both
    // dimensions.
    for (int side : {0, 1}) distance.SetDimElement(side, posts[i + side], {0, 10}, AnnPickElement);
    ASSERT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&distance, members[i].Receive()), S_OK);
  }
  QORDimSystemDefinition chain;
  chain.SystemType = DimSystemChained;
  const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(scene.view).CreateDimSystem(members[0], chain);
  ASSERT_EQ(QORDrawingCommands::Join(system, {members[1]}), S_OK);

  QORRawCollPV sources{static_cast<IUnknown*>(members[0]), static_cast<IUnknown*>(members[1])}, copies;
  ASSERT_EQ(duplicator->DuplicateAnnotations(sources, copies, nullptr), S_OK);
  ASSERT_EQ(copies.Size(), 2);
  for (int i : {0, 1}) {
    const QORIDrwDimDimension_var copy = QORBaseUnknown_var::Adopt(static_cast<IUnknown*>(copies[i + 1]));
    EXPECT_EQ(copy->GetView(), other.view);
    // Copies keep the order of the sources: the posts at x = 0, 20 and 50 give 20 - 0 = 20 and 50
    // - 20 = 30.
    EXPECT_NEAR(copy->GetValue()->GetValue(), i == 0 ? 20 : 30, 1e-9);
  }
}

TEST_F(DuplicateTest, LeavesThePlatformAsItWasWhenItFails) {
  const QORISpecObject_var note = scene.Add("TestUncopyable");
  QORIDftAnnotation_var copy;
  EXPECT_THROW(duplicator->DuplicateAnnotation(note, copy.Receive(), nullptr), QORError::ThrowSmartPtr);
  // The exception passes through the duplicator, so the type must be restored during unwinding as
  // well.
  EXPECT_EQ(QORCCP_Actor::GetCCPType(), 7);
}

}  // namespace
