// What annotations tell of the part that they are tied to: its number in a balloon, its values in a note. For the
// sources of this folder alone.
#pragma once

#include "host/features/document.h"

// The annotation is tied to a component that shows another part now: what it has told of the former one, it tells of
// the next one, unless another of its leaders still ends at the former. What the next part lacks is lost, until it is
// there.
void QORTellOfNextPart(const QORISpecObject_var& annotation, QORDocument& former, QORDocument& next);
