#include "library/QORAnnBase.m/LocalInterfaces/QORDrwYqRebuild.h"

#include "host/features/spec_object.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

QOR_BOA(QORDrwYqUndoRedo, QORIDrwUndoRedo)
QOR_BOA(QORDrwAnnotationComponentForLocalRef, QORIDrwForLocalRef)

void QORDrwYqUndoRedo::AfterUndoRedo() {
  try {
    QORDrwAnnComponentServices::UnsetLinkToYqObject(GetImpl());
    if (const QORISpecObject_var feature = GetImpl()) feature->Build();
  } catch (const QORError::ThrowSmartPtr&) {
    // The data are back; the next update draws them.
  }
}

HRESULT QORDrwAnnotationComponentForLocalRef::UpdateForLocalRef(const double*, QORBaseUnknown*) {
  if (QORDrwAnnComponentServices::UnsetLinkToYqObject(GetImpl()) != S_OK) return S_OK;
  const QORISpecObject_var feature = GetImpl();
  if (AnnMissing(feature)) return E_UNEXPECTED;
  feature->Build();
  return S_OK;
}
