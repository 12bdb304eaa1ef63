// Plans without a part: curves that share their points, and the sizes that drive them.
#pragma once

#include <cmath>

#include "host/drawing/constraints.h"
#include "host/features/fields.h"
#include "host/knowledge/parameter.h"
#include "host/standard/enums.h"
#include "tests/scene.h"

// Of length 1, counter-clockwise from the x axis.
inline QORMathVector2D Towards(double radians) { return {std::cos(radians), std::sin(radians)}; }

// Corners come first: a curve is built from the places its points have at that moment, and Share
// or ShareCentre then writes those points into its fields, so that curves meeting in a corner
// refer to the same element. Drive puts a size on them; after SetValue, Read and At show where the
// plan has gone.
struct PlanScene : Scene {
  using Element = QORISpecObject_var;

  Element Point(const QORMathPoint2D& place) const { return QORI2DWFFactory_var(view)->CreatePoint(&place.x); }
  Element Join(const Element& start, const Element& end) const { return Share(Line(At(start), At(end)), start, end); }
  // Counter-clockwise.
  Element Arc(const Element& start, const Element& end, const QORMathPoint2D& centre) const {
    const QORMathVector2D first = At(start) - centre, last = At(end) - centre;
    // The end angle is added to the start angle and not taken from the x axis again, so an arc
    // across that axis doesn't end before it begins: from 330 degrees and 60 further gives 390,
    // not 30.
    const double from = QORMathVector2D(1, 0).GetOrientedAngleTo(first), to = from + first.GetOrientedAngleTo(last);
    // The start alone gives the radius, and of the end just the direction counts: the centre has
    // to be equally far from both.
    return Share(QORI2DWFFactory_var(view)->CreateCircle(&centre.x, first.Norm(), from, to), start, end);
  }
  // About a point that others may share.
  Element Arc(const Element& start, const Element& end, const Element& centre) const {
    return ShareCentre(Arc(start, end, At(centre)), centre);
  }
  Element Spline(const Element& start, const QORMathPoint2D& through, const Element& end) const {
    const QORMathPoint2D places[] = {At(start), through, At(end)};
    return Share(QORI2DWFFactory_var(view)->CreateSpline(std::size(places), &places[0].x), start, end);
  }
  Element Hole(const Element& centre, double radius) const { return ShareCentre(Circle(At(centre), radius), centre); }
  Element Mark(const Element& curve, const QORMathPoint2D& place) const {  // a point that keeps its place there
    return QORI2DWFFactory_var(view)->CreatePointOnCurve(curve, &place.x);
  }
  // That was made as one, unlike a plain line.
  Element CentreLine(const QORMathPoint2D& start, const QORMathPoint2D& end) const {
    const Element line = Add("DrwCenterLine");
    QORFields(line).SetReals("Data", {start.x, start.y, end.x, end.y});
    return line;
  }
  static void Fix(const Element& element) { QORSketchServices::SetFixed(element, 1); }

  // With the value that it has now.
  QORICst_var Drive(int kind, const Element& first, const Element& second = {},
                    const QORBaseUnknown_var& axis = {}) const {
    // Closed by a null entry; without a second element its own entry is null already.
    const QORBaseUnknown_var elements[] = {first, second, nullptr};
    return QORI2DConstraintFactory_var(view)->Create(kind, elements, nullptr, nullptr, axis);
  }
  // May differ from the number last given to SetValue, where the plan doesn't follow it.
  static double Get(const QORICst_var& constraint) {
    return QORIParmAsStored_var(constraint->GetParameter())->GetStoredValue();
  }

  static double Read(const Element& element, int i) { return QORFields(element).GetReals("Data")[i]; }
  // The first two numbers are the start of a line but the centre of an arc, whose radius is the
  // third.
  static QORMathPoint2D At(const Element& element) { return {Read(element, 0), Read(element, 1)}; }
  static QORMathVector2D GetSpan(const Element& line) {
    return QORMathPoint2D(Read(line, 2), Read(line, 3)) - At(line);
  }

 private:
  static Element Share(const Element& curve, const Element& start, const Element& end) {
    QORFields(curve).SetObject("StartPoint", start);
    QORFields(curve).SetObject("EndPoint", end);
    return curve;
  }
  static Element ShareCentre(const Element& circle, const Element& centre) {
    QORFields(circle).SetObject("Center", centre);
    return circle;
  }
};
