// Keeps the legacy standard of a drawing, by which its older annotations are drawn, in line with the drafting standard.
#pragma once

#include "interfaces/types.h"

class QORAnnotationStandardToolbox {
 public:
  // Puts the legacy standard back to its start, under its name, or, without reinitialize, removes it: the elements of
  // the container stay. The table of fonts follows at its next update, or now.
  static HRESULT ResetAnnotationStandard(QORIAnnotationStandard* standard, unsigned char reinitialize,
                                         unsigned char updateFonts);
};
