/*
 * Sorts parameters into one map by number for each given name, and those without one into a common
 * map under the empty name. Remove must get the name that Add got, since it alone picks the map.
 * Find goes straight to the map of a name, while FindByPart goes through all names and compares
 * numbers across the maps.
 */
#include "host/features/parameter_names.h"

#include <vector>

#include "host/features/feature.h"

void QORParameterNames::Add(const QORUnicodeString& givenName, QORFeature& parameter) {
  byName_[givenName].Put({parameter.GetNumber(), &parameter});
}

void QORParameterNames::Remove(const QORUnicodeString& givenName, const QORFeature& parameter) {
  const auto found = byName_.find(givenName);
  if (found == byName_.end()) return;
  found->second.Remove(parameter.GetNumber());
  if (found->second.empty()) byName_.erase(found);
}

// What is wanted may be found out by queries, for which other parameters may be made: so copies are searched, which
// cost nothing.

QORFeature* QORParameterNames::Find(const QORUnicodeString& name, const Filter& isWanted) const {
  if (name.IsNull()) return nullptr;
  if (const auto named = byName_.find(name); named != byName_.end())
    for (const auto& [number, parameter] : Parameters(named->second))
      if (isWanted(*parameter)) return parameter;
  const auto unnamed = byName_.find("");
  if (unnamed == byName_.end()) return nullptr;
  int number = 0;
  // "Length.12" gives 12 here. "Angle.12" would lead to the same parameter, so its whole name is
  // compared below.
  name.GetSubString(name.SearchSubString(".", 0, 1) + 1).ConvertToNum(number);
  const auto* const found = unnamed->second.Find(number);
  QORFeature* const parameter = found ? found->second : nullptr;
  return parameter && parameter->GetName() == name && isWanted(*parameter) ? parameter : nullptr;
}

QORFeature* QORParameterNames::FindByPart(const QORUnicodeString& text, const Filter& isWanted) const {
  // The nameless map is taken whole: its key tells nothing of the names that its parameters
  // answer.
  std::vector<Parameters> named;
  for (const auto& [name, parameters] : byName_)
    if (name.IsNull() || name.SearchSubString(text) >= 0) named.push_back(parameters);
  QORFeature* oldest = nullptr;
  for (const Parameters& parameters : named)
    for (const auto& [number, parameter] : parameters) {
      // Numbers ascend within a map: once 7 is found, a map that starts at 9 is left at once.
      if (oldest && oldest->GetNumber() < number) break;
      if (parameter->GetName().SearchSubString(text) < 0 || !isWanted(*parameter)) continue;
      oldest = parameter;
      break;
    }
  return oldest;
}
