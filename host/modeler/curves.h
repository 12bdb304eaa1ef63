// Work on kernel curves that several operators share. For the sources of this folder alone.
#pragma once

#include <functional>
#include <vector>

#include "host/modeler/kernel.h"
#include "host/modeler/operators.h"

namespace kernel {

// A stretch of a curve in space, run from start to end; against the curve's own sense when end is the lower one.
struct Piece {
  Handle(Geom_Curve) curve;
  double start, end;

  gp_Pnt Value(double share) const { return curve->Value(start + share * (end - start)); }  // 0 start, 1 end
  Piece Reversed() const { return {curve, end, start}; }
};

// A curve with its limits, low below high. No curve: nothing was found.
struct Stretch {
  Handle(Geom_Curve) curve;
  double low = 0, high = 0;
};
struct FlatStretch {
  Handle(Geom2d_Curve) curve;
  double low = 0, high = 0;
};

// The line, circle or ellipse along which pieces run that follow each other end to end, in the sense of the first.
// Pieces shorter than the tolerance together give a line of length 0.
Stretch Recognise(std::vector<Piece> pieces, double tolerance);

// Where the points run along the circle, counter-clockwise about the normal. No curve: they don't.
Stretch FindArc(const std::vector<gp_Pnt>& points, const gp_Pnt& centre, const gp_Dir& normal, double radius,
                double tolerance);

// The same pieces as one spline; no curve when the kernel cannot join them.
Stretch Compose(std::vector<Piece> pieces);

// The curve as seen at right angles to the plane, in its coordinates. Conics run counter-clockwise.
FlatStretch ProjectOnPlane(const Stretch& curve, const gp_Ax3& plane);

// A smooth curve through the points, or null when there are too few or two neighbours coincide.
Handle(Geom_Curve) Interpolate(std::vector<gp_Pnt> points, bool closed);

// From a point to the centre of the circle through it and two others, given from that point.
gp_Vec ToCentre(const gp_Vec& second, const gp_Vec& third);

// The angles t at which a + b cos t + c sin t is 0: none, two, or one when the sum only reaches 0 there. That it may
// miss by the tolerance.
std::vector<double> SolveTurn(double a, double b, double c, double tolerance);

// Places along the curve from low to high, ends included, close enough together that no bend or wave of it falls
// between two of them: several from each knot to the next, where a spline is as smooth as a polynomial.
std::vector<double> Sample(const Geom_Curve& curve, double low, double high);
std::vector<double> Sample(const Geom2d_Curve& curve, double low, double high);

// Parameters between low and high, ascending, where the function is 0 or changes its sign. Of a stretch where it stays
// 0 the two ends. Meant for functions of a free-form curve.
std::vector<double> FindRoots(const Geom_Curve& curve, double low, double high,
                              const std::function<double(double)>& function, double zero);

// Sorts places on the curve. The same place counts once, also at the two ends of a closed curve.
void SortPlaces(std::vector<double>& places, const Geom_Curve& curve);

// Whole turns are added to or taken from the angle until it lies between the limits, if it can. False when it cannot.
bool TurnInto(double& radians, double low, double high);

// The turn from start to end, counter-clockwise: at most a whole one, and a whole one when they are equal.
QORCrvLimits Turn(double start, double end);

// A surface with an unbounded line.
QORIntersection Intersect(const QORSurface& surface, const QORMathLine& line);

}  // namespace kernel
