#include "host/drawing/tie_on_curve.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "host/drawing/edit.h"
#include "host/drawing/generated.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/shown_cell.h"

bool QORGoesOnHidden(double parameter, const QORSupport& support, const QORBaseUnknown_var& element) {
  if (!QORFindWholeEnds(element)) return false;
  double ends[2];
  return !support.GetEnds(ends) || (parameter > std::min(ends[0], ends[1]) && parameter < std::max(ends[0], ends[1]));
}

namespace {

// Of what was seen the last time.
QORMathVector2D GetWayFromMiddle(const QORTieRecord& tie) {
  return tie.seen ? tie.point - tie.seen->middle : QORMathVector2D();
}

// False: the curve doesn't run as far beside the point as it did beside the place.
bool GoOnAt(const QORMathPoint2D& point, double tolerance, QORTieRecord& tie, const QORSupport& curve) {
  const double parameter = curve.GetParam(point),
               offset = (point - curve.GetPoint(parameter)) * curve.GetLeftNormal(parameter);
  if (std::abs(std::abs(offset) - std::abs(tie.offset)) > tolerance) return false;
  tie.parameter = parameter;
  tie.offset = std::copysign(tie.offset, offset);
  return true;
}

// Seen aslant, the same place of the part is nearer to the end of its edge. What stands beyond that keeps its
// distance.
void FollowForeshortening(QORTieRecord& tie, const QORBaseUnknown_var& line) {
  const double now = QORFindForeshortening(line), before = std::exchange(tie.foreshortening, now);
  if (before > 0 && std::abs(now - before) > GetDrwTolerance(DrwAngular) && tie.GetWayFromEnd() > 0)
    tie.parameter *= now / before;
}

// The line may run the other way than before: then its ends have changed places. And once its part has turned over,
// its other side lies on the left.
void FollowLine(QORTieRecord& tie, const QORBaseUnknown_var& line) {
  const auto* const known = std::get_if<QORKnownLine>(&tie.known);
  FollowForeshortening(tie, line);
  QORKnownLine now = QORKnownLine::Find(line);
  const double likeness = known ? now.along * known->along : 0, leftLikeness = known ? now.left * known->left : 0;
  constexpr double almostTheSame = 0.9;
  if (std::min(likeness, leftLikeness) > almostTheSame || now.along == QORMathVector()) return;
  // The part may have turned about the line, step by step: its sides are told apart as they were at first.
  if (std::abs(likeness) > almostTheSame) now.left = leftLikeness < 0 ? -known->left : known->left;
  tie.known = now;
  if (leftLikeness < 0) tie.offset = -tie.offset;
  if (likeness >= 0 || tie.countsFrom == QORTieRecord::Origin) return;
  tie.countsFrom = tie.countsFrom == QORTieRecord::FirstEnd ? QORTieRecord::LastEnd : QORTieRecord::FirstEnd;
  tie.parameter = -tie.parameter;
}

// The angles at which the centre of an arc sees its ends and a place.
struct PlaceOnArc {
  QORKnownSweep sweep;
  double radians;

