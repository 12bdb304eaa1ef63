#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <ElCLib.hxx>
#include <Extrema_ExtPElC.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAPI_InterCurveCurve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_OffsetCurve.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <TopoDS_Edge.hxx>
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
  const double speed = tangent.Magnitude();
  return speed > 0 ? gp_Vec(at, point).Dot(tangent) / speed : 0;
}

// Adds the ends of the curve that are among the places wanted within the tolerance, and have none of them near.
template <class IsWanted>
void AddEnds(std::vector<double>& places, const Bounded& on, IsWanted isWanted) {
  for (const double end : {on.low, on.high}) {
    const gp_Pnt point = on.curve->Value(end);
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
    const double x = there.Dot(on.axes.XDirection()), y = there.Dot(on.axes.YDirection());
    if (std::hypot(x, y) < rounding) return {on.low};  // every place of the circle is as near as any other
    for (double angle : {std::atan2(y, x), std::atan2(-y, -x)})
      if (TurnInto(angle, on.low, on.high)) feet.push_back(angle);
  } else if (on.IsConic()) {
    const Extrema_ExtPElC extrema(point, gp_Elips(on.axes, on.major, on.minor), 1e-12, 0, QOR2PI);
    for (int i = 1; extrema.IsDone() && i <= extrema.NbExt(); ++i)
      if (double foot = extrema.Point(i).Parameter(); TurnInto(foot, on.low, on.high)) feet.push_back(foot);
  } else {
    const auto ahead = [&](double p) { return Ahead(point, *on.curve, p); };
    feet = FindRoots(*on.curve, on.low, on.high, ahead, rounding);
  }
  if (!on.IsWholeConic())
    AddEnds(feet, on, [&](double end) { return std::abs(Ahead(point, *on.curve, end)) < contact; });
  return feet;
}

