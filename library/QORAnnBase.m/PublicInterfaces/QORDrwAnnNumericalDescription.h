// Writes numbers the way a numerical display of a drawing's legacy standard says.
#pragma once

#include "interfaces/text.h"

class QORAnnConfiguration;
class QORIContainer;

// Lengths are written from millimetres, angles from radians. E_FAIL and null: the standard of the drawing's container
// has no display of that name.
HRESULT getAnnNumericalDecription(QORIContainer* container, const QORUnicodeString& name,
                                  const QORAnnConfiguration& configuration,
                                  QORIAnnNumericalDescription_var& description);
