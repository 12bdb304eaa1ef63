// How the tolerance of a value is laid out. A description of the legacy standard says so, and what kind of tolerance it
// is; without one, the kind and the mode that were stored choose it.
#pragma once

#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class LegacyStandard;
struct LegacyTolerance;

enum DimToleranceKind : int { DimNoTolerance = 0, DimLimits = 1, DimFit = 2, DimLimitsAndFit = 4 };

struct DimToleranceLayout {
  // The slots are those of the tolerance. Without a standard there is no description.
  DimToleranceLayout(const DimFacetSlots& slots, const LegacyStandard* standard);

  int position = 0;                              // of the description; 0: there is none
  const LegacyTolerance* description = nullptr;  // null also where the standard lacks it
  int kind = DimNoTolerance;
};
