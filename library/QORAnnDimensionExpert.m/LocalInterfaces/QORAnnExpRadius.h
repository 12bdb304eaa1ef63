// Radii and diameters of circles that the view shows as such.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// Of a circle or arc. Where an ellipse or curve was picked: of the circle that fits it there.
//
// The line starts in the centre and runs towards the place that was given, else the pick.
class QORAnnExpRadius : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;
  HRESULT GetPositioningData(double&, QORDimPositioningDomain&) const override { return E_FAIL; }

 protected:
  HRESULT DispatchDimCase() override;

 private:
  void LayOnCircle(const QORAnnCircle2D& circle);
};

// Of a circle or arc, across its centre.
class QORAnnExpDiameter : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;
  HRESULT GetPositioningData(double&, QORDimPositioningDomain&) const override { return E_FAIL; }

 protected:
  HRESULT DispatchDimCase() override;
};

// The radius of a fillet of a part: that of its faces, however the view shows them.
class QORAnnExpFillet : public QORAnnExpRadius {
 public:
  using QORAnnExpRadius::QORAnnExpRadius;

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT CheckLocal2DRules() override;
  HRESULT DispatchDimCase() override;
  HRESULT ComputeValue() override;

 private:
  double radius_ = 0;
};
