/*
 * Keeps a place on a curve, or beside it, in terms that outlast a change of the curve or a turn of
 * its view, and finds it again. The static Find methods record how the curve lies now; FindOnRim
 * and FindOn later lead from such a record to the present curve. Ways seen in a view are carried
 * over through the axes of the part, which don't turn with the view. The chord of a QORPlaceAlong
 * is in the view's own axes instead, so after a turn its Turn must come before RunsBack and
 * FindOn, which compare it with the present chord.
 */
#include "host/drawing/known_curve.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"

namespace {

// What a way in the view was on the plane of the rim, in the axes of the part. None: the view looked along that plane.
std::optional<QORMathVector> FindWayOnRim(const QORViewInPart& view, const QOREllipse_var& rim,
                                          const QORMathVector2D& way) {
  if (!rim) return {};
  const QORMathVector sight = view.GetNormal(), normal = rim->GetPlane().GetNormal(),
                      seen = way.x * view.right + way.y * view.up;
  const double steepness = normal * sight;
  if (std::abs(steepness) < GetDrwTolerance(DrwAngular)) return {};
  // Slides the seen way along the sight until it lies in the plane of the rim. With sight (0, 0,
  // 1), normal (0, 0.6, 0.8) and seen (0, 1, 0) the result is (0, 1, -0.75), at a right angle to
  // the normal.
  return seen - seen * normal / steepness * sight;
}

// Towards there from the centre.
QORMathPoint FindOnEllipse(const QOREllipse_var& rim, const QORMathDirection& way) {
  const QORMathPlane plane = rim->GetPlane();
  QORMathDirection major, minor;
  plane.GetDirections(major, minor);
  // The ellipse in polar form: with radii 4 and 2, a way along the major axis gives 4 and one at
  // 45 degrees about 2.53. This holds only for a way in the plane of the rim.
  const double radius = 1 / std::hypot(way * major / rim->GetMajorRadius(), way * minor / rim->GetMinorRadius());
  return plane.GetOrigin() + radius * way;
}

// Zero for a closed curve and for one that can't tell its ends.
QORMathVector2D FindChord(const QORBaseUnknown_var& curve) {
  QORMathPoint2D start, end;
  const IDMCurve2D_var shape = curve;
  const bool isOpen =
      shape && SUCCEEDED(shape->GetEndPoints(&start.x, &end.x)) && start.DistanceTo(end) > GetDrwTolerance(DrwLength);
  return isOpen ? end - start : QORMathVector2D();
}

// What a break or the border of a detail hides of a curve, before and behind what is shown. It counts as straight.
struct HiddenEnds {
  // Both lengths stay 0 where nothing is hidden. A line from 0 to 10 that is shown from 3 to 8 has
  // 3 before and 2 behind.
  explicit HiddenEnds(const QORBaseUnknown_var& curve) {
    QORMathPoint2D start, end;
    const auto whole = QORFindWholeEnds(curve);
    if (!whole || FAILED(IDMCurve2D_var(curve)->GetEndPoints(&start.x, &end.x))) return;
    before = start.DistanceTo((*whole)[0]);
    behind = end.DistanceTo((*whole)[1]);
  }

  double before = 0, behind = 0;
};

}  // namespace

QORKnownLine QORKnownLine::Find(const QORBaseUnknown_var& line) {
  const std::optional<QORViewInPart> view = QORFindViewOfCurve(line);
  const QORMathVector2D left = QORSupport(line).GetLeftNormal(0);
  return {QORFindSense(line), view ? left.x * view->right + left.y * view->up : QORMathVector()};
}