  // From the middle of the arc, as a share of it: -0.5 at its start. Seen aslant, only its ends and middle are exact.
  // 0: it is whole.
  double GetShare() const {
    const double fromMiddle = std::remainder(radians - sweep.start - sweep.radians / 2, QOR2PI);
    return sweep.radians > 0 ? fromMiddle / sweep.radians : 0;
  }
};

double GetTurn(double from, double to) { return std::remainder(to - from, QOR2PI); }

// A lens that gets flatter keeps its height, and shows less of its circle: each place of it lies as far from the
// middle as before, in proportion. So it does on a bowed side that leans otherwise, but not on a rim, however far a
// notch beside its middle reaches now. Where another feature has cut the arc off, or a fillet grows, its angle stays.
// What stands at an end goes along with that, as on a line. The centre of an ellipse goes far away as it gets
// flatter, also from an arc that ends at its axis.
double FollowBend(const PlaceOnArc& place, double share, const QORKnownSweep& now, bool isEllipse) {
  const QORKnownSweep& before = place.sweep;
  if (before.radius == 0 || now.radius == 0) return place.radians;
  const double tolerance = GetDrwTolerance(DrwLength), half = std::copysign(0.5, share);
  const bool isAtEnd = before.radius * before.radians * std::abs(share - half) < tolerance;
  const double atStart = GetTurn(before.start, now.start),
               atEnd = GetTurn(before.start + before.radians, now.start + now.radians),
               moved = now.radius * std::min(std::abs(atStart), std::abs(atEnd));
  const bool isRim = before.radians > QORPI + GetDrwTolerance(DrwAngular) && atStart * atEnd >= 0;
  const bool isBent = std::abs(now.radius - before.radius) > tolerance && (isEllipse || (moved > tolerance && !isRim));
  if (!isAtEnd && !isBent) return place.radians;
  return std::fmod(now.start + (0.5 + (isAtEnd ? half : share)) * now.radians + QOR2PI, QOR2PI);
}
double FollowBend(const PlaceOnArc& place, const QORKnownSweep& now, bool isEllipse) {
  return FollowBend(place, place.GetShare(), now, isEllipse);
}

// How the arc ran, once its view or part has turned. In the mirror image its ends have changed places.
QORKnownSweep FindTurnedSweep(const QORKnownArc& known, const QORBaseUnknown_var& arc) {
  const auto& [first, radians, radius] = known.sweep;
  const auto middle = QORTurnAngle(known.view, arc, first + radians / 2);
  auto start = QORTurnAngle(known.view, arc, first), end = QORTurnAngle(known.view, arc, first + radians);
  if (!start || !middle || !end) return {};
  const auto getWay = [&](double to) { return std::fmod(to - *start + QOR2PI, QOR2PI); };
  if (getWay(*middle) > getWay(*end)) std::swap(start, end);
  return {*start, getWay(*end), radius};
}

// An arc counts its angle from the right of the view.
void FollowArc(QORTieRecord& tie, const QORBaseUnknown_var& arc, const QORSupport& support) {
  std::optional<QORViewInPart> view = QORFindViewOfCurve(arc);
  if (!view) return;
  const auto isBesideArc = [&](double angle) {
    return QORGoesOnHidden(angle, support, arc) ||
           support.GetPoint(angle).DistanceTo(support.GetPointOnElement(angle)) < GetDrwTolerance(DrwLength);
  };
  const auto* const known = std::get_if<QORKnownArc>(&tie.known);
  QORKnownSweep sweep = QORKnownSweep::Find(arc);
  const bool isEllipse = !IDMCircle2D_var(arc) && !QORFindRim(arc);
  if (known && known->isBeside && tie.seen->view == QORFindViewInPart(arc) && known->sweep.BulgesElsewhere(sweep)) {
    QORKnownSweep before = known->sweep;
    before.TurnOver(tie.parameter);
    tie.parameter = FollowBend({before, tie.parameter}, sweep, isEllipse);
    tie.offset = -tie.offset;
  } else if (known && known->view == *view) {
    if (known->isBeside) tie.parameter = FollowBend({known->sweep, tie.parameter}, sweep, isEllipse);
  } else if (known) {
    if (const std::optional<double> angle = QORTurnAngle(known->view, arc, tie.parameter)) {
      const PlaceOnArc before{known->sweep, tie.parameter}, turned{FindTurnedSweep(*known, arc), *angle};
      const double share = std::copysign(before.GetShare(), turned.GetShare());
      tie.parameter = known->isBeside ? FollowBend(turned, share, sweep, isEllipse) : *angle;
    } else {  // it is compared with that until it is seen squarely again
      view = known->view;
      sweep = known->sweep;
    }
  }
  // The arc has moved away from there, or is seen from elsewhere.
  if (known && known->isBeside && !isBesideArc(tie.parameter))
    tie.parameter = support.GetParam(support.GetNearestOnElement(support.GetMiddle() + GetWayFromMiddle(tie)));
  tie.known = QORKnownArc{*view, isBesideArc(tie.parameter), sweep};
}

// One that is trimmed, or goes on, counts its way from elsewhere if that was at its first end: then a place lies as
// far from the last one as before.
void FollowDrawnCurve(QORTieRecord& tie, const QORBaseUnknown_var& curve, const QORSupport& support) {
  QORKnownCurve now;
  if (tie.countsFrom != QORTieRecord::Origin ||
      FAILED(IDMCurve2D_var(curve)->GetParamExtents(&now.ends.first, &now.ends.second)))
    return;
  const auto* const known = std::get_if<QORKnownCurve>(&tie.known);
  const double fromLast = known ? tie.parameter + now.ends.second - known->ends.second : tie.parameter;
  const auto getWay = [&](double parameter) {
    return tie.point.DistanceTo(support.GetPoint(parameter) + tie.offset * support.GetLeftNormal(parameter));
  };
  if (getWay(fromLast) < getWay(tie.parameter)) tie.parameter = fromLast;
  tie.known = now;
}

// A free curve counts its way as the modeler has made it this time. What stands at an end of it stays there.
void FollowCurve(QORTieRecord& tie, const QORBaseUnknown_var& curve, const QORSupport& support) {
  if (QORIsDrawnElement(curve)) return FollowDrawnCurve(tie, curve, support);
  const std::optional<QORViewInPart> view = QORFindViewOfCurve(curve);
  double low, high;
  if (!view || FAILED(IDMCurve2D_var(curve)->GetParamExtents(&low, &high))) return;
  const auto* const known = std::get_if<QORKnownCurve>(&tie.known);
  const bool hasStayed = tie.seen && tie.seen->middle == support.GetMiddle();
  const auto getEnds = [&](const QORPlaceAlong& place) {
    return place.RunsBack(curve) ? std::pair(high, low) : std::pair(low, high);
  };
  if (known && hasStayed && known->view == *view && known->ends == getEnds(known->place)) return;
  QORPlaceAlong place = known ? known->place : QORPlaceAlong::Find(curve, tie.parameter, tie.offset);
  if (known) {
    const auto right = QORTurnAlong(known->view, curve, {1, 0}), up = QORTurnAlong(known->view, curve, {0, 1});
    if (!right || !up) return;
    place.Turn(*right, *up);
    const QORMathVector2D way = GetWayFromMiddle(tie);
    const QORMathPoint2D moved = support.GetMiddle() + (way.x * *right + way.y * *up);
    if (!(tie.isOnElement && place.IsAtEnd()) && GoOnAt(moved, GetDrwTolerance(DrwLength), tie, support))
      place.foot += QORPlaceInPart(curve, moved) - tie.seen->place;
    else if (!place.FindOn(curve, tie.parameter, tie.offset))
      GoOnAt(moved, HUGE_VAL, tie, support);  // a closed one has no ends
  }
  tie.known = QORKnownCurve{*view, getEnds(place), place};
}

}  // namespace

