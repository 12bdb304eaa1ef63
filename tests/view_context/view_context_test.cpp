// What annotations learn from the view that holds them.
#include "interfaces/view_context.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "host/drawing/commands.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/events.h"
#include "host/features/undo.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/scene.h"

namespace {

int KindOf(const QORBaseUnknown_var& object) {
  QORISpecObject_var spec;
  int kind = -1;
  QORIAnnViewSpec_var(object)->GetViewSpecKind(spec, kind);
  return kind;
}

class ViewContextTest : public testing::Test {
 protected:
  Scene scene;
  QORMathPlane plane{{0, 5, 0}, {1, 0, 0}, {0, 0, 1}};
  QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewPrimary, "Front", plane);
  QORIAnnViewSpec_var spec = view;
  QORIAnn2DPresentationContext_var context = view;
};

TEST_F(ViewContextTest, TellsWhatKindOfViewItIs) {
  EXPECT_EQ(KindOf(scene.view), 1);
  EXPECT_EQ(KindOf(view), 1);
  QORDrawingServices::AddBreak(view, {10, 0}, {20, 0}, 0, -10);
  EXPECT_EQ(KindOf(view), 5);
  QORDrawingServices::MakeSection(view);
  EXPECT_EQ(KindOf(view), 7) << "of a broken section";
  const QORIDetail_var detail = QORDrawingServices::MakeDetail(view, {scene.Circle({3, 4}, 5)});
  EXPECT_EQ(KindOf(view), 9);
  EXPECT_EQ(KindOf(detail), 19);
  EXPECT_EQ(QORIAnnViewSpec_var(detail)->GetDetailReference(), scene.view);
  const QORIDftGenBreakOut_var breakOut = QORDrawingServices::AddBreakOut(view, {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}}, {});
  EXPECT_EQ(KindOf(breakOut), 15);
  QORISpecObject_var(breakOut)->GetAttribute("DrwBreakOutReCompute")->SetInt(0);
  EXPECT_EQ(KindOf(breakOut), 16);
  EXPECT_EQ(QORIAnnViewSpec_var(breakOut)->GetProjectionPlane().GetOrigin(), QORMathPoint(0, 0, 1));
}

TEST_F(ViewContextTest, TellsItsPlane) {
  EXPECT_EQ(spec->GetProjectionPlane(), plane);
  EXPECT_EQ(QORIAnnViewSpec_var(scene.view)->GetProjectionPlane(), QORMathPlane());
}

TEST_F(ViewContextTest, CrossesBreaks) {
  QORMathPoint2D result;
  EXPECT_EQ(spec->UnbrokenToBroken({5, 0}, result), E_FAIL) << "there are none";
  bool isClear = false;
  EXPECT_EQ(spec->IsSegmentClearOfBreaks({0, 0}, {1, 0}, isClear), E_NOINTERFACE);
  EXPECT_EQ(spec->GetBreakDirection(), QORMathVector2D());

  ASSERT_EQ(QORDrawingServices::AddBreak(view, {10, 0}, {20, 0}, 1, -8), S_OK);
  EXPECT_EQ(spec->GetBreakDirection(), QORMathVector2D(1, 0));
  const struct {
    double x, broken;
    HRESULT result;
  } cases[] = {{5, 6, S_OK}, {25, 17, S_OK}, {12, 11, S_FALSE}, {18, 12, S_FALSE}};
  for (const auto& [x, broken, expected] : cases) {
    EXPECT_EQ(spec->UnbrokenToBroken({x, 3}, result), expected) << x;
    EXPECT_NEAR(result.x, broken, 1e-9) << x;
    EXPECT_NEAR(result.y, 3, 1e-9) << x;
    if (expected != S_OK) continue;
    EXPECT_EQ(spec->BrokenToUnbroken(result, result), S_OK);
    EXPECT_NEAR(result.x, x, 1e-9);
  }
  EXPECT_EQ(spec->IsSegmentClearOfBreaks({0, 0.5}, {30, 0.5}, isClear), S_OK);
  EXPECT_FALSE(isClear) << "across";
  spec->IsSegmentClearOfBreaks({12, 0.2}, {18, 0.3}, isClear);
  EXPECT_FALSE(isClear) << "inside";
  spec->IsSegmentClearOfBreaks({12, 500}, {18, 500}, isClear);
  EXPECT_FALSE(isClear) << "breaks reach across the view";
  for (const double x : {0, 21}) {  // on either side of the break
    spec->IsSegmentClearOfBreaks({x, 0}, {x + 5, 0}, isClear);
    EXPECT_TRUE(isClear) << x;
  }
}

