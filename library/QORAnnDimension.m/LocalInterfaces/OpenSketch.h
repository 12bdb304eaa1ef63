// Keeps a sketch open for those who change its constraints.
#pragma once

#include "host/drawing/elements_2d.h"

// Open for as long as this lives, unless it was open before.
class OpenSketch {
 public:
  explicit OpenSketch(const QORISketch_var& sketch) : sketch_(sketch && !sketch->GetState() ? sketch : nullptr) {
    if (sketch_) sketch_->Open();
  }
  OpenSketch(const OpenSketch&) = delete;
  ~OpenSketch() {
    if (sketch_) sketch_->Close();
  }

 private:
  QORISketch_var sketch_;
};
