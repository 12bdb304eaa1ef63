// The smallest distance between two elements, as the view shows them.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// Elements that touch or lie over each other have none.
class QORAnnExpDistMinMax : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT Generate2D() override;
  HRESULT DispatchDimCase() override;

 private:
  struct Bound {
    std::unique_ptr<QORAnn2DGeometry> geometry;
    QORMathBox2D box;
  };
  using Outline = std::vector<Bound>;

  bool IsFace(int element) const;
  Outline ListOutline(int element) const;
  bool IsOverFace(int element, const QORMathPoint2D& point) const;

  bool isOnItem_ = false;  // a line that a view shows, which counts as it is
};
