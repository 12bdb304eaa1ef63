/*
 * Measures curves against points, lines, directions and other curves: feet, lengths, nearest
 * places, turning places and crossings. Most functions wrap the curve in a Bounded, which tells
 * lines, circles and ellipses from free-form curves; the former mostly have direct solutions,
 * while the latter are searched with FindRoots between their limits. Candidates are gathered
 * unsorted, with the ends added where a search could miss them, and then sorted or compared by
 * distance. For two curves, samples give the starting pairs that BringTogether refines. Two curves
 * on a plane are crossed by the kernel instead, and the crossings refined here.
 */
#include <ElCLib.hxx>
#include <Extrema_ExtPElC.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAPI_InterCurveCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <algorithm>
#include <cmath>

#include "host/modeler/curves.h"
#include "host/modeler/operators.h"

using kernel::FindRoots;
using kernel::Pnt;
using kernel::Point;
using kernel::Run;
using kernel::TurnInto;

namespace {

// Lengths below this are rounding.
constexpr double rounding = 1e-10;
// A curve and a line closer than this meet, and a place that far beyond the end of a curve counts as its end.
constexpr double contact = 1e-3;

// A kernel curve with its limits, and its kind told once.
struct Bounded {
  // Neither a line nor a radius above 0 means free-form, which includes hyperbolas. The member
  // line is made from curve, so curve has to stay declared ahead of it.
  explicit Bounded(const QORCurve_var& from)
      : curve(from->GetKernel()->GetSpace()),
        low(from->GetLimits().low.value),
        high(from->GetLimits().high.value),
        line(Handle(Geom_Line)::DownCast(curve)) {
    if (const auto circle = Handle(Geom_Circle)::DownCast(curve)) {
      axes = circle->Position();
      major = minor = circle->Radius();
    } else if (const auto ellipse = Handle(Geom_Ellipse)::DownCast(curve)) {
      axes = ellipse->Position();
      major = ellipse->MajorRadius();
      minor = ellipse->MinorRadius();
    }
  }
  bool IsConic() const { return major > 0; }
  bool IsWholeConic() const { return IsConic() && high - low > QOR2PI - rounding; }
  // Moves p onto an end that it slightly overshoots: with limits 0 to 10, 10.0005 becomes 10,
  // while 10.002 is refused. The margin is a length, which suits lines because their parameter is
  // one.
  bool IsWithin(double& p) const {  // of a line
    if (p < low - contact || p > high + contact) return false;
    p = std::clamp(p, low, high);
    return true;
  }

