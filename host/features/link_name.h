// What stands in the octets of a link name, in UTF-8. For the host's own folders.
#pragma once

#include <string>

#include "host/runtime/value.h"

struct QORLinkName {
  std::string document;  // identity, survives SaveAs
  std::string storage;   // where it was when the name was made
  std::string type;
  char scheme = 0;   // says who finds the object: F features, B cells, Y legacy elements
  std::string text;  // of the object inside the document; begins with a feature where the next two are there
  // Numbers tell features only in the document where the name was made. In another one, what they are called decides,
  // with all that they belong to.
  std::string home = {};
  std::string calling = {};

  bool Read(const _SEQUENCE_octet& octets);  // false and unchanged when these are no link name
  _SEQUENCE_octet Write() const;
  // One text for each object, wherever its document is stored and whatever it is called.
  std::string GetPlace() const;
  bool IsAtHome() const { return calling.empty() || home == document; }
  static constexpr char afterDocument = '\n';
};
