// The axes about which an annotation is mirrored on its own.
#pragma once

#include "host/math/math2d.h"
#include "interfaces/public.h"

class QOREDftMirroringAxis : public QORImplements<QORIDftMirroringAxis> {
  QOR_CLASS(QOREDftMirroringAxis, QORBaseUnknown, QORCodeExtension, "DrwAnnotationComponent")

 public:
  // The middle lines of the text's box. A member of a group has none of its own.
  HRESULT GetMirroringAxes(double axis1[4], double axis2[4], QORMathPoint2D& centre) override;
};