TEST_F(ViewContextTest, TellsTheProfileOfADetail) {
  int kind = 0;
  double radius = 0;
  QORMathPoint2D centre;
  QORMathBox2D box;
  EXPECT_EQ(spec->GetDetailProfile(kind, radius, centre, box), E_FAIL);
  EXPECT_EQ(kind, -1);
  QORDrawingServices::MakeDetail(view, {scene.Line({0, 0}, {10, 0}), scene.Line({10, 0}, {0, 7})});
  EXPECT_EQ(spec->GetDetailProfile(kind, radius, centre, box), S_OK);
  EXPECT_EQ(kind, 2);
  EXPECT_EQ(box.GetHigh(), QORMathPoint2D(10, 7));
  QORDrawingServices::MakeDetail(view, {scene.Circle({3, 4}, 5)});
  EXPECT_EQ(spec->GetDetailProfile(kind, radius, centre, box), S_OK);
  EXPECT_EQ(kind, 1);
  EXPECT_EQ(radius, 5);
  EXPECT_EQ(centre, QORMathPoint2D(3, 4));
}

TEST_F(ViewContextTest, PresentsItsAnnotationsAsItStandsOnTheSheet) {
  const QORIDftViewMakeUp_var makeUp = view;
  makeUp->SetScale(0.5);
  makeUp->SetAngle(1);
  makeUp->SetPosition(30, 40);
  double scale1, scale2, angle, position[2];
  EXPECT_EQ(context->GetScales(scale1, scale2), S_OK);
  context->GetViewAngle(angle);
  context->GetMakeUpPosition(position);
  EXPECT_TRUE(scale1 == 0.5 && scale2 == 0.5 && angle == 1 && position[0] == 30 && position[1] == 40);

  unsigned char isApproximate = 9;
  context->IsViewModeTwo(isApproximate);
  EXPECT_EQ(isApproximate, 0);
  view->GetGenerationData()->SetGenerationMode(2);
  context->IsViewModeTwo(isApproximate);
  EXPECT_EQ(isApproximate, 1);

  QORIAnn2DPresentationContext_var found;
  EXPECT_EQ(QORIAnnEltInContext_var(scene.Line({0, 0}, {1, 0}))->GetPresentationContext(found), S_OK);
  EXPECT_EQ(found, scene.view);
}

TEST_F(ViewContextTest, TellsWhereItIsPresented) {
  QORDocument* document = QORDocument::Create("QORPart", "Part");
  const auto part = QORIContainer_var::Adopt(new QORFeatureContainer("QORPrtCont", document));
  document->AddContainer(part);
  const QORIView_var view3D = QORDrawingServices::New3DView(part, plane);
  const struct {
    QORIAnn2DPresentationContext_var context;
    int kind;
  } cases[] = {{view, 2}, {view3D, 3}, {QORDrawingServices::NewDetail2D(scene.sheet, "Detail"), 6}};
  for (const auto& [each, expected] : cases) {
    int kind = 0;
    EXPECT_EQ(each->GetPresentationKind(kind), S_OK);
    EXPECT_EQ(kind, expected);
  }
  double scale1 = 0, scale2 = 0;
  EXPECT_EQ(cases[1].context->GetScales(scale1, scale2), S_FALSE);
  EXPECT_EQ(scale1, 1) << "without a factor";
  QORISpecObject_var(view3D)->GetAttribute("Factor3D")->SetDouble(2);
  cases[1].context->GetScales(scale1, scale2);
  EXPECT_TRUE(scale1 == 0.5 && scale2 == 0.5);
}

