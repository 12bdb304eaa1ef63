// Makes features of the drafting catalog.
#pragma once

#include "interfaces/types.h"

class QORAnnInstanciate {
 public:
  // The default instance of that name when the type has one, else a new feature in the container. Null, and a report,
  // when it can't be made; null without a container.
  static QORISpecObject_var Instanciate(const QORUnicodeString& type, const QORIContainer_var& container,
                                        const QORUnicodeString& name = "");
};