  Handle(Geom_Curve) curve;
  double low, high;
  Handle(Geom_Line) line;
  gp_Ax2 axes;  // of a circle or ellipse with these radii
  double major = 0, minor = 0;
};

// How far the point lies ahead of the place p of the curve, along the tangent there.
double Ahead(const gp_Pnt& point, const Geom_Curve& curve, double p) {
  gp_Pnt at;
  gp_Vec tangent;
  curve.D1(p, at, tangent);
  // Dividing by the speed makes the answer a length, to be held against contact whatever the
  // parameter. It is 0 at a foot, and also at a standstill, where the tangent has no direction.
  const double speed = tangent.Magnitude();
  return speed > 0 ? gp_Vec(at, point).Dot(tangent) / speed : 0;
}

// Adds the ends of the curve that are among the places wanted within the tolerance, and have none of them near.
template <class IsWanted>
void AddEnds(std::vector<double>& places, const Bounded& on, IsWanted isWanted) {
  for (const double end : {on.low, on.high}) {
    const gp_Pnt point = on.curve->Value(end);
    // Nearness is measured in space, not by parameter. On a closed curve the high end thus finds
    // the low end, once that is listed, and is not added again.
    const auto isNear = [&](double place) { return on.curve->Value(place).Distance(point) < 2 * contact; };
    if (isWanted(end) && std::none_of(places.begin(), places.end(), isNear)) places.push_back(end);
  }
}

// Feet of the point by parameter, not sorted.
std::vector<double> FindFeet(const gp_Pnt& point, const Bounded& on) {
  std::vector<double> feet;
  if (!on.line.IsNull()) {
    double foot = ElCLib::Parameter(on.line->Lin(), point);
    if (on.IsWithin(foot)) return {foot};
    return {};
  }
  if (on.IsConic() && on.major == on.minor) {
    const gp_Vec there(on.axes.Location(), point);
    // The height of the point above the plane plays no part. For a circle about the origin and the
    // point (3, 4, 7) the angles are 0.927 and, opposite, -2.214, which is 4.069 within limits of
    // 0 to 2 pi; the first is the nearest place, the second the farthest.
    const double x = there.Dot(on.axes.XDirection()), y = there.Dot(on.axes.YDirection());
    if (std::hypot(x, y) < rounding) return {on.low};  // every place of the circle is as near as any other
    for (double angle : {std::atan2(y, x), std::atan2(-y, -x)})
      if (TurnInto(angle, on.low, on.high)) feet.push_back(angle);
  } else if (on.IsConic()) {
    // Solved over a full turn and brought into the limits afterwards, since these may start below
    // 0 or run past 2 pi. IsDone is asked before the count, which throws when there is no result.
    const Extrema_ExtPElC extrema(point, gp_Elips(on.axes, on.major, on.minor), 1e-12, 0, QOR2PI);
    for (int i = 1; extrema.IsDone() && i <= extrema.NbExt(); ++i)
      if (double foot = extrema.Point(i).Parameter(); TurnInto(foot, on.low, on.high)) feet.push_back(foot);
  } else {
    const auto ahead = [&](double p) { return Ahead(point, *on.curve, p); };
    feet = FindRoots(*on.curve, on.low, on.high, ahead, rounding);
  }
  // Rounding may lose a foot that lies right at an end, so such ends are added. On a whole circle
  // or ellipse the ends are a place like any other.
  if (!on.IsWholeConic())
    AddEnds(feet, on, [&](double end) { return std::abs(Ahead(point, *on.curve, end)) < contact; });
  return feet;
}

// Parameters where the curve meets the unbounded line, not sorted.
std::vector<double> FindMeetings(const Bounded& on, const gp_Lin& line) {
  std::vector<double> met;
  const gp_Vec along(line.Direction());
  // The solutions below tell where a meeting could be; this test drops those where the line passes
  // by at a distance.
  const auto keep = [&](double p) {
    if (line.Distance(on.curve->Value(p)) < contact) met.push_back(p);
  };
  if (!on.line.IsNull()) {
    const gp_Vec own(on.line->Lin().Direction()), across = own.Crossed(along);
    if (across.Magnitude() < QORGetDefaultTolerance().angular) return {};
    // For the x axis from the origin and a line along y through (3, 0, 0), across is z and p is 3.
    // Of skew lines this is the place nearest to the other, and keep refuses it.
    double p = gp_Vec(on.line->Lin().Location(), line.Location()).Crossed(along).Dot(across) / across.SquareMagnitude();
    if (on.IsWithin(p)) keep(p);
  } else if (on.IsConic()) {
    const gp_Vec normal(on.axes.Direction()), toCentre(line.Location(), on.axes.Location());
    const gp_Vec p = gp_Vec(on.axes.XDirection()) * on.major, q = gp_Vec(on.axes.YDirection()) * on.minor;
    const double climb = along.Dot(normal);
    std::vector<double> angles;
    if (std::abs(climb) < QORGetDefaultTolerance().angular) {  // the line lies in the plane, or beside it
      const gp_Vec across = normal.Crossed(along).Normalized();
      // Seen from the line's origin, the place at angle t is toCentre + p cos t + q sin t, and its
      // part along across must vanish. For a radius of 5 about the origin and the line y = 3 that
      // is -3 + 5 sin t = 0, so t is 0.644 or 2.498.
      angles = kernel::SolveTurn(toCentre.Dot(across), p.Dot(across), q.Dot(across), contact);
    } else {
      const gp_Vec there = along * (toCentre.Dot(normal) / climb) - toCentre;  // from the centre to where it pierces
      // Dividing by the squared lengths gives the ellipse's own parameter, which differs from the
      // plain angle at the centre when the radii differ. The pierced point need not lie on the
      // curve, so keep has to decide.
      angles = {std::atan2(there.Dot(q) / q.SquareMagnitude(), there.Dot(p) / p.SquareMagnitude())};
    }
    for (double angle : angles)
      if (TurnInto(angle, on.low, on.high)) keep(angle);
  } else {
    // The distance from the line is smallest where the curve meets it.
    const auto approach = [&](double p) {
      gp_Pnt at;
      gp_Vec tangent;
      on.curve->D1(p, at, tangent);
      const gp_Vec there(line.Location(), at), away = there - along * there.Dot(along);
      const double speed = tangent.Magnitude();
      return speed > 0 ? away.Dot(tangent) / speed : 0;
    };
    for (const double p : FindRoots(*on.curve, on.low, on.high, approach, rounding)) keep(p);
  }
  AddEnds(met, on, [&](double end) { return line.Distance(on.curve->Value(end)) < contact; });
  return met;
}

// A place on each of two curves.
struct Pair {
  double p, q, distance;
  Pair Swapped() const { return {q, p, distance}; }
};

// The place of the curve that is nearest to the point, ends included.
double FindNearest(const gp_Pnt& point, const Bounded& on, double& distance) {
  std::vector<double> places = FindFeet(point, on);
  places.push_back(on.low);
  places.push_back(on.high);
  // Sorting and the margin below settle ties: of two places equally near, the lower parameter
  // wins. Feet that are farthest away are listed too, but lose the comparison.
  std::sort(places.begin(), places.end());
  double nearest = on.low;
  distance = INFINITY;
  for (const double p : places)
    if (const double there = on.curve->Value(p).Distance(point); there < distance - rounding) {
      distance = there;
      nearest = p;
    }
  return nearest;
}

// A place of the first curve with the nearest one of the second.
Pair FromFirst(double p, const Bounded& a, const Bounded& b) {
  Pair pair{p, 0, 0};
  pair.q = FindNearest(a.curve->Value(p), b, pair.distance);
  return pair;
}

// The nearest pair downhill from this one.
Pair BringTogether(const Bounded& a, const Bounded& b, Pair pair) {
  // Newton's method on half the squared distance, with a damping that grows when a step is refused
  // and fades when one succeeds. A step is taken only if it lowers the distance, so the result is
  // no farther apart than the pair given. From 0, about thirteen refusals in a row bring the
  // damping to 1e9 and end the search.
  double damping = 0;
  for (int step = 0; step < 60 && damping < 1e9; ++step) {
    gp_Pnt atP, atQ;
    gp_Vec p1, p2, q1, q2;
    a.curve->D2(pair.p, atP, p1, p2);
    b.curve->D2(pair.q, atQ, q1, q2);
    const gp_Vec gap(atQ, atP);
    const double speedP = p1.SquareMagnitude(), speedQ = q1.SquareMagnitude(), pq = -p1.Dot(q1);
    const double pp = speedP * (1 + damping) + gap.Dot(p2), qq = speedQ * (1 + damping) - gap.Dot(q2);
    const double determinant = pp * qq - pq * pq;
    // The step leads downhill only where the matrix is positive. For parallel lines of unit speed
    // pp = qq = 1 and pq = -1 make the determinant 0, so no step is tried; a damping of 0.001
    // lifts it to about 0.002.
    if (pp > 0 && determinant > 1e-12 * speedP * speedQ) {
      const double slopeP = gap.Dot(p1), slopeQ = -gap.Dot(q1);
      Pair next;
      next.p = std::clamp(pair.p - (qq * slopeP - pq * slopeQ) / determinant, a.low, a.high);
      next.q = std::clamp(pair.q - (pp * slopeQ - pq * slopeP) / determinant, b.low, b.high);
      next.distance = a.curve->Value(next.p).Distance(b.curve->Value(next.q));
      if (next.distance < pair.distance) {
        pair = next;
        damping = damping > 1e-3 ? damping / 10 : 0;
        continue;
      }
      if (damping == 0 && next.distance < pair.distance + rounding) break;  // no lower than here
    }
    damping = std::max(1e-3, 10 * damping);  // a shorter step, straighter downhill
  }
  return pair;
}

std::vector<double> Sample(const Bounded& on) { return kernel::Sample(*on.curve, on.low, on.high); }

// Places of the first curve, each with the nearest one of the second: about the nearest when both are free-form.
std::vector<Pair> Sample(const Bounded& a, const Bounded& b) {
  std::vector<Pair> pairs;
  // A line, circle or ellipse gives the nearest place directly. On a free-form curve that would
  // take a root search for each sample, so samples are compared with samples and the distances are
  // rough.
  if (b.IsConic() || !b.line.IsNull()) {
    for (const double p : Sample(a)) pairs.push_back(FromFirst(p, a, b));
    return pairs;
  }
  const std::vector<double> places = Sample(b);
  std::vector<gp_Pnt> points;
  for (const double q : places) points.push_back(b.curve->Value(q));
  for (const double p : Sample(a)) {
    Pair& pair = pairs.emplace_back(Pair{p, 0, INFINITY});
    const gp_Pnt from = a.curve->Value(p);
    for (std::size_t i = 0; i < points.size(); ++i)
      if (const double there = from.Distance(points[i]); there < pair.distance) pair = {p, places[i], there};
  }
  return pairs;
}

}  // namespace

