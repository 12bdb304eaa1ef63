/*
 * Solves for angles and roots along curves, projects curves onto a plane, and turns a chain of
 * pieces into one curve. Recognise and Compose both first align the pieces end to end. Recognise
 * then fits a line, a circle and an ellipse to sampled points, while Compose joins the pieces into
 * one spline. A Stretch is a curve with its low and high parameter, and one with a null curve
 * means that nothing was found. Sample places its points between the knots of a spline, and both
 * the root search and the recognition rely on that density.
 */
#include "host/modeler/curves.h"

#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <algorithm>
#include <cmath>
#include <math_Householder.hxx>

#include "host/modeler/rims.h"

namespace kernel {

// Moves the angle by whole turns to its first place at or above low, then tells whether that is
// still within high. With low 3 and high 4, an angle of -3 becomes 3.283 and fits. On failure the
// angle stays moved, so callers shouldn't go on using it as it was.
bool TurnInto(double& angle, double low, double high) {
  constexpr double tolerance = 1e-9;
  angle += std::ceil((low - tolerance - angle) / QOR2PI) * QOR2PI;
  if (angle > high + tolerance) return false;
  // An angle that is out by no more than the tolerance lands exactly on the limit.
  angle = std::clamp(angle, low, high);
  return true;
}

// An end at or before the start goes on by whole turns until it lies beyond it: from 5 to 1 gives
// 5 to 7.283. Equal angles give a full turn, and nothing gets longer than one.
QORCrvLimits Turn(double start, double end) {
  if (end <= start) end += std::floor((start - end) / QOR2PI + 1) * QOR2PI;
  return {start, std::min(end, start + QOR2PI)};
}

// --------------------------------------------------------------------------------------------------------------- Roots

std::vector<double> SolveTurn(double a, double b, double c, double tolerance) {
  // Solves a + b cos t + c sin t = 0 by writing it as reach * cos(t - middle) = -a. For a = -1, b
  // = 2, c = 0 the middle is 0 and half is pi/3, so the roots are -pi/3 and pi/3. They aren't
  // brought into any particular turn.
  constexpr double rounding = 1e-10;
  const double reach = std::hypot(b, c);
  // Without b and c there is no angle to solve for, even if a is zero too. An a that exceeds the
  // reach by up to the tolerance still counts as touching, and the clamp below keeps acos defined
  // for it.
  if (reach < rounding || std::abs(a) > reach + tolerance) return {};
  const double middle = std::atan2(c, b), half = std::acos(std::clamp(-a / reach, -1.0, 1.0));
  // Where the two roots all but coincide, at the top or the bottom of the wave, they are given as
  // one.
  if (half * reach < rounding || (M_PI - half) * reach < rounding) return {middle + half};
  return {middle - half, middle + half};
}

namespace {

// Cuts low to high at the knots and each span into equal steps, both limits included. A line has
// one span and gets 64 steps; a cubic with 10 spans gets max(12, 6) = 12 steps in each.
template <class Spline, class Curve>
std::vector<double> SampleBetweenKnots(const Curve& curve, double low, double high) {
  std::vector<double> knots{low};
  int degree = 1;
  if (const auto* spline = dynamic_cast<const Spline*>(&curve)) {
    degree = spline->Degree();
    const double period = spline->IsPeriodic() ? spline->Period() : 0;
    // The knots of a periodic spline are also laid out one period before and one after, as a
    // stretch may run across the seam. Other splines go through once, without a shift.
    for (int turn = -1; turn <= (period > 0 ? 1 : -1); ++turn)
      for (int i = 1; i <= spline->NbKnots(); ++i) {
        const double knot = spline->Knot(i) + (period > 0 ? turn * period : 0);
        // Keeps the knots strictly ascending, so the seam knot, which ends one period and starts
        // the next, isn't taken twice and no span is empty.
        if (knot > knots.back() && knot < high) knots.push_back(knot);
      }
  }
  knots.push_back(high);
  constexpr int fewest = 64;
  const int steps = std::max(4 * degree, fewest / static_cast<int>(knots.size() - 1));
  std::vector<double> places{low};
  for (std::size_t k = 1; k < knots.size(); ++k)
    for (int i = 1; i <= steps; ++i)
      places.push_back(i == steps ? knots[k] : knots[k - 1] + (knots[k] - knots[k - 1]) * i / steps);
  return places;
}

}  // namespace

std::vector<double> Sample(const Geom_Curve& curve, double low, double high) {
  return SampleBetweenKnots<Geom_BSplineCurve>(curve, low, high);
}

std::vector<double> Sample(const Geom2d_Curve& curve, double low, double high) {
  return SampleBetweenKnots<Geom2d_BSplineCurve>(curve, low, high);
}

// Gives the roots in ascending order. Samples within zero of a root form a stretch, reported by
// its first and last place, or once if it is a single sample. Elsewhere a change of sign between
// neighbouring samples is narrowed down.
std::vector<double> FindRoots(const Geom_Curve& curve, double low, double high,
                              const std::function<double(double)>& function, double zero) {
  std::vector<double> roots;
  double previous = low, previousValue = function(low), stretchEnd = low;
  bool inStretch = std::abs(previousValue) <= zero;
  if (inStretch) roots.push_back(low);
  for (const double here : Sample(curve, low, high)) {
    if (here == low) continue;
    const double value = function(here);
    if (std::abs(value) <= zero) {
      if (!inStretch) roots.push_back(here);
      inStretch = true;
      stretchEnd = here;
    } else {
      // A change of sign across a stretch isn't searched for again below, because the stretch
      // already stands for that root.
      if (inStretch && stretchEnd > roots.back()) roots.push_back(stretchEnd);
      if (!inStretch && std::signbit(value) != std::signbit(previousValue)) {
        double a = previous, b = here;
        // Halves until no number lies between a and b. The place a keeps the sign of the previous
        // sample, so the root given is the last one before the change.
        for (double middle = (a + b) / 2; middle > a && middle < b; middle = (a + b) / 2)
          (std::signbit(function(middle)) == std::signbit(previousValue) ? a : b) = middle;
        roots.push_back(a);
      }
      inStretch = false;
    }
    previous = here;
    previousValue = value;
  }
  if (inStretch && stretchEnd > roots.back()) roots.push_back(stretchEnd);
  return roots;
}

// Compares places by their points, not their parameters, so that the seam of a closed curve counts
// once: 0, pi and 2 pi on a circle leave 0 and pi.
void SortPlaces(std::vector<double>& places, const Geom_Curve& curve) {
  std::sort(places.begin(), places.end());
  const auto isSame = [&](double a, double b) { return curve.Value(a).Distance(curve.Value(b)) < 1e-10; };
  places.erase(std::unique(places.begin(), places.end(), isSame), places.end());
  if (places.size() > 1 && isSame(places.front(), places.back())) places.pop_back();
}

// For a and b leading from one point to two others, gives the way from that point to the centre of
// the circle through all three. With a = (2, 0, 0) and b = (0, 2, 0) it is (1, 1, 0). Parallel
// vectors would divide by zero, so callers must rule them out first.
gp_Vec ToCentre(const gp_Vec& a, const gp_Vec& b) {
  const gp_Vec normal = a.Crossed(b);
  return (b * a.SquareMagnitude() - a * b.SquareMagnitude()).Crossed(normal) / (2 * normal.SquareMagnitude());
}

// ------------------------------------------------------------------------------------------------------------- Splines

Handle(Geom_Curve) Interpolate(std::vector<gp_Pnt> points, bool closed) {
  // A periodic interpolation closes by itself, so the start must not be repeated at the end.
  if (closed && points.size() > 1 && points.front().Distance(points.back()) < kernelConfusion) points.pop_back();
  if (points.size() < (closed ? 3 : 2)) return {};
  const Handle(TColgp_HArray1OfPnt) through = new TColgp_HArray1OfPnt(1, static_cast<int>(points.size()));
  for (std::size_t i = 0; i < points.size(); ++i) {
    // Neighbours that coincide leave no direction or parameter step between them; the result is
    // null, as with too few points.
    if (i > 0 && points[i].Distance(points[i - 1]) < kernelConfusion) return {};
    through->SetValue(static_cast<int>(i) + 1, points[i]);
  }
  GeomAPI_Interpolate interpolation(through, closed, kernelConfusion);
  interpolation.Perform();
  if (!interpolation.IsDone()) return {};
  return Handle(Geom_Curve)(interpolation.Curve());
}

// A spline comes back whole, not cut to low and high, and its caller must go on using those
// limits. Other curves are trimmed first, so the result covers just the stretch. Offset curves are
// approximated to 1e-9.
static Handle(Geom_BSplineCurve) AsSpline(const Stretch& curve) {
  if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve.curve)) return spline;
  const Handle(Geom_TrimmedCurve) trimmed = new Geom_TrimmedCurve(curve.curve, curve.low, curve.high);
  if (curve.curve->IsKind(STANDARD_TYPE(Geom_OffsetCurve)))
    return GeomConvert_ApproxCurve(trimmed, 1e-9, GeomAbs_C2, 1000, 9).Curve();
  return GeomConvert::CurveToBSplineCurve(trimmed);
}