double QORFindOnDrawnArc(double radians, const std::vector<double>& before, const std::vector<double>& now) {
  const auto getSweep = [](const std::vector<double>& arc) {
    return QORKnownSweep{arc[3], std::fmod(arc[4] - arc[3] + QOR2PI, QOR2PI), arc[2]};
  };
  const auto [least, most] = std::minmax({GetTurn(before[3], now[3]), GetTurn(before[4], now[4])});
  double angle = radians + std::clamp(0.0, least, most);
  // A bowed edge that is bent otherwise, or gets longer, has another centre: each place lies as far from its middle as
  // before, in proportion.
  const bool hasOtherCentre = QORPointOf(before, 0).DistanceTo(QORPointOf(now, 0)) > GetDrwTolerance(DrwLength);
  if (const double share = PlaceOnArc{getSweep(before), radians}.GetShare(); hasOtherCentre && std::abs(share) <= 0.5)
    angle = now[3] + (0.5 + share) * getSweep(now).radians;
  return std::fmod(angle + QOR2PI, QOR2PI);
}

void QORFollowTurn(QORTieRecord& tie, const QORBaseUnknown_var& element, const QORSupport& support) {
  if (support.GetKind() == QORSupport::Line) return FollowLine(tie, element);
  if (support.GetKind() == QORSupport::Round) return FollowArc(tie, element, support);
  FollowCurve(tie, element, support);
}
