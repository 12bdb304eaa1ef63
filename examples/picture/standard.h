// Gives a drawing the drafting standard of a workshop.
#pragma once

#include "host/drawing/drawing.h"

// From a file with its keywords, such as those of examples/data. Its parent is "ISO" or "ANSI".
HRESULT ImportStandard(const QORISheet_var& sheet, const char* path, const char* parent);
