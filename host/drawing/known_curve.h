// What is kept of a place on a curve, or beside it, to find the same place again once the curve lies otherwise: how it
// ran then, and which part of it.
#pragma once

#include <optional>
#include <utility>

#include "host/drawing/item_places.h"

// A straight line, or the axes in which a way from one of the points of any element is kept: their x and y.
struct QORKnownLine {
  QORMathVector along;  // which way it runs, as QORFindSense tells it
  QORMathVector left;   // what lies on its left, in the axes that QORFindViewOfCurve tells

  static QORKnownLine Find(const QORBaseUnknown_var& line);  // as it lies now
};

// From where an arc runs counter-clockwise, as its centre sees it. The radius of an ellipse is the larger one. None: it
// is whole.
struct QORKnownSweep {
  static QORKnownSweep Find(const QORBaseUnknown_var& curve);  // as it lies now
  // A bulge has become a hollow since, or the other way round: the centre lies on the other side.
  bool BulgesElsewhere(const QORKnownSweep& now) const;
  // Mirrors it over the line between its ends, and takes a place of it along.
  void TurnOver(double& radiansOfPlace);

  double start = 0, radians = 0, radius = 0;
};

// A circle or an ellipse, or an arc of one.
struct QORKnownArc {
  QORViewInPart view;  // as QORFindViewOfCurve tells it
  bool isBeside;       // the place is beside the arc, and not beyond its ends
  QORKnownSweep sweep;

  // The same place of an edge that may have become larger since, or gone elsewhere, in the axes of the part. None: it
  // is seen as an arc, but is none in space, or the view looked at it from its edge.
  std::optional<QORMathPoint> FindOnRim(const QORBaseUnknown_var& edge, double radians, double offset) const;
};

// Where the tie was put on a free curve, or beside it. It stays there when the curve is cut off, or goes on beyond its
// former end. Once it has become another curve, its places are as far from both ends as before, in proportion.
struct QORPlaceAlong {
  static QORPlaceAlong Find(const QORBaseUnknown_var& curve, double parameter, double offset);
  // The view has turned: these are its former directions, as they are seen now.
  void Turn(const QORMathVector2D& right, const QORMathVector2D& up);
  bool IsAtEnd() const;
  bool RunsBack(const QORBaseUnknown_var& curve) const;  // it starts where it ended when the place was found
  // On the curve as it is now. False: it is closed.
  bool FindOn(const QORBaseUnknown_var& curve, double& parameterNow, double& offsetNow) const;

  double share = 0;       // of the curve's length that lies before it
  double offset = 0;      // to the left
  QORMathVector2D chord;  // from the first end to the last. Zero: the curve was closed
  QORMathPoint foot;      // in the part
};

// Any other curve.
struct QORKnownCurve {
  QORViewInPart view;
  // Its parameters, which the modeler may count anew: first where it started when the place was found.
  std::pair<double, double> ends;
  QORPlaceAlong place;
};

// What a way from the middle of a curve has become, now that the curve has turned in its view. None: it can't be told
// yet, as of a free curve that is seen aslant now.
std::optional<QORMathVector2D> QORTurnAlong(const QORViewInPart& before, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way);

// The same for the angle at which the centre of a round curve sees a place.
std::optional<double> QORTurnAngle(const QORViewInPart& before, const QORBaseUnknown_var& curve, double radians);
