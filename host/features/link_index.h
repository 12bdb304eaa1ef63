// Who points at what: finds links backwards. For the records; others ask QORFeature.
#pragma once

#include "host/features/feature_values.h"

class QORDocument;
class QORFeature;

struct QORIncomingLink {
  QORFeature* holder;
  QORAttributeKey* key;  // of the attribute or facet that holds it
  bool isInput;          // the holder depends on the target
};
using QORIncomingLinks = QORSharedMap<std::uint64_t, QORIncomingLink>;  // by the number of the link: the oldest first

struct QORLinkIndex {
  static void Enter(const QORFeatureValue& link, const QORIncomingLink& incoming);
  // Of the links to one foreign target, all have the same description of it.
  static void Share(QORFeatureValue& link);
  // An object that is no feature is told later when this was the last link to it.
  static void Leave(const QORFeatureValue& link, QORFeature& holder);
  static const QORIncomingLinks& LinksTo(const QORFeatureValue& link);
  // The links that lead by name to objects of the document, those to each object together.
  static std::vector<const QORIncomingLinks*> NamedLinksInto(QORDocument& document);

  // External inputs have this key: they count for updates, and keep nothing alive.
  static QORAttributeKey& ExternalInput();

  // Tells the objects that no live feature points at any more.
  static void TellLeftObjects();
  inline static int postponed = 0;  // TellLeftObjects waits while this is not 0
};
