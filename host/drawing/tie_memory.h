// What a tie remembers of the element that it follows: how that lay when the tie found its place there. Once it lies
// otherwise, the tie looks for the same place again. The field "Sense" keeps one of these, by the kind of the element.
#pragma once

#include <optional>

#include "host/drawing/items.h"

// A straight line.
struct QORKnownLine {
  QORMathVector along;  // which way it runs, as QORFindSense tells it
  QORMathVector left;   // what lies on its left, in the axes that QORFindViewOfCurve tells

  static QORKnownLine Find(const QORBaseUnknown_var& line);       // as it lies now
  static std::optional<QORKnownLine> Read(const QORFields& tie);  // none: it has found no place on a line yet
  void Keep(const QORFields& tie) const;
};

// A circle or an ellipse, or an arc of one.
struct QORKnownArc {
  QORViewInPart view;  // as QORFindViewOfCurve tells it
  bool isBeside;       // the place is beside the arc, and not beyond its ends

  static std::optional<QORKnownArc> Read(const QORFields& tie);
  void Keep(const QORFields& tie) const;
  bool operator==(const QORKnownArc&) const = default;
};

// Any other curve.
struct QORKnownCurve {
  QORViewInPart view;
  double low, high;  // its parameters, which the modeler may count anew

  static std::optional<QORKnownCurve> Read(const QORFields& tie);
  void Keep(const QORFields& tie) const;
  bool operator==(const QORKnownCurve&) const = default;
};

// What a way from the middle of a curve has become, now that the curve has turned in its view. None: it can't be told
// yet, as of one that is seen aslant now. A full circle looks the same, and everything stays where it is.
std::optional<QORMathVector2D> QORTurnAlong(const QORViewInPart& before, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way);

// How the view lay in the axes of the part when the tie was placed last. None: it never was.
std::optional<QORViewInPart> QORReadView(const QORFields& tie);
void QORKeepView(const QORFields& tie, const QORViewInPart& view);
