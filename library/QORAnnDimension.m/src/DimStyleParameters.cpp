/*
 * Describes how the settings of dimensions are laid out: block objects that give the place of each
 * setting, and a table that lists, for each early type, its facets with their blocks and whether
 * they are there at once. GetDimFacets looks a type up in that table, and the emulators in
 * DimensionEarlies.cpp use the result to declare facets on new objects. DeclareFacet adds a facet
 * only where it is lacking, so it can be called before each use.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

const QORDrwDimensionInstanceBlock DimensionInstanceBlock;
const QORDrwDimensionStyleBlock DimensionStyleBlock;
const QORDrwDimCumulateBlock DimCumulateBlock;
const QORDrwDimensionLineBlock DimensionLineBlock;
const QORDrwDimMathBlock DimMathBlock;
const QORDrwExtensionLineBlock ExtensionLineBlock;
const QORDrwExtensionLineGapBlock ExtensionLineGapBlock;
const QORDrwForshortenedLineBlock ForshortenedLineBlock;
const QORDrwFunnelBlock FunnelBlock;
const QORDrwDimValueInstanceBlock DimValueInstanceBlock;
const QORDrwDimValueStyleBlock DimValueStyleBlock;
const QORDrwDimValueComponentBlock DimValueComponentBlock;
const QORDrwDimToleranceBlock DimToleranceBlock;
const QORDrwDimChamfValueBlock DimChamfValueBlock;

namespace {

constexpr const char* client = "BasicEasy";
constexpr int facetSize = 1024;
enum FacetKind : int { SettingsFacet = 1, ComputedFacet = 2 };

struct EarlyType {
  const char* name;
  std::vector<DimFacet> facets;
};
// One list serves the straight, circular and curvilinear lines and the circular extension line, so
// a facet added here reaches all four types. Both gap lists share one block: a slot has the same
// index in each, and only the facet name tells the sides apart.
const std::vector<DimFacet>& LineFacets() {
  static const std::vector<DimFacet> facets = {{"DimLine", &DimensionLineBlock, true},
                                               {"DimMath", &DimMathBlock, true},
                                               {"ExtensionLine", &ExtensionLineBlock, true},
                                               {"FShortLine", &ForshortenedLineBlock, false},
                                               {"Funnel", &FunnelBlock, false},
                                               {"LeftGapList", &ExtensionLineGapBlock, false},
                                               {"RightGapList", &ExtensionLineGapBlock, false}};
  return facets;
}
// The entries hold addresses of the blocks, not copies. Synchronize compares these addresses to
// recognise DimMath and the gap lists.
const std::vector<EarlyType>& EarlyTypes() {
  static const std::vector<EarlyType> types = {
      {"QORDrwDimensionEarly",
       {{"DimInst", &DimensionInstanceBlock, true},
        {"DimStyle", &DimensionStyleBlock, true},
        {"DimCumul", &DimCumulateBlock, false}}},
      {"QORDrwDimLinesEarly", LineFacets()},
      {"CircularDimLine", LineFacets()},
      {"CurvilinearDimLine", LineFacets()},
      {"CircularExtLine", LineFacets()},
      {"QORDrwDimValueEarly",
       {{"DimTolDual", &DimToleranceBlock, false},
        {"DimTolMain", &DimToleranceBlock, true},
        {"DimValCompDual", &DimValueComponentBlock, false},
        {"DimValCompMain", &DimValueComponentBlock, true},
        {"DimValInst", &DimValueInstanceBlock, true},
        {"DimValStyle", &DimValueStyleBlock, true},
        {"DimValChfFmt", &DimChamfValueBlock, false}}},
  };
  return types;
}

}  // namespace

// The map's keys point at the characters of the literal, so pass only text that lives as long as
// the program. Returned references stay valid, as the map is never destroyed and growing does not
// move its elements.
const QORUnicodeString& GetDimName(const char* literal) {
  static auto& names = *new std::unordered_map<std::string_view, QORUnicodeString>;
  return names.try_emplace(literal, literal).first->second;
}

HRESULT DimSlots::DeclareFacet(const QORUnicodeString& facet) const {
  if (!early_) return E_FAIL;
  if (early_->HasFacet(facet)) return S_OK;
  const bool isComputed = facet == "DimMath";
  return early_->AddFacet(client, facet, facetSize, isComputed ? ComputedFacet : SettingsFacet, 0);
}

// An unknown type gives an empty list, so callers can loop over the result without a test.
const std::vector<DimFacet>& GetDimFacets(const char* earlyType) {
  static const std::vector<DimFacet> none;
  const auto type = std::find_if(EarlyTypes().begin(), EarlyTypes().end(),
                                 [&](const EarlyType& type) { return std::string_view(type.name) == earlyType; });
  return type == EarlyTypes().end() ? none : type->facets;
}
