// The versions that texts, associative parts and leaders are built under.
#pragma once

#include "host/runtime/object.h"

class QORDrwAnnotVersioningToolbox {
 public:
  // 29. In a development stage the environment variable DM_Force_Text_Version replaces it by another one from 1 to 99.
  static HRESULT GetCurrentAnnotVersion(int& version);
  static HRESULT GetCurrentAssocVersion(int& version);
  static HRESULT GetCurrentLeaderVersion(int& version) { return GetCurrentAssocVersion(version); }
  // 1 when the object carries a property "TTCLinkingByPass" other than 0.
  static unsigned char IsMarkedForTTCLinking(QORBaseUnknown* object);
};
