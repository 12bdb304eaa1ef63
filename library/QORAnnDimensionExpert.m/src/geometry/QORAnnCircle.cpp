/*
 * Keeps a circular arc in space as plain values: its centre, the vector to its start, two axes
 * that span its plane, a radius and a sweep about the normal of those axes. A modeler curve is
 * built from them on demand, and an incoming curve is taken apart into them again; relimitation
 * runs through both steps. In a view the arc turns into a 2D circle, an ellipse or a straight
 * line, depending on the tilt of its plane. Anchor points are found by a 2D circle in the arc's
 * own plane and then lifted back into space.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle.h"

#include <cmath>
#include <memory>

#include "host/drawing/view.h"
#include "host/modeler/factory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

QORAnnCircle::QORAnnCircle(const QORAnnConfiguration& configuration) : QORAnnCurve(configuration) {}

// The axes are stored as they come. They must be perpendicular unit vectors with radiusVector in
// their plane, because the end point, the support plane and the projection are worked out from
// them.
QORAnnCircle::QORAnnCircle(const QORMathPoint& centre, const QORMathVector& radiusVector, const QORMathVector& first,
                           const QORMathVector& second, double radians, const QORAnnConfiguration& configuration)
    : QORAnnCurve(configuration),
      centre_(centre),
      radiusVector_(radiusVector),
      first_(first),
      second_(second),
      radius_(radiusVector.Norm()),
      angle_(radians) {
  QORAnnMathServices::FormatAngle(angle_);
}

QORAnnCircle::QORAnnCircle(const QORCircle_var& circle, const QORAnnConfiguration& configuration)
    : QORAnnCurve(configuration) {
  if (circle) TakeOver(circle);
}

QORAnnCircle::QORAnnCircle(const QORAnnCircle2D& circle, const QORIView_var& view,
                           const QORAnnConfiguration& configuration)
    : QORAnnCurve(configuration) {
  if (!view) return;
  const QORDrwCoordConverter converter(view);
  const QORMathPoint2D centre = circle.GetCenter().AsPoint();
  converter.ViewToSpace(centre, centre_);
  converter.ViewToSpace(circle.GetStartPoint().AsPoint() - centre, radiusVector_);
  radius_ = circle.GetRadius();
  double start, end;
  circle.GetAngles(start, end);
  angle_ = end - start;
  QORMathDirection u, v;
  QORAnnMathServices::GetViewPlane(view).GetDirections(u, v);
  first_ = u;
  second_ = v;
}

HRESULT QORAnnCircle::TakeOver(const QORCurve_var& curve) {
  const QORCircle_var circle = curve;
  if (AnnMissing(circle)) return E_UNEXPECTED;
  QORMathDirection u, v;
  circle->GetPlane().GetDirections(u, v);
  first_ = u;
  second_ = v;
  centre_ = circle->GetCenter();
  radius_ = circle->GetRadius();
  const double start = circle->GetStartAngle();
  radiusVector_ = radius_ * (std::cos(start) * u + std::sin(start) * v);
  angle_ = circle->GetEndAngle() - start;
  QORAnnMathServices::FormatAngle(angle_);
  return S_OK;
}

HRESULT QORAnnCircle::SetAngle(double radians) {
  angle_ = std::min(radians, QOR2PI);
  return S_OK;
}

HRESULT QORAnnCircle::ApplyTransformation(const QORMathTransformation& t) {
  centre_ = t * centre_;
  radiusVector_ = t * radiusVector_;
  // Read from the transformed vector, so that a scale of 2 makes 10 out of 5; the sweep needs no
  // change. The axes are brought back to unit length, since IsIncluded multiplies them by the
  // radius.
  radius_ = radiusVector_.Norm();
  first_ = QORMathDirection(t * first_);
  second_ = QORMathDirection(t * second_);
  return S_OK;
}

// The origin has to be the centre: GetPointBeside takes the vector from the origin to a point as
// its radius.
HRESULT QORAnnCircle::GetSupportPlane(QORMathPlane& plane) const {
  plane = QORMathPlane(centre_, first_, second_);
  return S_OK;
}

unsigned char QORAnnCircle::IsClosed() const { return std::abs(angle_ - QOR2PI) < GetAnnTolerance(AnnAngular); }

unsigned char QORAnnCircle::IsIncluded(const QORMathPlane& plane) const {
  return AreIncluded({centre_, centre_ + radius_ * first_, centre_ + radius_ * second_}, plane);
}

HRESULT QORAnnCircle::GetLength(double& length) const {
  length = angle_ * radius_;
  return S_OK;
}

// Start and end of a closed circle coincide. With inside set, the start is shifted against the
// sense of rotation and the end along it, ten numeric tolerances each, so that they differ.
QORMathPoint QORAnnCircle::GetStartPoint(unsigned char inside) const {
  const QORMathPoint start = centre_ + radiusVector_;
  return inside && IsClosed() ? GetPointBeside(start, -10 * GetAnnTolerance(AnnNumeric)) : start;
}

QORMathPoint QORAnnCircle::GetEndPoint(unsigned char inside) const {
  // The radius vector turned by 90 degrees about the normal. For a start vector (5, 0, 0) and the
  // axes x and y it is (0, 5, 0), which is also where a quarter turn about the origin ends.
  const QORMathVector across = radius_ * QORMathDirection(Cross(Cross(first_, second_), radiusVector_));
  const QORMathPoint end = centre_ + (std::cos(angle_) * radiusVector_ + std::sin(angle_) * across);
  return inside && IsClosed() ? GetPointBeside(end, 10 * GetAnnTolerance(AnnNumeric)) : end;
}

HRESULT QORAnnCircle::GetCurve(QORCurve_var& curve, const QORGeoFactory_var& factory) const {
  if (AnnMissing(factory)) return E_UNEXPECTED;
  const QORMathPlane plane(centre_, first_, second_);
  const double start = first_.GetAngleTo(radiusVector_, plane.GetNormal());
  const QORCircle_var made = factory->CreateCircle(radius_, plane, start, start + angle_);
  if (AnnMissing(made)) return E_UNEXPECTED;
  curve = made;
  return S_OK;
}

HRESULT QORAnnCircle::InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode) {
  return Relimit(first, second, mode);
}

// --------------------------------------------------------------------------------------------------------- Projection

HRESULT QORAnnCircle::ProjectOnPlane(const QORMathPlane& view, QORAnn2DGeoObject*& projection) const {
  const double tolerance = GetAnnTolerance(AnnLength);
  const QORMathDirection normal = Cross(first_, second_), viewNormal = view.GetNormal();
  // Cosine and sine of the angle between the two planes: slant is 0 face on, facing is 0 edge on.
  const double facing = normal * viewNormal, slant = Cross(normal, viewNormal).Norm();
  const QORMathPoint2D centre = ToView(centre_, view);

  if (slant < (Configuration().IsEffective(SinceFlatCircles) ? tolerance : tolerance / 100)) {
    // A 2D circle runs counter-clockwise, also when it is seen from the back.
    const QORMathPoint2D start = ToView(facing < 0 ? GetEndPoint() : GetStartPoint(), view);
    projection = new QORAnnCircle2D(QORAnnPoint2D(centre, Configuration()), start - centre, angle_, Configuration());
    return S_OK;
  }
  if (std::abs(facing) < tolerance) return ProjectEdgeOn(view, centre, projection);

  QORMathDirection u, v;
  view.GetDirections(u, v);
  // The planes meet along this direction, and there the circle keeps its full radius. Across it
  // the radius shrinks by the cosine: 10 seen at 60 degrees gives a half axis of 5.
  const QORMathDirection common = Cross(viewNormal, normal);
  const QORMathDirection2D majorAxis(common * u, common * v);
  double start, end;
  GetProjectedAngles(view, centre, majorAxis, start, end);
  projection = new QORAnnEllipse2D(QORAnnPoint2D(centre, Configuration()), radius_, radius_ * std::abs(facing),
                                   majorAxis, start, end, Configuration());
  return S_OK;
}

HRESULT QORAnnCircle::ProjectEdgeOn(const QORMathPlane& view, const QORMathPoint2D& centre,
                                    QORAnn2DGeoObject*& projection) const {
  const QORMathDirection viewNormal = view.GetNormal(), common = Cross(Cross(first_, second_), viewNormal);
  QORMathDirection u, v;
  view.GetDirections(u, v);
  const QORMathVector2D radius(radius_ * (common * u), radius_ * (common * v));
  const QORMathPoint2D diameter[] = {centre - radius, centre + radius};
  if (IsClosed()) {
    projection = new QORAnnLine2D(diameter[0], diameter[1], Configuration());
    return S_OK;
  }

  // The ends of the arc, then the ends of the diameter as far as they belong to it.
  int count;
  double* coordinates = nullptr;
  // The view normal as measuring direction yields the ends of the arc and those ends of the
  // visible diameter that the arc reaches. The array comes from new[] and belongs to the caller.
  if (FAILED(GetListOfAnchorPoint(&viewNormal.x, count, coordinates))) return E_FAIL;
  const std::unique_ptr<double[]> owner(coordinates);
  // An open arc has two ends and at most two more places; the test also keeps the loop within
  // points.
  if (count < 2 || count > 4) return E_FAIL;
  QORMathPoint2D points[4];
  for (int i = 0; i < count; ++i) points[i] = ToView(QORMathPoint(coordinates + 3 * i), view);

  QORMathPoint2D start = points[0], end = points[1];
  // With both ends of the diameter on the arc, the line covers all of it. With one, say radius 10
  // and an arc from 60 to 200 degrees, the arc ends are seen at 5 and -9.4 and the diameter ends
  // at -10: the line runs from 5 to -10.
  if (count == 4) {
    start = points[2];
    end = points[3];
  } else if (count == 3) {
    // From one end of the diameter to the farther end of the arc. The sense is stored in drawings.
    if (points[1].DistanceTo(points[2]) <= points[0].DistanceTo(points[2])) {
      end = points[2];
    } else {
      start = points[2];
      // Without SinceOrderedEnds the line finishes at the end of the diameter in this case too.
      if (!Configuration().IsEffective(SinceOrderedEnds)) std::swap(start, end);
    }
  }
  projection = new QORAnnExtLine2D(start, end, &diameter[0].x, &diameter[1].x, Configuration());
  return S_OK;
}

// Drops the part of direction that is square to the plane. If nothing is left, the 2D circle
// returns E_FAIL, and count and points stay as they were. The caller owns the array, three numbers
// for each point.
HRESULT QORAnnCircle::GetListOfAnchorPoint(const double* direction, int& count, double*& points) const {
  const QORMathDirection along = direction ? QORMathVector(direction) : QORMathVector();
  const double flatDirection[] = {along * first_, along * second_};
  const QORMathPlane plane(centre_, first_, second_);
  const QORMathVector2D start = ToView(centre_ + radiusVector_, plane) - QORMathPoint2D();
  const QORAnnCircle2D flat(QORAnnPoint2D(Configuration()), start, angle_, Configuration());

  int found;
  double* coordinates = nullptr;
  const HRESULT result = flat.GetListOfAnchorPoint(flatDirection, found, coordinates);
  if (FAILED(result)) return result;
  const std::unique_ptr<double[]> owner(coordinates);
  count = found;
  points = new double[3 * found];
  for (int i = 0; i < found; ++i) plane.EvalPoint(coordinates[2 * i], coordinates[2 * i + 1]).GetCoord(points + 3 * i);
  return result;
}
