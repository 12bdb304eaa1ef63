// The smallest distance between two elements, as the view shows them.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// Elements that touch or lie over each other have none.
class QORAnnExpDistMinMax : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;

 protected:
  HRESULT DispatchDimCase() override;
};
