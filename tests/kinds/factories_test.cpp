// Annotations as commands make them: in the view, drawn, and pointing at something.
#include <functional>

#include "host/drawing/elements.h"
#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/sketch/elements.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"

namespace {

class FactoriesTest : public KindsTest {
 protected:
  FactoriesTest() { QORLayer::SetCurrentLayer(17); }
  void ExpectInView(const QORISpecObject_var& annotation, const char* shown) {
    ASSERT_TRUE(annotation);
    const QORIDrwEltInView_var inView = annotation;
    EXPECT_TRUE(inView->GetParentView() == scene.view);
    EXPECT_EQ(Show(annotation), shown);
    EXPECT_TRUE(QORIDrwSubscriber_var(annotation)->IsConnected()) << "to its activity";
    EXPECT_EQ(GetLayer(annotation), QORLayer::GetCurrentLayer()->GetNumber());
    ++count_;
    EXPECT_EQ(CountElements(), count_);
  }
  static int GetLayer(const QORISpecObject_var& annotation) {
    QORVisPropertiesValues look;
    int layer = 0;
    QORIVisProperties_var(annotation)->GetPropertiesAtt(look, VisLayer, VisGeomWhole);
    look.GetLayer(layer);
    return layer;
  }
  QORBaseUnknown* view = scene.view;

 private:
  int count_ = 0;
};

TEST_F(FactoriesTest, PutEachKindIntoTheView) {
  QORUnicodeString text = "12", lower = "A1";
  const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(1, 2, 3, 4, text);
  ExpectInView(balloon, "12");
  EXPECT_EQ(GetPlace(balloon), std::vector({3.0, 4.0, 0.0}));
  EXPECT_EQ(GetElement(balloon)->Leaders()[0].points[0], QORMathPoint2D(1, 2));
  ExpectInView(QORDrwDatumFeatureFactory(view).CreateDatumFeature(1, 2, 3, 4, text), "12");
  ExpectInView(QORDrwDatumTargetFactory(view).CreateDatumTarget(1, 2, 3, 4, text, lower, 0), "12|A1");
  const QORUnicodeString texts[] = {"1.6", "", "", "", "", "x"};
  ExpectInView(QORDrwRoughnessFactory(view).CreateDrwRoughness(1, 2, 3.5, texts, 2, 1, 1), "1.6x");

  QORUnicodeString lines[] = {"Drill", "and ream"};
  const QORIDrwSimpleText_var note =
      QORDrwSimpleTextFactory(view).CreateFeatText(1, 2, JustifyCenter, 7, 2, lines, nullptr);
  QORISpecObject_var(note)->Build();
  ExpectInView(note, "Drill|and ream");
  EXPECT_EQ(GetElement(note)->Segments()[0].height, 7);

  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(view).CreateGDT(1, 2);
  tolerance->SetToleranceType(1, 1);
  QORISpecObject_var(tolerance)->Build();
  ExpectInView(tolerance, "");
}

TEST_F(FactoriesTest, ShowTheCoordinatesOfTheNearestPoint) {
  const QORISpecObject_var line = scene.Line({10, 0}, {40, 5});
  double pick[] = {30, 4}, place[] = {50, 50};
  QORIDrwCoordDimension_var dimension;
  QORDrwCoordDimensionFactory factory(view);
  ASSERT_EQ(factory.CreateDrwCoordDimension(pick, line, place, dimension, 0), S_OK);
  ExpectInView(dimension, "X = 40mm|Y = 5mm");
  EXPECT_EQ(factory.CreateDrwCoordDimension(pick, nullptr, place, dimension, 0), E_UNEXPECTED);
  const QORISpecObject_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
  EXPECT_EQ(factory.CreateDrwCoordDimension(pick, style, place, dimension, 0), E_FAIL);
  EXPECT_FALSE(dimension);
  EXPECT_EQ(CountElements(), 1);
}

// While it lives, new annotations of that type are copied from this one.
class DefaultInstance {
 public:
  explicit DefaultInstance(const QORISpecObject_var& instance, const char* name = "")
      : type_(instance->GetType()), name_(name) {
    QORFeatureCatalog::SetDefault(type_, name_, instance);
  }
  ~DefaultInstance() { QORFeatureCatalog::SetDefault(type_, name_, nullptr); }