// ---------------------------------------------------------------------------------------------------------- Projection

namespace {

FlatStretch FlatLine(const gp_Pnt2d& start, const gp_Pnt2d& end) {
  const gp_Vec2d along(start, end);
  const double length = along.Magnitude();
  // A direction can't be made from a null vector, so a point becomes a line in any direction with
  // no length.
  if (length < kernelConfusion) return {new Geom2d_Line(start, gp_Dir2d(1, 0)), 0, 0};
  return {new Geom2d_Line(start, gp_Dir2d(along)), 0, length};
}

// The curve c + p cos t + q sin t for t between low and high.
FlatStretch FlatConic(const gp_Pnt2d& c, gp_Vec2d p, gp_Vec2d q, double low, double high) {
  // Turned by the right angle, the two conjugate radii are the axes.
  const double difference = p.SquareMagnitude() - q.SquareMagnitude(), product = 2 * p.Dot(q);
  // Makes the test for a circle independent of its size.
  const double size = p.SquareMagnitude() + q.SquareMagnitude();
  const bool isCircle = std::hypot(difference, product) < 1e-12 * size;
  if (!isCircle) {
    // The squared distance from c varies with cos 2t and sin 2t, and this is the t where it is
    // greatest. For p = (1, 0) and q = (0, 2) the turn is pi/2, p becomes (0, 2), and a range from
    // 0 to pi/2 becomes -pi/2 to 0.
    const double turn = std::atan2(product, difference) / 2;
    const gp_Vec2d major = p * std::cos(turn) + q * std::sin(turn);
    q = q * std::cos(turn) - p * std::sin(turn);
    p = major;
    low -= turn;
    high -= turn;
  }
  const double major = p.Magnitude(), minor = q.Magnitude();
  if (minor < kernelConfusion) {  // seen edge-on
    // The curve then runs back and forth along p by cos t. Its extent comes from the two ends, and
    // from the turning points at 0 and pi if the range passes them.
    double least = std::min(std::cos(low), std::cos(high)), most = std::max(std::cos(low), std::cos(high));
    double front = 0, back = M_PI;
    if (TurnInto(front, low, high)) most = 1;
    if (TurnInto(back, low, high)) least = -1;
    // Keeps the line running the way from the start to the end. A range from 0 to 3 pi/2 gives the
    // line from p to -p, although the curve itself ends at c.
    if (std::cos(high) < std::cos(low)) std::swap(least, most);
    return FlatLine(c.Translated(p * least), c.Translated(p * most));
  }
  // Flat circles and ellipses run counter-clockwise, so t is replaced by -t. The low end of the
  // result then shows the high end of the original curve.
  if (p.Crossed(q) < 0) {  // seen from its back
    std::swap(low, high);
    low = -low;
    high = -high;
  }
  const double axisAngle = std::atan2(p.Y(), p.X());
  if (isCircle) {  // the angles of a circle count from the u direction
    low += axisAngle;
    high += axisAngle;
  }
  // Brings low into the first turn: -pi/2 to 0 becomes 3 pi/2 to 2 pi. The small addition keeps a
  // low just under 0 from jumping to a whole turn.
  const double turns = std::floor((low + 1e-12) / QOR2PI) * QOR2PI;
  low -= turns;
  high -= turns;
  if (isCircle) return {new Geom2d_Circle(gp_Ax2d(c, gp_Dir2d(1, 0)), major), low, high};
  return {new Geom2d_Ellipse(gp_Ax2d(c, gp_Dir2d(p)), major, minor), low, high};
}

}  // namespace

