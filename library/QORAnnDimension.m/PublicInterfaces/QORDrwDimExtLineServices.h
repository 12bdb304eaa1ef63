// Services of extension lines for those who draw them.
#pragma once

#include "interfaces/dimension_line.h"

class QORDrwDimExtLineServices {
 public:
  // Where the left and the right line are interrupted: x and y of both ends of each interruption, in order along the
  // line. S_FALSE: one of the lines has no length.
  static HRESULT GetExtensionLineInterruptions(QORIDrwDimExtensionLine* extensionLine, int& leftCount,
                                               QORRawColldouble& left, int& rightCount, QORRawColldouble& right);
};
