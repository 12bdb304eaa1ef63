// Replaces one colour by another on an annotation.
#pragma once

#include "interfaces/annotation.h"

class QORAnnSubstituteColorAdapter : public QORImplements<QORI2DSubstituteColor> {
 public:
  HRESULT SubstituteColor(unsigned oldRed, unsigned oldGreen, unsigned oldBlue, unsigned, unsigned, unsigned newRed,
                          unsigned newGreen, unsigned newBlue) override;
};
