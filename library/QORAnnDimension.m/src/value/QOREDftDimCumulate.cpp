#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"

// What only dimensions that count from a common origin have: those with the facet for it.
class QOREDftDimCumulate : public QORImplements<QORIDftDimCumulate> {
  QOR_CLASS(QOREDftDimCumulate, QORBaseUnknown, QORCodeExtension, "DrwDimension")

 public:
  HRESULT IsCumulate() override { return Slots().HasFacet(DimCumulateBlock.group.facet) ? S_OK : E_FAIL; }
  HRESULT GetZeroDisplay(unsigned char* value) override { return Get(DimCumulateBlock.ZeroDisplay, value); }
  HRESULT SetZeroDisplay(int value) override { return SetZeroDisplay(static_cast<unsigned char>(value)); }
  HRESULT SetZeroDisplay(unsigned char value) override { return Slots().Set(DimCumulateBlock.ZeroDisplay, value); }
  HRESULT GetNegativeValue(int* value) override { return Get(DimCumulateBlock.NegativeValue, value); }

 private:
  DimSlots Slots() { return GetDimensionSlots(this); }
  template <int code, class Value>
  HRESULT Get(const DimParameter<code>& parameter, Value* value) {
    if (!value) return E_INVALIDARG;
    if (FAILED(IsCumulate())) return E_FAIL;
    *value = Slots().Get(parameter);
    return S_OK;
  }
};
QOR_TIE(QOREDftDimCumulate, QORIDftDimCumulate)