// -------------------------------------------------------------------------------------------------- Points and curves

std::vector<QORCurveFoot> QORCreateProjection(const QORMathPoint& point, const QORCurve_var& curve,
                                              const QORMathDirection* direction) {
  return Run("QORCreateProjection", [&] {
    std::vector<QORCurveFoot> feet;
    if (!curve) return feet;
    const Bounded on(curve);
    std::vector<double> places =
        direction ? FindMeetings(on, gp_Lin(Pnt(point), kernel::Dir(*direction))) : FindFeet(Pnt(point), on);
    kernel::SortPlaces(places, *on.curve);
    for (const double p : places) feet.push_back({p, on.curve->Value(p).Distance(Pnt(point))});
    return feet;
  });
}

double QORDynCreateMassProperties1D(const QORCurve_var& curve, const QORCrvParam& start, const QORCrvParam& end) {
  return Run("QORDynCreateMassProperties1D", [&] {
    if (!curve) return 0.0;
    const Bounded on(curve);
    // The parameter of a line is a length and that of a circle an angle: a quarter turn at radius
    // 10 gives 1.571 * 10 = 15.71. Start and end may come in either order and are not held to the
    // curve's limits.
    const double turn = std::abs(end.value - start.value);
    if (!on.line.IsNull()) return turn;
    if (on.IsConic() && on.major == on.minor) return turn * on.major;
    if (turn == 0) return 0.0;
    const GeomAdaptor_Curve adaptor(on.curve);
    return std::abs(GCPnts_AbscissaPoint::Length(adaptor, std::min(start.value, end.value),
                                                 std::max(start.value, end.value), 1e-10));
  });
}

