// Radii and diameters of what the view shows from the side, measured between extension lines.
#pragma once

#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpSides.h"

// Of a cylinder, between the two lines of its outline. The radius runs from halfway between them to one of them.
class QORAnnExpDimCylinder : public QORAnnExpSides {
 public:
  using QORAnnExpSides::QORAnnExpSides;

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT CheckLocal2DRules() override;
  HRESULT DispatchDimCase() override;
  HRESULT ApplyGraphics() override;

 private:
  bool AreHalvesOfOne() const;  // both faces
};

// Of a circle that shows as a line.
class QORAnnExpDimEdge : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT CheckLocal2DRules() override;
  HRESULT DispatchDimCase() override;
  HRESULT ApplyGraphics() override { return isHalf_ ? HalveLines() : S_OK; }
};

// Of a circle, between its tangents.
class QORAnnExpDimTangent : public QORAnnExpert {
 public:
  using QORAnnExpert::QORAnnExpert;

 protected:
  HRESULT DispatchDimCase() override;
  HRESULT ApplyGraphics() override { return isHalf_ ? HalveLines() : S_OK; }
};

// Of one of the circles of a torus.
class QORAnnExpDimTorus : public QORAnnExpDimEdge {
 public:
  using QORAnnExpDimEdge::QORAnnExpDimEdge;

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT Generate3D() override;
};