// Parameters where the curve meets the unbounded line, not sorted.
std::vector<double> FindMeetings(const Bounded& on, const gp_Lin& line) {
  std::vector<double> met;
  const gp_Vec along(line.Direction());
  const auto keep = [&](double p) {
    if (line.Distance(on.curve->Value(p)) < contact) met.push_back(p);
  };
  if (!on.line.IsNull()) {
    const gp_Vec own(on.line->Lin().Direction()), across = own.Crossed(along);
    if (across.Magnitude() < QORGetDefaultTolerance().angular) return {};
    double p = gp_Vec(on.line->Lin().Location(), line.Location()).Crossed(along).Dot(across) / across.SquareMagnitude();
    if (on.IsWithin(p)) keep(p);
  } else if (on.IsConic()) {
    const gp_Vec normal(on.axes.Direction()), toCentre(line.Location(), on.axes.Location());
    const gp_Vec p = gp_Vec(on.axes.XDirection()) * on.major, q = gp_Vec(on.axes.YDirection()) * on.minor;
    const double climb = along.Dot(normal);
    std::vector<double> angles;
    if (std::abs(climb) < QORGetDefaultTolerance().angular) {  // the line lies in the plane, or beside it
      const gp_Vec across = normal.Crossed(along).Normalized();
      angles = kernel::SolveTurn(toCentre.Dot(across), p.Dot(across), q.Dot(across), contact);
    } else {
      const gp_Vec there = along * (toCentre.Dot(normal) / climb) - toCentre;  // from the centre to where it pierces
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
};
Pair PairAt(const Bounded& a, const Bounded& b, double p, double q) {
  return {p, q, a.curve->Value(p).Distance(b.curve->Value(q))};
}

// The place of the curve that is nearest to the point, ends included.
double FindNearest(const gp_Pnt& point, const Bounded& on) {
  std::vector<double> places = FindFeet(point, on);
  places.push_back(on.low);
  places.push_back(on.high);
  std::sort(places.begin(), places.end());
  double nearest = on.low, distance = INFINITY;
  for (const double p : places)
    if (const double there = on.curve->Value(p).Distance(point); there < distance - rounding) {
      distance = there;
      nearest = p;
    }
  return nearest;
}

// Brings out the last digits of two places that are nearly the nearest.
Pair BringTogether(const Bounded& a, const Bounded& b, Pair at) {
  for (int step = 0; step < 6; ++step) {
    gp_Pnt atP, atQ;
    gp_Vec p1, p2, q1, q2;
    a.curve->D2(at.p, atP, p1, p2);
    b.curve->D2(at.q, atQ, q1, q2);
    const gp_Vec gap(atQ, atP);
    const double pp = p1.SquareMagnitude() + gap.Dot(p2), qq = q1.SquareMagnitude() - gap.Dot(q2), pq = -p1.Dot(q1);
    const double determinant = pp * qq - pq * pq;
    if (determinant < 1e-9 * p1.SquareMagnitude() * q1.SquareMagnitude()) break;  // parallel there
    const double slopeP = gap.Dot(p1), slopeQ = -gap.Dot(q1);
    const double nextP = at.p - (qq * slopeP - pq * slopeQ) / determinant;
    const double nextQ = at.q - (pp * slopeQ - pq * slopeP) / determinant;
    if (nextP < a.low || nextP > a.high || nextQ < b.low || nextQ > b.high) break;  // an end is the nearest place
    // The farthest places attract the steps just as well.
    const Pair next = PairAt(a, b, nextP, nextQ);
    if (next.distance > at.distance + rounding) break;
    at = next;
  }
  return at;
}

// The kernel misses the nearest places of some curves: this looks all along the first one, and follows each valley
// down.
Pair FindNearestPair(const Bounded& a, const Bounded& b) {
  constexpr int samples = 64;
  std::vector<Pair> along;
  for (int i = 0; i <= samples; ++i) {
    const double p = a.low + (a.high - a.low) * i / samples;
    along.push_back(PairAt(a, b, p, FindNearest(a.curve->Value(p), b)));
  }
  Pair best = along[0];
  for (int i = 0; i <= samples; ++i) {
    Pair here = along[i];
    if ((i > 0 && along[i - 1].distance < here.distance) || (i < samples && along[i + 1].distance < here.distance))
      continue;
    for (int turn = 0; turn < 8; ++turn) {  // from one curve to the other and back
      here.p = FindNearest(b.curve->Value(here.q), a);
      here.q = FindNearest(a.curve->Value(here.p), b);
    }
    here = BringTogether(a, b, PairAt(a, b, here.p, here.q));
    if (here.distance < best.distance) best = here;
  }
  return best;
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
    const Bounded on(curve);
    param = FindNearest(Pnt(point), on);
    distance = on.curve->Value(param.value).Distance(Pnt(point));
    return 1;
  });
}

int QORCreateDistanceMin(const QORCurve_var& first, const QORCurve_var& second, double& distance, QORCrvParam& onFirst,
                         QORCrvParam& onSecond) {
  return Run("QORCreateDistanceMin", [&] {
    if (!first || !second) return 0;
    const Bounded a(first), b(second);
    // The kernel has no edge for a curve of length 0.
    BRepBuilderAPI_MakeEdge edgeA(a.curve, a.low, a.high), edgeB(b.curve, b.low, b.high);
    if (!edgeA.IsDone()) {
      onFirst = a.low;
      return QORCreateDistanceMin(first->EvalPoint(a.low), second, distance, onSecond);
    }
    if (!edgeB.IsDone()) {
      onSecond = b.low;
      return QORCreateDistanceMin(second->EvalPoint(b.low), first, distance, onFirst);
    }
    const BRepExtrema_DistShapeShape extrema(edgeA.Edge(), edgeB.Edge());
    Pair nearest{a.low, b.low, INFINITY};
    if (extrema.IsDone() && extrema.NbSolution() > 0) {
      const double p = FindNearest(extrema.PointOnShape1(1), a), q = FindNearest(extrema.PointOnShape2(1), b);
      nearest = BringTogether(a, b, PairAt(a, b, p, q));
    }
    if (a.line.IsNull() || b.line.IsNull()) {
      const bool alongSecond = !a.line.IsNull();
      Pair found = alongSecond ? FindNearestPair(b, a) : FindNearestPair(a, b);
      if (alongSecond) std::swap(found.p, found.q);
      if (found.distance < nearest.distance - rounding) nearest = found;
    }
    onFirst = nearest.p;
    onSecond = nearest.q;
    distance = nearest.distance;
    if (!std::isfinite(distance)) return 0;
    return 1;
  });
}

