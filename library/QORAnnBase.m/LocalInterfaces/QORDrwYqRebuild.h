#pragma once

#include "interfaces/annotation.h"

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
