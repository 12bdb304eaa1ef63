// For whoever sets many text properties of a dimension at once. While this lives they all go to the values that the
// dimension had at first, which saves the way there each time.
//
//   const HeldDimensionText held(dimension);
//   text->SetBold(1);
//   text->SetFontSize(3.5);
#pragma once

#include "host/runtime/object.h"

class QORDrwDimTextProperties;

class HeldDimensionText {
 public:
  explicit HeldDimensionText(QORBaseUnknown* dimension);  // which outlives this one
  ~HeldDimensionText();
  HeldDimensionText(const HeldDimensionText&) = delete;
  HeldDimensionText& operator=(const HeldDimensionText&) = delete;

 private:
  QORDrwDimTextProperties* text_;
};