FlatStretch ProjectOnPlane(const Stretch& curve, const gp_Ax3& plane) {
  const gp_Vec u = plane.XDirection(), v = plane.YDirection();
  const auto flatVector = [&](const gp_Vec& x) { return gp_Vec2d(x.Dot(u), x.Dot(v)); };
  const auto flatPoint = [&](const gp_Pnt& x) { return gp_Pnt2d(flatVector(gp_Vec(plane.Location(), x)).XY()); };

  if (const auto line = Handle(Geom_Line)::DownCast(curve.curve)) {
    const gp_Vec2d along = flatVector(line->Position().Direction());
    // The flat direction is made a unit vector, so the parameters shrink instead: at 60 degrees to
    // the plane, 0 to 10 becomes 0 to 5.
    const double shrink = along.Magnitude();
    if (shrink < 1e-9 || shrink * (curve.high - curve.low) < kernelConfusion) {  // seen end-on
      const gp_Pnt2d start = flatPoint(curve.curve->Value(curve.low));
      return FlatLine(start, start);
    }
    const Handle(Geom2d_Curve) flat = new Geom2d_Line(flatPoint(line->Position().Location()), gp_Dir2d(along));
    return {flat, shrink * curve.low, shrink * curve.high};
  }
  if (const auto circle = Handle(Geom_Circle)::DownCast(curve.curve)) {
    const gp_Ax2& axes = circle->Position();
    return FlatConic(flatPoint(axes.Location()), flatVector(axes.XDirection()) * circle->Radius(),
                     flatVector(axes.YDirection()) * circle->Radius(), curve.low, curve.high);
  }
  if (const auto ellipse = Handle(Geom_Ellipse)::DownCast(curve.curve)) {
    const gp_Ax2& axes = ellipse->Position();
    return FlatConic(flatPoint(axes.Location()), flatVector(axes.XDirection()) * ellipse->MajorRadius(),
                     flatVector(axes.YDirection()) * ellipse->MinorRadius(), curve.low, curve.high);
  }

  // The poles of a spline project like its points.
  const Handle(Geom_BSplineCurve) spline = AsSpline(curve);
  TColgp_Array1OfPnt2d poles(1, spline->NbPoles());
  TColStd_Array1OfReal weights(1, spline->NbPoles());
  for (int i = 1; i <= spline->NbPoles(); ++i) {
    poles(i) = flatPoint(spline->Pole(i));
    weights(i) = spline->Weight(i);
  }
  // An original spline keeps the limits of the stretch, whereas a converted one was trimmed to
  // them and is used from end to end.
  const bool isSame = spline == curve.curve;
  return {new Geom2d_BSplineCurve(poles, weights, spline->Knots(), spline->Multiplicities(), spline->Degree(),
                                  spline->IsPeriodic()),
          isSame ? curve.low : spline->FirstParameter(), isSame ? curve.high : spline->LastParameter()};
}

