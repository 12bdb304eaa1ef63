// Who points at what: finds links backwards. For the records; others ask QORFeature.
#pragma once

#include "host/features/feature_values.h"

class QORDocument;
class QORFeature;

// A link as its target knows it. A drawing has millions, so it is small: there are numbers for 2e12 links and 2e6 keys.
struct QORIncomingLink {
  std::uint64_t GetNumber() const { return number; }
  QORAttributeKey* GetKey() const { return QORAttributeKey::WithNumber(key); }  // of the attribute or facet
  bool HasMadeFather() const { return number % 2; }

  std::uint64_t number : 42;
  std::uint64_t key : 21;
  std::uint64_t isInput : 1;  // the holder depends on the target
  QORFeature* holder;
};
using QORIncomingLinks = QORSharedSet<QORIncomingLink, &QORIncomingLink::GetNumber>;  // the oldest first

struct QORLinkIndex {
  static void Enter(const QORFeatureValue& link, QORFeature& holder, QORAttributeKey& key, bool isInput);
  // Of the links to one foreign target, all have the same description of it.
  static void Share(QORFeatureValue& link);
  // An object that is no feature is told later when this was the last link to it.
  static void Leave(const QORFeatureValue& link, QORFeature& holder);
  static const QORIncomingLinks& LinksTo(const QORFeatureValue& link);
  // The links that lead by name to objects of the document, those to each object together.
  static std::vector<const QORIncomingLinks*> NamedLinksInto(QORDocument& document);
  // What they lead to.
  static std::vector<const QORForeignTarget*> NamedTargetsIn(QORDocument& document);

  // External inputs have this key: they count for updates, and keep nothing alive.
  static QORAttributeKey& ExternalInput();

  // Tells the objects that no live feature points at any more.
  static void TellLeftObjects();
  inline static int postponed = 0;  // TellLeftObjects waits while this is not 0
};
