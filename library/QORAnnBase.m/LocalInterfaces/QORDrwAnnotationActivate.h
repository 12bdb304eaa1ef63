#pragma once

#include "interfaces/annotation.h"

// Switches an annotation on and off through its activity parameter. Older drawings keep an integer flag in its place,
// which is replaced at the first occasion.
class QORDrwAnnotationActivate : public QORImplements<QORIActivate, QORIActivateInternal> {
  QOR_CLASS(QORDrwAnnotationActivate, QORBaseUnknown, QORCodeExtension, "DrwAnnotationComponent")

 public:
  HRESULT GetInactivationFlag(int* inactive) override;
  HRESULT Activate() override { return Switch(true); }
  HRESULT Deactivate() override { return Switch(false); }

 private:
  HRESULT Switch(bool on);
  HRESULT ReplaceOldParameter(bool on);
};
