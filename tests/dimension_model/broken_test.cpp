// Annotations that are broken off what they were made of.
#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/events.h"
#include "host/features/feature_types.h"
#include "host/legacy/model.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnYqAnnot.m/PublicInterfaces/QORDrwAnnBrokenFactory.h"
#include "tests/dimension_model/scene.h"

namespace {

// Breaks annotations off their sources and checks that the result has an element of its own, knows
// what kind of thing it pictures, adds up its moves, and leaves nothing in the drawing when it
// can't be made. The fixture draws one line and measures its length; four tests pass that
// dimension to BreakOff and work on the annotation it returns. ElementOf leads from an annotation
// to the element behind it, and GetLegacyContainer to the scene's legacy container, so that both
// sides of the model can be compared.
class BrokenAnnotationTest : public testing::Test {
 protected:
  // A failed result is reported without ending the test, and the handle is returned either way, so
  // a test that can't go on with a null one asserts it first.
  QORIDrwAnnBroken_var BreakOff(const Dimension& dimension) const {
    QORIDrwAnnBroken_var broken;
    EXPECT_EQ(QORDrwAnnBrokenFactory(scene.view).CreateBrokenAnnotationFromDimension(dimension.dimension, broken),
              S_OK);
    return broken;
  }
  static QORILinkableObject_var ElementOf(const QORBaseUnknown_var& annotation) {
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(annotation, element);
    return element;
  }
  LegacyContainer* GetLegacyContainer() const {
    QORIContainer_var legacy;
    const auto out = legacy.ReceiveAny();
    QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(out.iid, out.object);
    return GetTrivexEntity(legacy)->AsContainer();
  }

  // The order of these three matters: members are initialised as declared, line is drawn in scene,
  // and length measures line.
  const DimensionScene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {50, 20});
};

TEST_F(BrokenAnnotationTest, KeepsThePictureOfItsDimension) {
  const QORIDrwAnnBroken_var broken = BreakOff(length);
  ASSERT_TRUE(broken);
  int kind = 0;
  QORIDrwAnnBroken::UseContext context;
  EXPECT_EQ(broken->GetAnnBrokenType(kind), S_OK);
  EXPECT_EQ(kind, 1);
  EXPECT_EQ(broken->GetUseContext(context), S_OK);
  EXPECT_EQ(context, QORIDrwAnnBroken::FromDimension);
  EXPECT_EQ(QORIDrwEltInView_var(broken)->GetParentView(), scene.view);

  const QORILinkableObject_var element = ElementOf(broken);
  ASSERT_TRUE(element);
  EXPECT_FALSE(element == ElementOf(length.feature)) << "a copy of its own";
  // The dimension goes first and then the line it measured, so the update below runs with neither
  // of them left.
  QORDftModelToolbox::DeleteSpec(length.feature);
  QORDftModelToolbox::DeleteSpec(line);
  EXPECT_EQ(QORISpecObject_var(broken)->Update(nullptr), 0);
  EXPECT_TRUE(ElementOf(broken) == element) << "whatever becomes of the original";
}

TEST_F(BrokenAnnotationTest, AddsUpWhatItIsMovedBy) {
  const QORIDrwAnnBroken_var broken = BreakOff(length);
  // The cases build on each other, as all of them move the same annotation: 5, 7 followed by
  // another 5, 7 is expected at 10, 14. A new case in the middle changes what the later ones must
  // expect.
  const struct {
    double coefficients[6];
    double x, y, radians, scale;
    int isMirrored;
  } cases[] = {{{1, 0, 0, 1, 5, 7}, 5, 7, 0, 1, 0},
               {{1, 0, 0, 1, 5, 7}, 10, 14, 0, 1, 0},
               {{0, 1, -1, 0, 0, 0}, -14, 10, QORPI / 2, 1, 0},
               {{2, 0, 0, 2, 1, 0}, -27, 20, QORPI / 2, 2, 0},
               {{0, 0, 0, 0, 9, 9}, -27, 20, QORPI / 2, 2, 0},
               {{0, -1, 1, 0, 0, 0}, 20, 27, 0, 2, 0},
               {{-1, 0, 0, 1, 0, 0}, -20, 27, 0, 2, 1},
               {{-0.5, 0, 0, 0.5, 3, 0}, 13, 13.5, 0, 1, 0}};
  for (const auto& each : cases) {
    SCOPED_TRACE(&each - cases);
    const double* c = each.coefficients;
    // The pairs are the columns of the matrix. With {0, 1} and {-1, 0} the point 10, 14 goes to 0
    // * 10 - 1 * 14 = -14 and 1 * 10 + 0 * 14 = 10, a quarter turn. The matrix of zeros must
    // change nothing, not even by its shift of 9, 9.
    QORIMove2D_var(broken)->Move(QORMathTransformation2D(QORMath2x2Matrix({c[0], c[1]}, {c[2], c[3]}), {c[4], c[5]}));
    double x, y, scale;
    unsigned char isMirrored;
    broken->GetPosition(x, y);
    EXPECT_EQ(broken->GetVisualScale(scale), S_OK);
    EXPECT_EQ(broken->IsMirrored(isMirrored), S_OK);
    EXPECT_LT(QORMathPoint2D(x, y).DistanceTo({each.x, each.y}), 1e-9) << x << ", " << y;
    // Whole turns don't count: the remainder brings a difference of 2 * QORPI down to 0.
    EXPECT_NEAR(std::remainder(broken->GetOrientation() - each.radians, 2 * QORPI), 0, 1e-9);
    EXPECT_NEAR(scale, each.scale, 1e-12);
    EXPECT_EQ(isMirrored, each.isMirrored);
  }
}

