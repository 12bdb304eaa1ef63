// What was made for a dimension that isn't finished yet.
#pragma once

#include "host/drawing/toolboxes.h"
#include "host/features/spec_object.h"

// Deletes it, unless the dimension was finished.
class HalfMade {
 public:
  HalfMade() = default;
  HalfMade(const HalfMade&) = delete;
  ~HalfMade() {
    for (const QORISpecObject_var& feature : {dimension, constraint, origin})
      if (feature && !feature->IsNull()) QORDftModelToolbox::DeleteSpec(feature);
  }
  void Finish() { dimension = constraint = origin = nullptr; }

  QORISpecObject_var dimension, constraint, origin;
};
