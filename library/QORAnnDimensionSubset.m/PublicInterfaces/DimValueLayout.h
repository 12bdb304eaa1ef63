// Which descriptions of the legacy standard a value of a dimension is written by.
#pragma once

#include <optional>

#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class LegacyStandard;
struct LegacyTolerance;

// Positions of numerical displays. A value that was given none follows the one that suits its unit.
struct DimNumberLayout {
  // The slots are those of the value.
  DimNumberLayout(const DimFacetSlots& slots, const LegacyStandard& standard);
  static int GetDisplayFactor(int unit);  // of a value for which none was set

  std::optional<int> position;  // 0: the standard no longer has it; none: it never had one for this unit
  int displayFactor = 1;        // how many parts of the number are shown
};

// The description of a tolerance says what kind it is. Without one, the kind and the mode that were stored choose it.
enum DimToleranceKind : int { DimNoTolerance = 0, DimLimits = 1, DimFit = 2, DimLimitsAndFit = 4 };

struct DimToleranceLayout {
  // The slots are those of the tolerance. Without a standard there is no description.
  DimToleranceLayout(const DimFacetSlots& slots, const LegacyStandard* standard);

  int position = 0;                              // of the description; 0: there is none
  const LegacyTolerance* description = nullptr;  // null also where the standard lacks it
  int kind = DimNoTolerance;
};
