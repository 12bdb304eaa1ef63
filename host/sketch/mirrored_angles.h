// Angles between lines that are mirrored.
#pragma once

#include "host/runtime/object.h"

// To be told of each line that was mirrored, once it lies at its new place. Mirrored with both of its lines, an angle
// runs the other way round. With only one of them it stays less than half a turn, or more.
void QORMirrorAngles(const QORBaseUnknown_var& line);
