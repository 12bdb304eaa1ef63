#include "host/features/parameter_names.h"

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

QORFeature* QORParameterNames::Find(const QORUnicodeString& name, const Filter& isWanted) const {
  if (const auto named = byName_.find(name); named != byName_.end() && !name.IsNull())
    for (const auto& [number, parameter] : named->second)
      if (isWanted(*parameter)) return parameter;
  const auto unnamed = byName_.find("");
  if (unnamed == byName_.end()) return nullptr;
  int number = 0;
  name.GetSubString(name.SearchSubString(".", 0, 1) + 1).ConvertToNum(number);
  const auto* found = unnamed->second.Find(number);
  return found && found->second->GetName() == name && isWanted(*found->second) ? found->second : nullptr;
}

QORFeature* QORParameterNames::FindByPart(const QORUnicodeString& text, const Filter& isWanted) const {
  QORFeature* oldest = nullptr;
  for (const auto& [name, parameters] : byName_) {
    if (!name.IsNull() && name.SearchSubString(text) < 0) continue;
    for (const auto& [number, parameter] : parameters) {
      if (oldest && oldest->GetNumber() < number) break;
      if (name.IsNull() && parameter->GetName().SearchSubString(text) < 0) continue;
      if (!isWanted(*parameter)) continue;
      oldest = parameter;
      break;
    }
  }
  return oldest;
}