int QORCreateDistanceMin(const QORMathPoint& point, const QORCurve_var& curve, double& distance, QORCrvParam& param) {
  return Run("QORCreateDistanceMin", [&] {
    if (!curve) return 0;
    param = FindNearest(Pnt(point), Bounded(curve), distance);
    return 1;
  });
}

int QORCreateDistanceMin(const QORCurve_var& first, const QORCurve_var& second, double& distance, QORCrvParam& onFirst,
                         QORCrvParam& onSecond) {
  return Run("QORCreateDistanceMin", [&] {
    if (!first || !second) return 0;
    const Bounded a(first), b(second);
    // A line may be too long to be sampled, and gives the foot of a point at once.
    if (!a.line.IsNull() && b.line.IsNull()) return QORCreateDistanceMin(second, first, distance, onSecond, onFirst);

    const std::vector<Pair> pairs = Sample(a, b);
    Pair nearest = pairs.front();
    const auto take = [&](const Pair& pair) {
      if (pair.distance < nearest.distance - rounding) nearest = pair;
    };
    for (std::size_t i = 0; i < pairs.size(); ++i) {
      // With sampled distances 5, 3, 4, 2, 6 the second and the fourth are refined, since the
      // lowest sample need not lead to the nearest pair. Equal neighbours both pass, so a flat
      // stretch is not skipped.
      const bool isLowest = (i == 0 || pairs[i].distance <= pairs[i - 1].distance) &&
                            (i + 1 == pairs.size() || pairs[i].distance <= pairs[i + 1].distance);
      if (isLowest) take(BringTogether(a, b, pairs[i]));
    }
    // The descent may settle away from an end that is nearer, so each end is tried with its
    // nearest place on the other curve. Swapped restores the order of first and second.
    for (const double p : {a.low, a.high}) take(FromFirst(p, a, b));
    for (const double q : {b.low, b.high}) take(FromFirst(q, b, a).Swapped());
    onFirst = nearest.p;
    onSecond = nearest.q;
    distance = nearest.distance;
    return 1;
  });
}

