// Attributes that hold numbers, read and written as a whole.
#pragma once

#include <span>
#include <vector>

#include "host/features/spec_object.h"

// Empty too when there is no such attribute.
std::vector<double> QORGetNumbers(const QORBaseUnknown* feature, const QORISpecAttrKey_var& key);

// The attribute holds these and no others. Whoever follows the feature is told once, and only when one is new. E_FAIL
// when there is no such attribute or one of integers is given a fraction, E_INVALIDARG for a number that isn't finite:
// then nothing changes.
HRESULT QORSetNumbers(const QORBaseUnknown* feature, const QORISpecAttrKey_var& key, std::span<const double> numbers);
