// Replaces one colour by another on an annotation, whose colour has no alpha.
#pragma once

#include "interfaces/annotation.h"

class QORAnnSubstituteColorAdapter : public QORImplements<QORI2DSubstituteColor> {
 public:
  HRESULT SubstituteColor(unsigned oldRed, unsigned oldGreen, unsigned oldBlue, unsigned, unsigned newRed,
                          unsigned newGreen, unsigned newBlue, unsigned) override;
};