QORKnownSweep QORKnownSweep::Find(const QORBaseUnknown_var& curve) {
  const IDMCurve2D_var arc = curve;
  QORMathPoint2D centre, start, middle, end;
  double radius = 0, low = 0, high = 0;
  if (const IDMCircle2D_var circle = curve) {
    if (FAILED(circle->GetCircleData(&centre.x, &radius))) return {};
  } else {
    QORMathVector2D majorAxis;
    double ratio;
    if (!QORGetEllipse(curve, centre, majorAxis, ratio)) return {};
    radius = majorAxis.Norm();
  }
  if (!arc || FAILED(arc->GetEndPoints(&start.x, &end.x)) || FAILED(arc->GetParamExtents(&low, &high))) return {};
  // It doesn't end where a break or the border of a detail hides the rest of it.
  if (const auto whole = QORFindWholeEnds(curve)) {
    start = (*whole)[0];
    end = (*whole)[1];
  }
  // Tested on the whole ends, not the shown ones. Radius 0 in the empty result marks a curve
  // without a sweep.
  if (start.DistanceTo(end) < GetDrwTolerance(DrwLength)) return {};
  double halfWay = (low + high) / 2;
  arc->GetPointAtParam(1, &halfWay, &middle.x);
  const auto getWay = [&](const QORMathPoint2D& to) { return (start - centre).GetOrientedAngleTo(to - centre); };
  // An arc from 90 degrees to 0 has its middle at 45. Counter-clockwise from the start, the middle
  // is 315 degrees away and the end 270, so the ends change places.
  if (getWay(middle) > getWay(end)) std::swap(start, end);  // it runs clockwise
  // getWay holds start by reference: after a swap it measures from the new one.
  return {QORMathVector2D(1, 0).GetOrientedAngleTo(start - centre), getWay(end), radius};
}

bool QORKnownSweep::BulgesElsewhere(const QORKnownSweep& now) const {
  if (radius == 0 || now.radius == 0) return false;
  // The angle between the middles of both arcs, at most half a turn. Quarter arcs from 0 and from
  // 180 degrees are 180 apart, so the bulge has changed sides. Two arcs of 200 degrees that are
  // 150 apart still overlap, and count as the same.
  const double turn = std::abs(std::remainder(now.start + now.radians / 2 - start - radians / 2, QOR2PI));
  // One that was only cut off, or has grown, still has a place in common with itself.
  return turn > QORPIBY2 && turn > (radians + now.radians) / 2;
}

void QORKnownSweep::TurnOver(double& radiansOfPlace) {
  // Needs the old start, so it comes first. An arc from 0 over 90 degrees with a place at 30
  // becomes one from 180 with the place at 240. The two turns added keep fmod from a negative
  // result.
  radiansOfPlace = std::fmod(2 * start + radians + QORPI - radiansOfPlace + 2 * QOR2PI, QOR2PI);
  start = std::fmod(start + QORPI, QOR2PI);
}

std::optional<QORMathPoint> QORKnownArc::FindOnRim(const QORBaseUnknown_var& edge, double radians,
                                                   double offset) const {
  const QOREllipse_var rim = QORFindRim(edge);
  const auto way = FindWayOnRim(view, rim, QORMath2x2Matrix::Rotation(radians) * QORMathVector2D(1, 0));
  if (!way) return {};
  const QORMathDirection outwards = *way;
  // A positive offset goes towards the centre, which is on the left of a counter-clockwise arc.
  return FindOnEllipse(rim, outwards) - offset * outwards;
}

QORPlaceAlong QORPlaceAlong::Find(const QORBaseUnknown_var& curve, double parameter, double offset) {
  const IDMCurve2D_var shape = curve;
  double low, high, before, all;
  shape->GetParamExtents(&low, &high);
  const double inside = std::clamp(parameter, low, high);
  shape->GetLengthAtParam(low, inside, &before);
  shape->GetLengthAtParam(low, high, &all);
  const QORMathPoint foot = QORPlaceInPart(curve, QORSupport(curve).GetPoint(parameter));
  const HiddenEnds hidden(curve);
  // Beyond an end, the parameter counts as length. With 3 hidden before, 5 shown and 2 hidden
  // behind, a place 2 along the shown part has share 0.5, and one 1 beyond its end 0.9.
  const double share = (hidden.before + before + parameter - inside) / (hidden.before + all + hidden.behind);
  return {share, offset, FindChord(curve), foot};
}

