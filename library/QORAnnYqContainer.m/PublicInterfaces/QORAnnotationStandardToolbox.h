// Keeps the legacy standard of a drawing, by which its older annotations are drawn, in line with the drafting standard.
#pragma once

#include "interfaces/types.h"

class QORAnnotationStandardToolbox {
 public:
  // S_OK: the parameters of dimensions agree; E_FAIL: one doesn't, or the two descend from different standards. The
  // descriptions of numbers and tolerances aren't looked at.
  static HRESULT CheckAnnotationStandard(QORIAnnotationStandard* standard, QORIDftStandard* draftingStandard);
  // Takes over what dimensions need: parameters and descriptions. E_FAIL: some of it can't be taken over; the rest is.
  static HRESULT UpgradeAnnotationStandard(QORIAnnotationStandard* standard, QORIDftStandard* draftingStandard);
  // The same for the drawing that the element, or container, belongs to.
  static HRESULT UpgradeYqAnnotationStandard(QORBaseUnknown* element);

  // Without its fonts. A failure leaves the target as it is.
  static HRESULT CopyAnnotationStandard(QORIAnnotationStandard* source, QORIAnnotationStandard* target);
  // Puts the legacy standard back to its start, under its name, or, without reinitialize, removes it: the elements of
  // the container stay. The table of fonts follows at its next update, or now.
  static HRESULT ResetAnnotationStandard(QORIAnnotationStandard* standard, unsigned char reinitialize,
                                         unsigned char updateFonts);
  static HRESULT ResetYqAnnotationStandard(QORBaseUnknown* element, unsigned char reinitialize,
                                           unsigned char updateFonts);
};
