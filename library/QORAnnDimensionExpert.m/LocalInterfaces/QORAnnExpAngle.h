// Angles: between two lines, and of a cone that the view shows from the side.
#pragma once

#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpSides.h"

// The value, in radians, lies in [0, 2π).
class QORAnnExpAngle : public QORAnnExpSides {
 public:
  using QORAnnExpSides::QORAnnExpSides;

  // Which of the angles is measured (QORAnnAngLineLine). DrwDimNoSector: the one that was picked.
  HRESULT SetAngleCreationMode(QORDrwDimAngleSector sector) override;
  QORDrwDimAngleSector GetComputedAngleSector() const override { return sector_; }

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT DispatchDimCase() override;
  HRESULT ComputeValue() override;

 private:
  QORDrwDimAngleSector sector_ = DrwDimNoSector;
  QORMathDirection2D arms_[2];
};
