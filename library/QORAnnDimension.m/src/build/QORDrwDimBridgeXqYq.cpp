#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"

#include <algorithm>
#include <memory>

#include "host/drawing/records.h"
#include "host/knowledge/parameter.h"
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
  const auto* family =
      std::ranges::find_if(Families, [&](const Family& each) { return QORUnicodeString(name) == each.parent; });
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

void SetFormats(const QORINzkMagnitude_var& magnitude, std::span<const UnitFormats> formats,
                const DimensionValueParts& main, const DimensionValueParts& dual) {
  const QORISpecObject_var unit = magnitude ? magnitude->GetDisplayUnit() : QORINzkUnit_var();
  const QORUnicodeString name = unit ? unit->GetName() : QORUnicodeString(formats.front().unit);
  for (const UnitFormats& each : formats) {
    if (name != each.unit) continue;
    main.format->SetLabel(each.main);
    if (dual) dual.format->SetLabel(each.dual);
  }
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
  parts.legacy->SetStandardParameter(GetYqStdParam("SCHOE2"), &family.symbol, 0);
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

  // What is read below has to be that of the right standard, also for the first dimension of a drawing.
  const Family* family = GetFamily(GetStandardOf(dimension));
  if (family) {
    QORUnicodeString name = family->legacyName;
    name.PadRight(16);
    parts.legacy->SetStandardName(name);
  }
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
    if (IsLengthOrAngleDim(dimension) == DimOfAngle)
      SetFormats(QORParmDictionary::AngleType(), AngleFormats, main, dual);
    else
      SetFormats(QORParmDictionary::LengthType(), LengthFormats, main, dual);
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
