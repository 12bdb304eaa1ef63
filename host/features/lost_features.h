// What has left a container, and may come back by undo.
#pragma once

#include <map>

class QORMetaClass;

struct QORLostFeatures {                     // among the findings of the container
  std::map<int, const QORMetaClass*> types;  // by their numbers
};