QORCurve_var QORCreateWholeCurve(const QORCurve_var& curve) {
  const QORCurve_var whole = QORGeoTemporary::Create(curve, QORMathTransformation());
  // On a circle with limits 5 to 7, GetMaxLimits gives 0 to 7, and SetLimits cuts this to one
  // period, 0 to 2 pi.
  whole->SetLimits(whole->GetMaxLimits());
  return whole;
}

double QORGetTurn(const QORCurve_var& curve) {
  const QORCrvLimits limits = curve->GetLimits();
  return curve->IsClosed() ? limits.high.value - limits.low.value : 0;
}

std::vector<QORMathPoint> QORSampleCurve(const QORCurve_var& curve) {
  std::vector<QORMathPoint> points;
  for (const double place : Sample(Bounded(curve))) points.push_back(curve->EvalPoint(place));
  return points;
}

namespace {

// Where the advance, which is told by a point and the tangent there, changes its sign; ends included.
template <class Advance>
std::vector<QORCrvParam> ListTurns(const QORCurve_var& curve, const Advance& advance) {
  if (!curve) return {};
  const Bounded on(curve);
  const auto advanceAt = [&](double p) {
    gp_Pnt at;
    gp_Vec tangent;
    on.curve->D1(p, at, tangent);
    return advance(at, tangent);
  };
  std::vector<double> places{on.low, on.high};
  // The distance between a straight piece and a line has no greatest value between the ends, so
  // for CreateDeviationLnCrv the ends of a line are enough.
  if (on.line.IsNull())
    for (const double p : FindRoots(*on.curve, on.low, on.high, advanceAt, 0)) places.push_back(p);
  std::sort(places.begin(), places.end());
  return {places.begin(), places.end()};
}

}  // namespace

std::vector<QORCrvParam> QORListTurnsFromLine(const QORMathLine& line, const QORCurve_var& curve) {
  return Run("QORListTurnsFromLine", [&] {
    const gp_Lin axis(Pnt(line.GetOrigin()), kernel::Dir(line.GetDirection()));
    const gp_Vec along(axis.Direction());
    return ListTurns(curve, [&](const gp_Pnt& at, const gp_Vec& tangent) {
      const gp_Vec there(axis.Location(), at);
      // Half the rate at which the squared distance from the axis changes, so its sign flips where
      // the curve is nearest or farthest.
      return (there - along * there.Dot(along)).Dot(tangent);
    });
  });
}

std::vector<QORCrvParam> QORListTurnsAlong(const QORMathDirection& direction, const QORCurve_var& curve) {
  return Run("QORListTurnsAlong", [&] {
    const gp_Vec along = kernel::Vec(direction);
    return ListTurns(curve, [&](const gp_Pnt&, const gp_Vec& tangent) { return along.Dot(tangent); });
  });
}

int CreateDeviationLnCrv(const QORMathLine& line, const QORCurve_var& curve, QORCrvParam& param) {
  // Starts below 0 so that a curve lying on the line still sets param. Without a curve there are
  // no places, param stays as it was and 0 is returned.
  double farthest = -1;
  for (const QORCrvParam& place : QORListTurnsFromLine(line, curve))
    if (const double there = line.DistanceTo(curve->EvalPoint(place)); there > farthest + rounding) {
      farthest = there;
      param = place;
    }
  return farthest >= 0;
}

