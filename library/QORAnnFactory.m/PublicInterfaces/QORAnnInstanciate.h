// Makes features of the drafting catalog. Null when one can't be made.
#pragma once

#include "interfaces/types.h"

class QORAnnInstanciate {
 public:
  // The default instance of that name when the type has one, else a new feature in the container.
  static QORISpecObject_var Instanciate(const QORUnicodeString& type, const QORIContainer_var& container,
                                        const QORUnicodeString& name = "");
  // Always a new feature.
  static QORISpecObject_var InstanciateNew(const QORUnicodeString& type, const QORIContainer_var& container,
                                           const QORUnicodeString& catalog = "DraftCatalog.feat");
};
