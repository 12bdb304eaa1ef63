// What copies know of the place of their originals, as long as they have none of their own.
#pragma once

#include "host/features/associations.h"

// Tells each copy without father the one of its original: QORClipboard::GetFatherOfOriginal. So an annotation finds the
// view in whose scale it was drawn.
void QORKeepFathers(const QORBaseUnknown_Associations& copies);
