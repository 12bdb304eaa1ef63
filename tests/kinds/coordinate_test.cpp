// Coordinate dimensions: the numbers that they show, and how these are written.
#include <algorithm>

#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "interfaces/public.h"
#include "interfaces/text.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/kinds/annotation.h"
#include "tests/views/plate.h"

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

  QORNzkNumbersDisplay::Set(0, 0, 6, 6, 0);
  QORIDrwEltWithLeader_var(feature)->GetLeader(1)->ReplacePoint(1, {-102.5, -0.3});
  feature->Build();
  EXPECT_EQ(Show(feature), "X = -103|Y = 0");
}

TEST_F(CoordinateTest, WithoutAPointItKeepsWhatItShows) {
  feature->Build();
  QORIDrwEltWithLeader_var(feature)->RemoveLeader(0);
  QORIDrwEltWithLeader_var(feature)->AddLeader(QORTextFactory::CreateLeader(scene.GetContainer()));
  EXPECT_NE(feature->Build(), 0);
  EXPECT_EQ(Show(feature), "X = 12.500mm|Y = -3mm");
}

// A vertex of a part, in space. The leader stands on it by a connector.
TEST(SpaceCoordinates, AreThoseOfTheVertex) {
  Plate plate;
  Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORListValQORBaseUnknown_var vertices;
  plate.GetBody()->ListCells(0, vertices);
  const auto isAtFarCorner = [](const QORVertex_var& vertex) {
    return vertex->GetPoint()->GetPoint().DistanceTo({100, 60, 10}) < 1e-9;
  };
  const auto found = std::find_if(vertices.begin(), vertices.end(), isAtFarCorner);
  ASSERT_TRUE(found != vertices.end());
  const QORVertex_var vertex = *found;
  const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
      sheet.GetContainer(), plate.GetRoot(), vertex, plate.GetBody(), view, QORCntrCreation());
  ASSERT_TRUE(connector);

  const QORISpecObject_var feature = QORFeatureCatalog::Create("DrwCoordDimension", sheet.GetContainer());
  view->AddElement(feature);
  const QORINzkParmFactory_var parameters = sheet.GetContainer();
  for (const char* name : {"LitDimensionedX", "LitDimensionedY", "LitDimensionedZ"}) {
    feature->AddAttribute(name, tk_feature, sp_IN)->SetSpecObject(parameters->CreateLength(name, 0));
    feature->GetAttribute("SubtextList")->SetSpecObject(QORTextFactory::CreateSubText(sheet.GetContainer()));
  }
  feature->AddAttribute("Type3D", tk_boolean, sp_IN)->SetByte(1);
  QORDrwAnnComponentServices::SetCurrentVersionNumber(feature);
  const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(sheet.GetContainer());
  leader->SetPoint(0, 1, 1);
  ASSERT_EQ(leader->SetPointedElement(connector), S_OK);
  QORIDrwEltWithLeader_var(feature)->AddLeader(leader);
  ASSERT_EQ(feature->Build(), 0);

  double x, y, z;
  QORIDrwCoordDimension_var(feature)->GetCoordinates3D(x, y, z);
  EXPECT_NEAR(x, 100, 1e-9);
  EXPECT_NEAR(y, 60, 1e-9);
  EXPECT_NEAR(z, 10, 1e-9);
  EXPECT_EQ(QORIDrwSimpleText_var(feature)->GetSubText(3)->GetText(0), "Z = 10mm");
}

}  // namespace
