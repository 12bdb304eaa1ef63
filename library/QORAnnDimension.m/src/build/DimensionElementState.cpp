// What a legacy element is told about its dimension once it is there.
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ChamferFormat.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionValueParts.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimExtLineServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

namespace {

// In these sectors the second element of an angle comes first.
bool HasSwappedSides(const QORIDrwDimDimension_var& dimension) {
  constexpr int half = 1;
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (dimension->GetDimensionType() != DrwDimAngle || dimension->GetSymmetryMode() == half) return false;
  if (!model || model->GetStyleVersion() < SinceSwappedAngles) return false;
  int sector = DrwDimNoSector;
  dimension->GetAngleSector(sector);
  return sector == DrwDimSector1 || sector == DrwDimSector3 || sector == DrwDimSector4 || sector == DrwDimSector6;
}

void SetFunnels(const DrawnDimension& element, const QORIDrwDimExtensionLineLinear_var& extension) {
  const QORIDrwDimFunnel_var funnel =
      extension && extension->GetHaveFunnel() ? extension->GetFunnel() : QORIDrwDimFunnel_var();
  if (!funnel) return;
  enum FunnelSide { First = 0, Second, Both };
  const int side = funnel->GetFunnelSide();
  if (side == First || side == Both) element->SetExtensionLineMode(1);
  if (side == Second || side == Both) element->SetExtensionLineMode(2);
}

// Radii and diameters of one symbol may reach as far as the centre.
void SetReach(const DrawnDimension& element, const QORIDrwDimDimension_var& dimension) {
  enum TillCenter { AsStandard = 0, Yes, No };
  int mode = AsStandard;
  if (FAILED(dimension->GetDimensionLine()->GetTillCenterMode(mode, false))) return;
  const QORDrwYqStdParam& parameter = GetYqStdParam("SPROLO", 1);
  int values[4];
  std::fill_n(values, 4, mode == No ? 1 : 2);
  if (mode != Yes && mode != No) GetLegacyStandardOf(dimension)->GetStandardParameter(parameter, values, nullptr, 0);
  element->SetElementParameter(parameter, values);
}

void SetValueSide(const DrawnDimension& element, const QORIDrwDimDimension_var& dimension) {
  const int type = dimension->GetDimensionType();
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (model && IsOnCircle(type) && (type != DrwDimDiameter || IsASingleSidedDim(dimension))) {
    if (QORDrwForshortenServices::GetForshortenedDimLine(dimension)) model->SetValueSide(DimValueInside);
    element->SetCIValue(model->GetValueSide());
    SetReach(element, dimension);
  }
  if (model && type == DrwDimChamfer && IsASingleSidedDim(dimension)) element->SetCIValue(model->GetValueSide());
  int side = DimValueInside;
  const bool isChosen = GetDimensionSlots(dimension).Has(DimensionStyleBlock.ValueSide);
  if (isChosen && dimension->GetValueSide(&side) == S_OK) element->SetCIValue(side);
}

void SetTexts(const DrawnDimension& element, const DimensionValueParts& value, int firstPlace) {
  if (!value) return;
  QORUnicodeString texts[4];
  value.text->GetTexts(texts[0], texts[1], texts[2], texts[3]);
  constexpr int places[] = {0, 1, 3, 4};
  for (int i = 0; i < 4; ++i)
    if (!texts[i].IsNull()) element->SetText(texts[i], firstPlace + places[i]);
}

void SetFalseValue(const DrawnDimension& element, const QORIDrwDimValue_var& value) {
  constexpr int inPlaceOfMain = 11, inPlaceOfDual = 12;
  const QORIDrwDimFakeComponent_var fake = value->GetFakeComponent();
  int mode = DimNotFake;
  if (fake) mode = fake->GetFakeMode();
  QORUnicodeString text;
  if (mode != DimNotFake) {
    element->ResetExtensionLineMode(1);
    if (mode != DimFakeText) return;
    element->SetText(fake->GetFakeMainValue(), inPlaceOfMain);
    element->SetText(fake->GetFakeDualValue(), inPlaceOfDual);
  } else if (value->GetStringValue(text) == S_OK) {
    element->ResetExtensionLineMode(1);
    element->ResetSymbolChoice();
    for (const int place : {inPlaceOfMain, inPlaceOfDual}) element->SetText(text, place);
  }
}

void SetSymbols(const DrawnDimension& element, const QORIDrwDimDimension_var& dimension, bool isSwapped) {
  const bool isCumulated = IsCumulatedDim(dimension);
  if (isCumulated) {
    int line = 0, reference = 0;
    ReadStandardParameter(dimension, "SPRLDE", line);
    ReadStandardParameter(dimension, "SREFDI", reference);
    if (reference == 2 && line == 1) {
      element->SetLineSettings(0, 0, element.GetVersion());
      return;
    }
  }
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  int ofLeader = 1, first = 1, second = 1;
  line->GetLeaderSymbolMode(ofLeader);
  line->GetSymbols(first, second);

  // No symbol where the dimension is cut off.
  constexpr int firstOfHalves = 3;
  const QORIDrwDimClipping_var clipping = dimension;
  const bool mayBeCut = clipping && !IsASingleSidedDim(dimension) &&
                        (clipping->GetStoredClippingMode() < firstOfHalves || dimension->GetSymmetryMode() == 0);
  int cutSide = 0;
  if (mayBeCut) dimension->GetClippingMode(&cutSide);
  if (cutSide == 1) second = 0;
  if (cutSide == 2) first = 0;

  constexpr int leader = 3;
  if (isSwapped && !isCumulated) std::swap(first, second);
  element->SetLineSetting(leader, ofLeader);
  element->SetLineSettings(first, second, element.GetVersion());
}

void SetExtensionLines(const DrawnDimension& element, const QORIDrwDimDimension_var& dimension, bool isSwapped) {
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
  double gaps[2] = {2, 2}, overruns[2] = {2, 2};
  extension->GetGaps(gaps[0], gaps[1]);
  extension->GetOverruns(overruns[0], overruns[1]);
  element->SetLineValues(gaps[isSwapped], overruns[isSwapped], gaps[!isSwapped], overruns[!isSwapped]);

  constexpr int none = -1;
  int counts[2] = {}, lines[2] = {};
  QORRawColldouble points[2];
  QORDrwDimExtLineServices::GetExtensionLineInterruptions(extension, counts[0], points[0], counts[1], points[1]);
  element->GetExtensionLineNumbers(lines[0], lines[1]);
  for (const int side : {0, 1})
    if (lines[side] == none) counts[side] = 0;
  const bool inOrder = lines[0] == 1 || lines[1] == 2 || dimension->GetDimensionType() == DrwDimAngle;
  const int first = inOrder ? 0 : 1, second = 1 - first;
  const auto begin = [&](int side) { return counts[side] ? &points[side][1] : nullptr; };
  element->SetGaps(counts[first], begin(first), counts[second], begin(second));
}

}  // namespace

