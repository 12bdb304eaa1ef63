// Texts of 2D details that show values of what the detail is placed on.
#pragma once

#include "host/runtime/object.h"

class QORAnnTextTemplateServices {
 public:
  // Links the texts of an instance of a detail to the target, and lets them show its values. S_FALSE: not all of them.
  static HRESULT SolveLinkTextsInDitto(const QORBaseUnknown_var& ditto, const QORBaseUnknown_var& target);
};
