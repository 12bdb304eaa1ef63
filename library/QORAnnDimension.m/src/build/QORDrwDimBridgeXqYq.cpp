#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"

#include <algorithm>
#include <memory>

#include "host/drawing/records.h"
#include "host/knowledge/parameter.h"
#include "host/legacy/blocks.h"
#include "host/legacy/description_blocks.h"
#include "host/legacy/model.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionValueParts.h"
#include "library/QORAnnDimension.m/PublicInterfaces/CumulatedDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

HRESULT QORDrwDimBridgeXqYq::GetDoubleFromText(const QORUnicodeString& text, double& value) {
  constexpr double Least = 1e-5, Most = 1e7, tolerance = GetDrwTolerance(DrwNumeric);
  value = 0.0;
  QORUnicodeString number = text;
  number.ReplaceSubString(",", ".");
  if (!number.ConvertToNum(value)) return E_INVALIDARG;
  if (!(value > Least - tolerance && value < Most + tolerance)) return E_INVALIDARG;
  value = std::clamp(value, Least, Most);
  return S_OK;
}

// ---- New dimensions

namespace {

// What dimensions look like that descend from one of these standards.
struct Family {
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
  const std::unique_ptr<char16_t[]> owner(name);
  const std::string parent = QORUnicodeString(name).ConvertToChar();
  const auto* family = std::ranges::find_if(Families, [&](const Family& each) { return parent == each.parent; });
  return family == std::end(Families) ? nullptr : family;
}

// The number formats for the unit that the user works in.
struct UnitFormats {
  const char *unit, *main, *dual;
};
constexpr UnitFormats LengthFormats[] = {
    {"MM", "NUM.DIMM", "NUM.DINC"},      {"METER", "NUM.DIMM", "NUM.DINC"},   {"CM", "NUM.DIMM", "NUM.DINC"},
    {"KM", "NUM.DIMM", "NUM.DINC"},      {"INCH", "NUM.DINC", "NUM.DIMM"},    {"FOOT", "NUM.DINC", "NUM.DIMM"},
    {"F_I_F64", "NUM.DINC", "NUM.DIMM"}, {"F_I_F16", "NUM.DINC", "NUM.DIMM"}, {"F_I_DEC", "NUM.DINC", "NUM.DIMM"}};
constexpr UnitFormats AngleFormats[] = {
    {"DEGREE", "NUM.ADMS", "NUM.ARAD"}, {"GRADE", "NUM.ADMS", "NUM.ARAD"}, {"RADIAN", "NUM.ARAD", "NUM.ADMS"}};

// Null: there are none for it.
const UnitFormats* FindFormats(bool isAngle) {
  const std::span<const UnitFormats> formats =
      isAngle ? std::span<const UnitFormats>(AngleFormats) : std::span<const UnitFormats>(LengthFormats);
  const QORINzkMagnitude_var magnitude = isAngle ? QORParmDictionary::AngleType() : QORParmDictionary::LengthType();
  const QORISpecObject_var unit = magnitude ? magnitude->GetDisplayUnit() : QORINzkUnit_var();
  const std::string name = unit ? unit->GetName().ConvertToChar() : formats.front().unit;
  const auto found = std::ranges::find_if(formats, [&](const UnitFormats& each) { return name == each.unit; });
  return found == formats.end() ? nullptr : &*found;
}

// Also for the first dimension of a drawing, what is read has to be that of the right standard.
const Family* SelectFamily(const QORIDrwDimDimension_var& dimension, const QORIAnnotationStandard_var& legacy) {
  const Family* const family = GetFamily(GetStandardOf(dimension));
  if (family) {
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
  if (!parts.isCumulated) {
    parts.value->SetValueOrientation(0);
    parts.value->SetAngle(45.0);
  }
  parts.line->SetColorAndThickness(Black, family.lineThickness);
  parts.extension->SetColorAndThickness(Black, family.lineThickness);
  parts.line->SetSymbolsColorAndThickness(Black, family.symbolThickness, Black, family.symbolThickness);
  parts.line->SetSymbols(family.symbol, family.symbol);
  SetLeaderSymbol(family, parts.legacy);
  if (!family.bendsRadii || !AnnDimKindHas(type, AnnKindHasRadiusSign)) return;
  parts.line->SetRepresentation(DimLineTwoParts);
  parts.line->SetReference(0);
  parts.line->SetOrientation(0);
}

}  // namespace

void QORDrwDimBridgeXqYq::InitAtCreation(const QORIDrwDimDimension_var& dimension, int type, int creation) {
  if (!dimension) return;
  const Parts parts(dimension);
  if (!parts) return;
  const DimensionValueParts main = DimensionValueParts::OfMain(parts.value);
  if (!main) return;
  const DimensionValueParts dual(parts.value->GetDualValueComponent());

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
    if (const UnitFormats* formats = FindFormats(IsLengthOrAngleDim(dimension) == DimOfAngle)) {
      main.format->SetLabel(formats->main);
      if (dual) dual.format->SetLabel(formats->dual);
    }
  } else {
    parts.value->SetOffset(0, across);
    for (const int side : {1, 2}) parts.extension->RemoveGaps(side, nullptr);
  }

  double leaderLength = 0;
  ReadStandardParameter(dimension, "SLPPLD", leaderLength);
  parts.line->SetLeaderSymbolMode(0);
  if (leaderLength > 0) parts.line->SetLeaderLength(leaderLength);
  if (creation == LikeExample) return;
  if (AnnDimKindHas(kind, AnnKindHasRadiusSign)) main.text->SetPSText("R", 1);
  if (AnnDimKindHas(kind, AnnKindHasDiameterSign)) main.text->SetPSText("<DIAMETER>", 1);
}

std::string QORDrwDimBridgeXqYq::FindSurroundings(const QORIDrwDimDimension_var& dimension, QORDrwDimType type) {
  const QORIAnnotationStandard_var legacy = GetLegacyStandardOf(dimension);
  TrivexEntity* const container = GetTrivexEntity(legacy);
  if (AnnMissing(container)) return "";
  std::string found;
  const auto add = [&found](const auto& value) { found.append(reinterpret_cast<const char*>(&value), sizeof value); };
  const LegacyStandard& standard = *container->AsContainer()->Standard();
  const auto addParameter = [&](const LegacyParameters::Key& key) {
    double value = 0;
    standard.Parameters().Read(key, &value);
    add(value);
  };
  static const auto findKey = [](const char* name) { return LegacyParameters::FindKey(name, LegacyReal, 1); };
  static const LegacyParameters::Key leaderAngle = findKey("SVALO3"), leaderLength = findKey("SLPPLD"),
                                     distanceToLine = findKey("SPLCLB");
  addParameter(leaderAngle);  // the lines are made before the standard is selected
  const Family* const family = SelectFamily(dimension, legacy);
  add(family);
  addParameter(leaderLength);
  addParameter(distanceToLine);
  const UnitFormats* const formats = FindFormats(IsLengthOrAngleDim(type, ChfLengthLength) == DimOfAngle);
  add(formats);
  for (const char* name : {formats ? formats->main : "", formats ? formats->dual : ""}) {
    int position = 0;
    standard.FindDescription(LegacyNumericalDisplays, name, position);
    add(position);
    if (!position) continue;
    LegacyNumericalDisplay display = *standard.NumericalDisplay(position);
    LegacyBlockWriter block;
    TransferDescription(block, display);
    for (const double number : block.Values()) add(number);
  }
  if (family) SetLeaderSymbol(*family, legacy);
  return found;
}
