// What axis and centre lines were made for.
#pragma once

#include "host/runtime/object.h"

class QORDftDressupAsso {
 public:
  // 1 when the line stands on geometry of a part alone, 0 when it stands on a 2D element or on nothing. E_INVALIDARG
  // for anything but an axis or centre line.
  static HRESULT IsAxisCenterLineOnlyBasedOn3D(const QORBaseUnknown_var& line, unsigned char& only3D);
};