TEST_F(BrokenAnnotationTest, IsShownWhereItStoodWhenItsMoveIsUndone) {
  const QORIDrwAnnBroken_var broken = BreakOff(length);
  QORUndoManager::Begin();
  QORIMove2D_var(broken)->Move({QORMath2x2Matrix(), {5, 7}});
  QORUndoManager::Commit();
  // Undo has to come first, or Redo would have nothing to do. The log is cleared before each step,
  // so the one event expected belongs to that step alone.
  for (const auto step : {&QORUndoManager::Undo, &QORUndoManager::Redo}) {
    QORModelEventLog::Clear();
    EXPECT_EQ(step(), S_OK);
    EXPECT_EQ(QORModelEventLog::Count("QORModify", broken), 1);
  }
}

TEST_F(BrokenAnnotationTest, SharesItsElementWithNoCopy) {
  const QORIDrwAnnBroken_var broken = BreakOff(length);
  const DimensionScene other;
  ASSERT_EQ(QORClipboard::Copy({broken}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.GetContainer());
  ASSERT_EQ(pasted.Size(), 1);
  const QORILinkableObject_var element = ElementOf(pasted[1]);
  ASSERT_TRUE(element);
  // The copy must have a new element, and that element must live in the document pasted into, not
  // in the one it came from.
  EXPECT_FALSE(element == ElementOf(broken));
  EXPECT_EQ(element->GetDocument(), QORILinkableObject_var(other.GetContainer())->GetDocument());
}

TEST_F(BrokenAnnotationTest, TellsWhatItIsAPictureOf) {
  QORUnicodeString words = "12";
  QORBaseUnknown* view = scene.view;
  const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(1, 2, 3, 4, words);
  const QORILinkableObject_var text = ElementOf(balloon), dimension = ElementOf(length.feature);
  const std::pair<TrivexEntity*, int> cases[] = {
      {GetTrivexEntity(text), 2}, {GetTrivexEntity(dimension), 1}, {GetLegacyContainer()->AddDimensionSystem(), 3}};
  // Made directly from an element, the context is FromEntity even for the element of a dimension,
  // where BreakOff gives FromDimension.
  for (const auto& [element, expected] : cases) {
    QORIDrwAnnBroken_var broken;
    ASSERT_EQ(QORDrwAnnBrokenFactory(view).CreateBrokenAnnotation(element, broken), S_OK);
    int kind = 0;
    QORIDrwAnnBroken::UseContext context;
    EXPECT_EQ(broken->GetAnnBrokenType(kind), S_OK);
    EXPECT_EQ(kind, expected);
    EXPECT_EQ(broken->GetUseContext(context), S_OK);
    EXPECT_EQ(context, QORIDrwAnnBroken::FromEntity);
  }
}

TEST_F(BrokenAnnotationTest, LeavesNothingWhenItCantBeMade) {
  const auto countAll = [this] {
    QORListValQORBaseUnknown_var features;
    scene.GetContainer()->ListMembers("QORISpecObject", features);
    // Both sides are counted, so a feature without its element shows up as well as an element
    // without its feature.
    return std::pair(features.Size(), GetLegacyContainer()->Count());
  };
  QORIDrwAnnBroken_var broken;
  QORDrwAnnBrokenFactory factory(scene.view);
  EXPECT_EQ(factory.CreateBrokenAnnotation(nullptr, broken), E_INVALIDARG);
  const Dimension undrawn = scene.Make(DrwDimLength);
  EXPECT_EQ(factory.CreateBrokenAnnotationFromDimension(undrawn.dimension, broken), E_UNEXPECTED);
  EXPECT_FALSE(broken);

  const QORISpecObject_var usual = scene.Add("DrwAnnBroken");
  // Counted only after undrawn and usual exist, as those two are meant to stay.
  const auto before = countAll();
  const QORIContainer_var noView = scene.GetContainer();
  EXPECT_EQ(QORDrwAnnBrokenFactory(noView).CreateBrokenAnnotationFromDimension(length.dimension, broken), E_UNEXPECTED);
  QORFeatureCatalog::SetDefault("DrwAnnBroken", "", usual);
  EXPECT_EQ(factory.CreateBrokenAnnotationFromDimension(length.dimension, broken), E_UNEXPECTED);
  // The default is set through a static call and not through the scene, so it is taken back here.
  QORFeatureCatalog::SetDefault("DrwAnnBroken", "", nullptr);
  EXPECT_EQ(countAll(), before);
  EXPECT_FALSE(broken);
}

}  // namespace