void QORDrwDimBridgeXqYq::ModifyYqObject(const QORIDrwDimDimension_var& dimension) {
  if (!dimension) return;
  DrawnDimension element(dimension);
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (!element || !value || !dimension->GetExtensionLine() || !dimension->GetDimensionLine() ||
      !GetLegacyStandardOf(dimension))
    return;
  double along = 0, across = 0;
  value->GetOffset(along, across);
  element.PutValue(along, across);
  SetFunnels(element, dimension->GetExtensionLine());
  SetValueSide(element, dimension);
  SetTexts(element, DimensionValueParts::OfMain(value), 1);
  SetTexts(element, DimensionValueParts::OfDual(value), 6);
  SetFalseValue(element, value);
  const bool isSwapped = HasSwappedSides(dimension);
  SetSymbols(element, dimension, isSwapped);
  SetExtensionLines(element, dimension, isSwapped);
}

// ---- Chamfers

void SynchronizeChamferFormat(const QORIDrwDimFormat_var& format, bool isAngle,
                              const QORIAnnotationStandard_var& standard, const QORIYqDimension_var& element,
                              int valueNumber, int& description, int& displayFactor) {
  constexpr char displays[] = "NUMERICAL_DISPLAY";
  if (!format || !standard) return;
  QORUnicodeString label;
  description = 0;
  if (format->GetLabel(label) && !label.IsNull()) standard->FindDescription(displays, label, &description);
  displayFactor = format->GetDisplayFactor();
  const int unit = format->GetUnit();
  constexpr int degreesAndMinutes = 101, degreesInOnePart = 102;
  const bool hasAngleUnit =
      (unit >= DimUnitDegree && unit <= DimUnitGrade) || unit == degreesAndMinutes || unit == degreesInOnePart;
  if (displayFactor && description && hasAngleUnit == isAngle) return;

  int drawn = 0, drawnFactor = 0;
  if (!element || FAILED(element->GetValueFormat(valueNumber, drawn, drawnFactor))) {
    description = isAngle ? 6 : 1;
    displayFactor = 1;
    return;
  }
  standard->GetDescriptionName(displays, drawn, &label);
  const auto ofElement = QORDrwNumDispDescr::Find(standard, label);
  if (AnnMissing(ofElement)) return;
  enum Quantity { Length = 1, Angle = 2 };
  if (ofElement->NDType.GetInteger() != (isAngle ? Angle : Length))
    standard->FindDescription(displays, isAngle ? "NUM.ADMS" : "NUM.DIMM", &drawn);
  if (description != drawn) {
    description = drawn;
    standard->GetDescriptionName(displays, drawn, &label);
    format->SetLabel(label);
  }
  if (displayFactor != drawnFactor) {
    displayFactor = drawnFactor;
    format->SetDisplayFactor(drawnFactor);
  }
}

