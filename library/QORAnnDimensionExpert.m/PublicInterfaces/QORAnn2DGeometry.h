// Any one piece of 2D view geometry, as analysis, dimension experts and connectors hand it on.
#pragma once

#include <optional>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeometryHolder.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"

class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;

// What the queries of the wrappers mean stands with QORAnn2DGeoObject; an empty holder answers E_FAIL, 0 or null.
class QORAnn2DGeometry
    : public QORAnnGeometryHolder<QORAnn2DType, QORAnn2DGeoObject, QORAnnHeld<d2Point, QORAnnPoint2D>,
                                  QORAnnHeld<d2Line, QORAnnLine2D>, QORAnnHeld<d2Line, QORAnnExtLine2D>,
                                  QORAnnHeld<d2Line, QORAnnAxis2D>, QORAnnHeld<d2Circle, QORAnnCircle2D>,
                                  QORAnnHeld<d2Ellipse, QORAnnEllipse2D>, QORAnnHeld<d2Curve, QORAnnCurve2D>> {
 public:
  QORAnn2DGeometry() = default;
  QORAnn2DGeometry(const QORAnn2DGeoObject& object) { SetObject(&object); }
  explicit QORAnn2DGeometry(const QORAnn2DGeoObject* object) { SetObject(object); }
  // From a curve of the modeler or a drawing element. What is smaller than the length tolerance becomes a point; an
  // element without 2D geometry leaves the holder empty.
  QORAnn2DGeometry(QORBaseUnknown* element, const QORAnnConfiguration& configuration);

  // Holds a copy. E_FAIL, and an empty holder, for null and unknown classes.
  HRESULT Set2DGeoObject(const QORAnn2DGeoObject* object) { return SetObject(object); }

  // New copies for the caller, who deletes them; null when another kind is held. A line keeps its exact class.
  QORAnnPoint2D* AsPoint() const { return CopyAs<QORAnnPoint2D>(d2Point); }
  QORAnnLine2D* AsLine() const { return CopyAs<QORAnnLine2D>(d2Line); }
  QORAnnCircle2D* AsCircle() const { return CopyAs<QORAnnCircle2D>(d2Circle); }
  QORAnnEllipse2D* AsEllipse() const { return CopyAs<QORAnnEllipse2D>(d2Ellipse); }
  QORAnnCurve2D* AsCurve() const { return CopyAs<QORAnnCurve2D>(d2Curve); }

  QORMathPoint2D GetStartPoint(unsigned char inside = 0) const;
  QORMathPoint2D GetEndPoint(unsigned char inside = 0) const;
  unsigned char IsClosed() const;
  unsigned char IsOffsetable() const;
  HRESULT GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const;
  HRESULT GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first, QORMathPoint2D& second) const;
  QORAnnCircle2D* GetLocalCircle(const QORMathPoint2D& at) const;
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative, QORMathVector2D* secondDerivative) const;

  // 1 = the element could tell. The other geometry has no influence.
  int GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                     QORAnnAssociativity& record, const QORAnn2DGeometry* other = nullptr) const;
  int GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction, double* anchor,
                     const QORAnn2DGeometry* other = nullptr) const;
  HRESULT GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                               QORAnnAssociativity*& records, const QORAnn2DGeometry* other = nullptr) const;
  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const;
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const;
  HRESULT GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                      QORDimPositioningDomain domain, QORAnnAssociativity& record, double* place) const;
  HRESULT GetRefPoint(QORDrwDimType type, const QORMathPoint2D& point, const QORMathVector2D& vector, double value,
                      QORDimPositioningDomain domain, QORAnnAssociativity& record, QORMathPoint2D& place) const;
  HRESULT GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                             QORAnnAssociativity& record, double& value, QORDimPositioningDomain& domain) const;
  HRESULT GetPositioningData(QORDrwDimType type, const QORMathPoint2D& point, const QORMathVector2D& direction,
                             QORAnnAssociativity& record, double& value, QORDimPositioningDomain& domain) const;

  std::optional<QORMathPoint2D> GetCentre() const;  // of a circle or ellipse; none: it is something else
  // Where the element counts as picked when nobody picked: its start, or the centre of a circle or ellipse.
  QORMathPoint2D GetDefaultSelectionPt() const;
  // The middle of the element; of a circle the point in that direction from its centre, if one is given. The largest
  // double in an empty holder.
  QORMathPoint2D GetReferencePt(const double* direction) const;

  // The nearest places of the two. Modeler curves, one for each side that is no point, save making them. The distance
  // is -1 on failure.
  HRESULT GetMinDistance(const QORAnn2DGeometry& other, QORMathPoint2D& nearest, QORMathPoint2D& otherNearest,
                         double& distance, QORPCurve* curve = nullptr, QORPCurve* otherCurve = nullptr) const;

  // A place by number: on a line the share of its length, from 0 at the start; else the parameter of its modeler curve.
  HRESULT GetAnnParamAtPoint(const QORMathPoint2D& point, double& param, double& distance) const;
  HRESULT GetPointAtAnnParam(double param, QORMathPoint2D& point) const;

  HRESULT IsIdentical(const QORAnn2DGeometry& other) const;  // S_OK the same in either sense, S_FALSE another
  // The direction in which a dimension on a line is offset: along the line; across it for lengths and for radii and
  // diameters of edges. E_FAIL for anything but a line.
  HRESULT GetNormal(QORDrwDimType type, QORMathVector2D& normal) const;
  // A new modeler curve in the container.
  HRESULT GetPCurve(const QORGeoFactory_var& factory, QORPCurve_var& curve) const;
  // 1 left of the element, for an eye at the tip of the normal, or inside a circle; else -1. 0: it can't be told.
  int SideSign(const QORMathPoint2D& point, const QORMathVector& normal) const;
};
