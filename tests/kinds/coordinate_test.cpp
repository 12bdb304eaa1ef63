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
  // The feature is a member and is made before this body runs, so its attributes can be filled
  // here. The lengths start at 0 and the leader supplies the point that the build reads.
  CoordinateTest() {
    const QORINzkParmFactory_var parameters = scene.GetContainer();
    for (const char* name : {"LitDimensionedX", "LitDimensionedY"})
      feature->GetAttribute(name)->SetSpecObject(parameters->CreateLength(name, 0));
    AddLeader(feature, 12.5, -3);
  }
  // The number display is set for the whole program, so what a test changes is put back for the
  // next one.
  ~CoordinateTest() override { QORNzkNumbersDisplay::Set(3, 3, 6, 6, 0); }

  // One empty text for each of the two lines; the build writes the words into them.
  QORISpecObject_var feature = Make("DrwCoordDimension", {"", ""});
};

TEST_F(CoordinateTest, ShowsWhereItsLeaderPoints) {
  ASSERT_EQ(feature->Build(), 0);
  int is3D;
  double x, y, z;
  EXPECT_EQ(QORIDftCoordDimension_var(feature)->GetCoordinates(&is3D, &x, &y, &z), S_OK);
  EXPECT_EQ(std::vector({x, y, z}), std::vector({12.5, -3.0, 0.0}));
  EXPECT_FALSE(is3D);
  // A number that isn't whole gets its three decimals, 12.500, while a whole one is written
  // without them.
  EXPECT_EQ(Show(feature), "X = 12.500mm|Y = -3mm");

  // With three decimals 0.0004 comes to nothing and is written as a plain 0. The unit disappears
  // through the display mode set next.
  QORIDrwEltWithLeader_var(feature)->GetLeader(1)->ReplacePoint(1, {0, 0.0004});
  EXPECT_EQ(QORIDrwTextProperties_var(feature)->SetUnitDisplayMode(0), S_OK);
  feature->Build();
  EXPECT_EQ(Show(feature), "X = 0|Y = 0");

  QORNzkNumbersDisplay::Set(0, 0, 6, 6, 0);
  // Without decimals -102.5 goes away from zero to -103, and -0.3 becomes 0 without a minus sign.
  QORIDrwEltWithLeader_var(feature)->GetLeader(1)->ReplacePoint(1, {-102.5, -0.3});
  feature->Build();
  EXPECT_EQ(Show(feature), "X = -103|Y = 0");

  QORNzkNumbersDisplay::Set(1, 1, 6, 6, 0);
  // In binary 0.3 - 0.2 falls just short of 0.1 but must still show as 0.1. In contrast 0.09 shows
  // as 0 and is not rounded up to 0.1.
  QORIDrwEltWithLeader_var(feature)->GetLeader(1)->ReplacePoint(1, {0.3 - 0.2, 0.09});
  feature->Build();
  EXPECT_EQ(Show(feature), "X = 0.1|Y = 0");
}

TEST_F(CoordinateTest, IsWrittenAnewInAnotherFormat) {
  feature->Update(nullptr);
  const QORIDrwDimFormat_var format = feature;
  ASSERT_EQ(format->SetFormatName("NUM.DINC"), S_OK);
  feature->Update(nullptr);
  // The leader stays where it is, so a different text later can come from nothing but the change
  // of format.
  const std::string inches = Show(feature);
  ASSERT_EQ(format->SetFormatName("NUM.DIMM"), S_OK);
  feature->Update(nullptr);
  EXPECT_NE(Show(feature), inches);
}

TEST_F(CoordinateTest, WithoutAPointItKeepsWhatItShows) {
  feature->Build();
  QORIDrwEltWithLeader_var(feature)->RemoveLeader(0);
  // The new leader has no point. The build then has to report failure and leave the text of the
  // first build in place.
  QORIDrwEltWithLeader_var(feature)->AddLeader(QORTextFactory::CreateLeader(scene.GetContainer()));
  EXPECT_NE(feature->Build(), 0);
  EXPECT_EQ(Show(feature), "X = 12.500mm|Y = -3mm");
}

