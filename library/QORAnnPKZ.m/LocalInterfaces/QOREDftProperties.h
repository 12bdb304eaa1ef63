// Lets other applications refresh the look of any annotation.
#pragma once

#include "interfaces/public.h"

class QOREDftProperties : public QORImplements<QORIDftProperties> {
  QOR_CLASS(QOREDftProperties, QORBaseUnknown, QORCodeExtension, "DrwAnnotation")
 public:
  HRESULT Refresh(int context) override;
};
