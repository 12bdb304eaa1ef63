// Lengths along a curve, and along a circle.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// The line is straight or follows the curve, as the representation mode tells. A curved length of a circle becomes a
// DrwDimLengthCircular, unless it is measured in true size.
class QORAnnExpCurvilinear : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;

 protected:
  HRESULT Generate3D() override;
  HRESULT Generate2D() override;
  HRESULT DispatchDimCase() override;
  HRESULT ComputeValue() override;

 private:
  struct Way {
    QORMathVector2D along, offStart,
        offEnd;  // unit vectors: of the line, and from the curve's ends to those of the line
  };
  HRESULT CheckKind();
  Way GetWay(const QORMathPoint2D& start, const QORMathPoint2D& end) const;
  bool FindOffset(const QORMathPoint2D& start, const Way& way);
};
