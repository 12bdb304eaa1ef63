// A point of a view: a vertex, the centre of a circle, the end of a line.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeoObject.h"

// Keeps one pair of coordinates and answers from it what dimensioning asks of a 2D element. The
// constructors that take two numbers or an array delegate to the one that takes a point, which
// hands the configuration to the base and stores the coordinates. Through the overrides, code that
// knows just the base class can handle a point like other geometry.
class QORAnnPoint;
class QORMathPlane;
class IDMPoint2D;
using IDMPoint2D_var = QORVar<IDMPoint2D>;

enum QORAnnPointCharacteristics : int { AnnPointFinite = 0, AnnPointAtInfinity = 1 };

class QORAnnPoint2D : public QORAnn2DGeoObject {
  QOR_PLAIN_CLASS(QORAnnPoint2D, QORAnn2DGeoObject)
 public:
  // Gives no coordinates: the point starts as QORMathPoint2D makes it by default, so set them
  // before measuring.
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
  // Replaces both coordinates at once; the configuration given at construction stays.
  void SetCoord(const double* coordinates) { point_ = QORMathPoint2D(coordinates); }
  // Compares the bare coordinates and neither configuration, so both points must be given in the
  // same view: (0, 0) and (3, 4) are 5 apart.
  double DistanceTo(const QORAnnPoint2D& other) const { return point_.DistanceTo(other.point_); }
  // The place in space of the same coordinates on the plane, under the current version.
  HRESULT ConvertTo3D(const QORMathPlane& plane, QORAnnPoint& point) const;
  virtual HRESULT GetCharacteristics(QORAnnPointCharacteristics& characteristics) const;

  QORAnnPoint2D GetStartPoint(unsigned char inside = 0) const override;
  QORAnnPoint2D GetEndPoint(unsigned char inside = 0) const override;
  QOR_PLACING_OVERRIDES
  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const override;
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const override;
  double DistanceWithPoint(const QORMathPoint2D& point) const override;
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative,
                       QORMathVector2D* secondDerivative) const override;
  HRESULT ReverseDirection() override;  // S_FALSE

 private:
  // Held by value, so AsPoint hands out a copy and changing that leaves this element alone.
  QORMathPoint2D point_;
};
