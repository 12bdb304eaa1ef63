// How far the lines of a section's profile cut.
#pragma once

#include "host/drawing/elements_2d.h"

// Whether a line cuts all that lies beyond its start, or beyond its end: no other one of its profile goes on there.
struct QOROpenEnds {
  bool atStart = false, atEnd = false;
};
QOROpenEnds QORFindOpenEnds(const QORISketchElement_var& line);
