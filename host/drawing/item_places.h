// Where places of a generated view lie in the part that an item shows, and where places of the part are seen beside the
// item.
#pragma once

#include <optional>

#include "host/drawing/generated.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"

// The plane of its view, in the axes of the part that the item shows. None: this is another element.
std::optional<QORMathPlane> QORFindPlaneInPart(const QORBaseUnknown_var& item);

// A break shifts the pieces that it leaves of a line. Beside one of them places are told as if the whole line had gone
// along with it: from where the view shows a place, and back. What the break hides is shown at the nearest border.
QORMathPoint2D QORGoAlongWith(const QORBaseUnknown_var& item, const QORMathPoint2D& shown);
QORMathPoint2D QORShowBeside(const QORBaseUnknown_var& item, const QORMathPoint2D& place);

// Where such a place lies in the axes of its part, as deep as what the item shows there, and where a place in the part
// is shown. Other elements take it as it is.
QORMathPoint QORPlaceInPart(const QORBaseUnknown_var& item, const QORMathPoint2D& seen);
QORMathPoint2D QORPlaceInView(const QORBaseUnknown_var& item, const QORMathPoint& inPart);
// Whether breaks or the border of a detail may leave places out, and whether they do so with this one.
bool QORIsInRestrictedView(const QORBaseUnknown_var& item);
bool QORIsLeftOut(const QORBaseUnknown_var& item, const QORMathPoint& inPart);

// How a view lies to what it shows: where its right and its upper side lead there.
struct QORViewInPart {
  QORMathVector right, up;

  QORMathVector GetNormal() const { return Cross(right, up); }
  QORMathVector2D See(const QORMathVector& there) const { return {there * right, there * up}; }  // in the view
  bool operator==(const QORViewInPart&) const = default;
};
QORViewInPart QORFindViewInPart(const QORBaseUnknown_var& item);  // in the axes of the part; zero for other elements