 private:
  QORUnicodeString type_, name_;
};

TEST_F(FactoriesTest, CopyADefaultInstanceButNotWhatItSaysOrPointsAt) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  QORUnicodeString lines[] = {"Old", "words"}, text = "New";
  const QORISpecObject_var note = QORDrwSimpleTextFactory(view).CreateFeatText(1, 2, JustifyLeft, 5, 2, lines, nullptr);
  const QORISpecObject_var balloon = QORDrwBalloonFactory(view).CreateBalloon(1, 2, 3, 4, lines[0]);
  const QORISpecObject_var tolerance = QORDrwGDTFactory(view).CreateGDT(1, 2);
  QORIDrwGDT_var(tolerance)->SetToleranceType(1, 5);
  QORIDrwGDT_var(tolerance)->AddDatumReference(1, "A", 0);
  for (const QORISpecObject_var& each : {note, balloon, tolerance}) {
    AddLeader(each, 5, 5);
    QORIDrwEltWithLeader_var(each)->GetLeader(1)->SetSymbol(SymFilledCircle);
    const QORIDrwAnnotation_var tied = each;
    ASSERT_EQ(tied->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
    ASSERT_EQ(tied->SetAssociativePosition(line, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    each->Build();
  }
  const DefaultInstance defaults[] = {DefaultInstance(note), DefaultInstance(balloon), DefaultInstance(tolerance)};
  const int before = CountFeatures();

  const QORISpecObject_var made[] = {
      QORDrwSimpleTextFactory(view).CreateFeatText(30, 40, JustifyLeft, 5, 1, &text, nullptr),
      QORDrwSimpleTextFactory(view).CreateFeatText(30, 40, JustifyLeft, 5, 0, nullptr, nullptr),
      QORDrwBalloonFactory(view).CreateBalloon(1, 2, 30, 40, text), QORDrwGDTFactory(view).CreateGDT(1, 2)};
  const char* shown[] = {"New", "", "New", ""};
  for (int i = 0; i < 4; ++i) {
    SCOPED_TRACE(i);
    made[i]->Build();
    EXPECT_EQ(Show(made[i]), shown[i]);
    EXPECT_FALSE(made[i]->GetAttribute("AssocPos")->IsValued());
    EXPECT_FALSE(made[i]->GetAttribute("AssocOri")->IsValued());
  }
  EXPECT_EQ(QORIDrwEltWithLeader_var(made[0])->GetNbLeader(), 0);
  ASSERT_EQ(QORIDrwEltWithLeader_var(made[2])->GetNbLeader(), 1);
  EXPECT_EQ(QORIDrwEltWithLeader_var(made[2])->GetLeader(1)->GetSymbol(), SymFilledCircle) << "as its model has it";
  EXPECT_EQ(QORIDrwGDT_var(made[3])->GetNbDatumReference(1), 0);
  EXPECT_EQ(Show(note), "Old|words");
  for (const QORISpecObject_var& each : made) LifeCycleObject_var(each)->remove(0);
  EXPECT_EQ(CountFeatures(), before) << "nothing is left that belongs to nobody";
}

TEST_F(FactoriesTest, DeleteADefaultInstanceThatWillNotDo) {
  class Picky : public QORDrwBalloonFactory {
    using QORDrwBalloonFactory::QORDrwBalloonFactory;
    bool IsUsable(const QORISpecObject_var&) const override { return false; }
  };
  QORUnicodeString text = "12";
  const QORISpecObject_var balloon = QORDrwBalloonFactory(view).CreateBalloon(1, 2, 3, 4, text);
  const int before = CountFeatures();
  const DefaultInstance model(balloon);
  LifeCycleObject_var(Picky(view).CreateBalloon(1, 2, 3, 4, text))->remove(0);
  EXPECT_EQ(CountFeatures(), before);
}

TEST_F(FactoriesTest, MakePartsAnewWhateverDefaultsThereAre) {
  const QORIContainer_var drawing = scene.GetContainer();
  const QORISpecObject_var tolerance = Make("DrwGDT", {});
  QORIDrwGDT_var(tolerance)->SetToleranceType(1, 5);
  const QORIDrwSubText_var piece = QORTextFactory::CreateSubText(drawing);
  piece->SetScoring(2);
  const DefaultInstance defaults[] = {DefaultInstance(tolerance), DefaultInstance(piece)};
  EXPECT_EQ(QORTextFactory::CreateGDT(drawing)->GetNbRow(), 0);
  EXPECT_EQ(QORTextFactory::CreateSubText(drawing)->GetScoring(), 0);

  // Only datum symbols are copied, into the drawing that is to have them.
  const QORISpecObject_var target = Make("DrwDatumTarget", {"10", "A1"});
  AddLeader(target, 5, 5);
  target->Build();
  const DefaultInstance model(target, "DrwDatumTarget");
  const Scene other;
  const QORIDrwDatumTarget_var copy = QORTextFactory::CreateDatumTarget(other.GetContainer());
  const QORISpecObject_var feature = copy;
  EXPECT_TRUE(feature->GetFeatContainer() == other.GetContainer());
  EXPECT_EQ(copy->GetFirstText() + copy->GetSecondText(), "");
  EXPECT_EQ(QORIDrwEltWithLeader_var(copy)->GetNbLeader(), 0);
  EXPECT_FALSE(GetElement(feature)) << "the other one is drawn by it";
}

TEST_F(FactoriesTest, LeadLeadersThroughTheirPoints) {
  QORMathPoint2D end(1, 2), bend(5, 6);
  QORListPtrQORMathPoint2D points;
  for (QORMathPoint2D* point : {&end, static_cast<QORMathPoint2D*>(nullptr), &bend}) points.Append(point);
  const QORIContainer_var drawing = scene.GetContainer();
  const auto getVersion = [](const QORISpecObject_var& leader) {
    return leader->GetAttribute("LeadAngletype")->GetInt() >> 24;
  };
  for (const QORIDrwLeader_var& leader : {QORAnnLeaderFactory::CreateLeader(drawing, 5, points, SymFilledArrow),
                                          QORTextFactory::CreateLeader(5, points, SymFilledArrow, drawing)}) {
    ASSERT_EQ(leader->GetNbPoint(), 3) << "a missing point keeps its place";
    EXPECT_EQ(leader->GetPoint(1), end);
    EXPECT_EQ(leader->GetPoint(3), bend);
    int anchor = 0, second = 0;
    leader->GetAnchor(anchor, second);
    EXPECT_EQ(anchor, 5);
    EXPECT_EQ(leader->GetSymbol(), SymFilledArrow);
    EXPECT_EQ(getVersion(leader), 20);
  }
  const QORIAnn3DLeader_var inSpace = QORAnnLeaderFactory::Create3DLeader(drawing, 3, 1, 2, 3, SymFilledArrow);
  EXPECT_EQ(inSpace->GetPoint(1), QORMathPoint(1, 2, 3));
  EXPECT_EQ(getVersion(inSpace), 20);
}

TEST_F(FactoriesTest, LeaveNothingOfWhatFailsOrIsUndone) {
  QORUnicodeString texts[] = {"1.6", "<L>", "", "", "", "x"};
  QORINzkParmFactory_var(scene.GetContainer())->CreateInteger("L", 40);
  const std::function<QORISpecObject_var(QORBaseUnknown*)> creations[] = {
      [&](QORBaseUnknown* on) { return QORDrwSimpleTextFactory(on).CreateFeatText(1, 2, 2, 5, 3, texts, nullptr); },
      [&](QORBaseUnknown* on) { return QORDrwBalloonFactory(on).CreateBalloon(1, 2, 3, 4, texts[1]); },
      [&](QORBaseUnknown* on) { return QORDrwDatumFeatureFactory(on).CreateDatumFeature(1, 2, 3, 4, texts[1]); },
      [&](QORBaseUnknown* on) {
        return QORDrwDatumTargetFactory(on).CreateDatumTarget(1, 2, 3, 4, texts[0], texts[1], 1);
      },
      [&](QORBaseUnknown* on) { return QORDrwGDTFactory(on).CreateGDT(1, 2); },
      [&](QORBaseUnknown* on) { return QORDrwRoughnessFactory(on).CreateDrwRoughness(1, 2, 3.5, texts, 2, 1, 1); }};
  const QORIView_var deleted = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Deleted view");
  LifeCycleObject_var(deleted)->remove(0);
  QORDocument* document = QORILinkableObject_var(scene.drawing)->GetDocument();
  LifeCycleObject_var(creations[0](view))->remove(0);  // the first one made the drawing's standard
  for (std::size_t i = 0; i < std::size(creations); ++i) {
    SCOPED_TRACE(i);
    const int before = CountFeatures(), elements = CountElements();
    EXPECT_FALSE(creations[i](nullptr));
    EXPECT_FALSE(creations[i](deleted));
    document->Close();
    EXPECT_FALSE(creations[i](view));
    document->Load();
    EXPECT_EQ(CountFeatures(), before);

    QORUndoManager::Begin();
    const QORISpecObject_var made = creations[i](view);
    made->Build();
    QORUndoManager::Commit();
    const std::string shown = Show(made);
    EXPECT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(CountFeatures(), before);
    EXPECT_EQ(CountElements(), elements);
    EXPECT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(Show(made), shown);
    EXPECT_TRUE(QORIDrwSubscriber_var(made)->IsConnected());
  }
  EXPECT_FALSE(QORDrwSimpleTextFactory(view).CreateFeatText(1, 2, 2, 5, 3, nullptr, nullptr)) << "without its texts";
}

}  // namespace
