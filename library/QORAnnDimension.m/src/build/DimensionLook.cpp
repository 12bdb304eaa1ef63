/*
 * Collects what decides how a dimension is drawn: its kind, its lines, the place of its value and
 * the texts, tolerances and fonts of that value. The constructor runs the readers in a fixed
 * order, because later ones use fields that earlier ones set: ReadPlacing, for instance, needs the
 * type from ReadKind and the foreshortening from ReadLines. ReadValues fills the main and the dual
 * side through ReadValue and then lets ReadFits settle how fits and limits are shown. Reading is
 * not free of effects, since ReadPlacing may set the value side in the model.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionLook.h"

#include <string>

#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/legacy/model.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnFonts.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"

namespace {

bool IsFit(const QORUnicodeString& letters) {
  const std::string text = letters.ConvertToChar();
  return SUCCEEDED(QORDrwToleranceServices::CheckAlphaTolerance(text.c_str()));
}

}  // namespace

// Most settings are read where they are stored. Where nothing is, the interfaces know what holds instead, and store it
// where it has to stay.
DimensionLook::DimensionLook(const QORIDrwDimDimension_var& dimension) : dimension(dimension), model(dimension) {
  const QORIContainer_var drawing = QORISpecObject_var(dimension)->GetFeatContainer();
  standard = QORTextBasicServices::GetYqStandardOf(drawing);
  const DimSlots slots = GetDimensionSlots(dimension);
  const QORISpecObject_var lines = slots.Get(DimensionInstanceBlock.DimensionLines),
                           value = slots.Get(DimensionInstanceBlock.DimensionValue);
  lineAccess = lines;
  extensionAccess = lines;
  valueAccess = value;
  TrivexEntity* const container = GetTrivexEntity(standard);
  // Leaving here keeps the initial settings of every reader below. extensionAccess is not part of
  // the test, so ReadLines checks it before use. The early specs of lines and value are opened
  // only once both are known to exist.
  if (AnnMissing(model) || AnnMissing(container) || AnnMissing(lineAccess) || AnnMissing(valueAccess)) return;
  legacy = container->AsContainer()->Standard();

  ReadKind(slots);
  ReadLines(DimSlots(QORGetEarlySpec(lines)));
  const DimSlots ofValue(QORGetEarlySpec(value));
  ReadPlacing(slots, ofValue);
  ReadValues(ofValue);
  // On the clipboard no description is known.
  if (QORSpecIsClipSource(drawing))
    for (Value& each : values) each.display.reset();
}

// The type comes first, because the other settings depend on it: symmetry and the chamfer settings
// are read only for the kinds that have them, and they keep their initial values otherwise.
// quantity and isSingleSided are derived last, from the type together with the chamfer settings
// and hasOneSymbol.
void DimensionLook::ReadKind(const DimSlots& slots) {
  isCumulated = slots.HasFacet(DimCumulateBlock.ZeroDisplay.facet);
  const DimFacetSlots own(slots, DimensionInstanceBlock.DimType.facet);
  own.Read(DimensionInstanceBlock.DimType, type);
  line.hasOneSymbol = type == DrwDimDiameter && own.Get(DimensionInstanceBlock.DiameterOneSymbol);

  const DimFacetSlots style(slots, DimensionStyleBlock.Version.facet);
  version = style.Get(DimensionStyleBlock.Version);
  if (AnnDimKindHas(type, AnnKindStaysHalf)) symmetry = style.Get(DimensionStyleBlock.SymmetryMode);
  if (type == DrwDimChamfer) {
    chamferFormat = style.Get(DimensionStyleBlock.ChamferValFormat);
    chamferRepresentation = style.Get(DimensionStyleBlock.ChamferRepType);
  }
  quantity = IsLengthOrAngleDim(type, chamferFormat);
  isSingleSided = IsASingleSidedDim(type, line.hasOneSymbol, chamferRepresentation);
}

void DimensionLook::ReadLines(const DimSlots& slots) {
  // The facet alone is not enough: the service must confirm the foreshortened line too, and it is
  // asked only if the facet is there.
  line.isForeshortened =
      slots.HasFacet(ForshortenedLineBlock.Angle.facet) && QORDrwForshortenServices::GetForshortenedDimLine(dimension);
  static const QORUnicodeString &leftGaps = GetDimName("LeftGapList"), &rightGaps = GetDimName("RightGapList");
  extension.isInterrupted = slots.HasFacet(leftGaps) || slots.HasFacet(rightGaps);

  const auto& ofLine = DimensionLineBlock;
  const DimFacetSlots own(slots, ofLine.Color.facet);
  // Foreshortened again, a line that had a leader keeps that for when it is whole.
  if (!line.isForeshortened) line.representation = own.Get(ofLine.Representation);
  line.reference = own.Get(ofLine.Reference);
  line.orientation = own.Get(ofLine.Orientation);
  line.symbolMode = own.Get(ofLine.SymbolMode);
  line.firstSymbol = own.Get(ofLine.Symbol1);
  line.secondSymbol = own.Get(ofLine.Symbol2);
  line.overrunSide = own.Get(ofLine.OverrunSide);
  const bool hasLeaderSymbol = own.Read(ofLine.LeaderSymbolMode, line.leaderSymbol);

  const auto& ofExtension = ExtensionLineBlock;
  const DimFacetSlots extensions(slots, ofExtension.Color.facet);
  extension.overrun = extensions.Get(ofExtension.OverRun);
  extension.hasFunnel = extensions.Get(ofExtension.HaveFunnel);
  // The first value that is missing ends the chain and makes hasSides false. The interface below
  // then replaces all four, even those already read: with a stored left gap but no right gap,
  // neither stored value is used.
  const bool hasSides = extensions.Read(ofExtension.LeftExtLineGap, extension.gaps[0]) &&
                        extensions.Read(ofExtension.RightExtLineGap, extension.gaps[1]) &&
                        extensions.Read(ofExtension.LeftExtLineORun, extension.overruns[0]) &&
                        extensions.Read(ofExtension.RightExtLineORun, extension.overruns[1]);

  // This has to follow the reading of the stored symbols, since for a cumulated dimension it
  // replaces them.
  if (isCumulated) lineAccess->GetSymbols(line.firstSymbol, line.secondSymbol);
  if (!hasLeaderSymbol) lineAccess->GetLeaderSymbolMode(line.leaderSymbol);
  if (!hasSides && extensionAccess) {
    extensionAccess->GetGaps(extension.gaps[0], extension.gaps[1]);
    extensionAccess->GetOverruns(extension.overruns[0], extension.overruns[1]);
  }
}

// Expects type, isCumulated, isSingleSided and the line settings to be known. It settles the
// position of the value, its side on a circle, and whether it is placed by hand or automatically.
void DimensionLook::ReadPlacing(const DimSlots& slots, const DimSlots& ofValue) {
  const DimFacetSlots placed(ofValue, DimValueInstanceBlock.DecValX.facet);
  along = placed.Get(DimValueInstanceBlock.DecValX);
  across = placed.Get(DimValueInstanceBlock.DecValY);

  // A fillet qualifies when it is not single-sided; single-sided dimensions qualify if they lie on
  // a circle or are chamfers.
  if (isSingleSided ? IsOnCircle(type) || type == DrwDimChamfer : type == DrwDimFillet) {
    // This changes the model: the value of a foreshortened line is put inside before the side is
    // read back, so that both agree. Chamfers are left as they are.
    if (line.isForeshortened && type != DrwDimChamfer) model->SetValueSide(DimValueInside);
    sideOfCircle = model->GetValueSide();
  }

  // Where no side was ever chosen, the value is placed automatically.
  const bool isChosen = slots.Has(DimensionStyleBlock.ValueSide);
  bool isKnown = true;
  int side = DimValueInside;
  // A plain linear dimension can be read straight from its slots. For the others the interface is
  // asked, and it may fail, which isKnown records.
  if (line.representation == DimLineRegular && !isCumulated && !line.isForeshortened &&
      QORIDrwDimDimensionLineLinear_var(lineAccess)) {
    const DimFacetSlots style(slots, DimensionStyleBlock.AutoMode.facet);
    style.Read(DimensionStyleBlock.AutoMode, autoMode);
    // Anything stored other than DimValueOutside becomes DimValueInside, which side still holds
    // here.
    if (isChosen) valueSide = style.Get(DimensionStyleBlock.ValueSide) == DimValueOutside ? DimValueOutside : side;
  } else {
    isKnown = SUCCEEDED(dimension->GetAutoMode(&autoMode));
    // Only S_OK counts, so another success code leaves valueSide untouched.
    if (isChosen && dimension->GetValueSide(&side) == S_OK) valueSide = side;
  }
  // This overrides a mode that was just read: a stored DimPlacedByHand without a stored side still
  // becomes automatic. It must come before the test for systems, which may turn the mode back to
  // by hand.
  if (!isChosen || !isKnown) autoMode = DimPlacedAutomatically;
  // A value that evades its own lines would seem to belong to the next member of a system.
  if (autoMode == DimPlacedByHand || !QORDrwDimServices::DimensionInASystem(dimension)) return;
  autoMode = DimPlacedByHand;
  if (valueSide && !isCumulated) valueSide = DimValueInside;
}

void DimensionLook::ReadValues(const DimSlots& slots) {
  const int kept = model->GetMultiTolStatus();  // brings the tolerances up to date
  QORUnicodeString text;
  const bool hasText = SUCCEEDED(model->GetStringValue(text)) && !text.IsNull();

  const auto& shared = DimValueStyleBlock;
  const DimFacetSlots style(slots, shared.Angle.facet);
  valueReference = style.Get(shared.Reference);
  valueOrientation = style.Get(shared.Orientation);
  dualDisplay = style.Get(shared.DualValueDisplay);
  for (const int i : {0, 1, 2}) {
    scoring[i] = style.Get(shared.ScoringDescription, i);
    frame[i] = style.Get(shared.FrameDescription, i);
  }
  bool isBold = false, isItalic = false;
  // Both flags must be stored for the font name to be composed from them; with only one of them,
  // the interface names the font.
  const bool hasFontStyle = style.Read(shared.Bold, isBold) && style.Read(shared.Italic, isItalic);

  const DimFacetSlots own(slots, DimValueInstanceBlock.FakeMode.facet);
  falseMode = own.Get(DimValueInstanceBlock.FakeMode);
  // A stored false mode wins over a string value. Without one, the string is shown as a false text
  // on both sides, and isTextOnly tells it from a text that was stored as false.
  if (falseMode) {
    falseTexts[Main] = own.Get(DimValueInstanceBlock.FakeMainValue);
    falseTexts[Dual] = own.Get(DimValueInstanceBlock.FakeDualValue);
  } else if (hasText) {
    isTextOnly = true;
    falseMode = DimFakeText;
    falseTexts[Main] = falseTexts[Dual] = text;
  }

  isDual = dualDisplay && slots.HasFacet("DimValCompDual");
  // Main has to come first, because a missing dual side is a copy of it. The copy is made before
  // ReadFits runs, so each side gets its own fit flags and its fit letters are extended just once.
  for (const Side side : {Main, Dual}) {
    Value& value = values[side];
    if (side == Dual && !isDual) {
      value = values[Main];
      continue;
    }
    ReadValue(slots, side, hasText);
    value.font = hasFontStyle ? AnnFonts::GetFullName(value.font, isBold, isItalic) : GetAccess(side)->GetFontName();
  }
  ReadFits(kept);
}

// kept is a bit set: 2 keeps the fit of the main value only, 1 that of the dual value only, and 3
// both. The test for kept > 0 rules out negative states, in which these bits could be set as well.
void DimensionLook::ReadFits(int kept) {
  constexpr int keptBy[SideCount] = {2, 1};  // bits of the state
  for (const Side side : {Main, Dual}) {
    Value& value = values[side];
    const int kind = value.toleranceKind;
    // IsFit must see the bare letters, so this comes before the suffix is added below. Where the
    // fit was replaced, the letters themselves decide; otherwise the state of the model does.
    value.keepsFit = value.replacesFit ? kind == DimFit && IsFit(value.firstFit)
                                       : kind == DimLimitsAndFit && kept > 0 && (kept & keptBy[side]);
    value.hasFit = kind == DimFit || kind == DimLimitsAndFit;
    // Letters that are no fit, such as 6H of a thread, have no limits but those that somebody typed. Nor has a fit that
    // was taken away.
    const bool isUnlimited = value.lowerLimit == 0 && value.upperLimit == 0;
    // With limits and a fit that is not kept, 0 and 0 show no limits, while 0 and 0.021 do. Plain
    // DimLimits are shown even if both are 0.
    value.hasLimits = kind == DimLimits || (kind == DimLimitsAndFit && !value.keepsFit && !isUnlimited);
    // Only kept fits go on to the suffix: H7 becomes "H7 / ###".
    if (!value.keepsFit) continue;
    // No table turns it into limits.
    value.firstFit += " / ###";
    value.secondFit += " / ###";
  }
}

// Fills one side from its two facets, one for the tolerance and one for the component. For the
// dual side it must be called only if that has a component of its own, which ReadValues makes sure
// of.
void DimensionLook::ReadValue(const DimSlots& slots, Side side, bool hasText) {
  // The table keeps addresses, not copies, so the names returned by GetDimName have to outlive it.
  static const QORUnicodeString* const facets[SideCount][2] = {
      {&GetDimName("DimTolMain"), &GetDimName("DimValCompMain")},
      {&GetDimName("DimTolDual"), &GetDimName("DimValCompDual")}};
  Value& value = values[side];
  const DimFacetSlots tolerance(slots, *facets[side][0]);
  const DimToleranceLayout layout(tolerance, legacy);
  value.toleranceKind = layout.kind;
  value.replacesFit = layout.replacesFit;
  value.toleranceLayout = layout.description ? layout.position : 0;
  // Without a tolerance, limits and fits keep their initial values, which ReadFits then works on.
  if (layout.kind != DimNoTolerance) {
    value.lowerLimit = tolerance.Get(DimToleranceBlock.LowerValue);
    value.upperLimit = tolerance.Get(DimToleranceBlock.UpperValue);
    value.firstFit = tolerance.Get(DimToleranceBlock.FirstAlphaTol);
    value.secondFit = tolerance.Get(DimToleranceBlock.SecondAlphaTol);
  }

  const auto& own = DimValueComponentBlock;
  const DimFacetSlots component(slots, *facets[side][1]);
  constexpr int prefix = 4, suffix = 5;  // behind the plain texts
  for (int i = 0; i < 4; ++i) value.texts[i] = component.Get(own.Texts, i);
  const QORUnicodeString before = component.Get(own.Texts, prefix);
  // The prefix takes precedence over the suffix. If there is a prefix but the value is a text, no
  // sign is set at all: the suffix is tried only where the prefix is null.
  if (!before.IsNull() && !hasText) {
    value.sign = before;
    value.signPlace = 2;
  } else if (before.IsNull()) {
    value.sign = component.Get(own.Texts, suffix);
    if (!value.sign.IsNull()) value.signPlace = 3;
  }
  value.height = component.Get(own.Size);
  // A precision of zero or less is ignored, and the initial one stays.
  if (const double precision = component.Get(own.Precision); precision > 0) value.precision = precision;
  value.roundingType = component.Get(own.Type);
  value.font = component.Get(own.PoliceName);
  const DimNumberLayout number(component, *legacy);
  value.display = number.position;
  value.displayFactor = number.displayFactor;
  // Ratio and spacing are used as a pair: if either is not stored, both are taken from the
  // dress-up.
  if (component.Read(own.Ratio, value.ratio) && component.Read(own.Spacing, value.spacing)) return;
  const QORIDrwDimDressUp_var dressUp = GetAccess(side);
  value.ratio = dressUp->GetRatio();
  value.spacing = dressUp->GetSpacing();
}

// Fetches the dress-up of the component itself. ReadValues and ReadValue get here for the dual
// side only when isDual holds, since otherwise the main side is copied.
QORIDrwDimDressUp_var DimensionLook::GetAccess(Side side) const {
  const QORIDrwDimValueComponent_var value =
      side == Main ? valueAccess->GetMainValueComponent() : valueAccess->GetDualValueComponent();
  return value->GetDressUp();
}

// The result is null in two cases: the extension lines have no funnel, or they are not linear.
// Callers have to test it.
QORIDrwDimFunnel_var DimensionLook::GetFunnel() const {
  const QORIDrwDimExtensionLineLinear_var linear =
      extension.hasFunnel ? extensionAccess : QORIDrwDimExtensionLine_var();
  return linear ? linear->GetFunnel() : QORIDrwDimFunnel_var();
}
