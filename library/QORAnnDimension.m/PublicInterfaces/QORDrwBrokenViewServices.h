// Dimensions in broken views: they are drawn where the view shows their geometry, and measure what is not cut.
#pragma once

#include "host/runtime/object.h"

class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;

class QORDrwBrokenViewServices {
 public:
  static bool IsViewBroken(const QORIView_var& view);
  // Moves a curve, as a whole, to where the broken view shows its start. One that starts inside a break stays.
  static HRESULT TranslatePCurve(const QORIView_var& view, QORPCurve_var& curve);
};
