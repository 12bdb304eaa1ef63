/*
 * Describes an ellipse, or an arc of one, in space and draws it onto a view plane as a 2D ellipse
 * or, seen edge on, as a line. The origin of plane_ is the centre and its first direction the
 * major axis. Angles are parameters t of the point (major cos t, minor sin t), unlike the angles
 * around the centre that QORAnnEllipse2D keeps, so ToParameter converts those on the way in.
 * ProjectOnPlane picks its route by the angle between the planes. GetTheTwoExtremums borrows the
 * 2D answer by projecting onto the ellipse's own plane.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse.h"

#include <cmath>

#include "host/drawing/view.h"
#include "host/modeler/factory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

// 2D ellipses measure their angles around the centre. Both kinds of angle agree on the axes, so the turns stay.
static double ToParameter(double aroundCentre, double majorRadius, double minorRadius) {
  const double parameter = std::atan2(majorRadius * std::sin(aroundCentre), minorRadius * std::cos(aroundCentre));
  // Adding just the difference keeps the turns: with radii 2 and 1, 45° becomes 63.4° and 405°
  // becomes 423.4°.
  return aroundCentre + std::remainder(parameter - aroundCentre, QOR2PI);
}

QORAnnEllipse::QORAnnEllipse(const QOREllipse_var& ellipse, const QORAnnConfiguration& configuration)
    : QORAnnCurve(configuration) {
  if (ellipse) TakeOver(ellipse);
}

QORAnnEllipse::QORAnnEllipse(const QORAnnEllipse2D& ellipse, const QORIView_var& view,
                             const QORAnnConfiguration& configuration)
    : QORAnnCurve(configuration) {
  if (!view) return;
  const QORDrwCoordConverter converter(view);
  const QORMathVector2D axis = ellipse.GetMajorDirection();
  QORMathPoint centre;
  QORMathVector u, v;
  converter.ViewToSpace(ellipse.GetCenter().AsPoint(), centre);
  converter.ViewToSpace(axis, u);
  converter.ViewToSpace(Turned(axis), v);
  plane_ = QORMathPlane(centre, u, v);
  // The radii have to be set before the angles, whose conversion needs them.
  majorRadius_ = ellipse.GetMajorRadius();
  minorRadius_ = ellipse.GetMinorRadius();
  start_ = ToParameter(ellipse.GetStartAngle(), majorRadius_, minorRadius_);
  end_ = ToParameter(ellipse.GetEndAngle(), majorRadius_, minorRadius_);
}

HRESULT QORAnnEllipse::TakeOver(const QORCurve_var& curve) {
  const QOREllipse_var ellipse = curve;
  if (AnnMissing(ellipse)) return E_UNEXPECTED;
  plane_ = ellipse->GetPlane();
  majorRadius_ = ellipse->GetMajorRadius();
  minorRadius_ = ellipse->GetMinorRadius();
  // SetEndAngle compares with start_, so start_ goes first. The loop then lifts both by the same
  // turns until start_ is no longer negative: -90° to 90° becomes 270° to 450°.
  start_ = ellipse->GetStartAngle();
  SetEndAngle(ellipse->GetEndAngle());
  for (; start_ < 0; start_ += QOR2PI) end_ += QOR2PI;
  return S_OK;
}

void QORAnnEllipse::GetMajorAxis(QORMathVector& axis) const {
  QORMathDirection u, v;
  plane_.GetDirections(u, v);
  axis = u;
}

void QORAnnEllipse::GetMajorRadius(double* radius) const {
  if (radius) *radius = majorRadius_;
}
void QORAnnEllipse::GetMinorRadius(double* radius) const {
  if (radius) *radius = minorRadius_;
}
void QORAnnEllipse::GetStartAngle(double* radians) const {
  if (radians) *radians = start_;
}
void QORAnnEllipse::GetEndAngle(double* radians) const {
  if (radians) *radians = end_;
}

// An end before the start is taken to lie whole turns further on: after a start at 350°, 10°
// becomes 370°. Equal angles are left equal.
void QORAnnEllipse::SetEndAngle(double radians) {
  end_ = radians;
  while (end_ < start_) end_ += QOR2PI;
}

HRESULT QORAnnEllipse::ApplyTransformation(const QORMathTransformation& t) {
  QORMathDirection u, v;
  plane_.GetDirections(u, v);
  plane_ = QORMathPlane(t * plane_.GetOrigin(), t * QORMathVector(u), t * QORMathVector(v));
  // One ratio serves both radii, so the transformation has to scale alike in all directions. The
  // angles count from the major axis, which moves along, and so they stay.
  const double ratio = QORAnnMathServices::GetScaleRatio(t);
  majorRadius_ *= ratio;
  minorRadius_ *= ratio;
  return S_OK;
}

QORMathPoint QORAnnEllipse::EvalPoint(double radians) const {
  return plane_.EvalPoint(majorRadius_ * std::cos(radians), minorRadius_ * std::sin(radians));
}

HRESULT QORAnnEllipse::GetSupportPlane(QORMathPlane& plane) const {
  plane = plane_;
  return S_OK;
}

unsigned char QORAnnEllipse::IsClosed() const { return end_ - start_ - QOR2PI > -GetAnnTolerance(AnnAngular); }

unsigned char QORAnnEllipse::IsIncluded(const QORMathPlane& plane) const {
  // The centre and one end of each axis are three points that fix the plane.
  return AreIncluded({plane_.GetOrigin(), EvalPoint(0), EvalPoint(QORPIBY2)}, plane);
}

QORMathPoint QORAnnEllipse::GetStartPoint(unsigned char inside) const {
  const QORMathPoint start = EvalPoint(start_);
  // On a closed ellipse both ends are one point. Steps of opposite sign, here and in GetEndPoint,
  // part them.
  return inside && IsClosed() ? GetPointBeside(start, -GetAnnTolerance(AnnNumeric)) : start;
}

QORMathPoint QORAnnEllipse::GetEndPoint(unsigned char inside) const {
  const QORMathPoint end = EvalPoint(end_);
  return inside && IsClosed() ? GetPointBeside(end, GetAnnTolerance(AnnNumeric)) : end;
}

HRESULT QORAnnEllipse::GetCurve(QORCurve_var& curve, const QORGeoFactory_var& factory) const {
  if (AnnMissing(factory)) return E_UNEXPECTED;
  const QOREllipse_var made = factory->CreateEllipse(majorRadius_, minorRadius_, plane_, start_, end_);
  if (AnnMissing(made)) return E_UNEXPECTED;
  curve = made;
  return S_OK;
}

HRESULT QORAnnEllipse::InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode) {
  return Relimit(first, second, mode);
}

// --------------------------------------------------------------------------------------------------------- Projection

// Projected ellipses turn their major axis round: what drawings store about their points counts on it.
static QORMathDirection2D GetOpposite(const QORMathVector& axis, const QORMathPlane& view) {
  QORMathDirection u, v;
  view.GetDirections(u, v);
  return {-(axis * u), -(axis * v)};
}

HRESULT QORAnnEllipse::ProjectOnPlane(const QORMathPlane& view, QORAnn2DGeoObject*& projection) const {
  if (minorRadius_ <= 0) return E_FAIL;
  if (!Configuration().IsEffective(SinceProjectedEllipses)) {
    const QORAnnTemporaryContainer own;
    QORCurve_var curve;
    return SUCCEEDED(GetCurve(curve, own)) ? ProjectCurve(curve, view, projection) : E_FAIL;
  }
  const double tolerance = GetAnnTolerance(AnnLength);
  const QORMathDirection normal = plane_.GetNormal(), viewNormal = view.GetNormal();
  // The cross product gives the sine of the angle between the planes, the scalar product its
  // cosine. At 60° neither is near 0 and the view is oblique.
  if (Cross(viewNormal, normal).Norm() < tolerance) {
    projection = new QORAnnEllipse2D(ProjectFaceOn(view));
  } else if (std::abs(viewNormal * normal) >= tolerance) {
    projection = new QORAnnEllipse2D(ProjectOblique(view));
  } else {
    QORMathPoint first, second;
    // Seen edge on, the ellipse covers its extent along the line where the planes meet, and an arc
    // may cover less than the whole.
    if (FAILED(GetTheTwoExtremums(Cross(normal, viewNormal), first, second))) return E_FAIL;
    projection = new QORAnnLine2D(ToView(first, view), ToView(second, view), Configuration());
  }
  return S_OK;
}

QORAnnEllipse2D QORAnnEllipse::ProjectFaceOn(const QORMathPlane& view) const {
  const QORMathPoint2D centre = ToView(plane_.GetOrigin(), view);
  QORMathVector axis;
  GetMajorAxis(axis);
  const QORMathDirection2D seenAxis = GetOpposite(axis, view);
  double start, end;
  GetProjectedAngles(view, centre, seenAxis, start, end);
  return {QORAnnPoint2D(centre, Configuration()), majorRadius_, minorRadius_, seenAxis, start, end, Configuration()};
}

// With x along the line where the planes meet and y across it in the view, the projection is a x² + b x y + c y² = 1.
QORAnnEllipse2D QORAnnEllipse::ProjectOblique(const QORMathPlane& view) const {
  const QORMathDirection normal = plane_.GetNormal(), viewNormal = view.GetNormal();
  const QORMathDirection common = Cross(normal, viewNormal);
  QORMathDirection u, v;
  plane_.GetDirections(u, v);
  // The view shortens distances across the common line by facing. A circle of radius 2 with facing
  // 0.5 gives a = 0.25, b = 0 and c = 1, hence the radii 2 and 1 further down.
  const double cosine = common * u, sine = common * v, facing = normal * viewNormal;
  const double major = 1 / (majorRadius_ * majorRadius_), minor = 1 / (minorRadius_ * minorRadius_);
  const double a = cosine * cosine * major + sine * sine * minor;
  const double b = 2 * sine * cosine * (minor - major) / facing;
  const double c = (cosine * cosine * minor + sine * sine * major) / (facing * facing);

  // Turned by this angle, the axes are those of the ellipse.
  const bool isRound = std::hypot(b, a - c) < 1e-12 * a;
  const double turn = isRound ? 0 : 0.5 * std::atan(b / (a - c));
  const double cosTurn = std::cos(turn), sinTurn = std::sin(turn), mixed = b * cosTurn * sinTurn;
  const double along = 1 / std::sqrt(a * cosTurn * cosTurn + mixed + c * sinTurn * sinTurn);
  const double across = 1 / std::sqrt(a * sinTurn * sinTurn - mixed + c * cosTurn * cosTurn);
  const QORMathVector square = Cross(viewNormal, common);
  // The turn stays within 45° and may have met the minor axis. With a = 1, b = 0 and c = 0.25,
  // along is 1 and across is 2, so the major axis is the one across.
  const QORMathVector axis =
      across > along && !isRound ? cosTurn * square - sinTurn * common : cosTurn * common + sinTurn * square;

  const QORMathPoint2D centre = ToView(plane_.GetOrigin(), view);
  const QORMathDirection2D seenAxis = GetOpposite(axis, view);
  double start, end;
  GetProjectedAngles(view, centre, seenAxis, start, end);
  return {QORAnnPoint2D(centre, Configuration()),
          std::max(along, across),
          std::min(along, across),
          seenAxis,
          start,
          end,
          Configuration()};
}

HRESULT QORAnnEllipse::GetTheTwoExtremums(const QORMathVector& direction, QORMathPoint& first,
                                          QORMathPoint& second) const {
  QORMathPoint2D flatFirst, flatSecond;
  // The direction goes in reversed, which decides which point comes first. On failure both outputs
  // are left alone.
  const HRESULT result =
      ProjectFaceOn(plane_).GetTheTwoExtremums(GetOpposite(direction, plane_), flatFirst, flatSecond);
  if (FAILED(result)) return result;
  first = plane_.EvalPoint(flatFirst.x, flatFirst.y);
  second = plane_.EvalPoint(flatSecond.x, flatSecond.y);
  return result;
}
