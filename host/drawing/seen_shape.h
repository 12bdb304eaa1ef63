// What constraints see of an element in its view.
#pragma once

#include "host/math/math2d.h"
#include "interfaces/types.h"

struct QORSeenShape {
  enum Kind { Nothing, Point, Line, Circle, Curve };
  Kind kind = Nothing;
  QORMathPoint2D place;          // the point, a point of the line, the centre of a circle or ellipse
  QORMathDirection2D direction;  // of a line

  bool isBounded = false;  // these are known
  QORMathPoint2D start, end;
  double length = 0;

  double radius = 0;       // also of a circle or cylinder that is seen as a line; 0: none
  double coneDegrees = 0;  // the whole angle of a cone; 0: it is none
  bool isCylinder = false;
};

// What the element stands for: behind a connector the first element that it points at, of a path the last one. Null
// when that is gone.
QORBaseUnknown_var QORResolveElement(const QORBaseUnknown_var& element);

// Drawn circles and ellipses run counter-clockwise, also once they are mirrored: against the image of their former way.
bool QORRunsAgainstItsImage(const QORBaseUnknown_var& element);

// Elements of a sketch, generated items, and connectors; geometry in space is projected into the view. What is gone has
// no shape.
QORSeenShape QORSeeElement(const QORBaseUnknown_var& element, const QORIView_var& view);

// The bevel of a chamfer, measured from an edge beside it. It runs to the next side of its profile also where something
// else has cut off that end, as long as the part has that side, and no step in front of it.
QORSeenShape QORSeeBevel(const QORBaseUnknown_var& bevel, const QORBaseUnknown_var& edge, const QORIView_var& view);

// The whole ellipse that an element lies on: the centre plus the major axis lies on it, and the ratio is that of the
// minor axis to it. False: it is drawn or shown as something else.
bool QORGetEllipse(const QORBaseUnknown_var& element, QORMathPoint2D& centre, QORMathVector2D& majorAxis,
                   double& ratio);

bool QORIsWhole(const QORBaseUnknown_var& element);  // a full circle, ellipse or cylinder, also outside of any view
