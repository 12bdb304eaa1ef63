// The plane in which a dimension shows its true size: it holds the measured elements, and faces the view as far as they
// leave it free.
#pragma once

#include "host/math/math3d.h"
#include "host/runtime/object.h"

class QORAnnConfiguration;

// Elements are vertices, edges and round faces of a part, or the items of a generated view that show such. The
// transformations, which may be null, tell where the part of an element stands; they don't count for items, which know
// that. The plane is untouched unless the answer is a success.
//
// E_FAIL: no plane holds the elements, or too many do, as for two parts of one line.
class QORAnnGeomServices {
 public:
  static HRESULT GetRefPlane(const QORMathPlane& viewPlane, QORBaseUnknown* first, QORBaseUnknown* second,
                             const QORAnnConfiguration& configuration, QORMathPlane& plane);
  // Here cones count too, and items don't. Without a second element that of the first.
  static HRESULT GetRefPlane(const QORMathPlane& viewPlane, QORBaseUnknown* first,
                             const QORMathTransformation* firstPlace, QORBaseUnknown* second,
                             const QORMathTransformation* secondPlace, const QORAnnConfiguration& configuration,
                             QORMathPlane& plane);
  // Planar and spherical faces have one too. S_FALSE, and untouched: a free-form edge that lies in no plane.
  static HRESULT GetRefPlane(const QORMathPlane& viewPlane, QORBaseUnknown* element, const QORMathTransformation* place,
                             const QORAnnConfiguration& configuration, QORMathPlane& plane);
};
