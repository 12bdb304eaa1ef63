// The limits of deviation that a fit stands for, in millimetres.
#pragma once

#include <cmath>
#include <optional>

#include "interfaces/dimension.h"

struct FitLimits {
  double upper = 0, lower = 0;
  bool operator==(const FitLimits& other) const {
    constexpr double same = 1e-9;
    return std::abs(upper - other.upper) < same && std::abs(lower - other.lower) < same;
  }
};

// For a size in millimetres. None: the table doesn't have them, or the dimension is an angle.
std::optional<FitLimits> FindFitLimits(const QORIDrwDimDimension_var& dimension, const QORUnicodeString& fit,
                                       double size);
