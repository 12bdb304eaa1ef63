// Annotations as commands make them: in the view, drawn, and pointing at something.
#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"

namespace {

// Runs the annotation factories and checks that what they return stands in the view, shows the
// expected text and leads to the point it was given. The first test calls factories directly and
// passes each result through ExpectInView, which counts elements as it goes. Three further tests
// walk the requests table, so that undo, a turned view and default instances are tried on the same
// calls. The last covers the coordinate dimension, whose factory returns a status and fills an
// output handle.
class FactoriesTest : public KindsTest {
 protected:
  // Call it once for each annotation, directly after that one is made and drawn: it raises the
  // expected count by one and compares it with CountElements, so a surplus element fails here. A
  // null annotation ends only this helper, and the test that called it goes on.
  void ExpectInView(const QORISpecObject_var& annotation, const char* shown) {
    ASSERT_TRUE(annotation);
    const QORIDrwEltInView_var inView = annotation;
    EXPECT_TRUE(inView->GetParentView() == scene.view);
    EXPECT_EQ(Show(annotation), shown);
    EXPECT_TRUE(QORIDrwSubscriber_var(annotation)->IsConnected()) << "to its activity";
    ++count_;
    EXPECT_EQ(CountElements(), count_);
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
  // Only the first and last of the six texts are filled, and the empty ones between add nothing,
  // not even a separator: 1.6 and x read 1.6x.
  ExpectInView(QORDrwRoughnessFactory(view).CreateDrwRoughness(1, 2, 3.5, texts, 2, 1, 1), "1.6x");

  QORUnicodeString lines[] = {"Drill", "and ream"};
  const QORIDrwSimpleText_var note =
      QORDrwSimpleTextFactory(view).CreateFeatText(1, 2, JustifyCenter, 7, 2, lines, nullptr);
  ExpectInView(note, "Drill|and ream");
  EXPECT_EQ(GetElement(note)->Segments()[0].height, 7);

  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(view).CreateGDT(1, 2);
  tolerance->SetToleranceType(1, 1);
  QORISpecObject_var(tolerance)->Build();
  ExpectInView(tolerance, "");
}

// What applications ask for, each with its leader at (10, 20) and itself at (50, 60) where that can be said.
struct Request {
  const char* type;
  QORISpecObject_var (*make)(QORBaseUnknown* view);
  const char* shown;
  int leaderAnchor = -1;  // none: it has no leader
  bool isPlaced = true;
};
// At namespace scope because the lambdas below capture nothing, which is what lets them convert to
// the plain function pointer in Request.
QORUnicodeString upper = "12", lower = "A1";
// Six different letters make the order of drawing visible: the fourth text comes before the third,
// so they read abdcef.
const QORUnicodeString roughness[] = {"a", "b", "c", "d", "e", "f"};
using Made = QORISpecObject_var;
// The tolerance frame comes twice, once led from (10, 20) and once without a leader; neither call
// takes a place, hence isPlaced is false.
const Request requests[] = {
    {"DrwBalloon",
     [](QORBaseUnknown* view) -> Made { return QORDrwBalloonFactory(view).CreateBalloon(10, 20, 50, 60, upper); }, "12",
     9},
    {"DrwDatumFeature",
     [](QORBaseUnknown* view) -> Made {
       return QORDrwDatumFeatureFactory(view).CreateDatumFeature(10, 20, 50, 60, upper);
     },
     "12", 9},
    {"DrwDatumTarget",
     [](QORBaseUnknown* view) -> Made {
       return QORDrwDatumTargetFactory(view).CreateDatumTarget(10, 20, 50, 60, upper, lower, 0);
     },
     "12|A1", 9},
    {"DrwRough",
     [](QORBaseUnknown* view) -> Made { return QORDrwRoughnessFactory(view).CreateDrwRoughness(50, 60, roughness); },
     "abdcef"},
    {"DrwGDT", [](QORBaseUnknown* view) -> Made { return QORDrwGDTFactory(view).CreateGDT(10, 20); }, "", 5, false},
    {"DrwGDT", [](QORBaseUnknown* view) -> Made { return QORDrwGDTFactory(view).CreateGDT(); }, "", -1, false}};

TEST_F(FactoriesTest, StandWhereTheyWereAskedForUntilOneUndo) {
  const QORIDftViewMakeUp_var place = scene.view;
  // A scaled, turned and shifted view tells its own coordinates from those of the sheet: a factory
  // that mixed them would miss (50, 60).
  place->SetScale(2);
  place->SetAngle(0.5);
  place->SetPosition(100, 30);
  QORDrwGDTFactory(view).CreateGDT();  // the drawing's standard is there from now on
  for (const Request& request : requests) {
    SCOPED_TRACE(request.type);
    const int count = CountFeatures();
    QORUndoManager::Begin();
    const QORIDrwAnnotation_var made = request.make(view);
    QORUndoManager::Commit();
    ASSERT_TRUE(made);
    QORMathPoint2D position;
    made->GetPosition(position.x, position.y);
    EXPECT_EQ(position, request.isPlaced ? QORMathPoint2D(50, 60) : QORMathPoint2D());
    EXPECT_EQ(made->GetOrientation(), 0);
    const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(made)->GetLeader(1);
    EXPECT_EQ(static_cast<bool>(leader), request.leaderAnchor >= 0);
    if (leader) {
      int anchor, second;
      leader->GetAnchor(anchor, second);
      EXPECT_EQ(anchor, request.leaderAnchor);
      EXPECT_EQ(leader->GetPoint(1), QORMathPoint2D(10, 20));
    }
    const int countAfter = CountFeatures();
    ASSERT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(CountFeatures(), count);
    EXPECT_EQ(CountElements(), 0);
    ASSERT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(CountFeatures(), countAfter);
    EXPECT_EQ(Show(made), request.shown);
    // Leaves the drawing without elements again, which the check for 0 in the next round relies
    // on.
    ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  }
}

TEST_F(FactoriesTest, TurnThemInATurnedViewAtOnceAsLater) {
  QORIDftViewMakeUp_var(scene.view)->SetAngle(0.5);
  for (const Request& request : requests) {
    if (!*request.shown) continue;  // it is drawn once it has its rows
    const QORISpecObject_var made = request.make(view);
    // Read before this test calls Build, so the factory alone must have allowed for the turned
    // view.
    const std::vector<double> atOnce = GetPlace(made);
    made->Build();
    EXPECT_EQ(atOnce, GetPlace(made)) << request.type;
  }
}

TEST_F(FactoriesTest, TakeFromADefaultInstanceItsLookAndSymbol) {
  for (const Request& request : requests) {
    SCOPED_TRACE(request.type);
    const QORISpecObject_var usual = scene.Add(request.type);
    const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
    style->SetCharParameters(9, 4, 0, 0, 0);
    QORIDrwAnnotationComponent_var(usual)->SetGlobalTextStyle(style);
    if (usual->GetAttribute("SubtextList")) AddPiece(usual, "old");
    // The default has two leaders but a request makes one or none, so the count further down tells
    // a copied symbol from copied leaders.
    AddLeader(usual, 1, 1)->SetSymbol(SymFilledCircle);
    AddLeader(usual, 2, 2);
    QORFeatureCatalog::SetDefault(request.type, "", usual);
    const QORISpecObject_var made = request.make(view);
    // Withdrawn before the next ASSERT, which could otherwise leave the test with the default
    // still set.
    QORFeatureCatalog::SetDefault(request.type, "", nullptr);

    ASSERT_TRUE(made);
    EXPECT_EQ(Show(made), request.shown);
    double height, width, slant, spacing;
    int ratioMode;
    QORIDrwAnnotationComponent_var(made)->GetGlobalTextStyle()->GetCharParameters(height, width, ratioMode, slant,
                                                                                  spacing);
    EXPECT_EQ(height, 9);
    const QORIDrwEltWithLeader_var leaders = made;
    ASSERT_EQ(leaders->GetNbLeader(), request.leaderAnchor >= 0);
    if (const QORIDrwLeader_var leader = leaders->GetLeader(1)) {
      EXPECT_EQ(leader->GetSymbol(), SymFilledCircle);
    }
  }
}

TEST_F(FactoriesTest, ShowTheCoordinatesOfTheNearestPoint) {
  const QORISpecObject_var line = scene.Line({10, 0}, {40, 5});
  double pick[] = {30, 4}, place[] = {50, 50};
  QORIDrwCoordDimension_var dimension;
  QORDrwCoordDimensionFactory factory(view);
  // The ends of the line lie about 20.4 and 10.05 from the pick, so the dimension takes (40, 5),
  // not the foot of the perpendicular near (30.1, 3.35).
  ASSERT_EQ(factory.CreateDrwCoordDimension(pick, line, place, dimension, 0), S_OK);
  ExpectInView(dimension, "X = 40mm|Y = 5mm");
  EXPECT_EQ(factory.CreateDrwCoordDimension(pick, nullptr, place, dimension, 0), E_UNEXPECTED);
  // A text style is a feature like the line but has no point to measure: the call fails, the
  // handle ends up empty and nothing more is drawn.
  const QORISpecObject_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
  EXPECT_EQ(factory.CreateDrwCoordDimension(pick, style, place, dimension, 0), E_FAIL);
  EXPECT_FALSE(dimension);
  EXPECT_EQ(CountElements(), 1);
}

}  // namespace
