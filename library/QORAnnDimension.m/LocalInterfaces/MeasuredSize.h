// Whether a length, radius or diameter is still measured on the line or circle that it was made on, and a chamfer
// between the edges that it bevels.
//
// Every curve has a width and radii, but other ones wherever it is looked at. So where the view shows any other curve
// in place of that line or circle, the dimension has to be marked.
//
// A bevel meets the line of every edge somewhere. Once the part has got another edge beside it, such as that of a pin
// at the end of a shaft, the chamfer up to the former one would be as large as the step between them. What was cut off
// the bevel later leaves it its size, unless that has left such an edge.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"

class MeasuredSize {
 public:
  explicit MeasuredSize(const DimensionParts& parts);  // as the view shows it now. Other kinds of dimensions have none

  // Radii stay on their circle. A length stays on its line; of a rim that was seen edge-on, it may also be the
  // diameter.
  bool IsAsItWasMade(double value) const;
  void Remember(const QORMathPoint2D& measured) const;  // how it was made, and where it ends now

  // The ellipse or other curve that a radius is measured on in place of a circle. Empty: it isn't.
  const MeasuredBend& GetBend() const { return bend_; }

 private:
  const DimensionParts& parts_;
  std::optional<MeasuredShape> shape_;  // none: it can't be told
  MeasuredBend bend_;
};
