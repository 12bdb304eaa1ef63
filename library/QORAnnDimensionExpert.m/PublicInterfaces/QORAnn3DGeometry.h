// A value that holds any piece of 3D geometry.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeometryHolder.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint.h"

class QORAnn2DGeometry;

// An empty holder answers every question with an error, 0 or null.
class QORAnn3DGeometry
    : public QORAnnGeometryHolder<QORAnn3DType, QORAnn3DGeoObject, QORAnnHeld<d3Point, QORAnnPoint>,
                                  QORAnnHeld<d3Line, QORAnnLine>, QORAnnHeld<d3Circle, QORAnnCircle>,
                                  QORAnnHeld<d3Ellipse, QORAnnEllipse>, QORAnnHeld<d3Curve, QORAnnCurve>> {
 public:
  QORAnn3DGeometry() = default;
  // Holds a copy.
  QORAnn3DGeometry(const QORAnn3DGeoObject& object) { SetObject(&object); }
  explicit QORAnn3DGeometry(const QORAnn3DGeoObject* object) { SetObject(object); }
  // A 2D element of a view as it lies in space: a point or a curve. Empty for anything else.
  QORAnn3DGeometry(const QORBaseUnknown_var& element, const QORAnnConfiguration& configuration);

  // New copies of what is held, the caller deletes them; null when it is something else. Approximate: a curve that runs
  // along a circle gives that circle.
  QORAnnPoint* AsPoint() const { return CopyAs<QORAnnPoint>(d3Point); }
  QORAnnLine* AsLine() const { return CopyAs<QORAnnLine>(d3Line); }
  QORAnnCircle* AsCircle(unsigned char approximate) const;

  QORGeometry_var GetGeometry(const QORGeoFactory_var& factory) const;  // made in the factory
  HRESULT GetLength(double& length) const;
  unsigned char IsIncluded(const QORMathPlane& plane) const;
  HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeometry& projection) const;
  // The end is 1 for the start and 2 for the end, whichever is nearer along the curve. It may be null; points leave it
  // untouched.
  HRESULT DistanceWithPoint(const QORMathPoint& point, double& distance, int* nearerEnd) const;
};
