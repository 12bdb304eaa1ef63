// What a legacy element is told about its dimension once it is there.
#include "host/legacy/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimFormatAdapter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ChamferFormat.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionLook.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionValueParts.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimExtLineServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

namespace {

// In these sectors the second element of an angle comes first.
bool HasSwappedSides(const DimensionLook& look) {
  constexpr int half = 1;
  // An angle drawn by a version before SinceSwappedAngles keeps the order of its elements, and so
  // does one whose symmetry is half. Only the angles that are left are asked for their sector.
  if (look.type != DrwDimAngle || look.symmetry == half || look.version < SinceSwappedAngles) return false;
  // The result of the call isn't looked at, so sector starts with a value that stands for none in
  // case nothing is written to it.
  int sector = DrwDimNoSector;
  look.dimension->GetAngleSector(sector);
  return IsReversedSector(sector);
}

// The funnel counts its sides from 0, the element from 1: side 0 passes 1, side 1 passes 2, and
// side 2 passes both. Without a funnel the element isn't touched.
void SetFunnels(const DrawnDimension& element, const DimensionLook& look) {
  const QORIDrwDimFunnel_var funnel = look.GetFunnel();
  if (!funnel) return;
  enum FunnelSide { First = 0, Second, Both };
  const int side = funnel->GetFunnelSide();
  if (side == First || side == Both) element->SetExtensionLineMode(1);
  if (side == Second || side == Both) element->SetExtensionLineMode(2);
}

// Radii and diameters of one symbol may reach as far as the centre.
void SetReach(const DrawnDimension& element, const DimensionLook& look) {
  enum TillCenter { AsStandard = 0, Yes, No };
  int mode = AsStandard;
  if (FAILED(look.lineAccess->GetTillCenterMode(mode, false))) return;
  const QORDrwYqStdParam& parameter = GetYqStdParam("SPROLO", 1);
  int values[4];
  // A plain Yes fills in 2 four times and No fills in 1, without asking the standard. For
  // AsStandard the 2s are what remains wherever the standard writes nothing, so the array is never
  // passed on unset.
  std::fill_n(values, 4, mode == No ? 1 : 2);
  if (mode != Yes && mode != No) look.standard->GetStandardParameter(parameter, values, nullptr, 0);
  element->SetElementParameter(parameter, values);
}

// Both sides are optional and go through the same call, that of the circle first. The reach
// belongs to dimensions that have a side on a circle; a chamfer may have one too, but is left out.
void SetValueSide(const DrawnDimension& element, const DimensionLook& look) {
  if (look.sideOfCircle) element->SetCIValue(*look.sideOfCircle);
  if (look.sideOfCircle && look.type != DrwDimChamfer) SetReach(element, look);
  if (look.valueSide) element->SetCIValue(*look.valueSide);
}

// The offsets leave out the third place of a value. The main value starts at 1 and fills 1, 2, 4
// and 5; the dual one starts at 6 and fills 6, 7, 9 and 10. A null text leaves its place as it is.
void SetTexts(const DrawnDimension& element, const DimensionLook::Value& value, int firstPlace) {
  constexpr int places[] = {0, 1, 3, 4};
  for (int i = 0; i < 4; ++i)
    if (!value.texts[i].IsNull()) element->SetText(value.texts[i], firstPlace + places[i]);
}

// Signs and fits that the standard has no room for. It fills its texts up with blanks, so that those around a sign
// would be lost: 12 and " 4x" would read 124x.
void SetLongTexts(const DrawnDimension& element, const DimensionLook& look) {
  // The room is compared with the bytes of the converted text, not with its characters. Nine bytes
  // are passed on and eight are not, unless there is a blank at either end: " 4x" has three bytes
  // and is passed on all the same.
  constexpr std::size_t room = 8;
  constexpr int ofSigns = 13, ofTolerances = 15;
  const auto pass = [&](const QORUnicodeString& text, int place) {
    const std::string_view bytes = text.ConvertToChar();
    const bool hasBlanksAround = !bytes.empty() && (bytes.front() == ' ' || bytes.back() == ' ');
    if (hasBlanksAround || bytes.size() > room) element->SetText(text, place);
  };
  const DimensionLook::Value* fit = nullptr;  // both values show that of the first that has one
  for (int side = 0; side <= (look.isDual ? DimensionLook::Dual : DimensionLook::Main); ++side) {
    const DimensionLook::Value& value = look.values[side];
    // A position of 0 means that the sign begins with the bracket, as <THREADPREFIX> does. Such a
    // name must not be written out as text.
    if (value.sign.SearchSubString("<") != 0) pass(value.sign, ofSigns + side);  // else it names a symbol
    if (!fit && value.hasFit) fit = &value;
  }
  if (!fit) return;
  // The places run against the order of the fits: the second goes to 15 and the first to 16.
  // Exchanging them would exchange the fits in the drawing.
  pass(fit->secondFit, ofTolerances);
  pass(fit->firstFit, ofTolerances + 1);
}

// Any false value resets the extension line mode, and a text-only one the symbol choice too. The
// texts at 11 and 12 are written for DimFakeText alone, and then without asking whether the
// dimension is dual.
void SetFalseValue(const DrawnDimension& element, const DimensionLook& look) {
  constexpr int inPlaceOfMain = 11, inPlaceOfDual = 12;
  if (look.falseMode == DimNotFake) return;
  element->ResetExtensionLineMode(1);
  if (look.isTextOnly) element->ResetSymbolChoice();
  if (look.falseMode != DimFakeText) return;
  element->SetText(look.falseTexts[DimensionLook::Main], inPlaceOfMain);
  element->SetText(look.falseTexts[DimensionLook::Dual], inPlaceOfDual);
}

// The end where the dimension is cut off: 0, 1 or 2.
int GetCutSide(const DrawnDimension& element, const DimensionLook& look) {
  constexpr int firstWithPoint = 3;
  const QORIDrwDimClipping_var clipping = look.dimension;
  const int stored = clipping && !look.isSingleSided ? clipping->GetStoredClippingMode() : 0;
  const LegacyDimension* const drawing = element.GetDrawing();
  const bool keepsItsOnlyEnd = drawing && drawing->ExtensionLineCount() == 1;
  // A stored mode of 3 or more counts for nothing once the element has a single extension line
  // left. A mode of 1 or 2 is still looked at in that case.
  if (stored == 0 || (stored >= firstWithPoint && keepsItsOnlyEnd)) return 0;
  int side = 0;
  // A success code other than S_OK also means that there is no cut, so SUCCEEDED would be too weak
  // a test here.
  return look.dimension->GetClippingMode(&side) == S_OK ? side : 0;
}

void SetSymbols(const DrawnDimension& element, const DimensionLook& look, bool isSwapped) {
  if (look.isCumulated) {
    int line = 0, reference = 0;
    ReadStandardParameter(look.dimension, "SPRLDE", line);
    ReadStandardParameter(look.dimension, "SREFDI", reference);
    // Only this pair of settings takes both symbols away, and it leaves the leader's setting
    // untouched. Other cumulated dimensions go on below, but are never swapped.
    if (reference == 2 && line == 1) {
      element->SetLineSettings(0, 0, element.GetVersion());
      return;
    }
  }
  const int cutSide = GetCutSide(element, look);  // there is no symbol
  int first = cutSide == 2 ? 0 : look.line.firstSymbol, second = cutSide == 1 ? 0 : look.line.secondSymbol;
  // The swap comes after the symbol at the cut was blanked, so the blank moves along with its
  // side. With symbols 5 and 7 and the first one blanked, 0 and 7 become 7 and 0.
  if (isSwapped && !look.isCumulated) std::swap(first, second);
  constexpr int leader = 3;
  element->SetLineSetting(leader, look.line.leaderSymbol);
  element->SetLineSettings(first, second, element.GetVersion());
}

// The kept end is turned into the opposite one, and a swap turns it once more: kept end 1 gives 2,
// or 1 when swapped. With a symmetry, or when no cut can be read, the default cut is still handed
// over.
void SetCut(const DrawnDimension& element, const DimensionLook& look, bool isSwapped) {
  LegacyDimension::Cut cut;
  int keptEnd = 0;
  if (look.symmetry == 0 && ReadCut(look.dimension, cut.point, keptEnd)) cut.end = (keptEnd == 1) != isSwapped ? 2 : 1;
  if (LegacyDimension* const drawing = element.GetDrawing()) drawing->SetCut(cut);
}

void SetExtensionLines(const DrawnDimension& element, const DimensionLook& look, bool isSwapped) {
  const double(&gaps)[2] = look.extension.gaps, (&overruns)[2] = look.extension.overruns;
  // The flag serves as an index: false takes entry 0 first and then 1, true the other way round. A
  // gap and its overrun must use the same index to stay on one line.
  element->SetLineValues(gaps[isSwapped], overruns[isSwapped], gaps[!isSwapped], overruns[!isSwapped]);
  if (!look.extension.isInterrupted) return;

  constexpr int none = -1;
  int counts[2] = {}, lines[2] = {};
  QORRawColldouble points[2];
  QORDrwDimExtLineServices::GetExtensionLineInterruptions(look.extensionAccess, counts[0], points[0], counts[1],
                                                          points[1]);
  element->GetExtensionLineNumbers(lines[0], lines[1]);
  // An extension line that isn't drawn has no number, and its interruptions are dropped so that
  // they don't end up on the other line.
  for (const int side : {0, 1})
    if (lines[side] == none) counts[side] = 0;
  // One matching number is enough, as the other line may be missing: (1, -1) and (-1, 2) are in
  // order, while (2, 1) and (2, -1) are exchanged. An angle keeps its order whatever the numbers
  // are.
  const bool inOrder = lines[0] == 1 || lines[1] == 2 || look.type == DrwDimAngle;
  const int first = inOrder ? 0 : 1, second = 1 - first;
  // The collections count from 1, and an empty one has no first entry to point to. The pointers
  // reach into points, which therefore has to outlive the call of SetGaps.
  const auto begin = [&](int side) { return counts[side] ? &points[side][1] : nullptr; };
  element->SetGaps(counts[first], begin(first), counts[second], begin(second));
}

}  // namespace

