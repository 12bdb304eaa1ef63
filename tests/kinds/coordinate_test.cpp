// Coordinate dimensions: the numbers that they show, and how these are written.
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "interfaces/public.h"
#include "interfaces/text.h"
#include "tests/kinds/annotation.h"

namespace {

class CoordinateTest : public KindsTest {
 protected:
  CoordinateTest() {
    const QORINzkParmFactory_var parameters = scene.GetContainer();
    for (const char* name : {"LitDimensionedX", "LitDimensionedY"})
      feature->GetAttribute(name)->SetSpecObject(parameters->CreateLength(name, 0));
    AddLeader(feature, 12.5, -3);
  }
  ~CoordinateTest() override { QORNzkNumbersDisplay::Set(3, 3, 6, 6, 0); }

  QORISpecObject_var feature = Make("DrwCoordDimension", {"", ""});
};

TEST_F(CoordinateTest, ShowsWhereItsLeaderPoints) {
  ASSERT_EQ(feature->Build(), 0);
  int is3D;
  double x, y, z;
  EXPECT_EQ(QORIDftCoordDimension_var(feature)->GetCoordinates(&is3D, &x, &y, &z), S_OK);
  EXPECT_EQ(std::vector({x, y, z}), std::vector({12.5, -3.0, 0.0}));
  EXPECT_FALSE(is3D);
  EXPECT_EQ(Show(feature), "X = 12.500mm|Y = -3mm");

  QORIDrwEltWithLeader_var(feature)->GetLeader(1)->ReplacePoint(1, {0, 0.0004});
  EXPECT_EQ(QORIDrwTextProperties_var(feature)->SetUnitDisplayMode(0), S_OK);
  feature->Build();
  EXPECT_EQ(Show(feature), "X = 0|Y = 0");
}

TEST_F(CoordinateTest, WithoutAPointItKeepsWhatItShows) {
  feature->Build();
  QORIDrwEltWithLeader_var(feature)->RemoveLeader(0);
  QORIDrwEltWithLeader_var(feature)->AddLeader(QORTextFactory::CreateLeader(scene.GetContainer()));
  EXPECT_NE(feature->Build(), 0);
  EXPECT_EQ(Show(feature), "X = 12.500mm|Y = -3mm");
}

}  // namespace
