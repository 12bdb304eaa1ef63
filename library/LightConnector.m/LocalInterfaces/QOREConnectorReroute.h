// Leads the links of a connector to another document: the host's command for that asks every feature.
//
// A link that can't follow is never left pointing into the document that is replaced: it waits in the new one until
// there is what it is for. Where an assembly lacks the product, the connector loses its links.
#pragma once

#include "interfaces/lifecycle.h"

class QOREConnectorReroute : public QORIExternalLinkValuate {
  QOR_CLASS(QOREConnectorReroute, QORIExternalLinkValuate, QORInterfaceExtension, "LIGHTCONNECTOR")
 public:
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString& text) override;
  HRESULT ValuateLinks(QORIDocId* target) override;  // S_FALSE: a technological link, which stays
};
