/*
 * Reads a value from typed text, gives new dimensions their first look, and sums up the settings
 * that this look depends on. The look follows from the family of the dimension's standard and the
 * unit that the user works in. InitAtCreation and FindSurroundings find both through the same
 * helpers, so they agree on them. These helpers also write to the legacy standard: they select it
 * by name and set its leader symbol, so parameters read before and after that step can differ.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"

#include <algorithm>
#include <charconv>
#include <memory>
#include <string_view>

#include "host/drawing/records.h"
#include "host/knowledge/parameter.h"
#include "host/legacy/blocks.h"
#include "host/legacy/description_blocks.h"
#include "host/legacy/model.h"
#include "host/math/units.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionValueParts.h"
#include "library/QORAnnDimension.m/PublicInterfaces/CumulatedDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

namespace {

// "1,234.5", "12 1/2", "10-12" and "15°30'" would be read as what stands before the second number. What stands apart,
// as in "25 H7" or "25 -0.1", is no part of the value.
bool HoldsOneNumber(std::string_view text) {
  constexpr std::string_view digits = "0123456789";
  constexpr std::string_view joints[] = {".", "-", "/", "'", " ", "\u00A0", "\u202F", "\u00B0"};
  const char* const last = text.data() + text.size();
  // Starts at the first digit, so a sign or a point before it plays no part. Without a digit both
  // pointers meet at the end, and the text is turned down.
  const char* const first = text.data() + std::min(text.find_first_of(digits), text.size());
  double number;
  const std::string_view rest(std::from_chars(first, last, number).ptr, last);
  const auto goesOn = [&](std::string_view joint) {
    // A joint only counts with a digit directly behind it. In "12 1/2" the rest is " 1/2" with a
    // digit at 1, so the number goes on; in "25 H7" the digit is at 2, so it doesn't.
    return rest.starts_with(joint) && rest.find_first_of(digits) == joint.size();
  };
  return first != last && std::ranges::none_of(joints, goesOn);
}

}  // namespace

HRESULT QORDrwDimBridgeXqYq::GetDoubleFromText(const QORUnicodeString& text, double& value) {
  constexpr double Least = 1e-5, Most = 1e7, tolerance = GetDrwTolerance(DrwNumeric);
  value = 0.0;
  QORUnicodeString number = text;
  // Each comma becomes a point, so "1,234" is read as 1.234, while "1,234.5" turns into "1.234.5"
  // and fails the test for one number.
  number.ReplaceSubString(",", ".");
  if (!HoldsOneNumber(number.ConvertToChar()) || !number.ConvertToNum(value)) return E_INVALIDARG;
  // Written as a negation so that a NaN, for which every comparison is false, is refused too. The
  // value isn't reset then, so callers have to go by the result code.
  if (!(value > Least - tolerance && value < Most + tolerance)) return E_INVALIDARG;
  // What exceeds a limit by less than the tolerance is accepted as the limit itself.
  value = std::clamp(value, Least, Most);
  return S_OK;
}

// ---- New dimensions

namespace {

// What dimensions look like that descend from one of these standards.
struct Family {
  // The parent name is what the standard is recognised by, the legacy name what is selected for
  // it. They differ for ASME, which uses the ANSI entry.
  const char *parent, *legacyName;
  int valueReference, symbol;
  double lineThickness, symbolThickness;
  bool bendsRadii;  // their second part is level
};
constexpr Family Families[] = {{"ISO", "ISO", 2, 1, 0.1, 0.2, false},
                               {"JIS", "JIS", 2, 1, 0.1, 0.2, false},
                               {"ANSI", "ANSI", 0, 3, 0.1016, 0.2032, true},
                               {"ASME", "ANSI", 0, 3, 0.1016, 0.2032, true}};

const Family* GetFamily(const QORIDftStandard_var& standard) {
  char16_t* name = nullptr;
  if (!standard || FAILED(standard->GetParentName(&name))) return nullptr;
  // Takes over the array as soon as the call has succeeded, so it is freed on every way out.
  const std::unique_ptr<char16_t[]> owner(name);
  const std::string parent = QORUnicodeString(name).ConvertToChar();
  const auto* family = std::ranges::find_if(Families, [&](const Family& each) { return parent == each.parent; });
  return family == std::end(Families) ? nullptr : family;
}

// The unit that the user works in. Null: it is none that standards have a format for.
const QORUnitOfValues* FindUnit(bool isAngle) {
  const auto quantity = isAngle ? QORUnitOfValues::Angle : QORUnitOfValues::Length;
  const QORINzkMagnitude_var magnitude = isAngle ? QORParmDictionary::AngleType() : QORParmDictionary::LengthType();
  const QORISpecObject_var chosen = magnitude ? magnitude->GetDisplayUnit() : QORINzkUnit_var();
  // Without a chosen display unit the usual one of the quantity is used, so null is left for a
  // chosen unit that has no standard format.
  if (!chosen) return &QORGetUsualUnit(quantity);
  const std::string name = chosen->GetName().ConvertToChar();
  return QORFindUnitOfValues([&](const QORUnitOfValues& each) { return each.name == name && each.standardFormat; });
}

// Dual values are in millimetres beside inches, and the other way round; in degrees beside radians.
const char* GetDualFormat(const QORUnitOfValues& unit) {
  // A string view, so that the formats are compared by content and not by address. The unit must
  // have a format, and the list another one for the same quantity, as the result is used
  // unchecked.
  const std::string_view main = unit.standardFormat;
  return QORFindUnitOfValues(
             [&](const QORUnitOfValues& each) { return each.quantity == unit.quantity && each.standardFormat != main; })
      ->standardFormat;
}

// Also for the first dimension of a drawing, what is read has to be that of the right standard.
const Family* SelectFamily(const QORIDrwDimDimension_var& dimension, const QORIAnnotationStandard_var& legacy) {
  const Family* const family = GetFamily(GetStandardOf(dimension));
  if (family) {
    // The name is filled up to 16 characters before it is set. A dimension without a family leaves
    // the selected legacy standard as it is.
    QORUnicodeString name = family->legacyName;
    name.PadRight(16);
    legacy->SetStandardName(name);
  }
  return family;
}

void SetLeaderSymbol(const Family& family, const QORIAnnotationStandard_var& legacy) {
  legacy->SetStandardParameter(GetYqStdParam("SCHOE2"), &family.symbol, 0);
}

// What a new dimension is dressed through.
struct Parts {
  explicit Parts(const QORIDrwDimDimension_var& dimension)
      : line(dimension->GetDimensionLine()),
        extension(dimension->GetExtensionLine()),
        value(dimension->GetValue()),
        legacy(GetLegacyStandardOf(dimension)),
        isCumulated(IsCumulatedDim(dimension)) {}
  // InitAtCreation asks this before it changes anything, so a dimension that lacks a part is not
  // left half dressed.
  explicit operator bool() const { return line && extension && value && legacy; }

  const QORIDrwDimDimensionLine_var line;
  const QORIDrwDimExtensionLine_var extension;
  const QORIDrwDimValue_var value;
  const QORIAnnotationStandard_var legacy;
  const bool isCumulated;
};

void ApplyFamily(const Family& family, const Parts& parts, QORDrwDimType type) {
  constexpr int Black = 0xFF;
  parts.value->SetValueReference(static_cast<unsigned char>(family.valueReference));
  // The value of a cumulated dimension has already been turned by TurnCumulatedValue, and setting
  // orientation and angle here would undo that.
  if (!parts.isCumulated) {
    parts.value->SetValueOrientation(0);
    parts.value->SetAngle(45.0);
  }
  parts.line->SetColorAndThickness(Black, family.lineThickness);
  parts.extension->SetColorAndThickness(Black, family.lineThickness);
  parts.line->SetSymbolsColorAndThickness(Black, family.symbolThickness, Black, family.symbolThickness);
  parts.line->SetSymbols(family.symbol, family.symbol);
  SetLeaderSymbol(family, parts.legacy);
  // Two-part lines are only for radii in the families that bend them, ANSI and ASME in the table.
  if (!family.bendsRadii || !AnnDimKindHas(type, AnnKindHasRadiusSign)) return;
  parts.line->SetRepresentation(DimLineTwoParts);
  parts.line->SetReference(0);
  parts.line->SetOrientation(0);
}

}  // namespace

// Only NewDimension gets the full look of font, family and unit. Other ways of creation keep what
// they have, apart from the value's offset along the line and the gaps. The leader is set up for
// all of them, and the radius or diameter sign for all but LikeExample.
void QORDrwDimBridgeXqYq::InitAtCreation(const QORIDrwDimDimension_var& dimension, int type, int creation) {
  if (!dimension) return;
  const Parts parts(dimension);
  if (!parts) return;
  const DimensionValueParts main = DimensionValueParts::OfMain(parts.value);
  if (!main) return;
  // Unlike the main value the dual one is optional, which is why each use of it is tested.
  const DimensionValueParts dual(parts.value->GetDualValueComponent());

  // Needed for every way of creation, since it selects the legacy standard before the leader
  // length is read further down.
  const Family* family = SelectFamily(dimension, parts.legacy);
  const auto kind = static_cast<QORDrwDimType>(type);
  double along = 0, across = 0;
  parts.value->GetOffset(along, across);
  if (creation == NewDimension) {
    main.dressUp->SetFontName("Monos.pfb");
    if (dual) dual.dressUp->SetFontName("Monos.pfb");
    if (parts.isCumulated) {
      along = 0;
      across = TurnCumulatedValue(dimension);
    }
    parts.value->SetOffset(along, across);
    if (family) ApplyFamily(*family, parts, kind);
    // With a unit that has no standard format the labels stay as they are.
    if (const QORUnitOfValues* unit = FindUnit(IsLengthOrAngleDim(dimension) == DimOfAngle)) {
      main.format->SetLabel(unit->standardFormat);
      if (dual) dual.format->SetLabel(GetDualFormat(*unit));
    }
  } else {
    // The distance from the line is kept; only the offset along it is dropped.
    parts.value->SetOffset(0, across);
    for (const int side : {1, 2}) parts.extension->RemoveGaps(side, nullptr);
  }

  // Stays zero if the parameter can't be read, and the line then keeps its leader length.
  double leaderLength = 0;
  ReadStandardParameter(dimension, "SLPPLD", leaderLength);
  parts.line->SetLeaderSymbolMode(0);
  if (leaderLength > 0) parts.line->SetLeaderLength(leaderLength);
  if (creation == LikeExample) return;
  if (AnnDimKindHas(kind, AnnKindHasRadiusSign)) main.text->SetPSText("R", 1);
  if (AnnDimKindHas(kind, AnnKindHasDiameterSign)) main.text->SetPSText("<DIAMETER>", 1);
}

// The result is a key for comparing, not a text: it strings together the raw bytes of what
// InitAtCreation would choose and read. It holds addresses of table entries, so it only means
// something within the running program. Without a legacy container it is empty.
std::string QORDrwDimBridgeXqYq::FindSurroundings(const QORIDrwDimDimension_var& dimension, QORDrwDimType type) {
  const QORIAnnotationStandard_var legacy = GetLegacyStandardOf(dimension);
  TrivexEntity* const container = GetTrivexEntity(legacy);
  if (AnnMissing(container)) return "";
  std::string found;
  const auto add = [&found](const auto& value) { found.append(reinterpret_cast<const char*>(&value), sizeof value); };
  const LegacyStandard& standard = *container->AsContainer()->Standard();
  const auto addParameter = [&](const LegacyParameters::Key& key) {
    // A parameter that can't be read goes in as zero, so the key keeps its layout.
    double value = 0;
    standard.Parameters().Read(key, &value);
    add(value);
  };
  // The keys are looked up once, at the first call, and kept for later ones.
  static const auto findKey = [](const char* name) { return LegacyParameters::FindKey(name, LegacyReal, 1); };
  static const LegacyParameters::Key leaderAngle = findKey("SVALO3"), leaderLength = findKey("SLPPLD"),
                                     distanceToLine = findKey("SPLCLB");
  addParameter(leaderAngle);  // the lines are made before the standard is selected
  const Family* const family = SelectFamily(dimension, legacy);
  add(family);
  addParameter(leaderLength);
  addParameter(distanceToLine);
  const QORUnitOfValues* const unit = FindUnit(IsLengthOrAngleDim(type, ChfLengthLength) == DimOfAngle);
  add(unit);
  for (const char* name : {unit ? unit->standardFormat : "", unit ? GetDualFormat(*unit) : ""}) {
    int position = 0;
    standard.FindDescription(LegacyNumericalDisplays, name, position);
    // The position goes in even when it is zero, so a format that isn't found still leaves its
    // mark in the key.
    add(position);
    if (!position) continue;
    // A copy, so that the transfer doesn't work on the standard's own entry. Its numbers join the
    // key because a display can change while its position stays the same.
    LegacyNumericalDisplay display = *standard.NumericalDisplay(position);
    LegacyBlockWriter block;
    TransferDescription(block, display);
    for (const double number : block.Values()) add(number);
  }
  // Leaves the standard with the same leader symbol that ApplyFamily sets, so the call has an
  // effect beyond its result.
  if (family) SetLeaderSymbol(*family, legacy);
  return found;
}
