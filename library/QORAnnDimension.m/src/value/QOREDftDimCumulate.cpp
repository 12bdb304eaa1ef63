/*
 * Lets a dimension count from a common origin and takes that back again. A facet marks such a
 * dimension and holds its parameters. StartCumulating declares it, stores there how the value
 * stood, and then turns and shifts the value as the drafting standard tells; StopCumulating
 * restores the value and removes the facet. The class gives access to the parameters, and its
 * getters fail on a dimension without the facet.
 */
#include "host/features/facets.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/CumulatedDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

// What only dimensions that count from a common origin have: those with the facet for it.
class QOREDftDimCumulate : public QORImplements<QORIDftDimCumulate> {
  QOR_CLASS(QOREDftDimCumulate, QORBaseUnknown, QORCodeExtension, "DrwDimension")

 public:
  HRESULT IsCumulate() override { return Slots().HasFacet(DimCumulateBlock.group.facet) ? S_OK : E_FAIL; }
  HRESULT GetZeroDisplay(unsigned char* value) override { return Get(DimCumulateBlock.ZeroDisplay, value); }
  // The cast selects the overload for unsigned char; without it this function would call itself
  // without end.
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

// ---------------------------------------------------------------------------------------------------------- To and fro

void AddCumulateData(const QORIDrwDimDimension_var& dimension) {
  const DimSlots slots = GetDimensionSlots(dimension);
  slots.DeclareFacet(DimCumulateBlock.group.facet);
  slots.Set(DimCumulateBlock.ZeroDisplay, 1);
  slots.Set(DimCumulateBlock.NegativeValue, 1);
}

// Turns the value as the standard tells and returns the offset that it should get across the line.
// The dimension and its value must exist, as neither is tested here.
double TurnCumulatedValue(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimValue_var value = dimension->GetValue();
  // Lies beyond a full turn, so it can mark an angle that the standard did not supply.
  constexpr double NotGiven = 450.0;
  int orientation = 0;
  double degrees = NotGiven;
  if (const QORIDftStandard_var standard = GetStandardOf(dimension)) {
    standard->GetIntegerValue("Dimension.CUMLTxtOrient", 1, &orientation);
    standard->GetDoubleValue("Dimension.CUMLTxtAngle", 1, &degrees);
  }
  // 0 means that the standard gave no orientation; then the legacy parameter is asked.
  if (orientation == 0) ReadStandardParameter(dimension, "SMODCU", orientation);
  constexpr int AtAngle = 2;
  // 1 to 3 become 0 to 2, so a 3 ends up as AtAngle and the angle below is set. Other numbers pass
  // unchanged.
  if (orientation >= 1 && orientation <= 3) --orientation;  // the legacy code counts from 1
  value->SetValueOrientation(static_cast<unsigned char>(orientation));
  if (orientation == AtAngle) {
    if (degrees == NotGiven) ReadStandardParameter(dimension, "SORLIB", degrees);
    value->SetAngle(degrees);
  }

  int reference = 1;
  double distances[2] = {}, fromReference = 0;
  ReadStandardParameter(dimension, "SREFDI", reference);
  ReadStandardParameter(dimension, "SDILRI", fromReference);
  GetLegacyStandardOf(dimension)->GetStandardParameter(GetYqStdParam("SLNCUM", 1), distances, nullptr, 0);
  // With reference 1 the first of the two SLNCUM distances counts, otherwise the one read from
  // SDILRI.
  return reference == 1 ? distances[0] : fromReference;
}

namespace {

// How the value stood before; kept with what the dimension has for counting from an origin, and gone with it.
struct FormerValue {
  DimInteger orientation{DimCumulateBlock.group, "FormerOrientation", 2};
  DimReal degrees{DimCumulateBlock.group, "FormerAngle", 1};
  DimReal along{DimCumulateBlock.group, "FormerOffsetX", 2}, across{DimCumulateBlock.group, "FormerOffsetY", 3};
};
const FormerValue Former;

}  // namespace

HRESULT StartCumulating(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  if (!value) return E_FAIL;
  // Starting twice would store the turned value as the former one, and the original position would
  // be lost.
  if (IsCumulatedDim(dimension)) return S_FALSE;
  // Has to come before the former values are stored, since they belong to the group of the facet
  // that it declares.
  AddCumulateData(dimension);
  const DimSlots slots = GetDimensionSlots(dimension);
  double along = 0, across = 0;
  value->GetOffset(along, across);
  slots.Set(Former.orientation, value->GetValueOrientation());
  slots.Set(Former.degrees, value->GetAngle());
  slots.Set(Former.along, along);
  slots.Set(Former.across, across);
  // The argument is evaluated first: the value is turned, and only then moved. Its former
  // orientation and angle must therefore be stored by now.
  value->SetOffset(0, TurnCumulatedValue(dimension));
  return S_OK;
}

bool CumulatesInSystem(const QORIDrwDimDimension_var& dimension) {
  // AddCumulateData alone does not store a former angle, so its presence tells a dimension that
  // went through StartCumulating.
  return IsCumulatedDim(dimension) && GetDimensionSlots(dimension).Has(Former.degrees);
}

HRESULT StopCumulating(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  if (!value) return E_FAIL;
  if (!IsCumulatedDim(dimension)) return S_FALSE;
  const DimSlots slots = GetDimensionSlots(dimension);
  // One that was made for its system stands as others are made.
  value->SetValueOrientation(static_cast<unsigned char>(slots.Get(Former.orientation)));
  // Without a stored angle the value is set to 45 degrees.
  value->SetAngle(slots.Has(Former.degrees) ? slots.Get(Former.degrees) : 45.0);
  value->SetOffset(slots.Get(Former.along), slots.Get(Former.across));
  // Must stay last, because the stored values read above go with the facet.
  return QORRemoveFacet(QORDrwDimServices::GetDimensionEarly(dimension), DimCumulateBlock.group.facet);
}