int CreateDeviationLnCrv(const QORMathLine& line, const QORCurve_var& curve, QORCrvParam& param) {
  return Run("CreateDeviationLnCrv", [&] {
    if (!curve) return 0;
    const Bounded on(curve);
    const gp_Lin axis(Pnt(line.GetOrigin()), kernel::Dir(line.GetDirection()));
    const gp_Vec along(axis.Direction());
    const auto retreat = [&](double p) {
      gp_Pnt at;
      gp_Vec tangent;
      on.curve->D1(p, at, tangent);
      const gp_Vec there(axis.Location(), at);
      return (there - along * there.Dot(along)).Dot(tangent);
    };
    std::vector<double> places{on.low, on.high};
    if (on.line.IsNull())
      for (const double p : FindRoots(*on.curve, on.low, on.high, retreat, 0)) places.push_back(p);
    std::sort(places.begin(), places.end());
    double farthest = -1;
    for (const double p : places)
      if (const double there = axis.Distance(on.curve->Value(p)); there > farthest + rounding) {
        farthest = there;
        param = p;
      }
    return 1;
  });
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
      for (const double turn : {0.0, QORPI})
        if (double angle = std::atan2(-on.minor * x, on.major * y) + turn; TurnInto(angle, on.low, on.high))
          places.push_back(angle);
    } else {
      const gp_Vec across = gp_Vec(kernel::Ax3(curve->GetSupport()->GetPlane()).Direction()).Crossed(along);
      const auto slope = [&](double p) {  // the sine between tangent and direction
        gp_Pnt at;
        gp_Vec tangent;
        on.curve->D1(p, at, tangent);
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
    const Side a(first), b(second);
    if (a.high - a.low < rounding || b.high - b.low < rounding) return result;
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
        const double sine = alongP.Crossed(alongQ);
        if (std::abs(sine) < 1e-4 * alongP.Magnitude() * alongQ.Magnitude()) break;
        const gp_Vec2d gap(atP, atQ);
        p += gap.Crossed(alongQ) / sine;
        q += gap.Crossed(alongP) / sine;
      }
      p = std::clamp(p, a.low, a.high);
      meetings.push_back({p, first->EvalPoint(p)});
    }
    std::sort(meetings.begin(), meetings.end(), [](const Meeting& x, const Meeting& y) { return x.p < y.p; });
    for (const Meeting& each : meetings) {
      const bool isRepeated = std::any_of(result.points.begin(), result.points.end(), [&](const QORMathPoint& known) {
        return known.DistanceTo(each.point) < kernelConfusion;
      });
      if (isRepeated) continue;
      result.params.push_back(each.p);
      result.points.push_back(each.point);
    }
    for (int i = 1; i <= crossing.NbSegments(); ++i) {
      const IntRes2d_IntersectionSegment& overlap = crossing.Intersector().Segment(i);
      const double start = overlap.HasFirstPoint() ? overlap.FirstPoint().ParamOnFirst() : a.low;
      const double end = overlap.HasLastPoint() ? overlap.LastPoint().ParamOnFirst() : a.high;
      result.segments.emplace_back(first->EvalPoint(std::min(start, end)), first->EvalPoint(std::max(start, end)));
    }
    return result;
  });
}

// ---------------------------------------------------------------------------------------------------------- New curves

int QORCreateProjection(const QORGeoFactory_var& target, const QORCurve_var& curve, const QORMathPlane& plane,
                        QORListValQORBaseUnknown_var& curves) {
  return Run("QORCreateProjection", [&] {
    if (!QORModelerLife::IsOpen(target) || !curve) return 0;
    const Bounded from(curve);
    const kernel::FlatStretch flat = kernel::ProjectOnPlane({from.curve, from.low, from.high}, kernel::Ax3(plane));
    const QORPlane_var support = QORModelerLife::Settle(QORModelerLife::GetHome(target), kernel::NewPlane(plane));
    curves.Append(QORModelerLife::Keep(target, kernel::NewPCurve(flat.curve, support, {flat.low, flat.high})));
    return 1;
  });
}

