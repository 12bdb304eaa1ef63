/*
 * Scales the content evenly to fit a given size, unless a needed size is set. In that case the
 * needed size is reported, and fitting is declined with S_FALSE.
 */
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnFrameContent2DBagRep.h"

#include <algorithm>

HRESULT QORAnnFrameContent2DBagRep::GetNeededWidthAndHeight(double& width, double& height) const {
  if (!needed_) return S_FALSE;
  width = needed_->width;
  height = needed_->height;
  return S_OK;
}

HRESULT QORAnnFrameContent2DBagRep::SetWidthAndHeightToFit(double width, double height) {
  if (needed_) return S_FALSE;
  const QOR2DBoundingBox box = GetBoundingElement();
  const double contentWidth = box.xmax - box.xmin, contentHeight = box.ymax - box.ymin;
  // Empty or flat content would divide by zero, so its matrix is left as it is.
  if (contentWidth <= QOREpsilon || contentHeight <= QOREpsilon) return S_OK;
  // The smaller ratio fits both ways: content of 10 by 20 in a space of 40 by 40 has the ratios 4
  // and 2, so it becomes 20 by 40.
  const auto scale = static_cast<float>(std::min(width / contentWidth, height / contentHeight));
  SetMatrix({{scale, 0}, {0, scale}, {0, 0}});
  return S_OK;
}
