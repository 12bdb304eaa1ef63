// Leads the links of a connector to another document: the host's command for that asks every feature.
//
// A link that can't follow is never left pointing into the document that is replaced: the connector then loses its
// links.
#pragma once

#include "interfaces/lifecycle.h"

class QOREConnectorReroute : public QORIExternalLinkValuate {
  QOR_CLASS(QOREConnectorReroute, QORIExternalLinkValuate, QORInterfaceExtension, "LIGHTCONNECTOR")
 public:
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString& text) override;
  HRESULT ValuateLinks(QORIDocId* target) override { return RerouteLinks(target, MoveProduct); }

  enum ProductLink { MoveProduct, KeepProduct };
  // S_FALSE: a technological link, which stays.
  HRESULT RerouteLinks(const QORIDocId_var& target, ProductLink product);

 private:
  // Left behind: a link that didn't follow, until the product leads it on.
  HRESULT RerouteProduct(const QORIDocId_var& target, bool& isLeftBehind);
};
