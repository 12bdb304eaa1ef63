#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnInstanciate.h"

#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORISpecObject_var QORAnnInstanciate::Instanciate(const QORUnicodeString& type, const QORIContainer_var& container,
                                                  const QORUnicodeString& name) {
  if (!container) return nullptr;
  QOROsmSUHandler handler(type, "", "DraftCatalog.feat");
  QORISpecObject_var startup, feature;
  if (AnnFails(SUCCEEDED(handler.IsValid()) && SUCCEEDED(handler.RetrieveSU(startup)))) return nullptr;
  if (const QORIDrwDefault_var defaults = startup) feature = defaults->GetDefaultInstance(name, nullptr);
  if (!feature) AnnFails(SUCCEEDED(handler.Instanciate(feature, container, "")));
  return feature;
}
