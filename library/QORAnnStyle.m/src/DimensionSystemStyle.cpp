#include "host/runtime/is_there.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyle.h"
#include "library/QORAnnStyle.m/PublicInterfaces/StyleTransfer.h"

namespace {

constexpr StyleNames OffsetModeNames{{{"Free", 0}, {"Constant", 1}, {"Semi", 2}}, 2};
constexpr StyleNames StackedAlignmentNames{{{"Center", 1}, {"Left", 2}, {"Right", 3}}, 2};
constexpr StyleNames CumulatedAlignmentNames{
    {{"Center", 1}, {"Left", 2}, {"ReferenceLine", 2}, {"Right", 3}, {"OppositeReferenceLine", 3}, {"FromStandard", 5}},
    0};

}  // namespace

// Chained and symmetric systems take what cumulated ones take.
class QORDftElementWithStyleForDimensionSystem : public QORDftElementWithStyle {
  QOR_CLASS(QORDftElementWithStyleForDimensionSystem, QORIDftElementWithStyle, QORInterfaceExtension, "DrwDimSystem")
 public:
  HRESULT SetStyle(QORIDftStyle* style, int, int) override {
    using Stacked = QORIDrwStackedDimSystem;
    using Cumulated = QORIDrwCumulatedDimSystem;
    using Settings = QORIDrwDimSystemPro;
    if (!QORIsThere(style)) return E_INVALIDARG;
    const QORIDrwDimSystem_var system = GetImpl();
    QORDrwDimSystemType type;
    if (!system || FAILED(system->GetSystemType(&type))) return S_OK;

    StyleTransfer with(style, StyleTransfer::ToElement);
    if (type == DimSystemStacked) {
      const QORIDrwStackedDimSystem_var stacked = system;
      with.Name("OffsetMode", OffsetModeNames, stacked, &Stacked::GetOffsetMode, &Stacked::SetOffsetMode);
      with.Number("OffsetLinear", stacked, &Stacked::GetOffset, &Stacked::SetOffset);
      with.Name("AlignStacked", StackedAlignmentNames, stacked, &Stacked::GetValueAlignment,
                &Stacked::SetValueAlignment);
      with.Number("AlignStackedOffset", stacked, &Stacked::GetValueOffset, &Stacked::SetValueOffset);
    } else {
      const QORIDrwCumulatedDimSystem_var cumulated = system;
      with.Name("AlignCumulated", CumulatedAlignmentNames, cumulated, &Cumulated::GetValueAlignment,
                &Cumulated::SetValueAlignment);
      with.Number("AlignCumulatedOffset", cumulated, &Cumulated::GetValueOffset, &Cumulated::SetValueOffset);
    }
    with.Name("AlignAddFunnel", YesWhenSet, QORIDrwDimSystemPro_var(system), &Settings::GetAddFunnel,
              &Settings::SetAddFunnel);
    return S_OK;
  }
  HRESULT UpdateStyle(QORIDftStyle* style) override { return QORIsThere(style) ? E_NOTIMPL : E_INVALIDARG; }

 protected:
  const char* GetStyleFamily() const override { return "DimensionsSystem"; }
};
QOR_BOA(QORDftElementWithStyleForDimensionSystem, QORIDftElementWithStyle)