// --------------------------------------------------------------------------------------------------------- Recognition

namespace {

using Points = std::vector<gp_Pnt>;

// How far the points turn, told by where each of them stands on the conic: from the start to the end, and the least and
// the most on the way. Less than half a turn lies between neighbours.
struct Swing {
  // Least and most begin at the start point, so least is at most 0 and most at least 0.
  double total = 0, least = 0, most = 0;
};
Swing SwingOf(const Points& points, const std::function<double(const gp_Pnt&)>& angleOf) {
  Swing swing;
  for (std::size_t i = 1; i < points.size(); ++i) {
    // The remainder takes the short way across the seam of atan2: from 3.1 to -3.1 is a step of
    // 0.083, not -6.2.
    swing.total += std::remainder(angleOf(points[i]) - angleOf(points[i - 1]), QOR2PI);
    swing.least = std::min(swing.least, swing.total);
    swing.most = std::max(swing.most, swing.total);
  }
  return swing;
}

// Takes the chord as the line and asks that the points keep to it and between its ends. A closed
// curve has no chord and gives a null curve.
Stretch AlongLine(const Points& points, double tolerance) {
  const gp_Vec chord(points.front(), points.back());
  const double length = chord.Magnitude();
  if (length < tolerance) return {};
  const gp_Vec along = chord / length;
  for (const gp_Pnt& point : points) {
    const gp_Vec there(points.front(), point);
    const double at = there.Dot(along);
    if (at < -tolerance || at > length + tolerance || (there - along * at).Magnitude() > tolerance) return {};
  }
  return {new Geom_Line(points.front(), gp_Dir(along)), 0, length};
}

// The conic through the points, when they keep to it. Axes: the conic's own plane and major direction.
Stretch AlongConic(const Points& points, const Handle(Geom_Conic) & conic, double major, double minor,
                   double tolerance) {
  const gp_Ax2& axes = conic->Position();
  const auto angleOf = [&](const gp_Pnt& point) {
    const gp_Vec there(axes.Location(), point);
    return std::atan2(there.Dot(axes.YDirection()) / minor, there.Dot(axes.XDirection()) / major);
  };
  for (const gp_Pnt& point : points)
    if (conic->Value(angleOf(point)).Distance(point) > tolerance) return {};
  const double start = angleOf(points.front());
  const Swing swing = SwingOf(points, angleOf);
  // A curve that runs back and forth on the conic covers all that it passes.
  const double slack = tolerance / minor;
  // The slack is the tolerance as an angle on the smaller radius, so noise doesn't count as
  // turning back. Points that go from 0 to pi/2 and back to pi/4 cover 0 to pi/2, not 0 to pi/4.
  const bool turnsBack = swing.least < -slack || swing.most > swing.total + slack;
  const double low = turnsBack ? swing.least : 0, high = turnsBack ? swing.most : swing.total;
  // More than one turn is refused, except for a rounding excess, which the next line cuts off.
  if (high <= low || high - low > QOR2PI + 1e-6) return {};
  return {Handle(Geom_Curve)(conic), start + low, start + std::min(high, low + QOR2PI)};
}

}  // namespace

