/*
 * Reduces an element of a drawing to a line, a round shape or a general curve, and converts
 * between points and parameters on it. The constructor settles the kind and fills the fields, and
 * the const methods branch on them. The parameter is a signed length on a line, an angle in
 * radians on what is round, and the curve's own parameter elsewhere, continued by length past the
 * ends. The element itself is kept beside its support, because GetMiddle, GetPointOnElement and
 * GetEnds need its real extent.
 */
#include "host/drawing/support.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/curve_operations.h"
#include "host/drawing/edit.h"
#include "host/drawing/items.h"
#include "host/drawing/seen_shape.h"
#include "host/features/fields.h"
#include "interfaces/annotation.h"

namespace {

// A full ellipse as a curve of its own, so that an arc of it is followed all around.
class FullEllipse : public QORCurveOperations {
 public:
  explicit FullEllipse(const QORPCurve_var& shape) : shape_(shape) {}

 protected:
  QORPCurve_var GetShape() override { return shape_; }

 private:
  QORPCurve_var shape_;
};

}  // namespace

// The first query that succeeds settles the kind. An element that answers none of them keeps the
// kind None and tests as false.
QORSupport::QORSupport(const QORBaseUnknown_var& element) : element_(element) {
  double point[2], other[2];
  if (const IDMPoint2D_var end = element) {  // of an edge that is seen end-on
    // Writes two coordinates through the address of x, which relies on y lying directly behind it.
    // The kind stays None, but the origin is known.
    end->GetPointData(&origin_.x);
    return;
  }
  if (const IDMLine2D_var line = element; line && SUCCEEDED(line->GetLineData(point, other))) {
    kind_ = Line;
    origin_ = QORMathPoint2D(point);
    direction_ = QORMathVector2D(other);
    return;
  }
  // A circle keeps the ratio 1 and a null curve_, by which GetParam tells it from an ellipse.
  if (const IDMCircle2D_var circle = element; circle && SUCCEEDED(circle->GetCircleData(point, &radius_))) {
    kind_ = Round;
    origin_ = QORMathPoint2D(point);
    return;
  }
  if (QORMathVector2D majorAxis; QORGetEllipse(element, origin_, majorAxis, ratio_)) {
    kind_ = Round;
    direction_ = majorAxis;
    radius_ = majorAxis.Norm();
    // Only a drawn ellipse counts its angles from its own major axis; other edges keep the default
    // zero direction.
    if (QORI2DEllipse_var(element)) zero_ = direction_;
    curve_ = IDMCurve2D_var::Adopt(new FullEllipse(QORLooseCurves::Ellipse(origin_, majorAxis, ratio_)));
    return;
  }
  curve_ = element;
  if (!curve_ || FAILED(curve_->GetParamExtents(&low_, &high_))) return;
  kind_ = Curve;
  // isClosed_ is still false here, so GetPoint clamps to low_ and high_, which must have been read
  // before.
  isClosed_ = GetPoint(low_).DistanceTo(GetPoint(high_)) < QORGetDefaultTolerance().length;
}

QORMathVector2D QORSupport::GetRay(double radians) const { return QORMath2x2Matrix::Rotation(radians) * zero_; }

QORMathPoint2D QORSupport::GetMiddle() const {
  QORMathPoint2D start, end;
  if (!element_ || FAILED(element_->GetEndPoints(&start.x, &end.x))) return origin_;
  // The ends of a full circle coincide, and halfway between them would be a point on the rim
  // instead of the centre.
  const bool isWhole = kind_ == Round && start.DistanceTo(end) < QORGetDefaultTolerance().length;
  return isWhole ? origin_ : start + (end - start) / 2;
}

