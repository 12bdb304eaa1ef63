/*
 * Lets a connector in a drawing be led over to another document. CheckTargetDocument decides by
 * the document's type whether it can be a target, and ValuateLinks runs that check before it moves
 * the part links. The connector's data is updated after the move, whether or not it succeeded, and
 * the caller gets the result of the move itself.
 */
#include "library/LightConnector.m/LocalInterfaces/QOREConnectorReroute.h"

#include <algorithm>

#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

HRESULT QOREConnectorReroute::CheckTargetDocument(QORIDocId* target, QORUnicodeString& text) {
  if (const HRESULT result = AcceptText(text); FAILED(result)) return result;
  QORUnicodeString type;
  if (AnnMissing(target) || AnnFails(SUCCEEDED(target->GetType(type)))) return E_UNEXPECTED;
  constexpr const char* accepted[] = {"QORPart", "QORShape", "QORProduct", "model", "JOVNmodel"};
  return std::any_of(std::begin(accepted), std::end(accepted), [&type](const char* each) { return type == each; })
             ? S_OK
             : E_FAIL;
}

HRESULT QOREConnectorReroute::ValuateLinks(QORIDocId* target) {
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  if (AnnMissing(target) || !connector) return E_UNEXPECTED;
  // S_FALSE still passes SUCCEEDED, so a caller must compare with S_OK to learn that nothing was
  // moved.
  if (connector->HasTechnoLink()) return S_FALSE;
  QORUnicodeString text, type;
  if (FAILED(CheckTargetDocument(target, text))) return E_FAIL;
  const HRESULT result = connector->GetPartLinks().MoveTo(target);
  // An assembly without its product has no part in which it could wait.
  if (FAILED(result) && !connector->GetProduct() && SUCCEEDED(target->GetType(type)) && type == "QORProduct") {
    QORDrwCtorModelToolbox::IsolateCtorAttributes(connector->GetAccess());
    // The bit is set only in this case; the failed result is still returned below.
    connector->SetBits(CntrProductLost);
  }
  connector->InternalDataUpdate();
  return result;
}

QOR_BOA(QOREConnectorReroute, QORIExternalLinkValuate)
