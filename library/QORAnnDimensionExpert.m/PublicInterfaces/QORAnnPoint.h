// A point of the model: a vertex, a centre, a place on the geometry.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeoObject.h"

class QORAnnPoint2D;

class QORAnnPoint : public QORAnn3DGeoObject {
  QOR_PLAIN_CLASS(QORAnnPoint, QORAnn3DGeoObject)
 public:
  explicit QORAnnPoint(const QORAnnConfiguration& configuration) : QORAnn3DGeoObject(configuration) {}
  QORAnnPoint(const QORMathPoint& point, const QORAnnConfiguration& configuration)
      : QORAnn3DGeoObject(configuration), point_(point) {}
  // Three doubles. Null stands for the origin.
  QORAnnPoint(const double* coordinates, const QORAnnConfiguration& configuration)
      : QORAnnPoint(coordinates ? QORMathPoint(coordinates) : QORMathPoint(), configuration) {}

  QORMathPoint AsPoint() const { return point_; }
  void GetCoord(double* coordinates) const {
    if (coordinates) point_.GetCoord(coordinates);
  }
  double DistanceTo(const QORMathPoint& other) const { return point_.DistanceTo(other); }

  unsigned char IsIncluded(const QORMathPlane& plane) const override;
  HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const override;
  virtual HRESULT ProjectOnPlane(const QORMathPlane& plane, QORMathPoint2D& projection) const;
  virtual HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnnPoint2D& projection) const;
  QORMathPoint GetStartPoint(unsigned char = 0) const override { return point_; }
  QORMathPoint GetEndPoint(unsigned char = 0) const override { return point_; }

 protected:
  HRESULT CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const override;

 private:
  QORMathPoint point_;
};
