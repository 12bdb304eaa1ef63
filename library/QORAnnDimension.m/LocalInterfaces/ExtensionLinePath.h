// The way that an extension line takes from the measured point to the dimension line: straight, or on an arc about the
// centre of a radius or diameter. Places on it are lengths from the measured point, in mm.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "host/drawing/records.h"
#include "host/math/math2d.h"

class ExtensionLinePath {
 public:
  ExtensionLinePath(const QORMathPoint2D& anchor, const QORMathPoint2D& end)
      : anchor_(anchor), direction_(end - anchor), length_(direction_.Norm()) {
    direction_.Normalize();
  }
  // The arc runs the short way round, on the radius of the measured point, to the ray on which the end lies.
  ExtensionLinePath(const QORMathPoint2D& anchor, const QORMathPoint2D& end, const QORMathPoint2D& centre)
      : anchor_(anchor), centre_(centre), radius_(anchor.DistanceTo(centre)) {
    const double turn =
        end.DistanceTo(centre) < GetDrwTolerance(DrwLength) ? 0.0 : (anchor - centre).GetAngleTo(end - centre);
    length_ = std::abs(turn) * radius_;
    sense_ = turn < 0 ? -1.0 : 1.0;
  }
  explicit operator bool() const { return length_ >= GetDrwTolerance(DrwLength); }  // false: too short to be drawn

  double Project(const QORMathPoint2D& point) const {
    if (!centre_) return (point - anchor_) * direction_;
    return sense_ * radius_ * (anchor_ - *centre_).GetAngleTo(point - *centre_);
  }
  QORMathPoint2D GetPoint(double place) const {
    if (!centre_) return anchor_ + place * direction_;
    return anchor_.Rotated(*centre_, sense_ * place / radius_);
  }
  // From the whole line that a straight path lies on, but from the arc itself: both sides of a diameter lie on one
  // circle. Infinite when there is no path.
  double DistanceTo(const QORMathPoint2D& point) const {
    if (!*this) return std::numeric_limits<double>::max();
    if (!centre_) return std::abs(Cross(direction_, point - anchor_));
    const double place = Project(point);
    if (place >= 0.0 && place <= length_) return std::abs(point.DistanceTo(*centre_) - radius_);
    return std::min(point.DistanceTo(anchor_), point.DistanceTo(GetPoint(length_)));
  }

 private:
  QORMathPoint2D anchor_;
  QORMathVector2D direction_;
  std::optional<QORMathPoint2D> centre_;
  double radius_ = 0.0, sense_ = 1.0, length_ = 0.0;
};
