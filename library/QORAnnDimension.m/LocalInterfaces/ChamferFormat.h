// The number formats of a chamfer beside those that its legacy element has.
#pragma once

#include "interfaces/legacy.h"
#include "interfaces/text.h"

// The position of the description and the count of parts for a length or an angle. A format that doesn't suit takes
// over those of the element's value, counted from 1.
void SynchronizeChamferFormat(const QORIDrwDimFormat_var& format, bool isAngle,
                              const QORIAnnotationStandard_var& standard, const QORIYqDimension_var& element,
                              int valueNumber, int& description, int& displayFactor);
