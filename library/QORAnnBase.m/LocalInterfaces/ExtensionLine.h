// Lines that continue an edge up to the annotation that stands beside it.
#pragma once

#include "host/math/math2d.h"
#include "interfaces/annotation.h"

// Where such a line, coming from a point, ends: `gap` in front of the edge that the tie follows. An edge that is curved
// needs one from anywhere beside it, a straight one only from points on its continuation. False: none is needed.
// Point, gap and end are those of the edge's image under the transformation.
bool GetLineEndAtEdge(const QORIDrwAssociativeOrientation_var& tie, const QORMathTransformation2D& transformation,
                      const QORMathPoint2D& from, double gap, QORMathPoint2D& lineEnd);