// Finds the element that belongs to the dimension and leaves the work to the other overload.
// Without a model or an element nothing happens.
void QORDrwDimBridgeXqYq::ModifyYqObject(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  QORIYqDimension_var element;
  if (model && SUCCEEDED(model->GetLegacyDimension(element))) ModifyYqObject(DimensionLook(dimension), element);
}

// Carries the look over to the element step by step. The long texts and the false value follow the
// ordinary texts, which they add to. Whether the sides are swapped is decided once, so that
// symbols, cut and extension lines agree on which side is first.
void QORDrwDimBridgeXqYq::ModifyYqObject(const DimensionLook& look, const QORIYqDimension_var& made) {
  if (!look || !look.extensionAccess || !made) return;
  DrawnDimension element(look.dimension, made, look.version);
  element.PutValue(look.along, look.across);
  SetFunnels(element, look);
  SetValueSide(element, look);
  SetTexts(element, look.values[DimensionLook::Main], 1);
  if (look.isDual) SetTexts(element, look.values[DimensionLook::Dual], 6);
  SetLongTexts(element, look);
  SetFalseValue(element, look);
  const bool isSwapped = HasSwappedSides(look);
  SetSymbols(element, look, isSwapped);
  SetCut(element, look, isSwapped);
  SetExtensionLines(element, look, isSwapped);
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
  const QORUnitOfValues* const unit = QORDrwDimFormatAdapter::FindUnit(format->GetUnit());
  const bool hasAngleUnit = unit && unit->quantity == QORUnitOfValues::Angle;
  // The format is taken as it is only if it has a factor, a description the standard knows, and a
  // unit of the right quantity. A length format on the angle of a chamfer fails the last test and
  // goes on to what the element shows.
  if (displayFactor && description && hasAngleUnit == isAngle) return;

  const char* const usual = QORGetUsualUnit(isAngle ? QORUnitOfValues::Angle : QORUnitOfValues::Length).standardFormat;
  int drawn = 0, drawnFactor = 0;
  // With no element to ask, the caller gets the usual format and a factor of 1, but the format
  // itself isn't changed.
  if (!element || FAILED(element->GetValueFormat(valueNumber, drawn, drawnFactor))) {
    standard->FindDescription(displays, usual, &description);
    displayFactor = 1;
    return;
  }
  standard->GetDescriptionName(displays, drawn, &label);
  const auto ofElement = QORDrwNumDispDescr::Find(standard, label);
  if (AnnMissing(ofElement)) return;
  enum Quantity { Length = 1, Angle = 2 };
  // If the element shows the wrong quantity, its description gives way to the usual one, while its
  // factor is kept.
  if (ofElement->NDType.GetInteger() != (isAngle ? Angle : Length)) standard->FindDescription(displays, usual, &drawn);
  if (description != drawn) {
    description = drawn;
    // The label is read again, since drawn may have been replaced after the first reading. The
    // format is written to only where something differs.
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
  // The fonts come out in reverse: numbers 3, 5, 3 give the names of 3, 5 and 3 from the last to
  // the first, and repeated ones stay in the list.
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
  // The suffix is looked at only when there is no prefix, so a value with both adds the font of
  // its prefix alone.
  if (sign.IsNull()) text->GetPSText(sign, suffix);
  if (sign.IsNull()) return S_FALSE;
  const QORIDftAnnDataFromStd_var symbols = QORTextBasicServices::GetAnnStandard(dimension);
  if (!symbols) return E_UNEXPECTED;
  const HRESULT found = symbols->GetSymbol(sign, font, character);
  // Here S_OK doesn't promise a font: a failed search, or a thread prefix that the standard
  // doesn't have, adds nothing and still lets the caller go on.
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

// Collects the font of the sign and then that of the value, for the main value and, if there is
// one, the dual. S_FALSE says that at least one of them has no sign; the list is complete even so.
// After a failure it may hold the fonts found up to then.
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
