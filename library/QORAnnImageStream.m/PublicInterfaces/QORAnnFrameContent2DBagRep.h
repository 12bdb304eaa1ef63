// What stands in the frame of an annotation. It either says how much room it needs, or fits into the room that there
// is.
#pragma once

#include <optional>

#include "host/drawing/representation.h"

class QORAnnFrameContent2DBagRep : public QOR2DBagRep {
  QOR_CLASS(QORAnnFrameContent2DBagRep, QOR2DBagRep, QORImplementation)
 public:
  QORAnnFrameContent2DBagRep() = default;
  QORAnnFrameContent2DBagRep(double neededWidth, double neededHeight) : needed_(Size{neededWidth, neededHeight}) {}

  HRESULT GetNeededWidthAndHeight(double& width, double& height) const;  // S_FALSE, and untouched: it fits itself in
  // Scales the content evenly. S_FALSE, and nothing changes: it needs a size of its own. Content without extent stays.
  HRESULT SetWidthAndHeightToFit(double width, double height);

 private:
  struct Size {
    double width, height;
  };
  std::optional<Size> needed_;
};
