// The early objects that keep a dimension's data.
#include <gtest/gtest.h>

#include "host/features/feature.h"
#include "interfaces/dimension_line.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "tests/scene.h"

namespace {

// Checks how the early objects of a dimension store their parameters, and how an instance takes
// them over from its reference. Make creates such an object in the scene, InstanceOf clones it
// within the same container, and DimSlots reads and writes the slots of one facet. What is changed
// in a reference after cloning is expected in the instance once that has been synchronized.
class DimensionEarlyTest : public testing::Test {
 protected:
  QORIEarlySpec_var Make(const char* type) const { return QORCreateEarlySpec(type, type, scene.GetContainer()); }
  static QORIEarlySpec_var InstanceOf(const QORIEarlySpec_var& early) {
    QORFeature* reference = QORFeature::Of(early);
    return reference->Clone("", reference->GetContainer(), true);
  }

  const Scene scene;
};

TEST_F(DimensionEarlyTest, StartsWithTheFacetsThatEveryDimensionNeeds) {
  const DimSlots lines(Make("QORDrwDimLinesEarly"));
  for (const char* facet : {"DimLine", "ExtensionLine", "DimMath"}) EXPECT_TRUE(lines.HasFacet(facet)) << facet;
  for (const char* facet : {"FShortLine", "Funnel", "LeftGapList"}) EXPECT_FALSE(lines.HasFacet(facet)) << facet;
  // A slot cannot be written before its facet is declared; the same call succeeds afterwards.
  EXPECT_EQ(lines.Set(FunnelBlock.Angle, 30), E_FAIL);
  EXPECT_EQ(lines.DeclareFacet("Funnel"), S_OK);
  EXPECT_EQ(lines.Set(FunnelBlock.Angle, 30), S_OK);
}

TEST_F(DimensionEarlyTest, KeepsParametersOfOneNameApart) {
  const DimSlots lines(Make("QORDrwDimLinesEarly"));
  lines.Set(DimensionLineBlock.Color, 5);
  // Neither a colour that is set here nor a likely default, so it shows that a failed Read leaves
  // its argument alone.
  int color = 77;
  EXPECT_FALSE(lines.Read(ExtensionLineBlock.Color, color));
  EXPECT_EQ(color, 77);
  EXPECT_TRUE(lines.Read(DimensionLineBlock.Color, color));
  EXPECT_EQ(color, 5);

  const QORIEarlySpec_var value = Make("QORDrwDimValueEarly");
  // Both work on the same object, but on different facets, so the same description leads to two
  // separate slots.
  const DimSlots main(value), dual(value, "DimTolDual");
  dual.DeclareFacet("DimTolDual");
  main.Set(DimToleranceBlock.UpperValue, 0.1);
  EXPECT_FALSE(dual.Has(DimToleranceBlock.UpperValue));
}

TEST_F(DimensionEarlyTest, AnInstanceFollowsItsReference) {
  const QORIEarlySpec_var reference = Make("QORDrwDimensionEarly"), lines = Make("QORDrwDimLinesEarly");
  const DimSlots ofReference(reference), ofLines(lines), gaps(lines, "RightGapList");
  ofReference.Set(DimensionInstanceBlock.DimensionLines, QORISpecObject_var(lines));
  const QORIEarlySpec_var instance = InstanceOf(reference);
  const DimSlots ofInstance(instance);
  const QORIEarlySpec_var ownLines = ofInstance.Get(DimensionInstanceBlock.DimensionLines);
  ASSERT_TRUE(ownLines);
  // The instance has lines of its own, not those of the reference; otherwise the checks below
  // would compare an object with itself.
  ASSERT_NE(QORFeature::Of(ownLines), QORFeature::Of(lines));

  ofReference.Set(DimensionStyleBlock.Version, 7);
  ofLines.Set(DimensionLineBlock.Thickness, 0.35);
  // Set in the instance alone. As the reference has no such value, synchronizing has to remove it,
  // not keep it.
  DimSlots(ownLines).Set(DimensionLineBlock.Symbol1, 3);
  const QORIDrwDimExtensionLine3D_var inSpace = lines, ownInSpace = ownLines;
  inSpace->SetExtLineLine3D(0, 1);
  // The facet is declared only after the instance was made, so synchronizing must bring the facet
  // along with its values.
  gaps.DeclareFacet("RightGapList");
  gaps.Set(ExtensionLineGapBlock.NbGap, 2);
  gaps.Set(ExtensionLineGapBlock.GapPointList, 12.5, 7);

  ASSERT_EQ(QORISpecSynchronize_var(instance)->Synchronize(), S_OK);
  EXPECT_EQ(ofInstance.Get(DimensionStyleBlock.Version), 7);
  EXPECT_EQ(DimSlots(ownLines).Get(DimensionLineBlock.Thickness), 0.35);
  EXPECT_FALSE(DimSlots(ownLines).Has(DimensionLineBlock.Symbol1)) << "the standard decides, as for the reference";
  EXPECT_EQ(DimSlots(ownLines, "RightGapList").Get(ExtensionLineGapBlock.GapPointList, 7), 12.5);
  // They start as the opposite of what is expected, so a call that writes nothing fails the test.
  unsigned char isLeftInSpace = 1, isRightInSpace = 0;
  ownInSpace->GetExtLineLine3D(isLeftInSpace, isRightInSpace);
  EXPECT_FALSE(isLeftInSpace);
  EXPECT_TRUE(isRightInSpace);

  EXPECT_EQ(QORISpecSynchronize_var(reference)->Synchronize(), S_OK) << "nothing to follow";
}

// Applications were built with these tables. The whole names of formats lie behind them.
TEST_F(DimensionEarlyTest, KeepsTheSlotsThatApplicationsKnow) {
  EXPECT_EQ(DimValueComponentBlock.GetNbString(), 9);
  EXPECT_EQ(DimToleranceBlock.GetNbString(), 2);
  EXPECT_EQ(DimChamfValueBlock.GetNbString(), 0);
  // Nothing may come between the two members: the address of one plus one is that of the next.
  EXPECT_EQ(&DimValueComponentBlock.NumDescrFmt + 1, &DimValueComponentBlock.DisplayFact);
  EXPECT_EQ(&DimChamfValueBlock.DualNumDescrFmt + 1, &DimChamfValueBlock.MainNumDispFact);

  const QORIEarlySpec_var reference = Make("QORDrwDimValueEarly"), instance = InstanceOf(reference);
  // Places count from 1 and go on behind the strings counted above: 9 + 1 = 10, 2 + 1 = 3, and 1
  // and 2 where there are none. Each text is written by its bare place and read by its
  // description, so both must mean the same slot.
  const struct {
    const char* facet;
    int place;
    const DimListedDescription& format;
  } rows[] = {{"DimValCompMain", 10, DimValueFormat},
              {"DimTolMain", 3, DimToleranceFormat},
              {"DimValChfFmt", 1, DimSecondMainFormat},
              {"DimValChfFmt", 2, DimSecondDualFormat}};
  for (const auto& [facet, place, format] : rows) {
    DimSlots(reference).DeclareFacet(facet);
    reference->SelectFacet(facet);
    EXPECT_EQ(reference->SetString("OURS", place), S_OK);
    ASSERT_EQ(QORISpecSynchronize_var(instance)->Synchronize(), S_OK);
    for (const QORIEarlySpec_var& each : {reference, instance})
      EXPECT_EQ(DimSlots(each).Get(format.name), "OURS") << facet << place;
  }
}

}  // namespace
