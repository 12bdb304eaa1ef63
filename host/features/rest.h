#pragma once

#include "host/features/spec_object.h"

// The feature and its parts keep no extensions that they can make again (see QORDropIdleExtensions). For whoever has
// finished one and knows that nobody works on it.
void QORLetRest(const QORBaseUnknown_var& feature);
