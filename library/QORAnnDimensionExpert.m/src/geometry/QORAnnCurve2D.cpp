/*
 * Answers what a dimension asks of a plane curve: its ends, length and extremes, the places it can
 * be anchored at, and the values that position it. The ends are kept in start_ and end_, the shape
 * in curve_, a clone on the factory's support plane. GetPCurve hands that clone out and, if there
 * is none yet, asks CreatePCurve for one, so a class that works from numbers needs no modeler
 * curve until then. An anchor found from a pick is noted in a QORAnnAssociativity record and found
 * again from it later, so both ways must list the places in the same order.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve2D.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

}  // namespace

QORAnnCurve2D::QORAnnCurve2D(const QORPCurve_var& curve, const QORAnnConfiguration& configuration)
    : QORAnn2DGeoObject(configuration) {
  TakeCopyOf(curve);
  QORAnnCurve2D::InitData(curve_.Get());
}

QORAnnCurve2D::QORAnnCurve2D(const IDMCurve2D_var& element, const QORAnnConfiguration& configuration)
    : QORAnn2DGeoObject(configuration), element_(element) {
  QORAnnCurve2D::InitData(TakeGeometryOf(element));
}

QORAnnCurve2D::QORAnnCurve2D(const QORAnnCurve2D& other)
    : QORAnn2DGeoObject(other), start_(other.start_), end_(other.end_), element_(other.element_) {
  // Each object holds its own clone, so changing the curve of one leaves the other as it was. This
  // reads curve_ and not GetPCurve, which would build a curve just to copy it.
  TakeCopyOf(other.curve_.Get());
}

QORAnnCurve2D& QORAnnCurve2D::operator=(const QORAnnCurve2D& other) {
  if (this == &other) return *this;
  QORAnn2DGeoObject::operator=(other);
  TakeCopyOf(other.curve_.Get());
  start_ = other.start_;
  end_ = other.end_;
  element_ = other.element_;
  return *this;
}

// Clones into _GeoFactory and moves the clone to the factory's support plane, which
// GetTangencyPoints later reads back from the curve. A clone that fails leaves curve_ empty, and
// the next GetPCurve turns to CreatePCurve.
void QORAnnCurve2D::TakeCopyOf(const QORPCurve_var& curve) {
  const QORPCurve_var copy = QORAnnCurvesServices::CloneTheCurve(curve, _GeoFactory);
  if (copy) copy->SetSupport(_GeoFactory->GetSupportPlane());
  curve_.Set(copy);
}

const QORPCurve_var& QORAnnCurve2D::TakeGeometryOf(const QORBaseUnknown_var& element) {
  const QORI2DEquivalentGeometry_var equivalent = element;
  if (!equivalent) return curve_.Get();
  // The element hands out the same object again, so what it builds can't be ours.
  const QORAnnTemporaryContainer own;
  QORGeometry_var geometry;
  unsigned char isNew;
  // The clone has to be taken before own goes out of scope at the return. When building fails,
  // curve_ keeps what it held.
  if (SUCCEEDED(equivalent->BuildGeometry(own, geometry, isNew))) TakeCopyOf(geometry);
  return curve_.Get();
}

HRESULT QORAnnCurve2D::InitData(const QORPCurve_var& curve) {
  return QORAnnCurvesServices::GetEndPoints(curve, start_, end_, 0);
}

QORPCurve_var QORAnnCurve2D::CreatePCurve() const { return nullptr; }

const QORPCurve_var& QORAnnCurve2D::GetPCurve() const {
  // A null from CreatePCurve is not remembered as a failure, so the next call tries again.
  if (!curve_.Get()) curve_.Set(CreatePCurve());
  return curve_.Get();
}

HRESULT QORAnnCurve2D::GetIDMCurve2D(IDMCurve2D_var& element) const {
  if (!element_) return E_FAIL;
  element = element_;
  return S_OK;
}

HRESULT QORAnnCurve2D::GetLength(double& length) const {
  if (!GetPCurve()) return E_FAIL;
  length = QORAnnCurvesServices::GetLength(GetPCurve());
  return S_OK;
}

HRESULT QORAnnCurve2D::InnerRelimitation(const QORMathPoint2D& first, const QORMathPoint2D& second, int mode) {
  if (!GetPCurve()) return E_FAIL;
  QORPCurve_var curve = GetPCurve();
  const HRESULT result = QORAnnCurvesServices::RelimitCurve(curve, first, second, mode);
  // start_ and end_ still belong to the curve as it was before. Without this, anchors and extremes
  // would stay at the old ends.
  if (SUCCEEDED(result)) InitData(curve);
  return result;
}

HRESULT QORAnnCurve2D::GetProjectedPCurve(QORPCurve_var& curve) const {
  if (!GetPCurve()) return E_FAIL;
  curve = GetPCurve();
  return S_OK;
}

QORAnnPoint2D QORAnnCurve2D::GetStartPoint(unsigned char inside) const {
  QORMathPoint2D start = start_, end;
  if (inside) QORAnnCurvesServices::GetEndPoints(GetPCurve(), start, end, inside);
  return {start, Configuration()};
}

QORAnnPoint2D QORAnnCurve2D::GetEndPoint(unsigned char inside) const {
  QORMathPoint2D start, end = end_;
  if (inside) QORAnnCurvesServices::GetEndPoints(GetPCurve(), start, end, inside);
  return {end, Configuration()};
}

unsigned char QORAnnCurve2D::IsOffsetable() const {
  if (!GetPCurve()) return 0;
  // One side is enough: a bend tighter than 5 may rule out the offset towards its centre and still
  // allow the one away from it. Both attempts land in own and go with it.
  const QORAnnTemporaryContainer own;
  QORPCurve_var offset;
  return SUCCEEDED(QORAnnCurvesServices::PCurveOffset(own, GetPCurve(), 5, offset)) ||
         SUCCEEDED(QORAnnCurvesServices::PCurveOffset(own, GetPCurve(), -5, offset));
}

HRESULT QORAnnCurve2D::GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const {
  if (!GetPCurve()) return E_FAIL;
  const QORPCurve_var& curve = GetPCurve();
  QORMathVector2D along;
  curve->EvalUV(curve->GetLimits().GetLow(), &along);
  // -Turned is a quarter turn clockwise, so a curve running along (1, 0) gets the normal (0, -1).
  // Both normals thus lie to the right of the curve's course, and a reversed curve has them on the
  // other side.
  atStart = QORMathDirection2D(-Turned(along));
  curve->EvalUV(curve->GetLimits().GetHigh(), &along);
  atEnd = QORMathDirection2D(-Turned(along));
  return S_OK;
}

// Where the curve runs along the direction, by parameter. Nothing when that can't be told.
std::optional<std::vector<QORMathPoint2D>> QORAnnCurve2D::GetTangencyPoints(const QORMathDirection2D& direction) const {
  const QORPCurve_var& curve = GetPCurve();
  if (!curve) return {};
  const QORMathPlane plane = curve->GetSupport()->GetPlane();
  std::vector<QORMathPoint2D> points;
  try {
    // The tangency search works in space, so the direction is carried into the plane as the
    // difference of two points, which keeps the plane's origin out of it.
    const QORMathVector along = plane.EvalPoint(direction.x, direction.y) - plane.GetOrigin();
    for (const QORMathPoint& each : QORDynCreateExtractSameTangent(curve, along)) {
      QORMathPoint2D& point = points.emplace_back();
      plane.Project(each, point.x, point.y);
    }
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    return {};
  }
  return points;
}

HRESULT QORAnnCurve2D::GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                                          QORMathPoint2D& second) const {
  first = start_;
  second = end_;
  // The curve turns back where it runs across the direction.
  if (auto points = GetTangencyPoints(-Turned(direction))) {
    // The extremes may lie at the ends or between them. For the half circle from (1, 0) over (0,
    // 1) to (-1, 0) and the direction (0, 1), both ends are at height 0, and it takes the turning
    // point (0, 1) to get the height of 1.
    points->insert(points->end(), {start_, end_});
    GetFarthestPair(*points, direction, first, second);
  }
  // The order follows the direction and not the way the curve runs, so callers can tell the two
  // points apart.
  if (IsBeyond(second, first, direction)) std::swap(first, second);
  return S_OK;
}

QORAnnCircle2D* QORAnnCurve2D::GetLocalCircle(const QORMathPoint2D& at) const {
  return MakeLocalCircle(at, GetAnnTolerance(AnnInfinity));
}

QORAnnCircle2D* QORAnnCurve2D::MakeLocalCircle(const QORMathPoint2D& at, double largestRadius) const {
  QORMathPoint2D point;
  double distance;
  QORMathVector2D along, bend;
  if (FAILED(ProjectPoint(at, nullptr, point, distance, &along, &bend))) return nullptr;
  // The radius of curvature is speed³ / |turn|. At the end of the major axis of an ellipse with
  // radii 2 and 1, along is (0, 1) and bend is (-2, 0): turn is 2, the radius 0.5 and toCentre
  // (-0.5, 0). The sign of turn tells on which side the centre lies.
  const double speed = along.Norm(), turn = Cross(along, bend);
  if (speed <= GetAnnTolerance(AnnNumeric) || turn == 0) return nullptr;
  const double radius = std::min(speed * speed * speed / std::abs(turn), largestRadius);
  const QORMathVector2D toCentre = std::copysign(radius / speed, turn) * Turned(along);
  // The new circle belongs to the caller.
  return new QORAnnCircle2D(QORAnnPoint2D(point + toCentre, Configuration()), -toCentre, QOR2PI, Configuration());
}

// ------------------------------------------------------------------------------------------------------- Anchor points

std::vector<AnchorPoint> QORAnnCurve2D::GetAnchorPoints(QORDrwDimType type, const double* direction) const {
  if (type != DrwDimDistance) return {};
  std::vector<AnchorPoint> places = {{start_, apExtremity1}};
  // On a closed curve both ends are one point, which is listed once.
  if (!IsClosed()) places.emplace_back(end_, apExtremity2);
  if (!direction) return places;

  const QORMathDirection2D along = QORMathVector2D(direction);
  // Ranks run from 1 through both passes, first where the curve runs along the direction, then
  // where it runs across. They go out in the records, so another order would make existing records
  // point elsewhere.
  int rank = 0;
  for (const QORMathDirection2D& each : {along, QORMathDirection2D(-Turned(along))})
    for (const QORMathPoint2D& point : GetTangencyPoints(each).value_or(std::vector<QORMathPoint2D>()))
      places.emplace_back(point, apTangencyPoint, siUndefined, ++rank);
  return places;
}

HRESULT QORAnnCurve2D::GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                            QORAnnAssociativity*& records) const {
  HandOut(GetAnchorPoints(type, direction), count, points, records);
  return S_OK;
}

HRESULT QORAnnCurve2D::GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                      QORAnnAssociativity& record) const {
  if (!anchor) return E_FAIL;
  if (type == DrwDimDistanceMin) return S_OK;
  // A length has two anchors, so anchor must have room for two points.
  if (type == DrwDimLength) return GetAnchorPoint(type, record, direction, anchor);

  record.CurvePoint = apExtremity1;
  Write(anchor, start_);
  if (!pick) return S_OK;
  const QORMathPoint2D near(pick);
  double best = near.DistanceTo(start_);
  for (const AnchorPoint& each : GetAnchorPoints(type, direction)) {
    // A place that is hit already is kept. The ends come first in the list, so a tangency point
    // that falls on an end does not replace it.
    if (best < tolerance) break;
    const double distance = near.DistanceTo(each.point);
    if (!IsNearer(distance, best)) continue;
    best = distance;
    Write(anchor, each.point);
    record.Side = each.record.Side;
    record.CurvePoint = each.record.CurvePoint;
    record.Parameter = each.record.Parameter;
  }
  return S_OK;
}

HRESULT QORAnnCurve2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                      double* anchor) const {
  if (!anchor) return E_INVALIDARG;
  if (type == DrwDimDistanceMin) return S_OK;
  if (type == DrwDimLength) {
    QORMathPoint2D first = start_, second = end_;
    if (direction) GetTheTwoExtremums(-Turned(QORMathVector2D(direction)), first, second);
    Write(anchor, first, second);
    return S_OK;
  }
  Write(anchor, record.CurvePoint == apExtremity2 ? end_ : start_);
  double rank = std::trunc(record.Parameter);
  if (record.CurvePoint != apTangencyPoint || !direction || rank == 0) return S_OK;
  if (!GetPCurve()) return E_FAIL;

  std::vector<AnchorPoint> places = GetAnchorPoints(DrwDimDistance, direction);
  // The ranks count tangency points alone, so with the ends gone the one wanted stands at rank -
  // 1.
  std::erase_if(places, [](const AnchorPoint& each) { return each.record.CurvePoint != apTangencyPoint; });
  // Edited curves lose such points in pairs.
  const double count = static_cast<double>(places.size());
  // Keeps the rank odd or even while bringing it into range: with 2 places left, rank 4 becomes 2
  // and rank 3 becomes 1. With none left, rank 1 becomes -1 and the end written above stays.
  if (rank > count) rank = count - std::fmod(rank - count, 2);
  if (rank >= 1) Write(anchor, places[static_cast<std::size_t>(rank) - 1].point);
  return S_OK;
}

HRESULT QORAnnCurve2D::GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const {
  // Where the curve runs along a direction can't be told without one, so point is left alone.
  if (record.CurvePoint == apTangencyPoint) return S_FALSE;
  point = record.CurvePoint == apExtremity2 ? end_ : start_;
  return S_OK;
}

HRESULT QORAnnCurve2D::GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const {
  QORAnnAssociativity record;
  return GetAnchorPoint(DrwDimDistance, &near.x, nullptr, &point.x, record);
}

// -------------------------------------------------------------------------------------------------------- Positioning

HRESULT QORAnnCurve2D::GetRefPoint(QORDrwDimType, const double* point, const double* vector, double value,
                                   QORDimPositioningDomain, QORAnnAssociativity&, double* place) const {
  if (!place || !point || !vector) return E_FAIL;
  // The vector is brought to length 1, so value is a true distance: from (1, 2) along (0, 4) by 3
  // leads to (1, 5).
  Write(place, QORMathPoint2D(point) + value * QORMathDirection2D(QORMathVector2D(vector)));
  return S_OK;
}

HRESULT QORAnnCurve2D::GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                                          QORAnnAssociativity& record, double& value,
                                          QORDimPositioningDomain& domain) const {
  if (!point || !direction || (type != DrwDimDistance && type != DrwDimLength)) return E_FAIL;
  domain = DimPosDomain1;
  QORMathPoint2D anchor;
  // Asked as a distance even for a length, which would write two points into the one anchor.
  const HRESULT result = GetAnchorPoint(DrwDimDistance, record, direction, &anchor.x);
  // The reverse of GetRefPoint, except that direction is not normalised here: value is a true
  // distance if direction has length 1.
  value = (QORMathPoint2D(point) - anchor) * QORMathVector2D(direction);
  return result;
}

double QORAnnCurve2D::DistanceWithPoint(const QORMathPoint2D& point) const {
  QORMathPoint2D nearest;
  double distance;
  return SUCCEEDED(ProjectPoint(point, nullptr, nearest, distance, nullptr, nullptr)) ? distance : 0;
}

HRESULT QORAnnCurve2D::ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction,
                                    QORMathPoint2D& projected, double& distance, QORMathVector2D* firstDerivative,
                                    QORMathVector2D* secondDerivative) const {
  return QORAnnCurvesServices::ProjectPointOnPCurve(GetPCurve(), point, direction, Configuration(), projected, distance,
                                                    firstDerivative, secondDerivative);
}