// Seen from the side, the mouth of a cross hole runs back on itself, and what shows of it starts and ends at a
// standstill. There rounding would decide which way it runs: it is the one that it sets out on, or arrives on.
static gp_Vec FindTangent(const Bounded& on, double place) {
  gp_Pnt at;
  gp_Vec tangent, bend;
  on.curve->D2(place, at, tangent, bend);
  constexpr double standstill = 1e-6;
  const bool isEnd = place == on.low || place == on.high;
  // The span makes both sides scale alike with the parameter. Just before the high end the tangent
  // is about (p - high) * bend with p - high negative, hence the minus sign there.
  if (!isEnd || tangent.Magnitude() > standstill * (on.high - on.low) * bend.Magnitude()) return tangent;
  return place == on.low ? bend : -bend;
}

std::vector<QORMathPoint> QORDynCreateExtractSameTangent(const QORPCurve_var& curve,
                                                         const QORMathDirection& direction) {
  return Run("QORDynCreateExtractSameTangent", [&] {
    std::vector<QORMathPoint> points;
    if (!curve) return points;
    const Bounded on(curve);
    if (!on.line.IsNull()) return points;
    const gp_Vec along = kernel::Vec(direction);
    std::vector<double> places;
    if (on.IsConic()) {
      // The tangent is -a sin t U + b cos t V.
      const double x = along.Dot(on.axes.XDirection()), y = along.Dot(on.axes.YDirection());
      // For a circle and the direction U, x = 1 and y = 0 give -pi / 2 and, half a turn on, pi /
      // 2: the two places where the tangent runs along U.
      for (const double turn : {0.0, QORPI})
        if (double angle = std::atan2(-on.minor * x, on.major * y) + turn; TurnInto(angle, on.low, on.high))
          places.push_back(angle);
    } else {
      // A free-form curve must have a support here. Its normal crossed with the direction is
      // square to the tangents sought, so the slope is 0 where they occur.
      const gp_Vec across = gp_Vec(kernel::Ax3(curve->GetSupport()->GetPlane()).Direction()).Crossed(along);
      const auto slope = [&](double p) {  // the sine between tangent and direction
        const gp_Vec tangent = FindTangent(on, p);
        const double speed = tangent.Magnitude();
        return speed > 0 ? tangent.Dot(across) / speed : 0;
      };
      places = FindRoots(*on.curve, on.low, on.high, slope, 1e-12);
    }
    kernel::SortPlaces(places, *on.curve);
    for (const double p : places) points.push_back(curve->EvalPoint(p));
    return points;
  });
}

// ------------------------------------------------------------------------------------------------------- Intersections

QORIntersection QORCreateIntersection(const QORGeometry_var& curveOrSurface, const QORMathLine& line) {
  return Run("QORCreateIntersection", [&] {
    if (const QORSurface_var surface = curveOrSurface) return kernel::Intersect(*surface, line);
    QORIntersection result;
    const QORCurve_var curve = curveOrSurface;
    if (!curve) return result;
    const Bounded on(curve);
    const gp_Lin with(Pnt(line.GetOrigin()), kernel::Dir(line.GetDirection()));
    // FindMeetings gives nothing for parallel lines, so a line that lies in the other one is told
    // apart first and reported as a segment.
    if (!on.line.IsNull() && with.Distance(on.curve->Value(on.low)) < contact &&
        with.Distance(on.curve->Value(on.high)) < contact && on.high - on.low > contact &&
        with.Direction().IsParallel(on.line->Lin().Direction(), QORGetDefaultTolerance().angular)) {
      result.segments.emplace_back(curve->EvalPoint(on.low), curve->EvalPoint(on.high));
      return result;
    }
    std::vector<double> places = FindMeetings(on, with);
    kernel::SortPlaces(places, *on.curve);
    for (const double p : places) {
      result.params.push_back(p);
      result.points.push_back(curve->EvalPoint(p));
    }
    return result;
  });
}

namespace {

// The same circle to cross another one: the kernel takes many crossings of two circles for overlaps, but none of a
// circle and an ellipse.
Handle(Geom2d_Curve) AsEllipse(const Handle(Geom2d_Circle) & circle) {
  return new Geom2d_Ellipse(circle->Position(), circle->Radius(), circle->Radius());
}

}  // namespace

