// How the numbers of a dimension are written, and the properties that panels show of them.
#include <gtest/gtest.h>

#include <cmath>

#include "host/runtime/dialog.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "tests/dimension_model/scene.h"

namespace {

struct ValueFormatTest : testing::Test {
  // Adds the facet that the second format of a chamfer needs: a chamfer made directly by the
  // scene, without it, answers E_UNEXPECTED when asked for the unit of that format.
  Dimension Make(QORDrwDimType type = DrwDimDistance) const {
    Dimension made = scene.Make(type);
    DimSlots(made.dimension->GetValue()).DeclareFacet("DimValChfFmt");
    return made;
  }
  // Gives "none" when the format has no label, so that rows can compare names without a separate
  // check. Labels are stripped first, so padding around them does not count.
  static QORUnicodeString NameOf(const QORIDrwDimFormat_var& format) {
    QORUnicodeString name;
    if (!format->GetLabel(name)) return "none";
    name.Strip();
    return name;
  }
  const DimensionScene scene;
};

TEST_F(ValueFormatTest, FollowsWhatSuitsTheUnitUntilItIsGivenAName) {
  const struct {
    int unit;
    const char* name;
    int displayFactor;
  } rows[] = {{DimUnitMillimetre, "NUM.DIMM", 1},
              {DimUnitMetre, "NUM.DIMM", 1},
              {DimUnitInch, "NUM.DINC", 1},
              {DimUnitDegree, "NUM.ADMS", 3},
              {DimUnitRadian, "NUM.ARAD", 1}};
  for (const auto& row : rows) {
    const Dimension made = Make();
    // The unit goes straight into the slot and no name is given, so the name read below is the one
    // that follows from the unit.
    DimSlots(made.dimension->GetValue()).Set(DimValueComponentBlock.Unit, static_cast<unsigned char>(row.unit));
    const QORIDrwDimFormat_var format = made.dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
    EXPECT_EQ(NameOf(format), row.name);
    EXPECT_EQ(format->GetUnit(), row.unit) << row.name;
    EXPECT_EQ(format->GetDisplayFactor(), row.displayFactor) << row.name;
  }
  const QORIDrwDimFormat_var format = Make().dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
  // Refused input leaves the format usable: after the unknown name and the NaN, the precision is
  // what it was and a valid name is still taken.
  EXPECT_EQ(format->SetFormatName("no such format"), E_INVALIDARG);
  const double precision = format->GetPrecision();
  EXPECT_EQ(format->SetFormatPrecision(std::nan("")), E_INVALIDARG);
  EXPECT_EQ(format->GetPrecision(), precision);
  // The name is accepted with a comma and read back as it was written, not turned into the
  // spelling with a point.
  EXPECT_EQ(format->SetFormatName("NUM,DIMM"), S_OK);
  EXPECT_EQ(NameOf(format), "NUM,DIMM");
}

TEST_F(ValueFormatTest, OnlyChamfersHaveASecondValue) {
  // For a distance the second format is a null handle, whereas a chamfer has one even while it is
  // still without a name.
  EXPECT_FALSE(Make().dimension->GetValue()->GetMainValueComponent()->GetFormat(2));
  const Dimension made = Make(DrwDimChamfer);
  made.dimension->GetValue()->SetDualValueDisplay(1);
  const QORIDrwDimFormat_var main = made.dimension->GetValue()->GetMainValueComponent()->GetFormat(2);
  const QORIDrwDimFormat_var dual = made.dimension->GetValue()->GetDualValueComponent()->GetFormat(2);
  EXPECT_EQ(NameOf(main), "none");
  EXPECT_EQ(main->SetFormatName("NUM.ADMS"), S_OK);
  EXPECT_EQ(main->SetFormatPrecision(0.5), S_OK);
  // Main and dual component keep their second formats apart: the name and the precision of 0.5
  // given to the main one do not show up here.
  EXPECT_EQ(dual->GetPrecision(), 0);
  EXPECT_EQ(NameOf(dual), "none");

  // Made by the scene and not by Make, so the facet for the second format is not declared. The
  // handle exists, but reading its unit fails, and the variable is never read.
  const Dimension incomplete = scene.Make(DrwDimChamfer);
  int unit;
  EXPECT_EQ(incomplete.dimension->GetValue()->GetMainValueComponent()->GetFormat(2)->GetFormatUnit(unit), E_UNEXPECTED);
}

TEST_F(ValueFormatTest, MovesTheFormatsOfAChamferToTheirValues) {
  const Dimension made = Make(DrwDimChamfer);
  const QORIDftDimChamfer_var chamfer = made.dimension;
  const QORIDrwDimValueComponent_var value = made.dimension->GetValue()->GetMainValueComponent();
  // Both handles are fetched once, before the kind of chamfer changes. They stand for the first
  // and second place and show whatever format is there at the time.
  const QORIDrwDimFormat_var first = value->GetFormat(1), second = value->GetFormat(2);
  chamfer->SetChamferValFormat(ChfLengthLength);
  // Only the first format is set by hand. Its name and its 0.25 mark the length format, so the
  // rows can follow where it goes.
  first->SetFormatName("DISTMM");
  first->SetFormatPrecision(0.25);
  const struct {
    int format;
    const char *first, *second;
    double firstPrecision, secondPrecision;
  } rows[] = {{ChfLengthAngle, "DISTMM", "NUM.ADMS", 0.25, 0.01},
              {ChfAngleLength, "NUM.ADMS", "DISTMM", 0.01, 0.25},
              {ChfLengthLength, "DISTMM", "DISTMM", 0.25, 0.25}};
  // The rows build on each other and must stay in this order. The length format stays first while
  // the second becomes an angle, then the two change places, and at last the length format serves
  // both.
  for (const auto& row : rows) {
    EXPECT_EQ(chamfer->SetChamferValFormat(row.format), S_OK);
    EXPECT_EQ(NameOf(first), row.first) << row.format;
    EXPECT_EQ(NameOf(second), row.second) << row.format;
    EXPECT_EQ(first->GetPrecision(), row.firstPrecision) << row.format;
    EXPECT_EQ(second->GetPrecision(), row.secondPrecision) << row.format;
  }
}

TEST_F(ValueFormatTest, PropertiesAcceptWhatSuitsTheQuantity) {
  using Properties = QORIDrwNumericalProperties;
  const char *length = "NUM.DIMM", *angle = "NUM.ADMS";
  const struct {
    QORDrwDimType type;
    int chamferFormat;
    Properties::NumPropType value;
    const char* fits;  // null: there is no such value
  } rows[] = {{DrwDimDistance, 0, Properties::MainFirst, length},
              {DrwDimAngle, 0, Properties::MainFirst, angle},
              {DrwDimDistance, 0, Properties::DualFirst, nullptr},
              {DrwDimDistance, 0, Properties::MainSecond, nullptr},
              {DrwDimChamfer, ChfLength, Properties::MainSecond, nullptr},
              {DrwDimChamfer, ChfLengthAngle, Properties::MainFirst, length},
              {DrwDimChamfer, ChfLengthAngle, Properties::MainSecond, angle},
              {DrwDimChamfer, ChfAngleLength, Properties::MainFirst, angle},
              {DrwDimChamfer, ChfAngleLength, Properties::MainSecond, length}};
  for (const auto& row : rows) {
    const Dimension made = Make(row.type);
    // The chamfer format is written straight into the slot, also for the rows that are no
    // chamfers, where it is 0.
    DimSlots(QORDrwDimServices::GetDimensionEarly(made.dimension))
        .Set(DimensionStyleBlock.ChamferValFormat, row.chamferFormat);
    const QORIDrwNumericalProperties_var properties = made.dimension;
    // This compares pointers, not texts. It works because the rows copy length and angle; a row
    // with a literal of its own could fail to match. A null fits neither name, so both must be
    // refused.
    for (const char* name : {length, angle})
      EXPECT_EQ(properties->SetNumericalDescription(row.value, name), row.fits == name ? S_OK : E_INVALIDARG)
          << row.type << " " << row.chamferFormat << " " << row.value << " " << name;
  }
}

TEST_F(ValueFormatTest, TellsWhatADimensionMeasures) {
  constexpr bool oneSide = true;
  // The two quantities differ for the plain radius, the diameter and the fillet, which count as
  // radii in the second. The tangent, edge and torus radii and the cone diameter remain lengths in
  // both.
  const struct {
    int type;
    bool isSingleSided;
    int quantity, withRadii;
  } rows[] = {{DrwDimDistance, false, DimOfLength, DimOfLength},
              {DrwDimLengthCurvilinear, false, DimOfLength, DimOfLength},
              {DrwDimAngle, false, DimOfAngle, DimOfAngle},
              {DrwDimRadius, oneSide, DimOfLength, DimOfRadius},
              {DrwDimRadiusTangent, oneSide, DimOfLength, DimOfLength},
              {DrwDimRadiusEdge, oneSide, DimOfLength, DimOfLength},
              {DrwDimDiameter, false, DimOfLength, DimOfRadius},
              {DrwDimDiameterCone, false, DimOfLength, DimOfLength},
              {DrwDimSlope, false, DimOfNothing, DimOfNothing},
              {DrwDimBalloon, false, DimOfNothing, DimOfNothing},
              {DrwDimAngleArc, false, DimOfAngle, DimOfAngle},
              {DrwDimLengthCircular, false, DimOfLength, DimOfLength},
              {DrwDimFillet, false, DimOfLength, DimOfRadius},
              {DrwDimRadiusTorus, false, DimOfLength, DimOfLength},
              {DrwDimDistanceMin, false, DimOfLength, DimOfLength}};
  const Dimension made = Make();
  const DimSlots slots(QORDrwDimServices::GetDimensionEarly(made.dimension));
  for (const auto& row : rows) {
    SCOPED_TRACE(row.type);
    // One dimension serves all rows: its type is overwritten in the slot, so the answers must come
    // from there and not from how it was made.
    slots.Set(DimensionInstanceBlock.DimType, row.type);
    EXPECT_EQ(IsASingleSidedDim(made.dimension), row.isSingleSided);
    EXPECT_EQ(IsLengthOrAngleDim(made.dimension), row.quantity);
    EXPECT_EQ(IsLengthOrAngleOrRadiusDim(made.dimension), row.withRadii);
  }
  slots.Set(DimensionInstanceBlock.DimType, DrwDimDiameter);
  constexpr int oneSymbol = 1;
  // With one symbol a diameter counts as single-sided, while the row above has it as two-sided
  // without this setting.
  made.GetLine()->SetDiameterOneSymbol(oneSymbol);
  EXPECT_TRUE(IsASingleSidedDim(made.dimension));
  slots.Set(DimensionInstanceBlock.DimType, DrwDimChamfer);
  slots.Set(DimensionStyleBlock.ChamferValFormat, ChfAngleLength);
  // For a chamfer that gives the angle first, the two functions answer differently: the first says
  // angle, the second length.
  EXPECT_EQ(IsLengthOrAngleDim(made.dimension), DimOfAngle);
  EXPECT_EQ(IsLengthOrAngleOrRadiusDim(made.dimension), DimOfLength);
  EXPECT_EQ(IsLengthOrAngleDim(nullptr), DimOfNothing);
}

TEST_F(ValueFormatTest, AChamferInOnePartHasNoLeader) {
  const Dimension made = Make(DrwDimChamfer);
  const QORIDftDimChamfer_var chamfer = made.dimension;
  // Sets up the starting state through the slots: a chamfer in one part whose line has a leader.
  // The setter then has a real change to make, and the leader must go with it.
  DimSlots(QORDrwDimServices::GetDimensionEarly(made.dimension)).Set(DimensionStyleBlock.ChamferRepType, ChfRepOne);
  DimSlots(made.GetLine()).Set(DimensionLineBlock.Representation, DimLineLeaderTwoParts);
  EXPECT_EQ(chamfer->SetChamferRepType(ChfRepTwo), S_OK);
  EXPECT_EQ(made.GetLine()->GetRepresentation(), DimLineTwoParts);
  // From here on a change is refused. Asking for the representation that is already there still
  // succeeds, which is why the call with ChfRepTwo comes before the one that fails.
  made.model->SetCreationType(DimStrengthNoGeom);
  EXPECT_EQ(chamfer->SetChamferRepType(ChfRepTwo), S_OK) << "nothing to change";
  EXPECT_EQ(chamfer->SetChamferRepType(ChfRepOne), E_FAIL);
}

TEST_F(ValueFormatTest, ConvertsBetweenStoredAndShownUnits) {
  // The same quantity in three forms: in the unit shown, in metres or radians, and as the feature
  // stores it, in millimetres or radians. So 1 m is 39.37 inches and is stored as 1000, while 200
  // grades are pi in both other forms.
  const struct {
    int unit;
    double shown, mks, stored;
  } rows[] = {{DimUnitMillimetre, 25, 0.025, 25},
              {DimUnitInch, 39.370078740157, 1, 1000},
              {DimUnitFoot + 3, 3.2808398950131, 1, 1000},
              {DimUnitGrade, 200, 3.14159265358979, 3.14159265358979},
              {9, 0, 0, 0},
              {-1, 0, 0, 0}};
  for (const auto& row : rows) {
    EXPECT_NEAR(ConvertMKSToUnit(row.unit, row.mks), row.shown, 1e-9) << row.unit;
    EXPECT_NEAR(ConvertUnitToMKS(row.unit, row.shown), row.mks, 1e-9) << row.unit;
    EXPECT_NEAR(ConvertMKSToFeature(row.unit, row.mks), row.stored, 1e-9) << row.unit;
    EXPECT_NEAR(ConvertFeatureToMKS(row.unit, row.stored), row.mks, 1e-9) << row.unit;
  }
  // The rows for the units 9 and -1 convert 0, which would give 0 with any factor. A value of 5
  // shows that an unknown unit really yields 0.
  EXPECT_EQ(ConvertMKSToUnit(9, 5), 0);
}

TEST(ValueListTest, StaysInOrder) {
  QORDlgWindow window(nullptr, "Window");
  auto* numbers = new QORDlgCombo(&window, "Numbers");
  // SetField returns 1 when it adds an entry. The list then reads 5, 10, 20, 30, whatever the
  // order of the calls.
  for (const double value : {20.0, 5.0, 10.0, 30.0}) EXPECT_EQ(SetField(numbers, value), 1);
  // A number this close to an entry counts as the same: nothing is added, and the existing 10 at
  // index 1 is selected.
  EXPECT_EQ(SetField(numbers, 10.0 + 1e-10), 0);
  EXPECT_EQ(numbers->GetSelect(), 1);
  EXPECT_EQ(numbers->GetLineCount(), 4);
  auto* texts = new QORDlgCombo(&window, "Texts");
  for (const char* text : {"b", "c", "a"}) EXPECT_EQ(SetField(texts, QORUnicodeString(text)), 1);
  // The last text added, "a", was sorted to the front and is the one selected. An empty text,
  // tried next, is not added.
  EXPECT_EQ(texts->GetSelect(), 0);
  EXPECT_EQ(SetField(texts, QORUnicodeString()), 0);
}

}  // namespace
