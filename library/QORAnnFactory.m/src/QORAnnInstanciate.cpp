/*
 * Makes features for callers that either accept a default instance or need a fresh one.
 * Instanciate tries the default first and falls back on InstanciateNew, which reports a missing
 * container or a failure, while Instanciate itself returns null quietly without a container.
 */
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnInstanciate.h"

#include "host/features/document.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnFactory.m/LocalInterfaces/DefaultInstance.h"

QORISpecObject_var QORAnnInstanciate::Instanciate(const QORUnicodeString& type, const QORIContainer_var& container,
                                                  const QORUnicodeString& name) {
  if (!container) return nullptr;
  // The copy is put beside its original; the caller's container serves only the fallback, which
  // also drops the name.
  const QORISpecObject_var instance = FindDefaultInstance(type, name, nullptr);
  return instance ? instance : InstanciateNew(type, container);
}

QORISpecObject_var QORAnnInstanciate::InstanciateNew(const QORUnicodeString& type, const QORIContainer_var& container,
                                                     const QORUnicodeString& catalog) {
  if (AnnMissing(container)) return nullptr;
  QORISpecObject_var feature;
  AnnFails(SUCCEEDED(QOROsmSUHandler(type, "", catalog).Instanciate(feature, container, "")));
  return feature;
}
