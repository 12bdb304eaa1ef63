// Services for the texts of annotations.
#pragma once

#include "interfaces/types.h"

class QORTextBasicServices {
 public:
  // ---- What annotations are tied to

  // The foot of the point on the element; E_FAIL for an element without 2D geometry.
  static HRESULT GetPointForAssocPos(QORBaseUnknown* element, const QORMathPoint2D& point, QORMathPoint2D& start);

  // Whether the second annotation depends on the first: 0 no, 1 yes, and in mode 1 also 2: the first on the second.
  // Mode 0 looks at positions, orientations and leaders, 1 and 2 only at positions and orientations.
  static int IsLinkedWithAssocElt(QORBaseUnknown* first, QORBaseUnknown* second, int mode);

  // Lets a copied annotation draw itself anew. S_FALSE: it had no legacy element yet.
  static HRESULT AdjustForCopy(QORISpecObject_var element);
};