// ---------------------------------------------------------------------------------------------------------------

struct CountingFilter : QORAnnAnnotationFilter {
  int count = 0;
  void Filter(const QORBaseUnknown_var&) override { ++count; }
};

TEST(AnnotationSet, HoldsTheAnnotationsOfTheView) {
  const Scene scene;
  const QORIAnnAnnotationSet_var set = scene.view;
  EXPECT_TRUE(set->IsEmpty());
  const QORISpecObject_var first = scene.Add("DrwSimpleText"), second = scene.Add("DrwGDT");
  scene.Line({0, 0}, {10, 0});
  EXPECT_EQ(set->GetAnnotationCount(), 2) << "the line is none";
  CountingFilter filter;
  EXPECT_EQ(set->FilterAnnotations(&filter), S_OK);
  EXPECT_EQ(filter.count, 2);

  const Scene other;
  const QORISpecObject_var stranger = other.Add("DrwSimpleText");
  EXPECT_EQ(set->ContainsAnnotation(first), S_OK);
  EXPECT_EQ(set->ContainsAnnotation(stranger), S_FALSE);
  EXPECT_EQ(set->RemoveAnnotation(stranger), E_UNEXPECTED);
  EXPECT_EQ(QORIAnnAnnotationSet_var(other.view)->GetAnnotationCount(), 1);

  EXPECT_EQ(set->RemoveAnnotation(first), S_OK);
  EXPECT_EQ(set->ContainsAnnotation(first), S_FALSE) << "it is gone";
  EXPECT_EQ(set->GetAnnotationCount(), 1);
  scene.Add("DrwSimpleText");
  EXPECT_EQ(set->RemoveAll(), S_OK);
  EXPECT_TRUE(set->IsEmpty());
}

// Keeps a list of what stands in a view, as a display does.
class Display : public QOREventSubscriber {
  QOR_CLASS(Display, QOREventSubscriber, QORImplementation)
 public:
  void Watch(const QORIView_var& view) {
    const QORISpecObject_var holder = view->GetAnnotationHolder();
    QORNotificationDispatcher* dispatcher = QORIModelEvents_var(holder)->GetDispatcher();
    AddCallback(dispatcher, dispatcher->GetConnexion(), &Display::Hear);
  }
  void Hear(const char*, void*, QORNotification* notification, void*, int) {
    const QORBaseUnknown_var object = dynamic_cast<QORModelEntityNotification&>(*notification).GetObject();
    shown.RemoveValue(object);
    if (!notification->IsAKindOf("QORDelete")) shown.Append(object);
  }
  QORListValQORBaseUnknown_var shown;
};

TEST(AnnotationSet, IsKnownToWhoeverListens) {
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {40, 0});
  const auto display = QORVar<Display>::Adopt(new Display);
  display->Watch(scene.view);
  const auto check = [&](const char* step, int count) {
    QORListValQORBaseUnknown_var present;
    QORIAnnAnnotationSet_var(scene.view)->ListAnnotations(present);
    EXPECT_EQ(present.Size(), count) << step;
    EXPECT_EQ(display->shown.Size(), count) << step;
    for (const QORBaseUnknown_var& each : present) EXPECT_TRUE(display->shown.Locate(each)) << step;
  };
  const std::function<QORISpecObject_var()> make[] = {
      [&]() -> QORISpecObject_var {
        QORDimensionDefinition length(DrwDimLength);
        length.SetDimElement(0, line, {10, 0}, AnnPickElement);
        QORIDrwDimDimension_var made;
        EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&length, made.Receive()), S_OK);
        return made;
      },
      [&]() -> QORISpecObject_var {
        QORUnicodeString words = "Hem 20";
        return QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, 9, JustifyLeft, 5, 1, &words, nullptr);
      }};
  int others = 0;
  for (const auto& makeOne : make) {
    QORUndoManager::Begin();
    makeOne();
    check("previewed", others + 1);
    QORUndoManager::Abort();
    check("cancelled", others);

    QORUndoManager::Begin();
    const QORISpecObject_var made = makeOne();
    QORUndoManager::Commit();
    QORUndoManager::Undo();
    check("undone", others);
    QORUndoManager::Redo();
    check("done again", others + 1);

    QORUndoManager::Begin();
    QORDeleteFeature(made);
    QORUndoManager::Commit();
    check("deleted", others);
    QORUndoManager::Undo();
    check("back", others + 1);
    QORUndoManager::Redo();
    check("deleted again", others);
    QORUndoManager::Undo();
    ++others;
  }

  QORUndoManager::Begin();
  QORDeleteFeature(scene.view);
  QORUndoManager::Commit();
  EXPECT_EQ(display->shown.Size(), 0) << "deleted with the view";
  QORUndoManager::Undo();
  check("back with the view", others);
  QORUndoManager::Redo();
  EXPECT_EQ(display->shown.Size(), 0) << "deleted again with the view";
}

