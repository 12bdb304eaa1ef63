#include "library/LightConnector.m/LocalInterfaces/QOREConnectorReroute.h"

#include <algorithm>

#include "host/features/link_services.h"
#include "host/part/part.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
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

HRESULT QOREConnectorReroute::RerouteLinks(const QORIDocId_var& target, ProductLink product) {
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  if (AnnMissing(target) || !connector) return E_UNEXPECTED;
  if (connector->IsValued("_LinkStack")) return S_FALSE;
  QORUnicodeString text;
  if (FAILED(CheckTargetDocument(target, text))) return E_FAIL;

  const QORISpecAttrAccess_var access = connector->GetAccess();
  bool isLeftBehind = false;
  const auto reroute = [&](const char* name) -> HRESULT {
    const QORISpecAttrKey_var key = access->GetAttrKey(name);
    if (!key) return S_FALSE;
    const HRESULT result = QORDfsTessalToolbox::RerouteRefLink(target, access, key, 0);
    isLeftBehind |= FAILED(result);
    return result;
  };
  const HRESULT ofGeometry = reroute(DfCntrToGeom);
  reroute(DfCntrTool);
  const HRESULT ofFeature = reroute(DfCntrToFeat);

  HRESULT result = SUCCEEDED(ofFeature) ? ofGeometry : ofFeature;
  if (product == MoveProduct) {
    // An assembly has no cells of its own: they are in the part that the product there stands for.
    result = RerouteProduct(target, isLeftBehind);
    QORUnicodeString type;
    if (FAILED(result) && SUCCEEDED(target->GetType(type)) && type == "QORProduct") {
      QORDrwCtorModelToolbox::IsolateCtorAttributes(access);
      connector->SetBits(CntrProductLost);
    }
  }
  if (isLeftBehind) {
    QORDrwCtorModelToolbox::IsolateCtorAttributes(access);
    if (product == MoveProduct) result = E_FAIL;
  }
  connector->InternalDataUpdate();
  return result;
}

// The product of the same name in the target, and then the links into what it stands for there.
HRESULT QOREConnectorReroute::RerouteProduct(const QORIDocId_var& target, bool& isLeftBehind) {
  QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
  const QORISpecAttrAccess_var access = connector->GetAccess();
  const QORISpecAttrKey_var key = access->GetAttrKey(DfCntrToPrd);
  if (!key || !access->IsValued(key)) return E_FAIL;
  _SEQUENCE_octet name;
  if (const HRESULT result = GetSpecObjectName(name, access, key, 0); FAILED(result)) return result;
  if (!IsSequencePointingOnDocId(name, target)) {
    _SEQUENCE_octet moved;
    if (FAILED(QORReplaceDocInfo(moved, name, target)) || FAILED(access->SetLinkName(key, moved)))
      QORDrwCtorModelToolbox::IsolateCtorAttributes(access);
  }
  const QORIProduct_var product = connector->GetProduct();
  if (!product) return E_FAIL;
  QORIDocId_var reference;
  if (SUCCEEDED(QORCntrUtilities::GetRefDocIdFromPrdInstance(product, reference))) {
    if (connector->IsIsoDocInstPrdAndRef()) return S_OK;
    RerouteLinks(reference, KeepProduct);
    isLeftBehind = false;
    return S_OK;
  }
  if (QORIPrtPart_var(product)) return S_OK;  // the part itself
  // The root of an assembly: only a feature that tells its cells itself can be seen through it.
  const QORILinkableObject_var root = product->GetReferenceProduct();
  const QORDocument* document = root ? root->GetDocument() : nullptr;
  return document && const_cast<QORDocument*>(document)->GetType() == "QORProduct" &&
                 QORCntrUtilities::GetCntrType(connector) == DrwCntrTypeLinkedPointedFeat
             ? S_OK
             : E_FAIL;
}

QOR_BOA(QOREConnectorReroute, QORIExternalLinkValuate)
