// The lines that continue an edge up to the roughness symbol, datum feature or datum target that stands beside it.
#pragma once

#include "host/runtime/list.h"
#include "interfaces/types.h"

using QORListValQORMathPoint2D = QORList<QORMathPoint2D>;

class QORDrwAnnToolbox {
 public:
  // Leaders that get one: all that follow an edge, or those that reach it in another document.
  enum GetExtentionLineStrategy { AllLeaders = 0, ExternalLeaders = 1 };

  // Appends two points for each line, the one behind the symbol first, and its thickness; -1: that of the view.
  static HRESULT GetExtensionLinePropOnObj(QORBaseUnknown_var element, QORListValQORMathPoint2D& points,
                                           QORRawCollint& thicknesses, GetExtentionLineStrategy strategy);
};
