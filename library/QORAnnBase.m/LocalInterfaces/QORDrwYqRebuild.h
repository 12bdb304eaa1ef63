#pragma once

#include "interfaces/annotation.h"

// Draws an annotation anew, then what stands on it: the leader of an older text that ends here was drawn before this.
// An update sees to that itself.
void DrawOutsideOfUpdate(const QORISpecObject_var& annotation);

// The two occasions on which an annotation lets its legacy element go and draws itself anew: after an undo or redo,
// and when a local reference of its drawing has changed.
class QORDrwYqUndoRedo : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(QORDrwYqUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "DrwSimpleText", "DrwDatumTarget",
            "DrwDatumFeature", "DrwBalloon", "DrwCoordDimension", "DrwGDT", "DrwRough")

 public:
  void AfterUndoRedo() override;
};

class QORDrwAnnotationComponentForLocalRef : public QORImplements<QORIDrwForLocalRef> {
  QOR_CLASS(QORDrwAnnotationComponentForLocalRef, QORIDrwForLocalRef, QORInterfaceExtension, "DrwSimpleText", "DrwGDT")

 public:
  HRESULT UpdateForLocalRef(const double* matrix, QORBaseUnknown* reference) override;
};
