// Which descriptions of the legacy standard a value of a dimension is written by.
#pragma once

#include <array>
#include <optional>

#include "host/legacy/standard.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

// A description that a value names. Drawings keep one byte for its place in the list of the standard: one that stands
// further behind has the place 0, and its name in a slot behind those of the tables.
struct DimListedDescription {
  LegacyDescriptionKind kind;
  const DimByte& place;
  DimText name;

  template <class Slots>
  bool IsNamed(const Slots& slots) const {
    return slots.Get(place) || !slots.Get(name).IsNull();
  }
  // 0: it names none that the standard has.
  template <class Slots>
  int FindPosition(const Slots& slots, const LegacyStandard& standard) const {
    int position = slots.Get(place);
    if (!position && IsNamed(slots)) standard.FindDescription(kind, slots.Get(name), position);
    return position <= standard.CountDescriptions(kind) ? position : 0;
  }
  HRESULT SetPosition(const DimSlots& slots, const LegacyStandard& standard, int position) const;
  HRESULT SetName(const DimSlots& slots, const QORUnicodeString& text) const;  // also one that no standard has
  void Unset(const DimSlots& slots) const;
};
extern const DimListedDescription DimValueFormat, DimSecondMainFormat, DimSecondDualFormat, DimToleranceFormat;

// All that a dimension can name, with the facets of its value.
struct DimValueDescription {
  const char* facet;  // null: that of the parameters
  const DimListedDescription& description;
  bool isOfDualValue;
};
extern const std::array<DimValueDescription, 6> DimValueDescriptions;

// Null: there is none.
const LegacyStandard* GetLegacyStandard(const QORIAnnotationStandard_var& standard);

// Positions of numerical displays. A value that was given none, or one that the standard lacks, follows the one that
// suits its unit.
struct DimNumberLayout {
  // The slots are those of the value.
  DimNumberLayout(const DimFacetSlots& slots, const LegacyStandard& standard);
  static int GetDisplayFactor(int unit);  // of a value for which none was set

  std::optional<int> position;  // none: the standard has none for this unit
  int displayFactor = 1;        // how many parts of the number are shown
};

// The description of a tolerance says what kind it is. Without one, the kind and the mode that were stored choose it.
enum DimToleranceKind : int { DimNoTolerance = 0, DimLimits = 1, DimFit = 2, DimLimitsAndFit = 4 };

struct DimToleranceLayout {
  // The slots are those of the tolerance. Without a standard there is no description.
  DimToleranceLayout(const DimFacetSlots& slots, const LegacyStandard* standard);
  explicit DimToleranceLayout(const QORIDrwDimTolerance_var& tolerance);

  int position = 0;                              // of the description; 0: there is none
  const LegacyTolerance* description = nullptr;  // null also where the standard lacks it
  int wantedKind = DimNoTolerance;
  // Its limits stand in place of a fit that it was given.
  bool replacesFit = false;
  int kind = DimNoTolerance;  // as wanted; a fit where it has no limits that could replace it
};
