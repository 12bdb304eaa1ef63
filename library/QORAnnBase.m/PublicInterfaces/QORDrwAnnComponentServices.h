// The version of annotations, and their links to the legacy elements that draw them.
#pragma once

#include "interfaces/annotation.h"

class QORDrwAnnComponentServices {
 public:
  // What new annotations are built under: 64270. In a development stage the environment variable DM_Force_Annot_Version
  // replaces it by another one from 50001 to 64999; it is read once.
  static int GetCurrentAnnVersion();

  // S_OK when a link was cleared, S_FALSE when there was none. The element itself is left alone.
  static HRESULT UnsetLinkToYqObject(QORIDrwAnnotationComponent_var component);
};
