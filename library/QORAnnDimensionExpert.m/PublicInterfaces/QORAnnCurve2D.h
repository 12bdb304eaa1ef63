// Curves of a view that are neither straight nor conic, and the base of those that are conic.
#pragma once

#include <optional>
#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOwnedCurve.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"

struct AnchorPoint;
class IDMCurve2D;
using IDMCurve2D_var = QORVar<IDMCurve2D>;

// Works on a modeler curve of its own, a copy of what it was made from.
class QORAnnCurve2D : public QORAnn2DGeoObject {
  QOR_PLAIN_CLASS(QORAnnCurve2D, QORAnn2DGeoObject)
 public:
  explicit QORAnnCurve2D(const QORAnnConfiguration& configuration) : QORAnn2DGeoObject(configuration) {}
  QORAnnCurve2D(const QORPCurve_var& curve, const QORAnnConfiguration& configuration);
  QORAnnCurve2D(const IDMCurve2D_var& element, const QORAnnConfiguration& configuration);
  QORAnnCurve2D(const QORAnnCurve2D& other);
  QORAnnCurve2D& operator=(const QORAnnCurve2D& other);

  // The drawing element that it was made from; E_FAIL when there was none.
  virtual HRESULT GetIDMCurve2D(IDMCurve2D_var& element) const;

  HRESULT GetLength(double& length) const override;
  HRESULT InnerRelimitation(const QORMathPoint2D& first, const QORMathPoint2D& second, int mode) override;
  HRESULT GetProjectedPCurve(QORPCurve_var& curve) const override;
  QORAnnPoint2D GetStartPoint(unsigned char inside = 0) const override;
  QORAnnPoint2D GetEndPoint(unsigned char inside = 0) const override;
  unsigned char IsOffsetable() const override;  // by 5 mm to one side at least
  HRESULT GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const override;
  HRESULT GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                             QORMathPoint2D& second) const override;
  QORAnnCircle2D* GetLocalCircle(const QORMathPoint2D& at) const override;

  // Beside its ends a curve offers the points where it runs along the direction, then those where it runs across. The
  // record counts them from 1 in its parameter (apTangencyPoint). Positioning values are plain distances.
  QOR_PLACING_OVERRIDES
  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const override;
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const override;
  double DistanceWithPoint(const QORMathPoint2D& point) const override;
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative,
                       QORMathVector2D* secondDerivative) const override;

 protected:
  // The modeler curve, made when it is first asked for. Null when there is none to be had.
  const QORPCurve_var& GetPCurve() const;
  // Makes the modeler curve from what the kind knows of itself. Null for a plain curve, which is nothing but that
  // curve.
  virtual QORPCurve_var CreatePCurve() const;
  // Reads what the wrapper keeps of a modeler curve. E_FAIL, and nothing changes, when it is of another kind.
  virtual HRESULT InitData(const QORPCurve_var& curve);

  // Takes a copy of the element as its modeler curve, and answers it; null when the element has none.
  const QORPCurve_var& TakeGeometryOf(const QORBaseUnknown_var& element);
  // The circle that touches the curve where it is nearest to the point, and bends like it, up to the largest radius.
  // New; null where the curve is straight.
  QORAnnCircle2D* MakeLocalCircle(const QORMathPoint2D& at, double largestRadius) const;

  QORMathPoint2D start_, end_;

 private:
  // All wrappers keep their curves on one plane, so that they can be measured against each other.
  void TakeCopyOf(const QORPCurve_var& curve);
  std::optional<std::vector<QORMathPoint2D>> GetTangencyPoints(const QORMathDirection2D& direction) const;
  std::vector<AnchorPoint> GetAnchorPoints(QORDrwDimType type, const double* direction) const;

  mutable QORAnnOwnedCurve curve_;  // GetPCurve reads it
  IDMCurve2D_var element_;
};
