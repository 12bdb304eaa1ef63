// A point of a view: a vertex, the centre of a circle, the end of a line.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeoObject.h"

class QORAnnPoint;
class QORMathPlane;
class IDMPoint2D;
using IDMPoint2D_var = QORVar<IDMPoint2D>;

enum QORAnnPointCharacteristics : int { AnnPointFinite = 0, AnnPointAtInfinity = 1 };

class QORAnnPoint2D : public QORAnn2DGeoObject {
  QOR_PLAIN_CLASS(QORAnnPoint2D, QORAnn2DGeoObject)
 public:
  explicit QORAnnPoint2D(const QORAnnConfiguration& configuration) : QORAnn2DGeoObject(configuration) {}
  QORAnnPoint2D(const QORMathPoint2D& point, const QORAnnConfiguration& configuration)
      : QORAnn2DGeoObject(configuration), point_(point) {}
  QORAnnPoint2D(double x, double y, const QORAnnConfiguration& configuration)
      : QORAnnPoint2D(QORMathPoint2D(x, y), configuration) {}
  QORAnnPoint2D(const double* coordinates, const QORAnnConfiguration& configuration)
      : QORAnnPoint2D(QORMathPoint2D(coordinates), configuration) {}
  // At (0, 0) when the element has no place.
  QORAnnPoint2D(const IDMPoint2D_var& element, const QORAnnConfiguration& configuration);

  QORMathPoint2D AsPoint() const { return point_; }
  void GetCoord(double* coordinates) const { point_.GetCoord(coordinates); }
  void SetCoord(const double* coordinates) { point_ = QORMathPoint2D(coordinates); }
  double DistanceTo(const QORAnnPoint2D& other) const { return point_.DistanceTo(other.point_); }
  // The place in space of the same coordinates on the plane, under the current version.
  HRESULT ConvertTo3D(const QORMathPlane& plane, QORAnnPoint& point) const;
  virtual HRESULT GetCharacteristics(QORAnnPointCharacteristics& characteristics) const;

  QORAnnPoint2D GetStartPoint(unsigned char inside) const override;
  QORAnnPoint2D GetEndPoint(unsigned char inside) const override;
  HRESULT GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                         QORAnnAssociativity& record) const override;
  HRESULT GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                         double* anchor) const override;
  HRESULT GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                               QORAnnAssociativity*& records) const override;
  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const override;
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const override;
  // In domain 0 too the value is a distance along the vector from the given point.
  HRESULT GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                      QORDimPositioningDomain domain, QORAnnAssociativity& record, double* place) const override;
  HRESULT GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                             QORAnnAssociativity& record, double& value,
                             QORDimPositioningDomain& domain) const override;
  double DistanceWithPoint(const QORMathPoint2D& point) const override;
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative,
                       QORMathVector2D* secondDerivative) const override;
  HRESULT ReverseDirection() override;  // S_FALSE

  // A point has none of these: the question is reported as a mistake of the caller.
  unsigned char IsOffsetable() const override;
  HRESULT GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const override;
  HRESULT GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                             QORMathPoint2D& second) const override;
  QORAnnCircle2D* GetLocalCircle(const QORMathPoint2D& at) const override;

 private:
  QORMathPoint2D point_;
};
