// What stands in the octets of a link name, in UTF-8. For the host's own folders.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "host/runtime/value.h"

class QORFeature;

struct QORLinkName {
  std::string document;  // identity, survives SaveAs
  std::string storage;   // where it was when the name was made
  std::string type;
  char scheme = 0;   // says who finds the object: F features, B cells, Y legacy elements
  std::string text;  // of the object inside the document; begins with a feature where the next two are there
  // Numbers tell features only in the document where the name was made. What another one has for them is known to
  // QORRevisions. Of those that are gone at home, what they were called decides, with all that they belonged to.
  std::string home = {};
  std::string calling = {};
  // The first document that was shown since and lacked it, so that its number alone doesn't bring it back.
  // Older files only say "missed" here.
  std::string missedBy = {};
  // Of the features that the rest of the text tells by numbers. Whoever finds the object gets the whole name, as
  // WriteText gives it, in another line behind the text: in another document numbers alone would lead to what has them
  // there, and at home those that are gone are still called something.
  std::map<int, std::string> names = {};

  bool Read(const _SEQUENCE_octet& octets);  // false and unchanged when these are no link name
  _SEQUENCE_octet Write() const;
  bool ReadText(std::string_view octets);  // the same in a text
  std::string WriteText() const;
  // One text for each object, wherever its document is stored and whatever it is called.
  std::string GetPlace() const;
  bool IsAtHome() const { return calling.empty() || home == document; }
  // The type of a feature, and the name that a user gave it: what it is called here.
  static std::string GetTitle(const QORFeature& feature);
  // The name of an object as it is now, with those of the features that are gone since it was asked for before.
  static _SEQUENCE_octet Renew(const _SEQUENCE_octet& before, const _SEQUENCE_octet& now);
  static constexpr char afterDocument = '\n';
};
