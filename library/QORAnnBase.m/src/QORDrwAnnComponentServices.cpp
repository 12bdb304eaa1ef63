#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

#include "host/features/feature_types.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

HRESULT QORDrwAnnComponentServices::UnsetLinkToYqObject(QORIDrwAnnotationComponent_var component) {
  const QORISpecAttrAccess_var access = component;
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecAttrKey_var link = QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentJeleYqElt(access);
  if (!link || !access->IsValued(link)) return S_FALSE;
  return access->Unset(link);
}