QORIntersection QORCreateIntersection(const QORPCurve_var& first, const QORPCurve_var& second,
                                      double extremityTolerance) {
  return Run("QORCreateIntersection", [&] {
    QORIntersection result;
    if (!first || !second) return result;
    struct Side {
      explicit Side(const QORPCurve_var& curve)
          : flat(curve->GetKernel()->flat), low(curve->GetLimits().low.value), high(curve->GetLimits().high.value) {}
      Handle(Geom2d_Curve) Trimmed() const { return new Geom2d_TrimmedCurve(flat, low, high); }
      Handle(Geom2d_Curve) flat;
      double low, high;
    };
    const Side a(first);
    Side b(second);
    // The kernel throws when a curve is trimmed to no length, so such a curve ends the search
    // here.
    if (a.high - a.low < rounding || b.high - b.low < rounding) return result;
    // With equal radii on the same axes the ellipse keeps the circle's parameters, so low and high
    // still hold.
    if (const auto circle = Handle(Geom2d_Circle)::DownCast(b.flat); circle && QORPCircle_var(first))
      b.flat = AsEllipse(circle);
    // Only flat coordinates are compared, so the answer has a meaning in space if both curves lie
    // on the same support.
    const Geom2dAPI_InterCurveCurve crossing(a.Trimmed(), b.Trimmed(), extremityTolerance);

    struct Meeting {
      double p;
      QORMathPoint point;
    };
    std::vector<Meeting> meetings;
    for (int i = 1; i <= crossing.NbPoints(); ++i) {
      const IntRes2d_IntersectionPoint& found = crossing.Intersector().Point(i);
      double p = found.ParamOnFirst(), q = found.ParamOnSecond();
      for (int step = 0; step < 4; ++step) {  // to the last digits, unless the two only touch
        gp_Pnt2d atP, atQ;
        gp_Vec2d alongP, alongQ;
        a.flat->D1(p, atP, alongP);
        b.flat->D1(q, atQ, alongQ);
        // Setting atP + dp alongP equal to atQ + dq alongQ and crossing with either tangent gives
        // the two corrections below. Both divide by this value, so near tangency they would shoot
        // off, and the parameters are left as they are.
        const double sine = alongP.Crossed(alongQ);
        if (std::abs(sine) <= 1e-4 * alongP.Magnitude() * alongQ.Magnitude()) break;  // or one of them turns back there
        const gp_Vec2d gap(atP, atQ);
        p += gap.Crossed(alongQ) / sine;
        q += gap.Crossed(alongP) / sine;
      }
      // The refinement may step past an end. From here on q is not needed, as results are places
      // of the first curve.
      p = std::clamp(p, a.low, a.high);
      meetings.push_back({p, first->EvalPoint(p)});
    }
    std::sort(meetings.begin(), meetings.end(), [](const Meeting& x, const Meeting& y) { return x.p < y.p; });
    for (const Meeting& each : meetings) {
      // Compared in space, so the start and end of a closed curve, far apart by parameter, count
      // as one point. The sort above makes the lower parameter the one that stays.
      const bool isRepeated = std::any_of(result.points.begin(), result.points.end(), [&](const QORMathPoint& known) {
        return known.DistanceTo(each.point) < kernelConfusion;
      });
      if (isRepeated) continue;
      result.params.push_back(each.p);
      result.points.push_back(each.point);
    }
    for (int i = 1; i <= crossing.NbSegments(); ++i) {
      const IntRes2d_IntersectionSegment& overlap = crossing.Intersector().Segment(i);
      // An overlap without an end point is taken to run on to the limit of the first curve. The
      // segment then follows that curve's direction, lower parameter first.
      const double start = overlap.HasFirstPoint() ? overlap.FirstPoint().ParamOnFirst() : a.low;
      const double end = overlap.HasLastPoint() ? overlap.LastPoint().ParamOnFirst() : a.high;
      result.segments.emplace_back(first->EvalPoint(std::min(start, end)), first->EvalPoint(std::max(start, end)));
    }
    return result;
  });
}
