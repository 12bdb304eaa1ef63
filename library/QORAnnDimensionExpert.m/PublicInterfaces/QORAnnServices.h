// Questions of the geometry analysis that everything around dimensions asks.
#pragma once

#include "host/drawing/enums.h"
#include "host/runtime/object.h"

class QORMathTransformation;

class QORAnnServices {
 public:
  static HRESULT IsTransfoIdentity(const QORMathTransformation* transformation);  // S_OK = it is, within the tolerance

  // What a constraint (QORCstKind) stands for, and how many elements it joins. Where the constraint doesn't tell, the
  // type of the dimension does.
  static QORDrwDimType GetDimType(int constraintKind);
  static int GetExpectedNbParents(int constraintKind, QORDrwDimType type);

  static int IsIDMxxx2DElt(const QORBaseUnknown_var& element);  // 1 for an element of a sketch or view
};