// An axis system in a part: a quarter turn around its third axis.
class TurnedAxes : public QORImplements<QORIMf3DAxisSystem> {
  // Extends the type "DrwAnnFrame", so that a frame can serve as the axis system of a view below.
  QOR_CLASS(TurnedAxes, QORIMf3DAxisSystem, QORInterfaceExtension, "DrwAnnFrame")
 public:
  HRESULT GetMathAxis(QORMathAxis& axis) override {
    // Seen from these axes the corner (100, 60, 10) is (0, 60, 10) away from the origin, which
    // gives 60 along the first axis, 0 along the second and 10 along the third.
    axis = QORMathAxis({100, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1});
    return S_OK;
  }
};
QOR_BOA(TurnedAxes, QORIMf3DAxisSystem)

// A corner of a part, which the leader stands on by a connector.
class CornerCoordinates : public testing::Test {
 protected:
  QORISpecObject_var Add(bool is3D) {
    const QORListValQORBaseUnknown_var vertices = plate.GetBody()->ListVertices();
    const auto isAtFarCorner = [](const QORVertex_var& vertex) {
      return vertex->GetPoint()->GetPoint().DistanceTo({100, 60, 10}) < 1e-9;
    };
    // Dereferenced without a test, so the plate must have a corner at (100, 60, 10).
    const QORVertex_var vertex = *std::find_if(vertices.begin(), vertices.end(), isAtFarCorner);
    const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), plate.GetRoot(), vertex, plate.GetBody(), view, QORCntrCreation());

    const QORISpecObject_var feature = QORFeatureCatalog::Create("DrwCoordDimension", sheet.GetContainer());
    view->AddElement(feature);
    const QORINzkParmFactory_var parameters = sheet.GetContainer();
    // The feature comes straight from the catalog, so the three lengths and one text for each have
    // to be added before the build.
    for (const char* name : {"LitDimensionedX", "LitDimensionedY", "LitDimensionedZ"}) {
      feature->AddAttribute(name, tk_feature, sp_IN)->SetSpecObject(parameters->CreateLength(name, 0));
      feature->GetAttribute("SubtextList")->SetSpecObject(QORTextFactory::CreateSubText(sheet.GetContainer()));
    }
    feature->AddAttribute("Type3D", tk_boolean, sp_IN)->SetByte(is3D);
    QORDrwAnnComponentServices::SetCurrentVersionNumber(feature);
    const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(sheet.GetContainer());
    // This place is far from the corner, so the expected coordinates can only come through the
    // connector.
    leader->SetPoint(0, 1, 1);
    EXPECT_EQ(leader->SetPointedElement(connector), S_OK);
    QORIDrwEltWithLeader_var(feature)->AddLeader(leader);
    EXPECT_EQ(feature->Build(), 0);
    return feature;
  }
  static void ExpectAt(const QORISpecObject_var& feature, const QORMathPoint& expected) {
    QORMathPoint found;
    QORIDrwCoordDimension_var(feature)->GetCoordinates3D(found.x, found.y, found.z);
    EXPECT_LT(found.DistanceTo(expected), 1e-9) << found.x << ' ' << found.y << ' ' << found.z;
  }

  Plate plate;
  Sheet sheet;
  // Made from the plate and the sheet, so it has to be declared after both.
  QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
};

TEST_F(CornerCoordinates, AreThoseOfThePartInSpace) {
  const QORISpecObject_var feature = Add(true);
  ExpectAt(feature, {100, 60, 10});
  EXPECT_EQ(QORIDrwSimpleText_var(feature)->GetSubText(3)->GetText(0), "Z = 10mm");
}

TEST_F(CornerCoordinates, AreThoseOfTheAxesThatTheViewWasGiven) {
  const QORISpecObject_var axes = QORTextFactory::CreateFrame(sheet.GetContainer());
  const QORIDftGenData_var generation = view->GetGenerationData();
  // Has to be set before Add, which already builds the feature.
  ASSERT_EQ(QORFields(generation).SetObject("AxisSystem", axes), S_OK);
  ExpectAt(Add(true), {60, 0, 10});
}

TEST_F(CornerCoordinates, CountAsIfTheViewWereNotBroken) {
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {30, 0}, {60, 0}, 0, -25), S_OK);
  const QORISpecObject_var feature = Add(false);
  // The break from 30 to 60 moves what lies beyond it by -25, so the corner at 100 is drawn at 75.
  // The coordinates must still say 100, and z is 0 because the feature is flat.
  EXPECT_NEAR(QORIDrwEltWithLeader_var(feature)->GetLeader(1)->GetPoint(1).x, 75, 1e-9);
  ExpectAt(feature, {100, 60, 0});
}

}  // namespace
