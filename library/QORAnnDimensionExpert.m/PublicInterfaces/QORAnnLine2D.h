// Straight elements of a view: lines, the axes of the view, and circles seen edge-on.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOwnedCurve.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"

class IDMLine2D;
using IDMLine2D_var = QORVar<IDMLine2D>;
class QORI2DDirection;
using QORI2DDirection_var = QORVar<QORI2DDirection>;
class QORPLine;
using QORPLine_var = QORVar<QORPLine>;

enum QORAnnLineCharacteristics : int { AnnLineBounded = 0, AnnLineHalfBounded = 1, AnnLineUnbounded = 2 };

// A segment from a start to an end. The ends of an unbounded line lie at infinity (AnnInfinity).
class QORAnnLine2D : public QORAnn2DGeoObject {
  QOR_PLAIN_CLASS(QORAnnLine2D, QORAnn2DGeoObject)
 public:
  explicit QORAnnLine2D(const QORAnnConfiguration& configuration) : QORAnn2DGeoObject(configuration) {}
  QORAnnLine2D(const QORMathPoint2D& start, const QORMathPoint2D& end, const QORAnnConfiguration& configuration)
      : QORAnn2DGeoObject(configuration), start_(start), end_(end) {}
  QORAnnLine2D(const QORPLine_var& line, const QORAnnConfiguration& configuration);
  QORAnnLine2D(const IDMLine2D_var& element, const QORAnnConfiguration& configuration);

  QORMathLine2D AsLine() const { return {start_, end_}; }      // unbounded; throws for a line that is a point
  unsigned char IsPoint() const;                               // not longer than the length tolerance
  unsigned char IsIdentical(const QORAnnLine2D& other) const;  // in either sense
  virtual QORAnnPoint2D GetCenter() const;
  virtual QORMathDirection2D GetDirection() const;  // from start to end
  virtual unsigned char IsIncluded(const QORMathPoint2D& point) const;
  virtual HRESULT GetCharacteristics(QORAnnLineCharacteristics& endsAtInfinity) const;

  HRESULT GetLength(double& length) const override;
  HRESULT InnerRelimitation(const QORMathPoint2D& first, const QORMathPoint2D& second, int mode) override;
  HRESULT GetProjectedPCurve(QORPCurve_var& curve) const override;
  QORAnnPoint2D GetStartPoint(unsigned char inside = 0) const override;
  QORAnnPoint2D GetEndPoint(unsigned char inside = 0) const override;
  unsigned char IsOffsetable() const override;  // a bounded one
  HRESULT GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const override;
  // The record names an end, or the middle. Radius kinds run from the middle to an end.
  QOR_PLACING_OVERRIDES
  double DistanceWithPoint(const QORMathPoint2D& point) const override;
  // The foot at right angles, whatever the direction. The first derivative is the way from start to end, the second 0.
  HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                       double& distance, QORMathVector2D* firstDerivative,
                       QORMathVector2D* secondDerivative) const override;
  HRESULT ReverseDirection() override;

  HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const override;  // E_FAIL: a line has none
  HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const override;

 protected:
  void SetEnds(QORMathPoint2D start, QORMathPoint2D end);

 private:
  QORMathPoint2D start_, end_;
  mutable QORAnnOwnedCurve curve_;  // made when it is asked for
};

// An axis of the view, as long as it is drawn, or a drawing line that counts as a mere direction.
class QORAnnAxis2D : public QORAnnLine2D {
  QOR_PLAIN_CLASS(QORAnnAxis2D, QORAnnLine2D)
 public:
  QORAnnAxis2D(const QORI2DDirection_var& element, const QORAnnConfiguration& configuration);

  // Always the start.
  HRESULT GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                         QORAnnAssociativity& record) const override;
  HRESULT GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                         double* anchor) const override;
};

// An arc seen edge-on. Angles, and radii and diameters of edges and tori, are measured on its whole diameter, the
// alternate segment; all else on what is there.
class QORAnnExtLine2D : public QORAnnLine2D {
  QOR_PLAIN_CLASS(QORAnnExtLine2D, QORAnnLine2D)
 public:
  QORAnnExtLine2D(const QORMathPoint2D& start, const QORMathPoint2D& end, const double alternateStart[2],
                  const double alternateEnd[2], const QORAnnConfiguration& configuration)
      : QORAnnLine2D(start, end, configuration), alternateStart_(alternateStart), alternateEnd_(alternateEnd) {}

  virtual QORAnnPoint2D GetAlternateStartPoint() const;
  virtual QORAnnPoint2D GetAlternateEndPoint() const;

  QOR_PLACING_OVERRIDES
  HRESULT ReverseDirection() override;

 private:
  QORAnnLine2D MeasuredLine(QORDrwDimType type) const;

  QORMathPoint2D alternateStart_, alternateEnd_;
};
