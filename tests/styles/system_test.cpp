// Styles and imports of standards on systems of dimensions: each kind takes only what is meant for it.
#include <gtest/gtest.h>

#include "library/QORAnnStyle.m/LocalInterfaces/QORDftLegacyStdImportOp.h"
#include "tests/standard_scene.h"

namespace {

static const bool typeIsKnown = [] {
  QORFeatureCatalog::AddType("TestSystem", "DrwDimSystem", "");
  return true;
}();

struct SystemSettings {
  QORDrwDimSystemType type = DimSystemBasic;
  int offsetMode = -1, alignment = -1, hasFunnels = -1, updates = 0;
  double offset = -1, valueOffset = -1;
};

// Notes what it is told. Like any system it answers the interfaces of all kinds.
class TestSystem
    : public QORImplements<QORIDrwDimSystem, QORIDrwStackedDimSystem, QORIDrwCumulatedDimSystem, QORIDrwDimSystemPro> {
  QOR_CLASS(TestSystem, QORBaseUnknown, QORDataExtension, "TestSystem")
 public:
  inline static SystemSettings settings;

  HRESULT GetSystemType(QORDrwDimSystemType* type) override { return Tell(*type, settings.type); }
  HRESULT Update(int) override { return Tell(settings.updates, settings.updates + 1); }
  HRESULT SetOffset(double offset) override { return Tell(settings.offset, offset); }
  HRESULT SetOffsetMode(QORDrwSystOffsetMode mode) override { return Tell(settings.offsetMode, mode); }
  HRESULT SetValueAlignment(QORDrwSystValueAlignment mode) override { return Tell(settings.alignment, mode); }
  HRESULT SetValueOffset(double offset) override { return Tell(settings.valueOffset, offset); }
  HRESULT SetAddFunnel(unsigned char flag) override { return Tell(settings.hasFunnels, flag); }

  HRESULT GetOffset(double&) override { return E_NOTIMPL; }
  HRESULT GetOffsetMode(QORDrwSystOffsetMode&) override { return E_NOTIMPL; }
  HRESULT GetValueAlignment(QORDrwSystValueAlignment&) override { return E_NOTIMPL; }
  HRESULT GetValueOffset(double&) override { return E_NOTIMPL; }
  HRESULT GetAddFunnel(unsigned char&) override { return E_NOTIMPL; }
  HRESULT AddDimension(QORBaseUnknown*, QORIDrwDimDimension**, QORMathPoint2D*, unsigned char, int) override {
    return E_NOTIMPL;
  }
  HRESULT RemoveDimension(QORIDrwDimDimension*) override { return E_NOTIMPL; }
  HRESULT GetDimensions(QORListValQORBaseUnknown_var&) override { return E_NOTIMPL; }
  HRESULT GetBaseDimension(QORIDrwDimDimension**) override { return E_NOTIMPL; }

 private:
  template <class T, class Value>
  static HRESULT Tell(T& setting, Value value) {
    setting = value;
    return S_OK;
  }
};
QOR_TIE(TestSystem, QORIDrwDimSystem, QORIDrwStackedDimSystem, QORIDrwCumulatedDimSystem, QORIDrwDimSystemPro)

class DimensionSystemStandard : public testing::Test {
 protected:
  DimensionSystemStandard() { EXPECT_EQ(ImportStandard(scene), S_OK); }
  static SystemSettings& Become(QORDrwDimSystemType type) { return TestSystem::settings = {.type = type}; }

  const Scene scene;
  const QORISpecObject_var system = scene.Add("TestSystem");
};

TEST_F(DimensionSystemStandard, GivesEachKindItsOwnSettings) {
  const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"DimensionsSystem");
  const QORIDftElementWithStyle_var dressed = system;
  ASSERT_TRUE(style && dressed);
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
    const SystemSettings& settings = Become(type);
    const bool isStacked = type == DimSystemStacked;
    EXPECT_EQ(dressed->SetStyle(style, 0, 0), S_OK);
    EXPECT_EQ(settings.offsetMode, isStacked ? SystOffsetConstant : -1);
    EXPECT_EQ(settings.offset, isStacked ? 12 : -1);
    EXPECT_EQ(settings.alignment, isStacked ? SystAlignOtherEnd : SystAlignStandard);
    EXPECT_EQ(settings.valueOffset, isStacked ? 3 : 4);
    EXPECT_EQ(settings.hasFunnels, 1);
  }
  EXPECT_EQ(dressed->UpdateStyle(style), E_NOTIMPL);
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
    int updates;
  } cases[] = {{DimSystemCumulated, other, S_OK, 1},
               {DimSystemCumulated, same, S_OK, 0},
               {DimSystemChained, other, S_FALSE, 0},
               {DimSystemStacked, other, S_FALSE, 0}};
  for (const auto& each : cases) {
    const SystemSettings& settings = Become(each.type);
    EXPECT_EQ(ConvertCumulatedSystem(each.old, standard, system), each.result) << each.type;
    EXPECT_EQ(settings.updates, each.updates) << each.type;
  }
}

}  // namespace