// The distances of two posts from a third one.
QORIDrwDimSystem_var MakeStack(const Scene& scene) {
  const QORISpecObject_var posts[] = {scene.Line({0, 0}, {0, 40}), scene.Line({20, 0}, {20, 40}),
                                      scene.Line({50, 0}, {50, 40})};
  const auto measureTo = [&](int post) {
    QORDimensionDefinition distance(DrwDimDistance);
    distance.SetDimElement(0, posts[0], {0, 10}, AnnPickElement);
    distance.SetDimElement(1, posts[post], {0, 10}, AnnPickElement);
    QORIDrwDimDimension_var made;
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&distance, made.Receive()), S_OK);
    return made;
  };
  QORDimSystemDefinition stack;
  stack.SystemType = DimSystemStacked;
  const QORIDrwDimDimension_var first = measureTo(1);
  const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(scene.view).CreateDimSystem(first, stack);
  EXPECT_EQ(QORDrawingCommands::Join(system, {measureTo(2)}), S_OK);
  return system;
}

TEST(AnnotationSet, IsKnownWhereAPastedStackOfDimensionsIsUndone) {
  const Scene scene;
  const auto display = QORVar<Display>::Adopt(new Display);
  display->Watch(scene.view);
  const QORIDrwDimSystem_var system = MakeStack(scene);
  const int original = display->shown.Size();
  const auto check = [&](const char* step, int count) { EXPECT_EQ(display->shown.Size(), count) << step; };
  ASSERT_EQ(QORClipboard::Copy({system}), S_OK);
  QORUndoManager::Begin();
  QORClipboard::Paste(scene.view);
  QORUndoManager::Commit();
  check("pasted", 2 * original);
  QORUndoManager::Undo();
  check("undone", original);
  QORUndoManager::Redo();
  check("pasted again", 2 * original);
}

TEST(AnnotationSet, TellsOfAStackOfDimensionsThatCameWithItsView) {
  const Scene scene;
  MakeStack(scene);
  for (const QORBaseUnknown_var& object : {QORBaseUnknown_var(scene.view), QORBaseUnknown_var(scene.sheet)}) {
    const Scene other;
    ASSERT_EQ(QORClipboard::Copy({object}), S_OK);
    const QORBaseUnknown_var pasted = QORClipboard::Paste(other.sheet)[1];
    const QORISheet_var sheet = pasted;
    const QORIView_var view = sheet ? sheet->GetCurrentView() : QORIView_var(pasted);
    const auto display = QORVar<Display>::Adopt(new Display);
    display->Watch(view);

    QORListValQORBaseUnknown_var present;
    QORIAnnAnnotationSet_var(view)->ListAnnotations(present);
    int dimensions = 0;
    for (const QORIDrwDimDimension_var dimension : present) {
      if (!dimension) continue;
      ++dimensions;
      dimension->MoveDimensionLine({10, 90}, DimSectorKept);
      EXPECT_TRUE(display->shown.Locate(dimension)) << (sheet ? "a sheet" : "a view");
    }
    EXPECT_EQ(dimensions, 2);
  }
}

}  // namespace
