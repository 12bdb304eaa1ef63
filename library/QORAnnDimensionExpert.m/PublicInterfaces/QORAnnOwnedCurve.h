// The modeler curve that stands behind a 2D wrapper.
#pragma once

#include "host/runtime/object.h"

class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;

// Leaves its container together with the wrapper, or when another takes its place. A copy starts without a curve.
class QORAnnOwnedCurve {
 public:
  QORAnnOwnedCurve() = default;
  QORAnnOwnedCurve(const QORAnnOwnedCurve&) {}
  QORAnnOwnedCurve& operator=(const QORAnnOwnedCurve& other) {
    if (this != &other) Set(nullptr);
    return *this;
  }
  ~QORAnnOwnedCurve() { Set(nullptr); }

  void Set(const QORPCurve_var& curve);
  const QORPCurve_var& Get() const { return curve_; }

 private:
  QORPCurve_var curve_;
};
