// Operators that make a curve out of others.
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAPI_ProjectPointOnCurve.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_OffsetCurve.hxx>
#include <algorithm>

#include "host/modeler/curves.h"
#include "host/modeler/operators.h"
#include "host/modeler/rims.h"

using kernel::Run;

namespace {

// Between its turns, so that the first and the last stretch of a closed curve may be one.
std::vector<double> ListSharpTurns(const kernel::FlatStretch& whole) {
  const auto getTangent = [&](double at) {
    gp_Pnt2d point;
    gp_Vec2d tangent;
    whole.curve->D1(at, point, tangent);
    return tangent;
  };
  std::vector<double> places = kernel::Sample(*whole.curve, whole.low, whole.high), turns;
  // Right at a turn the curve stands still.
  const auto getSpeed = [&](double place) { return getTangent(place).Magnitude(); };
  // Relative to the fastest sample, so that the scale of the parameter doesn't matter. If all
  // speeds are zero, the comparison with <= removes every place and no turns are found.
  const double least = 1e-3 * getSpeed(*std::ranges::max_element(places, {}, getSpeed));
  std::erase_if(places, [&](double place) { return getSpeed(place) <= least; });
  for (std::size_t i = 1; i < places.size(); ++i) {
    const gp_Vec2d before = getTangent(places[i - 1]);
    // A negative product means that the tangent has swung by more than a right angle between
    // neighbouring samples. For x = t * t this happens across t = 0, where the tangent 2t changes
    // its sign.
    if (before.Dot(getTangent(places[i])) >= 0) continue;
    double low = places[i - 1], high = places[i];
    // The tangent at high always opposes the one before the turn, and that at low never does.
    // Fifty halvings narrow a gap of 1 to about 1e-15, near the limit of a double.
    for (int halving = 0; halving < 50; ++halving) {
      const double middle = (low + high) / 2;
      (before.Dot(getTangent(middle)) < 0 ? high : low) = middle;
    }
    turns.push_back(low);
  }
  return turns;
}

// Where two pipes of one plane meet, their edge runs to and fro on itself for somebody who looks at that plane: one way
// shows all of it.
kernel::FlatStretch LeaveOutWayBack(const kernel::FlatStretch& whole) {
  // Lines and conics never reverse on themselves, so they needn't be sampled.
  if (Handle(Geom2d_Line)::DownCast(whole.curve) || Handle(Geom2d_Conic)::DownCast(whole.curve)) return whole;
  std::vector<double> ends = ListSharpTurns(whole);
  if (ends.empty()) return whole;
  // With both limits added, n turns bound n + 1 stretches, and stretch i runs from ends[i] to
  // ends[i + 1].
  ends.insert(ends.begin(), whole.low);
  ends.push_back(whole.high);
  const auto getLength = [&](std::size_t i) {
    return GCPnts_AbscissaPoint::Length(Geom2dAdaptor_Curve(whole.curve, ends[i], ends[i + 1]));
  };
  std::size_t longest = 0;
  // Measured along the curve, since equal steps of the parameter needn't be equally long. Of equal
  // stretches the first one stays.
  for (std::size_t i = 1; i + 1 < ends.size(); ++i)
    if (getLength(i) > getLength(longest)) longest = i;
  const kernel::FlatStretch way{whole.curve, ends[longest], ends[longest + 1]};
  const Geom2dAdaptor_Curve shown(way.curve, way.low, way.high);
  const auto isShown = [&](const gp_Pnt2d& point) {
    // The ends are measured separately: a point beyond them may have no perpendicular foot on the
    // stretch, and then feet is empty.
    double nearest = std::min(point.Distance(shown.Value(way.low)), point.Distance(shown.Value(way.high)));
    const Geom2dAPI_ProjectPointOnCurve feet(point, way.curve, way.low, way.high);
    if (feet.NbPoints() > 0) nearest = std::min(nearest, feet.LowerDistance());
    return nearest < QORGetDefaultTolerance().length;
  };
  const auto isHidden = [&](double place) { return !isShown(whole.curve->Value(place)); };
  // The longest stretch replaces the curve only if every sample of the whole lies on it within the
  // tolerance. For x = t * t from -1 to 1.5 the stretch from 0 covers x up to 2.25, and so also
  // the way back from 1. If a sample lies elsewhere, the whole is kept.
  return std::ranges::any_of(kernel::Sample(*whole.curve, whole.low, whole.high), isHidden) ? whole : way;
}

}  // namespace

