// Profiles as QORPartBuilder takes them.
#pragma once

#include <vector>

#include "host/runtime/list.h"

inline QORRawColldouble ToProfile(const std::vector<double>& numbers) {
  QORRawColldouble profile;
  for (const double number : numbers) profile.Append(number);
  return profile;
}
