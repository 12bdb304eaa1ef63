// The parameters in a container by their own names, for the records, which keep it up. Who looks for one asks
// QORNamedParameter, which knows their whole names too.
#pragma once

#include <functional>
#include <unordered_map>

#include "host/features/shared_list.h"
#include "host/runtime/text.h"

class QORFeature;

class QORParameterNames {
 public:
  // With the name that it was given, if any: else it is called by its type and number.
  void Add(const QORUnicodeString& givenName, QORFeature& parameter);
  void Remove(const QORUnicodeString& givenName, const QORFeature& parameter);

  // The oldest one that is wanted, of those that are called so, or that have the text in their names; null when there
  // is none.
  using Filter = std::function<bool(QORFeature& parameter)>;
  QORFeature* Find(const QORUnicodeString& name, const Filter& isWanted) const;
  QORFeature* FindByPart(const QORUnicodeString& text, const Filter& isWanted) const;

 private:
  using Parameters = QORSharedMap<int, QORFeature*>;         // by their numbers
  std::unordered_map<QORUnicodeString, Parameters> byName_;  // those without a name stand under the empty one
};