int QORCreateProjection(const QORGeoFactory_var& target, const QORCurve_var& curve, const QORMathPlane& plane,
                        QORListValQORBaseUnknown_var& curves) {
  return Run("QORCreateProjection", [&] {
    if (!QORModelerLife::IsOpen(target) || !curve) return 0;
    const QORCrvLimits limits = curve->GetLimits();
    const kernel::Stretch from{curve->GetKernel()->GetSpace(), limits.low.value, limits.high.value};
    const gp_Ax3 axes = kernel::Ax3(plane);
    const kernel::FlatStretch seen = LeaveOutWayBack(kernel::ProjectOnPlane(from, axes));
    // A null curve from ShowArc means that there is no arc to use: flat then refers to the
    // projection itself, and only then is a rim asked for.
    const kernel::FlatStretch arc = kernel::ShowArc(*from.curve, seen, axes), &flat = arc.curve.IsNull() ? seen : arc;
    const Handle(Geom_Curve) rim = arc.curve.IsNull() ? kernel::ShowRim(*from.curve, seen, axes) : nullptr;
    // The plane is settled in the target's home first, because the new curve needs it as its
    // support.
    const QORPlane_var support = QORModelerLife::Settle(QORModelerLife::GetHome(target), kernel::NewPlane(plane));
    curves.Append(QORModelerLife::Keep(target, kernel::NewPCurve(flat.curve, support, {flat.low, flat.high}, rim)));
    return 1;
  });
}

namespace {

// True while 1 + offset x curvature stays positive: the parallel then runs in the curve's sense everywhere.
bool CanOffset(const Geom2d_Curve& curve, double low, double high, double offset) {
  // At a corner the normal jumps, and a parallel would be torn apart there.
  if (!curve.IsCN(1)) return false;
  constexpr int samples = 1000;
  for (int i = 0; i <= samples; ++i) {
    gp_Pnt2d at;
    gp_Vec2d d1, d2;
    curve.D2(low + (high - low) * i / samples, at, d1, d2);
    const double speed = d1.Magnitude();
    // The speed is tested first, as the curvature divides by its cube. On a counterclockwise
    // circle of radius 5 the curvature is 0.2: an offset of -4 leaves 0.2 and passes, while -5
    // leaves 0 and is refused.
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
      // A positive offset lies to the right of the direction: along (1,0), an offset of 2 moves
      // the line by (0,-2).
      parallel = Handle(Geom2d_Curve)::DownCast(line->Translated(gp_Vec2d(along.Y(), -along.X()) * offset));
    } else if (const auto circle = Handle(Geom2d_Circle)::DownCast(flat)) {
      // Shrinking must leave a real circle: radius 5 with offset -5 would leave a point, and gives
      // null.
      if (circle->Radius() + offset < kernelConfusion) return nullptr;
      parallel = new Geom2d_Circle(circle->Position(), circle->Radius() + offset);
    } else {
      if (!CanOffset(*flat, limits.low.value, limits.high.value, offset)) return nullptr;
      parallel = new Geom2d_OffsetCurve(flat, offset);
    }
    // The limits can be reused as they are: a line moved sideways, a circle with another radius
    // and an offset curve all keep the parameter of the curve they came from.
    return QORModelerLife::Keep(target, kernel::NewPCurve(parallel, curve->GetSupport(), limits));
  });
}

QORCurve_var QORCreateCurveToCanonic(const QORGeoFactory_var& target, const QORListValQORBaseUnknown_var& curves,
                                     const std::vector<QORCrvParam>& starts, const std::vector<QORCrvParam>& ends,
                                     double tolerance) {
  return Run("QORCreateCurveToCanonic", [&]() -> QORCurve_var {
    const std::size_t count = curves.Size();
    // Each curve needs its own start and end, so lists of unequal length are refused before
    // anything is indexed.
    if (!QORModelerLife::IsOpen(target) || count == 0 || starts.size() != count || ends.size() != count) return nullptr;
    std::vector<kernel::Piece> pieces;
    for (std::size_t i = 0; i < count; ++i) {
      // The list counts from 1, the vectors from 0.
      const QORCurve_var curve = curves[static_cast<int>(i) + 1];
      if (!curve) return nullptr;
      pieces.push_back({curve->GetKernel()->GetSpace(), starts[i].value, ends[i].value});
    }
    const kernel::Stretch found = kernel::Recognise(pieces, tolerance);
    if (found.curve.IsNull()) return nullptr;
    // The first curve alone decides on the kind of result: if it is no curve on a plane, the
    // result is a curve in space.
    const QORPCurve_var flat = curves[1];
    if (!flat) return QORModelerLife::Keep(target, kernel::NewCurve(found.curve, {found.low, found.high}));
    const QORPlane_var support = flat->GetSupport();
    // Recognition works in space, so what it found has to be brought back to the plane. The
    // support of the first curve is used again instead of a new plane.
    const kernel::FlatStretch onPlane = kernel::ProjectOnPlane(found, kernel::Ax3(support->GetPlane()));
    return QORModelerLife::Keep(target, kernel::NewPCurve(onPlane.curve, support, {onPlane.low, onPlane.high}));
  });
}

QORCurve_var QORCreateCurveToCanonic(const QORGeoFactory_var& target, const QORCurve_var& curve,
                                     const QORCrvLimits& limits, double tolerance) {
  if (!curve) return nullptr;
  // Lists of one element each, so that the counts agree and the single curve goes through the same
  // steps as several.
  return QORCreateCurveToCanonic(target, QORListValQORBaseUnknown_var{QORBaseUnknown_var(curve)}, {limits.low},
                                 {limits.high}, tolerance);
}