// ---- Fonts

HRESULT QORDrwFontBridgeXqYq::GetYqFontsFromDimension(const QORISpecObject_var& dimension,
                                                      QORListValQORUnicodeString& fonts) {
  fonts.RemoveAll();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const DrawnDimension element(dimension);
  const QORIDrwMappingTable_var table = GetLegacyStandardOf(dimension);
  QORRawCollint numbers;
  if (AnnMissing(element) || AnnMissing(table) || AnnFails(element->GetFontNumbers(numbers) == S_OK))
    return E_UNEXPECTED;
  for (int i = numbers.Size(); i >= 1; --i) fonts.Append(table->GetFontNameFromNumber(numbers[i]));
  return S_OK;
}

namespace {

// The font of a prefix or suffix. S_FALSE: there is none.
HRESULT AddSignFont(const QORISpecObject_var& dimension, const QORIDrwDimText_var& text,
                    QORListValQORUnicodeString& fonts) {
  constexpr int prefix = 1, suffix = 2, legacySymbolFont = 9;
  QORUnicodeString sign, font, character;
  text->GetPSText(sign, prefix);
  if (sign.IsNull()) text->GetPSText(sign, suffix);
  if (sign.IsNull()) return S_FALSE;
  const QORIDftAnnDataFromStd_var symbols = QORTextBasicServices::GetAnnStandard(dimension);
  if (!symbols) return E_UNEXPECTED;
  const HRESULT found = symbols->GetSymbol(sign, font, character);
  if (FAILED(found) || (found == S_NOTAPPLIED && sign == "<THREADPREFIX>")) return S_OK;
  if (found == S_NOTAPPLIED) {
    const QORIDrwMappingTable_var table = GetLegacyStandardOf(dimension);
    if (AnnMissing(table)) return E_UNEXPECTED;
    font = table->GetFontNameFromNumber(legacySymbolFont);
  }
  fonts.Append(font);
  return S_OK;
}

}  // namespace

HRESULT QORDrwFontBridgeXqYq::GetXqFontsFromDimension(const QORISpecObject_var& feature,
                                                      QORListValQORUnicodeString& fonts) {
  fonts.RemoveAll();
  if (AnnMissing(feature)) return E_INVALIDARG;
  const QORIDrwDimDimension_var dimension = feature;
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  const DimensionValueParts main = DimensionValueParts::OfMain(value);
  if (AnnMissing(main)) return E_UNEXPECTED;
  HRESULT result = S_OK;
  for (const DimensionValueParts& each : {main, DimensionValueParts::OfDual(value)}) {
    if (!each) continue;
    const HRESULT ofSign = AddSignFont(feature, each.text, fonts);
    if (FAILED(ofSign)) return ofSign;
    if (ofSign != S_OK) result = ofSign;
    fonts.Append(each.dressUp->GetFontName());
  }
  fonts.RemoveDuplicates();
  return result;
}
