// What the lines of a section's profile cut.
#pragma once

#include <vector>

#include "host/drawing/elements_2d.h"
#include "host/modeler/geometry.h"

class QORISection;
using QORISection_var = QORVar<QORISection>;

// A line of a section's profile, in space. It cuts a plane of its own across the profile, which is turned into that of
// the view, about the joints between them.
struct QORSectionCut {
  QORBaseUnknown_var line;
  QORMathPoint from, to;
  QORMathTransformation unfolding{};
  bool isReversed = false;  // it was drawn the other way
};
// One after the other, in whatever order and direction they were drawn.
std::vector<QORSectionCut> QORListCuts(const QORISection_var& section);
std::vector<QORSectionCut> QORListCutsBeside(const QORISketchElement_var& line);  // and itself; none for other elements

// Whether a line cuts all that lies beyond its start, or beyond its end: no other one of its profile goes on there.
struct QOROpenEnds {
  bool atStart = false, atEnd = false;
};
QOROpenEnds QORFindOpenEnds(const QORISketchElement_var& line);

// The other lines of its profile that cut a surface so that the view shows it where this one would, such as the side of
// a plate behind a step. The surface is in the axes of a part that stands at that place, and so is the way from what
// the other line cuts to where this one would.
struct QORLikeCut {
  QORISpecObject_var line;
  QORMathTransformation way;
};
std::vector<QORLikeCut> QORListLikeCuts(const QORISketchElement_var& line, const QORSurface_var& surface,
                                        const QORMathTransformation& place);