void QORPlaceAlong::Turn(const QORMathVector2D& right, const QORMathVector2D& up) {
  chord = chord.x * right + chord.y * up;
  // Former directions that now turn clockwise mean a mirrored view, where left has become right.
  if (Cross(right, up) < 0) offset = -offset;
}

bool QORPlaceAlong::IsAtEnd() const {
  constexpr double near = 1e-6;
  // A closed curve has no end to be at. A place well beyond an end doesn't count either.
  return chord != QORMathVector2D() && std::min(std::abs(share), std::abs(1 - share)) < near;
}

bool QORPlaceAlong::RunsBack(const QORBaseUnknown_var& curve) const { return FindChord(curve) * chord < 0; }

bool QORPlaceAlong::FindOn(const QORBaseUnknown_var& curve, double& parameterNow, double& offsetNow) const {
  const QORMathVector2D now = FindChord(curve);
  // Also zero when the chords are at a right angle: nothing tells then which end was the first.
  if (now * chord == 0) return false;
  const bool runsAsBefore = now * chord > 0;
  offsetNow = runsAsBefore ? offset : -offset;

  // What is added at an end bends the rest of it a little.
  constexpr double little = 1e-3;
  // Compared both ways round, as the curve may only have been reversed.
  const double change = std::min((now - chord).Norm(), (now + chord).Norm());
  const QORMathPoint2D place = QORPlaceInView(curve, foot);
  const QORSupport support(curve);
  parameterNow = support.GetParam(place);
  const double distance = place.DistanceTo(support.GetPoint(parameterNow));
  // The foot still lies on the curve, so the place stays there. If the chord grew from 100 to 150,
  // the foot may be 0.05 off. A place at an end goes by its share instead, and so follows the end.
  if (!IsAtEnd() && distance < std::max(little * change, GetDrwTolerance(DrwLength))) return true;

  const IDMCurve2D_var shape = curve;
  double low, high, all;
  shape->GetParamExtents(&low, &high);
  shape->GetLengthAtParam(low, high, &all);
  const HiddenEnds hidden(curve);
  // The reverse of Find: with 3, 5 and 2 as there, share 0.9 is 6 from the shown start, so the
  // parameter is that of the shown end plus 1.
  const double fromStart = (hidden.before + all + hidden.behind) * (runsAsBefore ? share : 1 - share),
               way = fromStart - hidden.before, inside = std::clamp(way, 0.0, all);
  shape->GetParamAtLength(low, inside, &parameterNow);
  parameterNow += way - inside;
  return true;
}

std::optional<QORMathVector2D> QORTurnAlong(const QORViewInPart& before, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way) {
  const std::optional<QORViewInPart> now = QORFindViewOfCurve(curve);
  if (!now) return {};
  // The sight is the same or exactly opposite, so any way in the old view also lies in the new
  // one. Otherwise only a rim tells the depth of the way.
  const bool isSeenSquarely = std::abs(before.GetNormal() * now->GetNormal()) >= 1 - GetDrwTolerance(DrwAngular);
  if (isSeenSquarely) return now->See(way.x * before.right + way.y * before.up);
  const std::optional<QORMathVector> onRim = FindWayOnRim(before, QORFindRim(curve), way);
  return onRim ? std::optional(now->See(*onRim)) : std::nullopt;
}

std::optional<double> QORTurnAngle(const QORViewInPart& before, const QORBaseUnknown_var& curve, double radians) {
  const QORMathVector2D right(1, 0);
  // Only the direction of the turned way counts; its length may have changed.
  const auto way = QORTurnAlong(before, curve, QORMath2x2Matrix::Rotation(radians) * right);
  return way ? std::optional(right.GetOrientedAngleTo(*way)) : std::nullopt;
}