double QORSupport::GetParam(const QORMathPoint2D& point) const {
  // With the origin (1, 0) and the direction (1, 0), the point (4, 5) gives 3.
  if (kind_ == Line) return (point - origin_) * direction_;
  // A circle needs no foot, since its centre sees the point and the foot at the same angle. On an
  // ellipse these angles differ, so the foot is found first.
  if (kind_ == Round && !curve_) return zero_.GetOrientedAngleTo(point - origin_);
  QORMathPoint2D foot = point;
  double param = low_;
  curve_->GetParamAtPoint(1, &foot.x, nullptr, nullptr, &param, nullptr);
  if (kind_ == Round) {
    curve_->GetPointAtParam(1, &param, &foot.x);
    return zero_.GetOrientedAngleTo(foot - origin_);
  }
  if (isClosed_) return param;
  // At an end, the foot on the tangent beyond it may be nearer.
  const auto beyond = [&](double end) { return (point - GetPoint(end)) * GetTangent(end); };
  // If low_ is 0 and the point lies 2 behind the start along the tangent, this gives -2. The
  // minimum keeps a point that projects inside the curve at low_ itself.
  if (param <= low_) return low_ + std::min(beyond(low_), 0.0);
  if (param >= high_) return high_ + std::max(beyond(high_), 0.0);
  return param;
}

QORMathPoint2D QORSupport::GetPoint(double param) const {
  if (kind_ == Line) return origin_ + param * direction_;
  if (kind_ == Round) {
    const QORMathVector2D ray = GetRay(param);
    // The radius of an ellipse along the ray. With a major radius of 10 and a ratio of 0.5, the
    // ray along the minor axis gives 10 / hypot(0, 1 / 0.5) = 5. On a circle the divisor is 1.
    return origin_ + radius_ / std::hypot(ray * direction_, ray * GetTurned() / ratio_) * ray;
  }
  double inside = isClosed_ ? param : std::clamp(param, low_, high_);
  double xy[2] = {};
  curve_->GetPointAtParam(1, &inside, xy);
  // The exact comparison is meant: clamp returns a parameter within the range unchanged, and just
  // one beyond an end is carried on along the tangent.
  return inside == param ? QORMathPoint2D(xy) : QORMathPoint2D(xy) + (param - inside) * GetTangent(inside);
}

QORMathPoint2D QORSupport::GetPointOnElement(double param) const {
  QORMathPoint2D point = GetPoint(param);
  double nearest;
  // The element's own curve stops at its ends, so its nearest point does too. If it can't tell
  // one, the point on the support stands.
  if (element_ && SUCCEEDED(element_->GetParamAtPoint(1, &point.x, nullptr, nullptr, &nearest, nullptr)))
    element_->GetPointAtParam(1, &nearest, &point.x);
  return point;
}

QORMathDirection2D QORSupport::GetTangent(double param) const {
  if (kind_ == Line) return direction_;
  if (kind_ == Round) {
    const QORMathVector2D ray = GetRay(param);
    // The normal of an ellipse is the ray with its part along the minor axis divided by the
    // squared ratio; this is that normal turned by a quarter. With a ratio of 1 it is the turned
    // ray, as on a circle.
    return (ray * direction_) * GetTurned() - ray * GetTurned() / (ratio_ * ratio_) * direction_;
  }
  double inside = isClosed_ ? param : std::clamp(param, low_, high_);
  double xy[2] = {1, 0};
  curve_->GetTangent(1, &inside, xy);
  return QORMathVector2D(xy);
}

QORMathVector2D QORSupport::GetLeftNormal(double param) const {
  const QORMathDirection2D tangent = GetTangent(param);
  return Turned(tangent);
}

bool QORSupport::GetEnds(double ends[2]) const {
  QORMathPoint2D points[2];
  if (!element_ || FAILED(element_->GetEndPoints(&points[0].x, &points[1].x))) return false;
  const bool isOpen = points[0].DistanceTo(points[1]) > QORGetDefaultTolerance().length;
  // A line passes whatever its length. Other kinds must be open and drawn, which keeps out full
  // circles and the edges of parts.
  if (kind_ != Line && !(isOpen && QORIsDrawnElement(element_))) return false;
  // The frame of a detail, and breaks, stay where they are when the part moves beneath them.
  if (const auto whole = QORFindWholeEnds(element_)) std::ranges::copy(*whole, points);
  for (const int end : {0, 1}) ends[end] = GetParam(points[end]);
  // An end whose parameter isn't a finite number makes the whole answer false, although ends has
  // been written by then.
  return std::isfinite(ends[0]) && std::isfinite(ends[1]);
}
