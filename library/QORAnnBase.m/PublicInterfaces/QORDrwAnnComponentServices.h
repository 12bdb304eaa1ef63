// The link between an annotation and the legacy element that draws it.
#pragma once

#include "interfaces/annotation.h"

class QORDrwAnnComponentServices {
 public:
  // S_OK when a link was cleared, S_FALSE when there was none. The element itself is left alone.
  static HRESULT UnsetLinkToYqObject(QORIDrwAnnotationComponent_var component);
};
