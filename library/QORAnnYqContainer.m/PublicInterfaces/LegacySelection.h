#pragma once

#include "host/runtime/base.h"

// What a selection code of the legacy engine means, as one number for each kind of element: 2, 200 and 202, 31 and 32,
// 41 to 43; for all others the kind alone.
QOR_EXPORT int DecodeAnndSelection(int code);
