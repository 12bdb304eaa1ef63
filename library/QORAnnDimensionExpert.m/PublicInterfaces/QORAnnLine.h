// A straight segment of the model: a linear edge, an axis, a line of a silhouette.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeoObject.h"

class QORAnnLine2D;
class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORLine;
using QORLine_var = QORVar<QORLine>;

// Runs from its start to its end. Equal ends (within the length tolerance) are reported, but the line keeps them.
class QORAnnLine : public QORAnn3DGeoObject {
  QOR_PLAIN_CLASS(QORAnnLine, QORAnn3DGeoObject)
 public:
  explicit QORAnnLine(const QORAnnConfiguration& configuration) : QORAnn3DGeoObject(configuration) {}
  QORAnnLine(const QORMathPoint& start, const QORMathPoint& end, const QORAnnConfiguration& configuration);
  QORAnnLine(const QORLine_var& line, const QORAnnConfiguration& configuration);
  // A line of a view, brought into space. Without a view it lies at the origin.
  QORAnnLine(const QORAnnLine2D& line, const QORIView_var& view, const QORAnnConfiguration& configuration);

  QORMathDirection GetDirection() const { return end_ - start_; }
  virtual unsigned char IsPoint() const;  // not longer than the length tolerance
  virtual QORMathLine AsLine() const;     // unbounded; throws for a line without length
  virtual HRESULT ApplyTransformation(const QORMathTransformation& t);
  virtual HRESULT SetOrientation(short orientation);  // -1 exchanges the ends, any other value changes nothing

  unsigned char IsIncluded(const QORMathPlane& plane) const override;
  // A 2D line, or a 2D point when the view looks along the line.
  HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const override;
  QORMathPoint GetStartPoint(unsigned char = 0) const override { return start_; }
  QORMathPoint GetEndPoint(unsigned char = 0) const override { return end_; }
  HRESULT GetLength(double& length) const override;
  HRESULT InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode) override;

 protected:
  HRESULT CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const override;

 private:
  QORMathPoint start_, end_;
};
