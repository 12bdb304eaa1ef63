// Services that everything around dimensions shares.
#pragma once

#include "host/features/early_spec.h"
#include "interfaces/dimension.h"

class QORDrwDimServices {
 public:
  static QORIEarlySpec_var GetDimensionEarly(const QORIDrwDimDimension_var& dimension);  // null when it has none
  // Whether the elements that a dimension measures are there: -1 can't be told, 0 or 1 no, 2 and more yes.
  static int IsDimAvailableForBuild(const QORIDrwDimDimension_var& dimension);
};

class QORDrwDimCCPServices {
 public:
  // Whether a standard (null: that of the drawing) has every style that the dimension names. S_OK for other objects.
  static HRESULT CheckStylesInStandard(const QORBaseUnknown_var& dimension, QORIAnnotationStandard* standard);
};
