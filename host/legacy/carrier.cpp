/*
 * Measures places along a line, an arc or a chain of points by their signed distance from the
 * middle. Line, Arc, Circle and Curve fill in the points and the total length; At turns a distance
 * into a point and a unit tangent, and Project finds the distance for a given point. A chain also
 * keeps the running length at each point, on which both methods rely.
 */
#include "host/legacy/carrier.h"

#include <algorithm>
#include <cmath>

LegacyCarrier LegacyCarrier::Line(const QORMathPoint2D& start, const QORMathPoint2D& end) {
  LegacyCarrier line;
  line.points_ = {start, end};
  line.length_ = start.DistanceTo(end);
  return line;
}

LegacyCarrier LegacyCarrier::Arc(const QORMathPoint2D& centre, const QORMathPoint2D& start, const QORMathPoint2D& end) {
  const double radius = start.DistanceTo(centre);
  // With such a radius At would divide by almost nothing, so the ends make a line and IsArc()
  // tells false.
  if (radius <= QORGetDefaultTolerance().length) return Line(start, end);
  LegacyCarrier arc;
  arc.kind_ = ArcKind;
  arc.points_ = {start, end};
  arc.centre_ = centre;
  arc.radius_ = radius;
  arc.length_ = radius * (start - centre).GetOrientedAngleTo(end - centre);
  return arc;
}

LegacyCarrier LegacyCarrier::Circle(const QORMathPoint2D& centre, const QORMathPoint2D& start) {
  LegacyCarrier circle = Arc(centre, start, start);
  // Equal ends can't tell a full turn from none, so the length is set here. After a fallback to a
  // line radius_ is 0, and so is the length.
  circle.length_ = circle.radius_ * QOR2PI;
  return circle;
}

LegacyCarrier LegacyCarrier::Curve(std::vector<QORMathPoint2D> points) {
  LegacyCarrier curve;
  curve.kind_ = CurveKind;
  curve.points_ = std::move(points);
  for (std::size_t i = 0; i < curve.points_.size(); ++i) {
    if (i > 0) curve.length_ += curve.points_[i].DistanceTo(curve.points_[i - 1]);
    curve.abscissas_.push_back(curve.length_);
  }
  return curve;
}

LegacyCarrier::Place LegacyCarrier::At(double abscissa) const {
  const double fromStart = abscissa + length_ / 2;
  switch (kind_) {
    case LineKind: {
      const QORMathDirection2D along(points_[1] - points_[0]);
      return {points_[0] + fromStart * along, along};
    }
    case ArcKind: {
      const QORMathPoint2D point = points_[0].Rotated(centre_, fromStart / radius_);
      return {point, Turned(QORMathDirection2D(point - centre_))};
    }
    default: {
      // The piece that holds the place; the first and the last one go on.
      const auto next = std::upper_bound(abscissas_.begin() + 1, abscissas_.end() - 1, fromStart);
      // With abscissas 0, 3 and 7, a place 8 from the start gives i = 2, 5 along the last piece;
      // -1 gives i = 1. This needs at least two points.
      const std::size_t i = next - abscissas_.begin();
      const QORMathDirection2D along(points_[i] - points_[i - 1]);
      return {points_[i - 1] + (fromStart - abscissas_[i - 1]) * along, along};
    }
  }
}

double LegacyCarrier::Project(const QORMathPoint2D& point) const {
  if (kind_ == LineKind) return (point - points_[0]) * QORMathDirection2D(points_[1] - points_[0]) - length_ / 2;
  if (kind_ == ArcKind) return radius_ * (At(0).point - centre_).GetAngleTo(point - centre_);
  double nearest = 0, distance = -1;
  for (std::size_t i = 1; i < points_.size(); ++i) {
    const QORMathVector2D piece = points_[i] - points_[i - 1];
    const double length = piece.Norm();
    // Repeated points have no direction to divide by.
    if (length == 0) continue;
    double foot = (point - points_[i - 1]) * piece / length;
    // Only the first piece may go on backwards, and only the last one forwards.
    if (i > 1) foot = std::max(foot, 0.0);
    if (i + 1 < points_.size()) foot = std::min(foot, length);
    const double away = point.DistanceTo(points_[i - 1] + foot * piece / length);
    if (distance >= 0 && away >= distance) continue;
    distance = away;
    nearest = abscissas_[i - 1] + foot;
  }
  return nearest - length_ / 2;
}