// From the start point on, so that the circle starts at 0.
Stretch FindArc(const std::vector<gp_Pnt>& points, const gp_Pnt& centre, const gp_Dir& normal, double radius,
                double tolerance) {
  // The first point must not lie on the centre, since it gives the direction of angle 0. The
  // normal decides which way the angles grow.
  const gp_Ax2 axes(centre, normal, gp_Dir(gp_Vec(centre, points.front())));
  return AlongConic(points, new Geom_Circle(axes, radius), radius, radius, tolerance);
}

namespace {

Stretch AlongCircle(const Points& points, double tolerance) {
  // With the start, the two points that span the widest triangle, in the sense of the curve.
  const auto farthest = [&](const auto& distance) {
    return std::max_element(points.begin(), points.end(),
                            [&](const gp_Pnt& x, const gp_Pnt& y) { return distance(x) < distance(y); });
  };
  const gp_Pnt& start = points.front();
  const auto second = farthest([&](const gp_Pnt& point) { return point.SquareDistance(start); });
  const auto third = farthest(
      [&](const gp_Pnt& point) { return gp_Vec(start, *second).Crossed(gp_Vec(start, point)).SquareMagnitude(); });
  // Iterators compare by their order along the curve, so a comes before b and the curve runs
  // counter-clockwise about the normal.
  const gp_Vec a(start, *std::min(second, third)), b(start, *std::max(second, third)), normal = a.Crossed(b);
  // Points on a line or all in one place span no triangle, and ToCentre would divide by zero.
  if (normal.Magnitude() <= 1e-12 * b.SquareMagnitude()) return {};
  const gp_Vec toCentre = ToCentre(a, b);
  return FindArc(points, start.Translated(toCentre), normal, toCentre.Magnitude(), tolerance);
}

Stretch AlongEllipse(const Points& points, double tolerance) {
  // The plane of the points, seen from where they run counter-clockwise.
  gp_XYZ middle(0, 0, 0);
  for (const gp_Pnt& point : points) middle += point.XYZ() / points.size();
  gp_Vec normal(0, 0, 0);
  double size = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const gp_Vec here(points[i].XYZ() - middle), next(points[(i + 1) % points.size()].XYZ() - middle);
    // The sum is twice the area enclosed, as a vector. It points to the side from which the points
    // run counter-clockwise, and vanishes for a straight run.
    normal += here.Crossed(next);
    size = std::max(size, here.Magnitude());
  }
  if (normal.Magnitude() < 1e-12 * size * size) return {};
  const gp_Ax2 axes(middle, gp_Dir(normal));

