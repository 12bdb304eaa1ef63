// Styles and imports of standards on systems of dimensions: each kind takes only what is meant for it.
#include <gtest/gtest.h>

#include "interfaces/dimension_system.h"
#include "library/QORAnnStyle.m/LocalInterfaces/QORDftLegacyStdImportOp.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"

namespace {

class DimensionSystemStandard : public DimensionSystemScene {
 protected:
  DimensionSystemStandard() { EXPECT_EQ(ImportStandard(scene), S_OK); }
  QORISpecObject_var Make(QORDrwDimSystemType type) const {
    const QORISpecObject_var system = scene.Add("DrwDimSystem");
    QORIDrwDimSystemMdl_var(system)->SetSystemType(type);
    return system;
  }
};

TEST_F(DimensionSystemStandard, GivesEachKindItsOwnSettings) {
  const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"DimensionsSystem");
  ASSERT_TRUE(style);
  for (const auto& [path, text] : {std::pair{"OffsetMode", "Constant"},
                                   {"AlignStacked", "Right"},
                                   {"AlignCumulated", "FromStandard"},
                                   {"AlignAddFunnel", "Yes"}})
    ASSERT_EQ(style->SetStringValue(path, 1, text), S_OK) << path;
  for (const auto& [path, number] :
       {std::pair{"OffsetLinear", 12.0}, {"AlignStackedOffset", 3.0}, {"AlignCumulatedOffset", 4.0}})
    ASSERT_EQ(style->SetRealValue(path, 1, number), S_OK) << path;

  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated, DimSystemSymmetric}) {
    SCOPED_TRACE(type);
    const QORISpecObject_var system = Make(type);
    const QORIDftElementWithStyle_var dressed = system;
    EXPECT_EQ(dressed->SetStyle(style, 0, 0), S_OK);
    EXPECT_EQ(dressed->UpdateStyle(style), E_NOTIMPL);
    const QORIDrwDimSystemMdl_var settings = system;
    int offsetMode, alignment;
    double offset, valueOffset;
    unsigned char hasFunnels;
    settings->GetOffsetMode(offsetMode);
    settings->GetOffset(offset);
    settings->GetValueAlignment(alignment);
    settings->GetValueOffset(valueOffset);
    settings->GetAddFunnel(hasFunnels);
    const bool isStacked = type == DimSystemStacked;
    EXPECT_EQ(offsetMode, isStacked ? SystOffsetConstant : 0);
    EXPECT_EQ(offset, isStacked ? 12 : 0);
    EXPECT_EQ(alignment, isStacked ? SystAlignOtherEnd : SystAlignStandard);
    EXPECT_EQ(valueOffset, isStacked ? 3 : 4);
    EXPECT_EQ(hasFunnels, 1);
  }
}

TEST_F(DimensionSystemStandard, AlignsOnlyCumulatedValuesAnew) {
  const QORIDrwStandard_var standard = QORBaseUnknown_var(GetStandard(scene));
  ReplacedStandard same, other;
  standard->GetIntegerValue("Dimension.CUMLTxtReference", 1, &same.cumulatedTextReference);
  standard->GetDoubleValue("Dimension.CUMLExtLTxtVPos", 1, &same.cumulatedTextPosition);
  other.cumulatedTextReference = same.cumulatedTextReference;
  other.cumulatedTextPosition = same.cumulatedTextPosition + 1;
  const struct {
    QORDrwDimSystemType type;
    const ReplacedStandard& old;
    HRESULT result;
    bool isAligned;
  } cases[] = {{DimSystemCumulated, other, S_OK, true},
               {DimSystemCumulated, same, S_OK, false},
               {DimSystemChained, other, S_FALSE, false},
               {DimSystemStacked, other, S_FALSE, false}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    const Dimension member = Measure(Stand(0), Stand(100), 25);
    const QORIDrwDimSystem_var system = MakeSystem(each.type, {member});
    const auto getPlace = [&] {
      QORMathPoint2D place;
      member.dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
      return place.x;
    };
    const double aligned = getPlace();
    member.dimension->MoveValue(7, 0);
    EXPECT_EQ(ConvertCumulatedSystem(each.old, standard, system), each.result);
    EXPECT_NEAR(getPlace(), each.isAligned ? aligned : aligned + 7, 0.01);
  }
}

// Lines are 8 apart, and values of 3.5 stand 5 above them now.
TEST_F(DimensionSystemStandard, MovesLinesThatWouldRunThroughTheValuesOfAnotherStandard) {
  const Post origin = Stand(0);
  const std::vector<Dimension> members = {Measure(origin, Stand(50), 25), Measure(origin, Stand(60), 25)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
  EXPECT_NEAR(GetHeight(members[1]), 33, 1e-6);
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,JIS\nDIMTYPos,5.0\n"), S_OK);
  EXPECT_NEAR(GetHeight(members[0]), 25, 1e-6);
  EXPECT_NEAR(GetHeight(members[1]), 41, 1e-6);
}

// Those of the other one stand farther above their lines.
TEST_F(DimensionSystemStandard, LeavesAMemberAsideWhereValuesNeedNoOtherRoom) {
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    const std::vector<Post> posts = {Stand(0), Stand(30), Stand(70)};
    const std::vector<Dimension> members = {Measure(posts[0], posts[1], 20),
                                            Measure(posts[type == DimSystemChained], posts[2], 20)};
    MakeSystem(type, members);
    constexpr double aside = 75;
    members[1].dimension->MoveDimensionLine({50, aside}, DimSectorKept);
    QORUpdateContainer(scene.GetContainer());
    ASSERT_EQ(ImportStandard(scene), S_OK);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(GetHeight(members[1]), aside, 1e-6);
    ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\n"), S_OK);
    EXPECT_LT(GetHeight(members[1]), aside / 2);
    ASSERT_EQ(ImportStandard(scene), S_OK);
  }
}

}  // namespace
