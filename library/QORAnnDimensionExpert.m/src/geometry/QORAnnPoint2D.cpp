/*
 * Lets a single 2D point answer the questions a dimension asks of any 2D geometry: ends, anchors,
 * distance, projection and the placing of the dimension. Since there is just one place to offer,
 * most answers are the stored point itself, and arguments such as the dimension type or a pick
 * have no influence. The associativity records passed in are left untouched, except in the list of
 * anchors, which hands out its own.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"

#include <cmath>

#include "host/drawing/elements_2d.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint.h"

QORAnnPoint2D::QORAnnPoint2D(const IDMPoint2D_var& element, const QORAnnConfiguration& configuration)
    : QORAnn2DGeoObject(configuration) {
  double coordinates[2];
  // If the element can't give its coordinates, the point keeps its initial value and the
  // constructor reports nothing.
  if (SUCCEEDED(element->GetPointData(coordinates))) point_ = QORMathPoint2D(coordinates);
}

HRESULT QORAnnPoint2D::ConvertTo3D(const QORMathPlane& plane, QORAnnPoint& point) const {
  // The 3D point gets a default configuration, not the one of this object.
  point = QORAnnPoint(plane.EvalPoint(point_.x, point_.y), QORAnnConfiguration());
  return S_OK;
}

HRESULT QORAnnPoint2D::GetCharacteristics(QORAnnPointCharacteristics& characteristics) const {
  constexpr double infinity = GetAnnTolerance(AnnInfinity);
  // One coordinate that reaches the limit is enough to put the point at infinity.
  const bool isFinite = std::abs(point_.x) < infinity && std::abs(point_.y) < infinity;
  characteristics = isFinite ? AnnPointFinite : AnnPointAtInfinity;
  return S_OK;
}

QORAnnPoint2D QORAnnPoint2D::GetStartPoint(unsigned char) const { return *this; }
QORAnnPoint2D QORAnnPoint2D::GetEndPoint(unsigned char) const { return *this; }

HRESULT QORAnnPoint2D::GetAnchorPoint(QORDrwDimType, const double*, const double*, double* anchor,
                                      QORAnnAssociativity&) const {
  if (!anchor) return E_FAIL;
  Write(anchor, point_);
  return S_OK;
}

HRESULT QORAnnPoint2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                      double* anchor) const {
  return GetAnchorPoint(type, nullptr, direction, anchor, record);
}

HRESULT QORAnnPoint2D::GetListOfAnchorPoint(QORDrwDimType, const double*, int& count, double*& points,
                                            QORAnnAssociativity*& records) const {
  // The list holds one entry, the point itself, marked apUndefined because it is no particular
  // spot of a curve.
  HandOut({{point_, apUndefined}}, count, points, records);
  return S_OK;
}

HRESULT QORAnnPoint2D::GetCarPoint(QORAnnAssociativity&, QORMathPoint2D& point) const {
  point = point_;
  return S_OK;
}
HRESULT QORAnnPoint2D::GetCarPoint(const QORMathPoint2D&, QORMathPoint2D& point) const {
  point = point_;
  return S_OK;
}

// Finds the place at a given value along the vector from the given point; it undoes
// GetPositioningData when that is asked with a unit direction and the point is measured from the
// stored one.
HRESULT QORAnnPoint2D::GetRefPoint(QORDrwDimType, const double* point, const double* vector, double value,
                                   QORDimPositioningDomain domain, QORAnnAssociativity&, double* place) const {
  if (!place) return E_FAIL;
  if (!point || !vector) return E_INVALIDARG;
  const QORMathPoint2D origin(point);
  const bool isPlaced = domain == DimPosDomain0 || domain == DimPosDomain1;
  // The vector gives the direction and the value the length: from (2, 3) along (0, 5) with value 4
  // the place is (2, 7). In other domains the place is still written, as the bare origin, although
  // the call returns E_FAIL.
  Write(place, isPlaced ? origin + value * QORMathDirection2D(QORMathVector2D(vector)) : origin);
  return isPlaced ? S_OK : E_FAIL;
}

HRESULT QORAnnPoint2D::GetPositioningData(QORDrwDimType, const double* point, const double* direction,
                                          QORAnnAssociativity&, double& value, QORDimPositioningDomain& domain) const {
  if (!point || !direction) return E_INVALIDARG;
  // This is the signed way from the stored point along the direction: from (2, 3) to (5, 9) along
  // (1, 0) it is 3. The direction is used unscaled, so the value is a length when the vector has
  // length 1.
  value = (QORMathPoint2D(point) - point_) * QORMathVector2D(direction);
  domain = DimPosDomain1;
  return S_OK;
}

double QORAnnPoint2D::DistanceWithPoint(const QORMathPoint2D& point) const { return point_.DistanceTo(point); }

HRESULT QORAnnPoint2D::ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D*, QORMathPoint2D& projected,
                                    double& distance, QORMathVector2D*, QORMathVector2D*) const {
  projected = point_;
  distance = point_.DistanceTo(point);
  return S_OK;
}

// A point has no direction to turn; S_FALSE still counts as success for callers that test with
// SUCCEEDED.
HRESULT QORAnnPoint2D::ReverseDirection() { return S_FALSE; }