  // k (x² - y²) + b xy + d x + e y + f = -(x² + y²), which every ellipse fulfils, in coordinates of the size 1.
  const int count = static_cast<int>(points.size());
  math_Matrix equations(1, count, 1, 5);
  math_Vector sums(1, count), unknowns(1, 5);
  for (int i = 1; i <= count; ++i) {
    const gp_Vec there(axes.Location(), points[i - 1]);
    const double x = there.Dot(axes.XDirection()) / size, y = there.Dot(axes.YDirection()) / size;
    const double row[5] = {x * x - y * y, x * y, x, y, 1};
    for (int k = 0; k < 5; ++k) equations(i, k + 1) = row[k];
    sums(i) = -(x * x + y * y);
  }
  // Least squares over all the points; Recognise passes at least 25 for the five unknowns.
  const math_Householder solver(equations, sums, 1e-20);
  if (!solver.IsDone()) return {};
  solver.Value(unknowns);
  // Back to a x² + 2b xy + c y² + 2d x + 2e y + f = 0, with a + c = 2. Half axes of 1 and 0.5 give
  // a = 0.4 and c = 1.6.
  const double a = 1 + unknowns(1), b = unknowns(2) / 2, c = 1 - unknowns(1), d = unknowns(3) / 2, e = unknowns(4) / 2;
  const double determinant = a * c - b * b;
  // Parabolas and hyperbolas have no positive determinant.
  if (determinant <= 1e-12) return {};
  const double x = (b * e - c * d) / determinant, y = (b * d - a * e) / determinant;
  // Seen from the centre (x, y) the linear terms vanish, and a x² + 2b xy + c y² = level remains.
  // In the example level is 0.4 and spread 0.6, so the axes are sqrt(0.4 / 0.4) = 1 and sqrt(0.4 /
  // 1.6) = 0.5.
  const double level = -(unknowns(5) + d * x + e * y);
  const double spread = std::hypot(a - c, 2 * b) / 2, mean = (a + c) / 2;
  if (level <= 0 || mean <= spread) return {};
  const double major = size * std::sqrt(level / (mean - spread)), minor = size * std::sqrt(level / (mean + spread));
  const double turn = std::atan2(2 * b, a - c) / 2 + M_PI / 2;  // of the axis with the smaller factor
  const gp_Vec u = axes.XDirection(), v = axes.YDirection();
  const gp_Ax2 found(axes.Location().Translated((u * x + v * y) * size), axes.Direction(),
                     gp_Dir(u * std::cos(turn) + v * std::sin(turn)));
  // The fit looks only at coordinates in the plane, so points that stand off it are found out
  // here.
  return AlongConic(points, new Geom_Ellipse(found, major, minor), major, minor, tolerance);
}

bool IsCanonic(const Handle(Geom_Curve) & curve) {
  return curve->IsKind(STANDARD_TYPE(Geom_Line)) || curve->IsKind(STANDARD_TYPE(Geom_Circle)) ||
         curve->IsKind(STANDARD_TYPE(Geom_Ellipse));
}

// Turns pieces round where needed, so that each starts where the one before it ends.
void Align(std::vector<Piece>& pieces) {
  const auto gap = [](const gp_Pnt& from, const Piece& to) {
    return std::min(from.Distance(to.Value(0)), from.Distance(to.Value(1)));
  };
  // The first piece has no predecessor and is judged by the second. The margin leaves it as it is
  // on a tie, as with two halves of a circle.
  if (pieces.size() > 1 && gap(pieces[0].Value(0), pieces[1]) < gap(pieces[0].Value(1), pieces[1]) - kernelConfusion)
    pieces[0] = pieces[0].Reversed();
  // Each piece is compared with the one before as already turned, so this must run forwards. The
  // pieces have to come in their order along the chain.
  for (std::size_t i = 1; i < pieces.size(); ++i) {
    const gp_Pnt end = pieces[i - 1].Value(1);
    if (end.Distance(pieces[i].Value(1)) < end.Distance(pieces[i].Value(0)) - kernelConfusion)
      pieces[i] = pieces[i].Reversed();
  }
}

}  // namespace

