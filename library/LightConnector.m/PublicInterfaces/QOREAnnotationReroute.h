// Leads everything that an annotation points at to another document: its connectors, the elements of its constraint,
// and what a generated dimension was made from.
#pragma once

#include "interfaces/lifecycle.h"

class QOREAnnotationReroute : public QORIExternalLinkValuate {
  QOR_CLASS(QOREAnnotationReroute, QORIExternalLinkValuate, QORInterfaceExtension, "DrwAnnotationComponent",
            "ConstraintHYB")
 public:
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString& text) override;
  HRESULT ValuateLinks(QORIDocId* target) override;

  HRESULT RerouteLinks(QORIDocId* target);  // of a generated dimension itself; E_FAIL for other objects
};
