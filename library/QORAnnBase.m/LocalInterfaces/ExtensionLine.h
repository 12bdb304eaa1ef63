// Lines that continue an edge up to the annotation that stands beside it.
#pragma once

#include "host/math/math2d.h"

// Where such a line, coming from a point, ends: `gap` in front of the edge. An edge that is curved needs one from
// anywhere, a straight one only from points on its continuation. False: none is needed.
bool GetLineEndAtEdge(const QORMathPoint2D& start, const QORMathPoint2D& end, bool isCurved, const QORMathPoint2D& from,
                      double gap, QORMathPoint2D& lineEnd);
