// What stands in the octets of a link name. For the host's own folders.
#pragma once

#include <string>

#include "host/runtime/text.h"
#include "host/runtime/value.h"

struct QORLinkName {
  QORUnicodeString document;  // identity, survives SaveAs
  QORUnicodeString storage;   // where it was when the name was made
  QORUnicodeString type;
  char scheme = 0;   // says who finds the object: F features, B cells, Y legacy elements
  std::string text;  // of the object inside the document

  bool Read(const _SEQUENCE_octet& octets);  // false and unchanged when these are no link name
  _SEQUENCE_octet Write() const;
  // One text for each object, wherever its document is stored.
  std::string GetPlace() const { return document.ConvertToChar() + (afterDocument + (scheme + text)); }
  static constexpr char afterDocument = '\n';
};
