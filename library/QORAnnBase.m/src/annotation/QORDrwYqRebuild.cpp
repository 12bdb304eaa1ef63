/*
 * Redraws annotations outside the regular update, after an undo or redo and on a local reference
 * request. Both paths first unset the annotation's link through QORDrwAnnComponentServices and
 * only then build the feature.
 */
#include "library/QORAnnBase.m/LocalInterfaces/QORDrwYqRebuild.h"

#include "host/drawing/annotation_parts.h"
#include "host/features/spec_object.h"
#include "host/runtime/error.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

QOR_BOA(QORDrwYqUndoRedo, QORIDrwUndoRedo)
QOR_BOA(QORDrwAnnotationComponentForLocalRef, QORIDrwForLocalRef)

void DrawOutsideOfUpdate(const QORISpecObject_var& annotation) {
  annotation->Build();
  if (QORIDrwDimDimension_var(annotation)) return;  // they tell it whenever they are built
  // Observers are told after the build, so that they meet the rebuilt annotation.
  if (const QORIDrwAssociativeObservable_var observable = annotation) observable->NotifyObservers();
}

void QORDrwYqUndoRedo::AfterUndoRedo() {
  try {
    QORDrwAnnComponentServices::UnsetLinkToYqObject(GetImpl());
    if (const QORISpecObject_var feature = GetImpl()) DrawOutsideOfUpdate(feature);
  } catch (const QORError::ThrowSmartPtr&) {
    // The data are back; the next update draws them.
  }
}

HRESULT QORDrwAnnotationComponentForLocalRef::UpdateForLocalRef(const double*, QORBaseUnknown*) {
  // Any result but S_OK, a failure included, ends the call as a success without a build.
  if (QORDrwAnnComponentServices::UnsetLinkToYqObject(GetImpl()) != S_OK) return S_OK;
  const QORISpecObject_var feature = GetImpl();
  if (AnnMissing(feature)) return E_UNEXPECTED;
  feature->Build();
  return S_OK;
}
