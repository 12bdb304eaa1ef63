// Elements of a sketch as those see them who move them. For the sources of the host alone.
#pragma once

#include <vector>

#include "host/features/feature.h"
#include "host/features/fields.h"
#include "host/math/math2d.h"

// All numbers of an element stand in its attribute "Data":
//   point          x, y
//   line           start, end
//   axis           point, direction
//   circle         centre, radius, start and end angle
//   ellipse        centre, major axis, ratio, start and end angle
//   spline         its points
inline std::vector<double> QORDataOf(const QORBaseUnknown* element) { return QORFields(element).GetReals("Data"); }
inline QORMathPoint2D QORPointOf(const std::vector<double>& data, std::size_t i) {  // the i-th pair; (0, 0) outside
  return data.size() >= 2 * i + 2 ? QORMathPoint2D(&data[2 * i]) : QORMathPoint2D();
}

// The same after a motion.
std::vector<double> QORTransformElementData(const QORBaseUnknown& element, std::vector<double> data,
                                            const QORMathTransformation2D& t);

// Takes along what is tied to a place on an arc or a spline that a typed value has turned, bent or stretched since it
// had these numbers: the place is kept as an angle from the right of the view, or as a way along the spline.
void QORFollowBend(const QORBaseUnknown_var& curve, const std::vector<double>& before);

// An element of a sketch that is no axis.
bool QORIsDrawnElement(const QORBaseUnknown_var& element);
bool QORIsFreeElement(const QORBaseUnknown_var& element);  // and not fixed
