// For who keeps a list of what is in a container: what was made since, instead of all of it anew.
#pragma once

#include "host/features/document.h"

struct QORNewMembers {
  // As ListMembers of the container, but only of those that were made after that number, which becomes that of the last
  // one. 0: of all.
  static void List(const QORFeatureContainer& container, const char* interfaceName, int& lastNumber,
                   QORListValQORBaseUnknown_var& members);
  // While this stays the same, no feature of before was given another name or was brought back by an undo.
  static int GetNameRevision();

  // For the records.
  static void Note(const QORFeatureContainer& container, int number);
  static void CountNameChange();
};
