// Whether lines and directions of a drawing are the same.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/base.h"

class QORAnnConfiguration;

class QORAnnMathToolbox {
 public:
  // S_FALSE: they differ. Two lines are the same when they coincide and the points that give them, at the parameters 0
  // and 1, lie within reach of each other. A line without length is the same as none. E_FAIL: annotations of that
  // configuration do not know it yet.
  static HRESULT AreIdenticalLines(const QORMathLine2D& a, const QORMathLine2D& b,
                                   const QORAnnConfiguration& configuration);

  // In either sense, measured by the cosine or, in any other mode, by the angle.
  enum ParallelMode { ByCosine = 1, ByAngle = 2 };
  static bool AreVectorsParallel(const QORMathVector2D& u, const QORMathVector2D& v, int mode);
};