Stretch Recognise(std::vector<Piece> pieces, double tolerance) {
  if (pieces.empty()) return {};
  Align(pieces);
  constexpr int steps = 24;
  // The evenly spaced points find the curve; all holds the denser samples between knots that must
  // confirm it.
  Points points{pieces[0].Value(0)}, all = points;
  for (const Piece& piece : pieces) {
    for (int i = 1; i <= steps; ++i) points.push_back(piece.Value(double(i) / steps));
    std::vector<double> places =
        Sample(*piece.curve, std::min(piece.start, piece.end), std::max(piece.start, piece.end));
    // Sample needs ascending limits, so a piece that runs backwards has its places turned round to
    // keep the order along the chain.
    if (piece.end < piece.start) std::ranges::reverse(places);
    for (const double place : places) all.push_back(piece.curve->Value(place));
  }
  const auto isAtStart = [&](const gp_Pnt& point) { return point.Distance(points[0]) < tolerance; };
  if (std::ranges::all_of(all, isAtStart)) return {new Geom_Line(points[0], gp_Dir(1, 0, 0)), 0, 0};
  // A single line, circle or ellipse is kept exactly instead of being fitted. If it runs
  // backwards, the curve is reversed so that low stays below high: 5 to 2 on a line becomes -5 to
  // -2.
  if (pieces.size() == 1 && IsCanonic(pieces[0].curve)) {
    const Piece& piece = pieces[0];
    if (piece.start <= piece.end) return {piece.curve, piece.start, piece.end};
    return {piece.curve->Reversed(), piece.curve->ReversedParameter(piece.start),
            piece.curve->ReversedParameter(piece.end)};
  }
  // A short piece of a rim lies near some circle in space, which is none of the part.
  const auto isRim = [](const Piece& piece) { return dynamic_cast<const RimSpline*>(piece.curve.get()); };
  if (std::ranges::any_of(pieces, isRim)) return {};
  // Between the points that it was made from, a free-form circle is less exact, while waves are no part of it.
  const double roughly = std::max(tolerance, QORGetDefaultTolerance().length);
  // The simplest kind comes first, since a circle would pass as an ellipse as well. The dense
  // samples get a fit of their own, to the rougher tolerance, and only decide whether the first
  // fit stands.
  for (const auto along : {AlongLine, AlongCircle, AlongEllipse})
    if (const Stretch found = along(points, tolerance); !found.curve.IsNull() && !along(all, roughly).curve.IsNull())
      return found;
  return {};
}

Stretch Compose(std::vector<Piece> pieces) {
  Align(pieces);
  GeomConvert_CompCurveToBSplineCurve together;
  for (const Piece& piece : pieces) {
    // The trimmed curve is made with ascending limits and reversed afterwards, so that it still
    // runs from the start to the end of the piece.
    const Handle(Geom_TrimmedCurve) part =
        new Geom_TrimmedCurve(piece.curve, std::min(piece.start, piece.end), std::max(piece.start, piece.end));
    if (piece.end < piece.start) part->Reverse();
    // The last argument appends a piece that touches both ends, as the last one of a loop does,
    // after the others. A gap beyond the tolerance gives a null curve.
    if (!together.Add(part, QORGetDefaultTolerance().length, true)) return {};
  }
  const Handle(Geom_BSplineCurve) curve = together.BSplineCurve();
  // Any cylinders found for the pieces stay with the spline as a RimSpline, the type by which
  // Recognise later declines to fit it.
  const std::vector<gp_Cylinder> cylinders = GetSharedCylinders(pieces);
  return {cylinders.empty() ? Handle(Geom_Curve)(curve) : new RimSpline(*curve, cylinders), curve->FirstParameter(),
          curve->LastParameter()};
}

}  // namespace kernel
