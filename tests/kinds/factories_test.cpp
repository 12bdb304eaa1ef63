// Annotations as commands make them: in the view, drawn, and pointing at something.
#include "host/drawing/elements.h"
#include "host/sketch/elements.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"

namespace {

class FactoriesTest : public KindsTest {
 protected:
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

}  // namespace