namespace {

// True while 1 + offset x curvature stays positive: the parallel then runs in the curve's sense everywhere.
bool CanOffset(const Geom2d_Curve& curve, double low, double high, double offset) {
  if (!curve.IsCN(1)) return false;
  constexpr int samples = 1000;
  for (int i = 0; i <= samples; ++i) {
    gp_Pnt2d at;
    gp_Vec2d d1, d2;
    curve.D2(low + (high - low) * i / samples, at, d1, d2);
    const double speed = d1.Magnitude();
    if (speed == 0 || 1 + offset * d1.Crossed(d2) / (speed * speed * speed) <= 0) return false;
  }
  return true;
}

}  // namespace

QORPCurve_var QORCreateParallel(const QORGeoFactory_var& target, const QORPCurve_var& curve, double offset) {
  return Run("QORCreateParallel", [&]() -> QORPCurve_var {
    if (!QORModelerLife::IsOpen(target) || !curve) return nullptr;
    const Handle(Geom2d_Curve)& flat = curve->GetKernel()->flat;
    const QORCrvLimits limits = curve->GetLimits();
    Handle(Geom2d_Curve) parallel;
    if (const auto line = Handle(Geom2d_Line)::DownCast(flat)) {
      const gp_Dir2d along = line->Direction();
      parallel = Handle(Geom2d_Curve)::DownCast(line->Translated(gp_Vec2d(along.Y(), -along.X()) * offset));
    } else if (const auto circle = Handle(Geom2d_Circle)::DownCast(flat)) {
      if (circle->Radius() + offset < kernelConfusion) return nullptr;
      parallel = new Geom2d_Circle(circle->Position(), circle->Radius() + offset);
    } else {
      if (!CanOffset(*flat, limits.low.value, limits.high.value, offset)) return nullptr;
      parallel = new Geom2d_OffsetCurve(flat, offset);
    }
    return QORModelerLife::Keep(target, kernel::NewPCurve(parallel, curve->GetSupport(), limits));
  });
}

QORCurve_var QORCreateCurveToCanonic(const QORGeoFactory_var& target, const QORListValQORBaseUnknown_var& curves,
                                     const std::vector<QORCrvParam>& starts, const std::vector<QORCrvParam>& ends,
                                     double tolerance) {
  return Run("QORCreateCurveToCanonic", [&]() -> QORCurve_var {
    const std::size_t count = curves.Size();
    if (!QORModelerLife::IsOpen(target) || count == 0 || starts.size() != count || ends.size() != count) return nullptr;
    std::vector<kernel::Piece> pieces;
    for (std::size_t i = 0; i < count; ++i) {
      const QORCurve_var curve = curves[static_cast<int>(i) + 1];
      if (!curve) return nullptr;
      pieces.push_back({curve->GetKernel()->GetSpace(), starts[i].value, ends[i].value});
    }
    const kernel::Stretch found = kernel::Recognise(pieces, tolerance);
    if (found.curve.IsNull()) return nullptr;
    const QORPCurve_var flat = curves[1];
    if (!flat) return QORModelerLife::Keep(target, kernel::NewCurve(found.curve, {found.low, found.high}));
    const QORPlane_var support = flat->GetSupport();
    const kernel::FlatStretch onPlane = kernel::ProjectOnPlane(found, kernel::Ax3(support->GetPlane()));
    return QORModelerLife::Keep(target, kernel::NewPCurve(onPlane.curve, support, {onPlane.low, onPlane.high}));
  });
}

QORCurve_var QORCreateCurveToCanonic(const QORGeoFactory_var& target, const QORCurve_var& curve,
                                     const QORCrvLimits& limits, double tolerance) {
  if (!curve) return nullptr;
  return QORCreateCurveToCanonic(target, QORListValQORBaseUnknown_var{QORBaseUnknown_var(curve)}, {limits.low},
                                 {limits.high}, tolerance);
}
